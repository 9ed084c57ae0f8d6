// Numbers, dates and expressions as texts, beside Qt's own conversions.
#include "KSComponents/text/Expresii.h"
#include "platform/base/Formate.h"

#include <benchmark/benchmark.h>

// Times the conversion of numbers and dates, each beside the Qt call for the same value, and one
// expression evaluated in two ways. Texts and formats kept in variables are made before the loop,
// so their making is not timed, and DoNotOptimize keeps the compiler from dropping results that
// nobody uses.
static void ValoriFloatInText(benchmark::State& stare) {
    for (auto _ : stare) benchmark::DoNotOptimize(FloatInText(1234.56));
}
BENCHMARK(ValoriFloatInText);

static void ValoriFloatInTextQt(benchmark::State& stare) {
    // Fifteen significant digits, without trailing zeros, give 1234.56.
    for (auto _ : stare) benchmark::DoNotOptimize(QString::number(1234.56, 'g', 15));
}
BENCHMARK(ValoriFloatInTextQt);

static void ValoriTextInFloat(benchmark::State& stare) {
    const QString text = u"1234.56"_s;
    for (auto _ : stare) benchmark::DoNotOptimize(TextInFloat(text, u'.'));
}
BENCHMARK(ValoriTextInFloat);

static void ValoriTextInFloatQt(benchmark::State& stare) {
    const QString text = u"1234.56"_s;
    for (auto _ : stare) benchmark::DoNotOptimize(text.toDouble());
}
BENCHMARK(ValoriTextInFloatQt);

static void ValoriFormatDateTime(benchmark::State& stare) {
    const QString format = u"dd.mm.yyyy hh:nn:ss"_s;
    const TDateTime t = TDateTime::FromDateAndTime(2026, 5, 4, 7, 8, 9);
    for (auto _ : stare) benchmark::DoNotOptimize(FormatDateTime(format, t));
}
BENCHMARK(ValoriFormatDateTime);

static void ValoriFormatDateTimeQt(benchmark::State& stare) {
    // Qt writes months as MM and minutes as mm, where the format above has mm and nn. The text is
    // 04.05.2026 07:08:09.
    const QString format = u"dd.MM.yyyy HH:mm:ss"_s;
    const QDateTime t(QDate(2026, 5, 4), QTime(7, 8, 9));
    for (auto _ : stare) benchmark::DoNotOptimize(t.toString(format));
}
BENCHMARK(ValoriFormatDateTimeQt);

static void ValoriExpresieDinText(benchmark::State& stare) {
    const QString text = u"IF(GREATER(X,100), ROUNDUP(X/100), 1)"_s;
    // The text is handed over anew each time, with 250 for X, so any work on the text itself is in
    // the time.
    for (auto _ : stare) benchmark::DoNotOptimize(EvalueazaExpresieXY(text, 250, 0));
}
BENCHMARK(ValoriExpresieDinText);

static void ValoriExpresiePregatita(benchmark::State& stare) {
    // The same expression, but built once outside the loop: the difference to the benchmark above
    // is what this saves.
    const TExpresie expresie(u"IF(GREATER(X,100), ROUNDUP(X/100), 1)"_s);
    for (auto _ : stare)
        benchmark::DoNotOptimize(expresie.EvalueazaCu([](QStringView, double& v) {
            // The name is not looked at, which is enough here because X is the only variable.
            v = 250;
            return true;
        }));
}
BENCHMARK(ValoriExpresiePregatita);
