// The search for the pieces that fill one bar best: depth first, from the end of the list of pieces, until the loss is small
// enough or time is up. The time of an optimisation is spent here, so a step allocates nothing and seldom reads the clock.
#include "design/optimisation/bars/ImpachetareBare.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

constexpr int PasiIntreCitirileCeasului = 1024;
constexpr int PasiGarantatiPePiesa = 3;              // no time limit ends a search before that
constexpr int PasiFaraMemorie = 4096;                // a search that ends sooner does not note where it has been
constexpr qint64 PasiFaraPrivireInainte = 2'000'000; // of a variant; only a long one looks further ahead at each step
constexpr int BitiMemorie = 16;                      // of a place in FIncercate
constexpr double Marja = 1e-6;                       // mm; covers the rounding of sums

// Returns the highest place up to "deLa" that passes, or -1. REQUIRES that all places below one that passes pass too.
template <class TConditie>
int UltimulCare(int deLa, const TConditie& trece) {
    int nu = deLa + 1, da = deLa;
    for (int pas = 1; da >= 0 && !trece(da); pas *= 2) {
        nu = da;
        da = std::max(da - pas, -1);
    }
    while (nu - da > 1) {
        const int mijloc = da + (nu - da) / 2;
        (trece(mijloc) ? da : nu) = mijloc;
    }
    return da;
}

} // namespace

// Leaves the best combination in Imp; none when nothing fits.
void TImpachetareBare::CautaPeRand(int rand, bool cuNoduri) {
    FBara = &ListaStoc[rand];
    Pierd = FUtil = FBara->Lung - FMasina.Deb_PierdereLaInceput - FMasina.Deb_PierdereLaSfarsit;
    FPrag = Pragul(*FBara);
    FCuNoduri = cuNoduri;
    FNumarSchimbariProfil = 0;
    FPasiFaraPrivireInainte = PasiFaraPrivireInainte - (NrPasi - FNrPasiLaInceput);
    ++FNrCautare;
    Imp.clear();
    FSumaPanaLa.resize(DeOpti.size() + 1);
    for (std::size_t i = 0; i < DeOpti.size(); ++i) FSumaPanaLa[i + 1] = FSumaPanaLa[i] + std::max(DeOpti[i].Lung, 0.0);

    if (FOprita || FPrag > Pierd) return;
    if (FLista.ImpartPrInDebLaBara == tipBara && !cuNoduri)
        UmpleInOrdine();
    else
        CautaCombinatie(int(DeOpti.size()) - 1, 0);
    NrPasi += FNumarSchimbariProfil;
    VerificaTimpOptimizare();
}

double TImpachetareBare::Pragul(const TNrBuc& rand) const {
    const double prag = FVarianta.PierdereMin;
    if (!FVarianta.Progresiv) return rand.Bara && FLista.Setari.NrMinimBare ? std::min(FUtil, 10 * prag) : prag;
    const double asezate = 1 - double(DeOpti.size()) / double(FPiese.size());
    const double progresiv = std::min(FUtil, prag * (FUtil / std::max(FLista.Setari.LungMinCapeti, 1)) * asezate);
    return progresiv < 2 ? FUtil / 2 : progresiv;
}

void TImpachetareBare::VerificaTimpOptimizare() {
    if (FNumarSchimbariProfil <= PasiGarantatiPePiesa * std::ssize(DeOpti)) return;
    const qint64 acum = FCeas();
    if (acum - FTimerStart > FTimerInterval) FOprita = true;
    if (acum > FTermen) FPrag = std::numeric_limits<double>::infinity();
}

// Pieces that were divided by the bar's length follow one another as they were made.
void TImpachetareBare::UmpleInOrdine() {
    double suma = 0;
    for (int loc = int(DeOpti.size()) - 1; loc >= 0; --loc) {
        if (std::trunc(suma + FPiese[DeOpti[loc].Index].LungTotal + Marja) > FUtil) break;
        Imp.push_back(loc);
        suma += DeOpti[loc].Lung;
    }
}

