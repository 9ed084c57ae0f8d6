// Changes of irregular windows: a new outline, a moved bar, a new size of an opening or of the whole. Each prepares what
// is to change and has the window rebuilt from it (SchimbareDimensiuni.h).
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/SchimbareDimensiuni.h"
#include "design/engine/NVEngine.h"
#include "design/model/Clonare.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"

namespace {

// A copy to change and to rebuild from. It claims the original's place, which the rebuilt window inherits.
std::unique_ptr<TFereastraUsa> CopieDeLucru(TFereastraUsa& fereastra) {
    // The selection has to come along, because FereastraScalata takes the selected side from the
    // copy's own outline.
    auto copie = CloneazaFereastraUsa(fereastra, fereastra.FNVEng, {.PastreazaCoduri = true, .CuSelectie = true});
    copie->Stocat().FPozitie = fereastra.Pozitie();
    copie->Stocat().FParinteCustomComanda = fereastra.ParinteCustomComanda();
    copie->FParintePanou = fereastra.FParintePanou;
    return copie;
}

// The point at that distance from one end of a side's base side. Typed distances have single precision.
TKSPointD PunctPeLaturaBaza(const TLatura& latura, TTipCotaProfil linie, float distanta, bool deLaSfarsit) {
    // Bars can end on a side that is itself split, so the distance is measured along FLBaza. For a
    // base side 1000 long and a distance of 300 from its end, the point lies 700 from P1. The
    // subtraction is done in double and only its result is narrowed.
    const TLatura& baza = *latura.FLBaza;
    const float deLaInceput = deLaSfarsit ? float(baza.LengthC(linie) - distanta) : distanta;
    return PunctLaDistantaDeP1(baza.P1C(linie), baza.P2C(linie), deLaInceput);
}

// Builds the line on which the bar must lie for the typed value. For a distance, one end of the
// bar stays and the other is placed anew on the base side it meets. Empty when the bar lacks one
// of its two sides or the kind of value is not handled here; the caller then changes nothing.
std::optional<TEcuatieDreapta> DreaptaPentruValoare(const TImpartLat& bandou, float valoare, TCotaBandouSelectat cota) {
    if (!bandou.LatInt1 || !bandou.LatInt2) return {};
    switch (cota) {
    case tcbsLatBaza1P1:
    case tcbsLatBaza1P2:
        return EcuatieDreapta(PunctPeLaturaBaza(*bandou.LatInt1, cp0, valoare, cota == tcbsLatBaza1P2), bandou.P2());
    case tcbsLatBaza2P1:
    case tcbsLatBaza2P2:
        return EcuatieDreapta(bandou.P1(), PunctPeLaturaBaza(*bandou.LatInt2, cp0, valoare, cota == tcbsLatBaza2P2));
    // As the first two cases, but measured on the side's total line instead of its zero line.
    // Arched bars can't be set this way.
    case tcbsLatBaza1P1T:
    case tcbsLatBaza1P2T:
        if (bandou.AreBolta()) return {};
        return EcuatieDreapta(PunctPeLaturaBaza(*bandou.LatInt1, cpTotal, valoare, cota == tcbsLatBaza1P2T),
                              bandou.P2());
    // The bar turns about its middle, so both ends may move. The second point only gives the
    // direction: it starts 1000 to the right of the middle and is turned by the negated angle in
    // degrees. A value of 0 makes the bar horizontal.
    case tcbsUnghi: {
        const TKSPointD mijloc = MijloculSegmentului(bandou.P1(), bandou.P2());
        return EcuatieDreapta(mijloc, RotestePunct(mijloc, {mijloc.X + 1000, mijloc.Y}, float(InRadiani(-valoare))));
    }
    default: return {};
    }
}

// What has to move for an opening to get wider or higher.
struct TMargineMobila {
    TImpartLat* Bandou = nullptr;
    int Semn = 0;       // +1: the bar lies right of or below the opening
    bool Tocul = false; // no bar on either side: the search reached the outer frame
};

// Climbs outwards from the opening until a bar bounds it in the wanted direction. From an opening
// in a ring it goes on to the opening that holds the ring; a ring held by none is the outer frame.
// An empty result, with neither bar nor Tocul, means that the size can't be changed by this route.
TMargineMobila CautaMargineaMobila(TOchi* ochi, bool peLatime) {
    while (ochi) {
        if (ochi->FParinteRama) {
            if (!ochi->FParinteRama->FParinteOchi) return {.Tocul = true};
            ochi = ochi->FParinteRama->FParinteOchi;
            continue;
        }
        TOchi* parinte = ochi->FParinteOchi;
        const TFormaNereg* forma = ochi->FFormaNereg.get();
        if (!parinte || !forma) return {};
        const TLatura* inainte = peLatime ? forma->LaturaDreaptaVerticalaSt() : forma->LaturaDreaptaOrizontalaSus();
        const TLatura* dupa = peLatime ? forma->LaturaDreaptaVerticalaDr() : forma->LaturaDreaptaOrizontalaJos();
        // Both edges must be straight and vertical, or horizontal for a height, even though only
        // one of them will move.
        if (!inainte || !dupa) return {};
        // An edge belongs to a bar of the parent when its profile has the same unique id. The
        // right or lower bar is tried first, so the left or upper one moves only when the other
        // edge has none.
        for (const auto& [latura, semn] : {std::pair(dupa, 1), std::pair(inainte, -1)})
            if (const int index = parinte->IndexBandou(latura->FProfil.IDUnicProfil); index >= 0)
                return {parinte->PImpartLatNereg(index), semn};
        // Neither edge comes from a bar of this parent, so the search goes on with the parent's
        // own edges.
        ochi = parinte;
    }
    return {};
}

// The opening, or the one that holds its sash, is as wide or as high as its window.
bool CuprindeToataFereastra(TOchi& ochi, bool peLatime) {
    TFereastraUsa& fereastra = *ochi.FParinteFereastraUsa;
    const auto cuprinde = [&](const TOchi* candidat) {
        return candidat && std::abs(peLatime ? fereastra.Width() - candidat->FWidth
                                             : fereastra.Height() - candidat->FHeight) <= TolerantaMarime;
    };
    // An opening inside a sash is smaller than the window by the profiles around it, so the
    // opening that holds the sash is measured as well.
    const TRama* rama = ochi.RamaInCareEste();
    return cuprinde(&ochi) || (rama && cuprinde(rama->FParinteOchi));
}

// Returns the window rebuilt with a frame of that size. Null, with a message, when it can't have the size asked for.
std::unique_ptr<TFereastraUsa> FereastraScalata(TFereastraUsa& fereastra, TKSPointD toc, TKSPointD dimensiuniCerute,
                                                TStringTreeNode* nod) {
    const double zoomX = toc.X / fereastra.Width(), zoomY = toc.Y / fereastra.Height();
    TNVEngine& engine = *fereastra.FNVEng;
    TSchimbareDimensiuni& schimbare = *engine.SchimbDim();
    // Written as a negation so that NaN is refused too, along with zero and negative factors. The
    // finite test catches a division by a width or height of 0.
    if (!(zoomX > 1e-10 && zoomY > 1e-10) || !std::isfinite(zoomX * zoomY)) {
        // The message quotes the size asked for, which differs from the frame's when a total size
        // was given.
        nod->AddChild(schimbare.MarimeRefuzata(dimensiuniCerute.X, dimensiuniCerute.Y));
        return nullptr;
    }
    const auto copie = CopieDeLucru(fereastra);
    // The selected side is handed over with its own ends and arch, so that only the scaling below
    // changes the outline. The window must have a selected side here.
    const TLatura& selectata = *copie->FFormaNereg->FLaturaSelectata;
    const auto forma = schimbare.FormaNeregNoua(copie->FFormaNereg, selectata.P1(), selectata.FHBolta,
                                                selectata.FDirBolta, selectata.P2());
    if (forma->Scaleaza(zoomX, zoomY)) return schimbare.SchimbaDimFerUsa(*copie, forma.get(), false, 0, 0, nod);
    nod->AddChild(FormateazaMesaj(engine.RS()->rsBoltaNuPermiteDimensiunileXX,
                                  {FloatInText(dimensiuniCerute.X), FloatInText(dimensiuniCerute.Y)}));
    return nullptr;
}

// Returns the size of the frame with which the window gets that total size. The additional profiles of an arch may reach
// further out once it has another form: the frame then yields to them. Without a total width or height it keeps its own.
TKSPointD MarimeaTocului(TFereastraUsa& fereastra, std::optional<double> totalWidth,
                         std::optional<double> totalHeight) {
    // For a total width of 1200 with additional profiles reaching 30 out on the left and 20 on the
    // right, the frame gets 1150.
    const auto faraAdaosuri = [&](const TProfileSupPeLaturi& adaosuri) {
        return KSPointD(totalWidth ? *totalWidth - adaosuri.FC_TotalExtSt - adaosuri.FC_TotalExtDr : fereastra.Width(),
                        totalHeight ? *totalHeight - adaosuri.FC_TotalExtSus - adaosuri.FC_TotalExtJos
                                    : fereastra.Height());
    };
    TKSPointD toc = faraAdaosuri(*fereastra.FPrSup);
    if (fereastra.FPrSup->NrTotalProfile() == 0) return toc;
    // The reach depends on the form and the form on the size, so the size is found by repetition.
    // With a total of 1200 and a reach of 50 the first guess is 1150; if the reach there is 52,
    // the next is 1148, and if it is still 52 there, 1148 is returned. A size that drops to 0 or
    // below ends the loop, and FereastraScalata refuses it.
    for (int incercare = 0; incercare < 6 && toc.X > 0 && toc.Y > 0; ++incercare) {
        // Each try scales a fresh copy of the unchanged window, so the factors don't multiply from
        // one try to the next.
        const auto proba = CopieDeLucru(fereastra);
        // An outline that can't have that size comes near it, and so tells the reach as well.
        proba->FFormaNereg->Scaleaza(toc.X / fereastra.Width(), toc.Y / fereastra.Height());
        // The reach may be read only after the inner points and then the additional profiles have
        // been recalculated for the scaled outline.
        proba->FFormaNereg->CalculeazaPuncteInterioare();
        proba->FPrSup->Recalculeaza();
        const TKSPointD inainte = std::exchange(toc, faraAdaosuri(*proba->FPrSup));
        if (toc.SimilarTo(inainte, TolerantaCalcul)) return inainte;
    }
    // When six tries don't settle it, the last size calculated is used.
    return toc;
}

} // namespace

