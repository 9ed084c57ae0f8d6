// Paragraphs broken into lines. All measuring happens at ten times the size without hinting, and the lines are drawn
// with those fonts through a scaled painter, so they break alike at every zoom and in every output.
#pragma once

#include "platform/report/text/frxParagraph.h"

#include <QTextLayout>

struct TfrxTextPlace {
    int Paragraph = 0;
    int Offset = 0; // in its text
};

class TfrxTextLayout {
public:
    struct TOptions {
        double Width = 0;
        bool Wrap = true;
        double Pitch = 0; // from line to line; 0: as the fonts of each line ask
        double CharSpacing = 0;
        double MaxHeight = std::numeric_limits<double>::infinity(); // the first line that ends below it is the last
    };
    TfrxTextLayout(std::vector<TfrxParagraph> paragraphs, const TOptions& options);

    int LineCount() const { return int(FLines.size()); }
    double Height() const { return FLines.empty() ? 0 : FLines.back().Bottom; }
    double TextWidth() const; // of the longest line
    int LinesWithin(double height) const;
    double LineTop(int line) const { return line > 0 ? FLines.at(std::size_t(line - 1)).Bottom : 0; }
    TfrxTextPlace LineStart(int line) const;
    void KeepLines(int first, int count); // which move to the top; a negative count: to the end

    void Draw(QPainter& canvas) const; // at the origin, one unit a report pixel

    // For outputs that set text themselves: each line, or each part of it between tabs.
    struct TPiece {
        QRectF Box;
        std::vector<TfrxRun> Runs;
        bool Justified;
    };
    std::vector<TPiece> Pieces() const;

private:
    struct TLine {
        int Paragraph;
        QTextLine Line;
        QPointF At; // of the line's top left corner
        double Bottom;
    };
    void AddLines(int index);

    std::vector<TfrxParagraph> FParagraphs;
    TOptions FOptions;
    std::vector<std::unique_ptr<QTextLayout>> FLayouts; // of each paragraph
    std::vector<TLine> FLines;
};
