// The measures of a whole window or panel that the rules "Obiect" and "MLObj" count by.
#pragma once

#include <QString>

#include <optional>

class TLegaturi;

enum class TCititorMasuri { Obiect, MLObj }; // each knows some words of its own

// The measure of the current window times that of the current panel; a missing one counts 1. Nothing for an unknown
// word.
std::optional<double> MasuraPozitiei(const TLegaturi& L, const QString& Cuvant, TCititorMasuri Cititor);
