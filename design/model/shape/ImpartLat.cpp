// What follows from the record of a bar: its orientation and arch, the angles at which it meets the sides, and the
// differences between its lengths for cutting.
#include "design/model/shape/ImpartLat.h"

#include "KSComponents/text/Numere.h"
#include "design/engine/library/ListeBandouri.h"
#include "design/model/IntersectiiLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ColturiBara.h"
#include "design/model/shape/FormaNereg.h"
#include "platform/base/Check.h"

namespace {

// Picks the value that belongs to one end of a bar. Both values are computed by the caller before
// the choice. An end of nrlNu, or one outside the two known ends, raises an exception instead of
// falling back to end 1 or 2.
template <class T>
T LaCapat(TNumarLatInt capat, T laCapatul1, T laCapatul2) {
    if (capat == nrl1) return laCapatul1;
    if (capat == nrl2) return laCapatul2;
    throw Exception(capat == nrlNu ? u"nrlNu"_s : u"nrl necunoscut"_s);
}

// Turns a pointer to a met side into a reference after checking it, so the formulas below need no
// null test of their own. A bar must have its met sides set before its angles or cutting
// differences are asked for.
const TLatura& Latura(const TLatura* intalnita) {
    NV_CHECK(intalnita);
    return *intalnita;
}

// Takes degrees, as the angles in this file are kept in degrees.
double Sin(double grade) { return std::sin(InRadiani(grade)); }
// Adds the X and Y differences instead of taking the true distance, which is enough to tell
// whether two points coincide.
bool Apropiate(TKSPointD a, TKSPointD b) { return std::abs(a.X - b.X) + std::abs(a.Y - b.Y) < TolerantaMarime; }

// One face at one end of a bar, on the total line.
struct TCapatFata {
    // Both points lie on the same face. The first is at the end being examined and gives the
    // vertex of the angle; the second gives the direction of the bar.
    TKSPointD Aici, LaCelalaltCapat;
    const TLatura* LaturaIntalnita;
};

// The cut runs to the other face; it runs to the side's corner only where the end is pointed or the bar has no width.
TKSPointD DirectiaTaieturii(const TCapatFata& fata, const TCapatFata& cealalta, TKSPointD colt, double latime) {
    // Where the faces meet two different sides, each is cut along its own side towards the corner.
    // A face that already stands on the corner gets no direction from it, so it uses the other
    // face's point as well.
    const bool dintrOBucata = fata.LaturaIntalnita == cealalta.LaturaIntalnita || Apropiate(fata.Aici, colt);
    return latime > 0 && dintrOBucata ? cealalta.Aici : colt;
}

// Of the two faces at an end, the one that lies later in the ring meets its side after that side's start.
double UnghiFataUrmatoare(const TCapatFata& fata, const TCapatFata& cealalta, double latime) {
    // The corner here is the start of the met side on its total line, and the cut direction is
    // passed before the bar's direction. UnghiFataAnterioara passes them the other way round,
    // because its corner lies on the opposite side of the bar.
    const TKSPointD colt = Latura(fata.LaturaIntalnita).P1C(cpTotal);
    return Unghi3Puncte(fata.Aici, DirectiaTaieturii(fata, cealalta, colt, latime), fata.LaCelalaltCapat);
}

double UnghiFataAnterioara(const TCapatFata& fata, const TCapatFata& cealalta, double latime) {
    // The far corner of the met side is taken as the start of the next side in the ring.
    const TKSPointD colt = Latura(fata.LaturaIntalnita).FLDr->P1C(cpTotal);
    return Unghi3Puncte(fata.Aici, fata.LaCelalaltCapat, DirectiaTaieturii(fata, cealalta, colt, latime));
}

// In these four the point at the named end comes first, so the faces of end 2 list the same
// coordinates as those of end 1 in reverse order.
TCapatFata Fata1St(const TImpartLat& b) { return {{b.X1stT, b.Y1stT}, {b.X2stT, b.Y2stT}, b.LatInt1StT}; }
TCapatFata Fata1Dr(const TImpartLat& b) { return {{b.X1drT, b.Y1drT}, {b.X2drT, b.Y2drT}, b.LatInt1DrT}; }
TCapatFata Fata2St(const TImpartLat& b) { return {{b.X2stT, b.Y2stT}, {b.X1stT, b.Y1stT}, b.LatInt2StT}; }
TCapatFata Fata2Dr(const TImpartLat& b) { return {{b.X2drT, b.Y2drT}, {b.X1drT, b.Y1drT}, b.LatInt2DrT}; }

// Returns what the bar's fastening takes at that end of its axis.
double AdausPrindere(const TImpartLat& bandou, TNumarLatInt capat) {
    const TProfil& profil = bandou.Profil;
    // With equal values the orientation of the bar does not matter and is not looked up. Otherwise
    // end 1 takes C_Bandou1 and end 2 takes C_Bandou2, and the two are exchanged when the ends are
    // reversed relative to the axis.
    if (profil.C_Bandou1 == profil.C_Bandou2) return profil.C_Bandou1;
    return (capat == nrl1) != CapeteInversateFataDeAx(bandou) ? profil.C_Bandou1 : profil.C_Bandou2;
}

// Returns what an end adds to the gross length of a bar that reaches "pesteTotal" beyond the total line of the side it
// meets. The gross length of an arched bar begins on the side's own line already, so its part up to the total line is
// taken off again; it crosses the side at the angle between the two tangents, and where that one is small the addition is
// limited.
double AdausLaCapat(const TImpartLat& bandou, TNumarLatInt capat, double pesteTotal, double unghiTaiere) {
    // A slanted cut stretches the addition along the bar: 20 beyond the total line adds 20 at 90
    // degrees and 40 at 30 degrees. There is no limit here, so the angle must not be 0 or 180.
    if (bandou.NuAreBolta()) return pesteTotal / Sin(unghiTaiere);
    const TLatura& intalnita = Latura(bandou.LatInt(capat));
    const TLatura* laTotal = capat == nrl1 ? bandou.LatInt1T : bandou.LatInt2T;
    if (laTotal && laTotal != &intalnita) { // beside a corner another side's profile ends the bar
        // Looks for the point where the bar's axis meets the inner line of the shape that the
        // other side belongs to. If there is none, the calculation goes on with the tangents
        // below.
        if (const auto peInt = CapeteleFetei(bandou, dbndAx, cp0, laTotal->FParinteFormaN->FLatura, cpInt)) {
            const TKSPointD capatInt = (capat == nrl1 ? peInt->first : peInt->second).Punct;
            // For a bead length "pesteTotal" equals C_Total minus C_Int, so the two cancel out and
            // what is left is minus the arc between the axis end and the inner line.
            return pesteTotal - (intalnita.FProfil.C_Total - intalnita.FProfil.C_Int) -
                   LungimeArcScurt(DistantaPuncte(bandou.P(capat), capatInt), bandou.RazaCerc());
        }
    }
    const TKSPointD peTotal{bandou.XT(capat), bandou.YT(capat)};
    // A second point that gives the direction of the side at the crossing: on the tangent of an
    // arched side, or shifted parallel to a straight one.
    const TKSPointD peLatura = intalnita.AreBolta() ? PunctPeTangenta(peTotal, intalnita.PCentruCerc(), true)
                                                    : AdunaPuncte(peTotal, ScadePuncte(intalnita.P2(), intalnita.P1()));
    const double unghi = Unghi3Puncte(peTotal, peLatura, PunctPeTangenta(peTotal, bandou.PCentruCerc(), true));
    // The absolute value makes the result independent of which way the tangents point. The lower
    // bound of 0.1 keeps the addition within ten times "pesteTotal": 20 at a sine of 0.05 gives
    // 200, not 400.
    return pesteTotal / std::max(std::abs(Sin(unghi)), 0.1) -
           LungimeArcScurt(DistantaPuncte(bandou.P(capat), peTotal), bandou.RazaCerc());
}

// Returns where the gross length of that face ends: on the total line of the side, or on the joint of two collinear ones.
TKSPointD CapatBrut(const TImpartLat& b, TNumarLatInt capat, bool fataSt) {
    // Each end is judged separately, so a bar may end on a joint at one end and on the total line
    // at the other.
    if (capat == nrl1 ? !b.Int1PeProfileColiniare() : !b.Int2PeProfileColiniare())
        return fataSt ? TKSPointD{b.XstT(capat), b.YstT(capat)} : TKSPointD{b.XdrT(capat), b.YdrT(capat)};
    if (capat == nrl1) return fataSt ? TKSPointD{b.X1St0, b.Y1St0} : TKSPointD{b.X1Dr0, b.Y1Dr0};
    return fataSt ? TKSPointD{b.X2St0, b.Y2St0} : TKSPointD{b.X2Dr0, b.Y2Dr0};
}

// Returns the additional air gap of the inactive leaf on the side that the bar meets. Where the sash has no side there,
// that of its side "inLipsa" counts.
double LuftCcvInactiva(TOchi* ochiLateral, const TLatura* intalnita, TPozitieProfilSDSJ inLipsa) {
    TOchi* inactiv = ochiLateral ? ochiLateral->OchiInactivOricare() : nullptr;
    // Without a neighbouring opening, an inactive leaf or a sash on it there is no gap to take
    // off.
    if (!inactiv || !inactiv->FRama) return 0;
    // The inactive leaf has its own shape, so the side is found there by the profile's unique ID
    // rather than by its pointer. The sash side is then found from that frame side.
    TLatura* laturaToc = inactiv->FFormaNereg
                             ? inactiv->FFormaNereg->LaturaDupaIDProfil(Latura(intalnita).FProfil.IDUnicProfil)
                             : nullptr;
    const TLatura* laturaCcv = laturaToc ? inactiv->FRama->LaturaCcvDupaLaturaToc(laturaToc) : nullptr;
    return (laturaCcv ? laturaCcv->FProfil : *inactiv->FRama->PProfilLatura(inLipsa)).C_LuftSupCcvTotal();
}

} // namespace

