// Ties the translating combo box to its field.
#include "production/supervision/KSDBComboBox.h"

#include "platform/desktop/FieldControls.h"

// Fills the list with the field's values and binds it to the field, while a callback supplies the
// translation for display.
TKSDBComboBox::TKSDBComboBox(TDataSource& sursa, const QString& camp, const QStringList& valori, QWidget* parinte)
    : TKSComboBox(parinte) {
    addItems(valori);
    SetExt_TraduceLocal([this](const QString& text) { return Tradus(text); });
    BindToField(*this, sursa, camp);
}

QString TKSDBComboBox::Tradus(const QString& text) const {
    // The control's own translator wins, even over a set category.
    if (Ext_TraduceLocal) return Ext_TraduceLocal(findText(text), text);
    // Without category or translator the text stays unchanged.
    return DrawTranslated_CodGrupa != ttNu && TraducatorDate ? TraducatorDate(DrawTranslated_CodGrupa, text) : text;
}
