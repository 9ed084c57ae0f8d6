// The order: the windows, doors and panels of one offer or firm order in numbered positions, with its accessories,
// the defaults for new positions, prices and working tables. Everything that calculates or lists walks it.
//
// The sources beside this header hold one topic each; files/ holds the forms in which an order is stored.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/definitions/orders/Variabila.h"
#include "design/definitions/parts/LocAccesoriu.h"
#include "design/definitions/parts/Termopan.h"
#include "platform/base/Exception.h"
#include "platform/base/StringList.h"

#include <QMap>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

class IGenericProgressBar;
class QImage;
class TAccesorii;
class TDataSet;
class TDefinitiiRapoarte;
class TFereastraUsa;
class TFormaNereg;
class TFunctiiNV;
class TNVEngine;
class TNVTrsStringsV2;
class TObjComanda;
class TOchi;
class TPanou;
class TProfilLegatura;
class TVariabile_DefOchiuri;
class TVariabile_NV;
class TVCLCanvasEml;
struct TAccDetaliiWebMod;
struct TAccesoriu;
struct TDateFerUsa;
struct TProfil;
struct TTipSprosuriNou;

// Position codes. Own windows and panels share the numbers 1 to UltimaPozitie without gaps. Member k of panel p has the
// code p * 1000 + k, its connecting profile k the code p * 1000000 + k.
inline constexpr int PozitieMaxima = 999;
inline constexpr int FactorMembruPanou = 1000;
inline constexpr int FactorProfilLegatura = 1000000;
inline constexpr int PozitieAccesoriiComanda = 2147483647; // stands for the order's own accessories

// What a new order starts with.
struct TDateComandaNoua {
    QString IDUnicClient{};
    int NrOferta = 0; // among the client's offers
    QString Fisier{}, IDUnicOferta{};
    TDateTime DataTabelO{}; // its year names the offers table
    QString Serie{}, SubSerie{};
    TCuloareSimplu Culoare{};
    QString TipMontaj{}, CodTipScurgere{}, TipScurgere{}, TipSGToc{}, TipSGCcv{}, GrupaFer{};
    TTermopan Termopan{};
    QString ValutaDeCalcul{};
    TDataSet* cdsValute = nullptr; // null: the catalogue's currencies
};

// What a saved file leaves out or changes; the order in memory keeps everything.
struct TOptiuniFisierComanda {
    bool swStergeDateClient = false; // without client data and delivery address
    bool swStergePreturi = false;    // with 1 for consumption prices and markup variables
    bool swSeSalveazaCopie = false;  // as a copy that remembers this offer's code
};

// Where an order file comes from and how it is opened.
struct TParametriDeschidere {
    QString Fisier{};           // the name that the order takes; empty: the one stored in the file
    TDateTime DataTabelO{};     // of the offers table; above 0 it wins over the file's
    TDateTime DataTabelComEx{}; // of the extended-orders table
    int CodUnicComanda = 0;     // above 0 it wins over the file's
    TTipVerificareComanda TipVerificare = tvcNu;
    TTipDeschidereCFU TipDeschidereCFU = tdcfuComplet;
    TTipListaComanda TipListaDeschidere = tlNu;
};

struct TRezultatDeschidere {
    bool Ok = false;
    bool swGasitInListaDeOferte = false; // the offers table has its row
    QString MesajEroare{};               // why it was refused; with Ok, a warning
};

// What the unique selection code names; at most one of the three is set.
struct TObiectSelectat {
    TFereastraUsa* FereastraUsa = nullptr;
    TPanou* Panou = nullptr;
    TProfilLegatura* ProfilLegatura = nullptr;

    TObjComanda* ObjComanda() const; // the window or the panel
};

// How a profile is painted: by the image when it has one, else by the colour.
struct TCuloareDesenProfil {
    TColor RGB = 0;
    QString DbImage;
};

// The values of an order whose writers do more than store them, beside those of TValoriComanda.
struct TValoriComandaCFU {
    QString FFisierComanda, FIDUnicClient, FIDUnicClient2, FCodInternComanda, FCodIntern2Comanda, FCodIntern3Comanda;
    TCuloareSimplu FCuloare;
    QString FCuloarePlc, FCuloarePlcObs, FTipSGTocImplicita, FTipSGCcvImplicita;
    QString FGrupaFeronerieImplicita, FCuloareFeronerieImplicita;
    double FDiscount = 0, FDiscount2 = 0, FAdausSuplimentar = 0, FTVA_Oferta = -1, FValoareTotala = 0;
    bool FAdausSuplimentarSiLaAcc = false, FConsumulAFostModificat = false;
    QString FValoareTotalaValuta, FAdausuri, FAdausuriMontaj, FIntroducere, FIncheiere;
    TInaltimeMontaj FInaltimeMontaj = inm0_8m;
    int FClasaVant = 1;
    double FUnghiMaxCuplareBoltaCuLaterale = 0;
    bool FFormePredefCaMacheta = false, FFormePredefTermopanComanda = false, FFormePredefCuloareComanda = false;
};

using TBucPerFerUsaFunc = std::function<int(TFereastraUsa&)>; // how many of something one piece of a window has

// An order belongs to one engine and its thread, and never outlives the engine. It owns its positions; the pointers that
// it hands out are null for "not found" and stay good until that position is replaced or deleted (see
// TPastreazaPozitiile). "Own windows" are those outside panels. "Included": counts in a firm order; in an offer all do.
class TComandaCFU final : public TCustomComandaCFU {
public:
    explicit TComandaCFU(TNVEngine* Eng);                      // CreateEmpty: to be filled by Deschide
    TComandaCFU(const TDateComandaNoua& Date, TNVEngine* Eng); // a new order, with the catalogue's global values
    ~TComandaCFU() override;

