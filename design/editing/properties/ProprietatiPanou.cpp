// The properties that only a panel has.
#include "design/editing/properties/ProprietatiPanou.h"

#include "design/editing/properties/Schimbare.h"

#include "design/editing/properties/Proprietati.h"
#include "design/editing/series/SchimbareSerie.h"
#include "design/engine/NVEngine.h"
#include "design/model/panel/Panou.h"

// Replaces a panel when its series changes and sets one arch over it; whatever panel the engine
// hands back becomes the bound one.
TPanou* TProprietatiPanou::SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie) {
    const TSchimbare schimbare(FPropParinte, Panoul());
    TPanou* panou = FPropParinte.FNVEng.SchimbSerie()->SchimbaSeriePanou(Panoul(), ASerie, ASubSerie, FPropParinte.FNod,
                                                                         FPropParinte.FNodWarn);
    // A null result leaves the old panel bound, with the colour tables of its series.
    if (panou) Leaga(*panou);
    return panou;
}

void TProprietatiPanou::SetHBolta(float v) {
    Panoul().SelecteazaToateFerUsi();
    Panoul().SeteazaHBolta(v);
}
