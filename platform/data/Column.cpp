// Keeps the cells of a column and its pool of texts.
#include "platform/data/Column.h"

#include <QHashFunctions>
#include <cstdlib>
#include <cstring>
#include <new>

namespace {
// Stores a column as one array of cells, 4 or 8 bytes wide, in which texts and byte strings are
// only numbers of places in a pool. Zero bytes stand for Null in pooled columns, and numbers have
// a bit per row in FWritten besides. Writers reach the array through SetNumber, which calls Grow
// when the row lies behind the end; SetText and SetBytes also release the old value and compact
// the pool when it holds too much waste. Text() reads through FTexts without looking at the pool,
// so that pointer must follow each change of the pool's array.
const QString NoTexts[2]; // Null and the empty text
const QByteArray NoBytes;

// Longer texts seldom repeat: they are not searched for, and each belongs to one row alone.
constexpr qsizetype LongText = TColumn::ShortText;

// Unsigned 32-bit numbers are among them, since their upper half does not fit into a qint32.
bool IsLarge(TFieldType type) { return type == ftLargeint || type == ftLongWord || type == ftAutoInc; }
} // namespace

// The texts or byte strings of a column. Place 0 stands for Null, 1 for the empty value. Replaced texts stay until they
// outnumber those in use; long texts and bytes belong to one row alone and go at once.
struct TColumn::TPool {
    std::vector<QString> Texts{2};
    std::vector<QByteArray> Bytes{2};

    // "text" is also in "shared", if that is given: then it is not copied.
    quint32 PlaceOf(QStringView text, const QString* shared = nullptr) {
        return text.isEmpty() ? 1 : text.size() > LongText ? Add(text, shared) : Find(text, shared);
    }

private:
    static bool AreEqual(const QString& a, QStringView b) { // quicker than by characters
        return a.size() == b.size() && std::memcmp(a.constData(), b.data(), std::size_t(b.size()) * 2) == 0;
    }

    // Tries the last place, then the hash table, and adds the text if neither has it. Once
    // searching has been given up, only the last place is compared and equal texts may take
    // several places.
    quint32 Find(QStringView text, const QString* shared) {
        if (AreEqual(Texts[FLast], text)) return FLast;
        if (!FSearching) return FLast = Add(text, shared);
        ++FSearches;
        // True for the empty table as well, which creates it. Keeping half of the slots free also
        // ensures that the probing in Slot ends.
        if (2 * FInTable >= FTable.size()) {
            // Searches minus entries is the number of hits. With 4096 entries the limit is 409:
            // after 4400 searches there were only 304 hits, so the table is dropped.
            if (FInTable >= 4096 && FSearches - FInTable < FInTable / 10) { // texts hardly repeat here
                FSearching = false;
                // The swap frees the memory, which clear() would keep. Places already given out
                // stay valid, as they refer to Texts.
                std::vector<quint32>().swap(FTable);
                return FLast = Add(text, shared);
            }
            Rehash();
        }
        // Add changes Texts and not FTable, so this reference stays valid; Rehash has to come
        // before it.
        quint32& place = Slot(text);
        if (place == 0) {
            place = Add(text, shared);
            ++FInTable;
        }
        return FLast = place;
    }

    quint32 Add(QStringView text, const QString* shared) {
        Texts.push_back(shared ? *shared : text.toString());
        // Pooled texts may live long, so more than 8 characters of spare room are given back. A
        // text shared with the caller gets memory of its own by this.
        if (Texts.back().capacity() > text.size() + 8) Texts.back().squeeze();
        return quint32(Texts.size()) - 1;
    }

    // Returns the slot that holds the text, or the free one where it belongs. The mask needs a
    // table size that is a power of two: with 16 slots it is 15, and the search goes on from slot
    // 15 to slot 0.
    quint32& Slot(QStringView text) {
        const std::size_t mask = FTable.size() - 1;
        std::size_t i = qHash(text, 0) & mask;
        while (FTable[i] != 0 && !AreEqual(Texts[FTable[i]], text)) i = (i + 1) & mask;
        return FTable[i];
    }

    void Rehash() {
        // Starts with 16 slots and doubles, which keeps the size a power of two.
        FTable.assign(std::max<std::size_t>(16, 2 * FTable.size()), 0);
        FInTable = 0;
        for (quint32 i = 2; i < Texts.size(); ++i) {
            // Long texts were never searched for, and those released are empty now. Replaced short
            // texts are entered again and can still be found.
            if (Texts[i].isEmpty() || Texts[i].size() > LongText) continue;
            quint32& place = Slot(Texts[i]);
            if (place != 0) continue;
            place = i;
            ++FInTable;
        }
    }

    std::vector<quint32> FTable; // open addressing over the places of the texts
    quint32 FInTable = 0;
    quint32 FSearches = 0;
    quint32 FLast = 1; // equal texts often follow one another
    bool FSearching = true;
};

