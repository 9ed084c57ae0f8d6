// The exports that a host's preview offers. They keep what the user chose; saving makes filters of its own.
#pragma once

#include "platform/report/exports/frxEMFExportKS.h"
#include "platform/report/exports/frxHTMLExport.h"
#include "platform/report/exports/frxJPEGExport.h"
#include "platform/report/exports/frxPDFExport.h"
#include "platform/report/exports/frxPNGExportKS.h"

struct TFiltreExport {
    TfrxPDFExport frxPDFExport1;
    TfrxHTMLExport frxHTMLExport1;
    TfrxJPEGExport frxJPEGExport1;
    TfrxEMFExportKS frxEMFExport1;
    TfrxPNGExportKS frxPNGExport1;
};
