// The date box and its dialog.
#include "production/supervision/SelectieData.h"

#include "platform/base/Formate.h"
#include "production/supervision/Asezare.h"

#include <QDateEdit>
#include <QEvent>
#include <QLabel>
#include <QLineEdit>

namespace {

// By itself a click only places the cursor, and a part that is full takes no more digits unless it is selected.
class TParteaLaClic : public QObject {
public:
    explicit TParteaLaClic(QDateTimeEdit& caseta) : QObject(&caseta), FCaseta(caseta) {}

    bool eventFilter(QObject* text, QEvent* eveniment) override {
        if (eveniment->type() == QEvent::MouseButtonRelease && !static_cast<QLineEdit*>(text)->hasSelectedText())
            FCaseta.setSelectedSection(FCaseta.currentSection());
        return false;
    }

private:
    QDateTimeEdit& FCaseta;
};

} // namespace

void AlegeParteaLaClic(QDateTimeEdit& caseta) {
    caseta.findChild<QLineEdit*>()->installEventFilter(new TParteaLaClic(caseta));
}

QDateEdit* CasetaData(const char* nume) {
    auto* data = Denumit(new QDateEdit(QDate::currentDate()), nume);
    data->setDisplayFormat(FormatSettings().ShortDateFormat.toLower().replace(u'm', u'M'));
    data->setCalendarPopup(true);
    data->setKeyboardTracking(false); // a half-typed year is no change
    AlegeParteaLaClic(*data);
    return data;
}

TFormSelectieData::TFormSelectieData(QWidget* parinte, const QString& eticheta, TNVTrsEngineV2& trs)
    : TDialogOK(parinte, "FormSelectieData", InRand({new QLabel(eticheta), {CasetaData("dtpData"), 1}}), trs) {
    setLocale(parinte->locale()); // of the calendar: dialogs don't take over their parent's
}

TDateTime TFormSelectieData::Data() const { return TDateTime::FromVariant(findChild<QDateEdit*>()->date()); }
