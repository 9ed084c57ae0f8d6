// The rules by which values of different kinds become one another, and the one order of values.
#include "platform/data/Cell.h"

#include "platform/base/Formate.h"
#include "platform/data/DatabaseError.h"

#include <cmath>
#include <limits>

namespace {

const char* NameOf(TFieldType type) {
    switch (KindOf(type)) {
    case ckText: return "text";
    case ckWhole: return type == ftBoolean ? "Boolean" : "number";
    case ckReal: return IsDateType(type) ? "date" : "number";
    case ckBytes: return "bytes";
    case ckNone: break;
    }
    return "unknown";
}

[[noreturn]] void NoConversion(TFieldType from, const char* to) {
    throw EDatabaseError(
        u"A value of type %1 cannot be used as %2"_s.arg(QLatin1String(NameOf(from)), QLatin1String(to)));
}

[[noreturn]] void NoNumber(const QString& text) {
    throw EConvertError(u"'%1' is not a valid number"_s.arg(text.left(100)));
}

[[noreturn]] void OutOfRange(const QString& value) {
    throw EConvertError(u"%1 is outside the range of the field"_s.arg(value));
}

bool IsBlank(const QString& text) { return QStringView(text).trimmed().isEmpty(); }

// "." or the process's decimal separator; a blank text is 0.
double TextInReal(const QString& text) {
    if (auto v = TextInFloat(text, FormatInvariant())) return *v;
    if (auto v = TextInFloat(text, FormatSettings())) return *v;
    if (IsBlank(text)) return 0;
    NoNumber(text);
}

qint64 RealInWhole(double v) {
    const double nearest = std::nearbyint(v); // halves to even
    if (!(nearest >= -0x1p63 && nearest < 0x1p63)) OutOfRange(FloatInText(v, FormatInvariant()));
    return qint64(nearest);
}

// Reads digits at "at"; -1 when there are fewer than "least".
int Digits(QStringView text, qsizetype& at, int least, int most) {
    int value = 0, count = 0;
    for (; count < most && at < text.size() && text[at] >= u'0' && text[at] <= u'9'; ++count) {
        value = value * 10 + text[at++].unicode() - u'0';
    }
    return count < least ? -1 : value;
}

bool Skip(QStringView text, qsizetype& at, char16_t c) { return at < text.size() && text[at] == c && ++at; }

// "hh:nn:ss" with ".zzz" or without seconds, to the end of the text.
bool ReadTime(QStringView text, qsizetype at, TDateTime::TParti& p) {
    if ((p.Hour = Digits(text, at, 1, 2)) < 0 || !Skip(text, at, u':') || (p.Minute = Digits(text, at, 1, 2)) < 0)
        return false;
    if (Skip(text, at, u':') && (p.Second = Digits(text, at, 1, 2)) < 0) return false;
    if (Skip(text, at, u'.')) {
        const qsizetype start = at;
        if ((p.MSec = Digits(text, at, 1, 3)) < 0) return false;
        for (qsizetype n = at - start; n < 3; ++n) p.MSec *= 10;
        while (at < text.size() && text[at] >= u'0' && text[at] <= u'9') ++at; // servers write microseconds
    }
    return at == text.size();
}

TDateTime TextInDateTime(const QString& whole) {
    const QStringView text = QStringView(whole).trimmed();
    if (text.isEmpty()) return {};
    TDateTime::TParti p{1899, 12, 30, 0, 0, 0, 0};
    qsizetype at = 0;
    if (ReadTime(text, 0, p)) {
        if (auto t = TDateTime::FromParti(p)) return *t;
    }
    p = {0, 0, 0, 0, 0, 0, 0};
    if ((p.Year = Digits(text, at, 4, 4)) >= 0 && Skip(text, at, u'-') && (p.Month = Digits(text, at, 1, 2)) >= 0 &&
        Skip(text, at, u'-') && (p.Day = Digits(text, at, 1, 2)) >= 0 &&
        (at == text.size() || ((Skip(text, at, u' ') || Skip(text, at, u'T')) && ReadTime(text, at, p)))) {
        if (auto t = TDateTime::FromParti(p)) return *t;
    } else if (auto t = TextInData(whole)) {
        return *t;
    }
    throw EConvertError(u"'%1' is not a valid date"_s.arg(whole.left(100)));
}

// Days as TDateTime makes them from parts, so that equal moments are equal numbers.
double ToMillisecond(double days) {
    constexpr qint64 msOfDay = 86400000;
    if (!(days > -700000 && days < 3000000)) OutOfRange(FloatInText(days, FormatInvariant()));
    const qint64 ms = std::llround(days * double(msOfDay));
    const qint64 day = ms / msOfDay;
    const double part = double(std::abs(ms) % msOfDay) / double(msOfDay);
    return day < 0 ? double(day) - part : double(day) + part;
}

double DaysFor(TFieldType type, double days) {
    const double exact = ToMillisecond(days);
    if (type == ftDate) return std::trunc(exact);
    if (type == ftTime) return ToMillisecond(std::abs(exact - std::trunc(exact)));
    return exact;
}

// Half away from zero; 2.345, which is stored a little below, becomes 2.35.
double RoundTo(double v, int decimals) {
    const double power = std::pow(10.0, std::clamp(decimals, 0, 15));
    const double scaled = v * power;
    if (!(std::abs(scaled) < 0x1p52)) return v;
    return std::round(scaled * (1 + 4 * std::numeric_limits<double>::epsilon())) / power;
}

double RealFor(const TFieldDef& field, double v) {
    if (field.DataType == ftBCD) return RoundTo(v, field.Precision);
    if (field.DataType != ftSingle || !std::isfinite(v)) return v;
    if (std::abs(v) > double(std::numeric_limits<float>::max())) OutOfRange(FloatInText(v, FormatInvariant()));
    return double(float(v));
}

template <class T>
bool Fits(qint64 v) {
    return v >= qint64(std::numeric_limits<T>::min()) && v <= qint64(std::numeric_limits<T>::max());
}

qint64 WholeFor(TFieldType type, qint64 v) {
    const bool fits = type == ftShortint   ? Fits<qint8>(v)
                      : type == ftByte     ? Fits<quint8>(v)
                      : type == ftSmallint ? Fits<qint16>(v)
                      : type == ftWord     ? Fits<quint16>(v)
                      : type == ftInteger  ? Fits<qint32>(v)
                      : type == ftLongWord ? Fits<quint32>(v)
                                           : true;
    if (!fits) OutOfRange(QString::number(v));
    return v;
}

bool IsFixedType(TFieldType type) { return type == ftFixedChar || type == ftFixedWideChar || type == ftGuid; }

QString WithoutBlanksAtEnd(const QString& text) {
    qsizetype n = text.size();
    while (n > 0 && text[n - 1] == u' ') --n;
    return n == text.size() ? text : text.left(n);
}

QString TextFor(const TFieldDef& field, const TCell& cell, TFieldType from) {
    // The flags of this system: "X" or nothing. Any other text, "F" too, reads as set.
    if (from == ftBoolean && field.Size == 1) return std::get<qint64>(cell) ? u"X"_s : u""_s;
    const QString text = CellInText(cell, from);
    return IsFixedType(field.DataType) ? WithoutBlanksAtEnd(text) : text;
}

QString CutAtSize(const QString& text, const TFieldDef& field) {
    if (field.Size <= 0 || text.size() <= field.Size || IsMemoType(field.DataType)) return text;
    return text.left(text[field.Size - 1].isHighSurrogate() ? field.Size - 1 : field.Size);
}

} // namespace