// FWidth is computed from FKind and FLarge, so it must stay declared behind them. FTexts starts at
// NoTexts so that Text() works before there is a pool.
TColumn::TColumn(TFieldType type)
    : FType(type), FKind(KindOf(type)), FLarge(IsLarge(type)), FWidth(FKind == ckReal || FLarge ? 8 : 4),
      FTexts(NoTexts) {}

// A deep copy of the cells, with no spare capacity and without the expected row count. FTexts must
// point into the new pool, as the other column may change or free its own.
TColumn::TColumn(const TColumn& other)
    : QSharedData(other), FType(other.FType), FKind(other.FKind), FLarge(other.FLarge), FWidth(other.FWidth),
      FSize(other.FSize), FCapacity(other.FSize), FWritten(other.FWritten), FTexts(NoTexts) {
    if (FSize == 0) return;
    FCells = std::malloc(std::size_t(FCapacity) * FWidth);
    if (!FCells) throw std::bad_alloc();
    std::memcpy(FCells, other.FCells, std::size_t(FSize) * FWidth);
    if (other.FPool) {
        FPool = std::make_unique<TPool>(*other.FPool);
        FTexts = FPool->Texts.data();
    }
}

TColumn::~TColumn() { std::free(FCells); }

// Called for a row behind the end. Capacity grows by at least half: with 100 cells, row 100 needs
// 101 and gets 150. With Expect the first write takes in all expected rows at once, and the
// unwritten ones read as Null.
void TColumn::Grow(TRow row) {
    const TRow size = std::max(row + 1, FExpected);
    if (size > FCapacity) {
        const TRow capacity = std::max<TRow>({8, size, FCapacity + FCapacity / 2});
        void* cells = std::realloc(FCells, std::size_t(capacity) * FWidth);
        if (!cells) throw std::bad_alloc();
        FCells = cells;
        FCapacity = capacity;
    }
    if (FKind == ckWhole || FKind == ckReal) FWritten.resize(size / 64 + 1);
    // realloc does not clear the new part, and zero is what makes a cell Null or an unset number
    // 0.
    std::memset(static_cast<char*>(FCells) + std::size_t(FSize) * FWidth, 0, std::size_t(size - FSize) * FWidth);
    FSize = size;
}

const QByteArray& TColumn::Bytes(TRow row) const {
    // FPool may not exist yet; a number other than 0 proves that it does.
    const quint32 id = Number<quint32>(row);
    return id == 0 ? NoBytes : FPool->Bytes[id];
}

TCell TColumn::Cell(TRow row) const {
    if (IsNull(row)) return {};
    switch (FKind) {
    case ckWhole: return Whole(row);
    case ckReal: return Real(row);
    case ckText: return Text(row);
    case ckBytes: return Bytes(row);
    case ckNone: break;
    }
    return {};
}

void TColumn::SetCell(TRow row, const TCell& value) {
    // The cases follow the order of the alternatives in TCell and must change with it.
    switch (value.index()) {
    case 0: return SetNull(row);
    case 1: return SetWhole(row, std::get<qint64>(value));
    case 2: return SetReal(row, std::get<double>(value));
    case 3: return SetText(row, std::get<QString>(value));
    case 4: return SetBytes(row, std::get<QByteArray>(value));
    }
}

void TColumn::SetNull(TRow row) {
    // Cells behind the end are Null already, so the array need not grow.
    if (row >= FSize) return;
    if (FPool) {
        Release(row);
        SetNumber<quint32>(row, 0);
    } else {
        // Clearing the bit is not enough: Whole and Real return the cell without looking at it,
        // and Compare relies on Null being 0.
        std::memset(static_cast<char*>(FCells) + std::size_t(row) * FWidth, 0, FWidth);
        FWritten[row / 64] &= ~(quint64(1) << (row % 64));
    }
}

void TColumn::SetWhole(TRow row, qint64 value) {
    if (FLarge)
        SetNumber<qint64>(row, value);
    else
        SetNumber<qint32>(row, qint32(value));
    // Must follow SetNumber, which makes room in FWritten for a new row.
    SetWritten(row);
}

void TColumn::SetReal(TRow row, double value) {
    SetNumber<double>(row, value);
    SetWritten(row);
}

void TColumn::SetText(TRow row, const QString& value) { SetText(row, value, &value); }

void TColumn::SetText(TRow row, QStringView value, const QString* shared) {
    if (!FPool) FPool = std::make_unique<TPool>();
    const quint32 place = FPool->PlaceOf(value, shared); // first: the text may be the one that goes
    Release(row);
    SetNumber(row, place);
    // With 100 cells the pool is compacted above 264 entries.
    if (FPool->Texts.size() > 2 * std::size_t(FSize) + 64) Compact();
    // Adding may have moved the array and Compact replaces the whole pool, so the pointer is taken
    // anew.
    FTexts = FPool->Texts.data();
}

