// Makes openings that lie side by side, or one above the other, equally large: between the axes of their bars, or in
// their glass. A rectangular window gets new division sizes. An irregular one is copied, the copy's bars are moved, and a
// new window is built from the copy.
#include "design/editing/changes/SchimbareDimensiuni.h"
#include "design/engine/NVEngine.h"
#include "design/model/Clonare.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Orientare.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"

#include <QScopeGuard>

namespace {

using TFereastraNoua = std::unique_ptr<TFereastraUsa>; // null: the window stays

// The openings of a column, which get equal heights, or of a row, which get equal widths.
struct TDirectie {
    bool Coloana;
    TPozitieProfilSDSJ Inainte, Dupa;  // the sides towards the neighbours
    TPozitieProfilSDSJ Flanc1, Flanc2; // the other two
    // Inceput is Top for a column and Left for a row. Both grow from the Inainte side towards the
    // Dupa side, so sorting by it puts the openings in the order in which Urmator walks through
    // them.
    double (TOchi::*Inceput)();
    double TOchi::*Marime;
    TOchi* (TOchi::*Anterior)();
    TOchi* (TOchi::*Urmator)();
};
constexpr TDirectie Coloana{true,        ppSus,           ppJos,           ppSt,           ppDr,
                            &TOchi::Top, &TOchi::FHeight, &TOchi::OchiSus, &TOchi::OchiJos};
constexpr TDirectie Rand{
    false, ppSt, ppDr, ppSus, ppJos, &TOchi::Left, &TOchi::FWidth, &TOchi::OchiStanga, &TOchi::OchiDreapta};

// Holds opening numbers, not pointers, so a selection read from one window can be put into another
// one built from it, provided the openings keep their numbers.
struct TSelectie {
    int OchiSel = -1;
    std::vector<int> OchiuriSel;

