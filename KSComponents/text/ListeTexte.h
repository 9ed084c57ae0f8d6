// Lists kept as one text, delimited or one item a line, and lists of texts. Lines are cut at line feeds; carriage
// returns are dropped; what follows the last line feed is a line only when not empty. A list text is blank when
// trimming leaves nothing.
#pragma once

#include "platform/base/StringList.h"

#include <QString>
#include <QStringList>
#include <vector>

// ---- Is it in the list? ----
bool TextInTablou(const QString& text, const QStringList& tablou, bool caseSensitive = true, bool cuTrim = false);
bool IntregInTablou(int n, const std::vector<int>& tablou);
// Equals the whole list text or a trimmed item of it, cut at any of the separators; letter case counts.
bool TextInListaDelimitata(const QString& text, const QString& lista, const QString& separatori = u","_s);
// One of the lines, without regard to case. An empty text is in every list.
bool TextInRanduri(const QString& text, const QString& lista, bool cuTrim);
bool TextInRanduriSauGol(const QString& text, const QString& lista); // trimmed lines; a blank list holds everything
bool CodValoareInRanduri(const QString& cod, const QString& valoare,
                         const QString& lista);                          // lines "code" or "code,value"
bool TextInListaSauGoala(const QString& text, const TStringList& lista); // an empty list holds everything
bool EsteInLista(const QString& text, const TStringList& lista);         // by the list's own rules

// ---- One item ----
QString ElementListaDelimitata(const QString& lista, int index, const QString& separatori = u","_s);
QString CampDelimitat(const QString& text, int index, QChar separator = u','); // trimmed; empty outside the range

// ---- Texts to lists ----
TStringList ListaDinText(const QString& text); // the lines; compares by character codes
// Cut at every delimiter; quotes and blanks mean nothing. Compares without regard to case.
TStringList ImparteTextInLista(const QString& text, QChar delimitator, bool faraGoale = false, bool faraTrim = false);
QStringList ImparteRanduri(const QString& text, bool faraGoale);     // trimmed lines
QStringList RanduriInListaStringuri(const QString& text);            // trimmed lines that are not empty
void SeteazaTextNumeValori(TStringList& lista, const QString& text); // lines without separator get one at their end

// ---- Lists to texts ----
QString ListaStringuriInRanduri(const QStringList& lista); // one a line, the whole trimmed
QString TextListaFaraRandNou(const TStringList& lista);    // joined by CR LF, none after the last
QString UnesteListaCuSeparator(const TStringList& lista, const QString& separator);
QString UnesteListaCuVirgule(const TStringList& lista);      // joined by ", "
QString UnesteListaCuVirguleSiElibereaza(TStringList lista); // the same, but empty items at the start leave none
QString RanduriInTextCuVirgule(const QString& text);         // line breaks become ", "
QString TextCuVirguleInRanduri(const QString& text);         // trimmed items joined by CR LF

// ---- Lists with lists ----
void AdaugaRanduriNoi(TStringList& lista, const TStringList& altele); // what it does not hold yet
// Keeps what the filter holds too; with the flag an empty filter keeps all.
void IntersecteazaListe(TStringList& lista, const TStringList& filtru, bool filtruGolPastreazaTot = false);
