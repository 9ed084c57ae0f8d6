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
    cds.FieldDefs().Add("Cod", ftWideString, 10);
    cds.FieldDefs().Add("Cantitate", ftFloat);
    cds.FieldDefs().Add("Nr", ftInteger);
    cds.CreateDataSet();
    cds.SetLogChanges(false);
    Adauga(cds, {"A", 1.5, 1});
    Adauga(cds, {"B", 2.5, 2});
    Adauga(cds, {"C", 3.5, 3});
    cds.First();
}

// A blob field that holds the table.
std::unique_ptr<TKSClientDataSet> InBlob(TClientDataSet& tabel) {
    auto cds = std::make_unique<TKSClientDataSet>();
    cds->FieldDefs().Add("Tabel", ftBlob);
    cds->CreateDataSet();
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    tabel.SaveToStream(buffer);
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
    Adauga(cds, {QVariant(), "", "0", "X"});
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
    for (const auto& c : cazuri) {
        EXPECT_EQ(CitesteCampText(cds, c.Camp, "d"), c.Text) << c.Camp;
        EXPECT_EQ(CitesteCampInt(cds, c.Camp, 7), c.Intreg) << c.Camp;
        EXPECT_EQ(CitesteCampFloat(cds, c.Camp, 7.5), c.Real) << c.Camp;
        EXPECT_EQ(CitesteCampBool(cds, c.Camp, true), c.Bifat) << c.Camp;
    }
    EXPECT_EQ(CitesteCampText(cds, "X"), "X");
    EXPECT_TRUE(CitesteCampBool(cds, "X", false));
    EXPECT_THROW(CitesteCampInt(cds, "X", 7), EConvertError);
    EXPECT_THROW(CitesteCampFloat(cds, "X", 7), EConvertError);
    EXPECT_THROW(ValoareCampText(cds, "Lipsa"), EDatabaseError);
    EXPECT_EQ(ValoareCampInt(cds, "Gol"), 0);
    EXPECT_TRUE(CampGolSauEgal(cds, "Lipsa", "a") && CampGolSauEgal(cds, "Gol", "a") && CampGolSauEgal(cds, "X", "X"));
    EXPECT_FALSE(CampGolSauEgal(cds, "X", "x"));
    cds.EmptyDataSet();
    EXPECT_EQ(CitesteCampText(cds, "X", "d"), "");
}

TEST(FunctiiDataSet, PostNamesFileAndTranslates) {
    TKSClientDataSet cds("Articole");
    CreeazaArticole(cds);
    cds.AddIndex("Primar", "Cod", {ixPrimary});
    PostDacaEditare(cds); // nothing to do
    const auto eroare = [&cds] {
        cds.Append();
        ScrieCampText(cds, "Cod", "A");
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
    InregistreazaTraducatorMesaj([](const QString& text) { return text == "Key violation." ? "Dublură!" : text; });
    cds.FCache_FileName = "Accesorii.cds";
    EXPECT_EQ(eroare(), "Accesorii.cds: Dublură!");
    InregistreazaTraducatorMesaj({});
    cds.BeforePost = [](TDataSet&) { throw EAbort("gata"); };
    cds.Append();
    EXPECT_THROW(PostDacaEditare(cds), EAbort);
}

TEST(FunctiiDataSet, CopiesTheCurrentRow) {
    TKSClientDataSet cds, alta;
    CreeazaArticole(cds);
    cds.Next();
    AdaugaInregistrareaCurenta(cds, cds);
    EXPECT_THAT(Randuri(cds), ElementsAre("A|1.5|1", "B|2.5|2", "C|3.5|3", "B|2.5|2"));

    alta.FieldDefs().Add("Nr", ftWideString, 5);
    alta.FieldDefs().Add("Obs", ftWideString, 5);
    alta.CreateDataSet();
    AdaugaInregistrareaCurenta(alta, cds, {{"Obs", "nou"}});
    EXPECT_THAT(Randuri(alta), ElementsAre("2|nou"));
    EXPECT_THROW(AdaugaInregistrareaCurenta(alta, cds, {{"Lipsa", 1}}), EDatabaseError);
    EXPECT_EQ(alta.State(), dsBrowse);
    EXPECT_EQ(alta.RecordCount(), 1);
}

TEST(FunctiiDataSet, DuplicateKeepsTheOldValuesAndStaysOpen) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    cds.Next();
    DuplicaInregistrarea(cds, {{"Cantitate", 0}});
    EXPECT_EQ(cds.State(), dsInsert);
    ScrieCampText(cds, "Cod", "B2");
    cds.First(); // a move saves it
    EXPECT_THAT(Randuri(cds), ElementsAre("A|1.5|1", "B|0|2", "C|3.5|3", "B2|2.5|2"));
}

