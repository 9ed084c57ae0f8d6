// The handle height of a sash. The espagnolette's row stores it as measured in the rebate; users and drawings also want
// it from the edge of the sash and from the edge of the window.
#include "design/model/ring/Rama.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/FeronerieSalvata.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/Orientare.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Goes by the stored position of the handle and not by the geometry, so the answer is right once
// Seteaza_PozLaturaManer or its variant by opening mode has set FPozLaturaManer.
bool ManerPeOrizontala(const TRama& rama) { return EsteOrizontala(rama.FPozLaturaManer); }

// The side of a shape that carries the handle; null without one.
const TLatura* LaturaManerului(const TRama& rama) { return rama.FN() ? rama.FN()->FLaturaManerCcv : nullptr; }

// With no handle side recorded this answers true, whatever FPozLaturaManer says.
bool ManerPeVerticala(const TRama& rama) {
    const TLatura* latura = LaturaManerului(rama);
    return !latura || latura->EsteDreaptaVerticala();
}

// A line of the side that carries the handle, from the end at which the height begins.
struct TLiniaManerului {
    // Height 0 is at Inceput. Swapping the two ends turns the direction of measuring round, and an
    // arch must then change the sign of Sens too.
    TKSPointD Inceput, Sfarsit;
    TKSPointD Centru = {}; // of an arch
    int Sens = 0;          // of an arch: 1 when it runs clockwise, else -1; 0 for a straight line

    // The inverse of PanaLa for points on the line. On an arch the distance is measured along the
    // arc, and its sign gives the direction of the turn.
    TKSPointD Punct(double distanta) const {
        return Sens == 0 ? PunctLaDistantaDeP1(Inceput, Sfarsit, distanta)
                         : PunctPeCercLaDistanta(Inceput, Centru, Sens * distanta);
    }

    // How far along the line that point lies.
    double PanaLa(TKSPointD punct) const {
        // On a straight line the point is projected at a right angle, so it need not lie on the
        // line. From (0, 1000) to (0, 0), the point (50, 700) gives 300000 / 1000 = 300. The ends
        // must differ, as their distance is the divisor.
        if (Sens == 0) {
            const TKSPointD linie = ScadePuncte(Sfarsit, Inceput), drum = ScadePuncte(punct, Inceput);
            return (drum.X * linie.X + drum.Y * linie.Y) / DistantaPuncte(Inceput, Sfarsit);
        }
        // A point up to a quarter turn before the beginning lies below 0.
        const auto directia = [&](TKSPointD p) { return std::atan2(p.Y - Centru.Y, p.X - Centru.X); };
        // Y grows downwards, so the angle grows clockwise. Multiplying by Sens makes it grow in
        // the direction of measuring on both kinds of arch.
        const double cerc = 2 * std::numbers::pi, unghi = Sens * (directia(punct) - directia(Inceput));
        // Shifting by a quarter turn before and after the remainder brings the angle between -90
        // and 270 degrees. 330 becomes 240, then -120, then -30, just before the beginning; 200
        // stays 200. A plain remainder would turn 200 into -160 and put a point far along a long
        // arch before its start.
        return DistantaPuncte(Inceput, Centru) * (std::remainder(unghi - cerc / 4, cerc) + cerc / 4);
    }

    // The same for its point at that X or Y; below 0 or beyond the line's length when it has none.
    double PanaLaNivel(double TKSPointD::*axa, double nivel) const {
        // Unlike PanaLa this looks for the crossing with a level and does not project. On a side
        // from (0, 1000) to (300, 600), 500 long, the level Y = 800 gives 500 * -200 / -400 = 250.
        const double lungime = PanaLa(Sfarsit);
        if (Sens != 0) {
            // The values 0 and 1000 are just two places that fix the direction of an endless line;
            // they do not limit the search.
            const TEcuatieDreapta laNivel =
                axa == &TKSPointD::X ? EcuatieDreapta(nivel, 0, nivel, 1000) : EcuatieDreapta(0, nivel, 1000, nivel);
            // A level can cross the circle twice, and one or both crossings may lie off the arch.
            // The first one within its length is taken.
            if (const auto puncte = IntersectieDreaptaCerc(laNivel, {Centru, DistantaPuncte(Inceput, Centru)}))
                for (const double distanta : {PanaLa(puncte->first), PanaLa(puncte->second)})
                    if (distanta >= 0 && distanta <= lungime) return distanta;
        }
        // An arch gets here when no crossing lies on it. Its level is then not between those of
        // its ends, so the proportion falls below 0 or above 1 and the result lies off the line.
        // The ends must differ along the axis, which is the divisor.
        return lungime * (nivel - Inceput.*axa) / (Sfarsit.*axa - Inceput.*axa);
    }
};

