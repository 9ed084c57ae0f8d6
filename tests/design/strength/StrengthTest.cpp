// Stiffness of bars and connecting profiles, strength of sashes, limits of profiles, and the warnings that they leave.
#include "KSComponents/text/StringTree.h"
#include "design/calculation/strength/ProfileleSeriei.h"
#include "design/calculation/strength/RezistentaStatica.h"
#include "design/calculation/strength/VerificaRezistenta.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestCatalogue.h"
#include "tests/design/support/TestWindows.h"

#include <QBuffer>
#include <gtest/gtest.h>
#include <map>

namespace {

const QString Series = u"Sigma 60"_s;
// Young's moduli in N/mm². The tests multiply them by Iy in cm⁴, or by 1e4 more where they need N
// mm².
constexpr double Steel = 210000, Pvc = 2700;

class Strength : public testing::Test {
protected:
    // Builds the engine anew on the current Plant, so a test changes the catalogue first and then
    // calls this. The old order goes first because it rests on the engine that emplace destroys.
    void Start() {
        Order.reset();
        Engine.emplace(Plant);
        Order = NewOrder(**Engine);
    }
    TSetariNV& Settings() { return *(*Engine)->SetariNV(); }

    // Verifies the order and returns the lines under its positions.
    QStringList Warnings() {
        TStringTree& tree = *(*Engine)->VarNV()->MesajeWarn;
        // The tree belongs to the engine and would still hold the lines of an earlier call.
        tree.Clear();
        const bool clean = TVerificaRezistenta::VerificaRezistentaCom(*Order);
        // The returned flag and the tree must agree: a clean order leaves no lines at all.
        EXPECT_EQ(clean, tree.Count() == 0);
        QStringList lines;
        // Lines indented by four spaces are the warnings; the others, such as headings, are left
        // out.
        for (const QString& line : tree.Lines())
            if (line.startsWith(u"    "_s)) lines << line.mid(4);
        return lines;
    }

