// Any text as a markup text: no crash, a result exactly when there is no error, only finite values, and a name to show
// never breaks the line that holds it.
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareAdausuriText.h"

#include <cmath>
#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    static const TNVTrsStringsV2 mesaje;
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(date), qsizetype(marime));
    TCalculareAdausuriText evaluator(mesaje);

    const auto strict = evaluator.EvalueazaExpAdausuri(text, 3, false, u"s"_s);
    if (strict.has_value() != evaluator.Err().isEmpty()) std::abort();
    const auto tolerant = evaluator.EvalueazaExpAdausuri(text, 3, true, u"s"_s);
    if (strict && (!tolerant || tolerant->size() != strict->size())) std::abort();
    for (const TVariabila& variabila : tolerant.value_or(TArrayOfTVariabila()))
        if (!std::isfinite(variabila.Val)) std::abort();

    const auto una = evaluator.EvalueazaExpAdausuri(TCalculareAdausuriText::LinieVariabila(u"a"_s, text, 2), 3, false);
    if (!una || una->size() != 1 || una->front().Val != 2) std::abort();

    QStringList script = text.split(u'\n');
    TCalculareAdausuriText::PreiaPriceVarScript(script, text);
    return 0;
}
