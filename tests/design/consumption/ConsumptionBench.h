// An engine of its own whose catalogue a test may change in memory, an order on it, and the run with its messages.
#pragma once

#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestAccessories.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

inline constexpr double Euro = 5;      // lei
inline constexpr double Lossy = 1.05;  // every profile price has a loss of 5 %
inline constexpr double Minute = 0.20; // euros: 12 an hour

// Nothing is optimised unless a test asks for it, so that the losses are those of the catalogue.
class TConsumptionBench : public testing::Test {
protected:
    TConsumptionBench() { UseSeries(u"Sigma 60"_s); }

    void UseSeries(const QString& series) {
        NV_CHECK(Tab.SeteazaSerie(series));
        Settings.Write_ExToateCulAplDinOptiPtConsum(series, true);
        for (TDataSet* table : {&Tab.cdsProfile, &Tab.cdsCulori, &Tab.cdsTipuriUmplutura})
            Change(*table, {}, {{u"OptiPtConsum"_s, QVariant()}});
    }

    // Writes the values into the rows that pass the filter; empty: into all.
    static void Change(TDataSet& table, const QString& filter, const TPerechi& values) {
        const TPastreazaVedere view(table, false);
        table.SetFilter(filter);
        table.SetFiltered(!filter.isEmpty());
        NV_CHECK(!table.IsEmpty());
        for (TBookmark row : table.VisibleRows()) {
            table.GotoBookmark(row);
            Set(table, values);
        }
    }

    // Calculates the whole order anew. Returns the errors, one a line.
    QString Run() {
        Order->SetswReConsum(true);
        return RunWhatIsDue();
    }

    QString RunWhatIsDue() {
        Errors.Clear();
        Warnings.Clear();
        Engine->Log.clear();
        TConsum(&Errors, &Warnings, {}, Engine.get()).CalculatieConsum(*Order, 1, false);
        return (Errors.Lines() + Engine->Log).join(u'\n');
    }

    // Sums a column over the consumption rows that pass the filter.
    static double Sum(TDataSet& table, const QString& filter, const QString& field = u"Cantitate"_s) {
        const TPastreazaVedere view(table);
        table.SetFilter(filter);
        table.SetFiltered(true);
        double sum = 0;
        for (; !table.Eof(); table.Next()) sum += table.FieldByName(field).AsFloat();
        return sum;
    }
    double Of(const QString& code, const QString& field = u"Cantitate"_s) const {
        return Sum(*Order->FConsum, u"CodSimplu='%1'"_s.arg(code), field);
    }
    // The named fields of the row with that stock code.
    QString RowOf(const QString& code, const QString& fields) const {
        return Order->FConsum->Locate(u"Cod_Mag"_s, code) ? Row(*Order->FConsum, fields) : u"none"_s;
    }

    static TAccesoriu& AddAccessory(TAccesorii& list, const QString& name, const QString& unit, double quantity,
                                    double x = 0, double y = 0) {
        TAccesoriu& accessory = ::AddAccessory(list, name, quantity, x, y);
        accessory.UM = unit;
        return accessory;
    }

    TTestEngine Engine;
    TBazaDateCDS& Tab = *Engine->TabConsDeb();
    TSetariNV& Settings = *Engine->SetariNV();
    std::unique_ptr<TComandaCFU> Order = NewOrder(*Engine);
    TStringTree Errors, Warnings;
};

#define EXPECT_HAS(text, part) EXPECT_TRUE((text).contains(part)) << qUtf8Printable(text)
