// Changes the profile series of a window, a panel or a whole order.
#pragma once

class TNVEngine;

class TSchimbareSerie {
public:
    explicit TSchimbareSerie(TNVEngine* engine) : FNVEng(engine) {}

    bool FPermiteSchimbareDupaModel = false; // from the settings

protected:
    TNVEngine* const FNVEng;
};