// ---- Ends ----

TKSPointD TImpartLat::P(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, P1(), P2()); }
// May return null when the end has no side; callers that need one pass the result through Latura.
TLatura* TImpartLat::LatInt(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, LatInt1, LatInt2); }
double TImpartLat::XT(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, X1T, X2T); }
double TImpartLat::YT(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, Y1T, Y2T); }
double TImpartLat::XstT(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, X1stT, X2stT); }
double TImpartLat::YstT(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, Y1stT, Y2stT); }
double TImpartLat::XdrT(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, X1drT, X2drT); }
double TImpartLat::YdrT(TNumarLatInt ANrLatura) const { return LaCapat(ANrLatura, Y1drT, Y2drT); }

// Redirects each of the bar's side pointers that refers to the old side. The same side may stand
// in several of them, so the loop does not stop at the first match. A new side pointer in the bar
// must be added to this list, or it will go on pointing to the replaced side. A null "Veche" would
// fill the empty pointers.
void TImpartLat::InlocuiesteLatura(const TLatura* Veche, TLatura* Noua) {
    for (TLatura** latura :
         {&LatInt1,    &LatInt2,    &LatInt1St,  &LatInt2St,  &LatInt1Dr,  &LatInt2Dr,  &LatInt1StI, &LatInt2StI,
          &LatInt1DrI, &LatInt2DrI, &LatInt1StG, &LatInt2StG, &LatInt1DrG, &LatInt2DrG, &LatInt1T,   &LatInt2T,
          &LatInt1StT, &LatInt2StT, &LatInt1DrT, &LatInt2DrT, &LatInt1St0, &LatInt2St0, &LatInt1Dr0, &LatInt2Dr0})
        if (*latura == Veche) *latura = Noua;
}

