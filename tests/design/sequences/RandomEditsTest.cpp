// Random edits of a window, from fixed seeds. Many are refused; whatever happens, the window stays whole, and its order comes
// back from its file. NV_SEQUENCES tells how many to run, NV_FIRST_SEED where to begin: run thousands under the sanitizers.
#include "design/model/Clonare.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Exception.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <QLineF>
#include <QPolygonF>
#include <gtest/gtest.h>
#include <random>
#include <set>

namespace {

// Builds a nested text for failure messages: the start point of each side, with ^ after an arched
// one, then the children in brackets of their own. A childless triangle reads "(0,0 800,0 0,600
// )". It follows FOchiuri alone, so the inside of a sash has to be printed separately.
std::string Outlines(const TOchi& opening) {
    QString text = u"("_s;
    for (const TLatura* side : *opening.FFormaNereg)
        text += u"%1,%2%3 "_s.arg(side->P1().X).arg(side->P1().Y).arg(side->FHBolta != 0 ? u"^"_s : QString());
    std::string all = text.toStdString();
    for (const auto& child : opening.FOchiuri) all += Outlines(*child);
    return all + ")";
}

// Arches as many short lines.
QPolygonF Polygon(const TFormaNereg& shape) {
    QPolygonF polygon;
    for (const TLatura* side : shape) {
        const QLineF chord(side->P1().X, side->P1().Y, side->P2().X, side->P2().Y);
        polygon << chord.p1();
        // A straight side gives just its start point: the next side brings its end, and
        // containsPoint closes the outline after the last one.
        if (side->NuAreBolta()) continue;
        const QPointF centre(side->PCentruCerc().X, side->PCentruCerc().Y);
        // The vector (dy, -dx) is square to the chord and as long as it, so dividing by the length
        // leaves just the arch height. From (0,400) to (800,400) with height 400 and direction 1
        // it gives (0,-400), and the apex is (400,0).
        const QPointF apex =
            chord.center() + QPointF(chord.dy(), -chord.dx()) * side->FDirBolta * side->FHBolta / chord.length();
        // The points are taken on the two lines through the apex, not on the chord. In a
        // semicircle the chord runs through the centre, where a radius would have no length and no
        // direction to stretch.
        for (const QLineF& half : {QLineF(chord.p1(), apex), QLineF(apex, chord.p2())})
            for (int i = 1; i <= 20; ++i) {
                QLineF radius(centre, half.pointAt(i / 20.0));
                radius.setLength(side->RazaCerc());
                polygon << radius.p2();
            }
    }
    return polygon;
}

// Every point of the opening lies under its profiles, under a bar, or in exactly one child. (Areas would not do: where a bar
// covers a corner, the child's outline runs on under it.)
void CheckChildrenFill(TOchi& opening) {
    const QPolygonF whole = Polygon(*opening.FFormaNereg);
    std::vector<QPolygonF> children;
    for (const auto& child : opening.FOchiuri) children.push_back(Polygon(*child->FFormaNereg));
    const auto inside = [](const QPolygonF& polygon, QPointF point) {
        return polygon.containsPoint(point, Qt::OddEvenFill);
    };
    const QRectF box = whole.boundingRect();
    // The 81 samples sit slightly off the middle of their cells: in a box 900 wide the columns are
    // at 47, 147, 247 and so on. The centre column lies at 4.47/9 of the width, just beside the
    // middle, where an even division would put its bar.
    constexpr int Grid = 9, Rim = 20;
    for (int i = 0; i < Grid * Grid; ++i) {
        const QPointF point =
            box.topLeft() + QPointF(box.width() * (i % Grid + 0.47), box.height() * (i / Grid + 0.53)) / Grid;
        // A point is skipped if a step of 20 both across and down, in one of the four diagonal
        // directions, leaves the outline.
        const auto nearRim = [&](QPointF step) { return !inside(whole, point + step * Rim); };
        const auto underBar = [&](const TImpartLat& bar) {
            return DistantaPunctEcuatie({point.x(), point.y()}, bar.DreaptaImp) <= bar.Profil.C_Total;
        };
        if (std::ranges::any_of(std::array<QPointF, 4>{{{-1, -1}, {-1, 1}, {1, -1}, {1, 1}}}, nearRim) ||
            std::ranges::any_of(opening.FFormaNereg->FDimImpartLat, underBar))
            continue;
        // A count of 0 means a gap between the children, 2 an overlap. The assertion leaves this
        // function at the first bad point.
        ASSERT_EQ(std::ranges::count_if(children, [&](const QPolygonF& child) { return inside(child, point); }), 1)
            << point.x() << ',' << point.y() << " in " << Outlines(opening);
    }
}

// Walks the tree, and returns a line for each opening.
void CheckOpening(TOchi& opening, std::set<TOchi*>& openings, std::set<TRama*>& rings, QStringList& lines,
                  bool roomy = true) {
    openings.insert(&opening);
    // These lines are compared as text between two copies of a window, so sizes are rounded to
    // whole units. Adding 1 keeps an edge at -0.2 from printing as "-0" where its twin prints "0":
    // both give "1". A mode of -1 stands for no sash.
    lines << u"%1: %2 %3 %4 %5, %6 children, mode %7"_s.arg(opening.FNrOchi)
                 .arg(opening.Left() + 1, 0, 'f', 0)
                 .arg(opening.Top() + 1, 0, 'f', 0)
                 .arg(opening.FWidth, 0, 'f', 0)
                 .arg(opening.FHeight, 0, 'f', 0)
                 .arg(opening.NrOchiuri())
                 .arg(opening.FRama ? int(opening.FModDeschidere) : -1);
    // An opening is either divided or holds a sash. Further division goes on in the sash's own
    // opening, which is reached through FRama and not through FOchiuri.
    EXPECT_FALSE(opening.FRama && opening.EOchiImpartit());
    EXPECT_EQ(int(opening.FFormaNereg->FDimImpartLat.size()), std::max(opening.NrOchiuri() - 1, 0));
    // The model takes any size; where the profiles leave no room, there is nothing to add up.
    roomy = roomy && opening.SuprafataMP() > 0.1 && std::min(opening.FWidth, opening.FHeight) > 300;
    for (const auto& child : opening.FOchiuri) {
        EXPECT_EQ(child->FParinteOchi, &opening);
        CheckOpening(*child, openings, rings, lines, roomy);
    }
    if (opening.EOchiImpartit()) {
        if (roomy) CheckChildrenFill(opening);
    } else if (TRama* sash = opening.FRama.get()) {
        rings.insert(sash);
        EXPECT_EQ(sash->FParinteOchi, &opening);
        // The sash's opening may have between 0.45 and 1.25 times the area of the one around it.
        EXPECT_TRUE(!roomy || std::abs(sash->FOchi->SuprafataMP() / opening.SuprafataMP() - 0.85) < 0.4)
            << Outlines(opening) << Outlines(*sash->FOchi);
        CheckOpening(*sash->FOchi, openings, rings, lines, roomy);
    } else if (roomy) {
        EXPECT_LT(opening.SuprafataMP_Geam(), opening.SuprafataMP()) << Outlines(opening);
    }
}

// Checks one whole window and returns its description, which callers compare across cloning or
// saving. It uses EXPECT throughout, because the ASSERT macros cannot be used in a function that
// returns a value.
QString CheckWindow(TFereastraUsa& window) {
    std::set<TOchi*> openings;
    // The walk adds only sashes, so the outer frame has to be there from the start for the
    // comparison with FRame to come out even.
    std::set<TRama*> rings{window.FToc.get()};
    QStringList lines;
    CheckOpening(*window.OchiRadacina(), openings, rings, lines);
    EXPECT_NEAR(window.OchiRadacina()->FWidth, window.Width(), 0.01);
    EXPECT_NEAR(window.OchiRadacina()->FHeight, window.Height(), 0.01);
    // The window keeps flat lists beside the tree. Each must hold exactly what the walk reached:
    // an opening left behind by an edit fails here, and so does one that was never registered.
    EXPECT_TRUE(std::ranges::is_permutation(openings, window.FOchiuri));
    EXPECT_TRUE(std::ranges::is_permutation(rings, window.FRame));
    // Edits and selections address an opening by its number, so two with the same number could not
    // be told apart.
    std::set<int> numbers;
    for (const TOchi* opening : openings) numbers.insert(opening->FNrOchi);
    EXPECT_EQ(numbers.size(), openings.size());
    return lines.join(u'\n');
}

// One random window and the edits made on it, all drawn from a single generator. An added or
// removed draw shifts every later one, so a seed then stands for a different sequence.
class TSequence {
public:
    explicit TSequence(unsigned seed) : FRandom(seed) {
        const int width = Between(500, 2600), height = Between(600, 2400);
        switch (Between(0, 3)) {
        // The arch rises at most half the width, a semicircle, and the height grows by that same
        // half. At width 1000 the rise is 50 to 500 and 500 is added, which leaves the drawn
        // height below the arch.
        case 0: AddArchedWindow(*Order, width, height + width / 2, Between(50, width / 2)); break;
        case 1: AddPanelOfTwo(*Order), FPosition = Order->Panouri(0)->FereastraUsa(Between(0, 1))->Pozitie(); break;
        default: AddFixedWindow(*Order, width, height);
        }
    }

