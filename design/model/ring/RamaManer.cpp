// The sides of a sash that carry hinges and handle, and its articles among the rows of the hardware set. Of two leaves
// on a false mullion the active one holds the rows of both.
#include "design/model/ring/Rama.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/editing/hardware/DesenSetFeronerieDinSET.h"
#include "design/engine/NVEngine.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"

#include <QScopeGuard>
#include <algorithm>
#include <map>

namespace {

// The rows that serve the sash; null when there are none.
TKSClientDataSet* Randuri(const TRama& rama) {
    // A closed table counts as none. A result other than null also proves that FParinteOchi
    // exists, which the functions below rely on when they use it without a test.
    TKSClientDataSet* randuri = rama.FParinteOchi ? rama.FParinteOchi->cdsSetFerOchiActiv() : nullptr;
    return randuri && randuri->Active() ? randuri : nullptr;
}

// What comes back is the shared table with its cursor on the row found, not a copy of the row.
// Another search or walk over these rows moves it, so read the fields before that.
TKSClientDataSet* RandulCanatului(const TRama& rama, bool (IFunctiiNV::*gaseste)(TDataSet&, bool) const) {
    TKSClientDataSet* randuri = Randuri(rama);
    return randuri && (rama.FFunctiiNV->*gaseste)(*randuri, rama.FParinteOchi->FActiv) ? randuri : nullptr;
}

// The same contract as RandulCanatului, for searches that also need the opening. They get the
// active one, even when asked for the other leaf.
TKSClientDataSet* ManerulFetei(const TRama& rama, bool (IFunctiiNV::*gaseste)(TDataSet&, bool, TOchi*) const) {
    TKSClientDataSet* randuri = Randuri(rama);
    if (!randuri) return nullptr;
    TOchi& ochi = *rama.FParinteOchi;
    return (rama.FFunctiiNV->*gaseste)(*randuri, ochi.FActiv, ochi.OchiActivOricare()) ? randuri : nullptr;
}

// Scripts ask this in the midst of a walk over the same rows, so the rows keep their cursor.
QString TextulManerelor(const TRama& rama, const QString& camp, bool canatActiv) {
    QString text;
    TKSClientDataSet* randuri = Randuri(rama);
    for (int nr = 1; randuri && nr <= randuri->RecordCount(); ++nr) {
        // Rows are numbered from 1. The guard lives for one pass, so a skipped row gives the
        // cursor back as well.
        const TRowLook rand(*randuri, nr);
        if (!rama.FFunctiiNV->EsteManer(*randuri, canatActiv)) continue;
        if (!text.isEmpty()) text += u", "_s;
        text += ValoareCampText(*randuri, camp);
    }
    return text;
}

// Searches the shape of the opening, not that of the sash. A rectangular opening has no such shape
// and gives null; of several matching sides the first one counts.
TLatura* LaturaStulpului(const TRama& rama) {
    if (!rama.FParinteOchi || !rama.FParinteOchi->FFormaNereg) return nullptr;
    for (TLatura* latura : *rama.FParinteOchi->FFormaNereg)
        if (rama.FFunctiiNV->RO_ProfilStulp(latura->FProfil.TipProfil)) return latura;
    return nullptr;
}

// The largest air gap that an article of the leaf asks for, by side.
std::map<const TLatura*, double> LufturiCerute(TRama& rama) {
    std::map<const TLatura*, double> lufturi;
    TKSClientDataSet* randuri = Randuri(rama);
    if (!randuri) return lufturi;
    const TField &cantitate = randuri->FieldByName(u"Cantitate"_s), &inactiv = randuri->FieldByName(u"CanatInactiv"_s);
    const TField &pozitie = randuri->FieldByName(u"PosLatura"_s), &luft = randuri->FieldByName(u"C_LuftMinCerut"_s);
    // The walk leaves the cursor behind the last row, so a row located earlier must be located
    // again afterwards.
    for (randuri->First(); !randuri->Eof(); randuri->Next()) {
        // An empty CanatInactiv marks a row of the active leaf. Rows of the other leaf and those
        // with no quantity ask for nothing.
        if (cantitate.AsFloat() <= 0 || inactiv.AsString().isEmpty() != rama.FParinteOchi->FActiv) continue;
        // A new entry begins at 0, so negative requests have no effect. Requests of 12, 10 and 14
        // on one side leave 14. A number that is no valid position is treated as ppNu.
        double& maxim =
            lufturi[rama.LaturaPozitie(MembruDinOrdinal<TPozitieProfilSDSJ>(pozitie.AsInteger()).value_or(ppNu))];
        maxim = std::max(maxim, luft.AsFloat());
    }
    return lufturi;
}

} // namespace

