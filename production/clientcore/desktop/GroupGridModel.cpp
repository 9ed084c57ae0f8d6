// Sorts, filters, groups and sums a dataset's rows for a group grid.
#include "production/clientcore/desktop/GroupGridModel.h"

#include "platform/base/Formate.h"
#include "platform/data/DataSet.h"
#include "platform/data/Filter.h"

#include <QFontMetrics>
#include <QGuiApplication>
#include <numeric>

namespace {

// Turns a dataset's rows into a tree of groups, records and lines of sums that a tree view can
// show. Build reads the rows, works out sort keys, lets the filters thin the records out, sorts
// the rest into FOrder, and AddLevel then cuts FOrder into groups. A node holds only a range of
// FOrder, not values, so cell texts and sums are read from the dataset when asked for. Model
// indexes carry the node's position in FNodes as their internal id, so they hold only until the
// next Build.
constexpr int FilterListSize = 20;

// Booleans are stored as whole numbers and dates as reals, so both are shut out here by type;
// otherwise they would be summed and aligned to the right.
bool IsNumber(const TField& field) {
    const TCellKind kind = KindOf(field.DataType());
    return (kind == ckWhole && field.DataType() != ftBoolean) || (kind == ckReal && !IsDateType(field.DataType()));
}

// Nothing comes before everything, texts are compared in any letter case.
int Compare(const QVariant& a, const QVariant& b) {
    // Two nulls compare equal, so they fall into one group; against a value, a null gives 0 - 1 =
    // -1 and stands first, or last when the order is descending.
    if (!a.isValid() || !b.isValid()) return int(a.isValid()) - int(b.isValid());
    // This comparison minds letter case; it is Key that folds the texts beforehand.
    if (a.typeId() == QMetaType::QString) return a.toString().compare(b.toString());
    const double x = a.toDouble(), y = b.toDouble();
    return x < y ? -1 : x > y ? 1 : 0;
}

} // namespace

// The nodes stay, so a view can still ask for indexes and row counts, but Text, SummaryValue and
// data return nothing without a dataset.
void TGroupGridModel::Forget() { FDataSet = nullptr; }

void TGroupGridModel::Build(TDataSet* ds) {
    // Every index handed out so far points into FNodes, which is emptied below, so views must be
    // told before it happens.
    beginResetModel();
    FDataSet = ds;
    FFields.clear();
    FRows.clear();
    FOrder.clear();
    FNodes.clear();
    FTop.clear();
    // One list for each column, filled only for those that sort or group. FFields, by contrast,
    // stays empty without a dataset, which is why Title and SummaryValue check its size.
    FKeys.assign(Cols.size(), {});
    if (ds) {
        FRows = ds->VisibleRows();
        for (const TGroupGridColumn& c : Cols) FFields.push_back(ds->FindField(c.FieldName));

        // Groups come first in the order, then what the user sorts by.
        std::vector<int> groups, sorted;
        for (int i = 0; i < int(Cols.size()); ++i) {
            const TGroupGridColumn& c = Cols[std::size_t(i)];
            // A column whose field is missing keeps its place in Cols and FFields, so column
            // numbers still match, but it can neither group nor sort.
            if (!FFields[std::size_t(i)]) continue;
            // A column with both indexes counts only as a grouping one, so it is not compared
            // twice.
            if (c.GroupIndex >= 0)
                groups.push_back(i);
            else if (c.SortIndex >= 0 && c.SortOrder != soNone)
                sorted.push_back(i);
        }
        // Makes a comparison by either index member. The sorts are stable, so columns with the
        // same index keep their order in Cols.
        const auto by = [this](int TGroupGridColumn::*place) {
            return [this, place](int a, int b) { return Cols[std::size_t(a)].*place < Cols[std::size_t(b)].*place; };
        };
        std::stable_sort(groups.begin(), groups.end(), by(&TGroupGridColumn::GroupIndex));
        std::stable_sort(sorted.begin(), sorted.end(), by(&TGroupGridColumn::SortIndex));
        std::vector<int> keys = groups;
        keys.insert(keys.end(), sorted.begin(), sorted.end());
        // Keys are read once for each record, not at each comparison. They cover all rows, also
        // the filtered ones, because FOrder holds positions in FRows and the keys are looked up by
        // these.
        for (int column : keys)
            for (int record = 0; record < int(FRows.size()); ++record)
                FKeys[std::size_t(column)].push_back(Key(record, column));

        FOrder = Passing();
        // The first key column that differs decides. Records equal in all of them keep the
        // dataset's order, as Passing returns them in it and the sort is stable. A grouping column
        // without a sort order counts as ascending.
        std::stable_sort(FOrder.begin(), FOrder.end(), [&](int a, int b) {
            for (int column : keys) {
                const std::vector<QVariant>& values = FKeys[std::size_t(column)];
                if (const int c = Compare(values[std::size_t(a)], values[std::size_t(b)]))
                    return Cols[std::size_t(column)].SortOrder == soDescending ? c > 0 : c < 0;
            }
            return false;
        });
        // The sort has put records with equal group keys side by side, which AddLevel relies on.
        AddLevel(groups, 0, -1, 0, int(FOrder.size()));
    }
    endResetModel();
}

