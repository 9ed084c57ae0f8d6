// The large message: read from some metres away, it fills its window's area or lies along its lower edge.
#pragma once

#include "platform/base/Color.h"

#include <QWidget>

class TPanouMesaj : public QWidget {
public:
    explicit TPanouMesaj(QWidget* parinte);

    void Arata(const QString& text, TColor fundal, bool inParteaDeJos = false);
    const QString& Text() const { return FText; }
    TColor Fundal() const { return FFundal; }
    void Asaza(); // anew in its parent, whose size changed

protected:
    void paintEvent(QPaintEvent* e) override;

private:
    QString FText;
    TColor FFundal = clBtnFace;
    bool FInParteaDeJos = false;
};
