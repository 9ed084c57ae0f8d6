// Neighbours and angles of a side, as scripts name them.
#include "design/definitions/model/CustomClase.h"

TNVSide* TNVSide::LeftSide() { return LSt(); }
TNVSide* TNVSide::RightSide() { return LDr(); }

double TNVSide::Angle() { return UnghiCuLatSt(); }

double TNVSide::Angle2() {
    TNVSide* urmatoarea = LDr();
    return urmatoarea ? urmatoarea->UnghiCuLatSt() : 0;
}
