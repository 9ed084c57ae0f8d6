// The T joints of a piece: where bars end on it and where hardware and blockers are mounted on it, for machining and
// labels. A joint's place is measured from one end of the cut piece. Lengths are mm.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/parts/OtelDebitare.h"

class TLatura;
class TOchi;

// Keeps the list sorted. A joint with the place and angle of the first one that does not lie before it is left out.
void InsereazaLegT(TArrayOfLegT& Lista, const TLegT& Legatura);

// Returns the joints of the bars inside the opening that end on the side, which runs from Start to Capat. The cut piece
// ends Distanta beyond Capat.
TArrayOfLegT LegTBandouri(const TOchi& Ochi, const TLatura& Latura, TKSPointD Start, TKSPointD Capat, double Distanta);

// Adds the hardware of a side whose cut piece ends Distanta beyond it. PeToc: what the sashes beside it mount on it,
// blockers included; else what is mounted on the sash of which it is a side.
void AdaugaLegTFeronerie(TArrayOfLegT& Lista, const TOchi& Ochi, const TLatura& Latura, bool PeToc, double Distanta);

QString LegTInText(const TArrayOfLegT& Lista); // as TextInLegT reads it
