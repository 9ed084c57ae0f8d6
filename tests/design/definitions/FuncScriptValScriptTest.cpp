// The value object as a script meets it.
#include "design/definitions/model/FuncScriptVal.h"
#include "platform/script/Script.h"

#include <gtest/gtest.h>

// A script reads each listed property of an empty value object by name, then assigns two of them,
// and the C++ side checks what arrived. The object is registered as a script type before the
// variable of that type is added.
TEST(FuncScriptVal, ScripturileCitescOriceValoareSiScriuPeCeleStocate) {
    TFuncScriptVal v;
    Script script;
    TFuncScriptVal::Inregistreaza(script);
    script.AddVariable("Val: TFuncScriptVal", &v);

    // The macro turns the entries of the three lists into strings, so a value added there is
    // tested here too, but the count below must follow.
    const char* nume[] = {
#define V(Tip, Nume) #Nume,
        NV_VALORI_SCRIPT(V) NV_VALORI_SCRIPT_MODIF(V) NV_VALORI_SCRIPT_CALCULATE(V)
#undef V
            "WeightGr",
        "KgPerSqm",
        "OutOpening",
        "NVOrder",
        "Square",
        "PositionsLength"};
    EXPECT_EQ(std::size(nume), 128u + 2); // all that scripts know as properties
    for (const char* n : nume) {
        const ScriptValue valoare = script.Evaluate(u"Val.%1"_s.arg(n));
        // The kind is asked first, so lists are not converted to text or number.
        EXPECT_TRUE(valoare.Kind() == ScriptValue::kArray || valoare.ToText().isEmpty() || valoare.ToDouble() == 0)
            << n;
    }

    script.Compile("begin Val.SupplyTerm := 14; Val.ArticleColor := 'alb'; end.");
    script.Run();
    EXPECT_TRUE(v.SupplyTerm_Modif());
    EXPECT_EQ(v.FArticleColor, "alb");
}
