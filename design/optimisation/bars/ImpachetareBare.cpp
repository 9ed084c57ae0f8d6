// Walks the stock for one variant: which row gives the next bar, how many bars are cut at once, and what is left of each.
#include "design/optimisation/bars/ImpachetareBare.h"

#include "platform/base/Exception.h"

#include <algorithm>
#include <deque>
#include <map>

TImpachetareBare::TImpachetareBare(const TListaProfile& lista, std::span<const TDeOptimizat> piese,
                                   std::vector<TNrBuc> stoc)
    : FLista(lista), FMasina(lista.SetariCNC), FPiese(piese), FStocInitial(std::move(stoc)) {
    std::map<std::tuple<double, double, double, double, double, int>, int> feluri;
    for (const TDeOptimizat& piesa : piese) {
        const std::tuple fel(piesa.LungTotal, piesa.Unghi1, piesa.Unghi2, piesa.UnghiBeta1, piesa.UnghiBeta2,
                             piesa.Sertar);
        const int identica = feluri.try_emplace(fel, int(feluri.size())).first->second;
        FPieseInitiale.push_back({piesa.LungTotal_GrosT, int(FPieseInitiale.size()), identica});
        FAreBareIntregi |= std::ranges::any_of(
            FStocInitial, [&](const TNrBuc& rand) { return rand.Bara && std::abs(piesa.LungTotal - rand.Lung) < 1; });
    }
    if (!piese.empty() && piese.front().LungTotal_GrosT > 0 &&
        std::ranges::is_sorted(FPieseInitiale, {}, &TPiesa::Lung))
        FOrdineInitiala = orCrescatoare;

    const TSetariProfile& setari = lista.Setari;
    if (!setari.NrMinimBare) LimitaJos = setari.LungMinCapeti;
    if (!setari.NrMinimBare || setari.NrMinimBareDarCuDomeniu2)
        LimitaSus = setari.Domeniu2;
    else
        LimitaSus = -1; // no leftover is avoided, least of all none
}

bool TImpachetareBare::OptimizeazaOVarianta(const TVarianta& varianta) {
    FVarianta = varianta;
    OptiLoc.clear();
    DeOpti = FPieseInitiale;
    FOrdine = FOrdineInitiala;
    if (varianta.Invers) InverseazaDeOptiInit();
    PregatesteStocul();
    FOprita = false;
    FTimerStart = FCeas();
    FNrPasiLaInceput = NrPasi;

    UmpleBarele();
    if (FAsazaToate) AsazaCeARamas();

    Ramase.clear();
    for (const TPiesa& piesa : DeOpti) Ramase.push_back(&FPiese[piesa.Index]);
    return !FOprita;
}

void TImpachetareBare::InverseazaDeOptiInit() {
    std::ranges::reverse(DeOpti);
    if (FOrdine == orCrescatoare) FOrdine = orDescrescatoare;
}

void TImpachetareBare::UmpleBarele() {
    FBareOdata = FLista.ImpartPrInDebLaBara == tipBara ? 1 : FLista.Setari.NrBareOdataEfectiv();
    for (FRand = 0; FRand < std::ssize(ListaStoc) && !DeOpti.empty() && !FOprita;) UmpleOBara();
}

bool TImpachetareBare::EsteInVarianta(const TNrBuc& rand) const {
    return !rand.Bara || FVarianta.LungBara <= 0 || rand.Lung == FVarianta.LungBara;
}

void TImpachetareBare::PregatesteStocul() {
    ListaStoc.clear();
    FLungimiLuate.clear();
    RandPrimaBara = -1;
    LungBaraMaxStoc = 0;
    for (const TNrBuc& rand : FStocInitial) {
        if (!EsteInVarianta(rand)) continue;
        if (rand.Bara && RandPrimaBara < 0) RandPrimaBara = int(ListaStoc.size());
        if (rand.Bara) LungBaraMaxStoc = std::max(LungBaraMaxStoc, rand.Lung);
        ListaStoc.push_back(rand);
    }
    const auto primaBara = RandPrimaBara < 0 ? ListaStoc.end() : ListaStoc.begin() + RandPrimaBara;
    for (auto rand = ListaStoc.begin(); rand != ListaStoc.end(); ++rand) {
        const auto areDublul = [&](auto deLa, auto panaLa) {
            return std::ranges::binary_search(deLa, panaLa, 2 * qint64(rand->Lung), {},
                                              [](const TNrBuc& altul) { return qint64(altul.Lung); });
        };
        rand->EsteJumatateDeBara = areDublul(primaBara, ListaStoc.end()) || (!rand->Bara && areDublul(rand, primaBara));
    }
}

