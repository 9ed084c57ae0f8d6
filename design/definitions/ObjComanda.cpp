// Change flags of a position, its place in the order and in listings, its profile ids.
#include "design/definitions/ObjComanda.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/NVOrder.h"

#include <cmath>

// Holds the data of one position and tells whether it counts in its order and shows in listings.
// Most setters go through Schimba, which raises the change flag only for a different value; those
// that also affect consumption call MarcheazaSchimbat instead. The listing queries build on
// InclusInComanda, which asks the parent order first, so their answers can change with the order
// while the position stays the same.
TObjComanda::TObjComanda(TNVEngine* Eng)
    : FNVEng(Eng), FSectiuneO(std::make_unique<TNVDXF>()), FSectiuneV(std::make_unique<TNVDXF>()),
      FcdsPretPerCat(CreazaTabelPretPerCategorie()) {
    for (TStringList* lista : {&FMesajeCalculareConsum, &FMsgErr, &FMsgBlockSave, &FMsgBlockReports,
                               &FMsgErr_Rezistenta, &FMsgBlockSave_Rezistenta, &FMsgBlockReports_Rezistenta})
        *lista = ListaDinText(QString()); // compares exactly
}

TObjComanda::~TObjComanda() = default;

std::unique_ptr<TKSClientDataSet> CreazaTabelPretPerCategorie() {
    auto tabel = std::make_unique<TKSClientDataSet>();
    tabel->FieldDefs().Add(u"Categorie"_s, ftWideString, 30);
    tabel->FieldDefs().Add(u"Valuta"_s, ftWideString, 3);
    tabel->FieldDefs().Add(u"PretCuTaxe"_s, ftFloat);
    tabel->CreateDataSet();
    tabel->SetLogChanges(false);
    return tabel;
}

// ---- Writers ----

template <class T>
void TObjComanda::Schimba(T& camp, const T& v) {
    // Writing back an equal value ends here, so it does not mark the position as modified.
    if (camp == v) return;
    SetswModificat(true);
    camp = v;
}

void TObjComanda::SetObservatii(const QString& v) { Schimba(FObservatii, v); }
void TObjComanda::SetObservatii2(const QString& v) { Schimba(FObservatii2, v); }
void TObjComanda::SetObservatii3(const QString& v) { Schimba(FObservatii3, v); }
void TObjComanda::SetObservatii4(const QString& v) { Schimba(FObservatii4, v); }
void TObjComanda::SetObservatii5(const QString& v) { Schimba(FObservatii5, v); }
void TObjComanda::SetCodFormaPredef(const QString& v) { Schimba(FCodFormaPredef, v); }
void TObjComanda::SetCodFormaPredefBlocata(const QString& v) { Schimba(FCodFormaPredefBlocata, v); }
void TObjComanda::SetPretTamplarieFixat(const QVariant& v) { Schimba(FPretTamplarieFixat, v); }
void TObjComanda::SetPretMontajFixat(const QVariant& v) { Schimba(FPretMontajFixat, v); }
void TObjComanda::SetPunctSectiune(const TKSPointD& v) { Schimba(FPunctSectiune, v); }
void TObjComanda::SetSetariTabelPret(const TSetariTabelPret& v) { Schimba(FSetariTabelPret, v); }
void TObjComanda::SetswSaListatProductie(bool v) { Schimba(FswSaListatProductie, v); }
void TObjComanda::SetInclusInComanda(bool v) { Schimba(FInclusInComanda, v); }
void TObjComanda::SeteazaSimplu_CuloarePlc(const QString& v) { Schimba(FCuloarePlc, v); }
void TObjComanda::SeteazaSimplu_CuloarePlcObs(const QString& v) { Schimba(FCuloarePlcObs, v); }
void TObjComanda::SetAmplasare(const QString& v) { Schimba(FAmplasare, v); }
void TObjComanda::SetEtaj(const QString& v) { Schimba(FEtaj, v); }
void TObjComanda::SetApartament(const QString& v) { Schimba(FApartament, v); }

void TObjComanda::SetTransmitanta_Uw(double v) {
    // The value is stored in either case, but only a difference above 1e-6 counts as a change, so
    // the rounding noise of a recalculation does not flag the position.
    if (std::abs(v - FTransmitanta_Uw) > 1e-6) SetswModificat(true);
    FTransmitanta_Uw = v;
}

void TObjComanda::SetswModificat(bool v) {
    FswModificat = v;
    // Clearing the modified flag leaves this request standing; only raising it has an effect here.
    if (v) FswRe_AplicaLogica_PrindereBandou = true;
}

