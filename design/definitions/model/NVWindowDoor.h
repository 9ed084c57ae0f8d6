// Windows, doors and panels as scripts, reports and calculations see them. TFereastraUsa and TPanou implement them.
#pragma once

#include "design/definitions/model/ObjComanda.h"

class TCustomLatura;
class TCustomPanou;
class TNVFrame;
class TNVSquare;
class TStringTreeNode;
struct TParametriDesenFerUsa;
struct TParametriDesenPanou;

// Pointers returned are references into the model, null when there is none, also for an index out of range.
class TNVWindowDoorPanel : public TObjComanda {
public:
    using TObjComanda::TObjComanda;
    virtual QString FrameCodeList() = 0;                // frame profile codes, comma-separated
    virtual TNVSquare* SquaresWithGlass(int Index) = 0; // sorted
    virtual int SquaresWithGlassCount() = 0;
};

class TNVWindowDoor : public TNVWindowDoorPanel {
public:
    using TNVWindowDoorPanel::TNVWindowDoorPanel;

    virtual void Deseneaza(TVCLCanvasEml& Suprafata, const TParametriDesenFerUsa& p) = 0; // the whole window
    // Alone: the glass outline of an irregular filling; the rebate outline of an opening's sash; the glass of a filling
    // with its glazing bars.
    virtual void DeseneazaFormaNeregUmpl(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                         double GrosimeLinii, bool AAngles, int NrUmpluturaOchi) = 0;
    virtual void DeseneazaFormaFalt(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                    double GrosimeLinii, int NrOchi) = 0;
    virtual void DeseneazaSprosuriUmpl(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                       double GrosimeLinii, int NrUmpluturaOchi, bool swColor) = 0;
    // Hardware from the drawing tables; whether any was drawn.
    virtual bool DeseneazaFeroneria(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara) = 0;

    virtual TCustomOchi* OchiCustomDupaNrUmplutura(int Nr) = 0; // opening by filling number, by opening number
    virtual TCustomOchi* OchiCustomDupaNrOchi(int Nr) = 0;
    virtual std::vector<TCustomOchi*> OchiuriAvandProfilCuIDSiCcv(int IDUnicProfil) = 0; // with a sash, at that profile
    virtual TCustomPanou* ParinteCustomPanou() = 0;                                      // panel to which it belongs
    // Thickest glass beside a profile, mm; of all glass for an id below 0.
    virtual int GrosimeMaxTermopanPeProfil(int IDUnicPrBaza) = 0;
    // Corner joint: 0 simple, 1 HFL, 2 without deburring. Scripts call it CornerCoupling. Messages go to the nodes.
    virtual quint8 TipImbColt(bool Recalculeaza = false, TStringTreeNode* Nod = nullptr,
                              TStringTreeNode* NodWarn = nullptr) = 0;
    virtual int DesiredCornerCoupling() = 0; // the one asked for, 255 none
    // Positions of the bars fastened to a side, mm; InclusivBndLaUnghi: also those at its corners.
    virtual std::vector<double> GetMullionPositions(TCustomLatura* Latura, TSet<TProfileListaPrinderi> Profile,
                                                    bool InclusivBndLaUnghi) = 0;
    virtual QString OpeningTypeList(int IDUnicProfil) = 0; // opening codes, hardware sets at a profile
    virtual QString OpeningSetList(int IDUnicProfil) = 0;
    virtual bool AreOptiuneSel(const QString& Optiune) = 0; // the option is selected in the window or its order
    virtual bool HasOption(const QString& Optiune) = 0;     // the same
    virtual TNVFrame* Frames(int Index) = 0;                // rings, 0: the outer frame
    virtual int FramesCount() = 0;
    virtual TNVSquare* Squares(int Index) = 0;
    virtual int SquaresCount() = 0;
    virtual bool HasAdditionalProfilesWithWeldingOnFrame() = 0;
};

class TNVPanel : public TNVWindowDoorPanel {
public:
    using TNVWindowDoorPanel::TNVWindowDoorPanel;

    virtual void DeseneazaPanou(TVCLCanvasEml& Suprafata, const TParametriDesenPanou& p) = 0;
    virtual bool HasAdditionalProfilesWithWeldingOnFrame() = 0;
    virtual TNVWindowDoor* Windows(int Index) = 0; // members
    virtual int WindowsCount() = 0;
};
