// The text forms of values in stored files and edit controls.
#include "KSComponents/text/Conversii.h"

#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <limits>

QString IntInText(qint64 n) { return QString::number(n); }

int TextInIntDef(const QString& text, int implicit) {
    if (text.isEmpty()) return implicit;
    if (const auto n = TextInIntreg(text)) return *n;
    throw EConvertError(u"\"%1\" nu este un numar intreg"_s.arg(text));
}

int TextInInt(const QString& text) { return TextInIntDef(text, 0); }

int IntregDinText(const QString& text) {
    if (const auto n = TextInIntreg(text)) return *n;
    throw EConvertError(u"'%1' is not a valid integer value"_s.arg(text));
}

bool EsteIntreg(const QString& text) { return TextInIntreg(text).has_value(); }

QString BoolInText(bool b) { return b ? u"1"_s : u"0"_s; }

bool TextInBool(const QString& text, bool implicit) {
    const auto n = TextInIntreg(text);
    return n ? *n > 0 : implicit;
}

QString FloatInTextPunct(double x) { return FloatInTextExact(x); }

QString FloatInTextCuSeparator(QChar separator, double x) { return FloatInText(x, separator); }

namespace {
std::optional<double> CitesteNumar(const QString& text) {
    if (const auto v = TextInFloat(text, u'.')) return v;
    const QChar separator = FormatSettings().DecimalSeparator;
    return separator == u'.' ? std::nullopt : TextInFloat(text, separator);
}
} // namespace

bool EsteNumar(const QString& text) { return CitesteNumar(text).has_value(); }

double TextPunctInFloat(const QString& text) { return TextPunctInFloatDef(text, 0); }

double TextPunctInFloatDef(const QString& text, double implicit) { return CitesteNumar(text).value_or(implicit); }

double TextInFloatDef(const QString& text, double implicit, const TFormatSettings& f) {
    return TextInFloat(text, f).value_or(implicit);
}

double TextInFloatNAN(const QString& text, double implicit) {
    constexpr double celMaiMare = std::numeric_limits<float>::max();
    if (text.isEmpty() || text == u"NAN") return implicit;
    if (text == u"INF") return celMaiMare;
    if (text == u"-INF") return -celMaiMare;
    return TextPunctInFloat(text);
}

namespace {
std::optional<double> CitesteCuFormat(QString text, const TFormatSettings& f) {
    text.replace(u'.', f.DecimalSeparator);
    text.replace(u',', f.DecimalSeparator);
    return TextInFloat(text, f);
}
} // namespace

double TextInFloatCuFormat(const QString& text, const TFormatSettings& f) {
    if (const auto v = CitesteCuFormat(text, f)) return *v;
    throw EConvertError(u"\"%1\" nu este un numar"_s.arg(text));
}

double TextInFloatCuFormatDef(const QString& text, const TFormatSettings& f, double implicit) {
    return CitesteCuFormat(text, f).value_or(implicit);
}

QString DataOraInText(TDateTime t) { return FormatDateTime(u"yyyy.mm.dd hh:nn:ss:zzz"_s, t); }

TDateTime TextInDataOra(const QString& text) {
    const auto parte = [&text](int loc, int lungime) { // 0 when missing or no number
        return loc < text.size() ? QStringView(text).mid(loc, lungime).toInt() : 0;
    };
    const TDateTime::TParti parti{parte(0, 4),  parte(5, 2),  parte(8, 2), parte(11, 2),
                                  parte(14, 2), parte(17, 2), parte(20, 3)};
    if (parti.Year == 0) return {};
    if (const auto t = TDateTime::FromParti(parti)) return *t;
    throw EConvertError(u"\"%1\" nu este o data"_s.arg(text));
}

namespace {
enum TFelVariant { felNull, felBool, felIntreg, felReal, felData, felText };

TFelVariant FelulVariantului(const QVariant& v) {
    if (!v.isValid()) return felNull;
    switch (v.typeId()) {
    case QMetaType::Nullptr: return felNull;
    case QMetaType::Bool: return felBool;
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::Long:
    case QMetaType::ULong:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
    case QMetaType::Short:
    case QMetaType::UShort:
    case QMetaType::SChar:
    case QMetaType::UChar: return felIntreg;
    case QMetaType::Double:
    case QMetaType::Float: return felReal;
    case QMetaType::QDateTime:
    case QMetaType::QDate: return felData;
    default: return v.typeId() == qMetaTypeId<TDateTime>() ? felData : felText;
    }
}
} // namespace

QString VariantFloatInText(const QVariant& v) {
    switch (FelulVariantului(v)) {
    case felNull: return {};
    case felData: return FloatInTextPunct(TDateTime::FromVariant(v).ToDouble());
    case felText: return FloatInTextPunct(TextPunctInFloat(v.toString()));
    default: return FloatInTextPunct(v.toDouble());
    }
}

QVariant TextInVariantFloat(const QString& text) {
    return text.isEmpty() || text == u"NAN" ? QVariant() : QVariant(TextInFloatNAN(text));
}

TTextCuTip VariantInTextCuTip(const QVariant& v, bool nullCaString) {
    switch (FelulVariantului(v)) {
    case felNull: return {QString(), nullCaString ? u"string"_s : u"null"_s};
    case felBool: return {BoolInText(v.toBool()), u"bool"_s};
    case felIntreg: return {IntInText(v.toLongLong()), u"int"_s};
    case felReal: return {FloatInTextPunct(v.toDouble()), u"float"_s};
    case felData: return {DataOraInText(TDateTime::FromVariant(v)), u"datetime"_s};
    case felText: break;
    }
    return {v.toString(), u"string"_s};
}

QVariant TextCuTipInVariant(const QString& text, const QString& tip, bool altTipNull) {
    if (tip == u"string") return text;
    if (tip == u"bool") return TextInBool(text);
    if (tip == u"int") {
        if (const auto n = TextInIntreg64(text); n && *n != int(*n)) return *n; // written from a wider type
        return TextInInt(text);
    }
    if (tip == u"float") return TextInFloatNAN(text);
    if (tip == u"datetime") return TextInDataOra(text);
    return tip == u"null" || altTipNull ? QVariant() : QVariant(text);
}
