// A canvas that writes a DXF drawing: every shape becomes an entity in its real size.
#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/drawing/VCLCanvasEmlTinta.h"

#include <cmath>
#include <numbers>

namespace {

// Turns the canvas's pixel shapes into entities in millimetres and adds them to a TNVDXF. The
// canvas's shape methods call the writer through TScriitorDXF and hand themselves over, so pen,
// font and resolution are read anew for each shape. At 96 dpi the point (96, 96) becomes (25.4,
// -25.4). Brushes are not looked at, so only outlines and texts arrive.
struct TInMM { // pixels, Y downwards, to millimetres, Y upwards
    double Scara;
    explicit TInMM(const TVCLCanvasEml& c) : Scara(25.4 / c.FCanvasDPI) {}
    double X(const QPointF& p) const { return p.x() * Scara; }
    double Y(const QPointF& p) const { return -p.y() * Scara; }
};

// An entity in the pen's colour; nothing when the pen draws nothing.
std::optional<TEntitateDXF> Entitate(const TVCLPenEml& pen, TTipEntitateDXF tip) {
    if (pen.Style() == psClear || pen.Color() == clNone) return std::nullopt;
    TEntitateDXF e;
    e.Tip = tip;
    e.Culoare = pen.Mode() == pmWhite ? clWhite : ColorToRGB(pen.Color());
    return e;
}

} // namespace

// Holds a reference only: the drawing belongs to the caller and collects entities as they come.
struct TVCLCanvasEml::TScriitorNVDXF : TScriitorDXF {
    TNVDXF& Desen;
    explicit TScriitorNVDXF(TNVDXF& desen) : Desen(desen) {}

    void Linie(const TVCLCanvasEml& c, const QPointF& a, const QPointF& b) override {
        auto e = Entitate(c.FKSPen, tedLinie);
        if (!e || a == b) return;
        TInMM mm(c);
        e->X1 = mm.X(a), e->Y1 = mm.Y(a);
        e->X2 = mm.X(b), e->Y2 = mm.Y(b);
        Desen.Add(std::move(*e));
    }

    void Poligon(const TVCLCanvasEml& c, const QPolygonF& puncte) override { Polilinie(c, puncte, true); }

    void Polilinie(const TVCLCanvasEml& c, const QPolygonF& puncte, bool inchisa) {
        auto e = Entitate(c.FKSPen, tedPolilinie);
        if (!e || puncte.size() < 2) return;
        TInMM mm(c);
        e->Inchisa = inchisa;
        for (const QPointF& p : puncte) e->Varfuri.push_back({mm.X(p), mm.Y(p), 0});
        // Inchisa already joins the last corner to the first, so A B C A is stored as A B C. Two
        // equal points stay as they are, which keeps at least two corners.
        if (inchisa && puncte.size() > 2 && puncte.first() == puncte.last()) e->Varfuri.pop_back();
        Desen.Add(std::move(*e));
    }

    // Angles are degrees, counter-clockwise; they need no change for Y upwards, only the centre
    // does.
    void Arc(const TVCLCanvasEml& c, const QRectF& cutie, double start, double parcurs, bool coarda) override {
        // The tolerance absorbs rounding from radians, so that a full turn becomes a circle and
        // not an arc of no length.
        bool intreg = parcurs >= 360 - 1e-9;
        auto punct = [&](double grade) {
            double t = grade * std::numbers::pi / 180;
            return cutie.center() + QPointF(std::cos(t) * cutie.width() / 2, -std::sin(t) * cutie.height() / 2);
        };
        if (std::abs(cutie.width() - cutie.height()) > 1e-6) { // DXF arcs are parts of circles
            // A corner about every 5 degrees, and at least 8 steps: 90 degrees give 18 steps, 20
            // degrees give 8. A whole ellipse has 72 steps, and its last point, equal to the
            // first, is removed.
            int pasi = std::max(8, int(std::ceil(parcurs / 5)));
            QPolygonF puncte;
            for (int i = 0; i <= pasi; ++i) puncte.append(punct(start + parcurs * i / pasi));
            if (intreg) puncte.removeLast();
            return Polilinie(c, puncte, intreg || coarda);
        }
        auto e = Entitate(c.FKSPen, intreg ? tedCerc : tedArc);
        if (!e) return;
        TInMM mm(c);
        e->X1 = mm.X(cutie.center()), e->Y1 = mm.Y(cutie.center());
        e->Raza = cutie.width() / 2 * mm.Scara;
        if (!intreg) {
            // Brings angles into 0 to 360, as the start may be negative: -90 with a sweep of 180
            // gives 270 and 90.
            e->Unghi1 = std::fmod(start + 360, 360);
            e->Unghi2 = std::fmod(start + 360 + parcurs, 360);
        }
        Desen.Add(std::move(*e));
        // An arc entity cannot be closed, so the chord follows as a line of its own.
        if (coarda && !intreg) Linie(c, punct(start + parcurs), punct(start));
    }

    void Text(const TVCLCanvasEml& c, const QPointF& bazaStanga, double inaltimeEm, double unghi,
              const QString& text) override {
        if (text.isEmpty()) return;
        TInMM mm(c);
        TEntitateDXF e;
        e.Tip = tedText;
        e.X1 = mm.X(bazaStanga), e.Y1 = mm.Y(bazaStanga);
        // Raza carries the height of the capitals here, not of the em. The colour comes from the
        // font, so a clear pen does not suppress texts.
        e.Raza = CapitalsOfEm * inaltimeEm * mm.Scara;
        e.Unghi1 = unghi;
        e.Culoare = ColorToRGB(c.FKSFont.Color());
        e.Text = text;
        Desen.Add(std::move(e));
    }

    void Salveaza(QIODevice& iesire) const override { Desen.SaveToStream(iesire); }
};

// No painter is ever taken, so operations that only paint, such as FillRect or StretchDraw, leave
// nothing in the drawing.
TVCLCanvasEml::TVCLCanvasEml(TKSGraphicsGlobal& G, TNVDXF& desen, int DPI)
    : TVCLCanvasEml(G, std::make_shared<TTinta>(), 96, DPI, ldtDefault) {
    FTinta->DXF = std::make_unique<TScriitorNVDXF>(desen);
}
