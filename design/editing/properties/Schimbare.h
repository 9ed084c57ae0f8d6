// What surrounds every change that a property object makes.
#pragma once

#include "design/orders/ComandaCFU.h"

#include <functional>

class TProprietati;

// Chooses the optional hardware of an opening. Returns false when its set refuses them, which leaves it as it was.
bool PuneOptionalele(TOchi& ochi, const QString& alegeri, const std::function<void(TOchi&)>& inainte = {});

// While it lives the frame's message scope is open, titled with the element's name, and the positions that the change replaces
// stay alive.
class TSchimbare {
public:
    TSchimbare(TProprietati& cadru, const TObjComanda& obj);
    TSchimbare(TProprietati& cadru, TComandaCFU& comanda);
    ~TSchimbare();

private:
    TProprietati& FCadru;
    const TPastreazaPozitiile FPastreaza;
};
