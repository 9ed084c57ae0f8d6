// The script module: the "NV_" functions and the model's classes, as a user's script calls them.
#include "design/reports/script/Functions.h"

#include "design/bom/scripts/GazdaScript.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/localdb/DateLoc.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"
#include "platform/script/Script.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <QFile>
#include <gtest/gtest.h>

namespace {

using TCases = std::initializer_list<std::pair<const char*, const char*>>;

// Compiles small scripts, evaluates expressions in them and compares the results as text. Compile
// binds the script to the engine through the variable NVEngine, and Value then turns a result or
// an error into one string, so that Expect can check long tables of cases. The script object is
// new in each test, but the engine is shared by all of them. Tests that fill its tables, lists or
// selection therefore empty them again at the end.
class Module : public testing::Test {
protected:
    // An empty program is enough for Evaluate, so tests of plain functions need no script of their
    // own.
    Module() { Compile("begin end."); }

    // NVEngine is set after each compilation, so a script that Run starts already finds its
    // engine. Variables that a test declares in the text must likewise be set after this call.
    void Compile(const char* text) {
        Code->Compile(QString::fromUtf8(text));
        Code->SetVar(u"NVEngine"_s, IdentitateScript(Engine));
    }
    void Run(const char* text) {
        Compile(text);
        Code->Run();
    }
    // Arrays as their items between bars, Null as "null", errors with "!" in front.
    std::string Value(const char* expression) {
        // Null is tested first, so it can be told from an empty string. A real goes through
        // FloatInText, but items of an array use their own text form. An empty array gives a
        // single bar. Exceptions of other types are not caught and fail the test.
        try {
            const ScriptValue value = Code->Evaluate(QString::fromUtf8(expression));
            if (value.IsNull()) return "null";
            if (value.Kind() == ScriptValue::kReal) return FloatInText(value.ToDouble()).toStdString();
            if (value.Kind() != ScriptValue::kArray) return value.ToText().toStdString();
            std::string items = "|";
            for (const ScriptValue& item : value.Items()) items += item.ToText().toStdString() + "|";
            return items;
        } catch (const Exception& e) {
            return std::string("!") + e.what();
        }
    }
    void Expect(TCases cases) {
        for (const auto& [expression, expected] : cases) EXPECT_EQ(Value(expression), expected) << expression;
    }

