// Variants convert by the rules of fields.
#include "containers/SetariDateMemory.h"

#include "platform/base/Exception.h"
#include "platform/data/Cell.h"

#include <limits>

// The variant becomes a cell together with its type, which tells the conversion how to read it.
QString VariantInText(const QVariant& v) {
    const TTypedCell valoare = VariantInTypedCell(v);
    return CellInText(valoare.Cell, valoare.Type);
}

int VariantInInt(const QVariant& v) {
    const TTypedCell valoare = VariantInTypedCell(v);
    // Read in 64 bits, so that the range can be checked before narrowing: 3000000000 raises
    // EConvertError, while the cast alone would give -1294967296.
    const qint64 intreg = CellInWhole(valoare.Cell, valoare.Type);
    if (intreg < std::numeric_limits<int>::min() || intreg > std::numeric_limits<int>::max())
        throw EConvertError(u"%1 is too large for an integer"_s.arg(intreg));
    return int(intreg);
}

double VariantInExtended(const QVariant& v) {
    const TTypedCell valoare = VariantInTypedCell(v);
    return CellInReal(valoare.Cell, valoare.Type);
}

bool VariantInBool(const QVariant& v) {
    const TTypedCell valoare = VariantInTypedCell(v);
    return CellInBoolean(valoare.Cell, valoare.Type);
}
