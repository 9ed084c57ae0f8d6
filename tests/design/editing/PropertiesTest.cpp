// The property objects and the two choices of profiles behind them.
#include "containers/BazaDateCDS.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/choices/SelectieSchimbareProfil.h"
#include "design/editing/properties/ProprietatiBandou.h"
#include "design/editing/properties/ProprietatiPanou.h"
#include "design/editing/properties/ProprietatiPrLeg.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/reports/runner/Listare.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestEditing.h"

#include <QDir>

namespace {

using enum TTipProfilSimplu;

// Code and variant are joined without a separator and profiles with a space, so "B60 B60weld"
// means two variants of B60. The order of the array is kept, which makes the expected strings
// below depend on it. An empty array gives an empty string, hence the comparisons with QString().
QString Codes(const TArrayOfTProfilSimplu& profiles) {
    QStringList codes;
    for (const TProfilSimplu& profile : profiles) codes << profile.Cod + profile.Varianta;
    return codes.join(u' ');
}

// Does by hand what must precede a choice: set the catalogue to the window's series, hand over its
// tables, name the profile to be replaced and its window, then initialise. The catalogue is the
// one reached through the window's engine, so its series stays set after the call. Fields that
// should act on the initialisation have to be set before this call, selections in the tables after
// it.
void Prepare(TSelectieSchimbareProfil& choice, const TProfil& profile, TFereastraUsa& window) {
    TBazaDateCDS& catalogue = *window.FNVEng->TabConsDeb();
    catalogue.SeteazaSerie(window.FSerieProfile);
    choice.SeteazaTabele(catalogue.cdsProfile, catalogue.cdsCulori, catalogue.cdsImbinariColt, catalogue.cdsCuloriPlc,
                         catalogue.cdsCuloriApl);
    choice.SeteazaAlteValori(profile, window);
    choice.Initializeaza(true);
}

// GoogleTest builds a new fixture object for each test, so an order, undo list or log changed by
// one test doesn't reach the next. Tests that alter the catalogue are not in this fixture: they
// need their own plant, changed before the engine is created on it.
struct Properties : testing::Test, TEditing {};

TEST_F(Properties, ProfilesAreOfferedByKindAndRefusalsLeaveNoTrace) {
    AddTransomOverSash(*Order);
    TProprietatiFereastra& window = Bind();
    EXPECT_EQ(Codes(ProfileDinLista(window.FiltreazaProfileToc())), u"T60"_s) << "the sub-series excludes variant R";
    EXPECT_EQ(Codes(ProfileDinLista(window.FiltreazaProfileBandou())), u"B60 B60weld"_s);
    EXPECT_TRUE(window.FiltreazaProfileStulp().IsEmpty());
    EXPECT_EQ(Codes(window.GetProfiles(Stulp)), QString());
    // V60 is listed here but not by FiltreazaProfileBandou above, so the two ways of asking for
    // transom profiles are not interchangeable.
    EXPECT_EQ(Codes(window.GetProfiles(Bandou)), u"B60 B60weld V60"_s);

    // The saved form of the order is the measure of "unchanged" in these tests. It is taken after
    // the set-up and compared as a whole, so a partial write by a refused setter would show even
    // if no single field were checked.
    const std::string before = Saved();
    EXPECT_FALSE(window.SetProfil(u"T60"_s, u"R"_s, Toc));
    EXPECT_TRUE(Errors().endsWith(u"Nu există articolul: T60, R!"));
    window.SetCuloareBaza(u"Verde"_s);
    EXPECT_TRUE(Errors().contains(u"Verde"));
    EXPECT_EQ(Saved(), before);
    // Both setters above failed, and a refused change must not add an undo step, or the user would
    // undo nothing.
    EXPECT_FALSE(Undo.Exista_Undo());

    ASSERT_TRUE(window.SetProfil(u"B60"_s, u"weld"_s, Bandou)) << Errors().toStdString();
    // After a change both property objects must refer to the window that is now in the order,
    // otherwise the next edit would go to a stale object.
    EXPECT_EQ(window.FerUsa(), &Window());
    EXPECT_EQ(Props.PropObj().Obj(), &Window());
    EXPECT_EQ(Window().ProfilBandou().Varianta, u"weld"_s);
    EXPECT_EQ(Errors(), QString());
    // The undo text carries the profile code without the variant, so a change from B60 to B60 weld
    // reads as the same code twice.
    EXPECT_EQ(Undo.Text_Undo(), u"Undo - B60  B60"_s);
    ASSERT_TRUE(Undo.UndoFerUsa(Order.get(), 1));
    EXPECT_EQ(Saved(), before);
}

// The joint of a corner is stored on both sides that meet there. The test chooses a joint for the
// right end of the top side and then looks for it on the neighbour too.
TEST_F(Properties, TheChoiceOfASideWritesItsJoints) {
    AddDoor(*Order);
    TLatura& top = *Window().FFormaNereg->LaturaSus();
    TSelectieSchimbareProfil choice(&Engine);
    Prepare(choice, top.FProfil, Window());
    choice.RefaceImbinariColt();
    EXPECT_EQ(choice.GroupBoxImbSt_Caption(), u"Stânga  (T60 -> T60)"_s);
    EXPECT_EQ(choice.FcdsImbColtDr.RecordCount(), 2);
    // Moving the cursor of the joint table is the choice itself: Finalizeaza takes the row it
    // stands on. The left table is not touched, so the left end keeps TT45.
    ASSERT_TRUE(choice.FcdsImbColtDr.Locate(u"IDUnicImbinare"_s, u"TT90"_s));
    ASSERT_TRUE(choice.Finalizeaza());
    // Three joints in one string: the top side's left end TT45, its right end TT90, and the left
    // end of the side to its right, which is the same corner and so also TT90.
    EXPECT_EQ(top.FProfil.IDUnicImbinareSt + top.FProfil.IDUnicImbinareDr + top.FLDr->FProfil.IDUnicImbinareSt,
              u"TT45TT90TT90"_s);
    // The measure kept with the joint on the neighbouring side is 64, the width of the T60 that it
    // meets.
    EXPECT_EQ(top.FLDr->FProfil.CotaImbSt, 64);

    TSelectieSchimbareProfil sash(&Engine);
    // Set before Prepare, because Prepare runs the initialisation and the choice should already
    // know then that it is for the whole window.
    sash.FPeToataFereastra = true;
    Prepare(sash, Window().ProfilCcv(), Window());
    // With the filter on, unsuitable profiles would not be found by Locate. Lifting it lets the
    // test select them anyway and shows that Finalizeaza checks the selection itself and doesn't
    // rely on what the list offers.
    sash.FcdsProfilSel.SetFiltered(false);
    const std::pair<QString, QString> refusals[] = {
        {u"E60"_s, u"Profilul \"CerceveaExt\" nu corespunde deschiderii"_s},
        {u"T60"_s, u"Pe toata fereastra, un profil de tip \"Toc\" nu poate inlocui un profil de tip \"Cercevea\"."_s},
        {u"R61"_s, u"Un profil de tip \"Otel\" nu poate fi aplicat"_s}};
    // The same choice object is used for the three attempts, so a refusal must leave it fit for
    // another selection. Only the start of each message is compared.
    for (const auto& [code, reason] : refusals) {
        ASSERT_TRUE(sash.FcdsProfilSel.Locate(u"Cod_Mag"_s, code));
        EXPECT_FALSE(sash.Finalizeaza());
        EXPECT_TRUE(sash.MesajEroare().startsWith(reason)) << sash.MesajEroare().toStdString();
    }

    // A threshold beside the threshold has no joint with it.
    TLatura& left = *Window().FFormaNereg->LaturaSt();
    // Unlike the loop above, which reads the messages, this case checks that a refused choice has
    // written nothing to the order, neither on the side nor on its neighbours.
    const std::string before = Saved();
    TSelectieSchimbareProfil side(&Engine);
    Prepare(side, left.FProfil, Window());
    side.FcdsProfilSel.SetFiltered(false);
    ASSERT_TRUE(side.FcdsProfilSel.Locate(u"Cod_Mag"_s, u"P60"_s));
    EXPECT_FALSE(side.Finalizeaza());
    EXPECT_EQ(Saved(), before);
}

// Fastening 1 suits only the frame, fastening 2 anything. The upright bar runs from the transom down to the frame.
TEST(BarChoice, TheUserChoosesTheFasteningOfEachEnd) {
    const TTestPlant plant;
    ChangeProfile(plant, u"B60"_s, {{u"RegulaPrindereBandou"_s, 99}});
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    // Heights count downwards from the top. The first division puts in the transom at 400, and the
    // second, at the point (500, 900) below it, splits the lower opening with the upright bar.
    Divide(AddFixedWindow(*edit.Order), 500, 700, false, 400);
    Divide(edit.Window(), 500, 900, true);
    // The bar is looked up anew through a point in its opening at each use, so the test doesn't
    // depend on the same bar object surviving a profile change.
    const auto upright = [&] {
        return OpeningAt(edit.Window(), 200, 900).FParinteOchi->FFormaNereg->FDimImpartLat.at(0);
    };
    // Which end of the bar counts as the first is not taken for granted: it is the frame end if
    // its side has the profile T60. The expectations below swap the two ends accordingly.
    const bool firstOnFrame = upright().LatInt1->FProfil.Cod == u"T60";

    // Kind 2 comes first because the list starts on its first row, 1, so choosing 2 is a real
    // change. In the second pass the list must stand on the 2 chosen before, and 1 is chosen.
    // Hence the expected starting row 3 - kind: 1, then 2.
    for (const int kind : {2, 1}) {
        TSelectieSchimbareProfil choice(engine.get());
        Prepare(choice, upright().Profil, edit.Window());
        ASSERT_TRUE(choice.swCuPrindereBnd());
        TDataSet& onFrame = firstOnFrame ? choice.FcdsPrindere1Bnd : choice.FcdsPrindere2Bnd;
        // The frame end is offered both fastenings. The transom end has one row, fastening 2,
        // since fastening 1 is for the frame alone.
        EXPECT_EQ(onFrame.RecordCount(), 2);
        EXPECT_EQ((firstOnFrame ? choice.FcdsPrindere2Bnd : choice.FcdsPrindere1Bnd).RecordCount(), 1);
        EXPECT_EQ(ValoareCampInt(onFrame, u"TipPrindere"_s), 3 - kind) << "the first row, then the earlier choice";
        ASSERT_TRUE(onFrame.Locate(u"TipPrindere"_s, kind));
        ASSERT_TRUE(choice.Finalizeaza());
        // The bar is read after the window's profile change has been run, so the fastenings picked
        // by the user must survive that step too and not fall back to the first row.
        ASSERT_TRUE(engine->SchimbCul()->SchimbareProfilFerUsa(&edit.Window(), nullptr, nullptr));

        const TProfil bar = upright().Profil;
        // The transom end stays at 2 in both passes, and the frame end follows the kind that was
        // chosen.
        EXPECT_EQ(std::pair(bar.TipPrindere1, bar.TipPrindere2),
                  firstOnFrame ? std::pair(kind, 2) : std::pair(2, kind));
        EXPECT_EQ(bar.CodPrindere1 + bar.CodPrindere2, u"K63K63"_s);
    }
}

// The extension suits only the frame T60. The second frame has a lip of 30, of which the user may keep less.
TEST(FrameChoice, ExtensionsFollowTheFrameAndTheLipIsCapped) {
    const TTestPlant plant;
    ChangeProfile(plant, u"A60"_s, {{u"CoduriTocPermise"_s, u"T60"_s}, {u"LivrarePeFer"_s, u"X"_s}});
    // T61 is made as a copy of the white T60 row with another code and a lip of 30. The copy is
    // taken from the current record, so Locate has to come first. If it fails, the assertion
    // leaves the lambda before anything is added.
    plant.ChangeTable(u"S60Profile.cds"_s, [](TKSClientDataSet& table) {
        ASSERT_TRUE(table.Locate(u"Cod_Mag;CategorieCuloare"_s, {u"T60"_s, u"Alb"_s}));
        AdaugaInregistrareaCurenta(table, table, {{u"Cod_Mag"_s, u"T61"_s}, {u"C_Buza"_s, 30}});
    });
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    TLatura& top = *AddFixedWindow(*edit.Order).FFormaNereg->LaturaSus();
    edit.Bind();
    TProprietatiObiect& position = edit.Props.PropObj();
    // The arguments are code, variant, number of the side and place on that side, where places
    // count from 1. The X entered for LivrarePeFer in the catalogue must arrive as the flag
    // checked next.
    ASSERT_TRUE(position.SetProfilAdausToc(u"A60"_s, {}, top.NrLatura(), 1));
    EXPECT_TRUE(top.FProfileSupLatura->GetProfile(1)->FLivrarePeFer);

    // Changes the top side to T61 and returns the lip that ended up on it. Without a value, the
    // lip that the choice proposes for the located profile is kept. A typed lip is set after the
    // row has been located and before Finalizeaza, as a user would do it.
    const auto choose = [&](std::optional<double> lip) {
        TSelectieSchimbareProfil choice(engine.get());
        Prepare(choice, top.FProfil, edit.Window());
        choice.FcdsProfilSel.Locate(u"Cod_Mag"_s, u"T61"_s);
        if (lip) choice.FC_Buza = *lip;
        EXPECT_TRUE(choice.Finalizeaza());
        return top.FProfil.C_Buza;
    };
    // The lip taken from the catalogue is 30. Further down, 12 is kept as typed because it is
    // smaller, while 31 is cut back to 30 and not refused.
    EXPECT_EQ(choose({}), 30);
    // A60 is allowed on T60 only, so the change of the frame to T61 removes the extension and
    // names it in the log. From then on that side is offered no extension at all.
    EXPECT_EQ(top.FProfileSupLatura->Count(), 0);
    EXPECT_TRUE(engine->Log.join(u'|').contains(u"A60, Adaus 60"));
    EXPECT_EQ(Codes(position.GetAdditionalProfiles(top.NrLatura())), QString());
    EXPECT_EQ(choose(12), 12);
    EXPECT_EQ(choose(31), 30);
}

TEST_F(Properties, OutlineAndOpeningSizes) {
    AddTransomOverSash(*Order);
    TProprietatiOchi& opening = BindOpening(600, 200);
    EXPECT_EQ(opening.FcdsLacrimare.RecordCount(), 1);
    // A new height moves the transom down. The point (600, 450) was below the transom before and
    // now lies in the upper opening, to which the property object must still be bound.
    opening.SetHeight(500);
    ASSERT_EQ(opening.Ochi(), &OpeningAt(Window(), 600, 450));
    EXPECT_EQ(opening.Height(), 500);
    // The glass is changed for the bound opening alone: the upper one gets 28 Clar, the one below
    // the transom keeps 24 Clar.
    opening.SetDenTermopan(u"28 Clar"_s);
    EXPECT_EQ(OpeningAt(Window(), 600, 200).DenTermopan() + OpeningAt(Window(), 600, 900).DenTermopan(),
              u"28 Clar24 Clar"_s);

    Window().SelecteazaRadacina();
    // SetHBoltaLaturaSel and the MovePoint calls take no side as argument. They work on the
    // selected side of the outline, so the selection must be made before them.
    Window().FFormaNereg->SetLaturaSelectata(Window().FFormaNereg->LaturaSus());
    Bind().SetHBoltaLaturaSel(200);
    EXPECT_NEAR(Window().Height(), 1600, 0.01);
    EXPECT_EQ(Props.PropFer().FerUsa(), &Window());

    AddFixedWindow(*Order, 1000, 1000);
    Window(2).FFormaNereg->SetLaturaSelectata(Window(2).FFormaNereg->LaturaSus());
    Bind(2).MovePointDown(300);
    EXPECT_EQ(Window(2).FFormaNereg->FLaturaSelectata->FY, 300);
    // A read-only order refuses the arch with a message in the log. The whole log is compared, so
    // the edits before it must have logged nothing.
    Order->SetIsReadOnly(true);
    Bind(2).SetHBoltaLaturaSel(100);
    EXPECT_EQ(Engine.Log.join(u'|'), u"Fișierul a fost deschis doar pentru citire!"_s);
}

// T60 is 64 wide and T70 68. The corner is cut off by a side of 93.3: an arch of 19 gives it the radius 66.8, one of 25 the
// radius 56.1.
TEST_F(Properties, NoProfileIsBentToARadiusBelowItsWidth) {
    // The rules must hold for a plain window and for one with an upright bar in it.
    for (const bool divided : {false, true}) {
        SCOPED_TRACE(divided);
        Order = NewOrder(Engine);
        AddShapedWindow(*Order, {{0, 66}, {66, 0}, {1000, 0}, {1000, 1400}, {0, 1400}});
        if (divided) Divide(Window(), 500, 700, true);
        Window().SelecteazaRadacina();
        // The first side of the outline is the one that cuts the corner, from (0, 66) to (66, 0).
        // Its radius follows from length c and arch h as c²/8h + h/2: for 93.3 and 19 that is 57.3
        // + 9.5 = 66.8. The messages give whole millimetres, cut off and not rounded, so 66.8
        // appears as 66.
        Window().FFormaNereg->SetLaturaSelectata(Window().FFormaNereg->FLatura);

        std::string before;
        // Refusals reach the user through the log or through the error messages, so both are
        // searched. The state is compared with the latest value of before, which has to be taken
        // again after each accepted change.
        const auto expectRefused = [&](const QString& reason) {
            EXPECT_EQ(Saved(), before);
            EXPECT_TRUE((Engine.Log.join(u'|') + Errors()).contains(reason)) << reason.toStdString();
        };
        before = Saved();
        Bind().SetHBoltaLaturaSel(25);
        expectRefused(u"56 mm față de minim 64 mm"_s);
        // 66.8 is above the width of 64, so this arch is accepted. The following refusals start
        // from it.
        Bind().SetHBoltaLaturaSel(19);
        EXPECT_NE(Saved(), before);

        before = Saved();
        // Moving the corner from (0, 66) to (0, 26) shortens the side to 70.9 while its arch stays
        // 19. The radius falls to 33.1 + 9.5 = 42.6, below 64, so moving a point is checked like
        // an arch.
        Bind().MovePointUp(40); // the side is 70.9 long then
        expectRefused(u"42 mm față de minim 64 mm"_s);
        // The arch isn't touched here, but the new series brings the frame T70. Its 68 exceeds the
        // present radius of 66.8, so the whole change of series is refused.
        EXPECT_FALSE(Bind().SetSerieSubSerie(u"Sigma 70"_s, u"Standard"_s));
        expectRefused(u"66 mm față de minim 68 mm"_s);

        // U60 is 104 wide.
        TSelectieSchimbareProfil choice(&Engine);
        Prepare(choice, Window().FFormaNereg->FLatura->FProfil, Window());
        choice.FcdsProfilSel.SetFiltered(false);
        ASSERT_TRUE(choice.FcdsProfilSel.Locate(u"Cod_Mag"_s, u"U60"_s));
        EXPECT_FALSE(choice.Finalizeaza());
        EXPECT_TRUE(choice.MesajEroare().contains(u"66 mm față de minim 104 mm"_s));
        EXPECT_EQ(Saved(), before);

        // The catalogue has widened the frame since the window was made.
        Window().FFormaNereg->FLatura->FProfil.C_Total = 50;
        // Both fields are written directly, past the checks of the setters. With a width of 50 the
        // radius of 56 was allowed. When the measures are brought up to date the width would
        // become 64 again, and the update must refuse.
        Window().FFormaNereg->FLatura->FHBolta = 25;
        before = Saved();
        EXPECT_FALSE(Engine.SchimbCul()->ActualizeazaCote(Window(), nullptr));
        expectRefused(u"56 mm față de minim 64 mm"_s);
        // The width is put back, but the arch of 25 stays. The window now has a radius of 56 under
        // a width of 64, which is the starting point for the remaining checks: 30 would tighten it
        // to 51.
        Window().FFormaNereg->FLatura->FProfil.C_Total = 64;

        // An arch from before gets no tighter.
        before = Saved();
        Bind().SetHBoltaLaturaSel(30);
        expectRefused(u"51 mm față de minim 64 mm"_s);
    }

    // An order from before still opens, and its window may be changed.
    TComandaCFU stored(&Engine);
    // Order is the one from the last pass of the loop and still has the arch of 25. Opening it
    // doesn't apply the radius rule, and a change of colour leaves the radius alone, so it goes
    // through.
    ASSERT_TRUE(stored.Deschide(Order->Salveaza()).Ok);
    TFereastraUsa& window = *stored.FerestreUsi(0);
    EXPECT_EQ(window.FFormaNereg->FLatura->FHBolta, 25);
    EXPECT_TRUE(Engine.SchimbCul()->SchimbaCuloareFerUsa(window, {u"Maro"_s}, opSchimbCul, nullptr));
}

TEST_F(Properties, TheHardwareOfASashIsReachedFromItsGlass) {
    AddTransomOverSash(*Order);
    TProprietatiOchi& opening = BindOpening(600, 900);
    TOchi& sash = *Window().OchiuriCuCcvSort().at(0);
    // The user selects the glass, but hardware belongs to the opening that holds the sash.
    // OchiFERO leads from one to the other, and the hardware getters and setters below rely on it.
    ASSERT_EQ(opening.OchiFERO(), &sash);
    EXPECT_EQ(opening.DeschidereFeronerie() + opening.MarcaFeronerie() + opening.SetFeronerie(), u"OBDFerolineOB13"_s);
    EXPECT_TRUE(opening.SchimbaActivPentruOptionale(true));
    EXPECT_FALSE(Undo.Exista_Undo());

    const std::string before = Saved();
    EXPECT_FALSE(Articles(sash).contains(u"BLK"));
    // Spaces and blank lines from a text field are dropped before the option is stored. The option
    // also has to reach the list of articles, where it shows as BLKx2.
    opening.SetOptionaleFer(u" SIG2 \n\n"_s);
    EXPECT_EQ(opening.OptionaleFer(), u"SIG2"_s);
    EXPECT_TRUE(Articles(sash).contains(u"BLKx2"));
    EXPECT_EQ(Undo.Text_Undo(), u"Undo - Opționale feronerie"_s);
    ASSERT_TRUE(Undo.UndoFerUsa(Order.get(), 1));
    EXPECT_EQ(Saved(), before);

    // The opening is bound again after the undo. The height is set through the glass and read back
    // from the window, so both property objects must see the same handle.
    BindOpening(600, 900).SetHManerCcvInCareEste(450);
    EXPECT_EQ(Bind().HManerCcv(), 450);
    ASSERT_TRUE(opening.FcdsLacrimare.Locate(u"Cod"_s, u"L60"_s));
    opening.SetLacrimar();
    EXPECT_EQ(Window().CodLacrimar(), u"L60"_s);
    // The first row stands for no choice: applying it clears the code that L60 had set.
    opening.FcdsLacrimare.First();
    opening.SetLacrimar();
    EXPECT_EQ(Window().CodLacrimar(), QString());
}

// A60 is 30 high. The rebate begins 56 above the frame's lower edge.
TEST_F(Properties, TheHandleStandsAboveTheLowestProfileOfTheWindow) {
    for (const bool below : {false, true}) {
        Order = NewOrder(Engine);
        PutSash(AddFixedWindow(*Order, 800, 1400), 400, 700, mdOBS);
        Bind();
        TProprietatiObiect& position = Props.PropObj();
        const TFormaNereg& frame = *Window().FFormaNereg;
        ASSERT_TRUE(position.SetProfilAdausToc(u"A60"_s, {}, frame.LaturaSus()->NrLatura(), 1));
        ASSERT_TRUE(!below || position.SetProfilAdausToc(u"A60"_s, {}, frame.LaturaJos()->NrLatura(), 1));
        // Heights are measured from the lowest profile of the window. The extension of 30 below
        // the frame raises the reading from 700 to 730, while the one on top, present in both
        // passes, has no influence.
        EXPECT_EQ(position.HManerCcv(), below ? 730 : 700);
        position.SetHManerCcv(720);
        EXPECT_EQ(position.HManerCcv(), 720);
        // The sash stores its handle from its own rebate, so the 56 up to the rebate and the
        // extension come off: 720 - 56 = 664 without an extension below, 720 - 56 - 30 = 634 with
        // one.
        EXPECT_EQ(Window().OchiRadacina()->FRama->InaltimeManer(cmFaltCcv), 720 - 56 - (below ? 30 : 0));
    }
}

// The espagnolette serves any height here, and the rebate ends 56 from the edges of the window. The layout of the hardware
// tells where the handle came to stand.
TEST(HandleHeight, TheHandleStandsAsHighAsIsTyped) {
    const TTestPlant plant;
    // With its limits widened to 1 and 5000 the espagnolette fits the various outlines below, so a
    // wrong handle height can't come from a change of article.
    plant.ChangeTable(u"ArticoleFeronerie.cds"_s, [](TKSClientDataSet& articles) {
        ASSERT_TRUE(articles.Locate(u"Cod_Mag"_s, u"CR2"_s));
        articles.Edit();
        PostValues(articles, {{u"MinFalt"_s, 1}, {u"MaxFalt"_s, 5000}});
    });
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    // The layout counts from the top, so the value is turned round with the window's height. A
    // layout without the handle gives 0, which misses all heights expected below.
    const auto handle = [&] { // above the frame's lower edge
        TDataSet& set = *OpeningAt(edit.Window(), 500, 700).RamaInCareEste()->FParinteOchi->FcdsSetFer;
        return set.Locate(u"Cod"_s, u"MNA"_s) ? edit.Window().Height() - set.FieldByName(u"PunctY"_s).AsFloat() : 0;
    };

    const struct {
        std::vector<TTestCorner> Outline;
        TModDeschidere Mode;
    } cases[] = {
        {{{0, 0}, {800, 0}, {800, 1400}, {0, 1400}}, mdOBS},
        {{{0, 0}, {800, 0}, {1100, 1400}, {0, 1400}}, mdOBS}, // the handle's side leans
        {{{300, 0}, {1100, 0}, {1100, 1400}, {0, 1400}}, mdOBD},
        {{{0, 0}, {1100, 0}, {800, 1400}, {0, 1400}}, mdOBS},
        {{{0, 0}, {1100, 0}, {1100, 1400}, {300, 1400}}, mdOBD},
        {{{0, 0}, {800, 0, 200, 1}, {800, 1400}, {0, 1400}}, mdOBS}, // is arched
        {{{200, 0}, {1000, 0}, {1000, 1400}, {200, 1400, 200, 1}}, mdOBD},
        {{{0, 0}, {1000, 0, 100, -1}, {1000, 1400}, {0, 1400}}, mdOBS},
    };
    // The varied side is the handle's: the right one with mdOBS, the left one with mdOBD. Each
    // outline is tried with and without a profile of 30 below, which shifts what is typed and read
    // but not the handle's place on the frame.
    for (const auto& c : cases)
        for (const int below : {0, 30}) { // the height of an additional profile
            SCOPED_TRACE(testing::Message() << &c - cases << ' ' << below);
            edit.Order = NewOrder(*engine);
            PutSash(AddShapedWindow(*edit.Order, c.Outline), 500, 700, c.Mode);
            edit.Bind();
            TProprietatiObiect& position = edit.Props.PropObj();
            const int lowerSide = edit.Window().FFormaNereg->LaturaJos()->NrLatura();
            ASSERT_TRUE(below == 0 || position.SetProfilAdausToc(u"A60"_s, {}, lowerSide, 1));
            EXPECT_EQ(position.HManerCcv(), 700 + below);
            // 57 and 1343 lie one millimetre inside the rebate, which runs from 56 to 1400 - 56 =
            // 1344. The values 55 and 1345 below lie just outside it. They are refused with the
            // typed number in the message, and the last accepted 1343 remains.
            for (const int height : {57, 300, 701, 1111, 1343}) {
                position.SetHManerCcv(height + below);
                EXPECT_EQ(position.HManerCcv(), height + below);
                EXPECT_NEAR(handle(), height, 0.5);
                EXPECT_NEAR(edit.Window().CoteManerDeJos().toInt(), height, 1);
            }
            for (const int beyond : {55, 1345}) {
                position.SetHManerCcv(beyond + below);
                EXPECT_TRUE(edit.Errors().endsWith(u"= %1"_s.arg(beyond + below))) << edit.Errors().toStdString();
                EXPECT_EQ(position.HManerCcv(), 1343 + below);
            }
            position.SetHManerCcv(901 + below);
            // A resized window keeps its handle at the height the user typed and doesn't scale it.
            // The size goes to the order directly, past the property objects, so the window is
            // bound again before the handle is read.
            for (const auto& [width, height] : {std::pair(1150, 1400), {1150, 1700}, {900, 1250}}) {
                edit.Order->SetTotalWidthAndHeightFerUsaPoz(1, width, height + below);
                edit.Bind();
                EXPECT_EQ(position.HManerCcv(), 901 + below) << width << " x " << height;
            }
        }

    // Over a sloping sill the rebates of two leaves begin at different heights. Their handle is one.
    edit.Order = NewOrder(*engine);
    Divide(AddShapedWindow(*edit.Order, {{0, 0}, {1400, 0}, {1400, 1800}, {0, 1300}}), 700, 700, true, 0,
           TTipPrImplicitImpartire::Stulp);
    PutSash(edit.Window(), 300, 700, mdOBS);
    // The height is typed once in each leaf, 950 in the left and 1000 in the right. The values
    // differ so that the second pass can't succeed on what the first left behind. Both leaves must
    // then report the same height.
    for (const double typedAt : {500, 1000}) {
        const int height = 900 + int(typedAt) / 10;
        edit.BindOpening(typedAt, 700).SetHManerCcvInCareEste(height);
        EXPECT_NEAR(handle(), height, 0.5);
        for (const double leaf : {500, 1000}) EXPECT_EQ(edit.BindOpening(leaf, 700).HManerCcvInCareEste(), height);
    }
}

// The rebate is too short for an espagnolette on the handle's side.
TEST_F(Properties, ASashWithoutEspagnoletteHasNoHandleHeight) {
    // The handle's side is the left one, from 500 to 950, and so only 450 long. The articles still
    // contain a handle, but its height reads 0 and setting one is answered with a message.
    PutSash(AddShapedWindow(*Order, {{0, 500}, {1000, 0}, {1000, 950}, {0, 950}}), 500, 700, mdOBD);
    EXPECT_EQ(Articles(*Window().OchiRadacina()), u"B20x2 COL MNA"_s);
    Bind();
    EXPECT_EQ(Props.PropObj().HManerCcv(), 0);
    BindOpening(500, 700).SetHManerCcvInCareEste(300);
    EXPECT_TRUE(Errors().endsWith(u"= 300")) << Errors().toStdString();
}

TEST_F(Properties, OptionalHardwareOfManySashes) {
    AddTransomOverSash(*Order);
    AddTwoLeaves(*Order);
    AddFixedWindow(*Order);
    EXPECT_EQ(Props.OchiuriComenzii(*Order).size(), 3u);
    // Asked again at each use, because the changes in between alter the sashes that are offered or
    // counted.
    const auto offering = [&] { return Props.OchiuriCuOptionaleFer(*Order, u"SIGMA 60"_s, true); };
    ASSERT_EQ(offering().size(), 2u) << "not the inactive leaf";
    EXPECT_EQ(Props.SeriiCuOptionaleFer(*Order, false), QStringList{u"Sigma 60"_s});
    EXPECT_EQ(Props.ImparteOchiuriButonSchimbare(offering(), {}).Ramase.size(), 2u);
    EXPECT_FALSE(Props.AreButonSchimbareFer(*Order, u"Maner"_s));

    const std::vector<TOptFerCerereGrupa> safe = {{u"SIG"_s, {u"SIG2"_s}}};
    // The result is the number of sashes changed. One of the two now has SIG2, so the group SIG is
    // reported as differing between them.
    EXPECT_EQ(Props.AplicaCereriOptionaleFer({offering()[0]}, safe, true), 1);
    EXPECT_EQ(Props.CompleteazaOptionaleFerBulk(offering()).value().GrupeDiferite, QStringList{u"SIG"_s});

    // A failure within a second of the last change takes back only itself.
    Step = std::chrono::milliseconds(100);
    const std::string before = Saved();
    // The callback throws while a batch is being applied. The exception must reach the caller, the
    // order must return to its state before the batch, and the earlier step for SIG2 must stay on
    // the undo list.
    EXPECT_THROW(Props.AplicaCereriOptionaleFer(offering(), {{u"SIG"_s, {u"SIG0"_s}}}, true,
                                                [](TOchi&) { throw EMesajUtilizator(u"nu"_s); }),
                 EMesajUtilizator);
    EXPECT_EQ(Saved(), before);
    EXPECT_TRUE(Undo.Exista_Undo());

    // All three sashes are passed, yet one is changed: the first has SIG2 already, and the
    // inactive leaf takes no such option. Afterwards SIG2 is common to the two that are offered.
    EXPECT_EQ(Props.AplicaCereriOptionaleFer(Props.OchiuriComenzii(*Order), safe, true), 1);
    EXPECT_EQ(Props.CompleteazaOptionaleFerBulk(offering()).value().Comune, u"SIG2"_s);

    // The change button first takes back the handle that was chosen by hand.
    TOchi& sash = *offering()[0];
    Props.AplicaButonSchimbareFer(u"Maner"_s, {&sash}, u"MNA"_s, u"MNM"_s, {}, true, u"maner"_s);
    EXPECT_TRUE(Articles(sash).endsWith(u"MNM")) << Articles(sash).toStdString();
    // This call names no handle, only the options for the sash. That MNA is back in place of MNM
    // therefore comes from the button giving up the manual choice.
    EXPECT_EQ(Props.AplicaButonSchimbareFer(u"Maner"_s, {}, {}, {}, {{{&sash}, {{u"SIG"_s, {u"SIG0"_s}}}}}, false, {}),
              1);
    EXPECT_TRUE(Articles(sash).endsWith(u"MNA") && !Articles(sash).contains(u"MNM")) << Articles(sash).toStdString();
}

TEST_F(Properties, TheSelectedBar) {
    AddTransomOverSash(*Order);
    TProprietatiBandou& bar = Props.PropBnd();
    // The bar is selected by a point near it before the window is handed to the property object,
    // which then works on the selected bar. The bar helper in Refusals keeps the same order.
    ASSERT_TRUE(Window().VerificaBandouApropiat(600, 400, true));
    bar.SetFerUsa(&Window());
    EXPECT_EQ(bar.CompleteazaListaProfile(), (QStringList{u"B60, Bandou 60"_s, u"B60, Bandou sudabil 60"_s}));
    bar.SetProfilDupaIndex(1);
    EXPECT_EQ(bar.GetProfilSiOtel().Varianta, u"weld"_s);
    EXPECT_EQ(bar.IndexProfilSelectat(), 1);
    // The colour goes to the bar alone: the bar turns Maro and keeps the variant chosen by index,
    // while the window's own base colour stays Alb.
    bar.SetCuloare(u"Maro"_s);
    EXPECT_EQ(Window().ProfilBandou().CulBaza.Culoare + Window().ProfilBandou().Varianta + Window().FCuloare.Baza,
              u"MaroweldAlb"_s);

    const std::string before = Saved();
    bar.SetProfil(u"X"_s, {});
    bar.SetCuloare(u"Verde"_s);
    EXPECT_TRUE(Errors().contains(u"Verde"));
    EXPECT_EQ(Saved(), before);

    // A negative arch is a valid value and must come back with its sign.
    bar.SetHBolta(-50);
    ASSERT_EQ(bar.FerUsa(), &Window());
    EXPECT_EQ(bar.HBolta(), -50);
}

TEST_F(Properties, AdditionalProfilesAndPanels) {
    TProprietatiObiect& position = Props.PropObj();
    // No object is bound yet. Binding null and reading a property without an object both throw, so
    // callers must bind a real object first.
    EXPECT_THROW(position.SetObj(nullptr), Exception);
    EXPECT_THROW(position.Culoare(), Exception);
    AddFixedWindow(*Order, 1000, 1400);
    Bind();
    EXPECT_EQ(Codes(position.GetAdditionalProfiles(0)), u"A60"_s);
    // The sides are numbered from 0, so 4 is past the last of this rectangular window. The answer
    // is an empty list, not an exception.
    EXPECT_EQ(Codes(position.GetAdditionalProfiles(4)), QString());
    // The second call for place 2 replaces the profile there and doesn't add a third. Two
    // extensions of 30 make the total height 1400 + 60 = 1460.
    for (const int number : {1, 2, 2}) EXPECT_TRUE(position.SetProfilAdausToc(u"A60"_s, {}, 0, number));
    EXPECT_EQ(Window().TotalHeight(), 1460);
    EXPECT_EQ(Window().FPrSup->ProfileSupLaturi().at(1)->FProfil.CulBaza.Culoare, u"Alb"_s);
    EXPECT_FALSE(position.SetProfilAdausToc(u"T60"_s, {}, 0, 3));
    EXPECT_TRUE(Errors().endsWith(u"Nu există articolul: T60, !"));
    // Place 3 is empty, so there is nothing to remove and the result is false. Removing the one at
    // place 1 succeeds and leaves a single extension.
    EXPECT_FALSE(position.SetProfilAdausToc({}, {}, 0, 3));
    EXPECT_TRUE(position.SetProfilAdausToc({}, {}, 0, 1));
    Props.PropFer().SetTotalWidthAndHeight(900, 1200);
    // The 1200 given above is the height without the extension. The one that is left adds its 30.
    EXPECT_EQ(Window().TotalHeight(), 1230);

    position.SetObj(&AddPanelOfTwo(*Order));
    // A colour set on a panel is passed on to the windows in it.
    position.SetCuloare({u"Maro"_s});
    ASSERT_EQ(position.Obj(), Order->Panouri(0));
    EXPECT_EQ(Window(2002).FCuloare.Baza, u"Maro"_s);
    bool called = false;
    position.SetDenTermopanImplicit(u"28 Clar"_s, [&] { called = true; });
    EXPECT_TRUE(called);
    EXPECT_EQ(Window(2002).DenTermopan(), u"28 Clar"_s);
    // An unknown glass ends as an empty default. The windows keep the glass they had, and the
    // callback of the call before is what signals a successful change.
    position.SetDenTermopanImplicit(u"nimic"_s);
    EXPECT_EQ(position.DenTermopanImplicit(), QString());
    EXPECT_EQ(Window(2002).DenTermopan(), u"28 Clar"_s);
}

TEST(OrderProperties, TranslationsLimitsMarkupsRatesAndApproval) {
    const TTestPlant plant;
    ChangeProfile(plant, u"I60"_s, {{u"InaltimeMax"_s, 3000}});
    const TTestEngine engine(plant, {.Language = u"English"_s});
    TEditing edit(*engine);
    TProprietatiOferta& offer = edit.Props.PropOf();
    offer.SetOferta(edit.Order.get());
    TProprietatiPrLeg& connector = edit.Props.PropPrLeg();
    connector.SetPrLeg(AddPanelOfTwo(*edit.Order).GetProfileLegatura(0));
    connector.SetLength(3000);
    // Half a millimetre over the 3000 entered in the catalogue is refused, and the earlier length
    // stays.
    connector.SetLength(3000.5);
    EXPECT_EQ(connector.Length(), 3000);

    // With this flag off the new colour becomes the order's default and the existing window keeps
    // Alb.
    offer.FSiLaToatePozDinComanda = false;
    offer.SetCuloare({u"Maro"_s});
    EXPECT_EQ(edit.Window(1001).FCuloare.Baza, u"Alb"_s);
    // Translated names are accepted and turned back, so White is stored as Alb, while the getter
    // ending in _Trad answers in the engine's language.
    offer.SetCuloare_Trad({u"White"_s});
    EXPECT_EQ(offer.Culoare().Baza + offer.DenTermopanImplicit_Trad(), u"Alb24 Clear"_s);

    edit.Order->SetAdausuri(u"PretTamplarie = 1"_s);
    offer.SetDenSetAdausuri(u"Standard"_s); // nobody is there to confirm
    EXPECT_EQ(edit.Order->Adausuri(), u"PretTamplarie = 1"_s);
    offer.SetDenSetAdausuri(u"Sud"_s);
    EXPECT_EQ(edit.Order->Adausuri().trimmed(), u"PretTamplarie = Profile"_s);

    TDataSet& rates = *edit.Order->FTabelValute;
    // The callback's result decides whether its edits stay. The rejecting pass runs first, while
    // the rate is still 5, and must bring it back from 6. The table is searched again afterwards,
    // as its cursor may have moved.
    for (const bool keep : {false, true}) {
        offer.ModificaCursuriValute([&](TComandaCFU&, bool) {
            rates.Locate(u"Denumire"_s, u"EUR"_s);
            rates.Edit();
            PostValues(rates, {{u"Valoare"_s, 6}});
            return keep;
        });
        ASSERT_TRUE(rates.Locate(u"Denumire"_s, u"EUR"_s));
        EXPECT_EQ(CitesteCampFloat(rates, u"Valoare"_s, 0), keep ? 6 : 5);
    }

    const QString id = RegisterSampleOrder(*engine, 1);
    edit.Order = engine->FunctiiNV()->DeschideFisierDinListaOferte(id.left(4).toInt(), id, false, tvcNu);
    // The order was replaced by the one just opened, so the property object has to be bound again
    // before it is used.
    offer.SetOferta(edit.Order.get());
    // The approval is kept in the database and in the opened order. Each query also checks that
    // the two agree, after refusals as well as after success.
    const auto approved = [&] {
        EXPECT_EQ(engine->FunctiiNV()->EsteAprobatTehnicSQL(*edit.Order), edit.Order->DateOferta().EsteAprobataT);
        return edit.Order->DateOferta().EsteAprobataT;
    };
    engine->DateLoc()->ucDL.Execute(u"INSERT INTO UsersList (UserName, R5) VALUES ('sef', 'X'), ('dan', '')"_s);
    // The rights are read again after the users were added. Of the two, sef has the mark in R5 and
    // dan doesn't, which is why dan's approval is refused further down.
    engine->FunctiiNV()->IsUserRigthRefresh();
    engine->DateLoc()->ucDL.Execute(
        u"INSERT INTO Dealer (NrCheie, CodPunctOfertare, email) VALUES (1, 'P1', 'p1@proba.example')"_s);
    edit.Order->Stocat().FDateOferta.CodPunctOfertare = u"P1"_s;
    engine->SetListare(std::make_unique<TListare>(engine.get()));
    engine->SetariNV()->SetariRaspunsEMail_cbxRaspunsAT = true;
    engine->SetariNV()->Drept_VechimeMaxFerUsaPtComandaFermaSiAprobatTenic = 10;
    engine->SetariNV()->SalveazaSetariDateLoc();
    engine->VarNV()->sUserName = u"dan"_s;
    offer.SetEsteAprobataT(true);
    EXPECT_FALSE(approved());
    engine->VarNV()->sUserName = u"sef"_s;
    // Dates the windows back by the given number of days. The limit set above is 10, so 12 days
    // block the approval even for sef, and 9 let it pass.
    const auto setAge = [&](int days) {
        for (TFereastraUsa* window : edit.Order->ListaToateFerUsi()) window->FDateCreare.Data = TDateTime::Now() - days;
    };
    setAge(12);
    offer.SetEsteAprobataT(true);
    EXPECT_FALSE(approved());
    setAge(9);
    offer.SetEsteAprobataT(true);
    EXPECT_TRUE(approved());
    EXPECT_EQ(edit.Order->DateOferta().TextAprobataT, u"sef"_s);

    offer.SetEsteAprobataT(true); // it is approved already, so the dealer gets no second e-mail
    const QDir outbox(engine->VarNV()->sRapunsEMail_Path);
    ASSERT_EQ(outbox.entryList({u"*.cds"_s}), QStringList{u"Raspuns_1.cds"_s});
    TKSClientDataSet mail;
    mail.LoadFromFile(outbox.filePath(u"Raspuns_1.cds"_s));
    EXPECT_TRUE(ValoareCampText(mail, u"TitulMesaj"_s)
                    .startsWith(u'"' + edit.Order->DoarFisierComanda() + u"\" a fost aprobată tehnic în "_s));

    offer.SetEsteAprobataT(false);
    EXPECT_FALSE(approved());
    // Withdrawing the approval replaces the user's name by a text that starts with dashes, so the
    // field isn't simply emptied.
    EXPECT_TRUE(edit.Order->DateOferta().TextAprobataT.startsWith(u"---"));
}

// One edit that must be refused, kept as a function so that it can run later on a fresh order.
// What names it in the output of a failed test.
struct TRefusal {
    QString What;
    std::function<void(TEditing&)> Try;
};

// Positions: 1 has two leaves, 2 a transom over a sash, 3 is a panel of two, 4 fixed.
std::vector<TRefusal> Refusals() {
    const QString unknown = u"Omega"_s;
    std::vector<TRefusal> all;
    const auto add = [&](const QString& what, std::function<void(TEditing&)> attempt) {
        all.push_back({what, std::move(attempt)});
    };

    const auto order = [](TEditing& edit) -> TProprietatiOferta& { return edit.Props.PropOf(); };
    // The attempts run after this function has returned, so they capture by value. A reference to
    // unknown or to one of the helper lambdas would dangle by then.
    add(u"series"_s, [=](TEditing& e) { order(e).SetSerieProfile(unknown); });
    add(u"colour"_s, [=](TEditing& e) { order(e).SetCuloare({unknown}); });
    add(u"installation"_s, [=](TEditing& e) { order(e).SetTipMontaj(unknown); });
    add(u"hardware group"_s, [=](TEditing& e) { order(e).SetGrupaFeronerieImplicita(unknown); });
    add(u"hardware colour"_s, [=](TEditing& e) { order(e).SetCuloareFeronerieImplicita(unknown); });
    add(u"markups"_s, [=](TEditing& e) { order(e).SetDenSetAdausuri(unknown); });
    add(u"currency"_s, [=](TEditing& e) { order(e).SetValuta(unknown); });

    for (const int number : {1, 2, 3, 4}) {
        // The object is looked up by position when the attempt runs, because each attempt gets an
        // order of its own that doesn't exist yet here.
        const auto position = [number](TEditing& edit) -> TProprietatiObiect& {
            edit.Props.PropObj().SetObj(edit.Order->ObiectDupaPozitie(number));
            return edit.Props.PropObj();
        };
        const QString of = u" of position %1"_s.arg(number);
        add(u"series"_s + of, [=](TEditing& e) { position(e).SetSerieProfile(unknown); });
        add(u"colour"_s + of, [=](TEditing& e) { position(e).SetCuloare({unknown}); });
        add(u"installation"_s + of, [=](TEditing& e) { position(e).SetTipMontaj(unknown); });
        add(u"hardware group"_s + of, [=](TEditing& e) { position(e).SetGrupaFeronerieImplicita(unknown); });
        add(u"extension"_s + of, [=](TEditing& e) { position(e).SetProfilAdausToc(unknown, {}, 0, 1); });
        if (number < 4) add(u"arch"_s + of, [=](TEditing& e) { position(e).SetHBolta(9000); }); // no sash follows it
        for (const int pieces : {0, -2})
            add(u"%1 pieces"_s.arg(pieces) + of, [=](TEditing& e) { position(e).SetCantitate(pieces); });
        for (const int height : {-300, 9000})
            add(u"handle at %1"_s.arg(height) + of, [=](TEditing& e) { position(e).SetHManerCcv(height); });
    }
    for (const int number : {1, 2, 4}) {
        const QString of = u" of window %1"_s.arg(number);
        // Besides zero and negative sizes there is one that is positive but too small. A fixed
        // window can be narrower than one with a sash, so it takes a width of 60 instead of 120 to
        // be refused.
        for (const auto& [width, height] :
             {std::pair(0, 1400), {1400, 0}, {-1400, 1400}, {number == 4 ? 60 : 120, 140}})
            add(u"%1 x %2"_s.arg(width).arg(height) + of,
                [=, w = width, h = height](TEditing& e) { e.Bind(number).SetTotalWidthAndHeight(w, h); });
        add(u"hardware colour"_s + of, [=](TEditing& e) { e.Bind(number).SetCuloareFeronerieImplicita(unknown); });
        add(u"frame"_s + of, [=](TEditing& e) { e.Bind(number).SetProfil(unknown, {}, Toc); });
    }
    for (const int number : {1, 2}) {
        const auto opening = [number](TEditing& edit) -> TProprietatiOchi& {
            return edit.BindOpening(300, 900, number);
        };
        const QString of = u" of the sash in %1"_s.arg(number);
        for (const int size : {0, -500, 9000}) {
            add(u"width %1"_s.arg(size) + of, [=](TEditing& e) { opening(e).SetWidth(size); });
            add(u"height %1"_s.arg(size) + of, [=](TEditing& e) { opening(e).SetHeight(size); });
            add(u"size %1"_s.arg(size) + of, [=](TEditing& e) { opening(e).SetWidthHeight(size, size); });
        }
        for (const int height : {0, -300, 9000})
            add(u"handle at %1"_s.arg(height) + of, [=](TEditing& e) { opening(e).SetHManerCcvInCareEste(height); });
        add(u"set"_s + of, [=](TEditing& e) { opening(e).SetSetFeronerie(unknown); });
        add(u"brand"_s + of, [=](TEditing& e) { opening(e).SetMarcaFeronerie(unknown); });
        add(u"group"_s + of, [=](TEditing& e) { opening(e).SetGrupaFeronerieImplicita(unknown); });
    }
    add(u"a leaf nearly as wide as the window"_s, [](TEditing& e) { e.BindOpening(300, 900).SetWidth(1300); });

    const auto bar = [](TEditing& edit) -> TProprietatiBandou& {
        edit.Window(2).VerificaBandouApropiat(600, 400, true);
        edit.Props.PropBnd().SetFerUsa(&edit.Window(2));
        return edit.Props.PropBnd();
    };
    add(u"bar profile"_s, [=](TEditing& e) { bar(e).SetProfil(unknown, {}); });
    add(u"bar steel"_s, [=](TEditing& e) { bar(e).SetOtel(unknown, {}); });
    add(u"bar colour"_s, [=](TEditing& e) { bar(e).SetCuloare(unknown); });
    add(u"bar arch"_s, [=](TEditing& e) { bar(e).SetHBolta(9000); });
    // 3001 is too long only because the test below sets the limit of I60 to 3000. The two numbers
    // belong together.
    for (const int length : {0, -900, 3001})
        add(u"connecting profile of %1"_s.arg(length), [=](TEditing& e) {
            e.Props.PropPrLeg().SetPrLeg(e.Order->Panouri(0)->GetProfileLegatura(0));
            e.Props.PropPrLeg().SetLength(length);
        });
    return all;
}

TEST(RefusedValues, TheDocumentStaysAsItWasAndAMessageSaysWhy) {
    const TTestPlant plant;
    ChangeProfile(plant, u"I60"_s, {{u"InaltimeMax"_s, 3000}});
    const TTestEngine engine(plant);
    for (const auto& [what, attempt] : Refusals()) {
        SCOPED_TRACE(what.toStdString());
        // The engine is shared by the attempts, but each has a new order. The windows must be
        // added in this sequence, since the attempts refer to them by position 1 to 4.
        TEditing edit(*engine);
        AddTwoLeaves(*edit.Order);
        AddTransomOverSash(*edit.Order);
        AddPanelOfTwo(*edit.Order).AjusteazaFormaNereg();
        AddFixedWindow(*edit.Order);
        // The arch attempts act on a selected side, so the top side of each window, those in the
        // panel included, is selected beforehand.
        for (TFereastraUsa* window : edit.Order->ListaToateFerUsi()) {
            window->SelecteazaRadacina();
            window->FFormaNereg->SetLaturaSelectata(window->FFormaNereg->LaturaSus());
        }
        edit.Props.PropOf().SetOferta(edit.Order.get());
        const std::string before = edit.Saved();
        // The log and messages live in the shared engine. Without clearing them, a message from
        // the set-up or from an earlier attempt could pass for the one expected here.
        engine->Log.clear();
        engine->VarNV()->ClearMesaje();

        attempt(edit);
        // Compared inside EXPECT_TRUE, so a failure doesn't print two whole saved orders.
        EXPECT_TRUE(edit.Saved() == before);
        // An attempt may report through errors, warnings or the log. Any one of them will do, but
        // silence won't.
        EXPECT_NE(edit.Errors() + edit.Warnings() + engine->Log.join(u'|'), QString());
        EXPECT_FALSE(edit.Undo.Exista_Undo());
    }
}

} // namespace