TEST(FunctiiDataSet, CopiesTables) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    cds.SetLogChanges(true);
    cds.Edit();
    cds.FieldByName("Nr").SetAsInteger(10);
    cds.SetFilter("Cantitate > 2");
    cds.SetFiltered(true);

    TKSClientDataSet toate, doarVedere;
    CopiazaDateCDS(toate, cds);
    EXPECT_THAT(Randuri(toate), ElementsAre("A|1.5|10", "B|2.5|2", "C|3.5|3"));
    EXPECT_TRUE(toate.LogChanges());
    EXPECT_EQ(toate.ChangeCount(), 0);
    toate.SetLogChanges(false);
    toate.SetIndexFieldNames("Nr");
    CopiazaDateCDS(toate, cds);
    EXPECT_THAT(Randuri(toate), ElementsAre("B|2.5|2", "C|3.5|3", "A|1.5|10"));
    EXPECT_FALSE(toate.LogChanges());

    CopiazaStructuraSiDate(doarVedere, cds);
    EXPECT_THAT(Randuri(doarVedere), ElementsAre("B|2.5|2", "C|3.5|3"));
    TKSClientDataSet gol("Gol");
    EXPECT_THROW(CopiazaStructuraSiDate(doarVedere, gol), EDatabaseError);

    // A clone of the target as source: its rows are gone when the target is emptied.
    TKSClientDataSet clona;
    clona.CloneCursor(toate);
    clona.SetFilter("Nr < 5");
    clona.SetFiltered(true);
    InlocuiesteInregistrarileCDS(toate, clona);
    EXPECT_THAT(Randuri(toate), ElementsAre("B|2.5|2", "C|3.5|3"));
}

TEST(FunctiiDataSet, DistinctValuesLeaveTheViewAlone) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    Adauga(cds, {"A", 9, 9});
    cds.SetIndexFieldNames("Cantitate");
    cds.Last();
    TStringList lista;
    UmpleListaValoriCamp(
        lista, cds, "Cod", [](const QString& text) { return text + "!"; }, "Nr <> 2");
    EXPECT_EQ(lista.ToQStringList(), QStringList({"A!", "C!"}));
    EXPECT_EQ(ValoareCampInt(cds, "Nr"), 9);
}

TEST(FunctiiDataSet, ViewComesBackAlsoAfterAnError) {
    TKSClientDataSet cds;
    CreeazaArticole(cds);
    cds.AddIndex("Invers", "Nr", {ixDescending, ixUnique});
    cds.SetIndexName("Invers");
    cds.SetFilter("Nr < 3");
    cds.SetFiltered(true);
    cds.Last();
    try {
        const TPastreazaVedere vedere(cds);
        cds.SetFiltered(false);
        cds.SetFilter("Cod='C'");
        cds.SetIndexFieldNames("Cod");
        cds.Append();
        cds.FieldByName("Nr").SetAsInteger(1); // repeats a key: the edit cannot be posted
        throw EAbort("gata");
    } catch (const EAbort&) {
    }
    EXPECT_EQ(cds.IndexName(), "Invers");
    EXPECT_THAT(Randuri(cds), ElementsAre("B|2.5|2", "A|1.5|1"));
    EXPECT_EQ(ValoareCampText(cds, "Cod"), "A");
    EXPECT_FALSE(cds.ControlsDisabled());
    {
        const TPastreazaVedere vedere(cds);
        cds.Close();
    }
    EXPECT_FALSE(cds.Active());
}

TEST(FunctiiDataSet, InterpolatesInTablesOfBlobs) {
    TKSClientDataSet tabel;
    for (const char* camp : {"H", "C1", "C2", "C3"}) tabel.FieldDefs().Add(camp, ftFloat);
    tabel.CreateDataSet();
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
    for (const auto& c : cazuri)
        EXPECT_EQ(InterpolareBiliniaraTabel(blob->Fields(0), c.Y, c.X), c.Valoare) << c.Y << " " << c.X;
    blob->Edit();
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
        for (const auto& p : PerechiNumeValoareDinBlob(blob->Fields(0))) valori << p.Name << p.Value;
        return valori;
    };
    EXPECT_EQ(perechi({"Valoare", "Nume", "Tip"}, {{"5", "N", "int"}, {"1.5", "F", "float"}, {"", "B", "bool"}}),
              QVariantList({"N", 5, "F", 1.5, "B", false}));
    EXPECT_EQ(perechi({"a", "b", "c"}, {{"N", "int", "5"}}), QVariantList({"N", 5}));
    EXPECT_EQ(perechi({"a", "b"}, {{"N", "5"}}), QVariantList({"N", "5"}));
}
