// The stock of offcuts, kept by two kinds of labels that the cutting optimisation prints: an optimisation's label takes the
// offcuts that it used out of the stock, an offcut's label puts it into a drawer. All tables are the design database's.
#pragma once

#include "production/mobileserver/Produse.h"

struct TListaProfile;

namespace GestMobSrv {

// Errors go through to the caller.
class TTalvikClientGestRest {
public:
    explicit TTalvikClientGestRest(TDataModuleTalvikClient& dmTalvikC) : FdmTalvikC(dmTalvikC) {}
    TRaspuns PrelucreazaCodBare(const QString& sBC); // "Oyyyymm" and the optimisation's number; "R" and the offcut's

private:
    TRaspuns ScoateResturiOptimizare(const QString& sBC);
    TRaspuns PuneRestInSertar(const QString& sBC);
    // Enters it into the stock, unless it is there. Throws EMesajUtilizator when its stock is missing or a plan has used it.
    std::optional<int> SertarulRestului(const TDataSet& rest);
    void AdaugaInStoc(const QString& stoc, const TDataSet& rest, std::optional<int> sertar);

    TDataModuleTalvikClient& FdmTalvikC;
};

// The drawer for so many more offcuts of a group: the first with room, or a free number. Nothing for an empty group.
std::optional<int> AlegeSertarRest(const QString& tabelStoc, TSqlConnection& con, TDataSet& grupeSertarRest,
                                   const QString& grupa, int nrBucati);
// Takes the offcuts that the lists were cut from out of the stock and marks the optimisation, all or nothing. Once it is
// marked nothing more leaves.
void ScoateResturiDinStoc(TSqlConnection& con, const std::vector<TListaProfile>& liste, const QString& tabelOptimizari,
                          const QString& tabelStoc, int nrOpti);
// The column's blob in the first row under the condition; nothing when there is no such row.
std::optional<QByteArray> CitesteBlobInStream(TSqlConnection& con, const QString& tabel, const QString& coloana,
                                              const QString& conditie, const QVariantList& parametri);

} // namespace GestMobSrv
