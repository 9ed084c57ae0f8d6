// Keeps rows sorted in leaves and finds them by digests of their keys.
#include "platform/data/RowOrder.h"

#include <QtEndian>
#include <algorithm>
#include <bit>
#include <cstring>
#include <numeric>

namespace {

// Writes the sort fields of a row as up to 32 bytes that compare like the values, and takes the
// eight bytes behind a shared prefix as a number, the digest. A search picks a leaf by the digests
// in FFirst, then a place by those in the leaf, and reads columns only where digests tie and do
// not settle it. Build fills the leaves; Insert and Remove keep Rows, Digests and FFirst in step.
// Without sort fields FRows.Place gives the order. Keys come from the present column values, so a
// row must be removed before its sort fields change and inserted afterwards.
constexpr int LeafSize = 256;

// Writes a key as bytes that compare like the key. What cannot be told in one byte ends the writing: keys that agree up to
// there may still differ, and the columns decide.
class TKeyWriter {
public:
    explicit TKeyWriter(quint8 (&bytes)[32]) : FBytes(bytes) {}

    bool Full() const { return FAt == int(sizeof FBytes); }
    int Whole() const { return FCut ? 0 : FAt; } // bytes written, when nothing is missing

    // Inverting the bytes of a descending field turns its order round, so finished keys are
    // compared upwards whatever the fields say.
    void BeginField(bool descending) { FMask = descending ? 0xFF : 0; }

    // The closing 0 puts "AB" before "ABC". Codes 0 and 1 share the byte 1, and codes from 0xFF on
    // share 0xFF: right against all others but not among themselves, so the key is cut there.
    void Text(const QString& text, bool ignoreCase) {
        for (const QChar c : text) {
            const char16_t code = ignoreCase ? c.toCaseFolded().unicode() : c.unicode();
            if (code <= 1) return Put(1), End();
            if (code >= 0xFF) return Put(0xFF), End();
            Put(quint8(code));
            if (FCut) return;
        }
        Put(0);
    }

    // The first byte tells sign and length: 300 becomes 82 01 2C, 0 just 80, -1 just 7F, and -300
    // becomes 7D FE D4. The smallest first byte is 77, still above the 0 of Null.
    void Whole(qint64 v) {
        const quint64 size = quint64(v < 0 ? ~v : v);
        const int bytes = (64 - std::countl_zero(size) + 7) / 8;
        Put(quint8(v < 0 ? 0x7F - bytes : 0x80 + bytes));
        for (int i = bytes - 1; i >= 0; --i) Put(quint8(quint64(v) >> (8 * i)));
    }

    // The bits of positive numbers already ascend, and the added top bit lifts them above the
    // negative ones, which are inverted because their bits ascend with the magnitude. NaN becomes
    // 0, below minus infinity; the leading 1 keeps it above Null.
    void Real(double v) {
        Put(1);
        if (v != v) return Number(0);
        const quint64 bits = std::bit_cast<quint64>(v + 0.0); // -0 is 0
        Number(bits >> 63 ? ~bits : bits | quint64(1) << 63);
    }

    // Counts as cut even when short, since the zeros that fill up a short value look like zeros in
    // a longer one.
    void Bytes(const QByteArray& bytes) {
        Put(1);
        for (const char c : bytes.left(8)) Put(quint8(c));
        End();
    }

    void Null() { Put(0); }

private:
    void Put(quint8 byte) {
        if (Full())
            FCut = true;
        else
            FBytes[FAt++] = byte ^ FMask;
    }
    void Number(quint64 v) {
        for (int shift = 56; shift >= 0; shift -= 8) Put(quint8(v >> shift));
    }
    // Filling the rest keeps later fields out of the key: they must not decide before the cut
    // field has been compared in full.
    void End() {
        FCut = true;
        while (!Full()) Put(0);
    }

