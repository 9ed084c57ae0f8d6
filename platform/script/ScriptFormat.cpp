// Dates, format strings and masks of the script language. Numbers are those of the foundation's formats.
#include "platform/script/ScriptFormat.h"

#include "platform/script/ScriptOps.h"

#include <QLocale>

namespace {
// The first character between two parts of a date or time pattern: '.' of "dd.mm.yyyy".
QChar Separator(const QString& pattern, QChar otherwise) {
    // A pattern made only of letters and digits, such as "yyyymmdd", has no separator and gives
    // "otherwise".
    for (QChar c : pattern)
        if (!c.isLetterOrNumber()) return c;
    return otherwise;
}

// Pads but never cuts: Digits(7, 2) is "07" and Digits(12, 1) is "12". A negative number would get
// its zeros before the sign.
QString Digits(int v, qsizetype count) { return QString::number(v).rightJustified(count, u'0'); }

// The pattern asks for a 12-hour clock somewhere outside quotes.
bool HasHalfDays(const QString& format) {
    QChar quote;
    for (qsizetype i = 0; i < format.size(); ++i) {
        QChar c = format[i];
        if (!quote.isNull()) {
            // Only the same kind of quote closes the passage, so "it's" within double quotes stays
            // whole.
            if (c == quote) quote = QChar();
        } else if (c == u'\'' || c == u'"') {
            quote = c;
        } else if (c.toLower() == u'a') {
            QStringView rest = QStringView(format).sliced(i);
            if (rest.startsWith(u"am/pm", Qt::CaseInsensitive) || rest.startsWith(u"a/p", Qt::CaseInsensitive))
                return true;
        }
    }
    return false;
}
} // namespace

QString ScriptFormat::DateAndTime(TDateTime t, const TFormatSettings& f) {
    QString text = DateTime(u"ddddd"_s, t, f);
    const TDateTime::TParti p = t.Parti();
    // At exactly midnight the time is left out and only the date appears.
    if (p.Hour || p.Minute || p.Second || p.MSec) text += u' ' + DateTime(u"tt"_s, t, f);
    return text;
}

QString ScriptFormat::DateTime(const QString& format, TDateTime t, const TFormatSettings& f) {
    // DateAndTime calls back with the patterns "ddddd" and "tt", which are not empty, so this does
    // not go round in circles.
    if (format.isEmpty()) return DateAndTime(t, f);
    const TDateTime::TParti p = t.Parti();
    const auto weekDay = [&] { return QDate(p.Year, p.Month, p.Day).dayOfWeek(); };
    const QLocale locale(f.Language);
    // Must be known before the loop, since the hour usually precedes the am/pm that changes it.
    const bool halfDays = HasHalfDays(format);
    QString text;
    QChar quote;
    bool afterHour = false; // an m means minutes
    // Each round handles a run of equal letters, whatever their case, and "length" says how far to
    // go on. Branches that use up more or less than the run set it anew.
    for (qsizetype i = 0, length; i < format.size(); i += length) {
        QChar c = format[i], letter = c.toLower();
        length = 1;
        // Quoted text is copied character by character without the quotes; if the closing one is
        // lacking, it reaches to the end.
        if (!quote.isNull()) {
            if (c == quote)
                quote = QChar();
            else
                text += c;
            continue;
        }
        while (i + length < format.size() && format[i + length].toLower() == letter) ++length;
        bool minutes = afterHour;
        // Any letter run ends the effect of an hour, but separators do not: the mm of "hh:mm"
        // means minutes, that of "hh:ss mm" the month.
        if (letter.isLetter()) afterHour = false;
        switch (letter.unicode()) {
        case '\'':
        case '"':
            quote = c;
            // Two quotes in a row form one run, but the second has to be seen as the closing one.
            length = 1;
            break;
        // One or two letters give 24 for 2024, three or more give 2024.
        case 'y': text += length <= 2 ? Digits(p.Year % 100, 2) : Digits(p.Year, 4); break;
        case 'm':
            if (minutes)
                text += Digits(p.Minute, length);
            else if (length <= 2)
                text += Digits(p.Month, length);
            else
                text += length == 3 ? locale.monthName(p.Month, QLocale::ShortFormat) : locale.monthName(p.Month);
            break;
        case 'd':
            if (length <= 2)
                text += Digits(p.Day, length);
            else if (length == 3)
                text += locale.dayName(weekDay(), QLocale::ShortFormat);
            else if (length == 4)
                text += locale.dayName(weekDay());
            else
                text += FormatDateTime(f.ShortDateFormat, t);
            break;
        case 'h':
            // On the 12-hour clock 0 becomes (0 + 11) % 12 + 1 = 12, 12 stays 12, and 13 becomes
            // 1.
            text += Digits(halfDays ? (p.Hour + 11) % 12 + 1 : p.Hour, std::min<qsizetype>(length, 2));
            afterHour = true;
            break;
        case 'n': text += Digits(p.Minute, std::min<qsizetype>(length, 2)); break;
        case 's': text += Digits(p.Second, std::min<qsizetype>(length, 2)); break;
        case 'z': text += Digits(p.MSec, std::min<qsizetype>(length, 3)); break;
        case 't':
            text += length == 1 ? FormatDateTime(u"hh%1nn"_s.arg(Separator(f.LongTimeFormat, u':')), t)
                                : FormatDateTime(f.LongTimeFormat, t);
            break;
        case 'c': text += DateAndTime(t, f); break;
        case 'a': {
            QStringView rest = QStringView(format).sliced(i);
            bool morning = p.Hour < 12;
            if (rest.startsWith(u"am/pm", Qt::CaseInsensitive)) {
                // The marker is taken from the format itself, so its case is kept: "AM/PM" gives
                // AM, "am/pm" gives am.
                text += morning ? format.mid(i, 2) : format.mid(i + 3, 2);
                length = 5;
            } else if (rest.startsWith(u"a/p", Qt::CaseInsensitive)) {
                text += morning ? format[i] : format[i + 2];
                length = 3;
            } else {
                text += rest.first(length);
            }
            break;
        }
        // Slashes and colons are replaced by the separators of the settings, one for each
        // character of the run.
        case '/': text += QString(length, Separator(f.ShortDateFormat, u'/')); break;
        case ':': text += QString(length, Separator(f.LongTimeFormat, u':')); break;
        default: text += QStringView(format).sliced(i, length); break;
        }
    }
    return text;
}

