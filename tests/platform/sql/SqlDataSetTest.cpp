// Queries, tables, commands and procedures on real servers.
#include "platform/data/DataPacket.h"
#include "platform/sql/SqlCommand.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlProcedure.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"
#include "tests/support/SummerTime.h"
#include "tests/support/TestServers.h"

#include <gmock/gmock.h>

namespace {

// Each test runs on every kind of test server, against a new table Stoc with three rows. Changes
// are made through data sets or behind their back through con, and Text then tells what the
// database really holds, as opposed to what a data set shows.
class SqlDataSet : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        NewTestDatabase(GetParam()).Assign(con);
        con.Connect();
        // Each server has its own way to declare a column that numbers its rows.
        const char* const id = GetParam() == u"SQLite"_s  ? "INTEGER PRIMARY KEY AUTOINCREMENT"
                               : GetParam() == u"MySQL"_s ? "BIGINT AUTO_INCREMENT PRIMARY KEY"
                                                          : "BIGSERIAL PRIMARY KEY";
        con.Execute(QString(u"CREATE TABLE Stoc (ID %1, Cod VARCHAR(20), Buc INTEGER DEFAULT 5, Lung NUMERIC(10,2), "
                            "Obs VARCHAR(30) DEFAULT 'a''b', Nota TEXT)"_s)
                        .arg(id));
        // The rows get the IDs 1, 2 and 3 and take Obs from the default, which is a'b once the
        // doubled quote is read. C has no Lung.
        con.Execute(u"INSERT INTO Stoc (Cod, Buc, Lung) VALUES ('A', 1, 6000), ('B', 2, 12.5), ('C', 3, NULL)"_s);
        // The text is only set here, so that a test can still change it, its parameters or its
        // filter before the query is opened.
        query.SetSQLText(u"SELECT * FROM Stoc ORDER BY ID"_s);
    }
    // Reads with a query of its own, so the state of the data sets under test is not disturbed.
    // Values are joined row by row with blanks, and Null is written out to tell it from an empty
    // text.
    QString Text(const char* sql) { // all values of the result
        TSqlQuery q(&con);
        q.SetSQLText(sql);
        q.Open();
        QStringList texts;
        for (; !q.Eof(); q.Next()) {
            for (int i = 0; i < q.FieldCount(); ++i)
                texts << (q.Fields(i).IsNull() ? u"NULL"_s : q.Fields(i).AsString());
        }
        return texts.join(' ');
    }
    TSqlConnection con;
    // Declared after con, so that it is destroyed before the connection it uses.
    TSqlQuery query{&con};
};
INSTANTIATE_TEST_SUITE_P(Servers, SqlDataSet, testing::ValuesIn(TestServerKinds()), TestServerName);

TEST_P(SqlDataSet, FieldsHaveTheDeclaredTypes) {
    query.SetSQLText(u"SELECT s.*, Cod AS Alias, 'abc' AS Fix, (SELECT COUNT(*) FROM Stoc) AS Nr, NULL AS Nimic, "
                     "Buc*1.5 AS Calc, Cod "
                     "FROM Stoc s WHERE 1=:1"_s);
    // Describes the fields as name:type:size, with names in lower case because the servers differ
    // in how they spell them.
    const auto types = [&] {
        QString text;
        for (int i = 0; i < query.FieldCount(); ++i) {
            const TField& f = query.Fields(i);
            text += u"%1:%2:%3 "_s.arg(f.FieldName().toLower()).arg(f.DataType()).arg(f.Size());
        }
        return text;
    };
    const QString table = u"id:%1:0 cod:%2:20 buc:%3:0 lung:%4:10 obs:%2:30 nota:%5:0 alias:%2:20 "_s.arg(ftAutoInc)
                              .arg(ftWideString)
                              .arg(ftInteger)
                              .arg(ftFloat)
                              .arg(ftWideMemo);
    // The value 0 makes the condition false, so there is no row. The types of real columns must
    // come from their declaration and not from values.
    query.Params().ParamByName(u"1"_s).SetAsInteger(0);
    query.Open();
    EXPECT_TRUE(query.IsEmpty());
    EXPECT_TRUE(types().startsWith(table)) << qPrintable(types());
    query.Close();
    query.Params().ParamByName(u"1"_s).SetAsInteger(1);
    query.Open();
    // For computed columns a row is needed. The comparison stops before the size of calc, which is
    // left open.
    EXPECT_TRUE(types().startsWith(
        table + u"fix:%1:3 nr:%2:0 nimic:%1:1 calc:%3:"_s.arg(ftWideString).arg(ftLargeint).arg(ftFloat)))
        << qPrintable(types());
    // Cod was already taken by s.*, so the second one gets a number. Field names within a data set
    // stay unique that way.
    EXPECT_EQ(query.Fields(query.FieldCount() - 1).FieldName().toLower(), "cod_1");
    EXPECT_EQ(query.FieldByName(u"CALC"_s).AsFloat(), 1.5);
    EXPECT_EQ(query.RecordCount(), 3);

    query.Close();
    // Set while the query is closed and applied at the next Open: the integer then arrives as the
    // text "1".
    query.SetFieldType(u"Buc"_s, ftWideString, 2);
    query.Open();
    EXPECT_EQ(query.FieldByName(u"Buc"_s).Value(), QVariant(u"1"_s));
    EXPECT_EQ(query.FieldByName(u"Buc"_s).Size(), 2);
}

