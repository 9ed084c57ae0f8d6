// A table of a database as data: its columns, its indexes, and the steps that bring an older table up to date. One piece
// of code creates and upgrades every table that is written down this way, on all servers.
#pragma once

#include "KSComponents/data/FunctiiSQL.h"

#include <QString>
#include <functional>
#include <vector>

// A column's type: written as it stands on every server, or made for the server by TipCampSQL.
struct TTipColoana {
    QString Literal{};
    TFieldType Tip = ftUnknown;
    bool VarChar = false;
    int Marime = 0;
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
};
using TColoane = std::vector<TColoana>;
TColoane& operator+=(TColoane& coloane, const TColoane& altele);
// "Text1" to "Text20": nume + number.
TColoane ColoaneNumerotate(const QString& nume, int deLa, int panaLa, const TTipColoana& tip);

struct TIndexTabel {
    QString Nume{}, Coloane{}; // "A, B"
    bool Unic = false;
    bool FaraMySQL = false; // MySQL has the key from the creating statement, or does without
};

// One step of an upgrade. Steps run in order and find out themselves whether there is anything to do, so that running
// them again changes nothing.
struct TPasActualizare {
    enum TFel { Adauga, AdaugaLipsa, Schimba, Sterge, Indexeaza, DacaExista, Ruleaza } Fel = Adauga;
    QString Nume{}; // column, or columns of one type separated by ";"; index; condition column
    TTipColoana Tip{};
    bool NotNull = false;
    QString Implicit{};   // default of a NOT NULL column
    bool Umple = false;   // existing rows get the empty text
    bool Fiecare = false; // each column that is missing, not all when the first one is
    bool IgnoraEroarea = false;
    TColoane Coloane{};                  // AdaugaLipsa
    TIndexTabel Index{};                 // Indexeaza; of an added column: made together with it when it has a name
    QString SQL{};                       // Ruleaza: "%1" is the table
    QString Progres{};                   // what the user reads meanwhile, behind the table's name
    std::vector<TPasActualizare> Pasi{}; // DacaExista: run when the table had the column "Nume" at the start
};
namespace Pas {
// Adds the columns when the first one is missing.
TPasActualizare Adauga(const char* nume, const TTipColoana& tip);
TPasActualizare AdaugaNotNull(const char* nume, const TTipColoana& tip, const char* implicit);
TPasActualizare AdaugaSiUmple(const char* nume, const TTipColoana& tip);
TPasActualizare AdaugaCuIndex(const char* nume, const TTipColoana& tip); // the index bears the column's name
// Each of the columns that is missing; a NOT NULL one with a default.
TPasActualizare AdaugaFiecare(const QString& nume, const TTipColoana& tip, const char* implicitNotNull = nullptr);
// All that are missing, in one statement where the server takes it.
TPasActualizare AdaugaLipsa(TColoane coloane);
TPasActualizare Schimba(const char* nume, const TTipColoana& tip, bool notNull = false);
TPasActualizare Sterge(const char* nume);
TPasActualizare Indexeaza(const TIndexTabel& index);
TPasActualizare DacaExista(const char* coloana, std::vector<TPasActualizare> pasi);
TPasActualizare Ruleaza(const char* sql);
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
void ActualizeazaTabel(const TDefinitieTabel& def, TSqlConnection& con, const QString& tabel,
                       const std::function<void(const QString&)>& progres = {});
