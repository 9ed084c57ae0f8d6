// The files of the sample plant.
//
// Data root:
//     Date Proba\              the container "Proba", in an archive
//     Date Liber\              its tables as single files, of an older version: what an upgrade starts from
//     SetariLocale.cds ...     what workstation and dealer have of their own
// Beside the programs:
//     Translation\             languages
//     Fraze.ini, NVTalvik_ExportWndDB.ini
//
// The orders are made on an engine (orders/SampleOrders.h). Not written yet: their files Comanda1.cfu to Comanda3.cfu in the root, and the
// predefined shape FormePredef\Standard\Fix.cfu in the container.
#pragma once

#include <QString>

// Folders that are missing are made; files that are there are replaced.
void MakePlantFiles(const QString& root, const QString& programs);