    // Destroyed from the last to the first: the order before its engine, and the engine before its
    // plant.
    TTestPlant Plant;
    std::optional<TTestEngine> Engine;
    std::unique_ptr<TComandaCFU> Order;
};

TEST(Stiffness, OfOneMember) {
    // In cm: 1000 x 1920 E I f / (L⁴ x the sum over both sides of b (25 - 40 (b/L)² + 16 (b/L)⁴)), where f = min(L/300, 8)
    // and b is at most L/2.
    const struct {
        double Iy, E;
        // The span in mm, then for each side half the width of the pane there. A mullion in the
        // middle of 1200 x 1500 has {1500, 300, 300}.
        TIncarcareVant Load;
        double Pressure;
    } cases[] = {{20, Pvc, {1500, 300, 300}, 1000.0 * 1920 * 54000 * 0.5 / (506250000.0 * 2 * 30 * 23.4256)},
                 {20, Pvc, {1500, 300, 750}, 1000.0 * 1920 * 54000 * 0.5 / (506250000.0 * (30 * 23.4256 + 75 * 16))},
                 {20, Pvc, {1500, 2000, 300}, 1000.0 * 1920 * 54000 * 0.5 / (506250000.0 * (30 * 23.4256 + 75 * 16))},
                 {1e6, Steel, {30000, 15000, 15000}, 1000 * 1920 * Steel * 1e6 * 8 / (8.1e13 * 2 * 1500 * 16)},
                 {0, Pvc, {1500, 300, 300}, 0},
                 {20, 0, {1500, 300, 300}, 0},
                 {20, Pvc, {0, 300, 300}, 0},
                 {20, Pvc, {1500, 300, 0}, 0}};
    // The first case has L = 150 cm, f = 0.5 cm and b/L = 0.2, so the bracket is 25 - 1.6 + 0.0256
    // = 23.4256 and the pressure about 0.073 kN/m². In the third, 2000 is cut to L/2 = 75 cm; in
    // the fourth, L/300 would be 10 cm and is cut to 8. A zero in the input gives 0 and not a
    // division by zero.
    for (const auto& c : cases) EXPECT_NEAR(TRezistentaStatica::PresiuneAdmisa(c.Iy, c.E, c.Load), c.Pressure, 1e-9);
}

TEST_F(Strength, ChoosesTheFirstSteelThatIsEnoughElseTheStrongest) {
    // The mullion carries 0.291 kN/m² alone, 0.631 with R61, 0.405 with R61 turned, 1.085 with R62.
    ChangeProfile(Plant, u"R61"_s, {{u"Iy"_s, 1.2}, {u"Ix"_s, 0.4}});
    ChangeProfile(Plant, u"R62"_s, {{u"Iy"_s, 2.8}});
    // Shares are rounded in two steps: 67.46 % gives 68 %.
    const auto weak = [](const QString& share, const QString& required, const QString& carried) {
        return QStringList{u"Rezistența statică în locul cel mai slab este %1% din necesar! Necesar: %2 kN/m2  "
                           "Calculat: %3 kN/m2"_s.arg(share, required, carried)};
    };
    const struct {
        TInaltimeMontaj Height;
        // Links name a steel that is part of the profile. Candidates are tried in their order, one
        // per line: text after ">" goes with the steel as its function, and ", ix" turns it.
        QString Links, Candidates, Material;
        // The steel's code, " Ix" if it is turned, then ">" and its function. A bare ">" means
        // that none was chosen, because the linked steel was enough or there were no candidates.
        QString Chosen;
        // In cm⁴ x N/mm². PVC adds its share of 80 cm⁴ when the material is written "PVC"; with
        // "pvc" the steel counts alone, and a warning says so.
        double EI;
        QStringList Warnings{};
    } cases[] = {
        {inm0_8m, {}, u"R61\r\nR62>X"_s, u"PVC"_s, u"R61>"_s, 80 * Pvc + 1.2 * Steel},
        {inm8_20m, {}, u"R61\r\nR62>X"_s, u"PVC"_s, u"R62>X"_s, 80 * Pvc + 2.8 * Steel},
        {inm20_100m,
         {},
         u"R62\r\nR61"_s,
         u"PVC"_s,
         u"R62>"_s,
         80 * Pvc + 2.8 * Steel,
         weak(u"96"_s, u"1,13"_s, u"1,08"_s)},
        {inm0_8m,
         {},
         u"LIPSA\r\nR61, ix"_s,
         u"PVC"_s,
         u"R61 Ix>"_s,
         80 * Pvc + 0.4 * Steel,
         weak(u"68"_s, u"0,60"_s, u"0,40"_s)},
        {inm0_8m, u"Otel(R61)"_s, u"R62"_s, u"PVC"_s, u">"_s, 80 * Pvc + 1.2 * Steel},
        {inm0_8m,
         u"Otel(R62)"_s,
         {},
         u"pvc"_s,
         u">"_s,
         2.8 * Steel,
         {u"B60  : nu este completat corect materialul profilului!"_s}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ChangeProfile(
            Plant, u"B60"_s,
            {{u"Iy"_s, 80}, {u"Functii"_s, c.Links}, {u"Armaturi"_s, c.Candidates}, {u"Material"_s, c.Material}});
        Start();
        Settings().Write_VerifRezistStatica(Series, true);
        Order->SetInaltimeMontaj(c.Height);
        TFereastraUsa& window = AddFixedWindow(*Order, 1200, 1500);
        Divide(window, 600, 750, true);
        // A new bar already has a steel. Without clearing it, the check would not have to choose
        // from the candidates.
        window.OchiRadacina()->SeteazaCodOtelLaBandou(0, {}, {}, {}, false);
        EXPECT_TRUE(TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(*Order));

        EXPECT_EQ(Warnings(), c.Warnings);
        window.SetswVerificatIy(false); // the chosen steel carries the same when it is checked again
        EXPECT_EQ(Warnings(), c.Warnings);
        const TProfil bar = window.OchiRadacina()->ProfilBandou(0);
        EXPECT_EQ(bar.CodOtel + (bar.swIx ? u" Ix>"_s : u">"_s) + bar.FuncDXFOtel, c.Chosen);
        // Stiffness counts only as the product of E and I, so the whole EI can be passed as Iy
        // with a modulus of 1.
        EXPECT_NEAR(bar.WCalculat, TRezistentaStatica::PresiuneAdmisa(c.EI, 1, {1500, 300, 300}), 1e-9);
        // With this flag off the window counts as unchanged. Its warnings must then come from what
        // it has stored, and the check must not mark it as changed again.
        window.Stocat().FswReConsum = false;
        EXPECT_FALSE(TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(*Order));
        EXPECT_EQ(Warnings(), c.Warnings); // also of a window that did not change
        EXPECT_FALSE(window.swReConsum());
    }
}

TEST_F(Strength, ProfilesBesideABarCarryWithIt) {
    // Iy: R61 3, R62 5, the PVC profiles none. A new sash or bar has R61 as its chosen steel, beside that of its links.
    ChangeProfile(Plant, u"C60"_s, {{u"Functii"_s, u"Otel(R62)"_s}});
    ChangeProfile(Plant, u"B60"_s, {{u"Functii"_s, u"Otel(R61)"_s}});
    Start();
    TStringTree tree;
    TProfileleSeriei profiles(Engine->get());
    TRezistentaStatica check(*Order, profiles, *tree.AddChild({}));
    const auto carried = [](double iy, TIncarcareVant load) {
        return TRezistentaStatica::PresiuneAdmisa(iy, Steel, load);
    };

    // Without a bar there is nothing to bend, which is reported as no limit and not as zero.
    EXPECT_EQ(check.VerificaRezistentaIyFerUsa(AddFixedWindow(*Order)), TRezistentaStatica::FaraLimita);
    // The false mullion brings 3, and each of the two sashes beside it 5 from its link and 3 from
    // its chosen steel: 19 cm⁴ in all.
    EXPECT_NEAR(check.VerificaRezistentaIyFerUsa(AddTwoLeaves(*Order)), carried(3 + 2 * (5 + 3), {1400, 350, 350}),
                1e-9);
    // The transom lies 400 below the top of 1400.
    TFereastraUsa& transom = AddTransomOverSash(*Order, 1000);
    // The panes of 400 and 1000 load the transom with halves of 200 and 500. The sash below does
    // not stiffen it: the 3 + 3 are its own linked and chosen steel.
    EXPECT_NEAR(check.VerificaRezistentaIyFerUsa(transom), carried(3 + 3, {1000, 200, 500}), 1e-9);

    TPanou& panel = AddPanelOfTwo(*Order);
    // The connecting profile brings 5 and the frame on each side 3.
    EXPECT_NEAR(check.VerificaRezistentaIyPanou(panel), carried(5 + 3 + 3, {1200, 450, 450}), 1e-9);
    TFereastraUsa& right = *panel.FereastraUsa(1);
    // A gap of 2 mm is enough for the right window to stop being a neighbour, and a joint with
    // windows on one side has no limit.
    right.SetLeft(0, right.GetLeft(0) + 2);
    EXPECT_EQ(check.VerificaRezistentaIyPanou(panel), TRezistentaStatica::FaraLimita);
}

// Returns the pressure, kN/m², under which a bar on two supports bends by 1/300 of its span, but by no more than 80 mm. Each
// of its panes loads it up to the 45° lines from the pane's corners, and up to the pane's middle. EI: N mm².
double PressureByIntegration(double span, double paneA, double paneB, double EI) {
    constexpr int Steps = 2000; // up to the middle; the other half is the same
    const double dx = span / 2 / Steps;
    // The loaded width at the middle of a step. With a pane of 600, it rises from 0 at the support
    // to 300 at 300 mm and then stays there.
    const auto load = [&](int step) { // N/mm under 1 N/mm²
        const double x = (step + 0.5) * dx;
        return std::min(x, paneA / 2) + std::min(x, paneB / 2);
    };
    double shear = 0, moment = 0, deflection = 0;
    // By symmetry, a support carries the load of its half of the span.
    for (int i = 0; i < Steps; ++i) shear += load(i) * dx;
    for (int i = 0; i < Steps; ++i) {
        // The moment at the middle of the step: half a step further, with the mean shear over that
        // half step.
        const double middle = moment + (shear - load(i) * dx / 4) * dx / 2;
        // By the moment-area theorem, the deflection in the middle is the sum of M/EI over half
        // the span, each part times its distance from the support.
        deflection += middle / EI * (i + 0.5) * dx * dx;
        moment += (shear - load(i) * dx / 2) * dx;
        shear -= load(i) * dx;
    }
    // The deflection is that under 1 N/mm², which is 1000 kN/m². Since it is proportional to the
    // load, the permitted deflection divided by it gives the pressure.
    return 1000 * std::min(span / 300, 80.0) / deflection;
}

struct TNeighbour {
    double Width, Height, Top = 0;
};

// Plain windows take the place of the panel's members, on both sides of its upright connecting profile.
void Join(TPanou& panel, double top, double length, const std::vector<TNeighbour>& left,
          const std::vector<TNeighbour>& right) {
    TProfilLegatura& joint = *panel.GetProfileLegatura(0);
    joint.SetTop(top);
    joint.SetLungime(length);
    // The models serve as patterns for the data and frame profile of the new members, and stay out
    // of the tested order.
    const auto models = NewOrder(*panel.FNVEng);
    panel.FFerestreUsi.clear();
    const auto add = [&](const TNeighbour& size, double x) {
        const TFereastraUsa& model = AddFixedWindow(*models, size.Width, size.Height);
        const TProfil frame = model.ProfilToc();
        auto& member = panel.FFerestreUsi.emplace_back(
            std::make_unique<TFereastraUsa>(model.DateFerUsa(), frame, frame, frame, frame, model.FNVEng));
        // The members are put straight into the panel's list, so their link to the panel has to be
        // set by hand.
        member->FParintePanou = &panel;
        member->SetLeft(0, x);
        member->SetTop(0, size.Top);
    };
    // Each window touches the joint: those on the left end where it begins, and those on the right
    // begin where it ends. The check finds neighbours by their position.
    for (const TNeighbour& size : left) add(size, joint.Left() - size.Width);
    for (const TNeighbour& size : right) add(size, joint.Right());
}

class BeamStrength : public Strength {
protected:
    void SetUp() override {
        // Without candidates the check cannot add a steel, so a bar keeps exactly the 3 cm⁴ of its
        // link and the expected EI is known beforehand.
        ChangeProfile(Plant, u"B60"_s, {{u"Functii"_s, u"Otel(R61)"_s}, {u"Armaturi"_s, QString()}});
        ChangeProfile(Plant, u"I60"_s, {{u"Armaturi"_s, QString()}});
        Start();
        // Needs the engine that Start has just made, so it cannot be set up earlier.
        Profiles.emplace(Engine->get());
        Panel = &AddPanelOfTwo(*Order);
    }
    double Rating(TFereastraUsa& window) {
        return TRezistentaStatica(*Order, *Profiles, *Tree.AddChild({})).VerificaRezistentaIyFerUsa(window);
    }
    double Rating(double top, double length, const std::vector<TNeighbour>& left,
                  const std::vector<TNeighbour>& right) {
        Join(*Panel, top, length, left, right);
        return TRezistentaStatica(*Order, *Profiles, *Tree.AddChild({})).VerificaRezistentaIyPanou(*Panel);
    }
    // A fixed window with bars at these places, made in this order: from the left, or from the top.
    TFereastraUsa& Divided(double across, double span, bool upright, const std::vector<double>& bars) {
        // The first size runs across the bars and the second along them, so lying bars need width
        // and height exchanged.
        TFereastraUsa& window = AddFixedWindow(*Order, upright ? across : span, upright ? span : across);
        for (const double at : bars) {
            double start = 0; // of the opening that the bar divides
            // Bars made before this one have already split the window. The nearest of them on the
            // near side is where the present opening begins. The places must differ, since the
            // search stops at the first equal value.
            for (const double earlier : bars) {
                if (earlier == at) break;
                if (earlier < at) start = std::max(start, earlier);
            }
            // A point just before the new bar picks the opening to divide. For {700, 1600} the
            // second bar uses the point 1599 and the distance 1600 - 700 = 900 from the opening's
            // start; for {1600, 700} it uses 699 and 700.
            const double inside = at - 1;
            Divide(window, upright ? inside : span / 2, upright ? span / 2 : inside, upright, at - start);
        }
        return window;
    }

    static constexpr double OfBar = 3e4 * Steel, OfJoint = (5 + 3 + 3) * 1e4 * Steel; // EI: the joint's and two frames'
    TStringTree Tree;
    std::optional<TProfileleSeriei> Profiles;
    TPanou* Panel = nullptr;
};

TEST_F(BeamStrength, IsThatOfABarThatBends) {
    std::map<double, double> ofNarrower; // by span: the rating with the pane before
    for (const double pane : {400, 700, 1100, 1600}) {
        double ofShorter = TRezistentaStatica::FaraLimita;
        for (const double span : {600, 1000, 1500, 2200}) {
            SCOPED_TRACE(testing::Message() << span << " between " << pane << " and 600");
            const double expected = PressureByIntegration(span, pane, 600, OfBar), tolerance = expected * 1e-5;
            const double rating = Rating(Divided(pane + 600, span, true, {pane}));
            EXPECT_NEAR(rating, expected, tolerance);
            // Exchanging the two panes, or laying the bar down, must not change the result.
            EXPECT_NEAR(Rating(Divided(pane + 600, span, true, {600})), rating, 1e-9);
            EXPECT_NEAR(Rating(Divided(pane + 600, span, false, {pane})), rating, 1e-9);

            const double ofPanel = Rating(0, span, {{pane, span}}, {{600, span}});
            // The joint is 11/3 times as stiff as the bar, and the permitted error grows with it.
            EXPECT_NEAR(ofPanel, PressureByIntegration(span, pane, 600, OfJoint), tolerance * OfJoint / OfBar);
            EXPECT_NEAR(Rating(0, span, {{600, span}}, {{pane, span}}), ofPanel, 1e-9);

            // With the same panes, a longer span must carry less.
            EXPECT_LT(rating, ofShorter);
            // The first pane width stores its own rating here, so the comparison starts to say
            // something with the second.
            const auto narrower = ofNarrower.try_emplace(span, rating).first;
            // Equal is allowed: once a pane is wider than the span, the 45° lines meet within it
            // and more width adds no load. At a span of 600, this holds from 700 on.
            EXPECT_LE(rating, narrower->second + 1e-9);
            ofShorter = narrower->second = rating;
        }
    }
    // Panes of 700, 900 and 1400, in whichever order they were made: the second bar is the weaker one.
    const double ofThree = PressureByIntegration(1500, 900, 1400, OfBar);
    // The bars at 700 and 1600 leave 700, 900 and 1400. Those at 1400 and 2300 give the same panes
    // from the other side, and the weakest bar decides for the window.
    for (const auto& bars : {std::vector<double>{700, 1600}, {1600, 700}, {1400, 2300}, {2300, 1400}})
        EXPECT_NEAR(Rating(Divided(3000, 1500, true, bars)), ofThree, ofThree * 1e-5);
}

TEST_F(BeamStrength, AConnectingProfileSpansAllWindowsAlongIt) {
    // Of the joint's 2400, "lower" covers 2000 and "most" 1950, and their frames still stiffen it.
    // The frames of the halves, 1200 long, do not.
    const TNeighbour full{1500, 2400}, lower{1500, 2000, 200}, upperHalf{1500, 1200}, lowerHalf{1500, 1200, 1200};
    const TNeighbour most{1500, 1950}, rest{1500, 450, 1950};
    const struct {
        double Top, Length;
        std::vector<TNeighbour> Left, Right;
        int Frames = 2; // that run along it, and stiffen it
    } cases[] = {{0, 2400, {full}, {full}},
                 {0, 2400, {lower}, {full}},
                 {0, 2400, {most, rest}, {full}},
                 {0, 2400, {upperHalf, lowerHalf}, {full}, 1},
                 {0, 2400, {upperHalf, lowerHalf}, {upperHalf, lowerHalf}, 0},
                 {0, 2400, {upperHalf}, {full}, 1},
                 {10, 2380, {full}, {full}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        // The load is taken as if panes of 1500 stood along the whole joint, even where one side
        // is half empty. Only the stiffness changes: a missing frame takes 3 of the 11 cm⁴.
        const double expected = PressureByIntegration(c.Length, 1500, 1500, OfJoint - (2 - c.Frames) * 3e4 * Steel);
        EXPECT_NEAR(Rating(c.Top, c.Length, c.Left, c.Right), expected, expected * 1e-5);
        EXPECT_NEAR(Rating(c.Top, c.Length, c.Right, c.Left), expected, expected * 1e-5);
    }
    EXPECT_EQ(Rating(0, 2400, {upperHalf}, {lowerHalf}), TRezistentaStatica::FaraLimita); // they meet at a corner
}

TEST_F(Strength, ALyingConnectingProfileGetsASteel) {
    // With 0.01 cm⁴ the frames hardly help and R61 is too weak as a candidate, so the check has to
    // go on to R62.
    ChangeProfile(Plant, u"R61"_s, {{u"Iy"_s, 0.01}}); // that of the frames
    ChangeProfile(Plant, u"I60"_s, {{u"Functii"_s, QString()}, {u"Armaturi"_s, u"R61\r\nR62>X"_s}});
    Start();
    TPanou& panel = AddPanelOfTwo(*Order);
    TFereastraUsa &upper = *panel.FereastraUsa(0), &lower = *panel.FereastraUsa(1);
    TProfilLegatura& joint = *panel.GetProfileLegatura(0);
    joint.FPozitie = ppORIZONTAL;
    // Clears the steel that the joint came with, so that the check must choose one.
    joint.SeteazaCodOtel({}, {}, {}, false);
    joint.SetLungime(900);
    joint.SetLeft(upper.GetLeft(0));
    joint.SetTop(upper.GetBottom(0));
    lower.SetLeft(0, upper.GetLeft(0));
    // The joint's lower edge is known once its position and top are set, so the lower window is
    // placed last.
    lower.SetTop(0, joint.Bottom());

    TStringTree tree;
    TProfileleSeriei profiles(Engine->get());
    // The windows are 900 wide and 1200 high: the span is 900, with 600 from above and below.
    EXPECT_NEAR(TRezistentaStatica(*Order, profiles, *tree.AddChild({})).VerificaRezistentaIyPanou(panel),
                TRezistentaStatica::PresiuneAdmisa(5 + 2 * 0.01, Steel, {900, 600, 600}), 1e-9);
    // The check has a lasting effect: it writes the chosen steel and its function into the joint,
    // and marks the panel as checked.
    EXPECT_EQ(joint.Profil().CodOtel + u'>' + joint.Profil().FuncDXFOtel, u"R62>X"_s);
    EXPECT_TRUE(panel.swVerificatIy());
}

// A window without a shape, as the oldest orders hold them: a transom 400 below the top, and a sash under it.
std::unique_ptr<TFereastraUsa> RectangularLike(TFereastraUsa& model) {
    const TProfil frame = model.ProfilToc(), sash = model.ProfilCcv();
    auto window = std::make_unique<TFereastraUsa>(model.DateFerUsa(), frame, frame, frame, frame, model.FNVEng);
    window->SetParinteComanda(model.ParinteComanda());
    // Splits the root opening into an upper part of 400 and the rest, with the model's transom
    // between them.
    window->ImparteOchiDupaNr(window->OchiRadacina()->FNrOchi, imORIZONTAL, 2, {400, model.Height() - 400},
                              {model.ProfilBandou()});
    // The sash goes into the selected opening, so the lower one has to be selected first.
    window->SelecteazaOchi(window->OchiRadacina()->GetOchiuri(1)->FNrOchi);
    window->IntroduceRama(CerceveaCaInOchiul(*model.GetRame(1)->FParinteOchi), sash, sash, sash, sash);
    return window;
}

TEST_F(Strength, ChecksWindowsWithoutAShape) {
    ChangeProfile(Plant, u"T60"_s, {{u"InaltimeMax"_s, 1300}, {u"LatimeMax"_s, 1300}});
    // The transom is 1000 long and lies flat, so its width limit of 800 is exceeded while the
    // height limit of 100 does not apply to it.
    ChangeProfile(Plant, u"B60"_s, {{u"LatimeMax"_s, 800}, {u"InaltimeMax"_s, 100}, {u"Functii"_s, u"Otel(R61)"_s}});
    ReplaceRows(Plant, u"S60RezistentaCcv.cds"_s, {{{u"OtelCcv"_s, u"R61"_s}, {u"GreutateKgMaxGeam"_s, 5}}});
    Start();
    const auto models = NewOrder(**Engine);
    TFereastraUsa& model = AddTransomOverSash(*models, 1000);
    TFereastraUsa& window = *Order->FereastraUsaDupaPozitie(Order->AdaugaFereastraUsa(RectangularLike(model)));
    // The test would prove nothing here if the window had been given a shape on its way into the
    // order.
    ASSERT_FALSE(window.FFormaNereg);
    Settings().Write_VerifRezistStatica(Series, true);
    Settings().Write_VerifLimiteDimensionale(Series, true);
    EXPECT_EQ(Warnings(),
              (QStringList{u"T60 Alb Toc 60: Înălțime maximă 1300"_s, u"B60 Alb Bandou 60: Lățime maximă 800"_s,
                           u"Rezistență cercevea: termopanul este prea greu"_s}));
    // The same load and steel as for the transom of a window with a shape, so both kinds must give
    // the same result.
    EXPECT_NEAR(window.OchiRadacina()->ProfilBandou(0).WCalculat,
                TRezistentaStatica::PresiuneAdmisa(3 + 3, Steel, {1000, 200, 500}), 1e-9);

    // Beside a connecting profile: one divided, one not. The transoms, 1000 long, carry more than it does.
    TPanou& panel = AddPanelOfTwo(*Order, 1000, 1400);
    const TProfil frame = model.ProfilToc();
    for (const int index : {0, 1}) {
        const TFereastraUsa& shaped = *panel.FereastraUsa(index);
        auto plain =
            index == 0 ? RectangularLike(model)
                       : std::make_unique<TFereastraUsa>(model.DateFerUsa(), frame, frame, frame, frame, model.FNVEng);
        plain->FParintePanou = &panel;
        // The position is read before the swap below, which destroys the window that "shaped"
        // refers to.
        plain->SetLeft(0, shaped.GetLeft(0));
        plain->SetTop(0, shaped.GetTop(0));
        panel.FFerestreUsi[index] = std::move(plain);
    }
    TStringTree tree;
    TProfileleSeriei profiles(Engine->get());
    EXPECT_NEAR(TRezistentaStatica(*Order, profiles, *tree.AddChild({})).VerificaRezistentaIyPanou(panel),
                TRezistentaStatica::PresiuneAdmisa(5 + 3 + 3, Steel, {1400, 500, 500}), 1e-9);
}

// A table for a blob: for each key the rectangle of sashes up to a width and a height.
QByteArray Domains(const QString& keyField, std::initializer_list<std::array<int, 3>> rows) {
    TKSClientDataSet table;
    for (const QString& name : (keyField + u" X0 Y0 X1 Y1 X2 Y2 X3 Y3 X4 Y4"_s).split(u' '))
        table.FieldDefs().Add(name, ftInteger);
    table.CreateDataSet();
    for (const auto& [key, width, height] : rows) {
        table.Append();
        int field = 0;
        // The key and the four corners, in order round the rectangle. The columns X4 and Y4 stay
        // empty, so the outline ends after four points.
        for (const int value : {key, 0, 0, width, 0, width, height, 0, height})
            table.Fields(field++).SetAsInteger(value);
        table.Post();
    }
    QBuffer bytes;
    bytes.open(QIODevice::WriteOnly);
    table.SaveToStream(bytes);
    return bytes.data();
}

TEST_F(Strength, HoldsASashAgainstTheFirstRowThatDescribesIt) {
    // The sash is 928 x 1128, white, with steel R61; its glass of 808 x 1008 weighs 16.3 kg, its panes are 4 mm thick.
    ChangeProfile(Plant, u"C60"_s, {{u"Functii"_s, u"Otel(R61)"_s}});
    ChangeRow(Plant, u"TipuriUmplutura.cds"_s, {u"Denumire"_s, u"24 Clar"_s}, {{u"GrosimeSticla"_s, 4}});
    const auto row = [](TPerechi values) {
        // The steel goes in first, so a case that names another one, as the first does, replaces
        // it.
        values.insert(values.begin(), {u"OtelCcv"_s, u"R61"_s});
        return values;
    };
    // Just under the glass's 16.3 kg. It fails the sash if its row is used, and so shows which row
    // was taken.
    const TNVNameValuePair light{u"GreutateKgMaxGeam"_s, 16};
    const QString general = u"LimitaGenerala"_s, wind = u"ClasaVant"_s, glass = u"GrosimeGeam"_s;
    const struct {
        std::vector<TPerechi> Rows;
        // A sash that no row describes counts as unchecked, and one that breaks a limit of its row
        // as not fitting.
        TRezultatStaticaCcv Result;
        QString Message{};
    } cases[] = {
        {{row({{u"OtelCcv"_s, u"R'2"_s}}), row({{u"TipFU"_s, u"Usa"_s}}), row({{u"CoduriCcv"_s, u"U60"_s}})},
         rscNeverificat,
         u"neverificată, nu apare în tabelul de rezistență al seriei"_s},
        {{row({{u"Culoare"_s, 2}, light}), row({{u"Culoare"_s, 1}, {u"CoduriCcv"_s, u"U60\r\n c60 "_s}})}, rscOK},
        {{row({light}), row({})}, rscNuSeIncadreaza, u"termopanul este prea greu"_s},
        {{row({{u"GreutateKgMaxGeam"_s, 17}, {general, Domains(u"Nr"_s, {{1, 928, 1128}})}})}, rscOK},
        {{row({{general, Domains(u"Nr"_s, {{1, 927, 2000}})}})}, rscNuSeIncadreaza, u"în afara domeniului general"_s},
        {{row({{general, Domains(u"Nr"_s, {{1, 9, 9}, {2, 9, 9}})}})},
         rscNeverificat,
         u"diagrama generală trebuie să fie una singură"_s},
        {{row({{wind, Domains(wind, {{4, 9, 9}, {3, 2000, 2000}, {1, 9, 9}})}})}, rscOK},
        {{row({{wind, Domains(wind, {{1, 2000, 2000}})}})}, rscNuSeIncadreaza, u"clasă de vânt nedefinită"_s},
        {{row({{wind, Domains(wind, {{2, 2000, 1000}})}})},
         rscNuSeIncadreaza,
         u"în afara domeniului din cauza clasei de vânt"_s},
        {{row({{glass, Domains(glass, {{3, 2000, 2000}})}})},
         rscNuSeIncadreaza,
         u"grosimea de 4 mm a geamului nu este definită"_s},
        {{row({{glass, Domains(glass, {{6, 9, 9}})}})},
         rscNuSeIncadreaza,
         u"în afara domeniului pentru grosimea de 4 mm a geamului"_s},
    };
    // The first row that fits decides, even if a later one would pass. Sizes equal to the limit
    // pass: 928 is within 928 but not within 927. For wind class 2 the nearest higher class, 3, is
    // used, ahead of 4 and 1; a table that ends at class 1 is an error. Likewise, 4 mm glass falls
    // back on the row for 6 but not on that for 3.
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ReplaceRows(Plant, u"S60RezistentaCcv.cds"_s, c.Rows);
        Start();
        // Makes white one of the light colours, so the sash matches the row with colour 1 and not
        // the one with 2.
        Settings().Write_VerifRezistCcvCuloriAlbe(Series, u"Crem\r\nAlb"_s);
        Order->SetClasaVant(2);
        TFereastraUsa& window = PutSash(AddFixedWindow(*Order, 1000, 1200), 500, 600, mdOBD);
        const QStringList expected =
            c.Message.isEmpty() ? QStringList() : QStringList{u"Rezistență cercevea: "_s + c.Message};
        // Compares the whole list, so a sash with two faults must report the first and no more.
        EXPECT_EQ(Warnings(), expected);
        EXPECT_EQ(window.GetRame(1)->FRezultatVerifCCV, c.Result);

        // Technical approval silences the warning; the window keeps its error.
        Order->Stocat().FDateOferta.EsteAprobataT = Settings().MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic = true;
        EXPECT_EQ(Warnings(), QStringList());
        EXPECT_EQ(window.FMsgErr_Rezistenta.ToQStringList(), expected);
    }
}

TEST_F(Strength, ASashThatIsNoRectangleCountsWithItsOverallSize) {
    // 928 x 1328 with the arch.
    const QString general = u"LimitaGenerala"_s;
    const std::pair<TPerechi, QString> cases[] = {
        {{{u"GreutateKgMaxGeam"_s, 5}}, u"Rezistență cercevea: termopanul este prea greu"_s},
        {{{general, Domains(u"Nr"_s, {{1, 928, 1327}})}}, u"Rezistență cercevea: în afara domeniului general"_s},
        {{{general, Domains(u"Nr"_s, {{1, 928, 1328}})}}, {}}};
    for (const auto& [limit, message] : cases) {
        // A copy, since the steel is added to it and the cases are constant.
        TPerechi row = limit;
        row.insert(row.begin(), {u"OtelCcv"_s, u"R61"_s});
        ReplaceRows(Plant, u"S60RezistentaCcv.cds"_s, {row});
        Start();
        const TFereastraUsa& window = PutSash(AddArchedWindow(*Order, 1000, 1400, 300), 500, 700, mdOBD);
        EXPECT_EQ(Warnings(), message.isEmpty() ? QStringList() : QStringList{message});
        EXPECT_EQ(window.GetRame(1)->FRezultatVerifCCV, message.isEmpty() ? rscOK : rscNuSeIncadreaza);
    }
}

TEST_F(Strength, ASashOnAFalseMullionNeedsARowForThatToo) {
    const auto row = [](const QString& steel, const QString& codes, int kg) {
        return TPerechi{
            {u"OtelCcv"_s, u"R61"_s}, {u"OtelStulp"_s, steel}, {u"CoduriStulp"_s, codes}, {u"GreutateKgMaxGeam"_s, kg}};
    };
    // A sash on the mullion needs a row with its steel R61 and its code V60, which is the third,
    // and fails there at 1 kg. The other sash ignores both columns and takes the first row, where
    // 0 kg means no limit.
    ReplaceRows(Plant, u"S60RezistentaCcv.cds"_s,
                {row(u"R62"_s, {}, 0), row(u"R61"_s, u"B60"_s, 0), row(u"R61"_s, u"V60"_s, 1)});
    Start();
    TFereastraUsa& window = AddTwoLeaves(*Order);
    EXPECT_EQ(Warnings(), QStringList{u"Rezistență cercevea: termopanul este prea greu"_s});
    for (TRama* sash : window.Cercevele())
        EXPECT_EQ(sash->FRezultatVerifCCV, sash->PProfilStulp() ? rscNuSeIncadreaza : rscOK);
}

TEST_F(Strength, WarnsOfProfilesBeyondTheirLimits) {
    // The frame is 1000 x 1400, or 1.4 m², with corners cut at 45°. Height, area and angle are
    // over the limits; a width of exactly 1000 is not.
    ChangeProfile(
        Plant, u"T60"_s,
        {{u"InaltimeMax"_s, 1300}, {u"LatimeMax"_s, 1000}, {u"SuprafataMaxMP"_s, 1.25}, {u"UnghiDebitareMin"_s, 45.5}});
    ChangeProfile(Plant, u"B60"_s, {{u"LatimeMax"_s, 800}, {u"InaltimeMax"_s, 100}, {u"UnghiDebitareMin"_s, 90}});
    Start();
    Divide(AddFixedWindow(*Order, 1000, 1400), 500, 700, false);
    // The limits are broken already, but nothing is reported until the series has this check
    // switched on.
    EXPECT_EQ(Warnings(), QStringList());
    Settings().Write_VerifLimiteDimensionale(Series, true);
    QStringList warnings = Warnings();
    // The test does not depend on the order in which the profiles are visited.
    warnings.sort();
    EXPECT_EQ(warnings,
              (QStringList{u"B60 Alb Bandou 60: Lățime maximă 800"_s, u"T60 Alb Toc 60: Suprafață maximă 1,25"_s,
                           u"T60 Alb Toc 60: Unghi debitare minim 45,5° (actual 45,0°)"_s,
                           u"T60 Alb Toc 60: Înălțime maximă 1300"_s}));
}

// The top falls by 1 in 10 to a transom that begins in the corner. A mullion beside it ends on the top's profile.
TEST_F(Strength, ChecksTheAngleWithWhichABarIsCut) {
    ChangeProfile(Plant, u"B60"_s, {{u"UnghiDebitareMin"_s, 85}});
    Start();
    Settings().Write_VerifLimiteDimensionale(Series, true);
    TFereastraUsa& window = AddShapedWindow(*Order, {{0, 160}, {1600, 0}, {1600, 1500}, {0, 1500}});
    DivideAlong(window, {800, 160}, {900, 160});
    const QString warning = u"B60 Alb Bandou 60: Unghi debitare minim 85° (actual 84,3°)"_s;
    // This mullion ends on the transom and is cut at a right angle. The one at 180, nearer the
    // corner, reaches the sloping top, which cuts it at 90° - atan(0.1) = 84.3°, under the limit
    // of 85°.
    DivideAlong(window, {300, 900}, {300, 1000});
    EXPECT_FALSE(Warnings().contains(warning));
    DivideAlong(window, {180, 900}, {180, 1000});
    EXPECT_TRUE(Warnings().contains(warning));
}

TEST_F(Strength, WarnsOfHardwareAndGlass) {
    Start();
    TOchi& holder = *AddPanelOfTwo(*Order).FereastraUsa(0)->OchiRadacina();
    // The blank line in the middle must not become a warning of its own.
    holder.FMesajeIntroducereSetFeronerie = u"unu\r\n\r\ndoi"_s;
    holder.FcdsSetFer->First();
    holder.FcdsSetFer->Edit();
    // The first length is missing and so is not held against its minimum of 500; the second,
    // 250.5, is under 300.
    PostValues(*holder.FcdsSetFer, {{u"Cod"_s, u"CR9"_s},
                                    {u"LungTaiere1"_s, QVariant()},
                                    {u"LungimeMin"_s, 500},
                                    {u"LungTaiere2"_s, 250.5},
                                    {u"Lungime2Min"_s, 300}});
    EXPECT_EQ(
        Warnings(),
        (QStringList{u"Mesaj la introducerea feroneriei: unu"_s, u"Mesaj la introducerea feroneriei: doi"_s,
                     u"Lungimea de tăiere 250,5 la piesa de feronerie CR9 este mai mică decăt lungimea minimă 300"_s}));

    // Silences the messages of the first window, which is still in the order, so the warning about
    // the glass stands alone.
    Settings().Write_VerificaMesajeFeronerie(Series, false);
    TOchi& tooWide = *AddFixedWindow(*Order, 2600, 2600).OchiRadacina();
    EXPECT_EQ(Warnings(), QStringList{tooWide.VerificaDimensiunileTermopanului()});
}

// CR2 takes 1200 of the side; the rebate is 112 lower than the window.
TEST_F(Strength, WarnsOfHardwareWithoutRoom) {
    ChangeRow(Plant, u"ArticoleFeronerie.cds"_s, {u"Cod_Mag"_s, u"COL"_s}, {{u"LungimeMin"_s, 100}});
    Start();
    // The length left is the height - 112 - 1200. 1412 leaves exactly the 100 required and passes;
    // 1313 leaves 1 and 1312 leaves 0. 1213 would leave -99, which is reported as 0.
    for (const auto& [height, length] :
         {std::pair(1412, u""_s), std::pair(1313, u"1"_s), std::pair(1312, u"0"_s), std::pair(1213, u"0"_s)}) {
        // A new order for each height, or the windows before it would add their warnings.
        Order = NewOrder(*Order->FNVEng);
        PutSash(AddFixedWindow(*Order, 800, height), 400, 600, mdOBD);
        const QString warning =
            u"Lungimea de tăiere %1 la piesa de feronerie COL este mai mică decăt lungimea minimă 100"_s;
        EXPECT_EQ(Warnings(), length.isEmpty() ? QStringList() : QStringList{warning.arg(length)}) << height;
    }
}

} // namespace
