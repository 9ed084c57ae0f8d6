// The structure of every table of a catalogue, from the list "tabele.tsv", and tables of that structure as the bytes of
// their files.
#pragma once

#include "platform/data/FieldTypes.h"

#include <QByteArray>

struct TSourceTable;

struct TTableStructure {
    QString Name;
    QString File; // as the list names it: "Manopera.cds", "<Cod>Profile.cds", "blob Blocatori of ..."
    TFieldDefs Fields;
};

const std::vector<TTableStructure>& TableStructures();
const TFieldDefs& FieldsOf(const QString& table); // an unknown table raises Exception

// A cell that the field cannot hold, and a column that the structure lacks, raise Exception.
QByteArray TableFile(const TFieldDefs& fields, const TSourceTable& rows);

// A table inside a cell reads "tabel(Blocatori;Cod,IndexCota;BLK,0)": structure, columns, rows; without a structure the
// columns tell their types: "tabel(;Cod:W50,Cantitate:F;T60,2)". Here the text between the brackets.
QByteArray NestedTable(const QString& text);
