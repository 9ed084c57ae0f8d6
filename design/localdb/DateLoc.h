// The engine's local database: a SQLite file or one database on a server, with offers, orders, clients, users, stock and
// machine settings. Other programs, older and newer, share it, so names and kinds of its columns are a format.
// schema/ holds the tables as data and the start-up, queries/ what the engine asks of them.
#pragma once

#include "KSComponents/data/FunctiiSQL.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/Enumerari.h"
#include "design/reports/tables/LegaturaRaport.h"
#include "platform/sql/SqlCommand.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlProcedure.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"

#include <QSet>
#include <functional>
#include <memory>
#include <optional>

class TNVEngine;
class TNVTrsStringsV2;
class TSetariDateCDS;
class TVariabile_NV;
struct TDefinitieTabel;

// Where the local database is, as "Local.INI" tells it or a caller in its place.
struct TDateConexiuneServerSQL {
    bool FolosesteAcesteDateDeConexiune = false; // this record counts, not "Local.INI"
    QString ServerType{}, DataBase{}, HostName{}, UserName{};
    QString PortNum{}; // "7000,7001,5432": the ports to knock, then the server's
    QString Password{};
    bool SSL = false;
    QString SSLMode{}, SSLCACert{};
    bool SSLTrustServerCert = false;
};

// The kinds of table that have extra fields.
enum class TTipTabelDateLoc { Oferte, Comenzi, ComenziEx };

// Which offers a list shows, and how.
struct TSelectieOferte {
    QString Filtru{};         // an SQL condition
    QVariantList Parametri{}; // of the condition: name, value, name, value ...
    QString ListaCampuri{};   // empty: the usual columns
    bool swCuCampuriSup = false;
    int NrMaxArticole = 0; // 0: all rows
    QString OrderBy{};
    int Offset = 0; // rows to skip; counts only with an order
};

// What preparing a list of offers has worked out.
struct TTexteListaOferte {
    QString ListaCampuri; // the columns selected
    QString SQLTotal;     // counts the rows of all pages; takes the list's parameters
};

// A user's saved filters (tables in their stored form) and the conditions always applied to his lists.
struct TFiltreUtilizator {
    QByteArray Oferte, Comenzi, ComenziEx;
    QString FiltruObligOferte, FiltruObligComenzi, FiltruObligComenziEx;
};

// Owned by one engine and used on its thread only. Server errors are raised as ESqlError unless a method says otherwise.
// The methods "SeteazaSQLQuery…" give a query its text and leave it closed. The methods "SalveazaInStream…" return the
// bytes of blob columns, and nothing when there is no such row.
class TDateLoc {
public:
    TDateLoc();
    ~TDateLoc(); // saves the settings table
    TDateLoc(const TDateLoc&) = delete;
    TDateLoc& operator=(const TDateLoc&) = delete;

    // ---- Connections and the datasets on them ----

    TSqlConnection ucDL;           // the local database
    TSqlConnection ucDLUpdateOpti; // a second connection to it, for marks that others must see at once

