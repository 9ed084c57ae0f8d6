// Steels, joints, espagnolette extensions and requested bars.
#include "design/definitions/parts/OtelDebitare.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/model/BareCerute.h"
#include "design/definitions/parts/Feronerie.h"

#include <gtest/gtest.h>

// Checks the arithmetic that splits steels over stock bars, adjusts their lengths slot by slot,
// and chooses extensions and bar positions. Most of the functions are given plain values, and the
// tables of cases list an input beside the result worked out by hand. Where a function reads an
// order row, a small in-memory dataset takes its place, holding only part of the fields, so
// missing fields are tested as well. State is carried in one place only: the bar consumption is
// passed by reference and shows how much of the last bar is used.
TEST(OtelDebitare, ImparteLaBara) {
    struct {
        // Consum is what the current bar has already used, with -1 when no bar is begun. In the
        // first case 6100 on a 6000 bar would leave 100, under the minimum of 800, so the first
        // piece is shortened to 5300 and the last becomes 800. In the fifth, 1000 is used, so the
        // pieces are 5000, 6000 and 3000, and the last bar ends at 3000 + 4 = 3004.
        int LungMin;
        double Disc, Consum, Lung;
        std::vector<double> Bucati;
        bool Scurtare;
        double ConsumDupa;
    } cazuri[] = {
        {800, 0, -1, 6100, {5300, 800}, true, 800},
        {100, 0, 5990, 50, {50}, false, 50},                  // the rest is too short
        {0, 4, -1, 6000, {6000}, false, 6004},                //
        {0, 4, 1000, 2000, {2000}, false, 3004},              // fits the bar begun
        {0, 4, 1000, 14000, {5000, 6000, 3000}, false, 3004}, // begins with its rest
        {0, 0, -1, 12000.004, {6000, 6000}, false, 6000},     // nothing left for a third
    };
    for (const auto& c : cazuri) {
        TParametriImpartireOtel p;
        p.LungBara = 6000;
        p.LungMin = c.LungMin;
        p.GrosimeDisc = c.Disc;
        p.Unghi1 = p.Unghi2 = 90;
        // A copy, because the call changes it to the consumption of the last bar begun.
        double consum = c.Consum;
        const TImpartireLaBara r = ImparteOtelLaBara(p, consum, c.Lung);
        EXPECT_EQ(r.Bucati, c.Bucati) << c.Lung;
        EXPECT_EQ(r.ScurtareStart, c.Scurtare) << c.Lung;
        EXPECT_DOUBLE_EQ(consum, c.ConsumDupa) << c.Lung;
    }
    // With default parameters the bar length is not known, so the piece stays whole and the
    // consumption must not move.
    double consum = 7;
    EXPECT_EQ(ImparteOtelLaBara({}, consum, 100).Bucati, std::vector<double>{100}); // no bar known
    EXPECT_EQ(consum, 7);
}

TEST(OtelDebitare, TextulImpartirilor) {
    // '|' separates steels, ';' the pieces of one steel, and a leading S marks a shortened first
    // piece. Reading and writing must be exact inverses, checked below on this same text.
    const QString text = "S5300;800.25|6100";
    const auto piese = ImpartiriLaBaraDinText(text);
    ASSERT_EQ(piese.size(), 2u);
    EXPECT_TRUE(piese[0].ScurtareStart);
    EXPECT_EQ(piese[0].Bucati, (std::vector<double>{5300, 800.25}));
    EXPECT_FALSE(piese[1].ScurtareStart);
    EXPECT_EQ(TextImpartireLaBara(piese), text);
    // An S without pieces, a word, a negative length and a zero are all dropped, and a steel left
    // without pieces disappears.
    EXPECT_EQ(ImpartiriLaBaraDinText("S|x;-3|0").size(), 0u);
}

TEST(OtelDebitare, GrupeazaOteluriEgale) {
    // The lists run in parallel: steels 0 and 3 differ by 0.004 and form one group of two. Steel 1
    // is already split as "400;300", so it gives two groups that keep its index. Steel 4 has
    // length 0 and drops out, and the list of splits may be shorter than the others.
    const auto g =
        GrupeazaOteluriDeOptimizat({0, 1, 3, 4}, {900, 700, 900.004, 0}, {QString(), "400;300", QString()}, true);
    ASSERT_EQ(g.size(), 3u);
    EXPECT_EQ(g[0].IndexOtel, 0);
    EXPECT_EQ(g[0].NrOteluri, 2);
    // Each piece knows what lies on either side of it in the same steel: the 400 has 300 after it,
    // the 300 has 400 before it.
    EXPECT_EQ(g[1].LungInainte, 0);
    EXPECT_EQ(g[1].LungDupa, 300);
    EXPECT_TRUE(g[1].swPrimaBucata && !g[1].swUltimaBucata);
    EXPECT_EQ(g[2].LungInainte, 400);
    EXPECT_EQ(g[2].LungDupa, 0);
    EXPECT_EQ(g[2].IndexOtel, 1);
}

