// The captions and hints of a desktop window, handed to the translation engine.
#pragma once

#include "containers/NVTrsEngineV2.h"

class QObject;
class QWidget;

// Those of the window and of everything in it that has an object name: labels, buttons, boxes, groups, menus, and tabs
// whose page has a window title. Windows inside
// an MDI area are windows of their own. What the program has written over a caption stays.
class TTexteFereastra : public ITexteFormular {
public:
    explicit TTexteFereastra(QWidget& fereastra) : FFereastra(fereastra) {}

    QString NumeFormular() const override; // the window's object name
    void ParcurgeTexte(const TTraduce& traduce) override;

private:
    static void Parcurge(QObject& obiect, const TTraduce& traduce);
    static void Text(QObject& obiect, const char* proprietate, const QString& nume, const TTraduce& traduce);

    QWidget& FFereastra;
};

inline void TraduceFereastra(QWidget& fereastra, TNVTrsEngineV2& limba) {
    TTexteFereastra texte(fereastra);
    limba.TranslateForm(texte);
}
