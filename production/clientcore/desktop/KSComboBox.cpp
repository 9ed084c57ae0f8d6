// Fills, translates and paints the entries of the combo box.
#include "production/clientcore/desktop/KSComboBox.h"

#include "KSComponents/text/Texte.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QScrollBar>
#include <QStandardItemModel>
#include <QStylePainter>
#include <QStyledItemDelegate>
#include <QTimer>

namespace {
// A combo box that shows translated texts, keeps group titles from being chosen and finds entries
// by typed letters. Keys reach Tasteaza from keyPressEvent when the list is closed and from
// eventFilter when it is open. It extends FSearchText, looks for an entry and passes it to
// Selecteaza; the delegate marks the same letters in the open list. Opening and closing the list
// both end the search.
constexpr int PauzaCautare = 1200; // ms after which a key begins a new search
constexpr int IndentareSubTitlu = 12;
const QColor CuloareGasit(255, 204, 0);

QStringList Cuvinte(const QString& text) { return text.split(u' ', Qt::SkipEmptyParts); }
bool Contine(const QString& text, const QString& cautat) { return CautaTextNLS(text, cautat, false).Pozitie >= 0; }

// Light letters would not show on the marking colour.
void InchideLiterele(QPalette& paleta) {
    for (const QPalette::ColorRole rol : {QPalette::Text, QPalette::ButtonText, QPalette::HighlightedText})
        if (const QColor c = paleta.color(rol); c.red() + c.green() + c.blue() >= 200) paleta.setColor(rol, Qt::black);
}
} // namespace

// Entries of the open list: their shown text, with the letters that the search has found.
class TKSComboBox::TDesenItem : public QStyledItemDelegate {
public:
    explicit TDesenItem(TKSComboBox& combo) : QStyledItemDelegate(&combo), FCombo(combo) {}

protected:
    void initStyleOption(QStyleOptionViewItem* o, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(o, index);
        o->text = FCombo.TextAfisat(index.row());
        if (FCombo.EsteTitluGrupa(index.row())) {
            o->font.setBold(true);
            o->state |= QStyle::State_Enabled; // grey would say that it may be chosen at other times
            o->backgroundBrush = o->palette.button();
        } else if (FCombo.FMarkText) {
            o->backgroundBrush = CuloareGasit;
            o->palette.setColor(QPalette::Highlight, CuloareGasit.darker(115));
            InchideLiterele(o->palette);
        }
    }

    void paint(QPainter* p, const QStyleOptionViewItem& optiuni, const QModelIndex& index) const override {
        QStyleOptionViewItem o = optiuni;
        const bool titlu = FCombo.EsteTitluGrupa(index.row());
        // Entries are indented only when the list has titles to stand under.
        if (!titlu && !FCombo.FIndecsiTitluri.empty()) o.rect.adjust(IndentareSubTitlu, 0, 0, 0);
        QStyledItemDelegate::paint(p, o, index);
        if (titlu || FCombo.FSearchText.isEmpty()) return;

        // The base class painted from its own copy of the option, so text and font are filled in
        // here again to find where the letters stand.
        initStyleOption(&o, index);
        const QRect loc = FCombo.style()->subElementRect(QStyle::SE_ItemViewItemText, &o, o.widget);
        const int margine = FCombo.style()->pixelMetric(QStyle::PM_FocusFrameHMargin, &o, o.widget) + 1;
        const QString& cautat = FCombo.FSearchText;
        p->save();
        p->setFont(o.font);
        p->setPen(Qt::black);
        // A search text found in one piece is marked whole, otherwise word by word: "ber str"
        // marks two places in "Berlin Street".
        for (const QString& parte : Contine(o.text, cautat) ? QStringList(cautat) : Cuvinte(cautat)) {
            const TPozitieText gasit = CautaTextNLS(o.text, parte, false);
            if (gasit.Pozitie < 0) continue;
            const QString litere = o.text.mid(gasit.Pozitie, gasit.Lungime);
            // The mark starts after the width of the letters before it. Its own width comes from
            // the letters found, whose number may differ from those typed.
            const QRect r(loc.left() + margine + o.fontMetrics.horizontalAdvance(o.text.left(gasit.Pozitie)), loc.top(),
                          o.fontMetrics.horizontalAdvance(litere), loc.height());
            p->fillRect(r, CuloareGasit);
            p->drawText(r, Qt::AlignVCenter | Qt::TextDontClip | Qt::TextSingleLine, litere);
        }
        p->restore();
    }

private:
    TKSComboBox& FCombo;
};

TKSComboBox::TKSComboBox(QWidget* parinte) : QComboBox(parinte) {
    setItemDelegate(new TDesenItem(*this));
    // While the list is open, its view gets the keys, not the box.
    view()->installEventFilter(this);
    // Covers changes made by the program as well, so a title does not stay current.
    connect(this, &QComboBox::currentIndexChanged, this, [this] { ParasesteTitlul(); });
    connect(this, &QComboBox::activated, this, [this] {
        FHasChanged = true;
        update();
    });
}

