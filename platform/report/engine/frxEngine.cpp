// The order of a run: passes, template pages, and the sheets and columns that they fill.
#include "platform/report/engine/frxEngine.h"

#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxPictureView.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxSubreport.h"
#include "platform/script/Script.h"

#include <QScopedValueRollback>

namespace {
// Counted for each pass, as RunPass empties FSheets: the 10,000th sheet is still opened, the next
// one raises EfrxStopped.
constexpr std::size_t MostPages = 10'000;
constexpr qint64 MostWork = 2'000'000;  // rows, bands and objects of one pass; rows without height fill no page
// Also the height on which a page with EndlessHeight is laid out, until CloseSheet cuts it to what
// was filled.
constexpr double LongestPaper = 50'000; // mm

// Sizes and margins are in mm. Both margins of a direction together must be smaller than the
// paper: 210 wide with 10 + 10 passes, 15 wide with 10 + 10 does not. A size that is not a number
// fails as well, since its comparisons are false.
void CheckPaper(const TfrxReportPage& page) {
    const auto sound = [](double size, double margins) {
        return size >= 1 && size <= LongestPaper && std::abs(margins) < size;
    };
    if (!sound(page.PaperWidth, page.LeftMargin + page.RightMargin) ||
        !sound(page.PaperHeight, page.TopMargin + page.BottomMargin))
        throw EfrxStopped(u"%1: impossible paper size or margins"_s.arg(page.Name));
}
} // namespace

TfrxEngine::TfrxEngine(TfrxReport& report) : FReport(report), FExpressions(report.Expressions()) {
    FFinalPass = !DoublePass();
}

TfrxEngine::~TfrxEngine() = default;

// FTrees is filled once, before the first pass, and must not change after that: FTree and the
// sheets point into it, and RunPage walks on from its own element. The time limit covers both
// passes, while work and text are counted anew in each.
void TfrxEngine::Run() {
    FDeadline.setRemainingTime(FReport.Limits.Time);
    for (TfrxPage* page : FReport.Pages())
        if (auto* printed = dynamic_cast<TfrxReportPage*>(page)) FTrees.emplace_back(*printed);
    const int pagesBefore = FReport.PreviewPages().Count();
    // The first pass of two is laid out in full, but its pages give way to those of the second.
    // The layout keeps FTotalsOfFirstPass from it, so that expressions can know the number of
    // pages ahead of time.
    if (DoublePass()) {
        FFinalPass = false;
        RunPass();
        FReport.PreviewPages().Clear(pagesBefore);
    }
    FFinalPass = true;
    RunPass();
    // A report whose template has no data keeps its pages. FRowsPrinted is judged after the last
    // pass, when it holds the rows of that pass alone.
    const bool hasData = std::ranges::any_of(FTrees, &TfrxBandTree::HasData);
    if (!FReport.EngineOptions.PrintIfEmpty && hasData && FRowsPrinted.empty())
        FReport.PreviewPages().Clear(pagesBefore);
    RunEvent(FReport, FReport.OnStopReport);
}

void TfrxEngine::RunPass() {
    FSheets.clear();
    FSlots.clear();
    FRowsPrinted.clear();
    FWork = FTextBytes = 0;
    for (TfrxComponent* object : FReport.AllObjects())
        if (auto* view = dynamic_cast<TfrxView*>(object)) view->BeginRows();
    RunEvent(FReport, FReport.OnStartReport);
    FExpressions.Totals.BeginPass(FTrees);
    for (const TfrxBandTree& tree : FTrees) {
        Spend(1);
        // A page that a sub-report prints is left to that sub-report.
        if (!PrintsByItself(tree)) continue;
        // Ends a sheet that RunPage left open for a later page, if this one does not want to go on
        // there. Without an open sheet it does nothing.
        if (!tree.Page.PrintOnPreviousPage) CloseSheet(true);
        RunPage(tree);
    }
    // The page for which a sheet was kept open may have been invisible or without rows, so one can
    // still be open here. FillPageNumbers needs the footers too, which CloseSheet prints.
    CloseSheet(true);
    FillPageNumbers();
}

