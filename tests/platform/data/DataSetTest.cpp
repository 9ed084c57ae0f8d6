// The rules of the cursor: moves, edits, searches, orders, events, and details that follow a master.
#include "Support.h"

#include "platform/data/DataSource.h"

#include <gtest/gtest.h>

namespace {

QString Text(TDataSet& ds, const char* field) { return ds.FieldByName(QString::fromLatin1(field)).AsString(); }

// N = 1 to count.
void Numbers(TClientDataSet& ds, int count) {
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
    EXPECT_EQ(ds.MoveBy(5), 2);
    EXPECT_TRUE(ds.Eof());
    EXPECT_EQ(ds.RecNo(), 3);
    ds.Next();
    EXPECT_EQ(Text(ds, "N"), "3");
    ds.SetRecNo(-7);
    EXPECT_EQ(ds.GetRecordIndex(), 0);
    ds.SetRecordIndex(99);
    EXPECT_EQ(ds.RecNo(), 3);
    ds.EmptyDataSet();
    EXPECT_TRUE(ds.Bof() && ds.Eof() && ds.IsEmpty());
    EXPECT_EQ(ds.RecNo(), 0);
    EXPECT_TRUE(ds.FieldByName("N").IsNull());
    EXPECT_THROW(ds.Delete(), EDatabaseError);
    ds.Close();
    EXPECT_EQ(ds.GetRecordIndex(), -1);
    EXPECT_EQ(ds.RecordCount(), 0);
    EXPECT_THROW(ds.First(), EDatabaseError);
    EXPECT_THROW(ds.FindField("N")->AsInteger(), EDatabaseError);
    ds.Cancel();
    ds.Close();
}

TEST(DataSet, OtherRowsAreReadWhileTheCursorAndItsEditStay) {
    TClientDataSet ds;
    Create(ds, "N:I V:I");
    ds.FieldDefs().AddCalculated("C", ftInteger);
    ds.CreateDataSet();
    ds.OnCalcFields = [](TDataSet& d) { d.FieldByName("C").SetAsInteger(d.FieldByName("N").AsInteger() * 10); };
    for (int i = 1; i <= 3; ++i) Add(ds, {i, i});
    const auto look = [&](int recNo) {
        const TRowLook row(ds, recNo);
        return u"%1 %2 %3"_s.arg(Text(ds, "N"), Text(ds, "C")).arg(ds.RecNo());
    };
    int scrolls = 0;
    ds.SetRecNo(2);
    ds.AfterScroll = [&](TDataSet&) { ++scrolls; };
    ds.Edit();
    ds.FieldByName("N").SetAsInteger(7);
    EXPECT_EQ(look(3), "3 30 3");
    EXPECT_EQ(look(2), "2 20 2"); // as stored
    EXPECT_EQ(Text(ds, "N") + Text(ds, "C"), "770");
    EXPECT_EQ(ds.State(), dsEdit);
    ds.Post();
    EXPECT_EQ(ds.RecNo(), 2);
    EXPECT_EQ(scrolls, 0);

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
        if (ds.FieldByName("N").AsInteger() % 2)
            ds.Delete();
        else
            ds.Next();
    }
    EXPECT_EQ(met, "123456789");
    EXPECT_EQ(Column(ds, "N"), "2,4,6,8");

    ds.SetFilter("V>2");
    ds.SetFiltered(true);
    for (met.clear(); !ds.IsEmpty();) {
        met += Text(ds, "N");
        ds.Edit();
        ds.FieldByName("V").SetAsInteger(0);
        ds.Post();
    }
    EXPECT_EQ(met, "468");
}

TEST(DataSet, APostThatLeavesTheViewGoesToTheNextRow) {
    TClientDataSet ds;
    Numbers(ds, 5);
    ds.SetFilter("V>2");
    ds.SetFiltered(true);
    ds.Edit();
    ds.FieldByName("V").SetAsInteger(0);
    ds.Post();
    EXPECT_EQ(Text(ds, "N"), "4");
    ds.Last();
    ds.Edit();
    ds.FieldByName("V").SetAsInteger(0);
    ds.Post();
    EXPECT_EQ(Text(ds, "N"), "4");
    EXPECT_TRUE(ds.Eof());
    Add(ds, {6, 1}); // never in the view
    EXPECT_EQ(Text(ds, "N"), "4");
}

