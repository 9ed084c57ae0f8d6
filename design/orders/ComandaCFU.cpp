// An order's beginning and end, its change flags, its value and its names.
#include "design/orders/ComandaCFU.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "platform/base/Cai.h"

#include <limits>

namespace {

// Builds and closes an order, and answers questions about the order as a whole. Most answers are
// not stored but worked out on each call by walking the positions and adding the order's own
// accessories, so they follow changes in a position at once. The constructor for a new order first
// runs the plain one, which creates the working tables, and then fills in the defaults and copies
// the currencies and global values. Whether the consumption is complete depends on two things
// together: the flags of the positions and the rows in FConsum. The engine is used throughout and
// must outlive the order.
constexpr int DouaZecimale = -2;

// Tells whether missing consumption rows mean anything for a panel: one without profiles, windows,
// connecting profiles and accessories has none to expect.
bool ConsumaMaterial(const TPanou& panou) {
    return panou.FPrSup->NrTotalProfile() > 0 || panou.NrTotalFerestreUsi() > 0 || panou.NrProfileLegatura() > 0 ||
           panou.FAccesorii->Count() > 0;
}

} // namespace

// The accessory list receives this order before CreeazaTabele has run, so its constructor cannot
// count on the working tables.
TComandaCFU::TComandaCFU(TNVEngine* Eng)
    : FNVEng(Eng), FVarDefO(Eng->VarDefO()), FVarNV(Eng->VarNV()), FFunctiiNV(Eng->FunctiiNV()), FRS(Eng->RS()),
      FDefRapoarte(Eng->DefRapoarte()), FAccesorii(std::make_unique<TAccesorii>(this, Eng)) {
    CreeazaTabele();
    // Called for its side effect: it stores the angle from the settings in FStocat.
    UnghiMaxCuplareBoltaCuLaterale();
}

TComandaCFU::TComandaCFU(const TDateComandaNoua& Date, TNVEngine* Eng) : TComandaCFU(Eng) {
    // The values are stored directly instead of through the writers, because those would mark the
    // new order as modified.
    FStocat.FIDUnicClient = Date.IDUnicClient;
    Stocat().FDateOferta.NrOfertaClient = Date.NrOferta;
    FStocat.FFisierComanda = Date.Fisier;
    FIDUnicOferta = Date.IDUnicOferta;
    FDataTabelOferta = Date.DataTabelO;
    FSerieProfile = Date.Serie;
    FSubSerieProfile = Date.SubSerie;
    FStocat.FCuloare = Date.Culoare;
    Stocat().FTipMontaj = Date.TipMontaj;
    FCodTipScurgere = Date.CodTipScurgere;
    FTipScurgere = Date.TipScurgere;
    FStocat.FTipSGTocImplicita = Date.TipSGToc;
    FStocat.FTipSGCcvImplicita = Date.TipSGCcv;
    FStocat.FGrupaFeronerieImplicita = Date.GrupaFer;
    FTermopanImplicit = Date.Termopan;
    Stocat().FValutaBaza = Date.ValutaDeCalcul;
    Eng->CompleteazaTDateCreare(FDateCreare);

    const auto copiaza = [this](TDataSet& sursa, TClientDataSet& tabel) {
        // A closed source is skipped, and the order's table stays as it was created.
        if (sursa.Active()) FFunctiiNV->CopiazaDinCDS(sursa, tabel);
    };
    if (Date.cdsValute) copiaza(*Date.cdsValute, *FTabelValute);
    if (TBazaDateCDS* catalog = Eng->TabConsDeb()) {
        catalog->RedeschideTabele(false, {tabValuta, tabValoriGlobale});
        // Currencies handed over by the caller win over those of the catalogue; the global values
        // come from the catalogue in either case.
        if (!Date.cdsValute) copiaza(catalog->cdsValutaEx, *FTabelValute);
        copiaza(catalog->cdsValoriGlobale, *FValoriGlobale);
    }
    IntroduceSerieIn_cdsSetariSeriiLoc(Date.Serie, Date.SubSerie);
    AdaugaImagineTermopan(Date.Termopan.Denumire);
    if (const TSetariNV* setari = Eng->SetariNV()) FTipImbColt = qint8(setari->CreareImpl_TipImbColtImpl);
}

TComandaCFU::~TComandaCFU() {
    // Set before anything is destroyed, so that code which still runs meanwhile can see that the
    // order is closing.
    FSeInchide = true;
    if (TNVUndoRedo* istoric = FNVEng->UndoRedo()) istoric->UitaPozitiile(this, 0);
    // The positions go first, while all that they may ask the order for is still there.
    FRetrase.clear();
    // Left to the automatic destruction, the positions would go after FStocat and the tables per
    // position, because members are destroyed in reverse order of declaration.
    FFerestreUsi.clear();
    FPanouri.clear();
}

// ---- Flags ----

bool TComandaCFU::swModificat() const {
    return FswModificat || std::ranges::any_of(ListaFerUsiSiPanouri(), &TObjComanda::swModificat) ||
           FAccesorii->swModificat();
}

