// Writes a table's binary form: the present rows in the order in which they came in, as if nothing had ever changed.
// Equal tables give equal bytes.
#include "platform/base/Formate.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DatabaseError.h"
#include "platform/data/PacketFormat.h"

#include <QIODevice>
#include <QSet>
#include <QtEndian>
#include <cmath>

namespace {

constexpr int MaxName = 31;
constexpr qsizetype Piece = 64 * 1024; // written at once

// Milliseconds since the day before 0001-01-01.
qint64 PacketMs(double days) {
    const double day = std::trunc(days);
    if (!(day > -FirstDay && day <= LastDay - FirstDay)) return 0;
    return (qint64(day) + FirstDay) * MsOfDay + std::llround(std::abs(days - day) * double(MsOfDay));
}

class TBinaryWriter {
public:
    TBinaryWriter(QIODevice& to, const TDataPacket& packet) : FTo(to), FPacket(packet), FRows(packet.Rows.InOrder()) {}

    void Run() {
        for (int i = 0; i < FPacket.Rows.ColumnCount(); ++i)
            FTargets.push_back(TargetFor(FPacket.Fields[i], FPacket.Rows.Column(i)));
        if (FTargets.empty() || FTargets.size() > 0xFFFF)
            throw EDatabaseError(u"a table of %1 columns cannot be written"_s.arg(FTargets.size()));
        NameColumns();
        PutDescriptions();
        for (TRow row : FRows) {
            PutRow(row);
            if (FBytes.size() >= Piece) Flush();
        }
        Flush();
    }

private:
    struct TTarget {
        const TFieldDef& Def;
        const TColumn& Cells;
        quint16 Type;
        quint16 Width;
        const char* Subtype;
        QByteArray Name;     // at most MaxName bytes
        QByteArray FullName; // empty when Name is the whole
    };

    QIODevice& FTo;
    const TDataPacket& FPacket;
    const std::vector<TRow> FRows;
    std::vector<TTarget> FTargets;
    QByteArray FBytes; // not yet written

    // ---- Columns ----

    TTarget TargetFor(const TFieldDef& def, const TColumn& cells) const {
        const TPacketColumn& column = PacketColumnOf(def.DataType);
        TTarget target{def, cells, column.Type, column.Width, column.Subtype, {}, {}};
        if (def.DataType == ftAutoInc) {
            for (TRow row : FRows)
                if (cells.Whole(row) != qint32(cells.Whole(row))) target.Width = 8;
        } else if ((column.Type & ptVarying) &&
                   column.Width < 4) { // the longest value must find room, also above the size
            const int ofOne = IsWideTextType(def.DataType) ? 2 : 1;
            qint64 longest = column.Width == 0 ? qint64(def.Size) * ofOne : 0x100;
            for (TRow row : FRows)
                longest = std::max<qint64>(longest, cells.Kind() == ckBytes ? cells.Bytes(row).size()
                                                                            : cells.Text(row).size() * ofOne);
            target.Width = longest <= 0xFF ? 1 : longest <= 0xFFFF ? 2 : 4;
        }
        return target;
    }

    // Names are short in the packet: a longer one is cut, unlike all others, and stands whole in a property.
    void NameColumns() {
        QSet<QByteArray> used;
        for (TTarget& t : FTargets) {
            t.Name = TextInANSI(t.Def.Name);
            if (t.Name.size() > MaxName)
                t.FullName = t.Name;
            else
                used.insert(t.Name.toLower());
        }
        for (TTarget& t : FTargets) {
            if (t.FullName.isEmpty()) continue;
            t.Name = t.FullName.left(MaxName);
            for (int n = 1; used.contains(t.Name.toLower()); ++n) {
                const QByteArray end = QByteArray::number(n);
                t.Name = t.FullName.left(MaxName - end.size()) + end;
            }
            used.insert(t.Name.toLower());
        }
    }

    void PutDescriptions() {
        for (const TTarget& t : FTargets) {
            PutName(t.Name);
            Put(t.Width);
            Put(t.Type);
            Put<quint16>(t.Def.Required ? paRequired : 0);
            const bool isSized = t.Def.Size > 0 && !IsBlobType(t.Def.DataType) && KindOf(t.Def.DataType) != ckWhole;
            const bool isDecimal = t.Def.DataType == ftBCD;
            Put<quint16>(isSized + isDecimal + (*t.Subtype != 0) + !t.FullName.isEmpty());
            if (isSized) PutNumber("WIDTH", t.Def.Size);
            if (isDecimal) PutNumber("DECIMALS", t.Def.Precision);
            if (*t.Subtype) PutText("SUBTYPE", t.Subtype);
            if (!t.FullName.isEmpty()) PutText("FIELDNAME", t.FullName);
        }
        const bool hasAutoInc =
            std::any_of(FTargets.begin(), FTargets.end(), [](const TTarget& t) { return t.Def.DataType == ftAutoInc; });
        const std::vector<quint16> order = DefaultOrder();
        Put<quint16>(1 + hasAutoInc + !order.empty());
        PutNumber("LCID", LocaleOfPage(PaginaDeCodImplicita()), 4);
        if (hasAutoInc) PutNumber("AUTOINCVALUE", FPacket.Rows.NextAutoInc, 4);
        if (!order.empty()) {
            PutPropertyHead("DEFAULT_ORDER", 2, ptUnsigned | ptArray);
            Put(quint32(order.size()));
            for (quint16 column : order) Put(column);
        }

        const QByteArray descriptions = std::exchange(FBytes, QByteArray(PacketMark, 4));
        const qsizetype firstRow = HeaderSize + descriptions.size();
        const bool hasRoom = firstRow <= 0xFFFF; // else readers go on behind the descriptions
        Put<quint16>(1);                         // version
        Put<quint16>(0);
        Put<quint32>(HeaderSize);
        Put(quint16(FTargets.size()));
        Put(quint32(FRows.size()));
        Put<quint32>(hasRoom ? pfColumns | pfFirstRow : pfColumns);
        Put(quint16(hasRoom ? firstRow : 0));
        FBytes += descriptions;
    }