TEST_P(SqlDataSet, OnlyChangedColumnsAreWritten) {
    query.Open();
    // Somebody else changes two columns after the query has read the row. The Post below changes
    // Buc alone, so the 7 and the Null must still be there.
    con.Execute(u"UPDATE Stoc SET Lung=7, Obs=NULL WHERE Cod='A'"_s);
    con.Execute(u"DELETE FROM Stoc WHERE Cod='B'"_s);
    query.Edit();
    query.FieldByName(u"Buc"_s).SetAsInteger(10);
    query.Post();
    EXPECT_EQ(Text("SELECT Buc, Lung, Obs FROM Stoc WHERE Cod='A'"), "10 7 NULL");

    query.Next();
    query.Edit();
    query.FieldByName(u"Buc"_s).SetAsInteger(11);
    // The UPDATE meets no row, which counts as an error. The data set stays in edit mode, so that
    // what was typed is not lost and the caller can correct or cancel it.
    EXPECT_THROW(query.Post(), ESqlError); // somebody has deleted it
    EXPECT_EQ(query.State(), dsEdit);
    query.Cancel();
    EXPECT_EQ(query.FieldByName(u"Buc"_s).AsInteger(), 2);

    // Null and the empty text are two things in the database.
    query.Locate(u"Cod"_s, u"C"_s);
    query.Edit();
    query.FieldByName(u"Obs"_s).SetAsString(u""_s);
    query.FieldByName(u"Nota"_s).SetAsString(u""_s);
    query.Post();
    EXPECT_EQ(Text("SELECT COUNT(*) FROM Stoc WHERE Obs='' AND Nota='' AND Lung IS NULL"), "1");
    // B has disappeared by now, which leaves two rows, and the cursor stays on C.
    query.Refresh();
    EXPECT_EQ(query.RecordCount(), 2);
    EXPECT_EQ(query.FieldByName(u"Cod"_s).AsString(), "C");
}

TEST_P(SqlDataSet, NewRowsGetTheirNumber) {
    TSqlTable table(&con);
    table.SetTableName(u"Stoc"_s);
    // Gives A by its code and C by Buc > 2, so two rows. Parameter names ignore letter case: cod
    // fills :Cod.
    table.SetFilterSQL(u"Cod=:Cod OR Buc>:1"_s);
    table.Params().AssignPairs({u"cod"_s, u"A"_s, u"1"_s, 2});
    // Append then fills the fields with the defaults declared in the database, already read as
    // values: a'b and 5.
    table.SetDefaultValues(true);
    table.Open();
    EXPECT_EQ(table.RecordCount(), 2);
    table.Append();
    EXPECT_EQ(table.FieldByName(u"Obs"_s).AsString(), "a'b");
    EXPECT_EQ(table.FieldByName(u"Buc"_s).AsInteger(), 5);
    table.FieldByName(u"Cod"_s).SetAsString(u"D"_s);
    table.Post();
    // The server has given the number and the table has fetched it. The edit and the delete that
    // follow need it to find the new row.
    EXPECT_EQ(table.FieldByName(u"ID"_s).AsInteger(), 4);
    table.Edit();
    table.FieldByName(u"Cod"_s).SetAsString(u"E"_s);
    table.Post();
    EXPECT_EQ(Text("SELECT Cod, Buc, Obs FROM Stoc WHERE ID=4"), "E 5 a'b");
    table.Delete();
    EXPECT_EQ(Text("SELECT COUNT(*) FROM Stoc"), "3");

    table.Append();
    // The ID 1 belongs to row A. The error must carry the same text on all servers, and the new
    // row stays in insert mode with its values.
    table.FieldByName(u"ID"_s).SetAsInteger(1);
    try {
        table.Post();
        ADD_FAILURE();
    } catch (const EDatabaseError& e) {
        EXPECT_EQ(e.Message(), "Key violation.");
    }
    EXPECT_EQ(table.State(), dsInsert);
}

TEST_P(SqlDataSet, WithoutKeyOneRowOrNone) {
    con.Execute(u"CREATE TABLE Actiuni (Cod VARCHAR(20), Data "_s +
                QString(GetParam() == u"PostgreSQL"_s ? "TIMESTAMP" : "DATETIME") + u", Val DOUBLE PRECISION)"_s);
    con.Execute(
        u"INSERT INTO Actiuni VALUES ('A', '2024-02-29 10:11:12', 0.1), ('B', NULL, NULL), ('B', NULL, NULL)"_s);
    query.SetSQLText(u"SELECT * FROM Actiuni ORDER BY Cod"_s);
    query.Open();
    // The table has no key, so the row is looked up by its old values. Both the moment and the 0.1
    // have to compare equal to what is stored.
    query.Edit();
    query.FieldByName(u"Val"_s).SetAsFloat(0.2);
    query.Post();
    query.Next();
    // Both rows B are alike, so the DELETE would take two. It has to be undone and reported, as
    // the count of 3 shows.
    EXPECT_THROW(query.Delete(), ESqlError); // it stands there twice
    EXPECT_EQ(Text("SELECT COUNT(*) FROM Actiuni"), "3");
    // Inside a transaction of the caller only that one statement may be undone; the transaction
    // itself goes on.
    con.AllOrNothing([&] {
        EXPECT_THROW(query.Delete(), ESqlError);
        EXPECT_TRUE(con.InTransaction());
    });
    EXPECT_EQ(Text("SELECT COUNT(*) FROM Actiuni"), "3");
    EXPECT_EQ(Text("SELECT Val FROM Actiuni WHERE Cod='A'"), "0.2");
}

