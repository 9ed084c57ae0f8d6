// The statements that read the servers' catalogues.
#include "platform/sql/SqlCatalogue.h"

namespace {

// "{db}" is the database and "." on SQL Server, or nothing.
const char* const Questions[][8] = {
    // SQLite
    {
        "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\' ORDER BY name",
        "SELECT name FROM pragma_database_list",
        "SELECT name, NULL FROM pragma_database_list",
        "SELECT name FROM pragma_index_list(:name)",
        "",
        "SELECT c.name, c.type, c.\"notnull\" = 0, c.pk > 0 AND UPPER(c.type) = 'INTEGER' AND "
        "(SELECT COUNT(*) FROM pragma_table_info(:name) k WHERE k.pk > 0) = 1, c.dflt_value "
        "FROM pragma_table_info(:name) c ORDER BY c.cid",
        "SELECT '', 1, name FROM pragma_table_info(:name) WHERE pk > 0 UNION ALL SELECT * FROM (SELECT l.name, 0, "
        "i.name "
        "FROM pragma_index_list(:name) l, pragma_index_info(l.name) i WHERE l.\"unique\" = 1 AND l.partial = 0 "
        "ORDER BY l.name, i.seqno)",
        "",
    },
    // MySQL
    {
        "SELECT TABLE_NAME FROM information_schema.TABLES WHERE TABLE_SCHEMA = COALESCE(:schema, DATABASE()) "
        "AND TABLE_TYPE = 'BASE TABLE' ORDER BY TABLE_NAME",
        "SELECT SCHEMA_NAME FROM information_schema.SCHEMATA ORDER BY SCHEMA_NAME",
        "SELECT SCHEMA_NAME, NULL FROM information_schema.SCHEMATA ORDER BY SCHEMA_NAME",
        "SELECT DISTINCT INDEX_NAME FROM information_schema.STATISTICS WHERE TABLE_SCHEMA = COALESCE(:schema, "
        "DATABASE()) "
        "AND TABLE_NAME = :name ORDER BY INDEX_NAME",
        "SELECT ROUTINE_NAME FROM information_schema.ROUTINES WHERE ROUTINE_SCHEMA = COALESCE(:schema, DATABASE()) "
        "AND ROUTINE_TYPE = 'PROCEDURE' ORDER BY ROUTINE_NAME",
        "SELECT COLUMN_NAME, COLUMN_TYPE, IS_NULLABLE = 'YES', EXTRA LIKE '%auto_increment%', COLUMN_DEFAULT "
        "FROM information_schema.COLUMNS WHERE TABLE_SCHEMA = COALESCE(:schema, DATABASE()) AND TABLE_NAME = :name "
        "ORDER BY ORDINAL_POSITION",
        "SELECT INDEX_NAME, INDEX_NAME = 'PRIMARY', COLUMN_NAME FROM information_schema.STATISTICS "
        "WHERE TABLE_SCHEMA = COALESCE(:schema, DATABASE()) AND TABLE_NAME = :name AND NON_UNIQUE = 0 "
        "ORDER BY INDEX_NAME <> 'PRIMARY', INDEX_NAME, SEQ_IN_INDEX",
        "SELECT PARAMETER_NAME, PARAMETER_MODE, DTD_IDENTIFIER FROM information_schema.PARAMETERS "
        "WHERE SPECIFIC_SCHEMA = COALESCE(:schema, DATABASE()) AND SPECIFIC_NAME = :name AND ORDINAL_POSITION > 0 "
        "ORDER BY ORDINAL_POSITION",
    },
    // PostgreSQL. to_regclass reads a name as statements do: in lower case unless quoted, by the search path.
    {
        "SELECT c.relname FROM pg_class c JOIN pg_namespace n ON n.oid = c.relnamespace WHERE c.relkind IN ('r', 'p') "
        "AND CASE WHEN :schema IS NULL THEN n.nspname = ANY (current_schemas(false)) ELSE n.nspname = LOWER(:schema) "
        "END "
        "ORDER BY c.relname",
        "SELECT datname FROM pg_database WHERE NOT datistemplate ORDER BY datname",
        "SELECT current_database(), nspname FROM pg_namespace WHERE nspname NOT LIKE 'pg\\_%' "
        "AND nspname <> 'information_schema' ORDER BY nspname",
        "SELECT i.relname FROM pg_index x JOIN pg_class i ON i.oid = x.indexrelid "
        "WHERE x.indrelid = to_regclass(:name) ORDER BY i.relname",
        "SELECT DISTINCT p.proname FROM pg_proc p JOIN pg_namespace n ON n.oid = p.pronamespace WHERE CASE "
        "WHEN :schema IS NULL THEN n.nspname = ANY (current_schemas(false)) ELSE n.nspname = LOWER(:schema) END "
        "ORDER BY p.proname",
        "SELECT a.attname, format_type(a.atttypid, a.atttypmod), CASE WHEN a.attnotnull THEN 0 ELSE 1 END, CASE WHEN "
        "a.attidentity <> '' OR COALESCE(pg_get_expr(d.adbin, d.adrelid), '') LIKE 'nextval(%' THEN 1 ELSE 0 END, "
        "pg_get_expr(d.adbin, d.adrelid) FROM pg_attribute a LEFT JOIN pg_attrdef d ON d.adrelid = a.attrelid AND "
        "d.adnum = a.attnum WHERE a.attrelid = to_regclass(:name) AND a.attnum > 0 AND NOT a.attisdropped "
        "ORDER BY a.attnum",
        "SELECT i.relname, CASE WHEN x.indisprimary THEN 1 ELSE 0 END, a.attname FROM pg_index x "
        "JOIN pg_class i ON i.oid = x.indexrelid JOIN unnest(x.indkey) WITH ORDINALITY k(num, place) ON true "
        "JOIN pg_attribute a ON a.attrelid = x.indrelid AND a.attnum = k.num "
        "WHERE x.indrelid = to_regclass(:name) AND x.indisunique AND x.indpred IS NULL AND x.indexprs IS NULL "
        "ORDER BY x.indisprimary DESC, i.relname, k.place",
        "SELECT COALESCE(parameter_name, ''), parameter_mode, data_type FROM information_schema.parameters "
        "WHERE specific_name = (SELECT p.proname || '_' || p.oid FROM pg_proc p JOIN pg_namespace n "
        "ON n.oid = p.pronamespace WHERE p.proname = LOWER(:name) AND CASE WHEN :schema IS NULL THEN n.nspname = "
        "ANY (current_schemas(false)) ELSE n.nspname = LOWER(:schema) END LIMIT 1) ORDER BY ordinal_position",
    },
    // SQL Server
    {
        "SELECT t.name FROM {db}sys.tables t JOIN {db}sys.schemas s ON s.schema_id = t.schema_id "
        "WHERE t.is_ms_shipped = 0 AND (:schema IS NULL OR s.name = :schema) ORDER BY t.name",
        "SELECT name FROM sys.databases ORDER BY name",
        "SELECT DB_NAME(), name FROM {db}sys.schemas ORDER BY name",
        "SELECT name FROM {db}sys.indexes WHERE object_id = OBJECT_ID(:name) AND name IS NOT NULL ORDER BY name",
        "SELECT p.name FROM {db}sys.procedures p JOIN {db}sys.schemas s ON s.schema_id = p.schema_id "
        "WHERE :schema IS NULL OR s.name = :schema ORDER BY p.name",
        "SELECT c.name, t.name + CASE WHEN t.name IN ('varchar', 'char', 'varbinary', 'binary') THEN '(' + CASE "
        "c.max_length WHEN -1 THEN 'MAX' ELSE CAST(c.max_length AS VARCHAR(10)) END + ')' WHEN t.name IN ('nvarchar', "
        "'nchar') THEN '(' + CASE c.max_length WHEN -1 THEN 'MAX' ELSE CAST(c.max_length / 2 AS VARCHAR(10)) END + ')' "
        "WHEN t.name IN ('decimal', 'numeric') THEN '(' + CAST(c.precision AS VARCHAR(10)) + ',' + CAST(c.scale AS "
        "VARCHAR(10)) + ')' ELSE '' END, c.is_nullable, c.is_identity, d.definition FROM {db}sys.columns c "
        "JOIN {db}sys.types t ON t.user_type_id = c.user_type_id LEFT JOIN {db}sys.default_constraints d "
        "ON d.object_id = c.default_object_id WHERE c.object_id = OBJECT_ID(:name) ORDER BY c.column_id",
        "SELECT i.name, i.is_primary_key, c.name FROM {db}sys.indexes i JOIN {db}sys.index_columns k ON k.object_id = "
        "i.object_id AND k.index_id = i.index_id JOIN {db}sys.columns c ON c.object_id = i.object_id AND c.column_id = "
        "k.column_id WHERE i.object_id = OBJECT_ID(:name) AND i.is_unique = 1 AND i.has_filter = 0 AND "
        "k.is_included_column = 0 ORDER BY i.is_primary_key DESC, i.name, k.key_ordinal",
        "SELECT p.name, CASE WHEN p.is_output = 1 THEN 'INOUT' ELSE 'IN' END, t.name + CASE WHEN t.name IN ('varchar', "
        "'char') THEN '(' + CASE p.max_length WHEN -1 THEN 'MAX' ELSE CAST(p.max_length AS VARCHAR(10)) END + ')' WHEN "
        "t.name IN ('nvarchar', 'nchar') THEN '(' + CASE p.max_length WHEN -1 THEN 'MAX' ELSE CAST(p.max_length / 2 AS "
        "VARCHAR(10)) END + ')' ELSE '' END FROM {db}sys.parameters p JOIN {db}sys.types t ON t.user_type_id = "
        "p.user_type_id WHERE p.object_id = OBJECT_ID(:name) AND p.parameter_id > 0 ORDER BY p.parameter_id",
    },
};

} // namespace

