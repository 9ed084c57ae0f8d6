// The functions of the script language itself. Hosts may register others under the same names.
#include "platform/base/TextRules.h"
#include "platform/script/ScriptFormat.h"
#include "platform/script/ScriptFunction.h"
#include "platform/script/ScriptMachine.h"

#include <QDate>
#include <random>

using V = ScriptValue;

namespace {
// Reaches the running machine through the call. The conversions below take its Formats, so texts
// are read and written by the settings of that machine and not by those of the process.
ScriptMachine& Context(ScriptCall& c) { return ScriptMachine::Of(c.Caller()); }
const TFormatSettings& Formats(ScriptCall& c) { return Context(c).Formats; }
qint64 Whole(ScriptCall& c, int i) { return ScriptOps::Whole(c[i], Formats(c)); }
// Reads D without looking at Whole, so it relies on Number filling D for whole numbers too.
double Real(ScriptCall& c, int i) { return ScriptOps::Number(c[i], Formats(c)).D; }
TDateTime Date(ScriptCall& c, int i) { return ScriptOps::Date(c[i], Formats(c)).ToDateTime(); }
// Hands out a reference to the text held by the argument, so nothing is copied and the reference
// must not be used after that argument is written. A value of another kind raises EConvertError.
// Handlers whose parameter is a Variant therefore test the kind before they come here.
const QString& Text(ScriptCall& c, int i) { // REQUIRES: declared as String
    return c[i].Kind() == V::kText ? ScriptOps::TextOf(c[i]) : throw EConvertError(u"'array' is not a text"_s);
}

// Raises the error that Valid turns into False. The text is cut to 200 characters to keep the
// message short however long the input is. Being noreturn, it may stand as the last statement of a
// function that has to give a value.
[[noreturn]] void NotA(const QString& text, const char* what) {
    throw EConvertError(u"'%1' is not %2"_s.arg(text.left(200), QLatin1String(what)));
}

// ---- Texts

V Copy(ScriptCall& c) {
    // Positions count from 1. A start below 1 becomes 1 without shortening the count, so
    // Copy('abc', -1, 2) gives 'ab'. A start past the end or a count of zero or less gives an
    // empty text. The count is cut to the length of the text, so a huge one asks for no more than
    // there is.
    const QString& s = Text(c, 0);
    qint64 from = std::max<qint64>(Whole(c, 1), 1), count = Whole(c, 2);
    return from > s.size() || count <= 0 ? QString() : s.mid(from - 1, std::min<qint64>(count, s.size()));
}

// Gives the position counted from 1. indexOf answers -1 when nothing is found, which the added 1
// turns into 0. An empty part is dealt with apart, because indexOf would find it at 0 and the
// result would be 1.
V Pos(ScriptCall& c) {
    const QString &part = Text(c, 0), &s = Text(c, 1);
    Context(c).Work(s.size());
    return part.isEmpty() ? 0 : s.indexOf(part) + 1;
}

// Unlike Copy it does not move a start that is out of range: with one below 1 or past the end the
// text stays as it is. The count is limited by the whole length, not by what is left after the
// start: deleting 10 from position 3 of a text of 4 characters calls Replace with offset 2 and
// count 4.
V Delete(ScriptCall& c) {
    qint64 from = Whole(c, 1), count = Whole(c, 2), length = ScriptOps::Length(c[0], Context(c));
    if (c[0].Kind() != V::kText || from < 1 || from > length || count <= 0) return {};
    ScriptOps::Replace(c[0], from - 1, std::min(count, length), QString(), Context(c));
    return {};
}

// The target is turned into a text first, because Replace is to work on it in place. The index is
// then held between 1 and the length plus 1: for 'abc' an index of 0 puts the text in front, and
// 99 becomes 4, offset 3, which appends it.
V Insert(ScriptCall& c) {
    if (c[1].Kind() != V::kText) c[1] = ScriptOps::Text(c[1], Formats(c));
    qint64 at = std::clamp<qint64>(Whole(c, 2), 1, ScriptOps::Length(c[1], Context(c)) + 1);
    ScriptOps::Replace(c[1], at - 1, 0, Text(c, 0), Context(c));
    return {};
}

// TrimText gives a view. When the sizes agree nothing was cut, and the argument's own text is
// returned instead of one built anew.
V Trim(ScriptCall& c) {
    const QStringView s = TrimText(Text(c, 0));
    return s.size() == Text(c, 0).size() ? V(Text(c, 0)) : V(s.toString());
}

// Lowers the whole text, then raises each character that does not follow a letter, a digit or an
// apostrophe. The apostrophe counts as part of a word, so "o'neil mc-kay" becomes "O'neil Mc-Kay",
// and the digit in "2nd" keeps the n small.
V NameCase(ScriptCall& c) {
    QString s = Text(c, 0).toLower();
    bool inWord = false;
    for (QChar& letter : s) {
        if (!inWord) letter = letter.toUpper();
        inWord = letter.isLetterOrNumber() || letter == u'\'';
    }
    return s;
}

// For a text gives its first UTF-16 unit, or 0 when it is empty. A Boolean gives 0 or 1, and other
// kinds go through Whole.
V Ord(ScriptCall& c) {
    if (c[0].Kind() != V::kText) return c[0].Kind() == V::kBool ? qint64(c[0].ToBool()) : Whole(c, 0);
    const QString& s = ScriptOps::TextOf(c[0]);
    return s.isEmpty() ? 0 : int(s[0].unicode());
}

// A code above 0xffff yields two UTF-16 units, so Ord does not undo it: for Chr(0x1F600) Ord gives
// 0xD83D, the first half of the pair. The range is tested before the cast, which would otherwise
// cut a large code down to a valid one.
V Chr(ScriptCall& c) {
    qint64 code = Whole(c, 0);
    if (code < 0 || code > 0x10ffff) NotA(QString::number(code), "a character code");
    return QStringView(QChar::fromUcs4(char32_t(code))).toString();
}

// ---- Numbers and dates as texts and back

V StrToInt(ScriptCall& c) {
    // Null counts as 0, and another value that is not a text goes back as it came, so a real
    // number is not rounded here. A text must be a number that ReadNumber marks as whole;
    // otherwise the conversion error is raised that Valid catches.
    if (c[0].Kind() != V::kText) return c[0].Kind() == V::kNull ? V(0) : c[0];
    ScriptOps::TNumber number;
    if (!ScriptOps::ReadNumber(Text(c, 0), Formats(c), number) || !number.Whole) NotA(Text(c, 0), "a whole number");
    return number.I;
}

// Works like StrToInt but takes real numbers too. A text with a whole number gives an integer
// value, which keeps digits that a double could not hold.
V StrToFloat(ScriptCall& c) {
    if (c[0].Kind() != V::kText) return c[0].Kind() == V::kNull ? V(0) : c[0];
    ScriptOps::TNumber number;
    if (!ScriptOps::ReadNumber(Text(c, 0), Formats(c), number)) NotA(Text(c, 0), "a number");
    return number.Whole ? V(number.I) : V(number.D);
}

// Read is the reader that turns a text into a time, or into nothing when it cannot. StrToDate and
// StrToDateTime are registered with the same reader, so the first does not cut off a time of day
// here. A value that is not a text is converted as a date number, without Read.
template <auto Read>
V StrToDate(ScriptCall& c) {
    if (c[0].Kind() != V::kText) return Date(c, 0);
    std::optional<TDateTime> t = Read(Text(c, 0), Formats(c));
    if (!t) NotA(Text(c, 0), "a date");
    return *t;
}

// Runs the converter itself and drops its result, so the answer cannot differ from what the
// conversion would do. Only EConvertError means False; other exceptions pass through to the
// caller.
template <V (*Function)(ScriptCall&)>
V Valid(ScriptCall& c) {
    try {
        Function(c);
        return true;
    } catch (const EConvertError&) {
        return false;
    }
}

V DateToStr(ScriptCall& c) { return ScriptFormat::DateTime(u"ddddd"_s, Date(c, 0), Formats(c)); }
V TimeToStr(ScriptCall& c) { return ScriptFormat::DateTime(u"tt"_s, Date(c, 0), Formats(c)); }
V DateTimeToStr(ScriptCall& c) { return ScriptFormat::DateAndTime(Date(c, 0), Formats(c)); }

// A single value that is not an array is wrapped into a list of one, so Format('%d', 5) works like
// Format('%d', [5]).
V Format(ScriptCall& c) {
    const std::vector<V> args = c[1].Kind() == V::kArray ? c[1].Items() : std::vector<V>{c[1]};
    return ScriptFormat::Format(Text(c, 0), args, Context(c));
}

// ---- Dates

int DatePart(ScriptCall& c, int i) { return int(std::clamp<qint64>(Whole(c, i), -1, 10000)); }

// DatePart holds each part between -1 and 10000 before it narrows it to int. Without that a month
// of 4294967298 would wrap to 2 and pass for February; as it is, it becomes 10000. Nothing is
// returned at the end because NotA always throws.
V EncodeDate(ScriptCall& c) {
    const int year = DatePart(c, 0), month = DatePart(c, 1), day = DatePart(c, 2);
    if (std::optional<TDateTime> t = TDateTime::FromParti({year, month, day, 0, 0, 0, 0})) return *t;
    NotA(u"%1-%2-%3"_s.arg(year).arg(month).arg(day), "a date");
}

// 30 December 1899 is day zero of TDateTime, so the result holds the time alone, as a fraction of
// a day.
V EncodeTime(ScriptCall& c) {
    const int hour = DatePart(c, 0), minute = DatePart(c, 1), second = DatePart(c, 2), msec = DatePart(c, 3);
    if (std::optional<TDateTime> t = TDateTime::FromParti({1899, 12, 30, hour, minute, second, msec})) return *t;
    NotA(u"%1:%2:%3"_s.arg(hour).arg(minute).arg(second), "a time");
}

// The parts are copied out before the first argument is written, so a script may pass the same
// variable as the date and as one of the results.
V DecodeDate(ScriptCall& c) {
    const TDateTime::TParti p = Date(c, 0).Parti();
    c[1] = p.Year, c[2] = p.Month, c[3] = p.Day;
    return {};
}

V DecodeTime(ScriptCall& c) {
    const TDateTime::TParti p = Date(c, 0).Parti();
    c[1] = p.Hour, c[2] = p.Minute, c[3] = p.Second, c[4] = p.MSec;
    return {};
}

// Qt counts from Monday as 1 to Sunday as 7, the script from Sunday as 1 to Saturday as 7. Monday
// goes from 1 to 2, and Sunday from 7 through 0 to 1.
V DayOfWeek(ScriptCall& c) {
    const TDateTime::TParti p = Date(c, 0).Parti();
    return QDate(p.Year, p.Month, p.Day).dayOfWeek() % 7 + 1;
}

// The range is tested on 64 bits before the casts to int, and it keeps QDate from being built with
// a month that does not exist.
V DaysInMonth(ScriptCall& c) {
    qint64 year = Whole(c, 0), month = Whole(c, 1);
    if (year < 1 || year > 9999 || month < 1 || month > 12) NotA(u"%1-%2"_s.arg(year).arg(month), "a month");
    return QDate(int(year), int(month), 1).daysInMonth();
}

// ---- Mathematics

V Checked(ScriptCall& c, double result) {
    // Looks for NaN only. An infinite result, such as that of Exp(1000), is returned to the script
    // even when errors are not masked.
    if (std::isnan(result) && !Context(c).MaskFloatErrors) throw ScriptFault(u"Invalid floating point operation"_s);
    return result;
}

template <double (*Function)(double)>
V Math(ScriptCall& c) {
    return Checked(c, Function(Real(c, 0)));
}

// The logarithm of 0 is minus infinity, which Checked lets pass. NaN is put in its place to raise
// the error, unless errors are masked. For a negative number std::log gives NaN by itself.
V Ln(ScriptCall& c) {
    double x = Real(c, 0);
    return Checked(c, x == 0 && !Context(c).MaskFloatErrors ? std::nan("") : std::log(x));
}

// The lowest qint64 has no positive counterpart in 64 bits, so it takes the way of the real
// numbers.
V Abs(ScriptCall& c) {
    ScriptOps::TNumber number = ScriptOps::Number(c[0], Formats(c));
    return number.Whole && number.I != std::numeric_limits<qint64>::min() ? V(std::abs(number.I))
                                                                          : V(std::abs(number.D));
}

// Whole alone would round, as its use for Round shows, so the fraction is cut off first: 2.7 gives
// 2 and -2.7 gives -2. Int is registered with this function as well and so gives a whole number
// too.
V Trunc(ScriptCall& c) {
    ScriptOps::TNumber number = ScriptOps::Number(c[0], Formats(c));
    return number.Whole ? number.I : ScriptOps::Whole(std::trunc(number.D));
}

// The result keeps the sign: -2.75 gives -0.75. For an infinite number the subtraction gives NaN,
// which goes to Checked.
V Frac(ScriptCall& c) {
    double x = Real(c, 0);
    return Checked(c, x - std::trunc(x));
}

// Moves a character through the codes; false for any other value.
bool StepCharacter(ScriptCall& c, int sign) {
    // Just texts of a single unit are stepped, 'a' to 'b' for instance; longer and empty ones are
    // left to the arithmetic in Inc and Dec. The remainder by 0x10000 keeps the sum within int,
    // and the cast wraps it, so one step after 0xFFFF comes 0.
    if (c[0].Kind() != V::kText || c[0].Text().size() != 1) return false;
    c[0] = QString(QChar(char16_t(c[0].Text()[0].unicode() + sign * (Whole(c, 1) % 0x10000))));
    return true;
}

V Inc(ScriptCall& c) {
    if (StepCharacter(c, 1)) return {};
    // The sum is built apart from c[0], which Add still reads as an operand.
    V sum;
    ScriptOps::Add(sum, c[0], c[1], Context(c));
    c[0] = std::move(sum);
    return {};
}

V Dec(ScriptCall& c) {
    if (StepCharacter(c, -1)) return {};
    c[0] = ScriptOps::Subtract(c[0], c[1], Context(c));
    return {};
}

// Each thread has its own generator, so no lock is needed. It starts from the fixed default seed:
// until Randomize runs on a thread, Random gives the same sequence there each time. Randomize
// touches the calling thread alone.
std::mt19937_64& Generator() {
    thread_local std::mt19937_64 generator;
    return generator;
}

// Takes the top 53 bits, as many as a double holds exactly, and divides by 2^53. The result runs
// from 0 up to, but never reaching, 1.
V Random(ScriptCall&) { return double(Generator()() >> 11) / double(quint64(1) << 53); }

V Randomize(ScriptCall&) {
    Generator().seed(std::random_device{}());
    return {};
}

// ---- Others

V VarArrayCreate(ScriptCall& c) {
    // The bounds are a flat list of low and high in turn: [0, 9, 1, 3] makes two dimensions, 0 to
    // 9 and 1 to 3. An empty list, an odd count or more than 30 pairs is refused before dims is
    // filled.
    const std::vector<V>& bounds = c[0].Items();
    if (bounds.empty() || bounds.size() % 2 || bounds.size() > 60) throw ScriptFault(u"Bounds of an array are pairs"_s);
    std::vector<ScriptOps::TBounds> dims;
    for (std::size_t i = 0; i < bounds.size(); i += 2)
        dims.push_back({ScriptOps::Whole(bounds[i], Formats(c)), ScriptOps::Whole(bounds[i + 1], Formats(c))});
    return ScriptOps::NewArray(dims.data(), int(dims.size()), cvNone, Context(c));
}

// The declaration is a header in the script's own language. Its parameters stand in the order in
// which the handler reads them as c[0], c[1] and so on, and those the handler writes are marked
// var, so the two must be changed together.
struct TFunction {
    const char* Declaration;
    V (*Handler)(ScriptCall&);
};
struct TCategory {
    const char* Name;
    std::vector<TFunction> Functions;
};

const TCategory Categories[] = {
    {"ctString",
     {{"function Length(S: Variant): Integer", [](ScriptCall& c) -> V { return ScriptOps::Length(c[0], Context(c)); }},
      {"function Copy(S: String; From, Count: Integer): String", Copy},
      {"function Pos(SubStr, S: String): Integer", Pos},
      {"procedure Delete(var S: String; From, Count: Integer)", Delete},
      {"procedure Insert(S: String; var Dest: String; Index: Integer)", Insert},
      {"procedure SetLength(var S: Variant; L: Integer)",
       [](ScriptCall& c) -> V {
           ScriptOps::SetLength(c[0], Whole(c, 1), Context(c));
           return {};
       }},
      {"function Uppercase(S: String): String", [](ScriptCall& c) -> V { return Text(c, 0).toUpper(); }},
      {"function Lowercase(S: String): String", [](ScriptCall& c) -> V { return Text(c, 0).toLower(); }},
      {"function Trim(S: String): String", Trim},
      {"function NameCase(S: String): String", NameCase},
      {"function CompareText(S, S1: String): Integer",
       [](ScriptCall& c) -> V { return Text(c, 0).compare(Text(c, 1), Qt::CaseInsensitive); }},
      {"function Chr(I: Integer): Char", Chr},
      {"function Ord(V: Variant): Integer", Ord}}},
    {"ctConv",
     {{"function IntToStr(I: Integer): String", [](ScriptCall& c) -> V { return QString::number(Whole(c, 0)); }},
      {"function FloatToStr(E: Extended): String",
       [](ScriptCall& c) -> V {
           // A whole number is written from its 64-bit form, so 9007199254740993 keeps its last
           // digit, which a double would lose.
           ScriptOps::TNumber number = ScriptOps::Number(c[0], Formats(c));
           return number.Whole ? QString::number(number.I) : FloatInText(number.D, Formats(c));
       }},
      {"function VarToStr(V: Variant): String", [](ScriptCall& c) -> V { return ScriptOps::Text(c[0], Formats(c)); }},
      {"function DateToStr(E: Extended): String", DateToStr},
      {"function TimeToStr(E: Extended): String", TimeToStr},
      {"function DateTimeToStr(E: Extended): String", DateTimeToStr},
      {"function StrToInt(S: Variant): Integer", StrToInt},
      {"function StrToInt64(S: Variant): Int64", StrToInt},
      {"function StrToFloat(S: Variant): Extended", StrToFloat},
      {"function StrToDate(S: Variant): TDateTime", StrToDate<ScriptFormat::ReadDateAndTime>},
      {"function StrToTime(S: Variant): TDateTime", StrToDate<ScriptFormat::ReadTime>},
      {"function StrToDateTime(S: Variant): TDateTime", StrToDate<ScriptFormat::ReadDateAndTime>},
      {"function ValidInt(S: String): Boolean", Valid<StrToInt>},
      {"function ValidFloat(S: String): Boolean", Valid<StrToFloat>},
      {"function ValidDate(S: String): Boolean", Valid<StrToDate<ScriptFormat::ReadDateAndTime>>}}},
    {"ctFormat",
     {{"function Format(Fmt: String; Args: Array): String", Format},
      {"function FormatFloat(Fmt: String; Value: Extended): String",
       [](ScriptCall& c) -> V { return FormatFloat(Text(c, 0), Real(c, 1), Formats(c)); }},
      {"function FormatDateTime(Fmt: String; DateTime: TDateTime): String",
       [](ScriptCall& c) -> V { return ScriptFormat::DateTime(Text(c, 0), Date(c, 1), Formats(c)); }},
      {"function FormatMaskText(EditMask, Value: String): String",
       [](ScriptCall& c) -> V { return ScriptFormat::Mask(Text(c, 0), Text(c, 1)); }}}},
    {"ctDate",
     {{"function Date: TDateTime", [](ScriptCall&) -> V { return TDateTime::Now().Date(); }},
      {"function Time: TDateTime",
       [](ScriptCall&) -> V {
           // The clock is read once. With two readings around midnight the time and the date taken
           // from it could belong to different days.
           const TDateTime now = TDateTime::Now();
           return TDateTime::FromDouble(now - now.Date());
       }},
      {"function Now: TDateTime", [](ScriptCall&) -> V { return TDateTime::Now(); }},
      {"function EncodeDate(Year, Month, Day: Word): TDateTime", EncodeDate},
      {"function EncodeTime(Hour, Min, Sec, MSec: Word): TDateTime", EncodeTime},
      {"procedure DecodeDate(Date: TDateTime; var Year, Month, Day: Word)", DecodeDate},
      {"procedure DecodeTime(Date: TDateTime; var Hour, Min, Sec, MSec: Word)", DecodeTime},
      {"function DayOfWeek(Date: TDateTime): Integer", DayOfWeek},
      {"function IsLeapYear(Year: Word): Boolean",
       [](ScriptCall& c) -> V { return QDate::isLeapYear(int(std::clamp<qint64>(Whole(c, 0), -9999, 9999))); }},
      {"function DaysInMonth(Year, Month: Integer): Integer", DaysInMonth}}},
    {"ctMath",
     {{"function Round(E: Extended): Integer", [](ScriptCall& c) -> V { return Whole(c, 0); }},
      {"function Trunc(E: Extended): Integer", Trunc},
      {"function Int(E: Extended): Integer", Trunc},
      {"function Frac(E: Extended): Extended", Frac},
      {"function Abs(E: Extended): Extended", Abs},
      {"function Sqrt(E: Extended): Extended", Math<std::sqrt>},
      {"function Exp(E: Extended): Extended", Math<std::exp>},
      {"function Ln(E: Extended): Extended", Ln},
      {"function Sin(E: Extended): Extended", Math<std::sin>},
      {"function Cos(E: Extended): Extended", Math<std::cos>},
      {"function Tan(E: Extended): Extended", Math<std::tan>},
      {"function ArcTan(E: Extended): Extended", Math<std::atan>},
      {"function Pi: Extended", [](ScriptCall&) -> V { return 3.14159265358979323846; }},
      {"procedure Inc(var I: Integer; Step: Integer = 1)", Inc},
      {"procedure Dec(var I: Integer; Step: Integer = 1)", Dec},
      {"function Random: Extended", Random},
      {"procedure Randomize", Randomize}}},
    {"ctOther",
     {{"procedure RaiseException(Param: String)", [](ScriptCall& c) -> V { throw ScriptFault(Text(c, 0)); }},
      {"function VarIsNull(V: Variant): Boolean", [](ScriptCall& c) -> V { return c[0].IsNull(); }},
      {"function VarArrayOf(V: Variant): Variant", [](ScriptCall& c) -> V { return c[0]; }},
      {"function VarArrayCreate(Bounds: Array; Typ: Integer): Variant", VarArrayCreate},
      {"function Low(V: Variant): Integer", [](ScriptCall& c) -> V { return ScriptOps::Low(c[0]); }},
      {"function High(V: Variant): Integer",
       [](ScriptCall& c) -> V { return ScriptOps::Low(c[0]) + ScriptOps::Length(c[0], Context(c)) - 1; }},
      // These show nothing: whoever has a place for messages registers its own.
      {"procedure ShowMessage(AText: Variant)", [](ScriptCall&) -> V { return {}; }},
      {"function MessageDlg(Msg: String; DlgType: TMsgDlgType; Buttons: TMsgDlgButtons; HelpCtx: LongInt): Integer",
       [](ScriptCall&) -> V { return {}; }},
      {"function InputBox(ACaption, APrompt, ADefault: String): String", [](ScriptCall&) -> V { return {}; }},
      {"function InputQuery(ACaption, APrompt: String; var Value: String): Boolean",
       [](ScriptCall&) -> V { return {}; }}}}};

struct TConstant {
    const char* Declaration;
    V Value;
};
// Null and Unassigned are the same empty value here, while nil is made from a null pointer.
const TConstant Constants[] = {{"True: Boolean", true},     {"False: Boolean", false},  {"Null: Variant", {}},
                               {"Unassigned: Variant", {}}, {"nil: Variant", nullptr},  {"varInteger: Integer", 3},
                               {"varDouble: Integer", 5},   {"varDate: Integer", 7},    {"varOleStr: Integer", 8},
                               {"varBoolean: Integer", 11}, {"varVariant: Integer", 12}};

const char* const Enums[] = {"TModalResult = (mrNone, mrOk, mrCancel, mrAbort, mrRetry, mrIgnore, mrYes, mrNo)",
                             "TMsgDlgType = (mtWarning, mtError, mtInformation, mtConfirmation, mtCustom)",
                             "TMsgDlgButtons = set of (mbYes, mbNo, mbOK, mbCancel, mbAbort, mbRetry, mbIgnore, mbAll, "
                             "mbNoToAll, mbYesToAll, mbHelp, mbClose)",
                             "TLocateOptions = set of (loCaseInsensitive, loPartialKey)",
                             "TFontStyles = set of (fsBold, fsItalic, fsUnderline, fsStrikeOut)"};
} // namespace

// The enumerations go first, because declarations of functions name them: MessageDlg has
// parameters of TMsgDlgType and TMsgDlgButtons.
void RegisterScriptLibrary(ScriptRegistry& registry) {
    for (const char* declaration : Enums) registry.AddEnum(QString::fromLatin1(declaration));
    for (const TConstant& constant : Constants)
        registry.AddConst(QString::fromLatin1(constant.Declaration), constant.Value);
    for (const TCategory& category : Categories)
        for (const TFunction& function : category.Functions)
            registry.AddFunction(QString::fromLatin1(function.Declaration), function.Handler,
                                 QString::fromLatin1(category.Name));
}
