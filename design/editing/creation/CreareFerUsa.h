// The editor that adds one window, door or balcony door to an order or to one of its panels: it holds the choices that
// come before the creation and keeps them in line with the catalogue of the chosen series.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/Culori.h"
#include "design/definitions/Enumerari.h"
#include "design/definitions/parts/Termopan.h"
#include "platform/data/DataSource.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class IFunctiiNV;
class TComandaCFU;
class TFereastraUsa;
class TFormaNereg;
class TLatura;
class TNVEngine;
class TObjComanda;
class TPanou;
struct TCuloriProfilCerute;
struct TProfil;

enum TTipCreareFerUsa { tcfuFereastra, tcfuUsa, tcfuUsaBalcon };
enum TTipMesajCreareFerUsa {
    mcfuNu,
    mcfuX0,            // no width
    mcfuY0,            // no height
    mcfuCodObjVid,     // the order names its positions by codes, and this one has none,
    mcfuCodObjNonUnic, // or one that is taken
    mcfuDataSetEmpty,  // no frame or threshold profile to choose
    mcfuTocPragIncomp, // frame and threshold cannot be joined
    mcfuSetPrToc,      // the set of frame profiles cannot be used
    mcfuBolta          // no arch up to a half circle lets the shape have the size, or one is tighter than its profile
};
enum TTipMesajOptionalCreareFerUsa { mocfuNu, mocfuXMax, mocfuYMax }; // wider, higher than the profile allows

struct TMesajCreareFerUsa {
    TTipMesajCreareFerUsa Tip = mcfuNu;                  // why nothing was created
    TTipMesajOptionalCreareFerUsa TipOptional = mocfuNu; // a warning that does not stop the creation
    QString sMesaj, sMesajOptional;
};

// Use: SetariInitiale, the choices, CreazaFereastraUsa; then the editor is destroyed. It shows nothing itself: a user
// interface binds to its lists and handlers. Sizes are mm.
class TCreareFerUsa {
public:
    struct TDupaDerulare { // called after a move in the list of that name
        std::function<void()> Toc, Otel, Prag, OtelPrag;
    };
    struct TCreata {
        TFereastraUsa* FerUsa = nullptr; // owned by the order or the panel; null when the message refuses
        TMesajCreareFerUsa Mesaj;
    };
    struct TCuloareInlocuita {
        QString Veche, Noua;
    };

    explicit TCreareFerUsa(TNVEngine* engine);
    ~TCreareFerUsa(); // saves the series' settings when RetineProfilImplicit changed them
    TCreareFerUsa(const TCreareFerUsa&) = delete;
    TCreareFerUsa& operator=(const TCreareFerUsa&) = delete;

    // Returns the kind for "Fereastra", "Usa" or "UsaBalcon". Throws for any other text.
    static TTipCreareFerUsa TipCreareFerUsa(const QString& tipObj);

    // Prepares one creation with the order's defaults. When objSel is a panel or one of its members, the window joins
    // that panel and takes its defaults; for a connecting profile pass its panel.
    void SetariInitiale(TComandaCFU& comanda, TObjComanda* objSel, TTipCreareFerUsa tip,
                        TDupaDerulare dupaDerulare = {});
    // Checks the choices and adds the window.
    TCreata CreazaFereastraUsa();
    // Makes the chosen frame and threshold profiles the defaults of the sub-series.
    void RetineProfilImplicit();

    // ---- Choices that change nothing else ----
    double FDimX = 0, FDimY = 0;      // outer size
    int FCotaScazuta = 0;             // taken off each side
    QString FCodificare, FDestinatie; // the position's code, its location
    QString FGrupaFer, FTipMontaj;    // hardware group, kind of installation
    int FNrFormaAleasa = 0;           // index of the chosen shape
    bool FPermiteImbTehnoHFL = false; // the corner joint HFL is allowed

