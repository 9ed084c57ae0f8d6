// A workstation's start, settings, logins and log, on the sample plant.
#include "production/clientcore/ModulDateTalvikClient.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ConfigGestMob.h"
#include "production/clientcore/ParoleUtilizatori.h"
#include "tests/production/ProbaProductie.h"

#include <QDir>
#include <gtest/gtest.h>

namespace {
using S = std::string;

// Runs the client's data module on the sample plant, once with each server that ServereProductie()
// names. A test changes the plant's rows through Proba.Executa, makes a module with Proba.Post(n)
// or directly, calls it, and compares its fields or the rows read back as text. What has to
// outlive a module is checked by making a second one over the same settings. Changes to rows that
// a module reads when it is made come before it, or are followed by an explicit read.
class ModulDate : public testing::TestWithParam<QString> {
protected:
    // Rows come back as one text, with | between columns and a line break between rows, so a whole
    // log is compared at once.
    QString Log() { return Proba.Randuri(u"SELECT Actiune, Msg, UserName, CodBare, Post FROM {P}log_{Y}"_s); }
    TProbaProductie Proba{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(Servere, ModulDate, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(ModulDate, ReadsItsPost) {
    // The four lists are cleaned differently, which is what the odd spaces, commas and blank lines
    // here are for.
    Proba.Executa(u"UPDATE {P}Posturi SET NrDocFer=' 1 ,,2', TexteDefect=:t, DocFerBorder=:b, CoduriTabPr=:c, "
                  "TipCitiri2=7, BlocareRescanare=' ' WHERE Cod=3"_s,
                  {u"t"_s, u"zgariat\r\n\r\n rupt "_s, u"b"_s, u"5 10\r\n\r\n1 2 3 4"_s, u"c"_s, u"T60\r\n\r\n B60"_s});
    auto dm = Proba.Post(3);
    const TPost& p = dm->Post;
    EXPECT_EQ(p.SListDocFer, (TStringList{u"1"_s, u"2"_s}));
    // Blank lines and outer spaces are kept in these texts, while the lists before and after this
    // one are trimmed and lose their empty entries.
    EXPECT_EQ(p.SListTexteDefect, (TStringList{u"zgariat"_s, u""_s, u" rupt "_s}));
    EXPECT_EQ(p.SListCoduriTabPr, (TStringList{u"T60"_s, u"B60"_s}));
    // Each line is one border. "5 10" fills the first two numbers and leaves zeros in the others,
    // and the blank line stays as a border of zeros, so the third line keeps its place.
    EXPECT_EQ(p.DocFerBorder, (std::vector<TNVBorder>{{5, 10, 0, 0}, {}, {1, 2, 3, 4}}));
    EXPECT_EQ(p.TipCitiri, TTipCitiri::Ferestre);
    // The row holds 7, which comes out as Fara and not as an unnamed value of the enumeration.
    EXPECT_EQ(p.TipCitiri2, TTipCitiri::Fara);
    // A lone space does not count as set.
    EXPECT_FALSE(p.swBlocareReScanare);

    // Neither post 0 nor post 99 can be read, and nothing of post 3 may remain. p refers to the
    // module's own Post, so it shows the new values without being fetched again.
    for (int fara : {0, 99}) {
        dm->SetNrPost(fara);
        dm->CitesteSetariPost();
        EXPECT_TRUE(p.SListDocFer.IsEmpty());
        EXPECT_EQ(p.TipCitiri, TTipCitiri::Fara);
    }
    EXPECT_EQ(dm->NumePost(5), "Ciclu");
    EXPECT_EQ(dm->NumePost(99), "");
    EXPECT_EQ(dm->NVTalvikVersion().ToInteger(), 17001089);
}

TEST_P(ModulDate, KeepsTheWorkstationsOwnValues) {
    auto dm = Proba.Post(3);
    // Trimming comes before cutting. The result has 20 characters; had the two leading spaces been
    // counted, "de" would have been lost.
    dm->SetLocatie(u"  Raftul 7 din hala de langa poarta "_s);
    EXPECT_EQ(dm->Locatie(), "Raftul 7 din hala de");
    dm->SaveSettings();
    // The second module has to find the post's number in the saved settings and also read the post
    // itself, which the two entries of SListDocFer show.
    const TDataModuleTalvikClient altul;
    EXPECT_EQ(altul.NrPost(), 3);
    EXPECT_EQ(altul.Post.SListDocFer.Count(), 2);
    EXPECT_EQ(altul.TextStatieLocatiePost(), "Statie=Statia 1, Locatie=Raftul 7 din hala de, Post=3");
    EXPECT_TRUE(QDir(altul.RootPath()).exists());
}

TEST_P(ModulDate, LoginsAreLoggedWithoutTheirPassword) {
    auto dm = Proba.Post(6); // ana's alone
    // A login code is the user's prefix followed by the password, here ANA and parola1.
    dm->LoginNVTalvik(u"ANAparola1"_s, true);
    EXPECT_EQ(dm->lblNumeUser(), "Utilizator: ana (Ana)");
    dm->DoiUtilizatoriSimultan = true;
    // The refused second user must leave the first logged in and the second place empty.
    EXPECT_THROW(dm->LoginNVTalvik(u"USER00003parola2"_s, true), EMesajUtilizator);
    EXPECT_EQ(dm->NVConn().UserNameTalvik + '+' + dm->NVConn().UserNameTalvikSecundar, "ana+");
    // An element's bar code is no login. It gives false without an exception and leaves no row in
    // the log.
    EXPECT_FALSE(dm->LoginNVTalvik(u"010100010001"_s, true));
    dm->LogOffNVTalvik();
    dm->LogOffNVTalvik(); // nobody to log off
    // Just the prefix of the code is logged. The refused login stands under ana, who was logged in
    // at that moment, and the second logout adds no row.
    EXPECT_EQ(Log(), "Login|OK|ana|ANA|6\n"
                     "Login|failed (no right)|ana|USER00003|6\n"
                     "Logout|OK|ana|LOGOUT|6");
    dm->SetNrPost(3);
    dm->CitesteSetariPost();
    dm->LoginNVTalvik(u"ANAparola1"_s, true);
    // Both may work at post 3 and two users at once are still allowed, so ion joins ana and does
    // not replace her.
    dm->LoginNVTalvik(u"USER00003parola2"_s, true);
    EXPECT_EQ(dm->lblNumeUser(), "Utilizator: ana, ion (Ana, Ion)");
}

TEST_P(ModulDate, MistypedLoginsShowNoPassword) {
    auto dm = Proba.Post(3);
    // The prefix ANApar also fits the mistyped "ANAparola". Cutting after the longest prefix that
    // fits would show three letters of ana's password.
    Proba.Executa(u"INSERT INTO {P}Utilizatori (ID, UserName, PrefixLogin) VALUES (12, 'anatol', 'ANApar')"_s);
    // uqUser was filled when the module was made, so the new user has to be fetched before
    // CodFaraParola can consider him.
    dm->uqUser->Refresh();
    // Prefixes are recognised in either case and returned as typed: "anaparola1" gives "ana". A
    // code that begins with no prefix is returned whole.
    for (const auto& [cod, deLogat] : std::initializer_list<std::pair<const char*, const char*>>{
             {"ANAparola", "ANA"},
             {"anaparola1", "ana"},
             {"USER00003parola", "USER00003"},
             {"user3parola2", "user"}, // the number is missing: the password begins earlier
             {"010100010001", "010100010001"},
         })
        EXPECT_EQ(CodFaraParola(*dm->uqUser, cod), deLogat) << cod;
}

TEST_P(ModulDate, ALoginIsRecognisedAsItIsNow) {
    auto dm = Proba.Post(3);
    // There is no Refresh after this change: EsteCodLogin has to notice the new prefix and
    // password itself, and refuse the old ones.
    Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='NOU', Parola='noua7' WHERE UserName='ana'"_s);
    // Puts the cursor on another user than the one changed, so that the last check can tell
    // whether the lookups moved it.
    dm->uqUser->Locate(u"UserName"_s, u"ion"_s);
    for (const auto& [cod, logheaza] : std::initializer_list<std::pair<const char*, bool>>{
             {"NOUnoua7", true}, {"ANAparola1", false}, {"USER00003parola2", true}, {"R12-07", false}})
        EXPECT_EQ(EsteCodLogin(*dm->uqUser, cod), logheaza) << cod;
    EXPECT_EQ(ValoareCampText(*dm->uqUser, u"UserName"_s), u"ion"_s);
}

TEST_P(ModulDate, LogsWhatFitsItsColumns) {
    auto dm = Proba.Post(3);
    // The year's table follows LogTime. On the first of January this row belongs to last year's
    // table, which is why the query below takes the year from ieri.
    const TDateTime ieri = Proba.Azi - 1;
    dm->LogLocal({.LogTime = ieri,
                  .CodUnicOferta = 101,
                  .CodBare = QString(60, '1'),
                  .Actiune = u"DEFECT"_s,
                  .Msg = QString(5000, u'ș')});
    // Texts are cut to 40 and 250 characters. The limit counts characters and not bytes, since ș
    // takes two bytes in UTF-8. The station is filled in by the module.
    EXPECT_EQ(Proba.Randuri(u"SELECT CodUnicOferta, CodBare, Msg, Text, Statie FROM {P}log_"_s +
                            QString::number(ieri.Year())),
              u"101|"_s + QString(40, '1') + '|' + QString(250, u'ș') + u"||Statia 1"_s);
    // Without a LogTime the row gets the present time; a zero date would fail the comparison with
    // yesterday.
    dm->LogLocal({.Actiune = u"acum"_s});
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}log_{Y} WHERE Actiune='acum' AND Data>='"_s +
                            FormatDateTime(u"yyyy-mm-dd"_s, ieri) + u"'"_s),
              "1");
    // In January the year's table may still be missing.
    dm->LogLocal({.LogTime = Proba.Azi.AddMonths(12), .Actiune = u"ianuarie"_s});
    // The row dated a year ahead is found in the current year's table.
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}log_{Y} WHERE Actiune='ianuarie'"_s), "1");
    // Five years ahead there is no table to fall back on either, and the call must still return
    // without an exception.
    dm->LogLocal({.LogTime = Proba.Azi.AddMonths(60), .Actiune = u"departe"_s}); // nowhere to write
}

