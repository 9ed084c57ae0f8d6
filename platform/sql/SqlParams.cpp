// Keeps the values of a statement's parameters.
#include "platform/sql/SqlParams.h"

#include "platform/data/DatabaseError.h"

namespace {
// Holds the parameters of a statement, each with a field type and one cell or an array of them.
// Values that arrive as variants are converted to the parameter's type, and a later change of type
// converts the cells already held. The list searches its parameters one after the other without
// regard to case, and copies whole parameters when values or names are taken over.
TFieldDef FieldOf(TFieldType type) {
    TFieldDef field;
    field.DataType = type;
    field.Precision = 15; // no decimals are lost on the way
    return field;
}

void CheckPlace(bool good, const QString& what) {
    if (!good) throw EArgumentOutOfRangeException(u"Parameter %1 does not exist"_s.arg(what));
}
} // namespace

const TCell& TSqlParam::Cell(int i) const {
    static const TCell null;
    // A single cell serves every index. Otherwise an index outside the array, a negative one
    // included because it turns into a huge size_t, reads as the shared null cell.
    const std::size_t place = FCells.size() == 1 ? 0 : std::size_t(i);
    return place < FCells.size() ? FCells[place] : null;
}

void TSqlParam::Set(TCell cell, TFieldType type) {
    FDataType = type;
    FTypeGiven = true;
    FCells.assign(1, std::move(cell));
}

void TSqlParam::Clear() { FCells.assign(1, {}); }

void TSqlParam::SetDataType(TFieldType t) {
    // Going back to ftUnknown keeps the cells and lets the next SetValue choose the type anew.
    FTypeGiven = t != ftUnknown;
    if (t == FDataType) return;
    if (FDataType != ftUnknown && t != ftUnknown) {
        for (TCell& cell : FCells) cell = ConvertCell(cell, FDataType, FieldOf(t));
    }
    FDataType = t;
}

void TSqlParam::SetValue(const QVariant& v) {
    const TTypedCell value = VariantInTypedCell(v);
    // Without a given type each new value brings its own, while a value of unknown type leaves the
    // earlier one in place.
    if (!FTypeGiven && value.Type != ftUnknown) FDataType = value.Type;
    FCells.assign(1, ConvertCell(value.Cell, value.Type, FieldOf(FDataType)));
}

void TSqlParam::SetValueAt(int i, const QVariant& v) {
    CheckPlace(i >= 0 && i < ValueCount(), u"%1[%2]"_s.arg(FName).arg(i));
    const TTypedCell value = VariantInTypedCell(v);
    if (FDataType == ftUnknown) FDataType = value.Type; // one type for all
    FCells[std::size_t(i)] =
        FDataType == value.Type ? value.Cell : ConvertCell(value.Cell, value.Type, FieldOf(FDataType));
}

TSqlParam& TSqlParams::operator[](int i) {
    CheckPlace(i >= 0 && i < Count(), QString::number(i));
    return FParams[std::size_t(i)];
}

const TSqlParam& TSqlParams::operator[](int i) const { return const_cast<TSqlParams&>(*this)[i]; }

const TSqlParam* TSqlParams::FindParam(const QString& name) const {
    for (const TSqlParam& param : FParams) {
        if (param.Name().compare(name, Qt::CaseInsensitive) == 0) return &param;
    }
    return nullptr;
}

TSqlParam* TSqlParams::FindParam(const QString& name) {
    return const_cast<TSqlParam*>(std::as_const(*this).FindParam(name));
}

TSqlParam& TSqlParams::ParamByName(const QString& name) {
    TSqlParam* param = FindParam(name);
    if (!param) throw EDatabaseError(u"Parameter '%1' not found"_s.arg(name));
    return *param;
}

TSqlParam& TSqlParams::Add(const QString& name, TFieldType type) { return FParams.emplace_back(name, type); }

void TSqlParams::AssignValues(const TSqlParams& from) {
    for (TSqlParam& param : FParams) {
        // The assignment copies the whole parameter, so the name takes the source's spelling and
        // the number of values changes too.
        if (const TSqlParam* source = from.FindParam(param.Name())) param = *source;
    }
}

void TSqlParams::AssignPairs(const QVariantList& perechi) {
    for (qsizetype i = 0; i + 1 < perechi.size(); i += 2) {
        if (TSqlParam* param = FindParam(perechi[i].toString())) param->SetValue(perechi[i + 1]);
    }
}

void TSqlParams::SetValueCount(int n) {
    for (TSqlParam& param : FParams) param.SetValueCount(n);
}

void TSqlParams::TakeNames(const QStringList& names) {
    // Built apart, because FindParam still has to search the old list.
    std::deque<TSqlParam> params;
    for (const QString& name : names) {
        const TSqlParam* known = FindParam(name);
        // The cast gives both branches the type void, since emplace_back returns a reference.
        known ? params.push_back(*known) : void(params.emplace_back(name));
    }
    FParams = std::move(params);
}
