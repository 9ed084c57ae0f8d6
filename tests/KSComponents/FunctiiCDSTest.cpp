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

std::string Campuri(TDataSet& ds) {
    QStringList campuri;
    for (const TFieldDef& def : Structura(ds)) campuri += def.Name + QString::number(def.Size);
    return campuri.join(' ').toStdString();
}

class FunctiiCDSTest : public testing::Test {
protected:
    FunctiiCDSTest() {
        FCds.FieldDefs().Add("Cod", ftWideString, 10);
        FCds.FieldDefs().Add("Nr", ftInteger);
        FCds.CreateDataSet();
        Adauga(FCds, {"beta", 7});
        Adauga(FCds, {"alfa", 12});
        Adauga(FCds, {"gama", QVariant()});
    }

    TKSClientDataSet FCds;
};

} // namespace

TEST_F(FunctiiCDSTest, AddsFields) {
    FCds.AddIndex("Primar", "Cod", {ixPrimary});
    FCds.SetIndexName("Primar");
    EXPECT_TRUE(AdaugaCampInCDS(FCds, "Tip", ftWideString, 3, "cod", "lung"));
    EXPECT_TRUE(AdaugaCampInCDS(FCds, "Obs", ftWideMemo, 0, "Lipsa"));
    EXPECT_FALSE(AdaugaCampInCDS(FCds, "OBS", ftInteger));
    EXPECT_TRUE(AdaugaCampInCDS(FCds, "Data", ftDate, 0, {}, "nu e data"));
    EXPECT_EQ(Campuri(FCds), "Cod10 Tip3 Nr0 Obs0 Data0");
    EXPECT_THAT(Randuri(FCds), ElementsAre("alfa|lun|12|-|-", "beta|lun|7|-|-", "gama|lun|-|-|-"));
    EXPECT_FALSE(FCds.LogChanges());
    FCds.Append();
    FCds.Fields(0).SetAsString("alfa");
    EXPECT_THROW(FCds.Post(), EDatabaseError); // the index is still unique
}

TEST_F(FunctiiCDSTest, NumbersRowsInTheOrderAskedFor) {
    EXPECT_TRUE(AdaugaCampInCDS(FCds, "temp", ftAutoInc, 0, {}, {}, "Cod;Nr"));
    EXPECT_THAT(Randuri(FCds), ElementsAre("alfa|12|1", "beta|7|2", "gama|-|3"));
    Adauga(FCds, {"nou"});
    EXPECT_EQ(ValoareCampInt(FCds, "temp"), 4);
}

TEST_F(FunctiiCDSTest, DeletesAndChangesFields) {
    FCds.SetFilter("Nr > 0");
    FCds.SetIndexFieldNames("Cod");
    EXPECT_FALSE(SchimbaDimensiuneCampInCDS(FCds, "Cod", 10));
    EXPECT_FALSE(SchimbaDimensiuneCampInCDS(FCds, "Lipsa", 10));
    EXPECT_TRUE(SchimbaDimensiuneCampInCDS(FCds, "Cod", 20));
    EXPECT_TRUE(SchimbaDimensiuneCampInCDS(FCds, "Cod", 2));
    EXPECT_THAT(Randuri(FCds), ElementsAre("al|12", "be|7", "ga|-"));
    EXPECT_TRUE(SchimbaTipCampuriInCDS(FCds, {"Nr", "Lipsa"}, ftWideString, 5));
    EXPECT_FALSE(SchimbaTipCampuriInCDS(FCds, {"Nr"}, ftWideString, 5));
    FCds.Edit();
    FCds.Fields(1).SetAsString("x");
    EXPECT_TRUE(SchimbaTipCampuriInCDS(FCds, {"Nr"}, ftFloat, 0)); // posts the edit first
    EXPECT_THAT(Randuri(FCds), ElementsAre("al|-", "be|7", "ga|-"));
    EXPECT_FALSE(StergeCampDinCDS(FCds, "Lipsa"));
    EXPECT_TRUE(StergeCampDinCDS(FCds, "nr"));
    EXPECT_THAT(Randuri(FCds), ElementsAre("al", "be", "ga"));
    EXPECT_EQ(FCds.IndexFieldNames(), "Cod");
    EXPECT_EQ(FCds.Filter(), ""); // its field is gone
}

