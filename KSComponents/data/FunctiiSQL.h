// The routines by which the schema code creates and upgrades tables on four servers, asks what exists, and builds texts
// and parameters.
#pragma once

#include "KSComponents/data/TexteSQL.h"
#include "platform/base/DateTime.h"
#include "platform/base/StringList.h"

#include <QVariant>
#include <functional>
#include <optional>

class TDataSet;
class TField;
class TSqlConnection;
class TSqlParam;
class TSqlParams;

enum TModCreareTabelSQL {
    mctsqlComplet,
    mctsqlCampuri,
    mctsqlIndex
};                                            // columns and indexes, columns only, indexes only
enum class TTipScriereSQL { INSERT, UPDATE }; // how a row is written

// Creates a table of one kind under the given name.
using TCreareTabelSQL =
    std::function<void(const QString& tabel, bool recreate, TModCreareTabelSQL mod, TSqlConnection& con)>;

// ---- Columns. "sonda" is a dataset open on the table ("WHERE 1=2"): its fields tell what exists. ----
// Inside a transaction an error leaves it usable, also on PostgreSQL.

// FieldN may hold several names, separated by ";" or ",", all of one type. False, and nothing happens, when the table has
// the first one. "umple" is then written into the new columns of every row. That another program has added the column in
// the meantime is a success.
bool AdaugaCampSQL(TDataSet& sonda, TSqlConnection& con, const QString& tabel, const TCampDeAdaugatSQL& camp,
                   std::optional<QVariant> umple = {}, int zecimale = 2);
// Adds all columns that the table lacks; what fails together is tried one by one, and errors go to the log. Whether any
// was added.
bool AdaugaCampuriLipsaSQL(TDataSet& sonda, TSqlConnection& con, const std::vector<TCampDeAdaugatSQL>& campuri,
                           const QString& tabel);
// Changes a column's type; whether it did. Unless forced or without "sonda", a missing or matching column stays as it is.
// SQLite needs the table's creator.
bool ModifyFieldOnlyToSQL(TDataSet* sonda, TSqlConnection& con, const QString& tabel, const TCampDeAdaugatSQL& camp,
                          const TCreareTabelSQL& creare = {}, bool fortat = false, int zecimale = 2);
bool StergeCampSQL(TDataSet& sonda, TSqlConnection& con, const QString& tabel, const QString& coloana,
                   const TCreareTabelSQL& creare = {}); // false when the column is missing
// Makes the table anew with its creator and moves the rows over, in one transaction; reopens the probe.
void RefaTabelSQLite(TDataSet* sonda, TSqlConnection& con, const QString& tabel, const TCreareTabelSQL& creare);
// Creators for it that keep the table as it is, with its indexes and the columns of other programs, but for one column:
// that one gets this type, or is added with it, or goes with the indexes on it. Each serves for one rebuild.
TCreareTabelSQL CreatorSQLiteCuColoana(const QString& tabel, const TCampDeAdaugatSQL& camp, int zecimale = 2);
TCreareTabelSQL CreatorSQLiteFaraColoana(const QString& tabel, const QString& coloana);
// Whether the table has the column in a type that ModifyFieldOnlyToSQL would leave as it is.
bool CampPotrivitSQL(TSqlConnection& con, const QString& tabel, const TCampDeAdaugatSQL& camp, int zecimale = 2);
QStringList NumeDeColoane(const QString& lista);    // the names of "A;B" or "A, B"
bool CampExclusDeLaUnicode(const QString& coloana); // stays of 8-bit characters

// ---- Indexes. They are called table and "_" and name, except on MySQL. ----
// "lista": index names that the caller has read; without it they are read from the server.

bool CreazaIndexSQL(TSqlConnection& con, const QString& tabel, const QString& nume, const QString& coloane, bool unic,
                    const TStringList* lista = nullptr, bool recreate = false, bool ignoraDubluri = false);
bool IndexExistaSQL(TSqlConnection& con, const QString& tabel, const QString& nume, const TStringList* lista = nullptr);
bool StergeIndexSQL(TSqlConnection& con, const QString& tabel, const QString& nume, const TStringList* lista = nullptr);

// ---- What exists. Names are compared without regard to case. ----

// Prefix + name of every table of that database (MySQL, SQL Server) or schema (PostgreSQL), each once.
void ListaTabeleSQL(TSqlConnection& con, const QString& bazaSauSchema, const QString& prefix, TStringList& lista);
void ListaIndecsiSQL(TSqlConnection& con, const QString& tabel, TStringList& lista);
bool BazaDeDateExistaSQL(TSqlConnection& con, const QString& baza);
bool SchemaExistaSQL(TSqlConnection& con, const QString& baza, const QString& schema);
bool ProceduraExistaSQL(TSqlConnection& con, const QString& nume, const QString& schema = {},
                        const TStringList* lista = nullptr);

// ---- Texts ----

QString ConcatenareSQL(const QString& a, const QString& b, const QString& tip);
QString SQLSelectNumarTotal(const QString& sql); // counts the rows of a query in NV_TOTAL
QString SQLSelectOrdonatPaginat(const QString& tip, const QString& sql, const QString& ordine, int limita, int deLa);

// ---- Parameters: each sets type and value of the one with that name, and adds it when it is missing. ----

void AdaugaParamInt(TSqlParams& p, const QString& nume, int valoare);
void AdaugaParamFloat(TSqlParams& p, const QString& nume, double valoare);
void AdaugaParamText(TSqlParams& p, const QString& nume, const QString& valoare);
void AdaugaParamMemo(TSqlParams& p, const QString& nume, const QString& valoare);
void AdaugaParamNull(TSqlParams& p, const QString& nume);
void AdaugaParamData(TSqlParams& p, const QString& nume, TDateTime valoare); // a year up to 1900 gives Null
void AdaugaParamDataOra(TSqlParams& p, const QString& nume, TDateTime valoare);
void AdaugaParamBlob(TSqlParams& p, const QString& nume, const QByteArray& valoare); // empty gives Null
void AdaugaParamDinCamp(TSqlParams& p, const QString& nume, const TField& camp);
void SeteazaParamWideString(TSqlParam& param, const QString& text);
