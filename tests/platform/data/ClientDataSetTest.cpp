// The table in memory: named and unique indexes, clones, contents that change hands, the change log, files.
#include "Support.h"

#include "platform/data/DataPacket.h"

#include <QBuffer>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// Drives tables in memory through their cursors and reads each view back as one text, so that both
// the order and the rows let through by a filter show. Create builds a table from a short
// description of its fields, Add posts a row and Column joins the values of one field, leaving the
// cursor on the last row. Several cursors can stand on the same rows, and what one of them posts
// or deletes moves the others. ErrorOf turns a database error into its message and lets other
// exceptions pass.
QString ErrorOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const EDatabaseError& e) {
        return e.Message();
    }
    return u"no error"_s;
}

TEST(ClientDataSet, AnIndexWithADescendingField) {
    TClientDataSet ds;
    Create(ds, "Ordine:I Cod:W30 Lung:F Nr:I");
    ds.SetIndexName(u"Index1"_s); // counts from the moment when the index exists
    Add(ds, {1, u"a"_s, 10, 1});
    Add(ds, {1, u"b"_s, 10, 2});
    Add(ds, {1, u"a"_s, 20, 3});
    Add(ds, {1, u"a"_s, 10, 4});
    Add(ds, {0, u"z"_s, 1, 5});
    EXPECT_EQ(Column(ds, "Nr"), "1,2,3,4,5");
    // Only Lung is descending, so within Ordine 1 and Cod "a" the length 20 (Nr 3) precedes 10. Nr
    // 1 and 4 have equal keys and stay in the order of adding.
    ds.AddIndex(u"Index1"_s, u"Ordine;Cod;Lung"_s, {}, u"Lung"_s);
    EXPECT_EQ(Column(ds, "Nr"), "5,3,1,4,2");
    // Of several rows with the same key the first in the index is found, here Nr 1 and not 4.
    EXPECT_TRUE(ds.FindKey({1, u"a"_s, 10}));
    EXPECT_EQ(ds.FieldByName(u"Nr"_s).AsInteger(), 1);
    EXPECT_THROW(ds.AddIndex(u"INDEX1"_s, u"Cod"_s), EDatabaseError);
    EXPECT_THROW(ds.DeleteIndex(u"Absent"_s), EDatabaseError);
    // An order by field names and one by a named index exclude each other: setting either clears
    // the other.
    ds.SetIndexFieldNames(u"Nr"_s);
    EXPECT_EQ(ds.IndexName(), "");
    ds.SetIndexName(u"Index1"_s);
    EXPECT_EQ(ds.IndexFieldNames(), "");
    // Deleting the index in use brings back the order of adding.
    ds.DeleteIndex(u"Index1"_s);
    EXPECT_EQ(Column(ds, "Nr"), "1,2,3,4,5");
    // Here ixDescending turns the whole index round, and the search follows its rules too: "B"
    // finds "b".
    ds.AddIndex(u"FaraLitere"_s, u"Cod"_s, {ixCaseInsensitive, ixDescending});
    ds.SetIndexName(u"FaraLitere"_s);
    EXPECT_TRUE(ds.FindKey({u"B"_s}));
    EXPECT_EQ(Column(ds, "Cod"), "z,b,a,a,a");
}

