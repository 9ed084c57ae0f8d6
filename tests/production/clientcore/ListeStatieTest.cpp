// What a workstation shows beside the element: counters, documents, tables, waiting windows, texts, summary sheets.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/TabeleAfisate.h"
#include "tests/production/ProbaProductie.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace {
using S = std::string;

// Checks what a workstation shows and writes around the scanned element, on a sample plant and
// once for each server. A test usually prepares rows and post settings through Proba, logs a data
// module in at a post, scans a bar code with VerificaCodBare_FiindLogat and then compares
// captions, datasets or the stored rows. The order counts: the module works from what it loaded at
// login or at the last scan, so rows changed behind it need another scan or a refresh before they
// show.
class ListeStatie : public testing::TestWithParam<QString> {
protected:
    // Joins fields with a bar and rows with a blank. It walks the dataset to its end, so a caller
    // that goes on to act on a row must first move the cursor back to one.
    static S Randuri(TDataSet& ds, const QStringList& campuri) {
        QStringList randuri;
        for (ds.First(); !ds.Eof(); ds.Next()) {
            QStringList valori;
            for (const QString& camp : campuri) valori << ds.FieldByName(camp).AsString();
            randuri << valori.join('|');
        }
        return randuri.join(' ').toStdString();
    }
    TProbaProductie Proba{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(Servere, ListeStatie, testing::ValuesIn(ServereProductie()), TestServerName);

// Two users share a read half and half; labour comes from the consumption of the read elements.
TEST_P(ListeStatie, CountersOfAPost) {
    auto dm = Proba.Logat(8);
    dm->DoiUtilizatoriSimultan = true;
    dm->VerificaCodBare_FiindLogat(u"010100010001"_s); // ana alone
    EXPECT_EQ(dm->lblNrFerAziCaption(1), "Ferestre: 1/zi, 1/lună");
    dm->LoginNVTalvik(u"USER00003parola2"_s, true);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s); // both
    dm->VerificaSiPostSecundarLaContorCitiri = true;
    dm->ActualizeazaContoareCitiri();
    const TNrCitiriPost citiri = dm->NrCitiriPostCurent();
    // For ana window 1 counts whole and window 3 half, 1 + 0.5 = 1.5; the second user has just the
    // half of window 3.
    EXPECT_EQ(citiri.CititeAzi, 1.5);
    EXPECT_EQ(citiri.CititeLuna, 1.5);
    EXPECT_EQ(citiri.CititeAziSec, 0.5);
    EXPECT_EQ(dm->lblNrFerAziCaption(2), "Ferestre: 3/zi, 3/lună");
    EXPECT_EQ(dm->GetNrCitiriPost(1000).CititeAzi, 0);

    // 60 minutes for two pieces of window 1, 90 for window 3, the latter by two users.
    Proba.Executa(u"UPDATE {P}Posturi SET CoduriManopere='M01\r\n', MinuteManopera=10 WHERE Cod=8"_s);
    dm->VerificaContorCitiri_TipTotal = TTipTotalCitiri::Ore;
    // The post's row was changed behind the module after the login, so it has to be read again
    // before the counters use its labour codes.
    dm->uqPosturi->Refresh();
    dm->FormTabContorCitiriVizibil = true;
    dm->ActualizeazaContoareCitiri();
    // Window 1 is one piece of two, 60 / 2 = 30 minutes or 0.5 hours; window 3 is 90 minutes
    // shared by two, 0.75 hours each.
    EXPECT_EQ(dm->NrCitiriPostCurent().CititeAzi, 1.2); // 0.5 + 0.75 = 1.25, halves to even
    TKSClientDataSet& tabel = dm->cdsTabContorCitiri();
    // An ASSERT, because the fields below are read from the row that Locate finds.
    ASSERT_TRUE(tabel.Locate(u"User;Post"_s, {u"ana"_s, u"Livrare"_s}));
    EXPECT_EQ(tabel.FieldByName(u"PerZi"_s).AsFloat(), 1.2);
    EXPECT_EQ(tabel.FieldByName(u"Tip"_s).AsString(), "ore");
    EXPECT_TRUE(tabel.Locate(u"User;Post"_s, {u"ion"_s, u"Livrare"_s}));

    // A cancelled read counts for nobody, the second user included.
    dm->VerificaContorCitiri_TipTotal = TTipTotalCitiri::Numar;
    // Set directly, so that CANCEL may take back the last read, window 3, whoever logged in last.
    dm->NVConn().swAnulareCitireProprie = true;
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    // Both lose their half of window 3: 1.5 - 0.5 leaves 1 for ana and 0.5 - 0.5 leaves 0 for the
    // second.
    EXPECT_EQ(dm->NrCitiriPostCurent().CititeAzi, 1);
    EXPECT_EQ(dm->NrCitiriPostCurent().CititeAziSec, 0);
}

// Window 1 was read today, window 2 on another day of this month, window 3 last month. A piece of the first two takes 30
// minutes at 0.2 a minute.
TEST_P(ListeStatie, CountersKeepToTheirDayMonthAndKind) {
    const TDateTime azi = Proba.Azi.Date(), luna = TDateTime::FromDate(azi.Year(), azi.Month(), 1);
    // On the first of a month today and luna are the same day, so the "other day" becomes the
    // second. Taking 0.001 of a day from luna goes back some 86 seconds, into last month.
    for (int element = 1; const TDateTime data : {azi, azi == luna ? luna + 1 : luna, luna - 0.001})
        Proba.Executa(
            u"UPDATE {P}ferestre_{Y} SET Post8='ana', Post8Data=:d WHERE CodUnicComanda=201 AND CodUnicElement=:e"_s,
            {u"d"_s, data, u"e"_s, element++});
    Proba.Executa(u"UPDATE {P}Posturi SET CoduriManopere='M01' WHERE Cod=8"_s);
    // Doubling the rows and halving their minutes keeps the sums. A count of windows taken per
    // consumption row would come out double.
    Proba.Executa(u"INSERT INTO {P}consumelement_{Y} SELECT * FROM {P}consumelement_{Y}"_s); // two rows of half as much
    Proba.Executa(u"UPDATE {P}consumelement_{Y} SET MinuteNormareTotal=MinuteNormareTotal/2"_s);
    // Expected for today and for the month, with one window today and two in the month. Kind 0
    // counts windows; 1 gives hours, 30 / 60 = 0.5; 2 gives minutes times rate, 30 * 0.2 = 6; 7 is
    // no known kind and must count like 0.
    struct {
        int Stocat;
        double Azi, Luna;
    } const cazuri[] = {{0, 1, 2}, {1, 0.5, 1}, {2, 6, 12}, {7, 1, 2}};
    for (const auto& c : cazuri) {
        auto dm = Proba.Logat(8);
        dm->VerificaContorCitiri_TipTotal = TTipTotalCitiri(c.Stocat);
        // Saving and loading sends the number through the stored settings, where the 7 has to be
        // coped with.
        dm->SaveSettingsSetariNVTalvik();
        dm->LoadSettingsSetariNVTalvik();
        dm->ActualizeazaContoareCitiri();
        EXPECT_EQ(dm->NrCitiriPostCurent().CititeAzi, c.Azi) << c.Stocat;
        EXPECT_EQ(dm->NrCitiriPostCurent().CititeLuna, c.Luna) << c.Stocat;
    }
}

TEST_P(ListeStatie, NothingRemainsForAWorkstationWithoutAPost) {
    auto dm = Proba.Post(0);
    dm->FerRamase_Refresh();
    // Without a post there is no column to look for missing reads in, so the query must stay
    // closed.
    EXPECT_FALSE(dm->uqTabFerRamase->Active());
}

TEST_P(ListeStatie, DocumentsImagesAndTablesOfTheElement) {
    Proba.Executa(u"UPDATE {P}Posturi SET NrDocFer='1,2', NrDocAcc='1', NrDocTerm='1', DocFerBorder='1 2 3 4', "
                  "NrImgPr='1', NrTabPr='1', CoduriTabPr='', FaraCantitate0InTabel='X' WHERE Cod=8"_s);
    auto dm = Proba.Logat(8);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    struct {
        int Index;
        int PrimulOctet; // 137 PNG, 1 EMF, -1 none
    } const documente[] = {{0, 137}, {1, 1}, {2, -1}, {3, -1}, {-1, -1}, {9, -1}};
    // The index runs on through the lists NrDocFer, NrDocAcc and NrDocTerm: 0 and 1 are the
    // window's documents, 2 and 3 belong to the other two lists and give nothing for a window, -1
    // and 9 lie outside.
    for (const auto& d : documente) {
        const auto stream = dm->CreateBlobStreamDocument(d.Index);
        // The cast to uchar keeps 137 from turning negative where char is signed, which would not
        // match the table.
        EXPECT_EQ(stream ? int(uchar(stream->read(1)[0])) : -1, d.PrimulOctet) << d.Index;
    }
    EXPECT_EQ(dm->GetDocBorder(0).AsString(), "1 2 3 4");
    // DocFerBorder has one entry for two documents; the one left over gets zeros.
    EXPECT_EQ(dm->GetDocBorder(1).AsString(), "0 0 0 0");
    EXPECT_TRUE(dm->CreateBlobStreamImagine(0));
    EXPECT_TRUE(dm->CreateBlobStreamImagine(-1)); // the element's own picture

    TTabeleAfisate& tabele = *dm->TabeleAfisate();
    tabele.SetIndexTabel(0);
    ASSERT_TRUE(tabele.dsTabel().DataSet()->Active());
    EXPECT_EQ(Randuri(*tabele.dsTabel().DataSet(), {u"Cod_Mag"_s, u"Cantitate"_s}), "T60|2"); // B60 has quantity 0
    tabele.SetIndexTabel(5);
    // An index past the one table in NrTabPr must close the dataset, not leave the previous table
    // showing.
    EXPECT_FALSE(tabele.dsTabel().DataSet()->Active());

    // A glass unit shows the documents of its window and its own.
    Proba.Executa(
        u"UPDATE {P}Posturi SET NrDocFer='1', NrDocAcc='', NrDocTerm='1', UtilizatoriPermisi='' WHERE Cod=6"_s);
    auto geam = Proba.Logat(6);
    geam->VerificaCodBare_FiindLogat(u"T0101000300001"_s);
    EXPECT_TRUE(geam->CreateBlobStreamDocument(0));
    // With one entry in NrDocFer and none in NrDocAcc, index 1 is the first of NrDocTerm, the
    // unit's own document.
    EXPECT_TRUE(geam->CreateBlobStreamDocument(1));
}

TEST_P(ListeStatie, TheReportOfTheCuttingFileIsFoundInItsMonth) {
    const TDateTime luna = TDateTime::Now().AddMonths(-2);
    const QString tabel = TDataModuleTalvikClient::NumeTabelOptimizari(luna);
    const bool postgres = GetParam() == u"PostgreSQL"_s;
    // A run that broke off before the last line would leave the table behind, and CREATE would
    // then fail.
    Proba.Executa(u"DROP TABLE IF EXISTS "_s + tabel);
    Proba.Executa(u"CREATE TABLE "_s + tabel + u" (NrFisierCNC INTEGER, NrOpti INTEGER, Opti_NDR "_s +
                  (postgres ? "BYTEA" : "BLOB") + u", Opti2_PDF "_s + (postgres ? "BYTEA" : "BLOB") + u")"_s);
    Proba.Executa(u"INSERT INTO "_s + tabel + u" VALUES (7, 1, :a, :b)"_s,
                  {u"a"_s, ArhiveazaStreamZip("principal"), u"b"_s, ArhiveazaStreamZip("secundar")});
    auto dm = Proba.Logat(8);
    dm->NVConn().TableExists_DL(tabel, true);
    QTemporaryDir folder;
    const QString fisier = folder.filePath(u"Opti.pdf"_s);
    // Nothing has been scanned yet, so there is no cutting file to look up.
    EXPECT_FALSE(dm->SalveazaRaportOpti(fisier));
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_TRUE(dm->SalveazaRaportOpti(fisier));
    QFile f(fisier);
    ASSERT_TRUE(f.open(QIODevice::ReadOnly));
    // The content must come out unpacked, and from Opti_NDR rather than Opti2_PDF.
    EXPECT_EQ(f.readAll(), "principal");
    dm->VerificaCodBare_FiindLogat(u"010100040001"_s); // another cutting file
    EXPECT_FALSE(dm->SalveazaRaportOpti(fisier));
    Proba.Executa(u"DROP TABLE "_s + tabel);
}

TEST_P(ListeStatie, WindowsThatWaitForAPost) {
    // Post 2 has read windows 1, 3 and last year's; post 8 works behind it.
    const auto citita = [&](const QString& tabel, int element, const char* cand, const char* statie) {
        Proba.Executa(u"UPDATE {P}"_s + tabel +
                          u" SET Post2='ion', Post2Statie=:s, Post2Data=:d WHERE CodUnicElement=:e AND "
                          "CodUnicComanda IN (199, 201)"_s,
                      {u"s"_s, statie, u"d"_s, cand, u"e"_s, element});
    };
    citita(u"ferestre_{Y}"_s, 1, "2026-03-02 10:00:00", "Sudura 1");
    citita(u"ferestre_{Y}"_s, 3, "2026-03-01 10:00:00", "Sudura 1");
    citita(u"ferestre_{Y}"_s, 4, "2026-02-01 10:00:00", "Sudura 2");
    citita(u"ferestre_{Y-1}"_s, 1, "2025-12-30 10:00:00", "Sudura 1");
    auto dm = Proba.Logat(8);
    dm->FormTabBufferVizibil = true;
    // The buffer is filled by the scan below, so the post and station to watch must be set before
    // it.
    dm->BufferFerIntrePosturi_NrPost = 2;
    dm->BufferFerIntrePosturi_Statie = u"Sudura 1"_s;
    dm->VerificaCodBare_FiindLogat(u"010100040001"_s);
    TSqlQuery& buffer = *dm->uqBufferFerIntrePosturi;
    // By time of reading: last year's window 1 of 30 December, window 3 of 1 March, window 1 of 2
    // March. Window 4 is missing, having been read at Sudura 2 and just scanned here.
    EXPECT_EQ(Randuri(buffer, {u"CodUnicElement"_s, u"Text6"_s}), "1| 3|Text sase 1|"); // the oldest first
    // Randuri left the cursor past the end; this puts it on the oldest row, last year's window 1.
    buffer.First();
    dm->BufferFerIntrePosturi_MarcheazaCaCitita();
    dm->BufferFerIntrePosturi_MarcheazaCaCitita(); // the second click of a double one
    // One row has gone, not two: the repeated call must not take window 3, which moved up into its
    // place.
    EXPECT_EQ(Randuri(buffer, {u"CodUnicElement"_s}), "3 1");
    EXPECT_EQ(Proba.Randuri(u"SELECT Post8 FROM {P}ferestre_{Y-1}"_s), "auto");
    // Waits until the next call no longer passes for the second half of a double click.
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    buffer.Last();
    dm->BufferFerIntrePosturi_MarcheazaCaCitita();
    EXPECT_EQ(Randuri(buffer, {u"CodUnicElement"_s}), "3");
    // Undoes this year's automatic mark, so that window 1 waits again in the steps below.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8='NO' WHERE Post8='auto'"_s);

    // Of this year's six, window 4 was scanned. Last year's goes on waiting when the new year has its tables.
    dm->FerRamase_Refresh();
    EXPECT_EQ(dm->uqTabFerRamase->RecordCount(), 5);
    Proba.Executa(u"UPDATE {P}ferestre_{Y-1} SET Post8='NO'"_s);
    dm->FerRamase_Refresh();
    EXPECT_EQ(dm->uqTabFerRamase->RecordCount(), 6);
    // Last year's window comes first in the list, and its row tells which order it is from.
    EXPECT_EQ(dm->uqTabFerRamase->FieldByName(u"NumeFisier"_s).AsString(), "Oferta 99");
    // Marked as read again, or it would turn up in the buffer lists below.
    Proba.Executa(u"UPDATE {P}ferestre_{Y-1} SET Post8='auto'"_s);

    // The window that has just been scanned waits no longer; nor does one that another station has read meanwhile.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8Secundar='vechi', Post8Data='2020-01-01', Post8Statie='X' WHERE "
                  "Post8='NO'"_s); // a read that was cancelled
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(Randuri(buffer, {u"CodUnicElement"_s}), "1");
    const QString alUnu = u"SELECT Post8, Post8Secundar, Post8Data, Post8Statie FROM {P}ferestre_{Y} WHERE "
                          "CodUnicComanda=201 AND CodUnicElement=1"_s;
    // Two cases for a row that still shows in the buffer: ion has read the window in the meantime,
    // or nobody has.
    for (const QString& cititor : {u"ion"_s, u"NO"_s}) {
        // The scan fills the buffer again; the change comes after it, so the list is out of date
        // when the row is clicked.
        dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
        Proba.Executa(
            u"UPDATE {P}ferestre_{Y} SET Post8='%1' WHERE CodUnicElement=1 AND CodUnicComanda=201"_s.arg(cititor));
        buffer.First();
        dm->BufferFerIntrePosturi_MarcheazaCaCitita();
        // A read by ion stays with its second user, vechi. A free window becomes auto, and what
        // the cancelled read left is wiped: the second user goes back to NO and the date of 2020
        // is emptied.
        EXPECT_TRUE(Proba.Randuri(alUnu).startsWith(cititor == u"ion"_s ? u"ion|vechi"_s : u"auto|NO||"_s));
        // The row leaves the list in both cases, whether or not the click marked it.
        EXPECT_TRUE(buffer.IsEmpty());
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8='NO' WHERE CodUnicElement=1 AND CodUnicComanda=201"_s);
    }
}

