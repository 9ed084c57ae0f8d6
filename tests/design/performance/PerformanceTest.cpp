// Thermal, solar and acoustic values of positions, and their typologies. In the sample catalogue profiles have U 1.3, the
// pair of sash and frame 1.2; the glass has Ug 1.1, an edge of 0.06, a solar factor of 0.6 and Rw 32.
#include "design/calculation/performance/CalculareTransmitanta.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/support/TestCatalogue.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

namespace {

const QString Series = u"Sigma 60"_s;
// Works as a plain function pointer because Transmitanta is static.
constexpr auto Compute = &TCalculTransmitanta::Transmitanta;

// The fixed window of 1000 x 1400 shows 872 x 1272 of glass.
constexpr double FixedGlass = 0.872 * 1.272, FixedEdge = 2 * (0.872 + 1.272), FixedFrame = 1.4 - FixedGlass;

// Catalogue changes must be made between construction and Start, as the engine reads the tables
// when it is created. The members are destroyed in reverse order: the order first, then its
// engine, then the files.
class Performance : public testing::Test {
protected:
    // Calling this again destroys the previous engine, so an order made with it has to be released
    // first.
    void Start() {
        Engine.emplace(Plant);
        Order = NewOrder(**Engine);
    }
    void ChangeGlass(const TPerechi& values) {
        ChangeRow(Plant, u"TipuriUmplutura.cds"_s, {u"Denumire"_s, u"24 Clar"_s}, values);
    }

