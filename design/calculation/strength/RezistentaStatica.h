// The stiffness of bars and connecting profiles under wind: the pressure that each can carry with its steels before it
// bends too far, and the choice of a stronger steel where that is too little. Pressures are kN/m², lengths mm.
#pragma once

#include "design/definitions/Enumerari.h"

#include <QString>
#include <limits>
#include <optional>
#include <vector>

class TComandaCFU;
class TFereastraUsa;
class TNVEngine;
class TOchi;
class TPanou;
class TProfileleSeriei;
class TProfilLegatura;
class TRama;
class TStringTreeNode;
struct TProfil;

// What a bar carries: its span, and half the width of the pane on either side.
struct TIncarcareVant {
    double Deschidere = 0, SemiLatimeA = 0, SemiLatimeB = 0;
};

// Lives for one position. Writes the steels that it chooses, and the pressures of bars, into the model, and marks the
// position as verified; without SchimbaModelul it only rates the position as it stands.
class TRezistentaStatica {
public:
    static constexpr double FaraLimita = std::numeric_limits<double>::max(); // the result when nothing was checked

    // Warnings about the catalogue go under the node.
    TRezistentaStatica(TComandaCFU& Comanda, TProfileleSeriei& Profile, TStringTreeNode& NodWarn,
                       bool SchimbaModelul = true);

    // Return the smallest pressure that a bar or connecting profile carries.
    double VerificaRezistentaIyFerUsa(TFereastraUsa& Fer);
    double VerificaRezistentaIyPanou(TPanou& Panou);

    static double PresiuneVantNecesara(const TComandaCFU& Comanda); // by its mounting height
    // Returns what one member carries. Iy: moment of inertia, cm⁴. E: modulus of elasticity, N/mm².
    static double PresiuneAdmisa(double Iy, double E, const TIncarcareVant& Incarcare);

private:
    struct TProprietatiProfil { // a member of a bar: the profile itself, or one steel
        QString Cod{}, Denumire{}, FunctieDXFOtel{};
        double E = 0, Iy = 0;
        bool swIx = false; // Iy holds the steel's Ix
    };
    struct TSectiune {
        std::vector<TProprietatiProfil> Membri; // the profile, its steels by the link rules, and all that bends with it
        TProprietatiProfil OtelAles;            // carries nothing when none was chosen
        QString sArmaturi;                      // the steels to choose from: lines "code>DXF function"
    };
    struct TCapacitate {
        double WCalculat = 0;
        std::optional<TProprietatiProfil> OtelMaiBun{}; // with which it is reached, in place of the chosen one
    };

    double VerificaBandouriFerUsa(TFereastraUsa& Fer);
    double VerificaBandou(TOchi& Ochi, int Index);
    double LungimeBandou(TOchi& Ochi, int Index) const;
    void AdaugaCercevelelePeStulp(TSectiune& Sectiune, TOchi& Ochi, int Index);
    double VerificaProfilLegatura(TProfilLegatura& Legatura);

    // Nothing when the profile, the steel is not in the catalogue.
    std::optional<TSectiune> ProprietatiProfil(const TProfil& Profil, TOchi* Ochi, TPozitieProfilSDSJ Pozitie,
                                               double Lung);
    std::optional<TProprietatiProfil> ProprietatiOtel(const QString& Cod, const QString& FunctieDXF);
    // Adds the members of a ring's side, which bends with the bar that it lies on. The ring may be null.
    void AdaugaLaturaRamei(TSectiune& Sectiune, TRama* Rama, TPozitieProfilSDSJ Pozitie);
    double ModulElasticitate(const QString& NumeInMesaj); // of the profile table's current row

    static double PresiuneAdmisaProfile(const TSectiune& Sectiune, const TProprietatiProfil& OtelAles,
                                        const TIncarcareVant& Incarcare);
    // Tries stronger steels until the required pressure is reached under each of the loads.
    TCapacitate Intareste(const TSectiune& Sectiune, const std::vector<TIncarcareVant>& Incarcari);

    TNVEngine* const FNVEng;
    TComandaCFU& FComanda;
    TProfileleSeriei& FProfile;
    TStringTreeNode& FNodWarn;
    const double FWNecesar;
    const bool FSchimbaModelul;
};
