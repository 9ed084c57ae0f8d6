// Lines and shapes on their way to the painter.
//
// On pictures and windows drawing code counts on single pixels, also on none being inverted twice. Qt leaves out the
// wrong end of lines that run to the left or upwards, misses corners of polygons and draws arcs with gaps, so lines of
// one pixel are traced here and reach the painter as small rectangles, which is also the fastest way. Everything else
// (smoothed edges, wide pens, pages, metafiles, zoomed painters) takes the painter's own lines.
#include "KSComponents/drawing/VCLCanvasEmlTinta.h"
#include "KSComponents/text/Numere.h"
#include "platform/graphics/ColorQt.h"

#include <QPainterPath>
#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

bool Intreg(const QPointF& p) { return p.x() == std::floor(p.x()) && p.y() == std::floor(p.y()); }

// A closed shape, or an open arc.
struct TContur {
    QPolygonF Puncte;  // corners; of curves points at most a pixel apart
    QPainterPath Cale; // of curves
    bool Inchis = true;
    bool DinCutie = false; // fills without outline cover exactly the box's pixels

    // All edges are level or upright and lie on whole coordinates.
    bool EsteDreptunghiular() const {
        if (!Cale.isEmpty()) return false;
        for (qsizetype i = 0, j = Puncte.size() - 1; i < Puncte.size(); j = i++) {
            QPointF p = Puncte[i], q = Puncte[j];
            if ((p.x() != q.x() && p.y() != q.y()) || !Intreg(p)) return false;
        }
        return true;
    }
};

std::vector<double> Liniute(TPenStyle stil) {
    switch (stil) {
    case psDash: return {18, 6};
    case psDot: return {3, 3};
    case psDashDot: return {9, 6, 3, 6};
    case psDashDotDot: return {9, 3, 3, 3, 3, 3};
    default: return {};
    }
}

// Which part of the line from a to b can be seen, as shares of it; the first above the second: none. Drawings are
// zoomed far beyond the window, and lines cost time for their length.
std::pair<double, double> ParteVizibila(const QPointF& a, const QPointF& b, const QRectF& vizibil) {
    double de = 0, la = 1;
    auto taie = [&](double v, double d, double min, double max) {
        if (d == 0) {
            if (v < min || v > max) la = -1;
            return;
        }
        double t1 = (min - v) / d, t2 = (max - v) / d;
        de = std::max(de, std::min(t1, t2));
        la = std::min(la, std::max(t1, t2));
    };
    taie(a.x(), b.x() - a.x(), vizibil.left(), vizibil.right());
    taie(a.y(), b.y() - a.y(), vizibil.top(), vizibil.bottom());
    return {de, la};
}

// Collects the pixels of lines one pixel wide as level or upright runs.
class TTrasor {
public:
    // Dashes by turns on and off, in pixels along the longer direction; none: a whole line.
    explicit TTrasor(std::vector<double> liniute, const QRectF& vizibil) : FLiniute(std::move(liniute)) {
        for (double l : FLiniute) FPerioada += l;
        if (!FLiniute.empty()) FRest = FLiniute[0];
        FVizibil = vizibil.adjusted(-2, -2, 2, 2);
    }

    // From a to the pixel before b.
    void Linie(QPoint a, QPoint b) {
        int dx = b.x() - a.x(), dy = b.y() - a.y(), pasi = std::max(std::abs(dx), std::abs(dy));
        if (pasi == 0) return;
        if (FLiniute.empty() && (dx == 0 || dy == 0)) {
            FRanduri.append(QRect(QPoint(dx < 0 ? b.x() + 1 : a.x(), dy < 0 ? b.y() + 1 : a.y()),
                                  QSize(std::max(std::abs(dx), 1), std::max(std::abs(dy), 1))));
            return;
        }
        auto [de, la] = ParteVizibila(a, b, FVizibil);
        if (de > la) return Sari(pasi);
        auto mutat = [pasi](qint64 d, qint64 i) { // i steps' share of d, rounded halves up
            qint64 n = 2 * std::abs(d) * i + pasi, v = n / (2 * pasi);
            return int(d < 0 ? -v : v);
        };
        qint64 i = qint64(de * pasi), ultimul = std::min(qint64(la * pasi), qint64(pasi) - 1);
        Sari(double(i));
        for (; i <= ultimul; ++i)
            if (EsteLiniuta()) Pixel(a.x() + mutat(dx, i), a.y() + mutat(dy, i));
        Sari(double(pasi - i));
    }

