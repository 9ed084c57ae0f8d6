// The language by small programs: each row is one, with what it leaves in R or the error that ends it.
#include "platform/script/Script.h"

#include "platform/base/Formate.h"

#include <gtest/gtest.h>

namespace {
// The smallest host object that a script can reach: one property, no state.
class TGlass : public ScriptVisible {
public:
    // The fraction matters, since it shows whether a value was rounded on its way. The rows that
    // expect 712.5, 1425 and 1426 depend on this number.
    double GlassWidth() const { return 712.5; }
};

// A row is checked by comparing one string, so Result uses the notation that Shown and the catch
// block of the test produce.
struct TProgram {
    const char* Text;   // without "end." it stands between the lines "begin" and "end."
    const char* Result; // texts in double quotes; "!line:column message" for an error, "!!" for one of the compilation
};

// Some results need working out. -7 div 2 * 10 + -7 mod 3 is -30 - 1, as both operators truncate
// towards zero. 1 shl 4 or 6 and 3 is 16 or 2, so 18. In 450133 the digits are A[1] = 4, A[2] = 5,
// A[3] = 0 because the shorter list leaves the rest empty, then B[0] = 1 and B[2] = 3 from the
// copy made earlier, and High(A) = 3. In 727 the routine sees the array from 0, so 7 * 10 + 2 =
// 72, while the caller still reads A[1] = 7.
const TProgram Programs[] = {
    // Words
    {"R := 'it''s'#33#$21", "\"it's!!\""},
    {"R := $1F + 1e2 { a } (* b *) // c", "131"},
    {"var Lățime: Integer; begin LĂȚIME := 5; R := lățime end.", "5"},
    {"R := <Ds.\"Qty\"> * 2 <9", "True"},
    {"R := 'abc", "!!2:6 Text not closed"},
    {"R := 1; end. 'whatever { follows", "1"},
    {"#language PascalScript\nbegin R := 1 end.", "1"},
    {"#language C++Script\nbegin R := 1 end.", "!!1:1 Unknown language: C++Script"},
    {"#language PascalScript #$ 'x\nbegin R := 1 end.", "1"},
    {"R := #$x", "!!2:6 Expression expected but '#' found"},
    // Names
    {"R := Foo + 1", "!!2:6 Undeclared identifier: Foo"},
    {"if R = 1 then R := 2; else R := 3", "!!2:23 Expression expected but 'else' found"},
    {"R := (1 + 2", "!!3:1 ')' expected but 'end' found"},
    {"const K = 2; begin K := 3 end.", "!!1:20 Cannot assign to K"},
    {"var Pos: Integer; begin Pos := 2; R := Pos('b', 'ab') + Pos end.", "4"},
    // Operators
    {"R := 2 + 3 * 4 = 14", "True"},
    {"R := -7 div 2 * 10 + -7 mod 3", "-31"},
    {"R := 1 shl 4 or 6 and 3", "18"},
    {"R := not 1 = 2", "False"},
    {"R := 7 / 2", "3.5"},
    {"R := '2' + 3", "5"},
    {"R := '2' + '3'", "\"23\""},
    {"R := 'a' + 1", "!2:10 'a' is not a number"},
    {"R := ('10' < '9') and not ('10' < 9) and not ('a' = 5)", "True"},
    {"R := FloatToStr(0.1 + 0.2)", "\"0,3\""},
    {"R := True + 1", "0"},
    {"R := (True = 1) and (True = -1) and (True <> 0)", "True"},
    {"R := 9223372036854775807 + 1 > 9e18", "True"},
    {"R := Null + 1", "Null"},
    {"R := (Null = Null) and (Null <> 0) and (Null < 0)", "True"},
    {"R := 1 / 0", "!2:8 Floating point division by zero"},
    {"R := ('c' in ['a'..'d', 'x']) and not (5 in [1, 3..4]) and (mbNo in mbYes + mbNo)", "True"},
    {"R := ''; if Log('a') or Log('b') then Log('c')", "\"ac\""},
    // Left operands keep the value that they had when their turn came.
    {"var N: Integer; function F: Integer; begin N := 10; Result := 1 end; begin N := 2; R := N + F end.", "3"},
    {"var S: String; function F: String; begin S := 'x'; Result := '-' end; begin S := 'a'; S := S + F + S; R := S "
     "end.",
     "\"a-x\""},
    // Values and types
    {"var S: String; begin S := Null; R := S = '' end.", "True"},
    {"var I: Integer; begin I := Val.GlassWidth; R := I end.", "712.5"},
    {"var I: Integer; begin I := '12'; R := I + 1 end.", "13"},
    {"var S: String; begin S := 5; R := S + '1' end.", "\"51\""},
    {"R := Integer(2.5) + Round(3.5) + Trunc(-2.7)", "4"},
    {"R := 0; if '' then R := 1; if 'true' then R := R + 2; if 0.5 then R := R + 4", "6"},
    {"var D: TDateTime; begin D := StrToDate('29.02.2024') + 1; R := VarToStr(D) + VarToStr(D - EncodeDate(2024, 2, "
     "1)) end.",
     "\"01.03.202429\""},
    // Objects
    {"R := ''; if (None <> nil) and (None.GlassWidth > 0) then R := 'x'", "\"\""},
    {"R := None.GlassWidth", "!2:10 Object is nil: GlassWidth"},
    {"R := Val.Depth", "!2:9 Unknown member: TGlass.Depth"},
    {"with Val do R := GlassWidth * 2", "1425"},
    {"var V: Variant; begin V := Val; with V do R := GlassWidth * 2 + Abs(-1) end.", "1426"},
    {"R := (Val is TGlass) and (Val is TObject) and not (Val is TStrings) and not (None is TGlass)", "True"},
    {"var L: TStringList; begin L := TStringList.Create; L.Add('b=1'); L.Add('a'); L[1] := 'c'; L.Sort; "
     "R := L.Count + L.IndexOf('c') + StrToInt(L.Values['B']); L.Free; try L.Add('') except R := R + "
     "Length(ExceptionMessage) end end.",
     "22"},
    // Arrays and elements of texts
    {"var A: array[1..2, 0..1] of String; begin A[2, 1] := 'x'; R := A[2][1] + A[1, 0] end.", "\"x\""},
    {"var A, B: array[2] of Integer; begin A[1] := 1; B := A; B[1] := 2; R := A[1] end.", "1"},
    {"var A: array of Integer; begin SetLength(A, 2); A[2] := 1 end.", "!1:50 Index out of range: 2"},
    // Declared bounds stay, whatever list is assigned
    {"const P: array[1..3] of Double = [10, 20, 30]; begin R := P[1] + P[3] / 100 end.", "10.3"},
    {"var A: array[1..3] of Integer = [1, 2, 3]; B: array[0..2] of Integer; begin B := A; A := [4, 5]; "
     "R := A[1] * 100000 + A[2] * 10000 + A[3] * 1000 + B[0] * 100 + B[2] * 10 + High(A) end.",
     "450133"},
    {"var A: array[1..3] of Integer; begin A := [1, 2, 3, 4, 5]; A := [7, 8]; R := High(A) * 10 + A[2] end.", "38"},
    {"const T: array[1..2, 5..6] of Integer = [[1, 2], [3, 4]]; var A: array[1..2, 5..6] of Integer; "
     "begin A := T; A[1] := [7, 8]; R := T[1, 5] * 1000 + A[1, 6] * 100 + A[2][5] * 10 + A[2, 6] end.",
     "1834"},
    {"function F(A: array[1..2] of Integer): array[2..3] of Integer; var L: array[1..2] of Integer; "
     "procedure Q; begin L := [6, 7] end; begin Q; Result[2] := A[1]; Result[3] := A[2] * L[2] end; "
     "var A: array[1..2] of Integer; begin A := F([3, 4]); R := A[1] * 100 + A[2] end.",
     "328"},
    {"procedure P(var A: array[1..2] of Integer); begin A := [8, 9] end; var A: array[1..2] of Integer; "
     "begin P(A); R := A[1] * 10 + A[2] end.",
     "89"},
    {"var S: String; begin S := 'abc'; S[2] := 'X'; R := S + S[1] end.", "\"aXca\""},
    {"var A: array of Integer; begin A := ['1', 2]; R := A[0] + A[1] + High(A) end.", "4"},
    // Statements
    {"var I, N: Integer; begin for I := 1 to 9 do begin if I = 3 then continue; if I > 5 then break; N := N + I end; R "
     ":= N end.",
     "12"},
    {"var I: Integer; begin for I := 1 to 3 do; R := I; for I := 1 to 0 do R := 'x' end.", "4"},
    {"var I: String; begin R := ''; for I := 3 downto 1 do R := R + I; R := R + I end.", "\"3210\""},
    {"case 'b' of 'a': R := 1; 'b', 'c': R := 2; else R := 3; R := 4 end", "2"},
    {"case 7 of 1..5: R := 1; end", "Null"},
    {"var I: Integer; begin I := 3; case 3 of 1..I - 1: R := 1; I..4: R := 2 end end.", "2"},
    {"R := 0; repeat R := R + 1 until R >= 3; while R < 9 do R := R * 2", "12"},
    {"break", "!!2:1 'break' outside a loop"},
    // Errors and the ways out
    {"procedure P; begin try exit finally R := 'f' end; R := 'x' end; begin P end.", "\"f\""},
    {"var I: Integer; begin R := ''; for I := 1 to 3 do try if I = 2 then continue; R := R + IntToStr(I) finally R := "
     "R + '.' end end.",
     "\"1..3.\""},
    {"try R := 1 div 0 except R := ExceptionMessage end", "\"Division by zero\""},
    {"try try R := 'a'; R := R + 1 finally R := R + 'b' end except R := R + ExceptionClassName end", "\"abEScript\""},
    {"try RaiseException('a') except RaiseException(ExceptionMessage + 'b') end", "!2:32 ab"},
    {"try try R := Val['x'] finally try R := 1 div 0 except end end except R := ExceptionMessage end",
     "\"Unknown member: TGlass.[]\""},
    {"procedure P; begin P end; begin P end.", "!1:20 Too many nested calls"},
    {"try while True do; except R := 1 end", "!2:5 Script stopped: too many steps"},
    // Routines
    {"function F(A: Integer; B: Integer = 10): Integer; begin Result := A + B end; begin R := F(1) + F(1, 2) end.",
     "14"},
    {"function F(A: Integer): Integer; begin end; begin R := F end.", "!!1:56 Not enough parameters: F"},
    {"procedure P(var X: Integer); begin X := X + 1 end; var A: array[1] of Integer; begin P(A[0]); Inc(A[0], 2); R := "
     "A[0] end.",
     "3"},
    {"procedure P(var S: String); begin S := S + 'x' end; var V: Variant; begin V := 5; P(V); R := V end.", "\"5x\""},
    {"function F(N: Integer): Integer; begin if N < 2 then F := 1 else F := N * F(N - 1) end; begin R := F(10) end.",
     "3628800"},
    {"function A: Integer; var X: Integer; procedure Q; begin X := B end; begin Q; Result := X end; function B: "
     "Integer; begin Result := 7 "
     "end; begin R := A end.",
     "7"},
    {"uses CommonUnit; const K = 2; L: Double = K * 1.5; begin R := Twice(L) end.", "6"},
    {"procedure MemoBeforePrint; begin end; begin R := @memobeforeprint end.", "\"MemoBeforePrint\""},
    {"uses Other; begin end.", "!!1:6 Unit not found: Other"},
    {"procedure P(var X: Integer); begin X := 5; RaiseException('no') end; var A: array[1] of Integer; "
     "begin try P(A[0]) except end; R := A[0] end.",
     "5"},
    {"procedure P(var X: Integer); begin X := 5; RaiseException('no') end; var A: array[1] of Integer; begin P(A[0]) "
     "end.",
     "!1:44 no"},
    {"function F(V: array of Integer): Integer; begin Result := V[0] * 10 + High(V) end; var A: array[1..3] of "
     "Integer; "
     "begin A[1] := 7; R := F(A) * 10 + A[1] end.",
     "727"},
    {"procedure P(var V: array of Integer); begin V[0] := 4; RaiseException('no') end; var A: array[1..3] of Integer; "
     "begin try P(A) except end; R := A[1] * 10 + Low(A) end.",
     "41"},
    {"procedure P(var V: array of Integer); begin V[2] := 4 end; var A: array[1..3] of Integer; begin P(A); R := A[3] "
     "end.",
     "4"},
    {"R := Char(66) + Char('x')", "\"Bx\""},
    {"var C: Char; S: String; begin for C := 'A' to 'E' do S := S + C; for C := '9' downto '7' do S := S + C; R := S "
     "end.",
     "\"ABCDE987\""},
    {"var C: Char; begin C := 'A'; Inc(C, 3); Dec(C); R := C end.", "\"C\""},
    // The functions of the language
    {"R := Format('%u;%u;%*d;%.*f', [7, -1, 4, 12, 1, 2.26])", "\"7;4294967295;  12;2,3\""},
    {"R := Copy('abc', 0, 2) + Copy('abc', 3, 9) + Copy('abc', 5, 1)", "\"abc\""},
    {"var S: String; begin S := 'abcdef'; Delete(S, 2, 2); Insert('X', S, 99); R := S + IntToStr(Pos('', S)) end.",
     "\"adefX0\""},
    {"R := Format('%.3d;%6.1f;%-4s;%%', [7, 2.25, 'ab'])", "\"007;   2,3;ab  ;%\""},
    {"R := Format('%1:s%0:x%n%d', [255, 'a', 1234.5])", "!2:6 'a' is not a number"},
    {"R := FormatFloat('#,##0.00', 1234.5) + FormatFloat('0.0;(0.0);-', -0.25) + FormatFloat('0.0;(0.0);-', 0)",
     "\"1.234,50(0,3)-\""},
    {"R := FormatFloat('0.0', 0.35) + FormatFloat('0.00', -0.001) + FormatFloat('', 1e15)", "\"0,40,001E15\""},
    {"R := FormatDateTime('YYYY-mm-dd hh:mm', EncodeDate(2024, 2, 29) + 0.5)", "\"2024-02-29 12:00\""},
    {"R := FormatDateTime('d/m/yy h:n:s am/pm \"m\"', EncodeDate(2024, 2, 9) + EncodeTime(13, 5, 7, 0))",
     "\"9.2.24 1:5:7 pm m\""},
    {"R := FormatMaskText('(000)000;0;*', '123456')", "\"(123)456\""},
    {"R := NameCase('geam TERMO') + Uppercase('ă') + Trim(' a b ')", "\"Geam TermoĂa b\""},
    {"R := StrToInt('2,5')", "!2:6 '2,5' is not a whole number"},
    {"R := ValidInt(' $1f ') and ValidFloat('2,5') and ValidFloat('2.5') and not ValidDate('30.02.2024') and "
     "ValidDate('1.2.24')",
     "True"},
    {"var Y, M, D: Word; begin DecodeDate(EncodeDate(2024, 2, 29), Y, M, D); R := Y * 10000 + M * 100 + D + "
     "DayOfWeek(EncodeDate(2024, 2, 29)) end.",
     "20240234"},
    {"R := Sqrt(-1)", "!2:6 Invalid floating point operation"},
};

// Writes a value in the notation of TProgram::Result. Numbers go through the invariant format and
// so show a point, as in 3.5, although the scripts themselves are set to a decimal comma. A comma
// in an expected result therefore comes from a text that the script built.
QString Shown(const ScriptValue& v) {
    // The bare word stands for the value Null; a text with the same letters would come out in
    // quotes.
    if (v.IsNull()) return u"Null"_s;
    return v.Kind() == ScriptValue::kText ? u'"' + v.ToText() + u'"' : v.ToText(FormatInvariant());
}

// Each row passes through the same steps: complete the text, build a host around a new Script,
// compile, run, and turn either R or the error into one string. To add a case, add a row; a new
// host function or variable is needed only if the row uses a name that is not registered below.
TEST(Language, Programs) {
    for (const TProgram& row : Programs) {
        SCOPED_TRACE(row.Text);
        // A row with neither a final dot nor "end." gets both lines around it, which is why the
        // unclosed "R := (1 + 2" is reported at 3:1, where the added "end" stands. A row with its
        // own "end." but no "begin" gets only the first line. Both searches are case-sensitive and
        // look at the plain text, so a new row with these words inside a literal or comment would
        // be wrapped differently.
        QString text = QString::fromUtf8(row.Text);
        if (!text.endsWith(u'.') && !text.contains(u"end."_s))
            text = u"begin\n%1\nend."_s.arg(text);
        else if (!text.contains(u"begin"_s))
            text = u"begin\n"_s + text;

        // A new Script for every row keeps variables, formats and limits of one program out of the
        // next.
        Script script;
        TGlass glass;
        // Decimal comma, thousands dot and day-first dates differ from the invariant format on
        // purpose of the rows: they show which format a function used. "0,40,001E15" is three
        // results in a row: 0,4 from 0.35, 0,00 from -0.001 and 1E15 from the empty pattern.
        script.SetFormats({u',', u'.', u"dd.mm.yyyy"_s, u"hh:nn:ss"_s, u"C"_s});
        // Steps are counted rather than time, so a row ends at the same place on every machine.
        // The row that calls itself without end must reach the limit on nested calls before these
        // 10000 steps are used up.
        script.SetLimits({.Steps = 1000 * 10});
        // The endless loop has an except part that would set R to 1. Its row expects the error
        // instead, so a script cannot catch the stop and carry on.
        if (text.contains(u"while True"_s)) script.SetLimits({.Steps = 1000});
        // The property is declared as Integer, but the getter returns a double. The row that reads
        // it through an Integer variable still expects 712.5, so neither declaration rounds the
        // value. TObject as the parent is what makes "Val is TObject" true.
        script.AddClass<TGlass>(u"TGlass"_s, u"TObject"_s).Property(u"GlassWidth: Integer"_s, &TGlass::GlassWidth);
        // As a Variant, R can take whatever a row leaves in it. If no statement assigns it, it
        // stays Null, as the case without a matching branch expects.
        script.AddVariable(u"R: Variant"_s);
        // The script gets the address of the object, so glass has to live until Run has returned.
        script.AddVariable(u"Val: TGlass"_s, &glass);
        // Declared without an object, so it is nil. Reading a member of it is an error, but "(None
        // <> nil) and (None.GlassWidth > 0)" must stop at the left side and never get there.
        script.AddVariable(u"None: TGlass"_s);
        // Leaves a trace in R and returns True, which makes skipped operands visible: in "Log('a')
        // or Log('b')" the right side is not called, so the row ends with "ac".
        script.AddFunction(u"function Log(T: String): Boolean"_s, [](ScriptCall& c) -> ScriptValue {
            // The host function reads and writes a variable of the script that is calling it, in
            // the middle of the run. Rows that use it set R to '' first, so that there is a text
            // to append to.
            c.Caller().SetVar(u"R"_s, c.Caller().Var(u"R"_s).ToText() + c[0].ToText());
            return true;
        });
        // Answers for names in angle brackets. The name arrives without the brackets but with its
        // inner quotes. "<Ds."Qty"> * 2 <9" becomes 4 * 2 < 9, so the same sign has to be read
        // once as a bracket and once as an operator.
        script.SetValues([](const QString& name) -> std::optional<ScriptValue> {
            if (name == u"Ds.\"Qty\""_s) return 4;
            return {};
        });
        // An empty optional means that there is no such unit, which gives "Unit not found: Other".
        // For the known unit, L is 2 * 1.5 = 3 and Twice returns 6. Its text has no main block and
        // no closing "end.".
        script.SetUnits([](const QString& name) -> std::optional<QString> {
            if (name != u"CommonUnit"_s) return {};
            return u"function Twice(X: Double): Double; begin Result := 2 * X end;"_s;
        });

        QString result;
        bool compiled = false;
        try {
            script.Compile(text);
            // Set between the two calls, so the catch block can tell an error of the compilation,
            // "!!", from one of the run, "!".
            compiled = true;
            script.Run();
            // Reached only if the run ends without an error; otherwise what R holds is not looked
            // at.
            result = Shown(script.Var(u"R"_s));
        } catch (const EScript& e) {
            // With all three values in one arg call the markers are filled in a single pass, so a
            // percent sign and digit inside the message are left alone.
            result = u"%1%2 %3"_s.arg(compiled ? u"!"_s : u"!!"_s, e.Position(), e.Message());
            // The script has to remember the same place that the exception carries.
            EXPECT_EQ(e.Position(), script.FailPosition());
        }
        EXPECT_EQ(result.toStdString(), row.Result);
    }
}

// A script as plants write them for an accessory: a common unit, tables in arrays, texts put together, calls to the host.
const char CommonUnit[] = R"(
const
  TrsText_Lamele = 'Lamele'; // translated before compiling
  PasMinim: Double = 25;
)";

