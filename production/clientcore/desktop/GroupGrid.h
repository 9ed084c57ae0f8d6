// A table for reading long lists: rows sorted and grouped by any columns, with sums below groups and below the whole, and a
// search text over every column. It shows the rows of any dataset and never moves or changes it.
//
// A click on a title sorts, with Ctrl by several columns; its menu filters by values, groups, sums and hides columns.
#pragma once

#include "platform/data/DataSource.h"

#include <QString>
#include <QWidget>
#include <memory>
#include <vector>

class TDataSet;
class TField;

// Numbers as layouts store them.
enum TSummaryKind { skNone, skSum, skMin, skMax, skCount, skAverage };
enum TGridSortOrder { soNone, soAscending, soDescending };
enum TGridLines { glBoth, glNone, glVertical, glHorizontal };
enum TGroupFooters { gfInvisible, gfVisibleWhenExpanded, gfAlwaysVisible };
enum TGroupRowStyle { grsStandard, grsFlat };

// How the table as a whole looks.
struct TGroupGridOptions {
    TGridLines GridLines = glVertical;
    TGroupFooters GroupFooters = gfAlwaysVisible;
    bool GroupFooterMultiSummaries = true; // only kept for the layout: a column has one sum below a group
    int GroupRowHeight = 0;                // pixels; 0: as other rows
    TGroupRowStyle GroupRowStyle = grsStandard;
};

struct TGroupGridColumn {
    QString FieldName;
    int Width = 70;
    bool Visible = true;
    int GroupIndex = -1; // place among the grouping columns; -1: none
    int SortIndex = -1;  // place among the sorting columns; -1: none
    TGridSortOrder SortOrder = soNone;
    struct TSummary {
        TSummaryKind Kind = skNone;
        QString Format; // as in TField::DisplayFormat; empty: as the number needs it
    };
    TSummary Footer{}, GroupFooter{}, Group{}; // below the table, below each group, in the group's title
    // Groups stand in the order of this column's sum instead of their own values.
    bool SortByGroupFooterSummary = false, SortByGroupSummary = false;
};

class TGroupGrid : public QWidget, private IDataListener {
public:
    explicit TGroupGrid(QWidget* parent = nullptr);
    ~TGroupGrid() override;

    TDataSource* DataSource() const { return FDataSource; } // not owned
    void SetDataSource(TDataSource* source);
    TDataSet* DataSet() const; // null unless it is open

    // In the order on the screen. Those without field stay out; none given: one for each visible field.
    std::vector<TGroupGridColumn> Columns() const;
    void SetColumns(const std::vector<TGroupGridColumn>& columns);
    int DefaultWidth(const TField* field) const; // null: that of an unknown one

    bool FooterVisible() const;
    void SetFooterVisible(bool v);
    bool GroupBoxVisible() const; // the line that names the grouping columns
    void SetGroupBoxVisible(bool v);
    const TGroupGridOptions& OptionsView() const;
    void SetOptionsView(const TGroupGridOptions& options);

    void SetFilter(const QString& fieldName, const QString& text); // rows that hold the text, in any letter case
    // What the screen shows, line by line, its cells joined by "|"; for export and copying.
    QStringList Lines() const;

private:
    struct TPrivate;

    void DataChange(TField* field) override;
    void StateChange() override { DataChange(nullptr); }
    void SourceGone() override;

    TDataSource* FDataSource = nullptr;
    const std::unique_ptr<TPrivate> d;
};
