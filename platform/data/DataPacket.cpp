// Tells the two forms of a packet apart, and holds the tables that their readers and the writer share.
#include "platform/data/DataPacket.h"

#include "platform/data/DatabaseError.h"
#include "platform/data/PacketFormat.h"

#include <QIODevice>
#include <QtEndian>
#include <algorithm>
#include <limits>

// Chooses the reader for a packet by its first bytes and translates between the packet's terms and
// the program's: column types, locales and code pages, UTF-16 bytes and the next automatic number.
// The lookups go through two constant tables in which the order of the lines decides, since the
// first fitting one wins. Input that starts with none of the known marks, an empty device
// included, is refused with an EDatabaseError and leaves "rows" empty.
void CitesteDataPacket(QIODevice& from, TDataPacket& rows) {
    // Peeked and not read, so that the chosen reader still finds the start of the packet.
    const QByteArray start = from.peek(4);
    rows = {};
    if (start == PacketMark) return ReadBinaryPacket(from, rows);
    // XML may start directly or behind a byte order mark of UTF-8 or UTF-16. The last two strings
    // contain a zero byte, so their length must be given.
    for (const QByteArray& xml :
         {QByteArray("<"), QByteArray("\xEF\xBB\xBF<"), QByteArray("\xFF\xFE<\0", 4), QByteArray("\xFE\xFF\0<", 4)})
        if (start.startsWith(xml)) return ReadXmlPacket(from, rows);
    throw EDatabaseError(u"not a client dataset"_s);
}

// The writer takes the first line of a field type. The reader takes the line whose subtype fits, else the one without.
static constexpr TPacketColumn Columns[] = {
    {ftShortint, ptSigned, 1, ""},
    {ftSmallint, ptSigned, 2, ""},
    {ftInteger, ptSigned, 4, ""},
    {ftLargeint, ptSigned, 8, ""},
    {ftAutoInc, ptSigned, 4, "Autoinc"},
    {ftAutoInc, ptSigned, 8, "Autoinc"},
    {ftByte, ptUnsigned, 1, ""},
    {ftWord, ptUnsigned, 2, ""},
    {ftLongWord, ptUnsigned, 4, ""},
    {ftBoolean, ptBoolean, 2, ""},
    {ftFloat, ptFloat, 8, ""},
    {ftSingle, ptFloat, 8, ""},
    {ftCurrency, ptFloat, 8, "Money"},
    {ftBCD, ptBCD, 18, ""},
    {ftDate, ptDate, 4, ""},
    {ftTime, ptTime, 4, ""},
    {ftDateTime, ptDateTime, 8, ""},
    {ftTimeStamp, ptDateTime, 8, ""},
    {ftTimeStamp, ptTimeStamp, 16, ""},
    {ftWideString, ptWideText | ptVarying, 0, ""},
    {ftFixedWideChar, ptWideText | ptVarying, 0, "FixedChar"},
    {ftString, ptText | ptVarying, 0, ""},
    {ftFixedChar, ptText | ptVarying, 0, "FixedChar"},
    {ftGuid, ptText | ptVarying, 0, "Guid"},
    {ftVarBytes, ptBytes | ptVarying, 2, ""},
    {ftVarBytes, ptBytes | ptVarying, 1, ""},
    {ftBytes, ptBytes | ptVarying, 2, ""},
    {ftBlob, ptBytes | ptVarying, 4, "Binary"},
    {ftBlob, ptBytes | ptVarying, 4, ""},
    {ftGraphic, ptBytes | ptVarying, 4, "Graphics"},
    {ftWideMemo, ptBytes | ptVarying, 4, "WideText"},
    {ftMemo, ptBytes | ptVarying, 4, "Text"},
    {ftMemo, ptBytes | ptVarying, 4, "Memo"},
    {ftMemo, ptBytes | ptVarying, 4, "HMemo"},
};

