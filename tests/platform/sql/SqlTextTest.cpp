// Finding parameters and tables in the texts of statements.
#include "platform/sql/SqlText.h"

#include <gtest/gtest.h>

namespace {

// Params() gives each name once, in order of first appearance: :1, :10, :1 yields "1,10". Names
// match without regard to case and keep their first spelling, so :p_1 and :P_1 are one. Colons in
// literals, quoted names, comments, casts, slices and := start no parameter, and a literal left
// open runs to the end of the text.
TEST(SqlText, Parameters) {
    const struct {
        const char *Text, *Params;
    } cases[] = {
        {"SELECT ':x', \"a:y\" FROM t -- :z\r\nWHERE a=:1 AND b=:10 OR c=:1 AND a::text=d[1:2]", "1,10"},
        {"/* :a */ SET @x:=5, [b:c]=:p_1,`d:e`=:P_1", "p_1"},
        {"UPDATE t SET a='it''s :x', b=:UN WHERE c=':", "UN"},
        {"a=:pIDUnicOferta UNION ALL b=:2 -- the end", "pIDUnicOferta,2"},
        {"'\\' :a '", "a"},
    };
    for (const auto& c : cases) EXPECT_EQ(TSqlText(c.Text).Params().join(','), c.Params) << c.Text;
    // With the flag, a backslash escapes the quote, so :a stays inside the literal. Without it, as
    // in the last case above, the literal ends after the backslash.
    EXPECT_EQ(TSqlText(u"'\\' :a ' = :b"_s, true).Params().join(','), "b"); // MySQL
}

// A table counts only if each result row stands for one of its rows, so joins, unions, grouping
// and DISTINCT give an empty name. Subqueries among the columns or in WHERE don't matter.
TEST(SqlText, TheTableThatIsEdited) {
    const struct {
        const char *Text, *Table;
    } cases[] = {
        {"SELECT * FROM Stoc", "Stoc"},
        {"select a, (SELECT MAX(b) FROM x) m from nvtalvik.Posturi p where a IN (SELECT c FROM y, z) order by 1",
         "nvtalvik.Posturi"},
        {"SELECT TOP (5) * FROM \"Dis p\" AS d LIMIT 5", "\"Dis p\""},
        {"SELECT * FROM a, b", ""},
        {"SELECT * FROM a x LEFT JOIN b ON 1=1", ""},
        {"SELECT a FROM t UNION ALL SELECT a FROM u", ""},
        {"SELECT a, COUNT(*) FROM t GROUP BY a", ""},
        {"SELECT DISTINCT a FROM t", ""},
        {"SELECT * FROM (SELECT * FROM t) x", ""},
        {"UPDATE t SET a=1", ""},
        {"SELECT 1", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(TSqlText(c.Text).OnlyTable(), c.Table) << c.Text;

    const TSqlText text(u"SELECT a AS b, t.c d, LOWER(e) AS f, g+1 g, \"h\" FROM t"_s);
    EXPECT_EQ(text.ColumnBehind(u"B"_s), "a");
    EXPECT_EQ(text.ColumnBehind(u"d"_s), "c");
    EXPECT_EQ(text.ColumnBehind(u"f"_s), "");
    // The alias equals a column's name, but g+1 is an expression and can't be written back.
    EXPECT_EQ(text.ColumnBehind(u"g"_s), "");
    EXPECT_EQ(text.ColumnBehind(u"h"_s), "h");
}

TEST(SqlText, ManyRowsInOneInsert) {
    const auto rows = [](const char* sql) {
        const TSqlText text(sql);
        if (!text.TakesManyRows()) return QString();
        QString result;
        // Each parameter is printed as its index and its row, both from zero: "01" is :x in the
        // second row.
        text.Walk(
            2, [&](QStringView part) { result += part; },
            [&](int param, int row) { result += u"%1%2"_s.arg(param).arg(row); });
        return result;
    };
    EXPECT_EQ(rows("INSERT INTO t (a,b) VALUES (:x, 'v', UPPER(:y)) -- end"),
              "INSERT INTO t (a,b) VALUES (00, 'v', UPPER(10)), (01, 'v', UPPER(11)) -- end");
    // Refused are texts without VALUES, with two groups, with a parameter outside the group, or
    // with none at all.
    for (const char* sql : {"INSERT INTO t SELECT :a", "INSERT INTO t VALUES (:a), (:b)", "UPDATE t SET a=:a",
                            "INSERT INTO t VALUES (:a) ON CONFLICT DO UPDATE SET a=:a", "INSERT INTO t VALUES (1)"})
        EXPECT_EQ(rows(sql), "") << sql;
}

} // namespace
