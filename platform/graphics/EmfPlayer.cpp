// Walks a metafile's records and keeps the state that they set: coordinates, objects, saved states, clip.
#include "platform/graphics/EmfPlayer.h"

#include <QElapsedTimer>
#include <QPaintEngine>
#include <QPainter>

namespace {
// Plays a metafile on a painter, record by record, by changing a drawing state and painting with
// it. Play checks each record's size and hands it to PlayRecord, which sets state, keeps objects
// by handle or draws. Coordinates go from logical units to the metafile's pixels and on to the
// target, through two transforms that UpdateTransform derives again after each change of mapping.
// The painter itself works untransformed, one save level above the caller's state, and Clip and
// Restore go back to that level when a clip has to grow. A damaged record raises EEmfRecord, which
// costs that record alone.
constexpr double Farthest = 1e6; // pixels; points beyond are drawn there
constexpr size_t MostSavedStates = 1000;
constexpr int MostClipPaths = 1000;
constexpr quint32 HighestHandle = 65535;
constexpr qint64 MostPicturePixels = 256 << 20;
// Looked at after each record, so a record that has begun is finished first.
constexpr qint64 LongestPlay = 10'000; // ms; a page of a plant's documents takes some ten

// Red is the lowest byte: 0xFF8000 gives red 0, green 128, blue 255. The top byte is ignored.
QColor Color(quint32 bgr) { return QColor(bgr & 0xFF, bgr >> 8 & 0xFF, bgr >> 16 & 0xFF); }

bool IsFinite(const QTransform& t) {
    return std::isfinite(t.m11()) && std::isfinite(t.m12()) && std::isfinite(t.m21()) && std::isfinite(t.m22()) &&
           std::isfinite(t.dx()) && std::isfinite(t.dy());
}

// True for a closed outline of four lines along the axes, whether its first side is horizontal or
// vertical. The comparison is exact, so a turned rectangle is treated as an ordinary path.
bool IsRect(const QPainterPath& path) {
    if (path.elementCount() != 5) return false;
    for (int i = 1; i < 5; ++i)
        if (!path.elementAt(i).isLineTo()) return false;
    QPointF a = path.elementAt(0), b = path.elementAt(1), c = path.elementAt(2), d = path.elementAt(3);
    return a == path.elementAt(4) && ((a.y() == b.y() && b.x() == c.x() && c.y() == d.y() && d.x() == a.x()) ||
                                      (a.x() == b.x() && b.y() == c.y() && c.x() == d.x() && d.y() == a.y()));
}

// Takes six floats, 24 bytes from the offset. Infinity and NaN are refused here, because they
// would spread into every point mapped later.
QTransform ReadTransform(const EmfRecord& r, quint32 offset) {
    QTransform t(r.F32(offset), r.F32(offset + 4), r.F32(offset + 8), r.F32(offset + 12), r.F32(offset + 16),
                 r.F32(offset + 20));
    if (!IsFinite(t)) throw EEmfRecord(u"a transform that is no number"_s);
    return t;
}
} // namespace

// Transforms are derived at once, so that records which draw before any mapping is set find valid
// ones.
EmfPlayer::EmfPlayer(QPainter& painter, const QTransform& toTarget, QSizeF pixelsPerMm)
    : FPainter(painter), FPixelsToTarget(toTarget), FPixelsPerMm(pixelsPerMm),
      FCombinesPixels(painter.paintEngine()->hasFeature(QPaintEngine::RasterOpModes)), FPixelsLeft(MostPicturePixels) {
    UpdateTransform();
}

