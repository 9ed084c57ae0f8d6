// Colours and glass units that may be offered.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/Culori.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/SelectiiBaza.h"
#include "design/definitions/parts/CuloriVizibile.h"
#include "platform/base/Exception.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

// Fills small tables and checks which colours and glass units are offered from them. The colour
// tests share a fixture with base colours and applied colours in memory; the glass test saves its
// tables in a folder cache, from which the selection object reads them. Rows are filled by
// position, so values must follow the order of the field definitions. An empty text leaves its
// field Null, which the zone filters with IS NULL count on.
static void Adauga(TDataSet& tabel, const QStringList& valori) {
    tabel.Append();
    for (int i = 0; i < valori.size(); ++i)
        if (!valori[i].isEmpty()) tabel.Fields(i).SetAsString(valori[i]);
    tabel.Post();
}

class CuloriVizibile : public testing::Test {
protected:
    void SetUp() override {
        for (TKSClientDataSet* tabel : {&culori, &apl}) {
            for (const char* camp : {"Culoare", "ExVizualizare", "ZoneOf"})
                tabel->FieldDefs().Add(camp, ftWideString, 50);
        }
        // Added to the base colours alone and after the three shared fields, so Adauga fills it
        // from the fourth value.
        culori.FieldDefs().Add("TipCuloriApl", ftInteger);
        for (TKSClientDataSet* tabel : {&culori, &apl}) tabel->CreateDataSet();
        Adauga(apl, {"Ascunsa", "X"});
        Adauga(apl, {"Nuc", "", "AB"});
        Adauga(apl, {"Stejar"});
    }
    TKSClientDataSet culori, apl;
};

TEST_F(CuloriVizibile, OferiteDupaNumeSiZona) {
    // Nuc belongs to zones A and B: it passes for B when the list names it and fails for C. The
    // list is compared with regard to case. An empty colour passes whatever the list and the zone
    // say.
    struct {
        const char *Culoare, *Acceptate, *Zone;
        bool Da;
    } cazuri[] = {{"Nuc", "", "", true},     {"Nuc", "Stejar\r\nNuc", "B", true}, {"Nuc", "", "C", false},
                  {"Nuc", "nuc", "", false}, {"Ascunsa", "", "", false},          {"Cires", "", "", false},
                  {"", "Stejar", "C", true}};
    for (const auto& c : cazuri)
        EXPECT_EQ(LocateCuloareVizibila(apl, c.Culoare, c.Acceptate, c.Zone), c.Da) << c.Culoare << " " << c.Acceptate;
    // Ascunsa has no zone either and comes first, but it is hidden, so the search goes on to
    // Stejar.
    EXPECT_TRUE(PozitioneazaPrimaCuloareVizibila(apl, "", "ZoneOf IS NULL OR ZoneOf LIKE '%C%'"));
    EXPECT_EQ(apl.FieldByName("Culoare").AsString(), "Stejar");
    EXPECT_FALSE(PozitioneazaPrimaCuloareVizibila(apl, "Ascunsa", ""));
    apl.Close();
    EXPECT_FALSE(LocateCuloareVizibila(apl, "Nuc", "", ""));
}

