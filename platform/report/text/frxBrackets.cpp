// Finding the expressions in a text.
#include "platform/report/text/frxBrackets.h"

#include "platform/base/TextRules.h"

namespace {
// Where the close mark of the expression that begins at "from" stands; -1 when there is none.
qsizetype FindClose(QStringView text, qsizetype from, QStringView open, QStringView close) {
    int depth = 0;
    for (qsizetype i = from; i < text.size(); ++i) {
        // The close mark is tried first, so equal marks such as "#,#" work too: the next one
        // closes and never nests.
        if (text.sliced(i).startsWith(close)) {
            // In "[a[1]]" the inner open mark raises depth to 1, the first close mark lowers it to
            // 0, and the second one, at index 5, is the answer.
            if (depth-- == 0) return i;
            i += close.size() - 1;
        } else if (text.sliced(i).startsWith(open)) {
            ++depth;
            i += open.size() - 1;
        } else if (text[i] == u'\'' || text[i] == u'"') {
            // Jumps to the matching quote, so a mark inside a quoted text does not count. A quote
            // left open means that no close mark is found.
            i = text.indexOf(text[i], i + 1);
            if (i < 0) break;
        }
    }
    return -1;
}
} // namespace

std::vector<TfrxBracket> frxBrackets(const QString& text, const QString& delimiters) {
    std::vector<TfrxBracket> brackets;
    const qsizetype comma = delimiters.indexOf(u',');
    // Both marks need at least one character; otherwise nothing is taken for an expression.
    if (comma <= 0 || comma == delimiters.size() - 1) return brackets;
    const QStringView open = QStringView(delimiters).first(comma), close = QStringView(delimiters).sliced(comma + 1);
    // Goes on behind the last close mark, so nested brackets stay part of the outer expression.
    for (qsizetype start = text.indexOf(open); start >= 0; start = text.indexOf(open, brackets.back().End)) {
        const qsizetype from = start + open.size(), to = FindClose(text, from, open, close);
        if (to < 0) break;
        brackets.push_back({start, to + close.size(), text.sliced(from, to - from)});
    }
    return brackets;
}

QString frxExpand(const QString& text, const QString& delimiters, const std::function<QString(const QString&)>& value) {
    QString result;
    qsizetype done = 0;
    for (const TfrxBracket& bracket : frxBrackets(text, delimiters)) {
        result += text.sliced(done, bracket.Start - done);
        result += value(bracket.Expression);
        done = bracket.End;
    }
    // An end is always above 0, so 0 means that no bracket was found.
    return done == 0 ? text : result + text.sliced(done);
}

std::optional<QChar> frxMarkOf(const QString& expression) {
    QStringView name = TrimText(expression);
    // "<Page#>" is accepted like "Page#"; blanks around the whole are trimmed first.
    if (name.startsWith(u'<') && name.endsWith(u'>')) name = name.sliced(1).chopped(1);
    if (SameName(name, u"Page#")) return frxPageMark;
    if (SameName(name, u"TotalPages#")) return frxTotalPagesMark;
    if (SameName(name, u"CopyName#")) return frxCopyMark;
    return {};
}
