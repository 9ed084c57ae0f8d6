// The records of the cutting calculation: the object that is being cut, the dimensions of one piece, and all that a
// producer hands to the row writer.
//
// Lengths are mm and angles degrees; 90 is a square cut. End A (1, "St") is the start of a piece, end B (2, "Dr") its
// end. A drawer list holds one number for each piece of the position, joined by ", ". Pointers are borrowed.
#pragma once

#include "design/definitions/parts/Feronerie.h"
#include "design/definitions/parts/OtelDebitare.h"

#include <optional>

class TAccesorii;
class TComandaCFU;
class TFereastraUsa;
class TKSClientDataSet;
class TObjComanda;
class TOchi;
class TPanou;
class TProfileSupPeLaturi;
class TStringTreeNode;
struct TAccesoriu;
struct TMesajeScript;

// The groups of cutting rows: the values of the column "Ordine".
enum TOrdineDebitare {
    odToc = 1,         // side of the outer frame
    odPrag = 2,        // threshold
    odBandou = 3,      // mullion or transom
    odStulp = 4,       // false mullion
    odCcv = 5,         // side of a sash
    odImbinare = 6,    // connecting profile of a panel
    odAdausToc = 7,    // additional profile of a side
    odBagheta = 8,     // glazing bead
    odSupBagheta = 9,  // its additional profiles
    odMontaj = 10,     // drip profile, installation profile
    odAccesoriu = 11,  // accessory and its pieces
    odTija = 12,       // hardware rod
    odSprosInt = 13,   // glazing bar inside the glass
    odSprosExt = 14,   // applied glazing bar
    odUmplutura = 15,  // profile of a filling type
    odFeronerie = 100, // hardware article that is fitted to the sash
};

// The groups inside a drawer: the column "GrupaInSertar" of sides and of what goes with them.
enum TGrupaInSertar { gsAlta = 0, gsStanga = 10, gsDreapta = 11, gsSus = 20, gsJos = 21 };

// Stands in an angle column for an end that is cut at 45 degrees from both faces.
constexpr double UnghiDublu45 = 4545;

// The window, panel or order whose pieces are being written.
struct TObiect_DimDebGen {
    TFereastraUsa* FerUsa = nullptr;
    TPanou* Pan = nullptr;
    TProfileSupPeLaturi* PrSup = nullptr; // its additional profiles
    QString Imagine;                      // its index among the objects that reports draw
    QString TipObj, CodObj, Amplasare, Produs, ProdusFisaMontaj;
    int PozFerUsa = 0, PozObiect = 0; // of the object, of the panel around it
    int NrBuc = 0, ObjNrBuc = 0;      // identical pieces: to cut, to show
    double Sup = 0, SupB = 0;         // net and gross area, m2
    TCuloareSimplu ObjCuloare;
    QString ObjCuloarePlc, ObjCuloarePlcObs, ObjSerie, ObjSubSerie;
    QString ObjObs, ObjObs2, ObjObs3, ObjObs4, ObjObs5;
    QString OptiuniSelFerUsa, OptiuniSelComplet, OptionaleFeronerie, ObjTipMontaj, ObjFeroMarcaCuloare;
    QString ObjGarnituriBataieFer, ObjGarnituriBataieUsa, ObjGarnituriTermopanToc, ObjGarnituriTermopanCcv;
    bool swDescExt = false;                         // a sash in its frame opens outwards
    bool swInversareProfileFereastraIntExt = false; // its frame is turned inside out
    double C_Sudura90 = 0;                          // weld allowance of one square end, by its series
    QString ID_FerUsa;                              // its drawer list
    std::vector<TSertarBagheta> ID_Sertare_Bagheta; // bead drawers: of the window, or of the current sash
    std::vector<std::vector<TSertarBagheta>> ID_Sertare_BaghetaRAMA; // by ring, in the rings' sorted order

    TObjComanda* ObjCom() const; // the panel, else the window
};

// The state of a run: its order and object, and what derived pieces take over from the piece that was placed last.
struct TDateGenerale_DimDebGen : TObiect_DimDebGen {
    TComandaCFU* Comanda = nullptr;
    bool swFolositCodObj = false; // the order names its objects by their codes
    TKSClientDataSet* Table = nullptr;
    TStringTreeNode *Nod = nullptr, *NodWarn = nullptr; // errors and warnings of the object