TEST(ClientDataSet, UniqueKeys) {
    TClientDataSet ds;
    Create(ds, "Cod:W30 Nr:I");
    Add(ds, {u"a"_s, 1});
    Add(ds, {u"b"_s, 2});
    ds.AddIndex(u"Primar"_s, u"Cod"_s, {ixPrimary, ixUnique});
    ds.Append();
    ds.Fields(0).SetAsString(u"a"_s);
    EXPECT_EQ(ErrorOf([&] { ds.Post(); }), "Key violation.");
    // A refused Post leaves the row in insert with its values, so the key can be corrected and
    // posted again.
    EXPECT_EQ(ds.State(), dsInsert);
    EXPECT_EQ(ds.Fields(0).AsString(), "a");
    ds.Fields(0).SetAsString(u"c"_s);
    ds.Post();
    ds.Edit();
    ds.Fields(0).SetAsString(u"b"_s);
    // Moving the cursor posts the pending edit first, so the violation comes out of First.
    EXPECT_EQ(ErrorOf([&] { ds.First(); }), "Key violation.");
    ds.Cancel();
    ds.Edit(); // a row is no rival of its own
    ds.Fields(1).SetAsInteger(7);
    ds.Fields(0).SetAsString(u"c2"_s);
    ds.Post();
    TClientDataSet clone;
    clone.CloneCursor(ds);
    // The unique index guards the shared rows, not one cursor: the clone has not chosen it as its
    // order and is refused all the same.
    EXPECT_EQ(ErrorOf([&] { Add(clone, {u"a"_s, 9}); }), "Key violation.");
    clone.Cancel();
    ds.DeleteIndex(u"Primar"_s);
    // Without the index a second "a" is accepted, and this duplicate then prevents the index from
    // being made again. The failed attempt must leave no definition behind.
    Add(ds, {u"a"_s, 4});
    EXPECT_EQ(ErrorOf([&] { ds.AddIndex(u"Primar"_s, u"Cod"_s, {ixUnique}); }), "Key violation.");
    EXPECT_EQ(ds.IndexDefs().IndexOf(u"Primar"_s), -1);
}

TEST(ClientDataSet, AUniqueIndexFromTheDefinitionsHoldsWhileItIsTheOrder) {
    TClientDataSet ds;
    ds.IndexDefs().Add(u"IndexPrimar"_s, u"Cod"_s, {ixPrimary, ixUnique});
    Create(ds, "Cod:W30 Nr:I");
    Add(ds, {u"a"_s, 1});
    // The index is defined but is not the order yet, so the second "a" passes. Choosing it later
    // does not complain about the two rows already there; it only refuses a third.
    Add(ds, {u"a"_s, 2});
    ds.SetIndexName(u"IndexPrimar"_s);
    EXPECT_EQ(ErrorOf([&] { Add(ds, {u"a"_s, 3}); }), "Key violation.");
    ds.Cancel();
    EXPECT_EQ(ds.RecordCount(), 2);
}

TEST(ClientDataSet, ClonesShareRowsButNotViews) {
    TClientDataSet clone;
    {
        TClientDataSet source;
        Create(source, "Cod:W30 Nr:I");
        // The codes run against the numbers, "e" for 1 down to "a" for 5, so that an order by Cod
        // shows as falling numbers.
        for (int i = 1; i <= 5; ++i) Add(source, {QString(QChar(u'f' - i)), i});
        source.SetIndexFieldNames(u"Cod"_s);
        source.SetFilter(u"Nr>2"_s);
        source.SetFiltered(true);
        // A plain clone takes over order and filter from the source.
        clone.CloneCursor(source);
        EXPECT_EQ(Column(clone, "Nr"), "5,4,3");
        // The first flag starts the clone without order and filter.
        clone.CloneCursor(source, true);
        EXPECT_EQ(Column(clone, "Nr"), "1,2,3,4,5");
        clone.SetFilter(u"Nr<5"_s);
        clone.SetFiltered(true);
        // The second flag keeps the clone's own settings: its filter Nr<5 stays and the order by
        // Cod is not taken over.
        clone.CloneCursor(source, false, true);
        EXPECT_EQ(Column(clone, "Nr"), "1,2,3,4");

        clone.SetFiltered(false);
        clone.Locate(u"Nr"_s, 4);
        source.Locate(u"Nr"_s, 4);
        clone.Edit(); // takes the row out of the source's view
        clone.FieldByName(u"Nr"_s).SetAsInteger(0);
        clone.Post();
        // The source saw 5,4,3 and stood on 4. That row is now 0 and fails Nr>2, so the source
        // moves to the next one, 3.
        EXPECT_EQ(source.FieldByName(u"Nr"_s).AsInteger(), 3);
        source.Locate(u"Nr"_s, 5);
        clone.Locate(u"Nr"_s, 5);
        clone.Edit();
        source.Delete(); // the clone's edit has lost its row
        EXPECT_EQ(clone.State(), dsBrowse);

        QBuffer buffer;
        buffer.open(QIODevice::ReadWrite);
        source.SaveToStream(buffer);
        buffer.seek(0);
        // Loading gives the source new rows of its own and leaves the clone on the old ones, so
        // EmptyDataSet below does not reach them.
        source.LoadFromStream(buffer);
        source.EmptyDataSet();
    }
    EXPECT_EQ(Column(clone, "Nr"), "1,2,3,0"); // still on the old rows, which live as long as it does
}

