// The values that the printing of labels for cut pieces shares: one set for the process, without a lock.
#pragma once

#include "design/definitions/orders/OptiProfileBaza.h"

class TCNCClientDataSet;
class TComandaCFU;
class TFereastraUsa;

namespace VariabileEticheta {

struct TLocal { // owns nothing that it points to
    // The machine data of each kind of profile, and the codes of deburring.
    TCNCClientDataSet *cdsProfilAcc = nullptr, *cdsAdausToc = nullptr, *cdsToc = nullptr, *cdsCercevea = nullptr,
                      *cdsBandou = nullptr, *cdsStulp = nullptr, *cdsImbinare = nullptr;
    TDataSet* CodDebavurare = nullptr;
    // Where a piece belongs.
    std::function<TComandaCFU*(const TDeOptimizat&)> IdentificaComanda{};
    std::function<TFereastraUsa*(const TDeOptimizat&)> IdentificaFerUsa{};
    std::vector<TComandaCFU*> Com{};
    PArrayOfTListaProfile ListaProfile = nullptr;
    int NrFisier = 0;
    QString NV_DenSetariCNC{}, sCaleMacheteEtic{}; // machine settings; folder of the templates
    QString NilvoContainer{};
    bool swPrimaEticheta = true;

    void Reset() { *this = {.NilvoContainer = NilvoContainer}; } // all but the container
};

struct TMachete { // a label template
    QString sCod, sMacheta;
};

inline TLocal Local;
inline std::vector<TMachete> ListaMachete;

} // namespace VariabileEticheta
