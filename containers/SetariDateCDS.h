// Settings by category and name, with typed values: the same rows in a file, in a data container or in a database.
#pragma once

#include "platform/data/Bookmark.h"

#include <QHash>
#include <QVariant>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <utility>

class TDataSet;
class TFolderCache;
class TKSClientDataSet;
class TSqlDataSet;
struct TTypedCell;

using TArataMesaj = std::function<void(const QString&)>;

// Letter case counts in categories and names. Reading never raises: an absent key, a missing column and a table that is not
// usable give the default. Written values wait for SalveazaSetari. Programs may share the settings: saving writes only the
// keys changed here over what is stored by then, and of two values for one key the last one stays.
class TSetariDateCDS {
public:
    // A missing file: "creeaza" makes it, empty. One that does not load: its error goes to "mesaj", and "recreeaza" puts an
    // empty one in its place. Otherwise the object stays unusable.
    TSetariDateCDS(TFolderCache& cache, const QString& fisier, bool creeaza, bool recreeaza, TArataMesaj mesaj = {});
    TSetariDateCDS(const QString& cale, bool creeaza, bool recreeaza, TArataMesaj mesaj = {});
    // A query or table with the columns of the settings; opens it. Not owned, outlives this object. Server errors raise.
    explicit TSetariDateCDS(TSqlDataSet& tabel, TArataMesaj mesaj = {});
    ~TSetariDateCDS();
    TSetariDateCDS(const TSetariDateCDS&) = delete;
    TSetariDateCDS& operator=(const TSetariDateCDS&) = delete;

    void InitShowMessage(TArataMesaj mesaj) { FMesaj = std::move(mesaj); }
    bool FswInitializat = false;        // the table is open and has its columns
    bool FSalvareSetariBlocata = false; // SalveazaSetari does nothing

    QString ReadValStr(const QString& categorie, const QString& denumire, const QString& implicit = {}) const;
    int ReadValInt(const QString& categorie, const QString& denumire, int implicit = 0) const;
    double ReadValFloat(const QString& categorie, const QString& denumire, double implicit = 0) const;
    bool ReadValBool(const QString& categorie, const QString& denumire, bool implicit = false) const;
    QByteArray ReadValAnsiStr(const QString& categorie, const QString& denumire, const QByteArray& implicit = {}) const;

    // Add an absent key; a value that is already there changes nothing. EDatabaseError for a missing column.
    void WriteValStr(const QString& categorie, const QString& denumire, const QString& valoare);
    void WriteValInt(const QString& categorie, const QString& denumire, int v);
    void WriteValFloat(const QString& categorie, const QString& denumire, double v);
    void WriteValBool(const QString& categorie, const QString& denumire, bool v);
    void WriteValAnsiStr(const QString& categorie, const QString& denumire, const QByteArray& v);

    void DeleteVal(const QString& categorie, const QString& denumire);
    void DeleteVals(const QString& categorie, const QString& prefixDenumire); // names that begin so; empty: all
    // Copies or moves all values to another name, whose own go first. Nothing for an absent or equal name.
    void DubleazaDenumire(const QString& categorie, const QString& veche, const QString& noua);
    void SchimbaDenumire(const QString& categorie, const QString& veche, const QString& noua);
    // Keeps the first row of every key and answers how many others it deleted; reports each value lost by that. Values of
    // categories that hold passwords are masked.
    int EliminaCheiDuplicate(const std::function<void(const QString& linie)>& raport);

    void SalveazaSetari();                  // an error leaves the changes waiting
    void InchideFisierSetari();             // without saving; from then on reads give defaults
    void ReimprospateazaDacaEstePeServer(); // only in a database: saves, then reads all rows again

private:
    using TCheie = std::pair<QString, QString>; // category, name
    struct TModificare {
        bool DeLaInceput = false;           // the rows stored under the key go first
        std::map<QString, QVariant> Valori; // by column; none: the key is deleted
    };

    void DeschideFisier(bool creeaza, bool recreeaza);
    void Foloseste(TDataSet& tabel);
    bool Utilizabil() const;
    TCheie CheieRand(TBookmark rand) const;
    TCheie Cheie(const QString& categorie, const QString& denumire) const;
    std::optional<TTypedCell> Valoare(const QString& categorie, const QString& denumire, const char* coloana) const;
    std::map<QString, QVariant> ValoriRand(TBookmark rand) const;
    void Scrie(const QString& categorie, const QString& denumire, const char* coloana, const QVariant& valoare,
               bool laFel);
    void Pune(const TCheie& cheie, const std::map<QString, QVariant>& valori);
    void Sterge(const std::function<bool(const TCheie&)>& care);
    void Reciteste(bool faraCaz);

    TDataSet* FTabel = nullptr; // one of the next two
    std::unique_ptr<TKSClientDataSet> FTabelCDS;
    TSqlDataSet* FTabelSQL = nullptr;
    std::unique_ptr<TFolderCache> FCacheProprie; // for a file outside every container
    TFolderCache* FCache = nullptr;
    QString FFisier;
    TArataMesaj FMesaj;
    int FLocCategorie = -1, FLocDenumire = -1; // places of the key's fields
    QHash<TCheie, TBookmark> FRanduri;         // the first row of every key
    std::map<TCheie, TModificare> FNesalvate;
};