// ---- What a search has left out ----

void TImpachetareBare::AsazaCeARamas() {
    UmpleLocurileLibere();
    if (DeOpti.empty()) return;
    FolosesteTotStocul();
    UmpleBarele();
    UmpleLocurileLibere();
}

// Lays pieces beside those on the bars, each where it leaves least. Not for saws that take pairs or keep the order.
void TImpachetareBare::UmpleLocurileLibere() {
    if (DeOpti.empty() || FLista.ImpartPrInDebLaBara == tipBara || FMasina.Deb_LMT2_DouaDimDeTaiereDeodata) return;
    const auto ocupat = [](const TBaraVarianta& bara) {
        double suma = 0;
        for (const TDeOptimizat* piesa : bara.Piese) suma += piesa->LungTotal_GrosT;
        return suma;
    };
    std::multimap<double, TBaraVarianta*> locuri; // by usable length
    for (TBaraVarianta& bara : OptiLoc)
        locuri.emplace(bara.Bara.Lung - FMasina.Deb_PierdereLaInceput - FMasina.Deb_PierdereLaSfarsit - ocupat(bara),
                       &bara);
    for (auto piesa = DeOpti.end(); piesa != DeOpti.begin();) {
        const auto loc = locuri.lower_bound((--piesa)->Lung);
        if (loc == locuri.end()) continue;
        const auto [liber, bara] = *loc;
        locuri.erase(loc);
        locuri.emplace(liber - piesa->Lung, bara);
        bara->Piese.insert(SuntInversate() ? bara->Piese.begin() : bara->Piese.end(), &FPiese[piesa->Index]);
        PuneCeARamas(bara->Bara, bara->Bara.Lung - FMasina.Deb_PierdereLaInceput - ocupat(*bara));
        piesa = DeOpti.erase(piesa);
    }
}

// Adds the bars of the lengths that the variant did without, unless the machine may cut only one length.
void TImpachetareBare::FolosesteTotStocul() {
    std::vector<TNrBuc> stoc;
    auto ramas = ListaStoc.begin();
    for (const TNrBuc& rand : FStocInitial)
        if (EsteInVarianta(rand))
            stoc.push_back(*ramas++);
        else if (!FMasina.OSinguraLungBara)
            stoc.push_back(rand);
    ListaStoc = std::move(stoc);
    RandPrimaBara = -1;
    for (TNrBuc& rand : ListaStoc) {
        rand.EsteJumatateDeBara = false;
        if (!rand.Bara) continue;
        if (RandPrimaBara < 0) RandPrimaBara = int(&rand - ListaStoc.data());
        LungBaraMaxStoc = std::max(LungBaraMaxStoc, rand.Lung);
    }
}

// ---- The choice of the row ----

// Fills a bar from the current row, or moves on.
void TImpachetareBare::UmpleOBara() {
    const TNrBuc& rand = ListaStoc[FRand];
    if (!rand.Bara && BucatiInGrup(FRand) < FBareOdata) {
        if (&rand == &ListaStoc.back() && rand.NrBuc > 0)
            --FBareOdata;
        else
            ++FRand;
    } else if (JumatateaEsteLuata(FRand)) {
        ++FRand;
    } else if (TaieMaiPutineOdata()) {
        FRand = 0;
    } else {
        rand.Bara ? UmpleOBaraIntreaga() : UmpleRestul();
    }
}

// Lowers the number of bars cut at once when the pieces or the bars that are left ask for it.
bool TImpachetareBare::TaieMaiPutineOdata() {
    if (FBareOdata == 1) return false;
    if (FLista.Setari.OptimizareSimplaPeUltimaBaraDacaIntra && IntraToatePeBara(ListaStoc.back().Lung)) {
        FBareOdata = 1;
        return true;
    }
    bool suntBare = !ListaStoc[FRand].Bara || FMasina.Deb_LMT2_DouaDimDeTaiereDeodata; // that saw takes only pairs
    for (int rand = FRand; !suntBare && rand < std::ssize(ListaStoc); ++rand) suntBare = PoateFiLuat(rand, false);
    if (suntBare && ExistaGrupIdentic(FBareOdata)) return false;
    --FBareOdata;
    return true;
}

