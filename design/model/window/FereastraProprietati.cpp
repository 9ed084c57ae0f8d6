// A window's simple properties, and what writing each of them marks: modified, consumption due, or both.
#include "KSComponents/text/Texte.h"
#include "design/bom/Legaturi.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"

namespace {

// The value 255 marks an undecided joint. In FTipImbColt it means not worked out yet, in
// FTipImbColtDorita it means that the order decides.
enum TTipImbColt : quint8 { ticSimpla = 0, ticHFL = 1, ticFaraDebavurare = 2, ticNestabilita = 255 };

} // namespace

TComandaCFU* TFereastraUsa::ParinteComanda() const { return ComandaPozitiei(*this); }

// A window in a panel works with the panel's accessories; its own list counts only when it stands
// alone.
TAccesorii* TFereastraUsa::AccesoriiValide() const {
    return FParintePanou ? FParintePanou->FAccesorii.get() : FAccesorii.get();
}

TAccesoriu* TFereastraUsa::GetPAccesorii(int Index) const { return FAccesorii->PAccesoriu(Index); }

// The list may be the panel's and so hold accessories of its other windows; only those that belong
// to this window are kept.
std::vector<TAccesoriu*> TFereastraUsa::PAccesoriiLegate() const {
    TAccesorii& accesorii = *AccesoriiValide();
    std::vector<TAccesoriu*> legate;
    for (int i = 0; i < accesorii.Count(); ++i)
        if (accesorii.FereastraDeCareApartine(i) == this) legate.push_back(accesorii.PAccesoriu(i));
    return legate;
}

// ---- Flags ----

void TFereastraUsa::SetswReConsum(bool v) {
    // Writing the same value leaves the window unmarked. A real change marks it modified, also
    // when the flag is being cleared.
    if (v == Stocat().FswReConsum) return;
    SetswModificat(true);
    Stocat().FswReConsum = v;
}

// Besides the flag itself, consumption is due when the accessories ask for it, when there are no
// variables of the additions, and in each case for a window in a panel.
bool TFereastraUsa::swReConsumNecesarInConsum() {
    return swReConsum() || AccesoriiValide()->swReConsum() || VariabileAdausuri().empty() || InPanou();
}

// ---- Texts ----

void TFereastraUsa::SetCodObj(const QString& v) {
    // Trimmed before the comparison, so a code that differs only by spaces around it changes and
    // marks nothing.
    const QString cod = TrimText(v).toString();
    if (cod == CodObj()) return;
    SetswModificat(true);
    // A new code affects consumption only in an order that codes its elements; elsewhere the
    // window is just modified.
    if (ComandaCodificaElementele(*this)) SetswReConsum(true);
    Stocat().FCodObj = cod;
}

bool TFereastraUsa::CodObjEsteUnic() { return CodulPozitieiEsteUnic(*this); }

void TFereastraUsa::SetAdausuri(const QString& v) {
    // Texts that differ only in carriage returns count as equal, and the stored one then stays as
    // it was.
    if (TexteEgaleFaraCR(v, Adausuri())) return;
    SetModificatSiReConsum();
    Stocat().FAdausuri = v;
}

void TFereastraUsa::SetAdausuriMontaj(const QString& v) {
    if (v == AdausuriMontaj()) return;
    SetModificatSiReConsum();
    Stocat().FAdausuriMontaj = v;
}

double TFereastraUsa::ValVariabilaAdausuri(const QString& Den) { return ValoareVariabila(VariabileAdausuri(), Den); }

// These names are fixed and not translated. A type that matches none of the three gives an empty
// text.
QString TFereastraUsa::TipEN() {
    if (FTip == u"Fereastra"_s) return u"Window"_s;
    if (EsteTipUsa()) return u"Door"_s;
    return EsteTipUsaBalcon() ? u"BalconyDoor"_s : QString();
}

// Marks the window modified even if the type stays the same, but does not itself ask for new
// consumption.
void TFereastraUsa::SetTipFereastra(const QString& v) {
    SetswModificat(true);
    FStare.FTipFereastra = v;
}

void TFereastraUsa::ActualizeazaTipFereastra(TStringTreeNode* Nod, TStringTreeNode* NodWarn) {
    const TSetariNV* setari = FNVEng->SetariNV();
    // Runs only if the settings hold a function for the type; otherwise the present type stays.
    // The result goes straight into the state, without the mark that SetTipFereastra sets.
    if (setari && !setari->Liste_edtFunctieAutomataTipFereastra.isEmpty())
        FStare.FTipFereastra = FNVEng->Legaturi()->FunctieAutomataTipFereastra(*this, Nod, NodWarn);
}

// In a panel the mounting belongs to the panel, so the window's stored value is used only outside
// one.
QString TFereastraUsa::TipMontaj() { return FParintePanou ? FParintePanou->TipMontaj() : Stocat().FTipMontaj; }