    // Through points at most a pixel apart, without the steps that would make the curve thick.
    void Curba(const QPolygonF& puncte, bool inchisa) {
        QList<QPoint> p;
        for (const QPointF& q : puncte) {
            QPoint r(RoundSigur(q.x()), RoundSigur(q.y()));
            if (!p.isEmpty() && p.last() == r) continue;
            if (p.size() > 1) {
                QPoint d = r - p[p.size() - 2];
                if (std::abs(d.x()) == 1 && std::abs(d.y()) == 1) p.removeLast();
            }
            p.append(r);
        }
        Poligon(p, inchisa);
    }

    void Poligon(const QList<QPoint>& p, bool inchis) {
        for (qsizetype i = 1; i < p.size(); ++i) Linie(p[i - 1], p[i]);
        if (inchis && p.size() > 1) Linie(p.last(), p.first());
        if (FRanduri.isEmpty() && !p.isEmpty()) Pixel(p[0].x(), p[0].y()); // all corners in one place
    }

    const QList<QRect>& Randuri() const { return FRanduri; }

private:
    // Answers for the next pixel and goes past it.
    bool EsteLiniuta() {
        if (FLiniute.empty()) return true;
        bool este = FLiniuta % 2 == 0;
        Inainte(1);
        return este;
    }
    void Sari(double pixeli) {
        if (!FLiniute.empty() && pixeli > 0) Inainte(std::fmod(pixeli, FPerioada));
    }
    void Inainte(double pixeli) {
        for (FRest -= pixeli; FRest < 0.5; FRest += FLiniute[FLiniuta]) FLiniuta = (FLiniuta + 1) % FLiniute.size();
    }

    void Pixel(int x, int y) {
        if (!FRanduri.isEmpty()) {
            QRect& r = FRanduri.last();
            if (y == r.top() && r.height() == 1) {
                if (x == r.right() + 1) return r.setRight(x);
                if (x == r.left() - 1) return r.setLeft(x);
            }
            if (x == r.left() && r.width() == 1) {
                if (y == r.bottom() + 1) return r.setBottom(y);
                if (y == r.top() - 1) return r.setTop(y);
            }
        }
        FRanduri.append(QRect(x, y, 1, 1));
    }

    std::vector<double> FLiniute;
    double FPerioada = 0, FRest = 0; // FRest: pixels left of the present dash or gap
    size_t FLiniuta = 0;
    QRectF FVizibil;
    QList<QRect> FRanduri;
};

// The polygon's part inside the rectangle; edges along the rectangle keep it closed.
QPolygonF Taiat(QPolygonF puncte, const QRectF& r) {
    struct {
        double a, b, c; // a*x + b*y + c >= 0 inside
    } laturi[] = {{1, 0, -r.left()}, {-1, 0, r.right()}, {0, 1, -r.top()}, {0, -1, r.bottom()}};
    for (auto [a, b, c] : laturi) {
        QPolygonF inauntru;
        for (qsizetype i = 0, j = puncte.size() - 1; i < puncte.size(); j = i++) {
            QPointF p = puncte[j], q = puncte[i];
            double vp = a * p.x() + b * p.y() + c, vq = a * q.x() + b * q.y() + c;
            if ((vp < 0) != (vq < 0)) inauntru.append(p + (q - p) * (vp / (vp - vq)));
            if (vq >= 0) inauntru.append(q);
        }
        puncte = inauntru;
    }
    return puncte;
}

