// The glass optimiser: generated jobs before a checker that sees only rectangles, small jobs by hand, stored results, tables
// and the drawing.
#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "design/optimisation/glass/OptiGeam.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestCutting.h"

#include <QDataStream>
#include <QPainter>
#include <gmock/gmock.h>
#include <random>

namespace Geamuri {
namespace {

// Position and size as they lie on the sheet, after turning. Right edges are taken as x + width,
// because QRect::right() is one less.
struct TPlaced {
    int Number;
    QRect Place;
};

constexpr int Leftover = -1; // in place of a piece's number

// Walks the tree of cuts and turns relative steps into positions. A step without a piece is a leaf
// and becomes a leftover unless it has no area. A step with a piece must have both rests, as they
// are followed without a check.
void Collect(const TPasTaiere& step, QPoint origin, int blade, std::vector<TPlaced>& placed) {
    if (!step.Geam) {
        if (step.X > 0 && step.Y > 0) placed.push_back({Leftover, {origin, QSize(step.X, step.Y)}});
        return;
    }
    const QSize size = step.Rotit ? QSize(step.Geam->Y, step.Geam->X) : QSize(step.Geam->X, step.Geam->Y);
    placed.push_back({step.Geam->NrCrt, {origin, size}});
    // The rests begin one blade width past the piece. For a 500x400 piece and a blade of 3 they
    // start at (503,0) and (0,403).
    const QPoint right = origin + QPoint(size.width() + blade, 0), above = origin + QPoint(0, size.height() + blade);
    // Rest1 lies across the first cut: to the right after a vertical one, above after a horizontal
    // one. Rest2 takes the other place.
    Collect(*step.Rest1, step.PrimaTaiere == dtVERT ? right : above, blade, placed);
    Collect(*step.Rest2, step.PrimaTaiere == dtVERT ? above : right, blade, placed);
}

std::vector<TPlaced> Placed(const TOptimizat& sheet, double blade = 0) {
    std::vector<TPlaced> placed;
    // Positions are whole millimetres, so a blade of 2.5 takes up 3.
    Collect(*sheet.PasTaiere, {}, int(std::ceil(blade)), placed);
    return placed;
}

// Straight cuts of that width from edge to edge separate all of them, so none overlap either.
bool CanBeCut(std::vector<TPlaced> pieces, double blade) {
    // The recursion ends here: a single piece needs no further cut.
    if (pieces.size() <= 1) return true;
    // The first pass looks for a vertical cut. The swap of x and y at its end lets the same code
    // look for a horizontal one.
    for (int direction = 0; direction < 2; ++direction) {
        std::ranges::sort(pieces, {}, [](const TPlaced& p) { return p.Place.x(); });
        int end = 0;
        for (auto next = pieces.begin() + 1; next != pieces.end(); ++next) {
            // The farthest edge so far has to be kept, since a long piece that starts early can
            // reach past the ones sorted after it.
            end = std::max(end, next[-1].Place.x() + next[-1].Place.width());
            // The first gap found is enough: a cut that crosses no piece cannot spoil a later one,
            // so no other choice has to be tried. Both halves hold at least one piece, so the
            // recursion ends.
            if (end + blade <= next->Place.x())
                return CanBeCut({pieces.begin(), next}, blade) && CanBeCut({next, pieces.end()}, blade);
        }
        for (TPlaced& p : pieces) p.Place = {p.Place.y(), p.Place.x(), p.Place.height(), p.Place.width()};
    }
    return false;
}

// One job with a single glass type F4, whose pieces are numbered from 0 in the order of the sizes.
// The callbacks hold the address of this object, so it must stay where it was built. They return
// the current stock, so a test may still change Sheets and Remnants before Run.
struct TJob {
    explicit TJob(const std::vector<QSize>& sizes, TArrayOfTCoala sheets = {{3000, 2000, 100}})
        : Sizes(sizes), Sheets(std::move(sheets)) {
        for (int i = 0; i < std::ssize(sizes); ++i)
            Base.AdaugaGeamLaListaInit(u"F4"_s, u"Float"_s, u"Comandă"_s, u"F%1"_s.arg(i + 1), i, sizes[i].width(),
                                       sizes[i].height(), sgTermopan);
        Glass().StocColi = 100;
        // A stepping clock instead of real time keeps the time limits repeatable, which the exact
        // duration expected further down depends on.
        Optimiser.FCeas = SteppingClock(10);
        Optimiser.OnGetListaColi = [this](auto&&...) { return Sheets; };
        Optimiser.OnGetListaResturi = [this](auto&&...) { return Remnants; };
        Optimiser.DoShowMessage = [this](const QString& text) { Messages << text; };
    }

    // Looked up anew on each call, because loading stored results replaces the list.
    TGeamOpti& Glass() { return Base.ListaGeamuri.at(0); }

    // "r1000x900: 0@0,0 | 3000x2000: 1@0,0 2t@500,0": pieces by number, "t" when they lie across.
    QString Run(int time = 500, int nesting = 100, int sheetsExpected = 0) {
        // Each run starts with a fresh initialisation; the stock taken for an earlier run is not
        // used again.
        Optimiser.Initializari(Base, nesting, nullptr, false);
        Optimiser.OptimizeazaGeamDupaIndex(0, time, 10, sheetsExpected, false);
        QStringList sheets;
        for (const TOptimizat& sheet : Glass().Opti) {
            sheets << (sheet.Coala ? u"%1x%2:"_s : u"r%1x%2:"_s).arg(sheet.X).arg(sheet.Y);
            for (const auto& [number, place] : Placed(sheet, Glass().Setari.GrosimeDisc))
                if (number != Leftover)
                    sheets.last() += (place.size() == Sizes[number] ? u" %1@%2,%3"_s : u" %1t@%2,%3"_s)
                                         .arg(number)
                                         .arg(place.x())
                                         .arg(place.y());
        }
        return sheets.join(u" | "_s);
    }

