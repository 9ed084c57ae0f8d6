// The additional profiles of one side of a window or panel: frame extensions, lips and accessories, stacked from the
// frame outwards, and how they pass over those of the neighbouring sides at the corners.
#pragma once

#include "design/definitions/parts/ProfilSupLatura.h"

#include <memory>
#include <vector>

class TFereastraUsa;
class TLatura;
class TObjComanda;

NV_ENUM(TImbProfileSup, // the corner between an earlier and a later list of additional profiles
        ips1Complet,    // the earlier one runs through
        ips2Complet,    // the later one runs through
        ips12Complet)   // a mitre

using TArrayOfTProfilSupLatura = std::vector<TProfilSupLatura*>;

// Gives an additional profile new ids from its owner's counter: its own, those of its steels and functions, no beads.
void GenereazaIDuriProfilSup(TProfil& Profil, TObjComanda& Parinte);

// Owned by its side; owns its profiles. INDEXES RUN FROM 1, next to the frame, to Count. Of a collinear run of sides
// only the first side's list takes part in corners. The geometry is valid after TProfileSupPeLaturi::Recalculeaza; its
// queries throw for an index outside the list.
class TProfileSupLatura {
public:
    TProfileSupLatura(TLatura* ALaturaParinte, bool ASpreInterior, TObjComanda* AParinteObj);
    ~TProfileSupLatura();

    bool FSpreInterior;       // stacked towards the inside; the same on all sides of a shape
    TObjComanda* FParinteObj; // the window or panel
    TLatura* FLatura;
    TProfileSupLatura *FPrSupSt = nullptr, *FPrSupDr = nullptr; // of the previous and the next side

    // ---- Changes that mark the owner ----
    // Appends it and, once the neighbours are linked, sets its overlaps. Returns the profile.
    TProfilSupLatura* Add(std::unique_ptr<TProfilSupLatura> AProfilSup, bool swGenereazaIDUnicProfil);
    // Without AStergeOriceTip a lip stays, and so does an accessory that is still in the owner's list. Returns whether
    // it was deleted.
    bool Delete(int AIndex, bool AStergeOriceTip);
    void DeleteAll();
    void SeteazaCodUnicElement(int AIndex, int CodUnicElm);

    // ---- Changes that mark nothing ----
    // Copies of Source's profiles replace its own; with new ids the owner's accessories follow their profiles.
    void Assign(const TProfileSupLatura& Source, TObjComanda* AParinteObj, int ANrLatura, bool swGenereazaIDUnicProfil);
    void SeteazaTotatePrSupSt(int Value); // the overlap of every profile at its start, at its end
    void SeteazaTotatePrSupDr(int Value);
    void SeteazaTotateSuduraSt(bool Value); // the weld flag of every profile
    void SeteazaTotateSuduraDr(bool Value);
    void SchimbaCuloarePlacare(const TCuloare& Culoare);
    // Shortens the profiles of its start corner until no two of them run through each other.
    void CorecteazaSuprapuneri(bool AStangaEsteMaiImportanta);

    // ---- Its profiles; -1 or null when there is none. A real profile is neither a lip nor an accessory. ----
    int Count() const { return int(FProfile.size()); }
    TProfilSupLatura* GetProfile(int AIndex) const;
    TArrayOfTProfilSupLatura ListaProfile() const;
    int IndexProfil(const TProfilSupLatura* APrSupL) const;
    int IndexProfilDupaCod(const QString& ACod) const;
    int IndexProfilDupaID(int AIDUnicPr) const;
    int NrProfileVizibile() const;       // visible real profiles
    int NrProfileSauAccVizibile() const; // visible ones that are no lips
    int PrimulIndexProfil() const;       // the first real profile, visible or not
    int PrimulIndexProfilSauAccVizibil() const;
    int UltimulIndexProfilSauAccVizibil() const;
    TProfilSupLatura* PrimulProfil() const { return GetProfile(PrimulIndexProfil()); }
    TProfilSupLatura* PrimulProfilSauAccVizibil() const { return GetProfile(PrimulIndexProfilSauAccVizibil()); }
    TProfilSupLatura* UltimulProfilSauAccVizibil() const { return GetProfile(UltimulIndexProfilSauAccVizibil()); }
    double C_Total() const { return C_TotalPart(Count()); }     // height of the visible profiles
    double C_TotalPart(int AIndex) const;                       // of those up to AIndex
    TFereastraUsa* FereastraDeCareAparinte(int AIndexPr) const; // the window that delivers the profile; may be null

    // ---- Corners ----
    TProfileSupLatura* CelMaiDinStColiniar();               // the first list of its collinear run
    TProfileSupLatura* PrSupSt_CelMaiDinStColiniar();       // its neighbour at the start corner
    TProfileSupLatura* PrSupDr_SarindIntaiPesteColiniare(); // its neighbour at the end corner
    TImbProfileSup GetImb1();                               // the joint at the start, at the end
    TImbProfileSup GetImb2();
    // The code of the neighbour's profile that covers the start, the end of this one; empty for none.
    QString CodPrStCarePicaPeAcesta(int AIndex);
    QString CodPrDrCarePicaPeAcesta(int AIndex);
    // Every profile below it overlaps less at the start, at the end.
    bool ProfileleDedesuptAuSuprStMaiMicDecat(int AIndex) const;
    bool ProfileleDedesuptAuSuprDrMaiMicDecat(int AIndex) const;

    // ---- Geometry of one profile: mm, degrees, square metres ----
    double LungPr(int AIndex) const; // outer length, along the arc
    double LungInteriorPr(int AIndex) const;
    double CoardaCerc(int AIndex) const { return LungPr(AIndex); }
    double HBolta(int AIndex) const; // arch height and radius of the outer edge
    double RazaCerc(int AIndex) const;
    double Unghi1Pr(int AIndex, bool swInclusivLaBolta) const; // cutting angles
    double Unghi2Pr(int AIndex, bool swInclusivLaBolta) const;
    double SuprafataMP(int AIndex) const;
    double SuprafataMPTotal() const; // of the visible profiles

private:
    TProfilSupLatura& Profil(int AIndex) const;
    void RefaceTotalurile();

    std::vector<std::unique_ptr<TProfilSupLatura>> FProfile; // profile 1 first
};
