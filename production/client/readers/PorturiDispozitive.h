// The ports that the settings panel offers: for readers, for label printers.
#pragma once

#include <QStringList>

// Only ports that can be opened at the moment: serial ones by number, then parallel ones, then USB devices.
QStringList PorturiCititor();
// USB printers first, then the same ports as above.
QStringList PorturiImprimanta();
