// Summing the values of a cross table and laying out its grid.
#include "platform/report/engine/frxCrossTable.h"

#include "platform/data/Cell.h"
#include "platform/report/frxReport.h"
#include "platform/report/text/frxTextLayout.h"
#include "platform/script/ScriptOps.h"

#include <QRegularExpression>
#include <numeric>

namespace {
// Adds up records under a tree of row values and a tree of column values, then turns both trees
// into the lines of a grid that is printed in pieces. Add comes first, once for a record, and
// fills the totals along with the cells. Lay then sorts the trees into Lines and Headers,
// measures, and splits the columns into FParts; RowsWithin and Part read the sizes it leaves.
// Inside Lay the row headers take their width first, the cells get the rest, and the column
// headers are measured for the finished parts.
constexpr int MostLevels = 50;
constexpr double WidestColumn = 200; // pixels; a longer text takes several lines

int LevelsOf(const QString& fields) {
    const qsizetype levels = TfrxCrossView::FieldList(fields).size();
    if (levels > MostLevels) throw Exception(u"too many levels"_s);
    return int(levels);
}

// Null first, then numbers and dates, then texts: in the order of the user's language when that is given.
int Compare(const ScriptValue& a, const ScriptValue& b, const QCollator* language = nullptr) {
    // An empty text ranks with null, so both share one node and one header. Conditions, numbers
    // and dates share rank 1 and are compared as reals.
    const auto rank = [](const ScriptValue& value) {
        switch (value.Kind()) {
        case ScriptValue::kBool:
        case ScriptValue::kInt:
        case ScriptValue::kReal:
        case ScriptValue::kDate: return 1;
        case ScriptValue::kText: return value.Text().isEmpty() ? 0 : 2;
        default: return 0;
        }
    };
    if (const int difference = rank(a) - rank(b); difference != 0 || rank(a) == 0) return difference;
    if (rank(a) == 1) return CompareReals(a.ToDouble(), b.ToDouble());
    return language ? language->compare(a.Text(), b.Text()) : CompareTexts(a.Text(), b.Text());
}

// Null for what is no number; true conditions are counted.
ScriptValue Summand(const ScriptValue& value) {
    if (value.Kind() == ScriptValue::kBool) return int(value.ToBool());
    return value.Kind() == ScriptValue::kInt || value.Kind() == ScriptValue::kReal ? value : ScriptValue();
}

bool IsUpright(const TfrxMemoView& memo) { return std::abs(memo.Rotation % 180) == 90; }

QSizeF SizeInOneLine(TfrxMemoView memo) {
    memo.WordWrap = false;
    const TfrxTextLayout layout = memo.Layout();
    const QSizeF size(std::ceil(layout.TextWidth() + 0.5) + 2 * memo.GapX, layout.Height() + 2 * memo.GapY);
    return IsUpright(memo) ? size.transposed() : size;
}

// A text wider than that is broken between words.
double WidthOf(const TfrxMemoView& memo, double most) {
    const double width = SizeInOneLine(memo).width();
    if (width <= most || IsUpright(memo)) return width;
    TfrxMemoView words(memo);
    words.Text.replace(u' ', u'\n');
    // With most 200, a text of 500 whose longest word takes 80 gets 200; if that word takes 230
    // the result is 230, so that the word stays whole.
    return std::max(most, SizeInOneLine(words).width());
}

double HeightOf(TfrxMemoView memo, double width) {
    if (width <= 0) return 0;
    memo.Width = width;
    return std::ceil(memo.CalcHeight());
}

using TRange = TfrxCrossTable::TRange;

double Sum(const std::vector<double>& sizes, TRange range) {
    return std::accumulate(sizes.begin() + range.From, sizes.begin() + range.To, 0.0);
}
double Sum(const std::vector<double>& sizes) { return Sum(sizes, {0, int(sizes.size())}); }

// Makes sizes that stand beside each other large enough for what reaches over them.
void Widen(std::vector<double>& sizes, TRange range, double needed) {
    // Sizes 50 and 70 under a header of 150 lack 30 and become 65 and 85. Sizes that already
    // suffice are left as they are.
    const double missing = needed - Sum(sizes, range);
    for (int i = range.From; i < range.To && missing > 0; ++i) sizes[std::size_t(i)] += missing / range.Count();
}

// The places of the lines between and around cells of these sizes.
std::vector<double> Edges(double first, const std::vector<double>& sizes) {
    // There is one edge more than sizes: 50 and 70 from 0 give 0, 50, 120. So the To of a range is
    // the index of its far edge.
    std::vector<double> edges{first};
    for (double size : sizes) edges.push_back(edges.back() + size);
    return edges;
}

// A design without AutoSize says itself how large its cells are.
void Fix(double& size, double designed) {
    if (designed > 0) size = designed;
}

// The views of one part of the table.
class TGrid {
public:
    explicit TGrid(const TfrxCrossView& cross) : FCross(cross) {}

