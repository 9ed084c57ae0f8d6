// A control of a dialog page, as data. Class().Name tells which: "TfrxLabelControl", "TfrxEditControl" and so on.
#pragma once

#include "platform/report/objects/frxFramed.h"

class TfrxDialogControl : public TfrxFramed {
public:
    explicit TfrxDialogControl(const TfrxClass& row) : FClass(&row) {}
    static const TfrxClass& StaticClass();
    static const std::vector<TfrxClass>& Kinds(); // all but the image control
    const TfrxClass& Class() const override { return *FClass; }

    QString Caption, Text;
    QString Items; // lines
    int ItemIndex = -1, ModalResult = 0;
    double Date = 0; // days, as TDateTime counts them
    bool Checked = false, Enabled = true;
    QString OnClick, OnChange;

private:
    const TfrxClass* FClass;
};
