// The drawings of a window.
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

// Gives the drawing methods of TFereastraUsa their bodies, each of which consists of one call to
// NotBuiltYet(). The canvas, the measurements and the flags that they are handed are left unnamed
// and are not read.
void TFereastraUsa::Deseneaza(TVCLCanvasEml&, const TParametriDesenFerUsa&) { NotBuiltYet(); }
void TFereastraUsa::DeseneazaFormaNeregUmpl(TVCLCanvasEml&, double, double, double, double, double, bool, int) {
    NotBuiltYet();
}
void TFereastraUsa::DeseneazaFormaFalt(TVCLCanvasEml&, double, double, double, double, double, int) { NotBuiltYet(); }
void TFereastraUsa::DeseneazaSprosuriUmpl(TVCLCanvasEml&, double, double, double, double, double, int, bool) {
    NotBuiltYet();
}
bool TFereastraUsa::DeseneazaFeroneria(TVCLCanvasEml&, double, double, double, double) { NotBuiltYet(); }
