// Additional profiles around a real window, in the layout by sides and in the older one of four lists.
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestWindows.h"

#include <numbers>

namespace {

// Each test gets its own order with a fixed window of 1000 by 800, but the engine behind it is
// shared, so a setting changed there outlasts the test. Profiles go into the list of a side, then
// the joints are chosen, and Recalculeaza turns both into the points, lengths and angles that are
// checked.
class ProfileSup : public testing::Test {
protected:
    // The list takes over the profile, and the reference returned is to the object it holds. The
    // height also makes the code, so a profile of 30 is found again as A30.
    static TProfilSupLatura& Add(TProfileSupLatura* list, double height,
                                 TTipProfilSupLatura kind = TTipProfilSupLatura::Profil) {
        auto profile = std::make_unique<TProfilSupLatura>(*SharedEngine().VarNV(), list->FParinteObj,
                                                          list->FLatura->NrLatura(), kind, false);
        profile->FProfil.Cod = u"A"_s + QString::number(height);
        profile->FProfil.C_Total = height;
        return *list->Add(std::move(profile), true);
    }

    // All four sides have their profile before a joint is set, so each corner finds both of its
    // neighbours. Setting the first end of every side covers each corner once.
    static void Surround(TProfileSupPeLaturi& holder, TImbProfileSup joint) {
        for (TProfileSupLatura* list : {holder.St(), holder.Sus(), holder.Dr(), holder.Jos()}) Add(list, 30);
        for (TProfileSupLatura* list : {holder.St(), holder.Sus(), holder.Dr(), holder.Jos()})
            holder.SetImb1(list, joint);
        holder.Recalculeaza();
    }

    static TProfilSup OldProfile() {
        TProfilSup profile;
        profile.C_Total = 30, profile.swVizibil = true;
        return profile;
    }

