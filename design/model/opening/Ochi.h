// An opening: a region of a window enclosed by a frame ring or by bars. It is divided into child openings, or holds a
// sash with its hardware set, or is a leaf with a filling. The sources beside this header take one subject each.
//
// Lengths are mm, X grows to the right and Y downwards from the window's top left corner.
#pragma once

#include "design/definitions/model/CustomClase.h"
#include "design/definitions/parts/OptionaleFer.h"
#include "design/definitions/parts/Profil.h"
#include "design/definitions/parts/Termopan.h"
#include "design/model/ReferinteMotor.h"
#include "platform/base/StringList.h"

#include <QMap>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class QRectF;
class TAccesorii;
class TBazaDateCDS;
class TComandaCFU;
class TDataSet;
class TEditButtonRight;
class TFereastraUsa;
class TFormaNereg;
class TFuncScriptVal;
class TIntroduceSetFeronerie;
class TKSClientDataSet;
class TLatura;
class TRama;
class TSprosuri;
enum TTipImpNereg : quint8;
struct TAccesoriu;
struct TBandouSort;
struct TCodOtelDXF;
struct TImpartLat;
struct TParametriDesenFerUsa;
struct TPlansa;

enum TTipCautareTermopan { tctToate, tctInToc, tctInCcv }; // glass anywhere, in the outer frame, in sashes

struct TDimensiuniOchi {
    double Width = 0, Height = 0;
};

// The rebate of one sash in whole mm: widths along its top and bottom, heights along its left and right side.
struct TFaltCanat {
    int FFB_Sus = 0, FFB_Jos = 0, FFH_St = 0, FFH_Dr = 0;

    int PeLatura(TPozitieProfilSDSJ Pozitie) const; // 0 for ppNu
    bool operator==(const TFaltCanat&) const = default;
};
// The rebate of an opening's own sash, and of the active and the inactive leaf of its pair.
struct TDimFalt : TFaltCanat {
    TFaltCanat Activ, Inactiv;
};
// One width and one height of the rebate, for an opening and for its inactive leaf.
struct TDimFaltExtrem {
    int FFB = 0, FFH = 0, FFB_Inactiv = 0, FFH_Inactiv = 0;
};

// Fillings whose inner glazing bars a new glass would refuse.
struct TSprosuriRefuzate {
    QStringList Umpluturi; // filling numbers
    QStringList Termopane; // names of the refusing glass, each once
};

// The accessories that are drawn on an opening.
struct TAccesoriiPeOchi {
    TSet<TTipAccesoriu> Tipuri;      // kinds with a built-in drawing
    TAccesoriu* PAccRulou = nullptr; // the last roller shutter
    std::vector<int> IndexAccScript; // those that a script draws
};

// A ring owns its inner opening, an opening its children and its sash. Pointers returned are references into that tree,
// null when there is none. What needs a shape answers null, 0 or false for a rectangular opening, and so does an index
// out of range. Readers and copies write the fields directly; the Set... methods also mark the window as changed.
class TOchi : public TCustomOchi, public TReferinteMotor {
public:
    // A rectangular opening. Exactly one of ParinteO and ParinteR is given.
    TOchi(int NrOchi, double CoordX, double CoordY, double dimX, double dimY, TOchi* ParinteO, TRama* ParinteR,
          TFereastraUsa* ParinteF, const TProfil& ProfilSt, const TProfil& ProfilSus, const TProfil& ProfilDr,
          const TProfil& ProfilJos, const QString& TipSG, const TTermopan& ATermopan);
    // An opening on a shape, of which it becomes the owner and parent.
    TOchi(int NrOchi, TOchi* ParinteO, TRama* ParinteR, TFereastraUsa* ParinteF, const QString& TipSG,
          const TTermopan& ATermopan, std::unique_ptr<TFormaNereg> FormaN);
    // For readers and copies, which fill every field: no window, number 0, not active.
    static std::unique_ptr<TOchi> CreateEmpty(TNVEngine* NVEngine);
    ~TOchi() override;
    TOchi(const TOchi&) = delete;
    TOchi& operator=(const TOchi&) = delete;

    // Place in the tree.
    int FNrOchi = 0;               // unique within the window
    TOchi* FParinteOchi = nullptr; // the divided opening whose child it is, or
    TRama* FParinteRama = nullptr; // the ring whose inner opening it is
    TFereastraUsa* FParinteFereastraUsa = nullptr;
    std::vector<std::unique_ptr<TOchi>> FOchiuri; // children, top to bottom or left to right; NrOchiuri counts them
    std::unique_ptr<TRama> FRama;                 // the sash
    bool FSelectat = false;

    // Extent. On a shape FLeft and FTop are 0: ask Left and Top.
    double FWidth = 0, FHeight = 0, FLeft = 0, FTop = 0;
    bool FFixHeight = false; // keeps its height when the parent is resized

