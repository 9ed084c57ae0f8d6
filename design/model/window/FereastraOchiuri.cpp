// Finding a window's openings and rings: in fixed orders, by their profiles, by their filling numbers.
#include "KSComponents/text/Indici.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Sortare.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"

namespace {

// Lists an opening before everything inside it: first its child openings in their order, then the
// opening held by its ring. If A is split into B and D, and B carries a ring around C, the result
// is A, B, C, D. The pointers stay owned by the tree.
void Parcurge(TOchi* ochi, std::vector<TOchi*>& toate) {
    toate.push_back(ochi);
    for (const auto& copil : ochi->FOchiuri) Parcurge(copil.get(), toate);
    if (ochi->FRama) Parcurge(ochi->FRama->FOchi.get(), toate);
}

// Measures a pane by the centre and top of its light, then by the left and top of the opening. The
// top of the light comes from FFormaNC_Total where there is one, otherwise the opening's own top
// stands in for it.
TLocInDesen LoculGeamului(TOchi* ochi) {
    const double susulLuminii = ochi->FFormaNC_Total ? ochi->FFormaNC_Total->Top() : ochi->Top();
    return {ochi->CentruDeGreutateLumina().Y, susulLuminii, ochi->Left(), ochi->Top()};
}

TLocInDesen LoculRamei(TRama* rama) {
    return {rama->FOchi->CentruDeGreutate().Y, rama->Top(), rama->Left(), rama->Top()};
}

// Sorts by places that are measured once.
template <class T, class TCompara>
void SorteazaDupaLoc(std::vector<T*>& lista, TLocInDesen (*locul)(T*), TCompara compara) {
    // With fewer than two elements there is nothing to order, so the geometry is not measured at
    // all.
    if (lista.size() < 2) return;
    // Pointer and place travel together, so a comparator can use the measured place in second and
    // still ask the element itself through first, as RameSort does.
    std::vector<std::pair<T*, TLocInDesen>> masurate;
    for (T* element : lista) masurate.emplace_back(element, locul(element));
    SorteazaTolerant(masurate, compara);
    std::ranges::transform(masurate, lista.begin(), [](const auto& masurat) { return masurat.first; });
}

// Gives the first of several equally large rings, and null for an empty list, where max_element
// returns end and must not be dereferenced.
TRama* CeaMaiMare(const std::vector<TRama*>& cercevele) {
    const auto maxima = std::ranges::max_element(cercevele, {}, SuprafataRameiMP);
    return maxima == cercevele.end() ? nullptr : *maxima;
}

// Goes down until it meets an opening that is neither split nor ringed. A split opening leads to
// its child at the given position, a ringed one to the opening inside the ring. A null start, or a
// missing child, ends the walk with null.
TOchi* PrimaUmplutura(TOchi* ochi, TPozitieProfilSDSJ pozitie) {
    while (ochi && TFereastraUsa::EOchiImpartitSauCuCercevea(ochi))
        ochi = ochi->EOchiImpartit() ? ochi->OchiChildPozitie(pozitie) : ochi->FRama->FOchi.get();
    return ochi;
}

} // namespace

// ---- In the order of the registers, and of the tree ----

TCustomOchi* TFereastraUsa::OchiCustomDupaNrOchi(int Nr) { return GetOchiDupaNr(Nr); }
int TFereastraUsa::IndexOchi(const TOchi* O) const { return IndexIn(FOchiuri, O); }
int TFereastraUsa::IndexRama(const TRama* R) const { return IndexIn(FRame, R); }
std::vector<TCustomOchi*> TFereastraUsa::ListaOchiuri() { return {FOchiuri.begin(), FOchiuri.end()}; }
std::vector<TCustomRama*> TFereastraUsa::ListaRame() { return {FRame.begin(), FRame.end()}; }
// Leaves out the first ring. The negated empty() adds 1 when there are rings and 0 when there are
// none, so begin never passes end: three rings give two, an empty list stays empty.
std::vector<TCustomRama*> TFereastraUsa::ListaCcv() { return {FRame.begin() + !FRame.empty(), FRame.end()}; }
std::vector<TRama*> TFereastraUsa::Cercevele() const { return {FRame.begin() + !FRame.empty(), FRame.end()}; }

