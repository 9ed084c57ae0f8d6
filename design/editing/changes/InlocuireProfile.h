// Finds the record that takes the place of a profile when its position is rebuilt: the same profile in another colour, or
// as the catalogue has it now.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/parts/Profil.h"

class IFunctiiNV;
class TFormaNereg;
class TNVEngine;
class TObjComanda;
class TStringTreeNode;

// Lives for one operation, with cursors of its own on the tables of one series at a time.
class TInlocuireProfile {
public:
    // profilPeToataFer: for opSchimbProfil the only profile that is read again; null: none is.
    TInlocuireProfile(TNVEngine& engine, TOperatieSchimbCuloare operatie, const TProfil* profilPeToataFer = nullptr);

    const TOperatieSchimbCuloare FOperatie;
    TStringTreeNode* FNod = nullptr;        // takes the messages
    TCuloareSimplu FCuloare;                // the new colour, for opSchimbCul
    const TObjComanda* FObjVechi = nullptr; // the position that is being rebuilt

    // Returns false, after a message, when the catalogue lacks the series or the series lacks the new colour.
    bool DeschideTabeleSerie(const QString& serie, const QString& subSerie);
    // Returns the old record when nothing replaces it. cuMesaj: FNod is told when it has no row for the new colour.
    TProfil InlocuiesteProfil(const TProfil& vechi, TPozitieProfilSDSJ pozitie, bool cuMesaj);
    // Chooses the corner joints of a frame's or sash's outline anew, unless the operation leaves that kind of ring alone.
    void RefaceImbinarile(TFormaNereg& forma, TTipProfilSimplu tipRama);
    QString CuloareFeronerieImplicita(const TCuloareSimplu& culoare, bool spreInterior);
    void Raporteaza(const QString& text) const; // to FNod; without one the engine shows it

    // Of the sub-series opened last.
    bool FPermiteImbTehnoHFL = false;
    TTipInversareTocIntExt FTipInversareTocIntExt = ttbDescExtInToc;

private:
    bool SeriaAreCuloarea(const QString& serie);
    void Filtreaza();
    bool CautaRandul(const TProfil& profil);
    bool CautaInCategorie(const TProfil& vechi, const QString& categorie);
    TProfil InCuloareaNoua(const TProfil& vechi, TPozitieProfilSDSJ pozitie, bool cuMesaj);
    TProfil Recitit(const TProfil& vechi, TPozitieProfilSDSJ pozitie);
    void AlegeOtel(TProfil& nou, const TProfil& vechi);
    std::vector<TProfil> OteluriPermise(const TProfil& profil);

    TNVEngine& FNVEng;
    IFunctiiNV& FFunctiiNV;
    const TProfil* const FProfilPeToataFer;
    TKSClientDataSet FcdsProfile, FcdsCulori, FcdsCuloriApl, FcdsCuloriPlc, FcdsImbColt;
    TKSClientDataSet FcdsOteluri; // all profiles, for looking up steels while FcdsProfile stays on its row
};
