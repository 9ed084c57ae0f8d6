// The table in memory: named and unique indexes, clones, contents that change hands, the change log, files.
#include "Support.h"

#include "platform/data/DataPacket.h"

#include <QBuffer>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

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
    ds.SetIndexName("Index1"); // counts from the moment when the index exists
    Add(ds, {1, "a", 10, 1});
    Add(ds, {1, "b", 10, 2});
    Add(ds, {1, "a", 20, 3});
    Add(ds, {1, "a", 10, 4});
    Add(ds, {0, "z", 1, 5});
    EXPECT_EQ(Column(ds, "Nr"), "1,2,3,4,5");
    ds.AddIndex("Index1", "Ordine;Cod;Lung", {}, "Lung");
    EXPECT_EQ(Column(ds, "Nr"), "5,3,1,4,2");
    EXPECT_TRUE(ds.FindKey({1, "a", 10}));
    EXPECT_EQ(ds.FieldByName("Nr").AsInteger(), 1);
    EXPECT_THROW(ds.AddIndex("INDEX1", "Cod"), EDatabaseError);
    EXPECT_THROW(ds.DeleteIndex("Absent"), EDatabaseError);
    ds.SetIndexFieldNames("Nr");
    EXPECT_EQ(ds.IndexName(), "");
    ds.SetIndexName("Index1");
    EXPECT_EQ(ds.IndexFieldNames(), "");
    ds.DeleteIndex("Index1");
    EXPECT_EQ(Column(ds, "Nr"), "1,2,3,4,5");
    ds.AddIndex("FaraLitere", "Cod", {ixCaseInsensitive, ixDescending});
    ds.SetIndexName("FaraLitere");
    EXPECT_TRUE(ds.FindKey({"B"}));
    EXPECT_EQ(Column(ds, "Cod"), "z,b,a,a,a");
}

TEST(ClientDataSet, UniqueKeys) {
    TClientDataSet ds;
    Create(ds, "Cod:W30 Nr:I");
    Add(ds, {"a", 1});
    Add(ds, {"b", 2});
    ds.AddIndex("Primar", "Cod", {ixPrimary, ixUnique});
    ds.Append();
    ds.Fields(0).SetAsString("a");
    EXPECT_EQ(ErrorOf([&] { ds.Post(); }), "Key violation.");
    EXPECT_EQ(ds.State(), dsInsert);
    EXPECT_EQ(ds.Fields(0).AsString(), "a");
    ds.Fields(0).SetAsString("c");
    ds.Post();
    ds.Edit();
    ds.Fields(0).SetAsString("b");
    EXPECT_EQ(ErrorOf([&] { ds.First(); }), "Key violation.");
    ds.Cancel();
    ds.Edit(); // a row is no rival of its own
    ds.Fields(1).SetAsInteger(7);
    ds.Fields(0).SetAsString("c2");
    ds.Post();
    TClientDataSet clone;
    clone.CloneCursor(ds);
    EXPECT_EQ(ErrorOf([&] { Add(clone, {"a", 9}); }), "Key violation.");
    clone.Cancel();
    ds.DeleteIndex("Primar");
    Add(ds, {"a", 4});
    EXPECT_EQ(ErrorOf([&] { ds.AddIndex("Primar", "Cod", {ixUnique}); }), "Key violation.");
    EXPECT_EQ(ds.IndexDefs().IndexOf("Primar"), -1);
}

TEST(ClientDataSet, AUniqueIndexFromTheDefinitionsHoldsWhileItIsTheOrder) {
    TClientDataSet ds;
    ds.IndexDefs().Add("IndexPrimar", "Cod", {ixPrimary, ixUnique});
    Create(ds, "Cod:W30 Nr:I");
    Add(ds, {"a", 1});
    Add(ds, {"a", 2});
    ds.SetIndexName("IndexPrimar");
    EXPECT_EQ(ErrorOf([&] { Add(ds, {"a", 3}); }), "Key violation.");
    ds.Cancel();
    EXPECT_EQ(ds.RecordCount(), 2);
}

TEST(ClientDataSet, ClonesShareRowsButNotViews) {
    TClientDataSet clone;
    {
        TClientDataSet source;
        Create(source, "Cod:W30 Nr:I");
        for (int i = 1; i <= 5; ++i) Add(source, {QString(QChar(u'f' - i)), i});
        source.SetIndexFieldNames("Cod");
        source.SetFilter("Nr>2");
        source.SetFiltered(true);
        clone.CloneCursor(source);
        EXPECT_EQ(Column(clone, "Nr"), "5,4,3");
        clone.CloneCursor(source, true);
        EXPECT_EQ(Column(clone, "Nr"), "1,2,3,4,5");
        clone.SetFilter("Nr<5");
        clone.SetFiltered(true);
        clone.CloneCursor(source, false, true);
        EXPECT_EQ(Column(clone, "Nr"), "1,2,3,4");

        clone.SetFiltered(false);
        clone.Locate("Nr", 4);
        source.Locate("Nr", 4);
        clone.Edit(); // takes the row out of the source's view
        clone.FieldByName("Nr").SetAsInteger(0);
        clone.Post();
        EXPECT_EQ(source.FieldByName("Nr").AsInteger(), 3);
        source.Locate("Nr", 5);
        clone.Locate("Nr", 5);
        clone.Edit();
        source.Delete(); // the clone's edit has lost its row
        EXPECT_EQ(clone.State(), dsBrowse);

        QBuffer buffer;
        buffer.open(QIODevice::ReadWrite);
        source.SaveToStream(buffer);
        buffer.seek(0);
        source.LoadFromStream(buffer);
        source.EmptyDataSet();
    }
    EXPECT_EQ(Column(clone, "Nr"), "1,2,3,0"); // still on the old rows, which live as long as it does
}

