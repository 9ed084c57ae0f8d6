// The model context: what all windows, openings, rings and shapes of one engine share and none of them owns. The side
// from which drawings are seen, drawing switches, message sinks, and the hooks into undo and into an editing interface.
// It also carries out the changes that replace an irregular window by a rebuilt one.
#pragma once

#include "KSComponents/drawing/EditButtonRight.h"
#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/Enumerari.h"
#include "platform/base/Color.h"

#include <QStringList>
#include <functional>
#include <memory>
#include <optional>

class IFormSelectieArticol;
class IFormSelectLogo;
class IFormSetariComandaGeam;
class IFunctiiNV;
class IGenericProgressBar;
class TBazaDateCDS;
class TClientDataSet;
class TComandaCFU;
class TDataSet;
class TFereastraUsa;
class TFormaNereg;
class TfrxReport;
class TKSClientDataSet;
class TLatura;
class TNVEngine;
class TNVTrsStringsV2;
class TObjComanda;
class TOchi;
class TStringTreeNode;
class TVariabile_NV;
class TVCLCanvasEml;
struct TProfil;

NV_ENUM_CLASS(TTipTransparenta, // which elements are drawn pale
              Nu, Toate,        // none, all
              ExDinCom)         // those excluded from the order

// The accessory that a report is drawing. Nothing is owned.
struct TSelectedAcc {
    TClientDataSet* cdsParams = nullptr; // its parameters
    TfrxReport* frxReport = nullptr;
    QString ScriptDesen, ScriptCommonUnit;
    TOchi *Ochi = nullptr, *Ochi2 = nullptr;
    QStringList DrawTargets; // names of the report's pictures that show it

    void Clear() { *this = {}; }
    void AddDrawTarget(const QString& AName);       // unless empty or there
    bool HasDrawTarget(const QString& AName) const; // letter case ignored
};

// The dialog in which the user chooses another profile.
class IFormSelectieSchimbareProfil {
public:
    virtual ~IFormSelectieSchimbareProfil() = default;
    virtual void SeteazaProfil(const TProfil& Profil, TFereastraUsa& FerUsa) = 0;
    virtual void SeteazaTabele(TDataSet& Profile, TDataSet& Culori, TDataSet& ImbinariColt, TDataSet& CuloriPlc,
                               TDataSet& CuloriApl) = 0;
    virtual bool Executa() = 0; // returns whether the user confirmed
    virtual TProfil ProfilAles() const = 0;
};

// One for each engine, which owns it. Who sets a switch for a drawing or a change puts it back afterwards.
class TVariabile_DefOchiuri {
public:
    explicit TVariabile_DefOchiuri(TNVEngine* NVEngine);
    ~TVariabile_DefOchiuri();
    TVariabile_DefOchiuri(const TVariabile_DefOchiuri&) = delete;
    TVariabile_DefOchiuri& operator=(const TVariabile_DefOchiuri&) = delete;

    TNVEngine* FNVEng;
    TNVTrsStringsV2* FRS;
    TVariabile_NV* FVarNV;
    IFunctiiNV* FFunctiiNV;
    // Both null in an engine without settings.
    std::unique_ptr<TBazaDateCDS> FTab;                          // the model's own cursors on the catalogue
    std::unique_ptr<TKSClientDataSet> loc_cdsSetSeriiPr_LuftSup; // series settings, for sash clearances

    QString Ver_Fisier = u"NV  17.1.79"_s; // the version that order files are written with
    double CoefCurbura = 0;                // bending coefficient of arched profiles, from the settings
    QString SetAdausuriPreV30;

