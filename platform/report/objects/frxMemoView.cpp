// A memo: from expressions to text, from text to lines, and the lines in its box.
#include "platform/report/objects/frxMemoView.h"

#include "platform/data/Field.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/text/frxBrackets.h"
#include "platform/report/text/frxTaggedText.h"
#include "platform/report/text/frxTextLayout.h"
#include "platform/script/Script.h"

#include <QPainter>
#include <QScopedValueRollback>

namespace {
// As the greatest height of a layout it sets no limit, so the whole text is measured.
constexpr double Unlimited = std::numeric_limits<double>::infinity();

// Reuses the font and frame properties for the parts nested in Highlight, which gives names such
// as "Highlight.Frame.LeftLine.Width". The casts hold only for a TfrxMemoView, so this list
// belongs to no other class.
TfrxProps HighlightProps() {
    using T = TfrxMemoView;
    using H = TfrxHighlight;
    return TfrxProps{frxProp(u"Highlight.Condition"_s, &T::Highlight, &H::Condition),
                     frxProp(u"Highlight.Color"_s, &T::Highlight, &H::Color),
                     frxAlias(frxProp(u"Highlight.Fill.BackColor"_s, &T::Highlight, &H::Color)),
                     frxProp(u"Highlight.ApplyFrame"_s, &T::Highlight, &H::ApplyFrame)} +
           frxFontProps(u"Highlight.Font."_s,
                        [](TfrxComponent& c) -> TfrxFont& { return static_cast<T&>(c).Highlight.Font; }) +
           frxFrameProps(u"Highlight.Frame."_s,
                         [](TfrxComponent& c) -> TfrxFrame& { return static_cast<T&>(c).Highlight.Frame; });
}

// Only whole numbers, reals and dates can be zero here; a text "0" is not, and HideZeros leaves it
// standing.
bool IsZero(const ScriptValue& value) {
    return (value.Kind() == ScriptValue::kInt || value.Kind() == ScriptValue::kReal ||
            value.Kind() == ScriptValue::kDate) &&
           value.ToDouble() == 0;
}

// Name and height fall back to the memo's, but style and colour are always taken from the
// highlight: with its defaults a bold black memo turns red and loses the bold.
void ApplyHighlight(TfrxMemoView& memo) {
    const TfrxHighlight& look = memo.Highlight;
    memo.Font = {look.Font.Name.isEmpty() ? memo.Font.Name : look.Font.Name,
                 look.Font.Height == 0 ? memo.Font.Height : look.Font.Height, look.Font.Style, look.Font.Color};
    // The brush is made solid too, since a memo with a clear one would have no background in spite
    // of its new colour.
    if (look.Color != clNone) memo.Color = look.Color, memo.BrushStyle = 0;
    if (look.ApplyFrame) memo.Frame = look.Frame;
}
} // namespace

