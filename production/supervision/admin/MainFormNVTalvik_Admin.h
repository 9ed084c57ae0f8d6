// The main window of the administration program. It owns the connection, asks for the administrator's password, and hosts
// the panels (PanouAdmin.h) and the settings of the connection and of the servers.
#pragma once

#include "production/supervision/FormSupervizare.h"

#include <vector>

class TFormSQL;
class TGrupConexiune;
class TNVConnection;
class TPanouAdmin;
class TSetariServere;

class TFormNVTalvik_Admin : public TFormSupervizare {
public:
    TFormNVTalvik_Admin(); // connects, and shows what went wrong on the way
    ~TFormNVTalvik_Admin() override;

    bool Porneste() override;

private:
    void Conecteaza();
    void CreeazaFilele();
    QWidget* CreeazaFilaSetari();
    template <class TPanou, class... TArgumente>
    TPanou* Gazduieste(TArgumente... argumente); // a new panel, disabled until the login
    bool LoginAdmin();
    // For the machine, with the servers' settings, a refusal is shown; for the user it is raised.
    void SalveazaSetariConexiune(bool swWebServer);

    void LimbaSchimbata() override;
    void DeschideFormSQL() override;
    void SalveazaModificarile() override;
    void SalveazaAspectul() override;

    std::unique_ptr<TNVConnection> FNVConn;
    TGrupConexiune* FConexiune = nullptr;
    TSetariServere* FServere = nullptr;
    std::vector<TPanouAdmin*> FPanouri;
    TFormSQL* FFormSQL = nullptr; // made at its first use
};