// Picks the statement that answers a question about a server's tables, columns or keys, and
// handles the names that go with it. Questions holds one row of texts for each server and one
// column for each question, so the values of both enumerations have to follow the table.
// SplitSqlName takes a written name such as shop.dbo.orders apart: it reads character by
// character, drops the quotes and splits at dots outside them. CatalogueSql puts the database into
// the chosen text and has QuoteSqlName quote it. The functions share no state but the constant
// table.
TSqlName SplitSqlName(TSqlServerKind server, const QString& name) {
    QStringList parts;
    QChar quote;
    // One empty part is there from the start, so back() has something to add to and an empty name
    // gives one empty part.
    parts.push_back({});
    for (const QChar c : name) {
        // A dot parts the name only outside quotes: [my.db].dbo.orders has three parts. Two dots
        // in a row leave an empty part, so shop..orders has the database shop and an empty schema.
        if (quote.isNull() && c == u'.') {
            parts.push_back({});
        } else if (quote.isNull() && (c == u'"' || c == u'`' || c == u'[')) {
            // The three quoting styles are read whichever server is given. quote keeps the sign
            // that will close the part, which differs from the opening one for a bracket alone.
            quote = c == u'[' ? QChar(u']') : c;
        } else if (c == quote) {
            // The signs themselves are not kept, so dbo.[orders] and dbo.orders give the same
            // parts.
            quote = QChar();
        } else {
            // Within quotes the other quote signs are plain characters: "a[b" gives a[b. Blanks
            // are kept too.
            parts.back() += c;
        }
    }
    // Parts count from the end, as the leading ones may be left out: orders alone has neither
    // schema nor database. n is at least 1, so there is a last part even for an empty name.
    const qsizetype n = parts.size();
    TSqlName result{{}, n > 1 ? parts[n - 2] : QString(), parts[n - 1]};
    // Of four parts, as in srv.shop.dbo.orders, the first is not kept.
    if (n > 2) result.Database = parts[n - 3];
    // In MySQL a schema is a database, so shop.orders means orders in the database shop. The copy
    // has to come before the clearing.
    if (server == svMySQL) {
        result.Database = result.Schema;
        result.Schema.clear();
    }
    return result;
}

