// Pages as pictures: their size, their place in a picture of the whole document, cropping, and the files' names.
#include "platform/report/exports/frxCustomImageExportKS.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/report/exports/frxIMGExportDialogKS.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxView.h"

#include <QApplication>
#include <QDir>
#include <QImage>
#include <QPainter>
#include <QUuid>

namespace {
// Collects the views of a picture while pages go by and paints them only when its final size is
// known. With SeparateFiles each FinishPage writes a picture; otherwise the first StartPage sizes
// one for the whole document, FYOffset moves down page by page, and Finish writes it. FViews holds
// plain pointers, so the views must live until FinishImage. A derived filter's Encode turns the
// result into bytes, through Paint or Bitmap.
constexpr int CanvasResolution = 96;
constexpr double InchesPerMetre = 1000 / 25.4;

void SetResolution(QImage& image, int dotsPerInch) {
    // Qt keeps the resolution in dots per metre: 300 dpi becomes 300 * 39.37 = 11811.
    image.setDotsPerMeterX(frxRound(dotsPerInch * InchesPerMetre));
    image.setDotsPerMeterY(frxRound(dotsPerInch * InchesPerMetre));
}
} // namespace

int TfrxCustomImageExportKS::ShowModal() {
    if (!qobject_cast<QApplication*>(QCoreApplication::instance())) return frxResultOk;
    TfrxIMGExportDialogKS form(*this);
    if (form.exec() != QDialog::Accepted) return frxResultCancel;
    form.Apply();
    // A slave export is not asked for a file, because Start makes up its name.
    return SlaveExport || form.ChooseFile() ? frxResultOk : frxResultCancel;
}

bool TfrxCustomImageExportKS::Start() {
    if (SlaveExport) {
        const QString& folder = Report->EngineOptions.TempDir;
        const QString name = Report->FileName.isEmpty() ? QUuid::createUuid().toString(QUuid::Id128)
                                                        : NumeFisierFaraExtensie(Report->FileName);
        FileName = QDir(folder.isEmpty() ? QDir::tempPath() : CalePeDisc(folder)).filePath(name + u'.' + DefaultExt);
        // The slave export's name stands for one file, so all pages go into one picture.
        SeparateFiles = false;
    }
    if (Resolution < 1) throw Exception(u"Invalid resolution: %1"_s.arg(Resolution));
    CurPage = false;
    FCurrentPage = FYOffset = 0;
    // At 300 dpi this is 300 / 96 = 3.125 pixels for each report pixel.
    FDiv = double(Resolution) / CanvasResolution;
    FViews.clear();
    FObjectsBox = {};
    return TfrxCustomExportFilter::Start();
}

void TfrxCustomImageExportKS::StartPage(const TfrxReportPage& page, int) {
    // Counts exported pages, not their place in the report: if pages 3 and 7 are chosen, their
    // files get the numbers 1 and 2.
    ++FCurrentPage;
    if (SeparateFiles)
        FPicture = QRect(0, 0, frxRound(page.PixelWidth() * FDiv), frxRound(page.PixelHeight() * FDiv));
    else if (FCurrentPage == 1)
        SizeWholeDocument();
}

void TfrxCustomImageExportKS::SizeWholeDocument() {
    double width = 0, height = 0;
    const TfrxPreparedPages& pages = Report->PreviewPages();
    for (int i = 0; i < pages.Count(); ++i) {
        width = std::max(width, pages.Page(i).PixelWidth());
        height += pages.Page(i).PixelHeight();
    }
    FPicture = QRect(0, 0, frxRound(width * FDiv), frxRound(height * FDiv));
    // With the default limit of 30000, pages 1000 high at 300 dpi take 3125 each: nine make 28125
    // and pass, ten make 31250 and are refused.
    const QSize most = SizeLimit();
    if (FPicture.width() > most.width() || FPicture.height() > most.height())
        throw Exception(u"%1 pages at %2 dpi make a picture of %3 x %4 pixels, too large for one file: lower the "
                        "resolution or save as PDF"_s.arg(pages.Count())
                            .arg(Resolution)
                            .arg(FPicture.width())
                            .arg(FPicture.height()));
}

