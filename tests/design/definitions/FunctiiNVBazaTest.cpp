// The function library without an engine.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>

// The base library works here with nothing but a message table: it classifies profile and opening
// codes, encrypts order files, works out prices, strips RTF and searches tables. Most tests run a
// list of inputs against expected results. The password and price tests are sequences instead,
// where each step relies on the passwords, cancelled fields or current row left by the steps
// before it.
static_assert(std::is_abstract_v<IFunctiiNV> && std::is_base_of_v<TFunctiiNVBaza, IFunctiiNV>);

class FunctiiNVBaza : public testing::Test {
protected:
    // The messages must stay declared before the library, which receives their address: members
    // are built in this order and destroyed in reverse.
    TNVTrsStringsV2 mesaje;
    TFunctiiNVBaza f{&mesaje, nullptr};
};

TEST_F(FunctiiNVBaza, TipuriDeProfil) {
    using T = bool (TFunctiiNVBaza::*)(const QString&) const;
    // Each row holds a predicate, the types it must accept and those it must refuse, separated by
    // spaces. The refused ones are close relatives, so a test by prefix would fail: CerceveaBandou
    // is no RO_ProfilCcv. RO_ProfilPtDebitare works by exclusion and accepts even the unknown
    // "Altceva".
    struct {
        T Test;
        const char *Da, *Nu;
    } cazuri[] = {
        {&TFunctiiNVBaza::RO_ProfilPrag, "Prag PragAuto PragNul", "Toc prag"},
        {&TFunctiiNVBaza::RO_ProfilCcv, "Cercevea CerceveaFaraBg CerceveaExt CerceveaExtFaraBg CerceveaInversor",
         "CerceveaBandou"},
        {&TFunctiiNVBaza::RO_ProfilCcvInterior, "Cercevea CerceveaFaraBg CerceveaInversor", "CerceveaExt"},
        {&TFunctiiNVBaza::RO_ProfilCcvExterior, "CerceveaExt CerceveaExtFaraBg", "Cercevea"},
        {&TFunctiiNVBaza::RO_ProfilStulp, "Stulp TipStulp", "Bandou"},
        {&TFunctiiNVBaza::RO_ProfilBandou, "Bandou BandouC BandouT BandouFaraBg", "TipBandou SprosT"},
        {&TFunctiiNVBaza::RO_ProfilT, "BandouFaraBg SprosT SprosT_C", "Stulp SprosInt"},
        {&TFunctiiNVBaza::RO_ProfilCcvStulpCcvbandouCcvInv, "CerceveaExt TipStulp CerceveaBandou CerceveaInversor",
         "Bandou Toc"},
        {&TFunctiiNVBaza::RO_ProfilImbinare, "Imbinare Imbinare90 Imbinare135 ImbinareVar TipImbinare", "AdausToc"},
        {&TFunctiiNVBaza::RO_ProfilTipX, "TipStulp TipBandou TipImbinare TipAdausToc", "Stulp"},
        {&TFunctiiNVBaza::RO_ProfilCuSipca, "Toc PragAuto CerceveaBandou BandouT SprosT_C",
         "PragNul CerceveaFaraBg BandouFaraBg Stulp"},
        {&TFunctiiNVBaza::RO_ProfilPtDebitare, "Toc Stulp Altceva", "Accesoriu TipStulp TipBandou"},
    };
    for (const auto& c : cazuri) {
        for (const QString& tip : QString(c.Da).split(' '))
            EXPECT_TRUE((f.*c.Test)(tip)) << c.Da << ": " << tip.toStdString();
        for (const QString& tip : QString(c.Nu).split(' '))
            EXPECT_FALSE((f.*c.Test)(tip)) << c.Da << ": " << tip.toStdString();
        // Empty text is refused by all of them, also by the one that works by exclusion.
        EXPECT_FALSE((f.*c.Test)("")) << c.Da;
    }
}

