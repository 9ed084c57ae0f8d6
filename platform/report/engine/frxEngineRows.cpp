// The rows of a data band, with its header, groups, details and footer.
#include "platform/report/engine/frxEngine.h"

#include "platform/data/DataSet.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/engine/frxRowCursor.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxCrossView.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/script/ScriptOps.h"

#include <QScopedValueRollback>

namespace {
bool IsLinked(const TfrxBand& band) { return !band.DataSetName.isEmpty() || !band.DataSetComponent.isEmpty(); }
} // namespace

// One walk through the rows of a data band.
class TfrxEngine::TRowLoop {
public:
    // A band without a dataset walks through RowCount empty rows. The outer row numbers and the
    // count of reprinted headers are noted here for the destructor.
    TRowLoop(TfrxEngine& engine, const TfrxDataNode& node)
        : FEngine(engine), FExpressions(engine.FExpressions), FNode(node), FBand(*node.Band),
          FCursor(engine.LinkedRows(FBand, FBand.DataSetName, FBand.DataSetComponent),
                  IsLinked(FBand) ? 0 : FBand.RowCount),
          FGroupKeeps(node.Groups.size()), FOuterRow(FExpressions.Row), FOuterReprints(engine.FReprints.size()) {}

    // Gives the outer loop its line numbers back and drops the headers this loop wanted reprinted,
    // also when an exception ends the walk.
    ~TRowLoop() {
        FExpressions.Row = FOuterRow;
        FEngine.FReprints.resize(FOuterReprints);
    }

    // Groups are closed one row late: only the next printed row shows that a group has ended. Its
    // footers come first, then the new headers, then the row itself. The last groups are closed
    // after the loop.
    void Run() {
        FExpressions.Totals.BeginRows(FBand);
        BeginRows(FBand);
        for (; !FCursor.Eof(); FCursor.Next()) {
            FEngine.Spend(1);
            // Counted before the filter is calculated, so that a filter may use Line.
            CountRow(1);
            if (!Prints()) continue;
            // Must be read before ChangedGroup, which fills FConditions.
            const bool first = FConditions == std::nullopt;
            const std::size_t changed = ChangedGroup();
            if (first)
                ShowHeader(FNode.Header, FBand.KeepHeader, true);
            else
                CloseGroups(changed);
            OpenGroups(changed, first);
            ShowRow();
        }
        // Without a single printed row there is neither header nor footer.
        if (!FConditions) return;
        // Rows skipped by the filter may follow the last printed one, and the footers must see the
        // fields of the printed one.
        FCursor.GoTo(FLastRow);
        CloseGroups(0);
        if (!FBand.FooterAfterEach) ShowFooter(FNode.Footer, FBand.KeepFooter);
    }

private:
    void BeginRows(TfrxBand& data) {
        for (const TfrxBand* band : FEngine.TreeOf(data).WithChildren(&data))
            for (const auto& object : band->Objects())
                if (auto* view = dynamic_cast<TfrxView*>(object.get())) view->BeginRows();
    }

    // Line and Line# of the last printed row (0) or of the coming one (1).
    void CountRow(int ahead) {
        const auto printed = FEngine.FRowsPrinted.find(&FBand);
        FExpressions.Row = {FLine + ahead, (printed == FEngine.FRowsPrinted.end() ? 0 : printed->second) + ahead};
    }

    // A filter that fails with an error leaves "passes" false, so the row is left out and the
    // error is reported. Details are judged by their count alone, without regard to their own
    // filters.
    bool Prints() {
        bool passes = FBand.Filter.isEmpty();
        if (!passes) FExpressions.Guarded(FBand, [&] { passes = FExpressions.Calc(FBand.Filter).ToBool(); });
        if (!passes || FNode.Details.empty() || FBand.PrintIfDetailEmpty) return passes;
        return std::ranges::any_of(FNode.Details,
                                   [this](const TfrxDataNode* detail) { return FEngine.CountRows(*detail) > 0; });
    }

    // The outermost group that begins with this row; their count when none does.
    std::size_t ChangedGroup() {
        // A condition that cannot be calculated stays Null and is compared as such. When the
        // values go from (A, 1) to (B, 1) the result is 0: the inner group begins anew although
        // its own value is the same.
        std::vector<ScriptValue> now(FNode.Groups.size());
        for (std::size_t i = 0; i < now.size(); ++i) {
            const TfrxBand& header = *FNode.Groups[i].Header;
            FExpressions.Guarded(header, [&] { now[i] = FExpressions.Calc(header.Condition); });
        }
        ScriptPlainContext context;
        std::size_t same = 0;
        while (FConditions && same < now.size() && ScriptOps::Equal(now[same], (*FConditions)[same], context)) ++same;
        // Each call replaces the remembered values, so whoever only looks ahead must put them
        // back, as LeastHeight does.
        FConditions = std::move(now);
        return same;
    }

