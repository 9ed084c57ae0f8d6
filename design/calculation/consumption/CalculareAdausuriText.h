// Evaluates markup texts: named variables, one a line, each an expression over those above it.
#pragma once

#include <QStringList>

class TNVEngine;

class TCalculareAdausuriText {
public:
    explicit TCalculareAdausuriText(TNVEngine* engine) : FNVEng(engine) {}

    // Gives the "PRICEVAR_Name = …" declarations of an accessory script the expressions that the markup text has for
    // those names.
    static void PreiaPriceVarScript(QStringList& ScriptText, const QString& TextAdausuri);

protected:
    TNVEngine* const FNVEng;
};
