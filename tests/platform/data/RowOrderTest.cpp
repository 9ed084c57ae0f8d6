// Orders of many rows against a sorted list: keys that share their beginnings, letters that digests cannot tell apart,
// descending fields, and rows that come and go.
#include "platform/data/RowOrder.h"

#include <QRandomGenerator>
#include <algorithm>
#include <gtest/gtest.h>

namespace {

// The positions 0, 1 and 2 are used as column numbers by Write, by the orders and by the absent
// keys below.
TFieldDefs Fields() {
    TFieldDefs fields;
    fields.Add(u"Cod"_s, ftWideString, 50);
    fields.Add(u"Nr"_s, ftLargeint);
    fields.Add(u"Pret"_s, ftFloat);
    return fields;
}

// Few values of each sort, among them the ends of their ranges.
void Write(TRows& rows, TRow row, QRandomGenerator& random) {
    // Appended to a text with one of 300 numbers, so that many rows share a long beginning and
    // differ late, by an accent, by case or by a control character, and some are equal.
    static const QStringList ends = {{},     u"ă"_s, u"ăb"_s,          u"ÿ"_s, QChar(0), QString(QChar(1)) + u'a',
                                     u"a"_s, u"A"_s, QString(40, u'x')};
    // Both lists have nine values, which the bounded(9) below counts on; a value added here is not
    // drawn until that number grows too.
    const double reals[] = {0, -0.0, 0.5, -0.5, 1e300, -1e300, qInf(), -qInf(), qQNaN()};
    const qint64 wholes[] = {
        0, -1, 255, 256, -256, -257, 65536, std::numeric_limits<qint64>::min(), std::numeric_limits<qint64>::max()};
    if (random.bounded(10) == 0)
        rows.Writable(0).SetNull(row);
    else
        rows.Writable(0).SetText(row, u"Profil cercevea %1"_s.arg(random.bounded(300)) +
                                          ends[random.bounded(int(ends.size()))]);
    if (random.bounded(10) == 0)
        rows.Writable(1).SetNull(row);
    else
        rows.Writable(1).SetWhole(row, wholes[random.bounded(9)]);
    if (random.bounded(10) == 0)
        rows.Writable(2).SetNull(row);
    else
        rows.Writable(2).SetReal(row, reals[random.bounded(9)]);
}

TEST(RowOrder, AgreesWithASortedList) {
    const TOrderFields orders[] = {{},
                                   {{0}},
                                   {{0, false, true}, {2}},
                                   {{1}, {0}},
                                   {{2, true}, {0, true}},
                                   {{0, true, true}, {1, true}},
                                   {{2}, {1}, {0}}};
    // A fixed seed gives the same rows on every run, so a failure can be repeated.
    QRandomGenerator random(7);
    for (const TOrderFields& fields : orders) {
        SCOPED_TRACE(&fields - orders);
        TRows rows(Fields());
        for (int i = 0; i < 1500; ++i) Write(rows, rows.Append(), random);
        TRowOrder order(rows, fields);
        // The yardstick goes through the cells field by field and turns the sign for descending
        // ones; 0 means equal in all fields of the order.
        const auto compare = [&](TRow a, TRow b) { // by the columns alone
            for (const TOrderField& f : fields) {
                const int c = CompareCells(rows.Column(f.Column).Cell(a), rows.Column(f.Column).Cell(b), f.IgnoreCase);
                if (c != 0) return f.Descending ? -c : c;
            }
            return 0;
        };
        // The stable sort starts from InOrder, so rows with equal keys keep that sequence, and
        // TRowOrder has to agree on it. An ASSERT in here leaves the lambda, not the test.
        const auto check = [&] {
            std::vector<TRow> expected = rows.InOrder();
            std::stable_sort(expected.begin(), expected.end(), [&](TRow a, TRow b) { return compare(a, b) < 0; });
            ASSERT_EQ(order.Rows(), expected);
            // Samples every 37th number and goes both ways: number to place to row, and row to
            // place to number.
            for (int i = 0; i < order.Count(); i += 37) {
                ASSERT_EQ(order.Row(order.PlaceOf(i)), expected[std::size_t(i)]);
                ASSERT_EQ(order.NumberOf(order.Find(expected[std::size_t(i)])), i);
                std::vector<TCell> key;
                for (std::size_t n = 0; n < fields.size(); ++n) { // by one field, by two ...
                    // The key grows by a field per turn, and FindFirst must land on the first of
                    // the rows that share this beginning, not on just any of them.
                    key.push_back(rows.Column(fields[n].Column).Cell(expected[std::size_t(i)]));
                    const auto found = order.FindFirst({key.data(), int(key.size())});
                    ASSERT_TRUE(found);
                    const auto first = std::find_if(expected.begin(), expected.end(), [&](TRow row) {
                        return order.Matches(row, {key.data(), int(key.size())});
                    });
                    ASSERT_EQ(order.Row(*found), *first);
                }
            }
        };
        // The flag is true for the order without fields, whose expected sequence is InOrder
        // itself.
        order.Build(rows.InOrder(), fields.empty());
        check();
        // About two steps in three insert and the rest remove, so 1500 rows grow to roughly 3500.
        // A row is written before Insert, which needs its keys, and taken out of the order before
        // its cells are deleted.
        for (int i = 0; i < 6000; ++i) {
            const std::vector<TRow>::size_type count = std::size_t(order.Count());
            if (random.bounded(3) > 0 || count == 0) {
                const TRow row = rows.Append();
                Write(rows, row, random);
                order.Insert(row);
            } else {
                const TRow row = order.Row(order.PlaceOf(random.bounded(int(count))));
                ASSERT_TRUE(order.Remove(row));
                rows.Delete(row);
            }
        }
        check();
        // Values that Write does not produce: "Profil" is merely the beginning of stored texts,
        // and 7 and 0.25 are in neither list. Without fields the loop does not run, so fields[0]
        // exists whenever it is read.
        const TCell absent[] = {u"Profil"_s, qint64(7), 0.25};
        for (std::size_t n = 0; n < fields.size(); ++n) {
            const TCell key[] = {absent[fields[0].Column]};
            EXPECT_FALSE(order.FindFirst({key, 1}));
        }
    }
}

} // namespace