    // ---- The view ----
    TTipViewSide TipVedereIntExt() const { return FTipVedereIntExt; }
    void SetTipVedereIntExt(TTipViewSide Value); // also sets swDesenVedereDinInterior
    bool swDesenVedereDinInterior = true;        // the drawing is seen from inside
    bool swDesenVedereDinExterior() const { return !swDesenVedereDinInterior; }
    void SetswDesenVedereDinExterior(bool Value) { swDesenVedereDinInterior = !Value; }
    // The caption that tells the side: asked for, its colours, whether it is drawn.
    bool FswDeseneazaTextVedereIntExt = false;
    TColor FTipVedereIntExtColor = clWindowText, FTipVedereIntExtBrushColor = clWindow;
    bool swDeseneazaTextVedereIntExt() const;
    // An X coordinate as seen: mirrored over the width from outside, unless the width is 0.
    double CotaVedereIntExt(double LatimeMax, double Cota) const {
        return swDesenVedereDinInterior || LatimeMax == 0 ? Cota : LatimeMax - Cota;
    }

    // ---- Drawing switches ----
    double GROSIME_LINII = 0.1;                // line width, paper mm
    bool swSelectiePlusPunctat = false;        // selections get a second, dotted outline
    bool swDesenEditareAvansata = false;       // for the advanced editing view
    bool swDesenMiscareBandou = false;         // a bar is being dragged
    bool swDesenAgatatPunctFormaNereg = false; // a point of a shape is being dragged
    bool swDesenLaturaSel = true;              // the window's selected side is marked
    bool swDesenPentruExportDXF = false;
    bool swDesenCuloareTermopan = false; // glass is filled with its colour
    bool PDF_PrintOptimized = false, PDF_Transparency = false, PrintareMicrosoftPDF = false;
    TSetariDesenSectiuni DesenSectiuni;
    void SeteazaDesenSectiuni(const TObjComanda* AObjCom, TShowCrossSection AValue, bool ALiniiSectiuni);
    void ReseteazaDesenSectiuni() { DesenSectiuni = {}; }
    TSelectedAcc SelectedAcc;

    // ---- Colours ----
    TTipTransparenta TipTransparenta = TTipTransparenta::Nu;
    int Transparenta = 1;                                   // 1: full colours; larger: paler
    TColor ColorTrs(TColor Color) const;                    // made pale by Transparenta; system colours stay
    TColor CuloareProfil(const TProfil& Profil) const;      // of the face that is seen
    TColor ColorTrsProfil(const TProfil& Profil) const;     // the same made pale
    TColor CuloareOpusaProfil(const TProfil& Profil) const; // for a text on that face

    // A red measuring line with a tick at each end, between two points of a window of that width.
    void DeseneazaCotaIntreDouaPuncte(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double ZoomX,
                                      double ZoomY, double FerWidth, TKSPointD P1, TKSPointD P2) const;

    // ---- What is going on ----
    bool swSeDeschideCFU = false;               // an order file is being read
    bool swSeActualizeazaFerUsa = false;        // a window is being refreshed
    bool swEroare = false;                      // the last change of a size failed
    bool swBlocheazaDeplasareaPanoului = false; // a panel keeps the next size while its members move
    double WidthPanouBlocat = 0, HeightPanouBlocat = 0;
    bool swIntroduceRamaFaraSetFero = false;        // sashes are inserted without choosing a hardware set
    bool swPastreazaIDUnicProfilLaRecreare = false; // recreated positions keep the ids of their profiles,
    int UltimulIDUnicProfilInainteDeRecreare = 0;   // and count on from this one

    // ---- Messages: to the two nodes when swFolosesteTreeView, else to the engine's output ----
    bool swFolosesteTreeView = false;
    TStringTreeNode *NodTree_DefO = nullptr, *NodTreeWarn_DefO = nullptr;
    void AfiseazaMesaj(const QString& sMesaj);
    void AfiseazaMesajWarn(const QString& sMesaj);
    // Says that the side is bent too tightly; empty when it is not. A minimum below 1 follows from the profile's width.
    QString MesajCurburaMin(const TLatura* L, int RazaCurburaMin) const;
    void AfiseazaMesajCurburaMin(const TLatura* L, int RazaCurburaMin);

    // ---- Undo: at first these go to the engine's history ----
    std::function<void(TFereastraUsa& FerUsa, const QString& Obs)> UndoRedo_RetineFerUsaPentruUndo;
    std::function<void(TComandaCFU& CFU, int Pozitie)> UndoRedo_UndoFerUsa;
    std::function<void()> UndoRedo_ClearRedo, UndoRedo_StergeUltimaFerUsaUndo;
    std::function<void(const QString& Obs)> UndoRedo_SchimbaTextUltimulUndo;

