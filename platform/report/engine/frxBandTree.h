// The bands of one template page, related by their order from the top: which belongs to which.
#pragma once

#include "platform/report/objects/frxBand.h"

class TfrxCrossView;
class TfrxReportPage;

// A data band with what is printed around and below its rows.
struct TfrxDataNode {
    struct TGroup {
        TfrxBand* Header;
        TfrxBand* Footer = nullptr;
    };
    TfrxBand* Band = nullptr;
    TfrxBand* Header = nullptr;
    TfrxBand* Footer = nullptr;
    std::vector<TGroup> Groups; // the outermost first
    std::vector<TfrxDataNode*> Details;
};

class TfrxBandTree {
public:
    explicit TfrxBandTree(TfrxReportPage& page); // a circle of children is an error of the report

    TfrxReportPage& Page;
    std::vector<TfrxBand*> Bands; // from the top
    std::vector<TfrxDataNode*> TopBands;
    std::vector<TfrxCrossView*> CrossTables; // that lie on no band, from the top

    bool HasData() const { return !TopBands.empty() || !CrossTables.empty(); } // also when it has no rows
    TfrxBand* Single(TfrxBandKind kind) const; // the first of that kind; null when there is none
    TfrxBand* ChildOf(const TfrxBand& band) const;
    std::vector<TfrxBand*> WithChildren(TfrxBand* band) const; // each once; none for null
    // The data band that a band is, heads or ends; for all others the first one. Null when the page has none.
    const TfrxBand* DataBandOf(const TfrxBand* band) const;

private:
    void RelateDataBands();
    void AddFooter(TfrxBand& footer, std::size_t firstNode);
    void ReportCircles();

    std::vector<std::unique_ptr<TfrxDataNode>> FNodes; // from the top
};
