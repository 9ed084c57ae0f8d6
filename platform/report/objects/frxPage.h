// A page of a template: one that is printed, or a dialog.
#pragma once

#include "platform/report/objects/frxFramed.h"

class TfrxPage : public TfrxFramed {
    FRX_CLASS
};
