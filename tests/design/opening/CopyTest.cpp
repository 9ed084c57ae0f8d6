// Copies of windows and panels, and the filters that pick a position's rows out of the consumption.
#include "design/model/Clonare.h"
#include "design/model/FiltreConsum.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/shape/Sprosuri.h"
#include "platform/base/Exception.h"
#include "tests/design/opening/OpeningTest.h"

namespace {

using Copy = OpeningTest;

// Reads every opening through all that it refers to, in the order of the register.
std::vector<std::string> Describe(TFereastraUsa& window) {
    // The text holds numbers, codes and boxes but no addresses, so a copy and its source can be
    // compared line by line.
    std::vector<std::string> lines;
    for (TOchi* opening : window.FOchiuri) {
        // Parent pointers cannot show up in the text, so they are checked here: a copied opening
        // that still points to the source window fails even if its lines match.
        EXPECT_EQ(opening->FParinteFereastraUsa, &window);
        std::string line = std::to_string(opening->FNrOchi) + ": " + Box(opening->FFormaNereg) + ", " +
                           (opening->EOchiCuGeam() ? Box(opening->FFormaNC_Geam) : "no glass") + ", filling " +
                           std::to_string(opening->NrUmplutura());
        for (const TLatura* side : *opening->FFormaNereg) {
            EXPECT_EQ(side->FLBaza->FParinteFereastraUsa, &window);
            line += ", " + side->FLBaza->FProfil.Cod.toStdString() + "#" + std::to_string(side->FProfil.IDUnicProfil);
        }
        // A bar refers to its side by pointer. Looking the number up in the opening's own shape
        // makes it comparable between windows.
        for (const TImpartLat& bar : opening->FFormaNereg->FDimImpartLat)
            line += ", bar on " + std::to_string(opening->FFormaNereg->NrLatura(bar.LatInt1));
        if (opening->FRama)
            line += ", " + Rows(*opening) + ", rebate " + std::to_string(opening->CalculeazaDimFalt().FFB_Jos) +
                    ", handle " + std::to_string(std::lround(opening->FRama->InaltimeManer(cmDeJos)));
        if (opening->FSprosuri)
            for (const TSpros& bar : opening->FSprosuri->FItem)
                line += ", glazing bar at " + std::to_string(std::lround(opening->FSprosuri->FYMinT + bar.CotaT));
        lines.push_back(line);
    }
    return lines;
}

// Each source is described while it lives, then destroyed with the order, and only then is its
// copy read. The copy must therefore reach everything Describe follows through objects of its own.
TEST_F(Copy, EqualsItsSourceAndOutlivesIt) {
    TFereastraUsa& arched = AddArchedWithMullion(*order);
    TOchi& pane = OpeningAt(arched, 900, 900);
    pane.AddSprosuri(u"SA1"_s, {}, {}, {}, tsAPLICAT);
    pane.FSprosuri->AddSpros(800, true);
    ASSERT_TRUE(pane.AreSprosuri());
    TFereastraUsa& leaves = AddTwoLeaves(*order);
    SashAt(leaves, 1050, 700).FRama->FAreFaltSubStulp = true;
    // The rebate flag was set after the window was built, so the inner points are calculated again
    // before the source is described and copied.
    leaves.CalculeazaPuncteInterioareFormeNereg();

    std::vector<std::pair<std::unique_ptr<TFereastraUsa>, std::vector<std::string>>> copies;
    for (TFereastraUsa* source : {&arched, &leaves, &AddTransomOverSash(*order), &AddDoor(*order)}) {
        copies.emplace_back(CloneazaFereastraUsa(*source, &engine, {}), Describe(*source));
        // Cleared while the order still exists, so that the copy keeps no pointer to it after the
        // reset below.
        copies.back().first->Stocat().FParinteCustomComanda = nullptr;
    }
    order.reset();
    for (auto& [copy, expected] : copies) {
        EXPECT_EQ(Describe(*copy), expected);
        // The window and its root opening share one shape, which the root owns. Two equal shapes
        // would not do, since a change to one would miss the other.
        EXPECT_EQ(copy->FFormaNereg, copy->OchiRadacina()->FFormaNereg.get());
    }
}

// Copies the same source twice, with both options on and then off. Without them the codes of the
// window, its bars and its accessories fall back to 0 and the selection to -1.
TEST_F(Copy, KeepsCodesAndSelectionOnlyWhenAsked) {
    TFereastraUsa& source = AddTransomOverSash(*order);
    source.SetCodUnicElement(7);
    source.FFormaNereg->FLatura->FCodBare.NrUnicProfil = 5;
    const int selected = OpeningAt(source, 600, 200).FNrOchi;
    source.SelecteazaOchi(selected);
    TAccesoriu accessory;
    accessory.CodUnicElement = 9;
    source.FAccesorii->AddSimple(accessory, false);
    for (bool same : {true, false}) {
        const auto copy = CloneazaFereastraUsa(source, &engine, {.PastreazaCoduri = same, .CuSelectie = same});
        EXPECT_EQ(copy->CodUnicElement(), same ? 7 : 0);
        EXPECT_EQ(copy->FFormaNereg->FLatura->FCodBare.NrUnicProfil, same ? 5 : 0);
        EXPECT_EQ(copy->FAccesorii->GetAccesorii(0).CodUnicElement, same ? 9 : 0);
        EXPECT_EQ(copy->OchiSel(), same ? selected : -1);
        // The counters are copied in both cases, because the openings and profiles in the copy
        // keep their numbers and later ones must not repeat them.
        EXPECT_EQ(copy->FNrUltimuluiOchi, source.FNrUltimuluiOchi);
        EXPECT_EQ(copy->FUltimulIDUnicProfil, source.FUltimulIDUnicProfil);
    }
}

// The fixed window comes first, so the panel is the second position of the order. The accessory's
// 2002 ties it to the panel's second window.
TEST_F(Copy, OfAPanel) {
    AddFixedWindow(*order);
    TPanou& source = AddPanelOfTwo(*order);
    source.FereastraUsa(1)->SetCodUnicElement(7);
    TAccesoriu accessory;
    accessory.PozitieFerUsa = 2002;
    source.FAccesorii->AddSimple(accessory, false);

    const auto copy = CloneazaPanou(source, &engine, true);
    ASSERT_EQ(copy->NrFerestreUsi(), 2);
    EXPECT_EQ(copy->TotalWidth(), source.TotalWidth());
    EXPECT_EQ(copy->GetProfileLegatura(0)->ParintePanou(), copy.get());
    EXPECT_EQ(copy->FereastraUsa(1)->CodUnicElement(), 7);
    for (int i : {0, 1}) {
        EXPECT_EQ(Describe(*copy->FereastraUsa(i)), Describe(*source.FereastraUsa(i)));
        EXPECT_EQ(copy->FereastraUsa(i)->GetLeft(0), source.FereastraUsa(i)->GetLeft(0));
        // The expected count equals the index: the panel's only accessory goes with window 1, and
        // window 0 gets none.
        EXPECT_EQ(
            CloneazaFereastraUsa(*source.FereastraUsa(i), &engine, {.CuAccesoriiDinPanou = true})->FAccesorii->Count(),
            i);
    }
    copy->SetPozitie(3);
    ASSERT_EQ(copy->FAccesorii->Count(), 1);
    // Moving the panel to position 3 changes the positions of its windows. The accessory stores
    // such a position as a number, and this call brings it in line again.
    copy->FAccesorii->ActualizeazaPozitieFerUsa();
    EXPECT_EQ(copy->FAccesorii->GetAccesorii(0).PozitieFerUsa, copy->FereastraUsa(1)->Pozitie());

    const auto newPosition = CloneazaObjComanda(&source, &engine, true, false);
    EXPECT_EQ(static_cast<TPanou&>(*newPosition).FereastraUsa(1)->CodUnicElement(), 0);
}

// ---- Filters ----

using Filters = OpeningTest;

// Since the weights are 1, 2, 4 and so on up to 128, each sum can come from one set of rows only.
// A wrong total thus tells which rows a filter took or missed: 7 is the first three.
TEST_F(Filters, PickTheRowsOfPositionsRingsAndAccessories) {
    TFereastraUsa& window = AddTransomOverSash(*order);
    TPanou& panel = AddPanelOfTwo(*order);
    TKSClientDataSet rows;
    for (const QString& text : {u"SubPozitie"_s, u"SubPozitie2"_s}) rows.FieldDefs().Add(text, ftWideString, 20);
    for (const QString& number :
         {u"Pozitie"_s, u"Cantitate"_s, u"ProcentPierdere"_s, u"Gramaj"_s, u"TermenAprovizionare"_s})
        rows.FieldDefs().Add(number, ftInteger);
    rows.CreateDataSet();
    int kg = 1; // each row weighs twice the one before
    for (const QString& keys : {u"1 F000 F000R00"_s, u"1 F000 F000R01P1"_s, u"1 F000T001 -"_s, u"1 F000A002 -"_s,
                                u"2 P -"_s, u"2 F002 -"_s, u"2 F002T001 -"_s, u"2 A000 -"_s}) {
        const QStringList key = keys.split(u' ');
        // The values follow the order of the field definitions, as they are set by index.
        // Quantity, loss and unit weight are chosen to give kg back: for the first row 5 x 250 /
        // 1000 = 1.25, and 1.25 / 1.25 = 1.
        const QVariantList values = {key[1], key[2], key[0].toInt(), 5 * kg, 25, 250, kg};
        rows.Append();
        for (int i = 0; i < values.size(); ++i) rows.Fields(i).SetValue(values[i]);
        rows.Post();
        kg *= 2;
    }
    // Without flags a window's filter matches no row. Its own rows and glass give 1 + 2 + 4,
    // leaving out the accessory row of 8, and the filter for the panel alone drops the glass row
    // of 64.
    const std::pair<QString, double> cases[] = {
        {FiltruPozitieSubPozitie(window, 0), 0},
        {FiltruPozitieSubPozitie(window, ecPropriu | ecTermopane), 1 + 2 + 4},
        {FiltruRamaSubPozitie2(*window.GetRame(1)), 2},
        {FiltruAccesoriiPozitie(*window.FAccesorii, 2), 8},
        {FiltruPozitieSubPozitie(*panel.FereastraUsa(1), ecPropriu | ecPanou), 16 + 32},
        {FiltruPozitieSubPozitiiPFLS(panel), 16 + 32 + 64},
        {FiltruPanouSubPozitiiPFLS(panel), 16 + 32},
        {FiltruAccesoriiPozitie(*panel.FAccesorii, -1), 128},
    };
    for (const auto& [filter, weight] : cases)
        EXPECT_DOUBLE_EQ(GreutateKgConsumFiltrat(rows, filter).Kg, weight) << filter.toStdString();
    // The supply term is the largest of the rows, 128, and not their sum of 255.
    EXPECT_EQ(GreutateKgConsum(rows).TermenAprovizionare, 128);
}

TEST_F(Filters, OnOrdersComeInGroupsAndAreNeverLeftOpen) {
    order->FCodUnic = 7;
    order->FIDUnicOferta = u"A1"_s;
    const auto withoutCode = NewOrder(engine);
    std::vector<TComandaCFU*> orders(490, order.get());
    // A list of offer ids holds up to 490 values, so 498 orders leave 8 for a second list.
    EXPECT_EQ(FiltruIDUnicOferta(orders).count(u" IN ("_s), 1);
    orders.resize(498, order.get());
    EXPECT_TRUE(
        FiltruIDUnicOferta(orders).endsWith(u"'A1') OR IDUnicOferta IN ('A1','A1','A1','A1','A1','A1','A1','A1'))"_s));
    orders.push_back(withoutCode.get());
    // The order without a code is skipped, and the 498 codes left still fit one list. One more
    // code opens a second list with a single 7.
    EXPECT_EQ(FiltruCodUnicComenzi(orders).count(u" IN ("_s), 1);
    orders.push_back(order.get());
    EXPECT_TRUE(FiltruCodUnicComenzi(orders).endsWith(u"7,7) OR CodUnic IN (7))"_s));
    // When no order has a code, no empty IN list is written; callers get an empty string.
    EXPECT_EQ(FiltruCodUnicComenzi({withoutCode.get()}), QString());

    // The quote would end the literal and make the rest part of the condition, so such an id must
    // throw before a filter is built.
    order->FIDUnicOferta = u"x') OR (1=1"_s;
    EXPECT_THROW(FiltruIDUnicOferta({order.get()}), EDoNotSendException);
}

TEST_F(Filters, TheOfferTableGetsColumnsForEachVariableOnce) {
    TVariabila total, line;
    total.EsteVariabila = true;
    total.Den = u"Total"_s;
    line.Den = u"Line"_s;
    for (int i = 0; i < 2; ++i) AddFixedWindow(*order).SetVariabileAdausuri({line, total});
    TKSClientDataSet table;
    CreeazaTabelOfertaListare(*order, table);
    // Both windows carry the same variables, yet the table ends just after ObjVar_Total at 171 and
    // one more field. A repeat for the second window would raise the count.
    ASSERT_EQ(table.FieldCount(), 173);
    EXPECT_EQ(table.Fields(143).FieldName(), u"Tipologie"_s);
    EXPECT_EQ(table.Fields(171).FieldName(), u"ObjVar_Total"_s);
}

} // namespace
