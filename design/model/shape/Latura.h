// One side of an irregular shape: a straight segment or a circular arc, the profile that lies on it, and the points
// where the profile's dimension lines meet those of its neighbours.
//
// Millimetres, Y downwards, rings clockwise as drawn; angles are degrees. A side stores only its start point P1; its
// end point P2 is the start of the next side. "St" is the start or the previous side, "Dr" the end or the next side.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/model/CustomClase.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "design/definitions/parts/Profil.h"
#include "design/model/ReferinteMotor.h"
#include "design/model/Tolerante.h"

#include <memory>
#include <optional>
#include <vector>

class TComandaCFU;
class TEditButtonRight;
class TFereastraUsa;
class TFormaNereg;
class TOchi;
class TProfileSupLatura;
struct TPlansa;

// How the bar of one side is cut. 1 and "St" are its start, 2 and "Dr" its end.
struct TCuttingLengths {
    double Unghi1 = 0, Unghi2 = 0;             // cutting angles
    double UnghiIntreg1 = 0, UnghiIntreg2 = 0; // interior angles of the two corners
    double C_DifSt = 0, C_DifDr = 0;           // what the corners add to the side's length,
    double C_DifSt_Buza = 0, C_DifDr_Buza = 0; // and the lip's share of that
    double C_SuduraSt = 0, C_SuduraDr = 0;     // weld allowances
    double LungInit = 0;                       // without weld allowances
    double LungInitPtSudura = 0;               // the same without the corrections for neighbours of another width
    double Lung = 0;                           // with weld allowances
    double LungT = 0, LungInterior = 0;        // the longest edge, the shortest edge
    double LungUnCap = 0;                      // Lung with the overhang of the start only
    double LungColt1 = 0, LungColt2 = 0;       // length of each slanted cut along the bar
    double Dif2 = 0;                           // C_DifDr + C_SuduraDr
};

// Made and owned by its shape (TFormaNereg::AdaugaLatura). The stored inner points and flags are valid only after the
// shape's CalculeazaPuncteInterioare.
class TLatura : public TCustomLatura, public TReferinteMotor {
public:
    // Stores the absolute arch height; an arched side with direction 0 gets +1. The links stay null.
    TLatura(double X, double Y, double HBolta, int DirBolta, bool Prag, TOchi* AParinteOchi,
            TFormaNereg* AParinteFormaN, TNVEngine* NVEngine);
    ~TLatura() override;
    TLatura(const TLatura&) = delete;
    TLatura& operator=(const TLatura&) = delete;

    double FX, FY;  // the start point
    double FHBolta; // arch height over the chord; 0 on a straight side
    int FDirBolta;  // +1: the arc bulges outwards, -1: inwards
    bool FswPrag;   // the side is a threshold
    TProfil FProfil;
    std::unique_ptr<TProfileSupLatura> FProfileSupLatura; // additional profiles; null except on a position's outline

    TLatura *FLDr = nullptr, *FLSt = nullptr; // next and previous side
    TLatura* FLBaza = this;                   // the side of which this one is a part, see SetLBaza
    TLatura* FLTocPeCareSta = nullptr;        // the frame side on which it rests
    TFereastraUsa* FParinteFereastraUsa = nullptr;
    TOchi* FParinteOchi = nullptr;
    TFormaNereg* FParinteFormaN;

    TPerechePuncte FLinieCcv; // outer line of the sash that lies against this side
    // The profile's ends as drawn: on the side's own line, on the total line.
    TPerechePuncte FLinieDesen, FLinieDesenTotal;
    bool FEsteColiniaraCuLaturaSt = false; // it continues the previous side in a straight line
    bool FEsteParalelaCuLaturaSt = false;  // the previous side folds back onto it
    double FUnghi = 0;                     // interior angle at the start
    double FAdancime = 0;                  // of an inner outline: how far inside its profile the side runs

    double FRazaCercNecesara = 0; // radius and centre that the arc keeps when openings rebuild their shapes
    TKSPointD FPCentruCercNecesar;
    TCodBareRec FCodBare;
    std::vector<double> CoteDibluri; // dowel positions
    TDirAxaX DirPrelucrare = daCeas; // machining direction

    void SetParinteOchi(TOchi* Ochi); // also takes the opening's window
    void SetLBaza(TLatura* Latura);   // stores that side's own base, so that chains collapse to their root
    void SeteazaFortatHBolta(double AValue) { FHBolta = AValue; }
    TComandaCFU* ParinteComanda() const; // of its window, else of the owner of its additional profiles; may be null