// The parts of one family of hatch lines that lie inside the polygon, by the even-odd rule.
// The lines are those where f = a*x + b*y is a multiple of the distance.
void AdaugaHasura(QList<QLineF>& linii, const QPolygonF& puncte, int a, int b, double distanta) {
    auto f = [&](const QPointF& p) { return a * p.x() + b * p.y(); };
    auto deALungul = [&](const QPointF& p) { return a == 0 || b != 0 ? p.x() : p.y(); };
    std::vector<std::pair<double, double>> taieturi; // the line's f, the place along it
    for (qsizetype i = 0, j = puncte.size() - 1; i < puncte.size(); j = i++) {
        QPointF p = puncte[j], q = puncte[i];
        if (f(p) > f(q)) std::swap(p, q);
        double fp = f(p), fq = f(q);
        for (double k = std::ceil(fp / distanta); k * distanta < fq; ++k)
            taieturi.emplace_back(k * distanta,
                                  deALungul(p) + (k * distanta - fp) / (fq - fp) * (deALungul(q) - deALungul(p)));
    }
    std::sort(taieturi.begin(), taieturi.end());
    auto punct = [&](double v, double t) { return b == 0 ? QPointF(v, t) : QPointF(t, (v - a * t) * b); };
    for (size_t i = 1; i < taieturi.size(); i += 2)
        linii.append(
            {punct(taieturi[i - 1].first, taieturi[i - 1].second), punct(taieturi[i].first, taieturi[i].second)});
}

} // namespace

// One shape with the canvas's pen and brush. Made anew for every shape: it takes the painter as it finds it.
struct TVCLCanvasEml::TDesenator {
    const TVCLCanvasEml& C;
    QPainter& P;
    const bool Masca; // draws white on black, whatever the colours say
    const bool Raster;
    const bool Inversare; // the painter inverts what lies beneath
    const bool Netezit;
    const bool PeGrila; // whole coordinates are the target's pixels
    const bool Pixeli;  // and every shape consists of whole ones

    TDesenator(const TVCLCanvasEml& c, QPainter& p, bool masca = false)
        : C(c), P(p), Masca(masca), Raster(masca || c.FTinta->Raster),
          Inversare(!masca && c.FKSPen.Mode() == pmNot && c.FTinta->Inverseaza),
          Netezit(!masca && !Inversare && c.FLibDrawType == ldtImage32),
          PeGrila(Raster && p.deviceTransform().type() <= QTransform::TxTranslate), Pixeli(PeGrila && !Netezit) {
        if (Inversare) P.setCompositionMode(QPainter::RasterOp_NotDestination);
    }
    ~TDesenator() {
        if (Inversare) P.setCompositionMode(QPainter::CompositionMode_SourceOver);
    }

    // Pen and brush

    bool ArePen() const { return C.FKSPen.Style() != psClear && C.FKSPen.Color() != clNone; }
    bool AreBrush() const { return C.FKSBrush.Style() != bsClear && (AreImagine() || C.FKSBrush.Color() != clNone); }
    bool AreHasura() const { return C.FKSBrush.Style() > bsClear; }
    bool AreImagine() const { return !C.FKSBrush.Imagine().isNull(); }

    QColor Culoare(TColor culoare, int alpha = 255) const {
        if (Masca || C.FKSPen.Mode() == pmWhite) return Qt::white;
        return Inversare ? QColor(Qt::black) : QColorDinTColor(culoare, alpha);
    }
    QColor CuloarePen() const { return Culoare(C.FKSPen.Color()); }
    QBrush Brush() const {
        if (AreImagine() && !Masca && !Inversare && C.FKSPen.Mode() == pmCopy) {
            QBrush b(C.FKSBrush.Imagine());
            b.setTransform(QTransform::fromTranslate(C.FKSBrush.FOrigineImagine.x(), C.FKSBrush.FOrigineImagine.y()));
            return b;
        }
        return Culoare(C.FKSBrush.Color(), C.FLibDrawType == ldtImage32 ? C.FKSBrush.Alpha() : 255);
    }

