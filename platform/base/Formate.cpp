// Numbers and dates as texts and back, without QLocale on the way: std::to_chars and from_chars do the digits, the
// format settings only the separators.
#include "platform/base/Formate.h"

#include "platform/base/Exception.h"

#include <QLocale>
#include <QVarLengthArray>
#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

// ---- The process's formats ------------------------------------------------------------------------------------------

namespace {
// The patterns of the system's locale, rewritten for FormatDateTime: two digits a part, four for the year, 24 hours, no
// words. Empty when months or days are named or words stand between the parts.
QString RescriePattern(const QString& pattern, const QString& litere, const QStringList& parti) {
    // Works run by run: a run of one pattern letter is replaced by its fixed form whatever its
    // length, so "d/M/yy" becomes "dd/mm/yyyy". Other runs are separators and are copied.
    QString rezultat;
    int gasite = 0;
    for (qsizetype i = 0; i < pattern.size();) {
        const QChar c = pattern[i];
        qsizetype capat = i + 1;
        while (capat < pattern.size() && pattern[capat] == c) ++capat;
        const qsizetype parte = litere.indexOf(c.toLower());
        // Leaves the loop without refusing: if all parts came before the word the pattern is still
        // good, and if some are missing the count at the end rejects it.
        if (c == u'\'') break; // a word, such as "year" after the date
        if (parte >= 0) {
            // Three or more letters mean a name, as in "MMM" or "dddd"; only the year may be
            // longer than two.
            if (c.toLower() != u'y' && capat - i > 2) return {};
            rezultat += parti[parte];
            ++gasite;
        } else if (!QStringView(u"aApPt").contains(c)) { // neither "AM" nor a time zone
            rezultat += pattern.mid(i, capat - i);
        }
        i = capat;
    }
    // Trimming takes away the blank that stood before a dropped "AP" or time zone.
    return gasite == parti.size() ? rezultat.trimmed() : QString();
}

TFormatSettings FormateleSistemului() {
    const QLocale sistem = QLocale::system();
    // Starting from the invariant formats gives a usable value to each pattern that RescriePattern
    // turns down.
    TFormatSettings f = FormatInvariant();
    f.DecimalSeparator = sistem.decimalPoint().isEmpty() ? QChar(u'.') : sistem.decimalPoint()[0];
    f.ThousandSeparator = sistem.groupSeparator().isEmpty() ? QChar(u' ') : sistem.groupSeparator()[0];
    f.Language = sistem.name();
    const QString data =
        RescriePattern(sistem.dateFormat(QLocale::ShortFormat), u"dmy"_s, {u"dd"_s, u"mm"_s, u"yyyy"_s});
    if (!data.isEmpty()) f.ShortDateFormat = data;
    // Qt writes minutes as "m", but FormatDateTime reads "m" as the month, hence "nn".
    const QString ora = RescriePattern(sistem.timeFormat(QLocale::LongFormat), u"hms"_s, {u"hh"_s, u"nn"_s, u"ss"_s});
    if (!ora.isEmpty()) f.LongTimeFormat = ora;
    return f;
}

TFormatSettings& FormateProces() {
    // Built from the system's locale at the first use. FormatSettings hands out a reference to
    // this one object, so whoever holds it sees what SetFormatSettings assigns later.
    static TFormatSettings f = FormateleSistemului();
    return f;
}
} // namespace

const TFormatSettings& FormatSettings() { return FormateProces(); }

void SetFormatSettings(const TFormatSettings& f) { FormateProces() = f; }

const TFormatSettings& FormatInvariant() {
    static const TFormatSettings f{u'.', u',', u"yyyy-mm-dd"_s, u"hh:nn:ss"_s, u"C"_s};
    return f;
}

// ---- Numbers to texts -----------------------------------------------------------------------------------------------

namespace {
// A number's significant digits without zeros at the end: 0.d1d2d3… × 10^Punct. Zero has none.
struct TCifre {
    // The shortest text that reads back to a double needs at most 17 digits.
    char Cifre[18];
    int Numar = 0;
    // 123.45 is "12345" with Punct 3; 0.00123 is "123" with Punct -2.
    int Punct = 0;
    bool Negativ = false;

    enum TCate { Cincisprezece, Toate }; // at most 15 digits, or all that it takes to read v back

