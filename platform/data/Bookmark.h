// Names one row of a dataset and of its clones, wherever the row moves. Two are equal when they name the same row.
#pragma once

#include <QHashFunctions>
#include <compare>

class TBookmark {
public:
    TBookmark() = default; // no row
    TBookmark(quint32 row, quint32 serial) : FRow(row), FSerial(serial) {}

    quint32 Row() const { return FRow; }
    quint32 Serial() const { return FSerial; }

    friend auto operator<=>(const TBookmark&, const TBookmark&) = default;
    friend size_t qHash(const TBookmark& b, size_t seed = 0) {
        return ::qHash(quint64(b.FSerial) << 32 | b.FRow, seed);
    }

private:
    quint32 FRow = ~quint32(0);
    quint32 FSerial = 0; // a later row in the same place has another one
};