const TfrxClass& TfrxMemoView::StaticClass() {
    using T = TfrxMemoView;
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxMemoView"_s,
        TfrxProps{frxProp(u"Text"_s, &T::Text),
                  frxAlias(frxProp(u"Memo.Text"_s, &T::Text)),
                  frxAlias(frxProp(u"Lines.Text"_s, &T::Text)),
                  frxProp(u"AllowExpressions"_s, &T::AllowExpressions),
                  frxProp(u"AllowHTMLTags"_s, &T::AllowHTMLTags),
                  frxProp(u"ExpressionDelimiters"_s, &T::ExpressionDelimiters),
                  frxEnum(u"HAlign"_s, u"haLeft haRight haCenter haBlock"_s, &T::HAlign),
                  frxEnum(u"VAlign"_s, u"vaTop vaBottom vaCenter"_s, &T::VAlign),
                  frxProp(u"WordWrap"_s, &T::WordWrap),
                  frxProp(u"WordBreak"_s, &T::WordBreak),
                  frxProp(u"Clipped"_s, &T::Clipped),
                  frxProp(u"AutoWidth"_s, &T::AutoWidth),
                  frxProp(u"HideZeros"_s, &T::HideZeros),
                  frxProp(u"GapX"_s, &T::GapX),
                  frxProp(u"GapY"_s, &T::GapY),
                  frxProp(u"LineSpacing"_s, &T::LineSpacing),
                  frxProp(u"CharSpacing"_s, &T::CharSpacing),
                  frxProp(u"ParagraphGap"_s, &T::ParagraphGap),
                  frxProp(u"Rotation"_s, &T::Rotation),
                  frxEnum(u"DisplayFormat.Kind"_s, u"fkText fkNumeric fkDateTime fkBoolean"_s, &T::DisplayFormat,
                          &TfrxFormat::Kind),
                  frxProp(u"DisplayFormat.FormatStr"_s, &T::DisplayFormat, &TfrxFormat::FormatStr),
                  frxProp(u"DisplayFormat.DecimalSeparator"_s, &T::DisplayFormat, &TfrxFormat::DecimalSeparator),
                  frxProp(u"DisplayFormat.ThousandSeparator"_s, &T::DisplayFormat, &TfrxFormat::ThousandSeparator),
                  frxEnum(u"Duplicates"_s, u"dmShow dmHide dmClear dmMerge"_s, &T::Duplicates),
                  frxProp(u"SuppressRepeated"_s, &T::SuppressRepeated),
                  frxProp(u"FlowTo"_s, &T::FlowTo)} +
            HighlightProps());
    return row;
}

// Runs once for each row: it evaluates the text, then compares it with the row before, tests the
// highlight, and fits the width last. The highlight is only noted here, because this memo serves
// the next rows too; PreparedCopy() applies it to the copy.
void TfrxMemoView::GetData() {
    TfrxExpressions& expressions = Report()->Expressions();
    const QString source = std::exchange(Text, {}); // after an error the memo is empty
    FRepeated = FHighlighted = false;
    ScriptValue last;
    const auto write = [&](const ScriptValue& value, const TfrxFormat& format) {
        last = value;
        return Written(value, format, *Report());
    };
    // Counts every expression, also one that turns out to be a mark, so Formats[1] belongs to the
    // second expression whatever the first one is. Past the end of the list DisplayFormat is used.
    int index = 0;
    const auto evaluate = [&](QString expression) {
        TfrxFormat format = Formats.value(index++, DisplayFormat);
        format.TakeTag(expression);
        // A mark stays in the text as a character and leaves "last" alone, so it affects neither
        // Value nor the highlight. FillPageNumbers() and Layout() put numbers in place of marks
        // later.
        if (const std::optional<QChar> mark = frxMarkOf(expression)) return QString(*mark);
        return write(expressions.Calc(expression), format);
    };

    // With a data field the designer writes the same field into the text; a text that says more, holds.
    if (source.isEmpty()) {
        if (const TField* field = Field()) Text = write(field->Value(), DisplayFormat);
    } else {
        Text = AllowExpressions ? frxExpand(source, ExpressionDelimiters, evaluate) : source;
    }
    Value = last.ToVariant();
    // Compared before the text may be cleared below, so that with "A" in three rows the second and
    // the third both count as repeated. After BeginRows() there is no text before, and the first
    // row never counts.
    FRepeated = std::exchange(FTextBefore, Text) == Text;
    FHighlighted = IsHighlighted(last, expressions);
    // dmHide clears the text as well, so that CalcHeight() gives 0 for a memo that PreparedCopy()
    // will leave out.
    if (FRepeated && (SuppressRepeated || Duplicates == dmHide || Duplicates == dmClear)) Text.clear();
    FitWidth();
}

QString TfrxMemoView::Written(const ScriptValue& value, const TfrxFormat& format, TfrxReport& report) const {
    return HideZeros && IsZero(value) ? QString() : format.Write(value, report.Script().Formats());
}

