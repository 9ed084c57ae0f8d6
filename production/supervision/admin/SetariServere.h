// The tab "Setări servicii pe server": what the handheld server, the workstation in a browser and the outside web server
// read from the machine's settings.
#pragma once

#include "production/clientcore/SetariConexiune.h"

#include <QWidget>

class QGroupBox;
class QSpinBox;

class TSetariServere : public QWidget {
public:
    // "salveaza" stores the settings, for the machine or for the user, and tells the user when that fails.
    TSetariServere(const TSetariConexiune& setari, int nrMaxPosturi, std::function<void(bool swWebServer)> salveaza);

    void Completeaza(TSetariConexiune& setari) const; // with what the controls hold

private:
    using S = TSetariConexiune;

    QWidget* GrupGestMobSrv(int nrMaxPosturi);
    QWidget* GrupWebServer();
    QWidget* GrupClientSrv();

    // Controls that show one setting each, and give it back in Completeaza.
    QSpinBox* CasetaNumar(const char* nume, int S::*camp, int minim, int maxim);
    template <class T>
    QLayout* CasetaLinii(const char* nume, const QString& titlu, T S::*camp);
    template <class T>
    QGroupBox* Alegere(const char* nume, const QString& titlu, const QStringList& texte, T S::*camp);

    const TSetariConexiune FLaStart;
    const std::function<void(bool)> FSalveaza;
    std::vector<std::function<void(S&)>> FCitiri; // one for each control
};
