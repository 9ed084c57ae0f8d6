// Starts one engine, hands it its modules, and watches its container's archive.
#include "production/exporter/service/MotorContainer.h"

#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Cai.h"
#include "platform/service/Service.h"

#include <QDir>

TMotorContainer::TMotorContainer(const QString& container) {
    const TCaiNilvo cai = DeterminaCaiNV(u"Date "_s + container);
    // The documents declare their language as Romanian.
    FTrsEng = std::make_unique<TNVTrsEngineV2>(QString(), u"Romana"_s, cai.sRootPath, cai.sDatePath, container);
    FNVEng = std::make_unique<TNVEngine>(*FTrsEng, nullptr, nullptr, cai, true, true);
    FNVEng->ServiceTerminated = ServiceTerminated;
    FDateBD = ArhivaDinFolder();
}

// The production module goes first, as it may still call this object and the engine.
TMotorContainer::~TMotorContainer() { FNVEng->SetDateNVTalvik(nullptr); }

void TMotorContainer::Conecteaza() {
    FNVEng->SetDateLoc(std::make_unique<TDateLoc>());
    FNVEng->DateLoc()->Conecteaza(*FNVEng);
    const QString ini = FNVEng->VarNV()->sRootPath + u"Local.INI: "_s;
    // An engine that has fallen back to its local file would stay there, and export nothing, after the server is back.
    if (!DateLocale().Connected() || FNVEng->Log.contains(RS().rsProgramulVaPorniCuDateleLocaleLocal))
        throw EDoNotSendException(ini + FNVEng->Log.join(u' '));
    if (DateLocale().Kind() == svSQLite) // also in place of a type that is unknown
        throw EDoNotSendException(ini + u"ServerType names no database server"_s);
    ReconecteazaOSinguraData();

    FNVEng->SetDateList(std::make_unique<TDateList>());
    FNVEng->DateList()->InitializariLaCreare(*FNVEng);

    TVariabile_NV& variabile = *FNVEng->VarNV();
    variabile.sDateTalvikPeServerX = variabile.sDateLocalePeServerX;
    auto productie = std::make_unique<TDateNVTalvik>(static_cast<IGazdaDateNVTalvik&>(*this));
    FProductie = productie.get();
    FNVEng->SetDateNVTalvik(std::move(productie));
    variabile.sUserName = u"NVServiceExportERP"_s;
}

// A dropped session is opened again at once. A server that stays away ends the cycle, which the log then tells.
void TMotorContainer::ReconecteazaOSinguraData() {
    DateLocale().AfterConnect = [this] { FPoateReconecta = true; };
    DateLocale().OnConnectionLost = [this](const ESqlError&) {
        return std::exchange(FPoateReconecta, false) ? rmReconnectExecute : rmRaise;
    };
}

bool TMotorContainer::ArhivaDeschisa() const {
    const auto& cache = FNVEng->VarNV()->FccDateCache;
    return cache && cache->ArhivaNV_Active();
}

// Returns the archive that an engine would open now; an empty record when there is none.
TDateBD TMotorContainer::ArhivaDinFolder() const {
    const QString folder = FNVEng->VarNV()->sDatePath, nume = NumeFisierBazaDateCurenta(folder);
    const QFileInfo fisier(CalePeDisc(folder + nume));
    return fisier.isFile() ? TDateBD{fisier.absoluteFilePath(), fisier.lastModified()} : TDateBD();
}

bool TMotorContainer::ArhivaSchimbata() const {
    const TDateBD acum = ArhivaDinFolder();
    return !acum.NameOfDB.isEmpty() && acum != FDateBD;
}

TSqlConnection& TMotorContainer::DateLocale() { return FNVEng->DateLoc()->ucDL; }
TSetariDateCDS& TMotorContainer::SetariDateLoc() { return *FNVEng->DateLoc()->FSetariDateLoc; }
const TNVTrsStringsV2& TMotorContainer::RS() { return *FNVEng->RS(); }
QString TMotorContainer::MySQLDefaultEngine() { return FNVEng->DateLoc()->FMySQLDefaultEngine; }
bool TMotorContainer::MySQLEngineChanged() { return FNVEng->DateLoc()->FMySQLEngineChanged; }
void TMotorContainer::ActualizeazaMySQLTableEngine(const QStringList& tabele) {
    FNVEng->DateLoc()->ActualizeazaMySQLTableEngine(tabele);
}
void TMotorContainer::ShowMessage(const QString& text) { FNVEng->ShowMessage(text); }
void TMotorContainer::ShowMessageActualizare(const QString& text) { FNVEng->ShowMessageActualizare(text); }
void TMotorContainer::RaporteazaProgres(const QString& text) { ::RaporteazaProgres(text); }
void TMotorContainer::InchideFortat() { FNVEng->SetSwNVEngineSeInchideFortat(true); }