    // Of a rectangular opening: division and bounding profiles.
    TImpartire FImpartire = imNU;
    std::vector<double> FDimImpartire; // one size per child along the division
    TProfilTeuri FProfilTeuri;         // bar i lies between children i and i + 1
    TProfil FProfilSus, FProfilSt, FProfilJos, FProfilDr;

    // Of an irregular opening: its shape, and the outlines derived from it on the inner, glass and daylight line.
    std::unique_ptr<TFormaNereg> FFormaNereg;
    std::unique_ptr<TFormaNereg> FFormaNC_Int, FFormaNC_Geam, FFormaNC_Total;

    // The hardware of the sash. FFeronerie and FDeschidereInterior are in the base.
    TModDeschidere FModDeschidere = mdFIX;
    bool FActiv = true; // false for the leaf without handle of two that meet on a false mullion
    QString FGrupaFeronerie;
    QString FCuloareFixaFeronerie;   // hardware colour that the profile colour demands
    QString FCuloareFeronerieAleasa; // as stored; see CuloareFeronerieAleasa
    // The rows of the set as placed, and with the user's changes; null without a set. See TabelSetFeronerie.h.
    std::unique_ptr<TKSClientDataSet> FcdsSetFerOrig, FcdsSetFer;
    bool FFerAreManer = false;                       // the set has a handle
    bool FAuFostSchimbariManualeInCdsSetFer = false; // the user changed the rows
    bool FDesenFeronerieV8 = false;                  // drawn as program version 8 did
    TStringList FOptionaleFer;                       // the optional hardware that the user chose
    QString FOptionaleFerEfective;                   // as stored; see OptionaleFerEfective
    bool FOptionaleFerEfectiveCalculat = false;
    std::unique_ptr<TIntroduceSetFeronerie> FIntrodSetFero; // places the set; never null
    // Left by the last placing: its messages, one a line; those that block saving, block reports, go into reports.
    QString FMesajeIntroducereSetFeronerie;
    TStringList FMsgBlockSave_IntroducereSetFeronerie, FMsgBlockReports_IntroducereSetFeronerie,
        FMsgReports_IntroducereSetFeronerie;

    // The filling of a leaf.
    TTermopan FTermopan;
    std::unique_ptr<TSprosuri> FSprosuri; // glazing bars
    QString FTipSipciSiGarnituri;         // bead-and-gasket type
    QString FIDAccLegatDeTermopan;        // id of the accessory bound to the glass unit
    // Corrections of the glass line: all around, and on top for accessories; each with the value last applied.
    double FDifC_Geam = 0, FDifC_GeamOLD = 0, FDifC_GeamAccSus = 0, FDifC_GeamAccSusOLD = 0;
    // Left by the consumption and cutting runs: thickness, bead, its additional profile, gasket, drawer, unit price.
    int FGrosimeTermopanDinConsum = 0;
    QString FCodBaghetaDinConsum, FDenBaghetaDinConsum, FCodPrSupBaghetaDinConsum, FDenPrSupBaghetaDinConsum;
    QString FCodGarnituraGeamDinConsum, FSertarBagheta;
    double FPretUnitarDinConsum = 0;
    QString FPretUnitarDinConsum_Valuta;

    // ---- Simple properties (Ochi.cpp) ----

    void SetNrOchi(int Value);           // does nothing when an opening of the window has that number
    void SeteazaFortatNrOchi(int Value); // also then; both raise the window's counter
    // These mark the window modified.
    void SetFixHeight(bool Value);
    void SetDifC_Geam(double Value);
    void SetAuFostSchimbariManualeInCdsSetFer(bool Value);
    void SetGrupaFeronerie(const QString& Value);
    void SetFerAreManer(bool Value);
    void SetGramajTermopan(int Value);
    void SetGrosimeTermopan(int Value);
    // These also make its consumption due; the first only when the value differs.
    void SetActiv(bool Value);
    void SetDeschidereInterior(bool Value) override;
    void MarcheazaModificat(); // marks the window modified
    void MarcheazaReConsum();  // marks it modified and its consumption due

    QString OpeningType() override { return FFeronerie[0]; }
    QString OpeningMark() override { return FFeronerie[2]; }
    QString OpeningSet() override { return FFeronerie[3]; }

    // Each adds a text that its list does not hold yet.
    void MsgBlockSave_IntroducereSetFeronerie_Add(const QString& sMesaj);
    void MsgBlockReports_IntroducereSetFeronerie_Add(const QString& sMesaj);
    void MsgReports_IntroducereSetFeronerie_Add(const QString& sMesaj);

    // ---- The tree and the neighbours (OchiNavigare.cpp) ----