TEST_P(ListeStatie, ABufferPostThatThePlantHasNotGotHasNoBuffer) {
    auto dm = Proba.Logat(8);
    dm->FormTabBufferVizibil = true;
    // One more than the highest post, so there is no column for its reads and a query naming it
    // would fail.
    dm->BufferFerIntrePosturi_NrPost = dm->NVConn().NrMaxPosturi() + 1;
    dm->VerificaCodBare_FiindLogat(u"010100040001"_s);
    EXPECT_FALSE(dm->uqBufferFerIntrePosturi->Active());
}

// A slip in a post's settings leaves the rest of them, and its reads.
TEST_P(ListeStatie, WhatNamesNoColumnIsSkipped) {
    Proba.Executa(u"UPDATE {P}Posturi SET NrDocFer='99,1', NrDocAcc='0,1', NrDocTerm='x,99,1', NrTextFer='a,1,99', "
                  "NrTextAcc='0,1', NrTextPr='x,0,1,99', NrImgPr='99,1', NrTabPr='0,1', UtilizatoriPermisi=''"_s);
    // A bad entry still takes up its place in the numbering. For post 7 the entries 99 and 1 of
    // NrDocFer are 0 and 1, the 0 of NrDocAcc is 2, and its 1 is document 3.
    const struct {
        int Post;
        QString Cod;
        int Document;
    } citiri[] = {{8, u"010100030001"_s, 1}, {6, u"T0101000300001"_s, 1}, {7, u"010100050000"_s, 3}};
    for (const auto& c : citiri) {
        SCOPED_TRACE(c.Cod.toStdString());
        auto dm = Proba.Logat(c.Post);
        EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(c.Cod));
        EXPECT_FALSE(dm->CodRefuzat());
        EXPECT_FALSE(dm->CreateBlobStreamDocument(0));
        EXPECT_TRUE(dm->CreateBlobStreamDocument(c.Document));
        EXPECT_NE(dm->TextPentruFormText(), "");
    }
}

