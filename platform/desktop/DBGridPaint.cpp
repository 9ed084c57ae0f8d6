// Draws the grid: titles, the rows on the screen, the strip at the left.
#include "platform/base/NVLog.h"
#include "platform/data/DataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/DBGridMeasures.h"
#include "platform/graphics/ColorQt.h"
#include "platform/graphics/Imagini.h"

#include <QImage>
#include <QPaintEvent>
#include <QPainter>
#include <QPixmapCache>
#include <QStyle>
#include <QStyleOptionButton>

namespace {

// Paints only what the update rectangle touches. paintEvent fills the background, draws each
// touched row followed by its piece of the left strip, and the titles last, over what is already
// there. Rows and titles walk the columns in the same way and pass visible cells through
// DrawGuarded to DrawColumnCell or DrawTitleCell, which draw the content first and then let the
// grid's handler draw on top. The colours are worked out once per paint and handed down. Values
// are read through the data set, so a row other than the current one is drawn while a TRowLook for
// it exists.
QColor Mix(const QColor& a, const QColor& b, double partOfB) {
    // The fraction is cut off: from 255 to 0 with 0.13 gives 221.85, so 221. Alpha is not mixed,
    // the result is opaque.
    const auto part = [partOfB](int from, int to) { return int(from + (to - from) * partOfB); };
    return {part(a.red(), b.red()), part(a.green(), b.green()), part(a.blue(), b.blue())};
}

constexpr int MostLetters = 400; // of a memo that a cell draws

} // namespace

// On a desktop whose tables are white the selection has the system's own colour, else the theme's: cells that handlers draw
// themselves look the same.
struct TDBGrid::TColours {
    explicit TColours(const QPalette& palette)
        : Base(palette.color(QPalette::Base)), Text(palette.color(QPalette::Text)),
          Accent(palette.color(QPalette::Highlight)) {
        const bool ownTheme = Base != QColorDinTColor(clWindow);
        Selection = ownTheme ? Accent : QColorDinTColor(clGradientActiveCaption);
        SelectionText = ownTheme ? palette.color(QPalette::HighlightedText) : Text;
        CurrentRow = Mix(Base, Selection, 0.28);
        Line = Mix(Base, Text, 0.13);
        Title = Mix(Base, Text, 0.06);
        TitleText = Mix(Text, Base, 0.18);
    }
    QColor Base, Text, Accent, Selection, SelectionText, CurrentRow, Line, Title, TitleText;
};

void TDBGrid::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    const TColours colours(palette());
    const QRect area = event->rect();
    painter.fillRect(area, colours.Base);
    painter.setFont(font());
    // The rectangle may reach below the last row. With no rows this is at most -1 and the loop
    // does not run, so DrawRow can count on a data set with rows.
    const int last = std::min(RowAt(area.bottom()), ShownCount() - 1);
    for (int shown = std::max(0, RowAt(std::max(area.top(), FTitleHeight))); shown <= last; ++shown) {
        DrawRow(painter, colours, area, shown);
        DrawIndicator(painter, colours, shown);
    }
    if (area.top() < FTitleHeight) DrawTitles(painter, colours, area);
}

