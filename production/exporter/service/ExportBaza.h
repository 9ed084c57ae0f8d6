// The export engine of one service cycle: it starts a design engine for each data container, and sends the queued orders
// and then the codes linked to their windows. Queue and statuses live in the database, so a new one goes on where the last
// one stopped. What was sent but not yet recorded is sent again.
#pragma once

#include "platform/service/Service.h"

#include <QStringList>
#include <functional>
#include <memory>
#include <vector>

class TComandaCFU;
class TFereastraUsa;
class TMotorContainer;
class TNVEngine;
class TNVXMLDocument;
class TNVXMLNode;
class TSqlConnection;

// The column "ExportKemraSarnix" of an order.
enum TStareExport : int { seFaraRand = -1, seNetrimisa = 0, seAcceptata = 200, seRefuzata = 500 };

// Belongs to one thread. Its settings, "NVTalvik_ExportWndDB.ini", and the folder "Export" stand in ServiceFolder().
class TExport {
public:
    using TSalveazaInLog = std::function<void(const QString&)>;

    static void SetNVRootPath(); // reads the data root and the containers; once, at the program's start

    explicit TExport(TSalveazaInLog ASalveazaInLog = {}); // without a log the lines go to LogIntern
    ~TExport();

    int FReadTimeOut = 60000;                             // ms for which the endpoint may keep silent
    std::function<bool()> Terminated = ServiceTerminated; // a stop has been asked for: nothing more is sent

    void LoadSettings(); // reads endpoint and key; a key in the clear is protected in the file
    bool StartNVEng();   // starts the engines of all containers, or of none
    void StopNVEng();
    TNVEngine& NVEng(int index) const; // in the order of the containers
    bool ConexiuniBDSuntOK() const;    // there are engines, and all are connected
    bool NoNewDB() const;              // no container's archive has changed since its engine started

    // Works the queue off once. An order or a tag that fails is logged and stays queued. REQUIRES engines.
    void ExportaAutomat();
    // Creates the production tables of a week or year that has begun since the engines started.
    void CreeazaTabelelePerioadei();

    TStareExport StareExportOferta(const QString& idUnicOferta);
    // Opens the order from that year's offers, by the first engine that has it; null when none does.
    std::unique_ptr<TComandaCFU> DeschideComanda(int an, const QString& idUnicOferta);
    TStareExport CreazaXMLComanda(int an, const QString& idUnicOferta); // sends the order; returns its new status

    void ScrieInLog(const QString& text) { FSalveazaInLog(text); }
    void ScrieInLogIntern(const QString& text) { FLogIntern << text; }
    const QStringList& LogIntern() const { return FLogIntern; }

    // Returns the window's position; for a panel's member the panel's position times 1000 and those of all members.
    static QString PozitieFerUsaCaElement(const TFereastraUsa& AFerUsa);
    static void MutaFisierInImportate(const QString& Fisier); // moves it into the subfolder "Importate"

private:
    struct TRandCoada { // a window whose code was linked
        qint64 ID;
        int AnOferta;
        QString IDUnicOferta;
        int CodUnicElement;
    };
    using TComandaInCoada = std::vector<TRandCoada>; // the rows of one order, by element

    bool PornesteNVEngContainer(const QString& container);
    TSqlConnection& Conexiune() const;
    std::vector<TComandaInCoada> CitesteCoada();
    bool Incearca(const QString& idUnicOferta, const std::function<void()>& pas);
    void TrimiteComenzile(const std::vector<TComandaInCoada>& coada);
    void TrimiteTagurile(const std::vector<TComandaInCoada>& coada);
    void AdaugaNodTagElement(TNVXMLNode& tags, const TRandCoada& rand);
    TStareExport ExportaXMLPeServer(const TNVXMLDocument& xml, const TComandaCFU* comanda);

    TSalveazaInLog FSalveazaInLog;
    QStringList FLogIntern;
    std::vector<std::unique_ptr<TMotorContainer>> FNVEng;
    QString FServer_URL, FServer_Header_Field_X_Vexa_APIKey;
};
