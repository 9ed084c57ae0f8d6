// Two look-ups of where things were put: all products of an order, and the frame rings of a window. Both only read, and
// let errors through.
#pragma once

#include "production/mobileserver/Produse.h"

namespace GestMobSrv {

struct TLocatiiComanda {
    bool Gasita = false;     // one order was identified
    QString Items{};         // its products with their locations
    QString CoduriInterne{}; // of all orders that match, one a line, for the operator to pick from
    QString Msg{};
};

// Finds an order by a part of its internal code, or by its unique number, as the plant's settings say.
class TTalvikClientLocatiiComanda {
public:
    explicit TTalvikClientLocatiiComanda(TDataModuleTalvikClient& dmTalvikC) : FdmTalvikC(dmTalvikC) {}
    TLocatiiComanda PrelucreazaCodIntern(const QString& sCodIntern);

private:
    QString Produsele(const QString& idUnicOferta, int an);

    TDataModuleTalvikClient& FdmTalvikC;
};

struct TLocatiiTocCcv : TRaspuns {
    QString ListaRame;
};

// The outer frame and the sashes of a scanned window, which may be stored apart.
class TTalvikClientLocatiiTocCcv {
public:
    explicit TTalvikClientLocatiiTocCcv(TDataModuleTalvikClient& dmTalvikC) : FdmTalvikC(dmTalvikC) {}
    TLocatiiTocCcv PrelucreazaCodBare(const QString& sCodBare);

private:
    TDataModuleTalvikClient& FdmTalvikC;
};

} // namespace GestMobSrv