// True unless a sub-report on some other page names this one. Only what follows the last dot of
// PageName counts, so "Form.Page2" means "Page2"; a sub-report that names its own page does not
// hide it.
bool TfrxEngine::PrintsByItself(const TfrxBandTree& tree) const {
    return std::ranges::none_of(FReport.AllObjects(), [&](const TfrxComponent* object) {
        const auto* subreport = dynamic_cast<const TfrxSubreport*>(object);
        return subreport && subreport->Page() != &tree.Page &&
               SameName(subreport->PageName.section(u'.', -1), tree.Page.Name);
    });
}

void TfrxEngine::RunPage(const TfrxBandTree& tree) {
    TfrxReportPage& page = tree.Page;
    RunEvent(page, page.OnBeforePrint);
    // Asked after OnBeforePrint, so that a script can still hide the page. Both this test and the
    // next one come before a sheet is opened, and leave no blank page behind.
    if (!page.Visible) return;
    if (!page.PrintIfEmpty && tree.HasData() && !HasRows(tree)) return;

    FTree = &tree;
    BeginTemplatePage();
    FColumnsTop = FColumnsBottom = FY;
    OpenSlot(0);
    ShowDataBands(tree, page.TopMargin * frxPixelsPerMm);
    CloseColumn();
    // The summary takes the whole width and has to clear the longest column: with columns that end
    // at 300, 500 and 420 it begins at 500.
    FY = FColumnsBottom;
    OpenSlot(Spanning);
    Show(tree.Single(bkReportSummary));

    // The tree has to be an element of FTrees for this walk. If a later page asks for it, the
    // sheet stays open with FSlot set, which is how BeginTemplatePage knows that it goes on there.
    const bool continued = std::any_of(&tree + 1, std::as_const(FTrees).data() + FTrees.size(),
                                       [](const TfrxBandTree& later) { return later.Page.PrintOnPreviousPage; });
    if (!continued) CloseSheet(true);
    RunEvent(page, page.OnAfterPrint);
}

void TfrxEngine::BeginTemplatePage() {
    TfrxBand* title = FTree->Single(bkReportTitle);
    if (FSlot >= 0) { // it goes on below the page before
        Show(title, false);
        return;
    }
    OpenSheet(true);
    // The title may run over to another sheet. The header that would follow it is then left out
    // here, as FY no longer stands on the first sheet.
    const std::size_t sheets = FSheets.size();
    if (!FTree->Page.TitleBeforeHeader) ShowPageHeader();
    // Opened anew below the page header, so that the slot's Top and Lost are reckoned from there.
    OpenSlot(Spanning);
    Show(title, false);
    if (FTree->Page.TitleBeforeHeader && FSheets.size() == sheets) ShowPageHeader();
    // The title alone does not count as use; otherwise a first band with StartNewPage would leave
    // a page with nothing but the title.
    Sheet().Used = false;
}

void TfrxEngine::OpenSheet(bool first) {
    if (FSheets.size() >= MostPages) throw EfrxStopped(u"too many pages"_s);
    const TfrxReportPage& design = FTree->Page;
    CheckPaper(design);
    auto copy = std::make_unique<TfrxReportPage>(design);
    copy->Left = copy->Top = 0;
    if (design.EndlessHeight) copy->PaperHeight = LongestPaper;
    // The prepared pages own the copy; the sheet only points to it. The design itself stays as it
    // is for the next sheet.
    TfrxReportPage& page = FReport.PreviewPages().Add(std::move(copy), &FReport);
    TSheet& sheet =
        FSheets.emplace_back(TSheet{&page, FTree, first, FSheets.empty() || (first && design.ResetPageNumbers)});
    const TfrxBand* footer = FTree->Single(bkPageFooter);
    sheet.Bottom = (page.PaperHeight - page.BottomMargin) * frxPixelsPerMm;
    // The footer's room is set aside before any band is printed. It is kept free even on what
    // turns out to be the last page, as that is not known yet.
    if (footer && (!first || footer->PrintOnFirstPage)) sheet.Bottom -= DesignedHeight(*FTree, bkPageFooter);
    // Must come before the background, whose objects may already show the page number.
    UpdatePageNumbers();

    FY = page.TopMargin * frxPixelsPerMm;
    OpenSlot(Spanning);
    ShowBackground();
}

