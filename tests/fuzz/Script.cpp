// Any text as a script: it compiles or not, runs or not, but ends soon with nothing worse than an Exception.
#include "platform/script/Script.h"

// Compiles, runs and evaluates the input in an engine that knows one host class, two variables and
// three functions that lead back into the engine. Each stage catches Exception by itself, so
// anything else that is thrown ends the process.
class TModel : public ScriptVisible {
public:
    double Width = 900;
    TModel* Self() { return this; }
};

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(data), qsizetype(size));
    TModel model;
    Script script;
    // Again, Eval and Main let a script call itself without end, so steps, depth, memory and time
    // are all bounded.
    script.SetLimits({.Steps = 3000, .Depth = 50, .Bytes = 1 << 18, .Time = std::chrono::milliseconds(500)});
    script.AddClass<TModel>(u"TModel"_s, u"TObject"_s)
        .Property(u"Width: Double"_s, &TModel::Width, &TModel::Width)
        .Property(
            u"default Item[I: Integer]: Variant"_s, [](ScriptCall& c) -> ScriptValue { return c[0]; },
            [](ScriptCall&) -> ScriptValue { return {}; })
        .Method(u"function Self: TModel"_s, &TModel::Self);
    script.AddVariable(u"M: TModel"_s, &model);
    script.AddVariable(u"V: Variant"_s, &model);
    script.AddFunction(u"function Again(Name: String; A: Variant = ''): Variant"_s,
                       [](ScriptCall& c) -> ScriptValue { return c.Caller().Call(c[0].ToText(), {c[1]}); });
    script.AddFunction(u"function Eval(Text: String): Variant"_s,
                       [](ScriptCall& c) -> ScriptValue { return c.Caller().Evaluate(c[0].ToText()); });
    script.AddFunction(u"procedure Main"_s,
                       [](ScriptCall& c) -> ScriptValue { return c.Caller().Run(), ScriptValue(); });
    // Gives back the name asked for as its own value, so no name is left without one.
    script.SetValues([](const QString& name) -> std::optional<ScriptValue> { return name; });
    // No file that a script names is ever written here.
    for (const char* member : {"SaveToFile", "LoadFromFile"})
        script.Replace(u"TStrings"_s, QString::fromLatin1(member), [](ScriptCall&) -> ScriptValue { return {}; });
    // With a catch per stage, a failed run does not keep the later calls from being tried.
    auto attempt = [](auto f) {
        try {
            f();
        } catch (const Exception&) {
        }
    };
    attempt([&] {
        script.Compile(text);
        // The second run meets the variables as the first one left them, perhaps halfway through
        // an error.
        attempt([&] { script.Run(); });
        attempt([&] { script.Run(); });
        attempt([&] { script.Call(u"F"_s, {1}); });
        attempt([&] { script.SetVar(u"X"_s, u"2"_s); });
        attempt([&] { script.Var(u"X"_s).ToVariant(); });
    });
    // Evaluated even when Compile has failed, since this stands outside that attempt.
    attempt([&] { script.Evaluate(text); });
    return 0;
}
