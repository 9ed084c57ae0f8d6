// The texts that Qt writes itself: buttons, menus of text boxes, dialogs for files, colours and printing. Qt brings none in
// Romanian.
#pragma once

#include <QLocale>
#include <QString>

// From now on they are Romanian when this is Romanian's own name, else English. REQUIRES the application object.
void SeteazaLimbaTextelorQt(const QString& limba);

QLocale LocalaLimbii(const QString& limba); // names of months and days, for calendars; by the language's own name
