// Any dataset as a spreadsheet in XLSX form.
#pragma once

#include <QStringList>
#include <functional>
#include <optional>

class QIODevice;
class TDataSet;

// The rows of the dataset's view, whatever its current row, which stays. Only the named fields, in that order; none named:
// all. The first header row holds the field names, "cuTitluri" adds one with the display labels, "titlu" stands above both.
// "protejeaza" locks the sheet without a password, but for the columns "deblocate". The form is XLSX whatever "xlsx" says.
void ScrieDataSetInExcel(TDataSet& ds, QIODevice& iesire, const QStringList& campuri = {}, bool cuTitluri = false,
                         bool protejeaza = false, const QStringList& deblocate = {}, const QString& titlu = {},
                         bool xlsx = true);

QString CuExtensiaExcel(const QString& fisier); // the name with ".xlsx", unless it ends so

// The save dialog of a window: gets a proposed name and a filter, answers the chosen path or nothing.
using TAlegeFisier = std::function<std::optional<QString>(const QString& propus, const QString& filtru)>;

// The visible fields under their display labels, as a file whose name ends in ".xlsx". False for a closed dataset and when
// no file was chosen. A file that cannot be written raises Exception, and none stays.
bool ExportaDataSetInExcel(TDataSet& ds, const QString& fisier, const TAlegeFisier& alege = {});
