// What the readers and the writer of the table's file form share: its numbers, and which column belongs to which field type.
//
// A binary packet: header of 24 bytes (mark, version, header size, columns, rows, flags, place of the first row); the
// columns, each with name, width, type, attributes and properties; the packet's properties; the rows, each with a status
// byte, two bits per column and the values. All numbers are little-endian.
#pragma once

#include "platform/data/FieldTypes.h"

#include <QByteArray>

class QIODevice;
struct TDataPacket;

inline constexpr char PacketMark[] = "\x96\x19\xE0\xBD";
inline constexpr int HeaderSize = 24;

enum TPacketFlag : quint32 { pfColumns = 1, pfFirstRow = 2 };

enum TPacketType : quint16 { // of a column or property
    ptSigned = 1,
    ptUnsigned = 2,
    ptBoolean = 3,
    ptFloat = 4,
    ptBCD = 5,       // 18 bytes whatever the width says
    ptDate = 6,      // days, 0001-01-01 is day 1
    ptTime = 7,      // milliseconds
    ptDateTime = 8,  // day × 86400000 + milliseconds, as a double
    ptText = 9,      // in the packet's code page
    ptWideText = 10, // UTF-16
    ptBytes = 11,
    ptTable = 14,
    ptTimeStamp = 17,
    ptBase = 0x3F,
    ptVarying = 0x40, // a length comes first, the width is the size of that length
    ptArray = 0x80,
};

enum TPacketAttribute : quint16 { paRequired = 4 };
enum TRowStatus : quint8 {
    rsOriginal = 1,
    rsDeleted = 2,
    rsModified = 8,
    rsHole = 0x20,
    rsNotCurrent = rsOriginal | rsDeleted | rsHole
};
enum TCellCode : quint8 { ccValue = 0, ccNull = 1, ccUnchanged = 2 }; // the two bits per column

inline constexpr int FirstDay = 693594; // the packet's number of 1899-12-30
inline constexpr int LastDay = 3652059; // 9999-12-31
inline constexpr qint64 MsOfDay = 86400000;

// One way in which a field type stands in a packet. Width 0: the size of the length is chosen by the longest text.
struct TPacketColumn {
    TFieldType Field;
    quint16 Type; // with ptVarying
    quint16 Width;
    const char* Subtype;
};
const TPacketColumn& PacketColumnOf(TFieldType type); // how it is written; EDatabaseError for ftUnknown

// What a column found in a packet holds; ftUnknown for a type that nobody knows. Type without ptVarying.
TFieldType FieldTypeOf(int type, int width, const QByteArray& subtype);

int PageOfLocale(quint32 lcid); // Windows code page, 0 for an unknown locale
quint32 LocaleOfPage(int page);

QString TextOfUtf16(const char* bytes, qsizetype size); // little-endian; half a character at the end is left out

// New rows get numbers above the stored ones, whatever the packet says.
void SetNextAutoInc(TDataPacket& packet, qint64 stored);

// The two forms; see DataPacket.h.
void ReadBinaryPacket(QIODevice& from, TDataPacket& packet);
void ReadXmlPacket(QIODevice& from, TDataPacket& packet);