// Needs the unit above for TrsText_Lamele and PasMinim. It stops with ErrorMsg if a side is above
// Maxim; otherwise it fills the three lengths, sends each to the host and sums the returned
// prices, then builds Descriere. NrLamele rounds up: 1410 / 50 = 28.2 is truncated to 28, and the
// rest of 0.2 adds one, so 29. The threshold of 0.001 keeps a tiny remainder of the division from
// adding a piece.
const char Shutter[] = R"(
program Rulou;
uses CommonUnit;

const
  Capat = 12.5;
  Maxim = 2500;

var
  Lungimi: array[1..3] of Double;
  Coduri: array of String;
  i, Total: Integer;
  Descriere: String;

{ One row of the list; the last one ends without a comma }
procedure AdaugaRand(const Text: String; Ultimul: Boolean = False);
begin
  Descriere := Descriere + Text;
  if not Ultimul then Descriere := Descriere + ', '
end;

function NrLamele(Inaltime, Pas: Double): Integer;

  function Rotunjit(X: Double): Integer;
  begin
    Result := Trunc(X);
    if Frac(X) > 0.001 then Inc(Result)
  end;

begin
  if Pas < PasMinim then Pas := PasMinim;
  NrLamele := Rotunjit(Inaltime / Pas);
end;

function Clasa(L: Double): String;
begin
  Result := 'mare';
  case Trunc(L) of
    0..999: Result := 'mic';
    1000..1999, 2222: Result := 'mediu';
  end;
