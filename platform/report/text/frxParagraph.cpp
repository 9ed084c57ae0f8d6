// The runs of a paragraph.
#include "platform/report/text/frxParagraph.h"

// Joins text to the last run if font and level are equal, so a reader may add single characters
// and still get one run. Runs added here are never empty.
void TfrxParagraph::Add(const QString& text, const TfrxRunFont& font, TfrxTextLevel level) {
    if (text.isEmpty()) return;
    if (!Runs.empty() && Runs.back().Font == font && Runs.back().Level == level)
        Runs.back().Text += text;
    else
        Runs.push_back({text, font, level});
}

QString TfrxParagraph::Text() const {
    QString text;
    for (const TfrxRun& run : Runs) text += run.Text;
    return text;
}

// Cuts each run to its overlap with the range and drops those without any: of "abc" and "def", the
// range 2 to 5 gives "c" and "de".
std::vector<TfrxRun> TfrxParagraph::RunsBetween(qsizetype from, qsizetype to) const {
    std::vector<TfrxRun> runs;
    qsizetype start = 0;
    for (const TfrxRun& run : Runs) {
        const qsizetype first = std::max(from, start), end = std::min(to, start + run.Text.size());
        if (first < end) runs.push_back({run.Text.sliced(first - start, end - first), run.Font, run.Level});
        start += run.Text.size();
    }
    return runs;
}
