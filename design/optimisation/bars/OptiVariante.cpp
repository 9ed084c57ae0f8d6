// The run: for each list the variants that its time allows, their totals, and the rule by which one beats another.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "platform/base/Check.h"

#include <QScopeGuard>
#include <cmath>
#include <ranges>
#include <set>

namespace {

// Starting value for the counts of a list; the first variant compared brings the smallest number
// of bars down from it.
constexpr int FaraRezultat = std::numeric_limits<int>::max();
constexpr int PragMinim = 2, PragMaximMinim = 50; // mm
constexpr std::size_t PraguriGarantate = 6;       // tried beyond their time
constexpr qint64 TimpPestePlan = 2000;            // ms; how far a list may go beyond the time of all its variants

void ResetExcluderiSetariCNC(TSetariCNC& setari) {
    setari.ExNereg = setari.Doar45Grade = setari.ExDomeniu = setari.ExInDomeniu = setari.Deb_ExcludeDomeniuUnghi =
        setari.Deb_ExcludeCompletBoltele = setari.Deb_ExcludeTotulInAfaraDeBolte = false;
}

// ---- Totals ----

void AdunaBara(TDetaliiOptimizare& totaluri, const TListaProfile& lista, const TOptimizat& bara, const auto& piese) {
    // The useful length sums LungTotal, while the rest shrinks by LungTotal_GrosT. A 6000 bar with
    // 20 lost at the start and two pieces of 1500, each taking 1505, has 3000 useful and a rest of
    // 2970.
    double rest = bara.Lung - lista.SetariCNC.Deb_PierdereLaInceput;
    for (const TDeOptimizat& piesa : piese) {
        totaluri.LungUtil += piesa.LungTotal;
        rest -= piesa.LungTotal_GrosT;
    }
    // A shorter rest is counted nowhere and so ends up in the loss. A remnant cut in two counts
    // twice, but its length is added once.
    if (rest >= lista.Setari.LungMinCapeti) {
        totaluri.LungCapeti += rest;
        totaluri.NrCapetiOut += bara.swRestulSeTaieInDoua ? 2 : 1;
    }
    totaluri.LungTotal += bara.Lung;
    // New bars and remnants from the stock are counted apart, and only new bars add to LungBare,
    // which VariantaEsteMaiBuna compares.
    ++(bara.Bara ? totaluri.NrBare : totaluri.NrCapetiIn);
    if (bara.Bara) totaluri.LungBare += bara.Lung;
}

void IncheieTotalurile(TDetaliiOptimizare& totaluri, const TListaProfile& lista, int ramase) {
    totaluri.NrExOpti = int(lista.ExOpti.size());
    totaluri.NrRamaseDupaOpti = ramase;
    // With no bar laid there is nothing to divide by, so the percentages keep their initial
    // values.
    if (totaluri.LungTotal <= 0) return;
    // The loss is what became neither piece nor remnant: 6000 in total, 3000 useful and 2970 in
    // remnants give 30 / 6000, or 0.5 percent.
    totaluri.ProcentPierdere =
        (totaluri.LungTotal - totaluri.LungUtil - totaluri.LungCapeti) / totaluri.LungTotal * 100;
    totaluri.ProcentCapeti = totaluri.LungCapeti / totaluri.LungTotal * 100;
}

// VariantaEsteMaiBuna reads these fields as the result to beat, so they must be set together with
// the bars in lista.Opti. The length of the remnants is stored as a whole number.
void PuneTotalurile(TListaProfile& lista, const TDetaliiOptimizare& totaluri) {
    lista.vPierdere = totaluri.ProcentPierdere;
    lista.vCapeti = totaluri.ProcentCapeti;
    lista.vLungCapetiOut = TruncDupaRotunjire(totaluri.LungCapeti);
    lista.vNrCapetiOut = totaluri.NrCapetiOut;
    lista.vNrBareIn = totaluri.NrBare;
    lista.vNrCapetiIn = totaluri.NrCapetiIn;
    lista.NrRamaseDupaOpti = totaluri.NrRamaseDupaOpti;
}

// Lets AdunaBara read a variant's pointers like the pieces of a finished bar, without copying
// them. The view must not outlive the bar.
auto Piesele(const TBaraVarianta& bara) {
    return bara.Piese | std::views::transform([](const TDeOptimizat* piesa) -> const TDeOptimizat& { return *piesa; });
}

// ---- The bars of the best variant ----

// Puts the bars into the order in which they are cut: remnants of the stock; then new bars that leave a remnant, the
// one filled last first; then the other new bars by length. With cuResturiLaFinal those that leave a remnant come last.
// Saws that need the bars as they were filled get them so.
std::vector<TOptimizat> BareleInOrdineaTaierii(const std::vector<TBaraVarianta>& umplute, const TListaProfile& lista,
                                               bool cuResturiLaFinal) {
    const bool seReordoneaza = !lista.SetariCNC.Deb_LMT2_DouaDimDeTaiereDeodata && lista.ImpartPrInDebLaBara != tipBara;
    std::vector<const TBaraVarianta*> ordine;
    for (const TBaraVarianta& umpluta : umplute) ordine.push_back(&umpluta);
    // The stable sort keeps remnants of the stock, which share one key, in the order in which they
    // were filled.
    if (seReordoneaza)
        std::ranges::stable_sort(ordine, {}, [&](const TBaraVarianta* umpluta) -> std::pair<int, qint64> {
            if (!umpluta->Bara.Bara) return {0, 0};
            if (!umpluta->Bara.swCeARamasEsteRest) return {2, umpluta->Bara.Lung};
            // The difference is the negative index, so bars filled second and fifth get -1 and -4,
            // and the fifth comes first.
            return {cuResturiLaFinal ? 3 : 1, umplute.data() - umpluta};
        });

    std::vector<TOptimizat> bare;
    for (const TBaraVarianta* umpluta : ordine) {
        // The pieces are copied into the bar here, so the result no longer depends on the
        // variant's pointers.
        TOptimizat& bara = bare.emplace_back(umpluta->Bara);
        bara.Profile.reserve(umpluta->Piese.size());
        std::ranges::copy(Piesele(*umpluta), std::back_inserter(bara.Profile));
    }
    return bare;
}

} // namespace

