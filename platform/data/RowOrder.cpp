// Keeps rows sorted in leaves and finds them by digests of their keys.
#include "platform/data/RowOrder.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <numeric>

namespace {

constexpr int LeafSize = 256;
constexpr int LongestPrefix = 24;

// Writes a key as bytes that compare like the key. What cannot be told in one byte ends the writing: keys that agree up to
// there count as equal, and the columns decide.
class TKeyBytes {
public:
    explicit TKeyBytes(int size) : FSize(size) {}

    bool Full() const { return FAt >= FSize; }
    const quint8* Bytes() const { return FBytes; }
    int Written() const { return std::min(FAt, FSize); } // what follows is 0

    void BeginField(bool descending) { FMask = descending ? 0xFF : 0; }

    void Text(const QString& text, bool ignoreCase) {
        for (const QChar c : text) {
            const char16_t code = ignoreCase ? c.toCaseFolded().unicode() : c.unicode();
            if (code == 0) return Put(1), End();
            if (code >= 0xFF) return Put(0xFF), End();
            Put(quint8(code));
            if (Full()) return;
        }
        Put(0);
    }

    void Whole(qint64 v) {
        const quint64 size = quint64(v < 0 ? ~v : v);
        const int bytes = (64 - std::countl_zero(size) + 7) / 8;
        Put(quint8(v < 0 ? 0x7F - bytes : 0x80 + bytes));
        for (int i = bytes - 1; i >= 0; --i) Put(quint8(quint64(v) >> (8 * i)));
    }

    void Real(double v) {
        Put(1);
        if (v != v) return Number(0);
        const quint64 bits = std::bit_cast<quint64>(v + 0.0); // -0 is 0
        Number(bits >> 63 ? ~bits : bits | quint64(1) << 63);
    }

    void Bytes(const QByteArray& bytes) {
        Put(1);
        for (const char c : bytes.left(8)) Put(quint8(c));
        End();
    }

    void Null() { Put(0); }

private:
    void Put(quint8 byte) {
        if (FAt < FSize) FBytes[FAt] = byte ^ FMask;
        ++FAt;
    }
    void Number(quint64 v) {
        for (int shift = 56; shift >= 0; shift -= 8) Put(quint8(v >> shift));
    }
    void End() {
        while (!Full()) Put(0);
    }

    quint8 FBytes[LongestPrefix + 8] = {};
    const int FSize;
    int FAt = 0;
    quint8 FMask = 0;
};

void WriteField(TKeyBytes& bytes, const TColumn& column, TRow row, const TOrderField& field) {
    bytes.BeginField(field.Descending);
    if (column.Kind() == ckText) return bytes.Text(column.Text(row), field.IgnoreCase);
    if (column.IsNull(row)) return bytes.Null();
    if (column.Kind() == ckWhole) return bytes.Whole(column.Whole(row));
    if (column.Kind() == ckReal) return bytes.Real(column.Real(row));
    bytes.Bytes(column.Bytes(row));
}

void WriteField(TKeyBytes& bytes, const TColumn& column, const TCell& cell, const TOrderField& field) {
    static const QString empty;
    bytes.BeginField(field.Descending);
    if (column.Kind() == ckText) return bytes.Text(IsNull(cell) ? empty : std::get<QString>(cell), field.IgnoreCase);
    if (IsNull(cell)) return bytes.Null();
    if (column.Kind() == ckWhole) return bytes.Whole(std::get<qint64>(cell));
    if (column.Kind() == ckReal) return bytes.Real(std::get<double>(cell));
    bytes.Bytes(std::get<QByteArray>(cell));
}

// The 8 bytes behind the prefix as a number; a key that does not begin with it is before or after all others.
quint64 DigestOf(const TKeyBytes& key, const QByteArray& prefix) {
    const int compared =
        prefix.isEmpty() ? 0 : std::memcmp(key.Bytes(), prefix.constData(), std::size_t(prefix.size()));
    if (compared != 0) return compared < 0 ? 0 : ~quint64(0);
    const quint8* bytes = key.Bytes() + prefix.size();
    quint64 digest = 0;
    for (int i = 0; i < 8; ++i) digest = digest << 8 | bytes[i];
    return digest;
}

// How many of the sorted numbers are below x.
template <class TAt>
int CountBelow(const TAt& at, int count, quint64 x) {
    int first = 0;
    while (count > 0) {
        const int half = count / 2;
        const bool below = at(first + half) < x;
        first = below ? first + half + 1 : first;
        count = below ? count - half - 1 : half;
    }
    return first;
}

} // namespace

