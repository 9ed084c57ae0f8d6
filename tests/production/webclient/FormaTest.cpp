// Layouts, margins and pictures, without a server.
#include "platform/base/Exception.h"
#include "production/webclient/AjustareDocumente.h"
#include "production/webclient/EditareForma.h"
#include "tests/support/TestPictures.h"

#include <QBuffer>
#include <QImage>
#include <gtest/gtest.h>

using namespace ClientSrv;

namespace {

// "(west 50% 1 | 4)": the side panel's place, size and content, then the centre's.
QString Schita(const TNVPanelProp& panou) {
    // A leaf has no parts and prints its bare type. The check comes first because front() and
    // back() below need a list that is not empty.
    if (panou.Parti.empty()) return QString::number(panou.PanelType);
    const TNVPanelProp& lateral = panou.Parti.front();
    // A panel on the left or right shows its width, one above or below its height. One arg() call
    // fills all four places in a single pass, so a % inside a nested sketch is not read as another
    // place.
    return u"(%1 %2 %3 | %4)"_s.arg(lateral.Region, lateral.EsteStangaDreapta() ? lateral.Width : lateral.Height,
                                    Schita(lateral), Schita(panou.Parti.back()));
}

TEST(Forma, StoredLayoutsAreReadAndWrittenBack) {
    // Empty text gives a whole standard layout, not an empty one. In the second case "est" is read
    // as east, and 300 stays a plain number without a percent sign.
    const std::pair<QString, QString> cazuri[] = {
        {u""_s, u"(west 50% (north 50% 1 | 4) | (north 50% 2 | 6))"_s},
        {uR"(<Base ID="1"><SidePanel Region="est" Width="300" PanelType="9" ID="2"/>
             <CenterPanel Region="center" PanelType="16" ID="3"/></Base>)"_s,
         u"(east 300 9 | 16)"_s}};
    for (const auto& [xml, schita] : cazuri) {
        EXPECT_EQ(Schita(IncarcaFormaXML(xml)), schita);
        // Read, written and read again. Sketches are compared instead of texts, so the writer is
        // free in the order and spacing of its attributes.
        EXPECT_EQ(Schita(IncarcaFormaXML(ScrieFormaXML(IncarcaFormaXML(xml)))), schita);
    }
    // Text that breaks off, and a side panel without its centre.
    for (const QString& stricata : {u"<Base"_s, uR"(<Base ID="1"><SidePanel ID="2"/></Base>)"_s})
        EXPECT_THROW(IncarcaFormaXML(stricata), EMesajUtilizator);
}

TEST(Forma, TheEditorSplitsLeavesAndDeletesPairs) {
    TFormaInEditare forma;
    // The base is 1 and its halves become 2 and 3; splitting 3 then adds 4 and 5.
    forma.Imparte(0);
    forma.Imparte(1); // is no leaf any more
    forma.Imparte(3);
    forma.Panou(2)->PanelType = tpText;
    EXPECT_EQ(Schita(*forma.Baza()), u"(west 50% 9 | (west 50% 0 | 0))"_s);
    // Deleting 5 takes its partner 4 along, and 3 is a leaf again, of type 0.
    forma.Sterge(5);
    EXPECT_EQ(Schita(*forma.Baza()), u"(west 50% 9 | 0)"_s);
    forma.Sterge(1);
    EXPECT_EQ(forma.GetXMLForma(), u""_s);

    // All three come in as 7; the centre, type 2, is then found under 9.
    forma.SetXMLForma(
        uR"(<Base ID="7"><SidePanel Region="west" ID="7" PanelType="1"/><CenterPanel ID="7" PanelType="2"/></Base>)"_s);
    EXPECT_EQ(forma.Panou(9)->PanelType, tpImagine1) << "identifiers that repeat are given anew";
}

TEST(Forma, MarginsOfOneDocumentLeaveTheOthersAlone) {
    // Documents count from 1, so the third one's margins stand in linii[2]; the missing second
    // line is filled in empty.
    const QStringList linii = CuMarginiSchimbate(u"prima"_s, 3, TNVBorder::Create(7)).split(u"\r\n"_s);
    EXPECT_EQ(linii.first(2), (QStringList{u"prima"_s, {}}));
    EXPECT_EQ(linii[2].count(u'7'), 4);
}

TEST(Imagini, APictureIsCentredInItsBoxAndOtherBytesStay) {
    QImage rosie(200, 100, QImage::Format_RGB32);
    rosie.fill(Qt::red);
    QBuffer png;
    rosie.save(&png, "PNG");
    const QImage patrat = QImage::fromData(ConvertesteImagineInJPEG(png.data(), 300, 300, {}), "JPEG");
    ASSERT_EQ(patrat.width(), patrat.height());
    EXPECT_LT(patrat.pixelColor(patrat.rect().center()).green(), 30);
    // At twice as wide as high, the picture covers the box from 1/4 to 3/4 of its height. 1/8 and
    // 7/8 therefore lie in the light bands; the loose limits allow for JPEG losses.
    for (const int y : {patrat.height() / 8, patrat.height() * 7 / 8})
        EXPECT_GT(patrat.pixelColor(patrat.width() / 2, y).green(), 225);

    // A full GIF signature passes unchanged, though no picture follows it. Three letters of it, or
    // a PNG cut short, give nothing.
    EXPECT_EQ(ConvertesteImagineInJPEG("GIF89a", 300, 0, {}), "GIF89a");
    EXPECT_EQ(ConvertesteImagineInJPEG("GIF", 300, 0, {}), "");
    EXPECT_EQ(ConvertesteImagineInJPEG(png.data().left(30), 300, 0, {}), "");

    EXPECT_EQ(AdresaImagineStocata(png.data(), 300, 0, {}), AdresaImagine(png.data()));
    EXPECT_EQ(AdresaImagineStocata(png.data().left(60), 300, 0, {}), u""_s);
    const QString cuMargini = AdresaImagineStocata(png.data(), 300, 0, TNVBorder::Create(u"10 10 0 0"_s));
    // Margins are percentages of the picture: 10 + 10 of 200 pixels add 40 to the width, and the
    // height stays 100.
    EXPECT_EQ(QImage::fromData(QByteArray::fromBase64(cuMargini.section(u',', 1).toLatin1())).size(), QSize(240, 100));
}

TEST(Imagini, AMetafileIsDrawnAtTheSizeOfItsPlace) {
    const auto marime = [](int inaltime, const QString& margini) {
        const QByteArray metafila = TestMetafile(320, 640, 100);
        return QImage::fromData(ConvertesteImagineInJPEG(metafila, 400, inaltime, TNVBorder::Create(margini))).size();
    };
    EXPECT_EQ(marime(300, {}), QSize(400, 300));
    EXPECT_EQ(marime(0, u"0 0 13 13"_s), QSize(400, 800));
    // Side margins of 75 + 25 percent double the width, so the drawing gets 200 of the 400 pixels
    // and, at 320 to 640, is 400 high.
    EXPECT_EQ(marime(0, u"75 25 0 0"_s), QSize(400, 400));
}

} // namespace