    TSqlQuery uq{&ucDL}, UniQuery1{&ucDL};                                // for anybody, for the moment
    TSqlCommand uSQL{&ucDL}, UniSQL1{&ucDL};                              // likewise
    TSqlQuery UniQuery1FR{&ucDL}, UniQuery2FR{&ucDL}, UniQuery3FR{&ucDL}; // for report templates and scripts
    TSqlQuery uqSetariDateLoc{&ucDL}, uqUsers{&ucDL}, uqUserSettings{&ucDL}, uqActiuni{&ucDL};
    TSqlQuery uqClienti2{&ucDL}, uqClienti2_2{&ucDL}, uqDealer{&ucDL};
    TSqlQuery uqLogo{&ucDL}, uqLogo2{&ucDL}, uqIntInc{&ucDL}; // uqLogo2: without the pictures
    TSqlQuery uqDepozitZonal{&ucDL}, uqCentruProductie{&ucDL}, uqFurnizorTermopan{&ucDL}, uqListaDiverse1{&ucDL},
        uqLabelType{&ucDL}, uqTipuriFerestre{&ucDL};
    TSqlTable utVariabile{&ucDL}, utSchimbCodGestiune{&ucDL}, utCoduriExProfile{&ucDL}, utVerDateLoc{&ucDL};
    TSqlTable utCampuriSupOfCom{&ucDL}; // the extra fields; edits wait for ActualizeazaToateTabeleleCuCampuriSupOfCom
    TSqlQuery uqOferteB{&ucDL}, uqListaOferte{&ucDL}, uqTabelSursaOferta{&ucDL};
    TSqlQuery uqComenzi2{&ucDL}, uqComenziEx2{&ucDL}, uqComenziB{&ucDL};
    TSqlTable utStocProfile{&ucDL}, utStocProfileResturi{&ucDL}; // bars and remnants
    TSqlTable utStoc{&ucDL}, utGrupeSertarRest{&ucDL}, utSetariCNCDeb{&ucDL};
    TSqlQuery uqMiscari{&ucDL}, uqOptimizari{&ucDL}, uqSetariOptiProfile{&ucDL};
    TSqlProcedure uspUSP_ValidareCodIntern{&ucDL};
    TKSClientDataSet vtListaOferte{u"vtListaOferte"_s}, cdsTemp{u"cdsTemp"_s};

    TLegaturiRaport FLegaturiRaport;                // the datasets that report templates see
    std::unique_ptr<TSetariDateCDS> FSetariDateLoc; // the settings table; null until Conecteaza has succeeded

    // ---- Set by the caller before Conecteaza ----

    TDateConexiuneServerSQL DateConexiuneServerSQL;
    std::function<void()> FFataCD_AscundeMesajDacaSePoate; // the start-up has no more need of the splash message
    bool swSeExportaPeAltServer = false;                   // tables are made for another database: no companions

    // ---- Set by the module ----

    QString FDatabase;                         // the database's name, or the path of the SQLite file
    QString FSQL_NOW;                          // the server's expression for the current time
    QString FSQL_DB;                           // prefix of qualified table names
    QString FSQL_CACHE;                        // stands behind "SELECT"; empty on all servers
    QString FMySQLDefaultEngine = u"MyISAM"_s; // storage engine of new MySQL tables
    bool FMySQLEngineChanged = false;          // this start has converted the tables to it
    // The dated and numbered tables in use, and the dates that they were chosen for.
    QString FsNumeTabelOferte, FsNumeTabelOferte2, FsNumeTabelConsumElement, FsNumeTabelConsumElementComplet,
        FsNumeTabelElemente, FsNumeTabelComenziEx, FsNumeTabelComenziEx2, FsNumeTabelFerOptiAnterior,
        FsNumeTabelMiscari, FsNumeTabelOptimizari, FsNumeTabelSetariOptiProfile, FsNumeTabelActiuni;
    TDateTime FDataTabelOferta, FDataTabelComenziEx, FDataTabelMiscari, FDataTabelOptimizari;
    QString ListaCampuriComenziFaraBlob, ListaCampuriBlobComenzi; // the columns of "Comenzi", joined by ","

    // ---- Connecting (DateLoc.cpp) ----

    // Connects, falling back to the SQLite file, creates and upgrades the tables and reads the settings. When no database
    // can be used, ucDL stays closed and the engine is forced to close. Called once.
    void Conecteaza(TNVEngine& engine, bool swObligatoriuSQLMonitor = false, bool AStartCuConectareLaSQLite = false);
    void ucDLUpdateOpti_Connect(); // opens the second connection when it is closed
    // Returns the server's password from "Local" + container + ".psw"; empty without the file.
    static QString ParolaServer(const QString& ARootPath, const QString& AContainer);
    // Takes effect at the next connect to MySQL or PostgreSQL.
    void ConfigureazaSSLHandler(const QString& ACAFilePath, bool ATrustServerCert);
    QString StareCriptareConexiune(); // the TLS version, "necriptat", or empty when it cannot be told
    bool SaMarcatReadUnCommited();    // the settings ask for reading uncommitted rows on SQL Server
    TDateTime DataDePeServer();       // the server's date and time