// Puts the two limits first and then points from steps that are halved each round, so even the
// first few entries are spread over the range. For 50 and 2 the points are 26, then 38 and 14,
// then 44, 32, 20 and 8; each enters as half its value, so 26 gives 13.0.
std::vector<double> GenereazaListaPierdMin(double ALungMax, double ALungMin) {
    constexpr std::size_t Maxim = 10000;
    constexpr int RepetateLaRand = 100;
    // With a narrower range the inner loop would never find a point, and the outer loop, which has
    // no end condition, would run forever.
    NV_CHECK(ALungMax > ALungMin + 0.5);
    const auto inZecimi = [](double valoare) { return RoundSigur(valoare * 10); };
    std::vector<double> praguri{inZecimi(ALungMax) / 10.0, inZecimi(ALungMin) / 10.0};
    // Whole tenths are compared, so points that round to the same tenth count as repeats.
    std::set<int> adaugate;
    int repetate = 0;
    for (double pas = (ALungMax - ALungMin) / 2;; pas /= 2)
        for (double punct = ALungMax - pas; punct > ALungMin + 0.5; punct -= 2 * pas) {
            const int zecimi = inZecimi(punct / 2);
            repetate = adaugate.insert(zecimi).second ? 0 : repetate + 1;
            if (repetate == 0) praguri.push_back(zecimi / 10.0);
            // Once the steps are finer than a tenth almost nothing new appears; 101 repeats in a
            // row end the search, as do 10000 entries.
            if (repetate > RepetateLaRand || praguri.size() == Maxim) return praguri;
        }
}

// The criteria are tried in order, and the first one that differs decides. On a full tie the
// answer is false, so the earlier result stays.
bool VariantaEsteMaiBuna(const TDetaliiOptimizare& noua, const TListaProfile& lista) {
    if (lista.Opti.empty()) return true;
    // Fewer pieces left over outranks any saving of material, with either setting.
    if (noua.NrRamaseDupaOpti != lista.NrRamaseDupaOpti) return noua.NrRamaseDupaOpti < lista.NrRamaseDupaOpti;
    const qint64 lungBare = lista.LungTotalBareIntrate();
    const bool pierdeMaiPutin = noua.ProcentPierdere < lista.vPierdere;

    if (lista.Setari.NrMinimBare) {
        if (noua.LungBare != lungBare) return noua.LungBare < lungBare;
        if (noua.NrBare != lista.vNrBareIn) return noua.NrBare < lista.vNrBareIn;
        // The length and the number of new bars are equal here. One remnant beats two, but a
        // variant without any remnant does not win by that.
        if (noua.NrCapetiOut != lista.vNrCapetiOut)
            return noua.NrCapetiOut > 0 && noua.NrCapetiOut < lista.vNrCapetiOut;
        return pierdeMaiPutin;
    }
    // Allows one bar more than the fewest that any compared variant of this list needed: with a
    // minimum of 10, a variant with 11 goes on and one with 12 is out.
    if (noua.NrBare - 1 > lista.vNrBareInMinim) return false;
    // Fewer remnants win, but having none wins only if the new bars are also shorter in total.
    if (noua.NrCapetiOut != lista.vNrCapetiOut)
        return noua.NrCapetiOut < lista.vNrCapetiOut && (noua.NrCapetiOut > 0 || noua.LungBare < lungBare);
    if (noua.LungBare != lungBare) return noua.LungBare < lungBare;
    // The stored length was made whole in the same way; without this step a fraction of a
    // millimetre would pass for a difference.
    const int lungCapeti = TruncDupaRotunjire(noua.LungCapeti);
    if (lungCapeti != lista.vLungCapetiOut) return lungCapeti > lista.vLungCapetiOut;
    if (noua.NrBare != lista.vNrBareIn) return noua.NrBare < lista.vNrBareIn;
    return pierdeMaiPutin;
}

