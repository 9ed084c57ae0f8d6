// What happens when a user function calls NV_AddItem or NV_AddCutItem. That depends on why the function runs: for the
// consumption, for the cutting list, or for the list of a profile's steels. All answer 0.
#pragma once

#include "design/bom/scripts/ScriptFunctii.h"

#include <optional>

class TBazaDateCDS;
class TKSClientDataSet;
class TLegaturi;
struct TProfilLung;

// For the consumption.
double AdaugaArticolDinScript(TLegaturi& L, const TConsumDinScript& Cerere);
double AdaugaArticolTaiatDinScript(TLegaturi& L, const TPiesaDinScript& Piesa);
// These append to the link engine's FPieseDinScript: a piece to cut, a steel.
double AdaugaProfilDebitareDinScript(TLegaturi& L, const TPiesaDinScript& Piesa);
double AdaugaOtelDinScript(TLegaturi& L, const TPiesaDinScript& Piesa);

// Gives a piece the place on its profile that a ">POS(…)" marker describes.
void PozitioneazaPiesa(const TLegaturi& L, TProfilLung& Piesa, const QString& Marcaj);

struct TTabeleSursa {
    TKSClientDataSet *Articole, *Preturi;
    TKSClientDataSet* Culori; // null but for profiles
};
// The catalogue's tables that a script or "UseTable" means by a number; nothing for an unknown one.
std::optional<TTabeleSursa> TabeleSursa(TBazaDateCDS& Catalog, TTipTabelScriptFunctii Tip);