    double ScaraLiniutelor() const { return C.FCanvasDPI > 96 ? C.FCanvasDPI / 96.0 : 1; }
    std::vector<double> LiniutePen(double liniuta) const {
        auto l = Liniute(C.FKSPen.Style());
        if (!l.empty() && liniuta > 0) return {liniuta, liniuta};
        for (double& v : l) v *= ScaraLiniutelor();
        return l;
    }
    QPen Pen(double liniuta = 0) const {
        int latime = C.FKSPen.Width();
        auto l = LiniutePen(liniuta);
        // Inverted corners must not overlap; and with any other end Qt smooths thin slanted lines half a pixel off.
        bool capatDrept = !l.empty() || (latime == 1 && (Inversare || PeGrila));
        QPen pen(CuloarePen(), latime, Qt::SolidLine,
                 capatDrept    ? Qt::FlatCap
                 : latime == 1 ? Qt::SquareCap
                               : Qt::RoundCap,
                 latime == 1 ? Qt::MiterJoin : Qt::RoundJoin);
        if (!l.empty()) {
            for (double& v : l) v /= latime;
            pen.setDashPattern(QList<double>(l.begin(), l.end()));
        }
        return pen;
    }

    QRectF Vizibil() const {
        if (Raster) return P.combinedTransform().inverted().mapRect(QRectF(P.viewport()));
        return {-CoordonataMaxima, -CoordonataMaxima, 2 * CoordonataMaxima, 2 * CoordonataMaxima};
    }

    // Drawing

    void Netezeste(bool netezit) {
        if (P.testRenderHint(QPainter::Antialiasing) != netezit) P.setRenderHint(QPainter::Antialiasing, netezit);
    }

    // Level and upright lines look the same smoothed, and are much faster as whole pixels.
    bool SeTraseaza(bool dreapta) const { return C.FKSPen.Width() == 1 && (Pixeli || (PeGrila && dreapta)); }

    void Randuri(const TTrasor& trasor, const QColor& culoare) {
        Netezeste(false);
        if (trasor.Randuri().size() == 1) return P.fillRect(trasor.Randuri()[0], culoare);
        P.setPen(Qt::NoPen);
        P.setBrush(culoare);
        P.drawRects(trasor.Randuri());
    }

    void Linie(const QPointF& a, const QPointF& b, double liniuta) {
        if (!ArePen() || a == b) return;
        if (SeTraseaza((a.x() == b.x() || a.y() == b.y()) && Intreg(a) && Intreg(b))) {
            TTrasor trasor(LiniutePen(liniuta), Vizibil());
            trasor.Linie(a.toPoint(), b.toPoint());
            return Randuri(trasor, CuloarePen());
        }
        Netezeste(Netezit);
        LiniePictata(a, b, Pen(liniuta));
    }

    void LiniePictata(const QPointF& a, const QPointF& b, QPen pen) {
        double margine = C.FKSPen.Width() + 2;
        auto [de, la] = ParteVizibila(a, b, Vizibil().adjusted(-margine, -margine, margine, margine));
        if (de > la) return;
        if (pen.style() == Qt::CustomDashLine) pen.setDashOffset(de * QLineF(a, b).length() / pen.widthF());
        QPointF d(DeplasareLinii(), DeplasareLinii());
        P.setPen(pen);
        P.drawLine(a + (b - a) * de + d, a + (b - a) * la + d);
    }

    void Contur(const TContur& c) {
        if (!ArePen()) return;
        if (SeTraseaza(c.EsteDreptunghiular())) {
            TTrasor trasor(LiniutePen(0), Vizibil());
            if (c.Cale.isEmpty())
                trasor.Poligon(QPolygonF(c.Puncte).toPolygon(), c.Inchis);
            else
                trasor.Curba(c.Puncte, c.Inchis);
            return Randuri(trasor, CuloarePen());
        }
        Netezeste(Netezit);
        if (!c.Cale.isEmpty() || !PreaMare(c)) {
            P.setPen(Pen());
            P.setBrush(Qt::NoBrush);
            return Traseaza(c, DeplasareLinii());
        }
        for (qsizetype i = 0, j = c.Puncte.size() - 1; i < c.Puncte.size(); j = i++)
            LiniePictata(c.Puncte[j], c.Puncte[i], Pen());
    }

    // Smoothing takes time for every row of a shape, seen or not: zoomed in that would be seconds.
    bool PreaMare(const TContur& c) const {
        if (!Netezit || !Raster) return false;
        QRectF v = Vizibil();
        return !v.adjusted(-v.width(), -v.height(), v.width(), v.height()).contains(c.Puncte.boundingRect());
    }

