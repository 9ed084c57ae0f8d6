// The layouts of the listing tables. Report templates and order files address the fields by name, so names, order, types
// and widths are a format.
#pragma once

#include "platform/data/FieldTypes.h"

#include <span>

// Fields of one type that follow one another.
struct TCampuriMacheta {
    struct TTip {
        TFieldType Tip;
        int Marime = 0;
    } Tip;
    QStringView Nume; // separated by blanks
};
using TMacheta = std::span<const TCampuriMacheta>;

namespace Macheta {
extern const TMacheta Consum;               // an article of the bill of materials of a position
extern const TMacheta Element;              // what an element's consumption has behind those fields
extern const TMacheta AccCompOptiGeam;      // a component for the glass optimisation
extern const TMacheta AccesoriiProdus;      // an accessory of a position or of the order
extern const TMacheta ComandaAcc;           // what the order of accessories has behind those fields
extern const TMacheta ListareConsum;        // the consumption as listed
extern const TMacheta FormarePret;          // price formation
extern const TMacheta FormarePretFerUsi;    // in front of it, for windows and doors
extern const TMacheta FormarePretAcc;       // in front of it, for accessories
extern const TMacheta TabelGol;             // the table of one row
extern const TMacheta DimDebGen;            // a profile piece to cut, with its window, order and client
extern const TMacheta ListareDimDebGen;     // the detailed cutting listing
extern const TMacheta DimDebitare;          // grouped cutting dimensions
extern const TMacheta ListaDebitareProfile; // the profile cutting list
extern const TMacheta ArmaturiProfileOpti;  // reinforcements of the optimised profiles
extern const TMacheta ImaginiProfileList;   // profile pictures
extern const TMacheta ListaFerUsi;          // a window or door with its performance values
extern const TMacheta DimGeam;              // a size of glass or infill
extern const TMacheta ComandaGeam;          // the order of glass
extern const TMacheta DimFalt;              // rebate dimensions
extern const TMacheta ComandaProfile;       // the order of profiles
extern const TMacheta ComandaFeronerie;     // the order of hardware
extern const TMacheta FisaMontaj;           // the installation sheet
extern const TMacheta FisaMontaj_Imb;       // its profiles and joints
extern const TMacheta CentMontaj;           // its materials by category
extern const TMacheta OptiProfile;          // the cutting plan of the bars
extern const TMacheta DetaliiOpti;          // its totals by profile and colour
extern const TMacheta ProfileExOpti;        // pieces left out of it
extern const TMacheta EticOptiProfile;      // labels of optimised pieces
extern const TMacheta EticExOpti;           // labels of the others
extern const TMacheta ListaSuduri;          // a frame or sash to weld
extern const TMacheta Blocatori;            // locking points of a hardware set
extern const TMacheta DiagramaGreutate;     // sash sizes allowed for a weight of glass
} // namespace Macheta

TFieldDefs CampurileMachetelor(std::initializer_list<TMacheta> machete); // one after another