TEST(FunctiiCDS, TextsBecomeWide) {
    QTemporaryDir folder;
    const QString cale = folder.filePath("t.cds");
    TKSClientDataSet cds;
    cds.FieldDefs().Add("Steag", ftString, 1);
    cds.FieldDefs().Add("Nume", ftString, 30);
    cds.FieldDefs().Add("Obs", ftMemo);
    cds.CreateDataSet();
    Adauga(cds, {"X", "uşă", "ş"});
    EXPECT_TRUE(ConvertesteCDSLaUnicode(cds, cale));
    EXPECT_FALSE(ConvertesteCDSLaUnicode(cds, cale));
    TKSClientDataSet salvat;
    ASSERT_TRUE(IncarcaCDSDinFisier(salvat, cale));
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
        const auto copie = CDSDinHex(hex);
        EXPECT_THAT(Randuri(*copie), ElementsAre("beta|7", "alfa|12", "gama|13"));
        EXPECT_FALSE(copie->LogChanges());
    }
    EXPECT_EQ(FCds.ChangeCount(), 0);
    TKSClientDataSet inchis;
    EXPECT_EQ(CDSInHex(nullptr, true), "");
    EXPECT_EQ(CDSInHex(&inchis, true), "");
    EXPECT_EQ(CDSDinHex(""), nullptr);
    EXPECT_THROW(CDSDinHex("ZZ"), EConvertError);
    EXPECT_THROW(CDSDinHex("96"), EDatabaseError);
    EXPECT_THROW(CDSDinHex(CDSInHex(&FCds, true).chopped(60)), EDatabaseError);

    TKSClientDataSet alta;
    IncarcaCDSDinBase64(CDSInBase64(FCds).insert(8, "\r\n"), alta);
    EXPECT_THAT(Randuri(alta), ElementsAre("beta|7", "alfa|12", "gama|13"));
    EXPECT_FALSE(alta.LogChanges());
    EXPECT_THROW(IncarcaCDSDinBase64("AA=A", alta), EConvertError);
    EXPECT_THROW(IncarcaCDSDinBase64("AAAA", alta), EDatabaseError);
    EXPECT_EQ(alta.RecordCount(), 3);
}

TEST_F(FunctiiCDSTest, LoadsAdapted) {
    const QString hex = CDSInHex(&FCds, true);
    TKSClientDataSet tinta;
    tinta.FieldDefs().Add("Cod", ftWideString, 10);
    tinta.FieldDefs().Add("Nr", ftInteger);
    tinta.CreateDataSet();
    tinta.AddIndex("IndexPrimar", "Cod", {ixPrimary, ixUnique});
    tinta.SetIndexName("IndexPrimar");
    Adauga(tinta, {"vechi", 1});
    int apeluri = 0;
    const TIncarcareAdaptata numara = {.Start = {}, .Rand = [&](TDataSet&, TDataSet&) { ++apeluri; }, .Pas = {}};
    IncarcaCDSDinHexAdaptat(tinta, hex, numara);
    EXPECT_EQ(apeluri, 0); // the same structure: taken over as a whole
    EXPECT_THAT(Randuri(tinta), ElementsAre("alfa|12", "beta|7", "gama|-"));
    tinta.Append();
    tinta.Fields(0).SetAsString("alfa");
    EXPECT_THROW(tinta.Post(), EDatabaseError);
    tinta.Cancel();
    EXPECT_TRUE(tinta.LogChanges());

    // One field more, one less, one of another type; the caller fills the new one and adds a row.
    TKSClientDataSet alta;
    alta.FieldDefs().Add("Nou", ftWideString, 10);
    alta.FieldDefs().Add("Cod", ftWideString, 2);
    alta.CreateDataSet();
    int anuntate = 0;
    IncarcaCDSDinHexAdaptat(alta, hex,
                            {.Start = [&](int randuri) { anuntate = randuri; },
                             .Rand =
                                 [](TDataSet& stocat, TDataSet& nou) {
                                     ScrieCampText(nou, "Nou", "n" + ValoareCampText(stocat, "Nr"));
                                     if (ValoareCampText(stocat, "Cod") == "alfa") {
                                         nou.Post();
                                         Adauga(nou, {"dublu"});
                                     }
                                 },
                             .Pas = {}});
    EXPECT_EQ(anuntate, 3);
    EXPECT_THAT(Randuri(alta), ElementsAre("n7|be", "n12|al", "dublu|-", "n|ga"));
    EXPECT_EQ(alta.ChangeCount(), 0);
    IncarcaCDSDinHexAdaptat(alta, "");
    EXPECT_TRUE(alta.Active() && alta.IsEmpty());
    EXPECT_THROW(IncarcaCDSDinHexAdaptat(alta, hex.left(40)), EDatabaseError);
    EXPECT_TRUE(alta.Active());
}

