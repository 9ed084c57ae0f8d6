// Stands for an object that the engine knows by name only: table objects, charts, OLE objects. In its
// place stands a frame with its name, and the log says so.
#pragma once

#include "platform/report/objects/frxView.h"

class TfrxUnprintedView : public TfrxView {
public:
    explicit TfrxUnprintedView(const TfrxClass& row) : FClass(&row) {}
    static const std::vector<TfrxClass>& Kinds();
    const TfrxClass& Class() const override { return *FClass; }

    std::unique_ptr<TfrxView> PreparedCopy() const override;

private:
    const TfrxClass* FClass;
};
