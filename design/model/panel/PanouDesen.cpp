// The drawing of a panel.
#include "design/model/panel/Panou.h"

#include "design/definitions/NVOrder.h"
#include "platform/base/Check.h"

void TPanou::DeseneazaPanou(TVCLCanvasEml&, const TParametriDesenPanou&) { NotBuiltYet(); }

// Needs a parent that passes EsteComandaSauComandaEx; after that, either these parts not being
// included in the order or hidden members is enough.
bool TPanou::DesenareTransparentaPrLegAdausTocAcc() const {
    const TCustomComandaCFU* comanda = ParinteCustomComanda();
    return comanda && comanda->EsteComandaSauComandaEx() &&
           (!InclusInComandaPrLegAdausTocAcc() || comanda->FAscundeFerUsi);
}
