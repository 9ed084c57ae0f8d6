// The logic of one workstation of the shop floor, without a window: it finds scanned codes, records reads, defects,
// locations and linked codes, and keeps what the screen shows. The same class runs under the desktop client, once per
// browser session, once per handheld session and in the supervision programs.
//
// One object per screen or session, bound like its connection to the thread that makes it. What it needs from the screen it
// calls through the Proc_ fields, which do nothing until the screen sets them; what the screen shows it reads from the
// object.
//
// The class is split by subject: ModulDateTalvikClient.cpp (life, settings, logins), CautareCodBare.cpp (codes and
// look-up), InregistrareCitire.cpp (reads), ComenziCodBare.cpp (command codes), JurnalActiuni.cpp (action log),
// ContoareCitiri.cpp (counters), DocumenteElement.cpp, BufferPosturi.cpp, TexteElement.cpp, SetariComune.cpp and
// InterogariCentralizator.cpp. What reads and cancels do to the rest of a cutting file is in TFisierCNC.
#pragma once

#include "KSComponents/text/Versiune.h"
#include "production/clientcore/FunctiiNVTalvik.h"
#include "production/clientcore/Post.h"

#include <QElapsedTimer>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class QIODevice;
class TConfigClientSrv;
class TConfigGestMob;
class TField;
class TKSClientDataSet;
class TNVTrsStringsV2;
class TTabeleAfisate;
struct TDomeniiCitire;
struct TDomeniuCitire;

// The large message panel that the screen shows.
struct TpnlMesajMare {
    bool Visible = false;
    QString Text;
    int OutColor = cmVerde;
    bool InParteaDeJos = false; // at the bottom instead of filling the screen
    void Reset() {
        Visible = false;
        Text.clear();
    }
};

enum class TTipDefect {
    FerAccTerm,
    Rama,
    Profil
}; // what a defect mark covers: the element; also its ring; also its profile
enum class TModDefect { Defect, NotDefect, Corrected };
enum class TWndCodeReading { wcrNo, wcrRead, wcrOK }; // no code linked; waiting for the code; a code is linked
enum class TTipTotalCitiri { Numar, Ore, Pret };      // what the counters add up: reads, labour hours, labour price
enum class TTipGrupareProduse { IDUnicOferta, CicluProd, ElementScanat };
enum class TTipCentr { Comezi, Cicluri }; // summary per order, per production cycle

// What a user at one post has done; number of reads, hours or price, to one decimal.
struct TNrCitiriPost {
    double CititeAzi = 0, CititeLuna = 0;       // main user: today, this month
    double CititeAziSec = 0, CititeLunaSec = 0; // second user
};

// Where a workstation keeps its own values. The desktop client uses the user's registry key; the servers others.
struct TSetariStatie {
    int NrPost = 0;
    QString MemoPosturiFinal, MemoPosturiFinalAcc;
    QString Statie, Locatie; // the computer's name at first
};
class ISursaSetariStatie {
public:
    virtual ~ISursaSetariStatie() = default;
    virtual TSetariStatie Citeste() = 0;
    virtual void Scrie(const TSetariStatie& setari) = 0;
};

// For servers: the same key, but without station and location, which each session has of its own.
std::unique_ptr<ISursaSetariStatie> SetariStatieDeServer();

struct TSetariCreareModul {
    std::function<void(int)> ProcIntarziereStart{}; // waits the given seconds before the first connect
    TFunctMsgDlg MessageDlg{};                      // asks the operator after a lost connection
    QString LangASCII = u"Romana"_s;
    bool swWebServer = false;                           // a server: its connection settings are the machine's
    std::unique_ptr<ISursaSetariStatie> SetariStatie{}; // null: the user's settings key
};

struct TPerioada {
    TDateTime DataAnComplet; // 1 January when the text was a year, else 0
    TDateTime DataStart, DataEnd;
    int AnStart = 0, AnEnd = 0;
};

class TDataModuleTalvikClient {
public:
    // ---- Life (ModulDateTalvikClient.cpp)

    // Never raises for a database problem: what went wrong stands in MesajeCreare, and the object is usable.
    explicit TDataModuleTalvikClient(TSetariCreareModul setari = {});
    ~TDataModuleTalvikClient();
    TDataModuleTalvikClient(const TDataModuleTalvikClient&) = delete;
    TDataModuleTalvikClient& operator=(const TDataModuleTalvikClient&) = delete;

