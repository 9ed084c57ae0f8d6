// The list in which the user ticks the columns that a grid shows. It covers the control that it belongs to.
#pragma once

#include <QWidget>
#include <functional>
#include <vector>

class QCheckBox;
class QLineEdit;
class QListWidget;

struct TColumnChoice {
    QString FieldName, Caption;
    bool Visible;
};

class TColumnChooser : public QWidget {
public:
    explicit TColumnChooser(QWidget* parent);

    void Choose(const std::vector<TColumnChoice>& columns); // opens it

    std::function<void(const std::vector<TColumnChoice>&)> OnChosen; // "OK"

private:
    void Fill();
    bool eventFilter(QObject* watched, QEvent* event) override;

    std::vector<TColumnChoice> FColumns;
    QLineEdit* FSearch;
    QCheckBox* FAll;
    QListWidget* FList;
};
