// Pages on devices that have paper.
#include "platform/report/exports/frxPaper.h"

#include "platform/base/Exception.h"
#include "platform/report/objects/frxReportPage.h"

#include <QPagedPaintDevice>
#include <QPainter>

// Sets the paper before the page begins, then begins the painter or, if it is active, a new page.
// Qt wants the size upright and the turn apart, so a landscape page of 297 x 210 is passed as 210
// x 297 with Landscape.
void frxBeginPaper(QPagedPaintDevice& device, QPainter& canvas, const TfrxReportPage& page) {
    const QSizeF paper(page.PaperWidth, page.PaperHeight);
    const bool turned = page.Orientation == poLandscape;
    device.setPageLayout(QPageLayout(QPageSize(turned ? paper.transposed() : paper, QPageSize::Millimeter),
                                     turned ? QPageLayout::Landscape : QPageLayout::Portrait, {}));
    if (!(canvas.isActive() ? device.newPage() : canvas.begin(&device))) throw Exception(u"Cannot begin a page"_s);
    canvas.setRenderHint(QPainter::LosslessImageRendering); // else line drawings become JPEG
}
