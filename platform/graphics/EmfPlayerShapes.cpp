// What a metafile draws with pen and brush: lines, curves, polygons, boxes, arcs.
#include "platform/graphics/EmfPlayer.h"

#include <QPaintEngine>
#include <QPainter>
#include <QtMath>

namespace {
// On and off of the dashed styles: in pixels for thin lines, in widths of the line for others.
QList<double> Dashes(Qt::PenStyle style, bool thin) {
    switch (style) {
    case Qt::DashLine: return thin ? QList<double>{18, 6} : QList<double>{3, 1};
    case Qt::DotLine: return thin ? QList<double>{3, 3} : QList<double>{1, 1};
    case Qt::DashDotLine: return thin ? QList<double>{9, 6, 3, 6} : QList<double>{3, 1, 1, 1};
    default: return thin ? QList<double>{9, 3, 3, 3, 3, 3} : QList<double>{3, 1, 1, 1, 1, 1};
    }
}

// Thin upright and level lines drawn on pixels, not between them: antialiasing would spread them over two grey ones.
QPainterPath OnPixels(const QPainterPath& path, bool endsToo) {
    QPainterPath moved = path;
    auto middle = [](double v) { return std::floor(v + 1e-6) + 0.5; };
    for (int i = 1; i < path.elementCount(); ++i) {
        const QPainterPath::Element a = path.elementAt(i - 1), b = path.elementAt(i);
        const bool upright = a.x == b.x, level = a.y == b.y;
        if (!b.isLineTo() || (!upright && !level)) continue;
        for (int j : {i - 1, i}) {
            QPointF p = moved.elementAt(j);
            if (upright || endsToo) p.setX(middle(path.elementAt(j).x));
            if (level || endsToo) p.setY(middle(path.elementAt(j).y));
            moved.setElementPositionAt(j, p.x(), p.y());
        }
    }
    return moved;
}

double Scale(const QTransform& t) { return std::sqrt(std::abs(t.determinant())); }
} // namespace

void EmfPlayer::Draw(const QPainterPath& path, bool fill, bool stroke) {
    if (FPathOpen)
        FPath.addPath(path);
    else
        Paint(path, fill, stroke);
}

// Drawing on pixels, the painter cuts off what lies beyond 16-bit coordinates, comparing every edge with every other; here
// each edge is looked at once. The edges that run along the cut lie outside of any picture.
QPainterPath EmfPlayer::CutFar(const QPainterPath& path) const {
    constexpr double Far = 31'000;
    if (FPainter.paintEngine()->type() != QPaintEngine::Raster ||
        QRectF(-Far, -Far, 2 * Far, 2 * Far).contains(path.controlPointRect()))
        return path;
    QPainterPath near;
    near.setFillRule(path.fillRule());
    for (QPolygonF line : path.toSubpathPolygons()) {
        const bool closed = line.isClosed();
        for (QPointF side : {QPointF(1, 0), QPointF(-1, 0), QPointF(0, 1), QPointF(0, -1)}) {
            QPolygonF kept;
            double before = 0;
            for (qsizetype i = 0; i < line.size(); ++i) {
                const double inside = Far - QPointF::dotProduct(line[i], side); // its distance from the cut
                if (i > 0 && (before < 0) != (inside < 0))
                    kept += line[i - 1] + (line[i] - line[i - 1]) * (before / (before - inside));
                if (inside >= 0) kept += line[i];
                before = inside;
            }
            if (closed && !kept.isEmpty() && !kept.isClosed()) kept += kept.first();
            line = std::move(kept);
        }
        near.addPolygon(line);
    }
    return near;
}