    // ---- Choices that others follow ----
    bool InSetariInitiale() const { return FInSetariInitiale; } // the order's or panel's defaults still hold
    void SetInSetariInitiale(bool v);                           // false also drops the warning of a replaced colour
    int NrBuc() const { return FNrBuc; }
    void SetNrBuc(int v); // ignores more than one piece in a panel, unless the settings allow it
    const QString& Serie() const { return FSerie; }
    void SetSerie(const QString& v);
    const QString& SubSerie() const { return FSubSerie; }
    void SetSubSerie(const QString& v); // EDoNotSendException when the series has none
    const TCuloareSimplu& Culoare() const { return FCuloare; }
    void SetCuloare(TCuloareSimplu v);
    void SetCuloareBaza(const QString& v);
    const QString& DenTermopan() const { return FTermopan.Denumire; } // the glass unit
    void SetDenTermopan(const QString& v);
    bool DeschidereExterior() const { return FDeschidereExterior; } // built to open outwards
    void SetDeschidereExterior(bool v);
    bool swProfileDif() const { return FswProfileDif; } // each side may have a profile of its own
    void SetswProfileDif(bool v);
    const QString& SetPrToc() const { return FSetPrToc; } // name of the set of frame profiles; empty: none
    void SetSetPrToc(const QString& v);

    // The same in the user's language.
    TCuloareSimplu Culoare_Trad() const;
    void SetCuloare_Trad(const TCuloareSimplu& v);
    QString DenTermopan_Trad() const;
    void SetDenTermopan_Trad(const QString& v);
    QString GrupaFer_Trad() const;
    void SetGrupaFer_Trad(const QString& v);
    QString TipMontaj_Trad() const;
    void SetTipMontaj_Trad(const QString& v);

    // ---- Shapes ----
    void AdaugaFormaNereg(std::unique_ptr<TFormaNereg> forma); // behind the predefined ones
    TFormaNereg* FormeNereg(int index) const;                  // null outside the list
    int NrFormeNereg() const { return int(FFormeNereg.size()); }
    void SelecteazaLaturaFN(double x, double y); // the side of the chosen shape that the lists edit
    int NrLaturaSel() const { return FNrLaturaSel; }

    // ---- What follows from the choices ----
    TPanou* PanouSel() const { return FPanouSel; }
    const TTermopan& Termopan() const { return FTermopan; }
    const QString& Umplutura(int nr) const { return FUmpluturi.at(nr - 1); } // name of the glass unit's layer 1 to 5
    const QString& CuloriAcceptate() const { return FCuloriAcceptate; }      // of the sub-series, one a line
    TTipInversareTocIntExt TipInversareTocIntExt() const { return FTipInversareTocIntExt; }
    QStringList CompleteazaSeturiPrToc(); // the names of the frame sets, after an empty one
    int CotaBuzaToc() const;              // lip of the chosen frame profile
    bool PermiteCulAplInt() const;        // that profile takes an applied colour inside, outside, in the rebate
    bool PermiteCulAplExt() const;
    bool PermiteCulAplFlt() const;
    // Returns once the colour that a change of sub-series had to replace.
    std::optional<TCuloareInlocuita> PreiaAvertismentCuloareInlocuita();

    // ---- Lists for a user interface: frames, thresholds, their steels; colours, kinds of installation ----
    TKSClientDataSet FcdsToc, FcdsPrag, FcdsOtel, FcdsOtelPrag;
    TKSClientDataSet FcdsCulori, FcdsCuloriApl, FcdsCuloriPlc, FcdsMontaj;
    TDataSource FdsToc{&FcdsToc}, FdsPrag{&FcdsPrag}, FdsOtel{&FcdsOtel}, FdsOtelPrag{&FcdsOtelPrag};

    // ---- The laser distance meter ----
    bool TelemetruActiv() const;
    void SetTelemetruActiv(bool v);
    void SetOnSizeChange_Extern(std::function<void(double latime, double inaltime)> v); // told of each measured size
    void PrimesteMasuratoare(const std::vector<int>& mm); // takes width and height of the hole in the wall
    bool BluetoothAvailable() const;
    bool BluetoothDeviceAvailable() const;
    bool TelemetruReading() const;

private:
    struct TLista { // the frame or the threshold list with its steels
        TKSClientDataSet &Profile, &Otel;
        bool EstePrag;
        QString CampImplicit; // the column of the series' settings that names its default
    };
    struct TProfilAles {
        QString Cod, Varianta;
    };

