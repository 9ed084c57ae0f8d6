// Reads the binary form of a table. The bytes come from outside: every number in them may be wrong.
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DatabaseError.h"
#include "platform/data/PacketBytes.h"
#include "platform/data/PacketFormat.h"

#include <QHash>
#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

namespace {

struct TProperty {
    QByteArray Name;
    quint16 Width = 0;
    QByteArray Value; // of an array all its elements

    qsizetype Count() const { return Width == 0 ? 0 : Value.size() / Width; }
    qint64 Number(qsizetype i = 0) const { // 0 when there is none at i
        if (i >= Count()) return 0;
        const char* bytes = Value.constData() + i * Width;
        switch (Width) {
        case 1: return qint8(*bytes);
        case 2: return qFromLittleEndian<qint16>(bytes);
        case 4: return qFromLittleEndian<qint32>(bytes);
        case 8: return qFromLittleEndian<qint64>(bytes);
        default: return 0;
        }
    }
};

class TProperties {
public:
    void Add(TProperty p) { FList.push_back(std::move(p)); }
    const TProperty& operator[](const char* name) const { // an empty one when absent
        static const TProperty none;
        for (const TProperty& p : FList)
            if (p.Name == name) return p;
        return none;
    }
    QByteArray Text(const char* name) const { // up to a zero byte
        const QByteArray& value = (*this)[name].Value;
        return QByteArray(value.constData(), qsizetype(qstrnlen(value.constData(), size_t(value.size()))));
    }

private:
    std::vector<TProperty> FList;
};

struct TSource { // a column as the packet describes it
    QByteArray Name;
    quint16 Width = 0;
    quint16 Type = 0;
    quint16 Attributes = 0;
    TProperties Properties;
    TFieldType Field = ftUnknown; // ftUnknown: read over
    int Column = -1;              // in the rows

    const char* LastText = nullptr; // as it stands in the packet; none yet
    qint64 LastSize = 0;
    TRow LastRow = NoRow;
};

double MsInDays(qint64 ms) { return double(ms) / double(MsOfDay); }

// Both give Null for what lies outside the calendar or the day.
TCell Day(qint64 day, qint64 ms = 0) {
    if (day < 1 || day > LastDay) return {};
    const auto days = double(day - FirstDay);
    return days < 0 ? days - MsInDays(ms) : days + MsInDays(ms); // as TDateTime counts
}
TCell TimeOfDay(qint64 ms) { return ms >= 0 && ms < MsOfDay ? TCell(MsInDays(ms)) : TCell(); }

class TBinaryReader {
public:
    TBinaryReader(QIODevice& from, TDataPacket& packet) : FBytes(from), FPacket(packet) {}

    void Run() {
        ReadHeader();
        GoToFirstRow();
        MakeColumns();
        for (FRow = 1; FRow <= FRowCount; ++FRow) ReadRow();
        FillUnchangedCells();
        SetNextAutoInc(FPacket, FProperties["AUTOINCVALUE"].Number());
        FBytes.GiveBack();
    }

private:
    TPacketBytes FBytes;
    TDataPacket& FPacket;
    std::vector<TSource> FSources;
    TProperties FProperties; // of the packet
    int FPage = 0;           // its code page
    quint32 FFlags = 0;
    quint16 FFirstRow = 0;
    qint64 FRowCount = 0;
    qint64 FRow = 0;   // being read, from 1
    QByteArray FCodes; // its cell codes, two bits per column
    QString FText;     // the last one read

    // Of a row changed since the last merge the packet holds only what changed; the rest stands in another row, its
    // original. Originals can come later than the rows that need them.
    struct TIncomplete {
        TRows* Rows; // FPacket.Rows or FOriginals
        TRow Row;
        qint64 Original; // its number in the packet
        QByteArray Codes;
    };
    QHash<qint64, qint64> FOriginalOf; // both row numbers
    QHash<qint64, TRow> FPlaceOfOriginal;
    TRows FOriginals;
    std::vector<TIncomplete> FIncomplete;

    [[noreturn]] void FailAtRow(const QString& what) const {
        throw EDatabaseError(u"%1 at row %2"_s.arg(what).arg(FRow));
    }
    [[noreturn]] static void FailInHeader() { throw EDatabaseError(u"damaged column descriptions"_s); }

    // ---- Before the rows ----