    TOchi* Ochi = nullptr;
    std::optional<int> NrRama; // 0: the outer frame
    TOrdineDebitare Ordine = odToc;
    TProfil Profil;
    bool swInversareProfilIntExt = false; // the piece is seen from its other face
    QString PozProfil, PozProfilSimplu;
    double LungPrOrigBaza = 0;                   // rows of this length get the T joints
    TArrayOfLegT LegT1, LegT2;                   // T joints on the two faces
    QString ID_CCV;                              // drawer list of the sash
    QString ID_SertarBaghetaPtProfileDinFunctii; // that of the beads, while their derived pieces are written

    // The next free number: drawer of additional profiles, welded ring, welded ring and drawer of accessories.
    int ID_SertarPrSup = 1, ID_Rama = 1, ID_RamaAcc = 1, ID_Acc = 1;
};

// What a producer knows of a piece besides its dimensions. The columns of the same names receive it.
struct TDate_DimDebGen {
    TKSClientDataSet* TabelOrigine = nullptr; // the catalogue table of the article
    bool EsteInCCV = false, FeroCuBroasca = false, FeroCuArticol1 = false;
    TDetaliiCremon DetaliiBroasca;
    int NrProfilInCadru = 0;
    QString PozObligProfilOV, ObsOchiuri, ObsAccesoriu, NrOchi, CotePeProfil, PiesePeProfil;
    int ListaAccScriptIndex = -1;
    double UBeta1 = 90, UBeta2 = 90; // tilt of the cuts
    TTipAjustareConsum OptiPtConsum = tacNu;
    bool EsteArticolLaBucata = false; // counted in pieces: never optimised for its colour's sake
    QString PozProfilSimpluRO;
    bool LivrarePeFer = false, EsteDreptunghi = false, ToateLaturileAuAcelasiPr = false;
    bool ActualizeazaCuloareProfil = false; // colours that were renamed are found by their codes
    QString CodPrag, VariantaPrag, DenPrag, DenPragScurta;
    bool AreAccSauPrCuLivrarePeFer = false;
    double LungProfilBaza = 0, LungBandouFrezat = 0;
    int IDUnicProfilBaza = 0;
    bool LungSiUnghiIdenticeCuProfilBaza = false;
    QString FunctiiDXF;
    int NrTermopanBagheta = 0;
    bool BaghetaDirectInCadru = false;
    QString DimBaghete;
    int NrTermopanSpros = 0;
    QString SertarBnd, DenManer;
    bool FeronerieModif = false, CotaManerODinCapatB = false;
    TFereastraUsa* FerDeCareApartine = nullptr;

    void Reset(); // all but PozProfilSimpluRO, VariantaPrag and DenPragScurta
};

// The dimensions of one piece.
struct TDimensiuni_DimDebGen {
    double LungP = 0;                                                // to cut
    double LungPTotal = 0;                                           // the longest edge
    double LungPInterior = 0;                                        // the shortest edge
    double LungP_UnCap = 0;                                          // with the overhang of end A only
    double LungPInitial = 0;                                         // without weld allowances
    double C_TotalP = 0;                                             // width of the profile
    double HBoltaCerc = 0, RazaCerc = 0, CoardaCerc = 0;             // arch height, radius, chord
    double LungO = 0, C_OtelA = 0, C_OtelB = 0;                      // the steel and its set-backs
    double C_DifA = 0, C_DifB = 0, C_DifA_Buza = 0, C_DifB_Buza = 0; // beyond the axis length; the lip's share
    double C_SuduraA = 0, C_SuduraB = 0;                             // weld allowances
    double UnghiA = 0, UnghiB = 0;
    double LungColtA = 0, LungColtB = 0; // length of each slanted cut along the piece
    QString CodPtPrelucrari{};           // machining code

    static TDimensiuni_DimDebGen Dreapta(double ALung, double AC_Total = 0); // cut square at both ends
    void Reset() { *this = {}; }
    void SetLungimi(double ALung);                    // all five
    void SetUnghiuri(double AUnghiA, double AUnghiB); // and the lengths of their cuts across C_TotalP
    double ColturiAscutite() const;                   // length of the cuts below 90 degrees
    double LungimeLaAx() const { return LungP - C_DifA - C_DifB; }
};

