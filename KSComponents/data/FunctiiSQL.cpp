// Runs the statements of TexteSQL.h, and forgives what several programs do to one schema at the same time.
#include "KSComponents/data/FunctiiSQL.h"

#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"
#include "platform/data/DataSet.h"
#include "platform/sql/SqlCatalogue.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlParams.h"
#include "platform/sql/SqlQuery.h"

#include <QSet>
#include <algorithm>

namespace {

// Changes the tables of a live database on MySQL, SQL Server, PostgreSQL and SQLite, and answers
// what already exists there. Column and index changes take their SQL from TexteSQL and go through
// Executa, or straight through AllOrNothing when several statements belong together. The open
// dataset sonda tells which columns exist; the duplicate-column error covers what was added after
// it was opened. A rebuild on SQLite calls a creator twice, for the columns and then for the
// indexes, and CreatorSQLite carries the index statements from the first call to the second. The
// last functions fill query parameters by name.
const QString CRLF = u"\r\n"_s;

// After an error PostgreSQL refuses everything until the transaction is rolled back, at least to a savepoint.
void Executa(TSqlConnection& con, const QString& sql, const QVariantList& perechi = {}) {
    // The error still has to reach the caller, because IncearcaAdaugare and ModifyFieldOnlyToSQL
    // decide by its kind. The list perechi holds names and values in turn, such as "1" and then
    // the value for the placeholder :1.
    if (con.InTransaction() && con.Kind() == svPostgreSQL)
        con.AllOrNothing([&] { con.Execute(sql, perechi); });
    else
        con.Execute(sql, perechi);
}

// Questions about what exists are asked after long pauses; one reconnect and a second attempt.
template <class TIntrebare>
auto CuReluare(TSqlConnection& con, const TIntrebare& intrebare) {
    try {
        return intrebare();
    } catch (const EDatabaseError& e) {
        // A reconnect would lose the open transaction and what it had done so far, so here the
        // error goes straight to the caller.
        if (con.InTransaction()) throw;
        TNVLog::ScrieInLog(e.Message());
        // The question may run twice, so it must do nothing but read. A failure of the reconnect
        // or of the second attempt is not caught.
        con.SetConnected(false);
        con.SetConnected(true);
        return intrebare();
    }
}

// False when another program has added one of the columns.
bool IncearcaAdaugare(TSqlConnection& con, const QString& tabel, const std::vector<TCampDeAdaugatSQL>& campuri,
                      int zecimale) {
    try {
        // MySQL and PostgreSQL get one statement for all columns, the other two get one per
        // column. With A, B, C wanted and B present, SQL Server and SQLite therefore have A added
        // and C still missing when the error comes, while the first two have added nothing.
        for (const QString& sql : TexteAdaugaCampuriSQL(con.ProviderName(), tabel, campuri, zecimale))
            Executa(con, sql);
    } catch (const ESqlError& e) {
        // Other errors are real failures and pass on; a duplicate merely tells the caller to try
        // the columns singly.
        if (e.Kind() != skDuplicateColumn) throw;
        return false;
    }
    for (const TCampDeAdaugatSQL& camp : campuri) {
        // MySQL gets its key inside the ALTER TABLE, and the SQLite type already says PRIMARY KEY.
        // The other two get a plain index named after the column.
        if (camp.FieldT == ftAutoInc && con.Kind() != svMySQL && con.Kind() != svSQLite)
            CreazaIndexSQL(con, tabel, camp.FieldN, camp.FieldN, false);
    }
    return true;
}

} // namespace

// ---- Columns ---------------------------------------------------------------------------------------------------------

QStringList NumeDeColoane(const QString& lista) {
    QStringList nume;
    // The replacement works on a copy, since it changes the string in place. Empty parts fall out:
    // "A, B;;C" gives A, B and C.
    for (const QString& parte : QString(lista).replace(u',', u';').split(u';')) {
        if (!parte.trimmed().isEmpty()) nume.push_back(parte.trimmed());
    }
    return nume;
}