    const TStringList& MesajeCreare() const { return FMesajeCreare; }
    TNVConnection& NVConn() const { return *FNVConn; }
    TNVTrsEngineV2& TrsEngV2() const { return *FTrsEngV2; }
    const TNVTrsStringsV2& TS() const;
    // A Romanian text in the current language, with the values in the places of its "%s".
    QString Mesaj(const QString& text, const QStringList& valori = {}) const;
    const QStringList& LimbiUnicodeV2() const { return FLimbiUnicodeV2; } // languages to choose from
    void SetLimba(const QString& langASCII);
    void SetLimbaCunoscuta(const QString& langASCII); // for a name from outside: an unknown one gives Romanian

    // Null until a usable database was connected.
    TConfigClientSrv* ConfigClient() const { return FConfigClient.get(); }
    TConfigGestMob* ConfigGestMob() const { return FConfigGestMob.get(); }
    TTabeleAfisate* TabeleAfisate() const { return FTabeleAfisate.get(); }

    // ---- Workstation
    void LoadSettings();
    void SaveSettings();
    int NrPost() const { return FNrPost; }
    void SetNrPost(int n) { FNrPost = n; } // Post follows with CitesteSetariPost
    const QString& NumeStatie() const { return FNumeStatie; }
    void SetNumeStatie(const QString& v); // trimmed, 20 characters
    const QString& Locatie() const { return FLocatie; }
    void SetLocatie(const QString& v); // trimmed, 20 characters
    TPost Post;
    void CitesteSetariPost(); // fills Post for NrPost
    void DeschideTabeleleLaStart();
    void VerificaConectareaLaServer(); // reconnects when closed, and opens the start tables; raises
    TKSVersion NVTalvikVersion(bool proaspat = false);
    QString NumePost(int numarPost) const; // "" when there is none
    static QString GetRootPath();          // the user's data folder of this program, with separator at the end
    const QString& RootPath() const { return FRootPath; }
    const QString& FisierIni() const { return FFisierIni; }
    QString TextStatieLocatiePost() const; // "Statie=..., Locatie=..., Post=..." of the log rows

    // ---- Logins
    TMesajLogin LoginNV(const QString& user, const QString& parola); // a user of the design product
    // False when the code is no login. Raises without connection, and when the user may not use this post: those who were
    // logged in stay so. Admin may use every post.
    bool LoginNVTalvik(const QString& codBare, bool swRefreshUserList);
    void LogOffNVTalvik();
    QString lblNumeUser() const;             // status line
    QString lblPost() const;                 // "Post 3: Asamblare"; without a post that one is to be set
    bool UtilizatorFaraInregistrare() const; // "INFO" and "ADMIN" look codes up without marking anything

    // ---- Table names of a date
    TDateTime DataDePeServer(); // the server's date and time, at most a second old
    QString NumeTabelFerestre(TDateTime data) const;
    QString NumeTabelRame(TDateTime data) const;
    QString NumeTabelProfileUnice(TDateTime data) const;
    QString NumeTabelAccesorii(TDateTime data) const;
    QString NumeTabelTermopane(TDateTime data) const;
    QString NumeTabelProfile(TDateTime data) const;
    QString NumeTabelConsumElement(TDateTime data) const;
    QString NumeTabelLog(TDateTime data) const;
    QString NumeTabelFerestre2(TDateTime data) const;
    QString NumeTabelAccesorii2(TDateTime data) const;
    static QString CreazaNumeTabelX_Saptamana(const QString& nume, TDateTime data);
    static QString NumeTabelOferte(TDateTime data); // design database, as the next ones
    static QString NumeTabelOferte2(TDateTime data);
    static QString NumeTabelOptimizari(TDateTime data);
    static QString NumeTabelStocProfile(int nr);
    QString NumeTabelDinTip(TTipCitiri tip, TDateTime data) const; // "" for Fara
    // Prefix + a table name read from a row; "" unless it has the form base_yyyy or base_yyyy_ww.
    QString NumeTabelDinRand(const QString& nume) const;

    // ---- Codes and look-up (CautareCodBare.cpp)