// Continues ImpTemp, whose pieces take "suma", with those at "deLa" and below.
void TImpachetareBare::CautaCombinatie(int deLa, double suma) {
    if (++FNumarSchimbariProfil % PasiIntreCitirileCeasului == 0) VerificaTimpOptimizare();
    if (FCuNoduri) Evalueaza(suma, false);

    int loc = PrimulCandidat(deLa, suma);
    if (loc < 0) {
        if (!ImpTemp.empty()) Evalueaza(suma, true);
        return;
    }
    if (FNumarSchimbariProfil > PasiFaraMemorie && ImpTemp.size() > 2 && AFostIncercat(loc, suma)) return;
    const bool laInceput = ImpTemp.empty();
    ImpTemp.push_back(loc);
    for (; loc >= 0 && !FOprita && FPrag <= Pierd; loc = CandidatCareIncape(DupaLungimileEgale(loc), suma)) {
        // Combinations that cannot become the best are not tried.
        if (UrmeazaDoarFrunze(loc, suma) && (loc = PrimaFrunzaCuSanse(loc, suma)) < 0) break;
        // Later pieces of this loop can fill no more than this one.
        const double ceaMaiMica = laInceput && Imp.empty() ? -FUtil : PierdereaMinima(loc, suma);
        if (ceaMaiMica > Pierd) break;
        if (FNumarSchimbariProfil > FPasiFaraPrivireInainte && !laInceput && !PoateUrmaCevaMaiBun(loc, suma)) break;
        if (!FCuNoduri && ceaMaiMica >= LimitaJos && FUtil - suma - DeOpti[loc].Lung + Marja <= LimitaSus) {
            if (FOrdine == orDescrescatoare) break;
            continue;
        }
        ImpTemp.back() = loc;
        CautaCombinatie(loc - FBareOdata, suma + DeOpti[loc].Lung);
    }
    ImpTemp.pop_back();
}

// "frunza": no further piece fits.
void TImpachetareBare::Evalueaza(double suma, bool frunza) {
    const double PierdTemp = FUtil - suma;
    if (PierdTemp >= Pierd) return;
    const bool deEvitat = PierdTemp >= LimitaJos && PierdTemp <= LimitaSus;
    if (deEvitat && (frunza || (FBara->Bara && ImpTemp.size() != 1))) return;
    Pierd = PierdTemp;
    Imp = ImpTemp;
    if (frunza && Imp.size() == DeOpti.size()) FPrag = FUtil;
}

// A bound: no combination that goes on with pieces at "loc" and below loses less.
double TImpachetareBare::PierdereaMinima(int loc, double suma) const {
    const double liber = FUtil - suma;
    double adaugat = FSumaPanaLa[loc + 1];
    if (FOrdine != orOarecare) {
        const auto [scurta, lunga] = std::minmax(DeOpti[0].Lung, DeOpti[loc].Lung);
        adaugat = std::min(adaugat, double(qint64((liber + Marja) / scurta)) * lunga);
    }
    return liber - adaugat - Marja;
}

// Returns false when no combination that goes on with pieces at "loc" and below can be the new best one. Each number of
// pieces is judged by its longest ones, which leave least of the bar, and by its shortest ones, which must fit.
bool TImpachetareBare::PoateUrmaCevaMaiBun(int loc, double suma) const {
    if (FOrdine == orOarecare) return true;
    const double liber = FUtil - suma, prima = DeOpti[0].Lung;
    const auto [scurta, lunga] = std::minmax(prima, DeOpti[loc].Lung);
    const auto dinCapat = [&](int n) { return FSumaPanaLa[n]; }; // the first n pieces
    const auto dinLoc = [&](int n) { return FSumaPanaLa[loc + 1] - FSumaPanaLa[loc + 1 - n]; };
    for (int n = int(std::min(double(loc + 1), (liber + Marja) / scurta)); n > 0; --n) {
        const bool crescatoare = FOrdine == orCrescatoare;
        const double celMult = crescatoare ? dinLoc(n) : dinCapat(n), celPutin = crescatoare ? dinCapat(n) : dinLoc(n);
        if (celPutin > liber + Marja) continue;
        const double pierdere = std::max(liber - celMult - Marja, 0.0); // at least
        if (pierdere >= Pierd) return false;                            // fewer pieces lose more
        if (FCuNoduri && !FBara->Bara) return true;
        if (pierdere < LimitaJos || LimitaSus < LimitaJos) return true;
        if (liber - celPutin + Marja <= LimitaSus || LimitaSus >= Pierd) continue;
        // More than what is avoided. Only the first piece, behind which none is left, or one that no longer fits ends there.
        if (FCuNoduri || FBareOdata > 1 || std::max(pierdere, LimitaSus) < prima) return true;
        const double cuPrima = crescatoare ? prima + dinLoc(n - 1) : celMult;
        if (std::max(liber - cuPrima - Marja, LimitaSus) < Pierd) return true;
    }
    return false;
}

