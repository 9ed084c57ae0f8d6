// Thousands of random operations on two cursors over the same rows, each compared with a naive model: a list of rows,
// filtered and sorted anew every time.
#include "Support.h"

#include "platform/data/Filter.h"

#include <QRandomGenerator>
#include <gtest/gtest.h>

namespace {

// Plays random operations on two dataset cursors that share their rows and repeats each one on a
// plain list of rows. Step picks a cursor and an action, carries it out on the dataset and then on
// FRows and FCursors; Check then demands that both cursors agree with the model. The second
// dataset is a clone of the first, so a change made through one has to show in both. The model
// stores no view: it filters and sorts FRows anew whenever it needs one. All choices come from a
// generator seeded with the test parameter, so a failing seed can be run again with the same
// course.
struct TModelRow {
    int Id;
    QVariant A, N, F; // text, whole number, real; few different values, Null among them
};

// The order of values, written down once more: texts by code with Null as the empty text, numbers with Null first.
int Compare(const QVariant& a, const QVariant& b) {
    // An invalid QVariant gives an empty string here, so Null equals the empty text and comes
    // before every other text.
    if (a.typeId() == QMetaType::QString || b.typeId() == QMetaType::QString) return a.toString().compare(b.toString());
    // Null against 3 gives 0 - 1 = -1, so Null is first; two Nulls give 0.
    if (!a.isValid() || !b.isValid()) return int(a.isValid()) - int(b.isValid());
    return a.toDouble() < b.toDouble() ? -1 : a.toDouble() > b.toDouble();
}

struct TOrderChoice {
    const char* Fields; // of the dataset; an index name when it begins with "#"
    // The member to compare and whether it runs descending, the most significant first.
    std::vector<std::pair<QVariant TModelRow::*, bool>> Keys;
};
// Each Fields text and its Keys must describe the same order. The first entry has to stay without
// keys, since new cursors start with it; "#Desc" relies on the index that the fixture adds.
const std::vector<TOrderChoice> Orders = {
    {"", {}},
    {"A", {{&TModelRow::A, false}}},
    {"N;A", {{&TModelRow::N, false}, {&TModelRow::A, false}}},
    {"F", {{&TModelRow::F, false}}},
    {"#Desc", {{&TModelRow::A, false}, {&TModelRow::N, true}}},
};

// The same condition twice: as the text given to the dataset and as a function for the model.
struct TFilterChoice {
    const char* Text;
    bool (*Passes)(const TModelRow&);
};
// The first entry must let every row pass: cursors start with it, and AddRow uses it to see hidden
// rows. A Null number fails every comparison, while A='' also takes a Null text.
const std::vector<TFilterChoice> Filters = {
    {"", [](const TModelRow&) { return true; }},
    {"N=3", [](const TModelRow& r) { return r.N == QVariant(3); }},
    {"A='' AND F>1",
     [](const TModelRow& r) { return r.A.toString().isEmpty() && r.F.isValid() && r.F.toDouble() > 1; }},
    {"N>2", [](const TModelRow& r) { return r.N.isValid() && r.N.toInt() > 2; }},
    {"1=0", [](const TModelRow&) { return false; }},
};

using TModelRows = std::vector<TModelRow>;

struct TModelCursor {
    const TOrderChoice* Order = &Orders[0];
    const TFilterChoice* Filter = &Filters[0];
    // Ids are counted from 1, which leaves 0 free.
    int Current = 0; // Id; 0: none
    bool Bof = true, Eof = true;

