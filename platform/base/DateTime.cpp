// Reads and makes the parts of a date by pure calendar arithmetic: no time zone, no QDateTime on the way.
#include "platform/base/DateTime.h"

#include "platform/base/Exception.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>

namespace {
constexpr double MsPeZi = 86400000.0;
constexpr int ZileLaEpoca = 25569; // from 1899-12-30 to 1970-01-01
constexpr int PrimaZi = -693593;   // 0001-01-01
constexpr int UltimaZi = 2958465;  // 9999-12-31
// The Julian day number of 1899-12-30; adding or subtracting it converts between QDate's count and
// the days of TDateTime.
constexpr qint64 JulianLaZero = 2415019;

struct TZiSiMs {
    int Zi;
    int Ms;
};

// A value outside the calendar (also NaN) counts as no date.
TZiSiMs Desparte(double zile) {
    // Written as a negated range because every comparison with NaN is false, so NaN lands here
    // too. The lower limit leaves room for a time of day on the first day, such as -693593.75.
    if (!(zile > PrimaZi - 1 && zile < UltimaZi + 1)) return {0, 0};
    // The whole value is rounded before it is split, so a time just short of midnight carries into
    // the next day instead of giving 24:00. Division truncates towards zero: -1.25 is -108000000
    // ms, which gives day -1 and 21600000 ms, 06:00.
    const qint64 ms = std::llround(zile * MsPeZi);
    const qint64 pozitiv = ms < 0 ? -ms : ms;
    return {int(ms / qint64(MsPeZi)), int(pozitiv % qint64(MsPeZi))};
}

// The reverse of Desparte: the fraction moves away from zero on both sides, so day -1 with 0.25 is
// -1.25.
double Uneste(qint64 zi, double fractie) { return zi < 0 ? double(zi) - fractie : double(zi) + fractie; }

// The same point on an axis where time always runs forwards, and back.
double PeAxa(double zile) {
    // -1.25 becomes -0.75: day -1 plus a quarter. On this axis sums and differences are plain
    // arithmetic, which the stored form does not allow below zero.
    const double zi = std::trunc(zile);
    return zile < 0 ? zi + (zi - zile) : zile;
}
double DePeAxa(double axa) {
    // floor, not trunc, since the day of -0.75 on the axis is -1; the result is -1.25 again.
    const double zi = std::floor(axa);
    return zi < 0 ? zi - (axa - zi) : axa;
}

// The clamp catches the last day's final half millisecond, which Desparte rounds up to a day
// beyond 9999-12-31.
std::chrono::year_month_day Calendar(int zi) {
    return std::chrono::sys_days(std::chrono::days(std::clamp(zi, PrimaZi, UltimaZi) - ZileLaEpoca));
}

int ZiDinCalendar(std::chrono::year_month_day data) {
    return int(std::chrono::sys_days(data).time_since_epoch().count()) + ZileLaEpoca;
}
} // namespace

TDateTime TDateTime::Now() {
    timespec now{};
    tm t{};
    clock_gettime(CLOCK_REALTIME, &now);
    localtime_r(&now.tv_sec, &t); // Qt's way looks at the time zone's file at every call
    // tm_sec may be 60 in a leap second; FromParti would refuse it and the clock would answer 0,
    // so it is held at 59.
    return FromParti({t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, std::min(t.tm_sec, 59),
                      int(now.tv_nsec / 1'000'000)})
        .value_or(TDateTime());
}

std::optional<TDateTime> TDateTime::FromParti(const TParti& p) {
    // The ranges are tested before the chrono types are built, because those keep a number too
    // large for them only as an unspecified value that could pass for a valid one.
    if (p.Year < 1 || p.Year > 9999 || p.Month < 1 || p.Month > 12 || p.Day < 1 || p.Day > 31) return {};
    if (p.Hour < 0 || p.Hour > 23 || p.Minute < 0 || p.Minute > 59 || p.Second < 0 || p.Second > 59) return {};
    if (p.MSec < 0 || p.MSec > 999) return {};
    const std::chrono::year_month_day data{std::chrono::year(p.Year), std::chrono::month(unsigned(p.Month)),
                                           std::chrono::day(unsigned(p.Day))};
    // Refuses days that the month lacks, such as 31 April or 29 February 2023.
    if (!data.ok()) return {};
    return TDateTime(
        Uneste(ZiDinCalendar(data), (((p.Hour * 60 + p.Minute) * 60 + p.Second) * 1000 + p.MSec) / MsPeZi));
}

