// The thermal transmittance of a position from its frame, glass and glass edge, and its solar factors.
#include "design/calculation/performance/CalculareTransmitanta.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "design/calculation/performance/TransmitantaProfile.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FerestrelePozitiei.h"

namespace {

using TMarime = double TSuprafataTermopan::*;

double Suma(const TListaSuprafeteTermopan& geamuri, TMarime marime) {
    double suma = 0;
    for (const TSuprafataTermopan& geam : geamuri) suma += geam.*marime;
    return suma;
}

// Returns Σ(value × weight) / total; 0 without a total.
double MediePonderata(const TListaSuprafeteTermopan& geamuri, TMarime valoare, TMarime pondere, double total) {
    // The caller must pass the sum of the same weights as total. Values 1.0 on 2 m² and 0.6 on 6
    // m² give 5.6 / 8 = 0.7.
    double suma = 0;
    for (const TSuprafataTermopan& geam : geamuri) suma += geam.*valoare * geam.*pondere;
    return total > 0 ? suma / total : 0;
}

// Returns the last accessory that lies outside or has an optical factor; else the same for built-in and inside.
const TAccesoriu* DispozitivDeUmbrire(const TAccesorii& lista) {
    // An optical factor counts in the first pass whatever the position, so the later passes can
    // only find accessories whose two factors are 0.
    for (const QStringView pozitie : {QStringView(u"Exterior"), QStringView(u"Integrat"), QStringView(u"Interior")})
        for (auto acc = lista.FAccesorii.rbegin(); acc != lista.FAccesorii.rend(); ++acc)
            if (acc->PozitieIntExt == pozitie || acc->tau_FactorTransmisieExt != 0 || acc->rho_FactorReflexieExt != 0)
                return &*acc;
    return nullptr;
}

} // namespace

// FNVEng is declared before FTabConsDeb in the class and so is initialised first, which the second
// initialiser relies on.
TCalculTransmitanta::TCalculTransmitanta(TObjComanda& Obj)
    : FNVEng(Obj.FNVEng), FTabConsDeb(*FNVEng->TabConsDeb()), FObj(Obj) {}

TCalculTransmitanta::TRezultat TCalculTransmitanta::Transmitanta(TObjComanda& Obj) {
    TCalculTransmitanta calcul(Obj);
    calcul.Calculeaza();
    // Uw is stored even when it stayed 0, so a value from an earlier calculation doesn't survive.
    Obj.SetTransmitanta_Uw(calcul.FRezultat.Uw);
    return calcul.FRezultat;
}

// The order of the steps matters: CalculeazaUw fills the areas and means that the solar factors
// need, and these give the window factor that the shading needs. Each step leaves its results at 0
// when its input is missing.
void TCalculTransmitanta::Calculeaza() {
    FTabConsDeb.RedeschideTabele();
    if (!FTabConsDeb.SeteazaSerie(FObj.FSerieProfile)) return;

    const std::optional<TTransmitantaProfile> profile = TransmitantaProfile(FObj);
    if (profile) {
        FRezultat.DetaliiUwSw.Uf_mediu = profile->Uf_mediu;
        FRezultat.DetaliiUwSw.Af = profile->Af;
    }
    // One glass type that is not in the catalogue skips all the glass calculations, but the
    // typology parameters are still collected. Missing profile data is milder: the glass means are
    // still computed.
    if (CitesteGeamurile()) {
        CalculeazaUw(profile.has_value());
        CalculeazaFactoriiSolari();
        CalculeazaUmbrirea();
        CalculeazaFonic();
        CalculeazaLumina();
    }
    for (TFereastraUsa* fer : FerestrelePozitiei(FObj)) AdaugaParamPerformanta(*fer);
}

bool TCalculTransmitanta::CitesteGeamurile() {
    FObj.CompleteazaSuprafataSiPerimetruGeam(Lista, 1);
    TDataSet& tip = FTabConsDeb.cdsTipuriUmplutura;
    for (TSuprafataTermopan& geam : Lista) {
        if (!tip.Active() || !tip.Locate(u"Denumire"_s, geam.Denumire)) return false;
        if (const double ug = CitesteCampFloat(tip, u"TransmitantaSuprafata"_s, 0); ug > 0) {
            // A glass whose Ug comes from an accessory keeps it; only the edge value is then taken
            // for the catalogue's filling.
            if (!geam.UgDinAccesoriu) geam.Ug = ug;
            // The frame material of the position's first window stands for all its glasses.
            geam.PSIg = FNVEng->FunctiiNV()->DeterminaPSIg(tip, FerestrelePozitiei(FObj).at(0)->ProfilToc().Material);
        }
        geam.Sg = CitesteCampFloat(tip, u"Sg_FactorSolar"_s, 0);
        geam.Fonic_Rw = CitesteCampInt(tip, u"Fonic_Rw"_s, 0);
        geam.Fonic_C = CitesteCampInt(tip, u"Fonic_C"_s, 0);
        geam.Fonic_Ctr = CitesteCampInt(tip, u"Fonic_Ctr"_s, 0);
        geam.TransLuminoasa = CitesteCampFloat(tip, u"TransLuminoasa"_s, 0);
        geam.PermLaEnergTotala = CitesteCampFloat(tip, u"PermLaEnergTotala"_s, 0);
    }
    return true;
}

