// The settings object's life, the catalogue's settings with what other objects get of them, the offer zones and the
// selection models.
#include "design/localdb/settings/SetariNV.h"

#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/editing/creation/TelemetruLaser.h"
#include "design/editing/series/SchimbareSerie.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/CheiSetari.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/VariabileDefOchiuri.h"
#include "platform/base/Check.h"
#include "platform/data/Filter.h"

namespace {

const QString SetariDiverse = u"SetariDiverse"_s, ConsumSiOferta = u"ConsumSiOferta"_s, FormarePret = u"FormarePret"_s,
              FormatExportConsum = u"FormatExportConsum"_s, FiltruZoneOf = u"FiltruZoneOf"_s;
const QString CheieCuloareTermopan = u"cbxDeseneazaCuloareTermopan"_s, CheieSeparator = u"edtSeparCodCodCul"_s,
              CheiePrecizie = u"sedtPrecizieExpConsum"_s, CheieHarti = u"edtCheieGoogleAPI_DistLivKm"_s,
              CheieZone = u"Zone"_s, CheiAsistent = u"cbxAIAssistant"_s;
const QString FrazaHarti = u"CheieHarti"_s;
constexpr int PrecizieExportImplicita = 3;

// An extra variable of the price formation.
struct TVariabilaPret {
    bool TValoriSetari::*Activa;
    QString TValoriSetari::*Cod;
    QString TValoriSetari::*Denumire;
    int ValoareDeProba = 1;
};
using S = TValoriSetari;
constexpr TVariabilaPret VariabilePret[] = {
    {&S::FormarePret_cbxVarSFixFer, &S::FormarePret_edtCodVarSFixFer, &S::FormarePret_edtDenVarSFixFer},
    {&S::FormarePret_cbxVarSFixUsa, &S::FormarePret_edtCodVarSFixUsa, &S::FormarePret_edtDenVarSFixUsa},
    {&S::FormarePret_cbxVarSFixUsaB, &S::FormarePret_edtCodVarSFixUsaB, &S::FormarePret_edtDenVarSFixUsaB},
    {&S::FormarePret_cbxVarSCcvFer, &S::FormarePret_edtCodVarSCcvFer, &S::FormarePret_edtDenVarSCcvFer},
    {&S::FormarePret_cbxVarSCcvUsa, &S::FormarePret_edtCodVarSCcvUsa, &S::FormarePret_edtDenVarSCcvUsa},
    {&S::FormarePret_cbxVarSCcvUsaB, &S::FormarePret_edtCodVarSCcvUsaB, &S::FormarePret_edtDenVarSCcvUsaB},
    {&S::FormarePret_cbxVarDimMax, &S::FormarePret_edtCodVarDimMax, &S::FormarePret_edtDenVarDimMax},
    {&S::FormarePret_cbxVarFormaNereg, &S::FormarePret_edtCodVarFormaNereg, &S::FormarePret_edtDenVarFormaNereg, 0},
    {&S::FormarePret_cbxVarNrBuc, &S::FormarePret_edtCodVarNrBuc, &S::FormarePret_edtDenVarNrBuc},
    {&S::FormarePret_cbxVarNrBucFerUsi, &S::FormarePret_edtCodVarNrBucFerUsi, &S::FormarePret_edtDenVarNrBucFerUsi},
    {&S::FormarePret_cbxVarSupBruta, &S::FormarePret_edtCodVarSupBruta, &S::FormarePret_edtDenVarSupBruta},
    {&S::FormarePret_cbxVarSupNeta, &S::FormarePret_edtCodVarSupNeta, &S::FormarePret_edtDenVarSupNeta},
    {&S::FormarePret_cbxVarSupBrutaPozBaza, &S::FormarePret_edtCodVarSupBrutaPozBaza,
     &S::FormarePret_edtDenVarSupBrutaPozBaza},
    {&S::FormarePret_cbxVarSupBrutaPanou, &S::FormarePret_edtCodVarSupBrutaPanou,
     &S::FormarePret_edtDenVarSupBrutaPanou},
    {&S::FormarePret_cbxVarDistLivKm, &S::FormarePret_edtCodVarDistLivKm, &S::FormarePret_edtDenVarDistLivKm},
};

QString CitesteCheiaHartilor(const TSetariDateCDS& setari) {
    const QString stocata = setari.ReadValStr(FormarePret, CheieHarti);
    if (stocata.isEmpty()) return {};
    return DescifreazaSecretul(FrazaHarti, [&](const QString& fraza) { return TextUTF16DinHexXOR(stocata, fraza); });
}

void ScrieCheiaHartilor(TSetariDateCDS& setari, const QString& cheie) {
    if (cheie == CitesteCheiaHartilor(setari)) return;
    setari.WriteValStr(FormarePret, CheieHarti, XORTextUTF16InHex(cheie, FrazaInstalare(FrazaHarti)));
}

// What the catalogue stores in another form than that of the field.
struct TAltaValoare {
    QString Sectiune, Cheie;
    QVariant Valoare;
};
std::vector<TAltaValoare> AlteValoriAleCatalogului(const TValoriSetari& valori, const QString& zone) {
    return {
        {SetariDiverse, u"AfiseazaDenFirma"_s, valori.SetariDiverse_AfiseazaDenFirma},
        {ConsumSiOferta, CheieSeparator, valori.ConsumSiOferta_edtSeparCodCodCul},
        {SetariDiverse, CheieCuloareTermopan, valori.SetariDiverse_cbxDeseneazaCuloareTermopan},
        {FormarePret, CheieHarti, valori.FormarePret_edtCheieGoogleAPI_DistLivKm},
        {FormatExportConsum, CheiePrecizie, QString::number(valori.FormatExportConsum_sedtPrecizieExpConsum)},
        {FiltruZoneOf, CheieZone, zone},
        {u"Administrator"_s, CheiAsistent, // several keys, in the store that the first tells
         QVariantList{valori.Administrator_cbxAIAssistantInBD, valori.Administrator_cbxAIAssistantService,
                      valori.Administrator_cbxAIAssistantKey, valori.Administrator_cbxAIAssistantModel}},
    };
}

} // namespace