TEST(ClientDataSet, AnEditWhoseRowAnotherCursorTakesOutOfTheView) {
    TClientDataSet ds, clone;
    Create(ds, "Nr:I");
    for (int i = 1; i <= 6; ++i) Add(ds, {i});
    ds.SetFilter(u"Nr>0"_s);
    ds.SetFiltered(true);
    // The clone starts without the filter and still sees rows that have turned negative, while
    // these leave the view of ds.
    clone.CloneCursor(ds, true);
    const auto take = [&](int nr) {
        clone.Locate(u"Nr"_s, nr);
        clone.Edit();
        clone.Fields(0).SetAsInteger(-nr);
        clone.Post();
    };
    const auto edit = [&](int nr) {
        ds.Locate(u"Nr"_s, nr);
        ds.Edit();
    };
    edit(3);
    take(3);
    // The row in edit is no longer in the view, so it has no number there.
    EXPECT_EQ(ds.RecNo(), 0);
    ds.Cancel();
    EXPECT_EQ(ds.Fields(0).AsString(), "4"); // the next one
    EXPECT_EQ(ds.RecNo(), 3);
    // Now a row before the edited one goes too. The view shrinks from 1,2,4,5,6 to 2,5,6, and
    // Cancel must still find 5 rather than count from the old position.
    edit(4);
    take(4);
    take(1);
    ds.Cancel();
    EXPECT_EQ(ds.Fields(0).AsString(), "5");
    edit(5);
    take(5);
    take(2);
    // Deletes the edited row itself although it has left the view: -5 is missing from the clone's
    // rows below, and 6 is untouched.
    ds.Delete();
    EXPECT_EQ(ds.Fields(0).AsString(), "6");
    EXPECT_EQ(Column(clone, "Nr"), "-1,-2,-3,-4,6");
    edit(6);
    take(6);
    ds.Next(); // ends the edit
    EXPECT_TRUE(ds.IsEmpty() && ds.Eof());
}

TEST(ClientDataSet, ContentsChangeHandsWhileTheObjectStays) {
    TClientDataSet ds, loaded;
    Create(ds, "Cod:W30 Nr:I");
    TField& cod = ds.FieldByName(u"Cod"_s);
    cod.SetDisplayLabel(u"Code"_s);
    ds.AddIndex(u"DupaCod"_s, u"Cod"_s, {ixUnique});
    ds.AddIndex(u"DupaNr"_s, u"Nr"_s);
    ds.SetIndexFieldNames(u"Nr"_s);
    ds.SetFilter(u"Cod<>''"_s);
    Create(loaded, "Pret:F Cod:W30");
    Add(loaded, {1.5, u"b"_s});
    Add(loaded, {0.5, u"a"_s});
    // Moves the rows over and closes the giver. Settings whose fields still exist survive: the
    // filter and the index on Cod stay, while the order and the index on Nr go.
    ds.TakeContents(loaded);
    EXPECT_FALSE(loaded.Active());
    EXPECT_EQ(Column(ds, "Cod"), "b,a"); // the order by a field that is gone is dropped
    // Field objects are matched by name, so a reference taken before stays good even though Cod
    // moves from place 0 to 1.
    EXPECT_EQ(&ds.FieldByName(u"Cod"_s), &cod);
    EXPECT_EQ(cod.Index(), 1);
    EXPECT_EQ(cod.DisplayLabel(), "Code");
    EXPECT_EQ(ds.Filter(), "Cod<>''");
    EXPECT_FALSE(ds.LogChanges());
    EXPECT_EQ(ds.IndexDefs().Count(), 1);
    // The index that was kept applies to the rows that came in, where "a" already exists.
    EXPECT_EQ(ErrorOf([&] { Add(ds, {1, u"a"_s}); }), "Key violation.");
    ds.Cancel();

    // A copy shares the columns until one side writes.
    TClientDataSet copy;
    copy.SetContents(ds.Contents());
    copy.Edit();
    copy.Fields(1).SetAsString(u"changed"_s);
    copy.Post();
    EXPECT_EQ(Column(copy, "Cod"), "changed,a");
    EXPECT_EQ(Column(ds, "Cod"), "b,a");
    // SetContents leaves the change log on, unlike TakeContents above.
    EXPECT_TRUE(copy.LogChanges());
}

