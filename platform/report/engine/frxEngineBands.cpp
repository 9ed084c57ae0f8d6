// Printing one band: its events, the data and heights of its objects, their copies, and its sub-reports.
#include "platform/report/engine/frxEngine.h"

#include "platform/base/TextRules.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxCrossView.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxStretcheable.h"
#include "platform/report/objects/frxSubreport.h"
#include "platform/script/EScript.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {
// FPrinting holds bands and sub-report pages alike, so both count towards this depth.
constexpr std::size_t MostNesting = 100; // of bands and sub-reports within each other

// Puts back the text and place that a row has changed.
class TSnapshot {
public:
    // Printing works on the template's own objects: data, stretching and scripts change them in
    // place. The destructor undoes this even when an exception ends the band, so each row starts
    // from the design. The views must outlive the snapshot.
    explicit TSnapshot(const TfrxComponent& parent) {
        for (const auto& object : parent.Objects()) {
            auto* view = dynamic_cast<TfrxView*>(object.get());
            const QString* text = view ? view->RowText() : nullptr;
            if (view)
                FViews.push_back({view, view->Left, view->Top, view->Width, view->Height, text ? *text : QString()});
        }
    }
    ~TSnapshot() {
        for (const TSaved& saved : FViews) {
            TfrxView& view = *saved.View;
            view.Left = saved.Left, view.Top = saved.Top, view.Width = saved.Width, view.Height = saved.Height;
            if (QString* text = view.RowText()) *text = saved.Text;
        }
    }

private:
    struct TSaved {
        TfrxView* View;
        double Left, Top, Width, Height;
        QString Text;
    };
    std::vector<TSaved> FViews;
};

// Has to be called before the objects are added, as the view must lie below them, and after the
// height is final, which it takes over.
void AddBackground(TfrxPrintedBand& printed, const TfrxBand& band, double width) {
    if (!band.HasBackground() && band.Frame.Typ.IsEmpty()) return;
    TfrxView& view = *printed.Views.emplace_back(std::make_unique<TfrxView>());
    view.Name = band.Name;
    view.Width = width, view.Height = printed.Height;
    view.Color = band.Color, view.BrushStyle = band.BrushStyle, view.Frame = band.Frame;
}

// Cross tables on the page itself are printed once, among its data bands.
std::vector<TfrxView*> ViewsOn(const TfrxComponent& parent) {
    std::vector<TfrxView*> views;
    for (const auto& object : parent.Objects()) {
        auto* view = dynamic_cast<TfrxView*>(object.get());
        if (view && !(dynamic_cast<TfrxCrossView*>(view) && dynamic_cast<const TfrxPage*>(&parent)))
            views.push_back(view);
    }
    return views;
}

// CalcHeights and ShowObjects both choose through this, which keeps the inlaid bands in step with
// their sub-reports.
TfrxSubreport* AsSubreport(TfrxView* view, bool onParent) {
    auto* subreport = dynamic_cast<TfrxSubreport*>(view);
    return subreport && subreport->Visible && subreport->PrintOnParent == onParent ? subreport : nullptr;
}
} // namespace

std::optional<double> TfrxEngine::Show(TfrxBand* band, bool mayStartPage) {
    if (!band) return {};
    const QScopedValueRollback<const TfrxBand*> holder(FExpressions.Totals.Holder, band);
    const TfrxBandTree& tree = TreeOf(*band);
    std::optional<double> top;
    // Begins before the first band with KeepChild and ends after the first one without: if A keeps
    // B and B keeps nothing, it spans A and B and is gone before a third band.
    std::unique_ptr<TKeep> keep; // of a run of bands that each keep their child
    std::vector<const TfrxBand*> shown;
    // The list of bands shown ends the walk if the children form a circle.
    for (TfrxBand* next = band; next && std::ranges::count(shown, next) == 0; next = tree.ChildOf(*next)) {
        shown.push_back(next);
        if (next->KeepChild && !keep) keep = std::make_unique<TKeep>(*this);
        // The caller's ban on a new page holds for the first band only; its children may start
        // one.
        const std::optional<double> printed = ShowOne(*next, mayStartPage || next != band);
        if (!next->KeepChild) keep.reset();
        if (!top) top = printed;
        // A band that did not print takes the rest of its children with it, unless
        // PrintChildIfInvisible is set.
        if (!printed && !next->PrintChildIfInvisible) break;
    }
    FExpressions.Totals.AfterPrinting(band);
    return top;
}

