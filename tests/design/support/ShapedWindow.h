// Windows on any outline, and bars along any line.
#pragma once

#include "design/editing/changes/ImpartNereg.h"
#include "design/editing/creation/CreareFerUsa.h"
#include "design/engine/NVEngine.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestShapes.h"
#include "tests/design/support/TestWindows.h"

// Makes windows on an outline given by corners and splits their openings with bars, by driving the
// design editors step by step. AddShapedWindow returns the new window, and DivideAlong can then
// work on it through the window's own engine. Both throw EDesignRefused when the editor does not
// give the expected result. Circle is two corners 1000 apart whose third value, 500, is half that
// distance.
inline const std::vector<TTestCorner> Circle{{0, 500, 500, 1}, {1000, 500, 500, 1}};

// Frame T60 with one glass unit.
inline TFereastraUsa& AddShapedWindow(TComandaCFU& order, const std::vector<TTestCorner>& corners) {
    std::unique_ptr<TFormaNereg> shape = NewOutline(corners, order.FNVEng);
    shape->CalculeazaPuncteInterioare();

    TCreareFerUsa editor(order.FNVEng);
    editor.SetariInitiale(order, nullptr, tcfuFereastra);
    editor.SetNrBuc(1);
    // Width and height must be read before the move below, which leaves the pointer empty.
    editor.FDimX = shape->Width();
    editor.FDimY = shape->Height();
    editor.AdaugaFormaNereg(std::move(shape));
    editor.FNrFormaAleasa = editor.NrFormeNereg() - 1;
    const TCreareFerUsa::TCreata made = editor.CreazaFereastraUsa();
    if (!made.FerUsa) throw EDesignRefused(u"The window was refused: "_s + made.Mesaj.sMesaj);
    return *made.FerUsa;
}

// Lays a bar B60 along the line through two points, across the opening that holds the first one.
inline void DivideAlong(TFereastraUsa& window, TKSPointD from, TKSPointD to) {
    TOchi& opening = OpeningAt(window, from.X, from.Y);
    window.SelecteazaOchi(opening.FNrOchi);
    TImpartNereg editor(window.FNVEng);
    // A line with equal X at both ends gets ppORIZONTAL, every other line ppVERTICAL: (600, 0) to
    // (600, 1400) gives the first, (0, 500) to (1000, 700) the second.
    editor.InitializariDupaCreare(&window, 2, {}, from.X == to.X ? ppORIZONTAL : ppVERTICAL);
    editor.SeteazaFiltruProfil(TTipPrImplicitImpartire::Bandou);
    editor.SetTipImpartire(tinDreapta);
    editor.SetEditDreaptaImp(EcuatieDreapta(from, to));
    editor.ButtonOKClick();
    // The opening found before the edit now has to hold two openings, one on each side of the bar.
    if (opening.NrOchiuri() != 2) throw EDesignRefused(u"The bar was refused"_s);
}
