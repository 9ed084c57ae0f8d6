// Values as texts, by the format routines of the foundation and of the script language.
#include "platform/report/text/frxFormat.h"

#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/script/ScriptFormat.h"
#include "platform/script/ScriptOps.h"

#include <QRegularExpression>

namespace {
// A format string with a directive such as "%2.2n" goes to the script's Format, one without to
// FormatFloat as a picture. The settings are a copy, so the separators changed here do not reach
// the run's.
QString WriteNumber(const TfrxFormat& format, double number, TFormatSettings settings) {
    QString pattern = format.FormatStr;
    const QString& decimal = format.DecimalSeparator;
    if (!decimal.isEmpty()) {
        // Keeps the two separators apart: with a run that writes 1,234.5 and a format that asks
        // for a decimal comma, the point becomes the thousand separator, as in 1.234,5. An
        // explicit thousand separator is set afterwards and wins.
        if (decimal[0] == settings.ThousandSeparator) settings.ThousandSeparator = settings.DecimalSeparator;
        settings.DecimalSeparator = decimal[0];
    }
    if (!format.ThousandSeparator.isEmpty()) settings.ThousandSeparator = format.ThousandSeparator[0];

    static const QRegularExpression directive(uR"(%-?[\d.]*[a-zA-Z])"_s); // "0.0%" is a picture
    if (!pattern.contains(directive)) return FormatFloat(pattern, number, settings);
    ScriptPlainContext context;
    context.Formats = settings;
    // A single percent sign at the end is meant as text, so "%2.1f%" becomes "%2.1f%%"; the error
    // below still names the string as it was given.
    if (pattern.endsWith(u'%') && !pattern.endsWith(u"%%")) pattern += u'%';
    try {
        return ScriptFormat::Format(pattern, {number}, context);
    } catch (const ScriptFault&) {
        throw EConvertError(u"Wrong format: %1"_s.arg(format.FormatStr));
    }
}
} // namespace

// Each kind returns only if the value can be read as that kind; otherwise control falls through to
// the plain writing at the end.
QString TfrxFormat::Write(const ScriptValue& value, const TFormatSettings& run) const {
    if (value.IsNull()) return {};
    const bool isText = value.Kind() == ScriptValue::kText;
    if (Kind == fkNumeric) {
        std::optional<double> number = isText ? TextInFloat(value.Text(), run) : value.ToDouble(run);
        // A text that is no number by the run's separators gets a second try with the default
        // ones.
        if (!number) number = TextInFloat(value.Text());
        if (number) return WriteNumber(*this, *number, run);
    } else if (Kind == fkDateTime) {
        const auto date = isText ? ScriptFormat::ReadDateAndTime(value.Text(), run) : value.ToDateTime();
        if (date) return ScriptFormat::DateTime(FormatStr, *date, run);
    } else if (Kind == fkBoolean && !isText) {
        // The text for false stands before the first comma, the one for true behind it: "Nu,Da"
        // gives "Da" for true.
        return value.ToBool() ? FormatStr.section(u',', 1) : FormatStr.section(u',', 0, 0);
    }
    if (value.Kind() != ScriptValue::kDate) return value.ToText(run);
    // A date such as 0.5 is a time without a day and is written as a time; 0 itself and values
    // from 1 on are written as dates.
    const bool timeOfDay = value.ToDouble() > 0 && value.ToDouble() < 1;
    return ScriptFormat::DateTime(timeOfDay ? u"tt"_s : u"ddddd"_s, value.ToDateTime(), run);
}

// Takes the first tag that stands outside a quoted text. The whole format is replaced, so earlier
// separators are gone; without a tag both the format and the expression stay as they are.
void TfrxFormat::TakeTag(QString& expression) {
    if (!expression.contains(u" #")) return;
    bool inText = false;
    for (qsizetype i = 0; i + 2 < expression.size(); ++i) {
        inText ^= expression[i] == u'\'';
        if (inText || expression[i] != u' ' || expression[i + 1] != u'#') continue;
        // The order of the letters must follow that of fkNumeric, fkDateTime and fkBoolean, since
        // the index is added to fkNumeric.
        const qsizetype kind = QStringView(u"ndb").indexOf(expression[i + 2].toLower());
        if (kind < 0) continue;
        *this = {TfrxFormatKind(fkNumeric + kind), expression.sliced(i + 3).trimmed(), {}, {}};
        expression.truncate(i);

        static const QRegularExpression sign(uR"(%\d*([,\-.])\d)"_s);
        // The sign between the digits names the decimal separator: "%2,2f" sets it to a comma and
        // becomes "%2.2f", as the directive itself takes a point.
        if (const QRegularExpressionMatch match = sign.match(FormatStr); match.hasMatch() && Kind == fkNumeric) {
            DecimalSeparator = match.captured(1);
            FormatStr[match.capturedStart(1)] = u'.';
        }
        return;
    }
}