    static TSelectie Din(const TFereastraUsa& fereastra) { return {fereastra.OchiSel(), fereastra.FOchiuriSel}; }
    void PuneIn(TFereastraUsa& fereastra) const {
        // The list is written after the call, so whatever SetOchiSel does to it, the stored list
        // is what remains.
        fereastra.SetOchiSel(OchiSel);
        fereastra.FOchiuriSel = OchiuriSel;
    }
};

// The selected opening first. Empty unless there are further ones and all exist.
std::vector<TOchi*> OchiurileSelectate(const TFereastraUsa& fereastra) {
    std::vector<TOchi*> ochiuri{fereastra.OchiSelectat()};
    for (const int numar : fereastra.FOchiuriSel) ochiuri.push_back(fereastra.GetOchiDupaNr(numar));
    // The first entry is null when nothing is selected, and a later one when its number is not
    // found. One missing opening rejects the whole selection, so callers can dereference each
    // entry without checking.
    if (ochiuri.size() < 2 || std::ranges::count(ochiuri, nullptr) > 0) return {};
    return ochiuri;
}

// Puts a rebuilt window in the place of the old one and returns it; null when there is none, or no owner to take it.
TFereastraUsa* Inlocuieste(const TFereastraUsa& veche, TFereastraNoua noua) {
    // The raw pointer is taken first because the moves below empty noua. An order takes precedence
    // over a panel. Without either, noua still owns the rebuilt window and destroys it on return,
    // which is why null is returned and not this pointer.
    TFereastraUsa* rezultat = noua.get();
    if (!noua) return nullptr;
    if (TComandaCFU* comanda = veche.ParinteComanda())
        comanda->SetFereastraUsaDupaPozitie(veche.Pozitie(), std::move(noua));
    else if (veche.FParintePanou)
        veche.FParintePanou->SetFereastraUsaDupaPozitie(veche.Pozitie(), std::move(noua));
    else
        return nullptr;
    return rezultat;
}

// Callers must go on with the returned pointer. After a successful handover the owner holds
// another window at that position, while a null noua simply gives veche back.
TFereastraUsa* InlocuitaSauEa(TFereastraUsa* veche, TFereastraNoua noua) {
    TFereastraUsa* inlocuitoare = Inlocuieste(*veche, std::move(noua));
    return inlocuitoare ? inlocuitoare : veche;
}

// ---- Selecting neighbours ----

// The straight side of the opening beyond which the point lies.
TPozitieProfilSDSJ LaturaSprePunct(const TFormaNereg& forma, TKSPointD punct) {
    // The point must lie within the extent of the side along the given axis. A shape may have no
    // straight side in some direction; the null pointer then counts as no match.
    const auto inDreptul = [&](const TLatura* latura, double TKSPointD::*axa) {
        return latura && ValoareIntreCapete(punct.*axa, latura->P1().*axa, latura->P2().*axa, 0);
    };
    const TLatura *stanga = forma.LaturaDreaptaVerticalaSt(), *dreapta = forma.LaturaDreaptaVerticalaDr();
    const TLatura *sus = forma.LaturaDreaptaOrizontalaSus(), *jos = forma.LaturaDreaptaOrizontalaJos();
    // Y grows downwards, so a point above has the smaller Y. With a left side at X = 100 running
    // from Y = 0 to 900, the point (40, 300) gives ppSt. A point diagonally off a corner is level
    // with no side and gives ppNu.
    if (inDreptul(stanga, &TKSPointD::Y) && punct.X < stanga->FX) return ppSt;
    if (inDreptul(dreapta, &TKSPointD::Y) && punct.X > dreapta->FX) return ppDr;
    if (inDreptul(sus, &TKSPointD::X) && punct.Y < sus->FY) return ppSus;
    if (inDreptul(jos, &TKSPointD::X) && punct.Y > jos->FY) return ppJos;
    return ppNu;
}

// Selects the opening that has the whole bar between the selected one and the point. Returns that side, or ppNu.
TPozitieProfilSDSJ SelecteazaOchiulCuBandoulSpre(TFereastraUsa& fereastra, TKSPointD punct) {
    // The selection may already have moved to a larger opening when ppNu is returned, so a caller
    // has to read OchiSelectat() again after this call in either case.
    for (int pas = 0; pas < fereastra.NrTotalRame(); ++pas) { // each round leaves one sash
        if (EsteInteriorulUneiCercevele(fereastra.OchiSelectat())) fereastra.SelecteazaOchiParinte();
        TOchi* ochi = fereastra.OchiSelectat();
        if (ochi == fereastra.OchiRadacina() || !ochi->FFormaNereg) break;
        const TPozitieProfilSDSJ latura = LaturaSprePunct(*ochi->FFormaNereg, punct);
        if (latura == ppNu) break;
        // The side of the selected opening may be only a piece of a longer bar. The search goes up
        // to the parent that has the original profile on this side. If that parent is itself the
        // inside of a sash, the next round starts by climbing out of it.
        TOchi* intreg =
            fereastra.OchiParinteCuProfilulOriginalDupaPozitieSiID(latura, ochi->PrLat_IDUnicProfil(latura));
        if (!intreg) break;
        if (intreg != ochi) fereastra.SetOchiSel(intreg->FNrOchi);
        if (!EsteInteriorulUneiCercevele(intreg)) return latura;
    }
    return ppNu;
}

// Climbs from a leaf to the opening that lies between the same two flanks as the selected one.
TOchi* VecinulDintreAceleasiFlancuri(TOchi& selectat, TOchi* frunza, const TDirectie& directie) {
    // Starts from the largest parent that shares the flank and collects the IDs of all profiles in
    // line there. A neighbour therefore still matches when its flank is a different bar that
    // continues the same line.
    const auto profileleFlancului = [&](TPozitieProfilSDSJ flanc) {
        return selectat.ParinteOchiCelMaiMareCuLaturaComunaDupaPoz(flanc)->PrLatColiniare_IDUnicProfil(flanc);
    };
    const std::vector<int> flanc1 = profileleFlancului(directie.Flanc1), flanc2 = profileleFlancului(directie.Flanc2);
    TOchi* vecin = frunza;
    // Both flanks must match at the same level: a leaf that is only half as wide as the selected
    // opening fails on one flank and the climb goes on. A null leaf, or running out of surrounding
    // openings, gives null.
    while (vecin && !(std::ranges::count(flanc1, vecin->PrLat_IDUnicProfil(directie.Flanc1)) > 0 &&
                      std::ranges::count(flanc2, vecin->PrLat_IDUnicProfil(directie.Flanc2)) > 0))
        vecin = OchiulDinJur(vecin);
    return vecin;
}

// ---- Rectangular windows ----

double MarimeaGeamului(TOchi& ochi, const TDirectie& directie) {
    // With a sash, the glass lies in the opening inside the sash, so both the size and the two
    // deductions are taken there. A size of 600 with C_Geam of 20 on either side gives 560.
    TOchi& cuGeam = ochi.FRama ? *ochi.FRama->FOchi : ochi;
    return cuGeam.*directie.Marime - cuGeam.PProfilLatura(directie.Inainte)->C_Geam -
           cuGeam.PProfilLatura(directie.Dupa)->C_Geam;
}

// Works only on openings of one divided parent, since their sizes are entries of the same
// FDimImpartire. With an undivided parent or mixed parents nothing is changed.
void EgalizeazaFratii(const std::vector<TOchi*>& frati, bool laAx) {
    TOchi* parinte = frati[0]->FParinteOchi;
    const auto areAltParinte = [&](const TOchi* ochi) { return ochi->FParinteOchi != parinte; };
    if (!parinte || parinte->FImpartire == imNU || std::ranges::any_of(frati, areAltParinte)) return;

    const TDirectie& directie = parinte->FImpartire == imORIZONTAL ? Coloana : Rand;
    const auto masura = [&](TOchi* ochi) { return laAx ? ochi->*directie.Marime : MarimeaGeamului(*ochi, directie); };
    double medie = 0;
    for (TOchi* ochi : frati) medie += masura(ochi);
    medie /= double(frati.size());

    std::vector<double> marimi = parinte->FDimImpartire;
    // Openings that are not selected keep their size, and the sum stays the same because the
    // differences from the mean cancel out. By glass, sizes 600 and 800 with glass 560 and 740
    // have the mean 650 and become 690 and 710, so both have 650 of glass and the total is still
    // 1400.
    for (TOchi* ochi : frati)
        marimi.at(size_t(ochi->IndexInOchiParinte())) = laAx ? medie : ochi->*directie.Marime + medie - masura(ochi);
    // The sizes go in first; the two calls after it work on the divided parent as it then stands.
    parinte->ModificaDimensiunile(marimi);
    parinte->ActualizeazaFormaSprosuri();
    parinte->ReintroduceSeturileFeronerie();
}

// ---- Irregular windows ----

const TDirectie* DirectiaDintre(TOchi& unul, TOchi& altul) {
    // Two openings with the same profile on their left or right stand in one column; with the same
    // one on top or bottom, in one row. One common flank is enough, and columns are tried first.
    // Null means that the two share no flank.
    for (const TDirectie* directie : {&Coloana, &Rand})
        for (const TPozitieProfilSDSJ flanc : {directie->Flanc1, directie->Flanc2})
            if (unul.PrLat_IDUnicProfil(flanc) == altul.PrLat_IDUnicProfil(flanc)) return directie;
    return nullptr;
}

// Axis sizes come from the opening itself with cp0. Glass sizes come from the opening inside the
// sash, if there is one, with cpTotal.
double MarimeaFormei(const TOchi& ochi, const TDirectie& directie, bool laAx) {
    const TOchi& masurat = !laAx && ochi.FRama ? *ochi.FRama->FOchi : ochi;
    const TKSPointD dimensiuni = masurat.FFormaNereg->DeterminaDimensiuni(laAx ? cp0 : cpTotal);
    return directie.Coloana ? dimensiuni.Y : dimensiuni.X;
}

// Moves, in the copy, the bar that follows an opening of the original. Returns false when there is no such bar.
bool MutaBandoulDupa(TOchi& ochi, const TDirectie& directie, double deplasare, TFereastraUsa& copie) {
    // The profile ID is read from the original and looked up in the copy, so the copy must carry
    // the same IDs. If the opening ends at the frame and not at a bar, the lookup gives no bar and
    // the caller gives up.
    TImpartLat* bandou = copie.ImpartLatBandou(ochi.PrLat_IDUnicProfil(directie.Dupa)).ImpLat;
    if (!bandou) return false;
    const double x = bandou->X1 + deplasare, y = bandou->Y1 + deplasare;
    // The points at 1000 and 0 only give the line its direction; the bar lies at y or x. A
    // horizontal bar at 500 with a shift of 20 gets the line y = 520. A vertical bar also shifts
    // the point where it meets the frame below, which a horizontal one does not touch.
    bandou->DreaptaImp = directie.Coloana ? EcuatieDreapta(1000, y, 0, y) : EcuatieDreapta(x, 1000, x, 0);
    if (!directie.Coloana) TFereastraUsa::MiscaIntersectieTocPragDupaBandouVert(bandou, copie.FFormaNereg, x);
    return true;
}

// Moves the bar after the opening, and those after the openings between it and the next one that is equalised.
bool MutaBandourileDintre(TOchi& ochi, TOchi& urmatorul, const TDirectie& directie, double deplasare,
                          TFereastraUsa& copie) {
    // The tolerance lets an opening that starts a hair before the next selected one count as
    // having reached it. If A and C are selected and B lies between them, the bars after A and
    // after B move by the same amount, so B keeps its size and is merely shifted.
    const double limita = (urmatorul.*directie.Inceput)() - TolerantaMarime;
    TOchi* curent = &ochi;
    for (int pas = 0; pas < copie.NrTotalOchiuri(); ++pas) {
        if (!MutaBandoulDupa(*curent, directie, deplasare, copie)) return false;
        curent = (curent->*directie.Urmator)();
        if (!curent || (curent->*directie.Inceput)() >= limita) break;
    }
    return true;
}

TFereastraNoua EgalizataIntrUnPas(TFereastraUsa& fereastra, bool laAx, TStringTreeNode* nod) {
    std::vector<TOchi*> ochiuri = OchiurileSelectate(fereastra);
    if (ochiuri.empty() || !fereastra.FFormaNereg) return nullptr;
    const TDirectie* directie = DirectiaDintre(*ochiuri[0], *ochiuri[1]);
    if (!directie) return nullptr;
    // The shifts below add up from one opening to the next, so the openings must be in geometric
    // order and not in the order in which they were clicked.
    std::ranges::stable_sort(ochiuri, {}, directie->Inceput);

    std::vector<double> marimi;
    double medie = 0;
    for (const TOchi* ochi : ochiuri) medie += marimi.emplace_back(MarimeaFormei(*ochi, *directie, laAx));
    medie /= double(marimi.size());
    // Nothing is built when every size is already within the tolerance. This is also how a second
    // pass ends when the first one was exact.
    if (std::ranges::all_of(marimi, [&](double marime) { return std::abs(marime - medie) <= TolerantaMarime; }))
        return nullptr;

    const TFereastraNoua copie =
        CloneazaFereastraUsa(fereastra, fereastra.FNVEng, {.PastreazaCoduri = true, .CuSelectie = true});
    // The copy belongs to no owner, so it is given the position and the panel of the original
    // before the new window is built from it.
    copie->Stocat().FPozitie = fereastra.Pozitie();
    copie->FParintePanou = fereastra.FParintePanou;
    double deplasare = 0;
    // The bar after the last opening stays, which keeps the total. Sizes 500, 700 and 600 have the
    // mean 600: the first bar moves by 100, the second by 100 - 100 = 0, and all three end at 600.
    // If a bar is missing, the copy is dropped together with the moves already made in it.
    for (size_t i = 0; i + 1 < ochiuri.size(); ++i) {
        deplasare += medie - marimi[i];
        if (!MutaBandourileDintre(*ochiuri[i], *ochiuri[i + 1], *directie, deplasare, *copie)) return nullptr;
    }
    return fereastra.FVarDefO->ModificaFerUsaNeregDirect(*copie, nod);
}

// The second pass takes up what the first changed in the air gaps and under arches.
TFereastraNoua EgalizataInDoiPasi(TFereastraUsa& fereastra, bool laAx, TStringTreeNode* nod) {
    TFereastraNoua prima = EgalizataIntrUnPas(fereastra, laAx, nod);
    if (!prima) return nullptr;
    // The second pass reads its openings from prima, so the selection has to be set there first.
    // If that pass finds nothing to do, prima itself is the result.
    TSelectie::Din(fereastra).PuneIn(*prima);
    TFereastraNoua aDoua = EgalizataIntrUnPas(*prima, laAx, nod);
    return aDoua ? std::move(aDoua) : std::move(prima);
}

// May return a different window from the one passed in, since an irregular one is replaced at its
// owner. A rectangular one is changed in place. The window is marked as changed as soon as the
// selection is valid, even if the sizes turn out to be equal.
TFereastraUsa* EgalizeazaSelectia(TFereastraUsa* fereastra, bool laAx, TStringTreeNode* nod) {
    const std::vector<TOchi*> ochiuri = OchiurileSelectate(*fereastra);
    if (ochiuri.empty()) return fereastra;
    fereastra->MarcheazaSchimbat();
    if (fereastra->FFormaNereg)
        fereastra = InlocuitaSauEa(fereastra, EgalizataInDoiPasi(*fereastra, laAx, nod));
    else
        EgalizeazaFratii(ochiuri, laAx);
    fereastra->RefaceDimensiuniAccesorii();
    return fereastra;
}

// ---- All openings ----

bool AproapeEgale(double a, double b) {
    // The tolerance is relative, about 2e-9 at 2000, but never below 1e-12. Without that floor, a
    // comparison with an edge at 0 would demand exact equality.
    return std::abs(a - b) <= 1e-12 * std::max(std::min(std::abs(a), std::abs(b)), 1.0);
}

// The first column lies on the ring's left edge, the first row on its top; the last ones on the opposite edges.
bool StaPeMargine(TOchi& ochi, TRama& rama, const TDirectie& directie, bool prima) {
    if (directie.Coloana)
        return prima ? AproapeEgale(ochi.Left(), rama.Left()) : AproapeEgale(ochi.Right(), rama.Right());
    return prima ? AproapeEgale(ochi.Top(), rama.Top()) : AproapeEgale(ochi.Bottom(), rama.Bottom());
}

// Selects the longest column or row along one edge of the ring, as a user would by clicking it.
void SelecteazaCelMaiLungSir(TFereastraUsa& fereastra, TRama& rama, const TDirectie& directie, bool prima) {
    // At the opposite edge the walk is reversed: a column on the right edge is followed from the
    // bottom up, a row on the bottom edge from right to left.
    const auto inapoi = prima ? directie.Anterior : directie.Urmator;
    const auto inainte = prima ? directie.Urmator : directie.Anterior;
    TSelectie ceaMaiLunga;
    for (TOchi* start : fereastra.FOchiuri) {
        if (start == fereastra.OchiRadacina() || start->RamaInCareEste() != &rama) continue;
        // Only an opening with nothing behind it starts a run, so a run is not also tried from its
        // middle. Each start begins with a cleared selection and then picks the centre of each
        // following opening, in model coordinates.
        if (!StaPeMargine(*start, rama, directie, prima) || (start->*inapoi)()) continue;
        fereastra.DeselecteazaTotul();
        fereastra.SelecteazaOchi(start->FNrOchi);
        TOchi* ochi = (start->*inainte)();
        for (int pas = 0; ochi && pas < fereastra.NrTotalOchiuri(); ++pas, ochi = (ochi->*inainte)())
            fereastra.SelecteazaOchiuriPtEgalizare(RoundSigur((ochi->Left() + ochi->Right()) / 2),
                                                   RoundSigur((ochi->Top() + ochi->Bottom()) / 2), false);
        // The comparison is strict, so of two equally long runs the one found first is kept. A run
        // that added no further opening never counts.
        if (fereastra.FOchiuriSel.size() > ceaMaiLunga.OchiuriSel.size()) ceaMaiLunga = TSelectie::Din(fereastra);
    }
    if (ceaMaiLunga.OchiuriSel.empty())
        fereastra.DeselecteazaOchiuriPtEgalizare();
    else
        ceaMaiLunga.PuneIn(fereastra);
}

// The window returned by EgalizeazaSelectia can be ignored here only because this runs for
// rectangular windows, which are changed in place. An irregular one would be replaced while its
// openings are being walked.
void EgalizeazaToateImpartirile(TFereastraUsa& fereastra, TImpartire impartire, TStringTreeNode* nod) {
    for (TOchi* ochi : fereastra.FOchiuri)
        if (ochi->NrOchiuri() > 1 && ochi->FImpartire == impartire) {
            fereastra.SelecteazaToateOchiurileDinOchiul(ochi);
            EgalizeazaSelectia(&fereastra, false, nod);
        }
    fereastra.RefaceDimensiuniAccesorii();
}

TFereastraNoua EgalizataPesteTot(TFereastraUsa& fereastra, TPozitieProfil pozBandou, TStringTreeNode* nod) {
    TSchimbareDimensiuni& schimbare = *fereastra.FNVEng->SchimbDim();
    // While one equalising is running, a nested call returns at once; the counter is raised below
    // for the whole run. Null is also the answer for a rectangular window, whose sizes have been
    // changed in place.
    if (schimbare.FInExecutieEgalizareOchiuri >= 1 || pozBandou == ppDIAGONAL) return nullptr;
    if (!fereastra.FFormaNereg) {
        EgalizeazaToateImpartirile(fereastra, pozBandou == ppORIZONTAL ? imORIZONTAL : imVERTICAL, nod);
        return nullptr;
    }

    schimbare.InExecutieEgalizareOchiuriInc();
    // Lowers the counter on every way out, exceptions included; left raised, it would block every
    // later equalising.
    const auto incheie = qScopeGuard([&] { schimbare.InExecutieEgalizareOchiuriDec(); });
    TFereastraNoua noua;
    TFereastraUsa* curenta = &fereastra;
    for (const bool prima : {true, false})
        for (int i = 0; i < curenta->NrTotalRame(); ++i) {
            SelecteazaCelMaiLungSir(*curenta, *curenta->GetRame(i), pozBandou == ppORIZONTAL ? Coloana : Rand, prima);
            if (TFereastraNoua egalizata = EgalizataInDoiPasi(*curenta, false, nod)) {
                // The assignment destroys the previous intermediate window, to which curenta may
                // still point, so curenta has to be set again at once. It must come after the
                // equalising, which reads from that window.
                noua = std::move(egalizata);
                curenta = noua.get();
            }
        }
    if (noua) noua->RefaceDimensiuniAccesorii();
    return noua;
}

} // namespace