TEST(OtelDebitare, SloturileRandului) {
    TKSClientDataSet rand;
    // Slots are told apart by the digit at the end of the field name. Slot 2 has no A adjustment
    // here, and slot 1 has none at all.
    for (const char* camp : {"LungO", "C_OtelA", "CotaManerO", "AjustareOA0", "AjustareOB0", "AjustareOB2"})
        rand.FieldDefs().Add(camp, ftFloat);
    rand.FieldDefs().Add("CotaManerODinCapatB", ftBoolean);
    rand.FieldDefs().Add("ImpartPrInDebLaBaraO2", ftInteger);
    rand.CreateDataSet();
    rand.Append();
    auto scrie = [&rand](const char* camp, double v) { rand.FieldByName(camp).SetAsFloat(v); };
    scrie("LungO", 1000);
    scrie("C_OtelA", 12);
    scrie("AjustareOA0", 5);
    scrie("AjustareOB0", 5);
    scrie("AjustareOB2", 10);
    scrie("ImpartPrInDebLaBaraO2", 3); // no such way
    rand.Post();

    // LungO already includes the adjustments of slot 0. Another slot takes those off and adds its
    // own: slot 2 gives 1000 - 10 + 10, slot 1 gives 1000 - 10. A slot number outside the range
    // gives 0.
    EXPECT_EQ(LungOtelCuAjustare(rand, 0), 1000);
    EXPECT_EQ(LungOtelCuAjustare(rand, 2), 1000);
    EXPECT_EQ(LungOtelCuAjustare(rand, 1), 990); // a slot without adjustments
    EXPECT_EQ(LungOtelCuAjustare(rand, 10), 0);
    // The distance at end A grows by what the steel loses there: 12 + 5 - 0 = 17.
    EXPECT_EQ(C_OtelACuAjustare(rand, 2), 17);
    // The handle field is still null, and null must give 0 and not a negative distance made only
    // of adjustments.
    EXPECT_EQ(CotaManerOtelCuAjustare(rand, 2), 0); // no handle
    // An unknown stored number falls back to no division, and a text field the row does not have
    // reads as empty.
    EXPECT_EQ(CitesteImpartPrInDebLaBaraO(rand, 2), tipNu);
    EXPECT_EQ(CitesteBucatiDebO(rand, 2), "");

    rand.Edit();
    scrie("CotaManerO", 300);
    rand.Post();
    // Measured from end A, the handle moves with that end: 300 - 5 + 0.
    EXPECT_EQ(CotaManerOtelCuAjustare(rand, 2), 295);
    rand.Edit();
    rand.FieldByName("CotaManerODinCapatB").SetAsBoolean(true);
    rand.Post();
    // Measured from end B, the B adjustments count instead: 300 - 5 + 10.
    EXPECT_EQ(CotaManerOtelCuAjustare(rand, 2), 305);
}

TEST(OtelDebitare, AjustareaSeImparteCuRotunjire) {
    // The first half is rounded and the second gets the remainder, so the two still add up to the
    // whole: 3 + 2 = 5. Without whole numbers the rounding is to two decimals, so 0.01 goes
    // entirely to A.
    const TAjustareOtel intreg = AjustareInDoua(5, true);
    EXPECT_EQ(intreg.A, 3);
    EXPECT_EQ(intreg.B, 2);
    const TAjustareOtel zecimale = AjustareInDoua(0.01, false);
    EXPECT_EQ(zecimale.A, 0.01);
    EXPECT_EQ(zecimale.B, 0);
}

TEST(OtelDebitare, GrosimeaTaieturii) {
    // A blade this thin counts as none.
    EXPECT_EQ(GrosimeTaiereProfil(false, 0.01, 90, 90), 0);
    // The cut widens by one over the sine of the angle; 4545 gives the same result as 45 degrees
    // would.
    EXPECT_NEAR(GrosimeTaiereProfil(false, 4, 4545, 90), 4 * std::sqrt(2), 1e-9);
    // With the first argument true both ends are added: 4 at 90 degrees and 4 / 0.5 = 8 at 30
    // degrees.
    EXPECT_NEAR(GrosimeTaiereProfil(true, 4, 90, 30), 12, 1e-9);
    EXPECT_NEAR(GrosimeTaiereProfil(true, 4, 0, 180), 8, 1e-9); // no division by zero
}

