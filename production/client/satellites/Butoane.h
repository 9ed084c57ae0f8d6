// Buttons of the satellite windows, large enough for a finger in a glove.
#pragma once

#include <QPushButton>

class QButtonGroup;
class QVBoxLayout;

class TButonMare : public QPushButton {
public:
    TButonMare(const char* nume, const QString& text) : QPushButton(text) { setObjectName(QLatin1String(nume)); }
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
};

// A column of numbered buttons of which one is down at a time; in the group each has its number. In a low window they are
// lower, so that all can be reached.
QVBoxLayout* ButoaneNumerotate(QButtonGroup& grup, const QString& prefix, int primul, int ultimul, int latura);