    // Answers from a cached list of names, without regard to case; the switch reads the list anew.
    bool TableExists(const QString& TableName, bool swListaProaspata = false);
    void TableExistsReset(); // the next question reads the list anew

    void CloseAll();                                   // posts running edits quietly and closes every dataset
    void EmptyFileNameToAll();                         // of the tables in memory
    void Reset_uq();                                   // closes uq and clears its filter, order and keys
    TSqlQuery& uq_Resetat();                           // the same; returns uq
    QString SQL_LENGTH(const QString& expresie) const; // SQL for the length of a value, 0 for Null

    // An offer's or client's identifier as a parameter: 8-bit text on SQL Server, whose indexes need it so.
    void SetParamIDUnicOferta(TSqlParam& AParam, const QString& AIDUnicOferta) const;
    void SetParamIDUnicOfertaInToateRandurile(TSqlParam& AParam, const QString& AIDUnicOferta) const; // array statement
    QVariant ValoareParamIDUnicOferta(const QString& AIDUnicOferta) const;

    // ---- Names of the dated and numbered tables (schema/NumeTabele.cpp) ----

    static QString NumeTabelOferte(TDateTime Data);  // "Oferte_2024"
    static QString NumeTabelOferte2(TDateTime Data); // the offers' files and documents
    static QString NumeTabelConsumElement(TDateTime Data);
    static QString NumeTabelConsumElementComplet(TDateTime Data);
    static QString NumeTabelElemente(TDateTime Data);
    static QString NumeTabelComenziEx(TDateTime Data); // orders whose execution has ended
    static QString NumeTabelComenziEx2(TDateTime Data);
    static QString NumeTabelFerOptiAnterior(TDateTime Data); // elements already optimised
    static QString NumeTabelMiscari(TDateTime Data);         // stock movements: "Miscari_2024_03"
    static QString NumeTabelOptimizari(TDateTime Data);
    QString NumeTabelActiuni(TDateTime Data);       // also remembers when it was asked
    static QString NumeTabelStocProfile(int numar); // "StocProfile01"
    static QString NumeTabelSetariOptiProfile(int numar);
    static QString NumeTabelSursa(TDateTime ADataTabel, TTipListaComanda ATipTabel); // empty for tlNu
    static QString NumeTabelOferte2DinOferte(const QString& nume);
    static QString NumeTabelOferteDinOferte2(const QString& nume);
    static QString NumeTabelComenziEx2DinComenziEx(const QString& nume);
    // 1 January of the name's year; EConvertError for a name without one.
    static TDateTime DataTabelOferteDinNume(const QString& nume);
    static TDateTime DataTabelOferte2DinNume(const QString& nume);
    static TDateTime DataTabelComenziEx2DinNume(const QString& nume);
    static bool DataTabelOferteEcelasi(TDateTime Data1, TDateTime Data2); // the same year

    // Make that year current, also when they return false because its tables are missing.
    bool SeteazaTabelOferte(TDateTime Data, bool swCreazaDacaNuExista);
    bool SeteazaTabelComenziEx(TDateTime Data);

    // ---- Creating tables (schema/Creare.cpp); their definitions stand in schema/TabeleLocale.h ----

    // Creates any local table. Recorded versions that are higher than this program's are lowered first, so that a newer
    // program upgrades the new table.
    void CreateTable(const TDefinitieTabel& def, const QString& sNumeTabel, TSqlConnection& sqlc,
                     TModCreareTabelSQL ModCreare = mctsqlComplet);
    // With the extra fields and, when a second name is given, the documents table.
    void CreateTableOferte(const QString& sNumeTabel, const QString& sNumeTabel2, TSqlConnection& sqlc,
                           TModCreareTabelSQL ModCreare = mctsqlComplet);
    void CreateTableComenziEx(const QString& sNumeTabel, const QString& sNumeTabel2, TSqlConnection& sqlc,
                              TModCreareTabelSQL ModCreare = mctsqlComplet);
    void CreateTableComenzi(const QString& sNumeTabel, TSqlConnection& sqlc,
                            TModCreareTabelSQL ModCreare = mctsqlComplet);
    void CreateTableCodUnicOferta(TSqlConnection& sqlc, TModCreareTabelSQL ModCreare = mctsqlComplet);
    void CreateTableFerOptiAnterior_DacaNuExista(const QString& sNumeTabel);
    void ScrieVersiuneActualaDacaEsteMaiMica();                         // the lowering of the recorded versions
    void ActualizeazaMySQLTableEngine(const QStringList& AListaTabele); // converts them to FMySQLDefaultEngine

