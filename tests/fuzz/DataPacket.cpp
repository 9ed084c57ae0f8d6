// Tables from outside: any bytes are a table or one EDatabaseError, and what was read can be written and read again.
#include "platform/data/DataPacket.h"

#include "platform/data/DatabaseError.h"

#include <QBuffer>
#include <cstdlib>

// Feeds the input to the packet reader, writes the table it gives to memory and reads that again,
// both times through Read. The field count, the row count and the nulls of each cell must agree;
// the cell values are not compared.
static TDataPacket Read(const QByteArray& bytes) {
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    TDataPacket packet;
    CitesteDataPacket(buffer, packet);
    return packet;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    TDataPacket packet;
    QByteArray bytes;
    try {
        packet = Read(QByteArray(reinterpret_cast<const char*>(data), qsizetype(size)));
        QBuffer buffer(&bytes);
        buffer.open(QIODevice::WriteOnly);
        ScrieDataPacket(buffer, packet);
    } catch (const EDatabaseError&) {
        return 0;
    }
    // This read stands outside the try, so an EDatabaseError about bytes that the writer itself
    // made ends the run as a failure.
    const TDataPacket copy = Read(bytes);
    if (copy.Fields.Count() != packet.Fields.Count() || copy.Rows.Count() != packet.Rows.Count()) std::abort();
    for (int c = 0; c < copy.Fields.Count(); ++c)
        for (TRow row = 0; row < TRow(copy.Rows.Count()); ++row)
            if (copy.Rows.Column(c).IsNull(row) != packet.Rows.Column(c).IsNull(row)) std::abort();
    return 0;
}
