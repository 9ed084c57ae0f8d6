// The outputs, read back by programs that know nothing of ours: poppler, zbar, Chromium.
#include "platform/graphics/EmfPicture.h"
#include "platform/report/exports/frxEMFExportKS.h"
#include "platform/report/exports/frxHTMLExport.h"
#include "platform/report/exports/frxJPEGExport.h"
#include "platform/report/exports/frxPDFExport.h"
#include "platform/report/exports/frxPNGExportKS.h"
#include "tests/platform/report/TestReport.h"
#include "tests/support/browser/TestBrowser.h"

#include <QDir>
#include <QPainter>
#include <QPrinter>
#include <QTemporaryDir>
#include <thread>

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {
// Waits for the program to end and returns what it printed. The programs whose names begin with
// pdf must also leave their error output empty, so a complaint about a malformed file fails the
// test even if the wanted text was found.
std::string Output(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished());
    if (program.startsWith(u"pdf")) {
        EXPECT_EQ(process.readAllStandardError().toStdString(), "");
    }
    return process.readAllStandardOutput().toStdString();
}

QByteArray Exported(TfrxReport& report, TfrxCustomExportFilter& filter) {
    QBuffer stream;
    stream.open(QIODevice::WriteOnly);
    // With a stream set, the export goes to memory instead of a file. The pointer is cleared
    // afterwards because the buffer ends with this function while the filter lives on in the
    // caller.
    filter.Stream = &stream;
    EXPECT_TRUE(report.Export(filter));
    filter.Stream = nullptr;
    return stream.data();
}

QImage AsPng(TfrxReport& report) {
    TfrxPNGExportKS png;
    // Puts the pages into one picture, so that a single image can be compared or read back.
    png.SeparateFiles = false;
    return QImage::fromData(Exported(report, png));
}

