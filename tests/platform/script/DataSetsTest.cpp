// Scripts walk, search and edit datasets.
#include "platform/data/ClientDataSet.h"
#include "platform/script/Script.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"

#include <gtest/gtest.h>

namespace {
// Runs short scripts against an in-memory dataset and an in-memory database, and compares the text
// of the script variable R with a value worked out by hand. The fixture fills four rows and hands
// the script a pointer to the dataset, so script and C++ code see the same cursor and the same
// edits. Its Run compiles a new text each time, while the variables added by the constructor stay.
// The query test builds its own connection and script.
QString Q(const char* text) { return QString::fromUtf8(text); }

class ScriptDataSets : public ::testing::Test {
protected:
    ScriptDataSets() {
        Cuts.FieldDefs().Add(Q("COD"), ftWideString, 20);
        Cuts.FieldDefs().Add(Q("LUNGIME"), ftFloat);
        Cuts.FieldDefs().Add(Q("BUC"), ftInteger);
        Cuts.FieldDefs().Add(Q("DATA"), ftDateTime);
        Cuts.CreateDataSet();
        for (int i = 1; i <= 4; ++i) {
            Cuts.Append();
            Cuts.FieldByName(Q("COD")).SetAsString(i % 2 ? Q("M96") : Q("L58"));
            Cuts.FieldByName(Q("LUNGIME")).SetAsFloat(i * 100.5);
            // Row 3 keeps BUC null, which the walk has to skip and the filter must not count. The
            // rows are M96 100.5 1, L58 201 2, M96 301.5 null and L58 402 4.
            if (i != 3) Cuts.FieldByName(Q("BUC")).SetAsInteger(i);
            Cuts.Post();
        }
        Script.AddVariable(Q("R: Variant"));
        Script.AddVariable(Q("Cuts: TDataSet"), &Cuts);
    }
    std::string Run(const char* text) {
        Script.Compile(Q(text));
        Script.Run();
        return Script.Var(Q("R")).ToText().toStdString();
    }

    TClientDataSet Cuts;
    // Declared after Cuts, so the script is destroyed before the dataset whose address it holds.
    class Script Script;
};

TEST_F(ScriptDataSets, WalkedAndRead) {
    // 100.5 * 1 + 201 * 2 + 402 * 4 = 2110.5; the field name is found in any letter case.
    EXPECT_EQ(Run("begin R := 0; Cuts.First; while not Cuts.Eof do begin if Cuts['BUC'] <> Null then R := R + "
                  "Cuts['lungime'] * Cuts['BUC']; Cuts.Next end end."),
              "2110.5");
    // The index puts L58 with 201 first, so R joins L58, its BUC 2, the record count 4 and True
    // for the missing field.
    EXPECT_EQ(Run("begin Cuts.IndexFieldNames := 'COD;LUNGIME'; Cuts.First; R := Cuts.Fields[0].AsString + "
                  "Cuts.FieldByName('BUC').AsString + "
                  "IntToStr(Cuts.RecordCount) + VarToStr(Cuts.FindField('X') = nil) end."),
              "L5824True");
    EXPECT_EQ(Run("begin Cuts.Filter := 'BUC > 1'; Cuts.Filtered := True; R := Cuts.RecordCount; Cuts.Filtered := "
                  "False end."),
              "2");
}

TEST_F(ScriptDataSets, SearchedAndEdited) {
    // Locate finds row 4, whose BUC becomes 9; with RecNo 4 this gives 13.
    EXPECT_EQ(Run("begin if Cuts.Locate('COD;BUC', ['l58', 4], [loCaseInsensitive]) then with Cuts do begin Edit; "
                  "FieldValues['BUC'] := 9; Cuts['DATA'] := "
                  "EncodeDate(2024, 2, 29); Post end; R := Cuts.FieldByName('BUC').Value + Cuts.RecNo end."),
              "13");
    EXPECT_EQ(Cuts.FieldByName(Q("DATA")).AsDateTime().Year(), 2024);
    // Post has ended the edit, so a further assignment is refused.
    EXPECT_THROW(Run("begin Cuts['BUC'] := 1 end."), EDatabaseError); // the dataset's own error
    EXPECT_EQ(Run("begin try R := Cuts['NOTHING'] except R := ExceptionClassName end end."), "EDatabaseError");
}

TEST(ScriptQueries, AskAndChangeTheDatabase) {
    TSqlConnection connection;
    connection.SetDatabase(Q(":memory:"));
    connection.Connect();
    connection.Execute(Q("CREATE TABLE Stoc (Cod VARCHAR(20) PRIMARY KEY, Buc INTEGER)"));
    // Held by pointer so that the query can be destroyed while the script lives on.
    auto query = std::make_unique<TSqlQuery>(&connection);
    Script script;
    script.AddVariable(Q("R: Variant"));
    script.AddVariable(Q("UniQuery1FR: Variant"), query.get());
    script.Compile(
        Q("var I: Integer; begin with UniQuery1FR do begin SQL.Text := 'INSERT INTO Stoc VALUES (:Cod, :Buc)';"
          "for I := 1 to 3 do begin ParamByName('COD').AsString := 'O''' + IntToStr(I); ParamByName('Buc').Value := I "
          "* 10; "
          "ExecSQL end;"
          "SQL.Clear; SQL.Add('SELECT Cod, Buc FROM Stoc'); SQL.Add('WHERE Buc >= :N ORDER BY Cod');"
          "ParamByName('N').AsInteger := 20; Open; R := IntToStr(RecordCount) + FieldByName('Cod').AsString; Close end "
          "end."));
    script.Run();
    // Of the rows O'1 10, O'2 20 and O'3 30 two have at least 20, and O'2 comes first. The quote
    // passes through the parameter as plain data.
    EXPECT_EQ(script.Var(Q("R")).ToText().toStdString(), "2O'2");

    // The lines of a query may be kept longer than the query.
    script.Compile(Q("begin if R = 1 then R := UniQuery1FR.SQL else R.Add('x') end."));
    // With 1 in R the first run stores the query's lines there; the next run then takes the else
    // branch and calls Add on them.
    script.SetVar(Q("R"), 1);
    script.Run();
    query.reset();
    // The lines belonged to the destroyed query, so using them must end in a script error.
    EXPECT_THROW(script.Run(), EScript);
}
} // namespace