// Returns an empty text when all went well, otherwise the first damage and, if there was more, the
// count. A file that stops exactly after a record, without an end record, is not reported.
QString EmfPlayer::Play(const QByteArray& file) {
    QString damage;
    int number = 0, damaged = 0;
    auto report = [&](const QString& what) {
        if (damaged++ == 0) damage = u"record %1: %2"_s.arg(number).arg(what);
    };
    QElapsedTimer clock;
    clock.start();
    // Its save is matched by the restore after the loop, which the breaks reach too.
    StartPainter();
    for (qsizetype at = 0; at < file.size();) {
        ++number;
        if (file.size() - at < 8) {
            report(u"the file ends inside it"_s);
            break;
        }
        auto type = qFromLittleEndian<quint32>(file.constData() + at);
        auto size = qFromLittleEndian<quint32>(file.constData() + at + 4);
        // A size of at least 8 makes the loop advance, and one within the file keeps the slice in
        // range. A wrong size ends the picture because the start of the next record depends on it.
        if (size < 8 || size % 4 != 0 || size > quint64(file.size() - at)) {
            report(u"its size of %1 bytes cannot be; the picture ends there"_s.arg(size));
            break;
        }
        if (type == emrEof) break;
        // The size is known to be good by now, so after an exception the walk can go on with the
        // next record.
        try {
            PlayRecord(EmfRecord(type, QByteArrayView(file).sliced(at, size)));
        } catch (const EEmfRecord& e) {
            report(u"left out, %1"_s.arg(e.Message()));
        }
        if (clock.elapsed() > LongestPlay) {
            report(u"drawing takes too long; the picture ends there"_s);
            break;
        }
        at += size;
    }
    FPainter.restore();
    if (damaged > 1) damage += u" (%1 damaged records in all)"_s.arg(damaged);
    return damage;
}

