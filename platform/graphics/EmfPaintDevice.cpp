// Records what a painter draws as the records of a metafile. Everything becomes a path in twentieths of a pixel, texts
// stay texts; what a metafile has no words for (gradients, translucent colours) the painter hands over as pictures.
#include "platform/graphics/EmfPaintDevice.h"

#include "platform/base/Set.h"
#include "platform/graphics/EmfRecords.h"

#include <QImage>
#include <QPaintEngine>
#include <QPainter>
#include <QPainterPath>
#include <QPen>
#include <QTextLayout>
#include <QtMath>

namespace {
// Turns the calls of a painter into metafile records, gathered in FRecords. updateState only
// remembers what the painter wants; the drawing calls then run Prepare, select the objects they
// need and write their shape. Set and Select compare with FValues and FSelected and write only
// differences, so both must agree with the file and are cleared when Prepare restores the saved
// state. File puts the header in front, since it needs the final size and count, and the end
// record behind. EmfPaintDevice owns the engine and hands out the bytes while no painter is
// active.
constexpr int Units = 20; // per pixel
// Must equal the bytes that File writes ahead of FRecords, since the file's total size is reckoned
// with it.
constexpr quint32 HeaderSize = 108;
// The pen is 1, the brush 2 and the font 3; with entry 0 that makes a HandleCount of 4, which the
// header states.
enum Handle : quint32 { hPen = 1, hBrush, hFont, HandleCount }; // 0 is the file's own

// Grows a record field by field, little-endian; its size is filled in at the end.
class RecordWriter {
public:
    // The zero keeps the place of the size, which Done writes at byte 4.
    explicit RecordWriter(quint32 type) { U32(type).U32(0); }
    // The type of the argument decides how many bytes are written, hence the casts at the calls:
    // quint16(1) takes two bytes, a plain 1 would take four.
    template <class T>
    RecordWriter& Put(T value) {
        value = qToLittleEndian(value);
        FBytes.append(reinterpret_cast<const char*>(&value), sizeof value);
        return *this;
    }
    RecordWriter& U32(quint32 v) { return Put(v); }
    RecordWriter& I32(qint32 v) { return Put(v); }
    RecordWriter& F32(float v) { return Put(v); }
    RecordWriter& Zeros(int bytes) { return FBytes.append(bytes, 0), *this; }
    RecordWriter& Bytes(const QByteArray& b) { return FBytes.append(b), *this; }
    quint32 Size() const { return quint32(FBytes.size()); }
    QByteArray Done() {
        // Records are a multiple of 4 bytes long: at 10 bytes, -10 & 3 is 2, which makes 12.
        FBytes.append(-FBytes.size() & 3, 0);
        qToLittleEndian(quint32(FBytes.size()), FBytes.data() + 4);
        return FBytes;
    }

private:
    QByteArray FBytes;
};

// Red goes into the lowest byte: red 255, green 128, blue 0 gives 0x0080FF. Alpha is dropped.
quint32 Bgr(const QColor& c) { return quint32(c.red() | c.green() << 8 | c.blue() << 16); }
// The limits lie within qint32, as converting a double beyond its range is undefined. 1.5 pixels
// become 30.
qint32 ToUnits(double pixels) { return qint32(std::clamp(std::round(pixels * Units), -1e9, 1e9)); }
// The root of the factor by which areas grow: 2 across and 8 down give 4. Turning does not change
// it. Pens and fonts, which have one size only, use it.
double Scale(const QTransform& t) { return std::sqrt(std::abs(t.determinant())); }
} // namespace

// Lives as long as its device and can serve one painter after another; their records add up, as
// begin resets the clip but not FRecords.
class EmfPaintEngine : public QPaintEngine {
public:
    EmfPaintEngine(int width, int height, int dpi);
    QByteArray File() const;

    bool begin(QPaintDevice*) override;
    bool end() override { return true; }
    Type type() const override { return User; }
    void updateState(const QPaintEngineState& state) override;
    void drawPath(const QPainterPath& path) override { Draw(path, true); }
    void drawPolygon(const QPointF* points, int count, PolygonDrawMode mode) override;
    using QPaintEngine::drawPolygon; // whole points come here as real ones
    void drawPixmap(const QRectF& target, const QPixmap& pixmap, const QRectF& source) override {
        drawImage(target, pixmap.toImage(), source);
    }
    void drawImage(const QRectF& target, const QImage& image, const QRectF& source,
                   Qt::ImageConversionFlags = Qt::AutoColor) override;
    void drawTextItem(const QPointF& at, const QTextItem& item) override;

private:
    void Write(const QByteArray& record) { FRecords += record, ++FCount; }
    void Write(quint32 type) { Write(RecordWriter(type).Done()); }
    void Write(quint32 type, quint32 value) { Write(RecordWriter(type).U32(value).Done()); }
    void Set(quint32 type, quint32 value); // writes only what changes
    void Select(Handle handle, quint32 stock, const QByteArray& create);
    RecordWriter WithBounds(quint32 type) const; // these records begin with the picture's whole rectangle
    void WritePath(const QPainterPath& pixels);