// ---- Selecting neighbours ----

int TFereastraUsa::NrOchiFrateLaPunct(int x, int y) const {
    const TOchi* selectat = OchiSelectat();
    if (!selectat || !selectat->FParinteOchi) return -1;
    int numar = -1;
    // The comparisons are strict, so a point exactly on a shared edge belongs to neither opening.
    // Without a hit the result is -1.
    for (const auto& frate : selectat->FParinteOchi->FOchiuri)
        if (frate.get() != selectat && frate->Left() < x && x < frate->Right() && frate->Top() < y &&
            y < frate->Bottom())
            numar = frate->FNrOchi;
    return numar;
}

bool TFereastraUsa::SelecteazaOchiuriPtEgalizare(int CoordX, int CoordY, bool swCoordDesen) {
    if (!OchiSelectat() || OchiSelectat() == OchiRadacina()) return false;
    while (EsteInteriorulUneiCercevele(OchiSelectat())) SelecteazaOchiParinte();
    if (FFormaNereg) return SelecteazaOchiPtEgalizareFormaN(CoordX, CoordY, swCoordDesen).MaiMulte;

    const TKSPointD punct = swCoordDesen ? PunctDinDesen(CoordX, CoordY) : KSPointD(CoordX, CoordY);
    const int frate = NrOchiFrateLaPunct(int(punct.X), int(punct.Y));
    if (frate == -1) return false;
    // This toggles: picking an opening a second time takes it out again, and the return value then
    // is false.
    OchiuriSel_SelectSauDeselect(frate);
    return std::ranges::count(FOchiuriSel, frate) > 0;
}