// Drawing on pixels, the painter keeps the edges that cross a row in a sorted list: filling takes steps in proportion to
// the path's length in pixels times the length of that list. A hundred thousand wild points would take minutes.
// A wide line is filled too, between its sides and around its corners.
void EmfPlayer::RequireFillable(const QPainterPath& path, double lineWidth) const {
    constexpr int Harmless = 16;      // points
    constexpr double MostSteps = 1e9; // some seconds
    constexpr double Widest = 1500;   // with corners, wider lines leave the 16-bit coordinates
    if (path.elementCount() <= Harmless || FPainter.paintEngine()->type() != QPaintEngine::Raster) return;
    if (lineWidth > Widest) throw EEmfRecord(u"a line of many points that is too wide"_s);
    const QRectF area = path.controlPointRect().adjusted(-lineWidth, -lineWidth, lineWidth, lineWidth) &
                        QRectF(0, 0, FPainter.device()->width(), FPainter.device()->height());
    auto within = [&area](const QPainterPath::Element& e) {
        return QPointF(std::clamp(e.x, area.left(), area.right()), std::clamp(e.y, area.top(), area.bottom()));
    };
    double length = 0;
    for (int i = 1; i < path.elementCount(); ++i)
        length += (within(path.elementAt(i)) - within(path.elementAt(i - 1))).manhattanLength() + lineWidth;
    if (lineWidth > 0) length *= 2;
    if (length * std::min(length / std::max(1., area.height()), area.width()) / 2 > MostSteps)
        throw EEmfRecord(u"a shape that covers its area too often"_s);
}

void EmfPlayer::Paint(const QPainterPath& given, bool fill, bool stroke) {
    const QPainterPath path = CutFar(given);
    quint32 operation = FState.RasterOperation;
    if (operation == ropNothing || path.isEmpty()) return;
    bool combines =
        FCombinesPixels && (operation == ropNot || operation == ropXor || operation == ropAnd || operation == ropOr);
    QPen pen = stroke ? LinePen() : QPen(Qt::NoPen);
    const bool wide = pen.style() != Qt::NoPen && pen.widthF() > 1;
    if (wide || fill) RequireFillable(path, wide ? pen.widthF() : 0);
    FPainter.save();
    if (combines) {
        FPainter.setRenderHint(QPainter::Antialiasing, false); // an edge pixel takes part whole or not at all
        FPainter.setCompositionMode(operation == ropNot   ? QPainter::RasterOp_NotDestination
                                    : operation == ropXor ? QPainter::RasterOp_SourceXorDestination
                                    : operation == ropAnd ? QPainter::RasterOp_SourceAndDestination
                                                          : QPainter::RasterOp_SourceOrDestination);
    }
    QBrush brush;
    if (fill && FState.Brush.Kind == TBrush::Solid) brush = FState.Brush.Color;
    if (fill && FState.Brush.Kind == TBrush::Picture) {
        brush = QBrush(FState.Brush.Image);
        brush.setTransform(FPixelsToTarget);
    }
    if (operation == ropBlack || operation == ropWhite) {
        QColor c = operation == ropBlack ? Qt::black : Qt::white;
        pen.setColor(c);
        if (fill && FState.Brush.Kind != TBrush::None) brush = c;
    } else if (fill && FState.Brush.Kind == TBrush::Hatched) {
        Hatch(path);
    }
    const bool thin = pen.style() != Qt::NoPen && pen.widthF() < 1.5 && FPainter.testRenderHint(QPainter::Antialiasing);
    if (thin) {
        if (brush.style() != Qt::NoBrush) FPainter.fillPath(path, brush);
        FPainter.strokePath(OnPixels(path, pen.capStyle() == Qt::SquareCap), pen);
    } else if (pen.style() != Qt::NoPen || brush.style() != Qt::NoBrush) {
        FPainter.setPen(pen);
        FPainter.setBrush(brush);
        FPainter.drawPath(path);
    }
    FPainter.restore();
}

