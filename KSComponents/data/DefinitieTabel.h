// A table of a database as data: its columns, its indexes, and the steps that bring an older table up to date. One piece
// of code creates and upgrades every table that is written down this way, on all servers.
#pragma once

#include "KSComponents/data/FunctiiSQL.h"
#include "platform/sql/SqlColumn.h"

#include <QString>
#include <functional>
#include <vector>

// A column's type: written as it stands on every server, or made for the server by TipCampSQL. An upgrade always
// makes it for the server; a literal without a field type counts as an integer there.
struct TTipColoana {
    QString Literal{};
    TFieldType Tip = ftUnknown;
    bool VarChar = false;
    int Marime = 0;
    int Zecimale = 2;
    QString SQL(const QString& tipServer) const;
};
namespace Coloana {
inline TTipColoana Literal(const char* sql) { return {QString::fromLatin1(sql)}; }
inline TTipColoana Intreg() { return Literal("INTEGER"); }
inline TTipColoana Text(int n) { return {{}, ftWideString, true, n}; }      // Unicode on every server
inline TTipColoana TextLung(int n) { return {{}, ftWideString, false, n}; } // the same, declared as of fixed length
inline TTipColoana Ingust(int n) { return {{}, ftString, true, n}; }        // 8-bit on SQL Server
inline TTipColoana IngustFix(int n) { return {{}, ftString, false, n}; }
inline TTipColoana Memo(int n) { return {{}, ftWideMemo, false, n}; }
inline TTipColoana MemoIngust(int n) { return {{}, ftMemo, false, n}; }
inline TTipColoana Varchar(int n) { return {u"VARCHAR(%1)"_s.arg(n), ftString, true, n}; }
inline TTipColoana Decimal(int cifre, int zecimale) {
    return {u"DECIMAL(%1,%2)"_s.arg(cifre).arg(zecimale), ftFloat, false, cifre, zecimale};
}
inline TTipColoana DataOra() { return {{}, ftDateTime, false, 0}; }
inline TTipColoana Real() { return {{}, ftFloat, false, 0}; }
inline TTipColoana Zecimal(int cifre) { return {{}, ftFloat, false, cifre}; } // two decimals
inline TTipColoana IntregMare() { return {{}, ftLargeint, false, 0}; }
inline TTipColoana Blob(int n) { return {{}, ftBlob, false, n}; }
inline TTipColoana Autonumar() { return {{}, ftAutoInc, false, 0}; }
} // namespace Coloana

struct TColoana {
    QString Nume{};
    TTipColoana Tip{};
    bool NotNull = false;
    bool ImplicitGol = false; // DEFAULT '', but for MySQL's TEXT types, which take none
};
using TColoane = std::vector<TColoana>;
TColoane Desfasoara(const TColoane& grupuri); // one column for each of the names "A, B, C"
TColoane& operator+=(TColoane& coloane, const TColoane& altele);
// "Text1" to "Text20": nume + number.
TColoane ColoaneNumerotate(const QString& nume, int deLa, int panaLa, const TTipColoana& tip);

struct TIndexTabel {
    QString Nume{}, Coloane{}; // "A, B"
    bool Unic = false;
    bool FaraMySQL = false;     // MySQL has the key from the creating statement, or does without
    bool FaraSQLite = false;    // there an auto-number is the primary key
    bool IgnoraDubluri = false; // MySQL drops the rows that a unique index would refuse
};

// What a step sees of the table that is being upgraded.
struct TStareActualizare {
    TSqlConnection& Con;
    const QString& Tabel;
    const TDataSet& Sonda; // without rows; its fields are the table's columns as they are now
    int Versiune;          // of the database, before the upgrade
};