// Follows the tree from the root, so the order can differ from that of FOchiuri. A window without
// a root gives an empty list.
std::vector<TOchi*> TFereastraUsa::OchiuriPrinParcurgereRecursiva() const {
    std::vector<TOchi*> toate;
    if (OchiRadacina()) Parcurge(OchiRadacina(), toate);
    return toate;
}

// An opening counts as split here when it has bars, which is read from Bandourile and not from
// EOchiImpartit.
std::vector<TOchi*> TFereastraUsa::OchiuriImpartite() const {
    return Toate(FOchiuri, [](const TOchi* ochi) { return !Bandourile(ochi).empty(); });
}

// ---- Sorted ----

const std::vector<TOchi*>& TFereastraUsa::OchiuriCuGeamSort() const {
    // The sorted list is kept from the first call on and handed out by reference, so a caller sees
    // the old order until the list is emptied. An empty list also means "not built yet", so a
    // window without panes builds it again at each call.
    if (!FOchiuriCuGeamSort.empty()) return FOchiuriCuGeamSort;
    std::vector<TOchi*> geamuri = Toate(FOchiuri, &TOchi::EOchiCuGeamDimPeste0mm);
    // Only a window with a shape is sorted by place; any other keeps the order of FOchiuri.
    if (FFormaNereg)
        SorteazaDupaLoc(geamuri, LoculGeamului,
                        [](const auto& a, const auto& b) { return ComparaLocuri(a.second, b.second); });
    return FOchiuriCuGeamSort = std::move(geamuri);
}

const std::vector<TRama*>& TFereastraUsa::RameSort() const {
    if (!FRameSort.empty()) return FRameSort;
    // Works on a copy, because FRame has to keep its own order for IndexRama and Cercevele.
    std::vector<TRama*> rame = FRame;
    if (FFormaNereg)
        SorteazaDupaLoc(rame, LoculRamei, [](const auto& a, const auto& b) {
            // Nesting goes before place: a ring that holds another is put ahead of it, wherever
            // their centres lie. Places decide only between rings of which neither is inside the
            // other. This keeps the outer ring in front, where CcvSort expects it.
            if (b.first->EsteInRama(a.first)) return -1;
            return a.first->EsteInRama(b.first) ? 1 : ComparaLocuri(a.second, b.second);
        });
    return FRameSort = std::move(rame);
}

// Drops the first of the sorted rings, so it depends on RameSort placing the ring around all the
// others first.
std::vector<TRama*> TFereastraUsa::CcvSort() const {
    const std::vector<TRama*>& rame = RameSort();
    return {rame.begin() + !rame.empty(), rame.end()};
}

// Gives the openings that carry the sashes, not those inside them, in the order of CcvSort.
std::vector<TOchi*> TFereastraUsa::OchiuriCuCcvSort() const {
    std::vector<TOchi*> ochiuri;
    for (const TRama* cercevea : CcvSort()) ochiuri.push_back(cercevea->FParinteOchi);
    return ochiuri;
}

TRama* TFereastraUsa::CcvCeaMaiMare() const { return CeaMaiMare(Cercevele()); }

// Compares only sashes whose carrying opening is active; if none is, the result is null.
TRama* TFereastraUsa::CcvCeaMaiMareSiActiva() const {
    return CeaMaiMare(Toate(Cercevele(), [](const TRama* cercevea) { return cercevea->FParinteOchi->FActiv; }));
}

// ---- By the id of a profile ----

std::vector<TCustomOchi*> TFereastraUsa::OchiuriAvandProfilCuIDSiCcv(int IDUnicProfil) {
    std::vector<TCustomOchi*> ochiuri;
    for (TOchi* ochi : OchiuriCuCcvSort())
        if (AreProfilul(ochi->FFormaNereg.get(), IDUnicProfil)) ochiuri.push_back(ochi);
    return ochiuri;
}

