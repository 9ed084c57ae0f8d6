// A box for a date that may stay empty, typed in the user's format or picked from a calendar.
#pragma once

#include "platform/base/DateTime.h"

#include <QLineEdit>
#include <functional>

// The calendar also offers to clear the box and to take today, with a time the present moment too.
class TDateEdit : public QLineEdit {
public:
    explicit TDateEdit(QWidget* parent = nullptr, bool withTime = false);

    TDateTime Date() const;    // 0: empty, or not a date yet
    void SetDate(TDateTime v); // 0 empties the box; calls OnChange when the date becomes another one
    void ShowCalendar();

    QSize sizeHint() const override; // shows any date whole

    std::function<void()> OnChange; // the date became another one; while typing, as soon as its year is complete

protected:
    void keyPressEvent(QKeyEvent* event) override; // Alt+Down opens the calendar

private:
    void Changed();

    bool FWithTime;
    TDateTime FTold; // the date that OnChange heard of last
};
