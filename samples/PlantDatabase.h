// The sample plant on a database server: the design database with the tables that production reads, the production tables
// from the exporter's own creators, and the rows of Proiectare.txt and Productie.txt. Tests, and the plant that ./run
// starts, are made by it alike.
#pragma once

#include "platform/base/DateTime.h"
#include "production/clientcore/NVTalvikConst.h"

#include <QVariant>

class TSqlConnection;

class TPlantDatabase {
public:
    // A connection to MySQL or PostgreSQL, open; not owned. On PostgreSQL its search path begins with the schema "nilvo".
    explicit TPlantDatabase(TSqlConnection& con);

    bool Exists() const; // Create has run on this database
    void Create();       // tables and rows, in an empty database
    void RestoreRows();  // every table as after Create
    // Adds a window with the code 000100010001 to a new plant, where the exporter has made the tables. Where the design
    // product has no user yet, its "admin" comes along, without a password. Throws when the window is there already.
    void AddFirstWindow();
    // Adds rows whose cells read as those of the sources.
    void Insert(const QString& table, const QStringList& columns, const std::vector<QStringList>& rows);

    const TNVTalvikTableNames& Names() const { return FNames; }
    TDateTime Today() const { return FToday; } // the server's date and time when this object was made

    // {P} the prefix of the production tables, {Y} and {Y-1} this year and the last, {M} the month, {D} today with its
    // time, {T} today as the number yyyymmdd, {W} this week as week tables are named.
    QString Completed(QString text) const;

private:
    enum TSchema { Design, Production };
    void Fill(TSchema schema, const QString& onlyTable, const QString& butTable = {});
    void Empty(TSchema schema);

    TSqlConnection& FCon;
    TLocDateTalvik FPlace;
    TNVTalvikTableNames FNames;
    TDateTime FToday;
};
