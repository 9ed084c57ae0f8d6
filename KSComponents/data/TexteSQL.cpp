// Column types and DDL statements of the four servers.
#include "KSComponents/data/TexteSQL.h"

#include "platform/data/DatabaseError.h"
#include "platform/sql/SqlColumn.h"

#include <algorithm>

namespace {

// Translates field types into the column types of four servers and builds the statements that add,
// change and drop columns and indexes; nothing is executed here. TipCampSQL is the centre: the
// statement builders take their types from it, and TipuriSQLEgale compares its result with what a
// server reports. Names go into the statements unquoted, so the builders pass them through
// VerificaNumeSQL first, while default values go through IntreGhilimele. Where a change needs
// several statements they come back as a list that must be run in order.
const QString CRLF = u"\r\n"_s;

bool EsteText(TFieldType t) { return t == ftString || t == ftWideString || t == ftMemo || t == ftWideMemo; }

QString CuMarime(const char* tip, int n) { return u"%1(%2)"_s.arg(QLatin1String(tip)).arg(n); }

// The smallest of MySQL's three kinds that holds n.
QString DupaMarime(int n, const char* mic, const char* mediu, const char* mare) {
    // A size of 0 or less means that no limit is known, so the largest kind is taken. A text of
    // 70000 gets MEDIUMTEXT.
    return QString::fromLatin1(n <= 0 ? mare : n <= 65535 ? mic : n <= 16777215 ? mediu : mare);
}

QString TipTextSQL(TSqlServerKind server, TFieldType t, bool varChar, int n) {
    const bool memo = t == ftMemo || t == ftWideMemo;
    switch (server) {
    case svMySQL: {
        // 255 still gives VARCHAR(255) or CHAR(255), while 256 gives TEXT. A memo is never short,
        // whatever its size.
        const bool scurt = !memo && n > 0 && n < 256;
        const QString tip =
            scurt ? CuMarime(varChar ? "VARCHAR" : "CHAR", n) : DupaMarime(n, "TEXT", "MEDIUMTEXT", "LONGTEXT");
        // The short ones do without emoji: a row holds some 8 kB of them, and each post has three.
        return tip + (scurt && n <= 20 ? u" CHARACTER SET utf8"_s : u" CHARACTER SET utf8mb4"_s);
    }
    case svSQLServer: {
        const bool wide = t == ftWideString || t == ftWideMemo;
        const char* tip = wide ? "NVARCHAR" : "VARCHAR";
        // A wide text of 5000 exceeds 4000 and becomes NVARCHAR(MAX); the same size in 8-bit
        // characters stays VARCHAR(5000).
        return n > 0 && n <= (wide ? 4000 : 8000) ? CuMarime(tip, n) : QLatin1String(tip) + u"(MAX)"_s;
    }
    default: return !memo && n > 0 && n <= 5000 ? CuMarime("VARCHAR", n) : u"TEXT"_s;
    }
}

// The kinds without a size, by server: SQLite, MySQL, PostgreSQL, SQL Server.
struct TTipSimplu {
    TFieldType Tip;
    // TipCampSQL uses the server kind as the index, so this order must match the values of
    // TSqlServerKind.
    const char* Texte[4];
};
constexpr TTipSimplu TipuriSimple[] = {
    {ftSmallint, {"SMALLINT", "SMALLINT", "SMALLINT", "SMALLINT"}},
    {ftByte, {"SMALLINT", "SMALLINT", "SMALLINT", "SMALLINT"}},
    {ftInteger, {"INTEGER", "INTEGER", "INTEGER", "INTEGER"}},
    {ftLargeint, {"INTEGER", "BIGINT", "BIGINT", "BIGINT"}},
    {ftBoolean, {"VARCHAR(1)", "VARCHAR(1)", "VARCHAR(1)", "VARCHAR(1)"}},
    {ftDate, {"DATE", "DATE", "DATE", "DATE"}},
    {ftDateTime, {"DATETIME", "DATETIME", "TIMESTAMP WITH TIME ZONE", "DATETIME"}},
    {ftAutoInc, {"INTEGER PRIMARY KEY AUTOINCREMENT", "BIGINT AUTO_INCREMENT", "BIGSERIAL", "BIGINT IDENTITY"}},
};

// Turns the error for an unknown server name into an empty result, which TipCampSQL answers with
// an empty text.
std::optional<TSqlServerKind> Server(const QString& tip) {
    try {
        return SqlServerKind(tip);
    } catch (const EDatabaseError&) {
        return {};
    }
}

// Doubling the quotes keeps the value one literal: a'b becomes 'a''b'.
QString IntreGhilimele(QString text) { return u'\'' + text.replace(u'\'', u"''"_s) + u'\''; }

// " NOT NULL DEFAULT 'x'" of a column that is added.
QString Cerinte(TSqlServerKind server, const TCampDeAdaugatSQL& camp, const QString& tipCamp) {
    QString text;
    if (camp.NotNULL) text += u" NOT NULL"_s;
    // Rows that are there need a value; MySQL gives them one by itself, and has no defaults for its TEXT types.
    const bool mysql = server == svMySQL;
    // A NOT NULL integer without a default of its own becomes "NOT NULL DEFAULT '0'" on
    // PostgreSQL, but plain "NOT NULL" on MySQL.
    const bool cuDefault = mysql ? camp.swDefault && !tipCamp.contains(u"TEXT"_s) : camp.swDefault || camp.NotNULL;
    // An automatic number gets its values from the server, so a default would contradict it.
    if (!cuDefault || camp.FieldT == ftAutoInc) return text;
    QString valoare = camp.DefaultValue;
    // An empty text is no valid number or date, so these kinds get a neutral value. Texts and
    // booleans keep the empty one.
    if (valoare.isEmpty() && !EsteText(camp.FieldT) && camp.FieldT != ftBoolean)
        valoare = IsDateType(camp.FieldT) ? u"1900-01-01"_s : u"0"_s;
    return text + u" DEFAULT "_s + IntreGhilimele(valoare);
}

} // namespace

