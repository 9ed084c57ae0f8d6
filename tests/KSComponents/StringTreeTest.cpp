// The tree of messages.
#include "KSComponents/text/StringTree.h"

#include <gtest/gtest.h>

TEST(StringTree, AMessageStandsOnceUnderItsNode) {
    TStringTree arbore;
    TStringTreeNode* a = arbore.AddChild(u"a"_s);
    TStringTreeNode* b = arbore.AddChild(u"b"_s);
    TStringTreeNode* mesaj = a->AddChild(u"message"_s);
    // Adding a text that already stands under the same parent returns the existing node. The case
    // of the letters counts, and another parent has its own node.
    EXPECT_EQ(a->AddChild(u"message"_s), mesaj);
    EXPECT_NE(a->AddChild(u"Message"_s), mesaj);
    EXPECT_NE(b->AddChild(u"message"_s), mesaj);
    EXPECT_EQ(arbore.AddChild(u"a"_s), a);
    EXPECT_EQ(arbore.Count(), 5);
    // Each level is indented by two blanks, and children keep the order in which they were added.
    EXPECT_EQ(arbore.Lines(), QStringList({u"a"_s, u"  message"_s, u"  Message"_s, u"b"_s, u"  message"_s}));
    EXPECT_EQ(mesaj->Parent(), a);
    EXPECT_EQ(a->Parent(), nullptr);
}

TEST(StringTree, NodesAreTakenOutSafely) {
    TStringTree arbore;
    TStringTreeNode* a = arbore.AddChild(u"a"_s);
    TStringTreeNode* mesaj = a->AddChild(u"message"_s);
    // Keeps the old address, since the delete calls set the pointer they are given to null.
    // HasNode must answer from the address alone, as the node behind it no longer exists.
    const TStringTreeNode* fost = mesaj;
    // With true the search goes below the top level; with false only the top nodes count.
    EXPECT_TRUE(arbore.HasNode(mesaj, true));
    EXPECT_FALSE(arbore.HasNode(mesaj, false));
    EXPECT_FALSE(arbore.HasNode(nullptr, true));

    TStringTreeNode::DeleteAndNilIfEmpty(a);
    ASSERT_NE(a, nullptr); // it has a child
    TStringTreeNode::DeleteAndNilIfEmpty(mesaj);
    EXPECT_EQ(mesaj, nullptr);
    EXPECT_FALSE(arbore.HasNode(fost, true));
    TStringTreeNode::DeleteAndNilIfEmpty(mesaj);
    TStringTreeNode::DeleteAndNil(mesaj);

    a->AddChild(u"message"_s)->AddChild(u"detail"_s); // the text is free again
    arbore.AddChild(u"empty"_s);
    // Only childless nodes at the top level go; "detail" has no children either but stays.
    arbore.DeleteEmptyNodesFromBase();
    EXPECT_EQ(arbore.Lines(), QStringList({u"a"_s, u"  message"_s, u"    detail"_s}));
    EXPECT_FALSE(arbore.AddChild(u"empty"_s)->HasChildren());

    fost = a;
    TStringTreeNode::DeleteAndNil(a);
    EXPECT_FALSE(arbore.HasNode(fost, true));
    arbore.Clear();
    EXPECT_EQ(arbore.Count(), 0);
    EXPECT_EQ(arbore.AddChild(u"empty"_s)->Count(), 0);
}
