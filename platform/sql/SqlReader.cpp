// Reads the values of a result into columns. This is what users wait for when a list opens: every value passes here.
#include "platform/sql/SqlReader.h"

#include "platform/base/NVLog.h"
#include "platform/data/DatabaseError.h"

#include <QSet>
#include <QStringDecoder>
#include <charconv>
#include <cmath>
#include <cstring>

namespace {

// Stores the values of a result in the typed columns of a data packet. A shape gives the columns
// distinct names; Begin builds one target per column from it, the Read methods choose a path by
// the kind of the incoming type, and the Store methods write directly when no conversion is needed
// and go through Convert otherwise. For some values that do not fit, Grow notes a larger type
// instead, and the statement has to be read again from Begin. Finish hands the packet over and
// drops the targets, so another result needs Begin first.
int TwoDigits(const char* text) { return (text[0] - '0') * 10 + text[1] - '0'; }

bool AreDigits(const char* text, int count) {
    for (int i = 0; i < count; ++i) {
        if (text[i] < '0' || text[i] > '9') return false;
    }
    return true;
}

// "yyyy-mm-dd", "hh:nn:ss", or both; then fractions of a second and a time zone, which is the session's and so our own.
// Nothing for what is no moment: "0000-00-00", "infinity".
std::optional<double> DateOfText(const char* text, qsizetype size) {
    // 1899-12-30 is day zero of TDateTime, so a time without a date gives just the fraction of a
    // day.
    TDateTime::TParti p{1899, 12, 30, 0, 0, 0, 0};
    const char* const end = text + size;
    if (size >= 10 && AreDigits(text, 4) && text[4] == '-' && AreDigits(text + 5, 2) && AreDigits(text + 8, 2)) {
        p.Year = TwoDigits(text) * 100 + TwoDigits(text + 2);
        p.Month = TwoDigits(text + 5);
        p.Day = TwoDigits(text + 8);
        // Skips the separator after the date as well; with exactly ten characters the minimum
        // stops at the end.
        text += std::min<qsizetype>(size, 11);
    }
    if (end - text >= 8 && AreDigits(text, 2) && AreDigits(text + 3, 2) && AreDigits(text + 6, 2)) {
        p.Hour = TwoDigits(text);
        p.Minute = TwoDigits(text + 3);
        p.Second = TwoDigits(text + 6);
        text += 8;
        if (text < end && *text == '.') {
            // The first digit counts hundreds of milliseconds: ".25" adds 200 and 50. From the
            // fourth digit on the scale is 0, so finer fractions are cut off, not rounded.
            int scale = 100;
            for (++text; text < end && *text >= '0' && *text <= '9'; ++text, scale /= 10)
                p.MSec += (*text - '0') * scale;
        }
    } else if (text != end) {
        // A bare date has reached the end and does not come here; "infinity" does, as neither
        // pattern took any of it.
        return {};
    }
    const auto moment = TDateTime::FromParti(p);
    return moment ? std::optional(moment->ToDouble()) : std::nullopt;
}

// Qt takes a leading U+FEFF for a mark of the byte order and drops it; here it is a part of the value.
QString TextOfUtf8(const char* value, qsizetype size) {
    if (size < 3 || std::memcmp(value, "\xEF\xBB\xBF", 3) != 0) return QString::fromUtf8(value, size);
    return QStringDecoder(QStringDecoder::Utf8, QStringDecoder::Flag::ConvertInitialBom)(QByteArrayView(value, size));
}

template <class T>
bool ReadNumber(const char* value, qsizetype size, T& v) {
    const auto [end, error] = std::from_chars(value, value + size, v);
    // The whole text must be used up: "12.5" read as a whole number stops at the point and fails.
    // A number beyond the range of T fails too.
    return error == std::errc() && end == value + size;
}

// A value fits when cutting it to the column's width changes nothing: 40000 becomes -25536 as a
// qint16, so it does not fit ftSmallint.
bool FitsColumn(TFieldType type, qint64 v) {
    switch (type) {
    case ftSmallint: return v == qint16(v);
    case ftInteger: return v == qint32(v);
    default: return true;
    }
}

} // namespace

TSqlResultShape::TSqlResultShape(TSqlServerKind server, std::vector<TSqlResultColumn> columns)
    : Columns(std::move(columns)) {
    QSet<QString> names;
    for (TSqlResultColumn& result : Columns) {
        TSqlColumn& column = result.Column;
        // Joins bring a name twice.
        const QString name = column.Name;
        // Three columns "id" become id, id_1 and id_2. The number rises until the name is free,
        // compared in lower case, so an id_1 that came earlier is passed over.
        for (int n = 1; names.contains(column.Name.toLower()); ++n) column.Name = u"%1_%2"_s.arg(name).arg(n);
        names.insert(column.Name.toLower());
        // The text of an expression has no declared length; as ftWideString it gets that of its
        // longest value in Finish.
        if (!result.Declared && KindOf(column.DataType) == ckText) column.DataType = ftWideString;
        Padded.push_back(IsPaddedSqlType(server, column.TypeText));
    }
}

