// Reading XML against pugixml: what order files are made of. Each line tells our time, and as counters the peer's and the
// ratio of the two.
#include "KSComponents/xml/NVXMLDocument.h"

#include <QBuffer>
#include <benchmark/benchmark.h>
#include <chrono>
#include <pugixml.hpp>

namespace {

// 30 MB in long attributes: tables as hexadecimal text.
QByteArray DocumentCuTabele() {
    QByteArray xml = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n<Base Versiune=\"17.1\">\r\n";
    for (int i = 0; xml.size() < 30'000'000; ++i) {
        xml += "  <FFerestreUsi_" + QByteArray::number(i) + " cds0=\"";
        // The shift doubles the length from element to element, 20,000, 40,000, 80,000 and 160,000
        // digits, and then starts again. As 7 is odd, the index goes through all sixteen digits
        // before it repeats: for i = 0 it gives 0, 7, E, 5.
        for (int n = 0; n < 20'000 << i % 4; ++n) xml += "0123456789ABCDEF"[(n * 7 + i) & 15];
        xml += "\" Nume=\"Fereastr\xC4\x83\"/>\r\n";
    }
    return xml + "</Base>\r\n";
}

// 30 MB in short attributes, two hundred per element.
QByteArray DocumentCuCampuri() {
    QByteArray xml = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n<Base>\r\n";
    for (int i = 0; xml.size() < 30'000'000; ++i) {
        xml += "  <FFerestreUsi_" + QByteArray::number(i);
        // The values stay below 10007, so they have one to five digits; the first element, with i
        // = 0, holds nothing but zeros.
        for (int n = 0; n < 200; ++n)
            xml += " Camp" + QByteArray::number(n) + "=\"" + QByteArray::number(i * n % 10007) + "\"";
        xml += "/>\r\n";
    }
    return xml + "</Base>\r\n";
}

void CitesteXML(benchmark::State& state, const QByteArray& xml) {
    using Ceas = std::chrono::steady_clock;
    const auto secunde = [](Ceas::duration d) { return std::chrono::duration<double>(d).count(); };
    double noi = 0, pugi = 0;
    for (auto _ : state) {
        QBuffer memorie;
        memorie.setData(xml);
        memorie.open(QIODevice::ReadOnly);
        TNVXMLDocument document;
        const auto start = Ceas::now();
        const bool citit = document.LoadFromStream(memorie);
        const double timp = secunde(Ceas::now() - start);
        // Time is set by hand, so that neither filling the buffer nor the peer's turn below counts
        // as ours.
        state.SetIterationTime(timp);
        noi += timp;

        pugi::xml_document perechea;
        const auto startPugi = Ceas::now();
        // load_buffer parses a copy of its own, so the next iteration finds the text unchanged.
        const bool cititPugi = perechea.load_buffer(xml.constData(), xml.size());
        pugi += secunde(Ceas::now() - startPugi);
        if (!citit || !cititPugi) state.SkipWithError("not read");
    }
    state.counters["pugixml_ms"] = pugi / double(state.iterations()) * 1000;
    // Above 1, we are slower than the peer.
    state.counters["ratio"] = noi / pugi;
}

} // namespace

// The macro puts its arguments in the body of a lambda, so the document is built again at each run
// of the function, before the measured loop.
BENCHMARK_CAPTURE(CitesteXML, long_attributes, DocumentCuTabele())->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(CitesteXML, short_attributes, DocumentCuCampuri())->UseManualTime()->Unit(benchmark::kMillisecond);