TCampDeAdaugatSQL CampDeAdaugatSQL(const QString& nume, TFieldType t, bool varChar, int size, bool notNull,
                                   bool cuDefault, const QString& valoare) {
    return {nume, t, varChar, size, notNull, cuDefault, valoare};
}

QString TipCampSQL(const QString& tip, TFieldType t, bool varChar, int n, int zecimale) {
    const auto server = Server(tip);
    if (!server) return {};
    if (EsteText(t)) return TipTextSQL(*server, t, varChar, n);
    if (t == ftFloat || t == ftBCD) {
        const bool lite = *server == svSQLite, postgres = *server == svPostgreSQL;
        // A size above 2 asks for a fixed number of digits: 10 with zecimale 2 gives
        // DECIMAL(10,2). Smaller sizes give a floating type.
        if (n > 2) return u"%1(%2,%3)"_s.arg(lite || postgres ? "NUMERIC" : "DECIMAL").arg(n).arg(zecimale);
        return QString::fromLatin1(lite ? "REAL" : postgres ? "DOUBLE PRECISION" : "FLOAT");
    }
    if (t == ftBlob || t == ftVarBytes) {
        if (*server == svMySQL) return DupaMarime(n, "BLOB", "MEDIUMBLOB", "LONGBLOB");
        return QString::fromLatin1(*server == svSQLServer    ? "VARBINARY(MAX)"
                                   : *server == svPostgreSQL ? "BYTEA"
                                                             : "BLOB");
    }
    for (const TTipSimplu& simplu : TipuriSimple) {
        if (simplu.Tip == t) return QString::fromLatin1(simplu.Texte[*server]);
    }
    // A field type without a translation gives a text that is no type on any of the servers, so
    // the statement fails instead of making a wrong column.
    return u"???"_s;
}

namespace {
// One spelling for all: "character varying(20)" and "VARCHAR (20) CHARACTER SET utf8" are the same.
QString Normalizat(QString tip) {
    tip = tip.toUpper();
    // The character set is cut before the names are replaced, so it takes no part in the
    // comparison.
    if (const qsizetype set = tip.indexOf(u" CHARACTER SET"_s); set >= 0) tip.truncate(set);
    const struct {
        const char* De;
        const char* In;
    } nume[] = {{"CHARACTER VARYING", "VARCHAR"},
                {"CHARACTER(", "CHAR("},
                {"NUMERIC", "DECIMAL"},
                {"DOUBLE PRECISION", "DOUBLE"},
                {"BIGINT AUTO_INCREMENT", "BIGINT"},
                {"BIGINT IDENTITY", "BIGINT"},
                {"BIGSERIAL", "BIGINT"},
                {"INTEGER PRIMARY KEY AUTOINCREMENT", "INTEGER"}};
    // This must come before the blanks are removed, because several of the names contain one. The
    // automatic kinds are reduced to their number type.
    for (const auto& n : nume) tip.replace(QLatin1String(n.De), QLatin1String(n.In));
    tip.remove(u' ');
    // MySQL writes how wide whole numbers are shown.
    const qsizetype paranteza = tip.indexOf(u'(');
    // The width is dropped for whole numbers only: "INT(11)" becomes INTEGER and "BIGINT(20)"
    // BIGINT, while VARCHAR(20) and VARCHAR(30) stay different.
    const QString cuvant = paranteza < 0 ? tip : tip.left(paranteza);
    if (cuvant == u"INT" || cuvant == u"INTEGER") return u"INTEGER"_s;
    return cuvant == u"SMALLINT" || cuvant == u"BIGINT" ? cuvant : tip;
}
} // namespace

