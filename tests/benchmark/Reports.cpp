// The sample plant's offer as a PDF, for 200 positions against 20: tables, pages and file, with the consumption already
// calculated once.
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"
#include "platform/base/Check.h"
#include "samples/orders/PlantDocuments.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <QBuffer>
#include <QElapsedTimer>
#include <benchmark/benchmark.h>

namespace {

// The fastest of a few turns, in milliseconds.
double OfferAsPdf(TComandaCFU& order, int positions) {
    // The order is filled up from what it already holds, so calls on one order must go from small
    // to large.
    while (order.NrPozitii() < positions) {
        AddFixedWindow(order);
        AddTwoLeaves(order);
        AddArchedWithMullion(order);
        AddTransomOverSash(order);
        AddPanelOfTwo(order);
    }
    double fastest = std::numeric_limits<double>::max();
    // The fastest of four turns leaves out work that is done just once, in the first.
    for (int turn = 0; turn < 4; ++turn) {
        QBuffer pdf;
        QElapsedTimer clock;
        clock.start();
        // An empty message means success. The check keeps a failed report from passing as a fast
        // one.
        NV_CHECK(StartReports(*order.FNVEng).SaveDocToStream(order, u"Oferta"_s, {.AOutStream = &pdf}).Mesaj.isEmpty());
        fastest = std::min(fastest, double(clock.nsecsElapsed()) / 1e6);
    }
    return fastest;
}

void OfferReport(benchmark::State& state) {
    const TTestEngine engine;
    for (auto _ : state) {
        const auto order = OpenOffer(*engine, RegisterSampleOrder(*engine, 1));
        while (order->NrPozitii() < 5) AddFixedWindow(*order);
        // The declarations are evaluated from left to right, so the same order is measured at 20
        // positions before it grows to 200.
        const double small = OfferAsPdf(*order, 20), large = OfferAsPdf(*order, 200);
        state.SetIterationTime(large / 1000);
        state.counters["ms_for_20"] = small;
        // 10 means time in proportion to the positions; less shows a fixed cost that weighs more
        // on the small offer.
        state.counters["tenfold"] = large / small;
    }
}
BENCHMARK(OfferReport)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