    // Judges a plan from its geometry and the stock alone, without asking the optimiser. An empty
    // list means that the plan holds. Sheets needs at least one entry, as its first one is taken
    // for the main format.
    QStringList Faults() {
        const TSetariProfile& rules = Glass().Setari;
        QStringList faults;
        std::vector<int> seen(Sizes.size());
        // Sheets and remnants of equal size are counted apart, and entries of the same size are
        // added together.
        std::map<std::tuple<bool, int, int>, int> stock;
        for (const TCoala& sheet : Sheets) stock[{true, sheet.X, sheet.Y}] += sheet.NrBuc;
        for (const TRest& rest : Remnants) stock[{false, rest.X, rest.Y}] += rest.NrBuc;
        for (const TOptimizat& sheet : Glass().Opti) {
            // A size that is not in stock starts at 0, so its first use already gives -1 and a
            // fault.
            if (--stock[{sheet.Coala, sheet.X, sheet.Y}] < 0) faults << u"not in stock"_s;
            const std::vector<TPlaced> placed = Placed(sheet, rules.GrosimeDisc);
            // A sheet without a piece also counts as a fault. Leftovers are passed on too, so they
            // must be separable like the pieces.
            if (!sheet.PasTaiere->Geam || !CanBeCut(placed, rules.GrosimeDisc)) faults << u"cannot be cut"_s;
            for (const auto& [number, place] : placed) {
                if (!QRect(0, 0, sheet.X, sheet.Y).contains(place)) faults << u"%1 is off the sheet"_s.arg(number);
                if (number == Leftover) continue;
                ++seen[number];
                // The transposed size is accepted only if the settings allow turning.
                if (place.size() != Sizes[number] && !(rules.Rotire && place.size() == Sizes[number].transposed()))
                    faults << u"%1 has another size"_s.arg(number);
            }
        }
        for (int i = 0; i < std::ssize(Sizes); ++i) {
            const auto named = [&](QSize size) {
                // The optimiser names a piece that it leaves out by its size, so equal pieces
                // share a message.
                return Messages.filter(u"Geam %1x%2 dep"_s.arg(size.width()).arg(size.height())).size();
            };
            const auto fits = [&](QSize size) { // on the main format, which never runs out
                // A strip beside the piece is either absent or wide enough to break off. With a
                // minimum of 20 on a 3000 sheet, 2980 leaves 20 and fits, while 2990 leaves 10 and
                // does not.
                const auto breaks = [&](int strip) { return strip == 0 || (strip > 0 && strip >= rules.LatMinTaiere); };
                return breaks(Sheets[0].X - size.width()) && breaks(Sheets[0].Y - size.height());
            };
            const QSize turned = rules.Rotire ? Sizes[i].transposed() : Sizes[i];
            // A piece may be missing only if a message names it and it fits the main format in
            // neither position. A message alone does not excuse one that fits.
            const bool excused = (named(Sizes[i]) || named(turned)) && !fits(Sizes[i]) && !fits(turned);
            if (seen[i] != 1 && !(seen[i] == 0 && excused)) faults << u"%1 is cut %2 times"_s.arg(i).arg(seen[i]);
        }
        return faults;
    }

