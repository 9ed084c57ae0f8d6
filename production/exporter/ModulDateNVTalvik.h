// The production database of one design engine: finds it beside the design database, creates and upgrades its tables, and
// answers the engine's questions about production. The only writer of the production schema in the whole system.
#pragma once

#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "production/clientcore/ListaTabeleServer.h"
#include "production/clientcore/NVTalvikConst.h"

#include <QStringList>
#include <functional>
#include <memory>

class TDataSet;
class TNVTrsStringsV2;
class TSetariDateCDS;
class TSqlConnection;
class TSqlTable;
struct TContextTabele;
struct TTabelNVTalvik;

// What the module needs of the engine that owns it. Everything outlives the module.
class IGazdaDateNVTalvik {
public:
    virtual ~IGazdaDateNVTalvik() = default;
    virtual TSqlConnection& DateLocale() = 0; // the design database's connection; reaches the production tables too
    virtual TSetariDateCDS& SetariDateLoc() = 0;
    virtual const TNVTrsStringsV2& RS() = 0;
    virtual QString MySQLDefaultEngine() { return u"InnoDB"_s; }
    virtual bool MySQLEngineChanged() { return false; }
    virtual void ActualizeazaMySQLTableEngine(const QStringList& tabele) { Q_UNUSED(tabele); }

    virtual void ShowMessage(const QString& text) = 0;
    virtual void ShowMessageActualizare(const QString& text) { ShowMessage(text); } // the program is too old
    virtual void RaporteazaProgres(const QString& text) { Q_UNUSED(text); }
    virtual void InchideFortat() {} // the data needs another hand: the engine has to stop
};

class TDateNVTalvik : public IDateNVTalvik {
public:
    // Connects: creates what is missing and upgrades what is old. Server errors go to the caller.
    // fataCD_AscundeMesajDacaSePoate: called after the checks and after an upgrade, so that a window hides its progress.
    explicit TDateNVTalvik(IGazdaDateNVTalvik& gazda, std::function<void()> fataCD_AscundeMesajDacaSePoate = {});
    ~TDateNVTalvik() override; // saves the production settings

    // A production database exists and passed the checks. An older one is upgraded and usable from the next connection on.
    bool BazaTalvikExista() const override { return FswBazaTalvikExista; }
    const TNVTalvikTableNames& TblNames() const { return FTblNames; }
    const QString& SQL_DB() const override { return FLoc.Prefix; }
    const QString& Database() const { return FLoc.BazaDeDate; }
    TSetariDateCDS* SetariNVTalvik() const { return FSetariNVTalvik.get(); } // null without a production database

    bool TableExists(const QString& nume, bool listaProaspata = false) override; // by qualified name
    void TableExistsReset() { FTabele.Reseteaza(); }
    TDateTime DataDePeServer();

    // Year and week tables of a date: makes the missing ones.
    void SeteazaNumeTabele_An(TDateTime data);
    void SeteazaNumeTabele_Saptamana(TDateTime data);
    QString NumeTabelFerestreAn(int an) const override;
    QString NumeTabelProfileAn(int an) const override;
    QString CreazaNumeTabelX_An(const QString& nume, TDateTime data) const { return NumeTabelAn(nume, data); }
    QString CreazaNumeTabelX_Saptamana(const QString& nume, TDateTime data) const {
        return NumeTabelSaptamana(nume, data);
    }

    // Questions about production data; nothing is found while the database is not usable.
    bool OfertaExista(const QString& idUnicOferta) override;
    // Codes of this year's and last year's profiles that meet the condition, which the caller builds from an order's own
    // identifiers.
    QStringList CompleteazaCoduriBareCuFiltru(const QString& filtru, const QVariantList& parametri = {}) override;
    QString FldPostInex(const TDataSet& ds, const QString& sufix) const; // missing "Post<i>" + sufix, joined with ","

    // Maintenance.
    void StergeOfertaDinTALVIK(const QString& idUnicOferta, TDateTime dataTabelOferta);
    void GolesteDatePostProductie(TDateTime dataStart); // texts and pictures of that week and the ones before it
    void MarcheazaCicluProdLaComenzi(int codCiclu, const QString& coduriComenzi); // "201,203"
    bool DropTable(const QString& tableName);
    bool RenameTable(const QString& oldTableName, const QString& newTableName);
    void SetPostgreSQL_Without_OIDS();

private:
    void Conectare_NVTalvik();
    bool VersiuneTalvikCompatibila();
    void ActualizeazaTabelele();
    void ActualizeazaTabelSiCeleVechi(const TTabelNVTalvik& tabel);
    bool AreColoanelePosturilor();
    void CreeazaDacaLipseste(const TTabelNVTalvik& tabel, const QString& nume, bool listaProaspata);
    TContextTabele Context();
    int CitesteVersiune(); // 0 without a row

    IGazdaDateNVTalvik& FGazda;
    TSqlConnection& FucDL;
    QString FTipServer;
    TLocDateTalvik FLoc;
    int FNrMaxPosturi = 20; // that this container's element tables have columns for
    TNVTalvikTableNames FTblNames;
    TListaTabeleServer FTabele;
    std::unique_ptr<TSqlTable> FutSetariNVTalvik; // below the settings
    std::unique_ptr<TSetariDateCDS> FSetariNVTalvik;
    bool FswBazaTalvikExista = false;
    std::function<void()> FFataCD_AscundeMesajDacaSePoate;
};