    void ReadHeader() {
        const char* head = FBytes.Take(HeaderSize);
        const auto headerSize = qFromLittleEndian<quint32>(head + 8);
        const auto columns = qFromLittleEndian<quint16>(head + 12);
        FRowCount = qFromLittleEndian<quint32>(head + 14);
        FFlags = qFromLittleEndian<quint32>(head + 18);
        FFirstRow = qFromLittleEndian<quint16>(head + 22);
        if (headerSize < HeaderSize || headerSize > 0xFFFF || columns == 0 || !(FFlags & pfColumns)) FailInHeader();
        FBytes.Take(headerSize - HeaderSize);
        for (int i = 0; i < columns; ++i) {
            TSource source;
            source.Name = ReadName();
            source.Width = FBytes.Number<quint16>();
            source.Type = FBytes.Number<quint16>();
            source.Attributes = FBytes.Number<quint16>();
            ReadProperties(source.Properties);
            FSources.push_back(std::move(source));
        }
        ReadProperties(FProperties);
    }

    QByteArray ReadName() {
        const int length = FBytes.Number<quint8>();
        return QByteArray(FBytes.Take(length), length);
    }

    void ReadProperties(TProperties& properties) {
        for (int n = FBytes.Number<quint16>(); n > 0; --n) {
            TProperty p;
            p.Name = ReadName();
            p.Width = FBytes.Number<quint16>();
            const auto type = FBytes.Number<quint16>();
            qint64 size = p.Width;
            if (type & ptArray)
                size *= FBytes.Number<quint32>();
            else if (type & ptVarying)
                size = ReadLength(p.Width);
            p.Value = QByteArray(FBytes.Take(size), size);
            properties.Add(std::move(p));
        }
    }

    qint64 ReadLength(int width) {
        switch (width) {
        case 1: return FBytes.Number<quint8>();
        case 2: return FBytes.Number<quint16>();
        case 4: return FBytes.Number<quint32>();
        default: FailInHeader();
        }
    }

    // The header has room for places below 65536; behind longer descriptions the rows follow at once.
    void GoToFirstRow() {
        if (!(FFlags & pfFirstRow) || FBytes.Place() > 0xFFFF) return;
        if (FFirstRow < FBytes.Place()) FailInHeader();
        FBytes.Take(FFirstRow - FBytes.Place());
    }

    void MakeColumns() {
        FPage = PageOfLocale(quint32(FProperties["LCID"].Number()));
        for (TSource& source : FSources) {
            const QByteArray fullName = source.Properties.Text("FIELDNAME");
            TFieldDef def{ANSIInText(fullName.isEmpty() ? source.Name : fullName, FPage), ftUnknown};
            const TProperty& width = source.Properties["WIDTH"];
            const int size = int(width.Number() & (width.Width == 2 ? 0xFFFF : 0x7FFFFFFF));
            source.Field = def.DataType = TypeOf(source, def.Name, size);
            if (def.DataType == ftUnknown) continue;
            if (KindOf(def.DataType) == ckText || def.DataType == ftVarBytes || def.DataType == ftBCD) def.Size = size;
            if (def.DataType == ftBCD) def.Precision = int(source.Properties["DECIMALS"].Number() & 0x3F);
            def.Required = source.Attributes & paRequired;
            source.Column = FPacket.Fields.Count();
            FPacket.Fields.Add(def);
        }
        FPacket.Rows = TRows(FPacket.Fields);
        // The header may tell any number of rows: no more memory than a few times that of the packet.
        const qint64 expected = std::min(FRowCount, FBytes.Left() / (2 * qint64(FSources.size())));
        for (int i = 0; i < FPacket.Fields.Count(); ++i) FPacket.Rows.Writable(i).Expect(TRow(expected));

        const TProperty& order = FProperties["DEFAULT_ORDER"];
        QStringList fields;
        for (qsizetype i = 0; i < order.Count(); ++i) {
            const qint64 column = order.Number(i) - 1;
            if (column >= 0 && column < qint64(FSources.size()) && FSources[size_t(column)].Column >= 0)
                fields += FPacket.Fields[FSources[size_t(column)].Column].Name;
        }
        FPacket.DefaultOrder = fields.join(u';');

        const TProperty& log = FProperties["CHANGE_LOG"]; // row, original row, status
        for (qsizetype i = 0; i + 2 < log.Count(); i += 3) FOriginalOf.insert(log.Number(i), log.Number(i + 1));
        if (!FOriginalOf.isEmpty()) FOriginals = TRows(FPacket.Fields);
    }