TSetariNV::TSetariNV(TNVEngine* NVEngine)
    : TSetariNVBaza(NVEngine, NVEngine->VarNV()), FCitite(std::make_unique<TValoriCitite>()) {
    for (TStringList* lista :
         {&MediuDeLucru_mmImparteCom_AccGr_ListaGrLegateDeFer, &MediuDeLucru_mmImparteCom_TipFereastra_Grupe}) {
        lista->SetCaseSensitive(true);
        lista->SetUseLocale(false);
    }
    PuneValorileImplicite(*this, CheiCatalog());
    PuneValorileImplicite(*this, CheiDateLoc());
    CitesteSetariLocale();
    CitesteSetariINI();
    PotrivesteTelemetrul();
}

TSetariNV::~TSetariNV() {
    FFiltruZoneOfertare = FiltruZoneOfertareDupaZone(FZoneOfertareUser);
    PredaFiltrulZonelor();
}

TSetariDateCDS& TSetariNV::SetariCatalog() const {
    NV_CHECK(FVarNV->SetariDate);
    return *FVarNV->SetariDate;
}

TSetariDateCDS& TSetariNV::SetariLocale() const {
    NV_CHECK(FVarNV->SetariLocale);
    return *FVarNV->SetariLocale;
}

TSetariDateCDS& TSetariNV::SetariDateLoc() const {
    NV_CHECK(FNVEng->DateLoc() && FNVEng->DateLoc()->FSetariDateLoc);
    return *FNVEng->DateLoc()->FSetariDateLoc;
}

QString TSetariNV::NumeContainer() const {
    return FVarNV->FccDateCache ? FVarNV->FccDateCache->NumeContainer() : QString();
}

void TSetariNV::CitesteToateSetarile() {
    CitesteSetariINI();
    CitesteSetariDate();
    CitesteSetariDateLoc();
    CitesteSetariLocale();
}

void TSetariNV::SalveazaToateSetarile() {
    SalveazaSetariINI();
    SalveazaSetariDate();
    SalveazaSetariDateLoc();
    SalveazaSetariLocale();
}

// ---- The catalogue's settings ----------------------------------------------------------------------------------------

