// The sample plant as programs find it: container, settings, languages. A slip in its sources shows here.
#include "samples/PlantFiles.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/engine/FunctiiNVBaza.h"
#include "platform/data/Field.h"
#include "samples/TableFiles.h"

#include <QDir>
#include <QSet>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// Builds the sample plant once, opens its container for each test and compares the tables with
// values written out here. Folder() makes the files at its first call, which comes from the
// initialiser of Cache; the constructor then opens the container in that cache. Most tests turn a
// table into text with Rows() and compare it as a whole, so a changed row, value or order shows at
// once. Others follow codes from one table to the next or look for files.
struct Plant : testing::Test {
    static QString Folder(const QString& name) {
        // Both statics live until the program ends, so the tests share one plant and must not
        // change its files. The folder is declared first because making the files needs its path.
        static const QTemporaryDir folder;
        // The comma operator turns the call into a value, so that a static can hold it and the
        // call runs only once.
        static const bool made = (MakePlantFiles(folder.path(), folder.filePath(u"Programs"_s)), true);
        return made ? folder.filePath(name) : QString();
    }

    TFolderCache Cache{Folder(u"Date Proba"_s), nullptr, Folder(u""_s), u"Proba"_s};
    Plant() {
        // A constructor cannot use ASSERT, which returns from the function. If opening fails, the
        // test still runs, and this first message tells the real cause.
        const TDeschidereArhiva opened = Cache.SetArhivaNVFile(NumeFisierBazaDateCurenta(Folder(u"Date Proba"_s)), 17);
        EXPECT_EQ(opened.Rezultat, raDeschisa) << opened.Eroare.toStdString();
    }

    // Rows joined by line breaks, their values by "|"; with a filter those that pass it.
    std::string Rows(const QString& table, const QStringList& columns, const QString& filter = {}) {
        TKSClientDataSet t;
        Cache.OpenTable(t, table + u".cds"_s);
        t.SetFilter(filter);
        // An empty filter is switched off, and all rows are read.
        t.SetFiltered(!filter.isEmpty());
        return Rows(t, columns);
    }
    // Also serves tables that do not come from the cache, such as those stored in a field of
    // another. It moves through the table and leaves it at its end.
    static std::string Rows(TDataSet& t, const QStringList& columns) {
        QStringList rows;
        for (t.First(); !t.Eof(); t.Next()) {
            QStringList values;
            for (const QString& column : columns) values << t.FieldByName(column).AsString();
            rows << values.join('|');
        }
        return rows.join('\n').toStdString();
    }
};

TEST_F(Plant, ContainerIsWhole) {
    EXPECT_TRUE(Cache.TestArhivaNV_CRC());
    TBazaDateCDS tables({}, Cache);
    EXPECT_EQ(tables.DenumiriiSeriiProfile(), QStringList({u"Sigma 60"_s, u"Sigma 70"_s}));
    for (const char* series : {"Sigma 60", "Sigma 70"}) EXPECT_TRUE(tables.SeteazaSerie(series));

    // Every table of the list is there, also without rows; only old containers have these four.
    const QStringList old = {u"NV_VerOLD"_s, u"NV_VerFer"_s, u"ImaginiTipuriUmplutura"_s, u"!CampuriSupOferta"_s};
    for (const TTableStructure& t : TableStructures()) {
        // A name with <Cod> stands for one file in each series. Names that still hold another
        // placeholder, or that begin with "blob", are no fixed files and are passed over.
        for (const char* series : {"S60", "S70"}) {
            const QString file = QString(t.File).replace(u"<Cod>"_s, series);
            if (file.contains('<') || file.startsWith(u"blob"_s)) continue;
            // Checked both ways: the four old tables must be absent just as the others must be
            // present.
            EXPECT_EQ(Cache.FileExists2(file), !old.contains(t.Name)) << file.toStdString();
        }
    }
    for (const char* table : {"AccesoriiCuloriRulou", "S60_S70Standard_Profile", "ScriptTabels\\Rulouri"})
        EXPECT_TRUE(Cache.TableExists(table)) << table;
    // The table that leads from S60 to S70 exists, the one for the way back does not. The local
    // settings lie in a file beside the container.
    for (const char* table : {"S70_S60Standard_Profile", "SetariLocale"})
        EXPECT_FALSE(Cache.TableExists(table)) << table;
    EXPECT_EQ(Cache.OpenStrings(u"!ID"_s).value(0), "PROBA-1");
    EXPECT_TRUE(Cache.FileExists2(u"FastReport\\Oferta.fr3"_s));
    EXPECT_TRUE(Cache.FileExists2(u"Images\\Termopan\\Mat.png"_s));
}

