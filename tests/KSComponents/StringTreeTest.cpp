#include "KSComponents/text/StringTree.h"

#include <gtest/gtest.h>

TEST(StringTree, AMessageStandsOnceUnderItsNode) {
    TStringTree arbore;
    TStringTreeNode* a = arbore.AddChild("a");
    TStringTreeNode* b = arbore.AddChild("b");
    TStringTreeNode* mesaj = a->AddChild("message");
    EXPECT_EQ(a->AddChild("message"), mesaj);
    EXPECT_NE(a->AddChild("Message"), mesaj);
    EXPECT_NE(b->AddChild("message"), mesaj);
    EXPECT_EQ(arbore.AddChild("a"), a);
    EXPECT_EQ(arbore.Count(), 5);
    EXPECT_EQ(arbore.Lines(), QStringList({"a", "  message", "  Message", "b", "  message"}));
    EXPECT_EQ(mesaj->Parent(), a);
    EXPECT_EQ(a->Parent(), nullptr);
}

TEST(StringTree, NodesAreTakenOutSafely) {
    TStringTree arbore;
    TStringTreeNode* a = arbore.AddChild("a");
    TStringTreeNode* mesaj = a->AddChild("message");
    const TStringTreeNode* fost = mesaj;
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

    a->AddChild("message")->AddChild("detail"); // the text is free again
    arbore.AddChild("empty");
    arbore.DeleteEmptyNodesFromBase();
    EXPECT_EQ(arbore.Lines(), QStringList({"a", "  message", "    detail"}));
    EXPECT_FALSE(arbore.AddChild("empty")->HasChildren());

    fost = a;
    TStringTreeNode::DeleteAndNil(a);
    EXPECT_FALSE(arbore.HasNode(fost, true));
    arbore.Clear();
    EXPECT_EQ(arbore.Count(), 0);
    EXPECT_EQ(arbore.AddChild("empty")->Count(), 0);
}