TEST(ClientDataSet, ContentsChangeHandsWhileTheObjectStays) {
    TClientDataSet ds, loaded;
    Create(ds, "Cod:W30 Nr:I");
    TField& cod = ds.FieldByName("Cod");
    cod.SetDisplayLabel("Code");
    ds.AddIndex("DupaCod", "Cod", {ixUnique});
    ds.AddIndex("DupaNr", "Nr");
    ds.SetIndexFieldNames("Nr");
    ds.SetFilter("Cod<>''");
    Create(loaded, "Pret:F Cod:W30");
    Add(loaded, {1.5, "b"});
    Add(loaded, {0.5, "a"});
    ds.TakeContents(loaded);
    EXPECT_FALSE(loaded.Active());
    EXPECT_EQ(Column(ds, "Cod"), "b,a"); // the order by a field that is gone is dropped
    EXPECT_EQ(&ds.FieldByName("Cod"), &cod);
    EXPECT_EQ(cod.Index(), 1);
    EXPECT_EQ(cod.DisplayLabel(), "Code");
    EXPECT_EQ(ds.Filter(), "Cod<>''");
    EXPECT_FALSE(ds.LogChanges());
    EXPECT_EQ(ds.IndexDefs().Count(), 1);
    EXPECT_EQ(ErrorOf([&] { Add(ds, {1, "a"}); }), "Key violation.");
    ds.Cancel();

    // A copy shares the columns until one side writes.
    TClientDataSet copy;
    copy.SetContents(ds.Contents());
    copy.Edit();
    copy.Fields(1).SetAsString("changed");
    copy.Post();
    EXPECT_EQ(Column(copy, "Cod"), "changed,a");
    EXPECT_EQ(Column(ds, "Cod"), "b,a");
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
        ds.Fields(0).SetAsString("x");
        ds.Fields(1).SetAsInteger(10 + twice);
        ds.Post();
    }
    Add(ds, {"4", 4});
    Add(ds, {"5", 5});
    ds.Delete();
    EXPECT_EQ(ds.ChangeCount(), 2);
    ds.Locate("Nr", 2);
    ds.Delete();
    EXPECT_EQ(ds.ChangeCount(), 3);
    EXPECT_EQ(Column(ds, "Cod"), "x,3,4");
    EXPECT_EQ(ds.Contents().Rows.Count(), 3);
    ds.CancelUpdates();
    EXPECT_EQ(Column(ds, "Cod"), "1,2,3");
    EXPECT_EQ(ds.ChangeCount(), 0);
    ds.Delete();
    EXPECT_EQ(ds.ApplyUpdates(0), 0);
    ds.CancelUpdates();
    EXPECT_EQ(Column(ds, "Cod"), "1,2"); // Column went to the last row
}

TEST(ClientDataSet, NumbersNewRows) {
    TClientDataSet ds;
    Create(ds, "ID:ID Cod:W30");
    Add(ds, {QVariant(), "a"});
    Add(ds, {10, "b"});
    Add(ds, {QVariant(), "c"});
    EXPECT_EQ(Column(ds, "ID"), "1,10,11");
}

TEST(ClientDataSet, FilesAndFailures) {
    QTemporaryDir folder;
    const QString path = folder.filePath("Tabel.cds");
    TClientDataSet ds;
    EXPECT_EQ(ErrorOf([&] { ds.Open(); }), "Missing data");
    EXPECT_THROW(ds.CreateDataSet(), EDatabaseError);
    Create(ds, "Cod:W30 Nr:I");
    Add(ds, {"a", 1});
    ds.SaveToFile(path);
    TClientDataSet other;
    other.SetFileName(path);
    other.Open();
    EXPECT_EQ(Column(other, "Cod"), "a");
    EXPECT_EQ(other.ChangeCount(), 0);
    other.Close();
    other.SetFilter("Absent=1");
    EXPECT_THROW(other.Open(), EDatabaseError); // Open refuses what does not fit,
    EXPECT_FALSE(other.Active());
    other.LoadFromFile(); // loading drops it
    EXPECT_EQ(other.Filter(), "");
    EXPECT_TRUE(ErrorOf([&] { other.LoadFromFile(folder.filePath("Absent.cds")); }).contains("Absent.cds"));
    EXPECT_FALSE(other.Active());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("text");
    file.close();
    EXPECT_TRUE(ErrorOf([&] { other.LoadFromFile(path); }).startsWith(path));
}

} // namespace
