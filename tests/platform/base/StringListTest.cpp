// The rules of a text list, alone and together.
#include "platform/base/StringList.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>

// Exercises a text list as a sorted set, a value that can be copied, a checked array, a text of
// lines and a table of names with values. A sorted list decides itself where a text goes, and its
// comparison also decides what counts as a duplicate. Changing the comparison therefore reorders
// the texts already held.
TEST(StringList, SortedListKeepsOrderAndRefusesDuplicates) {
    TStringList l;
    l.SetSorted(true);
    EXPECT_EQ(l.Add(u"b"_s), 0);
    // Add returns the place where the text now stands: "A" goes before "b" and gets 0.
    EXPECT_EQ(l.Add(u"A"_s), 0);
    EXPECT_EQ(l.Add(u"a"_s), 0); // already held
    EXPECT_EQ(l.ToQStringList(), QStringList({u"A"_s, u"b"_s}));

    l.SetDuplicates(dupError);
    EXPECT_THROW(l.Add(u"B"_s), Exception);
    l.SetDuplicates(dupAccept);
    l.AddStrings(QStringList{u"B"_s, u"aa"_s});
    EXPECT_EQ(l.Count(), 4);
    // In a sorted list the index tells only which text is replaced, not where the new one goes:
    // "c" takes the place of "A" but stands behind both b's. The same holds for Insert, which puts
    // "d" last despite the 0.
    l.SetString(0, u"c"_s);
    l.Insert(0, u"d"_s);
    EXPECT_EQ(l.IndexOf(u"C"_s), 3);
    EXPECT_EQ(l.IndexOf(u"d"_s), 4);
    EXPECT_EQ(l.IndexOf(u"A"_s), -1);

    l.SetUseLocale(false);
    l.SetCaseSensitive(true); // capitals come first by character codes
    EXPECT_EQ(l.ToQStringList(), QStringList({u"B"_s, u"aa"_s, u"b"_s, u"c"_s, u"d"_s}));
    EXPECT_EQ(l.IndexOf(u"C"_s), -1);
}

TEST(StringList, CopiesAreValues) {
    TStringList a{u"x"_s, u"y"_s};
    TStringList b = a;
    // The new text comes from the list that is being changed, just when it parts from the one it
    // shares its contents with.
    b.SetString(0, b[1]);
    b.Exchange(0, 1);
    EXPECT_EQ(a[0], "x");
    TStringList c = std::move(a);
    a.Add(u"again"_s); // a list that was moved from is an empty one
    EXPECT_EQ(a.Count(), 1);
    EXPECT_EQ(c.IndexOf(u"Y"_s), 1);
    EXPECT_EQ(TStringList().IndexOf(u""_s), -1);
}

TEST(StringList, IndexOutsideRaises) {
    TStringList l{u"x"_s};
    EXPECT_THROW(l[1], EArgumentOutOfRangeException);
    EXPECT_THROW(l[-1], EArgumentOutOfRangeException);
    EXPECT_THROW(l.Delete(1), EArgumentOutOfRangeException);
    EXPECT_THROW(l.Exchange(0, 1), EArgumentOutOfRangeException);
    // Insert accepts an index equal to the count, which appends, but none above it: with one text
    // held, 1 is good and 2 is not.
    EXPECT_THROW(l.Insert(2, u"y"_s), EArgumentOutOfRangeException);
    EXPECT_THROW(l.Names(1), EArgumentOutOfRangeException);
    l.Insert(1, u"y"_s);
    EXPECT_EQ(l.Count(), 2);
}

TEST(StringList, TextAndLines) {
    TStringList l;
    // All three kinds of line break end a line, so \r\n followed by \n gives one empty line
    // between "a" and "b".
    l.SetText(u"a\r\n\nb\rc"_s);
    EXPECT_EQ(l.ToQStringList(), QStringList({u"a"_s, u""_s, u"b"_s, u"c"_s}));
    EXPECT_EQ(l.Text(), "a\r\n\r\nb\r\nc\r\n");
    // The break that Text puts behind the last line adds no fifth, empty line when read back.
    l.SetText(l.Text());
    EXPECT_EQ(l.Count(), 4);
    l.SetText(u""_s);
    EXPECT_TRUE(l.IsEmpty());
}

TEST(StringList, NamesAndValues) {
    TStringList l{u"noname"_s, u"Key=1=2"_s, u"Keys=3"_s};
    // The name ends at the first separator, so "Key=1=2" has the name Key and the value "1=2". A
    // text without a separator has an empty name.
    EXPECT_EQ(l.Values(u"KEY"_s), "1=2");
    EXPECT_EQ(l.IndexOfName(u"Key=1"_s), -1);
    EXPECT_EQ(l.Names(0), "");
    EXPECT_EQ(l.ValueFromIndex(1), "1=2");
    // Replaces the whole line, so the name takes the new spelling. An unknown name is appended; an
    // empty value removes the line, or does nothing when there is none.
    l.SetValue(u"key"_s, u"5"_s);
    l.SetValue(u"new"_s, u"6"_s);
    l.SetValue(u"keys"_s, u""_s);
    l.SetValue(u"absent"_s, u""_s);
    EXPECT_EQ(l.ToQStringList(), QStringList({u"noname"_s, u"key=5"_s, u"new=6"_s}));
    // The texts stay as they are and are only split differently: "key=5" has no colon, hence no
    // name.
    l.SetNameValueSeparator(':');
    EXPECT_EQ(l.Values(u"key"_s), "");
}