// Passes the value down in both directions: true marks all positions, false clears them. To mark
// the order alone, set FswModificat.
void TComandaCFU::SetswModificat(bool v) {
    FswModificat = v;
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) obj->SetswModificat(v);
    FAccesorii->FswModificat = v;
}

bool TComandaCFU::swReConsum() const {
    const auto deRecalculat = [this](TObjComanda* obj) { return obj->swReConsum() || AccesoriiObj(obj)->swReConsum(); };
    return std::ranges::any_of(ListaFerUsiSiPanouri(), deRecalculat) || FAccesorii->swReConsum();
}

void TComandaCFU::SetswReConsum(bool v) {
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) {
        obj->SetswReConsum(v);
        AccesoriiObj(obj)->SetswReConsum(v);
    }
    FAccesorii->SetswReConsum(v);
}

bool TComandaCFU::swVerificatIy() const {
    return std::ranges::all_of(ListaFerUsiSiPanouri(), &TObjComanda::swVerificatIy);
}

// Wider than swReConsum, since missing rows count too. The flags are asked first, so FConsum is
// searched only when none of them is set.
bool TComandaCFU::swReConsumNecesarInConsum() const {
    return std::ranges::any_of(ListaFerUsiSiPanouri(), &TObjComanda::swReConsumNecesarInConsum) ||
           FAccesorii->swReConsum() || !ToatePozitiileAuConsum();
}

// A window without rows always counts as missing, a panel only when it takes material. An order
// without positions gives true. Although the method is const, the search moves the current row of
// FConsum.
bool TComandaCFU::ToatePozitiileAuConsum() const {
    const auto areConsum = [this](const TObjComanda& obj) { return FConsum->Locate(u"Pozitie"_s, obj.PozitieBaza()); };
    return std::ranges::all_of(FFerestreUsi, [&](const auto& fereastra) { return areConsum(*fereastra); }) &&
           std::ranges::all_of(FPanouri,
                               [&](const auto& panou) { return areConsum(*panou) || !ConsumaMaterial(*panou); });
}

// Bypasses the writers and does not touch the accessory lists of the positions, which
// SetswReConsum does reach.
void TComandaCFU::SeteazaSwReconsumLaToateElementele() {
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) obj->Stocat().FswReConsum = true;
    FAccesorii->FswReConsum = true;
}

void TComandaCFU::SeteazaSwReconsumLaToateElementeleSiStergeConsum() {
    SeteazaSwReconsumLaToateElementele();
    FConsum->EmptyDataSet();
    FConsumElement->EmptyDataSet();
}

void TComandaCFU::SeteazaSwVerificaIyLaToateElementele() {
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) obj->SetswVerificatIy(false);
}

void TComandaCFU::ReseteazaReConsumSiVerificaIy() {
    FswVerificareRezistenta = true;
    SetswReConsum(true);
    SeteazaSwVerificaIyLaToateElementele();
}

// ---- Prices ----

double TComandaCFU::DeterminaValoareComanda(int Precizie) const {
    // Each amount is rounded before it is added, so the total agrees with a list of rounded
    // amounts. With Precizie -2, two positions at 10.004 give 20.00, not the 20.01 that rounding
    // the sum would give.
    double suma = 0;
    for (TObjComanda* obj : ListaObjComanda())
        suma += RotunjesteLa(Precizie, FFunctiiNV->CautaPretObjCom(*obj)) +
                RotunjesteLa(Precizie, FFunctiiNV->CautaPretAccObjCom(*obj, DouaZecimale));
    suma += RotunjesteLa(Precizie, PretAccComandaFaraTVA());

    const double valoare = RotunjesteLa(Precizie, (1 - Discount() / 100) * suma);
    const TSetariNV* setari = FNVEng->SetariNV();
    // The second discount counts only with this setting, and it is taken from the already reduced
    // value: 1000 with discounts of 10 and 5 percent gives 900, then 855, not 850.
    if (!setari || !setari->Rabat2InCascadaDupaRabat) return valoare;
    return RotunjesteLa(Precizie, (1 - Discount2() / 100) * valoare);
}

double TComandaCFU::ValoareComanda(int Precizie) const {
    // A stored total is final, so no discounts are taken from it.
    return ValoareTotala() > 0 ? RotunjesteLa(Precizie, ValoareTotala()) : DeterminaValoareComanda(Precizie);
}

double TComandaCFU::PretAccComandaFaraTVA() const { return FFunctiiNV->CautaPretAcc(*FAccesorii, DouaZecimale); }

// The prices of the positions are added without rounding, so the sum can differ slightly from
// DeterminaValoareComanda even when there is no discount.
double TComandaCFU::PretFaraTVA() const {
    double suma = 0;
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) suma += obj->PretFaraTVA() + obj->PretAccFaraTVA();
    return suma + PretAccComandaFaraTVA();
}