// All that lies below the bands: the page's own look, overlays, and the objects on the page itself.
void TfrxEngine::ShowBackground() {
    TfrxReportPage& design = FTree->Page;
    const bool picture = design.BackPictureVisible && !design.Content.IsEmpty();
    if (picture || design.HasBackground() || !design.Frame.Typ.IsEmpty()) {
        auto paper = std::make_unique<TfrxPictureView>();
        paper->Name = u"_pagebackground"_s;
        paper->Width = design.PixelWidth(), paper->Height = design.PixelHeight();
        paper->Color = design.Color, paper->BrushStyle = design.BrushStyle, paper->Frame = design.Frame;
        paper->KeepAspectRatio = false;
        if (picture) paper->Content = design.Content;
        if (picture)
            Sheet().Page->Add(std::move(paper));
        else
            Sheet().Page->Add(frxCopy<TfrxView>(*paper));
    }
    // Overlay and page objects both start here, and FY comes back at the end, so that the bands
    // are printed over them and not below.
    const double top = FY;
    if (TfrxBand* overlay = FTree->Single(bkOverlay); overlay && !overlay->PrintOnTop) ShowFixed(overlay);
    const QScopedValueRollback fixed(FFixed, true);
    // A break within a sub-report can lead here; its offset and width must not shift what belongs
    // to the whole page.
    const QScopedValueRollback offset(FOffsetX, 0.0), width(FWidth, 0.0);
    const QScopedValueRollback<const TfrxBand*> holder(FExpressions.Totals.Holder, nullptr);
    FY = top;
    ShowObjects(design, nullptr);
    FExpressions.Totals.AfterPrinting(nullptr);
    FY = top;
}

void TfrxEngine::ShowPageHeader() {
    TfrxBand* header = FTree->Single(bkPageHeader);
    if (!header || (Sheet().First && !header->PrintOnFirstPage)) return;
    const double top = FY;
    // The range of the header's objects lets CloseSheet take them out again, and its height keeps
    // OpenSlot from counting the header as lost room.
    Sheet().HeaderFrom = Sheet().Page->Objects().size();
    ShowFixed(header);
    Sheet().HeaderTo = Sheet().Page->Objects().size();
    Sheet().HeaderHeight = FY - top;
}

// Does nothing without an open sheet. Footer and overlays come from the tree that began the sheet,
// even when another template page has been printed on it since.
void TfrxEngine::CloseSheet(bool last) {
    if (FSlot < 0) return;
    const TSheet sheet = Sheet();
    TfrxReportPage& page = *sheet.Page;
    // Taken before FY moves. On endless paper the footer follows the content directly; otherwise
    // it stands at the Bottom set aside in OpenSheet.
    const double filled = std::max(FY, FColumnsBottom);
    OpenSlot(Spanning);
    FY = page.EndlessHeight ? filled : sheet.Bottom;
    if (TfrxBand* footer = sheet.Tree->Single(bkPageFooter)) {
        if ((!sheet.First || footer->PrintOnFirstPage) && (!last || footer->PrintOnLastPage))
            ShowFixed(footer);
        else
            FExpressions.Totals.AfterPrinting(footer);
    }
    if (page.EndlessHeight) page.PaperHeight = std::clamp(FY / frxPixelsPerMm + page.BottomMargin, 1.0, LongestPaper);

    FY = page.TopMargin * frxPixelsPerMm;
    if (TfrxBand* overlay = sheet.Tree->Single(bkOverlay); overlay && overlay->PrintOnTop) ShowFixed(overlay);
    // With HeaderFrom 2 and HeaderTo 5, the objects from 5 on are set aside, 2 to 4 are dropped,
    // and the others return in their order. If no header was printed both are 0, and all objects
    // come back.
    if (const TfrxBand* header = sheet.Tree->Single(bkPageHeader); last && header && !header->PrintOnLastPage) {
        auto behind = page.TakeObjects(sheet.HeaderTo); // only now is it known to be the last; its place stays empty
        page.TakeObjects(sheet.HeaderFrom);
        for (auto& object : behind) page.Add(std::move(object));
    }
    FSlot = -1;
    FColumnsBottom = 0;
}

