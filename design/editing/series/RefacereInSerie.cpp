// One window on its way into another series: the outer frame, then the openings, then the sashes, then all that it carries.
#include "design/editing/series/RefacereInSerie.h"

#include "design/model/window/ReguliPozitie.h"
#include "platform/base/Formate.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/editing/series/MapareSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

#include <algorithm>

// Builds the replacement from the outside inwards, reading the old window and writing only into
// the new one. The frame comes first, because the new window is constructed from its profiles;
// then a recursive walk pairs each old opening with its new one and divides it, fills it or queues
// its sash. Queued sashes are built in rounds after the walk, and each walks its own inside, which
// may queue more. Accessories, added profiles and hardware sets follow once the sashes stand.
// Trouble goes to the message nodes, and an exception drops the unfinished window.
std::unique_ptr<TFereastraUsa> TRefacereInSerie::Construieste() {
    std::optional<TPastreazaIDuri> iduri;
    // Only an irregular window needs this guard. It is held in an optional declared at the top so
    // that it lives until the method returns.
    if (FVeche.EsteFormaNereg()) iduri.emplace(*FVeche.FVarDefO, FVeche);
    std::unique_ptr<TFereastraUsa> noua = FVeche.EsteFormaNereg() ? TocNeregulat() : TocDreptunghiular();
    PreiaDatele(*noua);

    RefaceOchiSerie(*noua->OchiRadacina(), *FVeche.OchiRadacina());
    // RefaceCcvSerie can push onto the same list, so each round takes the list away before looping
    // over it. A sash that holds two sashes takes two rounds, of one and then two entries, and the
    // third test finds the list empty.
    while (!CcvDeRefacut.empty()) { // a sash may hold sashes of its own
        std::vector<TCcvDeRefacut> cercevele = std::exchange(CcvDeRefacut, {});
        // Inactive leaves go to the front, as the old openings tell, and within both groups the
        // order of the walk is kept.
        std::ranges::stable_partition(cercevele, &TOchi::Inactiv,
                                      &TCcvDeRefacut::OchiV); // the active leaf needs its partner
        for (const auto& [ochiV, ochiN] : cercevele) RefaceCcvSerie(*ochiN, *ochiV);
    }

    for (const TAccesoriu& accesoriu : FVeche.FAccesorii->FAccesorii) noua->FAccesorii->AddSimple(accesoriu, true);
    noua->FAccesorii->SetInclusInComandaLaToate(*FVeche.FAccesorii);
    RefaceProfileSup(*noua);
    noua->Seteaza_TLatura_LBaza_si_LTocPeCareSta();
    // The equalised window is another object, so it must take the place of the first before
    // hardware, colours and accessories are finished on it.
    if (auto egalizata = noua->FereastraEgalizataDacaSaBifat(&FNod)) noua = std::move(egalizata);
    if (!noua->RefaceSeturiFeronerieDacaTrebuie()) throw CerceveauaNuPoateFiPusa(FVeche);
    if (noua->FCuloare != FVeche.FCuloare) noua->RefaceCuloriAccesorii(); // a member's change with its panel
    noua->FAccesorii->PostAddAll();
    return noua;
}

// ---- The outer frame ----

// All but the colour, which follows from the new profiles.
TDateFerUsa TRefacereInSerie::DateleFerestrei() {
    // Starting from a copy carries over each field not set below. The colour in it is still the
    // old one, so both callers overwrite it before they construct the window.
    TDateFerUsa date = FVeche.DateFerUsa();
    date.SerieProfile = FMapare.Noua().Serie;
    date.SubSerieProfile = FMapare.Noua().SubSerie;
    date.TipSGToc = FMapare.Setare(u"TIPSGTOC"_s);
    date.TipSGCcv = FMapare.Setare(u"TIPSGCCV"_s);
    date.GrupaFero = FMapare.Setare(u"GrupaFeronerie"_s);
    date.TipScurgere = FMapare.Setare(u"TIPSCURGERE"_s);
    TDataSet& scurgeri = FMapare.Catalog().cdsScurgere;
    // The table is searched only when it is open. A closed table or an unknown type leaves the
    // code empty.
    const bool areScurgere = scurgeri.Active() && scurgeri.Locate(u"TipScurgere"_s, date.TipScurgere);
    date.CodTipScurgere = areScurgere ? ValoareCampText(scurgeri, u"Cod"_s) : QString();
    // A glass unit without a successor stays as it is.
    date.Termopan = FMapare.Termopan(FVeche.DenTermopanImplicit()).value_or(FVeche.FTermopanImplicit);
    return date;
}

