// Prepared pages as PNG pictures.
#pragma once

#include "platform/report/exports/frxCustomImageExportKS.h"

class TfrxPNGExportKS : public TfrxCustomImageExportKS {
public:
    TfrxPNGExportKS();
    static QString GetDescription();

protected:
    QByteArray Encode() override;
};