    void Prepare(); // clip and composition mode, before anything is drawn
    void SelectPen();
    void SelectBrush();
    void Draw(const QPainterPath& path, bool fill);

    const int FWidth, FHeight, FDpi;
    QByteArray FRecords;
    quint32 FCount = 0;

    // What the painter wants.
    QTransform FTransform;
    QPen FPen;
    QBrush FBrush;
    QPainter::CompositionMode FMode = QPainter::CompositionMode_SourceOver;
    QList<QPainterPath> FClips; // in pixels; drawn is what lies in all of them
    bool FClipOn = true;

    // What the file says at its present end, by type of record and by handle.
    std::map<quint32, quint32> FValues;
    std::map<Handle, QByteArray> FSelected;
    // Kept when the state is restored, unlike the two maps above: restoring selects the former
    // objects again but does not delete those made since.
    TSet<Handle> FCreated;
    // False when the saved state must be restored and the clip written again before the next
    // shape.
    bool FClipWritten = true;
};

// With PrimitiveTransform and PixmapTransform among the features, Qt passes coordinates as the
// program gave them, so the drawing methods apply FTransform themselves.
EmfPaintEngine::EmfPaintEngine(int width, int height, int dpi)
    : QPaintEngine(PrimitiveTransform | PixmapTransform | PainterPaths | RasterOpModes), FWidth(width), FHeight(height),
      FDpi(dpi) {
    Write(emrMapMode, 8); // free scales
    // The window in units against the viewport in pixels sets the scale: 4000 units lie on 200
    // pixels.
    Write(RecordWriter(emrWindowExtent).I32(FWidth * Units).I32(FHeight * Units).Done());
    Write(RecordWriter(emrViewportExtent).I32(FWidth).I32(FHeight).Done());
    Write(emrBackgroundMode, 1); // transparent
    Write(emrTextAlign, emfTextBaseline);
    // A device shows nothing beside itself; half of a line on its edge may stand out.
    QPainterPath whole;
    whole.addRect(-1, -1, FWidth + 2, FHeight + 2);
    WritePath(whole);
    // 5 replaces the clip, while the 1 in Prepare intersects with what is there.
    Write(emrSelectClipPath, 5);
    // Prepare returns to this point, so the scale, the text alignment and the outer clip written
    // above hold for the whole file.
    Write(emrSave);
}

QByteArray EmfPaintEngine::File() const {
    const QByteArray end = RecordWriter(emrEof).U32(0).U32(16).U32(20).Done();
    // 200 pixels at 96 dpi are 200 * 2540 / 96 = 5291.67, so 5292.
    auto hundredthsMm = [this](int pixels) { return qint32(std::lround(pixels * 2540. / FDpi)); };
    RecordWriter h = WithBounds(emrHeader);
    h.I32(0).I32(0).I32(hundredthsMm(FWidth)).I32(hundredthsMm(FHeight));
    h.U32(EmfSignature).U32(0x10000);
    // The 2 stands for the header and the end record, which do not pass through Write and so are
    // not in FCount.
    h.U32(HeaderSize + quint32(FRecords.size() + end.size())).U32(FCount + 2).Put(quint16(HandleCount)).Put(quint16(0));
    h.U32(0).U32(0).U32(0);                                // no description, no palette
    // At 96 dpi this says 9600 pixels on 2540 mm, from which a reader gets the 96 dpi back.
    h.I32(FDpi * 100).I32(FDpi * 100).I32(2540).I32(2540); // the device: 100 inches wide and high,
    h.U32(0).U32(0).U32(0).I32(2'540'000).I32(2'540'000);  // in micrometres too
    return h.Done() + FRecords + end;
}

bool EmfPaintEngine::begin(QPaintDevice*) {
    FClips.clear(); // a new painter starts afresh
    FClipOn = true;
    // Has Prepare go back to the saved state, which removes the clip of the painter before.
    FClipWritten = false;
    return true;
}

