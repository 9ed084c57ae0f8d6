// The colours of the catalogue as plain values, and the simple kind of a profile.
//
// A colour value is one of drawings (platform/base/Color.h). White also means "no colour"; new records have 0.
#pragma once

#include "platform/base/Color.h"

#include <QString>
#include <functional>

struct TCuloare {    // an applied, cladding or glazing-bar colour
    QString Culoare; // name
    QString CodCuloare, CategorieCuloare, CategoriePret, SufixCodCuloare;
    int RGB = 0;
    QString DbImage;

    void Clear(); // texts empty, white
    bool operator==(const TCuloare&) const = default;
};

struct TCuloareBaza { // the base colour of a profile
    QString Culoare;  // name
    QString CodCuloare, CategorieCuloare, CategoriePret;
    int RGBInt = 0, RGBExt = 0;
    QString DbImageInt, DbImageExt;

    void Clear();                         // texts empty, white
    void LoadTCuloare(const TCuloare& c); // the same colour inside, none outside
    bool operator==(const TCuloareBaza&) const = default;
};

struct TCuloareSimplu { // a composite colour by its names: base, applied inside, outside, in the rebate
    QString Baza, AplInt, AplExt, AplFlt;

    TCuloareSimplu(QString baza = {}, QString aplInt = {}, QString aplExt = {}, QString aplFlt = {});
    static TCuloareSimplu FromStr(const QString& text); // "base;inside;outside;rebate"; missing parts are empty
    void Clear() { *this = TCuloareSimplu(); }

    // The text of tables, order files and reports: the four names joined by ";" when an applied colour is set, else the
    // base alone.
    QString CuloareCompleta() const;
    QString CuloareCompletaTradusa(const std::function<QString(const QString&)>& traduce) const;

    bool AreCuloriAplicate() const;
    bool AreCuloareAplExt() const { return !AplExt.isEmpty(); }
    void InvAplIntExt() { AplInt.swap(AplExt); }
    bool SameWith(const TCuloareSimplu& c) const { return *this == c; } // letter case counts
    bool operator==(const TCuloareSimplu&) const = default;
};

void SchimbaCulori(TCuloare& a, TCuloare& b); // exchanges them
bool CuloareEsteRosiatica(TColor culoare);    // reddish: a red highlight would not show on it

// The kind of a profile by its use, in cutting and optimisation. Stored by number.
enum class TTipProfilSimplu {
    Nedeterminat,
    Toc,
    Prag,
    Ccv,
    Bandou,
    Stulp,
    Otel,
    Lacrimar,
    AdausToc,
    Imbinare,
    Bagheta,
    SupBagheta,
    SprosInt,
    SprosExt,
    RamaSudataAcc
};