TEST_P(ListeStatie, TextsOfTheElement) {
    Proba.Executa(u"UPDATE {P}Posturi SET NrTextFer='1,20', NrTextPr='1,3', LocatiiCcvInFormText='X', "
                  "LocatiiBndStulpInFormText='X' WHERE Cod=8"_s);
    auto dm = Proba.Logat(8);
    EXPECT_EQ(dm->TextPentruFormText(), "");
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    // A slash stands for a line break, so two in a row mean an empty line.
    EXPECT_EQ(dm->TextPentruFormText().replace(u"\r\n"_s, u"/"_s).toStdString(),
              "Fereastra 2//Text fereastra 2///Text profil//Cotă mâner: 400/Locații cercevele: C1, C2/Locații bandou, "
              "ștulp: S1/");
    // The window has no Text20 yet, so the proposal passed in comes back unchanged; once there is
    // one, it takes precedence, as the last scan of this order shows.
    EXPECT_EQ(dm->TextPentruModifText20(u"Atentie: "_s), "Atentie: ");
    dm->SeteazaText20(TTipGrupareProduse::ElementScanat, u"x"_s);
    dm->SeteazaText20(TTipGrupareProduse::IDUnicOferta, u"Urgent"_s);
    const QString texte =
        u"SELECT CodUnicElement FROM {P}ferestre2_{W} WHERE Text20='%1' ORDER BY IDUnicOferta, CodUnicElement"_s;
    // Four windows of the offer, window 3 included: the wider grouping overwrites the x set just
    // before.
    EXPECT_EQ(Proba.Randuri(texte.arg(u"Urgent"_s)), "1\n2\n3\n4");
    dm->SeteazaText20(TTipGrupareProduse::CicluProd, u"Ciclu"_s); // shared with another order
    EXPECT_EQ(Proba.Randuri(texte.arg(u"Ciclu"_s)), "1\n2\n3\n4\n1\n2");
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(dm->TextPentruModifText20(u"Atentie: "_s), "Ciclu");

    // Windows without a production cycle have nothing in common.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET CodCicluProd=0"_s);
    // Scanned again so that the module learns of the cycle 0 now stored.
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    dm->SeteazaText20(TTipGrupareProduse::CicluProd, u"Zero"_s);
    // Not even the scanned window is written. If 0 were taken for a cycle, windows of unrelated
    // orders would share the text.
    EXPECT_EQ(Proba.Randuri(texte.arg(u"Zero"_s)), "");
}

