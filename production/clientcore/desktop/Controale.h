// The look of the desktop programs, and their controls made with an object name, by which their texts are translated.
#pragma once

#include <QString>

class QGroupBox;
class QLineEdit;
class QSpinBox;
class TNVTrsStringsV2;

void AplicaStilul(); // REQUIRES the application object

QString
TextVersiune(const TNVTrsStringsV2& rs); // "Versiune" and the date of the program's file; empty when it has none

template <class T>
T* Denumit(T* control, const char* nume) {
    control->setObjectName(QLatin1String(nume));
    return control;
}

QGroupBox* Grup(const char* nume, const QString& titlu);
QLineEdit* CasetaText(const char* nume, int lungime = 0); // 0: of any length
QSpinBox* Numar(const char* nume, int minim, int maxim);
