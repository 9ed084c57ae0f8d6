// The two picture windows: the main picture of the element found, and one of its others.
#pragma once

#include "production/client/satellites/Satelit.h"

class QButtonGroup;
class TPaintBoxImagine;

class TFormImagine1 : public TFormSatelit {
public:
    explicit TFormImagine1(const TLegaturiSateliti& legaturi);
    void ElementGasit() override;
    void Reseteaza() override;

private:
    TPaintBoxImagine* PaintBox1;
};

class TFormImagine2 : public TFormSatelit {
public:
    explicit TFormImagine2(const TLegaturiSateliti& legaturi);
    void ElementGasit() override; // shows picture 2
    void Reseteaza() override;

private:
    QButtonGroup* FButoane;
    TPaintBoxImagine* PaintBox2;
};
