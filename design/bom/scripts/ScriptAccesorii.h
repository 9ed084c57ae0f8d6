// The host of the scripts that compute, describe and draw accessories such as roller shutters and insect screens.
//
// What a script draws and adds is recorded in the accessory's cache and replayed from there; the script runs again only
// when its inputs change. Running stands in ScriptAccesorii.cpp, the calls and their replay in ScriptAccesoriiApeluri.cpp.
#pragma once

#include "design/bom/scripts/GazdaScript.h"
#include "design/definitions/Enumerari.h"
#include "design/definitions/parts/AccScriptCache.h"
#include "platform/base/NameValue.h"

#include <QHash>

#include <functional>

class TCustomAccesorii;
class TVCLCanvasEml;
struct TAccesoriu;

// Where a call stands in its script; empty when it is replayed.
struct TLocInScript {
    QString Caller_SourceUnit{}, Caller_SourcePos{};
};

// The arguments of NV_AddCutItem.
struct TPiesaAccScript {
    TLocInScript Loc{};
    QString Cod{};
    double Lungime = 0, NrBucConsum = 0;
    int NrBucDebitare = 0;
    QString Pozitie{};
    double U1 = 90, U2 = 90;
    QString ColourCategory{}, Color{}, ColorCode{}, OptiPtConsum{};
    double MinOrderQty = 0;
    bool InWeldedFrame = false;
};

// The arguments of NV_AddWeldingFrame.
struct TRamaSuduraAccScript {
    TLocInScript Loc{};
    double DimX = 0, DimY = 0;
    QString CodPr{}, CategorieCuloare{}, Culoare{};
    int NrBuc = 0;
};

// The arguments of NV_AddItem.
struct TArticolAccScript {
    TLocInScript Loc{};
    QString Cod{};
    double Cantitate = 0;
    QString ColourCategory{}, Color{}, ColorCode{};
    int X = 0, Y = 0, WeightGr = 0;
};

using TProcAdaugaArticolConsumDebitare = std::function<double(const TPiesaAccScript&)>;
using TProcAdaugaRamaSudura = std::function<void(const TRamaSuduraAccScript&)>;
using TProcAdaugaArticolConsum = std::function<double(const TArticolAccScript&)>;

// One script of one accessory, to be run or replayed.
struct TCerereScriptAcc {
    TTipScriptAcc TipScript = TTipScriptAcc::ConsumDeb;
    TTipFiltruDesenAcc TipFiltru = TTipFiltruDesenAcc::Nedefinit;
    TCustomAccesorii* Accesorii = nullptr; // null: the script runs on ScriptParams and nothing is cached
    int IndexAcc = -1;
    QString ScriptBaza{}, ScriptCommonUnit{};
    TDateTime DataModifScript{};
    QString TextAdausuri{}; // the markup text that gives the script's "PRICEVAR_" values
    std::vector<TNVNameValuePair> ScriptParams{};
    bool ParamsInit = false;
    // Called with true before the script runs and false after it: what it adds meanwhile is added again by the replay.
    std::function<void(bool)> ProcSetIgnoraScript{};
    bool swPtDebug = false; // runs in any case, and checks the common unit alone first
};

struct TRezultatScriptAcc : TMesajeScript {
    bool swScriptRecalculat = false; // the script ran
};

// The design engine owns one; reports and pictures may make their own.
class TScriptAccesorii {
public:
    explicit TScriptAccesorii(TNVEngine& NVEngine);
    ~TScriptAccesorii();

    TProcAdaugaArticolConsumDebitare FAddCutItem;
    TProcAdaugaRamaSudura FAddWeldingFrame;
    TProcAdaugaArticolConsum FAddItem;
    bool FIncadreazaDesenul = false; // drawings are scaled and centred into their box

    // Attaches the caller's canvas and the box on it, in pixels, until CloseDrawing.
    void InitDrawing(TVCLCanvasEml* AVCLCanvasEml, int ADepX, int ADepY, int ABorder, int AMaxDrawW, int AMaxDrawH);
    void CloseDrawing() { FKSCanvas = nullptr; }
    TVCLCanvasEml* KSCanvas() const { return FKSCanvas; }
    float CacheZoom() const { return FCacheZoom; } // pixels for a unit of the script