// Lines 8 pixels of the metafile apart; a brush pattern of the painter would not grow with the picture.
void EmfPlayer::Hatch(const QPainterPath& path) {
    if (FState.OpaqueBackground) FPainter.fillPath(path, FState.BackColor);
    FPainter.save();
    FPainter.setClipPath(path, Qt::IntersectClip);
    QRectF area = path.boundingRect() & QRectF(0, 0, FPainter.device()->width(), FPainter.device()->height());
    double pixel = std::max(1., Scale(FPixelsToTarget)), step = 8 * pixel;
    FPainter.setPen(QPen(FState.Brush.Color, pixel, Qt::SolidLine, Qt::FlatCap));
    quint32 hatch = FState.Brush.Hatch; // 0 ─, 1 │, 2 ╲, 3 ╱, 4 ┼, 5 ╳
    if (hatch == 0 || hatch == 4)
        for (double y = std::ceil(area.top() / step) * step; y < area.bottom(); y += step)
            FPainter.drawLine(QPointF(area.left(), y), QPointF(area.right(), y));
    if (hatch == 1 || hatch == 4)
        for (double x = std::ceil(area.left() / step) * step; x < area.right(); x += step)
            FPainter.drawLine(QPointF(x, area.top()), QPointF(x, area.bottom()));
    if (hatch == 2 || hatch == 5) // x − y is a multiple of the step
        for (double d = std::ceil((area.left() - area.bottom()) / step) * step; d < area.right() - area.top();
             d += step)
            FPainter.drawLine(QPointF(area.top() + d, area.top()), QPointF(area.bottom() + d, area.bottom()));
    if (hatch == 3 || hatch == 5) // x + y is
        for (double d = std::ceil((area.left() + area.top()) / step) * step; d < area.right() + area.bottom();
             d += step)
            FPainter.drawLine(QPointF(d - area.top(), area.top()), QPointF(d - area.bottom(), area.bottom()));
    FPainter.restore();
}

QPen EmfPlayer::LinePen() const {
    const TPen& p = FState.Pen;
    if (p.Style == Qt::NoPen) return Qt::NoPen;
    double pixel = Scale(FPixelsToTarget), unit = Scale(FToTarget);
    double width = std::clamp(p.Width > 0 ? p.Width * unit : pixel, 1., 1e5);
    QPen pen(p.Color, width, Qt::SolidLine, p.Cap, p.Join);
    if (p.Style == Qt::CustomDashLine) {
        QList<double> dashes;
        for (double d : p.Dashes) dashes += std::max(d * (p.Geometric ? unit : pixel) / width, 0.01);
        pen.setDashPattern(dashes); // the painter counts in widths of the line
    } else if (p.Style != Qt::SolidLine) {
        bool thin = width < 1.5 * pixel;
        QList<double> dashes = Dashes(p.Style, thin);
        if (thin)
            for (double& d : dashes) d *= pixel / width;
        pen.setDashPattern(dashes);
        pen.setCapStyle(Qt::FlatCap);
    }
    return pen;
}

// Where lines from the current position on are added: the open path, or `single`, which FinishLines draws.
QPainterPath& EmfPlayer::LinesFromPosition(QPainterPath& single) {
    QPainterPath& path = FPathOpen ? FPath : single;
    if (path.elementCount() == 0) path.moveTo(ToTarget(FState.Position));
    return path;
}

void EmfPlayer::FinishLines(const QPainterPath& path, const QPainterPath& single, QPointF end) {
    FState.Position = end;
    if (&path == &single) Paint(single, false, true);
}

