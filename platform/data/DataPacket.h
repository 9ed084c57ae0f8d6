// A whole table on its way between memory and the product's file form (".cds" files, tables inside blobs, order files,
// registry values and messages). Nothing else reads or writes these bytes.
#pragma once

#include "platform/data/Rows.h"

class QIODevice;

// Column i of the rows belongs to definition i; calculated definitions are not among them. The reader appends rows and
// writes their cells through the columns; a dataset takes the rows over as they are, and hands out copies that share its
// columns.
struct TDataPacket {
    TFieldDefs Fields;
    TRows Rows;
    QString DefaultOrder; // "A;B", empty: none
};

// From the stream's current position; afterwards it stands right behind the packet. EDatabaseError for anything else than
// a whole packet; "rows" is then not to be used.
void CitesteDataPacket(QIODevice& from, TDataPacket& rows);
void ScrieDataPacket(QIODevice& to, const TDataPacket& rows); // present rows in the order in which they came in
