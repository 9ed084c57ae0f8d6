// Draws an irregular shape, side by side.
#include "design/model/shape/FormaNereg.h"
#include "platform/base/Check.h"

void TFormaNereg::Deseneaza(TVCLCanvasEml&, bool, bool, bool, bool, bool, int, int, double, double, TOchi*, TColor,
                            TColor) {
    NotBuiltYet();
}