bool TipuriSQLEgale(const QString& tipCamp, const QString& declarat) {
    return Normalizat(tipCamp) == Normalizat(declarat);
}

void VerificaNumeSQL(const QString& nume) {
    // Letters, digits, underscore and dot are allowed; the dot admits names with a schema or
    // database in front. Blanks, quotes and semicolons would change the statement and are refused.
    const bool bun = !nume.isEmpty() && std::all_of(nume.begin(), nume.end(), [](QChar c) {
        return c.isLetterOrNumber() || c == u'_' || c == u'.';
    });
    if (!bun) throw EDatabaseError(u"'%1' is not a name of a table or column"_s.arg(nume));
}

// Stricter than VerificaNumeSQL: no dot and no leading digit. It answers with false instead of
// raising an error.
bool EsteNumeDeColoana(const QString& nume) {
    return !nume.isEmpty() && !nume[0].isDigit() &&
           std::all_of(nume.begin(), nume.end(), [](QChar c) { return c.isLetterOrNumber() || c == u'_'; });
}

// "Arhiva.dbo.Comenzi" gives "Comenzi"; a name without a dot comes back whole.
QString NumeTabelFaraPrefix(const QString& tabel) { return tabel.section(u'.', -1); }

QString NumeIndexSQL(const QString& tip, const QString& tabel, const QString& nume) {
    // An index name in MySQL belongs to its table. In SQLite and PostgreSQL it is shared by a
    // whole database or schema, so the table name keeps equal names apart.
    return tip == u"MySQL" ? nume : NumeTabelFaraPrefix(tabel) + u'_' + nume;
}

QStringList TexteAdaugaCampuriSQL(const QString& tip, const QString& tabel,
                                  const std::vector<TCampDeAdaugatSQL>& campuri, int zecimale) {
    // Unlike TipCampSQL this raises an error for an unknown server.
    const TSqlServerKind server = SqlServerKind(tip);
    VerificaNumeSQL(tabel);
    const QString inceput = u"ALTER TABLE "_s + tabel + CRLF;
    QStringList adaugari;
    for (const TCampDeAdaugatSQL& camp : campuri) {
        VerificaNumeSQL(camp.FieldN);
        const QString tipCamp = TipCampSQL(tip, camp.FieldT, camp.VarChar, camp.FieldS, zecimale);
        QString text = u"ADD "_s + camp.FieldN + u' ' + tipCamp + Cerinte(server, camp, tipCamp);
        // MySQL refuses an AUTO_INCREMENT column that is no key, so the key has to come in the
        // same statement.
        if (server == svMySQL && camp.FieldT == ftAutoInc) text += u", ADD KEY %1 (%1)"_s.arg(camp.FieldN);
        adaugari.push_back(text);
    }
    // These two accept several ADD parts in one ALTER TABLE; the others get a complete statement
    // for each column.
    if (server == svMySQL || server == svPostgreSQL) return {inceput + adaugari.join(u',' + CRLF)};
    for (QString& text : adaugari) text.prepend(inceput);
    return adaugari;
}

