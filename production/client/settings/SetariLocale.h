// What this program keeps for this user on this computer: which windows are open, the reader, printers, sound, counters.
#pragma once

#include <QSet>
#include <QString>
#include <array>

class TKSClientDataSet;
class TRegistru;

inline const QString CheieSetariClient = u"\\Software\\Corvano\\NVTalvik_Client 5.0"_s;
inline const QString TipTastatura = u"Tip tastatura"_s; // the reader types its codes

struct TSetariLocale {
    QSet<QString> Ferestre;            // toggles that are on, by their registry values: TTipSatelit::Comutator
    std::array<QString, 3> PrinterDoc; // of documents 1 to 3; empty: the default printer
    QString PrintDocXAuto;             // document printed after each read: "1" to "3", or empty
    bool TabelDinCampuri = true;       // the table window shows the element's tables
    bool TabelCuTermopane = false;     // or the window's glass units, which wins
    int BufferNrPost = 0;
    QString BufferStatie;
    QString PrefixModifText20;
    bool CentrComenzi = true; // summary sheets per order, not per production cycle

    QString PortCititor = TipTastatura;
    QString FisierSunetOK, CaleFisierBarcodeTXT;
    QString TexteSup; // the extra texts of printed documents: a table as hexadecimal text

    int EtichetaText = 0; // label printed by itself, 1 to 3; 0: none. Kept for the plant, no label is printed here.
    QString PortEticheta;
    bool EticImprImplicita = false;

    bool VerificaSiPostSecundar = false, VerificaPerStatie = false;
    int TipTotalCitiri = 0;
    double CoefMulAfisCitiri = 1;
    bool DoiUtilizatoriSimultan = false;
    QString Limba; // ASCII name; empty: the first one there is

    void Citeste(const TRegistru& registru);
    void Scrie(TRegistru& registru) const;
};

// The table behind TexteSup: which variable ("date", "time") is printed where over which document, in printer pixels.
// A stored text that is damaged leaves it empty.
void CreeazaTexteSup(TKSClientDataSet& cds, const QString& hex);
