// NVTalvik_ExportWndDB: the service that keeps the production tables up to date and sends queued orders, and the codes
// linked to their windows, to the production cockpit.
//
//     NVTalvik_ExportWndDB --parola    stores the database's password, read from the standard input, and ends
#include "KSComponents/files/DPAPI.h"
#include "design/definitions/engine/CaiNilvo.h"
#include "platform/service/Service.h"
#include "production/exporter/service/ExportBaza.h"
#include "production/exporter/service/WinService.h"

#include <QTextStream>

int main(int argc, char** argv) {
    const bool doarParola = argc == 2 && std::string_view(argv[1]) == "--parola";
    return RunService(argc, argv, u"Log"_s, [doarParola] {
        TExport::SetNVRootPath();
        if (doarParola)
            return TDPAPI::EncryptStringToFile(QTextStream(stdin).readLine(), CaleRadacinaNV() + u"Local.psw"_s);
        TExportWndDB service;
        service.ServiceStart();
        service.ServiceExecute();
    });
}
