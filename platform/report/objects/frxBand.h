// A strip of a template page, printed with the objects on it whenever its kind says so.
#pragma once

#include "platform/report/objects/frxFramed.h"

enum TfrxBandKind {
    bkReportTitle,
    bkReportSummary,
    bkPageHeader,
    bkPageFooter,
    bkColumnHeader,
    bkColumnFooter,
    bkHeader,
    bkFooter,
    bkGroupHeader,
    bkGroupFooter,
    bkChild,
    bkOverlay,
    bkData
};

class TfrxBand : public TfrxFramed {
public:
    TfrxBand(const TfrxClass& row, TfrxBandKind kind, int level) : Kind(kind), Level(level), FClass(&row) {}
    static const TfrxClass& StaticClass();
    static const std::vector<TfrxClass>& Kinds(); // "TfrxMasterData", "TfrxPageHeader" and so on
    const TfrxClass& Class() const override { return *FClass; }

    const TfrxBandKind Kind;
    const int Level; // of a data band: 1 master, 2 detail, up to 6

    bool Stretched = false, AllowSplit = false, StartNewPage = false, Vertical = false;
    QString Child; // name of the band printed right after this one
    bool PrintChildIfInvisible = false, KeepChild = false;
    QString OnAfterCalcHeight;

    // Data bands and groups.
    QString DataSetName, DataSetComponent, Filter, Condition;
    int RowCount = 0; // without a link
    int Columns = 0;
    double ColumnWidth = 0, ColumnGap = 0;
    bool KeepTogether = false, KeepHeader = false, KeepFooter = false, PrintIfDetailEmpty = false,
         FooterAfterEach = false;
    bool ReprintOnNewPage = false, ResetPageNumbers = false;

    // Page headers and footers; overlays.
    bool PrintOnFirstPage = true, PrintOnLastPage = true, PrintOnTop = false;

private:
    const TfrxClass* FClass;
};