    int NrOchiuri() const { return int(FOchiuri.size()); } // children
    int HighOchiuri() const { return NrOchiuri() - 1; }
    TOchi* GetOchiuri(int NrO) const;                        // child, from 0
    bool EOchiImpartit() const { return !FOchiuri.empty(); } // divided
    bool EOchiCuCcv() const { return FRama != nullptr; }     // holds a sash
    bool Inactiv() const { return !FActiv; }
    int IndexInOchiParinte() const;                                // -1 without a parent opening
    bool IsChild(const TOchi* Ochi) const;                         // at any depth, but not inside sashes
    bool EOchiInclusInOchiul(const TOchi* AOchiStramos) const;     // is that one or lies in it, also through sashes
    TOchi* OchiChildPozitie(TPozitieProfilSDSJ APozitiePreferata); // the child that lies farthest to that side
    // The largest ancestor in the same ring that shares the side; else the opening itself.
    TOchi* ParinteOchiCelMaiMareCuLaturaComunaDupaPoz(TPozitieProfilSDSJ APoz);

    TRama* RamaInCareEste() const; // the ring in which it lies
    TComandaCFU* ParinteComanda() const;
    bool EOchiInToc() override;  // lies in the outer frame, outside every sash
    bool EOchiInCcv() const;     // lies in a sash
    bool EOchiulTocului() const; // the inner opening of the outer frame
    bool EOchiInTocCuDescExt();  // lies in an outer frame that has a sash opening outwards
    bool EOchiInTocCuDescInt();  // lies in an outer frame that has none

    // Across the bar on that side. Of a rectangular opening the previous or the next sibling, however the parent is
    // divided.
    TOchi* OchiStanga();
    TOchi* OchiDreapta();
    TOchi* OchiSus();
    TOchi* OchiJos();
    // The opening with a sash or glass that touches that corner.
    TOchi* OchiStSus();
    TOchi* OchiStJos();
    TOchi* OchiDrSus();
    TOchi* OchiDrJos();
    // Two leaves on a false mullion.
    TOchi* OchiLangaStulp();     // the other one
    TOchi* OchiActiv();          // the other one, when this one is inactive
    TOchi* OchiInactiv();        // the other one, when this one is active
    TOchi* OchiActivOricare();   // the active one; never null: an inactive leaf without a partner becomes active
    TOchi* OchiInactivOricare(); // the inactive one

    // The sash along that side, in that corner, on the profile with that id: its own or one of its descendants'.
    TRama* RamaSus();
    TRama* RamaDr();
    TRama* RamaJos();
    TRama* RamaSt();
    TRama* RamaColtSusSt();
    TRama* RamaColtSusDr();
    TRama* RamaColtJosSt();
    TRama* RamaColtJosDr();
    TRama* RamaPeIDProfil(int AIDPr);

    // For sorting by position, with a tolerance of 1 mm.
    bool CompletInDrFataDe(TOchi* AOchi);   // wholly right of it
    bool CompletInJosFataDe(TOchi* AOchi);  // wholly below it
    bool DifCentruMaiMarePeX(TOchi* AOchi); // the glass centres differ more in X than in Y
    int MaiInDrFataDe(TOchi* AOchi);        // -1: its centre lies more to the right; 0: equal; 1: more to the left
    int MaiInJosFataDe(TOchi* AOchi);       // -1: lower
    // Gives the children the order of the nearest children of that opening, when it has as many.
    void SorteazaListaInternaOchiuriDupaListaDinOchiul(TOchi* AOchiV);
    void InglobeazaOchiuriCopil() {}

    TCustomRama* CustomRamaInCareEste() override;
    TNVFrame* Frame() override;
    TNVFrame* ParentFrame() override;
    TNVFrame* BaseParentFrame() override;
    TNVSquare* ParentSquare() override { return FParinteOchi; }
    TNVSquare* LeftTopSquare() override { return OchiStSus(); }
    TNVSquare* LeftBottomSquare() override { return OchiStJos(); }
    TNVSquare* RightTopSquare() override { return OchiDrSus(); }
    TNVSquare* RightBottomSquare() override { return OchiDrJos(); }
    TNVWindowDoor* ParentWindow() override;

    // ---- Sides and their profiles (OchiProfile.cpp) ----
    // Sides of a rectangular opening are numbered 0 top, 1 right, 2 bottom, 3 left; those of a shape in ring order.