    // ---- As scripts see it ----
    bool AreBolta() const override { return std::abs(FHBolta) > BoltaNeglijabila; }
    bool AreBandouPeEa() const override;
    TLatura* LDr() const override { return FLDr; }
    TLatura* LSt() const override { return FLSt; }
    TLatura* LBaza() const override { return FLBaza; }
    TLatura* LTocPeCareSta() const override { return FLTocPeCareSta; }
    double UnghiCuLatSt() const override; // between the tangents, where a side is arched
    TProfil Profile() const override { return FProfil; }
    TProfil* PProfile() override { return &FProfil; }
    TProfil* PProfil() override { return &FProfil; }
    TTipProfilSimplu ProfileType() const override;
    TPozitieProfilSDSJ PozProfilLaturaSDSJ(bool InverseazaStDr) const override;
    double Length() const override;     // of the chord
    double Length_Int() const override; // from its interior start point to the next side's
    double RazaCerc() const override;

    // ---- The chord and the ring ----
    TKSPointD P1() const { return {FX, FY}; }
    TKSPointD P2() const { return FLDr->P1(); }
    void SetP1(TKSPointD P) { FX = P.X, FY = P.Y; }
    void SetP2(TKSPointD P) { FLDr->SetP1(P); }
    double XSt() const { return FLSt->FX; } // start of the previous side
    double YSt() const { return FLSt->FY; }
    double XDr() const { return FLDr->FX; } // start of the next side
    double YDr() const { return FLDr->FY; }
    double LengthX() const { return std::abs(FX - XDr()); }
    double LengthY() const { return std::abs(FY - YDr()); }
    double XMijloc() const { return (FX + XDr()) / 2; } // middle of the chord
    double YMijloc() const { return (FY + YDr()) / 2; }
    TKSPointD PMijloc() const { return {XMijloc(), YMijloc()}; }
    TKSPointD PSt() const { return XDr() > FX ? P1() : P2(); } // the left, right, lower end; P2 on a tie
    TKSPointD PDr() const { return FX > XDr() ? P1() : P2(); }
    TKSPointD PJos() const { return FY > YDr() ? P1() : P2(); }
    TKSPointD PLaDistDeP1(double ADist) const; // on the chord, at that distance from the start
    int NrLatura() const;                      // its number in the shape, from 0
    bool EsteColiniaraCuLaturaDr() const { return FLDr->FEsteColiniaraCuLaturaSt; }
    TLatura* LStColiniarPrima();        // the first side of its collinear run
    TLatura* LDrSarindPesteColiniare(); // the first side after its collinear run
    double UnghiFataDeAxaX() const;     // acute angle of the chord with an axis
    double UnghiFataDeAxaY() const;
    double UnghiInSensulAcelorDeLaAxaX() const; // direction of the chord, clockwise from the X axis

    // ---- The arc ----
    bool NuAreBolta() const { return !AreBolta(); }
    bool EsteDreapta() const { return std::abs(FHBolta) <= TolerantaMarime; } // straight; stricter than NuAreBolta
    double XCentruCerc() const; // by the arc formula, also on a straight side
    double YCentruCerc() const;
    TKSPointD PCentruCerc() const; // the centre; the chord's middle on a straight side
    TCerc Cerc() const { return {PCentruCerc(), RazaCerc()}; }
    bool BoltaCompleta() const;       // nearly a half circle
    bool BoltaIncompleta() const;     // a clear arc, but no half circle
    bool HBoltaMaiMareCaRaza() const; // more than a half circle
    double LengthProfile() const;     // along the short arc, or the chord
    TKSPointD PMijlocPeBolta() const; // the middle, along the arc
    TKSPointD PLaDistDeP1PeBolta(double ADist) const;
    TKSPointD CalculeazaPunctPeMijlocBolta(double d2) const; // the apex, moved outwards by d2
    TDreaptaSauCerc DreaptaSauCerc() const;                  // its unbounded line or circle
    TDreaptaSauCerc DreaptaSauCercDr(double ACota) const;    // the line moved inwards, the circle made smaller
    TDreaptaSauCerc LinieLaAdancimea(double Adancime) const; // the same, always inwards: a hollow arch grows