bool AdaugaCampSQL(TDataSet& sonda, TSqlConnection& con, const QString& tabel, const TCampDeAdaugatSQL& camp,
                   std::optional<QVariant> umple, int zecimale) {
    const QStringList nume = NumeDeColoane(camp.FieldN);
    // The empty list is tested first, because first() needs an element. Further names are not
    // looked up here; if one of them exists, the duplicate error below deals with it.
    if (nume.isEmpty() || sonda.FindField(nume.first())) return false;
    std::vector<TCampDeAdaugatSQL> campuri;
    for (const QString& n : nume) {
        // The copies differ in name alone, so type, size and default are shared by all the names.
        campuri.push_back(camp);
        campuri.back().FieldN = n;
    }
    // One column that is there already makes the whole statement fail: then each is added by a statement of its own.
    if (!IncearcaAdaugare(con, tabel, campuri, zecimale) && campuri.size() > 1) {
        // The result is ignored on purpose: false means that the column is there, which is what
        // was wanted. This also covers columns that the failed first attempt had already added.
        for (const TCampDeAdaugatSQL& unul : campuri) IncearcaAdaugare(con, tabel, {unul}, zecimale);
    }
    if (!umple) return true;
    QStringList valori;
    // All columns share the one placeholder: "A;B" becomes "A=:1, B=:1", and a single pair
    // supplies the value.
    for (const QString& n : nume) valori.push_back(n + u"=:1"_s);
    // There is no WHERE, so existing rows are overwritten in these columns, also when another
    // program had just added and filled them.
    Executa(con, u"UPDATE "_s + tabel + CRLF + u"SET "_s + valori.join(u", "_s), {u"1"_s, *umple});
    return true;
}

bool AdaugaCampuriLipsaSQL(TDataSet& sonda, TSqlConnection& con, const std::vector<TCampDeAdaugatSQL>& campuri,
                           const QString& tabel) {
    std::vector<TCampDeAdaugatSQL> lipsa;
    std::copy_if(campuri.begin(), campuri.end(), std::back_inserter(lipsa),
                 [&](const TCampDeAdaugatSQL& camp) { return !sonda.FindField(camp.FieldN); });
    // Without this an empty list would give MySQL and PostgreSQL a bare ALTER TABLE with nothing
    // to add.
    if (lipsa.empty()) return false;
    try {
        // False, a duplicate, leads to the single attempts below just as an error does.
        if (IncearcaAdaugare(con, tabel, lipsa, 2)) return true;
    } catch (const ESqlError& e) {
        // On a lost connection the single attempts would fail as well, so the caller hears of it
        // at once.
        if (e.Kind() == skConnectionLost) throw;
    }
    bool adaugat = false;
    for (const TCampDeAdaugatSQL& camp : lipsa) {
        try {
            // The call stands left of the || so that it runs even after an earlier success. The
            // probe has not been reopened and still lacks the columns just added; for those the
            // duplicate is forgiven and the result is true.
            adaugat = AdaugaCampSQL(sonda, con, tabel, camp) || adaugat;
        } catch (const ESqlError& e) {
            // Other errors cost just this one column: they are logged and the loop goes on with
            // the next.
            if (e.Kind() == skConnectionLost) throw;
            TNVLog::ScrieInLog(tabel + u'.' + camp.FieldN + u": "_s + e.Message());
        }
    }
    return adaugat;
}

