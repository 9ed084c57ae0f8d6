// A prepared report on its way out: through an export filter, or to a printer.
#include "platform/base/Exception.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/exports/frxCustomExportFilter.h"
#include "platform/report/exports/frxPaper.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxView.h"
#include "platform/script/Script.h"

#include <QApplication>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QScopedValueRollback>

namespace {
// Sends prepared pages to an export filter or a printer, in both cases with the pages that
// frxChosenPages picks and the views whose Visibility holds that output. Export brackets the views
// between StartPage and FinishPage, and the pages between Start and Finish, with Abandon after an
// Exception. For printing, one Print settles the printer, the other runs the events around
// PrintPages and turns its exceptions into recorded errors.
void ForViews(const TfrxReportPage& page, TfrxVisibilityType output, const std::function<void(TfrxView&)>& action) {
    for (const auto& object : page.Objects()) {
        auto& view = static_cast<TfrxView&>(*object);
        if (view.Visibility.Contains(output)) action(view);
    }
}

struct TPrintedPage {
    int Index, Copy;
};

std::vector<TPrintedPage> InOrderOfPrinting(const QList<int>& pages, int copies, bool collate) {
    std::vector<TPrintedPage> order;
    // At least one copy is made, even for 0. Pages 0 and 1 in two copies come out as 0, 1, 0, 1.
    for (int copy = 1; copy <= std::clamp(copies, 1, 999); ++copy)
        for (int index : pages) order.push_back({index, copy});
    // The sort is stable, so the copies of a page stay in rising order: 0, 0, 1, 1 with copies 1,
    // 2, 1, 2.
    if (!collate) std::ranges::stable_sort(order, {}, &TPrintedPage::Index);
    return order;
}
} // namespace

bool TfrxReport::Export(TfrxCustomExportFilter& filter) {
    // Puts back the filter's former report on every way out, exceptions included.
    const QScopedValueRollback report(filter.Report, this);
    if (filter.ShowDialog && !EngineOptions.SilentMode && filter.ShowModal() != frxResultOk) return false;
    try {
        const QList<int> pages = frxChosenPages(filter.CurPage ? u"1"_s : filter.PageNumbers, FPrepared.Count());
        if (filter.OnBeginExport) filter.OnBeginExport();
        // A Start that returns false ends the export without Finish or Abandon.
        if (!filter.Start()) return false;
        if (pages.isEmpty()) throw Exception(u"The report has no pages to export"_s);
        for (int index : pages) {
            const TfrxReportPage& page = FPrepared.Page(index);
            filter.StartPage(page, index);
            ForViews(page, vsExport, [&](TfrxView& view) { filter.ExportObject(view); });
            filter.FinishPage(page, index);
        }
        filter.Finish();
        return true;
    } catch (const Exception& e) {
        // Comes before the choice between raising and recording, so the filter drops its work in
        // both cases.
        filter.Abandon();
        // The error is recorded instead of raised only if the report is silent and the filter
        // follows that.
        if (!EngineOptions.SilentMode || !filter.FollowsSilentMode()) throw;
        AddError(e.Message());
        return false;
    }
}

bool TfrxReport::Print() {
    const QPrinterInfo named = QPrinterInfo::printerInfo(PrintOptions.Printer);
    // An unknown or empty printer name falls back to the default printer.
    QPrinter printer(named.isNull() ? QPrinterInfo::defaultPrinter() : named, QPrinter::HighResolution);
    // The dialog is a widget and needs a QApplication; other programs print with the stored
    // options.
    if (PrintOptions.ShowDialog && !EngineOptions.SilentMode &&
        qobject_cast<QApplication*>(QCoreApplication::instance())) {
        printer.setCopyCount(PrintOptions.Copies);
        printer.setCollateCopies(PrintOptions.Collate);
        if (QPrintDialog(&printer).exec() != QDialog::Accepted) return false;
        PrintOptions.Printer = printer.printerName();
        PrintOptions.Copies = printer.copyCount();
        PrintOptions.Collate = printer.collateCopies();
        PrintOptions.PageNumbers = printer.pageRanges().toString();
        // The ranges now stand in PrintOptions, and PrintPages picks the pages itself.
        printer.setPageRanges({});
    }
    if (printer.printerName().isEmpty() && printer.outputFileName().isEmpty()) {
        AddError(u"No printer is installed"_s);
        return false;
    }
    return Print(printer);
}

bool TfrxReport::Print(QPrinter& printer) {
    if (OnPrintReport) OnPrintReport();
    bool printed = true;
    try {
        // A routine with parameters receives the report, one without gets no arguments.
        if (const ScriptRoutine* event = FScript->Find(OnReportPrint, true))
            FScript->Call(*event, std::vector<ScriptValue>(event->Params.empty() ? 0 : 1, this));
        PrintPages(printer);
    } catch (const Exception& e) {
        AddError(FExpressions->Describe(e));
        printed = false;
    }
    // Also reached after a failure caught above.
    if (OnAfterPrintReport) OnAfterPrintReport();
    return printed;
}

// Copies are drawn one by one, since each may carry its number.
void TfrxReport::PrintPages(QPrinter& printer) {
    const QList<int> pages = frxChosenPages(PrintOptions.PageNumbers, FPrepared.Count());
    if (pages.isEmpty()) throw Exception(u"The report has no pages to print"_s);
    printer.setDocName(ReportOptions.Name);
    printer.setFullPage(true);
    // The loop below draws every copy, so a count of 3 left in the printer could give 9.
    printer.setCopyCount(1);
    QPainter canvas;
    try {
        for (const TPrintedPage& next : InOrderOfPrinting(pages, PrintOptions.Copies, PrintOptions.Collate)) {
            const QScopedValueRollback copy(FPrintingCopy, next.Copy);
            const TfrxReportPage& page = FPrepared.Page(next.Index);
            frxBeginPaper(printer, canvas, page);
            ForViews(page, vsPrint, [&](TfrxView& view) {
                if (view.Printable) frxDraw(view, canvas, printer.logicalDpiX() / 96.0, printer.logicalDpiY() / 96.0);
            });
        }
    } catch (const Exception&) {
        // Drops the begun job before Print records the error.
        printer.abort();
        throw;
    }
    // A failure may show only when the job is closed.
    if (!canvas.end() || printer.printerState() == QPrinter::Error) throw Exception(u"Printing failed"_s);
}
