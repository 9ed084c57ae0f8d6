// The editor that puts a sash into the selected opening of a window or door, with its profiles, steels, drip profile and
// hardware set; beside a false mullion it places the second leaf as well.
#pragma once

#include "containers/CNCClientDataSet.h"
#include "design/definitions/parts/Feronerie.h"
#include "design/definitions/parts/OptionaleFer.h"
#include "design/definitions/parts/Profil.h"
#include "platform/data/DataSource.h"

#include <functional>
#include <memory>
#include <optional>

class IFunctiiNV;
class TFereastraUsa;
class TFormaNereg;
class TNVEngine;
class TOchi;
class TRama;

// Use: InitializariDupaCreare, the choices, PuneCerceveaua. The destructor may put a rebuilt window in the place of the
// edited one: take the window from its order afterwards, or from Finalizeaza.
class TCreareCercevea {
public:
    explicit TCreareCercevea(TNVEngine* engine);
    ~TCreareCercevea();
    TCreareCercevea(const TCreareCercevea&) = delete;
    TCreareCercevea& operator=(const TCreareCercevea&) = delete;

    // Binds the editor to a window whose opening is selected. "dupaDerulare" is called after each move in the sash list.
    void InitializariDupaCreare(TFereastraUsa& ferUsa, TModDeschidere mod, std::function<void()> dupaDerulare = {});
    // Inserts the sash and selects its opening. For a sash that is rebuilt: its hardware set, and that set's first state.
    // When false, MesajEroare may tell why.
    bool PuneCerceveaua(TKSClientDataSet* cdsSetFeroVechi = nullptr, TKSClientDataSet* cdsSetFeroOrigVechi = nullptr);
    // Does now what the destructor would: saves changed defaults and rebuilds a window that asks for it. Returns the
    // window as it stands in the order; the editor is bound to none afterwards.
    TFereastraUsa* Finalizeaza();
    // Makes the chosen sash profile the default of the sub-series.
    void RetineProfilImplicit();

    TFereastraUsa* FereastraUsa() const { return FFereastraUsa; }
    TOchi* OchiS() const; // the selected opening
    const QString& MesajEroare() const { return FMesajEroare; }

    // ---- Choices that change nothing else ----
    bool FInSetariInitiale = true;
    bool FswBandouJos = false;      // the bottom profile comes from the list FcdsBandouJos
    bool FswProfilLacrimar = false; // with a drip profile
    int FPlanCcv = -1;              // plane of a sliding sash; 0 or less: as inserted
    QString FFeronerie_Grupa, FFeronerie_FU, FFeronerie_Marca,
        FFeronerie_Set; // group, "Fereastra" or "Usa", brand, set

    // ---- Opening mode and direction ----
    TModDeschidere ModDeschidere() const { return FModDeschidere; }
    void SetModDeschidere(TModDeschidere mod); // also chooses the default hardware and profile set
    bool swDeschidereInterior() const;         // the sash will open inwards: the choice, as far as it is allowed
    void SetswDeschidereInterior(bool v);
    bool swDeschidereExterior() const { return !FswDeschidereInterior; } // outwards was chosen
    bool DeschidereExteriorPermisa() const;
    bool DeschidereInteriorPermisa() const;

    // ---- Profiles ----
    const TCuloareSimplu& Culoare() const { return FCuloare; }
    void SetCuloare(const TCuloareSimplu& v);
    const QString& CuloriAcceptate() const { return FCuloriAcceptate; } // of the sub-series, one a line
    const QString& SetPrCcv() const { return FSetPrCcv; }               // name of the set of sash profiles; empty: none
    void SetSetPrCcv(const QString& v);
    QStringList CompleteazaSeturiPrCcv();               // the names of the sets that suit mode and direction
    void SeteazaFiltruProfil(bool aplicaExVizualizare); // filters the lists; with the switch without hidden profiles
    bool swLacrimarInexistent() const { return FswLacrimarInexistent; } // the chosen sash names a missing drip profile

