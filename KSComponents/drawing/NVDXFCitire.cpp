// Reads DXF text: lines in pairs, a group code and its value. A pair with code 0 begins an element; the pairs up to the
// next one are its fields. Blocks are kept as they stand, and placed wherever an INSERT element names them.
#include "KSComponents/drawing/NVDXFCitire.h"

#include "platform/base/Formate.h"

#include <QHash>
#include <QTransform>
#include <QtMath>
#include <numbers>

namespace {

// Small files must not fill the memory or take for ever.
constexpr size_t MostEntities = 500'000;
constexpr qint64 MostSteps = 2'000'000; // blocks and entities placed, points made
constexpr int DeepestBlock = 8;
constexpr int HighestDegree = 25; // of a spline
constexpr double Farthest = 1e12; // mm

// Thrown from anywhere in the handling of an element and caught in Read, which reports Why and
// goes on with the next element.
struct TUnreadable { // an element is left out; thrown and caught in this file
    QString Why;
};

QString Shown(QByteArrayView text) { return QString::fromLatin1(text.first(std::min<qsizetype>(text.size(), 40))); }

struct TPair {
    int Code = -1;
    QByteArrayView Value;
};

double Number(const TPair& p) {
    std::optional<double> v = TextInFloat(QString::fromLatin1(p.Value), FormatInvariant());
    if (!v || std::abs(*v) > Farthest) throw TUnreadable{u"its group %1 is \"%2\""_s.arg(p.Code).arg(Shown(p.Value))};
    return *v;
}

// ArcOfBulge divides by the bulge, so one near 0 would give an enormous radius; below 1e-9 the
// side counts as straight.
double Bulge(double b) { return std::abs(b) < 1e-9 ? 0 : b; }

// Type and the values in Fields are views into the text given to CitesteDXF and hold only while
// that text does; what is kept longer, such as names and texts, is copied.
struct TElement {
    QByteArrayView Type;
    int Line = 0;
    std::vector<TPair> Fields;

    const TPair* Find(int code) const {
        auto found = std::ranges::find(Fields, code, &TPair::Code);
        return found == Fields.end() ? nullptr : &*found;
    }
    QByteArrayView Text(int code) const {
        const TPair* p = Find(code);
        return p ? p->Value : QByteArrayView();
    }
    QByteArray Name(int code) const { return Text(code).toByteArray().toLower(); } // of blocks and layers
    double Get(int code) const {
        if (const TPair* p = Find(code)) return Number(*p);
        throw TUnreadable{u"it has no group %1"_s.arg(code)};
    }
    // The default stands in for a missing field only; a bad number still throws.
    double Get(int code, double missing) const {
        const TPair* p = Find(code);
        return p ? Number(*p) : missing;
    }
    int Whole(int code, int missing = 0) const { return int(std::clamp(Get(code, missing), -1e9, 1e9)); }
};

// The elements of a text in their order. One counts when the next has begun: before that its last value may be cut.
class TElements {
public:
    explicit TElements(QByteArrayView text) : FRest(text) {}

    // FPair still holds the code 0 pair that ended the element before; it starts this one. At the
    // first call, code -1 makes the loop skip to the first such pair. When the text runs out, the
    // element in hand is given out only if it is EOF, and clearing FPair lets the next call return
    // false.
    bool Next(TElement& e) {
        while (FPair.Code != 0)
            if (!ReadPair()) return false;
        e = {FPair.Value, FLine, {}};
        while (ReadPair()) {
            if (FPair.Code == 0) return true;
            e.Fields.push_back(FPair);
        }
        FPair = {};
        return e.Type == "EOF";
    }
    int Line() const { return FLine; }

private:
    bool ReadLine(QByteArrayView& line) {
        if (FRest.isEmpty()) return false;
        qsizetype end = 0;
        while (end < FRest.size() && FRest[end] != '\r' && FRest[end] != '\n') ++end;
        line = FRest.first(end).trimmed();
        // CR LF counts as one line end, and so does a CR or LF alone. The last line may lack its
        // end, hence the bound on the slice.
        if (FRest.sliced(end).startsWith("\r\n")) ++end;
        FRest = FRest.sliced(std::min(end + 1, FRest.size()));
        ++FLine;
        return true;
    }
    bool ReadPair() {
        do {
            QByteArrayView code;
            bool isNumber = false;
            if (!ReadLine(code)) return false;
            FPair.Code = code.toInt(&isNumber);
            // Once a code is no number, codes and values can no longer be told apart; dropping the
            // rest makes Next end, and Read reports the damage.
            if (!isNumber || !ReadLine(FPair.Value)) {
                FRest = {};
                return false;
            }
        } while (FPair.Code == 999); // a comment
        return true;
    }