void TSetariNV::CitesteSetariDate() {
    const TSetariDateCDS& setari = SetariCatalog();
    CitesteCheile(*this, CheiCatalog(), setari);
    CitesteSetariAsistentAI();
    ConvertesteSchimbareaCuloriiAccesoriilor();

    // What older catalogues and workstations hold in other keys or forms.
    if (FormarePret_edtCodVarSupNeta == u"SupBruta"_s) FormarePret_edtCodVarSupNeta = u"SupNeta"_s;
    const bool cuPunct = setari.ReadValBool(ConsumSiOferta, u"AdaugaPunctLaCod"_s);
    ConsumSiOferta_edtSeparCodCodCul = setari.ReadValStr(ConsumSiOferta, CheieSeparator, cuPunct ? u"."_s : QString());
    if (MediuDeLucru_TipVedereIntExt == wsGlobalSettings) {
        const bool dinInterior = setari.ReadValBool(u"MediuDeLucru"_s, u"cbxVedereDinInterior"_s, true);
        MediuDeLucru_TipVedereIntExt = dinInterior ? wsFromInside : wsFromOutside;
    }
    SetariDiverse_cbxDeseneazaCuloareTermopan = setari.ReadValBool(
        SetariDiverse, CheieCuloareTermopan, SetariLocale().ReadValBool(SetariDiverse, CheieCuloareTermopan, true));

    FormarePret_edtCheieGoogleAPI_DistLivKm = CitesteCheiaHartilor(setari);
    const int precizie = TextInIntreg(setari.ReadValStr(FormatExportConsum, CheiePrecizie)).value_or(0);
    FormatExportConsum_sedtPrecizieExpConsum = precizie < 1 ? PrecizieExportImplicita : precizie;

    SetZoneOfertare(setari.ReadValStr(FiltruZoneOf, CheieZone));
    RetineSetarileCatalogului();
    PredaValorileCatalogului();
    FVarNV->Tip_NumeFisPersonalizat = MediuDeLucru_FormatNumeFisPersonalizat;
    if (ConsumSiOferta_cbxFolosesteCursValutarCurentLaCalcConsum && CatalogulEsteInLei())
        PreiaCursurileInCatalog(false);
}

// One switch for all accessories has become a column of their table.
void TSetariNV::ConvertesteSchimbareaCuloriiAccesoriilor() {
    const QString cheie = u"cbxSchimbaAutomatSiCuloareAcc"_s;
    if (!SetariCatalog().ReadValBool(SetariDiverse, cheie)) return;
    TKSClientDataSet accesorii;
    FVarNV->FccDateCache->OpenTable(accesorii, u"Accesorii.cds"_s, true);
    TField* schimba = accesorii.Active() ? accesorii.FindField(u"SchimbAutoCuloare"_s) : nullptr;
    if (!schimba) return;
    accesorii.SetLogChanges(false);
    for (accesorii.First(); !accesorii.Eof(); accesorii.Next()) {
        accesorii.Edit();
        schimba->SetAsString(u"X"_s);
        accesorii.Post();
    }
    FVarNV->FccDateCache->SaveTable(accesorii);
    SetariCatalog().DeleteVal(SetariDiverse, cheie);
    SetariCatalog().SalveazaSetari();
}

void TSetariNV::SalveazaSetariDate() {
    TSetariDateCDS& setari = SetariCatalog();
    ScrieCheile(*this, CheiCatalog(), setari, *FCitite, &setari);
    for (const auto& [sectiune, cheie, valoare] : AlteValoriAleCatalogului(*this, FZoneOfertare)) {
        if (!FCitite->Schimbata(&setari, sectiune, cheie, valoare)) continue;
        if (cheie == CheiAsistent)
            SalveazaSetariAsistentAI();
        else if (cheie == CheieHarti)
            ScrieCheiaHartilor(setari, valoare.toString());
        else if (valoare.typeId() == QMetaType::Bool)
            setari.WriteValBool(sectiune, cheie, valoare.toBool());
        else
            setari.WriteValStr(sectiune, cheie, valoare.toString());
    }
    PredaValorileCatalogului();
    setari.SalveazaSetari();
    RetineSetarileCatalogului();
}

void TSetariNV::RetineSetarileCatalogului() {
    const TSetariDateCDS& setari = SetariCatalog();
    FCitite->Retine(&setari, *this, CheiCatalog());
    for (const auto& [sectiune, cheie, valoare] : AlteValoriAleCatalogului(*this, FZoneOfertare))
        FCitite->Retine(&setari, sectiune, cheie, valoare);
}

