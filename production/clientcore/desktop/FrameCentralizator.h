// Summary sheets: above their list with summed counters, below the members (orders or production cycles) of the sheet on
// which the user stands. A sheet's counters are computed again when they are older than ten minutes.
//
//     auto* centr = new TFrameCentr(this);
//     centr->Initializare(dm, TTipCentr::Comezi, dm.FisierIni());
//     centr->InitAndOpenListaCentr();
//     ...
//     centr->SaveSettings();  // before it ends
//
// Errors of the server reach the caller; those of the user's clicks go through Attempt, those of the frame's timer to the log.
#pragma once

#include "platform/data/DataSource.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/desktop/RanduriEditate.h"

#include <QHash>
#include <QSet>
#include <QTimer>
#include <QWidget>

class QSplitter;
class TDBGrid;
class TDBGridFilter;
struct TGridCell;

class TFrameCentr : public QWidget {
public:
    explicit TFrameCentr(QWidget* parinte = nullptr);
    ~TFrameCentr() override;

    void Initializare(TDataModuleTalvikClient& dmTalvikC, TTipCentr tip, const QString& fisierSetari); // once
    void InitAndOpenListaCentr(); // with height and order as they were left; starts the ten minutes. Once open: nothing
    void OpenListaCentr();
    void SaveSettings();
    void Ascunde(); // posts what is being edited; the timer rests until the next RefreshSauRecalculeazaCentralizator
    void TraduceTitlurile(); // of both grids' columns, after a change of language

    void DeschideCentralizator(int numar); // shows its members; a number without sheet shows none
    void RefreshSauRecalculeazaCentralizator();
    void RecalculeazaCentralizator();
    void SalveazaModificarile();   // posts what is being edited
    void ReincarcaCentralizator(); // posts what is being edited and reads both tables again

    void RefaceReadOnly_Centr(); // the user who is logged in may edit the columns that his row of the users table names
    void SeteazaReadOnly();

    int AdaugaCentralizator(TDateTime dataExec); // answers the new sheet's number
    // Into the selected sheet; nothing when it is there already. One that stands on another sheet raises.
    void AdaugaCicluProd(int codCicluP);
    void AdaugaComanda(int codUnicComanda, int codUnicOferta, const QString& numeFisier);

    // Called before the user's own steps: connects anew when the connection has been given up after an error, or raises.
    std::function<void()> Conecteaza = [] {};

    TDBGridFilter& dbgfListaCentr() const { return *FdbgfListaCentr; }
    TDBGrid& dbgCentr() const { return *FdbgCentr; }
    TSqlQuery& uqListaCentr() const { return *FuqListaCentr; }
    TSqlQuery& uqCentr() const { return *FuqCentr; }

private:
    TSqlQuery& Campuri() const; // the kind's column list
    QString ColoanaCod() const { return FTip == TTipCentr::Comezi ? "CodUnicComanda" : "CodCicluProd"; }
    QString Sectiune(const char* nume) const { return nume + QString::number(int(FTip)); }
    QString TabelCentr() const;
    QString TabelNumar() const;
    // The sheet in the first row of that table whose field has this value; 0 without one.
    int FoaiaCu(const QString& tabel, const QString& camp, int valoare) const;
    void VerificaFaraMembri() const; // the current sheet; raises when it has any
    [[noreturn]] void Refuza(const QString& text, int numar) const;
    bool SeEditeaza() const;
    void CitesteContoare();
    void PuneTitlurile(TDBGrid& grid) const;
    void CineAModificat();
    void AdaugaMembru(int cod, const std::function<void()>& completeaza);
    void DeseneazaContor(const TGridCell& cell);
    void LaTimer();

    TDataModuleTalvikClient* FdmTalvikC = nullptr;
    TTipCentr FTip = TTipCentr::Comezi;
    QString FFisierSetari;
    int FNumarCentr = 0;
    int FNrIncercariRefresh = 0; // ticks that have waited for an edit to end
    bool FFrameVisible = false;  // the timer works only for a frame in use
    // Columns of the sheets by name in lower case: those that the program computes, and those shown as a part of a total.
    QSet<QString> FCuSursa, FContoare;
    QHash<QString, QString> FDescrieri; // their captions

    std::unique_ptr<TRanduriEditate> FuqListaCentr, FuqCentr;
    TDataSource FdsCentr;
    QTimer TimerRecalc;

    QSplitter* FSplitter;
    TDBGridFilter* FdbgfListaCentr;
    TDBGrid* FdbgCentr;
};
