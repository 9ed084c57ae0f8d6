// Filter texts: conditions on the fields of one row, compiled once and asked for every row.
#pragma once

#include "platform/data/Rows.h"

// One row by field places (as in TField::Index), wherever a dataset's cursor stands. Calculated fields have no place here.
// A light value; it is good until the row changes.
class TRowView {
public:
    TRowView(const TRows& rows, TRow row) : FRows(&rows), FRow(row) {}

    bool IsNull(int field) const { return FRows->Column(field).IsNull(FRow); }
    TCell Cell(int field) const { return FRows->Column(field).Cell(FRow); }
    QVariant Value(int field) const {
        return CellInVariant(FRows->Column(field).Cell(FRow), FRows->Column(field).Type());
    }
    QString AsString(int field) const {
        return CellInText(FRows->Column(field).Cell(FRow), FRows->Column(field).Type());
    }

    // Without conversion: REQUIRES a field of that kind (KindOf). Null is 0 or empty.
    qint64 Whole(int field) const { return FRows->Column(field).Whole(FRow); }
    double Real(int field) const { return FRows->Column(field).Real(FRow); }
    const QString& Text(int field) const { return FRows->Column(field).Text(FRow); }
    const QByteArray& Bytes(int field) const { return FRows->Column(field).Bytes(FRow); }

private:
    const TRows* FRows;
    TRow FRow;
};

class TFilter {
public:
    TFilter() = default; // passes every row

    // EDatabaseError tells what is wrong and at which character. A calculated field is refused.
    static TFilter Compile(const QString& text, const TFieldDefs& fields);

    // Never raises: a comparison that makes no sense for a row is false.
    bool Passes(const TRowView& row) const;

    // The same for many rows at once, much quicker: takes those that do not pass out of the list.
    void Narrow(const TRows& rows, std::vector<TRow>& list) const;

    // What the cursor asks before it walks the rows: conditions "field = value" that every passing row fulfils, because
    // they are joined by AND at the outermost level. The value is of the field's kind, ready to search an order for it
    // (VariantInKey). The cursor takes the rows from an index on such fields and asks Passes only for these.
    struct TEquality {
        int Field;
        TCell Value;
    };
    const std::vector<TEquality>& Equalities() const;
    bool PassesAll() const;  // empty or constant true
    bool PassesNone() const; // constant false, such as "1=0"

private:
    struct TProgram;
    std::shared_ptr<const TProgram> FProgram;
};

QString TextInFiltru(const QString& text); // the text as a literal: quotes around it, inner ones doubled
QString NumarInFiltru(double v);           // 15 digits with "."
