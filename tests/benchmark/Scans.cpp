// What a scan costs: on the sample plant, on a year's work, beside the bare replay of its statements, and while 50
// workstations scan at once.
#include "platform/base/Check.h"
#include "tests/benchmark/ServerTalk.h"
#include "tests/benchmark/YearOfWork.h"

#include <QElapsedTimer>
#include <benchmark/benchmark.h>
#include <latch>
#include <thread>

namespace {

double Milliseconds(const std::function<void()>& work) {
    QElapsedTimer clock;
    clock.start();
    work();
    return double(clock.nsecsElapsed()) / 1e6;
}

double Median(std::vector<double> values) {
    std::sort(values.begin(), values.end());
    return values[values.size() / 2];
}

// The three take turns, so that whatever else the machine does meets them alike.
void OneScan(benchmark::State& state, const QString& server, int user) {
    const int post = TYearOfWork::PostOf(user);
    TProbaProductie sample(server);
    sample.Executa(u"UPDATE {P}Posturi SET BlocareRescanare=''"_s);
    const auto onSample = sample.Logat(post);
    TYearOfWork& year = TYearOfWork::On(server);
    std::unique_ptr<TDataModuleTalvikClient> onYear;
    const QByteArrayList start = RecordStatements([&] { onYear = year.Logat(post, TYearOfWork::LoginCode(user)); });
    onYear->NVConn().swAnulareCitireProprie = true;
    TBareConnection bare(year.Setari);
    bare.Replay(start); // the same settings of the session

    std::vector<double> sampleTimes, yearTimes, againTimes, replayTimes;
    QByteArrayList statements, cancel;
    int window = TYearOfWork::FirstUnread();
    for (auto _ : state) {
        const QString code = TYearOfWork::Code(window++, 0);
        sampleTimes.push_back(Milliseconds([&] { NV_CHECK(onSample->VerificaCodBare_FiindLogat(u"010100030005"_s)); }));
        const auto scan = [&] {
            const double time = Milliseconds(
                [&] { statements = RecordStatements([&] { NV_CHECK(onYear->VerificaCodBare_FiindLogat(code)); }); });
            cancel = RecordStatements(
                [&] { onYear->VerificaCodBare_FiindLogat(u"CANCEL"_s); }); // the next one has a row to change too
            return time;
        };
        yearTimes.push_back(scan());
        // Scan and replay are compared in their second turns, when both find the rows in their server process's caches.
        againTimes.push_back(scan());
        bare.Replay(statements + cancel);
        replayTimes.push_back(Milliseconds([&] { bare.Replay(statements); }));
        state.SetIterationTime(yearTimes.back() / 1000);
    }
    state.counters["statements"] = double(statements.size());
    state.counters["sample_ms"] = Median(sampleTimes);
    state.counters["year_ms"] = Median(yearTimes);
    state.counters["to_sample"] = Median(yearTimes) / Median(sampleTimes);
    state.counters["to_replay"] = Median(againTimes) / Median(replayTimes);
}

// Every workstation has its own thread, connection and user, and scans without a pause. Those of one post share its
// windows out among them; the four posts work on the same windows at the same time.
void FiftyWorkstations(benchmark::State& state, const QString& server) {
    constexpr int Stations = TYearOfWork::Users, ScansEach = 100;
    TYearOfWork& year = TYearOfWork::On(server);
    const auto windowOf = [](int station, int scan) {
        return TYearOfWork::Windows() - 1 - (station / 4 * ScansEach + scan);
    };
    std::vector<double> times(Stations * ScansEach);
    std::atomic<int> answered = 0, statements = 0;
    for (auto _ : state) {
        std::latch ready(Stations + 1);
        std::vector<std::jthread> threads;
        for (int station = 0; station < Stations; ++station)
            threads.emplace_back([&, station] {
                const auto dm = year.Logat(TYearOfWork::PostOf(station), TYearOfWork::LoginCode(station));
                dm->SetNumeStatie(u"Sarcina"_s);
                dm->Proc_ExecutaSunetOK = [&] { ++answered; };
                ready.arrive_and_wait();
                statements +=
                    int(RecordStatements([&] {
                            for (int scan = 0; scan < ScansEach; ++scan)
                                times[station * ScansEach + scan] = Milliseconds([&] {
                                    dm->VerificaCodBare_FiindLogat(TYearOfWork::Code(windowOf(station, scan), 0));
                                });
                        }).size());
            });
        ready.arrive_and_wait();
        const double seconds = Milliseconds([&] { threads.clear(); }) / 1000;
        state.SetIterationTime(seconds);
        state.counters["scans_per_s"] = answered / seconds;
    }
    state.counters["median_ms"] = Median(times);
    state.counters["slowest_ms"] = *std::max_element(times.begin(), times.end());
    state.counters["statements"] = double(statements) / double(times.size());

    const auto count = [&](const QString& from) { return year.Randuri(u"SELECT COUNT(*) FROM "_s + from).toInt(); };
    const QString logged = u"{P}log_{Y} WHERE Statie='Sarcina' AND Actiune='InregistreazaCitirea'"_s;
    int marked = 0;
    for (const auto& [table, post] :
         {std::pair(u"profileunice"_s, 1), {u"rame"_s, 2}, {u"ferestre"_s, 3}, {u"ferestre"_s, 8}})
        marked += count(u"{P}%1_{Y} WHERE Post%2Statie='Sarcina'"_s.arg(table).arg(post));
    if (answered != int(times.size()) || marked != answered || count(logged) != answered ||
        count(u"(SELECT DISTINCT CodBare, Post FROM %1) T"_s.arg(logged)) != answered)
        state.SkipWithError("not every answered read is in the database once");
}

#define SCANS(server)                                                                                                  \
    BENCHMARK_CAPTURE(OneScan, server##_window, u"" #server ""_s, 2)                                                   \
        ->UseManualTime()                                                                                              \
        ->Iterations(200)                                                                                              \
        ->Unit(benchmark::kMillisecond);                                                                               \
    BENCHMARK_CAPTURE(OneScan, server##_profile, u"" #server ""_s, 0)                                                  \
        ->UseManualTime()                                                                                              \
        ->Iterations(200)                                                                                              \
        ->Unit(benchmark::kMillisecond);                                                                               \
    BENCHMARK_CAPTURE(FiftyWorkstations, server, u"" #server ""_s)                                                     \
        ->UseManualTime()                                                                                              \
        ->Iterations(1)                                                                                                \
        ->Unit(benchmark::kSecond)
SCANS(PostgreSQL);
SCANS(MySQL);

} // namespace
