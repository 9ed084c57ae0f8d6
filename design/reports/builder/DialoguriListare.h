// The two dialogs that a host with a user interface may offer to the listing builder, through the hooks of
// TVariabile_DefOchiuri.
#pragma once

#include "design/engine/Dialog.h"

#include <QStringList>

class TComandaCFU;

// The choice of the logo that an offer shows.
class IFormSelectLogo {
public:
    virtual ~IFormSelectLogo() = default;
    virtual void Pregateste() = 0;    // called first
    virtual bool TrebuieAfisat() = 0; // the user must be asked, whatever the defaults
    virtual TModalResult ShowModal() = 0;
    virtual QString SiglaPreselectata() = 0; // name of a logo; empty for none
    virtual void SelecteazaSiglaDupaNume(const QString& Nume) = 0;
    virtual void SelecteazaSiglaDupaNr(int NrUnic) = 0;
    virtual bool AfiseazaSigla() = 0; // a logo is to be shown
    virtual int NrUnicSigla() = 0;
    virtual bool DevineImplicita() = 0; // the choice is to become the default
};

// The choice of the glass types and of the logo for a glass order.
class IFormSetariComandaGeam {
public:
    virtual ~IFormSetariComandaGeam() = default;
    // Replaces the types offered. Comanda is null unless exactly one order is listed.
    virtual void Pregateste(const QStringList& TipuriGeam, TComandaCFU* Comanda) = 0;
    virtual TModalResult ShowModal() = 0;
    virtual bool EsteBifat(const QString& TipGeam) = 0; // the type is to be ordered
    virtual bool AfiseazaLogo() = 0;
    virtual int NrUnicLogo() = 0;
};
