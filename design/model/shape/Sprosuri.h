// The glazing bars (muntins) of one pane: straight horizontal and vertical bars of one article, their ends on the pane's
// outline, the pieces and joints that they make, and their drawing and editing.
//
// The total outline is the visible glass; the measuring outline is that for applied bars and the whole glass unit for
// inner bars. Names that end in T are measured on the total outline. Millimetres, Y downwards.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/Enumerari.h"
#include "design/model/ReferinteMotor.h"

#include <memory>
#include <vector>

class TEditButtonRight;
class TFormaNereg;
class TOchi;
class TVCLCanvasEml;

// One bar. End 1 has the smaller coordinate; St is its left edge and Dr its right edge, going from end 1 to end 2.
struct TSpros {
    double CotaT = 0;            // its centre line, from the top or left of the total outline: what the user edits
    double Cota = 0;             // the same in the measuring outline
    double Marg1 = 0, Marg2 = 0; // how far each end stops short of the outline
    double Int1 = 0, Int2 = 0, Int1T = 0, Int2T = 0;       // where the centre line meets the outline
    double Int1St = 0, Int1Dr = 0, Int2St = 0, Int2Dr = 0; // where the edges do
    double Int1StT = 0, Int1DrT = 0, Int2StT = 0, Int2DrT = 0;
    bool Oriz = false; // horizontal

    double Capat1() const { return Int1 + Marg1; } // its real ends
    double Capat2() const { return Int2 - Marg2; }
    bool EsteIntersectatDe(const TSpros& ASpr, TTipSpros ATip) const; // the other bar cuts this one
    bool operator==(const TSpros&) const = default;
};
using PSpros = TSpros*;

// How a bar is highlighted.
enum class TMarcajSpros { Nu, Selectat, PrimulDeAliniat, AlDoileaDeAliniat };

// Owned by its opening. Changes mark the opening's window as modified and its consumption as due, unless noted.
class TSprosuri : public TReferinteMotor {
public:
    // AFormaOchiOLD is the pane's total outline; it serves until the opening has one of its own.
    TSprosuri(TOchi* ParinteO, const QString& CodS, const QString& DenS, const QString& CodSExt, const QString& DenSExt,
              TTipSpros TipS, std::unique_ptr<TFormaNereg> AFormaOchiOLD);
    ~TSprosuri(); // does not touch the window, which may be ending too: who deletes the bars marks it
    TSprosuri(const TSprosuri&) = delete;
    TSprosuri& operator=(const TSprosuri&) = delete;

    TOchi* FParinteOchi;
    std::vector<TSpros> FItem; // in the order in which they were added
    std::unique_ptr<TFormaNereg> FFormaOLD;
    QString FCod, FDenumire, FCodExt, FDenumireExt; // the article; that of the outer face
    double FC_Total = 0;                            // half the visible width of a bar
    TTipSpros FTip;
    double FXMinT = 0, FXMaxT = 0, FYMinT = 0, FYMaxT = 0; // bounding box of the total outline,
    double FXMin = 0, FXMax = 0, FYMin = 0, FYMax = 0;     // of the measuring outline
    int FNrSprosSel = -1;                                  // the selected bar, -1 for none
    TCuloare FCuloare, FCuloareExt, FCuloareInt;

    void SetC_Total(double Value); // these store and mark; nothing is recalculated
    void SetCuloare(const TCuloare& Value);
    void SetCuloareInt(const TCuloare& Value);
    void SetCuloareExt(const TCuloare& Value);
    // The colours to show for the two faces; ASprIntBicolore: inner bars may have two colours.
    TCuloare CuloareIntAfisata(bool ASprIntBicolore) const;
    TCuloare CuloareExtAfisata(bool ASprIntBicolore) const;

    // ---- Outlines ----
    TFormaNereg* FormaC_Total(); // the opening's, which replaces FFormaOLD for good; else FFormaOLD
    TFormaNereg* FormaC_Geam();  // the opening's glass outline, else FFormaOLD
    TFormaNereg* Forma();        // the measuring outline; may be null
    double WidthT() const { return FXMaxT - FXMinT; }
    double HeightT() const { return FYMaxT - FYMinT; }
    double XMinTInPanou() const; // the total box in the coordinates of the window's panel, if it has one
    double XMaxTInPanou() const;
    double YMinTInPanou() const;
    double YMaxInPanou() const;