// Rows that only one column tells apart. "Key" makes it a unique one, or is empty. Each row is written, then found gone.
TEST_P(SqlDataSet, AWriteMeetsItsOwnRowOnly) {
    const bool pg = GetParam() == u"PostgreSQL"_s, mysql = GetParam() == u"MySQL"_s;
    const QString moment = pg ? u"TIMESTAMP"_s : u"DATETIME"_s, real = pg ? u"REAL"_s : u"FLOAT"_s;
    // Each case gives the columns, the unique key if there is one, and two rows that a careless
    // comparison would mix up: Null in a key, which may stand there repeatedly; fractions of a
    // second; floating numbers that differ in their last digits; texts that differ only in case.
    const struct {
        QString Columns, Key, Rows[2];
    } cases[] = {
        {u"Cod VARCHAR(10), Nume VARCHAR(20)"_s, u"Cod"_s, {u"NULL, 'A'"_s, u"NULL, 'B'"_s}}, // posts without a code
        {u"Cod VARCHAR(10), Nr INTEGER"_s, u"Cod, Nr"_s, {u"'A', NULL"_s, u"'B', NULL"_s}},
        {u"Data "_s + moment, u"Data"_s, {u"'2024-02-29 10:11:12'"_s, u"'2024-02-29 10:11:13'"_s}},
        {u"Data %1(3)"_s.arg(moment), u"Data"_s, {u"'2024-02-29 10:11:12.250'"_s, u"'2024-02-29 10:11:12.251'"_s}},
        {u"Data %1(6)"_s.arg(moment), u""_s, {u"'2024-02-29 10:11:12.250999'"_s, u"'2024-02-29 10:11:12.251'"_s}},
        {u"Lung DOUBLE PRECISION"_s, u""_s, {u"0.1"_s, u"0.30000000000000004"_s}},
        {u"Lung "_s + real, u""_s, {u"12345.67"_s, u"12345.68"_s}},
        {u"Lung NUMERIC(30,10)"_s, u""_s, {u"1234567890123.0123456789"_s, u"1234567890123.1123456789"_s}},
        {u"Cod VARCHAR(10)"_s, u""_s, {u"'a'"_s, u"'A'"_s}},
        {u"Nota TEXT"_s, u""_s, {u"'ș'"_s, u"''"_s}},
    };
    TSqlTable table(&con);
    for (const auto& c : cases) {
        SCOPED_TRACE(qPrintable(c.Columns));
        if (GetParam() == u"SQLite"_s && c.Columns.contains(u"(6)"_s)) continue; // has no such type
        con.Execute(u"CREATE TABLE r (%1, Buc INTEGER%2)"_s.arg(
            c.Columns, c.Key.isEmpty() ? QString() : u", UNIQUE (%1)"_s.arg(c.Key)));
        for (const QString& row : c.Rows) con.Execute(u"INSERT INTO r VALUES (%1, 0)"_s.arg(row));
        // The table object is used again for each case, so it is closed before it turns to the
        // newly created r.
        table.Close();
        table.SetTableName(u"r"_s);
        table.Open();
        ASSERT_EQ(table.RecordCount(), 2);
        table.Edit();
        table.FieldByName(u"Buc"_s).SetAsInteger(5);
        // A write that meets no row or both rows must fail, so passing here means that exactly one
        // was found. The sum of 5 confirms it.
        EXPECT_NO_THROW(table.Post());
        EXPECT_EQ(Text("SELECT SUM(Buc) FROM r"), "5");
        // Another program removes the row that was just written, while the table still shows it.
        con.Execute(u"DELETE FROM r WHERE Buc=5"_s);
        if (c.Key.isEmpty()) con.Execute(u"UPDATE r SET Buc=5"_s); // now they differ in that column alone
        table.First();
        // The neighbour now resembles the missing row in all but one column. Both the delete and
        // the edit must fail and not fall upon it.
        EXPECT_THROW(table.Delete(), ESqlError); // another program was first
        table.Edit();
        table.FieldByName(u"Buc"_s).SetAsInteger(6);
        EXPECT_THROW(table.Post(), ESqlError);
        table.Cancel();
        // The neighbour is still there: with Buc 5 if there is no key, since it was set above,
        // otherwise with its first 0.
        EXPECT_EQ(Text("SELECT COUNT(*), SUM(Buc) FROM r"), c.Key.isEmpty() ? "1 5" : "1 0");
        // With a key the second row has not been changed by others and can still be deleted.
        // Without one its Buc is 5 in the database and 0 in the table, so its old values no longer
        // fit.
        if (!c.Key.isEmpty()) {
            table.Last();
            EXPECT_NO_THROW(table.Delete());
            EXPECT_EQ(Text("SELECT COUNT(*) FROM r"), "0");
        }
        table.Close();
        con.Execute(u"DROP TABLE r"_s);
    }
    // Moments and numbers are written with fractions that the column may not keep.
    con.Execute(u"CREATE TABLE r (Data %1, Pret NUMERIC(10,2), Total NUMERIC(30,2), Buc INTEGER)"_s.arg(
        mysql ? moment : moment + u"(3)"_s));
    table.Open();
    table.Append();
    // The moment has 0.789 seconds, which a plain DATETIME of MySQL does not keep, and 12.3456
    // becomes 12.35 in a column with two decimals.
    table.Fields(0).SetAsDateTime(TDateTime::FromDateAndTime(2024, 2, 29, 10, 11, 12) + 0.789 / 86400);
    table.Fields(1).SetAsFloat(12.3456);
    table.Fields(2).SetAsFloat(-7654321.987);
    table.Post();
    // The row can be found only if the search allows for what the columns made of the values; with
    // those that were set it would meet nothing.
    EXPECT_NO_THROW(table.Delete());
    EXPECT_EQ(Text("SELECT COUNT(*) FROM r"), "0");
}

