// Prepared pages as JPEG pictures.
#pragma once

#include "platform/report/exports/frxCustomImageExportKS.h"

class TfrxJPEGExport : public TfrxCustomImageExportKS {
public:
    TfrxJPEGExport();

    int JPEGQuality = 100;

protected:
    QSize SizeLimit() const override { return {65500, 65500}; } // the most that the JPEG library writes
    QByteArray Encode() override;
};