// The node carries only the window's name. Whoever adds it must afterwards show it or delete it
// when it got no messages, else an empty title stays in the tree.
TStringTreeNode* TVariabile_DefOchiuri::AdaugaNodFereastra(const TFereastraUsa& FerUsa) {
    return FVarNV->Mesaje->AddChild(FFunctiiNV->FormateazaDenumire(FerUsa, false, false, true));
}

void TVariabile_DefOchiuri::RefuzaMarimea(const TFereastraUsa& FerUsa, double Latime, double Inaltime) {
    TStringTreeNode* nod = AdaugaNodFereastra(FerUsa);
    nod->AddChild(FNVEng->SchimbDim()->MarimeRefuzata(Latime, Inaltime));
    AfiseazaSauStergeNodul(nod);
}

bool TVariabile_DefOchiuri::ModificaFormaNeregDirect(TFereastraUsa*& FerV, const TFormaNereg* FormaModif,
                                                     bool swClearTreeView, bool swSeMiscaBandou, double X_Bandou,
                                                     double Y_Bandou) {
    TComandaCFU* comanda = FerV->ParinteComanda();
    // Refused without a message, and before the tree is cleared, so earlier messages stay.
    if (FerV->NrTotalOchiuri() == 1 || !comanda) return false;
    if (swClearTreeView) FVarNV->Mesaje->Clear();
    TStringTreeNode* nod = AdaugaNodFereastra(*FerV);
    // Must precede CotaVedereIntExt, which mirrors by this switch: seen from outside, X 300 in a
    // window 1000 wide becomes 700.
    swDesenVedereDinInterior = FerV->DesenVedereInterior();
    auto noua = FNVEng->SchimbDim()->SchimbaDimFerUsa(*FerV, FormaModif, swSeMiscaBandou,
                                                      CotaVedereIntExt(FerV->Width(), X_Bandou), Y_Bandou, nod);
    // A message under the node refuses the change even if a window was built. This is read before
    // the next line, which may delete the node.
    const bool inlocuita = noua && !nod->HasChildren();
    TStringTreeNode::DeleteAndNilIfEmpty(nod);
    if (inlocuita) {
        // The position is read while FerV is still the old window, and FerV is redirected before
        // the move empties the pointer. From then on the order owns the new window.
        const int pozitie = FerV->Pozitie();
        FerV = noua.get();
        comanda->SetFereastraUsaDupaPozitie(pozitie, std::move(noua));
        if (FormProprietati_RefaceProprietatiFer) FormProprietati_RefaceProprietatiFer(false);
    }
    // Only a call that cleared the tree shows it; otherwise that is left to the caller.
    if (swClearTreeView && FVarNV->Mesaje->Count() > 0 && FAfiseazaMesajeTree) FAfiseazaMesajeTree(false);
    return inlocuita;
}

