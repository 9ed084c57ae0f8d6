// The grid between its dataset and the screen: which rows and columns there are and where they stand.
#include "platform/desktop/DBGrid.h"

#include "platform/base/Formate.h"
#include "platform/data/DataSet.h"
#include "platform/desktop/DBGridMeasures.h"
#include "platform/desktop/FieldBinding.h"

#include <QCoreApplication>
#include <QEvent>
#include <QScrollBar>

// Keeps the grid's rows, columns and scroll bars in step with its dataset. What the data source
// tells arrives in StateChange, DataChange and SourceGone; unless just one field changed,
// RowsChanged then sets the vertical range and finds out whether the current row has become
// another one. Changes to columns go through ColumnsChanged, which posts a single layout request;
// Place answers it, sets the horizontal range and calls RowsChanged in turn. Rows are counted as
// shown, from 0, and RecNoOf and ShownOf translate to record numbers. Pixel positions are not
// stored but worked out from widths and scroll bars at each call.
TDBGrid::TDBGrid(QWidget* parent)
    : QAbstractScrollArea(parent), FOptions{goTitles,  goIndicator,           goRowLines,     goColumnLines,
                                            goEditing, goAlwaysShowSelection, goConfirmDelete} {
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setMouseTracking(true);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    setFrameShape(QFrame::StyledPanel);
    MeasureFont();
}

TDBGrid::~TDBGrid() {
    if (FDataSource) FDataSource->RemoveListener(this);
}

// ---- The dataset -----------------------------------------------------------------------------------------------------

void TDBGrid::SetDataSource(TDataSource* source) {
    if (source == FDataSource) return;
    // The editor's binding was made on the old source, so it has to go before the source changes;
    // what was typed is dropped.
    CloseEditor(false);
    if (FDataSource) FDataSource->RemoveListener(this);
    FDataSource = source;
    if (source) source->AddListener(this);
    FMarked.clear();
    // With FActive false, StateChange takes a dataset that is already open as newly opened and
    // runs LinkActive for it.
    FActive = false;
    StateChange();
    RowsChanged();
}

TDataSet* TDBGrid::DataSet() const { return FDataSource ? FDataSource->DataSet() : nullptr; }

TDataSet* TDBGrid::OpenDataSet() const {
    TDataSet* ds = DataSet();
    return ds && ds->Active() ? ds : nullptr;
}

void TDBGrid::StateChange() {
    const bool active = OpenDataSet();
    // Other changes of state, such as from browsing to inserting, leave marks and columns alone
    // and only repaint.
    if (active != FActive) {
        FActive = active;
        FMarked.clear();
        if (!active) CloseEditor(false);
        LinkActive(active);
    }
    viewport()->update();
}

void TDBGrid::LinkActive(bool active) {
    if (!active) return;
    // Default widths depend on the type and size of the fields, which may differ after the dataset
    // is opened again.
    for (const auto& column : FColumns) column->FDefaultWidth = 0;
    MatchFields();
    RefreshChangingWidth();
}

void TDBGrid::DataChange(TField* field) {
    // A named field touches just the current row, so only that strip is painted; null means that
    // rows may have come, gone or moved.
    if (field)
        viewport()->update(0, RowTop(CurrentShown()), viewport()->width(), FRowHeight);
    else
        RowsChanged();
}

void TDBGrid::SourceGone() {
    FDataSource = nullptr;
    StateChange();
    RowsChanged();
}

void TDBGrid::RowsChanged() {
    MatchFields();
    const int rows = FullRows();
    verticalScrollBar()->setPageStep(rows);
    // The scroll bar counts whole rows, not pixels: 100 rows of which 20 fit give the range 0 to
    // 80.
    verticalScrollBar()->setRange(0, std::max(0, ShownCount() - rows));
    const TDataSet* ds = OpenDataSet();
    const int current = CurrentShown();
    const TBookmark row = ds ? ds->GetBookmark() : TBookmark();
    // Both are compared, as after a deletion another row can stand at the same place, and after
    // sorting the same row at another.
    if (current != FCurrent || row != FCurrentRow) {
        const TField* keyField = ds ? ds->FindField(KeyField) : nullptr;
        const QVariant key = keyField ? keyField->Value() : QVariant();
        // Rows that are read again may get new bookmarks. If the value in KeyField is the same as
        // before, say 7 and 7, it counts as the same row and the editor stays open; without a
        // valid key it closes.
        const bool readAgain = key.isValid() && key == FCurrentKey;
        if (row != FCurrentRow && !readAgain) CloseEditor(false); // what was typed went into the row that was left
        FCurrentKey = key;
        FCurrent = current;
        FCurrentRow = row;
        ShowCurrentRow();
    }
    PlaceEditor();
    viewport()->update();
}