TRowOrder::TRowOrder(const TRows& rows, TOrderFields fields, std::function<bool(TRow)> accepts)
    : FRows(rows), FFields(std::move(fields)), FAccepts(std::move(accepts)) {}

bool TRowOrder::DependsOn(int column) const {
    return std::any_of(FFields.begin(), FFields.end(), [column](const TOrderField& f) { return f.Column == column; });
}

// ---- Keys ------------------------------------------------------------------------------------------------------------

quint64 TRowOrder::Digest(TRow row) const {
    if (FFields.empty()) return quint64(FRows.Place(row));
    TKeyBytes key(int(FPrefix.size()) + 8);
    for (const TOrderField& field : FFields) {
        if (key.Full()) break;
        WriteField(key, FRows.Column(field.Column), row, field);
    }
    return DigestOf(key, FPrefix);
}

quint64 TRowOrder::Digest(const TOrderKey& values) const {
    TKeyBytes key(int(FPrefix.size()) + 8);
    for (int i = 0; i < values.Count && !key.Full(); ++i) {
        WriteField(key, FRows.Column(FFields[std::size_t(i)].Column), values.Values[i], FFields[std::size_t(i)]);
    }
    return DigestOf(key, FPrefix);
}

// What all keys have in common says nothing: digests start behind it.
void TRowOrder::FindPrefix(const std::vector<TRow>& rows) {
    FPrefix.clear();
    FBuiltWith = int(rows.size());
    if (FFields.empty() || rows.size() < 2 * LeafSize) return;
    int common = LongestPrefix;
    QByteArray first;
    for (TRow row : rows) {
        TKeyBytes key(common);
        for (const TOrderField& field : FFields) {
            if (key.Full()) break;
            WriteField(key, FRows.Column(field.Column), row, field);
        }
        const char* bytes = reinterpret_cast<const char*>(key.Bytes());
        if (first.isEmpty()) first = QByteArray(bytes, key.Written());
        common = std::min(common, int(first.size()));
        common = int(std::mismatch(bytes, bytes + common, first.constData()).first - bytes);
        if (common == 0) return;
    }
    FPrefix = first.left(common);
}

int TRowOrder::CompareFields(TRow a, TRow b) const {
    for (const TOrderField& field : FFields) {
        const int compared = FRows.Column(field.Column).Compare(a, b, field.IgnoreCase);
        if (compared != 0) return field.Descending ? -compared : compared;
    }
    return 0;
}

int TRowOrder::Compare(TRow a, TRow b) const {
    const int compared = CompareFields(a, b);
    if (compared != 0) return compared;
    const qint64 placeA = FRows.Place(a), placeB = FRows.Place(b);
    return placeA < placeB ? -1 : placeA > placeB;
}

int TRowOrder::CompareWith(TRow row, const TOrderKey& key) const {
    for (int i = 0; i < key.Count; ++i) {
        const TOrderField& field = FFields[std::size_t(i)];
        const int compared = FRows.Column(field.Column).CompareWith(row, key.Values[i], field.IgnoreCase);
        if (compared != 0) return field.Descending ? -compared : compared;
    }
    return 0;
}

bool TRowOrder::Matches(TRow row, const TOrderKey& key) const {
    if (!key.Beginning) return CompareWith(row, key) == 0;
    if (CompareWith(row, {key.Values, key.Count - 1}) != 0) return false;
    const TOrderField& field = FFields[std::size_t(key.Count) - 1];
    const TCell& beginning = key.Values[key.Count - 1];
    return IsNull(beginning) ||
           FRows.Column(field.Column)
               .Text(row)
               .startsWith(std::get<QString>(beginning), field.IgnoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive);
}

// ---- Places ----------------------------------------------------------------------------------------------------------

