// SQL Server, through Qt SQL and ODBC with FreeTDS's driver.
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlSession.h"
#include "platform/sql/SqlText.h"

#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlField>
#include <QSqlQuery>
#include <QSqlRecord>
#include <atomic>

// Opens a SQL Server session over ODBC and runs statements on it. The constructor opens the
// connection with the text built here, then sets the date order and, if asked, the lock timeout.
// Run walks the statement once, choosing a placeholder and a variant for each value so that both
// keep one order, and hands the rows to the reader with the columns that ColumnsOf describes.
// FInTransaction is the session's own record of an open transaction, which Begin, Commit, Rollback
// and Fail keep up.
QString SQLServerConnectionText(const TSqlSettings& s) {
    // A value between braces may hold anything; "}" is doubled.
    QString text;
    const auto add = [&text](const char* name, QString value) {
        // The value is a copy, so the doubling leaves the settings alone: a database named a}b
        // becomes DATABASE={a}}b};.
        text += QLatin1String(name) + u"={"_s + value.replace(u'}', u"}}"_s) + u"};"_s;
    };
    add("DRIVER", u"FreeTDS"_s);
    add("SERVER", s.Server);
    text += u"PORT=%1;"_s.arg(s.Port > 0 ? s.Port : 1433);
    add("DATABASE", s.Database);
    add("UID", s.UserName);
    add("PWD", s.Password);
    text += u"TDS_Version=7.4;ClientCharset=UTF-8;"_s;
    if (!s.Option("ApplicationName").isEmpty()) add("APP", s.Option("ApplicationName"));
    // The driver checks the server's certificate when its own configuration names a file to check it by.
    if (s.IsOn("Encrypt")) text += u"Encryption=require;"_s;
    return text;
}

// Compared with a Unicode value, a key of 8-bit characters loses its index and the whole table is read. Texts of ASCII
// alone are the same in both kinds of columns; a longer one than VARCHAR(8000) would be cut.
QString SQLServerPlaceholder(const TCell& cell, TFieldType type) {
    constexpr qsizetype MaximVarChar = 8000;
    const QString* text = std::get_if<QString>(&cell);
    // A null or a cell of another kind has no text and counts as not ASCII; an empty text does
    // count as ASCII.
    const bool ascii = text && std::all_of(text->begin(), text->end(), [](QChar c) { return c.unicode() < 128; });
    const bool narrow = type == ftString || (type == ftWideString && ascii);
    // An ASCII text of 8000 characters is cast; one of 8001 goes as a plain "?" and keeps its full
    // length. A null of type ftString is cast as well, a null of type ftWideString is not.
    return narrow && (!text || text->size() <= MaximVarChar) ? u"CAST(? AS VARCHAR(8000))"_s : u"?"_s;
}

namespace {

class TSQLServerSession final : public TSqlSession {
public:
    explicit TSQLServerSession(const TSqlSettings& s) : TSqlSession(svSQLServer) {
        static std::atomic<int> number = 0; // Qt knows connections by name
        FName = u"SQL Server %1"_s.arg(++number);
        FDatabase = QSqlDatabase::addDatabase(u"QODBC"_s, FName);
        FDatabase.setDatabaseName(SQLServerConnectionText(s));
        FDatabase.setConnectOptions(u"SQL_ATTR_LOGIN_TIMEOUT=15"_s);
        if (!FDatabase.open()) {
            const QSqlError error = FDatabase.lastError();
            // The error is read before the connection goes, and Release is called by hand because
            // a constructor that throws gets no destructor call.
            Release();
            Fail(error);
        }
        // Lets the server read a text such as 2024-03-05 as year, month, day, whatever the
        // language of the login.
        RunText(u"SET DATEFORMAT ymd"_s);
        // In milliseconds. An empty option or one that is no number gives 0 and leaves the
        // server's own setting.
        if (const int wait = s.Option("LockTimeout").toInt(); wait > 0) RunText(u"SET LOCK_TIMEOUT %1"_s.arg(wait));
    }
    ~TSQLServerSession() override { Release(); }

    qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) override {
        QSqlQuery query(FDatabase);
        query.setForwardOnly(true);
        QVariantList bound;
        QString text;
        sql.Walk(
            values.Rows, [&](QStringView part) { text += part; },
            [&](int param, int row) {
                const TFieldType type = values.Type(param);
                text += SQLServerPlaceholder(values.Cell(param, row), type);
                bound.push_back(ValueFor(values.Cell(param, row), type));
            });
        // Without values the text runs at once; otherwise it is just prepared here and runs after
        // the values are added in the order of their placeholders.
        bool good = bound.isEmpty() ? query.exec(text) : query.prepare(text);
        if (good && !bound.isEmpty()) {
            for (const QVariant& value : bound) query.addBindValue(value);
            good = query.exec();
        }
        if (!good) Fail(query.lastError());
        if (reader && query.isSelect()) {
            const std::vector<TSqlResultColumn> fields = ColumnsOf(sql, query);
            reader->Begin(svSQLServer, fields);
            while (query.next()) {
                const TRow row = reader->Append();
                for (int c = 0; c < int(fields.size()); ++c) reader->ReadVariant(c, row, query.value(c));
            }
            // next() also answers false when fetching fails, so a result cut short is told from a
            // complete one here.
            if (query.lastError().isValid()) Fail(query.lastError());
        }
        return query.numRowsAffected();
    }

    bool InTransaction() const override { return FInTransaction; }
    void Begin() override {
        Check(FDatabase.transaction());
        // Set after the driver has agreed, so a failed start leaves the flag as it was.
        FInTransaction = true;
    }
    void Commit() override {
        Check(FDatabase.commit());
        FInTransaction = false;
    }
    void Rollback() override {
        // Cleared before the call: a rollback that fails still counts as the end of the
        // transaction.
        FInTransaction = false;
        Check(FDatabase.rollback());
    }

private:
    void Release() {
        // Serves the destructor and a failed opening. The member gives up its handle before the
        // name is removed, as Qt wants no user of the connection left by then.
        FDatabase.close();
        FDatabase = QSqlDatabase();
        QSqlDatabase::removeDatabase(FName);
    }

    void Check(bool good) {
        if (!good) Fail(FDatabase.lastError());
    }

    [[noreturn]] void Fail(const QSqlError& error) {
        const QString code = error.nativeErrorCode(), message = error.databaseText();
        TSqlErrorKind kind = skOther;
        // The numbers may be separated by semicolons or blanks: "1205;3621" is tried as 1205, then
        // 3621, until one has a known kind.
        for (const QString& part : QString(code).replace(u';', u' ').split(u' ', Qt::SkipEmptyParts)) {
            kind = SqlErrorKind(svSQLServer, part, message);
            if (part == u"1205") FInTransaction = false; // the victim of a deadlock is rolled back
            if (kind != skOther) break;
        }
        throw ESqlError(kind, code, message.isEmpty() ? error.driverText() : message);
    }

    static QVariant ValueFor(const TCell& cell, TFieldType type) {
        // A null needs a type too: the server does not turn a character value into varbinary by
        // itself.
        if (IsNull(cell))
            return QVariant(QMetaType(KindOf(type) == ckBytes ? QMetaType::QByteArray : QMetaType::QString));
        if (type == ftBoolean) return CellForSql(cell, type);
        if (IsDateType(type)) return TDateTime::FromDouble(std::get<double>(cell)).ToQDateTime();
        // A cell at index 1 holds a whole number and goes as ftLargeint, whatever type was
        // declared for it.
        return CellInVariant(cell, cell.index() == 1 ? ftLargeint : type);
    }

    static std::vector<TSqlResultColumn> ColumnsOf(const TSqlText& sql, const QSqlQuery& query) {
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
            // Sized types carry both numbers: a decimal of length 10 and precision 2 gives
            // "decimal(10,2)", a varchar of 50 without a precision gives "varchar(50,0)", as a
            // negative one becomes 0.
            return u"%1(%2,%3)"_s.arg(QLatin1String(type.Name)).arg(field.length()).arg(std::max(field.precision(), 0));
        }
        return {};
    }

    QString FName;
    QSqlDatabase FDatabase;
    bool FInTransaction = false;
};

} // namespace

std::unique_ptr<TSqlSession> OpenSQLServer(const TSqlSettings& settings) {
    return std::make_unique<TSQLServerSession>(settings);
}
