// Prepared pages as one HTML file: a div for each page, with the texts and frames at their places.
#pragma once

#include "platform/report/exports/frxCustomExportFilter.h"

class TfrxHTMLExport : public TfrxCustomExportFilter {
public:
    TfrxHTMLExport();

    bool ExportPictures = true; // pictures and drawn objects, as embedded PNG

    bool Start() override;
    void StartPage(const TfrxReportPage& page, int index) override;
    void ExportObject(TfrxView& view) override;
    void FinishPage(const TfrxReportPage& page, int index) override;
    void Finish() override;

private:
    QString FBody;
};
