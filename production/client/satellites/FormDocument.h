// The documents of the element found: ten page buttons beside the picture of one of them.
#pragma once

#include "production/client/satellites/Satelit.h"

class QButtonGroup;
class TFormPreviewImg;

class TFormDocument : public TFormSatelit {
public:
    explicit TFormDocument(const TLegaturiSateliti& legaturi);

    void CitesteSetari(const TRegistru& registru) override;
    void ScrieSetari(TRegistru& registru) const override;

    void ElementGasit() override; // shows document 1
    void Reseteaza() override;
    void ArataDocument(int nr) override;     // presses its page button; nothing above 10
    void TiparesteDocument(int nr) override; // any number; a missing document prints nothing
    void PgUp() override;
    void PgDown() override;

private:
    void Afiseaza(int nr);

    QButtonGroup* FButoane;
    TFormPreviewImg* FPreview;
};