    explicit TCifre(double v, TCate cate = Cincisprezece) { // v must be finite
        // Zero has to leave here: Citeste drops zeros from the end until it meets another digit,
        // and zero has no other. It also takes the sign off a negative zero.
        if (v == 0) return;
        char text[32];
        char* capat = std::to_chars(text, text + sizeof text, v, std::chars_format::scientific).ptr;
        Citeste(text, capat);
        // The shortest digits that read back to v are also its 15 significant ones whenever they are that few.
        if (Numar <= 15 || cate == Toate) return;
        // Precision 14 means one digit before the point and 14 after it. The sum 0.1 + 0.2 has 17
        // shortest digits, 0.30000000000000004; with 15 it is "3" with Punct 0, so 0.3.
        capat = std::to_chars(text, text + sizeof text, v, std::chars_format::scientific, 14).ptr;
        Citeste(text, capat);
    }

    // Places outside the kept digits read as "0", so the writers can ask for leading zeros and for
    // zeros after the last digit without tests of their own.
    char Cifra(int i) const { return i >= 0 && i < Numar ? Cifre[i] : '0'; }

    // Rounds half away from zero to this many digits after the point.
    void Rotunjeste(int zecimale) {
        // The number of digits that remain, counted from the first. The rounding looks at decimal
        // digits, not at the binary value: 1.005 to two places keeps 3 of "1005", meets the "5"
        // and gives 1.01, although the double itself lies slightly below 1.005.
        const int pastrate = Punct + zecimale;
        if (pastrate >= Numar) return;
        // A negative count means that the first digit stands at least two places below the last
        // one kept, too small to round up. At exactly 0 it can still do so: 0.06 to one place
        // becomes 0.1.
        const bool inSus = pastrate >= 0 && Cifre[pastrate] >= '5';
        Numar = std::max(pastrate, 0);
        if (inSus) {
            while (Numar > 0 && Cifre[Numar - 1] == '9') --Numar;
            if (Numar > 0) {
                ++Cifre[Numar - 1];
            } else {
                // Only nines were left, or nothing: 9.99 to one place loses all its digits and
                // becomes "1" with Punct 2, which is 10.
                Cifre[Numar++] = '1';
                ++Punct;
            }
        }
        while (Numar > 0 && Cifre[Numar - 1] == '0') --Numar;
        // Brings a number rounded away to the form of zero. Negativ stays as it was, so a writer
        // has to look at Numar before it puts a minus.
        if (Numar == 0) Punct = 0;
    }

private:
    void Citeste(const char* p, const char* capat) { // "-d.ddde+dd"
        Negativ = *p == '-';
        if (Negativ) ++p;
        Numar = 0;
        for (; *p != 'e'; ++p) {
            if (*p != '.') Cifre[Numar++] = *p;
        }
        while (Cifre[Numar - 1] == '0') --Numar;
        // from_chars does not accept a plus sign, so the exponent's sign is read by hand and its
        // digits from p + 2.
        const bool exponentNegativ = p[1] == '-';
        int exponent = 0;
        std::from_chars(p + 2, capat, exponent);
        // One more than the exponent, because the text has one digit before the point and TCifre
        // none.
        Punct = (exponentNegativ ? -exponent : exponent) + 1;
    }
};

// These words do not depend on the format settings, and TextInFloat does not read them back.
QString TextNefinit(double v) { return std::isnan(v) ? u"NAN"_s : v > 0 ? u"INF"_s : u"-INF"_s; }
} // namespace

namespace {
QString FormatGeneral(double v, QChar separator, TCifre::TCate cate) {
    if (!std::isfinite(v)) return TextNefinit(v);
    // The longest text fits well: sign, "0", separator, four zeros and 17 digits make 24
    // characters.
    QChar text[40];
    QChar* p = text;
    const auto scrie = [&p](char c) { *p++ = QLatin1Char(c); };
    // The size is tested first because converting a double beyond the range of int is undefined.
    // Negative zero leaves here as "0".
    if (std::abs(v) < 1e9 && v == int(v)) { // whole numbers are the most frequent, and cheaper
        char cifre[12];
        const char* capat = std::to_chars(cifre, cifre + sizeof cifre, int(v)).ptr;
        return QString::fromLatin1(cifre, capat - cifre);
    }
    const TCifre c(v, cate);
    if (c.Negativ) scrie('-');
    // Plain notation reaches from 0.00001 (Punct -4) to 15 digits before the point; 1e15 has Punct
    // 16 and becomes "1E15", 0.000001 becomes "1E-6".
    if (c.Punct > 15 || c.Punct < -4) {
        scrie(c.Cifre[0]);
        if (c.Numar > 1) *p++ = separator;
        for (int i = 1; i < c.Numar; ++i) scrie(c.Cifre[i]);
        scrie('E');
        char exponent[8];
        const char* capat = std::to_chars(exponent, exponent + sizeof exponent, c.Punct - 1).ptr;
        for (const char* e = exponent; e != capat; ++e) scrie(*e);
    } else {
        // 0.05 has Punct -1: a "0", the separator, one more zero for the place that Punct skips,
        // then the "5". For 1.5e12 the loop over Punct fills the places after "15" with zeros from
        // Cifra.
        if (c.Punct <= 0) scrie('0');
        for (int i = 0; i < c.Punct; ++i) scrie(c.Cifra(i));
        if (c.Numar > c.Punct) *p++ = separator;
        for (int i = std::min(c.Punct, 0); i < 0; ++i) scrie('0');
        for (int i = std::max(c.Punct, 0); i < c.Numar; ++i) scrie(c.Cifre[i]);
    }
    return QString(text, p - text);
}
} // namespace

