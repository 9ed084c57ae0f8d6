// The place where the data bands of another template page are printed.
#pragma once

#include "platform/report/objects/frxView.h"

class TfrxSubreport : public TfrxView {
    FRX_CLASS
    QString PageName;           // the template's "Page"
    bool PrintOnParent = false; // the result becomes part of the band, which grows

    std::unique_ptr<TfrxView> PreparedCopy() const override { return nullptr; }
};
