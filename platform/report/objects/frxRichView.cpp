// A rich text: its expressions filled in, and its lines in the box.
#include "platform/report/objects/frxRichView.h"

#include "platform/data/Field.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/text/frxBrackets.h"
#include "platform/report/text/frxRtf.h"
#include "platform/report/text/frxTextLayout.h"

#include <QPainter>

namespace {
// Adds the paragraph with the values of its expressions, each in the format of its opening mark.
void AddExpanded(std::vector<TfrxParagraph>& result, const TfrxParagraph& source, const QString& delimiters,
                 TfrxExpressions& expressions) {
    const QString text = source.Text();
    // The paragraph's own format without text. The result starts with it, and so does each further
    // paragraph that a value brings.
    TfrxParagraph empty = source;
    empty.Runs.clear();
    result.push_back(empty);
    const auto append = [&](const std::vector<TfrxRun>& runs) {
        result.back().Runs.insert(result.back().Runs.end(), runs.begin(), runs.end());
    };
    qsizetype done = 0;
    for (const TfrxBracket& bracket : frxBrackets(text, delimiters)) {
        append(source.RunsBetween(done, bracket.Start));
        done = bracket.End;
        const QString value = expressions.Formatted(bracket.Expression);
        bool first = true;
        // The bracket's range includes its marks, which are never empty, so there is a first run
        // whose font can be taken.
        for (const TfrxParagraph& part : frxReadRtf(value, source.RunsBetween(bracket.Start, done).front().Font)) {
            // The first part continues the current paragraph, later ones open new ones. "Dear
            // [Name]!" with a value of two paragraphs A and B gives "Dear A" and "B!".
            if (!std::exchange(first, false)) result.push_back(empty);
            // An RTF value that meets an empty paragraph replaces it whole, paragraph format
            // included. Behind other text only its runs are added, so that the text keeps its
            // paragraph's format.
            if (frxIsRtf(value) && result.back().Runs.empty())
                result.back() = part;
            else
                append(part.Runs);
        }
    }
    append(source.RunsBetween(done, text.size()));
}

TfrxProp RichEditProp() {
    return frxAlias({u"RichEdit"_s,
                     frxBytes,
                     {},
                     [](const TfrxComponent&) { return QByteArray(); },
                     [](TfrxComponent& c, const QVariant& v) {
                         // Latin-1 turns each byte into the character of the same number, so no
                         // byte is lost or joined with another.
                         static_cast<TfrxRichView&>(c).Rtf = QString::fromLatin1(v.toByteArray());
                     }});
}
} // namespace

const TfrxClass& TfrxRichView::StaticClass() {
    using T = TfrxRichView;
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxRichView"_s, {RichEditProp(), frxProp(u"RichEdit.Text"_s, &T::Rtf), frxProp(u"GapX"_s, &T::GapX),
                            frxProp(u"GapY"_s, &T::GapY), frxProp(u"AllowExpressions"_s, &T::AllowExpressions),
                            frxProp(u"ExpressionDelimiters"_s, &T::ExpressionDelimiters),
                            frxProp(u"FirstLine"_s, &T::FirstLine), frxProp(u"LineCount"_s, &T::LineCount)});
    return row;
}

void TfrxRichView::GetData() {
    const QString source = std::exchange(Rtf, {}); // after an error the view is empty
    // A field's text is taken as it is: brackets in it are not evaluated.
    if (const TField* field = Field()) {
        Rtf = field->AsString();
    } else if (!AllowExpressions) {
        Rtf = source;
    } else {
        std::vector<TfrxParagraph> expanded;
        for (const TfrxParagraph& paragraph : frxReadRtf(source, Font))
            AddExpanded(expanded, paragraph, ExpressionDelimiters, Report()->Expressions());
        Rtf = frxWriteRtf(expanded);
    }
}

TfrxTextLayout TfrxRichView::Layout() const {
    TfrxTextLayout layout(frxReadRtf(Rtf, Font), {.Width = Width - 2 * GapX});
    // After a split both parts still hold the whole Rtf; these two numbers alone decide which
    // lines each of them shows.
    layout.KeepLines(FirstLine, LineCount);
    return layout;
}

double TfrxRichView::CalcHeight() { return Layout().Height() + 2 * GapY; }

double TfrxRichView::SplitInto(double space, TfrxView& rest) {
    const TfrxTextLayout layout = Layout();
    // Counted from FirstLine on, because the layout has already dropped the lines before it.
    const int fitting = layout.LinesWithin(space - 2 * GapY);
    const bool all = fitting == layout.LineCount();
    // Not even one line fits: leave before anything is changed. A view without lines goes on, as 0
    // of 0 lines counts as all.
    if (fitting == 0 && !all) return 0;
    static_cast<TfrxRichView&>(rest).FirstLine = std::clamp(FirstLine, 0, 1 << 30) + fitting;
    LineCount = fitting;
    return all ? space : layout.LineTop(fitting);
}

void TfrxRichView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    DrawBackground();
    DrawFrame();
    canvas.setClipRect(Box(), Qt::IntersectClip);
    // Moved in device pixels before scaling. At scale 2 with FX 100 and GapX 2 the text begins at
    // 104; in the other order it would begin at 208.
    canvas.translate(FX + GapX * scaleX, FY + GapY * scaleY);
    canvas.scale(scaleX, scaleY);
    Layout().Draw(canvas);
}