TEST_F(Plant, ProfilesOfBothSeries) {
    const QStringList columns = {u"Cod_Mag"_s,  u"Varianta"_s, u"CategorieCuloare"_s, u"C_Total"_s,  u"C_Latime"_s,
                                 u"Material"_s, u"UM"_s,       u"OptiPtConsum"_s,     u"LungBara2"_s};
    // T60 has two variants in two colour categories, so four rows; R61 and K63 have no category
    // and one row each.
    EXPECT_EQ(Rows(u"S60Profile"_s, columns, u"Cod_Mag='T60' OR Cod_Mag='R61' OR Cod_Mag='K63'"_s),
              "T60||Alb|64|60|PVC|m|X|6.5\nT60||Color|64|60|PVC|m|X|6.5\nT60|R|Alb|64|60|PVC|m|X|6.5\n"
              "T60|R|Color|64|60|PVC|m|X|6.5\nR61|||28|60|Otel|m|B|\nK63|||0|60|PVC|buc|X|");
    EXPECT_EQ(Rows(u"S70Profile"_s, columns, u"CategorieCuloare='Alb' AND (Cod_Mag='C70' OR Cod_Mag='B70')"_s),
              "C70||Alb|80|70|PVC|m|X|6.5\nB70||Alb|38|70|PVC|m|X|\nB70|weld|Alb|38|70|PVC|m|X|");
    // Of the two variants the one without a name is the default.
    EXPECT_EQ(Rows(u"S60Profile"_s, {u"Varianta"_s, u"VariantaImplicita"_s, u"RegulaPrindereBandou"_s},
                   u"Cod_Mag='B60' AND CategorieCuloare='Alb'"_s),
              "|True|1\nweld|False|20");
    // F adds 2 to the basic 3.08, and only once: 5.08 is the price with F in either column and
    // also with F in both.
    EXPECT_EQ(Rows(u"S60ProfilePreturi"_s,
                   {u"CategoriePretBaza"_s, u"CategoriePretInt"_s, u"CategoriePretExt"_s, u"Pret"_s},
                   u"Cod_Mag='T60' AND CategoriePretBaza='C'"_s),
              "C|||3.08\nC|F||5.08\nC||F|5.08\nC|F|F|5.08");
    // Each variant of B60 leads to the same variant of B70, for all colours.
    EXPECT_EQ(
        Rows(u"S60_S70Standard_Profile"_s, {u"NCod_Mag"_s, u"NVarianta"_s, u"NCategorieCuloare"_s}, u"Cod_Mag='B60'"_s),
        "B70||ALL\nB70|weld|ALL");
}

TEST_F(Plant, TablesInsideOthers) {
    // Row is a filter, Column the field that holds the inner table, and Rows the inner table's
    // expected text. The value is taken from the record that is current after filtering, so the
    // filter must bring the wanted row to the front.
    struct {
        const char *Table, *Row, *Column;
        QStringList Columns;
        const char* Rows;
    } const cases[] = {
        {"S70Profile",
         "Cod_Mag='B70'",
         "PrindereBandou",
         {u"TipPrindere"_s, u"Profile"_s, u"Cod"_s},
         "1|T70|K73\n2||K73"},
        {"ArticoleFeronerie", "Cod_Mag='CR2'", "Blocatori", {u"Cod"_s, u"IndexCota"_s}, "BLK|0"},
        {"ArticoleFeronerie",
         "Cod_Mag='B40'",
         "DiagramaGreutate",
         {u"KgPerMP"_s, u"X2"_s, u"Y2"_s},
         "25|1400|2300\n40|900|1500"},
        {"Accesorii", "Cod_Mag='GRL'", "Tabel", {u"H"_s, u"C1"_s, u"C2"_s}, "|500|1000\n500|20|30\n1000|35|50"},
        {"Accesorii", "Cod_Mag='RUL'", "ScriptParams", {u"Nume"_s, u"Tip"_s, u"Valoare"_s}, "Pas|int|50"},
        {"S60RezistentaCcv", "OtelCcv='R61'", "LimitaGenerala", {u"X3"_s, u"Y3"_s}, "0|2300"},
    };
    for (const auto& c : cases) {
        TKSClientDataSet table;
        Cache.OpenTable(table, QString(c.Table) + u".cds"_s);
        table.SetFilter(c.Row);
        table.SetFiltered(true);
        const auto inside = CDSDinCampBlob(table.FieldByName(c.Column));
        // Without an inner table there is nothing to dereference below, so the test ends here.
        ASSERT_TRUE(inside) << c.Column;
        EXPECT_EQ(Rows(*inside, c.Columns), c.Rows) << c.Column;
    }
}

