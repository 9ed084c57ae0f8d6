// One variant of the bar packing on jobs worked out by hand, its search beside a plain one, and the choice between variants.
#include "tests/design/optimisation/Bars.h"

#include <random>

namespace {

// A full bar, stocked in hundreds by default so that a job runs out only where a case gives its
// own count.
TNrBuc Bars(int length, int count = 100) { return {.Lung = length, .NrBuc = count, .Bara = true}; }
// The default age of 100 equals the LimitaVechimeRest set in TJob, so such a remnant is just old
// enough to leave another remnant; the cases with 99 and 101 probe both sides of that limit.
TNrBuc Remnants(int length, int count = 1, int age = 100) { return {.Lung = length, .NrBuc = count, .Vechime = age}; }

struct TJob {
    TListaProfile List;
    std::vector<TDeOptimizat> Pieces;
    // A search may stop once its loss is below this. At 2 mm practically only a full bar ends it
    // early, so cases about stopping early raise the value.
    TVarianta Variant{.PierdereMin = 2};

    explicit TJob(const std::vector<double>& lengths) {
        // The shortest leftover that counts as a remnant; it is also the lower end of the range of
        // leftovers to avoid once Domeniu2 is set.
        List.Setari.LungMinCapeti = 300;
        List.Setari.LimitaVechimeRest = 100;
        List.SetariCNC.Deb_LungMaxRest = 100000;
        for (const double length : lengths) {
            TDeOptimizat& piece = Pieces.emplace_back();
            piece.LungTaiere = piece.LungTotal = piece.LungTotal_GrosT = length;
            // All four angles are square. Only the case of the mitred accessory changes one.
            piece.Unghi1 = piece.Unghi2 = piece.UnghiBeta1 = piece.UnghiBeta2 = 90;
        }
    }