    // Looks the window up by position on each call, because an edit may put another object there.
    // The same position also finds its counterpart in a reopened order.
    TFereastraUsa& Window(TComandaCFU& order) const { return *order.FereastraUsaDupaPozitie(FPosition); }
    TFereastraUsa& Window() const { return Window(*Order); }

    // Returns whether it was not refused.
    bool Step() {
        // Only these two exceptions count as a refusal. Anything else passes through to the test
        // and fails it.
        try {
            Edit();
            return true;
        } catch (const EMesajUtilizator&) {
        } catch (const EDesignRefused&) {
        }
        return false;
    }

    const std::unique_ptr<TComandaCFU> Order = NewOrder(SharedEngine());

private:
    // Both ends are included, and low must not exceed high: Between(0, -1) would take a remainder
    // by zero. AnyOpening therefore needs a window with at least one opening.
    int Between(int low, int high) { return low + int(FRandom() % unsigned(high - low + 1)); }
    TOchi& AnyOpening() { return *Window().FOchiuri[Between(0, int(Window().FOchiuri.size()) - 1)]; }

    void Edit() {
        TFereastraUsa& window = Window();
        const double x = Between(0, int(window.Width())), y = Between(0, int(window.Height()));
        const bool either = Between(0, 1);
        switch (Between(0, 10)) {
        case 0: return Divide(window, x, y, either);
        case 1: return Divide(window, x, y, either, Between(1, 900));
        case 2: return Divide(window, x, y, true, 0, TTipPrImplicitImpartire::Stulp);
        case 3: return DivideAslant(OpeningAt(window, x, y), {x, y});
        case 4:
        case 5: return void(PutSash(window, x, y, std::array{mdOBS, mdOBD, mdOD}[Between(0, 2)]));
        case 6:
            // A total of 500 changed by -700 would be -200; the lower limit turns that into 1.
            return Order->SetTotalWidthFerUsaPoz(FPosition, std::max(window.TotalWidth() + Between(-700, 700), 1.0));
        case 7:
            return Order->SetTotalHeightFerUsaPoz(FPosition, std::max(window.TotalHeight() + Between(-700, 700), 1.0));
        case 8:
            // The size setters below take no opening, so the position and the opening are selected
            // first.
            Order->SetPozFereastraUsaSel(FPosition);
            window.SelecteazaOchi(AnyOpening().FNrOchi);
            return either ? Order->SetWidthOchiSel(Between(50, 1500)) : Order->SetHeightOchiSel(Between(50, 1500));
        case 9: return window.SelecteazaOchi(AnyOpening().FNrOchi), window.GolesteOchiulSelectat();
        default: { // the copy takes the place of its source
            const QString before = CheckWindow(window);
            Order->SetFereastraUsaDupaPozitie(FPosition, CloneazaFereastraUsa(window, &SharedEngine(), {}));
            // The window is fetched again, since the reference taken at the start belongs to the
            // replaced source.
            EXPECT_EQ(CheckWindow(Window()).toStdString(), before.toStdString());
        }
        }
    }

