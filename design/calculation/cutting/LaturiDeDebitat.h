// The sides of a shape as they are cut: an arch may be bent in one piece with the straight sides beside it.
#pragma once

#include "design/calculation/cutting/DateDimDeb.h"

class TFormaNereg;
class TLatura;
struct TCuttingLengths;

std::vector<TLatura*> LaturiDeLaSus(const TFormaNereg& Forma); // all, clockwise from the top one
// Returns those of them that make a piece of their own. FaraBolte: arches are left out.
std::vector<TLatura*> LaturiDeDebitat(const TFormaNereg& Forma, bool FaraBolte);

// The sides on which the piece of a side begins and ends: itself, or those that are bent with it.
struct TCapeteBara {
    explicit TCapeteBara(const TLatura& Latura);

    const TLatura &Prima, &Ultima;
    double LungCuplate = 0; // of the two, where they are other sides
};

// Returns the bar of a sash side. AdausLaBolte is added at both ends of an arch that is cut square.
TCuttingLengths BaraLaturaCercevea(const TLatura& Latura, bool swUnghiLaBolte, double C_Sudura90, double AdausLaBolte);

// Returns the lengths, angles and allowances of a bar as the dimensions of its piece; the steel and the arch stay 0.
TDimensiuni_DimDebGen DimensiuniDinBara(const TCuttingLengths& Bara, double C_Total);
// Returns the set-back of a steel at a cut: Distanta / tan(Unghi) + Adaus, or 1 where that leaves none.
double CotaOtelLaUnghi(double Distanta, double Unghi, double Adaus = 0);
