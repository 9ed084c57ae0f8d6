// One field of a dataset: reads and writes the value of the current row and tells how it is shown.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/base/ScriptVisible.h"
#include "platform/data/Cell.h"
#include "platform/data/FieldTypes.h"

#include <functional>

class QIODevice;
class TColumn;
class TDataSet;

// A light handle on a column, owned by its dataset. It stays valid until the dataset is opened with another structure, so
// code in loops looks it up once. Conversions: see Cell.h. Without a current row every field reads Null.
class TField final : public ScriptVisible {
public:
    ~TField() override;
    TField(const TField&) = delete;
    TField& operator=(const TField&) = delete;

    const QString& FieldName() const { return FDef.Name; }
    TFieldType DataType() const { return FDef.DataType; }
    int Size() const { return FDef.Size; }
    int Precision() const { return FDef.Precision; }
    int Index() const { return FIndex; } // place in the dataset, from 0
    TDataSet& DataSet() const { return FDataSet; }
    bool Required() const { return FDef.Required; }
    bool IsCalculated() const { return FDef.Calculated; }
    bool IsBlob() const; // memo, blob, graphic
    const TFieldDef& Definition() const { return FDef; }

    // Reading. EDatabaseError on a closed dataset.
    bool IsNull() const;
    QString AsString() const;
    int AsInteger() const;
    qint64 AsLargeInt() const;
    double AsFloat() const;
    bool AsBoolean() const;
    TDateTime AsDateTime() const;
    QByteArray AsBytes() const;
    QVariant Value() const;
    QVariant OldValue() const; // as before the running edit; Null in a new row
    int BlobSize() const;      // bytes (characters of a memo); 0 for Null

    // Writing, in edit or insert state only. An error leaves the old value. Writing the value that is already there
    // changes nothing.
    void Clear(); // Null
    void SetAsString(const QString& v);
    void SetAsInteger(int v);
    void SetAsLargeInt(qint64 v);
    void SetAsFloat(double v);
    void SetAsBoolean(bool v);
    void SetAsDateTime(TDateTime v);
    void SetAsBytes(const QByteArray& v);
    void SetValue(const QVariant& v);

    void SaveToStream(QIODevice& to) const; // the whole value, as AsBytes gives it
    void LoadFromStream(QIODevice& from);   // from the current position to the end

    // How it is shown.
    QString DisplayText() const;                  // in the user's formats; memos whole
    QString DisplayText(const TCell& cell) const; // the same for this field's value in any row
    const QString& DisplayLabel() const;          // the field name at start
    void SetDisplayLabel(const QString& v) { FDisplayLabel = v; }
    const QString& DisplayFormat() const { return FDisplayFormat; } // numbers: "0.00"; dates: "yyyy.mm.dd"
    void SetDisplayFormat(const QString& v) { FDisplayFormat = v; }
    bool Visible() const { return FVisible; }
    void SetVisible(bool v) { FVisible = v; }
    bool ReadOnly() const { return FReadOnly; }
    void SetReadOnly(bool v) { FReadOnly = v; } // refuses writing with EDatabaseError

    std::function<void(TField&)> OnChange; // after a value was written; may be replaced at any time, also from inside

private:
    friend class TDataSet;
    TField(TDataSet& dataSet, const TFieldDef& def, int index);
    const TColumn* Column() const;

    TDataSet& FDataSet;
    TFieldDef FDef;
    int FIndex;
    bool FVisible = true;
    bool FReadOnly = false;
    QString FDisplayLabel;
    QString FDisplayFormat;
};
