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
#include <QPointer>
#include <QSet>
#include <functional>
#include <memory>
#include <vector>

class QPainter;
class TFieldBinding;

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
    bool ReadOnly() const { return FReadOnly; } // for the user; may change at any time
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
    // Tells the rows apart: when they are read again, a cell that the user is editing stays open. Without it the cell closes.
    QString KeyField;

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

    bool event(QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void changeEvent(QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    bool eventFilter(QObject* watched, QEvent* event) override; // of the cell's editor

private:
    friend class TGridColumn;
    struct TColours;

    // What the data source tells.
    void DataChange(TField* field) override;
    void StateChange() override;
    void SourceGone() override;

    // Rows as they are shown, counted from 0: those of the view and an unposted new one among them.
    TDataSet* OpenDataSet() const; // null while closed
    int ShownCount() const;
    int CurrentShown() const;     // -1 without a row
    int RecNoOf(int shown) const; // 0: the new row
    int ShownOf(int recNo) const;
    TBookmark RowOf(int shown) const; // none for the new row
    int RowAt(int y) const;           // shown row; -1 on the titles, ShownCount() below the last row
    int FullRows() const;             // that fit on the screen whole
    int RowTop(int shown) const;

    // Columns on the screen.
    void MoveColumn(int from, int to);
    void ColumnsChanged(); // places them at the next chance
    void ReadOnlyChanged();
    void Place();
    void MeasureFont();
    void MatchFields(); // columns made by the grid follow the dataset's fields
    void MakeColumns();
    int IndicatorWidth() const;
    int ColumnsWidth() const;
    int ColumnLeft(int column) const;
    int ColumnAt(int x) const;
    int BorderAt(int x) const; // the column whose right border the mouse can take there; -1
    int NextVisible(int column, int direction) const;
    void ShowSelectedColumn();
    void FitColumn(int column);

    void RowsChanged();

    // Drawing.
    void DrawRow(QPainter& painter, const TColours& colours, const QRect& area, int shown);
    void DrawTitles(QPainter& painter, const TColours& colours, const QRect& area);
    void DrawIndicator(QPainter& painter, const TColours& colours, int shown);
    void DrawCheckBox(const TGridCell& cell);
    void DrawPicture(const TGridCell& cell);
    void DrawGuarded(void (TDBGrid::*draw)(const TGridCell&), const TGridCell& cell);
    static void DrawCellText(QPainter& painter, const QRect& place, Qt::Alignment alignment, QString text);
    QRect CheckBoxRect(const QRect& cell) const;
    QRect EditButtonRect(const QRect& cell) const;

    // The user's steps.
    bool CanEdit() const; // rows may be changed here
    bool CellReadOnly(const TGridColumn& column) const;
    bool GoToShown(int shown); // false when the dataset refused to leave the row
    bool MoveRows(int n);
    void SelectColumn(int column);
    void MarkTo(int shown, Qt::KeyboardModifiers modifiers);
    void ToggleCheckBox(TGridColumn& column);
    void DeleteRow();
    void Copy() const;
    bool OpenEditor(const QString& typed = {});
    bool CloseEditor(bool store); // false when the value was refused
    void PlaceEditor();

    TDataSource* FDataSource = nullptr;
    TSet<TGridOption> FOptions;
    bool FReadOnly = false;
    std::vector<std::unique_ptr<TGridColumn>> FColumns;
    bool FOwnColumns = true; // made by the grid
    size_t FFieldsSeen = 0;  // a digest of the fields for which it made them
    bool FActive = false;    // as last told to LinkActive
    bool FPlacePending = false;
    int FSelected = -1;

    int FCurrent = -1; // the current row as last seen, to bring it into view only when it becomes another one
    TBookmark FCurrentRow;
    QVariant FCurrentKey;     // its value in KeyField
    bool FCurrentSeen = true; // it was on the screen: it stays there when less room is left
    QSet<TBookmark> FMarked;
    int FMarkStart = -1; // shown row from which Shift marks

    int FTitleHeight = 0, FRowHeight = 0, FGivenRowHeight = 0, FRoomAtRight = 0;
    QString FDrawError; // the last one told

    enum TMouseAction { maNone, maTitle, maMove, maResize, maCell } FMouse = maNone;
    int FMouseColumn = -1, FMouseX = 0, FMouseWidth = 0, FDropAt = -1;
    bool FCellWasFocused = false;

    QPointer<QWidget> FEditor;
    TFieldBinding* FBinding = nullptr; // the editor's
};
