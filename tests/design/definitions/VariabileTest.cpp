// Shared state of an engine: machine settings, versions, drawing definitions.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "containers/FolderCache.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/SetariNVBaza.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"

#include <QImage>
#include <QTemporaryDir>
#include <gtest/gtest.h>

// Checks the state that the parts of an engine share: welding settings, versions and settings kept
// in a folder cache, definitions for drawings, and the parameters of an accessory with a script.
// The first two tests go on using one object, so each step starts from what the former left. In
// the second, the cache must be in place before the settings can be opened on it, and the results
// change with each of them.
TEST(VariabileNV, SetariDeSudura) {
    TKSClientDataSet masina, serie;
    for (TKSClientDataSet* tabel : {&masina, &serie}) {
        tabel->FieldDefs().Add("NrCapete_SuduraX", ftInteger);
        tabel->FieldDefs().Add("Domeniu2X_Sudura", ftInteger);
        tabel->FieldDefs().Add("DoarBndV_SuduraX", ftString, 1);
        tabel->FieldDefs().Add("DimRamaMin_SuduraX", ftInteger);
        tabel->FieldDefs().Add("DimRamaMax_SuduraX", ftInteger);
        tabel->FieldDefs().Add("PerechiBndToc_SuduraX", ftWideMemo);
    }
    // The series' table goes without this field, which is what the last steps of the test turn on.
    masina.FieldDefs().Add("SertarBandouPerRama", ftString, 1);
    for (TKSClientDataSet* tabel : {&masina, &serie}) tabel->CreateDataSet();

    TVariabile_NV_Baza v;
    // Set beforehand, so that the reset by an empty table can be seen.
    v.SertarBandouPerRama = true;
    v.Set_SetariCNC_Sudura(&masina); // without rows
    EXPECT_FALSE(v.SertarBandouPerRama);

    masina.Append();
    masina.FieldByName("Domeniu2X_Sudura").SetAsInteger(3000);
    masina.FieldByName("DoarBndV_SuduraX").SetAsString("X");
    masina.FieldByName("DimRamaMax_SuduraX").SetAsInteger(2400);
    // Blanks around the names are trimmed and the empty line is skipped. The line with three parts
    // is no pair, so B1 with T2 is not found below.
    masina.FieldByName("PerechiBndToc_SuduraX").SetAsString("B1, T1\r\n\r\n B1,T2,x\r\nB3,T3 ");
    masina.FieldByName("SertarBandouPerRama").SetAsString("X");
    masina.Post();
    v.Set_SetariCNC_Sudura(&masina);
    // This number falls back to 4 when its field is Null, while DimRamaMin_SuduraX stays Null.
    EXPECT_EQ(v.NrCapete_SuduraX, 4); // Null
    EXPECT_EQ(v.Domeniu2X_Sudura, 3000);
    EXPECT_TRUE(v.DoarBndV_SuduraX);
    EXPECT_TRUE(v.DimRamaMin_SuduraX.isNull());
    EXPECT_EQ(v.DimRamaMax_SuduraX, 2400);
    EXPECT_TRUE(v.SertarBandouPerRama);
    EXPECT_TRUE(v.PerechiBndToc_SuduraX_InLista("B1", "T1"));
    EXPECT_FALSE(v.PerechiBndToc_SuduraX_InLista("B1", "T2"));
    EXPECT_TRUE(v.PerechiBndToc_SuduraX_InLista("B3", "T3"));

    // The series' row, read in the midst of a run, knows no drawers.
    serie.Append();
    serie.Post();
    // Fields that the row has but leaves Null are reset; SertarBandouPerRama has no field here and
    // keeps the machine's value. Passing no table at all resets it.
    v.Set_SetariCNC_Sudura(&serie);
    EXPECT_FALSE(v.DoarBndV_SuduraX);
    EXPECT_TRUE(v.PerechiBndToc_SuduraX.isEmpty());
    EXPECT_TRUE(v.SertarBandouPerRama);
    v.Set_SetariCNC_Sudura(nullptr);
    EXPECT_FALSE(v.SertarBandouPerRama);
}

