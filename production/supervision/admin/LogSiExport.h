// The two tabs that look into what other programs write: the log of the workstations' actions, and the orders that the
// outside service refused.
#pragma once

#include "production/supervision/admin/PanouAdmin.h"

class QComboBox;
class TListaSQL;

// The newest rows of a year's log that pass the filter, which the server applies.
class TPanouLog : public TPanouAdmin {
public:
    TPanouLog(TNVConnection& con, const QString& fisierIni);

    void Deschide() override;
    void LimbaSchimbata() override;
    void SalveazaColoane() override;

protected:
    void showEvent(QShowEvent* eveniment) override; // the first one loads this year

private:
    void RefreshLog();

    QComboBox* const cbxAnLog;
    TListaSQL* const dbgfLog;
    QString FLog_FiltruCuParam;
    QVariantList FLog_Param;
};

// An order whose status is set back to 0 is sent again by the exporter.
class TPanouEroriExport : public TPanouAdmin {
public:
    TPanouEroriExport(TNVConnection& con, const QString& fisierIni);

    void LimbaSchimbata() override;
    void SalveazaModificarile() override;
    void SalveazaColoane() override;

private:
    void Cauta();
    void CompleteazaInJos(); // copies the status into the next row

    TListaSQL* const dbgfErrExportWndCode;
};
