// Formatted text before it is broken into lines: what memos and rich texts are made of. Lengths are report pixels.
#pragma once

#include "platform/report/objects/frxView.h"

enum class TfrxTextLevel { Normal, Raised, Lowered };

struct TfrxRunFont {
    TfrxRunFont(const TfrxFont& font = {})
        : Name(font.Name), Pixels(font.Pixels()), Style(font.Style), Color(font.Color) {}
    QString Name;
    double Pixels;
    TSet<TFontStyle> Style;
    TColor Color;
    friend bool operator==(const TfrxRunFont&, const TfrxRunFont&) = default;
};

struct TfrxRun {
    QString Text;
    TfrxRunFont Font;
    TfrxTextLevel Level = TfrxTextLevel::Normal;
};

struct TfrxParagraph {
    TfrxParagraph() = default;
    TfrxParagraph(const QString& text, const TfrxRunFont& font) : Font(font) { Add(text, font); }

    std::vector<TfrxRun> Runs;
    TfrxRunFont Font; // gives an empty paragraph its height
    TfrxHAlign Align = haLeft;
    double LeftIndent = 0, RightIndent = 0, FirstIndent = 0, SpaceBefore = 0, SpaceAfter = 0;
    struct TTab {
        double Position; // from the left edge of the text
        TfrxHAlign Align;
    };
    std::vector<TTab> Tabs;

    void Add(const QString& text, const TfrxRunFont& font, TfrxTextLevel level = TfrxTextLevel::Normal);
    QString Text() const;
    std::vector<TfrxRun> RunsBetween(qsizetype from, qsizetype to) const; // places in Text()
};
