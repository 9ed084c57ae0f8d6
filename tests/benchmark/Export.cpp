// The exporter: the start of an engine, and an order's way from its file to the bytes of its document.
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "production/exporter/service/DocumenteExport.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <benchmark/benchmark.h>

namespace {

void EngineStart(benchmark::State& state) {
    const TTestPlant plant;
    TTestEngine{plant}; // the first start creates the local database
    for (auto _ : state) TTestEngine{plant};
}
BENCHMARK(EngineStart)->Unit(benchmark::kMillisecond);

void ExportOrder(benchmark::State& state) {
    const TTestEngine engine;
    const auto order = NewOrder(*engine);
    while (order->NrPozitii() < state.range(0)) {
        AddFixedWindow(*order);
        AddTwoLeaves(*order);
        AddTransomOverSash(*order);
        AddPanelOfTwo(*order);
    }
    const QByteArray file = order->Salveaza();
    for (auto _ : state) {
        TComandaCFU opened(engine.get());
        NV_CHECK(opened.Deschide(file).Ok);
        benchmark::DoNotOptimize(DocumentComanda(opened).SaveToString(true).toUtf8());
    }
}
BENCHMARK(ExportOrder)->Arg(20)->Arg(200)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