    // ftUnknown for a nested table, which is read over.
    static TFieldType TypeOf(const TSource& source, const QString& name, int size) {
        const int base = source.Type & ptBase;
        const bool isVarying = source.Type & ptVarying;
        const bool hasLength = isVarying && (source.Width == 1 || source.Width == 2 || source.Width == 4);
        if (base == ptTable && hasLength) {
            TNVLog::ScrieInLog(u"Client dataset: nested table '%1' left out"_s.arg(name));
            return ftUnknown;
        }
        const TFieldType type =
            source.Type & ptArray ? ftUnknown : FieldTypeOf(base, source.Width, source.Properties.Text("SUBTYPE"));
        if (type == ftUnknown || isVarying != bool(PacketColumnOf(type).Type & ptVarying) || (isVarying && !hasLength))
            throw EDatabaseError(u"unknown column type %1 of '%2'"_s.arg(source.Type).arg(name));
        if (base == ptText && source.Width == 4 && size == 0) return ftMemo;
        if (base == ptWideText && source.Width == 4 && size == 0) return ftWideMemo;
        return type;
    }

    // ---- Rows ----

    void ReadRow() {
        FBytes.SetRow(FRow);
        const auto status = FBytes.Number<quint8>();
        FCodes.resize(qsizetype(FSources.size() + 3) / 4);
        std::memcpy(FCodes.data(), FBytes.Take(FCodes.size()), size_t(FCodes.size()));
        TRows* rows = nullptr; // none: read over
        if (!(status & rsNotCurrent))
            rows = &FPacket.Rows;
        else if ((status & rsOriginal) && !FOriginalOf.isEmpty())
            rows = &FOriginals;
        const TRow row = rows ? rows->Append() : NoRow;
        if (rows == &FOriginals) FPlaceOfOriginal.insert(FRow, row);

        bool isComplete = true;
        const auto readCell = [&](size_t i) {
            switch (CodeAt(FCodes, i)) {
            case ccValue:
                ReadValue(FSources[i], rows && FSources[i].Column >= 0 ? &rows->Writable(FSources[i].Column) : nullptr,
                          row);
                break;
            case ccUnchanged: isComplete = false; break;
            default: FailAtRow(u"damaged cell"_s);
            }
        };
        // Most cells of wide tables are Null: 32 at a time, only the others are visited.
        constexpr quint64 lowBits = 0x5555'5555'5555'5555, allNull = lowBits * ccNull;
        for (size_t first = 0; first < FSources.size(); first += 32) {
            char codes[8] = {};
            std::memcpy(codes, FCodes.constData() + first / 4,
                        std::min(sizeof codes, size_t(FCodes.size()) - first / 4));
            const quint64 other = qFromLittleEndian<quint64>(codes) ^ allNull;
            for (quint64 cells = (other | other >> 1) & lowBits; cells != 0; cells &= cells - 1) {
                const size_t i = first + size_t(std::countr_zero(cells)) / 2;
                if (i < FSources.size()) readCell(i);
            }
        }
        if (isComplete || !rows) return;
        const qint64 original = FOriginalOf.value(FRow);
        if (original > 0)
            FIncomplete.push_back({rows, row, original, FCodes});
        else if (status & rsModified) // a new row has no original: what was never written is Null
            FailAtRow(u"missing original values"_s);
    }

    static int CodeAt(const QByteArray& codes, size_t column) {
        return uchar(codes[qsizetype(column / 4)]) >> (column % 4 * 2) & 3;
    }

    void ReadValue(TSource& source, TColumn* to, TRow row) {
        if (!(source.Type & ptVarying)) {
            const char* bytes = FBytes.Take((source.Type & ptBase) == ptBCD ? 18 : source.Width);
            if (to) to->SetCell(row, FixedValue(source, bytes));
            return;
        }
        qint64 size = ReadLength(source.Width);
        const char* bytes = FBytes.Take(size);
        if (!to) return;
        if (to->Kind() == ckBytes) return to->SetBytes(row, QByteArray(bytes, size));
        // Equal texts often follow one another.
        if (size <= TColumn::ShortText && FBytes.Left() > 0 && FOriginalOf.isEmpty()) {
            if (source.LastText && size == source.LastSize && std::memcmp(bytes, source.LastText, size_t(size)) == 0)
                return to->RepeatText(row, source.LastRow);
            source.LastText = bytes;
            source.LastSize = size;
            source.LastRow = row;
        }
        if (IsWideTextType(source.Field)) return to->SetText(row, WithoutBlanks(source.Field, WideText(bytes, size)));
        while (size > 0 && bytes[size - 1] == 0) --size;
        to->SetText(row, WithoutBlanks(source.Field, ANSIInText(QByteArray::fromRawData(bytes, size), FPage)));
    }