    // On pictures whole coordinates mean the middle of pixels; lines of an even width stay crisp on their edge.
    double DeplasareLinii() const { return Raster && C.FKSPen.Width() % 2 == 1 ? 0.5 : 0; }

    // With the painter's pen and brush.
    void Traseaza(const TContur& c, double deplasare) {
        if (c.DinCutie && c.Cale.isEmpty())
            P.drawRect(QRectF(c.Puncte[0], c.Puncte[2]).translated(deplasare, deplasare));
        else if (!c.Cale.isEmpty())
            P.drawPath(c.Cale.translated(deplasare, deplasare));
        else
            P.drawPolygon(c.Puncte.translated(deplasare, deplasare));
    }

    void Umple(const TContur& c) {
        if (!AreBrush()) return;
        if (AreHasura()) return Hasureaza(c);
        // Under an outline, and beside one drawn later, the area reaches to the middle of the outline's pixels.
        bool laPixel = c.EsteDreptunghiular() || (c.DinCutie && !ArePen());
        P.setPen(Qt::NoPen);
        P.setBrush(Brush());
        Netezeste(Netezit && !c.EsteDreptunghiular());
        double deplasare = Raster && !laPixel ? 0.5 : 0;
        if (!PreaMare(c)) return Traseaza(c, deplasare);
        P.drawPolygon(Taiat(c.Puncte, Vizibil().adjusted(-2, -2, 2, 2)).translated(deplasare, deplasare));
    }

    void Hasureaza(const TContur& c) {
        QList<QLineF> linii;
        double distanta = 8 * ScaraLiniutelor();
        QPolygonF puncte = Raster ? Taiat(c.Puncte, Vizibil().adjusted(-2, -2, 2, 2)) : c.Puncte;
        auto adauga = [&](int a, int b) { AdaugaHasura(linii, puncte, a, b, distanta); };
        TBrushStyle stil = C.FKSBrush.Style();
        if (stil == bsHorizontal || stil == bsCross) adauga(0, 1);
        if (stil == bsVertical || stil == bsCross) adauga(1, 0);
        if (stil == bsFDiagonal || stil == bsDiagCross) adauga(1, -1);
        if (stil == bsBDiagonal || stil == bsDiagCross) adauga(1, 1);
        if (linii.isEmpty()) return;
        QColor culoare = Brush().color();
        int grosime = std::max(1, RoundSigur(ScaraLiniutelor() / 2)); // on paper a single pixel is hardly seen
        if (Pixeli && grosime == 1) {
            TTrasor trasor({}, Vizibil());
            for (const QLineF& l : linii) { // from the first pixel inside to the one before the first outside
                auto prim = [](const QPointF& p) { return QPoint(int(std::ceil(p.x())), int(std::ceil(p.y()))); };
                QPoint a = prim(l.p1()), b = prim(l.p2());
                if (l.dx() != 0 && l.dy() != 0) b.setY(a.y() + (l.dy() < 0 ? a.x() - b.x() : b.x() - a.x()));
                trasor.Linie(a, b);
            }
            return Randuri(trasor, culoare);
        }
        if (Raster && grosime % 2 == 1)
            for (QLineF& l : linii) l.translate(0.5, 0.5);
        Netezeste(Netezit);
        P.setPen(QPen(culoare, grosime, Qt::SolidLine, Qt::FlatCap));
        P.drawLines(linii);
    }

    void Forma(const TContur& c) {
        if (Inversare && Raster && ArePen() + AreBrush() + AreHasura() > 1) return PrinMasca(c);
        // Metafiles and pages take area and outline as one shape.
        if (!Raster && ArePen() && AreBrush() && !AreHasura()) {
            Netezeste(Netezit);
            P.setPen(Pen());
            P.setBrush(Brush());
            return Traseaza(c, 0);
        }
        Umple(c);
        Contur(c);
    }