// Only known codes are turned round or made neutral, by their last letter: OBS gives OBD and OBX.
// BJOS also ends in S but has no side, so it stays, as do codes in lower case.
TEST_F(FunctiiNVBaza, CoduriDeDeschidere) {
    struct {
        const char *Cod, *Opus, *Neutru;
    } cazuri[] = {{"OBS", "OBD", "OBX"},    {"CRD", "CRS", "CRX"},       {"PVTVS", "PVTVD", "PVTVX"},
                  {"BJOS", "BJOS", "BJOS"}, {"mdFIX", "mdFIX", "mdFIX"}, {"obs", "obs", "obs"}};
    for (const auto& c : cazuri) {
        EXPECT_EQ(f.DeschidereOpusaStDr_RO(c.Cod), c.Opus);
        EXPECT_EQ(f.DeschidereStDrX_RO(c.Cod), c.Neutru);
    }
    // The opposite reference differs by "Opus" inside the name; a name without an opposite comes
    // back unchanged.
    EXPECT_EQ(f.ReferintaOpusa("LatOpusBalLeg"), "LatBalLeg");
    EXPECT_EQ(f.ReferintaOpusa("Altceva"), "Altceva");
    // Both the unit and the kind of article decide: "ml" counts as a dimension for accessories but
    // not for profiles.
    EXPECT_TRUE(f.RO_UM_CantCaDimensiune("ml", tsaAccesorii));
    EXPECT_FALSE(f.RO_UM_CantCaDimensiune("BUC", tsaAccesorii));
    EXPECT_FALSE(f.RO_UM_CantCaDimensiune("ml", tsaProfile));
}

// The first password encrypts and decrypts; the second is a further one to try when decrypting,
// for files written under another first password. Both are handed over in their stored, encrypted
// form.
TEST_F(FunctiiNVBaza, ParoleleFisierelorDeComenzi) {
    SetFrazaInstalare("ParolaFisiere", "fraza");
    const QByteArray zip = ArhiveazaStreamZip("continut mai lung decat parola", "XML");
    QByteArray continut = zip;
    f.CripteazaCuParolaCFU(continut);
    EXPECT_EQ(continut, zip); // no password yet

    const QString stocata = f.CripteazaParolaCFU("~`Nv secreta");
    EXPECT_FALSE(stocata.contains("secreta"));
    f.DecripteazaParolaCFU(stocata, 1);
    // Empty text and "?" leave the password that was loaded before, whereas a damaged stored form
    // throws.
    f.DecripteazaParolaCFU("", 1);
    f.DecripteazaParolaCFU("?", 1);
    EXPECT_EQ(f.ParolaCFU(), "~`Nv secreta");
    EXPECT_THROW(f.DecripteazaParolaCFU("zz" + stocata, 1), Exception);

    f.CripteazaCuParolaCFU(continut);
    // The two leading characters mark encrypted contents.
    EXPECT_TRUE(continut.startsWith(".+"));
    const QByteArray cifrat = continut;
    EXPECT_TRUE(f.DecripteazaCuParolaCFU(continut));
    EXPECT_EQ(continut, zip);

    TFunctiiNVBaza alta(&mesaje, nullptr); // where it has become the second password
    alta.DecripteazaParolaCFU(alta.CripteazaParolaCFU("~`Nv noua"), 1);
    continut = cifrat;
    // With the wrong password the result is false and the bytes stay as they were, so a caller can
    // go on with the same buffer.
    EXPECT_FALSE(alta.DecripteazaCuParolaCFU(continut));
    EXPECT_EQ(continut, cifrat);
    alta.DecripteazaParolaCFU(stocata, 2);
    EXPECT_TRUE(alta.DecripteazaCuParolaCFU(continut));
    EXPECT_EQ(continut, zip);
    // Contents too short to hold anything encrypted are refused as well.
    QByteArray scurt = "PK";
    EXPECT_FALSE(alta.DecripteazaCuParolaCFU(scurt));

    // This password lacks the opening characters that the others share, and contents are then left
    // unencrypted.
    alta.DecripteazaParolaCFU(alta.CripteazaParolaCFU("1234"), 1);
    continut = zip;
    alta.CripteazaCuParolaCFU(continut);
    EXPECT_EQ(continut, zip);
}

