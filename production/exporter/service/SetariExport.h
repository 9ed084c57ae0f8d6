// The exporter's settings, "NVTalvik_ExportWndDB.ini" in the service's folder. While that file is missing, both readers
// make it from "NVTalvik_ExportWndDB.model.ini".
#pragma once

#include <QStringList>

struct TSetariGeneraleExport {
    QString RootPath; // of the design product's data; empty: the program's folder
    QStringList Containere;
};
TSetariGeneraleExport CitesteSetariGeneraleExport();

struct TSetariServerExport {
    QString URL, APIKey; // the key is empty when it cannot be read
};
// A key that stands in the clear, or in the form of earlier releases, is written back protected. The earlier form needs
// the installation's phrase "ParolaCheieExport".
TSetariServerExport CitesteSetariServerExport();