void EmfPlayer::PlayRecord(const EmfRecord& r) {
    switch (r.Type()) {
    case emrWindowExtent:
    case emrViewportExtent: {
        QPointF p = r.Point(8);
        // UpdateTransform divides by the window extent. Thrown before the assignment, so the
        // former extent stays in force.
        if (p.x() == 0 || p.y() == 0) throw EEmfRecord(u"an extent of 0"_s);
        (r.Type() == emrWindowExtent ? FState.WindowExtent : FState.ViewportExtent) = QSizeF(p.x(), p.y());
        return UpdateTransform();
    }
    case emrWindowOrigin: FState.WindowOrigin = r.Point(8); return UpdateTransform();
    case emrViewportOrigin: FState.ViewportOrigin = r.Point(8); return UpdateTransform();
    case emrMapMode: FState.MapMode = r.U32(8); return UpdateTransform();
    case emrSetWorldTransform: FState.World = ReadTransform(r, 8); return UpdateTransform();
    case emrModifyWorldTransform: {
        // Read for all modes, so a bad matrix is refused even with mode 1, which does not use it.
        QTransform t = ReadTransform(r, 8);
        switch (r.U32(32)) {
        case 1: t = QTransform(); break;
        // Qt applies the left factor first. With a record that doubles and a World that adds 10,
        // mode 2 takes 5 to 20 and mode 3 takes it to 30.
        case 2: t = t * FState.World; break;
        case 3: t = FState.World * t; break;
        case 4: break;
        default: return;
        }
        // Finite factors can still overflow when multiplied. World is assigned only after this
        // test.
        if (!IsFinite(t)) throw EEmfRecord(u"a transform that grows beyond all numbers"_s);
        FState.World = t;
        return UpdateTransform();
    }

    case emrBackgroundMode: FState.OpaqueBackground = r.U32(8) == 2; return;
    case emrFillRule: FState.FillRule = r.U32(8) == 2 ? Qt::WindingFill : Qt::OddEvenFill; return;
    case emrRasterOperation: FState.RasterOperation = r.U32(8); return;
    case emrTextAlign: FState.TextAlign = r.U32(8); return;
    case emrTextColor: FState.TextColor = Color(r.U32(8)); return;
    case emrBackgroundColor: FState.BackColor = Color(r.U32(8)); return;
    case emrArcDirection: FState.ArcsClockwise = r.U32(8) == 2; return;

    case emrSave:
        if (FSaved.size() >= MostSavedStates) throw EEmfRecord(u"too many saved states"_s);
        // A full copy, clip included, which Restore can later compare with the current one.
        FSaved.push_back(FState);
        return;
    case emrRestore: return Restore(r.I32(8));

    case emrSelectObject: return SelectObject(r.U32(8));
    case emrDeleteObject: FObjects.erase(r.U32(8)); return; // what is selected stays selected
    case emrCreatePen:
    case emrCreateExtPen: return CreatePen(r);
    case emrCreateBrush: {
        TBrush b;
        quint32 style = r.U32(12);
        // Other styles become a brush that paints nothing.
        b.Kind = style == 0 ? TBrush::Solid : style == 2 ? TBrush::Hatched : TBrush::None;
        b.Color = Color(r.U32(16));
        b.Hatch = r.U32(20);
        return CreateObject(r, b);
    }
    case emrCreatePictureBrush: {
        TBrush b;
        b.Kind = TBrush::Picture;
        b.Image = ReadDib(r, 16, false);
        return CreateObject(r, b);
    }
    case emrCreateFont: {
        TFont f;
        f.Height = r.I32(12);
        f.Width = std::abs(double(r.I32(16)));
        // Written in tenths: 900 becomes 90.
        f.Turn = r.I32(20) / 10.;
        // A weight of 400 is normal and 700 bold; the line is drawn between them.
        f.Bold = r.I32(28) > 550;
        f.Italic = r.U8(32) != 0;
        f.Underline = r.U8(33) != 0;
        f.StrikeOut = r.U8(34) != 0;
        f.Face.clear();
        // The name has room for 32 UTF-16 units and ends at a zero if one comes earlier.
        for (quint32 i = 0; i < 32; ++i) {
            auto c = char16_t(r.I16(40 + 2 * i));
            if (c == 0) break;
            f.Face += QChar(c);
        }
        return CreateObject(r, f);
    }

    case emrMoveTo:
        FState.Position = r.Point(8);
        // Path points are stored in target coordinates, so a later change of mapping does not move
        // them.
        if (FPathOpen) FPath.moveTo(ToTarget(FState.Position));
        return;
    case emrBeginPath:
        FPath = QPainterPath();
        FPathOpen = true;
        return;
    // The path is kept; a later fill, stroke or clip record takes it.
    case emrEndPath: FPathOpen = false; return;
    case emrCloseFigure: FPath.closeSubpath(); return;
    case emrAbortPath:
        FPath = QPainterPath();
        FPathOpen = false;
        return;
    case emrFillPath:
    case emrStrokeAndFillPath:
    case emrStrokePath:
    case emrSelectClipPath: {
        FPathOpen = false;
        // Taking the path leaves FPath empty, so each path is used once. The fill rule is the one
        // in force now, not the one at its beginning.
        QPainterPath path = std::exchange(FPath, {});
        path.setFillRule(FState.FillRule);
        if (r.Type() == emrSelectClipPath) return Clip(path, r.U32(8));
        return Paint(path, r.Type() != emrStrokePath, r.Type() != emrFillPath);
    }

    case emrExcludeClipRect: return Clip(LogicalRect(r.Rect(8)), 4);
    case emrIntersectClipRect: return Clip(LogicalRect(r.Rect(8)), 1);
    case emrSelectClipRegion: {
        QPainterPath region; // in the metafile's pixels, its rectangles side by side
        if (r.U32(8) == 0) return Clip(region, 0);
        quint32 count = r.U32(24);
        // Multiplied in 64 bits: a count of 268435456 times 16 would wrap to 0 in 32.
        r.Bytes(48, quint64(count) * 16);
        // Regions are in the metafile's pixels already, so world and page mapping are skipped.
        // Mapped as polygons, since the target may be turned.
        for (quint32 i = 0; i < count; ++i) region.addPolygon(FPixelsToTarget.map(QPolygonF(r.Rect(48 + i * 16))));
        return Clip(region, r.U32(12));
    }

    case emrSetPixel: {
        // A pixel of the metafile, not of the target: when the picture is shown at twice its size,
        // it covers 2 × 2 target pixels.
        QPointF p = FToPixels.map(r.Point(8));
        QPainterPath pixel;
        pixel.addPolygon(FPixelsToTarget.map(QPolygonF(QRectF(p, QSizeF(1, 1)))));
        FPainter.fillPath(pixel, Color(r.U32(16)));
        return;
    }
    case emrLineTo: {
        QPainterPath single;
        QPainterPath& path = LinesFromPosition(single);
        QPointF end = r.Point(8);
        path.lineTo(ToTarget(end));
        return FinishLines(path, single, end);
    }
    case emrEllipse:
    case emrRectangle:
    case emrRoundRect: return BoxShape(r);
    case emrArc:
    case emrChord:
    case emrPie:
    case emrArcTo: return Arc(r);

    case emrTextA:
    case emrTextW: return Text(r);
    case emrSmallText: return SmallText(r);

    case emrBitBlt:
    case emrStretchBlt:
    case emrSetDIBitsToDevice:
    case emrStretchDIBits:
    case emrAlphaBlend: return Picture(r);

    default:
        // Goes by ranges of type numbers, so these records need no cases of their own; the second
        // range holds the 16-bit forms.
        if ((r.Type() >= emrPolyBezier && r.Type() <= emrPolyPolygon) ||
            (r.Type() >= emrPolyBezier16 && r.Type() <= emrPolyPolygon16))
            Polygons(r);
        // The rest (palettes, comments, colour management …) draws nothing that a document needs.
    }
}

