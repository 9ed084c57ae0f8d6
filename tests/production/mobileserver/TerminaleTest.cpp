// The handhelds' methods, called over HTTP on the real program, on both database servers.
#include "KSComponents/files/ArhivaZip.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/localtables/TabeleLocale.h"
#include "platform/net/HttpClient.h"
#include "tests/production/mobileserver/ProbaServer.h"
#include "tests/production/mobileserver/TerminalProba.h"
#include "tests/support/TestHttpServer.h"

#include <QRegularExpression>
#include <gmock/gmock.h>
#include <latch>
#include <thread>

namespace {

// Order 101: windows 1, 3 (with a sash's code) and 4, a glass unit, an accessory. Order 103, and last year's order 99.
const QString Fereastra1 = u"010100010001"_s, Fereastra2 = u"010100030001"_s, Cercevea2 = u"010100030005"_s,
              Usa3 = u"010100040001"_s, Geam = u"T0101000300001"_s, Cheie = u"010100050000"_s,
              Straina = u"010300010001"_s, Veche = u"009900010001"_s;
// These names become part of the request's address, so they must be spelled as the server knows
// them.
const char *const Inreg = "InregProdFinit_PrelucreazaCodBare", *const Rame = "InregProdFinit_PrelucreazaCodBareRame",
                  *const Profile = "InregProdFinit_PrelucreazaCodBareProfileUnice",
                  *const Prestabilita = "InregProdFinit_SeteazaLocatiePrestabilita",
                  *const Incarca = "Livrare_PrelucreazaCodBare", *const Alege = "Livrare_SetNrDispLivrare2",
                  *const Pachet = "PachetMobile_PrelucreazaCodBare2",
                  *const Continut = "ContinutPachet_PrelucreazaCodBare",
                  *const Comanda = "LocatiiComanda_PrelucreazaCodIntern", *const Rest = "GestRest_PrelucreazaCodBare";
// In the answers about loading it stands between what is still to be loaded, above, and what is on
// the truck, below.
const QString Linie = u"¶"_s + QString(50, u'_') + u"¶"_s;

// Without a Parametru the address ends after the method's name; an empty one still adds its slash,
// and the server tells the two apart. Many answers carry a colour before the time: 1 is a code
// that was read and now waits, 0 is something done, 2 is a refusal. An empty Raspuns demands an
// empty answer.
struct TPas {
    const char* Metoda;
    std::optional<QString> Parametru;
    QString Raspuns; // "…" stands for any text
};

// Each test first changes the sample plant by SQL and through Proba.Setari, then calls Porneste,
// plays its scans with Pasi and reads the tables back. The settings have to be changed before
// Porneste, which writes them out and starts the program. Scans in a list depend on those before
// them, because the session remembers the product that waits, the package's contents and the
// chosen delivery.
class Terminale : public testing::TestWithParam<QString>, protected TProbaServer {
protected:
    Terminale() : TProbaServer(GetParam()) {}

    // The name of the device goes into the credentials, so handhelds that work side by side get
    // different ones. The language is set because the tests expect the Romanian texts.
    std::unique_ptr<TTerminalProba> Logat(const QByteArray& dispozitiv) {
        auto terminal = std::make_unique<TTerminalProba>(Port, dispozitiv);
        EXPECT_EQ((*terminal)("LoginNVTalvik", u"ANAparola1"_s), u"true"_s);
        (*terminal)("SetLanguage", u"Romana"_s);
        return terminal;
    }
    void Porneste() {
        Proba.Setari.Scrie(true);
        Serviciu.Start();
        T = Logat("1");
    }
    void Pasi(std::initializer_list<TPas> pasi) {
        for (const TPas& pas : pasi) {
            const QString raspuns = (*T)(pas.Metoda, pas.Parametru);
            QStringList bucati;
            // The text between the "…" is escaped and the pieces are joined by a pattern for
            // anything, line breaks included. The ends are anchored: "…|1|@" accepts any
            // beginning, but nothing after the time.
            for (const QString& bucata : pas.Raspuns.split(u'…')) bucati << QRegularExpression::escape(bucata);
            EXPECT_TRUE(raspuns.contains(QRegularExpression(u"(?s)\\A"_s + bucati.join(u".*"_s) + u"\\z"_s)))
                << pas.Metoda << ' ' << pas.Parametru.value_or(QString()).left(40).toStdString()
                << "\n  is:     " << raspuns.left(400).toStdString()
                << "\n  wanted: " << pas.Raspuns.left(400).toStdString();
        }
    }
    void InDispozitie(int numar, const QString& tabel, const QString& conditie) {
        // All three values are put in by one call of arg, so a percent sign in the condition is
        // not taken for a placeholder.
        Proba.Executa(u"UPDATE {P}%1 SET NrDispLivrare=%2 WHERE %3"_s.arg(tabel, QString::number(numar), conditie));
    }
    // Window 2 of the order stays outside, to show that loading the others does not touch it.
    void Comanda101InDispozitia15() {
        InDispozitie(15, u"ferestre_{Y}"_s, u"CodUnicOferta=101 AND CodUnicElement<>2"_s);
    }
    // Rows are separated by semicolons in the order of CodUnicElement. For order 101 these are
    // elements 1 to 4, so in "NO;NO;ana;NO" the name belongs to element 3, which is Fereastra2.
    QString Ferestre(const QString& coloane, int oferta = 101) {
        return Randuri(
            u"SELECT %1 FROM {P}ferestre_{Y} WHERE CodUnicOferta=%2 ORDER BY CodUnicElement"_s.arg(coloane).arg(
                oferta));
    }
    void CreeazaStocul() {
        // The four tables are made together, so looking for one is enough. Upper and lower case
        // are ignored because database servers may change them in names.
        if (!Proba.Con.GetTableNames().contains(u"ResturiOpti"_s, Qt::CaseInsensitive))
            for (const auto& [nume, definitie] : {std::pair(u"ResturiOpti"_s, &TabelLocal::ResturiOpti()),
                                                  {u"StocProfile02"_s, &TabelLocal::StocProfile()},
                                                  {u"GrupeSertarRest"_s, &TabelLocal::GrupeSertarRest()},
                                                  {u"Optimizari_2001_05"_s, &TabelLocal::Optimizari()}})
                CreeazaTabel(*definitie, Proba.Con, nume, u"InnoDB"_s);
        // Drawers of group G take three offcuts; the other groups get no row, which means one to a
        // drawer.
        Proba.Executa(u"INSERT INTO GrupeSertarRest (Grupa, ProfilePerSertar) VALUES ('G', 3)"_s);
    }
    // An empty group is stored as NULL. The offcut is only announced here, with stock 2 as its
    // place; it enters StocProfile02 when its label is scanned.
    void AdaugaRest(int id, const QString& grupa) {
        Proba.Executa(
            u"INSERT INTO ResturiOpti (IDRest, Cod, Culoare, Lung, SerieProfile, Denumire, GrupaSertarRest, "
            "CodCicluProd, NrFisierCNC, NrStocImplicit) VALUES (%1, 'T60', 'Alb', 900, 'S', 'Toc', %2, 301, 7, 2)"_s
                .arg(id)
                .arg(grupa.isEmpty() ? u"NULL"_s : u"'%1'"_s.arg(grupa)));
    }

