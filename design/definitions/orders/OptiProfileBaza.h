// The records in which the bar optimiser works and in which its results are stored, printed and used again: machine and
// profile settings, pieces, bars, profile lists. Lengths are mm, angles degrees.
//
// Results are stored for years. Every field stands also in the tables of OptiProfileStocare.cpp; names stay, new fields
// may come.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "platform/base/DateTime.h"
#include "platform/base/NameValue.h"

#include <array>
#include <functional>
#include <map>
#include <vector>

class TDataSet;

// ---- Settings ----

NV_ENUM(TModExcludereDomeniu, // what a length range is compared with
        ModExDomeniu_Ext,     // the cutting length
        ModExDomeniu_Int)     // the inner length

struct TSetariCNC {           // of the machine, for one run or one list; see CitesteSetariCNCDinQuery
    bool Initializat = false; // false: there is no machine
    QString DenumireDoc, CodSetariMasini, DenumireDocVarianta;
    int NrStoc = 0, NrStocResturi = 0; // stock tables of bars and remnants
    int NrSetariCNC = 0;               // table of profile settings
    int ExcludereProfile = 0;

    // Pieces that the machine leaves out: by length, by angle, by what they are.
    int Domeniu1 = 0, Domeniu2 = 0;
    bool ExNereg = false, Doar45Grade = false, ExDomeniu = false, ExInDomeniu = false;
    TModExcludereDomeniu ModExcludereDomeniu1 = ModExDomeniu_Ext, ModExcludereDomeniu2 = ModExDomeniu_Ext;
    bool Deb_ExcludeDomeniuUnghi = false;
    int Deb_ExcludeDomeniuUnghi_U1 = 0, Deb_ExcludeDomeniuUnghi_U2 = 0;
    int Deb_ExcludeDomeniuUnghi_U1_2 = 0, Deb_ExcludeDomeniuUnghi_U2_2 = 0;
    bool Deb_ExcludeCompletBoltele = false, Deb_ExcludeTotulInAfaraDeBolte = false;
    bool Deb_ExcludeCompletBagheteDinRameImpartite = false, Deb_ExcludeCompletBagheteDinTocurileImpartite = false;

    // The saw: blade, losses, remnants, allowance at irregular angles.
    double Deb_GrosimeDisc = 0;
    bool Deb_GrosimeDiscDubla = false;
    int Deb_PierdereLaInceput = 0, Deb_PierdereLaSfarsit = 0, Deb_LungMinIncarcare = 0;
    int Deb_LungMaxRest = 0, Deb_LungRest2 = 0; // a longer remainder is cut in two; length of its second part
    int Deb_MMAjustareRestInStoc = 0;
    bool Deb_IndreaptaRest = false, Deb_IndreaptaSiPierderea = false; // its end is cut square
    bool Deb_LMT2_DouaDimDeTaiereDeodata = false;                     // two dimensions of a rectangle at once
    double Deb_AdausLaNereg90 = 0;
    int Deb_AdausLaNereg90_Unghiuri = 0, Deb_AdausLaNereg90_U1 = 0, Deb_AdausLaNereg90_U2 = 0;
    bool Opti_InvPrPeBara = false, FaraResturi = false, OSinguraLungBara = false, ReorganizareSertar = false;

    // Racks where cut pieces wait: general, of frames, of beads.
    bool InvStDrLaTocExt = false; // sides of outward-opening frames change places
    bool SertarBaghetaSeparat = false;
    int ColoaneRastel = 0, LiniiRastel = 0, ColoaneRastel_Toc = 0, LiniiRastel_Toc = 0;
    int ColoaneRastel_Bagheta = 0, LiniiRastel_Bagheta = 0;
    bool DubleazaColoaneSertar = false, DubleazaColoaneSertar_Toc = false, DubleazaColoaneSertar_Bagheta = false;

    // Ranges of the welding machines 1, 2, 3.
    bool ExDomeniu_Sudura = false, ExDomeniu_Sudura2 = false, ExDomeniu_Sudura3 = false;
    int Domeniu1X_Sudura = 0, Domeniu2X_Sudura = 0, Domeniu1Y_Sudura = 0, Domeniu2Y_Sudura = 0;
    int Domeniu1X_Sudura2 = 0, Domeniu2X_Sudura2 = 0, Domeniu1Y_Sudura2 = 0, Domeniu2Y_Sudura2 = 0;
    int Domeniu1X_Sudura3 = 0, Domeniu2X_Sudura3 = 0, Domeniu1Y_Sudura3 = 0, Domeniu2Y_Sudura3 = 0;