TEST_P(ModulDate, AScreenConfigurationBringsItsPost) {
    auto dm = Proba.Post(1);
    TConfigClientSrv& config = *dm->ConfigClient();
    EXPECT_EQ(config.ListaDenumiri().join(','), "Alt ecran,Ecran web");
    EXPECT_EQ(config.ListaCoduri().join(','), "ALT,WEB");
    // Choosing by name sets the code too, moves the module to the configuration's post and reads
    // that post.
    config.SetDenConfig(u"Ecran web"_s);
    EXPECT_EQ(config.CodConfig(), "WEB");
    EXPECT_EQ(config.DenConfig(), "Ecran web");
    EXPECT_EQ(config.Urmarire_PosturiFinalFer, "3\r\n5\r\n8");
    EXPECT_FALSE(config.Urmarire_ListaDesenFer);
    EXPECT_EQ(dm->NrPost(), 3);
    EXPECT_EQ(dm->Post.SListDocFer.Count(), 2);
    EXPECT_EQ(dm->BufferFerIntrePosturi_NrPost, 5);
    EXPECT_TRUE(dm->DoiUtilizatoriSimultan);

    Proba.Executa(u"UPDATE {P}ConfigClient SET Post=4 WHERE Cod='WEB'"_s);
    // The same configuration is read again, and the module follows it to its new post.
    config.RefreshConfiguratie();
    EXPECT_EQ(dm->NrPost(), 4);
    // None of these is among ListaCoduri(). WEB is chosen again before each one, so that there is
    // something to clear.
    for (const char* cod : {"DOAR", "", "altul"}) {
        config.SetCodConfig(u"WEB"_s);
        config.SetCodConfig(cod);
        EXPECT_EQ(config.CodConfig() + config.DenConfig(), "");
        EXPECT_EQ(config.Post, 0);
        EXPECT_TRUE(config.Urmarire_ListaDesenFer);
        EXPECT_EQ(dm->NrPost(), 0); // nothing is read at the post of the last one
    }

    TConfigGestMob& terminal = *dm->ConfigGestMob();
    terminal.SetCodConfig(u"HH"_s);
    EXPECT_EQ(terminal.Optiuni().ToBits(), 0b11111111110u);
    terminal.SetDenConfig(u"Doar locatii"_s);
    EXPECT_EQ(terminal.Optiuni().ToBits(), 0b10u);
    EXPECT_EQ(terminal.Post, 2);
    terminal.SetCodConfig(u""_s);
    EXPECT_EQ(terminal.Optiuni().ToBits() + terminal.Post, 0u);
}