    // The handheld that Pasi uses. Tests replace it to begin a new session.
    std::unique_ptr<TTerminalProba> T;
};
INSTANTIATE_TEST_SUITE_P(Servere, Terminale, testing::ValuesIn(ServereProductie()), TestServerName);

// It would mark nothing there.
TEST_P(Terminale, APostThatThePlantHasNotGot) {
    Proba.Executa(u"UPDATE {P}ConfigGestMob SET Post=99 WHERE Cod='HH'"_s);
    Porneste();
    // The first read comes before the configuration is chosen and succeeds, so window 1 is waiting
    // when R7 comes; the location must be refused all the same.
    Pasi({{Inreg, Fereastra1, Fereastra1 + u"|1|@"_s},
          {"SetConfigGestMob", u"HH"_s, {}},
          {Inreg, Fereastra2, u"Postul 99 nu există!|2|@"_s},
          {Inreg, u"R7"_s, u"Postul 99 nu există!|2|@"_s}});
    EXPECT_EQ(Ferestre(u"Locatie"_s), u";;R1;"_s);
}

// A workstation may have its settings in the server's account. Its post waits for answers, marks whole production cycles,
// refuses second reads, or marks what was cut before.
TEST_P(Terminale, HandheldsFollowNoWorkstationsRules) {
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    Porneste();
    // Each round puts another post's settings into the account, resets the marks and logs in as a
    // new device, so nothing is left over from the round before.
    for (const int post : {4, 5, 3, 1}) {
        Proba.Post(post)->SaveSettings();
        // Window 3 is already marked by somebody else, which makes the scan below a second read.
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8=CASE CodUnicElement WHEN 3 THEN 'ion' ELSE 'NO' END, "
                      "Locatie=''"_s);
        Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post8='NO'"_s);
        T = Logat("p" + QByteArray::number(post));
        Pasi({{"SetConfigGestMob", u"HH"_s, {}}, {Inreg, Fereastra2, u"…|1|@"_s}, {Inreg, u"A1"_s, u"OK|0|@"_s}});
        // The mark has passed from ion to ana, and no other window of the order got one.
        EXPECT_EQ(Ferestre(u"Post8"_s), u"NO;NO;ana;NO"_s) << post;
        EXPECT_EQ(Randuri(u"SELECT CodBare FROM {P}profileunice_{Y} WHERE Post8<>'NO'"_s), Fereastra2) << post;
    }
}

TEST_P(Terminale, AnOrderIsRegisteredPackedAndLoaded) {
    Comanda101InDispozitia15();
    InDispozitie(15, u"termopane_{Y}"_s, u"1=1"_s);
    // This glass unit is not listed for loading, yet it must get the delivery's date with the
    // rest.
    Proba.Executa(u"UPDATE {P}termopane_{Y} SET LivrarePeFer='X' WHERE NrTermopan=2"_s);
    // Compared at the end, to show that the other order was not touched.
    const QString altaComanda = Ferestre(u"*"_s, 103);
    Porneste();
    // Scanning the door twice leaves one article in the list; the glass unit is the second. The
    // package then appears as one line in the delivery, while window 1, which is in no package,
    // has its own.
    Pasi({
        {"SetConfigGestMob", u"HH"_s, {}},
        {Inreg, Fereastra2, Fereastra2 + u"|1|@"_s},
        {Inreg, u"loc12"_s, u"OK|0|@"_s},
        {Pachet, Usa3, u"1|Oferta 101¶|Usa 3¶||1|@"_s},
        {Pachet, Usa3, u"1|Oferta 101¶|Usa 3¶||1|@"_s},
        {"PachetMobile_PrelucreazaCodBare", Geam, u"2|Oferta 101¶¶Usa 3¶24 Clar¶||1|@"_s},
        {"PachetMobile_NumarArticoleIntroduse", {}, u"2 articole¶"_s},
        {Pachet, u"PK1"_s, u"0|||OK. Pachet creat.|0|@"_s},
        {"Livrare_SetNrDispLivrare", u"15"_s, u"TR-1|--, 1234, Fereastra 1¶--, PK1¶12, 1234, Fereastra 2|true"_s},
        {Incarca, Fereastra1, u"--, PK1¶12, 1234, Fereastra 2"_s + Linie + u"TR-1, 1234, Fereastra 1¶|OK|0|false|@"_s},
        {Incarca, u"PK1"_s, u"12, 1234, Fereastra 2"_s + Linie + u"…TR-1, PK1¶…|OK|0|false|@"_s},
    });
    // Window 3 is still not on the truck, so the delivery must be open.
    EXPECT_EQ(Randuri(u"SELECT Numar FROM {P}DispLivrare WHERE Livrat IS NOT NULL"_s), u""_s);
    // The last product makes the answer's fourth field true. Choosing the delivery again shows
    // nothing above the line.
    Pasi({
        {Incarca, Fereastra2, Linie + u"…|OK|0|true|@"_s},
        {Alege, u"15"_s, u"TR-1|"_s + Linie + u"…|true|true"_s},
        {"InregProdFinit_Reseteaza", {}, u"@"_s},
        {"LogOffNVTalvik", {}, u"@"_s},
    });

    // The door was loaded through its package and window 3 on its own; both have the truck as
    // their location and the operator's mark.
    EXPECT_EQ(Ferestre(u"Locatie, Locatie_user, Pachet, Post8, Post8Statie"_s),
              u"TR-1|ana||ana|;|||NO|;TR-1|ana||ana|;TR-1|ana|PK1|ana|"_s);
    // Window 3 alone has a history: the sample's R1, which names no user, and then 12, where ana
    // had put it. The prefix of "loc12" is not stored.
    EXPECT_THAT(Ferestre(u"LocatiiTrecute"_s).toStdString(), testing::MatchesRegex(";;R1 \\(\\)¶.* 12 \\(ana\\);"));
    // The time of the last loading is the time of delivery, for the disposition as well as for its
    // products.
    const QString ultima = Randuri(u"SELECT MAX(DataLocatie) FROM {P}ferestre_{Y}"_s);
    EXPECT_EQ(Randuri(u"SELECT Numar, Livrat FROM {P}DispLivrare ORDER BY Numar"_s), u"15|%1;16|;17|"_s.arg(ultima));
    EXPECT_EQ(Ferestre(u"DataLivrare"_s), u"%1;;%1;%1"_s.arg(ultima));
    EXPECT_EQ(Randuri(u"SELECT Locatie, DataLivrare FROM {P}termopane_{Y} ORDER BY NrTermopan"_s),
              u"TR-1|%1;|%1"_s.arg(ultima));
    EXPECT_EQ(Ferestre(u"*"_s, 103), altaComanda);

    QStringList log = Randuri(u"SELECT Actiune, CodBare, Msg, MsgColor, CodUnicOferta, Obiect FROM {P}log_{Y} WHERE "
                              "UserName='ana' AND Actiune<>'InregistreazaCitirea'"_s)
                          .split(u';');
    // Compared without regard to order. Login and logout have two rows each, one of the method and
    // one of the operator's code.
    EXPECT_THAT(log, testing::UnorderedElementsAre(
                         u"Login|ANA|OK||0|"_s, u"Login||||0|"_s,
                         u"InregProdFinit_PrelucreazaCodBare|010100030001|010100030001|CYAN|101|Fereastra 2"_s,
                         u"InregProdFinit_PrelucreazaCodBare|loc12|OK|GREEN|101|Fereastra 2"_s,
                         u"Livrare_PrelucreazaCodBare|010100010001|OK|GREEN|101|Fereastra 1"_s,
                         u"Livrare_PrelucreazaCodBare|PK1|OK|GREEN|0|"_s,
                         u"Livrare_PrelucreazaCodBare|010100030001|OK|GREEN|101|Fereastra 2"_s,
                         u"InregProdFinit_Reseteaza||||0|"_s, u"Logout||||0|"_s, u"Logout|LOGOUT|OK||0|"_s));
}

