// The life of an engine: the order in which its parts are made and destroyed, the workstation's settings file, and the
// modules that its host hands over.
#include "design/engine/NVEngine.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "containers/TraducereDate.h"
#include "design/bom/Legaturi.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/bom/scripts/ScriptDebitare.h"
#include "design/bom/scripts/ScriptTermopan.h"
#include "design/calculation/consumption/CalculareAdausuriText.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/SchimbareDimensiuni.h"
#include "design/editing/changes/SchimbareInFormaNereg.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/hardware/DesenArtFeronerie.h"
#include "design/editing/hardware/DesenArtFeronerieDinSET.h"
#include "design/editing/hardware/DesenSetFeronerie.h"
#include "design/editing/hardware/DesenSetFeronerieDinSET.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/sections/SectiuneFereastra.h"
#include "design/editing/series/SchimbareSerie.h"
#include "design/engine/CFUList.h"
#include "design/engine/catalogue/FunctiiDateProd.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/reports/runner/Listare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Cai.h"
#include "platform/base/Check.h"

#include <QFile>
#include <cfenv>

namespace {

// The tables of the catalogue for consumption and cutting.
const TTabeleBazaDate TabeleConsDeb = {
    // Global ones.
    tabSeriiProfile, tabSetariSeriiProfile, tabSetariOptiPtConsum, tabManopera, tabManoperaMontaj, tabUmpluturi,
    tabTipuriUmplutura, tabScriptPretTermopan, tabSprosuriAplicateProfile, tabSprosuriAplicateCulori,
    tabSprosuriInterioareProfile, tabSprosuriInterioareCulori, tabValuta, tabCatAdausuri, tabCatListGreutate,
    tabAccesorii, tabAccesoriiCulori, tabAccesoriiComp, tabArticoleMontaj, tabArticoleFeronerie, tabFunctiiDXF,
    tabZoneOf,
    // Of the selected series.
    tabProfile, tabProfilePreturi, tabCulori, tabCuloriPlc, tabCuloriApl, tabCuloriAplExOptiPtConsum, tabListaSeturi,
    tabTipGarnituri, tabSipciSiGarnituri, tabMontaj, tabScurgere, tabImbinariColt, tabOptiuniSel, tabOptionaleFer,
    tabTransmitPrComb, tabParamPerformanta, tabRezistentaCcv};

// The orders on which every look-up in them relies.
const std::pair<TCNCClientDataSet TBazaDateCDS::*, QString> OrdiniConsDeb[] = {
    {&TBazaDateCDS::cdsAccesorii, u"Denumire"_s},
    {&TBazaDateCDS::cdsAccesoriiComp, u"Cod_Mag;CategorieCuloare"_s},
    {&TBazaDateCDS::cdsArticoleFeronerie, u"Cod_Mag"_s},
    {&TBazaDateCDS::cdsTipuriUmplutura, u"Denumire"_s},
    {&TBazaDateCDS::cdsUmpluturi, u"Cod_Mag"_s},
    {&TBazaDateCDS::cdsProfilePreturi,
     u"Cod_Mag;CategoriePretBaza;CategoriePretInt;CategoriePretExt;CategoriePretFlt"_s},
    {&TBazaDateCDS::cdsProfile, u"Cod_Mag;Varianta"_s},
    {&TBazaDateCDS::cdsTransmitPrComb, u"CodPrCcv;CodPrOchi"_s},
};

// Gives settings of older versions the columns of today. Returns whether it changed them.
bool ActualizeazaCampuriSetari(TKSClientDataSet& setari) {
    // The least width of the two key columns. A column of 50 is widened to 100, while one of 120
    // stays as it is.
    constexpr int marimeCheie = 100;
    bool schimbat = false;
    for (const QString& nume : {u"Categorie"_s, u"Denumire"_s})
        if (const TField* camp = setari.FindField(nume); camp && camp->Size() < marimeCheie)
            schimbat |= SchimbaDimensiuneCampInCDS(setari, nume, marimeCheie);
    // ValStr is converted only in the pass in which this call reports ValAnsiStr as added.
    // Settings that already have that column therefore skip the conversion on later starts.
    if (AdaugaCampInCDS(setari, u"ValAnsiStr"_s, ftMemo)) {
        SchimbaTipCampuriInCDS(setari, {u"ValStr"_s}, ftWideMemo, 0);
        schimbat = true;
    }
    return schimbat;
}

} // namespace