QString FloatInText(double v, const TFormatSettings& f) {
    return FormatGeneral(v, f.DecimalSeparator, TCifre::Cincisprezece);
}

QString FloatInText(double v, QChar separatorZecimal) {
    return FormatGeneral(v, separatorZecimal, TCifre::Cincisprezece);
}

// Keeps up to 17 digits, so TextInFloat with "." gets the same value back; FloatInText stops at 15
// and may lose the last bits.
QString FloatInTextExact(double v) { return FormatGeneral(v, u'.', TCifre::Toate); }

namespace {
// One section of a number format: first counts the digits that it asks for, then writes a number along its characters.
class TImagine {
public:
    // "#,##0.00" gives FIntregi 4, FMinIntregi 1, FZecimale 2 and FMinZecimale 2. Only a view of
    // the format is kept, so its text must outlive this object.
    explicit TImagine(QStringView format) : FFormat(format) {
        Parcurge([this](QStringView bucata, TFel fel) {
            if (fel == felPunct) FPunct = true;
            if (fel == felMii) FMii = true;
            if (fel == felExponent) FExponent = true;
            if (fel != felCifra) return;
            if (FPunct) {
                ++FZecimale;
                // The last "0" sets the minimum: a "#" before it counts as well, so "0.#0" shows
                // two decimals at least.
                if (bucata[0] == u'0') FMinZecimale = FZecimale;
            } else {
                ++FIntregi;
                // From the first "0" on each further place is obligatory, also a "#".
                if (bucata[0] == u'0' || FMinIntregi > 0) ++FMinIntregi;
            }
        });
    }

    // Rounds to the digits that the section shows; with an exponent the places before the point are all filled.
    void Rotunjeste(TCifre& c) {
        // Zero keeps exponent 0, as it has no first digit that could be moved to the front.
        if (!FExponent || c.Numar == 0) return c.Rotunjeste(FZecimale);
        const int intregi = std::max(FIntregi, 1);
        // 12345 in "0.00E+00" has Punct 5 and one place before the point: FPutere becomes 4, Punct
        // 1, and 1.2345 is rounded to 1.23, written "1.23E+04".
        FPutere = c.Punct - intregi;
        c.Punct = intregi;
        c.Rotunjeste(FZecimale);
        if (c.Punct > intregi) { // 9.99 became 10.0
            --c.Punct;
            ++FPutere;
        }
    }

