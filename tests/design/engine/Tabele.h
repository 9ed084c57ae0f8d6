// Small tables written as texts, and their contents read back as texts.
#pragma once

#include "KSComponents/data/FunctiiDataSet.h"
#include "design/engine/catalogue/TabeleCatalog.h"
#include "platform/base/Check.h"

#include <QFile>

// Rows are cells joined by "|", numbers with a point; an empty cell is Null.
inline void AddRows(TDataSet& table, const QStringList& fields, const QStringList& rows) {
    for (const QString& row : rows) {
        table.Append();
        const QStringList cells = row.split(u'|');
        for (int i = 0; i < cells.size(); ++i) {
            if (cells[i].isEmpty()) continue;
            TField& field = table.FieldByName(fields[i]);
            field.DataType() == ftFloat ? field.SetAsFloat(cells[i].toDouble()) : field.SetAsString(cells[i]);
        }
        table.Post();
    }
    table.First();
}

// The layout reads as in TabeleCatalog.h.
inline std::unique_ptr<TKSClientDataSet> Table(const QString& layout, const QStringList& rows = {}) {
    auto table = TabelNou(layout);
    QStringList fields;
    for (const TFieldDef& field : table->FieldDefs()) fields << field.Name;
    AddRows(*table, fields, rows);
    return table;
}

// The named fields ("A B") of the current row, joined by "|".
inline QString Row(const TDataSet& table, const QString& fields) {
    QStringList cells;
    for (const QString& name : fields.split(u' ')) {
        const TField& field = table.FieldByName(name);
        cells << (field.DataType() == ftFloat && !field.IsNull() ? QString::number(field.AsFloat()) : field.AsString());
    }
    return cells.join(u'|');
}

// The same of all rows, joined by blanks. The table keeps its row.
inline QString Rows(TDataSet& table, const QString& fields) {
    const TPastreazaVedere view(table);
    QStringList rows;
    for (table.First(); !table.Eof(); table.Next()) rows << Row(table, fields);
    return rows.join(u' ');
}

inline void Set(TDataSet& table, const TPerechi& values) {
    table.Edit();
    for (const TNVNameValuePair& value : values) table.FieldByName(value.Name).SetValue(value.Value);
    table.Post();
}

inline QByteArray ReadBytes(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

inline void WriteBytes(const QString& path, const QByteArray& bytes) {
    QFile file(path);
    NV_CHECK(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
}
