// Cuts a statement into words, quoted parts and parameters.
#include "platform/sql/SqlText.h"

#include <algorithm>

namespace {
// With "#", "$" and "@" counted in, a name such as "#temp" or "@@ROWCOUNT" stays one token.
bool IsWordChar(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'$' || c == u'#' || c == u'@'; }
} // namespace

// Goes through the text once. Spaces and comments leave no token, so neighbours in FTokens may
// stand apart in the text. Places of parameters are noted in text order, which FindValuesGroup and
// Walk rely on. The two searches at the end need the whole list of tokens.
TSqlText::TSqlText(const QString& text, bool backslashes) : FText(text) {
    const int size = int(text.size());
    // Past the end this gives a null character, so looking one ahead needs no check of its own.
    const auto at = [&](int i) { return i < size ? text[i] : QChar(); };
    int depth = 0;
    for (int i = 0; i < size;) {
        const QChar c = text[i];
        const int from = i;
        if (c.isSpace()) {
            ++i;
            continue;
        }
        if (c == u'-' && at(i + 1) == u'-') {
            while (i < size && text[i] != u'\n' && text[i] != u'\r') ++i;
            continue;
        }
        if (c == u'/' && at(i + 1) == u'*') {
            // A comment that is never closed swallows the rest of the text.
            const qsizetype end = text.indexOf(u"*/"_s, i + 2);
            i = end < 0 ? size : int(end) + 2;
            continue;
        }
        TTokenKind kind = tkSign;
        if (c == u'\'' || c == u'"' || c == u'`' || c == u'[') {
            const QChar end = c == u'[' ? QChar(u']') : c;
            for (++i; i < size; ++i) {
                // The quoted character is skipped, so with backslashes 'a\'b' is one text, while
                // without them it ends after the second quote. Names in backticks or brackets take
                // no backslashes.
                if (backslashes && text[i] == u'\\' && (c == u'\'' || c == u'"')) {
                    ++i;
                } else if (text[i] == end) {
                    if (at(i + 1) != end || c == u'[') break;
                    ++i; // a doubled quote stands for one
                }
            }
            // Steps over the closing quote. Without one the loop ends at the size, or one past it
            // after a final backslash, and the token is cut to the end of the text.
            i = std::min(i + 1, size);
            kind = c == u'\'' ? tkText : tkQuoted;
        } else if (c == u':' && at(i + 1) == u':') {
            // Both colons are taken together. One at a time, the second in "x::date" would start a
            // parameter named "date".
            i += 2;
        } else if (c == u':' && (at(i + 1).isLetterOrNumber() || at(i + 1) == u'_')) {
            for (++i; i < size && (text[i].isLetterOrNumber() || text[i] == u'_'); ++i) {
            }
            kind = tkParam;
            const QString name = text.mid(from + 1, i - from - 1);
            int param = 0;
            while (param < FParams.size() && FParams[param].compare(name, Qt::CaseInsensitive) != 0) ++param;
            // The first spelling is kept: ":Id" and later ":id" give one name in FParams but two
            // entries in FPlaces, both with the same index.
            if (param == FParams.size()) FParams.push_back(name);
            FPlaces.push_back({from, i, param});
        } else if (IsWordChar(c)) {
            while (i < size && IsWordChar(text[i])) ++i;
            kind = tkWord;
        } else {
            ++i;
            // Lowered before the token is stored, while "(" raises the depth only after it is
            // stored. Both parentheses thus carry the depth outside them: "a(b)c" gives 0, 0, 1,
            // 0, 0.
            if (c == u')') --depth;
        }
        FTokens.push_back({kind, from, i, depth});
        if (c == u'(') ++depth;
    }
    FindValuesGroup();
    FOnlyTable = FindOnlyTable();
}

