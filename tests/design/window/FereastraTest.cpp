// A window's registers through every change of its tree, its selection, equalising, its lists, and the conversion of
// a rectangular one.
#include "FereastraDeTest.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Sortare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/editing/changes/SchimbareInFormaNereg.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FormaCercevea.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/SelectieAccesorii.h"
#include "tests/design/support/ShapedWindow.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

using Fereastra = TCuComanda;
using TNumere = std::vector<int>;

// ---- Composition ----

TEST_F(Fereastra, RegistreleUrmeazaArboreleSiNumereleNuSeRefolosesc) {
    // Opening numbers follow creation: the sash in 1 brings opening 2, and the two halves made
    // after it get 3 and 4, although 2 is gone by then.
    TFereastraUsa& f = Dreptunghiulara(1000, 1200);
    EXPECT_EQ(PuneCercevea(f, 1), 2);
    ASSERT_EQ(Numere(f.FOchiuri), (TNumere{1, 2}));
    // The sash begins at the frame's inner width plus the air gap less the sash's own lip, 44 + 12
    // - 20 = 36, and is therefore 1000 - 72 = 928 wide.
    EXPECT_NEAR(f.GetRame(1)->Left(), 44 + 12 - 20, 1e-9);
    EXPECT_NEAR(f.GetRame(1)->Width(), 1000 - 2 * 36, 1e-9);
    EXPECT_EQ(Numere(f.OchiuriCuGeamSort()), TNumere{2});

    // This raw pointer refers to the opening that the next division destroys, so the window has to
    // clear it together with the registers.
    f.FOchiSprosSel1 = f.GetOchiDupaNr(2);
    Imparte(f, 1, imVERTICAL, {500, 500}); // takes the sash out
    EXPECT_EQ(Numere(f.FOchiuri), (TNumere{1, 3, 4}));
    EXPECT_EQ(f.NrTotalRame(), 1);
    EXPECT_EQ(f.FOchiSprosSel1, nullptr);
    EXPECT_EQ(Numere(f.OchiuriCuGeamSort()), (TNumere{3, 4}));

    // Sashes count in a sequence of their own: this call creates opening 5 but returns 3, as the
    // sash taken out above had used 2.
    EXPECT_EQ(PuneCercevea(f, 3), 3);
    // The walk goes down before it goes sideways, so 5, which lies in the sash of 3, comes before
    // 4. FOchiuri keeps the order of creation instead.
    EXPECT_EQ(Numere(f.OchiuriPrinParcurgereRecursiva()), (TNumere{1, 3, 5, 4}));
    f.GolesteOchiulDupaNr(1);
    EXPECT_EQ(Numere(f.FOchiuri), TNumere{1});
    // Emptying the root leaves the counter at 5, so a later opening cannot take a number that
    // something still remembers.
    EXPECT_EQ(f.FNrUltimuluiOchi, 5);
    // An index outside the registers, past the end or negative, yields null.
    EXPECT_EQ(f.GetOchiuri(1), nullptr);
    EXPECT_EQ(f.Frames(-1), nullptr);
}

TEST_F(Fereastra, CerceveauaFaraSetPotrivitEsteScoasa) {
    // At this size the sash does not stay: the call still hands out number 2, but opening 2 has
    // left the register and the root is a plain pane again.
    TFereastraUsa& f = Dreptunghiulara(5000, 5000);
    EXPECT_EQ(PuneCercevea(f, 1), 2); // the number stays used
    EXPECT_FALSE(f.AreCercevea());
    EXPECT_EQ(Numere(f.FOchiuri), TNumere{1});
}

TEST_F(Fereastra, OchiulGolitPastreazaGeamulCercevelei) {
    TFereastraUsa& f = AddTransomOverSash(*Comanda);
    TOchi& gazda = *f.GetRame(1)->FParinteOchi;
    // A glass other than the window's own, so that a host that simply fell back to the default
    // would be noticed.
    gazda.FRama->FOchi->FTermopan.Denumire = u"24 Mat"_s;
    f.SelecteazaOchi(gazda.FNrOchi);
    f.GolesteOchiulSelectat();
    EXPECT_EQ(gazda.FTermopan.Denumire, u"24 Mat"_s);
    // The root, the pane above the transom and the emptied host are left; the opening inside the
    // sash went with the sash.
    EXPECT_EQ(f.NrTotalOchiuri(), 3);
    EXPECT_FALSE(f.ToateOchiurileAuTermopanulFerestrei());
}

TEST_F(Fereastra, OchiulGolitDinTocDecaleazaGeamulCercevelei) {
    // The glass moves from sash to frame, where it has to be 4 mm thicker: 24 + 4 gives "28 Clar".
    // For "24 Mat" no such glass is found, and the name stays as it was.
    for (const auto& [dinCercevea, inToc] : {std::pair{u"24 Clar"_s, u"28 Clar"_s}, {u"24 Mat"_s, u"24 Mat"_s}}) {
        TFereastraUsa& f = AddTransomOverSash(*Comanda);
        f.FSubSerieProfile = u"Renov"_s; // 4 mm thicker in the frame; there is no "28 Mat"
        TOchi& gazda = *f.GetRame(1)->FParinteOchi;
        gazda.FRama->FOchi->FTermopan.Denumire = dinCercevea;
        f.SelecteazaOchi(gazda.FNrOchi);
        f.GolesteOchiulSelectat();
        EXPECT_EQ(gazda.FTermopan.Denumire, inToc);
    }
}

TEST_F(Fereastra, BandoulGrupatTreceSiPrinCercevea) {
    TFereastraUsa& f = AddTransomOverSash(*Comanda);
    TImpartLat bandou;
    // The line runs down x = 600 across the transom. The shared group ID is what ties the pieces
    // in the upper pane and in the sash together, for the count and for the removal below.
    bandou.Profil = f.ProfilBandou();
    bandou.DreaptaImp = EcuatieDreapta(600, 0, 600, 1000);
    bandou.IDGrupa = f.GenereazaIDGrupaBandou();
    f.ImparteOchiNeregDupaNr(1, tinDreapta, {bandou}, true);
    // The two panes are each cut in two.
    EXPECT_EQ(f.NrGeamuri(), 4);
    // Three bars in total: the transom, the piece above it and the piece in the sash. Two belong
    // to the frame with index 0, two are vertical, and one of the vertical ones stands in the
    // sash.
    EXPECT_EQ((TNumere{f.NrMontanti(), f.NrMontant(0), f.NrMontantV(-1), f.NrMontantVInCcv()}), (TNumere{3, 2, 2, 1}));

    // The call names opening 1, yet the piece inside the sash goes as well, because removal
    // follows the group. The transom and the sash remain.
    f.StergeBandouGrupatLaOchiNr(1, {bandou});
    EXPECT_EQ(f.NrGeamuri(), 2);
    EXPECT_TRUE(f.AreCercevea());
    EXPECT_EQ(f.ImpartLatGrupa(bandou.IDGrupa), nullptr);
}

TEST_F(Fereastra, BandoulFaraDistantaSeLipesteDeProfilulVecin) {
    // The two constants stand in place of a distance and push the bar against the frame. With 64
    // for the frame and 38 for half the mullion, its axis comes to 102 from the left, or to 1000 -
    // 102 = 898.
    for (const auto& [distanta, axa] :
         {std::pair{TFereastraUsa::DimLaInceput, 64 + 38}, {TFereastraUsa::DimLaSfarsit, 1000 - 64 - 38}}) {
        TFereastraUsa& f = AddFixedWindow(*Comanda, 1000, 1400);
        TImpartLat bandou;
        bandou.Profil = Model().ProfilBandou();
        bandou.Dim = distanta;
        bandou.Unghi1Impartire = 90;
        // The division measures its angle from the selected side, so the top has to be selected
        // first; 90 degrees then gives an upright bar.
        f.FFormaNereg->SetLaturaSelectata(f.FFormaNereg->LaturaSus());
        f.ImparteOchiNeregDupaNr(1, tinLaturaUnghi, {bandou});
        ASSERT_EQ(f.NrTotalOchiuri(), 3);
        EXPECT_NEAR(f.BandouriSort().at(0).Left(), axa, 1e-6);
    }
}

