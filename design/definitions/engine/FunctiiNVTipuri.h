// The records that pass through the engine's function library (FunctiiNVIntf.h): grouped arguments and results.
// Pointers are borrowed for the call. Lengths are mm.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "design/definitions/Enumerari.h"
#include "platform/base/DateTime.h"

#include <QStringList>
#include <QVariant>
#include <functional>
#include <optional>
#include <vector>

class TAccesorii;
class TDataSet;
class TField;
class TFereastraUsa;
class TFuncScriptVal;
class TObjComanda;
class TOchi;

// ---- Names and positions ----

struct TDenumireDescompusa { // "Fereastră03 - 2 buc. (A1)" taken apart
    QString Nume;
    int NrNume = 0, NrBuc = 0;
    QString Codif;
};
struct TLaturaManer { // the handle's side, and the side from which its height is measured
    TPozitieProfilSDSJ Latura = ppNu, Referinta = ppNu;
};

// ---- Series, profiles, colours ----

struct TSerieSubSerie {
    QString Serie, SubSerie;               // translated, when that was asked
    QString Serie_netrad, SubSerie_netrad; // as the catalogue has them
};
using TArrayOfTSerieSubSerie = std::vector<TSerieSubSerie>;

struct TFiltruSubSerii {
    bool ExVizualizare = false; // without hidden ones
    bool CuTraducere = false;
    QString Filtru1;               // only of this group of series; empty: of all
    bool AtriumLite = false;       // only those of the light edition
    bool ExSchimbareSerie = false; // without those into which no series change leads
};

struct TCulBazaBagheta { // two base colours of a profile, inside and outside; those of its beads, with their columns
    QString Int1, Ext1, Bagheta1, Bagheta1Camp;
    QString Int2, Ext2, Bagheta2, Bagheta2Camp;
};
struct TCodOtelSiIx { // a steel's code without its mark ",IX"
    QString CodOtel;
    bool swIx = false; // it counts for stiffness
};
struct TOtelAles {
    QString CodOtel, FunctieDXF;
};

struct TTabeleCulori { // null: not needed
    TDataSet *Culori = nullptr, *CuloriApl = nullptr, *CuloriPlc = nullptr, *Otel = nullptr;
};
struct TCuloriProfilCerute {
    TCuloareSimplu Culoare;
    QString CuloarePlc, CuloarePlcObs; // cladding and the remark on it
};

struct TFiltruProfilImpartire {           // profiles that may divide an opening
    TDataSet* cdsPrBnd = nullptr;         // the list to filter
    TDataSet* cdsPrOtel = nullptr;        // reinforcements
    TDataSet* cdsPr = nullptr;            // all profiles of the series
    TDataSet* cdsSetariSeriiPr = nullptr; // on the row of series and sub-series
    QString CatCul;                       // colour category
    QString TipPrOchi;                    // kind of the profile around the opening
    QString CoduriProfileAcceptate, CoduriProfileExcluse;
    bool swFaraStulp = false;
    TTipPrImplicitImpartire TipPrImplicit = TTipPrImplicitImpartire::Bandou;
    TFereastraUsa* FerUsa = nullptr;
    TOchi* OchiImp = nullptr;
    bool swImpartireGrupataInTocCuCcv = false, InSetariInitiale = false;
};
struct TFiltruProfilCcv {                                                             // profiles of a sash
    TDataSet *cdsCercevea = nullptr, *cdsLacrimar = nullptr, *cdsBandouJos = nullptr; // the lists to filter
    TDataSet *cdsPr = nullptr, *cdsSetariSeriiPr = nullptr;
    QString CatCul, TipFerUsa, CoduriProfileAcceptate, CoduriProfileExcluse;
    bool swCcvInt = true; // it opens inwards
    TFereastraUsa* FerUsa = nullptr;
    bool InSetariInitiale = false, AplicaExVizualizare = true;
};

// ---- Hardware, joints, accessories, prices ----

struct TSeturiFeronerie { // parallel lists
    QStringList Seturi, Descrieri;
};
struct TMarcaSiSet { // brand and set of hardware
    QString Marca, Set;
};
struct TListaMontajGrupat { // installation types, those of a group under its name
    QStringList Linii;
    std::vector<int> Titluri; // indexes of the lines that are names of groups
};
struct TMontajSiGrupa {
    QString TipMontaj, Grupa;
};
struct TDateFunctiePOS { // where a piece lies on its profile
    TCapatCotaPozitionareProfil CapatCota = ccpCentrat;
    TStartCotaPozitionareProfil StartCota = scpAx;
    double C_Dif = 0;
    QString CodPtPrelucrari;
};
struct TBlocatori { // one a line
    QString Cote, Coduri;
};
struct TCerereBlocatori {
    TOchi* OchiBaza = nullptr;   // of the sash
    TOchi* OchiPiesa = nullptr;  // of the piece
    QString Cote;                // blocker positions of the article, one a line
    TField* Blocatori = nullptr; // the blob with the article's table of blockers
    int FFB = 0, FFH = 0;        // width and height of the rebate
    TPozitieProfilSDSJ PosLatura = ppNu;
    QString StDrNecesar;
    bool EstePrelungire = false;
    TFuncScriptVal* FuncScriptVal = nullptr;
};
enum class TProfile0123Coliniare { // which neighbours at a corner are collinear
    Nu,
    P0P1Coliniare,
    P1P2Coliniare,
    P2P3Coliniare
};
struct TGreutateTermopane {
    int TotalGrame = 0;
    double KgPerMP = 0;
};
struct TPretAcc {
    bool Gasit = false; // the consumption has a row of it
    double Pret = 0, PretMontaj = 0, PretFaraAdausuri = 0, PretMontajFaraAdausuri = 0;
};
struct TOchiAcc { // the one or two openings on which an accessory lies
    TOchi *Ochi = nullptr, *Ochi2 = nullptr;
};