namespace {

// Whether a column may stay as it is.
bool CampPotrivit(const TSqlColumn& coloana, const QString& tip, const TCampDeAdaugatSQL& camp, int zecimale) {
    // For an automatic number the property decides, whatever the type is called or however wide it
    // is.
    if (camp.FieldT == ftAutoInc) return coloana.AutoIncrement;
    // Equal type texts settle it before sizes are compared, which spares differences of spelling
    // such as "character varying(20)" against "VARCHAR(20)".
    if (TipuriSQLEgale(TipCampSQL(tip, camp.FieldT, camp.VarChar, camp.FieldS, zecimale), coloana.TypeText))
        return true;
    const TFieldType cerut = camp.FieldT, prezent = coloana.DataType;
    // A known size that differs asks for a change in either direction: 30 wanted and 20 present,
    // or 20 wanted and 30 present. A size of 0 or less in the column says nothing, and booleans
    // are judged by the last line.
    if (camp.FieldS != coloana.Size && cerut != ftBoolean && prezent != ftBoolean && coloana.Size > 0) return false;
    // A blob column is left alone whatever type is wanted, provided the size test above let it
    // through.
    if (cerut == prezent || prezent == ftBlob) return true;
    const auto unul = [](TFieldType t, TFieldType a, TFieldType b) { return t == a || t == b; };
    // A Unicode column also holds texts of 8-bit characters. The other way round letters would be lost.
    if (unul(cerut, ftString, ftWideString) && prezent == ftWideString) return true;
    if (unul(cerut, ftMemo, ftWideMemo) && prezent == ftWideMemo) return true;
    if (unul(cerut, ftFloat, ftBCD) && unul(prezent, ftFloat, ftBCD)) return true;
    // Booleans are declared as VARCHAR(1), so a text column of size 1, such as CHAR(1), serves as
    // well.
    return cerut == ftBoolean && KindOf(prezent) == ckText && coloana.Size == 1;
}

} // namespace

bool CampPotrivitSQL(TSqlConnection& con, const QString& tabel, const TCampDeAdaugatSQL& camp, int zecimale) {
    // A column that does not exist gives false, the same answer as one of the wrong type;
    // ModifyFieldOnlyToSQL therefore asks the probe first.
    return std::ranges::any_of(con.GetColumns(tabel), [&](const TSqlColumn& coloana) {
        return SameName(coloana.Name, camp.FieldN) && CampPotrivit(coloana, con.ProviderName(), camp, zecimale);
    });
}

bool ModifyFieldOnlyToSQL(TDataSet* sonda, TSqlConnection& con, const QString& tabel, const TCampDeAdaugatSQL& camp,
                          const TCreareTabelSQL& creare, bool fortat, int zecimale) {
    // The probe is asked before the server, so a missing column costs no query. With a null probe
    // or with fortat neither test is made.
    if (sonda && !fortat && (!sonda->FindField(camp.FieldN) || CampPotrivitSQL(con, tabel, camp, zecimale)))
        return false;
    // SQLite without a creator goes on to TexteModificaCampSQL, which raises an error for that
    // server.
    if (con.Kind() == svSQLite && creare) {
        RefaTabelSQLite(sonda, con, tabel, creare);
        return true;
    }
    const QStringList texte = TexteModificaCampSQL(con.ProviderName(), tabel, camp, zecimale);
    if (con.Kind() == svPostgreSQL) {
        // Type, NOT NULL and default are separate statements here; together they either all take
        // effect or none does.
        con.AllOrNothing([&] {
            for (const QString& sql : texte) con.Execute(sql);
        });
        return true;
    }
    // The first text changes the type and its error reaches the caller. Only SQL Server can have a
    // second one, which adds the default.
    Executa(con, texte.first());
    try {
        for (qsizetype i = 1; i < texte.size(); ++i) Executa(con, texte[i]);
    } catch (const ESqlError& e) { // the column has its default already
        if (e.Kind() == skConnectionLost) throw;
    }
    return true;
}

bool StergeCampSQL(TDataSet& sonda, TSqlConnection& con, const QString& tabel, const QString& coloana,
                   const TCreareTabelSQL& creare) {
    if (!sonda.FindField(coloana)) return false;
    // Without a creator SQLite gets an ordinary DROP COLUMN statement like the other servers.
    if (con.Kind() == svSQLite && creare)
        RefaTabelSQLite(&sonda, con, tabel, creare);
    else
        Executa(con, TextStergeCampSQL(con.ProviderName(), tabel, coloana));
    return true;
}