// The list's own key holds Null, but the table has another one: what others change beside it does no harm.
TEST_P(SqlDataSet, ARowWhoseGivenKeyIsNullIsMetByAnother) {
    con.Execute(u"CREATE TABLE r (ID INTEGER PRIMARY KEY, Cod VARCHAR(10), Nume VARCHAR(20), Buc INTEGER)"_s);
    con.Execute(u"INSERT INTO r VALUES (1, NULL, 'A', 0), (2, NULL, 'A', 0)"_s);
    // Cod is named as the key but is Null in both rows, so it cannot tell them apart. The primary
    // key ID has to be used in its place.
    query.SetKeyFields(u"Cod"_s);
    query.Open(u"SELECT * FROM r ORDER BY ID"_s);
    // Changes a column that the query has already read. A search by all old values would now fail;
    // one by ID does not.
    con.Execute(u"UPDATE r SET Nume='B'"_s);
    query.Edit();
    query.FieldByName(u"Buc"_s).SetAsInteger(5);
    EXPECT_NO_THROW(query.Post());
    EXPECT_EQ(Text("SELECT ID, Nume FROM r WHERE Buc=5"), "1 B");
}

TEST_P(SqlDataSet, StatementsOfTheirOwn) {
    query.Open();
    // The statement is set just before the row is written and is still used for that Post. The
    // Post succeeds, but the first row keeps its A in the database.
    query.BeforePost = [&](TDataSet&) { query.SetSQLUpdate(""); };
    query.Edit();
    query.FieldByName(u"Cod"_s).SetAsString(u"X"_s);
    query.Post();
    query.Next();
    // :Cod and :ID take the current values of the fields, and :OLD_Cod takes the value before the
    // edit, so the row ends with Y in Cod and B in Obs.
    query.BeforePost = [&](TDataSet&) { query.SetSQLUpdate("UPDATE Stoc SET Cod=:Cod, Obs=:OLD_Cod WHERE ID=:ID"); };
    query.Edit();
    query.FieldByName(u"Cod"_s).SetAsString(u"Y"_s);
    query.Post();
    EXPECT_EQ(Text("SELECT Cod, Obs FROM Stoc ORDER BY ID"), "A a'b Y B C a'b");
    query.BeforePost = nullptr;
    // Takes the own statement away, so that the data set writes its changes itself again.
    query.SetSQLUpdate(std::nullopt);
    query.Edit();
    query.FieldByName(u"Obs"_s).SetAsString(u""_s);
    query.Post();
    EXPECT_EQ(Text("SELECT Cod, Obs FROM Stoc WHERE ID=2"), "Y ");
}

TEST_P(SqlDataSet, LocalEditsStayInMemory) {
    query.SetSQLText(u"SELECT ID, Cod, Buc, '----------' AS Ultima FROM Stoc ORDER BY ID"_s);
    query.Open();
    query.Edit();
    // Ultima is a constant in the SELECT and no column of the table, so it is read-only until the
    // caller opens it for local use.
    EXPECT_THROW(query.FieldByName(u"Ultima"_s).SetAsString(u"x"_s), EDatabaseError);
    query.FieldByName(u"Ultima"_s).SetReadOnly(false);
    // From here a Post changes only the row in memory. Neither the note nor the 99 reaches the
    // database.
    query.SetLocalUpdates(true);
    query.Edit();
    query.FieldByName(u"Ultima"_s).SetAsString(u"Post 1"_s);
    query.FieldByName(u"Buc"_s).SetAsInteger(99);
    query.Post();
    query.SetLocalUpdates(false);
    query.Edit();
    query.FieldByName(u"Cod"_s).SetAsString(u"Z"_s);
    query.Post();
    EXPECT_EQ(query.FieldByName(u"Ultima"_s).AsString(), "Post 1");
    // The later Post sends Cod alone. The 99 from the local edit is not taken along as a pending
    // change, so Buc is still 1.
    EXPECT_EQ(Text("SELECT Cod, Buc FROM Stoc WHERE ID=1"), "Z 1");
    query.Close();
    query.Open(); // field settings stay
    EXPECT_FALSE(query.FieldByName(u"Ultima"_s).ReadOnly());

    // A join has no table to write to until it is given one.
    query.SetSQLText(u"SELECT a.ID, a.Cod, b.Cod AS Cod2 FROM Stoc a JOIN Stoc b ON b.ID=a.ID ORDER BY a.ID"_s);
    query.Open();
    query.Edit();
    // Fields of the join cannot be written and its rows cannot be deleted, and the refusal leaves
    // all three rows in place.
    EXPECT_THROW(query.FieldByName(u"Cod"_s).SetAsString(u"x"_s), EDatabaseError);
    EXPECT_THROW(query.Delete(), EDatabaseError);
    EXPECT_EQ(query.RecordCount(), 3);
}

