// The logic behind the delivery pages, on both database servers.
#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/web/WebGrid.h"
#include "production/mobileserver/DispLivBaza.h"
#include "tests/production/ProbaProductie.h"

#include <latch>
#include <thread>

using namespace GestMobSrv;

namespace {

// Runs the delivery logic against each server that ServereProductie lists. A test prepares rows by
// SQL through Proba, enters with Intra, works on Baza as the pages would, and then compares the
// datasets, read with Coloana, or the tables, read with Numere or Proba.Randuri, with what it
// expects. Intra has to come before any work on Baza, as it logs in and opens the tables.
// Including and excluding depend on two selections: the current row of uqDispLiv is the
// disposition, that of uqOferte the order.
QString Coloana(TDataSet& ds, const QString& camp, bool sortata = false) {
    QStringList valori;
    // A closed dataset gives an empty text. Rows count from 1.
    for (int i = 1; ds.Active() && i <= ds.RecordCount(); ++i) {
        const TRowLook rand(ds, i);
        valori << ValoareCampText(ds, camp);
    }
    if (sortata) valori.sort();
    return valori.join(u',');
}

class Dispozitii : public testing::TestWithParam<QString> {
protected:
    void Intra(const QString& user) {
        ASSERT_EQ(Dm->LoginNV(user, user + u'1'), mlOK);
        Baza.DeschideTabele();
        Baza.FerestreChecked = true;
        // Reaches back far enough for order 99, whose windows lie in last year's table.
        Baza.SetPerioada(u"2 ani în urmă"_s);
    }
    void AlegeOferta(int cod) { ASSERT_TRUE(Baza.uqOferte.Locate(u"CodUnicOferta"_s, cod)); }
    QString Oferte() { return Coloana(Baza.uqOferte, u"CodUnicOferta"_s, true); }
    // One entry per row, empty where no disposition is set. This year's six windows without one
    // therefore give five commas.
    QString Numere(const QString& tabel) {
        return Proba.Randuri(u"SELECT NrDispLivrare FROM {P}%1 ORDER BY IDUnicOferta, CodUnicElement"_s.arg(tabel))
            .replace(u'\n', u',');
    }

