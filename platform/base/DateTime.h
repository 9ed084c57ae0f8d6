// A point in local time, as all tables and files of the system store it: days since 1899-12-30, the time of day as
// fraction. Before that day the fraction still counts forwards: -1.25 is 1899-12-29 06:00.
#pragma once

#include <QDateTime>
#include <QVariant>
#include <compare>
#include <optional>

class TDateTime {
public:
    constexpr TDateTime() = default; // 0: no date

    // It converts to and from double only by name, so that a date is never taken for a quantity.
    static constexpr TDateTime FromDouble(double days) { return TDateTime(days); }
    constexpr double ToDouble() const { return FZile; }

    static TDateTime Now();                                  // local clock, to the millisecond
    static TDateTime FromDate(int year, int month, int day); // EConvertError for an impossible date
    static TDateTime FromDateAndTime(int year, int month, int day, int hour, int minute, int second, int msec = 0);
    static TDateTime FromQDateTime(const QDateTime& t); // the wall clock of t; an invalid one gives 0
    static TDateTime FromVariant(const QVariant& v);    // a TDateTime, QDateTime or QDate; anything else gives 0
    QDateTime ToQDateTime() const;                      // local time; 0 gives an invalid one
    operator QVariant() const; // so that a date can stand among keys, parameters and field values

    constexpr bool IsZero() const { return FZile == 0; }

    // The parts are read after rounding to the nearest millisecond.
    int Year() const; // 1899, 12, 30 for 0
    int Month() const;
    int Day() const;
    struct TParti {
        int Year, Month, Day, Hour, Minute, Second, MSec;
    };
    TParti Parti() const;                                       // all at once, for the price of one
    static std::optional<TDateTime> FromParti(const TParti& p); // nothing for an impossible date or time
    TDateTime Date() const;                                     // without the time of day
    TDateTime AddMonths(int n) const;                           // a day past the month's end becomes its last day

    friend constexpr auto operator<=>(const TDateTime&, const TDateTime&) = default;

private:
    constexpr explicit TDateTime(double zile) : FZile(zile) {}
    double FZile = 0;
};

TDateTime operator+(TDateTime t, double days);
TDateTime operator-(TDateTime t, double days);
double operator-(TDateTime a, TDateTime b); // days

Q_DECLARE_METATYPE(TDateTime)
