// Draws the cutting plan of one sheet in four layers: hatched waste, cuts and labels, positions of the cuts, sizes of the
// pieces. Millimetres count from the sheet's lower left corner, pixels from its upper left one.
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "platform/base/Check.h"
#include "platform/graphics/ColorQt.h"
#include "platform/settings/MemIniFile.h"

#include <QPainter>
#include <cmath>

namespace Geamuri {

namespace {

// A line of text on a piece or remnant; its top lies at the centre plus so many text heights plus so many pixels.
struct TRandText {
    QString Text;
    // With a text height of 12 and the centre at 100, {1, 6} puts the top at 100 + 12 + 6 = 118
    // and {-1, 0} at 88.
    int Inaltimi = 0, Pixeli = 0;
    bool Accentuat = false;
};

std::vector<TRandText> RandurilePiesei(const TDeOptimizat& piesa, TTipAfisIdentificare tip) {
    // Number 12 with face A gives "12-A"; without a face the dash stays, "12-".
    const QString numar = IntInText(piesa.NrCrt) + u'-' + (piesa.Fata.isNull() ? QString() : QString(piesa.Fata));
    switch (tip) {
    case taiNumeComDesc1Desc2: return {{piesa.NumeCom, -1}, {piesa.Descriere, 0, 6}, {piesa.Descriere2, 1, 6, true}};
    case taiNrCrtFata: return {{numar, -1, 0, true}};
    case taiNumeComDesc1NrCrtFata: return {{piesa.NumeCom, -1}, {piesa.Descriere, 0, 6}, {numar, 1, 6, true}};
    // Leaves the switch for the four lines below, which also serve a value that has no case.
    case taiNumeCom_Desc1_Desc2_NrCrtFata: break;
    }
    // The tops lie at -2, -1, 0 and 1 heights, so four lines of one height are centred on the
    // piece.
    return {{piesa.NumeCom.isEmpty() ? u" "_s : piesa.NumeCom, -2},
            {piesa.Descriere, -1},
            {piesa.Descriere2},
            {numar, 1, 0, true}};
}

// Holds references to the canvas, settings and fonts, so it must not outlive the call that draws
// the sheet. A layer is a method of type TStrat, which Deseneaza calls for the nodes of the tree.
struct TPlanColii {
    TVCLCanvasEml& Canvas;
    const TSetariProfile& Setari;
    const TFont &FontDim, &FontDesc;
    bool DimRotite;
    TTipAfisIdentificare Identificare;
    double Scara; // pixels in a millimetre
    int Inaltime; // of the sheet, pixels

    using TStrat = void (TPlanColii::*)(const TPasTaiere&, QPointF);

    int PixelX(double x) const { return RoundSigur(x * Scara); }
    // Turns the axis round: on a sheet 450 pixels high at 0.2 pixels per millimetre, y = 500 lies
    // at 450 - 100 = 350.
    int PixelY(double y) const { return RoundSigur(Inaltime - y * Scara); }
    // Both edges are rounded from their position on the sheet, not from the size, so neighbours
    // meet without gap or overlap. At 0.2 a width of 500 from 0 covers pixels 0 to 99, and a box
    // starting at 500 begins at 100.
    QRect Cutie(QPointF origine, double latime, double inaltime) const {
        return {QPoint(PixelX(origine.x()), PixelY(origine.y() + inaltime)),
                QPoint(PixelX(origine.x() + latime) - 1, PixelY(origine.y()) - 1)};
    }