// ---- The axis ----

double TImpartLat::LungAx() const { return DistantaPuncte(P1(), P2()); }
// Ignores the cut angles and the fastening: an axis of 1000 between sides with C_Int 30 gives 940.
double TImpartLat::LungAprox() const {
    return LungAx() - Latura(LatInt1).FProfil.C_Int - Latura(LatInt2).FProfil.C_Int;
}
TEcuatieDreapta TImpartLat::EcuatieDr() const { return EcuatieDreapta(P1(), P2()); }
double TImpartLat::UnghiDreaptaInSensulAcelorDeLaAxaX() const { return UnghiInSensulAcelorDeLaAxaX(P1(), P2()); }

// A bar that is neither horizontal nor vertical gives imNU.
TImpartire TImpartLat::TipImpartLat() const {
    if (EsteOrizontal()) return imORIZONTAL;
    return EsteVertical() ? imVERTICAL : imNU;
}

// Decides by the longer extent, so a slanted bar also gets one of the two positions. At exactly
// equal extents it counts as horizontal. PozitieStrictaProfilOV is the one that can answer
// diagonal.
TPozitieProfil TImpartLat::PozitieProfilOV() const {
    return std::abs(Y1 - Y2) > std::abs(X1 - X2) ? ppVERTICAL : ppORIZONTAL;
}