int TDBGrid::ShownCount() const {
    const TDataSet* ds = OpenDataSet();
    return ds ? ds->RecordCount() + (ds->State() == dsInsert) : 0;
}

int TDBGrid::CurrentShown() const {
    const TDataSet* ds = OpenDataSet();
    // RecNo and NewRecNo count from 1, shown rows from 0.
    return !ds ? -1 : (ds->State() == dsInsert ? ds->NewRecNo() : ds->RecNo()) - 1;
}

int TDBGrid::RecNoOf(int shown) const {
    // A NewRecNo of 0 gives -1, which stands for no new row. With NewRecNo 3 the new row is shown
    // row 2: shown 0 and 1 are records 1 and 2, shown 2 gives 0, and shown 3 is record 3.
    const int fresh = OpenDataSet() ? DataSet()->NewRecNo() - 1 : -1;
    return fresh < 0 || shown < fresh ? shown + 1 : shown == fresh ? 0 : shown;
}

int TDBGrid::ShownOf(int recNo) const {
    const int fresh = OpenDataSet() ? DataSet()->NewRecNo() - 1 : -1;
    // The reverse of RecNoOf: records from the new row's place on are shown one row further down,
    // so with NewRecNo 3 record 2 is shown row 1 and record 3 is shown row 3.
    return fresh >= 0 && recNo - 1 >= fresh ? recNo : recNo - 1;
}

// ---- Options ---------------------------------------------------------------------------------------------------------

void TDBGrid::SetOptions(TSet<TGridOption> v) {
    if (v == FOptions) return;
    FOptions = v;
    if (!v.Contains(goMultiSelect)) FMarked.clear();
    if (!v.Contains(goEditing) || v.Contains(goRowSelect)) CloseEditor(true);
    // Measured again because goTitles decides whether the titles take any height.
    MeasureFont();
    ColumnsChanged();
}

void TDBGrid::SetOption(TGridOption option, bool on) {
    TSet<TGridOption> options = FOptions;
    on ? options.Include(option) : options.Exclude(option);
    SetOptions(options);
}

void TDBGrid::SetReadOnly(bool v) {
    FReadOnly = v;
    ReadOnlyChanged();
}

void TDBGrid::ReadOnlyChanged() {
    // An editor that is already open follows the change at once.
    if (FBinding && FSelected >= 0) FBinding->SetReadOnly(CellReadOnly(Column(FSelected)));
}

void TDBGrid::SetRowHeight(int pixels) {
    FGivenRowHeight = std::max(0, pixels);
    MeasureFont();
    ColumnsChanged();
}

void TDBGrid::SetRoomAtRight(int pixels) {
    FRoomAtRight = std::max(0, pixels);
    ColumnsChanged();
}

// ---- Columns ---------------------------------------------------------------------------------------------------------

TGridColumn* TDBGrid::FindColumn(const QString& fieldName) const {
    for (const auto& column : FColumns) {
        if (column->FFieldName.compare(fieldName, Qt::CaseInsensitive) == 0) return column.get();
    }
    return nullptr;
}

TGridColumn& TDBGrid::AddColumn(const QString& fieldName) {
    // From here on the grid no longer follows the dataset's fields. The returned reference
    // outlives later additions and moves, since the vector holds pointers, but not ClearColumns.
    FOwnColumns = false;
    FColumns.emplace_back(new TGridColumn(*this, fieldName));
    if (FSelected < 0) FSelected = 0;
    ColumnsChanged();
    return *FColumns.back();
}

