// Text with expressions in it: by far the most frequent object of a template.
#pragma once

#include "platform/report/objects/frxStretcheable.h"
#include "platform/report/text/frxFormat.h"

class QTransform;
class ScriptValue;
class TfrxExpressions;
class TfrxTextLayout;

enum TfrxVAlign { vaTop, vaBottom, vaCenter };
enum TfrxDuplicateMode { dmShow, dmHide, dmClear, dmMerge };

// The look of a memo in the rows for which the condition holds.
struct TfrxHighlight {
    QString Condition;
    TfrxFont Font{{}, 0, {}, clRed}; // without name or height: the memo's
    TColor Color = clNone;
    bool ApplyFrame = false;
    TfrxFrame Frame;
};

class TfrxMemoView : public TfrxStretcheable {
    FRX_CLASS
    QString Text; // lines parted by CR LF
    bool AllowExpressions = true, AllowHTMLTags = false;
    QString ExpressionDelimiters = u"[,]"_s;
    TfrxHAlign HAlign = haLeft;
    TfrxVAlign VAlign = vaTop;
    bool WordWrap = true, WordBreak = false, Clipped = true, AutoWidth = false, HideZeros = false;
    double GapX = 2, GapY = 1, LineSpacing = 2, CharSpacing = 0, ParagraphGap = 0;
    int Rotation = 0; // degrees, counter-clockwise
    TfrxFormat DisplayFormat;
    QList<TfrxFormat> Formats; // when not empty: one for each expression
    TfrxHighlight Highlight;
    TfrxDuplicateMode Duplicates = dmShow;
    bool SuppressRepeated = false;
    QString FlowTo;
    QVariant Value; // of the last expression

    void GetData() override;
    void ShowValue(const ScriptValue& shown, TfrxReport& report); // in the memo's format, and highlighted
    double CalcHeight() override;
    double CalcWidth() const; // of the longest line, with the gaps
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;

    void BeginRows() override { FTextBefore.reset(); }
    QString* RowText() override { return &Text; }
    std::unique_ptr<TfrxView> PreparedCopy() const override;
    double SplitInto(double space, TfrxView& rest) override;

    void FillPageNumbers(int page, int totalPages);           // in place of their marks
    TfrxTextLayout Layout() const;                            // the lines as they are drawn
    QTransform TextPlace(const TfrxTextLayout& layout) const; // from the layout's pixels to those of the memo's box

private:
    TfrxTextLayout Layout(bool wrap, double maxHeight) const;
    bool IsCut() const; // the box hides a line or a part of one
    bool Upright() const { return std::abs(Rotation % 180) == 90; }
    void FitWidth();
    QString Written(const ScriptValue& value, const TfrxFormat& format, TfrxReport& report) const;
    bool IsHighlighted(const ScriptValue& value, TfrxExpressions& expressions) const;

    std::optional<QString> FTextBefore; // of the row before
    bool FRepeated = false, FHighlighted = false;
};
