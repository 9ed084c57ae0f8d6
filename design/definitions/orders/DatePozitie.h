// Small records of order positions: who made them, their price-table grid, results that several operations share.
#pragma once

#include "platform/base/DateTime.h"

#include <QString>

// Who created an object, or calculated it last.
struct TDateCreare {
    TDateTime Data;
    QString NumeUtilizator;
    QString BazaDeDate; // catalogue database
    QString VersiuneNV; // program version: "17.1.89"
    QString ZoneOf;     // offer zones
    QString NrCheie;    // number of the installation; only in files from other installations

    void Reset();
    int MajorVersion() const; // 0 when there is none
    int Version() const;      // as TKSVersion::ToInteger; 0 when it cannot be read
};

// The grid of a position's price table: step, start and stop along each axis.
struct TSetariTabelPret {
    quint16 XPas = 0, XStart = 0, XStop = 0, YPas = 0, YStart = 0, YStop = 0;
    friend bool operator==(const TSetariTabelPret&, const TSetariTabelPret&) = default;
};

struct TCodDen {
    QString Cod, Den;
};

struct TGreutateTermen { // of consumption rows: weight, longest supply term in days
    double Kg = 0;
    int TermenAprovizionare = 0;
};