    // Copies the look, since callers pass temporaries, and replaces its place and size by those of
    // the grid. Ranges without extent are dropped here, so callers need not check for them.
    void Put(const TfrxView& look, const std::vector<double>& x, TRange columns, const std::vector<double>& y,
             TRange rows) {
        const double left = x[std::size_t(columns.From)], top = y[std::size_t(rows.From)];
        const double width = x[std::size_t(columns.To)] - left, height = y[std::size_t(rows.To)] - top;
        if (width <= 0 || height <= 0 || !look.Visible) return;
        TfrxView& view = *Views.emplace_back(look.Copy());
        view.Name = FCross.Name;
        view.Left = left, view.Top = top, view.Width = width, view.Height = height;
        view.Printable = FCross.Printable, view.Visibility = FCross.Visibility;
    }

    std::vector<std::unique_ptr<TfrxView>> Views;

private:
    const TfrxCrossView& FCross;
};

// "City" of both City and <Clients."City">.
QString NameOfField(const QString& field) {
    static const QRegularExpression quoted(uR"x(^<?[^"]*\."([^"]+)">?$)x"_s);
    const QRegularExpressionMatch match = quoted.match(field.trimmed());
    return match.hasMatch() ? match.captured(1) : field.trimmed();
}

QString NamesOfFields(const QString& fields) {
    QStringList names;
    for (const QString& field : TfrxCrossView::FieldList(fields)) names << NameOfField(field);
    return names.join(u", "_s);
}
} // namespace

// ---- Sums

TfrxCrossTable::TfrxCrossTable(const TfrxCrossView& cross, TfrxReport& report, std::function<void(qint64)> spend)
    : FCross(cross), FReport(report), FSpend(std::move(spend)), FFields(std::max(1, LevelsOf(cross.CellFields))) {
    FRows.Levels = LevelsOf(cross.RowFields);
    FColumns.Levels = LevelsOf(cross.ColumnFields);
    for (TAxis* axis : {&FRows, &FColumns}) axis->Headers.resize(std::size_t(axis->Levels));
}

bool TfrxCrossTable::TAxis::TLess::operator()(const TKey& a, const TKey& b) const {
    // The parent node is compared first, so the same city under two countries gets two nodes. The
    // user's language comes in later, when Arrange sorts.
    return a.first != b.first ? a.first < b.first : Compare(a.second, b.second) < 0;
}

// Returns Levels + 1 nodes, from the root 0 down to the innermost value, and adds the unknown
// ones. A first record may give {0, 1, 2} and another city of the same country {0, 1, 3}. Needs at
// least Levels values.
std::vector<int> TfrxCrossTable::TAxis::Path(const TValues& values) {
    std::vector<int> path{0};
    for (int level = 0; level < Levels; ++level) {
        const ScriptValue& value = values[std::size_t(level)];
        // The number of a new node is the size of Nodes before the push. Nodes are linked by
        // number because a push can move them in memory.
        const auto [known, isNew] = Known.try_emplace({path.back(), value}, int(Nodes.size()));
        if (isNew) {
            Nodes[std::size_t(path.back())].Children.push_back(known->second);
            Nodes.push_back({value, level + 1, {}});
        }
        path.push_back(known->second);
    }
    return path;
}

