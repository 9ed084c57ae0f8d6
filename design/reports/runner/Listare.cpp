// The runner's report with its links and events, and the orders on which it works.
#include "design/reports/runner/Listare.h"

#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/geometry/Geometrie.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/objects/frxNV_View.h"
#include "design/reports/runner/FiltreExport.h"
#include "design/reports/runner/ScriptRaportFaraUI.h"
#include "design/reports/script/Functions.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Check.h"
#include "platform/report/frxReport.h"
#include "platform/script/Script.h"

TListare::TListare(TNVEngine* NVEngine)
    : FNVEng(NVEngine), FVarNV(NVEngine->VarNV()), NVEng_DateLoc(NVEngine->DateLoc()) {
    NV_CHECK(FNVEng->BazaDateDisponibila() && NVEng_DateLoc && FNVEng->DateList());
    TFunctions::Inregistreaza();
    InregistreazaObiecteRaport();
    FfrxReport1 = std::make_unique<TfrxReport>();
    FfrxReport1->EngineOptions.TempDir = FVarNV->sTempPath;
    FFiltre = std::make_unique<TFiltreExport>();
    LeagaEvenimentele();
    LeagaSeturileDeDateRaport();

    TDefinitiiRapoarte& definitii = *FNVEng->DefRapoarte();
    definitii.FunctiiGeneraleNilvo_ProfilT = [rs = FNVEng->RS()](const QString& tip) { return rs->Trs_ProfilT(tip); };
    definitii.FunctiiGeneraleNilvo_Unghi90sau270 = Unghi90sau270;
    definitii.FunctiiGeneraleNilvo_Unghi0_180_360 = Unghi0sau180sau360;

    CreazaListaComenziSel = [this](bool) { CreazaListaComenziSelImplicit(); };
    FCreareTab = std::make_unique<TCreareTableleListare>(FVarNV->Mesaje.get(), FVarNV->MesajeWarn.get(), FNVEng);
    cdsSetariRapoarte_Loc.SetIndexFieldNames(u"Ordine"_s);
    IncarcaSetariRapoarte(false);
    IncarcaVisibleDoc();
}

TListare::~TListare() = default;

void TListare::LeagaEvenimentele() {
    TfrxReport& raport = *FfrxReport1;
    raport.OnGetValue = [this](const QString& nume, QVariant& valoare) {
        if (const std::optional<QString> adresa = Adresa(nume))
            valoare = *adresa;
        else if (const QVariant stiuta = Rapoarte_GetParam(nume); stiuta.isValid())
            valoare = stiuta;
    };
    raport.OnAfterScriptCompile = [this, &raport] {
        for (const QString& nume : {u"NVEngine"_s, u"NVParentReport"_s, u"KSGraphicsGlobal"_s, u"ComandaSel"_s})
            raport.Script().SetVar(nume, *Adresa(nume));
    };
    raport.OnPrintReport = raport.OnAfterPrintReport = [this, &raport] { // the second undoes the first
        const QString imprimanta = raport.PrintOptions.Printer.trimmed();
        if (imprimanta.isEmpty() || imprimanta.compare(u"Microsoft Print to PDF"_s, Qt::CaseInsensitive) == 0)
            InverseazaVisibilityExportPrint();
    };
    FFiltre->frxPDFExport1.OnBeginExport = [this] {
        FNVEng->VarDefO()->PDF_PrintOptimized = FFiltre->frxPDFExport1.PrintOptimized;
        FNVEng->VarDefO()->PDF_Transparency = FFiltre->frxPDFExport1.Transparency;
    };
}

std::optional<QString> TListare::Adresa(const QString& nume) const {
    const auto text = [](const ScriptVisible* obiect) { return QString::number(obiect ? obiect->ScriptHandle() : 0); };
    if (nume == u"NVEngine") return text(FNVEng);
    if (nume == u"NVParentReport") return text(FfrxReport1.get());
    if (nume == u"KSGraphicsGlobal") return text(FVarNV->FKSGraphicsGlobal.get());
    if (nume == u"ComandaSel") return text(ComandaSel);
    return {};
}

// A report sees the tables of its own engine only.
void TListare::LeagaSeturileDeDateRaport() {
    for (const TLegaturiRaport* legaturi : {&FNVEng->DateList()->FLegaturiRaport, &NVEng_DateLoc->FLegaturiRaport})
        for (const TLegaturaRaport& legatura : *legaturi)
            FLegaturi.push_back({legatura.Name, legatura.UserName, legatura.DataSet, legatura.OpenDataSource});
    for (TfrxDBDataset& legatura : FLegaturi) FfrxReport1->EnabledDataSets.append(&legatura);
}

void TListare::EnableThreadSafe() {
    TfrxReport& raport = *FfrxReport1;
    raport.EngineOptions.EnableThreadSafe = raport.EngineOptions.SilentMode = true;
    raport.EngineOptions.DestroyForms = raport.EngineOptions.UseGlobalDataSetList = raport.EngineOptions.UseFileCache =
        false;
    raport.PreviewOptions = {.Modal = false, .AllowEdit = false};
    raport.PrintOptions.ShowDialog = raport.ShowProgress = false;
    raport.OnRunDialog = [](TfrxDialogPage&) {};

    if (!FScriptFaraUI)
        FScriptFaraUI =
            std::make_unique<TScriptRaportFaraUI>([this](const QString& text) { FNVEng->ShowMessage(text); });
    FScriptFaraUI->Aplica(raport.Script());
}

// ---- The orders ----

void TListare::CreazaListaComenziSelImplicit() {
    ListaComenziSel = ListaComenzi;
    ComandaSel = ListaComenziSel.size() == 1 ? ListaComenziSel.front() : nullptr;
}

void TListare::GolesteListaComenzi() {
    ListaComenzi.clear();
    CreazaListaComenziSelImplicit();
}

QString TListare::CoduriUniceOfertaComenziSel() const {
    QStringList coduri;
    for (const TComandaCFU* comanda : ListaComenziSel)
        coduri.append(QString::number(comanda->DateOferta().CodUnicOferta));
    return coduri.join(u", "_s);
}

TListare::TDoarComanda::TDoarComanda(TListare& listare, TComandaCFU& comanda)
    : FListare(listare),
      FCreazaListaComenziSel(
          std::exchange(listare.CreazaListaComenziSel, [&listare](bool) { listare.CreazaListaComenziSelImplicit(); })),
      FCreazaTreeOferte(std::exchange(listare.CreazaTreeOferte, nullptr)) {
    listare.ListaComenzi = {&comanda};
    listare.CreazaListaComenziSelImplicit();
}

TListare::TDoarComanda::~TDoarComanda() {
    FListare.CreazaListaComenziSel = FCreazaListaComenziSel;
    FListare.CreazaTreeOferte = FCreazaTreeOferte;
    FListare.GolesteListaComenzi();
}

// ---- A host's window ----

void TListare::RefreshBazaDate() { FCreareTab->RefreshBazadate(); }

void TListare::FormShow() {
    RefreshBazaDate();
    IncarcaSetariRapoarte(false);
    FCreareTab->FStrmLastOpti.clear();
}

void TListare::FormHide() {
    for (TComandaCFU* comanda : ListaComenzi) {
        for (TObjComanda* pozitie : comanda->ListaObjComanda()) {
            pozitie->SetExclusLaListare(false);
            comanda->AccesoriiObj(pozitie)->SetExcluseToateLaListare(false);
        }
        comanda->FAccesorii->SetExcluseToateLaListare(false);
    }
    GolesteListaComenzi();
    FNVEng->SetariNV()->SalveazaSetariLocale();
}
