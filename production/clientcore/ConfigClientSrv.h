// The named screen configurations of the web shop-floor client. Choosing one configures the data module for its post.
#pragma once

#include "production/clientcore/ConfiguratiiNumite.h"

class TDataModuleTalvikClient;

struct TConfigEcranClient {
    int Post = 0;
    QString FormaXML; // panel layout
    int BufferFerIntrePosturi_NrPost = 0;
    QString BufferFerIntrePosturi_Statie;
    QString PrefixModifText20;
    QString FisierSunetOK;
    bool DoiUtilizatoriSimultan = false;
    QString Urmarire_PosturiFinalFer, Urmarire_PosturiFinalAcc; // one post a line
    bool Urmarire_ListaOf = false;
    bool Urmarire_ListaDesenFer = true;
    bool Urmarire_DetaliiFer = false;
    bool Urmarire_ListaAcc = false;
    bool RaportOpti_RaportSecundar = false;
};

// Its fields are those of the selected configuration; selecting writes them.
class TConfigClientSrv : public TConfiguratiiNumite, public TConfigEcranClient {
public:
    explicit TConfigClientSrv(TDataModuleTalvikClient& dmTalvikC); // reads the lists; nothing is selected

    TSqlQuery& uqConfigClient() { return FQuery; }

private:
    void Preia() override;
    void Goleste() override;

    TDataModuleTalvikClient& FdmTalvikC;
};
