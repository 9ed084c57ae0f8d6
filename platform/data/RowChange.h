// One changed row on its way to where it is kept: what stood in it and what comes.
#pragma once

#include "platform/data/Bookmark.h"

#include <QVariant>

class TDataSet;

enum TUpdateStatus { usUnmodified, usModified, usInserted, usDeleted };

// Handed to TDataSet::WriteChange before the rows take a change, and by TDataSet::LoggedChanges for those that were logged.
// Good until the next change of the rows. Fields by place, as in TField::Index.
class TRowChange {
public:
    TUpdateStatus Status() const { return FStatus; } // never usUnmodified
    TBookmark Row() const { return FRow; }           // none yet for a row that is just being inserted

    bool Changed(int field) const;      // a new row: not Null; a deleted one: never
    QVariant OldValue(int field) const; // Null in a new row
    QVariant NewValue(int field) const; // Null in a deleted row

    // What the server made of the row (identities, defaults): goes into the rows with the rest, is no change by itself.
    void SetNewValue(int field, const QVariant& value);

private:
    friend class TDataSet;
    TRowChange(TDataSet& dataSet, TUpdateStatus status, TBookmark row, bool running)
        : FDataSet(&dataSet), FStatus(status), FRow(row), FRunning(running) {}

    TDataSet* FDataSet;
    TUpdateStatus FStatus;
    TBookmark FRow;
    bool FRunning; // the dataset's running edit; else an entry of its log
};