// Begins a column on the last sheet, at FY. Prints its header, and again the headers of the running bands that are to
// be repeated, as far as their serial number is below "reprintBefore".
void TfrxEngine::OpenSlot(int column, qint64 reprintBefore) {
    const TSheet sheet = FSheets.back();
    const TfrxReportPage& page = *sheet.Page;
    // The last value is Lost: a slot opened 100 below the top margin, under a header of 40, has 60
    // less than one on a new sheet.
    TSlot slot{int(FSheets.size()) - 1,
               column,
               page.LeftMargin * frxPixelsPerMm,
               (page.PaperWidth - page.LeftMargin - page.RightMargin) * frxPixelsPerMm,
               FY,
               sheet.Bottom,
               FY - page.TopMargin * frxPixelsPerMm - sheet.HeaderHeight};
    if (column != Spanning) {
        const std::vector<double> positions = ColumnPositions();
        const double width = FTree->Page.ColumnWidth * frxPixelsPerMm;
        slot.Left += positions.at(std::size_t(column));
        // ColumnWidth counts only where there are several columns; a single one takes all the
        // width between the margins.
        if (positions.size() > 1) slot.Width = width > 0 ? width : slot.Width / double(positions.size());
        slot.Bottom -= DesignedHeight(*FTree, bkColumnFooter);
    }
    // Set before anything is printed, since ShowFixed finds its place through Slot().
    FSlot = int(FSlots.size());
    FSlots.push_back(slot);
    if (column != Spanning) ShowFixed(FTree->Single(bkColumnHeader));
    // Headers from outside the sub-reports side by side come first. Shared marks the Y below them,
    // where each sub-report can begin with its own headers; Top ends up below them all.
    const std::size_t shared = std::min(FSharedReprints, FReprints.size());
    RepeatHeaders(0, shared, reprintBefore);
    FSlots.back().Shared = FY;
    RepeatHeaders(shared, FReprints.size(), reprintBefore);
    FSlots.back().Top = FY;
}

void TfrxEngine::RepeatHeaders(std::size_t from, std::size_t to, qint64 before) {
    // A copy, as printing the bands must not disturb the loop. A header with serial 5 is repeated
    // for a limit of 8, but not for 5; the default limit of 0 repeats none.
    const std::vector<TReprint> headers(FReprints.begin() + qsizetype(from), FReprints.begin() + qsizetype(to));
    for (const TReprint& header : headers)
        if (header.Serial < before) ShowFixed(header.Band, header.OffsetX, header.Width);
}

void TfrxEngine::CloseColumn() {
    if (Slot().Column == Spanning) return;
    ShowFixed(FTree->Single(bkColumnFooter));
    FColumnsBottom = std::max(FColumnsBottom, FY);
}

// Where the template names none, they stand evenly.
std::vector<double> TfrxEngine::ColumnPositions() const {
    const TfrxReportPage& page = FTree->Page;
    if (page.Columns < 2) return {0};
    const int count = std::min(page.Columns, 100);
    const QStringList written = QString(page.ColumnPositions).replace(u',', u'.').split(u'\n');
    std::vector<double> positions;
    for (int i = 0; i < count; ++i) {
        const double even = (page.PaperWidth - page.LeftMargin - page.RightMargin) * i / count;
        // In mm from the left margin, then in pixels. Paper of 210 with margins of 10 and three
        // columns gives 0, 63.3 and 126.7 for lines that hold no number.
        positions.push_back(TextInFloat(written.value(i)).value_or(even) * frxPixelsPerMm);
    }
    return positions;
}

double TfrxEngine::DesignedHeight(const TfrxBandTree& tree, TfrxBandKind kind) const {
    double height = 0;
    // The height before any stretching, children included, as room must be reserved before the
    // band has its data.
    for (const TfrxBand* band : tree.WithChildren(tree.Single(kind))) height += std::max(0.0, band->Height);
    return height;
}

void TfrxEngine::RestartNumbering() {
    Sheet().StartsNumbering = true;
    UpdatePageNumbers();
}

void TfrxEngine::UpdatePageNumbers() {
    // The total is that of the same sheet in the first pass. If this pass makes more sheets, the
    // last known total serves for them; without a first pass it is 0.
    FExpressions.Page = FSheets.back().StartsNumbering ? 1 : FExpressions.Page + 1;
    const std::vector<int>& totals = FTotalsOfFirstPass;
    FExpressions.TotalPages = totals.empty() ? 0 : totals[std::min(FSheets.size(), totals.size()) - 1];
}

