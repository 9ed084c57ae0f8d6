// The picture control on a table in memory.
#include "production/supervision/KSDBImage.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "tests/support/WindowEvents.h"

#include <QClipboard>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// One posted record lives in memory, so a test begins in browse state with Cod set to T60 and no
// picture. Tabel, Sursa and Imagine are declared in this order because they are destroyed in
// reverse: the control must go before the source and the table it is bound to.
class KSDBImage : public testing::Test {
protected:
    KSDBImage() {
        Tabel.FieldDefs().Add(u"Img"_s, ftBlob);
        for (const QString& camp : {u"Fisier"_s, u"Cod"_s}) Tabel.FieldDefs().Add(camp, ftWideString, 50);
        Tabel.CreateDataSet();
        Tabel.Append();
        Tabel.FieldByName(u"Cod"_s).SetAsString(u"T60"_s);
        Tabel.Post();
        Rosie.fill(Qt::red);
        QApplication::clipboard()->setImage(Rosie);
        Imagine.SetDataSource(&Sursa, u"Img"_s);
        Imagine.resize(200, 200);
        ShowActive(Imagine);
        Imagine.setFocus();
    }
    // The pointer is static and outlives the test, while the cache it names is local to one test
    // body. It is cleared here, before the members are destroyed.
    ~KSDBImage() override { TKSDBImage::FolderCacheImagini = nullptr; }

    TKSClientDataSet Tabel;
    TDataSource Sursa{&Tabel};
    TKSDBImage Imagine;
    QImage Rosie{400, 100, QImage::Format_RGB32};
};

TEST_F(KSDBImage, APastedPictureIsStoredInTheChosenFormAndReadBack) {
    for (const auto& [codare, tip] : {std::pair(TKSDBImage::Bitmap, tiBitmap),
                                      {TKSDBImage::UseJPEG, tiJPEG},
                                      {TKSDBImage::UsePNG, tiPNG},
                                      {TKSDBImage::UseZIP, tiZIP}}) {
        Imagine.Codare = codare;
        Press(Qt::Key_V, Qt::ControlModifier);
        Tabel.Post();
        // Reloading after Post makes the checked type and size come from the stored field and not
        // from what the paste left in the control.
        Imagine.ReloadPicture();
        EXPECT_EQ(Imagine.ImageType(), tip);
        EXPECT_EQ(Imagine.Picture().size(), Rosie.size());
    }
    // Escape takes back the cut, so the picture must still be there. Only the later Shift+Delete
    // followed by Post empties the field.
    Press(Qt::Key_X, Qt::ControlModifier), Press(Qt::Key_Escape);
    EXPECT_FALSE(Imagine.Picture().isNull());
    Press(Qt::Key_Delete, Qt::ShiftModifier);
    Tabel.Post();
    EXPECT_TRUE(Tabel.FieldByName(u"Img"_s).IsNull());

    // A read-only control must refuse the paste before it puts the table into edit state, hence
    // the check on dsBrowse.
    Imagine.ReadOnly = true;
    Press(Qt::Key_Insert, Qt::ShiftModifier);
    EXPECT_EQ(Tabel.State(), dsBrowse);
    EXPECT_TRUE(Imagine.Picture().isNull());
}

TEST_F(KSDBImage, AStretchedPictureKeepsItsRatioInsideTheBorder) {
    Imagine.SetPicture(Rosie);
    Imagine.Stretch = Imagine.MaintainAspectRatio = true;
    Imagine.BorderWidth = 5;
    EXPECT_EQ(Imagine.TargetRect(), QRect(5, 76, 185, 43));
    // The point (100, 100) lies in the target rectangle, whose rows run from 76 to 118, so it must
    // be red.
    EXPECT_EQ(Imagine.grab().toImage().pixelColor(100, 100), QColor(Qt::red));
    Imagine.Center = false;
    EXPECT_EQ(Imagine.TargetRect(), QRect(5, 5, 185, 43));
}

TEST_F(KSDBImage, ATextFieldNamesAFileBelowImages) {
    const QTemporaryDir folder;
    TFolderCache date(folder.path() + u'/', nullptr, folder.path() + u'/', {});
    TKSDBImage::FolderCacheImagini = &date;
    Imagine.ImageFolder = u"Profile"_s;
    Imagine.ImageCodeDataField = u"Cod"_s;
    Imagine.ImageExtension = u"png"_s;
    Imagine.SetDataSource(&Sursa, u"Fisier"_s);
    Imagine.PasteFromClipboard();
    Tabel.Post();
    // The path is built from Images, ImageFolder, the value of the Cod field and ImageExtension.
    EXPECT_TRUE(QFile::exists(folder.filePath(u"Images/Profile/T60.png"_s)));
    Imagine.ReloadPicture();
    EXPECT_EQ(Imagine.ImageType(), tiPNG);

    Tabel.Edit();
    // From Images this name steps up into the root folder. The post must throw, and no file may
    // appear there.
    Tabel.FieldByName(u"Fisier"_s).SetAsString(u"..\\afara.png"_s);
    Imagine.PasteFromClipboard();
    EXPECT_THROW(Tabel.Post(), Exception);
    EXPECT_FALSE(QFile::exists(folder.filePath(u"afara.png"_s)));
}

} // namespace
