// The bar optimiser. It groups the rows of the listing module's cutting dimensions into one list for each profile and
// colour, lays each list on its bars and remnants in many variants, and keeps the best in the list. Lengths are mm.
#pragma once

#include "KSComponents/text/StringTree.h"
#include "design/optimisation/bars/ImpachetareBare.h"
#include "platform/sql/SqlCommand.h"
#include "platform/sql/SqlQuery.h"

#include <optional>

class IGenericProgressBar;
class TBazaDateCDS;
class TCautaCampSupElm;
class TComandaCFU;
class TDateList;
class TDateLoc;
class TFunctiiNV;
class TNVEngine;
class TNVTrsStringsV2;
class TPiesaDinRand;
class TSqlTable;

enum TTipOptimizare : int {
    toNormal,               // for the saw
    toOptiPtConsum,         // the whole bars that an order needs from the stock
    toOptiPtConsumInAtrium, // the loss to charge, on the catalogue's bar lengths in the scratch stock
    toNormalFaraMesaje      // for the saw, without asking for the settings of new profiles
};

// Returns the loss thresholds of the variants: the bounds, then half the points of an ever finer halving between them.
std::vector<double> GenereazaListaPierdMin(double ALungMax, double ALungMin);
// Whether a variant with these totals beats the one that the list holds.
bool VariantaEsteMaiBuna(const TDetaliiOptimizare& noua, const TListaProfile& lista);

// One object serves one run, on the engine's thread; two of one engine never work at once, since they share its tables.
// Set switches and events, call Initializeaza, optimise, read ListaProfile. The run takes nothing from the stock.
// Database errors reach the caller.
class TOptiProfile {
public:
    // Works with the engine's current machine settings. REQUIRES its local database and listing module.
    TOptiProfile(TNVEngine& NVEngine, TTipOptimizare ATipOpti);
    ~TOptiProfile();
    TOptiProfile(const TOptiProfile&) = delete;
    TOptiProfile& operator=(const TOptiProfile&) = delete;

    // ---- Set by the caller ----

    TCeas FCeas = CeasMonoton;
    qint64 FTimpMaxPerProfilDeOpti = 83; // ms, times the fourth root of a list's number of pieces
    int FIndexListaProfile = -1;         // the list that a user has selected
    int FNrFisierCNC = 0;                // goes into bar codes
    bool FBareCuResturiLaFinal = false; // bars that leave a remnant end a result; else they follow the stock's remnants
    // Pieces that the machine does not cut: keep room for them in every list; take them off the bars at the end.
    bool FswOptiSiProfileExOptiChiarFaraOptiPtCosum = false, FswStergeProfileExDebInOpti = false;
    bool FswStopOpti = false, FswStopOptiComplet = false; // set from an event: end the variant, the run
    IGenericProgressBar* FProg = nullptr;
    std::function<void()> FOnProcessMessages;                       // often, in all long loops
    std::function<void(int)> FOnStartOptiNextPr;                    // before each list
    std::function<void(const TListaProfile&)> FOnAfiseazaRezultate; // it has the totals of a better variant
    std::function<void(int)> FOnAfiseazaNrBareRamaseInStoc;         // for each list, after its bars left were counted
    std::function<void()> FOnEndOptiPrSel;                          // after each list

    // Optimises the pieces that this stored result had left out, in place of those of the table.
    void SetStrmProfileExOpti(const QByteArray& AStrm) { FStrmProfileExOpti = AStrm; }
    bool OptiPrExOpti() const { return FStrmProfileExOpti.has_value(); }

    // ---- Results ----

    std::vector<TListaProfile> ListaProfile;
    QStringList FListaPrInexInStoc, FListaPrInexInSetari; // profiles that got no list: without stock, without settings
    QStringList FMotiveExOpti;                            // one line for each piece left out
    TStringTree FTreeMesaje;                              // pieces that found no bar, by profile

    bool OptiAreProfileExcluse() const { return AuProfileExcluse(ListaProfile); }
    bool AreProfileExDebInOpti() const;       // a bar holds a piece that the machine does not cut
    qint64 NrPasi() const { return FNrPasi; } // search steps so far

    // ---- The run ----

    void Initializeaza();           // builds the lists; adds the catalogue's bar lengths to a stock that lacks them
    void Optimizeaza();             // every list that has no result yet
    void OptimizeazaPentruConsum(); // the same, without the machine's limits of angles and lengths
    void OptimizeazaProfilSelectat(int iPr);
    // Returns the totals of these bars.
    static TDetaliiOptimizare CalculLungimi(const TListaProfile& Profil, const std::vector<TOptimizat>& O,
                                            int LengthDeOptiRamas);

