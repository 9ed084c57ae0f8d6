// The tables of the sample plant as people write them, in the folder "sources":
//
//     // a remark
//     @Articole Cod|Denumire|Pret|Marca|Valuta
//     * *|Valuta=EUR
//     MNA|Maner alb|5|Feroline
//     COL|Coltar
//
// "\n" in a cell is a line break. An empty cell has no value; a row may end early.
//
// A line that begins with "* " is a rule for its table: which rows, then values for their empty cells; the first rule that
// gives a cell a value counts. Rows are named by the text of their first column, or of the first two with a comma between,
// separated by blanks; "*" stands for any text: "T* R61 B60,weld *,". The value "[Other].x" begins with that of another
// column; "+4" is added to a number other than 0 that stands there.
#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <vector>

struct TSourceTable {
    QString Name;
    QStringList Columns;
    std::vector<QStringList> Rows; // each as long as Columns

    int Column(const QString& name); // letter case ignored; a missing one is added
    QString Cell(const QStringList& row, const QString& column) const;
};

using TCompleteText = std::function<QString(QString)>;

QString ReadSourceText(const QString& file);

// "complete" may change the text before it is read. What does not read like a table raises Exception with the line.
std::vector<TSourceTable> ReadSourceTables(const QString& file, const TCompleteText& complete = {});
