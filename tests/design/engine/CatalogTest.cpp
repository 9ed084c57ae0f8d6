// The upkeep of a catalogue: upgrading loose tables, the dealer's glass units, auxiliary tables, the full price table.
#include "KSComponents/data/FunctiiCDS.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/engine/catalogue/FunctiiDateProd.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestEngine.h"

#include <gtest/gtest.h>

namespace {

const TTestEngineOptions LooseTables = {.Container = u"Liber"_s, .LocalDatabase = false};

QString RowsOfFile(const QString& file, const QString& fields) {
    TKSClientDataSet table;
    table.LoadFromFile(file);
    return Rows(table, fields);
}

TEST(Catalog, LooseTablesOfAnOlderVersionAreUpgradedOnce) {
    const TTestPlant plant;
    const QString folder = plant.Root() + u"Date Liber/"_s;
    Table(u"Cod_Mag W20, CategorieConsum W30"_s, {u"M01|Manopera"_s, u"M20|ManoperaMontaj"_s, u"M21|MontageLabour"_s})
        ->SaveToFile(folder + u"Manopera.cds"_s);
    const TTestEngine engine(plant, LooseTables);
    for (int run = 0; run < 2; ++run) {
        engine->FunctiiDateP()->ActualizeazaTabelele();
        EXPECT_EQ(RowsOfFile(folder + u"Manopera.cds"_s, u"Cod_Mag"_s), u"M01"_s);
        EXPECT_EQ(RowsOfFile(folder + u"ManoperaMontaj.cds"_s, u"Cod_Mag"_s), u"M20 M21"_s);
        for (const QString& file : {u"ArticoleMontaj.cds"_s, u"ZoneOf.cds"_s, u"LastModified.ini"_s})
            EXPECT_TRUE(QFile::exists(folder + file)) << qPrintable(file);
    }
    EXPECT_EQ(engine->Log, QStringList());
}

TEST(Catalog, AnEmptyLooseTableIsReportedAndNothingIsDeleted) {
    const TTestPlant plant;
    const QString folder = plant.Root() + u"Date Liber/"_s;
    const TTestEngine engine(plant, LooseTables);
    WriteBytes(folder + u"Valuta.cds"_s, {});
    engine->FunctiiDateP()->ActualizeazaTabelele();
    EXPECT_FALSE(engine->BazaDateDisponibila());
    EXPECT_TRUE(engine->Log.join(u' ').contains(u"Valuta.cds"_s));
    EXPECT_TRUE(QFile::exists(folder + u"SeriiProfile.cds"_s));
}

TEST(Catalog, DealersGlassUnitsReplaceTheirEarlierOnes) {
    const TFunctiiDateProd& upkeep = *SharedEngine().FunctiiDateP();
    const auto glass = Table(u"Denumire W50, AditionalGlazing A1, SwPretLaMP A1, CategorieConsum W30, Grosime I, "
                             "GrosimeDinStraturi I, CodUmplutura1 W9, CodUmplutura2 W9, CodUmplutura3 W9, "
                             "CodUmplutura4 W9, CodUmplutura5 W9"_s,
                             {u"Own||||||F4|D16|F4|absent"_s, u"+Old|X"_s});
    const auto dealer = Table(u"Denumire W50, Grosime I, Unknown I"_s, {u"X1|26|1"_s, u"X1|30"_s});
    EXPECT_TRUE(upkeep.StergeTermopaneDealer(*glass));
    EXPECT_FALSE(upkeep.StergeTermopaneDealer(*glass));
    EXPECT_TRUE(upkeep.AdaugaTermopaneDealer(*glass, *dealer));
    upkeep.CompleteazaGrosimeDinStraturi(*glass, *Table(u"Cod_Mag W9, Grosime F"_s, {u"F4|4"_s, u"D16|16"_s}));
    glass->SetIndexFieldNames(u"GrosimeDinStraturi"_s);
    EXPECT_EQ(Rows(*glass, u"Denumire AditionalGlazing GrosimeDinStraturi"_s), u"Own||24 +X1|X|26"_s);
}

TEST(Catalog, ListOfSetsFollowsTheHardwareTableAndSetsAreRenumbered) {
    const TFunctiiDateProd& upkeep = *SharedEngine().FunctiiDateP();
    const QString key = u"Deschidere W9, FU W9, Marca W9, SetF W9"_s;
    const auto list = Table(key + u", VizibilLaFereastra A1, VizibilLaUsa A1, VizibilLaUsaBalcon A1"_s,
                            {u"OX|Usa|M|Gone"_s, u"OX|Usa|M|Option"_s});
    const auto hardware = Table(key + u", NrCrt I, CanatInactiv A1, Cod_Mag W9, Culoare W9, MinX I, MaxX I, MinY I, "
                                      "MaxY I, Latura W9, Referinta W9"_s,
                                {u"OX|Usa|M|Door|5||A"_s, u"OX|Usa|M|Door|1000||B"_s, u"OX|Usa|M|Door|7||C"_s,
                                 u"OX|Fereastra|M|Window|9||D"_s});
    const auto options = Table(key, {u"ox|usa|m|OPTION"_s});
    EXPECT_TRUE(upkeep.ActualizeazaContinutTabel_ListaSeturi(*list, *hardware, options.get()));
    EXPECT_EQ(Rows(*list, u"SetF VizibilLaFereastra VizibilLaUsa VizibilLaUsaBalcon"_s),
              u"Window|X||X Door||X| Option|||"_s);
    EXPECT_FALSE(upkeep.ActualizeazaContinutTabel_ListaSeturi(*list, *hardware, options.get()));

    upkeep.RenumeroteazaUnicSeturileDeFeronerie(*hardware);
    hardware->SetIndexFieldNames(u"Cod_Mag"_s);
    EXPECT_EQ(Rows(*hardware, u"Cod_Mag NrCrt"_s), u"A|1 B|1000 C|2 D|1"_s);
}

TEST(Catalog, EverySubSeriesGetsEveryTypologyWithTheValuesOfAnother) {
    const TFunctiiDateProd& upkeep = *SharedEngine().FunctiiDateP();
    const auto parameters = Table(u"CodTipologie I, SubSerie W9, Tipologie W60, P0 W9"_s, {u"1|A|Fereastra|C3"_s});
    const auto series = Table(u"SerieProfile W9, SubSerie W9"_s, {u"S'1|A"_s, u"S'1|B"_s, u"S2|C"_s});
    EXPECT_TRUE(upkeep.VerificaTabelParamPerformanta(*parameters, *series, u"S'1"_s));
    EXPECT_EQ(parameters->RecordCount(), 48);
    ASSERT_TRUE(parameters->Locate(u"SubSerie"_s, u"B"_s));
    EXPECT_EQ(Row(*parameters, u"CodTipologie Tipologie P0"_s), u"1|Fereastra|C3"_s);
    EXPECT_FALSE(upkeep.VerificaTabelParamPerformanta(*parameters, *series, u"S'1"_s));
}

TEST(Catalog, PricesGoOutWithTaxesAndComeBackIntoTheirTables) {
    const TTestEngine engine(TTestEngineOptions{.LocalDatabase = false});
    const TFunctiiDateProd& upkeep = *engine->FunctiiDateP();
    auto prices = upkeep.GenereazaTabelExportPreturiComplet();
    prices->First();
    EXPECT_EQ(Row(*prices, u"TabelSursa"_s), u"S60ProfilePreturi.cds"_s);
    ASSERT_TRUE(prices->Locate(u"Cod_Mag"_s, u"Cheie"_s)); // accessories go by their names
    Set(*prices, {{u"Pret"_s, 100}, {u"ProcentRabat"_s, 10}, {u"ProcentVama"_s, 5}});
    const int rows = prices->RecordCount();
    AddRows(*prices, {u"TabelSursa"_s, u"Cod_Mag"_s}, {u"Absent.cds|Cheie"_s, u"Accesorii.cds|Absent"_s});
    EXPECT_EQ(upkeep.PreiaPreturiDinTabelComplet(*prices), rows);

    prices = upkeep.GenereazaTabelExportPreturiComplet();
    ASSERT_TRUE(prices->Locate(u"Cod_Mag"_s, u"Cheie"_s));
    EXPECT_EQ(Row(*prices, u"TabelSursa Pret PretFinal"_s), u"Accesorii.cds|100|94.5"_s);
}

} // namespace
