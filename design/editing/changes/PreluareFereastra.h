// What a window that is built anew takes over from the old one, whether it gets another size or its first outline.
#pragma once

#include "design/model/window/FereastraUsa.h"

// Returns the sides with their profiles and angles; nothing is computed.
std::unique_ptr<TFormaNereg> CopiazaLaturile(const TFormaNereg& forma);

// Its order, panel, pieces and location: what openings and sashes ask about while they are built.
void PreiaLocul(TFereastraUsa& noua, TFereastraUsa& veche);
void PreiaTexteleSiPreturile(TFereastraUsa& noua, TFereastraUsa& veche);
void PreiaOptiunile(TFereastraUsa& noua, TFereastraUsa& veche);

void PreiaUmplutura(TOchi& nou, TOchi& vechi); // of a leaf: glass unit and glazing bars
void PreiaSetarileOchiului(TOchi& nou, const TOchi& vechi);
TCerceveaNoua CerceveaCaInOchiul(TOchi& vechi); // REQUIRES a sash in that opening