// The common base of the conversions. With cpBuza it gives the line in the rebate, with cp0 the
// one at the edge of the sash; both begin at the end nearest to the reference side, so heights on
// them can be compared.
TLiniaManerului LiniaManerului(TRama& rama, TTipCotaProfil tipCota) {
    if (const TLatura* latura = LaturaManerului(rama)) {
        const TKSPointD p1 = latura->P1C(tipCota), p2 = latura->P2C(tipCota), centru = latura->PCentruCerc();
        // FDirBolta describes the run from P1 to P2. When the height begins at P2 the ends are
        // swapped and the sign is turned, or points would be sought on the wrong part of the
        // circle.
        const int sens = latura->AreBolta() ? latura->FDirBolta : 0;
        return rama.ManerMasuratDeLaInceput() ? TLiniaManerului{p1, p2, centru, sens}
                                              : TLiniaManerului{p2, p1, centru, -sens};
    }
    // Without a handle side of a shape the line comes from the rectangle, each edge moved inwards
    // by the measure of its own profile. All four profiles must therefore exist.
    const auto cota = [&](TPozitieProfilSDSJ pozitie) { return rama.PProfilLatura(pozitie)->Cota(tipCota); };
    const double st = rama.Left() + cota(ppSt), dr = rama.Right() - cota(ppDr);
    const double sus = rama.Top() + cota(ppSus), jos = rama.Bottom() - cota(ppJos);
    // A vertical handle side uses x and a horizontal one y. Positions other than ppSt count as the
    // right side, and those other than ppSus as the lower one.
    const double x = rama.FPozLaturaManer == ppSt ? st : dr, y = rama.FPozLaturaManer == ppSus ? sus : jos;
    switch (rama.LaturaDeReferinta()) {
    case ppJos: return {{x, jos}, {x, sus}};
    case ppDr: return {{dr, y}, {st, y}};
    default: return {{st, y}, {dr, y}};
    }
}

// The height in the rebate at which the sash passes by that point.
double InFaltul(TRama& rama, TKSPointD punct) { return RotunjesteLa(-6, LiniaManerului(rama, cpBuza).PanaLa(punct)); }

// From where users measure: the Y of the window's lower edge or the X of its right or left one, with additional profiles.
double MargineaFerestrei(TRama& rama) {
    // The window's own coordinates begin at 0 in its upper left corner. With a height of 1400 and
    // 30 of additional profiles below, the lower edge is at 1430; profiles on the left push that
    // edge below 0.
    TFereastraUsa& fereastra = *rama.FParinteFereastraUsa;
    const TProfileSupPeLaturi& adaosuri = *fereastra.FPrSup;
    switch (rama.LaturaDeReferinta()) {
    case ppJos: return fereastra.Height() + adaosuri.FC_TotalExtJos;
    case ppDr: return fereastra.Width() + adaosuri.FC_TotalExtDr;
    default: return -adaosuri.FC_TotalExtSt;
    }
}

double TKSPointD::*AxaInaltimii(const TRama& rama) { return ManerPeOrizontala(rama) ? &TKSPointD::X : &TKSPointD::Y; }

// The height, in that measure, of a handle that stands so high in the rebate.
double LaMasura(TRama& rama, double inFalt, TTipCotaManer masura) {
    // Goes through the handle's point in the window, and InaltimeInFalt goes the way back. If the
    // rebate begins at Y 1330 and the window ends at 1430, a height of 500 puts the point at 830
    // and gives 600 from the window's edge.
    if (masura == cmFaltCcv) return inFalt;
    const TKSPointD maner = rama.PunctManer(inFalt);
    // The sash edge and the rebate can begin at different places, so the point is projected onto
    // the edge line instead of adding a fixed difference.
    const double cota = masura == cmMargineCcv ? LiniaManerului(rama, cp0).PanaLa(maner)
                                               : std::abs(MargineaFerestrei(rama) - maner.*AxaInaltimii(rama));
    return inFalt + RotunjesteLa(-6, cota - inFalt); // without what the geometry adds behind the sixth decimal
}

