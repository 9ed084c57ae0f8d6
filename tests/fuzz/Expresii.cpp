// Any text as an expression: no crash, only finite results, and a variable means the same as its number in the text.
#include "KSComponents/Expresii.h"

#include <cmath>
#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(date), qsizetype(marime));
    const auto cuVariabila = EvalueazaExpresieCuVariabile(text, {QStringLiteral("X")}, {2.5}, QStringLiteral("s"));
    if (cuVariabila && !std::isfinite(*cuVariabila)) std::abort();
    if (text.contains(u"SUBSERIES", Qt::CaseInsensitive)) return 0; // there an X is plain text
    const QString inlocuit = InlocuiesteVariabilaInExpresie(text, QStringLiteral("x"), 2.5);
    if (EvalueazaExpresie(inlocuit, QStringLiteral("s")) != cuVariabila) std::abort();
    return 0;
}
