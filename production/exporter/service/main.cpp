// NVTalvik_ExportWndDB: the service that keeps the production tables up to date and sends queued orders, and the codes
// linked to their windows, to the production cockpit.
#include "platform/service/Service.h"
#include "production/exporter/service/ExportBaza.h"
#include "production/exporter/service/WinService.h"

int main(int argc, char** argv) {
    return RunService(argc, argv, u"Log"_s, [] {
        TExport::SetNVRootPath();
        TExportWndDB service;
        service.ServiceStart();
        service.ServiceExecute();
    });
}
