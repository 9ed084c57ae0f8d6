// The rows of a grouping grid as a tree: groups, their rows, and a line of sums at the end of each group.
#pragma once

#include "platform/data/Bookmark.h"
#include "production/clientcore/desktop/GroupGrid.h"

#include <QAbstractItemModel>
#include <QHash>
#include <QStringList>
#include <functional>
#include <optional>

class TGroupGridModel : public QAbstractItemModel {
public:
    std::vector<TGroupGridColumn> Cols; // call Build after a change
    QHash<QString, QString> Filters;    // by field name in lower case
    QHash<QString, QStringList> Chosen; // likewise: the values ticked in the filter lists; none: all pass
    TGroupGridOptions Options;

    void Build(TDataSet* ds); // null: no rows
    void Forget();            // the dataset's rows are others now: nothing is read until Build

    bool IsGroup(const QModelIndex& i) const;
    bool IsFooter(const QModelIndex& i) const;
    QString GroupText(const QModelIndex& i) const;
    QString GroupPath(const QModelIndex& i) const; // names the group as long as its values exist
    void ForEachGroup(const std::function<void(const QModelIndex&)>& f) const;
    TBookmark RecordAt(const QModelIndex& i) const;     // none for a group or its sums
    QModelIndex IndexOf(const TBookmark& record) const; // invalid when it is not shown
    QString Title(int column) const;
    // The column's filter list: at most 20 values, the ticked ones and the first of those that the other filters let pass.
    QStringList FilterList(int column) const;
    QString Total(int column) const { return Summary(column, Cols[std::size_t(column)].Footer, 0, int(FOrder.size())); }
    int RowCount() const { return int(FOrder.size()); } // records that pass the filters

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& i) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return int(Cols.size()); }
    QVariant data(const QModelIndex& i, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    enum TKind { nkRecord, nkGroup, nkFooter };
    struct TNode {
        TKind Kind;
        int Parent, Place; // -1: at the top
        int From, To;      // its records in FOrder
        int Column;        // that groups it
        QString Value;     // of a group
        std::vector<int> Children;
    };
    int Add(TKind kind, int parent, int from, int to, int column);
    void AddLevel(const std::vector<int>& groups, std::size_t level, int parent, int from, int to);
    using TRange = std::pair<int, int>; // from and to in FOrder
    void SortBySummary(std::vector<TRange>& groups, TGridSortOrder order) const;
    std::vector<int> Passing(int listLeftOut = -1) const; // records that pass the filters
    QVariant Key(int record, int column) const;           // what the record is sorted by
    QString Text(int record, int column) const;
    std::optional<double> SummaryValue(int column, TSummaryKind kind, int from, int to) const;
    QString Summary(int column, const TGroupGridColumn::TSummary& summary, int from, int to) const;

    TDataSet* FDataSet = nullptr;
    std::vector<TField*> FFields;             // by column; null when there is none
    std::vector<TBookmark> FRows;             // of the dataset's view
    std::vector<int> FOrder;                  // indexes into FRows
    std::vector<std::vector<QVariant>> FKeys; // by column that sorts or groups, then by index into FRows
    std::vector<TNode> FNodes;
    std::vector<int> FTop;
};
