// The rows that a data band or a cross table goes through.
#pragma once

#include "platform/base/Exception.h"
#include "platform/data/DataSet.h"

// Walks a dataset or a number of rows, and leaves the dataset where it stood.
class TfrxRowCursor {
public:
    TfrxRowCursor(TDataSet* rows, int count) : FRows(rows), FCount(count) {
        if (!FRows) return;
        FBefore = FRows->GetBookmark();
        FRows->First();
        FRows->DisableControls();
    }
    ~TfrxRowCursor() {
        if (!FRows) return;
        try {
            GoTo(FBefore);
        } catch (const Exception&) { // from the host's scroll event; the rows are printed
        }
        FRows->EnableControls();
    }

    bool Eof() const { return FRows ? !FRows->Active() || FRows->Eof() : FCount <= 0; }
    void Next() { FRows ? FRows->Next() : void(--FCount); }
    TBookmark Here() const { return FRows && FRows->Active() ? FRows->GetBookmark() : TBookmark(); }
    void GoTo(TBookmark row) {
        if (FRows && FRows->Active() && FRows->BookmarkValid(row)) FRows->GotoBookmark(row);
    }

private:
    TDataSet* FRows;
    int FCount;
    TBookmark FBefore;
};