    int Compare(const TModelRow& a, const TModelRow& b) const {
        for (const auto& [field, descending] : Order->Keys) {
            // The first field that differs decides; a descending one only turns the sign round.
            if (const int c = ::Compare(a.*field, b.*field)) return descending ? -c : c;
        }
        return 0;
    }
    std::vector<int> View(const TModelRows& rows) const {
        TModelRows passing;
        std::copy_if(rows.begin(), rows.end(), std::back_inserter(passing), Filter->Passes);
        // The sort must be stable: rows with equal keys, and all rows when there are no keys, keep
        // their order in FRows.
        std::stable_sort(passing.begin(), passing.end(),
                         [this](const auto& a, const auto& b) { return Compare(a, b) < 0; });
        std::vector<int> ids;
        for (const TModelRow& row : passing) ids.push_back(row.Id);
        return ids;
    }
    void StandOnFirst(const TModelRows& rows) {
        const auto view = View(rows);
        Current = view.empty() ? 0 : view.front();
        Bof = true;
        Eof = view.empty();
    }
    void StandOn(int id) {
        Current = id;
        Bof = Eof = false;
    }
    // The row has left the view in which it stood before: the next one becomes current, else the last with Eof.
    void Leave(const std::vector<int>& before, const TModelRows& rows) {
        const auto view = View(rows);
        // With nothing left to stand on, Current becomes 0 and both Bof and Eof are set.
        if (view.empty()) return StandOnFirst(rows);
        // The search starts at the lost row itself, which the new view lacks. With 4,7,2,9 before,
        // 7 current and 4,9 left, it passes 7 and 2 and stops at 9.
        for (auto next = std::find(before.begin(), before.end(), Current); next != before.end(); ++next) {
            if (std::find(view.begin(), view.end(), *next) != view.end()) return StandOn(*next);
        }
        StandOn(view.back());
        // Must follow StandOn, which clears both flags.
        Eof = true;
    }
};

class DataSetModel : public ::testing::TestWithParam<int> {
protected:
    DataSetModel() : FRandom(quint32(GetParam())) {
        Create(FSets[0], "Id:I A:W5 N:I F:F");
        FSets[0].AddIndex(u"Desc"_s, u"A;N"_s, {}, u"N"_s);
        FSets[1].CloneCursor(FSets[0]);
    }

    int Pick(int below) { return int(FRandom.bounded(below)); }
    // One in five is Null, otherwise up to three letters and a number below 30: at most five
    // characters, which fits the width of A. The empty text itself never comes up.
    QVariant Text() { return Pick(5) == 0 ? QVariant() : QVariant(u"zyx"_s.left(Pick(4)) + QString::number(Pick(30))); }
    QVariant Whole() { return Pick(5) == 0 ? QVariant() : QVariant(Pick(6)); }
    // Quarters from -1 to 3.75, which a double holds exactly, so equality can be tested without a
    // tolerance.
    QVariant Real() { return Pick(5) == 0 ? QVariant() : QVariant(Pick(20) / 4.0 - 1); }

    // The pointer leads into FRows and is good only until a row is added or removed.
    TModelRow* Find(int id) {
        const auto found = std::find_if(FRows.begin(), FRows.end(), [id](const auto& r) { return r.Id == id; });
        return found == FRows.end() ? nullptr : &*found;
    }

    // Writes random values into the running edit and the same into the row.
    void Write(TDataSet& ds, TModelRow& row) {
        const auto write = [&](const char* field, QVariant& to, const QVariant& value) {
            // One field in three is left alone: it stays Null in a new row and keeps its former
            // value in an edited one.
            if (Pick(3) == 0) return;
            ds.FieldByName(field).SetValue(to = value);
        };
        write("A", row.A, Text());
        write("N", row.N, Whole());
        write("F", row.F, Real());
    }

    // Carries out a change of one row in the model and moves the cursors that it concerns.
    template <class TChange>
    void Change(int id, const TChange& change) {
        // Both views are taken before the change, because Leave needs the place where the row
        // stood. The cursor that did not make the change can lose its row as well.
        const std::vector<int> before[] = {FCursors[0].View(FRows), FCursors[1].View(FRows)};
        change();
        for (int i = 0; i < 2; ++i) {
            const auto view = FCursors[i].View(FRows);
            // A row that merely changes its place stays current, and Bof and Eof stay as they
            // were.
            if (FCursors[i].Current == id && std::find(view.begin(), view.end(), id) == view.end())
                FCursors[i].Leave(before[i], FRows);
        }
        ShowFirst();
    }

    // A cursor in an empty view stands on the first row that comes into it.
    void ShowFirst() {
        for (TModelCursor& cursor : FCursors) {
            if (cursor.Current == 0) cursor.StandOnFirst(FRows);
        }
    }

    void AddRow(int which, bool insert) {
        TDataSet& ds = FSets[which];
        TModelCursor& cursor = FCursors[which];
        // Only without an order does Insert decide the place. Under an order the keys decide, and
        // the row goes to the end of FRows, hence behind its equals.
        const bool before = insert && cursor.Order->Keys.empty() && cursor.Current != 0;
        const auto at =
            before ? std::find_if(FRows.begin(), FRows.end(), [&](const auto& r) { return r.Id == cursor.Current; })
                   : FRows.end();
        TModelRow row{++FLastId, {}, {}, {}};
        insert ? ds.Insert() : ds.Append();
        ds.FieldByName(u"Id"_s).SetAsInteger(row.Id);
        Write(ds, row);
        ds.Post();
        FRows.insert(at, row);
        const auto view = cursor.View(FRows);
        if (std::find(view.begin(), view.end(), row.Id) != view.end()) {
            cursor.StandOn(row.Id);
            return ShowFirst();
        }
        // Not shown: the row after the place where it would stand.
        TModelCursor all = cursor;
        // The same order without the filter gives the hidden row a place among the others. Leave
        // then starts from it as if it had been visible and had just dropped out.
        const TFilterChoice everything = Filters[0];
        all.Filter = &everything;
        cursor.Current = row.Id;
        cursor.Leave(all.View(FRows), FRows);
        ShowFirst();
    }

