// Finds calls in the script language's text, outside its texts and comments.
#include "platform/report/text/frxCalls.h"

#include "platform/base/TextRules.h"

#include <QRegularExpression>

namespace {
// The result of a successful ReadArguments: the trimmed texts of the arguments, and the place
// where scanning goes on.
struct TArguments {
    QStringList Texts;
    qsizetype End; // behind the closing parenthesis
};

// Splits an argument list at its outer commas. "from" stands just behind the opening parenthesis;
// "a, g(b, c))" gives "a" and "g(b, c)". An empty list gives one empty text, and a list that is
// never closed gives nothing.
std::optional<TArguments> ReadArguments(const QString& text, qsizetype from) {
    QStringList texts;
    int depth = 0;
    for (qsizetype i = from; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == u'\'' || c == u'"') {
            // Jumps to the closing quote, so that commas and parentheses in a text do not count. A
            // doubled quote reads as two texts side by side.
            if ((i = text.indexOf(c, i + 1)) < 0) break;
        } else if (c == u'(' || c == u'[') {
            ++depth;
        } else if (depth > 0) {
            depth -= c == u')' || c == u']';
        } else if (c == u',' || c == u')') {
            texts << text.sliced(from, i - from).trimmed();
            from = i + 1;
            if (c == u')') return TArguments{texts, from};
        }
    }
    return {};
}
} // namespace

QString frxReplaceCalls(const QString& text, const QStringList& functions,
                        const std::function<QString(const QString& name, const QStringList& arguments)>& replacement) {
    // Texts and comments match too, so that what stands in them is passed over.
    static const QRegularExpression next(
        uR"('[^'\n]*'|"[^"\n]*"|//[^\n]*|\{[^}]*\}|\(\*[\s\S]*?\*\)|(?<![\w.])(\w+)\s*\((?!\*))"_s);
    QString result;
    qsizetype done = 0;
    for (const QRegularExpressionMatch& match : next.globalMatch(text)) {
        const qsizetype start = match.capturedStart();
        const QString name = FoldName(match.captured(1));
        // Calls inside the arguments of a replaced call are passed over, so the replacement gets
        // them unchanged. After an empty answer "done" stays, and the inner calls get their turn.
        if (start < done || !functions.contains(name)) continue;
        const std::optional<TArguments> arguments = ReadArguments(text, match.capturedEnd());
        if (!arguments) break;
        const QString call = replacement(name, arguments->Texts);
        if (call.isEmpty()) continue;
        // A call written over three lines holds two line ends; they are put behind the replacement
        // so that the lines below keep their numbers.
        const qsizetype lineEnds = QStringView(text).sliced(start, arguments->End - start).count(u'\n');
        result += text.sliced(done, start - done) + call + QString(lineEnds, u'\n');
        done = arguments->End;
    }
    return result + text.sliced(done);
}
