// SQL Server, through ODBC with FreeTDS's driver.
#include "platform/sql/SessionQt.h"
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlText.h"

#include <QSqlField>
#include <QSqlQuery>
#include <QSqlRecord>

QString SQLServerConnectionText(const TSqlSettings& s) {
    // A value between braces may hold anything; "}" is doubled.
    QString text;
    const auto add = [&text](const char* name, QString value) {
        text +=
            QLatin1String(name) + QLatin1String("={") + value.replace(u'}', QLatin1String("}}")) + QLatin1String("};");
    };
    add("DRIVER", QStringLiteral("FreeTDS"));
    add("SERVER", s.Server);
    text += QStringLiteral("PORT=%1;").arg(s.Port > 0 ? s.Port : 1433);
    add("DATABASE", s.Database);
    add("UID", s.UserName);
    add("PWD", s.Password);
    text += QLatin1String("TDS_Version=7.4;ClientCharset=UTF-8;");
    if (!s.Option("ApplicationName").isEmpty()) add("APP", s.Option("ApplicationName"));
    // The driver checks the server's certificate when its own configuration names a file to check it by.
    if (s.IsOn("Encrypt")) text += QLatin1String("Encryption=require;");
    return text;
}

namespace {

class TSQLServerSession final : public TQtSession {
public:
    explicit TSQLServerSession(const TSqlSettings& s) : TQtSession(svSQLServer, "QODBC") {
        Database().setDatabaseName(SQLServerConnectionText(s));
        Database().setConnectOptions(QStringLiteral("SQL_ATTR_LOGIN_TIMEOUT=15"));
        Open();
        RunText(QStringLiteral("SET DATEFORMAT ymd"));
        if (const int wait = s.Option("LockTimeout").toInt(); wait > 0)
            RunText(QStringLiteral("SET LOCK_TIMEOUT %1").arg(wait));
    }

protected:
    // Compared with Unicode values, keys of 8-bit characters would lose their index.
    QString Placeholder(TFieldType type) const override {
        return type == ftString ? QStringLiteral("CAST(? AS VARCHAR(8000))") : QStringLiteral("?");
    }

    QVariant ValueFor(const TCell& cell, TFieldType type) const override {
        if (IsNull(cell))
            return QVariant(QMetaType(KindOf(type) == ckBytes ? QMetaType::QByteArray : QMetaType::QString));
        if (type == ftBoolean) return CellForSql(cell, type);
        if (IsDateType(type)) return TDateTime::FromDouble(std::get<double>(cell)).ToQDateTime();
        return CellInVariant(cell, cell.index() == 1 ? ftLargeint : type);
    }

    std::vector<TSqlResultColumn> ColumnsOf(const TSqlText& sql, const QSqlQuery& query) override {
        std::vector<TSqlResultColumn> fields;
        const QSqlRecord record = query.record();
        const QString table = sql.OnlyTable();
        for (int c = 0; c < record.count(); ++c) {
            const QSqlField declared = record.field(c);
            TSqlResultColumn& field = fields.emplace_back();
            field.Column.Name = declared.name();
            field.Column.TypeText = TypeText(declared);
            field.Column.AutoIncrement = declared.isAutoValue();
            field.Origin = table.isEmpty() ? QString() : sql.ColumnBehind(declared.name());
            field.Declared = true; // the driver tells no origins, but sizes also for expressions
            if (!field.Origin.isEmpty()) field.Table = table;
            ReadSqlType(svSQLServer, field.Column);
        }
        return fields;
    }

private:
    static QString TypeText(const QSqlField& field) {
        struct TOdbcType {
            int Type;
            const char* Name;
            bool Sized;
        };
        constexpr TOdbcType types[] = {
            {1, "char", true},       {12, "varchar", true},   {-1, "text", false},   {-8, "nchar", true},
            {-9, "nvarchar", true},  {-10, "ntext", false},   {2, "numeric", true},  {3, "decimal", true},
            {4, "int", false},       {5, "smallint", false},  {-5, "bigint", false}, {-6, "tinyint", false},
            {6, "float", false},     {7, "real", false},      {8, "double", false},  {-7, "bit", false},
            {9, "date", false},      {91, "date", false},     {92, "time", false},   {93, "datetime", false},
            {-2, "varbinary", true}, {-3, "varbinary", true}, {-4, "image", false},  {-11, "nchar(36)", false},
        };
        for (const TOdbcType& type : types) {
            if (type.Type != field.typeID()) continue;
            if (!type.Sized) return QString::fromLatin1(type.Name);
            return QStringLiteral("%1(%2,%3)")
                .arg(QLatin1String(type.Name))
                .arg(field.length())
                .arg(std::max(field.precision(), 0));
        }
        return {};
    }
};

} // namespace

std::unique_ptr<TSqlSession> OpenSQLServer(const TSqlSettings& settings) {
    return std::make_unique<TSQLServerSession>(settings);
}
