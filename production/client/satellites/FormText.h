// The text of the element found.
#pragma once

#include "production/client/satellites/Satelit.h"

// Declares the satellite that fills a text box when an element is found and empties it on reset.
class QPlainTextEdit;

class TFormText : public TFormSatelit {
public:
    explicit TFormText(const TLegaturiSateliti& legaturi);
    void ElementGasit() override;
    void Reseteaza() override;

private:
    QPlainTextEdit* MemoPrelucrare;
};