void RefaTabelSQLite(TDataSet* sonda, TSqlConnection& con, const QString& tabel, const TCreareTabelSQL& creare) {
    // The name is joined into the statements below without quotes, so it is checked before any of
    // them is built.
    VerificaNumeSQL(tabel);
    const QString nou = tabel + u"_temp"_s;
    con.AllOrNothing([&] {
        // A table of that name left from earlier would make the creation fail or bring in foreign
        // rows.
        con.Execute(u"DROP TABLE IF EXISTS "_s + nou);
        // Columns only: the old table still exists and holds its index names, which in SQLite are
        // unique across the whole database. The creators made by CreatorSQLite also read the old
        // table during this call.
        creare(nou, true, mctsqlCampuri, con);
        QStringList comune;
        const std::vector<TSqlColumn> vechi = con.GetColumns(tabel);
        // Only columns found in both tables are copied. One that is being dropped is missing from
        // the new table, and one that is being added is left to its default.
        for (const TSqlColumn& coloana : con.GetColumns(nou)) {
            if (std::any_of(vechi.begin(), vechi.end(),
                            [&](const TSqlColumn& v) { return SameName(v.Name, coloana.Name); }))
                comune.push_back(coloana.Name);
        }
        if (!comune.isEmpty()) {
            // The same list serves INSERT and SELECT, so values meet their columns by name even
            // when the two tables order them differently.
            const QString lista = comune.join(u',');
            con.Execute(u"INSERT INTO "_s + nou + u" ("_s + lista + u") SELECT "_s + lista + u" FROM "_s + tabel);
        }
        // Dropping the old table frees both its name and its index names for the next two steps.
        con.Execute(u"DROP TABLE "_s + tabel);
        con.Execute(u"ALTER TABLE "_s + nou + u" RENAME TO "_s + tabel);
        // The second call comes after the rename, so the indexes are made on the table under its
        // final name.
        creare(tabel, true, mctsqlIndex, con);
    });
    if (!sonda) return;
    // The fields of the probe still describe the old table; opening it again reads the new
    // columns.
    sonda->Close();
    sonda->Open();
}

namespace {

QString DeclaratiaSQLite(const TSqlColumn& coloana) {
    const QString nume = QuoteSqlName(svSQLite, coloana.Name) + u' ';
    // The type text already contains PRIMARY KEY AUTOINCREMENT and stands alone, without NOT NULL
    // or a default.
    if (coloana.AutoIncrement) return nume + TipCampSQL(u"SQLite"_s, ftAutoInc, false, 0);
    // The default is appended as it stands, so it must already be an SQL expression, with quotes
    // around a text.
    return nume + coloana.TypeText + (coloana.Nullable ? QString() : u" NOT NULL"_s) +
           (coloana.Default.isEmpty() ? QString() : u" DEFAULT "_s + coloana.Default);
}

// The statements that made the table's indexes, without those on one column.
QStringList IndecsiiSQLite(TSqlConnection& con, const QString& tabel, const QString& faraColoana) {
    TSqlQuery indecsi(&con);
    // Indexes that SQLite makes by itself for keys and UNIQUE constraints have no SQL text and are
    // left out. An index over several columns is also left out when the given column is one of
    // them.
    indecsi.Open(
        u"SELECT m.sql FROM sqlite_master m WHERE m.type='index' AND m.sql IS NOT NULL AND m.tbl_name=:tabel "
        u"COLLATE NOCASE AND NOT EXISTS (SELECT 1 FROM pragma_index_info(m.name) c WHERE c.name=:coloana COLLATE NOCASE)"_s,
        {u"tabel"_s, tabel, u"coloana"_s, faraColoana});
    QStringList texte;
    for (; !indecsi.Eof(); indecsi.Next()) texte << indecsi.Fields(0).AsString();
    return texte;
}

TCreareTabelSQL CreatorSQLite(const QString& vechi, const QString& coloanaStearsa,
                              std::function<void(std::vector<TSqlColumn>&)> schimba) {
    // The list sits behind a shared pointer because copies of the std::function must see the same
    // one, and because the lambda cannot change what it captured by value.
    return [=, indecsi = std::make_shared<QStringList>()](const QString& tabel, bool, TModCreareTabelSQL mod,
                                                          TSqlConnection& con) {
        // This needs the earlier call for the columns; before it the list is empty and no index
        // would be made.
        if (mod == mctsqlIndex) {
            for (const QString& sql : *indecsi) con.Execute(sql);
            return;
        }
        *indecsi = IndecsiiSQLite(con, vechi, coloanaStearsa);
        // This reads the table vechi, not the new one, so vechi must still exist here.
        std::vector<TSqlColumn> coloane = con.GetColumns(vechi);
        schimba(coloane);
        QStringList declaratii;
        for (const TSqlColumn& coloana : coloane) declaratii << DeclaratiaSQLite(coloana);
        con.Execute(u"CREATE TABLE %1 (%2)"_s.arg(tabel, declaratii.join(u',' + CRLF)));
    };
}

} // namespace