    // Area, hatch and outline overlap; drawn white on black first they invert every pixel once.
    void PrinMasca(const TContur& c) {
        double margine = C.FKSPen.Width() + 1;
        QRect zona =
            (c.Puncte.boundingRect().adjusted(-margine, -margine, margine, margine) & Vizibil()).toAlignedRect();
        if (zona.isEmpty()) return;
        QImage masca(zona.size(), QImage::Format_RGB32);
        masca.fill(Qt::black);
        {
            QPainter p(&masca);
            p.translate(-zona.topLeft());
            TDesenator(C, p, true).Forma(c);
        }
        P.setCompositionMode(QPainter::RasterOp_SourceXorDestination);
        P.drawImage(zona.topLeft(), masca);
    }
};

// Lines

void TVCLCanvasEml::MoveTo(double x, double y) { FPozitie = {x, y}; }

void TVCLCanvasEml::TraseazaPanaLa(const QPointF& punct, double liniuta) {
    QPointF a = std::exchange(FPozitie, punct), b = punct;
    if (!SePoateDesena(a) || !SePoateDesena(b)) return;
    if (EsteDXF()) return FTinta->DXF->Linie(*this, a, b);
    if (!FTinta->Painter) return;
    if (FLibDrawType == ldtGdi) {
        a = {double(RoundSigur(a.x())), double(RoundSigur(a.y()))};
        b = {double(RoundSigur(b.x())), double(RoundSigur(b.y()))};
    }
    TDesenator(*this, *FTinta->Painter).Linie(a, b, liniuta);
}

void TVCLCanvasEml::LineTo(double x, double y) { TraseazaPanaLa({x, y}, 0); }
void TVCLCanvasEml::LinieIngrosata(double x, double y) {
    TraseazaPanaLa({x, y}, FCanvasDPI > 96 ? FCanvasDPI / 96.0 * 5 : 0);
}

void TVCLCanvasEml::Line(double x1, double y1, double x2, double y2) {
    MoveTo(x1, y1);
    LineTo(x2, y2);
}

void TVCLCanvasEml::SetPixel(int x, int y, TColor culoare) {
    if (FTinta->Painter && SePoateDesena(QPointF(x, y)))
        FTinta->Painter->fillRect(x, y, 1, 1, QColorDinTColor(culoare));
}

// Shapes

// The pixels of a box: its right and bottom edge left out. Nothing for a box without area or beyond the limits.
static QRectF Cutie(double x1, double y1, double x2, double y2) {
    if (!SePoateDesena(QPointF(x1, y1)) || !SePoateDesena(QPointF(x2, y2))) return {};
    return QRectF(std::min(x1, x2), std::min(y1, y2), std::abs(x2 - x1), std::abs(y2 - y1));
}

static QPolygonF Colturi(const QRectF& r) { return QList{r.topLeft(), r.topRight(), r.bottomRight(), r.bottomLeft()}; }

// Part of the ellipse in the box. Angles in radians of the circle that it was stretched from, counter-clockwise.
static TContur Arcul(const QRectF& cutie, double start, double parcurs, bool inchis) {
    TContur c;
    c.Inchis = inchis;
    double rx = cutie.width() / 2, ry = cutie.height() / 2, grade = 180 / std::numbers::pi;
    int pasi = std::clamp(int(std::max(rx, ry) * std::abs(parcurs) * 1.2), 8, 20000);
    for (int i = 0; i <= pasi; ++i) {
        double t = start + parcurs * i / pasi;
        c.Puncte.append(cutie.center() + QPointF(rx * std::cos(t), -ry * std::sin(t)));
    }
    c.Cale.arcMoveTo(cutie, start * grade);
    c.Cale.arcTo(cutie, start * grade, parcurs * grade);
    if (inchis) c.Cale.closeSubpath();
    return c;
}

void TVCLCanvasEml::Rectangle(int x1, int y1, int x2, int y2) {
    QRectF cutie = Cutie(x1, y1, x2, y2);
    if (cutie.isEmpty()) return;
    if (EsteDXF()) return FTinta->DXF->Poligon(*this, Colturi(cutie.adjusted(0, 0, -1, -1)));
    if (!FTinta->Painter) return;
    TDesenator d(*this, *FTinta->Painter);
    if (d.ArePen() && (cutie.width() == 1 || cutie.height() == 1)) // nothing but outline
        return d.Linie(cutie.topLeft(), cutie.width() == 1 ? cutie.bottomLeft() : cutie.topRight(), 0);
    TContur c;
    c.DinCutie = true;
    c.Puncte = Colturi(d.ArePen() ? cutie.adjusted(0, 0, -1, -1) : cutie);
    d.Forma(c);
}

