// One browser's session: a workstation of its own, with its own data module, database connection, language and folder. It
// shows the login page, then the main page, then the login page again.
#pragma once

#include "platform/web/WebSession.h"

class TDataModuleTalvikClient;
class TNVTrsStringsV2;
struct TWebColumn;

namespace ClientSrv {

// What a browser keeps of its workstation.
enum class TCookie { Theme, Lang, CodConfig, FullScr, Statie, Locatie, PrinterSrv, PrintDocXAuto };
inline constexpr int NrImprimante = 5; // the documents from 1 to this have a printer of their own

class TUniMainModule : public TWebSession {
public:
    TUniMainModule(); // never throws for a database problem: the login page tells it
    ~TUniMainModule() override;

    TDataModuleTalvikClient& dmTalvikC() const { return *FdmTalvikC; }
    void AfterWork() override;
    void Rest() override;
    void Wake() override;
    const TNVTrsStringsV2& TS() const;
    const QString& SessionFolder() const { return FSessionFolder; } // ends in "/"; goes with the session

    QString Valoare(TCookie cookie) const;
    void Scrie(TCookie cookie, const QString& valoare);
    QString Imprimanta(int nrDoc) const; // the documents count from 1
    void ScrieImprimanta(int nrDoc, const QString& nume);
    QString GazdaAgent() const; // where the workstation's print agent runs

    void SetLimba(const QString& langASCII);
    void TraduceColoana(TWebColumn& coloana) const; // gives it its field's caption
    QString Translate(const QString& caption) override;

private:
    void OpenFirstPage() override;

    const std::unique_ptr<TDataModuleTalvikClient> FdmTalvikC;
    const QString FSessionFolder;
};

} // namespace ClientSrv
