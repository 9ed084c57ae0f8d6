// Lines, shapes and texts on a picture through the canvas, beside the same with Qt's painter alone.
#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/drawing/VCLCanvasEml.h"

#include <QPainter>
#include <benchmark/benchmark.h>

namespace {

// Times the same drawings through TVCLCanvasEml and through a bare QPainter, each on a white
// picture of its own. Pereche registers both sides of a drawing under related names, each for
// ldtGdi and ldtImage32. The registration runs during the initialisation of a static variable, so
// no list of calls in a main function is needed.
struct TPanza {
    static TKSGraphicsGlobal& G() {
        // Made at the first call and kept, so its construction stays out of the timed loops.
        static TKSGraphicsGlobal g;
        return g;
    }
    TKSGraphicsGlobal& Global = G();
    QImage Imagine{1000, 1000, QImage::Format_RGB32};
    TPanza() { Imagine.fill(Qt::white); }
};

using TPeCanvas = std::function<void(TVCLCanvasEml&)>;
using TPePainter = std::function<void(QPainter&)>;

void Canvas(benchmark::State& stare, const TPeCanvas& deseneaza) {
    TPanza p;
    TVCLCanvasEml c(p.Global, p.Imagine, 0, TLibDrawType(stare.range(0)));
    for (auto _ : stare) deseneaza(c);
}

void Painter(benchmark::State& stare, const TPePainter& deseneaza) {
    TPanza p;
    QPainter painter(&p.Imagine);
    // Edges are smoothed only in the ldtImage32 run. The brush below is needed because a new
    // painter has none and would draw polygons as outlines.
    painter.setRenderHint(QPainter::Antialiasing, stare.range(0) == ldtImage32);
    painter.setBrush(Qt::white);
    for (auto _ : stare) deseneaza(painter);
}

void Pereche(const std::string& nume, const TPeCanvas& canvas, const TPePainter& painter) {
    // "LevelLine" becomes "CanvasLevelLine" and "CanvasLevelLineQt", with two runs each.
    benchmark::RegisterBenchmark(("Canvas" + nume).c_str(), Canvas, canvas)->Arg(ldtGdi)->Arg(ldtImage32);
    benchmark::RegisterBenchmark(("Canvas" + nume + "Qt").c_str(), Painter, painter)->Arg(ldtGdi)->Arg(ldtImage32);
}

[[maybe_unused]] const bool Inregistrate = [] {
    // Static, since the drawing lambdas capture nothing and run long after this initialiser has
    // returned.
    static const QString Cota = u"1234.5"_s;
    static const QList<QPoint> Bara{{100, 100}, {400, 100}, {380, 120}, {120, 120}}; // a frame's side with its mitres
    Pereche(
        "LevelLine", [](auto& c) { c.Line(100, 100, 500, 100); }, [](auto& p) { p.drawLine(100, 100, 500, 100); });
    Pereche(
        "SlantedLine", [](auto& c) { c.Line(100, 100, 500, 400); }, [](auto& p) { p.drawLine(100, 100, 500, 400); });
    Pereche(
        "FrameSide", [](auto& c) { c.Polygon(Bara); }, [](auto& p) { p.drawPolygon(QPolygon(Bara)); });
    Pereche(
        "TextOut", [](auto& c) { c.TextOut(100, 100, Cota); }, [](auto& p) { p.drawText(100, 100, Cota); });
    // A width that nobody uses could be optimised away together with its calculation.
    Pereche(
        "TextWidth", [](auto& c) { benchmark::DoNotOptimize(c.TextWidth(Cota)); },
        [](auto& p) { benchmark::DoNotOptimize(p.fontMetrics().horizontalAdvance(Cota)); });
    return true;
}();

} // namespace
