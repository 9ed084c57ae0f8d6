// A dialog of a template. It is never shown: its controls are captions and values for scripts.
#pragma once

#include "platform/report/objects/frxPage.h"

class TfrxDialogPage : public TfrxPage {
    FRX_CLASS
    QString Caption;
    double ClientWidth = 0, ClientHeight = 0;
    int ModalResult = 0; // as scripts count: 1 OK, 2 Cancel
    QString OnShow, OnActivate, OnCloseQuery;
};