    // ---- Hardware ----
    bool GrupaFeronerieChange(const QString& grupa); // takes the group with its default set; always true
    bool GrupaFeronerieChange_Trad(const QString& grupaTradusa);
    bool ExistaSetFeronerie(const QString& fu, const QString& marca, const QString& set); // for the opening mode
    bool SeteazaFeronerieDacaExista(const QString& fu, const QString& marca, const QString& set);
    bool SeteazaFeronerieDacaExista_Trad(const QString& fu, const QString& marca, const QString& setTradus);
    QStringList OptionaleFer() const { return FOptionaleFer.value_or(QStringList()); }
    void SeteazaOptionaleFer(const QString& valori); // codes of optional hardware, one a line
    // Returns the groups and values of optional hardware that suit the chosen set; nothing when no group does.
    std::optional<TCatalogOptionaleFer> CompleteazaOptionaleFer();
    TOptFerTipCanat TipCanatOptionaleFer() const; // the kind of leaf that the sash will be

    // ---- Lists for a user interface ----
    TKSClientDataSet FcdsCercevea, FcdsOtel, FcdsLacrimar,
        FcdsBandouJos; // sashes, their steels, drips, bottom profiles
    TKSClientDataSet FcdsSeturiPrCcv, FcdsSetariFeronerieImplicita, FcdsCulori, FcdsCuloriApl, FcdsCuloriPlc;
    TCNCClientDataSet FcdsListaSeturi, FcdsOptionaleFer;
    TDataSource FdsCercevea{&FcdsCercevea}, FdsOtel{&FcdsOtel};
    TDataSource FdsBandouJos{&FcdsBandouJos}, FdsLacrimar{&FcdsLacrimar};

private:
    void DeschideTabeleSerie();
    bool EsteUsaVazutaDupaDeschidere() const;
    void SelecteazaLaturaBalamale();
    bool swActiv() const;
    bool EsteStulp(const TProfil& profil) const;
    QString CodImplicit(const QString& sufix) const;
    void DupaDerulareCercevea();
    void RefaceOtel(TKSClientDataSet& otel, const TDataSet& rand);
    bool SetCompatibil();
    void AlegeSetulImplicit();
    bool CautaFeronerieImplicita();

    bool AdunaProfilele(bool activ);
    bool AdunaProfileleDinSet(bool activ);
    bool CitesteDinSet(TProfil& profil, const QString& cod, const QString& codOtel, bool jos);
    TProfil CitesteProfil(const TDataSet& rand, TKSClientDataSet* otel, TPozitieProfilSDSJ pozitie = ppNu);
    void AdapteazaCuloareFeronerie();
    std::unique_ptr<TFormaNereg> FormaCercevelei(TOchi& ochi);
    TRama* Introduce(bool activ, TKSClientDataSet* cdsSetFeroVechi, TKSClientDataSet* cdsSetFeroOrigVechi);
    void PuneCanatulPereche(TOchi& principal);
    void PunePerechea(TOchi& principal, TOchi& pereche, TModDeschidere mod);
    void PuneInversorul(TOchi& pereche);

    TNVEngine& FNVEng;
    IFunctiiNV& FFunctiiNV;
    TFereastraUsa* FFereastraUsa = nullptr;
    std::function<void()> FcdsCerceveaAfterScroll_Extern;

    TKSClientDataSet FcdsSetariSeriiProfile, FcdsProfile, FcdsImbColt, FcdsOtelAltePr;
    QString CoduriProfileAcceptate, CoduriProfileExcluse, FCuloriAcceptate;

    TProfil ProfilSt, ProfilDr, ProfilSus, ProfilJos, ProfilLacrimar;
    TModDeschidere FModDeschidere = mdFIX;
    bool FswDeschidereInterior = true;       // as chosen
    bool FDeschidereExteriorPermisa = false; // by the opening's place
    TCuloareSimplu FCuloare;
    bool FswLacrimarInexistent = false;
    std::optional<QStringList> FOptionaleFer; // when they were given
    QString FSetPrCcv;
    bool FSetPrCcvAles = false;        // by the user
    bool FSeturiPrCcvFiltrate = false; // for the opening mode
    QString FMesajEroare;
};
