// One table of type words for all four servers.
#include "platform/sql/SqlColumn.h"

#include "platform/data/DatabaseError.h"

#include <algorithm>

// Turns the type text a server declares into a TFieldType with its size, by finding the start of
// the text in one ordered table of words and then correcting the result for the server at hand.
// ReadSqlType takes TypeText and AutoIncrement from the column, so both must be filled before the
// call, and overwrites DataType, Size and Precision. IsPaddedSqlType judges by the text alone,
// without that table. The functions share no changing state and can be called in any order.
TSqlServerKind SqlServerKind(const QString& providerName) {
    // The index becomes the enum value, so the names must keep the order of TSqlServerKind: index
    // 2, "PostgreSQL", gives svPostgreSQL. Case counts.
    const char* const names[] = {"SQLite", "MySQL", "PostgreSQL", "SQL Server"};
    for (int i = 0; i < 4; ++i) {
        if (providerName == QLatin1String(names[i])) return TSqlServerKind(i);
    }
    throw EDatabaseError(u"Unknown database server '%1'"_s.arg(providerName));
}

namespace {

// What ReadSqlType does with the numbers behind the word. The field type cannot tell: FLOAT and
// DECIMAL are both ftFloat, but only DECIMAL fills Size and Precision.
enum TWordUse : quint8 { wuText, wuMemo, wuWhole, wuReal, wuDecimal, wuDate, wuBytes, wuOther };
struct TTypeWord {
    const char* Word; // as a declared type begins
    TFieldType Type;
    TWordUse Use;
};

// The first word that fits counts.
constexpr TTypeWord TypeWords[] = {
    {"VARCHAR", ftWideString, wuText},
    {"NVARCHAR", ftWideString, wuText},
    {"CHARACTER", ftWideString, wuText}, // and CHARACTER VARYING
    {"CHAR", ftWideString, wuText},
    {"NCHAR", ftWideString, wuText},
    {"BPCHAR", ftWideString, wuText},
    {"TEXT", ftWideMemo, wuMemo},
    {"TINYTEXT", ftWideMemo, wuMemo},
    {"MEDIUMTEXT", ftWideMemo, wuMemo},
    {"LONGTEXT", ftWideMemo, wuMemo},
    {"NTEXT", ftWideMemo, wuMemo},
    {"CLOB", ftWideMemo, wuMemo},
    {"JSON", ftWideMemo, wuMemo},
    {"XML", ftWideMemo, wuMemo},
    {"SMALLINT", ftSmallint, wuWhole},
    {"INT2", ftSmallint, wuWhole},
    {"TINYINT", ftSmallint, wuWhole},
    {"YEAR", ftSmallint, wuWhole},
    {"BIGINT", ftLargeint, wuWhole},
    {"INT8", ftLargeint, wuWhole},
    {"OID", ftLargeint, wuWhole},
    {"INTERVAL", ftWideString, wuOther},
    {"INT", ftInteger, wuWhole}, // and INTEGER, INT4
    {"MEDIUMINT", ftInteger, wuWhole},
    {"FLOAT", ftFloat, wuReal},
    {"REAL", ftFloat, wuReal},
    {"DOUBLE", ftFloat, wuReal},
    {"MONEY", ftFloat, wuReal},
    {"SMALLMONEY", ftFloat, wuReal},
    {"DECIMAL", ftFloat, wuDecimal},
    {"NUMERIC", ftFloat, wuDecimal},
    {"DATETIME", ftDateTime, wuDate}, // and DATETIME2
    {"SMALLDATETIME", ftDateTime, wuDate},
    {"TIMESTAMP", ftDateTime, wuDate},
    {"DATE", ftDate, wuDate},
    {"TIME", ftTime, wuDate},
    {"BOOL", ftBoolean, wuOther}, // and BOOLEAN
    {"BIT", ftBoolean, wuOther},
    {"BLOB", ftBlob, wuBytes},
    {"TINYBLOB", ftBlob, wuBytes},
    {"MEDIUMBLOB", ftBlob, wuBytes},
    {"LONGBLOB", ftBlob, wuBytes},
    {"BYTEA", ftBlob, wuBytes},
    {"VARBINARY", ftBlob, wuBytes},
    {"BINARY", ftBlob, wuBytes},
    {"IMAGE", ftBlob, wuBytes},
};

// "(10,2)" after the type's name; -1 for what is not there, as in "(MAX)".
void ReadNumbers(QStringView text, int numbers[2]) {
    numbers[0] = numbers[1] = -1;
    const qsizetype from = text.indexOf(u'('), to = text.indexOf(u')', from);
    if (from < 0 || to < 0) return;
    int i = 0;
    for (QStringView part : text.mid(from + 1, to - from - 1).split(u',')) {
        bool good = false;
        const int n = part.trimmed().toInt(&good);
        // A part that is no number takes no place, and a third number is dropped.
        if (good && i < 2) numbers[i++] = n;
    }
}

} // namespace