std::vector<TOchi*> TFereastraUsa::OchiuriFixeSauCuCcvPeProfilSort(int IDUnicPr, bool DupaTop) const {
    std::vector<TOchi*> ochiuri = Toate(FOchiuri, [&](TOchi* ochi) {
        // Keeps openings that hold glass or carry a ring, provided one of their sides lies on the
        // profile. A negative side number means that none does.
        return (ochi->EOchiCuGeam() || ochi->FRama) && ochi->NumarLaturaCuIDUnicProfil(IDUnicPr) >= 0;
    });
    // One comparator serves both directions through this member pointer. Sorted by Left, openings
    // at 500 and 200 compare as 1, which puts the one at 200 first.
    const auto cota = DupaTop ? &TOchi::Top : &TOchi::Left;
    SorteazaTolerant(ochiuri, [&](TOchi* a, TOchi* b) { return (b->*cota)() < (a->*cota)() ? 1 : -1; });
    return ochiuri;
}

TOchi* TFereastraUsa::OchiCuGeamDimPeste0mmDupaIDProfil(int id) const {
    return Primul(FOchiuri, [&](TOchi* ochi) {
        return std::ranges::count(ochi->ProfileLaturi(), id, &TProfil::IDUnicProfil) > 0 &&
               ochi->EOchiCuGeamDimPeste0mm();
    });
}

TOchi* TFereastraUsa::OchiNeimpartitLaIntersectie(int IDPr1, int IDPr2, TPozitieProfilSDSJ PozFataDePr1) const {
    return Primul(FOchiuri, [&](TOchi* ochi) {
        // Split openings are passed over, so the result is an opening that touches the crossing
        // itself and not one that merely surrounds it.
        if (ochi->EOchiImpartit() || !AreProfilul(ochi->FFormaNereg.get(), IDPr2)) return false;
        if (PozFataDePr1 == ppNu) return AreProfilul(ochi->FFormaNereg.get(), IDPr1);
        // The position says where the opening lies as seen from the first profile, so that profile
        // is on the opposite side of the opening: an opening to its right has it on the left.
        return ochi->PrLat_IDUnicProfil(FFunctiiNV->PozitieProfilOpus(PozFataDePr1)) == IDPr1;
    });
}

std::pair<TOchi*, TOchi*> TFereastraUsa::OchiuriNeimpartiteLaIntersectieIDuri(int id1, int id2) const {
    const std::vector<TOchi*> gasite = Toate(FOchiuri, [&](const TOchi* ochi) {
        const TFormaNereg* forma = ochi->FFormaNereg.get();
        return !ochi->EOchiImpartit() && AreProfilul(forma, id1) && AreProfilul(forma, id2);
    });
    // Takes the first two matches in the order of FOchiuri; further ones are dropped.
    return {ElementSau(gasite, 0), ElementSau(gasite, 1)};
}

TOchi* TFereastraUsa::OchiParinteCuProfilulOriginalDupaPozitieSiID(TPozitieProfilSDSJ PosProfil, int id) const {
    if (!FFormaNereg)
        return Primul(FOchiuri, [&](TOchi* ochi) {
            // In a window without a shape the four positions are enough to describe an opening.
            // ppNu accepts the profile on any of them, and the first matching opening wins.
            return std::ranges::any_of(std::array{ppSt, ppDr, ppSus, ppJos}, [&](TPozitieProfilSDSJ pozitie) {
                return (PosProfil == ppNu || PosProfil == pozitie) && ochi->PrLat_IDUnicProfil(pozitie) == id;
            });
        });

    // The longest side on that profile, in the opening that reaches least far from it.
    TOchi* gasit = nullptr;
    // A side replaces the best one only if it is at least as long and its neighbour FLDr is
    // strictly shorter. After a side of 1000 with a neighbour of 800, one of 1000 with 500 wins,
    // while one of 1200 with 900 does not. The start values let the first matching side through.
    double lungime = 0, adancime = std::numeric_limits<int>::max();
    for (TOchi* ochi : FOchiuri) {
        const TLatura* latura = Primul(Laturile(ochi->FFormaNereg.get()), [&](const TLatura* candidata) {
            return candidata->FProfil.IDUnicProfil == id &&
                   (PosProfil == ppNu || PosProfil == candidata->PozitieProfil()) && candidata->Length() >= lungime &&
                   candidata->FLDr->Length() < adancime;
        });
        if (!latura) continue;
        gasit = ochi;
        lungime = latura->Length();
        adancime = latura->FLDr->Length();
    }
    return gasit;
}

