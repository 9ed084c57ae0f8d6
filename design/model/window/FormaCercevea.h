// Fits the shape of a new sash into the opening that is to hold it.
#pragma once

#include "design/definitions/Enumerari.h"

class TFormaNereg;
class TOchi;

// Sets the air gaps of the sash's profiles. A side that is neither its top, bottom, left nor right one takes the gap of
// the one that it continues.
void PuneLuftulCercevelei(TOchi& ochi, TModDeschidere deschidere, TFormaNereg& cercevea);

// The sides of the sash pair with those of the opening's inner outline, from the first of each. Every side is moved to
// its place over its partner and gets its arch. One that the neighbouring profiles swallow is removed, when the sash
// still fits without it. Returns false for a sash that has no room in its opening.
bool PotrivesteFormaCercevelei(TFormaNereg& cercevea, TFormaNereg& interiorulOchiului);
// Where two sides in one line differ in width, a sash lies along the narrower one. Returns whether its rebate is still
// inside the wider one's.
bool IncapePesteTrepte(const TFormaNereg& cercevea, TOchi& ochi);