// Finds the headers that touch these lines, even partly, from the innermost level outwards;
// Heights relies on that order. The binary search needs each level sorted by lines, as Arrange
// leaves it. For lines from 3 on, a header over {0, 3} is skipped and one over {2, 5} is found.
std::vector<const TfrxCrossTable::TAxis::THeader*> TfrxCrossTable::TAxis::HeadersOf(TRange lines) const {
    std::vector<const THeader*> found;
    for (auto level = Headers.rbegin(); level != Headers.rend(); ++level) {
        auto header = std::ranges::upper_bound(*level, lines.From, {}, [](const THeader& h) { return h.Lines.To; });
        for (; header != level->end() && header->Lines.From < lines.To; ++header) found.push_back(&*header);
    }
    return found;
}

// Adds one record to its cell and to the totals above it: each node of the row path with each node
// of the column path. Two row levels and one column level make 3 * 2 = 6 places. There must be no
// more cellValues than FFields.
void TfrxCrossTable::Add(const TValues& rowValues, const TValues& columnValues, const TValues& cellValues) {
    ScriptPlainContext context;
    const std::vector<int> rows = FRows.Path(rowValues), columns = FColumns.Path(columnValues);
    const qsizetype before = FSums.size();
    for (int row : rows) {
        for (int column : columns) {
            // The row node takes the upper 32 bits and the column node the lower; Cell builds the
            // same key. The reference is used up before the next insertion, which could make it
            // invalid.
            std::vector<TSum>& sums = FSums[quint64(row) << 32 | quint64(column)];
            sums.resize(std::size_t(FFields));
            // Texts and dates are listed in the innermost cell and left out of totals. On an axis
            // without levels the path is just the root, which then counts as innermost.
            const bool isTotal = row != rows.back() || column != columns.back();
            for (std::size_t field = 0; field < cellValues.size(); ++field) {
                const ScriptValue& value = cellValues[field];
                const ScriptValue summand = Summand(value);
                auto& [sum, listed] = sums[field];
                // The sum stays null until the first number, so that Cell can show nothing instead
                // of 0.
                if (!summand.IsNull())
                    ScriptOps::Add(sum, sum.IsNull() ? 0 : sum, summand, context);
                else if (!isTotal && !value.IsNull())
                    listed.push_back(value);
            }
        }
    }
    // Six new places with 2 fields cost 1 + 12 = 13; a record that meets known places costs 1.
    FSpend(1 + (FSums.size() - before) * FFields);
}

// ---- The look of cells

// What the design does not say: framed cells, with the numbers at the right.
TfrxMemoView TfrxCrossTable::Look(TfrxCrossPart part, int index) const {
    const std::vector<TfrxMemoView>& looks = FCross.Looks[part];
    if (!looks.empty()) {
        // An index beyond the looks takes the last one, so a single look can serve several levels
        // or fields.
        TfrxMemoView memo(looks[std::min(std::size_t(index), looks.size() - 1)]);
        if (memo.ParentFont) memo.Font = FCross.Font;
        return memo;
    }
    TfrxMemoView memo;
    memo.Font = FCross.Font;
    memo.Frame.Typ = {ftLeft, ftRight, ftTop, ftBottom};
    memo.GapX = memo.GapY = 3;
    memo.VAlign = vaCenter;
    memo.HAlign = part == cpCell ? haRight : part == cpColumn || part == cpColumnTotal ? haCenter : haLeft;
    return memo;
}

