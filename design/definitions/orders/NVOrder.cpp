// Why an order is read-only.
#include "design/definitions/orders/NVOrder.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/engine/VersiuneProgram.h"

// A new order carries the program's own version, so the version test in IsReadOnly holds only once
// a newer version is stored.
TNVOrder::TNVOrder() : FVerFisierCFU(VersiuneProgram()) {}
TNVOrder::~TNVOrder() = default;

bool TNVOrder::IsReadOnly() const { return FValori.FIsReadOnly || VersiuneProgram().LowerThan(FVerFisierCFU); }

void TNVOrder::SetIsReadOnly(bool v) {
    FValori.FIsReadOnly = v;
    if (!v) FValori.FMotivReadOnly = mroNu;
}

void TNVOrder::MarcheazaReadOnly(TMotivReadOnly m) {
    FValori.FIsReadOnly = true;
    // A later call keeps the reason already recorded; only SetIsReadOnly(false) clears it.
    if (FValori.FMotivReadOnly == mroNu) FValori.FMotivReadOnly = m == mroNu ? mroNespecificat : m;
}
