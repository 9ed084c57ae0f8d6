// What an order counts and measures. A window counts with its pieces, a panel's member also with those of its panel, and
// each is judged by its own flags.
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Counts for one piece of the window, as NrTotalFerUsi multiplies by the pieces afterwards. Arched
// sides of the rings, arched dividing bars and additional profiles on arched sides are added up; a
// window without a shape has none.
int ProfileCuBolta(TFereastraUsa& fereastra) {
    if (!fereastra.FFormaNereg) return 0;
    int numar = 0;
    for (const TRama* rama : fereastra.FRame) numar += rama->FN()->NrBoltePeLaturi();
    for (const TOchi* ochi : fereastra.OchiuriImpartite()) numar += ochi->FFormaNereg->NrBolteImpartiri();
    // Each additional profile counts for itself, so two of them on one arched side add 2. A
    // profile whose side number is not found in the shape adds nothing.
    for (const TProfilSupLatura* profil : fereastra.FPrSup->ProfileSupLaturi())
        if (const TLatura* latura = fereastra.FFormaNereg->LaturaDupaNr(profil->FNrLatura)) numar += latura->AreBolta();
    return numar;
}

using TSuprafata = double (TObjComanda::*)();

// Panel members are already among the windows, with the panel's pieces in NrBucatiTotal. The panel
// therefore adds only its joints and frame extensions, under a flag of their own. A member of 2 m²
// in a panel of 3 pieces gives 6, and 0.5 m² of joints adds 1.5, making 7.5.
double SuprafataInclusa(const TComandaCFU& comanda, TSuprafata suprafata) {
    double suma = 0;
    for (TFereastraUsa* fereastra : comanda.ListaToateFerUsi())
        if (fereastra->InclusInComanda()) suma += (fereastra->*suprafata)() * fereastra->NrBucatiTotal();
    for (const TPanou* panou : comanda.ListaDoarPanouri())
        if (panou->InclusInComandaPrLegAdausTocAcc())
            suma += (panou->SuprafataImbinariMP() + panou->SuprafataAdausTocMP()) * panou->NrBucati();
    return suma;
}

// Goes by whole positions and looks at no flag. A panel answers for its own area, so its members
// are not listed and plain NrBucati is enough.
double SuprafataTuturor(const TComandaCFU& comanda, TSuprafata suprafata) {
    double suma = 0;
    for (TObjComanda* obj : comanda.ListaFerUsiSiPanouri()) suma += (obj->*suprafata)() * obj->NrBucati();
    return suma;
}

} // namespace

// ---- Windows and doors ----

int TComandaCFU::NrTotalFerUsi(TModInsumareElemente Mod, const TBucPerFerUsaFunc& Buc) const {
    // Buc gives the number for one piece. A window with 2 fixed openings and 3 pieces in total
    // adds 6, and one that Mod leaves out adds nothing.
    int suma = 0;
    for (TFereastraUsa* fereastra : ListaToateFerUsi())
        if (fereastra->SeNumara(Mod)) suma += Buc(*fereastra) * fereastra->NrBucatiTotal();
    return suma;
}

int TComandaCFU::NrTotalFerestreUsi(TModInsumareElemente Mod) const {
    return NrTotalFerUsi(Mod, [](TFereastraUsa&) { return 1; });
}

int TComandaCFU::NrTotalTipObj(const QString& TipRO, TModInsumareElemente Mod) const {
    // The comparison yields 1 or 0, so windows of another type add nothing to the sum.
    return NrTotalFerUsi(Mod, [&](TFereastraUsa& fereastra) { return fereastra.FTip == TipRO; });
}

int TComandaCFU::NrTotalFerestre(TModInsumareElemente Mod) const { return NrTotalTipObj(u"Fereastra"_s, Mod); }
int TComandaCFU::NrTotalUsi(TModInsumareElemente Mod) const { return NrTotalTipObj(u"Usa"_s, Mod); }
int TComandaCFU::NrTotalUsiBalcon(TModInsumareElemente Mod) const { return NrTotalTipObj(u"UsaBalcon"_s, Mod); }

int TComandaCFU::NrTotalUsiDupaFeronerie(TModInsumareElemente Mod) const {
    return NrTotalFerUsi(Mod, &TFereastraUsa::AreFeronerieDeUsa);
}

int TComandaCFU::NrTotalOchiFix(TModInsumareElemente Mod) const {
    return NrTotalFerUsi(Mod, &TFereastraUsa::NrTotalOchiFix);
}
int TComandaCFU::NrTotalPaneluri(TModInsumareElemente Mod) const {
    return NrTotalFerUsi(Mod, &TFereastraUsa::NrTotalPaneluri);
}
int TComandaCFU::NrTotalTermopane(TModInsumareElemente Mod) const {
    return NrTotalFerUsi(Mod, &TFereastraUsa::NrTotalTermopane);
}