TPozitieProfil TImpartLat::PozitieStrictaProfilOV() const {
    // Tested first, so a bar whose extents are both within the tolerance counts as vertical.
    if (std::abs(X1 - X2) < TolerantaAsezare) return ppVERTICAL;
    return std::abs(Y1 - Y2) < TolerantaAsezare ? ppORIZONTAL : ppDIAGONAL;
}

// ---- The arch ----

bool TImpartLat::HBoltaEste0(double Precizie) const { return std::abs(HBolta) <= (Precizie == 0 ? 1e-12 : Precizie); }

// Splits a signed height into a size and a direction: -50 becomes HBolta 50 and DirBolta -1, and 0
// gives 0 for both. The radius and centre calculations rely on the sign being held in DirBolta.
void TImpartLat::SeteazaHBoltaSiDirectia(double Value) {
    HBolta = std::abs(Value);
    DirBolta = (Value > 0) - (Value < 0);
}

// The axis length serves as the chord of the arch, so moving an end of the bar changes the radius
// even when HBolta stays the same.
double TImpartLat::RazaCerc() const { return RazaDinSageata(HBolta, LungAx()); }
// A practically straight bar gets 0, which here means no arch. HBoltaC_Total uses the same
// threshold, so both become 0 together.
double TImpartLat::RazaCercC_Total() const {
    return std::abs(HBolta) < TolerantaRotunjire ? 0 : RazaCerc() + Profil.C_Total;
}
double TImpartLat::HBoltaC_Total() const { return std::abs(HBolta) < TolerantaRotunjire ? 0 : HBolta + Profil.C_Total; }

double TImpartLat::CoardaCercC_Total() const {
    const double sageata = HBoltaC_Total();
    // The chord follows from radius and height: radius 500 and height 100 give the root of 8 * 100
    // * 450, which is 600. A straight bar gives 0.
    return std::sqrt(8 * sageata * (RazaCercC_Total() - sageata / 2));
}

// The two faces lie on opposite sides of the axis, so one radius grows by the profile dimension
// and the other shrinks. With radius 500, dimension 40 and DirBolta 1, the left face gets 540 and
// the right one 460; DirBolta -1 swaps them. The result is held at 0 when the dimension exceeds
// the radius.
double TImpartLat::RazaCercCota(TDirBandou Dir, TTipCotaProfil TipCota) const {
    return std::max(RazaCerc() + (Dir == dbndSt ? 1 : -1) * Profil.Cota(TipCota) * DirBolta, 0.0);
}

TKSPointD TImpartLat::PCentruCerc() const { return CentruArc(P1(), P2(), DirBolta, HBolta); }

// ---- Where it meets the sides ----

bool TImpartLat::Int1PeProfileColiniare() const {
    // The faces must meet different sides, and the earlier of the two in the ring must continue
    // straight into its neighbour. At end 1 the earlier one is on the right face, at end 2 on the
    // left.
    return LatInt1Dr != LatInt1St && Latura(LatInt1Dr).EsteColiniaraCuLaturaDr();
}

