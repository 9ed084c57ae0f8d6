// What hosts rely on: calls in both directions, variables, errors with their place, limits.
#include "platform/script/Script.h"
#include "platform/script/ScriptCache.h"

#include <QDir>
#include <QTemporaryDir>
#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;
using V = ScriptValue;

namespace {
// Drives the script engine from the host's side and checks results, error texts and positions.
// Most tests build a Script, register variables, functions or classes, compile a text, run it or
// call a routine, and read variables back. AddModel registers two small C++ classes for the tests
// that need objects, and Fault turns a script error into one comparable string. Registration comes
// before the Compile that uses it, except where a test shows that a later change takes effect.
QString Q(const char* text) { return QString::fromUtf8(text); }

class TModel : public ScriptVisible {
public:
    double Width() const { return FWidth; }
    void SetWidth(double w) { FWidth = w; }
    // Index 0 gives the object itself and any other index nil, so a script can test both outcomes.
    TModel* Part(int index) { return index == 0 ? this : nullptr; }
    QString Name = Q("M");
    TModel* Next = nullptr;

private:
    double FWidth = 900;
};
// Adds nothing in C++; it exists to check inherited members and the script's "is" operator.
class TDoor : public TModel {};

void AddModel(ScriptRegistry& script) {
    // A property given one accessor, like Next, has only a getter; Name gets the same member for
    // reading and writing. For the indexed property c[0] is the index and, when writing, c[1] the
    // value: D[7] := 'x' sets Name to "7x", and D[1] then reads "7x1".
    script.AddClass<TModel>(Q("TModel"), Q("TObject"))
        .Property(Q("Width: Double"), &TModel::Width, &TModel::SetWidth)
        .Property(Q("Name: String"), &TModel::Name, &TModel::Name)
        .Property(Q("Next: TModel"), &TModel::Next)
        .Property(
            Q("default Codes[Index: Integer]: String"),
            [](ScriptCall& c) -> V { return c.Instance<TModel>()->Name + c[0].ToText(); },
            [](ScriptCall& c) -> V { return c.Instance<TModel>()->Name = c[0].ToText() + c[1].ToText(), V(); })
        .Method(Q("function Part(Index: Integer): TModel"), &TModel::Part);
    // Names TModel as its parent, so it comes after that class. The function returns its own name
    // as the engine reports it, in capitals.
    script.AddClass<TDoor>(Q("TDoor"), Q("TModel"))
        .Method(Q("function Kind(Prefix: String = 'd'): String"),
                [](ScriptCall& c) -> V { return c[0].ToText() + c.Name(); });
}

// The error's text with its place, and the place that the script tells.
template <class F>
std::string Fault(Script& script, F f) {
    // The result is unit, position, class and message, parted by |. An error in the main text has
    // an empty unit, so the string begins with |. Exceptions not derived from EScript pass
    // through.
    try {
        f();
    } catch (const EScript& e) {
        return (script.FailUnit() + u'|' + script.FailPosition() + u'|' + e.ClassName() + u'|' + e.Message())
            .toStdString();
    }
    return "none";
}

TEST(Script, ListsFindFilesByStoredPaths) {
    QTemporaryDir folder;
    ASSERT_TRUE(QDir(folder.path()).mkdir(Q("Lists")));
    Script script;
    // Only the folder "Lists" exists, yet the script writes to \lists\a.txt and reads
    // \LISTS\A.txt: backslashes and letter case must both be resolved. The list is cleared in
    // between, so the line can only come from the file.
    script.Compile(Q("function Copied(Path: String): String; var L: TStringList; begin L := TStringList.Create; "
                     "L.Add('glass'); L.SaveToFile(Path + '\\lists\\a.txt'); L.Clear; "
                     "L.LoadFromFile(Path + '\\LISTS\\A.txt'); Result := L[0] end;"));
    EXPECT_EQ(script.Call(Q("Copied"), {folder.path()}).ToText(), Q("glass"));
    EXPECT_TRUE(QFile::exists(folder.filePath(Q("Lists/a.txt"))));
}

TEST(Script, ALibraryNeedsNoMainBlock) {
    Script script;
    script.Compile(Q("var N: Integer; function Next(Step: Integer = 1; Text: String = 'x'): Integer; begin N := N + "
                     "Step; Result := N end;"));
    script.Call(Q("next"));
    // N goes from 1 to 5, the text "4" being converted to Integer; the call without parameters
    // below makes it 6.
    script.Call(Q("Next"), {Q("4")});
    EXPECT_EQ(script.Call(Q("NEXT")).ToInt(), 6);
    EXPECT_EQ(script.Var(Q("n")).ToInt(), 6);

    const ScriptRoutine* next = script.Find(Q("Next"), true);
    ASSERT_TRUE(next);
    // Both parameters have defaults, so none is required.
    EXPECT_EQ(next->Required, 0);
    EXPECT_EQ(next->Result, stInteger);
    ASSERT_EQ(next->Params.size(), 2u);
    EXPECT_EQ(next->Params[1].Type, stString);
    EXPECT_EQ(next->Params[1].Default->ToText(), Q("x"));
    EXPECT_EQ(script.Call(*next, {10}).ToInt(), 16);
    // N is a variable, not a routine. With true as second argument only the script's own routines
    // are found, with false also built-in ones such as Length.
    EXPECT_EQ(script.Find(Q("N"), false), nullptr);
    EXPECT_EQ(script.Find(Q("Length"), true), nullptr);
    EXPECT_TRUE(script.Find(Q("Length"), false));
    // The host made this call, so there is no place in the script to report.
    EXPECT_EQ(Fault(script, [&] { script.Call(Q("Next"), {1, 2, 3}); }), "||EScript|Too many parameters: Next");
    EXPECT_EQ(Fault(script, [&] { script.Call(Q("Missing")); }), "||EScript|Undeclared identifier: Missing");
}

TEST(Script, Variables) {
    Script script;
    // Supplies the text of CommonUnit; its variable Height can then be set by the host like one of
    // the main text.
    script.SetUnits([](const QString&) { return Q("var Height: Double;"); });
    script.AddVariable(Q("Width: Integer"));
    script.AddConst(Q("NVScriptCode: String"), Q("SP1"));
    script.Compile(Q(
        "uses CommonUnit; const K = 3; var Total: Integer; Text: String; function Depth: Double; begin Result := 5 end;"
        "begin Total := Width + Height end."));
    script.SetVar(Q("Pas"), 50); // nobody uses it, but accessories get their parameters back
    EXPECT_EQ(script.Var(Q("pas")).ToInt(), 50);
    EXPECT_TRUE(script.Var(Q("Nobody")).IsNull());
    // The text becomes the Integer 900, so that Total is 900 + 10 and not a joined string.
    script.SetVar(Q("WIDTH"), Q("900"));
    script.SetVar(Q("Height"), 10);
    script.Run();
    EXPECT_EQ(script.Var(Q("Total")).ToInt(), 910);
    script.SetVar(Q("Text"), 5);
    EXPECT_EQ(script.Var(Q("Text")).Kind(), V::kText);

    // A function without parameters can be read like a variable: Var calls it and VarType gives
    // its result type.
    EXPECT_EQ(script.VarType(Q("depth")), stFloat);
    EXPECT_EQ(script.Var(Q("depth")).ToDouble(), 5);
    EXPECT_EQ(script.VarType(Q("Width")), stInteger);
    EXPECT_EQ(script.VarType(Q("Nobody")), stNone);
    EXPECT_EQ(script.Var(Q("NVScriptCode")).ToText(), Q("SP1"));
    // A function, a constant of the script and a constant of the host can be read but not set.
    for (const char* name : {"Depth", "K", "NVScriptCode"}) EXPECT_THROW(script.SetVar(Q(name), 1), EScript) << name;

    script.Clear();
    // Clear also drops what the host added or set.
    EXPECT_TRUE(script.Var(Q("Pas")).IsNull());
    EXPECT_EQ(script.VarType(Q("Width")), stNone);
}

TEST(Script, ObjectsAndTheirClasses) {
    Script script;
    AddModel(script);
    // Held by pointer so that the test can delete the object while the script still refers to it.
    auto door = std::make_unique<TDoor>();
    TModel other;
    door->Next = &other;
    script.AddVariable(Q("D: TModel"), door.get());
    // The handle travels as decimal text and still leads back to the object.
    script.SetVar(Q("Handle"), QString::number(door->ScriptHandle()));
    script.Compile(Q("var R: Variant; begin D.Width := D.Width + 1; D.Next.Name := 'N'; D[7] := 'x';"
                     "R := [D.Width, D.Kind, D.Kind('k'), D.Part(0).Next.Name, D[1], D is TDoor, D.Next is TDoor, "
                     "D.Part(1) = nil, D.ClassName] end."));
    script.Run();
    QStringList texts;
    for (const V& v : script.Var(Q("R")).Items()) texts += v.ToText();
    // Width is 900 + 1, and "D is TDoor" goes by the real class, although D is declared as TModel.
    EXPECT_EQ(texts.join(u' ').toStdString(), "901 dKIND kKIND N 7x1 True False True TDoor");
    EXPECT_EQ(script.Var(Q("Handle")).To<TDoor>(), door.get());
    EXPECT_EQ(script.Var(Q("D")).To<TDoor>(), door.get());

    door.reset();
    EXPECT_EQ(script.Var(Q("Handle")).To<TDoor>(), nullptr);
    // Column 35 is the dot of the second D.Width, so the right side is evaluated first.
    EXPECT_EQ(Fault(script, [&] { script.Run(); }), "|1:35|EScript|Object is nil: Width");
}

TEST(Script, HostFunctionsSeeAllParameters) {
    Script script;
    std::vector<std::string> calls;
    script.AddFunction(Q("function NV_Add(Code: String; Count: Double = 1;Mark: Char = ','): Double"),
                       [&](ScriptCall& c) -> V {
                           calls.push_back((c.Name() + u' ' + c[0].ToText() + c[1].ToText() + c[2].ToText() + u' ' +
                                            c.Unit() + c.Position())
                                               .toStdString());
                           return c.Count();
                       });
    // The parameters are declared var, so swapping them changes the caller's own variables.
    script.AddFunction(Q("procedure Change(var A, B: Variant)"),
                       [](ScriptCall& c) -> V { return std::swap(c[0], c[1]), V(); });
    script.Compile(Q("var N: Integer; S: String; begin N := NV_Add('M96');\r\n  NV_Add(5, '2'); N := 7; S := 'a'; "
                     "Change(N, S) end."));
    script.Run();
    // Omitted parameters arrive as their defaults, 1 and the comma; the last part is the place of
    // each call.
    EXPECT_THAT(calls, ElementsAre("NV_ADD M961, 1:39", "NV_ADD 52, 2:3"));
    EXPECT_EQ(script.Var(Q("N")).ToText(), Q("a"));
    EXPECT_EQ(script.Var(Q("S")).Kind(), V::kText); // it stays what it was declared
    // Too many parameters are already noticed when compiling.
    EXPECT_EQ(Fault(script, [&] { script.Compile(Q("begin NV_Add('M96', 1, ',', 2) end.")); }),
              "|1:7|EScript|Too many parameters: NV_Add");
    // Count includes the defaults: one value was passed, but three are seen.
    EXPECT_EQ(script.Call(Q("NV_Add"), {Q("Z")}).ToInt(), 3);
    EXPECT_EQ(calls.back(), "NV_ADD Z1, ");
}

TEST(Script, ExceptionsOfTheHostPassUnchanged) {
    Script script;
    script.SetUnits([](const QString&) { return Q("procedure Check;\nbegin\n  Refuse end;"); });
    script.AddFunction(Q("procedure Refuse"), [](ScriptCall&) -> V { throw EMesajUtilizator(Q("Nu")); });
    // The first Check is caught by the script, the second is not and reaches the host as the same
    // C++ type.
    script.Compile(Q("uses CommonUnit; var R: String; begin try Check except R := ExceptionClassName + "
                     "ExceptionMessage end; Check end."));
    EXPECT_THROW(script.Run(), EMesajUtilizator);
    EXPECT_EQ(script.FailUnit(), Q("CommonUnit"));
    // The place is that of Refuse, in the third line of the unit's text, not that of Check in the
    // main text.
    EXPECT_EQ(script.FailPosition(), Q("3:3"));
    EXPECT_EQ(script.Var(Q("R")).ToText(), Q("EMesajUtilizatorNu"));
}

// A library function runs a rule, the rule a text of the catalogue, that another function of the same library.
TEST(Script, CallsWithinCalls) {
    Script script;
    // F(N) comes back to F through Rule, adding 1 at each level, so F(N) is N. If a nested call
    // overwrote the local Own, the result would be -1.
    script.AddFunction(Q("function Rule(N: Integer): Integer"),
                       [](ScriptCall& c) -> V { return c.Caller().Call(Q("F"), {c[0]}); });
    script.AddFunction(Q("procedure Again"), [](ScriptCall& c) -> V {
        // A script that is running refuses to be compiled.
        EXPECT_THROW(c.Caller().Compile(Q("begin end.")), Exception);
        return c.Caller().Run(), V();
    });
    script.Compile(Q(
        "var Depth: Integer; Log: String;"
        "function F(N: Integer): Integer; var Own: Integer; begin Own := N; if N > 0 then Result := Rule(N - 1) + 1; "
        "if Own <> N then Result := -1 end;"
        "begin Depth := Depth + 1; if Depth < 3 then Again; Log := Log + IntToStr(Depth) + '+' + IntToStr(F(2)) end."));
    EXPECT_EQ(script.Call(Q("F"), {101}).ToInt(), 101);
    EXPECT_EQ(Fault(script, [&] { script.Call(Q("F"), {1100}); }), "|1:124|EScript|Too many nested calls");
    // After the error the nesting count must be back at its start, or this call would fail too.
    EXPECT_EQ(script.Call(Q("F"), {5}).ToInt(), 5);
    script.Run();
    // The runs nest until Depth is 3. The innermost logs "3+2" first and the two outer ones
    // follow, also reading 3, because nested runs share the globals.
    EXPECT_EQ(script.Var(Q("Log")).ToText(), Q("3+23+23+2"));
}

TEST(Script, Expressions) {
    Script script;
    // Answers names written as <Name>; an empty optional makes the expression fail.
    script.SetValues([](const QString& name) -> std::optional<V> {
        return name == Q("Total") ? std::optional<V>(7) : std::nullopt;
    });
    EXPECT_EQ(script.Evaluate(Q("1 + Length('ab')")).ToInt(), 3);
    script.AddVariable(Q("X: Double"), 1.5);
    script.Compile(Q("var G: Integer; function Twice(N: Integer; M: Integer = 2): Integer; begin G := G + 1; Result := "
                     "N * M end; begin end."));
    // Twice(7) is 14 and raises G to 1 before G is read: 14 + 1.5 + 1. The same expression then
    // gives 17.5, since G keeps its value between evaluations.
    EXPECT_EQ(script.Evaluate(Q("Twice(<Total>) + X + G")).ToDouble(), 16.5);
    EXPECT_EQ(script.Evaluate(Q("Twice(<Total>) + X + G")).ToDouble(), 17.5);
    EXPECT_EQ(Fault(script, [&] { script.Evaluate(Q("1 + <Other>")); }), "|1:5|EScript|Unknown value: <Other>");
    EXPECT_EQ(Fault(script, [&] { script.Evaluate(Q("1 +")); }),
              "||EScript|Expression expected but 'end of text' found");
    // A variable set after compiling is known to later expressions.
    script.SetVar(Q("Late"), 3);
    EXPECT_EQ(script.Evaluate(Q("Late")).ToInt(), 3);
}

TEST(Script, WarningsAreErrorsWhenStrict) {
    Script script;
    AddModel(script);
    const QString text =
        Q("var A: TUnknown; M: TModel; I: Integer;\nbegin I := 'x'; if M <> nil then I := M.Height end.");
    script.Compile(text);
    EXPECT_EQ(
        script.Warnings().join(u'|').toStdString(),
        "1:8 Unknown type: TUnknown|2:9 Incompatible types: 'Integer' and 'String'|2:40 Unknown member: TModel.Height");
    // In strict mode the first of these warnings stops the compilation, even though the same text
    // compiled before.
    script.SetStrict(true);
    EXPECT_EQ(Fault(script, [&] { script.Compile(text); }), "|1:8|EScript|Unknown type: TUnknown");
}

TEST(Script, ReplacingFunctionsAndMembers) {
    Script script, untouched;
    int first = 0, second = 0;
    AddModel(script);
    TDoor door;
    script.AddVariable(Q("D: TDoor"), &door);
    script.Replace({}, Q("showmessage"), [&](ScriptCall&) -> V { return ++first, V(); });
    script.Compile(Q("begin ShowMessage('a'); D.Part(0) end."));
    script.Run();
    // Takes effect in the compiled script, without a new Compile.
    script.Replace({}, Q("ShowMessage"), [&](ScriptCall&) -> V { return ++second, V(); });
    // Replacing the member in the parent class also reaches the TDoor object.
    script.Replace(Q("TModel"), Q("Part"),
                   [&](ScriptCall& c) -> V { return second += c.Instance<TDoor>() ? 10 : 0, V(); });
    // No such class is registered, so this must have no effect; if it ran, second would become
    // 1000.
    script.Replace(Q("TNobody"), Q("Part"), [&](ScriptCall&) -> V { return second = 1000, V(); });
    script.Run();
    script.Run();
    untouched.Compile(Q("begin ShowMessage('a') end."));
    untouched.Run();
    EXPECT_EQ(first, 1);
    // Each of the two later runs adds 1 for the message and 10 for Part. The script "untouched"
    // keeps its own ShowMessage and adds nothing.
    EXPECT_EQ(second, 22);
}

struct TState { // of one script
    int Count = 0;
};

TEST(Script, EveryScriptHasItsOwnModule) {
    // Registered without naming a script, yet each script counts in a TState of its own.
    AddScriptModule<TState>([](ScriptRegistry& registry) {
        registry.AddFunction(
            Q("function CountUp: Integer"), [](ScriptCall& c) -> V { return ++c.Module<TState>().Count; }, Q("Nilvo"));
    });
    Script a, b;
    a.Call(Q("CountUp"));
    EXPECT_EQ(a.Call(Q("CountUp")).ToInt(), 2);
    EXPECT_EQ(b.Call(Q("CountUp")).ToInt(), 1);
    EXPECT_EQ(a.Find(Q("CountUp"), false)->Category, Q("Nilvo"));
}

TEST(Script, CompiledOnceForAllThreads) {
    // The remark at its end makes this text unique, so the cache cannot already hold it from
    // another test.
    const QString library =
        Q("var N: Integer; function Next: Integer; begin N := N + 1; Result := N end; // only here");
    // Read before the threads start; both compile the same text, but the cache may grow by one
    // entry only.
    int before = ScriptCache::Count();
    auto run = [&] {
        Script script;
        script.Compile(library);
        for (int i = 0; i < 10000; ++i) script.Call(Q("Next"));
        // The compiled code is shared, the variables are not: each script counts its own 10000
        // calls.
        EXPECT_EQ(script.Var(Q("N")).ToInt(), 10000);
    };
    std::thread a(run), b(run);
    a.join();
    b.join();
    EXPECT_EQ(ScriptCache::Count(), before + 1);
}

TEST(Script, CancelledFromAnotherThread) {
    Script script;
    // The loop is empty and calls nothing, so cancelling has to be noticed by the loop itself.
    script.Compile(Q("begin while True do; end."));
    std::chrono::steady_clock::time_point asked;
    std::thread other([&] {
        // Gives Run time to enter the loop before it is cancelled.
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        asked = std::chrono::steady_clock::now();
        script.Cancel();
    });
    EXPECT_EQ(Fault(script, [&] { script.Run(); }), "|1:7|EScriptStopped|Script stopped: cancelled");
    // Measured before the join, so that the end of the other thread does not count.
    auto late = std::chrono::steady_clock::now() - asked;
    other.join();
    EXPECT_LT(late, std::chrono::milliseconds(500)); // mostly far below 10 ms; the machine may be busy
}
} // namespace