    // ---- Fields that anybody may read and write; writing marks nothing ----

    TNVEngine* const FNVEng;
    TVariabile_DefOchiuri* const FVarDefO;
    TVariabile_NV* const FVarNV;
    TFunctiiNV* const FFunctiiNV;
    TNVTrsStringsV2* const FRS;
    TDefinitiiRapoarte* const FDefRapoarte;

    QString FIDUnicOferta;
    int FCodUnic = -1;                               // of its row in the table of orders
    int FNrOfertaVeche = -1;                         // in the old numbering
    TDateTime FDataTabelOferta, FDataTabelComenziEx; // their years name the tables from which it came
    QString FFisierCompletFormaPredef;               // full path, when it is a predefined shape
    QString FSerieProfile, FSubSerieProfile;
    QString FCodTipScurgere, FTipScurgere; // drainage; see SeteazaScurgere
    TTermopan FTermopanImplicit;           // default glass unit; see SchimbaTermopan
    qint8 FTipImbColt = 0;                 // default corner joint
    QString FDenSetAdausuri;               // name of the markup set
    TArrayOfTVariabila FVariabileAdausuri;
    QString FVanzator_Cod, FVanzator_Nume, FVanzator_Tel, FVanzator_email, FVanzator_Functie; // seller
    TStringList FOptiuniSel;                                                                  // selected options
    QString FElementeLaSalvare; // the element list stored in the file, see ListaElementeComanda
    int FCodUnicElementLiber = 0;
    QMap<int, QString> FIDElemente;                  // by element code: the element's identifier in all copies
    bool FswModificat = false;                       // the order's own flag; swModificat asks its positions too
    bool FswOptiAModificatPierdereaInConsum = false; // the optimisation changed the losses of the consumption
    bool FswVerificareRezistenta = false,
         FswSuntMesajeVerificareRezistenta = false; // check asked for, it left messages
    bool FEsteNouaSiNesalvata = false;
    TKSVersion FVer_NilvoLaUltimaSalvare; // of the program that saved the opened file
    bool FswSalvatCuVersiuneMaiNoua = false;
    TDateTime FDataMarcareOfertaDeschisa; // when the opened-by mark was last renewed
    std::vector<QByteArray> FGeamOpti;    // results of glass optimisations

    // Never null. The working tables beside FConsum, FConsumElement and FcdsDimDebGen: see TabeleComanda.cpp.
    std::unique_ptr<TAccesorii> FAccesorii; // the order's own
    std::unique_ptr<TKSClientDataSet> FcdsAccCompOptiGeam, FTabelValute, FNecesarProfile, FcdsDiverse,
        FcdsSetariSeriiLoc, FImgTermopan, FDbImage, FValoriGlobale, FDetaliiBlocatori;

    // Returns the values as stored, for file readers and copying: writing them marks nothing.
    TValoriComandaCFU& StocatComanda() { return FStocat; }

    // ---- The file (files/FisierComanda.cpp) ----

    // Returns the order file, enciphered when the installation has a password. Drops the consumption rows of positions
    // that need a new calculation and unused glass images, and stamps the change date; the flags stay.
    QByteArray Salveaza(const TOptiuniFisierComanda& Optiuni = {}, IGenericProgressBar* iProg = nullptr);
    // Saves a copy on disk. Throws when that fails; a file of that name then stays as it was.
    void SalveazaCopie(const QString& Fisier, IGenericProgressBar* iProg = nullptr);
    // Fills an empty order from a file of any form. Throws EFisierComandaDeteriorat for a damaged one. After that, and
    // after a refusal, the order is to be discarded.
    TRezultatDeschidere Deschide(const QByteArray& Continut, const TParametriDeschidere& Parametri = {},
                                 IGenericProgressBar* iProg = nullptr);

    // ---- Flags ----

    bool swModificat() const;                  // the order, a position or its accessories changed since the last save
    void SetswModificat(bool v);               // SeteazaSwModificatLaToateElementele: on the order and everything in it
    bool swReConsum() const;                   // a position or an accessory list needs a new consumption
    void SetswReConsum(bool v);                // through the writers of all positions and accessory lists
    bool swVerificatIy() const;                // all positions passed their stiffness check
    bool swReConsumNecesarInConsum() const;    // something needs a new consumption, or has none yet
    bool ToatePozitiileAuConsum() const;       // every position that takes material has rows in FConsum
    void SeteazaSwReconsumLaToateElementele(); // sets the bare flags of the positions and of the order's accessories
    void SeteazaSwReconsumLaToateElementeleSiStergeConsum(); // and empties both consumption tables
    void SeteazaSwVerificaIyLaToateElementele();             // makes the stiffness check due
    void ReseteazaReConsumSiVerificaIy();                    // makes consumption and strength check due everywhere

    // ---- Properties whose writing marks the order (ProprietatiComanda.cpp) ----

