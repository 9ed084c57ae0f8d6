// Fills the value object, which user functions see as "Val", from the link engine's context. Later steps overwrite
// what earlier ones wrote.
#include "design/bom/Legaturi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/bom/rules/Regula.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

namespace {

// The rebate lengths of an opening, cut to whole millimetres.
void PuneFaltul(TOchi& ochi, int& stanga, int& dreapta, int& sus, int& jos) {
    // The results come back in the order left, right, top, bottom. All four are plain ints, so a
    // call that swaps two of them still compiles.
    stanga = TruncDupaRotunjire(ochi.FaltLengthSt());
    dreapta = TruncDupaRotunjire(ochi.FaltLengthDr());
    sus = TruncDupaRotunjire(ochi.FaltLengthSus());
    jos = TruncDupaRotunjire(ochi.FaltLengthJos());
}

// A null or closed table gives an empty text, the same as an empty field, so Feronerie needs one
// test before it turns to its second source.
QString Referinta(const TDataSet* tabel) {
    return tabel && tabel->Active() ? CitesteCampText(*tabel, u"Referinta"_s) : QString();
}

// One filling of the value object.
class TCompletare {
public:
    // Keeps two references, so the engine and its value object must both exist before the filling
    // starts and outlive it. IFuncScriptVal is dereferenced right here.
    explicit TCompletare(TLegaturi& legaturi) : L(legaturi), V(*legaturi.IFuncScriptVal) {}

    // Reset comes first so that nothing stays from the previous element. The order after it
    // decides who wins: Ochiul writes the sides of the opening, for instance, and Pozitia replaces
    // them with the panel's size when there is a panel and no window.
    void Element() {
        V.Reset();
        Obiectele();
        // The engine's current opening goes first, then the window's opening at index 0. With
        // neither, the values that Ochiul fills stay as Reset left them, unless a later step
        // writes them.
        if (TOchi* ochi = L.IOchi ? L.IOchi : L.IFereastra ? L.IFereastra->GetOchiuri(0) : nullptr) Ochiul(*ochi);
        Pozitia();
        Culorile();
        Capetele();

        V.FGlassHeight = L.IHeightGeam;
        V.FGlassWidth = L.IWidthGeam;
        V.FBasePrLength = L.ILungProfilBaza;
        V.FPrLength = L.ILungime;
        V.FSteelLength = L.ILungimeOtelPtScript;
        V.FPrPosition = V.FCallerPosition = L.IPozitie;
        // Must follow Culorile, which writes the same field from the profile or the position. The
        // accessory's own colour wins.
        if (L.IPAcc) V.FPrBaseColor = L.IPAcc->Culoare;
        V.FCallerQty = L.ICant;
        V.FCallerPcs = L.INrBuc;
        V.FWithInstallation = L.swCuMontaj;
        V.FSalesAreas = L.FSetariNV->ZoneOfertare();
    }

