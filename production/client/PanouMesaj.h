// The large message: read from some metres away, it covers its parent's area, or stands along the lower edge and covers
// nothing: the parent's layout makes room for it.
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
    void hideEvent(QHideEvent* e) override;

private:
    void FaLoc(int inaltime);

    QString FText;
    TColor FFundal = clBtnFace;
    bool FInParteaDeJos = false;
};
