// A DXF drawing: placing its entities, drawing them, writing them.
#include "KSComponents/drawing/NVDXF.h"

#include "KSComponents/drawing/NVDXFCitire.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/geometry/Geometrie.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"

#include <QFileDevice>
#include <QTransform>
#include <QtMath>

namespace {

// Keeps a drawing as a flat list of entities, and transforms, measures, draws and writes that
// list. ReadCommands turns text commands into matrices before an entity is touched; each matrix is
// then applied to the entities one by one. Polylines hold their arcs as bulges: Sides walks the
// sides and ArcOfBulge gives centre, radius and angles, so Limits and Draw work from the same
// arcs. Draw follows the order of the list, and SaveToStream lets TWriter collect the whole text
// before the device gets it.
constexpr TColor GlassColor = 0xFFFFAA; // RGB(170, 255, 255)
constexpr double BaselineOfBox = 0.81;  // baseline below the top of a text's box, to the box's height

double Normal(double degrees) { // 0 up to 360
    double a = std::fmod(degrees, 360);
    return a < 0 ? a + 360 : a;
}

double Sweep(double from, double to) { // counter-clockwise; equal angles are the whole circle
    // From 350 to 10 the difference is -340, which Normal makes 20.
    double a = Normal(to - from);
    return a == 0 ? 360 : a;
}

TKSPointD OnCircle(double x, double y, double radius, double degrees) {
    double a = qDegreesToRadians(degrees);
    return {x + radius * std::cos(a), y + radius * std::sin(a)};
}

struct TArc { // counter-clockwise from the first angle to the second
    double X, Y, Radius, From, To;
};

// The centre lies on the perpendicular through the middle of the chord, side times the chord's
// length away from it. From (0, 0) to (2, 0) with bulge 0.5, side is 0.375, the centre (1, 0.75)
// and the radius 1.25, so the arc dips to y = -0.5. The bulge must not be 0, which would divide by
// zero; the callers test it first.
TArc ArcOfBulge(const TEntitateDXF::TVarf& p, const TEntitateDXF::TVarf& q, double bulge) {
    double dx = q.X - p.X, dy = q.Y - p.Y, side = (1 - bulge * bulge) / (4 * bulge);
    TArc a{(p.X + q.X) / 2 - dy * side, (p.Y + q.Y) / 2 + dx * side, 0, 0, 0};
    a.Radius = std::hypot(p.X - a.X, p.Y - a.Y);
    a.From = qRadiansToDegrees(std::atan2(p.Y - a.Y, p.X - a.X));
    a.To = qRadiansToDegrees(std::atan2(q.Y - a.Y, q.X - a.X));
    // A negative bulge runs clockwise from p to q. TArc is counter-clockwise only, so the arc is
    // held from q to p, and Draw reverses its points again.
    if (bulge < 0) std::swap(a.From, a.To);
    return a;
}

// Calls segment(p, q, bulge) for every side of a polyline or area; a side without length has no bulge.
template <class F>
void Sides(const TEntitateDXF& e, F&& segment) {
    const size_t n = e.Varfuri.size();
    for (size_t i = 0; i + 1 < n || (i < n && e.Inchisa && n > 1); ++i) {
        const TEntitateDXF::TVarf &p = e.Varfuri[i], &q = e.Varfuri[(i + 1) % n];
        segment(p, q, p.X != q.X || p.Y != q.Y ? p.Bulge : 0);
    }
}

TLimite Limits(const std::vector<TEntitateDXF>& entities) {
    TLimite all;
    auto include = [&all](const TLimite& l) {
        all.Include({l.XMin, l.YMin});
        all.Include({l.XMax, l.YMax});
    };
    auto arc = [&](const TArc& a) { // by its angles: the ends of an arc that is nearly closed tell nothing
        all.Include(OnCircle(a.X, a.Y, a.Radius, a.From));
        all.Include(OnCircle(a.X, a.Y, a.Radius, a.To));
        const TKSPointD outermost[] = {
            {a.X + a.Radius, a.Y}, {a.X, a.Y + a.Radius}, {a.X - a.Radius, a.Y}, {a.X, a.Y - a.Radius}};
        // The outermost point of a quarter counts when the arc passes it: from 45 to 135 degrees
        // the sweep is 90; the top lies 45 after the start and counts, the rightmost point 315
        // after it and does not.
        for (int quarter = 0; quarter < 4; ++quarter)
            if (Normal(90 * quarter - a.From) <= Sweep(a.From, a.To)) all.Include(outermost[quarter]);
    };
    auto circle = [&](const TEntitateDXF& e) { include({e.X1 - e.Raza, e.Y1 - e.Raza, e.X1 + e.Raza, e.Y1 + e.Raza}); };
    for (const TEntitateDXF& e : entities) {
        switch (e.Tip) {
        case tedLinie: all.Include({e.X2, e.Y2}); [[fallthrough]];
        case tedText: all.Include({e.X1, e.Y1}); break;
        case tedCerc: circle(e); break;
        case tedArc: arc({e.X1, e.Y1, e.Raza, e.Unghi1, e.Unghi2}); break;
        case tedPolilinie:
        case tedPlin:
            for (const TEntitateDXF::TVarf& v : e.Varfuri) all.Include({v.X, v.Y});
            Sides(e, [&](auto& p, auto& q, double bulge) {
                if (bulge != 0) arc(ArcOfBulge(p, q, bulge));
            });
        }
    }
    return all;
}

// All commands are turned into matrices before the caller applies the first, so a bad one raises
// its exception while the drawing is still as it was.
std::vector<QTransform> ReadCommands(const QStringList& commands) {
    std::vector<QTransform> result;
    for (const QString& c : commands) {
        if (c == u"X")
            result.emplace_back(-1, 0, 0, 1, 0, 0);
        else if (c == u"Y")
            result.emplace_back(1, 0, 0, -1, 0, 0);
        else if (c == u"D")
            result.emplace_back(0, 1, 1, 0, 0, 0);
        else {
            const QStringList numbers = c.mid(1).split(u',');
            std::optional<double> dx, dy;
            if (c.startsWith(u'T') && numbers.size() == 2) {
                dx = TextInFloat(numbers[0], FormatInvariant());
                dy = TextInFloat(numbers[1], FormatInvariant());
            }
            if (!dx || !dy) throw Exception(u"Unknown TNVDXF.Add() transform command \"%1\""_s.arg(c));
            result.push_back(QTransform::fromTranslate(*dx, *dy));
        }
    }
    return result;
}

// Takes the smallest sum of squared differences of the three colour bytes; of equally near entries
// the first in CuloriDXF wins.
int NearestColor(TColor color) {
    auto distance = [rgb = ColorToRGB(color)](const TCuloareDXF& c) {
        int sum = 0;
        for (int shift : {0, 8, 16}) {
            int d = (rgb >> shift & 0xFF) - (c.Culoare >> shift & 0xFF);
            sum += d * d;
        }
        return sum;
    };
    return std::ranges::min_element(CuloriDXF, {}, distance)->Numar;
}

// Collects the DXF text pair by pair. The type of the value picks the Pair overload: an int is
// written whole, a double with up to six decimals in the invariant format.
class TWriter {
public:
    QByteArray Text;