void EmfPlayer::Polygons(const EmfRecord& r) {
    const bool small = r.Type() >= emrPolyBezier16;
    const quint32 type = small ? r.Type() - emrPolyBezier16 + emrPolyBezier : r.Type(), pointSize = small ? 4 : 8;
    auto logical = [&](quint32 at) { return small ? r.Point16(at) : r.Point(at); };

    if (type == emrPolyPolyline || type == emrPolyPolygon) {
        quint32 parts = r.U32(24), total = r.U32(28), at = 32;
        r.Bytes(at, quint64(parts) * 4);
        quint32 point = at + parts * 4;
        r.Bytes(point, quint64(total) * pointSize);
        QPainterPath path;
        path.setFillRule(FState.FillRule);
        for (quint32 i = 0; i < parts; ++i, at += 4) {
            quint32 count = r.U32(at);
            r.Bytes(point, quint64(count) * pointSize);
            for (quint32 j = 0; j < count; ++j, point += pointSize) {
                QPointF p = ToTarget(logical(point));
                if (j == 0)
                    path.moveTo(p);
                else
                    path.lineTo(p);
            }
            if (type == emrPolyPolygon && count > 0) path.closeSubpath();
        }
        return Draw(path, type == emrPolyPolygon, true);
    }

    const quint32 count = r.U32(24);
    r.Bytes(28, quint64(count) * pointSize);
    if (count == 0) return;
    auto point = [&](quint32 i) { return ToTarget(logical(28 + i * pointSize)); };
    auto add = [&](QPainterPath& path, quint32 first) {
        if (type == emrPolyBezier || type == emrPolyBezierTo)
            for (quint32 i = first; i + 2 < count; i += 3) path.cubicTo(point(i), point(i + 1), point(i + 2));
        else
            for (quint32 i = first; i < count; ++i) path.lineTo(point(i));
    };
    if (type == emrPolyBezierTo || type == emrPolylineTo) {
        QPainterPath single;
        QPainterPath& path = LinesFromPosition(single);
        add(path, 0);
        return FinishLines(path, single, logical(28 + (count - 1) * pointSize));
    }
    QPainterPath path(point(0));
    add(path, 1);
    if (type == emrPolygon) path.closeSubpath();
    path.setFillRule(FState.FillRule);
    Draw(path, type == emrPolygon, true);
}

// Boxes leave out their right and bottom pixel, except under a turned world, where logical edges count as they are.
EmfPlayer::TBox EmfPlayer::Box(const EmfRecord& r) const {
    if (FToPixels.type() <= QTransform::TxScale)
        return {FToPixels.mapRect(r.Rect(8).normalized()).adjusted(0, 0, -1, -1), FToPixels, FPixelsToTarget, false};
    return {r.Rect(8).normalized(), QTransform(), FToTarget, FToPixels.determinant() < 0};
}

void EmfPlayer::BoxShape(const EmfRecord& r) {
    TBox box = Box(r);
    if (box.Rect.width() < 0 || box.Rect.height() < 0) return;
    QPainterPath path;
    if (r.Type() == emrEllipse)
        path.addEllipse(box.Rect);
    else if (r.Type() == emrRectangle)
        path.addRect(box.Rect);
    else {
        QRectF corner = box.FromLogical.mapRect(QRectF(QPointF(0, 0), r.Point(24))).normalized();
        path.addRoundedRect(box.Rect, corner.width() / 2, corner.height() / 2);
    }
    Draw(box.ToTarget.map(path), true, true);
}

void EmfPlayer::Arc(const EmfRecord& r) {
    TBox box = Box(r);
    if (box.Rect.width() <= 0 || box.Rect.height() <= 0) return;
    QPointF centre = box.Rect.center();
    auto angle =
        [&](quint32 at) { // of the ray from the centre, counter-clockwise, as the painter counts it on ellipses
            QPointF p = box.FromLogical.map(r.Point(at)) - centre;
            return qRadiansToDegrees(std::atan2(-p.y() / box.Rect.height(), p.x() / box.Rect.width()));
        };
    double start = angle(24), end = angle(32), sweep = end - start;
    if (FState.ArcsClockwise != box.Mirrored) {
        if (sweep >= 0) sweep -= 360;
    } else if (sweep <= 0) {
        sweep += 360;
    }

    QPainterPath arc;
    arc.arcMoveTo(box.Rect, start);
    if (r.Type() == emrPie) arc = QPainterPath(centre);
    arc.arcTo(box.Rect, start, sweep);
    if (r.Type() == emrChord || r.Type() == emrPie) arc.closeSubpath();
    if (r.Type() != emrArcTo) return Draw(box.ToTarget.map(arc), r.Type() != emrArc, true);

    QPainterPath single;
    QPainterPath& path = LinesFromPosition(single);
    path.connectPath(box.ToTarget.map(arc));
    FinishLines(path, single, box.FromLogical.inverted().map(arc.currentPosition()));
}

QPainterPath EmfPlayer::LogicalRect(const QRectF& rect) const {
    QPainterPath path;
    path.addPolygon(FToTarget.map(QPolygonF(rect)));
    return path;
}
