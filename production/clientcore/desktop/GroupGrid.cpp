// The view of a grouping grid: its header, group panel, filters and summaries.
#include "production/clientcore/desktop/GroupGrid.h"

#include "platform/data/DataSet.h"
#include "platform/desktop/ControlTexts.h"
#include "production/clientcore/desktop/GroupGridModel.h"

#include <QGuiApplication>
#include <QHeaderView>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QScrollBar>
#include <QSet>
#include <QTimer>
#include <QToolButton>
#include <QTreeView>
#include <QVBoxLayout>

namespace {

// Shows an open dataset as a tree of groups, records and footers, with a line of filter editors
// above and totals below. The model holds columns, filters and options; the header holds the
// widths and order that the user drags. Changes therefore go through Change, which first takes the
// widths back into the model, then alters it and lets Build arrange the rows anew. Typing and
// dataset events only start a timer that ends in the same path. SetColumns replaces all columns
// and their editors, and then calls Build itself.
const std::pair<TSummaryKind, const char16_t*> Summaries[] = {{skNone, u"Fără"},   {skSum, u"Sumă"},
                                                              {skMin, u"Minim"},   {skMax, u"Maxim"},
                                                              {skCount, u"Număr"}, {skAverage, u"Medie"}};

constexpr int GroupStep = 16; // that inner groups stand to the right of outer ones

// A group's title runs over all columns; a click on it opens or closes the group.
class TTree : public QTreeView {
public:
    TTree(TGroupGridModel& model, QWidget* parent) : QTreeView(parent), FModel(model) {
        setModel(&model);
        setUniformRowHeights(true);
        setSelectionMode(ExtendedSelection);
        setEditTriggers(NoEditTriggers);
        setFrameShape(NoFrame);
        setVerticalScrollMode(ScrollPerPixel);
        setHorizontalScrollMode(ScrollPerPixel);
        setRootIsDecorated(false);
        setIndentation(0);
        setExpandsOnDoubleClick(false);
        QFont bold = font();
        bold.setBold(true);
        header()->setFont(bold);
        header()->setSectionsMovable(true);
        header()->setFirstSectionMovable(true);
        header()->setSectionsClickable(true);
        header()->setStretchLastSection(false);
        header()->setContextMenuPolicy(Qt::CustomContextMenu);
        // The tree keeps the open state at column 0, whichever column was clicked.
        connect(this, &QTreeView::clicked, this, [this](const QModelIndex& i) {
            const QModelIndex group = i.siblingAtColumn(0);
            if (FModel.IsGroup(group)) setExpanded(group, !isExpanded(group));
        });
    }

protected:
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& i) const override {
        // Starts at 0 and spans the viewport, so a group's title stays in place while the columns
        // scroll sideways.
        const QRect row(0, option.rect.top(), viewport()->width(), option.rect.height());
        const QColor line = palette().color(QPalette::Mid).lighter(130);
        const TGridLines lines = FModel.Options.GridLines;
        if (FModel.IsGroup(i)) {
            int level = 0;
            // Counts the groups around this one: a group inside two others has level 2 and its
            // text starts at 4 + 2 * 16 = 36 pixels.
            for (QModelIndex outer = i.parent(); outer.isValid(); outer = outer.parent()) ++level;
            painter->fillRect(row, FModel.Options.GroupRowStyle == grsFlat ? palette().base() : palette().button());
            painter->setFont(header()->font());
            painter->setPen(palette().color(QPalette::ButtonText));
            painter->drawText(row.adjusted(4 + level * GroupStep, 0, 0, 0), Qt::AlignVCenter | Qt::TextSingleLine,
                              (isExpanded(i) ? u"\u25be "_s : u"\u25b8 "_s) + FModel.GroupText(i));
        } else {
            if (FModel.IsFooter(i)) painter->fillRect(row, palette().alternateBase());
            QTreeView::drawRow(painter, option, i);
            painter->setPen(line);
            for (int column = 0; column < header()->count(); ++column)
                if ((lines == glBoth || lines == glVertical) && !header()->isSectionHidden(column)) {
                    // The viewport position already includes sideways scrolling and moved
                    // sections, so the line follows the column's right edge.
                    const int right = header()->sectionViewportPosition(column) + header()->sectionSize(column) - 1;
                    painter->drawLine(right, row.top(), right, row.bottom());
                }
        }
        painter->setPen(line);
        // Group rows get their lower line even when the options ask for no horizontal lines.
        if (lines == glBoth || lines == glHorizontal || FModel.IsGroup(i))
            painter->drawLine(row.bottomLeft(), row.bottomRight());
    }

private:
    const TGroupGridModel& FModel;
};