TEST(DataSet, ARowMovesWithItsKeyAndStaysCurrent) {
    TClientDataSet ds;
    Numbers(ds, 5);
    ds.SetIndexFieldNames("V");
    for (TBookmark row : ds.VisibleRows()) { // turns the order round: a plain loop would meet rows twice
        ds.GotoBookmark(row);
        ds.Edit();
        ds.FieldByName("V").SetAsInteger(-ds.FieldByName("V").AsInteger());
        ds.Post();
        EXPECT_EQ(ds.GetBookmark(), row);
    }
    EXPECT_EQ(Column(ds, "N"), "5,4,3,2,1");
    ds.SetIndexFieldNames({});
    EXPECT_EQ(Column(ds, "N"), "1,2,3,4,5");
    EXPECT_THROW(ds.SetIndexFieldNames("V;Absent"), EDatabaseError);
    EXPECT_EQ(ds.IndexFieldNames(), "");
}

TEST(DataSet, InsertPutsARowBeforeTheCurrentOne) {
    TClientDataSet ds;
    Numbers(ds, 2);
    ds.Last();
    for (int i = 10; i < 80; ++i) { // more often than there is room between two numbers
        ds.Insert();
        ds.FieldByName("N").SetAsInteger(i);
        ds.Post();
    }
    EXPECT_TRUE(Column(ds, "N").startsWith("1,79,78,77"));
    EXPECT_TRUE(Column(ds, "N").endsWith("12,11,10,2"));
}

TEST(DataSet, CancelBringsTheFormerRowBack) {
    TClientDataSet ds;
    Numbers(ds, 3);
    ds.SetRecNo(2);
    ds.Append();
    EXPECT_TRUE(ds.FieldByName("N").IsNull());
    EXPECT_EQ(ds.RecordCount(), 3);
    ds.Cancel();
    EXPECT_EQ(Text(ds, "N"), "2");
    ds.Edit();
    ds.FieldByName("N").SetAsInteger(7);
    EXPECT_EQ(ds.FieldByName("N").OldValue(), QVariant(2));
    EXPECT_EQ(Text(ds, "N"), "7");
    ds.Cancel();
    EXPECT_EQ(Text(ds, "N"), "2");
    ds.Append(); // nothing written: the move drops it
    ds.First();
    EXPECT_EQ(ds.RecordCount(), 3);
    ds.Append();
    ds.FieldByName("N").SetAsInteger(4);
    ds.First(); // written: the move posts it
    EXPECT_EQ(Column(ds, "N"), "1,2,3,4");
}

TEST(DataSet, NullAndEmptyTextsAreFoundAlike) {
    TClientDataSet ds;
    Create(ds, "Cod_Mag:W30 Varianta:W5 N:I");
    Add(ds, {"B", QVariant(), 1});
    Add(ds, {"A", "x", QVariant()});
    Add(ds, {"A", "", 0});
    ds.SetIndexFieldNames("COD_MAG;varianta");
    EXPECT_EQ(Column(ds, "N"), "0,,1");
    EXPECT_TRUE(ds.FindKey({"B"}));
    EXPECT_TRUE(ds.FindKey({"B", ""}));
    EXPECT_TRUE(ds.FindKey({"A", QVariant()}));
    EXPECT_EQ(Text(ds, "N"), "0");
    EXPECT_FALSE(ds.FindKey({"A", "y"}));
    EXPECT_EQ(Text(ds, "N"), "0"); // unmoved
    EXPECT_TRUE(ds.Locate("N", QVariant()));
    EXPECT_EQ(Text(ds, "Varianta"), "x"); // for numbers Null is not 0
    EXPECT_THROW(ds.FindKey({"A", "", 1}), EDatabaseError);
    ds.SetIndexFieldNames({});
    EXPECT_THROW(ds.FindKey({"A"}), EDatabaseError);
}

