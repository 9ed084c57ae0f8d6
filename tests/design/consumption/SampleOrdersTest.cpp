// The sample orders against a calculation by hand from the catalogue: quantities, weights and prices.
//
// Sizes are mm. A profile costs its grams per metre / 500 in euros, 1.4 times that in colour, and loses 5 %. The frame
// T60 has its inner line at 44, its glass line at 48 and its rebate at 56; the sash C60 at 56 and 60, with a lip of 20.
// A mitred end takes 3 for the weld, and a steel ends 1 before it.
#include "samples/orders/SampleOrders.h"
#include "design/model/shape/FormaNereg.h"
#include "tests/design/consumption/ConsumptionBench.h"

#include <numbers>

namespace {

struct TLine {
    QString Code;
    double Quantity; // with its loss
    double Euros;    // for a unit
    double Kg = 0;   // of the whole line
};

TLine Metres(const QString& code, double mm, double grams) {
    return {code, mm / 1000 * Lossy, grams / 500, mm / 1000 * grams / 1000};
}
// The loss of counted parts is recorded but not charged, so that it is taken off their weight.
TLine Parts(const QString& code, double count, double grams) {
    return {code, count, grams / 500, count * grams / 1000 / Lossy};
}
TLine Clamps(int count) { return Parts(u"K61"_s, count, 5); }
TLine Labour(const QString& code, double minutes) { return {code, minutes, Minute}; }

double Ring(double width, double height, double eachSide = 0) { return 2 * (width + height) + 4 * eachSide; }
constexpr double Welded = 6, Steel = -2;

struct SampleOrders : TConsumptionBench {
    void Calculate(int number) {
        Order = MakeSampleOrder(*Engine, number);
        ASSERT_EQ(Run(), u""_s);
    }

    // Returns what the lines are worth in lei.
    double ExpectLines(const QString& rows, const std::vector<TLine>& lines) {
        double lei = 0;
        for (const TLine& line : lines) {
            const QString filter = rows + u" AND CodSimplu='%1'"_s.arg(line.Code);
            EXPECT_NEAR(Sum(*Order->FConsumElement, filter), line.Quantity, 1e-6) << qPrintable(filter);
            lei += line.Quantity * line.Euros * Euro;
        }
        return lei;
    }

    // The lines are all that the window takes: any other would show in its prices.
    void ExpectWindow(int position, const std::vector<TLine>& joinery, const std::vector<TLine>& installation) {
        SCOPED_TRACE(position);
        TFereastraUsa& window = *Order->FereastraUsaDupaPozitie(position);
        const QString rows = u"Pozitie=%1"_s.arg(position);
        const double price = ExpectLines(rows, joinery);
        double kg = 0;
        for (const TLine& line : joinery) kg += line.Kg;
        EXPECT_NEAR(window.PretTamplarie(), price, 0.003); // each category is rounded to three decimals
        EXPECT_NEAR(window.ValVariabilaAdausuri(u"Total"_s), price * 1.1, 0.004);
        EXPECT_NEAR(window.PretMontaj(), ExpectLines(rows, installation), 0.002);
        EXPECT_NEAR(window.GreutateInKgDinConsum(true).Kg, kg, 1e-6);
        EXPECT_NEAR(window.Materiale_GreutateKg_Elm_Total(), kg, 1e-6);
    }