// ---- Reading ---------------------------------------------------------------------------------------------------------

QString CellInText(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 1: {
        const qint64 v = std::get<qint64>(cell);
        return type == ftBoolean ? v ? u"True"_s : u"False"_s : QString::number(v);
    }
    case 2: {
        const double v = std::get<double>(cell);
        if (!IsDateType(type)) return FloatInText(v, FormatInvariant());
        const TDateTime t = TDateTime::FromDouble(v);
        return FormatDateTime(type == ftDate   ? u"yyyy-mm-dd"_s
                              : type == ftTime ? u"hh:nn:ss"_s
                                               : u"yyyy-mm-dd hh:nn:ss"_s,
                              t);
    }
    case 3: return std::get<QString>(cell);
    case 4: return ANSIInText(std::get<QByteArray>(cell));
    }
    return {};
}

qint64 CellInWhole(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 1: return std::get<qint64>(cell);
    case 2: return RealInWhole(std::get<double>(cell));
    case 3: {
        const QString& text = std::get<QString>(cell);
        const auto v = TextInIntreg64(text);
        return v ? *v : RealInWhole(TextInReal(text));
    }
    case 4: NoConversion(type, "number");
    }
    return 0;
}

double CellInReal(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 1: return double(std::get<qint64>(cell));
    case 2: return std::get<double>(cell);
    case 3: return TextInReal(std::get<QString>(cell));
    case 4: NoConversion(type, "number");
    }
    return 0;
}