void TKSComboBox::SetExt_TraduceLocal(std::function<QString(const QString&)> v) {
    FExt_TraduceLocal = std::move(v);
    update();
}

void TKSComboBox::SetMarkText(bool v) {
    FMarkText = v;
    update();
}

QString TKSComboBox::TextAfisat(int index) const {
    if (index < 0) return {};
    return FExt_TraduceLocal ? FExt_TraduceLocal(itemText(index)) : itemText(index);
}

// ---- Titles ------------------------------------------------------------------------------------------------------------

void TKSComboBox::SeteazaTitluriGrupe(const std::vector<int>& indecsi) {
    FIndecsiTitluri = indecsi;
    // Other kinds of model cannot disable entries this way; there the search and ParasesteTitlul
    // still pass over titles.
    if (auto* itemi = qobject_cast<QStandardItemModel*>(model()))
        for (int i = 0; i < count(); ++i)
            itemi->item(i)->setEnabled(!EsteTitluGrupa(i)); // keys and clicks leave it out
    // The entry that was current may just have become a title.
    ParasesteTitlul();
    update();
}

bool TKSComboBox::EsteTitluGrupa(int index) const {
    return index >= 0 && std::ranges::find(FIndecsiTitluri, index) != FIndecsiTitluri.end();
}

// Goes to the next entry that is no title, or back if none follows: with titles 0 and 3 among four
// entries, 3 leads to 2. If all are titles it ends at -1, no entry.
void TKSComboBox::ParasesteTitlul() {
    if (!EsteTitluGrupa(currentIndex())) return;
    int i = currentIndex();
    while (i < count() && EsteTitluGrupa(i)) ++i;
    if (i == count())
        for (i = currentIndex(); EsteTitluGrupa(i);) --i;
    setCurrentIndex(i);
}

// ---- Search ------------------------------------------------------------------------------------------------------------

int TKSComboBox::CautaItemDupaTextAfisat(const QString& cautat) const {
    if (cautat.isEmpty()) return -1;
    // Tries each entry once, beginning after dupa and going round: with 5 entries and dupa 3 the
    // order is 4, 0, 1, 2, 3. With -1 it begins at the first.
    const auto primul = [this](int dupa, const auto& sePotriveste) {
        for (int k = 1; k <= count(); ++k) {
            const int i = (dupa + k) % count();
            if (!EsteTitluGrupa(i) && sePotriveste(TextAfisat(i))) return i;
        }
        return -1;
    };
    const auto incepeCu = [](const QString& inceput) {
        return [inceput](const QString& text) { return CautaTextNLS(text, inceput, true).Pozitie >= 0; };
    };
    // In the open list the marked row is ahead of the current index, which changes only with the
    // choice.
    const int selectat = view()->isVisible() ? view()->currentIndex().row() : currentIndex();
    int gasit = -1;
    // One letter typed repeatedly, as "bbb", steps through the entries that begin with it. If
    // there are none, the text is searched as it stands.
    if (cautat.size() > 1 && cautat.count(cautat.front(), Qt::CaseInsensitive) == cautat.size())
        gasit = primul(selectat, incepeCu(cautat.left(1)));
    if (gasit < 0) gasit = primul(-1, incepeCu(cautat));
    const QStringList cuvinte = Cuvinte(cautat);
    // As a last resort all the words must occur somewhere in the entry, in any order.
    if (gasit < 0 && !cuvinte.isEmpty())
        gasit = primul(-1, [&cuvinte](const QString& text) {
            return std::ranges::all_of(cuvinte, [&text](const QString& c) { return Contine(text, c); });
        });
    return gasit;
}

// Returns true when the key is used up by the search; otherwise the caller handles it as usual.
bool TKSComboBox::Tasteaza(const QKeyEvent& e) {
    if (!FQuickSearch || isEditable() || count() == 0 || e.modifiers() & (Qt::ControlModifier | Qt::AltModifier))
        return false;
    // After a key at 1000, one at 2200 still continues the search and one at 2201 begins a new
    // one.
    const bool nou = e.timestamp() > FSearchTick + PauzaCautare;
    QString text = FSearchText;
    if (e.key() == Qt::Key_Backspace) {
        if (text.isEmpty()) return true;
        text.chop(1);
    } else if (e.key() == Qt::Key_Space && (text.isEmpty() || nou)) {
        FSearchText.clear();
        return false; // opens the list
    } else if (!e.text().isEmpty() && e.text().front().isPrint()) {
        text = (nou ? QString() : text) + e.text();
    } else {
        if (e.key() == Qt::Key_Escape) FSearchText.clear();
        return false;
    }
    FSearchTick = e.timestamp();
    const int gasit = CautaItemDupaTextAfisat(text);
    // A letter that leads nowhere is dropped and the earlier search text stays. An emptied text is
    // accepted and leaves the selection where it is.
    if (gasit < 0 && !text.isEmpty()) {
        QApplication::beep();
        return true;
    }
    FSearchText = text;
    FGasit = gasit;
    if (gasit >= 0) Selecteaza(gasit);
    view()->viewport()->update();
    return true;
}

