// Tables as a whole: other structures with all their rows, and the way through texts, streams and files.
#include "KSComponents/data/FunctiiCDS.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "tests/KSComponents/Tabele.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Gives the structure as one text, each name followed by its size, such as "Cod10 Nr0", so that
// order and sizes are checked together.
std::string Campuri(TDataSet& ds) {
    QStringList campuri;
    for (const TFieldDef& def : Structura(ds)) campuri += def.Name + QString::number(def.Size);
    return campuri.join(' ').toStdString();
}

class FunctiiCDSTest : public testing::Test {
protected:
    // The rows are not in the order of Cod and the last Nr is null, so sorting and the handling of
    // nulls both show in the results. The last row added stays the current one.
    FunctiiCDSTest() {
        FCds.FieldDefs().Add(u"Cod"_s, ftWideString, 10);
        FCds.FieldDefs().Add(u"Nr"_s, ftInteger);
        FCds.CreateDataSet();
        Adauga(FCds, {u"beta"_s, 7});
        Adauga(FCds, {u"alfa"_s, 12});
        Adauga(FCds, {u"gama"_s, QVariant()});
    }

    TKSClientDataSet FCds;
};

} // namespace

TEST_F(FunctiiCDSTest, AddsFields) {
    FCds.AddIndex(u"Primar"_s, u"Cod"_s, {ixPrimary});
    FCds.SetIndexName(u"Primar"_s);
    // The field goes behind Cod, found whatever its case, and the initial value "lung" is cut to
    // the three characters that fit.
    EXPECT_TRUE(AdaugaCampInCDS(FCds, u"Tip"_s, ftWideString, 3, u"cod"_s, u"lung"_s));
    // If the field to follow does not exist, the new one goes to the end.
    EXPECT_TRUE(AdaugaCampInCDS(FCds, u"Obs"_s, ftWideMemo, 0, u"Lipsa"_s));
    EXPECT_FALSE(AdaugaCampInCDS(FCds, u"OBS"_s, ftInteger));
    // An initial value that cannot be converted leaves the field null instead of making the call
    // fail.
    EXPECT_TRUE(AdaugaCampInCDS(FCds, u"Data"_s, ftDate, 0, {}, u"nu e data"_s));
    EXPECT_EQ(Campuri(FCds), "Cod10 Tip3 Nr0 Obs0 Data0");
    // The rows come sorted by Cod, which shows that the index is still in use after the structure
    // has changed.
    EXPECT_THAT(Randuri(FCds), ElementsAre("alfa|lun|12|-|-", "beta|lun|7|-|-", "gama|lun|-|-|-"));
    EXPECT_FALSE(FCds.LogChanges());
    FCds.Append();
    FCds.Fields(0).SetAsString(u"alfa"_s);
    EXPECT_THROW(FCds.Post(), EDatabaseError); // the index is still unique
}

TEST_F(FunctiiCDSTest, NumbersRowsInTheOrderAskedFor) {
    // The numbers follow the order given last, Cod and then Nr, and not the order in which the
    // rows were added.
    EXPECT_TRUE(AdaugaCampInCDS(FCds, u"temp"_s, ftAutoInc, 0, {}, {}, u"Cod;Nr"_s));
    EXPECT_THAT(Randuri(FCds), ElementsAre("alfa|12|1", "beta|7|2", "gama|-|3"));
    // The counter goes on after the highest number given, so later rows do not repeat one.
    Adauga(FCds, {u"nou"_s});
    EXPECT_EQ(ValoareCampInt(FCds, u"temp"_s), 4);
}

