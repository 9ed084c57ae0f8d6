// Numbers, selection, replacing, and what the writers of an order mark.
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/Clonare.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "tests/design/orders/OrderFixture.h"

#include <numbers>

namespace {

// Window 1, panel 2 with the members 2001 and 2002, window 3.
class Positions : public TOrderFixture {
protected:
    // Members are initialized in the order of their declaration, after the base has made the
    // order, so these three calls hand out the positions 1, 2 and 3. They refer to parts of that
    // one order, so a test here must not replace it through Open.
    TFereastraUsa& first = AddFixedWindow(*order, 1000, 1400);
    TPanou& panel = AddPanelOfTwo(*order);
    TFereastraUsa& last = AddFixedWindow(*order, 500, 600);

    // Clears both marks, so that an expectation sees only what the steps after this call have set.
    // The clearing has to reach the positions too, since the tests read the marks of single
    // windows and panels afterwards.
    void Settle() {
        order->SetswReConsum(false);
        order->SetswModificat(false);
    }
    // Listed by object and not by number, so the result shows where each one went: {1, 3, 3001,
    // 3002, 2} means that the last window moved ahead of the panel.
    std::vector<int> Numbers() const {
        return {first.Pozitie(), panel.Pozitie(), panel.FereastraUsa(0)->Pozitie(), panel.FereastraUsa(1)->Pozitie(),
                last.Pozitie()};
    }
};

TEST_F(Positions, AreFoundByTheirCodes) {
    // A member's code is the panel's number times 1000 plus its place from 1, so 2002 is the
    // second member of panel 2. Place 0 means the position itself, for windows too. Code 1001
    // finds nothing because position 1 has no members, and 2000001 names a connecting profile,
    // which is no position.
    const std::pair<int, TObjComanda*> cases[] = {
        {1, &first},     {2, &panel},     {3, &last},   {2000, &panel}, {3000, &last}, {2002, panel.FereastraUsa(1)},
        {2003, nullptr}, {1001, nullptr}, {4, nullptr}, {0, nullptr},   {-1, nullptr}, {2000001, nullptr}};
    for (const auto& [code, position] : cases) EXPECT_EQ(order->ObiectDupaOricePozitie(code), position) << code;
    EXPECT_EQ(order->FereastraUsaDupaPozitie(2), nullptr);
    EXPECT_EQ(order->ListaObjComanda(), (std::vector<TObjComanda*>{&first, &panel, &last}));
    // The panel is left out here and its members stand in its place.
    EXPECT_EQ(order->ListaToateFerUsi(true),
              (std::vector{&first, panel.FereastraUsa(0), panel.FereastraUsa(1), &last}));

    // The pieces take consecutive codes from the first one: three pieces from 100 hold 100, 101
    // and 102, so 103 belongs to nobody.
    last.SetNrBucati(3);
    last.SetCodUnicElement(100);
    EXPECT_EQ(order->FereastraUsaDupaCodUnicElm(102), &last);
    EXPECT_EQ(order->FereastraUsaDupaCodUnicElm(103), nullptr);
}

TEST_F(Positions, OneCodeSelectsAWindowAMemberOrAConnectingProfile) {
    order->SetPozObjSelUnic(2002);
    EXPECT_EQ(std::tuple(order->PanouSelectat(), order->FereastraUsaSelectata()),
              std::tuple(&panel, panel.FereastraUsa(1)));
    EXPECT_EQ(order->FereastraUsaSelectataOricare(), panel.FereastraUsa(1));
    // A connecting profile's code is the panel's number times 1000000 plus its place from 1, while
    // GetProfileLegatura counts from 0. With something of the panel selected, a new window joins
    // that panel, hence 2003. With window 3 selected, as further down, it goes to the end of the
    // order as 4.
    order->SetPozObjSelUnic(2000001);
    EXPECT_EQ(order->ObiectSelectatUnic().ProfilLegatura, panel.GetProfileLegatura(0));
    EXPECT_EQ(order->AdaugaObjComanda(CloneazaObjComanda(&last, &engine, false, false)), 2003);

    order->SetPozObjSelUnic(3);
    EXPECT_EQ(std::tuple(order->PanouSelectat(), order->TotalWidthFerUsaSel()), std::tuple(nullptr, 500));
    EXPECT_EQ(order->AdaugaObjComanda(CloneazaObjComanda(&last, &engine, false, false)), 4);
    // There is no panel 9, so the selection ends up naming nothing.
    order->SetPozObjSelUnic(9001);
    EXPECT_EQ(order->ObiectSelectatUnic().ObjComanda(), nullptr);
}

TEST_F(Positions, DeletingClosesTheGap) {
    // The accessory refers to its window by number, so it has to be renumbered from 3 to 2 when
    // window 1 goes.
    AddAccessory(*last.FAccesorii).PozitieFerUsa = 3;
    Settle();
    EXPECT_FALSE(order->StergeObiect(7));
    EXPECT_TRUE(order->StergeObiect(1));
    EXPECT_EQ(Numbers(), (std::vector{1, 1, 1001, 1002, 2}));
    EXPECT_EQ(last.FAccesorii->FAccesorii[0].PozitieFerUsa, 2);
    EXPECT_TRUE(last.swReConsum());

    // The panel is number 1 by now, so its connecting profiles start at 1000001. A ninth one does
    // not exist: the call still returns true but removes nothing, unlike the unknown position 7
    // above, which gives false.
    EXPECT_TRUE(order->StergeObiect(1000009) && panel.NrProfileLegatura() == 1);
    EXPECT_TRUE(order->StergeObiect(1000001) && panel.NrProfileLegatura() == 0);
    EXPECT_TRUE(order->StergeObiect(1));
    EXPECT_EQ(order->ListaObjComanda(), std::vector<TObjComanda*>{order->ObjUltimaPozitie()});
    EXPECT_EQ(order->UltimaPozitie(), 1);
}

TEST_F(Positions, MoveAndSwap) {
    // These four calls together must leave the numbers as they were: 3 is already the highest and
    // 1 the lowest, and window 1 trades places neither with a panel nor with a member of one.
    order->UrcaPozitiaObj(3);
    order->CoboaraPozitiaObj(1);
    order->InterschimbaPozitiaObj(1, 2);
    order->InterschimbaPozitiaObj(1, 2001);
    EXPECT_EQ(Numbers(), (std::vector{1, 2, 2001, 2002, 3}));

    // The selection has to follow the panel from 2 to 3, although number 2 then belongs to the
    // last window.
    order->SetPozPanouSel(2);
    order->UrcaPozitiaObj(2);
    EXPECT_EQ(Numbers(), (std::vector{1, 3, 3001, 3002, 2}));
    EXPECT_EQ(order->PanouSelectat(), &panel);

    const TFereastraUsa* withSash = panel.FereastraUsa(0);
    TProfilLegatura& joint = *panel.GetProfileLegatura(0);
    // The joint is delivered with the member at index 0. After the exchange that member is at
    // index 1, so the stored index must change for the joint to keep its window.
    joint.SetLivrarePeFer(true);
    joint.SetIndexFerPtLivrare(0);
    // Two accessories belong to one member each. The third, with 0, belongs to none and must still
    // have no window after the exchange.
    for (const int member : {3001, 3002, 0}) AddAccessory(*panel.FAccesorii).PozitieFerUsa = member;
    order->InterschimbaPozitiaObj(1, 2);
    // Without this the mark checked below could come from the earlier moves instead of the
    // exchange of the members.
    Settle();
    order->InterschimbaPozitiaObj(3001, 3002);
    EXPECT_EQ(Numbers(), (std::vector{2, 3, 3001, 3002, 1}));
    // Numbers reads the members by index, so it gives 3001 and 3002 before and after their
    // exchange. Only comparing the objects themselves shows that they traded places.
    EXPECT_EQ(std::tuple(order->FerestreUsi(0), panel.FereastraUsa(1)), std::tuple(&last, withSash));

    // What belongs to a member follows it.
    EXPECT_TRUE(panel.swReConsum());
    EXPECT_EQ(joint.FereastraDeCareAparinte(), withSash);
    EXPECT_EQ(panel.FAccesorii->FereastraDeCareApartine(0), withSash);
    EXPECT_EQ(panel.FAccesorii->FereastraDeCareApartine(1), panel.FereastraUsa(0));
    EXPECT_EQ(panel.FAccesorii->FereastraDeCareApartine(2), nullptr);
}

TEST_F(Positions, AReplacedWindowLivesUntilTheOutermostGuardEnds) {
    // The use count tells whether the old window still exists: one use is held here and one by the
    // copy inside the handler, which the window's data set owns. Two means alive, one means
    // destroyed.
    const auto witness = std::make_shared<int>();
    first.OchiRadacina()->FcdsSetFer = std::make_unique<TKSClientDataSet>();
    first.OchiRadacina()->FcdsSetFer->BeforePost = [witness](TDataSet&) {}; // dies with the window
    {
        const TPastreazaPozitiile outer(order.get());
        {
            const TPastreazaPozitiile inner(order.get());
            // A new width puts another window at position 1 instead of resizing this one, so the
            // old object keeps its 1000 while the order already has 1100.
            order->SetTotalWidthFerUsaPoz(1, 1100);
        }
        EXPECT_EQ(witness.use_count(), 2);
        EXPECT_EQ(first.TotalWidth(), 1000);
    }
    // With the outer guard gone the old window is destroyed, so "first" must not be used from here
    // on. The sizes are therefore asked for by position. Position 2 is a panel and has no window
    // width, which gives -1.
    EXPECT_EQ(witness.use_count(), 1);
    EXPECT_EQ(std::pair(order->TotalWidthFerUsaPoz(1), order->TotalHeightFerUsaPoz(1)), std::pair(1100.0, 1400.0));
    EXPECT_EQ(order->TotalWidthFerUsaPoz(2), -1);
}

TEST_F(Positions, TheNumbersEndBeforeThoseOfPanelMembers) {
    const auto add = [&] { return order->AdaugaPanou(1, u"Sigma 60"_s, u"Standard"_s, {}, {}, {}, {}); };
    // AdaugaPanou returns the new position's number, so the condition does all the work. Starting
    // from three positions, it adds 996 panels. Number 1000 is ruled out because codes from 1000
    // up mean position 1 and its members.
    while (add() < 999) {
    }
    EXPECT_THROW(add(), EMesajUtilizator);
    EXPECT_EQ(order->NrPozitii(), 999);
}

TEST_F(Positions, EachWriterMarksWhatItAffects) {
    struct TCase {
        std::function<void()> Write;
        bool Order, Positions, Consumption, Again; // what it marks; whether the same value marks again
    };
    // All rows work on the same order, one after the other, so their sequence matters. Markups are
    // a change when first written as "A\nB", but the same text with "\r\n" in the next row marks
    // nothing, because line ends are not compared.
    const TCase cases[] = {
        {[&] { order->SetTVA_Oferta(0); }, true, false, false, false},
        {[&] { order->Set_CuloarePlcObs(u"A"_s, order->CuloarePlc()); }, true, true, false, true},
        {[&] { order->SetCuloarePlc(u"A"_s); }, true, false, false, true},
        {[&] { order->SetIntroducere(u"A"_s); }, true, true, false, true},
        {[&] { order->SetCodInternComanda(u"A"_s); }, true, true, false, false},
        {[&] { order->SetDiscount(3); }, true, false, true, false},
        {[&] { order->SetAdausuri(u"A\nB"_s); }, true, false, true, false},
        {[&] { order->SetAdausuri(u"A\r\nB"_s); }, false, false, false, false},
        {[&] { order->SetClasaVant(3); }, true, true, true, false},
        {[&] { order->SetTipGarnituriUsa(u"TPE"_s); }, true, true, true, true},
        {[&] { order->ReseteazaTipImbColtLaToateFerestrele(); }, false, false, false, false},
    };
    // The first row writes 0, which counts as a change only because the order starts with 19.
    EXPECT_EQ(order->TVA(), 19);
    for (const TCase& c : cases) {
        SCOPED_TRACE(&c - cases);
        Settle();
        c.Write();
        // The window "last" stands for all positions here.
        EXPECT_EQ(std::tuple(order->FswModificat, last.swModificat(), last.swReConsum()),
                  std::tuple(c.Order, c.Positions, c.Consumption));
        // The second round writes the value that is already there. Some writers mark the order
        // even so, which the last column records.
        Settle();
        c.Write();
        EXPECT_EQ(order->swModificat(), c.Again);
    }
    EXPECT_EQ(order->TVA(), 0);
    // The two values are joined: the first is still EPDM, and only the second took the TPE written
    // above.
    EXPECT_EQ(order->TipGarnituriFer() + order->TipGarnituriUsa(), u"EPDMTPE"_s);
}

TEST_F(Positions, AnOrderNoticesTheLossOfItsLastAccessory) {
    // The last accessory can go through its own list or through the order. Both ways must mark the
    // order and remove the consumption rows of its accessories. Each round adds a new accessory
    // and row, so the second starts like the first.
    const std::function<void()> losses[] = {[&] { order->FAccesorii->Delete(0); },
                                            [&] { order->StergeObiect(PozitieAccesoriiComanda); }};
    for (const auto& lose : losses) {
        AddAccessory(*order->FAccesorii);
        AddRow(*order->FConsum, {{u"Pozitie"_s, PozitieAccesoriiComanda}, {u"Cod_Mag"_s, u"CHE"_s}});
        Settle();
        lose();
        EXPECT_TRUE(order->swModificat() && order->swReConsum() && order->FAccesorii->Count() == 0);
        EXPECT_TRUE(order->FConsum->IsEmpty());
    }
}

TEST_F(Positions, ChoicesOfTheOrderReachThem) {
    // The window of another series gets its own markups from the set, here with the factor 1.2,
    // while the order takes the 110%. The first window's own "X=1" is cleared, so it follows the
    // order again.
    last.FSerieProfile = u"Sigma 70"_s;
    first.SetAdausuri(u"X=1"_s);
    order->FDenSetAdausuri = u"Standard"_s;
    order->PreiaAdausuriGeneraleOriginale();
    EXPECT_TRUE(first.Adausuri().isEmpty() && order->Adausuri().contains(u"110%"_s) &&
                last.Adausuri().contains(u"* 1.2"_s));
    EXPECT_FALSE(order->ToateElementeleFolosescSauAuAdausurileComenzii() || order->ToateElementelePeSeriaComenzii());
    order->FDenSetAdausuri = u"Lipsa"_s;
    order->PreiaAdausuriGeneraleOriginale();
    EXPECT_TRUE(order->Adausuri().contains(u"110%"_s)) << "a set that is gone takes no markups away";

    order->SeteazaScurgere(u"??"_s, u"Jos"_s);
    EXPECT_EQ(order->FCodTipScurgere + panel.FereastraUsa(1)->FCodTipScurgere, u"SJSJ"_s);

    TTermopan other;
    other.Denumire = u"24 Mat"_s;
    EXPECT_EQ(order->TermopanDiferitDeAlComenzii(), std::nullopt);
    order->SchimbaTermopan(other, {}, false);
    // The old glass is still in use somewhere below the order, and its name is what comes back.
    EXPECT_EQ(order->TermopanDiferitDeAlComenzii(), u"24 Clar"_s);

    order->StergePreturi();
    // Prices are not just removed: explicit zeros are written, down to the members of panels.
    EXPECT_EQ(panel.FereastraUsa(0)->Adausuri(), u"PretTamplarie=0\r\nPretMontaj=0"_s);
}

TEST_F(Positions, ADeletedOneTakesItsConsumptionAlong) {
    for (const auto& [position, article] : {std::pair(1, u"A"_s), {2, u"B"_s}, {3, u"C"_s}})
        for (TDataSet* rows : {order->FConsum.get(), order->FConsumElement.get()})
            AddRow(*rows, {{u"Pozitie"_s, position}, {u"Cod_Mag"_s, article}});
    order->StergeObiect(1);
    // The rows of position 1 are gone from both tables, and the others moved up with their
    // positions: B from 2 to 1 and C from 3 to 2.
    for (TDataSet* rows : {order->FConsum.get(), order->FConsumElement.get()})
        EXPECT_EQ(Column(*rows, u"Pozitie"_s) + u' ' + Column(*rows, u"Cod_Mag"_s), u"1 2 B C"_s);
}

using Upkeep = TOrderFixture;

// The frame's longest bar is 6.5 m, its second one.
TEST_F(Upkeep, OnlyChangedFramesLongerThanTheLongestBarAreSplit) {
    // 6400 fits on one bar and keeps 4 sides. 6600 needs two pieces at top and bottom, which makes
    // 6 sides. 13100 is more than two bars of 6500, so three pieces each make 8. The last window
    // is also 6600 wide but is marked as unchanged below, so it stays whole.
    for (double width : {6400, 6600, 13100, 6600}) AddFixedWindow(*order, width, 1000);
    order->FerestreUsi(3)->SetswReConsum(false);
    order->ImparteProfileTocDacaSuntMaiLungiDecatBara();
    std::vector<int> sides;
    for (const TFereastraUsa* window : order->ListaDoarFerUsi()) sides.push_back(window->FFormaNereg->NrLaturi());
    EXPECT_EQ(sides, (std::vector{4, 6, 8, 4}));
    EXPECT_NEAR(order->FerestreUsi(1)->FFormaNereg->LaturaSus()->Length(), 3300, 0.01);
}

// The arch, a half circle, is 3770 long: two pieces of 1885, each with 2.1 for the weld at either end.
TEST(LongArches, AreSplitWithTheirExtensionIntoPiecesThatStay) {
    // The settings are changed here, so the test has an engine of its own and leaves the shared
    // one as it was.
    const TTestEngine engine;
    TSetariNV& settings = *engine->SetariNV();
    settings.Write_ImparteTocCurbatMaiLungDecat(u"Sigma 60"_s, true);
    settings.Write_ImparteTocCurbatMaiLungDecat_Lungime(u"Sigma 60"_s, 2200);
    // The limit is 2200. With 150 a piece needs 1885 + 4.2 + 300 = 2189.2 and two are enough. With
    // 160 it needs 2209.2, so the arch goes into three. With 1100 the allowances alone use up
    // 2200, no number of pieces would fit, and the arch stays whole.
    const struct {
        int Allowance, Pieces; // the allowance is added at both ends of every piece
    } cases[] = {{0, 2}, {150, 2}, {160, 3}, {1100, 1}};
    for (const auto& [allowance, pieces] : cases) {
        SCOPED_TRACE(allowance);
        settings.SetariDiverse_edtAdausLaBolte = allowance;
        const auto order = NewOrder(*engine);
        TFereastraUsa& window = AddArchedWindow(*order, 2400, 2400, 1200);
        TProprietatiObiect& position = engine->Proprietati()->PropObj();
        position.SetObj(&window);
        ASSERT_TRUE(position.SetProfilAdausToc(u"A60"_s, {}, window.FFormaNereg->LaturaSus()->NrLatura(), 1));
        // The second round must find the pieces of the first and leave them alone. The mark is set
        // again each time, because an unchanged window would be skipped anyway.
        for (int save = 0; save < 2; ++save) {
            order->SetswReConsum(true);
            order->ImparteProfileTocDacaSuntMaiLungiDecatBara();
            double extension = 0;
            int arches = 0;
            for (const TLatura* side : *order->FerestreUsi(0)->FFormaNereg)
                if (side->AreBolta()) {
                    ++arches;
                    ASSERT_EQ(side->FProfileSupLatura->Count(), 1);
                    extension += side->FProfileSupLatura->LungPr(1);
                }
            EXPECT_EQ(arches, pieces) << save;
            // The extension follows a radius of 1230, 30 outside the arch's 1200. Its pieces must
            // add up to that half circle however many there are.
            EXPECT_NEAR(extension, std::numbers::pi * 1230, 0.1);
        }
    }
}

TEST_F(Upkeep, AnOldMitreStaysOnlyBetweenTwoSidesWithProfiles) {
    TProfileSup4Laturi& old = *AddFixedWindow(*order).FProfileSupOLD;
    TProfilSup extension{{}, true, false};
    extension.C_Total = 30;
    // Only the top and the left side get a profile. The corners at top right and bottom left then
    // have one such side and change to ips1Complet. Top left, with two, and bottom right, with
    // none, keep their value.
    old.FSus.FProfile = old.FSt.FProfile = {extension};
    old.FImbSusSt = old.FImbSusDr = old.FImbJosSt = old.FImbJosDr = ips12Complet;
    order->AjusteazaProfileAdausTocNV10_0_19();
    EXPECT_EQ(std::tuple(old.FImbSusSt, old.FImbSusDr, old.FImbJosSt, old.FImbJosDr),
              std::tuple(ips12Complet, ips1Complet, ips1Complet, ips12Complet));
}

} // namespace
