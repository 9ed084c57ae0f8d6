// Reads and writes one field of the current row.
#include "platform/data/Field.h"

#include "platform/base/Formate.h"
#include "platform/data/DataSetPrivate.h"

#include <QIODevice>
#include <cmath>

// Reads go to the dataset's current row: straight from the column where its value still counts,
// otherwise through ValueOf and a conversion by the field's type. Writes first make a cell that
// suits the field and then hand it to the dataset's Write, so a conversion that throws never gets
// that far. Display text is made from a cell alone and therefore serves any row.
TField::TField(TDataSet& dataSet, const TFieldDef& def, int index) : FDataSet(dataSet), FDef(def), FIndex(index) {}

TField::~TField() = default;

bool TField::IsBlob() const { return IsBlobType(FDef.DataType); }

// ---- Reading ---------------------------------------------------------------------------------------------------------

// The column when the value stands there as it is, which is nearly always so: the methods below then read without copies.
const TColumn* TField::Column() const {
    if (!FDataSet.FRows) FDataSet.Fail(DatabaseTexts::Closed);
    // Null sends the callers to ValueOf: a calculated field has no column, and for a field written
    // in the running edit the column still holds the old value.
    return FDef.Calculated || FDataSet.IsWritten(FIndex) ? nullptr : &FDataSet.FRows->Column(FIndex);
}

bool TField::IsNull() const {
    const TColumn* column = Column();
    // The :: is needed because the member IsNull hides the function of that name for cells.
    return column ? column->IsNull(FDataSet.FRow) : ::IsNull(FDataSet.ValueOf(FIndex));
}

QString TField::AsString() const {
    const TColumn* column = Column();
    if (column && column->Kind() == ckText) return column->Text(FDataSet.FRow);
    return CellInText(FDataSet.ValueOf(FIndex), FDef.DataType);
}

qint64 TField::AsLargeInt() const {
    const TColumn* column = Column();
    if (column && column->Kind() == ckWhole) return column->Whole(FDataSet.FRow);
    return CellInWhole(FDataSet.ValueOf(FIndex), FDef.DataType);
}

int TField::AsInteger() const {
    const qint64 v = AsLargeInt();
    // A value that changes when cut to 32 bits does not fit: 3000000000 would become -1294967296,
    // so it raises instead.
    if (v != int(v)) throw EConvertError(u"%1: %2 is outside the range of whole numbers"_s.arg(FDef.Name).arg(v));
    return int(v);
}

double TField::AsFloat() const {
    const TColumn* column = Column();
    if (column && column->Kind() == ckReal) return column->Real(FDataSet.FRow);
    return CellInReal(FDataSet.ValueOf(FIndex), FDef.DataType);
}

bool TField::AsBoolean() const {
    const TColumn* column = Column();
    if (column && column->Kind() == ckWhole) return column->Whole(FDataSet.FRow) != 0;
    return CellInBoolean(FDataSet.ValueOf(FIndex), FDef.DataType);
}

TDateTime TField::AsDateTime() const { return CellInDateTime(FDataSet.ValueOf(FIndex), FDef.DataType); }

QByteArray TField::AsBytes() const { return CellInBytes(FDataSet.ValueOf(FIndex), FDef.DataType); }

QVariant TField::Value() const {
    FDataSet.CheckOpen();
    return CellInVariant(FDataSet.ValueOf(FIndex), FDef.DataType);
}

QVariant TField::OldValue() const {
    FDataSet.CheckOpen();
    // A calculated field has no column to read an earlier value from, so it gives its present one.
    // The others read the column directly, past anything written in the running edit.
    if (FDef.Calculated) return Value();
    return CellInVariant(FDataSet.FRows->Column(FIndex).Cell(FDataSet.FRow), FDef.DataType);
}

int TField::BlobSize() const {
    const TCell cell = FDataSet.ValueOf(FIndex);
    if (const QString* text = std::get_if<QString>(&cell)) return int(text->size());
    const QByteArray* bytes = std::get_if<QByteArray>(&cell);
    return bytes ? int(bytes->size()) : 0;
}

void TField::SaveToStream(QIODevice& to) const {
    const QByteArray bytes = AsBytes();
    // write returns -1 on failure and may also take fewer bytes than offered; both count as
    // errors.
    if (to.write(bytes) != bytes.size()) throw EDatabaseError(FDef.Name + u": "_s + to.errorString());
}