    void Pair(int code, const QString& value) {
        Text += QByteArray::number(code).rightJustified(3) + "\r\n" + TextInANSI(value) + "\r\n";
    }
    void Pair(int code, double value) { Pair(code, FormatFloat(u"0.######"_s, value, FormatInvariant())); }
    void Pair(int code, int value) { Pair(code, QString::number(value)); }
    void Point(int code, double x, double y) {
        Pair(code, x);
        Pair(code + 10, y);
    }
    void Begin(const char* type, const TEntitateDXF& e) {
        Pair(0, QString::fromLatin1(type));
        Pair(8, u"0"_s);
        Pair(62, NearestColor(e.Culoare));
    }
    void Entity(const TEntitateDXF& e);
};

void TWriter::Entity(const TEntitateDXF& e) {
    switch (e.Tip) {
    case tedLinie:
        Begin("LINE", e);
        Point(10, e.X1, e.Y1);
        Point(11, e.X2, e.Y2);
        return;
    case tedCerc:
    case tedArc:
        Begin(e.Tip == tedArc ? "ARC" : "CIRCLE", e);
        Point(10, e.X1, e.Y1);
        Pair(40, e.Raza);
        if (e.Tip == tedArc) Pair(50, e.Unghi1), Pair(51, e.Unghi2);
        return;
    case tedText: {
        QString text = e.Text;
        for (QChar& c : text)
            if (c < u' ') c = u' '; // a line break would end the pair
        Begin("TEXT", e);
        Point(10, e.X1, e.Y1);
        Pair(40, e.Raza);
        Pair(1, text);
        Pair(50, e.Unghi1);
        return;
    }
    case tedPlin:
    case tedPolilinie: {
        const size_t n = e.Varfuri.size();
        const bool straight = std::ranges::all_of(e.Varfuri, [](auto& v) { return v.Bulge == 0; });
        // SOLID holds three or four straight corners. Other areas go out as a closed POLYLINE,
        // their outline.
        if (e.Tip == tedPlin && straight && (n == 3 || n == 4)) {
            Begin("SOLID", e);
            int code = 10;
            // The corners go out zigzag, as Shape in the reader expects them: a square 0, 1, 2, 3
            // is written 0, 1, 3, 2, and a triangle 0, 1, 2, 2.
            for (size_t i : {size_t(0), size_t(1), n - 1, size_t(2)}) // a triangle's last corner stands twice
                Point(code++, e.Varfuri[i].X, e.Varfuri[i].Y);
            return;
        }
        Begin("POLYLINE", e);
        Pair(66, 1); // vertices follow
        Point(10, 0, 0);
        Pair(70, e.Inchisa || e.Tip == tedPlin ? 1 : 0);
        for (const TEntitateDXF::TVarf& v : e.Varfuri) {
            Pair(0, u"VERTEX"_s);
            Pair(8, u"0"_s);
            Point(10, v.X, v.Y);
            if (v.Bulge != 0) Pair(42, v.Bulge);
        }
        Pair(0, u"SEQEND"_s);
        Pair(8, u"0"_s);
    }
    }
}

} // namespace

