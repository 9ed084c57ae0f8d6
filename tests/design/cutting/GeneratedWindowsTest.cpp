// Windows of many outlines with bars at random, from fixed seeds. What their pieces measure must not depend on how a window
// was made, and nothing lies outside the frame.
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/model/ring/Rama.h"
#include "tests/design/cutting/CuttingFixture.h"
#include "tests/design/support/ShapedWindow.h"

#include <random>

namespace {

// Makes plans from seeds, builds each as a window and checks that its parts are the same when it
// is mirrored, recoloured or given its bars in reverse order. A TPlan holds only what is needed to
// build, so Mirrored can change it without a window. Build turns it into a window, PartsOf cuts
// the order and reduces panes and pieces to TPart values, and ExpectSame compares two such lists
// without regard to their order. PartsOf copies what it reads, because the next run on the engine
// replaces the table.
struct TPlan {
    struct TBar { // across the whole window; it ends at the bars that were there before it
        bool Upright;
        double At;
    };
    std::vector<TTestCorner> Corners;
    std::vector<TBar> Bars;
    TKSPointD Sash;
    TModDeschidere Mode = mdOBS;
    double Width = 0;
};

TPlan RandomPlan(unsigned seed) {
    std::mt19937 random(seed);
    // Both bounds can occur. The remainder of the raw mt19937 output is the same with each
    // standard library, which the standard distributions do not promise, so a seed always means
    // the same plan.
    const auto between = [&](int low, int high) { return double(low + int(random() % unsigned(high - low + 1))); };
    const double w = between(1000, 2400), h = between(1300, 2300), x = between(300, int(w) - 300),
                 y = between(150, int(h) - 800);
    const std::vector<TTestCorner> outlines[] = {
        {{0, 0}, {w, 0}, {w, h}, {0, h}},                        // rectangle
        {{0, y}, {w, 0}, {w, h}, {0, h}},                        // one slope
        {{0, y}, {x, 0}, {w, y}, {w, h}, {0, h}},                // gable
        {{0, 0}, {x, 0}, {w, y}, {w, h}, {0, h}},                // a corner cut off
        {{x, 0}, {w, h}, {0, h}},                                // triangle
        {{0, y, std::min(y, w / 2), 1}, {w, y}, {w, h}, {0, h}}, // arch, up to a half circle
        {{0, w / 2, w / 2, 1}, {w, w / 2, w / 2, 1}},            // circle
        {{w / 4, 0}, {w - w / 4, 0}, {w, h / 2}, {w - w / 4, h}, {w / 4, h}, {0, h / 2}},
    };
    TPlan plan;
    // The seeds take the eight outlines in turn, so 160 of them try each one 20 times.
    plan.Corners = outlines[seed % std::size(outlines)];
    plan.Width = w;
    const double height = std::ranges::max(plan.Corners, {}, &TTestCorner::Y).Y;
    for (int bars = int(between(0, 4)); bars > 0; --bars) {
        const bool upright = between(0, 1) > 0;
        plan.Bars.push_back({upright, between(200, int(upright ? w : height) - 200)});
    }
    // Bars stand at whole numbers; the half keeps this point from lying on one, also after
    // mirroring.
    plan.Sash = {between(300, int(w) - 300) + 0.5, between(300, int(height) - 300) + 0.5};
    plan.Mode = between(0, 1) > 0 ? mdOBS : mdOBD;
    return plan;
}

TPlan Mirrored(TPlan plan) {
    // The copy is needed because the loop overwrites the corners it would still have to read.
    const std::vector<TTestCorner> corners = plan.Corners;
    const size_t count = corners.size();
    for (size_t i = 0; i < count; ++i) { // side i is the mirrored side -i
        // Mirroring turns the direction around, so the corners are taken backwards to stay
        // clockwise. With four corners, new side 0 starts at old corner 1 and takes the arch of
        // side 0; new side 1 starts at old corner 0 and takes the arch of side 3.
        const TTestCorner &start = corners[(count + 1 - i) % count], &side = corners[(count - i) % count];
        plan.Corners[i] = {plan.Width - start.X, start.Y, side.Arch, side.Direction};
    }
    for (TPlan::TBar& bar : plan.Bars)
        if (bar.Upright) bar.At = plan.Width - bar.At;
    plan.Sash.X = plan.Width - plan.Sash.X;
    plan.Mode = plan.Mode == mdOBS ? mdOBD : mdOBS;
    return plan;
}

TFereastraUsa& Build(TComandaCFU& order, const TPlan& plan) {
    TFereastraUsa& window = AddShapedWindow(order, plan.Corners);
    // Each bar works on a copy of the list of openings, because dividing changes that list during
    // the loop.
    for (const auto& [upright, at] : plan.Bars)
        for (TOchi* opening : std::vector(window.OchiuriCuGeamSort())) {
            const double x = opening->Left() + opening->FWidth / 2, y = opening->Top() + opening->FHeight / 2;
            if (upright && at > opening->Left() && at < opening->Right()) DivideAlong(window, {at, y}, {at, y + 1});
            if (!upright && at > opening->Top() && at < opening->Bottom()) DivideAlong(window, {x, at}, {x + 1, at});
        }
    // The sash comes last, so its point picks one of the openings that the bars have left.
    return PutSash(window, plan.Sash.X, plan.Sash.Y, plan.Mode);
}

// A cut piece or a pane. Its joints are measured from its middle, clockwise around the opening beside them.
struct TPart {
    std::string Name;
    std::vector<double> Sizes, Joints;
};

bool AreSame(const TPart& a, const TPart& b) {
    const auto near = [](double x, double y) { return std::abs(x - y) < 0.2; };
    return a.Name == b.Name && std::ranges::equal(a.Sizes, b.Sizes, near) &&
           std::ranges::equal(a.Joints, b.Joints, near);
}

void PrintTo(const TPart& part, std::ostream* out) {
    *out << part.Name << testing::PrintToString(part.Sizes) << testing::PrintToString(part.Joints);
}

void ExpectSame(std::vector<TPart> parts, std::vector<TPart> due) {
    std::erase_if(parts, [&](const TPart& part) {
        const auto twin = std::ranges::find_if(due, [&](const TPart& other) { return AreSame(part, other); });
        // The comma expression takes the twin out of due and yields true. Each part thus uses up
        // its own twin: three equal parts against two leave one over.
        return twin != due.end() && (due.erase(twin), true);
    });
    EXPECT_TRUE(parts.empty() && due.empty())
        << testing::PrintToString(parts) << "\ninstead of " << testing::PrintToString(due);
}

std::vector<TPart> PartsOf(TComandaCFU& order, TFereastraUsa& window, bool mirrored = false) {
    std::vector<TPart> parts;
    for (TOchi* pane : window.OchiuriCuGeamSort()) {
        const TDimensiuniOchi size = pane->DeterminaDimensiuniCotaGeam();
        // The area in square metres is multiplied by 1000, so that the common tolerance of 0.2
        // means 0.0002 square metres.
        parts.push_back({"pane", {size.Width, size.Height, pane->SuprafataMP_Geam() * 1000}, {}});
    }
    const TCuttingList list(order);
    TKSClientDataSet rows;
    rows.CloneCursor(list.Engine.DateList()->cdsDimDebGen, true);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto number = [&](const QString& field) { return rows.FieldByName(field).AsFloat(); };
        const double length = number(u"LungP"_s), inner = number(u"LungPInterior"_s);
        // Mirroring swaps the ends A and B, so the angles are compared as smaller and larger.
        const auto [angle1, angle2] = std::minmax({number(u"UnghiA"_s), number(u"UnghiB"_s)});
        TPart part{rows.FieldByName(u"CodP"_s).AsString().toStdString(),
                   {length, number(u"LungPTotal"_s), inner, number(u"LungO"_s), angle1, angle2},
                   {}};
        // Those of a bar count from the middle of its cuts.
        const bool isBar = rows.FieldByName(u"Ordine"_s).AsInteger() == odBandou;
        // With cuts of 1000 and 900 the middle lies at 475; other pieces take half their length.
        const double middle = (isBar ? (length + inner) / 2 : length) / 2;
        // A mirrored piece is measured from its other end. At a length of 1006 a joint at 303 lies
        // at -200 from the middle, its mirror image at 703 lies at 200, and the changed sign makes
        // them equal.
        for (const QString& field : {u"LegT1"_s, u"LegT2"_s})
            for (const QString& joint : rows.FieldByName(field).AsString().split(u';', Qt::SkipEmptyParts))
                part.Joints.push_back((joint.section(u',', 0, 0).toDouble() - middle) * (mirrored ? -1 : 1));
        // The two faces share one list and mirroring reverses it, so only sorted joints can be
        // compared.
        std::ranges::sort(part.Joints);
        parts.push_back(part);
    }
    return parts;
}

