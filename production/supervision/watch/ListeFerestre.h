// The three tabs that list windows straight from the tables of a year: with their glass units, not yet scanned at a
// post, and with their delivery racks.
#pragma once

#include "production/supervision/watch/Vedere.h"

class TKSComboBox;
class TListaSQL;

// A choice and a refresh button above a list.
class TVedereLista : public TVedere {
public:
    void LimbaSchimbata() override;
    void SalveazaModificarile() override;
    void ScrieSetari(TRegistru& registru) override;

protected:
    // Takes the list over.
    TVedereLista(const TLegaturiWatch& legaturi, const QString& eticheta, const char* numeAlegere, TListaSQL* lista);

    virtual void Reimprospateaza() = 0;
    // Opens the list with last year's and this year's windows within its maximum; a year without tables has none. The
    // select leaves out its first word.
    void DeschidePeDoiAni(const std::function<QString(TDateTime an)>& select, const QVariantList& perechi = {});

    TKSComboBox* const FAlegere;
    TListaSQL* const FLista;
};

// Windows in work, one row for each of their glass units.
class TVedereFerCuTerm : public TVedereLista {
public:
    explicit TVedereFerCuTerm(const TLegaturiWatch& legaturi);

private:
    void Reimprospateaza() override;
};

// Windows that the chosen post has not read.
class TVedereFerNescanate : public TVedereLista {
public:
    explicit TVedereFerNescanate(const TLegaturiWatch& legaturi);

    void CitesteSetari(const TRegistru& registru) override;
    void LimbaSchimbata() override;
    void ScrieSetari(TRegistru& registru) override;

private:
    void Reimprospateaza() override;
    void NumestePosturile();
};

// The windows of a year, whose delivery rack the supervisor may change.
class TVedereRastele : public TVedereLista {
public:
    explicit TVedereRastele(const TLegaturiWatch& legaturi);

    void CitesteSetari(const TRegistru& registru) override;
    void Arata() override;

private:
    void Reimprospateaza() override;
};
