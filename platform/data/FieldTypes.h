// The types of values that rows hold, and the definitions from which a table is made.
#pragma once

#include <QString>
#include <vector>

enum TFieldType {
    ftUnknown,
    ftString, // 8-bit only in files and on SQL Server
    ftWideString,
    ftFixedChar, // fixed texts and identifiers are held without blanks at the end
    ftFixedWideChar,
    ftGuid,
    ftMemo,
    ftWideMemo,
    ftShortint, // 8 bits
    ftByte,     // 8 bits, unsigned
    ftSmallint, // 16 bits
    ftWord,     // 16 bits, unsigned
    ftInteger,  // 32 bits
    ftLongWord, // 32 bits, unsigned
    ftLargeint, // 64 bits
    ftAutoInc,  // 64 bits, given by the table for a new row
    ftBoolean,
    ftFloat,
    ftSingle,
    ftCurrency,
    ftBCD,
    ftDate,
    ftTime,
    ftDateTime,
    ftTimeStamp,
    ftBlob,
    ftGraphic, // the bytes of a picture file as they are
    ftVarBytes,
    ftBytes,
};

// What a value is in memory, whatever its field type: see TCell.
enum TCellKind { ckNone, ckText, ckWhole, ckReal, ckBytes };
TCellKind KindOf(TFieldType type); // Booleans are whole numbers, dates reals (days since 1899-12-30)

bool IsMemoType(TFieldType type);     // ftMemo, ftWideMemo
bool IsBlobType(TFieldType type);     // memos, ftBlob, ftGraphic
bool IsDateType(TFieldType type);     // ftDate, ftTime, ftDateTime, ftTimeStamp
bool IsWideTextType(TFieldType type); // texts that are no 8-bit texts in files

struct TFieldDef {
    QString Name;
    TFieldType DataType = ftUnknown;
    int Size = 0;      // largest number of characters or bytes; ftBCD: number of digits
    int Precision = 0; // decimals of ftBCD
    bool Required = false;
    bool Calculated = false;
};

// The fields of a table in order, as a value. Calculated fields always stand behind the others, so that the place of a
// stored field is also that of its column.
class TFieldDefs {
public:
    TFieldDef& Add(const QString& name, TFieldType type, int size = 0, bool required = false);
    TFieldDef& Add(const TFieldDef& def);
    TFieldDef& AddCalculated(const QString& name, TFieldType type, int size = 0);

    int Count() const { return int(FDefs.size()); }
    int StoredCount() const; // those that are not calculated
    TFieldDef& operator[](int i) { return FDefs[std::size_t(i)]; }
    const TFieldDef& operator[](int i) const { return FDefs[std::size_t(i)]; }
    int IndexOf(const QString& name) const; // -1 when absent; letter case ignored
    void Delete(int i);
    void Clear() { FDefs.clear(); }

    // Same number, names (case ignored), types and sizes, in order.
    bool SameStructure(const TFieldDefs& other) const;

    std::vector<TFieldDef>::const_iterator begin() const { return FDefs.begin(); }
    std::vector<TFieldDef>::const_iterator end() const { return FDefs.end(); }

private:
    std::vector<TFieldDef> FDefs;
};
