// Draws the glazing bars of a pane, their highlights, and the dimension lines of the selected bar with its edit boxes.
#include "KSComponents/drawing/EditButtonRight.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Formate.h"

namespace {

// From the window's millimetres to pixels.
struct TProiectie {
    // The view flag inside Context decides what CotaVedereIntExt gives, so it has to be set before
    // the first call of X.
    const TVariabile_DefOchiuri& Context;
    // DepX and DepY are offsets in pixels, ZoomX and ZoomY pixels per millimetre, and
    // WidthOglindire is in the same unit as x.
    double DepX, DepY, ZoomX, ZoomY, WidthOglindire;

    int X(double x) const { return RoundSigur(DepX + Context.CotaVedereIntExt(WidthOglindire, x) * ZoomX); }
    // Scaling comes before the offset and rounding comes last: with DepY 10 and ZoomY 0.5, a y of
    // 100 lands on pixel 60. X works alike, but first passes its coordinate through
    // CotaVedereIntExt.
    int Y(double y) const { return RoundSigur(DepY + y * ZoomY); }
};

// An end with a margin is square; one without follows the slant of the outline.
QList<QPoint> Colturi(const TSprosuri& sprosuri, const TSpros& spros, const TProiectie& proiectie) {
    // Takes a distance along the bar and one to its left, seen while going from start to end. Left
    // is up for a horizontal bar, hence the minus on Y, and towards greater x for a vertical one,
    // which runs downwards.
    const auto punct = [&](double deALungul, double spreStanga) {
        return spros.Oriz ? QPoint(proiectie.X(sprosuri.FXMinT + deALungul),
                                   proiectie.Y(sprosuri.FYMinT + spros.CotaT - spreStanga))
                          : QPoint(proiectie.X(sprosuri.FXMinT + spros.CotaT + spreStanga),
                                   proiectie.Y(sprosuri.FYMinT + deALungul));
    };
    // Margins are measured on the measuring outline.
    const double inceput = spros.Oriz ? sprosuri.FXMin - sprosuri.FXMinT : sprosuri.FYMin - sprosuri.FYMinT;
    // A positive margin ignores peMuchie, so both corners of the end get the same coordinate: with
    // inceput 5 and Capat1() 40 both lie at 45. Otherwise each long edge keeps its own crossing
    // with the outline, and a negative margin pushes the end beyond it.
    const auto capat1 = [&](double peMuchie) {
        return spros.Marg1 > 0 ? inceput + spros.Capat1() : peMuchie + spros.Marg1;
    };
    // At this end the margin is subtracted, so a crossing at 500 with a Marg2 of -3 puts the
    // corner at 503.
    const auto capat2 = [&](double peMuchie) {
        return spros.Marg2 > 0 ? inceput + spros.Capat2() : peMuchie - spros.Marg2;
    };
    // FC_Total is laid off on both sides of the axis, so a value of 9 draws a bar 18 mm wide.
    const double semilatime = sprosuri.FC_Total;
    // The corners go round the bar: along its left edge from start to end, then back along the
    // right one. Another order would make the polygon cross itself.
    return {punct(capat1(spros.Int1StT), semilatime), punct(capat2(spros.Int2StT), semilatime),
            punct(capat2(spros.Int2DrT), -semilatime), punct(capat1(spros.Int1DrT), -semilatime)};
}

// Needs exactly the four corners that Colturi returns. The division is on integers and drops the
// fraction: x values 10, 10, 15 and 15 add up to 50 and give 12.
QPoint Centrul(const QList<QPoint>& colturi) {
    const QPoint suma = colturi[0] + colturi[1] + colturi[2] + colturi[3];
    return {suma.x() / 4, suma.y() / 4};
}

// Works on its own copy, so the caller's corners stay as they were. The centre is taken before the
// loop, because the loop moves the points it is computed from. With the centre at (12, 50), a
// corner at (10, 20) goes to (9, 19).
QList<QPoint> CuUnPixelMaiMare(QList<QPoint> colturi) {
    const QPoint centru = Centrul(colturi);
    for (QPoint& colt : colturi) colt += QPoint(colt.x() > centru.x() ? 1 : -1, colt.y() > centru.y() ? 1 : -1);
    return colturi;
}

void DeseneazaSageataDubla(TVCLCanvasEml& suprafata, QPoint centru, int pas, bool sprosOrizontal) {
    // The arrow stands across the bar, in the direction in which the bar can move. Swapping the
    // two coordinates gives the perpendicular, since one of them is zero.
    const QPoint deALungul = sprosOrizontal ? QPoint(0, pas) : QPoint(pas, 0), lateral = deALungul.transposed();
    suprafata.FKSPen.SetWidth(2);
    suprafata.Line(centru - 8 * deALungul, centru + 8 * deALungul);
    // Each tip lies 8 steps from the centre and its two strokes come back to 3 steps, one step
    // aside. With a step of 5 pixels, the tip is at 40 and the strokes end at 15, 5 pixels off the
    // shaft.
    for (int sens : {-1, 1})
        for (int parte : {-1, 1})
            suprafata.Line(centru + 8 * sens * deALungul, centru + 3 * sens * deALungul + parte * lateral);
    suprafata.FKSPen.SetWidth(1);
}

// One row of dimension lines below the pane, or one column beside it.
struct TRandCote {
    // The surface and the projection are held by reference, so a row must not outlive the call
    // that made them.
    TVCLCanvasEml& Suprafata;
    const TProiectie& Proiectie;
    bool Orizontal;
    int Loc;     // its Y or X, pixels
    int Liniuta; // half the length of an end tick
    bool Imperial;