    quint8 (&FBytes)[32];
    int FAt = 0;
    bool FCut = false;
    quint8 FMask = 0;
};

// Text comes before the test for Null, so a Null text gets the same bytes as an empty one.
void WriteField(TKeyWriter& bytes, const TColumn& column, TRow row, const TOrderField& field) {
    bytes.BeginField(field.Descending);
    if (column.Kind() == ckText) return bytes.Text(column.Text(row), field.IgnoreCase);
    if (column.IsNull(row)) return bytes.Null();
    if (column.Kind() == ckWhole) return bytes.Whole(column.Whole(row));
    if (column.Kind() == ckReal) return bytes.Real(column.Real(row));
    bytes.Bytes(column.Bytes(row));
}

// Must write the same bytes as the overload for rows, or a search by values would go astray. A
// cell that is not Null has to hold the column's kind, else std::get throws.
void WriteField(TKeyWriter& bytes, const TColumn& column, const TCell& cell, const TOrderField& field) {
    static const QString empty;
    bytes.BeginField(field.Descending);
    if (column.Kind() == ckText) return bytes.Text(IsNull(cell) ? empty : std::get<QString>(cell), field.IgnoreCase);
    if (IsNull(cell)) return bytes.Null();
    if (column.Kind() == ckWhole) return bytes.Whole(std::get<qint64>(cell));
    if (column.Kind() == ckReal) return bytes.Real(std::get<double>(cell));
    bytes.Bytes(std::get<QByteArray>(cell));
}

// How many of the sorted numbers are below x. Multiplied rather than branched: half of the branches would be guessed wrong.
template <class TAt>
int CountBelow(const TAt& at, int count, quint64 x) {
    // With 10 20 30 40 50 and x = 35 the halves 2, 1, 1 take first from 0 to 2 to 3 and leave it
    // there; 40 < 35 adds nothing, so 3 are below. For a count of 0 "at" is not called.
    int first = 0;
    while (count > 1) {
        const int half = count / 2;
        first += int(at(first + half - 1) < x) * half;
        count -= half;
    }
    return first + int(count == 1 && at(first) < x);
}

} // namespace

TRowOrder::TRowOrder(const TRows& rows, TOrderFields fields, std::function<bool(TRow)> accepts)
    : FRows(rows), FFields(std::move(fields)), FAccepts(std::move(accepts)) {}

bool TRowOrder::DependsOn(int column) const {
    return std::any_of(FFields.begin(), FFields.end(), [column](const TOrderField& f) { return f.Column == column; });
}

// ---- Keys ------------------------------------------------------------------------------------------------------------

TRowOrder::TSortKey TRowOrder::KeyOf(TRow row) const {
    // The bytes of the fields follow one another: 300 and 5 give 82 01 2C 81 05 with Whole = 5.
    // Whole is 0 when anything was cut.
    TSortKey key{};
    TKeyWriter writer(key.Bytes);
    for (const TOrderField& field : FFields) WriteField(writer, FRows.Column(field.Column), row, field);
    key.Whole = quint8(writer.Whole());
    return key;
}

TRowOrder::TSortKey TRowOrder::KeyOf(const TOrderKey& values) const {
    TSortKey key{};
    TKeyWriter writer(key.Bytes);
    // There may be fewer values than sort fields. The bytes behind them stay 0, so the key does
    // not lie above any row that begins with these values, as LowerBound needs.
    for (int i = 0; i < values.Count; ++i) {
        const TOrderField& field = FFields[std::size_t(i)];
        WriteField(writer, FRows.Column(field.Column), values.Values[i], field);
    }
    key.Whole = quint8(writer.Whole());
    return key;
}

// Returns the eight bytes of the key behind the prefix as a number. For a key that does not begin with the prefix it is
// the smallest or the largest number, since such a key lies before or after all that do.
quint64 TRowOrder::Digest(const TSortKey& key, const TPrefix& prefix) {
    const int compared = std::memcmp(key.Bytes, prefix.Bytes, prefix.Size);
    if (compared != 0) return compared < 0 ? 0 : ~quint64(0);
    // Big-endian, so that the numbers compare as the bytes do. The prefix may take at most 24 of
    // the key's 32 bytes, as eight are read behind it.
    return qFromBigEndian<quint64>(key.Bytes + prefix.Size);
}