bool TVariabile_DefOchiuri::ModificaValoareBandouSelNereg(TFereastraUsa*& FerUsa, float Value,
                                                          TCotaBandouSelectat TipCota) {
    TImpartLat* bandou = FerUsa->ImpLatSelectat();
    const int grupa = bandou ? bandou->IDGrupa : 0;
    // A bar that belongs to a group is changed through the bar that stands for the whole group,
    // not through the selected piece.
    if (grupa > 0) bandou = FerUsa->ImpartLatGrupa(grupa);
    const auto dreapta = bandou ? DreaptaPentruValoare(*bandou, Value, TipCota) : std::nullopt;
    if (!dreapta) return false;

    const auto seteazaDreapta = [&](const TEcuatieDreapta& noua) {
        if (grupa > 0) {
            FerUsa->ImpartLatGrupa(grupa)->DreaptaImp = noua;
            // The group's divisions follow from its line, so they are recalculated after each
            // change of it, also when the old line is put back.
            FerUsa->OchiImpartLatGrupa(grupa)->RecalculeazaImpartireNeregGrupata();
        } else {
            bandou->DreaptaImp = noua;
        }
    };
    // The line is changed in the window itself, not in a copy, so the old one is kept for a
    // refusal. After success FerUsa is already another window and nothing is put back.
    const TEcuatieDreapta veche = bandou->DreaptaImp;
    seteazaDreapta(*dreapta);
    if (ModificaFormaNeregDirect(FerUsa, nullptr, true, false, 0, 0)) return true;
    seteazaDreapta(veche); // else the next rebuild would carry out the refused change
    return false;
}