    // Outlives the test, so changes to it are seen by the tests that follow.
    TNVEngine& Engine = SharedEngine();
    std::unique_ptr<Script> Code = CreeazaScript();
};

TEST_F(Module, NumbersAndDates) {
    // The digits of NV_IntToHex are a minimum: -1 keeps all eight. Halves round to the even
    // neighbour, so 2.5 gives 2 and 3.5 gives 4, and a digit count of -2 means two decimals.
    // 34.925 mm are 1.375 inches, shown as a reduced fraction. A year after 29 February is 28
    // February. Dividing by zero gives the same error as an unknown name.
    Expect({{"NV_IntToHex(255, 4)", "00FF"},
            {"NV_IntToHex(-1, 2)", "FFFFFFFF"},
            {"NV_StrToIntDef('-12', 5)", "-12"},
            {"NV_StrToIntDef('1.5', 5)", "5"},
            {"NV_StrToIntDef('', 5)", "5"},
            {"NV_RoundTo(2.5, 0)", "2"},
            {"NV_RoundTo(3.5, 0)", "4"},
            {"NV_RoundTo(1234.5678, -2)", "1234.57"},
            {"NV_RoundTo(1, 21)", "!Invalid argument"},
            {"NV_Ceil(-1.5)", "-1"},
            {"NV_Ceil(1.01)", "2"},
            {"NV_Min(2, 10)", "2"},
            {"NV_Max(2, 10.5)", "10.5"},
            {"NV_Min('b', 'a')", "a"},
            {"NV_Min(1, '01')", "01"}, // of equal ones the second
            {"NV_Max(1, '01')", "01"},
            {"NV_StrToFloat('1.5') + NV_StrToFloat('1,25')", "2.75"},
            {"NV_StrToFloatDefault('x', 7)", "7"},
            {"NV_FloatToStrDot(0.5)", "0.5"},
            {"NV_MilimeterToInch16(34.925)", "1 3/8"},
            {"NV_DateTimeToStrSQL(NV_IncYear(EncodeDate(2024, 2, 29)))", "'2025-02-28 00:00:00'"},
            {"NV_DateTimeToStrSQL(0)", "NULL"},
            {"NV_EvaluateExpr('A*2+B', ['A', 'B'], [3, 0.5])", "6.5"},
            {"NV_EvaluateExpr('A*2', 0, 0)", "!Wrong expression \"A*2\" for NV_EvaluateExpr()"},
            {"NV_EvaluateExpr('A/B', ['A', 'B'], [3, 0])", "!Wrong expression \"A/B\" for NV_EvaluateExpr()"}});
}

TEST_F(Module, Texts) {
    // The text sought comes first, and case counts unless the option says otherwise. NV_PosEx
    // counts from 1, NV_Param from 0. NV_SplitString drops empty parts before it trims: ' a ; ;;b'
    // loses the part between the adjoining separators, but the lone space stays as an empty item.
    // With both options off, parts are kept as they are. A regular expression that matches just
    // the empty string counts as no match.
    Expect({{"NV_StartsWith('ab', 'ABC')", "False"},
            {"NV_StartsWith('ab', 'ABC', True)", "True"},
            {"NV_EndsWith('', '')", "True"},
            {"NV_EndsWith('BC', 'ABC')", "True"},
            {"NV_PosEx('a', 'banana', 3)", "4"},
            {"NV_PosEx('a', 'banana', 7)", "0"},
            {"NV_PosEx('a', 'banana', -2)", "0"},
            {"NV_Param('a, b ,c', 1)", "b"},
            {"NV_Param('a, b ,c', 5)", ""},
            {"NV_Param('a;b', 1, ';')", "b"},
            {"NV_ReplaceStr('aAa', 'a', '-')", "-A-"},
            {"NV_ReplaceText('aAa', 'a', '-')", "---"},
            {"NV_ReplaceStr('ab', '', '-')", "ab"},
            {"NV_StringOfChar('x', 3) + NV_StringOfChar('y', -1)", "xxx"},
            {"NV_StringOfChar('x', 2000000000)", "!Out of memory"},
            {"NV_SplitString(' a ; ;;b', ';')", "|a||b|"},
            {"NV_SplitString(' a ;;b', ';', False, False)", "| a ||b|"},
            {"NV_StrInArray('A', ['a ', 'b'])", "False"},
            {"NV_StrInArray('A', ['a ', 'b'], False, True)", "True"},
            {"NV_IfThen(1 > 2, 'da', 4)", "4"},
            {"NV_StringInStringList('B', 'a'#10' b ')", "True"},
            {"NV_RegExIsMatch('ab12', '\\d*')", "True"},
            {"NV_RegExIsMatch('ab', '\\d*')", "False"}});
}

TEST_F(Module, WritesTextFiles) {
    const QTemporaryDir folder;
    // Calls the function by name and lets it write to a file of the same name. The bytes come back
    // as hex, or empty if there is no file to open, which fails the comparison.
    const auto written = [&](const QString& function) {
        Code->Call(function, {u"ş\nb"_s, folder.filePath(function)});
        QFile file(folder.filePath(function));
        return file.open(QIODevice::ReadOnly) ? file.readAll().toHex() : QByteArray();
    };
    // The ANSI file has one byte for the first letter, BA as in code page 1250, and keeps the line
    // break as it is. The Unicode file is UTF-16 with its byte order mark in front. There the
    // break becomes CR LF, and another one is added at the end.
    EXPECT_EQ(written(u"NV_WriteAnsiStringToFile"_s), "ba0a62");
    EXPECT_EQ(written(u"NV_WriteUnicodeStringToFile"_s), "fffe5f010d000a0062000d000a00");
}

TEST_F(Module, DialogsOnlyLeaveMessages) {
    Run("var s: String; begin ShowMessage(12); MessageDlg('m', mtError, mbOK, 0); InputQuery('c', 'p', s); end.");
    // Nobody answers, so the result is Null and not the default 'x'.
    EXPECT_EQ(Value("InputBox('Titlu', 'Text', 'x')"), "null");
    // The whole log is compared, in order, so any other entry on the shared engine would fail
    // this. Dialogs that ask for a text leave their title and prompt joined by a dash.
    EXPECT_EQ(Engine.Log, QStringList({u"12"_s, u"m"_s, u"c - p"_s, u"Titlu - Text"_s}));
}

TEST_F(Module, NumbersThatNameNoEngineAreAnError) {
    QString stale;
    {
        const auto order = NewOrder(Engine);
        // Kept as text so that it can be tried twice: here while the order lives, and below after
        // the block has destroyed it. Both must give the same error as 0.
        stale = QString::number(order->ScriptHandle());
        Code->SetVar(u"NVEngine"_s, stale); // another kind of object
        EXPECT_EQ(Value("NV_AtriumDataBase"), "!Object is nil: NVEngine");
    }
    for (const QString& number : {stale, u"0"_s, u"140737488355328"_s}) {
        Code->SetVar(u"NVEngine"_s, number);
        EXPECT_EQ(Value("NV_AtriumDataBase"), "!Object is nil: NVEngine");
    }
}

TEST_F(Module, TablesFromFiles) {
    // Without a second name a file is opened once, whatever the case of its path, so a and b are
    // the same table. A name gives a table of its own: emptying d leaves the records of c.
    Run(R"(var a, b, c, d: TKSClientDataSet; text: String;
           begin
             a := NV_OpenTable('ScriptTabels\Rulouri.cds'); b := NV_OpenTable('scripttabels\rulouri.cds');
             c := NV_OpenTable('ScriptTabels\Rulouri.cds', 'Unu'); d := NV_OpenTable('ScriptTabels\Rulouri.cds', 'Doi');
             text := NV_CDSToBase64(c); d.EmptyDataSet;
           end.)");
    Expect(
        {{"a = b", "True"}, {"(a = c) or (c = d)", "False"}, {"(d.RecordCount = 0) and (c.RecordCount > 0)", "True"}});
    // Fills the emptied d from the text made of c, so their record counts must agree again.
    Value("NV_Base64ToCDS(text, d)");
    EXPECT_EQ(Value("d.RecordCount"), Value("c.RecordCount"));

    const QStringList used = Code->Evaluate(u"NV_UsedScriptTablesList"_s).ToText().split(u"\r\n"_s);
    ASSERT_EQ(used.size(), 4);
    // Joined, the first two entries give the path once: the other spelling of it has added no
    // second entry.
    EXPECT_EQ(used[0] + used[1], u"ScriptTabels\\Rulouri.cds"_s);
    // Clearing forgets the list but does not close the tables, so a is still active.
    Value("NV_ClearUsedScriptTables");
    Expect({{"NV_UsedScriptTablesList", ""}, {"a.Active", "True"}});
}

TEST_F(Module, ReportTablesByTheirUserNames) {
    TDateList& tables = *Engine.DateList();
    // CodUnicElement merely serves as a number to sort and filter by here.
    const auto add = [](TDataSet& table, const QString& product, int quantity) {
        table.Append();
        table.FieldByName(u"Produs"_s).SetAsString(product);
        table.FieldByName(u"CodUnicElement"_s).SetAsInteger(quantity);
        table.Post();
    };
    TDataSet &master = tables.cdsAccesoriiOferta, &detail = tables.cdsAccesoriiProdus;
    add(master, u"A"_s, 0), add(master, u"B"_s, 0);
    add(detail, u"B"_s, 3), add(detail, u"A"_s, 1), add(detail, u"B"_s, 2);

    // The detail table shows the rows whose Produs equals that of the current master row and sorts
    // them by the last argument. Locating B leaves the rows 3 and 2, with 2 first. Table names
    // ignore case, and calls for unknown tables do nothing, even with a filter that is no valid
    // expression.
    Run(R"(begin
             NV_SetMasterDetailTS('', 'accesoriioferta', 'Produs', 'AccesoriiProdus', 'Produs', 'CodUnicElement');
             NV_TableLocate('AccesoriiOferta', 'Produs', 'B');
             NV_TableFilter('NuExista', 'x ='); NV_IndexFieldNames('NuExista', 'x');
           end.)");
    EXPECT_EQ(detail.RecordCount(), 2);
    EXPECT_EQ(detail.FieldByName(u"CodUnicElement"_s).AsInteger(), 2);

    // Once the link is cancelled the rows of A are back. The filter then keeps 1 (A) and 2 (B),
    // and the count is that of the filtered rows.
    Run("begin NV_CancelMasterDetail('AccesoriiProdus'); NV_TableFilter('AccesoriiProdus', 'CodUnicElement<3'); end.");
    EXPECT_EQ(detail.RecordCount(), 2);
    EXPECT_EQ(detail.FieldByName(u"Produs"_s).AsString(), u"A"_s);
    Expect({{"NV_GetTableFilter('AccesoriiProdus')", "CodUnicElement<3"},
            {"NV_GetTableFilter('NuExista')", ""},
            {"NV_FieldExists('AccesoriiProdus', 'produs')", "True"},
            {"NV_FieldExists('NuExista', 'Produs')", "False"}});
    // The tables belong to the shared engine: their rows, and then the filters and indexes set
    // above, must not reach the next test.
    tables.GolesteTabeleListare();
    tables.SeteazaFiltruSiIndexTabeleListare();
}

TEST_F(Module, ReportQueries) {
    TSqlQuery& query = Engine.DateLoc()->UniQuery2FR;
    // The second SQL differs from the first only by spaces at its ends, so it counts as the same
    // and the index on N stays.
    Run("begin NV_UniQuery2FR_SetSQL('SELECT 2 AS N'#10'UNION ALL SELECT 1'); NV_UniQuery2FR_SetIndexFieldNames('N');"
        "NV_UniQuery2FR_SetSQLIfNotSame(' SELECT 2 AS N'#10'UNION ALL SELECT 1 '); NV_UniQuery2FR_ExportExcel('x'); "
        "end.");
    EXPECT_EQ(query.IndexFieldNames(), u"N"_s);
    EXPECT_FALSE(QFile::exists(u"x.xlsx"_s));
    // A different text does replace the query and opens it, since the field M can be read at once.
    Run("begin NV_UniQuery2FR_SetSQLIfNotSame('SELECT 5 AS M'); end.");
    EXPECT_EQ(query.FieldByName(u"M"_s).AsInteger(), 5);
    Expect({{"NV_FieldExists('UniQuery2FR', 'M')", "True"},
            {"NV_NilvoSQLDbTableExists('Clienti')", "True"},
            {"NV_TalvikTable('Posturi')", "Posturi"},
            {"NV_NilvoTalvikSQLDbTableExists('Posturi')", "False"}});
    // The query is part of the shared engine and would otherwise stay open after the test.
    query.Close();
}

TEST_F(Module, SeesTheWindowModel) {
    const auto order = NewOrder(Engine);
    order->SetCodInternComanda(u"C-7"_s);
    TFereastraUsa& fixed = AddFixedWindow(*order, 1000.5, 1400, 2);
    // The variables must be declared by the compiled text before objects can be put into them. The
    // objects belong to the local order, which is destroyed before Code, so nothing may run the
    // script after that.
    Compile("var W, Two: TNVWindowDoor; P: TNVPanel; O: TNVOrder; begin end.");
    Code->SetVar(u"W"_s, &fixed);
    Code->SetVar(u"Two"_s, &AddTwoLeaves(*order));
    Code->SetVar(u"P"_s, &AddPanelOfTwo(*order));
    Code->SetVar(u"O"_s, order.get());
    // The odd width of 1000.5 shows that fractions survive down to the glass. The frames of the
    // two-leaf window are the outer one and one for each leaf. An index past the end gives no
    // error by itself: Frames(9) is nil, and reading its Width is what fails.
    Expect({{"W.Width", "1000.5"},
            {"Two.Number", "2"},
            {"Round(Frac(W.SquaresWithGlass(0).GlassWidth) * 10)", "5"},
            {"W.Squares(0).ParentWindow.Frames(0).LeftPrCode", "T60"},
            {"W.Frames(0).IsRectangle and not W.Frames(0).HasArch", "True"},
            {"W.HasOption('X')", "False"},
            {"Two.FramesCount", "3"},
            {"Two.SquaresWithGlassCount", "2"},
            {"W.Frames(9).Width", "!Object is nil: Width"},
            {"P.WindowsCount", "2"},
            {"P.Windows(1).Number", "3002"},
            {"P.SquaresWithGlassCount", "2"},
            {"O.InternalCode", "C-7"},
            {"O.WindowsDoorsTotalQty", "5"},
            {"O.GlobalValuesValue('Transport')", "100"},
            {"NV_ConvertToOfferCurrency(10, 'EUR')", "10"}});
    // Without a selected order the amount comes back unchanged. With this one, 10 EUR become 50 in
    // the currency of the offer, a rate of 5.
    Code->SetVar(u"ComandaSel"_s, QString::number(order->ScriptHandle()));
    EXPECT_EQ(Value("NV_ConvertToOfferCurrency(10, 'EUR')"), "50");
}

TEST_F(Module, KnowsTheAccessories) {
    const auto order = NewOrder(Engine);
    TFereastraUsa& window = AddTwoLeaves(*order);
    TSelectedAcc& selected = Engine.VarDefO()->SelectedAcc;
    // With no opening selected, both functions give a plain answer instead of an error.
    Expect({{"NV_FalseMullion", "False"}, {"NV_HardwareItemTypeQty('Maner')", "0"}});
    selected.Ochi = &OpeningAt(window, 1000, 700); // the glass of the inactive leaf
    EXPECT_EQ(Value("NV_FalseMullion"), "True");
    selected.Ochi = &OpeningAt(AddTransomOverSash(*order), 600, 900);
    Expect({{"NV_FalseMullion", "False"}, {"NV_HardwareItemTypeQty('Maner')", "1"}});
    // The selection lives in the shared engine but points into the local order, so it must be
    // cleared before the order is destroyed.
    selected.Clear();

    Engine.DefRapoarte()->ListaAccScript.emplace_back().Denumire = u"Rulou"_s;
    // The first argument is an index into ListaAccScript. One entry was added, so 1 is past the
    // end and gives Null. The list is emptied afterwards for the tests that follow.
    Expect({{"NV_AccScriptParamValue(0, 'AccName')", "Rulou"}, {"NV_AccScriptParamValue(1, 'AccName')", "null"}});
    Engine.DefRapoarte()->GolesteListe();
}

} // namespace
