// Login and rights, on a table in memory and on a database.
#include "design/definitions/engine/Utilizatori.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/data/TexteSQL.h"
#include "KSComponents/text/TexteCifrate.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "tests/support/TestServers.h"

#include <QFile>
#include <gtest/gtest.h>
#include <thread>

// Checks logins and rights against a table in memory and against test databases. Passwords are
// stored in two forms, ciphered with an installation phrase or hashed by ParolaInFormaStocata, and
// a new one may be pending beside the old. The fixture registers this phrase for passwords and
// rights, and Cifrata uses the same one, so that the code under test can read what the tests
// store. A successful login may write to the table, so the order of the checks matters.
static const QString Fraza = "fraza de proba";

static QByteArray Cifrata(const QString& parola) { return XORTextUTF16Cheie(parola, Fraza); }

class Utilizatori : public testing::Test {
protected:
    void SetUp() override {
        SetFrazaInstalare("ParolaUtilizatori", Fraza);
        SetFrazaInstalare("DrepturiUtilizatori", Fraza);
        tabel.FieldDefs().Add("UserName", ftWideString, 70);
        tabel.FieldDefs().Add("Password", ftBlob);
        tabel.FieldDefs().Add("NewPassword", ftBlob);
        tabel.FieldDefs().Add("Dezactivat", ftString, 1);
        for (const char* r : {"R0", "R3", "R5", "R44", "R45"}) tabel.FieldDefs().Add(r, ftString, 1);
        tabel.CreateDataSet();
    }
    // Empty passwords leave their fields Null; that is how a user without a password, or without a
    // pending one, is made.
    void Adauga(const QString& user, const QByteArray& parola, const QByteArray& noua, const QString& dezactivat = {}) {
        tabel.Append();
        tabel.FieldByName("UserName").SetAsString(user);
        if (!parola.isEmpty()) tabel.FieldByName("Password").SetAsBytes(parola);
        if (!noua.isEmpty()) tabel.FieldByName("NewPassword").SetAsBytes(noua);
        tabel.FieldByName("Dezactivat").SetAsString(dezactivat);
        tabel.Post();
    }
    TKSClientDataSet tabel;
};

TEST_F(Utilizatori, ManyLoginsAtOnceTakeTheMemoryOfAFew) {
    // Reads the peak of resident memory, given in kB, as the first word after the name: "VmHWM:
    // 204800 kB" gives 200. Without the file the result is 0, which the check of inainte below
    // turns into a failure.
    const auto celMult = [] { // MB that this process has held at once
        QFile stare("/proc/self/status");
        if (!stare.open(QIODevice::ReadOnly)) return 0;
        const QByteArray text = stare.readAll(), nume = "VmHWM:";
        return text.mid(text.indexOf(nume) + nume.size()).trimmed().split(' ').first().toInt() / 1024;
    };
    const QByteArray stocata = ParolaInFormaStocata("Șoricel1");
    // Taken after one password has been hashed, so the memory of a single hash is already in the
    // starting value.
    const int inainte = celMult();
    {
        // The threads are joined when this vector goes out of scope, so the peak is read after the
        // last login has ended.
        std::vector<std::jthread> logari;
        for (int i = 0; i < 20; ++i)
            logari.emplace_back([&] {
                // A login moves the table to its user and may edit it, so each thread has its own;
                // the stored password is shared and just read.
                TKSClientDataSet alMeu;
                for (const char* camp : {"Password", "NewPassword"}) alMeu.FieldDefs().Add(camp, ftBlob);
                for (const char* camp : {"UserName", "Dezactivat"}) alMeu.FieldDefs().Add(camp, ftString, 5);
                alMeu.CreateDataSet();
                alMeu.Append();
                alMeu.FieldByName("UserName").SetAsString("dan");
                alMeu.FieldByName("Password").SetAsBytes(stocata);
                alMeu.Post();
                EXPECT_EQ(VerificaUtilizatorSiParola(alMeu, "dan", "Șoricel2"), mlUserParolaGresita);
            });
    }
    EXPECT_GT(inainte, 0);
    // The peak does not fall when memory is freed, so logins that hash at the same moment add up
    // here. Twenty of them must stay below 400 MB together, that is below 20 MB each on average.
    EXPECT_LT(celMult() - inainte, 400);
}