    // These mark the order's own flag when the value differs.
    const QString& FisierComanda() const { return FStocat.FFisierComanda; }
    void SetFisierComanda(const QString& v);
    bool FormePredefCaMacheta() const {
        return FStocat.FFormePredefCaMacheta;
    } // its predefined shapes are bare templates,
    void SetFormePredefCaMacheta(bool v);
    bool FormePredefCuloareComanda() const { return FStocat.FFormePredefCuloareComanda; } // take the order's colour,
    void SetFormePredefCuloareComanda(bool v);
    bool FormePredefTermopanComanda() const { return FStocat.FFormePredefTermopanComanda; } // its glass
    void SetFormePredefTermopanComanda(bool v);
    double TVA_Oferta() const { return FStocat.FTVA_Oferta; } // percent; negative: the setting applies
    void SetTVA_Oferta(double v);
    double ValoareTotala() const { return FStocat.FValoareTotala; } // stored total; counts when positive
    void SetValoareTotala(double v);
    const QString& ValoareTotalaValuta() const { return FStocat.FValoareTotalaValuta; }
    void SetValoareTotalaValuta(const QString& v);
    bool ConsumulAFostModificat() const { return FStocat.FConsumulAFostModificat; } // by hand
    void SetConsumulAFostModificat(bool v);

    // These mark it also when nothing differs.
    void SetDateClient(const TDateClient& v) override;
    void SetDateClient2(const TDateClient& v) override;
    void SetDateOferta(const TDateOferta& v) override;
    const QString& IDUnicClient(int Nr = 1) const {
        return Nr == 2 ? FStocat.FIDUnicClient2 : FStocat.FIDUnicClient;
    } // IDUnicClientNr
    void SetIDUnicClient(const QString& Cod, int Nr = 1);
    const QString& CuloarePlc() const { return FStocat.FCuloarePlc; } // cladding colour, its remark
    void SetCuloarePlc(const QString& v);
    const QString& CuloarePlcObs() const { return FStocat.FCuloarePlcObs; }
    void SetCuloarePlcObs(const QString& v);
    const QString& GrupaFeronerieImplicita() const { return FStocat.FGrupaFeronerieImplicita; } // default hardware
    void SetGrupaFeronerieImplicita(const QString& v);
    const QString& CuloareFeronerieImplicita() const { return FStocat.FCuloareFeronerieImplicita; }
    void SetCuloareFeronerieImplicita(const QString& v);
    bool AdausSuplimentarSiLaAcc() const {
        return FStocat.FAdausSuplimentarSiLaAcc;
    } // the extra markup takes accessories too
    void SetAdausSuplimentarSiLaAcc(bool v);

    // These mark the order and everything in it modified; the internal codes only when they differ.
    const TCuloareSimplu& Culoare() const { return FStocat.FCuloare; }
    void SetCuloare(const TCuloareSimplu& v);
    void SetCuloareBaza(const QString& v);
    const QString& Introducere() const { return FStocat.FIntroducere; } // opening and closing text of the offer
    void SetIntroducere(const QString& v);
    const QString& Incheiere() const { return FStocat.FIncheiere; }
    void SetIncheiere(const QString& v);
    const QString& CodInternComanda() const { return FStocat.FCodInternComanda; }
    void SetCodInternComanda(const QString& v);
    const QString& CodIntern2Comanda() const { return FStocat.FCodIntern2Comanda; }
    void SetCodIntern2Comanda(const QString& v);
    const QString& CodIntern3Comanda() const { return FStocat.FCodIntern3Comanda; }
    void SetCodIntern3Comanda(const QString& v);

    // These mark the order's own flag and make the consumption due when the value differs.
    double Discount() const { return FStocat.FDiscount; } // percent
    void SetDiscount(double v);
    double Discount2() const { return FStocat.FDiscount2; }
    void SetDiscount2(double v);
    double AdausSuplimentar() const { return FStocat.FAdausSuplimentar; } // extra markup
    void SetAdausSuplimentar(double v);
    const QString& Adausuri() const { return FStocat.FAdausuri; } // markups; carriage returns make no difference
    void SetAdausuri(const QString& v);
    const QString& AdausuriMontaj() const {
        return FStocat.FAdausuriMontaj;
    } // of the installation; all positions take them
    void SetAdausuriMontaj(const QString& v);
    int ClasaVant() const { return FStocat.FClasaVant; } // wind class
    void SetClasaVant(int v);
    TInaltimeMontaj InaltimeMontaj() const { return FStocat.FInaltimeMontaj; }
    void SetInaltimeMontaj(TInaltimeMontaj v);
    void SetValutaBaza(const QString& v) override;
    void SetswSeFolosesteCodifElemente(bool v) override;

    // ---- Choices that pass on to the positions (OptiuniComanda.cpp) ----

    // Bead and gasket types of frames and sashes; the windows of the order's series take them.
    const QString& TipSGTocImplicita() const { return FStocat.FTipSGTocImplicita; }
    void SetTipSGTocImplicita(const QString& v);
    const QString& TipSGCcvImplicita() const { return FStocat.FTipSGCcvImplicita; }
    void SetTipSGCcvImplicita(const QString& v);
    // Gasket types of windows and of doors in the order's series.
    QString TipGarnituriFer() const;
    void SetTipGarnituriFer(const QString& v);
    QString TipGarnituriUsa() const;
    void SetTipGarnituriUsa(const QString& v);
    // Installation and dowel kind. "Simplu": the positions keep theirs.
    void SetTipMontaj(const QString& v) override;
    void SetTipMontaj_Dibluri(const QString& v) override;
    void SetTipMontaj_Simplu(const QString& v); // puts the dowel kind in line with it
    void SetTipMontaj_Dibluri_Simplu(const QString& v);
    void SetTipMontaj_PtSchimbareSerie(const QString& TipMontaj, const QString& SerieNoua); // while the series changes

