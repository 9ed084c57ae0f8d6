// Offers the connecting profiles that suit a panel's series, colour and the length wanted, and adds the chosen one to
// the panel or applies it to a connecting profile that exists.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/parts/Profil.h"

#include <functional>
#include <optional>

class TNVEngine;
class TPanou;
class TProfilLegatura;

// Lives for one creation. The choice is the current row of cdsProfilLeg and of cdsOtel.
class TCreareProfilLeg {
public:
    explicit TCreareProfilLeg(TNVEngine* Eng);
    ~TCreareProfilLeg(); // saves what RetineProfilImplicit changed

    // Takes series and colour from the panel, the length from its selected member. DupaAlegere is called whenever
    // another row of the list becomes the current one.
    void Initializeaza(TPanou* Panou, TPozitieProfil Pozitie, std::function<void()> DupaAlegere = {});

    void AlegeProfilul(const TProfil& Ca); // the same one; where it is not offered, one of its kind
    TProfilLegatura* CreazaProfil();       // null when nothing is chosen or the length is not above 0
    void AplicaProfilLa(TProfilLegatura* PrLeg);
    void RetineProfilImplicit(); // the chosen profile becomes the default of the series

    bool FScadeDinFerUsaSel = false; // the selected member gives up the room that the profile takes

    TKSClientDataSet& cdsProfilLeg() { return FcdsProfilLeg; }
    TKSClientDataSet& cdsOtel() { return FcdsOtel; } // reinforcements of the current profile
    TKSClientDataSet& cdsCulori() { return FcdsCulori; }
    TKSClientDataSet& cdsCuloriApl() { return FcdsCuloriApl; }
    TKSClientDataSet& cdsCuloriPlc() { return FcdsCuloriPlc; }
    TPanou* Panou() const { return FPanou; }
    TPozitieProfil Pozitie() const { return FPozitie; }
    const QString& CuloriAcceptate() const { return FCuloriAcceptate; }

    // Each writer filters the list again.
    const QString& Serie() const { return FSerie; }
    void SetSerie(const QString& v);
    const TCuloareSimplu& Culoare() const { return FCuloare; }
    void SetCuloare(const TCuloareSimplu& v);
    double Lungime() const { return FLungime; }
    void SetLungime(double v);

private:
    void DeschideTabeleleSeriei();
    void Filtreaza();
    void DupaDerulare();
    QString CodImplicit() const;
    std::optional<TProfil> ProfilulAles();
    bool PoateFiMontatPeFer(const QString& Cod) const;

    TNVEngine* FNVEng;
    TKSClientDataSet FcdsSetariSeriiProfile, FcdsProfile, FcdsCulori, FcdsCuloriApl, FcdsCuloriPlc;
    TKSClientDataSet FcdsProfilLeg, FcdsOtel;
    bool FAreSetari = false; // FcdsSetariSeriiProfile stands on the row of the series
    std::function<void()> FDupaAlegere;
    QString FSerie, FSubSerie, FFiltruCuloare, FCoduriProfileAcceptate, FCoduriProfileExcluse, FCuloriAcceptate;
    TCuloareSimplu FCuloare;
    TPanou* FPanou = nullptr;
    int FPozFerSel = -1; // position of the member that was selected
    TPozitieProfil FPozitie = ppORIZONTAL;
    double FLungime = 0;
};
