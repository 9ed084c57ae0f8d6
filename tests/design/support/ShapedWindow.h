// Fixed windows on any outline.
#pragma once

#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestShapes.h"
#include "tests/design/support/TestWindows.h"

inline const std::vector<TTestCorner> Circle{{0, 500, 500, 1}, {1000, 500, 500, 1}};

// Adds a window with the frame T60 and one glass unit to the order.
inline TFereastraUsa& AddShapedWindow(TComandaCFU& order, const std::vector<TTestCorner>& corners) {
    const TFereastraUsa& model = AddFixedWindow(order);
    auto shape = NewShape(corners);
    shape->SchimbaProfile({model.FFormaNereg->FLatura->FProfil});
    shape->CalculeazaPuncteInterioare();
    TDateFerUsa data = model.DateFerUsa();
    data.dimX = shape->Width();
    data.dimY = shape->Height();
    order.AdaugaFereastraUsa(std::make_unique<TFereastraUsa>(data, std::move(shape), order.FNVEng));
    return *order.FerestreUsi(order.NrFerestreUsi() - 1);
}
