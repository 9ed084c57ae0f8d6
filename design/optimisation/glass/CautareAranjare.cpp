// Enumerates the layouts of one rectangle like an odometer: each step changes the deepest node that still has an option and
// fills what lies below it with the first pieces that fit.
#include "design/optimisation/glass/CautareAranjare.h"

#include "KSComponents/text/Numere.h"

#include <algorithm>

namespace Geamuri {

namespace {
// IncepeArborele is given the root as the first node, and links between nodes are indexes into the
// same vector.
constexpr int Radacina = 0;
constexpr int AranjariIntreCitirileCeasului = 256; // a fraction of a millisecond
constexpr int FaraAranjare = 1000;                 // the count of offcuts before the first layout
} // namespace

// ---- Which layout is better ----

bool TStatisticiAranjare::MaiBunaDecat(const TStatisticiAranjare& pastrata) const {
    // The used area decides by itself; everything below compares offcuts between layouts of equal
    // use. The percentages are written as integer products to avoid rounding.
    if (SupUtil != pastrata.SupUtil) return SupUtil > pastrata.SupUtil;
    const qint64 primul = pastrata.SupMaxCap, alDoilea = pastrata.SupMax2Cap;
    const qint64 douaNoi = SupMaxCap + SupMax2Cap, douaVechi = primul + alDoilea;

    if (pastrata.NrCap == 0) return NrCap > 0;
    if (pastrata.NrCap == 1) {
        if (SupMaxCap > primul) return true;
        // A second offcut can make up for a slightly smaller largest one. Against a single 100,
        // the pair 96 and 30 wins, being above 95 and together above 120; 96 and 20 does not.
        return NrCap > 1 && (SupMaxCap == primul || (95 * primul < 100 * SupMaxCap && 120 * primul < 100 * douaNoi));
    }
    const bool aveaDoua = pastrata.NrCap == 2;
    // Going down to one offcut must pay off. Against 100 and 50 it has to exceed both 110 and 120;
    // if the kept layout had more than two, the bounds are 100 and 142.5.
    if (NrCap <= 1)
        return aveaDoua ? 110 * primul < 100 * SupMaxCap && 80 * douaVechi < 100 * SupMaxCap
                        : primul < SupMaxCap && 95 * douaVechi < 100 * SupMaxCap;
    // A larger first offcut must not cost total area in the two largest. An equal total is enough
    // only against exactly two.
    if (SupMaxCap > primul) return aveaDoua ? douaNoi >= douaVechi : douaNoi > douaVechi;
    // A smaller first offcut is accepted if it stays above 98% of the old one and all offcuts
    // together exceed 120% of the old sum.
    if (SupMaxCap < primul) return 98 * primul < 100 * SupMaxCap && 120 * pastrata.SupCap < 100 * SupCap;
    if (SupMax2Cap != alDoilea) return SupMax2Cap > alDoilea;
    return NrCap > 2 && (aveaDoua || SupCap > pastrata.SupCap);
}

void TCautareAranjare::EvalueazaAranjarea() {
    // A layout with less used area cannot win, so the walk through the tree is spared. Equal area
    // goes on, since the offcuts may still decide.
    if (FSupAsezata < Imp.SupUtil) return;
    TStatisticiAranjare noua{.SupUtil = FSupAsezata};
    AdunaCapetele(Radacina, noua);
    if (!noua.MaiBunaDecat(Imp)) return;
    // Assigns the statistics part alone, so the rectangle's X, Y and Coala in Imp stay as they
    // are.
    static_cast<TStatisticiAranjare&>(Imp) = noua;
    // The whole vector is copied, unused nodes too, so that the indexes in Rest1 and Rest2 remain
    // right.
    Imp.PasImp = ImpTemp;
}

void TCautareAranjare::AdunaCapetele(int nod, TStatisticiAranjare& statistici) const {
    PentruFiecareNod(ImpTemp, nod, [&](int loc) {
        const TPasImp& frunza = ImpTemp[loc];
        if (frunza.Poz >= 0 || !FSetari.EsteCapat(frunza.X, frunza.Y)) return;
        const qint64 suprafata = qint64(frunza.X) * frunza.Y;
        ++statistici.NrCap;
        statistici.SupCap += suprafata;
        // The second largest must be updated while SupMaxCap still holds the old maximum. After
        // 50, an offcut of 80 gives 50 and 80; in reverse order both would become 80.
        statistici.SupMax2Cap = std::max(statistici.SupMax2Cap, std::min(statistici.SupMaxCap, suprafata));
        statistici.SupMaxCap = std::max(statistici.SupMaxCap, suprafata);
    });
}

// ---- The pieces ----

void TCautareAranjare::PreiaPiesele(const ArrayOfTDeOptimizat& piese) {
    FPiese.clear();
    LatMinGeam = 100000;
    qint64 supMinima = std::numeric_limits<qint64>::max();
    int laturaMinima = std::numeric_limits<int>::max();
    for (const TDeOptimizat& piesa : piese) {
        LatMinGeam = std::min({LatMinGeam, piesa.X, piesa.Y});
        // Each entry carries the minima of all pieces up to and including itself. They can only
        // fall along the list, which the binary search in IaPrimaPiesa relies on.
        supMinima = std::min(supMinima, qint64(piesa.X) * piesa.Y);
        laturaMinima = std::min(laturaMinima, std::max(piesa.X, piesa.Y));
        FPiese.push_back({.X = piesa.X, .Y = piesa.Y, .SupMinima = supMinima, .LaturaMinima = laturaMinima});
    }
    LeagaPiesele();
}

// Runs backwards so that each piece, excluded or not, points to the next one that is not excluded;
// the list's size marks the end. It must run again after swMomentanExclus changes. Used pieces
// stay in the chain and are skipped by the searches.
void TCautareAranjare::LeagaPiesele() {
    for (int i = int(FPiese.size()) - 1, urmatoarea = i + 1; i >= 0; --i) {
        FPiese[i].Urmatoarea = urmatoarea;
        if (!FPiese[i].swMomentanExclus) urmatoarea = i;
    }
}

void TCautareAranjare::ReseteazaMarcaje() {
    for (TPiesa& piesa : FPiese) piesa.swFolosit = piesa.swMomentanExclus = false;
    LeagaPiesele();
}

// Leaves just the pieces of the best layout available for the next search. With no layout stored,
// all of them end up excluded.
void TCautareAranjare::RestrangeLaAranjare() {
    for (TPiesa& piesa : FPiese) {
        piesa.swFolosit = false;
        piesa.swMomentanExclus = true;
    }
    if (!Imp.PasImp.empty())
        PentruFiecareNod(Imp.PasImp, Radacina, [&](int nod) {
            if (const int piesa = Imp.PasImp[nod].Poz; piesa >= 0) FPiese[piesa].swMomentanExclus = false;
        });
    LeagaPiesele();
}

// The mark and the placed area change together, so calls for a piece must alternate between true
// and false or the sum drifts.
void TCautareAranjare::Marcheaza(int piesa, bool folosita) {
    FPiese[piesa].swFolosit = folosita;
    FSupAsezata += qint64(FPiese[piesa].X) * FPiese[piesa].Y * (folosita ? 1 : -1);
}

// ---- One search ----

void TCautareAranjare::IncepeDreptunghiul(int X, int Y, bool coala) {
    // The count of 1000 also keeps EsteDestulDeBuna from accepting a rectangle that has no layout
    // yet.
    Imp = {{.NrCap = FaraAranjare}, X, Y, coala, {}};
    ReseteazaMarcaje();
}

void TCautareAranjare::IncepeArborele(std::vector<TPasImp> noduri) {
    FDisc = int(RotunjesteInSus(FSetari.GrosimeDisc));
    FLatMinFasie = std::min(FSetari.AruncaXsauY, LatMinGeam);
    ImpTemp = std::move(noduri);
    // UrmatoareaAranjare holds references to nodes while IaPrimaPiesa appends new pairs. Room for
    // two nodes per piece is reserved in advance so that the vector does not move under them.
    ImpTemp.reserve(ImpTemp.size() + 2 * FPiese.size() + 2);
    FPerechiLibere.clear();
    FSupAsezata = 0;
    // A tree taken over from an earlier layout already holds pieces; they must count as used, or
    // they would be placed a second time.
    PentruFiecareNod(ImpTemp, Radacina, [&](int nod) {
        if (ImpTemp[nod].Poz >= 0) Marcheaza(ImpTemp[nod].Poz, true);
    });
}

void TCautareAranjare::CautaPeCoala(int APrag, bool ACompleteaza) {
    if (FTrebuieOprita && FTrebuieOprita()) return;
    NrIncerc = 0;
    IncepeArborele({{.X = Imp.X, .Y = Imp.Y, .EsteCoala = Imp.Coala}});
    if (!Enumera(Radacina, APrag) || !ACompleteaza || Imp.PasImp.empty()) return;

    // Clears the marks left by the first search and lifts the exclusions, so any piece not in the
    // best layout may fill the largest leftover. That second pass has no threshold.
    ReseteazaMarcaje();
    IncepeArborele(Imp.PasImp);
    if (const int rest = CelMaiMareRest(); rest >= 0) Enumera(rest, 0);
}

// Returns -1 when every leftover is too narrow.
int TCautareAranjare::CelMaiMareRest() const {
    int ales = -1;
    qint64 maxim = 0;
    PentruFiecareNod(ImpTemp, Radacina, [&](int nod) {
        const TPasImp& rest = ImpTemp[nod];
        // Nodes with a piece are passed over, and of equal areas the first one found stays.
        if (rest.Poz >= 0 || std::min(rest.X, rest.Y) < FSetari.AruncaXsauY || qint64(rest.X) * rest.Y <= maxim) return;
        maxim = qint64(rest.X) * rest.Y;
        ales = nod;
    });
    return ales;
}

// Tries the layouts below a node. Returns false when it was told to stop.
bool TCautareAranjare::Enumera(int nod, int prag) {
    const qint64 start = FCeas();
    while (UrmatoareaAranjare(nod)) {
        EvalueazaAranjarea();
        // Reaching the threshold or the time limit leaves the loop and still returns true; false
        // is reserved for a requested stop.
        if (prag > 0 && EsteDestulDeBuna(prag)) {
            Anunta(FOnPragAtins);
            break;
        }
        ++NrIncercTotal;
        // The stop request and the clock are looked at on every 256th layout, to keep their cost
        // out of the inner loop.
        if (++NrIncerc % AranjariIntreCitirileCeasului != 0) continue;
        if (FTrebuieOprita && FTrebuieOprita()) return false;
        if (TimpDepasit(start)) break;
    }
    return true;
}

bool TCautareAranjare::EsteDestulDeBuna(int prag) {
    // A result with several offcuts does not end the search, however full the rectangle is, and
    // does not enter FUmplereMaxima either.
    if (Imp.NrCap > 1) return false;
    const double umplere = double(Imp.SupUtil) / double(std::max<qint64>(Imp.Suprafata(), 1));
    FUmplereMaxima = std::max(FUmplereMaxima, umplere);
    return TrecePragul(umplere, prag);
}

bool TCautareAranjare::TimpDepasit(qint64 start) {
    if (FCeas() - start <= FTimpLimita) return false;
    Anunta(FOnTimpDepasit);
    return true;
}

// ---- The enumeration ----

// Moves the layout below a node on. After the last one the node is empty again and the answer is false.
bool TCautareAranjare::UrmatoareaAranjare(int nod) {
    TPasImp& pas = ImpTemp[nod];
    // Rest1 moves fastest. When it runs out it is left empty and Rest2 moves on; the next call
    // then starts filling Rest1 again. When both are exhausted they hold no pieces, as
    // UrmatoareaAsezare requires.
    if (pas.Poz >= 0 && (ImpTemp[pas.Rest1].Poz >= 0 || ImpTemp[pas.Rest2].Poz >= 0) &&
        (UrmatoareaAranjare(pas.Rest1) || UrmatoareaAranjare(pas.Rest2)))
        return true;
    if (pas.X < LatMinGeam || pas.Y < LatMinGeam || !UrmatoareaAsezare(pas)) return false;
    // Rest2 has the first choice of the free pieces. The answers are ignored because a rest that
    // stays empty is a valid layout too.
    UrmatoareaAranjare(pas.Rest2);
    UrmatoareaAranjare(pas.Rest1);
    return true;
}

// Gives the node its next piece or the next placement of its piece. REQUIRES that its children hold none.
bool TCautareAranjare::UrmatoareaAsezare(TPasImp& nod) {
    // The node's own piece is released first, so that its area is not counted twice when it is
    // placed in another way.
    if (nod.Poz >= 0)
        Marcheaza(nod.Poz, false);
    else if (!IaPrimaPiesa(nod))
        return false;

    for (;;) {
        const TPiesa* piesa = &FPiese[nod.Poz];
        // TipImp counts the placements tried: two for a square piece or without rotation, four
        // otherwise. After the last one the node goes to another piece, whose count starts from 0.
        if (nod.TipImp == (FSetari.Rotire && piesa->X != piesa->Y ? 4 : 2)) {
            if (!IaPiesaUrmatoare(nod)) return false;
            piesa = &FPiese[nod.Poz];
        }
        ++nod.TipImp;
        const int latime = nod.Rotit() ? piesa->Y : piesa->X, inaltime = nod.Rotit() ? piesa->X : piesa->Y;
        if (!Incape(nod, latime, inaltime) || !AsezareaEstePermisa(nod, latime, inaltime)) continue;
        Aseaza(nod, latime, inaltime);
        return true;
    }
}

// What remains on each side must be nothing or wide enough to cut off. With a node of 1000 and
// LatMinTaiere 20, widths of 1000 or up to 980 fit, but 990 does not.
bool TCautareAranjare::Incape(const TPasImp& nod, int latime, int inaltime) const {
    const int restX = nod.X - latime, restY = nod.Y - inaltime;
    return restX >= 0 && restY >= 0 && (restX == 0 || restX >= FSetari.LatMinTaiere) &&
           (restY == 0 || restY >= FSetari.LatMinTaiere);
}

bool TCautareAranjare::IaPrimaPiesa(TPasImp& nod) {
    const qint64 suprafata = qint64(nod.X) * nod.Y;
    const int latura = std::max(nod.X, nod.Y), numar = int(FPiese.size());
    const auto preaMare = [&](const TPiesa& piesa) {
        return piesa.SupMinima > suprafata || piesa.LaturaMinima > latura;
    };
    // The last entry has the minima of the whole list; if even these are too large, no piece can
    // fit.
    if (numar == 0 || preaMare(FPiese.back())) return false;

    // Every piece before this point is itself too large, because the minima include it. The piece
    // found may be used or excluded, hence the test in the loop.
    int i = int(std::ranges::partition_point(FPiese, preaMare) - FPiese.begin());
    for (; i < numar; i = FPiese[i].Urmatoarea) {
        const TPiesa& piesa = FPiese[i];
        if (piesa.swFolosit || piesa.swMomentanExclus) continue;
        if (Incape(nod, piesa.X, piesa.Y) || (FSetari.Rotire && Incape(nod, piesa.Y, piesa.X))) break;
    }
    if (i == numar) return false;

    if (FPerechiLibere.empty()) {
        FPerechiLibere.push_back(int(ImpTemp.size()));
        ImpTemp.resize(ImpTemp.size() + 2);
    }
    // The two rests are neighbours, so storing the first index of a free pair is enough.
    nod.Rest1 = FPerechiLibere.back();
    nod.Rest2 = nod.Rest1 + 1;
    FPerechiLibere.pop_back();
    nod.Poz = i;
    nod.TipImp = nod.X_Anterior = nod.Y_Anterior = 0;
    return true;
}

// Passes over pieces of the size just tried, and smaller ones that would leave no more usable room than that one did.
bool TCautareAranjare::IaPiesaUrmatoare(TPasImp& nod) {
    // It is 0 while this node has not placed anything, and then neither of the size rules below
    // can skip a piece.
    const qint64 supAnterioara = qint64(nod.X_Anterior) * nod.Y_Anterior;
    const auto aceeasi = [&](int x, int y) { return x == nod.X_Anterior && y == nod.Y_Anterior; };
    // True when both strips left over are too narrow to use. In a node of 1000 x 500 with
    // FLatMinFasie 50, after 990 x 490 a piece of 980 x 480 is skipped: it fills the same place
    // with less glass.
    const auto umple = [&](int x, int y) { return nod.X - x < FLatMinFasie && nod.Y - y < FLatMinFasie; };
    const bool rotire = FSetari.Rotire;
    for (int i = FPiese[nod.Poz].Urmatoarea; i < int(FPiese.size()); i = FPiese[i].Urmatoarea) {
        const int x = FPiese[i].X, y = FPiese[i].Y;
        if (FPiese[i].swFolosit || !(Incape(nod, x, y) || (rotire && Incape(nod, y, x)))) continue;
        if (aceeasi(x, y) || (rotire && aceeasi(y, x))) continue;
        if (qint64(x) * y < supAnterioara && (umple(x, y) || (rotire && umple(y, x)))) continue;
        nod.Poz = i;
        nod.TipImp = 0;
        return true;
    }
    // The pair goes back for other nodes to use, so both rests must be empty by now.
    FPerechiLibere.push_back(nod.Rest1);
    nod.Poz = -1;
    return false;
}

// The rules of the first cut and of nesting, for the node's TipImp.
bool TCautareAranjare::AsezareaEstePermisa(const TPasImp& nod, int latime, int inaltime) const {
    const bool verticala = nod.PrimaTaiere() == dtVERT;
    const TDirPrimaTaietura ceruta = nod.EsteCoala ? FSetari.DirPrimaTaietura : ptIndiferent;
    // A required direction binds the first cut of a sheet; any other node may start either way.
    if (ceruta == (verticala ? ptOrizontal : ptVertical)) return false;
    // Without a usable strip beside the piece, a vertical first cut is refused unless the sheet
    // demands it, which leaves the case to the horizontal one.
    if (verticala && ceruta != ptVertical && nod.X - latime < FLatMinFasie) return false;

    const bool peDirectiaUltimuluiNivel = verticala == (FNivelImbricareMax % 2 != 0);
    // True when the piece spans the node along the cut, so that this single cut sets it free.
    const bool dintrOTaietura = verticala ? inaltime == nod.Y : latime == nod.X;
    // With a maximum of 3, level 3 admits vertical cuts alone, and these must free the piece. On
    // level 2 a vertical cut must do so too, while a horizontal one is unrestricted.
    if (nod.NivelImbricare == FNivelImbricareMax) return peDirectiaUltimuluiNivel && dintrOTaietura;
    return nod.NivelImbricare != FNivelImbricareMax - 1 || !peDirectiaUltimuluiNivel || dintrOTaietura;
}

void TCautareAranjare::Aseaza(TPasImp& nod, int latime, int inaltime) {
    Marcheaza(nod.Poz, true);
    // Keeps the size as listed, not as turned; IaPiesaUrmatoare compares both orientations itself.
    nod.X_Anterior = FPiese[nod.Poz].X;
    nod.Y_Anterior = FPiese[nod.Poz].Y;
    // Parallel cuts in a row share a level; it rises when the direction changes.
    const int nivel = nod.NivelImbricare + (nod.DirTaiAnte == nod.PrimaTaiere() ? 0 : 1);
    // The saw takes its width from each rest. A piece that fills the node gives a negative size,
    // which UrmatoareaAranjare rejects as too narrow.
    const int dreapta = nod.X - latime - FDisc, sus = nod.Y - inaltime - FDisc;
    // Rest1 gets the full height beside the piece, Rest2 the part above it, one level deeper
    // because it needs a cross cut. A 600 x 500 piece in 1000 x 800 with a 4 wide cut leaves 396 x
    // 800 and 600 x 296.
    if (nod.PrimaTaiere() == dtVERT) {
        ImpTemp[nod.Rest1] = {.X = dreapta, .Y = nod.Y, .NivelImbricare = nivel, .DirTaiAnte = dtVERT};
        ImpTemp[nod.Rest2] = {.X = latime, .Y = sus, .NivelImbricare = nivel + 1, .DirTaiAnte = dtORIZ};
    } else {
        // With the horizontal cut first, the same piece leaves 1000 x 296 above and 396 x 500
        // beside it.
        ImpTemp[nod.Rest1] = {.X = nod.X, .Y = sus, .NivelImbricare = nivel, .DirTaiAnte = dtORIZ};
        ImpTemp[nod.Rest2] = {.X = dreapta, .Y = inaltime, .NivelImbricare = nivel + 1, .DirTaiAnte = dtVERT};
    }
}

} // namespace Geamuri