    // Handles a code while a user is logged in: a command or an element. False only for an element code that is too
    // short or not found.
    bool VerificaCodBare_FiindLogat(const QString& codBare);
    // The last code has not done what it asks for; pnlMesajMare tells why. What refuses it raises EMesajUtilizator.
    bool CodRefuzat() const { return FCodRefuzat; }
    bool VerificaCodBare_FiindLogat_NrPostGestMobSrv(const QString& codBare);
    bool
    AlegePostulGestMobSrv(); // false: handhelds mark no post; raises EMesajUtilizator for one that the plant hasn't got
    int NumarPostGestMobSrv() const;
    bool CautaCodBare(const QString& codBare);
    bool CautaCodBareExact(const QString& codBare);
    bool CautaFerestreAccesoriiSauTermopane(bool pentruCitire = true); // a second read may be refused
    bool CautaProfileUnice();
    bool CautaRame(bool toateRamele);
    void ReseteazaCodBareGasit();
    bool FerAccTerm_EsteDefect() const;
    bool ProfileUnice_EsteDefect() const;
    void MarcheazaCodBareNegasit();
    void LogCodBareNegasit(const QString& codBare);

    // What the last element code led to; written by the look-up, empty = not found. Table names are qualified.
    const QString& CodBare() const { return FCodBare; }
    QString FGasitOferte, FGasitFerestre, FGasitFerestre2, FGasitRame, FGasitProfileUnice, FGasitAccesorii,
        FGasitAccesorii2, FGasitTermopane, FGasitProfile, FGasitProfile2;
    QString FGasitFerAccTerm;    // the table of the element that a read marks: one of the above
    bool ElementDeschis() const; // a found element stands open, so that commands can act on it

    // ---- Reads (InregistrareCitire.cpp)
    void InregistreazaCitirea(const QStringList& raspunsuri = {}); // answers in the order of Post.SListNrIntreb
    void SalveazaRaspunsuri(const QStringList& raspunsuri);
    bool TrebuieVerificatSiPostSecundar() const;

    // ---- Command codes (ComenziCodBare.cpp)
    bool AnuleazaCitirea();
    bool MarcheazaDefect(TModDefect mod, TTipDefect tip, const QString& text);
    void ExecutaPrintDoc(const QString& comanda);
    void SetLocatieElementCitit(const QString& locatie);
    QString GetLocatieElementCitit();
    QString LocatiiCcv();
    QString LocatiiBndStulp();
    QString ReadWndCode();
    void WriteWndCode(const QString& cod);
    const QString& TempWndCode() const { return FTempWndCode; }
    void SetTempWndCode(const QString& cod) { FTempWndCode = cod; }
    TWndCodeReading WndCodeReading() const { return FWndCodeReading; }
    void SetWndCodeReading(TWndCodeReading v) { FWndCodeReading = v; }

    // ---- Action log (JurnalActiuni.cpp)
    struct TLinieLog {
        TDateTime LogTime{}; // 0: the server's now
        int CodUnicOferta = 0;
        QString IDUnicOferta{}, Obiect{}, CodBare{}, Actiune{}, Msg{}, MsgColor{}, Text{};
        QString UserName{}; // empty, and 0: the workstation's own
        int Post = 0;
    };
    // Texts are cut at the size of their columns. Nothing happens when neither this year's nor last year's table exists.
    void LogLocal(const TLinieLog& linie);
    int LungimeCodBareLog(const QString& tabel); // characters of a code that the log keeps, at most 40
    void ScrieInFisierTemp(const QString& text); // to "test.txt" in the data folder, for diagnosis

    // ---- Counters (ContoareCitiri.cpp)
    struct TFiltruCitiri {
        TDateTime DataOferta{}; // chooses the year's tables
        TTipCitiri TipContor = TTipCitiri::Fara;
        QString CoduriManopere{}; // one labour article a line
        int NrPost = 0;
        QString User{}, UserSec{}, TaraLivrare{};
        QString FiltruSuplim{}; // a condition from the plant's configuration, taken as it stands
        TDateTime DataStart{}, DataEnd{};
        bool Detaliat = false;
    };
    // Append one element table's part to the query; nothing when a table is missing.
    void AdaugaLaSQLCitiri(TSqlQuery& uq, const TFiltruCitiri& filtru);
    void AdaugaLaSQLTotal(TSqlQuery& uq, TDateTime dataOferta, TTipCitiri tipContor, const QString& coduriManopere,
                          const QString& filtruSuplim, const QString& groupByField);
    void ActualizeazaContoareCitiri();
    void CalculeazaContoarePost(int nrPost, TNrCitiriPost& citiri, TDateTime data, const QString& coduriManopere,
                                TTipCitiri tip);
    void TabContorCitiri_Refresh();
    QString lblNrFerAziCaption(double coefMulAfisCitiri) const;
    TNrCitiriPost GetNrCitiriPost(int nrPost) const; // zeros for a number without record
    TNrCitiriPost NrCitiriPostCurent() const { return GetNrCitiriPost(FNrPost); }
    TKSClientDataSet& cdsTabContorCitiri() const { return *FcdsTabContorCitiri; }

