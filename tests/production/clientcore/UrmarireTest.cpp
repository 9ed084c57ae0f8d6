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
#include <gtest/gtest.h>

namespace {
using S = std::string;

class Urmarire : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        dm->LoginNVTalvik("ANAparola1", true);
        baza.PerioadaOf_TextTradus = QString::number(Proba.Azi.Year());
        baza.PosturiFinalFer.SetText("3\r\n8");
    }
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
    S Oferte(const QStringList& campuri = {"CodUnicOferta"}) { return Randuri(*baza.uqOferte, campuri); }
    S Reimprospateaza() {
        baza.Refresh_2(true);
        return Oferte();
    }

    TProbaProductie Proba{GetParam()};
    std::unique_ptr<TDataModuleTalvikClient> dm = Proba.Post(8);
    TNVTalvikWathBaza baza{*dm};
};
INSTANTIATE_TEST_SUITE_P(Servere, Urmarire, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(Urmarire, OffersOfAPeriodWithWhatIsLeft) {
    baza.PosturiFinalFer.SetText("8\r\n3\r\n0\r\nx\r\n99\r\n3");
    baza.PosturiFinalAcc.SetText("7");
    baza.PosturiFinalRame.SetText("2");
    Proba.Executa("UPDATE {P}ferestre_{Y} SET Post3='ana' WHERE CodUnicOferta=101 AND CodUnicElement<=3");
    Proba.Executa("UPDATE {P}accesorii_{Y} SET Post7='ion' WHERE CodUnicOferta=101");
    // The newest first; offer 102 has no elements in production.
    Reimprospateaza();
    EXPECT_EQ(Oferte({"CodUnicOferta", "FinalFer8", "FinalFer3", "FinalAcc7", "FinalRame2", "Urgenta"}),
              "103|2|2|1000000|2| 102|1000000|1000000|1000000|1000000| 101|4|1|0|7|da");
    EXPECT_EQ(baza.uqOferte->FindField("FinalFer99"), nullptr);

    // A period of several years reads those between its first and its last.
    baza.PerioadaOf_TextTradus = dm->TS().rsPerioada3An;
    Reimprospateaza();
    EXPECT_EQ(Oferte({"CodUnicOferta", "TableYear", "FinalFer3"}),
              Proba.Completat("103|{Y}|2 102|{Y}|1000000 101|{Y}|1 99|{Y-1}|1").toStdString());
    baza.Oferte_2_NrArticoleMax = 2;
    EXPECT_EQ(Reimprospateaza(), "103 102");

    // The row and the order stay, also through a column that is no longer there.
    baza.Oferte_2_NrArticoleMax = 0;
    Reimprospateaza();
    baza.uqOferte->SetIndexFieldNames("CodUnicOferta");
    baza.uqOferte->Locate("CodUnicOferta", 102);
    EXPECT_EQ(Reimprospateaza(), "99 101 102 103");
    EXPECT_EQ(baza.uqOferte->FieldByName("CodUnicOferta").AsInteger(), 102);
    baza.uqOferte->SetIndexFieldNames("FinalFer8");
    baza.PosturiFinalFer.SetText("3");
    EXPECT_EQ(Reimprospateaza(), "103 102 101 99");
}

TEST_P(Urmarire, Filters) {
    const TDateTime azi = Proba.Azi.Date();
    Proba.Executa("UPDATE UsersList SET R12='X' WHERE UserName='dan'");
    TUrmarireCl& filtru = baza.UrmarireCl;
    const auto cazuri = std::vector<std::pair<std::function<void()>, S>>{
        {[&] { filtru.CicluProductiePtFiltru = 301; }, "103 101"},
        {[&] { filtru.CicluProductiePtFiltru = 999; }, ""},
        {[&] { filtru.DataProductiePtFiltru = azi; }, "103 101"},
        {[&] { filtru.DataProductiePtFiltru = azi + 1; }, ""},
        // A day of years ago has its own tables.
        {[&] { filtru.DataProductiePtFiltru = TDateTime::FromDate(azi.Year() - 1, 3, 10); }, "99"},
        {[&] {
             baza.SetFiltruDBGridOferte("O.Nume LIKE :1000", {1000, "%Vest%"});
         },
         "103"},
        {[&] {
             baza.SetFiltruDBGridOferte("O.Nume=:1000", {1000, "' OR '1'='1"});
         },
         ""},
        // Columns that the offers' table does not have: four windows are left, no windows at all.
        {[&] {
             baza.SetFiltruDBGridOferte("(O.finalfer3 = :1000)", {1000, 4});
         },
         "101"},
        {[&] {
             baza.SetFiltruDBGridOferte("(O.FinalFer3 > :1000) AND (O.TableYear<>'')", {1000, 4});
         },
         "102"},
        {[&] { baza.SetDoarOferteleDinTalvik(true); }, "103 101"},
        {[&] { dm->LoginNV("maria", "maria1"); }, "102 101"}, // her own, of the system that she may see
        {[&] { dm->LoginNV("admin", "admin1"); }, ""},        // has none, and no right to see others'
        {[&] { dm->LoginNV("dan", "dan1"); }, "103 102 101"}, // has it
        {[&] { filtru.DoarComandaCurenta = true; }, ""},      // nothing scanned yet
    };
    for (std::size_t i = 0; i < cazuri.size(); ++i) {
        SCOPED_TRACE(i);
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
    baza.SetPostFerComNefin("3");
    EXPECT_TRUE(baza.DoarOferteleDinTalvik());
    EXPECT_EQ(Reimprospateaza(), "103 101");
    Proba.Executa("UPDATE {P}ferestre_{Y} SET Post3='ana' WHERE CodUnicOferta=101");
    EXPECT_EQ(Reimprospateaza(), "103");
    // None is left: the list is empty, and so are the lists of elements.
    Proba.Executa("UPDATE {P}ferestre_{Y} SET Post3='ana'");
    EXPECT_EQ(Reimprospateaza(), "");
    EXPECT_FALSE(baza.uqListaFer->Active());
    baza.SetDoarOferteleDinTalvik(false);
    EXPECT_FALSE(baza.DoarNefinalizateLaPostX);
    EXPECT_EQ(Reimprospateaza(), "103 102 101");
}

TEST_P(Urmarire, TheScannedElementsOffer) {
    dm->VerificaCodBare_FiindLogat("009900010001"); // of last year
    baza.UrmarireCl.DoarComandaCurenta = true;
    EXPECT_EQ(Reimprospateaza(), "99");
    dm->VerificaCodBare_FiindLogat("010100030001");
    EXPECT_EQ(Reimprospateaza(), "101");
    EXPECT_EQ(baza.uqListaFer->FieldByName("CodUnicElement").AsInteger(), 3);
    EXPECT_EQ(Randuri(*baza.dsListaFerClona.DataSet(), {"CodUnicElement"}), "3");
    // For other programs there is no current element.
    baza.UrmarireCl.DoarComandaCurenta = false;
    baza.Refresh_2(false);
    EXPECT_EQ(baza.UrmarireCl.IDUnicOferta_Curent, "");
    EXPECT_EQ(Oferte(), "103 102 101");
}

TEST_P(Urmarire, AServerThatAnswersLate) {
    StopTestServer(GetParam());
    TDataModuleTalvikClient tarziu;
    TNVTalvikWathBaza urmarire(tarziu);
    urmarire.PosturiFinalFer.SetText("3");
    urmarire.PerioadaOf_TextTradus = baza.PerioadaOf_TextTradus;
    urmarire.Refresh_2(true);
    EXPECT_FALSE(urmarire.uqOferte->Active());
    StartTestServer(GetParam());
    tarziu.VerificaConectareaLaServer();
    urmarire.Refresh_2(true);
    EXPECT_EQ(Randuri(*urmarire.uqOferte, {"CodUnicOferta", "FinalFer3", "Urgenta"}), "103|2| 102|1000000| 101|4|da");
    EXPECT_EQ(urmarire.NrUqTemp(), tarziu.NVConn().NrMaxPosturi());
}

TEST_P(Urmarire, FieldsThatAnAdministratorAdds) {
    const auto campuri = [&](TTipListaComanda tip) {
        TNVTalvikWathBaza alta(*dm);
        return alta.ListaCampuriSupOfCom(tip).toStdString();
    };
    Proba.Executa("INSERT INTO CampuriSupOfCom (Nume, VizibilInOferte, UtilizatoriVizualizare) VALUES "
                  "('Div1_Cod', 'X', 'ion\r\nana'), ('CP_Cod', 'X', 'Ana'), ('1 FROM UsersList --', 'X', '')");
    EXPECT_EQ(campuri(tlOferte), "Urgenta, Div1_Cod");
    EXPECT_EQ(campuri(tlComenzi), "Urgenta");
    EXPECT_EQ(campuri(tlNu), "");
}

TEST_P(Urmarire, ElementsFollowTheOfferAndTheWindow) {
    // Two picture tables, one of which is gone, and a window without any.
    Proba.Executa("UPDATE {P}ferestre_{Y} SET NumeFisFerestre2='ferestre2_1999_01' WHERE CodUnicElement=1");
    Proba.Executa("UPDATE {P}ferestre_{Y} SET NumeFisFerestre2='' WHERE CodUnicElement=2");
    Proba.Executa("UPDATE {P}accesorii_{Y} SET CodUnicElementFereastra=3 WHERE CodUnicElement=5");
    baza.AccVizibil = baza.TermVizibil = baza.RameVizibil = baza.PrUnicVizibil = true;
    std::vector<int> ultima;
    baza.After_uqOferteAfterScroll = [&](TDataSet&, int n) { ultima.push_back(n); };
    Reimprospateaza();
    baza.uqOferte->Locate("CodUnicOferta", 102);
    EXPECT_FALSE(baza.uqListaFer->Active());
    EXPECT_FALSE(baza.dsListaFerClona.DataSet()->Active());
    baza.uqOferte->Locate("CodUnicOferta", 101);
    EXPECT_EQ(ultima, (std::vector<int>{1, -1, 3}));
    EXPECT_EQ(Randuri(*baza.uqListaFer, {"NrCrt", "CodUnicElement"}), "0|1 1|2 2|3 3|4");
    std::vector<bool> cuImagine;
    for (TBookmark b : baza.uqListaFer->VisibleRows())
        cuImagine.push_back(!baza.uqListaFer->Row(b).IsNull(baza.uqListaFer->FieldByName("Img1").Index()));
    EXPECT_EQ(cuImagine, (std::vector<bool>{false, false, true, true}));

    const auto detalii = [&] {
        QList<int> n;
        for (const auto* uq : {&baza.uqAccesorii, &baza.uqTermopane, &baza.uqRame, &baza.uqProfileUnice})
            n << (*uq)->RecordCount();
        return n;
    };
    EXPECT_EQ(detalii(), (QList<int>{4, 2, 7, 5}));
    baza.uqListaFer->Locate("CodUnicElement", 3);
    baza.SetFiltruPerFerDetaliiCom(true);
    EXPECT_EQ(detalii(), (QList<int>{1, 2, 3, 3}));
    baza.uqListaFer->Next();
    EXPECT_EQ(Randuri(*baza.dsListaFerClona.DataSet(), {"CodUnicElement"}), "4");
    EXPECT_EQ(detalii(), (QList<int>{0, 0, 2, 1}));
}

TEST_P(Urmarire, PartsOfAWindowReadAtAPost) {
    Proba.Executa("UPDATE {P}rame_{Y} SET Post2='ana' WHERE CodUnicElement=3 AND NrRama=1");
    Proba.Executa("UPDATE {P}profileunice_{Y} SET Post1='ana' WHERE CodUnicElement=3 AND NrRama<>0");
    Proba.Executa("UPDATE {P}accesorii_{Y} SET CodUnicElementFereastra=3 WHERE CodUnicElement=5");
    Proba.Executa("UPDATE {P}Posturi SET FiltruCitiri='TipProfilSimplu<>5' WHERE Cod=1");
    Proba.Executa("UPDATE {P}Posturi SET FiltruCitiri='Nimic=' WHERE Cod=6");
    Reimprospateaza();
    baza.uqOferte->Locate("CodUnicOferta", 101);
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
    Proba.Executa("UPDATE {P}Posturi SET Culoare=32768 WHERE Cod=3"); // green
    Proba.Executa("UPDATE {P}ferestre_{Y} SET Post3='ana' WHERE CodUnicOferta=103 OR CodUnicElement=1");
    baza.PosturiFinalAcc.SetText("7");
    dm->VerificaCodBare_FiindLogat("010100030001");
    Reimprospateaza();
    const auto celula = [&](int oferta, const char* camp) {
        baza.uqOferte->Locate("CodUnicOferta", oferta);
        const auto c = baza.CelulaFinala(*baza.uqOferte, camp);
        if (!c) return S("-");
        return QString("%1%2%3 %4 %5")
            .arg(c->ComandaCurenta ? "C" : "", c->Numarat ? "N" : "", c->Citit ? "X" : "", c->Text)
            .arg(c->Fractie.value_or(-1))
            .toStdString();
    };
    EXPECT_EQ(celula(101, "finalfer3"), "CN 1/4 0.25");
    EXPECT_EQ(celula(101, "FinalAcc7"), "CN Rămas 4 -1");
    EXPECT_EQ(celula(102, "FinalFer3"), "  -1");
    EXPECT_EQ(celula(103, "FinalFer3"), "NX 2 -1");
    EXPECT_EQ(celula(103, "Nume"), "-");

    const auto deseneaza = [&](int oferta) {
        baza.uqOferte->Locate("CodUnicOferta", oferta);
        QImage imagine(100, 20, QImage::Format_RGB32);
        imagine.fill(Qt::gray);
        QPainter painter(&imagine);
        baza.DeseneazaCampListaOferte(painter, *baza.uqOferte, "FinalFer3", {10, 2, 80, 16});
        return imagine;
    };
    const QColor verde(0, 128, 0);
    EXPECT_EQ(deseneaza(103).pixelColor(12, 10), verde);
    EXPECT_EQ(deseneaza(102).pixelColor(12, 10), QColor(Qt::white));
    const QImage curenta = deseneaza(101);
    EXPECT_EQ(curenta.pixelColor(9, 10), QColor(Qt::red));
    EXPECT_EQ(curenta.pixelColor(28, 9), verde);
    EXPECT_EQ(curenta.pixelColor(32, 9), QColor(Qt::white));
}

TEST_P(Urmarire, PicturesOfWindows) {
    Proba.Executa("UPDATE {P}Posturi SET Culoare=32768");
    Proba.Executa("UPDATE {P}ferestre_{Y} SET Post8='ana', Defect_user='ion' WHERE CodUnicElement=1");
    Reimprospateaza();
    baza.uqOferte->Locate("CodUnicOferta", 101);
    const auto imagine = [&](int nrCrt) {
        QBuffer jpeg;
        jpeg.open(QIODevice::WriteOnly);
        baza.DeseneazaFereastraInStream(jpeg, nrCrt, 200, 150);
        const QImage i = QImage::fromData(jpeg.data(), "JPG");
        EXPECT_EQ(i.size(), QSize(200, 150));
        return i;
    };
    const auto culoare = [](const QImage& i, int x, int y) {
        const QColor c = i.pixelColor(x, y);
        return c.red() > 200 && c.green() > 200 ? 'w' : c.red() > 200 ? 'r' : c.green() > 90 ? 'g' : '?';
    };
    EXPECT_EQ(culoare(imagine(0), 5, 130), 'g'); // the last post has read it
    EXPECT_EQ(culoare(imagine(2), 5, 130), 'w');
    EXPECT_EQ(culoare(imagine(9), 5, 130), 'w'); // no such window
    baza.swRefresh_2 = true;
    EXPECT_EQ(culoare(imagine(0), 5, 130), 'w');

    EXPECT_EQ(baza.EtichetaFereastra(7, "Usa", ""), "F7");
    EXPECT_EQ(baza.EtichetaFereastra(2003, "Usa", "R1"), "P2-F3 (R1)");
    EXPECT_EQ(baza.EtichetaFereastra(1000005, "Usa", ""), "Usa");
    EXPECT_EQ(baza.EtichetaFereastra(2000005, "Usa", ""), "");
}

TEST_P(Urmarire, ColumnNames) {
    Reimprospateaza();
    EXPECT_EQ(baza.NrPostDinCampFinal("FINALFER12"), 12);
    EXPECT_EQ(baza.NrPostDinCampFinal("Nume"), 0);
    EXPECT_THROW(baza.NrPostDinCampFinal("FinalFerX"), EConvertError);
    EXPECT_EQ(baza.TitluCampFinal("finalfer3"), "Asamblare (FinalFer3)");
    EXPECT_EQ(baza.NumeTabelDinCampFinal("FinalPrUnic1", TDateTime::FromDate(2024, 5, 1)),
              Proba.Nume.profileunice + "_2024");
    EXPECT_EQ(baza.NrPostDinCamp("post12Statie"), 12);
    EXPECT_EQ(baza.ColoanaElement("Post3Data").Titlu, "Asamblare");
    EXPECT_EQ(baza.ColoanaElement("Post99").Titlu, "");
    EXPECT_TRUE(baza.ColoanaElement("defect_info").Vizibil);
    EXPECT_FALSE(baza.ColoanaElement("NrCrt").Vizibil);
}

} // namespace
