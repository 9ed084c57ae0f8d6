// A panel's members and connecting profiles: numbers, layout, selection, the common arch, totals, and the two editors.
#include "FereastraDeTest.h"
#include "design/editing/creation/CrearePanou.h"
#include "design/editing/creation/CreareProfilLeg.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/Clonare.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

// Builds panels of several windows or doors inside a test order and checks the exact coordinates,
// position numbers, lists and selections that follow. The fixture clones each window into the
// panel, puts a connecting profile between neighbours and lays everything out, so a test starts
// from known geometry with y growing downwards. A member's position number is the panel's position
// times 1000 plus its place in the panel, and the tests use it to select, delete and look up
// members. Later tests drive the two editors, which either refuse their input or put a panel or a
// profile in place.
class Panou : public TCuComanda {
protected:
    // Fixed members of those widths, 1400 high, with connecting profiles of 60 mm between them.
    TPanou& PanouDin(const std::vector<double>& latimi, TPozitieProfil directie = ppVERTICAL) {
        TPanou& panou = *TCrearePanou(&Motor, Comanda.get()).CreazaPanou().Panou;
        TProfil legatura;
        legatura.C_Int = 60;
        for (const double latime : latimi) {
            // A profile goes in before each member except the first, so n members get n - 1
            // profiles and profile i lies between members i and i + 1.
            if (panou.NrFerestreUsi() > 0) panou.AdaugaProfilLegatura(1400, directie, legatura);
            // The panel receives a clone, so a test must reach its members through the panel and
            // not through the window that was cloned.
            panou.AdaugaFereastraUsa(CloneazaFereastraUsa(AddFixedWindow(*Comanda, latime, 1400), &Motor, {}));
        }
        panou.ExecutaAliniereFerestre(false);
        return panou;
    }
};

TEST_F(Panou, LegaturaHotarasteUndeVineMembrulUrmator) {
    TPanou& alaturi = PanouDin({1000, 800});
    EXPECT_EQ(alaturi.GetProfileLegatura(0)->LeftTop(), KSPointD(1000, 0));
    // 1000 of the first member plus the 60 mm profile gives 1060, and the 800 of the second brings
    // the total to 1860.
    EXPECT_EQ(alaturi.FereastraUsa(1)->GetLeftTop(0), KSPointD(1060, 0));
    EXPECT_EQ(KSPointD(alaturi.TotalWidth(), alaturi.TotalHeight()), KSPointD(1860, 1400));
    EXPECT_EQ(alaturi.FFormaNereg->Width(), 1860);
    EXPECT_FALSE(alaturi.FSaAranjatManual);
    EXPECT_NEAR(alaturi.SuprafataTamplarieMP(), 1.86 * 1.4, 1e-9);

    TPanou& suprapuse = PanouDin({1000, 800}, ppORIZONTAL);
    EXPECT_EQ(suprapuse.FereastraUsa(1)->GetLeftTop(0), KSPointD(0, 1460));
    suprapuse.FereastraUsa(0)->SetTop(0, -40); // by hand, beyond the edge
    // The raised member now starts at -40 and the second one ends at 1460 + 1400 = 2860, so the
    // extent is 2900.
    EXPECT_EQ(suprapuse.Height(), 2900);
    suprapuse.ExecutaAliniereFerestre(false);
    // The new layout moves the second member down by the 40 mm that the first one stuck out, 1460
    // + 40, and does not put it back at 1460.
    EXPECT_EQ(suprapuse.FereastraUsa(1)->GetTop(0), 1500);
}