TDateTime TDateTime::FromDate(int year, int month, int day) { return FromDateAndTime(year, month, day, 0, 0, 0); }

TDateTime TDateTime::FromDateAndTime(int year, int month, int day, int hour, int minute, int second, int msec) {
    if (const auto t = FromParti({year, month, day, hour, minute, second, msec})) return *t;
    throw EConvertError(u"Data sau ora imposibila: %1-%2-%3 %4:%5:%6.%7"_s.arg(year)
                            .arg(month)
                            .arg(day)
                            .arg(hour)
                            .arg(minute)
                            .arg(second)
                            .arg(msec));
}

TDateTime TDateTime::FromQDateTime(const QDateTime& t) {
    if (!t.isValid()) return {};
    return TDateTime(Uneste(t.date().toJulianDay() - JulianLaZero, t.time().msecsSinceStartOfDay() / MsPeZi));
}

TDateTime TDateTime::FromVariant(const QVariant& v) {
    const int tip = v.typeId();
    if (tip == qMetaTypeId<TDateTime>()) return *static_cast<const TDateTime*>(v.constData());
    if (tip == QMetaType::QDateTime || tip == QMetaType::QDate) return FromQDateTime(v.toDateTime());
    return {};
}

QDateTime TDateTime::ToQDateTime() const {
    if (IsZero()) return {};
    const TZiSiMs t = Desparte(FZile);
    return QDateTime(QDate::fromJulianDay(t.Zi + JulianLaZero), QTime::fromMSecsSinceStartOfDay(t.Ms));
}

TDateTime::operator QVariant() const { return QVariant::fromValue(*this); }

TDateTime::TParti TDateTime::Parti() const {
    const TZiSiMs t = Desparte(FZile);
    const std::chrono::year_month_day data = Calendar(t.Zi);
    return {int(data.year()), int(unsigned(data.month())), int(unsigned(data.day())),
            t.Ms / 3600000,   t.Ms / 60000 % 60,           t.Ms / 1000 % 60,
            t.Ms % 1000};
}

int TDateTime::Year() const { return int(Calendar(Desparte(FZile).Zi).year()); }
int TDateTime::Month() const { return int(unsigned(Calendar(Desparte(FZile).Zi).month())); }
int TDateTime::Day() const { return int(unsigned(Calendar(Desparte(FZile).Zi).day())); }

// The day is taken after rounding, so a value less than half a millisecond before midnight answers
// the next day.
TDateTime TDateTime::Date() const { return TDateTime(Desparte(FZile).Zi); }

TDateTime TDateTime::AddMonths(int n) const {
    const TZiSiMs t = Desparte(FZile);
    std::chrono::year_month_day data = Calendar(t.Zi) + std::chrono::months(n);
    // 31 January plus one month is 31 February at first, then 28 or 29 February.
    if (!data.ok()) data = data.year() / data.month() / std::chrono::last;
    if (data.year() < std::chrono::year(1) || data.year() > std::chrono::year(9999))
        throw EConvertError(u"Data in afara calendarului: anul %1"_s.arg(int(data.year())));
    return TDateTime(Uneste(ZiDinCalendar(data), t.Ms / MsPeZi));
}

TDateTime operator+(TDateTime t, double days) {
    const double suma = t.ToDouble() + days;
    // From day 0 on the stored value and the axis are the same. Across zero the way leads over the
    // axis: 0.25 minus 1 is -0.75 there, stored as -1.25, 1899-12-29 06:00.
    if (t.ToDouble() >= 0 && suma >= 0) return TDateTime::FromDouble(suma);
    return TDateTime::FromDouble(DePeAxa(PeAxa(t.ToDouble()) + days));
}

TDateTime operator-(TDateTime t, double days) { return t + -days; }

// 0.25 minus -1.25 is exactly one day, not 1.5.
double operator-(TDateTime a, TDateTime b) { return PeAxa(a.ToDouble()) - PeAxa(b.ToDouble()); }