std::unique_ptr<TFereastraUsa> TVariabile_DefOchiuri::ModificaDimOchiFerUsaNereg(TOchi& Ochi, double NWidth,
                                                                                 double NHeight) {
    const double difX = NWidth - Ochi.FWidth, difY = NHeight - Ochi.FHeight;
    // Null without a message: the size is already the one asked for.
    if (difX == 0 && difY == 0) return nullptr;
    TFereastraUsa& fereastra = *Ochi.FParinteFereastraUsa;
    const auto copie = CopieDeLucru(fereastra);
    // The bars to be moved must be those of the copy, so the opening is looked up there by its
    // number.
    TOchi* ochi = copie->GetOchiDupaNr(Ochi.FNrOchi);

    const TMargineMobila peX = difX != 0 ? CautaMargineaMobila(ochi, true) : TMargineMobila();
    if (peX.Bandou) {
        // To widen an opening from 800 to 850, a bar on its right moves by +50 and one on its left
        // by -50.
        peX.Bandou->DreaptaImp = DreaptaDeplasataPeX(peX.Bandou->DreaptaImp, difX * peX.Semn);
        TFereastraUsa::MiscaIntersectieTocPragDupaBandouVert(peX.Bandou, copie->FFormaNereg,
                                                             peX.Bandou->DreaptaImp.X(0));
    }
    const TMargineMobila peY = difY != 0 ? CautaMargineaMobila(ochi, false) : TMargineMobila();
    if (peY.Bandou) peY.Bandou->DreaptaImp = DreaptaDeplasataPeY(peY.Bandou->DreaptaImp, difY * peY.Semn);

    // Where no bar can move, the whole window changes.
    const bool totX = peX.Tocul && CuprindeToataFereastra(Ochi, true),
               totY = peY.Tocul && CuprindeToataFereastra(Ochi, false);
    const bool seMuta = peX.Bandou || peY.Bandou;
    if (seMuta || !(totX || totY)) FVarNV->Mesaje->Clear();
    // Each direction that changes needs a bar to move or an opening that spans the window. If one
    // direction has neither, the other is not carried out either.
    if ((difX != 0 && !peX.Bandou && !totX) || (difY != 0 && !peY.Bandou && !totY)) {
        RefuzaMarimea(fereastra, NWidth, NHeight);
        return nullptr;
    }
    // Bars first, then the frame: when the width needs a bar and the height the whole window, the
    // scaling starts from the window already rebuilt with the moved bar. If that rebuild fails,
    // nothing is scaled.
    std::unique_ptr<TFereastraUsa> mutata = seMuta ? ModificaFerUsaNeregDirect(*copie, nullptr) : nullptr;
    if (seMuta && (!mutata || !(totX || totY))) return mutata;
    TFereastraUsa& deScalat = mutata ? *mutata : fereastra;
    // Only the direction that the frame must take up gets the difference. In a window of 2000 x
    // 1500, an opening going from 1500 to 1600 high gives a frame of 2000 x 1600.
    const TKSPointD toc{deScalat.Width() + (totX ? difX : 0), deScalat.Height() + (totY ? difY : 0)};
    TStringTreeNode* nod = AdaugaNodFereastra(deScalat);
    auto scalata = FereastraScalata(deScalat, toc, toc, nod);
    AfiseazaSauStergeNodul(nod);
    return scalata;
}

