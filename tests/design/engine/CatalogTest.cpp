// The upkeep of a catalogue: upgrading loose tables, the dealer's glass units, auxiliary tables, the full price table.
#include "KSComponents/data/FunctiiCDS.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/catalogue/FunctiiDateProd.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestEngine.h"

#include <gtest/gtest.h>

namespace {

// Feeds the catalogue's upkeep small tables of known content and compares the outcome as text,
// with fields parted by bars and rows by spaces. Some tests lay files of an older layout into a
// temporary plant, call ActualizeazaTabelele or merely start an engine, and then read the result.
// The others hand tables straight to the functions of TFunctiiDateProd and look at the tables and
// at the returned value. Several make the same call twice, because a second pass over upgraded
// data must find nothing left to do. The plant has to exist before its engine, and an old file has
// to lie in place before the step that upgrades it.
const TTestEngineOptions LooseTables = {.Container = u"Liber"_s, .LocalDatabase = false};

// Loads the file into a dataset of its own on each call, so the comparison sees what stands on the
// disk and not a table that an engine holds open.
QString RowsOfFile(const QString& file, const QString& fields) {
    TKSClientDataSet table;
    table.LoadFromFile(file);
    return Rows(table, fields);
}

TEST(Catalog, LooseTablesOfAnOlderVersionAreUpgradedOnce) {
    const TTestPlant plant;
    const QString folder = plant.Root() + u"Date Liber/"_s;
    // M01 has to stay in this table, while M20 and M21 have to move to ManoperaMontaj.cds. Their
    // categories are spelt differently, so both spellings must be recognised as installation
    // labour.
    Table(u"Cod_Mag W20, CategorieConsum W30"_s, {u"M01|Manopera"_s, u"M20|ManoperaMontaj"_s, u"M21|MontageLabour"_s})
        ->SaveToFile(folder + u"Manopera.cds"_s);
    Table(u"Configuratie A9, ModulEditareDealer A1, ModulTVALocal A1"_s, {u"Nord|X|X"_s})
        ->SaveToFile(folder + u"ConfigurariAtrium.cds"_s);
    const TTestEngine engine(plant, LooseTables);
    // The second pass meets tables that are already split. If it moved or appended rows again, the
    // list below would no longer read "M20 M21".
    for (int run = 0; run < 2; ++run) {
        engine->FunctiiDateP()->ActualizeazaTabelele();
        EXPECT_EQ(RowsOfFile(folder + u"Manopera.cds"_s, u"Cod_Mag"_s), u"M01"_s);
        EXPECT_EQ(RowsOfFile(folder + u"ManoperaMontaj.cds"_s, u"Cod_Mag"_s), u"M20 M21"_s);
        for (const QString& file : {u"ArticoleMontaj.cds"_s, u"ZoneOf.cds"_s, u"LastModified.ini"_s})
            EXPECT_TRUE(QFile::exists(folder + file)) << qPrintable(file);
    }
    TKSClientDataSet dealers;
    dealers.LoadFromFile(folder + u"ConfigurariAtrium.cds"_s);
    EXPECT_EQ(Rows(dealers, u"Configuratie ModulEditareDealer ModulTVALocal"_s), u"Nord|X|X"_s);
    EXPECT_EQ(dealers.FieldByName(u"Configuratie"_s).DataType(), ftWideString);
    // The new column has to stand right behind ModulEditareDealer, at index 2, which ModulTVALocal
    // held in the old file. Appending it at the end would satisfy a lookup by name but fail here.
    EXPECT_EQ(dealers.Fields(2).FieldName(), u"ModulEditareDealerFaraMontaj"_s);
    EXPECT_EQ(engine->Log, QStringList());
}

// Edits a table file in place. The change log is merged before saving, so the edits become plain
// data of the file instead of changes still pending on top of the old rows.
void ChangeFile(const QString& file, const std::function<void(TKSClientDataSet&)>& change) {
    TKSClientDataSet table;
    table.LoadFromFile(file);
    change(table);
    table.MergeChangeLog();
    table.SaveToFile(file);
}

TEST(Catalog, HardwareOfAnOlderLooseCatalogueGetsRoundLimitsThatLieOnNoSide) {
    const TTestPlant plant;
    const QString folder = plant.Root() + u"Date Liber/"_s;
    const TTestEngine engine(plant, LooseTables);
    const QString fields = u"Cod_Mag MinX MaxX MinY MaxY Latura"_s;
    // Serves both as the input, split at the spaces into two rows, and as the expected result
    // where nothing may change. XY has all four limits and a side; CR lacks MinY, which is why its
    // side Jos survives in each case below.
    const QString asItWas = u"XY|1003|1007|-7|1235|Sus CR|1234|1238||9|Jos"_s;
    // The stored version decides what is done. At 3001016 limits go down to a multiple of five, so
    // 1003 becomes 1000, 1238 becomes 1235 and 9 becomes 5, while the negative -7 stays. From
    // 3001017 on the numbers are kept. XY's side is cleared from 3001016 up to 15000078 and left
    // alone at 15000079, so the neighbouring versions pin both borders. Version 1 is expected to
    // pass unchanged.
    for (const auto& [version, rows] : {std::pair(1, asItWas),
                                        {3001016, u"XY|1000|1005|-7|1235| CR|1230|1235||5|Jos"_s},
                                        {3001017, u"XY|1003|1007|-7|1235| CR|1234|1238||9|Jos"_s},
                                        {15000078, u"XY|1003|1007|-7|1235| CR|1234|1238||9|Jos"_s},
                                        {15000079, asItWas}}) {
        // One engine serves all the cases, so the version and both hardware tables are written
        // afresh each time. Otherwise a case would start from rows that the one before it had
        // already rounded or cleared.
        Table(u"Ver I"_s, {QString::number(version)})->SaveToFile(folder + u"NV_Ver.cds"_s);
        for (const QString& file : {u"S60Feronerie.cds"_s, u"S70Feronerie.cds"_s})
            Table(u"Cod_Mag W9, MinX I, MaxX I, MinY I, MaxY I, Latura W9"_s, asItWas.split(u' '))
                ->SaveToFile(folder + file);
        engine->FunctiiDateP()->ActualizeazaTabelele();
        for (const QString& file : {u"S60Feronerie.cds"_s, u"S70Feronerie.cds"_s})
            EXPECT_EQ(RowsOfFile(folder + file, fields), rows) << version;
    }
}

TEST(Catalog, InstallationOfAnOlderLooseCatalogueGetsTablesOfItsOwn) {
    const TTestPlant plant;
    const QString folder = plant.Root() + u"Date Liber/"_s;
    // SRB occurs in both profile tables but may reach ArticoleMontaj.cds only once, with the name
    // from the first, "Surub 60". KIT is taken too, although its category is spelt Montage, and
    // T99 is not, since its category is Profile.
    for (const auto& [file, articles] :
         {std::pair(u"S60Profile.cds"_s, QStringList{u"SRB|Surub 60|Montaj"_s, u"T99|Toc|Profile"_s}),
          {u"S70Profile.cds"_s, QStringList{u"SRB|Surub 70|Montaj"_s, u"KIT|Kit|Montage"_s}}})
        ChangeFile(folder + file, [&](TKSClientDataSet& profiles) {
            AddRows(profiles, {u"Cod_Mag"_s, u"Denumire"_s, u"CategorieConsum"_s}, articles);
        });
    // With the file gone, the upkeep has to build it from Adausuri.cds: a row for each pair of set
    // and series, with the formula left empty.
    QFile::remove(folder + u"AdausuriMontaj.cds"_s);
    // One formula is rich text and the other is plain. The first must lose its font table and bold
    // group and become "Total = Profile * 2", while the second must come through unharmed.
    Table(u"DenumireSet W30, Serie W50, Adausuri M"_s,
          {uR"(Standard|Sigma 60|{\rtf1\ansi{\fonttbl{\f0 Arial;}}\f0 Total = {\b Profile} * 2\par})"_s,
           u"Sud|Sigma 70|Total = Geam"_s})
        ->SaveToFile(folder + u"Adausuri.cds"_s);

    const TTestEngine engine(plant, LooseTables);
    engine->FunctiiDateP()->ActualizeazaTabelele();
    EXPECT_EQ(RowsOfFile(folder + u"ArticoleMontaj.cds"_s, u"Cod_Mag Denumire"_s), u"SRB|Surub 60 KIT|Kit"_s);
    const QString markups = u"DenumireSet Serie Adausuri"_s;
    EXPECT_EQ(RowsOfFile(folder + u"AdausuriMontaj.cds"_s, markups), u"Standard|Sigma 60| Sud|Sigma 70|"_s);
    // The whitespace is collapsed before comparing, so a line break left over from the closing
    // \par makes no difference.
    EXPECT_EQ(RowsOfFile(folder + u"Adausuri.cds"_s, markups).simplified(),
              u"Standard|Sigma 60|Total = Profile * 2 Sud|Sigma 70|Total = Geam"_s);
}

TEST(Catalog, GlassOfAnOlderLooseCatalogueGetsItsCategoriesAndPictures) {
    const TTestPlant plant;
    const QString folder = plant.Root() + u"Date Liber/"_s;
    const QString longName = QString(100, u'x'), old = folder + u"ImaginiTipuriUmplutura.cds"_s;
    // The category comes from the start of the name, whatever its case: "PANEL alb" gives Panel
    // and "panou/2" gives Panou. "24 Panel" gets none, because the word does not stand first.
    Table(u"Denumire W120, LocalGlazing A1"_s, {u"PANEL alb"_s, u"panou/2"_s, u"24 Panel"_s, longName})
        ->SaveToFile(folder + u"TipuriUmplutura.cds"_s);
    const auto pictures = Table(u"Denumire W120, LatimeMinPlaca I, LatimeMaxPlaca I, InaltimeMinPlaca I, "
                                "InaltimeMaxPlaca I, ImaginePlaca G"_s,
                                {u"panou/2|200|900|300|2100"_s, u"24 Panel|1|2|3|4"_s, u"Absent|5|6|7|8"_s});
    // The pictures go to the rows in their order: eleven bytes to "panou/2", ten to "24 Panel",
    // eleven to "Absent". The ten bytes are expected to be passed over as no picture, which fixes
    // the limit between the two lengths.
    for (const QByteArray& picture : {QByteArray("eleven byte"), QByteArray("ten bytes."), QByteArray("eleven byte")}) {
        pictures->Edit();
        pictures->FieldByName(u"ImaginePlaca"_s).SetAsBytes(picture);
        pictures->Post();
        pictures->Next();
    }
    pictures->SaveToFile(old);

    const TTestEngine engine(plant, LooseTables);
    engine->FunctiiDateP()->ActualizeazaTabelele();
    TKSClientDataSet glass;
    glass.LoadFromFile(folder + u"TipuriUmplutura.cds"_s);
    // "24 Panel" takes its size limits even though its picture is refused, and "Absent", which no
    // glass row names, adds nothing. The slash of "panou/2" cannot stand in a file name, so it
    // becomes an underscore both here and on the disk.
    EXPECT_EQ(Rows(glass, u"Denumire Categorie1 LatimeMinPlaca InaltimeMaxPlaca Culoare ExportPomex DbImage"_s),
              uR"(PANEL alb|Panel|||16777215|X| panou/2|Panou|200|2100|16777215|X|Termopan\panou_2.jpg )"
              "24 Panel||1|4|16777215|X| "_s +
                  longName + u"||||16777215|X|"_s);
    // Long enough for the longest name used here: 9 characters of "Termopan\", 100 of the name and
    // 4 of ".jpg" make 113.
    EXPECT_EQ(glass.FieldByName(u"DbImage"_s).Size(), 113);
    EXPECT_FALSE(glass.FindField(u"LocalGlazing"_s));
    EXPECT_EQ(ReadBytes(folder + u"Images/Termopan/panou_2.jpg"_s), "eleven byte");
    EXPECT_FALSE(QFile::exists(old));
}

TEST(Catalog, SettingsOfAnOlderArchiveLoseTheirDuplicates) {
    const TTestPlant plant;
    // A failed ASSERT inside this lambda leaves only the lambda, and the test goes on after it.
    plant.ChangeTable(u"SetariDate.cds"_s, [&](TKSClientDataSet& settings) {
        ASSERT_TRUE(settings.Locate(u"Categorie"_s, u"DBVer"_s));
        // The lower version number is what makes the start treat the archive as an old one. The
        // start has to raise it to 17056.
        Set(settings, {{u"ValInt"_s, 17048}});
        AddRows(settings, {u"Categorie"_s, u"Denumire"_s}, {u"ConsumSiOferta|TVA"_s, u"ConsumSiOferta|TVA"_s});
    });
    const TTestEngine engine(plant, {.LocalDatabase = false});
    TKSClientDataSet settings;
    // No upkeep is called here, so the start of the engine alone must have done the work. The
    // table is read through the engine's own cache, and of the two equal TVA rows one may remain.
    engine->VarNV()->FccDateCache->OpenTable(settings, u"SetariDate.cds"_s);
    settings.SetFilter(u"Denumire='TVA' OR Categorie='DBVer'"_s);
    settings.SetFiltered(true);
    EXPECT_EQ(Rows(settings, u"Categorie ValInt"_s), u"DBVer|17056 ConsumSiOferta|"_s);
}

// A translation's old folder may go only when its texts stand on the disk in the new form.
TEST(Catalog, OldTranslationsAreConvertedAndOnlyThenDeleted) {
    const QString layout = u"Nume W150, Text WM, Traducere WM, Categorie I, Origine W100"_s;
    // Runs once on the container of loose tables and once on Proba, since the converted texts have
    // to be stored in either kind.
    for (const QString& container : {u"Liber"_s, u"Proba"_s}) {
        const TTestPlant plant;
        const QString folder = plant.Root() + u"Date %1/"_s.arg(container);
        const auto saveOld = [&](const QString& language, const QString& text) {
            QDir().mkpath(folder + u"Translation/"_s + language);
            Table(layout, {text})->SaveToFile(folder + u"Translation/%1/Vechi.cds"_s.arg(language));
        };
        saveOld(u"English"_s, u"|Unu|One|0"_s);
        saveOld(u"Deutsch"_s, u"|Unu|Eins|0"_s);
        saveOld(u"Klingon"_s, u"|Unu|Wa|0"_s); // no language of the program
        // One unreadable file must keep the whole Deutsch folder, although Vechi.cds beside it can
        // be converted.
        WriteBytes(folder + u"Translation/Deutsch/Stricat.cds"_s, "damaged");
        // The copy gives Deutsch a file among the program's translations. Klingon has none, so it
        // must be neither shown nor deleted.
        QFile::copy(plant.Programs() + u"Translation/English.cds"_s, plant.Programs() + u"Translation/Deutsch.cds"_s);
        const QByteArray version = ReadBytes(folder + u"NV_Ver.cds"_s);
        // A leftover of this name must not stop the conversion. Afterwards it has to be gone, and
        // NV_Ver.cds must hold the same bytes as before.
        WriteBytes(folder + u"NV_VerOLD.cds"_s, "of an interrupted run");
        {
            // This engine lives in a block of its own, so it has ended before the folders are
            // inspected and a second engine opens the same plant.
            const TTestEngine engine(plant, {.Container = container, .LocalDatabase = false});
            QStringList shown;
            int hidden = 0;
            engine->FunctiiDateP()->UpgradeTraducereLaV12([&](const QString& text) { shown << text; },
                                                          [&] { ++hidden; });
            EXPECT_EQ(shown,
                      (QStringList{u"Deutsch"_s, u"English"_s, u"English - reports"_s, u"English - application"_s}));
            EXPECT_EQ(hidden, 1);
            EXPECT_EQ(engine->TrsEng()->LangASCIIName(), u"Romana"_s);
        }
        EXPECT_EQ(QDir(folder + u"Translation"_s).entryList(QDir::Dirs | QDir::NoDotAndDotDot),
                  (QStringList{u"Deutsch"_s, u"Klingon"_s}));
        EXPECT_EQ(ReadBytes(folder + u"NV_Ver.cds"_s), version);
        EXPECT_FALSE(QFile::exists(folder + u"NV_VerOLD.cds"_s));
        // A new engine has nothing of the first one in memory, so "One" can only come from what
        // the conversion stored. The English folder has been deleted by then.
        const TTestEngine engine(plant, {.Container = container, .Language = u"English"_s, .LocalDatabase = false});
        EXPECT_EQ(engine->TrsEng()->TranslateText(u"Unu"_s), u"One"_s) << qPrintable(container);
    }
}

TEST(Catalog, AnEmptyLooseTableIsReportedAndNothingIsDeleted) {
    const TTestPlant plant;
    const QString folder = plant.Root() + u"Date Liber/"_s;
    const TTestEngine engine(plant, LooseTables);
    // The file is emptied after the start, so it is the upkeep that runs into it. The catalogue
    // must then count as unavailable, and the other tables must stay.
    WriteBytes(folder + u"Valuta.cds"_s, {});
    engine->FunctiiDateP()->ActualizeazaTabelele();
    EXPECT_FALSE(engine->BazaDateDisponibila());
    EXPECT_TRUE(engine->Log.join(u' ').contains(u"Valuta.cds"_s));
    EXPECT_TRUE(QFile::exists(folder + u"SeriiProfile.cds"_s));
}

TEST(Catalog, DealersGlassUnitsReplaceTheirEarlierOnes) {
    const TFunctiiDateProd& upkeep = *SharedEngine().FunctiiDateP();
    // "Own" has the layers F4, D16 and F4 and a fourth code that the list of materials lacks. That
    // code adds nothing, so the thickness is 4 + 16 + 4 = 24. "+Old" stands for a unit taken from
    // the dealer earlier.
    const auto glass = Table(u"Denumire W50, AditionalGlazing A1, SwPretLaMP A1, CategorieConsum W30, Grosime I, "
                             "GrosimeDinStraturi I, CodUmplutura1 W9, CodUmplutura2 W9, CodUmplutura3 W9, "
                             "CodUmplutura4 W9, CodUmplutura5 W9"_s,
                             {u"Own||||||F4|D16|F4|absent"_s, u"+Old|X"_s});
    // X1 comes twice, and the first row wins with 26. The column Unknown has no counterpart in the
    // catalogue and must be ignored.
    const auto dealer = Table(u"Denumire W50, Grosime I, Unknown I"_s, {u"X1|26|1"_s, u"X1|30"_s});
    // The result tells whether anything was deleted: the first call removes "+Old", the second
    // finds no dealer's unit left.
    EXPECT_TRUE(upkeep.StergeTermopaneDealer(*glass));
    EXPECT_FALSE(upkeep.StergeTermopaneDealer(*glass));
    EXPECT_TRUE(upkeep.AdaugaTermopaneDealer(*glass, *dealer));
    upkeep.CompleteazaGrosimeDinStraturi(*glass, *Table(u"Cod_Mag W9, Grosime F"_s, {u"F4|4"_s, u"D16|16"_s}));
    // Sorting by the thickness gives the rows a fixed order, 24 before 26.
    glass->SetIndexFieldNames(u"GrosimeDinStraturi"_s);
    EXPECT_EQ(Rows(*glass, u"Denumire AditionalGlazing GrosimeDinStraturi"_s), u"Own||24 +X1|X|26"_s);
}

TEST(Catalog, ListOfSetsFollowsTheHardwareTableAndSetsAreRenumbered) {
    const TFunctiiDateProd& upkeep = *SharedEngine().FunctiiDateP();
    const QString key = u"Deschidere W9, FU W9, Marca W9, SetF W9"_s;
    // "Gone" has neither hardware nor an option and must leave the list. "Option" stays because of
    // the options table alone, which spells its key in another case.
    const auto list = Table(key + u", VizibilLaFereastra A1, VizibilLaUsa A1, VizibilLaUsaBalcon A1"_s,
                            {u"OX|Usa|M|Gone"_s, u"OX|Usa|M|Option"_s});
    const auto hardware = Table(key + u", NrCrt I, CanatInactiv A1, Cod_Mag W9, Culoare W9, MinX I, MaxX I, MinY I, "
                                      "MaxY I, Latura W9, Referinta W9"_s,
                                {u"OX|Usa|M|Door|5||A"_s, u"OX|Usa|M|Door|1000||B"_s, u"OX|Usa|M|Door|7||C"_s,
                                 u"OX|Fereastra|M|Window|9||D"_s});
    const auto options = Table(key, {u"ox|usa|m|OPTION"_s});
    EXPECT_TRUE(upkeep.ActualizeazaContinutTabel_ListaSeturi(*list, *hardware, options.get()));
    // A set for Fereastra is shown for windows and balcony doors, one for Usa only for doors.
    // "Option" was already in the list and keeps its empty flags.
    EXPECT_EQ(Rows(*list, u"SetF VizibilLaFereastra VizibilLaUsa VizibilLaUsaBalcon"_s),
              u"Window|X||X Door||X| Option|||"_s);
    EXPECT_FALSE(upkeep.ActualizeazaContinutTabel_ListaSeturi(*list, *hardware, options.get()));

    // Numbers run from 1 within each set: A goes from 5 to 1 and C from 7 to 2, while D starts
    // again at 1 in its own set. The row at 1000 keeps its number and uses up none of the count.
    upkeep.RenumeroteazaUnicSeturileDeFeronerie(*hardware);
    hardware->SetIndexFieldNames(u"Cod_Mag"_s);
    EXPECT_EQ(Rows(*hardware, u"Cod_Mag NrCrt"_s), u"A|1 B|1000 C|2 D|1"_s);
}

TEST(Catalog, EverySubSeriesGetsEveryTypologyWithTheValuesOfAnother) {
    const TFunctiiDateProd& upkeep = *SharedEngine().FunctiiDateP();
    const auto parameters = Table(u"CodTipologie I, SubSerie W9, Tipologie W60, P0 W9"_s, {u"1|A|Fereastra|C3"_s});
    // The apostrophe in the series' name would end a quoted text too early if it went into a
    // filter as it is. S2 belongs to another series, so its sub-series must get no rows.
    const auto series = Table(u"SerieProfile W9, SubSerie W9"_s, {u"S'1|A"_s, u"S'1|B"_s, u"S2|C"_s});
    EXPECT_TRUE(upkeep.VerificaTabelParamPerformanta(*parameters, *series, u"S'1"_s));
    // Two sub-series with 24 typologies each. Only one row existed before the call.
    EXPECT_EQ(parameters->RecordCount(), 48);
    ASSERT_TRUE(parameters->Locate(u"SubSerie"_s, u"B"_s));
    // B had no row of its own, so C3 must have been copied from A's row of the same typology.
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
    // These give the final price checked at the end: 100 less 10 percent is 90, and 5 percent on
    // top makes 94.5.
    Set(*prices, {{u"Pret"_s, 100}, {u"ProcentRabat"_s, 10}, {u"ProcentVama"_s, 5}});
    // Counted before the two strangers are added. One names a missing table and the other a
    // missing article, so neither may count as taken over.
    const int rows = prices->RecordCount();
    AddRows(*prices, {u"TabelSursa"_s, u"Cod_Mag"_s}, {u"Absent.cds|Cheie"_s, u"Accesorii.cds|Absent"_s});
    EXPECT_EQ(upkeep.PreiaPreturiDinTabelComplet(*prices), rows);

    // The table is generated anew, so the price is read back from Accesorii.cds and not from the
    // edited copy.
    prices = upkeep.GenereazaTabelExportPreturiComplet();
    ASSERT_TRUE(prices->Locate(u"Cod_Mag"_s, u"Cheie"_s));
    EXPECT_EQ(Row(*prices, u"TabelSursa Pret PretFinal"_s), u"Accesorii.cds|100|94.5"_s);
}

} // namespace
