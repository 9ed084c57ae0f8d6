// Plays the records of one metafile on a painter: the state that the records change, and what each of them draws.
// Inside EmfPicture; nobody else needs it.
#pragma once

#include "platform/graphics/EmfRecords.h"

#include <QColor>
#include <QFont>
#include <QImage>
#include <QPainterPath>
#include <QPen>
#include <QTransform>
#include <unordered_map>
#include <variant>
#include <vector>

class QPainter;

// Three kinds of coordinates: the records' logical ones, the metafile's pixels, and the target's own pixels in which
// everything is drawn, so that thin lines stay one pixel wide however the picture is stretched.
class EmfPlayer {
public:
    // toTarget takes the metafile's pixels to those of the painter's device. The painter must be active.
    EmfPlayer(QPainter& painter, const QTransform& toTarget, QSizeF pixelsPerMm);

    QString Play(const QByteArray& file); // what was damaged, empty when all was well

private:
    struct TPen {
        Qt::PenStyle Style = Qt::SolidLine;
        QColor Color = Qt::black;
        double Width = 0;       // logical; 0: one pixel of the metafile
        bool Geometric = false; // dashes and ends grow with the width
        Qt::PenCapStyle Cap = Qt::FlatCap;
        Qt::PenJoinStyle Join = Qt::MiterJoin;
        QList<double> Dashes; // for Qt::CustomDashLine, logical
    };
    struct TBrush {
        enum { None, Solid, Hatched, Picture } Kind = Solid;
        QColor Color = Qt::white;
        quint32 Hatch = 0;
        QImage Image;
    };
    struct TFont {
        QString Face = u"Arial"_s;
        double Height = 0; // logical: negative the em, positive ascent + descent, 0: 12 pixels of the metafile
        double Width = 0;  // logical, of an average letter; 0: as the font has it
        double Turn = 0;   // degrees, counter-clockwise
        bool Bold = false, Italic = false, Underline = false, StrikeOut = false;
    };
    using TObject = std::variant<TPen, TBrush, TFont>;

    struct TClip { // the area common to the rectangle and all paths, in the target's pixels
        std::optional<QRectF> Rect;
        QList<QPainterPath> Paths;
        bool operator==(const TClip& c) const {
            return Rect == c.Rect && Paths.size() == c.Paths.size() && Paths.constData() == c.Paths.constData();
        }
    };

    struct TState { // what saving and restoring covers
        quint32 MapMode = 1;
        QPointF WindowOrigin, ViewportOrigin;
        QSizeF WindowExtent{1, 1}, ViewportExtent{1, 1};
        QTransform World;
        TPen Pen;
        TBrush Brush;
        TFont Font;
        QColor TextColor = Qt::black, BackColor = Qt::white;
        bool OpaqueBackground = true;
        Qt::FillRule FillRule = Qt::OddEvenFill;
        quint32 RasterOperation = ropCopy;
        quint32 TextAlign = 0;
        bool ArcsClockwise = false;
        QPointF Position; // logical
        TClip Clip;
    };

    // A rectangle of a record, in coordinates in which the shape is built, with the way there and on to the target.
    struct TBox {
        QRectF Rect;
        QTransform FromLogical, ToTarget;
        bool Mirrored;
    };

    void PlayRecord(const EmfRecord& r);

    // EmfPlayer.cpp: coordinates, state, objects, clip
    void UpdateTransform();
    QPointF ToTarget(QPointF logical) const;
    void CreatePen(const EmfRecord& r);
    void CreateObject(const EmfRecord& r, TObject object);
    void SelectObject(quint32 handle);
    void Restore(qint32 state);
    void StartPainter(); // the painter as it was given, with the hints and transform of playing
    void ApplyClip();
    void Clip(const QPainterPath& path, quint32 mode);

    // EmfPlayerShapes.cpp
    void Draw(const QPainterPath& path, bool fill, bool stroke); // or adds to the open path
    void Paint(const QPainterPath& path, bool fill, bool stroke);
    QPainterPath CutFar(const QPainterPath& path) const; // the same on every picture, without distant points
    void RequireFillable(const QPainterPath& path, double lineWidth = 0) const; // else EEmfRecord
    void Hatch(const QPainterPath& path);
    QPen LinePen() const;
    QPainterPath& LinesFromPosition(QPainterPath& single);
    void FinishLines(const QPainterPath& path, const QPainterPath& single, QPointF end);
    void Polygons(const EmfRecord& r);
    void BoxShape(const EmfRecord& r);
    void Arc(const EmfRecord& r);
    TBox Box(const EmfRecord& r) const;
    QPainterPath LogicalRect(const QRectF& rect) const;

    // EmfPlayerText.cpp
    void Text(const EmfRecord& r);
    void SmallText(const EmfRecord& r);
    void DrawText(QPointF reference, const QString& text, const QList<double>& advances, quint32 options,
                  const QRectF& rect);

    // EmfPlayerPictures.cpp
    void Picture(const EmfRecord& r);
    QImage ReadDib(const EmfRecord& r, quint32 description, bool translucent, quint32 lines = 0);
    void DrawPicture(QRectF target, const QImage& image, QRectF source, quint32 operation, double opacity);

    QPainter& FPainter;
    const QTransform FPixelsToTarget;
    const QSizeF FPixelsPerMm;
    const bool FCombinesPixels; // the target can invert what lies beneath
    TState FState;
    std::vector<TState> FSaved;
    std::unordered_map<quint32, TObject> FObjects;
    QTransform FToPixels, FToTarget; // from logical coordinates
    QPainterPath FPath;              // in the target's pixels
    bool FPathOpen = false;
    qint64 FPixelsLeft; // of pictures still to be decoded
};
