// Length adjustments of a profile's steels. A steel may be asked to be longer or shorter than the profile's steel
// length; the first one that remains leads, and the row's steel length and set-backs are its own. Lengths are mm.
#pragma once

#include "design/calculation/cutting/DateDimDeb.h"

class IFunctiiNV;
class TNVTrsStringsV2;

// The steels of one piece, with the values that follow their leader.
struct TOteluriDeAjustat {
    TArrayOfTCodOtelDXF& CodO;
    TDimensiuni_DimDebGen& Dim; // LungO, C_OtelA and C_OtelB
    double& LungO_Nerotunjit;
    double& CotaManerO; // 0: no handle
    bool CotaManerODinCapatB = false;
    double LungOBruta = 0, LungO_NerotunjitBruta = 0; // the two lengths before any deviation and rounding
    int Conducator = -1;                              // the steel whose deviations the lengths hold; -1: any
    bool FaraCeleExcluse = false;                     // steels that are left out of cutting are dropped
    bool LaIntreg = false;                            // lengths are whole millimetres, else hundredths
    QString Apelant{};                                // names the profile in warnings
    TStringTreeNode* Nod = nullptr;                   // takes them
};

// Drops the steels that have no length left, with those that depend on them, and applies the leader's adjustment.
// Returns the adjustments of the others, none when no steel has one; nothing, with an empty list, when no steel remains.
std::optional<std::vector<TAjustareOtel>> AjusteazaLungimiOtel(TOteluriDeAjustat Oteluri, const IFunctiiNV& Functii,
                                                               const TNVTrsStringsV2& RS);
