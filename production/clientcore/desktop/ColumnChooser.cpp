// Ticks by captions, found by any part of them whatever its letter case and diacritics.
#include "production/clientcore/desktop/ColumnChooser.h"

#include "KSComponents/text/Texte.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/desktop/ControlTexts.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QVBoxLayout>

// A language may have these among its field captions or among its texts.
static QString Caption(const QString& text) { return ControlText(TraduceNumeCamp(text)); }

TColumnChooser::TColumnChooser(QWidget* parent)
    : QWidget(parent), FSearch(new QLineEdit(this)), FAll(new QCheckBox(Caption(u"Toate"_s), this)),
      FList(new QListWidget(this)) {
    hide();
    setAutoFillBackground(true);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(6, 6, 6, 6);
    auto* top = new QHBoxLayout;
    column->addLayout(top);
    auto* ok = new QPushButton(u"OK"_s, this);
    auto* cancel = new QPushButton(Caption(u"Anulează"_s), this);
    for (QWidget* w : {static_cast<QWidget*>(ok), static_cast<QWidget*>(cancel), static_cast<QWidget*>(FAll)})
        top->addWidget(w);
    top->addStretch();
    column->addWidget(FSearch);
    column->addWidget(FList);
    FSearch->setClearButtonEnabled(true);
    FSearch->setPlaceholderText(Caption(u"Caută"_s));
    FSearch->installEventFilter(this);
    FList->setWrapping(true);
    FList->setResizeMode(QListView::Adjust);
    FList->setFocusPolicy(Qt::NoFocus);

    connect(ok, &QPushButton::clicked, this, [this] {
        hide();
        if (OnChosen) OnChosen(FColumns);
    });
    connect(cancel, &QPushButton::clicked, this, &QWidget::hide);
    connect(FSearch, &QLineEdit::textChanged, this, [this] { Fill(); });
    connect(FAll, &QCheckBox::clicked, this, [this](bool checked) {
        for (int i = 0; i < FList->count(); ++i) FList->item(i)->setCheckState(checked ? Qt::Checked : Qt::Unchecked);
        FSearch->setFocus();
    });
    connect(FList, &QListWidget::itemChanged, this, [this](const QListWidgetItem* item) {
        FColumns[item->data(Qt::UserRole).toUInt()].Visible = item->checkState() == Qt::Checked;
        FSearch->setFocus();
    });
}

void TColumnChooser::Choose(const std::vector<TColumnChoice>& columns) {
    FColumns = columns;
    FSearch->clear();
    FAll->setChecked(std::all_of(columns.begin(), columns.end(), [](const TColumnChoice& c) { return c.Visible; }));
    Fill();
    setGeometry(parentWidget()->rect());
    show();
    raise();
    FSearch->setFocus();
}

void TColumnChooser::Fill() {
    const QSignalBlocker quiet(FList);
    const QString search = FaraDiacritice(FSearch->text()).toUpper();
    FList->clear();
    for (std::size_t i = 0; i < FColumns.size(); ++i) {
        const TColumnChoice& column = FColumns[i];
        if (!FaraDiacritice(column.Caption).toUpper().contains(search)) continue;
        auto* item = new QListWidgetItem(column.Caption, FList);
        item->setData(Qt::UserRole, uint(i));
        item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsUserCheckable);
        item->setCheckState(column.Visible ? Qt::Checked : Qt::Unchecked);
    }
    FList->sortItems();
    const int width = FList->sizeHintForColumn(0);
    FList->setGridSize(width > 0 ? QSize(width + 16, FList->sizeHintForRow(0) + 4) : QSize());
}

bool TColumnChooser::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) {
        FSearch->clear();
        return true;
    }
    return QWidget::eventFilter(watched, event);
}