    // Runs the script if its cache is stale, then replays the cache. Faults of a run come back as messages; exceptions
    // of a replay pass.
    TRezultatScriptAcc Execute(const TCerereScriptAcc& Cerere);
    // The accessory's cache of that kind is stale.
    bool TrebuieRecalculatScriptul(TTipScriptAcc ATipScript, TCustomAccesorii& AAccesorii, int AIndexAcc,
                                   TDateTime ADataModifScript);

    void UitaOpririle() { FOprite.clear(); } // see UitaScripturileOprite

    Script& ScriptEng();
    Script& ScriptEngForEditor(); // knows the host's functions, to check a text without running it

private:
    enum class TTipFiltruInternDesenAcc { Nedefinit, Int, Ext };
    struct TApel;
    struct TFunctieAcc;
    struct TCutie { // around what was drawn
        float MinX = 1e6f, MinY = 1e6f, MaxX = -1e6f, MaxY = -1e6f;
    };

    void Alege(TTipScriptAcc tip, TCustomAccesorii* accesorii, int index,
               const std::vector<TNVNameValuePair>& parametri, bool paramsInit);
    QVariant Parametru(const QString& nume) const;
    TAccesoriu& Accesoriu() const;
    TAccScriptCache& Cache() const;
    bool EsteDesen() const;
    bool CacheVechi(TDateTime dataModifScript) const;
    bool TabeleMaiNoi(const QString& lista) const;

    // Running.
    TMesajeScript Ruleaza(const TCerereScriptAcc& cerere);
    void Compileaza(const TCerereScriptAcc& cerere);
    void ReseteazaScriptul();
    void PuneVariabilele();
    void PuneParametrul(const TNVNameValuePair& parametru);
    void ScrieCache(const TCerereScriptAcc& cerere, const TMesajeScript& mesaje);

    // Replaying and fitting.
    TMesajeScript Reia();
    bool PoateIncadra() const;
    void MasoaraFaraAccesoriu(const TCerereScriptAcc& cerere);
    void IncadreazaCache(bool ambeleFete);
    void Masoara(const std::function<void()>& deseneaza);
    float Incadreaza();
    void OglindesteCache();

    // The script's functions.
    static const std::vector<TFunctieAcc>& Functii();
    void InregistreazaFunctiile();
    QVariant Executa(const TFunctieAcc& functie, const TApel& apel);
    bool FataTrece() const;
    bool AreCanvas() const;
    bool SeDeseneaza() const;
    void Cuprinde(double x, double y);
    QVariant Line(const TApel& apel);
    QVariant Polygon(const TApel& apel);
    QVariant Circle(const TApel& apel);
    QVariant Rectangle(const TApel& apel);
    QVariant Brush(const TApel& apel);
    QVariant Pen(const TApel& apel);
    QVariant TextOut(const TApel& apel);
    QVariant Font(const TApel& apel);
    QVariant DrawImage(const TApel& apel);
    QVariant Side(const TApel& apel);
    QVariant AddCutItem(const TApel& apel);
    QVariant AddWeldingFrame(const TApel& apel);
    QVariant AddItem(const TApel& apel);

    TNVEngine* FNVEng;
    std::unique_ptr<Script> FScriptEng;
    QString FCommonUnit;
    QString FScriptBazaOld, FScriptCommonUnitOld; // the texts that are compiled
    QHash<QString, TMesajeScript> FOprite;        // scripts that passed a limit, by their two texts

    // The running request.
    TTipScriptAcc FTipScript = TTipScriptAcc::ConsumDeb;
    TCustomAccesorii* FAccesorii = nullptr; // null: the request has no accessory
    int FIndexAcc = -1;
    std::vector<TNVNameValuePair> FScriptParams;
    std::vector<TCacheScriptCall> FApeluri; // recorded by the running script
    bool FExecuteCache = false;             // calls are replayed
    bool FDoarMasoara = false;              // calls only widen the box

    // Drawing.
    TVCLCanvasEml* FKSCanvas = nullptr;
    TTipFiltruInternDesenAcc FFiltruDesen = TTipFiltruInternDesenAcc::Nedefinit;       // the face being drawn
    TTipFiltruInternDesenAcc FFiltruDesenCurent = TTipFiltruInternDesenAcc::Nedefinit; // of the last NV_Side
    int FBorder = 0, FDepX = 0, FDepY = 0, FDepXTotal = 0, FDepYTotal = 0;
    int FMaxDrawW = 0, FMaxDrawH = 0, FCanvasDPI = 96;
    TCutie FCutie;
    float FCacheZoom = 1, FZoomIncadrare = 1;
};