// For bands that are printed as part of a break or of a sheet's frame, and so must not cause a
// break themselves. The offset of a running sub-report is put aside meanwhile; a width of 0 means
// that of the slot.
void TfrxEngine::ShowFixed(TfrxBand* band, double offsetX, double width) {
    const QScopedValueRollback fixed(FFixed, true);
    const QScopedValueRollback offset(FOffsetX, offsetX), ownWidth(FWidth, width);
    Show(band);
}

std::optional<double> TfrxEngine::ShowOne(TfrxBand& band, bool mayStartPage) {
    // A script can call ShowBand from an event of the same band, which would never end.
    if (std::ranges::count(FPrinting, &band) > 0 || FPrinting.size() > MostNesting)
        throw EfrxStopped(u"%1 is printed within itself"_s.arg(band.Name));
    FPrinting.push_back(&band);
    const auto done = qScopeGuard([this] { FPrinting.pop_back(); });
    Spend(1);

    RunEvent(band, band.OnBeforePrint);
    std::optional<double> top;
    if (band.Visible) {
        // On a sheet that holds no more than its title and its own bands, the break is skipped, as
        // it would leave that page without content.
        if (band.StartNewPage && mayStartPage && Sheet().Used) NewPage();
        if (band.ResetPageNumbers && band.Kind == bkGroupHeader && !FFixed) RestartNumbering();
        top = ShowObjects(band, &band);
    }
    // Hidden rows are passed on too, with a note of whether they printed. FSlot lies before the
    // last slot when a neighbouring sub-report has already run on further.
    if (band.Kind == bkData && FExpressions.Totals.AddRow(band, top.has_value(), FSerial) &&
        FSlot + 1 < int(FSlots.size()))
        FReport.AddError(
            u"%1: of sub-reports side by side only the last may run over a page whose footer has totals"_s.arg(
                TreeOf(band).Page.Name));
    // Rises for hidden bands as well, and only after the band is done, so that a header noted
    // before its printing has a serial below that of the bands after it.
    ++FSerial;
    return top;
}

// Prints the objects of a band, or without a band those that lie on the page itself. Returns the Y at which they stand.
double TfrxEngine::ShowObjects(TfrxFramed& parent, TfrxBand* band) {
    // Both guards live until the last event has run, so scripts in OnAfterPrint still see the
    // row's text and the stretched height.
    const TSnapshot snapshot(parent);
    const QScopedValueRollback designed(parent.Height);
    const std::vector<TfrxView*> views = ViewsOn(parent);
    for (TfrxView* view : views) RunEvent(*view, view->OnBeforePrint);
    TfrxArrangement objects(views);
    Spend(qint64(objects.Views().size()));
    // The order matters: heights depend on the text, places on the heights, and the alignment on
    // the final height of the band.
    FillObjects(objects);

    std::vector<TfrxPrintedBand> inlaid = CalcHeights(objects);
    objects.Shift();
    if (!band)
        parent.Height = PageHeight();
    else if (band->Stretched || !inlaid.empty())
        band->Height = objects.StretchBand(band->Height);
    objects.Align(BandWidth(), parent.Height);
    // The last chance for a script to change the band's height, which is read right after this.
    if (band) RunEvent(*band, band->OnAfterCalcHeight);

    TfrxPrintedBand printed{{}, band ? band->Height : 0};
    if (band) AddBackground(printed, *band, BandWidth());
    std::vector<TfrxView*> growing; // what goes on from its place over as many pages as it takes
    auto nextInlaid = inlaid.begin();
    for (TfrxView* view : objects.Views()) {
        if (AsSubreport(view, false) || (view->Visible && dynamic_cast<TfrxCrossView*>(view))) growing.push_back(view);
        if (AsSubreport(view, true) && nextInlaid != inlaid.end()) {
            for (std::unique_ptr<TfrxView>& inner : nextInlaid++->Views) {
                // Inlaid objects count from the corner of their sub-report: one at 10, 20 within a
                // sub-report at 100, 50 goes to 110, 70 in the band.
                inner->Left += view->Left, inner->Top += view->Top;
                printed.Views.push_back(std::move(inner));
            }
        }
        if (auto copy = view->Visible ? view->PreparedCopy() : nullptr) printed.Views.push_back(std::move(copy));
    }
    // A split band answers with the Y of its last part, and what grows is placed from there.
    const double top = Place(std::move(printed), band && band->AllowSplit);
    ShowGrowing(growing, top);

    for (TfrxView* view : objects.Views()) RunEvent(*view, view->OnAfterPrint);
    if (band) RunEvent(*band, band->OnAfterPrint);
    return top;
}

