// The named configurations of the handheld scanners: a post number and a set of options.
#pragma once

#include "production/clientcore/NVTalvikConst.h"

#include <QString>
#include <QStringList>
#include <memory>

class TDataModuleTalvikClient;
class TSqlQuery;

class TConfigGestMob {
public:
    explicit TConfigGestMob(TDataModuleTalvikClient& dmTalvikC); // reads the lists; nothing is selected
    ~TConfigGestMob();

    const QStringList& ListaCoduri() const { return FListaCoduri; }     // of the selectable rows, by name
    const QStringList& ListaDenumiri() const { return FListaDenumiri; } // their names, side by side
    void RefreshListeCodDen();
    void RefreshConfiguratie();

    const QString& CodConfig() const { return FCodConfig; } // empty: none
    void SetCodConfig(const QString& cod);
    QString DenConfig() const;
    void SetDenConfig(const QString& denumire);

    int Post = 0; // 0: the registry's
    const TSetOfOptiuniGestMob& Optiuni() const { return FOptiuni; }

    TSqlQuery& uqConfigGestMob() const { return *FuqConfigGestMob; }

private:
    TDataModuleTalvikClient& FdmTalvikC;
    std::unique_ptr<TSqlQuery> FuqConfigGestMob;
    QString FCodConfig;
    QStringList FListaCoduri, FListaDenumiri;
    TSetOfOptiuniGestMob FOptiuni;
};