// In the open list this only moves the mark, and the choice is still to come. With the list closed
// the entry is chosen at once, and activated is sent by hand because setCurrentIndex does not send
// it.
void TKSComboBox::Selecteaza(int index) {
    if (view()->isVisible()) {
        view()->setCurrentIndex(model()->index(index, modelColumn(), rootModelIndex()));
    } else if (index != currentIndex()) {
        setCurrentIndex(index);
        Q_EMIT activated(index);
    }
}

void TKSComboBox::keyPressEvent(QKeyEvent* e) {
    static constexpr int sageti[] = {Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right};
    if (Tasteaza(*e)) return;
    // Arrow keys do not change the value of the box; with Alt they go on to Qt, so Alt+Down still
    // opens the list.
    if (std::ranges::find(sageti, e->key()) != std::end(sageti) && !(e->modifiers() & Qt::AltModifier)) return;
    QComboBox::keyPressEvent(e);
}

bool TKSComboBox::eventFilter(QObject* obiect, QEvent* e) {
    // Qt may close the list on this event, before the key press comes.
    if (e->type() == QEvent::ShortcutOverride && static_cast<const QKeyEvent*>(e)->key() == Qt::Key_Escape)
        FSearchText.clear();
    if (obiect == view() && e->type() == QEvent::KeyPress) {
        const auto& tasta = *static_cast<const QKeyEvent*>(e);
        if (Tasteaza(tasta)) return true;
        static constexpr int mutari[] = {Qt::Key_Up,  Qt::Key_Down,   Qt::Key_Home,
                                         Qt::Key_End, Qt::Key_PageUp, Qt::Key_PageDown};
        // Moving by hand ends the search, but the key still goes on to move the mark.
        if (std::ranges::find(mutari, tasta.key()) != std::end(mutari)) {
            FSearchText.clear();
            view()->viewport()->update();
        }
    }
    return QComboBox::eventFilter(obiect, e);
}

// ---- The list and the box ----------------------------------------------------------------------------------------------

void TKSComboBox::showPopup() {
    FSearchText.clear();
    int latime = FDropDownFixedWidth;
    // Without a fixed width the widest shown text decides, measured in bold if there are titles,
    // as these are painted so.
    if (latime < 1) {
        QFont font = view()->font();
        font.setBold(!FIndecsiTitluri.empty());
        const QFontMetrics litere(font);
        for (int i = 0; i < count(); ++i) latime = std::max(latime, litere.horizontalAdvance(TextAfisat(i)));
        latime += 16 + view()->verticalScrollBar()->sizeHint().width();
        if (!FIndecsiTitluri.empty()) latime += IndentareSubTitlu;
    }
    view()->setMinimumWidth(std::min(latime, screen()->availableGeometry().width() - 8));
    // Lets the list use the screen's height: 1040 with rows of 20 gives 52 entries. The check also
    // prevents a division by zero.
    if (const int rand = view()->sizeHintForRow(0); rand > 0)
        setMaxVisibleItems(screen()->availableGeometry().height() / rand);
    QComboBox::showPopup();
}

void TKSComboBox::hidePopup() {
    // Queued: after Enter or a click Qt itself selects the entry next, and the choice must be told only once.
    if (view()->isVisible() && !FSearchText.isEmpty() && view()->currentIndex().row() == FGasit)
        QTimer::singleShot(0, this, [this, gasit = FGasit] { Selecteaza(gasit); });
    // Cleared only after the test above has used it. Escape has emptied it earlier, so closing the
    // list that way does not choose the found entry.
    FSearchText.clear();
    QComboBox::hidePopup();
}

void TKSComboBox::paintEvent(QPaintEvent*) {
    QStylePainter p(this);
    QStyleOptionComboBox o;
    initStyleOption(&o);
    // Qt would draw the item's own text, so the box is painted here in full with the translated
    // one.
    o.currentText = TextTradus();
    p.drawComplexControl(QStyle::CC_ComboBox, o);
    const QRect caseta = style()->subControlRect(QStyle::CC_ComboBox, &o, QStyle::SC_ComboBoxEditField, this);
    // The marking colour takes precedence over the highlight that follows a change by the user.
    if (FMarkText) {
        p.fillRect(caseta, CuloareGasit);
        InchideLiterele(o.palette);
        p.setPen(o.palette.color(QPalette::Text));
    } else if (FHasChanged && ShowFocusRectAfterChange) {
        p.fillRect(caseta, o.palette.highlight());
        const QColor litere = o.palette.color(QPalette::HighlightedText);
        for (const QPalette::ColorRole rol : {QPalette::Text, QPalette::ButtonText}) o.palette.setColor(rol, litere);
        p.setPen(litere);
    }
    // The label comes last, or the fills above would cover it.
    p.drawControl(QStyle::CE_ComboBoxLabel, o);
}
