// One variant of the bar optimisation: lays the pieces of a profile list on its stock, bar after bar, remnants first. It
// works on lengths in plain arrays and only counts the stock; TOptiProfile runs the variants and keeps the best.
#pragma once

#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/optimisation/Ceas.h"

#include <limits>
#include <span>

struct TNrBuc { // a row of the stock
    int Lung = 0, NrBuc = 0;
    bool Bara = false;               // whole bars, else remnants
    bool EsteJumatateDeBara = false; // a later row is twice as long; a variant takes from this one only once
    int Vechime = 0;                 // age of a remnant; negative when unknown
    int SertarRest = 0, CodCicluProdRest = 0, NrFisierCNCRest = 0, IDRest = 0;
    qint64 ID_InStoc = 0;

    // The age that the settings' limit is held against; an unknown one counts as 80.
    int VechimeSocotita() const { return Vechime < 0 ? 80 : Vechime; }
};

struct TVarianta {
    double PierdereMin = 0; // the search for a bar ends with a smaller loss
    bool Progresiv = false; // that threshold grows as the pieces run out
    bool Invers = false;    // the shortest pieces are tried first
    int LungBara = 0;       // whole bars of this length only; 0: all
};

using TPieseDeTaiat = std::vector<const TDeOptimizat*>;

struct TBaraVarianta { // a bar whose pieces, which are large records, are not copied yet
    TOptimizat Bara;
    TPieseDeTaiat Piese;
};

class TImpachetareBare {
public:
    static constexpr qint64 FaraLimita = 86400000; // ms

    // The list and the pieces outlive the object. The pieces are tried from the last to the first. The stock holds the
    // remnants, then the whole bars, each by rising length.
    TImpachetareBare(const TListaProfile& lista, std::span<const TDeOptimizat> piese, std::vector<TNrBuc> stoc);

    TCeas FCeas = CeasMonoton;
    std::function<bool()> FDupaBara;    // called after each bar; true ends the variant
    qint64 FTimerInterval = FaraLimita; // for one variant, ms
    // By the clock. From then on each search soon takes the best combination that it has, so that every variant ends.
    qint64 FTermen = std::numeric_limits<qint64>::max();
    bool FPesteStoc = false; // the longest bar is taken also when none is left: the run only measures the need
    // What a search leaves out then goes wherever the stock has room for it: beside other pieces, on bars of the lengths that
    // the variant did without, on further half bars.
    bool FAsazaToate = false;

    // What the last variant gave: its bars in the order in which they were filled, and the pieces on none of them.
    std::vector<TBaraVarianta> OptiLoc;
    TPieseDeTaiat Ramase;
    int LungBaraMaxStoc = 0; // its longest whole bar
    qint64 NrPasi = 0;       // search steps of all variants

    bool OptimizeazaOVarianta(const TVarianta& varianta); // false when it was cut short
    // For a saw that cuts two lengths at once: adds pairs of bars with the other two sides of each frame, in the order of the
    // frames on the bars filled. The pieces stand in pairs and outlive the object.
    void LMT2_PuneProfilePeBaraIn_OptiLoc(std::span<const TDeOptimizat> DeOptiInitL2);

private:
    struct TPiesa {
        double Lung;  // with its saw cuts
        int Index;    // among the pieces
        int Identica; // equal for pieces that can be cut together
    };
    struct TIncercare {  // a point that a search has gone on from
        qint64 Suma = 0; // of the pieces before it, in millionths of a mm
        qint64 NrCautare = 0;
        int Loc = 0; // the first piece tried there

        bool operator==(const TIncercare&) const = default;
    };
    enum TOrdine { orCrescatoare, orDescrescatoare, orOarecare };
    using TCombinatie = std::vector<int>; // falling places in DeOpti

