// The binary order files of the oldest programs, in all sixteen versions.
#include "KSComponents/files/ArhivaZip.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/files/CitireComanda.h"
#include "tests/design/orders/OrderFixture.h"

namespace {

using LegacyFile = TOrderFixture;

// The order as the reader leaves it, before its windows are converted.
class LegacyVersion : public TOrderFixture, public testing::WithParamInterface<QByteArray> {
protected:
    // Calls DeschideBinar directly instead of Open, so the windows are still in their old form. A
    // failed assertion here keeps gtest from running the test body, which can therefore use the
    // order without checking it.
    void SetUp() override {
        order = std::make_unique<TComandaCFU>(&engine);
        FileReadContext context(*order, {}, nullptr);
        ASSERT_TRUE(DeschideBinar(LegacyOrderFile({.Version = GetParam()}), context));
    }

    // Returns the value in files of that version and later ones, else the other.
    template <class T>
    T From(const char* version, T value, T before = {}) const {
        // Compares the versions as text, byte by byte. That gives the right order only while the
        // parts have a fixed width: "3.0.04" sorts before "3.0.28", but "3.0.4" would sort after
        // it. Calls can be nested with the newest version outermost; without a third argument
        // older files must give an empty, zero or false value.
        return GetParam() >= version ? value : before;
    }
};

INSTANTIATE_TEST_SUITE_P(All, LegacyVersion, testing::ValuesIn(LegacyVersions.begin(), LegacyVersions.end()));

TEST_P(LegacyVersion, TheOrderHasWhatItsVersionStores) {
    // Traced for version 3.1.05: it is before 3.2.03, so the inner call decides, and being after
    // 3.1.03 it gives AB127XYZ.
    EXPECT_EQ(order->FIDUnicOferta, From("3.2.03", u"OFERTA-1"_s, From("3.1.03", u"AB127XYZ"_s, u"AB12"_s)));
    EXPECT_EQ(order->IDUnicClient(), From("3.2.03", u"CLIENT-1"_s, From("3.1.03", u"AB12XYZ"_s, u"AB12"_s)));
    EXPECT_EQ(order->FDataTabelOferta.ToDouble(), 39005);
    EXPECT_EQ(order->FDateCreare.BazaDeDate, From("4.0.06", u"Baza"_s));
    EXPECT_EQ(order->FDateCreare.NumeUtilizator, From("3.0.11", u"ana"_s));
    EXPECT_EQ(order->DateOferta().DataMontaj.ToDouble(), From("4.0.20", 39020, 39010));
    EXPECT_EQ(order->DateClient().Nume1 + order->DateClient().Nume2 + order->DateClient().CodClient +
                  order->DateClient().CIF,
              u"Popescu"_s + From("3.2.03", u"Ioan"_s, u"Ion"_s) + u"C7"_s + From("4.0.20", u"RO1"_s));
    EXPECT_EQ(order->FVanzator_Tel, From("3.2.03", u"0711"_s));
    EXPECT_EQ(order->ValutaBaza(), From("4.0.20", u"USD"_s, u"EUR"_s));
    EXPECT_EQ(order->FSubSerieProfile + order->FCodTipScurgere, u"StandardSF"_s);
    EXPECT_EQ(order->Adausuri().trimmed(), u"Pret=1"_s);
    EXPECT_EQ(order->AdausuriMontaj(), From("4.0.00", u"Montaj=1"_s));
    EXPECT_EQ(order->GrupaFeronerieImplicita() + order->CuloareFeronerieImplicita(),
              From("3.1.00", u"LuxMaro"_s, u"Standard"_s));
    EXPECT_EQ(order->InaltimeMontaj(), From("3.2.03", inm20_100m));
    EXPECT_EQ(order->swSeFolosesteCodifElemente(), From("3.3.13", true));
    EXPECT_EQ(order->FTermopanImplicit.Grosime, From("4.0.08", 24));
    EXPECT_EQ(order->Introducere() + order->Incheiere(), u"Sfârsit"_s);
    EXPECT_EQ(Column(*order->FConsum, u"CantitateInit"_s), u"2.5 4"_s);
    EXPECT_EQ(Column(*order->FImgTermopan, u"LatimeMaxPlaca"_s), u"2000"_s);

    const TAccesoriu& key = order->FAccesorii->FAccesorii.at(0);
    EXPECT_EQ(std::tuple(key.Obs, key.ProcentRabat, key.CodUnicElement), std::tuple(u"Sus\r\nJos"_s, 7.5, 0));
    // The halves change at different versions: before 3.3.21 the text is CHE, from there CHO, and
    // from 4.0.00 CHODiverse.
    EXPECT_EQ(key.CodOrig + key.Grupa, From("3.3.21", u"CHO"_s, u"CHE"_s) + From("4.0.00", u"Diverse"_s));
    EXPECT_EQ(order->FAccesorii->FswReConsum, From("3.1.03", false, true));
    EXPECT_EQ(order->FAccesorii->ValVariabilaAdausuri(u"V"_s), From("3.1.00", 2));
}

TEST_P(LegacyVersion, ThePositionsHaveWhatItsVersionStores) {
    TFereastraUsa& window = *order->FereastraUsaDupaPozitie(1);
    EXPECT_EQ(std::tuple(window.FTip, window.FSubSerieProfile, window.NrBucati()),
              std::tuple(u"Fereastra"_s, u"Renov"_s, 2));
    EXPECT_EQ(window.swVerificatIy(), From("3.2.03", true));
    EXPECT_EQ(window.swSaListatProductie(), From("3.3.24", true));
    EXPECT_EQ(window.Observatii() + window.FswSaOptimizat,
              From("4.0.00", u"Observatie"_s) + From("4.0.06", u"Optimizat"_s));
    EXPECT_EQ(window.CodUnicElement(), From("4.0.20", 55));
    // The reader leaves the extensions in FProfileSupOLD. After a complete opening they are
    // counted in FPrSup, as the test of the converted order below does.
    const TProfileSup4Laturi& extensions = *window.FProfileSupOLD;
    EXPECT_EQ(std::tuple(extensions.FSus.Count(), extensions.FSt.Count(), extensions.FImbSusDr),
              std::tuple(1, 0, ips2Complet));
    EXPECT_EQ(extensions.FSus.GetProfile(0).Varianta, u"AlbAdausToc1"_s);

    const TOchi& left = *window.OchiRadacina()->GetOchiuri(0);
    EXPECT_EQ(left.FRama->FOchi->FNrOchi, 4);
    EXPECT_EQ(left.FGrupaFeronerie + left.FCuloareFeronerieAleasa, From("3.1.00", u"LuxAlb"_s, u"Standard"_s));
    EXPECT_EQ(left.FFerAreManer, From("3.0.28", true));
    EXPECT_EQ(Column(*left.FcdsSetFerOrig, u"Cod"_s), u"B20"_s);
    const TProfil& mullion = left.FProfilDr;
    EXPECT_EQ(std::tuple(mullion.Cod, mullion.Denumire, mullion.Varianta), std::tuple(u"B60"_s, u"Profil"_s, u""_s));
    // From 3.2.03 until 4.0.00 the two parts give "-Armatura": IDUnicImbinareDr is still a dash,
    // while DenOtel is already there.
    EXPECT_EQ(mullion.IDUnicImbinareDr + mullion.DenOtel,
              From("4.0.00", u"TT45"_s, u"-"_s) + From("3.2.03", u"Armatura"_s));
    EXPECT_EQ(mullion.IDUnicProfil == -1, From("4.0.00", false, true));
    // From 4.0.20 the two measures differ; in older files both come out as 3.0.
    EXPECT_EQ(std::pair(mullion.C_InactivStulp, mullion.C_Bandou2),
              From("4.0.20", std::pair(4.0, 5.0), std::pair(3.0, 3.0)));

    const TPanou& panel = *order->PanouDupaPozitie(2);
    EXPECT_EQ(std::tuple(panel.NrBucati(), panel.CodObj(), panel.Observatii()),
              std::tuple(3, u"P1"_s, From("4.0.00", u"Observatie"_s)));
    EXPECT_EQ(std::pair(panel.GetProfileLegatura(0)->Width(), panel.GetProfileLegatura(0)->Height()),
              std::pair(10.0, 1200.0));
    // Members of a panel are numbered by panel position times 1000 plus their own number, so 2001
    // is the first member of the panel at 2.
    const TFereastraUsa& member = *order->FereastraUsaDupaPozitie(2001);
    EXPECT_EQ(member.FTip, u"Usa"_s);
    EXPECT_EQ(member.FFormaNereg->FLatura->P1C(cpTotal).X, 64);
    EXPECT_EQ(member.OchiRadacina()->FSprosuri->FCuloareExt.CodCuloare, u"08"_s);
    EXPECT_EQ(member.OchiRadacina()->FSprosuri->FItem.at(0).CotaT, 400);
}

TEST_F(LegacyFile, OpensConvertedAndReadOnlyAndIsSavedInThePresentForm) {
    // The first file has a panel member without a shape, the second is an older version inside a
    // zip archive, so the binary form has to be recognised both bare and packed.
    for (const QByteArray& file : {LegacyOrderFile({.PanelMemberHasShape = false}),
                                   ArhiveazaStreamZip(LegacyOrderFile({.Version = "3.0.04"}))}) {
        ASSERT_TRUE(Open(file, {.TipVerificare = tvcCompletStrict}).Ok);
        EXPECT_EQ(order->MotivReadOnly(), mroFormeConvertite);
        // Conversion must not look like an edit or ask for a new calculation; the calculation is
        // blocked instead.
        EXPECT_TRUE(order->FBlocareCalculareConsum && !order->swModificat() && !order->swReConsum());
        ASSERT_TRUE(Open(order->Salveaza()).Ok);
        for (TFereastraUsa* window : order->ListaToateFerUsi()) EXPECT_TRUE(window->EsteFormaNereg());
        TFereastraUsa& window = *order->FereastraUsaDupaPozitie(1);
        EXPECT_EQ(std::tuple(window.Width(), window.NrTotalRame(), window.FPrSup->NrTotalProfile()),
                  std::tuple(1200, 2, 1));
    }
}

TEST_F(LegacyFile, APreviewSkipsTheWorkingTables) {
    ASSERT_TRUE(Open(LegacyOrderFile(), {.TipDeschidereCFU = tdcfuPtPreview}).Ok);
    // FImgTermopan is the counterpart: being filled, it shows that the other two were skipped and
    // that the reader did not just stop early.
    EXPECT_TRUE(order->FConsum->IsEmpty() && order->FcdsDiverse->IsEmpty() && !order->FImgTermopan->IsEmpty());
    EXPECT_EQ(order->ValutaBaza(), u"RON"_s); // the catalogue's first
}

TEST_F(LegacyFile, ALongSuffixFillsTheIDsUpToTwentyCharacters) {
    ASSERT_TRUE(Open(LegacyOrderFile({.Version = "3.1.05", .IdSuffix = u"abcdefghijklmnopqrstuvwxy"_s})).Ok);
    // The suffix has 25 characters and AB12 takes four places, which leaves 16: its last 16, from
    // j to y, are kept. The offer ID gets the same 16 after AB127.
    EXPECT_EQ(order->IDUnicClient(), u"AB12jklmnopqrstuvwxy"_s);
    EXPECT_EQ(order->FIDUnicOferta, u"AB127jklmnopqrstuvwxy"_s);
}

TEST_F(LegacyFile, UnknownVersionsAndSeriesAreRefusedWithTheReason) {
    // Each case departs from the default file in one field, so the message can be traced to it.
    const std::pair<TLegacyOrder, QString> cases[] = {
        {{.Version = "4.1.03"}, u"Fișier incompatibil sau versiune necunoscută!"_s},
        {{.Series = u"A"_s}, u"Nu Există seria de profile A"_s},
        {{.WindowSeries = u"B"_s}, u"Nu Există seria de profile B"_s},
        {{.PanelSeries = u"C"_s}, u"Nu Există seria de profile C"_s},
    };
    for (const auto& [stored, message] : cases) {
        const TRezultatDeschidere result = Open(LegacyOrderFile(stored));
        EXPECT_FALSE(result.Ok);
        EXPECT_EQ(result.MesajEroare, message);
    }
    // The former name Sigma 58 is replaced while reading, so order and window end up in one entry,
    // Sigma 60, instead of two.
    ASSERT_TRUE(Open(LegacyOrderFile({.Series = u"Sigma 58"_s, .WindowSeries = u"Sigma 58"_s})).Ok);
    EXPECT_EQ(order->ListaSeriiProfile(), u"Sigma 60"_s);
}

} // namespace