void TDBGrid::DrawRow(QPainter& painter, const TColours& colours, const QRect& area, int shown) {
    TDataSet& ds = *DataSet();
    const bool current = shown == CurrentShown();
    std::optional<TRowLook> look;
    // Must come before the bookmark is taken and live until the function ends, because the
    // bookmark and the cells' values are read through the data set. The current row is read as the
    // data set stands.
    if (!current) look.emplace(ds, RecNoOf(shown));
    const bool marked = !FMarked.isEmpty() && FMarked.contains(ds.GetBookmark());
    // The editor inside a cell takes the focus from the grid, yet the row must go on looking
    // current.
    const bool standing =
        current && (FOptions.Contains(goAlwaysShowSelection) || hasFocus() || (FEditor && FEditor->hasFocus()));
    const bool rowSelect = FOptions.Contains(goRowSelect);

    const int top = RowTop(shown), right = ColumnLeft(ColumnCount());
    // Goes under the cells: the focused one is filled again with the stronger selection colour.
    if (standing && !rowSelect)
        painter.fillRect(QRect(IndicatorWidth(), top, right - IndicatorWidth(), FRowHeight), colours.CurrentRow);
    int left = ColumnLeft(0);
    for (int i = 0; i < ColumnCount() && left <= area.right(); ++i) {
        TGridColumn& column = *FColumns[std::size_t(i)];
        if (!column.FVisible) continue;
        const QRect whole(left, top, column.Width(), FRowHeight);
        left += whole.width();
        // Here left is already the edge after the cell. With a strip of 12, a column from -50 that
        // is 60 wide ends at 10 and is skipped; one 70 wide ends at 20 and is drawn, and
        // DrawIndicator then covers what lies under the strip.
        if (left <= std::max(area.left(), IndicatorWidth())) continue;
        const bool focused = standing && i == FSelected && !rowSelect;
        const bool selected = marked || focused || (standing && rowSelect);
        if (selected) painter.fillRect(whole, colours.Selection);
        painter.setPen(selected ? colours.SelectionText : colours.Text);
        // The pen set above is what the cell and its handler start with. Of a cell covering x 0 to
        // 99 they get 3 to 95: three pixels stay free on each side and 99 is left for the column
        // line.
        DrawGuarded(&TDBGrid::DrawColumnCell, {painter, InsideOfCell(whole), column, selected, focused});
        if (FOptions.Contains(goColumnLines)) painter.fillRect(whole.right(), top, 1, FRowHeight, colours.Line);
        // No frame while only the editor has the focus, though the cell keeps its selection
        // colour.
        if (focused && hasFocus()) {
            painter.setPen(QPen(colours.Accent, 2));
            painter.drawRect(whole.adjusted(1, 1, -1, -1));
        }
    }
    if (FOptions.Contains(goRowLines)) painter.fillRect(0, top + FRowHeight - 1, right, 1, colours.Line);
}

// Drawing must not raise into Qt. What fails once fails at every redraw, so it is told once.
void TDBGrid::DrawGuarded(void (TDBGrid::*draw)(const TGridCell&), const TGridCell& cell) {
    // Stands outside the try, so that the restore below also follows a failure. Pen, font or
    // opacity changed by a handler do not reach the next cell.
    cell.Painter.save();
    try {
        (this->*draw)(cell);
    } catch (const std::exception& e) {
        const QString text = QString::fromUtf8(e.what());
        if (text != FDrawError) TNVLog::ScrieInLog(cell.Column.FieldName() + u": "_s + text);
        FDrawError = text;
    }
    cell.Painter.restore();
}

// A check box goes before a picture and a picture before text. A column without a field gets
// nothing but what the handler draws.
void TDBGrid::DrawColumnCell(const TGridCell& cell) {
    TGridColumn& column = cell.Column;
    const TField* field = column.Field();
    if (field && column.HasCheckBox()) {
        DrawCheckBox(cell);
    } else if (field && column.HasPicture()) {
        DrawPicture(cell);
    } else if (field) {
        QRect place = cell.Rect.adjusted(CellMargin, 0, -CellMargin - 1, 0);
        if (column.FEditButton && cell.Focused) {
            const QRect button = EditButtonRect(cell.Rect);
            QStyleOptionButton option;
            option.initFrom(this);
            option.rect = button;
            option.text = u"…"_s;
            style()->drawControl(QStyle::CE_PushButton, &option, &cell.Painter, this);
            // The text ends before the button, so a long value is shortened instead of running
            // under it.
            place.setRight(button.left() - CellMargin);
        }
        DrawCellText(cell.Painter, place, column.Alignment(), column.TextOf(field, MostLetters));
    }
    if (OnDrawColumnCell) OnDrawColumnCell(cell);
}