TEST_F(FunctiiCDSTest, DeletesAndChangesFields) {
    // The filter is set as text but not switched on; what matters is whether the text outlives the
    // changes below.
    FCds.SetFilter(u"Nr > 0"_s);
    FCds.SetIndexFieldNames(u"Cod"_s);
    // False means that nothing was changed: the size is the same already, or, in the next call,
    // the field is missing.
    EXPECT_FALSE(SchimbaDimensiuneCampInCDS(FCds, u"Cod"_s, 10));
    EXPECT_FALSE(SchimbaDimensiuneCampInCDS(FCds, u"Lipsa"_s, 10));
    EXPECT_TRUE(SchimbaDimensiuneCampInCDS(FCds, u"Cod"_s, 20));
    // Making a field shorter cuts the stored texts, "alfa" to "al", and still counts as success.
    EXPECT_TRUE(SchimbaDimensiuneCampInCDS(FCds, u"Cod"_s, 2));
    EXPECT_THAT(Randuri(FCds), ElementsAre("al|12", "be|7", "ga|-"));
    // Names that do not exist are passed over; one changed field is enough for true.
    EXPECT_TRUE(SchimbaTipCampuriInCDS(FCds, {u"Nr"_s, u"Lipsa"_s}, ftWideString, 5));
    EXPECT_FALSE(SchimbaTipCampuriInCDS(FCds, {u"Nr"_s}, ftWideString, 5));
    FCds.Edit();
    // Not a number, so it turns into null once the field becomes a float.
    FCds.Fields(1).SetAsString(u"x"_s);
    EXPECT_TRUE(SchimbaTipCampuriInCDS(FCds, {u"Nr"_s}, ftFloat, 0)); // posts the edit first
    EXPECT_THAT(Randuri(FCds), ElementsAre("al|-", "be|7", "ga|-"));
    EXPECT_FALSE(StergeCampDinCDS(FCds, u"Lipsa"_s));
    EXPECT_TRUE(StergeCampDinCDS(FCds, u"nr"_s));
    EXPECT_THAT(Randuri(FCds), ElementsAre("al", "be", "ga"));
    // The sorting rests on Cod alone and therefore outlives the removal of Nr.
    EXPECT_EQ(FCds.IndexFieldNames(), "Cod");
    EXPECT_EQ(FCds.Filter(), ""); // its field is gone
}

TEST(FunctiiCDS, TextsBecomeWide) {
    QTemporaryDir folder;
    const QString cale = folder.filePath(u"t.cds"_s);
    TKSClientDataSet cds;
    cds.FieldDefs().Add(u"Steag"_s, ftString, 1);
    cds.FieldDefs().Add(u"Nume"_s, ftString, 30);
    cds.FieldDefs().Add(u"Obs"_s, ftMemo);
    cds.CreateDataSet();
    Adauga(cds, {u"X"_s, u"uşă"_s, u"ş"_s});
    // True tells that something was converted and written to the path. The second call finds
    // nothing left to convert and returns false.
    EXPECT_TRUE(ConvertesteCDSLaUnicode(cds, cale));
    EXPECT_FALSE(ConvertesteCDSLaUnicode(cds, cale));
    TKSClientDataSet salvat;
    // Reading the file back proves that the new structure was stored and not just changed in
    // memory.
    ASSERT_TRUE(IncarcaCDSDinFisier(salvat, cale));
    // A text field of a single character keeps its type; the longer one and the memo become wide.
    EXPECT_EQ(salvat.Fields(0).DataType(), ftString);
    EXPECT_EQ(salvat.Fields(1).DataType(), ftWideString);
    EXPECT_EQ(salvat.Fields(2).DataType(), ftWideMemo);
    EXPECT_THAT(Randuri(salvat), ElementsAre("X|uşă|ş"));
}

TEST_F(FunctiiCDSTest, GoesThroughTexts) {
    FCds.Edit();
    FCds.Fields(1).SetAsInteger(13); // a running edit goes along
    for (bool zip : {false, true}) {
        const QString hex = CDSInHex(&FCds, zip);
        EXPECT_EQ(hex, hex.toUpper());
        // No flag is passed for reading, so compressed and plain data must be told apart from the
        // content.
        const auto copie = CDSDinHex(hex);
        EXPECT_THAT(Randuri(*copie), ElementsAre("beta|7", "alfa|12", "gama|13"));
        EXPECT_FALSE(copie->LogChanges());
    }
    // Writing the text posted the running edit and left no pending change in the source either.
    EXPECT_EQ(FCds.ChangeCount(), 0);
    TKSClientDataSet inchis;
    EXPECT_EQ(CDSInHex(nullptr, true), "");
    // A closed table is treated like no table at all and gives an empty text, which in turn is
    // read as nullptr.
    EXPECT_EQ(CDSInHex(&inchis, true), "");
    EXPECT_EQ(CDSDinHex(u""_s), nullptr);
    EXPECT_THROW(CDSDinHex(u"ZZ"_s), EConvertError);
    // Valid hex that holds no table is a database error, unlike "ZZ", which cannot be converted at
    // all.
    EXPECT_THROW(CDSDinHex(u"96"_s), EDatabaseError);
    // Sixty digits less are thirty bytes missing at the end: a damaged table must throw and not
    // come back with fewer rows.
    EXPECT_THROW(CDSDinHex(CDSInHex(&FCds, true).chopped(60)), EDatabaseError);

    TKSClientDataSet alta;
    // Encoded text may arrive broken into lines, so a line break inside it must not matter.
    IncarcaCDSDinBase64(CDSInBase64(FCds).insert(8, "\r\n"), alta);
    EXPECT_THAT(Randuri(alta), ElementsAre("beta|7", "alfa|12", "gama|13"));
    EXPECT_FALSE(alta.LogChanges());
    EXPECT_THROW(IncarcaCDSDinBase64(u"AA=A"_s, alta), EConvertError);
    EXPECT_THROW(IncarcaCDSDinBase64(u"AAAA"_s, alta), EDatabaseError);
    // Both failed loads leave the former rows in place.
    EXPECT_EQ(alta.RecordCount(), 3);
}

