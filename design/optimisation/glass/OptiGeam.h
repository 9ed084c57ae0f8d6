// The glass optimiser: cuts the pieces of each glass type from remnants, then from sheets, in several ways, and keeps the
// best solution in the type. Sizes are whole mm, times ms.
#pragma once

#include "design/optimisation/glass/CautareAranjare.h"
#include "platform/base/StringList.h"

#include <optional>

class IGenericProgressBar;

namespace Geamuri {

struct TSuprafeteOpti { // the totals of one solution
    qint64 SupUtil = 0, SupCapeti = 0, SupTotal = 0;
    int NrCapetiIn = 0, NrCapetiOut = 0, NrColi = 0; // remnants used, offcuts left, sheets used
    int NrTai = 0, LungTai = 0;                      // cuts
    TListaSupCapeti ListaSupCapeti;
    double Pierdere = 0, Capeti = 0; // per cent of SupTotal
};
TSuprafeteOpti StatisticiSolutie(const TListaOptimizata& solutie, const TSetariProfile& setari);

using TOnGetListaColi = std::function<TArrayOfTCoala(const QString& Cod, const QString& Den, TSursaGeam SursaGeam)>;
using TOnGetListaResturi = std::function<TArrayOfTRest(const QString& Cod)>;

// Runs on its caller's thread, one optimisation at a time. It only reads the stock. Every event may stay empty.
class TOptiGeam {
public:
    TOptiGeam();
    virtual ~TOptiGeam() = default;
    TOptiGeam(const TOptiGeam&) = delete;
    TOptiGeam& operator=(const TOptiGeam&) = delete;

    TCeas FCeas = CeasMonoton;
    TOnGetListaColi OnGetListaColi; // without it: 100 sheets of 3250 by 2250
    TOnGetListaResturi OnGetListaResturi;
    std::function<void(const QString&)> DoShowMessage;
    std::function<void()> DoProcessesMessages; // about twice a second
    std::function<void()> OnBeforeOptiUnGeam, OnAfterOptiUnGeam, OnRefaceNrBareRamaseInStoc;
    std::function<void()> OnStopCoala;                          // the search of a rectangle has run out of time
    std::function<void(int IndexGeam)> OnRefreshInformatiiAfis; // a solution was compared
    // Captions: sheets cut, layouts tried, solutions.
    std::function<void(const QString&)> OnSetLblNrColiOptiCaption, OnSetLblNrIncercCaption, OnSetLblNrIncerc1Caption;
    bool swStopOptiComplet = false; // set from an event: ends the work on the current glass type

    int Efort() const { return FEfort; } // 1 to 8: solutions for each of the two orders of the pieces
    void SetEfort(int efort);
    bool swNuMaiExistaColiInStoc() const { return FswNuMaiExistaColiInStoc; } // in the last solution
    qint64 NrIncercTotal() const { return FCautare.NrIncercTotal; }           // layouts tried

    // The base and the progress sink, which may be null, outlive the runs. DeterminaTimpOptim: a trial that ignores the stock.
    void Initializari(TOptiGeamBaza& AOptiGeamBaza, int ANivelImbricareMax, IGenericProgressBar* AProgressBar,
                      bool DeterminaTimpOptim);
    void InitializariSuplimentar(TOptiGeamBaza& AOptiGeamBaza, int ANivelImbricareMax); // leaves the glass types alone
    void PreiaStocul(); // asks once for the stock of all types; the runs then work on that copy
    // Orders the pieces: by falling area (1), by falling width (2), else in reverse.
    static void CreazaDeOptiInit(TGeamOpti& Geam, int Metoda);

    // MaxRefolosireResturi: the level of reuse at which any remnant is taken. swEstimareTimp: no message about pieces that
    // fit no sheet.
    void OptimizeazaGeamDupaIndex(int IndexGeam, int TimpPerCoala, int MaxRefolosireResturi, int NrAproxColi,
                                  bool swEstimareTimp);
    void OptimizeazaPentruConsum(); // all types
    // Returns one solution and leaves the type's result alone; OferaSolutie keeps it when it is better.
    TListaOptimizata RuleazaOVarianta(int AIndexGeam, int AMetoda, int APierdereMin, int ATimpPerCoala,
                                      int AMaxRefolosireResturi);
    void OferaSolutie(int AIndexGeam, TListaOptimizata AOpti);

protected:
    // Lets a subclass lay a rectangle out: true when it has filled FCautare.Imp, with pieces by their place in DeOpti.
    virtual bool CautaAranjareExterna(int X, int Y, TSetariProfile& Setari, int timp, int nivel, bool coala);

    TCautareAranjare FCautare;
    ArrayOfTDeOptimizat DeOpti; // still to be cut

private:
    struct TParametriSolutie {
        int NrAproxColi = 0; // sheets expected
        int Nivel = 0;       // per cent of a sheet that may stay unused
        int TimpPerCoala = 0, MaxRefolosireResturi = 0;
        bool Estimare = false;
    };

    TGeamOpti* GeamulCuIndexul(int index) const; // null outside the list
    void CautaSolutiile(TGeamOpti& geam, int metoda, TParametriSolutie parametri);
    void ComparaSolutia(int index);
    void ProceseazaMesaje();
    void AfiseazaMesajOdata(const QString& text);

    // ---- One solution (OptiGeamColi.cpp) ----
    void CautaColiSiResturi(TGeamOpti& geam, const TParametriSolutie& parametri);
    void TaieDinResturi(TGeamOpti& geam, TArrayOfTRest resturi, const TParametriSolutie& parametri);
    void TaieDinColi(TGeamOpti& geam, TArrayOfTCoala coli, const TParametriSolutie& parametri);
    TImp CautaPeRest(TGeamOpti& geam, const TRest& rest, int timpPerCoala);
    TImp CautaPeFormat(TGeamOpti& geam, const TCoala& coala, const TParametriSolutie& parametri);
    void CautaSiCompleteaza(int nivel);
    void Taie(const TImp& aranjare, TOptimizat coala);
    std::unique_ptr<TPasTaiere> ConvertesteInPasTaiere(const TImp& aranjare, int nod);
    void EliminaPrimaPiesa(TGeamOpti& geam, bool cuMesaj);
    void PreiaDeOpti(const TGeamOpti& geam);
    void CompacteazaDeOpti();
    void AnuntaNumarulColilor();

    TOptiGeamBaza* Baza = nullptr;
    IGenericProgressBar* FProgressBar = nullptr;
    TListaOptimizata Opti; // the solution being built
    int FEfort = 8;
    int FIndexGeamCurent = 0;
    bool swDeterminaTimpOptim = false, FswNuMaiExistaColiInStoc = false;
    // During the current glass type: some solution ran out of sheets, some other was found.
    bool FLipsescColi = false, FAreSolutieNoua = false;
    TStringList FMesajeAratate;       // during the current glass type
    std::optional<qint64> FStopwatch; // since when DoProcessesMessages waits
    bool FAreSnapshot = false;
    std::vector<TArrayOfTCoala> FSnapshotColi; // by glass type
    std::vector<TArrayOfTRest> FSnapshotResturi;
};

} // namespace Geamuri

using Geamuri::TOptiGeam;