    // The order of these members matters: Window lies in Order and Holder is reached through
    // Window, so each needs the one before it.
    std::unique_ptr<TComandaCFU> Order = NewOrder(SharedEngine());
    TFereastraUsa& Window = AddFixedWindow(*Order, 1000, 800);
    TProfileSupPeLaturi& Holder = *Window.FPrSup;
};

TEST_F(ProfileSup, MitredProfilesAreTrapezoids) {
    Surround(Holder, ips12Complet);
    EXPECT_TRUE(IsAt({Window.TotalWidth(), Window.TotalHeight()}, 1060, 860));
    const TProfileSupLatura& top = *Holder.Sus();
    EXPECT_TRUE(IsAt(top.GetProfile(1)->FP1, 0, 0));
    EXPECT_TRUE(IsAt(top.GetProfile(1)->FP3, 1030, -30));
    EXPECT_NEAR(top.Unghi1Pr(1, false), 45, 1e-6);
    EXPECT_NEAR(top.Unghi2Pr(1, false), 45, 1e-6);
    // The parallel edges are 1000 and 1060 long, so the area is 1030 * 30 square mm, or 0.0309
    // square metres.
    EXPECT_NEAR(top.SuprafataMPTotal(), 0.0309, 1e-9);

    TVCLCanvasEml canvas(*SharedEngine().VarNV()->FKSGraphicsGlobal, QSize(1100, 900), 96, ldtGdi);
    Holder.Deseneaza(canvas, 96, 0, 0, 1, 1, false, 0.1);
    EXPECT_EQ(canvas.Imagine().pixelColor(15, 15), QColor(Qt::black)); // the mitre
    EXPECT_EQ(canvas.Imagine().pixelColor(500, 30), QColor(Qt::black));

    Holder.SetSpreInterior(true);
    // Turned inwards, the profiles no longer add to the size of the window. Their depth appears in
    // the inner totals instead.
    EXPECT_EQ(Window.TotalWidth(), 1000);
    EXPECT_EQ(Holder.FC_TotalIntSus, 30);
}

TEST_F(ProfileSup, TheFaceOfAnArchedProfileLiesBetweenItsArcs) {
    constexpr double Pi = std::numbers::pi, Half = 0.5, Outer = 0.53; // m
    TProfileSupPeLaturi& halfCircle = *AddArchedWindow(*Order, 1000, 1400, 500).FPrSup;
    Surround(halfCircle, ips12Complet);
    EXPECT_NEAR(halfCircle.Sus()->SuprafataMP(1), Pi / 2 * (Outer * Outer - Half * Half), 1e-9);
    // The profiles of the upright sides run through, so that it ends above the frame's corners.
    halfCircle.SetImb1(halfCircle.Sus(), ips1Complet);
    halfCircle.SetImb1(halfCircle.Dr(), ips2Complet);
    halfCircle.Recalculeaza();
    // The area under the outer circle between x = -0.5 and 0.5, down to the centre. Less the half
    // disc of the frame it leaves about 0.0415, against 0.0485 for the full half ring above.
    const double strip = Half * std::sqrt(Outer * Outer - Half * Half) + Outer * Outer * std::asin(Half / Outer);
    EXPECT_NEAR(halfCircle.Sus()->SuprafataMP(1), strip - Pi / 2 * Half * Half, 1e-9);

    TFereastraUsa& round = AddShapedWindow(*Order, Circle);
    for (TLatura* side : *round.FFormaNereg) Add(side->FProfileSupLatura.get(), 30);
    round.FPrSup->Recalculeaza();
    EXPECT_NEAR(round.SuprafataTamplarieMPTotal(), Pi * Outer * Outer, 1e-9);
    // A side is half of the circle here, so its bar is half the circumference at the outer radius,
    // 500 + 30.
    EXPECT_NEAR(round.FFormaNereg->FLatura->FProfileSupLatura->LungPr(1), Pi * 530, 1e-6);
}

TEST_F(ProfileSup, OneProfileRunsThroughAButtJoint) {
    Surround(Holder, ips12Complet);
    Holder.SetSuduraSusSt(true);
    // In the order of the sides round the window, ips1Complet lets the one before the corner run
    // through, here the left one. It gains 30 inside, 800 + 30, while the top stops at the frame's
    // corner and keeps only its mitre on the right, 1000 + 30. The weld asked for before is
    // dropped.
    Holder.SetImbSusSt(ips1Complet);
    Holder.Recalculeaza();
    EXPECT_FALSE(Holder.SuduraSusSt());
    EXPECT_NEAR(Holder.Sus()->LungPr(1), 1030, 1e-6);
    EXPECT_NEAR(Holder.St()->LungInteriorPr(1), 830, 1e-6);
    EXPECT_NEAR(Holder.Sus()->Unghi1Pr(1, false), 90, 1e-6);
    EXPECT_EQ(Holder.Sus()->CodPrStCarePicaPeAcesta(1), u"A30"_s);

    TProfil& square = Holder.Dr()->GetProfile(1)->FProfil;
    square.UnghiIntregSt = square.UnghiIntregDr = true;
    // A profile to be cut square at both ends can't be mitred, so the setter picks a butt joint.
    // Callers must go by the value returned, not by the one they passed.
    EXPECT_EQ(Holder.SetImb2(Holder.Sus(), ips12Complet), ips1Complet);
}

TEST_F(ProfileSup, ProfilesNeverRunThroughEachOther) {
    TProfilSupLatura& left = Add(Holder.St(), 20);
    TProfilSupLatura &lower = Add(Holder.Sus(), 30), &upper = Add(Holder.Sus(), 40);
    // These values are only requests, and they conflict with that of the left profile.
    // Recalculeaza lowers them until the profiles fit together.
    lower.FSuprSt = upper.FSuprSt = 3;
    left.FSuprDr = 2;
    Holder.Recalculeaza();
    EXPECT_EQ(left.FSuprDr, 1); // it yields to the first profile that reaches it
    EXPECT_EQ(lower.FSuprSt, 1);
    // The upper profile starts at the outer face of the left one, 20 out, and rests on the lower
    // one, from -30 to -30 - 40 = -70.
    EXPECT_TRUE(IsAt(upper.FP1, -20, -30));
    EXPECT_TRUE(IsAt(upper.FP2, -20, -70));
}

TEST_F(ProfileSup, ProfileOnAnArchIsCutSymmetrically) {
    TFereastraUsa& arched = AddArchedWindow(*Order, 1200, 1600, 300);
    Surround(*arched.FPrSup, ips12Complet);
    const TProfileSupLatura& top = *arched.FPrSup->Sus();
    EXPECT_NEAR(arched.TotalHeight(), 1660, 1e-6);
    // The arch has a radius of (600 * 600 + 300 * 300) / (2 * 300) = 750, and the profile adds 30.
    // Its centre lies 450 below the frame's corners, so at 630 from the middle the outer arc is
    // sqrt(780 * 780 - 630 * 630) - 450 = 9.89 above them.
    EXPECT_NEAR(top.RazaCerc(1), 780, 1e-6);
    EXPECT_NEAR(top.LungPr(1), 1560 * std::asin(630.0 / 780), 1e-6);
    // Without real angles an arched bar counts as cut square. The flag true gives the angle
    // between the actual cut and the tangent.
    EXPECT_EQ(top.Unghi1Pr(1, false), 90);
    // From the cut, (30, 9.89), to the tangent, which rises at asin(630 / 780).
    EXPECT_NEAR(top.Unghi1Pr(1, true), 18.25 + 53.87, 0.02);
    EXPECT_NEAR(top.Unghi2Pr(1, true), top.Unghi1Pr(1, true), 1e-6);
}

TEST_F(ProfileSup, AProfileOnAHalfCircleAloneEndsSquare) {
    TFereastraUsa& arched = AddArchedWindow(*Order, 1000, 1500, 500);
    const TProfileSupLatura& top = *arched.FPrSup->Sus();
    Add(arched.FPrSup->Sus(), 30);
    arched.FPrSup->Recalculeaza();
    EXPECT_NEAR(top.LungPr(1), 530 * std::numbers::pi, 0.01);
    EXPECT_NEAR(top.LungInteriorPr(1), 500 * std::numbers::pi, 0.01);
    // The square ends lie level with the centre, where the ring sticks out by 30 on both sides.
    // The height grows only once, as there is no profile below.
    EXPECT_TRUE(IsAt({arched.TotalWidth(), arched.TotalHeight()}, 1060, 1530));
}

// Its radius is 650 on a half width of 600: the outer arc of 680 ends above the frame's sides.
TEST_F(ProfileSup, AProfileOnAFlatterArchAloneEndsFlushWithTheSides) {
    TFereastraUsa& arched = AddArchedWindow(*Order, 1200, 1600, 400);
    const TProfileSupLatura& top = *arched.FPrSup->Sus();
    Add(arched.FPrSup->Sus(), 30);
    arched.FPrSup->Recalculeaza();
    // The ends are cut in line with the frame, so the width stays. There the outer arc is sqrt(680
    // * 680 - 600 * 600) - 250 = 70 above the corners.
    EXPECT_TRUE(IsAt({arched.TotalWidth(), arched.TotalHeight()}, 1200, 1630));
    EXPECT_NEAR(top.LungPr(1), 2 * 680 * std::asin(600.0 / 680), 0.01);
}

TEST_F(ProfileSup, AccessoryIsAsWideAsTheFrameAndStaysWhileItExists) {
    Add(Holder.St(), 20);
    Add(Holder.Dr(), 30);
    const TProfilSupLatura& box = Add(Holder.Sus(), 200, TTipProfilSupLatura::Acc);
    TAccesoriu shutter;
    // The accessory refers to its profile by this id alone, and that link is what makes Delete
    // refuse below.
    shutter.IDUnicProfilAdausToc = box.FProfil.IDUnicProfil;
    shutter.TipSelectieOchi = TextTipSelectieOchi(tsoOchiRadacina);
    shutter.PozitieFataDeFer = u"Sus"_s;
    Window.FAccesorii->AddSimple(shutter, false);
    Holder.Recalculeaza();
    // The side profiles of 20 and 30 don't lengthen it, unlike an ordinary profile that runs over
    // them.
    EXPECT_NEAR(Holder.Sus()->LungPr(1), 1000, 1e-6);

    EXPECT_FALSE(Holder.Sus()->Delete(1, false));
    Window.FAccesorii->Clear();
    EXPECT_TRUE(Holder.Sus()->Delete(1, false));
    EXPECT_NEAR(Window.TotalHeight(), 800, 1e-6);
}

TEST_F(ProfileSup, RebuiltWindowOwnsItsProfiles) {
    Surround(Holder, ips12Complet);
    Holder.SetSpreInterior(true);
    const auto rebuilt = SharedEngine().VarDefO()->ModificaFerUsaNeregDirect(Window, nullptr);
    ASSERT_TRUE(rebuilt);
    EXPECT_TRUE(rebuilt->FPrSup->SpreInterior());
    EXPECT_EQ(rebuilt->FPrSup->ImbJosDr(), ips12Complet);
    ASSERT_EQ(rebuilt->FPrSup->NrTotalProfile(), 4);
    // A profile that kept its old parent would point to the source window, which may be gone
    // before the rebuilt one.
    for (const TProfilSupLatura* profile : rebuilt->FPrSup->ProfileSupLaturi())
        EXPECT_EQ(profile->FParinteObj, rebuilt.get());
}

TEST_F(ProfileSup, OldLayoutShortensProfilesAtTheCorners) {
    TProfileSup4Laturi& old = *Window.FProfileSupOLD;
    for (TProfileSup* list : {&old.FSt, &old.FSus, &old.FDr, &old.FJos}) list->Add(OldProfile(), true);
    EXPECT_TRUE(IsAt({Window.TotalWidth(), Window.TotalHeight()}, 1060, 860));
    old.SetImbJosDr(ips12Complet);
    old.RecalculeazaCoteProfileSup();
    // This layout counts profiles from 0, the one by sides from 1. The top passes one upright
    // profile, 1000 + 30, and the bottom reaches the outer corner at both ends, 1000 + 30 + 30.
    EXPECT_EQ(old.FSus.Lung(0), 1030);
    EXPECT_EQ(old.FJos.Lung(0), 1060);
    EXPECT_EQ(old.FJos.Unghi1(), 45);

    old.FDr.Add(OldProfile(), true); // two layers cannot be mitred
    old.RecalculeazaCoteProfileSup();
    EXPECT_EQ(old.FImbJosDr, ips1Complet);
    old.SetSpreInt(true);
    old.FDr.Clear();
    // The left profile is still there, but lies inside and adds nothing.
    EXPECT_EQ(Window.TotalWidth(), 1000);
}

TEST_F(ProfileSup, OldLayoutKeepsOnlyStraightEdges) {
    TProfileSup4Laturi& old = *AddArchedWindow(*Order, 1200, 1600, 300).FProfileSupOLD;
    old.FSus.Add(OldProfile(), true);
    old.FSt.Add(OldProfile(), true);
    old.RecalculeazaCoteProfileSup();
    // Recalculeaza removes the profile from the arched top. The left one stays, along the straight
    // part of 1600 - 300.
    EXPECT_EQ(old.FSus.Count(), 0);
    EXPECT_NEAR(old.FSt.Lung(0), 1300, 1e-6);
}

TEST_F(ProfileSup, ArchAndGrilleAreDrawnInsideTheirProfilesFromBothSides) {
    TFereastraUsa& arched = AddArchedWindow(*Order, 1200, 1600, 300);
    Add(arched.FPrSup->Sus(), 40);
    TAccesoriu grille;
    grille.TipAccesoriu = TTipAccesoriu::GrilaVentJosProfil;
    grille.IDUnicProfilAdausToc = Add(arched.FPrSup->Jos(), 80, TTipProfilSupLatura::Acc).FProfil.IDUnicProfil;
    arched.FAccesorii->AddSimple(grille, false);
    arched.FPrSup->Recalculeaza();
    TVariabile_DefOchiuri& context = *SharedEngine().VarDefO();
    // The view belongs to the shared engine, so it is put back at the end. The checks in between
    // are EXPECTs, which don't leave the test early.
    const TTipViewSide before = context.TipVedereIntExt();
    for (TTipViewSide view : {wsFromInside, wsFromOutside}) {
        context.SetTipVedereIntExt(view);
        // The picture is 1200 wide and 40 + 1600 + 80 high, with a margin of 10 all round.
        TVCLCanvasEml canvas(*SharedEngine().VarNV()->FKSGraphicsGlobal, QSize(1220, 1740), 96, ldtGdi);
        arched.FPrSup->Deseneaza(canvas, 96, 10, 10, 1, 1, false, 0.1);
        const QImage picture = canvas.Imagine();
        const auto inked = [&](const QRect& area) {
            for (int y = area.top(); y <= area.bottom(); ++y)
                for (int x = area.left(); x <= area.right(); ++x)
                    if (picture.pixelColor(x, y) != Qt::white) return true;
            return false;
        };
        // At x = 10 + 600 the arched profile runs from y = 10 to 50. A few rows are searched at
        // each edge, so that rounding doesn't matter.
        EXPECT_TRUE(inked({610, 8, 1, 5}) && inked({610, 48, 1, 5})); // the two edges at the apex
        EXPECT_FALSE(inked({610, 55, 1, 1590}));
        EXPECT_TRUE(inked({100, 1690, 30, 1})); // hatching, which keeps 80 from the ends and 20 from the edges
        // The grille's profile covers y = 1650 to 1730. Hatching can begin at x = 10 + 80 = 90, so
        // 15 to 84 stays white, and row 1660 is only 10 from the edge.
        EXPECT_FALSE(inked({15, 1690, 70, 1}) || inked({1135, 1690, 70, 1}) || inked({100, 1660, 30, 1}));
    }
    context.SetTipVedereIntExt(before);
}

} // namespace