    // ---- Kind and machine settings ----

    TTipOptimizare TipOpti() const { return FTipOpti; }
    bool swOptiPtConsum() const { return FTipOpti == toOptiPtConsum || swOptiPtConsumInAtrium(); }
    bool swOptiPtConsumInAtrium() const { return FTipOpti == toOptiPtConsumInAtrium; }
    TSqlQuery& uqSetariOptiPr() { return FuqSetariOptiPr; }       // the settings of the profiles
    TSqlQuery* uqSetariCNC() const { return FuqSetariCNC.get(); } // null without a machine
    QString DenSetariMasini() const { return FSetariCNC.DenumireDoc; }
    QString CodSetariMasini() const { return FSetariCNC.CodSetariMasini; }
    QString DenSetariMasiniVarianta() const { return FSetariCNC.DenumireDocVarianta; }
    int NrStoc() const { return FSetariCNC.NrStoc; }
    int NrStocResturi() const { return FSetariCNC.NrStocResturi; }
    int NrStocEfectivResturi() const { return FSetariCNC.NrStocEfectivResturi(); }
    int NrSetariCNC() const { return FSetariCNC.NrSetariCNC; }
    bool GestiuneManualaResturi() const { return FGestiuneManualaResturi; }
    bool StocResturiSeparat() const { return FStocResturiSeparat; } // remnants have a table of their own
    bool Deb_LMT2_DouaDimDeTaiereDeodata(int AIndexPr) const;

    // Of the selected list; without one they are false and setting does nothing. Without remnants: for all lists of its
    // variant of the machine settings, or for it alone. One bar length only: for all lists of its variant.
    bool FaraResturi() const;
    void SetFaraResturi(bool valoare);
    bool FaraResturiProfilSel() const;
    void SetFaraResturiProfilSel(bool valoare);
    bool OSinguraLungBara() const;
    void SetOSinguraLungBara(bool valoare);

    // ---- Stock (OptiStoc.cpp) ----

    void SeteazaFiltruStocProfileComplet(); // restricts the stock tables to the run's profiles and leaves them closed
    void RefreshStocProfile();
    void RefaceNrBareRamaseInStoc(); // counts each list's whole bars left after its result
    // Tell other workstations that these profiles are being optimised, and that they no longer are. Nothing on SQLite.
    void RefreshOptiTimeSiFolosireaOptimizarii();
    void ResetOptiTimeSiFolosireaOptimizarii();

    // ---- After the run ----

    // Empties the listing tables of the optimisation and adds that many blank labels.
    void SalveazaInTableOptiProfileTotul(int ANrEticGoale);
    void SalveazaInTableOptiProfile(const TListaProfile& /*Profil*/, int /*IndexInListaPr*/) {} // writes no rows here
    // Keeps in the welding lists the rings that the machines cut and can weld, in welding order (OptiSuduri.cpp).
    void PregatesteListeleDeSuduri();
    // Numbers all pieces and writes numbers and bar codes into the welding lists. Throws when four digits do not suffice.
    void Genereaza_ListaSuduri_NrUnicProfil(const std::vector<TComandaCFU*>& AComenzi);
    void CompleteazaCodBareProfilInListaSuduri(TDataSet& cdsSuduri, const std::vector<TComandaCFU*>& AComenzi);

private:
    friend class TConstructieListe; // OptiListe.cpp
    static constexpr int StocDeLucru = 99;
    static constexpr int BucatiNelimitate = 1000000;

    // OptiProfile.cpp
    void CitesteMasina();
    void RetineFaraResturi(const TSetariCNC& setari);
    bool EsteSelectata() const { return FIndexListaProfile >= 0 && FIndexListaProfile < std::ssize(ListaProfile); }
    void PentruVariantaSelectata(bool TSetariCNC::*comutator, bool valoare);

    // OptiSetari.cpp
    TSetariCNC SetarileMasinii(const TDataSet* rand, const QString& varianta);
    void CitesteSetariOptiProfile();
    void CitesteSetariProfil(TListaProfile& lista);
    void CreeazaSetariProfil(TListaProfile& lista);
    void SetariProfilPtConsumInAtrium(TListaProfile& lista);
    void CitesteSetariCNCVariantaGrupa(TListaProfile& lista);
    void SorteazaListaProfileDupaGrupare();

