// Change flags of a position, its place in the order and in listings, its profile ids.
#include "design/definitions/model/ObjComanda.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/orders/NVOrder.h"

#include <cmath>

// Keeps the change flags of a position truthful while its stored values are written, and works out
// from the order whether the position counts, is listed or is drawn faded. Setters compare first
// and then raise the modified flag, some also the consumption flag, through virtual writers that
// windows and panels may extend. The questions at the end read the stored inclusion and exclusion
// together with the order's own switches, so their answers can change without any write here.
// Seven message lists and the price table are made ready in the constructor.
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
    // Equal values return before any mark, so writing back what was read leaves the position
    // clean. The mark comes before the store, so an override of SetswModificat still finds the old
    // value.
    if (camp == v) return;
    SetswModificat(true);
    camp = v;
}

void TObjComanda::SetObservatii(const QString& v) { Schimba(FValori.FObservatii, v); }
void TObjComanda::SetObservatii2(const QString& v) { Schimba(FValori.FObservatii2, v); }
void TObjComanda::SetObservatii3(const QString& v) { Schimba(FValori.FObservatii3, v); }
void TObjComanda::SetObservatii4(const QString& v) { Schimba(FValori.FObservatii4, v); }
void TObjComanda::SetObservatii5(const QString& v) { Schimba(FValori.FObservatii5, v); }
void TObjComanda::SetCodFormaPredef(const QString& v) { Schimba(FValori.FCodFormaPredef, v); }
void TObjComanda::SetCodFormaPredefBlocata(const QString& v) { Schimba(FValori.FCodFormaPredefBlocata, v); }
void TObjComanda::SetPretTamplarieFixat(const QVariant& v) { Schimba(FValori.FPretTamplarieFixat, v); }
void TObjComanda::SetPretMontajFixat(const QVariant& v) { Schimba(FValori.FPretMontajFixat, v); }
void TObjComanda::SetPunctSectiune(const TKSPointD& v) { Schimba(FValori.FPunctSectiune, v); }
void TObjComanda::SetSetariTabelPret(const TSetariTabelPret& v) { Schimba(FValori.FSetariTabelPret, v); }
void TObjComanda::SetswSaListatProductie(bool v) { Schimba(FValori.FswSaListatProductie, v); }
void TObjComanda::SetInclusInComanda(bool v) { Schimba(FValori.FInclusInComanda, v); }
void TObjComanda::SeteazaSimplu_CuloarePlc(const QString& v) { Schimba(FValori.FCuloarePlc, v); }
void TObjComanda::SeteazaSimplu_CuloarePlcObs(const QString& v) { Schimba(FValori.FCuloarePlcObs, v); }
void TObjComanda::SetAmplasare(const QString& v) { Schimba(FValori.FAmplasare, v); }
void TObjComanda::SetEtaj(const QString& v) { Schimba(FValori.FEtaj, v); }
void TObjComanda::SetApartament(const QString& v) { Schimba(FValori.FApartament, v); }

void TObjComanda::SetTransmitanta_Uw(double v) {
    // The value is stored even when the difference is too small to mark: going from 1.3 to
    // 1.3000005 changes the field but leaves the flags alone.
    if (std::abs(v - FValori.FTransmitanta_Uw) > 1e-6) SetswModificat(true);
    FValori.FTransmitanta_Uw = v;
}

void TObjComanda::SetswModificat(bool v) {
    FValori.FswModificat = v;
    // Clearing the modified flag, as after saving, does not cancel bar-fastening rules that are
    // still due.
    if (v) FswRe_AplicaLogica_PrindereBandou = true;
}

void TObjComanda::SetParinteComanda(TCustomComandaCFU* v) {
    // Stored before marking, so overrides of the flag writers already see the new order.
    FValori.FParinteCustomComanda = v;
    SetModificatSiReConsum();
}

void TObjComanda::SetVariabileAdausuri(const TArrayOfTVariabila& v) {
    FValori.FVariabileAdausuri = v;
    SetModificatSiReConsum();
}

