// The script language beside Lua on the same work: "x_lua" tells how many times Lua's time it takes.
#include "platform/script/Script.h"
#include "platform/data/ClientDataSet.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <lua.hpp>

namespace {
// Times the script language against Lua, then some script costs alone. Each entry of Works holds
// the same function Work in both languages, and the initializer of Registered makes one benchmark
// of each. Compare compiles both texts once, then runs them one after the other in each iteration,
// demands equal results and reports the script's time with the ratio to Lua's. The benchmarks
// further down have no Lua side: they time an empty call, single statements repeated in a loop,
// and the compiling of a long text.
struct TWork {
    const char* Name;
    const char* Script; // a function Work: Integer
    const char* Lua;
};

// Both texts of an entry must give the same integer, or Compare stops with an error. So Copy(S, 2,
// 3), start and length, stands beside s:sub(2, 4), start and end: both take 3 letters, 30000 in
// 10000 turns. Loop adds up to 333333666666, more than 32 bits hold, so a result cut to 32 bits
// would fail the comparison.
const TWork Works[] = {
    {"Loop",
     "function Work: Integer; var I, S: Integer; begin S := 0; for I := 1 to 1000000 do if I mod 3 = 0 then S := S + I "
     "* 2; Result := S end;",
     "function Work() local s = 0 for i = 1, 1000000 do if i % 3 == 0 then s = s + i * 2 end end return s end"},
    {"While",
     "function Work: Integer; var I, S: Integer; begin I := 0; S := 0; while I < 1000000 do begin I := I + 1; S := S + "
     "I end; Result := S end;",
     "function Work() local i, s = 0, 0 while i < 1000000 do i = i + 1 s = s + i end return s end"},
    {"Globals", // in the main block of most scripts every variable is one
     "var I, S: Integer; function Work: Integer; begin S := 0; for I := 1 to 1000000 do S := S + I; Result := S end;",
     "function Work() s = 0 for j = 1, 1000000 do i = j s = s + i end return s end"},
    {"Reals",
     "function Work: Integer; var I: Integer; S: Double; begin S := 0; for I := 1 to 1000000 do S := S * 0.5 + I / 3; "
     "Result := Round(S) end;",
     "function Work() local s = 0.0 for i = 1, 1000000 do s = s * 0.5 + i / 3 end return math.floor(s + 0.5) end"},
    {"Calls",
     "function Fib(N: Integer): Integer; begin if N < 2 then Result := N else Result := Fib(N - 1) + Fib(N - 2) end;"
     "function Work: Integer; begin Result := Fib(24) end;",
     "local function fib(n) if n < 2 then return n else return fib(n - 1) + fib(n - 2) end end function Work() return "
     "fib(24) end"},
    {"Arrays",
     "function Work: Integer; var A: array[1..1000] of Integer; I, J, S: Integer; begin S := 0; for I := 1 to 1000 do "
     "A[I] := I;"
     "for J := 1 to 200 do for I := 1 to 1000 do begin A[I] := A[I] + 1; S := S + A[I] end; Result := S end;",
     "function Work() local a, s = {}, 0 for i = 1, 1000 do a[i] = i end for j = 1, 200 do for i = 1, 1000 do a[i] = "
     "a[i] + 1 s = s + a[i] "
     "end end return s end"},
    {"TextByLetters",
     "function Work: Integer; var S: String; I: Integer; begin S := ''; for I := 1 to 2000 do S := S + 'x'; Result := "
     "Length(S) end;",
     "function Work() local s = '' for i = 1, 2000 do s = s .. 'x' end return #s end"},
    {"TextByPieces",
     "function Work: Integer; var S: String; I: Integer; begin S := ''; for I := 1 to 500 do S := S + IntToStr(I) + ', "
     "'; Result := Length(S) end;",
     "function Work() local s = '' for i = 1, 500 do s = s .. tostring(i) .. ', ' end return #s end"},
    {"TextShort",
     "function Work: Integer; var S: String; I, N: Integer; begin N := 0; for I := 1 to 10000 do begin S := 'Pos ' + "
     "IntToStr(I) + '/' + IntToStr(N); "
     "N := Length(S) end; Result := N end;",
     "function Work() local n = 0 for i = 1, 10000 do local s = 'Pos ' .. tostring(i) .. '/' .. tostring(n) n = #s end "
     "return n end"},
    {"TextLetters",
     "function Work: Integer; var S: String; I, N: Integer; begin S := "
     "'abcdefghijklmnopqrstuvwxyzabcdefghijklmnopqrstuvwxyz'; N := 0;"
     "for I := 1 to 50 do if S[I] = 'e' then N := N + 1; Result := N end;",
     "function Work() local s, n = 'abcdefghijklmnopqrstuvwxyzabcdefghijklmnopqrstuvwxyz', 0 for i = 1, 50 do if "
     "s:sub(i, i) == 'e' then n = n + 1 "
     "end end return n end"},
    {"TextFunctions",
     "function Work: Integer; var S: String; I, N: Integer; begin S := 'abcdef'; N := 0; for I := 1 to 10000 do N := N "
     "+ Length(Copy(S, 2, 3)); Result := N end;",
     "function Work() local s, n = 'abcdef', 0 for i = 1, 10000 do n = n + #s:sub(2, 4) end return n end"},
    {"HostCalls",
     "function Work: Integer; var I: Integer; S: Double; begin S := 0; for I := 1 to 10000 do S := Host(I, S); Result "
     ":= Round(S) end;",
     "function Work() local s = 0.0 for i = 1, 10000 do s = Host(i, s) end return math.floor(s) end"},
    {"HostTexts", // each copied into a QString of the host's
     "function Work: Integer; var I, N: Integer; begin N := 0; for I := 1 to 10000 do N := N + HostTextCopy('M96', "
     "'X'); Result := N end;",
     "function Work() local n = 0 for i = 1, 10000 do n = n + HostText('M96', 'X') end return n end"},
    {"HostTextsInPlace",
     "function Work: Integer; var I, N: Integer; begin N := 0; for I := 1 to 10000 do N := N + HostText('M96', 'X'); "
     "Result := N end;",
     "function Work() local n = 0 for i = 1, 10000 do n = n + HostText('M96', 'X') end return n end"},
};

// The Lua side of Host: the arguments are at stack positions 1 and 2, and the returned 1 tells Lua
// how many values on top of the stack are results.
int HostLua(lua_State* lua) {
    lua_pushnumber(lua, luaL_checknumber(lua, 1) + luaL_checknumber(lua, 2));
    return 1;
}
// Only the lengths are used, so no text is copied on this side. Lua counts bytes and the script's
// functions count the units of a QString; the two agree because the texts are plain ASCII: 'M96'
// and 'X' give 3 + 1 = 4.
int HostTextLua(lua_State* lua) {
    size_t a, b;
    luaL_checklstring(lua, 1, &a);
    luaL_checklstring(lua, 2, &b);
    lua_pushinteger(lua, lua_Integer(a + b));
    return 1;
}

// Running both languages within one iteration lets a slower spell of the machine fall on both,
// which keeps the ratio steadier than two separate benchmarks would.
void Compare(benchmark::State& state, const TWork& work) {
    Script script;
    script.SetLimits({.Time = std::chrono::seconds(60)}); // as the hosts do
    script.AddFunction(u"function Host(A, B: Double): Double"_s,
                       [](ScriptCall& c) -> ScriptValue { return c[0].ToDouble() + c[1].ToDouble(); });
    // Differs from HostText below only in ToText against Text, so the entries HostTexts and
    // HostTextsInPlace show what that difference costs. Their Lua texts are the same.
    script.AddFunction(u"function HostTextCopy(A, B: String): Integer"_s,
                       [](ScriptCall& c) -> ScriptValue { return c[0].ToText().size() + c[1].ToText().size(); });
    script.AddFunction(u"function HostText(A, B: String): Integer"_s,
                       [](ScriptCall& c) -> ScriptValue { return c[0].Text().size() + c[1].Text().size(); });
    script.Compile(QString::fromUtf8(work.Script));
    // Found once, before the loop, so that the search by name is not part of the time.
    const ScriptRoutine& routine = *script.Find(u"Work"_s, true);

    lua_State* lua = luaL_newstate();
    luaL_openlibs(lua);
    lua_register(lua, "Host", HostLua);
    lua_register(lua, "HostText", HostTextLua);
    if (luaL_dostring(lua, work.Lua)) return state.SkipWithError(lua_tostring(lua, -1));

    using TClock = std::chrono::steady_clock;
    // Sums over all iterations, needed only for the ratio; the benchmark library gets its time
    // from SetIterationTime.
    std::chrono::duration<double> ours{0}, theirs{0};
    for (auto _ : state) {
        // Three readings of the clock serve two intervals: "middle" ends the script's and starts
        // Lua's. The comparison and the clean-up come after "end" and count for neither.
        TClock::time_point start = TClock::now();
        qint64 result = script.Call(routine).ToInt();
        TClock::time_point middle = TClock::now();
        // Running the Lua text has left Work as a global. lua_getglobal pushes it, and lua_call
        // takes it off and leaves its one result on top.
        lua_getglobal(lua, "Work");
        lua_call(lua, 0, 1);
        TClock::time_point end = TClock::now();
        if (lua_tointeger(lua, -1) != result) return state.SkipWithError("different results");
        // Without this the Lua stack would grow by one value in each iteration.
        lua_pop(lua, 1);
        ours += middle - start;
        theirs += end - middle;
        // Lua's share is left out, so the reported time is the script's alone. UseManualTime, set
        // at the registration, makes the library take this value.
        state.SetIterationTime(std::chrono::duration<double>(middle - start).count());
    }
    // Dividing two durations gives a plain number: 30 ms of script against 20 ms of Lua is 1.5.
    state.counters["x_lua"] = ours / theirs;
    lua_close(lua);
}

// The value is of no interest: initializing it runs the registration before main. Works must stay
// above it in the file, so that the list is ready by then.
const bool Registered = [] {
    for (const TWork& work : Works)
        benchmark::RegisterBenchmark(("ScriptBesideLua/" + std::string(work.Name)).c_str(), Compare, work)
            ->UseManualTime();
    return true;
}();

// The getter returns a constant, so the benchmark of the property measures the way from the script
// to C++ and back, not work done there.
class TModel : public ScriptVisible {
public:
    double Width() const { return 900; }
};

// ---- What hosts do often

void ScriptCallEmpty(benchmark::State& state) {
    Script script;
    script.Compile(u"procedure P; begin end;"_s);
    // Called by name, unlike in Compare, so finding the procedure is part of the time.
    for (auto _ : state) benchmark::DoNotOptimize(script.Call(u"P"_s));
}
BENCHMARK(ScriptCallEmpty);

// One turn of a loop around a call or a property, in nanoseconds.
void EachTurn(benchmark::State& state, const char* turn) {
    // "turn" must be one whole statement of the script language, as it becomes the body of the
    // loop. It may use I, X and the names registered below. The setup is the same for all turns,
    // so their times can be compared.
    Script script;
    TModel model;
    script.AddClass<TModel>(u"TModel"_s, u"TObject"_s).Property(u"Width: Double"_s, &TModel::Width);
    script.AddVariable(u"Model: TModel"_s, &model);
    TClientDataSet cuts;
    cuts.FieldDefs().Add(u"COD"_s, ftWideString, 20);
    cuts.FieldDefs().Add(u"LUNGIME"_s, ftFloat);
    cuts.CreateDataSet();
    // One posted row gives the field benchmarks something to read. Fields counts from zero, so
    // Fields(1) is LUNGIME; COD is left unset.
    cuts.Append();
    cuts.Fields(1).SetAsFloat(1200.5);
    cuts.Post();
    script.AddVariable(u"Cuts: TDataSet"_s, &cuts);
    // Thirteen parameters, A to M, of which the benchmark's call gives only two: the other eleven
    // are filled from the defaults. The result is B, the loop's counter.
    script.AddFunction(
        u"function Thirteen(A: String; B: Double; C: Double = 1; D: Integer = 0; E, F: Double = 90; G: Integer = 0; "
        "H, I, J, K, L: String = ''; M: Double = 0): Double"_s,
        [](ScriptCall& c) -> ScriptValue { return c[1].ToDouble(); });
    // The 1000 here and the 1000 of the counter below must stay equal, or the time per turn comes
    // out wrong.
    script.Compile(
        u"procedure P; var I: Integer; X: Double; begin for I := 1 to 1000 do %1 end;"_s.arg(QLatin1String(turn)));
    for (auto _ : state) benchmark::DoNotOptimize(script.Call(u"P"_s));
    // The rate counts 1000 turns for each iteration and is then inverted into time per turn. A
    // call of 50 microseconds makes 20 million turns a second, hence 50 nanoseconds a turn.
    state.counters["turn"] =
        benchmark::Counter(1000, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK_CAPTURE(EachTurn, ScriptHostFunctionOf13, "X := Thirteen('LAM', I)");
BENCHMARK_CAPTURE(EachTurn, ScriptProperty, "X := Model.Width");
// This and the next benchmark read the same value, 1200.5, once by the index of the dataset and
// once through the field object.
BENCHMARK_CAPTURE(EachTurn, ScriptField, "X := Cuts['LUNGIME']");
BENCHMARK_CAPTURE(EachTurn, ScriptFieldByName, "X := Cuts.FieldByName('LUNGIME').AsFloat");

// Each piece is ten lines long, so "lines" divided by 10 gives the number of functions. The block
// of variables comes on top of that: 3000 makes 300 functions and 301 lines of declarations. arg
// puts the same number at every %1 of a piece, so function Set7 uses Val7.
QString Library(int lines) {
    QStringList text;
    for (int i = 0; i < lines / 10; ++i)
        text += u"// Adds the articles of set %1\r\n"
                "function Set%1(Code: String; Count: Integer = 1): Double;\r\n"
                "var\r\n"
                "  I: Integer; Length: Double;\r\n"
                "begin\r\n"
                "  Length := Val%1 * 2 + Count;\r\n"
                "  for I := 1 to Count do\r\n"
                "    if (Code = 'M96') or (Code = 'H' + IntToStr(I)) then Length := Length + 12.5 else "
                "Length := Length - I;\r\n"
                "  Result := Length;\r\n"
                "end;\r\n"_s.arg(i);
    QString variables = u"var\r\n"_s;
    for (int i = 0; i < lines / 10; ++i) variables += u"  Val%1: Double;\r\n"_s.arg(i);
    // The variables go first because the functions use them.
    return variables + text.join(QString());
}

// Each iteration has a new Script and a text with another last line, so no compile can profit from
// an earlier one of the same text. Making and destroying the Script is part of the time.
void ScriptCompile3000Lines(benchmark::State& state) {
    const QString library = Library(3000);
    int n = 0;
    for (auto _ : state) {
        Script script;
        script.Compile(library + u"// %1"_s.arg(++n)); // never the same
    }
}
BENCHMARK(ScriptCompile3000Lines)->Unit(benchmark::kMillisecond);

// The counterpart of the benchmark above: the same object gets the same text again and again. The
// first compile falls within the timed loop too.
void ScriptCompileAgain(benchmark::State& state) {
    const QString library = Library(3000);
    Script script;
    for (auto _ : state) script.Compile(library);
}
BENCHMARK(ScriptCompileAgain)->Unit(benchmark::kMicrosecond);
} // namespace
