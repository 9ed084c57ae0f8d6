// The older layout of a window's additional profiles: one list for each of four sides and a joint at each corner. Old
// order files hold it; a window with a shape moves the profiles to its sides (ProfileSupPeLaturi.h) after reading.
#pragma once

#include "design/model/accessories/ProfileSupLatura.h"

class TProfileSup4Laturi;

// The profiles of one side, indexed from 0, from the frame outwards. The lists run clockwise: the top one starts at the
// top-left corner. Changes keep the window's total size and mark it; they ignore an index outside the list.
class TProfileSup {
public:
    TProfileSup(TProfileSup4Laturi* ParinteProfileSup, TPozitieProfilSDSJ Poz);

    std::vector<TProfilSup> FProfile;
    TFereastraUsa* FParinteFerUsa;
    TProfileSup4Laturi* FParintePrSup;
    TPozitieProfilSDSJ FPozitie;

    int Count() const { return int(FProfile.size()); }
    TProfilSup GetProfile(int Nr) const; // an empty record outside the list
    void SetProfile(int Nr, const TProfilSup& Value);
    void Add(const TProfilSup& Pr, bool swGenereazaIDUnicProfil);
    void Assign(const TProfileSup& Pr, bool swGenereazaIDUnicProfil); // appends its profiles
    void Delete(int Nr);
    void Clear();
    void Set_CotaImbSt(double Value); // what every profile is shortened by at its start, at its end
    void Set_CotaImbDr(double Value);
    void SeteazaCodUnicElement(int Index, int CodUnicElm);
    void SchimbaCuloarePlacare(const TCuloare& Culoare);

    // The height of the visible profiles: when they lie outside, when they lie inside, in either case.
    double C_TotalExt() const;
    double C_TotalInt() const;
    double C_TotalIntSauExt() const;
    int NrProfileVizibile() const;
    int PrimulNrProfilVizibil() const; // -1 when none is visible
    TProfilSup PrimulProfilVizibil() const { return GetProfile(PrimulNrProfilVizibil()); }
    double Lung(int Nr) const; // outer length, mm
    double LungInterior(int Nr) const;
    double SuprafataMP(int Nr) const; // its face, square metres
    double SuprafataMPTotal() const;  // of the visible ones; 0 when they lie inside
    int Unghi1() const;               // cutting angle at the start, at the end: 45 or 90
    int Unghi2() const;

private:
    bool EsteOrizontala() const { return FPozitie == ppSus || FPozitie == ppJos; }
    void AdaugaLaTotal(const TProfilSup& Pr, int Semn);
};

// Owned by its window.
class TProfileSup4Laturi {
public:
    explicit TProfileSup4Laturi(TFereastraUsa* AParinteFerUsa);
    TProfileSup4Laturi(const TProfileSup4Laturi&) = delete;
    TProfileSup4Laturi& operator=(const TProfileSup4Laturi&) = delete;

    TFereastraUsa* FParinteFerUsa;
    TImbProfileSup FImbJosDr = ips1Complet, FImbJosSt = ips1Complet, FImbSusSt = ips1Complet, FImbSusDr = ips1Complet;
    TProfileSup FSus, FDr, FJos, FSt;
    bool FSpreInt = false; // the profiles lie towards the inside of the frame

    void Assign(const TProfileSup4Laturi& Source, bool swGenereazaIDUnicProfil); // appends; takes joints and direction
    TProfileSup* ProfilSupDupaPozitie(TPozitieProfilSDSJ Pos);                   // null for ppNu
    TProfileSup* ProfilSupDupaNrLatura(int Nr); // by the number of the window's side; may be null
    TProfileSup& StPrivitor();                  // on the viewer's left, right
    TProfileSup& DrPrivitor();

    void SetImbSusSt(TImbProfileSup Value); // these mark the window
    void SetImbSusDr(TImbProfileSup Value);
    void SetImbJosSt(TImbProfileSup Value);
    void SetImbJosDr(TImbProfileSup Value);
    void SetSpreInt(bool Value);
    void RecalculeazaTotalWidthTotalHeightFer(); // the window's total size
    void RecalculeazaCoteProfileSup();           // what the corners take off every profile
    void ReseteazaCodUnicElement();
};
