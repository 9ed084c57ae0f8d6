// Windows, sashes and panels as the editors create them, and their rebuilding in another colour.
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/SchimbareDimensiuni.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/creation/CreareCercevea.h"
#include "design/editing/creation/CreareFerUsa.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestCatalogue.h"

#include <gtest/gtest.h>

namespace {

// Creates windows, doors and panels through helpers or through the editors themselves, then
// rebuilds them in another colour, series or profile and measures the result. An editor gets its
// order and type first, then the sizes, and only then makes the window, returning either it or a
// message. Tests of the fixture work on a common engine with a new order each. Those that need
// another catalogue build their own plant and change it before an engine is started on it.
class Creare : public testing::Test {
protected:
    TNVEngine& engine = SharedEngine();
    std::unique_ptr<TComandaCFU> order = NewOrder(engine);
};

// Returns the openings that hold a sash, from left to right.
std::vector<TOchi*> Sashes(TFereastraUsa& window) {
    std::vector<TOchi*> sashes;
    // The list of openings can hold empty places, so each pointer is tested before use.
    for (TOchi* opening : window.FOchiuri)
        if (opening && opening->EOchiCuCcv()) sashes.push_back(opening);
    // The tests take index 0 for the left leaf, so the list is put in order of position and does
    // not depend on the order in which openings were made.
    std::ranges::sort(sashes, {}, [](TOchi* opening) { return opening->Left(); });
    return sashes;
}

TEST_F(Creare, FixedWindowHasTheAskedSizeAndOneOpening) {
    TFereastraUsa& window = AddFixedWindow(*order, 1000, 1400, 2);
    EXPECT_DOUBLE_EQ(window.Width(), 1000);
    EXPECT_DOUBLE_EQ(window.Height(), 1400);
    EXPECT_EQ(window.NrBucatiTotal(), 2);
    TOchi& opening = OpeningAt(window, 500, 700);
    // The gap at the left must equal the one at the right, whatever the depth of the frame's inner
    // line.
    EXPECT_NEAR(opening.Left(), 1000 - opening.Right(), 0.01);
    EXPECT_EQ(opening.RamaInCareEste()->ProfilSt().Cod, u"T60"_s);
}

TEST_F(Creare, SashBesideAFalseMullionBringsItsInactivePartner) {
    const auto sashes = Sashes(AddTwoLeaves(*order));
    // An ASSERT, as the indexing below would go out of range with fewer sashes.
    ASSERT_EQ(sashes.size(), 2u);
    EXPECT_EQ(sashes[0]->FModDeschidere, mdOBS);
    EXPECT_EQ(sashes[0]->OpeningSet(), u"OB13"_s);
    EXPECT_EQ(sashes[1]->FModDeschidere, mdOD);
    EXPECT_EQ(sashes[1]->OpeningSet(), u"O13"_s);
    EXPECT_EQ(sashes[1]->FRama->ProfilSus().Cod, u"C60"_s);
}

TEST_F(Creare, ArchIsPartOfTheHeight) {
    TFereastraUsa& window = AddArchedWithMullion(*order);
    EXPECT_NEAR(window.Width(), 1200, 0.01);
    EXPECT_NEAR(window.Height(), 1600, 0.01);
    const auto sashes = Sashes(window);
    ASSERT_EQ(sashes.size(), 1u);
    // Half of the width of 1200, so the sash lies wholly to the left of the mullion.
    EXPECT_LE(sashes[0]->Right(), 600.01);
    EXPECT_LT(sashes[0]->Top(), 150); // it reaches up into the arch
}

TEST_F(Creare, TransomIsMeasuredFromTheTop) {
    const auto sashes = Sashes(AddTransomOverSash(*order));
    ASSERT_EQ(sashes.size(), 1u);
    // Heights count downwards from the upper edge, so a larger Top lies lower.
    EXPECT_NEAR(sashes[0]->Top(), 400, 0.01);
}

TEST_F(Creare, DoorStandsOnItsThreshold) {
    const auto sashes = Sashes(AddDoor(*order));
    ASSERT_EQ(sashes.size(), 1u);
    // Two rings belong to an opening with a sash: RamaInCareEste is the one around it, here with
    // the threshold at its bottom, and FRama is the sash's own.
    EXPECT_EQ(sashes[0]->RamaInCareEste()->ProfilJos().Cod, u"P60"_s);
    EXPECT_EQ(sashes[0]->FRama->ProfilSt().Cod, u"U60"_s);
    EXPECT_EQ(sashes[0]->OpeningSet(), u"US65"_s);
}

TEST_F(Creare, PanelPutsItsWindowsSideBySide) {
    TPanou& panel = AddPanelOfTwo(*order);
    const auto members = panel.ListaFerUsi();
    ASSERT_EQ(members.size(), 2u);
    EXPECT_EQ(Sashes(*members[0]).size(), 1u);
    ASSERT_EQ(panel.FProfileLegatura.size(), 1u);
    EXPECT_NEAR(panel.Width(), 1800, 0.01); // a connecting profile is as thick as its C_Int, which is 0 for I60
    EXPECT_NEAR(panel.Height(), 1200, 0.01);
}

// The deduction comes off both sides of each dimension: 20 - 2 x 10 leaves 0 and is refused as if
// no width had been given, while 1000 x 1200 becomes 980 x 1180.
TEST_F(Creare, SizesAreCheckedAfterTheDeduction) {
    const struct {
        double X, Y;
        int Deduction;
        TTipMesajCreareFerUsa Message;
    } cases[] = {{0, 1000, 0, mcfuX0}, {1000, 0, 0, mcfuY0}, {20, 1000, 10, mcfuX0}, {1000, 1200, 10, mcfuNu}};
    for (const auto& c : cases) {
        TCreareFerUsa editor(&engine);
        editor.SetariInitiale(*order, nullptr, tcfuFereastra);
        editor.FDimX = c.X;
        editor.FDimY = c.Y;
        editor.FCotaScazuta = c.Deduction;
        const auto made = editor.CreazaFereastraUsa();
        EXPECT_EQ(made.Mesaj.Tip, c.Message) << c.X << " x " << c.Y;
        EXPECT_EQ(made.FerUsa != nullptr, c.Message == mcfuNu);
    }
    // The three refused cases must leave nothing behind in the order.
    ASSERT_EQ(order->ListaObjComanda().size(), 1u);
    EXPECT_NEAR(order->ListaObjComanda()[0]->Width(), 980, 0.01);
    EXPECT_NEAR(order->ListaObjComanda()[0]->Height(), 1180, 0.01);
}

// Its frame T60 is 64 wide.
TEST_F(Creare, ARoundWindowIsNeverHigherThanWideNorTighterThanItsFrame) {
    // The limit is on the radius: 128 gives 64, just the width of the frame, and passes; 126 gives
    // 63 and is refused. An odd width such as 901 is fine, with a radius of 450.5, and must come
    // out unrounded.
    const struct {
        double Width, Height;
        TTipMesajCreareFerUsa Message;
        QString Says;
    } cases[] = {{900, 900, mcfuNu, {}},
                 {901, 901, mcfuNu, {}},
                 {800, 900, mcfuBolta, u"800 x 900"_s},
                 {128, 128, mcfuNu, {}},
                 {126, 126, mcfuBolta, u"63 mm față de minim 64 mm"_s}};
    for (const auto& c : cases) {
        TCreareFerUsa editor(&engine);
        editor.SetariInitiale(*order, nullptr, tcfuFereastra);
        editor.AdaugaFormaNereg(NewShape(Circle));
        // An added shape goes to the end of the list, so its index is the count less one.
        editor.FNrFormaAleasa = editor.NrFormeNereg() - 1;
        editor.FDimX = c.Width;
        editor.FDimY = c.Height;
        const auto made = editor.CreazaFereastraUsa();
        EXPECT_EQ(made.Mesaj.Tip, c.Message) << c.Width;
        // A text comes with a refusal and must be missing when a window is made.
        EXPECT_EQ(made.Mesaj.sMesaj.isEmpty(), c.Says.isEmpty());
        EXPECT_TRUE(made.Mesaj.sMesaj.contains(c.Says));
        if (!made.FerUsa) continue;
        EXPECT_TRUE(IsAt({made.FerUsa->Width(), made.FerUsa->Height()}, c.Width, c.Height));
    }
}

TEST_F(Creare, PositionCodesMustBeGivenAndUnique) {
    order->SetswSeFolosesteCodifElemente(true);
    // The order of the cases matters: a lone space counts as no code, the first F1 is accepted and
    // stays in the order, and so the second one is a duplicate.
    const std::pair<QString, TTipMesajCreareFerUsa> cases[] = {
        {u" "_s, mcfuCodObjVid}, {u"F1"_s, mcfuNu}, {u"F1"_s, mcfuCodObjNonUnic}};
    for (const auto& [code, message] : cases) {
        TCreareFerUsa editor(&engine);
        editor.SetariInitiale(*order, nullptr, tcfuFereastra);
        editor.FDimX = editor.FDimY = 1000;
        editor.FCodificare = code;
        EXPECT_EQ(editor.CreazaFereastraUsa().Mesaj.Tip, message);
    }
}

TEST_F(Creare, MeasuredHoleLosesTheFittingGapOnEachSide) {
    TCreareFerUsa editor(&engine);
    editor.SetariInitiale(*order, nullptr, tcfuFereastra);
    std::vector<double> told;
    editor.SetOnSizeChange_Extern([&](double x, double y) { told.insert(told.end(), {x, y}); });
    // A width alone is not reported. Only when the height has come too is the listener called,
    // once, with both sizes less 2 x 10; an earlier call would leave more than two numbers in the
    // list.
    editor.PrimesteMasuratoare({2500});
    editor.PrimesteMasuratoare({2500, 1500});
    EXPECT_EQ(told, (std::vector<double>{2480, 1480}));
}

TEST_F(Creare, NewColourRebuildsTheWindowAndLeavesTheOldOne) {
    for (TFereastraUsa* old : {&AddTwoLeaves(*order), &AddArchedWithMullion(*order), &AddDoor(*order)}) {
        // The rebuilt window is a separate object in the caller's hands, so that both can be
        // compared side by side and the old one can be shown to be still white.
        const auto rebuilt = engine.SchimbCul()->SchimbaCuloareFerUsa(*old, {u"Maro"_s}, opSchimbCul, nullptr);
        ASSERT_TRUE(rebuilt) << engine.Log.join(u'|').toStdString();
        EXPECT_NEAR(rebuilt->Height(), old->Height(), 0.01);
        const auto before = Sashes(*old), after = Sashes(*rebuilt);
        ASSERT_EQ(after.size(), before.size());
        // Both lists run from left to right, so equal indexes mean the same leaf. The opening set
        // has to survive, since a rebuilt sash could otherwise end up with different hardware.
        for (size_t i = 0; i < after.size(); i++) {
            EXPECT_NEAR(after[i]->Right(), before[i]->Right(), 0.01);
            EXPECT_EQ(after[i]->OpeningSet(), before[i]->OpeningSet());
            EXPECT_EQ(after[i]->FRama->ProfilSt().CulBaza.Culoare, u"Maro"_s);
            EXPECT_EQ(before[i]->FRama->ProfilSt().CulBaza.Culoare, u"Alb"_s);
        }
    }
}

// One corner is cut off by a side so short that the sash does without it.
TEST_F(Creare, SidesOfASashStayThemselvesInAnotherColourOrSize) {
    // The cut takes 42 off in each direction and is about 59 long. The frame has five sides with
    // it, the sash only four, so the sides of the two rings cannot be matched by their index.
    TFereastraUsa& white =
        PutSash(AddShapedWindow(*order, {{0, 0}, {958, 0}, {1000, 42}, {1000, 1400}, {0, 1400}}), 500, 700, mdOBS);
    const auto brown = engine.SchimbCul()->SchimbaCuloareFerUsa(white, {u"Maro"_s}, opSchimbCul, nullptr);
    ASSERT_TRUE(brown);
    // Collects the identifiers of the sash's sides in ring order. Comparing the lists shows that
    // no side was renumbered or swapped, which a comparison of counts would miss.
    const auto sides = [](const TFereastraUsa& window) {
        std::vector<int> ids;
        for (const TLatura* side : *window.CcvSort().front()->FN()) ids.push_back(side->FProfil.IDUnicProfil);
        return ids;
    };
    EXPECT_EQ(sides(white).size(), 4u);
    EXPECT_EQ(sides(*brown), sides(white));
    EXPECT_EQ(sides(*engine.SchimbDim()->SchimbaDimFerUsa(white, nullptr, false, 0, 0, nullptr)), sides(white));
}

// The sash is 1328 high. Its glass starts 60 inside, at the bottom 63.
TEST(BottomProfiles, HaveAGlassLineOfTheirOwnInEveryColour) {
    const TTestPlant plant;
    // The change has to come before the engine is made from the plant.
    ChangeProfile(plant, u"C60"_s, {{u"C_GeamJos"_s, 63}});
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = PutSash(AddFixedWindow(*order, 1000, 1400), 500, 700, mdOBS);
    const auto brown = engine->SchimbCul()->SchimbaCuloareFerUsa(window, {u"Maro"_s}, opSchimbCul, nullptr);
    ASSERT_TRUE(brown);
    // 1328 - 60 - 63 = 1205. If the rebuilding lost the bottom's own value, the brown window would
    // have 1328 - 2 x 60 = 1208.
    for (TFereastraUsa* made : {&window, brown.get()})
        EXPECT_NEAR(OpeningAt(*made, 500, 700).GlassHeight(), 1205, 0.01);
}

// The casing is stocked in white and in brown, without foils.
TEST(NewColour, TakesAlongTheAccessoriesThatFollowIt) {
    const TTestPlant plant;
    // The brown casing shares the code PVZ with the white one but has a name of its own, so a
    // change of colour shows in the name as well. Line by line, the tests below expect both to
    // change together.
    plant.ChangeTable(u"Accesorii.cds"_s, [](TKSClientDataSet& table) {
        table.Append();
        PostValues(table, {{u"Denumire"_s, u"Pervaz maro"_s},
                           {u"Cod_Mag"_s, u"PVZ"_s},
                           {u"CategorieCuloare"_s, u"Color"_s},
                           {u"TabelCulori"_s, u"Rulou"_s},
                           {u"SchimbAutoCuloare"_s, u"X"_s}});
    });
    ChangeRow(plant, u"Accesorii.cds"_s, {u"Denumire"_s, u"Pervaz"_s}, {{u"CategorieCuloare"_s, u"Alb"_s}});
    ChangeRow(plant, u"SetariSeriiProfile.cds"_s, {u"SerieProfile"_s, u"Sigma 70"_s}, {{u"Culoare"_s, u"Maro"_s}});
    // With white gone from the colours of Sigma 70, a white window that moves into this series
    // must take another colour, and brown is set as the series' own above.
    plant.ChangeTable(u"S70Culori.cds"_s, [](TKSClientDataSet& table) {
        // A failed ASSERT leaves only this lambda, which is enough to keep Delete from removing
        // whatever row happens to be current.
        ASSERT_TRUE(table.Locate(u"Culoare"_s, u"Alb"_s));
        table.Delete();
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = AddFixedWindow(*order);
    TPanou& panel = AddPanelOfTwo(*order);
    // Adds a white casing. The flag says whether it follows a change of colour, and the position
    // says which window of a panel it belongs to, with 0 for the panel itself.
    const auto addCasing = [](TAccesorii& list, bool follows, int position) {
        TAccesoriu casing;
        casing.Denumire = u"Pervaz"_s, casing.CodOrig = u"PVZ"_s, casing.Culoare = u"Alb"_s;
        casing.SchimbAutoCuloare = follows;
        casing.PozitieFerUsa = position;
        list.AddSimple(casing, false);
    };
    // The window gets one casing that follows and one that does not; the panel gets one of its own
    // and one for its second window, both following.
    addCasing(*window.FAccesorii, true, window.Pozitie());
    addCasing(*window.FAccesorii, false, window.Pozitie());
    addCasing(*panel.FAccesorii, true, 0);
    addCasing(*panel.FAccesorii, true, panel.FereastraUsa(1)->Pozitie());
    const auto casings = [](const TAccesorii& list) {
        QStringList texts;
        for (const TAccesoriu& casing : list.FAccesorii) texts << casing.Denumire + u' ' + casing.Culoare;
        return texts.join(u'|');
    };

    TSchimbareCuloare& change = *engine->SchimbCul();
    const auto brownWindow = change.SchimbaCuloareFerUsa(window, {u"Maro"_s}, opSchimbCul, nullptr);
    // Recolouring the whole panel reaches its own casing and the one of its window, whereas
    // recolouring a single member further down may touch only the latter.
    const auto brownPanel = change.SchimbaCuloarePanou(panel, {u"Maro"_s}, opSchimbCul, nullptr);
    ASSERT_TRUE(brownWindow && brownPanel) << engine->Log.join(u'|').toStdString();
    EXPECT_EQ(casings(*brownWindow->FAccesorii), u"Pervaz maro Maro|Pervaz Alb"_s);
    EXPECT_EQ(casings(*brownPanel->FAccesorii), u"Pervaz maro Maro|Pervaz maro Maro"_s);
    // The accessories of the old window must not be changed through the new one.
    EXPECT_EQ(casings(*window.FAccesorii), u"Pervaz Alb|Pervaz Alb"_s);

    TProprietatiObiect& property = engine->Proprietati()->PropObj();
    TCuloareSimplu foil{u"Maro"_s};
    foil.AplInt = foil.AplExt = u"Nuc"_s;
    // The foil comes first, while everything is still white: the casing is not stocked with foils,
    // so the change is refused whole, with a message, and the window keeps its colour. Plain brown
    // then succeeds.
    for (const TCuloareSimplu& colour : {foil, TCuloareSimplu{u"Maro"_s}}) {
        // The state is kept before each attempt, so a single undo after the loop leads back to
        // white.
        engine->UndoRedo()->RetineFerUsaPentruUndo(panel.FereastraUsa(1), {});
        property.SetObj(panel.FereastraUsa(1));
        property.SetCuloare(colour);
        const bool changes = colour.AplInt.isEmpty();
        EXPECT_EQ(panel.FereastraUsa(1)->FCuloare.Baza, changes ? u"Maro"_s : u"Alb"_s);
        EXPECT_EQ(casings(*panel.FAccesorii), changes ? u"Pervaz Alb|Pervaz maro Maro"_s : u"Pervaz Alb|Pervaz Alb"_s);
        // The successful round expects no message at all, so those of the refused round must not
        // linger.
        EXPECT_EQ(engine->VarNV()->MesajeCount() > 0, !changes);
    }
    // The undo finds the window by its position. Afterwards it is fetched from the panel again,
    // not used through an older pointer, as the undo may have put another object in its place.
    const int member = panel.FereastraUsa(1)->Pozitie();
    ASSERT_TRUE(engine->UndoRedo()->UndoFerUsa(order.get(), member));
    EXPECT_EQ(casings(*panel.FAccesorii), u"Pervaz Alb|Pervaz Alb"_s);
    property.SetObj(panel.FereastraUsa(1)); // into a series that has no white
    ASSERT_TRUE(property.SetSerieSubSerie(u"Sigma 70"_s, u"Standard"_s));
    EXPECT_EQ(casings(*panel.FAccesorii), u"Pervaz Alb|Pervaz maro Maro"_s);

    // One following accessory that lacks the colour is enough to stop the change of the whole
    // window, and the log names it.
    EXPECT_FALSE(change.SchimbaCuloareFerUsa(window, foil, opSchimbCul, nullptr));
    const QString told = engine->Log.join(u'|');
    EXPECT_TRUE(told.contains(u"\"Pervaz\": Nu există culoarea"_s)) << told.toStdString();
    property.SetObj(&window);
    // The change of series returns the resulting object, and the checks go on with that one. The
    // casing that does not follow stays white even though the window had to change.
    const auto* changed = dynamic_cast<TFereastraUsa*>(property.SetSerieSubSerie(u"Sigma 70"_s, u"Standard"_s));
    ASSERT_TRUE(changed);
    EXPECT_EQ(casings(*changed->FAccesorii), u"Pervaz maro Maro|Pervaz Alb"_s);
}

// Where one leaf tilts, the top of both needs room.
TEST(AutomaticGap, OfBothLeavesStaysWhenTheirWindowIsMadeAgain) {
    const TTestPlant plant;
    ChangeAllRows(plant, u"SetariSeriiProfile.cds"_s,
                  {{u"LuftAuto_AdancimeProfil"_s, 70}, {u"LuftAuto_CotaLuftMin"_s, 11}});
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = AddTwoLeaves(*order);
    // Takes the gap above each sash, from the left leaf to the right or in whatever order CcvSort
    // gives, so that lists of the same window can be compared.
    const auto gaps = [](const TFereastraUsa& made) {
        std::vector<double> gaps;
        for (TRama* sash : made.CcvSort()) gaps.push_back(sash->PProfilSus()->C_LuftSupCcv);
        return gaps;
    };
    const std::vector<double> due = gaps(window);
    ASSERT_EQ(due.size(), 2u);
    // The smaller of the two gaps is tested, so the leaf that does not tilt must have one as well.
    EXPECT_GT(std::ranges::min(due), 0);
    // The gaps are compared exactly, not within a tolerance: they must be carried over or worked
    // out again to the same value. The list holds plain numbers, so the rebuilt window may end
    // with the statement.
    EXPECT_EQ(gaps(*engine->SchimbCul()->SchimbaCuloareFerUsa(window, {u"Maro"_s}, opSchimbCul, nullptr)), due);
    EXPECT_EQ(gaps(*engine->SchimbDim()->SchimbaDimFerUsa(window, nullptr, false, 0, 0, nullptr)), due);
}

TEST(SashEditor, OffersTheOptionalHardwareOfTheSetThatItWillPut) {
    const TTestPlant plant;
    const QString code = u"Cod"_s, group = u"CodGrupa"_s, set = u"SetF"_s;
    // Rows without a CodGrupa are groups, and the last two are values that belong to a group. Each
    // group but one carries a single kind of condition, such as the opening, the type of window or
    // the zone, so that an item wrongly offered points to the condition that failed.
    ReplaceRows(plant, u"S60OptionaleFer.cds"_s,
                {{{code, u"tilting"_s}, {u"Deschidere"_s, u"OBX"_s}, {set, u"OB13"_s}, {u"SubSerie"_s, u"Standard"_s}},
                 {{code, u"refused"_s}},
                 {{code, u"door"_s}, {u"FU"_s, u"Usa"_s}, {u"TipFerUsa"_s, u"Usa"_s}},
                 {{code, u"active"_s}, {u"VizibilLaCanat"_s, u"A"_s}},
                 {{code, u"balcony"_s}, {u"TipFerUsa"_s, u"UsaBalcon"_s}},
                 {{code, u"north"_s}, {u"ZoneOf"_s, u"N"_s}},
                 {{code, u"1"_s}, {group, u"tilting"_s}, {set, u"OB13"_s}},
                 {{code, u"2"_s}, {group, u"door"_s}, {u"Marca"_s, u"Feroline"_s}, {set, u"US65"_s}}});
    // The exclusion hangs on the set OB13, not on the group. That is why the door, which takes
    // US65, is still offered "refused".
    ChangeRow(plant, u"S60ListaSeturi.cds"_s, {set, u"OB13"_s}, {{u"GrupeOptionaleExcluse"_s, u"refused"_s}});
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TSetariNV& settings = *engine->SetariNV();
    // The zone S keeps "north" out of all three cases.
    settings.SetZoneOfertare(u"S"_s);

    TFereastraUsa &window = AddFixedWindow(*order), &leaves = AddFixedWindow(*order);
    // The division makes room for two leaves, and only here is the group for the active leaf
    // expected.
    Divide(leaves, 500, 700, true, 0, TTipPrImplicitImpartire::Stulp);
    TCreareFerUsa doors(engine.get());
    doors.SetariInitiale(*order, nullptr, tcfuUsa);
    doors.FDimX = 1000, doors.FDimY = 2100;
    TFereastraUsa* door = doors.CreazaFereastraUsa().FerUsa;
    ASSERT_TRUE(door);
    const auto offered = [](TCreareCercevea& editor) {
        // No catalogue at all gives "nothing", which differs from a catalogue without entries,
        // whose text would be empty.
        const auto catalogue = editor.CompleteazaOptionaleFer();
        if (!catalogue) return u"nothing"_s;
        QStringList codes;
        for (const TOptFerGrupa& item : catalogue->Grupe) codes << item.Cod;
        for (const TOptFerValoare& item : catalogue->Valori) codes << item.Cod;
        return codes.join(u' ');
    };
    const std::tuple<TFereastraUsa*, TModDeschidere, QString> cases[] = {
        {&window, mdOBS, u"tilting 1"_s}, {&leaves, mdOBD, u"tilting active 1"_s}, {door, mdOD, u"refused door 2"_s}};
    for (const auto& [position, mode, expected] : cases) {
        // The point lies in the left half of the divided window and also in the only opening of
        // the other two, so one place serves all cases.
        position->SelecteazaOchi(OpeningAt(*position, 250, 700).FNrOchi);
        TCreareCercevea editor(engine.get());
        EXPECT_EQ(offered(editor), u"nothing"_s) << "no window yet";
        editor.InitializariDupaCreare(*position, mode);
        EXPECT_EQ(offered(editor), expected);

        // Three ways to offer nothing, each tried alone: switched off for the series, switched off
        // in general, and no set chosen. The settings belong to the engine and are put back for
        // the next step and the next case; the set belongs to the editor, which ends with the
        // round.
        settings.Write_DezactiveazaOptionaleFeronerie(u"Sigma 60"_s, true);
        EXPECT_EQ(offered(editor), u"nothing"_s);
        settings.Write_DezactiveazaOptionaleFeronerie(u"Sigma 60"_s, false);
        settings.SetariDiverse_cbxDezactiveazaOptionaleFeronerie = true;
        EXPECT_EQ(offered(editor), u"nothing"_s);
        settings.SetariDiverse_cbxDezactiveazaOptionaleFeronerie = false;
        editor.FFeronerie_Set.clear();
        EXPECT_EQ(offered(editor), u"nothing"_s);
    }
}

TEST_F(Creare, PanelTakesOnlyAColourOfItsSeries) {
    TPanou& old = AddPanelOfTwo(*order);
    // A colour that the series lacks gives no panel, and the old one stays fit for the next
    // attempt.
    EXPECT_FALSE(engine.SchimbCul()->SchimbaCuloarePanou(old, {u"Verde"_s}, opSchimbCul, nullptr));
    const auto rebuilt = engine.SchimbCul()->SchimbaCuloarePanou(old, {u"Maro"_s}, opSchimbCul, nullptr);
    ASSERT_TRUE(rebuilt) << engine.Log.join(u'|').toStdString();
    EXPECT_NEAR(rebuilt->Width(), old.Width(), 0.01);
    ASSERT_EQ(rebuilt->ListaFerUsi().size(), 2u);
    EXPECT_EQ(Sashes(*rebuilt->ListaFerUsi()[0]).at(0)->FRama->ProfilSt().CulBaza.Culoare, u"Maro"_s);
}

TEST_F(Creare, OrderColourReachesItsPositionsOnlyWhenAsked) {
    const int position = AddTransomOverSash(*order).Pozitie();
    // Looks the window up by its position each time, since recolouring the order may replace the
    // object while the position stays.
    const auto colour = [&] {
        return Sashes(*order->FereastraUsaDupaPozitie(position)).at(0)->FRama->ProfilSt().CulBaza.Culoare;
    };
    // The last argument decides: with false the positions stay white although the order gets a new
    // colour, with true they are rebuilt.
    engine.SchimbCul()->SchimbaCuloareComanda(*order, {u"Alb/Maro"_s}, opSchimbCul, nullptr, false);
    EXPECT_EQ(colour(), u"Alb"_s);
    engine.SchimbCul()->SchimbaCuloareComanda(*order, {u"Maro"_s}, opSchimbCul, nullptr, true);
    EXPECT_EQ(colour(), u"Maro"_s) << engine.Log.join(u'|').toStdString();
}

TEST_F(Creare, OneSashProfileGoesOnEverySashOfTheWindow) {
    // A copy of the door's sash profile, U60, so it does not depend on what becomes of the door.
    const TProfil wide = Sashes(AddDoor(*order)).at(0)->FRama->ProfilSt();
    TFereastraUsa& old = AddTwoLeaves(*order);
    // Read before the change, as the old window may no longer be used after it: the rebuilt one
    // takes its place in the order.
    const int position = old.Pozitie();
    TFereastraUsa* rebuilt = engine.SchimbCul()->SchimbareProfilFerUsa(&old, nullptr, &wide);
    ASSERT_TRUE(rebuilt) << engine.Log.join(u'|').toStdString();
    EXPECT_EQ(order->FereastraUsaDupaPozitie(position), rebuilt);
    ASSERT_EQ(Sashes(*rebuilt).size(), 2u);
    // No frame profile was given, so the frame must keep T60 while both leaves change to U60.
    for (TOchi* sash : Sashes(*rebuilt)) {
        EXPECT_EQ(sash->FRama->ProfilJos().Cod, u"U60"_s);
        EXPECT_EQ(sash->RamaInCareEste()->ProfilJos().Cod, u"T60"_s);
    }
}

} // namespace