TEST_F(FunctiiCDSTest, LoadsAdapted) {
    // Taken once, before any target exists, and used for both targets below.
    const QString hex = CDSInHex(&FCds, true);
    TKSClientDataSet tinta;
    tinta.FieldDefs().Add(u"Cod"_s, ftWideString, 10);
    tinta.FieldDefs().Add(u"Nr"_s, ftInteger);
    tinta.CreateDataSet();
    tinta.AddIndex(u"IndexPrimar"_s, u"Cod"_s, {ixPrimary, ixUnique});
    tinta.SetIndexName(u"IndexPrimar"_s);
    Adauga(tinta, {u"vechi"_s, 1});
    int apeluri = 0;
    // Start and Pas are left empty: callbacks are optional, and an empty one must not be called.
    const TIncarcareAdaptata numara = {.Start = {}, .Rand = [&](TDataSet&, TDataSet&) { ++apeluri; }, .Pas = {}};
    IncarcaCDSDinHexAdaptat(tinta, hex, numara);
    EXPECT_EQ(apeluri, 0); // the same structure: taken over as a whole
    // The old row is gone, and the target's own index sorts what was loaded.
    EXPECT_THAT(Randuri(tinta), ElementsAre("alfa|12", "beta|7", "gama|-"));
    tinta.Append();
    tinta.Fields(0).SetAsString(u"alfa"_s);
    EXPECT_THROW(tinta.Post(), EDatabaseError);
    // A failed post leaves the row in insert state, so it has to be dropped before going on.
    tinta.Cancel();
    EXPECT_TRUE(tinta.LogChanges());

    // One field more, one less, one of another type; the caller fills the new one and adds a row.
    TKSClientDataSet alta;
    alta.FieldDefs().Add(u"Nou"_s, ftWideString, 10);
    alta.FieldDefs().Add(u"Cod"_s, ftWideString, 2);
    alta.CreateDataSet();
    int anuntate = 0;
    IncarcaCDSDinHexAdaptat(alta, hex,
                            {.Start = [&](int randuri) { anuntate = randuri; },
                             .Rand =
                                 [](TDataSet& stocat, TDataSet& nou) {
                                     // The common fields are matched by name and already copied
                                     // when this runs. Nr exists in the stored row alone, so it
                                     // has to be read from there.
                                     ScrieCampText(nou, u"Nou"_s, u"n"_s + ValoareCampText(stocat, u"Nr"_s));
                                     // The stored row must be asked, because the new one holds
                                     // just "al" after the cut to two characters.
                                     if (ValoareCampText(stocat, u"Cod"_s) == u"alfa"_s) {
                                         // The callback may post the row itself and add others;
                                         // the loader must then not count on a row still being
                                         // edited.
                                         nou.Post();
                                         Adauga(nou, {u"dublu"_s});
                                     }
                                 },
                             .Pas = {}});
    EXPECT_EQ(anuntate, 3);
    // Rows keep the stored order, with the extra one right behind the row that caused it. Nr of
    // "gama" is null and adds no text, which leaves "n".
    EXPECT_THAT(Randuri(alta), ElementsAre("n7|be", "n12|al", "dublu|-", "n|ga"));
    EXPECT_EQ(alta.ChangeCount(), 0);
    // An empty text empties the table but keeps it open with its structure.
    IncarcaCDSDinHexAdaptat(alta, u""_s);
    EXPECT_TRUE(alta.Active() && alta.IsEmpty());
    // Forty digits are a mere beginning of the data: the load throws, and the table must still be
    // open afterwards.
    EXPECT_THROW(IncarcaCDSDinHexAdaptat(alta, hex.left(40)), EDatabaseError);
    EXPECT_TRUE(alta.Active());
}