TEST_F(Fereastra, CerceveauaPierdeLaturaMaiScurtaDecatProfilul) {
    // A square with its top right corner cut off by a side of 28 mm, and by one of 283 mm.
    for (const auto& [tesitura, laturi] : {std::pair{20.0, 4}, {200.0, 5}}) {
        // Both contours have the same outer corners and differ only in their profiles, so the
        // outcome depends on the cut side and the profile widths alone.
        const auto contur = [&](const TProfil& profil) {
            auto forma = std::make_unique<TFormaNereg>(0, 0, 0, 0, false, nullptr, &Motor);
            for (const TKSPointD colt : {KSPointD(1000 - tesitura, 0), {1000, tesitura}, {1000, 1000}, {0, 1000}})
                forma->AdaugaLatura(colt.X, colt.Y);
            // The profiles must be set before the inner points are calculated, since the points
            // are derived from the profile widths.
            for (TLatura* latura : *forma) latura->FProfil = profil;
            forma->CalculeazaPuncteInterioare();
            return forma;
        };
        // The sash contour is the one that is altered. The cut of 20 gives a side of 28, less than
        // the profile's 76, which is dropped and leaves a true rectangle; the side of 283 stays.
        const auto cercevea = contur(Model().ProfilCcv()), ochi = contur(Model().ProfilToc());
        EXPECT_TRUE(PotrivesteFormaCercevelei(*cercevea, *ochi));
        EXPECT_EQ(cercevea->NrLaturi(), laturi);
        EXPECT_EQ(cercevea->EsteDreptunghi(), laturi == 4);
    }
}

// A corner of 1000 x 1400 is cut off at 45 degrees. The sash lies 36 inside the frame, where that side is 29.8 shorter.
// Its own profile is 76 wide: below 63 the mitres at the side's ends cross in it.
TEST_F(Fereastra, CerceveauaRamaneInTocLaOLaturaScurta) {
    // The side is the hypotenuse of the cut corner, so each leg is its length over the root of
    // two: 60 gives legs of 42.4.
    const auto sashSides = [&](double shortSide) {
        const double leg = shortSide / std::sqrt(2);
        TFereastraUsa& window =
            AddShapedWindow(*Comanda, {{0, 0}, {1000 - leg, 0}, {1000, leg}, {1000, 1400}, {0, 1400}});
        return PutSash(window, 500, 700, mdOBS).CcvSort().front()->FN()->NrLaturi();
    };
    // On the sash this side would be 60 - 29.8 = 30.2 long, too short for its mitres, and it is
    // left out.
    EXPECT_EQ(sashSides(60), 4);  // its rebate still has room in the frame's corner
    // Here 100 - 29.8 = 70.2 remain, more than 63, so the side is kept.
    EXPECT_EQ(sashSides(100), 5); // without the side it would jam
    // In between neither way works: 50.2 is too short for the mitres, and leaving the side out
    // would make the sash jam in the corner.
    EXPECT_THROW(sashSides(80), EDesignRefused);

    // Without its left side, 89 long, this one would reach 219 beyond the frame.
    for (const bool mirrored : {false, true}) {
        // The mirror image puts the short side on the right and at another place in the ring, so
        // the check cannot depend on where the side stands in the order.
        TFereastraUsa& window = mirrored ? AddShapedWindow(*Comanda, {{0, 0}, {1300, 450}, {1300, 600}, {0, 600}})
                                         : AddShapedWindow(*Comanda, {{0, 450}, {1300, 0}, {1300, 600}, {0, 600}});
        EXPECT_THROW(PutSash(window, 650, 400, mdOBS), EDesignRefused);
        // A refusal must leave the window as it was: the root is a pane again and still names its
        // glass.
        EXPECT_TRUE(window.OchiRadacina()->EOchiCuGeam());
        EXPECT_FALSE(window.OchiRadacina()->DenTermopan().isEmpty());
    }
}

// The sash lies 36 inside the frame, and its profile is 76 wide.
TEST_F(Fereastra, CerceveauaNuSeCurbeazaMaiStransDecatLatimeaEi) {
    // Two half circles make a full one: each starts at one end of the horizontal diameter and has
    // an arch as high as the radius.
    const auto rotunda = [](double raza) {
        return std::vector<TTestCorner>{{0, raza, raza, 1}, {2 * raza, raza, raza, 1}};
    };
    // The radius follows from chord and arch: the chord from (0, 100) to (100, 0) is 141.4, so
    // (70.7² + 29²) / (2 × 29) = 100.7.
    const std::vector<TTestCorner> cuColt{{0, 100, 29, 1}, {100, 0}, {900, 0}, {900, 1200}, {0, 1200}}; // radius 100.7
    // The sash's radius is the frame's less 36, and it must not fall below 76: 113 leaves 77 and
    // passes, 111 leaves 75, 70 leaves 34. The rounded corner leaves 64.7, which the message gives
    // as 64.
    for (const auto& [contur, refuz] : {std::pair(rotunda(113), QString()),
                                        {rotunda(111), u"75 mm față de minim 76 mm"_s},
                                        {rotunda(70), u"34 mm față de minim 76 mm"_s},
                                        {cuColt, u"64 mm față de minim 76 mm"_s}}) {
        // The engine and its log are shared, so a message from an earlier case could otherwise
        // satisfy the check below.
        Motor.Log.clear();
        TFereastraUsa& window = AddShapedWindow(*Comanda, contur);
        const TKSPointD mijloc{window.Width() / 2, window.Height() / 2};
        if (refuz.isEmpty())
            EXPECT_NO_THROW(PutSash(window, mijloc.X, mijloc.Y, mdOBS));
        else
            EXPECT_THROW(PutSash(window, mijloc.X, mijloc.Y, mdOBS), EDesignRefused);
        EXPECT_TRUE(Motor.Log.join(u'|').contains(refuz)) << Motor.Log.join(u'|').toStdString();
    }
}