// The condition sees the value as MemoValue. The rollback restores the former one afterwards, also
// when Calc raises.
bool TfrxMemoView::IsHighlighted(const ScriptValue& value, TfrxExpressions& expressions) const {
    if (Highlight.Condition.isEmpty()) return false;
    const QScopedValueRollback memoValue(expressions.MemoValue, value);
    return expressions.Calc(Highlight.Condition).ToBool();
}

// Unlike GetData() this applies the highlight to the memo itself, with no way back to its former
// look.
void TfrxMemoView::ShowValue(const ScriptValue& shown, TfrxReport& report) {
    Text = Written(shown, DisplayFormat, report);
    if (IsHighlighted(shown, report.Expressions())) ApplyHighlight(*this);
}

// Right-aligned text keeps its right edge: with Left 10 and Width 100, a new width of 40 moves
// Left to 70. With the other alignments the left edge stays.
void TfrxMemoView::FitWidth() {
    if (!AutoWidth || Rotation != 0) return;
    const double width = CalcWidth();
    if (HAlign == haRight) Left += Width - width;
    Width = width;
}

// Gives null when a repeated memo is to be hidden, so callers must expect no view. The template's
// memo keeps its own look, as the highlight goes into the copy.
std::unique_ptr<TfrxView> TfrxMemoView::PreparedCopy() const {
    if (Duplicates == dmMerge) Report()->AddWarning(u"%1: equal texts are printed in each row, not merged"_s.arg(Name));
    if (!FlowTo.isEmpty() && IsCut()) Report()->NotPrinted(*this, u"text that should flow to %1"_s.arg(FlowTo));
    if (FRepeated && Duplicates == dmHide) return nullptr;
    std::unique_ptr<TfrxView> copy = Copy();
    auto& memo = static_cast<TfrxMemoView&>(*copy);
    // The flag is cleared because the copy now has the look itself; otherwise Layout() would go on
    // making highlighted copies of it.
    if (std::exchange(memo.FHighlighted, false)) ApplyHighlight(memo);
    return copy;
}

// Without a mark nothing is touched, not even the width. With one, the width is fitted again,
// since a single character may become several digits.
void TfrxMemoView::FillPageNumbers(int page, int totalPages) {
    if (!Text.contains(frxPageMark) && !Text.contains(frxTotalPagesMark)) return;
    Text.replace(frxPageMark, QString::number(page)).replace(frxTotalPagesMark, QString::number(totalPages));
    FitWidth();
}

TfrxTextLayout TfrxMemoView::Layout(bool wrap, double maxHeight) const {
    if (FHighlighted) { // measured in the font that it will be printed in
        // The cleared flag ends the recursion after one step. The copy is needed because this
        // method must not change the memo.
        TfrxMemoView highlighted(*this);
        highlighted.FHighlighted = false;
        ApplyHighlight(highlighted);
        return highlighted.Layout(wrap, maxHeight);
    }
    // Text keeps the mark and only the local string gets the number, so each printed copy can show
    // its own. Without a report the number is 1.
    const TfrxReport* report = Text.contains(frxCopyMark) ? Report() : nullptr;
    const QString text = QString(Text).replace(frxCopyMark, QString::number(report ? report->PrintingCopy() : 1));
    std::vector<TfrxParagraph> paragraphs = frxParagraphs(text, Font, AllowHTMLTags);
    for (TfrxParagraph& paragraph : paragraphs) {
        paragraph.Align = HAlign;
        paragraph.FirstIndent = ParagraphGap;
    }
    const double shadow = Frame.DropShadow ? Frame.ShadowWidth : 0;
    // Upright text runs along the height of the box. Width 100 with a shadow of 4 and GapX 2
    // leaves 100 - 4 - 4 = 92 for a line. Pitch stays at least 1, even if a negative LineSpacing
    // outweighs the font.
    return TfrxTextLayout(std::move(paragraphs), {.Width = (Upright() ? Height : Width) - shadow - 2 * GapX,
                                                  .Wrap = wrap,
                                                  .Pitch = std::max(1.0, Font.Pixels() + LineSpacing),
                                                  .CharSpacing = CharSpacing,
                                                  .MaxHeight = maxHeight});
}

