// Choosing a date: the box with a calendar, and the dialog that asks for one date.
#pragma once

#include "platform/base/DateTime.h"
#include "production/supervision/DialogOK.h"

class QDateEdit;
class QDateTimeEdit;

QDateEdit* CasetaData(const char* nume);       // in the user's format, at first on today; never empty
void AlegeParteaLaClic(QDateTimeEdit& caseta); // digits typed after a click replace the day, month ... under it

class TFormSelectieData : public TDialogOK {
public:
    TFormSelectieData(QWidget* parinte, const QString& eticheta, TNVTrsEngineV2& trs);

    TDateTime Data() const; // without time of day
};
