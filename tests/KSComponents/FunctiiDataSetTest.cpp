// Reading, posting and copying rows by field name, on tables as the catalogues have them.
#include "KSComponents/data/FunctiiDataSet.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/text/Mesaje.h"
#include "platform/base/StringList.h"
#include "tests/KSComponents/Tabele.h"

#include <QBuffer>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Cod W10, Cantitate F, Nr I: A 1, B 2, C 3.
void CreeazaArticole(TClientDataSet& cds) {
    cds.FieldDefs().Add(u"Cod"_s, ftWideString, 10);
    cds.FieldDefs().Add(u"Cantitate"_s, ftFloat);
    cds.FieldDefs().Add(u"Nr"_s, ftInteger);
    cds.CreateDataSet();
    // Without the change log the rows count as original data, and a test that needs the log
    // switches it on itself.
    cds.SetLogChanges(false);
    Adauga(cds, {u"A"_s, 1.5, 1});
    Adauga(cds, {u"B"_s, 2.5, 2});
    Adauga(cds, {u"C"_s, 3.5, 3});
    // Adding rows leaves the last one current, while the tests start from row A.
    cds.First();
}

// A blob field that holds the table.
std::unique_ptr<TKSClientDataSet> InBlob(TClientDataSet& tabel) {
    // The caller owns the table and must keep it as long as it uses the field.
    auto cds = std::make_unique<TKSClientDataSet>();
    cds->FieldDefs().Add(u"Tabel"_s, ftBlob);
    cds->CreateDataSet();
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    tabel.SaveToStream(buffer);
    // Writing left the position at the end, so it goes back to the start before the field reads.
    buffer.seek(0);
    cds->Append();
    cds->Fields(0).LoadFromStream(buffer);
    cds->Post();
    return cds;
}

} // namespace

TEST(FunctiiDataSet, ReadersOfMissingNullAndOtherValues) {
    TKSClientDataSet cds;
    for (const char* camp : {"Gol", "Vid", "Zero", "X"}) cds.FieldDefs().Add(camp, ftWideString, 10);
    cds.CreateDataSet();
    // One row holds the four cases side by side: null, empty, a zero and a text that is no number.
    Adauga(cds, {QVariant(), u""_s, u"0"_s, u"X"_s});
    const struct {
        const char* Camp;
        const char* Text;
        int Intreg;
        double Real;
        bool Bifat;
    } cazuri[] = {{"Lipsa", "d", 7, 7.5, true},
                  {"Gol", "", 7, 7.5, false},
                  {"vid", "", 7, 7.5, false},
                  {"Zero", "0", 0, 0, true}};
    // The default text or tick applies when the field is missing. For a null or empty field,
    // numbers still take the default, but text is empty and the tick is false.
    for (const auto& c : cazuri) {
        EXPECT_EQ(CitesteCampText(cds, c.Camp, u"d"_s), c.Text) << c.Camp;
        EXPECT_EQ(CitesteCampInt(cds, c.Camp, 7), c.Intreg) << c.Camp;
        EXPECT_EQ(CitesteCampFloat(cds, c.Camp, 7.5), c.Real) << c.Camp;
        // A tick means that the field holds any text, so "0" counts as ticked.
        EXPECT_EQ(CitesteCampBool(cds, c.Camp, true), c.Bifat) << c.Camp;
    }
    EXPECT_EQ(CitesteCampText(cds, u"X"_s), "X");
    EXPECT_TRUE(CitesteCampBool(cds, u"X"_s, false));
    // The default does not hide a wrong text: what is no number throws.
    EXPECT_THROW(CitesteCampInt(cds, u"X"_s, 7), EConvertError);
    EXPECT_THROW(CitesteCampFloat(cds, u"X"_s, 7), EConvertError);
    // These readers require the field and throw if it is missing, but a null still reads as 0.
    EXPECT_THROW(ValoareCampText(cds, u"Lipsa"_s), EDatabaseError);
    EXPECT_EQ(ValoareCampInt(cds, u"Gol"_s), 0);
    // A missing or null field places no restriction, so it agrees with any text; otherwise the
    // comparison respects case.
    EXPECT_TRUE(CampGolSauEgal(cds, u"Lipsa"_s, u"a"_s) && CampGolSauEgal(cds, u"Gol"_s, u"a"_s) &&
                CampGolSauEgal(cds, u"X"_s, u"X"_s));
    EXPECT_FALSE(CampGolSauEgal(cds, u"X"_s, u"x"_s));
    cds.EmptyDataSet();
    // The field exists although there is no row, so the text is empty and the default is not used.
    EXPECT_EQ(CitesteCampText(cds, u"X"_s, u"d"_s), "");
}

