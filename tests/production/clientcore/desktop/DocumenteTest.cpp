// Document pictures on the screen and on paper. Printed pages are read back from a PDF.
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/base/Formate.h"
#include "production/clientcore/desktop/PreviewImg.h"
#include "production/clientcore/desktop/TiparireDocument.h"

#include <QBuffer>
#include <QDir>
#include <QImage>
#include <QPainter>
#include <QPrinter>
#include <QProcess>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// One strip of its own colour for each piece.
const QColor Culori[] = {Qt::red, Qt::green, Qt::blue, Qt::yellow};
// Paints the strips from top to bottom and returns the encoded file. The added pixel of height
// closes gaps left by integer division; the next strip paints over it. Culori has four entries, so
// four strips are the limit.
QByteArray Imagine(QSize marime, int fasii = 1, const char* format = "PNG") {
    QImage imagine(marime, QImage::Format_RGB32);
    QPainter p(&imagine);
    for (int i = 0; i < fasii; ++i)
        p.fillRect(0, marime.height() * i / fasii, marime.width(), marime.height() / fasii + 1, Culori[i]);
    // The painter has to let go of the image before it is saved.
    p.end();
    QBuffer f;
    f.open(QIODevice::WriteOnly);
    imagine.save(&f, format);
    return f.data();
}

// But for what the PDF's compression changes.
bool Aceeasi(QColor a, QColor b) {
    // The differences of the three channels are added up and must stay below 12, far less than the
    // distance between two strip colours.
    return std::abs(a.red() - b.red()) + std::abs(a.green() - b.green()) + std::abs(a.blue() - b.blue()) < 12;
}

// No pages means that nothing was printed. Text is the XML of pdftotext, where each word has its
// position in points.
struct TTiparit {
    std::vector<QImage> Pagini; // at 72 dots an inch
    QString Text;
};
// Prints to a PDF in a temporary folder and reads it back with pdftoppm and pdftotext, which must
// be installed. The picture is taken by value because QBuffer needs an array it may point to while
// printing. IndexDoc counts from 0, so 1 belongs to the texts whose NrDoc is 2.
TTiparit Tipareste(QByteArray imagine, int nrPagini, TKSClientDataSet* texte = nullptr) {
    QTemporaryDir folder;
    const QString pdf = folder.filePath(u"doc.pdf"_s);
    QPrinter imprimanta(QPrinter::HighResolution);
    imprimanta.setOutputFormat(QPrinter::PdfFormat);
    imprimanta.setOutputFileName(pdf);
    imprimanta.setPageSize(QPageSize(QPageSize::A4));
    QBuffer flux(&imagine);
    flux.open(QIODevice::ReadOnly);
    TiparesteImagineDocument({.Imagine = flux, .IndexDoc = 1, .NrPagini = nrPagini, .cdsTexteSup = texte}, imprimanta);

    TTiparit rezultat;
    // A picture that cannot be read produces no file, and the empty result tells the tests so.
    if (!QFile::exists(pdf)) return rezultat;
    QProcess::execute(u"pdftoppm"_s, {u"-r"_s, u"72"_s, u"-png"_s, pdf, folder.filePath(u"p"_s)});
    // Sorting by name puts the pages in printing order, and the leading "p" keeps doc.pdf out.
    for (const QString& f : QDir(folder.path()).entryList({u"p*.png"_s}, QDir::Files, QDir::Name))
        rezultat.Pagini.emplace_back(folder.filePath(f));
    QProcess text;
    text.start(u"pdftotext"_s, {u"-bbox"_s, pdf, u"-"_s});
    text.waitForFinished();
    rezultat.Text = QString::fromUtf8(text.readAllStandardOutput());
    return rezultat;
}

TEST(TiparireDocument, OnePageForEachPieceWhenThePictureHasStrips) {
    // What counts is the height of one piece against its width, where A4 has about 1.41. 1800 / 3
    // gives 600 by 600 and a page for each; 3600 / 3 gives 1200, a ratio of 2, and the picture
    // stays on one page. A count of 0 is treated like 1.
    const struct {
        QSize Marime;
        int Bucati;
        std::size_t Pagini;
    } cazuri[] = {
        {{600, 1800}, 3, 3}, // strips as high as wide: lower than the sheet
        {{600, 1800}, 1, 1}, {{600, 1800}, 0, 1}, {{600, 600}, 2, 2}, {{600, 3600}, 3, 1}, // taller than the sheet
        {{600, 100}, 3, 1},                                                                // mere lines
    };
    for (const auto& c : cazuri)
        EXPECT_EQ(Tipareste(Imagine(c.Marime, 3), c.Bucati).Pagini.size(), c.Pagini)
            << c.Marime.width() << 'x' << c.Marime.height() << ' ' << c.Bucati;

    // Page k is strip k over the whole sheet, to its very edges.
    const TTiparit trei = Tipareste(Imagine({600, 1800}, 3), 3);
    for (std::size_t k = 0; k < trei.Pagini.size(); ++k) {
        const QImage& p = trei.Pagini[k];
        // Points close to two opposite corners would show a white margin, and the centre a wrong
        // strip.
        for (const QPoint loc : {QPoint(2, 3), p.rect().center(), p.rect().bottomRight() - QPoint(2, 3)})
            EXPECT_TRUE(Aceeasi(p.pixelColor(loc), Culori[k])) << k << ": " << loc.x() << ',' << loc.y();
    }
    EXPECT_TRUE(Tipareste("BM no document", 1).Pagini.empty());
    EXPECT_TRUE(Tipareste({}, 1).Pagini.empty());
}

