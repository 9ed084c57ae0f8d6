// Small shared routines.
#include "design/definitions/engine/FunctiiSimple.h"
#include "KSComponents/data/KSClientDataSet.h"

#include <gtest/gtest.h>

// Each row gives the current time, the time of the last request and the date of the rates held,
// then whether a download is due. Neighbouring rows sit on both sides of one limit: with Friday's
// rates, Monday 12:59 does not ask and 13:00 does.
TEST(FunctiiSimple, CandSeCereCursul) {
    // Days of January 2024, the 1st is a Monday.
    const auto la = [](int zi, int ora, int minut) { return TDateTime::FromDateAndTime(2024, 1, zi, ora, minut, 0); };
    // 2 December 2023, earlier than every Acum in the table, so in the rows that use it the last
    // request cannot be what holds a download back.
    const TDateTime demult = la(1, 0, 0) - 30;
    struct {
        TDateTime Acum, Cerere, Curs;
        bool Cere;
        const char* Caz;
    } cazuri[] = {
        {la(15, 12, 59), demult, la(12, 0, 0), false, "Friday's rates, Monday before they come"},
        {la(15, 13, 0), demult, la(12, 0, 0), true, "Monday at 13"},
        {la(13, 18, 0), demult, la(12, 0, 0), false, "Saturday"},
        {la(16, 12, 0), demult, la(12, 0, 0), true, "Monday's were missed"},
        {la(10, 9, 0), demult, la(9, 0, 0), false, "yesterday's, in the morning"},
        {la(10, 13, 5), demult, la(9, 0, 0), true, "yesterday's, after 13"},
        {la(10, 13, 5), la(10, 12, 56), la(9, 0, 0), false, "asked 9 minutes ago"},
        {la(10, 15, 10), la(10, 14, 5), la(9, 0, 0), false, "asked after 14: a holiday"},
        {la(10, 15, 10), la(10, 13, 50), la(9, 0, 0), true, "asked before 14"},
        {la(10, 9, 0), la(10, 7, 0), la(7, 0, 0), false, "old ones, asked this morning"},
        {la(10, 9, 0), la(9, 7, 0), la(7, 0, 0), true, "old ones, asked yesterday"},
        {la(10, 14, 0), demult, la(10, 0, 0), false, "today's are here"},
        {la(10, 9, 0), TDateTime(), TDateTime(), true, "none ever"},
    };
    // The rows look alike when they fail, so Caz is printed to tell which one it was; EXPECT lets
    // the remaining rows run.
    for (const auto& c : cazuri) EXPECT_EQ(CursBNRNecesitaDescarcare(c.Acum, c.Cerere, c.Curs), c.Cere) << c.Caz;
}

// An empty zone text means different things to the two functions: ZoneComune lets it match "C",
// while ZoneOfertareInLista finds it in an empty list but not in "A".
TEST(FunctiiSimple, ZoneSiSubSerii) {
    EXPECT_TRUE(ZoneComune("AB", "BC"));
    EXPECT_FALSE(ZoneComune("AB", "C"));
    EXPECT_TRUE(ZoneComune("", "C"));
    EXPECT_TRUE(ZoneOfertareInLista("", ""));
    EXPECT_FALSE(ZoneOfertareInLista("", "A"));

    // A list entry is a code, which covers all its variants (C1 accepts V7), or a code with one
    // variant. A line starting with // does not count, so C3 is refused. A blank list of accepted
    // entries lets everything through, and an exclusion wins over an acceptance.
    struct {
        const char *Acceptate, *Excluse, *Cod, *Varianta;
        bool Da;
    } cazuri[] = {{"C1,V2\r\n// C3", "", "C1", "V1", false}, {"C1,V2\r\n// C3", "", "C1", "V2", true},
                  {"C1,V2\r\n// C3", "", "C3", "", false},   {" \r\n", "", "C1", "V1", true},
                  {"", "C1 , V1", "C1", "V1", false},        {"", "C1,V1", "C1", "V2", true},
                  {"C1", "C1,V1", "C1", "V1", false},        {"C1", "", "C1", "V7", true}};
    for (const auto& c : cazuri)
        EXPECT_EQ(VerificaProfilInSubSerie(c.Acceptate, c.Excluse, c.Cod, c.Varianta), c.Da)
            << c.Acceptate << " - " << c.Excluse << ": " << c.Cod << "," << c.Varianta;

    // Each type is replaced by the groups that hold it, ignoring case and spaces: T1 gives
    // "T1,T2", T3 gives "T2,T3", and t2, found in both, adds no duplicate. B has no group and
    // stays as it is; T9 is not asked for and stays out.
    EXPECT_EQ(GrupaTipFereastra("T3\r\nt2\n T1 \r\nB", {"T9", " T1 ,T2 ", "T2,T3"}), "B\r\nT1,T2\r\nT2,T3");
}