    bool EsteUsa() const { return FTipFerUsa != tcfuFereastra; }
    TLista Toc();
    TLista Prag();
    std::vector<TLista> Liste(); // those that this kind of window uses
    void DeschideTabeleSerie(const QString& serie);
    void AlegeCuloareaSubSeriei();
    bool CuloareOferibila(const TCuloareSimplu& culoare);
    void PreiaImpliciteleComenzii();
    void StergeCulorileAplicateNepermise();
    void AlegeCuloareFeronerie();

    void FiltreazaListele(bool cuExVizualizare);
    void AlegeProfileleImplicite(const TProfilAles& toc = {}, const TProfilAles& prag = {});
    bool CautaSetPrToc();
    QString AplicaSetPrToc(TFormaNereg& forma);
    QString PuneDinSet(TLatura& latura, const TLista& lista, const QString& cod, const QString& codOtel);
    void CopiazaListelePeForme();
    void RefaceOtel(const TLista& lista);
    void AlegeImplicit(TDataSet& lista, const QString& campImplicit, const TProfilAles& curent = {});
    void AlegeOtelImplicit(const TLista& lista);
    void ArataLatura(const TLista& lista, const TLatura& latura);
    TLatura* LaturaEditata(const TLista& lista) const;
    void DupaDerulareProfil(const TLista& lista);
    void DupaDerulareOtel(const TLista& lista);

    TMesajCreareFerUsa Verifica();
    std::unique_ptr<TFormaNereg> FormaCuProfile();
    TCuloriProfilCerute CuloriCerute();
    TProfil CitesteProfil(const TProfil& alLaturii, const TLista& lista, TPozitieProfilSDSJ pozitie,
                          const TCuloriProfilCerute& culori);
    void AlegeScurgereaSiGarniturile();
    TFereastraUsa& Adauga(std::unique_ptr<TFormaNereg> forma);
    void Completeaza(TFereastraUsa& fer);
    void PornesteTelemetrul();
    void LasaTelemetrul();

    TNVEngine& FNVEng;
    IFunctiiNV& FFunctiiNV;
    TComandaCFU* FComanda = nullptr;
    TPanou* FPanouSel = nullptr;
    TTipCreareFerUsa FTipFerUsa = tcfuFereastra;
    QString FTipFerUsaStringRO;

    TKSClientDataSet FcdsSetariSeriiProfile, FcdsProfile, FcdsImbColt, FcdsScurgere, FcdsSeturiPrToc;
    TKSClientDataSet FcdsClonaCulori;
    QString FiltruCuloare;
    QString CoduriProfileAcceptate, CoduriProfileExcluse, FCuloriAcceptate; // of the sub-series, one a line
    QString FCulAplIntAcceptate, FCulAplExtAcceptate, FCulAplFltAcceptate;

    QString FSerie, FSubSerie;
    TCuloareSimplu FCuloareSelectata; // as chosen
    TCuloareSimplu FCuloare;          // without the applied colours that the frame profile refuses
    std::optional<TCuloareInlocuita> FCuloareInlocuita;
    TTermopan FTermopan;
    std::array<QString, 5> FUmpluturi;
    int FNrBuc = 1;
    QString TipSGToc, TipSGCcv;          // gasket types of frame and sash
    QString TipScurgere, CodTipScurgere; // drainage
    QString sCuloareFeronerie;
    TTipInversareTocIntExt FTipInversareTocIntExt = ttbDescExtInToc;
    bool FExcludePlacarea = false, FDeschidereExterior = false;

    std::vector<std::unique_ptr<TFormaNereg>> FFormeNereg;
    int FNrLaturaSel = 0;
    QString FSetPrToc;
    bool FSetPrTocGolAles = false; // "no set" was chosen, so the default set stays away
    bool FswProfileDif = false;

    bool FInSetariInitiale = true;
    bool FPrTocSelDeUser = false, FPrPragSelDeUser = false; // the user moved in that list
    bool FAnuleaza_TocPragAfterScroll = false;              // the editor moves the lists itself
    TDupaDerulare FDupaDerulare;
    std::function<void(double, double)> FOnSizeChange_Extern;
    bool FAscultaTelemetrul = false;
};
