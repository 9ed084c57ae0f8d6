// A panel's properties and change flags, most of which it passes on to its members.
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/Texte.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"

using std::ranges::any_of;

TComandaCFU* TPanou::ParinteComanda() const { return ComandaPozitiei(*this); }

// The base class keeps the panel's own link, and the loop writes the same pointer straight into
// each member's stored values. A member added later is not reached from here and needs its own
// link to the order.
void TPanou::SetParinteComanda(TCustomComandaCFU* v) {
    TObjComanda::SetParinteComanda(v);
    for (const auto& membru : FFerestreUsi) membru->Stocat().FParinteCustomComanda = v;
}

// ---- Flags ----

bool TPanou::swModificat() { return Stocat().FswModificat || any_of(FFerestreUsi, &TFereastraUsa::swModificat); }
// True as soon as one member asks for it, even when the panel's own flag is off. Clearing the flag
// on the panel alone would therefore change nothing for a caller, which is why the setters below
// also write to the members.
bool TPanou::swReConsum() { return Stocat().FswReConsum || any_of(FFerestreUsi, &TFereastraUsa::swReConsum); }

void TPanou::SetswModificat(bool v) {
    Stocat().FswModificat = v;
    for (const auto& membru : FFerestreUsi) membru->SetswModificat(v);
}

void TPanou::SetswReConsum(bool v) {
    const auto difera = [v](const auto& membru) { return membru->swReConsum() != v; };
    // Comparing v with swReConsum() would not do: with the panel's flag on and one member's off,
    // the getter already gives true, yet that member must still be set. So the panel's flag and
    // each member are compared apart, and the panel is marked as modified only when something
    // really differs.
    if (Stocat().FswReConsum == v && !any_of(FFerestreUsi, difera)) return;
    MarcheazaModificat();
    Stocat().FswReConsum = v;
    for (const auto& membru : FFerestreUsi) membru->SetswReConsum(v);
}

// Writes the fields directly and, unlike SetswReConsum, marks nothing as modified.
void TPanou::SetswVerificatIy(bool v) {
    Stocat().FswVerificatIy = v;
    for (const auto& membru : FFerestreUsi) membru->Stocat().FswVerificatIy = v;
}

bool TPanou::swReConsumNecesarInConsum() {
    // An empty variable list counts as not yet calculated. InsumeazaVariabileAdausuri copies the
    // second list into the first, so an empty second list leaves the first empty too.
    return swReConsum() || FAccesorii->swReConsum() || VariabileAdausuri().empty() ||
           VariabileAdausuriFaraFer().empty();
}

// ---- Passed on to the members ----

void TPanou::SetPozitie(int v) {
    // Keeps the remainder and replaces the panel's part. If the factor were 100, position 203
    // moved to panel 5 would become 503.
    const auto renumerotat = [v](int pozitie) { return pozitie % FactorMembruPanou + v * FactorMembruPanou; };
    Stocat().FPozitie = v;
    for (const auto& membru : FFerestreUsi) {
        membru->SetPozitie(renumerotat(membru->Pozitie()));
        membru->SetswReConsum(true);
    }
    // The last position given out must move into the same range as the members, or the next one
    // derived from it would carry the old panel number.
    FUltimaPozitie = renumerotat(FUltimaPozitie);
    // The selection is stored as a member's position, and the old number no longer names that
    // member. FereastraUsaSelectata takes -1 as no selection.
    FStare.FPozFereastraUsaSel = -1;
}

// The field is chosen by a pointer to member, so one routine serves all the position texts. The
// panel's own value decides: when it already equals v, the members are not visited.
void TPanou::SeteazaLaToate(QString TValoriPozitie::*camp, const QString& v) {
    MarcheazaModificat();
    if (Stocat().*camp == v) return;
    Stocat().*camp = v;
    for (const auto& membru : FFerestreUsi) membru->Stocat().*camp = v;
}

void TPanou::SetAmplasare(const QString& v) { SeteazaLaToate(&TValoriPozitie::FAmplasare, v); }
void TPanou::SetEtaj(const QString& v) { SeteazaLaToate(&TValoriPozitie::FEtaj, v); }
void TPanou::SetApartament(const QString& v) { SeteazaLaToate(&TValoriPozitie::FApartament, v); }

void TPanou::SetCodObj(const QString& v) {
    // Trimmed before the comparison, so " A1 " over a stored "A1" returns at once and marks
    // nothing.
    const QString cod = TrimText(v).toString();
    if (cod == CodObj()) return;
    if (ComandaCodificaElementele(*this)) MarcheazaSchimbat();
    SeteazaLaToate(&TValoriPozitie::FCodObj, cod);
}

bool TPanou::CodObjEsteUnic() { return CodulPozitieiEsteUnic(*this); }

