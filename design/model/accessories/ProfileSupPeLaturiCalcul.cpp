// The geometry of a position's additional profiles: where the layers of neighbouring sides cross, the four corners of
// every profile, and what they all add to the position's size.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

#include <tuple>

namespace {

// By how many degrees an arch and its neighbour may miss one line when profiles that only one of them has still end
// square. Beyond it they reach as far as the other's line, as on any flatter arch. A half-round window may be made almost a
// fifth wider before it counts as one.
constexpr double AbatereCapatDrept = 10;

// The lines between the layers of a list: level 0 is its side from Start to Sfarsit, level i the outer edge of profile i.
std::vector<TDreaptaSauCerc> Niveluri(const TProfileSupLatura& lista, TKSPointD start, TKSPointD sfarsit) {
    const TLatura& latura = *lista.FLatura;
    std::vector<TDreaptaSauCerc> niveluri;
    for (int nivel = 0; nivel <= lista.Count(); ++nivel) {
        const double inaltime = lista.C_TotalPart(nivel);
        TDreaptaSauCerc linie = latura.LinieLaAdancimea(-inaltime);
        if (latura.NuAreBolta()) std::tie(linie.P1, linie.P2) = SegmentParalelLaDistanta(start, sfarsit, inaltime);
        niveluri.push_back(linie);
    }
    return niveluri;
}

// Crosses every level of a list with every level of its neighbour at the corner where the list starts.
void IntersecteazaColtul(const TProfileSupLatura& lista, const TProfileSupLatura& stanga) {
    const TLatura& latura = *lista.FLatura;
    // A line that touches an arch crosses the arch's outer levels twice, equally far from the corner: the crossing on the
    // arch's side counts.
    const TLatura& arcuita = latura.AreBolta() ? latura : *stanga.FLatura;
    const auto spreBolta = [&](const TKSPointD& capat) {
        return arcuita.AreBolta() ? PunctLaDistantaDeP1(capat, arcuita.PMijlocPeBolta(), 0.001) : capat;
    };
    const auto aleEi = Niveluri(lista, latura.P1(), latura.P2());
    const auto aleStangii = Niveluri(stanga, latura.FLSt->P1(), latura.P1());
    // Where an arch and another side run on into each other, profiles on one of them alone end square.
    const bool peOSinguraLatura = arcuita.AreBolta() && (lista.Count() == 0 || stanga.Count() == 0) &&
                                  std::abs(latura.UnghiCuLatSt() - 180) <= AbatereCapatDrept;
    for (int i = 0; i <= lista.Count(); ++i) {
        TProfilSupLatura *subNivel = lista.GetProfile(i), *pesteNivel = lista.GetProfile(i + 1);
        if (subNivel) subNivel->FCercExt = aleEi[i].Cerc();
        if (pesteNivel) pesteNivel->FCercInt = aleEi[i].Cerc();
        for (int j = 0; j <= stanga.Count(); ++j) {
            const TKSPointD capat = lista.Count() > 0 ? aleEi[i].P1 : aleStangii[j].P2;
            TKSPointD punct = PunctIntersectieDreaptaSauCerc(aleEi[i], aleStangii[j], spreBolta(capat));
            TKSPointD punctStanga = punct;
            if (peOSinguraLatura || (!punct.IsNotNaN() && aleEi[i].EsteCerc() && aleStangii[j].EsteCerc()))
                punct = aleEi[i].P1, punctStanga = aleStangii[j].P2; // each on the radius through the corner
            else if (!punct.IsNotNaN())
                punct = punctStanga = capat;
            if (subNivel) subNivel->SetI1Ext(j, punct);
            if (pesteNivel) pesteNivel->SetI1Int(j, punct);
            if (TProfilSupLatura* sub = stanga.GetProfile(j)) sub->SetI2Ext(i, punctStanga);
            if (TProfilSupLatura* peste = stanga.GetProfile(j + 1)) peste->SetI2Int(i, punctStanga);
        }
    }
}

// A mitred end reaches one level less on its inner edge than on its outer edge.
void CalculeazaColturile(TProfileSupLatura& lista, int index) {
    TProfilSupLatura& profil = *lista.GetProfile(index);
    const int nivelSt = profil.FSuprSt, nivelDr = profil.FSuprDr;
    const TProfileSupLatura *stanga = lista.PrSupSt_CelMaiDinStColiniar(),
                            *dreapta = lista.PrSupDr_SarindIntaiPesteColiniare();
    const TProfilSupLatura* vecinSt = stanga ? stanga->GetProfile(nivelSt) : nullptr;
    const TProfilSupLatura* vecinDr = dreapta ? dreapta->GetProfile(nivelDr) : nullptr;
    const bool oblicSt = vecinSt && vecinSt->FSuprDr == nivelSt && lista.ProfileleDedesuptAuSuprStMaiMicDecat(index);
    const bool oblicDr = vecinDr && vecinDr->FSuprSt == nivelDr && lista.ProfileleDedesuptAuSuprDrMaiMicDecat(index);
    profil.FP1 = profil.I1Int(oblicSt ? nivelSt - 1 : nivelSt);
    profil.FP2 = profil.I1Ext(nivelSt);
    profil.FP3 = profil.I2Ext(nivelDr);
    profil.FP4 = profil.I2Int(oblicDr ? nivelDr - 1 : nivelDr);

    profil.FP1 = PunctLaDistantaDeP1(profil.FP1, profil.FP4, profil.FProfil.C_Bandou1);
    profil.FP2 = PunctLaDistantaDeP1(profil.FP2, profil.FP3, profil.FProfil.C_Bandou1);
    profil.FP4 = PunctLaDistantaDeP1(profil.FP4, profil.FP1, profil.FProfil.C_Bandou2);
    profil.FP3 = PunctLaDistantaDeP1(profil.FP3, profil.FP2, profil.FProfil.C_Bandou2);
}

// The box of a profile's outer edge. A shortened profile does not count along its own side.
TLimite MarginiProfile(const TProfilSupLatura& profil, const TLatura& latura) {
    const TLimite nimic;
    TLimite limite;
    limite.Include(profil.FP2);
    limite.Include(profil.FP3);
    if (profil.FCercExt.Raza > 0)
        limite = LimiteArc(profil.FP2, profil.FP3, profil.FCercExt.Centru, profil.FCercExt.Raza, latura.FDirBolta);
    if (profil.FProfil.C_Bandou1 == 0 && profil.FProfil.C_Bandou2 == 0) return limite;
    if (latura.EsteDreaptaOrizontala()) limite.XMin = nimic.XMin, limite.XMax = nimic.XMax;
    if (latura.EsteDreaptaVerticala()) limite.YMin = nimic.YMin, limite.YMax = nimic.YMax;
    return limite;
}

double InaltimeaProfilelor(const TLatura* latura) {
    return latura->FProfileSupLatura ? latura->FProfileSupLatura->C_Total() : 0;
}

} // namespace