void TSetariNV::PredaValorileCatalogului() {
    NV_CHECK(FNVEng->SchimbSerie() && FNVEng->VarDefO() && FNVEng->Legaturi() && FNVEng->DefRapoarte());
    FNVEng->SchimbSerie()->FPermiteSchimbareDupaModel = SetariDiverse_cbxPermiteSchimbareSerieDupaModel;
    TVCLCanvasEml::FLibDrawTypeDefault = SetariDiverse_UseImage32 ? ldtImage32 : ldtGdi;
    // The setting holds the decimals: 9189 is 0.9189, 5 is 0.5.
    FNVEng->VarDefO()->CoefCurbura =
        TextInFloatCuFormat(u"0."_s + QString::number(MediuDeLucru_CoeficientCurbura), FormatInvariant());
    FNVEng->VarDefO()->swDesenCuloareTermopan = SetariDiverse_cbxDeseneazaCuloareTermopan;
    FNVEng->DefRapoarte()->swDesenInSistemImperial = MediuDeLucru_cbxAfisareInSistemImperial;
    FNVEng->DefRapoarte()->swDesenDeschideriVarfSpreBalama = MediuDeLucru_cbxDesenDeschideriVarfSpreBalama;
    const int format = MediuDeLucru_FormatNumeSalvare;
    FVarNV->Tip_NumeFisierSalvat = format >= 2 && format <= 10 ? format : 1;
    FNVEng->Legaturi()->CostOraMunca = ConsumSiOferta_OraMunca;
    FNVEng->Legaturi()->ValutaOraMunca = ConsumSiOferta_ValutaOraMunca;
    for (TSelectieCuloriBaza* model : {FSelCulBaza, FSelCulPlcBaza})
        if (model) model->TipSortareCulori = MediuDeLucru_TipSortareCulori;
}

// ---- Derived values --------------------------------------------------------------------------------------------------

TTipCalculSprosuri TSetariNV::TipCalculSprosuriGeneral() const {
    if (SprosuriInterioareLaML) return TTipCalculSprosuri::LaML;
    return SprosuriInterioareLaCamp ? TTipCalculSprosuri::LaCamp : TTipCalculSprosuri::Materiale;
}

TShowGlassNames TSetariNV::SetariDiverse_cbxAfiseazaToateGeamurile_TShowGlassNames() const {
    return SetariDiverse_cbxAfiseazaToateGeamurile ? TShowGlassNames::True : TShowGlassNames::False;
}

bool TSetariNV::SeLucreazaCuOferteDinFisier() const {
    return MediuDeLucru_SeLucreazaDoarCuFisiereDeOf && FVarNV->sDateLocalePeServerX == u"SQLite"_s;
}

QString TSetariNV::CreazaListaVariabileSuplimentareCalculatePtTEST() const {
    QString text;
    const auto adauga = [&](const QString& cod, const QString& denumire, double valoare) {
        text += u"%1 \"%2\" = %3\r\n"_s.arg(cod, denumire, FloatInText(valoare));
    };
    for (const TVariabilaPret& variabila : VariabilePret)
        if (this->*variabila.Activa) adauga(this->*variabila.Cod, this->*variabila.Denumire, variabila.ValoareDeProba);

    TKSClientDataSet globale;
    FVarNV->FccDateCache->OpenTable(globale, u"ValoriGlobale.cds"_s);
    const TField &cod = globale.FieldByName(u"Cod"_s), &denumire = globale.FieldByName(u"Denumire"_s),
                 &valoare = globale.FieldByName(u"Valoare"_s);
    for (globale.First(); !globale.Eof(); globale.Next())
        adauga(cod.AsString(), denumire.AsString(), valoare.AsFloat());

    adauga(u"NV_Adaus"_s, u"Adaus oferta"_s, 0);
    adauga(u"NV_Rabat"_s, u"Rabat oferta"_s, 0);
    adauga(u"NV_Rabat2"_s, u"Rabat 2 oferta"_s, 0);
    return text + u"|\r\n"_s;
}

// ---- Offer zones -----------------------------------------------------------------------------------------------------

QString TSetariNV::ZoneOfertare() const { return FZoneOfertareUser.isEmpty() ? FZoneOfertare : FZoneOfertareUser; }

void TSetariNV::SetZoneOfertare(const QString& zone) {
    FZoneOfertare = zone;
    FFiltruZoneOfertare = FiltruZoneOfertareDupaZone(ZoneOfertare());
    PredaFiltrulZonelor();
    if (FNVEng->swNVEngineSeInchide()) return;
    NV_CHECK(FVarNV->FccDateCache);
    FNVEng->StrLists()->RefaceToateListele(*FVarNV->FccDateCache, FFiltruZoneOfertare,
                                           [this](const QString& aleRandului) { return ZoneOfertareOK(aleRandului); });
}