TEST_F(FunctiiCDSTest, LoadsOneTableAfterAnotherFromAStream) {
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    FCds.SaveToStream(buffer);
    // The second table gets another structure, so a load that starts at the wrong place cannot
    // pass unnoticed.
    StergeCampDinCDS(FCds, u"Nr"_s);
    FCds.SaveToStream(buffer);
    const QByteArray faraLungime = buffer.data();
    buffer.seek(0);
    TKSClientDataSet a, b;
    // The load must stop exactly behind its own table, because the next call starts where this one
    // ends.
    IncarcaCDSDinStreamAdaptat(a, buffer);
    IncarcaCDSDinStreamAdaptat(b, buffer);
    EXPECT_THAT(Randuri(a), ElementsAre("beta|7", "alfa|12", "gama|-"));
    EXPECT_THAT(Randuri(b), ElementsAre("beta", "alfa", "gama"));
    EXPECT_TRUE(buffer.atEnd());
    // With nothing left to read, the result is an open table without rows and not an error.
    IncarcaCDSDinStreamAdaptat(b, buffer);
    EXPECT_TRUE(b.Active() && b.IsEmpty());

    QBuffer cuLungime;
    // The size 4 is given because a plain C string would end at the first zero byte.
    cuLungime.setData(QByteArray("\xff\0\0\0", 4) + faraLungime);
    cuLungime.open(QIODevice::ReadOnly);
    EXPECT_THROW(IncarcaCDSDinStreamAdaptat(b, cuLungime, true), EDatabaseError);
}

TEST_F(FunctiiCDSTest, ChecksFiles) {
    QTemporaryDir folder;
    const QString cale = folder.filePath(u"Tabel.cds"_s);
    FCds.SaveToFile(cale);
    EXPECT_TRUE(VerificaFisierCDS(folder.path() + u"\\TABEL.cds"_s));
    QFile fisier(cale);
    // Three bytes less make the table unreadable while the file itself can still be opened.
    ASSERT_TRUE(fisier.resize(fisier.size() - 3));
    TKSClientDataSet cds;
    EXPECT_FALSE(IncarcaCDSDinFisier(cds, cale));
    EXPECT_FALSE(VerificaFisierCDS(cale));
    // A damaged file is gone after the check, so it is not found again later.
    EXPECT_FALSE(QFile::exists(cale));
    EXPECT_FALSE(IncarcaCDSDinFisier(cds, cale));
    ASSERT_TRUE(QDir().mkdir(cale)); // cannot be read as a file
    EXPECT_FALSE(VerificaFisierCDS(cale));
    // What cannot be read as a file also fails the check but is left where it is.
    EXPECT_TRUE(QFile::exists(cale));
}

TEST_F(FunctiiCDSTest, ReadsBlobs) {
    TKSClientDataSet cds;
    cds.FieldDefs().Add(u"Tabel"_s, ftBlob);
    cds.CreateDataSet();
    cds.Append();
    // A null field holds no table, which gives nullptr and no exception.
    EXPECT_EQ(CDSDinCampBlob(cds.Fields(0)), nullptr);
    cds.Fields(0).SetAsBytes(QByteArray::fromHex(CDSInHex(&FCds, false).toLatin1()));
    EXPECT_EQ(CDSDinCampBlob(cds.Fields(0))->RecordCount(), 3);
    cds.Fields(0).SetAsBytes("nu");
    // The second argument turns the error for unreadable bytes into nullptr.
    EXPECT_EQ(CDSDinCampBlob(cds.Fields(0), true), nullptr);
    EXPECT_THROW(CDSDinCampBlob(cds.Fields(0)), EDatabaseError);
}