TEST(FunctiiDataSet, PostNamesFileAndTranslates) {
    TKSClientDataSet cds(u"Articole"_s);
    CreeazaArticole(cds);
    cds.AddIndex(u"Primar"_s, u"Cod"_s, {ixPrimary});
    PostDacaEditare(cds); // nothing to do
    // Repeats the key "A" to make the post fail and returns the message. The row must still be in
    // insert state, so that a user could correct it; it is cancelled here to let the next call
    // start clean.
    const auto eroare = [&cds] {
        cds.Append();
        ScrieCampText(cds, u"Cod"_s, u"A"_s);
        try {
            PostDacaEditare(cds);
        } catch (const EDatabaseError& e) {
            EXPECT_EQ(cds.State(), dsInsert);
            cds.Cancel();
            return e.Message();
        }
        return QString();
    };
    EXPECT_EQ(eroare(), "Key violation.");
    InregistreazaTraducatorMesaj(
        [](const QString& text) { return text == u"Key violation."_s ? u"Dublură!"_s : text; });
    // From here on the message starts with the file name, and the part behind it has gone through
    // the translator.
    cds.FCache_FileName = u"Accesorii.cds"_s;
    EXPECT_EQ(eroare(), "Accesorii.cds: Dublură!");
    // The translator is shared by the process and would change messages in later tests.
    InregistreazaTraducatorMesaj({});
    cds.BeforePost = [](TDataSet&) { throw EAbort(u"gata"_s); };
    cds.Append();
    // An abort has to keep its type, so that it is not reported as a database error.
    EXPECT_THROW(PostDacaEditare(cds), EAbort);
}

TEST(FunctiiDataSet, CopiesTheCurrentRow) {
    TKSClientDataSet cds, alta;
    CreeazaArticole(cds);
    cds.Next();
    // Source and target are the same table: the values have to be taken before the new row becomes
    // the current one.
    AdaugaInregistrareaCurenta(cds, cds);
    EXPECT_THAT(Randuri(cds), ElementsAre("A|1.5|1", "B|2.5|2", "C|3.5|3", "B|2.5|2"));

    alta.FieldDefs().Add(u"Nr"_s, ftWideString, 5);
    alta.FieldDefs().Add(u"Obs"_s, ftWideString, 5);
    alta.CreateDataSet();
    // Fields are matched by name and converted, Nr from 2 to "2"; those without a counterpart are
    // left out, and the listed value fills Obs.
    AdaugaInregistrareaCurenta(alta, cds, {{u"Obs"_s, u"nou"_s}});
    EXPECT_THAT(Randuri(alta), ElementsAre("2|nou"));
    EXPECT_THROW(AdaugaInregistrareaCurenta(alta, cds, {{u"Lipsa"_s, 1}}), EDatabaseError);
    // The half-filled row was cancelled, so the target is neither left in edit state nor one row
    // longer.
    EXPECT_EQ(alta.State(), dsBrowse);
    EXPECT_EQ(alta.RecordCount(), 1);
}

TEST(FunctiiDataSet, DuplicateKeepsTheOldValuesAndStaysOpen) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    cds.Next();
    // The listed values go into the original row: B gets the quantity 0, while the copy keeps 2.5
    // and stays open for editing.
    DuplicaInregistrarea(cds, {{u"Cantitate"_s, 0}});
    EXPECT_EQ(cds.State(), dsInsert);
    ScrieCampText(cds, u"Cod"_s, u"B2"_s);
    cds.First(); // a move saves it
    EXPECT_THAT(Randuri(cds), ElementsAre("A|1.5|1", "B|0|2", "C|3.5|3", "B2|2.5|2"));
}

