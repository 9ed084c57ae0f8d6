// The performance values of a position for offers and lists: thermal transmittance Uw (EN ISO 10077-1), solar factors
// (EN 13363-1), sound insulation, light values, and the descriptive parameters of its typology.
#pragma once

#include "design/definitions/parts/Termopan.h"

#include <QStringList>
#include <array>

class TBazaDateCDS;
class TFereastraUsa;
class TNVEngine;
class TObjComanda;

// Transmittances in W/(m²K), areas in m², lengths in m, factors as fractions.
struct TDetaliiUwSw {
    double Uf_mediu = 0, Af = 0;                           // frame: mean transmittance, area
    double Ug_mediu = 0, Ag = 0;                           // glass
    double PSIg_mediu = 0, Lg = 0;                         // glass edge: mean linear transmittance, length
    double Aw_total = 0;                                   // Af + Ag
    double Sf_mediu = 0, Sg_mediu = 0, Sw_FactorSolar = 0; // solar factors of frame, glass and window
    double alfa_FactorAbsorbtieExt = 0;                    // absorption of the frame's outside colour
    double g_FactorSolarTotal = 0;                         // solar energy transmittance with the shading device
    // Absorption, reflection and transmission of that device.
    double Acc_alfa_FactorAbsorbtieExt = 0, Acc_rho_FactorReflexieExt = 0, Acc_tau_FactorTransmisieExt = 0;
};

// Sound reduction index and its spectrum terms, dB: of the window, and of its weakest glass unit.
struct TDetaliiFonic {
    int Rw = 0, C = 0, Ctr = 0;
    int Term_Rw = 0, Term_C = 0, Term_Ctr = 0;
};

// Light transmission and total solar energy transmittance of the glass.
struct TDetaliiPropRad {
    float TransLuminoasa = 0, PermLaEnergTotala = 0;
};

// The descriptive parameters P0 to P20 and the names of typologies; each list holds a text once.
struct TParamPerformanta {
    std::array<QStringList, 21> P;
    QStringList Tipologie;

    QString P_AsString(int Index) const { return P.at(size_t(Index)).join(u", "_s); }
    QString Tipologie_AsString() const { return Tipologie.join(u", "_s); }
};

// Missing catalogue data gives values of 0, never an error. Nothing is rounded.
class TCalculTransmitanta {
public:
    struct TRezultat {
        double Uw = 0;
        TDetaliiUwSw DetaliiUwSw;
        TDetaliiFonic DetaliiFonic;
        TDetaliiPropRad DetaliiPropRad;
        TParamPerformanta ParamPerformanta;
    };
    // Computes the values of a window, door or panel and stores Uw on it. Changes the catalogue's selected series.
    static TRezultat Transmitanta(TObjComanda& Obj);

    // Returns the code under which the catalogue describes a window of this build; 0 for none.
    static int CodTipologie(TFereastraUsa& Fer);

private:
    explicit TCalculTransmitanta(TObjComanda& Obj);

    void Calculeaza();
    bool CitesteGeamurile(); // false when a glass type is not in the catalogue
    void CalculeazaUw(bool ProfileValide);
    void CalculeazaFactoriiSolari();
    void CalculeazaUmbrirea(); // with the shading device
    void CalculeazaFonic();
    void CalculeazaLumina();
    void AdaugaParamPerformanta(TFereastraUsa& Fer);

    TNVEngine* const FNVEng;
    TBazaDateCDS& FTabConsDeb;
    TObjComanda& FObj;
    TListaSuprafeteTermopan Lista; // the position's glass surfaces
    TRezultat FRezultat;
};
