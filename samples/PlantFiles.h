// The files of the sample plant.
//
// Data root:
//     Date Proba\              the container "Proba", in an archive
//     Date Liber\              its tables as single files, of an older version: what an upgrade starts from
//     SetariLocale.cds ...     what workstation and dealer have of their own
// Beside the programs:
//     Translation\             languages
//     Fraze.ini                the pass phrases
//
// What takes an engine to make comes afterwards: orders/PlantOrders.h.
#pragma once

#include <QString>

struct TSetariConexiune;

// Folders that are missing are made; files that are there are replaced.
void MakePlantFiles(const QString& root, const QString& programs);

// Makes the engines of that data root use a database server, and gives this machine the plant's pass phrases.
void PointPlantAtServer(const QString& root, const TSetariConexiune& server);
// Writes the exporter's settings into its folder.
void PointExporterAt(const QString& serviceFolder, const QString& root, const QString& url);