TEST_P(ModulDate, SharedSettingsAreTheSameEverywhere) {
    auto dm = Proba.Post(1);
    EXPECT_EQ(dm->DefaultClientTheme + dm->DefaultClientLang, "neptuneEnglish");
    EXPECT_EQ(dm->CoefMulAfisCitiri, 1);
    // The entry that is not a number is skipped and the spaces are dropped, which leaves 4 and 6.
    Proba.Executa(u"INSERT INTO {P}SetariNVTalvik (Categorie, Denumire, ValStr) VALUES ('NVTalvikClientSrv', "
                  "'ListaPosturiAuto', ' 4 , x , 6 ')"_s);
    // The row was added after the module had read its settings, so they are loaded again.
    dm->LoadSettingsSetariNVTalvik();
    EXPECT_EQ(dm->ListaPosturiAuto, (std::vector{4, 6}));
    dm->CoefMulAfisCitiri = 1.5;
    dm->VerificaContorCitiri_TipTotal = TTipTotalCitiri::Pret;
    dm->VerificaPerStatieLaContorCitiri = true;
    dm->SaveSettingsSetariNVTalvik();
    const TDataModuleTalvikClient altul;
    EXPECT_EQ(altul.CoefMulAfisCitiri, 1.5);
    EXPECT_EQ(altul.VerificaContorCitiri_TipTotal, TTipTotalCitiri::Pret);
    EXPECT_TRUE(altul.VerificaPerStatieLaContorCitiri);
    // Saving writes the list in its cleaned form, so the stored text has changed as well.
    EXPECT_EQ(Proba.Randuri(u"SELECT ValStr FROM {P}SetariNVTalvik WHERE Denumire='ListaPosturiAuto'"_s), "4,6");
}

