// Relates the bands of a page.
#include "platform/report/engine/frxBandTree.h"

#include "platform/base/TextRules.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxCrossView.h"
#include "platform/report/objects/frxReportPage.h"

// Sorts the bands of a page from the top and joins them into nodes, one for each data band, by
// their kind, order and Level. RelateDataBands walks the sorted list once and passes footers to
// AddFooter; child bands are found by name instead, when asked for. Bands must be full and sorted
// before either RelateDataBands or ReportCircles runs. FNodes owns the nodes, while TopBands and
// Details hold plain pointers to them.
TfrxBandTree::TfrxBandTree(TfrxReportPage& page) : Page(page) {
    for (const auto& object : page.Objects()) {
        if (auto* cross = dynamic_cast<TfrxCrossView*>(object.get())) CrossTables.push_back(cross);
        auto* band = dynamic_cast<TfrxBand*>(object.get());
        if (!band) continue;
        if (!band->Vertical)
            Bands.push_back(band);
        else if (band->Visible && !band->Objects().empty())
            page.Report()->NotPrinted(*band, u"a vertical band"_s);
    }
    std::ranges::stable_sort(Bands, {}, [](const TfrxBand* band) { return std::pair(band->Top, band->Left); });
    std::ranges::stable_sort(CrossTables, {}, &TfrxCrossView::Top);
    RelateDataBands();
    ReportCircles();
}

// What stands above a data band gathers in next until that band takes it, so of two bkHeader bands
// in a row the lower one stays. masters is the path of open data bands: with Levels 1, 2, 2 the
// second and the third both become Details of the first.
void TfrxBandTree::RelateDataBands() {
    auto next = std::make_unique<TfrxDataNode>(); // collects the headers above it
    std::vector<TfrxDataNode*> masters;
    std::size_t topNode = 0;
    for (TfrxBand* band : Bands) {
        if (band->Kind == bkHeader) next->Header = band;
        if (band->Kind == bkGroupHeader) next->Groups.push_back({band});
        if (band->Kind == bkFooter || band->Kind == bkGroupFooter) AddFooter(*band, topNode);
        if (band->Kind != bkData) continue;
        next->Band = band;
        while (!masters.empty() && masters.back()->Band->Level >= band->Level) masters.pop_back();
        if (masters.empty()) topNode = FNodes.size();
        (masters.empty() ? TopBands : masters.back()->Details).push_back(next.get());
        masters.push_back(next.get());
        FNodes.push_back(std::exchange(next, std::make_unique<TfrxDataNode>()));
    }
}

// Searches upwards from the latest data band: after a master and its detail the first footer goes
// to the detail, the second to the master. It stops at firstNode, the current top data band; a
// footer that finds no free place is ignored.
void TfrxBandTree::AddFooter(TfrxBand& footer, std::size_t firstNode) {
    for (std::size_t i = FNodes.size(); i-- > firstNode;) {
        TfrxDataNode& node = *FNodes[i];
        if (footer.Kind == bkFooter) {
            if (node.Footer) continue;
            node.Footer = &footer;
            return;
        }
        for (auto group = node.Groups.rbegin(); group != node.Groups.rend(); ++group) {
            if (group->Footer) continue;
            group->Footer = &footer;
            return;
        }
    }
}

void TfrxBandTree::ReportCircles() {
    for (TfrxBand* band : Bands) {
        // The last band of a chain has a child just when WithChildren stopped at a band it already
        // had.
        TfrxBand* last = WithChildren(band).back();
        if (!ChildOf(*last)) continue;
        Page.Report()->AddError(u"%1: the child bands form a circle"_s.arg(last->Name));
    }
}

TfrxBand* TfrxBandTree::Single(TfrxBandKind kind) const {
    const auto found = std::ranges::find(Bands, kind, &TfrxBand::Kind);
    return found == Bands.end() ? nullptr : *found;
}

TfrxBand* TfrxBandTree::ChildOf(const TfrxBand& band) const {
    if (band.Child.isEmpty()) return nullptr;
    // "Page1.Child1" is looked up as "Child1".
    const QString name = band.Child.section(u'.', -1);
    for (TfrxBand* child : Bands)
        if (child->Kind == bkChild && SameName(child->Name, name)) return child;
    return nullptr;
}

std::vector<TfrxBand*> TfrxBandTree::WithChildren(TfrxBand* band) const {
    std::vector<TfrxBand*> chain;
    for (; band && std::ranges::count(chain, band) == 0; band = ChildOf(*band)) chain.push_back(band);
    return chain;
}

const TfrxBand* TfrxBandTree::DataBandOf(const TfrxBand* band) const {
    if (FNodes.empty()) return nullptr;
    for (const auto& node : FNodes) {
        const auto inGroup = [&](const TfrxDataNode::TGroup& g) { return g.Header == band || g.Footer == band; };
        if (band && (node->Band == band || node->Header == band || node->Footer == band ||
                     std::ranges::any_of(node->Groups, inGroup)))
            return node->Band;
    }
    return FNodes.front()->Band;
}