void TEntitateDXF::Transform(const QTransform& t) {
    const double scale = std::sqrt(std::abs(t.determinant()));
    const bool mirrored = t.determinant() < 0;
    const double turn = qRadiansToDegrees(std::atan2(t.m12(), t.m11())); // where the X axis goes
    // A circle stays one only if the images of both axes are equally long and at right angles.
    // Otherwise it becomes points at most 5 degrees apart: 72 for a circle, closed without
    // repeating the first, 19 for an arc of 90 degrees. They are computed from the old centre and
    // mapped below like other vertices, so this must come before map moves X1 and Y1.
    if ((Tip == tedCerc || Tip == tedArc) &&
        (std::abs(std::hypot(t.m11(), t.m12()) - std::hypot(t.m21(), t.m22())) > 1e-9 * scale ||
         std::abs(t.m11() * t.m21() + t.m12() * t.m22()) > 1e-9 * scale * scale)) {
        const double sweep = Tip == tedCerc ? 360 : Sweep(Unghi1, Unghi2);
        const int steps = std::max(1, int(std::ceil(sweep / 5)));
        Inchisa = sweep == 360;
        for (int i = 0; i < steps + (Inchisa ? 0 : 1); ++i) {
            TKSPointD p = OnCircle(X1, Y1, Raza, Unghi1 + sweep * i / steps);
            Varfuri.push_back({p.X, p.Y, 0});
        }
        Tip = tedPolilinie;
    }
    auto map = [&t](double& x, double& y) { t.map(x, y, &x, &y); };
    map(X1, Y1);
    map(X2, Y2);
    for (TVarf& v : Varfuri) {
        map(v.X, v.Y);
        // Mirrored, an arc that ran counter-clockwise to the next vertex runs clockwise.
        if (mirrored) v.Bulge = -v.Bulge;
    }
    Raza *= scale;
    if (Tip == tedArc) {
        // Mirroring reverses the direction, so the ends change places. An arc from 0 to 90 under
        // "X" has turn 180 and becomes 180 - 90 = 90 to 180 - 0 = 180.
        if (mirrored) std::swap(Unghi1, Unghi2);
        Unghi1 = Normal(turn + (mirrored ? -Unghi1 : Unghi1));
        Unghi2 = Normal(turn + (mirrored ? -Unghi2 : Unghi2));
    } else if (Tip == tedText && !mirrored) {
        Unghi1 = Normal(Unghi1 + turn);
    }
}

const TEntitateDXF& TNVDXF::GetEntity(int i) const {
    if (i < 0 || i >= Count()) throw EArgumentOutOfRangeException(u"The drawing has no entity %1."_s.arg(i));
    return FEntitati[size_t(i)];
}

