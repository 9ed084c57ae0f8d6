// The layouts of the tables that the catalogue upkeep creates, and the way from a layout to a table.
//
// A layout is a text of "Name Type" items joined by commas. Types: Wn wide text and An 8-bit text of n characters, WM wide
// memo, M memo, I integer, F double, G picture. A flag is an A1 that holds "X" or nothing.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"

#include <memory>

TFieldDefs CampuriDinText(const QString& campuri);
std::unique_ptr<TKSClientDataSet> TabelNou(const QString& campuri); // open, empty, without a change log

namespace TabeleCatalog {

extern const QString NV_Ver, ValoriGlobale, TipuriUmpluturaEtichete, FiltreOfertarePeSisteme, FormeOfertarePeSisteme,
    ScriptTrsTables, ConfigurariAtrium, AccesoriiComp, SetariOptiPtConsum, FunctiiDXF, ZoneOf;
extern const QString AdausuriAccesorii, ArticoleMontaj, AdausuriMontaj, ImaginiSerii, DesenArtFer;
extern const QString AccesoriiCulori, AccesoriiCuloriApl, ExportPreturi;

} // namespace TabeleCatalog