// The bar lies a little beyond the joint of two pieces of an arch: the pane has a short end of the second piece, and the
// sash runs on over it. It lies 36 inside the frame and 10 beside the bar's axis.
TEST_F(Fereastra, CerceveauaTrecePesteCapatulScurtAlBoltei) {
    // Both signs of the offset put the bar on either side of the joint, and the two directions
    // swap the axes, so the result cannot hang on how the ring is oriented.
    for (const double raza : {450, 600})
        for (const double bara : {-70, -30, 30, 70})
            for (const bool verticala : {false, true}) {
                SCOPED_TRACE(testing::Message() << raza << ' ' << bara << ' ' << verticala);
                // Coordinates from the circle's centre: the first across the bar, the second along
                // it. The test is thus written once for upright and level bars.
                const auto punct = [&](double departe, double peAxa) {
                    return verticala ? KSPointD(raza + departe, raza + peAxa) : KSPointD(raza + peAxa, raza + departe);
                };
                // The joints of the two half circles lie on the line through the centre that runs
                // parallel to the bar, so the bar misses them by just its offset.
                const TKSPointD capat1 = punct(0, -raza), capat2 = punct(0, raza);
                TFereastraUsa& window =
                    AddShapedWindow(*Comanda, {{capat1.X, capat1.Y, raza, 1}, {capat2.X, capat2.Y, raza, 1}});
                DivideAlong(window, punct(bara, 0), punct(bara, 100));
                // Points from the bar towards the centre. The sash goes into the larger pane,
                // which holds the centre and therefore the short end of the second arch.
                const double spreMijloc = bara > 0 ? -1 : 1;
                const TKSPointD inOchi = punct(100 * spreMijloc, 0);
                ASSERT_NO_THROW(PutSash(window, inOchi.X, inOchi.Y, mdOBS));

                const TFormaNereg& ccv = *window.CcvSort().front()->FN();
                // One arch and one straight side along the bar. A third side would mean that the
                // short end had been kept as a piece of its own.
                EXPECT_EQ(ccv.NrLaturi(), 2);
                for (const TLatura* latura : ccv) {
                    // With two sides, both corners lie on the circle and on the bar's line. For
                    // radius 450 and offset 30 they are 414 from the centre and at 450 + 30 - 10 =
                    // 470 across the bar.
                    EXPECT_NEAR(DistantaPuncte(latura->P1(), {raza, raza}), raza - 36, 0.01);
                    EXPECT_NEAR(verticala ? latura->FX : latura->FY, raza + bara + 10 * spreMijloc, 0.01);
                    // The straight side is expected to report a radius of zero.
                    EXPECT_NEAR(latura->RazaCerc(), latura->AreBolta() ? raza - 36 : 0, 0.01);
                }
            }

    // An arch over jambs
    TFereastraUsa& window =
        AddShapedWindow(*Comanda, {{0, 300, 76, 1}, {500, 0, 76, 1}, {1000, 300}, {1000, 1800}, {0, 1800}});
    // The arches meet at x = 500 and the bar stands at 540, so the left pane again reaches a
    // little into the second one.
    DivideAlong(window, {540, 900}, {540, 1000});
    // Jamb, one arch, bar and bottom: the two pieces of the arch count as one side here too.
    EXPECT_EQ(PutSash(window, 300, 900, mdOBS).CcvSort().front()->FN()->NrLaturi(), 4);
}

// The side opposite the hinges lies level, and neither of its ends is the lower one.
TEST_F(Fereastra, PeOLaturaOrizontalaInaltimeaManeruluiIncepeMereuLaAcelasiCapat) {
    // The side from x = 520 to 110 is tilted by a billionth of a millimetre either way, as
    // rounding may do. A plain comparison of the two heights would switch ends, and the handle
    // height would be measured from the other one.
    for (const double rotunjire : {-1e-9, 0., 1e-9}) {
        TFereastraUsa& window =
            AddShapedWindow(*Comanda, {{1350, 385}, {1350, 770}, {520, 1540 + rotunjire}, {110, 1540}});
        EXPECT_FALSE(PutSash(window, 800, 1100, mdOBS).CcvSort().front()->ManerMasuratDeLaInceput()) << rotunjire;
    }
}

// The sash's rebate lies 12 inside the frame's. It cannot follow a step from the jambs to a wider arch, nor one in a
// jamb: there the sash lies along the narrower part.
TEST_F(Fereastra, CerceveauaNuUrmeazaOTreapta) {
    // The second and third rings have a left jamb in two pieces that meet at y = 600. In the third
    // the ring starts at this joint, so the step falls between the last side and the first.
    const std::vector<TTestCorner> arched{{0, 600, 600, 1}, {1200, 600}, {1200, 1500}, {0, 1500}},
        split{{0, 0}, {1200, 0}, {1200, 1500}, {0, 1500}, {0, 600}},
        fromTheJoint{{0, 600}, {0, 0}, {1200, 0}, {1200, 1500}, {0, 1500}};
    // A side is numbered by its starting corner, from zero: 3 and 4 are the lower and the upper
    // piece of the jamb in split, and 0 is the arch or the upper piece in the other two.
    for (const auto& [corners, side] : {std::pair(arched, 0), {split, 3}, {split, 4}, {fromTheJoint, 0}})
        for (const auto& [wider, fits] : {std::pair(10, true), {14, false}}) {
            SCOPED_TRACE(side * 100 + wider);
            TFereastraUsa& window = AddShapedWindow(*Comanda, corners);
            TProfil& profile = window.FFormaNereg->LaturaDupaNr(side)->FProfil;
            // The three lines move together, so the piece gets wider but its rebate keeps its
            // form.
            for (double* line : {&profile.C_Total, &profile.C_Int, &profile.C_Geam}) *line += wider;
            // The profile was changed behind the window's back; the opening's shape has to be
            // rebuilt before a sash is fitted into it.
            window.OchiRadacina()->Reface_FormaNCote();
            if (!fits) {
                EXPECT_THROW(PutSash(window, 600, 900, mdOBS), EDesignRefused);
                continue;
            }
            ASSERT_NO_THROW(PutSash(window, 600, 900, mdOBS));
            EXPECT_EQ(window.CcvSort().front()->FN()->NrLaturi(), 4);
            // The smaller distance to the left or the right edge serves both jambs, and also the
            // corners of top and bottom. It stays 36 although one piece is 10 wider.
            for (const TLatura* latura : *window.CcvSort().front()->FN())
                EXPECT_NEAR(std::min(latura->FX, 1200 - latura->FX), 36, 0.01); // 44 + 12 - 20
        }
}

TEST_F(Fereastra, ToateLaturileCerceveleiAuLuftulFix) {
    TKSClientDataSet& settings = *Motor.VarDefO()->loc_cdsSetSeriiPr_LuftSup;
    AddTransomOverSash(*Comanda); // opens them
    // setGap edits the current row, so the cursor has to stand on this series before its first
    // call.
    ASSERT_TRUE(settings.Locate(u"SerieProfile;SubSerie"_s, {u"Sigma 60"_s, u"Standard"_s}));
    const auto setGap = [&](double gap) {
        settings.Edit();
        settings.FieldByName(u"LuftAuto_LuftFixSuplimentar"_s).SetAsFloat(gap);
        settings.Post();
    };
    setGap(2);
    // A pointed top gives five sides, two of them sloping, which an assignment to just left,
    // right, top and bottom would miss.
    TFereastraUsa& window = AddShapedWindow(*Comanda, {{0, 300}, {600, 0}, {1200, 300}, {1200, 1500}, {0, 1500}});
    for (const TLatura* side : *PutSash(window, 600, 900, mdOBS).CcvSort().front()->FN())
        EXPECT_EQ(side->FProfil.C_LuftSupCcv, 2) << side->NrLatura();
    // The table belongs to the shared engine; a gap left at 2 would shift the sashes of later
    // tests.
    setGap(0);
}

// ---- Numbers and look-ups ----

TEST_F(Fereastra, UmpluturileSeNumaraPeRanduriDarInVersiunea12DupaCreare) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1200, 1400);
    Divide(f, 600, 700, false, 400);
    Divide(f, 600, 200, true); // the upper two are made last
    TOchi *susSt = &OpeningAt(f, 300, 200), *susDr = &OpeningAt(f, 900, 200), *jos = &OpeningAt(f, 600, 900);
    // Rows are read from the top and from left to right, whatever the order of creation.
    EXPECT_EQ((TNumere{f.NrUmplutura(susSt), f.NrUmplutura(susDr), f.NrUmplutura(jos)}), (TNumere{1, 2, 3}));
    // The older numbering goes by creation: the lower pane has existed since the first division,
    // the upper two came with the second.
    EXPECT_EQ(f.NrUmpluturaV12(jos), 1);
    // The root is divided and so holds no filling, which gives -1.
    EXPECT_EQ(f.NrUmplutura(f.OchiRadacina()), -1);
    EXPECT_EQ(f.OchiDupaNrUmplutura(2), susDr);

    const int traversa = jos->PProfilSus()->IDUnicProfil;
    EXPECT_NEAR(f.LungimeAxBandouDupaID(traversa), 1200, 1e-6);
    // The opening above the transom counts together with the two panes it was divided into. The
    // single look-up below returns the opening that encloses them.
    EXPECT_EQ(f.OchiuriSusBandou(traversa).size(), 3u);
    EXPECT_EQ(f.OchiSusBandou(traversa), susSt->FParinteOchi);
    EXPECT_EQ(f.OchiJosBandou(traversa), jos);
    // An ID that belongs to no bar yields null.
    EXPECT_EQ(f.OchiJosBandou(987654), nullptr);

    const auto pozitii = f.GetMullionPositions(f.FFormaNereg->LaturaSt(), {plpBandou}, false);
    ASSERT_EQ(pozitii.size(), 1u);
    EXPECT_NEAR(pozitii[0], 1400 - 400, 1e-6); // the left side runs upwards
    // The kinds asked for act as a filter: the transom is a mullion, so a search for false
    // mullions finds nothing.
    EXPECT_TRUE(f.GetMullionPositions(f.FFormaNereg->LaturaSt(), {plpStulp}, false).empty());
}

