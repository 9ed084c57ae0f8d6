// The data grid of the desktop programs: shows the rows of any dataset as a table and lets the user walk, edit and mark
// them and arrange the columns. Only the rows on the screen are read, so tens of thousands scroll as fast as ten.
//
//     TDBGrid* grid = new TDBGrid(this);
//     grid->SetDataSource(&dsOferte); // one column for every visible field, as soon as the dataset is open
//     grid->SetReadOnly(true);
//     grid->OnDrawColumnCell = [this](const TGridCell& cell) { ... cell.Column.FieldName() ... };
#pragma once

#include "platform/base/Set.h"
#include "platform/data/Bookmark.h"
#include "platform/data/DataSource.h"
#include "platform/desktop/GridColumn.h"

#include <QAbstractScrollArea>
#include <QSet>
#include <functional>
#include <memory>
#include <vector>

class QPainter;

enum TGridOption {
    goTitles,
    goIndicator, // a narrow strip at the left that marks the current row and its edit
    goRowLines,
    goColumnLines,
    goEditing,             // cells can be entered; those that are read-only, to copy from them
    goRowSelect,           // the user stands on a row, not on a cell
    goAlwaysShowSelection, // also without the focus
    goMultiSelect,         // rows are marked with Ctrl and Shift
    goConfirmDelete,
};

// A cell being drawn. Until the handler returns, the dataset's fields read this row; the handler must not move, edit or
// close the dataset. The painter has the grid's font and need not be restored.
struct TGridCell {
    QPainter& Painter;
    QRect Rect; // of a title: top 0
    TGridColumn& Column;
    bool Selected; // in the colours of the selection
    bool Focused;  // the one cell where the user stands
};

// The current row follows the dataset and moves it: clicks and keys move the dataset, scrolling does not. Enter, F2 or
// typing edits a cell, Escape takes back first the cell, then the row; leaving the row posts it. Insert makes a new row,
// Ctrl+Delete deletes one. Errors of all this go where Attempt (EventErrors.h) sends them. The data source is not owned.
class TDBGrid : public QAbstractScrollArea, private IDataListener {
public:
    explicit TDBGrid(QWidget* parent = nullptr);
    ~TDBGrid() override;

    TDataSource* DataSource() const { return FDataSource; }
    void SetDataSource(TDataSource* source);
    TDataSet* DataSet() const; // null without one

    TSet<TGridOption> Options() const { return FOptions; } // at start all but goRowSelect, goMultiSelect
    void SetOptions(TSet<TGridOption> v);
    void SetOption(TGridOption option, bool on);
    bool ReadOnly() const {
        return FReadOnly;
    } // may change while rows are shown, also during an edit, which then is posted
    void SetReadOnly(bool v);
    void SetRowHeight(int pixels); // 0: as the font needs; more for picture columns

    // Columns. As long as the program adds none, each opening makes one for every visible field, keeping those known.
    int ColumnCount() const { return int(FColumns.size()); }
    TGridColumn& Column(int i) const { return *FColumns[std::size_t(i)]; }
    TGridColumn* FindColumn(const QString& fieldName) const; // letter case ignored; null when there is none
    TGridColumn& AddColumn(const QString& fieldName);
    void ClearColumns();
    void RebuildColumns(); // one for every visible field, as new
    int DefaultWidth(const QString& fieldName) const;

    // Where the user stands.
    int SelectedIndex() const { return FSelected; } // column; -1 without columns
    void SetSelectedIndex(int column);
    TField* SelectedField() const;
    void ShowCurrentRow(); // scrolls it into view

    // Marked rows; they stay marked when order or filter change.
    std::vector<TBookmark> SelectedRows() const; // those in the view, in its order
    bool IsRowSelected(TBookmark row) const { return FMarked.contains(row); }
    void SelectRow(TBookmark row, bool selected = true);
    void SelectAllRows();
    void ClearSelection();

    void RefreshChangingWidth();                 // lays columns and rows out anew at once; the width stays
    QRect TitleRect(int column) const;           // in the viewport; empty for a hidden column
    QRect CellRect(int column, int recNo) const; // likewise, also for rows outside the window
    // Room that can be scrolled free at the right of the last column, for what lies over the grid's upper right corner.
    void SetRoomAtRight(int pixels);

    // Events; each may stay empty.
    std::function<void(const TGridCell&)> OnDrawColumnCell; // after the grid's own drawing
    std::function<void(const TGridCell&)> OnDrawTitleCell;
    std::function<void(TGridColumn&, Qt::KeyboardModifiers)> OnTitleClick;
    std::function<void(TGridColumn&)> OnCellClick, OnEditButtonClick;
    std::function<void()> OnDblClick, OnColEnter, OnColExit;
    std::function<void(int from, int to)> OnColumnMoved; // by the user
    std::function<void(QKeyEvent&)> OnKeyDown;           // a handler that accepts the event keeps the key from the grid

protected:
    virtual void DrawColumnCell(const TGridCell& cell); // background is painted; then calls OnDrawColumnCell
    virtual void DrawTitleCell(const TGridCell& cell);
    virtual void LinkActive(bool active); // the dataset was opened or closed
    virtual void ColumnsPlaced() {}       // moved, resized, shown, hidden or scrolled sideways

private:
    friend class TGridColumn;

    // What the data source tells.
    void DataChange(TField* field) override;
    void StateChange() override;
    void UpdateData() override;
    void SourceGone() override;

    TDataSource* FDataSource = nullptr;
    TSet<TGridOption> FOptions;
    bool FReadOnly = false;
    std::vector<std::unique_ptr<TGridColumn>> FColumns;
    int FSelected = -1;
    QSet<TBookmark> FMarked;
};