    // Visits the node first, then what lies beyond its cuts. Origine is the lower left corner of
    // the node in millimetres.
    void Deseneaza(TStrat strat, const TPasTaiere* pas, QPointF origine = {}) {
        if (!pas) return;
        (this->*strat)(*pas, origine);
        // Without a piece there is no cut, so such a node ends the walk.
        if (!pas->Geam) return;
        // The disc turns a strip of glass to dust, so the rest begins after it: beside a piece of
        // 500 x 300 with a disc of 4, at x = 504, and above it at y = 304.
        const QPointF dreapta = origine + QPointF(pas->XGeam() + Setari.GrosimeDisc, 0);
        const QPointF sus = origine + QPointF(0, pas->YGeam() + Setari.GrosimeDisc);
        // Rest1 lies beyond the first cut: to the right if that is vertical, above otherwise.
        // Rest2 takes the other place, and AreTaieturaVerticala and AreTaieturaOrizontala must
        // keep to the same rule.
        Deseneaza(strat, pas->Rest1.get(), pas->PrimaTaiere == dtVERT ? dreapta : sus);
        Deseneaza(strat, pas->Rest2.get(), pas->PrimaTaiere == dtVERT ? sus : dreapta);
    }

    // Whether glass is left beyond the cut, so that it is really made.
    static bool AreTaieturaVerticala(const TPasTaiere& pas) {
        const auto& dincolo = pas.PrimaTaiere == dtVERT ? pas.Rest1 : pas.Rest2;
        // A rest can be missing or have no width left once the disc is taken off; neither calls
        // for a cut.
        return dincolo && dincolo->X > 0;
    }
    static bool AreTaieturaOrizontala(const TPasTaiere& pas) {
        const auto& dincolo = pas.PrimaTaiere == dtVERT ? pas.Rest2 : pas.Rest1;
        return dincolo && dincolo->Y > 0;
    }

    void Unelte(const TFont& font, TBrushStyle umplere) {
        Canvas.FKSFont.Assign(font);
        Canvas.FKSBrush.SetColor(clWhite);
        Canvas.FKSBrush.SetStyle(umplere);
    }

    // ---- The layers ----

    void Hasura(const TPasTaiere& pas, QPointF origine) {
        // Leaves out pieces, nodes without area and the remnants worth keeping, which
        // PieseSiResturi labels.
        if (pas.Geam || pas.X <= 0 || pas.Y <= 0 || Setari.EsteCapat(pas)) return;
        // The left and top edges round inwards by ceil, the right and bottom ones by cutting off,
        // so the dots do not reach into a neighbour.
        const int stanga = int(std::ceil(origine.x() * Scara)), dreapta = int((origine.x() + pas.X) * Scara);
        const int sus = int(std::ceil(Inaltime - (origine.y() + pas.Y) * Scara));
        const int jos = int(std::floor(Inaltime - origine.y() * Scara));
        // Dots stand 10 pixels apart on every second row. Each row shifts them by 2, through 0, 2,
        // 4, 6, 8 and back to 0, which gives slanting lines.
        for (int y = sus + 2, decalaj = 0; y <= jos; y += 2, decalaj = (decalaj + 2) % 10)
            for (int x = stanga + 2 + decalaj; x <= dreapta - 1; x += 10) Canvas.SetPixel(x, y, clBlack);
    }

    void PieseSiResturi(const TPasTaiere& pas, QPointF origine) {
        if (pas.Geam) {
            // The cuts come first, so that the texts lie over them.
            Taieturi(pas, origine);
            Texte(Cutie(origine, pas.XGeam(), pas.YGeam()), FontDesc, RandurilePiesei(*pas.Geam, Identificare));
        } else if (Setari.EsteCapat(pas)) {
            // A copy, since FontDesc refers to the font shared with the labels of the pieces.
            TFont ingrosat = FontDesc;
            ingrosat.Style = {fsBold};
            Texte(Cutie(origine, pas.X, pas.Y), ingrosat,
                  {{MesajeOptiGeam::Rest.toUpper(), -1},
                   {u"(%1)"_s.arg(pas.CodRest), 0, 6},
                   {u"(%1x%2)"_s.arg(pas.X).arg(pas.Y), 1, 6}});
        }
    }