// ---- Sides ----

TPozitieProfilSDSJ TRama::PozLaturaBalamale() const {
    return FParinteOchi ? FFunctiiNV->PozitieLaturaBalamale(FParinteOchi->FModDeschidere) : ppNu;
}

TLaturaManer TRama::Intoarce_PozLaturaManer_DupaModDeschidere() const {
    return FParinteOchi ? FFunctiiNV->PozitieLaturaManerDupaModDeschidere(FParinteOchi->FModDeschidere)
                        : TLaturaManer();
}

// The row's own side goes before the opening mode. Without rows or an espagnolette the result is
// empty and the opening mode is not consulted; PozLaturaManerChiarSiFaraManer is the one that
// falls back on it.
TLaturaManer TRama::Intoarce_PozLaturaManer() {
    TKSClientDataSet* randuri = Randuri(*this);
    if (!randuri) return {};
    // Set up before the search so that the filter is off on every way out, also when no
    // espagnolette is found.
    const auto faraFiltru = qScopeGuard([&] {
        if (randuri->Filtered()) randuri->SetFiltered(false);
    });
    if (!LocateCremonSauBroasca()) return {};
    const QString latura = ValoareCampText(*randuri, u"Latura"_s);
    // The last two names depend on the opening: the hinge side and the one opposite it.
    const std::pair<QString, TPozitieProfilSDSJ> numite[] = {
        {u"St"_s, ppSt},
        {u"Dr"_s, ppDr},
        {u"Sus"_s, ppSus},
        {u"Jos"_s, ppJos},
        {u"Balamale"_s, PozLaturaBalamale()},
        {u"OpusBalamale"_s, FFunctiiNV->PozitieProfilOpus(PozLaturaBalamale())}};
    // A side given by name carries no reference, so on an upper or lower side the height is
    // measured from the left. Other texts leave both side and reference to the opening mode.
    for (const auto& [nume, pozitie] : numite)
        if (latura == nume) return {pozitie, ppNu};
    return Intoarce_PozLaturaManer_DupaModDeschidere();
}

// Call this after the rows change and before converting heights, since the conversions read the
// fields set here.
void TRama::Seteaza_PozLaturaManer() {
    const TLaturaManer maner = Intoarce_PozLaturaManer();
    FPozLaturaManer = maner.Latura;
    FRefLaturaManer = maner.Referinta;
    // Without a position the stored sides of the shapes stay as they were. Past this test a
    // position was found among rows, so FParinteOchi exists.
    if (!FN() || maner.Latura == ppNu) return;
    FN()->FLaturaManerCcv = LaturaPozitie(maner.Latura);
    if (FParinteOchi->FFormaNereg)
        FParinteOchi->FFormaNereg->FLaturaManerOchiCuCcv = FParinteOchi->LaturaPozitie(maner.Latura);
}

// Sets the position and reference alone; the handle side recorded in the shape is not touched.
void TRama::Seteaza_PozLaturaManer_DupaModDeschidere() {
    const TLaturaManer maner = Intoarce_PozLaturaManer_DupaModDeschidere();
    FPozLaturaManer = maner.Latura;
    FRefLaturaManer = maner.Referinta;
}

// Nothing is stored: the side by opening mode is returned while FPozLaturaManer stays ppNu.
TLaturaManer TRama::PozLaturaManerChiarSiFaraManer() const {
    if (FPozLaturaManer == ppNu) return Intoarce_PozLaturaManer_DupaModDeschidere();
    return {FPozLaturaManer, FRefLaturaManer};
}

TLatura* TRama::LaturaManerChiarSiFaraManer() { return LaturaPozitie(PozLaturaManerChiarSiFaraManer().Latura); }

TPozitieProfilSDSJ TRama::PozStulp(bool InverseazaStDr) {
    const TLatura* latura = LaturaStulpului(*this);
    return latura ? latura->PozProfilLaturaSDSJ(InverseazaStDr) : ppNu;
}

// The pointer leads into the opening's shape, so a change through it changes the side itself.
TProfil* TRama::PProfilStulp() {
    TLatura* latura = LaturaStulpului(*this);
    return latura ? &latura->FProfil : nullptr;
}

// ---- Articles ----

bool TRama::AreCremonSiManer() { return FParinteOchi && FParinteOchi->AreCremonSiManer(); }