end;

begin
  if (Width > Maxim) or (Height > Maxim) then
  begin
    ErrorMsg := Format('Dimensiunea %.1f x %.1f depășește %d mm', [Width, Height, Maxim]);
    exit;
  end;
  Lungimi[1] := Width - 2 * Capat;
  Lungimi[2] := Height;
  Lungimi[3] := Width / 2;
  SetLength(Coduri, 3);
  Coduri[0] := 'LAM'; Coduri[1] := 'GHI'; Coduri[2] := 'AX' + IntToStr(Round(Width / 100));
  Total := NrLamele(Height, Pas);
  for i := 1 to 3 do
    if Lungimi[i] > 0 then
      case i of
        1: FinalPrice := FinalPrice + NV_AddCutItem(Coduri[i - 1], Lungimi[i], Total);
        2: FinalPrice := FinalPrice + NV_AddCutItem(Coduri[i - 1], Lungimi[i], 2, 45);
      else
        FinalPrice := FinalPrice + NV_AddCutItem(Coduri[i - 1], Lungimi[i]);
      end;
  AdaugaRand(TrsText_Lamele + ' ' + FormatFloat('0', Total));
  AdaugaRand(Clasa(Width) + '/' + Clasa(Height));
  AdaugaRand(Uppercase(Copy(AccColor, 1, 1)) + Lowercase(Copy(AccColor, 2, Length(AccColor))), True);