TEST_F(Utilizatori, Login) {
    Adauga("ana", Cifrata("Șoricel1"), {});
    Adauga("dan", ParolaInFormaStocata("Șoricel1"), {});
    Adauga("eva", Cifrata("veche"), Cifrata("noua"));
    Adauga("ion", Cifrata("veche"), Cifrata("noua"), "X");
    Adauga("liber", {}, {});
    // Three characters of UTF-16 take six bytes; with five the last one is cut in half. Neither
    // the whole password nor its two complete characters may open the account.
    Adauga("stricat", Cifrata("abc").first(5), {});
    // The cases run in this order on one table. Eva may still use the old password while the new
    // one is pending; her login with the new one stores it, and the old one is refused from then
    // on. Ion is told that he is deactivated only after a right password.
    struct {
        const char *User, *Parola;
        TMesajLogin Mesaj;
    } cazuri[] = {
        {"ana", "Șoricel1", mlOK},
        {"ana", "Șoricel2", mlUserParolaGresita},
        {"ana", "Șoricel", mlUserParolaGresita},
        {"ana", "", mlUserParolaGresita}, // no new password is pending
        {"Ana", "Șoricel1", mlUserParolaGresita},
        {"nimeni", "", mlUserParolaGresita},
        {"dan", "Șoricel1", mlOK},
        {"dan", "Șoricel2", mlUserParolaGresita},
        {"ion", "gresita", mlUserParolaGresita},
        {"ion", "noua", mlUserDezactivat},
        {"liber", "", mlOK},
        {"liber", "x", mlUserParolaGresita},
        {"stricat", "abc", mlUserParolaGresita},
        {"stricat", "ab", mlUserParolaGresita},
        {"eva", "veche", mlOK},
        {"eva", "noua", mlOK},
        {"eva", "veche", mlUserParolaGresita}, // the new one took its place
    };
    for (const auto& c : cazuri)
        EXPECT_EQ(VerificaUtilizatorSiParola(tabel, c.User, c.Parola), c.Mesaj) << c.User << " " << c.Parola;
    // The table stays on the user who was looked up last, even when the login was refused.
    EXPECT_EQ(tabel.FieldByName("UserName").AsString(), "eva");
    // Ion gave his pending password correctly, but a refused login must not make it the current
    // one.
    ASSERT_TRUE(tabel.Locate("UserName", "ion"));
    EXPECT_EQ(tabel.FieldByName("Password").AsBytes(), Cifrata("veche"));

    const QByteArray stocata = ParolaInFormaStocata("a");
    EXPECT_TRUE(stocata.startsWith("$argon2"));
    // Equal passwords get different stored forms, so two of them cannot be compared to see whether
    // the passwords agree.
    EXPECT_NE(stocata, ParolaInFormaStocata("a"));
}

