// The small modal boxes of the desktop programs: messages, questions, a line of input, the name of an exported file.
// The captions of their buttons pass through TraduceTextGeneral.
#pragma once

#include "production/clientcore/NVTalvikConst.h"

#include <QMessageBox>
#include <optional>

class TDataSet;

QMessageBox::Icon SemnDialog(TTipDialog tip); // the icon of such a box

void AfiseazaMesaj(const QString& text, TTipDialog tip = TTipDialog::Eroare); // nothing for an empty text
bool ConfirmaMesaj(const QString& text, TTipDialog tip); // true for OK; Cancel is the default button

// Asks for a line of text; nothing when the user gives up.
std::optional<QString> CereText(QWidget* parinte, const QString& titlu, const QString& intrebare,
                                const QString& propus = {});

// Asks for a file name, proposing this one, and writes the dataset there. Nothing for a closed dataset.
void ExportaInExcel(QWidget* parinte, TDataSet& ds, const QString& numePropus = {});
