// The dialog in which a cell's text of several lines is edited.
#pragma once

#include "production/supervision/DialogOK.h"

class TFormEditareMemo : public TDialogOK {
public:
    TFormEditareMemo(QWidget* parinte, const QString& titlu, const QString& text);

    QString Text() const;
};