bool CellInBoolean(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 1: return std::get<qint64>(cell) != 0;
    case 2:
        if (IsDateType(type)) NoConversion(type, "Boolean");
        return std::get<double>(cell) != 0;
    case 3: {
        const QString& text = std::get<QString>(cell);
        const QStringView word = QStringView(text).trimmed();
        for (const char* set : {"X", "True", "T", "Yes", "Y"}) {
            if (word.compare(QLatin1String(set), Qt::CaseInsensitive) == 0) return true;
        }
        auto v = TextInFloat(text, FormatInvariant());
        if (!v) v = TextInFloat(text, FormatSettings());
        return v && *v != 0;
    }
    case 4: NoConversion(type, "Boolean");
    }
    return false;
}

TDateTime CellInDateTime(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 1:
        if (type == ftBoolean) NoConversion(type, "date");
        return TDateTime::FromDouble(double(std::get<qint64>(cell)));
    case 2: return TDateTime::FromDouble(std::get<double>(cell));
    case 3: return TextInDateTime(std::get<QString>(cell));
    case 4: NoConversion(type, "date");
    }
    return {};
}

QByteArray CellInBytes(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 0: return {};
    case 3: return IsWideTextType(type) ? std::get<QString>(cell).toUtf8() : TextInANSI(std::get<QString>(cell));
    case 4: return std::get<QByteArray>(cell);
    }
    NoConversion(type, "bytes");
}

QVariant CellInVariant(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 1: {
        const qint64 v = std::get<qint64>(cell);
        if (type == ftBoolean) return QVariant(v != 0);
        return type == ftLargeint || type == ftAutoInc || type == ftLongWord ? QVariant(v) : QVariant(int(v));
    }
    case 2: {
        const double v = std::get<double>(cell);
        return IsDateType(type) ? QVariant(TDateTime::FromDouble(v)) : QVariant(v);
    }
    case 3: return std::get<QString>(cell);
    case 4: return std::get<QByteArray>(cell);
    }
    return {};
}

// ---- Writing ---------------------------------------------------------------------------------------------------------

TTypedCell VariantInTypedCell(const QVariant& value) {
    if (value.isNull()) return {};
    const int type = value.typeId();
    switch (type) {
    case QMetaType::QString: return {*static_cast<const QString*>(value.constData()), ftWideString};
    case QMetaType::Int: return {qint64(*static_cast<const int*>(value.constData())), ftInteger};
    case QMetaType::Double: return {*static_cast<const double*>(value.constData()), ftFloat};
    case QMetaType::Bool: return {qint64(value.toBool()), ftBoolean};
    case QMetaType::Float: return {value.toDouble(), ftFloat};
    case QMetaType::ULongLong:
    case QMetaType::ULong: {
        const quint64 v = value.toULongLong();
        if (v <= quint64(std::numeric_limits<qint64>::max())) return {qint64(v), ftLargeint};
        return {double(v), ftFloat};
    }
    case QMetaType::LongLong:
    case QMetaType::Long:
    case QMetaType::UInt:
    case QMetaType::Short:
    case QMetaType::UShort:
    case QMetaType::Char:
    case QMetaType::SChar:
    case QMetaType::UChar: return {value.toLongLong(), ftLargeint};
    case QMetaType::QByteArray: return {value.toByteArray(), ftBlob};
    case QMetaType::QChar: return {QString(value.toChar()), ftWideString};
    case QMetaType::QDate:
    case QMetaType::QDateTime: return {TDateTime::FromVariant(value).ToDouble(), ftDateTime};
    case QMetaType::QTime: return {value.toTime().msecsSinceStartOfDay() / 86400000.0, ftTime};
    }
    if (type == qMetaTypeId<TDateTime>()) return {TDateTime::FromVariant(value).ToDouble(), ftDateTime};
    if (value.canConvert<QString>()) return {value.toString(), ftWideString};
    throw EDatabaseError(u"A value of type %1 cannot stand in a field"_s.arg(QLatin1String(value.typeName())));
}

