// The groups by which accessories may be made in orders of their own.
#pragma once

#include <QString>

class TAccesorii;
struct TAccesoriu;

QString GrupaDeImpartit(const TAccesoriu& Accesoriu); // "0" for one that has none
// Returns whether the settings keep that accessory with its position. One of the order itself has none.
bool EsteLegatDePozitie(const TAccesorii& Accesorii, int Index);