// What each login finds on the server, after the users' own changes and an administrator's.
TEST_F(Utilizatori, ANewPasswordIsTakenOnceAndYieldsToTheAdministrators) {
    for (const QString& server : TestServerKinds()) {
        SCOPED_TRACE(qPrintable(server));
        TSqlConnection con;
        NewTestDatabase(server).Assign(con);
        con.Connect();
        // Both password columns take the server's own type for bytes; one argument fills both
        // places of %1.
        con.Execute(
            u"CREATE TABLE UsersList (UserName VARCHAR(70), Password %1, NewPassword %1, Dezactivat CHAR(1))"_s.arg(
                TipCampSQL(server, ftBlob, false, 1000)));
        for (const auto& [user, parola] :
             {std::pair{"eva", "veche"}, {"ana", "veche"}, {"ion", "noua"}}) // ion: taken earlier
            con.Execute("INSERT INTO UsersList VALUES (:u, :p, :n, '')",
                        {"u", user, "p", Cifrata(parola), "n", Cifrata("noua")});
        TSqlQuery utilizatori(&con);
        utilizatori.Open("SELECT * FROM UsersList");
        TSqlQuery alteia(&con); // of a program that has read the users before
        alteia.Open("SELECT * FROM UsersList");
        EXPECT_EQ(VerificaUtilizatorSiParola(utilizatori, "ana", "veche"), mlOK);
        for (const char* user : {"eva", "ion"}) {
            EXPECT_EQ(VerificaUtilizatorSiParola(utilizatori, user, "noua"), mlOK);
            EXPECT_EQ(utilizatori.FieldByName("UserName").AsString(), user);
            EXPECT_EQ(VerificaUtilizatorSiParola(utilizatori, user, "veche"), mlUserParolaGresita);
            // This query still holds the rows read before the other one took the new password, and
            // must accept it all the same.
            EXPECT_EQ(VerificaUtilizatorSiParola(alteia, user, "noua"), mlOK);
            // The administrator's change touches Password alone. Whatever stands in NewPassword
            // must not bring back a password that has been taken already.
            con.Execute("UPDATE UsersList SET Password=:p WHERE UserName=:u", {"u", user, "p", Cifrata("alta")});
            // The query keeps the rows it has read, so the administrator's change is not seen
            // before this.
            utilizatori.Refresh();
            EXPECT_EQ(VerificaUtilizatorSiParola(utilizatori, user, "noua"), mlUserParolaGresita);
            EXPECT_EQ(VerificaUtilizatorSiParola(utilizatori, user, "alta"), mlOK);
        }
        // Her login with the old password at the start did not use up the pending one.
        EXPECT_EQ(VerificaUtilizatorSiParola(utilizatori, "ana", "noua"), mlOK);
    }
}

TEST_F(Utilizatori, Drepturi) {
    Adauga("ana", {}, {});
    EXPECT_TRUE(DrepturiDinColoaneR(tabel).empty());
    tabel.Edit();
    for (const char* r : {"R3", "R44", "R45"}) tabel.FieldByName(r).SetAsString("X");
    tabel.FieldByName("R5").SetAsString(" ");
    tabel.Post();
    const std::vector<int> drepturi = DrepturiDinColoaneR(tabel);
    // A blank in R5 grants nothing, and the mark in R45 is not returned either: the numbers end at
    // 44 here.
    EXPECT_EQ(drepturi, (std::vector<int>{3, 44}));

    EXPECT_TRUE(UtilizatorulAreDreptul("ana", 44, drepturi));
    // User "0" has the right when the list is empty, but is judged by the list as soon as it holds
    // something. AreDreptul makes no such exception.
    EXPECT_FALSE(UtilizatorulAreDreptul("0", 5, drepturi));
    EXPECT_TRUE(UtilizatorulAreDreptul("0", 5, {}));
    EXPECT_FALSE(UtilizatorulAreDreptul("ana", 5, {}));
    EXPECT_FALSE(AreDreptul("0", 5, {}));

    // After the letters OK comes one digit for each right, counted from 0: in OK01 right 0 is
    // refused and right 1 granted. Numbers outside the digits and texts that start otherwise grant
    // nothing; an empty text grants right 0 to user "0" alone.
    struct {
        const char *User, *Text;
        int Drept;
        bool Are;
    } cazuri[] = {{"ana", "OK01", 0, false},  {"ana", "OK01", 1, true},  {"ana", "OK01", 2, false},
                  {"ana", "OK01", -1, false}, {"ana", "NO11", 0, false}, {"ana", "", 0, false},
                  {"0", "", 0, true},         {"0", "OK01", 0, false}};
    for (const auto& c : cazuri)
        EXPECT_EQ(DreptAcordatDinBlob(c.User, c.Drept, Cifrata(c.Text)), c.Are) << c.Text << " " << c.Drept;
    // Seven bytes still hold the digit of right 0 whole, yet a text cut within a character grants
    // nothing.
    EXPECT_FALSE(DreptAcordatDinBlob("ana", 0, Cifrata("OK11").first(7)));
}
