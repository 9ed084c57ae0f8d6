// The rows of a table in one order, kept up to date row by row: what cursors walk and searches look into.
#pragma once

#include "platform/data/Rows.h"

#include <functional>

struct TOrderField {
    int Column;
    bool Descending = false;
    bool IgnoreCase = false;

    friend bool operator==(const TOrderField&, const TOrderField&) = default;
};
using TOrderFields = std::vector<TOrderField>; // empty: the order in which the rows came in

// Values for the first fields of an order, of these fields' kinds (VariantInKey).
struct TOrderKey {
    const TCell* Values;
    int Count;
    bool Beginning = false; // the last value, a text, only has to be the beginning of the field's text
};

// Rows are kept in leaves of some hundred. Each row stands there with a digest: 8 bytes of its key behind what the keys of
// the leaf have in common. A search looks into the columns only where digests are equal.
// Equal rows follow one another as they came in. The rows must outlive the order.
class TRowOrder {
public:
    // "accepts" makes it a view: only these rows are held.
    TRowOrder(const TRows& rows, TOrderFields fields, std::function<bool(TRow)> accepts = {});

    const TOrderFields& Fields() const { return FFields; }
    bool IsView() const { return bool(FAccepts); }
    bool Accepts(TRow row) const { return !FAccepts || FAccepts(row); }
    bool DependsOn(int column) const;

    // Fills an empty order; Accepts is not asked. "sorted" when the rows already are in this order.
    void Build(std::vector<TRow> rows, bool sorted);

    // REQUIRES for both: the row's values are those with which it stands or will stand here.
    void Insert(TRow row);
    bool Remove(TRow row); // false when it was not here

    int Count() const { return FCount; }
    std::vector<TRow> Rows() const;              // all, in order
    quint64 Version() const { return FVersion; } // another one after every change: places are good as long as it stays

    struct TPlace {
        int Leaf = 0;
        int At = 0;
        friend bool operator==(const TPlace&, const TPlace&) = default;
    };
    TPlace Begin() const { return {}; }
    TPlace End() const { return {int(FLeaves.size()), 0}; }
    TPlace Last() const { return Prior(End()); } // REQUIRES a row
    TRow Row(TPlace place) const { return FLeaves[std::size_t(place.Leaf)].Rows[std::size_t(place.At)]; }
    TPlace Next(TPlace place) const {
        return std::size_t(place.At) + 1 < FLeaves[std::size_t(place.Leaf)].Rows.size()
                   ? TPlace{place.Leaf, place.At + 1}
                   : TPlace{place.Leaf + 1, 0};
    }
    TPlace Prior(TPlace place) const { // REQUIRES a row before it
        return place.At > 0 ? TPlace{place.Leaf, place.At - 1}
                            : TPlace{place.Leaf - 1, int(FLeaves[std::size_t(place.Leaf) - 1].Rows.size()) - 1};
    }
    int NumberOf(TPlace place) const; // from 0
    TPlace PlaceOf(int number) const; // REQUIRES 0 <= number < Count
    TPlace Find(TRow row) const;      // End when it is not here

    std::optional<TPlace> FindFirst(const TOrderKey& key) const; // the first row that matches
    TPlace LowerBound(const TOrderKey& key) const;               // the first row not before the key
    bool Matches(TRow row, const TOrderKey& key) const;          // its first fields equal the key
    int Compare(TRow a, TRow b) const;                           // never 0 for two rows
    bool HaveEqualFields(TRow a, TRow b) const { return CompareFields(a, b) == 0; }
    TPlace PlaceAfter(TRow row) const { return PlaceFor(row, KeyOf(row)); } // where it would stand when it is not here

    // The row removed last and where it stood: the place of the row after it. NoRow once it is back.
    TRow Gone() const { return FGone; }
    TPlace GoneFrom() const { return FGoneFrom; }

    qsizetype MemorySize() const;

private:
    struct TSortKey { // the beginning of a row's key as bytes that compare like the key
        quint8 Bytes[32];
        quint8 Whole = 0; // number of bytes when they tell the whole key; else 0
    };
    struct TPrefix { // what keys have in common: digests are the 8 bytes behind it
        quint8 Bytes[24];
        quint8 Size = 0;
    };
    struct TLeaf {
        std::vector<TRow> Rows;
        std::vector<quint64> Digests; // none in the order in which rows came in: its numbers are at hand
        TPrefix Prefix;
    };

    TSortKey KeyOf(TRow row) const;
    TSortKey KeyOf(const TOrderKey& key) const;
    static quint64 Digest(const TSortKey& key, const TPrefix& prefix);
    static TPrefix Common(const TSortKey& a, const TSortKey& b);
    void Sort(std::vector<TRow>& rows) const;
    int CompareFields(TRow a, TRow b) const;
    int CompareWith(TRow row, const TOrderKey& key) const;
    template <class TBefore>
    TPlace Search(const TSortKey& key, const TBefore& before) const;
    TPlace LowerBound(const TSortKey& bytes, const TOrderKey& key) const;
    TPlace PlaceInTime(TRow row) const;
    TPlace PlaceFor(TRow row, const TSortKey& key) const;
    void Split(int leaf);

    const TRows& FRows;
    const TOrderFields FFields;
    const std::function<bool(TRow)> FAccepts;
    std::vector<TLeaf> FLeaves;
    std::vector<quint64> FFirst; // digest of each leaf's first row, behind what all rows had in common
    TPrefix FPrefix;
    int FCount = 0;
    quint64 FVersion = 0;
    int FBuiltWith = 0; // number of rows when the prefixes were found
    TRow FGone = NoRow;
    TPlace FGoneFrom;
    mutable std::vector<int> FStarts; // number of each leaf's first row; made when asked for
};