void TfrxCustomImageExportKS::ExportObject(TfrxView& view) {
    if (!Wanted(view)) return;
    FViews.push_back({&view, FYOffset});
    // The background is drawn but stays out of the box; otherwise it would widen what cropping
    // keeps.
    if (view.Name == u"_pagebackground") return;
    const auto pixel = [this](double x, double y) { return QPoint(frxRound(x * FDiv), frxRound(y * FDiv) + FYOffset); };
    // The second corner is the box's last pixel.
    FObjectsBox |=
        QRect(pixel(view.AbsLeft(), view.AbsTop()), pixel(view.AbsLeft() + view.Width, view.AbsTop() + view.Height));
}

void TfrxCustomImageExportKS::FinishPage(const TfrxReportPage& page, int) {
    if (SeparateFiles)
        FinishImage();
    else
        FYOffset = frxRound(double(FYOffset) + frxRound(page.PixelHeight() * FDiv));
}

void TfrxCustomImageExportKS::Finish() {
    if (!SeparateFiles) FinishImage();
}

void TfrxCustomImageExportKS::FinishImage() {
    // Intersecting keeps objects that stick out from enlarging the picture. Without objects the
    // result is empty and no file is written.
    if (CropImages) FPicture &= FObjectsBox;
    if (!FPicture.isEmpty()) WriteImage();
    // The next page's picture must not inherit these views or their box.
    FViews.clear();
    FObjectsBox = {};
}

// A name that has the filter's extension keeps it as it is written: "Oferta(1).PNG" is the file that the caller expects.
void TfrxCustomImageExportKS::WriteImage() {
    const QString extension = u'.' + DefaultExt;
    const QString name = ExtrageNumeFisier(FileName);
    const QString stem = FileName.chopped(name.size()) + NumeFisierFaraExtensie(name);
    // For "Oferta.png" the second page goes to "Oferta.2.png".
    if (SeparateFiles) return Write(Encode(), stem + u'.' + QString::number(FCurrentPage) + extension);
    Write(Encode(), FileName.endsWith(extension, Qt::CaseInsensitive) ? FileName : stem + extension);
}

void TfrxCustomImageExportKS::Paint(QPainter& canvas) const {
    // Shifts the kept part to the picture's corner: when cropping starts at y 120, a page at
    // offset 1000 is drawn from 880.
    for (const TPlaced& placed : FViews)
        frxDraw(*placed.View, canvas, FDiv, FDiv, -FPicture.left(), placed.YOffset - FPicture.top());
}

QImage TfrxCustomImageExportKS::Bitmap() const {
    constexpr qint64 MostPixels = 500'000'000; // two gigabytes
    // Multiplied in 64 bits. A picture of 30000 x 30000 has 900 million pixels, so it passes the
    // default size limit but not this one; a failed allocation ends in the same error.
    QImage image = qint64(FPicture.width()) * FPicture.height() <= MostPixels
                       ? QImage(FPicture.size(), QImage::Format_RGB32)
                       : QImage();
    if (image.isNull())
        throw Exception(u"No memory for a picture of %1 x %2 pixels"_s.arg(FPicture.width()).arg(FPicture.height()));
    image.fill(Qt::white);
    // Font sizes in points follow the image's resolution. FDiv already enlarges the drawing, so
    // the final resolution set here would enlarge text twice.
    SetResolution(image, CanvasResolution);
    {
        // The painter must be gone before the image is converted below.
        QPainter canvas(&image);
        Paint(canvas);
    }
    if (Monochrome) image.convertTo(QImage::Format_Mono, Qt::ThresholdDither);
    // Now the real resolution, so that the file tells the right printed size.
    SetResolution(image, Resolution);
    return image;
}