TEST_F(FunctiiNVBaza, PreturiCuTaxe) {
    TKSClientDataSet preturi;
    for (const char* camp :
         {"Cod_Mag", "CategoriePretBaza", "CategoriePretInt", "CategoriePretExt", "CategoriePretFlt"})
        preturi.FieldDefs().Add(camp, ftWideString, 30);
    for (const char* camp :
         {"Pret", "PretCulAplDiferite", "ProcentRabat", "ProcentVama", "ProcentAlteTaxe3", "AdaosFix"})
        preturi.FieldDefs().Add(camp, ftFloat);
    preturi.FieldDefs().Add("Valuta", ftWideString, 3);
    preturi.CreateDataSet();
    const auto adauga = [&](const char* cod, const char* baza, const char* inter, double pret, double diferite) {
        preturi.Append();
        preturi.FieldByName("Cod_Mag").SetAsString(cod);
        preturi.FieldByName("CategoriePretBaza").SetAsString(baza);
        preturi.FieldByName("CategoriePretInt").SetAsString(inter);
        preturi.FieldByName("Pret").SetAsFloat(pret);
        // A zero is not written, so the field stays Null. The search below depends on that
        // difference: Null falls back to the usual price.
        if (diferite != 0) preturi.FieldByName("PretCulAplDiferite").SetAsFloat(diferite);
        preturi.FieldByName("ProcentRabat").SetAsFloat(10);
        preturi.FieldByName("ProcentVama").SetAsFloat(5);
        preturi.FieldByName("Valuta").SetAsString("EUR");
        preturi.Post();
    };
    adauga("P1", "A", "F", 100, 0);
    adauga("P1", "A", "G", 200, 300);
    adauga("P2", "", "", 50, 0);
    // The index has the same five parts as a search: the code and the four categories, in this
    // order.
    preturi.SetIndexFieldNames("Cod_Mag;CategoriePretBaza;CategoriePretInt;CategoriePretExt;CategoriePretFlt");

    preturi.First();
    // The discount comes off first and the customs duty is added to what is left: 100 x 0.9 x 1.05
    // = 94.5.
    EXPECT_NEAR(f.PretCuTaxe(preturi, "Pret"), 94.5, 1e-9);
    preturi.Edit();
    preturi.FieldByName("ProcentAlteTaxe3").SetAsFloat(100);
    preturi.FieldByName("AdaosFix").SetAsFloat(1);
    // Percentages build on each other and the fixed addition comes last, untaxed: 94.5 x 2 + 1 =
    // 190.
    EXPECT_NEAR(f.PretCuTaxe(preturi, 100.0), 190, 1e-9);
    // Takes back the 100 percent and the fixed addition, which the prices below must not contain.
    preturi.Cancel();
    // A cancelled field counts as if it were not there, whatever the case of its name: 100 x 1.05
    // = 105. It stays cancelled to the end of the test, so the prices found below have no discount
    // either.
    f.FCampuriPretAnulate = {"PROCENTRABAT"};
    EXPECT_NEAR(f.PretCuTaxeV(preturi, "Pret").Pret, 105, 1e-9);
    // A price column that the table does not have is an error, not a zero price.
    EXPECT_THROW(f.PretCuTaxe(preturi, "PretMontaj"), EDatabaseError);

    TStringTree arbore;
    TStringTreeNode* nod = arbore.AddChild("fereastra");
    const auto pret = [&](const char* cod, const TCategoriiPret& categorii, bool diferite = false) {
        return f.PretCuTaxeFind(nullptr, &preturi, "mlPerml", "Toc", nod, cod, categorii, diferite);
    };
    EXPECT_NEAR(pret("P1", {"A", "G", {}, {}}).Pret, 210, 1e-9);
    // The last argument asks for the price with different colours applied on the faces: 300 x 1.05
    // instead of 200 x 1.05.
    EXPECT_NEAR(pret("P1", {"A", "G", {}, {}}, true).Pret, 315, 1e-9);
    EXPECT_NEAR(pret("P1", {"A", "F", {}, {}}, true).Pret, 105, 1e-9); // Null: the usual price
    EXPECT_EQ(pret("P2", {}).Valuta, "EUR");
    // The search leaves the table on the row it found. The next call relies on this: it takes the
    // price from the current row of its first table, 50 x 1.05, and does not look for the code.
    EXPECT_EQ(preturi.FieldByName("Cod_Mag").AsString(), "P2");
    EXPECT_NEAR(f.PretCuTaxeFind(&preturi, nullptr, "", "", nullptr, "orice").Pret, 52.5, 1e-9); // its own price
    // Successful searches add no message to the tree.
    EXPECT_EQ(nod->Count(), 0);

    // A missing price does not throw. It gives 0 with "!!!" as its currency, which tells it from a
    // real price of 0, and a message under the given node.
    const TPretCuValuta lipsa = pret("P1", {"A", "H", {}, {}});
    EXPECT_EQ(lipsa.Pret, 0);
    EXPECT_EQ(lipsa.Valuta, "!!!");
    ASSERT_EQ(nod->Count(), 1);
    EXPECT_EQ(nod->Child(0)->Text(),
              "Toc (mlPerml) - Nu există prețul pentru \"P1\" categorie preț: \"A\", \"H\", \"\", \"\"");
    // This variant takes no node; the currency alone tells that nothing was found.
    EXPECT_EQ(f.PretCuTaxeProfileFaraMsg(&preturi, "P3").Valuta, "!!!");
}

