// The lists of a glass optimisation: types and their pieces.
#include "design/optimisation/glass/OptiGeamBaza.h"

namespace Geamuri {

// Collects the pieces to cut under their glass types and resets what a run has left there. Pieces
// enter through TOptiGeamBaza, which finds or makes the type by its code and passes them on to the
// type's ListaInit. Results can be dropped for one type, which keeps its pieces, or together with
// the types and tables by ClearAll.
TDeOptimizat& TGeamOpti::AdaugaGeamLaListaInit(const QString& ANumeCom, const QString& ADescriere, int ANrCrt, int X,
                                               int Y) {
    ListaInit.push_back(
        {.X = X, .Y = Y, .NumeCom = ANumeCom, .Descriere = ADescriere, .swFolosit = true, .NrCrt = ANrCrt});
    return ListaInit.back();
}

// The cast comes before the product, so large sheets cannot overflow int. One sheet of 3250 by
// 2250 gives 7.3125.
double TGeamOpti::SupTotalIntratMP() const {
    double total = 0;
    for (const TOptimizat& coala : Opti) total += double(coala.X) * coala.Y / 1000000;
    return total;
}

// Opti, the cut totals and the offcut areas stay.
void TGeamOpti::AnuleazaStatisticile() {
    vPierdere = vCapeti = 0;
    vNrCapetiIn = vNrCapetiOut = vNrColiIn = 0;
}

TOptiGeamBaza::TOptiGeamBaza() { CreeazaTabelele(); }

TDeOptimizat& TOptiGeamBaza::AdaugaGeamLaListaInit(const QString& Cod, const QString& Den, const QString& NumeCom,
                                                   const QString& Descriere, int ANrCrt, int X, int Y,
                                                   TSursaGeam ASursaGeam) {
    // The code alone decides; for a known type, Den and ASursaGeam are ignored.
    auto geam = std::ranges::find(ListaGeamuri, Cod, &TGeamOpti::Cod);
    if (geam == ListaGeamuri.end()) {
        // Growing the vector can move the types, so pointers to them must be fetched again.
        geam = ListaGeamuri.emplace(geam);
        geam->Cod = Cod;
        geam->Denumire = Den;
        geam->SursaGeam = ASursaGeam;
    }
    return geam->AdaugaGeamLaListaInit(NumeCom, Descriere, ANrCrt, X, Y);
}

void TOptiGeamBaza::FreeListaGeamuriOpti(int Pozitie) {
    if (Pozitie < 0 || Pozitie >= std::ssize(ListaGeamuri)) return;
    ListaGeamuri[Pozitie].Opti.clear();
    ListaGeamuri[Pozitie].AnuleazaStatisticile();
}

void TOptiGeamBaza::ClearAll() {
    FreeListaGeamuri();
    GolesteTabelele();
    FListaNumereOpti.clear();
}

} // namespace Geamuri

TOptiGeamBaza& OptiGeamBazaGlobal() {
    thread_local TOptiGeamBaza baza; // listings fill it before they take the reports' lock
    return baza;
}
