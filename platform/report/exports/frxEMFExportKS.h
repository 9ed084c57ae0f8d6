// Prepared pages as enhanced metafiles.
#pragma once

#include "platform/report/exports/frxCustomImageExportKS.h"

// Supplies a size limit and an encoding of its own, leaving paging, cropping and file names to the
// base class.
class TfrxEMFExportKS : public TfrxCustomImageExportKS {
public:
    TfrxEMFExportKS();
    static QString GetDescription();
    bool FollowsSilentMode() const override { return false; }

protected:
    QSize SizeLimit() const override;
    QByteArray Encode() override;
};