    // ---- Documents and images (DocumenteElement.cpp); one index runs over window, accessory and glass documents
    TField* BlobFieldDocument(int indexDoc) const; // null when there is none or it is empty
    std::unique_ptr<QIODevice> CreateBlobStreamDocument(int indexDoc) const;
    TNVBorder GetDocBorder(int indexDoc) const;
    std::unique_ptr<QIODevice> CreateBlobStreamImagine(int indexImg) const;
    bool SalveazaRaportOpti(const QString& fisier);

    // ---- Buffer between posts and remaining windows (BufferPosturi.cpp)
    void BufferFerIntrePosturi_Refresh();
    void BufferFerIntrePosturi_MarcheazaCaCitita();
    void FerRamase_Refresh();
    int BufferFerIntrePosturi_NrPost = 0; // 0: no buffer
    QString BufferFerIntrePosturi_Statie; // empty: any

    // ---- Texts (TexteElement.cpp)
    void SeteazaText20(TTipGrupareProduse grupare, const QString& text);
    QString TextPentruModifText20(const QString& prefix) const;
    QString TextPentruFormText();

    // ---- Shared settings (SetariComune.cpp)
    void LoadSettingsSetariNVTalvik();
    void SaveSettingsSetariNVTalvik();
    QString DefaultClientTheme, DefaultClientLang;
    bool VerificaSiPostSecundarLaContorCitiri = false; // counters also count the second user's column
    bool VerificaPerStatieLaContorCitiri = false;      // counters per station instead of per user
    TTipTotalCitiri VerificaContorCitiri_TipTotal = TTipTotalCitiri::Numar;
    double CoefMulAfisCitiri = 1;
    std::vector<int> ListaPosturiAuto; // a read at one of these posts also marks those listed before it
    bool DoiUtilizatoriSimultan = false;

    // ---- Summary sheets and periods (InterogariCentralizator.cpp)
    void GenereazaSQL_ListaCentr(TSqlQuery& uqListaCentr, TDataSet& dsCampuri, TTipCentr tip, int codComSauCiclu);
    void CompleteazaCampuriTotalCentralizator(TDataSet& uqCentr, TDataSet& dsCampuri, const QString& fieldNameCod,
                                              int numar);
    QStringList CompleteazaPerioadeOferte(bool primaLinieVida);
    TPerioada Perioada(const QString& text);
    static int AnDinNumeTabel(const QString& numeTabelAn);

    // ---- What the screen sets
    QString MemoPosturiFinalFer, MemoPosturiFinalAcc; // final posts, one a line
    bool FormTabBufferVizibil = false, FormTabFerRamaseVizibil = false, FormTabContorCitiriVizibil = false,
         FormWndCodeVizibil = false, FormUrmarireVizibil = false;
    bool CitirileSeNumara = true; // after each code; handhelds show no counters
    double devicePixelRatio = 1;
    QString CaleFisierBarcodeTXT; // folder that gets "Barcode.txt" after each read; empty: none
    int PrintDocXAuto = 0;        // document printed after each read; 0: none
    TpnlMesajMare pnlMesajMare;

