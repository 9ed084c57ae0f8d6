// A whole configuration table, edited in a grid: the base of the editors of users, posts, summary columns and handheld
// configurations.
#pragma once

#include "platform/data/DataSource.h"
#include "production/clientcore/desktop/RanduriEditate.h"
#include "production/supervision/admin/PanouAdmin.h"

class QLabel;
class TColoanePastrate;
class TDBGrid;
class TGridColumn;

class TEditorTabel : public TPanouAdmin {
public:
    void Deschide() override;
    void LimbaSchimbata() override;
    void SalveazaModificarile() override;
    void SalveazaColoane() override;
    void Reincarca(); // reads the rows again

protected:
    struct TTabel {
        const char* Grid; // object name
        QString TNVTalvikTableNames::*Nume;
        QString Ordine, Cheie;
        QString Cod;      // by which people tell the rows apart: never empty, and no two rows have the same
        QString NrPost{}; // holds the number of one of the plant's posts; empty: no column does
    };
    TEditorTabel(TNVConnection& con, const QString& fisierIni, const TTabel& tabel);

    virtual void VerificaCodul(const QString&) {}   // of a row to be stored; raises when it can't be one
    virtual void PregatesteColoana(TGridColumn&) {} // gives it its editor, each time the columns are made
    virtual void EditeazaCelula(TField& camp);      // the "…" of a cell was pressed: edits its text in a dialog
    QLayout* TitluCuNavigator(const char* nume, const QString& titlu); // with the buttons that insert and delete
    void hideEvent(QHideEvent* eveniment) override;                    // its tab is left: stores what was typed

    TRanduriEditate uq;
    TDataSource FSursa{&uq};
    TDBGrid* const FGrid;

private:
    void PregatesteColoanele();
    void VerificaRandul(); // before it is posted
    QString TitluCod() const;

    QString TNVTalvikTableNames::*const FNumeTabel;
    const QString FCod, FNrPost;
    TColoanePastrate* const FColoane;
    QLabel* FTitlu = nullptr; // without one the panel is a tab, which has a title of its own
};

// The configurations of the handheld scanners.
class TEditorConfigGestMob : public TEditorTabel {
public:
    TEditorConfigGestMob(TNVConnection& con, const QString& fisierIni);
};
