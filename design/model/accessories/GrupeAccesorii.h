// The groups by which accessories may be made in orders of their own.
#pragma once

#include <QString>

class TAccesorii;

inline const QString FaraGrupaAcc = u"0"_s; // the group of accessories that have none

// Returns the group in whose order an accessory may be made. Empty when the settings keep it with its position.
QString GrupaDeImpartit(const TAccesorii& Accesorii, int Index);