void TDBGrid::DrawCellText(QPainter& painter, const QRect& place, Qt::Alignment alignment, QString text) {
    if (text.isEmpty()) return;
    const QFontMetrics metrics = painter.fontMetrics();
    // Measuring costs as much as drawing; short texts at the left need none.
    const bool fits = text.size() * metrics.averageCharWidth() * 2 < place.width();
    // Zero stands for "not measured", which only left-aligned text may have, since its position
    // does not use the width. Five letters averaging 7 pixels count as 70, so in a place 100 wide
    // they are taken to fit.
    const int width = fits && alignment.testFlag(Qt::AlignLeft) ? 0 : metrics.horizontalAdvance(text);
    if (width > place.width()) {
        text = metrics.elidedText(text, Qt::ElideRight, place.width());
        // The width is still that of the uncut text. With 80 for a place from 10 to 59, right
        // alignment would start at -20.
        alignment = Qt::AlignLeft;
    }
    // right() is the last pixel inside, hence the + 1. In a place from 10 to 59 a text 20 wide
    // starts at 40 when right-aligned and at 25 when centred.
    const int x = alignment.testFlag(Qt::AlignRight)     ? place.right() + 1 - width
                  : alignment.testFlag(Qt::AlignHCenter) ? (place.left() + place.right() + 1 - width) / 2
                                                         : place.left();
    // drawText wants the baseline, not the top: in a height of 20, a font 16 high with an ascent
    // of 12 goes 14 below the top.
    painter.drawText(x, place.top() + (place.height() - metrics.height()) / 2 + metrics.ascent(), text);
}

QRect TDBGrid::EditButtonRect(const QRect& cell) const {
    // A little wider than high, but never wider than the cell: a cell 20 high and 100 wide gets a
    // button of 24 by 18 at its right end.
    const int width = std::min(cell.width(), cell.height() + 4);
    return {cell.right() - width + 1, cell.top() + 1, width, cell.height() - 2};
}

QRect TDBGrid::CheckBoxRect(const QRect& cell) const {
    const int side = style()->pixelMetric(QStyle::PM_IndicatorWidth, nullptr, this);
    QRect box(0, 0, side, side);
    box.moveCenter(cell.center());
    return box;
}

void TDBGrid::DrawCheckBox(const TGridCell& cell) {
    QStyleOptionButton option;
    option.initFrom(this);
    option.rect = CheckBoxRect(cell.Rect);
    option.state = QStyle::State_Enabled | (cell.Column.IsChecked() ? QStyle::State_On : QStyle::State_Off);
    style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &option, &cell.Painter, this);
}

// Scaled pictures are remembered by their content: the same one stands in many rows and at every redraw.
void TDBGrid::DrawPicture(const TGridCell& cell) {
    const QByteArray bytes = cell.Column.Field()->AsBytes();
    const QRect room = cell.Rect.adjusted(0, 1, 0, -1);
    if (bytes.isEmpty() || room.isEmpty()) return;
    const double ratio = devicePixelRatioF();
    // Hash and length stand for the content. Room and pixel ratio belong to the key because the
    // stored picture is already scaled for them.
    const QString key =
        u"grid %1 %2 %3x%4 %5"_s.arg(qHash(bytes)).arg(bytes.size()).arg(room.width()).arg(room.height()).arg(ratio);
    QPixmap picture;
    if (!QPixmapCache::find(key, &picture)) {
        const auto document = TImagineDocument::Load(bytes);
        const QImage image = document ? QImage() : CitesteImagineRaster(FaraAntetGrafic(bytes));
        QSize size = document ? document->Size() : image.size();
        // Raster pictures are only made smaller, 200 by 100 in a room of 50 by 50 becoming 50 by
        // 25; metafiles are also enlarged to fill the room.
        if (size.width() > room.width() || size.height() > room.height() || (document && document->EsteMetafila()))
            size.scale(room.size(), Qt::KeepAspectRatio);
        if (!size.isEmpty()) {
            // Made in device pixels: 50 by 25 at a ratio of 2 takes 100 by 50. Once the ratio is
            // set, the painter works in the grid's units again.
            picture = QPixmap(size * ratio);
            picture.setDevicePixelRatio(ratio);
            picture.fill(Qt::transparent);
            QPainter painter(&picture);
            const QRectF target({0, 0}, QSizeF(size));
            if (document)
                document->Draw(painter, target);
            else
                DeseneazaImagineScalata(painter, target, image, QRectF(image.rect()));
        }
        // Without a usable size the picture is still null and is put in as it is; the check below
        // then draws nothing.
        QPixmapCache::insert(key, picture);
    }
    if (picture.isNull()) return;
    const QSize size = picture.deviceIndependentSize().toSize();
    cell.Painter.drawPixmap(room.left() + (room.width() - size.width()) / 2,
                            room.top() + (room.height() - size.height()) / 2, picture);
}