    int NrStocEfectivResturi() const; // the stock from which remnants come
    // Of a machine by its number; of machine 1 for any other.
    bool ExDomeniu_SuduraX(int masina) const;
    int Domeniu1X_SuduraX(int masina) const;
    int Domeniu2X_SuduraX(int masina) const;
    int Domeniu1Y_SuduraX(int masina) const;
    int Domeniu2Y_SuduraX(int masina) const;
};

// From the current row of the machine settings, columns by field name; null gives a cleared record. tipVedere: side
// from which lists are read (TTipViewSide).
TSetariCNC CitesteSetariCNCDinQuery(const TDataSet* query, const QString& varianta, int tipVedere);

struct TSetariProfile { // of one profile
    bool NrMinimBare = false, NrMinimBareDarCuDomeniu2 = false;
    bool OptimizareDubla = false; // two bars cut at once
    bool OptimizareSimplaPeUltimaBaraDacaIntra = false;
    bool ComandaUtilaje = false; // its cutting drives the machines
    bool swDenProfilDinStoc = false, IgnoraMsgFolosit = false, SetariModificateManual = false;
    int Domeniu2 = 0, LungMinCapeti = 0; // upper end of unwanted remainders; shortest remnant
    int NrBareOdata = 0;                 // cut at once; 0: by OptimizareDubla
    int LimitaVechimeRest = 0;           // age from which a remnant may be used to leave another
    QString Grupare, GrupaSertarRest, CodBacSudura;

    void AliniazaDupaNrBareOdata();
    int NrBareOdataEfectiv() const; // 1 to 60
};

// ---- Pieces ----

struct TDeOptimizat { // one piece to cut: a profile, or a steel of it
    // Lengths: as the row has it, for the saw, with weld allowance, without, inner.
    double LungTaiereOrig = 0, LungTaiere = 0, LungTotal = 0, LungInitial = 0, LungInterior = 0;
    double LungBandouFrezat = 0, RazaCerc = 0, LungOtel = 0, LungOtel_Nerotunjit = 0, Lung_Alaturi = 0;
    double LungTaiereAfisata = 0, LungTotalAfisata = 0, LungInteriorAfisata = 0;
    double GrosT = 0, LungTotal_GrosT = 0; // the saw's cuts; the bar that it takes in all
    double Unghi1 = 0, Unghi2 = 0, Unghi1Afisat = 0, Unghi2Afisat = 0, UnghiBeta1 = 0, UnghiBeta2 = 0;
    double Unghi1Otel = 0, Unghi2Otel = 0, UnghiA = 0, UnghiB = 0;
    double CotaManer = 0, DornmassBroasca = 0;
    double C_OtelA = 0, C_OtelB = 0, C_DifA = 0, C_DifB = 0, C_DifA_Buza = 0, C_DifB_Buza = 0, C_SuduraA = 0,
           C_SuduraB = 0, C_DifTotA = 0, C_DifTotB = 0;

    bool ExDebInOpti = false; // cut outside the result's bars
    bool swEsteOtel = false, tipBara_ScurtareProfilStart = false, InvSensLaDescExt = false;
    bool swUnghi1Null = false, swUnghi2Null = false; // the angle was not given
    bool DeschidereExt = false, EsteDreptunghi = false, EsteInCCV = false, FeroCuBroasca = false,
         FeroCuArticol1 = false;
    bool LivrarePeFer = false, BaghetaDirectInCadru = false, LungSiUnghiIdenticeCuProfilBaza = false;

    int OrdineGenerare = 0, OrdineDebitare = 0, NrProfilInCadru = 0, NrOferta = 0, CodUnicComanda = 0, CodCicluProd = 0,
        CodUnicOferta = 0, PozObj = 0, PozFerUsa = 0;
    int Sertar = 0, SertarMax = 0, SertarBnd = 0, ID_Rama = 0, ID_RamaDeLaToc = 0, ID_FerUsa = 0, ID_SertarPrSup = 0;
    int Carucior_v2 = 0, Carucior_v2_FerUsa = 0, Carucior_v2_Bnd = 0, Carucior_v2_PrSup = 0;
    int NrBucataFereastra = 0, ObjNrBuc = 0, NrRama = 0, IndexRama = 0, GrosimeTermopanDinConsum = 0;
    int IDUnicProfil = 0, IDUnicProfilBaza = 0, NrTermopanBagheta = 0;
    int NrUnicProfil = -1; // number on its label
    int CodUnicElement = 0, PrimulCodUnicElement = 0;
    TTipProfilSimplu TipProfilSimplu{}, TipProfilSimpluDupaUtilizare{};
    TDateTime DataTabelOferta, DataLivrare, DataMontaj;

