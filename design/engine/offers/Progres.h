// The host's progress display, borrowed for the time of reading or writing one order.
#pragma once

#include "KSComponents/system/ProgressBar.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"

class TProgres {
public:
    explicit TProgres(const TNVEngine& engine) {
        if (engine.VarDefO()->GetProgress) FBara = engine.VarDefO()->GetProgress();
    }
    ~TProgres() {
        if (FBara) FBara->FreeInternalResources();
    }
    TProgres(const TProgres&) = delete;
    TProgres& operator=(const TProgres&) = delete;

    IGenericProgressBar* get() const { return FBara.get(); } // null when the host has none

private:
    std::shared_ptr<IGenericProgressBar> FBara;
};