// ---- Filling numbers ----

int TFereastraUsa::NrUmplutura(TOchi* O) const {
    // Numbers start at 1 and follow OchiuriCuGeamSort. Null, an opening without a counted pane and
    // one missing from the list all give -1.
    if (!O || !O->EOchiCuGeamDimPeste0mm()) return -1;
    const int index = IndexIn(OchiuriCuGeamSort(), O);
    return index < 0 ? -1 : index + 1;
}

// Counts in the order of FOchiuri, without sorting by place. With a pane, a split opening and a
// pane in the register, the last one gets number 2.
int TFereastraUsa::NrUmpluturaV12(TOchi* O) const {
    if (!O || !O->EOchiCuGeamDimPeste0mm()) return -1;
    int numar = 0;
    for (TOchi* ochi : FOchiuri) {
        // Adds 0 or 1 before the comparison below, so the opening asked for is itself counted.
        numar += ochi->EOchiCuGeamDimPeste0mm();
        if (ochi == O) break;
    }
    return numar;
}

// Consumption data with a major version below 13 are read with the unsorted numbering, later ones
// with the sorted one.
int TFereastraUsa::NrUmpluturaConfConsum(TOchi* O) const {
    return FDateCalcConsum.MajorVersion() < 13 ? NrUmpluturaV12(O) : NrUmplutura(O);
}

QString TFereastraUsa::NrUmpluturaStr(TOchi* O, bool InPanou) const {
    const int numar = NrUmplutura(O);
    if (numar <= 0) return {};
    // Inside a panel the number is preceded by the last three digits of the position: position
    // 2003 and filling 2 give "3.2". The prefix needs both the request and a parent panel.
    const QString membru = InPanou && FParintePanou ? QString::number(Pozitie() % 1000) + u'.' : QString();
    return membru + QString::number(numar);
}

// Accepts a split or ringed opening too and numbers the first filling found inside it; the
// preferred position chooses the child at each split.
int TFereastraUsa::NrPrimeiUmpluturi(TOchi* O, TPozitieProfilSDSJ PozitiePreferata) const {
    return NrUmplutura(PrimaUmplutura(O, PozitiePreferata));
}

QString TFereastraUsa::NrPrimeiUmpluturiStr(TOchi* O, bool InPanou, TPozitieProfilSDSJ PozitiePreferata) const {
    return NrUmpluturaStr(PrimaUmplutura(O, PozitiePreferata), InPanou);
}

TOchi* TFereastraUsa::OchiDupaNrUmplutura(int Nr) const {
    // The reverse of NrUmplutura: number 1 is element 0 of the sorted list. Zero and negative
    // numbers are turned away before the subtraction.
    TOchi* ochi = Nr > 0 ? ElementSau(OchiuriCuGeamSort(), Nr - 1) : nullptr;
    // The kept list may be older than the latest change of glass, so the opening is tested again.
    return ochi && ochi->EOchiCuGeamDimPeste0mm() ? ochi : nullptr;
}

// Builds its list anew at each call, so it depends on no kept order.
TOchi* TFereastraUsa::OchiDupaNrUmpluturaV12(int Nr) const {
    return Nr > 0 ? ElementSau(Toate(FOchiuri, &TOchi::EOchiCuGeamDimPeste0mm), Nr - 1) : nullptr;
}

TCustomOchi* TFereastraUsa::OchiCustomDupaNrUmplutura(int Nr) { return OchiDupaNrUmplutura(Nr); }
