// 50 handhelds at once on a year's work, over HTTP: each puts windows at a location, and then loads them onto one of five
// trucks.
#include "production/mobileserver/DSServer.h"
#include "tests/benchmark/YearOfWork.h"
#include "tests/production/mobileserver/TerminalProba.h"

#include <QElapsedTimer>
#include <benchmark/benchmark.h>
#include <latch>

namespace {

// Each handheld gets its own thread, logs in and picks its delivery before the clock starts, and a
// latch then releases them together. For ten windows of its own it makes three calls in a row,
// which share one list of times and one count of green answers under a lock. The main thread times
// the whole run by joining the threads. At the end the green answers and the loaded rows in the
// database decide whether the figures count.
constexpr int Handhelds = 50, WindowsEach = 10, Trucks = 5;

void FiftyHandhelds(benchmark::State& state, const QString& server) {
    TYearOfWork& year = TYearOfWork::On(server);
    for (int truck = 0; truck < Trucks; ++truck)
        year.Executa(u"INSERT INTO {P}DispLivrare (Numar, CreatIn, CreatDe, CodTransport, AddFromDevice) "
                     "VALUES (%1, {Y}0101, 'livrare', 'Camion', 'X')"_s.arg(100 + truck));
    // Port 0 lets the system choose a free port, which the handhelds then ask for with Port().
    const GestMobSrv::TDataModuleDSServer handhelds({.Port = 0});

    std::mutex lock;
    std::vector<double> calls;
    int green = 0;
    for (auto _ : state) {
        // One more than the handhelds, for the main thread, which starts the clock as it passes
        // the latch.
        std::latch ready(Handhelds + 1);
        std::vector<std::jthread> threads;
        for (int i = 0; i < Handhelds; ++i)
            threads.emplace_back([&, i] {
                TTerminalProba handheld(handhelds.Port(), QByteArray::number(i));
                handheld("LoginNVTalvik", TYearOfWork::LoginCode(i));
                handheld("SetConfigGestMob", u"HH"_s);
                handheld("Livrare_SetNrDispLivrare2", QString::number(100 + i % Trucks));
                const auto call = [&](const char* method, const QString& code) {
                    QElapsedTimer clock;
                    clock.start();
                    // The lock is taken after the time is read, so waiting for it is not counted
                    // in the call.
                    const bool ok = handheld(method, code).contains(u"OK|0|"_s);
                    const double ms = double(clock.nsecsElapsed()) / 1e6;
                    const std::lock_guard guard(lock);
                    calls.push_back(ms);
                    green += ok;
                };
                ready.arrive_and_wait();
                for (int window = i * WindowsEach; window < (i + 1) * WindowsEach; ++window) {
                    call("InregProdFinit_PrelucreazaCodBare", TYearOfWork::Code(window, 0));
                    call("InregProdFinit_PrelucreazaCodBare", u"LOC12"_s);
                    call("Livrare_PrelucreazaCodBare", TYearOfWork::Code(window, 0));
                }
            });
        ready.arrive_and_wait();
        QElapsedTimer clock;
        clock.start();
        // Destroying a jthread joins it, so this line waits for the last handheld.
        threads.clear();
        const double seconds = double(clock.nsecsElapsed()) / 1e9;
        state.SetIterationTime(seconds);
        std::ranges::sort(calls);
        state.counters["calls_per_s"] = double(calls.size()) / seconds;
        state.counters["median_ms"] = calls[calls.size() / 2];
        state.counters["slowest_ms"] = calls.back();
    }
    const int all = Handhelds * WindowsEach;
    // Each window makes three calls, of which two must be green: 1000 out of 1500.
    if (green != 2 * all ||
        year.Randuri(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE Locatie='Camion'"_s).toInt() != all)
        state.SkipWithError("not every window is answered in green and loaded");
}
// One iteration, since calls and green are not reset and the check expects the totals of a single
// pass.
BENCHMARK_CAPTURE(FiftyHandhelds, PostgreSQL, u"PostgreSQL"_s)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FiftyHandhelds, MySQL, u"MySQL"_s)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
