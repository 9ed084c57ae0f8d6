// What the steel rules choose, for those who ask without adding anything.
#pragma once

#include "design/bom/rules/Regula.h"

struct TOtelDinRegula {
    QString Cod{}; // empty: none
    int Index = 0; // its place among all alternatives of the call; picks the line's ">DXF(" marker
};

// The steel that a call of a steel rule chooses in the current context. Nothing when the name is no such rule.
std::optional<TOtelDinRegula> AlegeOtel(TLegaturi& L, const TApelFunctie& Apel);

// The current steel length with the line's ">LEN(" marker and a further adjustment, mm. Nothing, with a message, when
// the adjustments leave no steel.
std::optional<double> LungimeOtel(TLegaturi& L, const QString& Cod, double AjustareSuplimentara);

// A steel given as "OTEL2(…)" or "OTEL3(…)" in place of a code.
bool EsteListaDeOteluri(const QString& Specificatie);