    // ---- Any table (schema/TabeleOarecare.cpp) ----

    // These leave the cached list of names as it is.
    bool DropTable(const QString& TableName);
    bool RenameTable(const QString& OldTableName, const QString& NewTableName);
    static bool DropTableInDB(const QString& TableName, TSqlConnection& UniConn);
    static bool DropTableIfExistsInDB(const QString& TableName, TSqlConnection& UniConn); // false when it was not there
    static bool TableExistsInDB(const QString& TableName, TSqlConnection& UniConn);

    // Creates the table with the dataset's fields, or adds those that it lacks; the first fields are its key.
    void CreazaSiActualizeazaTabelSQLDupaCDS(TDataSet& cds, const QString& ANumeTabel, int AKeyFieldCount);
    void SalveazaCDSInTabel(TDataSet& cds, const QString& ANumeTabel); // and inserts all rows
    // The same, but rows whose key is there are updated.
    void SalveazaCDSInTabelCuUpdate(TDataSet& cds, const QString& ANumeTabel, int AKeyFieldCount);

    // Moves the rows of the file in which older versions kept a table into that table and its documents table, all or
    // none, and deletes the file. An error is shown, and the file stays.
    void UmpleSQLDinCDS(const QString& sNumeTabel, const QString& sNumeTabel2 = {}, const QString& AutoIncField = {});

    // The plant's own check of internal codes, a stored procedure.
    bool SeFolosescProceduriStocate() const;
    void CreateProcedureUSP_ValidareCodIntern(TSqlConnection& sqlc); // one that accepts every code
    void InitializeazaProcUSP_ValidareCodIntern();                   // creates it when missing, and prepares the call

    // ---- Extra fields of offers and orders (schema/CampuriSup.cpp) ----

    // Gives one table the columns of the definitions (all, or those edited), with the switch also their new kinds. The error
    // of one definition is shown, and the others go on.
    void ActualizeazaCampuriSupOfCom(const QString& NumeTabel, TTipTabelDateLoc TipTabel, bool swDoarModificarile,
                                     bool swModifyField, TSqlConnection& sqlc);
    void ActualizeazaToateTabeleleCuCampuriSupOfCom(bool AToateCampurile); // and saves the edited definitions
    bool ActualizeazaCompletTabeleOferteCuCampuriSupOfCom();
    bool AdaugaCampuriSupDinBDAtrium(TDataSet& cds); // merges definitions that an older catalogue held
    void ImportaCampuriSupOfertaDinCDS();            // moves them out of the catalogue, if it has any
    // Returns the extra columns of that table; with the switch only those that the current user may see.
    QString ListaCampuriSupOfCom(const QString& NumeTabel, bool ADoarCeleVizibile, const QString& sSeparatie);
    void CompleteazaListaCampuriSupOfCom(const QString& NumeTabel, TStringList& ALista, bool ADoarCeleVizibile);
    // Returns the definitions for that kind of list as a table; null when there are none.
    std::unique_ptr<TKSClientDataSet> ListaCDSCampuriSupOfCom(TTipListaComanda TipTabel, bool ADoarCelePentruAtrium);
    std::unique_ptr<TKSClientDataSet> ListaCDSCampuriSupOfCom(const QString& NumeTabel, bool ADoarCelePentruAtrium);
    void RefaceListeCodDenCampuriSup();   // rebuilds the fields' pick lists in the engine's lists
    void CompleteazaCampuriInTraducere(); // registers the fields' captions

