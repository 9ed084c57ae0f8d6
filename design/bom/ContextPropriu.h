// The guard by which walks, listings and calls of user functions borrow the link engine's context.
#pragma once

#include "design/bom/Legaturi.h"

// Saves the whole context and puts it back at the end of the block.
class TContextPropriu {
public:
    enum TValori {
        ValoriComune, // user functions go on with the same value object
        ValoriProprii // they get an empty one, so that a function that is running keeps its own
    };

    explicit TContextPropriu(TLegaturi& Legaturi, TValori Valori = ValoriComune);
    ~TContextPropriu();
    TContextPropriu(const TContextPropriu&) = delete;
    TContextPropriu& operator=(const TContextPropriu&) = delete;

private:
    TLegaturi& FLegaturi;
    TContextLegaturi FSalvat;
    std::unique_ptr<TFuncScriptVal> FValori;
};