std::unique_ptr<TFereastraUsa> TRefacereInSerie::TocDreptunghiular() {
    const auto latura = [this](TPozitieProfilSDSJ loc) {
        return FMapare.InlocuiesteProfilSerie(FVeche.Toc()->ProfilLatura(loc), loc, nullptr, FNod);
    };
    // The four sides share one type, so a swapped argument would still compile: the joints take
    // left, right, top, bottom, while the constructor takes left, top, right, bottom.
    TProfil dreapta = latura(ppDr), stanga = latura(ppSt), sus = latura(ppSus), jos = latura(ppJos);
    FVeche.FFunctiiNV->SeteazaImbinarileLaColturi(FMapare.Catalog().cdsImbinariColt, stanga, dreapta, sus, jos);
    TDateFerUsa date = DateleFerestrei();
    date.Culoare = CuloareSimpluDinProfil(sus);
    return std::make_unique<TFereastraUsa>(date, stanga, sus, dreapta, jos, FVeche.FNVEng);
}

std::unique_ptr<TFereastraUsa> TRefacereInSerie::TocNeregulat() {
    std::unique_ptr<TFormaNereg> forma = RefaceFormaSerie(*FVeche.FFormaNereg, *FVeche.FFormaNereg);
    VerificaBoltele(*forma, *FVeche.FFormaNereg);
    TDateFerUsa date = DateleFerestrei();
    // The top side must be read before the shape is moved into the window on the next line.
    date.Culoare = CuloareSimpluDinProfil(forma->LaturaSus()->FProfil);
    return std::make_unique<TFereastraUsa>(date, std::move(forma), FVeche.FNVEng);
}

// Returns the ring of a frame or sash on that outline, with the successors of the old ring's profiles and their joints.
std::unique_ptr<TFormaNereg> TRefacereInSerie::RefaceFormaSerie(const TFormaNereg& contur, const TFormaNereg& veche) {
    std::unique_ptr<TFormaNereg> forma =
        FormaCuProfileInlocuite(contur, veche, [this](const TProfil& profil, const TLatura& loc) {
            return FMapare.InlocuiesteProfilSerie(profil, loc.PozitieInCatalog(), nullptr, FNod);
        });
    forma->FImpartireInainteDeVer6 = veche.FImpartireInainteDeVer6;
    // This compares addresses, not contents. The frame passes its old shape as both outline and
    // source of profiles, while a sash passes the inner outline of its new opening and its old
    // ring, and so skips this step.
    if (&contur == &veche) forma->CalculeazaPuncteInterioare();
    FVeche.FFunctiiNV->SeteazaImbinarileLaColturi(FMapare.Catalog().cdsImbinariColt, *forma, true, false);
    return forma;
}

// ---- What the window carries ----

void TRefacereInSerie::PreiaDatele(TFereastraUsa& noua) {
    PreiaLocul(noua, FVeche);
    PreiaTexteleSiPreturile(noua, FVeche);
    PreiaOptiunile(noua, FVeche);
    noua.FDateCreare = FVeche.FDateCreare;
    noua.SetTipImbColtDorita(FVeche.TipImbColtDorita());
    noua.SetGrupaFeronerieImplicita(FVeche.GrupaFeronerieImplicita());

    // What the new series decides.
    if (!noua.InPanou()) noua.SetTipMontaj(FMapare.TipMontaj(FVeche.TipMontaj()));
    if (const TComandaCFU* comanda = noua.ParinteComanda()) PreiaAdausurileSeriei(noua, *comanda);
    noua.SetPermiteImbTehnoHFL(!FMapare.Setare(u"PermiteImbTehnoHFL"_s).isEmpty());
    // Two fallbacks follow each other: a text that is no number counts as ordinal 0, and an
    // ordinal without a member of the enum gives ttbDescExtInToc.
    const int inversare = TextInIntreg(FMapare.Setare(u"TipInversareTocIntExt"_s)).value_or(0);
    noua.SetTipInversareTocIntExt(MembruDinOrdinal<TTipInversareTocIntExt>(inversare).value_or(ttbDescExtInToc));
    const TProfil& sus = *noua.OchiRadacina()->PProfilSus();
    // Cladding colours would mean nothing on a top profile without outer cladding, so both are
    // emptied.
    if (!sus.ArePlacareExt()) noua.Stocat().FCuloarePlc = noua.Stocat().FCuloarePlcObs = QString();
    // A move between sub-series of one series keeps the hardware colour; it is chosen again only
    // when the series itself differs.
    if (noua.FSerieProfile != FVeche.FSerieProfile) {
        TBazaDateCDS& catalog = FMapare.Catalog();
        noua.SetCuloareFeronerieImplicita(noua.FFunctiiNV->CuloareFeronerieImplicita(
            CuloareSimpluDinProfil(sus), catalog.cdsCuloriApl, catalog.cdsCulori, FVeche.AreDeschidereIntInToc()));
    }
    AlegeOptiunile(noua);
}