TCreareTabelSQL CreatorSQLiteCuColoana(const QString& tabel, const TCampDeAdaugatSQL& camp, int zecimale) {
    return CreatorSQLite(tabel, {}, [=](std::vector<TSqlColumn>& coloane) {
        const auto veche =
            std::ranges::find_if(coloane, [&](const TSqlColumn& c) { return SameName(c.Name, camp.FieldN); });
        // A new column goes to the end of the list; an existing one is changed in its place.
        TSqlColumn& coloana = veche != coloane.end() ? *veche : coloane.emplace_back();
        coloana.Name = camp.FieldN;
        coloana.TypeText = TipCampSQL(u"SQLite"_s, camp.FieldT, camp.VarChar, camp.FieldS, zecimale);
        coloana.AutoIncrement = camp.FieldT == ftAutoInc;
        coloana.Nullable = !camp.NotNULL;
        // Quotes inside the text are doubled, since DeclaratiaSQLite adds the default unchanged:
        // a'b becomes 'a''b'.
        coloana.Default =
            camp.swDefault ? u"'%1'"_s.arg(QString(camp.DefaultValue).replace(u'\'', u"''"_s)) : QString();
    });
}

TCreareTabelSQL CreatorSQLiteFaraColoana(const QString& tabel, const QString& coloana) {
    return CreatorSQLite(tabel, coloana, [=](std::vector<TSqlColumn>& coloane) {
        std::erase_if(coloane, [&](const TSqlColumn& c) { return SameName(c.Name, coloana); });
    });
}

bool CampExclusDeLaUnicode(const QString& coloana) {
    static const QStringList excluse = {u"IDUnicOferta"_s, u"IDUnicClient"_s,       u"CreatIn"_s,
                                        u"NrFisiereCNC"_s, u"CoduriUniceComanda"_s, u"CoduriCicluProd"_s,
                                        u"Elemente"_s,     u"IncheiereExec"_s,      u"Test"_s,
                                        u"Test2"_s,        u"ValAnsiStr"_s};
    // The whole name is compared: "test2" is found, "Test3" is not.
    return excluse.contains(coloana, Qt::CaseInsensitive);
}

// ---- Indexes ---------------------------------------------------------------------------------------------------------

bool IndexExistaSQL(TSqlConnection& con, const QString& tabel, const QString& nume, const TStringList* lista) {
    // A list from the caller spares the query, which helps when many indexes of one table are
    // checked.
    const QStringList indecsi =
        lista ? lista->ToQStringList() : CuReluare(con, [&] { return con.GetIndexNames(tabel); });
    // The list must hold the names as the server knows them. For table "dbo.Comenzi" and index
    // "Nr" the name sought is "Comenzi_Nr", on MySQL just "Nr".
    return indecsi.contains(NumeIndexSQL(con.ProviderName(), tabel, nume), Qt::CaseInsensitive);
}