// ---- Titles ----------------------------------------------------------------------------------------------------------

void TDBGrid::DrawTitles(QPainter& painter, const TColours& colours, const QRect& area) {
    painter.fillRect(QRect(area.left(), 0, area.width(), FTitleHeight), colours.Title);
    int left = ColumnLeft(0);
    const int count = FActive || !FOwnColumns ? ColumnCount() : 0; // a grid without rows of its own is empty
    for (int i = 0; i < count && left <= area.right(); ++i) {
        TGridColumn& column = *FColumns[std::size_t(i)];
        if (!column.FVisible) continue;
        const QRect whole(left, 0, column.Width(), FTitleHeight);
        left += whole.width();
        if (left <= std::max(area.left(), IndicatorWidth())) continue;
        painter.setPen(colours.TitleText);
        // Focused has another meaning for titles: the column is being dragged by the mouse.
        DrawGuarded(&TDBGrid::DrawTitleCell,
                    {painter, whole.adjusted(0, 0, -1, -1), column, false, FMouse == maMove && i == FMouseColumn});
        painter.fillRect(whole.right(), 0, 1, FTitleHeight, colours.Line);
    }
    // After the titles, to cover those scrolled under the corner above the strip.
    painter.fillRect(0, 0, IndicatorWidth(), FTitleHeight, colours.Title);
    painter.fillRect(area.left(), FTitleHeight - 1, area.width(), 1, Mix(colours.Line, colours.Text, 0.15));
    // For a column starting at 100 the mark covers 98 to 100, centred on the line at 99. It runs
    // down over the rows, but is drawn only when the update also touches the titles.
    if (FMouse == maMove && FDropAt >= 0)
        painter.fillRect(ColumnLeft(FDropAt) - 2, 0, 3, viewport()->height(), colours.Accent);
}

void TDBGrid::DrawTitleCell(const TGridCell& cell) {
    cell.Painter.setFont(TitleFont(font()));
    if (cell.Focused) cell.Painter.setOpacity(0.4); // being moved
    // Titles do not go through InsideOfCell, so the gutter is added here; the text then starts 5
    // pixels in, just as in the cells below.
    const int margin = CellGutter + CellMargin;
    DrawCellText(cell.Painter, cell.Rect.adjusted(margin, 0, -margin, 0), Qt::AlignLeft, cell.Column.Title());
    // The handler starts with the grid's font again, but a moved title's opacity stays until
    // DrawGuarded restores the painter.
    cell.Painter.setFont(font());
    if (OnDrawTitleCell) OnDrawTitleCell(cell);
}

void TDBGrid::DrawIndicator(QPainter& painter, const TColours& colours, int shown) {
    const int width = IndicatorWidth();
    if (width == 0) return;
    const QRect strip(0, RowTop(shown), width, FRowHeight);
    painter.fillRect(strip, colours.Title);
    painter.fillRect(strip.adjusted(0, FRowHeight - 1, 0, 0), colours.Line);
    if (shown != CurrentShown()) return;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(colours.Accent);
    // The signs are given around the middle of the strip, which is also the point the pen turns
    // about.
    painter.translate(QRectF(strip).center());
    const TDataSetState state = DataSet()->State();
    if (state == dsBrowse) {
        painter.drawPolygon(QPolygonF({{-3, -5}, {4, 0}, {-3, 5}}));
    } else if (state == dsInsert) { // a plus
        painter.drawRect(QRectF(-5, -1.25, 10, 2.5));
        painter.drawRect(QRectF(-1.25, -5, 2.5, 10));
    } else { // a pen
        painter.rotate(45);
        painter.drawRect(QRectF(-2, -7, 4, 9));
        painter.drawPolygon(QPolygonF({{-2, 3}, {2, 3}, {0, 7}}));
    }
    painter.restore();
}
