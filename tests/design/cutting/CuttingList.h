// Cuts orders for tests and gives the rows as short texts, so that a whole list can be compared at a glance.
#pragma once

#include "KSComponents/text/StringTree.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>
#include <string>

using TLines = std::vector<std::string>;

// Returns those columns of the rows that pass the filter, joined by "|"; real numbers with at most two decimals.
inline TLines LinesOf(TClientDataSet& table, const QString& columns, const QString& filter = {}) {
    TKSClientDataSet rows;
    rows.CloneCursor(table, true);
    rows.SetFilter(filter);
    rows.SetFiltered(!filter.isEmpty());
    TLines lines;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        QStringList values;
        for (const QString& name : columns.split(u' ')) {
            const TField& field = rows.FieldByName(name);
            if (field.DataType() == ftBoolean)
                values += field.AsBoolean() ? u"yes"_s : u"no"_s;
            else
                values += field.DataType() == ftFloat ? FormatFloat(u"0.##"_s, field.AsFloat()) : field.AsString();
        }
        lines.push_back(values.join(u'|').toStdString());
    }
    return lines;
}

// One run. Its rows are good until the engine's next one.
struct TCuttingList {
    TNVEngine& Engine;
    TStringTree Errors, Warnings;

    explicit TCuttingList(TComandaCFU& order, const TOptiuniDimDeb& options = {.swInclusivSipciNereg = true})
        : Engine(*order.FNVEng) {
        TCalculareDimDebGen(Errors, Warnings, {}, Engine)
            .CalculeazaDimDebitareGen({&order}, Engine.FunctiiNV()->CreazaListaFerLegCompletaComenzi({&order}),
                                      options);
    }

    // In the order in which they were written.
    TLines Rows(const QString& columns, const QString& filter = {}) const {
        return LinesOf(Engine.DateList()->cdsDimDebGen, columns, filter);
    }
    TLines Welds(const QString& columns, const QString& filter = {}) const {
        return LinesOf(Engine.DateList()->cdsListaSuduri, columns, filter);
    }
    std::string ErrorText() const { return Errors.Lines().join(u'\n').toStdString(); }
};