void TSqlReader::Begin(std::shared_ptr<const TSqlResultShape> shape) {
    FShape = std::move(shape);
    const std::size_t count = FShape->Columns.size();
    // Types that Grow noted in the last attempt stay, and only new places start as ftUnknown; this
    // is what makes a repeat succeed with the larger type.
    FGrown.resize(count, ftUnknown);
    FMustRepeat = false;
    FTargets.clear();
    FTargets.reserve(count);
    TFieldDefs fields;
    for (std::size_t i = 0; i < count; ++i) {
        const TSqlResultColumn& result = FShape->Columns[i];
        const TSqlColumn& column = result.Column;
        TTarget target;
        target.From = column.DataType;
        target.Padded = FShape->Padded[i];
        target.Declared = result.Declared;
        target.Def = {column.Name, column.DataType, column.Size, column.Precision, false, false};
        // Values are now read as the larger type; an entry of FTypes below still decides what they
        // are stored as.
        if (FGrown[i] != ftUnknown) target.Def.DataType = target.From = FGrown[i];
        for (const TFieldDef& type : FTypes) {
            if (type.Name.compare(column.Name, Qt::CaseInsensitive) != 0) continue;
            target.Def.DataType = type.DataType;
            target.Def.Size = type.Size;
            target.Def.Precision = type.Precision;
            // A size that was asked for is kept, and Finish does not replace it by the longest
            // value's.
            target.Declared = target.Declared || type.Size > 0;
        }
        target.Plain = target.Def.DataType == target.From;
        fields.Add(target.Def);
        FTargets.push_back(std::move(target));
    }
    TRows rows(fields);
    FPacket = {std::move(fields), std::move(rows), {}};
    // Taken only now that the rows lie in FPacket, because the pointers lead into them; FPacket
    // must not be replaced while the targets are in use.
    for (std::size_t i = 0; i < FTargets.size(); ++i) FTargets[i].Column = &FPacket.Rows.Writable(int(i));
}

TDataPacket TSqlReader::Finish() {
    for (std::size_t i = 0; i < FTargets.size(); ++i) {
        // At least 1, so a column with nothing but empty or Null values does not end with size 0.
        if (!FTargets[i].Declared && FTargets[i].Def.DataType == ftWideString)
            FPacket.Fields[int(i)].Size = int(std::max<qsizetype>(FTargets[i].Longest, 1));
    }
    // The targets point into the packet that is about to be moved away.
    FTargets.clear();
    return std::move(FPacket);
}

void TSqlReader::ReadText(int column, TRow row, const char* value, qsizetype size) {
    TTarget& to = FTargets[std::size_t(column)];
    switch (KindOf(to.From)) {
    case ckWhole: {
        qint64 v = 0;
        // True comes as "t", as the digit "1" or as a byte of value 1; everything else, an empty
        // value included, is false.
        if (to.From == ftBoolean)
            v = size > 0 && (*value == 't' || *value == '1' || *value == 1);
        else if (!ReadNumber(value, size, v))
            return StoreOther(to, row, TextOfUtf8(value, size));
        return StoreWhole(to, row, v);
    }
    case ckReal: {
        if (IsDateType(to.From)) {
            const auto days = DateOfText(value, size);
            if (!days) return StoreOther(to, row, TextOfUtf8(value, size));
            // A date field drops the time of day: 45000.75 is stored as 45000.
            return StoreReal(to, row, to.From == ftDate ? std::trunc(*days) : *days);
        }
        double v = 0;
        if (!ReadNumber(value, size, v)) return StoreOther(to, row, TextOfUtf8(value, size));
        return StoreReal(to, row, v);
    }
    case ckBytes: return Convert(to, row, QByteArray(value, size), to.From);
    default: break;
    }
    // A run of equal values is decoded once. A null LastText means that nothing was read yet; an
    // empty value therefore sets it to an empty text that is not null, or it would be decoded anew
    // each time.
    if (to.Last.size() != size || to.LastText.isNull() ||
        std::memcmp(to.Last.constData(), value, std::size_t(size)) != 0) {
        to.Last.resize(size);
        std::memcpy(to.Last.data(), value, std::size_t(size));
        to.LastText = size > 0 ? TextOfUtf8(value, size) : u""_s;
    }
    StoreText(to, row, to.LastText);
}