// Has to run after any change to the map mode, origins, extents or World, and after a restored
// state, since drawing uses the results stored here. Modes outside 2 to 8 map one unit to one
// pixel.
void EmfPlayer::UpdateTransform() {
    static constexpr double UnitMm[] = {0,     0,      0.1,        0.01,
                                        0.254, 0.0254, 25.4 / 1440}; // by map mode; these have Y upwards
    const TState& s = FState;
    double x = 1, y = 1;
    if (s.MapMode >= 2 && s.MapMode <= 6) {
        // In mode 2 a unit is 0.1 mm, so at 3.78 pixels per mm 100 units are 37.8 pixels.
        x = UnitMm[s.MapMode] * FPixelsPerMm.width();
        y = -UnitMm[s.MapMode] * FPixelsPerMm.height();
    } else if (s.MapMode == 7 || s.MapMode == 8) {
        x = s.ViewportExtent.width() / s.WindowExtent.width();
        y = s.ViewportExtent.height() / s.WindowExtent.height();
        if (s.MapMode == 7) { // equal units on both axes
            // The smaller scale serves both axes and each keeps its sign: 0.5 and -0.25 become
            // 0.25 and -0.25, so a flipped axis stays flipped.
            double unit = std::min(std::abs(x), std::abs(y));
            x = std::copysign(unit, x);
            y = std::copysign(unit, y);
        }
    }
    // Puts the window origin on the viewport origin. With scale 0.5, window origin 100 and
    // viewport origin 10, x 300 becomes 150 + 10 - 50 = 110.
    QTransform page(x, 0, 0, y, s.ViewportOrigin.x() - s.WindowOrigin.x() * x,
                    s.ViewportOrigin.y() - s.WindowOrigin.y() * y);
    FToPixels = s.World * page;
    FToTarget = FToPixels * FPixelsToTarget;
}

// Each axis is limited by itself: (2000000, 500) becomes (1000000, 500).
QPointF EmfPlayer::ToTarget(QPointF logical) const {
    QPointF p = FToTarget.map(logical);
    return {std::clamp(p.x(), -Farthest, Farthest), std::clamp(p.y(), -Farthest, Farthest)};
}