    QByteArrayView FRest;
    int FLine = 0;
    TPair FPair;
};

struct TPiece { // an entity or a block, and where it goes
    TEntitateDXF Entity;
    QByteArray Block; // empty for an entity
    QTransform Placing;
};

// The pieces stay in the block's own coordinates, as one block may be placed many times in
// different ways. ToBasePoint moves the base point to (0, 0), about which INSERT scales and turns.
struct TBlock {
    std::vector<TPiece> Pieces;
    QTransform ToBasePoint;
    bool Open = false; // being placed: an INSERT of itself has no end
};

struct TLayer {
    int Color = 7;
    bool Hidden = false;
};

class TReader {
public:
    explicit TReader(const QByteArray& text) : FElements(text) {}
    TDXFCitit Read();

private:
    void Report(int line, const QString& what) {
        if (FResult.Problema.isEmpty()) FResult.Problema = u"line %1: %2"_s.arg(line).arg(what);
    }
    // The count does not go back, so once past the limit later calls throw as well and nothing
    // more is placed.
    void Step(qint64 steps = 1) {
        if ((FSteps += steps) > MostSteps) throw TUnreadable{u"the drawing is too large"_s};
    }
    void Element();
    void Piece(std::vector<TPiece>& pieces);
    void Place(const std::vector<TPiece>& pieces, const QTransform& t, int depth);
    bool Shape(TEntitateDXF& e);
    void Ellipse(TEntitateDXF& e);
    void Spline(TEntitateDXF& e);