TEST(Sortare, SeIncheieOriceArRaspundeComparatia) {
    TNumere numere{3, 1, 2, 5, 4};
    int comparatii = 0;
    // This comparison contradicts itself, as it says "greater" whichever way round it is asked.
    // The sort must still end, in fewer than 5 × 5 steps for five numbers.
    SorteazaTolerant(numere, [&](int, int) { return ++comparatii; });
    EXPECT_LT(comparatii, 25);
    SorteazaTolerant(numere, [](int a, int b) { return a - b; });
    EXPECT_EQ(numere, (TNumere{1, 2, 3, 4, 5}));
}

TEST_F(Fereastra, DouaCanaturiPeStulp) {
    TFereastraUsa& f = AddTwoLeaves(*Comanda);
    // One of the two leaves is active, and the false mullion between them is not counted among the
    // mullions.
    EXPECT_EQ((TNumere{f.NrCercevele(), f.NrCerceveleActive(), f.NrStulp(), f.NrMontanti()}), (TNumere{2, 1, 1, 0}));
    EXPECT_EQ((QStringList{f.CodToc(), f.CodCercevea(), f.CodStulp(), f.CodBandou(), f.Fero_Desc(false)}),
              (QStringList{u"T60"_s, u"C60"_s, u"V60"_s, {}, u"OBS, OD"_s}));
    EXPECT_EQ(f.OpeningTypeList(f.PProfilToc()->IDUnicProfil), u"OBS,OD"_s);
    // The clear width loses both jambs, 1400 - 128 = 1272. With the active leaf alone it is half
    // the window less one jamb and the false mullion's 30, 606.
    EXPECT_NEAR(f.LatimeGolTrecere(), 1400 - 2 * 64, 1e-6);
    EXPECT_NEAR(f.LatimeGolTrecereActiv(), 700 - 64 - 30, 1e-6);
    // The openings are measured to the full 1.4 x 1.4 m of the window, so frame and false mullion
    // are included.
    EXPECT_NEAR(f.SuprafataOchiuriCuCerceveaFerMP(), 1.96, 1e-9);
    EXPECT_EQ(f.SuprafataOchiuriCuCerceveaUsaMP(), 0);

    ASSERT_TRUE(f.SelecteazaOchiCuCercevea(300, 700));
    EXPECT_EQ(f.FOchiuriSel, TNumere{f.OchiuriCuCcvSort()[1]->FNrOchi});
}

TEST_F(Fereastra, DeschidereaInAfaraInverseazaToculDupaRegulaAleasa) {
    TFereastraUsa& f = AddTransomOverSash(*Comanda);
    EXPECT_FALSE(f.EsteCuDeshidereExt() || f.ProfileInversateIntExt());
    // Index 0 is the frame and 1 the sash. Turning the sash outwards is enough to invert the
    // profiles under the rule that applies at first.
    f.GetRame(1)->FParinteOchi->SeteazaSimplu_DeschidereInterior(false);
    EXPECT_TRUE(f.EsteCuDeshidereExt() && f.ProfileInversateIntExt());
    EXPECT_FALSE(f.EsteUsaCuDeshidereExt());
    // This rule also looks at the other openings; the pane over the transom is fixed, so the same
    // window is no longer inverted.
    f.SetTipInversareTocIntExt(ttbDescExtInTocSiNuAreOchiFixNiciDescIntInToc); // its fixed glass forbids it
    EXPECT_FALSE(f.ProfileInversateIntExt());
}

TEST_F(Fereastra, GeamulImplicitSeSchimbaDoarCandElEsteCelInlocuit) {
    TFereastraUsa& f = AddTransomOverSash(*Comanda);
    f.OchiDupaNrUmplutura(1)->FTermopan.Denumire = u"24 Mat"_s;
    TTermopan panou = f.FTermopanImplicit;
    panou.Denumire = u"24 Panou"_s;
    // The second argument names the glass to be replaced. Just the pane with "24 Mat" changes, and
    // the default stays, because it is "24 Clar".
    f.SchimbaTermopan(panou, u"24 Mat"_s);
    EXPECT_EQ(std::pair(f.ListaDenTermopan(), f.DenTermopanImplicit()),
              std::pair(u"24 Panou\r\n24 Clar"_s, u"24 Clar"_s));
    // Now the default itself is the glass replaced and follows. Both panes have the same glass,
    // and the list names it once.
    f.SchimbaTermopan(panou, u"24 Clar"_s);
    EXPECT_EQ(std::pair(f.ListaDenTermopan(), f.DenTermopanImplicit()), std::pair(u"24 Panou"_s, u"24 Panou"_s));
}

TEST_F(Fereastra, GeamulToculuiEsteDecalatDupaSubSerie) {
    TFereastraUsa& f = AddFixedWindow(*Comanda);
    EXPECT_EQ(f.TermopanImplicitDecalatPtToc().Denumire, u"24 Clar"_s);
    f.FSubSerieProfile = u"Renov"_s; // 4 mm thicker
    EXPECT_EQ(f.TermopanImplicitDecalatPtToc().Denumire, u"28 Clar"_s);
    EXPECT_EQ(f.TermopanImplicitDecalatPtToc(u"24 Mat"_s).Denumire, u"24 Mat"_s); // there is no "28 Mat"
}

TEST_F(Fereastra, ListeleDeOteluriSiDeFeronerie) {
    TFereastraUsa& f = AddTransomOverSash(*Comanda, 1000, 1400);
    EXPECT_EQ((QStringList{f.CodDenOtelToc().Cod, f.CodDenOtelToc().Den, f.CodDenOtelBandou().Cod}),
              (QStringList{u"R61"_s, u"Armatura 1,5"_s, u"R61"_s}));
    EXPECT_EQ(f.CreazaLista_CodDenCant_BalamaleUsa().Cod.Count(), 0); // a window's hinges are no door hinges
    EXPECT_EQ(Dreptunghiulara(1000, 1000).CodDenOtelToc().Cod, QString());

    TFereastraUsa& usa = AddDoor(*Comanda);
    const TListeCodDenCant balamale = usa.CreazaLista_CodDenCant_BalamaleUsa();
    EXPECT_EQ(balamale.Cod.ToQStringList() + balamale.Den.ToQStringList() + balamale.Cant.ToQStringList(),
              (QStringList{u"BUS"_s, u"Balama usa"_s, u"3"_s}));
    // The steel code of the sash, the handle and its height come from the door's own sash and
    // hardware.
    EXPECT_EQ((QStringList{usa.CodDenOtelCercevea().Cod, usa.DenumireManer(), usa.CoteManerFalt()}),
              (QStringList{u"R62"_s, u"Maner alb"_s, u"1050"_s}));
    EXPECT_TRUE(usa.AreFeronerieCuBroasca());
    EXPECT_FALSE(f.AreFeronerieCuBroasca());
}

