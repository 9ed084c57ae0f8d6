// Copies the consumption of a saved order, element by element, into the yearly tables of the local database, where
// production tracking and reports read it.
#pragma once

#include <QStringList>
#include <QVariant>
#include <vector>

class TAccesorii;
class TComandaCFU;
class TDataSet;
class TFereastraUsa;
class TNVEngine;
class TObjComanda;
class TPanou;
class TProfilSupLatura;
struct TProfil;

enum TTipElement { // stored by number
    telmNedefinit,
    telmPanou,
    telmFereastra,
    telmUsa,
    telmUsaBalcon,
    telmAccesoriu,
    telmPrAdausToc, // additional profile on a side
    telmPrLeg,      // connecting profile of a panel
    telmGeam        // glass unit
};

// Lives for one order.
class TScrieConsumElementComanda {
public:
    // A row of the element table; a variant without value is stored as NULL.
    struct TElement {
        QVariant PrimulCodUnicElement;
        int NrBucTotalElement = 0;
        int PozitieParinteBaza = 0;
        QString SubPozitie, SubPozitie2;
        QVariant PozitieParinte, PozitieElement;
        TTipElement Tip = telmNedefinit;
        QString Cod_Mag, Denumire, SerieProfile, Culoare;
        QVariant Pret, PretFinal, PretFinalMontaj, PretOfertare, PretOfertareMontaj;
        double PretDesfasurat = 0, PretDesfasuratMontaj = 0; // its share in the price of its position
        QVariant X, Y, Z;
        QVariant Grupa;
        bool LivrarePeFer = false;
        QVariant TipGeam, TipImbColt, ParamAcc, ProcentRabatAcc;
        QString Obs, Amplasare;
        QVariant OptiuniSelFerUsa;
    };

    TScrieConsumElementComanda(TNVEngine* engine, TDataSet& cdsManopera); // the catalogue's labour table

    // Replaces the order's rows, all or none: labour in the first table, its elements in the second, every row of its
    // consumption in the third. Without the third table the elements are written as a reduced list, without the second
    // only labour is.
    void Scrie(TComandaCFU& comanda, const QString& tabelConsumElement, const QString& tabelElemente,
               const QString& tabelConsumElementComplet);

    // Returns the rows of the element table: the order's accessories, then each position after its parts.
    std::vector<TElement> CompleteazaElemente(TComandaCFU& comanda);

private:
    void ActualizeazaMinuteNormare();
    void StergeRandurile(const QString& tabel);
    void InsereazaConsum(const QString& tabel, bool doarManopera);
    void InsereazaElemente(const QString& tabel, bool complet);

    void AdaugaAccesorii(TAccesorii& accesorii);
    void AdaugaFereastraUsa(TFereastraUsa& fer);
    void AdaugaPanou(TPanou& panou);
    void AdaugaProfilSup(const TProfilSupLatura& profil, TObjComanda& proprietar, TObjComanda& livratCu);
    void AdaugaGeamuri(TFereastraUsa& fer);
    TElement& AdaugaPozitie(TObjComanda& obj);
    TElement& AdaugaProfil(const TProfil& profil, TObjComanda& proprietar, TObjComanda& livratCu, double pretMateriale);
    double Desfasoara(TObjComanda& obj, double pretMateriale);
    double Rotunjit(double pret) const;

    TNVEngine& FNVEng;
    TDataSet& FcdsManopera;
    TComandaCFU* FCom = nullptr;
    std::vector<TElement> FElemente;
    int FPrecizie = 0;               // decimals of prices
    QStringList FParamAcc;           // names of the accessory parameters to export
    double FPretDesfasuratTotal = 0; // the shares of the current window's parts
};