TEST_F(Panou, MembrulStersIaCuElLegaturileSiAccesoriileSale) {
    TPanou& panou = PanouDin({700, 800, 900});
    for (const int i : {0, 1}) {
        // The index counts members from 0, so profile 0 is delivered with the middle member and
        // profile 1 with the last one.
        panou.GetProfileLegatura(i)->SetLivrarePeFer(true);
        panou.GetProfileLegatura(i)->SetIndexFerPtLivrare(i + 1);
    }
    for (const int pozitie : {1001, 1002, 1003}) panou.FAccesorii->FAccesorii.emplace_back().PozitieFerUsa = pozitie;

    EXPECT_FALSE(panou.StergeFereastra(1004));
    ASSERT_TRUE(panou.StergeFereastra(1002));
    // The 900 mm member was 1003 and moves up into the freed number. Its profile and its accessory
    // must follow, or they would point at a member that no longer exists.
    EXPECT_EQ(panou.GetTotalWidthFerUsaPoz(1002), 900);
    EXPECT_EQ(panou.FUltimaPozitie, 1002);
    ASSERT_EQ(panou.NrProfileLegatura(), 1);
    EXPECT_EQ(panou.GetProfileLegatura(0)->FereastraDeCareAparinte(), panou.FereastraUsa(1));
    ASSERT_EQ(panou.FAccesorii->Count(), 2);
    EXPECT_EQ(panou.FAccesorii->PAccesoriu(1)->PozitieFerUsa, 1002);
}

TEST_F(Panou, ValorileTrecLaMembri) {
    TPanou& panou = PanouDin({700, 800});
    panou.SetNrBucati(2);
    for (const bool permis : {false, true}) {
        const QScopedValueRollback setare(Motor.SetariNV()->SetariDiverse_cbxPermiteFerMultipleInPanou, permis);
        panou.FereastraUsa(0)->SetNrBucati(3);
        // The panel is ordered twice. Without the setting the member's 3 pieces do not count, 2 *
        // (1 + 1) = 4; with it they do, 2 * (3 + 1) = 8.
        EXPECT_EQ(panou.NrTotalFerestreUsi(), permis ? 8 : 4);
    }
    panou.SetEtaj(u"2"_s);
    EXPECT_EQ(panou.FereastraUsa(1)->Etaj(), u"2"_s);

    // Both flags are cleared first, so the change reported by the member is what raises them on
    // the panel again.
    panou.SetswReConsum(false);
    panou.SetswModificat(false);
    EXPECT_FALSE(panou.swModificat() || panou.swReConsum());
    panou.FereastraUsa(1)->MarcheazaSchimbat();
    EXPECT_TRUE(panou.swModificat() && panou.swReConsum());

    panou.FereastraUsa(1)->PProfilToc()->Cod = u"t60"_s;
    EXPECT_EQ(panou.CodToc(), u"T60"_s);
    // Codes that differ only in case stay separate entries in this list.
    EXPECT_EQ(panou.FrameCodeList(), u"T60,t60"_s);
    panou.FereastraUsa(1)->SetObservatii(u"mat"_s);
    EXPECT_EQ(panou.ObservatiiInclusivFer(1), u"F2: mat"_s);

    panou.SetPozitie(5);
    EXPECT_EQ(panou.FereastraUsa(1)->NrUmpluturaStr(panou.FereastraUsa(1)->OchiRadacina(), true), u"2.1"_s);
    // 5 * 1000 + 2: a new panel position renumbers the members and the last used number together.
    EXPECT_EQ(std::pair(panou.FereastraUsa(1)->Pozitie(), panou.FUltimaPozitie), std::pair(5002, 5002));
}

TEST_F(Panou, ListeleMembrilorSeUnescFaraRepetari) {
    TPanou& panou = *TCrearePanou(&Motor, Comanda.get()).CreazaPanou().Panou;
    for (TFereastraUsa* membru : {&AddDoor(*Comanda), &AddTransomOverSash(*Comanda), &AddDoor(*Comanda)})
        panou.AdaugaFereastraUsa(CloneazaFereastraUsa(*membru, &Motor, {}));
    // The second door repeats U60, which is listed once, and the codes stand in the order of the
    // members.
    EXPECT_EQ(panou.CodCercevea(), u"U60, C60"_s);
    EXPECT_EQ(panou.DenumireCercevea(), u"Cercevea usa 60\r\nCercevea 60"_s); // the line breaks of a window's texts
    EXPECT_EQ(panou.CodDenOtelToc().Cod, u"R61"_s);
    EXPECT_EQ(panou.CreazaLista_CodDenCant_BalamaleUsa().Cant, TStringList{u"6"_s});
}