TEST_P(ListeStatie, SummarySheetsCountReadsAgainstTotals) {
    TProbaProductie proba(GetParam(), true); // adds columns
    proba.Executa(
        u"INSERT INTO {P}CentrComenzi_Campuri (Ordine, Nume, Tip, Contor_TabelSursa, Contor_Tip, Contor_NrPost, "
        "Contor_Filtru) VALUES (1, 'Fer', '', 'Ferestre', 'NumarCititePerTotal', 8, 'NrFer<3'), "
        "(2, 'Manopera', '', 'Ferestre', 'OreCititePerTotal', 1, NULL), "
        "(3, 'Nota', 'String', '', 'NumarCompletatePerTotal', 0, NULL), "
        "(4, 'Termen', 'Date', '', 'NumarCompletatePerTotal', 0, NULL), "_s
        // A post that nobody has chosen; a condition on a column that the consumption has too.
        "(5, 'Geam', '', 'Termopan', 'NumarCititePerTotal', 0, NULL), "
        "(7, 'Timp', '', 'Ferestre', 'OreTotal', 1, NULL), "
        "(6, 'Rulouri', '', 'Ferestre', 'OreCititePerTotal', 1, 'Denumire<>''Denumire'' AND a.NrFer>0')");
    proba.Executa(u"UPDATE {P}CentrComenzi_Campuri SET Lungime=30"_s);
    proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (ID, Obs) VALUES ('S1', 'obs')"_s);
    proba.Executa(
        u"INSERT INTO {P}CentrComenzi (Numar, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES (1, 201, 101, 'a')"_s);
    proba.Executa(u"UPDATE {P}Posturi SET CoduriManopere='M01' WHERE Cod=8"_s);
    auto dm = proba.Post(8);
    dm->LoginNVTalvik(u"ANAparola1"_s, true);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    // Kept for comparison: working out a sheet must not disturb the station's own counters.
    const S contoare = dm->lblNrFerAziCaption(1).toStdString();
    const TNVTalvikTableNames& t = dm->NVConn().TblNames();
    // Makes the columns that the totals are written to, so it has to come before the sheet is
    // opened and filled.
    dm->NVConn().ActualizeazaCampuriCentralizator(t.CentrComenzi_Campuri, t.CentrComenzi);
    // Everything read at the cutting post: hours read and hours in all meet.
    proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post1='ana'"_s);

    TSqlQuery randuri(&dm->NVConn().ucDL());
    randuri.SetSQLText(u"SELECT * FROM "_s + t.CentrComenzi);
    randuri.Open();
    // Whoever works the sheet out: the second time two have read the windows, and this station counts only its own reads.
    for (const bool altfel : {false, true}) {
        // Both switches follow altfel. They belong to the station's counters and must not reach
        // into the sheet, whose expected values are the same in both passes.
        dm->VerificaSiPostSecundarLaContorCitiri = dm->VerificaPerStatieLaContorCitiri = altfel;
        if (altfel) {
            proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8Secundar='ion', Post1Secundar='ion'"_s);
            dm->SetNumeStatie(u"Alta"_s);
        }
        dm->CompleteazaCampuriTotalCentralizator(randuri, *dm->uqCentrComenzi_Campuri, u"CodUnicComanda"_s, 201);
        // Three windows pass NrFer<3 and one of them was read at post 8; a second reader does not
        // make it count twice or by half.
        EXPECT_EQ(proba.Randuri(u"SELECT Fer, FerTotal FROM {P}CentrComenzi"_s), "1|3");
        EXPECT_EQ(proba.Randuri(u"SELECT Manopera, ManoperaTotal, Timp FROM {P}CentrComenzi"_s), "2.5|2.5|2.5");
        // Denumire and NrFer must be looked up in the right table though the consumption is joined
        // in. Geam has post 0, so nothing counts as read.
        EXPECT_EQ(proba.Randuri(u"SELECT Rulouri, RulouriTotal, Geam FROM {P}CentrComenzi"_s), "2.5|2.5|0");
        // If the calculation switches the setting off for its own use, it must put it back.
        EXPECT_EQ(dm->VerificaPerStatieLaContorCitiri, altfel);
        dm->VerificaCodBare_FiindLogat(u"PGUP"_s);
        // In the first pass the caption is the one kept above; in the second the station is called
        // Alta and has no reads of its own.
        EXPECT_EQ(dm->lblNrFerAziCaption(1).toStdString(), altfel ? "Ferestre: 0/zi, 0/lună" : contoare);
    }

    TSqlQuery lista(&dm->NVConn().ucDL());
    // 0 asks for no particular order and 201 for the one on the sheet, so both give the same row;
    // 999 is on no sheet and gives none. Nota shows 0 of 1, one row with the field empty.
    for (int cod : {0, 201, 999}) {
        dm->GenereazaSQL_ListaCentr(lista, *dm->uqCentrComenzi_Campuri, TTipCentr::Comezi, cod);
        lista.Open();
        EXPECT_EQ(Randuri(lista, {u"Obs"_s, u"T_Fer"_s, u"T_FerTotal"_s, u"T_Nota"_s, u"T_NotaTotal"_s, u"T_Termen"_s}),
                  cod == 999 ? "" : "obs|1|3|0|1|0");
    }
}

TEST_P(ListeStatie, Periods) {
    auto dm = Proba.Post(8);
    const int an = Proba.Azi.Year();
    const QStringList perioade = dm->CompleteazaPerioadeOferte(true);
    // The list opens with an empty entry, ahead of the periods themselves.
    EXPECT_EQ(perioade.first(), "");
    EXPECT_TRUE(perioade.contains(QString::number(an)));
    EXPECT_FALSE(perioade.contains(QString::number(an - 3)));
    TPerioada p = dm->Perioada(u"2024"_s);
    EXPECT_EQ(p.DataAnComplet, TDateTime::FromDate(2024, 1, 1));
    EXPECT_EQ(p.DataEnd, TDateTime::FromDate(2024, 12, 31));
    p = dm->Perioada(u"6 luni în urmă"_s);
    // Measured back from the period's own end, so the test holds on whatever day it runs.
    EXPECT_EQ(p.DataStart, p.DataEnd.AddMonths(-6));
    EXPECT_EQ(p.AnEnd, an);
    // A text that stands for no period gives an empty start date.
    EXPECT_TRUE(dm->Perioada(u"0"_s).DataStart.IsZero());
}
} // namespace
