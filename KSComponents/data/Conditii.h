// Conditions joined to one, and the literals that code writes into SQL statements. Values that come from outside travel
// as parameters, or stand in a dataset's filter as TextInFiltru and NumarInFiltru write them (platform/data/Filter.h).
#pragma once

#include "platform/base/DateTime.h"

#include <QString>
#include <QVariant>
#include <vector>

// "(old) AND (new)"; the new condition alone when the text was empty. An empty condition changes nothing.
void AdaugaConditieAND(QString& filtru, const QString& conditie);
QString CombinaConditiiAND(const QString& a, const QString& b); // the one that is not empty, when only one is

QString ConditieSQLIN(const QString& camp, const std::vector<int>& numere); // "1=0" for no numbers
QString ListaParametriSQL(int numar, int start); // ":start,:start+1,…"; empty for 0 or fewer

// "NULL" for a year before 1901: the servers hold no older dates of this system.
QString DataInTextSQL(TDateTime d); // 'yyyy-mm-dd' with its quotes
inline QString DataPentruSQL(TDateTime d) { return DataInTextSQL(d); }
QString DataOraInTextSQL(bool cuGhilimele, TDateTime d);

// Read by position. "NULL" gives Null, an impossible date or time raises EConvertError.
QVariant DataSQLInVariant(const QString& text);    // "yyyy-mm-dd"; missing parts are 1900, 1 and 1
QVariant DataOraSQLInVariant(const QString& text); // "yyyy-mm-dd hh:nn:ss", also behind a quote; year 0 gives date 0