void EmfPaintEngine::updateState(const QPaintEngineState& s) {
    const DirtyFlags changed = s.state();
    if (changed & DirtyTransform) FTransform = s.transform();
    if (changed & DirtyPen) FPen = s.pen();
    if (changed & DirtyBrush) FBrush = s.brush();
    if (changed & DirtyCompositionMode) FMode = s.compositionMode();
    if (changed & DirtyClipEnabled) {
        FClipOn = s.isClipEnabled();
        FClipWritten = false;
    }
    if (changed & (DirtyClipPath | DirtyClipRegion)) {
        // Replacing and switching off both drop the earlier clips; only an intersection adds to
        // them.
        if (s.clipOperation() != Qt::IntersectClip) FClips.clear();
        QPainterPath path = s.clipPath();
        if (changed & DirtyClipRegion) path.addRegion(s.clipRegion());
        // Mapped at once, because a later transform must not move a clip already set. FTransform
        // is up to date, as the transform is taken over first.
        if (s.clipOperation() != Qt::NoClip) FClips += FTransform.map(path);
        FClipWritten = false;
    }
}

// try_emplace leaves a known entry as it is, so the comparison sees the value last written for
// this type.
void EmfPaintEngine::Set(quint32 type, quint32 value) {
    auto [entry, isNew] = FValues.try_emplace(type, value);
    if (!isNew && entry->second == value) return;
    entry->second = value;
    Write(type, value);
}

// The whole creating record serves as the key: any difference in width, colour or face makes a new
// object under the same handle.
void EmfPaintEngine::Select(Handle handle, quint32 stock, const QByteArray& create) {
    QByteArray& selected = FSelected[handle];
    if (selected == create) return;
    selected = create;
    // An object in use cannot be deleted, so a stock object takes its place before the handle is
    // freed.
    if (FCreated.Contains(handle)) {
        Write(emrSelectObject, EmfStockObject + stock);
        Write(emrDeleteObject, handle);
    }
    Write(create);
    Write(emrSelectObject, handle);
    FCreated.Include(handle);
}

RecordWriter EmfPaintEngine::WithBounds(quint32 type) const {
    // Right and bottom belong to the rectangle: a width of 100 runs from 0 to 99.
    return RecordWriter(type).I32(0).I32(0).I32(FWidth - 1).I32(FHeight - 1);
}

void EmfPaintEngine::WritePath(const QPainterPath& path) {
    Write(emrBeginPath);
    auto point = [&](RecordWriter& r, int i) { r.I32(ToUnits(path.elementAt(i).x)).I32(ToUnits(path.elementAt(i).y)); };
    int start = 0;
    auto close = [&](int last) { // a figure that ends where it began has a corner there, not two ends
        // A rectangle is a move and four lines, the last one back at the start: with start 0 and
        // last 4 it is closed. A line alone, where last - start is 1, never is.
        if (last - start > 1 && QPointF(path.elementAt(start)) == QPointF(path.elementAt(last))) Write(emrCloseFigure);
    };
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element& e = path.elementAt(i);
        if (e.isMoveTo()) {
            // The record that closes a figure must stand before the move that starts the next one.
            if (i > 0) close(i - 1);
            start = i;
        }
        RecordWriter r =
            e.isCurveTo() ? WithBounds(emrPolyBezierTo).U32(3) : RecordWriter(e.isMoveTo() ? emrMoveTo : emrLineTo);
        point(r, i);
        // A curve is three elements: this one is its first control point, the next two are the
        // second control point and the end. Skipping them here keeps the loop from writing them as
        // lines.
        if (e.isCurveTo()) point(r, ++i), point(r, ++i);
        Write(r.Done());
    }
    if (path.elementCount() > 0) close(path.elementCount() - 1);
    Write(emrEndPath);
}

void EmfPaintEngine::Prepare() {
    if (!FClipWritten) {
        FClipWritten = true;
        // Clips can only be intersected, so a wider one needs the way back to the saved state.
        Write(emrRestore, quint32(-1)); // back to the start, where nothing was selected yet
        // The restore has used up the saved state; the next change of clip needs one again.
        Write(emrSave);
        // Restoring also undid the colours, modes and selections written since, so remembering
        // them would hold back records that the file needs.
        FValues.clear();
        FSelected.clear();
        if (FClipOn)
            for (const QPainterPath& clip : std::as_const(FClips)) {
                // Comes before the clip record, since the fill rule decides which parts of the
                // path lie inside.
                Set(emrFillRule, clip.fillRule() == Qt::WindingFill ? 2 : 1);
                WritePath(clip);
                Write(emrSelectClipPath, 1);
            }
    }
    Set(emrRasterOperation, FMode == QPainter::RasterOp_NotDestination         ? ropNot
                            : FMode == QPainter::RasterOp_SourceXorDestination ? ropXor
                                                                               : ropCopy);
}