    // The second point lies at least 1 to the right, so the line is never vertical and its two
    // points never coincide. Through (300,400) with draws 100 and -50 it also passes (400,350).
    void DivideAslant(TOchi& opening, TKSPointD through) {
        TImpartLat bar;
        bar.Profil = FBar;
        bar.DreaptaImp = EcuatieDreapta(through, {through.X + Between(1, 500), through.Y + Between(-500, 500)});
        Window().ImparteOchiNeregDupaNr(opening.FNrOchi, tinDreapta, {bar});
    }

    std::mt19937 FRandom;
    int FPosition = 1;
    // The order that supplies the profile is gone after this line; the member is a value, not a
    // reference into it.
    const TProfil FBar = AddTransomOverSash(*NewOrder(SharedEngine())).OchiRadacina()->ProfilBandou(0);
};

TEST(RandomEdits, LeaveTheWindowWhole) {
    constexpr int Steps = 12;
    const int first = qEnvironmentVariableIntValue("NV_FIRST_SEED");
    // An unset variable reads as 0. That suits the first seed, but the count has to be tested for
    // presence to get its default of 300.
    const int count = qEnvironmentVariableIsSet("NV_SEQUENCES") ? qEnvironmentVariableIntValue("NV_SEQUENCES") : 300;
    int done = 0, openings = 0;
    // Stops at the first failure, so the trace names one seed and one step. That seed in
    // NV_FIRST_SEED, with NV_SEQUENCES at 1, repeats it.
    for (int seed = first; seed < first + count && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        SharedEngine().Log.clear();
        TSequence sequence(seed);
        for (int step = 0; step < Steps && !HasFailure(); ++step) {
            SCOPED_TRACE(step);
            EXPECT_NO_THROW(done += sequence.Step());
            CheckWindow(sequence.Window());
        }
        openings += int(sequence.Window().FOchiuri.size());
        TComandaCFU reopened(&SharedEngine());
        ASSERT_NO_THROW(ASSERT_TRUE(reopened.Deschide(sequence.Order->Salveaza()).Ok));
        EXPECT_EQ(CheckWindow(sequence.Window(reopened)).toStdString(), CheckWindow(sequence.Window()).toStdString());
    }
    // Without these two limits the test would also pass if every edit were refused. The default
    // 300 sequences need more than 1800 edits carried out and more than 900 openings at the end.
    EXPECT_GT(done, count * Steps / 2) << "most edits are carried out";
    EXPECT_GT(openings, count * 3);
}

} // namespace