    std::vector<quint16> DefaultOrder() const { // column numbers from 1
        std::vector<quint16> order;
        for (const QString& name : FPacket.DefaultOrder.split(u';', Qt::SkipEmptyParts)) {
            const int column = FPacket.Fields.IndexOf(name);
            if (column >= 0 && size_t(column) < FTargets.size()) order.push_back(quint16(column + 1));
        }
        return order;
    }

    void PutName(const QByteArray& name) {
        Put(quint8(name.size()));
        FBytes += name;
    }
    void PutPropertyHead(const char* name, quint16 width, quint16 type) {
        PutName(name);
        Put(width);
        Put(type);
    }
    void PutNumber(const char* name, qint64 value, quint16 width = 2) {
        if (value > 0xFFFF) width = 4;
        if (value > 0x7FFFFFFF) width = 8;
        PutPropertyHead(name, width, ptUnsigned);
        if (width == 2)
            Put(quint16(value));
        else if (width == 4)
            Put(quint32(value));
        else
            Put(value);
    }
    void PutText(const char* name, const QByteArray& text) {
        PutPropertyHead(name, 2, ptText | ptVarying);
        Put(quint16(text.size() + 1));
        FBytes += text;
        FBytes += '\0';
    }

    // ---- Rows ----

    void PutRow(TRow row) {
        Put<quint8>(0); // status: unmodified
        const qsizetype codes = FBytes.size();
        FBytes.append(qsizetype(FTargets.size() + 3) / 4, '\0');
        for (size_t i = 0; i < FTargets.size(); ++i) {
            const TTarget& t = FTargets[i];
            if (t.Cells.IsNull(row))
                FBytes[codes + qsizetype(i / 4)] = char(FBytes[codes + qsizetype(i / 4)] | ccNull << (i % 4 * 2));
            else if (t.Type & ptVarying)
                PutVarying(t, row);
            else
                PutFixed(t, row);
        }
    }

    void PutVarying(const TTarget& t, TRow row) {
        if (t.Cells.Kind() == ckText && IsWideTextType(t.Def.DataType)) {
            const QString& text = t.Cells.Text(row);
            PutLength(t.Width, text.size() * 2);
            const qsizetype place = FBytes.size();
            FBytes.resize(place + text.size() * 2);
            qToLittleEndian<quint16>(text.constData(), text.size(), FBytes.data() + place);
            return;
        }
        const QByteArray bytes = t.Cells.Kind() == ckText ? TextInANSI(t.Cells.Text(row)) : t.Cells.Bytes(row);
        PutLength(t.Width, bytes.size());
        FBytes += bytes;
    }

    void PutLength(int width, qsizetype length) {
        if (width == 1)
            Put(quint8(length));
        else if (width == 2)
            Put(quint16(length));
        else
            Put(quint32(length));
    }

    void PutFixed(const TTarget& t, TRow row) {
        switch (t.Type) {
        case ptFloat: return Put(t.Cells.Real(row));
        case ptBCD: return PutDecimal(t, t.Cells.Real(row));
        case ptDate: return Put(qint32(PacketMs(t.Cells.Real(row)) / MsOfDay));
        case ptTime: return Put(qint32(PacketMs(t.Cells.Real(row)) % MsOfDay));
        case ptDateTime: return Put(double(PacketMs(t.Cells.Real(row))));
        default: break; // whole numbers and Booleans
        }
        const qint64 whole = t.Cells.Whole(row);
        if (t.Width == 1)
            Put(qint8(whole));
        else if (t.Width == 2)
            Put(qint16(whole));
        else if (t.Width == 4)
            Put(qint32(whole));
        else
            Put(whole);
    }

    // See PacketFormat.h: up to 32 digits of four bits.
    void PutDecimal(const TTarget& t, double value) {
        const int decimals = std::clamp(t.Def.Precision, 0, 32);
        QByteArray digits = std::isfinite(value) ? QByteArray::number(std::abs(value), 'f', decimals).replace('.', "")
                                                 : QByteArray(33, '9');
        while (digits.size() > 1 && digits[0] == '0') digits.remove(0, 1);
        if (digits.size() > 32) throw EDatabaseError(u"%1 is too large for '%2'"_s.arg(value).arg(t.Def.Name));
        char bytes[18] = {char(digits.size()), char((value < 0 ? 0x80 : 0) | decimals)};
        for (int i = 0; i < digits.size(); ++i)
            bytes[2 + i / 2] = char(bytes[2 + i / 2] | (digits[i] - '0') << (i % 2 ? 0 : 4));
        FBytes.append(bytes, sizeof bytes);
    }

    template <class T>
    void Put(T number) {
        char bytes[sizeof number];
        qToLittleEndian(number, bytes);
        FBytes.append(bytes, sizeof number);
    }

    void Flush() {
        if (FTo.write(FBytes) != FBytes.size()) throw EDatabaseError(FTo.errorString());
        FBytes.truncate(0); // keeps its memory
    }
};

} // namespace

void ScrieDataPacket(QIODevice& to, const TDataPacket& rows) { TBinaryWriter(to, rows).Run(); }
