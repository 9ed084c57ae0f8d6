// The calls in link texts and in positioning and drawing functions, one a line:
// "Name(param, param) >DXF(…) >LEN(…) >POS(…) // remark".
#pragma once

#include "platform/base/StringList.h"

#include <QString>
#include <QStringList>

struct TApelFunctie {
    QString Nume;
    QStringList Param; // trimmed; "&#44;" in the text stands for a comma
};
// Text after the call's ")" is ignored. An empty name or a parenthesis that is not closed gives an empty name.
TApelFunctie ParseazaApelFunctie(const QString& text);

QString MarcajDXF(const QString& linie,
                  int index);            // "DXF(…)" of the marker at the index from 0; empty when there is none
QString MarcajPOS(const QString& linie); // ">POS(…)" of the first marker; empty when there is none

struct TMarcajLEN {
    double Valoare = 0; // mm
    int Stare = 0;      // 0 none or read, 1 malformed, 2 repeated: the first value counts
};
TMarcajLEN CitesteMarcajLEN(const QString& linie); // read after the line's call, in either letter case

QStringList ListaFunctiiScript(const TStringList& linii); // the names of declared procedures and functions, each once
