// Any text as a script: it compiles or not, runs or not, but ends soon with nothing worse than an Exception.
#include "platform/script/Script.h"

class TModel : public ScriptVisible {
public:
    double Width = 900;
    TModel* Self() { return this; }
};

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(data), qsizetype(size));
    TModel model;
    Script script;
    script.SetLimits({.Steps = 3000, .Depth = 50, .Bytes = 1 << 18, .Time = std::chrono::milliseconds(500)});
    script.AddClass<TModel>(QStringLiteral("TModel"), QStringLiteral("TObject"))
        .Property(QStringLiteral("Width: Double"), &TModel::Width, &TModel::Width)
        .Property(
            QStringLiteral("default Item[I: Integer]: Variant"), [](ScriptCall& c) -> ScriptValue { return c[0]; },
            [](ScriptCall&) -> ScriptValue { return {}; })
        .Method(QStringLiteral("function Self: TModel"), &TModel::Self);
    script.AddVariable(QStringLiteral("M: TModel"), &model);
    script.AddVariable(QStringLiteral("V: Variant"), &model);
    script.AddFunction(QStringLiteral("function Again(Name: String; A: Variant = ''): Variant"),
                       [](ScriptCall& c) -> ScriptValue { return c.Caller().Call(c[0].ToText(), {c[1]}); });
    script.AddFunction(QStringLiteral("function Eval(Text: String): Variant"),
                       [](ScriptCall& c) -> ScriptValue { return c.Caller().Evaluate(c[0].ToText()); });
    script.AddFunction(QStringLiteral("procedure Main"),
                       [](ScriptCall& c) -> ScriptValue { return c.Caller().Run(), ScriptValue(); });
    script.SetValues([](const QString& name) -> std::optional<ScriptValue> { return name; });
    // No file that a script names is ever written here.
    for (const char* member : {"SaveToFile", "LoadFromFile"})
        script.Replace(QStringLiteral("TStrings"), QString::fromLatin1(member),
                       [](ScriptCall&) -> ScriptValue { return {}; });
    auto attempt = [](auto f) {
        try {
            f();
        } catch (const Exception&) {
        }
    };
    attempt([&] {
        script.Compile(text);
        attempt([&] { script.Run(); });
        attempt([&] { script.Run(); });
        attempt([&] { script.Call(QStringLiteral("F"), {1}); });
        attempt([&] { script.SetVar(QStringLiteral("X"), QStringLiteral("2")); });
        attempt([&] { script.Var(QStringLiteral("X")).ToVariant(); });
    });
    attempt([&] { script.Evaluate(text); });
    return 0;
}
