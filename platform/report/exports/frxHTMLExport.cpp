// HTML in which every line of text stands where the layout put it.
#include "platform/report/exports/frxHTMLExport.h"

#include "platform/base/Formate.h"
#include "platform/graphics/ColorQt.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxLineView.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxRichView.h"
#include "platform/report/objects/frxShapeView.h"
#include "platform/report/text/frxTextLayout.h"

#include <QImage>
#include <QPainter>
#include <QRegularExpression>

namespace {
// Builds one HTML page in FBody, from Start through the pages and their views, until Finish puts
// Head before it and writes it. Each view becomes absolutely placed elements: a frame box, text
// lines at the positions of the layout, or an inline PNG for what CSS boxes cannot show. Elements
// follow one another in the order of the ExportObject calls, so later views cover earlier ones.
constexpr QStringView Head = uR"(<!DOCTYPE html>
<html><head><meta charset="utf-8"><title>%1</title><style>
body{margin:0}
.page{position:relative;overflow:hidden;margin:0 auto;background:#fff;break-after:page;print-color-adjust:exact}
.page:last-child{break-after:auto}
.page div,.page img{position:absolute;box-sizing:border-box}
.line{white-space:pre;font-size:0;line-height:normal;font-kerning:none;font-variant-ligatures:none;text-rendering:geometricPrecision}
@page{margin:0}
</style></head><body>
)";

QString Number(double value) { return FormatFloat(u"0.###"_s, value); }
QString Css(TColor color) { return color == clNone ? u"transparent"_s : QColorDinTColor(color).name(); }

QString Place(const QRectF& box) {
    return u"left:%1px;top:%2px;width:%3px;height:%4px;"_s.arg(Number(box.x()), Number(box.y()), Number(box.width()),
                                                               Number(box.height()));
}

// A line may run left or up with a negative size, which CSS does not accept: Left 100 with Width
// -40 becomes 60 to 100.
QRectF BoxOf(const TfrxView& view) { return QRectF(view.Left, view.Top, view.Width, view.Height).normalized(); }

// The lines lie on the edges, half inside, so that neighbours share them.
QString FrameHtml(const TfrxView& view, TSet<TfrxFrameType> sides) {
    // Both lists are indexed by enum values, sides here and line styles below, so their order must
    // match the enums.
    static const QStringList names = u"left right top bottom"_s.split(u' ');
    static const QStringList styles = u"solid dashed dotted dashed dashed double"_s.split(u' ');
    QString css;
    double half[4] = {};
    for (TfrxFrameType side : {ftLeft, ftRight, ftTop, ftBottom}) {
        if (!sides.Contains(side)) continue;
        const TfrxFrameLine line = view.Frame.Line(side);
        // A CSS double border needs room for two lines and the gap, hence three times the width;
        // thinner lines are raised to one pixel.
        const double width = std::max(1.0, line.Width) * (line.Style == fsDouble ? 3 : 1);
        half[side] = width / 2;
        css += u"border-%1:%2px %3 %4;"_s.arg(names[side], Number(width), styles.value(line.Style), Css(line.Color));
    }
    if (view.HasBackground()) css += u"background:%1;"_s.arg(Css(view.Color));
    const double shadow = view.Frame.DropShadow ? view.Frame.ShadowWidth : 0;
    if (shadow > 0) css += u"box-shadow:%1px %1px %2;"_s.arg(Number(shadow), Css(view.Frame.ShadowColor));
    // Without border, background or shadow there is nothing to see, so no element is written.
    if (css.isEmpty()) return {};
    // Head sets border-box, so the size includes the borders. A view 100 wide with 1 pixel lines
    // left and right gets 101, starting half a pixel further left; a shadow of 4 takes that down
    // to 97, so that it falls inside the view.
    const QRectF box =
        BoxOf(view).adjusted(-half[ftLeft], -half[ftTop], half[ftRight] - shadow, half[ftBottom] - shadow);
    return u"<div style=\"%1%2\"></div>\n"_s.arg(Place(box), css);
}

QString RunHtml(const TfrxRun& run) {
    // The font name stands in single quotes inside a double-quoted attribute, so quotes,
    // semicolons and the like are dropped from it.
    static const QRegularExpression foreign(uR"([^\w \-])"_s);
    const TfrxRunFont& font = run.Font;
    const bool small = run.Level != TfrxTextLevel::Normal;
    QString css = u"font:%1%2%3px '%4',sans-serif;color:%5;"_s.arg(
        font.Style.Contains(fsItalic) ? u"italic "_s : QString(), font.Style.Contains(fsBold) ? u"bold "_s : QString(),
        Number(font.Pixels * (small ? 2.0 / 3 : 1)), QString(font.Name).remove(foreign), Css(font.Color));
    if (font.Style.Contains(fsUnderline) || font.Style.Contains(fsStrikeOut))
        css += u"text-decoration:%1 %2;"_s.arg(font.Style.Contains(fsUnderline) ? u"underline"_s : QString(),
                                               font.Style.Contains(fsStrikeOut) ? u"line-through"_s : QString());
    // The em is that of the reduced font: 12 pixels become 8, raised by 4 or lowered by 1.6.
    if (small) css += u"position:relative;top:%1em;"_s.arg(run.Level == TfrxTextLevel::Raised ? -0.5 : 0.2);
    // Both values go into one arg call, so a "%1" in the report's text is not taken for a place to
    // fill.
    return u"<span style=\"%1\">%2</span>"_s.arg(css, run.Text.toHtmlEscaped());
}

QString TextHtml(const TfrxView& view, const TfrxTextLayout& layout, const QTransform& place, bool clipped,
                 double charSpacing) {
    QString lines;
    for (const TfrxTextLayout::TPiece& piece : layout.Pieces()) {
        // For a justified piece nowrap replaces the pre of the class, and text-align-last is
        // needed because its only line is also its last, which plain justifying leaves alone.
        lines += u"<div class=\"line\" style=\"%1%2\">"_s.arg(
            Place(piece.Box), piece.Justified ? u"white-space:nowrap;text-align-last:justify"_s : QString());
        for (const TfrxRun& run : piece.Runs) lines += RunHtml(run);
        lines += u"</div>"_s;
    }
    if (lines.isEmpty()) return {};
    QStringList matrix;
    // Qt's order of these six values is also that of CSS matrix.
    for (double m : {place.m11(), place.m12(), place.m21(), place.m22(), place.dx(), place.dy()}) matrix << Number(m);
    // The outer element clips, the inner one turns the text. The lines are absolutely placed, so
    // the inner one has no size and its transform works from its top left corner.
    return u"<div style=\"%1%2\"><div style=\"transform:matrix(%3);letter-spacing:%4px\">%5</div></div>\n"_s.arg(
        Place(BoxOf(view)), clipped ? u"overflow:hidden"_s : QString(), matrix.join(u','), Number(charSpacing), lines);
}

QString PictureHtml(TfrxView& view) {
    constexpr double Scale = 2, Rim = 4; // sharp on fine screens; room for lines on the edge
    const QRectF box = BoxOf(view).adjusted(-Rim, -Rim, Rim, Rim);
    // Written as a negation so that a size that is not a number is refused too. Such a view is
    // left out of the page.
    if (!(box.width() < 5000 && box.height() < 5000)) return {};
    QImage image((box.size() * Scale).toSize(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter canvas(&image);
    // Moves the enlarged box to the image's corner: a view at 100 has its box at 96, so it is
    // drawn at (100 - 96) * 2 = 8.
    frxDraw(view, canvas, Scale, Scale, -box.left() * Scale, -box.top() * Scale);
    // Painting has to end before the image is encoded.
    canvas.end();
    return u"<img alt=\"\" style=\"%1\" src=\"data:image/png;base64,%2\">\n"_s.arg(
        Place(box), QString::fromLatin1(TfrxPicture(image).Bytes().toBase64()));
}
} // namespace

TfrxHTMLExport::TfrxHTMLExport() {
    DefaultExt = u"html"_s;
    FilterDesc = u"HTML file"_s;
}

bool TfrxHTMLExport::Start() {
    // Drops what an export that never reached Finish may have left.
    FBody.clear();
    return TfrxCustomExportFilter::Start();
}

void TfrxHTMLExport::StartPage(const TfrxReportPage& page, int) {
    // Fractions are cut off, not rounded: 793.7 gives 793.
    FBody += u"<div class=\"page\" style=\"width:%1px;height:%2px\">\n"_s.arg(int(page.PixelWidth()))
                 .arg(int(page.PixelHeight()));
}

void TfrxHTMLExport::ExportObject(TfrxView& view) {
    if (!Wanted(view)) return;
    const auto* shape = dynamic_cast<const TfrxShapeView*>(&view);
    const auto* line = dynamic_cast<const TfrxLineView*>(&view);
    if (const auto* memo = dynamic_cast<const TfrxMemoView*>(&view)) {
        // One layout serves both the lines and their placing, so the two agree.
        const TfrxTextLayout layout = memo->Layout();
        FBody += FrameHtml(view, view.Frame.Typ) +
                 TextHtml(view, layout, memo->TextPlace(layout), memo->Clipped, memo->CharSpacing);
    } else if (const auto* rich = dynamic_cast<const TfrxRichView*>(&view)) {
        // Rich text is always clipped and has no extra letter spacing; its gaps are applied as a
        // shift.
        FBody += FrameHtml(view, view.Frame.Typ) +
                 TextHtml(view, rich->Layout(), QTransform::fromTranslate(rich->GapX, rich->GapY), true, 0);
    } else if (line && (view.Width == 0 || view.Height == 0)) {
        // A level or upright line is one border of a box without height or width. Slanted lines go
        // on to the picture branch.
        FBody += FrameHtml(view, {view.Height == 0 ? ftTop : ftLeft});
    } else if (shape && shape->Shape == skRectangle) {
        // A rectangle gets all four sides, whatever its Frame.Typ says.
        FBody += FrameHtml(view, {ftLeft, ftRight, ftTop, ftBottom});
    } else if (ExportPictures && &view.Class() != &TfrxView::StaticClass()) {
        // A plain TfrxView is kept out by the class test and gets only its frame below.
        FBody += PictureHtml(view);
    } else if (!line && !shape) {
        // Reached without pictures too. Slanted lines and other shapes are skipped, since a box
        // would show them wrongly.
        FBody += FrameHtml(view, view.Frame.Typ);
    }
}

void TfrxHTMLExport::FinishPage(const TfrxReportPage&, int) { FBody += u"</div>\n"_s; }

void TfrxHTMLExport::Finish() {
    // The body is joined on after arg has filled in the title, so percent signs in it stay as they
    // are. The exchange also empties FBody for the next export.
    const QString page =
        Head.arg(Report->ReportOptions.Name.toHtmlEscaped()) + std::exchange(FBody, {}) + u"</body></html>\n"_s;
    // UTF-8 has to match the charset named in Head.
    Write(page.toUtf8(), FileName);
}