    // ---- Clients, users, settings, the log of actions (queries/Generale.cpp) ----

    void InregistrareActiunePeServer(const QString& Actiune, int CodUnicOferta = 0, int CodUnicComanda = 0,
                                     const QString& IDUnicOferta = {}, const QString& CodIntern = {},
                                     const QString& CodIntern2 = {}, const QString& NumeFisier = {},
                                     const QString& Obs = {}); // texts are cut to their columns
    void SeteazaSQLQueryClienti2(const QString& sIDUnicClient);
    void SeteazaSQLQueryClienti2_2(const QString& sIDUnicClient);
    void SeteazaSQLQueryClienti_WHERE(TSqlQuery& sqlq, const QString& sConditie, const QStringList& AParams = {});
    void OpenUserSettings(); // opens uqUserSettings on the current user's row, which it adds when missing
    std::optional<QByteArray> SalveazaInStreamCampDinUsersList(const QString& FieldN, const QString& UserN);
    std::optional<QByteArray> SalveazaInStreamCampDinUserSettings(const QString& FieldN, const QString& UserN);
    std::optional<TFiltreUtilizator> SalveazaInStreamFiltreDinUsersList(); // of the current user
    std::optional<QByteArray> SalveazaInStreamCampDinLogo(int NrUnic, const QString& FieldN);
    // Reads a setting from the server, past FSetariDateLoc; Null when absent.
    QVariant CitesteDirectDin_SetariDateLoc(const QString& ACategorie, const QString& ADenumire, const QString& ACamp);
    int SetariDateLoc_Rapoarte_gbSortareComenziInListare() const; // how listings sort their orders
    // Writes the holder into the row of "Variabile" with that code if the row is missing or empty, on the second
    // connection. Of several programs that try at once exactly one gets true.
    bool OcupaVariabila(const QString& Cod, const QString& detinator);

    // ---- Offers and orders (queries/Oferte.cpp, queries/Comenzi.cpp) ----

    // Returns a query open on the offer's row, with its table in "SourceTable"; null when neither this year nor that many
    // years before it hold the offer.
    std::unique_ptr<TSqlQuery> CautaTabelOfertaDupaID(const QString& AIDUnicOf, int ANrAniInUrma);
    QString ListaCampuriOferte(const QString& ANumeTabel, bool InclusivCampuriSup); // the columns of offer lists
    // On one offers table, by default the current one; false when it is missing. No columns: those of offer lists.
    bool SeteazaSQLQueryOferteXCuFiltru(TSqlQuery& sqlq, const QString& FiltruOferta, const QString& sListaCampuri = {},
                                        const QString& sTabelOferte = {});
    bool SeteazaSQLQueryOferteXCuID(TSqlQuery& sqlq, const QString& ID_Oferta, const QString& sListaCampuri = {},
                                    const QString& sTabelOferte = {});
    bool SeteazaSQLQueryOferteBCuID(const QString& ID_Oferta, const QString& sListaCampuri = {});
    // Over the years of the first two dates and those from now back to the third; dates may be 0. Returns nothing when
    // the first year has no tables.
    std::optional<TTexteListaOferte> SeteazaSQLQueryOferteX(TSqlQuery& sqlq, TDateTime DataTabel, TDateTime DataTabel2,
                                                            TDateTime DataStart, const TSelectieOferte& selectie);
    QStringList CompleteazaPerioadeOferte(TDateTime DataServer); // returns the periods that a user may choose
    // The offers of one of these periods that the current user may see and that pass all conditions. Has uqDoOpen open the
    // query, and goes to the offer with that code if it is above 0.
    std::optional<TTexteListaOferte> SeteazaSQLQueryOferteXPePerioada(const QString& StrPerioada, TSqlQuery& uqOferte,
                                                                      const std::function<void()>& uqDoOpen,
                                                                      int PozitieInTabel_CodUnicOf,
                                                                      const QStringList& conditii,
                                                                      TSelectieOferte selectie);
    qint64 NumaraRanduriSQL(const QString& ASQL, const TSqlParams* AParamsDin = nullptr); // the first column's value

