// What the readers of both forms of order files share: the state of one reading, and the checks that keep a damaged or
// hostile file from becoming an order.
#pragma once

#include "design/orders/ComandaCFU.h"

#include <QHash>

// Throws EFisierComandaDeteriorat with what is wrong.
[[noreturn]] void FisierDeteriorat(const QString& motiv);

// Element codes outside their range are those of uninitialised memory in older programs: 0 has them handed out anew.
inline int CodElementValid(int cod) { return cod < 0 || cod > 1000000 ? 0 : cod; }

// The reading of one file into one empty order.
class FileReadContext {
public:
    FileReadContext(TComandaCFU& comanda, const TParametriDeschidere& parametri, IGenericProgressBar* progres)
        : FComanda(comanda), FParametri(parametri), FProgres(progres) {}

    TComandaCFU& FComanda;
    TParametriDeschidere FParametri;
    QString FMesajEroare; // why the file is refused, or a warning

    const TKSVersion& Versiune() const { return FComanda.FVer_NilvoLaUltimaSalvare; } // of the program that saved it
    bool PanaLaVersiunea10() const { return Versiune().Major <= 10; }
    bool DoarMacheta() const; // a predefined shape that is read as a bare template

    void Incepe(); // shows the progress, takes the table dates and opens the catalogue tables that reading needs
    void IncepeLista(const QString& fel, int numar); // of windows or panels; each one that is added is a step

    // ---- Series ----

    QString Serie(const QString& stocata);               // its present name
    bool SeriaEsteInCatalog(const QString& serie) const; // true without a catalogue
    bool VerificaSerieProfile(const QString& serie);     // the same; tells the message of a missing one
    void AnuntaSerieLipsa(const QString& serie);         // adds its message once, on a line of its own
    QString MesajSerieLipsa(const QString& serie) const;

    // ---- The order ----

    void Adauga(std::unique_ptr<TFereastraUsa> fereastra); // under its stored number
    void Adauga(std::unique_ptr<TPanou> panou);
    void IncheiePozitiile(int ultimaPozitie); // throws unless they and the panels' members are numbered without gaps
    void PreiaFisierulSiDataTabelului();      // the caller's win over the stored ones
    void CompleteazaScurgerea();              // an order without a drainage takes that of its first window
    void CalculeazaCodulLiber();

private:
    IGenericProgressBar* const FProgres;
    QHash<QString, QString> FSerii; // present names by stored ones
    QString FUltimaSerie;           // that VerificaSerieProfile found
};

// The two forms. Each returns false for a file that it refuses, with the reason in the context, and throws for a damaged
// one.
bool DeschideXML(const QByteArray& document, FileReadContext& context);   // XmlComanda.cpp
bool DeschideBinar(const QByteArray& continut, FileReadContext& context); // BinarComanda.cpp
QByteArray SalveazaXML(TComandaCFU& comanda, const TOptiuniFisierComanda& optiuni, IGenericProgressBar* progres);