// Totals, each below its column.
class TFooter : public QWidget {
public:
    TFooter(const TGroupGridModel& model, const QHeaderView& header, QWidget* parent)
        : QWidget(parent), FModel(model), FHeader(header) {
        QFont f = font();
        f.setBold(true);
        setFont(f);
        setFixedHeight(fontMetrics().height() + 8);
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), palette().button());
        // Takes place and size of every total from the tree's header, so the footer has to be
        // repainted when sections move, change size or scroll; PlaceEditors does that.
        for (int i = 0; i < FModel.columnCount(); ++i)
            if (!FHeader.isSectionHidden(i))
                painter.drawText(QRect(FHeader.sectionViewportPosition(i) + 4, 0, FHeader.sectionSize(i) - 8, height()),
                                 Qt::AlignRight | Qt::AlignVCenter | Qt::TextSingleLine, FModel.Total(i));
    }

private:
    const TGroupGridModel& FModel;
    const QHeaderView& FHeader;
};

} // namespace

// Holds the state and the parts of the grid. The child widgets belong to the owner, the model to
// this struct, which is why the destructor of TGroupGrid has to delete the tree itself.
struct TGroupGrid::TPrivate {
    explicit TPrivate(TGroupGrid& owner)
        : Owner(owner), GroupBox(new QWidget(&owner)), Search(new QWidget(&owner)), Tree(new TTree(Model, &owner)),
          Footer(new TFooter(Model, *Tree->header(), &owner)) {
        auto* all = new QVBoxLayout(&owner);
        all->setContentsMargins({});
        all->setSpacing(0);
        for (QWidget* part : {GroupBox, Search, static_cast<QWidget*>(Tree), static_cast<QWidget*>(Footer)})
            all->addWidget(part, part == Tree ? 1 : 0);
        auto* groups = new QHBoxLayout(GroupBox);
        groups->setContentsMargins(4, 2, 4, 2);
        GroupBox->hide();
        Footer->hide();
        Search->setFixedHeight(QLineEdit().sizeHint().height() + 2);

        QHeaderView* header = Tree->header();
        const auto sort = [this](int column) {
            if (column >= 0) Sort(column, QGuiApplication::keyboardModifiers().testFlag(Qt::ControlModifier));
        };
        QObject::connect(header, &QHeaderView::sectionClicked, &owner, sort);
        QObject::connect(header, &QHeaderView::sectionDoubleClicked, &owner, sort); // the second of two quick clicks
        // Beside the last section logicalIndexAt gives -1, and ShowMenu then leaves out the
        // entries that need a column.
        QObject::connect(header, &QWidget::customContextMenuRequested, &owner, [this](QPoint at) {
            ShowMenu(Tree->header()->logicalIndexAt(at), Tree->header()->mapToGlobal(at));
        });
        const auto place = [this] { PlaceEditors(); };
        QObject::connect(header, &QHeaderView::sectionResized, &owner, place);
        QObject::connect(header, &QHeaderView::sectionMoved, &owner, place);
        QObject::connect(header, &QHeaderView::geometriesChanged, &owner, place);
        QObject::connect(Tree->horizontalScrollBar(), &QScrollBar::valueChanged, &owner, place);
        // Typing and changes of the dataset come in bursts: the rows are arranged once, when they are over.
        Later.setSingleShot(true);
        QObject::connect(&Later, &QTimer::timeout, &owner, [this] { Refresh(); });
    }

    // ---- Columns on the screen and in the model

    void TakeWidths() {
        QHeaderView* header = Tree->header();
        // A hidden section reports size 0; taking that over would lose the width that the column
        // gets back when it is shown again.
        for (int i = 0; i < Model.columnCount(); ++i)
            if (!header->isSectionHidden(i)) Model.Cols[std::size_t(i)].Width = header->sectionSize(i);
    }

    // Gives the columns from left to right as the user sees them, with their current widths.
    // Model.Cols itself keeps its order when sections are dragged; only the header knows their
    // places.
    std::vector<TGroupGridColumn> InOrder() {
        TakeWidths();
        std::vector<TGroupGridColumn> columns;
        for (int place = 0; place < Model.columnCount(); ++place)
            columns.push_back(Model.Cols[std::size_t(Tree->header()->logicalIndex(place))]);
        return columns;
    }

