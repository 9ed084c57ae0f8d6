// What the user chose in a filter panel: columns, sorting, hidden columns, and whether the filter row shows.
#include "KSComponents/files/Fisiere.h"
#include "platform/data/DataSet.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

namespace {

// Saving and restoring mirror each other: column layout through the shared grid functions, then
// sort order, hidden columns and filter row under keys that begin with the filter's name. A flag
// on the filter ties them together: restoring sets it, and saving needs it and clears it.
const QString ColOrdonare = u"ColOrdonare"_s, UserHidenColumns = u"UserHidenColumns"_s,
              FilterVisible = u"_FilterVisible"_s;

void Completeaza(const TDBGridFilter& filtru, QString& sectiune, QString& fisier) {
    if (sectiune.isEmpty()) sectiune = filtru.objectName();
    fisier = CaleFisierSetari(fisier);
}

// Fields that all exist and can be sorted; an empty text sorts by nothing.
bool SePoateOrdona(const TDataSet& ds, const QString& campuri) {
    const QStringList nume = campuri.split(u';', Qt::SkipEmptyParts);
    // Names are trimmed, so "A; B" works. One unknown or blob field rejects the whole order.
    return std::ranges::all_of(nume, [&ds](const QString& n) {
        const TField* camp = ds.FindField(n.trimmed());
        return camp && !camp->IsBlob();
    });
}

} // namespace

void SalveazaSetariDBGridFilter(TDBGridFilter& filtru, QString sectiune, QString fisier) {
    // Before a restore the grid still has its starting state, and saving that would overwrite what
    // the user chose. A second save without a restore between does nothing either.
    if (DirSalvareSetari().isEmpty() || !filtru.CDS() || !filtru.Active() || !filtru.SetariRefacute()) return;
    filtru.SetSetariRefacute(false);
    Completeaza(filtru, sectiune, fisier);
    SalveazaColoaneGrid(filtru.DBGrid(), sectiune, fisier);
    const auto ini = DeschideIniCuReincercare(fisier);
    // The prefix keeps filters that share a section apart.
    const QString nume = filtru.objectName();
    ini->WriteString(sectiune, nume + ColOrdonare, filtru.IndexFieldNames());
    ini->WriteString(sectiune, nume + UserHidenColumns, filtru.GetUserHidenColumns());
    ini->WriteBool(sectiune, nume + FilterVisible, filtru.FilterVisible());
    ini->UpdateFile();
}

void RestaureazaSetariDBGridFilter(TDBGridFilter& filtru, QString sectiune, QString fisier) {
    if (DirSalvareSetari().isEmpty() || !filtru.CDS() || !filtru.Active()) return;
    Completeaza(filtru, sectiune, fisier);
    const auto ini = DeschideIniCuReincercare(fisier);
    const QString nume = filtru.objectName();
    RestaureazaColoaneGrid(filtru.DBGrid(), sectiune, fisier);
    // The stored order may name fields that the data no longer has. Then the current order stays.
    if (const QString ordine = ini->ReadString(sectiune, nume + ColOrdonare, {}); SePoateOrdona(*filtru.CDS(), ordine))
        filtru.OrderBy(ordine);
    filtru.SetUserHidenColumns(ini->ReadString(sectiune, nume + UserHidenColumns, {}));
    // With nothing stored, the filter row shows.
    filtru.SetFilterVisible(ini->ReadBool(sectiune, nume + FilterVisible, true));
    // Set last, so a restore broken off by an exception doesn't itself allow saving.
    filtru.SetSetariRefacute(true);
}
