// Spreadsheets read back as the parts of their archive.
#include "containers/DataSetInExcel.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/ZipMemorie.h"
#include "platform/base/Exception.h"

#include <QBuffer>
#include <QDir>
#include <QTemporaryDir>
#include <QXmlStreamReader>
#include <gtest/gtest.h>

namespace {

// What a spreadsheet program sees.
struct TCarte {
    std::map<std::string, std::string> Celule; // "A1": "text", a number, or nothing for an empty cell
    std::map<std::string, int> Formate;        // by cell: number in the list of formats
    QByteArray Foaie, Stiluri;

    // Reads the shared strings before the sheet, since a text cell holds just an index into them.
    explicit TCarte(const QByteArray& xlsx) {
        const TZipMemorie zip(xlsx);
        const auto parte = [&zip](const char* nume) {
            // A part that is not in the archive gives no bytes. The XML reader then reports an
            // error, and the checks below fail instead of passing on an empty sheet.
            const zip_int64_t loc = zip_name_locate(zip.Zip(), nume, 0);
            return loc < 0 ? QByteArray() : zip.Citeste(int(loc));
        };
        Foaie = parte("xl/worksheets/sheet1.xml");
        Stiluri = parte("xl/styles.xml");
        std::vector<std::string> texte;
        QXmlStreamReader siruri(parte("xl/sharedStrings.xml"));
        // Each "t" counts as one string, so the indexes hold as long as no string is split into
        // several pieces.
        while (!siruri.atEnd())
            if (siruri.readNext() == QXmlStreamReader::StartElement && siruri.name() == u"t")
                texte.push_back(siruri.readElementText().toStdString());
        EXPECT_FALSE(siruri.hasError());
        QXmlStreamReader foaie(Foaie);
        // The value comes as a child of its cell, so the cell's name and type are kept from one
        // element to the next.
        std::string celula;
        bool text = false;
        while (!foaie.atEnd()) {
            if (foaie.readNext() != QXmlStreamReader::StartElement) continue;
            if (foaie.name() == u"c") {
                celula = foaie.attributes().value(u"r"_s).toString().toStdString();
                text = foaie.attributes().value(u"t"_s) == u"s";
                Formate[celula] = foaie.attributes().value(u"s"_s).toInt();
                // Makes an entry even if no value follows, so that an empty cell can be told from
                // one that is absent.
                Celule[celula];
            } else if (foaie.name() == u"v") {
                const QString valoare = foaie.readElementText();
                // Quotes mark text, so that the text "12" and the number 12 differ.
                Celule[celula] = text ? '"' + texte[valoare.toUInt()] + '"' : valoare.toStdString();
            }
        }
        EXPECT_FALSE(foaie.hasError());
    }
};

// Writes into memory and reads the result back. Further arguments go on unchanged, so that each
// test can use the defaults it wants.
template <class... T>
TCarte Scrie(TDataSet& ds, const T&... argumente) {
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    ScrieDataSetInExcel(ds, memorie, argumente...);
    return TCarte(memorie.data());
}

} // namespace