// Needs the whole pass, as a total is known only when its run of numbers ends. Of five sheets with
// new numbering on the first and fourth, the totals are 3, 3, 3, 2, 2, and the fourth is page 1 of
// 2.
void TfrxEngine::FillPageNumbers() {
    FTotalsOfFirstPass.clear();
    for (auto first = FSheets.begin(), end = first; first != FSheets.end(); first = end) {
        end = std::find_if(first + 1, FSheets.end(), std::mem_fn(&TSheet::StartsNumbering));
        for (auto sheet = first; sheet != end; ++sheet) {
            FTotalsOfFirstPass.push_back(int(end - first));
            for (const auto& object : sheet->Page->Objects())
                if (auto* memo = dynamic_cast<TfrxMemoView*>(object.get()))
                    memo->FillPageNumbers(int(sheet - first) + 1, int(end - first));
        }
    }
}

// A procedure that the script lacks costs a warning, not the run. The sender is handed over only
// if the routine takes parameters.
void TfrxEngine::RunEvent(TfrxComponent& sender, const QString& procedure) {
    if (procedure.isEmpty()) return;
    const ScriptRoutine* routine = FReport.Script().Find(procedure, true);
    if (!routine) return FReport.AddWarning(u"%1: the script has no procedure %2"_s.arg(sender.Name, procedure));
    Spend(0);
    FExpressions.Guarded(sender, [&] {
        FReport.Script().Call(*routine, std::vector<ScriptValue>(routine->Params.empty() ? 0 : 1, &sender));
    });
}

// Work of 0 still checks the deadline, which RunEvent and SpendText rely on.
void TfrxEngine::Spend(qint64 work) {
    if ((FWork += work) > MostWork) throw EfrxStopped(u"too many rows"_s);
    if (FDeadline.hasExpired()) throw EfrxStopped(u"the report takes too long"_s);
}

void TfrxEngine::SpendText(const QString* text) {
    if (text) FTextBytes += text->size() * qint64(sizeof(QChar));
    if (FTextBytes > FReport.Limits.Bytes) throw EfrxStopped(u"too much text"_s);
    Spend(0);
}

const TfrxBandTree& TfrxEngine::TreeOf(const TfrxComponent& object) const {
    // Compares the direct parent, so the band must lie on the page itself.
    const auto tree = std::ranges::find_if(FTrees, [&](const TfrxBandTree& t) { return &t.Page == object.Parent(); });
    if (tree == FTrees.end()) throw Exception(u"%1 lies on no page of this report"_s.arg(object.Name));
    return *tree;
}

// ---- For scripts

void TfrxEngine::NewPage() {
    // Within fixed bands, such as headers and footers, the call is ignored: a break there would
    // print those bands again while they are under way.
    if (FSlot >= 0 && !FFixed) Break(nullptr, true);
}

void TfrxEngine::NewColumn() {
    if (FSlot >= 0 && !FFixed) Break(nullptr, false);
}

void TfrxEngine::ShowBand(TfrxBand* band) {
    if (FSlot >= 0) Show(band);
}

double TfrxEngine::CurX() const {
    return FSlot < 0 ? 0 : Slot().Left + FOffsetX - FTree->Page.LeftMargin * frxPixelsPerMm;
}
double TfrxEngine::CurY() const { return FSlot < 0 ? 0 : FY - FTree->Page.TopMargin * frxPixelsPerMm; }
// FOffsetX counts from the slot and x from the margin, so only the difference is added. In a
// column that begins at 340, asking for 350 leaves an offset of 10.
void TfrxEngine::SetCurX(double x) { FOffsetX += FSlot < 0 ? 0 : x - CurX(); }
void TfrxEngine::SetCurY(double y) { FY += FSlot < 0 ? 0 : y - CurY(); }
// The whole width, whose number is -1, answers 1 like the first column.
int TfrxEngine::CurColumn() const { return FSlot < 0 ? 0 : std::max(Slot().Column, 0) + 1; }
double TfrxEngine::FreeSpace() const { return FSlot < 0 ? 0 : Slot().Bottom - FY; }
bool TfrxEngine::DoublePass() const { return FReport.EngineOptions.DoublePass; }
int TfrxEngine::TotalPages() const { return FExpressions.TotalPages; }

double TfrxEngine::PageWidth() const {
    return FTree ? (FTree->Page.PaperWidth - FTree->Page.LeftMargin - FTree->Page.RightMargin) * frxPixelsPerMm : 0;
}

double TfrxEngine::PageHeight() const {
    return FTree ? (FTree->Page.PaperHeight - FTree->Page.TopMargin - FTree->Page.BottomMargin) * frxPixelsPerMm : 0;
}