    // OptiStoc.cpp
    std::vector<TSqlTable*> TabeleleStocului() const;
    static void DeschideStocProfil(TSqlTable& ATabel, const QString& ACod, const QString& ACuloare,
                                   const QString& ASufixCod, const QString& AConditieSup = {});
    void AplicaFiltruListaProfile(TSqlTable& ATabel) const;
    void PuneParametriiFiltrului(TSqlParams& parametri) const;
    void FiltruProfileDinTabelDebitare();
    void FiltruProfileDinListaProfile();
    void PregatesteSQLOptiTime(const QString& AValoare);
    void CalculeazaStocListaProfile(TListaProfile& AProfil) const;
    std::vector<TNrBuc> CitesteStocul(const TListaProfile& lista) const;
    std::vector<int> LungimileBarelor(const TListaProfile& lista) const;

    // OptiPiese.cpp
    void PregatesteDeOptiInit(int AIndexPr);
    bool AdaugaPieseDinTabel(int AIndexPr, bool AEsteOtel);
    void AdaugaPiesa(int AIndexPr, const TPiesaDinRand& rand, const TGrupOtelDeOptimizat& grup);
    void PreiaPieseExcluseDinFlux(const TListaProfile& AProfil);
    void ImpartePieseleMaiLungiDecatBara(const TListaProfile& lista);
    void SorteazaDeOptiInit();
    void LMT2_CumuleazaLungimea2In_DeOptiInit_InAcelasi_TDeOptimizat(int AIndexPr);
    QString CautaCampSupElmXML(const TDeOptimizat& piesa);

    // OptiExcluse.cpp
    void StergeRandurileExOpti(const TListaProfile& lista);
    void AdaugaRandExOptiDinTabel(TDeOptimizat APiesa, int AIndexPr, const QString& AMotiv, int cantitate);
    void ExcludeProfilDinOpti(TDeOptimizat& APiesa, int AIndexPr, const QString& AMotiv);
    void IncepeRandExOpti(const TDeOptimizat& piesa, int AIndexPr, const QString& motiv, int cantitate);
    QString TextMotivExOpti(const QString& AMotiv) const;
    void RaporteazaRamasele(int AIndexPr);
    void MarcheazaProfileExDebInOpti(int AIndexPr);

    // OptiVariante.cpp
    void CautaCeaMaiBunaVarianta(int iPr);
    void RuleazaVarianteProfil(TListaProfile& lista, TImpachetareBare& impachetare, TVarianta varianta, qint64 ATimp);
    void AsazaToatePiesele(TListaProfile& lista, TImpachetareBare& impachetare, const std::vector<TVarianta>& variante);
    bool RuleazaVarianta(const TListaProfile& lista, TImpachetareBare& impachetare, const TVarianta& varianta);
    void ComparaVarianta(TListaProfile& lista, const TImpachetareBare& impachetare, const TVarianta& varianta);

    // OptiSuduri.cpp
    void PregatesteListaSuduri(TDataSet& suduri, TDataSet& excluse, int masina);

    TNVEngine& FNVEng;
    const TNVTrsStringsV2& FRS;
    TDateLoc& FDateLoc;
    TFunctiiNV& FFunctiiNV;
    TDateList& FDateList;
    const TTipOptimizare FTipOpti;

    TSetariCNC FSetariCNC;
    std::unique_ptr<TSqlQuery> FuqSetariCNC;
    TSqlQuery FuqSetariOptiPr;
    std::unique_ptr<TBazaDateCDS> FTab;          // opened when needed
    QStringList FSetariCNC_Varianta_FaraResturi; // the variants that work without remnants
    bool FGestiuneManualaResturi = false, FStocResturiSeparat = false;

    QString FFiltruListaProfile = u"0=1"_s; // of the stock tables; its parameters are numbered from 1
    QStringList FFiltruListaProfileParam;
    TSqlCommand FSQLOptiTime;

    QString FCampuriElementePeEtichete;
    std::unique_ptr<TCautaCampSupElm> FObjCampSupElm;
    std::optional<QByteArray> FStrmProfileExOpti;
    std::vector<TListaProfile> FListaProfileExOpti; // read from it when needed

    // While one list is optimised: its pieces, those of the second dimension, the loss thresholds; and of the best variant so
    // far the pieces on no bar and the longest bar that it could take.
    std::vector<TDeOptimizat> DeOptiInit, DeOptiInitL2;
    std::vector<double> FListaPierdMin;
    TPieseDeTaiat FRamase;
    int FLungBaraMaxStoc = 0;
    qint64 FNrPasi = 0;
};
