// The drawers in which cut pieces wait: for each piece of a window one for its outer frame, one for each sash, one for
// the bars of each divided ring and one for the beads of each glass. Their numbers are stored on the model as lists.
#pragma once

#include <QString>
#include <vector>

class TComandaCFU;
class TDataSet;
class TFereastraUsa;
class TNVEngine;

// Numbers the drawers of the windows from 1, in the order that the current machine's switches ask for. SetariMasini,
// which may be null, gives the sizes of its racks.
void AtribuieSertare(TNVEngine& NVEngine, const TDataSet* SetariMasini, const std::vector<TComandaCFU*>& Comenzi,
                     const std::vector<TFereastraUsa*>& FerUsi);

QString ListaNumere(int Start, int Numar);                 // "4, 5, 6"; empty for no numbers
int NumarDinListaSertare(const QString& Lista, int Index); // 0 when the list has no such item
// Returns the counter if it is the first drawer of a rack of that size, else the first drawer of the next rack.
int AliniazaLaRastel(int Contor, int MarimeRastel);
