// What the servers tell about their tables: one question, one statement for each server.
#pragma once

#include "platform/sql/SqlColumn.h"

enum TSqlQuestion {
    sqTables,     // Name
    sqDatabases,  // Name
    sqSchemas,    // Database, Schema
    sqIndexes,    // Name
    sqProcedures, // Name
    sqColumns,    // Name, Type, Nullable, Auto (0 or 1), Default
    sqKeys,       // Name, Primary, Column: unique indexes, the primary key first
    sqParameters, // Name, Mode ("IN", "OUT", "INOUT"), Type
};

// A name as callers write it: "Posturi", "nvtalvik.Posturi", "base.dbo.Posturi".
struct TSqlName {
    QString Database, Schema, Name; // MySQL: Schema is empty
};
TSqlName SplitSqlName(TSqlServerKind server, const QString& name);

// Parameters: :name, :schema (the database on MySQL); Null where the caller gave none. "database" is SQL Server's, where
// every database has a catalogue of its own. Empty when the server has no such things.
QString CatalogueSql(TSqlServerKind server, TSqlQuestion question, const QString& database = {});

QString QuoteSqlName(TSqlServerKind server, const QString& name);
