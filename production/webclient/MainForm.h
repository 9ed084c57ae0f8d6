// The workstation's screen after a login. Every scanned code comes here and goes to the data module, whose calls back make
// the frames of the configuration's layout look again.
#pragma once

#include "platform/web/WebPage.h"

#include <QDeadlineTimer>

class TDataModuleTalvikClient;
struct TpnlMesajMare;

namespace ClientSrv {

class TFrame;
class TFrameDocument;
class TFrameUrmarire;
class TUniMainModule;

class TMainForm : public TWebPage {
public:
    TMainForm(TUniMainModule& sesiune, bool ecranComplet);
    ~TMainForm() override; // logs the users off

    static inline std::chrono::milliseconds Minut = std::chrono::minutes(1); // of the idle log-off; tests shorten it

private:
    void Tick() override;
    void LeagaModulul();
    void PreiaSetarile();
    void ConstruiesteFormaDinXML();
    bool Are(int tipPanou) const { return FFrames.contains(tipPanou); }
    TFrameDocument* FrameDocument() const; // null without such a panel, as the next one
    TFrameUrmarire* FrameUrmarire() const;
    void TiparesteDocument(int nr); // raises EMesajUtilizator when nothing can be printed

    void ProceseazaCodCitit(const QString& cod);
    void TrateazaCod(const QString& cod);
    void CitesteElementSauComanda(const QString& cod);
    void AfiseazaMesajMare(const TpnlMesajMare& mesaj);
    void ReseteazaAfisari();
    void DupaLogin();
    void RepornesteCeasul(); // of the idle log-off
    void DeschideSetarile();

    TUniMainModule& FSesiune;
    TDataModuleTalvikClient& FdmTalvikC;
    std::map<int, std::unique_ptr<TFrame>> FFrames; // by their types of panel
    QDeadlineTimer FLogoff = QDeadlineTimer::Forever;
    // The state of the workstation's print agent, as the browser saw it at the last code. The values are those of stare()
    // in pages/agent.js.
    QString FStareAgent;
};

} // namespace ClientSrv