// Only stores what the host passed in and leaves the building of the parts to Construieste. The
// translator must be complete already, because its message catalogue and data translator are
// fetched here once and kept as pointers.
TNVEngine::TNVEngine(TNVTrsEngineV2& trsEng, IGenericGestiuneContainere* gestContainere,
                     IGenericProgressBar* progressConsDeb, const TCaiNilvo& cai, bool cuBazaDeDate, bool logMessages,
                     IGenericProgressBar* progressConsDebBaza)
    : FTrsEng(&trsEng), FRS(trsEng.TS()), FTradDate(trsEng.TradDate()), FGestContainere(gestContainere),
      FProgressConsDeb(progressConsDeb), FProgressConsDebBaza(progressConsDebBaza), FCuBazaDeDate(cuBazaDeDate),
      FLogShowMessage(logMessages) {
    // Calculations on this thread give infinities and NaN instead of trapping, whatever the host has set.
    std::fenv_t precedent;
    // Saves the current floating-point environment, clears the exception flags and turns trapping
    // off. The saved state is not put back, so the mode lasts on this thread after the constructor
    // has returned.
    std::feholdexcept(&precedent);
    // A constructor that throws gets no destructor call. The parts made so far are therefore
    // released here, in the same order as at a normal end, before the exception goes on to the
    // host.
    try {
        Construieste(cai);
    } catch (...) {
        Elibereaza();
        throw;
    }
}

TNVEngine::~TNVEngine() { Elibereaza(); }

// Builds the parts in order of dependency. Many constructors receive the engine itself and may
// reach only what stands above them here, so moving a line can hand a part a null accessor.
void TNVEngine::Construieste(const TCaiNilvo& cai) {
    FListaCFU = std::make_unique<TCFUList>();
    FVarNV = std::make_unique<TVariabile_NV>();
    FVarNV->sUserName_GrupaBazaDate = cai.sNumeContainerDate();
    PregatesteCaiSiCache(cai);

    // The library needs the open catalogue, and opening that reads passwords: a base object holds them meanwhile.
    FFunctiiNVBaza = std::make_unique<TFunctiiNVBaza>(FRS, this);
    FFunctiiDateP = std::make_unique<TFunctiiDateProd>(this, FGestContainere);
    // Comes after the paths are copied, because the setter passes the data path to the translator.
    // The name is copied into its own string first, so the argument does not depend on what the
    // translator holds while it switches.
    SetLangASCIIName(QString(FTrsEng->LangASCIIName())); // with the container's own translations
    // Without an available catalogue the table set stays null, and the rest of the engine is still
    // built.
    if (BazaDateDisponibila()) DeschideTabConsDeb();
    FStrLists = std::make_unique<TStringLists>(this, FRS);
    FUndoRedo = std::make_unique<TNVUndoRedo>(this);
    FFunctiiNV = std::make_unique<TFunctiiNV>(FRS, FVarNV.get(), FStrLists.get(), this);
    AnuleazaFunctiiNVBaza();

    FVarDefO = std::make_unique<TVariabile_DefOchiuri>(this);
    CreeazaEditorii();
    FDefRapoarte = std::make_unique<TDefinitiiRapoarte>(this, FVarNV.get());
    if (FCuBazaDeDate) FSetariNV = std::make_unique<TSetariNV>(this);
    FLegaturi = std::make_unique<TLegaturi>(*this);
    // Needs both the settings object, which an engine without a database does not have, and an
    // available catalogue. It runs only after the link rules exist.
    if (FSetariNV && BazaDateDisponibila()) FSetariNV->CitesteSetariDate();
    FCalcAdausuri = std::make_unique<TCalculareAdausuriText>(this);
    FScriptAcc = std::make_unique<TScriptAccesorii>(*this);
    FScriptTerm = std::make_unique<TScriptTermopan>(*this);
    FScriptDeb = std::make_unique<TScriptDebitare>(*this);
}