// The first place whose row is not before what is searched; "before" decides where digests are equal.
template <class TBefore>
TRowOrder::TPlace TRowOrder::Search(quint64 digest, const TBefore& before) const {
    // How many of "count" sorted rows are before it.
    const auto countBefore = [&](int count, const auto& digestAt, const auto& rowAt) {
        const int first = CountBelow(digestAt, count, digest);
        if (first == count || digestAt(first) != digest) return first;
        const auto fromFirst = [&](int i) { return digestAt(first + i); };
        int equal = digest == ~quint64(0) ? count - first : CountBelow(fromFirst, count - first, digest + 1);
        int at = first;
        while (equal > 0) {
            const int half = equal / 2;
            if (before(rowAt(at + half))) {
                at += half + 1;
                equal -= half + 1;
            } else {
                equal = half;
            }
        }
        return at;
    };
    const bool natural = FFields.empty();
    const auto firstRow = [this](int i) { return FLeaves[std::size_t(i)].Rows.front(); };
    const int leaves = int(FLeaves.size());
    const int leaf = natural ? countBefore(
                                   leaves, [&](int i) { return quint64(FRows.Place(firstRow(i))); }, firstRow)
                             : countBefore(
                                   leaves, [this](int i) { return FFirst[std::size_t(i)]; }, firstRow);
    if (leaf == 0) return {};
    const TLeaf& in = FLeaves[std::size_t(leaf) - 1];
    const int count = int(in.Rows.size());
    const TRow* rows = in.Rows.data();
    const quint64* digests = in.Digests.data();
    const auto rowAt = [rows](int i) { return rows[i]; };
    const int at = natural ? countBefore(
                                 count, [&](int i) { return quint64(FRows.Place(rows[i])); }, rowAt)
                           : countBefore(
                                 count, [digests](int i) { return digests[i]; }, rowAt);
    return at < count ? TPlace{leaf - 1, at} : TPlace{leaf, 0};
}

TRowOrder::TPlace TRowOrder::PlaceFor(TRow row, quint64 digest) const {
    return Search(digest, [this, row](TRow other) { return Compare(other, row) < 0; });
}

TRowOrder::TPlace TRowOrder::Find(TRow row) const {
    const TPlace place = PlaceFor(row, Digest(row));
    return place != End() && Row(place) == row ? place : End();
}

TRowOrder::TPlace TRowOrder::LowerBound(const TOrderKey& key) const {
    return Search(Digest(key), [this, &key](TRow other) { return CompareWith(other, key) < 0; });
}

int TRowOrder::NumberOf(TPlace place) const {
    if (FStarts.empty()) {
        FStarts.reserve(FLeaves.size() + 1);
        FStarts.push_back(0);
        for (const TLeaf& leaf : FLeaves) FStarts.push_back(FStarts.back() + int(leaf.Rows.size()));
    }
    return FStarts[std::size_t(place.Leaf)] + place.At;
}

TRowOrder::TPlace TRowOrder::PlaceOf(int number) const {
    NumberOf({}); // makes FStarts
    const int leaf = int(std::upper_bound(FStarts.begin(), FStarts.end(), number) - FStarts.begin()) - 1;
    return {leaf, number - FStarts[std::size_t(leaf)]};
}

// ---- Changes ---------------------------------------------------------------------------------------------------------

void TRowOrder::Build(const std::vector<TRow>& rows, bool sorted) {
    FLeaves.clear();
    FFirst.clear();
    FStarts.clear();
    FCount = int(rows.size());
    FGone = NoRow;
    ++FVersion;
    FindPrefix(rows);

    struct TItem {
        quint64 Digest;
        TRow Row;
    };
    std::vector<TItem> items;
    items.reserve(rows.size());
    for (TRow row : rows) items.push_back({Digest(row), row});
    if (!sorted) {
        std::sort(items.begin(), items.end(), [this](const TItem& a, const TItem& b) {
            return a.Digest != b.Digest ? a.Digest < b.Digest : Compare(a.Row, b.Row) < 0;
        });
    }

    constexpr std::size_t filled = LeafSize - LeafSize / 8; // room for rows to come
    for (std::size_t from = 0; from < items.size(); from += filled) {
        const std::size_t to = std::min(from + filled, items.size());
        TLeaf& leaf = FLeaves.emplace_back();
        const std::size_t room = items.size() > filled ? std::size_t(LeafSize) : to - from;
        leaf.Rows.reserve(room);
        if (!FFields.empty()) leaf.Digests.reserve(room);
        for (std::size_t i = from; i < to; ++i) {
            leaf.Rows.push_back(items[i].Row);
            if (!FFields.empty()) leaf.Digests.push_back(items[i].Digest);
        }
        FFirst.push_back(items[from].Digest);
    }
}

