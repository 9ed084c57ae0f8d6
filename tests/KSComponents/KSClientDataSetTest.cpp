// What the system's tables add: names for messages, trimming, and patience with files that others are writing.
#include "KSComponents/data/KSClientDataSet.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace {

TEST(KSClientDataSet, APostCutsBlanksAtTheEndOfWrittenTexts) {
    TKSClientDataSet ds;
    ds.FieldDefs().Add("Cod", ftWideString, 10);
    ds.FieldDefs().Add("Den", ftString, 10);
    ds.FieldDefs().Add("Obs", ftWideMemo);
    ds.CreateDataSet();
    const auto write = [&ds](const char* field) {
        ds.Edit();
        ds.FieldByName(field).SetAsString(" a  ");
        ds.Post();
        return ds.FieldByName(field).AsString();
    };
    ds.SetDisableStringTrim(true);
    EXPECT_EQ(write("Cod"), " a  ");
    ds.SetDisableStringTrim(false);
    EXPECT_EQ(write("Den"), " a");
    EXPECT_EQ(write("Obs"), " a  ");
    EXPECT_EQ(ds.FieldByName("Cod").AsString(), " a  "); // not written by these edits
    EXPECT_EQ(write("Cod"), " a  ");                     // the value that is already there is no change
    ds.Edit();
    ds.FieldByName("Cod").SetAsString("b ");
    ds.Post();
    EXPECT_EQ(ds.FieldByName("Cod").AsString(), "b");
}

TEST(KSClientDataSet, NamesItselfByWhereItCameFrom) {
    TKSClientDataSet ds("cdsArticole");
    EXPECT_EQ(ds.FileOrTableName(), "cdsArticole");
    ds.SetFileName("C:\\Date\\Articole.cds");
    EXPECT_EQ(ds.FileOrTableName(), "Articole.cds");
    ds.FCache_FileName = "Accesorii.cds";
    EXPECT_EQ(ds.FileOrTableName(), "Accesorii.cds");
    ds.ClearTableInfo();
    EXPECT_EQ(ds.FileOrTableName(), "Articole.cds");
}

TEST(KSClientDataSet, WaitsForAFileThatIsBeingWritten) {
    QTemporaryDir folder;
    const QString path = folder.filePath("Tabel.cds");
    TKSClientDataSet ds;
    EXPECT_THROW(ds.LoadFromFileMsgPlus(path), EDatabaseError); // a missing one fails at once
    ds.FieldDefs().Add("Cod", ftWideString, 10);
    ds.CreateDataSet();
    {
        QFile half(path);
        ASSERT_TRUE(half.open(QIODevice::WriteOnly));
        half.write("\x96\x19");
    }
    std::thread writer([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        TKSClientDataSet whole;
        whole.FieldDefs().Add("Cod", ftWideString, 10);
        whole.CreateDataSet();
        whole.Append();
        whole.Post();
        whole.SaveToFile(path);
    });
    ds.LoadFromFileMsgPlus(path);
    writer.join();
    EXPECT_EQ(ds.RecordCount(), 1);
}

} // namespace