TEST_F(Fereastra, CuloareaFeronerieiSeSchimbaPesteTotSauDeloc) {
    // A pointer, because the helpers return the window to go on with, and the lambda below has to
    // read that one.
    TFereastraUsa* f = &AddFixedWindow(*Comanda, 1600, 1200);
    Divide(*f, 800, 600, true);
    f = &PutSash(PutSash(*f, 400, 600, mdOBS), 1200, 600, mdOBD);
    // Default, both sashes and the handle are compared together, so a colour that reached a part
    // of them shows up.
    const auto culori = [&] {
        return QStringList{f->CuloareFeronerieImplicita(), f->GetRame(1)->FParinteOchi->FCuloareFeronerieAleasa,
                           f->GetRame(2)->FParinteOchi->FCuloareFeronerieAleasa, f->DenumireManer()};
    };
    const QStringList maro{u"Maro"_s, u"Maro"_s, u"Maro"_s, u"Maner maro"_s};
    f->SetCuloareFeronerieImplicita_IntrodSetSef(u"Maro"_s);
    EXPECT_EQ(culori(), maro);

    f->GetRame(2)->FParinteOchi->FFeronerie[3] = u"Lipsa"_s; // the first sash takes the colour, the second fails
    f->SetCuloareFeronerieImplicita_IntrodSetSef(u"Alb"_s);
    // The first sash has to be turned back from "Alb" as well, and the default must not run ahead
    // of the sashes.
    EXPECT_EQ(culori(), maro);
}

// ---- Selection ----

TEST_F(Fereastra, PunctulAlegeBandoulSauOchiul) {
    TFereastraUsa& f = Dreptunghiulara(1000, 1000);
    Imparte(f, 1, imVERTICAL, {400, 600});
    // The axis of the bar belongs to neither side: at exactly 400 no opening is found.
    EXPECT_EQ((TNumere{f.NrOchiLaPunct(399, 500), f.NrOchiLaPunct(400, 500), f.NrOchiLaPunct(401, 500)}),
              (TNumere{2, -1, 3}));
    {
        // Set up before the view is changed, so that the shared setting returns to the inside view
        // on every way out of the block.
        const auto dinInterior = qScopeGuard([&] { f.FVarDefO->SetTipVedereIntExt(wsFromInside); });
        f.FVarDefO->SetTipVedereIntExt(wsFromOutside);
        // Seen from outside, left and right are swapped: 601 stands for 1000 - 601 = 399, which
        // lies in opening 2.
        EXPECT_EQ(f.NrOchiLaPunct(601, 500), 2);
    }
    // The bar reaches 38 to either side of its axis, and the limit itself is outside: 438 misses,
    // 437 hits.
    EXPECT_FALSE(f.VerificaBandouApropiat(400 + 38, 500, true));
    // With both kinds allowed the bar wins over the opening beneath it, so no opening is selected
    // afterwards.
    ASSERT_TRUE(f.Selecteaza(400 + 37, 500, {tsOchiuri, tsBandouri}));
    EXPECT_EQ(f.OchiSel(), -1);
    EXPECT_EQ(f.OchiStBandouSelectat(), f.GetOchiDupaNr(2));
    EXPECT_TRUE(f.SeteazaPozitieBandouSelectat(550, 0));
    // The axis moves from 400 to 550, which leaves 1000 - 550 to the right-hand opening.
    EXPECT_NEAR(f.GetOchiDupaNr(3)->FWidth, 450, 1e-9);

    // This destroys the openings on both sides of the selected bar, so the selection must stop
    // counting as valid.
    f.GolesteOchiulDupaNr(1);
    EXPECT_FALSE(f.BandouSelectatValid());
}

// ---- Equalising ----

TEST_F(Fereastra, DreptunghiularaSeEgalizeazaLaAxSiLaGeam) {
    TFereastraUsa& f = Dreptunghiulara(1500, 1000);
    Imparte(f, 1, imVERTICAL, {300, 500, 700});
    // The first opening is selected by number, the other two are added by a point. The bars stand
    // at 300 and 800, so x = 500 hits opening 3 and x = 1200 hits 4.
    f.SelecteazaOchi(2);
    EXPECT_TRUE(f.SelecteazaOchiuriPtEgalizare(500, 500, false));
    EXPECT_TRUE(f.SelecteazaOchiuriPtEgalizare(1200, 500, false));
    // A rectangular window is changed in place and returned itself.
    EXPECT_EQ(f.EgalizeazaOchiurileSelectateDupaAx(nullptr), &f);
    for (const int nr : {2, 3, 4}) EXPECT_NEAR(f.GetOchiDupaNr(nr)->FWidth, 500, 1e-6);

    f.EgalizeazaToateOchiurile(ppVERTICAL, nullptr);
    // Equal glass instead of equal axes: 1500 less 48 at each end and 22 on both sides of the two
    // bars leaves 1316, or 438.7 a pane. The outer openings thus end up wider than the middle one.
    for (const int nr : {2, 3, 4}) EXPECT_NEAR(f.GetOchiDupaNr(nr)->GlassWidth(), (1500 - 2 * 48 - 4 * 22) / 3.0, 1);
}

TEST_F(Fereastra, NeregulataEgalizataIiIaLoculInComanda) {
    TFereastraUsa* f = &AddFixedWindow(*Comanda, 1500, 1000);
    Divide(*f, 700, 500, true, 400);
    f->SetEgalizareToateOriz(true);
    // Equalising may put another window in the order's place, so the returned pointer has to
    // replace the old one.
    f = f->EgalizeazaToateOchiurileDacaSaBifat(nullptr);
    ASSERT_EQ(f, Comanda->FereastraUsaDupaPozitie(1));
    EXPECT_NEAR(OpeningAt(*f, 100, 500).FWidth, 750, 0.1);
    EXPECT_EQ(f->EgalizeazaToateOchiurile(ppVERTICAL, nullptr), f); // nothing left to do

    // The tick set above still holds, so the new width is shared out again: 1800 / 2 = 900. The
    // window is fetched from the order, as f may no longer be the one standing there.
    f->SetTotalWidth(1800);
    EXPECT_NEAR(OpeningAt(*Comanda->FereastraUsaDupaPozitie(1), 100, 500).FWidth, 900, 0.1);
}

// The mullion of the lower row stands in the middle of it.
TEST_F(Fereastra, RanduriImpartiteLaMijlocSeEgalizeaza) {
    TFereastraUsa* f = &AddFixedWindow(*Comanda, 1500, 1500);
    // The rows are 500 and 1000 high, and both are then divided in the middle. The bar in the
    // lower row has to move along when the transom goes to 750.
    Divide(*f, 700, 700, false, 500);
    Divide(*f, 700, 200, true);
    Divide(*f, 700, 900, true);
    f = f->EgalizeazaToateOchiurile(ppORIZONTAL, nullptr);
    for (const double y : {100, 1400})
        for (const double x : {100, 1400}) EXPECT_NEAR(OpeningAt(*f, x, y).FHeight, 750, 0.1);
}

TEST_F(Fereastra, ColoanaCuCerceveaPrimesteGeamuriLaFelDeInalte) {
    // The upper glass sits in the frame and the lower one in a sash that takes up height, so equal
    // glass means unequal openings. The total height must not change.
    TFereastraUsa& f = *AddTransomOverSash(*Comanda).EgalizeazaToateOchiurile(ppORIZONTAL, nullptr);
    ASSERT_TRUE(f.AreCercevea());
    EXPECT_NEAR(f.OchiDupaNrUmplutura(1)->GlassHeight(), f.OchiDupaNrUmplutura(2)->GlassHeight(), 0.2);
    EXPECT_NEAR(f.TotalHeight(), 1400, 1e-6);
}

// ---- Sides ----