void TVCLCanvasEml::FillRect(const QRect& rect) {
    QRectF r = rect, cutie = Cutie(r.left(), r.top(), r.right(), r.bottom());
    if (cutie.isEmpty() || !FTinta->Painter) return;
    TContur c;
    c.DinCutie = true;
    c.Puncte = Colturi(cutie);
    TDesenator(*this, *FTinta->Painter).Umple(c);
}

void TVCLCanvasEml::Ellipse(int x1, int y1, int x2, int y2) {
    QRectF cutie = Cutie(x1, y1, x2, y2);
    if (cutie.isEmpty()) return;
    if (EsteDXF()) return FTinta->DXF->Arc(*this, cutie.adjusted(0, 0, -1, -1), 0, 360, false);
    if (!FTinta->Painter) return;
    TDesenator d(*this, *FTinta->Painter);
    TContur c = Arcul(d.ArePen() ? cutie.adjusted(0, 0, -1, -1) : cutie, 0, 2 * std::numbers::pi, true);
    c.DinCutie = true;
    d.Forma(c);
}

void TVCLCanvasEml::Circle(int x, int y, int raza) {
    if (SePoateDesena(QPointF(x, y)) && SePoateDesena(raza)) Ellipse(x - raza, y - raza, x + raza + 1, y + raza + 1);
}

void TVCLCanvasEml::Polygon(const QList<QPoint>& puncte) { PolygonF({puncte.begin(), puncte.end()}); }

void TVCLCanvasEml::PolygonF(const TArrayOfTPointF& puncte) {
    TContur c;
    bool rotunjeste = FLibDrawType == ldtGdi && !EsteDXF();
    for (const QPointF& p : puncte)
        if (SePoateDesena(p)) c.Puncte.append(rotunjeste ? QPointF(RoundSigur(p.x()), RoundSigur(p.y())) : p);
    if (c.Puncte.isEmpty()) return;
    if (EsteDXF()) return FTinta->DXF->Poligon(*this, c.Puncte);
    if (FTinta->Painter) TDesenator(*this, *FTinta->Painter).Forma(c);
}

void TVCLCanvasEml::ArcSauCoarda(const QRectF& cutie, const QPointF& start, const QPointF& end, bool coarda) {
    if (!(cutie.width() > 0) || !(cutie.height() > 0)) return;
    auto unghi = [&](const QPointF& p) {
        QPointF d = p - cutie.center();
        return std::atan2(-d.y() / cutie.height(), d.x() / cutie.width());
    };
    double a = unghi(start), parcurs = unghi(end) - a;
    if (parcurs < 1e-12) parcurs += 2 * std::numbers::pi;
    if (EsteDXF()) {
        constexpr double Grade = 180 / std::numbers::pi;
        return FTinta->DXF->Arc(*this, cutie, a * Grade, parcurs * Grade, coarda);
    }
    if (!FTinta->Painter) return;
    TDesenator d(*this, *FTinta->Painter);
    TContur c = Arcul(cutie, a, parcurs, coarda);
    coarda ? d.Forma(c) : d.Contur(c);
}

void TVCLCanvasEml::Arc(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4) {
    ArcSauCoarda(Cutie(x1, y1, x2, y2).adjusted(0, 0, -1, -1), QPointF(x3, y3), QPointF(x4, y4), false);
}

void TVCLCanvasEml::Chord(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4) {
    ArcSauCoarda(Cutie(x1, y1, x2, y2).adjusted(0, 0, -1, -1), QPointF(x3, y3), QPointF(x4, y4), true);
}

void TVCLCanvasEml::Arc(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4, const QPointF& centru,
                        double raza) {
    if (FLibDrawType != ldtImage32) return Arc(x1, y1, x2, y2, x3, y3, x4, y4);
    if (!SePoateDesena(centru) || !SePoateDesena(raza)) return;
    ArcSauCoarda({centru.x() - raza, centru.y() - raza, 2 * raza, 2 * raza}, QPointF(x3, y3), QPointF(x4, y4), false);
}