    QString Scrie(const TCifre& c, bool cuMinus, const TFormatSettings& f) const {
        QString text;
        text.reserve(FFormat.size() + 24);
        // A number that was rounded to zero gets no minus: -0.001 in "0.00" is "0.00".
        if (cuMinus && c.Negativ && c.Numar > 0) text += u'-';
        // As many decimals as the number has, limited by the places and raised to the obligatory
        // ones: in "0.0##" 1.25 keeps two and 1 becomes "1.0".
        const int zecimale = std::max(std::min(c.Numar - c.Punct, FZecimale), FMinZecimale);
        // Without an obligatory place 0.5 has nothing to write before the point, so "#.0" gives
        // ".5".
        int ramase = std::max({c.Punct, FMinIntregi, 0}); // digits before the point still to write
        int locuri = FIntregi;                            // places before the point still to pass
        int scrise = 0;                                   // digits after the point
        bool dupaPunct = false;
        const auto scrieIntregi = [&] { // the first place takes the digits that have no place of their own
            // 1234567 in "#,##0" has 7 digits for 4 places: the first place writes "1,234,", the
            // other three one digit each. With 5 the first three places write nothing, because
            // ramase is only 1.
            for (; ramase > locuri; --ramase) {
                // Where ramase exceeds Punct the index is negative and Cifra answers "0"; so 7 in
                // "000" becomes "007".
                text += QLatin1Char(c.Cifra(c.Punct - ramase));
                if (FMii && ramase > 1 && ramase % 3 == 1) text += f.ThousandSeparator;
            }
        };
        Parcurge([&](QStringView bucata, TFel fel) {
            switch (fel) {
            case felText: text += bucata; break;
            case felExponent: ScrieExponent(text, bucata); break;
            case felMii: break;
            case felPunct:
                if (dupaPunct) break;
                dupaPunct = true;
                // Needed for a section without places before the point: 12.5 in ".00" writes its
                // "12" here.
                scrieIntregi();
                // The separator goes together with the decimals: 3 in "0.##" is "3", not "3.".
                if (zecimale > 0) text += f.DecimalSeparator;
                break;
            case felCifra:
                if (!dupaPunct) {
                    --locuri;
                    scrieIntregi();
                } else if (scrise < zecimale) {
                    // For 0.05 the index starts at -1, which Cifra answers with the zero after the
                    // point.
                    text += QLatin1Char(c.Cifra(c.Punct + scrise++));
                }
                break;
            }
        });
        return text;
    }

private:
    enum TFel { felText, felCifra, felPunct, felMii, felExponent };

    // The constructor and Scrie both go through this one walk, so the places that are counted are
    // the places that are written. The quotes themselves are not passed on.
    template <class F>
    void Parcurge(F f) const {
        QChar ghilimea;
        for (qsizetype i = 0; i < FFormat.size(); ++i) {
            const QChar c = FFormat[i];
            const QStringView bucata = FFormat.mid(i, 1);
            if (!ghilimea.isNull()) {
                // Only the same kind of quote closes the text; the other kind is a character like
                // any other in between.
                if (c == ghilimea) {
                    ghilimea = QChar();
                } else {
                    f(bucata, felText);
                }
            } else if (c == u'"' || c == u'\'') {
                ghilimea = c;
            } else if (c == u'0' || c == u'#') {
                f(bucata, felCifra);
            } else if (c == u'.') {
                f(bucata, felPunct);
            } else if (c == u',') {
                // One comma anywhere in the section turns on grouping; its own position has no
                // effect.
                f(bucata, felMii);
            } else if (c.toUpper() == u'E' && i + 1 < FFormat.size() &&
                       (FFormat[i + 1] == u'+' || FFormat[i + 1] == u'-')) {
                // The zeros after the sign give the exponent's least width. An "E" without a sign
                // behind it falls through to plain text.
                qsizetype capat = i + 2;
                while (capat < FFormat.size() && FFormat[capat] == u'0') ++capat;
                f(FFormat.mid(i, capat - i), felExponent);
                // Stops on the last character of the exponent, since the loop still adds one.
                i = capat - 1;
            } else {
                f(bucata, felText);
            }
        }
    }

    void ScrieExponent(QString& text, QStringView bucata) const { // "E+00", "E-0"
        text += u'E';
        if (FPutere < 0) {
            text += u'-';
        } else if (bucata[1] == u'+') {
            text += u'+';
        }
        // Pads but does not cut: 4 in "E+00" is "E+04", and 123 is written in full.
        text += QString::number(std::abs(FPutere)).rightJustified(bucata.size() - 2, u'0');
    }

    QStringView FFormat;
    int FIntregi = 0, FMinIntregi = 0, FZecimale = 0, FMinZecimale = 0;
    // Set by Rotunjeste, which therefore has to run before Scrie. It stays 0 for the zero section,
    // which FormatFloat writes without rounding.
    int FPutere = 0; // of ten, beside the exponent
    bool FPunct = false, FMii = false, FExponent = false;
};

enum TSectiune { secPozitiv, secNegativ, secZero };

// A section of the format; empty when it has none.
QStringView Sectiune(QStringView format, int index) {
    // Without any ";" the whole format is the first section, and the other two count as missing.
    if (!format.contains(u';')) return index == secPozitiv ? format : QStringView();
    QChar ghilimea;
    qsizetype inceput = 0;
    for (qsizetype i = 0; i < format.size(); ++i) {
        // Quotes are followed here just as in TImagine, so that a ";" inside quoted text does not
        // end a section.
        const QChar c = format[i];
        if (!ghilimea.isNull()) {
            if (c == ghilimea) ghilimea = QChar();
        } else if (c == u'"' || c == u'\'') {
            ghilimea = c;
        } else if (c == u';') {
            // index counts down at each ";" and is 0 at the end of the section asked for.
            if (index-- == 0) return format.mid(inceput, i - inceput);
            inceput = i + 1;
        }
    }
    // The last section has no ";" behind it. With too few sections index is still above 0 here.
    return index == 0 ? format.mid(inceput) : QStringView();
}
} // namespace