void TImpachetareBare::UmpleRestul() {
    CautaPeRand(FRand, false);
    if (Imp.empty() && ListaStoc[FRand].VechimeSocotita() > FLista.Setari.LimitaVechimeRest) CautaPeRand(FRand, true);
    if (!Imp.empty()) PastreazaBarele(FRand);
    if (Imp.empty() || ListaStoc[FRand].NrBuc <= 0) ++FRand;
}

// Searches every length. A longer bar is chosen when it takes more and is filled nearly as well.
void TImpachetareBare::UmpleOBaraIntreaga() {
    int randOptim = -1, ultimulCautat = -1;
    double utilOptim = 0;
    TCombinatie optima;
    for (int rand = FRand; rand < std::ssize(ListaStoc); ++rand) {
        if (!PoateFiLuat(rand, randOptim >= 0)) continue;
        ultimulCautat = rand;
        CautaPeRand(rand, false);
        double util = 0;
        for (const int loc : Imp) util += FPiese[DeOpti[loc].Index].LungTotal;
        if (Imp.empty() || (randOptim >= 0 && !(util > utilOptim + 1 && utilOptim / ListaStoc[randOptim].Lung <
                                                                            1.01 * util / ListaStoc[rand].Lung)))
            continue;
        randOptim = rand;
        utilOptim = util;
        optima.swap(Imp);
    }
    Imp.swap(optima);
    if (randOptim < 0 && ultimulCautat >= 0) CautaPeRand(randOptim = ultimulCautat, true);

    if (!Imp.empty()) {
        FRand = RandPrimaBara;
        PastreazaBarele(randOptim);
    } else if (FBareOdata > 1 && !FMasina.Deb_LMT2_DouaDimDeTaiereDeodata) {
        --FBareOdata; // the groups that are left fit no bar, but other pieces may
        FRand = 0;
    } else {
        FRand = int(ListaStoc.size());
    }
}

bool TImpachetareBare::PoateFiLuat(int rand, bool existaAltul) const {
    if (JumatateaEsteLuata(rand)) return false;
    if (existaAltul) return ListaStoc[rand].NrBuc >= FBareOdata;
    return BucatiInGrup(rand) >= FBareOdata || SeIaPesteStoc(rand);
}

// The pieces of a row and of those of the same length right behind it, as far as they are needed.
qint64 TImpachetareBare::BucatiInGrup(int rand) const {
    const TNrBuc& primul = ListaStoc[rand];
    qint64 bucati = 0;
    for (const TNrBuc& urmatorul : std::span(ListaStoc).subspan(rand)) {
        if (bucati >= FBareOdata || urmatorul.Lung != primul.Lung || urmatorul.Bara != primul.Bara ||
            urmatorul.NrBuc <= 0)
            break;
        bucati += urmatorul.NrBuc;
    }
    return bucati;
}

bool TImpachetareBare::JumatateaEsteLuata(int rand) const {
    return ListaStoc[rand].EsteJumatateDeBara && std::ranges::count(FLungimiLuate, ListaStoc[rand].Lung) > 0;
}

bool TImpachetareBare::ExistaGrupIdentic(int ANr) const {
    int sir = 0;
    for (std::size_t i = 0; i < DeOpti.size(); ++i) {
        sir = i > 0 && DeOpti[i].Identica == DeOpti[i - 1].Identica ? sir + 1 : 1;
        if (sir >= ANr) return true;
    }
    return false;
}

bool TImpachetareBare::IntraToatePeBara(int ALung) const {
    double suma = 0;
    return std::ranges::all_of(DeOpti, [&](const TPiesa& piesa) { return (suma += piesa.Lung) <= ALung; });
}

// ---- The bars filled ----