TEST_F(Fereastra, OtelulAjungeDoarPeLaturaAleasa) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1200, 1000);
    // The point lies 30 outside the 1200 wide window, and the nearest side, the right one, is
    // taken.
    const int dreapta = f.IntoarceLaturaAdausTocSelectata(1230, 500);
    ASSERT_EQ(dreapta, f.FFormaNereg->LaturaDr()->NrLatura());
    f.SeteazaCodOtelTocLatura(dreapta, u"R62"_s, u"Armatura 2"_s, {}, true);
    EXPECT_EQ(f.Toc()->PProfilDr()->CodOtel, u"R62"_s);
    EXPECT_NE(f.Toc()->PProfilSus()->CodOtel, u"R62"_s);

    TFereastraUsa& veche = Dreptunghiulara(1200, 1000);
    Imparte(veche, 1, imVERTICAL, {600, 600});
    // Side 1 is the right one here too. A rectangular window keeps profiles in its openings, so
    // the code must reach opening 3, at the frame, but not the right side of 2, which is the
    // mullion.
    veche.SeteazaCodOtelTocLatura(1, u"R62"_s, u"Armatura 2"_s, {}, true);
    EXPECT_EQ(veche.GetOchiDupaNr(3)->FProfilDr.CodOtel, u"R62"_s);
    EXPECT_NE(veche.GetOchiDupaNr(2)->FProfilDr.CodOtel, u"R62"_s);
}

TEST_F(Fereastra, BoltaMutaConturulInOrigineDarPragulORefuza) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1000, 1400);
    // The arch rises 150 above the old top edge, so the contour is moved down to begin at zero
    // again and the height becomes 1400 + 150.
    f.AplicaBoltaPeLatura(f.FFormaNereg->LaturaSus(), 150);
    EXPECT_NEAR(f.TotalHeight(), 1550, 1e-6);
    EXPECT_NEAR(f.FFormaNereg->Top(), 0, 1e-6);
    EXPECT_EQ(f.NrProfileCurbate(), 1);

    TFereastraUsa& usa = AddFixedWindow(*Comanda);
    usa.Toc()->PProfilJos()->Cod = u"P60"_s;
    // The type name makes this side a threshold; LaturaPrag below finds it by that, and the arch
    // is refused with a message.
    usa.Toc()->PProfilJos()->TipProfil = u"Prag"_s;
    usa.AplicaBoltaPeLatura(usa.FFormaNereg->LaturaPrag(), 100);
    EXPECT_FALSE(usa.AreBolte());
    EXPECT_TRUE(Motor.Log.contains(u"Pragul nu poate fi curbat!"_s));
    EXPECT_EQ(std::pair(usa.CodToc(), usa.CodPrag()), std::pair(u"T60"_s, u"P60"_s));
}

TEST_F(Fereastra, ProfileleVechiDePeOSinguraLaturaSuntMutateFaraMarcaj) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1000, 1400);
    TProfilSup adaus;
    adaus.Cod = u"A60"_s;
    adaus.C_Total = 30;
    adaus.swVizibil = true;
    f.FProfileSupOLD->FSus.FProfile.push_back(adaus);
    // The flags are cleared first, as the conversion must not set them: the window merely changes
    // its storage and would otherwise count as edited.
    f.Stocat().FswModificat = f.Stocat().FswReConsum = false;
    f.ConvertesteProfileSupVechi();
    EXPECT_EQ(f.CreazaLista_CodPrSup(), TStringList{u"A60"_s});
    EXPECT_EQ(f.FProfileSupOLD->FSus.Count(), 0);
    // The visible extension adds its 30 to the height.
    EXPECT_NEAR(f.TotalHeight(), 1430, 1e-6);
    EXPECT_FALSE(f.swModificat() || f.swReConsum());
}

TEST_F(Fereastra, ProfileleVechiSeSuprapunDupaImbinareaColtului) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1000, 1400);
    TProfilSup adaus;
    adaus.C_Total = 30;
    f.FProfileSupOLD->FSus.FProfile = {adaus};
    f.FProfileSupOLD->FSt.FProfile = {adaus, adaus};
    // How many profiles an extension runs over is taken from the neighbour's list: the left side
    // has two, so the top one gets 2 there, and those on the left get 0 in return.
    f.FProfileSupOLD->FImbSusSt = ips2Complet; // the top list runs over the left one
    f.ConvertesteProfileSupVechi();
    EXPECT_EQ(f.FFormaNereg->LaturaSus()->FProfileSupLatura->GetProfile(1)->FSuprSt, 2);
    EXPECT_EQ(f.FFormaNereg->LaturaSt()->FProfileSupLatura->GetProfile(1)->FSuprDr, 0);
}

TEST_F(Fereastra, LoculCotelorCresteCuFontul) {
    TFereastraUsa& f = AddFixedWindow(*Comanda);
    const int vedere = f.FVarDefO->swDeseneazaTextVedereIntExt() ? 6 : 0;
    for (const bool inghesuite : {false, true}) {
        // The report settings are shared, and each pass puts its change back.
        const QScopedValueRollback setare(f.FDefRapoarte->swInghesuieCotele, inghesuite);
        EXPECT_EQ(std::pair(f.CoteWidthMM(nullptr), f.CoteHeightMM(nullptr)),
                  std::pair(inghesuite ? 9 : 22, 9 + vedere));
    }
    TVCLCanvasEml suprafata(*Motor.VarNV()->FKSGraphicsGlobal, QSize(100, 100), 254, ldtGdi); // 10 pixels a mm
    const QScopedValueRollback fontMare(f.FDefRapoarte->FontImplicit.Size, 200);
    const QScopedValueRollback larg(f.FDefRapoarte->swInghesuieCotele, false);
    // The expected sizes have to be measured in the font that the window will use, size 200 with
    // the default style.
    suprafata.FKSFont.SetSize(200);
    suprafata.FKSFont.SetStyle(f.FDefRapoarte->FontImplicit.Style);
    // Half the text's width counts: at 10 pixels a mm, dividing by 20 gives half of it in
    // millimetres. The fixed part is 17 across and 8 down, plus the line for the view where it is
    // shown.
    const int latime = int(std::ceil(suprafata.TextWidth(u"1400"_s) / 20.0 + 17));
    const int inaltime = int(std::ceil(suprafata.TextHeight(u"1000"_s) / 20.0 + 8)) + vedere;
    // Set to something other than the report font, so that the last check can tell whether the
    // canvas gets its own font back.
    suprafata.FKSFont.SetSize(7);
    EXPECT_EQ(std::pair(f.CoteWidthMM(&suprafata), f.CoteHeightMM(&suprafata)), std::pair(latime, inaltime));
    EXPECT_EQ(suprafata.FKSFont.Font().Size, 7);
}

// ---- Properties and messages ----

TEST_F(Fereastra, ScriereaMarcheazaCeTrebuie) {
    TFereastraUsa& f = AddFixedWindow(*Comanda);
    // The starting values for the cases below, which run in order on the same window.
    f.SetCodObj(u"A1"_s);
    f.SetAdausuri(u"a\r\nb"_s);
    // The first flag says that the window was changed, the second that its consumption must be
    // calculated anew. Writing an equal value sets neither: blanks around a code and the kind of
    // line break make no difference, and zero pieces are ignored.
    const struct {
        std::function<void()> Scrie;
        bool Modificat, ReConsum;
    } cazuri[] = {{[&] { f.SetCodObj(u" A1 "_s); }, false, false},
                  {[&] { f.SetCodObj(u"A2"_s); }, true, false},
                  {[&] { f.SetAdausuri(u"a\nb"_s); }, false, false},
                  {[&] { f.SetEgalizareToateVert(true); }, true, false},
                  {[&] { f.SetNrBucati(0); }, false, false},
                  {[&] { f.SetNrBucati(3); }, true, true},
                  {[&] { f.SeteazaScurgere(u"?"_s, u"?"_s); }, false, false},
                  {[&] { f.SeteazaScurgere({}, u"Jos"_s); }, true, true}};
    for (const auto& caz : cazuri) {
        // Cleared before each case, so that a flag can come from that one write only.
        f.Stocat().FswModificat = f.Stocat().FswReConsum = false;
        caz.Scrie();
        EXPECT_EQ(std::pair(f.swModificat(), f.swReConsum()), std::pair(caz.Modificat, caz.ReConsum)) << &caz - cazuri;
    }
    EXPECT_EQ(f.StocatFerUsa().FTop.size(), 3u);
    EXPECT_EQ(f.FCodTipScurgere, u"SJ"_s);
}

