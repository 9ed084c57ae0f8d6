// Shows the standard boxes over the active window.
#include "production/clientcore/desktop/Dialoguri.h"

#include "KSComponents/files/Fisiere.h"
#include "containers/DataSetInExcel.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/Cai.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

#include <QApplication>
#include <QFileDialog>
#include <QInputDialog>
#include <QPushButton>

// Message and question boxes share one modal helper, which differs between them only by a Cancel
// button. The prompts for a text and for a file name return an empty optional when the user gives
// up, so a caller can tell that from an empty answer. The Excel export hands its file prompt on as
// a callback, and that prompt remembers the chosen folder in a settings file.
static bool ArataCaseta(const QString& text, TTipDialog tip, bool cuAnulare) {
    QMessageBox caseta(SemnDialog(tip), QApplication::applicationDisplayName(), text, QMessageBox::Ok,
                       QApplication::activeWindow());
    // By default Qt guesses the format, and a message holding something like "<b>" would be shown
    // as markup.
    caseta.setTextFormat(Qt::PlainText);
    if (cuAnulare) {
        caseta.addButton(QMessageBox::Cancel)->setText(TraduceTextGeneral(u"Anulează"_s));
        // Enter then declines, so a question is not accepted by a key pressed out of habit.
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

// The dialog opens in the folder of the last export. Whether to replace a file is asked here: the dialog itself
// would look for the name without its ending.
static std::optional<QString> AlegeFisierExcel(QWidget* parinte, const QString& propus, const QString& filtru) {
    const QString sectiune = u"Main"_s, cheie = u"Folder"_s;
    // Without a settings folder there is no ini: the dialog starts in the home folder and the
    // choice is not remembered.
    const auto ini =
        DirSalvareSetari().isEmpty() ? nullptr : DeschideIniCuReincercare(CaleFisierSetari(u"DataSet2Excel.ini"_s));
    const QDir folder(ini ? ini->ReadString(sectiune, cheie, QDir::homePath()) : QDir::homePath());
    QString cale = folder.filePath(propus);
    do {
        // Qt reads the patterns, separated by blanks, from the filter's title.
        cale = QFileDialog::getSaveFileName(parinte, {}, cale, filtru.section(u'|', 0, 0).remove(u','), nullptr,
                                            QFileDialog::DontConfirmOverwrite);
        if (cale.isEmpty()) return {};
        // The ending goes on before the test, so the name tested is the one returned. After a
        // refusal the dialog opens again with this full name.
        cale = CuExtensiaExcel(cale);
    } while (QFileInfo::exists(CalePeDisc(cale)) &&
             !ConfirmaMesaj(QFileDialog::tr("%1 already exists.\nDo you want to replace it?").arg(cale),
                            TTipDialog::Avertizare));
    if (ini) {
        ini->WriteString(sectiune, cheie, QFileInfo(cale).absolutePath());
        ini->UpdateFile();
    }
    return cale;
}

void ExportaInExcel(QWidget* parinte, TDataSet& ds, const QString& numePropus) {
    // Binding the parent leaves a function of the proposed name and the filter.
    ExportaDataSetInExcel(ds, numePropus, std::bind_front(AlegeFisierExcel, parinte));
}
