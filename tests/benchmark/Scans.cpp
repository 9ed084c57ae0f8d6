// What a scan costs: on the sample plant, on a year's work, beside the bare replay of its statements, while 50 workstations
// scan at once, and while 100 browsers do.
#include "platform/base/Check.h"
#include "production/webclient/ServerModule.h"
#include "samples/PlantFiles.h"
#include "tests/benchmark/ServerTalk.h"
#include "tests/benchmark/Timing.h"
#include "tests/benchmark/YearOfWork.h"
#include "tests/support/browser/TestTab.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <benchmark/benchmark.h>
#include <latch>
#include <thread>

namespace {

// The three take turns, so that whatever else the machine does meets them alike.
void OneScan(benchmark::State& state, const QString& server, int user) {
    const int post = TYearOfWork::PostOf(user);
    TProbaProductie sample(server);
    // The scan on the sample plant repeats one barcode in every iteration, so the setting for
    // repeated scans is changed before the login.
    sample.Executa(u"UPDATE {P}Posturi SET BlocareRescanare=''"_s);
    const auto onSample = sample.Logat(post);
    TYearOfWork& year = TYearOfWork::On(server);
    std::unique_ptr<TDataModuleTalvikClient> onYear;
    // The statements of the login are kept, because the bare connection must go through them too
    // before its times can be compared.
    const QByteArrayList start = RecordStatements([&] { onYear = year.Logat(post, TYearOfWork::LoginCode(user)); });
    onYear->NVConn().swAnulareCitireProprie = true;
    TBareConnection bare(year.Setari);
    bare.Replay(start); // the same settings of the session

    std::vector<double> sampleTimes, yearTimes, againTimes, replayTimes;
    QByteArrayList statements, cancel;
    // Each iteration takes the next window, so the first scan on the year meets one that this run
    // has not scanned yet.
    int window = TYearOfWork::FirstUnread();
    for (auto _ : state) {
        const QString code = TYearOfWork::Code(window++, 0);
        sampleTimes.push_back(Milliseconds([&] { NV_CHECK(onSample->VerificaCodBare_FiindLogat(u"010100030005"_s)); }));
        // Scans the window, then cancels the scan so that it can be repeated. Only the scan is
        // timed, with the recording of its statements included. Both lists are overwritten, so
        // after two calls they hold the statements of the second.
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
        // The untimed round warms the caches of the bare connection and ends with the cancel, so
        // the timed replay starts from the same state as the second scan did.
        bare.Replay(statements + cancel);
        replayTimes.push_back(Milliseconds([&] { bare.Replay(statements); }));
        // The reported time is the first scan on the year's data, with whatever caches it finds.
        state.SetIterationTime(yearTimes.back() / 1000);
    }
    state.counters["statements"] = double(statements.size());
    state.counters["sample_ms"] = Median(sampleTimes);
    state.counters["year_ms"] = Median(yearTimes);
    state.counters["to_sample"] = Median(yearTimes) / Median(sampleTimes);
    // The cost of the client's own work over its statements: a scan of 3 ms against a replay of 2
    // ms gives 1.5.
    state.counters["to_replay"] = Median(againTimes) / Median(replayTimes);
}

// Every workstation has its own thread, connection and user, and scans without a pause. Those of one post share its
// windows out among them; the four posts work on the same windows at the same time.
void FiftyWorkstations(benchmark::State& state, const QString& server) {
    constexpr int Stations = TYearOfWork::Users, ScansEach = 100;
    TYearOfWork& year = TYearOfWork::On(server);
    const auto windowOf = [](int station, int scan) {
        // Counts down from the last window, far from the first unread ones that the other
        // benchmarks begin with. Four neighbouring stations get the same windows: for stations 4
        // to 7, scan 1 is Windows() - 102.
        return TYearOfWork::Windows() - 1 - (station / 4 * ScansEach + scan);
    };
    // Has its full size from the start, and each station writes to its own 100 places, so the
    // threads need no lock.
    std::vector<double> times(Stations * ScansEach);
    std::atomic<int> answered = 0, statements = 0;
    for (auto _ : state) {
        std::latch ready(Stations + 1);
        std::vector<std::jthread> threads;
        for (int station = 0; station < Stations; ++station)
            threads.emplace_back([&, station] {
                const auto dm = year.Logat(TYearOfWork::PostOf(station), TYearOfWork::LoginCode(station));
                // This name marks the reads of this run in the tables and the log; the counts
                // below search for it.
                dm->SetNumeStatie(u"Sarcina"_s);
                // The sound for a good read stands for the answer, so a refused scan is missing
                // from the count.
                dm->Proc_ExecutaSunetOK = [&] { ++answered; };
                // The login is done by now, so its cost is in neither the scan times nor the
                // total.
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
        // Clearing the vector joins the threads, so this lasts until the slowest station has
        // finished.
        const double seconds = Milliseconds([&] { threads.clear(); }) / 1000;
        state.SetIterationTime(seconds);
        state.counters["scans_per_s"] = answered / seconds;
    }
    state.counters["median_ms"] = Median(times);
    state.counters["slowest_ms"] = *std::max_element(times.begin(), times.end());
    // The sum over all stations divided by all scans, so the figure is statements per scan.
    state.counters["statements"] = double(statements) / double(times.size());

    const auto count = [&](const QString& from) { return year.Randuri(u"SELECT COUNT(*) FROM "_s + from).toInt(); };
    const QString logged = u"{P}log_{Y} WHERE Statie='Sarcina' AND Actiune='InregistreazaCitirea'"_s;
    // Each post has its own column for the station, and two posts are in the table of windows: the
    // last pair counts the rows with Post8Statie='Sarcina' in ferestre.
    int marked = 0;
    for (const auto& [table, post] :
         {std::pair(u"profileunice"_s, 1), {u"rame"_s, 2}, {u"ferestre"_s, 3}, {u"ferestre"_s, 8}})
        marked += count(u"{P}%1_{Y} WHERE Post%2Statie='Sarcina'"_s.arg(table).arg(post));
    // The numbers must agree: scans sent, answers, marked rows, log rows, and log rows that differ
    // in code or post. The last one finds a read that was logged twice while another is missing,
    // which the plain count would not show.
    if (answered != int(times.size()) || marked != answered || count(logged) != answered ||
        count(u"(SELECT DISTINCT CodBare, Post FROM %1) T"_s.arg(logged)) != answered)
        state.SkipWithError("not every answered read is in the database once");
}

using TScan = std::function<void(const QString& code)>;
constexpr int Browsers = 100, ScansPerBrowser = 20;

// The median of all scans. Each station is made on its own thread; every turn has windows of its own.
double ScanAtOnce(int turn, const std::function<TScan(int station)>& make) {
    std::vector<double> times(Browsers * ScansPerBrowser);
    // The main thread takes no part in the first latch, as no total time is measured. The second
    // one keeps the stations open until the last scan is over, so that closing them does not
    // disturb scans still being timed.
    std::latch ready(Browsers), done(Browsers);
    std::vector<std::jthread> threads;
    for (int station = 0; station < Browsers; ++station)
        threads.emplace_back([&, station] {
            // The function is called on 100 threads at once, so it must not change shared data
            // without protection.
            const TScan scan = make(station);
            ready.arrive_and_wait();
            for (int i = 0; i < ScansPerBrowser; ++i) {
                // Turn 1, station 2, scan 3 gives 200 + 102 * 20 + 3, that is 2243 after the first
                // unread window. The first 200 are left to the 200 iterations of OneScan.
                const int window = TYearOfWork::FirstUnread() + 200 + (turn * Browsers + station) * ScansPerBrowser + i;
                times[station * ScansPerBrowser + i] = Milliseconds([&] { scan(TYearOfWork::Code(window, 0)); });
            }
            done.arrive_and_wait();
        });
    // Joins the threads, so the times are complete before the median is taken.
    threads.clear();
    return Median(times);
}

// The assembly post with a text and a table, in browsers and on bare data modules; then browsers with the default layout,
// for which the server also sends a document and a picture. Both are PNGs without margins, so it draws neither.
void HundredBrowsers(benchmark::State& state, const QString& server) {
    TYearOfWork& year = TYearOfWork::On(server);
    // Declared before the server, so the folder is removed after the server has gone.
    const QTemporaryDir folder;
    qputenv("STATE_DIRECTORY", QFile::encodeName(folder.path()));
    MakePlantFiles(folder.path(), QCoreApplication::applicationDirPath());
    // The configuration ALT is put on post 3, the post at which the bare data modules log in too,
    // so both do the same work in the database.
    year.Executa(
        uR"(UPDATE {P}ConfigClient SET Post=3, Forma='<Base ID="1"><SidePanel Region="west" PanelType="9" ID="2"/>)"
        uR"(<CenterPanel PanelType="4" ID="3"/></Base>' WHERE Cod='ALT')"_s);
    TWebServerSettings settings = ClientSrv::SetariServer();
    settings.Http.Port = 0;
    const ClientSrv::TUniServerModule web(settings);

    std::atomic<int> answered = 0;
    const auto browser = [&](const QByteArray& configuration, int station) -> TScan {
        // Odd stations use English and even ones Romanian, so sessions in both languages run side
        // by side.
        const bool english = station % 2 == 1;
        const auto tab = std::make_shared<TTestTab>(
            web.Port(), "NVTalvik_ClientSrv_Statie=Browser; NVTalvik_ClientSrv_CodConfig=" + configuration +
                            "; NVTalvik_ClientSrv_Lang=" + (english ? "English" : "Romana"));
        // The login is sent like any other barcode and comes before the latch, so it is not timed.
        // Stations share users when there are more browsers than users.
        tab->Send({}, u"newbarcode"_s, {{u"barcode"_s, TYearOfWork::LoginCode(station % TYearOfWork::Users)}});
        for (const QString& frame : {u"document"_s, u"img1"_s})
            tab->Send(frame, u"size"_s, {{u"width"_s, 960}, {u"height"_s, 500}, {u"devicePixelRatio"_s, 1}});
        // The copied pointer keeps the tab open for as long as the scan function lives, while the
        // count is shared by all browsers.
        return [=, &answered](const QString& code) {
            tab->Send({}, u"newbarcode"_s, {{u"barcode"_s, code}});
            // Besides being accepted, the scan must leave a label in the station's own language,
            // which would reveal an answer mixed up between sessions. The check is part of the
            // measured time.
            answered += tab->Told({}, u"cod"_s) == u"acceptat"_s &&
                        tab->Value({}, u"lblNrFerAzi"_s).toString().startsWith(english ? u"Windows"_s : u"Ferestre"_s);
        };
    };
    for (auto _ : state) {
        const double bare = ScanAtOnce(0, [&](int station) -> TScan {
            // Logat returns a unique_ptr, but a std::function must be copyable, so the data module
            // is held by a shared_ptr.
            const std::shared_ptr dm = year.Logat(3, TYearOfWork::LoginCode(station % TYearOfWork::Users));
            return [dm](const QString& code) { NV_CHECK(dm->VerificaCodBare_FiindLogat(code)); };
        });
        const double browsers = ScanAtOnce(1, std::bind_front(browser, "ALT"));
        // This is the median of one scan in a browser, not the length of the whole turn.
        state.SetIterationTime(browsers / 1000);
        state.counters["bare_ms"] = bare;
        state.counters["to_bare"] = browsers / bare;
        const double withPictures = ScanAtOnce(2, std::bind_front(browser, "WEB"));
        state.counters["with_pictures_ms"] = withPictures;
        state.counters["with_pictures_to_bare"] = withPictures / bare;
    }
    // The two browser turns make 4000 scans. The bare turn is not among them, as it does not add
    // to answered.
    const int all = 2 * Browsers * ScansPerBrowser;
    if (answered != all ||
        year.Randuri(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE Post3Statie='Browser'"_s).toInt() != all ||
        year.Randuri(u"SELECT COUNT(*) FROM {P}log_{Y} WHERE Statie='Browser' AND Actiune='InregistreazaCitirea'"_s)
                .toInt() != all)
        state.SkipWithError("not every scan is answered in its language and in the database once");
}
// A second iteration would scan the same windows again and add to a count that is not reset.
BENCHMARK_CAPTURE(HundredBrowsers, PostgreSQL, u"PostgreSQL"_s)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

// The argument becomes both a part of the benchmark's name and the text that selects the server.
// The last number is the user, whose post decides what is scanned. 200 iterations match the
// windows that ScanAtOnce leaves free; with more, the ranges would overlap.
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