// Takes the bars for the pieces in Imp out of the stock. A remnant that is not old yet and would leave another remnant
// is not cut: it only leaves the stock of this variant.
void TImpachetareBare::PastreazaBarele(int rand) {
    const TNrBuc ales = ListaStoc[rand];
    double ocupat = 0;
    for (const int loc : Imp) ocupat += DeOpti[loc].Lung;

    const std::size_t prima = OptiLoc.size();
    OptiLoc.resize(prima + FBareOdata);
    for (int k = 0; k < FBareOdata; ++k) {
        const bool randNou = k > 0 && ListaStoc[rand].NrBuc <= 0 && !SeIaPesteStoc(rand);
        if (randNou && ++rand == std::ssize(ListaStoc))
            throw Exception(u"(j + 1) > High(ListaStoc) la consumul grupului"_s);
        TBaraVarianta& bara = OptiLoc[OptiLoc.size() - 1 - k] = BaraDinStoc(rand, k);
        PuneCeARamas(bara.Bara, ales.Lung - FMasina.Deb_PierdereLaInceput - ocupat);
        // The ids of a stock row stand for one bar, so at most one of its bars gets them: the last one when bars are
        // cut one at a time, else the first of those that are cut together.
        if (FBareOdata == 1 ? ales.NrBuc >= 2 : k > 0 && !randNou) bara.Bara.IDRestIntrat = bara.Bara.ID_InStoc = 0;
        --ListaStoc[rand].NrBuc;
    }

    if (ales.Bara || ales.VechimeSocotita() >= FLista.Setari.LimitaVechimeRest ||
        !OptiLoc.back().Bara.swCeARamasEsteRest || FLista.Setari.NrMinimBare) {
        ScoatePieseleCombinatiei();
        if (std::ranges::count(FLungimiLuate, ales.Lung) == 0) FLungimiLuate.push_back(ales.Lung);
    } else {
        OptiLoc.resize(prima);
    }
    if (FDupaBara && FDupaBara()) FOprita = true;
}

// Bar k of those cut at once, with its share of each group of Imp.
TBaraVarianta TImpachetareBare::BaraDinStoc(int rand, int k) const {
    const TNrBuc& sursa = ListaStoc[rand];
    TBaraVarianta rezultat;
    TOptimizat& bara = rezultat.Bara;
    bara.Lung = sursa.Lung;
    bara.Bara = sursa.Bara;
    bara.NrBareGrup = FBareOdata;
    bara.SertarRestIntrat = sursa.SertarRest;
    bara.CodCicluProdRestIntrat = sursa.CodCicluProdRest;
    bara.NrFisierCNCRestIntrat = sursa.NrFisierCNCRest;
    bara.VechimeRestIntrat = sursa.Vechime;
    bara.IDRestIntrat = sursa.IDRest;
    bara.ID_InStoc = sursa.ID_InStoc;
    rezultat.Piese.reserve(Imp.size());
    for (const int loc : Imp) rezultat.Piese.push_back(&FPiese[DeOpti[loc - k].Index]);
    if (SuntInversate()) std::ranges::reverse(rezultat.Piese);
    return rezultat;
}

// Closes all gaps in one pass.
void TImpachetareBare::ScoatePieseleCombinatiei() {
    auto scris = DeOpti.begin() + Imp.back() - FBareOdata + 1;
    for (auto loc = Imp.rbegin(); loc != Imp.rend(); ++loc) {
        const auto capat = loc + 1 == Imp.rend() ? DeOpti.end() : DeOpti.begin() + loc[1] - FBareOdata + 1;
        scris = std::copy(DeOpti.begin() + *loc + 1, capat, scris);
    }
    DeOpti.erase(scris, DeOpti.end());
}

void TImpachetareBare::PuneCeARamas(TOptimizat& bara, double lungRamas) const {
    bara.SetLungRamas(lungRamas);
    bara.swCeARamasEsteRest = bara.LungRamas >= FLista.Setari.LungMinCapeti;
    if ((bara.swCeARamasEsteRest || FMasina.Deb_IndreaptaSiPierderea) && FMasina.Deb_IndreaptaRest)
        bara.SetLungRamas(bara.LungRamas - FMasina.Deb_GrosimeDisc);
    if (bara.swCeARamasEsteRest) bara.SetLungRamas(bara.LungRamas + FMasina.Deb_MMAjustareRestInStoc);
    bara.Set_swRestulSeTaieInDoua(FMasina);
}