    TElements FElements;
    TElement FElement;
    bool FUtf8 = false;
    QByteArray FSection;
    QHash<QByteArray, TLayer> FLayers;
    QHash<QByteArray, TBlock> FBlocks;
    QByteArray FBlock;               // the one being read
    std::optional<TPiece> FPolyline; // whose VERTEX elements are being read
    qint64 FSteps = 0;
    TDXFCitit FResult;
};

TDXFCitit TReader::Read() {
    bool complete = false;
    while (!complete && FElements.Next(FElement)) {
        try {
            complete = FElement.Type == "EOF";
            Element();
        } catch (const TUnreadable& e) {
            // A polyline with one bad vertex is dropped whole; its further VERTEX elements find no
            // FPolyline and are passed over.
            FPolyline.reset();
            Report(FElement.Line, u"%1 left out, %2"_s.arg(Shown(FElement.Type), e.Why));
        }
    }
    if (!complete) Report(FElements.Line(), u"the drawing is cut off or damaged there"_s);
    return std::move(FResult);
}

void TReader::Element() {
    const TElement& e = FElement;
    if (e.Type == "SECTION") {
        FSection = e.Text(2).toByteArray();
        // The header variables have no code 0 of their own, so they are all fields of the SECTION
        // element. From AC1021 on texts are UTF-8.
        if (FSection == "HEADER") // the version is the value behind its name
            for (size_t i = 0; i + 1 < e.Fields.size(); ++i)
                if (e.Fields[i].Value == "$ACADVER") FUtf8 = e.Fields[i + 1].Value.toByteArray() >= "AC1021";
    } else if (e.Type == "ENDSEC") {
        FSection.clear();
    } else if (FSection == "TABLES" && e.Type == "LAYER") {
        const int color = e.Whole(62, 7);
        // A negative color means that the layer is switched off, bit 1 of group 70 that it is
        // frozen.
        FLayers[e.Name(2)] = {std::abs(color), color < 0 || (e.Whole(70) & 1) != 0};
    } else if (FSection == "BLOCKS" && e.Type == "BLOCK") {
        FBlock = e.Name(2);
        FBlocks[FBlock] = {{}, QTransform::fromTranslate(-e.Get(10, 0), -e.Get(20, 0))};
    } else if (FSection == "BLOCKS" && e.Type != "ENDBLK") {
        // Only stored here: a block may hold an INSERT of one defined further down, which is
        // looked up when placing.
        Piece(FBlocks[FBlock].Pieces);
    } else if (FSection == "ENTITIES") {
        std::vector<TPiece> pieces;
        Piece(pieces);
        Place(pieces, {}, 0); // the blocks stand before the entities
    }
}

void TReader::Piece(std::vector<TPiece>& pieces) {
    const TElement& e = FElement;
    if (e.Type == "VERTEX") {
        if (FPolyline && !(e.Whole(70) & 16)) // 16: the frame of a spline
            FPolyline->Entity.Varfuri.push_back({e.Get(10), e.Get(20), Bulge(e.Get(42, 0))});
        return;
    }
    if (e.Type == "SEQEND") {
        if (FPolyline) pieces.push_back(std::move(*FPolyline));
        FPolyline.reset();
        return;
    }
    // Another element came before SEQEND: the unfinished polyline is dropped.
    FPolyline.reset();

    const TLayer layer = FLayers.value(e.Name(8));
    if (layer.Hidden || e.Whole(60) == 1) return;
    TPiece piece;
    // 256 means the color of the layer and is also taken when the field is missing. Numbers that
    // CuloriDXF lacks leave the entity black.
    int color = e.Whole(62, 256);
    if (color == 256) color = layer.Color;
    for (const TCuloareDXF& c : CuloriDXF)
        if (c.Numar == color) piece.Entity.Culoare = c.Culoare;

    const QTransform fromBehind = e.Get(230, 1) < 0 ? QTransform::fromScale(-1, 1) : QTransform();
    if (e.Type == "INSERT") {
        piece.Block = e.Name(2);
        // QTransform applies the left factor first: scale, turn, move, mirror. With scale 2, 90
        // degrees and (100, 0), the point (1, 0) goes to (2, 0), (0, 2) and (100, 2).
        piece.Placing = QTransform::fromScale(e.Get(41, 1), e.Get(42, 1)) * QTransform().rotate(e.Get(50, 0)) *
                        QTransform::fromTranslate(e.Get(10), e.Get(20)) * fromBehind;
        if (!piece.Block.isEmpty()) pieces.push_back(std::move(piece));
    } else if (Shape(piece.Entity)) {
        if (e.Type != "LINE" && e.Type != "ELLIPSE") piece.Placing = fromBehind; // those two have true coordinates
        if (e.Type == "POLYLINE")
            FPolyline = std::move(piece);
        else
            pieces.push_back(std::move(piece));
    }
}

// Fills the entity from the element; false for elements that draw nothing here.
bool TReader::Shape(TEntitateDXF& e) {
    const TElement& f = FElement;
    if (f.Type == "LINE") {
        e.X1 = f.Get(10), e.Y1 = f.Get(20), e.X2 = f.Get(11), e.Y2 = f.Get(21);
    } else if (f.Type == "CIRCLE" || f.Type == "ARC") {
        e.Tip = f.Type == "ARC" ? tedArc : tedCerc;
        e.X1 = f.Get(10), e.Y1 = f.Get(20), e.Raza = std::abs(f.Get(40));
        if (e.Tip == tedArc) e.Unghi1 = f.Get(50), e.Unghi2 = f.Get(51);
    } else if (f.Type == "TEXT") {
        e.Tip = tedText;
        e.X1 = f.Get(10), e.Y1 = f.Get(20), e.Raza = f.Get(40), e.Unghi1 = f.Get(50, 0);
        e.Text = FUtf8 ? QString::fromUtf8(f.Text(1)) : ANSIInText(f.Text(1).toByteArray());
    } else if (f.Type == "POLYLINE" || f.Type == "LWPOLYLINE") {
        e.Tip = tedPolilinie;
        e.Inchisa = f.Whole(70) & 1;
        if (f.Type == "LWPOLYLINE")
            for (const TPair& p : f.Fields) {
                if (p.Code == 10)
                    e.Varfuri.push_back({Number(p), 0, 0});
                else if (e.Varfuri.empty())
                    continue;
                else if (p.Code == 20)
                    e.Varfuri.back().Y = Number(p);
                else if (p.Code == 42)
                    e.Varfuri.back().Bulge = Bulge(Number(p));
            }
    } else if (f.Type == "SOLID" || f.Type == "TRACE") {
        e.Tip = tedPlin;
        e.Inchisa = true;
        // Read as 0, 1, 3, 2 they run round the edge. A triangle has its corner 3 missing or equal
        // to corner 2 and gets three vertices.
        for (int corner : {0, 1, 3, 2}) // the file has them zigzag
            if (corner != 3 || (f.Find(13) && (f.Get(13) != f.Get(12) || f.Get(23) != f.Get(22))))
                e.Varfuri.push_back({f.Get(10 + corner), f.Get(20 + corner), 0});
    } else if (f.Type == "ELLIPSE") {
        Ellipse(e);
    } else if (f.Type == "SPLINE") {
        Spline(e);
    } else {
        return false;
    }
    return true;
}

void TReader::Ellipse(TEntitateDXF& e) {
    const TElement& f = FElement;
    // (longX, longY) leads from the centre to the end of the long axis; the short axis is that
    // vector turned by 90 degrees, times ratio. With (10, 0) and ratio 0.5, an angle of 90 degrees
    // gives the point (0, 5) from the centre.
    const double x = f.Get(10), y = f.Get(20), longX = f.Get(11), longY = f.Get(21);
    const double ratio = f.Get(40) * (f.Get(230, 1) < 0 ? -1 : 1); // from behind it turns the other way round
    const double from = f.Get(41, 0), whole = 2 * std::numbers::pi;
    double sweep = std::fmod(f.Get(42, whole) - from, whole);
    // A whole turn leaves about 0 after fmod, and an end before the start a negative rest: from
    // 270 to 90 degrees, -180 becomes 180.
    if (sweep < 1e-6) sweep += whole; // files round the whole turn up or down
    e.Tip = tedPolilinie;
    e.Inchisa = sweep > whole - 1e-6;
    const int steps = std::max(1, int(std::ceil(qRadiansToDegrees(sweep) / 5 - 1e-4)));
    for (int i = 0; i < steps + (e.Inchisa ? 0 : 1); ++i) {
        const double a = from + sweep * i / steps, c = std::cos(a), s = std::sin(a) * ratio;
        e.Varfuri.push_back({x + c * longX - s * longY, y + c * longY + s * longX, 0});
    }
}

// A B-spline as a polyline with 8 points per span of its knots.
void TReader::Spline(TEntitateDXF& e) {
    struct TPoint {
        double X, Y, W;
    };
    std::vector<double> knots, weights;
    std::vector<TPoint> control;
    for (const TPair& p : FElement.Fields) {
        if (p.Code == 40) knots.push_back(Number(p));
        if (p.Code == 41) weights.push_back(Number(p));
        if (p.Code == 10) control.push_back({Number(p), 0, 1});
        if (p.Code == 20 && !control.empty()) control.back().Y = Number(p);
    }
    const int degree = FElement.Whole(71), count = int(control.size());
    // The scheme below indexes the knots and its array d without checks of its own and relies on
    // these: a cubic with 4 control points needs 8 knots, none smaller than the one before.
    if (degree < 1 || degree > HighestDegree || count <= degree || int(knots.size()) != count + degree + 1 ||
        !std::ranges::is_sorted(knots))
        throw TUnreadable{u"its knots and control points do not belong together"_s};
    // With weights the points are carried as (X * W, Y * W, W) and divided by W at the end; if the
    // counts differ, each weight stays 1.
    if (weights.size() == control.size())
        for (int i = 0; i < count; ++i) control[i] = {control[i].X * weights[i], control[i].Y * weights[i], weights[i]};

    e.Tip = tedPolilinie;
    auto add = [&](int span, double t) { // de Boor's scheme
        TPoint d[HighestDegree + 1];
        std::copy_n(control.begin() + span - degree, degree + 1, d);
        // j runs downwards because d[j] needs d[j - 1] from the round before. low is at most the
        // start of the span and high at least its end, so a span with length keeps the divisor
        // above 0.
        for (int r = 1; r <= degree; ++r)
            for (int j = degree; j >= r; --j) {
                const double low = knots[size_t(j + span - degree)], high = knots[size_t(j + 1 + span - r)];
                const double a = (t - low) / (high - low);
                d[j] = {d[j - 1].X + a * (d[j].X - d[j - 1].X), d[j - 1].Y + a * (d[j].Y - d[j - 1].Y),
                        d[j - 1].W + a * (d[j].W - d[j - 1].W)};
            }
        if (d[degree].W != 0) e.Varfuri.push_back({d[degree].X / d[degree].W, d[degree].Y / d[degree].W, 0});
    };
    int last = degree;
    for (int span = degree; span < count; ++span) {
        const double from = knots[size_t(span)], to = knots[size_t(span) + 1];
        if (!(from < to)) continue;
        Step(8);
        for (int i = 0; i < 8; ++i) add(span, from + (to - from) * i / 8);
        last = span;
    }
    // Each span leaves out its end, which the next one begins with; the last end is added here.
    // Knots 0, 0, 0, 0, 1, 1, 1, 1 of a cubic have one span with length: 8 points and this one.
    if (!e.Varfuri.empty()) add(last, knots[size_t(last) + 1]);
}

void TReader::Place(const std::vector<TPiece>& pieces, const QTransform& t, int depth) {
    for (const TPiece& piece : pieces) {
        Step(1 + qint64(piece.Entity.Varfuri.size()));
        const QTransform placing = piece.Placing * t;
        if (!piece.Block.isEmpty()) {
            auto block = FBlocks.find(piece.Block);
            // Open catches a block that contains itself, directly or through others; only this
            // INSERT is skipped, its neighbours are still placed.
            if (block == FBlocks.end() || block->Open || depth == DeepestBlock) {
                Report(FElements.Line(),
                       u"block \"%1\" left out, it is %2"_s.arg(
                           Shown(piece.Block), block == FBlocks.end() ? u"missing"_s : u"inside itself or too deep"_s));
                continue;
            }
            block->Open = true;
            // With base point (10, 5) and insertion at (100, 50), the block's point (12, 5) goes
            // to (2, 0) and on to (102, 50).
            Place(block->Pieces, block->ToBasePoint * placing, depth + 1);
            block->Open = false;
            continue;
        }
        if (FResult.Entitati.size() >= MostEntities) throw TUnreadable{u"it has too many entities"_s};
        FResult.Entitati.push_back(piece.Entity);
        TEntitateDXF& e = FResult.Entitati.back();
        if (!placing.isIdentity()) e.Transform(placing);
        // Written as a negation so that a value that is not a number counts as far too. Numbers
        // were bounded when read, but scales multiply from block to block.
        auto far = [](double v) { return !(std::abs(v) <= Farthest); };
        if (far(e.X1) || far(e.Y1) || far(e.X2) || far(e.Y2) || far(e.Raza) ||
            std::ranges::any_of(e.Varfuri, [&](auto& v) { return far(v.X) || far(v.Y); })) {
            FResult.Entitati.pop_back();
            Report(FElement.Line, u"an entity left out that lies beyond all bounds"_s);
        }
    }
}

} // namespace

TDXFCitit CitesteDXF(const QByteArray& text) { return TReader(text).Read(); }