    // Expects Element to have run: it replaces the side lengths, the frame and the opening
    // direction written there with those that count for hardware. An active opening must exist,
    // since the pointer is dereferenced at once.
    void Feronerie(TOchi& ochi) {
        TOchi& activ = *ochi.OchiActivOricare();
        PuneFaltul(ochi, V.FLeft, V.FRight, V.FUp, V.FDown);
        PuneFaltul(activ, V.FLeftActive, V.FRightActive, V.FUpActive, V.FDownActive);
        // An opening without an inactive part leaves these four values untouched.
        if (TOchi* inactiv = ochi.OchiInactivOricare())
            PuneFaltul(*inactiv, V.FLeftInactive, V.FRightInactive, V.FUpInactive, V.FDownInactive);

        // The set of the active opening has priority. The engine's second table is asked when that
        // set is missing, closed or has no reference.
        QString referinta = Referinta(activ.FcdsSetFer.get());
        if (referinta.isEmpty()) referinta = Referinta(L.ITable2);
        V.FHardwareReference = L.FFunctiiNV->PozitieLaturaDupaCampulReferintaFero(referinta, L.IPozitie, activ);
        if (activ.FRama) Manerul(activ);

        // Without a sash an empty profile stands in, so the three sash values are overwritten in
        // either case and cannot keep those of another sash.
        const TProfil cercevea = ochi.FRama ? ochi.FRama->ProfilLatura(L.IPozitie) : TProfil();
        V.FSashPrHeight = cercevea.C_Total;
        V.FSashPrWidth = cercevea.C_Latime;
        V.FSashCode = cercevea.Cod;
        // Replaces the frame chosen by Ochiul with the profile of this opening at the current
        // position.
        Tocul(ochi.ProfilLatura(L.IPozitie));
        V.FOutsideOpening = !ochi.DeschidereInterior();
    }

private:
    // Classifies by TipProfilConsDeb, not TipProfil, and gives the result as an int for the
    // numeric type fields of the value object.
    int Tip(const TProfil& profil) const { return int(L.FFunctiiNV->TipProfilSimplu(profil.TipProfilConsDeb)); }

    // Looking for an article of the hardware set moves its table, which the caller may be walking.
    static std::optional<TPastreazaVedere> PastreazaSetul(TOchi& ochi) {
        // The guard is built inside the optional and lasts as long as the caller's local variable.
        // Declare that variable before the first lookup and keep it until the values are read. An
        // opening without a set gives an empty optional and nothing is guarded.
        TKSClientDataSet* set = ochi.cdsSetFerOchiActiv();
        return set ? std::optional<TPastreazaVedere>(std::in_place, *set) : std::nullopt;
    }

    void Obiectele() {
        V.SetBazaDateCDS(L.FTabConsDeb);
        V.SetPozitie(L.IPozitie);
        V.SetFerUsa(L.IFereastra);
        V.SetPanou(L.IPanou);
        V.SetAccesorii(L.IAccesorii);
        V.SetLatura(L.ILatura);
        // The value object receives the address of the engine's current profile, while
        // AdaugaArticolTaiatDinScript swaps the content of that same object for a time.
        V.SetPProfil(&L.IProfil);
        V.SetIndexBnd(L.IIndexBnd);
        V.SetPrSupLat(L.IPrSupLat);
        V.SetPrLegatura(L.IPrLeg);
        V.SetLegT1(L.ILegT1);
        // Both lists below are bound to the side or to its parent shape, so without a side there
        // is nothing to bind. The bindings hold raw pointers and may be called only while those
        // objects live.
        if (!L.ILatura) return;
        V.ProcListaOtelLatura = std::bind_front(&TLatura::CoduriOtel, L.ILatura);
        V.ProcListaOtelLaturaOchi = std::bind_front(&TFormaNereg::CoduriOtelLatura, L.ILatura->FParinteFormaN);
    }

    void Ochiul(TOchi& ochi) {
        V.SetOchi(&ochi);
        // This may give the opening itself, another one or null. The result decides below where
        // the frame comes from and which opening supplies the sash values.
        TOchi* parinte = OchiulCercevelei(&ochi);
        V.FDownFrameCode = (parinte ? parinte : &ochi)->PProfilJos()->Cod;
        if (parinte) {
            // The frame profile on which the current side stands is more exact than the one at the
            // current position, which serves when there is no side or it stands on none.
            const TLatura* toc = L.ILatura ? L.ILatura->FLTocPeCareSta : nullptr;
            Tocul(toc ? toc->FProfil : parinte->ProfilLatura(L.IPozitie));
        } else if (ochi.FParinteRama && L.ILatura) {
            Tocul(L.ILatura->FProfil);
        }

        if (TFereastraUsa* fereastra = ochi.FParinteFereastraUsa) {
            const TProfil& prag = *fereastra->Toc()->PProfilPrag();
            // The threshold code is written just when the profile passes the threshold test;
            // otherwise the value stays as Reset left it.
            if (L.FFunctiiNV->RO_ProfilPrag(prag.TipProfilConsDeb)) V.FThresholdCode = prag.Cod;
            V.FWindowHardwareColor = fereastra->CuloareFeronerieImplicita();
        }
        Laturile(ochi);

        TOchi& activ = *ochi.OchiActivOricare();
        V.FHardwareColor = activ.CuloareFeronerieAleasa();
        V.FHardwareFixedColor = activ.FCuloareFixaFeronerie;
        ochi.SeteazaStulpInValoriScriptFunctii(V);
        // Runs after the general values because Cerceveaua calls SeteazaStulpInValoriScriptFunctii
        // again, for the opening with the sash, and that second call has the last word.
        if (parinte || ochi.FRama) Cerceveaua(parinte ? *parinte : ochi);
        ProfilulDeBaza(ochi);
    }

