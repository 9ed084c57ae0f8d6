// The named configurations of the handheld scanners: a post number and a set of options.
#pragma once

#include "production/clientcore/ConfiguratiiNumite.h"
#include "production/clientcore/NVTalvikConst.h"

class TDataModuleTalvikClient;

class TConfigGestMob : public TConfiguratiiNumite {
public:
    explicit TConfigGestMob(TDataModuleTalvikClient& dmTalvikC); // reads the lists; nothing is selected

    int Post = 0; // written by selecting a configuration; 0: the connection settings' one
    const TSetOfOptiuniGestMob& Optiuni() const { return FOptiuni; }

    TSqlQuery& uqConfigGestMob() { return FQuery; }

private:
    void Preia() override;
    void Goleste() override;

    TSetOfOptiuniGestMob FOptiuni;
};