// The greatest difference in brightness between squares of 16 pixels.
int Difference(const QImage& a, const QImage& b) {
    // Both pictures are brought to a sixteenth of the size of the first, so they may differ in
    // size and the loop stays inside both. Averaging over the squares hides differences in the
    // smoothing of edges; what remains is a grey value from 0 for equal to 255.
    const auto coarse = [&](const QImage& image) {
        return image.scaled(a.size() / 16, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    const QImage left = coarse(a), right = coarse(b);
    int most = 0;
    for (int y = 0; y < left.height(); ++y)
        for (int x = 0; x < left.width(); ++x)
            most = std::max(most, std::abs(qGray(left.pixel(x, y)) - qGray(right.pixel(x, y))));
    return most;
}

const QString Showcase = uR"x(
<TfrxMemoView Name="Titlu" Width="718" Height="40" ParentFont="False" Font.Height="-27" Font.Style="1" HAlign="haCenter"
  VAlign="vaCenter" Color="15790320" Frame.Typ="15" Text="Ofertă: uși și ferestre"/>
<TfrxMemoView Top="50" Width="250" Height="80" AllowHTMLTags="True" HAlign="haBlock" Frame.Typ="15" Frame.Style="fsDash"
  Text="Geam ‹b›termopan‹/b› de 2 m‹sup›2‹/sup›, ‹font color=`#FF0000`›‹u›cu argon‹/u›‹/font›, în ramă albă din cinci camere ‹script› &amp; atât."/>
<TfrxMemoView Left="260" Top="50" Width="30" Height="80" Rotation="90" Frame.Typ="15" Text="Înălțime"/>
<TfrxMemoView Left="300" Top="50" Width="120" Height="40" HAlign="haRight" VAlign="vaBottom" Frame.Typ="15" Frame.DropShadow="True"
  Text="[SUM(‹T.`N`›*1000.5, B) #n%2,2n] lei"/>
<TfrxMemoView Left="300" Top="100" Width="120" Height="18" Printable="False" Text="ciornă"/>
<TfrxShapeView Left="430" Top="50" Width="60" Height="40" Shape="skEllipse" Color="65535"/>
<TfrxGradientView Left="500" Top="50" Width="100" Height="40" EndColor="16711680"/>
<TfrxCheckBoxView Left="610" Top="50" Width="20" Height="20" CheckStyle="csCheck" Frame.Typ="15" Expression="1 = 1"/>
<TfrxLineView Top="140" Width="718" Frame.Width="2"/>
<TfrxBarCodeView Top="160" Height="60" BarType="bcCode128" Zoom="2" Expression="'OF-' + IntToStr(1207)"/>
<TfrxBarCodeView Left="300" Top="160" Height="60" Text="AB12"/>
<TfrxBarCodeView Left="450" Top="160" Width="60" BarType="bcCodeEAN13" Text="590123412345" Rotation="90"/>
<TfrxBarcode2DView Left="560" Top="160" BarType="bcCodeQR" ShowText="False" Text="Poz. [COUNT(B)]"/>
<TfrxRichView Top="280" Width="400" Height="90" Frame.Typ="8" Frame.Style="fsDouble" RichEdit.Text="{\rtf1{\fonttbl{\f0 Times New Roman;}}
  \qc\fs32\b Stimate client\par\pard\b0\fs22\tqr\tx5000 Termen\tab [7*3] zile\par}"/>)x"_s;

class ReportExport : public testing::Test {
protected:
    // This is done in SetUp and not in a constructor because ASSERT_TRUE returns from its
    // function, which a constructor does not allow.
    void SetUp() override {
        Report.Letters(u"ab"_s);
        const QString second = Memo({}, u"Pagina [Page#], copia [CopyName#]"_s);
        // The report has an upright page with the showcase and one lying page. Its script shows a
        // message and opens a dialog, yet the run has to come to its end with nobody there to
        // answer.
        ASSERT_TRUE(Report.Run(uR"(<TfrxDialogPage Name="D"/>)"_s +
                                   Page(Band(u"MasterData"_s, 0, 0, uR"( Name="B" DataSetName="T")"_s, {}) +
                                        Band(u"ReportSummary"_s, 1, 400, {}, Showcase)) +
                                   Page(second, uR"( PaperWidth="297" PaperHeight="210" Orientation="poLandscape")"_s),
                               uR"( ScriptText.Text="begin ShowMessage('x'); D.ShowModal; end.")"_s));
        // When a folder for screenshots is named in the environment, the files are kept there to
        // be looked at.
        Folder.setAutoRemove(!qEnvironmentVariableIsSet("NV_SCREENSHOTS"));
    }

    // A failed export shows the report's own errors in the test output. The path is returned so
    // that the call can stand directly among the arguments of a program.
    QString Save(TfrxCustomExportFilter& filter, const QString& name) {
        filter.FileName = Folder.filePath(name);
        EXPECT_TRUE(Report.Export(filter)) << Report.Errors().join(u'\n').toStdString();
        return filter.FileName;
    }

    TTestReport Report;
    QTemporaryDir Folder{qEnvironmentVariable("NV_SCREENSHOTS", QDir::tempPath()) + u"/report"_s};
};

// Draws a black box as high as its data says, when its engine is the one that lives.
class TOwnView : public TfrxStretcheable {
    FRX_CLASS
    static inline QString LiveEngine;
    // Both values are found while the report runs and are saved with the page. Draw uses only
    // them, so a loaded page needs no dataset.
    QString Int_Engine;
    int Int_Height = 0;

    // The height is 50 for each unit of the field, so N = 1 gives 50. CalcHeight passes it on for
    // stretching the object.
    void GetData() override {
        Int_Height = Field()->AsInteger() * 50;
        Int_Engine = Report()->GetValue(u"NVEngine"_s).toString();
    }
    double CalcHeight() override { return Int_Height; }
    // Adds the two values to what the base class writes. Their names must be the same as those
    // registered in StaticClass, or loading would not find them again.
    QString Diff(const TfrxComponent& other) const override {
        return TfrxStretcheable::Diff(other) + frxAttr(u"Int_Engine"_s, Int_Engine) +
               frxAttr(u"Int_Height"_s, Int_Height);
    }
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override {
        BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
        // The engine saved in the page is compared with the one that is live at the moment of
        // drawing, so the same page can show the box now and nothing later.
        if (Int_Engine == LiveEngine) canvas.fillRect(FX, FY, FX1 - FX, Int_Height, Qt::black);
    }
};

const TfrxClass& TOwnView::StaticClass() {
    // Built once, at the first call, which C++ makes safe among threads. Later calls return the
    // same object, so registering and unregistering speak of the same class.
    static const TfrxClass row =
        frxClass<TOwnView, TfrxStretcheable>(u"TfrxOwn"_s, {frxProp(u"Int_Engine"_s, &TOwnView::Int_Engine),
                                                            frxProp(u"Int_Height"_s, &TOwnView::Int_Height)});
    return row;
}

void CopyPages(TfrxReport& from, TfrxReport& to) {
    QBuffer stream;
    stream.open(QIODevice::ReadWrite);
    from.PreviewPages().SaveToStream(stream);
    // Writing leaves the position at the end of the buffer; without going back, loading would find
    // nothing to read.
    stream.seek(0);
    to.PreviewPages().LoadFromStream(stream);
}
} // namespace