TEST(VariabileNV, VersiuniSiSetariDinContainer) {
    TVariabile_NV v;
    // As long as there are no settings to read a version from, the version counts as right. Once
    // they are open and empty, it does not.
    EXPECT_TRUE(v.TechnicalDBVersionOK());
    EXPECT_EQ(v.GetVersiuneNVInBD(), 0);
    v.Mesaje->AddChild("a")->AddChild("b");
    v.MesajeWarn->AddChild("c");
    // Messages below other messages count too: a, its child b, and the warning c.
    EXPECT_EQ(v.MesajeCount(), 3);
    v.ClearMesaje();
    EXPECT_EQ(v.MesajeCount(), 0);

    QTemporaryDir folder;
    v.FccDateCache = std::make_unique<TFolderCache>(folder.path(), nullptr, folder.path(), "Demo");
    EXPECT_EQ(v.GetVersiuneNVInBD(), 0); // no such table
    TKSClientDataSet versiune;
    versiune.FieldDefs().Add("Ver", ftInteger);
    versiune.CreateDataSet();
    versiune.Append();
    versiune.FieldByName("Ver").SetAsInteger(17000001);
    versiune.Post();
    v.FccDateCache->SaveTable(versiune, "NV_Ver.cds");
    EXPECT_EQ(v.GetVersiuneNVInBD(), 17000001);

    TSetariNVBaza setari(nullptr, &v);
    // Without a settings table the value is dropped quietly, and reading gives an empty text.
    setari.Write_DefaultPrImgFolder("S60", "Sigma");
    EXPECT_EQ(setari.Read_DefaultPrImgFolder("S60"), "");
    v.SetariDate = std::make_unique<TSetariDateCDS>(*v.FccDateCache, "Setari.cds", true, false);
    ASSERT_TRUE(v.SetariDateInitializat());
    EXPECT_FALSE(v.TechnicalDBVersionOK());
    v.SetTechnicalDBVersion();
    EXPECT_TRUE(v.TechnicalDBVersionOK());
    // Read through a second object on the same cache, which shows that the version was stored and
    // not just kept in memory.
    EXPECT_EQ(TSetariDateCDS(*v.FccDateCache, "Setari.cds", false, false).ReadValInt("DBVer", "Value"), 17056);
    setari.Write_DefaultPrImgFolder("S60", "Sigma");
    EXPECT_EQ(setari.Read_DefaultPrImgFolder("S60"), "Sigma");
    EXPECT_FALSE(setari.Read_FolosesteOptimizareaPtPierdere_OLD("S60"));
}

TEST(DefinitiiRapoarte, TexteSiMarcaje) {
    TVariabile_NV v;
    v.AFormatSettings = FormatInvariant();
    TDefinitiiRapoarte d(nullptr, &v);
    EXPECT_EQ(d.DimToText(1000, 1), "1000");
    EXPECT_EQ(d.DimToText(1000.55, 1), "1000.6");
    EXPECT_EQ(d.DimToText(999.5, 0), "1000");
    v.AFormatSettings.DecimalSeparator = ',';
    EXPECT_EQ(d.DimToText(12.25, 2), "12,25");
    // The second entry really is -1; the third is no number and the fourth is missing, and both
    // give -1 as well. A caller cannot tell these apart.
    const int asteptate[] = {3, -1, -1, -1};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(TDefinitiiRapoarte::GasesteValoare("3;-1;x", i), asteptate[i]) << i;

    d.FontImplicit.Size = 14;
    const TFont font = d.FontImplicit;
    try {
        // Remembers the definitions as they are now and puts them back when it is destroyed, here
        // while the exception leaves the block.
        TMarcajDesen marcaj(d);
        d.MARCARE_IDUnicProfil = 7;
        d.MARCARE_NrTermopan = 2;
        d.FontImplicit.Size = 40;
        d.swDesenInSistemImperial = true;
        // 1012.7 / 25.4 is 39.87 inches, and the nearest eighth is 39⅞.
        EXPECT_EQ(d.DimToText(1012.7, 1), QString("39⅞\""));
        throw Exception("desen");
    } catch (const Exception&) {
    }
    EXPECT_EQ(d.MARCARE_IDUnicProfil, -2);
    EXPECT_EQ(d.MARCARE_NrTermopan, -1);
    EXPECT_EQ(d.FontImplicit, font);
    EXPECT_FALSE(d.swDesenInSistemImperial);
}

TEST(DefinitiiRapoarte, AccesoriuCuScript) {
    TAccCuScript acc;
    acc.Denumire = "Rulou";
    acc.Cantitate = 2;
    acc.LivrarePeFer = true;
    // The accessory's own name wins over a parameter called AccName, and names are found without
    // regard to case.
    acc.ScriptParams = {{"Ax", 4}, {"AccName", "altul"}};
    EXPECT_EQ(acc.ScriptParamByName("accname"), "Rulou");
    EXPECT_EQ(acc.ScriptParamByName("AccQty"), 2);
    EXPECT_EQ(acc.ScriptParamByName("DelivOnWnd"), true);
    EXPECT_EQ(acc.ScriptParamByName("AX"), 4);
    EXPECT_TRUE(acc.ScriptParamByName("Ay").isNull());
}