    void Tocul(const TProfil& toc) {
        V.FFramePrHeight = toc.C_Total;
        V.FFramePrWidth = toc.C_Latime;
        V.FFrameCode = toc.Cod;
        V.FFrameCodeVariant = toc.Varianta;
        V.FFrameType = Tip(toc);
    }

    void Laturile(const TOchi& ochi) {
        // An irregular shape gives the length of each side itself. A rectangle uses its height for
        // left and right and its width for top and bottom: 1200 wide and 1400 high gives 1400,
        // 1400, 1200, 1200.
        const auto lungime = [&](TPozitieProfilSDSJ pozitie, double laDreptunghi) {
            const TFormaNereg* forma = ochi.FFormaNereg.get();
            return TruncDupaRotunjire(forma ? forma->LaturaDupaPozitie(pozitie)->LengthProfile() : laDreptunghi);
        };
        V.FLeft = lungime(ppSt, ochi.FHeight);
        V.FRight = lungime(ppDr, ochi.FHeight);
        V.FUp = lungime(ppSus, ochi.FWidth);
        V.FDown = lungime(ppJos, ochi.FWidth);
    }

    // "ochi" holds the sash.
    void Cerceveaua(TOchi& ochi) {
        V.FOpeningType = ochi.FFeronerie[0];
        V.FOpeningSet = ochi.FFeronerie[3];
        V.FActiveOpeningSet = ochi.OchiActivOricare()->FFeronerie[3];
        V.FHasActiveOpening = ochi.FActiv;
        ochi.SeteazaStulpInValoriScriptFunctii(V);
        V.ProcListaOtelCcv = std::bind_front(&TOchi::CoduriOtelCcv, &ochi);
        V.ProcListaOtelToc = std::bind_front(&TOchi::CoduriOtelToc, &ochi);
        if (!ochi.FRama) return;

        // Covers both lookups below. Each code is copied out as text before the next lookup can
        // move the table.
        const auto randulSetului = PastreazaSetul(ochi);
        const auto cod = [](const TDataSet* rand) { return rand ? ValoareCampText(*rand, u"Cod"_s) : QString(); };
        V.FActiveEspagCode = cod(ochi.FRama->LocateCremonSauBroasca());
        V.FInactiveEspagCode = cod(ochi.FRama->LocateMecanismStulp());
    }

    void Manerul(TOchi& activ) {
        const auto randulSetului = PastreazaSetul(activ);
        TRama& cercevea = *activ.FRama;
        V.FActiveHandleHeight = RotunjesteLaIntreg(cercevea.InaltimeManer(cmFaltCcv));
        V.FActiveRequiredHandleHeight = cercevea.InaltimeManerCerutaDinSet();
        // The side length is written just when a handle side is found; the two heights above do
        // not depend on it.
        if (const TLatura* latura = cercevea.LaturaManerChiarSiFaraManer())
            V.FHandleSideLength = RotunjesteLaIntreg(latura->LengthC_Buza());
    }

