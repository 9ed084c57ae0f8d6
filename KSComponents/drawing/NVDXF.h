// DXF drawings in memory: sections of profiles from the catalogue, joined into cross-sections of windows; windows drawn
// for export; pictures.
//
// Millimetres, X to the right, Y UPWARDS (against the window model's). Angles are degrees, counter-clockwise.
#pragma once

#include "platform/base/Color.h"

#include <QString>
#include <QStringList>
#include <vector>

class QIODevice;
class QTransform;
class TVCLCanvasEml;
struct TKSPointD;

struct TRectDXF { // Top is the largest Y, Bottom the smallest
    double Left = 0, Top = 0, Right = 0, Bottom = 0;
    double Width() const { return Right - Left; }
    double Height() const { return Top - Bottom; }
};

constexpr double CapitalsOfEm = 0.72; // height of a text's capitals to that of its font

enum TTipEntitateDXF { tedLinie, tedPolilinie, tedArc, tedCerc, tedPlin, tedText };

struct TEntitateDXF {
    TTipEntitateDXF Tip = tedLinie;
    double X1 = 0, Y1 = 0, X2 = 0, Y2 = 0; // a line's ends; X1, Y1: centre, or left end of a text's baseline
    double Raza = 0;                       // of an arc or circle; height of a text's capitals
    double Unghi1 = 0, Unghi2 = 0; // an arc runs counter-clockwise from the first to the second; rotation of a text

    struct TVarf {
        double X, Y;
        double Bulge; // tan of a quarter of the arc to the next vertex, positive counter-clockwise, 0 straight
    };
    std::vector<TVarf> Varfuri; // of a polyline or filled area
    bool Inchisa = false;
    TColor Culoare = clBlack;
    QString Text;

    // Moved, turned, scaled, mirrored. A mirrored text keeps its reading direction; a circle stretched in one direction
    // becomes a polyline.
    void Transform(const QTransform& t);
};

class TNVDXF {
public:
    int Count() const { return int(FEntitati.size()); }
    const TEntitateDXF& GetEntity(int i) const; // an index outside raises EArgumentOutOfRangeException
    void Clear() { FEntitati.clear(); }
    TRectDXF GetLimits() const; // arcs by their real extent, texts by their anchor; all 0 for an empty drawing

    void Add(TEntitateDXF entitate) { FEntitati.push_back(std::move(entitate)); }
    void DrawLINE(double x1, double y1, double x2, double y2);
    // A pane of glass: filled, with a black outline of four lines.
    void AddGlass4(const TKSPointD& p1, const TKSPointD& p2, const TKSPointD& p3, const TKSPointD& p4);

    void Translate(double dx, double dy);
    void MirrorCenterX(); // mirrors X about the middle of the limits, which stay
    void MirrorCenterY();

    // Commands, applied in order: "X" x -> -x, "Y" y -> -y, "D" exchanges x and y, "T20.5,-3" moves. Any other text
    // raises Exception before anything has changed; so do the two functions below.
    void Transform(const QStringList& comenzi);
    // Moves the entities of the source, transformed, to the end of this drawing; the source is left empty.
    void CutPasteEntities(TNVDXF& sursa, const QStringList& comenzi);
    // The same with the drawing that the device holds as DXF text. Such files come from outside: what cannot be read is
    // left out, with one line in the log that names the drawing (a file names itself) and the line of its text.
    void AddFromStream(QIODevice& sursa, const QStringList& comenzi, const QString& nume = {});

    // (depX, depY): the pixel of the drawing's (0, 0). The canvas gets its pen, brush and font back.
    void Draw(TVCLCanvasEml& suprafata, int depX, int depY, double scara, double DPI) const;

    void SaveToStream(QIODevice& destinatie) const; // DXF text; raises Exception when it cannot be written

private:
    void Transform(const QTransform& t);

    std::vector<TEntitateDXF> FEntitati;
};
