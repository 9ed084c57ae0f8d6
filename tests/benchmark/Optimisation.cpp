// Both optimisers on jobs of a plant's size: material used over its lower bound in per cent, time, search steps per second.
//
// NV_OPTI_PIECES and NV_OPTI_STOCK name two CSV files with another job. Their columns are found by title: "X" for bars, or
// "WIDTH" and "HEIGHT" for sheets, and "COPIES" (else one piece, and stock without end). Such a job has no saw cuts and no
// losses at the ends; its panes may be turned when NV_OPTI_ROTATE is set. NV_OPTI_MS replaces the time for one sheet, or the
// time base of a profile.
#include "design/engine/NVEngine.h"
#include "design/optimisation/bars/OptiProfile.h"
#include "design/optimisation/glass/OptiGeam.h"
#include "tests/design/support/TestCutting.h"
#include "tests/design/support/TestEngine.h"

#include <QFile>
#include <benchmark/benchmark.h>
#include <cmath>
#include <random>

namespace {

// Jobs of bars or sheets are made from seeded random numbers or read from CSV files, and then
// handed to the optimiser that fits them. Bars goes through the tables of a test engine, while
// Glass fills the optimiser's lists directly. Both add up the material the pieces need and pass it
// with the result to Report, which compares the material used with a lower bound. The benchmarks
// are registered while the program starts, because their jobs are arguments and one of them
// depends on the environment.
constexpr int Endless = 1000000;

struct TItem {
    double X;
    int Y, Copies; // Y is 0 for bars
};

// Pieces and Stock must not be empty, as their first items are read unchecked. A job from files
// leaves Blade and LossAtEnds at 0.
struct TJob {
    std::vector<TItem> Pieces, Stock;
    int Blade = 0, LossAtEnds = 0;
    bool FewestBars = true, Rotate = false;
};

// A value that is no whole number counts as 0 milliseconds.
int Milliseconds(int usual) {
    return qEnvironmentVariableIsSet("NV_OPTI_MS") ? qEnvironmentVariableIntValue("NV_OPTI_MS") : usual;
}

// The bound: with one size of stock whole bars or sheets, else the pieces themselves.
void Report(benchmark::State& state, const TJob& job, double needed, double used, qint64 leftOut, qint64 steps) {
    const TItem& stock = job.Stock.front();
    const double size = stock.X * std::max(stock.Y, 1);
    // Bars of 6500 with 20 lost at each end leave 6460, so pieces needing 64600 give 10 bars, a
    // bound of 65000. The 1e-9 keeps a rounding error from adding an eleventh. Glass jobs have no
    // loss at the ends, so there the size is the plain area of a sheet.
    const double bound = job.Stock.size() == 1 ? std::ceil(needed / (size - 2 * job.LossAtEnds) - 1e-9) * size : needed;
    // With a bound of 10 bars, 11 used ones give 10 per cent. Pieces left out lower the material
    // used, so this figure means little unless left_out is read with it.
    state.counters["over_bound_%"] = (used / bound - 1) * 100;
    state.counters["left_out"] = double(leftOut);
    state.counters["steps"] = benchmark::Counter(double(steps), benchmark::Counter::kIsRate);
}

void Bars(benchmark::State& state, const TJob& job) {
    const TTestEngine engine;
    UseMachine(*engine, {{u"Deb_GrosimeDisc"_s, job.Blade},
                         {u"Deb_PierdereLaInceput"_s, job.LossAtEnds},
                         {u"Deb_PierdereLaSfarsit"_s, job.LossAtEnds}});
    AddProfileSettings(*engine, {{u"NrMinimBare"_s, job.FewestBars ? u"X"_s : u""_s}, {u"Domeniu2"_s, 1000}});
    for (const TItem& bar : job.Stock) AddStock(*engine, int(bar.X), bar.Copies);
    double needed = 0;
    for (const TItem& piece : job.Pieces) {
        AddCuttingRow(*engine, piece.X, piece.Copies);
        // Every piece is counted with two blade widths: two pieces of 1000 with a blade of 4 need
        // 2016.
        needed += (piece.X + 2 * job.Blade) * piece.Copies;
    }
    for (auto _ : state) {
        TOptiProfile optimiser(*engine, toNormalFaraMesaje);
        // The optimiser's own time base is kept unless NV_OPTI_MS is set, and it is replaced
        // before the optimiser is initialised.
        optimiser.FTimpMaxPerProfilDeOpti = Milliseconds(int(optimiser.FTimpMaxPerProfilDeOpti));
        optimiser.Initializeaza();
        optimiser.Optimizeaza();
        const TListaProfile& result = optimiser.ListaProfile.at(0);
        Report(state, job, needed, double(result.LungTotalIntrat()), std::ssize(result.ExOpti), optimiser.NrPasi());
        state.counters["bars"] = double(result.Opti.size());
    }
}

void Glass(benchmark::State& state, const TJob& job) {
    for (auto _ : state) {
        TOptiGeamBaza base;
        double needed = 0;
        for (const TItem& piece : job.Pieces) {
            for (int i = 0; i < piece.Copies; ++i)
                base.AdaugaGeamLaListaInit({}, {}, {}, {}, 0, int(piece.X), piece.Y, sgStraturi);
            needed += piece.X * piece.Y * piece.Copies;
        }
        Geamuri::TGeamOpti& glass = base.ListaGeamuri.at(0);
        glass.Setari = {.AruncaXsauY = job.Blade > 0 ? 300 : 0, .GrosimeDisc = double(job.Blade), .Rotire = job.Rotate};
        TOptiGeam optimiser;
        // The optimiser gets its sheets from this callback, whatever arguments it passes, so it is
        // set before the optimiser is initialised and run.
        optimiser.OnGetListaColi = [&](auto&&...) {
            Geamuri::TArrayOfTCoala sheets;
            for (const TItem& sheet : job.Stock) sheets.push_back({int(sheet.X), sheet.Y, sheet.Copies});
            return sheets;
        };
        optimiser.Initializari(base, 100, nullptr, false);
        optimiser.OptimizeazaGeamDupaIndex(0, Milliseconds(20), 0, 0, false);
        // Counts down from the panes entered, one for each cutting step that yields a pane: 300
        // panes and 298 such steps leave 2 out.
        qint64 leftOut = std::ssize(glass.ListaInit);
        for (const Geamuri::TOptimizat& sheet : glass.Opti)
            Geamuri::PentruFiecarePas(sheet.PasTaiere.get(), [&](const auto& step) { leftOut -= bool(step.Geam); });
        // The area comes in square metres and is turned into square millimetres, the unit of
        // needed.
        Report(state, job, needed, glass.SupTotalIntratMP() * 1e6, leftOut, optimiser.NrIncercTotal());
        state.counters["sheets"] = double(glass.Opti.size());
    }
}

// Frames of windows: two sides of each width and height.
TJob Frames(int pieces, bool fewestBars) {
    // Seeding with the number of pieces gives the same job in every run, so results can be
    // compared. 500 pieces make 250 rows of two copies, with lengths of 400 to 1999 for even rows
    // and 500 to 2399 for odd ones.
    std::mt19937 random(pieces);
    TJob job{.Pieces = {}, .Stock = {{6500, 0, Endless}}, .Blade = 4, .LossAtEnds = 20, .FewestBars = fewestBars};
    for (int i = 0; i < pieces / 2; ++i)
        job.Pieces.push_back({double(i % 2 ? 500 + random() % 1900 : 400 + random() % 1600), 0, 2});
    return job;
}

TJob Panes(int panes) {
    // Seeded as in Frames. The braces below fix the order of the two draws, width before height,
    // so the panes do not depend on the compiler.
    std::mt19937 random(panes);
    TJob job{.Pieces = {}, .Stock = {{3210, 2250, Endless}}, .Blade = 2, .Rotate = true};
    for (int i = 0; i < panes / 2; ++i)
        job.Pieces.push_back({double(300 + random() % 1000), int(400 + random() % 1400), 2});
    return job;
}

std::vector<TItem> ReadCsv(const char* variable, int usualCopies) {
    QFile file(qEnvironmentVariable(variable));
    if (!file.open(QIODevice::ReadOnly))
        throw Exception(u"%1 names no readable file."_s.arg(QString::fromLatin1(variable)));
    // Titles and rows are cleaned alike, so a title such as "Width " in quotes is found as WIDTH.
    // The line end goes with the other white space.
    const auto cells = [&] {
        return QString::fromUtf8(file.readLine()).toUpper().remove(u'"').simplified().remove(u' ').split(u',');
    };
    const QStringList titles = cells();
    const bool sheets = titles.contains(u"WIDTH"_s);
    std::vector<TItem> items;
    while (!file.atEnd()) {
        const QStringList row = cells();
        // A missing title has index -1, for which value() returns an empty text, and that reads as
        // 0, like a cell that is no number.
        const auto number = [&](const QString& title) { return row.value(titles.indexOf(title)).toDouble(); };
        // Without a COPIES column, or with a negative number in it, the usual count applies: -1 in
        // the stock file means 1000000 sheets or bars. A 0 stays 0.
        const TItem item{number(sheets ? u"WIDTH"_s : u"X"_s), sheets ? int(number(u"HEIGHT"_s)) : 0,
                         titles.contains(u"COPIES"_s) && number(u"COPIES"_s) >= 0 ? int(number(u"COPIES"_s))
                                                                                  : usualCopies};
        // Drops blank lines and rows without a positive width or length.
        if (item.X > 0) items.push_back(item);
    }
    if (items.empty()) throw Exception(u"%1 has no row with X, or with WIDTH and HEIGHT."_s.arg(file.fileName()));
    return items;
}

// The try covers the whole function, so an unreadable or empty file skips this benchmark with its
// message and the others still run.
void FromFiles(benchmark::State& state) try {
    const TJob job{.Pieces = ReadCsv("NV_OPTI_PIECES", 1),
                   .Stock = ReadCsv("NV_OPTI_STOCK", Endless),
                   .Rotate = qEnvironmentVariableIsSet("NV_OPTI_ROTATE")};
    // The first piece decides for the whole job: a height above 0 means glass.
    job.Pieces.front().Y > 0 ? Glass(state, job) : Bars(state, job);
} catch (const Exception& error) {
    state.SkipWithError(error.what());
}

[[maybe_unused]] const bool Registered = [] {
    // Real time is also what the rate of steps is divided by. The single iteration suits
    // optimisers that are given a time to search.
    const auto add = [](const std::string& name, auto... what) {
        benchmark::RegisterBenchmark(name.c_str(), what...)
            ->Iterations(1)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime();
    };
    for (const int pieces : {500, 5000}) {
        add("OptimiseBars/FewestBars/" + std::to_string(pieces), Bars, Frames(pieces, true));
        add("OptimiseBars/FewestRemnants/" + std::to_string(pieces), Bars, Frames(pieces, false));
    }
    add("OptimiseGlass/300", Glass, Panes(300));
    if (qEnvironmentVariableIsSet("NV_OPTI_PIECES")) add("OptimiseFiles", FromFiles);
    return true;
}();

} // namespace