bool StergeIndexSQL(TSqlConnection& con, const QString& tabel, const QString& nume, const TStringList* lista) {
    if (!IndexExistaSQL(con, tabel, nume, lista)) return false;
    Executa(con, TextStergeIndexSQL(con.ProviderName(), tabel, nume));
    return true;
}

// False means that the index was there and stayed. The caller's list is not updated, so it must be
// read again before it is used for an index made or deleted here.
bool CreazaIndexSQL(TSqlConnection& con, const QString& tabel, const QString& nume, const QString& coloane, bool unic,
                    const TStringList* lista, bool recreate, bool ignoraDubluri) {
    if (IndexExistaSQL(con, tabel, nume, lista)) {
        if (!recreate) return false;
        Executa(con, TextStergeIndexSQL(con.ProviderName(), tabel, nume));
    }
    try {
        Executa(con, TextCreazaIndexSQL(con.ProviderName(), tabel, nume, coloane, unic, ignoraDubluri));
    } catch (const ESqlError& e) {
        // Newer servers do not know IGNORE any more.
        if (con.Kind() != svMySQL || !ignoraDubluri || e.Code() != u"1064") throw;
        // Code 1064 is MySQL's syntax error. Without IGNORE, duplicate rows make a unique index
        // fail, and that error goes to the caller.
        Executa(con, TextCreazaIndexSQL(con.ProviderName(), tabel, nume, coloane, unic));
    }
    return true;
}

// ---- What exists -----------------------------------------------------------------------------------------------------

void ListaTabeleSQL(TSqlConnection& con, const QString& bazaSauSchema, const QString& prefix, TStringList& lista) {
    lista.Clear();
    lista.SetCaseSensitive(false);
    QSet<QString> puse;
    for (const QString& tabel : con.GetTableNames(bazaSauSchema)) {
        // Names that differ only in case count as one table, and the first spelling is kept.
        if (puse.contains(tabel.toLower())) continue;
        puse.insert(tabel.toLower());
        lista.Add(prefix + tabel);
    }
}

void ListaIndecsiSQL(TSqlConnection& con, const QString& tabel, TStringList& lista) {
    lista.Clear();
    lista.SetCaseSensitive(false);
    lista.AddStrings(con.GetIndexNames(tabel));
}

bool BazaDeDateExistaSQL(TSqlConnection& con, const QString& baza) {
    return con.GetDatabaseNames().contains(baza, Qt::CaseInsensitive);
}

bool SchemaExistaSQL(TSqlConnection& con, const QString& baza, const QString& schema) {
    const auto scheme = con.GetSchemas();
    return std::any_of(scheme.begin(), scheme.end(), [&](const auto& s) {
        // Each entry pairs a database with a schema; an empty baza accepts the schema in any
        // database.
        return (baza.isEmpty() || SameName(s.first, baza)) && SameName(s.second, schema);
    });
}

bool ProceduraExistaSQL(TSqlConnection& con, const QString& nume, const QString& schema, const TStringList* lista) {
    const QStringList proceduri =
        lista ? lista->ToQStringList() : CuReluare(con, [&] { return con.GetProcedureNames(schema); });
    return proceduri.contains(nume, Qt::CaseInsensitive);
}

// ---- Texts -----------------------------------------------------------------------------------------------------------

QString ConcatenareSQL(const QString& a, const QString& b, const QString& tip) {
    // SQLite joins with its operator; a server name not listed here gets the plain CONCAT.
    if (tip == u"SQLite") return a + u" || "_s + b;
    // The casts give a type to operands for which PostgreSQL cannot determine one, such as a bare
    // parameter.
    if (tip == u"PostgreSQL") return u"CONCAT(CAST(%1 AS text), CAST(%2 AS text))"_s.arg(a, b);
    return u"CONCAT(%1, %2)"_s.arg(a, b);
}

