// Evaluates markup texts: named variables, one a line, each an expression over those above it.
#pragma once

class TNVEngine;

class TCalculareAdausuriText {
public:
    explicit TCalculareAdausuriText(TNVEngine* engine) : FNVEng(engine) {}

protected:
    TNVEngine* const FNVEng;
};
