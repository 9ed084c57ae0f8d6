// Tells which element of an offer each element of its copy is. A copy that is saved over its offer in production takes over the
// codes that its elements already have in the plant.
//
// In come the elements of both files, and the codes that all files of the offer have in use. Out comes the code that each
// element of the copy has there. Elements are found by their identifiers. Where a file has lost these, codes, sizes and order
// may still tell; where they don't, no code comes out at all.
#pragma once

#include "platform/base/DateTime.h"

#include <QSize>
#include <map>

class TObjComanda;

struct TMarimi { // in whole mm
    QSize Accesoriu{}, Pozitie{};

    bool operator==(const TMarimi&) const = default;
};

// An element of an order that is open.
struct TElementCodat {
    int* Cod;
    int Bucati;
    TObjComanda* Pozitie;    // that a new code marks as modified; null for an accessory
    QString Articol{};       // of an accessory or a profile
    bool CopieVeche = false; // of an additional profile that the outline holds too, with the same code
    TMarimi Marimi{};
    TDateTime Creat{}; // when its position was made; 0 for an accessory of the order
    QString ID{};      // see TComandaCFU::FIDElemente; empty when an older release has dropped it

    qint64 DupaUltimulCod() const { return qint64(*Cod) + Bucati; }
};
using TElementeCodate = std::vector<TElementCodat>;

// Returns what an element shows of itself in every file: when its position was made, and its article. Duplicates of one
// window have it in common, and accessories of one article on one position. Where identifiers are missing, two such elements
// with the same code count as one, even if one was added to the copy and the other to its offer: no file tells them apart.
QString Infatisare(const TElementCodat& element);
QString DupaCod(const TElementCodat& element); // its code and Infatisare

// The codes that an order and the other files of its offer have in use.
struct TCoduriFolosite {
    int Liber = 1;                                        // behind all codes ever given
    std::map<int, int> Bucati{};                          // of the elements, by code
    std::map<int, std::vector<TMarimi>> Marimi{};         // the sizes, one for each file, by code
    std::map<QString, int> CodDupaID{};                   // the codes, by identifier
    std::map<QString, std::map<int, QString>> Asemenea{}; // the identifiers, by Infatisare and code; empty for none

    void Adauga(const TElementeCodate& elemente, int liber);
    void Adauga(const TCoduriFolosite& altele);
    // Returns the identifiers, by code, of the elements that look like this one.
    const std::map<int, QString>& CeleCa(const TElementCodat& element) const;
    int BucatileLui(const TElementCodat& element) const; // the pieces of what has its code; 0 for a free one
    bool AreVreunulDin(int primul, int dupaUltimul) const;
    bool AreAceleasiCoduri(const TCoduriFolosite& altele) const; // whatever the sizes are

private:
    void AdaugaID(const QString& infatisare, int cod, const QString& id);
};

// Returns the codes that the copy's elements have in its offer, by DupaCod; 0 for new ones. Returns nothing when no file tells
// which codes they have.
//
// copie, oferta: the elements that have a code, in the order in which they are numbered.
// aleOfertei: of the offer and its orders, which may still have what the offer has lost.
// liberInProductie: the offer got the codes from this one on after it had passed into production.
std::optional<std::map<QString, int>> CodurileInOferta(TElementeCodate copie, const TElementeCodate& oferta,
                                                       const TCoduriFolosite& aleOfertei, int liberInProductie);