    void SetColumns(std::vector<TGroupGridColumn> columns) {
        TDataSet* ds = Owner.DataSet();
        // Columns without a field in the open dataset are dropped. If none is left, all visible
        // fields get a column of default width. With no open dataset the list is taken as it is.
        if (ds) std::erase_if(columns, [ds](const TGroupGridColumn& c) { return !ds->FindField(c.FieldName); });
        if (ds && columns.empty())
            for (int i = 0; i < ds->FieldCount(); ++i)
                if (ds->Fields(i).Visible())
                    columns.push_back(
                        {.FieldName = ds->Fields(i).FieldName(), .Width = Owner.DefaultWidth(&ds->Fields(i))});
        Model.Build(nullptr);
        Model.Cols.clear();
        Model.Build(nullptr); // the header forgets how the user had moved its sections
        Model.Cols = std::move(columns);
        qDeleteAll(Editors);
        Editors.clear();
        for (const TGroupGridColumn& c : Model.Cols) {
            // The text returns from Model.Filters, whose keys are field names in lower case, so a
            // filter outlives the exchange of columns. It is set before the signal is connected
            // and thus starts no timer.
            auto* editor = new QLineEdit(Model.Filters.value(c.FieldName.toLower()), Search);
            editor->setClearButtonEnabled(true);
            QObject::connect(editor, &QLineEdit::textChanged, &Owner, [this, field = c.FieldName](const QString& text) {
                Model.Filters[field.toLower()] = text.trimmed();
                // Every keystroke starts the wait again; the rows are arranged 150 ms after the
                // last one.
                Later.start(150);
            });
            Editors.push_back(editor);
        }
        Build();
    }

    // Arranges the rows anew and puts back what the user had: closed groups, current record and
    // scroll position. These are read before Model.Build, since indexes taken earlier don't
    // survive it, and are kept as paths and a bookmark that can be found among the new rows.
    void Build() {
        // A waiting refresh is covered by this one.
        Later.stop();
        if (Model.Cols.empty() && Owner.DataSet()) return SetColumns({}); // opened for the first time
        // Only closed groups are remembered, so groups that are new after the change come up open.
        QSet<QString> closed;
        Model.ForEachGroup([&](const QModelIndex& i) {
            if (!Tree->isExpanded(i)) closed.insert(Model.GroupPath(i));
        });
        const int scrolled = Tree->verticalScrollBar()->value();
        const TBookmark current = Model.RecordAt(Tree->currentIndex());
        // The tree may assume one height for all rows only while group rows have none of their
        // own.
        Tree->setUniformRowHeights(Model.Options.GroupRowHeight <= 0);
        Model.Build(Owner.DataSet());
        QHeaderView* header = Tree->header();
        for (int i = 0; i < Model.columnCount(); ++i) {
            const TGroupGridColumn& c = Model.Cols[std::size_t(i)];
            header->resizeSection(i, c.Width);
            header->setSectionHidden(i, !c.Visible || c.GroupIndex >= 0); // the groups' titles tell its values
            // Shows the ticked values in the empty editor, for instance "A; B", so that a filter
            // set from the menu can be seen.
            Editors[std::size_t(i)]->setPlaceholderText(Model.Chosen.value(c.FieldName.toLower()).join(u"; "_s));
        }
        Tree->expandAll();
        if (!closed.isEmpty())
            Model.ForEachGroup([&](const QModelIndex& i) {
                if (closed.contains(Model.GroupPath(i))) Tree->collapse(i);
            });
        Tree->setAutoScroll(false); // which would open the group of the selected row
        Tree->setCurrentIndex(Model.IndexOf(current));
        Tree->setAutoScroll(true);
        // Comes after the groups are closed and the current row is set, as both can change the
        // position or its range.
        Tree->verticalScrollBar()->setValue(scrolled);
        ShowGroups();
        Footer->update();
        PlaceEditors();
    }

    // Every change of columns or options has to run through here. Build sets the sections to the
    // widths in the model, so without TakeWidths a width just dragged by the user would jump back.
    void Change(const std::function<void()>& change) {
        TakeWidths();
        change();
        Build();
    }

    void Refresh() {
        Change([] {});
    }

