// The one surface on which windows, panels, hardware, accessories, report objects and cutting plans draw: a desktop
// window, a printed or PDF page, a picture, a metafile, a DXF drawing, or nowhere (to measure texts).
//
// Coordinates are pixels of the target, Y downwards. Drawing never raises: a shape with coordinates that are not finite
// or lie beyond 1 000 000 pixels is left out. One canvas belongs to one thread.
//
// Canvases of the kind ldtGdi draw hard pixels, and drawing code counts on them: a line leaves out its last pixel,
// boxes leave out their right and bottom edge, polygons include all vertices. ldtImage32 smooths edges and honours the
// brush's alpha; there whole coordinates mean pixel centres.
#pragma once

#include "KSComponents/drawing/VCLBrushEml.h"
#include "KSComponents/drawing/VCLFontEml.h"
#include "KSComponents/drawing/VCLPenEml.h"
#include "KSComponents/geometry/Geometrie.h"

#include <QRect>
#include <QString>
#include <atomic>
#include <memory>

class QIODevice;
class QPainter;
class TKSGraphicsGlobal;
class TNVDXF;

enum TTextAlign { taLeft, taRight, taCenter };
enum TLibDrawType { ldtDefault, ldtGdi, ldtImage32 };

class TVCLCanvasEml {
public:
    // What ldtDefault stands for, in the whole process; ldtGdi at start.
    static std::atomic<TLibDrawType> FLibDrawTypeDefault;

    // On the caller's painter, which must outlive the canvas. The rectangle is only remembered: it neither moves nor
    // clips. A resolution of 0 takes the target's own.
    TVCLCanvasEml(TKSGraphicsGlobal& G, QPainter& painter, const QRect& rect = {}, int DPI = 0,
                  TLibDrawType lib = ldtDefault);
    // On the caller's picture, which must outlive the canvas and not be replaced meanwhile.
    TVCLCanvasEml(TKSGraphicsGlobal& G, QImage& imagine, int DPI = 0, TLibDrawType lib = ldtDefault);
    // On a white picture of its own, for SaveToStream.
    TVCLCanvasEml(TKSGraphicsGlobal& G, QSize dimensiune, int DPI = 0, TLibDrawType lib = ldtImage32);
    // Into a DXF drawing, which must outlive the canvas: 25.4 mm for FCanvasDPI pixels, Y upwards.
    TVCLCanvasEml(TKSGraphicsGlobal& G, TNVDXF& desen, int DPI = 0);
    // On nothing: text measures work, drawing does nothing.
    explicit TVCLCanvasEml(TKSGraphicsGlobal& G, int DPI = 0);
    // A layer: target, resolution and font scale of the other canvas, but pen, brush, font and position of its own.
    // It may outlive the other one, but draws nothing after that one's WriteToCanvas.
    explicit TVCLCanvasEml(TVCLCanvasEml& baza);
    TVCLCanvasEml(const TVCLCanvasEml&) = delete;
    TVCLCanvasEml& operator=(const TVCLCanvasEml&) = delete;
    ~TVCLCanvasEml();

    int FCanvasDPI;       // the drawing's resolution: dashes and hatches scale with it. Written by SetCanvasDPI only
    float FFontScale = 1; // zoom of fonts on screen, see FontSizeMul
    TLibDrawType FLibDrawType; // never ldtDefault
    TVCLPenEml FKSPen;
    TVCLBrushEml FKSBrush;
    TVCLFontEml FKSFont;
    QString FLastBrushBitmapName; // of the last picture brush

    // Fonts keep the device's own resolution whatever the constructor was given; this sets both.
    void SetCanvasDPI(int DPI);
    // A font size for this target: times FFontScale up to 96 dpi, unchanged above. Callers round it, at least to 1.
    double FontSizeMul(double size) const;

    // Lines. ldtGdi rounds coordinates to whole pixels, halves to even.
    void MoveTo(double x, double y);
    void LineTo(double x, double y);         // draws from the position and moves there
    void LinieIngrosata(double x, double y); // LineTo whose dashes stay visible on paper
    void Line(double x1, double y1, double x2, double y2);
    void Line(const QPointF& p1, const QPointF& p2) { Line(p1.x(), p1.y(), p2.x(), p2.y()); }

    // Shapes, filled with the brush and outlined with the pen. The corners of a box may come in any order.
    void Rectangle(int x1, int y1, int x2, int y2);
    void FillRect(const QRect& rect); // no outline
    void Ellipse(int x1, int y1, int x2, int y2);
    void Circle(int x, int y, int raza);
    void Polygon(const QList<QPoint>& puncte); // closed; even-odd
    void PolygonF(const TArrayOfTPointF& puncte);