double TComandaCFU::TVA() const {
    // A stored 0 is a real rate and wins over the setting; only a negative value, such as the
    // initial -1, lets the setting apply.
    if (TVA_Oferta() >= 0) return TVA_Oferta();
    return FNVEng->SetariNV() ? FNVEng->SetariNV()->ConsumSiOferta_TVA : 0;
}

double TComandaCFU::ValVariabilaAdausuriInsumata(const QString& Den) const {
    double suma = 0;
    for (TObjComanda* obj : ListaObjComanda()) suma += obj->ValVariabilaAdausuri(Den);
    return suma + FAccesorii->ValVariabilaAdausuri(Den);
}

// ---- Dates ----

bool TComandaCFU::VechimeFerUsiCelMult(int Zile) const {
    // Only calendar days count: a window made at 23:50 is one day old at 00:10. An order without
    // windows passes for any number of days.
    const TDateTime azi = FNVEng->DataCurentaServerSauLocal().Date();
    return std::ranges::none_of(ListaToateFerUsi(), [&](const TFereastraUsa* fereastra) {
        return azi - fereastra->FDateCreare.Data.Date() > Zile;
    });
}

TDateTime TComandaCFU::DataCreareMin() const {
    TDateTime minim = DateOferta().DataCreare;
    for (const TFereastraUsa* fereastra : ListaToateFerUsi()) minim = std::min(minim, fereastra->FDateCreare.Data);
    return minim;
}

TDateTime TComandaCFU::DataCalcConsumMin() const {
    TDateTime minim = FDateCalcConsum.Data;
    // The order's own missing date is replaced by a huge one so that it cannot win the minimum. A
    // window's date of 0 is not replaced, so a single window that was never calculated brings the
    // result to 0.
    if (minim.IsZero()) minim = TDateTime::FromDouble(std::numeric_limits<float>::max());
    for (const TFereastraUsa* fereastra : ListaToateFerUsi()) minim = std::min(minim, fereastra->FDateCalcConsum.Data);
    return minim;
}

TDateTime TComandaCFU::DataTabelSursa() const {
    if (DeschisDinListaDeOferte()) return FDataTabelOferta;
    return DeschisDinListaDeComenziEx() ? FDataTabelComenziEx : TDateTime();
}

void TComandaCFU::CompleteazaTDateCalcConsum() { FNVEng->CompleteazaTDateCreare(FDateCalcConsum); }

// ---- Names ----

QString TComandaCFU::DoarFisierComanda() const { return NumeFisierFaraExtensie(FisierComanda()); }

QString TComandaCFU::TipOfCom() const {
    if (DeschisDinListaDeComenzi()) return FRS->toComanda;
    return DeschisDinListaDeComenziEx() ? FRS->toComandaEx : FRS->toOferta;
}

QString TComandaCFU::DateOferta_FT_Denumire() const {
    return FNVEng->StrLists()->ListaCodDen_FurnizorTermopan.IntoarceDenumire(DateOferta().FT_Cod);
}

bool TComandaCFU::IDUnicOfertaSauCodUnic(const QString& IDUnicOferta, int CodUnic) const {
    // When both codes are at least 1 they decide alone, even if the offer IDs differ. If either is
    // missing, as with the initial -1, the offer IDs are compared.
    return FCodUnic >= 1 && CodUnic >= 1 ? FCodUnic == CodUnic : FIDUnicOferta == IDUnicOferta;
}

QString TComandaCFU::SerieProfileRead(const QString& Serie) const {
    // An empty name would match the first series that has no old one.
    if (Serie.isEmpty() || !FNVEng->BazaDateDisponibila() || !FVarDefO->FTab) return Serie;
    TDataSet& serii = FVarDefO->FTab->cdsSeriiProfile;
    // A name that is in use today is returned before the old ones are searched, so a series is not
    // renamed because another one once had its name.
    if (!serii.Active() || !serii.FindField(u"DenumireVeche"_s) || serii.Locate(u"DENUMIRE"_s, Serie)) return Serie;
    // A match leaves the table on the row of the series, from which its present name is read: with
    // "B" formerly called "A", "A" gives "B".
    for (const QString& camp :
         {u"DenumireVeche"_s, u"DenumireVeche2"_s, u"DenumireVeche3"_s, u"DenumireVeche4"_s, u"DenumireVeche5"_s})
        if (serii.Locate(camp, Serie)) return ValoareCampText(serii, u"DENUMIRE"_s);
    return Serie;
}

double TComandaCFU::UnghiMaxCuplareBoltaCuLaterale() {
    // This is more than a reader: with settings and a catalogue at hand it overwrites the stored
    // angle, which otherwise stays and is returned.
    if (FNVEng->SetariNV() && FNVEng->BazaDateDisponibila())
        FStocat.FUnghiMaxCuplareBoltaCuLaterale = FNVEng->SetariNV()->SetariDiverse_UnghiMaxCuplareBoltaCuLaterale;
    return FStocat.FUnghiMaxCuplareBoltaCuLaterale;
}
