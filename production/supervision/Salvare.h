// Storing what several lists still hold when their window closes.
#pragma once

#include "production/supervision/Asezare.h"

#include <vector>

// An error names the list.
void SalveazaLista(const QString& nume, const TActiune& salveaza);
// Runs each of them, whatever becomes of the others; then raises what was refused.
void SalveazaToate(const std::vector<TActiune>& salvari);
