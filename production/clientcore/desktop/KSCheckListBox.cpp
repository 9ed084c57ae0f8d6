// The colours are drawn as the item's icon, so that the style finds the room for them.
#include "production/clientcore/desktop/KSCheckListBox.h"

#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

// Shows items through a delegate that puts the translated text in place of the stored one and
// draws the colour squares as an icon. The items keep their own texts, and these are what the
// methods for ticked and selected items return. The setters ask for a new layout, since text and
// colours change the size of the rows.
class TKSCheckListBox::TDesenItem : public QStyledItemDelegate {
public:
    explicit TDesenItem(TKSCheckListBox& lista) : QStyledItemDelegate(&lista), FLista(lista) {}

protected:
    void initStyleOption(QStyleOptionViewItem* o, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(o, index);
        o->text = FLista.ItemTextToShow(index.row());
        const int nr = int(FLista.FColours);
        if (nr == 0 || !FLista.FExt_OnGetColors) return;

        const int latura = o->fontMetrics.height();
        const double densitate = FLista.devicePixelRatioF();
        // The pixmap is sized in device pixels and drawn in logical ones: at ratio 2, two squares
        // of 16 take 64 x 32 pixels but are drawn as 32 x 16. The ratio must be set before the
        // painter begins.
        QPixmap desen(QSize(latura * nr, latura) * densitate);
        desen.setDevicePixelRatio(densitate);
        QPainter p(&desen);
        p.setPen(QColor(192, 192, 192));
        const std::array<QColor, 2> culori = FLista.FExt_OnGetColors(index.row());
        for (int i = 0; i < nr; ++i) {
            p.setBrush(culori[std::size_t(i)]);
            // The outline adds one pixel to the width and height, hence latura - 1.
            p.drawRect(i * latura, 0, latura - 1, latura - 1);
        }
        p.end();
        o->icon = QIcon();
        for (const QIcon::Mode mod : {QIcon::Normal, QIcon::Selected, QIcon::Disabled})
            o->icon.addPixmap(desen, mod); // the same colours whatever the item's state
        o->decorationSize = QSize(latura * nr, latura);
        o->features |= QStyleOptionViewItem::HasDecoration;
    }

private:
    TKSCheckListBox& FLista;
};

TKSCheckListBox::TKSCheckListBox(QWidget* parinte) : QListWidget(parinte) {
    setItemDelegate(new TDesenItem(*this));
    connect(model(), &QAbstractItemModel::rowsInserted, this, [this](const QModelIndex&, int primul, int ultimul) {
        for (int i = primul; i <= ultimul; ++i) {
            // An item without a check state has no tick box; one that brings its own state keeps
            // it.
            if (!item(i)->data(Qt::CheckStateRole).isValid()) item(i)->setCheckState(Qt::Unchecked);
        }
    });
}

void TKSCheckListBox::SetExt_TraduceLocal(std::function<QString(const QString&)> v) {
    FExt_TraduceLocal = std::move(v);
    scheduleDelayedItemsLayout();
}

void TKSCheckListBox::SetColorsNbr(TKSListBoxColorsNbr v) {
    FColours = v;
    scheduleDelayedItemsLayout();
}

void TKSCheckListBox::SetExt_OnGetColors(std::function<std::array<QColor, 2>(int)> v) {
    FExt_OnGetColors = std::move(v);
    scheduleDelayedItemsLayout();
}

QString TKSCheckListBox::ItemTextToShow(int index) const {
    const QListWidgetItem* rand = item(index);
    if (!rand) return {};
    const QString text = rand->text().trimmed();
    return FExt_TraduceLocal ? FExt_TraduceLocal(text) : text;
}

QStringList TKSCheckListBox::CheckedItemsText() const {
    QStringList texte;
    for (int i = 0; i < count(); ++i) {
        if (item(i)->checkState() == Qt::Checked) texte << item(i)->text();
    }
    return texte;
}

QString TKSCheckListBox::SelectedItemText() const { return currentItem() ? currentItem()->text() : QString(); }

int TKSCheckListBox::MaxNecessaryCompWidth() const {
    const int rame = 2 * frameWidth();
    // Takes all rows to be as high as the first. Ten rows of 20 need 200, so an inner height of
    // 150 adds the scroll bar's width.
    const bool cuBara = sizeHintForRow(0) * count() > height() - rame;
    return std::max(sizeHintForColumn(0), 10) + rame + (cuBara ? verticalScrollBar()->sizeHint().width() : 0);
}
