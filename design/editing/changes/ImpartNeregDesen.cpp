// The preview of a division: the window with the distance of the current bar, and where that bar's ends lie.
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/ParametriDesen.h"
#include "design/editing/changes/ImpartNereg.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

// From the window's millimetres to pixels.
struct TImpartNereg::TProiectie {
    TFereastraUsa& Fereastra;
    TKSPointD Origine; // of the window with its additional profiles, pixels
    double Zoom;

    // Adds the extents of the additional profiles before scaling, because Origine is the corner of
    // the window including them while p counts from the window itself. With 20 mm above, p.Y of
    // 100, a zoom of 0.5 and an origin at 10, the row is 10 + (20 + 100) * 0.5 = 70.
    QPoint operator()(TKSPointD p) const {
        const TProfileSupPeLaturi& adaosuri = *Fereastra.FPrSup;
        const double x = adaosuri.C_TotalExtStPrivitor() + Fereastra.CotaVedereIntExt(Fereastra.Width(), p.X);
        return {RoundSigur(Origine.X + x * Zoom), RoundSigur(Origine.Y + (adaosuri.FC_TotalExtSus + p.Y) * Zoom)};
    }
};

void TImpartNereg::InitializariDesenExt(double APixelPerMM, double AScara, int ADepDesenX, int ADepDesenY,
                                        double ADepDxfX, double ADepDxfY, std::function<void()> AProceduraRepaint) {
    FPixelPerMM = APixelPerMM, FScara = AScara;
    FDepDesenX = ADepDesenX, FDepDesenY = ADepDesenY;
    FDepDxfX = ADepDxfX, FDepDxfY = ADepDxfY;
    FProceduraRepaintExt = std::move(AProceduraRepaint);
}

void TImpartNereg::DeseneazaFerUsa(TVCLCanvasEml& Canvas, int AWidth, int AHeight) {
    // AreBandouCurent is not asked here, so the window is still drawn when no bar is left;
    // DeseneazaLinieCota asks for itself.
    if (!FFerUsa) return;
    const double latime = FFerUsa->TotalWidth(), inaltime = FFerUsa->TotalHeight();
    // The smaller ratio makes both directions fit, and the 10 pixels leave 5 on either side. A
    // window of 2000 x 1000 mm in 410 x 310 pixels gives min(0.3, 0.2) = 0.2, hence DepX = 5 and
    // DepY = 55. Both total sizes must be above zero.
    const double zoom = std::min((AHeight - 10) / inaltime, (AWidth - 10) / latime);
    TParametriDesenFerUsa desen;
    desen.DPI = Canvas.FCanvasDPI;
    // zoom is pixels per millimetre, Scara is relative to real size: at 96 DPI real size is about
    // 3.78 pixels per millimetre, so a zoom of 0.378 is a scale of 0.1.
    desen.Scara = zoom / (desen.DPI / 25.4);
    desen.DepX = RoundSigur((AWidth - latime * zoom) / 2);
    desen.DepY = RoundSigur((AHeight - inaltime * zoom) / 2);
    desen.GrosimeLinii = FVarDefO->GROSIME_LINII;
    desen.swAfisToateTipU = FNVEng->SetariNV()->SetariDiverse_cbxAfiseazaToateGeamurile_TShowGlassNames();
    FFerUsa->Deseneaza(Canvas, desen);
    DeseneazaLinieCota(
        Canvas, {*FFerUsa, {desen.DepX + FFerUsa->DxfWidth() * zoom, desen.DepY + FFerUsa->DxfHeight() * zoom}, zoom});
}

void TImpartNereg::DeseneazaCote(TVCLCanvasEml& Canvas) {
    // Also guards the BandouCurent calls below, which index DimImpN unchecked.
    if (!AreBandouCurent()) return;
    const double zoom = FPixelPerMM * FScara;
    const TProiectie proiectie{*FFerUsa, {FDepDesenX + FDepDxfX * zoom, FDepDesenY + FDepDxfY * zoom}, zoom};
    DeseneazaLinieCota(Canvas, proiectie);

    const TFormaNereg& forma = *FFerUsa->OchiSelectat()->FFormaNereg;
    for (const TImpartLat& bandou : swImpartireGrupata ? forma.FDimImpartLatGrupa : forma.FDimImpartLat) {
        // One bar may be stored as several entries with the same IDGrupa; the ends of each are
        // marked.
        if (bandou.IDGrupa != BandouCurent().IDGrupa) continue;
        for (TNumarLatInt capat : {nrl1, nrl2})
            if (bandou.LatInt(capat)) DeseneazaCapatul(Canvas, proiectie, bandou.P(capat), *bandou.LatInt(capat));
    }
}

void TImpartNereg::DeseneazaLinieCota(TVCLCanvasEml& Canvas, const TProiectie& Proiectie) const {
    if (!AreBandouCurent()) return;
    const TLatura& latura = LaturaReferinta();
    // Dim counts from the last fixed bar in a grouped division: with Cumulat 600 and Dim 400 the
    // bar lies 1000 mm from P1.
    const TKSPointD bandou = latura.PLaDistDeP1(Cumulat + BandouCurent().Dim);
    // Only tcJosAx uses this point: the bar's place along the side, moved to the window's far
    // edge, so that the line shows the distance from there.
    const TKSPointD margine = latura.PozProfilOV() == ppVERTICAL ? KSPointD(bandou.X, FFerUsa->Height())
                                                                 : KSPointD(FFerUsa->Width(), bandou.Y);
    Canvas.FKSPen.SetStyle(psSolid);
    Canvas.FKSPen.SetColor(clLime);
    Canvas.FKSPen.SetWidth(6);
    Canvas.Line(Proiectie(FTipCota == tcJosAx ? margine : latura.PLaDistDeP1(Cumulat)), Proiectie(bandou));
    // DeseneazaCapatul sets only the pen's colour, so its dots would otherwise get the thick
    // outline.
    Canvas.FKSPen.SetWidth(1);
}

// A dot at the bar's end, and its distance to each corner of the side, written halfway there.
void TImpartNereg::DeseneazaCapatul(TVCLCanvasEml& Canvas, const TProiectie& Proiectie, TKSPointD Capat,
                                    const TLatura& Latura) const {
    Canvas.FKSFont.SetSize(8);
    Canvas.FKSFont.SetColor(clBlack);
    Canvas.FKSBrush.SetStyle(bsSolid);
    Canvas.FKSBrush.SetColor(clYellow);
    for (TKSPointD colt : {Latura.P1(), Latura.P2()}) {
        // An end 300 mm across and 400 mm down from a corner reads 500.0, centred on the point 150
        // and 200 mm away.
        const QString text = FormatFloat(u"0.0"_s, DistantaPuncte(Capat, colt), FVarNV->AFormatSettings);
        const QPoint mijloc = Proiectie(MijloculSegmentului(Capat, colt));
        Canvas.TextOut(mijloc.x() - Canvas.TextWidth(text) / 2, mijloc.y() - Canvas.TextHeight(text) / 2, text);
    }
    Canvas.FKSPen.SetColor(clRed);
    Canvas.FKSBrush.SetColor(clRed);
    Canvas.Circle(Proiectie(Capat).x(), Proiectie(Capat).y(), 3);
}
