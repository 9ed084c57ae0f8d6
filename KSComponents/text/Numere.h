// Rounding, comparison with rounding and ranges of dimensions and prices. No caller rounds on its own.
// d is the power of ten to round at: -2 keeps two decimals, 0 whole numbers, 1 tens. Prices, dimensions and quantities
// round in two steps, halves away from zero; pixels, accessory prices and shares in one, halves to the even neighbour.
// Nothing raises: results of an integer type are 0 for what the type cannot hold (also NaN).
#pragma once

#include <QString>

// ---- Two steps, halves away from zero ----
double RotunjesteLa(int d, double x); // first at d - 1, then at d
double RotunjesteLa(double, int) = delete;
int RotunjesteLaIntreg(double x);

// ---- Halves to the even neighbour ----
int RotunjesteLaIntregBancar(double x); // first to 0.1, then to a whole number
int RoundSigur(double x);               // the nearest whole number: pixels, whole millimetres
double RoundTo(double x, int d);        // accessory prices, shares

// ---- Whole parts; what lies within 10^-10 of a whole number counts as that number ----
double ParteIntreaga(double x); // towards zero
int TruncDupaRotunjire(double x);
qint64 RotunjesteInSus(double x); // the smallest whole number not below x

// ---- Comparison and ranges ----
bool MaiMicRotunjit(int d, double a, double b); // a < b after both went through RotunjesteLa
bool MaiMareSauEgalRotunjit(int d, double a, double b);
bool ValoareInInterval(double v, double minim, double maxim); // both bounds 0: no limit
bool ValoriInIntervale(double v1, double min1, double max1, double v2, double min2, double max2);
bool ValoareInIntervalCuToleranta(int minim, int maxim, double v, double tol);
bool ValoareIntreCapete(double v, double capat1, double capat2, double tol); // the ends in either order
int MaximIntreg(int a, int b);
void SchimbaFloat(double& a, double& b);

// Millimetres as inches to the nearest sixteenth: "1 3/16"; with glyphs "1⅛" where there is one. Without the inch mark.
QString MmInInchFractii(bool glife, double mm);