    TProfil* PProfilSt() override; // these five are never null
    TProfil* PProfilDr() override;
    TProfil* PProfilSus() override;
    TProfil* PProfilJos() override;
    TProfil* PProfilPrag() override; // of the sill side, else of the bottom
    TProfil* PProfilLatura(TPozitieProfilSDSJ Pos);
    TProfil* PProfilLaturaNr(int Nr);
    // Copies; an empty record where there is no such side.
    TProfil ProfilSt() override { return *PProfilSt(); }
    TProfil ProfilDr() override { return *PProfilDr(); }
    TProfil ProfilSus() override { return *PProfilSus(); }
    TProfil ProfilJos() override { return *PProfilJos(); }
    TProfil ProfilPrag() override { return *PProfilPrag(); }
    TProfil ProfilLatura(TPozitieProfilSDSJ Pos) override;
    TProfil ProfilLaturaNr(int Nr);
    TProfil ProfilDupaID(int AIDProfil);
    std::vector<TProfil*> ProfileLaturi(); // of all sides, by side number
    QString LeftPrCode() override { return PProfilSt()->Cod; }
    QString RightPrCode() override { return PProfilDr()->Cod; }
    QString TopPrCode() override { return PProfilSus()->Cod; }
    QString BottomPrCode() override { return PProfilJos()->Cod; }
    bool EsteStulp(TPozitieProfilSDSJ Pos); // that side is a false mullion
    // Of the profile on that side.
    QString PrLat_Cod(TPozitieProfilSDSJ Pos);
    int PrLat_IDUnicProfil(TPozitieProfilSDSJ Pos);
    QString PrLat_TipProfilConsDeb(TPozitieProfilSDSJ Pos);
    std::vector<int> PrLatColiniare_IDUnicProfil(TPozitieProfilSDSJ Pos); // its id, then those of sides in line with it
    std::vector<TCodOtelDXF> CoduriOtelToc(TPozitieProfilSDSJ APozProfil); // steels of its own side
    std::vector<TCodOtelDXF> CoduriOtelCcv(TPozitieProfilSDSJ APozProfil); // steels of the sash's side

    int NumarLaturi();
    TLatura* LaturaPozitie(TPozitieProfilSDSJ Pos); // side of the shape
    TCustomLatura* Side(TPozitieProfilSDSJ Pos) override;
    TCustomLatura* LaturaDupaID(int AIDProfil) override;
    int NumarLaturaCuIDUnicProfil(int aid); // -1 when none
    TPozitieProfilSDSJ PozitieProfil(int AIDProfil);
    TPozitieProfilSDSJ PozitieObligatorieProfil(int AIDProfil); // also for slanted sides
    void SelecteazaLatura(double X, double Y);
    void SelecteazaLaturaAnterioara();
    void SelecteazaLaturaUrmatoare();

    // Length of a side at a dimension line.
    double LengthProfil(TPozitieProfilSDSJ Pozitie, TTipCotaProfil TipCota);
    double LengthProfilSusC(TTipCotaProfil TipCota) { return LengthProfil(ppSus, TipCota); }
    double LengthProfilJosC(TTipCotaProfil TipCota) { return LengthProfil(ppJos, TipCota); }
    double LengthProfilStC(TTipCotaProfil TipCota) { return LengthProfil(ppSt, TipCota); }
    double LengthProfilDrC(TTipCotaProfil TipCota) { return LengthProfil(ppDr, TipCota); }
    // Corner angles, degrees.
    double UnghiSusSt();
    double UnghiSusDr();
    double UnghiJosDr();
    double UnghiJosSt();

    bool FormaAreBolte() override;
    bool FormaAreUnghiuri(); // a cut other than 90 degrees
    bool FormaEsteDreptunghi() override;
    bool EsteDreptunghi() { return FormaEsteDreptunghi(); }
    bool FormaEsteDreptunghiChiarSiColiniar(); // a rectangle when sides in one line count as one
    bool FormaGeamEsteCuBolta();               // the glass is arched
    bool FormaGeamEsteDreptunghi();

    // All sides have the code and the colour or colour category of the top. AcceptaCcvInversor: a reversible sash fits
    // any; FolosesteCodDinFunctii: profiles left out of cutting count by the code that functions gave them.
    bool ToateLaturileAuAcelasiProfil(bool AcceptaCcvInversor, bool FolosesteCodDinFunctii);
    bool TreiLaturiAuAcelasiProfil();                           // three sides of one code and colour category
    bool EsteDreptunghi_TreiLaturiAuAcelasiProfilSiSeSudeaza(); // those of a rectangle, welded to each other
    bool ToateColturileSePrindMecanic();                        // no corner is welded
    bool ToateColturileSeSudeaza();                             // all are
    // Tells a script the false mullion on the left or right side.
    void SeteazaStulpInValoriScriptFunctii(TFuncScriptVal& AValoriScriptFunctii);

    // ---- Position and sizes (OchiDimensiuni.cpp) ----