QStringList TexteModificaCampSQL(const QString& tip, const QString& tabel, const TCampDeAdaugatSQL& camp,
                                 int zecimale) {
    VerificaNumeSQL(tabel);
    VerificaNumeSQL(camp.FieldN);
    const QString tipCamp = TipCampSQL(tip, camp.FieldT, camp.VarChar, camp.FieldS, zecimale);
    const QString tabelSiNume = u"ALTER TABLE "_s + tabel;
    const QString implicit = IntreGhilimele(camp.DefaultValue), notNull = camp.NotNULL ? u" NOT NULL"_s : QString();
    switch (SqlServerKind(tip)) {
    case svMySQL:
        // MODIFY describes the column anew, so a NOT NULL or default that is not repeated here is
        // lost.
        return {tabelSiNume + u" MODIFY "_s + camp.FieldN + u' ' + tipCamp + notNull +
                (camp.swDefault ? u" DEFAULT "_s + implicit : QString())};
    case svSQLServer: {
        // The change of type must stay first, because ModifyFieldOnlyToSQL treats errors of the
        // later texts as harmless.
        QStringList texte = {tabelSiNume + u" ALTER COLUMN "_s + camp.FieldN + u' ' + tipCamp + notNull};
        // ALTER COLUMN cannot carry a default, so a constraint named after the column does: Pret
        // gets Pret_def.
        if (camp.swDefault)
            texte.push_back(tabelSiNume + u" ADD CONSTRAINT %1_def DEFAULT %2 FOR %1"_s.arg(camp.FieldN, implicit));
        return texte;
    }
    case svPostgreSQL: {
        const QString coloana = tabelSiNume + u" ALTER COLUMN "_s + camp.FieldN;
        // What is not wanted is dropped explicitly, since a change of type alone keeps the old NOT
        // NULL and default.
        return {coloana + u" TYPE "_s + tipCamp, coloana + (camp.NotNULL ? u" SET NOT NULL"_s : u" DROP NOT NULL"_s),
                coloana + (camp.swDefault ? u" SET DEFAULT "_s + implicit : u" DROP DEFAULT"_s)};
    }
    // SQLite has no statement that changes a column's type; RefaTabelSQLite rebuilds the table
    // instead.
    case svSQLite: break;
    }
    throw EDatabaseError(u"ModifyFieldOnlyToSQL for SQLite table \"%1\""_s.arg(tabel));
}

QString TextStergeCampSQL(const QString& tip, const QString& tabel, const QString& coloana) {
    VerificaNumeSQL(tabel);
    VerificaNumeSQL(coloana);
    const TSqlServerKind server = SqlServerKind(tip);
    const bool scurt = server == svMySQL || server == svPostgreSQL;
    const QString sterge = u"ALTER TABLE "_s + tabel + (scurt ? u" DROP "_s : u" DROP COLUMN "_s) + coloana;
    if (server != svSQLServer) return sterge;
    // The default constraint of a column keeps it from being dropped; its name is the server's choice.
    const QString baza = tabel.count(u'.') > 1 ? tabel.section(u'.', 0, -3) + u'.' : QString();
    // The system views are read in the table's own database: "Arhiva.dbo.Comenzi" puts "Arhiva."
    // before sys, "dbo.Comenzi" puts nothing. EXEC is needed because the constraint name is in a
    // variable, and all parts must go in one batch, where @n lives.
    return u"DECLARE @n NVARCHAR(200); SELECT @n=d.name FROM %1sys.default_constraints d JOIN %1sys.columns c "
           "ON c.default_object_id=d.object_id WHERE c.object_id=OBJECT_ID('%2') AND c.name='%3'; "
           "IF @n IS NOT NULL EXEC('ALTER TABLE %2 DROP CONSTRAINT [' + @n + ']'); "_s.arg(baza, tabel, coloana) +
           sterge;
}

QString TextCreazaIndexSQL(const QString& tip, const QString& tabel, const QString& nume, const QString& coloane,
                           bool unic, bool ignoraDubluri) {
    VerificaNumeSQL(tabel);
    VerificaNumeSQL(nume);
    // The list is separated by commas, and blanks around a name are allowed. An addition such as
    // DESC or a key length is refused.
    for (const QString& coloana : coloane.split(u',')) VerificaNumeSQL(coloana.trimmed());
    if (tip == u"MySQL") {
        // IGNORE lets MySQL drop rows that repeat a unique key; the other servers take no notice
        // of ignoraDubluri.
        return (ignoraDubluri ? u"ALTER IGNORE TABLE "_s : u"ALTER TABLE "_s) + tabel +
               (unic ? u" ADD UNIQUE KEY "_s : u" ADD KEY "_s) + nume + u" ("_s + coloane + u") ;"_s;
    }
    return (unic ? u"CREATE UNIQUE INDEX "_s : u"CREATE INDEX "_s) + NumeIndexSQL(tip, tabel, nume) + u" ON "_s +
           tabel + u" ("_s + coloane + u");"_s;
}

QString TextStergeIndexSQL(const QString& tip, const QString& tabel, const QString& nume) {
    VerificaNumeSQL(tabel);
    VerificaNumeSQL(nume);
    const TSqlServerKind server = SqlServerKind(tip);
    QString index = NumeIndexSQL(tip, tabel, nume);
    // PostgreSQL looks for it in the search path otherwise.
    if (server == svPostgreSQL && tabel.contains(u'.')) index.prepend(tabel.section(u'.', 0, -2) + u'.');
    // These two look an index up within its table; the others find it by its own name.
    const bool cuTabel = server == svMySQL || server == svSQLServer;
    return u"DROP INDEX "_s + index + (cuTabel ? u" ON "_s + tabel : QString());
}
