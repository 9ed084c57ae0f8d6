// How users left their grids and windows, kept in INI files: columns with their order and width, sorting, hidden columns,
// the place of a window.
//
//     DirSalvareSetari() = dm.RootPath();                     // once, at start
//     NumeFisierSalvareSetari() = "NVTalvikClient.INI";
//     RestaureazaColoaneGrid(*dbgTabel, "dbgTabel1");          // when its dataset is open
//     SalveazaColoaneGrid(*dbgTabel, "dbgTabel1");             // before it is closed
//
// Keys begin with the object name of the grid, filter or window, so it must have one. Opening and writing a file may raise.
#pragma once

#include <QStringList>

class QWidget;
class TDataSet;
class TDBGrid;
class TDBGridFilter;
class TField;
class TMemIniFile;

// The settings folder, with its separator at the end. While it is empty nothing is saved or restored.
QString& DirSalvareSetari();
// Names the file that counts where none is given: the folder, this name and ".ini".
QString& NumeFisierSalvareSetari();
QString CaleFisierSetari(const QString& fisier); // a file without folder stands in the settings folder

// A file without folder stands in the settings folder. Nothing happens while the grid's dataset is closed. Columns that were
// saved before and are not shown now keep their place and width in the file.
void SalveazaColoaneGrid(const TDBGrid& grid, const QString& sectiune, const QString& fisier = {});
void SalveazaColoaneGridEx(const TDBGrid& grid, const QString& sectiune, const QString& fisier, bool latime,
                           bool inaltime);
// The saved columns as far as their fields exist, then those of all other visible fields; without "refaColoane" the columns
// stay and get their default widths. The sizes are those of the grid, or of the panel that it fills beside a splitter.
void RestaureazaColoaneGrid(TDBGrid& grid, const QString& sectiune, const QString& fisier = {});
void RestaureazaColoaneGridEx(TDBGrid& grid, const QString& sectiune, const QString& fisier, bool latime, bool inaltime,
                              bool refaColoane);
QStringList NumeleCampurilor(const TDataSet& ds); // while they are the same, restored columns can stay
int LatimeImplicitaColoana(const TDBGrid& grid, const TField* camp);
void TraduceTitluriColoaneGrid(TDBGrid& grid); // nothing while the program translates no field names

// No section: the filter's object name. A layout that was not restored before is not saved.
void SalveazaSetariDBGridFilter(TDBGridFilter& filtru, QString sectiune = {}, QString fisier = {});
void RestaureazaSetariDBGridFilter(TDBGridFilter& filtru, QString sectiune = {}, QString fisier = {});

// Here the file is a whole path. Windows of fixed size keep only their position.
void SalveazaPozitieForma(const QWidget& forma, const QString& sectiune, const QString& fisier);
void RestaureazaPozitieForma(QWidget& forma, const QString& sectiune, const QString& fisier);
void SalveazaPozitieFormaIni(const QWidget& forma, const QString& sectiune, TMemIniFile& ini);
void RestaureazaPozitieFormaIni(QWidget& forma, const QString& sectiune, const TMemIniFile& ini);

// Every column becomes read-only but those listed, with "," or ";" between them, in any letter case.
void SeteazaColoaneEditabile(TDBGrid& grid, const QString& lista);