// Many combinations of similar pieces have the same length. What can follow them is tried once: it cannot beat itself.
bool TImpachetareBare::AFostIncercat(int loc, double suma) {
    FIncercate.resize(1 << BitiMemorie);
    const TIncercare aceasta{qint64(suma / Marja + 0.5), FNrCautare, loc};
    constexpr quint64 Amestec = 0x9E3779B97F4A7C15; // spreads neighbouring keys over the table
    const quint64 cheie = (quint64(aceasta.Suma) * Amestec + quint64(loc)) * Amestec;
    return std::exchange(FIncercate[cheie >> (64 - BitiMemorie)], aceasta) == aceasta;
}

// The shortest pieces are tried first, and none fits behind this one, so none does behind the longer ones either.
bool TImpachetareBare::UrmeazaDoarFrunze(int loc, double suma) const {
    return FOrdine == orDescrescatoare && !FCuNoduri && suma > 0 && loc >= FBareOdata &&
           suma + DeOpti[loc].Lung + DeOpti[loc - FBareOdata].Lung > FUtil;
}

// ---- The next piece to try; -1 for none ----

// Passes over the lengths that, as the last piece, would lose more than the best combination or leave what is avoided.
int TImpachetareBare::PrimaFrunzaCuSanse(int loc, double suma) const {
    const double liber = FUtil - suma;
    const auto poatePierdeSub = [&](double pierdere) {
        return UltimulCare(loc, [&](int i) { return liber - double(qint64(DeOpti[i].Lung) + 1) < pierdere + Marja; });
    };
    loc = poatePierdeSub(Pierd);
    if (loc >= 0 && liber - DeOpti[loc].Lung + Marja <= LimitaSus) loc = poatePierdeSub(LimitaJos);
    return CandidatCareIncape(loc, suma);
}

int TImpachetareBare::PrimulCandidat(int deLa, double suma) const {
    if (suma >= FUtil) return -1;
    const int incape = CandidatCareIncape(deLa, suma);
    if (FAreBareIntregi && FBara->Bara && ImpTemp.empty())
        for (int loc = deLa; loc > incape; --loc)
            if (IncepeGrup(loc) && IaBaraIntreaga(loc)) return loc;
    return incape;
}

int TImpachetareBare::CandidatCareIncape(int deLa, double suma) const {
    const auto incape = [&](int loc) { return suma + DeOpti[loc].Lung <= FUtil; };
    if (deLa < 0) return -1;
    if (FOrdine == orCrescatoare) deLa = incape(0) ? UltimulCare(deLa, incape) : -1;
    for (int loc = deLa; loc >= 0; --loc) {
        if (incape(loc)) {
            if (IncepeGrup(loc)) return loc;
        } else if (FOrdine == orDescrescatoare) {
            break;
        }
    }
    return -1;
}

// The first place below the piece just tried, and its group, with another length in whole millimetres.
int TImpachetareBare::DupaLungimileEgale(int incercat) const {
    const qint64 lung = qint64(DeOpti[incercat].Lung);
    const auto difera = [&](int loc) { return qint64(DeOpti[loc].Lung) != lung; };
    int loc = incercat - FBareOdata;
    if (FOrdine != orOarecare) return UltimulCare(loc, difera);
    while (loc >= 0 && !difera(loc)) --loc;
    return loc;
}

// Returns whether the piece at this place and those before it are identical, one for each of the bars that are cut at
// once.
bool TImpachetareBare::IncepeGrup(int loc) const {
    for (int k = 1; k < FBareOdata; ++k)
        if (k > loc || DeOpti[loc - k].Identica != DeOpti[loc].Identica) return false;
    return true;
}

// A square piece as long as the bar needs no cut, so the losses at the ends do not count.
bool TImpachetareBare::IaBaraIntreaga(int loc) const {
    const TDeOptimizat& piesa = FPiese[DeOpti[loc].Index];
    return std::abs(piesa.LungTotal - FBara->Lung) <= 0.1 && piesa.Unghi1 == 90 && piesa.Unghi2 == 90 &&
           piesa.UnghiBeta1 == 90 && piesa.UnghiBeta2 == 90 &&
           (!piesa.DenAccesoriu.isEmpty() || FLista.ImpartPrInDebLaBara == tipBara);
}
