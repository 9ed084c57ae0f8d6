// A window's tree while it is read. Files hold openings and rings in two flat lists and link them by their numbers; only
// when all is read can the links be checked and the objects given to their owners.
#pragma once

#include "design/definitions/parts/Profil.h"

#include <QHash>
#include <memory>
#include <vector>

class TFereastraUsa;
class TFormaNereg;
class TLatura;
class TNVEngine;
class TOchi;
class TRama;

class TArboreCitit {
public:
    struct TOchiCitit {
        TOchi* Ochi;
        std::unique_ptr<TOchi> Detinut; // until it has its place
        std::vector<int> NrCopii{};
        int NrCercevea = -1;
    };
    struct TRamaCitita {
        TRama* Rama;
        std::unique_ptr<TRama> Detinuta;
        int NrOchi = -1;
    };

    explicit TArboreCitit(TFereastraUsa& fereastra); // an empty window
    ~TArboreCitit();

    std::vector<TOchiCitit> FOchiuri; // in the order of the file, for the reader to fill
    std::vector<TRamaCitita> FRame;

    bool AdaugaOchi(int nr); // an empty one; returns false when the number is taken
    void AdaugaRama(int nr);
    // Gives the window its tree, registers and outline, and computes the points of the shapes and bars. Throws
    // EFisierComandaDeteriorat unless the links make one tree of all rings and openings, with a bar between neighbours.
    void Incheie();

private:
    std::unique_ptr<TRama> IaRama(int index, TOchi* parinte, int adancime);
    std::unique_ptr<TOchi> IaOchi(int nr, int adancime);

    TFereastraUsa& FFereastra;
    QHash<int, int> FIndexOchi, FIndexRama; // by number
};

// A shape while its sides are read, in the order of its ring.
class TFormaCitita {
public:
    struct TDateLatura {
        double FX = 0, FY = 0, FHBolta = 0, FUnghi = 0;
        int FDirBolta = 1;
        bool FswPrag = false;
        TProfil FProfil;
    };

    // ochi: null for a panel's outline. Throws EFisierComandaDeteriorat for a number of sides that no shape has.
    TFormaCitita(int nrLaturi, TOchi* ochi, TNVEngine* motor);
    ~TFormaCitita();

    TLatura& Adauga(TDateLatura date);
    TFormaNereg& Forma() const { return *FForma; }
    TLatura* Latura(int nr) const; // null for a negative number; larger ones go round the ring
    // Returns the shape, with the bars of old files, which were measured along a side, put on lines.
    std::unique_ptr<TFormaNereg> Incheie();

private:
    TOchi* const FOchi;
    TNVEngine* const FMotor;
    std::unique_ptr<TFormaNereg> FForma;
    std::vector<TLatura*> FLaturi;
};

void CalculeazaFormaCitita(TFormaNereg& forma); // the points that files do not hold
