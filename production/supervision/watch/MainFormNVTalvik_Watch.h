// The main window of the watch console. It owns the data module and the tracking base, asks for the login, and hosts the
// views (Vedere.h) and the settings tab.
#pragma once

#include "production/supervision/FormSupervizare.h"

#include <vector>

class QTabWidget;
class TDataModuleTalvikClient;
class TNVTalvikWathBaza;
class TSetariWatch;
class TVedere;

// The user's own values.
inline const QString CheieSetariWatch = u"\\Software\\Corvano\\NVTalvik_Admin 7"_s;

class TFormNVTalvik_Watch : public TFormSupervizare {
public:
    TFormNVTalvik_Watch(); // connects, and shows what went wrong on the way
    ~TFormNVTalvik_Watch() override;

    bool Porneste() override;

private:
    void CreeazaVederile();
    bool LoginUtilizator();
    void FilaSchimbata();

    void LimbaSchimbata() override;
    void DeschideFormSQL() override;
    void SalveazaModificarile() override;
    void SalveazaAspectul() override;

    const std::unique_ptr<TDataModuleTalvikClient> dmTalvikC;
    const std::unique_ptr<TNVTalvikWathBaza> FWatchBaza;
    QTabWidget *const PageControlBaza, *const PageControlUrmarire;
    TSetariWatch* const FSetari;
    std::vector<TVedere*> FVederi; // in the order of their tabs
};