TEST_F(Panou, PunctulAlegeLegaturaInainteaMembrului) {
    TPanou& panou = PanouDin({1000, 800});
    // The profile starts at x = 1000, so 995 is 5 mm away and the member is hit.
    panou.Selecteaza(995, 700, 0.5);
    EXPECT_EQ(Comanda->PozObjSelUnic(), 1001);
    panou.Selecteaza(996, 700, 0.5); // within 4 mm
    EXPECT_EQ(Comanda->PozObjSelUnic(), 1000001);
    EXPECT_EQ(panou.FereastraUsaSelectata(), nullptr);

    panou.Selecteaza(500, 700, 1);
    // This call adds the member under the point to the selection, or takes it out if it is already
    // there, as the next call does with 1001.
    panou.SelecteazaFerUsi(1500, 700);
    EXPECT_EQ(panou.FFerUsiSel, (TFerUsiSelectate{{1001, 0}, {1002, 0}}));
    panou.SelecteazaFerUsi(500, 700);
    EXPECT_EQ(panou.FFerUsiSel, (TFerUsiSelectate{{1002, 0}}));

    const auto dinInterior = qScopeGuard([&] { panou.FVarDefO->SetTipVedereIntExt(wsFromInside); });
    panou.FVarDefO->SetTipVedereIntExt(wsFromOutside);
    // Seen from outside, x is mirrored across the 1860 mm panel: 100 becomes 1760, which falls in
    // the second member, 800 wide.
    EXPECT_TRUE(panou.SelecteazaOchiInFer(100, 700));
    EXPECT_EQ(panou.WidthOchiSel(), 800);
}

TEST_F(Panou, OBoltaPesteTreiMembri) {
    TPanou& panou = PanouDin({1000, 1000, 1000});
    panou.SelecteazaToateFerUsi();
    // A negative height raises the arch above the members, so 1400 becomes 1700 and the bottoms
    // move to 1700.
    panou.SeteazaHBolta(-300);

    // Radius from chord and rise, c * c / (8 * h) + h / 2. The chord is 3 * 1000 + 2 * 60 = 3120
    // and the rise 300, which gives 4056 + 150 = 4206.
    constexpr double Raza = 3120.0 * 3120 / (8 * 300) + 150;
    EXPECT_NEAR(panou.Height(), 1700, 0.01);
    for (TFereastraUsa* membru : panou.ListaFerUsi()) {
        const TLatura& sus = *membru->FFormaNereg->LaturaSus();
        EXPECT_NEAR(sus.RazaCerc(), Raza, 0.01);
        // Each outline has its own origin at the member's left edge. Adding that edge back must
        // give the same centre for all three, half of 3120, which proves they share one circle.
        EXPECT_NEAR(sus.XCentruCerc() + membru->GetLeft(0), 1560, 0.01);
        EXPECT_NEAR(membru->GetBottom(0), 1700, 0.01);
    }
    const TProfilLegatura& legatura = *panou.GetProfileLegatura(0); // up to the corner 500 mm from the middle
    // The profile spans 1000 to 1060 and the middle is at 1560, so its right corner is the higher
    // one. Its top lies about 29.8 mm below the crown.
    EXPECT_NEAR(legatura.Top(), Raza - std::sqrt(Raza * Raza - 500 * 500), 0.01);
    EXPECT_NEAR(legatura.Bottom(), 1700, 0.01);
}