// Stands in for a height of 0 in the row. The result is already in the requested measure, so
// callers must not convert it again.
double MijloculLaturiiManerului(TRama& rama, TTipCotaManer masura) {
    const TLatura* latura = LaturaManerului(rama);
    // A shaped sash without a handle side has no middle to give. On a lower side the measure from
    // below has no meaning here either, and both cases yield 0.
    if (rama.FN() && (!latura || (masura == cmDeJos && rama.FPozLaturaManer == ppJos))) return 0;
    const double inFalt = latura                    ? latura->LengthProfileC(cpBuza) / 2
                          : ManerPeOrizontala(rama) ? rama.FOchi->WidthCota(cpBuza) / 2
                                                    : rama.FOchi->HeightCota(cpBuza) / 2;
    return LaMasura(rama, inFalt, masura);
}

void ScrieInaltimea(const TRama& rama, TDataSet* randuri, int cota) {
    // Locating moves the cursor to the row that is then edited, so the test must come before Edit.
    // When the leaf has no such row, nothing is written.
    if (!randuri || !randuri->Active() ||
        !rama.FFunctiiNV->LocateTipArticol_RO_CremonSauBroasca(*randuri, rama.FParinteOchi->FActiv))
        return;
    randuri->Edit();
    // Both fields get the same value. PastreazaInaltimeaCeruta takes their equality as the sign
    // that the handle stands where it was asked for.
    randuri->FieldByName(u"InaltimeManer"_s).SetAsInteger(cota);
    randuri->FieldByName(u"InaltimeManerCeruta"_s).SetAsInteger(cota);
    randuri->Post();
}

// Of two leaves the active one holds the rows of both.
bool AreRanduri(const TRama& rama) { return rama.FParinteOchi && rama.FParinteOchi->cdsSetFerOchiActiv(); }

// The sash of the other leaf, when this one is inactive.
TRama* CerceveaActivaVecina(const TRama& rama) {
    // An active leaf has no neighbour to turn to and gives null. The result can also be null when
    // the active opening holds no sash.
    if (!rama.FParinteOchi || rama.FParinteOchi->FActiv) return nullptr;
    return rama.FParinteOchi->OchiActivOricare()->FRama.get();
}

// The same, when this one has no espagnolette of its own.
TRama* CerceveaCuManerul(TRama& rama) { return rama.LocateCremonSauBroasca() ? nullptr : CerceveaActivaVecina(rama); }

} // namespace

// ---- Reading ----

int TRama::InaltimeManerGasitInSet(TDataSet& DataSet, bool swCorecteazaDacaEsteDinCota) {
    TField& inaltime = DataSet.FieldByName(u"InaltimeManer"_s);
    const QString referinta = CitesteCampText(DataSet, u"Referinta"_s);
    // A row placed by a measure from the lower right, on the side "Maner", holds the height in
    // Cota. With InaltimeManer 0 and Cota 450 the answer is 450. The cursor must already stand on
    // the espagnolette's row.
    const bool dinCota = CitesteCampText(DataSet, u"Latura"_s) == u"Maner"_s &&
                         (referinta == u"JosDr"_s || referinta == u"JosDrLeg"_s) &&
                         CitesteCampFloat(DataSet, u"Cota"_s, 0) > 0;
    if (!dinCota) return inaltime.AsInteger();
    const int cota = ValoareCampInt(DataSet, u"Cota"_s);
    if (swCorecteazaDacaEsteDinCota && inaltime.AsInteger() != cota) {
        // If the caller is already editing the row, its edit stays open and it posts itself.
        // Otherwise the correction opens and closes an edit of its own.
        const bool eraInEditare = DataSet.State() != dsBrowse;
        if (!eraInEditare) DataSet.Edit();
        inaltime.SetAsInteger(cota);
        if (!eraInEditare) DataSet.Post();
    }
    return cota;
}