    QString MotivExOpti; // why it was left out
    QString TipProfil, TipProfilPVC, Denumire, CodPrag, DenPrag, DenPragScurta, DenAccesoriu, GrupaAcc, ObsAccesoriu,
        NrOchi;
    QString Fero_Marca, Fero_Desc, Fero_Set, ObjFeroMarcaCuloare, Unghi1Bold, Unghi2Bold;
    QString PozProfil, PozProfilSimplu, PozProfilSimpluRO, PozObligProfilOV, AreManer, DenManer;
    QString NumeCom, NumeClient, IDUnicClient, IDUnicOferta, CodInternComanda, CodIntern2Comanda, CodIntern3Comanda,
        CodClient, CodPunctOfertare, DZ_Cod, DZ_Denumire, Div1_Cod, Label_Cod;
    QString CampSupXML, CampSupElmXML; // extra fields of the order and of the element, as XML
    QString ObsOferta, OrasLivrare, JudetLivrare, TaraLivrare, Dealer;
    QString Obiect, TipObj, CodObiect, Amplasare, ObjObs, OptiuniSelFerUsa, OptiuniSelComplet, ObjSerie, ObjSubSerie,
        OptionaleFeronerie, ImagineObj;
    QString ID_Sertare_Cercevele, ID_Sertare_Cercevele_v2, ID_Sertare_Bagheta, ID_Sertare_Bagheta_Ochi,
        ID_Sertare_BaghetaCuOchi, ID_Sertare_Bagheta_v2CuOchi, ToateSertareleFer, ToateCarutSertarV2Fer;
    QString Sertar_v2, Sertar_v2_FerUsa, Sertar_v2_Bnd, Sertar_v2_PrSup;
    QString CodBaghetaDinConsum, CodGarnituraGeamDinConsum, DimBaghete, ObsOchiuri, CodPrindereA, CodPrindereB,
        DenImbinareA, DenImbinareB, CodPtPrelucrari, CNC_Unelte;

    std::array<QString, 10> CodOtel, DenOtel, DenOtelS; // steels: code, name, short name
    std::array<QString, 10> LabelCod, LabelVal;
    std::array<TAjustareOtel, 10> AjustariOtel;
    std::vector<TNVNameValuePairStr> CampSupElm; // extra fields of the element

    double LungTaiere_GrosT() const { return LungTaiere + GrosT; }
    int IDUnicProfilBazaOricare() const { return IDUnicProfilBaza != 0 ? IDUnicProfilBaza : IDUnicProfil; }
    bool EsteProfilDeBaza() const { return IDUnicProfilBazaOricare() == IDUnicProfil; } // not derived from another
    void InitializeazaCampSupElmDinXML(); // fills CampSupElm from CampSupElmXML and empties that text
};

// ---- Bars ----

struct TOptimizat { // a bar or remnant of a result
    int Lung = 0;
    bool Bara = false; // a whole bar; false: a remnant from stock
    std::vector<TDeOptimizat> Profile;
    double LungRamas = 0;
    bool swCeARamasEsteRest = false;   // the remainder goes to stock
    bool swRestulSeTaieInDoua = false; // in two parts,
    int LungRest2 = 0;                 // the second of this length
    bool swCopiat = false, swLMT2 = false, swBaraExOpti = false;
    int NrBareGrup = 0; // bars cut together with it

    // Where a remnant came from, and what this bar leaves.
    int SertarRestIntrat = 0, CodCicluProdRestIntrat = 0, NrFisierCNCRestIntrat = 0, VechimeRestIntrat = 0;
    qint64 IDRestIntrat = 0, ID_InStoc = 0;
    int SertarRestRezultat = 0, SertarRest2Rezultat = 0, CodCicluProdRestRezultat = 0, NrFisierCNCRestRezultat = 0;
    qint64 IDRestRezultat = 0, IDRest2Rezultat = 0, ID_InStocRestRezultat = 0, ID_InStocRest2Rezultat = 0;

    void SetLungRamas(double x) { LungRamas = x > 0 ? x : 0; }
    void Set_swRestulSeTaieInDoua(const TSetariCNC& setari); // with LungRest2, from LungRamas
    int LengthProfileCuExDebInOpti() const;                  // pieces with ExDebInOpti, without
    int LengthProfileFaraExDebInOpti() const { return int(Profile.size()) - LengthProfileCuExDebInOpti(); }
};

struct TBaraStoc { // whole bars of one length
    int Lungime = 0;
    qint64 StocInitial = 0, StocRamas = 0;
};

// ---- Profile lists ----

