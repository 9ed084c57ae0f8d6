// The statements that create the consumption and element tables, which the design database and the production database
// share, and conditions on many order identifiers.
#pragma once

#include <QString>
#include <QStringList>

class TDataSet;
struct TDefinitieTabel;

// Columns in the order of the tables; without indexes and upgrade steps, which differ between the databases.
TDefinitieTabel DefinitieConsumElemente();
TDefinitieTabel DefinitieElemente();

// The creating statements, line by line.
QStringList ScriptCreareTabelConsumElemente(const QString& tipServer, const QString& motorMySQL, const QString& tabel);
QStringList ScriptCreareTabelElemente(const QString& tipServer, const QString& motorMySQL, const QString& tabel);

// "(IDUnicOferta IN ('a','b') OR IDUnicOferta IN ('c'))", at most n identifiers a list. The dataset's rows are walked to
// the end; none: "(1=0)". An empty list gives an empty text.
QString FiltruIDUnicOfertaDinDataSet(TDataSet& ds, int n);
QString FiltruIDUnicOfertaDinLista(const QStringList& lista, int n);