TEST_F(CuloriVizibile, CuloriAplicateDupaCuloareaDeBaza) {
    // Each base colour is named after its type, so the first part of a case below also tells the
    // type.
    for (int tip = 0; tip <= 8; ++tip) Adauga(culori, {QString::number(tip), "", "", QString::number(tip)});
    // Type 1 replaces a hidden or empty colour by the first visible one, Nuc. Type 3 drops the
    // rebate. Type 5 keeps one side: the inside if it may be shown, else the outside. Types 6 and
    // 7 keep the inside or the outside, and an unknown base leaves everything as it was.
    struct {
        const char *Culoare, *Rezultat; // base;inside;outside;rebate
    } cazuri[] = {{"0;Nuc;Nuc;Nuc", "0;;;"},
                  {"1;Stejar;Ascunsa;", "1;Stejar;Nuc;Nuc"},
                  {"3;Nuc;Stejar;Nuc", "3;Nuc;Stejar;"},
                  {"5;Nuc;Stejar;Nuc", "5;Nuc;;"},
                  {"5;Ascunsa;Stejar;", "5;;Stejar;"},
                  {"6;Nuc;Nuc;", "6;Nuc;;"},
                  {"7;Nuc;Nuc;Nuc", "7;;Nuc;"},
                  {"necunoscuta;Ascunsa;;", "necunoscuta;Ascunsa;;"}};
    const auto completeaza = [&](const char* text, const char* acceptateInt = "") {
        TCuloareSimplu c = TCuloareSimplu::FromStr(text);
        CompleteazaCuloareDupaTipCuloriApl(c, culori, apl, "", "", acceptateInt);
        return QStringList{c.Baza, c.AplInt, c.AplExt, c.AplFlt}.join(';').toStdString();
    };
    for (const auto& c : cazuri) EXPECT_EQ(completeaza(c.Culoare), c.Rezultat) << c.Culoare;
    // Nuc is not on the list and gives way to the first accepted colour; a list naming no existing
    // colour leaves the part empty.
    EXPECT_EQ(completeaza("6;Nuc;;", "Stejar"), "6;Stejar;;");
    EXPECT_EQ(completeaza("6;Nuc;;", "Alta"), "6;;;");
    EXPECT_THROW(completeaza("8;Nuc;;"), Exception);
    Adauga(apl, {""}); // "none" may be chosen
    EXPECT_EQ(completeaza("1;;;Nuc"), "1;;;Nuc");
}

TEST(SelectieTermopan, ListaOferita) {
    QTemporaryDir folder;
    TFolderCache cache(folder.path(), nullptr, folder.path(), "Demo");
    TKSClientDataSet tipuri, setari;
    for (const char* camp : {"Denumire", "Ascuns", "Furnizor", "ZoneOf"})
        tipuri.FieldDefs().Add(camp, ftWideString, 50);
    for (const char* camp : {"SerieProfile", "SubSerie", "TermopaneAcceptate"})
        setari.FieldDefs().Add(camp, ftWideString, 150);
    tipuri.CreateDataSet();
    setari.CreateDataSet();
    Adauga(tipuri, {"24 clar", "", "F1"});
    Adauga(tipuri, {"28 low-e", "", "F2", "B"});
    Adauga(tipuri, {"32 vechi", "X", "F1"});
    Adauga(setari, {"S60", "", "24 clar"});
    Adauga(setari, {"S60", "Eco", ""});
    Adauga(setari, {"S60", "Plus", "28 low-e\r\n32 vechi"});
    cache.SaveTable(tipuri, "TipuriUmplutura.cds");
    cache.SaveTable(setari, "SetariSeriiProfile.cds");

    TSelectieTermopanBaza s;
    const auto lista = [&] {
        // The offer is worked out anew here, so each change of a property below needs this call to
        // show.
        s.InitBeforeShow();
        QStringList nume;
        for (const char* termopan : {"24 clar", "28 low-e", "32 vechi", "24 CLAR"})
            if (s.TermopanInListaTerm(termopan)) nume += termopan;
        return nume.join(", ").toStdString();
    };
    EXPECT_EQ(lista(), "");
    s.SeteazaDateCache(&cache);
    EXPECT_EQ(lista(), "24 clar, 28 low-e");
    s.SetSerieProfile("S60");
    s.SetSubSerieProfile("Plus");
    EXPECT_EQ(lista(), "28 low-e");
    s.SetSubSerieProfile("Alta"); // those of the series
    EXPECT_EQ(lista(), "24 clar");
    // Eco has a row with an empty list, which sets no limit; the zone filter then takes out the
    // unit of zone B.
    s.SetSubSerieProfile("Eco");
    s.LOCAL_FiltruZoneOfertare = "ZoneOf IS NULL OR ZoneOf=''";
    EXPECT_EQ(lista(), "24 clar");
    s.LOCAL_FiltruZoneOfertare.clear();
    s.SetFurnizorTermopan("F2");
    // The supplier counts only once its filter is switched on.
    EXPECT_EQ(lista(), "24 clar, 28 low-e");
    s.SetFiltreazaTermopaneDupaFurnizorTermopan(true);
    EXPECT_EQ(lista(), "28 low-e");
}
