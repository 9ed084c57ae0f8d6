// A filter grid with a query of its own: every list of the supervision programs that one statement fills.
#pragma once

#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/RanduriEditate.h"

#include <QTimer>

// Read-only unless a column is opened for editing. The connection outlives it.
class TListaSQL : public TDBGridFilter {
public:
    // The layout is kept in the INI file under the list's name; without a file it is not kept. 0 rows: no maximum.
    TListaSQL(const char* nume, TSqlConnection& con, const QString& fisierIni, int randuriMaxim);

    TRanduriEditate uq;

    // The row limit as this server writes it, empty where it has no such part: the line after SELECT, the last line.
    QString Top() const;
    QString Limit() const;

    // Stores a pending edit, opens the statement, warns when it gave the maximum of rows, and filters them as the editors
    // say. The columns stay as long as its fields are the same, else they are restored from the saved layout.
    void Deschide(const QString& sql, const QVariantList& perechi = {});
    void SalveazaColoane();

    // The user may change this column, and each value is stored at once; rows can be neither added nor deleted.
    void PermiteEditarea(const QString& coloana, const QString& campuriCheie);
    void PermiteExportul(); // "Exportă în format Excel" in the grid's menu

    std::function<void(QKeyEvent&)> OnKeyDown; // of an editable list; accepts the keys that it handles

private:
    void AseazaColoanele();
    void PregatesteEditarea();

    const QString FFisierIni;
    QString FColoanaEditabila;
    QTimer FStocare;      // of a typed value, unless the row is posted before
    QStringList FCampuri; // for which the columns were made
};