    TCell FixedValue(const TSource& source, const char* bytes) const {
        switch (source.Type & ptBase) {
        case ptSigned:
            return source.Width == 1   ? qint64(qint8(*bytes))
                   : source.Width == 2 ? qint64(qFromLittleEndian<qint16>(bytes))
                   : source.Width == 4 ? qint64(qFromLittleEndian<qint32>(bytes))
                                       : qFromLittleEndian<qint64>(bytes);
        case ptUnsigned:
            return source.Width == 1   ? qint64(quint8(*bytes))
                   : source.Width == 2 ? qint64(qFromLittleEndian<quint16>(bytes))
                                       : qint64(qFromLittleEndian<quint32>(bytes));
        case ptBoolean: return qint64(qFromLittleEndian<quint16>(bytes) != 0);
        case ptFloat: {
            const auto real = qFromLittleEndian<double>(bytes);
            return std::isnan(real) ? TCell() : TCell(real); // no number must not spread into sums
        }
        case ptBCD: return Decimal(bytes);
        case ptDate: return Day(qFromLittleEndian<qint32>(bytes));
        case ptTime: return TimeOfDay(qFromLittleEndian<qint32>(bytes));
        case ptDateTime: {
            const auto ms = qFromLittleEndian<double>(bytes);
            if (!(ms > 0 && ms < double(LastDay + 1) * double(MsOfDay))) return {};
            return Day(std::llround(ms) / MsOfDay, std::llround(ms) % MsOfDay);
        }
        case ptTimeStamp: return TimeStamp(bytes);
        default: return {};
        }
    }

    // Number of digits; sign, blank mark and decimals; 32 digits of four bits, high half first.
    TCell Decimal(const char* bytes) const {
        const int digits = uchar(bytes[0]), flags = uchar(bytes[1]);
        if (flags & 0x40) return {};
        char text[48];
        char* end = text;
        if (flags & 0x80) *end++ = '-';
        *end++ = '0';
        for (int i = 0; i < digits; ++i) {
            const int digit = i < 32 ? uchar(bytes[2 + i / 2]) >> (i % 2 ? 0 : 4) & 15 : 15;
            if (digit > 9) FailAtRow(u"damaged decimal number"_s);
            *end++ = char('0' + digit);
        }
        *end++ = 'e';
        *end++ = '-';
        end = std::to_chars(end, text + sizeof text, flags & 0x3F).ptr;
        double value = 0;
        std::from_chars(text, end, value);
        return value;
    }

    static TCell TimeStamp(const char* bytes) {
        const auto part = [bytes](int i) { return int(qFromLittleEndian<quint16>(bytes + 2 * i)); };
        const auto fraction = qFromLittleEndian<quint32>(bytes + 12); // milliseconds, or billionths of a second
        const auto t = TDateTime::FromParti({part(0), part(1), part(2), part(3), part(4), part(5),
                                             int(fraction < 1000 ? fraction : fraction / 1000000)});
        return t ? TCell(t->ToDouble()) : TCell();
    }

    // Good until the next call.
    QStringView WideText(const char* bytes, qsizetype size) {
        FText.resize(size / 2);
        qFromLittleEndian<quint16>(bytes, FText.size(), FText.data());
        return FText;
    }

    // Fixed texts are held without blanks at the end.
    static QStringView WithoutBlanks(TFieldType type, QStringView text) {
        if (type == ftFixedChar || type == ftFixedWideChar || type == ftGuid)
            while (text.endsWith(u' ')) text.chop(1);
        return text;
    }

    // ---- After the rows ----

    void FillUnchangedCells() {
        // Originals first: they can be changed rows themselves.
        std::stable_partition(FIncomplete.begin(), FIncomplete.end(),
                              [this](const TIncomplete& i) { return i.Rows == &FOriginals; });
        for (const TIncomplete& i : FIncomplete) {
            const auto original = FPlaceOfOriginal.constFind(i.Original);
            if (original == FPlaceOfOriginal.cend()) throw EDatabaseError(u"missing original row %1"_s.arg(i.Original));
            for (size_t c = 0; c < FSources.size(); ++c) {
                const int column = FSources[c].Column;
                if (column >= 0 && CodeAt(i.Codes, c) == ccUnchanged)
                    i.Rows->Writable(column).SetCell(i.Row, FOriginals.Column(column).Cell(*original));
            }
        }
    }
};

} // namespace

void ReadBinaryPacket(QIODevice& from, TDataPacket& rows) { TBinaryReader(from, rows).Run(); }
