// The record of one bar (transom or mullion) that divides an irregular opening, and the small records that go with it.
//
// End 1 is (X1, Y1), end 2 is (X2, Y2). "st" is the left face and "dr" the right face, seen from end 1 towards end 2.
// The suffix names the line of the side that a face meets: none the rebate line, I the interior, G the glass, T the
// total line, 0 the side's own line. Millimetres and degrees.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/parts/Profil.h"
#include "design/model/Tolerante.h"

#include <vector>

class TLatura;
class TOchi;

NV_ENUM(TTipImpNereg,                       // how a shape was divided
        tinNu,                              // not
        tinLaturaUnghi,                     // by distances along one side, at an angle to it
        tinDreapta)                         // along given lines
NV_ENUM(TNumarLatInt, nrlNu, nrl1, nrl2)    // an end of a bar
NV_ENUM(TDirBandou, dbndAx, dbndSt, dbndDr) // a line of a bar: axis, left face, right face

// Cutting angles of a bar: of both faces at both ends, and the pair chosen.
struct TUnghiuriDebBandou {
    double Unghi1St = 90, Unghi1Dr = 90, Unghi2St = 90, Unghi2Dr = 90;
    double Unghi1 = 90, Unghi2 = 90;
    bool UnghiuriSt = true; // the chosen pair is the left face's
};

// A plain value, filled by the code that divides openings; order files store its fields under their names. The sides
// belong to the divided shape. A query that needs a side which is not set throws EInternalError.
struct TImpartLat {
    double Dim = 0;                                 // its position value in the division
    TLatura *LatInt1 = nullptr, *LatInt2 = nullptr; // sides met by the axis
    TLatura *LatInt1St = nullptr, *LatInt2St = nullptr, *LatInt1Dr = nullptr, *LatInt2Dr = nullptr;
    double X1 = 0, Y1 = 0, X2 = 0, Y2 = 0;
    double X1st = 0, Y1st = 0, X2st = 0, Y2st = 0, X1dr = 0, Y1dr = 0, X2dr = 0, Y2dr = 0;
    double X1stI = 0, Y1stI = 0, X2stI = 0, Y2stI = 0, X1drI = 0, Y1drI = 0, X2drI = 0, Y2drI = 0;
    TLatura *LatInt1StI = nullptr, *LatInt2StI = nullptr, *LatInt1DrI = nullptr, *LatInt2DrI = nullptr;
    double X1stG = 0, Y1stG = 0, X2stG = 0, Y2stG = 0, X1drG = 0, Y1drG = 0, X2drG = 0, Y2drG = 0;
    TLatura *LatInt1StG = nullptr, *LatInt2StG = nullptr, *LatInt1DrG = nullptr, *LatInt2DrG = nullptr;
    double X1T = 0, Y1T = 0, X2T = 0, Y2T = 0;
    TLatura *LatInt1T = nullptr, *LatInt2T = nullptr;
    double X1stT = 0, Y1stT = 0, X2stT = 0, Y2stT = 0, X1drT = 0, Y1drT = 0, X2drT = 0, Y2drT = 0;
    TLatura *LatInt1StT = nullptr, *LatInt2StT = nullptr, *LatInt1DrT = nullptr, *LatInt2DrT = nullptr;
    double X1St0 = 0, Y1St0 = 0, X2St0 = 0, Y2St0 = 0, X1Dr0 = 0, Y1Dr0 = 0, X2Dr0 = 0, Y2Dr0 = 0;
    TLatura *LatInt1St0 = nullptr, *LatInt2St0 = nullptr, *LatInt1Dr0 = nullptr, *LatInt2Dr0 = nullptr;
    double Unghi1Impartire = 0, Unghi2Impartire = 0; // division angles at the two ends
    double HBolta = 0;                               // arch height, never negative
    int DirBolta = 0;
    TProfil Profil;
    TEcuatieDreapta DreaptaImp;        // its line
    int IDGrupa = 0;                   // above 0 for a bar that continues across several openings
    TArrayOfTPointF Weld, WeldGeneral; // weld points

    // ---- Ends. Those that take an end throw Exception for nrlNu. ----
    TKSPointD P1() const { return {X1, Y1}; }
    TKSPointD P2() const { return {X2, Y2}; }
    void SetP1(TKSPointD P) { X1 = P.X, Y1 = P.Y; }
    void SetP2(TKSPointD P) { X2 = P.X, Y2 = P.Y; }
    TKSPointD P(TNumarLatInt ANrLatura) const;
    TLatura* LatInt(TNumarLatInt ANrLatura) const;
    double XT(TNumarLatInt ANrLatura) const;
    double YT(TNumarLatInt ANrLatura) const;
    double XstT(TNumarLatInt ANrLatura) const;
    double YstT(TNumarLatInt ANrLatura) const;
    double XdrT(TNumarLatInt ANrLatura) const;
    double YdrT(TNumarLatInt ANrLatura) const;
    void InlocuiesteLatura(const TLatura* Veche, TLatura* Noua); // in every reference to a side

