// The additional profiles of a whole window or panel. The lists belong to the sides of its shape; this holder links
// them, joins them at the corners, computes their points and what they add to the size, and draws them.
#pragma once

#include "design/model/ReferinteMotor.h"
#include "design/model/accessories/ProfileSupLatura.h"

class TFormaNereg;
class TVCLCanvasEml;
struct TAccesoriu;

// Owned by its window or panel. While the owner has no shape, or the shape no lists, every query answers "none" and
// every change does nothing. Points and totals are valid after Recalculeaza.
class TProfileSupPeLaturi : public TReferinteMotor {
public:
    explicit TProfileSupPeLaturi(TObjComanda* AParinteObj);

    TObjComanda* FParinteObj;
    // How far the profiles reach beyond the shape on each side, and how much they take inside it, mm.
    double FC_TotalExtSt = 0, FC_TotalExtDr = 0, FC_TotalExtSus = 0, FC_TotalExtJos = 0;
    double FC_TotalIntSt = 0, FC_TotalIntDr = 0, FC_TotalIntSus = 0, FC_TotalIntJos = 0;
    double C_TotalExtStPrivitor() const; // on the viewer's left

    void CreazaProfileSupLatura(); // gives every side a list and links the lists
    void CopiazaProfileSupLatura(const TFormaNereg& Source, bool swGenereazaIDUnicProfil); // side by side
    void Recalculeaza();            // overlaps, corner points and totals
    void CalculeazaC_TotalLaturi(); // the totals alone, and a window's total size
    void ReseteazaCodUnicElement();

    // ---- The lists ----
    TFormaNereg* FormaNereg() const; // the owner's shape
    TProfileSupLatura* St() const { return ProfilSupDupaPozitie(ppSt); }
    TProfileSupLatura* Dr() const { return ProfilSupDupaPozitie(ppDr); }
    TProfileSupLatura* Sus() const { return ProfilSupDupaPozitie(ppSus); }
    TProfileSupLatura* Jos() const { return ProfilSupDupaPozitie(ppJos); }
    TProfileSupLatura* ProfilSupDupaPozitie(TPozitieProfilSDSJ Pos) const; // of the first side of that edge
    TProfileSupLatura* Sel() const;                                        // of the selected side
    bool SpreInterior() const;                                             // stacked towards the inside
    void SetSpreInterior(bool Value);

    // ---- The profiles; by id: -1, ppNu, null or an empty record when there is none ----
    bool AreProfile() const; // a real one, visible or not
    int NrTotalProfile() const;
    TArrayOfTProfilSupLatura ProfileSupLaturi() const; // all, side after side
    int IndexProfilDupaID(int AID) const;              // in its side's list
    int NumarProfilDupaID(int AID) const { return IndexProfilDupaID(AID); }
    TPozitieProfilSDSJ PozitieProfilDupaID(int AID) const;
    TProfil* PProfilDupaID(int AID) const;
    TProfil ProfilDupaID(int AID) const;
    TProfilSupLatura* ProfilSupLaturaDupaID(int AIDProfil) const;
    TProfileSupLatura* ProfileSupLaturaDupaID(int AIDProfil) const;

    // ---- Corner joints. A change needs Recalculeaza to move the points. A setter returns the joint that was made:
    // profiles that must be cut square refuse a mitre. Any joint but a mitre clears the corner's weld. ----
    TImbProfileSup GetImb1(TProfileSupLatura* Pr) const; // at the list's start, at its end
    TImbProfileSup GetImb2(TProfileSupLatura* Pr) const;
    TImbProfileSup SetImb1(TProfileSupLatura* Pr, TImbProfileSup Value);
    TImbProfileSup SetImb2(TProfileSupLatura* Pr, TImbProfileSup Value);
    TImbProfileSup ImbSusSt() const { return ImbIntre(St(), Sus()); }
    TImbProfileSup ImbSusDr() const { return ImbIntre(Sus(), Dr()); }
    TImbProfileSup ImbJosDr() const { return ImbIntre(Dr(), Jos()); }
    TImbProfileSup ImbJosSt() const { return ImbIntre(Jos(), St()); }
    void SetImbSusSt(TImbProfileSup Value) { SeteazaColtul(St(), Sus(), Value); }
    void SetImbSusDr(TImbProfileSup Value) { SeteazaColtul(Sus(), Dr(), Value); }
    void SetImbJosDr(TImbProfileSup Value) { SeteazaColtul(Dr(), Jos(), Value); }
    void SetImbJosSt(TImbProfileSup Value) { SeteazaColtul(Jos(), St(), Value); }
    // Between an earlier list A and a later list B; leaves the weld alone.
    TImbProfileSup SeteazaImbIntre(TProfileSupLatura* A, TProfileSupLatura* B, TImbProfileSup Value);

    // ---- Corner welds; they mark nothing ----
    bool GetSudura1(TProfileSupLatura* Pr) const;
    bool GetSudura2(TProfileSupLatura* Pr) const;
    void SetSudura1(TProfileSupLatura* Pr, bool Value); // with the immediate neighbour, also a collinear one
    void SetSudura2(TProfileSupLatura* Pr, bool Value);
    bool SuduraSusSt() const { return SuduraIntre(St(), Sus()); }
    bool SuduraSusDr() const { return SuduraIntre(Sus(), Dr()); }
    bool SuduraJosDr() const { return SuduraIntre(Dr(), Jos()); }
    bool SuduraJosSt() const { return SuduraIntre(Jos(), St()); }
    void SetSuduraSusSt(bool Value) { SeteazaSuduraIntre(St(), Sus(), Value); }
    void SetSuduraSusDr(bool Value) { SeteazaSuduraIntre(Sus(), Dr(), Value); }
    void SetSuduraJosDr(bool Value) { SeteazaSuduraIntre(Dr(), Jos(), Value); }
    void SetSuduraJosSt(bool Value) { SeteazaSuduraIntre(Jos(), St(), Value); }
    static bool SuduraIntre(const TProfileSupLatura* A, const TProfileSupLatura* B);
    static void SeteazaSuduraIntre(TProfileSupLatura* A, TProfileSupLatura* B, bool Value);

    // ---- Drawing: only profiles on the outside ----
    void Deseneaza(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double ZoomX, double ZoomY,
                   bool AColor, double GrosimeLinii);
    // The hatched grille inside the drawn outline of a ventilation profile.
    void DeseneazaGrilaVentSusJos(TVCLCanvasEml& Suprafata, const TArrayOfTPointF& polAdaus, bool AColor);

private:
    std::vector<TProfileSupLatura*> Liste() const;          // of all sides
    std::vector<TProfileSupLatura*> ListeLaColturi() const; // of the first sides of the collinear runs
    static TImbProfileSup ImbIntre(TProfileSupLatura* A, TProfileSupLatura* B);
    void SeteazaColtul(TProfileSupLatura* A, TProfileSupLatura* B, TImbProfileSup Value);
    const TAccesoriu* AccesoriuOrizontal(const TProfilSupLatura& Profil) const;
    void ScurteazaAccesoriile();
    void CalculeazaPuncteIntersectie();
    void CalculeazaPuncteProfile();
};
