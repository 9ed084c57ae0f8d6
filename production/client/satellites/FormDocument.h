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
    bool TiparesteDocument(int nr) override; // any number; raises EMesajUtilizator for a missing document
    void PgUp() override;
    void PgDown() override;

private:
    void Afiseaza(int nr);

    QButtonGroup* FButoane;
    TFormPreviewImg* FPreview;
};
