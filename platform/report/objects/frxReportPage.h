// A sheet of paper: in a template it holds bands, among the prepared pages finished views.
#pragma once

#include "platform/report/objects/frxPage.h"
#include "platform/report/objects/frxPictureHolder.h"

enum TfrxOrientation { poPortrait, poLandscape };

class TfrxReportPage : public TfrxPage, public TfrxPictureHolder { // the picture lies under the whole paper
    FRX_CLASS
    double PaperWidth = 210, PaperHeight = 297; // mm, already turned for landscape
    double LeftMargin = 10, TopMargin = 10, RightMargin = 10, BottomMargin = 10;
    TfrxOrientation Orientation = poPortrait;
    int PaperSize = 9;
    int Columns = 0;
    double ColumnWidth = 0;  // mm
    QString ColumnPositions; // left edges in mm, one a line
    bool TitleBeforeHeader = true, PrintOnPreviousPage = false, ResetPageNumbers = false, PrintIfEmpty = true;
    bool EndlessHeight = false, BackPictureVisible = true;
    QString OnManualBuild;

    double PixelWidth() const { return PaperWidth * frxPixelsPerMm; }
    double PixelHeight() const { return PaperHeight * frxPixelsPerMm; }
};