TRectDXF TNVDXF::GetLimits() const {
    const TLimite l = Limits(FEntitati);
    if (l.XMin > l.XMax) return {};
    return {l.XMin, l.YMax, l.XMax, l.YMin};
}

void TNVDXF::DrawLINE(double x1, double y1, double x2, double y2) {
    TEntitateDXF line;
    line.X1 = x1, line.Y1 = y1, line.X2 = x2, line.Y2 = y2;
    Add(std::move(line));
}

// The pane goes in first, so that its outline is drawn over it. The corners must follow each other
// round the edge.
void TNVDXF::AddGlass4(const TKSPointD& p1, const TKSPointD& p2, const TKSPointD& p3, const TKSPointD& p4) {
    TEntitateDXF pane;
    pane.Tip = tedPlin;
    pane.Inchisa = true;
    pane.Culoare = GlassColor;
    const TKSPointD corners[] = {p1, p2, p3, p4};
    for (const TKSPointD& p : corners) pane.Varfuri.push_back({p.X, p.Y, 0});
    Add(std::move(pane));
    for (int i = 0; i < 4; ++i) DrawLINE(corners[i].X, corners[i].Y, corners[(i + 1) % 4].X, corners[(i + 1) % 4].Y);
}

void TNVDXF::Transform(const QTransform& t) {
    for (TEntitateDXF& e : FEntitati) e.Transform(t);
}

void TNVDXF::Translate(double dx, double dy) { Transform(QTransform::fromTranslate(dx, dy)); }

// x becomes Left + Right - x: with limits from 10 to 30, 10 goes to 30 and 12 to 28.
void TNVDXF::MirrorCenterX() {
    const TRectDXF l = GetLimits();
    Transform(QTransform(-1, 0, 0, 1, l.Left + l.Right, 0));
}

void TNVDXF::MirrorCenterY() {
    const TRectDXF l = GetLimits();
    Transform(QTransform(1, 0, 0, -1, 0, l.Top + l.Bottom));
}

void TNVDXF::Transform(const QStringList& comenzi) {
    for (const QTransform& t : ReadCommands(comenzi)) Transform(t);
}

void TNVDXF::CutPasteEntities(TNVDXF& sursa, const QStringList& comenzi) {
    sursa.Transform(comenzi);
    // Moving a drawing into itself would end with Clear emptying it, so here the transform is all
    // there is to do.
    if (&sursa == this) return;
    if (FEntitati.empty())
        FEntitati.swap(sursa.FEntitati);
    else
        std::move(sursa.FEntitati.begin(), sursa.FEntitati.end(), std::back_inserter(FEntitati));
    sursa.Clear();
}

void TNVDXF::AddFromStream(QIODevice& sursa, const QStringList& comenzi, const QString& nume) {
    // The result is dropped: the call only makes a bad command raise its exception before the
    // device is read and the log written.
    ReadCommands(comenzi);
    TDXFCitit read = CitesteDXF(sursa.readAll());
    if (!read.Problema.isEmpty()) {
        const auto* file = qobject_cast<QFileDevice*>(&sursa);
        const QString name = !nume.isEmpty() ? nume : file ? file->fileName() : u"(without name)"_s;
        TNVLog::ScrieInLog(u"DXF drawing %1: %2"_s.arg(name, read.Problema));
    }
    TNVDXF drawing;
    drawing.FEntitati = std::move(read.Entitati);
    CutPasteEntities(drawing, comenzi);
}