void TSqlReader::ReadWhole(int column, TRow row, qint64 value) {
    TTarget& to = FTargets[std::size_t(column)];
    const TCellKind kind = KindOf(to.From);
    if (kind == ckWhole) return StoreWhole(to, row, value);
    if (kind == ckReal && !IsDateType(to.From)) return StoreReal(to, row, double(value));
    Convert(to, row, value, ftLargeint);
}

void TSqlReader::ReadReal(int column, TRow row, double value) {
    TTarget& to = FTargets[std::size_t(column)];
    const TCellKind kind = KindOf(to.From);
    if (kind == ckReal && !IsDateType(to.From)) return StoreReal(to, row, value);
    // 2.5 in a whole-number column asks for a repeat with ftFloat, while 2.0 goes on to Convert.
    if (kind == ckWhole && to.From != ftBoolean && value != std::trunc(value)) return Grow(to, ftFloat);
    Convert(to, row, value, ftFloat);
}

void TSqlReader::ReadVariant(int column, TRow row, const QVariant& value) {
    if (value.isNull()) return;
    const TTypedCell cell = VariantInTypedCell(value);
    // Index 1 holds a qint64, 2 a double and 3 a QString. Booleans and dates go to Convert
    // instead, since ReadWhole and ReadReal would lose their type.
    if (cell.Cell.index() == 1 && cell.Type != ftBoolean) return ReadWhole(column, row, std::get<qint64>(cell.Cell));
    if (cell.Cell.index() == 2 && !IsDateType(cell.Type)) return ReadReal(column, row, std::get<double>(cell.Cell));
    TTarget& to = FTargets[std::size_t(column)];
    if (cell.Cell.index() == 3 && KindOf(to.From) == ckText) return StoreText(to, row, std::get<QString>(cell.Cell));
    Convert(to, row, cell.Cell, cell.Type);
}

void TSqlReader::StoreText(TTarget& to, TRow row, const QString& value) {
    if (!to.Declared) to.Longest = std::max(to.Longest, value.size());
    if (!to.Plain) return Convert(to, row, value, to.From);
    if (!to.Padded || !value.endsWith(u' ')) return to.Column->SetText(row, value);
    // Only blanks at the end go: "ab  " is stored as "ab", and a value of blanks alone as an empty
    // text.
    qsizetype size = value.size();
    while (size > 0 && value[size - 1] == u' ') --size;
    to.Column->SetText(row, size > 0 ? value.left(size) : u""_s);
}

// A text where a number or a date is expected.
void TSqlReader::StoreOther(TTarget& to, TRow row, const QString& value) {
    // A declared column keeps its type, and a text that cannot be converted is left as Null; an
    // expression starts over as a text column.
    if (to.Declared)
        Convert(to, row, value, ftWideString);
    else
        Grow(to, ftWideString);
}

void TSqlReader::StoreWhole(TTarget& to, TRow row, qint64 value) {
    if (!to.Plain) return Convert(to, row, value, to.From);
    // 3000000000 in an ftInteger column is not stored now; the next attempt reads the whole column
    // as ftLargeint.
    if (!FitsColumn(to.From, value)) return Grow(to, ftLargeint);
    to.Column->SetWhole(row, to.From == ftBoolean ? value != 0 : value);
}

void TSqlReader::StoreReal(TTarget& to, TRow row, double value) {
    if (!std::isfinite(value)) return; // nothing to calculate with
    if (!to.Plain) return Convert(to, row, value, to.From);
    to.Column->SetReal(row, value);
}

// A value that the field's type cannot take, such as a text in a number column of SQLite, reads as Null. The database
// keeps it: only changed columns are ever written.
void TSqlReader::Convert(TTarget& to, TRow row, const TCell& value, TFieldType from) {
    try {
        const TCell cell = from == to.Def.DataType ? value : ConvertCell(value, from, to.Def);
        // Measured after the conversion, because a number or date that becomes text has its length
        // only now.
        if (!to.Declared && cell.index() == 3) to.Longest = std::max(to.Longest, std::get<QString>(cell).size());
        to.Column->SetCell(row, cell);
    } catch (const Exception& e) {
        // One message per column and attempt, however many values fail; Begin builds new targets
        // and so resets Told.
        if (!to.Told) TNVLog::ScrieInLog(to.Def.Name + u": "_s + e.Message());
        to.Told = true;
    }
}

void TSqlReader::Grow(const TTarget& to, TFieldType type) {
    // The distance from the first target is the column's number, so "to" must be an element of
    // FTargets and never a copy.
    FGrown[std::size_t(&to - FTargets.data())] = type;
    FMustRepeat = true;
}
