// Order files for tests and fuzz targets: the document inside a file, an order with a little of everything, and a writer
// of the old binary form, which the system itself only reads.
#pragma once

#include "KSComponents/xml/NVXMLDocument.h"
#include "platform/base/Literals.h"

class TComandaCFU;
class TNVEngine;

TNVXMLDocument DocumentOf(QByteArray file, TNVEngine& engine); // plain or enciphered
QByteArray FileOf(const TNVXMLDocument& document);             // plain
std::vector<TNVXMLNode*> AllElements(TNVXMLNode& root);        // parents before their children

// 1: two leaves, with an accessory. 2: arched, with a mullion, a sash, glazing bars and a frame extension. 3: a panel of
// two. The order has a client, an offer, an accessory with script caches, and a consumption row for each position.
std::unique_ptr<TComandaCFU> NewFullOrder(TNVEngine& engine);

// Opens the bytes into a new order. A file may be refused or be reported as damaged; one that opens must be an order that
// can be walked, saved and opened again. Anything else throws. Returns whether it opened.
bool OpensSoundlyOrNotAtAll(const QByteArray& file, TNVEngine& engine);

// The old binary form of one order. Position 1 is a window of 1200 x 1400 with a mullion and a sash on the left; 2 is a
// panel of a fixed window of 900 x 1200 and a connecting profile. The values stand in TestOrderFiles.cpp.
struct TLegacyOrder {
    QByteArray Version = "4.1.02";
    bool PanelMemberHasShape = true;
    QString Series = u"Sigma 60"_s, WindowSeries = u"Sigma 60"_s, PanelSeries = u"Sigma 60"_s;
    QString IdSuffix = u"XYZ"_s;
};
QByteArray LegacyOrderFile(const TLegacyOrder& order = {});
extern const QByteArrayList LegacyVersions; // oldest first