    std::function<void()> Proc_ReseteazaAfisari = [] {};     // clear the displays before a new result
    std::function<void()> Proc_ExecutaSunetOK = [] {};       // a read was stored
    std::function<void()> Proc_FormUrmarireAfiseaza = [] {}; // after each code while the tracking window is open
    std::function<void()> Proc_FormDiverseAfiseaza = [] {};  // an element was found, a location set
    std::function<void(int nrDoc)> Proc_DOC = [](int) {};    // DOC<n>
    // PRINTDOC<n> and the automatic print; raises EMesajUtilizator when nothing is printed.
    std::function<void(int nrDoc)> Proc_PRINTDOC = [](int) {};
    std::function<void()> Proc_PGUP = [] {}, Proc_PGDOWN = [] {};
    std::function<void()> Proc_CANCEL = [] {}; // the result of a command, or of answers, stands in pnlMesajMare
    struct TInfoDefect {
        TTipDefect Tip = TTipDefect::FerAccTerm;
        QString Info;
    };
    // Asks what a defect command covers and, when told so, for a text; nothing: the user gave up.
    std::function<std::optional<TInfoDefect>(bool cuIntrodMesaj)> Proc_DEFECT_Info = [](bool) {
        return std::optional(TInfoDefect());
    };

private:
    // Below the queries: these outlive them.
    const QStringList FLimbiUnicodeV2;
    std::unique_ptr<TNVTrsEngineV2> FTrsEngV2;
    std::unique_ptr<TNVConnection> FNVConn;

public:
    // ---- Queries, all on the connection; screens read and show them
    const std::unique_ptr<TSqlQuery> uqTemp, uqComanda;
    const std::unique_ptr<TSqlQuery> uqUser, uqUserNV;  // users of production, of the design product
    const std::unique_ptr<TSqlQuery> uqPost, uqPosturi; // this post, all posts
    const std::unique_ptr<TSqlQuery> uqProfil;     // profile row of the found code with the post's texts and images
    const std::unique_ptr<TSqlQuery> uqFerAccTerm; // the found window, accessory or glass unit
    const std::unique_ptr<TSqlQuery> uqTermFer;    // glass units of the found window
    const std::unique_ptr<TSqlQuery> uqProfileUnice, uqRame;
    const std::unique_ptr<TSqlQuery> uqBufferFerIntrePosturi, uqTabFerRamase;
    const std::unique_ptr<TSqlQuery> uqCentrCicluriProd_Campuri, uqCentrComenzi_Campuri;
    const std::unique_ptr<TSqlQuery> uqIntrebariFormular, uqExportWndCode;

private:
    friend class TFisierCNC; // finds, marks and frees its rows by the functions below

    static constexpr int LungimeStatie = 20; // of the columns that keep station and location

    std::unique_ptr<TSqlQuery> Interogare() const;
    void DeschideDatele(); // all that follows the first connect; raises
    void VerificaBazeleDeDate();
    void MesajLaCreare(const QString& text); // closes the connection and collects the text

    // Does what is asked, or tells in one red line below the documents why not. Then the post's lists and counters follow.
    void FaSauRefuza(const std::function<void()>& lucru);
    bool ExecutaCodul(const QString& codBare);
    bool PostulExista(int nr) const; // the plant's tables have columns for it
    QString MotivNecitit();          // why a read of the found element marks nothing

    // Look-up.
    bool TrateazaCodElement(const QString& cod);
    bool GasesteTermopan();
    bool GasesteFereastra();
    bool GasesteAccesoriu(const QString& ferestre);
    struct TLocCod {
        TDateTime An;
        QString Saptamana; // the code's week table
    };
    std::optional<TLocCod> LoculCodului(const QString& codBare);
    bool EsteAltElement(const QString& cod);
    QString RenuntaLaAsociere(const QString& cod);
    bool CitireaEsteBlocata();
    bool ScanareRefuzata() const { return FCitireBlocataPeUtilizator || FRescanareBlocata; }
    std::vector<QString*> TexteGasite(); // what the look-up writes
    void InchideElementul();             // closes the found element's queries: a command needs a new scan
    QString AdaugaDocumenteFereastra(QString& sql, const QString& ferestre, const QString& element);
    QString SaptamanaFerestrei(const QString& ferestre, const QVariant& codUnicElement);
    QVariantList ValoriProfil() const; // the found profile's keys, as ID, CU, NR and IP
    QStringList TabeleOptimizari() const;
    QString ColoanaOferte(const QString& tabel) const; // of an optimisation's orders, for SELECT

    // Counters.
    struct TSursaContor;
    TSursaContor SursaContor(TDateTime data, TTipCitiri tip, const QString& coduriManopere);
    void CreeazaTabContorCitiri(); // called once by the constructor

