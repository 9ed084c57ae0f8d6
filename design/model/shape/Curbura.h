// The rule by which arches are refused, whether a window is made or changed: a profile can't be bent to a radius below its
// width, since nothing would be left of its inner edge. Where the catalogue gives a smaller least radius, as for milled
// wood, that one counts, as long as the pane keeps an arch.
#pragma once

#include <QString>

class TFormaNereg;
class TLatura;
class TNVTrsStringsV2;
struct TProfil;

// Each returns the message that says so, or an empty text for an arch that can be made.
QString MesajCurburaImposibila(double raza, const TProfil& profil, const TNVTrsStringsV2& rs);
QString MesajCurburaImposibila(const TLatura& latura, const TProfil& profil); // the profile on that side
// Of the first such side. What was wrong before may still be changed: a side counts only if it is tighter than those of the
// shape that this one replaces.
QString MesajCurburaImposibila(const TFormaNereg& forma, const TFormaNereg* inlocuita = nullptr);