struct TListaProfile { // everything cut from one profile code, colour and suffix
    QString Marca, SerieBD, Serie, Cod, SufixCod, CodMasina, CategorieCuloare, CodCuloare, DenCuloare, Denumire,
        TipProfil, CuloareInt, CuloareExt, CodCuloareAfisata, CuloareAfisata;
    TCuloareSimplu Culoare;
    TTipProfilSimplu TipProfilSimplu{};
    double C_Total = 0, C_Latime = 0, C_Buza = 0;
    qint64 StocBare = 0, StocCapeti = 0, BareRamase = 0;
    TSetariProfile Setari;
    TSetariCNC SetariCNC;
    std::vector<TOptimizat> Opti;     // bars of the best variant
    std::vector<TDeOptimizat> ExOpti; // pieces left out
    int NrRamaseDupaOpti = 0;         // pieces for which there was no bar
    double IndiceOpti = 0;
    bool swPierdereMinProgresiva = false, swDeOptiInitSortatInvers = false;
    int LungBaraOK = 0;
    // Totals of the variant: loss and remnants, remnants used and left, bars used.
    double vPierdere = 0, vCapeti = 0;
    int vNrCapetiIn = 0, vLungCapetiOut = 0, vNrCapetiOut = 0, vNrBareIn = 0, vNrBareInMinim = 0;
    int NrStoc = 0, NrStocResturi = 0;
    TTipAjustareConsum OptiPtConsum = tacNu;
    TTipImpartPrInDebLaBara ImpartPrInDebLaBara = tipNu;
    bool swOtelBucatiProprii = false;
    int LungBaraMax = 0;
    std::vector<TBaraStoc> BareStoc; // one entry a bar length

    bool boolOptiPtConsum() const { return OptiPtConsum != tacNu; }
    QString CuloareCompleta() const { return Culoare.CuloareCompleta(); }
    bool IdenticCu(const TListaProfile& lista) const; // the same code, colour and suffix
    int LungMaxBara() const;                          // in stock; 0 without any
    int NrBareIn(int lung) const;                     // whole bars of that length in Opti
    qint64 LungTotalBareIntrate() const;              // of the whole bars
    qint64 LungTotalIntrat() const;                   // of all bars and remnants
    double LungTotalProfileOptimizate() const;
    double LungTotalExOpti() const;
    bool AreProfileExDebInOpti() const;
    // With its marked pieces taken off, the bar's remainder would be cut in two, and these pieces would not fit on the
    // halves.
    bool RestulFaraPrExDebInOptiSeTaieInDouaSiPrExDebNuIntraPeCeleDouaJumatati(int indexBara) const;
    // Takes the marked pieces off their bars, from all bars of a group alike, and drops bars left empty.
    void StergeProfileExDebInOpti();
};
using PArrayOfTListaProfile = std::vector<TListaProfile>*;

struct TDetaliiOptimizare { // totals of a variant
    double LungUtil = 0, LungCapeti = 0, LungTotal = 0, ProcentPierdere = 0, ProcentCapeti = 0;
    int LungBare = 0, NrCapetiIn = 0, NrCapetiOut = 0, NrBare = 0, NrExOpti = 0, NrRamaseDupaOpti = 0;
};

// Lets the user edit the settings of a profile; the last argument is their table.
using TOnEditSetariProfilOpti =
    std::function<void(TSetariProfile& setari, const TListaProfile& profil, TDataSet& setariOptiProfile)>;

void GolesteListaOptimizat(std::vector<TOptimizat>& opti);
void GolesteListaProfile(std::vector<TListaProfile>& liste);
bool AuProfileExcluse(const std::vector<TListaProfile>& liste); // any has pieces in ExOpti
// Bars cut together from that one on, at most as many as the bar says, or "nr" when it says nothing.
int NrBareInGrup(const TListaProfile& profil, int indexBara, int nr);

struct TComenziDinLista { // each once: names joined by ", ", codes by "|"
    QString Nume, CoduriOferta, CoduriComanda;
};
TComenziDinLista NumeSiCoduriComenziDinListaProfile(const std::vector<TListaProfile>& lista);

// ---- Stored results ----

// As XML, or packed: "OPTZ" and that XML deflated; either may stand in a ZIP archive. Up to five bytes are no result; what
// cannot be read raises Exception.
std::vector<TListaProfile> CitesteListaProfileDinStream(const QByteArray& continut);
QByteArray ScrieListaProfileInStream(const std::vector<TListaProfile>& liste, bool comprimat = true);
// Whether some field has one of these values; much faster than reading the result.
bool RezultatulContine(const QByteArray& continut, const std::vector<qint64>& numere);

class TCacheOptimizari { // decoded results by key, exactly; for one thread
public:
    const std::vector<TListaProfile>*
    GetOpti(const QString& cheie) const;                    // null when absent; good until the same key is added
    void Add(const QString& cheie, const QByteArray& blob); // an unreadable result raises, and nothing is stored

private:
    std::map<QString, std::vector<TListaProfile>> FRezultate;
};