    void PozitiileTaieturilor(const TPasTaiere& pas, QPointF origine) {
        if (!pas.Geam) return;
        // The solid white brush gives the figures a ground of their own over lines already drawn.
        Unelte(FontDim, bsSolid);
        if (AreTaieturaVerticala(pas)) {
            // Counted from the edge of the sheet, not of the piece: a piece 400 wide that starts
            // at 504 shows 904.
            const double pozitie = origine.x() + pas.XGeam();
            const QString text = IntInText(RoundSigur(pozitie));
            const int x = PixelX(pozitie), jos = PixelY(origine.y()), inaltime = Canvas.TextHeight(text);
            if (DimRotite)
                Canvas.AfiseazaTextRotit90(x, jos - inaltime, text, true);
            else
                Canvas.TextOut(x - Canvas.TextWidth(text) / 2, jos - 2 - inaltime, text);
        }
        if (AreTaieturaOrizontala(pas)) {
            const double pozitie = origine.y() + pas.YGeam();
            const QString text = IntInText(RoundSigur(pozitie));
            Canvas.TextOut(PixelX(origine.x()) + 5, PixelY(pozitie) - Canvas.TextHeight(text) / 2, text);
        }
    }

    void DimensiunilePieselor(const TPasTaiere& pas, QPointF origine) {
        if (!pas.Geam) return;
        // The clear brush keeps what lies under the figures visible.
        Unelte(FontDim, bsClear);
        const QString latime = IntInText(pas.XGeam()), inaltime = IntInText(pas.YGeam());
        const int rand = Canvas.TextHeight(latime), stanga = PixelX(origine.x());
        const int centruX = PixelX(origine.x() + pas.XGeam() / 2.0), centruY = PixelY(origine.y() + pas.YGeam() / 2.0);
        // The width stands on the lower edge of the piece, centred; the height goes along the left
        // edge.
        Canvas.TextOut(centruX - Canvas.TextWidth(latime) / 2, PixelY(origine.y()) - rand, latime);
        if (DimRotite)
            Canvas.AfiseazaTextRotit90(stanga + rand / 2, centruY, inaltime, true);
        else
            Canvas.TextOut(stanga + 2, centruY - rand / 2 + 3, inaltime);
    }

    // ---- Their parts ----

    void Taieturi(const TPasTaiere& pas, QPointF origine) {
        Canvas.FKSBrush.SetColor(clSilver);
        Canvas.FKSBrush.SetStyle(bsSolid);
        const auto fasie = [&](const QRect& cutie) {
            // Cutie stops one pixel short of the far edge, so + 2 goes one pixel beyond it. A
            // strip of 4 mm at 0.1 pixels per millimetre rounds to nothing, left 100 and right 99,
            // yet is drawn from 100 to 101.
            Canvas.Rectangle(cutie.left(), cutie.top(), cutie.right() + 2, cutie.bottom() + 2);
        };
        // The first cut runs through the whole node, the second only along the piece. A vertical
        // first cut is therefore pas.Y long, and the horizontal one after it just as long as the
        // piece is wide.
        const bool verticala = pas.PrimaTaiere == dtVERT;
        if (AreTaieturaVerticala(pas))
            fasie(Cutie(origine + QPointF(pas.XGeam(), 0), Setari.GrosimeDisc, verticala ? pas.Y : pas.YGeam()));
        if (AreTaieturaOrizontala(pas))
            fasie(Cutie(origine + QPointF(0, pas.YGeam()), verticala ? pas.XGeam() : pas.X, Setari.GrosimeDisc));
    }

