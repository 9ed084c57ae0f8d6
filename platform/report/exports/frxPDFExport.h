// Prepared pages as a PDF document with real text and embedded fonts.
#pragma once

#include "platform/report/exports/frxCustomExportFilter.h"

#include <memory>

// Gathers the drawn pages in one document in memory, which Finish completes and writes and Abandon
// drops. The information texts are read only in Finish, so they may still change while pages are
// drawn.
class TfrxPDFExport : public TfrxCustomExportFilter {
public:
    TfrxPDFExport();
    // Defined where TDocument is complete, as the unique_ptr must delete it.
    ~TfrxPDFExport() override;

    QString Title, Author, Subject, Creator, Producer;
    bool EmbeddedFonts = true, Compressed = true, PrintOptimized = false, Transparency = false; // without effect

    void StartPage(const TfrxReportPage& page, int index) override;
    void ExportObject(TfrxView& view) override;
    void FinishPage(const TfrxReportPage&, int) override {}
    void Finish() override;
    void Abandon() override;

private:
    QByteArray WithInfo(const QByteArray& pdf) const;
    struct TDocument;
    std::unique_ptr<TDocument> FDocument;
};