// The result still holds :name and :schema where the statement uses them, for the caller to bind.
// For a table's columns each server answers name, type, whether null is allowed, whether the
// server numbers it, and the default, in this order; a change to one of these four statements has
// to be made in the others.
QString CatalogueSql(TSqlServerKind server, TSqlQuestion question, const QString& database) {
    // Quoted for SQL Server whichever server is asked, since no other server's texts hold {db}.
    // The database shop turns {db}sys.tables into [shop].sys.tables; an empty one leaves
    // sys.tables, that of the current database.
    const QString in = database.isEmpty() ? QString() : QuoteSqlName(svSQLServer, database) + u'.';
    // OBJECT_ID(:name) gets no prefix, so a name from another database has to carry that database
    // itself.
    return QString::fromLatin1(Questions[server][question]).replace(u"{db}"_s, in);
}

// Takes one part, not a dotted name: dbo.orders would become [dbo.orders], a single name with a
// dot in it. Quoting also keeps the case, which PostgreSQL would otherwise turn to lower.
QString QuoteSqlName(TSqlServerKind server, const QString& name) {
    const QChar open = server == svMySQL ? u'`' : server == svSQLServer ? u'[' : u'"';
    const QChar close = server == svSQLServer ? QChar(u']') : open;
    // The closing sign is doubled inside the name, or it would end the name early: a]b becomes
    // [a]]b] on SQL Server. An opening bracket needs no doubling. The replacement works on a copy,
    // so the caller's name stays as it is.
    return open + QString(name).replace(close, QString(2, close)) + close;
}
