// The choice of another profile for one side of a frame or sash, or for one bar: the candidates in a colour, their steels, the
// joints at both ends and the fastenings of a bar. It writes the choice into the window's record; the caller then has the
// window rebuilt.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/parts/Profil.h"
#include "platform/data/DataSource.h"

#include <functional>

class TFereastraUsa;
class TFunctiiNV;
class TLatura;
class TNVEngine;
class TOchi;
class TRama;

// Lives for one change: SeteazaTabele, SeteazaAlteValori, Initializeaza, the user's choices, Finalizeaza. It shows nothing
// itself; the choices are the current rows of its lists.
class TSelectieSchimbareProfil {
public:
    explicit TSelectieSchimbareProfil(TNVEngine* engine);

    // The tables of the window's series. It works on cursors of its own.
    void SeteazaTabele(TClientDataSet& profile, TClientDataSet& culori, TClientDataSet& imbinariColt,
                       TClientDataSet& culoriPlc, TClientDataSet& culoriApl);
    void SeteazaAlteValori(const TProfil& profil, TFereastraUsa& ferUsa); // finds the profile in the window by its id
    void Initializeaza(bool ASiCuloare); // with the switch the proposed colour is selected at once
    void RefaceImbinariColt();           // offers the joints between the current candidate and its neighbours
    // Writes the choice into the window. When false the window is as it was, and MesajEroare may tell why.
    bool Finalizeaza();
    TProfil ProfilPeToataFereastra() const; // what the rebuild is to put everywhere; an empty record: nothing

    // ---- Choices ----
    bool FImparteInDoua = false;               // split the side in two
    bool FPeToataFereastra = false;            // use the profile on every place of its kind
    double FC_Buza = 0, FC_LuftSupCcvUser = 0; // lip, extra air gap of a sash; mm, at first the profile's own
    const TCuloareSimplu& CuloareSelectata() const { return FCuloareSelectata; }
    void SetCuloareSelectata(const TCuloareSimplu& culoare); // filters the candidates

    // ---- Lists: candidates, their steels, joints at the start and the end, fastenings of the two ends of a bar ----
    TKSClientDataSet FcdsProfilSel, FcdsOtel, FcdsImbColtSt, FcdsImbColtDr, FcdsPrindere1Bnd, FcdsPrindere2Bnd;
    TKSClientDataSet FcdsCulori, FcdsCuloriApl, FcdsCuloriPlc;
    TDataSource FdsProfilSel{&FcdsProfilSel}, FdsOtel{&FcdsOtel}, FdsImbColtSt{&FcdsImbColtSt},
        FdsImbColtDr{&FcdsImbColtDr};
    TDataSource FdsPrindere1Bnd{&FcdsPrindere1Bnd}, FdsPrindere2Bnd{&FcdsPrindere2Bnd};
    std::function<void(TDataSet&)> cdsProfilSelAfterScroll_Ext; // called after each move in the candidates

    // ---- What a user interface shows ----
    TFereastraUsa* FerUsa() const { return FFerUsa; }
    TProfil* Profil() const { return FPProfil; }     // the window's record; null when it has no such profile
    TProfil* ProfilSt() const { return FPProfilSt; } // its neighbours at the start, at the end; may be null
    TProfil* ProfilDr() const { return FPProfilDr; }
    TImpartire TipImpartLat() const { return FTipImpartLat; } // direction of a bar
    const QString& FiltruProfil() const { return FFiltruProfil; }
    const QString& MesajEroare() const { return FMesajEroare; }
    const TCuloareSimplu& SelectieCulori_CuloareInitiala() const { return FSelectieCulori_CuloareInitiala; }
    bool swCuImbColt() const { return FPProfilSt && FPProfilDr; } // joints are offered
    bool swImbColtInversat() const;                               // and are looked up with their profiles exchanged
    bool swCuPrindereBnd() const { return FswCuPrindereBnd; }     // fastenings are offered
    const QString& GroupBoxImbSt_Caption() const { return FGroupBoxImbSt_Caption; }
    const QString& GroupBoxImbDr_Caption() const { return FGroupBoxImbDr_Caption; }
    bool cbxImparteInDoua_Visible() const;
    bool C_Buza_Enabled() const { return !InCercevea() && FProfilOrig.C_BuzaBaza > 0; }
    bool C_LuftSupCcvUser_Enabled() const { return InCercevea(); }

private:
    bool InCercevea() const;
    void AlegeLatura(TLatura& latura);
    void CautaBandoul();
    void cdsProfilSelAfterScroll();
    void RefacePrinderile();
    QString TipulCandidatului() const;
    QString DeCeNuPeToataFereastra() const;
    bool ScrieProfilul();
    void AplicaUrmarile();

    TNVEngine& FNVEng;
    TFunctiiNV& FFunctiiNV;
    TKSClientDataSet FcdsProfile; // all of the series
    QString FFiltruProfil, FMesajEroare, FGroupBoxImbSt_Caption, FGroupBoxImbDr_Caption;
    TCuloareSimplu FCuloareSelectata, FSelectieCulori_CuloareInitiala;

    TFereastraUsa* FFerUsa = nullptr;
    TProfil FProfilOrig; // as it was
    TProfil *FPProfil = nullptr, *FPProfilSt = nullptr, *FPProfilDr = nullptr;
    TLatura* FLatura = nullptr; // null for a bar, as is the ring
    TRama* FRama = nullptr;
    TOchi* FOchi = nullptr; // the ring's inner opening, or the one that the bar divides
    TPozitieProfilSDSJ FPozProfil = ppNu;
    TImpartire FTipImpartLat = imNU;
    QString FImpartLat1CodPr, FImpartLat2CodPr; // the profiles that the ends of a bar meet
    bool FswCuPrindereBnd = false;
    bool FImbinariLaZi = false; // the two lists of joints are those of the current candidate
};