std::unique_ptr<TFereastraUsa> TVariabile_DefOchiuri::ModificaDimFerUsaNereg(TFereastraUsa& FerUsa,
                                                                             std::optional<double> NTotalWidth,
                                                                             std::optional<double> NTotalHeight) {
    if (!FerUsa.FFormaNereg) return nullptr;
    TStringTreeNode* nod = AdaugaNodFereastra(FerUsa);
    // Used only for the message of a refusal; the frame's size is worked out separately.
    const TKSPointD total{NTotalWidth.value_or(FerUsa.TotalWidth()), NTotalHeight.value_or(FerUsa.TotalHeight())};
    auto noua = FereastraScalata(FerUsa, MarimeaTocului(FerUsa, NTotalWidth, NTotalHeight), total, nod);
    AfiseazaSauStergeNodul(nod);
    return noua;
}

std::unique_ptr<TFereastraUsa> TVariabile_DefOchiuri::ModificaFerUsaNeregDirect(TFereastraUsa& FerUsa,
                                                                                TStringTreeNode* Nod) {
    TStringTreeNode* nod = Nod ? Nod : AdaugaNodFereastra(FerUsa);
    auto noua = FNVEng->SchimbDim()->SchimbaDimFerUsa(FerUsa, nullptr, false, 0, 0, nod);
    // A node given by the caller stays with its messages, for the caller to read and to show or
    // delete.
    if (!Nod) AfiseazaSauStergeNodul(nod);
    return noua;
}