void TColumn::SetBytes(TRow row, const QByteArray& value) {
    if (!FPool) FPool = std::make_unique<TPool>();
    Release(row);
    quint32 id = 1;
    if (!value.isEmpty()) {
        id = quint32(FPool->Bytes.size());
        FPool->Bytes.push_back(value);
    }
    SetNumber<quint32>(row, id);
    if (FPool->Bytes.size() > 2 * std::size_t(FSize) + 64) Compact();
}

// Frees what belongs to the row alone.
void TColumn::Release(TRow row) {
    const quint32 id = Number<quint32>(row);
    if (id < 2) return;
    if (FKind == ckBytes)
        FPool->Bytes[id] = {};
    else if (FPool->Texts[id].size() > LongText)
        FPool->Texts[id] = {};
}

// Moves the values in use into a new pool.
void TColumn::Compact() {
    auto pool = std::make_unique<TPool>();
    std::vector<quint32> places(std::max(FPool->Texts.size(), FPool->Bytes.size()));
    quint32* ids = static_cast<quint32*>(FCells);
    for (TRow row = 0; row < FSize; ++row) {
        quint32& id = ids[row];
        if (id < 2) continue;
        quint32& place = places[id];
        if (place == 0 && FKind == ckText) {
            place = pool->PlaceOf(FPool->Texts[id], &FPool->Texts[id]);
        } else if (place == 0) {
            place = quint32(pool->Bytes.size());
            pool->Bytes.push_back(FPool->Bytes[id]);
        }
        id = place;
    }
    FPool = std::move(pool);
}

int TColumn::Compare(TRow a, TRow b, bool ignoreCase) const {
    switch (FKind) {
    case ckText: {
        const quint32 idA = Number<quint32>(a), idB = Number<quint32>(b);
        // Different places can still hold equal texts, such as long ones or those that differ only
        // in case. Null is read as the empty text here.
        return idA == idB ? 0 : CompareTexts(FTexts[idA], FTexts[idB], ignoreCase);
    }
    case ckWhole: {
        const qint64 x = Whole(a), y = Whole(b);
        // Null reads as 0, so two different values other than 0 are decided without looking at the
        // bits. Null against -5 has to go on to the test below, which puts Null first.
        if (x != y && x != 0 && y != 0) return x < y ? -1 : 1;
        break;
    }
    case ckReal: {
        const double x = Real(a), y = Real(b);
        if (x != y && x != 0 && y != 0) return CompareReals(x, y);
        break;
    }
    case ckBytes:
        if (!IsNull(a) && !IsNull(b)) return Bytes(a).compare(Bytes(b));
        break;
    case ckNone: return 0;
    }
    // One of the numbers may be Null, which comes first.
    const bool nullA = IsNull(a), nullB = IsNull(b);
    if (nullA || nullB) return int(nullB) - int(nullA);
    return FKind == ckWhole ? (Whole(a) < Whole(b) ? -1 : Whole(a) > Whole(b)) : CompareReals(Real(a), Real(b));
}

// A text column treats any value that is not a text as empty. For the other kinds the value must
// be Null or of the column's kind, else std::get throws.
int TColumn::CompareWith(TRow row, const TCell& value, bool ignoreCase) const {
    if (FKind == ckText) {
        const QString* text = std::get_if<QString>(&value);
        return CompareTexts(Text(row), text ? *text : NoTexts[0], ignoreCase);
    }
    const bool null = IsNull(row);
    // Both Null give 0, a Null row alone gives -1, a Null value alone gives 1.
    if (null || ::IsNull(value)) return int(::IsNull(value)) - int(null);
    switch (FKind) {
    case ckWhole: {
        const qint64 x = Whole(row), y = std::get<qint64>(value);
        return x < y ? -1 : x > y;
    }
    case ckReal: return CompareReals(Real(row), std::get<double>(value));
    case ckBytes: return Bytes(row).compare(std::get<QByteArray>(value));
    default: return 0;
    }
}

qsizetype TColumn::MemorySize() const {
    constexpr qsizetype block = 24; // a heap block's header and the array's own
    qsizetype size = sizeof(*this) + qsizetype(FCapacity) * FWidth + qsizetype(FWritten.capacity()) * 8;
    if (!FPool) return size;
    size += qsizetype(sizeof(TPool) + FPool->Texts.capacity() * sizeof(QString) +
                      FPool->Bytes.capacity() * sizeof(QByteArray));
    for (const QString& text : FPool->Texts) size += text.isEmpty() ? 0 : block + 2 * text.capacity();
    for (const QByteArray& bytes : FPool->Bytes) size += bytes.isEmpty() ? 0 : block + bytes.capacity();
    return size;
}
