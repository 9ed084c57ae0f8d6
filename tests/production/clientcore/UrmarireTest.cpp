// Orders followed through production: which offers are listed, what is left at the final posts, the elements of an offer,
// and what cells and pictures show.
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/data/Filter.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/NVTalvikWatchBaza.h"
#include "tests/production/ProbaProductie.h"

#include <QBuffer>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>
#include <QProcess>
#include <gtest/gtest.h>

namespace {
using S = std::string;

// Drives the list of offers over the sample plant and compares its datasets, cells and pictures
// with expected values. A test sets the period, the posts and the filters on baza and calls
// Refresh_2, which queries the offers again. Moving uqOferte to another offer then brings that
// offer's windows into uqListaFer, and moving there changes the clone and, when they are filtered
// by window, the lists of parts. Scans and logins go through dm, whose current user and element
// decide what baza may show.
class Urmarire : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        dm->LoginNVTalvik(u"ANAparola1"_s, true);
        // The period is the current year alone, so offer 99, of last year, stays out unless a test
        // widens it or asks for its day or element.
        baza.PerioadaOf_TextTradus = QString::number(Proba.Azi.Year());
        baza.PosturiFinalFer.SetText(u"3\r\n8"_s);
    }
    // Reads the rows through bookmarks and leaves the cursor alone, which the comparison at the
    // end confirms. A moved cursor would change the lists that depend on the current offer.
    static S Randuri(TDataSet& ds, const QStringList& campuri) {
        QStringList randuri;
        const TBookmark loc = ds.GetBookmark();
        for (TBookmark b : ds.VisibleRows()) {
            QStringList valori;
            for (const QString& camp : campuri) valori << ds.Row(b).AsString(ds.FieldByName(camp).Index());
            randuri << valori.join('|');
        }
        EXPECT_TRUE(loc == ds.GetBookmark());
        return randuri.join(' ').toStdString();
    }
    S Oferte(const QStringList& campuri = {u"CodUnicOferta"_s}) { return Randuri(*baza.uqOferte, campuri); }
    // An offers dataset left closed and one without rows both give an empty text.
    S Reimprospateaza() {
        baza.Refresh_2(true);
        return baza.uqOferte->Active() ? Oferte() : S();
    }

    // The order of these members matters: dm is made from Proba and baza keeps to dm, so they are
    // built in this order and destroyed in reverse.
    TProbaProductie Proba{GetParam()};
    std::unique_ptr<TDataModuleTalvikClient> dm = Proba.Post(8);
    TNVTalvikWathBaza baza{*dm};
};
INSTANTIATE_TEST_SUITE_P(Servere, Urmarire, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(Urmarire, OffersOfAPeriodWithWhatIsLeft) {
    // Of these lines just 8 and 3 give columns. Zero, text, an unknown post and a repeated one are
    // passed over.
    baza.PosturiFinalFer.SetText(u"8\r\n3\r\n0\r\nx\r\n99\r\n3"_s);
    baza.PosturiFinalAcc.SetText(u"7"_s);
    baza.PosturiFinalRame.SetText(u"2"_s);
    // Three of the four windows of offer 101 are read at post 3, which leaves 1 there and still 4
    // at post 8.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='ana' WHERE CodUnicOferta=101 AND CodUnicElement<=3"_s);
    Proba.Executa(u"UPDATE {P}accesorii_{Y} SET Post7='ion' WHERE CodUnicOferta=101"_s);
    // The newest first; offer 102 has no elements in production, and offer 99 only one of its four windows.
    Reimprospateaza();
    // 0 means that everything was read, as with the accessories of offer 101. 1000000 means that
    // the offer has no such elements, so it is not taken for finished.
    EXPECT_EQ(
        Oferte({u"CodUnicOferta"_s, u"FinalFer8"_s, u"FinalFer3"_s, u"FinalAcc7"_s, u"FinalRame2"_s, u"Urgenta"_s}),
        "103|2|2|1000000|3| 102|1000000|1000000|1000000|1000000| 101|4|1|0|7|da");
    EXPECT_EQ(baza.uqOferte->FindField(u"FinalFer99"_s), nullptr);

    // A period of several years reads those between its first and its last.
    baza.PerioadaOf_TextTradus = dm->TS().rsPerioada3An;
    Reimprospateaza();
    EXPECT_EQ(Oferte({u"CodUnicOferta"_s, u"TableYear"_s, u"FinalFer3"_s}),
              Proba.Completat(u"103|{Y}|2 102|{Y}|1000000 101|{Y}|1 99|{Y-1}|4"_s).toStdString());
    // The limit counts from the newest offer, so 101 and 99 are the ones that fall away.
    baza.Oferte_2_NrArticoleMax = 2;
    EXPECT_EQ(Reimprospateaza(), "103 102");

    // The row and the order stay, also through a column that is no longer there.
    baza.Oferte_2_NrArticoleMax = 0;
    Reimprospateaza();
    baza.uqOferte->SetIndexFieldNames(u"CodUnicOferta"_s);
    baza.uqOferte->Locate(u"CodUnicOferta"_s, 102);
    EXPECT_EQ(Reimprospateaza(), "99 101 102 103");
    EXPECT_EQ(baza.uqOferte->FieldByName(u"CodUnicOferta"_s).AsInteger(), 102);
    baza.uqOferte->SetIndexFieldNames(u"FinalFer8"_s);
    baza.PosturiFinalFer.SetText(u"3"_s);
    // The sorting column has gone with post 8, and the list falls back to the newest first.
    EXPECT_EQ(Reimprospateaza(), "103 102 101 99");
}

TEST_P(Urmarire, Filters) {
    const TDateTime azi = Proba.Azi.Date();
    // dan alone gets this right; for everyone else the column becomes empty.
    Proba.Executa(u"UPDATE UsersList SET R12=CASE UserName WHEN 'dan' THEN 'X' END"_s);
    TUrmarireCl& filtru = baza.UrmarireCl;
    // Each case is a setting and the offers it should leave, run in this order. The loop resets
    // the filters but not the user, so the logins stand near the end, and the last case runs as
    // dan, who sees all three offers.
    const auto cazuri = std::vector<std::pair<std::function<void()>, S>>{
        {[&] { filtru.CicluProductiePtFiltru = 301; }, "103 101"},
        {[&] { filtru.CicluProductiePtFiltru = 999; }, ""},
        {[&] { filtru.DataProductiePtFiltru = azi; }, "103 101"},
        {[&] { filtru.DataProductiePtFiltru = azi + 1; }, ""},
        // The cycle wins over the day.
        {[&] {
             filtru.DataProductiePtFiltru = TDateTime::FromDate(azi.Year() - 1, 3, 10);
             filtru.CicluProductiePtFiltru = 301;
         },
         "103 101"},
        {[&] { filtru.DataProductiePtFiltru = TDateTime::FromDate(azi.Year() - 5, 3, 10); }, ""}, // no offers then
        // A day of years ago has its own tables.
        {[&] { filtru.DataProductiePtFiltru = TDateTime::FromDate(azi.Year() - 1, 3, 10); }, "99"},
        {[&] {
             // The condition names its value by number, and the value comes beside it in the pair.
             baza.SetFiltruDBGridOferte(u"O.Nume LIKE :1000"_s, {1000, u"%Vest%"_s});
         },
         "103"},
        {[&] {
             // The value is passed as a parameter, so its quotes belong to the name being searched
             // and no offer has such a name.
             baza.SetFiltruDBGridOferte(u"O.Nume=:1000"_s, {1000, u"' OR '1'='1"_s});
         },
         ""},
        // Columns that the offers' table does not have: four windows are left, no windows at all.
        {[&] {
             baza.SetFiltruDBGridOferte(u"(O.finalfer3 = :1000)"_s, {1000, 4});
         },
         "101"},
        {[&] {
             // Offer 102 has no windows and counts as 1000000, which is above 4. Offer 101 has
             // exactly 4 left and 103 has 2.
             baza.SetFiltruDBGridOferte(u"(O.FinalFer3 > :1000) AND (O.TableYear<>'')"_s, {1000, 4});
         },
         "102"},
        {[&] { baza.SetDoarOferteleDinTalvik(true); }, "103 101"},
        {[&] { dm->LoginNV(u"maria"_s, u"maria1"_s); }, "102 101"}, // her own, of the system that she may see
        {[&] { dm->LoginNV(u"admin"_s, u"admin1"_s); }, ""},        // has none, and no right to see others'
        {[&] { dm->LoginNV(u"dan"_s, u"dan1"_s); }, "103 102 101"}, // has it
        {[&] { filtru.DoarComandaCurenta = true; }, ""},            // nothing scanned yet
    };
    for (std::size_t i = 0; i < cazuri.size(); ++i) {
        SCOPED_TRACE(i);
        // filtru refers to the filter inside baza, so this clears what the previous case set.
        filtru = {};
        baza.SetFiltruDBGridOferte({}, {});
        baza.SetDoarOferteleDinTalvik(false);
        cazuri[i].first();
        EXPECT_EQ(Reimprospateaza(), cazuri[i].second);
    }
}

TEST_P(Urmarire, UnfinishedOffers) {
    baza.DoarNefinalizateLaPostX = true;
    EXPECT_EQ(Reimprospateaza(), "103 102 101"); // no post chosen yet
    // Choosing the post also limits the list to offers that are in production, as the next line
    // checks. Offer 102 has no windows there and drops out.
    baza.SetPostFerComNefin(u"3"_s);
    EXPECT_TRUE(baza.DoarOferteleDinTalvik());
    EXPECT_EQ(Reimprospateaza(), "103 101");
    // All four windows of 101 are now read at post 3, so nothing of it is unfinished.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='ana' WHERE CodUnicOferta=101"_s);
    EXPECT_EQ(Reimprospateaza(), "103");
    // None is left: the list is empty, and so are the lists of elements.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='ana'"_s);
    EXPECT_EQ(Reimprospateaza(), "");
    EXPECT_FALSE(baza.uqListaFer->Active());
    // Lifting the wider limit also lifts the one for unfinished offers, which depends on it.
    baza.SetDoarOferteleDinTalvik(false);
    EXPECT_FALSE(baza.DoarNefinalizateLaPostX);
    EXPECT_EQ(Reimprospateaza(), "103 102 101");
}

TEST_P(Urmarire, TheScannedElementsOffer) {
    // The first four digits are the offer and the next four the element: 99 and 1 here, 101 and 3
    // in the next scan. The offer is found although it lies outside the period.
    dm->VerificaCodBare_FiindLogat(u"009900010001"_s); // of last year
    baza.UrmarireCl.DoarComandaCurenta = true;
    EXPECT_EQ(Reimprospateaza(), "99");
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(Reimprospateaza(), "101");
    // The refresh puts the list of windows on the scanned one, and the clone shows that window
    // alone.
    EXPECT_EQ(baza.uqListaFer->FieldByName(u"CodUnicElement"_s).AsInteger(), 3);
    EXPECT_EQ(Randuri(*baza.dsListaFerClona.DataSet(), {u"CodUnicElement"_s}), "3");
    // For other programs there is no current element.
    baza.UrmarireCl.DoarComandaCurenta = false;
    // With false the refresh also forgets the offer of the last scan.
    baza.Refresh_2(false);
    EXPECT_EQ(baza.UrmarireCl.IDUnicOferta_Curent, "");
    EXPECT_EQ(Oferte(), "103 102 101");
}

TEST_P(Urmarire, AServerThatAnswersLate) {
    StopTestServer(GetParam());
    TDataModuleTalvikClient tarziu;
    // Made while its module has no connection, so whatever it needs from the database has to be
    // fetched later.
    TNVTalvikWathBaza urmarire(tarziu);
    urmarire.PosturiFinalFer.SetText(u"3"_s);
    urmarire.PerioadaOf_TextTradus = baza.PerioadaOf_TextTradus;
    // Refreshing without a connection must neither throw nor open the offers.
    urmarire.Refresh_2(true);
    EXPECT_FALSE(urmarire.uqOferte->Active());
    StartTestServer(GetParam());
    tarziu.VerificaConectareaLaServer();
    // The same object now has its columns for posts and its additional field Urgenta, though
    // neither could be read when it was made.
    urmarire.Refresh_2(true);
    EXPECT_EQ(Randuri(*urmarire.uqOferte, {u"CodUnicOferta"_s, u"FinalFer3"_s, u"Urgenta"_s}),
              "103|2| 102|1000000| 101|4|da");
    EXPECT_EQ(urmarire.NrUqTemp(), tarziu.NVConn().NrMaxPosturi());
}

TEST_P(Urmarire, FieldsThatAnAdministratorAdds) {
    const auto campuri = [&](TTipListaComanda tip) {
        // A new object for each question, so that it sees the rows added in the meantime.
        TNVTalvikWathBaza alta(*dm);
        return alta.ListaCampuriSupOfCom(tip).toStdString();
    };
    // Users stand one to a line, and ana is the second for Div1_Cod. CP_Cod names Ana, which is
    // not written like her user name, and it is left out. The third name is no column name and
    // must not reach a query.
    Proba.Executa(u"INSERT INTO CampuriSupOfCom (Nume, VizibilInOferte, UtilizatoriVizualizare) VALUES "
                  "('Div1_Cod', 'X', 'ion\r\nana'), ('CP_Cod', 'X', 'Ana'), ('1 FROM UsersList --', 'X', '')"_s);
    EXPECT_EQ(campuri(tlOferte), "Urgenta, Div1_Cod");
    // Div1_Cod was marked for the list of offers alone, so the list of orders does not have it.
    EXPECT_EQ(campuri(tlComenzi), "Urgenta");
    EXPECT_EQ(campuri(tlNu), "");

    // One that the server has refused, and one whose name it takes.
    Proba.Executa(u"INSERT INTO CampuriSupOfCom (Nume, VizibilInOferte) VALUES ('Order', 'X'), ('Șantier', 'X')"_s);
    Proba.Executa(u"ALTER TABLE Oferte_{Y} ADD Șantier VARCHAR(20)"_s);
    Proba.Executa(u"UPDATE Oferte_{Y} SET Șantier='Iași' WHERE CodUnicOferta=102"_s);
    TNVTalvikWathBaza alta(*dm);
    alta.PerioadaOf_TextTradus = baza.PerioadaOf_TextTradus;
    // Order is named among the fields, but the offers' table has no such column. The query must
    // still succeed and bring Șantier.
    alta.Refresh_2(true);
    EXPECT_EQ(Randuri(*alta.uqOferte, {u"CodUnicOferta"_s, u"Șantier"_s}), "103| 102|Iași 101|");
}

TEST_P(Urmarire, ElementsFollowTheOfferAndTheWindow) {
    // Two picture tables, one of which is gone, and a window without any.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET NumeFisFerestre2='ferestre2_1999_01' WHERE CodUnicElement=1"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET NumeFisFerestre2='' WHERE CodUnicElement=2"_s);
    // Ties one accessory to window 3, which the counts by window below rely on.
    Proba.Executa(u"UPDATE {P}accesorii_{Y} SET CodUnicElementFereastra=3 WHERE CodUnicElement=5"_s);
    baza.AccVizibil = baza.TermVizibil = baza.RameVizibil = baza.PrUnicVizibil = true;
    std::vector<int> ultima;
    // Gathers the number handed over at each change of offer: the NrCrt of the offer's last
    // window, or -1 when it has none. The refresh stands on 103, with two windows, then come 102
    // and 101, which gives 1, -1, 3.
    baza.After_uqOferteAfterScroll = [&](TDataSet&, int n) { ultima.push_back(n); };
    Reimprospateaza();
    baza.uqOferte->Locate(u"CodUnicOferta"_s, 102);
    // An offer without windows closes both lists, so none of the previous offer's windows remain.
    EXPECT_FALSE(baza.uqListaFer->Active());
    EXPECT_FALSE(baza.dsListaFerClona.DataSet()->Active());
    baza.uqOferte->Locate(u"CodUnicOferta"_s, 101);
    EXPECT_EQ(ultima, (std::vector<int>{1, -1, 3}));
    // NrCrt counts from 0, while the elements are numbered from 1.
    EXPECT_EQ(Randuri(*baza.uqListaFer, {u"NrCrt"_s, u"CodUnicElement"_s}), "0|1 1|2 2|3 3|4");
    std::vector<bool> cuImagine;
    for (TBookmark b : baza.uqListaFer->VisibleRows())
        cuImagine.push_back(!baza.uqListaFer->Row(b).IsNull(baza.uqListaFer->FieldByName(u"Img1"_s).Index()));
    // Windows 1 and 2 have no picture to read, yet their rows stay in the list.
    EXPECT_EQ(cuImagine, (std::vector<bool>{false, false, true, true}));

    // Counts the accessories, glazing, frames and profiles now listed, in that order.
    const auto detalii = [&] {
        QList<int> n;
        for (const auto* uq : {&baza.uqAccesorii, &baza.uqTermopane, &baza.uqRame, &baza.uqProfileUnice})
            n << (*uq)->RecordCount();
        return n;
    };
    EXPECT_EQ(detalii(), (QList<int>{4, 2, 7, 5}));
    baza.uqListaFer->Locate(u"CodUnicElement"_s, 3);
    // From here the parts are those of the current window. Window 3 has the one accessory tied to
    // it above.
    baza.SetFiltruPerFerDetaliiCom(true);
    EXPECT_EQ(detalii(), (QList<int>{1, 2, 3, 3}));
    // Moving to the next window is enough: the clone and the four lists follow without a refresh.
    baza.uqListaFer->Next();
    EXPECT_EQ(Randuri(*baza.dsListaFerClona.DataSet(), {u"CodUnicElement"_s}), "4");
    EXPECT_EQ(detalii(), (QList<int>{0, 0, 2, 1}));
}

TEST_P(Urmarire, PartsOfAWindowReadAtAPost) {
    // One of the three frames of window 3 is read, hence the third expected at post 2.
    Proba.Executa(u"UPDATE {P}rame_{Y} SET Post2='ana' WHERE CodUnicElement=3 AND NrRama=1"_s);
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ana' WHERE CodUnicElement=3 AND NrRama<>0"_s);
    Proba.Executa(u"UPDATE {P}accesorii_{Y} SET CodUnicElementFereastra=3 WHERE CodUnicElement=5"_s);
    // The filter takes one of the window's three profiles out of the count. One of the remaining
    // two is read, which gives 0.5.
    Proba.Executa(u"UPDATE {P}Posturi SET FiltruCitiri='TipProfilSimplu<>5' WHERE Cod=1"_s);
    Proba.Executa(u"UPDATE {P}Posturi SET FiltruCitiri='Nimic=' WHERE Cod=6"_s);
    Reimprospateaza();
    baza.uqOferte->Locate(u"CodUnicOferta"_s, 101);
    // The share of a window's parts read at a post. It is taken by the post's index, so the number
    // is converted first. A window without such parts counts as complete, while a filter that
    // cannot be applied gives 0.
    const auto procent = [&](int cod, int post) {
        return baza.ProcentScanatePerFereastraLaPostul(cod, baza.IndexPost(post));
    };
    EXPECT_DOUBLE_EQ(procent(3, 2), 1.0 / 3);
    EXPECT_DOUBLE_EQ(procent(3, 1), 0.5); // frame profile not, sash read, the third does not count
    EXPECT_EQ(procent(4, 7), 1);          // no accessory of its own
    EXPECT_EQ(procent(3, 7), 0);
    EXPECT_EQ(procent(3, 6), 0); // a filter that nobody understands
    EXPECT_EQ(procent(3, 8), 0); // the post reads windows
}

// ---- What is painted -------------------------------------------------------------------------------------------------

TEST_P(Urmarire, CellsOfFinalPosts) {
    Proba.Executa(u"UPDATE {P}Posturi SET Culoare=32768 WHERE Cod=3"_s); // green
    // Finishes offer 103 at post 3 and reads one window of four in offer 101, so both a full and a
    // partial cell can be checked.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='ana' WHERE CodUnicOferta=103 OR CodUnicElement=1"_s);
    baza.PosturiFinalAcc.SetText(u"7"_s);
    // The scan makes 101 the current offer, which its cells and its red frame show.
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    Reimprospateaza();
    // Puts a cell into one text: C for the current offer, N for counted, X for completely read,
    // then the text and the fraction, with -1 where there is none. A column that is not of a final
    // post gives "-".
    const auto celula = [&](int oferta, const char* camp) {
        baza.uqOferte->Locate(u"CodUnicOferta"_s, oferta);
        const auto c = baza.CelulaFinala(*baza.uqOferte, camp);
        if (!c) return S("-");
        return u"%1%2%3 %4 %5"_s.arg(c->ComandaCurenta ? "C" : "", c->Numarat ? "N" : "", c->Citit ? "X" : "", c->Text)
            .arg(c->Fractie.value_or(-1))
            .toStdString();
    };
    // Windows show how many are read out of all, 1 of 4, and the fraction for the bar.
    EXPECT_EQ(celula(101, "finalfer3"), "CN 1/4 0.25");
    // Accessories show what is left, without a fraction.
    EXPECT_EQ(celula(101, "FinalAcc7"), "CN Rămas 4 -1");
    // Offer 102 has no windows, so its cell is empty and does not count as read.
    EXPECT_EQ(celula(102, "FinalFer3"), "  -1");
    EXPECT_EQ(celula(103, "FinalFer3"), "NX 2 -1");
    EXPECT_EQ(celula(103, "Nume"), "-");

    // Paints one cell on grey, with a margin around it, so that what is drawn outside the
    // rectangle can be told apart.
    const auto deseneaza = [&](int oferta) {
        baza.uqOferte->Locate(u"CodUnicOferta"_s, oferta);
        QImage imagine(100, 20, QImage::Format_RGB32);
        imagine.fill(Qt::gray);
        QPainter painter(&imagine);
        baza.DeseneazaCampListaOferte(painter, *baza.uqOferte, u"FinalFer3"_s, {10, 2, 80, 16});
        return imagine;
    };
    const QColor verde(0, 128, 0);
    EXPECT_EQ(deseneaza(103).pixelColor(12, 10), verde);
    EXPECT_EQ(deseneaza(102).pixelColor(12, 10), QColor(Qt::white));
    const QImage curenta = deseneaza(101);
    // The cell begins at x = 10, so this pixel lies just outside it, on the frame of the current
    // offer.
    EXPECT_EQ(curenta.pixelColor(9, 10), QColor(Qt::red));
    // A quarter of 80 pixels is 20, so the bar runs from x = 10 to about 30: 28 is still in the
    // post's colour and 32 is not.
    EXPECT_EQ(curenta.pixelColor(28, 9), verde);
    EXPECT_EQ(curenta.pixelColor(32, 9), QColor(Qt::white));
}

// What is cut off would read as another number or place.
TEST_P(Urmarire, ShortenedTextsShowIt) {
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Locatie='Raftul mare nr. 112'"_s);
    Reimprospateaza();
    baza.uqOferte->Locate(u"CodUnicOferta"_s, 101);
    // Paints into a PDF and returns the text that pdftotext finds in it, which shows what was
    // really written, ellipsis included. The test needs that program installed.
    const auto texte = [](const std::function<void(QPainter&)>& deseneaza) {
        QBuffer pdf;
        pdf.open(QIODevice::WriteOnly);
        QPdfWriter pagina(&pdf);
        // At 96 dots per inch the widths given below mean about the same as on a screen.
        pagina.setResolution(96);
        QPainter painter(&pagina);
        deseneaza(painter);
        // The PDF is complete only once painting has ended, so this comes before its data is used.
        painter.end();
        QProcess text;
        text.start(u"pdftotext"_s, {u"-"_s, u"-"_s});
        text.write(pdf.data());
        // Tells pdftotext that its input is over; it would otherwise wait for more.
        text.closeWriteChannel();
        text.waitForFinished();
        return QString::fromUtf8(text.readAllStandardOutput()).simplified();
    };
    const auto ramase = [&](int latime) {
        return texte([&](QPainter& p) {
            baza.DeseneazaCampListaOferte(p, *baza.uqOferte, u"FinalFer3"_s, {0, 0, latime, 20});
        });
    };
    EXPECT_EQ(ramase(60), u"0/4"_s);
    // A width of 20 has no room for "0/4", and the ellipsis keeps the rest from passing for a
    // whole number.
    EXPECT_TRUE(ramase(20).endsWith(u"…"_s)) << ramase(20).toStdString();
    const auto fereastra = [&](int latime) {
        return texte([&](QPainter& p) { baza.DeseneazaFereastra(p, 0, {0, 0, latime, 150}); });
    };
    EXPECT_TRUE(fereastra(400).endsWith(u"(Raftul mare nr. 112)"_s)) << fereastra(400).toStdString();
    const QString scurt = fereastra(100);
    // The place is shortened in its middle, so that the number at its end, which tells one shelf
    // from another, remains.
    EXPECT_TRUE(scurt.startsWith(u"F1 (R"_s) && scurt.contains(u"…"_s) && scurt.endsWith(u"112)"_s))
        << scurt.toStdString();
}

TEST_P(Urmarire, PicturesOfWindows) {
    Proba.Executa(u"UPDATE {P}Posturi SET Culoare=32768"_s);
    // Window 1 is both read at the last post and marked as defective, and its picture must still
    // show the post's colour.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8='ana', Defect_user='ion' WHERE CodUnicElement=1"_s);
    Reimprospateaza();
    baza.uqOferte->Locate(u"CodUnicOferta"_s, 101);
    // Draws a window by its NrCrt, from 0, and checks that the JPEG has the requested size, even
    // when there is no such window.
    const auto imagine = [&](int nrCrt) {
        QBuffer jpeg;
        jpeg.open(QIODevice::WriteOnly);
        baza.DeseneazaFereastraInStream(jpeg, nrCrt, 200, 150);
        const QImage i = QImage::fromData(jpeg.data(), "JPG");
        EXPECT_EQ(i.size(), QSize(200, 150));
        return i;
    };
    // JPEG does not keep colours exactly, so they are sorted by thresholds into white, red and
    // green and not compared.
    const auto culoare = [](const QImage& i, int x, int y) {
        const QColor c = i.pixelColor(x, y);
        return c.red() > 200 && c.green() > 200 ? 'w' : c.red() > 200 ? 'r' : c.green() > 90 ? 'g' : '?';
    };
    EXPECT_EQ(culoare(imagine(0), 5, 130), 'g'); // the last post has read it
    EXPECT_EQ(culoare(imagine(2), 5, 130), 'w');
    EXPECT_EQ(culoare(imagine(9), 5, 130), 'w'); // no such window
    // While this flag is set, the window that was green a moment ago is drawn blank.
    baza.swRefresh_2 = true;
    EXPECT_EQ(culoare(imagine(0), 5, 130), 'w');

    EXPECT_EQ(baza.EtichetaFereastra(7, u"Usa"_s, u""_s), "F7");
    // Thousands become the P number and the rest the F number, so 2003 gives P2-F3. The place
    // follows in brackets, or nothing when it is empty.
    EXPECT_EQ(baza.EtichetaFereastra(2003, u"Usa"_s, u"R1"_s), "P2-F3 (R1)");
    // At 1000005 the name is used in place of a number, and at 2000005 there is no label at all.
    EXPECT_EQ(baza.EtichetaFereastra(1000005, u"Usa"_s, u""_s), "Usa");
    EXPECT_EQ(baza.EtichetaFereastra(2000005, u"Usa"_s, u""_s), "");
}

TEST_P(Urmarire, ColumnNames) {
    Reimprospateaza();
    // The letters' case does not matter. A column of another kind gives 0, while the right
    // beginning without a number throws.
    EXPECT_EQ(baza.NrPostDinCampFinal(u"FINALFER12"_s), 12);
    EXPECT_EQ(baza.NrPostDinCampFinal(u"Nume"_s), 0);
    EXPECT_THROW(baza.NrPostDinCampFinal(u"FinalFerX"_s), EConvertError);
    EXPECT_EQ(baza.TitluCampFinal(u"finalfer3"_s), "Asamblare (FinalFer3)");
    // The kind of element picks the table and the date its year.
    EXPECT_EQ(baza.NumeTabelDinCampFinal(u"FinalPrUnic1"_s, TDateTime::FromDate(2024, 5, 1)),
              Proba.Nume.profileunice + u"_2024"_s);
    // The number ends where the letters begin again, so the columns that accompany a post's own
    // belong to that post too.
    EXPECT_EQ(baza.NrPostDinCamp(u"post12Statie"_s), 12);
    EXPECT_EQ(baza.ColoanaElement(u"Post3Data"_s).Titlu, "Asamblare");
    // An unknown post gives an empty title and no exception.
    EXPECT_EQ(baza.ColoanaElement(u"Post99"_s).Titlu, "");
    EXPECT_TRUE(baza.ColoanaElement(u"defect_info"_s).Vizibil);
    EXPECT_FALSE(baza.ColoanaElement(u"NrCrt"_s).Vizibil);
}

} // namespace
