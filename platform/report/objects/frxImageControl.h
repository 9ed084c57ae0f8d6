// The picture on a dialog page.
#pragma once

#include "platform/report/objects/frxDialogControl.h"
#include "platform/report/objects/frxPictureHolder.h"

class TfrxImageControl : public TfrxDialogControl, public TfrxPictureHolder {
    FRX_CLASS
    TfrxImageControl() : TfrxDialogControl(StaticClass()) {}
};