    // ---- Orientation and corners ----
    bool EsteOrizontala() const { return LengthY() <= TolerantaMarime; }
    bool EsteVerticala() const { return LengthX() <= TolerantaMarime; }
    bool EsteDreaptaOrizontala() const { return EsteDreapta() && EsteOrizontala(); }
    bool EsteDreaptaVerticala() const { return EsteDreapta() && EsteVerticala(); }
    TPozitieProfil PozProfilOV() const;                  // within 1 mm
    TPozitieProfil PozProfilOVStrict() const;            // within 0.1 mm
    TPozitieProfil PozObligatorieProfilOV() const;       // the nearer axis, never diagonal
    bool EsteMaiOrizDecat(const TLatura* ALatura) const; // more horizontal than that side
    bool EsteMaiVertDecat(const TLatura* ALatura) const;
    double UnghiCuLatDr() const { return FLDr->UnghiCuLatSt(); }
    // The corner is flat enough for an arch to be bent in one piece with its neighbour.
    bool UnghiCuLatStPtCuplareBolta() const;
    bool UnghiCuLatDrPtCuplareBolta() const;
    // This arch is made in one piece with the previous, the next side. False without a window.
    bool BoltaCuplataCuLatSt() const;
    bool BoltaCuplataCuLatDr() const;

    // ---- Computing the inner points ----
    // LCcv is the side of the sash that lies against this one, LRamaParinte the matching side of the opening that
    // holds this ring; both may be null.

    // Where this side at depth d0 meets the previous side at depth dSt, the next side at depth dDr.
    TKSPointD CalculeazaPunctInterior(double d0, double dSt) const;
    TKSPointD CalculeazaPunctInterior2(double d0, double dDr) const;
    // Store the start, the end of one dimension line.
    void CalculeazaPunctInteriorTipCota(TTipCotaProfil TipCota, const TLatura* LCcv, const TLatura* LRamaParinte);
    void CalculeazaPunctInterior2TipCota(TTipCotaProfil TipCota, const TLatura* LCcv, const TLatura* LRamaParinte);
    void CalculeazaPuncteInterioare(const TLatura* LCcv, const TLatura* LRamaParinte); // all points and flags
    // The outer line of the sash, measured from this side: stores its start, its end; returns its arch height, radius.
    void CalculeazaPunctInteriorCcv_DeLaCotaInt(const TLatura* LCcv);
    void CalculeazaPunctInterior2Ccv_DeLaCotaInt(const TLatura* LCcv);
    double HBoltaCcv_DeLaCotaInt(const TLatura* LCcv) const;
    double RazaCcv_DeLaCotaInt(const TLatura* LCcv) const; // REQUIRES an arch

    // ---- The dimension lines, from the stored points ----
    TKSPointD P1C(TTipCotaProfil TipCota) const { return TipCota == cp0 ? P1() : FLinii[TipCota].first; }
    TKSPointD P2C(TTipCotaProfil TipCota) const { return TipCota == cp0 ? P2() : FLinii[TipCota].second; }
    void SetP1C(TTipCotaProfil TipCota, TKSPointD P) { FLinii[TipCota].first = P; } // without effect for cp0
    void SetP2C(TTipCotaProfil TipCota, TKSPointD P) { FLinii[TipCota].second = P; }
    TKSPointD P1CColiniar(TTipCotaProfil TipCota) const; // straight inwards from the side's own end
    TKSPointD P2CColiniar(TTipCotaProfil TipCota) const;
    TKSPointD P1CDesen(TTipCotaProfil TipCota) const; // shortened by the drawn joint
    TKSPointD P2CDesen(TTipCotaProfil TipCota) const;
    TEcuatieDreapta EcuatieDr(TTipCotaProfil TipCota) const;
    double LengthC(TTipCotaProfil TipCota) const;        // chord
    double LengthProfileC(TTipCotaProfil TipCota) const; // along the arc
    double CoardaCerc(TTipCotaProfil TipCota) const;     // chord; 0 without any arch height
    double RazaCercC(TTipCotaProfil TipCota) const;      // radius, at least 0
    double HBoltaC(TTipCotaProfil TipCota) const;        // arch height
    TLimite Margini(TTipCotaProfil TipCota) const;       // bounding box, the arc included
    double LengthC_Buza() const;                         // from its lip start point to the next side's
    double LengthC_Falt() const;                         // rebate line: the chord of a half circle, else the arc
    double LengthFaltC_Buza() const;                     // the same on the lip line
    // Middles between its start point and the next side's.
    double XMijlocC_Total() const { return (P1C(cpTotal).X + FLDr->P1C(cpTotal).X) / 2; }
    double YMijlocC_Total() const { return (P1C(cpTotal).Y + FLDr->P1C(cpTotal).Y) / 2; }
    double XMijlocC_Falt() const { return (P1C(cpFalt).X + FLDr->P1C(cpFalt).X) / 2; }
    double YMijlocC_Falt() const { return (P1C(cpFalt).Y + FLDr->P1C(cpFalt).Y) / 2; }
    double XMijlocC_Buza() const { return (P1C(cpBuza).X + FLDr->P1C(cpBuza).X) / 2; }
    double YMijlocC_Buza() const { return (P1C(cpBuza).Y + FLDr->P1C(cpBuza).Y) / 2; }
    TKSPointD PMijlocC_Buza() const { return {XMijlocC_Buza(), YMijlocC_Buza()}; }
    double YFaltJosPropriu() const; // the lowest Y of its lip line

