// Where finished products are put: the operator scans a product or a package, and then a location. With a default location
// the first scan is enough.
#pragma once

#include "production/mobileserver/Produse.h"

namespace GestMobSrv {

// The registration of one handheld. Nothing here throws: an error is a red answer.
class TTalvikClientInregProdFinit {
public:
    explicit TTalvikClientInregProdFinit(TDataModuleTalvikClient& dmTalvikC) : FdmTalvikC(dmTalvikC) {}

    TRaspuns PrelucreazaCodBare(const QString& sBC);             // windows, accessories, glass units and packages
    TRaspuns PrelucreazaCodBareProfileUnice(const QString& sBC); // single profiles
    TRaspuns PrelucreazaCodBareRame(const QString& sBC);         // frame rings
    TRaspuns SeteazaLocatiePrestabilita(const QString& sBC);     // sets the default location; a refused one clears it
    void Reseteaza();                                            // forgets the waiting scan and the default location

private:
    enum class TFel { Produs, ProfilUnic, Rama };
    struct TElement {
        const TDataSet* Date = nullptr; // null: refused
        TRandElement Rand{};
        QString Refuz{};
    };

    TRaspuns Scaneaza(TFel fel, const QString& sBC);
    TElement Cauta(TFel fel, const QString& cod);
    void ScaneazaProdus(TFel fel, const QString& sBC, TRaspuns& raspuns);
    void ScaneazaLocatie(TFel fel, QString locatie, TRaspuns& raspuns);
    void PunePachetul(TFel fel, const QString& locatie, TRaspuns& raspuns);
    void PuneElementul(TFel fel, const QString& locatie, TRaspuns& raspuns);
    QString TextOK(const QString& denumire) const;
    bool PrefixLocatieValid(const QString& cod) const;
    bool SufixLocatieValid(const QString& cod) const;

    TDataModuleTalvikClient& FdmTalvikC;
    QString FBCGasitAnterior;       // the element or package that waits for its location
    QString FBCLocatiePrestabilita; // as it was scanned
};

} // namespace GestMobSrv
