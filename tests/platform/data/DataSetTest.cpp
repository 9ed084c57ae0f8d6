// The rules of the cursor: moves, edits, searches, orders, events, and details that follow a master.
#include "Support.h"

#include "platform/data/DataSource.h"

#include <gtest/gtest.h>

namespace {

// Checks the behaviour of a dataset's cursor on small tables built in memory, one rule or group of
// rules per test. Most tests fill a table, act on it as a caller would, and compare the current
// row through Text or a whole visible column through Column, whose values are joined by commas.
// The steps within a test build on one another: the position and contents left by one are the
// start of the next, so lines cannot be reordered freely. The later tests go on to events, linked
// datasets, listeners and calculated fields.
QString Text(TDataSet& ds, const char* field) { return ds.FieldByName(QString::fromLatin1(field)).AsString(); }

// N = 1 to count.
void Numbers(TClientDataSet& ds, int count) {
    // V starts equal to N, so a test can change V and still tell the rows apart by N.
    Create(ds, "N:I V:I");
    for (int i = 1; i <= count; ++i) Add(ds, {i, i});
    ds.First();
}

TEST(DataSet, MovesAndTheirEnds) {
    TClientDataSet ds;
    Numbers(ds, 3);
    EXPECT_TRUE(ds.Bof());
    EXPECT_FALSE(ds.Eof());
    ds.Prior();
    EXPECT_TRUE(ds.Bof());
    EXPECT_EQ(Text(ds, "N"), "1");
    // From the first of three rows only two steps are possible; the count returned is that of the
    // steps made, and the overshoot sets Eof.
    EXPECT_EQ(ds.MoveBy(5), 2);
    EXPECT_TRUE(ds.Eof());
    EXPECT_EQ(ds.RecNo(), 3);
    ds.Next();
    EXPECT_EQ(Text(ds, "N"), "3");
    // Positions out of range are brought to the nearest end. RecNo counts from 1 and the record
    // index from 0, so -7 ends at index 0 and 99 at RecNo 3.
    ds.SetRecNo(-7);
    EXPECT_EQ(ds.GetRecordIndex(), 0);
    ds.SetRecordIndex(99);
    EXPECT_EQ(ds.RecNo(), 3);
    ds.EmptyDataSet();
    EXPECT_TRUE(ds.Bof() && ds.Eof() && ds.IsEmpty());
    EXPECT_EQ(ds.RecNo(), 0);
    EXPECT_TRUE(ds.FieldByName(u"N"_s).IsNull());
    EXPECT_THROW(ds.Delete(), EDatabaseError);
    ds.Close();
    // A closed dataset still answers questions about position and count, but moving or reading a
    // field throws. Cancel and a second Close do nothing.
    EXPECT_EQ(ds.GetRecordIndex(), -1);
    EXPECT_EQ(ds.RecordCount(), 0);
    EXPECT_THROW(ds.First(), EDatabaseError);
    EXPECT_THROW(ds.FindField(u"N"_s)->AsInteger(), EDatabaseError);
    ds.Cancel();
    ds.Close();
}

TEST(DataSet, OtherRowsAreReadWhileTheCursorAndItsEditStay) {
    TClientDataSet ds;
    Create(ds, "N:I V:I");
    ds.FieldDefs().AddCalculated(u"C"_s, ftInteger);
    // Made a second time, now that the calculated field is among the definitions.
    ds.CreateDataSet();
    ds.OnCalcFields = [](TDataSet& d) { d.FieldByName(u"C"_s).SetAsInteger(d.FieldByName(u"N"_s).AsInteger() * 10); };
    for (int i = 1; i <= 3; ++i) Add(ds, {i, i});
    const auto look = [&](int recNo) {
        // The look lasts as long as this object, so the text, RecNo included, is put together
        // before the cursor returns to its own row.
        const TRowLook row(ds, recNo);
        return u"%1 %2 %3"_s.arg(Text(ds, "N"), Text(ds, "C")).arg(ds.RecNo());
    };
    int scrolls = 0;
    ds.SetRecNo(2);
    ds.AfterScroll = [&](TDataSet&) { ++scrolls; };
    ds.Edit();
    ds.FieldByName(u"N"_s).SetAsInteger(7);
    EXPECT_EQ(look(3), "3 30 3");
    EXPECT_EQ(look(2), "2 20 2"); // as stored
    // The edit is still running with its own values: N is 7 and C follows as 70.
    EXPECT_EQ(Text(ds, "N") + Text(ds, "C"), "770");
    EXPECT_EQ(ds.State(), dsEdit);
    ds.Post();
    EXPECT_EQ(ds.RecNo(), 2);
    // Neither the looks nor the edit and its Post count as scrolling.
    EXPECT_EQ(scrolls, 0);

    // The place a new row would take: 0 when none is being inserted, 2 for an Insert before row 2,
    // and 4 for an Append behind three rows. The blank Insert is dropped by the Append; had it
    // been posted, the last number would be 5.
    EXPECT_EQ(ds.NewRecNo(), 0);
    ds.Insert();
    EXPECT_EQ(ds.NewRecNo(), 2);
    EXPECT_EQ(look(2), "7 70 2");
    ds.Append();
    EXPECT_EQ(ds.NewRecNo(), 4);
}

TEST(DataSet, WalksThatDeleteOrLeaveTheFilterMeetEachRowOnce) {
    TClientDataSet ds;
    Numbers(ds, 9);
    QString met;
    while (!ds.Eof()) {
        met += Text(ds, "N");
        // Delete already brings up the next row, so calling Next as well would skip one. Deleting
        // 9, the last, steps back to 8 but sets Eof, which ends the loop.
        if (ds.FieldByName(u"N"_s).AsInteger() % 2)
            ds.Delete();
        else
            ds.Next();
    }
    EXPECT_EQ(met, "123456789");
    EXPECT_EQ(Column(ds, "N"), "2,4,6,8");

    ds.SetFilter(u"V>2"_s);
    ds.SetFiltered(true);
    // No Next here either: writing 0 puts the row outside V>2 and the following one becomes
    // current. Row 2 is never met, as its V is not above 2.
    for (met.clear(); !ds.IsEmpty();) {
        met += Text(ds, "N");
        ds.Edit();
        ds.FieldByName(u"V"_s).SetAsInteger(0);
        ds.Post();
    }
    EXPECT_EQ(met, "468");
}

TEST(DataSet, APostThatLeavesTheViewGoesToTheNextRow) {
    TClientDataSet ds;
    Numbers(ds, 5);
    ds.SetFilter(u"V>2"_s);
    ds.SetFiltered(true);
    ds.Edit();
    ds.FieldByName(u"V"_s).SetAsInteger(0);
    ds.Post();
    // The view was 3,4,5; row 3 has left it.
    EXPECT_EQ(Text(ds, "N"), "4");
    ds.Last();
    ds.Edit();
    ds.FieldByName(u"V"_s).SetAsInteger(0);
    ds.Post();
    // Nothing follows row 5, so the cursor falls back to the last row left and reports Eof.
    EXPECT_EQ(Text(ds, "N"), "4");
    EXPECT_TRUE(ds.Eof());
    Add(ds, {6, 1}); // never in the view
    EXPECT_EQ(Text(ds, "N"), "4");
}

TEST(DataSet, ARowMovesWithItsKeyAndStaysCurrent) {
    TClientDataSet ds;
    Numbers(ds, 5);
    ds.SetIndexFieldNames(u"V"_s);
    for (TBookmark row : ds.VisibleRows()) { // turns the order round: a plain loop would meet rows twice
        ds.GotoBookmark(row);
        ds.Edit();
        ds.FieldByName(u"V"_s).SetAsInteger(-ds.FieldByName(u"V"_s).AsInteger());
        ds.Post();
        // A bookmark belongs to the row and not to its place, so it holds although the row has
        // moved.
        EXPECT_EQ(ds.GetBookmark(), row);
    }
    EXPECT_EQ(Column(ds, "N"), "5,4,3,2,1");
    ds.SetIndexFieldNames({});
    EXPECT_EQ(Column(ds, "N"), "1,2,3,4,5");
    // The refused order leaves the former one, here none, in force.
    EXPECT_THROW(ds.SetIndexFieldNames(u"V;Absent"_s), EDatabaseError);
    EXPECT_EQ(ds.IndexFieldNames(), "");
}

TEST(DataSet, InsertPutsARowBeforeTheCurrentOne) {
    TClientDataSet ds;
    Numbers(ds, 2);
    ds.Last();
    for (int i = 10; i < 80; ++i) { // more often than there is room between two numbers
        // Each new row becomes current after Post, so the next goes in front of it: 10 before 2,
        // 11 before 10, up to 79 right behind 1.
        ds.Insert();
        ds.FieldByName(u"N"_s).SetAsInteger(i);
        ds.Post();
    }
    EXPECT_TRUE(Column(ds, "N").startsWith(u"1,79,78,77"_s));
    EXPECT_TRUE(Column(ds, "N").endsWith(u"12,11,10,2"_s));
}

TEST(DataSet, CancelBringsTheFormerRowBack) {
    TClientDataSet ds;
    Numbers(ds, 3);
    ds.SetRecNo(2);
    ds.Append();
    EXPECT_TRUE(ds.FieldByName(u"N"_s).IsNull());
    // A row being appended does not count until it is posted.
    EXPECT_EQ(ds.RecordCount(), 3);
    ds.Cancel();
    // Cancel returns to the row that was current before Append, not to the last one.
    EXPECT_EQ(Text(ds, "N"), "2");
    ds.Edit();
    ds.FieldByName(u"N"_s).SetAsInteger(7);
    EXPECT_EQ(ds.FieldByName(u"N"_s).OldValue(), QVariant(2));
    EXPECT_EQ(Text(ds, "N"), "7");
    ds.Cancel();
    EXPECT_EQ(Text(ds, "N"), "2");
    ds.Append(); // nothing written: the move drops it
    ds.First();
    EXPECT_EQ(ds.RecordCount(), 3);
    ds.Append();
    ds.FieldByName(u"N"_s).SetAsInteger(4);
    ds.First(); // written: the move posts it
    EXPECT_EQ(Column(ds, "N"), "1,2,3,4");
}

TEST(DataSet, NullAndEmptyTextsAreFoundAlike) {
    TClientDataSet ds;
    Create(ds, "Cod_Mag:W30 Varianta:W5 N:I");
    Add(ds, {u"B"_s, QVariant(), 1});
    Add(ds, {u"A"_s, u"x"_s, QVariant()});
    Add(ds, {u"A"_s, u""_s, 0});
    ds.SetIndexFieldNames(u"COD_MAG;varianta"_s);
    // The empty Varianta sorts before "x", and the Null number in the middle row shows as nothing
    // between the commas. Field names are matched without regard to case.
    EXPECT_EQ(Column(ds, "N"), "0,,1");
    // A key may give fewer values than the order has fields, but not more, and without an order
    // FindKey throws.
    EXPECT_TRUE(ds.FindKey({u"B"_s}));
    EXPECT_TRUE(ds.FindKey({u"B"_s, u""_s}));
    EXPECT_TRUE(ds.FindKey({u"A"_s, QVariant()}));
    EXPECT_EQ(Text(ds, "N"), "0");
    EXPECT_FALSE(ds.FindKey({u"A"_s, u"y"_s}));
    EXPECT_EQ(Text(ds, "N"), "0"); // unmoved
    // The first row in this order has N = 0, so stopping there would mean that Null was taken for
    // 0.
    EXPECT_TRUE(ds.Locate(u"N"_s, QVariant()));
    EXPECT_EQ(Text(ds, "Varianta"), "x"); // for numbers Null is not 0
    EXPECT_THROW(ds.FindKey({u"A"_s, u""_s, 1}), EDatabaseError);
    ds.SetIndexFieldNames({});
    EXPECT_THROW(ds.FindKey({u"A"_s}), EDatabaseError);
}

TEST(DataSet, LocateByCaseBeginningAndSeveralFields) {
    TClientDataSet ds;
    Create(ds, "Nume:W30 N:I");
    // Every name occurs twice, 100 rows apart: Nume42 has N = 42 and 142.
    for (int i = 0; i < 200; ++i) Add(ds, {u"Nume%1"_s.arg(i % 100), i});
    ds.First();
    for (int repeat = 0; repeat < 6; ++repeat) { // the first searches walk, later ones use an order made for them
        SCOPED_TRACE(repeat);
        EXPECT_FALSE(ds.Locate(u"Nume"_s, u"nume42"_s));
        EXPECT_FALSE(ds.Locate(u"Nume"_s, u"Nume4"_s, {loCaseInsensitive}) && Text(ds, "N") != u"4"_s);
        EXPECT_TRUE(ds.Locate(u"Nume"_s, u"nUME42"_s, {loCaseInsensitive}));
        EXPECT_EQ(Text(ds, "N"), "42");
        EXPECT_TRUE(ds.Locate(u"N;Nume"_s, {142, u"Nume42"_s}));
        EXPECT_EQ(Text(ds, "N"), "142");
        // All fields must match in the same row; Nume43 belongs to 43 and 143.
        EXPECT_FALSE(ds.Locate(u"N;Nume"_s, {142, u"Nume43"_s}));
        EXPECT_TRUE(ds.Locate(u"Nume"_s, u"Nume9"_s, {loPartialKey}));
        EXPECT_EQ(Text(ds, "N"), "9");
        // A number may be given as text: "199" finds 199. A text that is no number, or a field
        // that does not exist, is simply not found.
        EXPECT_TRUE(ds.Locate(u"Nume;N"_s, {u"Nume99"_s, u"199"_s}, {loPartialKey}));
        EXPECT_FALSE(ds.Locate(u"N"_s, u"no number"_s));
        EXPECT_FALSE(ds.Locate(u"Absent;N"_s, {1, 2}));
        // Every other time the filter hides the first hundred rows, so the same search must reach
        // 142 instead of 42. An order made for an earlier search must not bring hidden rows back.
        ds.SetFilter(repeat % 2 ? "N>=100" : "");
        ds.SetFiltered(true);
        EXPECT_TRUE(ds.Locate(u"Nume"_s, u"Nume42"_s));
        EXPECT_EQ(Text(ds, "N"), repeat % 2 ? "142" : "42");
        ds.SetFiltered(false);
    }
    // Unlike an unknown field, a number of values that differs from the number of fields is an
    // error.
    EXPECT_THROW(ds.Locate(u"N;Nume"_s, 1), EDatabaseError);
}

TEST(DataSet, EveryTextBeginsWithTheEmptyOne) {
    for (const char* order : {"", "Nume", "N;Nume"}) {
        for (const int rows : {1, 100}) { // few are walked, many searched
            TClientDataSet ds;
            Create(ds, "Nume:W30 N:I");
            for (int i = 0; i < rows; ++i) Add(ds, {QVariant(), i});
            Add(ds, {u"x"_s, 7});
            ds.SetIndexFieldNames(order);
            for (int repeat = 0; repeat < 6; ++repeat) {
                // Starts away from the expected row, so a search that reports success without
                // moving is noticed.
                ds.Last();
                // An empty beginning fits every text and Null too, so the row with N = 0 has to be
                // found in each order.
                EXPECT_TRUE(ds.Locate(u"N;Nume"_s, {0, u""_s}, {loPartialKey})) << order << rows;
                EXPECT_EQ(Text(ds, "N"), "0");
                ds.Last();
                EXPECT_TRUE(ds.Locate(u"Nume"_s, u""_s, {loPartialKey, loCaseInsensitive})) << order << rows;
                EXPECT_EQ(Text(ds, "N"), "0");
            }
        }
    }
}

TEST(DataSet, ARefusedFilterChangesNothing) {
    TClientDataSet ds;
    Numbers(ds, 5);
    ds.SetFilter(u"N>2"_s);
    ds.SetFiltered(true);
    // On the last row, so that a refused filter that still returned to the first would show.
    ds.Last();
    EXPECT_THROW(ds.SetFilter(u"N>"_s), EDatabaseError);
    EXPECT_THROW(ds.SetFilter(u"Absent=1"_s), EDatabaseError);
    EXPECT_EQ(ds.Filter(), "N>2");
    EXPECT_EQ(Text(ds, "N"), "5");
    ds.SetFilter(u"N>2"_s); // the same again: callers walk on from the first row
    EXPECT_EQ(Text(ds, "N"), "3");
}

TEST(DataSet, AfterScrollCountsWhatSucceeded) {
    TClientDataSet source, ds;
    Numbers(source, 3);
    int scrolled = 0;
    ds.AfterScroll = [&](TDataSet&) { ++scrolled; };
    ds.DisableControls();
    ds.CloneCursor(source);
    ds.First();
    ds.Next();
    ds.Locate(u"N"_s, 99);
    // The opening by CloneCursor, First and Next make three; the Locate finds no 99 and adds
    // nothing. Disabled controls do not hold the event back.
    EXPECT_EQ(scrolled, 3);
    // The handler clears the very member it was called through, so the dataset must keep it alive
    // until it returns.
    ds.AfterScroll = [&](TDataSet& d) { // takes itself off, and moves its own dataset, which must not call it again
        d.AfterScroll = nullptr;
        ++scrolled;
        d.First();
    };
    ds.Next();
    ds.Next();
    // Only the first Next adds one: the First inside the handler does not call it, and by the
    // second Next it is gone.
    EXPECT_EQ(scrolled, 4);
}

TEST(DataSet, AFailedPostKeepsTheEdit) {
    TClientDataSet ds;
    ds.FieldDefs().Add(u"N"_s, ftInteger, 0, true);
    ds.FieldDefs().Add(u"T"_s, ftWideString, 3);
    ds.CreateDataSet();
    ds.BeforePost = [](TDataSet& d) {
        if (d.FieldByName(u"T"_s).AsString() == u"no"_s) throw EMesajUtilizator(u"stop"_s);
    };
    ds.Append();
    ds.FieldByName(u"T"_s).SetAsString(u"no"_s);
    EXPECT_THROW(ds.Post(), EMesajUtilizator);
    // An exception from BeforePost reaches the caller, and the new row stays open with what was
    // written.
    EXPECT_EQ(ds.State(), dsInsert);
    ds.FieldByName(u"T"_s).SetAsString(u"yes"_s);
    // Moving away posts the written row first, so the missing N stops the move as well.
    EXPECT_THROW(ds.First(), EDatabaseError); // N must have a value
    EXPECT_EQ(ds.FieldByName(u"T"_s).AsString(), "yes");
    // daAbort turns the error into EAbort; the edit still stays open, so N can be filled in and
    // posted.
    ds.OnPostError = [](TDataSet&, const EDatabaseError&) { return daAbort; };
    EXPECT_THROW(ds.Post(), EAbort);
    ds.FieldByName(u"N"_s).SetAsInteger(1);
    ds.Post();
    EXPECT_EQ(ds.RecordCount(), 1);
}

TEST(DataSet, DetailsFollowTheirMaster) {
    TClientDataSet master, detail;
    Create(master, "Cod:W10 Tip:I");
    Create(detail, "CodMaster:W10 Nr:I");
    for (const char* cod : {"A", "B", "C"}) Add(master, {cod, 1});
    // Odd numbers go to A and even ones to B; C gets none.
    for (int i = 0; i < 6; ++i) Add(detail, {i % 2 ? "A" : "B", i});
    // The order must begin with the field that is matched with the master's Cod.
    detail.SetIndexFieldNames(u"CodMaster;Nr"_s);
    {
        TDataSource link(&master);
        detail.SetMasterFields(u"Cod"_s);
        detail.SetMasterSource(&link);
        // Details follow even while the master's controls are disabled.
        master.DisableControls();
        master.First();
        EXPECT_EQ(Column(detail, "Nr"), "1,3,5");
        master.Next();
        EXPECT_EQ(Column(detail, "Nr"), "0,2,4");
        detail.Append();
        detail.FieldByName(u"Nr"_s).SetAsInteger(7);
        detail.Post();
        // A new detail takes the master's value by itself; only Nr was written.
        EXPECT_EQ(Text(detail, "CodMaster"), "B");
        master.Next();
        EXPECT_TRUE(detail.IsEmpty());
        master.Prior();
        EXPECT_EQ(detail.RecordCount(), 4);
        // The link leads to master itself, which would then be its own master.
        EXPECT_THROW(master.SetMasterSource(&link), EDatabaseError);
        master.EmptyDataSet();
        EXPECT_TRUE(detail.IsEmpty());
    }
    // The source is gone with its block, and the detail shows all its rows again: the six and the
    // one appended.
    EXPECT_EQ(detail.RecordCount(), 7);
}

TEST(DataSet, SourcesHearOfChangesUnlessControlsAreDisabled) {
    struct TListener : IDataListener {
        QStringList Heard;
        TDataSet* Typing = nullptr;
        // No field means that more than one field may have changed, and is noted as "*".
        void DataChange(TField* field) override { Heard += field ? field->FieldName() : u"*"_s; }
        void UpdateData() override {
            if (Typing) Typing->FieldByName(u"V"_s).SetAsInteger(99);
        }
    } listener;
    auto ds = std::make_unique<TClientDataSet>();
    Numbers(*ds, 2);
    TDataSource source(ds.get());
    source.AddListener(&listener);
    ds->Edit();
    ds->FieldByName(u"N"_s).SetAsInteger(5);
    ds->FieldByName(u"N"_s).SetAsInteger(5); // no change
    EXPECT_EQ(listener.Heard.join(u' '), "N");
    {
        // Moves under the locks are not reported one by one. The inner lock ending changes
        // nothing; when the outer one ends, a single "*" stands for both moves.
        TControlsLock outer(*ds), inner(*ds);
        listener.Heard.clear();
        ds->Next();
        ds->First();
        EXPECT_TRUE(listener.Heard.isEmpty());
    }
    EXPECT_EQ(listener.Heard.join(u' '), "*");
    ds->Edit(); // what stands typed in a control counts as written
    listener.Typing = ds.get();
    // Next asks the listener for its text before leaving, and the 99 it writes is posted with the
    // row.
    ds->Next();
    // Otherwise the listener could write 99 into further rows.
    listener.Typing = nullptr;
    ds->First();
    EXPECT_EQ(Text(*ds, "V"), "99");
    ds.reset();
    // The source outlives its dataset and must not keep a pointer to it.
    EXPECT_EQ(source.DataSet(), nullptr);
    source.RemoveListener(&listener);
}

TEST(DataSet, CalculatedFieldsAreMadeOncePerChange) {
    TClientDataSet ds;
    ds.FieldDefs().AddCalculated(u"Dublu"_s, ftInteger);
    int calls = 0;
    ds.OnCalcFields = [&](TDataSet& d) {
        ++calls;
        d.FieldByName(u"Dublu"_s).SetAsInteger(2 * d.FieldByName(u"N"_s).AsInteger());
    };
    Create(ds, "N:I");
    for (int i = 1; i <= 3; ++i) Add(ds, {i});
    EXPECT_EQ(Column(ds, "Dublu"), "2,4,6");
    // The second reading uses the values already made, so three rows cost three calls.
    EXPECT_EQ(Column(ds, "Dublu"), "2,4,6");
    EXPECT_EQ(calls, 3);
    ds.First();
    ds.Edit();
    ds.FieldByName(u"N"_s).SetAsInteger(10);
    // Within an edit the value follows at once, before Post.
    EXPECT_EQ(Text(ds, "Dublu"), "20");
    ds.Post();
    EXPECT_EQ(Column(ds, "Dublu"), "20,4,6");
    EXPECT_THROW(ds.SetIndexFieldNames(u"Dublu"_s), EDatabaseError);
    // Dublu was defined first, yet it comes after N.
    EXPECT_EQ(ds.Fields(1).FieldName(), "Dublu"); // behind the stored ones
}

} // namespace
