// The date box and its calendar.
#include "platform/desktop/DateEdit.h"

#include "platform/base/Formate.h"
#include "platform/desktop/ControlTexts.h"
#include "platform/desktop/FieldBinding.h"

#include <QAction>
#include <QCalendarWidget>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QVBoxLayout>

namespace {

// A line edit whose text is the only store of the date: Date reads it from the text each time and
// SetDate writes it there, with empty text for the zero date. Typing, finishing the input, SetDate
// and the calendar all lead to Changed, which compares with the date last told and calls OnChange
// only for another one, so several signals for one edit do no harm. The calendar is built anew at
// each opening.
QIcon CalendarIcon(const QPalette& palette) {
    QPixmap picture(64, 64);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    QColor colour = palette.color(QPalette::Text);
    colour.setAlphaF(0.6f);
    painter.setPen(QPen(colour, 5));
    painter.drawRoundedRect(QRectF(9, 13, 46, 42), 6, 6);
    painter.drawLine(QPointF(21, 6), QPointF(21, 18));
    painter.drawLine(QPointF(43, 6), QPointF(43, 18));
    painter.fillRect(QRectF(9, 13, 46, 12), colour);
    return picture;
}

QString DateText(TDateTime d, bool withTime) { return d.IsZero() ? QString() : DateForEditing(d, withTime); }

// Looks for four digits in a row, wherever they stand; a separator starts the count again.
// "1.3.20" gets no further than 2, "1.3.2025" reaches 4 at its last digit.
bool HasFullYear(const QString& text) {
    int digits = 0;
    for (const QChar c : text) {
        digits = c.isDigit() ? digits + 1 : 0;
        if (digits == 4) return true;
    }
    return false;
}

} // namespace

TDateEdit::TDateEdit(QWidget* parent, bool withTime) : QLineEdit(parent), FWithTime(withTime) {
    connect(addAction(CalendarIcon(palette()), QLineEdit::TrailingPosition), &QAction::triggered, this,
            [this] { ShowCalendar(); });
    // "1.3.20" on the way to "1.3.2025" is no date yet.
    connect(this, &QLineEdit::textChanged, this, [this](const QString& text) {
        if (text.isEmpty() || HasFullYear(text)) Changed();
    });
    // Dates with a shorter year, held back above, are told here.
    connect(this, &QLineEdit::editingFinished, this, [this] { Changed(); });
}

TDateTime TDateEdit::Date() const {
    const auto date = TextInData(text());
    return !date ? TDateTime() : FWithTime ? *date : date->Date();
}

void TDateEdit::SetDate(TDateTime v) {
    setText(DateText(v, FWithTime));
    // setText has often led here already through textChanged, and then this call finds nothing
    // new. It is needed when the text stayed the same or has no full year.
    Changed();
}

void TDateEdit::Changed() {
    const TDateTime now = Date();
    if (now == FTold) return;
    // Set before the call, so that a handler which sets the same date again does not call itself.
    // The handler is copied, so it may replace OnChange while it runs.
    FTold = now;
    if (const auto handler = OnChange) handler();
}

// The widest date, the calendar's button and the frame.
QSize TDateEdit::sizeHint() const {
    const QString widest = DateText(TDateTime::FromDateAndTime(2000, 12, 28, 20, 0, 0), FWithTime);
    // Qt's minimum holds one widest letter besides frame and margins; taking the letter off leaves
    // these.
    const int frame = QLineEdit::minimumSizeHint().width() - fontMetrics().maxWidth();
    return {fontMetrics().horizontalAdvance(widest) + std::max(frame, 0) + 12, QLineEdit::sizeHint().height()};
}

void TDateEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Down && event->modifiers().testFlag(Qt::AltModifier)) return ShowCalendar();
    QLineEdit::keyPressEvent(event);
}

void TDateEdit::ShowCalendar() {
    if (isReadOnly() || !isEnabled()) return;
    auto* popup = new QFrame(this, Qt::Popup);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    popup->setFrameShape(QFrame::StyledPanel);
    auto* column = new QVBoxLayout(popup);
    column->setContentsMargins(4, 4, 4, 4);
    auto* calendar = new QCalendarWidget(popup);
    calendar->setLocale(locale());
    calendar->setVerticalHeaderFormat(QCalendarWidget::ISOWeekNumbers); // plants plan by weeks
    calendar->setFirstDayOfWeek(Qt::Monday);
    calendar->setDateEditEnabled(false); // Qt would make an impossible date of "05"; dates are typed in the box itself
    if (const TDateTime d = Date(); !d.IsZero()) calendar->setSelectedDate(d.ToQDateTime().date());
    column->addWidget(calendar);

    const auto take = [this, popup](TDateTime d) {
        // WA_DeleteOnClose deletes the popup later, from the event loop, so the button or calendar
        // whose signal is running here outlives this call.
        popup->close();
        // Compares texts, not dates: an unreadable text and a cleared box both give the zero date,
        // yet clearing must still empty the box.
        if (DateText(d, FWithTime) == text()) return;
        SetDate(d);
        Q_EMIT textEdited(text()); // what the user picks counts as typed
    };
    const auto pick = [take](const QDate& d) { take(TDateTime::FromDate(d.year(), d.month(), d.day())); };
    connect(calendar, &QCalendarWidget::clicked, popup, pick);
    // One choice may raise both signals; the second finds the text already there and stops.
    connect(calendar, &QCalendarWidget::activated, popup, pick);

    auto* buttons = new QHBoxLayout;
    column->addLayout(buttons);
    // The date comes as a function, so the present moment is read at the click, not when the
    // calendar opens.
    const auto addButton = [&](const QString& caption, const std::function<TDateTime()>& date) {
        auto* button = new QPushButton(caption, popup);
        button->setAutoDefault(false);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, popup, [take, date] { take(date()); });
    };
    addButton(ControlText(u"Golește"_s), [] { return TDateTime(); });
    if (FWithTime) addButton(ControlText(u"Acum"_s), [] { return TDateTime::Now(); });
    addButton(ControlText(u"Azi"_s), [] { return TDateTime::Now().Date(); });

    // The size must be settled before the place is worked out from it.
    popup->adjustSize();
    const QRect screen = this->screen()->availableGeometry();
    QPoint at = mapToGlobal(QPoint(0, height()));
    // Above the box if there is no room below: with the screen ending at 1079, a box at 1000 that
    // is 24 high and a popup of 200, 1224 is too low and the popup goes to 800.
    if (at.y() + popup->height() > screen.bottom()) at.setY(mapToGlobal(QPoint()).y() - popup->height());
    // std::clamp needs its lower bound not to exceed the upper, which the max ensures; a popup
    // wider than the screen starts at its left edge.
    at.setX(std::clamp(at.x(), screen.left(), std::max(screen.left(), screen.right() - popup->width())));
    popup->move(at);
    popup->show();
    calendar->setFocus();
}
