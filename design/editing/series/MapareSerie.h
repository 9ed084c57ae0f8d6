// The counterparts in another profile series of one profile, glass unit, hardware set or colour: from the three change tables
// of a pair of series, and from the catalogue of the new one.
#pragma once

#include "containers/BazaDateCDS.h"
#include "design/definitions/parts/Profil.h"
#include "design/definitions/parts/Termopan.h"
#include "design/editing/series/NumeSerie.h"

#include <memory>
#include <optional>

class TComandaCFU;
class TFunctiiNV;
class TNVEngine;
class TOchi;
class TStringTreeNode;
struct TCerceveaNoua;

// Use: PregatesteSerieNoua, DeschideTabeleSchimbare, then any number of questions. A row that is missing never throws: it
// becomes a child of the node, and the old record stays. It has catalogues of its own.
class TMapareSerie {
public:
    explicit TMapareSerie(TNVEngine& engine);

    void PregatesteTabele(); // reads changed catalogue files again

    // Turns to the new series. Returns false, with the reason in the node, when no change may lead there.
    bool PregatesteSerieNoua(const TNumeSerie& veche, const TNumeSerie& noua, TStringTreeNode& nod);
    // Returns false when the two are the same, and when a table is missing; the node, if there is one, is told which.
    bool DeschideTabeleSchimbare(const TComandaCFU& comanda, TStringTreeNode* nod);
    void AlegeSeria(const TNumeSerie& noua); // turns to it without checks: enough for colours and change groups

    const TNumeSerie& Noua() const { return FNoua; }
    TBazaDateCDS& Catalog() { return FTab; }   // on the new series
    QString Setare(const QString& camp) const; // of the new sub-series
    bool ExcludePlacarea() const;              // it takes no cladding
    QString TipMontaj(const QString& vechi);   // the old installation type if the series has it, else its default

    // ---- With the change tables ----
    // ochi: beside a bar, which is mapped by whether it lies in the frame; null for other profiles.
    TProfil InlocuiesteProfilSerie(const TProfil& vechi, TPozitieProfilSDSJ loc, TOchi* ochi, TStringTreeNode& nod);
    std::optional<TTermopan> Termopan(const QString& denumire); // nothing: the old one stays
    // Returns how the sash of that opening is to be put in again; tipProfilNou is the kind of its new top profile.
    TCerceveaNoua SchimbaFeroneriaCcv(TOchi& ochiV, const QString& tipProfilNou, TStringTreeNode* nodWarn);

    // ---- Without them ----
    // Maps a frame extension or a connecting profile by its code, else by its change group; others stay.
    TProfil SchimbaProfilSupDupaGrupa(const TProfil& vechi, TStringTreeNode& nod);
    bool CuloareAcceptataDeSerie(const TCuloareSimplu& culoare);
    TCuloareSimplu CuloareImplicitaSerie() const;

private:
    struct TCerere; // one profile on its way
    bool DupaVariantaExplicita(TCerere& cerere);
    void DupaRegulaBandourilor(TCerere& cerere, bool inToc);
    void DupaAcelasiCod(TCerere& cerere);
    void DupaTabel(TCerere& cerere);
    bool IaRandul(TCerere& cerere, const QString& campuri, const QVariantList& valori, bool dinTabel);
    bool IaVarianta(TCerere& cerere, const QString& cod, const QString& varianta, const QString& categorie,
                    bool dinTabel);
    void NuExista(TCerere& cerere, const QString& cod, const QString& categorie) const;
    QString CategorieNoua(const TProfil& vechi) const;
    bool AcceptatDeSubSerie(const TProfil& profil) const;

    TProfil ProfilDinCatalog(const TProfil& vechi, TPozitieProfilSDSJ loc, TStringTreeNode& nod);
    void CitesteCuloareaDeBaza(TProfil& profil, TStringTreeNode& nod);
    void CitesteArmatura(TProfil& profil, const QString& codVechi);
    void CitestePlacarea(TProfil& profil, const TProfil& vechi);

    QString GrupaSchimbareSerie(const TProfil& vechi);
    bool CautaInGrupa(const TProfil& vechi, const QString& grupa, const QString& categorie);
    void PuneFeroneriaImplicita(TCerceveaNoua& ccv, TOchi& ochiV, TStringTreeNode* nodWarn);

    TNVEngine& FNVEng;
    TFunctiiNV& FFunctiiNV;
    TBazaDateCDS FTab;
    std::unique_ptr<TBazaDateCDS> FTabProfileVechi; // on the series of an old profile; made when first needed
    TKSClientDataSet FSetari;                       // a cursor of its own on the settings of the new sub-series
    bool FSubSerieGasita = false;                   // else FSetari stands on another row of the series
    TNumeSerie FVeche, FNoua;
    QString FPrefix; // of the names of the change tables
};