// Gives a double for numbers, a case-folded text for other kinds and an invalid value for null,
// the three forms that Compare knows. Folding puts "Berlin" and "BERLIN" in one group.
QVariant TGroupGridModel::Key(int record, int column) const {
    const TField& field = *FFields[std::size_t(column)];
    const TRowView row = FDataSet->Row(FRows[std::size_t(record)]);
    if (row.IsNull(field.Index())) return {};
    switch (KindOf(field.DataType())) {
    case ckWhole: return double(row.Whole(field.Index()));
    case ckReal: return row.Real(field.Index());
    default: return row.AsString(field.Index()).toCaseFolded();
    }
}

// Returns positions in FRows, in the dataset's order. For the column listLeftOut the ticked values
// are ignored, so that its filter list still offers the values not ticked; its search text applies
// all the same.
std::vector<int> TGroupGridModel::Passing(int listLeftOut) const {
    std::vector<int> records(FRows.size());
    std::iota(records.begin(), records.end(), 0);
    for (int column = 0; column < columnCount(); ++column) {
        const TGroupGridColumn& c = Cols[std::size_t(column)];
        if (!c.Visible || c.GroupIndex >= 0) continue; // without a title its filter could not be seen
        const QString name = c.FieldName.toLower();
        const QString searched = Filters.value(name);
        const QStringList chosen = column == listLeftOut ? QStringList() : Chosen.value(name);
        if (searched.isEmpty() && chosen.isEmpty()) continue;
        // Each column removes records from what the earlier ones left, so a record must pass them
        // all. An empty search text is contained in every text, and ticked values must match the
        // whole cell.
        std::erase_if(records, [&](int record) {
            const QString text = Text(record, column);
            return !text.contains(searched, Qt::CaseInsensitive) ||
                   (!chosen.isEmpty() && !chosen.contains(text, Qt::CaseInsensitive));
        });
    }
    return records;
}

QStringList TGroupGridModel::FilterList(int column) const {
    QStringList values = Chosen.value(Cols[std::size_t(column)].FieldName.toLower());
    if (!FDataSet || !FFields[std::size_t(column)]) return values;
    std::vector<std::pair<QVariant, int>> records;
    // Sorting by key instead of by text puts 2 before 10.
    for (int record : Passing(column)) records.emplace_back(Key(record, column), record);
    std::ranges::stable_sort(records, [](const auto& a, const auto& b) { return Compare(a.first, b.first) < 0; });
    for (const auto& [key, record] : records) {
        if (values.size() >= FilterListSize) break;
        // Values are told apart by their shown text, so different keys that look the same make one
        // entry.
        if (const QString text = Text(record, column); !values.contains(text, Qt::CaseInsensitive)) values << text;
    }
    return values;
}

// Appends a node as the last child of its parent, or at the top for -1, and returns its position
// in FNodes.
int TGroupGridModel::Add(TKind kind, int parent, int from, int to, int column) {
    const int node = int(FNodes.size());
    std::vector<int>& siblings = parent < 0 ? FTop : FNodes[std::size_t(parent)].Children;
    const int place = int(siblings.size());
    // This must come before FNodes grows: siblings may refer into one of its nodes, and push_back
    // can move them all.
    siblings.push_back(node);
    FNodes.push_back({kind, parent, place, from, to, column, {}, {}});
    return node;
}

// Handles one grouping column for the records from..to and calls itself for the next; below the
// last column each record gets its own node. With keys A A B B B in 0..5 the ranges are 0..2 and
// 2..5.
void TGroupGridModel::AddLevel(const std::vector<int>& groups, std::size_t level, int parent, int from, int to) {
    if (level == groups.size()) {
        for (int i = from; i < to; ++i) Add(nkRecord, parent, i, i + 1, -1);
        return;
    }
    const int column = groups[level];
    const std::vector<QVariant>& values = FKeys[std::size_t(column)];
    const auto value = [&](int i) -> const QVariant& { return values[std::size_t(FOrder[std::size_t(i)])]; };
    std::vector<TRange> ranges;
    for (int first = from; first < to; first = ranges.back().second) {
        int last = first + 1;
        while (last < to && Compare(value(first), value(last)) == 0) ++last;
        ranges.emplace_back(first, last);
    }
    // Only the ranges change places, not FOrder, so each still covers its own records.
    SortBySummary(ranges, Cols[std::size_t(column)].SortOrder);

    const bool sums = Options.GroupFooters != gfInvisible && std::ranges::any_of(Cols, [](const TGroupGridColumn& c) {
                          return c.Visible && c.GroupFooter.Kind != skNone;
                      });
    for (const auto& [first, last] : ranges) {
        // The group is kept as a number because the recursive call adds nodes and would leave a
        // reference dangling.
        const int group = Add(nkGroup, parent, first, last, column);
        FNodes[std::size_t(group)].Value = Text(FOrder[std::size_t(first)], column);
        AddLevel(groups, level + 1, group, first, last);
        // Beside its group instead of inside it, the line of sums stays when the group is closed.
        if (sums) Add(nkFooter, Options.GroupFooters == gfAlwaysVisible ? parent : group, first, last, -1);
    }
}