    // Packs with the current Variant and expects success, which includes a job where no piece
    // fits: the result is then an empty list, not a failure.
    std::vector<TOptimizat> Pack(const std::vector<TNrBuc>& stock) const {
        TImpachetareBare packing(List, Pieces, stock);
        EXPECT_TRUE(packing.OptimizeazaOVarianta(Variant));
        std::vector<TOptimizat> bars;
        for (const TBaraVarianta& bar : packing.OptiLoc) {
            bars.push_back(bar.Bara);
            // The packing holds pointers to its pieces, so they are copied into the bar here and
            // the result can outlive the packing.
            for (const TDeOptimizat* piece : bar.Piese) bars.back().Profile.push_back(*piece);
        }
        return bars;
    }
};

// Raises the shortest remnant from 300 to 500 as well, since that setting is the lower end of the
// range. The upper end is included: 2000+3000 on 6000 leaves exactly 1000 and is refused.
void Avoid500To1000(TJob& job) { job.List.Setari.LungMinCapeti = 500, job.List.Setari.Domeniu2 = 1000; }
// Takes 20 mm off each bar, so a bar of 6000 holds 5980 and a piece of 5981 finds no place.
void LoseAtEnds(TJob& job) { job.List.SetariCNC.Deb_PierdereLaInceput = job.List.SetariCNC.Deb_PierdereLaSfarsit = 10; }
void FewestBars(TJob& job) { job.List.Setari.NrMinimBare = true; }
void TwoAtOnce(TJob& job) { job.List.Setari.OptimizareDubla = true; }

// The search starts from the longest piece. With 1000, 2000, 2900 and 3000 it meets 3000+2900
// first, a loss of 100. A threshold of 2 sends it on to 3000+2000+1000 with no loss; a threshold
// of 101 accepts the 100 at once. For the fewest bars the threshold counts tenfold, so 11 becomes
// 110 and accepts it too.
TEST(BarPacking, SmallJobsGiveTheLayoutOfTheRules) {
    const struct {
        const char* Rule;
        // The order matters only for divided pieces, which are taken from the end without
        // skipping: 900+5000 leaves 100, yet the piece of 100 has to wait because 2000 stands
        // before it.
        std::vector<double> Pieces;
        // Remnants are tried before bars. The one of 1500 would leave 700 after a piece of 800, so
        // at age 99 it is passed over for a full bar, unless bars are to be few. When two are cut
        // at once, two rows of the same length can supply the pair, while a single remnant of 950
        // cannot.
        std::vector<TNrBuc> Stock;
        // Left empty where the defaults of TJob are enough, hence the test before the call. Some
        // settings replace the whole Variant, which puts its other fields back to their defaults.
        std::function<void(TJob&)> Setting;
        // Bars in the order they were packed, each as its length, a colon and its pieces in laying
        // order; an r marks a remnant. Pieces that found no place do not appear.
        QString Expected;
    } cases[] = {
        {"least loss", {1000, 2000, 2900, 3000}, {Bars(6000)}, {}, u"6000:3000+2000+1000 6000:2900"_s},
        {"good enough",
         {1000, 2000, 2900, 3000},
         {Bars(6000)},
         [](TJob& j) { j.Variant.PierdereMin = 101; },
         u"6000:3000+2900 6000:2000+1000"_s},
        {"ten times the threshold for the fewest bars",
         {1000, 2000, 2900, 3000},
         {Bars(6000)},
         [](TJob& j) { FewestBars(j), j.Variant.PierdereMin = 11; },
         u"6000:3000+2900 6000:2000+1000"_s},
        {"progressive: half a bar at first",
         {1000, 2000, 2900, 3000},
         {Bars(6000)},
         [](TJob& j) { j.Variant.Progresiv = true; },
         u"6000:3000+2900 6000:2000+1000"_s},
        {"shortest first, laid from the longest",
         {1000, 2000, 2900, 3000},
         {Bars(6000)},
         [](TJob& j) { j.Variant = {.PierdereMin = 101, .Invers = true}; },
         u"6000:2900+2000+1000 6000:3000"_s},
        {"an exact fit is no leftover to avoid", {3000, 3000}, {Bars(6000)}, FewestBars, u"6000:3000+3000"_s},
        {"remnants first, shortest first",
         {800, 1400, 2000},
         {Remnants(400), Remnants(900), Remnants(1500), Bars(6000)},
         {},
         u"r900:800 r1500:1400 6000:2000"_s},
        {"a young remnant leaves no other", {800}, {Remnants(1500, 1, 99), Bars(6000)}, {}, u"6000:800"_s},
        {"unless bars are to be few", {800}, {Remnants(1500, 1, 99), Bars(6000)}, FewestBars, u"r1500:800"_s},
        {"an unknown age counts as 80",
         {800},
         {Remnants(1500, 1, -1), Bars(6000)},
         [](TJob& j) { j.List.Setari.LimitaVechimeRest = 80; },
         u"r1500:800"_s},
        {"an avoided leftover on a remnant of the limit's age",
         {800},
         {Remnants(1500), Bars(6000)},
         Avoid500To1000,
         u"6000:800"_s},
        {"and on an older one", {800}, {Remnants(1500, 1, 101), Bars(6000)}, Avoid500To1000, u"r1500:800"_s},
        {"a leftover of 1000 is avoided", {2000, 3000}, {Bars(6000)}, Avoid500To1000, u"6000:2000 6000:3000"_s},
        {"but a single piece gets its bar", {5300}, {Bars(6000)}, Avoid500To1000, u"6000:5300"_s},
        {"the shorter bar is filled better", {5990, 6010}, {Bars(6000), Bars(6500)}, {}, u"6000:5990 6500:6010"_s},
        {"the longer one nearly as well", {5990, 6450}, {Bars(6000), Bars(6500)}, {}, u"6500:6450 6000:5990"_s},
        {"one length only",
         {5990},
         {Bars(6000), Bars(6500)},
         [](TJob& j) { j.Variant.LungBara = 6500; },
         u"6500:5990"_s},
        {"one half bar only", {1400, 2990, 2990, 3100}, {Bars(3000), Bars(6000, 0)}, {}, u"3000:2990"_s},
        {"no bar beyond the stock", {4000, 4000, 4000}, {Bars(6000, 2)}, {}, u"6000:4000 6000:4000"_s},
        {"losses at the ends", {5981, 6000}, {Bars(6000)}, LoseAtEnds, u""_s},
        {"an accessory as long as the bar",
         {6000},
         {Bars(6000)},
         [](TJob& j) { LoseAtEnds(j), j.Pieces[0].DenAccesoriu = u"Glaf"_s; },
         u"6000:6000"_s},
        {"unless it is mitred",
         {6000},
         {Bars(6000)},
         [](TJob& j) { LoseAtEnds(j), j.Pieces[0].DenAccesoriu = u"Glaf"_s, j.Pieces[0].UnghiBeta2 = 45; },
         u""_s},
        {"divided pieces stay in their order",
         {100, 2000, 5000, 900},
         {Bars(6000)},
         [](TJob& j) { j.List.ImpartPrInDebLaBara = tipBara; },
         u"6000:900+5000 6000:2000+100"_s},
        {"pairs, then the odd one",
         {700, 2000, 2000, 3900, 3900},
         {Bars(6000)},
         TwoAtOnce,
         u"6000:3900+2000 6000:3900+2000 6000:700"_s},
        {"a pair that is too long holds nothing up", {700, 6100, 6100}, {Bars(6000)}, TwoAtOnce, u"6000:700"_s},
        {"three at once become two",
         {2000, 2000},
         {Bars(6000)},
         [](TJob& j) { j.List.Setari.NrBareOdata = 3; },
         u"6000:2000 6000:2000"_s},
        {"the last bar singly",
         {2000, 2000},
         {Bars(6000)},
         [](TJob& j) { TwoAtOnce(j), j.List.Setari.OptimizareSimplaPeUltimaBaraDacaIntra = true; },
         u"6000:2000+2000"_s},
        {"a pair from two rows of remnants",
         {900, 900},
         {Remnants(950), Remnants(1000), Remnants(1000), Bars(6000)},
         TwoAtOnce,
         u"r1000:900 r1000:900"_s},
        {"the only bar takes the pair", {2000, 2000}, {Bars(6000, 1)}, TwoAtOnce, u"6000:2000+2000"_s},
    };
    for (const auto& test : cases) {
        TJob job(test.Pieces);
        // Runs after the pieces exist, because some settings change the first of them.
        if (test.Setting) test.Setting(job);
        EXPECT_EQ(Layout(job.Pack(test.Stock)), test.Expected) << test.Rule;
    }
}

// Two remnants from one row and one full bar show which data travel from the stock to the bar, and
// how the leftover is booked.
TEST(BarPacking, ABarKnowsWhereItCameFromAndWhatItLeaves) {
    TJob job({1000, 1000, 5075});
    LoseAtEnds(job);
    TSetariCNC& saw = job.List.SetariCNC;
    saw.Deb_GrosimeDisc = 5, saw.Deb_IndreaptaRest = true, saw.Deb_MMAjustareRestInStoc = -10;
    saw.Deb_LungMaxRest = 800, saw.Deb_LungRest2 = 500;
    std::vector stock{Remnants(1100, 2), Bars(6000)};
    // The row has two remnants, so these numbers must reach only the bar that uses up the row; the
    // drawer and the age go to both.
    stock[0].IDRest = 7, stock[0].ID_InStoc = 70, stock[0].SertarRest = 3;

    const std::vector<TOptimizat> bars = job.Pack(stock);
    ASSERT_EQ(Layout(bars), u"r1100:1000 r1100:1000 6000:5075"_s);
    const auto origin = [](const TOptimizat& b) {
        return std::tuple(b.SertarRestIntrat, b.VechimeRestIntrat, b.IDRestIntrat, b.ID_InStoc);
    };
    const auto rest = [](const TOptimizat& b) { return std::tuple(b.LungRamas, b.swCeARamasEsteRest, b.LungRest2); };
    EXPECT_EQ(origin(bars[0]), std::tuple(3, 100, 0, 0)); // the row stays in stock
    EXPECT_EQ(origin(bars[1]), std::tuple(3, 100, 7, 70));
    // A leftover of 90 is below the 300 of LungMinCapeti and therefore no remnant.
    EXPECT_EQ(rest(bars[0]), std::tuple(90, false, 0));
    // The 900 exceed Deb_LungMaxRest of 800, and the second rest takes its 500 from Deb_LungRest2.
    EXPECT_EQ(rest(bars[2]), std::tuple(900, true, 500));
}

// Every combination in the order of the rules, without bisection and without bounds.
struct TPlainSearch {
    std::vector<double> Lengths;
    double Usable, Threshold, AvoidFrom, AvoidTo;
    // Starts at the whole usable length, so the empty combination never counts as a result. It has
    // to stay declared after Usable, from which it is initialised.
    double Loss = Usable;
    std::vector<double> Best{}, Path{};