    // ---- The variant (ImpachetareBare.cpp) ----
    void PregatesteStocul();
    bool EsteInVarianta(const TNrBuc& rand) const;
    void InverseazaDeOptiInit();
    void UmpleBarele();
    void AsazaCeARamas();
    void UmpleLocurileLibere();
    void FolosesteTotStocul();
    void UmpleOBara();
    bool TaieMaiPutineOdata();
    void UmpleRestul();
    void UmpleOBaraIntreaga();
    bool PoateFiLuat(int rand, bool existaAltul) const;
    bool SeIaPesteStoc(int rand) const { return FPesteStoc && rand == std::ssize(ListaStoc) - 1; }
    qint64 BucatiInGrup(int rand) const;
    bool JumatateaEsteLuata(int rand) const;
    bool ExistaGrupIdentic(int ANr) const;
    bool IntraToatePeBara(int ALung) const;
    void PastreazaBarele(int rand);
    bool SuntInversate() const { return FMasina.Opti_InvPrPeBara != FVarianta.Invers; } // the pieces on a bar
    TBaraVarianta BaraDinStoc(int rand, int k) const;
    void ScoatePieseleCombinatiei();
    void PuneCeARamas(TOptimizat& bara, double lungRamas) const;
    void PunePerechilePeBare(const TPieseDeTaiat& perechi);

    // ---- The search for one bar (CautareCombinatie.cpp) ----
    void CautaPeRand(int rand, bool cuNoduri);
    double Pragul(const TNrBuc& rand) const;
    void UmpleInOrdine();
    void CautaCombinatie(int deLa, double suma);
    bool AFostIncercat(int loc, double suma);
    bool UrmeazaDoarFrunze(int loc, double suma) const;
    int PrimaFrunzaCuSanse(int loc, double suma) const;
    int PrimulCandidat(int deLa, double suma) const;
    int CandidatCareIncape(int deLa, double suma) const;
    int DupaLungimileEgale(int incercat) const;
    bool IncepeGrup(int loc) const;
    bool IaBaraIntreaga(int loc) const;
    double PierdereaMinima(int loc, double suma) const;
    bool PoateUrmaCevaMaiBun(int loc, double suma) const;
    void Evalueaza(double suma, bool frunza);
    void VerificaTimpOptimizare();

    const TListaProfile& FLista;
    const TSetariCNC& FMasina;
    const std::span<const TDeOptimizat> FPiese;
    const std::vector<TNrBuc> FStocInitial;
    std::vector<TPiesa> FPieseInitiale;
    TOrdine FOrdineInitiala = orOarecare;
    bool FAreBareIntregi = false;        // a piece may be as long as a bar
    double LimitaJos = 0, LimitaSus = 0; // leftovers in this range are avoided

    TVarianta FVarianta;
    std::vector<TPiesa> DeOpti; // still to be placed
    TOrdine FOrdine = orOarecare;
    std::vector<TNrBuc> ListaStoc;
    std::vector<int> FLungimiLuate;
    int FRand = 0, RandPrimaBara = -1; // in ListaStoc
    int FBareOdata = 1;
    qint64 FTimerStart = 0;
    bool FOprita = false;

    const TNrBuc* FBara = nullptr;          // the row being searched
    double FUtil = 0, FPrag = 0, Pierd = 0; // its usable length, the loss that is good enough, the least loss so far
    bool FCuNoduri = false;                 // a combination counts also while more pieces fit
    TCombinatie Imp, ImpTemp;               // the best one, the one being tried
    std::vector<double> FSumaPanaLa;        // [n]: of the first n pieces of DeOpti
    qint64 FNumarSchimbariProfil = 0;       // steps of this search
    qint64 FPasiFaraPrivireInainte = 0;     // its first ones, which skip the costlier bound
    qint64 FNrPasiLaInceput = 0;            // NrPasi when the variant began
    qint64 FNrCautare = 0;                  // searches so far
    std::vector<TIncercare> FIncercate;     // by a hash; a later one may take the place of an earlier one
};
