// Codes of readers that type: the keys that the window sees, put together to a code.
#pragma once

#include <QString>

class QKeyEvent;

// Keys by the numbers that readers and settings of the system have always used, the same on every platform and for every
// keyboard layout. 0: none of these.
enum TTastaVirtuala {
    vkReturn = 13,
    vkInsert = 45,
    vkCifra0 = 48,
    vkLiteraA = 65,
    vkNumMinus = 109,
    vkF1 = 112,
    vkF5 = 116,
    vkF12 = 123,
    vkPlus = 187,
    vkVirgula,
    vkMinus,
    vkPunct
};
int TastaVirtuala(const QKeyEvent& e);

// What the key adds to a code: a digit, a letter (upper case with Shift), "+", ",", "-" or "."; 0 for all others.
QChar CaracterDinTasta(int vk, bool shift);