void TDBGrid::ClearColumns() {
    // The columns go in any case, so a value that the dataset refuses is dropped after the attempt
    // to store it.
    if (!CloseEditor(true)) CloseEditor(false);
    FOwnColumns = false;
    FColumns.clear();
    FSelected = -1;
    // A drag in progress remembers its column by index, which no longer means anything.
    FMouse = maNone;
    ColumnsChanged();
}

void TDBGrid::RebuildColumns() {
    ClearColumns();
    FOwnColumns = true;
    // Makes MatchFields see a difference and build the columns; while the dataset is closed it
    // returns early and they are made at the next opening.
    FFieldsSeen = 0;
    MatchFields();
}

void TDBGrid::MatchFields() {
    const TDataSet* ds = OpenDataSet();
    if (!FOwnColumns || !ds) return;
    // Starting from 1 keeps a dataset without visible fields apart from the 0 that means nothing
    // was seen yet. The names are chained, so their order counts too.
    size_t seen = 1;
    for (int i = 0; i < ds->FieldCount(); ++i) {
        if (ds->Fields(i).Visible()) seen = qHash(ds->Fields(i).FieldName(), seen);
    }
    if (seen == FFieldsSeen) return;
    FFieldsSeen = seen;
    MakeColumns();
}

// Columns that are there stay as the user has arranged them, as far as their fields exist.
void TDBGrid::MakeColumns() {
    const TDataSet* ds = OpenDataSet();
    if (!ds) return;
    if (!CloseEditor(true)) CloseEditor(false);
    std::erase_if(FColumns, [ds](const auto& column) {
        const TField* field = ds->FindField(column->FFieldName);
        return !field || !field->Visible();
    });
    // Fields without a column get one behind those that stay: columns arranged as C, A and fields
    // A, B, C give C, A, B.
    for (int i = 0; i < ds->FieldCount(); ++i) {
        const TField& field = ds->Fields(i);
        if (field.Visible() && !FindColumn(field.FieldName()))
            FColumns.emplace_back(new TGridColumn(*this, field.FieldName()));
    }
    FMouse = maNone;
    // Without columns this gives -1, otherwise a valid index.
    FSelected = std::min(std::max(FSelected, 0), ColumnCount() - 1);
    ColumnsChanged();
}

int TDBGrid::DefaultWidth(const QString& fieldName) const {
    const TDataSet* ds = OpenDataSet();
    const TField* field = ds ? ds->FindField(fieldName) : nullptr;
    if (!field) return 80;
    const QFontMetrics metrics = fontMetrics();
    const int letter = metrics.averageCharWidth();
    int width = 0;
    const TFieldType type = field->DataType();
    if (IsDateType(type)) {
        const TFormatSettings& f = FormatSettings();
        // A fixed moment whose day, month and hour have two digits each, so the width does not
        // depend on today's date.
        const TDateTime sample = TDateTime::FromDateAndTime(2000, 12, 28, 20, 0, 0);
        const QString format = type == ftDate   ? f.ShortDateFormat
                               : type == ftTime ? f.LongTimeFormat
                                                : f.ShortDateFormat + u' ' + f.LongTimeFormat;
        width = metrics.horizontalAdvance(FormatDateTime(format, sample));
    } else if (KindOf(type) == ckText) {
        // A size of 10 gives room for 10 letters, a size of 50 or an unknown one for 28.
        width = letter * (field->Size() > 0 ? std::min(field->Size(), 28) : 28);
    } else if (KindOf(type) == ckBytes) {
        // Bytes and, below, numbers get a fixed width; a boolean field adds nothing, so its title
        // alone decides.
        width = 2 * FRowHeight;
    } else if (type != ftBoolean) {
        width = letter * 8;
    }
    const TGridColumn* column = FindColumn(fieldName);
    const int title =
        QFontMetrics(TitleFont(font())).horizontalAdvance(column ? column->Title() : field->DisplayLabel());
    return std::max(width, std::min(title, letter * 28)) + 2 * (CellGutter + CellMargin) + SortMarkWidth;
}

