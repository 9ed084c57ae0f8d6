// The date box and its dialog.
#include "production/supervision/SelectieData.h"

#include "platform/base/Formate.h"
#include "production/supervision/Asezare.h"

#include <QDateEdit>
#include <QLabel>

QDateEdit* CasetaData(const char* nume) {
    auto* data = Denumit(new QDateEdit(QDate::currentDate()), nume);
    data->setDisplayFormat(FormatSettings().ShortDateFormat.toLower().replace(u'm', u'M'));
    data->setCalendarPopup(true);
    data->setKeyboardTracking(false); // a half-typed year is no change
    return data;
}

TFormSelectieData::TFormSelectieData(QWidget* parinte, const QString& eticheta, TNVTrsEngineV2& trs)
    : TDialogOK(parinte, "FormSelectieData", InRand({new QLabel(eticheta), {CasetaData("dtpData"), 1}}), trs) {
    setLocale(parinte->locale()); // of the calendar: dialogs don't take over their parent's
}

TDateTime TFormSelectieData::Data() const { return TDateTime::FromVariant(findChild<QDateEdit*>()->date()); }
