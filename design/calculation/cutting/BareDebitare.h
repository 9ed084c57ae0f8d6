// What a cutting run knows of the bars from which its pieces are cut: the saw's losses, the remnant of each profile and
// steel, and into how many parts a long piece must go. Lengths are mm.
#pragma once

#include "design/calculation/cutting/DateDimDeb.h"

#include <QHash>

class TDateLoc;

// One for each run. It reads the stock and the optimisation settings once for each code and colour and writes neither:
// remnants are used up only in its own memory, in the order in which the pieces come.
class TBareDebitare {
public:
    // Both machine settings may be null; the second ones divide steels. Without either, ImpartireOtelPtOptimizare
    // divides them with the optimiser's default losses.
    TBareDebitare(TDateLoc& DateLoc, TDataSet* SetariMasini, TDataSet* SetariMasiniImpartireOtel,
                  bool ImpartireOtelPtOptimizare);

    double GrosimeDisc() const { return FMasina.GrosimeDisc; } // of the saw blade
    // Returns the shortest end worth keeping. NrSetari: of the optimisation settings; below 0 those of the machine.
    int LungMinCapeti(const QString& Cod, const QString& Culoare, int NrSetari = -1);

    // The remnant with which the next piece begins: at first the shortest one in stock; 0 for none.
    int RestDinStoc(const QString& Cod, const QString& Culoare, int LungBara);
    void SeteazaRestDinStoc(const QString& Cod, const QString& Culoare, int Valoare); // one too short to keep is none
    void ScadeRestDinStoc(const QString& Cod, const QString& Culoare, int Lungime);

    // Returns the number of parts of a piece, at least 1: bar by bar, beginning with the remnant, or of equal length.
    int NrBucatiDinBare(int LungBara, const TDimensiuni_DimDebGen& Dim, bool LaBara, const QString& Culoare,
                        const QString& Cod);

    // Divides NrBuc steels of that length and those angles in turn, and returns the text of their divisions; empty for a
    // steel without a bar length. Tip: the kind of their profile.
    QString ImparteOtel(const TCodOtelDXF& Otel, double Lung, int NrBuc, double Unghi1, double Unghi2,
                        TTipProfilSimplu Tip);

private:
    struct TMasina {
        bool Exista = false;
        double GrosimeDisc = 5;
        int PierdereLaInceput = 0, PierdereLaSfarsit = 0;
        bool DiscDubla = false, IndreaptaRest = false;
        int NrStoc = 0, NrSetariOpti = 0, ExcludereProfile = 0;
    };
    static TMasina CitesteMasina(const TDataSet* Setari);
    std::optional<TParametriImpartireOtel> ParametriImpartireOtel(const TCodOtelDXF& Otel);

    TDateLoc& FDateLoc;
    const TMasina FMasina;
    TMasina FMasinaOtel;
    QHash<QString, int> FLungRestDinStoc, FLungMinCapeti;
    QHash<QString, double> FLungRestOtel;
};
