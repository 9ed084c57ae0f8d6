// Reads the sources of the sample plant.
#include "samples/SourceTables.h"

#include "platform/base/Exception.h"
#include "platform/base/TextRules.h"

#include <QFile>
#include <QRegularExpression>

namespace {

// Turns the text of a source file into tables whose empty cells are filled by rules.
// ReadSourceTables collects rows and rules line by line; ReadRule makes a pattern and a list of
// assignments from a rule, and Apply runs these over the rows once the table is complete. Rules
// therefore reach rows above and below them, and work in the order in which they stand.
struct TRule {
    QRegularExpression Rows;
    QStringList Values; // "Column=value"
};

TRule ReadRule(const QString& text) {
    QStringList values = text.split(u'|'), names;
    for (const QString& name : values.takeFirst().split(u' ', Qt::SkipEmptyParts)) {
        QString pattern = QRegularExpression::escape(name).replace(u"\\*"_s, u"[^,]*"_s);
        // A name without a comma accepts whatever the second column holds: "T*" becomes
        // "T[^,]*,.*". With a comma both columns must fit, so "*," takes only rows whose second
        // column is empty.
        names << (name.contains(u',') ? pattern : pattern + u",.*"_s);
    }
    return {QRegularExpression(u"^(%1)$"_s.arg(names.join(u'|')), QRegularExpression::DotMatchesEverythingOption),
            values};
}

void Apply(const TRule& rule, TSourceTable& table) {
    static const QRegularExpression Other(u"^\\[(\\w+)\\](.*)$"_s);
    for (const QString& assignment : rule.Values) {
        // Looked up before the rows are visited, because a missing column lengthens each row,
        // which could invalidate a reference to a cell.
        const int column = table.Column(assignment.section(u'=', 0, 0));
        const QString value = assignment.section(u'=', 1);
        for (QStringList& row : table.Rows) {
            // Matched anew for each assignment, so a value that an earlier one put into the first
            // two columns already counts here.
            if (!rule.Rows.match(row[0] + u',' + row.value(1)).hasMatch()) continue;
            QString& cell = row[column];
            if (value.startsWith(u'+')) {
                // "+4" makes 9 of 5. Empty cells, text and 0 all read as 0 and stay as they are.
                if (const double number = cell.toDouble()) cell = QString::number(number + value.toDouble());
            } else if (cell.isEmpty()) {
                const QRegularExpressionMatch other = Other.match(value);
                // In a row with Cod "COL", "[Cod].x" gives "COL.x". The other column is read as it
                // stands now, so a rule that fills it has to come earlier.
                cell = other.hasMatch() ? table.Cell(row, other.captured(1)) + other.captured(2) : value;
            }
        }
    }
}

} // namespace

// A new column gets an empty cell in each row, which keeps the rows as long as Columns; Cell
// relies on that when it indexes a row.
int TSourceTable::Column(const QString& name) {
    for (int i = 0; i < Columns.size(); ++i)
        if (SameName(Columns[i], name)) return i;
    Columns << name;
    for (QStringList& row : Rows) row << QString();
    return int(Columns.size()) - 1;
}

QString TSourceTable::Cell(const QStringList& row, const QString& column) const {
    for (int i = 0; i < Columns.size(); ++i)
        if (SameName(Columns[i], column)) return row[i];
    throw Exception(Name + u" has no column "_s + column);
}

QString ReadSourceText(const QString& file) {
    QFile f(QStringLiteral(NV_SAMPLES "sources/") + file);
    if (!f.open(QIODevice::ReadOnly)) throw Exception(f.fileName() + u": "_s + f.errorString());
    return QString::fromUtf8(f.readAll());
}

std::vector<TSourceTable> ReadSourceTables(const QString& file, const TCompleteText& complete) {
    QString text = ReadSourceText(file);
    if (complete) text = complete(std::move(text));
    std::vector<TSourceTable> tables;
    std::vector<TRule> rules;
    // Must run before the next table is added, as the rules go to tables.back().
    const auto finish = [&] {
        for (const TRule& rule : rules) Apply(rule, tables.back());
        rules.clear();
    };
    for (QString line : text.split(u'\n')) {
        if (line.isEmpty() || line.startsWith(u"//"_s)) continue;
        if (line.startsWith(u'@')) {
            finish();
            tables.push_back({line.section(u' ', 0, 0).mid(1), line.section(u' ', 1).split(u'|'), {}});
            continue;
        }
        // Done after the text was split into lines, so a break inside a cell does not end its row.
        line.replace(u"\\n"_s, u"\n"_s);
        if (line.startsWith(u"* "_s)) {
            rules.push_back(ReadRule(line.mid(2)));
            continue;
        }
        QStringList cells = line.split(u'|');
        if (tables.empty() || cells.size() > tables.back().Columns.size())
            throw Exception(file + u" has a row that is longer than its table: "_s + line);
        while (cells.size() < tables.back().Columns.size()) cells << QString();
        tables.back().Rows.push_back(std::move(cells));
    }
    // No "@" follows the last table, so its rules are applied here.
    finish();
    return tables;
}
