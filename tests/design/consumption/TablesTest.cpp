// What a run does to whole tables, on rows written by hand: changes of the user, merging, corrections, sums.
#include "design/bom/Legaturi.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/reports/tables/DateList.h"
#include "tests/design/consumption/ConsumptionBench.h"

namespace {

// Writes rows as text into the consumption tables of a new order, runs single steps of the
// calculation on them and compares what is left, again as text. Total and Elements are the order's
// own tables, so a step that is given the order works on the rows put in here. The steps change
// these tables in place, so a test that repeats one has to fill them anew.
struct Tables : testing::Test {
    static void Add(TDataSet& table, const QString& fields, const QStringList& rows) {
        AddRows(table, fields.split(u' '), rows);
    }
    void AddToBoth(const QString& fields, const QStringList& rows) {
        Add(Total, fields, rows);
        Add(Elements, fields, rows);
    }
    QString Both(const QString& fields) { // the rows, which both tables must agree on
        Elements.SetIndexFieldNames(u"Pozitie;OrdineCat;Cod_Mag"_s);
        EXPECT_EQ(Rows(Elements, fields), Rows(Total, fields));
        return Rows(Total, fields);
    }
    QString Sheets(const QString& losses) {
        AplicaPierderileGeam(*Order, *Table(u"CodSimplu W30, SupTotalIntratMP F, ColiOptimizate W99"_s, {losses}));
        return Rows(Total, u"Pozitie Cod_Mag Cantitate"_s);
    }
    QString Summed(const TReguliInsumare& rules, const QString& fields) {
        TKSClientDataSet sum;
        TDateList::CreazaTabelConsum(sum);
        sum.SetIndexFieldNames(u"OrdineCat;Cod_Mag"_s);
        AdaugaComandaLa_cdsConsum(*Order, sum, rules);
        return Rows(sum, fields);
    }

