// One solution for one glass type: every remnant, later every sheet format, is searched with the pieces that are left, the
// best of them is cut, and so on until no piece is left.
#include "design/optimisation/glass/OptiGeam.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"

#include <cmath>
#include <numeric>

namespace Geamuri {

namespace {

constexpr int TimpImplicit = 50;          // ms, in place of a limit of 0
constexpr double SupTimpIntreg = 8750000; // a remnant of this area gets the time of a sheet
constexpr qint64 SupRestMare = 4000000;   // a larger remnant is searched a second time
constexpr int MulteColi = 15;             // with more sheets expected both first cuts are searched

int NumarulBucatilor(const auto& stoc) {
    return std::accumulate(stoc.begin(), stoc.end(), 0, [](int suma, const auto& rand) { return suma + rand.NrBuc; });
}

// The comparison is strict: on a sheet of 3250 x 2250, that is 7312500, 7 percent is 511875, and a
// loss of just that much does not count yet.
bool PierdePeste(const TImp& aranjare, int procent) { return aranjare.Pierd() * 100 > aranjare.Suprafata() * procent; }

// How readily remnants are cut. An old remnant may be used worse than a new one.
struct TReguliResturi {
    int Refolosire, Maxim;

    // Refolosire 5 gives 0.25 and Refolosire 10 gives 1.
    double Prag() const { return Refolosire * Refolosire / 100.0; } // the part of a remnant that may stay uncovered
    // Divides by the area, so it is meant for a layout that Concureaza has let through, which has
    // used area.
    static double Neacoperit(const TImp& imp) {
        return double(imp.Suprafata() - imp.SupUtil) / double(imp.Suprafata());
    }
    // Age adds to the limit: with Refolosire 5 a remnant left 0.30 uncovered fails when new, but
    // at Vechime 40 it counts as 0.30 - 0.10 = 0.20 and passes under 0.25.
    bool DestulDeAcoperit(const TRest& rest, const TImp& imp) const {
        return Neacoperit(imp) - rest.Vechime / 400.0 < Prag();
    }
    // Sets a ceiling for offcut area against used area, which rises with Refolosire and age:
    // Refolosire 5 gives about 0.52, and Vechime 20 adds 0.1. At Maxim the ceiling falls away, but
    // a layout without used area is still refused.
    bool Concureaza(const TRest& rest, const TImp& imp) const {
        const double factor = Refolosire / 12.0 + 0.1;
        return imp.SupUtil > 0 &&
               (Refolosire >= Maxim || double(imp.SupCap) / double(imp.SupUtil) <= rest.Vechime / 200.0 + factor);
    }

