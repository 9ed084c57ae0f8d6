// One entry of an accessory list: an article that goes with a window, panel or order, with its placement, colours,
// prices and the results of its scripts.
#pragma once

#include "design/definitions/orders/Variabila.h"
#include "design/definitions/parts/AccScriptCache.h"
#include "design/definitions/parts/Profil.h"
#include "platform/base/Color.h"
#include "platform/base/NameValue.h"

#include <functional>

// A plain value; order files store it field by field. Dimensions are mm.
struct TAccesoriu {
    QString CodObj;   // coding
    QString Denumire; // the key in the table of accessories
    QString Obs, Amplasare;
    double Cantitate = 0;
    double X = 0, Y = 0;                            // length, height
    double U1 = 90, U2 = 90;                        // cutting angles
    bool UnghiManual = false, UnghiDeLaToc = false; // angles set by hand, taken from the frame
    QString UM, UMAfisata;                          // unit, unit to show
    TTipAccesoriu TipAccesoriu = TTipAccesoriu::Nedefinit;
    bool Montaj = false;          // with installation
    bool LivrarePeFer = false;    // delivered mounted on the window
    bool CoteManual = false;      // dimensions typed by the user
    QString IDAccLegatDeTermopan; // id of the link to a glass unit; empty when it is tied to none

    QString Cod;                                         // stock code as written to the consumption, with its "#ID" tag
    QString CodMontaj;                                   // of its installation
    QString CodOrig;                                     // catalogue code under which it was added
    QString CodInitial;                                  // catalogue code joined with the colour code
    QString TabelCulori, TabelCuloriInt, TabelCuloriExt; // its colour tables: main, inner, outer
    QString Culoare, CuloareInt, CuloareExt, CodCuloare;
    TColor RGBInterior = 0, RGBExterior = 0;
    QString DbImageInt, DbImageExt, DbImageAcc; // image references

    double DifC_GeamAccSus = 0; // what it takes off the glass above it
    QString Grupa;
    int CodUnicElement = 0;                                        // first unique element code
    double ProcentRabat = 0;                                       // discount
    bool Cumparat = false;                                         // bought-in
    int OrdineCat = 0;                                             // order in the catalogue
    double rho_FactorReflexieExt = 0, tau_FactorTransmisieExt = 0; // outer reflection and transmission
    QString PozitieIntExt;                                         // face; "Integrat": integrated in the window

    int NrOchi1 = 0, NrOchi2 = 0; // the one or two openings on which it lies
    int PozitieFerUsa = 0;        // position code of its window; 0 or less: none
    QString ApartineDe;           // belongs-to text
    QString TipSelectieOchi;      // placement, see TipSelectieOchiDinText
    QString TipCalcCote;          // measured "De la axul profilelor", "De la cota de geam" or "De la cota de lumina"
    double CotaCalcX = 0, CotaCalcY = 0; // deductions from the measured dimensions
    double PretLocal = 0;                // price typed in; above 0 it wins
    double PretBaza = 0;                 // of the last run
    QString SerieProfile;
    QString PozitieFataDeFer;     // side of the window: "Sus", "Jos", "St", "Dr"
    bool IntraInDimFer = false;   // counts inside the window's dimensions
    double C_Total = 0;           // size of the profile for which it stands
    int IDUnicProfilAdausToc = 0; // id of the frame extension for which it stands

    std::vector<TNVNameValuePair> ScriptParams;
    QString CodFormarePret;               // price-formation code
    bool SchimbAutoCuloare = false;       // its colour follows the window
    bool ImplicitCantFerUsa = false;      // its quantity follows the window's pieces
    QString Furnizor;                     // supplier
    TArrayOfTVariabila VariabileAdausuri; // markup variables; in files "FormarePret"
    TTipSursaAccesoriu Sursa = tsaAccesorii;
    TProfil Profil;                       // when Sursa is a table of profiles
    bool AreArticoleCuXYInConsum = false; // the consumption holds rows of it with X and Y
    TAccScriptCache CacheConsumDeb, CacheDescriere, CacheDesen, CacheDesenVExt;
    QString SubPozitie, SubPozitie2; // sub-position codes of the last run

    bool InclusInComanda = true; // in a firm order
    bool swModificat = false;

    // Not stored.
    QString IDLocal;                      // id within this process
    int IndexAccVechi = -1;               // index in the list from which it was read
    bool EroriLaCalculareConsDeb = false; // the last run failed on it
    bool ExclusLaListare = false;

    void Reset();
    void ResetCache(); // clears the four caches: all scripts run again
    TAccScriptCache& Cache(TTipScriptAcc k);

    double NrBucDinCantitate() const;     // the quantity when its unit counts pieces, else 1
    int NrBucIntegerDinCantitate() const; // the same rounded; also the quantity when it has a dimension
    TTipSelectieOchi TipSelectieOchiAcc() const;
    // The colour, with the inner and outer one where these have tables of their own, translated and joined by ";".
    QString CuloareCompleta(const std::function<QString(const QString&)>& Traduce = {}) const;

    bool ArePretCalculatDinAdausuri() const { return !VariabileAdausuri.empty(); }
    double PretDinAdausuri() const; // the variables "PretTotal", "PretTotalMontaj"
    double PretMontajDinAdausuri() const;

    // The first parameter of that name, letter case ignored.
    bool HasScriptParam(const QString& Nume) const;
    QVariant ScriptParam(const QString& Nume) const;                     // Null when absent
    QString ScriptParamAsString(const QString& Nume) const;              // empty for Null
    bool SameScriptParams(const std::vector<TNVNameValuePair>& p) const; // names and values in the same order
};

bool EsteUMBucata(const QString& UM); // the unit counts pieces: "buc", "set", ...; letter case ignored

// Placement texts of accessories, compared exactly; tsoFARA for any other text, empty for tsoFARA.
TTipSelectieOchi TipSelectieOchiDinText(const QString& s);
QString TextTipSelectieOchi(TTipSelectieOchi t);
