// The drawing of a window's hardware from the sets of its sashes.
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

void TFereastraUsa::DeseneazaFeroneriaDinSet(TVCLCanvasEml&, int, bool, double, double, double, double) {
    NotBuiltYet();
}
