// The two tabs of summaries: a summary frame, and beside it the orders or production cycles that no summary holds yet,
// with the buttons that start a summary and add or remove its rows. A user without the right sees the frame alone.
#pragma once

#include "production/supervision/watch/Vedere.h"

class QBoxLayout;
class QSplitter;
class TFrameCentr;
class TListaSQL;

class TVedereCentralizator : public TVedere {
public:
    void CitesteSetari(const TRegistru& registru) override;
    void Arata() override;
    void Ascunde() override;
    void LimbaSchimbata() override;
    void SalveazaModificarile() override;
    void ScrieSetari(TRegistru& registru) override;

protected:
    // What differs between the two, beside their statements.
    struct TFel {
        TTipCentr Tip;
        const char *Frame, *Candidati; // object names
        QString CampCod;               // of a sheet's row
        QString IntrebareStergere;     // with %1 for that code
        QString ValoareLatime;         // keeps the candidates' width; empty: neither width nor layout is kept
        int Latime;                    // at first
    };
    TVedereCentralizator(const TLegaturiWatch& legaturi, const TFel& fel);

    virtual QString SQLCandidati() const = 0;
    virtual void AdaugaCandidatul(const TDataSet& candidat) = 0;
    void Adauga(const std::function<void()>& adauga); // runs it when a summary is selected

    TFrameCentr* const FCentr;
    QBoxLayout* FButoane = nullptr; // add and remove

private:
    void CentralizatorNou();
    void Sterge();
    void Reimprospateaza();

    const TFel FFel;
    TListaSQL* const FCandidati;
    QWidget *FPanouSus = nullptr, *FPanouCandidati = nullptr;
    QSplitter* FImpartire = nullptr;
    int FLatimeCandidati = 0; // until the tab is first shown
};

class TVedereCentrComenzi : public TVedereCentralizator {
public:
    explicit TVedereCentrComenzi(const TLegaturiWatch& legaturi);

private:
    QString SQLCandidati() const override;
    void AdaugaCandidatul(const TDataSet& candidat) override;
};

class TVedereCentrCicluri : public TVedereCentralizator {
public:
    explicit TVedereCentrCicluri(const TLegaturiWatch& legaturi);

private:
    QString SQLCandidati() const override;
    void AdaugaCandidatul(const TDataSet& candidat) override;
    void AdaugaDupaNumar();
};
