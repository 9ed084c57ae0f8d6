// What a canvas and its layers draw on together. For the sources of the canvas only.
#pragma once

#include "KSComponents/drawing/VCLCanvasEml.h"

#include <QImage>
#include <QPainter>

// Takes the shapes of a canvas that writes a DXF drawing: outlines in the pen's colour. Pixels, Y downwards.
struct TVCLCanvasEml::TScriitorDXF {
    virtual ~TScriitorDXF() = default;
    virtual void Linie(const TVCLCanvasEml& c, const QPointF& a, const QPointF& b) = 0;
    virtual void Poligon(const TVCLCanvasEml& c, const QPolygonF& puncte) = 0;
    // Part of the ellipse in the box, or its whole for a sweep of 360. Degrees, counter-clockwise from the X axis, of the
    // circle that the ellipse was stretched from.
    virtual void Arc(const TVCLCanvasEml& c, const QRectF& cutie, double start, double parcurs, bool coarda) = 0;
    virtual void Text(const TVCLCanvasEml& c, const QPointF& bazaStanga, double inaltimeEm, double unghi,
                      const QString& text) = 0;
    virtual void Salveaza(QIODevice& iesire) const = 0;
};

struct TVCLCanvasEml::TTinta {
    QImage ImagineProprie;                    // null for other targets
    std::unique_ptr<QPainter> PainterPropriu; // on a picture; ends before the picture does
    QPainter* Painter = nullptr;              // null: nothing to paint on, or handed back already
    QRect Imagine;                            // the whole picture; null when the painter came from outside
    std::unique_ptr<TScriitorDXF> DXF;        // in place of a painter
    bool Raster = false;                      // its pixels can be counted on
    bool Inverseaza = false;                  // it can combine what is drawn with what lies beneath

    void Ia(QPainter& painter);
    void IaImaginea(QImage& imagine);
    void DaInapoi();
    ~TTinta() { DaInapoi(); }
};

constexpr double CoordonataMaxima = 1e6;                                                        // pixels
inline bool SePoateDesena(double v) { return v >= -CoordonataMaxima && v <= CoordonataMaxima; } // false for NaN
inline bool SePoateDesena(const QPointF& p) { return SePoateDesena(p.x()) && SePoateDesena(p.y()); }
