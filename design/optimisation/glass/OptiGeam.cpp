// The driver of the glass optimiser: which solutions are tried for a glass type, and which of them is kept.
#include "design/optimisation/glass/OptiGeam.h"

#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "platform/base/Check.h"

#include <numeric>

namespace Geamuri {

namespace {

// Searches one glass type in two piece orders, falling area and falling width, each at rising
// levels of permitted waste. A solution is built in Opti, totalled by StatisticiSolutie, then
// moved into the glass type or dropped by ComparaSolutia, which leaves Opti empty for the next
// one. Initializari or InitializariSuplimentar must come first, since they set the base;
// PreiaStocul comes after them, because they discard the stock copy. Events that run during a
// search can set swStopOptiComplet, which ends the work on the type.
constexpr int EfortMaxim = 8;
constexpr int TimpPerCoalaPtConsum = 500, PauzaIntreMesaje = 500;

// With four decimals, halves away from zero.
double Procent(qint64 total, qint64 parte) {
    if (total == 0) return 0;
    // Counts in millionths of the total, and the added half rounds: 1 of 3 gives (1000000 + 1) / 3
    // = 333333, so 33.3333. The sign is taken off first because integer division cuts towards
    // zero. The product fits qint64 for parts up to about 9.2e12 mm².
    const qint64 milionimi = (std::abs(parte) * 1000000 + total / 2) / total;
    return double(parte < 0 ? -milionimi : milionimi) / 10000;
}

// REQUIRES a node with a piece. The first cut crosses the whole rectangle, the second just the
// strip that holds the piece: 400 by 300 out of 1000 by 600, vertical cut first, adds two cuts of
// 600 + 400 mm.
void NumaraTaieturile(const TPasTaiere& pas, TSuprafeteOpti& totaluri) {
    const bool verticala = pas.PrimaTaiere == dtVERT;
    ++totaluri.NrTai;
    totaluri.LungTai += verticala ? pas.Y : pas.X;
    // A piece that fills the strip to its end needs no second cut: at 400 by 600 in the same
    // rectangle the totals grow by one cut of 600 mm.
    if (verticala ? pas.YGeam() == pas.Y : pas.XGeam() == pas.X) return;
    ++totaluri.NrTai;
    totaluri.LungTai += verticala ? pas.XGeam() : pas.YGeam();
}

// Returns greater when the new solution has the better offcuts. With n offcuts in the solution that has fewer, the one
// whose n largest have more area is better. The other one wins all the same when its n largest have less than a tenth
// less, and it has more offcuts with over a tenth more area in all.
std::strong_ordering ComparaCapetele(const TSuprafeteOpti& noua, const TGeamOpti& pastrata) {
    const TListaSupCapeti &noi = noua.ListaSupCapeti, &vechi = pastrata.vListaSupCapeti;
    const qint64 cate = std::max(std::min(noua.NrCapetiOut, pastrata.vNrCapetiOut), 0);
    const auto celeMari = [&](const TListaSupCapeti& lista) {
        // Relies on the lists being sorted largest first. The kept count and the kept list are
        // separate fields, so the sum is also bounded by the length of the list.
        return std::accumulate(lista.begin(), lista.begin() + std::min<qint64>(cate, std::ssize(lista)), qint64(0));
    };
    const qint64 sumaNoua = celeMari(noi), sumaVeche = celeMari(vechi), totalVechi = qint64(pastrata.vSupCapeti);
    // With n = 0 both sums are 0, so a solution with an offcut beats one without.
    if (sumaNoua == sumaVeche) return noi.size() <=> vechi.size();
    // Example: new {100}, kept {95, 30}. The largest alone favours the new one, 100 to 95, but it
    // has fewer offcuts, 100 * 110 < 125 * 100 and 100 * 90 < 95 * 100, so the result is turned
    // round and the kept one wins.
    const bool invers =
        sumaNoua > sumaVeche
            ? noi.size() < vechi.size() && noua.SupCapeti * 110 < totalVechi * 100 && sumaNoua * 90 < sumaVeche * 100
            : noi.size() > vechi.size() && noua.SupCapeti * 100 > totalVechi * 110 && sumaVeche * 90 < sumaNoua * 100;
    return invers ? sumaVeche <=> sumaNoua : sumaNoua <=> sumaVeche;
}

// Fewer sheets decide first, then the offcuts, then fewer cuts, then shorter ones. On a full tie
// the kept solution stays. The number of remnants used plays no part.
bool EsteMaiBuna(const TSuprafeteOpti& noua, const TGeamOpti& pastrata) {
    if (pastrata.Opti.empty()) return true;
    if (noua.NrColi != pastrata.vNrColiIn) return noua.NrColi < pastrata.vNrColiIn;
    if (const auto capete = ComparaCapetele(noua, pastrata); capete != 0) return capete > 0;
    return std::pair(noua.NrTai, noua.LungTai) < std::pair(pastrata.vNrTai, pastrata.vLungTai);
}

void PuneStatisticile(TGeamOpti& geam, const TSuprafeteOpti& totaluri) {
    geam.vPierdere = totaluri.Pierdere;
    geam.vCapeti = totaluri.Capeti;
    geam.vNrCapetiIn = totaluri.NrCapetiIn;
    geam.vNrCapetiOut = totaluri.NrCapetiOut;
    geam.vNrColiIn = totaluri.NrColi;
    geam.vNrTai = totaluri.NrTai;
    geam.vLungTai = totaluri.LungTai;
    geam.vSupCapeti = double(totaluri.SupCapeti);
    geam.vListaSupCapeti = totaluri.ListaSupCapeti;
}

// Worst values for a type without a result. The first solution is accepted because Opti is empty,
// not because it beats these numbers.
void PuneStatisticiFaraRezultat(TGeamOpti& geam) {
    geam.vPierdere = geam.vCapeti = 100;
    geam.vNrCapetiOut = geam.vNrColiIn = std::numeric_limits<int>::max();
    geam.vNrCapetiIn = geam.vMetoda = 0;
}

void MarcheazaResturiUtilizabile(TGeamOpti& geam) {
    for (TOptimizat& coala : geam.Opti)
        PentruFiecarePas(coala.PasTaiere.get(), [&](TPasTaiere& pas) {
            // Has to use the same test as StatisticiSolutie, or the marked offcuts would not match
            // the counted ones.
            if (geam.Setari.EsteCapat(pas)) pas.CodRest = -1;
        });
}

} // namespace

TSuprafeteOpti StatisticiSolutie(const TListaOptimizata& solutie, const TSetariProfile& setari) {
    TSuprafeteOpti totaluri;
    for (const TOptimizat& coala : solutie) {
        totaluri.SupTotal += qint64(coala.X) * coala.Y;
        ++(coala.Coala ? totaluri.NrColi : totaluri.NrCapetiIn);
        PentruFiecarePas(coala.PasTaiere.get(), [&](const TPasTaiere& pas) {
            // Offcuts are nodes without a piece, so a node adds either to the offcuts or to the
            // pieces and cuts. Leftovers too small to keep add to neither and end up in Pierdere.
            if (setari.EsteCapat(pas)) totaluri.ListaSupCapeti.push_back(qint64(pas.X) * pas.Y);
            if (!pas.Geam) return;
            totaluri.SupUtil += qint64(pas.Geam->X) * pas.Geam->Y;
            NumaraTaieturile(pas, totaluri);
        });
    }
    // ComparaCapetele takes the n largest from the front, so this order is part of the result.
    std::ranges::sort(totaluri.ListaSupCapeti, std::greater());
    totaluri.NrCapetiOut = int(totaluri.ListaSupCapeti.size());
    totaluri.SupCapeti = std::accumulate(totaluri.ListaSupCapeti.begin(), totaluri.ListaSupCapeti.end(), qint64(0));
    totaluri.Pierdere = Procent(totaluri.SupTotal, totaluri.SupTotal - totaluri.SupUtil - totaluri.SupCapeti);
    totaluri.Capeti = Procent(totaluri.SupTotal, totaluri.SupCapeti);
    return totaluri;
}

// ---- Preparing ----

TOptiGeam::TOptiGeam() {
    // Calls through the member instead of copying it, so a clock set after construction still
    // takes effect. The captured this is also why the object must not be copied.
    FCautare.FCeas = [this] { return FCeas(); };
    FCautare.FTrebuieOprita = [this] {
        // Messages go first: a handler that sets swStopOptiComplet is then obeyed in this same
        // call.
        ProceseazaMesaje();
        return swStopOptiComplet;
    };
    FCautare.FOnTimpDepasit = [this] { Anunta(OnStopCoala); };
    FCautare.FOnPragAtins = [this] { Anunta(OnSetLblNrIncercCaption, u".."_s); };
}

void TOptiGeam::SetEfort(int efort) { FEfort = std::clamp(efort, 1, EfortMaxim); }

void TOptiGeam::InitializariSuplimentar(TOptiGeamBaza& AOptiGeamBaza, int ANivelImbricareMax) {
    Baza = &AOptiGeamBaza;
    FProgressBar = nullptr;
    FCautare.FNivelImbricareMax = ANivelImbricareMax;
    FCautare.NrIncercTotal = 0;
    // Clearing FAreSnapshot makes an earlier PreiaStocul void, so it has to be called again after
    // this.
    swDeterminaTimpOptim = FAreSnapshot = swStopOptiComplet = false;
}

void TOptiGeam::Initializari(TOptiGeamBaza& AOptiGeamBaza, int ANivelImbricareMax, IGenericProgressBar* AProgressBar,
                             bool DeterminaTimpOptim) {
    InitializariSuplimentar(AOptiGeamBaza, ANivelImbricareMax);
    FProgressBar = AProgressBar;
    swDeterminaTimpOptim = DeterminaTimpOptim;
    for (TGeamOpti& geam : Baza->ListaGeamuri) {
        CreazaDeOptiInit(geam, 1);
        // AnuleazaStatisticile leaves this list as it is, so it is emptied separately.
        geam.vListaSupCapeti.clear();
        geam.AnuleazaStatisticile();
    }
}

void TOptiGeam::PreiaStocul() {
    NV_CHECK(Baza);
    // Stays false until both lists are complete, so an event that throws leaves no half-filled
    // copy in use. The copies are matched to the glass types by position; ListaGeamuri must not be
    // reordered while they serve.
    FAreSnapshot = false;
    FSnapshotColi.clear();
    FSnapshotResturi.clear();
    for (const TGeamOpti& geam : Baza->ListaGeamuri) {
        FSnapshotColi.push_back(OnGetListaColi ? OnGetListaColi(geam.Cod, geam.Denumire, geam.SursaGeam)
                                               : TArrayOfTCoala());
        FSnapshotResturi.push_back(OnGetListaResturi ? OnGetListaResturi(geam.Cod) : TArrayOfTRest());
    }
    FAreSnapshot = true;
}

void TOptiGeam::CreazaDeOptiInit(TGeamOpti& Geam, int Metoda) {
    ArrayOfTDeOptimizat& piese = Geam.DeOptiInit;
    piese.clear();
    for (const TDeOptimizat& piesa : Geam.ListaInit) {
        // Where turning is allowed, the longer side becomes X, so that sorting by width compares
        // the longer sides.
        const bool culcata = Geam.Setari.Rotire && piesa.Y > piesa.X;
        // Fields not named here keep their defaults in DeOptiInit; a new field that the cut pieces
        // need must be added.
        piese.push_back({.X = culcata ? piesa.Y : piesa.X,
                         .Y = culcata ? piesa.X : piesa.Y,
                         .NumeCom = piesa.NumeCom,
                         .Descriere = piesa.Descriere,
                         .Descriere2 = piesa.Descriere2,
                         .DenTermopan = piesa.DenTermopan,
                         .FormaNereg = piesa.FormaNereg,
                         .NrComanda = piesa.NrComanda,
                         .NrCrt = piesa.NrCrt,
                         .Fata = piesa.Fata});
    }
    if (Metoda != 1 && Metoda != 2) return void(std::ranges::reverse(piese));
    // The key is the area for 1 and X for 2: 800 by 500 leads 900 by 300 by area (400000 to
    // 270000) but follows it by width. Equal keys keep the order of ListaInit.
    std::ranges::stable_sort(piese, std::greater(),
                             [&](const TDeOptimizat& piesa) { return qint64(piesa.X) * (Metoda == 1 ? piesa.Y : 1); });
}

// The pointer goes into a vector and is good until glass types are added or removed.
TGeamOpti* TOptiGeam::GeamulCuIndexul(int index) const {
    NV_CHECK(Baza);
    return index >= 0 && index < std::ssize(Baza->ListaGeamuri) ? &Baza->ListaGeamuri[index] : nullptr;
}

// ---- Running ----

void TOptiGeam::OptimizeazaPentruConsum() {
    for (int i = 0; GeamulCuIndexul(i); ++i) OptimizeazaGeamDupaIndex(i, TimpPerCoalaPtConsum, 0, 0, false);
}

void TOptiGeam::OptimizeazaGeamDupaIndex(int IndexGeam, int TimpPerCoala, int MaxRefolosireResturi, int NrAproxColi,
                                         bool swEstimareTimp) {
    FMesajeAratate.Clear();
    Anunta(OnBeforeOptiUnGeam);
    if (TGeamOpti* geam = GeamulCuIndexul(IndexGeam)) {
        // A result from an earlier run is kept, and the new solutions have to beat it.
        if (geam->Opti.empty()) PuneStatisticiFaraRezultat(*geam);
        // Without turning there are fewer placements to try, so 800 ms become 500.
        if (!geam->Setari.Rotire) TimpPerCoala = RoundSigur(TimpPerCoala / 1.6);
        if (!geam->ListaInit.empty()) {
            swStopOptiComplet = FLipsescColi = FAreSolutieNoua = false;
            FIndexGeamCurent = IndexGeam;
            if (FProgressBar) {
                FProgressBar->ShowPB();
                FProgressBar->SetMinPB(1);
                // One step for each level in each of the two orders: at effort 8 the bar goes from
                // 1 to 17.
                FProgressBar->SetMaxPB(2 * FEfort + 1);
                FProgressBar->SetStepPB(1);
                FProgressBar->SetPositionPB(1);
            }
            for (const int metoda : {1, 2})
                CautaSolutiile(*geam, metoda, {NrAproxColi, 0, TimpPerCoala, MaxRefolosireResturi, swEstimareTimp});
            // Running out of sheets is reported only if no level in either order gave a solution.
            if (FLipsescColi && !FAreSolutieNoua) {
                AfiseazaMesajOdata(MesajeOptiGeam::FaraColi);
                geam->AnuleazaStatisticile();
            }
        }
        // Done once, after both orders, on the solution that was kept.
        MarcheazaResturiUtilizabile(*geam);
    }
    if (FProgressBar) FProgressBar->HidePB();
    Anunta(OnAfterOptiUnGeam);
}

// Looks for one solution at each level of quality. The search for a sheet ends as soon as the sheet is filled to the
// level's threshold, and each level has a lower one. When no sheet came as far as the next threshold, that level would
// only find the same solution again and is passed over.
void TOptiGeam::CautaSolutiile(TGeamOpti& geam, int metoda, TParametriSolutie parametri) {
    CreazaDeOptiInit(geam, metoda);
    // A full sheet passes any threshold above 0 per cent, so the first level is always searched.
    FCautare.FUmplereMaxima = 1;
    for (parametri.Nivel = EfortMaxim + 1 - FEfort; parametri.Nivel <= EfortMaxim; ++parametri.Nivel) {
        Anunta(OnSetLblNrIncercCaption, u"0"_s);
        Anunta(OnSetLblNrIncerc1Caption,
               QString(MesajeOptiGeam::Solutii).replace(u"%d"_s, IntInText(parametri.TimpPerCoala)));
        // If the fullest sheet reached 0.95, levels up to 5 are skipped, since 0.95 is not above
        // 0.95, and level 6 is searched, since it is above 0.94. Skipped levels leave the value
        // alone and still move the progress bar.
        if (TCautareAranjare::TrecePragul(FCautare.FUmplereMaxima, parametri.Nivel)) {
            FCautare.FUmplereMaxima = 0;
            CautaColiSiResturi(geam, parametri);
            // The stop flag is also set here when the stock is used up. That drops just this
            // solution and clears the flag, whereas a stop without lack of sheets ends the loop
            // below.
            if (swStopOptiComplet && FswNuMaiExistaColiInStoc) { // another solution may do with the sheets
                Opti.clear();
                FLipsescColi = true;
                swStopOptiComplet = false;
            }
        }
        if (swStopOptiComplet) {
            Opti.clear();
            if (FProgressBar) FProgressBar->HidePB();
            geam.AnuleazaStatisticile();
            return;
        }
        // Must come before ComparaSolutia, which empties Opti.
        FAreSolutieNoua |= !Opti.empty();
        ComparaSolutia(FIndexGeamCurent);
        Anunta(OnRefaceNrBareRamaseInStoc);
        if (FProgressBar) FProgressBar->StepItPB();
    }
}

// Empty for an unknown index or a type without pieces. DeOptiInit is left in the order of AMetoda.
TListaOptimizata TOptiGeam::RuleazaOVarianta(int AIndexGeam, int AMetoda, int APierdereMin, int ATimpPerCoala,
                                             int AMaxRefolosireResturi) {
    TGeamOpti* geam = GeamulCuIndexul(AIndexGeam);
    if (!geam || geam->ListaInit.empty()) return {};
    swStopOptiComplet = false;
    CreazaDeOptiInit(*geam, AMetoda);
    FIndexGeamCurent = AIndexGeam;
    CautaColiSiResturi(*geam, {0, APierdereMin, ATimpPerCoala, AMaxRefolosireResturi, false});
    if (FswNuMaiExistaColiInStoc) AfiseazaMesajOdata(MesajeOptiGeam::FaraColi);
    // Leaves Opti empty, so that this solution cannot leak into the next run.
    return std::exchange(Opti, {});
}

void TOptiGeam::OferaSolutie(int AIndexGeam, TListaOptimizata AOpti) {
    Opti = std::move(AOpti);
    ComparaSolutia(AIndexGeam);
}

// Moves Opti into the glass type when it is the better solution, else drops it.
void TOptiGeam::ComparaSolutia(int index) {
    // Without a solution there is no comparison and no OnRefreshInformatiiAfis.
    if (Opti.empty()) return;
    TGeamOpti* geam = GeamulCuIndexul(index);
    NV_CHECK(geam);
    const TSuprafeteOpti totaluri = StatisticiSolutie(Opti, geam->Setari);
    if (EsteMaiBuna(totaluri, *geam)) {
        geam->Opti = std::move(Opti);
        PuneStatisticile(*geam, totaluri);
    }
    // Drops a losing solution, and brings a moved-from list back to a known empty state.
    Opti.clear();
    Anunta(OnRefreshInformatiiAfis, index);
}

// ---- Towards the user ----

void TOptiGeam::ProceseazaMesaje() {
    if (!DoProcessesMessages) return;
    if (!FStopwatch) {
        // The first call just starts the wait. Calls up to 500 ms later do nothing, the next one
        // runs the handler and clears the start, so time spent in the handler does not count
        // towards the next wait.
        FStopwatch = FCeas();
    } else if (FCeas() - *FStopwatch > PauzaIntreMesaje) {
        DoProcessesMessages();
        FStopwatch.reset();
    }
}

void TOptiGeam::AfiseazaMesajOdata(const QString& text) {
    if (!DoShowMessage || FMesajeAratate.IndexOf(text) >= 0) return;
    // Noted before it is shown, so a repeat that arrives while the message is open is suppressed.
    FMesajeAratate.Add(text);
    DoShowMessage(text);
}

// The base class lays nothing out, which leaves the rectangle to the built-in search.
bool TOptiGeam::CautaAranjareExterna(int, int, TSetariProfile&, int, int, bool) { return false; }

} // namespace Geamuri