void TDBGrid::MoveColumn(int from, int to) {
    to = std::clamp(to, 0, ColumnCount() - 1);
    if (from == to) return;
    // Remembered by pointer, since the move changes the indexes; the user stays on the same
    // column.
    const TGridColumn* selected = FSelected >= 0 ? FColumns[std::size_t(FSelected)].get() : nullptr;
    const auto begin = FColumns.begin();
    // Only the columns between the two places shift: in A B C D, from 0 to 2 gives B C A D and
    // from 2 to 0 gives C A B D.
    if (from < to)
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    else
        std::rotate(begin + to, begin + from, begin + from + 1);
    if (selected) FSelected = selected->Index();
    ColumnsChanged();
}

// Many changes in a row are placed once, when the program comes to rest.
void TDBGrid::ColumnsChanged() {
    if (!FPlacePending) QCoreApplication::postEvent(this, new QEvent(QEvent::LayoutRequest));
    FPlacePending = true;
    viewport()->update();
}

bool TDBGrid::event(QEvent* event) {
    const bool done = QAbstractScrollArea::event(event);
    // Layout requests also come from Qt itself. If Place has run directly in the meantime, the
    // flag is down and the queued event does nothing.
    if (event->type() == QEvent::LayoutRequest && FPlacePending) Place();
    return done;
}

void TDBGrid::Place() {
    FPlacePending = false;
    const int room = viewport()->width() - IndicatorWidth();
    horizontalScrollBar()->setPageStep(room);
    horizontalScrollBar()->setSingleStep(fontMetrics().averageCharWidth() * 4);
    horizontalScrollBar()->setRange(0, std::max(0, ColumnsWidth() + FRoomAtRight - room));
    RowsChanged();
    // A row that the user had scrolled out of sight is not pulled back by a mere change of size.
    if (FCurrentSeen) ShowCurrentRow();
    ColumnsPlaced();
}

void TDBGrid::RefreshChangingWidth() { Place(); }

void TDBGrid::resizeEvent(QResizeEvent*) { Place(); }

void TDBGrid::scrollContentsBy(int dx, int dy) {
    if (dy != 0) FCurrentSeen = RowTop(CurrentShown()) >= FTitleHeight && RowTop(CurrentShown()) < viewport()->height();
    PlaceEditor();
    // Painted whole instead of shifted, because titles and indicator stay where they are while the
    // cells move.
    viewport()->update();
    if (dx != 0) ColumnsPlaced();
}

void TDBGrid::changeEvent(QEvent* event) {
    QAbstractScrollArea::changeEvent(event);
    if (event->type() == QEvent::FontChange || event->type() == QEvent::StyleChange) {
        MeasureFont();
        ColumnsChanged();
    }
}

void TDBGrid::MeasureFont() {
    const int text = fontMetrics().height();
    FTitleHeight = FOptions.Contains(goTitles) ? text + 10 : 0;
    FRowHeight = FGivenRowHeight > 0 ? FGivenRowHeight : text + 8;
    for (const auto& column : FColumns) column->FDefaultWidth = 0;
}

int TDBGrid::IndicatorWidth() const { return FOptions.Contains(goIndicator) ? 16 : 0; }

int TDBGrid::ColumnsWidth() const {
    int width = 0;
    for (const auto& column : FColumns) width += column->FVisible ? column->Width() : 0;
    return width;
}

int TDBGrid::ColumnLeft(int column) const {
    int left = IndicatorWidth() - horizontalScrollBar()->value();
    for (int i = 0; i < column; ++i) left += Column(i).FVisible ? Column(i).Width() : 0;
    return left;
}

int TDBGrid::ColumnAt(int x) const {
    if (x < IndicatorWidth()) return -1;
    // Hidden columns take no room. With an indicator of 16, scrolled by 30, and widths 100 and 50,
    // the right edges lie at 86 and 136: x 85 is column 0, x 86 column 1, and x 136 gives -1.
    int right = IndicatorWidth() - horizontalScrollBar()->value();
    for (int i = 0; i < ColumnCount(); ++i) {
        if (!Column(i).FVisible) continue;
        right += Column(i).Width();
        if (x < right) return i;
    }
    return -1;
}

