// The filling of an opening, and the glass surfaces that thermal and acoustic calculations sum.
#pragma once

#include "design/definitions/Enumerari.h"
#include "platform/base/Color.h"

#include <QString>
#include <vector>

class TDataSet;

// A plain value; order files store its fields under their names.
struct TTermopan {
    QString Cod;      // stock code
    QString Denumire; // the key in the table of glass units; begins with the thickness in two digits
    TColor Culoare = clWhite;
    int Grosime = 0;           // mm, of the unit
    int GrosimeSticla = 0;     // mm, of its glass
    int Gramaj = 0;            // grams per square metre
    bool EsteTermLaMP = false; // priced per square metre
    TTipGeam Tip = TTipGeam::Termopan;
    QString CodAcc; // accessory that goes with the unit
    // Left by the last consumption run.
    QString SubPozitie, SubPozitie2, CodBare;
    double Materiale_Pret_Elm = 0, Materiale_GreutateKg_Elm = 0;
    bool FaraSprosuriInterioare = false; // the glass refuses inner glazing bars; not stored

    void Reset() { *this = TTermopan(); }
    static TTermopan Vid() { return {}; }
    // From the current row of a table of glass units. Missing columns count as empty, a closed or empty table gives the
    // empty record.
    void LoadFromDataSet(TDataSet& ds);
    static TTermopan CreateFromDataSet(TDataSet& ds);

    bool EsteTermopan() const { return Tip == TTipGeam::Termopan; }
    bool EstePanel() const { return Tip == TTipGeam::Panel; }
    void SetSubPozitie(const QString& s, const QString& s2) { SubPozitie = s, SubPozitie2 = s2; }
    void SetMateriale_Pret_Elm(double v) { Materiale_Pret_Elm = v; }
    void SetMateriale_GreutateKg_Elm(double v) { Materiale_GreutateKg_Elm = v; }

    friend bool operator==(const TTermopan&, const TTermopan&) = default;
};

// One glass surface, or the sum of those of one name.
struct TSuprafataTermopan {
    double SuprafataMP = 0, PerimetruML = 0; // visible area in m2, perimeter in m, times the number of pieces
    QString Denumire;
    bool UgDinAccesoriu = false;     // Ug comes from the script of an accessory: never summed with others
    double Ug = 0, Sg = 0, PSIg = 0; // thermal transmittance, solar factor, linear transmittance of the spacer
    int Fonic_Rw = 0, Fonic_C = 0, Fonic_Ctr = 0;     // sound insulation, its two adaptation terms, dB
    double TransLuminoasa = 0, PermLaEnergTotala = 0; // light and total energy transmission

    int Fonic_RwPlusCtr() const { return Fonic_Rw + Fonic_Ctr; }
};
using TListaSuprafeteTermopan = std::vector<TSuprafataTermopan>;