    double Left();
    double Top();
    double Right() { return Left() + FWidth; }
    double Bottom() { return Top() + FHeight; }
    TKSPointD TopLeft() { return {Left(), Top()}; }
    double WidthCota(TTipCotaProfil TipCota); // at a dimension line
    double HeightCota(TTipCotaProfil TipCota);
    double GlassWidth() override { return WidthCota(cpGeam); }
    double GlassHeight() override { return HeightCota(cpGeam); }
    double GlassLeft() { return Left() + PProfilSt()->C_Geam; }
    double GlassTop() { return Top() + PProfilSus()->C_Geam; }
    TDimensiuniOchi DeterminaDimensiuniCotaGeam(); // of the glass outline, with its corrections
    double InternalWidth() override { return WidthCota(cpInt); }
    double InternalHeight() override { return HeightCota(cpInt); }
    double Lumina_Width() override; // with a sash: the sash's daylight
    double Lumina_Height() override;
    bool EOchiCuLuminaPeste0mm(); // both daylight sizes exceed 0.5 mm
    double FaltWidth() override;
    double FaltHeight() override;
    double FaltLengthSt(); // rebate along one side
    double FaltLengthDr();
    double FaltLengthSus();
    double FaltLengthJos();
    double GlassWidthCote() override { return 22; }
    double GlassHeightCote() override { return 15; }
    double FaltWidthCote() override { return 22; }
    double FaltHeightCote() override { return 10; }
    // Centres of gravity: of the opening, its glass, its daylight.
    TKSPointD CentruDeGreutate();
    TKSPointD CentruDeGreutateGeam();
    TKSPointD CentruDeGreutateLumina();

    double SuprafataMP(); // m2
    // Of a leaf, else 0: glass area, visible glass area in m2, visible perimeter in m.
    double SuprafataMP_Geam();
    double SuprafataMP_GeamVizibil();
    double PerimetruML_GeamVizibil();

    // The rebate sizes by which hardware is chosen.
    TDimFalt CalculeazaDimFalt();
    TDimFaltExtrem CalculeazaDimFaltMax(); // the enclosing rectangle
    TDimFaltExtrem CalculeazaDimFaltMin(); // the shortest sides of a shape; INT_MAX where there is none
    bool EOchiCuFeronerie();
    bool EOchiCuFeronerieDimFaltPeste0(); // and both rebate sizes exceed 0.5 mm

    // ---- Moving and resizing a rectangular opening (OchiRedimensionare.cpp) ----

    // Takes the difference from a neighbour, the parent or the window. False when a hardware set no longer fits; a
    // change that the neighbour cannot give is dropped and answers true.
    bool ChangeWidth(double Value);
    bool ChangeHeight(double Value);
    void ChangeLeft(double Dif); // moves it with everything inside
    void ChangeTop(double Dif);
    // Pushes the size down through sash and children; no leaf gets smaller than its profiles.
    void SetWidth(double Value);
    void SetHeight(double Value);
    // Moves it with children, sash and glazing bars; marks nothing.
    void SetLeft(double Value);
    void SetTop(double Value);
    // New sizes of the children, which must add up to the opening's; what lies inside them scales. Always true.
    bool ModificaDimensiunile(const std::vector<double>& Dim);
    void SeteazaLeftSiWidth(double ALeft, double AWidth); // scales what lies inside, to whole mm
    void SeteazaTopSiHeight(double ATop, double AHeight);
    void ActualizeazaDimImpartire();  // FDimImpartire from the children
    void ActualizeazaFormaSprosuri(); // the glazing bars of its leaves follow their rectangles

    // ---- Dividing (OchiImpartire.cpp, OchiImpartireNeregulata.cpp) ----
    // A division first empties the opening, also when it is then refused. The caller keeps the window's registers.

    // NrO children numbered from NrOchi, of the sizes DimImp; the last one takes the rest.
    bool Imparte(TImpartire TipImpartire, int NrO, TProfilTeuri ProfilTeuri, int NrOchi, std::vector<double> DimImp);
    void Goleste(); // frees children, sash, glazing bars and hardware rows
    // Cuts the shape along the bars; the children are numbered from NrUltimuluiOchi + 1.
    bool ImparteOchiNeregulat(TTipImpNereg TipImpartire, std::vector<TImpartLat> DimImpNereg, int NrUltimuluiOchi);
    void GolesteOchiul();                // Goleste for a shape: its bars go too, its outlines are rebuilt
    void SeteazaImbinariBandouriPeToc(); // corner joints where bars end on the outer frame or threshold
    TImpartire ImpartirePrimulBnd();     // direction of the first bar, imNU for a slanted one
    void Copiaza_DimImpartLatGrupa(TFormaNereg* FormaN); // takes over the grouped bars of another shape

    // ---- Bars (OchiBandouri.cpp) ----