// Gives the same sums as ComparaVarianta, but from finished bars; it is needed again when pieces
// are removed from the result.
TDetaliiOptimizare TOptiProfile::CalculLungimi(const TListaProfile& Profil, const std::vector<TOptimizat>& O,
                                               int LengthDeOptiRamas) {
    TDetaliiOptimizare totaluri;
    for (const TOptimizat& bara : O) AdunaBara(totaluri, Profil, bara, bara.Profile);
    IncheieTotalurile(totaluri, Profil, LengthDeOptiRamas);
    return totaluri;
}

// ---- All lists ----

void TOptiProfile::Optimizeaza() {
    for (int i = 0; i < std::ssize(ListaProfile); ++i) {
        // Lists that already have a result are passed over, so a second call goes on where a
        // stopped one ended.
        if (!ListaProfile[i].Opti.empty()) continue;
        Anunta(FOnStartOptiNextPr, i);
        OptimizeazaProfilSelectat(i);
        if (FswStopOptiComplet) break;
    }
}

// Switches these exclusions off in the shared settings and in those of each list, and does not
// switch them back on afterwards.
void TOptiProfile::OptimizeazaPentruConsum() {
    ResetExcluderiSetariCNC(FSetariCNC);
    for (TListaProfile& lista : ListaProfile) ResetExcluderiSetariCNC(lista.SetariCNC);
    const std::shared_ptr<IGenericProgressBar> progres = FNVEng.VarDefO()->GetProgress();
    // Puts the former progress bar back even when an exception is thrown. It is declared after
    // progres and so runs before that pointer is released.
    const auto laLoc = qScopeGuard([this, anterior = std::exchange(FProg, progres.get())] { FProg = anterior; });
    if (FProg) FProg->SetTitlePB(FRS.rsOptimizareProfile);
    Optimizeaza();
}

// ---- One list ----

void TOptiProfile::OptimizeazaProfilSelectat(int iPr) {
    // With an index outside the list only the progress bar is hidden, and no event is raised.
    const bool exista = iPr >= 0 && iPr < std::ssize(ListaProfile);
    if (exista) {
        TListaProfile& lista = ListaProfile[iPr];
        lista.vPierdere = lista.vCapeti = 100;
        lista.vNrCapetiIn = 0;
        lista.vLungCapetiOut = lista.vNrCapetiOut = lista.vNrBareIn = lista.vNrBareInMinim = FaraRezultat;
        // An empty result makes VariantaEsteMaiBuna accept the first variant whatever its totals,
        // so the starting values above never have to lose a comparison.
        lista.Opti.clear();
        PregatesteDeOptiInit(iPr);
        if (!DeOptiInit.empty()) {
            CautaCeaMaiBunaVarianta(iPr);
            MarcheazaProfileExDebInOpti(iPr);
            if (FswStergeProfileExDebInOpti && lista.AreProfileExDebInOpti()) {
                lista.StergeProfileExDebInOpti();
                // The bars now hold fewer pieces, so the totals are worked out again and shown a
                // second time; the number of pieces left over is carried over.
                PuneTotalurile(lista, CalculLungimi(lista, lista.Opti, lista.NrRamaseDupaOpti));
                Anunta(FOnAfiseazaRezultate, lista);
            }
            RefaceNrBareRamaseInStoc();
        }
        DeOptiInit.clear();
        DeOptiInitL2.clear();
    }
    if (FProg) FProg->HidePB();
    if (exista) Anunta(FOnEndOptiPrSel);
}

