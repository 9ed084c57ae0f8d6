// The statements that create and change tables, as each server wants them. FunctiiSQL.h runs them; nothing else writes DDL.
#pragma once

#include "platform/data/FieldTypes.h"

#include <QString>
#include <QStringList>
#include <vector>

// One or more columns to add or to change.
struct TCampDeAdaugatSQL {
    QString FieldN;
    TFieldType FieldT = ftUnknown;
    bool VarChar = true; // of variable length, on MySQL
    int FieldS = 0;
    bool NotNULL = false;
    bool swDefault = false;
    QString DefaultValue;
};
TCampDeAdaugatSQL CampDeAdaugatSQL(const QString& nume, TFieldType t, bool varChar, int size, bool notNull = false,
                                   bool cuDefault = false, const QString& valoare = {});

// The server kind travels as its name: "MySQL", "SQL Server", "PostgreSQL", "SQLite".

// A column's type; size 0 means without limit. Empty for another server, "???" for a field type that no column has.
QString TipCampSQL(const QString& tip, TFieldType t, bool varChar, int n, int zecimale = 2);
// Whether a type that TipCampSQL gives is the one that the server declares, in whatever spelling.
bool TipuriSQLEgale(const QString& tipCamp, const QString& declarat);

// Letters, digits, "_" and the "." of a prefix: anything else raises EDatabaseError, since names are part of the statement.
void VerificaNumeSQL(const QString& nume);
// Whether a column that users define can have this name: letters, digits and "_", no digit first. A reserved word passes.
bool EsteNumeDeColoana(const QString& nume);
QString NumeTabelFaraPrefix(const QString& tabel);
QString NumeIndexSQL(const QString& tip, const QString& tabel, const QString& nume); // as the server calls it

QStringList TexteAdaugaCampuriSQL(const QString& tip, const QString& tabel,
                                  const std::vector<TCampDeAdaugatSQL>& campuri, int zecimale = 2);
QStringList TexteModificaCampSQL(const QString& tip, const QString& tabel, const TCampDeAdaugatSQL& camp,
                                 int zecimale = 2);
QString TextStergeCampSQL(const QString& tip, const QString& tabel, const QString& coloana);
QString TextCreazaIndexSQL(const QString& tip, const QString& tabel, const QString& nume, const QString& coloane,
                           bool unic, bool ignoraDubluri = false);
QString TextStergeIndexSQL(const QString& tip, const QString& tabel, const QString& nume);