// An index outside the list answers false, so callers may ask about the token before the first or
// after the last. Quoted names, texts and parameters match no word: a column written "FROM" in
// quotes is not taken for the keyword.
bool TSqlText::Is(int token, const char* word) const {
    return token >= 0 && token < int(FTokens.size()) &&
           (FTokens[std::size_t(token)].Kind == tkWord || FTokens[std::size_t(token)].Kind == tkSign) &&
           Of(FTokens[std::size_t(token)]).compare(QLatin1String(word), Qt::CaseInsensitive) == 0;
}

int TSqlText::Find(const char* word, int from) const {
    for (int i = from; i < int(FTokens.size()); ++i) {
        if (FTokens[std::size_t(i)].Depth == 0 && Is(i, word)) return i;
    }
    return -1;
}

QString TSqlText::Name(const TToken& token) const {
    const QStringView text = Of(token);
    return (token.Kind == tkQuoted && text.size() > 1 ? text.mid(1, text.size() - 2) : text).toString();
}

QString TSqlText::FirstWord() const { return FTokens.empty() ? QString() : Of(FTokens[0]).toString().toUpper(); }

bool TSqlText::ChangesStructure() const {
    return Is(0, "CREATE") || Is(0, "ALTER") || Is(0, "DROP") || Is(0, "RENAME") || Is(0, "TRUNCATE");
}

// Each thread has its own store, so no lock is needed. There is one map for each way of quoting,
// because the same text may be cut differently. A full map is emptied at once; statements still in
// use live on through their shared pointers. Texts over 4000 characters are read each time and not
// kept.
std::shared_ptr<const TSqlText> TSqlText::Shared(const QString& text, bool backslashes) {
    constexpr int LongestKept = 4000, MostKept = 128;
    if (text.size() > LongestKept) return std::make_shared<TSqlText>(text, backslashes);
    thread_local QHash<QString, std::shared_ptr<const TSqlText>> kept[2];
    auto& texts = kept[backslashes];
    if (const auto known = texts.constFind(text); known != texts.cend()) return *known;
    if (texts.size() >= MostKept) texts.clear();
    return *texts.insert(text, std::make_shared<TSqlText>(text, backslashes));
}

QString TSqlText::FindOnlyTable() const {
    if (!Is(0, "SELECT") || Is(1, "DISTINCT")) return {};
    const int from = Find("FROM");
    if (from < 0) return {};
    // Find looks only at depth 0, so a GROUP or UNION inside a subquery of the condition does not
    // rule the table out.
    for (const char* word : {"UNION", "EXCEPT", "INTERSECT", "GROUP", "HAVING", "JOIN"}) {
        if (Find(word) >= 0) return {};
    }
    QString table;
    std::size_t i = std::size_t(from) + 1;
    // Takes a name and a dot by turns and stops at the first token that breaks the pattern. In
    // "FROM nvtalvik.Posturi p" that is "p", where a dot was due, and the table is
    // "nvtalvik.Posturi".
    for (bool name = true; i < FTokens.size(); ++i, name = !name) {
        if (name ? FTokens[i].Kind != tkWord && FTokens[i].Kind != tkQuoted : !Is(int(i), ".")) break;
        table += Of(FTokens[i]);
    }
    // An alias may follow; a comma brings a second table.
    if (i < FTokens.size() && Is(int(i), "AS")) ++i;
    // A bare word here is an alias unless it opens the next clause; it is skipped so that a comma
    // after it is still seen.
    if (i < FTokens.size() && (FTokens[i].Kind == tkWord || FTokens[i].Kind == tkQuoted) && !Is(int(i), "WHERE") &&
        !Is(int(i), "ORDER") && !Is(int(i), "LIMIT"))
        ++i;
    // "(" here means a select or a function in place of a table.
    return Is(int(i), ",") || Is(int(i), "(") ? QString() : table;
}