    // Declared in the order they need each other: the test database first, then the data module
    // that connects to it, then Baza, which refers to the module.
    TProbaProductie Proba{GetParam()};
    const std::unique_ptr<TDataModuleTalvikClient> Dm = CreeazaModulDate();
    TDispLivBaza Baza{*Dm};
};
INSTANTIATE_TEST_SUITE_P(Servere, Dispozitii, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(Dispozitii, AUserSeesHisOwnUnlessHeMaySeeAll) {
    Proba.Executa(u"UPDATE {P}DispLivrare SET CreatDe='admin' WHERE Numar=16"_s);
    Proba.Executa(u"UPDATE {P}DispLivrare SET CreatIn={Y-1}0101 WHERE Numar=15"_s);
    // A CASE without ELSE gives NULL, so dan alone gets the X.
    Proba.Executa(u"UPDATE UsersList SET R27=CASE UserName WHEN 'dan' THEN 'X' END"_s);
    for (const auto& [user, numere] :
         {std::pair(u"admin"_s, u"16"_s), {u"livrare"_s, u"17,16"_s}, {u"dan"_s, u"17,16"_s}}) {
        Intra(user);
        EXPECT_EQ(Coloana(Baza.uqDispLiv, u"Numar"_s), numere);
    }
}

TEST_P(Dispozitii, OrdersAreIncludedByKindAndFoundAgain) {
    Proba.Executa(u"UPDATE {P}termopane_{Y} SET LivrarePeFer='X' WHERE NrTermopan=2"_s);
    Proba.Executa(u"UPDATE Oferte_{Y} SET CodIntern='A-1' WHERE CodUnicOferta=103"_s);
    Intra(u"livrare"_s);
    EXPECT_EQ(Oferte(), u"101,103,99"_s); // also the year between the period's first and last
    AlegeOferta(101);
    Baza.TermopaneChecked = true;
    Baza.InclExclOfertaSelInLivrare(TDispLivBaza::Include);
    EXPECT_EQ(Numere(u"ferestre_{Y}"_s) + u' ' + Numere(u"accesorii_{Y}"_s) + u' ' + Numere(u"termopane_{Y}"_s),
              u"17,17,17,17,, ,,, 17,17"_s);
    EXPECT_EQ(Coloana(Baza.uqTerm, u"NrDispLivrare"_s), u"17"_s); // the mounted one is not shown
    QStringList inOferta =
        Proba.Randuri(u"SELECT NrDispLivrare FROM Oferte_{Y} WHERE CodUnicOferta=101"_s).split(u", "_s);
    inOferta.sort();
    EXPECT_EQ(inOferta, (QStringList{{}, u"17"_s}));
    EXPECT_EQ(Proba.Randuri(u"SELECT CodUnicOferta FROM Oferte_{Y} WHERE NrDispLivrare LIKE '%17%'"_s), u"101"_s);

    // Upper and lower case count, so a-1 does not find A-1; the blank entry is passed over without
    // a message.
    EXPECT_EQ(Baza.IncludeComenziDupaCodIntern({u"a-1"_s, u" "_s}), u"Nu există codul intern: \"a-1\"\r\n"_s);
    EXPECT_EQ(Baza.IncludeComenziDupaCodUnicOferta({u" 99\r"_s, u"x"_s}),
              u"Nu există codul unic de ofertă: \"x\"\r\n"_s);
    EXPECT_EQ(Numere(u"ferestre_{Y-1}"_s), u"17"_s);
    Baza.SetDoarDispCurenta(true);
    EXPECT_EQ(Oferte(), u"101,99"_s);
    AlegeOferta(101);
    EXPECT_TRUE(Baza.uqAcc.IsEmpty());
    Baza.InclExclOfertaSelInLivrare(TDispLivBaza::Exclude);
    EXPECT_EQ(Numere(u"ferestre_{Y}"_s), u",,,,,"_s);
    Baza.SetDoarDispCurenta(false);
    Baza.SetFaraDispLivrare(true);
    EXPECT_EQ(Oferte(), u"101,103"_s);

    Baza.Tara = u"AUS"_s;
    Baza.NumeFisier = u"TA 1"_s;
    Baza.RefreshComplet();
    EXPECT_EQ(Oferte(), u"103"_s);
    // An unknown period closes the datasets. Including must then do nothing, without an exception,
    // as there is no order to work on.
    Baza.SetPerioada(u"cândva"_s);
    EXPECT_FALSE(Baza.uqOferte.Active() || Baza.uqFer.Active());
    Baza.InclExclOfertaSelInLivrare(TDispLivBaza::Include);
}

TEST_P(Dispozitii, ADeliveredDispositionTakesTheRightToChange) {
    for (const auto& [user, numar] : {std::pair(u"livrare"_s, u""_s), {u"admin"_s, u"17"_s}}) {
        // Open again before the login, delivered after it: the datasets still show the old state,
        // so the right has to be checked in the database.
        Proba.Executa(u"UPDATE {P}DispLivrare SET Livrat=NULL, CreatDe='admin'"_s);
        Intra(user);
        Proba.Executa(u"UPDATE {P}DispLivrare SET Livrat=NOW()"_s); // by a handheld, meanwhile
        AlegeOferta(103);
        Baza.InclExclOfertaSelInLivrare(TDispLivBaza::Include);
        Baza.IncludeComenziDupaCodUnicOferta({u"99"_s});
        // For admin this reads ,,,,17,17 from this year's table, with the four windows of order
        // 101 untouched, followed by 17 for the single window of order 99. For livrare the same
        // places stay empty.
        EXPECT_EQ(Numere(u"ferestre_{Y}"_s) + Numere(u"ferestre_{Y-1}"_s), u",,,,%1,%1%1"_s.arg(numar));
    }
}

// Of order 101, window 1 was delivered with 15 and window 3 came back.
TEST_P(Dispozitii, DeliveredProductsStayWithTheirDisposition) {
    struct TCaz {
        QString User;
        int Dispozitie;
        QString Inclus, Exclus; // the dispositions of windows 1 to 4 afterwards
        bool Scoate;            // window 1 may be taken out by hand
    };
    // Disposition 15 is delivered, 17 is open, and both were made by admin. With 17 selected,
    // including takes the three windows that are not delivered, even number 3 with its old 15, and
    // leaves window 1. With 15 selected, livrare can change nothing, while admin may load it again
    // and clear it completely.
    const std::vector<TCaz> cazuri{{u"livrare"_s, 17, u"15,17,17,17"_s, u"15,,,"_s, false},
                                   {u"admin"_s, 17, u"15,17,17,17"_s, u"15,,,"_s, false},
                                   {u"livrare"_s, 15, u"15,,15,"_s, u"15,,15,"_s, false},
                                   {u"admin"_s, 15, u"15,15,15,15"_s, u",,,"_s, true}};
    Proba.Executa(u"UPDATE {P}DispLivrare SET CreatDe='admin'"_s);
    for (const TCaz& caz : cazuri) {
        Proba.Executa(u"UPDATE {P}DispLivrare SET Livrat=CASE Numar WHEN 15 THEN NOW() END"_s);
        // Puts back the same start before each step: 15 for windows 1 and 3, nothing for 2 and 4,
        // and a delivery date for window 1 alone.
        const auto dinNou = [&] {
            Proba.Executa(u"UPDATE {P}ferestre_{Y} SET NrDispLivrare=CASE WHEN CodUnicElement IN (1, 3) THEN 15 END, "
                          "DataLivrare=CASE CodUnicElement WHEN 1 THEN NOW() END WHERE CodUnicOferta=101"_s);
        };
        const auto numere = [&] {
            return Proba
                .Randuri(u"SELECT NrDispLivrare FROM {P}ferestre_{Y} WHERE CodUnicOferta=101 ORDER BY CodUnicElement"_s)
                .replace(u'\n', u',');
        };
        SCOPED_TRACE(caz.User.toStdString() + ' ' + std::to_string(caz.Dispozitie));
        Intra(caz.User);
        ASSERT_TRUE(Baza.uqDispLiv.Locate(u"Numar"_s, caz.Dispozitie));
        dinNou();
        AlegeOferta(101);
        Baza.InclExclOfertaSelInLivrare(TDispLivBaza::Include);
        EXPECT_EQ(numere(), caz.Inclus);
        // A delivered disposition that gets more to load is no longer delivered.
        EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}DispLivrare WHERE Livrat IS NOT NULL"_s),
                  caz.Scoate ? u"0"_s : u"1"_s);
        // Resets the windows, not the disposition: in the last case 15 has been opened by the
        // include and stays open for the steps that follow.
        dinNou();
        Baza.InclExclOfertaSelInLivrare(TDispLivBaza::Exclude);
        EXPECT_EQ(numere(), caz.Exclus);

        dinNou();
        AlegeOferta(101);
        const auto scrie = [&](const QString& numar) { WriteCell(Baza.uqFer, u"NrDispLivrare"_s, numar); };
        EXPECT_TRUE(Baza.uqFer.Locate(u"CodUnicElement"_s, 1));
        if (caz.Scoate)
            scrie(u""_s);
        else
            EXPECT_THROW(scrie(u""_s), EMesajUtilizator);
        EXPECT_TRUE(Baza.uqFer.Locate(u"CodUnicElement"_s, 3));
        EXPECT_THROW(scrie(u"404"_s), EMesajUtilizator); // there is none
        scrie(u"16"_s);
        EXPECT_EQ(numere(), caz.Scoate ? u",,16,"_s : u"15,,16,"_s);
    }
}