    // Footers run from the innermost group outwards, with the cursor on the last printed row, and
    // the cursor then returns to the coming row.
    void CloseGroups(std::size_t outermost) {
        if (outermost == FNode.Groups.size()) return CountRow(0);
        const TBookmark current = FCursor.Here();
        FCursor.GoTo(FLastRow);
        CountRow(0);
        for (std::size_t i = FNode.Groups.size(); i-- > outermost;) {
            const TfrxDataNode::TGroup& group = FNode.Groups[i];
            ShowFooter(group.Footer, group.Header->KeepFooter || FBand.KeepFooter);
            // Only after the footer: if that goes on to a new page, the header of its group is
            // still repeated there.
            std::erase_if(FEngine.FReprints, [&](const TReprint& header) { return header.Band == group.Header; });
            FGroupKeeps[i].reset();
        }
        FCursor.GoTo(current);
    }

    void OpenGroups(std::size_t outermost, bool first) {
        if (outermost == FNode.Groups.size()) return;
        FRowKeep.reset();
        // Line starts again in each group, while Line# goes on from FRowsPrinted.
        FLine = 0;
        CountRow(1);
        BeginRows(FBand);
        // The first headers of the walk start no page. Later on, when an outer header starts one,
        // the inner headers that follow do not start another.
        bool pageStarted = first;
        for (std::size_t i = outermost; i < FNode.Groups.size(); ++i) {
            TfrxBand* header = FNode.Groups[i].Header;
            if (header->KeepTogether) {
                FGroupKeeps[i] = std::make_unique<TKeep>(FEngine, true, FHeaderKeep.get());
                // Least matters only below a title, where MovableKeep asks whether the whole group
                // would fit on the next page.
                if (FEngine.IsBelowTitle(*FGroupKeeps[i])) FGroupKeeps[i]->Least += header->Height + LeastHeight(i);
            }
            ShowHeader(header, header->KeepHeader || FBand.KeepHeader, !pageStarted);
            pageStarted |= header->StartNewPage;
        }
    }

    // Of the rows of a group that begins here; one that takes more than a page need not be known exactly.
    double LeastHeight(std::size_t group) {
        if (!IsLinked(FBand)) return 0;
        const TBookmark current = FCursor.Here();
        const std::optional<std::vector<ScriptValue>> conditions = FConditions;
        double height = 0;
        do {
            if (Prints()) height += FEngine.LeastRowHeight(FNode);
            FCursor.Next();
        } while (!FCursor.Eof() && height < FEngine.PageHeight() && ChangedGroup() > group);
        FConditions = conditions;
        FCursor.GoTo(current);
        return height;
    }

    void ShowHeader(TfrxBand* header, bool keep, bool mayStartPage) {
        if (!header) return;
        // Whatever is printed between the rows ends the line of band columns, so the next row
        // begins at the left.
        FColumn = 0;
        // The first kept header sets the beginning, and later ones join it. ShowRow drops the keep
        // once a row stands below them.
        if (keep && !FHeaderKeep) FHeaderKeep = std::make_unique<TKeep>(FEngine);
        const qint64 serial = FEngine.FSerial;
        FEngine.Show(header, mayStartPage);
        // Noted after printing, or a break inside Show would repeat the header above itself.
        if (header->ReprintOnNewPage) FEngine.FReprints.push_back({header, serial, FEngine.FOffsetX, FEngine.FWidth});
    }

    void ShowFooter(TfrxBand* footer, bool keep) {
        if (!footer) return;
        FColumn = 0;
        // Armed only while the footer is printed: if it does not fit, it takes the last row along.
        if (FRowKeep) FRowKeep->Armed = keep;
        FEngine.Show(footer);
        if (FRowKeep) FRowKeep->Armed = false;
    }

    void ShowRow() {
        CountRow(1);
        // Rows standing side by side share one keep, made by the first of them.
        if (FColumn == 0) {
            FRowKeep = std::make_unique<TKeep>(FEngine, FBand.KeepTogether, FHeaderKeep.get());
            if (FEngine.IsBelowTitle(*FRowKeep)) FRowKeep->Least += FEngine.LeastRowHeight(FNode);
        }
        if (FBand.Columns > 1)
            ShowInColumn();
        else
            FEngine.Show(&FBand, FLine > 0);
        // The row's own keep has already taken over the beginning of the headers, so this one is
        // no longer needed.
        FHeaderKeep.reset();
        ++FLine;
        ++FEngine.FRowsPrinted[&FBand];
        // Noted before the details run, for the footers that are printed later.
        FLastRow = FCursor.Here();
        for (const TfrxDataNode* detail : FNode.Details) {
            // Details break up the line, so the next row begins a new one below them.
            FColumn = 0;
            TRowLoop(FEngine, *detail).Run();
        }
        FRowKeep->Armed = false;
        if (FBand.FooterAfterEach) ShowFooter(FNode.Footer, FBand.KeepFooter);
    }

