// The writers of an order's own values. They differ in what counts as a change and in what a change marks.
#include "KSComponents/text/Texte.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

// Stores the order's own values and marks what a change makes stale. Schimba compares, assigns,
// raises FswModificat and returns true only when the value differed, so a setter can hang wider
// marking on its result. The wider marks are SetswModificat for the order's contents,
// SeteazaSwReconsumLaToateElementele and SetswReConsum for consumption. Setters that assign
// directly mark the order even when the same value comes in again.
template <class T>
bool TComandaCFU::Schimba(T& Camp, const T& v) {
    // Comparison is exact, also for doubles: 0.1 + 0.2 over a stored 0.3 counts as a change. A
    // null QString over an empty one does not, because Qt treats them as equal.
    if (Camp == v) return false;
    Camp = v;
    FswModificat = true;
    return true;
}

// ---- The order's own flag, when the value differs ----

void TComandaCFU::SetFisierComanda(const QString& v) { Schimba(FStocat.FFisierComanda, v); }
void TComandaCFU::SetFormePredefCaMacheta(bool v) { Schimba(FStocat.FFormePredefCaMacheta, v); }
void TComandaCFU::SetFormePredefCuloareComanda(bool v) { Schimba(FStocat.FFormePredefCuloareComanda, v); }
void TComandaCFU::SetFormePredefTermopanComanda(bool v) { Schimba(FStocat.FFormePredefTermopanComanda, v); }
void TComandaCFU::SetTVA_Oferta(double v) { Schimba(FStocat.FTVA_Oferta, v); }
void TComandaCFU::SetValoareTotala(double v) { Schimba(FStocat.FValoareTotala, v); }
void TComandaCFU::SetValoareTotalaValuta(const QString& v) { Schimba(FStocat.FValoareTotalaValuta, v); }
void TComandaCFU::SetConsumulAFostModificat(bool v) { Schimba(FStocat.FConsumulAFostModificat, v); }

// ---- The order's own flag, always ----

void TComandaCFU::SetDateClient(const TDateClient& v) {
    Stocat().FDateClient = v;
    FswModificat = true;
}

void TComandaCFU::SetDateClient2(const TDateClient& v) {
    Stocat().FDateClient2 = v;
    FswModificat = true;
}

void TComandaCFU::SetDateOferta(const TDateOferta& v) {
    Stocat().FDateOferta = v;
    FswModificat = true;
}

// Only 2 selects the second client; any other number, 0 or 3 included, writes the first.
void TComandaCFU::SetIDUnicClient(const QString& Cod, int Nr) {
    (Nr == 2 ? FStocat.FIDUnicClient2 : FStocat.FIDUnicClient) = Cod;
    FswModificat = true;
}

void TComandaCFU::SetCuloarePlc(const QString& v) {
    FStocat.FCuloarePlc = v;
    FswModificat = true;
}

void TComandaCFU::SetCuloarePlcObs(const QString& v) {
    FStocat.FCuloarePlcObs = v;
    FswModificat = true;
}

void TComandaCFU::SetGrupaFeronerieImplicita(const QString& v) {
    FStocat.FGrupaFeronerieImplicita = v;
    FswModificat = true;
}

void TComandaCFU::SetCuloareFeronerieImplicita(const QString& v) {
    FStocat.FCuloareFeronerieImplicita = v;
    FswModificat = true;
}

void TComandaCFU::SetAdausSuplimentarSiLaAcc(bool v) {
    FStocat.FAdausSuplimentarSiLaAcc = v;
    FswModificat = true;
}

// ---- The order and everything in it ----

void TComandaCFU::SetCuloare(const TCuloareSimplu& v) {
    FStocat.FCuloare = v;
    SetswModificat(true);
}

// Replaces the base alone and leaves the other parts of the colour as they were, whereas
// SetCuloare overwrites them all.
void TComandaCFU::SetCuloareBaza(const QString& v) {
    FStocat.FCuloare.Baza = v;
    SetswModificat(true);
}

void TComandaCFU::SetIntroducere(const QString& v) {
    FStocat.FIntroducere = v;
    SetswModificat(true);
}

void TComandaCFU::SetIncheiere(const QString& v) {
    FStocat.FIncheiere = v;
    SetswModificat(true);
}

// Schimba has already raised the order's own flag; the second call runs only for a different code,
// so retyping the same one marks nothing.
void TComandaCFU::SetCodInternComanda(const QString& v) {
    if (Schimba(FStocat.FCodInternComanda, v)) SetswModificat(true);
}

void TComandaCFU::SetCodIntern2Comanda(const QString& v) {
    if (Schimba(FStocat.FCodIntern2Comanda, v)) SetswModificat(true);
}

void TComandaCFU::SetCodIntern3Comanda(const QString& v) {
    if (Schimba(FStocat.FCodIntern3Comanda, v)) SetswModificat(true);
}

// ---- What the consumption depends on ----

void TComandaCFU::SetDiscount(double v) {
    if (Schimba(FStocat.FDiscount, v)) SeteazaSwReconsumLaToateElementele();
}

void TComandaCFU::SetDiscount2(double v) {
    if (Schimba(FStocat.FDiscount2, v)) SeteazaSwReconsumLaToateElementele();
}

void TComandaCFU::SetAdausSuplimentar(double v) {
    if (Schimba(FStocat.FAdausSuplimentar, v)) SeteazaSwReconsumLaToateElementele();
}

void TComandaCFU::SetValutaBaza(const QString& v) {
    if (Schimba(Stocat().FValutaBaza, v)) SeteazaSwReconsumLaToateElementele();
}

void TComandaCFU::SetswSeFolosesteCodifElemente(bool v) {
    if (Schimba(Stocat().FswSeFolosesteCodifElemente, v)) SeteazaSwReconsumLaToateElementele();
}

// The first test goes through Adausuri(), not the raw field. When it finds the texts equal,
// Schimba is not reached, and the stored text and the flag stay as they are.
void TComandaCFU::SetAdausuri(const QString& v) {
    if (!TexteEgaleFaraCR(Adausuri(), v) && Schimba(FStocat.FAdausuri, v)) SeteazaSwReconsumLaToateElementele();
}

// An unchanged text returns early and is not handed down. Otherwise the text is stored first,
// because the loop gives each window and panel what AdausuriMontaj() returns by then.
void TComandaCFU::SetAdausuriMontaj(const QString& v) {
    if (!Schimba(FStocat.FAdausuriMontaj, v)) return;
    SeteazaSwReconsumLaToateElementele();
    for (TObjComanda* obj : ListaToateFerUsiSiPanouri()) obj->SetAdausuriMontaj(AdausuriMontaj());
}

void TComandaCFU::SetClasaVant(int v) {
    if (Schimba(FStocat.FClasaVant, v)) SetswReConsum(true);
}

void TComandaCFU::SetInaltimeMontaj(TInaltimeMontaj v) {
    if (Schimba(FStocat.FInaltimeMontaj, v)) SetswReConsum(true);
}
