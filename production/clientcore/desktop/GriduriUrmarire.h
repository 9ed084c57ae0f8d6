// The grids of the screens that track orders: their columns and cells as the tracking base wants them.
#pragma once

class TDBGrid;
class TNVTalvikWathBaza;

// Both grids forget the base when they end; the base must outlive their painting.
void PicteazaOferte(TDBGrid& grid, const TNVTalvikWathBaza& baza);
void PicteazaElemente(TDBGrid& grid, const TNVTalvikWathBaza& baza, bool pentruFerestre);

// Once their datasets are open and the user's columns restored:
void SeteazaColoaneFinale(TDBGrid& grid, const TNVTalvikWathBaza& baza);  // "Debitare (FinalFer12)"
void SeteazaColoanePosturi(TDBGrid& grid, const TNVTalvikWathBaza& baza); // posts by name, most others hidden