    // Replaces the glass of that name, empty: any, as the order's default and, when asked, in the positions.
    void SchimbaTermopan(const TTermopan& Nou, const QString& DenDeSchimbat, bool SiLaToatePozitiile);
    void SchimbaSimpluTermopanImplicit(const TTermopan& Nou); // only the default
    // Returns nothing when all openings have the order's glass (ToateObiecteleAuTermopanulCom), else another one's name.
    std::optional<QString> TermopanDiferitDeAlComenzii() const;
    // Changes all glazing bars. Returns the number of openings whose glass refuses inner ones.
    int SchimbaTipSprosuri(const TTipSprosuriNou& Nou);
    void SchimbaCuloarePlacare(const TCuloare& Culoare); // cladding of the order and of the positions of its series
    void Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat); // where the cladding has that colour
    // The default hardware colour; when asked, also of the windows whose series offers it.
    void SetCuloareFeronerieImplicita_PerComanda(const QString& Culoare, bool SiLaToatePozDinComanda);
    double SchimbaArticolFeronerie(const QString& CodV, const QString& CodN); // sums the answers of the windows
    void SeteazaScurgere(const QString& Cod,
                         const QString& Denumire); // a drainage of the series, by code, else by name
    void ReseteazaTipImbColtLaToateFerestrele();   // no window asks for a corner joint of its own
    void PreiaAdausuriGeneraleOriginale();         // takes the markups of its set anew
    void StergePreturi();                          // drops consumption and markups
    void AscundeFerUsiSiStergePreturi();           // and hides the positions
    void SeteazaDateVanzator(const QString& Cod, const QString& Nume, const QString& Functie, const QString& Email,
                             const QString& Tel);

    // ---- Finding positions (PozitiiComanda.cpp) ----

    int UltimaPozitie() const { return FUltimaPozitie; }
    int NrFerestreUsi() const { return int(FFerestreUsi.size()); } // own windows
    int NrPanouri() const { return int(FPanouri.size()); }
    int NrPozitii() const { return NrFerestreUsi() + NrPanouri(); }
    TFereastraUsa* FerestreUsi(int Index) const; // by index, in the order in which they joined
    TPanou* Panouri(int Index) const;
    int IndexFereastraDupaPozitie(int Pozitie) const; // -1 when absent
    int IndexPanouDupaPozitie(int Pozitie) const;
    TFereastraUsa* FereastraUsaDupaPozitie(int Cod) const; // an own window or a panel's member
    TPanou* PanouDupaPozitie(int Pozitie) const;
    TObjComanda* ObiectDupaPozitie(int Pozitie) const;  // an own window or a panel
    TObjComanda* ObiectDupaOricePozitie(int Cod) const; // also a member; p * 1000 names position p
    TObjComanda* ObjUltimaPozitie() const { return ObiectDupaPozitie(FUltimaPozitie); }
    TObjComanda* ObiectDupaCodificare(const QString& CodObj) const;
    TObjComanda* ObiectDupaFormaPredef(const QString& CodFormaPredef) const;
    TFereastraUsa* FereastraUsaDupaCodUnicElm(int CodUnicElm) const; // by the element code of any of its pieces

    std::vector<TFereastraUsa*> ListaDoarFerUsi() const; // own windows
    std::vector<TPanou*> ListaDoarPanouri() const;
    std::vector<TObjComanda*> ListaFerUsiSiPanouri() const;                             // own windows, then panels
    std::vector<TObjComanda*> ListaObjComanda() const;                                  // the same by position number
    std::vector<TFereastraUsa*> ListaToateFerUsi(bool SortatDupaPozitie = false) const; // own windows, then members
    std::vector<TObjComanda*> ListaToateFerUsiSiPanouri() const;                        // and then the panels

    // ---- Selection; -1: none ----

    int PozFereastraUsaSel() const { return FPozFereastraUsaSel; }
    void SetPozFereastraUsaSel(int Cod);
    int PozPanouSel() const { return FPozPanouSel; }
    void SetPozPanouSel(int Pozitie);
    int PozObjSelUnic() const { return FPozObjSelUnic; } // the code selected last, of any kind
    void SetPozObjSelUnic(int Cod);
    TFereastraUsa* FereastraUsaSelectata() const;
    TPanou* PanouSelectat() const;
    TObjComanda* ObjComandaSelectat() const;    // the panel, else the window
    TObiectSelectat ObiectSelectatUnic() const; // what PozObjSelUnic names
    TFereastraUsa* FereastraUsaSelectataOricare() const { return ObiectSelectatUnic().FereastraUsa; }
    TOchi* OchiSelectatUnic() const; // the selected opening of that window
    int PozitieProfilLegaturaSelectat() const;
    TProfilLegatura* ProfilLegaturaSelectat() const;

    // ---- Adding; each returns the new position code and throws EMesajUtilizator beyond PozitieMaxima ----

    // A window on that shape, which is required. It takes the colour of the shape's first side and the next position.
    int AdaugaFerUsa(const TDateFerUsa& Date, bool ExcludePlacarea, std::unique_ptr<TFormaNereg> FormaN);
    // The same as a member of the selected panel; -1 when there is none.
    int AdaugaFerUsaLaPanouSelectat(const TDateFerUsa& Date, bool ExcludePlacarea, std::unique_ptr<TFormaNereg> FormaN);
    int AdaugaFereastraUsa(std::unique_ptr<TFereastraUsa> Fereastra);
    int AdaugaPanou(std::unique_ptr<TPanou> Panou);
    int AdaugaPanou(int NrBucati, const QString& Serie, const QString& SubSerie, const QString& Destinatie,
                    const QString& TipMontaj, const TCuloareSimplu& Culoare, const TTermopan& Termopan);
    // A window goes into the panel that the selection is in, else into the order; -1 when that panel refuses it.
    int AdaugaObjComanda(std::unique_ptr<TObjComanda> Obj);

    // ---- Deleting; each returns whether it found something. Later positions move up ----

    bool StergeFereastra(int Cod);
    bool StergeFereastraSelectata();
    bool StergePanou(int Pozitie);
    bool StergeLegatura(int Cod); // a connecting profile; true as soon as its panel exists
    bool StergeObiect(int Cod);   // any of these, or with PozitieAccesoriiComanda the order's accessories

    // ---- Replacing; null changes nothing, an object for a place that does not exist is retired itself ----

    void SetFerestreUsi(int Index, std::unique_ptr<TFereastraUsa> Fereastra);
    void SetPanouri(int Index, std::unique_ptr<TPanou> Panou);
    void SetFereastraUsaDupaPozitie(int Cod, std::unique_ptr<TFereastraUsa> Fereastra);
    void SetPanouDupaPozitie(int Pozitie, std::unique_ptr<TPanou> Panou);
    void SetFereastraUsaSelectata(std::unique_ptr<TFereastraUsa> Fereastra);
    void SetPanouSelectat(std::unique_ptr<TPanou> Panou);
    void SchimbaObjComanda(int Cod, std::unique_ptr<TObjComanda> Obj); // a window or a panel
    // Takes a window or panel that was replaced or deleted, also one of a panel's, and keeps it alive for the calls that
    // still run in it: see TPastreazaPozitiile.
    void Retrage(std::unique_ptr<TObjComanda> Obj);

    // ---- Renumbering ----

    void UrcaPozitiaObj(int Pozitie);                // one number higher
    void CoboaraPozitiaObj(int Pozitie);             // one number lower
    void InterschimbaPozitiaObj(int Cod1, int Cod2); // swaps two own windows, two panels or two members of one panel
    // Swaps the objects alone: the consumption, the undo history and a member's parts of the panel stay with the position.
    // Returns false for a pair that cannot be swapped.
    bool InterschimbaDoarPozitiile(int Cod1, int Cod2);

    // ---- Sizes in mm, -1 without such a window. Writing replaces an irregular window (DimensiuniComanda.cpp) ----

    double TotalWidthFerUsaPoz(int Pozitie) const;
    double TotalHeightFerUsaPoz(int Pozitie) const;
    void SetTotalWidthFerUsaPoz(int Cod, double v);
    void SetTotalHeightFerUsaPoz(int Cod, double v);
    void SetTotalWidthAndHeightFerUsaPoz(int Cod, double TotalWidth, double TotalHeight);
    double TotalWidthFerUsaSel() const;
    double TotalHeightFerUsaSel() const;
    void SetTotalWidthFerUsaSel(double v) { SetTotalWidthFerUsaPoz(FPozFereastraUsaSel, v); }
    void SetTotalHeightFerUsaSel(double v) { SetTotalHeightFerUsaPoz(FPozFereastraUsaSel, v); }
    double WidthOchiSel() const; // of the selected opening
    double HeightOchiSel() const;
    void SetWidthOchiSel(double v);
    void SetHeightOchiSel(double v);
    void SetWidthHeightOchiSel(double Width, double Height);

    // ---- Upkeep (IntretinereComanda.cpp) ----

    // Splits the frame sides of changed windows that are longer than the longest bar.
    void ImparteProfileTocDacaSuntMaiLungiDecatBara();
    // In files of older programs, takes the mitre off corners where only one side has additional profiles.
    void AjusteazaProfileAdausTocNV10_0_19();
    // Gives every rectangular window an outline. Returns whether there was one, converted or not.
    bool SchimbaToateInFormaNereg();
    void ConvertesteProfileSupVechi();                  // moves old four-sided additional profiles onto the sides
    void CompleteazaFaraSprosuriInterioareDinCatalog(); // asks the catalogue which glass refuses inner glazing bars
    void SeteazaApartineDeLaAccesorii();                // renews the belongs-to texts of the positions' accessories
    void CalculeazaCotePrinDesenareFeronerieDinSet();   // places all hardware by drawing it on a scrap picture
    // Copies the articles named one a line from a table of hardware articles, ordered by code, into FDetaliiBlocatori.
    void AdaugaBlocatoriLaDetaliiBlocatori(const QString& sBlocatori, TDataSet& cdsArtFer);
    void AdaugaBlocatoriObjLaDetaliiBlocatori(TObjComanda& Obj); // the blockers of all its sashes
    // Brings codes and names in line with the catalogue and removes positions that cannot be repaired; what it did goes
    // into the engine's messages (VerificareComanda.cpp).
    bool VerificaComandaOK(TTipVerificareComanda Tip, IGenericProgressBar* iProg = nullptr);

    // ---- Messages of the positions (MesajeComanda.cpp) ----

    QString DenumirePozitie(const TObjComanda& Obj) const; // as messages name it, with its pieces
    bool AreMsgErr() override;
    QString MsgErrText() override;
    TStringList MsgErrStrings() override;
    bool AreMsgBlockSave() override;
    QString MsgBlockSaveText() override;
    bool AreMsgBlockReports() override;
    QString MsgBlockReportsText() override;

    // ---- Counts, in pieces (TotaluriComanda.cpp) ----

    int NrTotalFerUsi(TModInsumareElemente Mod, const TBucPerFerUsaFunc& Buc) const; // over own windows and members
    int NrTotalFerestreUsi(TModInsumareElemente Mod) const;
    int NrTotalTipObj(const QString& TipRO, TModInsumareElemente Mod) const;
    int NrTotalFerestre(TModInsumareElemente Mod) const;
    int NrTotalUsi(TModInsumareElemente Mod) const;
    int NrTotalUsiBalcon(TModInsumareElemente Mod) const;
    int NrTotalUsiDupaFeronerie(TModInsumareElemente Mod) const;                // those with door hardware
    int NrTotalOchiFix(TModInsumareElemente Mod) const;                         // fixed glazed openings
    int NrTotalPaneluri(TModInsumareElemente Mod) const;                        // opaque fillings
    int NrTotalTermopane(TModInsumareElemente Mod) const;                       // glass units
    int NrTotalFormeNereg(TModInsumareElemente Mod) const;                      // windows that are no rectangles
    int NrTotalFerCuSprosuriTip(TTipSpros Tip, TModInsumareElemente Mod) const; // windows with such glazing bars
    int NrTotalPrLegAdausTocAcc(TModInsumareElemente Mod) const; // panels with profiles or accessories of their own
    int NrTotalPozitii(TModInsumareElemente Mod) const;          // pieces of own windows and panels
    int NrPozitiiIncluse(TModInsumareElemente Mod) const;        // the same, each counted once
    int NrTotalRame() const;                                     // included frames and sashes
    int NrTotalCcv() const;                                      // included sashes
    int NrBolte() const;                                         // included arches
    int NumarProfileCuBolta() override;
    int WindowsDoorsTotalQty() override { return NrTotalFerestreUsi(mnfuToate); }
    int NumarTotalAccesorii() const;                 // records, not pieces
    int NumarVariabileAdausuri() const;              // the most markup variables that a position has
    int CodObjEsteUnic(const QString& CodObj) const; // how many positions have that code: unique up to 1
    // Joinery areas in m2. "Brut": of the enclosing rectangles; "Total": also what is not included.
    double SuprafataTotalaTamplarieMP() const;
    double SuprafataTotalaTamplarieMPBrut() const;
    double SuprafataTotalaTamplarieMPTotal() const;
    double SuprafataTotalaTamplarieMPBrutTotal() const;

    // ---- Prices and dates ----

    double DeterminaValoareComanda(int Precizie) const; // positions and accessories less discounts; -2: two decimals
    double ValoareComanda(int Precizie) const;          // the stored total when there is one
    double PretFaraTVA() const;                         // without discounts
    double PretAccComandaFaraTVA() const;               // of the order's own accessories
    double TVA() const;                                 // percent
    double ValVariabilaAdausuriInsumata(const QString& Den) const; // a markup variable over positions and accessories
    bool VechimeFerUsiCelMult(int Zile) const;                     // no window is older
    TDateTime DataCreareMin() const;
    TDateTime DataCalcConsumMin() const; // 0 when a window was never calculated; the largest float without any date
    TDateTime DataTabelSursa() const;    // of the yearly table from which it was opened; 0 for none
    void CompleteazaTDateCalcConsum();   // notes who calculates the consumption now

    // ---- Summaries of what is included (SumarComanda.cpp) ----

    // Profile codes, sorted and joined by ", ": frames, sashes, bars, false mullions, beads, additional profiles.
    QString CoduriToc() const;
    QString CoduriCcv() const;
    QString CoduriBnd() const;
    QString CoduriStulp() const;
    QString CoduriBndStulp() const;
    QString CoduriBagheta() const;
    QString CoduriPrSup() const;
    // Distinct values, one a line, in the order met.
    QString DenTermopane() const;
    QString ListaSeriiProfile() const;
    QString ListaSeriiProfileAcc() const; // of the accessories
    QString ListaCulori() const;
    QString OptiuniSelCumulat() const; // of the order and all windows, included or not
    // The same, sorted.
    QString SeturiFeronerie() const;
    QString GrupeFeronerie() const;
    QString MarciFeronerie() const;
    QString FurnizoriFeronerie() const; // each with its quantity
    QString TipuriFerestre() const;
    QString TipuriMontaj() const;
    QString GrupeAccesorii();               // both give the group "0" to accessories without one
    TStringList GrupeAccesoriiDeImpartit(); // the groups that are not tied to windows
    // The value of the first included position, else of an accessory.
    TCuloareSimplu Culoare_PrimulObj() const;
    QString CuloarePlc_PrimulObj() const;
    QString SerieProfile_PrimulObj() const;
    QString SubSerieProfile_PrimulObj() const;
    QString FeronerieMarcaCul_PrimulObj() const; // hardware brand and colour

    bool AreFormeNereg() const;                                   // a window has an outline
    bool AreIntradevarFormeNereg(TModInsumareElemente Mod) const; // one that is no rectangle
    bool AreFeronerieDeUsa() const;
    bool AreSprosuri() const;
    bool ToateElementelePeSeriaComenzii() const; // all positions have the order's series
    // No position has markups that differ from the order's. "NeexLaListare": of those listed, members too.
    bool ToateElementeleFolosescSauAuAdausurileComenzii() const;
    bool ToateElemNeexLaListareFolosescSauAuAdausurileComenzii() const;
    // All listed positions have the markup variables of that one; null: of the first.
    bool ToateElemNeexLaListareAuAcelasiNumarDeVariabileCuAcelasiCod(const TObjComanda* ObjExtern = nullptr) const;

    // ---- What a firm order includes (ElementeComanda.cpp) ----

    // The element list, "1,2001,2000,Accesorii" or "...,AccGr=G,AccNo=0.1;3.0": written from the flags, applied to them.
    QString ListaElementeComanda(bool Detaliat) const;
    void SeteazaElementeleComenzii(const QString& Elemente);         // throws EConvertError before it changes anything
    static QStringList CreazaListaElemente(const QString& Elemente); // the items of such a text that mean something
    void ReseteazaElementeleComenzii();                              // includes everything
    void SeteazaElementeleDeLaUltimaSalvare();                       // list kind and elements as stored in the file
    void SeteazaExclusLaListare(bool sw);                            // on everything
    // The flags of the window, profile or accessory with that first element code; false when there is none.
    bool CodUnicElementInclusInComanda(int CodUnicElement) const;
    bool CodUnicElementExclusLaListare(int CodUnicElement) const;
    bool ConsumElm_InclusInComanda(int Pozitie, const QString& SubPozitie2) const; // of a consumption row

    // ---- Accessories (AccesoriiComanda.cpp) ----

    TAccesorii* AccesoriiObj(const TObjComanda* Obj) const; // a member's list is its panel's
    TAccesorii* AccesoriiPozObj(int Pozitie) const { return AccesoriiObj(ObiectDupaPozitie(Pozitie)); }
    std::vector<TAccesorii*> ListaToateAcc() const; // the order's, then by position number
    TLocAccesoriu AccesoriiDupaCodElm(int PrimulCodUnicElm) const;
    TAccesoriu AccesoriuDupaCodElm(int PrimulCodUnicElm) const; // an empty record when there is none
    TAccesoriu AccesoriuPtGenereazaDocumenteAccesoriu() const;  // the one whose documents are being made
    void Reseteaza_IndexAccPtDocumenteAccesoriu();
    bool AreAccesoriiIncluseInComanda() const;
    // The sorted values that the included accessories give to the script parameters "A,B".
    TStringList ListaValoriParametriAccesorii(const QString& Parametri) const;
    QString ValoriParametriAccesorii(const QString& Parametri) const; // one a line

    // Editing through ISelectieAccesorii (SelectieAccesorii.h). Null variants leave a value as it is.
    TRezultatAccesoriu AddAccessory(const QString& Code, double Quantity, double Price, const QString& Obs) override;
    bool AddOrModifyAccessory(const QString& Code, double Quantity, double Price, const QString& Obs) override;
    bool DeleteAccessory(const QString& Code) override;
    bool ModifyAccessoryByIndex(TAccesorii& Lista, int Index, const QVariant& Quantity, const QVariant& Price,
                                const QVariant& Obs);
    bool ModifyAccessoryDetailsByIndex(TAccesorii& Lista, int Index, const TAccDetaliiWebMod& Detalii);
    bool DeleteAccessoryByIndex(TAccesorii& Lista, int Index);

    // ---- Working tables (TabeleComanda.cpp, StatisticaComanda.cpp) ----

    double ValoareValutaBaza() const; // exchange value of the base currency; 0 when it is not listed
    double ValoriGlobale_Valoare(const QString& Cod) const;
    QString ValoriGlobale_Observatii(const QString& Cod) const;
    double GlobalValuesValue(const QString& Code) override { return ValoriGlobale_Valoare(Code); }
    // Notes a series with the catalogue's gasket types, unless the order has it already.
    void IntroduceSerieIn_cdsSetariSeriiLoc(const QString& Serie, const QString& SubSerie);
    // Puts a table of series settings on the row of the sub-series, else on one of the series.
    static bool CautaSetariSerie(TDataSet& Setari, const QString& Serie, const QString& SubSerie);
    static void CreazaTabel_TabelValute(TKSClientDataSet& cds);
    static void CreazaTabel_ValoriGlobale(TKSClientDataSet& cds);
    void cdsDimDebGen_Initializeaza(); // its order of rows, no change log

    // Named values of FcdsDiverse; a missing one gives 0, empty or false, and leaves the table alone.
    double ExtrageDinCdsDiverse_Float(const QString& Variabila) const;
    TDateTime ExtrageDinCdsDiverse_DateTime(const QString& Variabila) const;
    QString ExtrageDinCdsDiverse_String(const QString& Variabila) const;
    bool ExtrageDinCdsDiverse_Bool(const QString& Variabila) const;
    void ExtrageDinCdsDiverse_CDS(const QString& Variabila, TKSClientDataSet& cds) const;
    void StergeDinCdsDiverse(const QString& Variabila);

    void Genereaza_ConsumElementPozitieBaza(); // splits FConsumElement into a table per position
    TKSClientDataSet* ConsumElementPozitieBaza(int PozitieBaza) const; // one of those; null when it has no rows
    // Deletes the rows of those positions from both consumption tables, which are ordered by position afterwards.
    void StergeConsumulPozitiilor(const std::vector<int>& Pozitii);
    static void ModificaPozitieInConsum(TDataSet& cds, int PozVeche, int PozNoua); // renumbers the rows of a position
    static void InverseazaPozitieInConsum(TDataSet& cds, int Poz1, int Poz2);      // swaps those of two
    // Complete a row just copied from a cutting table, a hardware set of an older layout.
    static void Campuri_FcdsDimDebGen_Diferite(TDataSet& cdsOld, TDataSet& cdsNew);
    void Campuri_FcdsSetFer_Diferite(TDataSet& cdsOld, TDataSet& cdsNew) const;

    // Counts and markup variables in all, by series and by colour; the same zipped and enciphered, for "VarStatistica".
    std::unique_ptr<TKSClientDataSet> CreazaTabelVariabileStatistica() const;
    QByteArray CreazaTabelVariabileStatisticaInStreamCriptat() const;

    // ---- Pictures that travel with the order (ImaginiComanda.cpp) ----

    // Both copy an image of the data folder into the order and return whether they added one.
    bool AdaugaImagineTermopan(const QString& DenumireT);
    bool AdaugaImagineDbImage(const QString& DbImage, bool SiVertical);
    void StergeImagini0Din_FDbImage();                              // drops rows without a picture
    void StergeImaginiTermopaneInexistente();                       // drops glass images that no opening uses
    TCuloareDesenProfil CuloareProfil(const TProfil& Profil) const; // on the side from which the model is seen
    // Gives the brush the profile's texture, turned by its angle in degrees, or else its colour.
    void SeteazaBrushProfil(TVCLCanvasEml& Suprafata, const TProfil& Profil, bool swTransparenta, double Unghi);

    // ---- Its rows in the local database (DateComandaSQL.cpp) ----

    bool RetinutPeserver() const { return FTipListaLaDeschidere != tlNu; } // it has such rows
    // Both readers log a database error and then leave the records as they were.
    bool CitesteDateOfertaDinTabel();                         // returns whether the offers table has its row
    void CitesteDateClientDinTabel(int Nr, bool Obligatoriu); // Obligatoriu: also for an order opened from a file
    void SeteazaIDUnicClientSiCitesteDateClientDinTabel(const QString& IDUnicCl, int Nr);
    void SalvarePartialDateOfertaInTabel(); // writes delivery address, dealer and offering point back
    // Renews the opened-by mark of its row; the order becomes read-only when another user holds it.
    void MarcheazaDeschisInListaDeOferte();
    void MarcheazaDeschisInListaDeOferteNuMaiDesDe10minute();
    void ReseteazaDateClient(int Nr) { (Nr == 2 ? Stocat().FDateClient2 : Stocat().FDateClient).Reset(); }
    void ReseteazaDateOferta() { Stocat().FDateOferta.Reset(); }

    // ---- Names ----

    QString InternalCode() override { return FStocat.FCodInternComanda; }
    QString InternalCode2() override { return FStocat.FCodIntern2Comanda; }
    const QString& DenTermopanImplicit() const { return FTermopanImplicit.Denumire; }
    QString DoarFisierComanda() const;      // the file's name without folder and extension
    QString TipOfCom() const;               // "Ofertă", "Comandă" or "ComandaEx", translated
    QString DateOferta_FT_Denumire() const; // of the glass supplier
    // It is that order: by the unique codes when both have one, else by the offer ID.
    bool IDUnicOfertaSauCodUnic(const QString& IDUnicOferta, int CodUnic) const;
    QString SerieProfileRead(const QString& Serie) const; // the catalogue's present name of a series
    // Largest angle at which an arch is coupled with the sides: the setting, without a catalogue the stored value.
    double UnghiMaxCuplareBoltaCuLaterale();