TFereastraUsa::TOchiPtEgalizare TFereastraUsa::SelecteazaOchiPtEgalizareFormaN(int CoordX, int CoordY,
                                                                               bool swCoordDesen) {
    if (!OchiSelectat() || OchiSelectat() == OchiRadacina()) return {};
    const TKSPointD punct = swCoordDesen ? PunctDinDesen(CoordX, CoordY) : KSPointD(CoordX, CoordY);
    if (!swCoordDesen) {
        FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
        // From here on two coordinate systems are in use: punct stays in model coordinates for
        // comparing with sides, while CoordX and CoordY become drawing coordinates for finding the
        // opening. That is why punct is worked out first.
        CoordX = RoundSigur(CotaVedereIntExt(Width(), CoordX)) + RoundSigur(TotalLeftPaintWidth());
        CoordY += RoundSigur(TotalTopPaintHeight());
    }

    const TPozitieProfilSDSJ latura = SelecteazaOchiulCuBandoulSpre(*this, punct);
    if (latura == ppNu) return {};
    TOchi* laPunct = GetOchiDupaNr(NrOchiLaPunct(CoordX, CoordY));
    if (!laPunct) // the axis of a bar: the opening that it divides
        for (TOchi* ochi : FOchiuri)
            if (OchiulContinePunctul(ochi, CoordX, CoordY)) laPunct = ochi;
    // OchiSelectat() is read afresh because the step above may have selected a larger opening. A
    // neighbour across a horizontal side stands in the same column, one across a vertical side in
    // the same row.
    const TOchi* vecin =
        VecinulDintreAceleasiFlancuri(*OchiSelectat(), laPunct, EsteOrizontala(latura) ? Coloana : Rand);
    const int numar = vecin ? vecin->FNrOchi : -1;
    if (numar > 0) OchiuriSel_SelectSauDeselect(numar);
    return {FOchiuriSel.size() > 1, numar};
}