TEST_F(ReportExport, PdfHoldsTextsAndReadableCodes) {
    TfrxPDFExport pdf;
    // Brackets enclose strings in PDF and ă and Ș are outside Latin-1, so the title and the author
    // test both escaping and encoding.
    pdf.Title = u"Ofertă (1)"_s, pdf.Author = u"Ștefan"_s, pdf.Producer = u"Nilvo"_s;
    const QString file = Save(pdf, u"a.pdf"_s);
    // With a last page given, pdfinfo lists the size of each page up to it. A4 is 595 by 842
    // points, and the second page lies on its side.
    EXPECT_THAT(Output(u"pdfinfo"_s, {u"-l"_s, u"2"_s, file}),
                AllOf(HasSubstr("Ofertă (1)"), HasSubstr("Ștefan"), HasSubstr("Nilvo"), HasSubstr("CreationDate"),
                      testing::ContainsRegex("Pages: +2"), HasSubstr("595 x 842"), HasSubstr("842 x 595")));
    EXPECT_THAT(Output(u"pdftotext"_s, {u"-layout"_s, file, u"-"_s}),
                AllOf(HasSubstr("Ofertă: uși și ferestre"), HasSubstr("3.001,50 lei"), HasSubstr("21 zile"),
                      HasSubstr("Pagina 2, copia 1"), Not(HasSubstr("ciornă"))));
    // The codes are read from the picture of the first page at 200 dpi, not from the text of the
    // file. With -singlefile the name gets no page number, and -gray makes it a pgm.
    Output(u"pdftoppm"_s, {u"-r"_s, u"200"_s, u"-gray"_s, u"-singlefile"_s, file, Folder.filePath(u"page"_s)});
    // The bar code without a type comes out as Code 39. The twelve digits of the EAN code get
    // their check digit: 17 + 3 * 22 = 83, and 7 are missing to 90.
    EXPECT_THAT(Output(u"zbarimg"_s, {u"-q"_s, Folder.filePath(u"page.pgm"_s)}),
                AllOf(HasSubstr("CODE-128:OF-1207\n"), HasSubstr("CODE-39:AB12\n"), HasSubstr("EAN-13:5901234123457\n"),
                      HasSubstr("QR-Code:Poz. 2\n")));
}