    int NumarBandouri() const { return NrOchiuri() - 1; } // -1 when not divided
    TProfil* PProfilBandou(int Index) override;
    TProfil ProfilBandou(int Index);
    TProfil GetProfilTeuri(int NrT) const; // of a rectangular opening
    void SetProfilTeuri(int NrT, const TProfil& Value);
    TImpartLat* PImpartLatNereg(int Index); // of a shape
    int IndexBandou(int IDUnicPr);          // -1 when no bar has that profile id
    TPozitieProfil PozitieBandou(int IndexBnd);
    TPozitieProfil PozitieBandouOV90Grade(int IndexBnd); // ppDIAGONAL also when it is not cut square
    double LungAproxBandou(int IndexBandou);             // approximate length
    bool AreBandouPeBandoul(int AIndexBnd) override;
    bool Capat1BandouPeBolta(int AIndexBnd) override;
    bool Capat2BandouPeBolta(int AIndexBnd) override;
    int NumberOfMullions() override; // of shapes, with the descendants' but not those in sashes
    int NumberOfFalseMullions() override;
    // Store the steel and the wind load in the bar and in the sides of the two children beside it.
    void SeteazaCodOtelLaBandou(int iBandou, const QString& Cod, const QString& Den, const QString& FunctieDXF,
                                bool swIx);
    void SeteazaPresiuneVantLaBandou(int iBandou, double WNecesar, double WCalculat);
    // Gives the profile to side Nr and to the rectangular descendants along that side.
    void SeteazaProfilLaturaInSubarbore(int Nr, const TProfil& Profil);
    // The level and plumb mullions inside it that run from one of its straight sides to another.
    std::vector<TBandouSort> ListaBandouriOVCareImpartProfileOV();
    // Finds where the faces of every bar meet the sides, and rebuilds the children's outlines. When a bar no longer
    // meets the shape twice, the window empties the opening.
    void RecalculeazaIntersectiiBandouri();
    // Lays grouped bars across the shape and writes the computed records back into the request. False, and the grouped
    // bars stay as they were, when one does not meet the shape twice.
    bool CalculeazaImpartireNeregGrupata(TTipImpNereg TipImpartire, std::vector<TImpartLat>& DimImpNereg);
    bool RecalculeazaImpartireNeregGrupata();

    // ---- Derived outlines (OchiFormeDerivate.cpp) ----

    void CalculeazaPuncteInterioareForma(); // the points of its sides on every dimension line
    void Reface_FormaNCote();               // those, the three outlines, the ends of the glazing bars
    void Reface_FormaNC_Int();              // null when divided
    void Reface_FormaNC_Geam();             // null when divided or with a sash
    void Reface_FormaNC_Total();

    // ---- The filling (OchiTermopan.cpp, OchiUmplutura.cpp) ----

    QString DenTermopan() override { return FTermopan.Denumire; }
    QString GlassName() override { return FTermopan.Denumire; }
    int GlassThickness() override { return FGrosimeTermopanDinConsum; }
    int GlassType() override { return int(FTermopan.Tip); }
    int GlassWeightGramPerSqm() override { return FTermopan.Gramaj; }
    int AllGlassesWeightGram() override;
    int GrosimeMaxSticla();
    bool TermopanFaraSprosuriInterioare() const { return FTermopan.FaraSprosuriInterioare; }
    bool EOchiCuGeam();            // the window counts it as glazed
    bool EOchiCuGeamDimPeste0mm(); // and it has daylight

    // Gives the glass to everything inside that has the glass of that name (empty: any), and places the sets of the
    // sashes around again. Returns the number of fillings whose glazing bars refuse it, and then changes nothing. Throws
    // EMesajUtilizator, with the old glass back in place, when a set no longer fits.
    int SchimbaTermopan(const TTermopan& ATermopan, const QString& ADenTermDeSchimbat);
    TSprosuriRefuzate GeamuriCuSprosuriIntRefuzate(const TTermopan& ATermNou, const QString& ADenTermDeSchimbat);
    TTermopan TermopanPrimitLaSchimbare(const TTermopan& ATermNou); // after the outer frame's glass offsets
    void SchimbaSimpluTermopan(const TTermopan& ADateTerm);         // this opening alone
    void SeteazaC_GeamConformGrosimeTermopanDinConsum();            // applies the corrections of the glass line
    // Checks the glass size against the catalogue and its script; the message, empty when it fits.
    QString VerificaDimensiunileTermopanului();

    // The window's number of this filling: plain, as program version 12 counted, as the last consumption run counted.
    int NrUmplutura();
    int NrUmpluturaV12();
    int NrUmpluturaConfConsum();
    QString NrUmpluturaStr(bool InPanou);
    // The bar code on the glass label; the second form takes the order's code and the setting.
    QString CodBareUmplutura(int ACodUnicOferta, int ANrBucataFereastra, bool CodBareTermopanFaraT);
    QString CodBareUmplutura(int ANrBucataFereastra);
    // Glass with daylight in and below it: one record per name; the openings.
    std::vector<TTermopan> ListaTermopaneDimPeste0mm(TTipCautareTermopan ATipCautare);
    void AdaugaTermopaneDimPeste0mm(std::vector<TTermopan>& ATerm, TTipCautareTermopan ATipCautare);
    void AdaugaOchiuriCuTermopanDimPeste0mm(std::vector<TOchi*>& AOchiuri, bool AIntraInCercevele);
    void AdaugaLaGramajulRamelorParinte(double Value); // adds a weight to every ring around it

