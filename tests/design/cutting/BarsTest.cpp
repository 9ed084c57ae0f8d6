// Mullions and transoms whose two ends meet different profiles, and the panes beside them. The frame's inner line lies 44
// from its edge, a bar's 18 from its axis. On the frame a bar is fastened by K63, which takes 5 more.
#include "design/editing/changes/ImpartNereg.h"
#include "design/editing/creation/CreareFerUsa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "tests/design/cutting/CuttingFixture.h"

namespace {

TFereastraUsa& AddShapedWindow(TComandaCFU& order, const std::vector<TKSPointD>& corners) {
    auto shape = std::make_unique<TFormaNereg>(corners[0].X, corners[0].Y, 0, 0, false, nullptr, order.FNVEng);
    for (size_t i = 1; i < corners.size(); ++i) shape->AdaugaLatura(corners[i].X, corners[i].Y);
    shape->CalculeazaPuncteInterioare();
    TCreareFerUsa editor(order.FNVEng);
    editor.SetariInitiale(order, nullptr, tcfuFereastra);
    editor.FDimX = shape->Width();
    editor.FDimY = shape->Height();
    editor.AdaugaFormaNereg(std::move(shape));
    editor.FNrFormaAleasa = editor.NrFormeNereg() - 1;
    return *editor.CreazaFereastraUsa().FerUsa;
}

// Lays a bar along the line through two points, across the opening that holds the first one.
void DivideAlong(TFereastraUsa& window, TKSPointD from, TKSPointD to) {
    window.SelecteazaOchi(OpeningAt(window, from.X, from.Y).FNrOchi);
    TImpartNereg editor(window.FNVEng);
    editor.InitializariDupaCreare(&window, 2, {}, from.X == to.X ? ppORIZONTAL : ppVERTICAL);
    editor.SeteazaFiltruProfil(TTipPrImplicitImpartire::Bandou);
    editor.SetTipImpartire(tinDreapta);
    editor.SetEditDreaptaImp(EcuatieDreapta(from, to));
    editor.ButtonOKClick();
}

const QString Ends = u"LungPTotal UnghiA UnghiB C_DifA C_DifB CodPrindereA CodPrindereB"_s;

// End A is the top or the right one, whichever way the bar's axis runs.
TEST_F(Cutting, EachEndOfABarHasItsOwnFastening) {
    TFereastraUsa& right = AddFixedWindow(*Order, 1730, 1410);
    DivideAlong(right, {760, 700}, {760, 800});
    DivideAlong(right, {1200, 700}, {1300, 700});
    DivideAlong(right, {1200, 1000}, {1200, 1100});
    TFereastraUsa& above = AddFixedWindow(*Order, 1000, 1400);
    DivideAlong(above, {500, 700}, {600, 700});
    DivideAlong(above, {500, 300}, {500, 400});
    DivideAlong(above, {250, 300}, {350, 300});
    TLines due{"1312|90|90|-49|-49|K63|K63", "903|90|90|-49|-18|K63|", "643|90|90|-18|-49||K63",
               "902|90|90|-49|-49|K63|K63",  "633|90|90|-49|-18|K63|", "433|90|90|-18|-49||K63"};
    std::ranges::sort(due);
    TComandaCFU reopened(&*Engine);
    ASSERT_TRUE(reopened.Deschide(Order->Salveaza()).Ok);
    for (TComandaCFU* order : {Order.get(), &reopened}) {
        const TCuttingList list(*order);
        TLines rows = list.Rows(Ends, u"Ordine=3"_s);
        std::ranges::sort(rows);
        EXPECT_EQ(rows, due);
        // The upright at 1200 meets the transom 530 from the window's edge.
        EXPECT_EQ(list.Rows(u"LegT1"_s, u"Ordine=3 AND LungP=903"_s), TLines{"481,481,90,"});
    }
}

// The top falls by 600 in 1000. Rule 2 takes the upright as a plumb bar, which K63 holds at the frame: its longer edge ends
// 49 inside the slope and 18 above the transom's axis. For rule 1 it is cut at an angle, and K63 holds only the square end.
TEST_F(Cutting, AnUprightFromATransomToASlope) {
    const auto upright = [&](int rule, bool mirrored) {
        SetProfile(u"B60"_s, u"RegulaPrindereBandou"_s, rule);
        Order = NewOrder(*Engine);
        TFereastraUsa& window =
            AddShapedWindow(*Order, mirrored ? std::vector<TKSPointD>{{0, 0}, {1000, 600}, {1000, 1500}, {0, 1500}}
                                             : std::vector<TKSPointD>{{0, 600}, {1000, 0}, {1000, 1500}, {0, 1500}});
        DivideAlong(window, {500, 1000}, {600, 1000});
        DivideAlong(window, {500, 700}, {500, 800});
        return TCuttingList(*Order).Rows(Ends, u"Ordine=3 AND PozProfilSimplu='V'"_s);
    };
    EXPECT_EQ(upright(2, false), TLines{"647.66|59|90|-49|-18|K63|"});
    EXPECT_EQ(upright(2, true), TLines{"647.66|90|59|-18|-49||K63"});
    EXPECT_EQ(upright(1, false), TLines{"648.49|59|90|-44|-23||K63"});
}

// The top's sides fall by 250 in 800. Below the transom their profile still cuts a corner off each pane: the glass line, 48
// inside, meets the pane's upper edge at the X given.
TEST_F(Cutting, AProfileReachesPastATransomIntoTwoPanes) {
    for (const auto& [transom, x] : {std::pair(250.0, 90.53), {256.0, 71.33}}) {
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddShapedWindow(*Order, {{0, 250}, {800, 0}, {1600, 250}, {1600, 1500}, {0, 1500}});
        DivideAlong(window, {700, transom}, {800, transom});
        DivideAlong(window, {800, 1000}, {800, 1100});
        EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP"_s, u"Ordine=8"_s).size(), 3U + 5 + 5); // beads
        for (const bool left : {true, false}) {
            const TArrayOfTLatura glass = OpeningAt(window, left ? 400 : 1200, 1000).FFormaNC_Geam->Laturi();
            for (const TKSPointD corner : {TKSPointD{x, transom + 22}, {48, 285.29}})
                EXPECT_EQ(std::ranges::count_if(
                              glass,
                              [&](const TLatura* side) {
                                  return side->P1().SimilarTo({left ? corner.X : 1600 - corner.X, corner.Y}, 0.01);
                              }),
                          1)
                    << transom << ": " << corner.X;
        }
    }
}

} // namespace