    void Search(int which) {
        TDataSet& ds = FSets[which];
        TModelCursor& cursor = FCursors[which];
        TModelRow wanted{0, Text(), Whole(), Real()};
        // The expected row is the first match in view order. When there is none, the cursor keeps
        // its row and its flags.
        const auto expect = [&](bool found, const auto& matches) {
            int id = 0;
            for (int candidate : cursor.View(FRows)) {
                if (id == 0 && matches(*Find(candidate))) id = candidate;
            }
            ASSERT_EQ(found, id != 0);
            if (found) cursor.StandOn(id);
        };
        if (Pick(2) == 0) {
            expect(ds.Locate(u"A;N"_s, {wanted.A, wanted.N}),
                   [&](const TModelRow& r) { return ::Compare(r.A, wanted.A) == 0 && ::Compare(r.N, wanted.N) == 0; });
        } else if (Pick(2) == 0) {
            expect(ds.Locate(u"F"_s, wanted.F), [&](const TModelRow& r) { return ::Compare(r.F, wanted.F) == 0; });
        } else if (!cursor.Order->Keys.empty()) {
            // A key may cover only the leading fields: for "N;A" a count of 1 compares N alone.
            // Without an order this branch is passed over and nothing is searched.
            const std::size_t count = 1 + std::size_t(Pick(int(cursor.Order->Keys.size())));
            QVariantList key;
            for (std::size_t i = 0; i < count; ++i) key.push_back(wanted.*cursor.Order->Keys[i].first);
            expect(ds.FindKey(key), [&](const TModelRow& r) {
                return std::all_of(cursor.Order->Keys.begin(), cursor.Order->Keys.begin() + qsizetype(count),
                                   [&](const auto& k) { return ::Compare(r.*k.first, wanted.*k.first) == 0; });
            });
        }
    }

    void Move(int which) {
        TDataSet& ds = FSets[which];
        TModelCursor& cursor = FCursors[which];
        const auto view = cursor.View(FRows);
        const int at = int(std::find(view.begin(), view.end(), cursor.Current) - view.begin());
        // Half of the moves go one row forward or back, the others anywhere from -20 to 20.
        const int by = Pick(2) == 0 ? 1 - 2 * Pick(2) : Pick(41) - 20;
        const int moved = ds.MoveBy(by);
        // The dataset was still asked to move; Check will show that nothing changed.
        if (view.empty() || by == 0) return;
        // The move is cut off at the ends: from index 3 of 5 rows, 4 forward lands on index 4 and
        // must report 1.
        const int to = std::clamp(at + by, 0, int(view.size()) - 1);
        EXPECT_EQ(moved, to - at);
        cursor.StandOn(view[std::size_t(to)]);
        cursor.Bof = at + by < 0;
        // Reaching the last row exactly does not set Eof; only a move beyond it does.
        cursor.Eof = at + by >= int(view.size());
    }

