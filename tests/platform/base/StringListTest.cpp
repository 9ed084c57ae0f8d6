// The rules of a text list, alone and together.
#include "platform/base/StringList.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>

TEST(StringList, SortedListKeepsOrderAndRefusesDuplicates) {
    TStringList l;
    l.SetSorted(true);
    EXPECT_EQ(l.Add("b"), 0);
    EXPECT_EQ(l.Add("A"), 0);
    EXPECT_EQ(l.Add("a"), 0); // already held
    EXPECT_EQ(l.ToQStringList(), QStringList({"A", "b"}));

    l.SetDuplicates(dupError);
    EXPECT_THROW(l.Add("B"), Exception);
    l.SetDuplicates(dupAccept);
    l.AddStrings(QStringList{"B", "aa"});
    EXPECT_EQ(l.Count(), 4);
    l.SetString(0, "c");
    l.Insert(0, "d");
    EXPECT_EQ(l.IndexOf("C"), 3);
    EXPECT_EQ(l.IndexOf("d"), 4);
    EXPECT_EQ(l.IndexOf("A"), -1);

    l.SetUseLocale(false);
    l.SetCaseSensitive(true); // capitals come first by character codes
    EXPECT_EQ(l.ToQStringList(), QStringList({"B", "aa", "b", "c", "d"}));
    EXPECT_EQ(l.IndexOf("C"), -1);
}

TEST(StringList, CopiesAreValues) {
    TStringList a{"x", "y"};
    TStringList b = a;
    b.SetString(0, b[1]);
    b.Exchange(0, 1);
    EXPECT_EQ(a[0], "x");
    TStringList c = std::move(a);
    a.Add("again"); // a list that was moved from is an empty one
    EXPECT_EQ(a.Count(), 1);
    EXPECT_EQ(c.IndexOf("Y"), 1);
    EXPECT_EQ(TStringList().IndexOf(""), -1);
}

TEST(StringList, IndexOutsideRaises) {
    TStringList l{"x"};
    EXPECT_THROW(l[1], EArgumentOutOfRangeException);
    EXPECT_THROW(l[-1], EArgumentOutOfRangeException);
    EXPECT_THROW(l.Delete(1), EArgumentOutOfRangeException);
    EXPECT_THROW(l.Exchange(0, 1), EArgumentOutOfRangeException);
    EXPECT_THROW(l.Insert(2, "y"), EArgumentOutOfRangeException);
    EXPECT_THROW(l.Names(1), EArgumentOutOfRangeException);
    l.Insert(1, "y");
    EXPECT_EQ(l.Count(), 2);
}

TEST(StringList, TextAndLines) {
    TStringList l;
    l.SetText("a\r\n\nb\rc");
    EXPECT_EQ(l.ToQStringList(), QStringList({"a", "", "b", "c"}));
    EXPECT_EQ(l.Text(), "a\r\n\r\nb\r\nc\r\n");
    l.SetText(l.Text());
    EXPECT_EQ(l.Count(), 4);
    l.SetText("");
    EXPECT_TRUE(l.IsEmpty());
}

TEST(StringList, NamesAndValues) {
    TStringList l{"noname", "Key=1=2", "Keys=3"};
    EXPECT_EQ(l.Values("KEY"), "1=2");
    EXPECT_EQ(l.IndexOfName("Key=1"), -1);
    EXPECT_EQ(l.Names(0), "");
    EXPECT_EQ(l.ValueFromIndex(1), "1=2");
    l.SetValue("key", "5");
    l.SetValue("new", "6");
    l.SetValue("keys", "");
    l.SetValue("absent", "");
    EXPECT_EQ(l.ToQStringList(), QStringList({"noname", "key=5", "new=6"}));
    l.SetNameValueSeparator(':');
    EXPECT_EQ(l.Values("key"), "");
}
