// One value outside the columns of a table, and the rules by which a value of one kind becomes another. Fields, filters,
// searches and the readers of files and databases all convert here.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/data/FieldTypes.h"

#include <QByteArray>
#include <QVariant>
#include <optional>
#include <variant>

// Null, whole number or Boolean, real number or date (days), text, bytes: always of its field's kind (KindOf) or Null.
using TCell = std::variant<std::monostate, qint64, double, QString, QByteArray>;

inline bool IsNull(const TCell& cell) { return cell.index() == 0; }

// Reading, by the type of the field that the value comes from. Null reads as empty text, 0, false, date 0. A text that is
// no number or date raises EConvertError, a number too large for the result too; a conversion that makes no sense (bytes
// to a number) raises EDatabaseError.
QString CellInText(const TCell& cell, TFieldType type); // numbers with ".", dates as "yyyy-mm-dd hh:nn:ss"
qint64 CellInWhole(const TCell& cell, TFieldType type); // reals to the nearest, halves to even
double CellInReal(const TCell& cell, TFieldType type);
bool CellInBoolean(const TCell& cell, TFieldType type);
TDateTime CellInDateTime(const TCell& cell, TFieldType type);
QByteArray CellInBytes(const TCell& cell, TFieldType type);
QVariant CellInVariant(const TCell& cell,
                       TFieldType type); // of the C++ type that belongs to the field type; Null: invalid

// A value that knows what it is, such as one read from a variant.
struct TTypedCell {
    TCell Cell;
    TFieldType Type = ftUnknown;
};
TTypedCell VariantInTypedCell(const QVariant& value); // EDatabaseError for lists and the like

// Writing: the value as the field stores it, by the rules of fields: an empty text is Null unless the field is a text,
// texts are cut at the size, reals rounded to the field's precision, dates to the millisecond. EConvertError when it cannot be.
TCell VariantInCell(const QVariant& value, const TFieldDef& field);
TCell ConvertCell(const TCell& cell, TFieldType from, const TFieldDef& field); // the same from a field of another type

// A value to search the field for: converted to the field's type, but nothing is cut or rounded to a whole number on the
// way. Nothing when no row can hold it. An empty text and Null are equal for text fields, as in all comparisons.
std::optional<TCell> VariantInKey(const QVariant& value, const TFieldDef& field);

// The one order of values: texts by character codes, Null like the empty text; other kinds with Null first.
// Both of the same kind. Negative, 0 or positive.
int CompareCells(const TCell& a, const TCell& b, bool ignoreCase = false);
int CompareReals(double a, double b);
int CompareTexts(const QString& a, const QString& b, bool ignoreCase = false);