void EmfPaintEngine::SelectPen() {
    // A cosmetic pen keeps its width in pixels, at least 1. Others grow with the drawing: width 2
    // at scale 3 is 6 pixels, or 120 units.
    const double width = FPen.isCosmetic() ? std::max(1., FPen.widthF()) : FPen.widthF() * Scale(FTransform);
    // Round caps and joins add no flag, being what a geometric pen has by default.
    quint32 style = emfPenGeometric;
    if (FPen.capStyle() == Qt::FlatCap) style |= emfPenCapFlat;
    if (FPen.capStyle() == Qt::SquareCap) style |= emfPenCapSquare;
    if (FPen.joinStyle() == Qt::BevelJoin) style |= emfPenJoinBevel;
    if (FPen.joinStyle() == Qt::MiterJoin || FPen.joinStyle() == Qt::SvgMiterJoin) style |= emfPenJoinMitre;
    QList<double> dashes;
    // A metafile pen takes at most 16 dash lengths.
    if (FPen.style() != Qt::SolidLine)
        dashes = FPen.dashPattern().first(std::min<qsizetype>(FPen.dashPattern().size(), 16));
    if (!dashes.isEmpty()) style |= emfPenUserDashes;
    RecordWriter r(emrCreateExtPen);
    r.U32(hPen).Zeros(16).U32(style).U32(quint32(std::max(1, ToUnits(width)))).U32(0).U32(Bgr(FPen.color())).U32(0);
    r.U32(quint32(dashes.size()));
    // Qt measures dashes in pen widths: 3 with a pen of 2 pixels is 6 pixels, or 120 units. A
    // length of zero becomes 1.
    for (double d : dashes) r.U32(quint32(std::max(1, ToUnits(d * width))));
    Select(hPen, emfStockBlackPen, r.Done());
}

void EmfPaintEngine::SelectBrush() {
    Select(hBrush, emfStockNoBrush,
           RecordWriter(emrCreateBrush).U32(hBrush).U32(0).U32(Bgr(FBrush.color())).U32(0).Done());
}

void EmfPaintEngine::Draw(const QPainterPath& path, bool fill) {
    fill = fill && FBrush.style() != Qt::NoBrush;
    const bool stroke = FPen.style() != Qt::NoPen;
    if ((!fill && !stroke) || path.isEmpty()) return;
    // Must come before pen, brush and fill rule, because its restore would undo them.
    Prepare();
    if (stroke) SelectPen();
    if (fill) {
        SelectBrush();
        Set(emrFillRule, path.fillRule() == Qt::WindingFill ? 2 : 1);
    }
    // The file holds no transform, so the points go in as pixels.
    WritePath(FTransform.map(path));
    Write(WithBounds(!fill ? emrStrokePath : stroke ? emrStrokeAndFillPath : emrFillPath).Done());
}

void EmfPaintEngine::drawPolygon(const QPointF* points, int count, PolygonDrawMode mode) {
    QPainterPath path;
    path.addPolygon(QPolygonF(QList<QPointF>(points, points + count)));
    path.setFillRule(mode == WindingMode ? Qt::WindingFill : Qt::OddEvenFill);
    // A polyline comes through here too; it stays open and is not filled.
    if (mode != PolylineMode) path.closeSubpath();
    Draw(path, mode != PolylineMode);
}

