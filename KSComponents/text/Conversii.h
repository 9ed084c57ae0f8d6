// Numbers, dates and variants as texts and back. What is stored has "." as decimal separator; the process's own
// separator (FormatSettings) is read as well where a user may have typed the text. Only what says so raises
// (EConvertError).
#pragma once

#include "platform/base/Formate.h"

#include <QString>
#include <QVariant>

// ---- Integers and Booleans ----
QString IntInText(qint64 n);
int TextInIntDef(const QString& text, int implicit); // the default for an empty text; raises for one that is no integer
int TextInInt(const QString& text);                  // the same with default 0
int IntregDinText(const QString& text);              // raises also for an empty text
bool EsteIntreg(const QString& text);                // of 32 bits
QString BoolInText(bool b);                          // "1" or "0"
bool TextInBool(const QString& text, bool implicit = false); // above 0 is true; the default when no integer

// ---- Real numbers to texts ----
QString FloatInTextPunct(double x);                        // for stored files: reads back to the same value
QString FloatInTextCuSeparator(QChar separator, double x); // always 15 digits

// ---- Texts to real numbers ----
bool EsteNumar(const QString& text);          // with "." or with the process's separator
double TextPunctInFloat(const QString& text); // that number; 0 when it is none
double TextPunctInFloatDef(const QString& text, double implicit);
double TextInFloatDef(const QString& text, double implicit,
                      const TFormatSettings& f = FormatInvariant()); // f's separator only
double TextInFloatNAN(const QString& text, double implicit = 0);     // "NAN" gives the default, "INF" the largest float
double TextInFloatCuFormat(const QString& text, const TFormatSettings& f); // "." and "," both serve; raises
double TextInFloatCuFormatDef(const QString& text, const TFormatSettings& f, double implicit);

// ---- Dates ----
QString DataOraInText(TDateTime t); // "yyyy.mm.dd hh:nn:ss:zzz"
// Read by fixed positions; missing parts count 0, year 0 gives no date, an impossible date or time raises.
TDateTime TextInDataOra(const QString& text);

// ---- Variants ----
QString VariantFloatInText(const QVariant& v);    // empty for Null
QVariant TextInVariantFloat(const QString& text); // Null for an empty text and "NAN"

// A value as text beside the name of its type: "bool", "int", "float", "datetime", "null", "string".
struct TTextCuTip {
    QString Text;
    QString Tip;
};
TTextCuTip VariantInTextCuTip(const QVariant& v, bool nullCaString); // with the flag Null is an empty "string"
// The reverse; an unknown type name gives Null with the flag, else the text. Raises for an "int" or "datetime" that is
// none.
QVariant TextCuTipInVariant(const QString& text, const QString& tip, bool altTipNull);
