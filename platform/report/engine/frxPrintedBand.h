// One printing of a band: the finished copies of its objects, before they have a place on a page.
#pragma once

#include "platform/report/objects/frxView.h"

struct TfrxPrintedBand {
    std::vector<std::unique_ptr<TfrxView>> Views; // from the band's top left corner
    double Height = 0;

    // Takes off what fits into space: texts break between lines, other objects stay whole and move down. Nothing when
    // that would not shorten the band; with "force" an object too high to stay whole is then pressed into the space.
    std::optional<TfrxPrintedBand> CutOff(double space, bool force);
};

// The places of a band's objects for one row.
class TfrxArrangement {
public:
    explicit TfrxArrangement(std::vector<TfrxView*> views);        // notes the designed heights
    const std::vector<TfrxView*>& Views() const { return FViews; } // in file order

    void Shift();                        // moves objects down below those that have grown
    double StretchBand(double designed); // the band's height; objects with smMaxHeight reach down to it
    void Align(double width, double height);

private:
    std::vector<TfrxView*> FViews;
    std::vector<double> FHeights;
};
