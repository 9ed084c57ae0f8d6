// A modal dialog around one control, with "OK" and "Anulează" below it.
#pragma once

#include <QDialog>

class TNVTrsEngineV2;

class TDialogOK : public QDialog {
public:
    // Takes the contents over, and is translated.
    TDialogOK(QWidget* parinte, const char* nume, QLayout* continut, TNVTrsEngineV2& trs);
};