// Every code that a table names stands where it is looked for. Lists have one a line or parted by commas.
TEST_F(Plant, CodesLeadSomewhere) {
    struct {
        const char *Table, *Column, *Target, *Key;
        // Codes that may lead nowhere; only XY of the hardware tables is let through.
        QStringList Except = {};
    } const references[] = {
        {"S#Feronerie", "Cod_Mag", "ArticoleFeronerie", "Cod_Mag", {u"XY"_s}},
        {"S#Feronerie", "PrelungiriCremon", "ArticoleFeronerie", "Cod_Mag"},
        {"S#Feronerie", "SetF", "S#ListaSeturi", "SetF"},
        {"S#OptionaleFerArt", "CodOpt", "S#OptionaleFer", "Cod"},
        {"S#ImbinariColt", "CodProfil1", "S#Profile", "Cod_Mag"},
        {"S#ImbinariColt", "CodProfil2", "S#Profile", "Cod_Mag"},
        {"S#SipciSiGarnituri", "Bagheta", "S#Profile", "Cod_Mag"},
        {"S#SipciSiGarnituri", "Garnitura", "S#Profile", "Cod_Mag"},
        {"S#SipciSiGarnituri", "CodClot", "S#Profile", "Cod_Mag"},
        {"S#TipGarnituri", "GarnituraInt", "S#Profile", "Cod_Mag"},
        {"S#SeturiPrToc", "CodJos", "S#Profile", "Cod_Mag"},
        {"S#SeturiPrCcv", "CodSt", "S#Profile", "Cod_Mag"},
        {"S#Profile", "CodLacrimar", "S#Profile", "Cod_Mag"},
        {"S#Profile", "Cod_Mag", "S#ProfilePreturi", "Cod_Mag"},
        {"S#Culori", "CodPicuratori", "S#Profile", "Cod_Mag"},
        {"S#Culori", "CuloareInversaIntExt", "S#Culori", "Culoare"},
        {"S60_S70Standard_Profile", "NCod_Mag", "S70Profile", "Cod_Mag"},
        {"S60_S70Standard_Termopan", "NDenumire", "TipuriUmplutura", "Denumire"},
        {"S60_S70Standard_Feronerie", "NSetF", "S70ListaSeturi", "SetF"},
        {"SetariSeriiProfile", "SerieProfile", "SeriiProfile", "Denumire"},
        {"SetariSeriiProfile", "DenumireTermopan", "TipuriUmplutura", "Denumire"},
        {"SetariSeriiProfile", "TipMontaj", "S60Montaj", "TipMontaj"},
        {"SetariSeriiProfile", "TipScurgere", "S60Scurgere", "TipScurgere"},
        {"TipuriUmplutura", "CodUmplutura1", "Umpluturi", "Cod_Mag"},
        {"TipuriUmplutura", "CodUmplutura2", "Umpluturi", "Cod_Mag"},
        {"TipuriUmplutura", "Gaz", "Umpluturi", "Cod_Mag"},
        {"TipuriUmplutura", "CodScriptPret", "ScriptPretTermopan", "Cod"},
        {"TipuriUmplutura", "CodScriptVerif", "ScriptPretTermopan", "Cod"},
        {"Accesorii", "CodFormarePret", "AdausuriAccesorii", "Cod"},
        {"Adausuri", "DenumireSet", "Serii", "DenumireSet"},
        {"ArticoleFeronerie", "Marca", "FurnizorFeronerie", "Marca"},
    };
    for (const auto& r : references) {
        // "S#" becomes S60 or S70 on both sides of a reference. A table with a full name is the
        // same in both rounds.
        for (const char* series : {"S60", "S70"}) {
            const auto values = [&](const char* table, const char* column) {
                const std::string rows = Rows(QString(table).replace(u"S#"_s, series), {column});
                // Rows() parts rows by line breaks, and a field with one code a line holds line
                // breaks too, so one split takes both apart. The set then drops the codes that
                // repeat.
                const QStringList codes = QString::fromStdString(rows).split('\n');
                return QSet<QString>(codes.begin(), codes.end());
            };
            QStringList lost;
            const QSet<QString> there = values(r.Target, r.Key);
            // An empty field names nothing and is no lost code. The lost ones are collected, so
            // that a failure lists them all and not just the first.
            for (const QString& code : values(r.Table, r.Column))
                if (!code.isEmpty() && !there.contains(code) && !r.Except.contains(code)) lost << code;
            EXPECT_EQ(lost.join(' ').toStdString(), "") << series << ' ' << r.Table << '.' << r.Column;
        }
    }
    // A drawing is stored by its bare file name; its place in the container is under Images,
    // parted by a backslash.
    const QString drawings = QString::fromStdString(Rows(u"S70Profile"_s, {u"DXF"_s}));
    for (const QString& drawing : drawings.split('\n')) EXPECT_TRUE(Cache.FileExists2(u"Images\\"_s + drawing));
}

