// What all who read a profile from its row in the catalogue's profile table have in common.
//
// A missing column throws EDatabaseError; only those of bottom profiles, of false mullions and C_LuftSpreToc may be missing.
#pragma once

#include "design/definitions/Enumerari.h"

class TDataSet;
struct TProfil;

void CitesteTipulProfilului(TProfil& profil, const TDataSet& rand); // its kinds and directions

// Depth, rebate, steel set-back and glass line. A bottom profile may have a glass line of its own.
void CitesteCoteleSectiunii(TProfil& profil, const TDataSet& rand, TPozitieProfilSDSJ pozitie);

// The same with lip, gaskets, threshold and air gaps: all dimension lines but the total width, of which a row may allow
// several. A bottom profile may have an air gap of its own.
void CitesteCoteleProfilului(TProfil& profil, const TDataSet& rand, TPozitieProfilSDSJ pozitie);

// What the two ends of a bar have until the fastening rules decide. REQUIRES its C_Otel.
void CitesteCapeteleBarei(TProfil& profil, const TDataSet& rand);
