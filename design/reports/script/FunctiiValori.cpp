// The "NV_" functions that need no engine: conversions, rounding, dates, texts, expressions, and writing a text file.
#include "KSComponents/data/Conditii.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Expresii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Texte.h"
#include "design/reports/script/Functions.h"
#include "platform/base/Cai.h"
#include "platform/script/Script.h"
#include "platform/script/ScriptOps.h"

#include <QRegularExpression>
#include <QSaveFile>
#include <QStringEncoder>

namespace {

using V = ScriptValue;

// Comes to 67108864 characters.
constexpr qint64 LungimeMaxima = 64 << 20; // of a text whose length a script asks for

int Intreg(const V& valoare) {
    // Values beyond int stop at its limits instead of wrapping: 3000000000 gives 2147483647.
    return int(std::clamp<qint64>(valoare.ToInt(), std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

qsizetype Lungime(const V& valoare) {
    // Too long a length is an error, raised before memory is asked for, but a negative one counts
    // as 0 below.
    if (valoare.ToInt() > LungimeMaxima) throw EArgumentOutOfRangeException(u"Out of memory"_s);
    return std::max<qint64>(valoare.ToInt(), 0);
}

Qt::CaseSensitivity Litere(const V& ignora) { return ignora.ToBool() ? Qt::CaseInsensitive : Qt::CaseSensitive; }

QStringList Texte(const V& tablou) {
    QStringList texte;
    for (const V& element : tablou.Items()) texte.append(element.ToText());
    return texte;
}

V IntToHex(ScriptCall& c) {
    const qint64 valoare = c[0].ToInt();
    // A value that fits in 32 bits is written from its 32-bit form, a larger one from all 64:
    // -2147483649 gives FFFFFFFF7FFFFFFF.
    const quint64 biti = valoare == qint32(valoare) ? quint32(valoare) : quint64(valoare); // -1 is FFFFFFFF
    // The digits are a minimum: 255 with 4 gives "00FF", and with 1 still "FF", as
    // rightJustified() doesn't cut.
    return QString::number(biti, 16).toUpper().rightJustified(Lungime(c[1]), u'0');
}

V StrToIntDef(ScriptCall& c) {
    ScriptOps::TNumber numar;
    // The text has to be a number and a whole one: "12" gives 12, while "abc" and "12.5" give the
    // default. The default is returned as the script passed it.
    return ScriptOps::ReadNumber(c[0].ToText(), FormatInvariant(), numar) && numar.Whole ? V(c[0].ToInt()) : c[1];
}

V Rotunjeste(ScriptCall& c) {
    // Limited to int before the test, so a huge digit such as 4294967298 fails it instead of
    // wrapping round to 2.
    const int cifra = Intreg(c[1]);
    if (cifra < -20 || cifra > 20) throw EArgumentOutOfRangeException(u"Invalid argument"_s);
    return RoundTo(c[0].ToDouble(), cifra);
}

V PosEx(ScriptCall& c) {
    const QString cautat = c[0].ToText();
    const qint64 start = c[2].ToInt();
    // Script positions start at 1 and Qt's at 0, hence the two shifts, and Qt's -1 for "not found"
    // becomes 0. Looking for "a" in "banana" from 3 searches from index 2, finds index 3 and
    // returns 4. An empty search text or a start below 1 gives 0.
    return cautat.isEmpty() || start < 1 ? 0 : c[1].ToText().indexOf(cautat, start - 1) + 1;
}

V Param(ScriptCall& c) {
    const QString separator = c[2].ToText();
    // Of a longer separator the first character counts, and an empty one means a comma.
    return CampDelimitat(c[0].ToText(), Intreg(c[1]), separator.isEmpty() ? u',' : separator[0]);
}

template <Qt::CaseSensitivity litere>
V Inlocuieste(ScriptCall& c) {
    QString text = c[0].ToText();
    // An empty search text leaves the text as it is; Qt's replace() would insert the new text
    // between all the characters.
    if (const QString vechi = c[1].ToText(); !vechi.isEmpty()) text.replace(vechi, c[2].ToText(), litere);
    return text;
}

V SplitString(ScriptCall& c) {
    const QString text = c[0].ToText(), separator = c[1].ToText();
    // split() would turn an empty text into one empty piece; the script gets an array without
    // elements.
    if (text.isEmpty()) return QStringList();
    // An empty separator keeps the text whole, where split() would cut it into characters.
    QStringList bucati = separator.isEmpty() ? QStringList{text} : text.split(separator);
    // Empty pieces go before the trimming, so a piece made of spaces stays, as an empty text: "a,
    // ,,b" cut at the comma gives "a", "" and "b" when both switches are on.
    if (c[3].ToBool()) bucati.removeAll(QString());
    if (c[2].ToBool())
        for (QString& bucata : bucati) bucata = TrimText(bucata).toString();
    return bucati;
}

// Returns the smaller or the larger of two values, as "ordine" says, by the comparison of the script language.
template <ScriptOps::EOrder ordine>
V Extrem(ScriptCall& c) {
    ScriptPlainContext context;
    // When the first value doesn't stand in the wanted order to the second, the second is
    // returned, and so for equal values too.
    return ScriptOps::Order(c[0], c[1], context) == ordine ? c[0] : c[1];
}

V EvaluateExpr(ScriptCall& c) {
    const QString expresie = c[0].ToText();
    std::vector<double> valori;
    // Names and values are matched by position, so the two arrays have to be in the same order.
    for (const V& valoare : c[2].Items()) valori.push_back(valoare.ToDouble());
    const std::optional<double> rezultat = EvalueazaExpresieCuVariabile(expresie, Texte(c[1]), valori);
    // An expression that gives no result stops the script with its own text in the message,
    // instead of passing as 0.
    if (!rezultat) throw Exception(u"Wrong expression \"%1\" for NV_EvaluateExpr()"_s.arg(expresie));
    return *rezultat;
}

V WriteUnicodeStringToFile(ScriptCall& c) {
    TStringList linii;
    linii.SetText(c[0].ToText());
    // The encoder writes no byte order mark by default, so the mark is put in front of the text
    // and encoded with it. The line list before it settles the line ends.
    const QByteArray continut = QStringEncoder(QStringEncoder::Utf16LE)(QChar::ByteOrderMark + linii.Text());
    // QSaveFile writes beside the target and replaces it at commit(), so a failure on the way
    // leaves an earlier file untouched.
    QSaveFile fisier(CalePeDisc(c[1].ToText()));
    // The three steps stop at the first that fails, and a short write counts as failure. The
    // script sees an exception and not false.
    if (!fisier.open(QIODevice::WriteOnly) || fisier.write(continut) != continut.size() || !fisier.commit())
        throw Exception(c[1].ToText() + u": "_s + fisier.errorString());
    return true;
}

V RegExIsMatch(ScriptCall& c) {
    const QRegularExpression expresie(c[1].ToText());
    if (!expresie.isValid()) throw EConvertError(u"Error in regular expression: "_s + expresie.errorString());
    // Empty matches don't count, and since the first may be empty the search goes on through the
    // rest: "a*" is true for "baa" and false for "bbb".
    for (const QRegularExpressionMatch& gasit : expresie.globalMatch(c[0].ToText()))
        if (gasit.capturedLength() > 0) return true;
    return false;
}

// NV_Ceil in here rounds towards the larger number, so 2.1 gives 3 and -2.1 gives -2.
void AdaugaNumerele(ScriptRegistry& registru) {
    AdaugaFunctii(registru, u"ctConv"_s,
                  {{u"function NV_IntToHex(Value, Digits: Integer): String"_s, IntToHex},
                   {u"function NV_StrToIntDef(AText: String; ADefault: Integer): Integer"_s, StrToIntDef},
                   {u"function NV_FloatToStrDot(AValue: Double): String"_s,
                    [](ScriptCall& c) -> V { return FloatInTextCuSeparator(u'.', c[0].ToDouble()); }}});
    AdaugaFunctii(registru, u"ctMath"_s,
                  {{u"function NV_RoundTo(AValue: Extended; ADigit: Integer): Extended"_s, Rotunjeste,
                    u" Rotunjeste cu numarul de cifre specificate in ADigit.\r\n"
                    "Daca ADigit este negativ se rotunjeste cu numarul de cifre in dreapta virgulei."_s},
                   {u"function NV_Ceil(AValue: Extended): Integer"_s,
                    [](ScriptCall& c) -> V { return V(std::ceil(c[0].ToDouble())).ToInt(); }, u" Rotunjeste in sus."_s},
                   {u"function NV_StartsWith(ASubText, AText: String; AIgnoreCase: Boolean = False): Boolean"_s,
                    [](ScriptCall& c) -> V {
                        // An empty ASubText fits every text, and is settled before Qt is asked;
                        // NV_EndsWith does the same.
                        return c[0].ToText().isEmpty() || c[1].ToText().startsWith(c[0].ToText(), Litere(c[2]));
                    }},
                   {u"function NV_EndsWith(ASubText, AText: String; AIgnoreCase: Boolean = False): Boolean"_s,
                    [](ScriptCall& c) -> V {
                        return c[0].ToText().isEmpty() || c[1].ToText().endsWith(c[0].ToText(), Litere(c[2]));
                    }},
                   {u"function NV_Min(const AValue1, AValue2: Variant): Variant"_s, Extrem<ScriptOps::oLess>},
                   {u"function NV_Max(const AValue1, AValue2: Variant): Variant"_s, Extrem<ScriptOps::oGreater>}});
    // NV_IncYear adds years as months, and limits them to 10000 either way so that the product
    // with 12 stays within int: at most 120000 months.
    AdaugaFunctii(
        registru, u"ctDate"_s,
        {{u"function NV_IncYear(AValue: TDateTime; ANumberOfYears: Integer = 1): TDateTime"_s,
          [](ScriptCall& c) -> V { return c[0].ToDateTime().AddMonths(12 * std::clamp(Intreg(c[1]), -10000, 10000)); },
          {}},
         {u"function NV_DateTimeToStrSQL(AValue: TDateTime): String"_s,
          [](ScriptCall& c) -> V { return DataOraInTextSQL(true, c[0].ToDateTime()); },
          {}}});
}

void AdaugaTextele(ScriptRegistry& registru) {
    // NV_StringOfChar repeats the first character of its text alone, so "ab" three times gives
    // "aaa", and an empty text stays empty. Its count passes through Lungime, which refuses
    // lengths over the limit and takes negative ones as 0.
    AdaugaFunctii(
        registru, u"ctString"_s,
        {{u"function NV_PosEx(SubStr, Str: String; Offset: Integer): Integer"_s, PosEx},
         {u"function NV_Param(Str: String; Index: Integer; Separator: Char = ','): String"_s, Param},
         {u"function NV_ReplaceStr(AText, AFromText, AToText: String): String"_s, Inlocuieste<Qt::CaseSensitive>,
          u" Tine cont de majuscule la inlocuire."_s},
         {u"function NV_ReplaceText(AText, AFromText, AToText: String): String"_s, Inlocuieste<Qt::CaseInsensitive>,
          u" Nu tine cont de majuscule la inlocuire."_s},
         {u"function NV_StringOfChar(AChar: Char; ACount: Integer): String"_s,
          [](ScriptCall& c) -> V { return c[0].ToText().left(1).repeated(Lungime(c[1])); },
          {}},
         {u"function NV_SplitString(AString, ASeparator: String; ATrimAll: Boolean = True; "
          "AExcludeEmpty: Boolean = True): array of String"_s,
          SplitString,
          {}},
         {u"function NV_StrInArray(AStr: String; StringsArray: array of String; CaseSensitive: Boolean = True; "
          "WithTrim: Boolean = False): Boolean"_s,
          [](ScriptCall& c) -> V { return TextInTablou(c[0].ToText(), Texte(c[1]), c[2].ToBool(), c[3].ToBool()); },
          {}}});
}

void AdaugaRestul(ScriptRegistry& registru) {
    AdaugaFunctii(
        registru, u"Nilvo"_s,
        {{u"function NV_IfThen(ACondition: Boolean; ATrueValue, AFalseValue: Variant): Variant"_s,
          [](ScriptCall& c) -> V { return c[0].ToBool() ? c[1] : c[2]; },
          {}},
         {u"function NV_MilimeterToInch16(Value: Double): String"_s,
          [](ScriptCall& c) -> V { return MmInInchFractii(false, c[0].ToDouble()); },
          u" Transforma din milimetri in inch pana la 1/16"_s},
         {u"function NV_EvaluateExpr(const AExpression: String; const AVarNames, AVarValues: Variant): Double"_s,
          EvaluateExpr, u" Evalueaza expresia din AExpression in AValue folosint lista de variabile si valorile lor"_s},
         {u"function NV_WriteAnsiStringToFile(AText, AFile: String): Boolean"_s,
          [](ScriptCall& c) -> V {
              // The script gets true as soon as this returns, and nothing that it may give back is
              // looked at.
              ScrieTextInFisier(c[0].ToText(), c[1].ToText());
              return true;
          }},
         {u"function NV_WriteUnicodeStringToFile(AText, AFile: String): Boolean"_s, WriteUnicodeStringToFile},
         {u"function NV_StringInStringList(const AString, AStringList: String): Boolean"_s,
          [](ScriptCall& c) -> V { return TextInRanduri(c[0].ToText(), c[1].ToText(), true); },
          u" AStringList is a list of strings separated by at least LF (ASCII 10). Strings are trimmed before comparing."_s},
         {u"function NV_RegExIsMatch(const Input, Pattern: String): Boolean"_s, RegExIsMatch, u" PCRE RegEx"_s}});
}

} // namespace

void InregistreazaFunctiiValori(ScriptRegistry& registru) {
    AdaugaNumerele(registru);
    AdaugaTextele(registru);
    AdaugaRestul(registru);
}