QString FormatFloat(const QString& format, double v, const TFormatSettings& f) {
    const QStringView prima = Sectiune(format, secPozitiv);
    // Infinity and NaN have no digits to place in a format; they and an empty first section get
    // the general form.
    if (prima.isEmpty() || !std::isfinite(v)) return FloatInText(v, f);
    TCifre cifre(v);
    if (cifre.Negativ) {
        // The negative section brings its own sign: -5 in "0.00;(0.00)" is "(5.00)". If rounding
        // leaves nothing, as for -0.001, the number goes on to the first section and from there to
        // the one for zero.
        if (const QStringView negativ = Sectiune(format, secNegativ); !negativ.isEmpty()) {
            TImagine imagine(negativ);
            imagine.Rotunjeste(cifre);
            if (cifre.Numar > 0) return imagine.Scrie(cifre, false, f);
        }
    }
    TImagine imagine(prima);
    imagine.Rotunjeste(cifre);
    // Decided after rounding, so 0.001 in "0.00;;none" takes the third section as well.
    if (cifre.Numar == 0) {
        if (const QStringView zero = Sectiune(format, secZero); !zero.isEmpty())
            return TImagine(zero).Scrie(cifre, false, f);
    }
    return imagine.Scrie(cifre, true, f);
}

// ---- Texts to numbers -----------------------------------------------------------------------------------------------

std::optional<double> TextInFloat(const QString& text, const TFormatSettings& f) {
    return TextInFloat(text, f.DecimalSeparator);
}

std::optional<double> TextInFloat(const QString& text, QChar separatorZecimal) {
    const QStringView cifre = QStringView(text).trimmed();
    QVarLengthArray<char, 64> ascii(cifre.size());
    bool exponent = false;
    for (qsizetype i = 0; i < cifre.size(); ++i) {
        const QChar c = cifre[i];
        // Only this separator is a decimal point. Thousand separators are not skipped but refuse
        // the text, so "1,234.5" with "." gives nothing.
        if (c == separatorZecimal) {
            ascii[i] = '.';
        } else if ((c >= u'0' && c <= u'9') || c == u'-' || c == u'+') {
            ascii[i] = c.toLatin1();
        } else if (c == u'e' || c == u'E') {
            ascii[i] = 'e';
            exponent = true;
        } else {
            return {};
        }
    }
    const char* p = ascii.constData();
    const char* capat = p + ascii.size();
    if (p != capat && *p == '+') {
        // from_chars does not take a plus, so it is stepped over; without the next test "+-5"
        // would be read as -5.
        ++p;
        if (p != capat && *p == '-') return {};
    }
    double v = 0;
    const auto [stop, eroare] = std::from_chars(p, capat, v);
    // An early stop refuses what only begins like a number, such as "1-2" or "1e".
    if (stop != capat || p == capat || eroare == std::errc::invalid_argument) return {};
    if (eroare == std::errc::result_out_of_range) { // too small for a double is 0, too big is no finite value
        // from_chars reports both ends of the range with the same error. With an exponent its sign
        // decides: "1e-400" is 0, "1e400" nothing. Without one the number is small when its first
        // digit other than zero comes after the point.
        const bool preaMic =
            exponent ? std::string_view(p, capat).find("e-") != std::string_view::npos
                     : std::string_view(p, capat).find_first_of("123456789") > std::string_view(p, capat).find('.');
        if (!preaMic) return {};
        return 0;
    }
    return v;
}

