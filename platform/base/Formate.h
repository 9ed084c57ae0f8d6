// Numbers, dates and 8-bit texts as texts and back. Inside the system texts are written with the invariant formats;
// the process's own formats serve only what a user reads or types, and whoever means them passes FormatSettings().
#pragma once

#include "platform/base/DateTime.h"

#include <QByteArray>
#include <QChar>
#include <QString>
#include <optional>

struct TFormatSettings {
    QChar DecimalSeparator;
    QChar ThousandSeparator;
    QString ShortDateFormat; // as FormatDateTime reads it
    QString LongTimeFormat;
    QString Language;
};

// The process's formats, taken from the system's locale at start. Replaced only at start, before other threads run.
const TFormatSettings& FormatSettings();
void SetFormatSettings(const TFormatSettings& f);
const TFormatSettings& FormatInvariant(); // ".", "yyyy-mm-dd", "hh:nn:ss"

// "0" a digit always written, "#" only when needed, "." the place of the decimal separator. The value is taken at 15
// significant digits and rounded half away from zero; a result of zeros only has no minus sign.
QString FormatFloat(const QString& format, double v, const TFormatSettings& f = FormatInvariant());

// "yyyy", "yy", "mm", "dd", "hh" (24 hours), "nn" (minutes), "ss", "zzz", in either letter case; every other character
// is written as it is.
QString FormatDateTime(const QString& format, TDateTime t);

// A date written by ShortDateFormat, one or two digits a part, read back; a blank and a time with ":" may follow.
std::optional<TDateTime> TextInData(const QString& text, const TFormatSettings& f = FormatSettings());

// The general format: 15 significant digits without trailing zeros; plain from 0.00001 up to below 1E15, else "1.5E20",
// "1E-6"; "NAN", "INF", "-INF". The 15 digits are a contract: these texts are compared with stored ones.
QString FloatInText(double v, const TFormatSettings& f = FormatInvariant());
QString FloatInText(double v, QChar separatorZecimal);
// The same with "." and, where 15 digits lose the value, as many as read back to exactly v.
QString FloatInTextExact(double v);

// Blanks around are ignored. Sign, digits, the format's decimal separator, exponent; only finite values.
std::optional<double> TextInFloat(const QString& text, const TFormatSettings& f = FormatInvariant());
std::optional<double> TextInFloat(const QString& text, QChar separatorZecimal);
std::optional<int> TextInIntreg(const QString& text); // sign and decimal digits that fit the type
std::optional<qint64> TextInIntreg64(const QString& text);

// 8-bit texts. "ANSI" is the process's 8-bit code page, on every platform: 1250 at start, replaced only at start.
int PaginaDeCodImplicita();
void SetPaginaDeCodImplicita(int pagina);

// Page 0 is the default page. A byte without meaning lives as the character U+F700 + byte and goes back to that byte,
// so that ciphered bytes in 8-bit columns survive. A character that the page lacks becomes its nearest letter, else
// "?".
QByteArray TextInANSI(const QString& text, int pagina = 0);
QString ANSIInText(const QByteArray& bytes, int pagina = 0);
