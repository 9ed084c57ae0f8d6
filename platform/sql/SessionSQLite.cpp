// The local file. SQLite keeps a type with every value and takes a column's declared type as a hint only.
#include "platform/sql/SessionQt.h"
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlText.h"

#include <QSqlField>
#include <QSqlQuery>
#include <QSqlRecord>

namespace {

class TSQLiteSession final : public TQtSession {
public:
    explicit TSQLiteSession(const TSqlSettings& s) : TQtSession(svSQLite, "QSQLITE") {
        Database().setDatabaseName(s.Database);
        Open();
        RunText(QStringLiteral("PRAGMA synchronous=NORMAL"));
    }

    qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) override {
        if (sql.ChangesStructure()) FTables.clear();
        // DATETIME() answers the time of Greenwich; all other dates here are local.
        const qint64 changed =
            sql.Calls("DATETIME")
                ? TQtSession::Run(sql.WithCall("DATETIME", QStringLiteral("DATETIME('now','localtime')")), values,
                                  reader)
                : TQtSession::Run(sql, values, reader);
        // Other statements leave the number of the one before.
        const QString word = sql.FirstWord();
        return word == u"INSERT" || word == u"UPDATE" || word == u"DELETE" || word == u"REPLACE" || word == u"WITH"
                   ? changed
                   : 0;
    }

protected:
    QVariant ValueFor(const TCell& cell, TFieldType type) const override {
        if (IsNull(cell)) return {};
        // Dates are texts here, in the form that DATETIME() writes, so that they compare.
        if (type == ftBoolean || IsDateType(type)) return CellForSql(cell, type);
        return CellInVariant(cell, cell.index() == 1 ? ftLargeint : type);
    }

    std::vector<TSqlResultColumn> ColumnsOf(const TSqlText& sql, const QSqlQuery& query) override {
        std::vector<TSqlResultColumn> fields;
        const QSqlRecord record = query.record();
        const bool select = sql.FirstWord() == QLatin1String("SELECT");
        for (int c = 0; c < record.count(); ++c) {
            TSqlResultColumn& field = fields.emplace_back();
            const QString name = record.fieldName(c), table = record.field(c).tableName();
            if (!table.isEmpty()) {
                const QString origin = sql.ColumnBehind(name);
                for (const TSqlColumn& column : Table(table)) {
                    if (column.Name.compare(origin, Qt::CaseInsensitive) != 0) continue;
                    field.Column = column;
                    field.Declared = true;
                    field.Table = table;
                    field.Origin = column.Name;
                }
            }
            field.Column.Name = name;
            if (!field.Declared || field.Column.TypeText.isEmpty()) {
                const QVariant first = query.isValid() ? query.value(c) : QVariant();
                const TFieldType type = VariantInTypedCell(first).Type;
                field.Column.DataType = type == ftUnknown ? ftWideString : type;
                field.Declared = false;
            }
            // What is no SELECT cannot run a second time to find a larger type.
            if (!select && KindOf(field.Column.DataType) == ckWhole) field.Column.DataType = ftLargeint;
        }
        return fields;
    }

private:
    const std::vector<TSqlColumn>& Table(const QString& name) {
        const auto known = FTables.find(name);
        if (known != FTables.end()) return known->second;
        std::vector<TSqlColumn>& columns = FTables[name];
        QSqlQuery query(Database());
        query.prepare(QStringLiteral("SELECT name, type, pk FROM pragma_table_info(?)"));
        query.addBindValue(name);
        int keys = 0;
        for (query.exec(); query.next(); keys += query.value(2).toInt() > 0) {
            TSqlColumn& column = columns.emplace_back();
            column.Name = query.value(0).toString();
            column.TypeText = query.value(1).toString();
            column.AutoIncrement = query.value(2).toInt() > 0;
        }
        // A single key of exactly this type is numbered by SQLite.
        for (TSqlColumn& column : columns) {
            column.AutoIncrement =
                column.AutoIncrement && keys == 1 && column.TypeText.compare(u"INTEGER", Qt::CaseInsensitive) == 0;
            ReadSqlType(svSQLite, column);
        }
        return columns;
    }

    std::map<QString, std::vector<TSqlColumn>> FTables;
};

} // namespace

std::unique_ptr<TSqlSession> OpenSQLite(const TSqlSettings& settings) {
    return std::make_unique<TSQLiteSession>(settings);
}