// ---- Two dimensions at once ----

// Pairs whose frame is on no bar, or for which the stock has no two bars left, join the pieces that found no place.
void TImpachetareBare::LMT2_PuneProfilePeBaraIn_OptiLoc(std::span<const TDeOptimizat> DeOptiInitL2) {
    std::map<int, std::deque<const TDeOptimizat*>> perechi; // by frame; each by its first piece
    for (std::size_t i = 0; i < DeOptiInitL2.size(); i += 2) {
        if (i + 1 == DeOptiInitL2.size() || DeOptiInitL2[i + 1].Sertar != DeOptiInitL2[i].Sertar)
            throw Exception(u"Error: LMT2_PuneProfilePeBaraIn_OptiLoc 2"_s);
        perechi[DeOptiInitL2[i].Sertar].push_back(&DeOptiInitL2[i]);
    }
    TPieseDeTaiat inOrdine;
    for (std::size_t k = 0; k < OptiLoc.size(); k += 2)
        for (const TDeOptimizat* piesa : OptiLoc[k].Piese) {
            const auto rama = perechi.find(piesa->Sertar);
            if (rama == perechi.end()) throw Exception(u"Error: LMT2_PuneProfilePeBaraIn_OptiLoc 1"_s);
            if (rama->second.empty()) continue;
            inOrdine.push_back(rama->second.front());
            rama->second.pop_front();
        }
    PunePerechilePeBare(inOrdine);
    for (const auto& [sertar, faraRama] : perechi)
        for (const TDeOptimizat* pereche : faraRama) Ramase.insert(Ramase.end(), {pereche, pereche + 1});
}

// Each new pair of bars has the greatest length of which two are left.
void TImpachetareBare::PunePerechilePeBare(const TPieseDeTaiat& perechi) {
    std::map<int, qint64, std::greater<>> inStoc; // whole bars by length
    for (const TNrBuc& rand : FStocInitial)
        if (rand.Bara) inStoc[rand.Lung] += std::max(rand.NrBuc, 0);
    for (const TBaraVarianta& luata : OptiLoc)
        if (luata.Bara.Bara) --inStoc[luata.Bara.Lung];
    const auto lungimeaUrmatoare = [&] {
        if (FPesteStoc) return FLista.LungBaraMax;
        const auto bare = std::ranges::find_if(inStoc, [](const auto& lungime) { return lungime.second >= 2; });
        return bare == inStoc.end() ? 0 : bare->first;
    };
    const double pierderi = FMasina.Deb_PierdereLaInceput + FMasina.Deb_PierdereLaSfarsit;

    TBaraVarianta noua;
    noua.Bara.Bara = noua.Bara.swLMT2 = true;
    noua.Bara.NrBareGrup = 2;
    const std::size_t prima = OptiLoc.size();
    double rest = -1;
    for (const TDeOptimizat* pereche : perechi) {
        if (rest < pereche->LungTaiere_GrosT()) {
            const int lung = lungimeaUrmatoare();
            // The longest bar takes it, as some bar has taken the longer sides of its frame.
            const bool incape = lung == FLista.LungBaraMax || pereche->LungTaiere_GrosT() <= lung - pierderi;
            if (lung == 0 || !incape) {
                Ramase.insert(Ramase.end(), {pereche, pereche + 1});
                continue;
            }
            noua.Bara.Lung = lung;
            OptiLoc.insert(OptiLoc.end(), 2, noua);
            inStoc[lung] -= 2;
            rest = lung - pierderi - (FMasina.Deb_IndreaptaRest ? FMasina.Deb_GrosimeDisc : 0) +
                   FMasina.Deb_MMAjustareRestInStoc;
        }
        OptiLoc[OptiLoc.size() - 2].Piese.push_back(pereche);
        OptiLoc.back().Piese.push_back(pereche + 1);
        rest -= pereche->LungTaiere_GrosT();
    }
    for (TBaraVarianta& bara : std::span(OptiLoc).subspan(prima)) {
        double ocupat = FMasina.Deb_PierdereLaInceput;
        for (const TDeOptimizat* piesa : bara.Piese) ocupat += piesa->LungTaiere_GrosT();
        PuneCeARamas(bara.Bara, bara.Bara.Lung - ocupat);
    }
}
