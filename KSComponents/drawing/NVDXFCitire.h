// The text form of DXF: reading it, and what reading and writing share. Inside NVDXF.
#pragma once

#include "KSComponents/drawing/NVDXF.h"

#include <QByteArray>
#include <array>

// Colours by their numbers in DXF files; any other number is black.
struct TCuloareDXF {
    int Numar;
    TColor Culoare;
};
constexpr std::array CuloriDXF{TCuloareDXF{7, clBlack},   TCuloareDXF{1, clRed},  TCuloareDXF{2, clYellow},
                               TCuloareDXF{3, clLime},    TCuloareDXF{4, clAqua}, TCuloareDXF{5, clBlue},
                               TCuloareDXF{6, clFuchsia}, TCuloareDXF{8, clGray}, TCuloareDXF{9, clSilver}};

struct TDXFCitit {
    std::vector<TEntitateDXF> Entitati;
    QString Problema; // the first thing left out, with its line; empty when all was read
};

TDXFCitit CitesteDXF(const QByteArray& text); // never raises