    // ---- The bars ----
    int Count() const { return int(FItem.size()); }
    bool ItemIndexInRange(int AIndex) const { return AIndex >= 0 && AIndex < Count(); }
    TSpros GetItem(int Index) const; // these two throw for an index outside the list
    TSpros* PItem(int Index);
    void AddSpros(double CotaFer, bool Oriz); // at that Y or X of the window; nothing when it does not fit
    // In the middle of the field around that Y or X of the window; the last bar is selected.
    void AddSprosOrizIntre(int CoordY);
    void AddSprosVertIntre(int CoordX);
    void DeleteSpros(int Index); // an index outside the list deletes nothing
    void DeleteSprosSel();
    void SetMarg1(int Index, double Value); // these two mark nothing and ignore an index outside the list
    void SetMarg2(int Index, double Value);
    // Selects the nearest bar to a point of the drawing; swCuDeselectie: the selected one toggles. Returns whether a
    // bar was found.
    bool SelecteazaSpros(int CoordX, int CoordY, bool swCuDeselectie, bool swOriz, bool swVert);
    void DeselecteazaSpros() { FNrSprosSel = -1; }
    // Another article for all bars. Returns false and changes nothing when the glass refuses inner bars.
    bool SchimbaTipSprosuri(const QString& CodS, const QString& DenS, const QString& CodSExt, const QString& DenSExt,
                            TTipSpros TipS, double C_TotalS, const TCuloare& CuloareS, const TCuloare& CuloareIntS,
                            const TCuloare& CuloareExtS);
    // Moves the bars with a pane that had the size OldW x OldH; bars against an edge stay there.
    void ScaleazaSprosuri(double ZoomX, double ZoomY, double OldW, double OldH);

    // ---- Ends and counts ----
    void CalculeazaInt1Int2();            // the bounding boxes and the ends of all bars
    void CalculeazaInt1Int2Sp(int Index); // the ends of one; deletes a bar that no longer fits
    int NrBucatiSprosuri() const;         // pieces
    int NrIntersectiiCruce() const;       // cross joints
    int NrIntersectiiTeu() const;         // T joints and corners
    int NrCapetiLaMargine() const;        // ends on the outline
    int NrCapetiInAer() const;            // ends that touch nothing

    // ---- Drawing. A point x of the window is drawn at DepX + ZoomX * x, mirrored over WidthOglindire from outside. ----
    void Deseneaza(TVCLCanvasEml& Suprafata, double DepX, double DepY, double ZoomX, double ZoomY,
                   double WidthOglindire, bool Color, bool CuSelectie);
    void DeseneazaSpros(int Index, TVCLCanvasEml& Suprafata, double DepX, double DepY, double ZoomX, double ZoomY,
                        double WidthOglindire, bool Color, TMarcajSpros Marcaj);
    void DeseneazaContur(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara); // in blue
    // The dimension lines of the selected bar, with the edit boxes placed on them.
    void DeseneazaCoteSprosuri(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                               double WidthOglindire);

    // ---- Edit boxes: not owned, told apart by their names; null unbinds. ----
    TEditButtonRight* EditCota() const { return FEditCota; }       // distance from the top or left edge
    TEditButtonRight* EditCota2() const { return FEditCota2; }     // from the opposite edge
    TEditButtonRight* EditCota1Sp() const { return FEditCota1Sp; } // from the parallel bar before it
    TEditButtonRight* EditCota2Sp() const { return FEditCota2Sp; } // to the parallel bar after it
    TEditButtonRight* EditMarg1() const { return FEditMarg1; }
    TEditButtonRight* EditMarg2() const { return FEditMarg2; }
    void SetEditCota(TEditButtonRight* Edit) { Leaga(FEditCota, Edit, false); }
    void SetEditCota2(TEditButtonRight* Edit) { Leaga(FEditCota2, Edit, false); }
    void SetEditCota1Sp(TEditButtonRight* Edit) { Leaga(FEditCota1Sp, Edit, false); }
    void SetEditCota2Sp(TEditButtonRight* Edit) { Leaga(FEditCota2Sp, Edit, false); }
    void SetEditMarg1(TEditButtonRight* Edit) { Leaga(FEditMarg1, Edit, true); }
    void SetEditMarg2(TEditButtonRight* Edit) { Leaga(FEditMarg2, Edit, true); }
    void EditCotaKeyDown(TEditButtonRight& Sender, quint16& Key); // Enter applies the typed value
    void EditMargButtonClick(TEditButtonRight& Sender);           // pulls the end back to the nearest crossing bar

private:
    void MarcheazaFereastra();
    TKSPointD OrigineInPanou() const;
    void AddSprosIntre(double CotaFer, bool Oriz);
    double Intindere(bool Oriz) const { return Oriz ? HeightT() : WidthT(); } // of the pane, across such a bar
    void PreiaVederea();
    void Leaga(TEditButtonRight*& Legat, TEditButtonRight* Edit, bool CuButon);
    void AplicaPozitia(TEditButtonRight& Sender, int Valoare);
    void AplicaMarginea(TEditButtonRight& Sender, int Valoare);

    TEditButtonRight *FEditCota = nullptr, *FEditCota2 = nullptr, *FEditCota1Sp = nullptr, *FEditCota2Sp = nullptr;
    TEditButtonRight *FEditMarg1 = nullptr, *FEditMarg2 = nullptr;
    std::shared_ptr<TSprosuri*> FPentruEdituri; // the boxes' handlers watch it: a box may outlive these bars
};