void TOptiProfile::CautaCeaMaiBunaVarianta(int iPr) {
    TListaProfile& lista = ListaProfile[iPr];
    FswStopOpti = FswStopOptiComplet = false;
    FRamase.clear();
    if (FProg) FProg->SetAndShowPB(0, 100, 1, 1);
    const int pierdMax = lista.Setari.LungMinCapeti - 1;
    // A minimum remnant of 30 gives 29 and brings up the message, yet the thresholds still start
    // from 50, which also keeps the range wide enough for GenereazaListaPierdMin.
    if (pierdMax < PragMaximMinim && !swOptiPtConsum())
        FNVEng.ShowMessage(u"Lungimea minima pentru pastrarea resturilor la %1 %2 este prea mica!"_s.arg(
            lista.Cod, lista.CuloareCompleta()));
    FListaPierdMin = GenereazaListaPierdMin(std::max(pierdMax, PragMaximMinim), PragMinim);

    // Each bar length alone, then all together (0).
    const bool laBara = lista.ImpartPrInDebLaBara == tipBara;
    std::vector<int> lungimi = LungimileBarelor(lista);
    // A single length is the same as all together. With 6000 and 6500 the runs are 6000, 6500 and
    // 0; OSinguraLungBara drops the 0.
    if (lungimi.size() <= 1 || laBara) lungimi.clear();
    if (lungimi.empty() || !lista.SetariCNC.OSinguraLungBara) lungimi.push_back(0);

    TImpachetareBare impachetare(lista, DeOptiInit, CitesteStocul(lista));
    impachetare.FCeas = FCeas;
    impachetare.FPesteStoc = swOptiPtConsum();
    // The messages are handled before the flags are read, so a stop asked for in that event counts
    // at once.
    impachetare.FDupaBara = [this] {
        Anunta(FOnProcessMessages);
        return FswStopOpti || FswStopOptiComplet;
    };
    // The time grows with the fourth root of the number of pieces: 16 pieces get twice the base
    // time, 10000 get ten times.
    const qint64 timp =
        RotunjesteLaIntreg(double(FTimpMaxPerProfilDeOpti) * std::sqrt(std::sqrt(double(DeOptiInit.size()))));
    std::vector<std::pair<TVarianta, qint64>> feluri; // with their times
    for (const int lung : lungimi) {
        feluri.push_back({{.LungBara = lung}, timp});
        if (!laBara) feluri.push_back({{.Invers = true, .LungBara = lung}, timp / 5});
        if (lista.Setari.NrMinimBare) feluri.push_back({{.Progresiv = true, .LungBara = lung}, timp / 10});
    }
    // The deadline covers the planned times of all kinds together. With 1000 ms for the main kind,
    // 200 for the reversed and 100 for the progressive one, three lengths give 3900 ms plus the
    // margin.
    impachetare.FTermen = FCeas() + TimpPestePlan;
    for (const auto& [fel, timpFel] : feluri) impachetare.FTermen += timpFel;
    for (const auto& [fel, timpFel] : feluri) RuleazaVarianteProfil(lista, impachetare, fel, timpFel);
    // Not for pieces that are longer than any bar.
    if (std::ranges::any_of(FRamase, [&](auto* piesa) { return piesa->LungTotal_GrosT <= lista.LungMaxBara(); })) {
        // The settings of the best variant go first, then the first thresholds with each kind.
        std::vector<TVarianta> variante{
            {lista.IndiceOpti, lista.swPierdereMinProgresiva, lista.swDeOptiInitSortatInvers, lista.LungBaraOK}};
        for (std::size_t i = 0; i < std::min(PraguriGarantate, FListaPierdMin.size()); ++i)
            for (const auto& [fel, timpFel] : feluri)
                variante.push_back({FListaPierdMin[i], fel.Progresiv && i > 0, fel.Invers, fel.LungBara});
        AsazaToatePiesele(lista, impachetare, variante);
    }
    if (!FswStopOptiComplet) RaporteazaRamasele(iPr);
    FNrPasi += impachetare.NrPasi;
}