// Searches for this leaf's own row. An inactive leaf often finds none, and the handle height is
// then taken from the active sash.
TKSClientDataSet* TRama::LocateCremonSauBroasca() {
    return RandulCanatului(*this, &IFunctiiNV::LocateTipArticol_RO_CremonSauBroasca);
}

TKSClientDataSet* TRama::LocateCremonSauBroasca_OriginalInSet() {
    return RandulCanatului(*this, &IFunctiiNV::LocateTipArticol_RO_CremonSauBroasca_OriginalInSet);
}

TKSClientDataSet* TRama::LocateCasetaManer() {
    return RandulCanatului(*this, &IFunctiiNV::LocateTipArticol_RO_CasetaManer);
}

TKSClientDataSet* TRama::LocateMecanismStulp() {
    return RandulCanatului(*this, &IFunctiiNV::LocateTipArticol_RO_MecanismStulp);
}

TKSClientDataSet* TRama::LocateManer(TPozitieProfilSDSJ APosProfil) {
    TKSClientDataSet* randuri = Randuri(*this);
    const bool gasit =
        randuri && FFunctiiNV->LocateTipArticol_RO_Maner(*randuri, FParinteOchi->FActiv, APosProfil, FParinteOchi);
    return gasit ? randuri : nullptr;
}

TKSClientDataSet* TRama::LocateManerInt() { return ManerulFetei(*this, &IFunctiiNV::LocateTipArticol_RO_ManerInt); }

TKSClientDataSet* TRama::LocateManerExt() { return ManerulFetei(*this, &IFunctiiNV::LocateTipArticol_RO_ManerExt); }

// Moves the cursor to the handle found, unlike the lists below, which leave it in place.
QString TRama::DenumireManer() {
    const TKSClientDataSet* maner = LocateManer();
    return maner ? ValoareCampText(*maner, u"Denumire"_s) : QString();
}

// The first list is for this leaf, the other two for the active one, even when called on the
// inactive leaf.
QString TRama::DenumiriManere() { return TextulManerelor(*this, u"Denumire"_s, !FParinteOchi || FParinteOchi->FActiv); }
QString TRama::DenumiriManereCcvActiva() { return TextulManerelor(*this, u"Denumire"_s, true); }
QString TRama::CoduriManereCcvActiva() { return TextulManerelor(*this, u"Cod"_s, true); }

// ---- What a placed set does to its sash ----

void TRama::Modifica_C_LuftSupCcvUser_ConformSetuluiDeFeronerie() {
    if (!FN() || !FParinteOchi) return;
    std::map<const TLatura*, double> lufturi = LufturiCerute(*this);
    for (TLatura* latura : *FN()) {
        TProfil& profil = latura->FProfil;
        bool schimbat = false;
        // Looking up a side that has no request adds it with 0, which leads to the other branch.
        if (lufturi[latura] > 0) {
            profil.C_LuftCcvMinCerutDeFero = lufturi[latura];
            // The gap is adjusted against the profile of the opening on the same side. Without one
            // the request is recorded but the gap stays as it is.
            const TProfil* toc = FParinteOchi->PProfilLatura(latura->PozObligatorieProfil());
            schimbat = toc && profil.AjusteazaLuftulCaSaCorespundaCuCeeaCeCereFeroneria(toc->C_Luft);
        } else if (profil.C_LuftCcvMinCerutDeFero > 0) {
            // The set no longer asks for a gap here, so the earlier request and the user gap go
            // back to 0 together. Sides that had no request keep their user gap.
            profil.C_LuftCcvMinCerutDeFero = profil.C_LuftSupCcvUser = 0;
            schimbat = true;
        }
        // The window is just marked for rebuilding. Sides whose gap already fits do not mark it,
        // which spares a rebuild.
        if (schimbat) FParinteFereastraUsa->FEsteNecesaraRecreareaFerestrei = true;
    }
}

void TRama::DeseneazaFeroneriaDinSetDoarPentruCalcul() {
    // The set is run for the active sash, even when called on the other leaf, because that one
    // holds the rows of both. With no surface the run serves its calculations.
    TRama* activa = FParinteOchi ? FParinteOchi->OchiActivOricare()->FRama.get() : nullptr;
    if (!activa) return;
    FNVEng->DesenSetFerDinSET()->DeseneazaSetFeronerie(/*Suprafata*/ nullptr, /*DPI*/ 96, /*DepP*/ {}, /*Scara*/ 0.01,
                                                       /*WidthOglindire*/ 0, /*LungExplozie*/ 0, /*Transparenta*/ 1,
                                                       /*TipDesen*/ 1, *activa);
}