TEST(TiparireDocument, DateAndTimeStandWhereTheSettingsPutThem) {
    TKSClientDataSet texte;
    for (const char* camp : {"NrDoc", "X", "Y", "FontSize"}) texte.FieldDefs().Add(camp, ftInteger);
    texte.FieldDefs().Add(u"Variabila"_s, ftString, 20);
    texte.CreateDataSet();
    // X is a QVariant so that a row can leave it null.
    const auto adauga = [&texte](int doc, QVariant x, int y, int font, const char* variabila) {
        texte.Append();
        texte.FieldByName(u"NrDoc"_s).SetAsInteger(doc);
        texte.FieldByName(u"X"_s).SetValue(x);
        texte.FieldByName(u"Y"_s).SetAsInteger(y);
        texte.FieldByName(u"FontSize"_s).SetAsInteger(font);
        texte.FieldByName(u"Variabila"_s).SetAsString(variabila);
    };
    adauga(1, 100, 100, 12, "time"); // of another document
    // A row without a position and one with an unknown variable print nothing, so a single word
    // remains.
    adauga(2, {}, 100, 12, "time");
    adauga(2, 100, 100, 12, "user");
    // Capitals in the name are accepted, and a font size of 0 becomes 12 points.
    adauga(2, 1200, 2400, 0, "DATE"); // one inch, two inches at 1200 dots; still being edited
    const TTiparit t = Tipareste(Imagine({600, 800}), 1, &texte);
    // The last row was never posted here; printing has to do that before it reads the table.
    EXPECT_EQ(texte.State(), dsBrowse);
    ASSERT_EQ(t.Text.count(u"<word"_s), 1) << t.Text.toStdString();
    EXPECT_TRUE(t.Text.contains('>' + FormatDateTime(FormatSettings().ShortDateFormat, TDateTime::Now()) + '<'));
    // Cuts the number out from between the quotes after the attribute's name; with one word on the
    // page the first match is the right one.
    const auto loc = [&t](const QString& nume) {
        return t.Text.section(nume + u"=\""_s, 1, 1).section('"', 0, 0).toDouble();
    };
    // 1200 of 1200 dots make one inch, or 72 points; 2400 make 144.
    EXPECT_NEAR(loc(u"xMin"_s), 72, 2);
    EXPECT_NEAR(loc(u"yMin"_s), 144, 4);
    EXPECT_NEAR(loc(u"yMax"_s) - loc(u"yMin"_s), 14, 4); // 12 points
}

TEST(PreviewImg, ZoomPagesAndFit) {
    TFormPreviewImg preview;
    preview.resize(500, 500);
    preview.show();
    const auto incarca = [&preview](QByteArray bytes) {
        QBuffer flux(&bytes);
        flux.open(QIODevice::ReadOnly);
        preview.LoadImage(&flux);
        return preview.MarimeAfisata();
    };
    // The zoom belongs to the class and not to one window. A setting of 400 shows 1.5 pixels for
    // each one of the picture, so 1000 by 1400 becomes 1500 by 2100.
    TFormPreviewImg::SetZoom(400);
    EXPECT_EQ(incarca(Imagine({1000, 1400}, 1, "JPG")), QSize(1500, 2100));
    preview.PageNext();
    // The position after one step from the top is the length of a step, measured here because it
    // depends on the window.
    const int ecran = preview.PozitieVerticala();
    EXPECT_GT(ecran, 300);
    preview.PageNext();
    EXPECT_EQ(preview.PozitieVerticala(), 2 * ecran);
    preview.PageLast();
    // The visible height is 23 more than a step, so neighbouring screens overlap by that much.
    EXPECT_EQ(preview.PozitieVerticala() + ecran + 23, 2100);
    // At the end PageNext must not move, otherwise the step back would land elsewhere.
    preview.PageNext();
    preview.PagePrev();
    EXPECT_EQ(preview.PozitieVerticala(), 2100 - 2 * ecran - 23);

    TFormPreviewImg alta; // the same zoom, from the top
    alta.resize(500, 500);
    QByteArray png = Imagine({100, 100});
    QBuffer flux(&png);
    flux.open(QIODevice::ReadOnly);
    alta.LoadImage(&flux);
    EXPECT_EQ(alta.MarimeAfisata(), QSize(150, 150));

    TFormPreviewImg::SetPotrivire(piPagina);
    // The whole page has to fit a window 500 high, yet use most of it.
    const QSize toata = incarca(Imagine({1000, 1400}));
    EXPECT_LE(toata.height(), 500);
    EXPECT_GT(toata.height(), 400);
    TFormPreviewImg::SetPotrivire(piLatime);
    EXPECT_NEAR(incarca(Imagine({1000, 1400})).width(), 490, 12);
    EXPECT_EQ(preview.PozitieVerticala(), 0);
    // Zoom and fit outlive the windows, so they are set to fixed values for whatever test runs
    // next.
    TFormPreviewImg::SetPotrivire(piZoom);
    TFormPreviewImg::SetZoom(100);

    // A bare header is not a picture. A failed load must also remove the one shown before, and a
    // null stream ends the same way.
    EXPECT_TRUE(incarca("GIF89a").isEmpty());
    EXPECT_TRUE(incarca({}).isEmpty());
    preview.LoadImage(nullptr);
    EXPECT_TRUE(preview.MarimeAfisata().isEmpty());
}

} // namespace
