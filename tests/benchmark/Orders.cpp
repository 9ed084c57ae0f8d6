// Opening, saving and drawing an order of 200 positions: opening against unpacking its file and parsing it with pugixml, and
// each of the three for 950 positions against 95, as an order holds 999 at most.
#include "KSComponents/files/ArhivaZip.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestOrderFiles.h"
#include "tests/design/support/TestWindows.h"

#include <QElapsedTimer>
#include <QImage>
#include <benchmark/benchmark.h>
#include <pugixml.hpp>

namespace {

// The fastest of a few turns, in milliseconds.
double Fastest(const std::function<void()>& work) {
    // The minimum drops turns that were slowed by a cold cache or by other work on the machine.
    double fastest = std::numeric_limits<double>::max();
    for (int turn = 0; turn < 3; ++turn) {
        QElapsedTimer clock;
        clock.start();
        work();
        fastest = std::min(fastest, double(clock.nsecsElapsed()) / 1e6);
    }
    return fastest;
}

// All in milliseconds. Peer is the yardstick for Open: unpacking the same file and parsing its
// XML, without building an order.
struct TTimes {
    double Open = 0, Peer = 0, Save = 0, Draw = 0;
};

TTimes Measure(TNVEngine& engine, int positions) {
    const auto order = NewOrder(engine);
    // The number is checked once a round, so the order may end a little above it; 950 leaves room
    // for that below the limit.
    while (order->NrPozitii() < positions) {
        AddFixedWindow(*order);
        AddTwoLeaves(*order);
        AddArchedWithMullion(*order);
        AddTransomOverSash(*order);
        AddPanelOfTwo(*order);
    }
    TTimes times;
    QByteArray file;
    times.Save = Fastest([&] { file = order->Salveaza(); });
    // A zip archive begins with PK. Any other file is decrypted in place first, so that Open and
    // Peer read the same bytes and neither time includes the decryption.
    if (!file.startsWith("PK")) NV_CHECK(engine.FunctiiNV()->DecripteazaCuParolaCFU(file));

    times.Open = Fastest([&] { NV_CHECK(TComandaCFU(&engine).Deschide(file).Ok); });
    times.Peer = Fastest([&] {
        const QByteArray xml = DezarhiveazaInStream(file);
        NV_CHECK(pugi::xml_document().load_buffer(xml.constData(), xml.size()));
    });
    // One turn draws every position of the order with its dimensions, into the same picture.
    times.Draw = Fastest([&] {
        QImage picture;
        for (TObjComanda* position : order->ListaFerUsiSiPanouri())
            engine.FunctiiNV()->CreazaImagineFereastraBMP(
                {.Obj = position, .Width = 400, .Height = 400, .DeseneazaCote = TTipDesenCoteFU::Complet}, picture);
    });
    return times;
}

void Order(benchmark::State& state) {
    const TTestEngine engine;
    for (auto _ : state) {
        const TTimes usual = Measure(*engine, 200), small = Measure(*engine, 95), large = Measure(*engine, 950);
        // The benchmark's own time is that of opening 200 positions, in seconds as the library
        // expects.
        state.SetIterationTime(usual.Open / 1000);
        state.counters["open_to_pugixml"] = usual.Open / usual.Peer;
        state.counters["save_ms"] = usual.Save;
        state.counters["draw_ms"] = usual.Draw;
        // 950 is ten times 95, so about 10 means that the time grows with the number of positions;
        // a value well above it shows work that grows faster.
        state.counters["tenfold_draw"] = large.Draw / small.Draw;
        state.counters["tenfold_open"] = large.Open / small.Open;
        state.counters["tenfold_save"] = large.Save / small.Save;
    }
}
BENCHMARK(Order)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