// The paths come first: the cache asks NumeContainer, which reads them from FVarNV, and the local
// settings take their root path from there too. An engine without a database stops after the paths
// and has neither cache nor local settings.
void TNVEngine::PregatesteCaiSiCache(const TCaiNilvo& cai) {
    CopiazaCai(cai);
    if (!FCuBazaDeDate) return;
    FVarNV->FccDateCache =
        std::make_unique<TFolderCache>(cai.sDatePath, FGestContainere, cai.sRootPath, NumeContainer());
    // The translator gets a plain pointer to a cache that FVarNV owns, so Elibereaza has to
    // withdraw it before FVarNV goes.
    FTrsEng->SetDateCache(FVarNV->FccDateCache.get());
    SetariLocale_Create();
}

// Fills both the whole record in Path and the separate path fields. NumeContainer reads the
// record, while other code here reads the fields, so a new path has to be set in both places.
void TNVEngine::CopiazaCai(const TCaiNilvo& cai) {
    FVarNV->Path = cai;
    FVarNV->sAppExePath = cai.sAppExePath;
    FVarNV->sRootPath = cai.sRootPath;
    FVarNV->sTempPath = cai.sTempPath;
    FVarNV->sDatePath_DBNames = cai.sDatePath_DBNames;
    FVarNV->sDatePath = cai.sDatePath;
    FVarNV->sDateFolder = cai.sDateFolder;
    FVarNV->sDateLocalePath = cai.sDateLocalePath;
    FVarNV->sConsumuriPath = cai.sConsumuriPath;
    FVarNV->sRapunsEMail_Path = cai.sRapunsEMail_Path;
    FVarNV->sFastReport_Path = cai.sFastReport_Path;
}

void TNVEngine::SetariLocale_Create() {
    const QString fisier = CalePeDisc(FVarNV->sRootPath + u"SetariLocale.cds"_s);
    // Must come before the settings object is made, so that it meets a file which is already
    // upgraded, or none when a damaged one was put aside.
    VerificaSiActualizeaza_SetariLocale(fisier);
    // The callback holds this engine. That holds good because the settings object belongs to
    // FVarNV, which the engine destroys itself.
    FVarNV->SetariLocale =
        std::make_unique<TSetariDateCDS>(fisier, true, true, [this](const QString& text) { ShowMessage(text); });
}

// A damaged file is put aside as "….defect", so that a new one can take its name. One that another program holds is
// waited for.
void TNVEngine::VerificaSiActualizeaza_SetariLocale(const QString& fisier) {
    if (!QFile::exists(fisier)) return;
    TKSClientDataSet setari;
    // Opening the file for reading tells a file that is held from one that is damaged. The
    // temporary QFile closes again at the end of the condition, so it does not hold the file
    // during the loading that follows.
    if (!QFile(fisier).open(QIODevice::ReadOnly)) {
        setari.LoadFromFileMsgPlus(fisier);
    } else if (!IncarcaCDSDinFisier(setari, fisier)) {
        const QString deoparte = fisier + u".defect"_s;
        // QFile::rename does not overwrite, so an earlier copy has to go first. Only the latest
        // damaged file is kept, for example as SetariLocale.cds.defect.
        QFile::remove(deoparte);
        QFile::rename(fisier, deoparte);
        // Leaves before the upgrade step, since nothing was loaded that could be saved under the
        // old name.
        return ShowMessage(FormateazaMesaj(FRS->rsFisierXDefectVaFiRecreat, {ExtrageNumeFisier(fisier)}));
    }
    // The file is rewritten only when a column really changed, so an up-to-date file is just read.
    if (ActualizeazaCampuriSetari(setari)) setari.SaveToFile(fisier);
}