TEST(DataSetInExcel, EveryTypeOfField) {
    // Each case is a value and the cell it must become. Text that looks like a formula or a link
    // stays text, dates are days from the end of 1899 with noon as .5, and bytes are written as
    // Base64. An empty expectation stands for a cell that is checked by itself further down.
    const struct {
        TFieldType Tip;
        int Marime;
        QVariant Valoare;
        const char* Celula;
    } cazuri[] = {
        {ftWideString, 20, u"=1+1"_s, "\"=1+1\""},
        {ftString, 20, u"http://a <&> ă"_s, "\"http://a <&> ă\""},
        {ftInteger, 0, -7, "-7"},
        {ftFloat, 0, 2.5, "2.5"},
        {ftBCD, 10, 12, "12"},
        {ftBoolean, 0, true, "\"True\""},
        {ftDate, 0, TDateTime::FromDate(2024, 2, 29), "45351"},
        {ftDateTime, 0, TDateTime::FromDateAndTime(2024, 2, 29, 12, 0, 0), "45351.5"},
        {ftDate, 0, TDateTime::FromDate(1899, 1, 1), ""},
        {ftWideMemo, 0, u"a\nb"_s, "\"a\nb\""},
        {ftBlob, 0, QByteArray("\0\1\2", 3), "\"AAEC\""},
    };
    TKSClientDataSet ds;
    int n = 0;
    // The fields are named F0 to F10, and n ends as their number.
    for (const auto& c : cazuri) ds.FieldDefs().Add(u"F"_s + QString::number(n++), c.Tip, c.Marime);
    ds.CreateDataSet();
    ds.Append(); // a row of Nulls
    ds.Post();
    ds.Append();
    for (int i = 0; i < n; ++i) ds.Fields(i).SetValue(cazuri[i].Valoare);
    ds.Post();

    const TCarte carte = Scrie(ds);
    for (int i = 0; i < n; ++i) {
        const std::string coloana(1, char('A' + i));
        EXPECT_EQ(carte.Celule.at(coloana + "1"), "\"F" + std::to_string(i) + "\"");
        // Row 1 has the titles, so the row of Nulls is row 2 and the values are in row 3. A Null
        // may be written as no value or as empty text.
        const std::string& gol = carte.Celule.at(coloana + "2");
        EXPECT_TRUE(gol.empty() || gol == "\"\"") << gol;
        EXPECT_EQ(*cazuri[i].Celula ? carte.Celule.at(coloana + "3") : "", cazuri[i].Celula);
    }
    // The date in 1899 is written as text.
    EXPECT_EQ(carte.Celule.at("I3").front(), '"'); // no spreadsheet counts so far back
    EXPECT_TRUE(carte.Stiluri.contains("DD/MM/YYYY"));
    EXPECT_TRUE(carte.Foaie.contains("paperSize=\"9\""));
    EXPECT_TRUE(
        carte.Foaie.contains("left=\"0.4\" right=\"0.4\" top=\"0.4\" bottom=\"0.4\" header=\"0\" footer=\"0\""));
    // An "f" element would be a formula, which "=1+1" must not have become.
    EXPECT_FALSE(carte.Foaie.contains("<f>"));
    EXPECT_FALSE(carte.Foaie.contains("<sheetProtection"));
}

