// A data grid with a filter row above it: the panel in which the production programs show every larger list.
//
// Numbers and dates have two editors per column, from and to; texts a button with the kind of comparison and an editor.
// Enter applies, Escape clears; the filter of a hidden column waits until the column is back. A click on a title sorts,
// with Ctrl by several columns.
//
//     filter->SetCDS(&uqOferte);
//     filter->SetFiltrareLocalaPeCDS(false); // the owner filters on the server:
//     filter->InainteDeFiltrare = [this](TDBGridFilter&, const QString&, const QString& filtruCuParam,
//                                        const QVariantList& param, bool&) { ... };
//     filter->Open();
#pragma once

#include "production/clientcore/desktop/ColumnFilter.h"
#include "production/clientcore/desktop/KSDBGrid.h"

#include <QWidget>

class TSqlDataSet;

// The dataset is not owned. Events of the grid are set on DBGrid() itself; only OnTitleClick belongs to the panel.
class TDBGridFilter : public QWidget {
public:
    explicit TDBGridFilter(QWidget* parent = nullptr);
    ~TDBGridFilter() override;

    TKSDBGrid& DBGrid() const;
    TDataSet* CDS() const; // null without one
    void SetCDS(TDataSet* ds);
    TSqlDataSet* uDS() const; // the dataset when its rows come from a database, else null

    // Opens dataset and grid; editors keep their texts when the grid was open. With OpenWithColumnsRebuild (at start) the
    // columns are made anew from the fields. What the dataset raises is passed on.
    void Open();
    void Open2(bool withColumnsRebuild);
    void Close();
    bool Active() const;
    void SetActive(bool v);
    bool OpenWithColumnsRebuild() const;
    void SetOpenWithColumnsRebuild(bool v);
    void SetDeleteColumnNames(bool v); // opening empties titles and display labels
    // The owner has restored the saved columns; opening clears it.
    bool SetariRefacute() const;
    void SetSetariRefacute(bool v);

    // ---- Filter ----
    bool FilterVisible() const; // at start
    void SetFilterVisible(bool v);
    void SetOnlySimpleFilter(bool v); // one editor per column
    void SetFiltruAvansat(bool v);    // a line for a filter expression of one's own
    void SetInstantFilter(bool v);    // filters at every change
    void SetButtonFilterText(const QString& v);

    void AplicaFiltru();
    void SeteazaCDS() { AplicaFiltru(); }
    void AnuleazaFiltru(); // empties all editors and filters again
    void ReaplicaFiltru(); // for a refresh: as the editors say now, but what was cancelled stays so

    bool FiltrareLocalaPeCDS() const; // at start: the condition becomes the dataset's own filter
    void SetFiltrareLocalaPeCDS(bool v);
    void SetFiltrareFormatSQL(bool v); // dates and alias for a server also in the local filter
    void SetTableSQLAlias(const QString& v);
    void SetTipServerSQL(const QString& v); // "SQLite" knows no national texts

    // Fixed conditions joined to the local filter; setting one applies it at once.
    QString FiltruSuplimentar() const;
    void SetFiltruSuplimentar(const QString& v);
    QString FiltruSuplimentar2() const;
    void SetFiltruSuplimentar2(const QString& v);
    void SeteazaFiltreSuplimentare(const QString& filtru1, const QString& filtru2);

    void SeteazaData(int luna, int an, const QString& fieldName); // that month in a date column's editors
    void DeseteazaData(const QString& fieldName);

    // "param" holds pairs: the number that names a parameter in filtruCuParam, and its value. Only filtruCuParam may go to a
    // server; the literal text serves the dataset's own filter.
    std::function<void(TDBGridFilter&, const QString& filtru, const QString& filtruCuParam, const QVariantList& param,
                       bool& swFiltreazaCDS)>
        InainteDeFiltrare;
    std::function<void(TDBGridFilter&, const QString& filtru, const QString& filtruCuParam, const QVariantList& param)>
        DupaFiltrare;
    // Runs what reads the list of an owner that filters on the server. When the server refuses, the filter is cancelled: the
    // next refresh reads the list without it.
    void CitesteDePeServer(const std::function<void()>& citeste);

    // ---- Largest number of rows that the owner loads ----
    int NrArticoleMax() const;
    void SetNrArticoleMax(int v);
    void SetArticoleMaxText(const QString& v);
    void VerificaArticoleMax(); // shows the red box when the dataset holds that many; called after loading
    std::function<void()> DupaSchimbareArticoleMax; // the user typed another number

    // ---- Order ----
    QString IndexFieldNames() const; // "A;B"
    void SetIndexFieldNames(const QString& fields);
    QString IndexName() const; // of a table in memory
    void SetIndexName(const QString& v);
    void OrderBy(const QString& colName) { SetIndexFieldNames(colName); }
    // Sorts rows of a database by fields that cannot be sorted here (memos, pictures): by a statement of the owner's.
    std::function<void(TDBGridFilter&, TSqlDataSet&, const QString& indexFields)> OnOrderDataSet;

    // ---- Columns ----
    void HideColumn(const QString& colName);       // for good: the user's list leaves it out
    QString GetUserHidenColumns() const;           // field names, ","
    void SetUserHidenColumns(const QString& list); // shows all others
    void AlegeColoane();                           // opens the list in which the user chooses columns

    // ---- Editing and focus ----
    void EnableEditing();
    void DisableEditing(bool showRowSelection);
    void DisableEditingWithInstantFilter(bool allowCopy); // cells can still be entered to copy
    bool FocusPePrimaCasuteDeFiltru();                    // false when there is none to type into
    void Focus_edtCondJ(const QString& fieldName);

protected:
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    struct TPrivate;
    std::unique_ptr<TPrivate> d;
};
