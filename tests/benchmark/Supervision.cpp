// What the views of the watch console and of the administration cost on a year's work, from the click to the painted
// window, beside the bare replay of their statements.
#include "tests/benchmark/ServerTalk.h"
#include "tests/benchmark/Timing.h"
#include "tests/benchmark/YearOfWork.h"
#include "tests/production/supervision/ProbaFerestre.h"

#include <QDateEdit>
#include <benchmark/benchmark.h>

namespace {

// Times views of the two programs on a database with a year of work, for PostgreSQL and MySQL.
// Registered makes a benchmark of each entry of Views, and OneView brings the window to the tab,
// sets what the entry asks for and then repeats three timed steps: the load with its statements
// recorded, the handling of window events, and the bare replay of those statements. The medians
// become counters, and "ratio" tells how many times the cost of the statements alone the view
// takes.
struct TView {
    QString Tab;
    QString Button;                             // that loads it
    QString Grid{};                             // whose rows are counted
    QString List{}, Choice{};                   // chosen before; without a button the choice loads it
    QString Variant{};                          // tells two views of one tab apart
    void (*Prepare)(TProbaFerestre&) = nullptr; // on the tab, before it is measured
};

void CountHours(TProbaFerestre& program) { program.Apasa(u"rbtnContorizare0"_s); }

void MakeSummaryOfTwentyOrders(TProbaFerestre& program) {
    program.Raspunsuri.push_back(TProbaFerestre::Accepta);
    program.Apasa(u"btnCentrNou"_s);
    for (int order = 0; order < 20; ++order) program.Apasa(u"btnAdauga"_s);
}

// The orders' summaries count the windows read at post 3, and the exports of a hundred orders have failed.
void Configure(TYearOfWork& year) {
    year.AddOtherElements();
    // Configure runs before every view, but the rest is needed once for a database. The row
    // inserted below serves as the mark that it has been done.
    if (!year.Randuri(u"SELECT Nume FROM {P}CentrComenzi_Campuri"_s).isEmpty()) return;
    year.Executa(u"INSERT INTO {P}CentrComenzi_Campuri (Ordine, Nume, Contor_TabelSursa, Contor_Tip, Contor_NrPost) "
                 "VALUES (1, 'Asamblare', 'Ferestre', 'NumarCititePerTotal', 3)"_s);
    // Picks the orders whose identifier ends in 00: one ending in 1200, but not one ending in
    // 1210.
    year.Executa(u"UPDATE {P}IDUnicOferta SET ExportKemraSarnix=500 WHERE IDUnicOferta LIKE '%00'"_s);
    TProbaFerestre program;
    program.Administrare();
    program.Fila(u"tsCampuriComenzi"_s);
    program.Apasa(u"btnAplica"_s);
}

// Entries without names are filled in the order of the fields; those that skip a field name them.
// Two entries with the same Tab need different Variants, or their benchmarks would have the same
// name. The log has no button, so choosing the year in its list loads it.
const TView Views[] = {
    {u"tsOferte"_s, u"btnRefresh_2"_s, u"dbgfOferte"_s},
    {u"tsFerestreCitite"_s, u"btnRefresh"_s},
    {u"tsRameCitite"_s, u"btnRefresh"_s},
    {u"tsProfileCitite"_s, u"btnRefresh"_s},
    {.Tab = u"tsProfileCitite"_s, .Button = u"btnRefresh"_s, .Variant = u"/Hours"_s, .Prepare = CountHours},
    {u"tsTermopaneCitite"_s, u"btnRefresh"_s},
    {u"tsAccesoriiCitite"_s, u"btnRefresh"_s},
    {u"tsFerCuTerm"_s, u"btnRefresh"_s, u"dbgfFerCuTerm"_s},
    {u"tsFerNescanate"_s, u"btnRefresh"_s, u"dbgfFerNescanate"_s, u"cboxPostFerNescanate"_s, u"3"_s},
    {u"tsCentrComenzi"_s, u"btnRefresh"_s, u"dbgfCentrComListaCom"_s},
    {.Tab = u"tsCentrComenzi"_s,
     .Button = u"btnRecalc"_s,
     .Grid = u"dbgCentr"_s,
     .Variant = u"/Recalculation"_s,
     .Prepare = MakeSummaryOfTwentyOrders},
    {u"tsCentrCicluri"_s, u"btnRefresh"_s, u"dbgfCentrCicluriLista"_s},
    {u"tsRasteleLivrare"_s, u"btnRefresh"_s, u"dbgfRasteleLivrare"_s},
    {u"tsEroriExport"_s, u"btnKemraSarnix"_s, u"dbgfErrExportWndCode"_s},
    {u"tsLog"_s, {}, u"dbgfLog"_s, u"cbxAnLog"_s, QString::number(QDate::currentDate().year())},
};

void OneView(benchmark::State& state, const QString& server, const TView& view) {
    TYearOfWork& year = TYearOfWork::On(server);
    Configure(year);
    TProbaFerestre::SetariConsola().WriteString(u"MemoPosturiFinal"_s, u"3\r\n8"_s);
    TProbaFerestre program;
    program.Marime = {1920, 1080};
    // These two tabs are opened in the administration, all others in the console. A new view of
    // the administration must be added to this condition.
    view.Tab == u"tsLog"_s || view.Tab == u"tsEroriExport"_s ? program.Administrare() : program.Consola();
    program.Fila(view.Tab);
    // Starts the period on 1 January of the data's own year, so that these tabs load the year and
    // not just a recent part.
    if (view.Tab.endsWith(u"Citite"_s)) program.Control<QDateEdit>(u"dtpDataStart"_s).setDate({year.Azi.Year(), 1, 1});
    if (!view.List.isEmpty()) program.Alege(view.List, view.Choice);
    if (view.Prepare) view.Prepare(program);
    // Found before the loop, so that the search is not timed.
    QWidget& control = program.Control(view.Button.isEmpty() ? view.List : view.Button);
    const auto load = [&] {
        // Qt sends "activated" only when a user picks an entry, not when code sets the index, so
        // it is emitted here. Any other control must be a button, as the cast below does not check
        // it.
        if (auto* list = qobject_cast<QComboBox*>(&control)) return Q_EMIT list->activated(list->currentIndex());
        static_cast<QAbstractButton&>(control).click();
    };

    // Connected before the loop, so that the replay does not pay for connecting.
    TBareConnection bare(year.Setari);
    std::vector<double> loads, paints, replays;
    QByteArrayList statements;
    for (auto _ : state) {
        // The list is replaced in each round, so the replay repeats what this very round has sent,
        // and the counter "statements" tells the number of the last round.
        loads.push_back(Milliseconds([&] { statements = RecordStatements(load); }));
        // The second pass takes up events that were posted during the first.
        paints.push_back(Milliseconds([] { QApplication::processEvents(), QApplication::processEvents(); }));
        replays.push_back(Milliseconds([&] { bare.Replay(statements); }));
    }
    state.counters["load_ms"] = Median(loads);
    state.counters["paint_ms"] = Median(paints);
    state.counters["statements_ms"] = Median(replays);
    // With 30 ms to load, 10 ms to paint and 20 ms to replay, the ratio is 2.
    state.counters["ratio"] = (Median(loads) + Median(paints)) / Median(replays);
    state.counters["statements"] = double(statements.size());
    if (!view.Grid.isEmpty()) state.counters["rows"] = program.Grid(view.Grid).DataSet()->RecordCount();
    // A view that has shown a message counts as failed, so that an error does not pass for a quick
    // load.
    if (!program.Mesaje.isEmpty()) state.SkipWithError(qPrintable(program.IaMesajele()));
}

// mid(2) drops the "ts" of the tab: tsProfileCitite with its variant becomes
// View/MySQL/ProfileCitite/Hours. The fixed 15 rounds make the median the eighth of the sorted
// times.
const bool Registered = [] {
    for (const QString& server : {u"PostgreSQL"_s, u"MySQL"_s})
        for (const TView& view : Views)
            benchmark::RegisterBenchmark(qPrintable(u"View/%1/%2"_s.arg(server, view.Tab.mid(2) + view.Variant)),
                                         OneView, server, view)
                ->Iterations(15)
                ->Unit(benchmark::kMillisecond);
    return true;
}();

} // namespace
