// Any text as an expression: no crash, only finite results, and a variable means the same as its number in the text.
#include "KSComponents/text/Expresii.h"

#include <cmath>
#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(date), qsizetype(marime));
    const auto cuVariabila = EvalueazaExpresieCuVariabile(text, {u"X"_s}, {2.5}, u"s"_s);
    if (cuVariabila && !std::isfinite(*cuVariabila)) std::abort();
    if (text.contains(u"SUBSERIES", Qt::CaseInsensitive)) return 0; // there an X is plain text
    const QString inlocuit = InlocuiesteVariabilaInExpresie(text, u"x"_s, 2.5);
    if (EvalueazaExpresieCuVariabile(inlocuit, {}, {}, u"s"_s) != cuVariabila) std::abort();
    return 0;
}