    // Band columns: the rows run from left to right.
    void ShowInColumn() {
        const int columns = FBand.Columns; // the band's events may change it
        // With a BandWidth of 700, two columns and no ColumnWidth each is 350 wide; a gap of 10
        // puts the second at 360.
        const double width = FBand.ColumnWidth > 0 ? FBand.ColumnWidth : FEngine.BandWidth() / columns;
        const QScopedValueRollback offset(FEngine.FOffsetX, FEngine.FOffsetX + FColumn * (width + FBand.ColumnGap));
        const QScopedValueRollback ownWidth(FEngine.FWidth, width);
        const double lineBottom = FEngine.FY;
        const int slot = FEngine.FSlot;
        if (FColumn > 0) FEngine.FY = FLineTop;
        FRowKeep->Armed = true; // a row that does not fit takes its line along
        const std::optional<double> top = FEngine.Show(&FBand, FLine > 0 && FColumn == 0);
        // The line ends at its lowest row. If a line from 500 to 540 has moved along to a top of
        // 100, its bottom is at least 140.
        if (FColumn > 0)
            FEngine.FY =
                std::max(FEngine.FY, FEngine.FSlot == slot ? lineBottom : top.value_or(0) + lineBottom - FLineTop);
        FRowKeep->Armed = FBand.KeepTogether;
        // A band that printed nothing leaves its column free for the next row.
        if (!top) return;
        FLineTop = *top;
        FColumn = (FColumn + 1) % columns;
    }

    TfrxEngine& FEngine;
    TfrxExpressions& FExpressions;
    const TfrxDataNode& FNode;
    TfrxBand& FBand;
    TfrxRowCursor FCursor;
    TBookmark FLastRow;                                  // that was printed
    std::optional<std::vector<ScriptValue>> FConditions; // of the groups in that row; nothing before the first
    int FLine = 0, FColumn = 0;
    double FLineTop = 0;
    std::vector<std::unique_ptr<TKeep>> FGroupKeeps;
    std::unique_ptr<TKeep> FHeaderKeep, FRowKeep;
    const TfrxExpressions::TRow FOuterRow;
    const std::size_t FOuterReprints;
};

// Cross tables are fitted in by height: with bands at 100 and 300, one at 200 comes after all rows
// of the first band. When OnManualBuild is set, the event takes the place of the bands and all
// cross tables follow it.
void TfrxEngine::ShowDataBands(const TfrxBandTree& tree, double pageTop) {
    constexpr double Everywhere = std::numeric_limits<double>::infinity();
    // Noted before anything is printed, since the bands may move on to other slots.
    const TPagePlace place{FSlot, pageTop};
    double from = -Everywhere;
    if (tree.Page.OnManualBuild.isEmpty()) {
        for (const TfrxDataNode* node : tree.TopBands) {
            ShowCrossTables(tree, place, from, node->Band->Top);
            from = std::max(from, node->Band->Top);
            TRowLoop(*this, *node).Run();
        }
    } else {
        RunEvent(tree.Page, tree.Page.OnManualBuild);
    }
    ShowCrossTables(tree, place, from, Everywhere);
}

// Counts records without applying the band's filter; a dataset that is missing or not open counts
// as 0.
int TfrxEngine::CountRows(const TfrxDataNode& node) {
    if (!IsLinked(*node.Band)) return node.Band->RowCount;
    const TDataSet* rows = LinkedRows(*node.Band, node.Band->DataSetName, node.Band->DataSetComponent);
    return rows ? rows->RecordCount() : 0;
}

// With its details. What events and filters may hide counts nothing.
double TfrxEngine::LeastRowHeight(const TfrxDataNode& node) {
    // A row in one of three columns adds a third of its height: 30 counts as 10. Hidden bands and
    // those with an OnBeforePrint event count 0.
    const auto certain = [](const TfrxBand& band) {
        return band.Visible && band.OnBeforePrint.isEmpty() ? std::max(0.0, band.Height) / std::max(1, band.Columns)
                                                            : 0;
    };
    double height = certain(*node.Band);
    for (const TfrxDataNode* detail : node.Details)
        if (detail->Band->Filter.isEmpty()) height += certain(*detail->Band) * CountRows(*detail);
    return height;
}

bool TfrxEngine::HasRows(const TfrxBandTree& tree) {
    return std::ranges::any_of(tree.TopBands, [this](const TfrxDataNode* node) { return CountRows(*node) > 0; }) ||
           std::ranges::any_of(tree.CrossTables, [this](const TfrxCrossView* cross) {
               const TDataSet* rows = LinkedRows(*cross, cross->DataSetName, cross->DataSetComponent);
               return rows && !rows->IsEmpty();
           });
}

// Null stands for a band without a link as well as for a dataset that could not be found or
// opened. An unknown name is also reported as an error of the object.
TDataSet* TfrxEngine::LinkedRows(const TfrxComponent& object, const QString& userName, const QString& name) {
    if (userName.isEmpty() && name.isEmpty()) return nullptr;
    TDataSet* rows = nullptr;
    FExpressions.Guarded(object, [&] {
        if (!FReport.FindDataSet(userName, name))
            throw Exception(u"dataset %1 not found"_s.arg(userName.isEmpty() ? name : userName));
        rows = FExpressions.OpenDataSet(userName, name);
    });
    return rows;
}
