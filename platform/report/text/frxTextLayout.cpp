// Breaking paragraphs into lines, and drawing these.
#include "platform/report/text/frxTextLayout.h"

#include "platform/graphics/ColorQt.h"

#include <QPainter>

namespace {
constexpr double Fine = 10;       // units of measuring for a report pixel
constexpr double Widest = 100000; // pixels; Qt's fixed-point numbers end not far beyond
constexpr double DefaultTab = 48; // half an inch

// Pixels to measuring units, held within what Qt can represent; a value that is not a number
// becomes 0.
double ToFine(double pixels) { return std::isnan(pixels) ? 0 : Fine * std::clamp(pixels, -Widest, Widest); }

// The size is a whole number of pixels for Qt, so measuring at ten times the size keeps tenths:
// 13.3 pixels become 133. Hinting is off because it would fit the glyphs to a pixel grid and upset
// widths that are scaled down later.
QFont FineFont(const TfrxRunFont& font, double charSpacing) {
    QFont fine(font.Name);
    fine.setPixelSize(std::clamp(frxRound(font.Pixels * Fine), 1, 10000));
    fine.setHintingPreference(QFont::PreferNoHinting);
    fine.setStyleStrategy(QFont::StyleStrategy(QFont::NoSubpixelAntialias | QFont::PreferNoShaping)); // no ligatures
    fine.setKerning(false);
    fine.setBold(font.Style.Contains(fsBold));
    fine.setItalic(font.Style.Contains(fsItalic));
    fine.setUnderline(font.Style.Contains(fsUnderline));
    fine.setStrikeOut(font.Style.Contains(fsStrikeOut));
    if (charSpacing != 0)
        fine.setLetterSpacing(QFont::AbsoluteSpacing, std::clamp(ToFine(charSpacing), -1000.0, 1000.0));
    return fine;
}

// Such a paragraph needs no format ranges: the layout's font and the pen set in Draw are enough.
bool IsPlain(const TfrxParagraph& paragraph) {
    return paragraph.Runs.empty() || (paragraph.Runs.size() == 1 && paragraph.Runs[0].Level == TfrxTextLevel::Normal);
}

const TfrxRunFont& FirstFont(const TfrxParagraph& paragraph) {
    return paragraph.Runs.empty() ? paragraph.Font : paragraph.Runs[0].Font;
}

// The ranges lie end to end and count characters as Text() does, so runs and ranges must keep the
// same order.
QList<QTextLayout::FormatRange> FormatsOf(const TfrxParagraph& paragraph, double charSpacing) {
    QList<QTextLayout::FormatRange> formats;
    int start = 0;
    for (const TfrxRun& run : paragraph.Runs) {
        QTextCharFormat format;
        format.setFont(FineFont(run.Font, charSpacing));
        format.setForeground(QColorDinTColor(run.Font.Color));
        if (run.Level == TfrxTextLevel::Raised) format.setVerticalAlignment(QTextCharFormat::AlignSuperScript);
        if (run.Level == TfrxTextLevel::Lowered) format.setVerticalAlignment(QTextCharFormat::AlignSubScript);
        formats.append({start, int(run.Text.size()), format});
        start += int(run.Text.size());
    }
    return formats;
}

QTextOption OptionOf(const TfrxParagraph& paragraph, bool wrap) {
    // Only justified text is aligned by Qt, and only if it wraps. Right and centred lines are
    // shifted in AddLines.
    QTextOption option(paragraph.Align == haBlock && wrap ? Qt::AlignJustify : Qt::AlignLeft);
    option.setTextDirection(Qt::LeftToRight);
    option.setUseDesignMetrics(true);
    option.setWrapMode(wrap ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
    option.setTabStopDistance(ToFine(DefaultTab));
    QList<QTextOption::Tab> tabs;
    // A hanging indent is a tab stop too. Tabs count from the start of the first line.
    const double start = paragraph.LeftIndent + paragraph.FirstIndent;
    // With a left indent of 30 and a first indent of -20, the first line starts at 10, and a stop
    // 20 further on lies at 30, where the other lines begin.
    if (paragraph.FirstIndent < 0) tabs.append({ToFine(-paragraph.FirstIndent), QTextOption::LeftTab});
    for (const TfrxParagraph::TTab& tab : paragraph.Tabs) {
        tabs.append({ToFine(tab.Position - start), tab.Align == haRight    ? QTextOption::RightTab
                                                   : tab.Align == haCenter ? QTextOption::CenterTab
                                                                           : QTextOption::LeftTab});
    }
    // The hanging indent was added first but may lie behind other stops, and Qt looks for the next
    // stop in order.
    std::ranges::sort(tabs, {}, &QTextOption::Tab::position);
    if (!tabs.isEmpty()) option.setTabs(tabs);
    return option;
}
} // namespace

TfrxTextLayout::TfrxTextLayout(std::vector<TfrxParagraph> paragraphs, const TOptions& options)
    : FParagraphs(std::move(paragraphs)), FOptions(options) {
    // Stops as soon as the height exceeds the maximum, so the lines may cover only part of the
    // text. Paragraphs are taken in order, which gives each layout the index of its paragraph.
    for (int i = 0; i < int(FParagraphs.size()) && Height() <= FOptions.MaxHeight; ++i) AddLines(i);
}

void TfrxTextLayout::AddLines(int index) {
    const TfrxParagraph& paragraph = FParagraphs[std::size_t(index)];
    // A QTextLine refers to its layout, so the layout lives on the heap and keeps its address
    // while FLayouts grows.
    QTextLayout& layout = *FLayouts.emplace_back(
        std::make_unique<QTextLayout>(paragraph.Text(), FineFont(FirstFont(paragraph), FOptions.CharSpacing)));
    // Keeps the glyph data after endLayout for the later drawing.
    layout.setCacheEnabled(true);
    layout.setTextOption(OptionOf(paragraph, FOptions.Wrap));
    if (!IsPlain(paragraph)) layout.setFormats(FormatsOf(paragraph, FOptions.CharSpacing));

    double y = Height() + paragraph.SpaceBefore;
    layout.beginLayout();
    for (QTextLine line; Height() <= FOptions.MaxHeight && (line = layout.createLine()).isValid();) {
        const double left = paragraph.LeftIndent + (line.lineNumber() == 0 ? paragraph.FirstIndent : 0);
        const double room = FOptions.Width - left - paragraph.RightIndent;
        // Indents may use up the whole width; at least one unit remains, so that lines can still
        // be made.
        line.setLineWidth(std::max(ToFine(room), 1.0));
        const double spare = room - line.naturalTextWidth() / Fine, own = line.height() / Fine;
        // With room for 100 and a text of 60, a right-aligned line moves by 40 and a centred one
        // by 20. A text wider than the room has a negative spare and moves to the left.
        const double x = left + (paragraph.Align == haRight ? spare : paragraph.Align == haCenter ? spare / 2 : 0);
        const double pitch = FOptions.Pitch > 0 ? FOptions.Pitch : own;
        // A pitch smaller than the line's own height lifts the line by half the difference: a
        // height of 20 at a pitch of 16 moves it up by 2. With a larger pitch the extra space
        // stays below.
        FLines.push_back({index, line, {x, y + std::min(0.0, (pitch - own) / 2)}, y + pitch});
        y += pitch;
    }
    layout.endLayout();
    // The space belongs to the last line's bottom, so it pushes the next paragraph down and counts
    // in LinesWithin.
    if (!FLines.empty()) FLines.back().Bottom += paragraph.SpaceAfter;
}

// Uses natural widths, so neither the alignment nor the given width enlarges the result. The first
// indent counts for first lines only.
double TfrxTextLayout::TextWidth() const {
    double width = 0;
    for (const TLine& line : FLines) {
        const double indent = line.Line.lineNumber() == 0 ? FParagraphs[std::size_t(line.Paragraph)].FirstIndent : 0;
        width = std::max(width, indent + line.Line.naturalTextWidth() / Fine);
    }
    return width;
}

// Counts the lines before the first one that reaches below the height. The small allowance absorbs
// rounding in the summed pitches.
int TfrxTextLayout::LinesWithin(double height) const {
    return int(std::ranges::find_if(FLines, [&](const TLine& line) { return line.Bottom > height + 0.001; }) -
               FLines.begin());
}

// The place counts characters without tags, as frxCutText expects it. A line number out of range
// throws.
TfrxTextPlace TfrxTextLayout::LineStart(int line) const {
    const TLine& found = FLines.at(std::size_t(line));
    return {found.Paragraph, found.Line.textStart()};
}

// Keeps "count" lines from "first" on; a negative count keeps all the rest. Paragraphs and layouts
// stay, because the lines refer to them by index.
void TfrxTextLayout::KeepLines(int first, int count) {
    first = std::clamp(first, 0, LineCount());
    // Has to be read before the lines in front are erased; afterwards every position moves up by
    // it, and the first kept line starts at the top.
    const double top = LineTop(first);
    FLines.erase(FLines.begin(), FLines.begin() + first);
    if (count >= 0 && count < LineCount()) FLines.erase(FLines.begin() + count, FLines.end());
    for (TLine& line : FLines) line.At.ry() -= top, line.Bottom -= top;
}

void TfrxTextLayout::Draw(QPainter& canvas) const {
    canvas.save();
    canvas.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    canvas.scale(1 / Fine, 1 / Fine);
    // Asked after the scaling, so the rectangle is in the same fine units as the lines.
    const QRectF shown = canvas.hasClipping() ? canvas.clipBoundingRect() : QRectF();
    for (const TLine& line : FLines) {
        const QPointF at(ToFine(line.At.x()), ToFine(line.At.y()));
        // A line that is clipped away would still be found in a document's text.
        if (!shown.isNull() && (at.y() >= shown.bottom() || at.y() + line.Line.height() <= shown.top())) continue;
        // Colours the paragraphs without format ranges; where there are ranges, their own
        // foreground is used.
        canvas.setPen(QColorDinTColor(FirstFont(FParagraphs[std::size_t(line.Paragraph)]).Color));
        line.Line.draw(&canvas, at);
    }
    canvas.restore();
}

// Splits each line at its tabs and gives every part its rectangle in pixels and its runs. Parts
// without characters, as between two tabs, are left out.
std::vector<TfrxTextLayout::TPiece> TfrxTextLayout::Pieces() const {
    std::vector<TPiece> pieces;
    for (const TLine& line : FLines) {
        const TfrxParagraph& paragraph = FParagraphs[std::size_t(line.Paragraph)];
        const QString text = FLayouts[std::size_t(line.Paragraph)]->text();
        int end = line.Line.textStart() + line.Line.textLength();
        // Must be decided before the blanks at the end are cut off, as it compares with the
        // paragraph's full length: the last line of a justified paragraph is not stretched.
        const bool justified = paragraph.Align == haBlock && FOptions.Wrap && end < text.size();
        while (end > line.Line.textStart() && text[end - 1].isSpace()) --end;
        for (int from = line.Line.textStart(), to; from < end; from = to + 1) {
            for (to = from; to < end && text[to] != u'\t';) ++to;
            // The line knows its places in fine units, while its own position is in pixels
            // already.
            const double left = line.Line.cursorToX(from) / Fine, right = line.Line.cursorToX(to) / Fine;
            if (to > from)
                pieces.push_back({QRectF(line.At.x() + left, line.At.y(), right - left, line.Line.height() / Fine),
                                  paragraph.RunsBetween(from, to), justified});
        }
    }
    return pieces;
}