void TProfileSupPeLaturi::Recalculeaza() {
    if (!FormaNereg()) return;
    auto* panou = dynamic_cast<TPanou*>(FParinteObj);
    if (panou) panou->AjusteazaFormaNereg();
    ScurteazaAccesoriile();
    CalculeazaPuncteIntersectie();
    CalculeazaPuncteProfile();
    CalculeazaC_TotalLaturi();
    if (panou) panou->Width(), panou->Height(); // asking for its size lays its members out
}

// The window's accessory that a straight, lying profile stands for; null for any other profile.
const TAccesoriu* TProfileSupPeLaturi::AccesoriuOrizontal(const TProfilSupLatura& Profil) const {
    const auto* fereastra = dynamic_cast<TFereastraUsa*>(FParinteObj);
    if (!fereastra || !Profil.FEsteAcc || !Profil.EsteVertical()) return nullptr;
    if (Profil.FCercInt.Raza != 0 || Profil.FCercExt.Raza != 0) return nullptr;
    TAccesorii& accesorii = *fereastra->AccesoriiValide();
    return accesorii.PAccesoriu(accesorii.IndexAccDupaIDUnicProfilAdausToc(Profil.FProfil.IDUnicProfil));
}

// An accessory above or below the frame is as wide as the frame, also where it runs over the profiles of the sides.
void TProfileSupPeLaturi::ScurteazaAccesoriile() {
    for (const TProfileSupLatura* lista : Liste())
        for (TProfilSupLatura* profil : lista->ListaProfile()) {
            const TAccesoriu* acc = AccesoriuOrizontal(*profil);
            if (!acc || !TSet{tsoOchiRadacina, tsoDimTotaleFer}.Contains(acc->TipSelectieOchiAcc())) continue;
            if (!TSet{ppSus, ppJos}.Contains(FFunctiiNV->PozProfilDinPozitieProfilRO(acc->PozitieFataDeFer))) continue;
            profil->FProfil.C_Bandou1 = profil->FSuprSt > 0 ? InaltimeaProfilelor(lista->FLatura->FLSt) : 0;
            profil->FProfil.C_Bandou2 = profil->FSuprDr > 0 ? InaltimeaProfilelor(lista->FLatura->FLDr) : 0;
        }
}