    TTestPlant Plant;
    std::optional<TTestEngine> Engine;
    std::unique_ptr<TComandaCFU> Order;
};

TEST_F(Performance, WeighsFrameGlassAndEdge) {
    Start();
    // Three pieces are ordered, yet the expected areas are those of one: the values apply to a
    // single piece.
    TFereastraUsa& fixed = AddFixedWindow(*Order, 1000, 1400, 3);

    // 1200 x 1400, the transom's axis at 400. Fixed glass 1072 x 298 behind 64 of frame and 38 of transom; the sash shows
    // 976 x 802 behind 112 with the frame and 86 with the transom, for which no pair is listed.
    TFereastraUsa& mixed = AddTransomOverSash(*Order);
    // Mitred parts are trapezoids, so an area is the mean of outer and inner length times the
    // width. The two uprights together need no halving. The sum is 0.254 here and 0.324 for the
    // paired parts, which with the glass makes up the full 1.68.
    const double single = (1.2 + 1.072) / 2 * (0.064 + 0.038) + (0.4 + 0.298) * 0.064 + (1.2 + 0.976) / 2 * 0.086;
    const double paired = ((1.2 + 0.976) / 2 + 1 + 0.802) * 0.112;

    // A sash of 1000 x 1200 with a transom in it: two panes 776 wide and together 976 - 76 high.
    TFereastraUsa& divided = PutSash(AddFixedWindow(*Order, 1000, 1200), 500, 600, mdOBD);
    Divide(divided, 500, 600, false);
    // Sash and frame form the ring, 224 in all across the width and the height. The transom inside
    // the sash has no partner and counts with the 1.3 of a single profile.
    const double ring = 1.2 - 0.776 * 0.976, bar = 0.776 * 0.076;

    // Two windows of 900 x 1200, one with a sash, and the connecting profile, which has no value and is skipped.
    TPanou& panel = AddPanelOfTwo(*Order);
    // The joint enlarges the frame area but not the mean Uf, which is divided by the areas that
    // have a value.
    const double withSash = 0.676 * 0.976, without = 0.772 * 1.072, joint = panel.SuprafataImbinariMP();

    // The same with three pieces of the fixed one.
    (*Engine)->SetariNV()->SetariDiverse_cbxPermiteFerMultipleInPanou = true;
    TPanou& panelOfFour = AddPanelOfTwo(*Order);
    panelOfFour.FereastraUsa(1)->SetNrBucati(3);
    const double frames = 1.08 - withSash + 3 * (1.08 - without);

    const struct {
        TObjComanda& Position;
        double Uf, Af, Ag, Lg;
    } cases[] = {{fixed, 1.3, FixedFrame, FixedGlass, FixedEdge},
                 {mixed, (1.3 * single + 1.2 * paired) / (single + paired), single + paired,
                  1.072 * 0.298 + 0.976 * 0.802, 2 * (1.072 + 0.298 + 0.976 + 0.802)},
                 {divided, (1.2 * ring + 1.3 * bar) / (ring + bar), ring + bar, 0.776 * 0.9, 4 * 0.776 + 2 * 0.9},
                 {panel, (1.2 * (1.08 - withSash) + 1.3 * (1.08 - without)) / (2.16 - withSash - without),
                  2.16 + joint - withSash - without, withSash + without, 2 * (0.676 + 0.976 + 0.772 + 1.072)},
                 {panelOfFour, (1.2 * (1.08 - withSash) + 1.3 * 3 * (1.08 - without)) / frames, frames + joint,
                  withSash + 3 * without, 2 * (0.676 + 0.976 + 3 * (0.772 + 1.072))}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const auto result = Compute(c.Position);
        EXPECT_NEAR(result.DetaliiUwSw.Uf_mediu, c.Uf, 1e-9);
        EXPECT_NEAR(result.DetaliiUwSw.Af, c.Af, 1e-9);
        // For the fixed window: 1.3 * 0.291 + 1.1 * 1.109 + 0.06 * 4.288 = 1.855, and divided by
        // 1.4 this gives a Uw of 1.325.
        EXPECT_NEAR(result.Uw, (c.Uf * c.Af + 1.1 * c.Ag + 0.06 * c.Lg) / (c.Af + c.Ag), 1e-9);
        EXPECT_EQ(c.Position.Transmitanta_Uw(), result.Uw);
    }

    (*Engine)->SetariNV()->Write_TransmitantaDetaliataIgnora0(Series, false);
    EXPECT_GT(Compute(fixed).Uw, 0);
    EXPECT_EQ(Compute(mixed).Uw, 0);
    EXPECT_EQ(Compute(panel).Uw, 0);
    // A value set here replaces the computed mean, so the missing pair no longer matters.
    mixed.FTransmitantaSuprafataUf_DinScript = 0.9;
    EXPECT_NEAR(Compute(mixed).DetaliiUwSw.Uf_mediu, 0.9, 1e-9);
}

TEST_F(Performance, ThePairGoesBySubSeriesAndTheSunByTheOuterColour) {
    const auto pair = [](const QVariant& subSeries, double u) {
        return TPerechi{{u"CodPrCcv"_s, u"C60"_s},
                        {u"CodPrOchi"_s, u"T60"_s},
                        {u"SubSerie"_s, subSeries},
                        {u"TransmitantaSuprafata"_s, u}};
    };
    // The general row, without a sub-series, stands in the middle, so taking simply the first or
    // the last row would give a wrong value.
    ReplaceRows(Plant, u"S60TransmitPrComb.cds"_s, {pair(u"Renov"_s, 1.5), pair({}, 1.1), pair(u"Standard"_s, 0.8)});
    ChangeRow(Plant, u"S60CuloriApl.cds"_s, {u"Culoare"_s, u"Nuc"_s}, {{u"alfa_FactorAbsorbtieExt"_s, 0.9}});
    Start();
    TFereastraUsa& window = PutSash(AddFixedWindow(*Order), 500, 700, mdOBD);
    // "Alta" isn't listed and falls back to the general 1.1. Renov has to come last, because the
    // solar check after the loop counts on its 1.5.
    for (const auto& [subSeries, u] : {std::pair(u"Standard"_s, 0.8), {u"Alta"_s, 1.1}, {u"Renov"_s, 1.5}}) {
        window.FSubSerieProfile = subSeries;
        EXPECT_NEAR(Compute(window).DetaliiUwSw.Uf_mediu, u, 1e-9) << subSeries.toStdString();
    }
    window.FCuloare.AplExt = u"Nuc"_s;
    // The frame's solar factor follows from absorption and Uf: 0.9 * 1.5 / 25 = 0.054.
    EXPECT_NEAR(Compute(window).DetaliiUwSw.Sf_mediu, 0.9 * 1.5 / 25, 1e-9);
}

TEST_F(Performance, LeavesOutFrameExtensionsWithoutAValueWhenAsked) {
    Start();
    const auto order = MakeSampleOrder(**Engine, 2);
    TObjComanda& extended = *order->ObiectDupaPozitie(1);
    // At first the extension counts as frame area although it has no value; with the exclusion
    // switched on the area shrinks to that of the window without it.
    EXPECT_NEAR(Compute(extended).DetaliiUwSw.Af, extended.SuprafataProfilVizibilMPTotal(), 1e-9);
    (*Engine)->SetariNV()->Write_TransmitantaDetaliataExclude0AdausToc(Series, true);
    EXPECT_NEAR(Compute(extended).DetaliiUwSw.Af, extended.SuprafataProfilVizibilMP(), 1e-9);
}

// Takes away one input after another. Without the edge value only Uw is lost, an unknown glass
// also costs the sound value but not Uf, and an unknown series leaves not even a frame area.
TEST_F(Performance, GivesNoUwWithoutTheDataOfGlassOrSeries) {
    ChangeGlass({{u"TransmitantaLiniara"_s, 0}});
    Start();
    TFereastraUsa& window = AddFixedWindow(*Order);
    EXPECT_EQ(Compute(window).Uw, 0);
    EXPECT_EQ(Compute(window).DetaliiFonic.Rw, 34);

    window.OchiRadacina()->FTermopan.Denumire = u"Necunoscut"_s;
    const auto unknownGlass = Compute(window);
    EXPECT_EQ(unknownGlass.DetaliiFonic.Rw, 0);
    EXPECT_NEAR(unknownGlass.DetaliiUwSw.Uf_mediu, 1.3, 1e-9);
    EXPECT_EQ(unknownGlass.ParamPerformanta.P_AsString(0), u"C3"_s);

    window.FSerieProfile = u"Necunoscuta"_s;
    EXPECT_EQ(Compute(window).DetaliiUwSw.Af, 0);
}

TEST_F(Performance, SolarFactorsWithAShadingDevice) {
    ChangeRow(Plant, u"S60Culori.cds"_s, {u"Culoare"_s, u"Alb"_s}, {{u"alfa_FactorAbsorbtieExt"_s, 0.3}});
    Start();
    TFereastraUsa& window = AddFixedWindow(*Order);
    // Both parts are weighted by area: (0.0156 * 0.291 + 0.6 * 1.109) / 1.4 = 0.479.
    const double g = (0.3 * 1.3 / 25 * FixedFrame + 0.6 * FixedGlass) / 1.4;
    EXPECT_NEAR(Compute(window).DetaliiUwSw.Sw_FactorSolar, g, 1e-9);

    TAccesoriu& blind = window.FAccesorii->FAccesorii.emplace_back();
    blind.tau_FactorTransmisieExt = 0.1;
    blind.rho_FactorReflexieExt = 0.6; // and so it absorbs 0.3
    // With g = 0.479 the totals are about 0.081 outside, 0.127 between the panes and 0.336 inside.
    // The 1.1 is the Ug of the glass. A device without a place gives no total, hence 0.
    const std::pair<QString, double> cases[] = {
        {u"Exterior"_s, 0.1 * g + (0.3 / 10 + 0.1 * (1 - g) / 5) / (1 / 1.1 + 0.3)},
        {u"Integrat"_s, 0.1 * g + g * (0.3 + (1 - g) * 0.6) / (3 / 1.1 + 1)},
        {u"Interior"_s, g * (1 - 0.6 * g - 0.3 / (30 / 1.1 + 1))},
        {{}, 0}};
    for (const auto& [place, total] : cases) {
        blind.PozitieIntExt = place;
        EXPECT_NEAR(Compute(window).DetaliiUwSw.g_FactorSolarTotal, total, 1e-9) << place.toStdString();
    }
}

TEST_F(Performance, SoundInsulationByTheGlassAndTheSize) {
    const auto rows = [](const QString& value, std::initializer_list<std::pair<int, int>> pairs) {
        std::vector<TPerechi> table;
        for (const auto& [glass, window] : pairs)
            table.push_back({{value + u"Termopan"_s, glass}, {value + u"Fereastra"_s, window}});
        return table;
    };
    // The rows are deliberately unsorted: the search must find the nearest lower value itself, not
    // stop at the first row that fits.
    ReplaceRows(Plant, u"S60FonicFerSimplaRw.cds"_s, rows(u"Rw"_s, {{40, 41}, {32, 34}, {35, 38}}));
    ReplaceRows(Plant, u"S60FonicFerSimplaRwCtr.cds"_s, rows(u"RwPlusCtr"_s, {{28, 30}, {33, 35}}));
    // Glass of 37 takes the row of 35, so the window has 38; 37 - 4 = 33 gives 35, hence Ctr = 35
    // - 38. Values under the lowest row use that row. Areas of 3, 4 and 4.8 square metres cost 1,
    // 2 and 3 dB, as in 38 - 1 = 37, but Ctr is still taken from the uncorrected value.
    const struct {
        int GlassRw;
        double Width; // of a window 2000 high
        int Rw, Ctr;
    } cases[] = {{37, 1350, 38, 35 - 38}, {35, 1500, 37, 30 - 38}, {30, 2000, 32, 30 - 34}, {45, 2400, 38, 35 - 41}};
    for (const auto& c : cases) {
        ChangeGlass(
            {{u"Fonic_Rw"_s, c.GlassRw}, {u"Fonic_C"_s, -1}, {u"Fonic_Ctr"_s, -4}, {u"TransLuminoasa"_s, 0.75}});
        // The order must go before Start replaces the engine that it was made with.
        Order.reset();
        Start();
        const auto result = Compute(AddFixedWindow(*Order, c.Width, 2000));
        const TDetaliiFonic& sound = result.DetaliiFonic;
        EXPECT_EQ(std::tuple(sound.Rw, sound.C, sound.Ctr, sound.Term_Rw), std::tuple(c.Rw, -1, c.Ctr, c.GlassRw));
        EXPECT_EQ(result.DetaliiPropRad.TransLuminoasa, 0.75f);
    }
    TFereastraUsa& mixed = AddTransomOverSash(*Order); // its weakest filling counts
    // The engine is still that of the last case, with glass of 45, so the 25 of the panel is the
    // lower of the two.
    OpeningAt(mixed, 600, 900).FTermopan.Denumire = u"24 Panou"_s;
    EXPECT_EQ(Compute(mixed).DetaliiFonic.Term_Rw, 25);
}

TEST_F(Performance, LightValuesAreThoseOfTheWholeGlass) {
    const auto light = [&](const QString& glass, double transmitted, double energy) {
        ChangeRow(Plant, u"TipuriUmplutura.cds"_s, {u"Denumire"_s, glass},
                  {{u"TransLuminoasa"_s, transmitted}, {u"PermLaEnergTotala"_s, energy}});
    };
    light(u"24 Clar"_s, 0.8, 0.6);
    light(u"24 Mat"_s, 0.3, 0.2);
    Start();
    // Panes of 1072 x 298 above and 976 x 802 below. A solid panel doesn't count.
    const double upper = 1.072 * 0.298, lower = 0.976 * 0.802;
    // In the first case light is (0.8 * 0.319 + 0.3 * 0.783) / 1.102 = 0.445. Swapping the glasses
    // gives 0.655, which shows that the areas weigh in. In the third the panel's area must leave
    // the divisor too, or 0.3 would come out lower.
    const struct {
        QString Upper, Lower;
        double Light, Energy;
    } cases[] = {{u"24 Clar"_s, u"24 Mat"_s, (0.8 * upper + 0.3 * lower) / (upper + lower),
                  (0.6 * upper + 0.2 * lower) / (upper + lower)},
                 {u"24 Mat"_s, u"24 Clar"_s, (0.3 * upper + 0.8 * lower) / (upper + lower),
                  (0.2 * upper + 0.6 * lower) / (upper + lower)},
                 {u"24 Panou"_s, u"24 Mat"_s, 0.3, 0.2}};
    for (const auto& c : cases) {
        TFereastraUsa& window = AddTransomOverSash(*Order);
        // The transom's axis is at 400, so a height of 200 hits the upper pane and 900 the one in
        // the sash.
        OpeningAt(window, 600, 200).FTermopan.Denumire = c.Upper;
        OpeningAt(window, 600, 900).FTermopan.Denumire = c.Lower;
        const TDetaliiPropRad values = Compute(window).DetaliiPropRad;
        EXPECT_NEAR(values.TransLuminoasa, c.Light, 1e-6);
        EXPECT_NEAR(values.PermLaEnergTotala, c.Energy, 1e-6);
    }
}

TEST_F(Performance, Typologies) {
    Start();
    const struct {
        TFereastraUsa& Window;
        QString Kind;
        int Code;
    } cases[] = {{AddFixedWindow(*Order), u"Fereastra"_s, 1},
                 {AddTwoLeaves(*Order), u"Fereastra"_s, 2},
                 {AddFixedWindow(*Order), u"UsaBalcon"_s, 3},
                 {AddTwoLeaves(*Order), u"UsaBalcon"_s, 4},
                 {AddDoor(*Order), u"Usa"_s, 7},
                 {AddDoor(*Order), u"UsaBalcon"_s, 18}};
    for (const auto& c : cases) {
        // The kind is set on windows that are already built. The same door gives 7 or 18 depending
        // on this text alone.
        c.Window.FTip = c.Kind;
        EXPECT_EQ(TCalculTransmitanta::CodTipologie(c.Window), c.Code);
    }
    TFereastraUsa &oneLeaf = AddTransomOverSash(*Order), &twoLeaves = AddTwoLeaves(*Order);
    const std::tuple<QString, int, int> byOpening[] = {{u"CBD"_s, 5, 9},     {u"CBS"_s, 5, 9}, {u"PVT"_s, 8, 8},
                                                       {u"PVTVD"_s, 24, 24}, {u"CRS"_s, 6, 6}, {u"CD"_s, 17, 17}};
    for (const auto& [opening, withoutMullion, withMullion] : byOpening) {
        // The way of opening is stored with the opening that holds the sash, not with the sash
        // itself.
        for (TFereastraUsa* window : {&oneLeaf, &twoLeaves}) window->GetRame(1)->FParinteOchi->FFeronerie[0] = opening;
        EXPECT_EQ(TCalculTransmitanta::CodTipologie(oneLeaf), withoutMullion) << opening.toStdString();
        EXPECT_EQ(TCalculTransmitanta::CodTipologie(twoLeaves), withMullion) << opening.toStdString();
    }
    // The series has no acoustic table for sliding windows, and must not take that of the others.
    EXPECT_EQ(Compute(oneLeaf).DetaliiFonic.Rw, 0);
    // The value of the glass doesn't depend on the table and remains. Both checks rely on "CD"
    // being the last opening set by the loop.
    EXPECT_EQ(Compute(oneLeaf).DetaliiFonic.Term_Rw, 32);

    const TParamPerformanta ofPanel = Compute(AddPanelOfTwo(*Order)).ParamPerformanta; // both members have code 1
    EXPECT_EQ(ofPanel.P_AsString(0), u"C3"_s);
    // An index beyond the known parameters gives an empty text instead of failing.
    EXPECT_EQ(ofPanel.P_AsString(20), QString());
    EXPECT_EQ(ofPanel.Tipologie_AsString(), u"Fereastra"_s);
}

} // namespace