    // Replaces the glazing bars by an empty list of these articles.
    void AddSprosuri(const QString& CodS, const QString& DenS, const QString& CodSExt, const QString& DenSExt,
                     TTipSpros TipS);
    void DeleteSprosuri();
    bool AreSprosuri() override;
    bool AreSprosuriTip(TTipSpros Tip) override;
    QString SashBarsIntColour() override;
    QString SashBarsIntColourCode() override;
    QString SashBarsIntColourCategory() override;
    QString SashBarsExtColour() override;
    QString SashBarsExtColourCode() override;
    QString SashBarsExtColourCategory() override;

    TAccesorii* AccesoriiBaza();         // the list that holds its accessories: the panel's, else the window's
    QString ListaAccesorii();            // the names of its accessories, one a line
    int IndexAccesoriuLegatDeTermopan(); // the accessory bound to its glass; -1 when none
    TAccesoriu* AccesoriuLegatDeTermopan();
    int IndexPrimulAccesoriuCuScriptPeOchi(); // its first script accessory; -1 when none
    TAccesoriu* PrimulAccesoriuCuScriptPeOchi();
    TAccesoriiPeOchi TipuriAccesoriiCuDesenGenericDirectPeAcestOchi();

    // ---- Choosing the hardware (OchiFeronerie.cpp) ----
    // The first three place the set again; when that fails or throws, the former choice and rows come back.

    void SetFeronerie(const TFeronerie& Value);    // without a sash it stores nothing
    bool SeteazaActivPentruOptionale(bool AValue); // makes the leaf active or inactive; false when undone
    void SeteazaOptionaleFer(const QString& AValori, const std::function<void(TOchi&)>& AInainteDeIntroducere = {});
    void SeteazaOptionaleFer_FaraReintroducere(const QString& AValori); // stores only
    const QString& OptionaleFerEfective(); // the choices that count, with defaults: lines "group=code"
    void RecalculeazaOptionaleFerEfective();
    // The groups and values that apply to its set, of the series that the catalogue stands on.
    TCatalogOptionaleFer OptionaleFerValabile(TBazaDateCDS& ACatalog);
    QStringList AlegeriOptionaleFer(); // the user's choices; none while the settings switch optional hardware off
    TCheieSetOptFer CheieOptionaleFer(TDataSet* AcdsListaSeturi); // selects the optional groups and values that apply
    TOptFerTipCanat TipCanatOptionaleFer(bool AswActiv);          // its kind of leaf in that role
    bool AreOptionalFer(const QString& ACod);
    bool AreGrupaOptionalFer(const QString& ACodGrupa);
    bool RandVechiDinOptionalDeselectat(const TDataSet* AcdsV); // the row came from an option that is no longer chosen

    // An inactive leaf without a colour of its own takes and keeps the active one's.
    QString CuloareFeronerieAleasa();
    bool CuloareFeronerieOK(const QString& ACuloare) const; // no colour, the fixed or the chosen one
    void ActualizeazaCuloareFeronerieAleasa() {}

    // ---- The rows of the hardware set (OchiRanduriSet.cpp) ----

    TKSClientDataSet* cdsSetFerOchiActiv(); // the active leaf holds the rows of both
    void Recreaza_FcdsSetFer();             // two new empty tables
    void cdsSetFer_Free();
    // These leave its own rows on the row found.
    bool cdsSetFer_AreArticoleInactive(); // rows for the inactive leaf
    bool cdsSetFer_LocateCodCuCantitatePozitiva(const QString& Cod);
    bool cdsSetFer_LocateCoduriCuCantitatePozitiva(const TStringList& Coduri);
    void Seteaza_FerAreManer(); // FFerAreManer from the rows
    bool AreCremonSiManer();    // an espagnolette or lock, and a handle
    bool AreCuloareFeronerieInSet(const QString& ACuloare);
    QString AlegeCuloareFeronerieDinSet(); // the first of the window's hardware colours in the set, else the first one
    void FurnizoriFeronerieDinSet(QMap<QString, int>& ALista); // adds the quantities per supplier
    double CantitateArtFeroInSet(const QString& ACod) override;
    double CantitateTipArtFeroInSet(const QString& ATipRO, TPozitieProfilSDSJ APozLatura) override;
    bool AreBalamalePeLatura(TPozitieProfilSDSJ APozitiePr) override;
    bool AreBalamaleUsaPeLatura(TPozitieProfilSDSJ APozitiePr) override;
    bool AreButucPeLatura(TPozitieProfilSDSJ APozitiePr) override;
    bool AreManerPeLatura(TPozitieProfilSDSJ APozitiePr) override;
    // Places the sets of this opening and of all inside it; false when one fails.
    bool ReintroduceSeturileFeronerie(int CotaManer = 0);
    // Replaces a handle, lock, door hinge or cylinder by hand; with the flag the new one may be taken in the opening's
    // colour. Returns the quantity replaced, without door hinges.
    double SchimbaArticolFeronerie(const QString& CodV, const QString& CodN, bool swInclusiv_CoduriLaSchimbCuloare);