QString TField::DisplayText() const {
    FDataSet.CheckOpen();
    return DisplayText(FDataSet.ValueOf(FIndex));
}

QString TField::DisplayText(const TCell& cell) const {
    // Null has to leave here, because std::get<double> below throws on a cell that holds no
    // double.
    if (::IsNull(cell)) return {};
    const TFormatSettings& f = FormatSettings();
    if (IsDateType(FDef.DataType)) {
        const TDateTime t = TDateTime::FromDouble(std::get<double>(cell));
        if (!FDisplayFormat.isEmpty()) return FormatDateTime(FDisplayFormat, t);
        if (FDef.DataType == ftTime) return FormatDateTime(f.LongTimeFormat, t);
        // An ftDateTime or ftTimeStamp value exactly at midnight shows its date only: 00:00 adds
        // no time, 00:01 does.
        const bool midnight = FDef.DataType == ftDate || t == t.Date();
        return FormatDateTime(midnight ? f.ShortDateFormat : f.ShortDateFormat + u' ' + f.LongTimeFormat, t);
    }
    // Booleans are whole numbers in memory but skip the number formats and go to CellInText. Whole
    // numbers without a display format end there too.
    if (KindOf(FDef.DataType) == ckReal || (KindOf(FDef.DataType) == ckWhole && FDef.DataType != ftBoolean)) {
        if (!FDisplayFormat.isEmpty()) return FormatFloat(FDisplayFormat, CellInReal(cell, FDef.DataType), f);
        if (KindOf(FDef.DataType) == ckReal) return FloatInText(std::get<double>(cell), f);
    }
    return CellInText(cell, FDef.DataType);
}

const QString& TField::DisplayLabel() const { return FDisplayLabel.isEmpty() ? FDef.Name : FDisplayLabel; }

// ---- Writing ---------------------------------------------------------------------------------------------------------

void TField::Clear() { FDataSet.Write(*this, {}); }

// Values of the field's own kind need no conversion.
void TField::SetAsString(const QString& v) {
    const TFieldType type = FDef.DataType;
    // A Size of 0 or less sets no limit. With Size 10 a text of 10 characters is stored as it is,
    // while one of 11 goes through ConvertCell. Fixed-length texts and identifiers also go there,
    // whatever their length.
    const bool fits =
        IsMemoType(type) || ((type == ftWideString || type == ftString) && (v.size() <= FDef.Size || FDef.Size <= 0));
    FDataSet.Write(*this, fits ? TCell(v) : ConvertCell(v, ftWideString, FDef));
}

void TField::SetAsInteger(int v) { SetAsLargeInt(v); }

void TField::SetAsLargeInt(qint64 v) {
    // Narrower and unsigned types are left to ConvertCell, and so is an ftInteger value beyond 32
    // bits.
    const bool fits = (FDef.DataType == ftInteger && v == int(v)) || FDef.DataType == ftLargeint;
    FDataSet.Write(*this, fits ? TCell(v) : ConvertCell(v, ftLargeint, FDef));
}

void TField::SetAsFloat(double v) {
    FDataSet.Write(*this, FDef.DataType == ftFloat ? TCell(v) : ConvertCell(v, ftFloat, FDef));
}

void TField::SetAsBoolean(bool v) { FDataSet.Write(*this, ConvertCell(qint64(v), ftBoolean, FDef)); }

void TField::SetAsDateTime(TDateTime v) { FDataSet.Write(*this, ConvertCell(v.ToDouble(), ftDateTime, FDef)); }

void TField::SetAsBytes(const QByteArray& v) { FDataSet.Write(*this, ConvertCell(v, ftBlob, FDef)); }

void TField::SetValue(const QVariant& v) { FDataSet.Write(*this, VariantInCell(v, FDef)); }

void TField::LoadFromStream(QIODevice& from) {
    const QByteArray bytes = from.readAll();
    // Wide texts take the stream as UTF-8. All other fields, ftMemo included, pass the raw bytes
    // to ConvertCell.
    IsWideTextType(FDef.DataType) ? SetAsString(QString::fromUtf8(bytes)) : SetAsBytes(bytes);
}