void TRowOrder::Insert(TRow row) {
    if (!FFields.empty() && FCount > 2 * FBuiltWith + 2 * LeafSize) { // the common beginning may be another one now
        std::vector<TRow> rows;
        rows.reserve(std::size_t(FCount));
        for (const TLeaf& leaf : FLeaves) rows.insert(rows.end(), leaf.Rows.begin(), leaf.Rows.end());
        Build(rows, true);
    }
    const quint64 digest = Digest(row);
    TPlace place = PlaceFor(row, digest);
    if (place.At == 0 && place.Leaf > 0)
        place = {place.Leaf - 1, int(FLeaves[std::size_t(place.Leaf) - 1].Rows.size())};
    if (FLeaves.empty() || FLeaves[std::size_t(place.Leaf)].Rows.size() == LeafSize) {
        const bool atEnd = place.Leaf + 1 >= int(FLeaves.size()) && (FLeaves.empty() || place.At == LeafSize);
        if (atEnd) { // rows that come in order fill their leaves
            TLeaf& leaf = FLeaves.emplace_back();
            if (FLeaves.size() > 1) {
                leaf.Rows.reserve(LeafSize);
                if (!FFields.empty()) leaf.Digests.reserve(LeafSize);
            }
            FFirst.push_back(digest);
            place = {int(FLeaves.size()) - 1, 0};
        } else {
            Split(place.Leaf);
            if (place.At > LeafSize / 2) place = {place.Leaf + 1, place.At - LeafSize / 2};
        }
    }
    TLeaf& leaf = FLeaves[std::size_t(place.Leaf)];
    leaf.Rows.insert(leaf.Rows.begin() + place.At, row);
    if (!FFields.empty()) leaf.Digests.insert(leaf.Digests.begin() + place.At, digest);
    if (place.At == 0) FFirst[std::size_t(place.Leaf)] = digest;
    ++FCount;
    ++FVersion;
    FStarts.clear();
    FGone = NoRow;
}

void TRowOrder::Split(int at) {
    TLeaf upper;
    TLeaf& lower = FLeaves[std::size_t(at)];
    const auto half = [](auto& from, auto& to) {
        to.reserve(LeafSize);
        to.assign(from.begin() + LeafSize / 2, from.end());
        from.resize(LeafSize / 2);
    };
    half(lower.Rows, upper.Rows);
    if (!FFields.empty()) half(lower.Digests, upper.Digests);
    FFirst.insert(FFirst.begin() + at + 1, FFields.empty() ? 0 : upper.Digests.front());
    FLeaves.insert(FLeaves.begin() + at + 1, std::move(upper));
}

bool TRowOrder::Remove(TRow row) {
    const TPlace place = Find(row);
    if (place == End()) return false;
    TLeaf& leaf = FLeaves[std::size_t(place.Leaf)];
    leaf.Rows.erase(leaf.Rows.begin() + place.At);
    if (!FFields.empty()) leaf.Digests.erase(leaf.Digests.begin() + place.At);
    FGone = row;
    FGoneFrom = place;
    if (leaf.Rows.empty()) {
        FLeaves.erase(FLeaves.begin() + place.Leaf);
        FFirst.erase(FFirst.begin() + place.Leaf);
    } else if (place.At == int(leaf.Rows.size())) {
        FGoneFrom = {place.Leaf + 1, 0};
    } else if (place.At == 0 && !FFields.empty()) {
        FFirst[std::size_t(place.Leaf)] = leaf.Digests.front();
    }
    --FCount;
    ++FVersion;
    FStarts.clear();
    return true;
}

qsizetype TRowOrder::MemorySize() const {
    qsizetype size = sizeof(*this) + qsizetype(FLeaves.capacity() * sizeof(TLeaf) + FFirst.capacity() * 8);
    for (const TLeaf& leaf : FLeaves) size += qsizetype(leaf.Rows.capacity() * 4 + leaf.Digests.capacity() * 8);
    return size;
}
