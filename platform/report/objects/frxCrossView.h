// A cross table: its rows and columns come from the data, and each cell sums what belongs to both, such as the pieces of
// each series in each month. The layout prints it from its place on, over as many pages as it takes.
#pragma once

#include "platform/report/objects/frxMemoView.h"

#include <array>

enum TfrxCrossPart { cpCell, cpColumn, cpColumnTotal, cpRow, cpRowTotal, cpCorner };

class TfrxCrossView : public TfrxView {
    FRX_CLASS
    QString RowFields, ColumnFields, CellFields; // one a line, the outermost first: a field or an expression
    bool ShowRowHeader = true, ShowColumnHeader = true, ShowCorner = true, ShowTitle = true;
    bool ShowRowTotal = true, ShowColumnTotal = true; // the rows and the columns with totals, of all levels
    bool Border = true;                               // around each part of the table, in the look of Frame
    bool AutoSize = true;                             // rows and columns fit their texts
    bool DownThenAcross = true;                       // which parts of a table that is too wide and too long come first

    // How each kind of cell looks: a memo for each level, and for each field of the cells. The last one also serves those
    // behind it. Without any the table has a look of its own.
    std::array<std::vector<TfrxMemoView>, cpCorner + 1> Looks;
    void ReadMemos(const QByteArray& xml);

    static QStringList FieldList(const QString& fields);                        // the lines that are not blank
    std::unique_ptr<TfrxView> PreparedCopy() const override { return nullptr; } // its cells are printed
};

class TfrxDBCrossView : public TfrxCrossView { // the other name that templates have for it
    FRX_CLASS
};
