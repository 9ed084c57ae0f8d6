// The cycles of the exporter service, and its logs.
#include "production/exporter/service/WinService.h"

#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Mesaje.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "production/exporter/service/ExportBaza.h"

#include <QFile>

namespace {
// Runs the export in two nested loops and writes two logs. ServiceExecute starts a cycle, waits 30
// seconds after it and starts the next, until the stop. Each cycle builds its own TExport, starts
// its engine and repeats the export steps every 600 seconds while the connections hold and no new
// database is seen. Leaving the inner loop destroys that TExport, so the next cycle begins with a
// fresh engine.
constexpr std::chrono::seconds PauzaIntreCicluri(30), PauzaIntreExporturi(600);
constexpr int LiniiInLogInstant = 21;
const QString SfarsitDeLinie = u"\r\n"_s;
} // namespace

TExportWndDB::TExportWndDB() { SalveazaInLog(u"ServiceCreate()"_s); }

void TExportWndDB::ServiceStart() { SalveazaInLog(u"service started"_s); }

void TExportWndDB::ServiceExecute() {
    SalveazaInLog(u"ServiceExecute() begin"_s);
    while (!Terminated()) {
        try {
            SalveazaInLog(u"ExecutaExport"_s);
            ExecutaExport();
        } catch (const std::exception& e) { // the log itself has failed
            std::fprintf(stderr, "%s\n", e.what());
        }
        // The pause stands outside the try block, so a cycle that fails at once is also followed
        // by it and cannot spin.
        Wait(PauzaIntreCicluri);
    }
    SalveazaInLog(u"ServiceExecute() end"_s);
}

void TExportWndDB::ExecutaExport() {
    SalveazaInLog(u"TExportWndDB.ExecutaExport() start"_s);
    SalveazaInLog(u"before TExportWndDB.Create(SalveazaInLog)"_s);
    try {
        TExport exportul(SalveazaInLog);
        exportul.StartNVEng(); // a failure leaves no engine, and so no connection
        ExportaCatTimpSePoate(exportul);
    } catch (const std::exception& e) {
        // Writing the log may throw here too; ServiceExecute catches that, and its loop goes on.
        SalveazaInLog(TextExceptie(&e));
        ReportCrash(e);
    }
}

void TExportWndDB::ExportaCatTimpSePoate(TExport& exportul) {
    while (exportul.ConexiuniBDSuntOK() && !Terminated() && exportul.NoNewDB()) {
        // Each step has its own try block, so a failed export does not keep the period's tables
        // from being created. The connection is tested again before each, as the first step may
        // have lost it.
        for (const auto pas : {&TExport::ExportaAutomat, &TExport::CreeazaTabelelePerioadei}) {
            try {
                if (exportul.ConexiuniBDSuntOK()) (exportul.*pas)();
            } catch (const std::exception& e) {
                SalveazaInLog(TextExceptie(&e));
            }
        }
        if (exportul.ConexiuniBDSuntOK())
            Wait(PauzaIntreExporturi);
        else
            SalveazaInLog(u"NVEng.DateLoc.ucDL.Connected = False"_s);
    }
}

void TExportWndDB::SalveazaInLog(const QString& text) {
    if (text.isEmpty()) return;
    const QString zi = FormatDateTime(u"yyyy-mm-dd"_s, TDateTime::Now());
    ScrieTextInFisier(LinieLog(text) + SfarsitDeLinie, ServiceFolder() + u"Log"_s + zi + u".log"_s, true);
    SalveazaInLogInstant(text);
}

void TExportWndDB::SalveazaInLogInstant(const QString& text) {
    if (text.isEmpty()) return;
    const QString fisier = ServiceFolder() + u"LogInstant.log"_s;
    QStringList linii;
    if (QFile vechi(fisier); vechi.open(QIODevice::ReadOnly))
        linii = ANSIInText(vechi.readAll()).split(SfarsitDeLinie, Qt::SkipEmptyParts);
    linii << LinieLog(text);
    // The new line is already in the list: 21 old lines and one new make 22, and the oldest is
    // dropped.
    if (linii.size() > LiniiInLogInstant) linii = linii.last(LiniiInLogInstant);
    ScrieTextInFisier(linii.join(SfarsitDeLinie) + SfarsitDeLinie, fisier);
}
