// The bytes of a packet, taken from a device one after the other. Every length is checked against what is left before
// memory is reserved for it: packets come from outside.
#pragma once

#include <QByteArray>
#include <QIODevice>
#include <QtEndian>

class TPacketBytes {
public:
    explicit TPacketBytes(QIODevice& from); // from its current position

    // The next n bytes in one piece, valid until the next call. EDatabaseError "unexpected end …" when they are not there.
    const char* Take(qint64 n) {
        if (n > FEnd - FNext) Fetch(n);
        const char* bytes = FNext;
        FNext += n;
        return bytes;
    }
    template <class T>
    T Number() { // little-endian
        return qFromLittleEndian<T>(Take(sizeof(T)));
    }

    qint64 Left() const { return FWhole ? FEnd - FNext : 0; } // bytes of a packet that lies whole in memory
    qint64 Place() const { return FPassed + (FNext - FBuffer.constData()); } // bytes taken so far
    void SetRow(qint64 row) { FRow = row; }                                  // from 1, for the error's text
    void GiveBack(); // the device stands behind the last byte taken

private:
    bool CanHold(qint64 n) const; // false when less than n bytes are left for certain
    void Fetch(qint64 n);

    QIODevice& FFrom;
    qint64 FStart;      // the packet's place in the device
    QByteArray FBuffer; // what was read and not yet dropped
    qint64 FPassed = 0; // bytes of the packet before the buffer
    const char* FNext;
    const char* FEnd;
    bool FWhole = false; // pieces that were taken stay valid
    qint64 FRow = 0;
};
