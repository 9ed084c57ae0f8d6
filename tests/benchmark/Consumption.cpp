// Cutting and consumption of an order of 200 positions against one of 20, without the optimisers, whose time is a budget.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <benchmark/benchmark.h>

namespace {

// Measures the calculation of cutting and consumption for growing orders. The field OptiPtConsum
// is emptied in three plant tables before the engine is created from that plant. The order is
// built once, outside the timed loop, and calculated again in each pass.
void WithoutOptimisation(TKSClientDataSet& table) {
    for (TBookmark row : table.VisibleRows()) {
        table.GotoBookmark(row);
        table.Edit();
        table.FieldByName(u"OptiPtConsum"_s).Clear();
        table.Post();
    }
}

void CuttingAndConsumption(benchmark::State& state) {
    const TTestPlant plant;
    plant.ChangeTable(u"S60Profile.cds"_s, WithoutOptimisation);
    plant.ChangeTable(u"S60Culori.cds"_s, WithoutOptimisation);
    plant.ChangeTable(u"TipuriUmplutura.cds"_s, WithoutOptimisation);
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    // The count is checked only between rounds, so an order holds all five kinds of window equally
    // often.
    while (order->NrPozitii() < state.range(0)) {
        AddFixedWindow(*order);
        AddTwoLeaves(*order);
        AddArchedWithMullion(*order);
        AddTransomOverSash(*order);
        AddPanelOfTwo(*order);
    }
    for (auto _ : state) {
        TStringTree errors, warnings;
        order->SetswReConsum(true);
        TConsum(&errors, &warnings, {}, engine.get()).CalculatieConsum(*order, 1, false);
        // A calculation that ended in errors may have done less work, so its time would mean
        // nothing.
        NV_CHECK(errors.Count() == 0);
    }
    // Read after the loop, these give the size of the last result beside its time.
    state.counters["pieces"] = order->FcdsDimDebGen->RecordCount();
    state.counters["rows"] = order->FConsumElement->RecordCount();
}
BENCHMARK(CuttingAndConsumption)->Arg(20)->Arg(200)->Unit(benchmark::kMillisecond)->MinTime(3);

} // namespace
