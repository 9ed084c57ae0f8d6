// The base of the console's views, one for each tab of "Urmărire". The main window hosts them and tells them what
// happens; a view knows no other. Nothing is asked of the server before a login was accepted.
#pragma once

#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/NVTalvikWatchBaza.h"

#include <QWidget>

class TRegistru;

// The rights of the design product's users that the console asks for.
enum TDreptWatch { dwVedeOferteleTuturor = 12, dwEditeazaCentralizatoare = 31, dwMarcheazaComanda = 43 };

// What the main window lends to its views.
struct TLegaturiWatch {
    TDataModuleTalvikClient& dmTalvikC;
    TNVTalvikWathBaza& WatchBaza;
    QString FisierIni, FisierIniXML; // layouts of the data grids, and of the grids of reads
};

class TVedere : public QWidget {
public:
    explicit TVedere(const TLegaturiWatch& legaturi) : FLegaturi(legaturi) {}

    virtual void CitesteSetari(const TRegistru&) {} // the user's own values, after the login
    virtual void Arata() {}                         // its tab was chosen
    virtual void Ascunde() {}                       // another tab was
    virtual void LimbaSchimbata() {}
    virtual void SalveazaModificarile() {}  // at closing, and when the user goes to the settings: pending edits
    virtual void ScrieSetari(TRegistru&) {} // at closing, after them: the user's own values and the layouts

protected:
    // Comes first in every refresh: after an outage the connection may have been given up. Raises while the server is
    // away.
    void Conecteaza() const { dm().VerificaConectareaLaServer(); }

    TDataModuleTalvikClient& dm() const { return FLegaturi.dmTalvikC; }
    TNVConnection& Conexiune() const { return dm().NVConn(); }
    TNVTalvikWathBaza& Baza() const { return FLegaturi.WatchBaza; }
    bool AreDreptul(TDreptWatch drept) const {
        return ::AreDreptul(Conexiune().UserNameNV, drept, Conexiune().RightsNV);
    }

    const TLegaturiWatch FLegaturi;
};
