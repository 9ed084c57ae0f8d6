// The base of the administration's panels that work on the database. The main window hosts them; they stay disabled, and
// ask nothing of the server, until the administrator has logged in.
#pragma once

#include "production/clientcore/FunctiiNVTalvik.h"

#include <QWidget>

class TPanouAdmin : public QWidget {
public:
    // The connection outlives the panel.
    TPanouAdmin(TNVConnection& con, const QString& fisierIni) : FNVConn(con), FFisierIni(fisierIni) {}

    virtual void Deschide() {} // after the login
    virtual void LimbaSchimbata() = 0;
    virtual void SalveazaModificarile() {} // posts a pending edit; when that raises, the edit stays
    virtual void SalveazaColoane() = 0;

protected:
    TNVConnection& FNVConn;
    const QString FFisierIni;
};