bool TImpartLat::Int2PeProfileColiniare() const {
    return LatInt2St != LatInt2Dr && Latura(LatInt2St).EsteColiniaraCuLaturaDr();
}

// Y grows downwards, so the end with the smaller Y is the top one. This asks about the top end of
// a vertical bar or the right end of a horizontal one, whichever number that end has.
// IntJosSt2PeProfileColiniare asks about the opposite end.
bool TImpartLat::IntSusDr1PeProfileColiniare() const {
    if (EsteDiagonal()) return false;
    return (EsteVertical() ? Y2 > Y1 : X1 > X2) ? Int1PeProfileColiniare() : Int2PeProfileColiniare();
}

bool TImpartLat::IntJosSt2PeProfileColiniare() const {
    if (EsteDiagonal()) return false;
    return (EsteVertical() ? Y1 > Y2 : X2 > X1) ? Int1PeProfileColiniare() : Int2PeProfileColiniare();
}

// Measured on the axis and the sides' own points, not on the faces and the total line. End 1 looks
// towards the end of its side and end 2 towards the start of its side.
double TImpartLat::Unghi1Bandou() const { return Unghi3Puncte(P1(), P2(), Latura(LatInt1).P2()); }
double TImpartLat::Unghi2Bandou() const { return Unghi3Puncte(P2(), P1(), Latura(LatInt2).P1()); }

double TImpartLat::Unghi1StBandou() const {
    // On a joint of collinear sides both faces are cut alike, so one angle taken at the axis
    // serves for both and Unghi1DrBandou returns the same value.
    if (Int1PeProfileColiniare()) return Unghi3Puncte(P1(), P2(), Latura(LatInt1St).P2());
    return UnghiFataUrmatoare(Fata1St(*this), Fata1Dr(*this), Profil.C_Total);
}

double TImpartLat::Unghi1DrBandou() const {
    if (Int1PeProfileColiniare()) return Unghi1StBandou();
    return UnghiFataAnterioara(Fata1Dr(*this), Fata1St(*this), Profil.C_Total);
}

// At end 2 the right face is the later one in the ring, so left and right exchange roles compared
// with end 1.
double TImpartLat::Unghi2DrBandou() const {
    if (Int2PeProfileColiniare()) return Unghi3Puncte(P2(), P1(), Latura(LatInt2Dr).P2());
    return UnghiFataUrmatoare(Fata2Dr(*this), Fata2St(*this), Profil.C_Total);
}

double TImpartLat::Unghi2StBandou() const {
    if (Int2PeProfileColiniare()) return Unghi2DrBandou();
    return UnghiFataAnterioara(Fata2St(*this), Fata2Dr(*this), Profil.C_Total);
}

// Both faces must have such an angle and the bar must be straight. The same precision applies to
// the angles and to the arch height; 0 makes the arch test use 1e-12.
bool TImpartLat::Unghi1TaiereEste45sau90(double Precizie) const {
    return Unghi45sau90(Unghi1StBandou(), Precizie) && Unghi45sau90(Unghi1DrBandou(), Precizie) &&
           HBoltaEste0(Precizie);
}

bool TImpartLat::Unghi1TaiereEste90sau270(double Precizie) const {
    return Unghi90sau270(Unghi1StBandou(), Precizie) && Unghi90sau270(Unghi1DrBandou(), Precizie) &&
           HBoltaEste0(Precizie);
}

bool TImpartLat::Unghi2TaiereEste45sau90(double Precizie) const {
    return Unghi45sau90(Unghi2StBandou(), Precizie) && Unghi45sau90(Unghi2DrBandou(), Precizie) &&
           HBoltaEste0(Precizie);
}

bool TImpartLat::Unghi2TaiereEste90sau270(double Precizie) const {
    return Unghi90sau270(Unghi2StBandou(), Precizie) && Unghi90sau270(Unghi2DrBandou(), Precizie) &&
           HBoltaEste0(Precizie);
}

// ---- Cutting ----