// Both windows of order 103 went out on truck TR-1. The second came back and is to go out with the truck's next tour.
TEST_P(Dispozitii, AReturnedProductIsDeliveredAgainWithItsNewDisposition) {
    Proba.Executa(u"UPDATE {P}DispLivrare SET CodTransport='TR-1', CreatDe='admin', "
                  "Livrat=CASE Numar WHEN 15 THEN NOW() END"_s);
    // Two ways to the same result: the new number typed into the table, or the old one cleared
    // there and the order included in 16.
    for (const bool inTabel : {true, false}) {
        SCOPED_TRACE(inTabel);
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET NrDispLivrare=15, DataLivrare=NOW(), Locatie='TR-1', Pachet='DPK7' "
                      "WHERE CodUnicOferta=103"_s);
        Intra(u"admin"_s);
        EXPECT_EQ(Oferte(), u"101,99"_s);
        ASSERT_TRUE(Baza.uqDispLiv.Locate(u"Numar"_s, 15));
        // Both windows are delivered, so the plain list lacks order 103. Limited to disposition
        // 15, it can be selected again.
        Baza.SetDoarDispCurenta(true);
        AlegeOferta(103);
        ASSERT_TRUE(Baza.uqFer.Locate(u"CodUnicElement"_s, 2));
        WriteCell(Baza.uqFer, u"NrDispLivrare"_s, inTabel ? u"16"_s : u""_s);
        Baza.SetDoarDispCurenta(false);
        EXPECT_EQ(Oferte(), u"101,103,99"_s);
        if (!inTabel) {
            ASSERT_TRUE(Baza.uqDispLiv.Locate(u"Numar"_s, 16));
            AlegeOferta(103);
            Baza.InclExclOfertaSelInLivrare(TDispLivBaza::Include);
        }
        // Window 1 keeps its whole delivery. Window 2 has lost place, package and delivery date
        // along with its old number.
        EXPECT_EQ(Proba.Randuri(u"SELECT NrDispLivrare, Locatie, Pachet, CASE WHEN DataLivrare IS NULL THEN '' ELSE "
                                "'livrata' END FROM {P}ferestre_{Y} WHERE CodUnicOferta=103 ORDER BY CodUnicElement"_s),
                  u"15|TR-1|DPK7|livrata\n16|||"_s);
    }
}