void TCalculTransmitanta::CalculeazaUw(bool ProfileValide) {
    // A single zero would pull the mean down unnoticed, so nothing is computed. The areas then
    // stay 0 too, and with them the solar factors.
    if (std::ranges::any_of(Lista, [](const TSuprafataTermopan& geam) { return geam.Ug == 0 || geam.PSIg == 0; }))
        return;
    TDetaliiUwSw& d = FRezultat.DetaliiUwSw;
    d.Ag = Suma(Lista, &TSuprafataTermopan::SuprafataMP);
    d.Ug_mediu = MediePonderata(Lista, &TSuprafataTermopan::Ug, &TSuprafataTermopan::SuprafataMP, d.Ag);
    d.Lg = Suma(Lista, &TSuprafataTermopan::PerimetruML);
    // The edge value is weighted by perimeter, not by area, because it is a loss per metre.
    d.PSIg_mediu = MediePonderata(Lista, &TSuprafataTermopan::PSIg, &TSuprafataTermopan::PerimetruML, d.Lg);
    // Aw_total stays 0 here, which later stops the calculation of the window's solar factor.
    if (!ProfileValide) return;
    d.Aw_total = d.Ag + d.Af;
    // For Af 0.5, Uf 1.2, Ag 1.5, Ug 1.0, Lg 5 and PSIg 0.04 this is (0.6 + 1.5 + 0.2) / 2 = 1.15.
    if (d.Aw_total > 0) FRezultat.Uw = (d.Af * d.Uf_mediu + d.Ag * d.Ug_mediu + d.Lg * d.PSIg_mediu) / d.Aw_total;
}

void TCalculTransmitanta::CalculeazaFactoriiSolari() {
    constexpr double TransferExterior = 25; // heat transfer at the outer surface, W/(m²K)
    TDetaliiUwSw& d = FRezultat.DetaliiUwSw;
    d.Sg_mediu = MediePonderata(Lista, &TSuprafataTermopan::Sg, &TSuprafataTermopan::SuprafataMP, d.Ag);
    if (d.Aw_total <= 0) return;

    // The series is selected again only if another one has become current since.
    if (FTabConsDeb.FSerieProfile == FObj.FSerieProfile || FTabConsDeb.SeteazaSerie(FObj.FSerieProfile)) {
        const bool aplicata = FObj.FCuloare.AreCuloareAplExt();
        TDataSet& culori = aplicata ? FTabConsDeb.cdsCuloriApl : FTabConsDeb.cdsCulori;
        // An applied outside colour takes precedence over the base colour and has its own table. A
        // colour that isn't found leaves the absorption at 0, and so the frame's factor.
        if (culori.Active() && culori.Locate(u"Culoare"_s, aplicata ? FObj.FCuloare.AplExt : FObj.FCuloare.Baza))
            d.alfa_FactorAbsorbtieExt = CitesteCampFloat(culori, u"alfa_FactorAbsorbtieExt"_s, 0);
        // Absorption 0.5 and Uf 1.5 give 0.5 * 1.5 / 25 = 0.03.
        d.Sf_mediu = d.alfa_FactorAbsorbtieExt * d.Uf_mediu / TransferExterior;
    }
    d.Sw_FactorSolar = (d.Sf_mediu * d.Af + d.Sg_mediu * d.Ag) / d.Aw_total;
}

void TCalculTransmitanta::CalculeazaUmbrirea() {
    TDetaliiUwSw& d = FRezultat.DetaliiUwSw;
    const TAccesoriu* acc = d.Sw_FactorSolar > 0 ? DispozitivDeUmbrire(AccesoriilePozitiei(FObj)) : nullptr;
    if (!acc) return;

    const double tau = d.Acc_tau_FactorTransmisieExt = acc->tau_FactorTransmisieExt;
    const double rho = d.Acc_rho_FactorReflexieExt = acc->rho_FactorReflexieExt;
    // What is neither transmitted nor reflected is absorbed: 0.1 and 0.6 leave 0.3.
    const double alfa = d.Acc_alfa_FactorAbsorbtieExt = 1 - tau - rho;
    const double g = d.Sw_FactorSolar;
    // The standard's G: the conductance of the glass in series with that resistance.
    const auto conductanta = [&](double rezistenta) { return d.Ug_mediu > 0 ? 1 / (1 / d.Ug_mediu + rezistenta) : 0; };
    // A device chosen for its optical factors may have some other position text; no branch then
    // applies and the total stays 0.
    if (acc->PozitieIntExt == u"Exterior") {
        // The resistances add up to 0.3, so Ug 1.0 gives G = 1 / 1.3, about 0.77. The 1.0 matters:
        // integer division would give 0.
        const double G = conductanta(1.0 / 5 + 1.0 / 10);
        d.g_FactorSolarTotal = tau * g + alfa * G / 10 + tau * (1 - g) * G / 5;
    } else if (acc->PozitieIntExt == u"Integrat") {
        d.g_FactorSolarTotal = g * tau + g * (alfa + (1 - g) * rho) * conductanta(1.0 / 3) / 3;
    } else if (acc->PozitieIntExt == u"Interior") {
        // With g 0.5, reflection 0.6, absorption 0.3 and Ug 1.0 this gives 0.5 * (1 - 0.3 -
        // 0.0097), about 0.345.
        d.g_FactorSolarTotal = g * (1 - g * rho - alfa * conductanta(1.0 / 30) / 30);
    }
}