TDetaliiCremon TRama::DetaliiCremonDinSet() {
    // An inactive leaf without an espagnolette reads the row of the active one, unconverted. With
    // no row at all the result is empty, and an empty TipArt tells DetaliiCremon that there is no
    // handle.
    TDataSet* rand = LocateCremonSauBroasca();
    if (TRama* activa = rand ? nullptr : CerceveaActivaVecina(*this)) rand = activa->LocateCremonSauBroasca();
    if (!rand) return {};

    TDetaliiCremon detalii;
    const auto real = [&](const QString& camp) { return CitesteCampFloat(*rand, camp, 0); };
    detalii.Cod = ValoareCampText(*rand, u"Cod"_s);
    detalii.TipArt = ValoareCampText(*rand, u"TipArticol"_s);
    detalii.Latura = ValoareCampText(*rand, u"Latura"_s);
    detalii.Referinta = ValoareCampText(*rand, u"Referinta"_s);
    detalii.Evitare1Bandou = ValoareCampInt(*rand, u"Evitare1Bandou"_s);
    detalii.Evitare2Bandou = ValoareCampInt(*rand, u"Evitare2Bandou"_s);
    detalii.InaltimeManerCeruta = ValoareCampInt(*rand, u"InaltimeManerCeruta"_s);
    // A negative value means that no requested height is recorded, so the one in the row stands
    // in.
    if (detalii.InaltimeManerCeruta < 0) detalii.InaltimeManerCeruta = ValoareCampInt(*rand, u"InaltimeManer"_s);
    // Passing false keeps a mere reading from changing the row.
    detalii.InaltimeManerFalt = std::max(InaltimeManerGasitInSet(*rand, false), 0);
    detalii.Punct = {real(u"PunctX"_s), real(u"PunctY"_s)};
    detalii.Dornmass = float(real(u"Dornmass"_s));
    // The handle box is sought among the same kind of rows and can move the cursor off the
    // espagnolette. Fields of rand must therefore be read before this step.
    if (const TDataSet* caseta = detalii.Dornmass == 0 ? LocateCasetaManer() : nullptr) {
        detalii.CodCasetaManer = ValoareCampText(*caseta, u"Cod"_s);
        detalii.Dornmass = float(CitesteCampFloat(*caseta, u"Dornmass"_s, 0));
    }
    return detalii;
}

int TRama::InaltimeManerDinSet() { return RoundSigur(DetaliiCremonDinSet().InaltimeManerFalt); }
int TRama::InaltimeManerCerutaDinSet() { return DetaliiCremonDinSet().InaltimeManerCeruta; }

TDetaliiCremon TRama::DetaliiCremon(TTipCotaManer TipCota) {
    TDetaliiCremon detalii = DetaliiCremonDinSet();
    const bool areManer = !detalii.TipArt.isEmpty();
    // Without an opening the values stay as stored, in the rebate. Without a handle there is also
    // nothing to measure from below.
    if (!FParinteOchi || (TipCota == cmDeJos && !areManer)) return detalii;
    // A reference into detalii, so after the assignment from the active sash it holds that sash's
    // height.
    double& inaltime = detalii.InaltimeManerFalt;
    if (TRama* activa = areManer ? CerceveaCuManerul(*this) : nullptr) {
        detalii = activa->DetaliiCremon();
        // Over a sloping sill the leaves begin at different heights.
        inaltime += RotunjesteLa(-6, LiniaManerului(*this, cpBuza).PanaLa(activa->PunctManer(inaltime)) - inaltime);
    } else if (areManer && inaltime == 0) {
        // Returning at once matters: the middle is already in TipCota, and LaMasura below would
        // convert it a second time.
        inaltime = MijloculLaturiiManerului(*this, TipCota);
        return detalii;
    }
    inaltime = LaMasura(*this, inaltime, TipCota);
    return detalii;
}

double TRama::InaltimeManer(TTipCotaManer TipCota) {
    return RotunjesteLa(-6, DetaliiCremon(TipCota).InaltimeManerFalt);
}

double TRama::InaltimeManerSiPtInactiv(TTipCotaManer TipCota) {
    TRama* activa = CerceveaCuManerul(*this);
    return activa ? activa->InaltimeManer(TipCota) : InaltimeManer(cmFaltCcv);
}