QString TSqlText::ColumnBehind(const QString& field) const {
    const int end = Is(0, "SELECT") ? Find("FROM") : -1;
    int start = 1;
    // Runs up to and including FROM, which closes the last column as a comma closes the others.
    // Commas inside parentheses separate arguments, not columns.
    for (int i = 1; i <= end; ++i) {
        if (i < end && (FTokens[std::size_t(i)].Depth > 0 || !Is(i, ","))) continue;
        // A column alone, with table and alias or without: [table .] column [[AS] alias]
        int last = i - 1;
        if (last > start && Name(FTokens[std::size_t(last)]).compare(field, Qt::CaseInsensitive) == 0) {
            if (Is(last - 1, "AS")) --last;
            --last;
            // From here "last" is the token before the alias. For B in "T.A AS B" the tokens T,
            // "." and A remain and the answer is A; for N in "COUNT(*) AS N" the parenthesis
            // stands where a dot is due, so the answer is empty.
            bool plain = last >= start;
            for (int t = start; t <= last; ++t) {
                const TTokenKind kind = FTokens[std::size_t(t)].Kind;
                plain = plain && ((t - start) % 2 ? Is(t, ".") : kind == tkWord || kind == tkQuoted);
            }
            if (!Is(last + 1, ".")) return plain ? Name(FTokens[std::size_t(last)]) : QString();
        }
        start = i + 1;
    }
    return field; // "*" or the column itself
}

int TSqlText::FindCall(const char* function, int from) const {
    for (int i = from; i + 2 < int(FTokens.size()); ++i) {
        if (Is(i, function) && Is(i + 1, "(") && Is(i + 2, ")")) return i;
    }
    return -1;
}

TSqlText TSqlText::WithCall(const char* function, const QString& instead) const {
    QString text;
    int at = 0;
    for (int i = FindCall(function, 0); i >= 0; i = FindCall(function, i + 1)) {
        // What lies between the calls is copied as written, with its spaces and comments; only the
        // stretch from the function's name to its ")" is replaced.
        text += QStringView(FText).mid(at, FTokens[std::size_t(i)].From - at);
        text += instead;
        at = FTokens[std::size_t(i) + 2].To;
    }
    text += QStringView(FText).mid(at);
    return TSqlText(text);
}

// Leaves the range at -1 unless the INSERT has exactly one group after VALUES with all the
// parameters in it. In "INSERT INTO T (A, B) VALUES (:a, :b)" the range is 28 to 36, both
// parentheses included. A parameter behind the group would have no row of its own, so it rules out
// many rows.
void TSqlText::FindValuesGroup() {
    const int values = Is(0, "INSERT") ? Find("VALUES") : -1;
    if (values < 0 || !Is(values + 1, "(")) return;
    int end = values + 2;
    while (end < int(FTokens.size()) && !(FTokens[std::size_t(end)].Depth == 0 && Is(end, ")"))) ++end;
    if (end == int(FTokens.size()) || Is(end + 1, ",")) return;
    const int from = FTokens[std::size_t(values) + 1].From, to = FTokens[std::size_t(end)].To;
    if (FPlaces.empty() || FPlaces.front().From < from || FPlaces.back().To > to) return;
    FValuesFrom = from;
    FValuesTo = to;
}

// More than one row needs TakesManyRows, since each further row starts again at FValuesFrom. Two
// rows of "VALUES (:a)" come out as "VALUES (", a of row 0, ")", ", ", "(", a of row 1, ")". What
// follows the group is given once, after the last row.
void TSqlText::Walk(int rows, const std::function<void(QStringView)>& text,
                    const std::function<void(int, int)>& param) const {
    const QStringView whole(FText);
    int at = 0;
    for (int row = 0; row < rows; ++row) {
        if (row > 0) {
            text(u", ");
            at = FValuesFrom;
        }
        for (const TPlace& place : FPlaces) {
            text(whole.mid(at, place.From - at));
            param(place.Param, row);
            at = place.To;
        }
        if (row + 1 < rows) text(whole.mid(at, FValuesTo - at));
    }
    text(whole.mid(at));
}
