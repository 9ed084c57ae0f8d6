// Builds the cross-section drawing of a window, a panel or a single profile from the catalogue's sections.
#pragma once

class TNVEngine;

class TSectiuneFerUsa {
public:
    explicit TSectiuneFerUsa(TNVEngine* engine) : FNVEng(engine) {}

protected:
    TNVEngine* const FNVEng;
};