private:
    friend class TPastreazaPozitiile;
    friend class FileReadContext; // puts positions in as they are stored

    void CreeazaTabele();
    QString TipGarnituri(const QString& Camp) const;
    void SetTipGarnituri(const QString& Camp, const QString& v);
    template <class T>
    bool Schimba(T& Camp, const T& v); // stores a value that differs and marks the order's own flag
    int PozitieNoua() const;           // the next number; throws when there is none
    void CompleteazaAdausuri(TObjComanda& Obj);
    void PreiaDinFereastra(TFereastraUsa& Fereastra);
    void InchideGolul(int Pozitie, bool CuReConsum);
    void MutaPozitia(int Pozitie, int Pas);
    std::vector<TAccesorii*> ListeAccesorii() const; // the order's, the own windows', the panels'
    static std::vector<const TAccesoriu*> AccesoriiIncluse(const TAccesorii& Lista);
    TStringList GrupeleAccesoriilorIncluse();
    QStringList ElementeleGrupeiDeAccesorii(bool Detaliat) const;
    void IncludeTotul(bool Inclus);
    QImage TexturaProfil(const QString& DbImage, double Unghi);
    void DupaCitire(const TParametriDeschidere& Parametri, IGenericProgressBar* iProg, TRezultatDeschidere& Rezultat);

    std::vector<std::unique_ptr<TFereastraUsa>> FFerestreUsi; // not sorted by position
    std::vector<std::unique_ptr<TPanou>> FPanouri;
    std::vector<std::unique_ptr<TObjComanda>> FRetrase; // replaced or deleted, not yet destroyed
    int FApeluriDeschise = 0;                           // living TPastreazaPozitiile
    int FUltimaPozitie = 0;
    int FPozFereastraUsaSel = -1, FPozPanouSel = -1, FPozObjSelUnic = -1;

    TValoriComandaCFU FStocat;
    std::map<int, std::unique_ptr<TKSClientDataSet>> FcdsConsElmPozitie;
};

using TArrayOfTComandaCFU = std::vector<TComandaCFU*>;

// Changing a window often replaces it, while one of its own methods still runs. So an order never destroys a position
// that it replaces or deletes: it retires it, and the retired ones are destroyed when the last of these guards ends (and
// with the order). A function that may replace a position and goes on using it, or any part of it, opens one first:
//
//     const TPastreazaPozitiile pastreaza(ParinteComanda());
class TPastreazaPozitiile {
public:
    explicit TPastreazaPozitiile(TComandaCFU* Comanda); // null: does nothing
    ~TPastreazaPozitiile();
    TPastreazaPozitiile(const TPastreazaPozitiile&) = delete;
    TPastreazaPozitiile& operator=(const TPastreazaPozitiile&) = delete;

private:
    TComandaCFU* const FComanda;
};

NV_EXCEPTION(EFisierComandaDeteriorat, EDoNotSendException); // an order file is cut short or contradicts itself