    // Writing.
    TDomeniiCitire DomeniiInregistrare() const; // what a read at this post covers
    TDomeniiCitire DomeniiDeMarcat() const;     // what it marks of that
    QString CititDejaDe();
    bool SuntStocate(const QStringList& raspunsuri);
    TDomeniiCitire DomeniiElement() const; // the element alone
    TDomeniuCitire DomeniulPostului() const;
    QStringList PosturiInLant() const;
    bool RamanCitirileProprii(TDomeniiCitire& domenii) const;
    // Holds the found profile's cutting file until the transaction ends, so that reads and cancels in a file follow each
    // other (FisierCNC.cpp). It has to come first in the transaction: MySQL shows all that follows as it was at the first
    // SELECT. Returns the tables of the years in which the file has profiles.
    QStringList BlocheazaFisierulCNC() const;
    void AnuleazaMarcajele(const TDomeniuCitire& domeniu);
    void RefaLocatiile(const TDomeniuCitire& domeniu, const QString& tabel);
    struct TCitire {
        TDateTime Ora;
        QString User, Statie;
    };
    QStringList TabeleAniVecini(const QString& tabel) const;
    int NrTermopanDinCod() const;
    void RepetaCatEBlocat(const std::function<void()>& scrie);
    bool ScrieCitirea(const QStringList& raspunsuri); // false: there was nothing to mark
    void DupaCitire(const std::function<void()>& pas);
    void ScrieBarcodeTXT(const QString& cod) const;
    // Answers how many rows there were to write.
    int ScrieInDomeniu(const TDomeniuCitire& domeniu, const QString& atribuiri, const QVariantList& valori);
    void PastreazaLocatiileTrecute(const TDomeniuCitire& domeniu); // before their location changes
    void PastreazaLocatiileTrecute(const TDomeniuCitire& domeniu, const QString& tabel);
    QStringList ValoriColoana(const TDomeniuCitire& domeniu, const QString& coloana) const;
    QString LocatiileElementului(const QString& tabel, const QString& conditie) const;
    QString TabelLog(TDateTime data) const; // that takes the rows of this date; "" when there is none
    int RanduriInLog(const QString& cod, TDateTime ora);
    const TDataSet* RandElement() const; // what commands act on: the element's row, or a profile's without one; or null
    const TDataSet& ElementulCitit() const; // the same; refuses the command without one
    QString TextDefect(const TDataSet& rand) const;
    TLinieLog LinieLogElement(const TDataSet& rand, const QString& actiune, const QString& msg) const;

    std::unique_ptr<ISursaSetariStatie> FSetariStatie;
    const QString FAppName, FComputerName;
    const qint64 FProcessId;
    TStringList FMesajeCreare;

    int FNrPost = 0; // 0: not set
    QString FNumeStatie, FLocatie, FRootPath, FFisierIni;
    TKSVersion FNVTalvikVersion;

    QString FCodBare;
    bool FCitireBlocataPeUtilizator = false; // the last look-up was refused to this user
    bool FRescanareBlocata = false;          // the last look-up was refused because the element was read before
    bool FCodRefuzat = false;
    std::optional<TpnlMesajMare> FMesajInainteDeRefuz; // which the next code may need again
    TCitire FCitireInFisier; // by the last scan; without a time when it has marked nothing in a cutting file
    QString FTempWndCode;
    TWndCodeReading FWndCodeReading = TWndCodeReading::wcrNo;

    std::vector<TNrCitiriPost> FNrCitiriPost; // by post number; 0 belongs to no post
    std::unique_ptr<TKSClientDataSet> FcdsTabContorCitiri;
    QString FTabelLog; // whose columns the next one holds
    std::unique_ptr<TSqlQuery> FuqStructuraLog;

    TDateTime FOraUltimeiCitiri; // as stored
    // Log rows that this object has stored with that very time, by code. They tell, after a connection lost at the end of a
    // read, whether the server has stored it.
    QHash<QString, int> FRanduriLog;

    QElapsedTimer FDupaMarcare; // since a window of the buffer was marked; invalid after a code

    TDateTime FOraServerului;
    QElapsedTimer FVarstaOreiServerului;

    std::unique_ptr<TConfigClientSrv> FConfigClient;
    std::unique_ptr<TConfigGestMob> FConfigGestMob;
    std::unique_ptr<TTabeleAfisate> FTabeleAfisate;
};