TEST_P(SqlDataSet, CachedUpdates) {
    con.Execute(u"CREATE TABLE Campuri (Nume VARCHAR(20) PRIMARY KEY, Tip INTEGER)"_s);
    con.Execute(u"INSERT INTO Campuri VALUES ('a', 1), ('b', 2), ('c', 3)"_s);
    TSqlTable table(&con);
    table.SetTableName(u"Campuri"_s);
    // Posts and deletes are now collected in memory until ApplyUpdates writes them or
    // CancelUpdates drops them.
    table.SetCachedUpdates(true);
    table.SetIndexFieldNames(u"Nume"_s);
    table.Open();
    // Removes a and b, as after the first Delete the next row becomes the current one, then adds
    // three rows with Tip left Null.
    const auto edit = [&](const char* last) {
        table.First();
        table.Delete();
        table.Delete();
        for (const char* name : {"x", "y", last}) {
            table.Append();
            table.FieldByName(u"Nume"_s).SetAsString(name);
            table.Post();
            EXPECT_EQ(table.UpdateStatus(), usInserted);
        }
    };
    edit("z");
    // Brings the deleted rows back and drops the new ones, which gives the three rows read at the
    // start.
    table.CancelUpdates();
    EXPECT_FALSE(table.UpdatesPending());
    EXPECT_EQ(table.RecordCount(), 3);

    // c was not deleted, so a second c breaks the primary key. The deletes and the inserts before
    // it must be rolled back as well, and all changes stay pending for another attempt.
    edit("c"); // the third new row cannot be written
    EXPECT_THROW(table.ApplyUpdates(), ESqlError);
    EXPECT_TRUE(table.UpdatesPending());
    EXPECT_EQ(Text("SELECT Nume FROM Campuri ORDER BY Nume"), "a b c");
    // Two rows are named c by now, the old one with Tip 3 and the new one with Null. Searching for
    // Null picks the new one, which is then renamed so that the updates can be applied.
    table.Locate(u"Nume;Tip"_s, {u"c"_s, QVariant()});
    table.Edit();
    table.FieldByName(u"Nume"_s).SetAsString(u"z"_s);
    table.Post();
    table.ApplyUpdates();
    EXPECT_FALSE(table.UpdatesPending());
    EXPECT_EQ(Text("SELECT Nume FROM Campuri ORDER BY Nume"), "c x y z");
}

TEST_P(SqlDataSet, TextIsSeenWhenItIsUsed) {
    // Neither a query without a connection nor one without a text can be opened.
    EXPECT_THROW(TSqlQuery().Open(), EDatabaseError);
    EXPECT_THROW(TSqlQuery(&con).Open(), EDatabaseError);
    query.SQL().Clear();
    query.SQL().Add(u"SELECT ID FROM Stoc WHERE Cod=:1"_s);
    // The lines were changed through SQL() with no further call. Asking for the parameter has to
    // take in the new text first, or it would not exist.
    query.Params().ParamByName(u"1"_s).SetValue(u"B"_s);
    query.SetIndexFieldNames(u"ID"_s);
    query.Open();
    EXPECT_EQ(query.FieldByName(u"ID"_s).AsInteger(), 2);
    query.SQL().Add(u"UNION ALL"_s);
    // The parameter 1 keeps its B. The first part gives 2, the second 12 and 13, so three rows.
    query.SQL().Add(u"SELECT ID+10 FROM Stoc WHERE Cod=:1 OR Cod=:2"_s);
    query.Params().ParamByName(u"2"_s).SetValue(u"C"_s);
    query.Open(); // without a Close in between
    EXPECT_EQ(query.RecordCount(), 3);
    query.SQL().Clear();
    query.SQL().Add(u"SELECT broken"_s);
    EXPECT_THROW(query.Open(), ESqlError);
    // The failed Open also ends the result that was open before, so no old rows stand under a new
    // text.
    EXPECT_FALSE(query.Active());
    query.SetSQLText(u"DELETE FROM Stoc WHERE ID>:1"_s);
    query.Params()[0].SetValue(1);
    // Only the row with ID 1 is spared, so two are deleted. The number is both returned and kept
    // in RowsAffected.
    EXPECT_EQ(query.Execute(), 2);
    EXPECT_EQ(query.RowsAffected(), 2);
}

TEST_P(SqlDataSet, RefreshKeepsTheView) {
    query.SetSQLText(u"SELECT Cod, Buc, ID FROM Stoc"_s);
    // The filter works on the rows read: A has Buc 1 and is hidden, so Last stands on C.
    query.SetFilter(u"Buc>1"_s);
    query.SetFiltered(true);
    query.SetIndexFieldNames(u"Cod"_s);
    query.Open();
    query.Last();
    con.Execute(u"INSERT INTO Stoc (Cod, Buc) VALUES ('AA', 9), ('D', 9)"_s);
    query.Refresh();
    EXPECT_EQ(query.FieldByName(u"Cod"_s).AsString(), "C");
    // With the new rows the order by Cod is AA, B, C, D, so C has moved from place 2 to place 3
    // while the cursor stayed on it.
    EXPECT_EQ(query.RecNo(), 3);
    con.Execute(u"DELETE FROM Stoc WHERE Cod='C'"_s);
    // Place 3 is taken by D once C is gone.
    query.Refresh(); // the nearest row
    EXPECT_EQ(query.FieldByName(u"Cod"_s).AsString(), "D");
    EXPECT_EQ(query.RecordCount(), 3);
}