TfrxTextLayout TfrxMemoView::Layout() const { return Layout(WordWrap && !AutoWidth, Unlimited); }

double TfrxMemoView::CalcWidth() const { return Layout(false, Unlimited).TextWidth() + 2 * GapX; }

// For upright text the length of the longest line is what takes up height. An empty memo needs
// none, not even for gaps or shadow.
double TfrxMemoView::CalcHeight() {
    if (Text.isEmpty()) return 0;
    const double shadow = Frame.DropShadow ? Frame.ShadowWidth : 0;
    return shadow + (Upright() ? CalcWidth() : Layout().Height() + 2 * GapY);
}

// The spacing below the last line may stick out of the box: with GapY 1, LineSpacing 2 and a
// layout 18 high, 1 + 18 - 2 = 17 still fits a height of 17.
bool TfrxMemoView::IsCut() const {
    return Clipped && !Text.isEmpty() && GapY + Layout().Height() - LineSpacing > (Upright() ? Width : Height);
}

// Keeps the lines that fit in this memo and moves the others to "rest". The result is the height
// used: 0 when not even one line fits or the text is rotated, in which case both memos are left
// unchanged, and the whole space when nothing remains for "rest".
double TfrxMemoView::SplitInto(double space, TfrxView& rest) {
    if (Rotation != 0) return 0;
    QString& restText = static_cast<TfrxMemoView&>(rest).Text;
    const TfrxTextLayout layout = Layout(WordWrap && !AutoWidth, space);
    const int fitting = layout.LinesWithin(space - 2 * GapY);
    if (fitting == layout.LineCount()) {
        restText.clear();
        return space;
    }
    if (fitting == 0) return 0;
    std::tie(Text, restText) = frxCutText(Text, layout.LineStart(fitting), AllowHTMLTags);
    // The top of the first line that moved on is the height of those that stayed.
    return layout.LineTop(fitting);
}

// Turns the text about the middle of the box without its shadow. Qt turns clockwise on a canvas
// whose y runs down, hence the minus. In a box of 100 x 20 with gaps 2 and 1, top-aligned text
// starts at (2, 1); at 90 degrees it starts at (1, 18) and runs upwards.
QTransform TfrxMemoView::TextPlace(const TfrxTextLayout& layout) const {
    const double shadow = Frame.DropShadow ? Frame.ShadowWidth : 0;
    const QSizeF box(Width - shadow, Height - shadow), turned = Upright() ? box.transposed() : box;
    const double spare = turned.height() - 2 * GapY - layout.Height();
    const double down = VAlign == vaBottom ? spare : VAlign == vaCenter ? spare / 2 : 0;
    QTransform place;
    place.translate(box.width() / 2, box.height() / 2).rotate(-(Rotation % 360));
    return place.translate(GapX - turned.width() / 2, GapY + down - turned.height() / 2);
}

void TfrxMemoView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    DrawBackground();
    DrawFrame();
    if (Text.isEmpty()) return;
    const TfrxTextLayout layout = Layout();
    const bool fits = Rotation == 0 && layout.TextWidth() <= Width - GapX && layout.Height() <= Height;
    // Must come before the canvas is moved and scaled, since Qt takes the clip in the coordinates
    // valid at the call. Rotated text always counts as not fitting.
    if (Clipped && !fits) canvas.setClipRect(Box(), Qt::IntersectClip);
    canvas.translate(FX, FY);
    canvas.scale(scaleX, scaleY);
    // "true" puts this in front of the present transform: a point of the layout is first placed in
    // the box, then scaled and moved to the canvas.
    canvas.setTransform(TextPlace(layout), true);
    layout.Draw(canvas);
}