TEST_F(Panou, FaraBoltaMuchiaComunaEsteODreaptaInclinata) {
    TPanou& panou = PanouDin({970, 970});
    panou.SetTotalHeightFerUsaPoz(1002, 1200);
    panou.FereastraUsa(1)->SetTop(0, 200);
    panou.SelecteazaToateFerUsi();
    // The line falls 1 mm in 10: 97 at x = 970, where the first member ends, and 103 at x = 1030,
    // where the second begins. The profile between them reaches up to the higher point, 97.
    panou.SeteazaHBolta(0); // from (0, 0) to (2000, 200)
    EXPECT_TRUE(panou.FereastraUsa(0)->GetRightTop(0).SimilarTo({970, 97}, 0.01));
    EXPECT_NEAR(panou.FereastraUsa(1)->TotalHeight(), 1400 - 103, 0.01);
    EXPECT_NEAR(panou.FereastraUsa(1)->GetBottom(0), 1400, 0.01);
    EXPECT_NEAR(panou.GetProfileLegatura(0)->Lungime(), 1400 - 97, 0.01);
}

TEST_F(Panou, MembrulEgalizatRamaneInPanouLaLoculSau) {
    TPanou& panou = PanouDin({800, 1500});
    Divide(*panou.FereastraUsa(1), 700, 500, true, 400);
    TFereastraUsa* noua = panou.FereastraUsa(1)->EgalizeazaToateOchiurile(ppVERTICAL, nullptr);
    // The returned pointer must be the object the panel holds at 1002, and the checks below go
    // through it. Equal openings in 1500 mm are 750 each.
    ASSERT_EQ(noua, panou.GetFereastraUsaDupaPozitie(1002));
    EXPECT_NEAR(OpeningAt(*noua, 100, 500).FWidth, 750, 0.1);
    EXPECT_EQ(noua->GetLeft(0), 860);
    // Until told otherwise, the profile belongs to the member before it and sits on that member's
    // right. Index 1 hands it to the next member, where it is on the left.
    EXPECT_EQ(panou.GetProfileLegatura(0)->PozProfilSTDR(), ppDr);
    panou.GetProfileLegatura(0)->SetIndexFerPtLivrare(1);
    EXPECT_EQ(panou.GetProfileLegatura(0)->PozProfilSTDR(), ppSt);
}

TEST_F(Panou, PlacareaAjungeDoarLaMembriiSerieiPanoului) {
    TPanou& panou = PanouDin({700, 800});
    // The second member now has another series than the panel, so the colour and its note must
    // pass it by.
    panou.FereastraUsa(1)->FSerieProfile = u"Sigma 70"_s;
    Divide(*panou.FereastraUsa(0), 300, 700, false);
    TCuloare placare;
    placare.Culoare = u"RAL 7016"_s;
    panou.SchimbaCuloarePlacare(placare);
    panou.Set_CuloarePlcObs(u"mat"_s, placare.Culoare);
    EXPECT_EQ(panou.FereastraUsa(0)->ProfilToc().CulPlcExt.Culoare, placare.Culoare);
    EXPECT_EQ(panou.FereastraUsa(0)->ProfilBandou().CuloarePlcObs, u"mat"_s);
    EXPECT_FALSE(panou.FereastraUsa(1)->ProfilToc().ArePlacareExt());
    EXPECT_TRUE(panou.FereastraUsa(1)->CuloarePlcObs().isEmpty());
}

