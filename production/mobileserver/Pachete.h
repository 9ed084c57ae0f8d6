// Packages: building one from scanned products, and telling what is in one.
#pragma once

#include "production/mobileserver/Produse.h"

namespace GestMobSrv {

struct TRaspunsPachet : TRaspuns {
    int NrArtIntrod = 0;       // products in the list
    QString OrderItems, Items; // their orders, and the products: one a line

    TRaspunsPachet CuComenzileInFata() const; // for handhelds that take one list
};

// Collects one handheld's products until the label of their package is scanned. A scan never throws.
class TTalvikClientPachetMobile {
public:
    explicit TTalvikClientPachetMobile(TDataModuleTalvikClient& dmTalvikC) : FdmTalvikC(dmTalvikC) {}

    QString NumarArticoleIntroduse() const; // "3 articole" and a line break
    TRaspunsPachet PrelucreazaCodBare2(const QString& sBC);
    TRaspunsPachet PrelucreazaCodBare(const QString& sBC) { return PrelucreazaCodBare2(sBC).CuComenzileInFata(); }
    void StergeLista() { FListaBC.clear(); }

private:
    struct TBCScanat {
        TRandElement Rand;
        QString Denumire, NumeFisier;
        int CodUnicOferta;
    };
    void CreeazaPachetul(const QString& pachet, TRaspuns& raspuns);
    void AdaugaProdusul(const QString& sBC, TRaspuns& raspuns);
    void Listeaza(TRaspunsPachet& raspuns) const;

    TDataModuleTalvikClient& FdmTalvikC;
    std::vector<TBCScanat> FListaBC;
};

// Lists the products of a package or a delivery package, by order. A scan never throws.
class TTalvikClientContinutPachet {
public:
    explicit TTalvikClientContinutPachet(TDataModuleTalvikClient& dmTalvikC) : FdmTalvikC(dmTalvikC) {}

    TRaspunsPachet PrelucreazaCodBare2(const QString& sBC); // the orders stand among the items
    TRaspunsPachet PrelucreazaCodBare(const QString& sBC) { return PrelucreazaCodBare2(sBC).CuComenzileInFata(); }

private:
    void Listeaza(const QString& pachet, TRaspunsPachet& raspuns);

    TDataModuleTalvikClient& FdmTalvikC;
};

} // namespace GestMobSrv