TEST_P(Terminale, RefusalsAreRedAndStoreNothing) {
    // The blanks around B2 don't count, and the empty entry must not either: if it did, any name
    // would begin with it and C3-07 below would be accepted. C3-Z passes by its ending.
    Proba.Setari.PrefixeLocatii = {u" B2 "_s, u""_s, u"R"_s};
    Proba.Setari.SufixeLocatii = {u"-Z"_s};
    Proba.Setari.LaFerUsaDoarCodBareTocGestMobSrv = true;
    // Products without a mark at post 4 may not be loaded. Below, window 1 lacks the mark, while
    // windows 3 and 4 have it and window 4 is defective, so each reason for a refusal has its own
    // window.
    Proba.Setari.NumarPostRefuzLivrareGestMobSrv = 4;
    Comanda101InDispozitia15();
    InDispozitie(17, u"accesorii_{Y}"_s, u"1=1"_s);
    Proba.Executa(u"UPDATE {P}accesorii_{Y} SET Post4='ion'"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post4='ion' WHERE CodUnicElement>1"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Defect_user='ion' WHERE CodUnicElement=4"_s);
    // Whole rows are compared, so a changed date or history would be noticed too.
    const auto toate = [this] {
        return Ferestre(u"*"_s) + Randuri(u"SELECT * FROM {P}accesorii_{Y} ORDER BY CodUnicElement"_s);
    };
    const QString inainte = toate(), negasit = u"Cod bare negăsit!|2|@"_s;
    Porneste();
    // The order matters. Each location is tried with a certain thing waiting: nothing, a window
    // that already stands there, or a package without products. Choosing delivery 404 fails and
    // also drops delivery 15, so the scan after it gets "Error". An unknown language at the end
    // brings the Romanian texts back.
    Pasi({
        {Inreg, u"999999999999"_s, negasit},
        {Inreg, u"B2-07"_s, negasit}, // no product waits
        {Inreg, Cercevea2, u"Scanați doar tocul!|2|@"_s},
        {Inreg, Fereastra1, u"Control nerealizat.|2|@"_s},
        {Inreg, u""_s, u"Locație vidă!|2|@"_s},
        {Inreg, Usa3, u"Produsul este defect|2|@"_s},
        {Inreg, u"C3-07"_s, u"Prefix sau sufix invalid pentru locația: C3-07|2|@"_s},
        {Inreg, Fereastra2, u"…|1|@"_s},
        {Inreg, u"R1"_s, u"Deja în locație!|2|@"_s},
        {Inreg, Fereastra2, u"…|1|@"_s},
        {Inreg, u"B2-456789012"_s, negasit}, // as long as a product's code
        {Inreg, u"PK404"_s, u"PK404|1|@"_s},
        {Rame, u"B2-07"_s, u"Nu se pot crea pachete pentru cadre|2|@"_s},
        {Profile, u"C3-Z"_s, u"Nu se pot crea pachete pentru profile|2|@"_s},
        {Inreg, u"B2-07"_s, negasit}, // the package has no products
        {Inreg, u"ANAparola1"_s, negasit},
        {Inreg, Fereastra2, u"…|1|@"_s},
        {Inreg, u"ANAparola1"_s, negasit}, // nor is it a location
        {Prestabilita, u"ANAparola1"_s, negasit},
        {Prestabilita, u"PK404"_s, negasit},
        {Comanda, u" "_s, u"||Cod bare negăsit!|false"_s},
        {Rame, Cheie, negasit},
        {Prestabilita, u""_s, u"Locație vidă!|2|@"_s},
        {Prestabilita, u"123456789012"_s, u"Locația trebuie să aibă mai puțin de 12 caractere|2|@"_s},
        {Pachet, Cercevea2, u"0|||Scanați doar tocul!|2|@"_s},
        {Pachet, u"pk1"_s, u"0|||"_s + negasit},
        {Pachet, u"PK1"_s, u"0|||0 articole|2|@"_s},
        {Continut, Fereastra1, u"0||"_s + Fereastra1 + u"|2|@"_s},
        {Incarca, Fereastra2, u"…|Error|2|false|@"_s},
        {Alege, u"15"_s, u"TR-1|…|false|true"_s},
        {Incarca, Straina, u"…|NU SE LIVREAZĂ!|2|false|@"_s},
        {Incarca, Cheie, u"…|NU SE LIVREAZĂ!|2|false|@"_s},
        {Incarca, u"PK404"_s, u"…|NU SE LIVREAZĂ!|2|false|@"_s},
        {Incarca, u"CDPK7"_s, u"…|0 articole|2|false|@"_s},
        {Incarca, Cercevea2, u"…|Scanați doar tocul!|2|false|@"_s},
        {Incarca, Fereastra1, u"…|Control nerealizat. Nu se încarcă.|2|false|@"_s},
        {Incarca, Usa3, u"…|Defect. Nu se încarcă.|2|false|@"_s},
        {Incarca, u"999999999999"_s, u"…|Cod bare negăsit!|2|false|@"_s},
        {Alege, u"404"_s, u"||false|false"_s},
        {Incarca, Fereastra2, u"…|Error|2|false|@"_s},
        {Alege, u"17"_s, u"|…|false|true"_s},
        {Incarca, Cheie, u"…|Locație vidă!|2|false|@"_s}, // the disposition has no transport
        {Alege, u"ANAparola1"_s, u"500 …"_s},
        {Rest, u"r1"_s, u"Cod bare nerecunoscut!|2|@"_s},
        {"LocatiiTocCcv_PrelucreazaCodBare", Cheie, u"|Cod bare negăsit!|2|false"_s},
        {"SetLanguage", u"English"_s, {}},
        {Inreg, u"999999999999"_s, u"Bar code not found!|2|@"_s},
        {Prestabilita, u""_s, u"No location!|2|@"_s},
        {Inreg, Fereastra1, u"Control not done.|2|@"_s},
        {Inreg, u"C3-07"_s, u"Wrong beginning or end of the location: C3-07|2|@"_s},
        {Rest, u"r1"_s, u"Unknown bar code!|2|@"_s},
        {"SetLanguage", u"../Translation/English"_s, {}},
        {Inreg, u"999999999999"_s, negasit},
    });
    EXPECT_EQ(toate(), inainte);
    // An operator's code scanned in the wrong place must not bring the password into the log.
    EXPECT_FALSE(Randuri(u"SELECT * FROM {P}log_{Y}"_s).contains(u"parola1"_s));
}

TEST_P(Terminale, EachKindOfElementGetsItsOwnLocation) {
    Proba.Setari.NumarPostGestMobSrv = 4;
    // The package holds two windows of this year and, by the next statement, one of last year, so
    // a search in one year's table would not find them all.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Pachet='PK1' WHERE CodUnicOferta=101 AND CodUnicElement<3"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y-1} SET Pachet='PK1', NumeFisier='Oferta 099'"_s);
    Porneste();
    // A preset location is used at once, without a second scan: after LOCA3 the profile, the glass
    // unit and window 1 go straight to A3. That takes window 1 out of PK1, whose contents fall
    // from three to two, until the reset ends the preset location. An order's code may be searched
    // by its beginning, as 123 shows, but the underscore in 1_34 stands for itself.
    Pasi({
        {Continut, u"PK1"_s,
         u"3|Oferta 099¶   -> Fereastra 1¶¶Oferta 101¶   -> Fereastra 1¶   -> Fereastra 1¶|PK1|0|@"_s},
        {Inreg, Fereastra1, u"…|1|@"_s},
        {Inreg, u"PK1"_s, u"PK1|1|@"_s}, // a package's label is no location
        {Inreg, u"PK1"_s, u"PK1|1|@"_s},
        {Inreg, u"A1"_s, u"OK|0|@"_s},
        {Rame, Cercevea2, u"…|1|@"_s},
        {"LocatiiTocCcv_PrelucreazaCodBare", Usa3, u" - Usa 3¶ - Usa 3¶||1|false"_s}, // must not change what waits
        {Rame, u"A2"_s, u"OK|0|@"_s},
        {Prestabilita, u"LOCA3"_s, u"OK|0|@"_s},
        {Profile, Cercevea2, u"Cercevea 60¶OK|0|@"_s},
        {Inreg, Geam, u"24 Clar¶OK|0|@"_s},
        {Inreg, Fereastra1, u"Fereastra 1¶OK|0|@"_s}, // and leaves its package
        {"InregProdFinit_Reseteaza", {}, u"@"_s},
        {Inreg, Cheie, u"…|1|@"_s},
        {"ContinutPachet_PrelucreazaCodBare2", u"PK1"_s, u"2||…|PK1|0|@"_s},
        {"LocatiiTocCcv_PrelucreazaCodBare", Fereastra2,
         u" - Fereastra 2¶A2 - Fereastra 2¶C2 - Fereastra 2¶||1|false"_s},
        {Comanda, u"99"_s, u"A1 - Fereastra 1¶¶¶|99||true"_s},
        {Comanda, u"1234"_s, u"…R1 - Fereastra 2¶…¶¶ - Cheie¶…A3 - 24 Clar¶…|…1234¶…1234||true"_s},
        {Comanda, u"123"_s, u"|…1234¶…1234||false"_s},
        {Comanda, u"1_34"_s, u"||Cod bare negăsit!|false"_s},
    });
    // Window 1 was placed by itself and is marked at post 4. Window 2 got its location through the
    // package and has no mark.
    EXPECT_EQ(Ferestre(u"Locatie, Pachet, Post4"_s), u"A3||ana;A1|PK1|NO;R1||NO;||NO"_s);
    EXPECT_EQ(Randuri(u"SELECT CodBare FROM {P}profileunice_{Y} WHERE Locatie='A3'"_s), Cercevea2);
    // The frame has left C1 and so has it in its history; the window's other frame stays at C2.
    EXPECT_EQ(Randuri(u"SELECT CodUnicElement, NrRama FROM {P}rame_{Y} WHERE LocatiiTrecute LIKE 'C1 %'"_s), u"3|1"_s);
    EXPECT_EQ(Randuri(u"SELECT Locatie FROM {P}termopane_{Y} ORDER BY NrTermopan"_s), u"A3;"_s);
}

