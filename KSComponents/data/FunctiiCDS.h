// Whole tables in memory: changing the structure of a filled one, and carrying tables through blobs, texts, streams and files.
// Order files, the registry, print messages and database columns hold tables in these forms: they are a contract with other
// programs. A table's bytes are those of platform/data/DataPacket.h.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"

#include <functional>
#include <memory>

// ---- Changing the structure ----
// Each answers whether it changed anything. Then every row is kept, in its order, by field name, and logging is off; order,
// named indexes and filter stay as far as their fields exist; clones keep the old rows.

// False when the field exists. Else it comes right behind dupaCamp, or at the end; every row gets the value, when the field can
// take it; an ftAutoInc field numbers the rows from 1. With ordine ("A;B") the rows are put into the order of these fields.
bool AdaugaCampInCDS(TKSClientDataSet& cds, const QString& camp, TFieldType tip, int size = 0,
                     const QString& dupaCamp = {}, const QVariant& valoare = {}, const QString& ordine = {});
bool StergeCampDinCDS(TKSClientDataSet& cds, const QString& camp);
bool SchimbaDimensiuneCampInCDS(TKSClientDataSet& cds, const QString& camp, int size); // cuts longer texts
bool SchimbaTipCampuriInCDS(TKSClientDataSet& cds, const QStringList& campuri, TFieldType tip,
                            int size); // what cannot be converted becomes Null
// 8-bit texts become wide ones, flags of one character stay. A changed table is saved to the file.
bool ConvertesteCDSLaUnicode(TKSClientDataSet& cds, const QString& cale);

// ---- Blobs ----

// A new table from the field, logging off; null when the field is empty. Bytes that are no table: null if silent, else the error.
std::unique_ptr<TKSClientDataSet> CDSDinCampBlob(const TField& camp, bool silentios = false);
QByteArray CitesteBytesDinCampBlob(const TField& camp);

// ---- Texts ----
// Writing merges the change log of a table without provider. A text that is damaged raises EConvertError or EDatabaseError.

QString CDSInHex(TClientDataSet* cds, bool zip);                 // upper case; empty for none or a closed table
std::unique_ptr<TKSClientDataSet> CDSDinHex(const QString& hex); // zipped or not; logging off; null for an empty text
QString CDSInBase64(TClientDataSet& cds);                        // without line breaks
void IncarcaCDSDinBase64(const QString& text,
                         TClientDataSet& cds); // also the structure; logging off; an error changes nothing

// ---- Streams and files ----

// Loading into a table of another structure: what the caller does on the way.
struct TIncarcareAdaptata {
    std::function<void(int numarRanduri)> Start;               // before row-by-row copying begins
    std::function<void(TDataSet& stocat, TDataSet& nou)> Rand; // stored row, new row in insert state, before its post
    std::function<void()> Pas;                                 // every 500 rows
};

// Both empty the table, then load into it. A stored table of the same structure takes its place as a whole. Of any other one
// the rows are appended by field name; a value that does not fit is left out. An error leaves the table empty and open.
void IncarcaCDSDinHexAdaptat(TKSClientDataSet& cds, const QString& hex, const TIncarcareAdaptata& apeluri = {});
// From the stream's current position; afterwards it stands right behind the table. At its end nothing is loaded. With cuLungime
// the table's length comes first, in four bytes.
void IncarcaCDSDinStreamAdaptat(TKSClientDataSet& cds, QIODevice& sursa, bool cuLungime = false);

// Whether the table is open afterwards. Tries twice, never raises.
bool IncarcaCDSDinFisier(TKSClientDataSet& cds, const QString& cale);
// Whether the file loads as a table. One whose content is damaged is deleted; one that cannot be read stays.
bool VerificaFisierCDS(const QString& cale);