    // A plain click sorts by this column alone; with "further" it joins those already sorted.
    // Click A: A ascending at 0. Click A again: descending. Ctrl and B: B ascending at 1. Ctrl and
    // B again: B turns and keeps its place. A plain click on A now drops B and starts A ascending.
    // Columns that group keep their sorting.
    void Sort(int column, bool further) {
        Change([&] {
            TGroupGridColumn& c = Model.Cols[std::size_t(column)];
            const bool alone = std::none_of(Model.Cols.begin(), Model.Cols.end(), [&](const TGroupGridColumn& other) {
                return &other != &c && other.GroupIndex < 0 && other.SortIndex >= 0;
            });
            // Must be known before the loop below clears the places. Without Ctrl a column turns
            // only if no other ungrouped column was sorted.
            const bool turn = c.SortIndex >= 0 && (further || alone);
            if (!further)
                for (TGroupGridColumn& other : Model.Cols)
                    if (other.GroupIndex < 0) other.SortIndex = -1;
            if (!further)
                c.SortIndex = 0;
            else if (!turn)
                c.SortIndex = Next(&TGroupGridColumn::SortIndex);
            c.SortOrder = turn && c.SortOrder == soAscending ? soDescending : soAscending;
        });
    }

    // One more than the highest place in use, or 0 when every column has -1. Gaps don't matter:
    // places 0 and 2 give 3. ShowMenu also uses it to ask whether a column groups at all.
    int Next(int TGroupGridColumn::*place) const {
        int next = 0;
        for (const TGroupGridColumn& c : Model.Cols) next = std::max(next, c.*place + 1);
        return next;
    }

    // A new group takes the next place and so stands inside the existing ones. When it is removed
    // its sorting goes too, and the column returns to the header through Build.
    void Group(int column, bool on) {
        Change([&] {
            TGroupGridColumn& c = Model.Cols[std::size_t(column)];
            c.GroupIndex = on ? Next(&TGroupGridColumn::GroupIndex) : -1;
            if (on && c.SortIndex < 0) c.SortOrder = soAscending; // not as it was once sorted
            if (!on) c.SortIndex = -1;
        });
    }

    void Ungroup() {
        for (int i = 0; i < Model.columnCount(); ++i)
            if (Model.Cols[std::size_t(i)].GroupIndex >= 0) Group(i, false);
    }

    // ---- Parts around the rows

    void ShowGroups() {
        QLayout* line = GroupBox->layout();
        while (QLayoutItem* item = line->takeAt(0)) {
            // Deleted later because the click of such a button may still be running: it calls
            // Group, whose Build ends up here. The layout item is ours after takeAt; the stretch
            // at the end has no widget.
            if (item->widget()) item->widget()->deleteLater();
            delete item;
        }
        std::vector<int> groups;
        for (int i = 0; i < Model.columnCount(); ++i)
            if (Model.Cols[std::size_t(i)].GroupIndex >= 0) groups.push_back(i);
        // The buttons stand in the order of grouping, outermost first, not in that of the columns.
        std::sort(groups.begin(), groups.end(), [this](int a, int b) {
            return Model.Cols[std::size_t(a)].GroupIndex < Model.Cols[std::size_t(b)].GroupIndex;
        });
        for (int column : groups) {
            auto* button = new QToolButton;
            button->setText(Model.Title(column) + u"  \u2715"_s);
            button->setToolTip(ControlText(u"Fără grupare"_s));
            // The number of the column stays valid, since every Build, also the one after
            // SetColumns, makes the buttons anew.
            QObject::connect(button, &QToolButton::clicked, &Owner, [this, column] { Group(column, false); });
            line->addWidget(button);
        }
        static_cast<QHBoxLayout*>(line)->addStretch();
        GroupBox->setVisible(GroupBoxWanted && !groups.empty());
    }

    // The editors stand in no layout; they are laid by hand below their header sections whenever
    // one is moved, resized or scrolled. Both counts limit the loop, because the header may send
    // signals while SetColumns exchanges the columns.
    void PlaceEditors() {
        const QHeaderView* header = Tree->header();
        for (int i = 0; i < int(Editors.size()) && i < header->count(); ++i) {
            QLineEdit* editor = Editors[std::size_t(i)];
            editor->setVisible(!header->isSectionHidden(i));
            editor->setGeometry(header->sectionViewportPosition(i) + 1, 1, header->sectionSize(i) - 2,
                                Search->height() - 2);
        }
        Footer->update();
    }