    // Takes pieces from index below - 1 downwards, so the order of Lengths decides which are tried
    // first. The search goes on while the best loss is not under the threshold.
    void Search(int below, double sum) {
        bool leaf = true;
        for (int i = below - 1, tried = -1; i >= 0 && Threshold <= Loss; --i) {
            // Of pieces with the same whole millimetres only the first that fits is tried at each
            // depth, so 2000.25 stands for a following 2000.0 too. This relies on equal lengths
            // being neighbours.
            if (sum + Lengths[i] > Usable || int(Lengths[i]) == tried) continue;
            leaf = false;
            tried = int(Lengths[i]);
            Path.push_back(Lengths[i]);
            Search(i, sum + Lengths[i]);
            Path.pop_back();
        }
        const double loss = Usable - sum;
        // Only a combination to which no further piece can be added is judged. With 2000 and 3000
        // on 6000, 3000 alone is not, as 2000 still fits; both together leave the avoided 1000, so
        // 2000 alone wins. Among equal losses the first found stays, which makes the result
        // comparable piece by piece.
        if (leaf && loss < Loss && (loss < AvoidFrom || loss > AvoidTo)) Loss = loss, Best = Path;
    }
};

TEST(BarPacking, TheShortCutsOfTheSearchChangeNoResult) {
    // The fixed seed gives the same 400 jobs in each run, so a reported round can be repeated.
    std::mt19937 random(14);
    for (int round = 0; round < 400; ++round) {
        const bool longSearch = round % 10 == 9; // seven pieces leave what is avoided, and eight seldom fit
        const int shortest = longSearch ? 733 + random() % 8 : 200 + random() % 1500;
        // Odd rounds draw nearly equal lengths, where many combinations compete; the even ones may
        // spread over up to 2500 mm.
        const int range = longSearch ? 60 : 1 + random() % (round % 2 ? 60 : 2500);
        std::vector<double> lengths(longSearch ? 19 : 3 + random() % 10);
        // Quarters are exact in binary, so the sums carry no rounding error and both searches
        // compare the same losses.
        for (double& length : lengths) length = shortest + random() % range + random() % 4 / 4.0;
        std::ranges::sort(lengths);
        TJob job(lengths);
        Avoid500To1000(job);
        job.Variant = {.PierdereMin = double(random() % 3 ? 2 : 200), .Invers = random() % 2 == 0};
        // Keeps the pieces in the order the search took them. Without it a shortest-first bar is
        // laid from the longest, and the comparison with the plain path would fail.
        job.List.SetariCNC.Opti_InvPrPeBara = job.Variant.Invers;
        // The plain search takes from the end, so reversing makes it begin with the shortest.
        if (job.Variant.Invers) std::ranges::reverse(lengths);

        TPlainSearch plain{lengths, 6000, job.Variant.PierdereMin, 500, 1000};
        plain.Search(int(lengths.size()), 0);
        if (plain.Best.empty()) continue; // the second chance has other rules
        std::vector<double> found;
        // A single bar in stock, because the plain search fills only one.
        const std::vector<TOptimizat> bars = job.Pack({Bars(6000, 1)});
        for (const TDeOptimizat& piece : bars.at(0).Profile) found.push_back(piece.LungTotal);
        ASSERT_EQ(found, plain.Best) << "round " << round;
    }
}

TEST(BarPacking, AHopelessSearchIsCutShortByTheClockAndOneThatCannotGainEndsByItself) {
    std::vector<double> even;
    // Even lengths on a bar of 6001 always lose at least 1 mm, so the threshold of 0.5 is out of
    // reach and only the clock can end the search, which then reports false.
    for (int i = 0; i < 60; ++i) even.push_back(400 + 2 * i);
    const TJob job(even);
    TImpachetareBare packing(job.List, job.Pieces, {Bars(6001)});
    packing.FCeas = SteppingClock();
    packing.FTimerInterval = 3;
    EXPECT_FALSE(packing.OptimizeazaOVarianta({.PierdereMin = 0.5}));

    // All 40 fit, with a leftover of 720 that is avoided; of their 2^40 combinations few come near.
    std::vector<double> small;
    for (int i = 0; i < 40; ++i) small.push_back(112.5 + i);
    TJob all(small);
    Avoid500To1000(all);
    // Pack also expects success, so this search has to finish by itself. The 40 pieces sum to 5280
    // and may not share one bar, hence two.
    EXPECT_EQ(all.Pack({Bars(6000)}).size(), 2);
}

// No clock limits the first variant of a list. Any eight of these leave what is avoided, and there are 10^8 such combinations.
TEST(BarPacking, ManySimilarPiecesAreNotTriedInEveryCombination) {
    std::vector<double> beads;
    // Each length comes twice. The eight shortest sum to 5788 and leave 672, the eight longest sum
    // to 6044 and leave 416, both between 300 and 1000. Nine need at least 6514 and do not fit.
    for (int i = 0; i < 36; ++i) beads.insert(beads.end(), 2, 722 + i);
    TJob job(beads);
    job.List.Setari.Domeniu2 = 1000;
    for (const bool shortestFirst : {false, true}) {
        TImpachetareBare packing(job.List, job.Pieces, {Bars(6460)});
        packing.FCeas = SteppingClock();
        packing.FTimerInterval = 2000; // readings of the clock: two million steps
        // The threshold lies just under the avoided range, so no combination of eight can end the
        // search early.
        EXPECT_TRUE(packing.OptimizeazaOVarianta({.PierdereMin = 299, .Invers = shortestFirst}));
        EXPECT_TRUE(packing.Ramase.empty());
    }
}

// On a bar of 6500 five of these leave up to 1000, which is to be avoided, and six do not fit. A search that adds one
// piece after another finds out only after very many steps that nothing better is left.
std::vector<double> HopelessLengths() {
    std::mt19937 random(1);
    std::vector<double> lengths(300);
    // Lengths run from 1100 to 1189.9: five leave between 550.5 and 1000, and six need at least
    // 6600.
    for (double& length : lengths) length = 1100 + random() % 900 / 10.0;
    std::ranges::sort(lengths);
    return lengths;
}

TEST(BarPacking, PastTheDeadlineEveryPieceStillGetsItsBar) {
    TJob job(HopelessLengths());
    job.List.Setari.Domeniu2 = 1000;
    for (const bool shortestFirst : {false, true}) {
        TImpachetareBare packing(job.List, job.Pieces, {Bars(6500, 300)});
        // The deadline has passed before the first step, so the bars must come from whatever is
        // found without a long search.
        packing.FTermen = 0;
        EXPECT_TRUE(packing.OptimizeazaOVarianta({.PierdereMin = 299, .Invers = shortestFirst}));
        EXPECT_TRUE(packing.Ramase.empty());
        // The 300 pieces have 300 bars to go to, so one piece on each would also leave none over;
        // this bound rules out such a poor result.
        EXPECT_LE(packing.OptiLoc.size(), 100); // three pieces on each at least
        EXPECT_LT(packing.NrPasi, 1'000'000);
    }
}

// The same lengths go through the whole optimiser, with stock and settings read from the engine,
// to show that the time limit holds for a list and not just for one variant.
TEST_F(TBarsTest, AHardListEndsSoonAfterItsTime) {
    UseMachine(Engine);
    AddProfileSettings(Engine, {{u"Domeniu2"_s, 1000}});
    AddStock(Engine, 6500, 300);
    for (const double length : HopelessLengths()) AddCuttingRow(Engine, length);
    const auto optimiser = Optimised(Engine);
    EXPECT_EQ(optimiser->ListaProfile.at(0).NrRamaseDupaOpti, 0);
    EXPECT_LT(optimiser->NrPasi(), 5'000'000); // the clock moves on after each thousand; 2000 readings are the list's
}

// Both ends come first, then the interval between their halves is bisected, the upper side before
// the lower. For 50 and 2 that interval is 1 to 25: its middle is 13, then follow 19 and 7 at a
// distance of 6, then 22, 16, 10 and 4 at a distance of 3. Coarse steps thus come early, and a run
// that is stopped has still sampled the whole range.
TEST(BarVariants, TheThresholdsHalveTheirInterval) {
    const auto first = [](double highest, int count) {
        const std::vector<double> all = GenereazaListaPierdMin(highest, 2);
        return std::vector(all.begin(), all.begin() + count);
    };
    EXPECT_THAT(first(499, 9), testing::ElementsAre(499, 2, 125.2, 187.4, 63.1, 218.4, 156.3, 94.2, 32.1));
    EXPECT_THAT(first(50, 12), testing::ElementsAre(50, 2, 13, 19, 7, 22, 16, 10, 4, 23.5, 20.5, 17.5));
    EXPECT_EQ(GenereazaListaPierdMin(5000, 2).size(), 10000);
}

TEST(BarVariants, TotalsCountARemainderByTheShortestRemnant) {
    TJob job({5500});
    job.List.SetariCNC.Deb_PierdereLaInceput = 10;
    std::vector<TOptimizat> bars = job.Pack({Bars(6000)});
    bars[0].swRestulSeTaieInDoua = true;
    const auto totals = [&](int shortest) {
        job.List.Setari.LungMinCapeti = shortest;
        const TDetaliiOptimizare d = TOptiProfile::CalculLungimi(job.List, bars, 0);
        // One percent of 6000 is 60 mm, so the factor turns the loss into whole millimetres.
        return std::tuple(d.LungCapeti, d.NrCapetiOut, d.LungBare, qRound(d.ProcentPierdere * 60));
    };
    // Of the 500 beyond the piece 10 are lost at the start. The remaining 490 are compared
    // undivided with the shortest remnant: at 400 they count as two remnants although each half
    // has only 245, and at 500 the whole 500 is loss.
    EXPECT_EQ(totals(400), std::tuple(490, 2, 6000, 10));
    EXPECT_EQ(totals(500), std::tuple(0, 0, 6000, 500));
}

TEST(BarVariants, TheBetterOneIsChosenByTheRules) {
    // Kept: 7 bars of 6000, one piece left, 3 remnants of 2000 mm in all, 5 % loss.
    TListaProfile kept;
    // Two pieces of 4000 do not fit on 6000, so this gives seven bars and a total length of 42000
    // to compare with.
    kept.Opti = TJob(std::vector<double>(7, 4000)).Pack({Bars(6000)});
    kept.vNrBareIn = kept.vNrBareInMinim = 7;
    kept.NrRamaseDupaOpti = 1, kept.vNrCapetiOut = 3, kept.vLungCapetiOut = 2000, kept.vPierdere = 5;
    const struct {
        int Left, Bars, Length, Remnants;
        double RemnantLength, Loss;
        // Fewer pieces left over decide before anything else, even with 12 bars and 50 % loss.
        // Otherwise one more bar is accepted for one remnant less, but two more are not; when bars
        // are to be few, neither is. Remnant lengths count in whole millimetres: 2000.9 equals the
        // kept 2000, while 2001 is better despite more loss, though not for the fewest bars.
        bool Better, BetterForFewestBars;
    } cases[] = {
        {1, 7, 42000, 3, 2000.9, 5, false, false}, {1, 7, 42000, 3, 2000, 4, true, true},
        {0, 12, 72000, 9, 0, 50, true, true},      {2, 1, 6000, 1, 0, 0, false, false},
        {1, 8, 48000, 2, 0, 9, true, false},       {1, 9, 54000, 2, 0, 9, false, false},
        {1, 7, 42000, 0, 0, 1, false, false},      {1, 7, 41000, 0, 0, 1, true, true},
        {1, 6, 36000, 4, 0, 1, false, true},       {1, 7, 42000, 3, 2001, 6, true, false},
        {1, 7, 42000, 2, 0, 9, true, true},        {1, 6, 42000, 3, 1999, 9, false, true},
    };
    for (const auto& c : cases) {
        // Reports the index of the case, as the rows have no names.
        SCOPED_TRACE(&c - cases);
        const TDetaliiOptimizare totals{.LungCapeti = c.RemnantLength,
                                        .ProcentPierdere = c.Loss,
                                        .LungBare = c.Length,
                                        .NrCapetiOut = c.Remnants,
                                        .NrBare = c.Bars,
                                        .NrRamaseDupaOpti = c.Left};
        kept.Setari.NrMinimBare = false;
        EXPECT_EQ(VariantaEsteMaiBuna(totals, kept), c.Better);
        kept.Setari.NrMinimBare = true;
        EXPECT_EQ(VariantaEsteMaiBuna(totals, kept), c.BetterForFewestBars);
    }
}

} // namespace
