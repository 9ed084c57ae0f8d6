// Numbers, dates and expressions as texts, beside Qt's own conversions.
#include "KSComponents/Expresii.h"
#include "platform/base/Formate.h"

#include <benchmark/benchmark.h>

static void ValoriFloatInText(benchmark::State& stare) {
    for (auto _ : stare) benchmark::DoNotOptimize(FloatInText(1234.56));
}
BENCHMARK(ValoriFloatInText);

static void ValoriFloatInTextQt(benchmark::State& stare) {
    for (auto _ : stare) benchmark::DoNotOptimize(QString::number(1234.56, 'g', 15));
}
BENCHMARK(ValoriFloatInTextQt);

static void ValoriTextInFloat(benchmark::State& stare) {
    const QString text = QStringLiteral("1234.56");
    for (auto _ : stare) benchmark::DoNotOptimize(TextInFloat(text, u'.'));
}
BENCHMARK(ValoriTextInFloat);

static void ValoriTextInFloatQt(benchmark::State& stare) {
    const QString text = QStringLiteral("1234.56");
    for (auto _ : stare) benchmark::DoNotOptimize(text.toDouble());
}
BENCHMARK(ValoriTextInFloatQt);

static void ValoriFormatDateTime(benchmark::State& stare) {
    const QString format = QStringLiteral("dd.mm.yyyy hh:nn:ss");
    const TDateTime t = TDateTime::FromDateAndTime(2026, 5, 4, 7, 8, 9);
    for (auto _ : stare) benchmark::DoNotOptimize(FormatDateTime(format, t));
}
BENCHMARK(ValoriFormatDateTime);

static void ValoriFormatDateTimeQt(benchmark::State& stare) {
    const QString format = QStringLiteral("dd.MM.yyyy HH:mm:ss");
    const QDateTime t(QDate(2026, 5, 4), QTime(7, 8, 9));
    for (auto _ : stare) benchmark::DoNotOptimize(t.toString(format));
}
BENCHMARK(ValoriFormatDateTimeQt);

static void ValoriExpresieDinText(benchmark::State& stare) {
    const QString text = QStringLiteral("IF(GREATER(X,100), ROUNDUP(X/100), 1)");
    for (auto _ : stare) benchmark::DoNotOptimize(EvalueazaExpresieXY(text, 250, 0));
}
BENCHMARK(ValoriExpresieDinText);

static void ValoriExpresiePregatita(benchmark::State& stare) {
    const TExpresie expresie(QStringLiteral("IF(GREATER(X,100), ROUNDUP(X/100), 1)"));
    for (auto _ : stare)
        benchmark::DoNotOptimize(expresie.EvalueazaCu([](QStringView, double& v) {
            v = 250;
            return true;
        }));
}
BENCHMARK(ValoriExpresiePregatita);
