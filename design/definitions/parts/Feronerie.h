// Small records of the hardware: what a sash's set is chosen by, the article that carries the handle, espagnolette
// extensions.
#pragma once

#include "KSComponents/geometry/Geometrie.h"

#include <QString>
#include <array>
#include <vector>

// Opening-type code ("OBS", "OD" ...), window or door kind, brand, set.
using TFeronerie = std::array<QString, 4>;

// The article that carries the handle: an espagnolette or a lock.
struct TDetaliiCremon {
    QString Cod, TipArt; // TipArt: "Cremon", "Broasca"
    // Offsets from the handle between which no bar may lie; either may be the smaller one.
    int Evitare1Bandou = 0, Evitare2Bandou = 0;
    int InaltimeManerCeruta = 0;  // height asked for
    double InaltimeManerFalt = 0; // height found, in the rebate
    TKSPointD Punct;
    QString CodCasetaManer; // handle box
    float Dornmass = 0;     // backset
    QString Latura;
    QString Referinta; // end from which the height is measured

    void Reset() { *this = TDetaliiCremon(); }
};

struct TPrelungire { // an espagnolette extension
    QString Cod;
    double Lung = 0, LungMin = 0; // as delivered; to which it may be cut
    int LungFixa = 0;             // to which it is cut; 0: used whole

    double LungMinSauLung() const { return LungMin > 0 ? LungMin : Lung; }
};

// The fewest extensions that fill Min to Max, at most 10, each usable repeatedly: whole ones, else shortened ones, else
// the shortest alone. Empty when v has none.
std::vector<TPrelungire> CombinatiePrelungiri(const std::vector<TPrelungire>& v, double Min, double Max);

struct TSertarBagheta { // bead drawer, filling number
    QString Sertar, NrUmplutura;
};