// ---- Pictures; sizes in pixels ----

struct TCerereImagineFereastra {
    TObjComanda* Obj = nullptr;                   // window, door or panel
    int IDUnicProfil = -1, NrTermopanMarcat = -1; // drawn marked; -1: none
    int DPI = 96, Border = 0;
    int Width = 0, Height = 0; // one of them 0: it follows from the other
    TTipDesenCoteFU DeseneazaCote{};
    bool NrLaUmpluturi = false, Transparent = false, DeseneazaColor = true, DeseneazaSelectie = false;
    TTipDesenCoteBandou TipDesenCoteBandou{};
    TTipDesenCotaManer TipDesenCotaManer{};
    TTipViewSide TipVedereIntExt{};
    int ImageHardwareType = -1; // JPEG only; -1: by the settings
};
struct TImagineFereastra {
    QByteArray Date; // empty: no picture
    double Scara = 0;
};
struct TCerereImagineAcc {
    TTipScriptAcc TipScript = TTipScriptAcc::Desen;
    TTipFiltruDesenAcc TipFiltru{};
    TAccesorii* Acc = nullptr;
    int IndexAcc = -1;
    int DPI = 96;
    double DepX = 0, DepY = 0; // offset
    int Border = 0;
};
struct TScriptDesenAcc {
    QString ScriptDesen, ScriptCommonUnit;
    TDateTime DataModifScript;
};

// ---- Offers, orders, users ----

struct TDateFisierNou { // of a new offer
    QString IDUnicClient, CodClient, Nume, Nume2, Nume3, CIF, StrLiv, CodPLiv, OrasLiv, JudetLiv, TaraLiv, Obs;
    QString CodIntern, CodIntern2, CodIntern3, sDealer, sCategorieClient, sCodPunctOfertare, DZ_Cod, CP_Cod, FT_Cod;
    TDateTime DataLivrareMontaj; // 0: none
    QString IDUnicOferta;        // empty: a new one
};
struct TFisierNou {
    int NrOferta = 0;
    QString Fisier, IDUnicOferta;
};
struct TInregistrareCopie {
    TResultInregCopieOf Rezultat = ricoNedefinit;
    QString NumeClient;
    std::optional<QByteArray> Fisier; // as saved, when that was asked
    QString IDUnicOferta;
    TDateTime DataTabOf; // a day of the year in whose table it stands
};
struct TSuprapunereCopie {
    TResultSuprapuneCopieOf Rezultat = rscoNedefinit;
    std::optional<QByteArray> Fisier;
};
struct TOfertaInTabel {
    int CodUnicOferta = 0;
};
struct TMarcaDeschis {
    bool Deschis = false; // held by the current user
    QString DeschisDe;    // who holds it
};
struct TRezultatLogin {
    bool OK = false;
    QString sMesaj; // why not
};
struct TCoduriLibere { // of elements in an order
    int CodLiber = 1, NecesarTotal = 0;
};
struct TSertarCarucior { // where a cut piece waits
    QString Sertar;
    int Carucior = 0;
};
struct TTexteCampuriSup { // columns and values of an INSERT; each entry begins with ", "
    QString Campuri, Values;
};
enum TTipTransferCampuriSup { ttcsOfCom, ttcsComComEx }; // offers to orders, orders to extended orders

struct TOptiuniSalvareComanda {
    bool swInclusivRapoarte = false;
    std::function<QString()> CereCaleSiNumeSalvare; // empty: there is no user to ask
    std::function<bool()> IntreabaDacaSaSalvezeOfertaVeche;
    bool swOptiPtNecesarObligatoriuConsum = false, swAfiseazaMesajeConsum = false, swSalvareInteractiva = false;
};

struct TCodUnicSiElemente { // an order's code with the list of its elements
    int CodUnic = 0;
    QString Elemente;
};
using TArrayOfTCodUnicSiElemente = std::vector<TCodUnicSiElemente>;

struct TAddProfilInStocOpti_Params { // a new row of the optimisation stock
    QString SerieProfile, Cod;
    TCuloareSimplu Culoare;
    QString SufixCod, Denumire;
    int NrBuc = 0;
    QVariant Lung;
    bool Bara = false; // whole bars, else remnants
};
using TTableExists = std::function<bool(const QString& tabel, bool proaspat)>; // "proaspat": asks the server anew
