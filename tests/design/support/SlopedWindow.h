// Windows whose outline is a polygon.
#pragma once

#include "design/editing/creation/CreareFerUsa.h"
#include "design/engine/NVEngine.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestWindows.h"

// Frame T60 with one glass unit. The corners run clockwise, Y downwards.
inline TFereastraUsa& AddSlopedWindow(TComandaCFU& order, const std::vector<TKSPointD>& corners) {
    std::unique_ptr<TFormaNereg> shape;
    // The first corner creates the shape and each later one adds a side, so four corners make one
    // construction and three calls of AdaugaLatura. At least one corner is needed, as the shape is
    // used right after the loop.
    for (const TKSPointD& corner : corners)
        if (shape)
            shape->AdaugaLatura(corner.X, corner.Y);
        else
            shape = std::make_unique<TFormaNereg>(corner.X, corner.Y, 0, 0, false, nullptr, order.FNVEng);
    shape->CalculeazaPuncteInterioare();

    TCreareFerUsa editor(order.FNVEng);
    editor.SetariInitiale(order, nullptr, tcfuFereastra);
    editor.SetNrBuc(1);
    // The editor takes over the shape two lines below, so its size is copied out first.
    editor.FDimX = shape->Width();
    editor.FDimY = shape->Height();
    editor.AdaugaFormaNereg(std::move(shape));
    // The outline just added is the last in the editor's list, hence the index count - 1.
    editor.FNrFormaAleasa = editor.NrFormeNereg() - 1;
    const TCreareFerUsa::TCreata made = editor.CreazaFereastraUsa();
    if (!made.FerUsa) throw EDesignRefused(u"The window was refused: "_s + made.Mesaj.sMesaj);
    return *made.FerUsa;
}
