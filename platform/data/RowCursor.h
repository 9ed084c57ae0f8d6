// What shared rows tell a cursor that stands on them.
#pragma once

#include <QtGlobal>

class IRowCursor {
public:
    virtual void RowChanged(quint32 row) = 0; // changed, new or deleted by another cursor; all orders are up to date
    virtual void RowsReplaced() = 0;          // any number of rows changed, all orders were made anew

protected:
    ~IRowCursor() = default;
};