    // ---- The user's changes, carried from old rows (cdsV) into a new set (OchiPreluareModificari.cpp) ----

    static bool SeturiFerIdentice(TDataSet* cdsN, TDataSet* cdsV, TDataSet* cdsVOrig); // the same articles were placed
    bool SetFerEsteSchimbat();                               // a quantity differs from the placed one
    bool ExistaManereOriginaleModificate(TDataSet& AcdsSet); // that of a placed handle
    // Both return the code of a handle that does not fit the new set; no handle is carried over then. cdsListaSeturi
    // stands on the new set. The second also carries the handle height, from another opening.
    std::optional<QString> PreiaModificariManere(TDataSet& cdsV, TDataSet& cdsArtFer, TDataSet* cdsListaSeturi);
    std::optional<QString> PreiaModificariSetFer(TOchi* OchiCuFero, TDataSet& cdsArtFer, TDataSet* cdsListaSeturi);
    void PreiaModificari_BalamaUsa_Butuc_Broasca(TDataSet* cdsV); // door hinges, cylinder and lock chosen by hand

    // ---- Drawing (drawing/DesenOchi.cpp, DesenAccesorii.cpp) ----

    // With all inside it but the sashes. DeseneazaFix: fillings get the cross of fixed glass.
    void Deseneaza(const TPlansa& Plansa, const TParametriDesenFerUsa& p, bool DeseneazaFix);
    void DeseneazaBandouri(const TPlansa& Plansa, bool Color, double GrosimeLinii);
    bool DesenCoteBandouDreptunghiular(int IndexBnd); // that bar can be dimensioned as in a rectangle
    TLimite CutiaLuminii();                           // the box inside its profiles
    TKSPointD CentruUmplutura();                      // where the marks of its filling stand
    // The picture that the order holds of its filling's plate, cut to the filling's size. The places are pixels.
    void DeseneazaImaginePlacaInDreptunghi(const TPlansa& Plansa, const QRectF& Cutie, TDimensiuniOchi Umplutura);
    void DeseneazaImaginePlacaInPoligon(const TPlansa& Plansa, const TArrayOfTPointF& Poligon,
                                        TDimensiuniOchi Umplutura, bool Dreptunghi);
    void DeseneazaSelectie(const TPlansa& Plansa, TColor Culoare, int PenWidth, bool SiLaturaSelectata = false,
                           const std::vector<TEditButtonRight*>& EditProfile = {});
    // Its glass alone, at the origin, with the glazing bars; their dimensions.
    void DeseneazaGeam(const TPlansa& Plansa, TColor CuloareConturGeam, bool swColor);
    void DeseneazaCoteSprosuri(const TPlansa& Plansa);
    // Its accessories behind the window; in front of it, those built into it or the others.
    void DeseneazaAccesoriulDinSpateleFerestreiCarePicaDirectPeAcestOchi(const TPlansa& Plansa);
    void DeseneazaAccesoriulDinFataFerestreiCarePicaDirectPeAcestOchi(const TPlansa& Plansa, bool AColor,
                                                                      bool ACeleIntegrate);
    void DeseneazaLameleDeRulou(const TPlansa& Plansa); // roller-shutter slats, with the present pen and brush
    void DeseneazaPlasaInsecte(const TPlansa& Plansa);  // insect screen
    // Ventilation grilles: on the top or bottom profile, above the glass. REQUIRE a shape.
    void DeseneazaGrilaVentSusJosProfil(const TPlansa& Plansa, bool AColor, bool ASus);
    void DeseneazaGrilaVentSusTerm(const TPlansa& Plansa);

private:
    bool CalculeazaIntersectiileBandourilor(); // false when a bar does not meet the shape twice

    explicit TOchi(TNVEngine* NVEngine);
    TOchi(int NrOchi, TOchi* ParinteO, TRama* ParinteR, TFereastraUsa* ParinteF, const QString& TipSG,
          const TTermopan& ATermopan);
};

// Returns the position of side 0 to 3 of a rectangle; ppNu for another number.
TPozitieProfilSDSJ PozitieLaturaDreptunghi(int Nr);

// Draws the six ids of a new side or bar from the window's counter, unless PastreazaExistente and the profile has an id.
void GenereazaIDuriProfil(TProfil& Profil, TObjComanda& Fereastra, bool PastreazaExistente = false);
