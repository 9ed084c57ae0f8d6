// The hour that clocks show twice, at the end of summer time, on any day of the year.
#pragma once

#include <QDateTime>
#include <QString>
#include <ctime>

// While it lives, this program is in a time zone whose summer time ends in so many minutes; below 0: has ended before.
class TSummerTimeEnds {
public:
    explicit TSummerTimeEnds(int minutes) {
        const QDateTime now = QDateTime::currentDateTimeUtc();
        const int day = now.date().dayOfYear() - (QDate::isLeapYear(now.date().year()) && now.date().month() > 2);
        // Summer time is one hour ahead of UTC; its end is told in summer time.
        const int end = now.time().msecsSinceStartOfDay() / 60000 + 60 + minutes;
        Set(QString(QStringLiteral("IAR0VAR-1,J1/0,J%1/%2:%3")).arg(day).arg(end / 60).arg(end % 60).toLatin1());
    }
    ~TSummerTimeEnds() { Set(FZone); }
    TSummerTimeEnds(const TSummerTimeEnds&) = delete;
    TSummerTimeEnds& operator=(const TSummerTimeEnds&) = delete;

private:
    static void Set(const QByteArray& zone) {
        qputenv("TZ", zone);
        tzset();
    }
    const QByteArray FZone = qgetenv("TZ");
};
