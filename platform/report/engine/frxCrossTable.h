// The content of a cross table: the sums of its values, and their places in a grid that is printed part by part. Every
// part has the headers of its rows and columns; a header that reaches over several parts stands in each of them.
#pragma once

#include "platform/report/engine/frxPrintedBand.h"
#include "platform/report/objects/frxCrossView.h"
#include "platform/script/ScriptValue.h"

#include <QCollator>
#include <QHash>
#include <map>

class TfrxCrossTable {
public:
    // spend: told how much the table grows by, and every now and then; may raise. The cross view outlives the table.
    TfrxCrossTable(const TfrxCrossView& cross, TfrxReport& report, std::function<void(qint64)> spend);

    using TValues = std::vector<ScriptValue>; // of each level, or of each field of the cells
    void Add(const TValues& rowValues, const TValues& columnValues, const TValues& cellValues);
    void Lay(double width); // after the last row of data: gives all cells their size, and each part columns that fit in

    struct TRange {
        int From = 0, To = 0; // without the last
        int Count() const { return To - From; }
        TRange Within(TRange other) const { return {std::max(From, other.From), std::min(To, other.To)}; }
    };
    const std::vector<TRange>& ColumnParts() const { return FParts; }
    int RowCount() const { return int(FRows.Lines.size()); }
    int RowsWithin(int from, double height) const; // the row behind the last one that fits in below the headers
    TfrxPrintedBand Part(TRange rows, TRange columns) const;

private:
    // The values along one side of the table.
    struct TAxis {
        struct TNode {
            ScriptValue Value;
            int Level;
            std::vector<int> Children;
        };
        struct THeader {
            TRange Levels, Lines;
            int Node;
            bool IsTotal;
            double Height = 0; // of a row's header: what its text needs
        };
        using TKey = std::pair<int, ScriptValue>; // a node and a value below it
        struct TLess {
            bool operator()(const TKey& a, const TKey& b) const;
        };
        int Levels = 0;
        std::vector<TNode> Nodes{{{}, 0, {}}}; // the first one stands for all values
        std::map<TKey, int, TLess> Known;
        std::vector<int> Lines; // the node of each printed row or column; one above the last level is a total
        std::vector<std::vector<THeader>> Headers; // of each level, in the order of their lines

        std::vector<int> Path(const TValues& values);              // the nodes from the first one down
        std::vector<const THeader*> HeadersOf(TRange lines) const; // the inner ones first
    };
    struct TSum {
        ScriptValue Sum;                 // Null: of nothing
        std::vector<ScriptValue> Listed; // what cannot be summed: texts and dates
    };

    void Arrange(TAxis& axis, int node);
    TfrxMemoView Look(TfrxCrossPart part, int index) const;
    TfrxMemoView Header(const TAxis& axis, const TAxis::THeader& header) const;
    TfrxMemoView Cell(int row, int column, int field) const;
    TfrxMemoView FieldName(int field) const;
    TfrxMemoView Title(int level, const QString& fields) const; // their names
    TfrxMemoView RowTitle(int level) const {
        return Title(level, TfrxCrossView::FieldList(FCross.RowFields).value(level));
    }
    bool HasCorner() const {
        return FCross.ShowCorner && FCross.ShowRowHeader && FCross.ShowColumnHeader && FColumns.Levels > 0;
    }

    void MeasureRowHeaders(double most);
    void MeasureCells(double most);
    void MeasureColumnHeaders();
    std::vector<double> Heights(TRange rows) const; // of each field in each of the rows

    const TfrxCrossView& FCross;
    TfrxReport& FReport;
    const std::function<void(qint64)> FSpend;
    const QCollator FLanguage; // of the user
    TAxis FRows, FColumns;
    int FFields;                             // values in each cell, below one another
    QHash<quint64, std::vector<TSum>> FSums; // by the nodes of row and column

    std::vector<TRange> FParts;
    std::vector<double> FHeaderWidths;  // of the levels of rows, then of the fields' names; empty: no headers
    std::vector<double> FHeaderHeights; // of the title, then of the levels of columns; empty: no headers
    std::vector<double> FWidths, FHeights;
};
