// A list to choose from whose entries are found by typing any words of them, whatever their case and diacritics. It can
// show translated texts and has titles between its entries that cannot be chosen.
#pragma once

#include <QComboBox>
#include <functional>
#include <vector>

// Items and currentText() are the program's own texts. As in every combo box, activated() tells the user's choice. Closed, it
// leaves the arrow keys alone, so that a choice does not change by accident.
class TKSComboBox : public QComboBox {
public:
    explicit TKSComboBox(QWidget* parinte = nullptr);

    void
    SetExt_TraduceLocal(std::function<QString(const QString& netradus)> v); // what users see instead of an item's text
    QString TextAfisat(int index) const;                                    // "" for -1
    QString TextTradus() const { return TextAfisat(currentIndex()); }

    // Indexes of the titles. One that is selected gives way to the next entry, else to the one before.
    void SeteazaTitluriGrupe(const std::vector<int>& indecsi);
    bool EsteTitluGrupa(int index) const;

    void SetQuickSearch(bool v) { FQuickSearch = v; } // on at start
    // One letter typed again and again goes through the entries that begin with it. Else the first entry that begins with the
    // text, or that holds all its words. -1: none.
    int CautaItemDupaTextAfisat(const QString& cautat) const;

    void SetDropDownFixedWidth(int pixeli) { FDropDownFixedWidth = pixeli; } // 0: as wide as its widest entry

    bool MarkText() const { return FMarkText; } // the box and its entries stand on the marking colour
    void SetMarkText(bool v);

    bool ShowFocusRectAfterChange = false; // once the user has chosen, the box stands in the colours of a selection

    void showPopup() override;
    void hidePopup() override; // an entry found by typing becomes the choice, unless Escape closed the list

protected:
    void paintEvent(QPaintEvent* e) override;
    void keyPressEvent(QKeyEvent* e) override;
    bool eventFilter(QObject* obiect, QEvent* e) override;

private:
    class TDesenItem;
    bool Tasteaza(const QKeyEvent& e); // true: the key went into the search
    void Selecteaza(int index);
    void ParasesteTitlul();

    std::function<QString(const QString&)> FExt_TraduceLocal;
    std::vector<int> FIndecsiTitluri;
    bool FQuickSearch = true;
    bool FMarkText = false;
    bool FHasChanged = false; // the user has chosen at least once
    int FGasit = -1;          // the entry that FSearchText has found
    int FDropDownFixedWidth = 0;
    QString FSearchText;
    quint64 FSearchTick = 0; // when the last key came, ms
};