int TDBGrid::NextVisible(int column, int direction) const {
    // The start itself is not tested, so -1 with direction 1 finds the first visible column and
    // ColumnCount() with -1 the last.
    for (int i = column + direction; i >= 0 && i < ColumnCount(); i += direction) {
        if (Column(i).FVisible) return i;
    }
    return -1;
}

QRect TDBGrid::TitleRect(int column) const {
    if (!Column(column).FVisible) return {};
    return {ColumnLeft(column), 0, Column(column).Width(), FTitleHeight};
}

QRect TDBGrid::CellRect(int column, int recNo) const {
    if (!Column(column).FVisible) return {};
    return {ColumnLeft(column), RowTop(ShownOf(recNo)), Column(column).Width(), FRowHeight};
}

// ---- Rows on the screen ----------------------------------------------------------------------------------------------

int TDBGrid::FullRows() const { return std::max(1, (viewport()->height() - FTitleHeight) / FRowHeight); }

// With titles of 26, rows of 24 and the bar at 5, shown row 7 starts at 74. Rows above the window
// get a top smaller than FTitleHeight.
int TDBGrid::RowTop(int shown) const { return FTitleHeight + (shown - verticalScrollBar()->value()) * FRowHeight; }

int TDBGrid::RowAt(int y) const {
    if (y < FTitleHeight) return -1;
    return std::min(verticalScrollBar()->value() + (y - FTitleHeight) / FRowHeight, ShownCount());
}

void TDBGrid::ShowCurrentRow() {
    const int current = CurrentShown();
    if (current < 0) return;
    QScrollBar* bar = verticalScrollBar();
    // Scrolls no further than needed. With 10 full rows and current row 25, a bar at 0 goes to 16,
    // one at 30 to 25, and one at 20 stays. FullRows is at least 1, so the lower bound never
    // exceeds the upper.
    bar->setValue(std::clamp(bar->value(), current - FullRows() + 1, current));
    FCurrentSeen = true;
}

void TDBGrid::ShowSelectedColumn() {
    if (FSelected < 0) return;
    const int left = ColumnLeft(FSelected), right = left + Column(FSelected).Width();
    QScrollBar* bar = horizontalScrollBar();
    if (right > viewport()->width() - FRoomAtRight)
        bar->setValue(bar->value() + right - viewport()->width() + FRoomAtRight);
    // Asked anew because the bar may just have moved. Coming second, the left edge wins when the
    // column is wider than the window.
    if (ColumnLeft(FSelected) < IndicatorWidth())
        bar->setValue(bar->value() + ColumnLeft(FSelected) - IndicatorWidth());
}

// ---- Where the user stands, marked rows ------------------------------------------------------------------------------

void TDBGrid::SetSelectedIndex(int column) {
    // The editor is closed last, only when the column really changes; a refused value keeps the
    // user in the cell.
    if (column == FSelected || column < 0 || column >= ColumnCount() || !CloseEditor(true)) return;
    if (OnColExit) OnColExit();
    FSelected = column;
    ShowSelectedColumn();
    viewport()->update();
    if (OnColEnter) OnColEnter();
}

TField* TDBGrid::SelectedField() const { return FSelected >= 0 ? Column(FSelected).Field() : nullptr; }

std::vector<TBookmark> TDBGrid::SelectedRows() const {
    const TDataSet* ds = OpenDataSet();
    std::vector<TBookmark> rows;
    if (!ds || FMarked.isEmpty()) return rows;
    // The set of marks has no order, so the view's rows are taken and the unmarked ones removed.
    // Marked rows that the filter hides are left out but stay marked.
    rows = ds->VisibleRows();
    std::erase_if(rows, [this](TBookmark row) { return !FMarked.contains(row); });
    return rows;
}

void TDBGrid::SelectRow(TBookmark row, bool selected) {
    if (selected)
        FMarked.insert(row);
    else
        FMarked.remove(row);
    viewport()->update();
}

void TDBGrid::SelectAllRows() {
    const TDataSet* ds = OpenDataSet();
    if (!ds) return;
    const std::vector<TBookmark> rows = ds->VisibleRows();
    FMarked = QSet<TBookmark>(rows.begin(), rows.end());
    viewport()->update();
}

void TDBGrid::ClearSelection() {
    FMarked.clear();
    viewport()->update();
}