void TSetariNV::SetZoneOfertareUser(const QString& zone) {
    FZoneOfertareUser = zone;
    SetZoneOfertare(QString(FZoneOfertare)); // the catalogue's stay, for users who have none
}

void TSetariNV::PredaFiltrulZonelor() {
    for (TSelectieCuloriBaza* model : {FSelCulBaza, FSelCulPlcBaza})
        if (model) model->SetLOCAL_FiltruZoneOfertare(FFiltruZoneOfertare);
    if (FSelSistemBaza) FSelSistemBaza->LOCAL_FiltruZoneOfertare = FFiltruZoneOfertare;
    if (FSelTermBaza) FSelTermBaza->LOCAL_FiltruZoneOfertare = FFiltruZoneOfertare;
}

QString TSetariNV::FiltruZoneOfertareDupaZone(const QString& AZoneOf) {
    if (AZoneOf.isEmpty()) return {};
    QString filtru = u"ZoneOf IS NULL OR ZoneOf=''"_s;
    for (const QChar zona : AZoneOf) filtru += u" OR ZoneOf LIKE "_s + TextInFiltru(u"%"_s + zona + u'%');
    return filtru;
}

bool TSetariNV::ZoneOfertareOK(const QString& ZoneOf) const { return ZoneOfertareOKDupaBaza(ZoneOfertare(), ZoneOf); }

bool TSetariNV::ZoneOfertareOKDupaBaza(const QString& ZoneOfBaza, const QString& ZoneOf) {
    return ZoneComune(ZoneOfBaza, ZoneOf);
}

// ---- Selection models ------------------------------------------------------------------------------------------------

void TSetariNV::PregatesteSelectiaCulorilor(TSelectieCuloriBaza* model) {
    if (!model) return;
    const TNVTrsStringsV2& texte = *FNVEng->RS();
    model->SeteazaDateCache(FVarNV->FccDateCache.get());
    model->TipSortareCulori = MediuDeLucru_TipSortareCulori;
    model->LOCAL_rsInterior = texte.rsInterior;
    model->LOCAL_rsExterior = texte.rsExterior;
    model->LOCAL_rsFalt = texte.rsFalt;
    model->LOCAL_rsBaza = texte.rsBaza;
    model->SetLOCAL_FiltruZoneOfertare(FFiltruZoneOfertare);
}

namespace {
// The models of series and of glass units, which have these members without a common base.
template <class TModel>
void PregatesteSelectia(TModel* model, const TNVEngine& engine, const QString& filtruZone) {
    if (!model) return;
    model->SeteazaDateCache(engine.VarNV()->FccDateCache.get());
    model->Reseteaza();
    model->LOCAL_rsToate = engine.RS()->rsToate.toUpper();
    model->LOCAL_rsFara = engine.RS()->rsFara.toUpper();
    model->LOCAL_FiltruZoneOfertare = filtruZone;
}
} // namespace

void TSetariNV::SetSelCulBaza(TSelectieCuloriBaza* model) {
    FSelCulBaza = model;
    PregatesteSelectiaCulorilor(model);
}

void TSetariNV::SetSelCulPlcBaza(TSelectieCuloriBaza* model) {
    FSelCulPlcBaza = model;
    PregatesteSelectiaCulorilor(model);
}

void TSetariNV::SetSelSistemBaza(TSelectieSistemBaza* model) {
    FSelSistemBaza = model;
    PregatesteSelectia(model, *FNVEng, FFiltruZoneOfertare);
}

void TSetariNV::SetSelTermBaza(TSelectieTermopanBaza* model) {
    FSelTermBaza = model;
    PregatesteSelectia(model, *FNVEng, FFiltruZoneOfertare);
}

void TSetariNV::SeteazaDateCache(TFolderCache* ADateCache) {
    for (TSelectieCuloriBaza* model : {FSelCulBaza, FSelCulPlcBaza})
        if (model) model->SeteazaDateCache(ADateCache);
    if (FSelSistemBaza) FSelSistemBaza->SeteazaDateCache(ADateCache);
    if (FSelTermBaza) FSelTermBaza->SeteazaDateCache(ADateCache);
}