void EmfPaintEngine::drawImage(const QRectF& target, const QImage& image, const QRectF& source,
                               Qt::ImageConversionFlags) {
    QImage part = image.copy(source.toAlignedRect() & image.rect());
    if (part.isNull()) return;
    // Applied from left to right: the pixels of the part go onto the target rectangle, then
    // through the painter's transform.
    QTransform toPixels = QTransform::fromScale(target.width() / part.width(), target.height() / part.height()) *
                          QTransform::fromTranslate(target.x(), target.y()) * FTransform;
    // The picture records fill an upright rectangle, so turned, sheared or mirrored pictures get
    // their new shape in the pixels first.
    if (toPixels.type() > QTransform::TxScale || toPixels.m11() < 0 || toPixels.m22() < 0) { // turned beforehand
        double scale = Scale(toPixels);
        if (!(scale > 0)) return;
        // The turned picture is enlarged up to fourfold: scale 0.5 stays and keeps the picture's
        // own resolution, 3 becomes 1 for that of the target, 8 becomes 2 and so enlarges by 4.
        scale /= std::clamp(scale, 1., 4.); // in the finer one of its own resolution and the target's
        QTransform turn(toPixels.m11() / scale, toPixels.m12() / scale, toPixels.m21() / scale, toPixels.m22() / scale,
                        0, 0);
        QRectF covered = toPixels.mapRect(QRectF(part.rect()));
        part = part.convertToFormat(QImage::Format_ARGB32_Premultiplied).transformed(turn, Qt::SmoothTransformation);
        // The turned picture has whole pixels for its size, so it is stretched onto the exact
        // rectangle that it covers.
        toPixels = QTransform::fromScale(covered.width() / part.width(), covered.height() / part.height()) *
                   QTransform::fromTranslate(covered.x(), covered.y());
    }
    Prepare();

    bool translucent = part.hasAlphaChannel();
    // Both formats have blue first in memory on a little-endian machine, as bitmaps do, and alpha
    // blending expects premultiplied colours.
    part = part.convertToFormat(translucent ? QImage::Format_ARGB32_Premultiplied : QImage::Format_BGR888);
    const int width = part.width(), height = part.height(), lineBytes = width * (translucent ? 4 : 3);
    // Lines are filled up to 4 bytes: 5 pixels of 3 bytes are 15, so 16.
    const quint32 bitsSize = quint32((lineBytes + 3) / 4 * 4 * height);
    const QRectF at = toPixels.mapRect(QRectF(part.rect()));
    // Size as the difference of rounded edges, so pictures that share an edge meet without a gap.
    const qint32 x = ToUnits(at.left()), y = ToUnits(at.top()), w = ToUnits(at.right()) - x,
                 h = ToUnits(at.bottom()) - y;

    RecordWriter r = WithBounds(translucent ? emrAlphaBlend : emrStretchDIBits);
    if (translucent) {
        // Where the bitmap header begins in the record, so it must equal the bytes written before
        // it: 108 here, 80 in the other branch. The pixels follow 40 bytes later.
        const quint32 header = 108;
        r.I32(x).I32(y).I32(w).I32(h).U32(0x01FF0000); // opacity 255, and that of every pixel
        r.I32(0).I32(0).F32(1).F32(0).F32(0).F32(1).F32(0).F32(0).U32(0xFFFFFF).U32(0);
        r.U32(header).U32(40).U32(header + 40).U32(bitsSize).I32(width).I32(height);
    } else {
        const quint32 header = 80;
        r.I32(x).I32(y).I32(0).I32(0).I32(width).I32(height).U32(header).U32(40).U32(header + 40).U32(bitsSize);
        r.U32(0).U32(picCopy).I32(w).I32(h);
    }
    r.U32(40).I32(width).I32(height).Put(quint16(1)).Put(quint16(translucent ? 32 : 24)).U32(0).U32(bitsSize).Zeros(16);
    // A positive height in the bitmap header means that the lowest line comes first.
    for (int line = height - 1; line >= 0; --line)
        r.Bytes(QByteArray(reinterpret_cast<const char*>(part.constScanLine(line)), lineBytes)).Zeros(-lineBytes & 3);
    Write(r.Done());
}

