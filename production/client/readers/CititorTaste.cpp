// Which key was pressed, whatever the keyboard layout makes of it: readers type as if every layout were the same.
#include "production/client/readers/CititorTaste.h"

#include <QKeyEvent>

int TastaVirtuala(const QKeyEvent& e) {
    const int k = e.key();
    if (k >= Qt::Key_F1 && k <= Qt::Key_F12) return vkF1 + k - Qt::Key_F1;
    if (k == Qt::Key_Return || k == Qt::Key_Enter) return vkReturn;
    if (k == Qt::Key_Insert) return vkInsert;
    if (e.modifiers() & Qt::KeypadModifier) return k == Qt::Key_Minus ? vkNumMinus : 0;
    // The row of digits by its place: with Shift, and on some layouts without it, its keys give other characters.
    constexpr int PrimaCifra = 10; // of X11 and Wayland: 1 to 9, then 0
    if (const int loc = int(e.nativeScanCode()) - PrimaCifra; loc >= 0 && loc < 10) return vkCifra0 + (loc + 1) % 10;
    if (k >= Qt::Key_0 && k <= Qt::Key_9) return vkCifra0 + k - Qt::Key_0;
    if (k >= Qt::Key_A && k <= Qt::Key_Z) return vkLiteraA + k - Qt::Key_A;
    switch (k) {
    case Qt::Key_Plus:
    case Qt::Key_Equal: return vkPlus;
    case Qt::Key_Comma:
    case Qt::Key_Less: return vkVirgula;
    case Qt::Key_Minus:
    case Qt::Key_Underscore: return vkMinus;
    case Qt::Key_Period:
    case Qt::Key_Greater: return vkPunct;
    }
    return 0;
}

QChar CaracterDinTasta(int vk, bool shift) {
    if (vk >= vkCifra0 && vk < vkCifra0 + 10) return QChar(vk);
    if (vk >= vkLiteraA && vk < vkLiteraA + 26) return QChar(shift ? vk : vk + 32);
    if (vk >= vkPlus && vk <= vkPunct) return QChar("+,-."[vk - vkPlus]);
    return {};
}