// Vertical handle sides are measured from below. On horizontal ones an unset reference counts as
// the left.
TPozitieProfilSDSJ TRama::LaturaDeReferinta() const {
    if (!ManerPeOrizontala(*this)) return ppJos;
    return FRefLaturaManer == ppDr ? ppDr : ppSt;
}

bool TRama::ManerMasuratDeLaInceput() const {
    const TLatura* latura = LaturaManerului(*this);
    if (!latura) return false;
    const TPozitieProfilSDSJ referinta = LaturaDeReferinta();
    // Positive when the side's first end is nearer to the reference. Measured from below, ends at
    // Y 1200 and 200 give 1000, so the height begins at the first end; a tie begins at the second.
    const double maiAproape = referinta == ppJos  ? latura->FY - latura->YDr()
                              : referinta == ppDr ? latura->FX - latura->XDr()
                                                  : latura->XDr() - latura->FX;
    return maiAproape > 0.001; // both ends of a level side are as low: rounding must not choose
}

TKSPointD TRama::PunctManer(double InFalt) { return LiniaManerului(*this, cpBuza).Punct(InFalt); }

double TRama::InaltimeInFalt(double Cota, TTipCotaManer TipCota) {
    if (TipCota == cmFaltCcv) return Cota;
    if (TipCota == cmMargineCcv) return InFaltul(*this, LiniaManerului(*this, cp0).Punct(Cota));
    // X grows to the right, so a height from the left is added, while one from below or from the
    // right is subtracted. With the edge at 1430, a height of 600 gives the level 830, which is
    // 500 up a vertical rebate that begins at 1330.
    const double nivel = MargineaFerestrei(*this) + (LaturaDeReferinta() == ppSt ? Cota : -Cota);
    return RotunjesteLa(-6, LiniaManerului(*this, cpBuza).PanaLaNivel(AxaInaltimii(*this), nivel));
}

// ---- Writing ----

bool PuneManerulSauRevine(TRama& Cercevea, int CotaLaFalt) {
    if (!AreRanduri(Cercevea)) return true;
    // The copy of the window's hardware must be taken before the sets are placed again, since a
    // failed placement is undone from it. The result is false just in that case; without rows
    // there is nothing to do and it is true.
    TFeronerieSalvata salvata(*Cercevea.FParinteFereastraUsa);
    if (Cercevea.FParinteOchi->OchiActivOricare()->ReintroduceSeturileFeronerie(CotaLaFalt)) return true;
    salvata.Restaureaza();
    return false;
}

void TRama::SeteazaInaltimeManerInSet(int CotaLaFalt) { PuneManerulSauRevine(*this, CotaLaFalt); }

void TRama::SeteazaInaltimeManerInSet(int Cota, TTipCotaManer TipCota) {
    if (!FParinteOchi) return;
    // The height is first turned into a point on this sash and, if the active leaf holds the
    // espagnolette, into a height on that one. Rounding to the whole number that is stored comes
    // last, so it does not add up over the steps.
    double inFalt = InaltimeInFalt(Cota, TipCota);
    if (TRama* activa = CerceveaCuManerul(*this)) inFalt = InFaltul(*activa, PunctManer(inFalt));
    SeteazaInaltimeManerInSet(RoundSigur(inFalt));
}

// Writes the row directly and does not place the set again, unlike SeteazaInaltimeManerInSet.
void TRama::SeteazaInaltimeManerInSetFortat(int CotaLaFalt) {
    if (AreRanduri(*this)) ScrieInaltimea(*this, FParinteOchi->cdsSetFerOchiActiv(), CotaLaFalt);
}

void TRama::SeteazaInaltimeManerInSetOrigFortat(int CotaLaFalt) {
    if (AreRanduri(*this)) ScrieInaltimea(*this, FParinteOchi->OchiActivOricare()->FcdsSetFerOrig.get(), CotaLaFalt);
}