    void Texte(const QRect& cutie, const TFont& font, const std::vector<TRandText>& randuri) {
        for (const TRandText& rand : randuri) {
            // Set again for each line, or the bold larger font of an emphasised line would pass to
            // the next.
            Unelte(font, bsClear);
            if (rand.Accentuat) {
                Canvas.FKSFont.SetStyle({fsBold});
                Canvas.FKSFont.SetSize(font.Size + 2);
            }
            // Measured after the font is set. Text that is too wide counts as the box less 2
            // pixels and so starts 1 pixel inside its left edge.
            const int latime = std::min(Canvas.TextWidth(rand.Text), cutie.width() - 2);
            const int sus =
                cutie.top() + cutie.height() / 2 + rand.Inaltimi * Canvas.TextHeight(rand.Text) + rand.Pixeli;
            Canvas.CanvasTextRect(cutie, cutie.left() + (cutie.width() - latime) / 2, sus, rand.Text);
        }
    }
};

} // namespace

void TOptiGeamBaza::SeteazaFonturiListare(const QPainter& Suprafata, int DPI) {
    const TMemIniFile ini(FisierINIListareOpti);
    const QString sectiune = u"ListOpti"_s;
    // At least 1, because the font sizes are divided by it.
    const int rezolutie = std::max(Suprafata.device()->logicalDpiX(), 1);
    const auto citeste = [&](TFont& font, const QString& nume, const QString& marime) {
        font.Name = ini.ReadString(sectiune, nume, u"Arial"_s);
        // Scales the size from the resolution of the device to that of the drawing: size 8 at 300
        // DPI on a device of 96 gives 300 * 8 / 96 = 25.
        font.Size = RoundSigur(double(DPI) * ini.ReadInteger(sectiune, marime, 8) / rezolutie);
    };
    citeste(FFontDim, u"FontDim_Name"_s, u"FontDim_Size"_s);
    citeste(FFontDesc, u"FontDesc_Name"_s, u"FontDesc_Size"_s);
    FFontDimRotit90 = ini.ReadBool(sectiune, u"FFontDimRotit90"_s, false);
}

void TOptiGeamBaza::Tipareste(int IndiceCod, int IndiceCoala, TKSGraphicsGlobal& ADSGraphicsGlobal, QPainter& Suprafata,
                              int DPI, double Scara, TTipAfisIdentificare TipAfisIdentificare) {
    // The glass type is checked before its list of sheets is reached, which has a check of its own
    // below.
    NV_CHECK(IndiceCod >= 0 && IndiceCod < std::ssize(ListaGeamuri) && Suprafata.isActive());
    const TGeamOpti& geam = ListaGeamuri[IndiceCod];
    NV_CHECK(IndiceCoala >= 0 && IndiceCoala < std::ssize(geam.Opti));
    const TOptimizat& coala = geam.Opti[IndiceCoala];
    // Must come before the plan is built, which copies FFontDimRotit90 and refers to the two
    // fonts.
    SeteazaFonturiListare(Suprafata, DPI);

    // Pen and brush of the caller pass to the canvas. The layers change only brush and font, so
    // the pen also outlines the cuts.
    const QPen creion = Suprafata.pen();
    const QBrush pensula = Suprafata.brush();
    // An inch has 25.4 mm: 254 DPI with Scara 0.1 gives 1 pixel per millimetre.
    const double pixeliPeMM = DPI / 25.4 * Scara;
    TVCLCanvasEml canvas(ADSGraphicsGlobal, Suprafata, {}, DPI);
    canvas.FKSPen.SetColor(TColorDinQColor(creion.color()));
    canvas.FKSPen.SetWidth(creion.width());
    canvas.FKSBrush.SetColor(TColorDinQColor(pensula.color()));
    canvas.FKSBrush.SetStyle(pensula.style() == Qt::NoBrush ? bsClear : bsSolid);
    TPlanColii plan{canvas,          geam.Setari,         FFontDim,   FFontDesc,
                    FFontDimRotit90, TipAfisIdentificare, pixeliPeMM, RoundSigur(coala.Y * pixeliPeMM)};

    // Drawn first, because a filled brush would cover the layers.
    canvas.Rectangle(0, 1, plan.PixelX(coala.X) + 1, plan.Inaltime);
    plan.Deseneaza(&TPlanColii::Hasura, coala.PasTaiere.get());
    plan.Deseneaza(&TPlanColii::PieseSiResturi, coala.PasTaiere.get());
    if (swAfiseazaCoord) plan.Deseneaza(&TPlanColii::PozitiileTaieturilor, coala.PasTaiere.get());
    if (swAfiseazaDim) plan.Deseneaza(&TPlanColii::DimensiunilePieselor, coala.PasTaiere.get());
    canvas.WriteToCanvas();
}

} // namespace Geamuri