// Runs one kind of variant with one threshold for the loss after another. The first run may take as long as it needs;
// each later one is stopped after twice the time of the first. A run that was stopped lengthens this limit by half.
// Past the list's deadline only the first one runs.
void TOptiProfile::RuleazaVarianteProfil(TListaProfile& lista, TImpachetareBare& impachetare, TVarianta varianta,
                                         qint64 ATimp) {
    const bool progresiv = varianta.Progresiv;
    // A reference, so each new value of limita is at once the limit of the packing itself.
    qint64& limita = impachetare.FTimerInterval = TImpachetareBare::FaraLimita;
    qint64 start = FCeas();
    if (FProg) FProg->SetPositionPB(0);

    for (std::size_t i = 0; i < FListaPierdMin.size() && !FswStopOptiComplet; ++i) {
        varianta.PierdereMin = FListaPierdMin[i];
        // The first threshold always runs without the progressive mode.
        varianta.Progresiv = progresiv && i > 0;
        const bool terminata = RuleazaVarianta(lista, impachetare, varianta);
        // The clock starts again after the first run, so ATimp covers only the later ones. A first
        // run of 40 ms sets the limit to 80, and a run stopped at that raises it to 121; a run too
        // short to measure counts as 1 ms.
        if (i == 0) {
            const qint64 inceput = std::exchange(start, FCeas());
            limita = 2 * std::max<qint64>(start - inceput, 1);
        }
        // After a complete stop even a variant that was finished is no longer compared.
        if (FswStopOptiComplet) return;
        if (terminata)
            ComparaVarianta(lista, impachetare, varianta);
        else
            limita = limita * 3 / 2 + 1;
        if (limita > 10 * TImpachetareBare::FaraLimita) throw Exception(u"FTimerInterval > 10 zile"_s);

        const qint64 acum = FCeas(), trecut = acum - start;
        if (FProg)
            FProg->SetPositionPB(trecut < ATimp ? RotunjesteLaIntreg(100.0 * double(trecut) / double(ATimp)) : 100);
        // The list's deadline ends the loop at once. The time of this kind alone ends it only
        // after six thresholds, so if it runs out at the third, three more are tried.
        if (acum > impachetare.FTermen || (trecut >= ATimp && i + 1 >= PraguriGarantate)) return;
    }
}

// Runs the variants once more, and lays what they leave out wherever the stock has room. Only those that leave out fewer
// pieces than the result had before this call compete for its place.
void TOptiProfile::AsazaToatePiesele(TListaProfile& lista, TImpachetareBare& impachetare,
                                     const std::vector<TVarianta>& variante) {
    // Taken once, because ComparaVarianta replaces FRamase whenever a variant wins; later variants
    // are still measured against the count from before the call.
    const std::size_t ramase = FRamase.size();
    impachetare.FAsazaToate = true;
    // The limit left by the last kind of variant would otherwise cut these runs short.
    impachetare.FTimerInterval = TImpachetareBare::FaraLimita;
    for (const TVarianta& varianta : variante) {
        if (FswStopOptiComplet) return;
        if (RuleazaVarianta(lista, impachetare, varianta) && impachetare.Ramase.size() < ramase)
            ComparaVarianta(lista, impachetare, varianta);
    }
}

// Returns false when it was cut short.
bool TOptiProfile::RuleazaVarianta(const TListaProfile& lista, TImpachetareBare& impachetare,
                                   const TVarianta& varianta) {
    // This flag ends a single variant, so it is cleared before each one; FswStopOptiComplet stays
    // set and ends the whole search.
    FswStopOpti = false;
    if (!impachetare.OptimizeazaOVarianta(varianta)) return false;
    if (lista.SetariCNC.Deb_LMT2_DouaDimDeTaiereDeodata) impachetare.LMT2_PuneProfilePeBaraIn_OptiLoc(DeOptiInitL2);
    return true;
}

void TOptiProfile::ComparaVarianta(TListaProfile& lista, const TImpachetareBare& impachetare,
                                   const TVarianta& varianta) {
    TDetaliiOptimizare totaluri;
    for (const TBaraVarianta& bara : impachetare.OptiLoc) AdunaBara(totaluri, lista, bara.Bara, Piesele(bara));
    IncheieTotalurile(totaluri, lista, int(impachetare.Ramase.size()));
    // Losing variants lower the minimum too, and the variant in hand is included before it is
    // judged.
    lista.vNrBareInMinim = std::min(lista.vNrBareInMinim, totaluri.NrBare);

    if (VariantaEsteMaiBuna(totaluri, lista)) {
        // The settings are kept so that AsazaToatePiesele can run the winner again.
        lista.IndiceOpti = varianta.PierdereMin;
        lista.swPierdereMinProgresiva = varianta.Progresiv;
        lista.swDeOptiInitSortatInvers = varianta.Invers;
        lista.LungBaraOK = varianta.LungBara;
        PuneTotalurile(lista, totaluri);
        FRamase = impachetare.Ramase;
        FLungBaraMaxStoc = impachetare.LungBaraMaxStoc;
        // Only a winner is turned into finished bars. They replace the old ones after the
        // comparison, which still needed the length of the bars in lista.Opti.
        lista.Opti = BareleInOrdineaTaierii(impachetare.OptiLoc, lista, FBareCuResturiLaFinal);
        Anunta(FOnAfiseazaRezultate, lista);
    }
    Anunta(FOnProcessMessages);
}