// The defaults of the new sub-series, and those of the old options that the new series has.
void TRefacereInSerie::AlegeOptiunile(TFereastraUsa& noua) {
    noua.FOptiuniSel.Clear();
    BifeazaOptiunileImplicite(noua, FMapare.Catalog());
    TDataSet& optiuni = FMapare.Catalog().cdsOptiuniSel;
    if (!optiuni.Active()) return;
    // With defaults A and B, old options B and C, and a new series that knows A and B, the result
    // is A and B: B is not added twice and C is dropped.
    for (const QString& optiune : FVeche.FOptiuniSel)
        if (optiuni.Locate(u"Cod"_s, optiune)) AdaugaDacaLipseste(noua.FOptiuniSel, optiune);
}

void TRefacereInSerie::RefaceProfileSup(TFereastraUsa& noua) {
    if (!FVeche.FFormaNereg) return;
    noua.FPrSup->CopiazaProfileSupLatura(*FVeche.FFormaNereg, true);
    for (const TLatura* latura : *noua.FFormaNereg) {
        for (TProfilSupLatura* adaus : latura->FProfileSupLatura->ListaProfile()) {
            // This has to come before the test below, so that the profile taken from the new side
            // is the one tested and mapped.
            if (adaus->FEsteBuzaToc) adaus->FProfil = latura->ProfilBuzaFictivCaAdausToc();
            if (adaus->EsteProfil())
                adaus->FProfil =
                    FMapare.InlocuiesteProfilSerie(adaus->FProfil, latura->PozObligatorieProfil(), nullptr, FNod);
        }
    }
    noua.FPrSup->Recalculeaza();
}

// ---- Openings and sashes ----

void TRefacereInSerie::RefaceOchiSerie(TOchi& ochiN, TOchi& ochiV) {
    // The number has to be in place before the division, which finds the opening to divide by its
    // number.
    ochiN.SeteazaFortatNrOchi(ochiV.FNrOchi);
    if (ochiV.EOchiImpartit()) {
        // A failed division leaves this opening without its settings and its children unvisited,
        // but the walk goes on with its siblings.
        if (!RefaceImpartirea(ochiN, ochiV)) return;
    } else if (ochiV.EOchiCuCcv()) {
        // Only the pair is noted here; the settings below are taken over before the sash exists.
        CcvDeRefacut.push_back({&ochiV, &ochiN});
    } else {
        RefaceUmplutura(ochiN, ochiV);
    }
    PreiaSetarileOchiului(ochiN, ochiV);
}

bool TRefacereInSerie::RefaceImpartirea(TOchi& ochiN, TOchi& ochiV) {
    const auto inlocuieste = [&](const TProfil& profil, int index) {
        return FMapare.InlocuiesteProfilSerie(profil, ppNu, ochiV.GetOchiuri(index), FNod);
    };
    if (!ochiV.FFormaNereg)
        ImparteDreptunghiul(ochiN, ochiV);
    else if (!ImparteCaInOchiul(ochiN, ochiV, inlocuieste, &FNod))
        return false;
    // The division may have given fewer openings than before, so the walk stops at the shorter
    // count.
    for (int i = 0; i < ochiN.NrOchiuri() && i < ochiV.NrOchiuri(); ++i)
        RefaceOchiSerie(*ochiN.GetOchiuri(i), *ochiV.GetOchiuri(i));
    return true;
}

