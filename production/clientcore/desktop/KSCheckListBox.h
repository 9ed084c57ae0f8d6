// A list of entries to tick. It can show translated texts, and one or two colours before each.
#pragma once

#include <QColor>
#include <QListWidget>
#include <array>
#include <functional>

enum class TKSListBoxColorsNbr { None, One, Two };

// Items and their texts are the program's own; each new one has a tick box, empty at first.
class TKSCheckListBox : public QListWidget {
public:
    explicit TKSCheckListBox(QWidget* parinte = nullptr);

    void
    SetExt_TraduceLocal(std::function<QString(const QString& netradus)> v); // what users see instead of an item's text
    QString ItemTextToShow(int index) const;                                // without blanks around it; "" for -1

    void SetColorsNbr(TKSListBoxColorsNbr v);
    void SetExt_OnGetColors(std::function<std::array<QColor, 2>(int index)> v); // without it no colours show

    QStringList CheckedItemsText() const;
    QString SelectedItemText() const;  // "" without one
    int MaxNecessaryCompWidth() const; // at which every item shows whole, at the present height

private:
    class TDesenItem;

    std::function<QString(const QString&)> FExt_TraduceLocal;
    std::function<std::array<QColor, 2>(int)> FExt_OnGetColors;
    TKSListBoxColorsNbr FColours = TKSListBoxColorsNbr::None;
};
