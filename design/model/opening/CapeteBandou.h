// A bar's record holds many pairs of end points: its axis and its two faces, each where it meets one line of the sides.
// This names those groups of fields, so that one piece of code computes and reads them all.
#pragma once

#include "design/model/IntersectiiLaturi.h"
#include "design/model/shape/ImpartLat.h"

#include <initializer_list>

struct TCapeteBandou {
    TDirBandou Fata;
    TTipCotaProfil CotaBandou, CotaLaturi; // the line of the bar, and that of the sides which it meets
    double TImpartLat::*X1, TImpartLat::*Y1, TImpartLat::*X2, TImpartLat::*Y2;
    TLatura *TImpartLat::*Latura1, *TImpartLat::*Latura2;

    TPunctPeLatura Capat1(const TImpartLat& Bandou) const { return {{Bandou.*X1, Bandou.*Y1}, Bandou.*Latura1}; }
    TPunctPeLatura Capat2(const TImpartLat& Bandou) const { return {{Bandou.*X2, Bandou.*Y2}, Bandou.*Latura2}; }
    void Scrie(TImpartLat& Bandou, const TPunctPeLatura& P1, const TPunctPeLatura& P2) const;
};

// clang-format off
#define NV_CAPETE(Nume, Fata, CotaBandou, CotaLaturi, Punct, Latura)                                         \
    inline constexpr TCapeteBandou Nume = {Fata, CotaBandou, CotaLaturi,                                     \
        &TImpartLat::X1##Punct, &TImpartLat::Y1##Punct, &TImpartLat::X2##Punct, &TImpartLat::Y2##Punct,      \
        &TImpartLat::LatInt1##Latura, &TImpartLat::LatInt2##Latura}
NV_CAPETE(CapeteAx,      dbndAx, cp0,     cp0,        ,    );
NV_CAPETE(CapeteAxTotal, dbndAx, cp0,     cpTotal, T,   T  );
NV_CAPETE(CapeteSt,      dbndSt, cpTotal, cpTotal, st,  St ); // as of the division
NV_CAPETE(CapeteDr,      dbndDr, cpTotal, cpTotal, dr,  Dr );
NV_CAPETE(CapeteStInt,   dbndSt, cpInt,   cpInt,   stI, StI);
NV_CAPETE(CapeteDrInt,   dbndDr, cpInt,   cpInt,   drI, DrI);
NV_CAPETE(CapeteStGeam,  dbndSt, cpGeam,  cpGeam,  stG, StG);
NV_CAPETE(CapeteDrGeam,  dbndDr, cpGeam,  cpGeam,  drG, DrG);
NV_CAPETE(CapeteStTotal, dbndSt, cpTotal, cpTotal, stT, StT);
NV_CAPETE(CapeteDrTotal, dbndDr, cpTotal, cpTotal, drT, DrT);
NV_CAPETE(CapeteSt0,     dbndSt, cpTotal, cp0,     St0, St0);
NV_CAPETE(CapeteDr0,     dbndDr, cpTotal, cp0,     Dr0, Dr0);
#undef NV_CAPETE
// clang-format on

// Both walk the ring from Start, and answer false when a line does not meet it twice.
// Stores the ends of the axis, which lies on the line DreaptaImp, and its angle at end 2.
bool CalculeazaAxaBandou(TImpartLat& Bandou, TLatura* Start);
// Stores those groups, from the axis.
bool CalculeazaCapeteBandou(TImpartLat& Bandou, TLatura* Start, std::initializer_list<TCapeteBandou> Grupe);

// Returns the record with which a bar of that opening is cut. Near a corner the profile of a side that only an outer
// opening still has may reach past the side that a straight bar meets: the bar then ends on that profile. A false
// mullion ends with its sashes.
TImpartLat BandouDeTaiat(const TOchi& Ochi, const TImpartLat& Bandou);

// Returns the line that leaves the side at that distance from its start, at that angle in degrees.
TEcuatieDreapta DreaptaLaUnghiDeLatura(const TLatura& Latura, double Distanta, double Unghi);