    // Returns the place of the remnant to cut next, or -1.
    int Alege(const TArrayOfTRest& resturi, const std::vector<TImp>& aranjari) const {
        int ales = -1;
        // Both lists go by the same index, so aranjari must hold one layout for each remnant, an
        // empty one included.
        for (int i = 0; i < std::ssize(resturi); ++i) {
            if (!Concureaza(resturi[i], aranjari[i])) continue;
            // The first candidate must cover enough by itself, unless Refolosire has reached
            // Maxim. Later ones are measured against it.
            if (ales < 0) {
                if (Refolosire >= Maxim || DestulDeAcoperit(resturi[i], aranjari[i])) ales = i;
                continue;
            }
            const TImp &celAles = aranjari[ales], &rival = aranjari[i];
            // Weighs the rival by the difference in age: 1 for equal age, 0.9 for a rival older by
            // 40, above 1 for a younger one.
            const double pondere = (100 - (resturi[i].Vechime - resturi[ales].Vechime) / 4.0) / 100;
            // A rival wins with less weighted waste and no more offcuts, or with clearly fewer
            // offcuts whatever its waste. At equal age that means two fewer (3 - 1 > 1), while for
            // a rival older by 40 one fewer is enough (3 - 0.9 > 2).
            if ((double(celAles.Pierd()) > double(rival.Pierd()) * pondere && celAles.NrCap >= rival.NrCap) ||
                celAles.NrCap - pondere > rival.NrCap)
                ales = i;
        }
        // A rival may have won by comparison alone, so the coverage of the final choice is tested
        // here. If it fails, the answer is -1, without going back to an earlier candidate.
        return ales >= 0 && (Refolosire == Maxim || DestulDeAcoperit(resturi[ales], aranjari[ales])) ? ales : -1;
    }
};

// The part of a sheet that is used, then that of its average offcut.
std::pair<double, double> Calitate(const TImp& imp) {
    // Ranks an empty layout lowest, so it can come out best only when no format has taken a piece.
    if (imp.SupUtil <= 0) return {};
    const double suprafata = double(imp.Suprafata());
    // Pairs compare by their first member, so the average offcut decides only between equal used
    // parts. With 0.8 used on both, one offcut of 0.10 beats two that make 0.10 together, which
    // average 0.05.
    return {double(imp.SupUtil) / suprafata, imp.NrCap > 0 ? double(imp.SupCap) / imp.NrCap / suprafata : 0};
}

} // namespace

// Remnants come before sheets, so sheets get just the pieces that the remnants left over. The
// result stays in Opti, and whatever could not be cut stays in DeOpti.
void TOptiGeam::CautaColiSiResturi(TGeamOpti& geam, const TParametriSolutie& parametri) {
    // A clock that already runs is kept. It is dropped at the end when no piece is left, so after
    // an unfinished solution the time goes on counting.
    if (!FStopwatch) FStopwatch = FCeas();
    FswNuMaiExistaColiInStoc = false;
    FCautare.FSetari = geam.Setari;
    Opti.clear();
    PreiaDeOpti(geam);
    Anunta(OnSetLblNrColiOptiCaption, u"0"_s);

    // Only the length of FSnapshotColi is tested, yet FSnapshotResturi is read at the same index,
    // so the two must be filled together.
    const bool dinCopie = FAreSnapshot && FIndexGeamCurent < std::ssize(FSnapshotColi);
    if (!swDeterminaTimpOptim && (dinCopie || OnGetListaResturi))
        TaieDinResturi(geam, dinCopie ? FSnapshotResturi[FIndexGeamCurent] : OnGetListaResturi(geam.Cod), parametri);

    // Serves when the optimum time is being determined, or when there is neither a snapshot nor a
    // handler to give the stock.
    TArrayOfTCoala coli{{.X = 3250, .Y = 2250, .NrBuc = 100}};
    // ListaColiIn keeps the stock as it was found, because TaieDinColi counts down its own list.
    if (!swDeterminaTimpOptim && (dinCopie || OnGetListaColi))
        geam.ListaColiIn = coli =
            dinCopie ? FSnapshotColi[FIndexGeamCurent] : OnGetListaColi(geam.Cod, geam.Denumire, geam.SursaGeam);
    // A list whose counts are all 0 still goes to TaieDinColi, which sets the flag for missing
    // sheets itself.
    if (!coli.empty()) {
        TaieDinColi(geam, std::move(coli), parametri);
    } else if (!DeOpti.empty() && !swStopOptiComplet) {
        FswNuMaiExistaColiInStoc = true;
        AfiseazaMesajOdata(MesajeOptiGeam::FaraColi);
    }
    if (DeOpti.empty()) FStopwatch.reset();
}

// ---- Remnants ----

void TOptiGeam::TaieDinResturi(TGeamOpti& geam, TArrayOfTRest resturi, const TParametriSolutie& parametri) {
    const int maxim = parametri.MaxRefolosireResturi;
    // With StocColi 0 the setting of the glass type gives way to the highest reuse that the
    // parameters allow.
    const TReguliResturi reguli{geam.StocColi == 0 ? maxim : geam.Setari.RefolosireResturi, maxim};
    int ramase = NumarulBucatilor(resturi);
    // So many remnants may stay unused: of 20 with Refolosire 7, 20 * 3 / 10 = 6. The loop goes
    // below 6 only as long as the last remnant was well used.
    const int limitaNefolosite = TruncDupaRotunjire(double(ramase) * (10 - reguli.Refolosire) / 10);
    bool ultimulBineFolosit = false;

    while (!DeOpti.empty() && ramase > 0 && (ramase > limitaNefolosite || ultimulBineFolosit)) {
        // Built anew in each round, because cutting shortens DeOpti and shifts the positions that
        // a layout refers to.
        std::vector<TImp> aranjari;
        for (const TRest& rest : resturi) {
            aranjari.push_back(rest.NrBuc > 0 ? CautaPeRest(geam, rest, parametri.TimpPerCoala) : TImp());
            // An interrupted round is dropped whole. What was cut in earlier rounds stays in Opti.
            if (swStopOptiComplet) return;
        }
        const int ales = reguli.Alege(resturi, aranjari);
        if (ales < 0) return;
        TRest& rest = resturi[ales];
        // Age gives no allowance here, so an old remnant accepted in spite of poor cover does not
        // prolong the loop.
        ultimulBineFolosit = TReguliResturi::Neacoperit(aranjari[ales]) < reguli.Prag();
        Taie(aranjari[ales], {.X = rest.X, .Y = rest.Y, .CodRest = rest.CodRest});
        --rest.NrBuc;
        --ramase;
        AnuntaNumarulColilor();
    }
}

TImp TOptiGeam::CautaPeRest(TGeamOpti& geam, const TRest& rest, int timpPerCoala) {
    FCautare.IncepeDreptunghiul(rest.X, rest.Y, false);
    // Refers to the result inside FCautare, which the searches below change. The return copies it,
    // so the next remnant cannot overwrite it.
    const TImp& imp = FCautare.Imp;
    // The time falls faster than the area: half of SupTimpIntreg gives 0.5 to the power 1.3, about
    // 0.41, so 406 ms of 1000. The area is read from Imp, hence after IncepeDreptunghiul.
    const double parte = std::pow(std::clamp(double(imp.Suprafata()) / SupTimpIntreg, 0.0, 1.0), 1.3);
    const int partea = TruncDupaRotunjire(timpPerCoala * parte), timp = partea != 0 ? partea : TimpImplicit;
    FCautare.FTimpLimita = timp;
    if (CautaAranjareExterna(rest.X, rest.Y, geam.Setari, timp, 0, false)) return imp;

    FCautare.CautaPeCoala(0, false);
    // A second search needs something to gain: several offcuts, or more than 7 percent lost.
    if (imp.Suprafata() > SupRestMare && !imp.PasImp.empty() && (imp.NrCap > 1 || PierdePeste(imp, 7))) {
        FCautare.RestrangeLaAranjare();
        FCautare.CautaPeCoala(0, true);
    }
    return imp;
}

// ---- Sheets ----

void TOptiGeam::TaieDinColi(TGeamOpti& geam, TArrayOfTCoala coli, const TParametriSolutie& parametri) {
    const auto maiSunt = [&] { return std::ranges::any_of(coli, [](const TCoala& coala) { return coala.NrBuc > 0; }); };
    while (!DeOpti.empty() && !swStopOptiComplet) {
        if (!maiSunt()) {
            FswNuMaiExistaColiInStoc = swStopOptiComplet = true;
            return;
        }
        std::vector<TImp> aranjari;
        for (const TCoala& coala : coli)
            aranjari.push_back(coala.NrBuc > 0 ? CautaPeFormat(geam, coala, parametri) : TImp());
        if (swStopOptiComplet) return;

        // Of equal layouts the first is taken, so the order of the formats in the list decides a
        // tie.
        const auto aleasa = std::ranges::max_element(aranjari, {}, Calitate);
        // The best layout uses nothing, so none of them does. Dropping a piece is what lets the
        // loop end.
        if (aleasa->SupUtil <= 0) {
            EliminaPrimaPiesa(geam, !parametri.Estimare);
        } else {
            TCoala& coala = coli[aleasa - aranjari.begin()];
            Taie(*aleasa, {.X = coala.X, .Y = coala.Y, .Coala = true, .CodCoala = coala.CodCoala});
            --coala.NrBuc;
        }
        AnuntaNumarulColilor();
    }
}

TImp TOptiGeam::CautaPeFormat(TGeamOpti& geam, const TCoala& coala, const TParametriSolutie& parametri) {
    const bool siOrizontal = parametri.NrAproxColi > MulteColi && geam.Setari.DirPrimaTaietura == ptIndiferent;
    // With two passes the limit is two thirds of the time per sheet: 667 ms for 1000.
    const int partea = siOrizontal ? int(RotunjesteInSus(parametri.TimpPerCoala * 2.0 / 3)) : parametri.TimpPerCoala;
    const int timp = partea != 0 ? partea : TimpImplicit;
    FCautare.FTimpLimita = timp;
    FCautare.IncepeDreptunghiul(coala.X, coala.Y, true);
    if (CautaAranjareExterna(coala.X, coala.Y, geam.Setari, timp, parametri.Nivel, true)) {
        FCautare.FUmplereMaxima = 1; // its answer may depend on the level
        return FCautare.Imp;
    }

    CautaSiCompleteaza(parametri.Nivel);
    if (siOrizontal) {
        // The second pass tries a horizontal first cut. The setting is put back below, or the next
        // format would begin with this direction.
        FCautare.FSetari.DirPrimaTaietura = ptOrizontal;
        FCautare.ReseteazaMarcaje();
        CautaSiCompleteaza(parametri.Nivel);
        FCautare.FSetari.DirPrimaTaietura = ptIndiferent;
    }
    return FCautare.Imp;
}

// A layout that is not good yet gets its own pieces laid out anew, which gathers the leftovers, and then more pieces.
void TOptiGeam::CautaSiCompleteaza(int nivel) {
    FCautare.CautaPeCoala(nivel, false);
    const TImp& imp = FCautare.Imp;
    // The layout is left as it is when it has one offcut and loses at most 4 percent, or none and
    // loses at most 7.
    if (imp.PasImp.empty() || (imp.NrCap <= 1 && !PierdePeste(imp, imp.NrCap == 1 ? 4 : 7))) return;
    FCautare.RestrangeLaAranjare();
    FCautare.CautaPeCoala(0, true);
}

// It fits no sheet. Later solutions in this order of the pieces go without it too.
void TOptiGeam::EliminaPrimaPiesa(TGeamOpti& geam, bool cuMesaj) {
    TDeOptimizat& piesa = DeOpti.front();
    if (cuMesaj)
        AfiseazaMesajOdata(
            QString(MesajeOptiGeam::GeamPreaMare).replace(u"%s"_s, u"%1x%2"_s.arg(piesa.X).arg(piesa.Y)));
    // Removes one piece, the first equal one, so further pieces of the same kind stay in the list.
    if (const auto loc = std::ranges::find(geam.DeOptiInit, piesa); loc != geam.DeOptiInit.end())
        geam.DeOptiInit.erase(loc);
    // The reference piesa ends with the compacting, so everything that reads it stands above.
    piesa.swFolosit = true;
    CompacteazaDeOpti();
}

// ---- Cutting ----

void TOptiGeam::Taie(const TImp& aranjare, TOptimizat coala) {
    // The conversion reads DeOpti by position and must come before the compacting, which moves the
    // pieces. For the same reason other layouts found before this call no longer fit DeOpti
    // afterwards.
    coala.PasTaiere = ConvertesteInPasTaiere(aranjare, 0);
    Opti.push_back(std::move(coala));
    CompacteazaDeOpti();
}

// Marks the pieces that it takes.
std::unique_ptr<TPasTaiere> TOptiGeam::ConvertesteInPasTaiere(const TImp& aranjare, int nod) {
    const TPasImp& lucru = aranjare.PasImp.at(nod);
    auto pas = std::make_unique<TPasTaiere>();
    pas->X = lucru.X;
    pas->Y = lucru.Y;
    // Node without a piece: waste or a remnant, and the end of the recursion.
    if (lucru.Poz < 0) return pas;
    // The piece is copied before it is marked, so the one in the plan does not carry the mark.
    pas->Geam = std::make_unique<TDeOptimizat>(DeOpti.at(lucru.Poz));
    DeOpti[lucru.Poz].swFolosit = true;
    pas->Rotit = lucru.Rotit();
    pas->PrimaTaiere = lucru.PrimaTaiere();
    pas->Rest1 = ConvertesteInPasTaiere(aranjare, lucru.Rest1);
    pas->Rest2 = ConvertesteInPasTaiere(aranjare, lucru.Rest2);
    return pas;
}

// Works on a copy, so that the next solution can start from the full DeOptiInit.
void TOptiGeam::PreiaDeOpti(const TGeamOpti& geam) {
    DeOpti = geam.DeOptiInit;
    FCautare.PreiaPiesele(DeOpti);
}

void TOptiGeam::CompacteazaDeOpti() {
    std::erase_if(DeOpti, [](const TDeOptimizat& piesa) { return piesa.swFolosit; });
    // The search must get the list again after each change, since the Poz of its layouts counts in
    // DeOpti.
    FCautare.PreiaPiesele(DeOpti);
}

void TOptiGeam::AnuntaNumarulColilor() {
    Anunta(OnSetLblNrColiOptiCaption, IntInText(std::ssize(Opti)));
    ProceseazaMesaje();
}

} // namespace Geamuri
