// The three steps in which a consumption run asks the optimisers, before it charges any position. Each works on the
// order's own engine.
#pragma once

class IGenericProgressBar;
class TComandaCFU;

// Fills the order's FNecesarProfile with the whole bars that it needs. The caller has looked at the setting and the switch.
void OptimizareProfilePentruNecesar(TComandaCFU& Comanda);
// Fills the link engine's FcdsPierderiP from the order's cutting dimensions, then renews the cross-sections.
void OptimizareProfilePentruConsum(TComandaCFU& Comanda);
// Fills the link engine's FcdsPierderiG and the order's FGeamOpti. The progress sink may be null.
void OptimizareGeamPentruConsumInAtrium(TComandaCFU& Comanda, IGenericProgressBar* Progres);