TUnghiuriDebBandou TImpartLat::UnghiuriDebitare() const {
    TUnghiuriDebBandou unghiuri;
    // An arched bar or one without width keeps the default angles of the structure.
    if (!(Profil.C_Total > 0) || AreBolta()) return unghiuri;
    unghiuri.Unghi1St = Unghi1StBandou();
    unghiuri.Unghi1Dr = Unghi1DrBandou();
    unghiuri.Unghi2St = Unghi2StBandou();
    unghiuri.Unghi2Dr = Unghi2DrBandou();
    // The face whose cuts leave less to trim off the other one: that with the smaller largest angle, then with the larger
    // other angle, then the shorter one.
    const auto [minSt, maxSt] = std::minmax({unghiuri.Unghi1St, unghiuri.Unghi2St});
    const auto [minDr, maxDr] = std::minmax({unghiuri.Unghi1Dr, unghiuri.Unghi2Dr});
    // Rounding before comparing keeps small calculation differences from deciding between the
    // faces.
    const auto egale = [](double a, double b) { return RotunjesteLa(-1, a) == RotunjesteLa(-1, b); };
    // Left angles of 90 and 90 against right ones of 90 and 135 choose the left, since 90 is below
    // 135. Left 45 and 135 against right 90 and 135 tie on the largest, and the right wins with
    // the larger other angle. On a full tie the tolerance favours the left face.
    unghiuri.UnghiuriSt = !egale(maxSt, maxDr)   ? maxSt < maxDr
                          : !egale(minSt, minDr) ? minSt > minDr
                                                 : LungimeBruta(true, 0) <= LungimeBruta(false, 0) + TolerantaCalcul;
    // Unghi1 and Unghi2 belong to the face named by UnghiuriSt, so the three must be used
    // together.
    unghiuri.Unghi1 = unghiuri.UnghiuriSt ? unghiuri.Unghi1St : unghiuri.Unghi1Dr;
    unghiuri.Unghi2 = unghiuri.UnghiuriSt ? unghiuri.Unghi2St : unghiuri.Unghi2Dr;
    return unghiuri;
}

// For an arched bar the length runs along the axis, the chosen face plays no part and the
// allowance is added once for each end. For a straight bar the allowance is not used.
double TImpartLat::LungimeBruta(bool UnghuiriSt, double ASetariDiverse_edtAdausLaBolte) const {
    if (AreBolta()) return LungimeArcScurt(LungAx(), RazaCerc()) + 2 * ASetariDiverse_edtAdausLaBolte;
    return DistantaPuncte(CapatBrut(*this, nrl1, UnghuiriSt), CapatBrut(*this, nrl2, UnghuiriSt));
}

// The difference at end 1 relative to the axis, without regard to the cut angle: C_Int 30 and a
// fastening of 5 give -35. The air gap counts only for a post. An end on a joint of collinear
// sides has no difference.
double TImpartLat::C_DifSt(bool AEsteStulp, TOchi* AOchiLateral) const {
    if (Int1PeProfileColiniare()) return 0;
    const double luft = AEsteStulp ? C_LuftSupCcvTotal_PePartea1(AOchiLateral) : 0;
    return -Latura(LatInt1).FProfil.C_Int - AdausPrindere(*this, nrl1) - luft;
}

double TImpartLat::C_DifDr(bool AEsteStulp, TOchi* AOchiLateral) const {
    if (Int2PeProfileColiniare()) return 0;
    const double luft = AEsteStulp ? C_LuftSupCcvTotal_PePartea2(AOchiLateral) : 0;
    return -Latura(LatInt2).FProfil.C_Int - AdausPrindere(*this, nrl2) - luft;
}

// Unlike the cutting difference below, this leaves out the fastening and the air gap and does not
// treat collinear sides separately.
double TImpartLat::Dif1_LungimeBruta_LungBagheta(double AUnghi1) const {
    const TProfil& intalnit = Latura(LatInt1).FProfil;
    return AdausLaCapat(*this, nrl1, intalnit.C_Total - intalnit.C_Int, AUnghi1);
}