TfrxMemoView TfrxCrossTable::Header(const TAxis& axis, const TAxis::THeader& header) const {
    const bool ofRow = &axis == &FRows;
    if (header.IsTotal) {
        TfrxMemoView memo = Look(ofRow ? cpRowTotal : cpColumnTotal, header.Levels.From);
        if (memo.Text.isEmpty()) memo.Text = u"Total"_s;
        return memo;
    }
    TfrxMemoView memo = Look(ofRow ? cpRow : cpColumn, header.Levels.From);
    memo.ShowValue(axis.Nodes[std::size_t(header.Node)].Value, FReport);
    return memo;
}

// Lines holds node numbers. The line of a total holds the node it sums up, for which Add has kept
// sums too, so cells and totals are read alike.
TfrxMemoView TfrxCrossTable::Cell(int row, int column, int field) const {
    const int rowNode = FRows.Lines[std::size_t(row)], columnNode = FColumns.Lines[std::size_t(column)];
    TfrxMemoView memo = Look(cpCell, field);
    memo.Text.clear();

    const auto sums = FSums.constFind(quint64(rowNode) << 32 | quint64(columnNode));
    if (sums == FSums.cend()) return memo;
    const auto& [sum, listed] = (*sums)[std::size_t(field)];
    QStringList lines;
    const auto show = [&](const ScriptValue& value) {
        memo.ShowValue(value, FReport);
        if (!memo.Text.isEmpty()) lines << memo.Text;
    };
    for (const ScriptValue& value : listed) show(value);
    if (!sum.IsNull()) show(sum);
    memo.Text = lines.join(u"\r\n"_s);
    return memo;
}

TfrxMemoView TfrxCrossTable::Title(int level, const QString& fields) const {
    TfrxMemoView memo = Look(cpCorner, level);
    memo.Text = NamesOfFields(fields);
    return memo;
}

// Beside the cells when they have several fields.
TfrxMemoView TfrxCrossTable::FieldName(int field) const {
    TfrxMemoView memo = Look(cpRow, FRows.Levels);
    memo.Text = NameOfField(TfrxCrossView::FieldList(FCross.CellFields).value(field));
    return memo;
}

// ---- The grid

// Puts the values below a node in order, and makes their lines and headers.
void TfrxCrossTable::Arrange(TAxis& axis, int node) {
    // Take France with Lyon and Paris, and totals shown: the lines are Lyon 0, Paris 1, the total
    // of France 2 and that of the table 3. The header of France covers lines {0, 3} on level 0,
    // its total {2, 3} on level 1, and the last total {3, 4} over levels {0, 2}.
    const int level = axis.Nodes[std::size_t(node)].Level;
    const auto line = [&] { return int(axis.Lines.size()); };
    // An axis without fields ends here at once, with the root as its one line.
    if (level == axis.Levels) return axis.Lines.push_back(node);

    const auto value = [&](int child) -> const ScriptValue& { return axis.Nodes[std::size_t(child)].Value; };
    // The reference survives the recursion, which adds to Lines and Headers but not to Nodes.
    std::vector<int>& children = axis.Nodes[std::size_t(node)].Children;
    std::ranges::stable_sort(children, [&](int a, int b) { return Compare(value(a), value(b), &FLanguage) < 0; });
    for (int child : children) {
        const int first = line();
        Arrange(axis, child);
        axis.Headers[std::size_t(level)].push_back({{level, level + 1}, {first, line()}, child, false});
    }
    if (!(&axis == &FRows ? FCross.ShowRowTotal : FCross.ShowColumnTotal)) return;
    // Nothing stands beneath a total, so its header reaches to the innermost level. Its line holds
    // this node itself, by which Cell finds the sums.
    axis.Headers[std::size_t(level)].push_back({{level, axis.Levels}, {line(), line() + 1}, node, true});
    axis.Lines.push_back(node);
}

