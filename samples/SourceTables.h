// The tables of the sample plant as people write them:
//
//     // a remark
//     @Posturi Cod|Nume|NrDocFer
//     1|Debitare
//     3|Asamblare|1,2
//
// "\n" in a cell is a line break. An empty cell has no value; a row may end early.
#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <vector>

struct TSourceTable {
    QString Name;
    QStringList Columns;
    std::vector<QStringList> Rows; // each as long as Columns
};

// A file of this folder. "complete" may replace what changes from one making to the next, as this year. A row that is
// longer than its table raises Exception with its line.
std::vector<TSourceTable> ReadSourceTables(const QString& file, const std::function<QString(QString)>& complete = {});

QString ReadSourceText(const QString& file);