void ReadSqlType(TSqlServerKind server, TSqlColumn& column) {
    const QStringView text = QStringView(column.TypeText).trimmed();
    int n[2];
    ReadNumbers(text, n);
    column.Size = column.Precision = 0;
    column.DataType = ftWideString; // what has no word of its own is read as text
    // Table order decides, so a longer word must stand before its own beginning: with INT ahead of
    // INTERVAL, an interval would be read as a whole number.
    const auto word = std::find_if(std::begin(TypeWords), std::end(TypeWords), [&](const TTypeWord& w) {
        return text.startsWith(QLatin1String(w.Word), Qt::CaseInsensitive);
    });
    if (word == std::end(TypeWords)) return;
    column.DataType = word->Type;
    // On SQL Server VARCHAR(20) becomes ftString and NVARCHAR(20) stays ftWideString. NUMERIC
    // begins with N too, but its type is touched by neither correction below.
    const bool eightBit = server == svSQLServer && !text.startsWith(u'N', Qt::CaseInsensitive);
    switch (word->Use) {
    case wuText:
        if (n[0] > 0)
            column.Size = n[0];
        else
            column.DataType = ftWideMemo; // no limit
        break;
    case wuMemo:
    case wuBytes: column.Size = std::max(n[0], 0); break;
    case wuWhole:
        // TINYINT(1) is how MySQL declares a BOOLEAN; TINYINT(4) stays ftSmallint. An unsigned
        // type moves to a wider one because its upper half would not fit: SMALLINT UNSIGNED
        // reaches 65535 and becomes ftInteger.
        if (server == svMySQL && n[0] == 1 && text.startsWith(u"TINYINT"_s, Qt::CaseInsensitive))
            column.DataType = ftBoolean;
        else if (text.contains(u"UNSIGNED"_s, Qt::CaseInsensitive))
            column.DataType = word->Type == ftSmallint ? ftInteger : ftLargeint;
        break;
    case wuDecimal:
        column.Size = std::max(n[0], 0);
        column.Precision = std::max(n[1], 0);
        break;
    default: break;
    }
    if (eightBit && column.DataType == ftWideString) column.DataType = ftString;
    // Must follow the switch, which turns VARCHAR(MAX) into ftWideMemo first; here it becomes
    // ftMemo.
    if (eightBit && column.DataType == ftWideMemo) column.DataType = ftMemo;
    if (column.AutoIncrement && KindOf(column.DataType) == ckWhole) column.DataType = ftAutoInc;
}

bool IsPaddedSqlType(TSqlServerKind server, const QString& typeText) {
    // SQLite does not pad, and MySQL by default strips the blanks when it reads a CHAR.
    if (server != svPostgreSQL && server != svSQLServer) return false;
    // The parenthesis keeps the varying types out: CHARACTER(20) fits, CHARACTER VARYING(20) does
    // not.
    for (const char* word : {"CHAR(", "CHARACTER(", "NCHAR(", "BPCHAR"}) {
        if (typeText.startsWith(QLatin1String(word), Qt::CaseInsensitive)) return true;
    }
    return false;
}