void TfrxCrossTable::Lay(double width) {
    if (FSums.isEmpty()) return; // no data
    Arrange(FRows, 0);
    Arrange(FColumns, 0);
    FSpend(qint64(FRows.Lines.size()) * qint64(FColumns.Lines.size()) * FFields);

    if (FCross.ShowRowHeader) {
        // With a width of 400 and two levels the share is 100. Headers of 200 and 200 would leave
        // no room, so they are measured again with 100 as the limit and their texts take more
        // lines.
        const double share = width / (FRows.Levels + 2); // for one column to have room beside the headers
        MeasureRowHeaders(WidestColumn);
        if (Sum(FHeaderWidths) + share > width) MeasureRowHeaders(std::max(20.0, share));
    }
    const double room = width - Sum(FHeaderWidths);
    MeasureCells(std::clamp(room, 20.0, WidestColumn));
    double used = 0;
    for (int column = 0; column < int(FWidths.size()); ++column) {
        used += FWidths[std::size_t(column)];
        // With a room of 300, three columns of 120 give the parts {0, 2} and {2, 3}. A column
        // wider than the room still gets a part, alone.
        if (column == 0 || used > room) {
            FParts.push_back({column, column});
            used = FWidths[std::size_t(column)];
        }
        FParts.back().To = column + 1;
    }
    if (FCross.ShowColumnHeader) MeasureColumnHeaders();
}

void TfrxCrossTable::MeasureRowHeaders(double most) {
    const bool namesFields = FFields > 1;
    // Lay may call this twice, and Widen does not shrink, so the first result has to be cleared.
    FHeaderWidths.assign(std::size_t(FRows.Levels + namesFields), 0);
    for (int level = 0; level < FRows.Levels && HasCorner(); ++level)
        FHeaderWidths[std::size_t(level)] = WidthOf(RowTitle(level), most);
    for (int field = 0; field < FFields && namesFields; ++field)
        FHeaderWidths.back() = std::max(FHeaderWidths.back(), WidthOf(FieldName(field), most));
    // Headers on one level go first; a total over several levels then adds just what is still
    // missing. The other way round, space shared out evenly in advance could make the columns too
    // wide.
    for (bool spanning : {false, true})
        for (const TAxis::THeader* header : FRows.HeadersOf({0, RowCount()}))
            if (spanning == (header->Levels.Count() > 1))
                Widen(FHeaderWidths, header->Levels, WidthOf(Header(FRows, *header), most));
    for (int level = 0; level < FRows.Levels && !FCross.AutoSize; ++level)
        Fix(FHeaderWidths[std::size_t(level)], Look(cpRow, level).Width);
    // Heights depend on where the texts break, so they wait for the final widths.
    for (std::vector<TAxis::THeader>& level : FRows.Headers)
        for (TAxis::THeader& header : level)
            header.Height = HeightOf(Header(FRows, header), Sum(FHeaderWidths, header.Levels));
}

void TfrxCrossTable::MeasureCells(double most) {
    struct TWide { // has to be broken into lines when its column's width is known
        double& Height;
        int Row, Column, Field;
    };
    std::vector<TWide> wide;
    const int rows = int(FRows.Lines.size()), columns = int(FColumns.Lines.size());
    FWidths.assign(std::size_t(columns), 10);
    // TWide refers to places in this vector, so it must keep its size until the loop over wide is
    // done. It has one height for each field of each row: with 3 fields, field 1 of row 2 is at 7.
    FHeights.assign(std::size_t(rows * FFields), 0);
    for (int row = 0; row < rows; ++row) {
        FSpend(0);
        for (int field = 0; field < FFields; ++field) {
            double& height = FHeights[std::size_t(row * FFields + field)];
            for (int column = 0; column < columns; ++column) {
                const TfrxMemoView memo = Cell(row, column, field);
                // Cells without text count too, so an empty row is still one line high.
                height = std::max(height, memo.Font.Pixels() + memo.LineSpacing + 2 * memo.GapY);
                if (memo.Text.isEmpty()) continue;
                const QSizeF size = SizeInOneLine(memo);
                double& width = FWidths[std::size_t(column)];
                width = std::max(width, size.width() > most ? WidthOf(memo, most) : size.width());
                // Later rows and the headers may widen this column, and the text would then need
                // fewer lines. Its height is therefore taken at the end.
                if (size.width() > most)
                    wide.push_back({height, row, column, field});
                else
                    height = std::max(height, size.height());
            }
        }
    }
    for (bool spanning : {false, true})
        for (const TAxis::THeader* header : FColumns.HeadersOf({0, columns}))
            if (FCross.ShowColumnHeader && spanning == (header->Lines.Count() > 1))
                Widen(FWidths, header->Lines, WidthOf(Header(FColumns, *header), most));
    // Has to come before the loop over wide, which breaks the texts at these widths.
    for (int column = 0; column < columns && !FCross.AutoSize; ++column)
        Fix(FWidths[std::size_t(column)], Look(cpCell, 0).Width);
    for (const TWide& cell : wide)
        cell.Height =
            std::max(cell.Height, HeightOf(Cell(cell.Row, cell.Column, cell.Field), FWidths[std::size_t(cell.Column)]));
    for (int i = 0; i < rows * FFields && !FCross.AutoSize; ++i)
        Fix(FHeights[std::size_t(i)], Look(cpCell, i % FFields).Height);
}

