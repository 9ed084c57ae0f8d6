// Changes text 20 of the element found, for all elements of its production cycle or of its order.
#pragma once

#include "production/client/satellites/Satelit.h"

class QPlainTextEdit;

class TFormModifText20 : public TFormSatelit {
public:
    explicit TFormModifText20(const TLegaturiSateliti& legaturi);
    void ElementGasit() override;
    void Reseteaza() override;

private:
    QPlainTextEdit* MemoText;
};