TEST_P(SqlDataSet, ArrayStatementsAreAllOrNone) {
    con.Execute(u"CREATE TABLE t (a INTEGER PRIMARY KEY, b VARCHAR(20))"_s);
    TSqlCommand command(&con);
    command.SetSQLText(u"INSERT INTO t (a, b) VALUES (:a, :b)"_s);
    // One command carries 5000 sets of values. The last one repeats key 0, so the failure comes as
    // late as it can, and all the rows before it have to be taken back.
    command.Params().SetValueCount(5000);
    for (int i = 0; i < 5000; ++i) {
        command.Params()[0].SetValueAt(i, i < 4999 ? i : 0);
        command.Params()[1].SetValueAt(i, i % 2 ? QVariant(QString::number(i)) : QVariant());
    }
    EXPECT_THROW(command.Execute(), ESqlError);
    EXPECT_EQ(Text("SELECT COUNT(*) FROM t"), "0");
    // The caller's own row must survive the failed command, since only the command's part is
    // undone.
    con.AllOrNothing([&] {
        con.Execute(u"INSERT INTO t VALUES (7000, NULL)"_s);
        EXPECT_THROW(command.Execute(), ESqlError);
    }); // its owner decides
    EXPECT_EQ(Text("SELECT COUNT(*) FROM t"), "1");
    command.Params()[0].SetValueAt(4999, 4999);
    EXPECT_EQ(command.Execute(), 5000);
    // Only odd numbers were given a text, which makes 2500 of the 5000, and COUNT(b) passes over
    // Null. 7000 is the row added by the caller.
    EXPECT_EQ(Text("SELECT COUNT(b), MAX(a) FROM t"), "2500 7000");

    // The parameters now appear in the other order, b before a, so values have to follow their
    // names and not their places.
    command.SetSQLText(u"UPDATE t SET b=:b WHERE a=:a"_s); // parameters keep their values
    // The rows already hold these values. The result has to count rows found, not rows changed,
    // which is what MySQL counts by default.
    EXPECT_EQ(command.Execute(), 5000);
    // With no sets of values the command does nothing and gives 0.
    command.Params().SetValueCount(0);
    EXPECT_EQ(command.Execute(), 0);
}

TEST_P(SqlDataSet, EveryValueComesBack) {
    const bool pg = GetParam() == u"PostgreSQL"_s;
    con.Execute(
        QString(u"CREATE TABLE v (n INTEGER, s SMALLINT, i INTEGER, l BIGINT, f %1, d NUMERIC(20,3), t VARCHAR(50), "
                "c CHAR(5), m TEXT, z DATE, h TIME, dt %2, b %3, x %4)"_s)
            .arg(pg ? "DOUBLE PRECISION" : "DOUBLE", pg ? "TIMESTAMP WITH TIME ZONE" : "DATETIME",
                 pg ? "BYTEA" : "BLOB", pg ? "BOOLEAN" : "TINYINT(1)"));
    // All 256 byte values, zero among them, to show up any treatment as text along the way.
    QByteArray bytes;
    for (int i = 0; i < 256; ++i) bytes.append(char(i));
    const TDateTime moment = TDateTime::FromDateAndTime(2024, 2, 29, 23, 59, 59);
    // A row of large or awkward values, a row of zeros and empty ones, and a row of Nulls.
    // 9007199254740993 is 2 to the power of 53 plus 1, which a double cannot hold, so it must not
    // pass through one.
    const QVariantList rows[] = {
        {1, -32768, 2147483647, qint64(9007199254740993), 1.0 / 3, 12345678901.125, u"\uFEFF\uFEFFș"_s, u"ab"_s,
         QString(60000, u'x'), moment.Date(), TDateTime::FromDouble(0.25), moment, bytes, 1},
        {2, 0, 0, 0, 0.0, 0, u""_s, u""_s, u""_s, TDateTime::FromDate(1899, 12, 30), TDateTime(),
         TDateTime::FromDate(1970, 1, 1), QByteArray(""), 0},
        {3, {}, {}, {}, {}, {}, {}, {}, {}, {}, {}, {}, {}, {}},
    };
    TSqlTable table(&con);
    table.SetTableName(u"v"_s);
    table.SetKeyFields(u"n"_s);
    table.Open();
    for (const QVariantList& row : rows) {
        table.Append();
        for (int i = 0; i < row.size(); ++i) table.Fields(i).SetValue(row[i]);
        table.Post();
    }
    const auto values = [&] {
        QVariantList all;
        for (table.First(); !table.Eof(); table.Next()) {
            for (int i = 0; i < table.FieldCount(); ++i) all.push_back(table.Fields(i).Value());
        }
        return all;
    };
    // What the table holds after posting. It is compared with what a new reading brings, so a
    // value changed on its way to the database or back shows up.
    const QVariantList written = values();
    table.Close();
    table.Open();
    const QVariantList read = values();
    ASSERT_EQ(read.size(), written.size());
    for (int i = 0; i < read.size(); ++i) EXPECT_EQ(read[i], written[i]) << i << qPrintable(read[i].toString());
    // Also compared with the constants, because both lists could agree on a value that was already
    // spoiled when the field was set.
    EXPECT_EQ(read[3], QVariant(qint64(9007199254740993)));
    EXPECT_EQ(read[12], QVariant(bytes));
}