    void ProfilulDeBaza(TOchi& ochi) {
        // The current side comes first, then the current divider, then the opening's side at the
        // current position. A divider leaves the side null on purpose, so that its own profile is
        // taken below.
        const TLatura* latura = L.ILatura ? L.ILatura : L.IImpartLat ? nullptr : ochi.LaturaPozitie(L.IPozitie);
        if (!latura && !L.IImpartLat) return;
        const TProfil& baza = latura ? latura->FProfil : L.IImpartLat->Profil;
        V.FBasePrCode = baza.Cod;
        V.FBasePrType = Tip(baza);
        V.FBasePrWidth = baza.C_Latime;
        V.FBasePrHeight = baza.C_Total;
        // Sum of two profile measures: 40 and 20 give 60.
        V.FBasePrTotalInternalHeight = baza.C_Int + baza.C_BuzaBaza;
        V.SetIDUnicProfilBaza(baza.IDUnicProfil);
    }

    // The window or panel, and its order.
    void Pozitia() {
        if (L.IFereastra) {
            V.FOutsideOpening = SeDeschideInAfara(*L.IFereastra);
            V.FProfilesInFrameAreTurned = L.IFereastra->ProfileInversateIntExt();
            V.FWindowQty = L.IFereastra->NrBucatiTotal();
            V.FWindowType = L.IFereastra->TipEN();
        } else if (L.IPanou) {
            V.FOutsideOpening =
                L.IPanou->AreDeschidereExtInToc() || L.IPanou->AreFerUsaCreataCaFiindCuDeschidereExteriorSiNuAreCcv();
            // Replaces the sides of the opening with the whole panel: 2000 high and 3000 wide
            // gives 2000 for left and right, 3000 for top and bottom.
            V.FLeft = V.FRight = TruncDupaRotunjire(L.IPanou->Height());
            V.FUp = V.FDown = TruncDupaRotunjire(L.IPanou->Width());
        }
        // Outside the branches above because a window may be current together with its panel.
        // Without a panel the count is 0.
        V.FPanelQty = L.IPanou ? L.IPanou->NrBucati() : 0;

        const TObjComanda* pozitie = L.FereastraSauPanou();
        if (pozitie) {
            V.FPrSeries = pozitie->FSerieProfile;
            V.FPrSubSeries = pozitie->FSubSerieProfile;
        }
        if (const TComandaCFU* comanda = L.ComandaCurenta()) {
            // The count needs a window or panel, while the order's own series and sales areas
            // below are written without one.
            if (pozitie) V.FOfferWindowsQty = comanda->NrTotalFerestreUsi(mnfuToate);
            V.FOrderPrSeries = comanda->FSerieProfile;
            V.FOrderPrSubSeries = comanda->FSubSerieProfile;
            V.FCreationSalesAreas = comanda->FDateCreare.ZoneOf;
        }
        // Must come after the position and the order. A current profile supplies the series when
        // the position gave none, and the sales areas just taken from the order are emptied again.
        if (!L.IProfil.Cod.isEmpty() && V.FPrSeries.isEmpty()) {
            V.FPrSeries = L.IProfil.Serie;
            V.FCreationSalesAreas.clear();
        }
    }

    // Of the current profile, else of the window or panel.
    void Culorile() {
        const TProfil& profil = L.IProfil;
        const TObjComanda* pozitie = L.FereastraSauPanou();
        TCuloareSimplu nume;
        if (!profil.Cod.isEmpty()) {
            // With neither profile nor position, this name stays empty and the four colours below
            // are written as empty. Categories and codes come from a profile alone; a position
            // gives just names and the plating colour.
            nume = CuloareSimpluDinProfil(profil);
            V.FPrType = Tip(profil);
            V.FPrBaseColorCategory = profil.CulBaza.CategorieCuloare;
            V.FPrBaseColorCode = profil.CulBaza.CodCuloare;
            V.FPrIntAplColorCode = profil.CulAplInt.CodCuloare;
            V.FPrExtAplColorCode = profil.CulAplExt.CodCuloare;
            V.FPrRabbetAplColorCode = profil.CulAplFlt.CodCuloare;
            V.FPrExtPlatingColor = profil.CulPlcExt.Culoare;
        } else if (pozitie) {
            nume = pozitie->FCuloare;
            V.FPrExtPlatingColor = pozitie->CuloarePlc();
        }
        V.FPrBaseColor = nume.Baza;
        V.FPrIntAplColor = nume.AplInt;
        V.FPrExtAplColor = nume.AplExt;
        V.FPrRabbetAplColor = nume.AplFlt;
    }