// High enough for the texts in every part.
void TfrxCrossTable::MeasureColumnHeaders() {
    // Entry 0 belongs to the titles and stays 0 without ShowTitle; the column levels start at 1.
    const TRange levels{1, 1 + FColumns.Levels};
    FHeaderHeights.assign(std::size_t(levels.To), 0);
    // A header that reaches over several parts is printed in each of them, over fewer columns,
    // where its text may need more lines. The greatest need of the parts counts.
    for (const TRange& part : FParts) {
        if (FCross.ShowTitle)
            FHeaderHeights[0] = std::max({FHeaderHeights[0], HeightOf(Title(0, FCross.CellFields), Sum(FHeaderWidths)),
                                          HeightOf(Title(0, FCross.ColumnFields), Sum(FWidths, part))});
        for (bool spanning : {false, true})
            for (const TAxis::THeader* header : FColumns.HeadersOf(part))
                if (spanning == (header->Levels.Count() > 1))
                    Widen(FHeaderHeights, {1 + header->Levels.From, 1 + header->Levels.To},
                          HeightOf(Header(FColumns, *header), Sum(FWidths, header->Lines.Within(part))));
    }
    // A row title stands beside all column levels, so what it still lacks is shared among them.
    for (int level = 0; level < FRows.Levels && HasCorner(); ++level)
        Widen(FHeaderHeights, levels, HeightOf(RowTitle(level), FHeaderWidths[std::size_t(level)]));
    for (int level = 0; level < FColumns.Levels && !FCross.AutoSize; ++level)
        Fix(FHeaderHeights[std::size_t(1 + level)], Look(cpColumn, level).Height);
}

// ---- Printing in parts

// The last row below a header that needs more height than its rows in this part gets the rest.
std::vector<double> TfrxCrossTable::Heights(TRange rows) const {
    std::vector<double> heights(FHeights.begin() + rows.From * FFields, FHeights.begin() + rows.To * FFields);
    if (!FCross.AutoSize) return heights;
    // A header of 60 over two rows of 20 adds 20 to the second. Inner headers come first, so an
    // outer one counts what they have added. A header cut by the end of rows needs its full height
    // in either piece, so heights hold for this range alone.
    for (const TAxis::THeader* header : FRows.HeadersOf(rows)) {
        const TRange lines = header->Lines.Within(rows);
        const TRange covered{(lines.From - rows.From) * FFields, (lines.To - rows.From) * FFields};
        heights[std::size_t(covered.To - 1)] += std::max(0.0, header->Height - Sum(heights, covered));
    }
    return heights;
}