// ftAutoInc, for example, is written 4 bytes wide, as that line comes before the one with 8.
const TPacketColumn& PacketColumnOf(TFieldType type) {
    for (const TPacketColumn& column : Columns)
        if (column.Field == type) return column;
    throw EDatabaseError(u"a field without type cannot be written"_s);
}

// "type" is compared with the masked value and must come without flags such as ptVarying. Width 0
// in the table fits any width, and ptBCD ignores it. A signed column of 4 bytes with "Autoinc"
// first notes ftInteger and then returns ftAutoInc; with an unknown subtype it stays ftInteger.
// Without any fitting line the answer is ftUnknown.
TFieldType FieldTypeOf(int type, int width, const QByteArray& subtype) {
    TFieldType found = ftUnknown;
    for (const TPacketColumn& column : Columns) {
        if ((column.Type & ptBase) != type || (column.Width != 0 && column.Width != width && type != ptBCD)) continue;
        if (subtype.compare(column.Subtype, Qt::CaseInsensitive) == 0) return column.Field;
        if (found == ftUnknown && column.Subtype[0] == 0) found = column.Field;
    }
    return found;
}

// The first locale of a page stands for it in packets that this system writes.
static constexpr struct {
    quint32 Locale;
    int Page;
} Locales[] = {
    {1048, 1250}, // Romanian
    {1029, 1250}, {1038, 1250}, {1045, 1250}, {1050, 1250}, {1051, 1250}, {1052, 1250}, {1060, 1250}, {1049, 1251},
    {1026, 1251}, {1058, 1251}, {1059, 1251}, {1071, 1251}, {3098, 1251}, {1033, 1252}, {1030, 1252}, {1031, 1252},
    {1034, 1252}, {1035, 1252}, {1036, 1252}, {1040, 1252}, {1043, 1252}, {1044, 1252}, {1046, 1252}, {1053, 1252},
    {1032, 1253}, {1055, 1254}, {1063, 1257}, {1061, 1257}, {1062, 1257},
};

// Looks for the exact locale first, then for the same language: 2057 and 1033 both have language
// 9, which gives page 1252. One pass would not do, as 1050 and 3098 share a language but have
// pages 1250 and 1251. An unknown language gives 0.
int PageOfLocale(quint32 lcid) {
    constexpr quint32 language = 0x3FF; // the other bits tell the country
    for (const auto& l : Locales)
        if (l.Locale == lcid) return l.Page;
    for (const auto& l : Locales)
        if ((l.Locale & language) == (lcid & language)) return l.Page;
    return 0;
}

// Page 1251 gives 1049, its first line; a page that is not in the table gets the locale of the
// first line, 1048.
quint32 LocaleOfPage(int page) {
    for (const auto& l : Locales)
        if (l.Page == page) return l.Locale;
    return Locales[0].Locale;
}

// "size" counts bytes; an odd last byte is dropped. The conversion swaps bytes only where the
// machine is big-endian.
QString TextOfUtf16(const char* bytes, qsizetype size) {
    QString text(size / 2, Qt::Uninitialized);
    qFromLittleEndian<quint16>(bytes, text.size(), text.data());
    return text;
}

// Raises the stored counter above each number in use, with one counter for all ftAutoInc columns.
// Stored 5 with rows 3 and 9 gives 10; a stored 0 becomes 1. Null reads as 0 and so changes
// nothing.
void SetNextAutoInc(TDataPacket& packet, qint64 stored) {
    qint64 next = std::max<qint64>(stored, 1);
    for (int c = 0; c < packet.Fields.Count(); ++c) {
        if (packet.Fields[c].DataType != ftAutoInc) continue;
        for (TRow row = 0; row < TRow(packet.Rows.Count()); ++row) {
            const qint64 used = packet.Rows.Column(c).Whole(row);
            // The largest qint64 is passed over, because adding 1 to it would overflow.
            if (used >= next && used < std::numeric_limits<qint64>::max()) next = used + 1;
        }
    }
    packet.Rows.NextAutoInc = next;
}
