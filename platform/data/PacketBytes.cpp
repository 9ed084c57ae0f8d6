// Takes a packet out of a device that may hold more than the packet. From a file it reads 64 KB at a time, and in the
// end sets the file back to where the packet ends. A pipe or socket cannot be set back: from these it reads only the
// bytes that were asked for.
#include "platform/data/PacketBytes.h"

#include "platform/data/DatabaseError.h"

#include <QBuffer>
#include <algorithm>

static constexpr qint64 Piece = 64 * 1024;

TPacketBytes::TPacketBytes(QIODevice& from) : FFrom(from), FStart(from.isSequential() ? 0 : from.pos()) {
    FNext = FEnd = FBuffer.constData();
    const auto* memory = qobject_cast<const QBuffer*>(&from);
    if (!memory || FStart > memory->size()) return;
    FBuffer = memory->data(); // shared, not copied
    FPassed = -FStart;
    FNext = FBuffer.constData() + FStart;
    FEnd = FBuffer.constData() + FBuffer.size();
    FFrom.seek(FBuffer.size());
    FWhole = true;
}

bool TPacketBytes::CanHold(qint64 n) const {
    return FFrom.isSequential() || n - (FEnd - FNext) <= FFrom.size() - FFrom.pos();
}

void TPacketBytes::Fetch(qint64 n) {
    qint64 wanted = 0;
    if (CanHold(n)) wanted = FFrom.isSequential() ? n : std::max(n, Piece);
    FPassed = Place();
    FBuffer = QByteArray(FNext, FEnd - FNext);
    while (FBuffer.size() < wanted) { // in pieces: memory grows with what is there, not with what a length says
        const QByteArray piece = FFrom.read(std::min(wanted - FBuffer.size(), Piece));
        if (piece.isEmpty()) break;
        FBuffer += piece;
    }
    FNext = FBuffer.constData();
    FEnd = FNext + FBuffer.size();
    if (FBuffer.size() < n)
        throw EDatabaseError(FRow > 0 ? u"unexpected end at row %1"_s.arg(FRow)
                                      : u"unexpected end in the column descriptions"_s);
}

void TPacketBytes::GiveBack() {
    if (!FFrom.isSequential()) FFrom.seek(FStart + Place());
}