TEST(FunctiiSimple, Pierderi) {
    TKSClientDataSet t;
    t.FieldDefs().Add("ProcentPierdere", ftFloat);
    t.FieldDefs().Add("Cantitate", ftFloat);
    t.CreateDataSet();
    // p and c are the loss percentage and quantity already in the row, a and q those being added.
    // The row is still in append mode when the function changes it, and Cancel drops it, so no
    // call sees the values of the one before.
    const auto pierdere = [&](double p, double c, double a, double q) {
        t.Append();
        t.Fields(0).SetAsFloat(p);
        t.Fields(1).SetAsFloat(c);
        RecalculeazaProcentPierdereLaAdaugare(t, a, q);
        const double rezultat = t.Fields(0).AsFloat();
        t.Cancel();
        return rezultat;
    };
    EXPECT_NEAR(pierdere(10, 11, 0, 10), 5, 1e-9); // 10 net of 11, and 10 of 10: 20 of 21
    // The quantities add up to 0, which leaves nothing to take a percentage of, so the old value
    // stays.
    EXPECT_EQ(pierdere(10, 10, 0, -10), 10);
    EXPECT_EQ(pierdere(10, 10, 10, 5), 10);
    // A loss of -100 would make the divisor 1 + p/100 zero, whether it is in the row or, as on the
    // next line, in the addition.
    EXPECT_EQ(pierdere(-100, 10, 0, 5), -100);
    EXPECT_EQ(pierdere(10, 10, -100, 5), 10);
    // 10 with 100% loss is 5 net, and 5 - 9 = -4, while the gross quantity stays positive at 1.
    EXPECT_EQ(pierdere(100, 10, 0, -9), 100); // the net quantity would change its sign
}

TEST(FunctiiSimple, BifatDupaCheie) {
    TKSClientDataSet t;
    t.FieldDefs().Add("Cod", ftWideString, 10);
    t.FieldDefs().Add("Bifa", ftString, 1);
    t.CreateDataSet();
    // Only A is ticked, and it is neither the first nor the last row, so an answer read from the
    // wrong row would show.
    for (const char* cod : {"B", "A", "C"}) {
        t.Append();
        t.Fields(0).SetAsString(cod);
        t.Fields(1).SetAsString(*cod == 'A' ? "X" : "");
        t.Post();
    }
    // The filter hides A and B. The lookup has to find A all the same, and afterwards the caller
    // must still stand on C with the filter's view unchanged.
    t.SetFilter("Cod='C'");
    t.SetFiltered(true);
    EXPECT_TRUE(CampBifatDupaCheie(t, "Cod", "A", "Bifa"));
    EXPECT_FALSE(CampBifatDupaCheie(t, "Cod", "B", "Bifa"));
    // A key that does not exist reads as not ticked, the same as B, which exists with an empty
    // tick.
    EXPECT_FALSE(CampBifatDupaCheie(t, "Cod", "D", "Bifa"));
    EXPECT_EQ(t.Fields(0).AsString(), "C");
}

TEST(FunctiiSimple, Texte) {
    // Only the first semicolon splits; later ones stay in the second half.
    EXPECT_EQ(ImparteInDouaLaPunctSiVirgula("a;b;c"), (std::pair<QString, QString>("a", "b;c")));
    EXPECT_EQ(ImparteInDouaLaPunctSiVirgula("a"), (std::pair<QString, QString>("a", "")));
    EXPECT_EQ(ImparteTextInListaCurata(" a \r\r\n\n b c"), (QStringList{"a", "b c"}));
    // With its own separator a comma is plain text, and the line break after "a" goes as
    // surrounding white space.
    EXPECT_EQ(ImparteTextInListaCurata("a\n|, |b", "|"), (QStringList{"a", ",", "b"}));
    // The entry is trimmed, and ș must match Ș, which a comparison that folds only ASCII letters
    // would miss.
    EXPECT_TRUE(ContineTextCaseIns({"x", " Ușa "}, "UȘA"));
    EXPECT_FALSE(ContineTextCaseIns({"x"}, ""));
    // The double nearest to 1.005 lies slightly below it, so rounding the bare binary value would
    // give 1.
    EXPECT_EQ(RotunjesteLa2ZecimaleSauIntreg(false, 1.005), 1.01);
    EXPECT_EQ(RotunjesteLa2ZecimaleSauIntreg(true, 2.5), 3);
}
