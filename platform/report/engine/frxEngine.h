// The layout of one run: walks the template's pages and the rows of their data bands, and fills the prepared pages.
// Scripts see it as "Engine".
//   frxEngine.cpp        passes, template pages, sheets and columns
//   frxEngineBreaks.cpp  placing a band; breaks, and what is kept together
//   frxEngineBands.cpp   printing one band; sub-reports
//   frxEngineRows.cpp    rows, groups and details
//   frxEngineCross.cpp   cross tables
#pragma once

#include "platform/report/engine/frxBandTree.h"
#include "platform/report/engine/frxPrintedBand.h"

#include <QDeadlineTimer>
#include <map>

class TfrxCrossTable;
class TfrxExpressions;
class TfrxSubreport;

class TfrxEngine : public ScriptVisible {
public:
    explicit TfrxEngine(TfrxReport& report);
    ~TfrxEngine() override;

    void Run(); // raises EfrxStopped when it cannot go on

    // For scripts; places count from the margins. Without an open page they do nothing and answer 0.
    void NewPage();
    void NewColumn();
    void ShowBand(TfrxBand* band);
    double CurX() const;
    void SetCurX(double x);
    double CurY() const;
    void SetCurY(double y);
    int CurColumn() const; // from 1
    double PageWidth() const;
    double PageHeight() const;
    double FreeSpace() const;
    bool DoublePass() const;
    bool FinalPass() const { return FFinalPass; }
    int TotalPages() const;

private:
    static constexpr int Spanning = -1; // in place of a column's number
    static constexpr double Tolerance = 0.01;

    // An output page. All places count from the paper's corner.
    struct TSheet {
        TfrxReportPage* Page;
        const TfrxBandTree* Tree; // that began it
        bool First;               // of that template page
        bool StartsNumbering;
        double HeaderHeight = 0;
        double Bottom = 0;                        // where the page footer begins
        bool Used = false;                        // by more than the title and the page's own bands
        std::size_t HeaderFrom = 0, HeaderTo = 0; // the page header's objects
    };
    // A stretch of a sheet that bands fill from the top down: a column, or the whole width.
    struct TSlot {
        int Sheet, Column;
        double Left, Width, Top, Bottom;
        double Lost;          // height that a slot on a new sheet would have more
        double Shared = 0;    // where sub-reports side by side go on, each with its own headers
        bool Entered = false; // by a break
    };
    // While it lives, a break moves all that was printed since it began, unless that stands at the top already.
    class TKeep {
    public:
        // with: one that has begun before and whose bands are to stay with these; may be null
        explicit TKeep(TfrxEngine& engine, bool armed = true, const TKeep* with = nullptr);
        ~TKeep();
        TKeep(const TKeep&) = delete;

        bool Armed;
        int Slot; // -1: it can no longer move
        std::size_t FirstObject;
        double Y;
        qint64 Serial;
        double Least; // height that all of it takes, as far as that is known at its beginning

    private:
        TfrxEngine& FEngine;
    };
    struct TReprint {
        TfrxBand* Band;
        qint64 Serial; // before its first printing
        double OffsetX, Width;
    };
    struct TPagePlace { // where a template page's own objects stand
        int Slot;
        double Y;
    };
    class TRowLoop;

    // frxEngine.cpp
    void RunPass();
    void RunPage(const TfrxBandTree& tree);
    bool PrintsByItself(const TfrxBandTree& tree) const;
    void BeginTemplatePage();
    void OpenSheet(bool first);
    void ShowBackground();
    void ShowPageHeader();
    void CloseSheet(bool last);
    void OpenSlot(int column, qint64 reprintBefore = 0);
    void RepeatHeaders(std::size_t from, std::size_t to, qint64 before);
    void CloseColumn();
    std::vector<double> ColumnPositions() const;
    double DesignedHeight(const TfrxBandTree& tree, TfrxBandKind kind) const;
    void RestartNumbering();
    void UpdatePageNumbers();
    void FillPageNumbers();
    void RunEvent(TfrxComponent& sender, const QString& procedure);
    void Spend(qint64 work);             // stops the run when it has taken too much work or time
    void SpendText(const QString* text); // or too much text; null: none
    const TSlot& Slot() const { return FSlots[std::size_t(FSlot)]; }
    TSheet& Sheet() { return FSheets[std::size_t(Slot().Sheet)]; }
    const TfrxBandTree& TreeOf(const TfrxComponent& object) const;

