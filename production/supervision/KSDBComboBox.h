// A combo box that edits a field of a dataset and shows its items translated.
#pragma once

#include "containers/TraducereDate.h"
#include "production/clientcore/desktop/KSComboBox.h"

class TDataSource;

// The items' own texts are the field's values.
class TKSDBComboBox : public TKSComboBox {
public:
    TKSDBComboBox(TDataSource& sursa, const QString& camp, const QStringList& valori, QWidget* parinte = nullptr);

    // An item is shown as the first gives it, else as the process's translator gives it for this category.
    std::function<QString(int index, const QString& text)> Ext_TraduceLocal;
    TCategorieTraducereBazaDate DrawTranslated_CodGrupa = ttNu;
    static inline std::function<QString(TCategorieTraducereBazaDate, const QString&)> TraducatorDate;

private:
    QString Tradus(const QString& text) const;
};
