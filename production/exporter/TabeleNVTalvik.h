// The tables of the production database as data: fixed ones, one per year, one per ISO week. ModulDateNVTalvik walks them.
#pragma once

#include "KSComponents/data/DefinitieTabel.h"
#include "production/clientcore/NVTalvikConst.h"

// What the columns of the element tables depend on.
struct TContextTabele {
    int NrMaxPosturi = 20;
    struct TIntrebare {
        int Numar, Lungime; // a question of length 0 has no column for its answer
    };
    std::vector<TIntrebare> Intrebari;
};

struct TTabelNVTalvik {
    enum TPerioada { Fix, An, Saptamana };
    enum TActualizare { Deloc, CelCurent, SiCeleVechi }; // which year's or week's tables an upgrade visits

    QString TNVTalvikTableNames::*Nume;
    TPerioada Perioada;
    TDefinitieTabel (*Definitie)(const TContextTabele&);
    TActualizare Actualizare = Deloc;
    const char* PrimulRand = nullptr; // statement that fills a new table; "%1" is its name
};

// In the order in which missing ones are created.
const std::vector<TTabelNVTalvik>& TabeleNVTalvik();
// In the order in which an upgrade visits them.
const std::vector<QString TNVTalvikTableNames::*>& OrdineActualizare();
const TTabelNVTalvik& TabelNVTalvik(QString TNVTalvikTableNames::*nume);
