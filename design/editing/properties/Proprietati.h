// The selected element of an order as plain properties, for a property grid.
#pragma once

class TNVEngine;

class TProprietati {
public:
    explicit TProprietati(TNVEngine* engine) : FNVEng(engine) {}

protected:
    TNVEngine* const FNVEng;
};
