// Who gets a session on the handhelds' port, how requests are read, and the settings that the servers start with.
#include "platform/settings/Registru.h"
#include "production/mobileserver/RestCodec.h"
#include "production/mobileserver/ServerModule.h"
#include "tests/production/ProbaProductie.h"
#include "tests/production/mobileserver/TerminalProba.h"
#include "tests/support/browser/TestTab.h"

#include <QScopedValueRollback>

using namespace GestMobSrv;
using namespace std::chrono_literals;

namespace {

const QByteArray KeppAlive = "TDataSnapTalvikMobile/KeppAlive/";

// googletest builds a new fixture object for each test, so Proba is ready before the test body
// starts a server and goes away only after that server is destroyed.
class Transport : public testing::Test {
protected:
    TProbaProductie Proba{u"PostgreSQL"_s};
};

TEST_F(Transport, OnlyTheRightCredentialsOpenASession) {
    // Port 0 makes the system pick a free port; the terminals learn it from server.Port().
    const TDataModuleDSServer server({.Port = 0});
    // A request without credentials gets 401 together with the Basic challenge, while wrong ones
    // get 403 without it. The wrong ones differ from the right ones in one place at a time: a
    // small first letter, a shortened name, a missing last part or a trailing space.
    const std::pair<QByteArray, int> cazuri[] = {{"", 401},
                                                 {"toynekufffej7A:Q4rax:51mKw3", 403},
                                                 {"Toynek:Q4rax:51mKw3", 403},
                                                 {"ToynekUfffej7A:Q4rax", 403},
                                                 {"ToynekUfffej7A:Q4rax:51mKw3 ", 403},
                                                 {":", 403}};
    for (const auto& [acreditare, stare] : cazuri) {
        TTerminalProba terminal(server.Port(), {});
        terminal.Acreditare = acreditare;
        EXPECT_EQ(terminal.Cere(KeppAlive), stare) << acreditare.toStdString();
        EXPECT_EQ(terminal.Ultimul.Head.contains("WWW-Authenticate: Basic"), stare == 401);
    }
    // A refused login must leave no session behind, or refusals would pile up in the count.
    EXPECT_EQ(server.SessionCount(), 0);

    TTerminalProba terminal(server.Port(), "A");
    EXPECT_EQ(terminal.Cere(KeppAlive), 200);
    EXPECT_EQ(terminal.Ultimul.Body, R"({"result":[]})");
    EXPECT_TRUE(terminal.Ultimul.Head.contains(",dssessionexpires=86400000"));
    // The session is still good here, so a call that names another class fails with 500 and not
    // with a refusal of the login.
    EXPECT_EQ(terminal.Cere("TAlta/KeppAlive"), 500);
    // One character less makes the session unknown, and that 403 tells the terminal in its body
    // that the session has expired.
    terminal.Sesiune.chop(1);
    EXPECT_EQ(terminal.Cere(KeppAlive), 403);
    EXPECT_TRUE(terminal.Ultimul.Body.startsWith(R"({"SessionExpired":)"));
}

TEST_F(Transport, ASessionEndsByANewLoginByClosingAndByItsTime) {
    const TDataModuleDSServer server({.Port = 0});
    // The second argument is the key by which a new login replaces an older one: nou shares "A"
    // with vechi and ends it. Two terminals without a key leave each other alone.
    TTerminalProba vechi(server.Port(), "A"), altul(server.Port(), "B"), nou(server.Port(), "A");
    TTerminalProba faraCheie(server.Port(), {}), totFaraCheie(server.Port(), {}), impostor(server.Port(), "B");
    // nou must come last, because its login is what ends the session that vechi has just opened.
    for (TTerminalProba* terminal : {&vechi, &altul, &faraCheie, &totFaraCheie, &nou}) terminal->Cere(KeppAlive);
    // impostor uses the key of altul with wrong credentials. If its refused login ended sessions
    // too, altul would get 403 below.
    impostor.Acreditare.chop(1);
    impostor.Cere(KeppAlive);
    EXPECT_EQ(vechi.Cere(KeppAlive), 403);
    for (TTerminalProba* terminal : {&altul, &faraCheie, &totFaraCheie, &nou})
        EXPECT_EQ(terminal->Cere(KeppAlive), 200);
    EXPECT_EQ(nou.Cere("CloseSession/"), 200);
    EXPECT_EQ(nou.Cere(KeppAlive), 403);

    const TDataModuleDSServer grabit({.Port = 0, .SessionTimeout = 1s});
    TTerminalProba uitat(grabit.Port(), "A");
    EXPECT_EQ(uitat.Cere(KeppAlive), 200);
    // The loop waits up to 30 seconds (300 times 100 ms) and sends nothing meanwhile, so the
    // session has to end by time alone.
    for (int i = 0; i < 300 && grabit.SessionCount() > 0; ++i) std::this_thread::sleep_for(100ms);
    EXPECT_EQ(uitat.Cere(KeppAlive), 403);
}

class Odihna : public testing::TestWithParam<QString> {
protected:
    TProbaProductie Proba{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(Servere, Odihna, testing::ValuesIn(ServereProductie()), TestServerName);

// Whoever leaves without logging off must not keep others from the database.
TEST_P(Odihna, ASilentSessionHoldsNoConnectionAndGoesOn) {
    // Connections are given up in the background, so the count is polled for up to 10 seconds (200
    // times 50 ms) before it is judged.
    const auto ajung = [&](int numar) {
        for (int i = 0; i < 200 && Proba.Conexiuni() != numar; ++i) std::this_thread::sleep_for(50ms);
        return Proba.Conexiuni() == numar;
    };
    // RestAfter is shared by all sessions. The rollback is declared before the server, so the
    // server is destroyed while the short value still holds, and the old one comes back
    // afterwards.
    const QScopedValueRollback<std::chrono::milliseconds> grabit(TSessions::RestAfter, 1s);
    TWebServerSettings web = SetariServerWeb();
    web.Http.Port = 0;
    const TUniServerModule server(web, {.Port = 0});
    // Counted after the server has started, so connections that it holds for itself are part of
    // the baseline.
    const int inainte = Proba.Conexiuni();
    TTerminalProba terminal(server.FDSServer.Port(), "A");
    EXPECT_EQ(terminal("LoginNVTalvik", u"ANAparola1"_s), u"true"_s);
    terminal("InregProdFinit_PrelucreazaCodBare", u"010100010001"_s);
    TTestTab pagina(server.Port());
    pagina.Send({}, u"btnOK"_s, {{u"user"_s, u"livrare"_s}, {u"password"_s, u"livrare1"_s}});
    EXPECT_EQ(pagina.PageName(), u"frmMainForm"_s);
    EXPECT_TRUE(ajung(inainte)) << Proba.Conexiuni();

    EXPECT_EQ(terminal("InregProdFinit_PrelucreazaCodBare", u"A1"_s), u"OK|0|@"_s); // the product still waits
    pagina.Send({}, u"btnModifica"_s);
    EXPECT_EQ(pagina.PageName(), u"frmEditDispLiv"_s);
    // Both the terminal and the page have worked again, and each took one connection back.
    EXPECT_EQ(Proba.Conexiuni(), inainte + 2);
}

TEST_F(Transport, TheSettingsHaveDefaultsAndLimits) {
    EXPECT_EQ(SetariServerWeb().Http.Port, 57000);
    EXPECT_EQ(SetariServerWeb().SessionTimeout, 10min);
    EXPECT_EQ(SetariDSServer().Port, 57001);
    TRegistru registru(rdMasina, CheieSetariNVTalvik);
    registru.WriteString(u"GestMobSrv_TransportPassword"_s, u"alta"_s);
    EXPECT_EQ(SetariDSServer().Parola, u"alta"_s);
    // 35791 minutes are 2,147,460,000 ms and fit in a signed 32-bit number; one minute more makes
    // 2,147,520,000, which is above 2,147,483,647.
    registru.WriteInteger(u"GestMobSrv_SessionTimeout"_s, 35792);
    EXPECT_THROW(SetariServerWeb(), Exception);
    registru.WriteInteger(u"GestMobSrv_SessionTimeout"_s, 35791);
    EXPECT_EQ(SetariServerWeb().SessionTimeout, 35791min);
    // The timeout is valid again by now, so the exception can come only from the port, as 70000 is
    // above 65535.
    registru.WriteInteger(u"PortGestMobSrv"_s, 70000);
    EXPECT_THROW(SetariServerWeb(), Exception);
}

TEST(RestCodec, ReadsMethodAndParameters) {
    // Citit is the method with its parameters joined by |, or empty where no method call results.
    // The path is split before it is decoded, so %2F stays inside "a/b", and a plus sign stays a
    // plus. POST, PUT and DELETE put update, accept and cancel before the name unless it stands in
    // quotes. Values from the body follow those from the path: a, then 15 and b.
    const struct {
        QByteArray Verb, Adresa, Corp;
        QString Citit;
    } cazuri[] = {
        {"GET", "C/M/a%2Fb/%C8%99+", "", u"M(a/b|ș+)"_s},
        {"GET", "C/M//x", "", u"M(|x)"_s},
        {"POST", "C/M/a", "", u"updateM(a)"_s},
        {"PUT", "C/M", "", u"acceptM()"_s},
        {"DELETE", "C/M", "", u"cancelM()"_s},
        {"POST", "C/%22M%22/", R"("a")", u"M(a)"_s},
        {"POST", "C/%22M%22/a", R"({"_parameters":[15,"b"]})", u"M(a|15|b)"_s},
        {"POST", "C/%22M%22", R"({"a":1})", {}},
        {"POST", "C/%22M%22", "{", {}},
        {"HEAD", "C/M", "", {}},
    };
    for (const auto& caz : cazuri) {
        const TRestCall apel = TRestCodec::Decode({caz.Verb, "/datasnap/rest/" + caz.Adresa, {}, {}, caz.Corp, {}});
        EXPECT_EQ(apel.Kind == TRestCall::Method ? u"%1(%2)"_s.arg(apel.MethodName, apel.Parameters.join(u'|'))
                                                 : QString(),
                  caz.Citit);
    }
}

} // namespace