void TPanou::SetNrBucati(int v) {
    // Zero and negative counts are ignored without a message, and the old count stays.
    if (v < 1) return;
    MarcheazaSchimbat();
    // Has to be read before the new count is stored, since the total is multiplied by it. With 3
    // member pieces and a change from 2 panels to 4, this holds 6, while a later call would give
    // 12.
    const int totalVechi = NrTotalFerestreUsi();
    Stocat().FNrBucati = v;
    RefaceAccAsociateCuTermopaneDacaTrebuie();
    FAccesorii->RefaceNrBucAccDacaTrebuie(totalVechi);
}

// Gathers each non-empty type once and sorts them, so the text does not depend on the order of the
// members.
QString TPanou::TipFereastra() {
    TStringList tipuri;
    for (const auto& membru : FFerestreUsi)
        if (!membru->TipFereastra().isEmpty()) AdaugaDacaLipseste(tipuri, membru->TipFereastra());
    tipuri.Sort();
    return TrimText(tipuri.Text()).toString();
}

// Not the inverse of the getter: a text read from members of different types would be written
// whole into each of them.
void TPanou::SetTipFereastra(const QString& v) {
    for (const auto& membru : FFerestreUsi) membru->SetTipFereastra(v);
}

// ---- Its own ----

void TPanou::SetAdausuri(const QString& v) {
    if (TexteEgaleFaraCR(v, Adausuri())) return;
    MarcheazaSchimbat();
    Stocat().FAdausuri = v;
}

void TPanou::SetAdausuriMontaj(const QString& v) {
    if (v == AdausuriMontaj()) return;
    MarcheazaSchimbat();
    Stocat().FAdausuriMontaj = v;
}

// Replaces only the panel's own part. The summed list stays as it was until
// InsumeazaVariabileAdausuri runs again.
void TPanou::SetVariabileAdausuriFaraFer(const TArrayOfTVariabila& v) {
    MarcheazaSchimbat();
    FStare.FVariabileAdausuriFaraFer = v;
}

void TPanou::ConformeazaTipMontaj_Dibluri() { ConformeazaDiblurile(*this); }

void TPanou::SchimbaSimpluTermopan(const TTermopan& Nou) {
    MarcheazaSchimbat();
    FTermopanImplicit = Nou;
}

void TPanou::SchimbaSeriaSimpluFaraFerestre(const QString& Serie, const QString& SubSerie, const QString& TipMontaj,
                                            const TTermopan& Termopan) {
    FSerieProfile = Serie;
    FSubSerieProfile = SubSerie;
    Stocat().FTipMontaj = TipMontaj;
    // Called after the mounting type is stored, because it works on the panel itself and must find
    // the new value there.
    ConformeazaTipMontaj_Dibluri();
    FTermopanImplicit = Termopan;
}

// ---- Whether its own profiles and accessories count ----

bool TPanou::LipsesteDinComandaFerma() const {
    // Without an order the answer is false, so a free-standing panel is never held to be left out.
    return ParinteCustomComanda() && ParinteCustomComanda()->EsteComandaSauComandaEx() &&
           !FStare.FInclusInComandaPrLegAdausTocAcc;
}

bool TPanou::InclusInComandaPrLegAdausTocAcc() const {
    const TCustomComandaCFU* comanda = ParinteCustomComanda();
    if (!comanda) return false;
    // The stored flags count only in an order that passes EsteComandaSauComandaEx and does not
    // generate accessory documents; in the other orders the answer is true whatever they hold.
    if (comanda->FSeGenereazaDocumenteAccesoriu || !comanda->EsteComandaSauComandaEx()) return true;
    return FStare.FInclusInComandaPrLegAdausTocAcc && !FStare.FExclusLaListarePrLegAdausTocAcc;
}

void TPanou::SetInclusInComandaPrLegAdausTocAcc(bool v) {
    FStare.FInclusInComandaPrLegAdausTocAcc = v;
    FAccesorii->SetIncluseToateInComanda(true);
}

bool TPanou::ExclusLaListarePrLegAdausTocAcc() const {
    const TCustomComandaCFU* comanda = ParinteCustomComanda();
    if (!comanda) return FStare.FExclusLaListarePrLegAdausTocAcc;
    if (comanda->FSeGenereazaDocumenteAccesoriu) return false;
    return comanda->FAscundeFerUsi || LipsesteDinComandaFerma() || FStare.FExclusLaListarePrLegAdausTocAcc;
}

void TPanou::SetExclusLaListarePrLegAdausTocAcc(bool v) {
    // While LipsesteDinComandaFerma() holds, passing false still stores true. To list the panel
    // again, include it first and clear the exclusion afterwards.
    FStare.FExclusLaListarePrLegAdausTocAcc = v || LipsesteDinComandaFerma();
}