// Rows written now and in the past, in both halves of the hour that clocks show twice; then edited, found by their moment.
TEST(SqlDataSetPostgreSQL, MomentsOfTheHourThatComesTwice) {
    TSqlConnection con;
    NewTestDatabase(u"PostgreSQL"_s).Assign(con);
    for (const int minutes : {30, -30}) {
        // Made before Connect, so that the session is opened under this zone. The round ends with
        // a Disconnect, and the next one connects anew under the other.
        const TSummerTimeEnds zone(minutes);
        con.Connect();
        con.Execute(u"CREATE TABLE t (d TIMESTAMP WITH TIME ZONE, a INTEGER)"_s);
        // One moment comes from the client's clock, the other two from the server, one hour to
        // either side of now.
        con.Execute(u"INSERT INTO t VALUES (:D, 1), (NOW() - INTERVAL '1 hour', 2), (NOW() + INTERVAL '1 hour', 3)"_s,
                    {u"D"_s, TDateTime::Now()});
        TSqlQuery query(&con);
        // Taken for the wrong one of the two equal hours, the moment would be 3600 seconds off, so
        // a limit of 60 is enough to tell.
        query.Open(u"SELECT ABS(EXTRACT(EPOCH FROM d-NOW()))<60 FROM t WHERE a=1"_s);
        EXPECT_TRUE(query.Fields(0).AsBoolean()) << minutes;
        query.Open(u"SELECT * FROM t"_s);
        for (; !query.Eof(); query.Next()) {
            // The table has no key, so the row is found again by its old moment. Read or written
            // in the wrong half of the hour, it would not be met and Post would fail.
            query.Edit();
            query.FieldByName(u"a"_s).SetAsInteger(query.FieldByName(u"a"_s).AsInteger() + 10);
            EXPECT_NO_THROW(query.Post()) << minutes;
        }
        query.Open(u"SELECT SUM(a) FROM t"_s);
        // 1 + 2 + 3 and ten more for each of the three rows makes 36.
        EXPECT_EQ(query.Fields(0).AsInteger(), 36) << minutes;
        con.Execute(u"DROP TABLE t"_s);
        con.Disconnect();
    }
}

// The server writes a FLOAT with six digits when it gives rows as texts.
TEST(SqlDataSetMySQL, AFloatReadsAsItWasWritten) {
    TSqlConnection con;
    NewTestDatabase(u"MySQL"_s).Assign(con);
    con.Connect();
    con.Execute(
        u"CREATE TABLE v (Pret FLOAT, s SMALLINT, i INTEGER UNSIGNED, l BIGINT, f DOUBLE, d DECIMAL(20,3), "
        "t VARCHAR(50), m LONGTEXT, z DATE, h TIME, dt DATETIME, dt3 DATETIME(3), b BLOB, x TINYINT(1), y BIT(1))"_s);
    con.Execute(
        u"INSERT INTO v VALUES (12345.67, -3, 4000000000, 9007199254740993, 0.1, 12345678901.125, '\uFEFFș', "
        "REPEAT('ab', 30000), '2024-02-29', '23:59:58', '2024-02-29 23:59:58', '2024-02-29 23:59:58.078', "
        "REPEAT(X'00FF27', 2000), 1, 1), (123456.78, 0, 0, 0, 0, 0, '', '', '0000-00-00', '00:00:00', '1899-12-30', "
        "'1970-01-01', '', 0, 0), (-0.1, NULL, NULL, NULL, 1e300, NULL, NULL, REPEAT('c', 300), NULL, NULL, "
        "NULL, NULL, NULL, 2, NULL), (NULL, 1, 1, 1, 1, 1, 'x', 'x', NULL, NULL, NULL, NULL, NULL, 1, 1)"_s);
    TSqlQuery all(&con), others(&con);
    // The condition is always true, so all four rows come. The parameter is there to have the
    // statement read with one as well.
    all.SetSQLText(u"SELECT * FROM v WHERE l>:1 OR 1=1"_s);
    // The same columns without the FLOAT, in a different order of the table only by its absence.
    // They serve as the measure for what must not change when a FLOAT stands beside them.
    others.SetSQLText(u"SELECT s, i, l, f, d, t, m, z, h, dt, dt3, b, x, y FROM v"_s);
    for (int time = 0; time < 2; ++time) { // the first reading finds out that there is a FLOAT
        all.Open();
        others.Open();
        ASSERT_EQ(all.RecordCount(), 4);
        // With six digits the first price would arrive as 12345.7 and the second as 123457.
        for (const QVariant& price : {QVariant(12345.67), QVariant(123456.78), QVariant(-0.1), QVariant()}) {
            EXPECT_EQ(all.Fields(0).Value(), price);
            for (int i = 0; i < others.FieldCount(); ++i) {
                // The fields of all are shifted by one, because Pret comes first there. Value,
                // type and size must agree whichever way the rows were fetched.
                EXPECT_EQ(all.Fields(i + 1).Value(), others.Fields(i).Value()) << i << all.RecNo();
                EXPECT_EQ(all.Fields(i + 1).DataType(), others.Fields(i).DataType()) << i;
                EXPECT_EQ(all.Fields(i + 1).Size(), others.Fields(i).Size()) << i;
            }
            all.Next();
            others.Next();
        }
        all.Close();
        others.Close();
    }
    // Lists that do not begin with the word SELECT must give the exact price too.
    for (const char* sql : {"(SELECT Pret FROM v) UNION (SELECT Pret FROM v WHERE s=5)",
                            "WITH w AS (SELECT Pret FROM v) SELECT * FROM w"}) {
        all.Open(QString(sql));
        EXPECT_EQ(all.Fields(0).AsFloat(), 12345.67) << sql;
    }
    // What is known of a list holds for other conditions too: it is not read twice each time.
    const auto selects = [&] {
        // The session's own count of SELECT statements. SHOW does not add to it, so measuring does
        // not disturb the result.
        others.Open(u"SHOW SESSION STATUS LIKE 'Com_select'"_s);
        return others.Fields(1).AsInteger();
    };
    all.Open(u"SELECT Pret, l FROM v WHERE s IN (-3)"_s);
    const int before = selects();
    all.Open(u"SELECT Pret, l FROM v WHERE s IN (-3, 1)"_s);
    // The list of values has another length than before, yet only one more SELECT may be counted:
    // what the first reading found out about Pret is used again.
    EXPECT_EQ(selects(), before + 1);
    // The binary way fails and goes on as the other does.
    all.SetSQLText(u"SELECT Pret, s FROM v"_s);
    con.AllOrNothing([&] {
        all.Open();
        con.Execute(u"ALTER TABLE v DROP s"_s);
        // The column named in the query is gone, so the repeated reading fails. Once it is back,
        // the Refresh below has to succeed inside a transaction and leave that transaction open.
        EXPECT_THROW(all.Refresh(), ESqlError);
        con.Execute(u"ALTER TABLE v ADD s INTEGER"_s);
    });
    con.AllOrNothing([&] {
        all.Refresh();
        EXPECT_TRUE(con.InTransaction());
    });
    EXPECT_EQ(all.RecordCount(), 4);
}

