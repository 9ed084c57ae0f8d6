// The base of the filters that write pictures: one for each page, or one of all pages below one another.
#pragma once

#include "platform/report/exports/frxCustomExportFilter.h"

#include <QRect>
#include <vector>

class QImage;
class QPainter;

class TfrxCustomImageExportKS : public TfrxCustomExportFilter {
public:
    bool CropImages = false; // to the box around the exported objects
    int CompresionLevel = 7; // of PNG
    int Resolution = 96;     // dots an inch
    bool SeparateFiles = true;
    bool Monochrome = false;

    int ShowModal() override; // the options form; OK at once in a program without widgets
    bool Start() override;
    void StartPage(const TfrxReportPage& page, int index) override;
    void ExportObject(TfrxView& view) override;
    void FinishPage(const TfrxReportPage& page, int index) override;
    void Finish() override;

protected:
    virtual QSize SizeLimit() const { return {30000, 30000}; } // of a whole-document picture; more is refused
    virtual QByteArray Encode() = 0;                           // the file of the finished picture
    QSize PictureSize() const { return FPicture.size(); }
    void Paint(QPainter& canvas) const; // the finished picture
    QImage Bitmap() const;              // the same on white

private:
    void SizeWholeDocument();
    void FinishImage(); // crops when asked, then writes
    void WriteImage();

    struct TPlaced {
        TfrxView* View;
        int YOffset;
    };
    std::vector<TPlaced> FViews; // of the picture; drawn when its size is known
    QRect FPicture;              // the part of the pages that is written, in pixels
    QRect FObjectsBox;
    int FCurrentPage = 0; // from 1
    int FYOffset = 0;     // of the current page in a whole-document picture
    double FDiv = 1;      // pixels for one pixel of the report
};