// Text that does not begin as RTF comes back untouched, braces included. In RTF, \par and \tab
// become characters, raw line breaks are dropped, and font tables, colour tables, pictures and
// starred groups leave no text. One line break at the very end is dropped, so two closing \par
// give one. Surplus braces and a cut escape do no harm.
TEST_F(FunctiiNVBaza, TextDinRTF) {
    struct {
        const char *Rtf, *Text;
    } cazuri[] = {
        {"fara {marcaj} \\par", "fara {marcaj} \\par"},
        {"{\\rtf1\\ansi\\ansicpg1250\\deff0{\\fonttbl{\\f0\\fnil Arial;}}{\\colortbl ;\\red0\\green0\\blue0;}\r\n"
         "\\viewkind4\\uc1\\pard\\f0\\fs20 Primul {\\b r\\'e2nd}\\par\r\nal doilea\\tab x\\par\r\n}",
         "Primul rând\r\nal doilea\tx"},
        {"{\\rtf1 A\\u537?B\\u-10179?\\u-8694?C}", "AșB\U0001F60AC"},
        {"{\\rtf1\\ansicpg1252 \\'f5{\\*\\generator Riched20;}{\\pict 0102}\\{1\\}\\\\}", "õ{1}\\"},
        {"{\\rtf1 \\'f5", "ő"}, // code page 1250, and cut short
        {"{\\rtf1 a\\par\\par b\\par\\par}", "a\r\n\r\nb\r\n"},
        {"{\\rtf1 x}}}\\'", "x"},
    };
    for (const auto& c : cazuri) EXPECT_EQ(f.ExtrageDoarTextDinRTF(c.Rtf).toStdString(), c.Text) << c.Rtf;
}

TEST_F(FunctiiNVBaza, Tabele) {
    TKSClientDataSet tabel;
    for (const char* camp : {"SerieProfile", "SubSerie", "Grupa"}) tabel.FieldDefs().Add(camp, ftWideString, 30);
    tabel.CreateDataSet();
    // Both rows share the series and the group and differ only in the sub-series, where "*" stands
    // for any. The table is left on the "*" row, which was added last.
    for (const char* subSerie : {"Eco", "*"}) {
        tabel.Append();
        tabel.FieldByName("SerieProfile").SetAsString("S60");
        tabel.FieldByName("SubSerie").SetAsString(subSerie);
        tabel.FieldByName("Grupa").SetAsString("G");
        tabel.Post();
    }
    // The duplicate is the other row, "Eco", which has the same group as the current one.
    EXPECT_TRUE(f.VerificaCodDublu(tabel, "Grupa", "G"));
    EXPECT_FALSE(f.VerificaCodDublu(tabel, "SubSerie", "*")); // the current row itself
    // An exact sub-series wins over "*", even when the fallback is allowed.
    EXPECT_TRUE(f.cdsSetariFeronerieImplicita_Locate(tabel, "S60", "Eco", "G", false));
    EXPECT_EQ(tabel.FieldByName("SubSerie").AsString(), "Eco");
    // The last argument, when true, demands the exact sub-series. With false, "Plus" settles for
    // the "*" row.
    EXPECT_FALSE(f.cdsSetariFeronerieImplicita_Locate(tabel, "S60", "Plus", "G", true));
    EXPECT_TRUE(f.cdsSetariFeronerieImplicita_Locate(tabel, "S60", "Plus", "G", false));
    EXPECT_EQ(tabel.FieldByName("SubSerie").AsString(), "*");
}