// SQLite keeps any value in any column; other programs have done so.
TEST(SqlDataSetSQLite, ValuesOfOtherTypesThanDeclared) {
    TSqlConnection con;
    NewTestDatabase(u"SQLite"_s).Assign(con);
    con.Connect();
    con.Execute(u"CREATE TABLE t (n INTEGER, r INTEGER, s INTEGER, d DATETIME, x NUMERIC(10,2))"_s);
    con.Execute(
        u"INSERT INTO t VALUES (1, 2, 'abc', '2024-02-29', 5), (1099511627776, 2.5, '', '2024-02-29 10:11:12', 5.25)"_s);
    TSqlQuery query(&con);
    query.SetSQLText(u"SELECT n, r, s, d, x, x*2 AS y FROM t"_s);
    query.Open();
    // The text abc stands in a column declared INTEGER, which SQLite allows. As it is no number,
    // the field shows Null and raises no error.
    EXPECT_TRUE(query.FieldByName(u"s"_s).IsNull());
    // A date without a time is read as midnight.
    EXPECT_EQ(query.FieldByName(u"d"_s).AsString(), "2024-02-29 00:00:00");
    query.Next();
    // 2 to the power of 40, too large for 32 bits. The first row holds only a 1 there, so the type
    // cannot be settled by the first value.
    EXPECT_EQ(query.FieldByName(u"n"_s).AsLargeInt(), 1099511627776);
    EXPECT_EQ(query.FieldByName(u"r"_s).AsFloat(), 2.5);
    EXPECT_EQ(query.FieldByName(u"y"_s).AsFloat(), 10.5); // the first one was a whole number
    EXPECT_EQ(query.RecordCount(), 2);
}

TEST_P(SqlDataSet, Procedures) {
    TSqlProcedure procedure(&con);
    procedure.SetStoredProcName(u"usp_Validare"_s);
    // The procedure does not exist yet. For SQLite the test ends here, as it has no stored
    // procedures.
    EXPECT_THROW(procedure.Prepare(), EDatabaseError);
    if (GetParam() == u"SQLite"_s) return;
    con.Execute(GetParam() == u"MySQL"_s
                    ? "CREATE PROCEDURE usp_Validare (IN Cod VARCHAR(20), INOUT Nr INTEGER, OUT Mesaj VARCHAR(200)) "
                      "BEGIN SET Mesaj = CONCAT('Cod ', Cod); SET Nr = Nr + 1; END"
                    : "CREATE PROCEDURE usp_Validare (Cod VARCHAR(20), INOUT Nr INTEGER, OUT Mesaj VARCHAR(200)) "
                      "LANGUAGE plpgsql AS $$ BEGIN Mesaj := 'Cod ' || Cod; Nr := Nr + 1; END $$");
    // Reads the list of parameters from the server, so that they can be filled by name below
    // without having been declared.
    procedure.Prepare();
    EXPECT_EQ(procedure.Params().Count(), 3);
    procedure.Params().ParamByName(u"Cod"_s).SetAsWideString(u"x'y"_s);
    procedure.Params().ParamByName(u"Nr"_s).SetAsInteger(41);
    procedure.ExecProc();
    // The results come back into the same parameters. The quote in x'y passes through unharmed,
    // and Nr, which goes both ways, has risen from 41 to 42.
    EXPECT_EQ(procedure.Params().ParamByName(u"Mesaj"_s).AsString(), "Cod x'y");
    EXPECT_EQ(procedure.Params().ParamByName(u"Nr"_s).Value().toInt(), 42);
}

TEST(SqlServerTexts, ProcedureIsOneBatch) {
    // OUTPUT needs a variable to write to, and such variables last only for one batch, so
    // declaring, calling and reading them back form a single text. NOCOUNT keeps row counts from
    // coming before the final SELECT, which returns only the output parameter.
    EXPECT_EQ(
        ProcedureCallSql(svSQLServer, u"usp_ValidareCodIntern"_s,
                         {{u"CodIntern"_s, true, false, u"nvarchar(70)"_s}, {u"Invalid"_s, true, true, u"int"_s}}),
        QStringList("SET NOCOUNT ON; DECLARE @nv_CodIntern nvarchar(70)=:CodIntern, @nv_Invalid int=:Invalid; "
                    "EXEC usp_ValidareCodIntern @CodIntern=@nv_CodIntern, @Invalid=@nv_Invalid OUTPUT; "
                    "SELECT @nv_Invalid AS [Invalid]"));
}

} // namespace
