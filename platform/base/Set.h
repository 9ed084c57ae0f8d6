// A set of members of an enumeration with at most 256 members, as a value.
#pragma once

#include <QtGlobal>
#include <bitset>
#include <initializer_list>

template <class E>
class TSet {
public:
    TSet() = default;
    TSet(std::initializer_list<E> membri) {
        for (E e : membri) Include(e);
    }

    bool Contains(E e) const { return FBiti[Loc(e)]; }
    void Include(E e) { FBiti.set(Loc(e)); }
    void Exclude(E e) { FBiti.reset(Loc(e)); }
    bool IsEmpty() const { return FBiti.none(); }
    int Count() const { return int(FBiti.count()); }

    friend TSet operator+(TSet a, const TSet& b) { return a.FBiti |= b.FBiti, a; }  // union
    friend TSet operator*(TSet a, const TSet& b) { return a.FBiti &= b.FBiti, a; }  // intersection
    friend TSet operator-(TSet a, const TSet& b) { return a.FBiti &= ~b.FBiti, a; } // difference
    friend bool operator==(const TSet& a, const TSet& b) { return a.FBiti == b.FBiti; }

    // For sets stored as a bit mask (bit = ordinal); members from 64 on have no place there.
    quint64 ToBits() const { return (FBiti & std::bitset<256>(~quint64(0))).to_ullong(); }
    static TSet FromBits(quint64 biti) {
        TSet s;
        s.FBiti = std::bitset<256>(biti);
        return s;
    }

private:
    static std::size_t Loc(E e) { return std::size_t(e) & 255; }
    std::bitset<256> FBiti;
};
