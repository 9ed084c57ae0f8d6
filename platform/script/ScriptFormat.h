// Dates, format strings and masks as the functions of the script language write and read them.
#pragma once

#include "platform/base/DateTime.h"

#include <QString>
#include <optional>
#include <vector>

class ScriptContext;
class ScriptValue;
struct TFormatSettings;

namespace ScriptFormat {
// Short date, then the long time when it is not midnight.
QString DateAndTime(TDateTime t, const TFormatSettings& f);

// d dd ddd dddd, ddddd (short date), m mm mmm mmmm (right after h: minutes), yy yyyy, h hh, n nn, s ss, z zzz, am/pm,
// a/p (both: 12-hour clock), t (short time), tt (long time), c (date and time), / and : (the separators); quoted text
// and all else is copied. An empty format is c.
QString DateTime(const QString& format, TDateTime t, const TFormatSettings& f);

// By the short date format; a time may follow or stand alone.
std::optional<TDateTime> ReadDateAndTime(const QString& text, const TFormatSettings& f);
std::optional<TDateTime> ReadTime(const QString& text, const TFormatSettings& f); // "13:05", "13:05:59"

// %[n:][-][width][.digits]type with the types d s f n m g e x; %% is a percent sign. ScriptFault for a missing argument,
// EConvertError for one that does not convert.
QString Format(const QString& format, const std::vector<ScriptValue>& args, ScriptContext& c);

// Each of 0 9 # L l A a C c in the mask takes the next character of the value, a blank when there is none left; \ makes
// the next one plain. What follows the first ";" does not count.
QString Mask(const QString& mask, const QString& value);
} // namespace ScriptFormat