// The first column marked for it gives the sums, while the direction is that of the grouping
// column. A group without a sum compares below any number, and equal sums keep the order by value.
void TGroupGridModel::SortBySummary(std::vector<TRange>& groups, TGridSortOrder order) const {
    const auto by = std::ranges::find_if(
        Cols, [](const TGroupGridColumn& c) { return c.SortByGroupSummary || c.SortByGroupFooterSummary; });
    if (by == Cols.end()) return;
    const TSummaryKind kind = (by->SortByGroupSummary ? by->Group : by->GroupFooter).Kind;
    QHash<int, std::optional<double>> sums; // by the group's first record
    // Ranges do not overlap, so the first position names a group uniquely.
    for (const auto& [from, to] : groups) sums[from] = SummaryValue(int(by - Cols.begin()), kind, from, to);
    std::ranges::stable_sort(groups, [&](const TRange& a, const TRange& b) {
        return order == soDescending ? sums.value(b.first) < sums.value(a.first)
                                     : sums.value(a.first) < sums.value(b.first);
    });
}

QString TGroupGridModel::Text(int record, int column) const {
    const TField* field = FFields[std::size_t(column)];
    // The dataset may have fewer rows now than at the last Build.
    if (!FDataSet || !field || record >= FDataSet->RecordCount()) return {};
    // Records count from 0 here and from 1 for TRowLook. The field takes no row argument, so the
    // look has to stand before its text is read.
    const TRowLook look(*FDataSet, record + 1);
    // Line breaks and runs of blanks become single blanks, so a text fits on one line and
    // GroupPath can use a line break as its separator.
    return field->DisplayText().simplified();
}

std::optional<double> TGroupGridModel::SummaryValue(int column, TSummaryKind kind, int from, int to) const {
    const TField* field = std::size_t(column) < FFields.size() ? FFields[std::size_t(column)] : nullptr;
    if (!FDataSet || !field || kind == skNone) return {};
    // Counts all records, nulls included, and works for fields of any type.
    if (kind == skCount) return to - from;
    if (!IsNumber(*field)) return {};
    double sum = 0, least = 0, most = 0;
    int n = 0;
    for (int i = from; i < to; ++i) {
        const TRowView row = FDataSet->Row(FRows[std::size_t(FOrder[std::size_t(i)])]);
        if (row.IsNull(field->Index())) continue;
        const double v =
            KindOf(field->DataType()) == ckWhole ? double(row.Whole(field->Index())) : row.Real(field->Index());
        // The first value sets both bounds; starting from 0, the least of 5 and 7 would be 0.
        least = n ? std::min(least, v) : v;
        most = n ? std::max(most, v) : v;
        sum += v;
        ++n;
    }
    // Only nulls give no sum at all instead of 0.
    if (n == 0) return {};
    // The average leaves nulls out: 4, null and 8 give 12 / 2 = 6.
    return kind == skSum ? sum : kind == skMin ? least : kind == skMax ? most : sum / n;
}

QString TGroupGridModel::Summary(int column, const TGroupGridColumn::TSummary& summary, int from, int to) const {
    const std::optional<double> value = SummaryValue(column, summary.Kind, from, to);
    if (!value) return {};
    return FormatFloat(summary.Format.isEmpty() ? u"0.##"_s : summary.Format, *value, FormatSettings());
}

bool TGroupGridModel::IsGroup(const QModelIndex& i) const {
    return i.isValid() && FNodes[i.internalId()].Kind == nkGroup;
}

bool TGroupGridModel::IsFooter(const QModelIndex& i) const {
    return i.isValid() && FNodes[i.internalId()].Kind == nkFooter;
}

// Takes a group's index only, as other nodes have no column to name. A group of three may read
// "City: Paris  (3)   Amount 12".
QString TGroupGridModel::GroupText(const QModelIndex& i) const {
    const TNode& node = FNodes[i.internalId()];
    QString text = u"%1: %2  (%3)"_s.arg(Title(node.Column), node.Value).arg(node.To - node.From);
    for (int column = 0; column < int(Cols.size()); ++column)
        if (const QString sum = Summary(column, Cols[std::size_t(column)].Group, node.From, node.To); !sum.isEmpty())
            text += u"   %1 %2"_s.arg(Title(column), sum);
    return text;
}

