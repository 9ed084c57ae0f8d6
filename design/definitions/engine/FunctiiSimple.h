// Small routines that several floors share: when to ask for exchange rates, offer zones, sub-series lists, losses, text
// lists.
#pragma once

#include "platform/base/DateTime.h"

#include <QString>
#include <QStringList>
#include <QVariant>
#include <utility>
#include <vector>

class TClientDataSet;
class TDataSet;

// ---- Exchange rates ----

enum TPreluareAutomataCurs : int { pacNu, pacZiPrecedenta, pacUltimul }; // not read, of the day before, the newest

// The newest rates are those of dataCurs: whether to ask the bank for newer ones. It publishes on workdays about 13
// o'clock.
bool CursBNRNecesitaDescarcare(TDateTime acum, TDateTime ultimaCerere, TDateTime dataCurs);

// ---- Offer zones: one letter each ----

bool ZoneComune(const QString& zoneBaza, const QString& zone); // a common one, or either text is empty
// No restriction holds everything; no zones in force then hold nothing.
bool ZoneOfertareInLista(const QString& zoneInVigoare, const QString& restrictie);

// ---- Profiles and types ----

// The sub-series takes the profile. The lists have lines "code" or "code,variant"; lines that begin with "//" are
// remarks.
bool VerificaProfilInSubSerie(const QString& acceptate, const QString& excluse, const QString& cod,
                              const QString& varianta);
// Types, one a line, each replaced by the group ("A,B,C") that holds it; each result once, sorted.
QString GrupaTipFereastra(const QString& tipuri, const QStringList& grupe);

// ---- Datasets and numbers ----

// The row with that key is ticked; the dataset keeps its row.
bool CampBifatDupaCheie(TClientDataSet& ds, const QString& campCheie, const QVariant& cheie, const QString& campBifa);
// For a consumption row in edit, before its caller adds to Cantitate: the loss percentage of both quantities together.
void RecalculeazaProcentPierdereLaAdaugare(TDataSet& rand, double pierdereAdaugata, double cantitateAdaugata);
double RotunjesteLa2ZecimaleSauIntreg(bool intreg, double valoare);

// ---- Texts ----

std::pair<QString, QString> ImparteInDouaLaPunctSiVirgula(const QString& text); // at the first ";"
// Trimmed parts, without empty ones; no separator: lines.
QStringList ImparteTextInListaCurata(const QString& text, const QString& separator = {});
bool ContineTextCaseIns(const QStringList& texte, const QString& text); // also without regard to blanks around
QString UnesteCuCRLF(const QStringList& texte);