    // ---- An editing interface: all empty without one, but for GetProgress ----
    std::function<void()> FormProprietati_RefaceProprietatiOchi, DesenPaintBoxRefresh;
    std::function<void(bool)> FormProprietati_RefaceProprietatiFer;
    std::function<void(bool)> FAfiseazaMesajeTree; // shows the engine's message tree
    std::function<std::shared_ptr<IFormSelectieSchimbareProfil>()> GetFormSelectieSchimbareProfil;
    std::function<std::shared_ptr<IFormSelectieArticol>()> GetFormSelectieArticol;
    std::function<std::shared_ptr<IFormSelectLogo>()> GetFormSelectLogo;
    std::function<std::shared_ptr<IFormSetariComandaGeam>()> GetFormSetariComandaGeam;
    std::function<std::shared_ptr<IGenericProgressBar>()> GetProgress = GetGenericProgressBar;
    // Dialogs that only the editing interface itself knows and opens.
    std::function<std::shared_ptr<void>()> GetOptiUI, GetFormEditComFer, GetFormEditComProfile,
        GetFormSetariComandaProfile, GetFormSetariComandaFeronerie, GetFormSetariComandaAcc, GetFormEditareTabel,
        GetFormSelSetareMasini;
    static std::shared_ptr<IGenericProgressBar> GetGenericProgressBar(); // one that shows nothing

    // Lets the user choose another profile and applies it to the window. Returns whether he confirmed.
    bool SchimbaProfil(const TProfil& AProfil, TFereastraUsa& AFerUsa);

    // Sets the extra clearance of a sash's four profiles, so that it swings free of the frame. SeCreazaCcv: the sash is
    // new and starts from the series' fixed clearance.
    void ModificaC_LuftSupCcv(TOchi& Ochi, TModDeschidere TipDeschidere, bool SeCreazaCcv, TProfil& PrStCcv,
                              TProfil& PrSusCcv, TProfil& PrDrCcv, TProfil& PrJosCcv);

    // ---- Changes of irregular windows. Problems go to the engine's message tree. ----
    // These two put the rebuilt window into the order and into FerV, and return whether they did. FormaModif null keeps
    // the outline; swSeMiscaBandou moves the selected bar through the point of the drawing.
    bool ModificaFormaNeregDirect(TFereastraUsa*& FerV, const TFormaNereg* FormaModif, bool swClearTreeView,
                                  bool swSeMiscaBandou, double X_Bandou, double Y_Bandou);
    bool ModificaValoareBandouSelNereg(TFereastraUsa*& FerUsa, float Value, TCotaBandouSelectat TipCota);
    // These return the rebuilt window, or null, and leave the old one alone: for a new size of one opening, for a new
    // total size (a direction without one keeps its frame), for changes made in the window's division records (Nod null: a
    // node of its own).
    std::unique_ptr<TFereastraUsa> ModificaDimOchiFerUsaNereg(TOchi& Ochi, double NWidth, double NHeight);
    std::unique_ptr<TFereastraUsa> ModificaDimFerUsaNereg(TFereastraUsa& FerUsa, std::optional<double> NTotalWidth,
                                                          std::optional<double> NTotalHeight);
    std::unique_ptr<TFereastraUsa> ModificaFerUsaNeregDirect(TFereastraUsa& FerUsa, TStringTreeNode* Nod);
    // Reports a size that the window or an opening of it cannot have.
    void RefuzaMarimea(const TFereastraUsa& FerUsa, double Latime, double Inaltime);

private:
    TStringTreeNode* AdaugaNodFereastra(const TFereastraUsa& FerUsa);
    void AfiseazaSauStergeNodul(TStringTreeNode* Nod);

    TTipViewSide FTipVedereIntExt = wsFromInside;
};

// The colour made paler by a divisor: 1 leaves it, larger ones move it towards white. System colours stay.
TColor CuloarePala(TColor Color, int Transparenta);