TEST(OtelDebitare, LegaturiDinText) {
    // ';' separates joints and ',' their fields, of which the later ones may be left out. The two
    // middle parts hold no number: one of them gives a joint at 0 and the other gives none.
    const TArrayOfLegT l = TextInLegT("100.5,120,90,B1;;x;7");
    ASSERT_EQ(l.size(), 3u);
    EXPECT_EQ(l[0].Cota, 100.5);
    EXPECT_EQ(l[0].Unghi, 90);
    EXPECT_EQ(l[0].Cod, "B1");
    EXPECT_EQ(l[1].Cota, 0);
    EXPECT_EQ(l[2].Cota, 7);
}

TEST(OtelDebitare, ModulDePretAlSprosurilor) {
    TKSClientDataSet rand;
    rand.FieldDefs().Add("TipCalcul", ftInteger);
    rand.CreateDataSet();
    rand.Append();
    using enum TTipCalculSprosuri;
    // A null field gives the default passed in. The last flag changes that default to Materiale,
    // but only for applied bars, and a stored number wins over both.
    EXPECT_EQ(TipCalculDinCamp(rand, tsAPLICAT, LaCamp), LaCamp);
    EXPECT_EQ(TipCalculDinCamp(rand, tsAPLICAT, LaCamp, true), Materiale);
    EXPECT_EQ(TipCalculDinCamp(rand, tsINTERIOR, LaCamp, true), LaCamp);
    rand.FieldByName("TipCalcul").SetAsInteger(1);
    EXPECT_EQ(TipCalculDinCamp(rand, tsAPLICAT, LaCamp, true), LaML);
}

TEST(Feronerie, Prelungiri) {
    // The long one has a fixed length of 300, the short one is 200 and may be cut down to 150.
    const TPrelungire lunga{"L", 300, 0, 0}, scurta{"S", 200, 150, 0};
    // Lists the chosen codes in order, with the cut length after a code when there is one. The
    // empty extension among the candidates must be ignored.
    auto alese = [&](double min, double max) {
        QString text;
        for (const TPrelungire& p : CombinatiePrelungiri({scurta, lunga, {}}, min, max))
            text += p.Cod + (p.LungFixa ? QString::number(p.LungFixa) : QString());
        return text;
    };
    // The cut piece takes up the length to the upper limit: 300 + 190 = 490.
    EXPECT_EQ(alese(480, 490), "LS190");
    EXPECT_EQ(alese(600, 610), "LL"); // two before three
    EXPECT_EQ(alese(900, 900), "LLL");
    EXPECT_EQ(alese(160, 170), "S170");
    EXPECT_EQ(alese(10, 20), "S");     // nothing fits
    EXPECT_EQ(alese(9000, 9100), "S"); // more than ten
    EXPECT_TRUE(CombinatiePrelungiri({{}}, 0, 100).empty());
}

TEST(BareCerute, PozitiiSiRefuzuri) {
    // Ordine lists the indexes of the request sorted by resolved position, and -1 means that no
    // bar is refused. Relative bars chain from their neighbour: 500 and then 800 in the first
    // case; 1000, 700 and 400 in the second, which turns the order round. In the fourth, 500 +
    // 1500 reaches the end of the side at 2000, and that bar is reported before the negative one
    // after it.
    struct {
        const char* Nume;
        std::vector<TBaraCeruta> Bare;
        bool Api;
        std::vector<int> Ordine;
        int Refuzata, Coincidenta;
    } cazuri[] = {
        {"axis to axis", {{false, 500}, {false, 300}}, false, {0, 1}, -1, -1},
        {"counted back from an absolute one", {{true, 1000}, {false, 300}, {false, 300}}, true, {2, 1, 0}, -1, -1},
        {"two in one place", {{true, 500}, {true, 500.05}}, false, {}, 1, 0},
        {"beyond the side", {{true, 500}, {false, 1500}, {true, -5}}, false, {}, 1, -1},
        {"no number", {{true, std::nan("")}}, false, {}, 0, -1},
    };
    for (const auto& c : cazuri) {
        const TRezolvareBare r = RezolvaBareCerute(c.Bare, c.Api, 2000);
        std::vector<int> ordine;
        for (const TBaraRezolvata& b : r.Rezolvate) ordine.push_back(b.Index);
        // After a refusal no positions are given, not even those of the bars that were in order.
        EXPECT_EQ(ordine, c.Ordine) << c.Nume;
        EXPECT_EQ(r.Refuz.Index, c.Refuzata) << c.Nume;
        EXPECT_EQ(r.Refuz.IndexCoincident, c.Coincidenta) << c.Nume;
        // The side length is filled in whether or not a bar was refused.
        EXPECT_EQ(r.Refuz.Lungime, 2000);
    }
    EXPECT_EQ(RezolvaBareCerute(cazuri[1].Bare, true, 2000).Rezolvate[0].Pozitie, 400);
}