    // Ticked values are the only ones that the column lets pass.
    void FillFilterList(QMenu& list, int column) {
        const QString name = Model.Cols[std::size_t(column)].FieldName.toLower();
        list.addAction(ControlText(u"(Toate)"_s), &Owner, [=, this] { Change([&] { Model.Chosen.remove(name); }); });
        for (const QString& value : Model.FilterList(column)) {
            // A single "&" would mark a shortcut letter in the menu, so it is doubled in the
            // caption. The filter itself keeps the value unchanged.
            const QString caption = value.isEmpty() ? ControlText(u"(Goale)"_s) : QString(value).replace(u'&', u"&&"_s);
            QAction* action = list.addAction(caption, &Owner, [=, this] {
                Change([&] {
                    // Switches the value: removeOne returns false if it was not ticked, and then
                    // it is added.
                    if (!Model.Chosen[name].removeOne(value)) Model.Chosen[name] << value;
                });
            });
            action->setCheckable(true);
            action->setChecked(Model.Chosen.value(name).contains(value));
        }
    }

    // The actions look their column up by number when they run, instead of keeping a reference
    // into Model.Cols. The entries for one column appear only if a header section was hit.
    void ShowMenu(int column, QPoint at) {
        QMenu menu(&Owner);
        if (column >= 0) {
            const TGroupGridColumn& c = Model.Cols[std::size_t(column)];
            FillFilterList(*menu.addMenu(ControlText(u"Filtru"_s)), column);
            menu.addAction(ControlText(u"Grupează după această coloană"_s), &Owner, [=, this] { Group(column, true); });
            menu.addAction(ControlText(u"Ascunde coloana"_s), &Owner,
                           [=, this] { Change([&] { Model.Cols[std::size_t(column)].Visible = false; }); });
            QMenu* sums = menu.addMenu(ControlText(u"Total"_s));
            for (const auto& [kind, caption] : Summaries) {
                QAction* action =
                    sums->addAction(ControlText(QString::fromUtf16(caption)), &Owner, [=, this, kind = kind] {
                        Change([&] {
                            TGroupGridColumn& changed = Model.Cols[std::size_t(column)];
                            // The totals of the groups and of the whole grid always get the same
                            // kind from this menu.
                            changed.Footer.Kind = changed.GroupFooter.Kind = kind;
                        });
                        // A chosen total would stay unseen in a hidden footer. Choosing none
                        // leaves the footer as it is.
                        if (kind != skNone) Footer->show();
                    });
                action->setCheckable(true);
                action->setChecked(c.Footer.Kind == kind);
            }
            menu.addSeparator();
        }
        if (Next(&TGroupGridColumn::GroupIndex) > 0) // the columns that group have no title to click on
            menu.addAction(ControlText(u"Fără grupare"_s), &Owner, [this] { Ungroup(); });
        menu.addAction(ControlText(u"Desfășoară toate grupele"_s), Tree, &QTreeView::expandAll);
        menu.addAction(ControlText(u"Restrânge toate grupele"_s), Tree, &QTreeView::collapseAll);
        QMenu* columns = menu.addMenu(ControlText(u"Coloane"_s));
        for (int i = 0; i < Model.columnCount(); ++i) {
            // Lists hidden columns too; this is the way back after "Ascunde coloana".
            QAction* action = columns->addAction(Model.Title(i), &Owner, [=, this](bool on) {
                Change([&] { Model.Cols[std::size_t(i)].Visible = on; });
            });
            action->setCheckable(true);
            action->setChecked(Model.Cols[std::size_t(i)].Visible);
        }
        menu.exec(at);
    }

    // Walks the model, not the tree, so the rows of closed groups are listed as well: first the
    // group's text, then its contents, with inner groups handled by the same call.
    void AddLines(const QModelIndex& parent, QStringList& lines) const {
        for (int row = 0; row < Model.rowCount(parent); ++row) {
            const QModelIndex i = Model.index(row, 0, parent);
            if (Model.IsGroup(i)) {
                lines << Model.GroupText(i);
                AddLines(i, lines);
                continue;
            }
            lines << Line([&](int column) { return i.siblingAtColumn(column).data().toString(); });
        }
    }

    // Joins the visible columns in their order on the screen. With B dragged before A and C
    // hidden, the line is "b|a".
    QString Line(const std::function<QString(int)>& text) const {
        QStringList cells;
        for (int place = 0; place < Model.columnCount(); ++place)
            if (const int column = Tree->header()->logicalIndex(place); !Tree->header()->isSectionHidden(column))
                cells << text(column);
        return cells.join(u'|');
    }

    // Members are initialised in this order, which the constructor relies on: Tree needs Model,
    // and Footer needs Tree's header.
    TGroupGrid& Owner;
    TGroupGridModel Model;
    QWidget *GroupBox, *Search;
    TTree* Tree;
    TFooter* Footer;
    std::vector<QLineEdit*> Editors; // by column
    QTimer Later;
    bool GroupBoxWanted = true;
};