namespace {
template <class T>
std::optional<T> CitesteIntreg(const QString& text) {
    QStringView cifre = QStringView(text).trimmed();
    if (cifre.startsWith(u'+')) {
        cifre = cifre.mid(1);
        if (cifre.startsWith(u'-')) return {};
    }
    char ascii[64];
    // An empty text gives nothing, and so does one longer than the buffer, even if it consists of
    // leading zeros.
    if (cifre.isEmpty() || cifre.size() > qsizetype(sizeof ascii)) return {};
    for (qsizetype i = 0; i < cifre.size(); ++i) {
        const char16_t c = cifre[i].unicode();
        // Tested before the cast to char, which would turn U+0131 into "1".
        if (c >= 128) return {};
        ascii[i] = char(c);
    }
    T v = 0;
    const auto [stop, eroare] = std::from_chars(ascii, ascii + cifre.size(), v);
    // Covers a number too large for T as well as one that is followed by other characters.
    if (eroare != std::errc() || stop != ascii + cifre.size()) return {};
    return v;
}
} // namespace

std::optional<int> TextInIntreg(const QString& text) { return CitesteIntreg<int>(text); }

std::optional<qint64> TextInIntreg64(const QString& text) { return CitesteIntreg<qint64>(text); }

// ---- Dates ----------------------------------------------------------------------------------------------------------

QString FormatDateTime(const QString& format, TDateTime t) {
    const TDateTime::TParti parti = t.Parti();
    // The first row that fits wins, so the four-digit year has to stand before the two-digit one.
    const struct {
        char16_t Litera;
        int Cifre;
        int Valoare;
    } bucati[] = {{u'y', 4, parti.Year}, {u'y', 2, parti.Year},   {u'm', 2, parti.Month},  {u'd', 2, parti.Day},
                  {u'h', 2, parti.Hour}, {u'n', 2, parti.Minute}, {u's', 2, parti.Second}, {u'z', 3, parti.MSec}};
    // The copy already holds the separators, and each part overwrites its own letters, so one
    // index serves both texts.
    QString text = format; // every part takes as many places as its letters
    QChar* const scris = text.data();
    for (qsizetype i = 0; i < format.size();) {
        const char16_t litera = format[i].unicode() | 0x20; // lower case, if it is a letter of a part
        qsizetype lungime = 1;
        while (lungime < 4 && i + lungime < format.size() && (format[i + lungime].unicode() | 0x20) == litera)
            ++lungime;
        // Separators and letters too few for a part, such as a single "d", are passed one at a
        // time and stay in the result as they are.
        int trecute = 1;
        for (const auto& b : bucati) {
            if (b.Litera != litera || lungime < b.Cifre) continue;
            int v = b.Valoare;
            // Writes from the last digit backwards: leading places become "0", and a year in two
            // places keeps only its end, 2024 as "24".
            for (int k = b.Cifre; k-- > 0; v /= 10) scris[i + k] = QLatin1Char(char('0' + v % 10));
            trecute = b.Cifre;
            break;
        }
        i += trecute;
    }
    return text;
}

std::optional<TDateTime> TextInData(const QString& text, const TFormatSettings& f) {
    QStringView rest = QStringView(text).trimmed();
    // Takes a number of at most so many digits from the text's front; -1 when there is none.
    const auto numar = [&rest](int cifre, int* cate = nullptr) {
        // The limit on digits lets a format without separators work: "yyyymmdd" cuts "20240131"
        // into 2024, 01 and 31.
        int v = 0, i = 0;
        for (; i < cifre && i < rest.size() && rest[i] >= u'0' && rest[i] <= u'9'; ++i)
            v = v * 10 + rest[i].digitValue();
        rest = rest.mid(i);
        if (cate) *cate = i;
        return i == 0 ? -1 : v;
    };
    // -1 marks a missing part. Nothing tests it here; FromParti refuses it at the end.
    int an = -1, luna = -1, zi = -1;
    for (qsizetype i = 0; i < f.ShortDateFormat.size();) {
        const QChar c = f.ShortDateFormat[i].toLower();
        if (c == u'y' || c == u'm' || c == u'd') {
            int cate = 0;
            (c == u'y' ? an : c == u'm' ? luna : zi) = numar(c == u'y' ? 4 : 2, &cate);
            // One or two digits are a short year: 49 is 2049 and 50 is 1950. Four digits count as
            // written, and three are refused.
            if (c == u'y' && cate < 4) an = cate == 0 || cate == 3 ? -1 : an + (an < 50 ? 2000 : 1900);
            while (i < f.ShortDateFormat.size() && f.ShortDateFormat[i].toLower() == c) ++i;
        } else {
            if (rest.isEmpty()) break; // "yyyy. mm. dd." without its last point
            if (!rest.startsWith(f.ShortDateFormat[i])) return {};
            rest = rest.mid(1);
            ++i;
        }
    }
    int ora = 0, minut = 0, secunda = 0;
    if (!rest.isEmpty()) {
        // Only a blank may part date and time, so digits left over from the date are not taken for
        // an hour.
        if (!rest[0].isSpace()) return {};
        rest = rest.trimmed();
        // The time is read as hours:minutes with optional seconds, whatever LongTimeFormat says. A
        // part without digits is -1 and fails in FromParti.
        ora = numar(2);
        if (!rest.startsWith(u':')) return {};
        rest = rest.mid(1);
        minut = numar(2);
        if (rest.startsWith(u':')) {
            rest = rest.mid(1);
            secunda = numar(2);
        }
        if (!rest.isEmpty()) return {};
    }
    return TDateTime::FromParti({an, luna, zi, ora, minut, secunda, 0});
}

