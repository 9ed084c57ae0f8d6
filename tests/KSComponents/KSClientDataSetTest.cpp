// What the system's tables add: names for messages, trimming, and patience with files that others are writing.
#include "KSComponents/data/KSClientDataSet.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace {

TEST(KSClientDataSet, APostCutsBlanksAtTheEndOfWrittenTexts) {
    TKSClientDataSet ds;
    ds.FieldDefs().Add(u"Cod"_s, ftWideString, 10);
    ds.FieldDefs().Add(u"Den"_s, ftString, 10);
    ds.FieldDefs().Add(u"Obs"_s, ftWideMemo);
    ds.CreateDataSet();
    // CreateDataSet leaves no rows, so the first Edit has to begin one. Later calls edit that same
    // row, and each returns what Post has stored.
    const auto write = [&ds](const char* field) {
        ds.Edit();
        ds.FieldByName(field).SetAsString(u" a  "_s);
        ds.Post();
        return ds.FieldByName(field).AsString();
    };
    // With trimming off, Cod gets a value with blanks at its end, which the checks after the
    // switch rely on.
    ds.SetDisableStringTrim(true);
    EXPECT_EQ(write("Cod"), " a  ");
    ds.SetDisableStringTrim(false);
    // Only the end is cut: the blank before the "a" stays. The memo below keeps its blanks on both
    // sides.
    EXPECT_EQ(write("Den"), " a");
    EXPECT_EQ(write("Obs"), " a  ");
    EXPECT_EQ(ds.FieldByName(u"Cod"_s).AsString(), " a  "); // not written by these edits
    EXPECT_EQ(write("Cod"), " a  ");                        // the value that is already there is no change
    ds.Edit();
    ds.FieldByName(u"Cod"_s).SetAsString(u"b "_s);
    ds.Post();
    EXPECT_EQ(ds.FieldByName(u"Cod"_s).AsString(), "b");
}

TEST(KSClientDataSet, NamesItselfByWhereItCameFrom) {
    TKSClientDataSet ds(u"cdsArticole"_s);
    EXPECT_EQ(ds.FileOrTableName(), "cdsArticole");
    ds.SetFileName(u"C:\\Date\\Articole.cds"_s);
    EXPECT_EQ(ds.FileOrTableName(), "Articole.cds");
    // The cached file name goes before FileName, which goes before the component's own name.
    // ClearTableInfo forgets the cached one only, so FileName shows again. Folders are left out of
    // the result.
    ds.FCache_FileName = u"Accesorii.cds"_s;
    EXPECT_EQ(ds.FileOrTableName(), "Accesorii.cds");
    ds.ClearTableInfo();
    EXPECT_EQ(ds.FileOrTableName(), "Articole.cds");
}

TEST(KSClientDataSet, WaitsForAFileThatIsBeingWritten) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"Tabel.cds"_s);
    TKSClientDataSet ds;
    EXPECT_THROW(ds.LoadFromFileMsgPlus(path), EDatabaseError); // a missing one fails at once
    ds.FieldDefs().Add(u"Cod"_s, ftWideString, 10);
    ds.CreateDataSet();
    {
        // The inner block closes the file, so its two bytes are on the disk before the load
        // starts.
        QFile half(path);
        ASSERT_TRUE(half.open(QIODevice::WriteOnly));
        half.write("\x96\x19");
    }
    // The complete file appears only after about 300 ms, so the load has to try again past that
    // time. Its one empty row tells it from the empty table that ds already holds.
    std::thread writer([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        TKSClientDataSet whole;
        whole.FieldDefs().Add(u"Cod"_s, ftWideString, 10);
        whole.CreateDataSet();
        whole.Append();
        whole.Post();
        whole.SaveToFile(path);
    });
    ds.LoadFromFileMsgPlus(path);
    // A thread must be joined before its object is destroyed, or the program ends.
    writer.join();
    EXPECT_EQ(ds.RecordCount(), 1);
}

} // namespace