TEST_F(Fereastra, NoteleDeRaportSeUnescCuAleOchiurilor) {
    TFereastraUsa& f = Dreptunghiulara(1000, 1000);
    Imparte(f, 1, imVERTICAL, {500, 500});
    // The second note differs from the first in case alone and the third is empty, so a single "A"
    // remains.
    for (const QString& nota : {u"A"_s, u"a"_s, QString()}) f.ReportsMsgAdd(nota);
    f.GetOchiuri(0)->MsgReports_IntroducereSetFeronerie_Add(u"B"_s);
    f.GetOchiuri(2)->MsgReports_IntroducereSetFeronerie_Add(u"C"_s);
    // The openings' notes follow the window's own in register order; the opening at index 1 has
    // none, and blank lines stand between B and C.
    EXPECT_EQ(f.ReportsMsgComplet(), u"A\r\nB\r\n\r\n\r\nC"_s);
}

// ---- Fillings, accessories, weights and prices ----

TEST_F(Fereastra, DoarAccesoriulGeamuluiDisparutEsteSters) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1200, 1000);
    Divide(f, 600, 500, true);
    for (TOchi* ochi : f.OchiuriCuGeamSort()) {
        TAccesoriu& accesoriu = f.FAccesorii->FAccesorii.emplace_back();
        accesoriu.CodOrig = ochi->FTermopan.CodAcc = u"JAL"_s;
        // The same ID on both sides is what ties an accessory to its pane; the code alone would
        // fit either pane.
        accesoriu.IDAccLegatDeTermopan = ochi->FIDAccLegatDeTermopan = QString::number(ochi->FNrOchi);
        accesoriu.PozitieFerUsa = f.Pozitie();
        accesoriu.NrOchi1 = ochi->FNrOchi;
    }
    // The pane gives up its accessory, but the list is brought into line only by the next change,
    // here the number of pieces.
    f.OchiDupaNrUmplutura(1)->FTermopan.CodAcc.clear();
    f.SetNrBucati(3);
    ASSERT_EQ(f.FAccesorii->Count(), 1);
    EXPECT_EQ(f.GetPAccesorii(0)->NrOchi1, f.OchiDupaNrUmplutura(2)->FNrOchi);
    // The accessory that stays follows the new number of pieces.
    EXPECT_EQ(f.GetPAccesorii(0)->Cantitate, 3);
}

// Offers the one article "JAL", and writes into the list on saving, as a host's editor does.
class TEditorDeTest : public ISelectieAccesorii {
public:
    explicit TEditorDeTest(TAccesorii& lista) : FLista(lista) {}
    void Open() override {
        FCatalog.FieldDefs().Add(u"Cod_Mag"_s, ftWideString, 9);
        FCatalog.CreateDataSet();
        FCatalog.Append();
        FCatalog.FieldByName(u"Cod_Mag"_s).SetAsString(u"JAL"_s);
        FCatalog.Post();
    }
    TDataSet& CatalogueTable() override { return FCatalog; }
    TDataSet& ListTable() override { return FCatalog; }
    // Rows gather in FNoi until Save, and the calls that follow write to its last row, so this one
    // must come first.
    void AddCurrentCatalogueRow() override { FNoi.emplace_back().CodOrig = u"JAL"_s; }
    QString BindToGlass(TOchi& ochi) override {
        FNoi.back().PozitieFerUsa = ochi.FParinteFereastraUsa->Pozitie();
        FNoi.back().NrOchi1 = ochi.FNrOchi;
        // The pane gets the same ID as the row, which makes the link hold from both ends.
        return FNoi.back().IDAccLegatDeTermopan = QString::number(ochi.FNrOchi);
    }
    void SetQuantity(double v) override { FNoi.back().Cantitate = v; }
    void SetPrice(double) override {}
    void SetRemark(const QString&) override {}
    void SetDetails(const TAccDetaliiWebMod&) override {}
    bool Save() override {
        std::ranges::copy(FNoi, std::back_inserter(FLista.FAccesorii));
        return true;
    }

private:
    TAccesorii& FLista;
    TKSClientDataSet FCatalog;
    std::vector<TAccesoriu> FNoi;
};

TEST_F(Fereastra, GeamulPrimesteOSinguraDataAccesoriulDinCatalog) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1200, 1000, 2);
    Divide(f, 600, 500, true);
    // The factory is a global variable; the rollback restores it even when an ASSERT leaves the
    // test early.
    const QScopedValueRollback<decltype(FabricaSelectieAccesorii)> editor(
        FabricaSelectieAccesorii, [](TNVEngine&, TAccesorii& lista) { return std::make_unique<TEditorDeTest>(lista); });
    // The catalogue has no such code, so this pane gets no accessory and does not hold up the
    // other one.
    f.OchiDupaNrUmplutura(1)->FTermopan.CodAcc = u"Lipsa"_s;
    f.OchiDupaNrUmplutura(2)->FTermopan.CodAcc = u"JAL"_s;
    // The second pass finds the link made by the first and must not add another row. The quantity
    // of 2 is the window's number of pieces.
    for (int i = 0; i < 2; ++i) {
        f.RefaceAccAsociateCuTermopaneDacaTrebuie();
        ASSERT_EQ(f.FAccesorii->Count(), 1);
        EXPECT_EQ(f.OchiDupaNrUmplutura(2)->AccesoriuLegatDeTermopan(), f.GetPAccesorii(0));
        EXPECT_EQ(f.GetPAccesorii(0)->Cantitate, 2);
    }
}

TEST_F(Fereastra, FaraEditorSeSpuneCeAccesoriuNuPrimesteGeamul) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1200, 1000);
    TAccesoriu& accesoriu = f.FAccesorii->FAccesorii.emplace_back();
    accesoriu.CodOrig = f.OchiRadacina()->FTermopan.CodAcc = u"JAL"_s;
    accesoriu.IDAccLegatDeTermopan = f.OchiRadacina()->FIDAccLegatDeTermopan = u"1"_s;
    accesoriu.PozitieFerUsa = f.Pozitie();
    accesoriu.NrOchi1 = f.OchiRadacina()->FNrOchi;
    Motor.Log.clear();
    f.SetNrBucati(2);
    // The accessory exists already, so changing the quantity needs no editor and gives no message.
    EXPECT_TRUE(Motor.Log.isEmpty());

    Divide(f, 600, 500, true); // the old pane's accessory goes with it
    EXPECT_EQ(f.FAccesorii->Count(), 0);
    ASSERT_FALSE(Motor.Log.isEmpty());
    // The new panes ask for "JAL", and with no editor to add it the log has to name the code.
    EXPECT_TRUE(Motor.Log.last().contains(u"Accesoriul \"JAL\" nu a fost adăugat"_s)) << qPrintable(Motor.Log.last());
}

