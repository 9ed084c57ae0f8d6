// The main function of the measurements: an offscreen application, as the services have.
#include <QApplication>
#include <benchmark/benchmark.h>

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("NV_SHARED_BUFFERS", "1GB"); // PostgreSQL gets a plant's memory, not a test's
    qputenv("NV_CONNECTIONS", "300");
    // Whether a server process gives its memory back after each statement depends on how its heap happens to lie, and
    // makes one connection a third slower than another.
    qputenv("MALLOC_TRIM_THRESHOLD_", "67108864");
    qputenv("MALLOC_MMAP_THRESHOLD_", "33554432");
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
    QApplication app(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
