// A push button that a finger in a glove can hit.
#pragma once

#include <QPushButton>

class TButonMare : public QPushButton {
public:
    TButonMare(const char* nume, const QString& text) : QPushButton(text) { setObjectName(QLatin1String(nume)); }
    QSize sizeHint() const override {
        const QSize s = QPushButton::sizeHint();
        return {std::max(s.width() + 28, 110), std::max(s.height(), 40)};
    }
    QSize minimumSizeHint() const override { return {QPushButton::minimumSizeHint().width(), 28}; }
};
