// Scripts come from outside: whatever they hold, they end with one clear error.
#include "platform/script/Script.h"

#include <gtest/gtest.h>

namespace {
QString Q(const char* text) { return QString::fromUtf8(text); }

// Compile and Run share one try, so an error found while compiling and one raised while running
// come back alike, as the bare message. Other exception types pass through and fail the test.
std::string Ends(const QString& text,
                 const ScriptLimits& limits = {.Bytes = 4 << 20, .Time = std::chrono::seconds(2)}) {
    Script script;
    script.SetLimits(limits);
    try {
        script.Compile(text);
        script.Run();
    } catch (const EScript& e) {
        return e.Message().toStdString();
    }
    // The empty text means that the script ended by itself.
    return "";
}

struct TCase {
    const char* Text;
    const char* Error;
};

// Some rows grow step by step, others ask for everything at once. 'x' doubled 22 times already has
// 4194304 characters, as many as the limit has bytes. The 90 rounds of [A, A] add two elements
// each, yet a full walk would meet 2^90 copies of the text.
TEST(ScriptLimits, HungryScriptsStop) {
    const TCase cases[] = {
        {"var S: String; begin S := 'x'; while True do S := S + S end.", "Script stopped: out of memory"},
        {"var S: String; begin while True do S := S + 'xxxxxxxxxxxxxxxxxxxx' end.", "Script stopped: out of memory"},
        {"var S: String; begin SetLength(S, 2000000000) end.", "Script stopped: out of memory"},
        {"var S: String; begin SetLength(S, 9000000000000000000) end.", "Script stopped: out of memory"},
        {"var S: String; begin S := Format('%900s', ['x']); S := Format(S + S + S + S + S + S, []); while True do S := "
         "Uppercase(S + S) end.",
         "Script stopped: out of memory"},
        {"var A: array of Integer; begin SetLength(A, 9000000000000000000) end.", "Script stopped: out of memory"},
        {"var A: array[0..99999, 0..99999] of Integer; begin end.", "Script stopped: out of memory"},
        {"var A: Variant; begin A := VarArrayCreate([0, 99999, 0, 99999], 12) end.", "Script stopped: out of memory"},
        // Little memory, but more elements than anybody can walk over
        {"var A: Variant; I: Integer; begin A := 'xxxxxxxxxxxxxxxx'; for I := 1 to 90 do A := [A, A] end.",
         "Script stopped: out of memory"},
        {"var A: Variant; begin while True do A := [A] end.", "Too many arrays within arrays"},
        {"var S: String; begin S := Format('%2000000000d', [1]) + Format('%.2000000000f', [1]) end.", ""},
        {"var S: String; begin SetLength(S, 1000000); while True do if Pos('a', S) > 0 then S := '' end.",
         "Script stopped: out of time"},
        {"var I: Integer; begin for I := 1 to 9223372036854775807 do; end.", "Script stopped: out of time"},
    };
    // The expected message picks the time limit: one ending in "time" gets 200 ms, so that the
    // endless loop is soon over, and the others get ten seconds, so that the clock does not beat
    // the memory limit.
    for (const TCase& c : cases) {
        SCOPED_TRACE(c.Text);
        // On a busy machine a script needs a while to use up its memory.
        const std::chrono::milliseconds time(Q(c.Error).endsWith(u"time") ? 200 : 10000);
        // Bytes has to be repeated, because these braces replace the default argument of Ends as a
        // whole.
        EXPECT_EQ(Ends(Q(c.Text), {.Bytes = 4 << 20, .Time = time}), c.Error);
    }
}

// A script that lives long holds little, however much it has used in the meantime.
TEST(ScriptLimits, MemoryIsWhatIsHeld) {
    // About 30000 * 1500 characters are made on the way, far above 4 MiB, but the ten slots hold
    // only 1000 characters each.
    EXPECT_EQ(Ends(Q("var I: Integer; S: String; A: array of String; begin SetLength(A, 10); for I := 1 to 30000 do "
                     "begin S := Format('%500d', [I]);"
                     "A[I mod 10] := S + S end end.")),
              "");
}

TEST(ScriptLimits, DeepAndLongTexts) {
    constexpr int Many = 200'000;
    auto repeated = [](const char* piece, int count) { return Q(piece).repeated(count); };
    // Nothing closes these parentheses, so the depth has to be noticed before the missing ends
    // are.
    EXPECT_EQ(Ends(Q("begin if ") + repeated("(", Many)), "Nested too deeply");
    EXPECT_EQ(Ends(Q("var X: Variant; begin X := ") + repeated("not ", Many) + Q("1 end.")), "Nested too deeply");
    EXPECT_EQ(Ends(Q("var X: Variant; begin X := ") + repeated("[", Many) + repeated("]", Many) + Q(" end.")),
              "Nested too deeply");
    EXPECT_EQ(Ends(repeated("begin ", Many)), "Nested too deeply");
    EXPECT_EQ(Ends(repeated("procedure P; ", Many)), "Nested too deeply");
    // How deep is too deep depends on the stack that is left, and so on the compiler: an optimised build takes this one.
    const auto arrays = Ends(Q("var A: ") + repeated("array of ", Many) + Q("Integer; begin end."));
    EXPECT_TRUE(arrays == "" || arrays == "Nested too deeply") << arrays;
    // Each .A applies to the whole chain before it, so this nests without any brackets.
    EXPECT_EQ(Ends(Q("var X: Variant; begin X := X") + repeated(".A", Many) + Q(" end.")), "Nested too deeply");

    // Long is not deep.
    EXPECT_EQ(
        Ends(Q("var I: Integer; begin I := 1") + repeated(" + I", Many / 10) + Q("; if I <> 0 then I := I div 0 end.")),
        "Division by zero");
    // S is still empty while the expression is worked out, so only the 20000 letters count. A lost
    // piece would give "" instead of "yes".
    EXPECT_EQ(Ends(Q("var S: String; begin S := ''") + repeated(" + S + 'a'", Many / 10) +
                   Q("; if Length(S) = 20000 then RaiseException('yes') end.")),
              "yes");
    QString chain = Q("var I: Integer; begin I := 19999;");
    // Both %1 in the piece are filled by the one arg call.
    for (int i = 0; i < Many / 10; ++i) chain += u"if I = %1 then RaiseException('%1') else "_s.arg(i);
    // The last of the 20000 branches is the one that matches, and "I := 0" fills its else.
    EXPECT_EQ(Ends(chain + Q("I := 0 end.")), "19999");
}

// The two units use each other, and B writes the name of A in lower case. The callback compares
// exactly, so a request for "a" would get the text of B and raise the count to three.
TEST(ScriptLimits, UnitsThatUseOneAnother) {
    Script script;
    int asked = 0;
    script.SetUnits([&](const QString& name) -> std::optional<QString> {
        ++asked;
        return name == Q("A") ? Q("uses B; var X: Integer; begin X := X + 1 end.")
                              : Q("uses a; procedure P; begin X := X * 10 end; begin P end.");
    });
    script.Compile(Q("uses A, B; begin X := X + 5 end."));
    script.Run();
    // B runs before A: 0 * 10 = 0, then + 1, then + 5 gives 6. The other order would give 15.
    EXPECT_EQ(script.Var(Q("X")).ToInt(), 6);
    EXPECT_EQ(asked, 2);
}
} // namespace
