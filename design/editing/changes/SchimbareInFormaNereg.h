// Turns a rectangular window into an irregular one that looks and behaves the same. Every order that is opened goes
// through it, so that the rest of the engine meets only irregular windows.
#pragma once

class TFereastraUsa;
class TNVEngine;

// One per engine.
class TSchimbareInFormaNereg {
public:
    explicit TSchimbareInFormaNereg(TNVEngine* Eng) : FNVEng(Eng) {}

    // Puts the new window into the order in the place of Fer, which the order retires, and returns it. Returns null and
    // keeps Fer when it is irregular or has no order, when there is no catalogue, or when the conversion fails.
    // swSelecteazaPtBolta leaves selected what an arch is set on: the bar that was selected, else the top side.
    TFereastraUsa* SchimbaInFormaNereg(TFereastraUsa* Fer, bool swSelecteazaPtBolta);

private:
    TNVEngine* FNVEng;
};