TEST(DataSet, LocateByCaseBeginningAndSeveralFields) {
    TClientDataSet ds;
    Create(ds, "Nume:W30 N:I");
    for (int i = 0; i < 200; ++i) Add(ds, {u"Nume%1"_s.arg(i % 100), i});
    ds.First();
    for (int repeat = 0; repeat < 6; ++repeat) { // the first searches walk, later ones use an order made for them
        SCOPED_TRACE(repeat);
        EXPECT_FALSE(ds.Locate("Nume", "nume42"));
        EXPECT_FALSE(ds.Locate("Nume", "Nume4", {loCaseInsensitive}) && Text(ds, "N") != "4");
        EXPECT_TRUE(ds.Locate("Nume", "nUME42", {loCaseInsensitive}));
        EXPECT_EQ(Text(ds, "N"), "42");
        EXPECT_TRUE(ds.Locate("N;Nume", {142, "Nume42"}));
        EXPECT_EQ(Text(ds, "N"), "142");
        EXPECT_FALSE(ds.Locate("N;Nume", {142, "Nume43"}));
        EXPECT_TRUE(ds.Locate("Nume", "Nume9", {loPartialKey}));
        EXPECT_EQ(Text(ds, "N"), "9");
        EXPECT_TRUE(ds.Locate("Nume;N", {"Nume99", "199"}, {loPartialKey}));
        EXPECT_FALSE(ds.Locate("N", "no number"));
        EXPECT_FALSE(ds.Locate("Absent;N", {1, 2}));
        ds.SetFilter(repeat % 2 ? "N>=100" : "");
        ds.SetFiltered(true);
        EXPECT_TRUE(ds.Locate("Nume", "Nume42"));
        EXPECT_EQ(Text(ds, "N"), repeat % 2 ? "142" : "42");
        ds.SetFiltered(false);
    }
    EXPECT_THROW(ds.Locate("N;Nume", 1), EDatabaseError);
}

TEST(DataSet, ARefusedFilterChangesNothing) {
    TClientDataSet ds;
    Numbers(ds, 5);
    ds.SetFilter("N>2");
    ds.SetFiltered(true);
    ds.Last();
    EXPECT_THROW(ds.SetFilter("N>"), EDatabaseError);
    EXPECT_THROW(ds.SetFilter("Absent=1"), EDatabaseError);
    EXPECT_EQ(ds.Filter(), "N>2");
    EXPECT_EQ(Text(ds, "N"), "5");
    ds.SetFilter("N>2"); // the same again: callers walk on from the first row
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
    ds.Locate("N", 99);
    EXPECT_EQ(scrolled, 3);
    ds.AfterScroll = [&](TDataSet& d) { // takes itself off, and moves its own dataset, which must not call it again
        d.AfterScroll = nullptr;
        ++scrolled;
        d.First();
    };
    ds.Next();
    ds.Next();
    EXPECT_EQ(scrolled, 4);
}

TEST(DataSet, AFailedPostKeepsTheEdit) {
    TClientDataSet ds;
    ds.FieldDefs().Add("N", ftInteger, 0, true);
    ds.FieldDefs().Add("T", ftWideString, 3);
    ds.CreateDataSet();
    ds.BeforePost = [](TDataSet& d) {
        if (d.FieldByName("T").AsString() == "no") throw EMesajUtilizator("stop");
    };
    ds.Append();
    ds.FieldByName("T").SetAsString("no");
    EXPECT_THROW(ds.Post(), EMesajUtilizator);
    EXPECT_EQ(ds.State(), dsInsert);
    ds.FieldByName("T").SetAsString("yes");
    EXPECT_THROW(ds.First(), EDatabaseError); // N must have a value
    EXPECT_EQ(ds.FieldByName("T").AsString(), "yes");
    ds.OnPostError = [](TDataSet&, const EDatabaseError&) { return daAbort; };
    EXPECT_THROW(ds.Post(), EAbort);
    ds.FieldByName("N").SetAsInteger(1);
    ds.Post();
    EXPECT_EQ(ds.RecordCount(), 1);
}