TEST_F(Plant, SettingsAndPasswordOfOrderFiles) {
    const TSetariDateCDS settings(Cache, u"SetariDate.cds"_s, false, false);
    EXPECT_EQ(settings.ReadValInt(u"DBVer"_s, u"Value"_s), 17056);
    EXPECT_EQ(settings.ReadValFloat(u"ConsumSiOferta"_s, u"TVA"_s), 19);
    EXPECT_TRUE(settings.ReadValBool(u"FormarePret"_s, u"cbxVarNrBuc"_s));
    // This file name is shared by the whole program: it is set before the functions object is made
    // and cleared again below, so that later tests do not find it.
    SetFisierFrazeInstalare(Folder(u"Programs/Fraze.ini"_s));
    TFunctiiNVBaza functions(nullptr, nullptr);
    functions.DecripteazaParolaCFU(settings.ReadValStr(u"Intrare"_s, u"CFU"_s), 1);
    // Only the beginning of the decrypted password is compared; the message prints the whole if it
    // does not fit.
    EXPECT_TRUE(functions.ParolaCFU().startsWith(u"~`"_s)) << functions.ParolaCFU().toStdString();
    SetFisierFrazeInstalare({});

    // Opened by its path, not through the cache, because these settings are not in the container.
    const TSetariDateCDS local(Folder(u"SetariLocale.cds"_s), false, false);
    EXPECT_EQ(local.ReadValInt(u"SetariDiverse"_s, u"TelemetruLaser_LuftMontaj"_s), 10);
}

TEST_F(Plant, Languages) {
    EXPECT_EQ(ListaLimbiTraducere(Folder(u"Programs/Translation"_s)).size(), 2);
    const TNVTrsEngineV2 english(Folder(u"Programs/Translation"_s), u"English"_s);
    EXPECT_EQ(english.TS()->rsVersiune, "Version");
    // Fixed texts of the program come from TS(), values out of tables from TradDate(), which also
    // needs the kind of value to be translated.
    EXPECT_EQ(english.TradDate()->Traduce(ttCuloriProfile, u"Alb"_s), "White");
    EXPECT_EQ(english.TradDate()->Traduce(ttTermopan, u"24 Clar"_s), "24 Clear");
}

TEST_F(Plant, TheOlderContainerLacksWhatCameLater) {
    // A second cache on another data folder of the same plant. Unlike the fixture's, it is used
    // without a call to SetArhivaNVFile.
    TFolderCache older(Folder(u"Date Liber"_s), nullptr, Folder(u""_s), u"Liber"_s);
    TKSClientDataSet version;
    older.OpenTable(version, u"NV_Ver.cds"_s);
    EXPECT_EQ(version.FieldByName(u"Ver"_s).AsInteger(), 15000001);
    for (const char* table : {"ArticoleMontaj", "ManoperaMontaj", "ZoneOf"}) EXPECT_FALSE(older.TableExists(table));
    // A table that is present shows that the three above are really absent, and not that the cache
    // finds nothing at all.
    EXPECT_TRUE(older.TableExists(u"S70Profile"_s));
}

} // namespace