// 60 profiles, each with its number of pieces in every month.
TEST_F(ReportExport, PdfWithACrossTableOverTwoPagesAndAChart) {
    QList<QVariantList> rows;
    // The numbers are padded to two digits because the profiles sort as texts: otherwise Profil 10
    // would come before Profil 2. The months sort as texts too, hence feb, ian, mar.
    for (int profile = 1; profile <= 60; ++profile)
        for (const char* month : {"ian", "feb", "mar"})
            rows.append({u"Profil %1"_s.arg(profile, 2, 10, QChar(u'0')), QString::fromLatin1(month), profile});
    Report.Table(u"P"_s, {{u"Profil"_s, ftWideString, 20}, {u"Luna"_s, ftWideString, 5}, {u"Buc"_s, ftInteger}}, rows);
    ASSERT_TRUE(Report.Run(Page(Band(u"PageHeader"_s, 0, 30, {}, Memo({}, u"Producție"_s)) +
                                Band(u"MasterData"_s, 10, 160, uR"( RowCount="1")"_s,
                                     uR"(<TfrxChartView Name="GraficulLunii" Width="400" Height="150"/>)"_s) +
                                Band(u"MasterData"_s, 20, 20, uR"( RowCount="1")"_s,
                                     uR"(<TfrxDBCrossView DataSetName="P" RowFields.Text="Profil"
                                         ColumnFields.Text="Luna" CellFields.Text="Buc"/>)"_s))));
    TfrxPDFExport pdf;
    const QString file = Save(pdf, u"cross.pdf"_s);
    // Reads one page at a time, so that a text can be expected on one page and not on the other.
    // The spaces that -layout uses to imitate the columns are reduced to one.
    const auto text = [&](const QString& page) {
        return QString::fromStdString(
                   Output(u"pdftotext"_s, {u"-layout"_s, u"-f"_s, page, u"-l"_s, page, file, u"-"_s}))
            .simplified()
            .toStdString();
    };
    const char* header = "Profil feb ian mar Total";
    EXPECT_THAT(text(u"1"_s), AllOf(HasSubstr("Producție GraficulLunii"), HasSubstr(header),
                                    HasSubstr("Profil 01 1 1 1 3 Profil 02")));
    // The header is repeated on page 2, but the chart is not. Each month adds up 1 to 60, which is
    // 60 * 61 / 2 = 1830, and three months give 5490.
    EXPECT_THAT(text(u"2"_s), AllOf(HasSubstr(header), Not(HasSubstr("Grafic")),
                                    HasSubstr("Profil 60 60 60 60 180 Total 1830 1830 1830 5490")));
    EXPECT_THAT(Output(u"pdfinfo"_s, {file}), testing::ContainsRegex("Pages: +2"));
}

TEST_F(ReportExport, AllPicturesShowTheSamePages) {
    TfrxPNGExportKS png;
    TfrxJPEGExport jpeg;
    TfrxEMFExportKS emf;
    TfrxPDFExport pdf;
    // One file for both pages, placed one below the other. At 192 dpi the width of 297 mm is 297 /
    // 25.4 * 192 = 2245 pixels, set by the wider page.
    png.SeparateFiles = jpeg.SeparateFiles = emf.SeparateFiles = false;
    png.Resolution = jpeg.Resolution = emf.Resolution = 192;
    const QImage whole(Save(png, u"a.PNG"_s));
    ASSERT_EQ(whole.size(), QSize(2245, 3832)); // 297 by 297 + 210 mm
    EXPECT_NEAR(whole.dotsPerMeterX(), 192 / 0.0254, 1);
    QImage white = whole;
    white.fill(Qt::white);
    // Proves first that the measure sees the contents: two blank pictures would pass the
    // comparisons below.
    EXPECT_GT(Difference(whole, white), 120);
    const QImage photo(Save(jpeg, u"a.jpg"_s));
    EXPECT_EQ(photo.size(), whole.size());
    EXPECT_LT(Difference(whole, photo), 10);
    const std::optional<EmfPicture> metafile = EmfPicture::Load(Exported(Report, emf));
    ASSERT_TRUE(metafile && metafile->Size() == whole.size());
    metafile->ToImage(whole.size()).save(Folder.filePath(u"emf.png"_s));
    EXPECT_LT(Difference(whole, metafile->ToImage(whole.size())), 40);
    // Only the first page is drawn from the PDF, so only the upper part of the large picture is
    // compared. At 192 dpi that page is 1587 pixels wide; 1584 by 960 lies within it and divides
    // into whole squares of 16.
    Output(u"pdftoppm"_s, {u"-r"_s, u"192"_s, u"-singlefile"_s, Save(pdf, u"a.pdf"_s), Folder.filePath(u"pdf"_s)});
    const QRect top(0, 0, 1584, 960);
    EXPECT_LT(Difference(whole.copy(top), QImage(Folder.filePath(u"pdf.ppm"_s)).copy(top)), 40);

    TTestReport loaded;
    CopyPages(Report, loaded);
    // Saving and loading the pages must not change a single pixel, so here the pictures are
    // compared exactly.
    EXPECT_EQ(AsPng(loaded), AsPng(Report));
}

TEST_F(ReportExport, HtmlInABrowser) {
    TfrxHTMLExport html;
    TTestBrowser browser;
    // Exports, opens the file in the browser and counts the pictures that really loaded: one that
    // is missing or damaged has a natural width of 0.
    const auto open = [&](const QString& name) {
        browser.Run(u"await page.goto(%1)"_s.arg(TTestBrowser::Quoted(u"file://"_s + Save(html, name))));
        return browser.Run(u"return page.evaluate(() => [...document.images].filter(i => i.naturalWidth > 0).length)"_s)
            .toInt();
    };
    EXPECT_EQ(open(u"pictures.html"_s), 7);
    browser.Screenshots(u"report"_s);
    html.ExportPictures = false;
    EXPECT_EQ(open(u"a.html"_s), 0);
    // With the pictures off the texts must still be there. The word script in angle brackets is
    // visible text, so it was escaped and not taken as an element.
    EXPECT_THAT(browser.Run(u"return page.innerText('body')"_s).toString().toStdString(),
                AllOf(HasSubstr("Ofertă: uși și ferestre"), HasSubstr("3.001,50 lei"), HasSubstr("<script>"),
                      HasSubstr("Pagina 2")));
    // The middle of the title is measured from the left edge of its page, so it does not matter
    // where the browser puts the page. The title is 718 wide and begins at the margin, so its
    // middle lies 359 further on.
    const QJsonValue middle = browser.Run(uR"(const page1 = await page.locator('.page').first().boundingBox();
        const title = await page.getByText('uși și').boundingBox(); return title.x + title.width / 2 - page1.x)"_s);
    EXPECT_NEAR(middle.toDouble(), Margin + 359, 1.5);
}

TEST_F(ReportExport, PrintsChosenPagesAndCopies) {
    QPrinter printer(QPrinter::HighResolution);
    // Given an output file, the printer writes a PDF, which can be read back without a device.
    printer.setOutputFileName(Folder.filePath(u"printed.pdf"_s));
    QString events;
    Report.OnPrintReport = [&] { events += u'<'; };
    Report.OnAfterPrintReport = [&] { events += u'>'; };
    // An open range goes to the last page, here just page 2. Its text holds the number of the
    // copy, so the two copies can be told apart.
    Report.PrintOptions.PageNumbers = u"2-"_s;
    Report.PrintOptions.Copies = 2;
    ASSERT_TRUE(Report.Print(printer));
    EXPECT_EQ(events, u"<>"_s);
    EXPECT_EQ(QString::fromStdString(Output(u"pdftotext"_s, {printer.outputFileName(), u"-"_s})).simplified(),
              u"Pagina 2, copia 1 Pagina 2, copia 2"_s);
    // The text counts pages from 1 and the result from 0. Page 9 is beyond the 7 there are and is
    // dropped without an error.
    EXPECT_EQ(frxChosenPages(u"1, 3,5-6,9"_s, 7), QList({0, 2, 4, 5}));
}

TEST_F(ReportExport, FailuresLeaveNoFile) {
    TfrxPDFExport pdf;
    TfrxEMFExportKS emf;
    // The folder does not exist, so the files cannot be opened. The PDF filter answers with false
    // and an error in the list, the EMF filter with an exception.
    pdf.FileName = emf.FileName = Folder.filePath(u"missing/a.pdf"_s);
    EXPECT_FALSE(Report.Export(pdf));
    EXPECT_THAT(Report.Errors().value(0).toStdString(), HasSubstr("Cannot write file"));
    EXPECT_THROW(Report.Export(emf), Exception);

    pdf.FileName = Folder.filePath(u"a.pdf"_s);
    // Outside the silent mode a failure of the same PDF filter is thrown to the caller.
    Report.EngineOptions.SilentMode = false;
    // A bar code without a valid type is put on the second page, so the export fails after the
    // first page has been drawn. The empty folder below shows that the part already written is
    // removed.
    Report.PreviewPages().Page(1).Add(frxFindClass(u"TfrxBarCodeView")->Make()).SetAttribute(u"BarType", u"bcNone"_s);
    Report.PreviewPages().Page(1).Objects().back()->Width = Report.PreviewPages().Page(1).Objects().back()->Height = 9;
    EXPECT_THROW(Report.Export(pdf), Exception); // while the second page is drawn
    EXPECT_TRUE(QDir(Folder.path()).isEmpty());
}

TEST_F(ReportExport, PictureFilesAreNamedCroppedAndCut) {
    // Bands 1000 high take a page each. Colours have red in the lowest byte, so 255 is a red memo
    // and 65535 a yellow page. The second memo is not printable and must not widen the cropped
    // picture.
    const auto pages = [](int count) {
        return Page(Band(u"MasterData"_s, 0, 1000, uR"( RowCount="%1")"_s.arg(count),
                         Memo({}, {}, uR"( Left="10" Top="20" Color="255")"_s) +
                             Memo({}, {}, uR"( Left="500" Printable="False")"_s)),
                    uR"( Color="65535" PaperWidth="100")"_s);
    };
    ASSERT_TRUE(Report.Run(pages(3)));
    TfrxPNGExportKS png;
    png.CropImages = true;
    png.DefaultPath = Folder.path();
    // Only the last extension is replaced, and the page number goes before the new one, so the dot
    // inside the name survives.
    png.FileName = u"a.b.img"_s;
    ASSERT_TRUE(Report.Export(png));
    EXPECT_EQ(QDir(Folder.path()).entryList(QDir::Files).join(u' '), u"a.b.1.png a.b.2.png a.b.3.png"_s);
    const QImage cropped(Folder.filePath(u"a.b.3.png"_s));
    ASSERT_EQ(cropped.size(), QSize(201, 19));
    // The red memo begins in the very first pixel, as the empty space to its left and above is
    // cropped. The last column and row already show the yellow page.
    EXPECT_EQ(cropped.pixelColor(0, 0), QColor(Qt::red));
    EXPECT_EQ(cropped.pixelColor(200, 18), QColor(Qt::yellow));

    Report.FileName = u"Rapoarte\\Oferta.fr3"_s;
    Report.EngineOptions.TempDir = Folder.path();
    // The file now takes its name from the report, without the folder before the backslash, and
    // goes to the report's temporary folder. The name set in the filter is not used.
    png.SlaveExport = true;
    ASSERT_TRUE(Report.Export(png));
    // The three pages are now in one picture: two at the full 1123 pixels, that is 297 mm at 96
    // dpi, and only the last one cropped to 19.
    EXPECT_EQ(QImage(Folder.filePath(u"Oferta.png"_s)).size(), QSize(201, 2 * 1123 + 19));

    ASSERT_TRUE(Report.Run(pages(40)));
    png.CropImages = png.SlaveExport = false;
    png.SeparateFiles = false;
    png.FileName = Folder.filePath(u"mare.png"_s);
    // 40 * 297 / 25.4 * 96 is about 44901 pixels in height. The export is refused with the numbers
    // in its message, and no file may remain from it.
    EXPECT_FALSE(Report.Export(png)); // 40 pages of 297 mm
    EXPECT_THAT(Report.Errors().value(0).toStdString(), HasSubstr("40 pages at 96 dpi make a picture of 378 x 44901"));
    TfrxEMFExportKS emf;
    emf.SeparateFiles = false;
    emf.FileName = Folder.filePath(u"mare.emf"_s);
    EXPECT_THROW(Report.Export(emf), Exception);
    EXPECT_FALSE(QFile::exists(png.FileName) || QFile::exists(emf.FileName));
}

TEST(ReportOwnObjects, DrawFromSavedPagesWithoutTables) {
    frxRegister(TOwnView::StaticClass());
    // The name of the object and the engine set below contain a quote, an angle bracket and an
    // ampersand, so they survive only if saving escapes them and loading undoes it.
    const QString page = Page(
        Band(u"MasterData"_s, 0, 10, uR"( DataSetName="T" Stretched="True")"_s,
             uR"(<TfrxOwn Name="`‹&amp;" Width="30" DataSetName="T" DataField="N" StretchMode="smActualHeight"/>)"_s +
                 Memo({}, u"[T.`L`]"_s, uR"( Left="99")"_s)));
    TOwnView::LiveEngine = u"\"<&7"_s;
    TTestReport loaded;
    QImage drawn;
    {
        // The report and its table end with this block. What is drawn from the copied pages
        // afterwards cannot take anything from them.
        TTestReport report;
        report.Letters(u"a"_s);
        report.OnGetValue = [](const QString&, QVariant& value) { value = TOwnView::LiveEngine; };
        ASSERT_TRUE(report.Run(page));
        drawn = AsPng(report);
        CopyPages(report, loaded);
    }
    // N is 1, so the box is 50 high: it covers the pixel rows 38 to 87, and row 88 is white again.
    EXPECT_EQ(drawn.pixelColor(40, 87), QColor(Qt::black));
    EXPECT_EQ(drawn.pixelColor(40, 88), QColor(Qt::white));
    EXPECT_EQ(loaded.Views<TOwnView>(u"\"<&"_s).at(0)->Height, 50);
    EXPECT_EQ(AsPng(loaded), drawn);
    // The page still holds the old engine, so the box is gone though nothing in the page has
    // changed.
    TOwnView::LiveEngine = u"8"_s;
    EXPECT_EQ(AsPng(loaded).pixelColor(40, 87), QColor(Qt::white));

    // Run by two threads at once, each round with its own report and its own letters. A letter of
    // the other thread in the texts would mean that the reports share state. LiveEngine is not
    // changed during this time.
    const auto work = [&](const QString& letters) {
        for (int i = 0; i < 3; ++i) {
            TTestReport report;
            TfrxPDFExport pdf;
            report.Letters(letters);
            EXPECT_TRUE(report.Run(page));
            EXPECT_EQ(report.Texts().remove(u'|'), letters);
            EXPECT_TRUE(Exported(report, pdf).startsWith("%PDF"));
        }
    };
    { const std::jthread one(work, u"abcdef"_s), other(work, u"uvwxyz"_s); }
    // The threads were joined at the end of their block, so no report uses the class any more when
    // it is taken out.
    frxUnregister(TOwnView::StaticClass());
}