TRowOrder::TPrefix TRowOrder::Common(const TSortKey& a, const TSortKey& b) {
    TPrefix prefix{};
    while (prefix.Size < sizeof prefix.Bytes && a.Bytes[prefix.Size] == b.Bytes[prefix.Size]) {
        prefix.Bytes[prefix.Size] = a.Bytes[prefix.Size];
        ++prefix.Size;
    }
    return prefix;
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
    // Places break the tie, which lets Find tell rows with equal fields apart.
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

// With Beginning, the values before the last must be equal and only the last may be continued, so
// at least one value is needed. A last value that is no text restricts nothing.
bool TRowOrder::Matches(TRow row, const TOrderKey& key) const {
    if (!key.Beginning) return CompareWith(row, key) == 0;
    if (CompareWith(row, {key.Values, key.Count - 1}) != 0) return false;
    const TOrderField& field = FFields[std::size_t(key.Count) - 1];
    const QString* beginning = std::get_if<QString>(&key.Values[key.Count - 1]);
    // Null begins with the empty text, though Qt denies it.
    return !beginning || beginning->isEmpty() ||
           FRows.Column(field.Column)
               .Text(row)
               .startsWith(*beginning, field.IgnoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive);
}

// ---- Places ----------------------------------------------------------------------------------------------------------

namespace {
// The two digests that may also stand for keys outside the prefix.
bool IsVague(quint64 digest) { return digest == 0 || digest == ~quint64(0); }

// Returns how many of "count" sorted rows lie before the place searched. Digests are compared first. Where they are
// equal "before" decides; its second argument tells whether the keys are known to be equal too.
template <class TDigestAt, class TRowAt, class TBefore>
int CountBefore(int count, quint64 digest, bool whole, const TDigestAt& digestAt, const TRowAt& rowAt,
                const TBefore& before) {
    int at = CountBelow(digestAt, count, digest);
    if (at == count || digestAt(at) != digest) return at;
    // Equal digests prove equal keys only if the searched key ends within the digest and no key
    // outside the prefix can share it.
    const bool equalKeys = whole && !IsVague(digest);
    const auto behind = [&digestAt, at](int i) { return digestAt(at + i); };
    // For the largest digest, digest + 1 would wrap to 0; nothing can stand above it, so all that
    // remain are equal.
    int equal = digest == ~quint64(0) ? count - at : CountBelow(behind, count - at, digest + 1);
    while (equal > 0) {
        const int half = equal / 2;
        if (before(rowAt(at + half), equalKeys)) {
            at += half + 1;
            equal -= half + 1;
        } else {
            equal = half;
        }
    }
    return at;
}
} // namespace

// The first place whose row is not before what is searched.
template <class TBefore>
TRowOrder::TPlace TRowOrder::Search(const TSortKey& key, const TBefore& before) const {
    const auto isWhole = [&key](const TPrefix& prefix) { return key.Whole > 0 && key.Whole <= prefix.Size + 8; };
    // Taking front() needs a row in each leaf, which is why Remove drops a leaf that has become
    // empty.
    const int leaf = CountBefore(
        int(FLeaves.size()), Digest(key, FPrefix), isWhole(FPrefix), [this](int i) { return FFirst[std::size_t(i)]; },
        [this](int i) { return FLeaves[std::size_t(i)].Rows.front(); }, before);
    // Counted were the leaves whose first row lies before the place, so it is in the last of these
    // or directly behind it.
    if (leaf == 0) return {};
    const TLeaf& in = FLeaves[std::size_t(leaf) - 1];
    const int count = int(in.Rows.size());
    const int at = CountBefore(
        count, Digest(key, in.Prefix), isWhole(in.Prefix), [digests = in.Digests.data()](int i) { return digests[i]; },
        [rows = in.Rows.data()](int i) { return rows[i]; }, before);
    // Behind a leaf's last row the place is given as the start of the next leaf. So it has one
    // form only, as the comparison with End() requires.
    return at < count ? TPlace{leaf - 1, at} : TPlace{leaf, 0};
}

// The same in the order in which rows came in.
TRowOrder::TPlace TRowOrder::PlaceInTime(TRow row) const {
    const quint64 place = quint64(FRows.Place(row));
    if (!FLeaves.empty() && quint64(FRows.Place(FLeaves.back().Rows.back())) < place) return End(); // the newest
    const int leaf = CountBelow([this](int i) { return quint64(FRows.Place(FLeaves[std::size_t(i)].Rows.front())); },
                                int(FLeaves.size()), place);
    if (leaf == 0) return {};
    const std::vector<TRow>& rows = FLeaves[std::size_t(leaf) - 1].Rows;
    const int at =
        CountBelow([&](int i) { return quint64(FRows.Place(rows[std::size_t(i)])); }, int(rows.size()), place);
    return at < int(rows.size()) ? TPlace{leaf - 1, at} : TPlace{leaf, 0};
}

TRowOrder::TPlace TRowOrder::PlaceFor(TRow row, const TSortKey& key) const {
    if (FFields.empty()) return PlaceInTime(row);
    // Where the keys are known to be equal only the places are left to compare, and the columns
    // need not be read.
    return Search(key, [this, row](TRow other, bool equalKeys) {
        return equalKeys ? FRows.Place(other) < FRows.Place(row) : Compare(other, row) < 0;
    });
}

TRowOrder::TPlace TRowOrder::Find(TRow row) const {
    const TPlace place = PlaceFor(row, KeyOf(row));
    // For an absent row the search gives the place where it would stand, hence the look at who
    // stands there.
    return place != End() && Row(place) == row ? place : End();
}

TRowOrder::TPlace TRowOrder::LowerBound(const TOrderKey& key) const { return LowerBound(KeyOf(key), key); }

TRowOrder::TPlace TRowOrder::LowerBound(const TSortKey& bytes, const TOrderKey& key) const {
    // Rows with an equal key are not before it, so the search stops at the first of them.
    return Search(bytes,
                  [this, &key](TRow other, bool equalKeys) { return !equalKeys && CompareWith(other, key) < 0; });
}

std::optional<TRowOrder::TPlace> TRowOrder::FindFirst(const TOrderKey& key) const {
    const TSortKey bytes = KeyOf(key);
    const TPlace place = LowerBound(bytes, key);
    if (place == End()) return {};
    // The digest alone tells when it holds the whole key: no look into the columns.
    const TLeaf& leaf = FLeaves[std::size_t(place.Leaf)];
    // The number of key bytes inside the digest: Whole = 5 and a prefix of 2 give 3, and shifting
    // by 40 leaves just these three, without the fields that have no value. A Beginning cannot be
    // told this way, because its bytes end with the closing 0 that longer texts lack.
    const int compared = int(bytes.Whole) - leaf.Prefix.Size;
    if (!key.Beginning && compared > 0 && compared <= 8) {
        const quint64 there = leaf.Digests[std::size_t(place.At)], wanted = Digest(bytes, leaf.Prefix);
        if (!IsVague(there) && !IsVague(wanted)) {
            return (there ^ wanted) >> (64 - 8 * compared) == 0 ? std::optional(place) : std::nullopt;
        }
    }
    return Matches(Row(place), key) ? std::optional(place) : std::nullopt;
}

int TRowOrder::NumberOf(TPlace place) const {
    // Made on demand and cleared by each change. Leaves of 224, 224 and 10 rows give 0, 224, 448,
    // 458, so At 5 in leaf 1 is number 229. The additional last entry serves the place behind all
    // rows.
    if (FStarts.empty()) {
        FStarts.reserve(FLeaves.size() + 1);
        FStarts.push_back(0);
        for (const TLeaf& leaf : FLeaves) FStarts.push_back(FStarts.back() + int(leaf.Rows.size()));
    }
    return FStarts[std::size_t(place.Leaf)] + place.At;
}

TRowOrder::TPlace TRowOrder::PlaceOf(int number) const {
    NumberOf({}); // makes FStarts
    // For 229 and the starts 0, 224, 448 the first one above is at 2, so the leaf is 1 and At is
    // 5. The number must not be negative.
    const int leaf = int(std::upper_bound(FStarts.begin(), FStarts.end(), number) - FStarts.begin()) - 1;
    return {leaf, number - FStarts[std::size_t(leaf)]};
}

// ---- Changes ---------------------------------------------------------------------------------------------------------

std::vector<TRow> TRowOrder::Rows() const {
    std::vector<TRow> rows;
    rows.reserve(std::size_t(FCount));
    for (const TLeaf& leaf : FLeaves) rows.insert(rows.end(), leaf.Rows.begin(), leaf.Rows.end());
    return rows;
}

void TRowOrder::Build(std::vector<TRow> rows, bool sorted) {
    FLeaves.clear();
    FFirst.clear();
    FStarts.clear();
    // FBuiltWith keeps the size for which the prefixes were chosen; Insert compares with it to see
    // when to build anew.
    FCount = FBuiltWith = int(rows.size());
    FGone = NoRow;
    ++FVersion;
    // Rows passed as sorted are not checked, and a wrong order would mislead the searches.
    if (!sorted) Sort(rows);

    // Keys between two others begin with what these have in common.
    const bool digests = !FFields.empty();
    FPrefix = digests && !rows.empty() ? Common(KeyOf(rows.front()), KeyOf(rows.back())) : TPrefix();
    constexpr std::size_t filled = LeafSize - LeafSize / 8; // room for rows to come
    for (std::size_t from = 0; from < rows.size(); from += filled) {
        const std::size_t to = std::min(from + filled, rows.size());
        TLeaf& leaf = FLeaves.emplace_back();
        // Rows that fit into one leaf reserve only what they need; otherwise a leaf gets room for
        // 256 and is filled with up to 224.
        leaf.Rows.reserve(rows.size() > filled ? std::size_t(LeafSize) : to - from);
        leaf.Rows.assign(rows.begin() + qsizetype(from), rows.begin() + qsizetype(to));
        const TSortKey first = digests ? KeyOf(leaf.Rows.front()) : TSortKey();
        // Without sort fields this is a mere 0, which keeps FFirst as long as FLeaves.
        FFirst.push_back(Digest(first, FPrefix));
        if (!digests) continue;
        leaf.Prefix = Common(first, KeyOf(leaf.Rows.back()));
        leaf.Digests.reserve(leaf.Rows.capacity());
        for (TRow row : leaf.Rows) leaf.Digests.push_back(Digest(KeyOf(row), leaf.Prefix));
    }
}

void TRowOrder::Sort(std::vector<TRow>& rows) const {
    if (FFields.empty()) {
        std::sort(rows.begin(), rows.end(), [this](TRow a, TRow b) { return FRows.Place(a) < FRows.Place(b); });
        return;
    }
    struct TItem {
        quint64 Digest;
        TRow Row;
    };
    std::vector<TItem> items;
    items.reserve(rows.size());
    TPrefix prefix{};
    for (TRow row : rows) { // the prefix shrinks to what all have in common
        const TSortKey key = KeyOf(row);
        // Starts with the longest prefix possible, which each differing key then shortens. In the
        // end all keys begin with it, so no digest here stands for a key outside.
        if (row == rows.front()) prefix = Common(key, key);
        while (std::memcmp(key.Bytes, prefix.Bytes, prefix.Size) != 0) --prefix.Size;
        if (prefix.Size == 0) break;
    }
    for (TRow row : rows) items.push_back({Digest(KeyOf(row), prefix), row});
    std::sort(items.begin(), items.end(), [this](const TItem& a, const TItem& b) {
        return a.Digest != b.Digest ? a.Digest < b.Digest : Compare(a.Row, b.Row) < 0;
    });
    std::transform(items.begin(), items.end(), rows.begin(), [](const TItem& item) { return item.Row; });
}

void TRowOrder::Insert(TRow row) {
    const bool digests = !FFields.empty();
    // An order built with 1000 rows is built anew by the first insertion that finds more than
    // 2512.
    if (digests && FCount > 2 * FBuiltWith + 2 * LeafSize) Build(Rows(), true); // other prefixes may serve better now
    const TSortKey key = KeyOf(row);
    TPlace place = PlaceFor(row, key);
    // Between two leaves the row goes to the end of the earlier one. This spares a change of
    // FFirst and turns the place behind all rows into one within an existing leaf.
    if (place.At == 0 && place.Leaf > 0)
        place = {place.Leaf - 1, int(FLeaves[std::size_t(place.Leaf) - 1].Rows.size())};
    if (FLeaves.empty() || FLeaves[std::size_t(place.Leaf)].Rows.size() == LeafSize) {
        if (FLeaves.empty() || (place.Leaf + 1 == int(FLeaves.size()) &&
                                place.At == LeafSize)) { // rows that come in order fill their leaves
            TLeaf leaf;
            if (!FLeaves.empty()) {
                leaf.Rows.reserve(LeafSize);
                if (digests) leaf.Digests.reserve(LeafSize);
                leaf.Prefix = FPrefix;
            }
            FLeaves.push_back(std::move(leaf));
            // The 0 is replaced below, since At is 0 for the new leaf.
            FFirst.push_back(0);
            place = {int(FLeaves.size()) - 1, 0};
        } else {
            Split(place.Leaf);
            // At 200 becomes 72 in the upper leaf, while 128 stays as the end of the lower one.
            if (place.At > LeafSize / 2) place = {place.Leaf + 1, place.At - LeafSize / 2};
        }
    }
    TLeaf& leaf = FLeaves[std::size_t(place.Leaf)];
    leaf.Rows.insert(leaf.Rows.begin() + place.At, row);
    // A key outside the leaf's prefix gets the smallest or largest digest, so the digests stay
    // sorted and the prefix can remain.
    if (digests) leaf.Digests.insert(leaf.Digests.begin() + place.At, Digest(key, leaf.Prefix));
    if (place.At == 0) FFirst[std::size_t(place.Leaf)] = Digest(key, FPrefix);
    ++FCount;
    ++FVersion;
    FStarts.clear();
    // Places have shifted, so FGoneFrom no longer holds.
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
    // With the same prefix in both halves the digests could move over as they were.
    upper.Prefix = lower.Prefix;
    // Must precede the insertion into FLeaves, which empties upper and may leave the reference
    // lower dangling.
    FFirst.insert(FFirst.begin() + at + 1, Digest(KeyOf(upper.Rows.front()), FPrefix));
    FLeaves.insert(FLeaves.begin() + at + 1, std::move(upper));
}

bool TRowOrder::Remove(TRow row) {
    const TPlace place = Find(row);
    if (place == End()) return false;
    TLeaf& leaf = FLeaves[std::size_t(place.Leaf)];
    leaf.Rows.erase(leaf.Rows.begin() + place.At);
    if (!FFields.empty()) leaf.Digests.erase(leaf.Digests.begin() + place.At);
    FGone = row;
    // Becomes the place where the following row now stands. If the leaf vanishes, the next one
    // slides to its index and the place still holds; after the loss of a leaf's last row it is the
    // start of the next leaf.
    FGoneFrom = place;
    if (leaf.Rows.empty()) {
        FLeaves.erase(FLeaves.begin() + place.Leaf);
        FFirst.erase(FFirst.begin() + place.Leaf);
    } else if (place.At == int(leaf.Rows.size())) {
        FGoneFrom = {place.Leaf + 1, 0};
    } else if (place.At == 0 && !FFields.empty()) {
        FFirst[std::size_t(place.Leaf)] = Digest(KeyOf(leaf.Rows.front()), FPrefix);
    }
    --FCount;
    ++FVersion;
    FStarts.clear();
    return true;
}

qsizetype TRowOrder::MemorySize() const {
    qsizetype size = sizeof(*this) + qsizetype(FLeaves.capacity() * sizeof(TLeaf) + FFirst.capacity() * 8);
    // Reserved room counts too: a leaf with room for 256 rows and their digests adds 256 × 4 + 256
    // × 8 = 3072 bytes.
    for (const TLeaf& leaf : FLeaves) size += qsizetype(leaf.Rows.capacity() * 4 + leaf.Digests.capacity() * 8);
    return size;
}
