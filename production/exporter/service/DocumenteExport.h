// The two documents that the production cockpit takes: an order with its lines, and the tags, which are the codes linked
// to its windows. Names and order of their elements are the cockpit's format.
#pragma once

#include "KSComponents/xml/NVXMLDocument.h"

class TComandaCFU;

// Weights and glass thicknesses come from the order's stored consumption, and are 0 without one.
TNVXMLDocument DocumentComanda(TComandaCFU& comanda);

// Adds the tag of the window with that number, which names the same line and cover frame as the order's document.
void AdaugaTag(TNVXMLNode& tags, const QString& idUnicOferta, int nrFer, const QString& wndCode);

// Returns the cockpit's three letters for a country's two or three, or for Romania's name; empty for all else.
QString CodTaraISO3(const QString& tara);
QString FormateazaGreutateXML(double kg);