// Returns how far a point lies inside a convex outline.
double Depth(const TFormaNereg& outline, TKSPointD point) {
    double depth = std::numeric_limits<double>::infinity();
    for (const TLatura* side : outline) {
        double toSide = DistantaCuSemnPunctDreapta(point, side->P1(), side->P2());
        // Between the chord and its arch a point is beyond the chord but still inside. The larger
        // of the two distances counts it as such; this holds for arches that bend outwards, as
        // those of the plans do.
        if (side->AreBolta()) toSide = std::max(toSide, side->RazaCerc() - DistantaPuncte(point, side->PCentruCerc()));
        depth = std::min(depth, toSide);
    }
    return depth;
}

// The frame's glass line lies 48 inside, a sash 36.
void ExpectInsideTheFrame(TFereastraUsa& window) {
    // The start and the middle of each side suffice, since a side ends where the next one starts.
    const auto check = [&](const TFormaNereg& part, double depth) {
        for (const TLatura* side : part)
            for (const TKSPointD point : {side->P1(), side->PMijlocPeBolta()})
                EXPECT_GT(Depth(*window.FFormaNereg, point), depth - 0.1) << point.X << ", " << point.Y;
    };
    for (TOchi* pane : window.OchiuriCuGeamSort()) check(*pane->FFormaNC_Geam, 48);
    for (TRama* sash : window.CcvSort()) check(*sash->FN(), 36);
}