    // Draws the line between two coordinates of the window and returns its middle.
    QPoint Segment(double deLa, double panaLa) const {
        const auto punct = [&](double cota) {
            return Orizontal ? QPoint(Proiectie.X(cota), Loc) : QPoint(Loc, Proiectie.Y(cota));
        };
        const QPoint inceput = punct(deLa), sfarsit = punct(panaLa);
        // The ticks stand at right angles to the dimension line, reaching Liniuta pixels to both
        // sides of it.
        const QPoint liniuta = Orizontal ? QPoint(0, Liniuta) : QPoint(Liniuta, 0);
        Suprafata.Line(inceput, sfarsit);
        for (QPoint capat : {inceput, sfarsit}) Suprafata.Line(capat - liniuta, capat + liniuta);
        // The middle is taken between pixels, so it stays right even when the view puts the second
        // coordinate left of the first.
        return (inceput + sfarsit) / 2;
    }

    void CuText(double deLa, double panaLa, const QString& text) const {
        const QPoint mijloc = Segment(deLa, panaLa);
        // TextOut receives the upper left corner: a text 30 wide and 12 high around (200, 80)
        // starts at (185, 74).
        Suprafata.TextOut(mijloc.x() - Suprafata.TextWidth(text) / 2, mijloc.y() - Suprafata.TextHeight(text) / 2,
                          text);
    }