    std::vector<QSize> Sizes;
    TArrayOfTCoala Sheets;
    TArrayOfTRest Remnants;
    TOptiGeamBaza Base;
    TOptiGeam Optimiser;
    QStringList Messages;
};

// In the first case the gap of 2 equals the blade; in the second it is 1 and too narrow. The third
// has four pieces around a free middle square: none overlap, yet each straight cut from edge to
// edge would hit one.
TEST(Glass, TheCheckerRefusesOverlapsAndPinwheels) {
    EXPECT_TRUE(CanBeCut({{0, {0, 0, 5, 5}}, {1, {7, 0, 5, 2}}, {2, {7, 4, 5, 2}}}, 2));
    EXPECT_FALSE(CanBeCut({{0, {0, 0, 5, 5}}, {1, {6, 0, 5, 2}}}, 2));
    EXPECT_FALSE(CanBeCut({{0, {0, 0, 2, 1}}, {1, {2, 0, 1, 2}}, {2, {1, 2, 2, 1}}, {3, {0, 1, 1, 2}}}, 0));
}

TEST(Glass, GeneratedJobsAreCutSoundlyAndReadBackEqual) {
    // The fixed seed repeats the same jobs, so a round named in a failure can be found again.
    std::mt19937 random(125);
    const auto upTo = [&](int most) { return int(random() % (most + 1)); };
    int remnants = 0, turned = 0, tooLarge = 0;
    for (int round = 0; round < 300; ++round) {
        std::vector<QSize> sizes;
        // One to eight groups of one to three equal pieces. Widths mostly end at 200 + 50 x 30 =
        // 1700; about one group in 21 may go up to 4200, past the 3210 sheet, so that pieces too
        // large occur as well.
        for (int i = upTo(7); i >= 0; --i)
            sizes.insert(sizes.end(), 1 + upTo(2), QSize(200 + 50 * upTo(upTo(20) ? 30 : 80), 200 + upTo(1500)));
        TJob job(sizes, {{3210, 2250, 100, u"A"_s}});
        // About one round in three has a second format, of which there may be none, one or two
        // sheets.
        if (upTo(2) == 0) job.Sheets.push_back({2000, 1800, upTo(2), u"B"_s});
        for (int i = upTo(3); i > 0; --i)
            job.Remnants.push_back({400 + upTo(2400), 400 + upTo(1800), i, upTo(200), upTo(2)});
        // The blade runs from 0 to 3 mm in halves, so the rounding up to whole millimetres is
        // exercised too.
        job.Glass().Setari = {upTo(10),      100 * upTo(3), 100 * upTo(5), 10 * upTo(3),
                              upTo(6) / 2.0, upTo(1) == 0,  false,         TDirPrimaTaietura(upTo(2))};
        job.Optimiser.SetEfort(1 + upTo(1));
        // Two rounds in three use a nesting of 100, the others 3 or 4.
        const QString layout = job.Run(5, upTo(2) ? 100 : 3 + upTo(1), upTo(20));
        ASSERT_EQ(job.Faults(), QStringList()) << "round " << round << ": " << layout.toStdString();
        // No other word in the layout contains a "t", so counting the letter counts the turned
        // pieces.
        remnants += job.Glass().vNrCapetiIn, turned += int(layout.count(u't')), tooLarge += int(job.Messages.size());

        const QByteArray stored = TOptiGeamBaza::WriteOptimizare(job.Glass());
        // Loading replaces the plan, so the same checks now judge what was read. Writing it again
        // must give the same bytes, which shows that nothing stored was lost.
        ASSERT_TRUE(job.Base.IncarcaListaOptimizari({stored}));
        ASSERT_EQ(job.Faults(), QStringList());
        ASSERT_EQ(TOptiGeamBaza::WriteOptimizare(job.Glass()), stored);
    }
    // Guards the generator: unless remnants, turned pieces and messages each occur more than ten
    // times, the rounds have not tested them.
    EXPECT_GT(std::min({remnants, turned, tooLarge}), 10);
}

// The sheet is 3000x2000. A blade of 2.5 counts as 3: 1498 + 3 + 1499 = 3000 just fits, while 1499
// + 3 + 1499 = 3001 needs a second sheet. An empty layout means that the piece could not be cut.
TEST(Glass, SmallJobsGiveTheLayoutOfTheRules) {
    const struct {
        const char* Rule;
        std::vector<QSize> Pieces;
        TSetariProfile Settings;
        // At level 5 a 1000x900 piece leaves 40 % of a 1000x1500 remnant free, so a sheet is
        // taken, unless the remnant is 61 days old. At level 10 the 1000x1000 one wins with 10 %
        // waste, until one aged 400 competes.
        TArrayOfTRest Remnants;
        QString Expected;
    } cases[] = {
        {"as large as the sheet", {{3000, 2000}}, {.GrosimeDisc = 3}, {}, u"3000x2000: 0@0,0"_s},
        {"the cut is rounded up",
         {{1498, 2000}, {1499, 2000}},
         {.GrosimeDisc = 2.5},
         {},
         u"3000x2000: 1@0,0 0@1502,0"_s},
        {"and may cost a sheet",
         {{1499, 2000}, {1499, 2000}},
         {.GrosimeDisc = 2.5},
         {},
         u"3000x2000: 0@0,0 | 3000x2000: 1@0,0"_s},
        {"no strip too narrow to break off",
         {{2990, 2000}, {2980, 2000}},
         {.LatMinTaiere = 20},
         {},
         u"3000x2000: 1@0,0"_s},
        {"not turned", {{1000, 2500}}, {}, {}, u""_s},
        {"turned", {{1000, 2500}}, {.Rotire = true}, {}, u"3000x2000: 0t@0,0"_s},
        {"the largest offcut", {{1000, 1000}, {1000, 1000}}, {}, {}, u"3000x2000: 0@0,0 1@0,1000"_s},
        {"remnants first",
         {{1000, 900}, {2000, 2000}},
         {.RefolosireResturi = 10},
         {{1500, 1500, 1, 0, 1}},
         u"r1500x1500: 0@0,0 | 3000x2000: 1@0,0"_s},
        {"none at level 0", {{1000, 900}}, {}, {{1000, 900, 1, 0, 1}}, u"3000x2000: 0@0,0"_s},
        {"at level 5 not one that stays 40 % free",
         {{1000, 900}},
         {.RefolosireResturi = 5, .AruncaXsauY = 700},
         {{1000, 1500, 1, 0, 1}},
         u"3000x2000: 0@0,0"_s},
        {"unless it is old",
         {{1000, 900}},
         {.RefolosireResturi = 5, .AruncaXsauY = 700},
         {{1000, 1500, 1, 61, 1}},
         u"r1000x1500: 0@0,0"_s},
        {"the remnant with less waste",
         {{1000, 900}},
         {.RefolosireResturi = 10, .AruncaXsauY = 300},
         {{1000, 1100, 1, 0, 1}, {1000, 1000, 2, 0, 1}, {1000, 1150, 3, 0, 1}},
         u"r1000x1000: 0@0,0"_s},
        {"or a much older one",
         {{1000, 900}},
         {.RefolosireResturi = 10, .AruncaXsauY = 300},
         {{1000, 1000, 2, 0, 1}, {1000, 1150, 3, 400, 1}},
         u"r1000x1150: 0@0,0"_s},
    };
    for (const auto& test : cases) {
        TJob job(test.Pieces);
        // The settings are replaced as a whole: what a case does not name has the default of the
        // type.
        job.Glass().Setari = test.Settings;
        job.Remnants = test.Remnants;
        EXPECT_EQ(job.Run(), test.Expected) << test.Rule;
        EXPECT_EQ(job.Faults(), QStringList()) << test.Rule;
    }
}

TEST(Glass, FormatsFirstCutsAndNestingAreObeyed) {
    // The 1200x1000 format would waste least, but none are in stock. Of the others 1500x1000
    // leaves less than 3000x2000.
    EXPECT_EQ(TJob({{1000, 1000}}, {{3000, 2000, 1}, {1200, 1000, 0}, {1500, 1000, 1}}).Run(), u"1500x1000: 0@0,0"_s);
    // With a nesting of 1 the plan is one sheet with the two equal pieces, although the 1000 mm
    // strip beside them has room for 900x1000.
    EXPECT_EQ(TJob({{1000, 2000}, {1000, 2000}, {900, 1000}}).Run(500, 1), u"3000x2000: 0@0,0 1@1000,0"_s);
    for (const auto& [rule, cut] : {std::pair(ptOrizontal, dtORIZ), std::pair(ptVertical, dtVERT)}) {
        // This piece leaves a strip to the right and one above, so both first cuts are possible
        // and the rule has to decide.
        TJob job({{1500, 1000}});
        job.Glass().Setari.DirPrimaTaietura = rule;
        job.Run();
        EXPECT_EQ(job.Glass().Opti.at(0).PasTaiere->PrimaTaiere, cut);
    }
}

TEST(Glass, AStockThatRunsOutAndAStopLeaveNoHalfSolution) {
    // Each piece fills a whole sheet and there is one sheet. The plan for the first piece is not
    // kept: the result is empty, with a message and no sheet counted.
    TJob job({{3000, 2000}, {3000, 2000}}, {{3000, 2000, 1}});
    EXPECT_EQ(job.Run(), u""_s);
    EXPECT_EQ(job.Messages, QStringList{u"Nu mai exista coli in stoc!"_s});
    EXPECT_EQ(job.Glass().vNrColiIn, 0);

    TJob stopped({{3000, 2000}, {3000, 2000}});
    stopped.Optimiser.OnSetLblNrColiOptiCaption = [&](const QString& cut) {
        // The flag only ever goes up, so a later caption cannot withdraw the stop.
        stopped.Optimiser.swStopOptiComplet |= cut == u"1";
    };
    EXPECT_EQ(stopped.Run(), u""_s);

    // The user presses once, while remnants are cut and there are no sheets: neither order of the pieces is tried further.
    TJob remnantsOnly({{1000, 900}, {1000, 900}}, {});
    remnantsOnly.Remnants = {{1100, 1000, 2, 0, 1}};
    remnantsOnly.Glass().Setari.RefolosireResturi = 10;
    int solutions = 0;
    remnantsOnly.Optimiser.OnSetLblNrIncerc1Caption = [&](const QString&) { ++solutions; };
    remnantsOnly.Optimiser.OnSetLblNrColiOptiCaption = [&](const QString& cut) {
        // The press comes at one moment, the first remnant of the first solution. The flag itself
        // must then end the second order as well.
        if (cut == u"1" && solutions == 1) remnantsOnly.Optimiser.swStopOptiComplet = true;
    };
    EXPECT_EQ(remnantsOnly.Run(), u""_s);
    EXPECT_EQ(solutions, 2);
    // A stop by the user must not be reported as a stock that ran out.
    EXPECT_EQ(remnantsOnly.Messages, QStringList());
}

TEST(Glass, AStockTakenOnceServesEveryRunUntilTheNextInitialisation) {
    TJob job({{1000, 900}, {2000, 2000}});
    job.Base.AdaugaGeamLaListaInit(u"F6"_s, u"Float gros"_s, u"Comandă"_s, u"F3"_s, 2, 800, 700, sgCompAcc);
    // The constructor prepared the first glass type only, so both are set here.
    for (TGeamOpti& glass : job.Base.ListaGeamuri) glass.StocColi = 100, glass.Setari.RefolosireResturi = 10;
    QStringList asked;
    job.Optimiser.OnGetListaColi = [&](const QString& code, const QString& name, TSursaGeam source) -> TArrayOfTCoala {
        // Each request is noted, so the test can tell taking the stock from merely using it.
        asked << code + u' ' + name + u' ' + QString::number(source);
        return {{code == u"F4" ? 3000 : 2500, 2000, 1}};
    };
    job.Optimiser.OnGetListaResturi = [&](const QString& code) -> TArrayOfTRest {
        asked << code;
        if (code != u"F4") return {};
        return {{1500, 1500, 1, 0, 1}};
    };
    const auto cutFrom = [&](int glass) {
        QStringList sizes;
        // Runs one variant directly and shows only the sheets it used, not the pieces on them.
        for (const TOptimizat& sheet : job.Optimiser.RuleazaOVarianta(glass, 1, 8, 500, 10))
            sizes << (sheet.Coala ? u"%1x%2"_s : u"r%1x%2"_s).arg(sheet.X).arg(sheet.Y);
        return sizes.join(u' ');
    };
    // The expected order of requests: sheets and then remnants of the first type, followed by the
    // same for the second.
    const QStringList stockOfBoth = {u"F4 Float %1"_s.arg(sgTermopan), u"F4"_s, u"F6 Float gros %1"_s.arg(sgCompAcc),
                                     u"F6"_s};

    job.Optimiser.Initializari(job.Base, 100, nullptr, false);
    job.Optimiser.PreiaStocul();
    EXPECT_EQ(asked, stockOfBoth);
    // There is one sheet and one remnant for F4. The second run can give the same plan only if the
    // first worked on its own count.
    for (int run = 0; run < 2; ++run) { // the first uses nothing up
        EXPECT_EQ(cutFrom(0), u"r1500x1500 3000x2000"_s);
        EXPECT_EQ(cutFrom(1), u"2500x2000"_s);
    }
    EXPECT_EQ(asked, stockOfBoth);

    // Taking the stock again replaces what was held. Without a source of remnants both pieces go
    // on one sheet, 2000 + 1000 = 3000 mm side by side.
    job.Optimiser.OnGetListaResturi = {};
    job.Optimiser.PreiaStocul();
    EXPECT_EQ(cutFrom(0), u"3000x2000"_s);

    // The initialisation drops the stock. The variant then asks by itself, and only for the sheets
    // of its own type, as remnants have no callback now.
    job.Optimiser.Initializari(job.Base, 100, nullptr, false);
    asked.clear();
    cutFrom(1);
    EXPECT_EQ(asked, stockOfBoth.mid(2, 1));
}

// Some of the sixteen solutions for a job need more sheets than the best one.
TEST(Glass, ThePlanThatTheSheetsSufficeForIsKept) {
    std::mt19937 random(9);
    int tooFew = 0;
    for (int round = 0; round < 30; ++round) {
        std::vector<QSize> sizes(12);
        for (QSize& size : sizes) size = QSize(400 + random() % 1300, 400 + random() % 1000);
        TJob plenty(sizes);
        // The first run, with plenty of sheets, finds how many the best plan needs. The second
        // gets exactly that many.
        plenty.Run();
        const int needed = plenty.Glass().vNrColiIn;
        TJob tight(sizes, {{3000, 2000, needed}});
        // Counts the solutions that ran out. They must neither replace the good plan nor leave a
        // message.
        tight.Optimiser.OnRefaceNrBareRamaseInStoc = [&] { tooFew += tight.Optimiser.swNuMaiExistaColiInStoc(); };
        tight.Run();
        EXPECT_EQ(tight.Glass().vNrColiIn, needed);
        EXPECT_EQ(tight.Messages, QStringList());
        EXPECT_EQ(tight.Faults(), QStringList());
    }
    // Without a single solution that ran out, the rounds would prove nothing.
    EXPECT_GT(tooFew, 0);
}

TEST(Glass, ASearchEndsAtItsLevelOrItsTime) {
    // The first piece leaves 7.5 % and the second 1 %.
    TJob job({{2775, 2000}, {2970, 2000}}, {{3000, 2000, 5}});
    job.Glass().Setari.AruncaXsauY = 100;
    // The search is driven directly here: settings and pieces once, then a new rectangle before
    // each search.
    TCautareAranjare search;
    search.FSetari = job.Glass().Setari;
    search.PreiaPiesele(job.Glass().ListaInit);
    // Level 8 is content with the 7.5 % that the first piece leaves and stops there. Level 7 is
    // not, so it goes on to the piece of 2970.
    for (const auto& [level, width] : {std::pair(8, 2775), std::pair(7, 2970)}) {
        search.IncepeDreptunghiul(3000, 2000, true);
        search.CautaPeCoala(level, false);
        EXPECT_EQ(search.Imp.SupUtil, width * 2000);
    }

    std::vector<QSize> many;
    // Twelve different widths allow so many arrangements that the search of a sheet meets its time
    // limit.
    for (int i = 0; i < 12; ++i) many.push_back({300 + i, 400});
    TJob endless(many);
    QString caption;
    int timeouts = 0, solutions = 0;
    endless.Optimiser.OnSetLblNrIncerc1Caption = [&](const QString& text) { caption = text; };
    endless.Optimiser.OnStopCoala = [&] { ++timeouts; };
    endless.Optimiser.OnRefaceNrBareRamaseInStoc = [&] { ++solutions; };
    endless.Run();
    EXPECT_EQ(caption, u"Solutii in 312 ms.:"_s);
    // The time limit ends the search of a sheet, not the run: all sixteen solutions are still
    // made.
    EXPECT_EQ(solutions, 16);
    EXPECT_GT(timeouts, 0);
}

// The second search knows both pieces but is first held to the one already placed, 2000 x 1900 =
// 3800000 mm². With filling, the 900x900 piece goes into the 1000 mm strip beside it and adds
// 810000.
TEST(Glass, ASecondSearchKeepsToThePiecesOfTheFirstAndThenFillsTheLargestLeftover) {
    TCautareAranjare search;
    search.PreiaPiesele({{.X = 2000, .Y = 1900}});
    search.IncepeDreptunghiul(3000, 2000, true);
    search.CautaPeCoala(0, false);
    search.PreiaPiesele({{.X = 2000, .Y = 1900}, {.X = 900, .Y = 900}});
    for (const bool fill : {false, true}) {
        // Needed before each search, or the first pass could already take the new piece.
        search.RestrangeLaAranjare();
        search.CautaPeCoala(0, fill);
        EXPECT_EQ(search.Imp.SupUtil, 3800000 + (fill ? 810000 : 0));
    }
}

// The rule weighs a smaller largest offcut against a bigger second one: against {100}, {96, 30}
// wins, but {95, 30} gives up too much and {96, 24} gains too little. One offcut replaces two only
// for a clear gain: {111} beats {100, 30}, {110} does not.
TEST(Glass, OfLayoutsWithEqualGlassTheOffcutsDecide) {
    const auto layout = [](std::vector<qint64> offcuts) {
        // The count is taken before the list is padded to three with zeros, or it would be 3 for
        // each layout. The offcuts have to be given largest first and can be three at most.
        const int count = int(offcuts.size());
        offcuts.resize(3);
        return TStatisticiAranjare{1, count, offcuts[0] + offcuts[1] + offcuts[2], offcuts[0], offcuts[1]};
    };
    // Kept layout, candidate, and whether the candidate wins.
    const std::tuple<std::vector<qint64>, std::vector<qint64>, bool> cases[] = {
        {{}, {1}, true},
        {{}, {}, false},
        {{100}, {101}, true},
        {{100}, {100, 1}, true},
        {{100}, {96, 30}, true},
        {{100}, {95, 30}, false},
        {{100}, {96, 24}, false},
        {{100, 30}, {111}, true},
        {{100, 30}, {110}, false},
        {{100, 50}, {120}, false},
        {{100, 30}, {110, 20}, true},
        {{100, 30, 1}, {110, 20}, false},
        {{100, 30}, {100, 30, 1}, true},
        {{100, 30}, {99, 58}, true},
        {{100, 30}, {98, 90}, false},
        {{100, 30, 5}, {124}, true},
        {{100, 30, 5}, {123}, false},
        {{100, 30, 5}, {100, 30, 6}, true},
        {{100, 30, 5}, {100, 30}, false},
        {{100, 30, 5}, {100, 30, 5}, false},
    };
    for (const auto& test : cases) {
        const auto& [kept, candidate, wins] = test;
        EXPECT_EQ(layout(candidate).MaiBunaDecat(layout(kept)), wins) << &test - cases;
    }
}

// A sheet of 1 mm height with a piece of 1 mm² before each offcut.
TOptimizat SheetWith(const std::vector<int>& offcuts) {
    TOptimizat sheet{.X = 1000, .Y = 1, .Coala = true, .PasTaiere = std::make_unique<TPasTaiere>()};
    // Only walks along the chain; each step is owned by the one before it.
    TPasTaiere* step = sheet.PasTaiere.get();
    for (const int area : offcuts) {
        step->Geam = std::make_unique<TDeOptimizat>(TDeOptimizat{.X = 1, .Y = 1});
        // The offcut hangs on Rest2 and the chain goes on through Rest1, whose last step stays
        // without a piece. An offcut of 0 therefore still adds a piece and its cuts.
        step->Rest2 = std::make_unique<TPasTaiere>();
        step->Rest2->X = area, step->Rest2->Y = 1;
        step = (step->Rest1 = std::make_unique<TPasTaiere>()).get();
    }
    return sheet;
}

// A second sheet loses even with larger offcuts. With equal sheets, {112} beats {100, 30} but
// {110} does not, and {91, 20} beats {100} while {91, 19} does not.
TEST(Glass, OfSolutionsFewerSheetsWinAndThenTheOffcuts) {
    const std::tuple<std::vector<int>, std::vector<int>, int, bool> cases[] = {
        {{100}, {900}, 2, false},    {{100}, {101}, 1, true},      {{100}, {100, 1}, 1, true},
        {{100}, {100}, 1, false},    {{100, 30}, {110}, 1, false}, {{100, 30}, {112}, 1, true},
        {{100, 20}, {110}, 1, true}, {{100}, {91, 20}, 1, true},   {{100}, {90, 30}, 1, false},
        {{100}, {91, 19}, 1, false}, {{100, 0}, {100}, 1, true}, // fewer cuts
    };
    for (const auto& test : cases) {
        const auto& [kept, offered, sheets, wins] = test;
        TJob job({{1, 1}});
        // Prepares the optimiser to be offered solutions without running a search.
        job.Optimiser.InitializariSuplimentar(job.Base, 100);
        for (const bool second : {false, true}) {
            TListaOptimizata solution;
            // Built one by one and moved, because a sheet owns its tree of cuts and cannot be
            // copied.
            for (int i = second ? sheets : 1; i > 0; --i) solution.push_back(SheetWith(second ? offered : kept));
            // The remnant code serves as a label here: 0 for the first solution, 1 for the second.
            // It shows which one was kept.
            solution[0].CodRest = second;
            job.Optimiser.OferaSolutie(0, std::move(solution));
        }
        EXPECT_EQ(job.Glass().Opti.at(0).CodRest == 1, wins) << &test - cases;
    }
    TListaOptimizata third;
    third.push_back(SheetWith({0}));
    third[0].X = 3;
    // A piece of 1 on a sheet of 3 wastes two thirds. This loss is relative to the sheet, not to
    // the glass used, and has four decimals.
    EXPECT_EQ(StatisticiSolutie(third, {}).Pierdere, 66.6667);
}

// ---- Stored results ----

// One sheet with one piece, written field by field as that version has them.
QByteArray StoredResult(int version, int firstChild = 1, int nodes = 3, double date = 45000.5) {
    // The result is a tree of three steps. The turned 900x500 piece takes 500x900; with the blade
    // of 2.5 counted as 3, 3000 - 503 = 2497 stays to the right and 2000 - 903 = 1097 above.
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    // QDataStream writes big-endian unless told otherwise.
    out.setByteOrder(QDataStream::LittleEndian);
    out << "Optimizare 0"_ba + char('0' + version);
    if (version == 9) out << 2;
    // Versions 7 and 8 hold the source in one byte, version 9 in four. The same 2 is read as
    // sgTermopan in the former and as sgCompAcc in the latter.
    if (version == 7 || version == 8) out << quint8(2);
    out << "F4"_ba
        << "Sticl\xE3"_ba << 5 << 0 << 4 << 100 << 200 << 20;
    if (version >= 2) out << 2.5;
    out << true;
    if (version >= 3) out << 2;
    out << 1 << 3000 << 2000 << 0 << true;
    if (version >= 8) out << "CO"_ba;
    out << nodes << 3000 << 2000 << 0 << true << 900 << 500 << "c"_ba
        << "d"_ba
        << ""_ba << 7;
    if (version >= 4)
        out << quint8('B') << "t"_ba
            << ""_ba
            << "n"_ba;
    if (version >= 5) out << 33;
    for (int i = 0; version >= 6 && i < 7; ++i) out << QByteArray::number(i);
    // The two numbers after the direction are the places of the rests in the list of steps. The
    // leaves below have -1 for both.
    out << true << quint8(dtVERT) << firstChild << 2 << 0;
    out << 2497 << 2000 << -1 << false << false << false << -1 << -1 << 1;
    out << 500 << 1097 << -1 << false << false << false << -1 << -1 << 2;
    out << 1.5 << 91.0 << 0 << 2 << 1 << 0;
    if (version >= 4) out << 2;
    out << 2500 << 12 << date;
    return bytes;
}

TEST(GlassFormat, EveryVersionIsReadAndTheLastWritten) {
    for (int version = 1; version <= 9; ++version) {
        SCOPED_TRACE(version);
        TGeamOpti glass;
        ASSERT_TRUE(TOptiGeamBaza::ReadOptimizare(StoredResult(version), glass));
        const TDeOptimizat& piece = glass.ListaInit.at(0);
        // The height 1097 is in the last step, and the number and date follow the tree, so a field
        // read with the wrong width would shift them.
        EXPECT_EQ(
            std::tuple(glass.Denumire, glass.NrOpti, glass.DataOpti.ToDouble(), glass.Opti.at(0).PasTaiere->Rest2->Y),
            std::tuple(u"Sticlă"_s, 12, 45000.5, 1097));
        EXPECT_EQ(glass.SursaGeam, version == 9 ? sgCompAcc : version >= 7 ? sgTermopan : sgStraturi);
        // Each comparison is true from the version that introduced the field; before that the
        // field must keep its default.
        EXPECT_EQ(std::tuple(glass.Setari.GrosimeDisc > 0, glass.Setari.DirPrimaTaietura == ptVertical,
                             piece.Fata == u'B', piece.CodCicluProd == 33, piece.ObsOchi == u"6",
                             glass.Opti[0].CodCoala == u"CO"),
                  std::tuple(version >= 2, version >= 3, version >= 4, version >= 5, version >= 6, version >= 8));
        // Writing uses the form of version 9 whatever was read, so only that version gives its own
        // bytes back.
        EXPECT_EQ(TOptiGeamBaza::WriteOptimizare(glass) == StoredResult(9), version == 9);
    }
}

TEST(GlassFormat, ADamagedResultGivesOneErrorAndNoGlassTypes) {
    const QByteArray good = StoredResult(9);
    TOptiGeamBaza base;
    // An empty entry is not damage: it is passed over and reported by the false result, while the
    // good ones around it are loaded.
    EXPECT_FALSE(base.IncarcaListaOptimizari({good, {}, good}));
    EXPECT_EQ(base.ListaGeamuri.size(), 2);

    // The child numbers cover the root itself, the same step twice, one past the last of three
    // steps, and none although the step has a piece. The counts of steps are 0, far more than the
    // bytes hold, and negative.
    std::vector damaged{StoredResult(0),
                        StoredResult(9, 0),
                        StoredResult(9, 2),
                        StoredResult(9, 3),
                        StoredResult(9, -1),
                        StoredResult(9, 1, 0),
                        StoredResult(9, 1, 1 << 30),
                        StoredResult(9, 1, -1),
                        StoredResult(9, 1, 3, 2958466), // the day after 9999-12-31
                        StoredResult(9, 1, 3, -1e9)};
    // The good result cut short at each length. Length 0 is left out, as an empty entry is not an
    // error.
    for (int size = 1; size < good.size(); ++size) damaged.push_back(good.first(size));
    for (const QByteArray& bytes : damaged) {
        // The damaged result follows a good one, to show that what was already loaded is dropped
        // as well.
        EXPECT_THROW(base.IncarcaListaOptimizari({good, bytes}), EOptimizareDeteriorata) << &bytes - damaged.data();
        EXPECT_TRUE(base.ListaGeamuri.empty());
    }
}

// ---- Tables and drawing ----

TEST(GlassTables, SheetsUnitsPiecesAndOffcutsAreListed) {
    TJob job({{1000, 900}, {2000, 1900}});
    // Strips under 200 mm are waste: the 100 mm beside both pieces are not listed, and only the
    // 1000x2000 offcut of the sheet is.
    job.Glass().Setari = {.RefolosireResturi = 10, .AruncaXsauY = 200};
    job.Remnants = {{1000, 1000, 44, 0, 1}};
    job.Glass().ListaInit[0].Fata = job.Glass().ListaInit[1].Fata = u'A';
    job.Run();
    // A second glass type for the piece with number 1. The tables join its face to the unit as
    // "AB", and its row shows the width 2000 of the cut piece, not its own 5.
    job.Base.AdaugaGeamLaListaInit(u"f4"_s, {}, u"alta"_s, {}, 1, 5, 5, sgStraturi).Fata = u'B';
    job.Base.ListaGeamuri[0].NrOpti = job.Base.ListaGeamuri.at(1).NrOpti = 15;
    // Creating the tables twice shows that they are replaced and not extended.
    for (int again = 0; again < 2; ++again) job.Base.CreazaTabelToateOptimizarile(false, true);

    EXPECT_EQ(Rows(job.Base.cdsOptiGeam, u"IndiceCoala Dimensiuni CoalaNr CodRest"_s),
              u"0|Rest: 1000x1000|Nr. rest: 1|Cod rest: (44) 1|Coala: 3000x2000|Nr. coala: 1|"_s);
    EXPECT_EQ(Rows(job.Base.cdsListaTermopane, u"NrCrt Fata X"_s), u"0|A|1000 1|AB|2000"_s);
    EXPECT_EQ(Rows(job.Base.cdsListaGeamuri, u"NrCrt Fata X"_s), u"0|A|1000 1|A|2000 1|B|2000"_s);
    EXPECT_EQ(Rows(job.Base.cdsListaCapeti, u"X Y CodRest IndiceCoala"_s), u"1000|2000|-1|1"_s);
    // The number is listed once for each glass type, even when equal. The area taken is 1 m² of
    // remnant and 6 m² of sheet.
    EXPECT_EQ(std::pair(job.Base.ListaNumereOpti(), job.Glass().SupTotalIntratMP()), std::pair(u"15,15"_s, 7.0));
}

QImage Drawn(TJob& job, int dpi, double scale, QSize size) {
    TKSGraphicsGlobal graphics;
    QImage picture(size, QImage::Format_RGB32);
    // A new QImage has undefined pixels, so it needs a background before they can be counted.
    picture.fill(Qt::white);
    QPainter painter(&picture);
    job.Base.Tipareste(0, 0, graphics, painter, dpi, scale, taiNumeComDesc1NrCrtFata);
    return picture;
}

TEST(GlassDrawing, WasteIsHatchedAndPiecesAndOffcutsAreNamed) {
    // Above the piece 2250 - 2000 - 50 = 200 mm stay, less than 300 and so waste. To the right
    // 3210 - 2050 = 1160 mm stay as an offcut.
    TJob job({{2000, 2000}}, {{3210, 2250, 1}});
    job.Glass().Setari = {.AruncaXsauY = 300, .GrosimeDisc = 50};
    job.Run();
    // At 96 dpi a pixel is 25.4 / 96 mm on paper, which this scale makes 10 mm of glass. The sheet
    // takes 321x225 pixels and leaves a margin to check.
    const QImage plan = Drawn(job, 96, 25.4 / 960, {330, 230}); // a pixel is 10 mm
    // The threshold of 128 counts lines, hatching and text but not the grey of the cuts.
    const auto dark = [&](const QRect& area) {
        int count = 0;
        for (int y = area.top(); y <= area.bottom(); ++y)
            for (int x = area.left(); x <= area.right(); ++x) count += qGray(plan.pixel(x, y)) < 128;
        return count;
    };
    EXPECT_EQ(dark({321, 0, 1, 230}), 224); // the right edge
    EXPECT_EQ(dark({322, 0, 8, 230}) + dark({0, 226, 330, 4}), 0);
    // 2020 mm from the left, inside the cut that runs from 2000 to 2050.
    EXPECT_EQ(plan.pixelColor(202, 100), QColor(192, 192, 192)); // the first cut
    EXPECT_EQ(dark({2, 2, 100, 10}), 50);                        // the waste above the piece
    // These parts of the offcut and the piece lie away from their names, so a dark pixel would
    // mean hatching.
    EXPECT_EQ(dark({210, 2, 100, 60}) + dark({2, 30, 190, 60}), 0);
    // The shapes of letters depend on the fonts of the machine, so only a lower bound is checked
    // for the two names.
    EXPECT_GT(std::min(dark({40, 105, 120, 60}), dark({215, 95, 100, 55})), 50);

    // To look at: NV_GLASS_PLAN=plan.png
    if (qEnvironmentVariableIsEmpty("NV_GLASS_PLAN")) return;
    TJob shown({{1200, 900}, {1200, 900}, {700, 1300}, {650, 420}, {650, 420}, {1100, 500}, {480, 880}},
               {{3210, 2250, 1}});
    shown.Glass().Setari = {.AruncaXsauY = 250, .GrosimeDisc = 12, .Rotire = true};
    for (TDeOptimizat& piece : shown.Glass().ListaInit) piece.Fata = u'A';
    shown.Run();
    shown.Base.CreazaTabelToateOptimizarile(true, true);
    // At this scale a pixel is about 3.3 mm, so the sheet takes roughly 971x681 pixels and fits
    // the picture.
    Drawn(shown, 96, 0.08, {980, 690}).save(qEnvironmentVariable("NV_GLASS_PLAN"));
}

} // namespace
} // namespace Geamuri