    void CompleteazaListeCampuriComenzi(); // fills ListaCampuriComenziFaraBlob and ListaCampuriBlobComenzi
    // The orders that the current user may see.
    void SeteazaSQLQueryComenzi(TSqlQuery& sqlq, const QString& sFiltru, const QVariantList& AParams = {});
    void SeteazaSQLQueryComenzi2CuCodUnic(int CodUnic);
    bool SeteazaSQLQueryComenziExX(TSqlQuery& sqlq, TDateTime Data, const QString& sFiltru,
                                   const QVariantList& AParams = {}, int NrMaxArticole = 0,
                                   bool swCreazaDacaNuExista = false); // false when the year has no table

    // Adds the offer's row when it is missing. "Fisier" comes from the file that "CaleFisier" names, if there is one.
    std::optional<QByteArray> SalveazaInStreamCampDinOferte2(const QString& NumeTabOferte2, const QString& ID_Oferta,
                                                             const QString& FieldName);
    std::optional<QByteArray> SalveazaInStreamCampDinComanda(int CodUnic, const QString& FieldN);
    std::optional<QByteArray> SalveazaInStreamCampDinComandaEx2(int CodUnic, const QString& FieldN,
                                                                const QString& sNumeTabel = {}); // default: the current
    // Several columns, "A;B", in that order.
    std::optional<QByteArrayList> SalveazaInStreamCampuriDinOferte2(const QString& NumeTabOferte2,
                                                                    const QString& ID_Oferta,
                                                                    const QString& FieldNames);
    std::optional<QByteArrayList> SalveazaInStreamCampuriDinComanda(int CodUnic, const QString& FieldNames);
    std::optional<QByteArrayList> SalveazaInStreamCampuriDinComandaEx2(int CodUnic, const QString& FieldNames,
                                                                       const QString& sNumeTabel);

    // ---- Stock and optimisations (queries/Stoc.cpp). A number of 0 or less counts as 1; missing tables are created. ----

    void SeteazaTabel_StocProfile(int numar);
    void SeteazaTabel_StocProfileResturi(int numar);
    int NrTabel_StocProfile() const;
    int NrTabel_StocProfileResturi() const;
    QString SeteazaTabel_SetariOptiProfileInUQ(int numar, TSqlQuery& sqlq); // returns the table's name
    void SeteazaTabel_SetariOptiProfile(int numar);
    int NrTabel_SetariOptiProfile() const;

    bool SeteazaSQLQueryMiscari(TDateTime Data); // makes the month current; false when it has no table
    void CreazaTabelMiscariDacaNuExista(TDateTime Data);
    std::optional<QByteArray> SalveazaInStreamCampDinMiscari(const QString& ID); // the movement's detail table

    // Makes the month current; false when it has no table. The clause is a whole "ORDER BY …", or empty.
    bool SeteazaSQLQueryOptimizari(const QString& sOrderBy, bool swCreazaDacaNuExista, TDateTime Data);
    bool SeteazaSQLQueryOptimizariCuNrOpti(int NrOpti);
    // From the dataset when it has the column, else from the current month's table.
    std::optional<QByteArray> SalveazaInStreamCampDinOptimizari(int NrOpti, const QString& FieldN,
                                                                TDataSet* ds = nullptr);

    // ---- Machine settings (queries/SetariMasini.cpp). The empty name is that of the default settings. ----

    QStringList CreazaListaSetariMasini(); // returns their names in order
    void CreazaListaVarianteSetariMasini(const QString& DenSetari, TStringList& lista, bool swClear); // "Bază" first
    std::unique_ptr<TSqlQuery> CreazaUniQuerySetariMasini(const QString& DenSetari); // open; null without such settings
    // Returns a query on an unposted row with the variant's values over those of the settings. Null without such settings,
    // and for a variant without values unless the first switch is set. The second records the replaced values.
    std::unique_ptr<TSqlQuery> CreazaUniQuerySetariMasiniCuVar(const QString& DenSetari, const QString& Varianta,
                                                               bool IntoarceChiarDacaNuExistaVarianta = false,
                                                               bool ActualizeazaValoareBazaInVar = false);
    // The counter of CNC files: takes the next number (0 without such settings), sets it, gives the last one back.
    int IntoarceSiIncrementeaza_NumarFisierCNC_utSetariCNCDeb(const QString& DenSetari);
    void Salveaza_NumarFisierCNC_cdsSetariCNCDeb(const QString& DenSetari, int numar);
    void DecrementeazaDacaELaFel_NumarFisierCNC_cdsSetariCNCDeb(const QString& DenSetari, int numar);