TEST(FunctiiDataSet, CopiesTables) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    cds.SetLogChanges(true);
    cds.Edit();
    // This edit is not posted here; the copy must nevertheless contain the 10.
    cds.FieldByName(u"Nr"_s).SetAsInteger(10);
    cds.SetFilter(u"Cantitate > 2"_s);
    cds.SetFiltered(true);

    TKSClientDataSet toate, doarVedere;
    // All rows are copied although the filter hides A, and they do not count as changes in the
    // target.
    CopiazaDateCDS(toate, cds);
    EXPECT_THAT(Randuri(toate), ElementsAre("A|1.5|10", "B|2.5|2", "C|3.5|3"));
    EXPECT_TRUE(toate.LogChanges());
    EXPECT_EQ(toate.ChangeCount(), 0);
    // The log setting and the sorting belong to the target and must outlast the second copy.
    toate.SetLogChanges(false);
    toate.SetIndexFieldNames(u"Nr"_s);
    CopiazaDateCDS(toate, cds);
    EXPECT_THAT(Randuri(toate), ElementsAre("B|2.5|2", "C|3.5|3", "A|1.5|10"));
    EXPECT_FALSE(toate.LogChanges());

    // In contrast to CopiazaDateCDS, this takes the rows that the filter lets through, so A with
    // 1.5 is left out.
    CopiazaStructuraSiDate(doarVedere, cds);
    EXPECT_THAT(Randuri(doarVedere), ElementsAre("B|2.5|2", "C|3.5|3"));
    TKSClientDataSet gol(u"Gol"_s);
    // The source was never created, so there is no structure to take over.
    EXPECT_THROW(CopiazaStructuraSiDate(doarVedere, gol), EDatabaseError);

    // A clone of the target as source: its rows are gone when the target is emptied.
    TKSClientDataSet clona;
    clona.CloneCursor(toate);
    clona.SetFilter(u"Nr < 5"_s);
    clona.SetFiltered(true);
    // Clone and target share their rows, so the source has to be read completely before the target
    // is emptied.
    InlocuiesteInregistrarileCDS(toate, clona);
    EXPECT_THAT(Randuri(toate), ElementsAre("B|2.5|2", "C|3.5|3"));
}

TEST(FunctiiDataSet, DistinctValuesLeaveTheViewAlone) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    Adauga(cds, {u"A"_s, 9, 9});
    cds.SetIndexFieldNames(u"Cantitate"_s);
    cds.Last();
    TStringList lista;
    // The condition removes B and the repeated A is listed once. The texts come out changed by the
    // function, while the table keeps its place on the row with Nr 9.
    UmpleListaValoriCamp(
        lista, cds, u"Cod"_s, [](const QString& text) { return text + u"!"_s; }, u"Nr <> 2"_s);
    EXPECT_EQ(lista.ToQStringList(), QStringList({u"A!"_s, u"C!"_s}));
    EXPECT_EQ(ValoareCampInt(cds, u"Nr"_s), 9);
}

TEST(FunctiiDataSet, ViewComesBackAlsoAfterAnError) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    // The index is descending, so its order differs from the stored one, and unique, so a second
    // Nr 1 cannot be posted.
    cds.AddIndex(u"Invers"_s, u"Nr"_s, {ixDescending, ixUnique});
    cds.SetIndexName(u"Invers"_s);
    cds.SetFilter(u"Nr < 3"_s);
    cds.SetFiltered(true);
    cds.Last();
    try {
        // Declared inside the try block, so its destructor restores the view before the handler is
        // entered.
        const TPastreazaVedere vedere(cds);
        cds.SetFiltered(false);
        cds.SetFilter(u"Cod='C'"_s);
        cds.SetIndexFieldNames(u"Cod"_s);
        cds.Append();
        cds.FieldByName(u"Nr"_s).SetAsInteger(1); // repeats a key: the edit cannot be posted
        throw EAbort(u"gata"_s);
    } catch (const EAbort&) {
    }
    EXPECT_EQ(cds.IndexName(), "Invers");
    // Sorting and filter are back, and the row that could not be posted is gone.
    EXPECT_THAT(Randuri(cds), ElementsAre("B|2.5|2", "A|1.5|1"));
    EXPECT_EQ(ValoareCampText(cds, u"Cod"_s), "A");
    EXPECT_FALSE(cds.ControlsDisabled());
    {
        const TPastreazaVedere vedere(cds);
        // A table closed in the meantime stays closed: restoring the view must not open it again.
        cds.Close();
    }
    EXPECT_FALSE(cds.Active());
}