void TNVDXF::Draw(TVCLCanvasEml& suprafata, int depX, int depY, double scara, double DPI) const {
    const double z = DPI / 25.4 * scara; // pixels per millimetre
    auto pixel = [&](double x, double y) { return QPointF(depX + x * z, depY - y * z); };
    auto pixels = [&](TArrayOfTPointF& points, const TArc& a, bool backwards) { // the pixels' Y runs downwards
        TArrayOfTPointF arc;
        const QPointF centre = pixel(a.X, a.Y);
        PuncteArc(arc, -a.From, -Sweep(a.From, a.To), a.Radius * z, {centre.x(), centre.y()});
        // ArcOfBulge gives the arc of a negative bulge from q to p; reversed, its points continue
        // the polyline from p.
        if (backwards) std::reverse(arc.begin(), arc.end());
        points += arc;
    };
    auto lines = [&](const TArrayOfTPointF& points) {
        for (qsizetype i = 1; i < points.size(); ++i) suprafata.Line(points[i - 1], points[i]);
    };

    const TVCLPenEml pen = suprafata.FKSPen;
    const TVCLBrushEml brush = suprafata.FKSBrush;
    suprafata.FKSPen = {};
    for (const TEntitateDXF& e : FEntitati) {
        suprafata.FKSPen.SetColor(e.Culoare);
        suprafata.FKSPen.SetStyle(e.Tip == tedPlin ? psClear : psSolid);
        suprafata.FKSBrush.SetColor(e.Culoare);
        suprafata.FKSBrush.SetStyle(e.Tip == tedPlin ? bsSolid : bsClear);
        TArrayOfTPointF points;
        switch (e.Tip) {
        case tedLinie: suprafata.Line(pixel(e.X1, e.Y1), pixel(e.X2, e.Y2)); break;
        case tedArc:
        case tedCerc: {
            const bool whole = e.Tip == tedCerc || Sweep(e.Unghi1, e.Unghi2) == 360;
            // Equal angles are what Sweep takes as the whole circle, so a circle and an arc closed
            // by its angles take the same path.
            pixels(points, {e.X1, e.Y1, e.Raza, e.Unghi1, whole ? e.Unghi1 : e.Unghi2}, false);
            if (whole)
                suprafata.PolygonF(points);
            else
                lines(points);
            break;
        }
        case tedPolilinie:
        case tedPlin:
            if (!e.Varfuri.empty()) points += pixel(e.Varfuri[0].X, e.Varfuri[0].Y);
            Sides(e, [&](auto& p, auto& q, double bulge) {
                if (bulge != 0) pixels(points, ArcOfBulge(p, q, bulge), bulge < 0);
                points += pixel(q.X, q.Y);
            });
            if (e.Inchisa || e.Tip == tedPlin)
                suprafata.PolygonF(points);
            else
                lines(points);
            break;
        case tedText: {
            // From the height of the capitals to that of the font: capitals of 8.64 pixels give an
            // em of 12 pixels, which at 96 dpi is size 9.
            const double em = e.Raza * z / CapitalsOfEm;
            TVCLCanvasEml texte(suprafata);
            texte.SetCanvasDPI(suprafata.FCanvasDPI); // a picture measures its fonts at 96 dpi, whatever its own are
            texte.FKSFont = suprafata.FKSFont;
            texte.FKSFont.SetColor(e.Culoare);
            texte.FKSFont.SetSize(int(std::lround(std::clamp(em * 72 / suprafata.FCanvasDPI, 1., 10'000.))));
            const QPointF at = pixel(e.X1, e.Y1);
            // The entity holds the baseline, TextOut is given the top of the box: with a text
            // height of 20 the top lies 16.2 pixels higher.
            const double top = at.y() - BaselineOfBox * texte.TextHeight(e.Text);
            // Keeps the rounding to int below within its range; a position that is not a number
            // fails the test too.
            if (std::abs(at.x()) < 1e6 && std::abs(top) < 1e6)
                texte.TextOut(int(std::lround(at.x())), int(std::lround(top)), e.Text);
        }
        }
    }
    suprafata.FKSPen = pen;
    suprafata.FKSBrush = brush;
}

void TNVDXF::SaveToStream(QIODevice& destinatie) const {
    TWriter w;
    auto section = [&w](const char* name) {
        w.Pair(0, u"SECTION"_s);
        w.Pair(2, QString::fromLatin1(name));
    };
    section("HEADER");
    w.Pair(9, u"$ACADVER"_s);
    // This version is below AC1021, from which on the reader takes texts as UTF-8, so what TWriter
    // puts out in ANSI is read back as ANSI.
    w.Pair(1, u"AC1009"_s);
    w.Pair(0, u"ENDSEC"_s);
    section("ENTITIES");
    for (const TEntitateDXF& e : FEntitati) w.Entity(e);
    w.Pair(0, u"ENDSEC"_s);
    w.Pair(0, u"EOF"_s);
    if (destinatie.write(w.Text) != w.Text.size())
        throw Exception(u"The drawing cannot be written: %1"_s.arg(destinatie.errorString()));
}