void EmfPlayer::CreatePen(const EmfRecord& r) {
    // Indexed by the style bits of the record; the last entry takes its dash lengths from the
    // record. Styles beyond the table are drawn solid.
    static constexpr Qt::PenStyle Styles[] = {Qt::SolidLine,      Qt::DashLine, Qt::DotLine,   Qt::DashDotLine,
                                              Qt::DashDotDotLine, Qt::NoPen,    Qt::SolidLine, Qt::CustomDashLine};
    TPen p;
    // The two pen records place their fields differently: style, width and colour are at 12, 16
    // and 24 in the plain one, at 28, 32 and 40 in the extended one.
    quint32 style = r.U32(r.Type() == emrCreatePen ? 12 : 28);
    p.Style = (style & emfPenStyleMask) < std::size(Styles) ? Styles[style & emfPenStyleMask] : Qt::SolidLine;
    if (r.Type() == emrCreatePen) {
        p.Width = std::abs(double(r.I32(16)));
        p.Color = Color(r.U32(24));
        if (p.Width > 0) p.Cap = Qt::RoundCap, p.Join = Qt::RoundJoin;
    } else {
        p.Geometric = style & emfPenGeometric;
        if (p.Geometric) {
            quint32 cap = style & emfPenCapMask, join = style & emfPenJoinMask;
            p.Width = r.U32(32);
            p.Cap = cap == emfPenCapSquare ? Qt::SquareCap : cap == emfPenCapFlat ? Qt::FlatCap : Qt::RoundCap;
            p.Join = join == emfPenJoinBevel ? Qt::BevelJoin : join == emfPenJoinMitre ? Qt::MiterJoin : Qt::RoundJoin;
        }
        // A pen whose brush paints nothing draws no line. This comes before the dash test, so the
        // lengths of such a pen are not read.
        if (r.U32(36) == 1) p.Style = Qt::NoPen;
        p.Color = Color(r.U32(40));
        if (p.Style == Qt::CustomDashLine) {
            quint32 count = r.U32(48);
            r.Bytes(52, quint64(count) * 4);
            double total = 0;
            // At most 16 lengths are used, whatever the count says.
            for (quint32 i = 0; i < std::min(count, 16u); ++i) p.Dashes += r.U32(52 + 4 * i), total += p.Dashes.last();
            // Qt wants dashes and gaps in pairs. Lengths 5, 2, 1 become 5, 2, 1, 5, 2, 1, where
            // the second 5 is a gap.
            if (p.Dashes.size() % 2)
                p.Dashes += QList<double>(p.Dashes); // the pattern goes on with its colours exchanged
            // Holds for an empty list as well as for one of zeros.
            if (total == 0) p.Style = Qt::SolidLine;
        }
    }
    CreateObject(r, p);
}

void EmfPlayer::CreateObject(const EmfRecord& r, TObject object) {
    quint32 handle = r.U32(8);
    // The upper limit also bounds how many objects a file can make the player hold. A handle
    // already in use gets the new object.
    if (handle == 0 || handle > HighestHandle) throw EEmfRecord(u"a handle of %1"_s.arg(handle));
    FObjects.insert_or_assign(handle, std::move(object));
}

void EmfPlayer::SelectObject(quint32 handle) {
    // Selecting copies the object into the state, so deleting or replacing the handle later does
    // not affect it. The variant's type decides which of the three is set.
    auto select = [this](const TObject& o) {
        if (auto pen = std::get_if<TPen>(&o)) FState.Pen = *pen;
        if (auto brush = std::get_if<TBrush>(&o)) FState.Brush = *brush;
        if (auto font = std::get_if<TFont>(&o)) FState.Font = *font;
    };
    if (handle < EmfStockObject) {
        auto found = FObjects.find(handle);
        if (found == FObjects.end()) throw EEmfRecord(u"no object has the handle %1"_s.arg(handle));
        return select(found->second);
    }
    static constexpr int Greys[] = {255, 192, 128, 64, 0};
    // Handles from EmfStockObject on name built-in objects, which need no create record. Numbers
    // not handled below leave the selection as it is.
    quint32 stock = handle - EmfStockObject;
    if (stock <= emfStockNoBrush) {
        TBrush b;
        if (stock == emfStockNoBrush)
            b.Kind = TBrush::None;
        else
            b.Color = QColor(Greys[stock], Greys[stock], Greys[stock]);
        select(b);
    } else if (stock <= emfStockNoPen) {
        TPen p;
        if (stock == emfStockNoPen)
            p.Style = Qt::NoPen;
        else
            p.Color = stock == emfStockBlackPen ? Qt::black : Qt::white;
        select(p);
    } else if (stock >= 10 && stock <= 17)
        select(TFont());
}

