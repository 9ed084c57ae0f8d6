// A column of a database table as the server declares it, and the four servers' words for types.
#pragma once

#include "platform/data/FieldTypes.h"

enum TSqlServerKind { svSQLite, svMySQL, svPostgreSQL, svSQLServer };
TSqlServerKind SqlServerKind(const QString& providerName); // EDatabaseError for an unknown one

struct TSqlColumn {
    QString Name;
    QString TypeText; // "VARCHAR(20)", in the server's own spelling
    TFieldType DataType = ftUnknown;
    int Size = 0;      // characters, bytes, or digits of a decimal number
    int Precision = 0; // its decimals
    bool Nullable = true;
    bool AutoIncrement = false;
    QString Default; // the server's expression; empty: none
};

// Sets DataType, Size and Precision from TypeText and AutoIncrement.
void ReadSqlType(TSqlServerKind server, TSqlColumn& column);

// Whether values come with blanks at their end that nobody wrote.
bool IsPaddedSqlType(TSqlServerKind server, const QString& typeText);