TEST(DataSet, DetailsFollowTheirMaster) {
    TClientDataSet master, detail;
    Create(master, "Cod:W10 Tip:I");
    Create(detail, "CodMaster:W10 Nr:I");
    for (const char* cod : {"A", "B", "C"}) Add(master, {cod, 1});
    for (int i = 0; i < 6; ++i) Add(detail, {i % 2 ? "A" : "B", i});
    detail.SetIndexFieldNames("CodMaster;Nr");
    {
        TDataSource link(&master);
        detail.SetMasterFields("Cod");
        detail.SetMasterSource(&link);
        master.DisableControls();
        master.First();
        EXPECT_EQ(Column(detail, "Nr"), "1,3,5");
        master.Next();
        EXPECT_EQ(Column(detail, "Nr"), "0,2,4");
        detail.Append();
        detail.FieldByName("Nr").SetAsInteger(7);
        detail.Post();
        EXPECT_EQ(Text(detail, "CodMaster"), "B");
        master.Next();
        EXPECT_TRUE(detail.IsEmpty());
        master.Prior();
        EXPECT_EQ(detail.RecordCount(), 4);
        EXPECT_THROW(master.SetMasterSource(&link), EDatabaseError);
        master.EmptyDataSet();
        EXPECT_TRUE(detail.IsEmpty());
    }
    EXPECT_EQ(detail.RecordCount(), 7);
}

TEST(DataSet, SourcesHearOfChangesUnlessControlsAreDisabled) {
    struct TListener : IDataListener {
        QStringList Heard;
        TDataSet* Typing = nullptr;
        void DataChange(TField* field) override { Heard += field ? field->FieldName() : u"*"_s; }
        void UpdateData() override {
            if (Typing) Typing->FieldByName("V").SetAsInteger(99);
        }
    } listener;
    auto ds = std::make_unique<TClientDataSet>();
    Numbers(*ds, 2);
    TDataSource source(ds.get());
    source.AddListener(&listener);
    ds->Edit();
    ds->FieldByName("N").SetAsInteger(5);
    ds->FieldByName("N").SetAsInteger(5); // no change
    EXPECT_EQ(listener.Heard.join(u' '), "N");
    {
        TControlsLock outer(*ds), inner(*ds);
        listener.Heard.clear();
        ds->Next();
        ds->First();
        EXPECT_TRUE(listener.Heard.isEmpty());
    }
    EXPECT_EQ(listener.Heard.join(u' '), "*");
    ds->Edit(); // what stands typed in a control counts as written
    listener.Typing = ds.get();
    ds->Next();
    listener.Typing = nullptr;
    ds->First();
    EXPECT_EQ(Text(*ds, "V"), "99");
    ds.reset();
    EXPECT_EQ(source.DataSet(), nullptr);
    source.RemoveListener(&listener);
}

TEST(DataSet, CalculatedFieldsAreMadeOncePerChange) {
    TClientDataSet ds;
    ds.FieldDefs().AddCalculated("Dublu", ftInteger);
    int calls = 0;
    ds.OnCalcFields = [&](TDataSet& d) {
        ++calls;
        d.FieldByName("Dublu").SetAsInteger(2 * d.FieldByName("N").AsInteger());
    };
    Create(ds, "N:I");
    for (int i = 1; i <= 3; ++i) Add(ds, {i});
    EXPECT_EQ(Column(ds, "Dublu"), "2,4,6");
    EXPECT_EQ(Column(ds, "Dublu"), "2,4,6");
    EXPECT_EQ(calls, 3);
    ds.First();
    ds.Edit();
    ds.FieldByName("N").SetAsInteger(10);
    EXPECT_EQ(Text(ds, "Dublu"), "20");
    ds.Post();
    EXPECT_EQ(Column(ds, "Dublu"), "20,4,6");
    EXPECT_THROW(ds.SetIndexFieldNames("Dublu"), EDatabaseError);
    EXPECT_EQ(ds.Fields(1).FieldName(), "Dublu"); // behind the stored ones
}

} // namespace