void EmfPlayer::Restore(qint32 state) {
    // Negative numbers count back from the newest state, positive ones from the oldest, starting
    // at 1. With three saved, -1 is index 2 and 1 is index 0; a state of 0 gives -1 and is
    // refused.
    qint64 index = state < 0 ? qint64(FSaved.size()) + state : qint64(state) - 1;
    if (index < 0 || index >= qint64(FSaved.size())) throw EEmfRecord(u"no saved state %1"_s.arg(state));
    TClip former = FState.Clip;
    FState = std::move(FSaved[size_t(index)]);
    // Drops the restored state and all saved after it.
    FSaved.resize(size_t(index));
    UpdateTransform();
    // Intersecting can only narrow a painter's clip. To get a wider one back, the painter returns
    // to the caller's clip and the saved clip is applied afresh; an equal clip is spared this.
    if (!(FState.Clip == former)) {
        FPainter.restore();
        StartPainter();
        ApplyClip();
    }
}

// Each call needs one restore before the next, or save levels pile up and the caller's state does
// not come back. The transform is reset because shapes arrive in target coordinates; the caller's
// clip stays in force.
void EmfPlayer::StartPainter() {
    FPainter.save();
    FPainter.resetTransform();
    FPainter.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

void EmfPlayer::ApplyClip() {
    // Intersected, so the picture cannot draw outside the clip that the caller had set.
    if (FState.Clip.Rect) FPainter.setClipRect(*FState.Clip.Rect, Qt::IntersectClip);
    for (const QPainterPath& p : std::as_const(FState.Clip.Paths)) FPainter.setClipPath(p, Qt::IntersectClip);
}

// Mode 0: no clip any more; 1: only what lies in the path too; 4: only what lies outside of it; 5: the path alone.
void EmfPlayer::Clip(const QPainterPath& given, quint32 mode) {
    // Both calls come before any change, so an exception from them leaves the former clip
    // standing.
    const QPainterPath path = CutFar(given);
    RequireFillable(path);
    TClip& clip = FState.Clip;
    if (mode == 0 || mode == 5) {
        clip = {};
        // Removes the metafile's clips from the painter and keeps the caller's. Mode 5 then goes
        // on and adds the path to the empty clip.
        FPainter.restore();
        StartPainter();
        if (mode == 0) return;
    } else if (mode != 1 && mode != 4) {
        throw EEmfRecord(u"a way to join clips (%1) that is not known"_s.arg(mode));
    }
    if (mode != 4 && IsRect(path)) { // the common case, which must not grow a list
        // Rectangles merge into one: 0 to 100 and then 50 to 200 leave 50 to 100.
        clip.Rect = clip.Rect ? clip.Rect->intersected(path.boundingRect()) : path.boundingRect();
        FPainter.setClipRect(*clip.Rect, Qt::IntersectClip);
        return;
    }
    // ApplyClip goes through this whole list again, so its length is limited.
    if (clip.Paths.size() >= MostClipPaths) throw EEmfRecord(u"too many clips"_s);
    QPainterPath area = path;
    if (mode == 4) { // everything but the path
        QPainterPath all;
        all.addRect(QRectF(QPointF(-Farthest, -Farthest), QPointF(Farthest, Farthest)));
        area.addPath(CutFar(all));
        // A point in the path lies inside two outlines, an even number, and is left out; one
        // elsewhere lies inside the large rectangle alone and stays.
        area.setFillRule(Qt::OddEvenFill);
    }
    // Recorded as well as set on the painter, so that Restore can build the same clip again.
    clip.Paths += area;
    FPainter.setClipPath(area, Qt::IntersectClip);
}