TCell ConvertCell(const TCell& cell, TFieldType from, const TFieldDef& field) {
    if (IsNull(cell)) return {};
    const TCellKind kind = KindOf(field.DataType);
    if (kind == ckText) return CutAtSize(TextFor(field, cell, from), field);
    if (const QString* text = std::get_if<QString>(&cell); text && text->isEmpty()) return {};
    switch (kind) {
    case ckWhole:
        if (field.DataType == ftBoolean) return qint64(CellInBoolean(cell, from));
        return WholeFor(field.DataType, CellInWhole(cell, from));
    case ckReal:
        if (IsDateType(field.DataType)) return DaysFor(field.DataType, CellInDateTime(cell, from).ToDouble());
        return RealFor(field, CellInReal(cell, from));
    case ckBytes: return CellInBytes(cell, from);
    default: return {};
    }
}

TCell VariantInCell(const QVariant& value, const TFieldDef& field) {
    const TTypedCell v = VariantInTypedCell(value);
    return ConvertCell(v.Cell, v.Type, field);
}

std::optional<TCell> VariantInKey(const QVariant& value, const TFieldDef& field) {
    // The two kinds that nearly all searches use.
    if (value.typeId() == QMetaType::QString && KindOf(field.DataType) == ckText && !IsFixedType(field.DataType)) {
        return *static_cast<const QString*>(value.constData());
    }
    if (value.typeId() == QMetaType::Int && field.DataType == ftInteger && !value.isNull()) {
        return qint64(*static_cast<const int*>(value.constData()));
    }
    try {
        const TTypedCell v = VariantInTypedCell(value);
        if (IsNull(v.Cell)) return TCell();
        if (KindOf(field.DataType) == ckText) return TextFor(field, v.Cell, v.Type);
        if (KindOf(field.DataType) == ckWhole && field.DataType != ftBoolean && v.Cell.index() != 1) {
            const double real = CellInReal(v.Cell, v.Type);
            if (real != std::nearbyint(real)) return {}; // no row holds a fraction
        }
        return ConvertCell(v.Cell, v.Type, field);
    } catch (const EConvertError&) {
    } catch (const EDatabaseError&) {
    }
    return {}; // a text that is no number equals no number
}

// ---- Order -----------------------------------------------------------------------------------------------------------

int CompareReals(double a, double b) {
    if (a < b) return -1;
    if (a > b) return 1;
    if (a == b) return 0;
    return int(std::isnan(b)) - int(std::isnan(a)); // what is no number comes before all numbers
}

int CompareTexts(const QString& a, const QString& b, bool ignoreCase) {
    if (a.constData() == b.constData() && a.size() == b.size()) return 0;
    return QStringView(a).compare(b, ignoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive);
}

int CompareCells(const TCell& a, const TCell& b, bool ignoreCase) {
    const QString* textA = std::get_if<QString>(&a);
    const QString* textB = std::get_if<QString>(&b);
    if (textA || textB) {
        static const QString empty;
        return CompareTexts(textA ? *textA : empty, textB ? *textB : empty, ignoreCase);
    }
    if (IsNull(a) || IsNull(b)) return int(IsNull(b)) - int(IsNull(a));
    if (a.index() == 1)
        return std::get<qint64>(a) < std::get<qint64>(b) ? -1 : std::get<qint64>(a) > std::get<qint64>(b);
    if (a.index() == 2) return CompareReals(std::get<double>(a), std::get<double>(b));
    return std::get<QByteArray>(a).compare(std::get<QByteArray>(b));
}
