// Loading a truck: the operator chooses a delivery disposition, or a group that travels together, and scans what goes on.
// A product is loaded when its location is the disposition's transport code.
#pragma once

#include "platform/sql/SqlQuery.h"
#include "production/mobileserver/Produse.h"

#include <map>
#include <mutex>

namespace GestMobSrv {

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

// What one handheld has loaded singly and not yet closed into a delivery package, by disposition. It belongs to the device:
// when that starts anew, its next session goes on with it.
struct TIncarcateSingure {
    std::mutex Lacat; // the older session may still be at work
    std::map<int, std::vector<TRandElement>> Produse{};
};

// The delivery of one handheld.
class TTalvikClientLivrare {
public:
    TTalvikClientLivrare(TDataModuleTalvikClient& dmTalvikC, std::shared_ptr<TIncarcateSingure> incarcate);

    // Choose one disposition, or a group. They throw; what was chosen before is forgotten in any case.
    TAlegereLivrare SetNrDispLivrare2(int numar);
    TAlegereLivrare SetGrupaDispLivrare(int grupa);
    // Loads a product or a package ("PK…", "DPK…"); "CDPK…" closes what was loaded singly into a delivery package. Never throws.
    TRaspunsLivrare PrelucreazaCodBare(const QString& sBC);

private:
    void UitaAlegerea();
    TAlegereLivrare DeschideOfertele(const QString& coduriTransport);
    void CitesteOfertele();

    void IncarcaPachetul(const QString& pachet, TRaspuns& raspuns);
    std::vector<int> DispozitiilePachetului(const std::vector<TRandElement>& randuri); // of the chosen ones
    QString RefuzPachet(const std::vector<TRandElement>& randuri);                     // empty when it may be loaded
    void InchidePachetul(const QString& pachet, TRaspuns& raspuns);
    void IncarcaProdusul(const QString& sBC, TRaspuns& raspuns);
    QString Refuz(const TDataSet& produs, int dispozitie) const; // empty when it may be loaded
    QString RefuzStare(const TDataSet& produs) const;            // of a product that is not ready

    TListaLivrare ListaArticole(); // also records the delivery when nothing is left to load
    bool AreOferta(const QString& idUnicOferta);
    QString LinieProdus(const QString& locatie, const QString& denumire, const QString& idUnicOferta);
    void MarcheazaLivrata(int dispozitie, quint64 lista, TDateTime ora);

    TDataModuleTalvikClient& FdmTalvikC;
    int FNrDispLivrare = 0, FGrupaDispLivrare = 0; // one of them is 0
    QString FFiltruNrDispLivrare;                  // selects the chosen dispositions' products; empty: none is chosen
    bool FAddFromDevice = false;                   // products without a disposition are taken in
    std::map<int, QString> FCoduriTransport;       // by the chosen dispositions' numbers
    TSqlQuery FuqOferte;
    const std::shared_ptr<TIncarcateSingure> FIncarcate;
};

} // namespace GestMobSrv