void TRama::PastreazaInaltimeaCeruta(TRama& Veche) {
    if (!FParinteOchi->FActiv) return;
    const TDetaliiCremon cremon = Veche.DetaliiCremonDinSet();
    // A height of 0 or one that differs from the request was not fixed by the user's wish, so
    // there is nothing to preserve.
    if (cremon.InaltimeManerFalt == 0 || cremon.InaltimeManerFalt != cremon.InaltimeManerCeruta) return;
    // The side must be set from the rows first, as the tests and conversions below depend on it.
    Seteaza_PozLaturaManer();
    if (ManerPeOrizontala(*this) || (ManerPeVerticala(*this) && ManerPeVerticala(Veche))) return;
    // How much further the new rebate begins from the window's edge than the old one. If they
    // begin at 130 and 100, a handle at 600 is sought at 630, which is 500 above the new
    // beginning; on a slanted side rising 800 over a length of 1000 this is a height of 625.
    const double coltul = LaMasura(*this, 0, cmDeJos) - LaMasura(Veche, 0, cmDeJos);
    const int noua = RoundSigur(InaltimeInFalt(RoundSigur(Veche.InaltimeManer(cmDeJos)) + coltul, cmDeJos));
    SeteazaInaltimeManerInSetFortat(noua);
    SeteazaInaltimeManerInSetOrigFortat(noua);
}

void TRama::CorecteazaInaltimeManer() {
    TDataSet* rand = LocateCremonSauBroasca();
    if (!rand) return;
    TField& inaltime = rand->FieldByName(u"InaltimeManer"_s);
    const double jumatate = CitesteCampFloat(*rand, u"MaxFalt"_s, 0) / 2;
    const double pesteManer = CitesteCampFloat(*rand, u"LungFalt"_s, 0) - inaltime.AsInteger();
    // The height changes when the parts below and above the handle both exceed half of MaxFalt.
    // With MaxFalt 2000, LungFalt 2400 and a height of 1200, both parts are 1200, so the handle
    // moves to 1000. InaltimeManerCeruta keeps the requested value.
    if (jumatate <= 0 || jumatate >= inaltime.AsInteger() || jumatate >= pesteManer) return;
    rand->Edit();
    inaltime.SetAsInteger(TruncDupaRotunjire(jumatate));
    rand->Post();
}

// ---- The handle's place in the window ----

double TRama::CotaManerDeSusSt() {
    const double inFalt = InaltimeManer(cmFaltCcv);
    // An X for a handle on a horizontal side, otherwise a Y, both in the window's coordinates. A
    // height of 0 means that there is no handle to place.
    return inFalt == 0 ? 0 : PunctManer(inFalt).*AxaInaltimii(*this);
}

double TRama::XMijlocLatManer() {
    const TLatura* latura = FN() ? FN()->FLaturaManerCcv : nullptr;
    return latura ? latura->XMijloc() : Left() + Width() / 2;
}

double TRama::YFaltJosPropriuLatManer() {
    const TLatura* latura = FN() && FParinteOchi ? FN()->FLaturaManerCcv : nullptr;
    return latura ? latura->YFaltJosPropriu() : Bottom() - PProfilJos()->C_Buza;
}

double TRama::DifSuduraCapatReferintaManer() {
    const TProfil* profil = FN() ? PProfilLatura(FPozLaturaManer) : nullptr;
    const TComandaCFU* comanda = ParinteComanda();
    TDataSet* debitare = comanda ? comanda->FcdsDimDebGen.get() : nullptr;
    if (!profil || !debitare || !debitare->Active()) return 0;
    // Locate must reach the rows of all windows, so the filter goes off; it is not put back
    // afterwards.
    debitare->SetFiltered(false);
    if (!debitare->Locate(u"PrimulCodUnicElement;IDUnicProfil"_s,
                          {FParinteFereastraUsa->CodUnicElement(), profil->IDUnicProfil}))
        return 0;
    // End A is the start of the side, going clockwise.
    const bool dinDreapta = FRefLaturaManer == ppDr;
    // The end wanted is the one where the height begins. The left side runs upwards and begins
    // below, at A; the right one runs downwards, so its lower end is B. The upper side has A on
    // the left and the lower one on the right.
    const bool laCapatulA = FPozLaturaManer == ppSt || (FPozLaturaManer == ppSus && !dinDreapta) ||
                            (FPozLaturaManer == ppJos && dinDreapta);
    return CitesteCampFloat(*debitare, laCapatulA ? u"C_DifA"_s : u"C_DifB"_s, 0) +
           CitesteCampFloat(*debitare, laCapatulA ? u"C_SuduraA"_s : u"C_SuduraB"_s, 0);
}