void TfrxEngine::FillObjects(const TfrxArrangement& objects) {
    for (TfrxView* view : objects.Views()) {
        FExpressions.Guarded(*view, [view] {
            try {
                view->GetData();
            } catch (const EScriptStopped&) {
                throw;
            } catch (const Exception&) {
                // An error in an object that is hidden for this row is dropped. EScriptStopped
                // goes on regardless, so that hiding an object cannot keep a stopped script
                // running.
                if (view->Visible) throw; // scripts hide what cannot be computed for a row
            }
        });
        RunEvent(*view, view->OnAfterData);
        // Counted after OnAfterData, which may have changed the text.
        SpendText(view->RowText());
    }
}

// Answers what the sub-reports with PrintOnParent have printed, in their order.
std::vector<TfrxPrintedBand> TfrxEngine::CalcHeights(const TfrxArrangement& objects) {
    std::vector<TfrxPrintedBand> inlaid;
    for (TfrxView* view : objects.Views()) {
        auto* stretching = dynamic_cast<TfrxStretcheable*>(view);
        if (stretching && view->Visible && stretching->StretchMode != smDontStretch) {
            FExpressions.Guarded(*view, [stretching] {
                const double wanted = stretching->CalcHeight();
                const bool shrinks = stretching->CanShrink && stretching->StretchMode == smActualHeight;
                // With a height of 20, a wanted 34 gives 34. A wanted 12 leaves 20, unless
                // CanShrink and smActualHeight together let it become 12.
                if (wanted > stretching->Height || shrinks) stretching->Height = wanted;
            });
        } else if (const TfrxSubreport* subreport = AsSubreport(view, true)) {
            // The sub-report's bands go into this entry in place of the sheet. FY starts at 0, so
            // what it reaches is the height they took; breaks are off, as the band has no place on
            // the sheet yet.
            const QScopedValueRollback collected(FCollected, &inlaid.emplace_back());
            const QScopedValueRollback fixed(FFixed, true);
            const QScopedValueRollback y(FY, 0.0);
            RunSubreport(*subreport, 0);
            view->Height = std::max(view->Height, FY);
        }
    }
    return inlaid;
}

const TfrxBandTree* TfrxEngine::PageOf(const TfrxSubreport& subreport) {
    for (const TfrxBandTree& tree : FTrees) {
        if (!SameName(tree.Page.Name, subreport.PageName.section(u'.', -1))) continue;
        // FTree is tested separately because RunPage does not enter its page in FPrinting. Both
        // failures are noted as errors and skip the sub-report, while the rest of the report goes
        // on.
        if (&tree != FTree && std::ranges::count(FPrinting, &tree.Page) == 0) return &tree;
        FReport.AddError(u"%1: the page %2 is printed within itself"_s.arg(subreport.Name, tree.Page.Name));
        return nullptr;
    }
    FReport.AddError(u"%1: page %2 not found"_s.arg(subreport.Name, subreport.PageName));
    return nullptr;
}

void TfrxEngine::RunSubreport(const TfrxSubreport& subreport, double offsetX) {
    const TfrxBandTree* tree = PageOf(subreport);
    if (!tree) return;
    FPrinting.push_back(&tree->Page);
    const auto done = qScopeGuard([this] { FPrinting.pop_back(); });
    // The sub-report's width becomes that of its bands, through BandWidth.
    const QScopedValueRollback offset(FOffsetX, offsetX), width(FWidth, subreport.Width);
    TfrxReportPage& page = tree->Page;
    RunEvent(page, page.OnBeforePrint);
    const double top = FY;
    ShowObjects(page, nullptr);
    // The page's own objects lie behind its bands, so both start at the same Y.
    FY = top;
    ShowDataBands(*tree, top);
    RunEvent(page, page.OnAfterPrint);
}

// Each starts at its place in the band; the band after them goes on below the longest.
void TfrxEngine::ShowGrowing(const std::vector<TfrxView*>& views, double bandTop) {
    const QScopedValueRollback shared(FSharedReprints, FReprints.size());
    const int firstSlot = FSlot;
    // Starts with the end of the band itself, so that a short sub-report does not pull the next
    // band up into it.
    std::pair end(FSlot, FY);
    for (TfrxView* view : views) {
        if (views.size() > 1) // what stands side by side is not moved as a block
            for (TKeep* keep : FKeeps) keep->Slot = -1;
        // Each view goes back to the slot of the band, even if the one before it has run over
        // several pages.
        FSlot = firstSlot;
        FY = bandTop + view->Top;
        if (auto* cross = dynamic_cast<TfrxCrossView*>(view))
            ShowCross(*cross, 0);
        else
            RunSubreport(static_cast<TfrxSubreport&>(*view), FOffsetX + view->Left);
        // The slot counts before the Y: slot 2 at 100 lies further on than slot 1 at 900.
        end = std::max(end, std::pair(FSlot, FY));
    }
    std::tie(FSlot, FY) = end;
}