    void CuEdit(double deLa, double panaLa, TEditButtonRight* edit) const {
        const QPoint mijloc = Segment(deLa, panaLa);
        // The dimension line is already drawn by now; a box that is not linked only leaves out the
        // value.
        if (!edit) return;
        edit->SetVisible(true);
        edit->SetSistemImperial(Imperial);
        edit->SetAutoSizeWidth(true);
        // The value comes from the millimetres of the model, not from the pixels, so the zoom does
        // not affect it.
        edit->SetValueMM(RoundSigur(panaLa - deLa));
        edit->SetXCenter(mijloc.x());
        edit->SetYCenter(mijloc.y());
    }
};

// The nearest parallel bar before (sens -1) or after (+1) a bar; -1 when there is none.
int VecinParalel(const std::vector<TSpros>& sprosuri, const TSpros& spros, int sens) {
    int vecin = -1;
    double distantaMinima = 2147483647;
    for (int i = 0; i < std::ssize(sprosuri); ++i) {
        // Multiplying by sens makes distances on the searched side positive. For bars at 300, 700
        // and 1200, searching before the one at 700 gives 400, 0 and -500, so the bar at 300 is
        // chosen. The bar itself gives 0 and drops out, as does another at the same position.
        const double distanta = sens * (sprosuri[i].CotaT - spros.CotaT);
        if (sprosuri[i].Oriz == spros.Oriz && distanta > 0 && distanta < distantaMinima)
            vecin = i, distantaMinima = distanta;
    }
    return vecin;
}

void CoteazaMarginile(const TSprosuri& sprosuri, const TSpros& spros, const TRandCote& rand) {
    // Int1, Int2 and the two ends are measured along the bar from the measuring outline, while
    // CotaT, used for the positions, starts from the outline with the T limits.
    const double origine = spros.Oriz ? sprosuri.FXMin : sprosuri.FYMin;
    rand.CuEdit(origine + spros.Int1, origine + spros.Capat1(), sprosuri.EditMarg1());
    rand.CuEdit(origine + spros.Capat2(), origine + spros.Int2, sprosuri.EditMarg2());
    // The three segments follow each other without gaps: with Int1 0, ends at 30 and 570 and Int2
    // 600, they read 30, 540 and 30.
    rand.CuText(origine + spros.Capat1(), origine + spros.Capat2(),
                FormatFloat(u"0"_s, spros.Capat2() - spros.Capat1()));
}

void CoteazaVecinii(const TSprosuri& sprosuri, const TSpros& spros, const TRandCote& rand) {
    const double origine = spros.Oriz ? sprosuri.FYMinT : sprosuri.FXMinT;
    for (const auto& [sens, edit] : {std::pair(-1, sprosuri.EditCota1Sp()), std::pair(1, sprosuri.EditCota2Sp())}) {
        const int vecin = VecinParalel(sprosuri.FItem, spros, sens);
        // Without a neighbour on this side no line is drawn and the box is left exactly as it was.
        if (vecin < 0) continue;
        // The smaller position goes first, so that the value put in the box is positive on both
        // sides of the bar.
        const auto [deLa, panaLa] = std::minmax(spros.CotaT, sprosuri.FItem[vecin].CotaT);
        rand.CuEdit(origine + deLa, origine + panaLa, edit);
        // AplicaPozitia reads this index back to know from which bar the typed distance is
        // measured.
        if (edit) edit->Tag = vecin;
    }
}

void CoteazaPozitia(const TSprosuri& sprosuri, const TSpros& spros, const TRandCote& rand) {
    const double inceput = spros.Oriz ? sprosuri.FYMinT : sprosuri.FXMinT;
    // The two boxes share the extent of the pane: on a height of 1000, a bar at 400 shows 400 in
    // the first and 600 in the second.
    rand.CuEdit(inceput, inceput + spros.CotaT, sprosuri.EditCota());
    rand.CuEdit(inceput + spros.CotaT, spros.Oriz ? sprosuri.FYMaxT : sprosuri.FXMaxT, sprosuri.EditCota2());
}

} // namespace

// Copies the side from which the window is seen into the shared settings, where the projection and
// the choice of colour read it. Without a parent window the flag keeps its earlier value.
void TSprosuri::PreiaVederea() {
    if (TFereastraUsa* fereastra = FParinteOchi->FParinteFereastraUsa)
        FVarDefO->swDesenVedereDinInterior = fereastra->DesenVedereInterior();
}

void TSprosuri::Deseneaza(TVCLCanvasEml& Suprafata, double DepX, double DepY, double ZoomX, double ZoomY,
                          double WidthOglindire, bool Color, bool CuSelectie) {
    PreiaVederea();
    for (int i = 0; i < Count(); ++i)
        DeseneazaSpros(i, Suprafata, DepX, DepY, ZoomX, ZoomY, WidthOglindire, Color,
                       CuSelectie && i == FNrSprosSel ? TMarcajSpros::Selectat : TMarcajSpros::Nu);
}

void TSprosuri::DeseneazaSpros(int Index, TVCLCanvasEml& Suprafata, double DepX, double DepY, double ZoomX,
                               double ZoomY, double WidthOglindire, bool Color, TMarcajSpros Marcaj) {
    if (!ItemIndexInRange(Index)) return;
    PreiaVederea();
    // The bar has a colour for each face, and the side being viewed selects one.
    const TCuloare& fataVazuta = FVarDefO->swDesenVedereDinInterior ? FCuloareInt : FCuloareExt;
    Suprafata.FKSPen.SetColor(ColorTrs(clBlack));
    Suprafata.FKSPen.SetStyle(psSolid);
    Suprafata.FKSBrush.SetStyle(bsSolid);
    Suprafata.FKSBrush.SetColor(ColorTrs(Color ? fataVazuta.RGB : clWhite));
    const QList<QPoint> colturi = Colturi(*this, FItem[Index], {*FVarDefO, DepX, DepY, ZoomX, ZoomY, WidthOglindire});
    Suprafata.Polygon(colturi);
    if (Marcaj == TMarcajSpros::Nu) return;

    Suprafata.FKSPen.SetColor(ColorTrs(CuloareEsteRosiatica(FCuloareInt.RGB) ? clBlue : clRed));
    // The marking outline must not be filled, or it would cover the bar just painted.
    Suprafata.FKSBrush.SetStyle(bsClear);
    Suprafata.Polygon(CuUnPixelMaiMare(colturi));
    const QPoint centru = Centrul(colturi);
    if (Marcaj == TMarcajSpros::PrimulDeAliniat)
        DeseneazaSageataDubla(Suprafata, centru, RoundSigur(FC_Total * ZoomX), FItem[Index].Oriz);
    if (Marcaj == TMarcajSpros::AlDoileaDeAliniat) {
        // The brush was made clear for the outline, so it has to become solid again for the disc
        // to be filled.
        Suprafata.FKSBrush.SetStyle(bsSolid);
        Suprafata.FKSBrush.SetColor(Suprafata.FKSPen.Color());
        Suprafata.Circle(centru.x(), centru.y(), RoundSigur(2 * FC_Total * ZoomX));
    }
}