void TObjComanda::MarcheazaSchimbat() {
    SetswModificat(true);
    SetswReConsum(true);
}

void TObjComanda::SetParinteComanda(TCustomComandaCFU* v) {
    FParinteCustomComanda = v;
    // There is no comparison first, so setting the same parent again also marks the position and
    // asks for consumption anew.
    MarcheazaSchimbat();
}

void TObjComanda::SetVariabileAdausuri(const TArrayOfTVariabila& v) {
    FVariabileAdausuri = v;
    MarcheazaSchimbat();
}

void TObjComanda::SeteazaSimplu_TipMontaj(const QString& v) {
    if (v == FTipMontaj) return;
    MarcheazaSchimbat();
    FTipMontaj = v;
}

// Runs the ConformeazaTipMontaj_Dibluri step even when the type is unchanged;
// SeteazaSimplu_TipMontaj stores the type without it.
void TObjComanda::SetTipMontaj(const QString& v) {
    SeteazaSimplu_TipMontaj(v);
    ConformeazaTipMontaj_Dibluri();
}

void TObjComanda::SetTipMontaj_Dibluri(const QString& v) {
    if (v == FTipMontaj_Dibluri) return;
    MarcheazaSchimbat();
    FTipMontaj_Dibluri = v;
}

// ---- In the order and in listings ----

bool TObjComanda::InclusInComanda() const {
    const TCustomComandaCFU* comanda = FParinteCustomComanda;
    if (!comanda) return false;
    // FInclusInComanda decides only for an order that EsteComandaSauComandaEx accepts and that is
    // not generating accessory documents; otherwise a position with a parent counts as included.
    return !comanda->EsteComandaSauComandaEx() || comanda->FSeGenereazaDocumenteAccesoriu || FInclusInComanda;
}

bool TObjComanda::ExclusLaListare() const {
    const TCustomComandaCFU* comanda = FParinteCustomComanda;
    if (!comanda) return FExclusLaListare;
    // This test must stay ahead of AscundeFerUsi: while accessory documents are generated, nothing
    // is left out, not even a position with its own flag set.
    if (comanda->FSeGenereazaDocumenteAccesoriu) return false;
    if (comanda->AscundeFerUsi()) return true;
    return (!InclusInComanda() && !FswSeScriuDocumenteNVTalvik) || FExclusLaListare;
}

// A position that its order does not include is stored as excluded even when v is false. The
// parent is tested because InclusInComanda is also false without one, and then v must be kept as
// given.
void TObjComanda::SetExclusLaListare(bool v) { FExclusLaListare = v || (FParinteCustomComanda && !InclusInComanda()); }

bool TObjComanda::DesenareTransparenta() const {
    return FParinteCustomComanda && (!InclusInComanda() || FParinteCustomComanda->AscundeFerUsi());
}

// ---- The rest ----

int TObjComanda::GenereazaIDUnicProfil(int NrProfile) {
    // Reserves a block of consecutive ids and returns the first. With 7 as the last id and
    // NrProfile 3, the caller gets 8 and owns 8 to 10; the next call starts at 11.
    const int primul = FUltimulIDUnicProfil + 1;
    FUltimulIDUnicProfil += NrProfile;
    return primul;
}

QString TObjComanda::ObservatiiNr(int n) const {
    const QString* observatii[] = {&FObservatii, &FObservatii2, &FObservatii3, &FObservatii4, &FObservatii5};
    // Remarks are numbered from 1; any other number gives the text "err" instead of reading
    // outside the array.
    return n >= 1 && n <= 5 ? *observatii[n - 1] : u"err"_s;
}

// Empty remarks leave no line, yet the others keep their own code: with only remarks 1 and 3
// filled, the two lines begin with Coduri[0] and Coduri[2].
QString TObjComanda::ObservatiiComplete(const std::array<QString, 5>& Coduri) const {
    QStringList randuri;
    for (int n = 1; n <= 5; ++n)
        if (const QString observatie = ObservatiiNr(n); !observatie.isEmpty())
            randuri += Coduri[size_t(n - 1)] + u" - "_s + observatie;
    return randuri.join(u"\r\n"_s);
}

void TObjComanda::AddMesajeCalculareConsum(const QString& s) {
    // A message already in the list is not added again, so repeated calculations do not pile up
    // copies.
    if (FMesajeCalculareConsum.IndexOf(s) < 0) FMesajeCalculareConsum.Add(s);
}