int TComandaCFU::NrTotalFormeNereg(TModInsumareElemente Mod) const {
    // The walk takes in every window, because Mod is passed on to AreIntradevarFormeNereg, which
    // applies it itself.
    return NrTotalFerUsi(mnfuToate, [Mod](TFereastraUsa& fereastra) { return fereastra.AreIntradevarFormeNereg(Mod); });
}

int TComandaCFU::NrTotalRame() const { return NrTotalFerUsi(mnfuInclusInComanda, &TFereastraUsa::NrTotalRame); }
// One ring per window is the outer frame, and the others remain: two windows of three rings each
// give 6 - 2 = 4. Both counts must use the same mode, or the difference means nothing.
int TComandaCFU::NrTotalCcv() const { return NrTotalRame() - NrTotalFerestreUsi(mnfuInclusInComanda); }
int TComandaCFU::NrBolte() const { return NrTotalFerUsi(mnfuInclusInComanda, &TFereastraUsa::NrBolte); }
// Unlike NrBolte, this also takes in windows that are not included in the order.
int TComandaCFU::NumarProfileCuBolta() { return NrTotalFerUsi(mnfuToate, ProfileCuBolta); }

// ---- Positions ----

int TComandaCFU::NrTotalFerCuSprosuriTip(TTipSpros Tip, TModInsumareElemente Mod) const {
    // Windows that stand alone are counted directly. A panel first counts its matching members for
    // one piece, and that number is multiplied by the panel's pieces.
    int suma = 0;
    for (const auto& fereastra : FFerestreUsi)
        if (fereastra->SeNumara(Mod) && fereastra->AreSprosuriTip(Tip)) suma += fereastra->NrBucati();
    for (const auto& panou : FPanouri)
        if (panou->SeNumara(Mod)) suma += panou->NrFerCuSprosuriTip(Tip, Mod) * panou->NrBucati();
    return suma;
}

int TComandaCFU::NrTotalPrLegAdausTocAcc(TModInsumareElemente Mod) const {
    int suma = 0;
    for (const auto& panou : FPanouri) {
        // The joints of a panel have flags of their own, which may differ from those of the panel
        // itself, so SeNumara is not asked here. With any mode other than these two, no panel is
        // skipped.
        if (Mod == mnfuInclusInComanda && !panou->InclusInComandaPrLegAdausTocAcc()) continue;
        if (Mod == mnfuNeExclusLaListare && panou->ExclusLaListarePrLegAdausTocAcc()) continue;
        if (panou->ArePrLegAdausTocAcc()) suma += panou->NrBucati();
    }
    return suma;
}

// Pieces are added up here, while NrPozitiiIncluse counts each position once: positions of 3 and 4
// pieces give 7 here and 2 there.
int TComandaCFU::NrTotalPozitii(TModInsumareElemente Mod) const {
    int suma = 0;
    for (const TObjComanda* obj : ListaFerUsiSiPanouri())
        if (obj->SeNumara(Mod)) suma += obj->NrBucati();
    return suma;
}

int TComandaCFU::NrPozitiiIncluse(TModInsumareElemente Mod) const {
    return int(
        std::ranges::count_if(ListaFerUsiSiPanouri(), [Mod](const TObjComanda* obj) { return obj->SeNumara(Mod); }));
}

int TComandaCFU::NumarTotalAccesorii() const {
    int suma = 0;
    for (const TAccesorii* lista : ListeAccesorii()) suma += lista->Count();
    return suma;
}

// The largest number found on any one position, not the sum: 2, 5 and 3 variables give 5. An order
// without positions gives 0.
int TComandaCFU::NumarVariabileAdausuri() const {
    size_t maxim = 0;
    for (const TObjComanda* obj : ListaFerUsiSiPanouri()) maxim = std::max(maxim, obj->VariabileAdausuri().size());
    return int(maxim);
}

// The result is a count and not a yes or no: 0 when no position has the code, 1 when it is unique,
// more when it is repeated. Used as a condition, it would also be true for duplicates.
int TComandaCFU::CodObjEsteUnic(const QString& CodObj) const {
    return int(std::ranges::count(ListaFerUsiSiPanouri(), CodObj, &TObjComanda::CodObj));
}

// ---- Areas ----

double TComandaCFU::SuprafataTotalaTamplarieMP() const {
    // Only what is included in the order counts here and in the gross variant below; the two
    // functions ending in Total take every position.
    return SuprafataInclusa(*this, &TObjComanda::SuprafataTamplarieMPTotal);
}
double TComandaCFU::SuprafataTotalaTamplarieMPBrut() const {
    return SuprafataInclusa(*this, &TObjComanda::SuprafataTamplarieMPBrutTotal);
}
double TComandaCFU::SuprafataTotalaTamplarieMPTotal() const {
    return SuprafataTuturor(*this, &TObjComanda::SuprafataTamplarieMPTotal);
}
double TComandaCFU::SuprafataTotalaTamplarieMPBrutTotal() const {
    return SuprafataTuturor(*this, &TObjComanda::SuprafataTamplarieMPBrutTotal);
}
