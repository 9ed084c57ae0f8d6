// Loading a truck: the operator chooses a delivery disposition, or a group that travels together, and scans what goes on.
// A product is loaded when its location is the disposition's transport code.
#pragma once

#include "platform/sql/SqlQuery.h"
#include "production/mobileserver/Produse.h"

#include <map>

namespace GestMobSrv {

struct TFiltruOferteLivrare;

struct TListaLivrare {
    QString Items{}; // what is still to load; below a line, what is loaded
    bool LivrareFinalizata = false;
};
struct TAlegereLivrare {
    bool Gasita = false; // it exists and has products
    QString CoduriTransport{};
    TListaLivrare Lista{};
};
struct TRaspunsLivrare : TRaspuns {
    TListaLivrare Lista;
};

// The delivery of one handheld.
class TTalvikClientLivrare {
public:
    explicit TTalvikClientLivrare(TDataModuleTalvikClient& dmTalvikC);

    // Choose one disposition, or a group. They throw; what was chosen before is forgotten in any case.
    TAlegereLivrare SetNrDispLivrare2(int numar);
    TAlegereLivrare SetGrupaDispLivrare(int grupa);
    // Loads a product or a package ("PK…", "DPK…"); "CDPK…" closes what was loaded singly into a delivery package. Never throws.
    TRaspunsLivrare PrelucreazaCodBare(const QString& sBC);

private:
    void UitaAlegerea();
    TAlegereLivrare DeschideOfertele(const TFiltruOferteLivrare& filtru, const QString& coduriTransport);

    void IncarcaPachetul(const QString& pachet, TRaspuns& raspuns);
    std::vector<int> DispozitiilePachetului(const std::vector<TRandElement>& randuri); // of the chosen ones
    void InchidePachetul(const QString& pachet, TRaspuns& raspuns);
    void IncarcaProdusul(const QString& sBC, TRaspuns& raspuns);
    QString Refuz(const TDataSet& produs, int dispozitie) const; // empty when it may be loaded

    TListaLivrare ListaArticole(); // also records the delivery when nothing is left to load
    QString LinieProdus(const QString& locatie, const QString& denumire, const QString& idUnicOferta);
    void MarcheazaLivrata(TDateTime ora);

    TDataModuleTalvikClient& FdmTalvikC;
    int FNrDispLivrare = 0, FGrupaDispLivrare = 0; // one of them is 0
    QString FFiltruNrDispLivrare;                  // selects the chosen dispositions' products; empty: none is chosen
    bool FAddFromDevice = false;                   // products without a disposition are taken in
    std::map<int, QString> FCoduriTransport;       // by the chosen dispositions' numbers
    TSqlQuery FuqOferte;
    std::vector<TRandElement> FListaBC; // loaded since the last delivery package was closed
};

} // namespace GestMobSrv
