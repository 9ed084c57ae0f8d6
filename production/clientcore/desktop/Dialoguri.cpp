// Shows the standard boxes over the active window.
#include "production/clientcore/desktop/Dialoguri.h"

#include "containers/DataSetInExcel.h"
#include "design/definitions/LegaturiProces.h"

#include <QApplication>
#include <QFileDialog>
#include <QInputDialog>
#include <QPushButton>

static bool ArataCaseta(const QString& text, TTipDialog tip, bool cuAnulare) {
    QMessageBox caseta(SemnDialog(tip), QApplication::applicationDisplayName(), text, QMessageBox::Ok,
                       QApplication::activeWindow());
    caseta.setTextFormat(Qt::PlainText);
    if (cuAnulare) {
        caseta.addButton(QMessageBox::Cancel)->setText(TraduceTextGeneral(u"Anulează"_s));
        caseta.setDefaultButton(QMessageBox::Cancel);
    }
    return caseta.exec() == QMessageBox::Ok;
}

QMessageBox::Icon SemnDialog(TTipDialog tip) {
    switch (tip) {
    case TTipDialog::Eroare: return QMessageBox::Critical;
    case TTipDialog::Avertizare: return QMessageBox::Warning;
    case TTipDialog::Confirmare: return QMessageBox::Question;
    case TTipDialog::Informare: return QMessageBox::Information;
    case TTipDialog::Altul: break;
    }
    return QMessageBox::NoIcon;
}

void AfiseazaMesaj(const QString& text, TTipDialog tip) {
    if (!text.isEmpty()) ArataCaseta(text, tip, false);
}

bool ConfirmaMesaj(const QString& text, TTipDialog tip) { return ArataCaseta(text, tip, true); }

std::optional<QString> CereText(QWidget* parinte, const QString& titlu, const QString& intrebare,
                                const QString& propus) {
    QInputDialog caseta(parinte);
    caseta.setWindowTitle(TraduceTextGeneral(titlu));
    caseta.setLabelText(TraduceTextGeneral(intrebare));
    caseta.setCancelButtonText(TraduceTextGeneral(u"Anulează"_s));
    caseta.setTextValue(propus);
    return caseta.exec() == QDialog::Accepted ? std::optional(caseta.textValue()) : std::nullopt;
}

void ExportaInExcel(QWidget* parinte, TDataSet& ds, const QString& numePropus) {
    ExportaDataSetInExcel(ds, numePropus, [parinte](const QString& propus, const QString& filtru) {
        const QString cale = QFileDialog::getSaveFileName(parinte, {}, propus, filtru.section(u'|', 0, 0).remove(u','));
        return cale.isEmpty() ? std::nullopt : std::optional(cale);
    });
}