    void Step() {
        const int which = Pick(2);
        TDataSet& ds = FSets[which];
        TModelCursor& cursor = FCursors[which];
        const int action = Pick(100);
        // Written before the operation, as that may change the order, the filter and the current
        // row.
        FWhat = u"cursor %1, action %2, order '%3', filter '%4', row %5"_s.arg(which)
                    .arg(action)
                    .arg(QLatin1String(cursor.Order->Fields), QLatin1String(cursor.Filter->Text))
                    .arg(cursor.Current);
        // While growing, 45 in 100 actions add, 10 edit and 5 delete; otherwise 15 add, 40 edit
        // and 20 delete. An edit or delete without a current row falls through: action 50 then
        // becomes a move.
        if (action < (FGrowing ? 45 : 15)) {
            AddRow(which, Pick(4) == 0);
        } else if (action < 55 && cursor.Current != 0) {
            const int id = cursor.Current;
            ds.Edit();
            // A copy is changed, because Change must still see the old row when it takes the
            // views.
            TModelRow changed = *Find(id);
            Write(ds, changed);
            ds.Post();
            Change(id, [&] { *Find(id) = changed; });
        } else if (action < (FGrowing ? 60 : 75) && cursor.Current != 0) {
            const int id = cursor.Current;
            ds.Delete();
            Change(id, [&] { std::erase_if(FRows, [id](const auto& r) { return r.Id == id; }); });
        } else if (action < 85) {
            Move(which);
        } else if (action < 93) {
            Search(which);
        } else if (action < 96) {
            cursor.Order = &Orders[std::size_t(Pick(int(Orders.size())))];
            const QString fields = QString::fromLatin1(cursor.Order->Fields);
            fields.startsWith(u'#') ? FSets[which].SetIndexName(fields.mid(1)) : ds.SetIndexFieldNames(fields);
            // A new order keeps the current row but clears Bof and Eof, even if the row now stands
            // at an end. An empty view keeps both set.
            if (cursor.Current != 0) cursor.StandOn(cursor.Current);
        } else if (action < 99) {
            cursor.Filter = &Filters[std::size_t(Pick(int(Filters.size())))];
            ds.SetFilter(QString::fromLatin1(cursor.Filter->Text));
            ds.SetFiltered(true);
            // Setting a filter goes to the first row, even when the same filter is picked again.
            cursor.StandOnFirst(FRows);
        } else {
            FGrowing = !FGrowing;
        }
    }

    void Check() {
        for (int i = 0; i < 2; ++i) {
            TDataSet& ds = FSets[i];
            const TModelCursor& cursor = FCursors[i];
            const auto view = cursor.View(FRows);
            const auto at = std::find(view.begin(), view.end(), cursor.Current);
            // In an empty view the field reads as 0, which is also what Current holds then.
            ASSERT_EQ(ds.FieldByName(u"Id"_s).AsInteger(), cursor.Current);
            ASSERT_EQ(ds.RecordCount(), int(view.size()));
            ASSERT_EQ(ds.RecNo(), cursor.Current == 0 ? 0 : int(at - view.begin()) + 1);
            ASSERT_EQ(ds.Bof(), cursor.Bof);
            ASSERT_EQ(ds.Eof(), cursor.Eof);
            // The position is compared every time, the contents of all rows only about once in
            // twenty.
            if (Pick(20) != 0) continue;
            const auto rows = ds.VisibleRows();
            for (std::size_t row = 0; row < rows.size(); ++row) {
                const TModelRow& expected = *Find(view[row]);
                const TRowView shown = ds.Row(rows[row]);
                ASSERT_EQ(shown.Value(0), QVariant(expected.Id));
                ASSERT_EQ(shown.Value(1), expected.A);
                ASSERT_EQ(shown.Value(2), expected.N);
                ASSERT_EQ(shown.Value(3), expected.F);
            }
        }
    }

    QRandomGenerator FRandom;
    TClientDataSet FSets[2];
    TModelCursor FCursors[2];
    TModelRows FRows;
    int FLastId = 0;
    QString FWhat; // the last operation
    bool FGrowing = true;
};

TEST_P(DataSetModel, AgreesAfterEveryOperation) {
    // Seeds 2 and 4 keep a change log, 1 and 3 do not.
    const bool logged = GetParam() % 2 == 0;
    for (int round = 0; round < 5; ++round) {
        FSets[0].SetLogChanges(logged);
        const TModelRows start = FRows;
        for (int step = 0; step < 500; ++step) {
            SCOPED_TRACE(::testing::Message() << "round " << round << ", step " << step);
            Step();
            SCOPED_TRACE(FWhat.toStdString());
            Check();
            // A failed ASSERT leaves only the function it stands in, so the loop has to ask for
            // failures itself.
            if (HasFatalFailure() || HasNonfatalFailure()) return;
        }
        // With a log, rounds 0, 2 and 4 keep their changes and rounds 1 and 3 take them back.
        // Either way the next round starts with no pending changes, so CancelUpdates returns
        // exactly to its start.
        if (!logged || round % 2 == 0) {
            FSets[0].MergeChangeLog();
            continue;
        }
        FSets[0].CancelUpdates();
        FRows = start;
        // After the rows are restored a cursor keeps its row if its view still has it, with both
        // flags cleared; otherwise it goes to the first.
        for (TModelCursor& cursor : FCursors) {
            const auto view = cursor.View(FRows);
            if (std::find(view.begin(), view.end(), cursor.Current) != view.end())
                cursor.StandOn(cursor.Current);
            else
                cursor.StandOnFirst(FRows);
        }
        Check();
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, DataSetModel, ::testing::Range(1, 5));

} // namespace