// Needs the folder cache, which PregatesteCaiSiCache makes only for an engine with a database.
void TNVEngine::DeschideTabConsDeb() {
    FTabConsDeb = std::make_unique<TBazaDateCDS>(TabeleConsDeb, *FVarNV->FccDateCache);
    // Each entry pairs a pointer to a member table with its key columns, so a further sorted table
    // needs only a new line in OrdiniConsDeb.
    for (const auto& [tabel, ordine] : OrdiniConsDeb) ((*FTabConsDeb).*tabel).SetIndexFieldNames(ordine);
}

// Copies the state of the base object into the full library before destroying the base. From then
// on FunctiiNVBaza() returns the library, so a pointer taken from it earlier must not be kept.
void TNVEngine::AnuleazaFunctiiNVBaza() {
    FFunctiiNV->AssignBase(*FFunctiiNVBaza);
    FFunctiiNVBaza.reset();
}

void TNVEngine::CreeazaEditorii() {
    FSchimbDim = std::make_unique<TSchimbareDimensiuni>(this);
    FSchimbCul = std::make_unique<TSchimbareCuloare>(this);
    FSchimbSerie = std::make_unique<TSchimbareSerie>(this);
    FSchimbInFN = std::make_unique<TSchimbareInFormaNereg>(this);
    FProprietati = std::make_unique<TProprietati>(this);
    FDesenArtFer = std::make_unique<TDesenArtFeronerie>();
    // Takes a plain pointer to the article drawer made just above. That one must therefore be
    // created first and destroyed last.
    FDesenSetFer = std::make_unique<TDesenSetFeronerie>(FDesenArtFer.get());
    FDesenArtFerDinSET = std::make_unique<TDesenArtFeronerieDinSET>(this);
    FDesenSetFerDinSET = std::make_unique<TDesenSetFeronerieDinSET>(this);
    FSectiuneFer = std::make_unique<TSectiuneFerUsa>(this);
}

// Everything goes before what it uses. Any part may be missing.
void TNVEngine::Elibereaza() {
    // Resets its arguments from left to right, so the order in each call below is the order of
    // destruction. A part that was never made is a null pointer, on which reset does nothing.
    const auto distruge = [](auto&... parti) { (parti.reset(), ...); };
    // Set before anything is destroyed, so that parts which ask during their own destruction see
    // the engine as closing.
    FswNVEngineSeInchide = true;
    // The translator outlives the engine and would otherwise keep a pointer to a cache that goes
    // with FVarNV.
    FTrsEng->SetDateCache(nullptr);
    if (FSetariNV) FSetariNV->SeteazaDateCache(nullptr);

    distruge(FListaCFU, FUndoRedo); // orders and windows first, while the engine is whole
    // The library frees these forms while the editors and the catalogue are still there. The
    // library itself goes only three steps later.
    if (FFunctiiNV) FFunctiiNV->FormePredef_Free();
    distruge(FScriptDeb, FScriptAcc, FScriptTerm, FListare, FDefRapoarte, FCalcAdausuri, FLegaturi, FSetariNV);
    distruge(FProprietati, FDesenSetFer, FDesenArtFer, FDesenSetFerDinSET, FDesenArtFerDinSET, FSectiuneFer);
    // The base library is still present here only when construction failed before the full library
    // took over. The full library goes before the local database, to which it holds a plain
    // pointer.
    distruge(FSchimbInFN, FSchimbSerie, FSchimbCul, FSchimbDim, FVarDefO, FFunctiiNV, FFunctiiNVBaza);
    distruge(FDateNVTalvik, FDateList, FDateLoc); // the first two work on the third's connection
    // The catalogue tables were opened on the cache inside FVarNV, so they go first and FVarNV
    // last.
    distruge(FStrLists, FTabConsDeb, FFunctiiDateP, FVarNV);
    FTradDate->InchideTabelTraducereBazaDeDate();
}