// One step of an upgrade. Steps run in order and find out themselves whether there is anything to do, so that running
// them again changes nothing.
struct TPasActualizare {
    enum TFel { Adauga, AdaugaLipsa, Schimba, Sterge, Indexeaza, StergeIndex, Daca, Ruleaza, Cheama } Fel = Adauga;
    QString Nume{}; // column, or columns of one type separated by ";" or ","; index
    TTipColoana Tip{};
    bool NotNull = false;
    std::optional<QString> Implicit{}; // the column's default
    std::optional<QVariant> Umple{};   // what existing rows get in an added column
    bool Fiecare = false;              // each column that is missing, not all when the first one is
    bool Fortat = false;               // Schimba: also a column that seems to have the type
    bool IgnoraEroarea = false;
    TColoane Coloane{};                                       // AdaugaLipsa
    TIndexTabel Index{};                                      // Indexeaza
    QString SQL{};                                            // Ruleaza: "%1" is the table
    QString Progres{};                                        // what the user reads meanwhile, behind the table's name
    std::function<bool(const TStareActualizare&)> Conditie{}; // Daca
    std::function<void(const TStareActualizare&)> Cod{};      // Cheama
    std::vector<TPasActualizare> Pasi{};                      // Daca: run when it holds. Adauga: run once it is added.
};
using TPasiActualizare = std::vector<TPasActualizare>;
TPasiActualizare& operator+=(TPasiActualizare& pasi, const TPasiActualizare& altii);

namespace Pas {
// Adds the columns when the first one is missing, and then runs the steps.
TPasActualizare Adauga(const QString& nume, const TTipColoana& tip, TPasiActualizare apoi = {});
TPasActualizare AdaugaNotNull(const QString& nume, const TTipColoana& tip, const QString& implicit,
                              TPasiActualizare apoi = {});
TPasActualizare AdaugaSiUmple(const QString& nume, const TTipColoana& tip, const QVariant& valoare = u""_s);
TPasActualizare AdaugaCuIndex(const QString& nume, const TTipColoana& tip); // the index bears the column's name
// Each of the columns that is missing; a NOT NULL one with a default.
TPasActualizare AdaugaFiecare(const QString& nume, const TTipColoana& tip, std::optional<QString> implicitNotNull = {});
// All that are missing, in one statement where the server takes it.
TPasActualizare AdaugaLipsa(TColoane coloane);
// Each of the columns that has another type. A NOT NULL one gets the empty text as its default, and in place of Null.
TPasActualizare Schimba(const QString& nume, const TTipColoana& tip, bool notNull = false);
TPasActualizare Sterge(const QString& nume);
TPasActualizare Indexeaza(const TIndexTabel& index);
TPasActualizare StergeIndex(const QString& nume);
// The steps of a condition run in one transaction, except on MySQL.
TPasActualizare Daca(std::function<bool(const TStareActualizare&)> conditie, TPasiActualizare pasi);
TPasActualizare DacaExista(const QString& coloana, TPasiActualizare pasi);
TPasActualizare DoarPe(TSqlServerKind server, TPasiActualizare pasi);
TPasActualizare Ruleaza(const QString& sql);
TPasActualizare Cheama(std::function<void(const TStareActualizare&)> cod);
} // namespace Pas

struct TDefinitieTabel {
    TColoane Coloane{};
    QString CheieMySQL{}; // column with a plain key in MySQL's creating statement: an auto-number needs one
    std::vector<TIndexTabel> Indecsi{};
    std::vector<TPasActualizare> Pasi{};
};

// MySQL refuses a table's 65th index: indexes beyond that stay away there, and reads go on without them.
inline constexpr int MaximIndecsiMySQL = 64;

// The creating statement, line by line.
QStringList TextCreareTabel(const TDefinitieTabel& def, const QString& tabel, const QString& tipServer,
                            const QString& motorMySQL);
// The table comes with all its indexes or not at all: one that is there is never completed later.
void CreeazaTabel(const TDefinitieTabel& def, TSqlConnection& con, const QString& tabel, const QString& motorMySQL,
                  TModCreareTabelSQL mod = mctsqlComplet);

// Remembers, from one start of the program to the next, the columns that were added but whose rows may not have their values
// yet. Keys are "table.column".
class IJurnalActualizare {
public:
    virtual bool EsteNeterminat(const QString& cheie) = 0;
    virtual void Incepe(const QString& cheie) = 0;
    virtual void Termina(const QString& cheie) = 0;

protected:
    ~IJurnalActualizare() = default;
};

// With a journal, the next run completes one that was interrupted at any point.
void ActualizeazaTabel(const TDefinitieTabel& def, TSqlConnection& con, const QString& tabel,
                       const std::function<void(const QString&)>& progres = {}, int versiune = 0,
                       IJurnalActualizare* jurnal = nullptr);