double TImpartLat::Dif2_LungimeBruta_LungBagheta(double AUnghi2) const {
    const TProfil& intalnit = Latura(LatInt2).FProfil;
    return AdausLaCapat(*this, nrl2, intalnit.C_Total - intalnit.C_Int, AUnghi2);
}

double TImpartLat::Dif1_LungimeBruta_LungDebitare(double AUnghi1, bool AEsteStulp, TOchi* AOchiLateral) const {
    if (Int1PeProfileColiniare()) return 0;
    const TProfil& intalnit = Latura(LatInt1).FProfil;
    const double luft = AEsteStulp ? C_LuftSupCcvTotal_PePartea1(AOchiLateral) : 0;
    // The air gap comes off after the division by the sine, so it is measured along the bar. With
    // C_Total 70, C_Int 30 and a fastening of 5, 35 remain beyond the total line; at 90 degrees
    // and a gap of 3 the result is 32.
    return AdausLaCapat(*this, nrl1, intalnit.C_Total - intalnit.C_Int - AdausPrindere(*this, nrl1), AUnghi1) - luft;
}

double TImpartLat::Dif2_LungimeBruta_LungDebitare(double AUnghi2, bool AEsteStulp, TOchi* AOchiLateral) const {
    if (Int2PeProfileColiniare()) return 0;
    const TProfil& intalnit = Latura(LatInt2).FProfil;
    const double luft = AEsteStulp ? C_LuftSupCcvTotal_PePartea2(AOchiLateral) : 0;
    return AdausLaCapat(*this, nrl2, intalnit.C_Total - intalnit.C_Int - AdausPrindere(*this, nrl2), AUnghi2) - luft;
}

// The fallback position is the edge that end 1 points to: for a vertical bar with Y1 below Y2 in
// value it is the top, for a horizontal one with X1 above X2 the right. Slanted bars are assigned
// by their longer extent.
double TImpartLat::C_LuftSupCcvTotal_PePartea1(TOchi* AOchiLateral) const {
    const bool vertical = PozitieProfilOV() == ppVERTICAL;
    return LuftCcvInactiva(AOchiLateral, LatInt1, vertical ? (Y1 < Y2 ? ppSus : ppJos) : X1 > X2 ? ppDr : ppSt);
}

double TImpartLat::C_LuftSupCcvTotal_PePartea2(TOchi* AOchiLateral) const {
    const bool vertical = PozitieProfilOV() == ppVERTICAL;
    return LuftCcvInactiva(AOchiLateral, LatInt2, vertical ? (Y2 < Y1 ? ppSus : ppJos) : X2 > X1 ? ppDr : ppSt);
}

// The angles must come from UnghiuriDebitare of the same bar, because UnghiuriSt selects the face
// from which the point is worked out. An arched bar does not use them and takes the middle between
// its two face ends.
TKSPointD MijloculTaieturii(const TImpartLat& bandou, TNumarLatInt capat, const TUnghiuriDebBandou& unghiuri) {
    if (bandou.AreBolta())
        return MijloculSegmentului({bandou.XstT(capat), bandou.YstT(capat)}, {bandou.XdrT(capat), bandou.YdrT(capat)});
    const TKSPointD aici = CapatBrut(bandou, capat, unghiuri.UnghiuriSt);
    const TKSPointD acolo = CapatBrut(bandou, capat == nrl1 ? nrl2 : nrl1, unghiuri.UnghiuriSt);
    const double unghi = capat == nrl1 ? unghiuri.Unghi1 : unghiuri.Unghi2;
    // C_Total runs from the axis to a face, so this is how far the cut shifts along the bar
    // between the two. With C_Total 40 it is 40 at 45 degrees, 0 at 90 and -40 at 135, which leads
    // outwards. The bound of 0.01 limits the shift at very flat cuts.
    const double panaLaAx = bandou.Profil.C_Total * std::cos(InRadiani(unghi)) / std::max(Sin(unghi), 0.01);
    // The shift is made along the face, and the projection then brings the point onto the axis.
    return ProiectiePunctPeDreapta(PunctLaDistantaDeP1(aici, acolo, panaLaAx), bandou.EcuatieDr());
}