// ---- The host's modules ----

void TNVEngine::SetDateLoc(std::unique_ptr<TDateLoc> dateLoc) {
    // The library receives its plain pointer before ownership moves, since dateLoc is empty
    // afterwards. This needs a fully built engine, as the library is used without a check.
    FFunctiiNV->FDateLoc = dateLoc.get();
    FDateLoc = std::move(dateLoc);
}

// Points the link rules at two tables inside the new list, or at nothing when it is null.
// Ownership moves last, so a previous list is destroyed only after the rules have let go of its
// tables.
void TNVEngine::SetDateList(std::unique_ptr<TDateList> dateList) {
    FLegaturi->FcdsCnsPart = dateList ? &dateList->cdsConsumPart : nullptr;
    FLegaturi->FcdsCnsElmPart = dateList ? &dateList->cdsConsumElmPart : nullptr;
    FLegaturi->FcdsPretPerCatPart = nullptr;
    FDateList = std::move(dateList);
}

void TNVEngine::SetDateNVTalvik(std::unique_ptr<IDateNVTalvik> dateNVTalvik) {
    FDateNVTalvik = std::move(dateNVTalvik);
}

void TNVEngine::SetListare(std::unique_ptr<TListare> listare) { FListare = std::move(listare); }

void TNVEngine::EnableThreadSafe() {
    // The runner is optional, so a host has to call SetListare before this.
    NV_CHECK(FListare);
    FListare->EnableThreadSafe();
}

// ---- State ----

TFunctiiNVBaza* TNVEngine::FunctiiNVBaza() const { return FFunctiiNVBaza ? FFunctiiNVBaza.get() : FFunctiiNV.get(); }

// Also answers during construction and destruction, when the catalogue object may not exist: the
// result is then false.
bool TNVEngine::BazaDateDisponibila() const { return FFunctiiDateP && FFunctiiDateP->swBazaDateDisponibila(); }

bool TNVEngine::BazaDeDateBlocata() const { return FFunctiiDateP && FFunctiiDateP->swBazaDeDateBlocata(); }

bool TNVEngine::ConectatLaServerSQL() const { return FDateLoc && FDateLoc->ucDL.Connected(); }

QString TNVEngine::NumeContainer() const { return FVarNV->Path.sNumeContainerDate(); }

TDateTime TNVEngine::DataCurentaServerSauLocal() const {
    // The connection is asked at every call, so the source can change from server to local clock
    // while the engine lives.
    return ConectatLaServerSQL() ? FDateLoc->DataDePeServer() : TDateTime::Now();
}

// Only true is passed on. After true and then false, this flag is cleared, but the engine still
// counts as forced to close and as closing until those flags are reset themselves.
void TNVEngine::SetSwProgramulSeInchideFortat(bool v) {
    FswProgramulSeInchideFortat = v;
    if (v) SetSwNVEngineSeInchideFortat(true);
}

void TNVEngine::SetSwNVEngineSeInchideFortat(bool v) {
    FswNVEngineSeInchideFortat = v;
    if (v) FswNVEngineSeInchide = true;
}

// Reads the data path, so FVarNV must exist. During construction there is no report runner yet and
// the second step is skipped; later the runner drops its last report file, so that it does not
// carry over into the new language.
void TNVEngine::SetLangASCIIName(const QString& limba) {
    FTrsEng->SetLangASCIIName(limba, FVarNV->sDatePath);
    if (FListare) FListare->ResetLastReportFile();
}
