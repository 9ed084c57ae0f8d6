// Makes the table files of the sample plant.
#include "samples/TableFiles.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "platform/base/Exception.h"
#include "samples/SourceTables.h"

#include <QBuffer>
#include <QFile>

namespace {

// "A12": 8-bit text, "W12": text, "WM": long text, "I": integer and so on.
TFieldDef Field(const QString& name, const QString& type) {
    // In the order of the letters searched below: the position of a letter there picks the type
    // here, so both lists must change together.
    const TFieldType types[] = {ftString, ftBoolean,  ftFloat,    ftGraphic,    ftInteger,
                                ftMemo,   ftSmallint, ftDateTime, ftWideString, ftBlob};
    const qsizetype place = u"ABFGIMSTWX"_s.indexOf(type[0]);
    // "W12" gives ftWideString of size 12. "F" and "WM" have no number after the letter, which
    // toInt reads as size 0.
    return {name, type == u"WM" ? ftWideMemo : types[place], type.mid(1).toInt(), 0, false, false};
}

// Also in nested tables: what the field would cut or read as something else is a slip of the source.
void Write(TField& field, const QString& text) {
    bool good = true;
    switch (field.DataType()) {
    case ftBoolean:
        good = text == u"true" || text == u"false";
        field.SetAsBoolean(text == u"true");
        break;
    case ftFloat: field.SetAsFloat(text.toDouble(&good)); break;
    case ftInteger:
    case ftSmallint: field.SetAsInteger(text.toInt(&good)); break;
    case ftDateTime: {
        const QDate date = QDate::fromString(text, Qt::ISODate);
        good = date.isValid();
        if (good) field.SetAsDateTime(TDateTime::FromDate(date.year(), date.month(), date.day()));
        break;
    }
    case ftBlob:
        good = text.startsWith(u"tabel("_s) && text.endsWith(u')');
        // Drops the 6 characters of "tabel(" and the closing bracket, 7 in all. NestedTable comes
        // back to Write for the inner cells through TableFile.
        if (good) field.SetAsBytes(NestedTable(text.mid(6, text.size() - 7)));
        break;
    // Size 0 sets no limit. Otherwise the length counts in UTF-16 units, and a text that is too
    // long ends in the exception below.
    default: good = field.Size() == 0 || text.size() <= field.Size(); field.SetAsString(text);
    }
    if (!good) throw Exception(u"%1 cannot hold \"%2\""_s.arg(field.FieldName(), text));
}

} // namespace

// The list is read on the first call and kept until the program ends, so references to it stay
// valid. If reading raises, nothing is kept and the next call tries again.
const std::vector<TTableStructure>& TableStructures() {
    static const std::vector<TTableStructure> tables = [] {
        QFile list(QStringLiteral(NV_SAMPLES "tabele.tsv"));
        if (!list.open(QIODevice::ReadOnly)) throw Exception(list.fileName() + u": "_s + list.errorString());
        list.readLine(); // the column names
        std::vector<TTableStructure> all;
        while (!list.atEnd()) {
            const QStringList line = QString::fromUtf8(list.readLine()).split(u'\t');
            // Lines of one table must stand together: a name that returns further down would start
            // a second entry, and FieldsOf finds only the first.
            if (all.empty() || all.back().Name != line[0]) all.push_back({line[0], line[1], {}});
            all.back().Fields.Add(Field(line[2], line[3]));
        }
        return all;
    }();
    return tables;
}

const TFieldDefs& FieldsOf(const QString& table) {
    for (const TTableStructure& t : TableStructures())
        if (t.Name == table) return t.Fields;
    throw Exception(u"There is no table "_s + table);
}

// Fills a data set in memory and returns what it saves. The columns of the rows may be fewer than
// the fields and in another order, since they are found by name; each row must be as long as
// Columns.
QByteArray TableFile(const TFieldDefs& fields, const TSourceTable& rows) {
    TKSClientDataSet table;
    table.FieldDefs() = fields;
    table.CreateDataSet();
    table.SetLogChanges(false);
    std::vector<TField*> columns;
    for (const QString& column : rows.Columns) {
        columns.push_back(table.FindField(column));
        if (!columns.back()) throw Exception(rows.Name + u" has no column "_s + column);
    }
    for (const QStringList& row : rows.Rows) {
        table.Append();
        // An empty text is not written: the field keeps no value, and Write would refuse it for a
        // number, date or truth value.
        for (std::size_t i = 0; i < columns.size(); ++i)
            if (const QString& text = row[int(i)]; !text.isEmpty()) Write(*columns[i], text);
        table.Post();
    }
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    table.SaveToStream(buffer);
    return buffer.data();
}

// The text needs at least one ";", between structure and columns. It is split at each ";" and each
// line at each ",", so cells in here can hold neither. A ";" at the end adds a row without values.
QByteArray NestedTable(const QString& text) {
    QStringList lines = text.split(u';');
    const QString name = lines.takeFirst();
    TSourceTable rows{name, lines.takeFirst().split(u','), {}};
    for (const QString& line : lines) {
        rows.Rows.push_back(line.split(u','));
        while (rows.Rows.back().size() < rows.Columns.size()) rows.Rows.back() << QString();
    }
    if (!name.isEmpty()) return TableFile(FieldsOf(name), rows);
    TFieldDefs fields;
    for (QString& column : rows.Columns) {
        const QString type = column.section(u':', 1);
        // The type is taken off after it was read, because TableFile looks fields up by the bare
        // name: "Cod:W50" leaves "Cod" and a field of type "W50".
        column = column.section(u':', 0, 0);
        fields.Add(Field(column, type));
    }
    return TableFile(fields, rows);
}