QString SQLSelectNumarTotal(const QString& sql) {
    // The query stands on lines of its own, so a "--" comment at its end does not swallow the
    // bracket. It must not end with a semicolon.
    return u"SELECT COUNT(*) AS NV_TOTAL FROM ("_s + CRLF + sql + CRLF + u") NV_TC"_s;
}

QString SQLSelectOrdonatPaginat(const QString& tip, const QString& sql, const QString& ordine, int limita, int deLa) {
    QString text = u"SELECT * FROM ("_s + CRLF + sql + CRLF + u") NV_PG ORDER BY "_s + ordine;
    // Without a positive limit all rows are returned and deLa is ignored.
    if (limita <= 0) return text;
    // The numbered places let both forms take the same arguments: limita 50 and deLa 100 give
    // "LIMIT 50 OFFSET 100" or "OFFSET 100 ROWS FETCH NEXT 50 ROWS ONLY".
    const QString pagina = tip == u"SQL Server" ? u"OFFSET %2 ROWS FETCH NEXT %1 ROWS ONLY"_s : u"LIMIT %1 OFFSET %2"_s;
    return text + CRLF + pagina.arg(limita).arg(deLa);
}

// ---- Parameters ------------------------------------------------------------------------------------------------------

namespace {
TSqlParam& Parametru(TSqlParams& p, const QString& nume) {
    TSqlParam* param = p.FindParam(nume);
    return param ? *param : p.Add(nume);
}

// The Null keeps a data type, so the parameter still tells what kind of value is meant.
void PuneNull(TSqlParam& param, TFieldType tip) {
    param.Clear();
    param.SetDataType(tip);
}
} // namespace

void AdaugaParamInt(TSqlParams& p, const QString& nume, int valoare) { Parametru(p, nume).SetAsInteger(valoare); }
void AdaugaParamFloat(TSqlParams& p, const QString& nume, double valoare) { Parametru(p, nume).SetAsFloat(valoare); }
void AdaugaParamText(TSqlParams& p, const QString& nume, const QString& valoare) {
    Parametru(p, nume).SetAsWideString(valoare);
}
void AdaugaParamMemo(TSqlParams& p, const QString& nume, const QString& valoare) {
    Parametru(p, nume).SetAsMemo(valoare);
}
void AdaugaParamNull(TSqlParams& p, const QString& nume) { Parametru(p, nume).Clear(); }

void AdaugaParamData(TSqlParams& p, const QString& nume, TDateTime valoare) {
    TSqlParam& param = Parametru(p, nume);
    // The year 1900 itself still gives Null; 1901 is the first that is written.
    valoare.Year() <= 1900 ? PuneNull(param, ftDate) : param.SetAsDate(valoare);
}

void AdaugaParamDataOra(TSqlParams& p, const QString& nume, TDateTime valoare) {
    TSqlParam& param = Parametru(p, nume);
    valoare.Year() <= 1900 ? PuneNull(param, ftDateTime) : param.SetAsDateTime(valoare);
}

void AdaugaParamBlob(TSqlParams& p, const QString& nume, const QByteArray& valoare) {
    TSqlParam& param = Parametru(p, nume);
    valoare.isEmpty() ? PuneNull(param, ftBlob) : param.SetAsBlob(valoare);
}

void AdaugaParamDinCamp(TSqlParams& p, const QString& nume, const TField& camp) {
    TSqlParam& param = Parametru(p, nume);
    // An automatic number is passed on as a plain large integer, since the parameter carries its
    // value and not its numbering.
    PuneNull(param, camp.DataType() == ftAutoInc ? ftLargeint : camp.DataType());
    param.SetValue(camp.Value());
}

void SeteazaParamWideString(TSqlParam& param, const QString& text) { param.SetAsWideString(text); }