QString TFereastraUsa::TipMontaj_Dibluri() {
    return FParintePanou ? FParintePanou->TipMontaj_Dibluri() : Stocat().FTipMontaj_Dibluri;
}

void TFereastraUsa::ConformeazaTipMontaj_Dibluri() { ConformeazaDiblurile(*this); }

// The window's own name comes first; the default of the frame fills in when it is empty.
QString TFereastraUsa::DenTipSG() const { return FDenTipSG.isEmpty() ? FStare.FTipSGTocImplicita : FDenTipSG; }

// ---- Corner joint ----

quint8 TFereastraUsa::TipImbColt(bool Recalculeaza, TStringTreeNode* Nod, TStringTreeNode* NodWarn) {
    // The joint is worked out once and then kept, so a later change of its conditions shows only
    // after a call with Recalculeaza or after the field is back at 255.
    if (!Recalculeaza && FTipImbColt != ticNestabilita) return FTipImbColt;
    quint8 dorita = FStare.FTipImbColtDorita;
    // The wish of the window has priority. Without a wish and without an order the value stays
    // 255, which meets neither condition below and so ends as the simple joint.
    if (dorita == ticNestabilita && ParinteComanda()) dorita = quint8(ParinteComanda()->FTipImbColt);

    const bool posibila =
        (dorita == ticHFL && FStare.FPermiteImbTehnoHFL) ||
        (dorita == ticFaraDebavurare && FNVEng->Legaturi()->FunctieNoDeburringWelding(*this, Nod, NodWarn));
    // A wish that is not possible falls back to the simple joint: ticHFL with FPermiteImbTehnoHFL
    // off stores 0. The wish itself is kept, so it can take effect at a later recalculation.
    FTipImbColt = posibila ? dorita : quint8(ticSimpla);
    return FTipImbColt;
}

void TFereastraUsa::SetTipImbColtDorita(quint8 v) {
    // std::exchange stores the new value and returns the old one, so the comparison sees whether
    // anything changed. Writing the same value marks nothing.
    if (std::exchange(FStare.FTipImbColtDorita, v) != v) SetModificatSiReConsum();
}

void TFereastraUsa::SetPermiteImbTehnoHFL(bool v) {
    if (std::exchange(FStare.FPermiteImbTehnoHFL, v) != v) MarcheazaSchimbat();
}

// ---- The other writers ----

void TFereastraUsa::SetTipSGTocImplicita(const QString& v) {
    SetModificatSiReConsum();
    FStare.FTipSGTocImplicita = v;
    // The new default is also written into the openings of the frame, replacing whatever type each
    // had. Openings in sashes are left to SetTipSGCcvImplicita.
    for (TOchi* ochi : FOchiuri)
        if (ochi->EOchiInToc()) ochi->FTipSipciSiGarnituri = v;
}

void TFereastraUsa::SetTipSGCcvImplicita(const QString& v) {
    SetModificatSiReConsum();
    FStare.FTipSGCcvImplicita = v;
    // The counterpart for sashes: only openings inside them take the new type.
    for (TOchi* ochi : FOchiuri)
        if (ochi->EOchiInCcv()) ochi->FTipSipciSiGarnituri = v;
}

void TFereastraUsa::SetGrupaFeronerieImplicita(const QString& v) {
    SetswModificat(true);
    FStare.FGrupaFeronerieImplicita = v;
}

void TFereastraUsa::SetCuloareFeronerieImplicita(const QString& v) {
    MarcheazaModificat();
    FStare.FCuloareFeronerieImplicita = v;
}

void TFereastraUsa::SetCodUnicElement(int v) {
    if (std::exchange(FStare.FCodUnicElement, v) != v) MarcheazaModificat();
}

// Marks the window on every call, without comparing, and leaves consumption alone.
void TFereastraUsa::SetExportatGeamOpti(bool v) {
    SetswModificat(true);
    FStare.FExportatGeamOpti = v;
}

void TFereastraUsa::SetBoltaCuplataCuProfileleAlaturate(bool v) {
    if (std::exchange(FStare.FBoltaCuplataCuProfileleAlaturate, v) != v) MarcheazaSchimbat();
}

// A real change of the inversion makes consumption due as well, unlike the two equalising flags
// below, which only mark the window modified.
void TFereastraUsa::SetTipInversareTocIntExt(TTipInversareTocIntExt v) {
    if (std::exchange(FStare.FTipInversareTocIntExt, v) != v) SetModificatSiReConsum();
}

void TFereastraUsa::SetEgalizareToateOriz(bool v) {
    if (std::exchange(FStare.FEgalizareToateOriz, v) != v) SetswModificat(true);
}

void TFereastraUsa::SetEgalizareToateVert(bool v) {
    if (std::exchange(FStare.FEgalizareToateVert, v) != v) SetswModificat(true);
}