TEST(ClientDataSet, TheChangeLogBringsRowsBack) {
    TClientDataSet ds;
    Create(ds, "Cod:W30 Nr:I");
    for (int i = 1; i <= 3; ++i) Add(ds, {QString::number(i), i});
    ds.SetLogChanges(true);
    ds.First();
    for (int twice = 0; twice < 2; ++twice) {
        ds.Edit();
        ds.Fields(0).SetAsString(u"x"_s);
        ds.Fields(1).SetAsInteger(10 + twice);
        ds.Post();
    }
    Add(ds, {u"4"_s, 4});
    Add(ds, {u"5"_s, 5});
    ds.Delete();
    // Counts changed rows, not steps: the first row was edited twice and counts once, and row 5
    // was added and deleted again and counts for nothing. Row 4 is the second.
    EXPECT_EQ(ds.ChangeCount(), 2);
    ds.Locate(u"Nr"_s, 2);
    ds.Delete();
    EXPECT_EQ(ds.ChangeCount(), 3);
    EXPECT_EQ(Column(ds, "Cod"), "x,3,4");
    // Deleted rows are kept for CancelUpdates but do not count as present.
    EXPECT_EQ(ds.Contents().Rows.Count(), 3);
    ds.CancelUpdates();
    EXPECT_EQ(Column(ds, "Cod"), "1,2,3");
    EXPECT_EQ(ds.ChangeCount(), 0);
    ds.Delete();
    // Makes the changes final, so the CancelUpdates that follows has nothing to bring back.
    EXPECT_EQ(ds.ApplyUpdates(0), 0);
    ds.CancelUpdates();
    EXPECT_EQ(Column(ds, "Cod"), "1,2"); // Column went to the last row
}

TEST(ClientDataSet, NumbersNewRows) {
    TClientDataSet ds;
    Create(ds, "ID:ID Cod:W30");
    Add(ds, {QVariant(), u"a"_s});
    // A number given by hand moves the counter on, so the next row gets 11 and not 2.
    Add(ds, {10, u"b"_s});
    Add(ds, {QVariant(), u"c"_s});
    EXPECT_EQ(Column(ds, "ID"), "1,10,11");
}

TEST(ClientDataSet, FilesAndFailures) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"Tabel.cds"_s);
    TClientDataSet ds;
    // There is neither a file name nor any contents to open, and below no fields to create a table
    // from.
    EXPECT_EQ(ErrorOf([&] { ds.Open(); }), "Missing data");
    EXPECT_THROW(ds.CreateDataSet(), EDatabaseError);
    Create(ds, "Cod:W30 Nr:I");
    Add(ds, {u"a"_s, 1});
    ds.SaveToFile(path);
    TClientDataSet other;
    other.SetFileName(path);
    other.Open();
    EXPECT_EQ(Column(other, "Cod"), "a");
    // Rows that come from a file are the starting state, not changes.
    EXPECT_EQ(other.ChangeCount(), 0);
    other.Close();
    other.SetFilter(u"Absent=1"_s);
    EXPECT_THROW(other.Open(), EDatabaseError); // Open refuses what does not fit,
    EXPECT_FALSE(other.Active());
    other.LoadFromFile(); // loading drops it
    EXPECT_EQ(other.Filter(), "");
    // A load that fails leaves the table closed, even though it was open before.
    EXPECT_TRUE(ErrorOf([&] { other.LoadFromFile(folder.filePath(u"Absent.cds"_s)); }).contains(u"Absent.cds"_s));
    EXPECT_FALSE(other.Active());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("text");
    file.close();
    EXPECT_TRUE(ErrorOf([&] { other.LoadFromFile(path); }).startsWith(path));
}

} // namespace