// Joins the values from the group outwards, such as "Paris\nFrance\n", so equal values under
// different parents stay distinct. Made of texts instead of node numbers, it can be compared
// across a Build.
QString TGroupGridModel::GroupPath(const QModelIndex& i) const {
    QString path;
    for (int node = int(i.internalId()); node >= 0; node = FNodes[std::size_t(node)].Parent)
        path += FNodes[std::size_t(node)].Value + u'\n';
    return path;
}

// A group is added before its children, so outer groups are visited before those inside them.
void TGroupGridModel::ForEachGroup(const std::function<void(const QModelIndex&)>& f) const {
    for (std::size_t node = 0; node < FNodes.size(); ++node)
        if (FNodes[node].Kind == nkGroup) f(createIndex(FNodes[node].Place, 0, quintptr(node)));
}

TBookmark TGroupGridModel::RecordAt(const QModelIndex& i) const {
    if (!i.isValid() || FNodes[i.internalId()].Kind != nkRecord) return {};
    // A record's node covers exactly one place in FOrder, so its start is enough.
    return FRows[std::size_t(FOrder[std::size_t(FNodes[i.internalId()].From)])];
}

QModelIndex TGroupGridModel::IndexOf(const TBookmark& record) const {
    for (std::size_t node = 0; node < FNodes.size(); ++node)
        if (const QModelIndex i = createIndex(FNodes[node].Place, 0, quintptr(node));
            FNodes[node].Kind == nkRecord && RecordAt(i) == record)
            return i;
    return {};
}

QModelIndex TGroupGridModel::index(int row, int column, const QModelIndex& parent) const {
    const std::vector<int>& nodes = parent.isValid() ? FNodes[parent.internalId()].Children : FTop;
    if (row < 0 || row >= int(nodes.size()) || column < 0 || column >= columnCount()) return {};
    return createIndex(row, column, quintptr(nodes[std::size_t(row)]));
}

QModelIndex TGroupGridModel::parent(const QModelIndex& i) const {
    const int node = i.isValid() ? FNodes[i.internalId()].Parent : -1;
    // Place spares a search among the siblings. Parents are always given in column 0, the one that
    // has children.
    return node < 0 ? QModelIndex() : createIndex(FNodes[std::size_t(node)].Place, 0, quintptr(node));
}

int TGroupGridModel::rowCount(const QModelIndex& parent) const {
    if (parent.column() > 0) return 0;
    return int(parent.isValid() ? FNodes[parent.internalId()].Children.size() : FTop.size());
}

QVariant TGroupGridModel::data(const QModelIndex& i, int role) const {
    if (!i.isValid() || !FDataSet) return {};
    const TNode& node = FNodes[i.internalId()];
    const std::size_t column = std::size_t(i.column());
    switch (role) {
    case Qt::DisplayRole:
        return node.Kind == nkRecord   ? Text(FOrder[std::size_t(node.From)], i.column())
               : node.Kind == nkFooter ? Summary(i.column(), Cols[column].GroupFooter, node.From, node.To)
                                       : QString();
    case Qt::TextAlignmentRole:
        // Sums use their column's alignment too and so stand under its numbers.
        return int((FFields[column] && IsNumber(*FFields[column]) ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter);
    case Qt::SizeHintRole:
        if (node.Kind == nkGroup && Options.GroupRowHeight > 0) return QSize(0, Options.GroupRowHeight);
        return QSize(0, QFontMetrics(QGuiApplication::font()).height() + 7);
    case Qt::FontRole: {
        if (node.Kind == nkRecord) return {};
        QFont font;
        font.setBold(true);
        return font;
    }
    default: return {};
    }
}

QString TGroupGridModel::Title(int column) const {
    const TField* field = std::size_t(column) < FFields.size() ? FFields[std::size_t(column)] : nullptr;
    // Without a dataset the field pointer is not followed, and the column's own name serves
    // instead.
    return field && FDataSet ? field->DisplayLabel() : Cols[std::size_t(column)].FieldName;
}

QVariant TGroupGridModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal || section < 0 || section >= columnCount()) return {};
    if (role == Qt::TextAlignmentRole) return int(Qt::AlignLeft | Qt::AlignVCenter);
    if (role != Qt::DisplayRole) return {};
    const TGroupGridColumn& c = Cols[std::size_t(section)];
    // Grouping columns are sorted as well, so they show the arrow too.
    const bool sorted = c.GroupIndex >= 0 || c.SortIndex >= 0;
    return Title(section) + (!sorted || c.SortOrder == soNone ? QString()
                             : c.SortOrder == soAscending     ? u" \u25b2"_s
                                                              : u" \u25bc"_s);
}