TEST_F(Fereastra, PrimulSprosSeAliniazaCuAlDoilea) {
    TFereastraUsa& f = AddFixedWindow(*Comanda, 1200, 1000);
    Divide(f, 600, 500, true);
    for (const auto& [x, y] : {std::pair{300, 400}, {900, 550}}) {
        f.SelecteazaOchi(OpeningAt(f, x, y).FNrOchi);
        f.AddSprosuriLaOchiSel(u"SA1"_s, u"Spros aplicat 25"_s, {}, {}, tsAPLICAT);
        f.OchiSelectat()->FSprosuri->AddSpros(y, true);
    }
    EXPECT_TRUE(f.SelecteazaSprosuriPtAliniere(300, 400));
    // Choosing the same bar again does not complete a pair, which needs two different ones.
    EXPECT_FALSE(f.SelecteazaSprosuriPtAliniere(300, 400)); // the same one stays the first
    EXPECT_TRUE(f.SelecteazaSprosuriPtAliniere(900, 550));
    f.AliniazaSprosuri();
    // The first bar takes the height of the second. Its position counts from the inside of the
    // frame, so y = 550 becomes 550 - 64 = 486.
    EXPECT_NEAR(OpeningAt(f, 300, 400).FSprosuri->GetItem(0).CotaT, 550 - 64, 1e-6);
}

TEST_F(Fereastra, GreutateaNumaraDoarRandurileEiDinCategoriileCantarite) {
    TFereastraUsa& f = AddFixedWindow(*Comanda);
    // Labour has a weight here but is no weighed category, and the last row belongs to another
    // position; neither may enter the sum.
    const struct {
        int Pozitie;
        QString SubPozitie, Categorie;
        double Grame;
    } randuri[] = {{1, u"F000"_s, u"Profile"_s, 1000},
                   {1, u"F000T001"_s, u"Geam"_s, 20000},
                   {1, u"F000"_s, u"Manopera"_s, 400},
                   {2, u"F000"_s, u"Profile"_s, 8000}};
    TKSClientDataSet& consum = *Comanda->FConsumElement;
    for (const auto& rand : randuri) {
        consum.Append();
        consum.FieldByName(u"Pozitie"_s).SetAsInteger(rand.Pozitie);
        consum.FieldByName(u"SubPozitie"_s).SetAsString(rand.SubPozitie);
        consum.FieldByName(u"Categorie"_s).SetAsString(rand.Categorie);
        consum.FieldByName(u"Gramaj"_s).SetAsFloat(rand.Grame);
        consum.FieldByName(u"Cantitate"_s).SetAsFloat(2);
        consum.Post();
    }
    // Weight times quantity, from grams to kilograms: 2 × (1000 + 20000) / 1000 = 42. Without the
    // glass 2 × 1000 / 1000 = 2 remain.
    EXPECT_NEAR(f.GreutateInKgDinConsum(true).Kg, 42, 1e-9);
    EXPECT_NEAR(f.GreutateInKgDinConsum(false).Kg, 2, 1e-9);
}

TEST_F(Fereastra, AlDoileaRabatScadeDoarInCascada) {
    TFereastraUsa& f = AddFixedWindow(*Comanda);
    Comanda->SetDiscount(10);
    Comanda->SetDiscount2(5);
    Comanda->SetTVA_Oferta(19);
    for (const bool cascada : {false, true}) {
        const QScopedValueRollback setare(Motor.SetariNV()->Rabat2InCascadaDupaRabat, cascada);
        // Without the cascade just the first discount counts: 100 × 0.90 × 1.19 = 107.1. With it
        // the second is taken from the reduced price: 90 × 0.95 × 1.19 = 101.745.
        EXPECT_NEAR(PretCuRabatSiTVA(f, 100), cascada ? 101.745 : 107.1, 1e-9);
    }
}

// ---- Conversion ----

TEST_F(Fereastra, ConversiaPastreazaNumereleLocurileSiFeroneria) {
    TFereastraUsa& veche = Dreptunghiulara(1600, 1600);
    // Numbers as they arise: 2 and 3 are the rows, 4 and 5 the parts of the lower row, 6 lies in
    // the sash of 4, and 7 and 8 are its two parts. This makes the eight openings expected below.
    Imparte(veche, 1, imORIZONTAL, {400, 1200});
    Imparte(veche, 3, imVERTICAL, {900, 700});
    PuneCercevea(veche, 4);
    ASSERT_TRUE(veche.AreCercevea());
    // The sash's inner height depends on its profiles, so the second part is calculated from it
    // and the two add up.
    Imparte(veche, 6, imORIZONTAL, {300, veche.GetOchiDupaNr(6)->FHeight - 300});
    veche.GetOchiDupaNr(4)->FObsOchi = u"cu plasa"_s;
    veche.GetOchiDupaNr(4)->SeteazaOptionaleFer_FaraReintroducere(u"SIG2"_s);
    veche.SetObservatii3(u"la strada"_s);
    veche.SelecteazaOchi(5);

    // The old window is still read below after the new one has taken its position, so this has to
    // be in place before the conversion and stay to the end.
    const TPastreazaPozitiile pastreaza(Comanda.get());
    TFereastraUsa* noua = Motor.SchimbInFN()->SchimbaInFormaNereg(&veche, false);
    ASSERT_TRUE(noua && noua->EsteFormaNereg());
    EXPECT_EQ(noua, Comanda->FereastraUsaDupaPozitie(veche.Pozitie()));
    EXPECT_EQ(noua->NrTotalOchiuri(), 8);
    for (TOchi* ochi : veche.FOchiuri) {
        // Pairs are found by number, which therefore has to survive the conversion; selection,
        // notes and hardware refer to it.
        TOchi* pereche = noua->GetOchiDupaNr(ochi->FNrOchi);
        ASSERT_TRUE(pereche) << ochi->FNrOchi;
        EXPECT_TRUE(pereche->TopLeft().SimilarTo(ochi->TopLeft(), 0.01)) << ochi->FNrOchi;
        EXPECT_NEAR(pereche->GlassWidth(), ochi->GlassWidth(), 0.01) << ochi->FNrOchi;
        EXPECT_NEAR(pereche->GlassHeight(), ochi->GlassHeight(), 0.01) << ochi->FNrOchi;
    }
    ASSERT_TRUE(veche.GetOchiDupaNr(4)->FcdsSetFer);
    EXPECT_EQ(noua->GetOchiDupaNr(4)->FcdsSetFer->RecordCount(), veche.GetOchiDupaNr(4)->FcdsSetFer->RecordCount());
    EXPECT_TRUE(noua->GetOchiDupaNr(4)->FFerAreManer);
    // The hardware was carried over with its rows, so the sash must not ask for a new set, which
    // could replace what was chosen.
    EXPECT_FALSE(noua->GetRame(1)->FSetFeroTrebuieRefacut);
    EXPECT_EQ(noua->GetOchiDupaNr(4)->FObsOchi, u"cu plasa"_s);
    EXPECT_EQ(noua->GetOchiDupaNr(4)->FOptionaleFer, TStringList{u"SIG2"_s});
    EXPECT_EQ(noua->Observatii3(), u"la strada"_s);
    EXPECT_EQ(noua->OchiSel(), 5);
    // A window that already has the free form is not converted again, and null says so.
    EXPECT_EQ(Motor.SchimbInFN()->SchimbaInFormaNereg(noua, false), nullptr);
}

// Two bars 40 apart leave no glass between them, which only rectangular windows accept.
TEST_F(Fereastra, FereastraCareNuPoateFiConvertitaRamaneIntreaga) {
    TFereastraUsa& veche = Dreptunghiulara(1600, 1600);
    // The middle opening is 40 wide between axes, but the bars on either side cover 22 each, 44
    // together.
    Imparte(veche, 1, imVERTICAL, {700, 40, 860});
    PuneCercevea(veche, 4);
    ASSERT_TRUE(veche.AreCercevea());
    EXPECT_EQ(Motor.SchimbInFN()->SchimbaInFormaNereg(&veche, false), nullptr);
    // The conversion gives up without touching the order: the same object keeps its position, with
    // its three openings.
    EXPECT_EQ(Comanda->FereastraUsaDupaPozitie(veche.Pozitie()), &veche);
    EXPECT_EQ(veche.OchiRadacina()->NrOchiuri(), 3);
}
