// Why an order is read-only.
#include "design/definitions/NVOrder.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/VersiuneProgram.h"

// Keeps the read-only state of an order and its reason; an order whose FVerFisierCFU is above the
// program version is read-only regardless of the flag.
TNVOrder::TNVOrder() : FVerFisierCFU(VersiuneProgram()) {}
TNVOrder::~TNVOrder() = default;

bool TNVOrder::IsReadOnly() const { return FIsReadOnly || VersiuneProgram().LowerThan(FVerFisierCFU); }

void TNVOrder::SetIsReadOnly(bool v) {
    FIsReadOnly = v;
    if (!v) FMotivReadOnly = mroNu;
}

void TNVOrder::MarcheazaReadOnly(TMotivReadOnly m) {
    FIsReadOnly = true;
    // The first reason stays.
    if (FMotivReadOnly == mroNu) FMotivReadOnly = m == mroNu ? mroNespecificat : m;
}