TEST_F(FunctiiCDSTest, LoadsOneTableAfterAnotherFromAStream) {
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    FCds.SaveToStream(buffer);
    StergeCampDinCDS(FCds, "Nr");
    FCds.SaveToStream(buffer);
    const QByteArray faraLungime = buffer.data();
    buffer.seek(0);
    TKSClientDataSet a, b;
    IncarcaCDSDinStreamAdaptat(a, buffer);
    IncarcaCDSDinStreamAdaptat(b, buffer);
    EXPECT_THAT(Randuri(a), ElementsAre("beta|7", "alfa|12", "gama|-"));
    EXPECT_THAT(Randuri(b), ElementsAre("beta", "alfa", "gama"));
    EXPECT_TRUE(buffer.atEnd());
    IncarcaCDSDinStreamAdaptat(b, buffer);
    EXPECT_TRUE(b.Active() && b.IsEmpty());

    QBuffer cuLungime;
    cuLungime.setData(QByteArray("\xff\0\0\0", 4) + faraLungime);
    cuLungime.open(QIODevice::ReadOnly);
    EXPECT_THROW(IncarcaCDSDinStreamAdaptat(b, cuLungime, true), EDatabaseError);
}

TEST_F(FunctiiCDSTest, ChecksFiles) {
    QTemporaryDir folder;
    const QString cale = folder.filePath("Tabel.cds");
    FCds.SaveToFile(cale);
    EXPECT_TRUE(VerificaFisierCDS(folder.path() + "\\TABEL.cds"));
    QFile fisier(cale);
    ASSERT_TRUE(fisier.resize(fisier.size() - 3));
    TKSClientDataSet cds;
    EXPECT_FALSE(IncarcaCDSDinFisier(cds, cale));
    EXPECT_FALSE(VerificaFisierCDS(cale));
    EXPECT_FALSE(QFile::exists(cale));
    EXPECT_FALSE(IncarcaCDSDinFisier(cds, cale));
    ASSERT_TRUE(QDir().mkdir(cale)); // cannot be read as a file
    EXPECT_FALSE(VerificaFisierCDS(cale));
    EXPECT_TRUE(QFile::exists(cale));
}

TEST_F(FunctiiCDSTest, ReadsBlobs) {
    TKSClientDataSet cds;
    cds.FieldDefs().Add("Tabel", ftBlob);
    cds.CreateDataSet();
    cds.Append();
    EXPECT_EQ(CDSDinCampBlob(cds.Fields(0)), nullptr);
    cds.Fields(0).SetAsBytes(QByteArray::fromHex(CDSInHex(&FCds, false).toLatin1()));
    EXPECT_EQ(CDSDinCampBlob(cds.Fields(0))->RecordCount(), 3);
    cds.Fields(0).SetAsBytes("nu");
    EXPECT_EQ(CDSDinCampBlob(cds.Fields(0), true), nullptr);
    EXPECT_THROW(CDSDinCampBlob(cds.Fields(0)), EDatabaseError);
}