TEST(FunctiiDataSet, InterpolatesInTablesOfBlobs) {
    TKSClientDataSet tabel;
    for (const char* camp : {"H", "C1", "C2", "C3"}) tabel.FieldDefs().Add(camp, ftFloat);
    tabel.CreateDataSet();
    // The first row holds the X values and the first column the Y values. C3 has no X value, so it
    // is no column to interpolate in.
    Adauga(tabel, {QVariant(), 500, 1000});
    Adauga(tabel, {400, 10, 20});
    Adauga(tabel, {800, 30, 60});
    Adauga(tabel, {900, QVariant(), 70});
    const auto blob = InBlob(tabel);
    const struct {
        double Y, X;
        std::optional<double> Valoare;
    } cazuri[] = {
        {400, 750, 15},  {600, 500, 20}, {800, 1000, 60}, {600, 750, 30}, {399.9995, 1000.0005, 20},
        {850, 1000, 65}, {950, 500, {}}, {600, 1001, {}}, {850, 500, {}}, {399, 500, {}},
    };
    // For 600 and 750 the rows give 15 and 45, and halfway between them lies 30. A miss of 0.0005
    // at the edge is tolerated, a miss of 1 is not. An empty cell that is needed gives no value,
    // as for 850 and 500.
    for (const auto& c : cazuri)
        EXPECT_EQ(InterpolareBiliniaraTabel(blob->Fields(0), c.Y, c.X), c.Valoare) << c.Y << " " << c.X;
    blob->Edit();
    // A null field means that there is no table: no value and no pairs, whereas bytes that are no
    // table throw.
    blob->Fields(0).Clear();
    EXPECT_EQ(InterpolareBiliniaraTabel(blob->Fields(0), 400, 750), std::nullopt);
    EXPECT_TRUE(PerechiNumeValoareDinBlob(blob->Fields(0)).empty());
    blob->Fields(0).SetAsBytes("nu e tabel");
    EXPECT_THROW(InterpolareBiliniaraTabel(blob->Fields(0), 400, 750), EDatabaseError);
}

TEST(FunctiiDataSet, ReadsPairsFromBlobs) {
    const auto perechi = [](const QStringList& campuri, const QList<QVariantList>& randuri) {
        TKSClientDataSet tabel;
        for (const QString& camp : campuri) tabel.FieldDefs().Add(camp, ftWideString, 20);
        tabel.CreateDataSet();
        for (const QVariantList& rand : randuri) Adauga(tabel, rand);
        const auto blob = InBlob(tabel);
        QVariantList valori;
        // Names and values go into one flat list, so order, values and number of pairs are checked
        // in a single comparison.
        for (const auto& p : PerechiNumeValoareDinBlob(blob->Fields(0))) valori << p.Name << p.Value;
        return valori;
    };
    // With these three names the order of the fields does not matter, and each value is converted
    // by its type; an empty bool becomes false.
    EXPECT_EQ(perechi({u"Valoare"_s, u"Nume"_s, u"Tip"_s},
                      {{u"5"_s, u"N"_s, u"int"_s}, {u"1.5"_s, u"F"_s, u"float"_s}, {u""_s, u"B"_s, u"bool"_s}}),
              QVariantList({u"N"_s, 5, u"F"_s, 1.5, u"B"_s, false}));
    // With other names the position decides: name, type, value. Two fields are name and value, and
    // the value stays a text.
    EXPECT_EQ(perechi({u"a"_s, u"b"_s, u"c"_s}, {{u"N"_s, u"int"_s, u"5"_s}}), QVariantList({u"N"_s, 5}));
    EXPECT_EQ(perechi({u"a"_s, u"b"_s}, {{u"N"_s, u"5"_s}}), QVariantList({u"N"_s, u"5"_s}));
}