// The dimensions of one row: those of the piece, or of one part of a piece that is longer than its bar.
struct TDimProfilLaAdaugare : TDimensiuni_DimDebGen {
    double LungPOrig = 0; // before the catalogue's deviations and before rounding
    double LungProfilBaza = 0, LungBandouFrezat = 0, LungO_Nerotunjit = 0;
    QString CodPrindereA, CodPrindereB, DenImbinareA, DenImbinareB;
    double Unghi1 = 0, Unghi2 = 0, UBeta1 = 90, UBeta2 = 90; // in the order in which the saw meets the ends
    bool ScurtareStart = false; // this first part was shortened, so that the last one is long enough
};

// One piece on its way into the cutting table.
struct TPiesaDebitare {
    bool swEsteProfil = false; // the catalogue's exclusion from cutting applies to it
    TProfil* Profil = nullptr; // null for other articles; the writer stores ExDebitare and the base colour in it
    QString TipProfilConsDeb, Serie, Cod, Varianta, Denumire, UM;
    QString CategorieCuloare, CodCuloare, Culoare;
    bool swCuloareRezolvata = false; // the colour is not looked up
    TOrdineDebitare Ordine = odToc;
    TDimensiuni_DimDebGen Dim;
    double Lung_Alaturi = 0;
    TArrayOfTCodOtelDXF CodO;  // its steels
    bool Armatura45gr = false; // they are cut at the profile's angles
    QString CodPrindereA, CodPrindereB, DenImbinareA, DenImbinareB;
    int NrBuc = 0, NrBucPiesa = 1; // identical objects; pieces in each

    QString TipObj, CodObj, Amplasare, Produs, ProdusFisaMontaj;
    double Sup = 0, SupB = 0;
    int PozFerUsa = 0, PozObiect = 0;
    std::optional<int> NrRama;
    QString PozProfil, PozProfilSimplu;
    QString AreManer;
    double CotaManerP = 0, CotaManerO = 0; // handle height on the profile, on the steel
    QString Feronerie, Fero_Marca, Fero_Desc, Fero_Set, DenAccesoriu, GrupaAcc;

    QString ListaSertar, ListaID_FerUsa, ID_SertarBagheta; // drawer lists: its own, its window's, its beads'
    std::vector<TSertarBagheta> Sertare_Bagheta;
    int ID_Rama = 0, ID_RamaDeLaToc = 0; // first welded ring: its own, its outer frame's; 0: none
    int GrupaInSertar = gsAlta, IDUnicProfil = 0, PrimulCodUnicElement = 0;
    int IDUnicProfilConsum = 0; // the piece with which it is charged: itself, or the one from which it is derived
};

// The accessory whose pieces are being written.
struct TParametrii_AdaugaArticoleleDinAcc {
    TKSClientDataSet* TableOrig = nullptr; // holds its row
    TKSClientDataSet *TableCulori = nullptr, *TableCuloriInt = nullptr, *TableCuloriExt = nullptr;
    int ID_Acc = 0;       // its first drawer
    QString ID_Fereastra; // drawer list of its window, when it has one piece for each
    QString Grupa, Amplasare;
    int ListaAccScriptIndex = -1;
    TAccesoriu* PAcc = nullptr; // it, or the piece of it whose own links are being followed
    int NrBuc = 0;              // its whole pieces
    int NrBucParinte = 1;       // of PAcc in each of them
    int IndexAcc = -1;
    TAccesorii* Accesorii = nullptr;
    TFereastraUsa* FerDeCareApartine = nullptr;
};

// Returns the length along a piece of that width that a cut at that angle takes.
double LungimeColt(double Unghi, double C_Total);
// Returns the length that a width covers along a line at that angle to it; 0 when they are parallel.
double LatimeInUnghi(double Latime, double Unghi);
// Returns "X" for an angle that lists emphasise, else nothing.
QString MarcajUnghiNestandard(double Unghi, double CelalaltUnghi);
QString MarcajX(bool Da);                               // a flag as tables store it
TTipProfilSimplu TipProfilSimpluDupaOrdine(int Ordine); // the kind by use of a row
// Adds a text of the message catalogue, with its values, to the node if there is one.
void AdaugaMesajDebitare(TStringTreeNode* Nod, const QString& Mesaj, const QStringList& Valori);
// Adds the error of a script's run, with its place, and its warning to the nodes that are there.
void RaporteazaScript(const TMesajeScript& Mesaje, const QString& Apelant, TStringTreeNode* Nod,
                      TStringTreeNode* NodWarn);
