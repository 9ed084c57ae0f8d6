// The start-up of the local database once it is connected: the checks, the conversions of older databases, the missing
// tables, the upgrade pass, and what the engine then reads from it.
#pragma once

#include "platform/base/DateTime.h"

#include <QStringList>

class TDateLoc;
class TSqlConnection;

// Lives for one TDateLoc::Conecteaza. Every step finds out for itself what is left to do, so the next start completes one
// that was interrupted.
class TPornireDateLoc {
public:
    explicit TPornireDateLoc(TDateLoc& dateLoc);

    bool VersiuneaEsteAcceptata(); // a new database, or one of this major version; tells the user of a newer one
    bool EsteBazaDeProiectare();   // and not, for instance, the production database
    void Ruleaza();

private:
    void PregatesteTabelele();
    void AscundeMesajul() const;
    bool AreRanduri(const QString& tabel) const;
    void RedenumesteTabeleleVechi();
    void CompleteazaSetarileNoi();
    void ConvertesteLaUnicode();
    void ConvertesteTabelulLaUnicode(const QString& tabel);
    void StabilesteMotorMySQL();
    void CreeazaTabeleleLipsa();
    void CreeazaTabeleleOfertelor();
    void CreeazaSetariMasini();
    void CreeazaResturiOpti();
    void PreiaFisiereleVechi();
    void StergeFisiereleCDS() const;
    void CitesteSetarile();
    void PregatesteCampurileSup();
    void RefaceListele();

    TDateLoc& FDateLoc;
    TSqlConnection& FCon;
    TDateTime FAzi; // by the server's clock
};