    // Part of the ellipse in the box 1-2, COUNTER-CLOCKWISE as seen from the ray through point 3 to the ray through
    // point 4; the rays start at the box's centre, equal ones give the whole ellipse. Chord closes and fills it.
    void Arc(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4);
    void Chord(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4);
    // The same arc; ldtImage32 takes the exact centre and radius instead of the box.
    void Arc(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4, const QPointF& centru, double raza);

    void SetPixel(int x, int y, TColor culoare); // on vector targets a square of one unit

    // Texts, on one line (a line break draws as a blank). With a solid brush the text's box is filled first, which is
    // how dimension texts interrupt their lines; with any other style the text stands alone. The pen plays no part.
    void TextOut(int x, int y, const QString& text);    // (x, y): top left, with taRight top right
    void SetTextAlign(TTextAlign v) { FTextAlign = v; } // taLeft at start, or taRight
    // Fills the rectangle in place of the text's box, and clips the text to it.
    void CanvasTextRect(const QRect& rect, int x, int y, const QString& text);
    // Read from bottom to top. The box is a text height wide and a text width high; (x, y) is its lower left corner, or
    // its centre.
    void AfiseazaTextRotit90(int x, int y, const QString& text, bool swCoordonateCentru = false);
    int TextWidth(const QString& text) const;
    int TextHeight(const QString& text) const;

    // A smoothly scaled copy of the picture, or of a part of it.
    void StretchDraw(const QRectF& destinatie, const QImage& imagine, const QRectF& sursa = {});

    TColor BackgroundColor() const { return FCuloareFundal; } // white at start
    // Fills the picture, on a painter the canvas's rectangle, and keeps the colour.
    void ClearBackground(TColor culoare);
    QRect Rect() const { return FRect; }
    void SetRect(const QRect& rect) { FRect = rect; }

    // Picture brushes: fills take the picture, tiled from the canvas's pixel (0, 0), until the brush's colour or style
    // is set. The picture and its name stay known for SetLastBrushBitmap. A null picture is none.
    void SetBrushBitmap(const QImage& imagine, const QString& nume);
    void SetBrushImage32(const QImage& imagine, const QString& nume) { SetBrushBitmap(imagine, nume); }
    void SetBrushImage32Offset(int x, int y); // where the tiling starts; (0, 0) again with the next picture
    void ResetBrushBitmap();
    void SetLastBrushBitmap();
    int LastBrushImageWidth() const { return FUltimaImagineBrush.width(); } // 0 without one
    int LastBrushImageHeight() const { return FUltimaImagineBrush.height(); }

    // Ends the drawing and hands the painter back as it was taken. Safe to call twice; the destructor does it too.
    void WriteToCanvas();

    // The canvas's own picture in the format of the extension, a DXF canvas as "dxf"; anything else raises Exception.
    void SaveToStream(QIODevice& iesire, const QString& extensie);
    void SaveToFile(const QString& fisier); // the format is the file's extension
    QImage Imagine() const;                 // a copy of its own picture; null for other canvases

    bool EsteDXF() const;      // it writes a DXF drawing
    bool PoateDesena() const;  // it has a painter
    QPainter* Painter() const; // null for DXF and measuring. It may be drawn on between two operations of the canvas

private:
    struct TTinta;         // what a canvas and its layers draw on together
    struct TDesenator;     // takes one shape to the painter
    struct TScriitorDXF;   // what a canvas writes in place of painting
    struct TScriitorNVDXF; // into a drawing in memory

    TVCLCanvasEml(TKSGraphicsGlobal& G, std::shared_ptr<TTinta> tinta, int rezolutie, int DPI, TLibDrawType lib);
    void TraseazaPanaLa(const QPointF& punct, double liniuta);
    void ArcSauCoarda(const QRectF& cutie, const QPointF& start, const QPointF& end, bool coarda);
    void ScrieText(const QRect& cutie, const QPoint& loc, const QString& text, bool rotit);

    TKSGraphicsGlobal& FG;
    std::shared_ptr<TTinta> FTinta;
    int FRezolutieFont;
    bool FStrat = false; // the painter is another canvas's to hand back
    QRect FRect;
    QPointF FPozitie;
    TTextAlign FTextAlign = taLeft;
    TColor FCuloareFundal = clWhite;
    QImage FUltimaImagineBrush;
};
