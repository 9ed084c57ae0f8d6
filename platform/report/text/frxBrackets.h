// Finding the expressions in a text.
#pragma once

#include <QString>
#include <functional>
#include <optional>
#include <vector>

struct TfrxBracket {
    qsizetype Start, End; // with the marks
    QString Expression;
};

// delimiters: the open mark, a comma, the close mark. Marks within an expression are counted, texts in apostrophes and
// quotes skipped; an open mark without its close mark, and all behind it, is plain text.
std::vector<TfrxBracket> frxBrackets(const QString& text, const QString& delimiters);
QString frxExpand(const QString& text, const QString& delimiters, const std::function<QString(const QString&)>& value);

// What stands in a prepared text for Page#, TotalPages# and CopyName# until they are known. Unicode keeps these
// characters for a program's own use.
constexpr QChar frxPageMark = u'\uFDD0', frxTotalPagesMark = u'\uFDD1', frxCopyMark = u'\uFDD2';
std::optional<QChar> frxMarkOf(const QString& expression);