int TfrxCrossTable::RowsWithin(int from, double height) const {
    const double room = height - Sum(FHeaderHeights);
    int to = from;
    // The cells alone give an upper limit, since Heights does not return less than they need.
    for (double used = 0; to < RowCount(); ++to)
        if ((used += Sum(FHeights, {to * FFields, (to + 1) * FFields})) > room) break;
    int fitting = from; // headers may need more height than the cells beside them
    while (fitting < to) {
        // Rounds up: with fitting 3 and to 4 the middle is 4. Rounding down would try 3 again and
        // never end. Halving works because one more row does not lower the total height.
        const int middle = to - (to - fitting) / 2;
        if (Sum(Heights({from, middle})) <= room)
            fitting = middle;
        else
            to = middle - 1;
    }
    return fitting;
}

// Places are counted from the corner of this piece. headerX and headerY hold the edges of the
// headers, which are repeated in each piece; x and y start where those end, so x[0] is the left
// edge of columns.From.
TfrxPrintedBand TfrxCrossTable::Part(TRange rows, TRange columns) const {
    const std::vector<double> headerX = Edges(0, FHeaderWidths), headerY = Edges(0, FHeaderHeights),
                              x = Edges(headerX.back(), {FWidths.begin() + columns.From, FWidths.begin() + columns.To}),
                              y = Edges(headerY.back(), Heights(rows));
    const TRange allX{0, columns.Count()}, rowHeaders{0, int(FHeaderWidths.size())},
        columnHeaders{1, int(FHeaderHeights.size())};
    TGrid grid(FCross);
    if (FCross.ShowColumnHeader) {
        if (FCross.ShowTitle) {
            // Without row headers rowHeaders is {0, 0}, and Put drops this title for having no
            // width.
            grid.Put(Title(0, FCross.CellFields), headerX, rowHeaders, headerY, {0, 1});
            grid.Put(Title(0, FCross.ColumnFields), x, allX, headerY, {0, 1});
        }
        for (int level = 0; level < FRows.Levels && HasCorner(); ++level)
            grid.Put(RowTitle(level), headerX, {level, level + 1}, headerY, columnHeaders);
        // Fills the corner above the column of field names with an empty cell.
        if (HasCorner() && FFields > 1)
            grid.Put(Title(FRows.Levels, {}), headerX, {FRows.Levels, FRows.Levels + 1}, headerY, columnHeaders);
        for (const TAxis::THeader* header : FColumns.HeadersOf(columns)) {
            // Lines {2, 6} in a part {4, 8} are cut to {4, 6}, which is {0, 2} among the edges in
            // x.
            const TRange lines = header->Lines.Within(columns);
            grid.Put(Header(FColumns, *header), x, {lines.From - columns.From, lines.To - columns.From}, headerY,
                     {1 + header->Levels.From, 1 + header->Levels.To});
        }
    }
    // The empty range finds no header, which leaves the row headers out.
    for (const TAxis::THeader* header : FRows.HeadersOf(FCross.ShowRowHeader ? rows : TRange())) {
        const TRange lines = header->Lines.Within(rows);
        grid.Put(Header(FRows, *header), headerX, header->Levels, y,
                 {(lines.From - rows.From) * FFields, (lines.To - rows.From) * FFields});
    }
    for (int row = rows.From; row < rows.To; ++row) {
        for (int field = 0; field < FFields; ++field) {
            const int line = (row - rows.From) * FFields + field;
            if (FCross.ShowRowHeader && FFields > 1)
                grid.Put(FieldName(field), headerX, {FRows.Levels, FRows.Levels + 1}, y, {line, line + 1});
            for (int column = 0; column < columns.Count(); ++column)
                grid.Put(Cell(row, columns.From + column, field), x, {column, column + 1}, y, {line, line + 1});
        }
    }
    // The border is a single cell around the whole piece, headers included, and comes last in
    // Views.
    if (FCross.Border) {
        TfrxView border;
        border.Frame = FCross.Frame;
        border.Frame.Typ = {ftLeft, ftRight, ftTop, ftBottom};
        grid.Put(border, {0, x.back()}, {0, 1}, {0, y.back()}, {0, 1});
    }
    return {std::move(grid.Views), y.back()};
}
