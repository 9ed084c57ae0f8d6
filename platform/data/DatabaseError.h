// What datasets and databases raise. The texts that callers compare or that several places raise stand here.
#pragma once

#include "platform/base/Exception.h"

NV_EXCEPTION(EDatabaseError, Exception);
NV_EXCEPTION(EAbort, Exception); // ends an operation whose handler has already told the user; nobody shows it

namespace DatabaseTexts {
inline constexpr char KeyViolation[] = "Key violation."; // callers compare it
inline constexpr char FieldNotFound[] = "Field '%s' not found";
inline constexpr char Closed[] = "Cannot perform this operation on a closed dataset";
inline constexpr char NotEditing[] = "Dataset not in edit or insert mode";
inline constexpr char Posting[] = "Cannot leave the record while it is being posted";
inline constexpr char ReadOnly[] = "Cannot modify a read-only dataset";
inline constexpr char FieldReadOnly[] = "Field '%s' cannot be modified";
inline constexpr char FieldRequired[] = "Field '%s' must have a value";
inline constexpr char FieldNoConversion[] = "Field '%s' cannot be read or written as %s";
inline constexpr char EmptyDataSet[] = "Cannot perform this operation on an empty dataset";
inline constexpr char RowNotFound[] = "Record not found";
inline constexpr char NoIndex[] = "Dataset has no order to search by";
inline constexpr char KeyCount[] = "The number of values does not fit the fields '%s'";
inline constexpr char IndexNotFound[] = "Index '%s' not found";
inline constexpr char IndexExists[] = "Index '%s' already exists";
inline constexpr char DuplicateField[] = "Field '%s' exists twice";
inline constexpr char CalculatedField[] = "Field '%s' is calculated";
inline constexpr char CircularLink[] = "A dataset cannot be its own master";
inline constexpr char MissingData[] = "Missing data";
inline constexpr char NoFields[] = "No fields defined";
} // namespace DatabaseTexts

// The text with its %s replaced in order.
QString DatabaseText(const char* text, const QString& first = {}, const QString& second = {});
// Raises EDatabaseError with that text, after the dataset's name and ": " when there is one.
[[noreturn]] void RaiseDatabaseError(const QString& dataSet, const char* text, const QString& first = {},
                                     const QString& second = {});