    // ---- Cutting ----
    // Cutting angle at the start, at the end. An arch is cut at 90 degrees unless swInclusivLaBolta.
    double UnghiDebitareSt(bool swInclusivLaBolta) const;
    double UnghiDebitareDr(bool swInclusivLaBolta) const;
    // Nothing for a side that is made in one piece with a neighbouring arch. AC_Sudura90 is the weld allowance of one
    // square end.
    std::optional<TCuttingLengths> CuttingLengths(bool swUnghiLaBolte, double AC_Sudura90) const;

    // ---- Its profile ----
    TPozitieProfilSDSJ PozitieProfil() const; // only for a side on the edge of the ring's bounding box
    // The position that the catalogue means: by it the side's profile is read, since a bottom may have dimensions of its
    // own, and link texts choose their sides, for the consumption and for the cutting list.
    TPozitieProfilSDSJ PozitieInCatalog() const;
    TPozitieProfilSDSJ PozObligatorieProfil() const; // never ppNu
    QString PozProfilLatura() const;                 // its position, translated
    QString PozProfilLatura_RO(bool InverseazaStDr) const;
    // These two mark the window: modified, consumption and stiffness check due.
    void SeteazaCodProfil(const QString& Cod, const QString& Varianta);
    void SeteazaCodOtelLaProfil(const QString& Cod, const QString& Den, const QString& FunctieDXF, bool swIx);
    std::vector<TCodOtelDXF> CoduriOtel();      // the steels that its profile may have here
    TProfil ProfilBuzaFictivCaAdausToc() const; // the frame's lip as a frame extension without codes

    // ---- Drawing (drawing/DesenLatura.cpp) ----

    // The lines of its profile: the outer one, the inner one, the joints. They are dotted on a sash that opens away.
    void Deseneaza(const TPlansa& Plansa, bool Exterior, bool Interior, bool LegaturaIntExt, bool DeshidereSprePrivitor,
                   TColor Culoare) const;
    // The same in a colour that shows on the profile's.
    void DeseneazaDupaCulPr(const TPlansa& Plansa, bool Exterior, bool Interior, bool LegaturaIntExt,
                            bool DeshidereSprePrivitor, TColor ACuloareProfil) const;
    void DeseneazaSimplu(const TPlansa& Plansa, TColor Culoare) const; // its own line, its glass line, its rebate line
    void DeseneazaGeam(const TPlansa& Plansa, TColor Culoare) const;
    void DeseneazaFalt(const TPlansa& Plansa, TColor Culoare) const;
    // The box, which may be null, shows the profile's code; a click on it lets the user change the profile.
    void DeseneazaSelectie(const TPlansa& Plansa, TColor Culoare, int PenWidth, TEditButtonRight* EditProfil, int NrPr);
    void EditProfile_OnClick();

private:
    TPerechePuncte FLinii[cpBuza + 1]; // the ends of each dimension line; those of cp0 follow from P1 and P2 instead

    TKSPointD SpreInterior(TKSPointD P, double Dist) const; // P moved along the chord's inward normal
    TKSPointD CentruDupaFormula() const;
    TKSPointD PunctInainteLaP1() const; // a point in the direction in which the side leaves its start
    TKSPointD PunctInapoiLaP2() const;  // one in the direction from which it reaches its end
    bool EsteBoltaCuplabila() const;
    void CalculeazaInceputulDesenat();
    void CalculeazaSfarsitulDesenat();
};

using TArrayOfTLatura = std::vector<TLatura*>;

// The angle as a saw can cut it: 90 for one within a degree of 0 or 180.
double UnghiDeTaiere(double Unghi);
