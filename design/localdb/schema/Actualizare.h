// The upgrade pass of the local database: when it runs, which tables it reaches and in which order, and the versions that it
// records. The steps of each table stand with its definition (TabeleLocale.h).
#pragma once

#include "KSComponents/data/DefinitieTabel.h"
#include "platform/base/DateTime.h"

#include <QSet>

class TDateLoc;

// The schema that this program makes. A database with a lower mark is upgraded; a program that creates a table lowers a
// higher mark to its own.
inline constexpr int MarcajSchema = 17043;

int VersiuneaBazeiDeDate(TSqlConnection& con); // from "NV_Ver"; 0 while that has no row
// Writes one column of a setting on the server, adding its row when it is missing.
void ScrieSetareaDirect(TSqlConnection& con, const QString& categorie, const QString& denumire, const QString& coloana,
                        const QVariant& valoare);

// Lives for one start-up. Its journal is a category of the settings table.
class TActualizareDateLoc final : private IJurnalActualizare {
public:
    TActualizareDateLoc(TDateLoc& dateLoc, TDateTime azi);

    bool ActualizeazaStructuraTabele(); // returns whether the pass had to run

private:
    void Actualizeaza(const TDefinitieTabel& definitie, const QString& tabel);
    void ActualizeazaToate();
    void UpdateTableActiuni();
    void UpdateTableOferte();
    void UpdateTableComenziEx();
    void UpdateTableMiscari();
    void UpdateTableStoc();
    void UpdateTableOptimizari();
    void UpdateTableConsumSiElemente();
    void CitesteJurnalul();
    void ScrieVersiunile();

    bool EsteNeterminat(const QString& cheie) override;
    void Incepe(const QString& cheie) override;
    void Termina(const QString& cheie) override;

    TDateLoc& FDateLoc;
    TSqlConnection& FCon;
    const TDateTime FAzi;
    int FVersiune = 0; // as recorded before the pass
    QSet<QString> FNeterminate;
};
