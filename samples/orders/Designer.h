// Orders and windows for the sample plant and for tests, made as a designer makes them: through the editors, on the real engine and
// the sample plant's catalogue. Sizes are mm. Whatever cannot be made throws with the editor's reason.
#pragma once

#include "design/definitions/Enumerari.h"
#include "platform/base/Exception.h"

#include <QString>
#include <memory>

class TComandaCFU;
class TFereastraUsa;
class TNVEngine;
class TOchi;
class TPanou;

NV_EXCEPTION(EDesignRefused, Exception);

// An empty offer with the defaults of the sub-series: its colour (Alb), glass unit, installation and markups.
std::unique_ptr<TComandaCFU> NewOrder(TNVEngine& engine, const QString& serie = u"Sigma 60"_s,
                                      const QString& subSerie = u"Standard"_s);

// ---- Whole positions, added at the end of the order, which owns them. Codes are those of Sigma 60. ----

// Frame T60 with one glass unit.
TFereastraUsa& AddFixedWindow(TComandaCFU& order, double width = 1000, double height = 1400, int pieces = 1);
// False mullion V60 in the middle; left the active leaf (OBS, set OB13), right the inactive one (OD, set O13).
TFereastraUsa& AddTwoLeaves(TComandaCFU& order, double width = 1400, double height = 1400);
// The top side is an arch, which the height includes. Mullion B60 in the middle; left a sash (OBD), right fixed glass.
TFereastraUsa& AddArchedWithMullion(TComandaCFU& order, double width = 1200, double height = 1600, double arch = 300);
// Transom B60 with its axis that far below the top; fixed glass above, a sash (OBD) below.
TFereastraUsa& AddTransomOverSash(TComandaCFU& order, double width = 1200, double height = 1400, double transom = 400);
// Two windows of that size with an upright connecting profile I60 between them: left a sash (OBS), right fixed glass.
TPanou& AddPanelOfTwo(TComandaCFU& order, double width = 900, double height = 1200);
// Frame T60, threshold P60, sash U60 (OD, set US65).
TFereastraUsa& AddDoor(TComandaCFU& order, double width = 1000, double height = 2100);

// ---- Single steps ----

TFereastraUsa& AddArchedWindow(TComandaCFU& order, double width, double height, double arch); // fixed glass
// Returns the opening with glass at that point, measured from the window's top left corner.
TOchi& OpeningAt(TFereastraUsa& window, double x, double y);
// Divides the opening at that point in two by an upright or a lying bar. "at": from the opening's left or top edge to the
// bar's axis; 0: in the middle.
void Divide(TFereastraUsa& window, double x, double y, bool upright, double at = 0,
            TTipPrImplicitImpartire bar = TTipPrImplicitImpartire::Bandou);
// Puts a sash with the default hardware into the opening at that point. Returns the window, which may be a rebuilt one.
TFereastraUsa& PutSash(TFereastraUsa& window, double x, double y, TModDeschidere mode);
