// What a metafile writes: every character at the place that the file gives it, whatever font answers here.
#include "platform/base/Formate.h"
#include "platform/graphics/EmfPlayer.h"

#include <QFontMetricsF>
#include <QPainter>

namespace {
constexpr int FontPixels = 100;      // texts are set in this size and scaled, so that any height is exact
constexpr double LargestEm = 20'000; // pixels of the target

enum TextOption : quint32 {
    toOpaque = 2,
    toClipped = 4,
    toGlyphNumbers = 0x10,
    toNoRect = 0x100,
    to8Bit = 0x200,
    toPairs = 0x2000
};

QString ReadText(const EmfRecord& r, quint32 offset, quint32 count, bool wide) {
    QByteArrayView bytes = r.Bytes(offset, quint64(count) * (wide ? 2 : 1));
    if (!wide) return ANSIInText(bytes.toByteArray());
    QString text(count, Qt::Uninitialized);
    for (quint32 i = 0; i < count; ++i) text[i] = QChar(qFromLittleEndian<quint16>(bytes.data() + 2 * i));
    return text;
}

// Characters that share one place: a letter with its combining marks, both halves of a rare character.
qsizetype EndOfCharacter(const QString& text, qsizetype from) {
    qsizetype end = from + 1;
    while (end < text.size() && (text[end].isLowSurrogate() || text[end].isMark())) ++end;
    return end;
}

// The width that a metafile's font calls average: that of small letters and blanks, as often as they stand in a text.
double AverageLetter(const QFontMetricsF& metrics) {
    static const QString sample = u"the width of a letter is that of a line like this one over its length"_s;
    return std::max(metrics.horizontalAdvance(sample) / double(sample.size()), 1.0);
}
} // namespace

void EmfPlayer::Text(const EmfRecord& r) {
    quint32 count = r.U32(44), options = r.U32(52), spacing = r.U32(72);
    if (options & toGlyphNumbers) return;
    QString text = ReadText(r, r.U32(48), count, r.Type() == emrTextW);
    QList<double> advances;
    if (spacing != 0 && count > 0) {
        quint32 step = options & toPairs ? 8 : 4;
        r.Bytes(spacing, quint64(count) * step);
        for (quint32 i = 0; i < count; ++i) advances += r.I32(spacing + i * step);
    }
    DrawText(r.Point(36), text, advances, options, r.Rect(56));
}

void EmfPlayer::SmallText(const EmfRecord& r) {
    quint32 count = r.U32(16), options = r.U32(20), at = options & toNoRect ? 36 : 52;
    if (options & toGlyphNumbers) return;
    DrawText(r.Point(8), ReadText(r, at, count, !(options & to8Bit)), {}, options, at == 52 ? r.Rect(36) : QRectF());
}

void EmfPlayer::DrawText(QPointF reference, const QString& text, const QList<double>& advances, quint32 options,
                         const QRectF& rect) {
    const TFont& f = FState.Font;
    QFont font;
    font.setFamilies({f.Face, u"Arial"_s});
    font.setPixelSize(FontPixels);
    font.setBold(f.Bold);
    font.setItalic(f.Italic);
    font.setKerning(false);
    font.setHintingPreference(QFont::PreferNoHinting);
    const QFontMetricsF metrics(font);

    // The em in logical units, and from the font's pixels to the target's: upright also where logical Y grows upwards.
    QTransform world(FState.World.m11(), FState.World.m12(), FState.World.m21(), FState.World.m22(), 0, 0);
    QTransform page = world.inverted() * FToPixels;
    double pageX = std::abs(page.m11()), pageY = std::abs(page.m22());
    double em = f.Height < 0 ? -f.Height : f.Height > 0 ? f.Height * FontPixels / metrics.height() : 12 / pageY;
    const double upwards = em / FontPixels;
    const double scale = f.Width > 0 ? f.Width / AverageLetter(metrics) : upwards; // along the baseline
    QTransform pixels(FPixelsToTarget.m11(), FPixelsToTarget.m12(), FPixelsToTarget.m21(), FPixelsToTarget.m22(), 0, 0);
    QTransform turn = QTransform().rotate(-f.Turn);
    QTransform t = QTransform::fromScale(scale, upwards) * turn * world * QTransform::fromScale(pageX, pageY) * pixels;
    const double across = std::hypot(t.m11(), t.m12()) * FontPixels, down = std::hypot(t.m21(), t.m22()) * FontPixels;
    if (!(across > 0.1 && across < LargestEm && down > 0.1 && down < LargestEm)) return;
    // The painter's own letters fail when they are stretched or slanted out of proportion; their outlines do not.
    const bool asShapes =
        FPathOpen || across * across + down * down > 4 * std::abs(t.determinant()) * FontPixels * FontPixels;

    // Places of the characters along the baseline, in the font's pixels.
    double width = 0;
    for (double a : advances) width += a / scale;
    const bool placed = width != 0;
    if (!placed) width = metrics.horizontalAdvance(text);

    const bool fromPosition = FState.TextAlign & emfTextUpdatesPosition;
    const quint32 horizontal = FState.TextAlign & emfTextHorizontal, vertical = FState.TextAlign & emfTextVertical;
    if (fromPosition) reference = FState.Position;
    double x = horizontal == emfTextRight ? -width : horizontal == emfTextCenter ? -width / 2 : 0;
    double y = vertical == emfTextBaseline ? 0 : vertical == emfTextBottom ? -metrics.descent() : metrics.ascent();
    if (fromPosition && horizontal != emfTextCenter)
        FState.Position += turn.map(QPointF((horizontal == emfTextRight ? -width : width) * scale, 0));
    QPointF origin = ToTarget(reference);
    t *= QTransform::fromTranslate(origin.x(), origin.y());

    auto line = [&](double top) { return QRectF(x, y + top - metrics.lineWidth() / 2, width, metrics.lineWidth()); };
    auto characters = [&](auto&& place) {
        if (!placed) return place(QPointF(x, y), text);
        double at = x;
        for (qsizetype i = 0, end; i < text.size(); i = end) {
            end = EndOfCharacter(text, i);
            place(QPointF(at, y), text.mid(i, end - i));
            for (; i < end; ++i) at += advances[i] / scale;
        }
    };
    QPainterPath shapes;
    shapes.setFillRule(Qt::WindingFill);
    if (asShapes) characters([&](QPointF at, const QString& s) { shapes.addText(at, font, s); });
    if (FPathOpen) return FPath.addPath(t.map(shapes));

    FPainter.save();
    if ((options & toOpaque) && !rect.isEmpty()) FPainter.fillPath(LogicalRect(rect), FState.BackColor);
    if ((options & toClipped) && !rect.isEmpty()) FPainter.setClipPath(LogicalRect(rect), Qt::IntersectClip);
    FPainter.setTransform(t);
    if (FState.OpaqueBackground && !(options & toOpaque))
        FPainter.fillRect(QRectF(x, y - metrics.ascent(), width, metrics.height()), FState.BackColor);
    FPainter.setPen(FState.TextColor);
    FPainter.setFont(font);
    if (asShapes)
        FPainter.fillPath(shapes, FState.TextColor);
    else
        characters([&](QPointF at, const QString& s) { FPainter.drawText(at, s); });
    if (f.Underline) FPainter.fillRect(line(metrics.underlinePos()), FState.TextColor);
    if (f.StrikeOut) FPainter.fillRect(line(-metrics.strikeOutPos()), FState.TextColor);
    FPainter.restore();
}