TEST_F(Panou, EditorulCereOCodificareUnica) {
    AddFixedWindow(*Comanda).SetCodObj(u"A"_s);
    Comanda->SetswSeFolosesteCodifElemente(true);
    TCrearePanou editor(&Motor, Comanda.get());
    editor.FCodificare = u" "_s;
    // A code made only of spaces counts as empty.
    EXPECT_EQ(editor.CreazaPanou().Mesaj.Tip, TTipMesajCrearePanou::mcfuCodObjVid);
    editor.FCodificare = u"A"_s;
    EXPECT_EQ(editor.CreazaPanou().Mesaj.Tip, TTipMesajCrearePanou::mcfuCodObjNonunic);
    // Neither refused attempt may leave a panel behind in the order.
    EXPECT_EQ(Comanda->NrPanouri(), 0);

    editor.FCodificare = u"B"_s;
    editor.SetSerie(u"Sigma 70"_s);
    TPanou* panou = editor.CreazaPanou().Panou;
    ASSERT_TRUE(panou);
    EXPECT_EQ((QStringList{panou->CodObj(), panou->DenTermopanImplicit(), panou->TipMontaj_Dibluri()}),
              (QStringList{u"B"_s, u"28 Clar"_s, u"D1"_s}));
}

TEST_F(Panou, EditorulLegaturiiIaLungimeaMembruluiSiPastreazaIDurile) {
    TPanou& panou = PanouDin({1000});
    panou.SetPozFereastraUsaSel(1001);
    TCreareProfilLeg editor(&Motor);
    editor.Initializeaza(&panou, ppVERTICAL);
    TProfilLegatura* legatura = editor.CreazaProfil();
    ASSERT_TRUE(legatura);
    EXPECT_EQ(legatura->Profil().Cod, u"I60"_s);
    // The profile stands at the right edge of the selected member and takes its full height of
    // 1400.
    EXPECT_EQ(legatura->LeftBottom(), KSPointD(1000, 1400));

    const int id = legatura->Profil().IDUnicProfil;
    editor.SetLungime(1200);
    editor.AplicaProfilLa(legatura);
    // Applying the editor to an existing profile changes its length but keeps its unique ID.
    EXPECT_EQ(std::pair(legatura->Lungime(), legatura->Profil().IDUnicProfil), std::pair(1200.0, id));
    editor.SetLungime(0);
    EXPECT_EQ(editor.CreazaProfil(), nullptr);
}

TEST(EditorulLegaturii, MembrulSelectatCedeazaLoculLegaturii) {
    const TTestPlant fabrica;
    // The width of I60 is set to 70 before the engine is built on this plant, so the expected
    // results differ from those with 60 mm profiles.
    fabrica.ChangeTable(u"S60Profile.cds"_s, [](TKSClientDataSet& profile) {
        for (profile.First(); !profile.Eof(); profile.Next()) {
            if (profile.FieldByName(u"Cod_Mag"_s).AsString() != u"I60"_s) continue;
            profile.Edit();
            profile.FieldByName(u"C_Int"_s).SetAsFloat(70);
            profile.Post();
        }
    });
    const TTestEngine motor(fabrica);
    const std::unique_ptr<TComandaCFU> comanda = NewOrder(*motor);
    // The selected member gives up the 70 mm in the direction of the profile, 1500 - 70 = 1430 or
    // 1000 - 70 = 930, and the panel keeps its overall 1000 by 1500.
    for (const auto& [directie, ramas] : {std::pair{ppORIZONTAL, KSPointD(1000, 1430)}, {ppVERTICAL, {930, 1500}}}) {
        TPanou& panou = *TCrearePanou(motor.get(), comanda.get()).CreazaPanou().Panou;
        panou.AdaugaFereastraUsa(CloneazaFereastraUsa(AddFixedWindow(*comanda, 1000, 1500), motor.get(), {}));
        // Both passes add a panel to the same order, so the member's number is read from the panel
        // and not written as 1001.
        panou.SetPozFereastraUsaSel(panou.FUltimaPozitie);
        TCreareProfilLeg editor(motor.get());
        editor.Initializeaza(&panou, directie);
        editor.FScadeDinFerUsaSel = true;
        ASSERT_TRUE(editor.CreazaProfil());
        EXPECT_EQ(panou.FereastraUsa(0)->GetRightBottom(0), ramas);
        EXPECT_EQ(KSPointD(panou.TotalWidth(), panou.TotalHeight()), KSPointD(1000, 1500));
    }
}