std::optional<TDateTime> ScriptFormat::ReadTime(const QString& text, const TFormatSettings& f) {
    // A date in front makes it a text that the foundation reads.
    const TDateTime day = TDateTime::FromDouble(2);
    // Any whole day would do, as its date is cut off again below.
    std::optional<TDateTime> t = TextInData(FormatDateTime(f.ShortDateFormat, day) + u' ' + text.trimmed(), f);
    // An empty text would leave the bare date, which could be read as midnight, so it is refused.
    if (!t || text.trimmed().isEmpty()) return {};
    // The whole part is the day and the fraction is the time: 2.75 leaves 0.75, which is 18:00.
    return TDateTime::FromDouble(t->ToDouble() - std::floor(t->ToDouble()));
}

std::optional<TDateTime> ScriptFormat::ReadDateAndTime(const QString& text, const TFormatSettings& f) {
    std::optional<TDateTime> t = TextInData(text, f);
    // A text that cannot be read with a date is tried as a time alone.
    return t ? t : ReadTime(text, f);
}

QString ScriptFormat::Format(const QString& format, const std::vector<ScriptValue>& args, ScriptContext& c) {
    constexpr int Most = 1000; // of width and digits
    QString text;
    std::size_t next = 0;
    for (qsizetype i = 0; i < format.size(); ++i) {
        if (format[i] != u'%') {
            text += format[i];
            continue;
        }
        qsizetype start = i++;
        // Reads a number at "i" and moves past it; without one it returns "otherwise". The limit
        // is applied at each digit, so a long row of digits cannot overflow the int.
        auto number = [&](int otherwise) {
            if (i < format.size() && format[i] == u'*' && next < args.size()) { // the next argument gives it
                ++i;
                return int(std::clamp<qint64>(ScriptOps::Whole(args[next++], c.Formats), 0, Most));
            }
            if (i >= format.size() || !(format[i] >= u'0' && format[i] <= u'9')) return otherwise;
            int n = 0;
            for (; i < format.size() && format[i] >= u'0' && format[i] <= u'9'; ++i)
                n = std::min(n * 10 + (format[i].unicode() - '0'), Most);
            return n;
        };
        auto fault = [&] {
            return ScriptFault(u"Format '%1' is wrong or lacks its argument"_s.arg(format.mid(start, 20)));
        };

        // The number may be a width or, before a colon, the index of an argument counted from 0.
        // "%1:s" takes the second argument, and later items go on from there.
        int width = number(-1);
        if (width >= 0 && i < format.size() && format[i] == u':') {
            next = std::size_t(width);
            width = -1;
            ++i;
        }
        // A minus counts only if no width was read before it, as in "%-8s" or "%0:-8s".
        bool left = width < 0 && i < format.size() && format[i] == u'-';
        if (left) ++i;
        if (width < 0) width = number(0);
        int digits = -1;
        // A point without digits means 0, while -1 means that there was no point.
        if (i < format.size() && format[i] == u'.') ++i, digits = number(0);
        if (i >= format.size()) throw fault();
        char16_t type = format[i].toLower().unicode();
        // "%%" uses no argument and ignores any width.
        if (type == '%') {
            text += u'%';
            continue;
        }
        if (next >= args.size()) throw fault();
        const ScriptValue& arg = args[next++];

        QString piece;
        auto decimals = [&](const char* whole) {
            int count = digits < 0 ? 2 : digits;
            return QString::fromLatin1(whole) + (count ? u'.' + QString(count, u'0') : QString());
        };
        switch (type) {
        case 'd': {
            if (arg.Kind() == ScriptValue::kText)
                throw EConvertError(u"'%1' is not a whole number"_s.arg(arg.ToText()));
            piece = QString::number(ScriptOps::Whole(arg, c.Formats));
            bool negative = piece.startsWith(u'-');
            // Here the digits are a minimum and the sign stays in front: "%.3d" with -5 gives
            // -005. The Boolean serves as the number of characters to skip.
            if (digits > 0)
                piece = (negative ? u"-"_s : QString()) + piece.sliced(negative).rightJustified(digits, u'0');
            break;
        }
        case 'u':
        case 'x': {
            qint64 v = ScriptOps::Whole(arg, c.Formats);
            // A negative number that fits 32 bits is shown as a 32-bit one: -1 in hexadecimal is
            // FFFFFFFF and not sixteen F's.
            piece = QString::number(v < 0 && v >= INT_MIN ? quint64(quint32(v)) : quint64(v), type == 'x' ? 16 : 10)
                        .toUpper();
            if (digits > 0) piece = piece.rightJustified(digits, u'0');
            break;
        }
        case 's':
            piece = ScriptOps::Text(arg, c.Formats);
            // For a text the digits are the greatest length: "%.3s" cuts "abcdef" to "abc".
            if (digits >= 0) piece.truncate(digits);
            break;
        case 'f': piece = FormatFloat(decimals("0"), ScriptOps::Number(arg, c.Formats).D, c.Formats); break;
        case 'n':
        case 'm': piece = FormatFloat(decimals("#,##0"), ScriptOps::Number(arg, c.Formats).D, c.Formats); break;
        case 'g': piece = FloatInText(ScriptOps::Number(arg, c.Formats).D, c.Formats); break;
        case 'e': {
            // The digits count the one before the point: by default 15 make 14 decimals, and 3
            // give the pattern 0.00E+000.
            int count = (digits < 0 ? 15 : std::max(digits, 1)) - 1;
            QString pattern = u"0%1E+000"_s.arg(count ? u'.' + QString(count, u'0') : QString());
            piece = FormatFloat(pattern, ScriptOps::Number(arg, c.Formats).D, c.Formats);
            break;
        }
        default: throw fault();
        }
        // Two for each UTF-16 unit of the piece, reported to the context before the piece is
        // padded and added.
        c.Take(2 * piece.size());
        // The width only fills up with blanks; a longer piece is not cut.
        text += left ? piece.leftJustified(width) : piece.rightJustified(width);
    }
    return text;
}

// Places the characters of the value in the mask's placeholders, in order and without checking
// that they suit them: "(00) 0;1" with "123" gives "(12) 3". Missing characters become blanks, and
// surplus ones are dropped.
QString ScriptFormat::Mask(const QString& mask, const QString& value) {
    QString text;
    qsizetype next = 0;
    // The mask proper ends at the first semicolon that is not escaped.
    for (qsizetype i = 0; i < mask.size() && mask[i] != u';'; ++i) {
        // A backslash makes the next character literal, even a placeholder or a semicolon. One at
        // the very end of the mask stands for itself.
        if (mask[i] == u'\\' && i + 1 < mask.size())
            text += mask[++i];
        else if (QStringView(u"09#LlAaCc").contains(mask[i]))
            text += next < value.size() ? value[next++] : QChar(u' ');
        else
            text += mask[i];
    }
    return text;
}
