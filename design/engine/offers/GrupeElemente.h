// Splits an offer into the element lists of its production orders, by what the settings say must not be made together.
//
// An element list is a text of items with commas between them: the position of a window, also of a panel's member; a
// panel's position times 1000 for its own profiles and accessories; and the items below.
#pragma once

#include <QStringList>

class TComandaCFU;
struct TValoriSetari;

inline const QString ElementAccesorii = u"Accesorii"_s; // the order's own accessories
inline const QString PrefixGrupaAcc = u"AccGr="_s;      // the accessories of one group
inline const QString PrefixNumereAcc = u"AccNo="_s;     // of those only the ones listed, with ";" between them
inline const QString FaraGrupeAcc = u"AccGr=---"_s;     // none of the accessories that go by groups

// Returns at least one list. REQUIRES an order that was opened as an offer.
QStringList CreazaGrupeElemente(TComandaCFU& oferta, const TValoriSetari& setari);