TGroupGrid::TGroupGrid(QWidget* parent) : QWidget(parent), d(std::make_unique<TPrivate>(*this)) {}

TGroupGrid::~TGroupGrid() {
    // No dataset event may arrive once the parts are being taken down.
    if (FDataSource) FDataSource->RemoveListener(this);
    // Deleting the tree may make its header send signals, whose handlers would reach for parts
    // that are half gone. The tree can't wait for QWidget to delete its children, as d with the
    // model ends before that.
    d->Tree->header()->disconnect(this);
    delete d->Tree; // before its model
}

// A closed dataset counts as none, so the other methods need not ask whether it is open.
TDataSet* TGroupGrid::DataSet() const {
    TDataSet* ds = FDataSource ? FDataSource->DataSet() : nullptr;
    return ds && ds->Active() ? ds : nullptr;
}

void TGroupGrid::SetDataSource(TDataSource* source) {
    if (FDataSource) FDataSource->RemoveListener(this);
    FDataSource = source;
    if (FDataSource) FDataSource->AddListener(this);
    // The empty list makes the columns start afresh from the visible fields of the new dataset;
    // the former ones are not kept.
    d->SetColumns({});
}

void TGroupGrid::DataChange(TField*) {
    d->Model.Forget();
    // Runs when control returns to the event loop, so many events in a row give one Build. It also
    // cuts short a wait begun by typing.
    d->Later.start(0);
}

void TGroupGrid::SourceGone() {
    // Cleared first, so that the refresh to come finds no dataset and nobody asks the ending
    // source to remove its listener.
    FDataSource = nullptr;
    DataChange(nullptr);
}

std::vector<TGroupGridColumn> TGroupGrid::Columns() const { return d->InOrder(); }
void TGroupGrid::SetColumns(const std::vector<TGroupGridColumn>& columns) { d->SetColumns(columns); }

// Takes 7 pixels for each character of the field's size or name, or the label's width plus 20 if
// that is more; dates get room for at least 20 digits. Size 50 gives 350, cut to 300, or to 170 in
// a grid 200 wide. The result is never below 5.
int TGroupGrid::DefaultWidth(const TField* field) const {
    int width = 70;
    if (field) {
        const QFontMetrics metrics(d->Tree->header()->font());
        width = std::max(7 * std::max(field->Size(), int(field->FieldName().size())),
                         metrics.horizontalAdvance(field->DisplayLabel()) + 20);
        if (IsDateType(field->DataType())) width = std::max(width, metrics.horizontalAdvance(u'0') * 20);
    }
    return std::max(std::min({width, 300, this->width() - 30}), 5);
}

// Asks isHidden, not isVisible, so the answer holds even while the grid itself is not on the
// screen.
bool TGroupGrid::FooterVisible() const { return !d->Footer->isHidden(); }
void TGroupGrid::SetFooterVisible(bool v) { d->Footer->setVisible(v); }
// Tells what was asked for; the panel itself shows only while some column groups.
bool TGroupGrid::GroupBoxVisible() const { return d->GroupBoxWanted; }

void TGroupGrid::SetGroupBoxVisible(bool v) {
    d->GroupBoxWanted = v;
    d->ShowGroups();
}

const TGroupGridOptions& TGroupGrid::OptionsView() const { return d->Model.Options; }

void TGroupGrid::SetOptionsView(const TGroupGridOptions& options) {
    d->Change([&] { d->Model.Options = options; });
}

void TGroupGrid::SetFilter(const QString& fieldName, const QString& text) {
    // Setting the text passes the filter to the model through the editor's own signal, which also
    // starts the timer. Refresh then applies it at once and stops that timer. An unknown field
    // name sets no filter.
    for (std::size_t i = 0; i < d->Editors.size(); ++i)
        if (d->Model.Cols[i].FieldName.compare(fieldName, Qt::CaseInsensitive) == 0) d->Editors[i]->setText(text);
    d->Refresh();
}

QStringList TGroupGrid::Lines() const {
    // A refresh still waiting is done now, so that the lines match the latest data and filters.
    if (d->Later.isActive()) d->Refresh();
    QStringList lines{d->Line([this](int column) { return d->Model.Title(column); })};
    d->AddLines({}, lines);
    if (FooterVisible()) lines << d->Line([this](int column) { return d->Model.Total(column); });
    return lines;
}
