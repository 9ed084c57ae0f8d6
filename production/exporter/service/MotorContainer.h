// The design engine of one data container as the exporter runs it: in log mode, with its local and production databases.
#pragma once

#include "production/exporter/ModulDateNVTalvik.h"

#include <QDateTime>

class TNVEngine;
class TNVTrsEngineV2;

// The archive of a container as it was when its engine started.
struct TDateBD {
    QString NameOfDB; // full path
    QDateTime AgeOfDB;

    bool operator==(const TDateBD&) const = default;
};

// Owns the engine, and is what its production module knows of it.
class TMotorContainer final : private IGazdaDateNVTalvik {
public:
    explicit TMotorContainer(const QString& container); // below the program's data root; nothing is connected yet
    ~TMotorContainer() override;

    // Connects both databases, creating and upgrading their tables. Throws when the server cannot be used.
    void Conecteaza();

    TNVEngine& Engine() const { return *FNVEng; }
    TDateNVTalvik& Productie() const { return *FProductie; } // REQUIRES Conecteaza
    TSqlConnection& DateLocale() override;                   // REQUIRES Conecteaza
    bool ArhivaDeschisa() const;                             // the container's archive is open
    bool ArhivaSchimbata() const;                            // its folder holds another one now, or a changed one

private:
    TSetariDateCDS& SetariDateLoc() override;
    const TNVTrsStringsV2& RS() override;
    QString MySQLDefaultEngine() override;
    bool MySQLEngineChanged() override;
    void ActualizeazaMySQLTableEngine(const QStringList& tabele) override;
    void ShowMessage(const QString& text) override;
    void ShowMessageActualizare(const QString& text) override;
    void RaporteazaProgres(const QString& text) override;
    void InchideFortat() override;

    void ReconecteazaOSinguraData();
    TDateBD ArhivaDinFolder() const;

    bool FPoateReconecta = true;
    TDateBD FDateBD;
    std::unique_ptr<TNVTrsEngineV2> FTrsEng;
    std::unique_ptr<TNVEngine> FNVEng;
    TDateNVTalvik* FProductie = nullptr; // the engine's
};
