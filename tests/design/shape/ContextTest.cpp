// The model context: view, colours, the bending radius, sash clearances and the profile dialog.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/StringTree.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestShapes.h"
#include "tests/design/support/TestWindows.h"

namespace {

// Seen from inside, a measure is returned as it is; from outside it is mirrored in the total, so
// 200 of 1200 becomes 1000. The three colours are numbered 1 to 3, so each result tells which one
// was chosen.
TEST(Context, ViewSideMirrorsAndChoosesTheFace) {
    TVariabile_DefOchiuri context(&SharedEngine());
    TProfil profile;
    profile.CulAplInt.RGB = 1, profile.CulAplExt.RGB = 2, profile.CulPlcExt.RGB = 3;
    EXPECT_EQ(context.CuloareProfil(profile), 1);
    EXPECT_EQ(context.CotaVedereIntExt(1200, 200), 200);

    context.SetTipVedereIntExt(wsGlobalSettings);
    EXPECT_EQ(context.CotaVedereIntExt(1200, 200), 1000);
    // Without a total there is nothing to mirror in, and the measure stays.
    EXPECT_EQ(context.CotaVedereIntExt(0, 200), 200);
    EXPECT_EQ(context.CuloareProfil(profile), 2);
    // Colour 3 was there before, but it is used only once the entry also has a name.
    profile.CulPlcExt.Culoare = u"Alu"_s;
    EXPECT_EQ(context.CuloareProfil(profile), 3);

    context.Transparenta = 7;
    // Each channel keeps a seventh of its distance from white: 00 gives 255 - 255/7 = 219 (DB), 80
    // gives 255 - 127/7 = 237 (ED), and FF stays.
    EXPECT_EQ(context.ColorTrs(0xFF8000), 0xFFEDDB);
    // A system colour is not a mix of channels and comes back unchanged.
    EXPECT_EQ(context.ColorTrs(clWindow), clWindow);
}

TEST(Context, TightArchIsReported) {
    TVariabile_DefOchiuri context(&SharedEngine());
    context.CoefCurbura = 0.9189;
    // The first side is a chord of 800 with an arch of 400, so its radius is (400² + 400²) / (2 ·
    // 400) = 400, the figure in the messages.
    const auto shape = NewShape({{0, 400, 400, 1}, {800, 400}, {800, 1000}, {0, 1000}});
    shape->FLatura->FProfil.C_Total = 70;
    EXPECT_EQ(context.MesajCurburaMin(shape->FLatura, 0),
              u"Raza de curbură este prea mică (400 mm față de minim 466 mm)!"_s);
    // A minimum passed in replaces the calculated 466. A radius equal to it is accepted.
    EXPECT_TRUE(context.MesajCurburaMin(shape->FLatura, 400).isEmpty());
    // A straight side has no radius to check, however large the minimum.
    EXPECT_TRUE(context.MesajCurburaMin(shape->LaturaJos(), 5000).isEmpty());

    TProfil& profile = shape->FLatura->FProfil;
    profile.C_Total = 410; // it has to fit into its arch
    EXPECT_EQ(context.MesajCurburaMin(shape->FLatura, 300),
              u"Raza de curbură este prea mică (400 mm față de minim 410 mm)!"_s);
    profile.RazaCurburaMin = 300; // its catalogue knows better, but not about the pane
    EXPECT_TRUE(context.MesajCurburaMin(shape->FLatura, 300).isEmpty());
    // The pane's 405 is more than both the 300 passed in and the 300 of the profile, so it sets
    // the limit.
    profile.C_Geam = 405;
    EXPECT_EQ(context.MesajCurburaMin(shape->FLatura, 300),
              u"Raza de curbură este prea mică (400 mm față de minim 405 mm)!"_s);
}

// Frame: interior 44, gap 12. Clear size 1000 x 700; a sash 70 deep swings 2.45 and 3.49 beyond it.
TEST(Context, SashGetsClearanceWhereItSwings) {
    // The swing is the diagonal of the sash less its width: √(1000² + 70²) - 1000 = 2.45. The gap
    // of 12 has to hold that and the minimum of 11, which lacks 1.45; with the fixed 1 the side
    // gets 2.45. Sides that do not swing get the fixed 1.
    TVariabile_DefOchiuri context(&SharedEngine());
    TKSClientDataSet& settings = *context.loc_cdsSetSeriiPr_LuftSup; // this context's own copy
    context.FVarNV->FccDateCache->OpenTable(settings, u"SetariSeriiProfile.cds"_s);
    // Without the right record, the edits below would go to whichever one is current, so the test
    // stops here.
    ASSERT_TRUE(settings.Locate(u"SerieProfile;SubSerie"_s, {u"Sigma 60"_s, u"Standard"_s}));
    settings.Edit();
    settings.FieldByName(u"LuftAuto_AdancimeProfil"_s).SetAsFloat(70);
    settings.FieldByName(u"LuftAuto_CotaLuftMin"_s).SetAsFloat(11);
    settings.FieldByName(u"LuftAuto_LuftFixSuplimentar"_s).SetAsFloat(1);
    settings.Post();
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& window = AddFixedWindow(*order, 1088, 788);
    const auto clearances = [&](TModDeschidere mode) {
        // New profiles for each call, so that no clearance is carried over from the mode before.
        TProfil left, top, right, bottom;
        context.ModificaC_LuftSupCcv(*window.OchiRadacina(), mode, true, left, top, right, bottom);
        return std::array{left.C_LuftSupCcv, top.C_LuftSupCcv, right.C_LuftSupCcv, bottom.C_LuftSupCcv};
    };
    // The values run left, top, right, bottom. The pivoting mode shares the 3.49 between top and
    // bottom, 1.745 each.
    const std::pair<TModDeschidere, std::array<double, 4>> cases[] = {
        {mdOBS, {1, 3.49, 2.45, 1}}, {mdOD, {2.45, 1, 1, 1}}, {mdBSUS, {1, 1, 1, 3.49}}, {mdPVT, {1, 1.745, 1, 1.745}}};
    for (const auto& [mode, expected] : cases)
        for (int side = 0; side < 4; ++side)
            EXPECT_NEAR(clearances(mode)[side], expected[side], 1e-9) << int(mode) << side;

    window.FSerieProfile = u"Without settings"_s;
    // Without a settings record even the fixed 1 is left out.
    EXPECT_EQ(clearances(mdOBS), (std::array<double, 4>{}));
}

TEST(Context, CancelledProfileDialogWithdrawsItsUndoStep) {
    struct TCancelled : IFormSelectieSchimbareProfil {
        void SeteazaProfil(const TProfil&, TFereastraUsa&) override {}
        void SeteazaTabele(TDataSet& profiles, TDataSet&, TDataSet&, TDataSet&, TDataSet&) override {
            EXPECT_FALSE(profiles.IsEmpty());
        }
        bool Executa() override { return false; }
        TProfil ProfilAles() const override { return {}; }
    };
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& window = AddFixedWindow(*order);
    TVariabile_DefOchiuri context(&SharedEngine());
    QString steps;
    context.UndoRedo_RetineFerUsaPentruUndo = [&](TFereastraUsa&, const QString&) { steps += u'+'; };
    context.UndoRedo_StergeUltimaFerUsaUndo = [&] { steps += u'-'; };
    // No dialog has been supplied yet, so the change is refused before an undo step is taken.
    EXPECT_FALSE(context.SchimbaProfil(window.ProfilToc(), window));
    EXPECT_EQ(steps, QString());

    context.GetFormSelectieSchimbareProfil = [] { return std::make_shared<TCancelled>(); };
    EXPECT_FALSE(context.SchimbaProfil(window.ProfilToc(), window));
    // The step is recorded before the dialog opens and withdrawn when it is cancelled, so the
    // history ends as it began.
    EXPECT_EQ(steps, u"+-"_s);
}

TEST(Context, ConfirmedProfileDialogChangesTheWindow) {
    struct TConfirmed : IFormSelectieSchimbareProfil {
        // Hands back the clicked profile as the chosen one, so the test needs no entry from the
        // tables.
        void SeteazaProfil(const TProfil& clicked, TFereastraUsa&) override { Chosen = clicked; }
        void SeteazaTabele(TDataSet&, TDataSet&, TDataSet&, TDataSet&, TDataSet&) override {}
        bool Executa() override { return true; }
        TProfil ProfilAles() const override { return Chosen; }
        TProfil Chosen;
    };
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& window = AddFixedWindow(*order);
    const TProfil frame = window.ProfilToc();
    TVariabile_DefOchiuri context(&SharedEngine());
    QStringList steps;
    context.UndoRedo_RetineFerUsaPentruUndo = [](TFereastraUsa&, const QString&) {};
    context.UndoRedo_SchimbaTextUltimulUndo = [&](const QString& caption) { steps << caption; };
    // Recorded only to show that it is not called: "undo" must be missing from the steps at the
    // end.
    context.UndoRedo_UndoFerUsa = [&](TComandaCFU&, int) { steps << u"undo"_s; };
    context.DesenPaintBoxRefresh = [&] { steps << u"repaint"_s; };
    context.GetFormSelectieSchimbareProfil = [] { return std::make_shared<TConfirmed>(); };
    EXPECT_TRUE(context.SchimbaProfil(*window.Toc()->PProfilSus(), window));
    // The order counts as well: the undo step gets its caption first, then the drawing is
    // refreshed.
    EXPECT_EQ(steps, (QStringList{u"T60  "_s + frame.Denumire, u"repaint"_s}));
    EXPECT_EQ(context.FVarNV->Mesaje->Count(), 0);
}

TEST(Context, MeasuringLineIsMirroredFromOutside) {
    TVariabile_DefOchiuri context(&SharedEngine());
    context.SetTipVedereIntExt(wsFromOutside);
    TVCLCanvasEml canvas(*context.FVarNV->FKSGraphicsGlobal, QSize(600, 200), 96, ldtGdi);
    // Mirrored in 1000, the ends 100 and 300 become 900 and 700. Scaled by 0.5 and moved by 10
    // they fall on pixels 460 and 360, and the height 160 on 80 + 20 = 100.
    context.DeseneazaCotaIntreDouaPuncte(canvas, 254, 10, 20, 0.5, 0.5, 1000, {100, 160}, {300, 160});
    const QImage picture = canvas.Imagine();
    for (QPoint drawn : {QPoint(400, 100), QPoint(460, 88), QPoint(360, 112)}) // the ticks reach 15 pixels
        EXPECT_EQ(picture.pixelColor(drawn), QColor(Qt::red));
    // Unmirrored, the line would cover pixels 60 to 160, so (100,100) must be blank. (460,82) is
    // 18 above the line, just past the end of the tick.
    for (QPoint empty : {QPoint(100, 100), QPoint(460, 82)}) EXPECT_EQ(picture.pixelColor(empty), QColor(Qt::white));
}

} // namespace