    // Arch, cutting angles and welds.
    void Capetele() {
        // An added profile goes before the side it sits on, and a side before a divider. Exactly
        // one of them fills the ends.
        if (L.IPrSupLat) {
            CapeteleAdaosului(*L.IPrSupLat);
        } else if (const TLatura* latura = L.ILatura) {
            // The direction gives the height its sign: direction -1 and height 150 give -150.
            V.FPrArchHeight = latura->FDirBolta * latura->FHBolta;
            V.FPrAngle1 = latura->UnghiDebitareSt(true);
            V.FPrAngle2 = latura->UnghiDebitareDr(true);
            // The profile stores mechanical fixing, so a weld is its opposite, end by end.
            V.FPrWeld1 = !latura->FProfil.PrindereMecSt;
            V.FPrWeld2 = !latura->FProfil.PrindereMecDr;
            V.SetIDUnicProfilBaza(latura->FProfil.IDUnicProfil);
        } else if (const TImpartLat* bandou = L.IImpartLat) {
            const TUnghiuriDebBandou unghiuri = bandou->UnghiuriDebitare();
            V.FPrArchHeight = bandou->DirBolta * bandou->HBolta;
            V.FPrAngle1 = unghiuri.Unghi1;
            V.FPrAngle2 = unghiuri.Unghi2;
            V.SetIDUnicProfilBaza(bandou->Profil.IDUnicProfil);
        }
    }

    void CapeteleAdaosului(const TProfilSupLatura& adaos) {
        V.FPrWeld1 = adaos.FSuduraSt;
        V.FPrWeld2 = adaos.FSuduraDr;
        // Replaces the identifier that ProfilulDeBaza took from the profile below with that of the
        // added profile.
        V.SetIDUnicProfilBaza(adaos.FProfil.IDUnicProfil);

        // Without a current side the engine looks up the one that carries this profile. If there
        // is no side or no list, the welds and the identifier above are kept and the angles stay
        // unwritten.
        const TLatura* latura = L.ILatura ? L.ILatura : L.FFunctiiNV->LaturaPrSupLat(adaos);
        TProfileSupLatura* lista = latura ? latura->FProfileSupLatura.get() : nullptr;
        if (!lista) return;
        const int index = lista->IndexProfil(&adaos);
        V.FPrAngle1 = lista->Unghi1Pr(index, true);
        V.FPrAngle2 = lista->Unghi2Pr(index, true);
        V.FPrFallingOnEnd1Code = lista->CodPrStCarePicaPeAcesta(index);
        V.FPrFallingOnEnd2Code = lista->CodPrDrCarePicaPeAcesta(index);
    }

    TLegaturi& L;
    TFuncScriptVal& V;
};

} // namespace

void TLegaturi::CompleteazaValoriScript() {
    // Cleared before the filling, so code that checks the flag while it runs sees no request
    // pending.
    IValoriDeCompletat = false;
    TCompletare(*this).Element();
}

void TLegaturi::CompleteazaValoriScriptFeronerie() {
    // The general filling must go first, since it resets the object and would wipe the hardware
    // values. Those need the engine's own opening; the window's first opening, which Element
    // accepts, is not used here.
    CompleteazaValoriScript();
    if (IOchi) TCompletare(*this).Feronerie(*IOchi);
}