TEST_P(Dispozitii, ElementsShowTheirLastScanAndStoreOnlyWhatWasEdited) {
    // Posts 3 and 7 share the latest time that counts, as the later one of post 8 is cancelled.
    // Asamblare has to win the tie.
    Proba.Executa(
        u"UPDATE {P}ferestre_{Y} SET Post1Data='2020-01-01 08:00:00', Post3Data='2020-02-03 04:05:06', "
        "Post7Data='2020-02-03 04:05:06', Post8Data='2020-03-01 08:00:00', Post1='ion', Post3='ion', Post7='ion', "
        "Post8='NO' WHERE CodUnicElement=1"_s); // the last one is cancelled
    Intra(u"livrare"_s);
    AlegeOferta(101);
    const QStringList scanari = Coloana(Baza.uqFer, u"UltimaScanare"_s).split(u',');
    EXPECT_TRUE(scanari[0].startsWith(u"Asamblare - "_s) && scanari[0].contains(u":05:06"_s))
        << scanari[0].toStdString();
    EXPECT_EQ(scanari.last(), QString(75, u'-'));

    // The dataset has read the old place by now. Writing the whole row back would undo this
    // change, so Locatie must still be nou after the edits.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Locatie='nou'"_s); // a handheld, meanwhile
    WriteCell(Baza.uqFer, u"Pachet"_s, u"PK'1"_s);
    WriteCell(Baza.uqFer, u"RastelLivrare"_s, u"4"_s);
    WriteCell(Baza.uqTerm, u"NrDispLivrare"_s, u"15"_s);
    EXPECT_EQ(
        Proba.Randuri(u"SELECT CodUnicOferta, CodUnicElement, Pachet, RastelLivrare, Locatie FROM {P}ferestre_{Y} "
                      "WHERE Pachet<>''"_s),
        u"101|1|PK'1|4|nou"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT NrTermopan FROM {P}termopane_{Y} WHERE NrDispLivrare=15"_s), u"1"_s);
    WriteCell(Baza.uqTerm, u"NrDispLivrare"_s, u""_s);
    EXPECT_EQ(Numere(u"termopane_{Y}"_s), u","_s);
}

TEST_P(Dispozitii, AnOrderIsMarkedDeliveredAndBackAndLosesItsBox) {
    Proba.Executa(u"UPDATE Oferte_{Y} SET CodIntern='A-1' WHERE CodUnicOferta=101"_s);
    Intra(u"livrare"_s);
    AlegeOferta(103);
    Baza.StergeCutiaCuDiverseAccLaOfertaSel(TNrCutieDiverseComp::Cutie1);
    Baza.MarcheazaOfertaSelCaFiindLivrata();
    AlegeOferta(101);
    // Order 101 has no second box, so nothing goes. Its first box is element 600000.
    Baza.StergeCutiaCuDiverseAccLaOfertaSel(TNrCutieDiverseComp::Cutie2);
    EXPECT_EQ(Coloana(Baza.uqAcc, u"CodUnicElement"_s), u"5,6,7,600000"_s);
    Baza.StergeCutiaCuDiverseAccLaOfertaSel(TNrCutieDiverseComp::Cutie1);
    EXPECT_EQ(Coloana(Baza.uqAcc, u"CodUnicElement"_s), u"5,6,7"_s);
    Baza.MarcheazaOfertaSelCaFiindLivrata();
    EXPECT_EQ(Oferte(), u"99"_s);
    EXPECT_THROW(Baza.MarcheazaOfertaCaNelivrata(u"A-2"_s), EMesajUtilizator);
    // Window 1 of order 101 is on the truck in package PK1, 2 on the truck in the delivery
    // package, 3 placed in that package, 4 on R1. Only truck and delivery package are to be
    // cleared, so PK1 and R1 stay. The two windows of order 103 must not change.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET LocatiiTrecute=NULL, "
                  "Locatie=CASE CodUnicElement WHEN 3 THEN 'DPK7' WHEN 4 THEN 'R1' ELSE 'TR-1' END, "
                  "Pachet=CASE CodUnicElement WHEN 1 THEN 'PK1' WHEN 4 THEN '' ELSE 'DPK7' END"_s);
    Proba.Executa(u"UPDATE {P}accesorii_{Y} SET Locatie='TR-1', DataLivrare=NULL WHERE CodUnicElement=6"_s);
    Baza.MarcheazaOfertaCaNelivrata(u"A-1"_s);
    EXPECT_EQ(Oferte(), u"101,99"_s);
    // It has left the truck and the delivery package.
    EXPECT_EQ(Proba.Randuri(u"SELECT Locatie, Pachet FROM {P}ferestre_{Y} ORDER BY CodUnicOferta, CodUnicElement"_s),
              u"|PK1\n|\n|\nR1|\nTR-1|PK1\nTR-1|DPK7"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE LocatiiTrecute LIKE '%TR-1 %'"_s), u"2"_s);
    // What had not been delivered yet waits on its truck.
    EXPECT_EQ(Proba.Randuri(u"SELECT CodUnicElement FROM {P}accesorii_{Y} WHERE Locatie='TR-1'"_s), u"6"_s);
}

TEST_P(Dispozitii, AWindowThatIsPutOnARackMeanwhileKeepsItsPlace) {
    Proba.Executa(u"UPDATE Oferte_{Y} SET CodIntern='A-1' WHERE CodUnicOferta=101"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Locatie='TR-1', DataLivrare=NOW()"_s);
    Intra(u"livrare"_s);
    std::latch pusa(1);
    std::jthread terminal([&] {
        // The thread needs a connection of its own; its transaction holds the row while the main
        // thread works.
        const auto dm = CreeazaModulDate();
        TSqlConnection& con = dm->NVConn().ucDL();
        con.AllOrNothing([&] {
            con.Execute(u"UPDATE %1 SET Locatie='R7' WHERE CodUnicOferta=101 AND CodUnicElement=3"_s.arg(
                dm->NumeTabelFerestre(TDateTime::Now())));
            // Counted down after the update and before the commit, so the other side starts while
            // the row is locked.
            pusa.count_down();
            std::this_thread::sleep_for(std::chrono::milliseconds(500)); // the old place is read, the row still held
        });
    });
    pusa.wait();
    // Has to wait for the other transaction and then respect R7, not clear the row because it had
    // read TR-1.
    Baza.MarcheazaOfertaCaNelivrata(u"A-1"_s);
    terminal.join();
    EXPECT_EQ(Proba.Randuri(u"SELECT Locatie FROM {P}ferestre_{Y} WHERE CodUnicOferta=101 ORDER BY CodUnicElement"_s),
              u"\n\nR7\n"_s);
}

TEST_P(Dispozitii, ColumnFiltersAddUp) {
    Proba.Executa(u"UPDATE {P}DispLivrare SET Observatii='L''Est' WHERE Numar<17"_s);
    Intra(u"livrare"_s);
    QMap<QString, QString> filtre;
    const auto filtreaza = [&](const QString& camp, const QString& valoare) {
        // The map keeps the filters of earlier calls, and each call adds, replaces or removes the
        // one of its column.
        FiltreazaDataSetDupaColoana(Baza.uqDispLiv, filtre, camp, valoare);
        return Coloana(Baza.uqDispLiv, u"Numar"_s);
    };
    // Finds L'Est: any part of the text, either case, with the apostrophe taken literally.
    EXPECT_EQ(filtreaza(u"Observatii"_s, u"'eS"_s), u"16,15"_s);
    // A numeric column takes only a number, and the refused text must not stay behind as a filter.
    EXPECT_THROW(filtreaza(u"Numar"_s, u"1 OR 1=1"_s), EConvertError);
    EXPECT_EQ(filtreaza(u"Numar"_s, u"17"_s), u""_s);
    EXPECT_EQ(filtreaza(u"Observatii"_s, {}), u"17"_s);
}

} // namespace