    static std::unique_ptr<TKSClientDataSet>
    CreazaCDS_RaspunsEMail(); // the empty table of a request to the mail sender

private:
    friend class TPornireDateLoc;     // the start-up
    friend class TActualizareDateLoc; // its upgrade pass

    void PregatesteSeturileDeDate();
    TDateConexiuneServerSQL CitesteDateleConexiunii() const;
    void DeschideConexiunea(const TDateConexiuneServerSQL& date);
    void SeteazaDialectul(const TDateConexiuneServerSQL& date);
    void PregatesteSesiunea();
    void TreciPeFisierulLocal();
    static QStringList NumeleTabelelor(TSqlConnection& con);
    TRetryMode ucDLConnectionLost();
    TRetryMode ucDLUpdateOptiConnectionLost();
    TRetryMode IntreabaDeReconectare();
    void NumesteTabeleleDatate(TDateTime Data);
    void NumesteTabeleleOfertelor(TDateTime Data);
    bool EsteBazaProprie(const TSqlConnection& sqlc) const;
    void CreeazaDacaLipseste(const TDefinitieTabel& def, const QString& tabel, bool swListaProaspata = false);
    void CreeazaCuCampuriSup(const TDefinitieTabel& def, TTipTabelDateLoc tip, const QString& tabel,
                             TSqlConnection& sqlc, TModCreareTabelSQL mod);
    void AplicaCampuriSupPeOferte(bool swDoarModificarile);
    QStringList ColoaneSup(const QString& NumeTabel, bool ADoarCeleVizibile);
    QString CuCampuriSup(const QString& coloane, const QString& tabel);
    void LeagaTabelDeStoc(TSqlTable& tabel, int numar);
    static void PregatesteInterogarea(TSqlQuery& sqlq, const QString& sql, const QVariantList& parametri = {});
    static QString ClauzaWhere(const QString& conditie);
    QString Top(int randuri) const;
    QString Limit(int randuri) const;
    QStringList TabeleleOfertelor(TDateTime DataTabel, TDateTime DataTabel2, TDateTime DataStart);
    void PregatesteClient(TSqlQuery& sqlq, const QString& id);
    std::optional<QByteArrayList> CitesteBloburi(const QString& campuri, const QString& tabel, const QString& cheie,
                                                 const QVariant& valoare);
    std::optional<QByteArray> CitesteBlob(const QString& camp, const QString& tabel, const QString& cheie,
                                          const QVariant& valoare);

    // What the datasets do before a row is posted or after one is added.
    static void uqDealerBeforePost(TDataSet& ds);
    static void utStocBeforePost(TDataSet& ds);
    static void utStocProfileBeforePost(TDataSet& ds);
    void uqSetariOptiProfileBeforePost(TDataSet& ds) const;
    static void utSetariCNCDebAfterInsert(TDataSet& ds);

    TNVEngine* FNVEng = nullptr;
    const TNVTrsStringsV2* FRS = nullptr;
    TVariabile_NV* FVarNV = nullptr;
    std::vector<TDataSet*> FSeturiDeDate; // all datasets above
    std::unique_ptr<TSqlMonitor> FSQLMonitor;
    std::vector<int> FPortKnockingList;
    bool FConnectionOK = false, FConnectionUpdateOptiOK = false; // connected since the last loss

    QSet<QString> FListaTabele; // in lower case
    TDateTime FNextLocalTimeRefreshTblNames, FLastRefreshTblNames, FDataStabilireNumeTabelActiuni;
};
