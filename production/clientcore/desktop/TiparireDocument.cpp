// A document covers the whole sheet, also the part that the printer leaves white; date and time stand where the post's
// settings put them, counted from the corner of what it can print.
#include "production/clientcore/desktop/TiparireDocument.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/graphics/Imagini.h"

#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>

namespace {

// Prints one stored picture over whole sheets and writes the current date and time over it. The
// overload that takes a printer name only finds the printer and hands over to the one that takes a
// QPrinter. There the picture is loaded and the texts are collected first, then the sheet is
// measured and NumarPagini decides whether the picture is split into strips. Each page draws the
// entire picture, shifted up by one more sheet height, so the sheet itself cuts out the strip, and
// every page gets the same texts.
constexpr int FontImplicit = 12;

// One page for each strip, as long as a strip is no taller than the sheet and no mere line.
int NumarPagini(QSize imagine, int bucati, QSize pagina) {
    if (bucati < 2 || imagine.isEmpty() || pagina.isEmpty()) return 1;
    // Compares the proportions of a strip with those of the sheet. A picture of 1000 x 1400 in 2
    // pieces has strips of 0.7; on a sheet of 2000 x 2800, which is 1.4, the ratio is 0.5 and two
    // pages result. At 1000 x 5000 the strip is 2.5, the ratio about 1.79, and the whole picture
    // goes on one page.
    const double raport =
        (double(imagine.height()) / bucati / imagine.width()) / (double(pagina.height()) / pagina.width());
    return raport >= 0.1 && raport <= 1 ? bucati : 1;
}

struct TTextSuprapus {
    QString Text;
    QPoint Loc;
    int Font;
};

std::vector<TTextSuprapus> TexteSuprapuse(TClientDataSet* cds, int indexDoc) {
    std::vector<TTextSuprapus> texte;
    if (!cds || !cds->Active()) return texte;
    // A row still being edited is stored first, so that the copy below reads it too.
    if (cds->State() != dsBrowse) cds->Post();
    TKSClientDataSet randuri;
    randuri.CloneCursor(*cds, true);
    // NrDoc counts from 1 while indexDoc counts from 0.
    randuri.SetFilter(u"NrDoc=%1"_s.arg(indexDoc + 1));
    randuri.SetFiltered(true);
    const TFormatSettings& f = FormatSettings();
    const QString formatOra = QString(f.LongTimeFormat).remove(u":ss"_s);
    // Taken once, so that all texts of a document show the same moment.
    const TDateTime acum = TDateTime::Now();
    for (; !randuri.Eof(); randuri.Next()) {
        const QString variabila = randuri.FieldByName(u"Variabila"_s).AsString();
        const TField& x = randuri.FieldByName(u"X"_s);
        const bool data = !variabila.compare(u"date"_s, Qt::CaseInsensitive);
        const bool ora = !variabila.compare(u"time"_s, Qt::CaseInsensitive);
        if (x.IsNull() || (!data && !ora)) continue;
        const int font = randuri.FieldByName(u"FontSize"_s).AsInteger();
        texte.push_back({FormatDateTime(data ? f.ShortDateFormat : formatOra, acum),
                         {x.AsInteger(), randuri.FieldByName(u"Y"_s).AsInteger()},
                         font < 1 ? FontImplicit : font});
    }
    return texte;
}

} // namespace

void TiparesteImagineDocument(const TDocumentDeTiparit& doc, const QString& imprimanta) {
    const QPrinterInfo ceruta = imprimanta.isEmpty() ? QPrinterInfo() : QPrinterInfo::printerInfo(imprimanta);
    const QPrinterInfo info = ceruta.isNull() ? QPrinterInfo::defaultPrinter() : ceruta;
    if (info.isNull()) throw Exception(u"Nu există nicio imprimantă."_s);
    QPrinter printer(info, QPrinter::HighResolution);
    TiparesteImagineDocument(doc, printer);
}

void TiparesteImagineDocument(const TDocumentDeTiparit& doc, QPrinter& imprimanta) {
    const auto imagine = TImagineDocument::Load(doc.Imagine.readAll());
    if (!imagine) return;
    const std::vector<TTextSuprapus> texte = TexteSuprapuse(doc.cdsTexteSup, doc.IndexDoc);

    // Puts the painter's origin at the corner of the sheet instead of the printable area, which
    // the page rectangle and the offset colt below rely on.
    imprimanta.setFullPage(true);
    QPageLayout hartie = imprimanta.pageLayout();
    hartie.setUnits(QPageLayout::Point);
    const double pixeliPePunct = imprimanta.resolution() / 72.0;
    const QSize pagina = hartie.fullRectPixels(imprimanta.resolution()).size();
    // The margins are in points and become device pixels: at 600 dpi a margin of 18 points is 150
    // pixels. The positions in Loc are added as they are, in device pixels.
    const QPointF colt(hartie.minimumMargins().left() * pixeliPePunct, hartie.minimumMargins().top() * pixeliPePunct);
    const int pagini = NumarPagini(imagine->Size(), doc.NrPagini, pagina);

    const auto nuRaspunde = [&] {
        return Exception(TraduceTextGeneral(u"Imprimanta nu răspunde: %1"_s).arg(imprimanta.printerName()));
    };
    QPainter painter;
    if (!painter.begin(&imprimanta)) throw nuRaspunde();
    for (int k = 0; k < pagini; ++k) {
        if (k > 0 && !imprimanta.newPage()) throw nuRaspunde();
        // On the second of two pages of 7000 pixels the rectangle starts at -7000 and is 14000
        // high, so its lower half falls on the sheet.
        imagine->Draw(painter,
                      QRectF(0, -double(k) * pagina.height(), pagina.width(), double(pagini) * pagina.height()));
        for (const TTextSuprapus& t : texte) {
            painter.setFont(QFont(u"Arial"_s, t.Font));
            // The rectangle of one pixel only marks the upper left corner of the text, which
            // TextDontClip lets run past it. Drawing at a point would place the baseline there
            // instead.
            painter.drawText(QRectF(colt + t.Loc, QSizeF(1, 1)), Qt::TextDontClip | Qt::TextSingleLine, t.Text);
        }
    }
    if (!painter.end()) throw nuRaspunde();
}
