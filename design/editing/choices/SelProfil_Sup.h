// The choice of one additional profile on a side of a window or panel: the frame extensions of the series in a colour, and
// their steels. Every move in the two lists writes the profile's record at once.
#pragma once

#include "containers/CNCClientDataSet.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "platform/data/DataSource.h"

#include <functional>

class TBazaDateCDS;
class TFunctiiNV;
class TLatura;
class TNVEngine;
class TProfileSupLatura;

// Lives for one edit, and works on the engine's catalogue, which it leaves on that series and without filters.
class TSelProfil_Sup {
public:
    struct TApeluri {                                         // of a user interface; each may be empty
        std::function<void()> DupaDerulare;                   // after each move in the candidates
        std::function<void(const QString& filtru)> Filtreaza; // sets the candidates' filter text in its place
        std::function<void()> DupaInitializare;
    };

    explicit TSelProfil_Sup(TNVEngine* engine);
    ~TSelProfil_Sup();

    // The profile, which must outlive the choice, belongs or will belong to that side's list. One without a code takes the
    // first candidate.
    void Initializeaza(TProfilSupLatura& APrSup, TProfileSupLatura& AProfileSup, TPozitieProfilSDSJ PozProfil,
                       bool AProfilNou, TApeluri apeluri);

    TCNCClientDataSet FcdsPrSup; // the candidates, by their translated names in "DenumireTrs"
    TKSClientDataSet FcdsOtel;
    TDataSource FdsPrSup{&FcdsPrSup}, FdsOtel{&FcdsOtel};

    TProfilSupLatura* PrSup() const { return FPrSup; }
    TObjComanda* ObjParinte() const { return FObjParinte; }
    const TCuloareSimplu& Culoare() const { return FCuloare; }
    void SetCuloare(const TCuloareSimplu& culoare);                     // filters the candidates
    const QString& CuloriAcceptate() const { return FCuloriAcceptate; } // of the sub-series, one a line
    QString ListaCotaTotal() const;                       // the heights that the candidate allows, one a line
    const QString& lblCota1() const { return FlblCota1; } // which ends Cota1 and Cota2 are
    const QString& lblCota2() const { return FlblCota2; }

    // ---- The profile's own values, mm ----
    double Cota1() const { return FPrSup->FProfil.C_Bandou1; }
    void SetCota1(double v) { FPrSup->FProfil.C_Bandou1 = v; }
    double Cota2() const { return FPrSup->FProfil.C_Bandou2; }
    void SetCota2(double v) { FPrSup->FProfil.C_Bandou2 = v; }
    double CotaTotal() const { return FPrSup->FProfil.C_Total; }
    void SetCotaTotal(double v) { FPrSup->FProfil.C_Total = v; }
    const QString& Obs() const { return FPrSup->FProfil.Obs; }
    void SetObs(const QString& v) { FPrSup->FProfil.Obs = v; }
    bool Vizibil() const { return FPrSup->Vizibil(); }
    void SetVizibil(bool v) { FPrSup->FVizibil = v; }
    bool LivrarePeFer() const { return FPrSup->LivrarePeFer(); } // delivered mounted on a window
    void SetLivrarePeFer(bool v);                                // the settings may forbid it on panels
    int IndexFerPtLivrare() const { return FPrSup->FIndexFerPtLivrare; }
    void SetIndexFerPtLivrare(int v) { FPrSup->FIndexFerPtLivrare = v; }

private:
    void CopiazaCandidatii(const TLatura& latura);
    void CitesteSetarileSubSeriei();
    void NumesteCapetele(const TLatura& latura, TPozitieProfilSDSJ pozitie);
    void FiltreazaCandidatii();
    void cdsPrSupAfterScroll();
    void cdsOtelAfterScroll();
    void CompleteazaProfilul();

    TNVEngine& FNVEng;
    TFunctiiNV& FFunctiiNV;
    TBazaDateCDS& FTab;
    TProfilSupLatura* FPrSup = nullptr;
    TObjComanda* FObjParinte = nullptr;
    TApeluri FApeluri;
    bool FswInitializare = false; // moves do not write the profile
    bool FswProfilNou = false;
    QString CoduriProfileAcceptate, CoduriProfileExcluse, FCuloriAcceptate;
    TCuloareSimplu FCuloare;
    QString FlblCota1, FlblCota2;
};