    std::unique_ptr<TComandaCFU> Order = NewOrder(SharedEngine());
    // These are bound to tables of Order, which must stay declared before them, as members are
    // initialised in the order of declaration.
    TKSClientDataSet &Total = *Order->FConsum, &Elements = *Order->FConsumElement;
};

TEST_F(Tables, ChangesByHandSurviveAndEqualRowsAreMerged) {
    const QString fields = u"Pozitie OrdineCat Cod_Mag CantitateInit Cantitate ProcentPierdere EsteAccesoriu"_s;
    TKSClientDataSet old, part;
    TDateList::CreazaTabelConsum(old);
    TDateList::CreazaTabelConsum(part);
    part.SetIndexFieldNames(u"OrdineCat;Cod_Mag"_s);
    Add(old, fields, {u"1|1|A|10|12"_s, u"1|1|HAND|0|3"_s, u"1|1|SAME|5|5"_s, u"2|1|A|1|9"_s});
    Add(part, fields,
        {u"1|1|A|11|11"_s, u"1|1|B|11|11|10"_s, u"1|1|B|10|10|0"_s, u"1|1|NONE|0|0"_s, u"1|1|ACC|0|0||true"_s});

    // A was raised by hand from 10 to 12, so the new 11 becomes 13. HAND had no calculated
    // quantity and keeps its 3, while SAME was not changed and goes. Position 2 is not asked for.
    // NONE drops out at zero, but ACC stays as an accessory.
    PreiaModificarileSumelor(old, part, 1, {});
    MutaRandurile(part, Total);
    // B: 21 with its losses, of 20 net.
    EXPECT_EQ(Rows(Total, u"Cod_Mag CantitateInit Cantitate ProcentPierdere"_s),
              u"A|11|13| ACC|0|0| B|21|21|5 HAND||3|"_s);
    EXPECT_TRUE(part.IsEmpty());
    EXPECT_EQ(part.IndexFieldNames(), u"OrdineCat;Cod_Mag"_s);
}

TEST_F(Tables, TheLargestRowTakesWhatIsLeftOfTheOptimisedBars) {
    AddToBoth(
        u"Pozitie Cod_Mag CodSimplu Culoare Categorie Cantitate"_s,
        {u"1|P|P|d'Or|X|4"_s, u"2|P|P|d'Or|X|5"_s, u"3|P|P|d'Or|X|4"_s, u"4|P|P|d'Or|X_Loss|9"_s, u"5|P|P|Alb|X|13"_s});
    // The three d'Or rows of category X make 13 m against 13.2 m of bars, so the largest goes from
    // 5 to 5.2. The X_Loss row takes no part, though its 9 is larger.
    AplicaPierderileProfile(*Order, *Table(u"CodSimplu W9, Culoare W9, SufixCod W9, LungTotalIntrat I"_s,
                                           {u"P|d'Or||13200"_s, u"P|Alb||13500"_s}));
    EXPECT_EQ(Both(u"Cantitate"_s), u"4 5.2 4 9 13"_s);
}

TEST_F(Tables, QuantitiesGoUpToBarsMinimumsAndPackages) {
    AddToBoth(u"Pozitie Cod_Mag CodSimplu Cod_Mag_Initial2 Cantitate ProcentPierdere MinOrderQty Impachetare "
              "RotunjesteLaImpachetare"_s,
              {u"1|BAR|BAR|BAR|4|25"_s, u"2|BAR|BAR|BAR|4|25"_s, u"3|FEW|FEW|FEW|1|0|10"_s, u"4|FEW|FEW|FEW|3|0|10"_s,
               u"5|MANY|MANY|MANY|12|0|10"_s, u"6|BOX|BOX|BOX|120|0||50|true"_s,
               u"7|OPEN|OPEN|OPEN|120|0||50|false"_s});
    // BAR needs 8 m: two bars of 6 m give 12, two of 7 m give 14, and the smaller total is taken.
    Add(*Order->FcdsDimDebGen, u"CodP OptiPtConsum LungBara"_s, {u"BAR|2|6000"_s, u"BAR|2|7000"_s, u"OPEN|1|7000"_s});
    RotunjesteConsumulOptiLaBara(*Order);
    // FEW has 1 + 3 = 4 and must reach 10, shared in proportion as 2.5 and 7.5. MANY is above its
    // minimum already.
    AjusteazaConsumulLaMinOrderQty(*Order);
    RotunjesteConsumulInSusLaImpachetarePerComanda(*Order);
    // 12 m of bars for 8 / 1.25 = 6.4 net.
    EXPECT_EQ(Both(u"Cantitate ProcentPierdere"_s), u"6|87.5 6|87.5 2.5|150 7.5|150 12|0 150|25 120|0"_s);
}

TEST_F(Tables, GlassMovesToTheCodesOfItsSheetsAndNoneIsLost) {
    const auto fresh = [&] {
        Total.EmptyDataSet();
        Add(Total, u"Pozitie Cod_Mag CodSimplu Cantitate"_s, {u"1|G|G|10"_s, u"2|G|G|2.5"_s, u"2|B|B|1"_s});
    };
    // The listed sheets share out each row: A has 8.5 of 12.5, or 68 %, so 10 gives 6.8 and 2.5
    // gives 1.7. What goes to B at position 2 joins the 1 already there. Area without a sheet
    // keeps the code G, and with no list the extra 0.1 goes to the largest row.
    const std::pair<QString, QString> cases[] = {{u"G|12.5|A=8.5;B=4;"_s, u"1|A|6.8 1|B|3.2 2|A|1.7 2|B|1.8"_s},
                                                 {u"G|12.5|B=12.5;"_s, u"1|B|10 2|B|3.5"_s},
                                                 {u"G|12.5|A=5;"_s, u"1|A|4 1|G|6 2|A|1 2|B|1 2|G|1.5"_s},
                                                 {u"G|12.6|"_s, u"1|G|10.1 2|B|1 2|G|2.5"_s}};
    for (const auto& [losses, rows] : cases) {
        fresh();
        EXPECT_EQ(Sheets(losses), rows);
    }
    // Glass cannot move to its own code. The table must be left unfiltered after the exception
    // too.
    EXPECT_THROW(Sheets(u"G|12.5|G=1;"_s), EMesajUtilizator);
    EXPECT_FALSE(Total.Filtered());
}

TEST_F(Tables, OrdersAreSummedByCodePriceAndName) {
    AddFixedWindow(*Order);
    AddFixedWindow(*Order);
    Add(Elements, u"Pozitie OrdineCat Cod_Mag PretCuTaxeInitial Cantitate CantitateStr Furnizor IndexAccesoriu"_s,
        {u"1|1|X|1|1|(1200x600mm)|F"_s, u"1|1|X|2|10|(a)"_s, u"2|1|X|3|100"_s, u"2|1|X|2|20|(b)"_s,
         u"2|1|X|1|2|(1300x700mm)|G"_s, u"2|2|X|1|1000|||0"_s, u"9|1|X|1|5"_s});
    const QString fields = u"OrdineCat Cod_Mag Cantitate"_s;
    // Each further price of a code within a category gets a suffix: price 1 gives 1 + 2 = 3, price
    // 2 gives 10 + 20 = 30. Position 9 has no window, so its row is not counted.
    EXPECT_EQ(Summed({}, fields + u" CantitateStr"_s),
              u"1|X|3|(1200x600mm, 1300x700mm) 1|X_1|30|(a, b) 1|X_2|100| 2|X|1000|"_s);
    EXPECT_EQ(Summed({.Dubiu = 2, .StrictDupaCod = true}, fields + u" Produs"_s), u"1|X|2266|Total"_s);
    EXPECT_EQ(Summed({.CampuriPtNeinsumare = u" Furnizor, Nimic"_s}, fields),
              u"1|X|1 1|X_1|30 1|X_2|100 1|X_3|2 2|X|1000"_s);

    Add(Elements, u"Pozitie OrdineCat Cod_Mag PretCuTaxeInitial CantitateStr"_s, {u"1|1|X|1|(1400x800mm)"_s});
    Order->FGrupaAccInclusa = u"---"_s;
    EXPECT_EQ(Summed({}, u"CantitateStr"_s), u"(1200x600mm, 1300x700...) (a, b) "_s);
    // Only the rows of position 1 are left, so the price 3 group disappears as well.
    Order->ObiectDupaPozitie(2)->SetExclusLaListare(true);
    EXPECT_EQ(Summed({}, fields), u"1|X|1 1|X_1|10"_s);
}

TEST_F(Tables, SummedPaintFollowsTheQuantities) {
    AddFixedWindow(*Order);
    Add(Elements, u"Pozitie OrdineCat Cod_Mag Cantitate SuprafataVopsire"_s, {u"1|1|X|2|0.5"_s, u"1|1|X|4|1"_s});
    EXPECT_EQ(Summed({.Dubiu = 3}, u"Cantitate SuprafataVopsire"_s), u"18|4.5"_s);
}

} // namespace