    // ---- The axis ----
    double Left() const { return std::min(X1, X2); }
    double Right() const { return std::max(X1, X2); }
    double Top() const { return std::min(Y1, Y2); }
    double Bottom() const { return std::max(Y1, Y2); }
    double LungAx() const;    // from end to end
    double LungAprox() const; // between the interior lines of the two sides, when it meets them square
    TEcuatieDreapta EcuatieDr() const;
    double UnghiDreaptaInSensulAcelorDeLaAxaX() const; // its direction, clockwise from the X axis
    bool EsteOrizontal() const { return std::abs(Y2 - Y1) <= TolerantaMarime; }
    bool EsteVertical() const { return std::abs(X2 - X1) <= TolerantaMarime; }
    bool EsteDiagonal() const { return !EsteOrizontal() && !EsteVertical(); }
    bool EsteDreaptaOrizontala() const { return HBoltaEste0(TolerantaMarime) && EsteOrizontal(); } // and not arched
    bool EsteDreaptaVerticala() const { return HBoltaEste0(TolerantaMarime) && EsteVertical(); }
    bool EsteDreaptaDiagonala() const { return HBoltaEste0(TolerantaMarime) && EsteDiagonal(); }
    TImpartire TipImpartLat() const;               // imNU for a diagonal bar
    TPozitieProfil PozitieProfilOV() const;        // the nearer axis
    TPozitieProfil PozitieStrictaProfilOV() const; // within 1 mm, else diagonal

    // ---- The arch ----
    bool AreBolta() const { return std::abs(HBolta) > BoltaNeglijabila; }
    bool NuAreBolta() const { return !AreBolta(); }
    bool HBoltaEste0(double Precizie) const;
    void SeteazaHBoltaSiDirectia(double Value); // the sign gives the direction
    double RazaCerc() const;
    double RazaCercC_Total() const; // radius, arch height and chord of the outer face
    double HBoltaC_Total() const;
    double CoardaCercC_Total() const;
    double RazaCercCota(TDirBandou Dir, TTipCotaProfil TipCota) const; // radius at a line of its profile
    TKSPointD PCentruCerc() const;

    // ---- Where it meets the sides ----
    // The end lands on the joint of two collinear sides: end 1, end 2, the upper or right one, the lower or left one.
    bool Int1PeProfileColiniare() const;
    bool Int2PeProfileColiniare() const;
    bool IntSusDr1PeProfileColiniare() const;
    bool IntJosSt2PeProfileColiniare() const;
    double Unghi1Bandou() const; // between the axis and the side
    double Unghi2Bandou() const;
    double Unghi1StBandou() const; // between a face and its cut
    double Unghi1DrBandou() const;
    double Unghi2StBandou() const;
    double Unghi2DrBandou() const;
    // A straight bar whose two face angles at that end are the ones in the name.
    bool Unghi1TaiereEste45sau90(double Precizie) const;
    bool Unghi1TaiereEste90sau270(double Precizie) const;
    bool Unghi2TaiereEste45sau90(double Precizie) const;
    bool Unghi2TaiereEste90sau270(double Precizie) const;

    // ---- Cutting. AEsteStulp: the bar is a false mullion; AOchiLateral: an opening beside it. ----
    TUnghiuriDebBandou UnghiuriDebitare() const;
    // Gross length: of the left or right face between the total lines; of an arch with its allowance at both ends.
    double LungimeBruta(bool UnghuiriSt, double ASetariDiverse_edtAdausLaBolte) const;
    double C_DifSt(bool AEsteStulp, TOchi* AOchiLateral) const; // cutting length minus axis length, at end 1
    double C_DifDr(bool AEsteStulp, TOchi* AOchiLateral) const; // at end 2
    // What an end adds to the gross length: for the glazing bead, for the cut bar.
    double Dif1_LungimeBruta_LungBagheta(double AUnghi1) const;
    double Dif2_LungimeBruta_LungBagheta(double AUnghi2) const;
    double Dif1_LungimeBruta_LungDebitare(double AUnghi1, bool AEsteStulp, TOchi* AOchiLateral) const;
    double Dif2_LungimeBruta_LungDebitare(double AUnghi2, bool AEsteStulp, TOchi* AOchiLateral) const;
    // Extra clearance of the inactive sash beside the bar, at end 1, at end 2; 0 without such a sash.
    double C_LuftSupCcvTotal_PePartea1(TOchi* AOchiLateral) const;
    double C_LuftSupCcvTotal_PePartea2(TOchi* AOchiLateral) const;
};

using PImpartLat = TImpartLat*;
using TDimImpartLat = std::vector<TImpartLat>;

// One end of a bar, fastened to a side.
struct TPrindereBandouSimpla {
    double C_Ax = 0; // position of the bar's axis along the side
    TKSPointD P_Ax, P_Ref;
    TProfil* ProfilBnd = nullptr;
    TImpartLat* ImpLat = nullptr;
    TOchi *OchiNeImp1 = nullptr, *OchiNeImp2 = nullptr; // the undivided openings on either side
};