// Only the read is refused then; the window has moved all the same.
TEST_P(Terminale, AWindowIsPlacedAgainWhereSecondReadsAreRefused) {
    Proba.Executa(u"UPDATE {P}Posturi SET BlocareRescanare='X'"_s);
    Proba.Setari.NumarPostGestMobSrv = 8;
    Porneste();
    // Placing the window at A1 marks it at post 8, so the third scan is a second read. It must
    // wait for a location like the first one.
    Pasi({{Inreg, Fereastra1, u"…|1|@"_s},
          {Inreg, u"A1"_s, u"OK|0|@"_s},
          {Inreg, Fereastra1, u"…|1|@"_s},
          {Inreg, u"A2"_s, u"OK|0|@"_s}});
    EXPECT_EQ(Ferestre(u"Locatie, Post8"_s), u"A2|ana;|NO;R1|NO;|NO"_s);
}

TEST_P(Terminale, GroupsDeliveryPackagesAndProductsTakenIn) {
    // With these two settings the lists and the search use the numbers 101, 103 and 99 instead of
    // the internal codes. The search then wants a number, and 10x is an error.
    Proba.Setari.AfisProdLiv = TAfisProdLivrare::DirectCodUnicOferta;
    Proba.Setari.CodUnicitateGestMob = TCodUnicitateGestMob::CodUnicOferta;
    // 16 becomes TR-2 and 17 becomes TR-3, in one group. The answers must name them in ascending
    // order although 17 is written first.
    for (const int numar : {17, 16}) // PostgreSQL keeps them in this order
        Proba.Executa(u"UPDATE {P}DispLivrare SET Grupa=5, CodTransport='TR-%1', AddFromDevice='X' WHERE Numar=%2"_s
                          .arg(numar - 14)
                          .arg(numar));
    InDispozitie(16, u"ferestre_{Y}"_s, u"CodUnicElement=4"_s);
    InDispozitie(17, u"ferestre_{Y-1}"_s, u"1=1"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Pachet='DPK7', NrDispLivrare=15 WHERE CodUnicElement=3"_s);
    // The order counts as delivered before. Loading a window again has to take that date away
    // until the new delivery is complete.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET DataLivrare=NOW() WHERE CodUnicOferta=101"_s);
    const QString nelivrate =
        u"SELECT CodUnicElement FROM {P}ferestre_{Y} WHERE CodUnicOferta=101 AND DataLivrare IS NULL"_s;
    Porneste();
    Pasi({
        {"CodUnicitateGestMob", {}, u"1"_s},
        {Comanda, u"103"_s, u" - Fereastra 1¶ - Fereastra 2¶¶¶|103||true"_s},
        {Comanda, u"10x"_s, u"500 …"_s},
        {"Livrare_SetGrupaDispLivrare", u"4"_s, u"||false|false"_s},
        {Alege, u"16"_s, u"TR-2|101, Usa 3, --|false|true"_s},
        {Incarca, Fereastra1, u"…|OK|0|false|@"_s},
    });
    EXPECT_EQ(Randuri(nelivrate), u"1"_s) << "it had come back from an earlier delivery, and is loaded now";
    // Window 3 has the package DPK7 but belongs to delivery 15, so 16 refuses it. CDPK7 puts what
    // is loaded so far, window 1, into a package of that name. Last year's window is the last one
    // of the group and closes it.
    Pasi({
        {Incarca, Fereastra2, u"…|NU SE LIVREAZĂ!|2|false|@"_s},
        {Incarca, u"CDPK7"_s, u"101, Usa 3, --¶DPK7, DPK7||0|false|@"_s},
        {"Livrare_SetGrupaDispLivrare", u"5"_s,
         u"TR-2,TR-3|101, Usa 3, --¶99, Fereastra 1, --¶DPK7, DPK7|false|true"_s},
        {Incarca, Straina, u"…|NU SE LIVREAZĂ!|2|false|@"_s}, // a group takes nothing in
        {Incarca, u"DPK7"_s, u"…|OK|0|false|@"_s},
        {Incarca, Usa3, u"…|OK|0|false|@"_s},
        {Incarca, Veche, u"…99, Fereastra 1, TR-3¶|OK|0|true|@"_s},
    });
    // Window 3 has stayed at R1 in delivery 15: loading a package by its code moves the products
    // of the chosen deliveries only.
    EXPECT_EQ(Ferestre(u"NrDispLivrare, Locatie, Pachet"_s), u"16|TR-2|DPK7;||;15|R1|DPK7;16|TR-2|"_s);
    EXPECT_EQ(Randuri(u"SELECT Numar FROM {P}DispLivrare WHERE Livrat IS NOT NULL ORDER BY Numar"_s), u"16;17"_s);
}

TEST_P(Terminale, APackageIsLoadedWhenAllOfItIs) {
    Comanda101InDispozitia15();
    // 16 and 17 form group 3, with a truck each.
    Proba.Executa(u"UPDATE {P}DispLivrare SET Grupa=3, CodTransport=CASE Numar WHEN 16 THEN 'TR-2' ELSE 'TR-3' END "
                  "WHERE Numar>15"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Pachet='PK1' WHERE CodUnicOferta=101 AND CodUnicElement=1"_s);
    // Number 0 takes the door out of the delivery, which leaves windows 1 and 3.
    InDispozitie(0, u"ferestre_{Y}"_s, u"CodUnicOferta=101 AND CodUnicElement=4"_s);
    Porneste();
    Pasi({{Alege, u"15"_s, u"…|false|true"_s}, {Incarca, u"PK1"_s, u"…"_s + Linie + u"TR-1, PK1¶|OK|0|false|@"_s}});
    // A window is added to the package after it was loaded. PK1 must then be listed again, at the
    // place of the window left behind, and the delivery closes only when it is scanned once more.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Pachet='PK1' WHERE CodUnicOferta=101 AND CodUnicElement=3"_s);
    Pasi({{Alege, u"15"_s, u"TR-1|R1, PK1|false|true"_s}, {Incarca, u"PK1"_s, Linie + u"TR-1, PK1¶|OK|0|true|@"_s}});

    // Products of two dispositions of a group, in one package of each kind.
    for (const QString& pachet : {u"DPK7"_s, u"PK7"_s}) {
        // Elements 1 and 2 of the order go to deliveries 16 and 17. One scan of the package must
        // give each its own truck.
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Pachet='%1', NrDispLivrare=15+CodUnicElement, Locatie='' "
                      "WHERE CodUnicOferta=103"_s.arg(pachet));
        Pasi({{"Livrare_SetGrupaDispLivrare", u"3"_s, u"TR-2,TR-3|--, %1|false|true"_s.arg(pachet)},
              {Incarca, pachet, u"…|OK|0|true|@"_s}});
        EXPECT_EQ(Ferestre(u"NrDispLivrare, Locatie"_s, 103), u"16|TR-2;17|TR-3"_s);
    }
}

TEST_P(Terminale, APackageIsLoadedWhenItsWindowsMayBe) {
    // Post 4 is the one that must have been passed, post 8 the one that loading marks.
    Proba.Setari.NumarPostRefuzLivrareGestMobSrv = 4;
    Proba.Setari.NumarPostGestMobSrv = 8;
    InDispozitie(15, u"ferestre_{Y}"_s, u"CodUnicOferta=101 AND CodUnicElement IN (1, 3)"_s);
    InDispozitie(15, u"accesorii_{Y}"_s, u"CodUnicElement=5"_s);
    InDispozitie(15, u"termopane_{Y}"_s, u"NrTermopan=1"_s);
    // PK1 now holds two windows, an accessory and a glass unit, so three tables are involved in
    // one scan.
    for (const char* tabel : {"ferestre", "accesorii", "termopane"})
        Proba.Executa(u"UPDATE {P}%1_{Y} SET Pachet='PK1' WHERE NrDispLivrare=15"_s.arg(QString::fromLatin1(tabel)));
    Porneste();
    Pasi({{Alege, u"15"_s, u"…"_s}});
    // Three groups separated by blanks: the four windows, accessories 5 and 6, and the two glass
    // units. The second in the last two groups is outside the package and must stay as it is.
    const auto stare = [&](const char* coloane) {
        return Ferestre(QString::fromLatin1(coloane)) + u" "_s +
               Randuri(u"SELECT %1 FROM {P}accesorii_{Y} WHERE CodUnicElement IN (5, 6) ORDER BY CodUnicElement"_s.arg(
                   QString::fromLatin1(coloane))) +
               u" "_s +
               Randuri(u"SELECT %1 FROM {P}termopane_{Y} ORDER BY NrTermopan"_s.arg(QString::fromLatin1(coloane)));
    };
    const QString inainte = stare("Locatie, Post8");
    // In both cases window 3 alone is in the way, first without its check and then with a defect.
    // The answer must name it, and nothing else in the package may be stored as loaded.
    const std::pair<const char*, const char*> refuzuri[] = {
        {"Post4=CASE CodUnicElement WHEN 3 THEN 'NO' ELSE 'ion' END", "Control nerealizat. Nu se încarcă."},
        {"Post4='ion', Defect_user=CASE CodUnicElement WHEN 3 THEN 'ion' END", "Defect. Nu se încarcă."}};
    for (const auto& [atribuiri, refuz] : refuzuri) {
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET %1"_s.arg(QString::fromLatin1(atribuiri)));
        Pasi({{Incarca, u"PK1"_s, u"…|Oferta 101, Fereastra 2: %1|2|false|@"_s.arg(QString::fromUtf8(refuz))}});
        EXPECT_EQ(stare("Locatie, Post8"), inainte);
    }
    // The second case has left the check of post 4 on the windows, so the defect was the last
    // hindrance.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Defect_user=NULL"_s);
    Pasi({{Incarca, u"PK1"_s, u"…|OK|0|true|@"_s}});
    // As if each had been scanned.
    EXPECT_EQ(stare("Post8"), u"ana;NO;ana;NO ana;NO ana;NO"_s);
}

TEST_P(Terminale, ADeliveryPackageClosesWhatIsChosenNow) {
    Proba.Executa(u"UPDATE {P}DispLivrare SET CodTransport='TR-2', AddFromDevice='X' WHERE Numar=16"_s);
    InDispozitie(15, u"ferestre_{Y}"_s, u"CodUnicOferta=101 AND CodUnicElement IN (1, 3)"_s);
    InDispozitie(16, u"ferestre_{Y}"_s, u"CodUnicOferta=101 AND CodUnicElement=4"_s);
    Porneste();
    // Delivery 15 is completed first, then 16 is chosen in the same session. The package made
    // later may contain nothing of 15.
    Pasi({{Alege, u"15"_s, u"…"_s},
          {Incarca, Fereastra1, u"…|OK|0|false|@"_s},
          {Incarca, Fereastra2, u"…|OK|0|true|@"_s},
          {Alege, u"16"_s, u"…"_s},
          // Taken in, it is listed with its order.
          {Incarca, Straina, u"--, 1234, Usa 3"_s + Linie + u"TR-2, 11234, Fereastra 1¶|OK|0|false|@"_s}});
    // The new session knows nothing of what was loaded before; the package still has to hold the
    // window taken in earlier, so it must come from the database.
    T = Logat("1"); // the handheld has started anew
    Pasi({{Alege, u"16"_s, u"…"_s},
          {Incarca, Usa3, u"…|OK|0|true|@"_s},
          {Incarca, u"CDPK7"_s, u"DPK7, DPK7||0|false|@"_s},
          {Alege, u"15"_s, u"TR-1|"_s + Linie + u"TR-1, 1234, Fereastra 1¶TR-1, 1234, Fereastra 2¶|true|true"_s}});
    EXPECT_EQ(Ferestre(u"Locatie, Pachet"_s), u"TR-1|;|;TR-1|;DPK7|DPK7"_s);
    EXPECT_EQ(Ferestre(u"Locatie, Pachet"_s, 103), u"DPK7|DPK7;|"_s);
    // A window that was loaded and then put back on a shelf does not go into the next package;
    // window 1, still on the truck, does.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Locatie='R1' WHERE CodUnicOferta=101 AND CodUnicElement=3"_s);
    Pasi({{Incarca, u"CDPK8"_s, u"…||0|false|@"_s}});
    EXPECT_EQ(Ferestre(u"Locatie, Pachet"_s), u"DPK8|DPK8;|;R1|;DPK7|DPK7"_s);
}

TEST_P(Terminale, WithoutAnOperatorNothingIsStored) {
    CreeazaStocul();
    AdaugaRest(1, u"G"_s);
    Comanda101InDispozitia15();
    // All windows are on the truck already, so choosing the delivery finds it complete. Without an
    // operator this is shown, but the delivery's date must not be written.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Pachet='PK1', Locatie='TR-1' WHERE CodUnicOferta=101"_s);
    const QString inainte = Ferestre(u"*"_s), refuz = u"Niciun operator nu este logat.|2|@"_s;
    Porneste();
    // Logging off leaves the session in place, so it is the operator that is asked for. Questions
    // that store nothing, such as a package's contents or an order's places, are still answered.
    Pasi({{"LogOffNVTalvik", {}, u"@"_s},
          {Inreg, Fereastra1, refuz},
          {Rame, Cercevea2, refuz},
          {Profile, Cercevea2, refuz},
          {Prestabilita, u"A1"_s, refuz},
          {Prestabilita, u""_s, u"Locație vidă!|2|@"_s},
          {Pachet, Usa3, u"0|||"_s + refuz},
          {Rest, u"R1"_s, refuz},
          {Alege, u"15"_s, u"TR-1|…PK1¶|true|true"_s}, // not recorded as delivered
          {Incarca, Fereastra1, u"Niciun operator nu este logat.|Error|2|false|@"_s},
          {Continut, u"PK1"_s, u"4|…|PK1|0|@"_s},
          {Comanda, u"2222"_s, u"…|true"_s},
          {"LocatiiTocCcv_PrelucreazaCodBare", Usa3, u" - Usa 3¶…|1|false"_s}});
    EXPECT_EQ(Ferestre(u"*"_s), inainte);
    EXPECT_EQ(Randuri(u"SELECT COUNT(*) FROM StocProfile02"_s), u"0"_s);
    // The eight red answers above leave six red rows.
    EXPECT_EQ(Randuri(u"SELECT COUNT(*) FROM {P}log_{Y} WHERE MsgColor='RED'"_s), u"6"_s)
        << "refused registrations and loadings stand in the log";
}

TEST_P(Terminale, AHeldRowStopsNoOtherPackage) {
    const QString id =
        Randuri(u"SELECT IDUnicOferta FROM {P}ferestre_{Y} WHERE CodUnicOferta=103 AND CodUnicElement=1"_s);
    Porneste();
    const auto celalalt = Logat("2");
    // The two handhelds collect products of different orders, so their packages share no row.
    Pasi({{Pachet, Straina, u"1|…"_s}});
    (*celalalt)(Pachet, Usa3);
    std::atomic<bool> gata = false;
    // Declared outside the transaction, so they are joined after it has ended. Joined inside it,
    // the first thread would wait for the row, and the row for the thread.
    std::jthread oprit, liber;
    Proba.Con.AllOrNothing([&] { // another program
        // Changes nothing, but locks the row until the transaction ends.
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Locatie=Locatie WHERE IDUnicOferta=:ID AND CodUnicElement=1"_s,
                      {u"ID"_s, id});
        oprit = std::jthread([&] { Pasi({{Pachet, u"PK8"_s, u"…|0|@"_s}}); });
        // Gives the first handheld time to run into the locked row before the second one starts.
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        liber = std::jthread([&] {
            EXPECT_TRUE((*celalalt)(Pachet, u"PK9"_s).endsWith(u"|0|@"_s));
            gata = true;
        });
        // Waits up to ten seconds with the row still locked; the second package must be ready
        // within that time.
        for (int i = 0; i < 100 && !gata; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_TRUE(gata);
    });
}

// On the two ports together more than PostgreSQL takes as it is delivered.
TEST_P(Terminale, SessionsWithoutAnOperatorHoldNoConnection) {
    constexpr int Numar = 60;
    Porneste();
    // Includes what the first handheld's operator holds.
    const int inainte = Proba.Conexiuni();
    std::vector<std::unique_ptr<TTerminalProba>> terminale;
    std::vector<std::unique_ptr<TTestTab>> pagini;
    for (int i = 0; i < Numar; ++i) {
        terminale.push_back(std::make_unique<TTerminalProba>(Port, "x" + QByteArray::number(i)));
        // The list comes from the database, so each session has used a connection and must have
        // given it back.
        EXPECT_EQ((*terminale.back())("ListaCodConfigGestMob"), u"LOC¶HH¶"_s);
        pagini.push_back(std::make_unique<TTestTab>(PortWeb));
        EXPECT_EQ(pagini.back()->PageName(), u"login"_s);
    }
    // A login that is refused must not keep a connection either.
    pagini.back()->Send({}, u"btnOK"_s, {{u"user"_s, u"dan"_s}, {u"password"_s, u"dan1"_s}}); // has no right here
    // Connections may be given back a little after the answer, so this waits up to ten seconds.
    for (int i = 0; i < 100 && Proba.Conexiuni() > inainte; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_LE(Proba.Conexiuni(), inainte); // the first session may have fallen silent meanwhile

    // The server may have closed connections that were idle since the beginning, but not their sessions.
    const QByteArray sesiune = T->Sesiune;
    // A new connection with the old session's number. The scan succeeds without a login, so the
    // operator was kept with the session and not with the connection.
    T = std::make_unique<TTerminalProba>(Port, "1");
    T->Sesiune = sesiune;
    Pasi({{Inreg, Fereastra1, u"…|1|@"_s}});
    TTerminalProba& unul = *terminale.back();
    EXPECT_EQ(unul("LoginNVTalvik", u"ANAparola1"_s), u"true"_s);
    // An operator costs one connection, and the sessions beside it still none.
    EXPECT_EQ(Proba.Conexiuni(), inainte + 1);
    // The last page was used for the refused login, so this takes the one before it.
    TTestTab& pagina = *pagini[Numar - 2];
    pagina.Send({}, u"btnOK"_s, {{u"user"_s, u"livrare"_s}, {u"password"_s, u"livrare1"_s}});
    EXPECT_EQ(pagina.PageName(), u"frmMainForm"_s);
}

TEST_P(Terminale, ConfigurationsAndTheOperator) {
    // Two rights are given and one is taken away; the list of options below shows the result as
    // "4,6,".
    Proba.Executa(
        u"UPDATE {P}ConfigGestMob SET InregLocatie='', CrearePachet='X', LivrareDupaNumar='X' WHERE Cod='LOC'"_s);
    // Frees the name ADMIN, which the next statement gives to the user who logs in as VEC.
    Proba.Executa(u"DELETE FROM {P}Utilizatori WHERE ID=1"_s);
    Proba.Executa(u"UPDATE {P}Utilizatori SET UserName='ADMIN' WHERE UserName='vechi'"_s);
    Porneste();
    // An unknown configuration leaves no options behind. A wrong password answers false, while an
    // unknown method or a login without its parameter is an error of the call itself. The rights
    // of ADMIN end when he logs off.
    Pasi({
        {"KeppAlive", {}, {}},
        {"ListaCodConfigGestMob", {}, u"LOC¶HH¶"_s},
        {"ListaDenConfigGestMob", {}, u"Doar locatii¶Terminal¶"_s},
        {"OptiuniGestMob", {}, {}},
        {"SetConfigGestMob", u"LOC"_s, {}},
        {"OptiuniGestMob", {}, u"4,6,"_s},
        {"SetConfigGestMob", u"?"_s, {}},
        {"OptiuniGestMob", {}, {}},
        {Pachet, Usa3, u"1|…"_s},
        {Pachet, Straina, u"2|Oferta 101¶Oferta 103¶|…"_s},
        {"PachetMobile_StergeLista", {}, u"@"_s},
        {"PachetMobile_NumarArticoleIntroduse", {}, u"0 articole¶"_s},
        {"EsteUserTalvikAdmin", {}, u"false"_s},
        {"LoginNVTalvik", u"VECgresit"_s, u"false"_s},
        {"LoginNVTalvik", u"VECclar3"_s, u"true"_s},
        {"EsteUserTalvikAdmin", {}, u"true"_s},
        {"LogOffNVTalvik", {}, u"@"_s},
        {"EsteUserTalvikAdmin", {}, u"false"_s},
        {"NuExista", {}, u"500 …"_s},
        {"LoginNVTalvik", {}, u"500 …"_s},
    });
}

TEST_P(Terminale, OffcutsGoIntoDrawersAndLeaveTheStock) {
    CreeazaStocul();
    for (const auto& [id, grupa] :
         {std::pair(1, u"G"_s), {2, u"G"_s}, {3, u"H"_s}, {4, u"H"_s}, {5, QString()}, {6, u"K"_s}, {7, u"G"_s}})
        AdaugaRest(id, grupa);
    // Without a number of its stock, the offcut's label must be refused.
    Proba.Executa(u"UPDATE ResturiOpti SET NrStocImplicit=NULL WHERE IDRest=7"_s);
    // In group G drawer 1 is full with three and drawer 2 has room for one more, since the nine
    // whole bars in it don't count. So offcut 1 goes into drawer 2, and offcut 2 has to open
    // drawer 3.
    Proba.Executa(
        u"INSERT INTO StocProfile02 (ID, Cod, Lung, Bara, NrBucati, GrupaSertarRest, SertarRest, RestFolosit) "
        "VALUES (901, 'A', 500, '', 3, 'G', 1, NULL), (902, 'A', 500, '', 2, 'G', 2, NULL), "
        "(903, 'A', 6000, 'X', 9, 'G', 2, NULL), (904, 'A', 500, '', 1, 'K', 3, 'X'), "
        "(905, 'A', 500, '', 1, 'K', 3, NULL), (906, 'A', 500, '', 1, 'K', 4, 'X')"_s);
    std::vector<TListaProfile> liste(1);
    liste[0].Cod = u"A"_s;
    liste[0].NrStoc = liste[0].SetariCNC.NrStoc = 1;
    liste[0].SetariCNC.NrStocResturi = 2;
    liste[0].Opti.resize(5);
    liste[0].Opti[0].IDRestIntrat = 1;
    liste[0].Opti[0].ID_InStoc = 902; // the offcut's own number goes first
    liste[0].Opti[1].ID_InStoc = 901; // two of three equal ones, cut together
    // These two have no number and are looked up by drawer and length. In drawer 3 the row marked
    // as used, 904, is to go and 905 to stay.
    liste[0].Opti[2].SertarRestIntrat = 1;
    liste[0].Opti[3].SertarRestIntrat = 3;
    liste[0].Opti[2].Lung = liste[0].Opti[3].Lung = 500;
    // A new bar is no offcut, so scanning the plan must leave its nine pieces alone.
    liste[0].Opti[4].Bara = true;
    liste[0].Opti[4].ID_InStoc = 903;
    Porneste();
    const auto sertar = [](const char* numar, const char* grupa) {
        return u"Sertar: %1¶¶¶Stoc:  2¶Grupă: %2|0|@"_s.arg(QString::fromLatin1(numar), QString::fromLatin1(grupa));
    };
    // A label scanned twice names the same drawer and adds no second piece. An offcut without a
    // group enters the stock without a drawer.
    Pasi({
        {Rest, u"R1"_s, sertar("2", "G")},
        {Rest, u"R1"_s, sertar("2", "G")},
        {Rest, u"R2"_s, sertar("3", "G")},
        {Rest, u"R3"_s, sertar("1", "H")}, // a group without a row: one to a drawer
        {Rest, u"R4"_s, sertar("2", "H")},
        {Rest, u"R5"_s, sertar("", "")},
        {Rest, u"R5"_s, sertar("", "")},
        {Rest, u"R6"_s, sertar("2", "K")}, // the free number below 3 and 4
        {Rest, u"R7"_s, u"Stocul restului nu există: 0|2|@"_s},
        {Rest, u"R1x"_s, u"IDRest inexistent!|2|@"_s},
        {Rest, u"R77"_s, u"IDRest inexistent!|2|@"_s},
    });
    // The production cycle and the file's number are stored for the drawer, so offcut 5, which has
    // none, has neither.
    EXPECT_EQ(Randuri(u"SELECT IDRest, Cod, Culoare, Lung, NrBucati, SertarRest, CodCicluProdSertarRest, "
                      "NrFisierCNCSertarRest FROM StocProfile02 WHERE IDRest IN (1, 5) ORDER BY IDRest"_s),
              u"1|T60|Alb|900|1|2|301|7;5|T60|Alb|900|1|||"_s);
    Proba.Executa(u"INSERT INTO Optimizari_2001_05 (NrOpti, Opti) VALUES (7, :B), (8, NULL)"_s,
                  {u"B"_s, ArhiveazaStreamZip(ScrieListaProfileInStream(liste))});
    // The first three labels name an empty plan, a plan that isn't there and a month without a
    // table; month 13 is an error. The valid label is scanned twice, and the second time must take
    // nothing more out.
    Pasi({
        {Rest, u"O2001058"_s, u"Optimizarea nu este găsită.|2|@"_s},
        {Rest, u"O2001059"_s, u"Optimizarea nu este găsită.|2|@"_s},
        {Rest, u"O2002057"_s, u"Optimizarea nu este găsită.|2|@"_s}, // nothing was optimised in that month
        {Rest, u"O2001137"_s, u"500 …"_s},
        {Rest, u"O2001057"_s, u"OK. Resturile au fost scoase din stoc.|0|@"_s},
        {Rest, u"O2001057"_s, u"OK. Resturile au fost scoase din stoc.|0|@"_s},
        {Rest, u"R1"_s, u"Restul a fost folosit în optimizarea: 7 (05.2001)|2|@"_s},
    });
    // Offcut 1 went instead of 902, which keeps its two pieces; 901 fell from three to one, and
    // 904 is gone.
    EXPECT_EQ(Randuri(u"SELECT COALESCE(IDRest, ID) AS N, NrBucati FROM StocProfile02 ORDER BY N"_s),
              u"2|1;3|1;4|1;5|1;6|1;901|1;902|2;903|9;905|1;906|1"_s);
    EXPECT_EQ(Randuri(u"SELECT NrOpti FROM Optimizari_2001_05 WHERE ResturiSterse='X'"_s), u"7"_s);
}

TEST_P(Terminale, ASessionOutlivesItsDatabaseServer) {
    Comanda101InDispozitia15();
    const TTestHttpServer poarta([](const QByteArray&) { return TTestHttpServer::Response("200 OK"); });
    // The gate's port stands before the real one, so an attempt to connect reaches it first and
    // can be counted.
    Proba.Setari.PortList.prepend(QString::number(poarta.Port()) + u',');
    // Whoever connects to the database knocks at this port first: it is opened, and nothing is sent.
    const auto conectari = [&poarta] {
        THttpClient().Get(poarta.Url()); // is answered when all knocks before it are counted
        // A connection that sent nothing is recorded as an empty request; the question of the line
        // above is not empty and so is not counted.
        return poarta.Requests().count(QByteArray());
    };
    Porneste();
    // Leaves a chosen delivery, a package with one product and a waiting window in the session,
    // which must survive the stop.
    Pasi({{"SetConfigGestMob", u"HH"_s, {}},
          {Alege, u"15"_s, u"…|true"_s},
          {Pachet, Usa3, u"1|…"_s},
          {Inreg, Fereastra1, u"…|1|@"_s}});
    StopTestServer(GetParam());
    const qsizetype pornita = conectari();
    Pasi({
        {Inreg, u"A1"_s, u"…|2|@"_s},
        {Pachet, u"PK1"_s, u"0|||…|2|@"_s},
        {Continut, u"PK1"_s, u"0||…|2|@"_s},
        {Incarca, Fereastra2, u"…|Error|2|false|@"_s},
        {Comanda, u"1"_s, u"500 …"_s},
    });
    // Five calls, five attempts: a call that tried again would keep the operator waiting twice.
    EXPECT_EQ(conectari() - pornita, 5) << "each call waits for a vanished server once";
    // A session that begins while the database is away. Its login says why it fails, and it must
    // be usable later without a restart.
    TTerminalProba pornitFaraBaza(Port, "2");
    EXPECT_TRUE(pornitFaraBaza("LoginNVTalvik", u"ANAparola1"_s).startsWith(u"500 Connection to SQL server faild: "_s));
    EXPECT_EQ(pornitFaraBaza("ListaCodConfigGestMob"), u""_s);
    StartTestServer(GetParam());

    // The location reaches the window read before the stop, and the package gets the door
    // collected then. The refused calls in between must not have cleared them.
    Pasi({{Inreg, u"A1"_s, u"OK|0|@"_s}, {Pachet, u"PK1"_s, u"…|0|@"_s}, {Incarca, Fereastra2, u"…|OK|0|false|@"_s}});
    EXPECT_EQ(Ferestre(u"Locatie, Pachet, Post8"_s), u"A1||ana;||NO;TR-1||ana;|PK1|NO"_s);
    EXPECT_EQ(pornitFaraBaza("LoginNVTalvik", u"ANAparola1"_s), u"true"_s);
    EXPECT_EQ(pornitFaraBaza("ListaCodConfigGestMob"), u"LOC¶HH¶"_s);
}

TEST_P(Terminale, WhatIsGreenIsStoredAlsoWhenTheDatabaseStopsMeanwhile) {
    Porneste();
    // Written by the thread and read after it was joined, so they need no lock.
    int ultimaVerde = 0, ultima = 0;
    std::latch pornit(1);
    std::jthread scaneaza([&] {
        // Each round reads the window and places it at the number of the round, so the location
        // tells which round was stored last. The first refusal ends the loop.
        for (QString raspuns; !raspuns.endsWith(u"|2|@"_s);) {
            // The database is stopped from the fifth round on, when four rounds are complete;
            // hence the 4 below.
            if (++ultima == 5) pornit.count_down();
            raspuns = (*T)(Inreg, Fereastra1);
            if (raspuns.endsWith(u"|1|@"_s)) raspuns = (*T)(Inreg, QString::number(ultima));
            if (raspuns == u"OK|0|@"_s) ultimaVerde = ultima;
            if (T->Ultimul.Status != 200) return void(ADD_FAILURE() << raspuns.toStdString());
        }
    });
    pornit.wait();
    StopTestServer(GetParam());
    scaneaza.join();
    StartTestServer(GetParam());
    EXPECT_GE(ultimaVerde, 4);
    // Not compared for equality: a location may have been stored although its answer was lost with
    // the database.
    EXPECT_GE(Ferestre(u"Locatie"_s).section(u';', 0, 0).toInt(), ultimaVerde);
}

TEST_P(Terminale, CodesAreOnlyEverValues) {
    Comanda101InDispozitia15();
    CreeazaStocul();
    // Gives patterns something to hit: if PK% were taken as a pattern, it would find this package.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Pachet='PK1' WHERE CodUnicElement=3"_s);
    const QString inainte = Ferestre(u"*"_s);
    Porneste();
    Pasi({{Alege, u"15"_s, u"…|true"_s}});
    // Quotes, a wildcard, a backslash, slashes for the address, placeholders of SQL and of the
    // program, and a very long text outside ASCII. Any code beginning with PK is accepted as a
    // package that waits, but it has no products, so the location after it is refused.
    for (const QString& cod : {u"' OR '1'='1"_s, u"%"_s, u"\\' OR 1=1 -- "_s, u"a/b//../"_s,
                               u"\"; DROP TABLE x; :P %1 %s"_s, QString(10000, u'ș')})
        Pasi({
            {"LoginNVTalvik", u"ANA"_s + cod, u"false"_s},
            {Inreg, cod, u"…|2|@"_s},
            {Inreg, u"PK"_s + cod, u"PK"_s + cod.left(30) + u"…|1|@"_s},
            {Inreg, u"A1"_s, u"…|2|@"_s},
            {Incarca, u"PK"_s + cod, u"…|2|false|@"_s},
            {Continut, u"PK"_s + cod, u"0||…"_s},
            {Comanda, cod, u"||Cod bare negăsit!|false"_s},
            {Rest, u"R"_s + cod, u"IDRest inexistent!|2|@"_s},
            {Rest, u"O"_s + cod, u"500 …"_s},
        });
    // A package's code that is too long is refused, and the door stays in the list for the next
    // one.
    Pasi({{Pachet, Usa3, u"1|…"_s}, {Pachet, u"PK"_s + QString(10000, u'x'), u"…|2|@"_s}});
    EXPECT_EQ(Ferestre(u"*"_s), inainte);
    // The same characters in a short code are allowed, and must be stored exactly as they were
    // scanned.
    Pasi({{Pachet, u"PK'/%\\"_s, u"…|0|@"_s}, {Inreg, Fereastra1, u"…|1|@"_s}, {Inreg, u"'/%\\:a"_s, u"OK|0|@"_s}});
    EXPECT_EQ(Ferestre(u"Locatie, Pachet"_s), u"'/%\\:a|;|;R1|PK1;|PK'/%\\"_s);
}

// Five handhelds scan at the same time, again and again; some have chosen the truck, some its group. Whichever of them
// marks it last, it was delivered with the latest of their scans.
TEST_P(Terminale, ATruckLoadedTogetherIsDeliveredWithTheLastScan) {
    constexpr int Ture = 20;
    Proba.Executa(u"UPDATE {P}DispLivrare SET AddFromDevice='X', Grupa=3 WHERE Numar=15"_s);
    // The histories are counted at the end, so they have to begin empty.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET LocatiiTrecute=''"_s);
    Porneste();
    std::map<QString, std::unique_ptr<TTerminalProba>> terminale;
    for (const QString& cod : {Fereastra1, Fereastra2, Usa3, Straina, Veche}) {
        terminale[cod] = Logat("c" + cod.toLatin1());
        (*terminale[cod])(Alege, u"15"_s);
    }
    // Counts products whose date is that of their delivery and whose own scan is not later than
    // it. Both years are joined because one of the five windows is last year's.
    const QString livrate = u" FROM (SELECT * FROM {P}ferestre_{Y} UNION ALL SELECT * FROM {P}ferestre_{Y-1}) F INNER "
                            u"JOIN {P}DispLivrare D "
                            "ON F.NrDispLivrare=D.Numar WHERE D.Numar=15 AND F.DataLivrare=D.Livrat AND "
                            "D.Livrat>F.DataLocatie - INTERVAL '0.001' SECOND"_s; // it is stored in milliseconds
    for (int tura = 0; tura < Ture; ++tura) {
        std::vector<std::jthread> scanari;
        for (const auto& [cod, terminal] : terminale)
            scanari.emplace_back([&cod, &t = *terminal] {
                // The delivery is empty at first and each scan takes its own product in, so it is
                // complete after any scan, in the first round too.
                EXPECT_THAT(t(Incarca, cod).toStdString(), testing::HasSubstr("|OK|0|true|"));
            });
        // Destroying the threads joins them, so the query sees the round finished.
        scanari.clear();
        EXPECT_EQ(Randuri(u"SELECT COUNT(*)"_s + livrate), u"5"_s) << tura;
        if (tura == 0) // now that the truck has taken all products in
            for (const QString& cod : {Fereastra1, Straina}) (*terminale[cod])("Livrare_SetGrupaDispLivrare", u"3"_s);
    }
    // A scan moves the previous location into the history. The first one moves the old shelf, the
    // other 19 move TR-1, which makes 95 for five windows; a lost update would give fewer.
    EXPECT_EQ(Randuri(u"SELECT F.LocatiiTrecute"_s + livrate).count(u"TR-1 (ana)"_s), 5 * (Ture - 1));
}

TEST_P(Terminale, FiftyAtOnce) {
    constexpr int Numar = 50;
    CreeazaStocul();
    for (int id = 1; id <= Numar; ++id) AdaugaRest(id, u"G"_s);
    Comanda101InDispozitia15();
    Proba.Executa(u"UPDATE {P}DispLivrare SET CodTransport='TR-2', AddFromDevice='X' WHERE Numar=16"_s);
    Proba.Executa(u"UPDATE {P}DispLivrare SET CodTransport='TR-3', AddFromDevice='X' WHERE Numar=17"_s);
    Porneste();

    // The first latch lets all handhelds start together. The second holds the loading back until
    // everybody has packed, so no one packs again what is already on the truck.
    std::latch gata(Numar), alese(Numar);
    std::atomic<int> luataDe[2] = {0, 0};
    std::vector<std::jthread> terminale;
    for (int i = 0; i < Numar; ++i)
        terminale.emplace_back([&, i] {
            const auto logat = Logat("m" + QByteArray::number(i));
            TTerminalProba& t = *logat;
            t("SetConfigGestMob", u"HH"_s);
            t(Alege, QString::number(16 + i % 2));
            gata.arrive_and_wait();
            luataDe[i % 2] += t(Incarca, Straina).contains(u"|OK|0|"_s); // two trucks want the same free window
            // Each handheld scans its own offcut and the next, the last one going back to number
            // 1, so each offcut is scanned by two handhelds and must enter the stock once.
            for (const int id : {i + 1, (i + 1) % Numar + 1})
                EXPECT_TRUE(t(Rest, u"R%1"_s.arg(id)).endsWith(u"|0|@"_s));
            // Half of the handhelds scan the two products in the opposite order, so packages that
            // lock rows in the order of scanning could block each other.
            for (const QString& cod : {i % 2 ? Usa3 : Fereastra2, i % 2 ? Fereastra2 : Usa3}) t(Pachet, cod);
            EXPECT_EQ(t(Pachet, u"PK1"_s), u"0|||OK. Pachet creat.|0|@"_s);
            t(Alege, u"15"_s);
            alese.arrive_and_wait();
            for (const QString& cod : {u"PK1"_s, Fereastra1})
                EXPECT_THAT(t(Incarca, cod).toStdString(), testing::HasSubstr("|OK|0|"));
        });
    terminale.clear();

    // Which truck wins is open, but all 25 handhelds that chose it must get the window, and none
    // of the others.
    const int castigator = luataDe[1] > 0;
    EXPECT_EQ(luataDe[castigator], Numar / 2);
    EXPECT_EQ(luataDe[1 - castigator], 0);
    EXPECT_EQ(Ferestre(u"NrDispLivrare, Locatie"_s, 103), castigator ? u"17|TR-3;|"_s : u"16|TR-2;|"_s);
    Pasi({{Alege, u"15"_s, u"TR-1|"_s + Linie + u"…|true|true"_s}});
    EXPECT_EQ(T->Ultimul.Body.count("TR-1, "), 2); // the window and the package
    // Fifty offcuts at three to a drawer fill 16 drawers and put two into the seventeenth. More
    // drawers or double numbers would show that two scans had worked from the same count.
    EXPECT_EQ(Randuri(u"SELECT COUNT(*), COUNT(DISTINCT IDRest), MAX(SertarRest) FROM StocProfile02"_s), u"50|50|17"_s);
    EXPECT_EQ(Randuri(u"SELECT SertarRest FROM StocProfile02 GROUP BY SertarRest HAVING COUNT(*)>3"_s), u""_s);
}

} // namespace