    // Returns the length without loss, mm, that the element rows hold of a profile.
    double Length(const QString& rows, const QString& code) {
        return Sum(*Order->FConsumElement, rows + u" AND CodSimplu='%1'"_s.arg(code)) / Lossy * 1000;
    }
};

TEST_F(SampleOrders, OneIsAFixedWindowTwoLeavesAndADoor) {
    Calculate(1);

    // Two pieces of 1000 x 1400. Beads on the inner line, 912 x 1312; glass 904 x 1304.
    const double beads = 2 * Ring(912, 1312), glass = 2 * 0.904 * 1.304;
    ExpectWindow(1,
                 {Metres(u"T60"_s, 2 * Ring(1000, 1400, Welded), 1100),
                  Metres(u"R61"_s, 2 * Ring(1000, 1400, Steel), 1500),
                  Metres(u"G64"_s, beads, 250),
                  Metres(u"Q61"_s, beads, 60),
                  Metres(u"Q62"_s, beads, 50),
                  Clamps(2 * 4 * 2),
                  Parts(u"D61"_s, 2 * 3, 2), // (1000 - 200) div 600 + 2 drainage caps
                  {u"F4"_s, 2 * glass, 5, 2 * glass * 10},
                  {u"AR"_s, 2, 1},
                  Labour(u"M01"_s, 2 * 4 * 2),
                  Labour(u"M31"_s, 2 * 3 * 0.5)},
                 {{u"DIB10"_s, 2 * 8, 0.2}, // 2 on each side
                  {u"SPUMA"_s, 2 * 4800.0 / 5000, 4},
                  Labour(u"M20"_s, 2 * 5),
                  Labour(u"M22"_s, 2 * 4.8 * 4),
                  Labour(u"M23"_s, 2 * 2)});

    // 1400 x 1400. The false mullion, with its inner line at 10, runs between the frame's: 1312. A sash is set in by
    // 56 - 20 = 36 from the frame and by 10 + 12 - 20 = 2 from the middle: 662 x 1328, beads 550 x 1216, glass 542 x 1208.
    // Its steel is the first of its list, R61.
    // Two rebate gaskets lie on the opening's inner line, 646 x 1312; the inactive leaf has none on the mullion.
    const double leafBeads = 2 * Ring(550, 1216), leafGlass = 2 * 0.542 * 1.208, leafSteel = 2 * Ring(662, 1328, Steel);
    ExpectWindow(2,
                 {Metres(u"T60"_s, Ring(1400, 1400, Welded), 1100),
                  Metres(u"V60"_s, 1312, 800),
                  Metres(u"C60"_s, 2 * Ring(662, 1328, Welded), 1200),
                  Metres(u"R61"_s, Ring(1400, 1400, Steel) + 1312 + leafSteel, 1500),
                  Metres(u"G64"_s, leafBeads, 250),
                  Metres(u"Q61"_s, leafBeads + 2 * (2 * Ring(646, 1312) - 1312), 60),
                  Metres(u"Q62"_s, leafBeads, 50),
                  Clamps(2 * 4 * 2),
                  Parts(u"D61"_s, 4, 2), // (1400 - 200) div 600 + 2
                  {u"F4"_s, 2 * leafGlass, 5, 2 * leafGlass * 10},
                  {u"AR"_s, 2, 1},
                  {u"CR2"_s, 1, 11},
                  {u"TIJ"_s, Ring(662, 1328) / 2 / 1000, 1},
                  {u"MNA"_s, 1, 5},
                  {u"COL"_s, 1, 2},
                  {u"B20"_s, 2, 4},
                  {u"B40"_s, 2, 7},
                  {u"BLK"_s, 2, 1},
                  {u"MST"_s, 1, 9},
                  Labour(u"M01"_s, 4 * 2),
                  Labour(u"M31"_s, 4 * 0.5)},
                 {{u"DIB10"_s, 8, 0.2},
                  {u"SPUMA"_s, 5600.0 / 5000, 4},
                  Labour(u"M20"_s, 2 * 5),
                  Labour(u"M22"_s, 5.6 * 4),
                  Labour(u"M23"_s, 2 * 2),
                  Labour(u"M24"_s, 2 * 3),
                  Labour(u"M25"_s, 2 * 3)});

    // 1000 x 2100. The jambs are welded at the top only, and the threshold lies between them, 20 in from each edge. Its
    // rebate is at 20, so the sash U60 is 928 x 2064, beads (at 84) 760 x 1896, panel (at 88) 752 x 1888. The gaskets run
    // round 912 x 2052, the outer one not on the threshold, which also takes no drainage caps.
    const double doorBeads = Ring(760, 1896), panel = 0.752 * 1.888;
    ExpectWindow(3,
                 {Metres(u"T60"_s, 1006 + 2 * 2103, 1100),
                  Metres(u"P60"_s, 960, 900),
                  Metres(u"R61"_s, 998 + 2 * 2098, 1500),
                  Metres(u"U60"_s, Ring(928, 2064, Welded), 1600),
                  Metres(u"R62"_s, Ring(928, 2064, Steel), 2000),
                  Metres(u"G64"_s, doorBeads, 250),
                  Metres(u"Q61"_s, doorBeads + 2 * Ring(912, 2052) - 912, 60),
                  Metres(u"Q62"_s, doorBeads, 50),
                  Clamps(4 * 2),
                  {u"Geam"_s, panel, 30, panel * 12},
                  {u"BRO"_s, 1, 30},
                  {u"BUT"_s, 1, 12},
                  {u"BUS"_s, 3, 15},
                  {u"MNA"_s, 1, 5},
                  Labour(u"M01"_s, 3 * 2),
                  Labour(u"M31"_s, 3 * 0.5)},
                 {{u"DIB10"_s, 2 * 2 + 2 * 3, 0.2},
                  {u"SPUMA"_s, 6200.0 / 5000, 4},
                  Labour(u"M20"_s, 5),
                  Labour(u"M22"_s, 6.2 * 4),
                  Labour(u"M23"_s, 2),
                  Labour(u"M24"_s, 3),
                  Labour(u"M25"_s, 3)});

    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 3 * 2 * Euro, 1e-9); // three keys
    EXPECT_EQ(Order->FerestreUsi(0)->CodBaghetaDinConsum(), u"G64"_s);
}

