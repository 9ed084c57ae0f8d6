// The measures of a whole window or panel that the rules "Obiect" and "MLObj" count by.
#pragma once

#include <QString>

#include <optional>

class TLegaturi;

enum class TCititorMasuri { Obiect, MLObj }; // each knows some words of its own

// The measure of one piece of the current window, also of a panel's member, else of the current panel. Nothing for an
// unknown word.
std::optional<double> MasuraPozitiei(const TLegaturi& L, const QString& Cuvant, TCititorMasuri Cititor);
