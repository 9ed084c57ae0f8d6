// The base of everything that is printed. While a report is prepared the template's view gets the data of each row and
// is copied to a page; only these copies are drawn. A plain TfrxView is a background with a frame.
#pragma once

#include "platform/report/objects/frxFramed.h"

class QLineF;
class QPainter;
class QRectF;
class QPen;
class TDataSet;
class TField;

enum TfrxAlign { baNone, baLeft, baRight, baCenter, baWidth, baBottom, baClient };
enum TfrxShiftMode { smDontShift, smAlways, smWhenOverlapped };
enum TfrxVisibilityType { vsPreview, vsExport, vsPrint };
enum TfrxHAlign { haLeft, haRight, haCenter, haBlock };

class TfrxView : public TfrxFramed {
    FRX_CLASS
    TfrxAlign Align = baNone;
    TfrxShiftMode ShiftMode = smAlways;
    bool Printable = true;
    TSet<TfrxVisibilityType> Visibility{vsPreview, vsExport, vsPrint};
    QString DataSetName, DataSetComponent, DataField; // the template's "DataSetName", "DataSet" and "DataField"
    QString TagStr, OnAfterData;

    TDataSet* DataSet() const; // behind the link; null without a link or when it is closed
    TField* Field() const;     // null without link name or DataField; raises "…: field not found"

    virtual void GetData() {} // current row → object; what it raises becomes a line of the report's errors
    // Scale 1 is 96 pixels an inch, whatever the device says; offsets are device pixels. The painter's state is put
    // back by the caller.
    virtual void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY);
    // ` Name="value"` of every published property that differs, but for binary ones and those named "Int_…", which a
    // class appends itself through frxAttr. REQUIRES: other is of the same class
    virtual QString Diff(const TfrxComponent& other) const;

    // --- For the layout. ---
    virtual void BeginRows() {}                    // its band's rows start anew
    virtual QString* RowText() { return nullptr; } // what GetData overwrites and the layout puts back after the row
    virtual std::unique_ptr<TfrxView> PreparedCopy() const; // null: nothing is printed for this row
    // Keeps what fits into space and leaves the remainder in rest, a copy of this view. Returns the height of the content
    // kept; 0: it cannot be split there, and nothing changed.
    virtual double SplitInto(double space, TfrxView& rest);
    std::unique_ptr<TfrxView> Copy() const;

protected:
    void BeginDraw(QPainter& canvas, double scaleX, double scaleY, double offsetX,
                   double offsetY); // sets the fields below
    void DrawBackground();
    void DrawFrame();
    void DrawLine(const QLineF& line, const TfrxFrameLine& look);
    QRectF Box() const;                        // FX to FY1
    QPen Pen(const TfrxFrameLine& line) const; // in device pixels

    QPainter* FCanvas = nullptr;
    int FX = 0, FY = 0, FX1 = 0, FY1 = 0; // the box in device pixels, without the shadow
    double FScaleX = 1, FScaleY = 1;
};

// Draws a prepared view and leaves the painter as it was.
void frxDraw(TfrxView& view, QPainter& canvas, double scaleX, double scaleY, double offsetX = 0, double offsetY = 0);
