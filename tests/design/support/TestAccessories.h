// Accessories of the sample catalogue.
#pragma once

#include "design/model/accessories/Accesorii.h"

// Adds one by its name, with a size given by hand.
inline TAccesoriu& AddAccessory(TAccesorii& list, const QString& name, double quantity, double x = 0, double y = 0) {
    TAccesoriu accessory;
    accessory.Denumire = name;
    accessory.Cantitate = quantity;
    accessory.X = x;
    accessory.Y = y;
    accessory.CoteManual = true;
    list.AddSimple(accessory, false);
    return list.FAccesorii.back();
}

// A roller shutter whose slats are that high.
inline TAccesoriu& AddShutter(TAccesorii& list, double width, double height, double slat = 50) {
    TAccesoriu& shutter = AddAccessory(list, u"Rulou"_s, 1, width, height);
    shutter.ScriptParams = {{u"Pas"_s, slat}};
    return shutter;
}