end.
)";

// One compilation serves two runs with different inputs, the first going through the whole program
// and the second leaving it early.
TEST(Language, AnAccessoryOfAPlant) {
    Script script;
    QStringList calls;
    // The defaults in this declaration are part of the test: the call for the third length passes
    // only two arguments and has to arrive with one piece and an angle of 90.
    script.AddFunction(
        u"function NV_AddCutItem(Code: String; Length: Double; NumberOfPieces: Double = 1; Angle1: Double = 90;"
        "OptimizationNeeded: Boolean = False): Double"_s,
        [&](ScriptCall& c) -> ScriptValue {
            calls += u"%1 %2x%3 %4"_s.arg(c[0].ToText()).arg(c[1].ToDouble()).arg(c[2].ToInt()).arg(c[3].ToInt());
            // The price is length times pieces over 1000, simple enough to follow by hand: 1175 *
            // 29 / 1000 = 34.075.
            return c[1].ToDouble() * c[2].ToDouble() / 1000;
        });
    for (const char* variable : {"Width: Double", "Height: Double", "Pas: Variant", "AccColor: String",
                                 "FinalPrice: Double", "ErrorMsg: String"})
        script.AddVariable(QString::fromLatin1(variable));
    // Returns the same text whatever name is asked for, which is enough because the script uses a
    // single unit.
    script.SetUnits([](const QString&) { return QString::fromUtf8(CommonUnit); });
    // The literal has bare line feeds; here they become the CR LF pairs of Windows texts.
    script.Compile(QString::fromUtf8(Shutter).replace(u'\n', u"\r\n"_s));
    EXPECT_EQ(script.Warnings(), QStringList());

    // Sets every input again before each run, so that nothing from the previous one is left.
    // FinalPrice and Descriere need it most, because the program only adds to them. Descriere is
    // declared by the script and not by the host, so this has to come after Compile.
    auto run = [&](const QVariant& width, const QVariant& height) {
        calls.clear();
        script.SetVar(u"Width"_s, width);
        script.SetVar(u"Height"_s, height);
        // Given as a text to a Variant; the script passes it on to a Double parameter, where it
        // has to count as the number 50.
        script.SetVar(u"Pas"_s, u"50"_s);
        script.SetVar(u"AccColor"_s, u"MARO"_s);
        script.SetVar(u"FinalPrice"_s, 0);
        script.SetVar(u"ErrorMsg"_s, QString());
        script.SetVar(u"Descriere"_s, QString());
        script.Run();
    };
    // The height is a text as well, this time for a variable declared as Double.
    run(1200, u"1410"_s);
    // The lengths are 1200 - 2 * 12.5 = 1175, the height itself, and 1200 / 2 = 600. The last code
    // ends in Round(1200 / 100) = 12.
    EXPECT_EQ(calls.join(u'|').toStdString(), "LAM 1175x29 90|GHI 1410x2 45|AX12 600x1 90");
    // Both 1200 and 1410 fall into 1000..1999, hence the same word twice. The last part is added
    // with Ultimul = True and so has no comma after it.
    EXPECT_EQ(script.Var(u"Descriere"_s).ToText().toStdString(), "Lamele 29, mediu/mediu, Maro");
    EXPECT_NEAR(script.Var(u"FinalPrice"_s).ToDouble(), 34.075 + 2.82 + 0.6, 1e-9);
    // 2600.5 is above the 2500 of Maxim, and one side is enough to end the program.
    run(2600.5, 900);
    EXPECT_EQ(script.Var(u"ErrorMsg"_s).ToText(FormatInvariant()).toStdString(),
              "Dimensiunea 2600.5 x 900.0 depășește 2500 mm");
    // The exit has to leave the main block before the loop that calls the host.
    EXPECT_TRUE(calls.isEmpty());
}
} // namespace
