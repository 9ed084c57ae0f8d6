// Printing of the pictures that the design product stores as documents of an element: work sheets, labels.
#pragma once

#include <QString>

class QIODevice;
class QPrinter;
class TClientDataSet;

// What a print job is made of.
struct TDocumentDeTiparit {
    QIODevice& Imagine;                    // a metafile, PNG or JPEG from its start; anything else prints nothing
    int IndexDoc = 0;                      // from 0
    int NrPagini = 1;                      // pieces of the element: a picture with a strip for each prints one per page
    TClientDataSet* cdsTexteSup = nullptr; // date and time printed over documents; may be null or closed
};

// To the printer of that name; an empty or unknown one means the default printer. Raises Exception when the platform cannot
// print.
void TiparesteImagineDocument(const TDocumentDeTiparit& doc, const QString& imprimanta);
void TiparesteImagineDocument(const TDocumentDeTiparit& doc, QPrinter& imprimanta);
