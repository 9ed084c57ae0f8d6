// Generated jobs through the whole bar optimiser, judged by a checker that knows only the job and the result; and the stock on
// every server.
#include "tests/design/localdb/BazaDeProba.h"
#include "tests/design/optimisation/Bars.h"

#include <barrier>
#include <future>
#include <random>

namespace {

// All that the checker knows of a job. WriteRandomJob fills it while it writes the same values
// into the engine's tables; Faults and ReasonIsTrue then judge a finished run from it alone. A
// value that goes to the tables but not in here, such as LimitaVechimeRest, stays outside the
// check.
struct TJob {
    struct TRow {
        double Length, Angle;
        int Count, Frame;
    };
    using TStock = std::map<std::pair<bool, int>, int>; // by whole bar and length

    std::vector<TRow> Rows; // numbered from 1
    TStock Stock;
    double Blade = 0;
    bool TwoCuts = false, TwoDimensions = false;
    int LossAtStart = 0, LossAtEnd = 0;
    bool RegularOnly = false, OneLengthOnly = false;

    // Both ends of a generated piece have the same angle, so one sine does for the cut. With a
    // Blade of 5 and TwoCuts, 1000 at 45° takes 1000 + 2 * 5 / 0.7071 = 1014.14.
    double WithCuts(const TRow& row) const {
        return row.Length + (TwoCuts ? 2 : 1) * Blade / std::sin(row.Angle * M_PI / 180);
    }
};

TJob WriteRandomJob(TNVEngine& engine, std::mt19937& random) {
    // Both bounds are included: upTo(3) gives 0 to 3, and oneIn(3) is true when 0 is drawn out of
    // 0, 1 and 2.
    const auto upTo = [&](int most) { return int(random() % (most + 1)); };
    const auto oneIn = [&](int n) { return upTo(n - 1) == 0; };
    const auto flag = [](bool set) { return set ? u"X"_s : u""_s; };
    // The values reach the members by position and are drawn from left to right, so a new member
    // in between shifts those after it and changes the jobs that the seed yields.
    TJob job{{}, {}, double(upTo(5)), oneIn(2), oneIn(6), upTo(30), upTo(30), oneIn(3), oneIn(5)};
    const bool remnantsApart = oneIn(3);
    UseMachine(engine, {{u"Deb_GrosimeDisc"_s, job.Blade},
                        {u"Deb_GrosimeDiscDubla"_s, flag(job.TwoCuts)},
                        {u"Deb_PierdereLaInceput"_s, job.LossAtStart},
                        {u"Deb_PierdereLaSfarsit"_s, job.LossAtEnd},
                        {u"Deb_LMT2_DouaDimDeTaiereDeodata"_s, flag(job.TwoDimensions)},
                        {u"ExNereg"_s, flag(job.RegularOnly)},
                        {u"swOSinguraLungBara"_s, flag(job.OneLengthOnly)},
                        {u"NrStocResturi"_s, remnantsApart ? 2 : 0}});
    AddProfileSettings(engine, {{u"NrMinimBare"_s, flag(oneIn(2))},
                                {u"Domeniu2"_s, oneIn(2) ? 1000 : 0},
                                {u"NrBareOdata"_s, oneIn(2) ? upTo(3) : 0},
                                {u"LimitaVechimeRest"_s, upTo(100)}});
    const auto stock = [&](int length, int count, bool bars) {
        // Lengths drawn twice add up here though they are separate rows in the table: 10 and 3
        // bars of 6000 count as 13, whichever row the run takes them from.
        job.Stock[{bars, length}] += count;
        AddStock(engine, length, count, bars, {{u"VechimeRest"_s, upTo(120)}}, !bars && remnantsApart ? 2 : 1);
    };
    // Runs at least once, so a job has some length of bars, on which ReasonIsTrue relies; the
    // count may still be 0.
    for (int i = upTo(2); i >= 0; --i)
        stock(std::array{3000, 6000, 6000, 6500}[upTo(3)], upTo(oneIn(3) ? 3 : 40), true);
    for (int i = upTo(5); i > 0; --i) stock(500 * (1 + upTo(5)), upTo(2), false);

    for (int frame = 1 + upTo(4); frame > 0; --frame)
        for (int side = 0; side < 2; ++side) {
            // About one side in twelve is drawn from a range up to 7300.9, beyond the longest bar
            // of 6500, so that some pieces cannot fit at all.
            const TJob::TRow row{300 + upTo(oneIn(12) ? 7000 : 2200) + upTo(9) / 10.0,
                                 std::array{45.0, 45.0, 90.0, 90.0, 60.0}[upTo(4)], job.TwoDimensions ? 2 : 1 + upTo(3),
                                 frame};
            // The order must be that of the cutting rows, since Faults finds a row by the
            // OrdineGenerare of its piece.
            job.Rows.push_back(row);
            AddCuttingRow(engine, row.Length, row.Count,
                          {{u"Unghi1"_s, row.Angle},
                           {u"Unghi2"_s, row.Angle},
                           {u"ID_Sertar"_s, frame},
                           {u"EsteDreptunghi"_s, true},
                           {u"ToateLaturileAuAcelasiPr"_s, true}});
        }
    return job;
}

// "unused": the stock that the result leaves.
bool ReasonIsTrue(const TJob& job, const TJob::TRow& row, const QString& reason, const TJob::TStock& unused) {
    // Comes first, because a piece at 60° keeps this reason in two dimensions too. Whatever passes
    // this line can be cut by the saw, so ExNereg would be untrue for it.
    if (job.RegularOnly && row.Angle == 60) return reason == u"ExNereg";
    if (job.TwoDimensions) return !reason.isEmpty() && reason != u"ExNereg"; // it shares the fate of its frame
    const double needed = job.WithCuts(row) + job.LossAtStart + job.LossAtEnd;
    std::vector<bool> fits; // for each length of bars
    // The map sorts remnants before bars and bars by length, so fits runs from the shortest bar to
    // the longest. Lengths that are used up keep their entry and still count.
    for (const auto& [kind, left] : unused) {
        const auto [bars, length] = kind;
        if (!bars) continue;
        fits.push_back(needed <= length);
        // A bar that is left and would hold the piece disproves any reason, unless the run was
        // bound to one length and may have chosen another.
        if (fits.back() && left > 0 && !job.OneLengthOnly) return false;
    }
    // With bars of 3000 and 6000 used up, a piece that needs 4000 may bear either reason, one that
    // needs 7000 just MaiLungDecatBara and one that needs 2000 just Necunoscut.
    return reason == u"Necunoscut" ? fits.back() : reason == u"MaiLungDecatBara" && !fits.front();
}

// Returns what is wrong with the result.
QStringList Faults(const TJob& job, const TListaProfile& result) {
    QStringList faults;
    std::vector<int> seen(job.Rows.size());
    TJob::TStock stock = job.Stock;
    for (const TOptimizat& bar : result.Opti) {
        // A length that the job does not have starts at 0 here and drops to -1, so it is reported
        // like an overdrawn one.
        if (--stock[{bar.Bara, bar.Lung}] < 0) faults << u"%1 is not in stock"_s.arg(bar.Lung);
        double taken = job.LossAtStart + job.LossAtEnd;
        for (const TDeOptimizat& piece : bar.Profile) {
            const TJob::TRow& row = job.Rows.at(piece.OrdineGenerare - 1);
            ++seen[piece.OrdineGenerare - 1];
            taken += job.WithCuts(row);
            if (job.RegularOnly && row.Angle == 60) faults << u"the saw cannot cut %1"_s.arg(row.Length);
        }
        if (bar.Profile.empty() || taken > bar.Lung + 1e-6) faults << u"%1 holds %2"_s.arg(bar.Lung).arg(taken);
        // The loss at the end counts as part of what remains. A bar of 6000 with losses of 10 and
        // 20 and 5000 of pieces has 5030 taken, and LungRamas must be 990.
        if (std::abs(bar.Lung - taken + job.LossAtEnd - bar.LungRamas) > 1e-6)
            faults << u"%1 does not leave %2"_s.arg(bar.Lung).arg(bar.LungRamas);
    }
    // Must follow the loop over the bars: by now stock holds what the result leaves, and the
    // reasons are judged against that.
    for (const TDeOptimizat& piece : result.ExOpti) {
        ++seen.at(piece.OrdineGenerare - 1);
        if (!ReasonIsTrue(job, job.Rows[piece.OrdineGenerare - 1], piece.MotivExOpti, stock))
            faults << u"%1 is left out as '%2'"_s.arg(piece.LungTotal).arg(piece.MotivExOpti);
    }
    // Pieces on bars and pieces left out are counted together, so both a lost piece and a doubled
    // one show up.
    for (std::size_t i = 0; i < seen.size(); ++i)
        if (seen[i] != job.Rows[i].Count) faults << u"%1 pieces of %2"_s.arg(seen[i]).arg(job.Rows[i].Length);
    return faults;
}

// The fixed seed repeats the same jobs on a rerun. The totals at the end guard the generator: a
// change to its draws may leave the results sound and yet no longer reach remnants, second
// dimensions or some reason.
TEST_F(TBarsTest, GeneratedJobsAreCutSoundly) {
    std::mt19937 random(12);
    int remnants = 0, secondDimensions = 0;
    std::set<QString> reasons;
    for (int round = 0; round < 300; ++round) {
        TJob job;
        Engine.DateLoc()->ucDL.AllOrNothing([&] {
            ClearCuttingJob(Engine);
            job = WriteRandomJob(Engine, random);
        });
        const auto optimiser = Optimised(Engine);
        const TListaProfile& result = optimiser->ListaProfile.at(0);
        ASSERT_EQ(Faults(job, result).join(u"; "_s).toStdString(), "")
            << "round " << round << ": " << Layout(result.Opti).toStdString() << " from "
            << testing::PrintToString(job.Stock);

        int listed = 0;
        // The comma rewinds the table before the reference is bound. Equal pieces share a row with
        // a count, so the sum of Cantitate, not the number of rows, must match ExOpti.
        for (TDataSet& rows = (Tables.cdsProfileExOpti.First(), Tables.cdsProfileExOpti); !rows.Eof(); rows.Next())
            listed += ValoareCampInt(rows, u"Cantitate"_s);
        ASSERT_EQ(listed, std::ssize(result.ExOpti)) << "round " << round;
        if (round % 30 == 0) {
            const auto stored = CitesteListaProfileDinStream(ScrieListaProfileInStream({result}));
            EXPECT_EQ(ScrieListaProfileInStream(stored, false), ScrieListaProfileInStream({result}, false));
            EXPECT_EQ(Layout(stored.at(0).Opti), Layout(result.Opti));
        }
        remnants += result.vNrCapetiIn;
        secondDimensions += std::ranges::count_if(result.Opti, &TOptimizat::swLMT2);
        for (const TDeOptimizat& piece : result.ExOpti) reasons.insert(piece.MotivExOpti);
    }
    // The jobs reach what they are meant to.
    EXPECT_GT(remnants, 100);
    EXPECT_GT(secondDimensions, 20);
    EXPECT_THAT(reasons, testing::IsSupersetOf({u"ExNereg"_s, u"MaiLungDecatBara"_s, u"Necunoscut"_s,
                                                u"Deb_LMT2_DouaDimDeTaiereDeodata"_s}));
}

class TStockTest : public TBazaDeProba {
protected:
    // InitializariLaCreare is called on the date list itself, so the list has to be handed to the
    // engine first.
    TStockTest() {
        Porneste();
        Engine().SetDateList(std::make_unique<TDateList>());
        Engine().DateList()->InitializariLaCreare(Engine());
    }
    Linii Stock(const QString& columns = u"*"_s, int number = 1) {
        return Citeste(u"SELECT %1 FROM StocProfile0%2 ORDER BY ID"_s.arg(columns).arg(number));
    }
};
PE_TOATE_SERVERELE(TStockTest);

TEST_P(TStockTest, NoRunChangesTheStockHoweverItEnds) {
    UseMachine(Engine(), {{u"NrStocResturi"_s, 2}});
    AddStock(Engine(), 6000, 10);
    AddStock(Engine(), 1000, 1, false); // not counted: remnants have their own table
    AddStock(Engine(), 1500, 1, false, {}, 2);
    // Marked as used, so the run must pass it over: the piece of 900 would fit, but is expected on
    // the bar beside the 5000.
    AddStock(Engine(), 950, 1, false, {{u"RestFolosit"_s, u"X"_s}}, 2);
    for (const double length : {900, 1400, 5000}) AddCuttingRow(Engine(), length);
    const Linii bars = Stock(), remnants = Stock(u"*"_s, 2);

    {
        const auto finished = Optimised(Engine());
        EXPECT_EQ(Layout(finished->ListaProfile.at(0).Opti), u"r1500:1400 6000:5000+900"_s);
        EXPECT_EQ(finished->ListaProfile[0].BareStoc.at(0).StocRamas, 9);
    }
    for (const bool fails : {false, true})
        for (const int after : {1, 2, 5}) {
            const auto optimiser = Prepared(Engine());
            int calls = 0;
            // Asks for a stop at the given call, and throws from that same call if the run is to
            // fail. The count checked below shows that no further call follows either.
            optimiser->FOnProcessMessages = [&] {
                optimiser->FswStopOptiComplet = ++calls >= after;
                if (fails && calls == after) throw Exception(u"failed"_s);
            };
            if (fails)
                EXPECT_THROW(optimiser->Optimizeaza(), Exception);
            else
                optimiser->Optimizeaza();
            EXPECT_EQ(calls, after);
        }
    // A run that fails while it adds the second of two missing bar lengths.
    Executa({u"CREATE UNIQUE INDEX OneRowOfACount ON StocProfile01 (NrBucati)"_s});
    // Missing lengths are added with equal counts, so the index lets 6000 in and refuses 6500. The
    // comparison below then shows that the first row is gone again.
    AddCuttingRow(Engine(), 1000, 1, {{u"CodP"_s, u"New"_s}, {u"LungBara"_s, 6000}, {u"LungBara2"_s, 6500}});
    EXPECT_THROW(Prepared(Engine()), EDatabaseError);

    EXPECT_EQ(Stock(), bars);
    EXPECT_EQ(Stock(u"*"_s, 2), remnants);
    EXPECT_FALSE(Engine().DateLoc()->ucDL.InTransaction());
}

TEST_P(TStockTest, MissingBarLengthsAreAddedAndTheRunsRowsAreMarked) {
    AddStock(Engine(), 700, 2, false);
    AddStock(Engine(), 6000, 4, true, {{u"Cod"_s, u"Other"_s}});
    Executa({u"INSERT INTO StocProfile01 (Cod, Lung, Bara, NrBucati) VALUES ('R''1', 6000, 'X', 3)"_s}); // Null colour
    AddCuttingRow(Engine(), 1000, 1,
                  {{u"LungBara"_s, 6500}, {u"LungBara3"_s, 6000}, {u"CodO2"_s, u"R'1"_s}, {u"LungO"_s, 900}});
    const auto optimiser = Optimised(Engine());
    // A remnant of P and a bar of another code do not stand in for P's bars, so 6000 and 6500 are
    // added. R'1 has its 6000 already, in spite of the Null colour.
    EXPECT_EQ(Stock(u"Cod, Lung, NrBucati"_s),
              (Linii{"P|700|2", "Other|6000|4", "R'1|6000|3", "P|6000|1000000", "P|6500|1000000"}));
    EXPECT_EQ(Layout(optimiser->ListaProfile.at(1).Opti), u"6000:900"_s);
    EXPECT_EQ(
        Citeste(u"SELECT Cod, LungMinCapeti, Domeniu2, LimitaVechimeRest FROM SetariOptiProfile01 ORDER BY Cod"_s),
        (Linii{"P|300|1000|100", "R'1|300|1000|100"}));

    const auto marked = [&] {
        return Citeste(u"SELECT Cod FROM StocProfile01 WHERE OptiTime IS NOT NULL ORDER BY ID"_s);
    };
    for (int again = 0; again < 2; ++again) {
        optimiser->RefreshOptiTimeSiFolosireaOptimizarii();
        // Rows of both lists are marked, the remnant included, while Other stays unmarked. On
        // SQLite no row is marked.
        EXPECT_EQ(marked(), PeSQLite() ? Linii() : (Linii{"P", "R'1", "P", "P"}));
        optimiser->ResetOptiTimeSiFolosireaOptimizarii();
        EXPECT_EQ(marked(), Linii());
    }
}

TEST_P(TStockTest, CountedBarsGetNoOthersBesideThem) {
    // A count of 0 is still a count: P gets neither more bars of 6000 nor the missing 6500, and
    // its piece stays uncut.
    AddStock(Engine(), 6000, 0);
    AddStock(Engine(), 6000, 999990, true, {{u"Cod"_s, u"Endless"_s}}); // some have been cut
    for (const QString& code : {u"P"_s, u"Endless"_s})
        AddCuttingRow(Engine(), 1000, 1, {{u"CodP"_s, code}, {u"LungBara"_s, 6000}, {u"LungBara2"_s, 6500}});
    EXPECT_EQ(Layout(Optimised(Engine())->ListaProfile.at(1).Opti), u""_s);
    EXPECT_EQ(Stock(u"Cod, Lung, NrBucati"_s), (Linii{"P|6000|0", "Endless|6000|999990", "Endless|6500|1000000"}));
}

TEST_P(TStockTest, TwoWhoPriceANewProfileAtOnceBothGetItsBars) {
    if (PeSQLite()) return; // one user
    constexpr int Rounds = 30;
    std::barrier start(2);
    const auto price = [&] {
        const auto engine = MotorNou();
        (*engine)->SetDateList(std::make_unique<TDateList>());
        (*engine)->DateList()->InitializariLaCreare(**engine);
        QStringList results;
        for (int round = 0; round < Rounds; ++round) {
            (*engine)->DateList()->cdsDimDebGen.EmptyDataSet();
            // Two rounds share the names. The even one brings profiles that are new, the odd one
            // asks for a second length, 6500, for profiles that both threads have just priced.
            for (const int profile : {1, 2})
                AddCuttingRow(**engine, 2900, 3,
                              {{u"CodP"_s, u"N%1.%2"_s.arg(round / 2).arg(profile)},
                               {u"OptiPtConsum"_s, 1},
                               {u"LungBara"_s, round % 2 ? 6500 : 6000}});
            start.arrive_and_wait();
            try {
                const auto optimiser = Optimised(**engine, toOptiPtConsumInAtrium);
                for (const TListaProfile& list : optimiser->ListaProfile) results << Layout(list.Opti);
            } catch (const Exception& e) {
                // Caught inside the loop, so that this thread still comes to the next barrier;
                // otherwise the other would wait there without end. The message spoils the
                // comparison below.
                results << e.Message();
            }
        }
        return results;
    };
    // Must be a thread of its own: a deferred call would not start before get(), while price()
    // here already waits at the barrier for a second party.
    auto other = std::async(std::launch::async, price);
    const QStringList mine = price(), his = other.get();
    EXPECT_EQ(mine.size(), 2 * Rounds);
    EXPECT_EQ(mine, his);
    // Two pieces of 2900 fit on either bar and a third does not, so three pieces take two bars.
    EXPECT_EQ(QSet<QString>(mine.begin(), mine.end()),
              (QSet<QString>{u"6000:2900 6000:2900+2900"_s, u"6500:2900 6500:2900+2900"_s}));
}

} // namespace