void TProfileSupPeLaturi::CalculeazaPuncteIntersectie() {
    for (TProfileSupLatura* lista : ListeLaColturi()) {
        const TProfileSupLatura* stanga = lista->PrSupSt_CelMaiDinStColiniar();
        if (stanga && lista->Count() + stanga->Count() > 0) IntersecteazaColtul(*lista, *stanga);
    }
}

void TProfileSupPeLaturi::CalculeazaPuncteProfile() {
    FParinteObj->SetModificatSiReConsum();
    const auto liste = ListeLaColturi();
    for (TProfileSupLatura* lista : liste) lista->CorecteazaSuprapuneri(false);
    for (TProfileSupLatura* lista : liste)
        for (int i = 1; i <= lista->Count(); ++i) CalculeazaColturile(*lista, i);
}

void TProfileSupPeLaturi::CalculeazaC_TotalLaturi() {
    const TFormaNereg* forma = FormaNereg();
    if (!forma) return;
    const bool spreInterior = SpreInterior();
    FC_TotalIntSt = spreInterior ? InaltimeaProfilelor(forma->LaturaSt()) : 0;
    FC_TotalIntDr = spreInterior ? InaltimeaProfilelor(forma->LaturaDr()) : 0;
    FC_TotalIntSus = spreInterior ? InaltimeaProfilelor(forma->LaturaSus()) : 0;
    FC_TotalIntJos = spreInterior ? InaltimeaProfilelor(forma->LaturaJos()) : 0;

    const TLimite aleFormei = forma->DeterminaMargini(cp0);
    TLimite totale = aleFormei;
    if (!spreInterior)
        for (const TProfileSupLatura* lista : Liste())
            for (const TProfilSupLatura* profil : lista->ListaProfile())
                totale.Cuprinde(MarginiProfile(*profil, *lista->FLatura));
    FC_TotalExtSt = aleFormei.XMin - totale.XMin;
    FC_TotalExtDr = totale.XMax - aleFormei.XMax;
    FC_TotalExtSus = aleFormei.YMin - totale.YMin;
    FC_TotalExtJos = totale.YMax - aleFormei.YMax;

    if (auto* fereastra = dynamic_cast<TFereastraUsa*>(FParinteObj)) {
        fereastra->StocatFerUsa().FTotalWidth = fereastra->Width() + FC_TotalExtSt + FC_TotalExtDr;
        fereastra->StocatFerUsa().FTotalHeight = fereastra->Height() + FC_TotalExtSus + FC_TotalExtJos;
    }
}