void EmfPaintEngine::drawTextItem(const QPointF& at, const QTextItem& item) {
    const QTransform& t = FTransform;
    const double scale = Scale(t);
    // Turning and even scaling keep m11 equal to m22 and m12 to -m21. Other transforms, mirroring
    // included, do not fit a font that has just a height and an angle.
    const bool sheared = std::abs(t.m11() - t.m22()) > 0.001 * scale || std::abs(t.m12() + t.m21()) > 0.001 * scale;
    const QString text = item.text();
    if (text.isEmpty() || !(scale > 0)) return;
    if (sheared || text.isRightToLeft()) return QPaintEngine::drawTextItem(at, item); // as a path

    const QFont font = item.font();
    // A point is 1/72 inch: 12 points at 96 dpi are 16 pixels.
    const double pixelSize = font.pixelSize() > 0 ? font.pixelSize() : font.pointSizeF() * FDpi / 72;
    // Tenths of a degree, counted against the clock, while Qt turns with it: rotate(90) gives
    // -900.
    const qint32 turn = qint32(std::lround(-qRadiansToDegrees(std::atan2(t.m12(), t.m11())) * 10));
    Prepare();
    RecordWriter f(emrCreateFont);
    // A negative height is the size of the letters themselves, as Qt's pixel size is; a positive
    // one would include the leading.
    f.U32(hFont).I32(-std::max(1, ToUnits(pixelSize * scale))).I32(0).I32(turn).I32(turn).I32(font.weight());
    f.Put(quint8(font.italic())).Zeros(2).Put(quint8(1)).Zeros(4); // lines under and through texts come as shapes
    // 31 characters leave room for the closing zero in the 32 places.
    const QString face = font.families().value(0).left(31);
    for (int i = 0; i < 32; ++i) f.Put(quint16(i < face.size() ? face[i].unicode() : 0));
    Select(hFont, emfStockFont, f.Zeros(228).Done());
    Set(emrTextColor, Bgr(FPen.color()));

    // The text item tells only the whole width, so the text is laid out again for the place of
    // each character.
    QTextLayout layout(text, font, paintDevice());
    layout.beginLayout();
    QTextLine line = layout.createLine();
    layout.endLayout();
    const QPointF start = t.map(at);
    // Hundredths of a millimetre per unit, at 96 dpi about 1.32.
    const float toMm = float(2540. / FDpi / Units);
    RecordWriter r = WithBounds(emrTextW);
    const quint32 count = quint32(text.size());
    r.U32(1).F32(toMm).F32(toMm).I32(ToUnits(start.x())).I32(ToUnits(start.y())).U32(count).U32(76).U32(0).Zeros(16);
    // Offset of the advances, behind the text that starts at byte 76: three characters end at 82,
    // so 84. The zeros after the text fill that gap.
    r.U32((76 + count * 2 + 3) / 4 * 4);
    for (QChar c : text) r.Put(c.unicode());
    r.Zeros(-r.Size() & 3);
    const double spare = std::max(0.0, item.width() - line.cursorToX(int(count))); // justified text has wider blanks
    // 12 spare pixels on 3 blanks are 4 for each. The 1 avoids a division by zero in a text
    // without blanks.
    const double perBlank = spare / double(std::max<qsizetype>(1, text.count(u' ')));
    for (int i = 0, before = 0, blanks = 0; i < int(count); ++i) {
        blanks += text[i] == u' ';
        // Places are rounded and advances are their differences: letters of 5.33 pixels stand at
        // 107, 213 and 320, which gives advances of 107, 106 and 107.
        const qint32 place = ToUnits((line.cursorToX(i + 1) + blanks * perBlank) * scale); // rounding does not add up
        r.I32(place - std::exchange(before, place));
    }
    Write(r.Done());
}

// The dpi is a divisor, and a width or height of 0 would give bounds that end at -1.
EmfPaintDevice::EmfPaintDevice(int width, int height, int dpi)
    : FWidth(std::max(1, width)), FHeight(std::max(1, height)), FDpi(std::max(1, dpi)),
      FEngine(std::make_unique<EmfPaintEngine>(FWidth, FHeight, FDpi)) {}

EmfPaintDevice::~EmfPaintDevice() = default;

// Empty while a painter is still at work. File changes nothing, so the data can be fetched
// repeatedly.
QByteArray EmfPaintDevice::Data() const { return FEngine->isActive() ? QByteArray() : FEngine->File(); }

QPaintEngine* EmfPaintDevice::paintEngine() const { return FEngine.get(); }

int EmfPaintDevice::metric(PaintDeviceMetric metric) const {
    switch (metric) {
    case PdmWidth: return FWidth;
    case PdmHeight: return FHeight;
    case PdmWidthMM: return int(std::lround(FWidth * 25.4 / FDpi));
    case PdmHeightMM: return int(std::lround(FHeight * 25.4 / FDpi));
    case PdmDpiX:
    case PdmDpiY:
    case PdmPhysicalDpiX:
    // The same dpi that drawTextItem uses, so Qt and the file turn points into pixels alike.
    case PdmPhysicalDpiY: return FDpi;
    case PdmNumColors: return INT_MAX;
    case PdmDepth: return 24;
    case PdmDevicePixelRatio: return 1;
    case PdmDevicePixelRatioScaled: return int(devicePixelRatioFScale());
    default: return QPaintDevice::metric(metric);
    }
}