TEST_P(ModulDate, StartsWithoutAServerAndWorksOnceItAnswers) {
    StopTestServer(GetParam());
    int secunde = 0;
    Proba.Setari.IntarzierePornire = 7;
    // The delay has to be stored before the module is made, because its constructor reads it.
    Proba.Setari.Scrie(false);
    // The delay is handed to this function, which notes the seconds and does not wait. The
    // constructor does not throw without a server: it keeps the error in MesajeCreare().
    TDataModuleTalvikClient dm({.ProcIntarziereStart = [&](int s) { secunde = s; }});
    EXPECT_EQ(secunde, 7);
    EXPECT_EQ(dm.MesajeCreare().Count(), 1);
    EXPECT_EQ(dm.ConfigClient(), nullptr);
    EXPECT_THROW(dm.LoginNVTalvik(u"ANAparola1"_s, true), EDoNotSendException);
    EXPECT_THROW(dm.VerificaConectareaLaServer(), Exception);

    StartTestServer(GetParam());
    // Before the connection the number is merely set; connecting then reads the post and creates
    // the configurations.
    dm.SetNrPost(3);
    dm.VerificaConectareaLaServer();
    ASSERT_NE(dm.ConfigClient(), nullptr);
    EXPECT_EQ(dm.Post.SListDocFer.Count(), 2);
    EXPECT_EQ(dm.GetNrCitiriPost(10).CititeAzi, 0);
    EXPECT_TRUE(dm.LoginNVTalvik(u"ANAparola1"_s, true));
}

TEST_P(ModulDate, RefusesAnotherProductsDatabase) {
    TProbaProductie proba(GetParam(), true);
    // Without this table the database is not accepted as NVTalvik's.
    proba.Executa(u"DROP TABLE {P}Posturi"_s);
    TDataModuleTalvikClient dm;
    EXPECT_EQ(dm.MesajeCreare().Text(),
              u"Baza de date %1 nu este o bază de date NVTalvik validă!\r\n"_s.arg(dm.NVConn().DatabaseTalvik()));
    EXPECT_FALSE(dm.NVConn().Connected());
    EXPECT_EQ(dm.ConfigClient(), nullptr);
    // A later attempt must refuse the database again and leave the connection closed.
    EXPECT_THROW(dm.VerificaConectareaLaServer(), Exception);
    EXPECT_FALSE(dm.NVConn().Connected());
}

TEST(ModulDateNume, TablesOfADate) {
    using M = TDataModuleTalvikClient;
    // The year in the name is that of the week: 1 January 2027 is a Friday and lies in week 53 of
    // 2026.
    EXPECT_EQ(M::CreazaNumeTabelX_Saptamana(u"ferestre2"_s, TDateTime::FromDate(2027, 1, 1)), "ferestre2_2026_53");
    EXPECT_EQ(M::NumeTabelOptimizari(TDateTime::FromDate(2026, 3, 5)), "Optimizari_2026_03");
    EXPECT_EQ(M::NumeTabelStocProfile(7), "StocProfile07");
}
} // namespace
