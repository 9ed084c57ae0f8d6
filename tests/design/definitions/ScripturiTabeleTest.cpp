// The shared tables created on real servers, and conditions on many orders.
#include "design/definitions/orders/ScripturiTabele.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "tests/support/TestServers.h"

#include <gtest/gtest.h>

// Runs the scripts that create the shared tables on a test database of each server kind and reads
// the columns back. A second test needs no server: it compares the conditions built from a table
// and from a list of orders.
class ScripturiTabele : public testing::TestWithParam<QString> {};
INSTANTIATE_TEST_SUITE_P(Servere, ScripturiTabele, testing::ValuesIn(TestServerKinds()), TestServerName);

TEST_P(ScripturiTabele, SeCreeaza) {
    TSqlConnection con;
    NewTestDatabase(GetParam()).Assign(con);
    con.Connect();
    // MySQL alone gets an engine clause in the closing line; the lines are joined and run as one
    // statement.
    const auto coloane = [&](const QStringList& script, const QString& tabel) {
        EXPECT_EQ(script.first(), "CREATE TABLE " + tabel + " ");
        EXPECT_EQ(script.last(), GetParam() == "MySQL" ? ") ENGINE=InnoDB" : ")");
        con.Execute(script.join("\r\n"));
        return con.GetColumns(tabel);
    };
    const std::vector<TSqlColumn> consum =
        coloane(ScriptCreareTabelConsumElemente(GetParam(), "InnoDB", "consum_2024"), "consum_2024");
    // A shorter table must stop the test here, since consum[75] would be read past its end.
    ASSERT_EQ(consum.size(), 76u);
    EXPECT_EQ(consum[9].Name.toLower(), "cod_mag");
    EXPECT_EQ(consum[75].Name.toLower(), "codculoareseparator");
    const std::vector<TSqlColumn> elemente =
        coloane(ScriptCreareTabelElemente(GetParam(), "InnoDB", "elemente_2024"), "elemente_2024");
    ASSERT_EQ(elemente.size(), 33u);
    EXPECT_EQ(elemente[32].Name.toLower(), "optiuniselferusa");
}

TEST(ScripturiTabele, ConditiiPeOferte) {
    TKSClientDataSet t;
    t.FieldDefs().Add("IDUnicOferta", ftWideString, 20);
    t.CreateDataSet();
    // A table without rows selects nothing, a list without entries sets no condition.
    EXPECT_EQ(FiltruIDUnicOfertaDinDataSet(t, 2), "(1=0)");
    EXPECT_EQ(FiltruIDUnicOfertaDinLista({}, 2), "");
    const QStringList oferte = {"AB", "B", "AB", "C'", "A"};
    for (const QString& oferta : oferte) {
        t.Append();
        t.Fields(0).SetAsString(oferta);
        t.Post();
    }
    // The second AB is dropped, the four left go in groups of two, and the quote is doubled.
    const QString asteptat = "(IDUnicOferta IN ('AB','B') OR IDUnicOferta IN ('C''','A'))";
    EXPECT_EQ(FiltruIDUnicOfertaDinDataSet(t, 2), asteptat);
    EXPECT_TRUE(t.Eof());
    EXPECT_EQ(FiltruIDUnicOfertaDinLista(oferte, 2), asteptat);
}
