// Cross tables: reading their rows, and their way over the pages.
#include "platform/report/engine/frxCrossTable.h"
#include "platform/report/engine/frxEngine.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/engine/frxRowCursor.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxReportPage.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

// Those that lie on the page itself between these heights. They begin at their place, or below the bands printed so far;
// on further pages they stand below the page's own objects above them, which are printed there again.
void TfrxEngine::ShowCrossTables(const TfrxBandTree& tree, const TPagePlace& place, double from, double to) {
    for (TfrxCrossView* cross : tree.CrossTables) {
        if (cross->Top < from || cross->Top >= to) continue;
        double highest = 0;
        for (const auto& object : tree.Page.Objects())
            if (const auto* view = dynamic_cast<const TfrxView*>(object.get());
                view && view != cross && &tree == FTree && view->Visible && view->Top + view->Height <= cross->Top)
                highest = std::max(highest, place.Y + view->Top + view->Height);
        if (FSlot == place.Slot) FY = std::max(FY, place.Y + cross->Top);
        RunEvent(*cross, cross->OnBeforePrint);
        if (cross->Visible) ShowCross(*cross, highest);
        RunEvent(*cross, cross->OnAfterPrint);
    }
}

// On further pages no part begins above "highest".
void TfrxEngine::ShowCross(TfrxCrossView& cross, double highest) {
    const QScopedValueRollback offset(FOffsetX, FOffsetX + cross.Left);
    if (cross.DataSetName.isEmpty() && cross.DataSetComponent.isEmpty())
        return FReport.NotPrinted(cross, u"a cross table without a dataset"_s);
    std::unique_ptr<TfrxCrossTable> summed;
    const bool sound = FExpressions.Guarded(cross, [&] {
        summed = std::make_unique<TfrxCrossTable>(cross, FReport, [this](qint64 work) { Spend(work); });
        ReadRows(cross, *summed);
        summed->Lay(Slot().Width - FOffsetX);
    });
    if (!sound || summed->RowCount() == 0) return;
    const TfrxCrossTable& table = *summed;
    ++FRowsPrinted[nullptr];

    bool first = true;
    const auto goOn = [&] {
        if (std::exchange(first, false) || FFixed) return;
        Break(nullptr, false);
        FY = std::max(FY, highest);
    };
    const auto show = [&](int from, int to, TfrxCrossTable::TRange columns) {
        TfrxPrintedBand part = table.Part({from, to}, columns);
        for (const std::unique_ptr<TfrxView>& view : part.Views) SpendText(view->RowText());
        Place(std::move(part), true);
    };
    if (cross.DownThenAcross) {
        for (const TfrxCrossTable::TRange columns : table.ColumnParts()) {
            for (int from = 0, to = 0; from < table.RowCount(); from = to) {
                goOn();
                to = CrossRowsHere(table, from, highest);
                show(from, to, columns);
            }
        }
        return;
    }
    for (int from = 0, to = 0; from < table.RowCount(); from = to) {
        for (const TfrxCrossTable::TRange columns : table.ColumnParts()) {
            goOn();
            if (to == from) to = CrossRowsHere(table, from, highest);
            show(from, to, columns);
        }
    }
}

// The row up to which the table fits in. Where not even the first one does, it goes on in the next column or page.
int TfrxEngine::CrossRowsHere(const TfrxCrossTable& table, int from, double highest) {
    for (bool moved = false;; moved = true) {
        const int to = FFixed ? table.RowCount() : table.RowsWithin(from, FreeSpace() + Tolerance);
        if (to == table.RowCount()) return to;
        const bool longerThanPage = table.RowsWithin(from, PageHeight()) < table.RowCount();
        const TKeep* keep = MovableKeep(longerThanPage ? 2 * PageHeight() : 0);
        if (!keep && (to > from || moved || AtTopOfEmptySlot())) return std::max(to, from + 1);
        Break(keep, false);
        FY = std::max(FY, highest);
    }
}

void TfrxEngine::ReadRows(const TfrxCrossView& cross, TfrxCrossTable& table) {
    TDataSet* rows = LinkedRows(cross, cross.DataSetName, cross.DataSetComponent);
    if (!rows) return;
    // By name each time: the script behind an expression may close the dataset.
    const auto values = [&](const QStringList& fields) {
        static const QRegularExpression plainName(uR"(^[\w ]+$)"_s, QRegularExpression::UseUnicodePropertiesOption);
        std::vector<ScriptValue> read;
        for (const QString& name : fields) {
            const TField* field = rows->FindField(name);
            read.push_back(field ? ScriptValue(field->Value()) : FExpressions.Calc(name));
            if (!field && read.back().IsNull() && name.contains(plainName))
                throw Exception(u"%1: field not found"_s.arg(name));
            if (read.back().Kind() == ScriptValue::kText) SpendText(&read.back().Text());
        }
        return read;
    };
    const QStringList rowFields = cross.FieldList(cross.RowFields), columnFields = cross.FieldList(cross.ColumnFields),
                      cellFields = cross.FieldList(cross.CellFields);
    for (TfrxRowCursor cursor(rows, 0); !cursor.Eof(); cursor.Next()) {
        Spend(1);
        table.Add(values(rowFields), values(columnFields), values(cellFields));
    }
}
