// The named screen configurations of the web shop-floor client. Choosing one configures the data module for its post.
#pragma once

#include <QString>
#include <QStringList>
#include <memory>

class TDataModuleTalvikClient;
class TSqlQuery;

class TConfigClientSrv {
public:
    explicit TConfigClientSrv(TDataModuleTalvikClient& dmTalvikC); // reads the lists; nothing is selected
    ~TConfigClientSrv();

    // The selectable rows in the order of their names: codes and names side by side. Preview-only rows are left out.
    const QStringList& ListaCoduri() const { return FListaCoduri; }
    const QStringList& ListaDenumiri() const { return FListaDenumiri; }
    void RefreshListeCodDen();
    void RefreshConfiguratie(); // reads the table again and selects the current code anew

    const QString& CodConfig() const { return FCodConfig; } // empty: none
    void SetCodConfig(const QString& cod);                  // an unknown or preview-only code selects none
    QString DenConfig() const;
    void SetDenConfig(const QString& denumire);

    // The selected configuration, written by SetCodConfig alone.
    int Post = 0;
    QString FormaXML; // panel layout
    int BufferFerIntrePosturi_NrPost = 0;
    QString BufferFerIntrePosturi_Statie;
    QString PrefixModifText20;
    QString FisierSunetOK;
    bool DoiUtilizatoriSimultan = false;
    QString Urmarire_PosturiFinalFer, Urmarire_PosturiFinalAcc; // one post a line
    bool Urmarire_ListaOf = false, Urmarire_ListaDesenFer = true, Urmarire_DetaliiFer = false,
         Urmarire_ListaAcc = false;
    bool RaportOpti_RaportSecundar = false;

    TSqlQuery& uqConfigClient() const { return *FuqConfigClient; }

private:
    TDataModuleTalvikClient& FdmTalvikC;
    std::unique_ptr<TSqlQuery> FuqConfigClient;
    QString FCodConfig;
    QStringList FListaCoduri, FListaDenumiri;
};
