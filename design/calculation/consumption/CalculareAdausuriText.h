// Evaluates markup texts: named variables, one a line, each an expression over those above it.
//
//     Baza = Profile + Geam; // a comment
//     Total "Name to show" = Baza * 110%
//
// Lines end at CR, LF or ";". A line that begins with "-" or "|" is a separator. Letter case counts in names.
#pragma once

#include "design/definitions/orders/Variabila.h"

#include <QStringList>
#include <functional>
#include <optional>

class TDataSet;
class TNVEngine;
class TNVTrsStringsV2;

// Owned by the engine. Errors of a text are never thrown: Err tells the last one.
class TCalculareAdausuriText {
public:
    explicit TCalculareAdausuriText(TNVEngine* engine);
    explicit TCalculareAdausuriText(const TNVTrsStringsV2& mesaje) : FRS(&mesaje) {} // without an engine

    // Returns the text's separators and variables, with values rounded to Precizie decimals; nothing after an error.
    // With IgnoraEroriEvaluare an expression that cannot be evaluated counts 0, and after a duplicate or unknown name
    // the remaining variables are returned uncomputed. A line that divides by zero is an error; with
    // DivizorZeroDaZero it counts 0.
    std::optional<TArrayOfTVariabila> EvalueazaExpAdausuri(const QString& TextAdausuri, int Precizie,
                                                           bool IgnoraEroriEvaluare, const QString& ASubSerie = {},
                                                           bool DivizorZeroDaZero = false);
    const QString& Err() const { return FErr; } // empty when the last text had no error

    // Checks a text for an editor, with every markup category at 1 and the lines of sVarSuplimentare in front.
    // AOnError, which may be empty, gets the place to mark when the fault lies in the text itself.
    void VerificaAdausuri(const QString& ATextAdausuri, int Precizie, TDataSet& cdsCatAdausuri,
                          const QString& sVarSuplimentare, const std::function<void(int Pos, int Len)>& AOnError);

    // Returns the line that defines a variable. Characters that would end the name to show become blanks.
    static QString LinieVariabila(const QString& Cod, const QString& Denumire, double Valoare);

    // Gives the "PRICEVAR_Name = …" declarations of an accessory script the expressions that the markup text has for
    // those names.
    static void PreiaPriceVarScript(QStringList& ScriptText, const QString& TextAdausuri);

private:
    const TNVTrsStringsV2* FRS;
    QString FErr;
    int FErrPos = 0, FErrLen = 0; // of the text at fault, from 1
};