TEST_F(SampleOrders, TwoHasAnArchAddOnsAndASlopedBar) {
    Calculate(2);
    constexpr double Degree = std::numbers::pi / 180;

    // The arch of 300 over 1200 has the radius (600 x 600 + 300 x 300) / 600 = 750, and 300 more at each end for bending.
    // Its square ends take 3 x sin 45 for the weld.
    const double arch = 2 * 750 * std::asin(600.0 / 750);
    const QString top =
        u"Pozitie=1 AND IDUnicProfil=%1"_s.arg(Order->FerestreUsi(0)->FFormaNereg->FLatura->FProfil.IDUnicProfil);
    EXPECT_NEAR(Length(top, u"T60"_s), arch + 600 + 6 * std::sin(45 * Degree), 0.01);
    EXPECT_EQ(Length(top, u"R61"_s), 0);
    EXPECT_EQ(RowOf(u"T60.0823"_s, u"Denumire PretCuTaxe"_s),
              u"Toc renovare 60, Maro;Nuc;;|25.4"_s); // (2.2 x 1.4 + 2) x 5

    // Add-ons of 30: the bottom one and the two at the sides, which reach up to where the arch's outer edge meets them.
    const double rise = std::sqrt(780.0 * 780 - 630 * 630) - 450;
    EXPECT_NEAR(Length(u"Pozitie=1 AND SubPozitie='F000S001'"_s, u"A60"_s), 2 * 780 * std::asin(630.0 / 780) + 600,
                0.01);
    EXPECT_NEAR(Length(u"Pozitie=1 AND SubPozitie<>'F000S001'"_s, u"A60"_s), 2 * (1300 + rise) + 1200 + 2 * 30, 0.01);
    EXPECT_EQ(Order->FerestreUsi(0)->OchiuriCuGeamSort()[0]->FGrosimeTermopanDinConsum, 24);

    // The bar's axis starts at (500, 0) and runs down at 60 degrees to the right side. Its long face, 38 beside the axis,
    // starts at (500 - 38 sin 60, 19); it is cut between the frame's edges at 64, and goes 20 further in at each end.
    const double sine = std::sin(60 * Degree);
    const double sloped = (936 - (500 - 38 * sine)) / 0.5 - (64 - 19) / sine + 20 / 0.5 + 20 / sine;
    EXPECT_NEAR(Length(u"Pozitie=3"_s, u"B60"_s), sloped, 0.01);
}

TEST_F(SampleOrders, ThreeIsAPanelWithItsConnector) {
    UseSeries(u"Sigma 70"_s);
    Calculate(3);
    TPanou& panel = *Order->Panouri(0);

    // The connector is as long as the windows are high, and its steel as long as itself.
    const double connector = ExpectLines(u"SubPozitie='L000' AND PozitieFerUsa=1000"_s,
                                         {Metres(u"I70"_s, 1200, 400), Metres(u"R72"_s, 1200, 2000)});
    EXPECT_NEAR(panel.GetProfileLegatura(0)->FMateriale_GreutateKg_Elm, 1.2 * (0.4 + 2), 1e-9);
    EXPECT_NEAR(panel.ValVariabilaAdausuriFaraFer(u"PretTamplarie"_s), connector * 1.2, 0.002); // without its screen

    // The panel is 2 x 900 wide: the connector's inner line is at 0. Its members have their glass and sashes set, but no perimeter.
    const double around = Ring(1800, 1200);
    const double installation = ExpectLines(u"Pozitie=1"_s, {{u"DIB10"_s, std::floor(around / 700), 0.2},
                                                             Labour(u"M22"_s, around / 1000 * 4),
                                                             Labour(u"M20"_s, 2 * 5),
                                                             Labour(u"M23"_s, 2 * 2),
                                                             Labour(u"M24"_s, 3),
                                                             Labour(u"M25"_s, 3)});
    EXPECT_NEAR(panel.PretMontaj(), installation, 0.005);
    EXPECT_NEAR(Length(u"SubPozitie='F002' AND PozitieFerUsa=1002"_s, u"T70"_s), Ring(900, 1200, Welded), 1e-6);
    EXPECT_NEAR(panel.PretTamplarie(),
                connector * 1.2 + panel.FereastraUsa(0)->PretTamplarie() + panel.FereastraUsa(1)->PretTamplarie(),
                0.005);
    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 2 * 0.3 * Euro, 1e-9);
}

// The frames of order 1 are 20.484 m: four bars of 6 m hold them, three of 6.5 m do not.
TEST_F(SampleOrders, OptimisedProfilesAreChargedInWholeBars) {
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s, {{u"OptiPtConsum"_s, u"X"_s}, {u"LungBara2"_s, QVariant()}});
    Change(Tab.cdsProfile, u"Cod_Mag='U60'"_s, {{u"OptiPtConsum"_s, u"B"_s}});
    Calculate(1);
    EXPECT_NEAR(Of(u"T60"_s), 24, 1e-9);
    EXPECT_NEAR(Sum(*Order->FConsumElement, u"CodSimplu='T60'"_s), 24, 1e-9);
    EXPECT_NEAR(Of(u"U60"_s), 12, 1e-9); // 6.016 m and 5 %
}

} // namespace