    // frxEngineBreaks.cpp
    double Place(TfrxPrintedBand band, bool allowSplit); // answers the Y of its last part
    void Put(TfrxPrintedBand band);
    bool AtTopOfEmptySlot() const;
    bool IsBelowTitle(const TKeep& keep) const;    // with nothing in between
    const TKeep* MovableKeep(double height) const; // height: that of the band that finds no room
    void Break(const TKeep* moved, bool newSheet);
    void GoToNextSlot(bool newSheet, qint64 reprintBefore);

    // frxEngineBands.cpp
    std::optional<double> Show(TfrxBand* band, bool mayStartPage = true); // with its children; its Y when it printed
    void ShowFixed(TfrxBand* band, double offsetX = 0, double width = 0); // without breaks; null: nothing
    std::optional<double> ShowOne(TfrxBand& band, bool mayStartPage);
    double ShowObjects(TfrxFramed& parent, TfrxBand* band);
    void FillObjects(const TfrxArrangement& objects);
    std::vector<TfrxPrintedBand> CalcHeights(const TfrxArrangement& objects);
    const TfrxBandTree* PageOf(const TfrxSubreport& subreport);
    void RunSubreport(const TfrxSubreport& subreport, double offsetX);
    void ShowGrowing(const std::vector<TfrxView*>& views, double bandTop); // sub-reports and cross tables
    double BandWidth() const { return FWidth > 0 ? FWidth : Slot().Width; }

    // frxEngineRows.cpp
    void ShowDataBands(const TfrxBandTree& tree, double pageTop); // and the cross tables among them
    int CountRows(const TfrxDataNode& node);
    double LeastRowHeight(const TfrxDataNode& node);
    bool HasRows(const TfrxBandTree& tree); // any of its data bands and cross tables
    // Null without a link, when its dataset is closed, and, as an error of the report, when there is no such link.
    TDataSet* LinkedRows(const TfrxComponent& object, const QString& userName, const QString& name);

    // frxEngineCross.cpp
    void ShowCrossTables(const TfrxBandTree& tree, const TPagePlace& place, double from, double to);
    void ShowCross(TfrxCrossView& cross, double highest);
    void ReadRows(const TfrxCrossView& cross, TfrxCrossTable& table);
    int CrossRowsHere(const TfrxCrossTable& table, int from, double highest);

    TfrxReport& FReport;
    TfrxExpressions& FExpressions;
    std::vector<TfrxBandTree> FTrees;
    const TfrxBandTree* FTree = nullptr; // the template page being printed
    bool FFinalPass = true;
    std::vector<int> FTotalsOfFirstPass; // for each sheet: the pages of its numbering

    std::vector<TSheet> FSheets;
    std::vector<TSlot> FSlots;
    int FSlot = -1; // before the last one while sub-reports stand side by side; -1 without an open sheet
    double FY = 0;
    double FOffsetX = 0, FWidth = 0;            // within the slot: of sub-reports and band columns
    double FColumnsTop = 0, FColumnsBottom = 0; // on this sheet
    bool FFixed = false;                        // no breaks
    TfrxPrintedBand* FCollected = nullptr;      // takes the bands in place of the sheet

    std::vector<TKeep*> FKeeps; // in the order of their beginning
    std::vector<TReprint> FReprints;
    std::size_t FSharedReprints = 0; // of those, the ones that belong to none of the sub-reports side by side
    std::vector<const TfrxComponent*> FPrinting; // bands and sub-report pages under way
    std::map<const TfrxBand*, int> FRowsPrinted; // null: cross tables
    qint64 FSerial = 0;                          // bands printed
    qint64 FWork = 0, FTextBytes = 0;            // of this pass
    QDeadlineTimer FDeadline;
};
