// How the editors reach the catalogue of one profile series with cursors of their own.
#pragma once

#include "design/definitions/Enumerari.h"

#include <QString>
#include <optional>

class TFolderCache;
class TKSClientDataSet;
class TLatura;
class TNVEngine;

TFolderCache& CacheDate(TNVEngine& engine); // throws when the engine has no data container

// Opens the tables of one series by their kind: "Profile" is the file "S60Profile.cds".
class TTabeleSerie {
public:
    // Returns nothing when the catalogue has no series of that name.
    static std::optional<TTabeleSerie> Cauta(TNVEngine& engine, const QString& serie);
    static TTabeleSerie Cere(TNVEngine& engine, const QString& serie); // throws EDoNotSendException instead

    // A missing file throws; an optional one leaves the table closed.
    void Deschide(TKSClientDataSet& tabel, const QString& fel, bool optional = false) const;

private:
    TTabeleSerie(TFolderCache& cache, const QString& cod) : FCache(&cache), FCod(cod) {}

    TFolderCache* FCache;
    QString FCod;
};

// Makes "lista" a cursor of its own on all rows of "profile", in that order and ready for a filter. Its events stay.
void CloneazaLista(TKSClientDataSet& lista, TKSClientDataSet& profile, const QString& ordine);

// Saves a table that has changes to its file. A failure is logged, since editors do this as they end.
void SalveazaDacaSaSchimbat(TNVEngine& engine, TKSClientDataSet& tabel);
