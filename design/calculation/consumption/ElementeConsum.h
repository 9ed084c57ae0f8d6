// The steps that charge the elements of a position, from the position down. Each books its articles into the part tables
// under the link engine's current sub-position codes, for all pieces of the window, and reports what the catalogue lacks
// to the current error node. Those below the positions REQUIRE that the element's series is selected.
#pragma once

#include "design/calculation/consumption/ContextConsum.h"

// ---- Positions (ConsumPozitii.cpp); each leaves its rows in the order's tables ----

void ConsumPozitie(TContextConsum& c, TObjComanda& Obj);               // a window, door or panel, when it needs it
void ConsumAccesoriiComanda(TContextConsum& c);                        // the order's own accessories
void ConsumOptiuniFinale(TContextConsum& c, TFereastraUsa& Fereastra); // the final link texts of its options
// Warns of pieces in the order's cutting list that are longer than their longest bar (LungimiBare.cpp).
void VerificaLungimiBare(const TContextConsum& c);

// ---- Profiles (ConsumProfile.cpp) ----

// One piece of a profile. Element names its owner and place; the tables and lengths there are filled by ConsumProfil.
struct TRandProfil {
    TProfil Profil{};
    double Lungime = 0;             // mm; the cutting length replaces it when there is one
    double AdaosSudura = 0;         // welding allowance of both ends
    int NrTermopan = 0;             // filling number of a bead
    bool LivrareDinCatalog = false; // the catalogue says whether it is delivered mounted
    TProfilDeLegat Element{};
};
// Charges the profile by length, runs its link text, and adds its paint and its chosen steel.
void ConsumProfil(TContextConsum& c, TRandProfil Rand);
void ConsumImbinareColt(TContextConsum& c, TLatura& Latura); // the joint with its left neighbour

// The price of a profile, in its colours or without any, with the loss percentage of its price row.
struct TPretProfil : TPretCuValuta {
    double Pierdere = 0;
    TKSClientDataSet* Tabel = nullptr; // stands on the price row; null when there is none
};
TPretProfil PretProfil(const TContextConsum& c, const TProfil& Profil, const QString& Apelant);
TPretProfil PretProfil(const TContextConsum& c, const QString& Cod, const QString& Apelant);

// A gasket or small part from the profile table.
struct TPiesaDinProfile {
    QString Cod{};
    QString MesajLipsa{};     // for a code that the table lacks
    bool LaMetru = true;      // else it is counted, and its loss is only recorded
    TProfilDeLegat Element{}; // its pieces, length and place
};
void ConsumPiesaDinProfile(TContextConsum& c, TPiesaDinProfile Piesa); // nothing without a code

// ---- The window (ConsumFereastra.cpp) ----

// Rings, bars, fillings, gaskets and hardware of the sashes.
void ConsumElementeleFerestrei(TContextConsum& c, TFereastraUsa& Fereastra);
// The additional profiles on the outline of a window or of a panel; the other one is null.
void ConsumProfileSupLaturi(TContextConsum& c, TFormaNereg& Forma, int NrBuc, TOchi* Ochi, TPanou* Panou);

// ---- Fillings ----

void ConsumBagheteOchi(TContextConsum& c, TOchi& Ochi);  // beads, glass gaskets, adaptors (ConsumBaghete.cpp)
void ConsumSprosuriOchi(TContextConsum& c, TOchi& Ochi); // glazing bars (ConsumSprosuri.cpp)
void ConsumTermopan(TContextConsum& c, TOchi& Ochi);     // the glass unit and its layers (ConsumTermopan.cpp)
int GrosimeTermopanDinCatalog(TContextConsum& c, const QString& Denumire); // mm; 0 for an unknown glass unit

// ---- Sashes; Ochi holds the sash ----

void ConsumGarnituriBataie(TContextConsum& c, TOchi& Ochi); // rebate gaskets (ConsumGarnituri.cpp)
// The hardware set (ConsumFeronerie.cpp). Labour on the frame is booked under that ring's code and number. Throws for a
// sash whose set was never placed.
void ConsumFeronerieOchi(TContextConsum& c, TOchi& Ochi, const QString& SubPozitieToc, int NrRamaToc);
// Stands on the hardware article with that code, or with that former code.
bool CautaArticolFeronerie(const TContextConsum& c, const QString& Cod);
bool EsteGrupaFeronerie(const TDataSet& Articol); // its text lists other articles, and it is none itself

// ---- Drainage and installation (ConsumMontaj.cpp) ----

void ConsumScurgere(TContextConsum& c, TFereastraUsa& Fereastra);
void ConsumMontajFereastra(TContextConsum& c, TFereastraUsa& Fereastra);
void ConsumMontajPanou(TContextConsum& c, TPanou& Panou);

// ---- Accessories (ConsumAccesorii.cpp); one that is a profile selects its own series ----

void ConsumAccesorii(TContextConsum& c, TAccesorii& Accesorii);