void TObjComanda::SeteazaSimplu_TipMontaj(const QString& v) {
    if (v == FValori.FTipMontaj) return;
    SetModificatSiReConsum();
    FValori.FTipMontaj = v;
}

void TObjComanda::SetTipMontaj(const QString& v) {
    SeteazaSimplu_TipMontaj(v);
    // Runs even when the installation kind was the same, so the dowel kind is brought in line on
    // every call.
    ConformeazaTipMontaj_Dibluri();
}

void TObjComanda::SetTipMontaj_Dibluri(const QString& v) {
    if (v == FValori.FTipMontaj_Dibluri) return;
    SetModificatSiReConsum();
    FValori.FTipMontaj_Dibluri = v;
}

// ---- In the order and in listings ----

bool TObjComanda::InclusInComanda() const {
    const TCustomComandaCFU* comanda = FValori.FParinteCustomComanda;
    if (!comanda) return false;
    // The stored inclusion decides only in a firm order that is not producing accessory documents;
    // otherwise the position counts whatever is stored.
    return !comanda->EsteComandaSauComandaEx() || comanda->FSeGenereazaDocumenteAccesoriu || FValori.FInclusInComanda;
}

bool TObjComanda::ExclusLaListare() const {
    const TCustomComandaCFU* comanda = FValori.FParinteCustomComanda;
    if (!comanda) return FValori.FExclusLaListare;
    // The order of these tests matters: accessory documents list the position even when the order
    // hides its windows or the position itself is stored as excluded.
    if (comanda->FSeGenereazaDocumenteAccesoriu) return false;
    if (comanda->FAscundeFerUsi) return true;
    return (!InclusInComanda() && !FswSeScriuDocumenteNVTalvik) || FValori.FExclusLaListare;
}

void TObjComanda::SetExclusLaListare(bool v) {
    // Writing false for a position that is not included still stores true, and that exclusion
    // stays after a later inclusion until it is written again.
    FValori.FExclusLaListare = v || (ParinteCustomComanda() && !InclusInComanda());
}

bool TObjComanda::DesenareTransparenta() const {
    return ParinteCustomComanda() && (!InclusInComanda() || ParinteCustomComanda()->FAscundeFerUsi);
}

// ---- The rest ----

int TObjComanda::GenereazaIDUnicProfil(int NrProfile) {
    // With 7 as the last id and 3 profiles it returns 8, reserves 8 to 10 and leaves the counter
    // at 10.
    const int primul = FUltimulIDUnicProfil + 1;
    FUltimulIDUnicProfil += NrProfile;
    return primul;
}

QString TObjComanda::ObservatiiNr(int n) const {
    const QString* observatii[] = {&FValori.FObservatii, &FValori.FObservatii2, &FValori.FObservatii3,
                                   &FValori.FObservatii4, &FValori.FObservatii5};
    return n >= 1 && n <= 5 ? *observatii[n - 1] : u"err"_s;
}

QString TObjComanda::ObservatiiComplete(const std::array<QString, 5>& Coduri) const {
    QStringList randuri;
    for (int n = 1; n <= 5; ++n)
        if (const QString observatie = ObservatiiNr(n); !observatie.isEmpty())
            randuri += Coduri[size_t(n - 1)] + u" - "_s + observatie;
    return randuri.join(u"\r\n"_s);
}

void TObjComanda::AddMesajeCalculareConsum(const QString& s) { AdaugaDacaLipseste(FMesajeCalculareConsum, s); }

void TObjComanda::AdaugaMesaj(TStringList& lista, const QString& s) { AdaugaNevidDacaLipseste(lista, s); }

bool TObjComanda::SeNumara(TModInsumareElemente Mod) const {
    if (Mod == mnfuInclusInComanda) return InclusInComanda();
    // Modes other than the two named follow the listing rule.
    return Mod == mnfuToate || !ExclusLaListare();
}
