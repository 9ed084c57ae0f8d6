// The lines that the price formation leaves on positions, accessories and orders.
#pragma once

#include <QString>
#include <vector>

struct TVariabila {
    bool EsteVariabila = false; // false: a separator or fixed line
    QString Den, DenLung;       // short name, the key; name to show
    QString Exp, ExpCifre;      // expression; the same with its values put in
    double Val = 0;
    bool Modificata = false; // by hand
};
using TArrayOfTVariabila = std::vector<TVariabila>;

// The first one of that name; letter case counts.
const TVariabila* GasesteVariabila(const TArrayOfTVariabila& v, const QString& Den); // null when there is none
double ValoareVariabila(const TArrayOfTVariabila& v, const QString& Den);            // 0 when there is none