TEST(DataSetInExcel, TitlesOrderAndProtection) {
    TKSClientDataSet ds;
    ds.FieldDefs().Add(u"Cod"_s, ftWideString, 20);
    ds.FieldDefs().Add(u"Pret"_s, ftFloat);
    ds.FieldDefs().Add(u"Observatii"_s, ftWideMemo);
    ds.CreateDataSet();
    for (int i = 1; i <= 3; ++i) {
        ds.Append();
        ds.FieldByName(u"Cod"_s).SetAsString(u"un cod lung "_s + QString::number(i));
        // The first row has no price, which gives an empty cell in the column that is left open
        // for editing.
        if (i > 1) ds.FieldByName(u"Pret"_s).SetAsInteger(i);
        // More than the 32,767 characters that a cell can hold, so the text has to be cut.
        ds.FieldByName(u"Observatii"_s).SetAsString(QString(40'000, 'x'));
        ds.Post();
    }
    ds.FieldByName(u"Pret"_s).SetDisplayLabel(u"Preț"_s);
    // Hides the second of the three rows. The last visible one then has number 2, and writing must
    // leave the position there.
    ds.SetFilter(u"Cod<>'un cod lung 2'"_s);
    ds.SetFiltered(true);
    ds.Last();

    // The columns follow this list and not the table, and a name that is no field is passed over:
    // A is Pret, B is Cod, C is Observatii.
    const QStringList campuri{u"Pret"_s, u"absent"_s, u"Cod"_s, u"Observatii"_s};
    // The open column is given in another case than the field's name and has to be found all the
    // same.
    const TCarte carte = Scrie(ds, campuri, true, true, QStringList{u"pret"_s}, u"Lista"_s);
    EXPECT_EQ(ds.RecNo(), 2);
    // The title is in row 1, the names of the fields in row 3, their labels in row 4, and the two
    // visible rows from row 5 on.
    const std::pair<const char*, const char*> celule[] = {
        {"A1", "\"Lista\""}, {"A3", "\"Pret\""},          {"A4", "\"Preț\""},
        {"B3", "\"Cod\""},   {"B4", "\"Cod\""},           {"A5", ""},
        {"A6", "3"},         {"B5", "\"un cod lung 1\""}, {"B6", "\"un cod lung 3\""}};
    for (const auto& [celula, valoare] : celule) EXPECT_EQ(carte.Celule.at(celula), valoare) << celula;
    // The two characters more are the quotes that TCarte adds.
    EXPECT_EQ(carte.Celule.at("C6").size(), 32'767u + 2);
    EXPECT_FALSE(carte.Celule.contains("A7"));
    EXPECT_NE(carte.Formate.at("A3"), carte.Formate.at("A4"));
    // The title spreads over the three columns that were written.
    EXPECT_TRUE(carte.Foaie.contains("<mergeCell ref=\"A1:C1\"/>"));
    EXPECT_TRUE(carte.Foaie.contains("<sheetProtection sheet=\"1\""));
    // The open column also where it is empty, and only that one.
    EXPECT_EQ(carte.Formate.at("A5"), carte.Formate.at("A6"));
    EXPECT_NE(carte.Formate.at("A5"), carte.Formate.at("B5"));
    EXPECT_EQ(carte.Stiluri.count("<protection locked=\"0\"/>"), 1);
    // "un cod lung 1" and "Observatii", times 1.1, and what the library adds.
    EXPECT_TRUE(carte.Foaie.contains("<col min=\"2\" max=\"2\" width=\"15\""));
    // The ten characters of the title make 11 and decide the width, not the long text below it.
    EXPECT_TRUE(carte.Foaie.contains("<col min=\"3\" max=\"3\" width=\"11."));
}

TEST(DataSetInExcel, ExportToAFile) {
    QTemporaryDir folder;
    TKSClientDataSet ds;
    // A table that has no fields yet is refused with false, not with an exception.
    EXPECT_FALSE(ExportaDataSetInExcel(ds, folder.filePath(u"a"_s)));
    ds.FieldDefs().Add(u"Cod"_s, ftWideString, 20);
    ds.FieldDefs().Add(u"Ascuns"_s, ftWideString, 20);
    ds.CreateDataSet();
    ds.FieldByName(u"Cod"_s).SetDisplayLabel(u"Codul"_s);
    // A hidden field gets no column, as the last comparison of cells shows.
    ds.FieldByName(u"Ascuns"_s).SetVisible(false);

    // The function stands for the question to the user; no answer means that he gave up, and
    // nothing is written.
    EXPECT_FALSE(ExportaDataSetInExcel(ds, folder.filePath(u"a"_s),
                                       [](const QString&, const QString&) { return std::nullopt; }));
    // Without a function the given name is used. It ends in .xls, so .xlsx is added to it.
    EXPECT_TRUE(ExportaDataSetInExcel(ds, folder.filePath(u"a.xls"_s)));
    // The name that comes back is the one used, and its ending is recognised in capitals too, so
    // nothing is added.
    EXPECT_TRUE(ExportaDataSetInExcel(ds, u"b"_s, [&](const QString& propus, const QString& filtru) {
        EXPECT_EQ(filtru, "Excel (*.xls, *.xlsx)|*.xls;*.xlsx");
        return folder.filePath(propus + u".XLSX"_s);
    }));
    // The list also shows that the two refused exports left no file behind.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList({u"a.xls.xlsx"_s, u"b.XLSX"_s}));
    QFile fisier(folder.filePath(u"b.XLSX"_s));
    ASSERT_TRUE(fisier.open(QIODevice::ReadOnly));
    const TCarte carte(fisier.readAll());
    // The whole map is compared: one cell, with the label and not the name of the field.
    EXPECT_EQ(carte.Celule, (std::map<std::string, std::string>{{"A1", "\"Codul\""}}));

    // The folder does not exist, so the file cannot be made, and the message has to begin with the
    // path.
    const QString imposibil = folder.filePath(u"absent/c.xlsx"_s);
    try {
        ExportaDataSetInExcel(ds, imposibil);
        FAIL();
    } catch (const Exception& e) {
        EXPECT_TRUE(e.Message().startsWith(imposibil));
    }
}