TEST_F(Cutting, GeneratedWindowsDependOnlyOnTheirShape) {
    constexpr int Count = 160;
    int made = 0;
    for (int seed = 0; seed < Count; ++seed) {
        SCOPED_TRACE(seed);
        TPlan plan = RandomPlan(unsigned(seed));
        const auto order = NewOrder(*Engine), mirrored = NewOrder(*Engine), reversed = NewOrder(*Engine);
        TFereastraUsa* window = nullptr;
        // Only the first building may be refused. Once the plan has worked, a refusal of its
        // mirrored or reversed form leaves the test as an exception and fails it.
        try {
            window = &Build(*order, plan);
        } catch (const EDesignRefused&) {
            continue; // a bar or the sash has no room
        }
        ++made;
        ExpectInsideTheFrame(*window);
        std::vector<TPart> parts = PartsOf(*order, *window);
        {
            SCOPED_TRACE("mirrored");
            ExpectSame(PartsOf(*mirrored, Build(*mirrored, Mirrored(plan)), true), parts);
        }
        {
            SCOPED_TRACE("in another colour");
            // The recoloured window takes the place of the first one in the order, so it is read
            // back from there below. Positions count from 1 here, but from 0 in FerestreUsi.
            order->SetFereastraUsaDupaPozitie(
                1, Engine->SchimbCul()->SchimbaCuloareFerUsa(*window, {u"Maro"_s}, opSchimbCul, nullptr));
            ExpectSame(PartsOf(*order, *order->FerestreUsi(0)), parts);
        }
        {
            SCOPED_TRACE("the last bar first");
            std::ranges::reverse(plan.Bars);
            std::vector<TPart> others = PartsOf(*reversed, Build(*reversed, plan));
            // Finds out whether the plan has both upright and lying bars. Only then can bars cross
            // and their pieces depend on the order; panes, frame and sash are still compared. This
            // block cuts down parts and reverses the plan, so it has to be the last.
            if (std::ranges::adjacent_find(plan.Bars, std::ranges::not_equal_to(), &TPlan::TBar::Upright) !=
                plan.Bars.end()) // where two cross, the first one runs through
                for (auto* list : {&parts, &others})
                    std::erase_if(*list, [](const TPart& part) { return part.Name == "B60"; });
            ExpectSame(others, parts);
        }
    }
    // If most plans were refused, the loop would pass while checking next to nothing.
    EXPECT_GT(made, Count / 2);
}

} // namespace
