// Single texts: lines and blanks, letters without their marks, searching as a user types, offer identifiers.
// "Trimmed" here and in the list routines means without leading and trailing characters of code 32 and below.
#pragma once

#include "platform/base/TextRules.h" // TrimText

#include <QByteArray>
#include <QString>

// ---- Characters and lines ----
QChar PrimulCaracter(const QString& text); // character 0 for an empty text
QString CharInText(QChar c);               // empty for character 0
QString PrimulRand(const QString& text);   // the text before the first line feed; empty when there is no line feed
bool TexteEgaleFaraCR(const QString& a, const QString& b);             // equal but for carriage returns
bool TextNevidEgal(const QString& text, bool nevid);                   // whether the text is not empty equals the flag
QString InlocuiesteRanduriNoi(const QString& text, const QString& cu); // line feeds replaced, carriage returns removed
void InlocuiesteCaractereControl(QString& text, QChar cu);             // every character of code 31 or below
QString MarcheazaSpatiiLaMargini(const QString& text); // blanks at the ends as "□", so that messages show them
QString BytesInTextLatin1(const QByteArray& bytes);    // one character per byte, of the same code
void AdaugaCuSeparator(QString& text, const QString& element,
                       const QString& separator); // none at the start, none twice

// ---- Letters without their marks ----
QString FaraDiacritice(const QString& text);
inline QString EliminaDiacritice(const QString& text) { return FaraDiacritice(text); }

struct TPozitieText {
    int Pozitie = -1; // in UTF-16 units from 0
    int Lungime = 0;
};
// The first match without regard to case and marks. Place and length are those in `text`, marks included.
TPozitieText CautaTextNLS(const QString& text, const QString& cautat, bool laInceput);

// ---- Offers and reports ----
bool EsteTextDeTradus(const QString& text); // whether a text of a report template should be offered for translation

// 1 to 64 printable ASCII characters without quotes, semicolon and backslash. The identifier goes into SQL texts and
// file names, and this test is what keeps them safe: never loosen it.
bool EsteIDUnicOfertaValid(const QString& id);
void VerificaIDUnicOferta(const QString& id); // raises EDoNotSendException when it is not valid