// ---- 8-bit texts ----------------------------------------------------------------------------------------------------

namespace {
struct TPagina {
    int Numar;
    // Must hold exactly 128 characters of one UTF-16 unit each, because byte - 128 is used as
    // index without a test.
    QStringView Sus; // the characters of bytes 128 to 255; U+F700 + byte where the page has none
};

constexpr TPagina Pagini[] = {
    {1250, u"€\uf781‚\uf783„…†‡\uf788‰Š‹ŚŤŽŹ\uf790‘’“”•–—\uf798™š›śťžź"
           u"\u00a0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00ad®Ż°±˛ł´µ¶·¸ąş»Ľ˝ľż"
           u"ŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢß"
           u"ŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙"},
    {1251, u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\uf798™љ›њќћџ"
           u"\u00a0ЎўЈ¤Ґ¦§Ё©Є«¬\u00ad®Ї°±Ііґµ¶·ё№є»јЅѕї"
           u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ"
           u"абвгдежзийклмнопрстуфхцчшщъыьэюя"},
    {1252, u"€\uf781‚ƒ„…†‡ˆ‰Š‹Œ\uf78dŽ\uf78f\uf790‘’“”•–—˜™š›œ\uf79džŸ"
           u"\u00a0¡¢£¤¥¦§¨©ª«¬\u00ad®¯°±²³´µ¶·¸¹º»¼½¾¿"
           u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
           u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ"},
    {1253, u"€\uf781‚ƒ„…†‡\uf788‰\uf78a‹\uf78c\uf78d\uf78e\uf78f\uf790‘’“”•–—\uf798™\uf79a›\uf79c\uf79d\uf79e\uf79f"
           u"\u00a0΅Ά£¤¥¦§¨©\uf7aa«¬\u00ad®―°±²³΄µ¶·ΈΉΊ»Ό½ΎΏ"
           u"ΐΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡ\uf7d2ΣΤΥΦΧΨΩΪΫάέήί"
           u"ΰαβγδεζηθικλμνξοπρςστυφχψωϊϋόύώ\uf7ff"},
    {1254, u"€\uf781‚ƒ„…†‡ˆ‰Š‹Œ\uf78d\uf78e\uf78f\uf790‘’“”•–—˜™š›œ\uf79d\uf79eŸ"
           u"\u00a0¡¢£¤¥¦§¨©ª«¬\u00ad®¯°±²³´µ¶·¸¹º»¼½¾¿"
           u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏĞÑÒÓÔÕÖ×ØÙÚÛÜİŞß"
           u"àáâãäåæçèéêëìíîïğñòóôõö÷øùúûüışÿ"},
    {1257, u"€\uf781‚\uf783„…†‡\uf788‰\uf78a‹\uf78c¨ˇ¸\uf790‘’“”•–—\uf798™\uf79a›\uf79c¯˛\uf79f"
           u"\u00a0\uf7a1¢£¤\uf7a5¦§Ø©Ŗ«¬\u00ad®Æ°±²³´µ¶·ø¹ŗ»¼½¾æ"
           u"ĄĮĀĆÄÅĘĒČÉŹĖĢĶĪĻŠŃŅÓŌÕÖ×ŲŁŚŪÜŻŽß"
           u"ąįāćäåęēčéźėģķīļšńņóōõö÷ųłśūüżž˙"},
};

// Has to be a number found in Pagini: CaractereleDeSus uses the page without testing for null.
int PaginaImplicita = 1250;

const TPagina* CautaPagina(int numar) {
    for (const TPagina& p : Pagini)
        if (p.Numar == numar) return &p;
    return nullptr;
}

QStringView CaractereleDeSus(int pagina) {
    const TPagina* p = pagina == 0 ? nullptr : CautaPagina(pagina);
    // An unknown number is treated like 0 and gets the default page; only SetPaginaDeCodImplicita
    // throws for it.
    return (p ? p : CautaPagina(PaginaImplicita))->Sus;
}

// Pairs: letters and signs whose decomposition does not help, and what stands for them where a page lacks them.
constexpr QStringView Apropiate = u"șş"
                                  u"ȘŞ"
                                  u"țţ"
                                  u"ȚŢ"
                                  u"şș"
                                  u"ŞȘ"
                                  u"ţț"
                                  u"ŢȚ"
                                  u"øo"
                                  u"ØO"
                                  u"łl"
                                  u"ŁL"
                                  u"đd"
                                  u"ĐD"
                                  u"ðd"
                                  u"ÐD"
                                  u"ıi"
                                  u"æa"
                                  u"ÆA"
                                  u"œo"
                                  u"ŒO"
                                  u"ßs"
                                  u"–-"
                                  u"—-"
                                  u"−-"
                                  u"‘'"
                                  u"’'"
                                  u"‚'"
                                  u"“\""
                                  u"”\""
                                  u"„\""
                                  u"….";

// Tries the pairs first, then the base letter of the decomposition, and calls itself while the
// page lacks that too: "ế" becomes "ê" where the page has it, otherwise "e".
char ByteApropiat(QStringView sus, QChar c) {
    const auto cauta = [sus](QChar c) {
        if (c < u'\u0080') return c.toLatin1();
        const qsizetype loc = sus.indexOf(c);
        // 0 means that the page lacks the character.
        return loc < 0 ? char(0) : char(128 + loc);
    };
    // A pair whose substitute is also missing from the page does not end the search.
    for (qsizetype i = 0; i < Apropiate.size(); i += 2)
        if (Apropiate[i] == c)
            if (const char b = cauta(Apropiate[i + 1])) return b;
    const QString parti = c.decomposition();
    // A character that decomposes into nothing or begins with itself ends as "?"; without the
    // second test the recursion would not stop.
    return parti.isEmpty() || parti[0] == c ? '?' : cauta(parti[0]) ? cauta(parti[0]) : ByteApropiat(sus, parti[0]);
}
} // namespace

int PaginaDeCodImplicita() { return PaginaImplicita; }

void SetPaginaDeCodImplicita(int pagina) {
    // Tested before the assignment, so a refused number leaves the old default in force.
    if (!CautaPagina(pagina)) throw EConvertError(u"Pagina de cod necunoscuta: %1"_s.arg(pagina));
    PaginaImplicita = pagina;
}

QByteArray TextInANSI(const QString& text, int pagina) {
    const QStringView sus = CaractereleDeSus(pagina);
    // One byte for each UTF-16 unit is the upper limit; surrogate pairs need fewer, hence the
    // truncation at the end.
    QByteArray bytes(text.size(), Qt::Uninitialized);
    char* p = bytes.data();
    for (qsizetype i = 0; i < text.size(); ++i) {
        // The order matters: a character of the page wins over its raw code. Only then do U+F700
        // to U+F7FF, and controls at a gap of the page, give their low byte, so U+F781 becomes
        // byte 0x81. Approximation comes last.
        const QChar c = text[i];
        if (c < u'\u0080') {
            *p++ = c.toLatin1();
        } else if (const qsizetype loc = sus.indexOf(c); loc >= 0) {
            *p++ = char(128 + loc);
        } else if ((c >= u'\uf700' && c <= u'\uf7ff') || (c < u'\u00a0' && sus[c.unicode() - 128] >= u'\uf700')) {
            *p++ = char(c.unicode() & 0xff);
        } else if (c.isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate()) {
            *p++ = '?';
            // Skips the second half, so that a pair leaves one "?" and not two.
            ++i;
        } else {
            *p++ = ByteApropiat(sus, c);
        }
    }
    bytes.truncate(p - bytes.constData());
    return bytes;
}

QString ANSIInText(const QByteArray& bytes, int pagina) {
    const QStringView sus = CaractereleDeSus(pagina);
    QString text(bytes.size(), Qt::Uninitialized);
    QChar* p = text.data();
    // A byte without a character becomes U+F700 + byte instead of being lost; TextInANSI with the
    // same page makes the same byte of it again.
    for (const char b : bytes) *p++ = uchar(b) < 128 ? QChar(uchar(b)) : sus[uchar(b) - 128];
    return text;
}