// ---- Equalising ----

TFereastraUsa* TFereastraUsa::EgalizeazaOchiurileSelectateDupaAx(TStringTreeNode* Nod) {
    return EgalizeazaSelectia(this, true, Nod);
}

TFereastraUsa* TFereastraUsa::EgalizeazaOchiurileSelectateDupaGeam(TStringTreeNode* Nod) {
    return EgalizeazaSelectia(this, false, Nod);
}

TFereastraUsa* TFereastraUsa::EgalizeazaOchiurileSelectateLaFormaNereg(bool swEgalizareLaAx, TStringTreeNode* Nod) {
    // Unlike the methods above, this gives null when nothing was rebuilt, not the window itself.
    // The same holds for the version in two passes.
    return Inlocuieste(*this, EgalizataIntrUnPas(*this, swEgalizareLaAx, Nod));
}

TFereastraUsa* TFereastraUsa::EgalizeazaOchiurileSelectateLaFormaNeregInDoiPasi(bool swEgalizareLaAx,
                                                                                TStringTreeNode* Nod) {
    return Inlocuieste(*this, EgalizataInDoiPasi(*this, swEgalizareLaAx, Nod));
}

TFereastraUsa* TFereastraUsa::EgalizeazaToateOchiurile(TPozitieProfil PozBandou, TStringTreeNode* Nod) {
    return InlocuitaSauEa(this, EgalizataPesteTot(*this, PozBandou, Nod));
}

TFereastraUsa* TFereastraUsa::EgalizeazaToateOchiurileDacaSaBifat(TStringTreeNode* Nod) {
    return InlocuitaSauEa(this, FereastraEgalizataDacaSaBifat(Nod));
}

// Hands the new window to the caller without placing it. Null does not mean that nothing happened,
// because a rectangular window has been changed in place.
std::unique_ptr<TFereastraUsa> TFereastraUsa::FereastraEgalizataDacaSaBifat(TStringTreeNode* Nod) {
    TFereastraNoua cuLatimiEgale, cuInaltimiEgale;
    if (EgalizareToateOriz()) cuLatimiEgale = EgalizataPesteTot(*this, ppVERTICAL, Nod);
    // The heights start from the window with equal widths if there is one, so the last result
    // contains both changes and the intermediate window can be dropped.
    if (EgalizareToateVert())
        cuInaltimiEgale = EgalizataPesteTot(cuLatimiEgale ? *cuLatimiEgale : *this, ppORIZONTAL, Nod);
    return cuInaltimiEgale ? std::move(cuInaltimiEgale) : std::move(cuLatimiEgale);
}