// The last child takes what the others leave of the new opening.
void TRefacereInSerie::ImparteDreptunghiul(TOchi& ochiN, TOchi& ochiV) {
    std::vector<double> marimi = ochiV.FDimImpartire;
    NV_CHECK(int(marimi.size()) == ochiV.NrOchiuri());
    // The last size starts as the whole opening and loses the others in the loop. For a width of
    // 1000, old sizes 300, 300 and 350 and two bars, it becomes 1000 - 300 - 300 = 400.
    marimi.back() = ochiV.FImpartire == imORIZONTAL ? ochiN.FHeight : ochiN.FWidth;
    TProfilTeuri bandouri;
    for (int i = 0; i < ochiV.NumarBandouri(); ++i) {
        marimi.back() -= marimi[size_t(i)];
        bandouri.push_back(FMapare.InlocuiesteProfilSerie(ochiV.GetProfilTeuri(i), ppNu, ochiV.GetOchiuri(i), FNod));
    }
    ochiN.FParinteFereastraUsa->ImparteOchiDupaNr(ochiN.FNrOchi, ochiV.FImpartire, ochiV.NrOchiuri(), marimi, bandouri);
    // This message makes SchimbaFerUsaIntern discard the new window, so a lost division never
    // reaches the order.
    if (ochiN.NrOchiuri() != ochiV.NrOchiuri()) FNod.AddChild(FVeche.FRS->rsSauPierdutImpartiriLaRefacereaFerestrei);
    // All children get their old numbers before the walk divides any of them by number.
    for (int i = 0; i < ochiN.NrOchiuri(); ++i) ochiN.GetOchiuri(i)->SeteazaFortatNrOchi(ochiV.GetOchiuri(i)->FNrOchi);
}

void TRefacereInSerie::RefaceUmplutura(TOchi& ochiN, TOchi& ochiV) {
    ochiN.SchimbaSimpluTermopan(FMapare.Termopan(ochiV.DenTermopan()).value_or(ochiV.FTermopan));
    ochiN.FActiv = ochiV.FActiv;
    ochiN.SetDeschidereInterior(ochiV.DeschidereInterior());
    // The copying happens inside this condition, so it runs with or without a warning node. With a
    // node, lost bars also lead SchimbaFerUsaIntern to refuse the window; without one they are
    // dropped silently.
    if (FVeche.FFunctiiNV->CopiazaSprosuri(ochiN, ochiV) || !FNodWarn) return;

    const TNVTrsStringsV2& rs = *FVeche.FRS;
    const QString geam = FVeche.FNVEng->TradDate()->TraduceBazaDeDate({ttTermopan}, ochiN.DenTermopan());
    FNodWarn->AddChild(FormateazaMesaj(
        rs.rsGeamXX, {ochiV.NrUmpluturaStr(false), FormateazaMesaj(rs.rsGeamulXNuPermiteSprosuriInterioare, {geam})}));
}

void TRefacereInSerie::RefaceCcvSerie(TOchi& ochiN, TOchi& ochiV) {
    // A shaped opening has its inner outline computed anew, since the sash ring is drawn on it and
    // must fit the new frame.
    if (ochiN.FFormaNereg) ochiN.Reface_FormaNC_Int();
    if (!ochiN.FFormaNC_Int) throw CerceveauaNuPoateFiPusa(FVeche);
    const TRama& ccvV = *ochiV.FRama;
    std::unique_ptr<TFormaNereg> forma = RefaceFormaSerie(*ochiN.FFormaNC_Int, *ccvV.FN());
    // The hardware depends on the type of the new top profile, so the ring must exist by now and
    // must not yet have been moved into the opening.
    const TCerceveaNoua ccv = FMapare.SchimbaFeroneriaCcv(ochiV, forma->LaturaSus()->FProfil.TipProfil, FNodWarn);
    PuneCerceveaCaInOchiul(ochiN, ochiV, ccv, std::move(forma));
    ochiN.FRama->SetProfilLacrimar(FMapare.InlocuiesteProfilSerie(ccvV.FProfilLacrimar, ppJos, nullptr, FNod));
    // The inside of the new sash is walked like the root opening, and sashes found there wait for
    // the next round.
    RefaceOchiSerie(*ochiN.FRama->FOchi, *ccvV.FOchi);
}
