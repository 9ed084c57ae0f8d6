// Glass units, colours and options as the editors of windows and panels offer them to the user.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "design/definitions/parts/Termopan.h"

#include <array>
#include <optional>

class TBazaDateCDS;
class TFereastraUsa;
class TNVEngine;

// Returns the glass unit of that name and the names of its five layers. An unknown one has only its name.
std::pair<TTermopan, std::array<QString, 5>> TermopanDinCatalog(TNVEngine& engine, const QString& denumire);
std::optional<TTermopan> TermopanDupaNume(TNVEngine& engine, const QString& denumire); // nothing for an unknown one

// The four names of a colour in the user's language, and back.
TCuloareSimplu CuloareTradusa(TNVEngine& engine, const TCuloareSimplu& culoare);
TCuloareSimplu CuloareDinTraducere(TNVEngine& engine, const TCuloareSimplu& tradusa);

// Adds the options that its sub-series selects by default to the window, and leaves the catalogue on its series.
void BifeazaOptiunileImplicite(TFereastraUsa& fer, TBazaDateCDS& catalog);