void TSprosuri::DeseneazaContur(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara) {
    PreiaVederea();
    Suprafata.FKSPen.SetStyle(psSolid);
    Suprafata.FKSPen.SetColor(ColorTrs(clBlue));
    if (const TFormaNereg* contur = FormaC_Total())
        contur->Deseneaza({Suprafata, *FVarDefO, DPI, DepX, DepY, Scara}, true, false, false, false, nullptr, clBlue,
                          clBlue);
}

void TSprosuri::DeseneazaCoteSprosuri(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                      double WidthOglindire) {
    if (!ItemIndexInRange(FNrSprosSel)) return;
    // The projection below refers to these settings, so the view side must be in place before any
    // coordinate is converted.
    PreiaVederea();
    Suprafata.FKSPen.SetColor(ColorTrs(clRed));
    Suprafata.FKSPen.SetStyle(psSolid);
    Suprafata.FKSBrush.SetColor(ColorTrs(clWhite));
    Suprafata.FKSBrush.SetStyle(bsSolid);
    Suprafata.FKSFont.SetColor(ColorTrs(clBlack));

    // An inch has 25.4 mm, so 96 DPI gives about 3.78 pixels per millimetre of paper. With a Scara
    // of 0.1, a pane of 1000 mm then takes about 378 pixels.
    const double pixeliPeMm = DPI / 25.4;
    const TProiectie proiectie{*FVarDefO, DepX, DepY, pixeliPeMm * Scara, pixeliPeMm * Scara, WidthOglindire};
    // The distance from the pane and the length of the ticks are in millimetres of paper and are
    // not multiplied by Scara, so they stay the same at each scale. At 96 DPI, 4.5 mm means 17
    // pixels.
    const auto rand = [&](bool orizontal, int margine, double mm) {
        return TRandCote{Suprafata,
                         proiectie,
                         orizontal,
                         margine + RoundSigur(mm * pixeliPeMm),
                         RoundSigur(1.5 * pixeliPeMm),
                         FDefRapoarte->swDesenInSistemImperial};
    };
    const auto dedesubt = [&](double mm) { return rand(true, proiectie.Y(FYMaxT), mm); };
    // Depending on the view, either vertical edge may land on the right, so the column starts from
    // whichever has the greater pixel X.
    const auto alaturi = [&](double mm) { return rand(false, std::max(proiectie.X(FXMinT), proiectie.X(FXMaxT)), mm); };

    const TSpros& spros = FItem[FNrSprosSel];
    // Dimensions along the bar go on the side parallel to it and its positions on the other. Each
    // row or column has its own distance, growing outwards from details to the overall size, so
    // that they do not overlap.
    if (spros.Oriz) {
        CoteazaMarginile(*this, spros, dedesubt(4.5));
        dedesubt(8.5).CuText(FXMinT, FXMaxT, FormatFloat(u"####0"_s, WidthT()));
        CoteazaVecinii(*this, spros, alaturi(6.5));
        CoteazaPozitia(*this, spros, alaturi(15.5));
        alaturi(23.5).CuText(FYMinT, FYMaxT, FormatFloat(u"####0"_s, HeightT()));
    } else {
        CoteazaMarginile(*this, spros, alaturi(6.5));
        alaturi(15.5).CuText(FYMinT, FYMaxT, FormatFloat(u"####0"_s, HeightT()));
        CoteazaVecinii(*this, spros, dedesubt(4.5));
        CoteazaPozitia(*this, spros, dedesubt(9.5));
        dedesubt(14.5).CuText(FXMinT, FXMaxT, FDefRapoarte->DimToText(WidthT(), 0));
    }
}
