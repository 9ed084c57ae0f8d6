// One window or door: a tree of frame rings and openings, flat registers of both, the selection, and the defaults that
// new sashes and openings take. Its sources in this folder are split by topic, in the order of the sections below.
//
// A window is rectangular (no outline; openings divided by sizes) or irregular (built on an outline; every ring and
// opening has a shape). Opening an order makes all its windows irregular. Lengths are mm, Y grows downwards.
#pragma once

#include "design/definitions/model/CustomClase.h"
#include "design/definitions/parts/Profil.h"
#include "design/definitions/parts/Termopan.h"
#include "design/model/shape/BandouSort.h"
#include "design/model/shape/ImpartLat.h"

#include <QRect>

class IFunctiiNV;
class TAccesorii;
class TComandaCFU;
class TDefinitiiRapoarte;
class TEditButtonRight;
class TFormaNereg;
class TLatura;
class TListaEditCote;
class TNVTrsStringsV2;
class TOchi;
class TPanou;
class TProfileSup4Laturi;
class TProfileSupPeLaturi;
class TRama;
class TVariabile_DefOchiuri;
class TVariabile_NV;
struct TAccesoriu;
struct TFont;
struct TPlansa;
struct TSprosuriRefuzate;

enum TTipSelectie { tsOchiuri, tsBandouri, tsAdausToc }; // openings, bars, sides of the outline
using TSetTipSelectie = TSet<TTipSelectie>;

// What a new window is made with, its outer frame aside.
struct TDateFerUsa {
    int Pozitie = 0;
    double dimX = 0, dimY = 0; // width and height of the outer frame
    QString SerieProfile, SubSerieProfile;
    TCuloareSimplu Culoare;
    QString Tip; // "Fereastra", "Usa", "UsaBalcon"
    int NrBucati = 1;
    QString TipSGToc, TipSGCcv;          // bead-and-gasket type of the frame, of sashes
    QString CodTipScurgere, TipScurgere; // drainage
    QString GrupaFero, CuloareFero;      // default hardware group and colour
    TTermopan Termopan;                  // default glass unit
};

// How a new sash opens, and its hardware.
struct TCerceveaNoua {
    TModDeschidere TipDeschidere = mdFIX;
    QString GrupaFeronerie;
    TFeronerie Feronerie;
    bool swDeschidereInt = true, swActiv = true; // opens inwards; is the active leaf

    // Of the sash that it replaces when a window is rebuilt; empty for a new one.
    TKSClientDataSet* cdsSetFeroVechi = nullptr;
    TKSClientDataSet* cdsSetFeroOrigVechi = nullptr;
    bool AuFostSchimbariManualeVechi = false;
    QString CuloareFeronerieAleasaVechi;
    int InaltimeManerDinSetVechi = 0; // only irregular sashes keep it
    TRama* CerceveaVeche = nullptr;   // that sash, which must outlive the placing of the new one
};

struct TDecalajeRama { // inset of a sash ring from each side of its opening
    double Left = 0, Right = 0, Top = 0, Bottom = 0;
};

struct TLocBandou { // a bar record and its place: index in FOchiuri, index in that opening
    TImpartLat* ImpLat = nullptr;
    int IndexOchi = -1, IndexBnd = -1;
};

struct TRezultatSeturi { // of placing several hardware sets; true when all were placed
    TOchi* OchiCuEroare = nullptr;
    explicit operator bool() const { return !OchiCuEroare; }
};

struct TTermopanComun { // true when one glass unit is everywhere
    bool Acelasi = true;
    QString ExempluDiferit; // a unit that differs
    explicit operator bool() const { return Acelasi; }
};

struct TListeCodDen {
    TStringList Cod, Den;
};
struct TListeCodDenCant { // parallel lists
    TStringList Cod, Den, Cant;
};
struct TDenumiriToc { // frame profile names and, for an irregular window, the sides on which each lies
    TStringList Denumiri;
    std::vector<TSetPozitieProfilSDSJ> Pozitii;
};

struct TTipSprosuriNou { // the kind of glazing bars to change to
    QString Cod, Den, CodExt, DenExt;
    TTipSpros Tip = tsINTERIOR;
    double C_Total = 0;
    TCuloare Culoare, CuloareInt, CuloareExt;
};

// The two glazing bars picked for aligning, each by its opening and its index there. A base of windows and panels.
struct TSprosuriDeAliniat {
    TOchi *FOchiSprosSel1 = nullptr, *FOchiSprosSel2 = nullptr;
    int FNrSprosSel1 = 0, FNrSprosSel2 = 0;

    void UitaSprosurile(const TOchi* O) { // the opening is about to go
        if (FOchiSprosSel1 == O) FOchiSprosSel1 = nullptr;
        if (FOchiSprosSel2 == O) FOchiSprosSel2 = nullptr;
    }
};

// The values of a window whose writers do more than store them. Order files hold them under these names.
struct TValoriFerUsa {
    double FWidth = 0, FHeight = 0;           // of the outer frame
    double FTotalWidth = 0, FTotalHeight = 0; // with the additional profiles
    std::vector<double> FLeft, FTop;          // of each piece in its panel; NrBucati entries

    int FOchiSel = -1; // number of the selected opening
    TBandouSelectat FBandouSelectat;
    int FLaturaAdausTocSelectata = -1; // number of the selected side of the outline

    QString FTipFereastra;                                        // window type
    QString FTipSGTocImplicita, FTipSGCcvImplicita;               // bead-and-gasket type of the frame, of sashes
    QString FGrupaFeronerieImplicita, FCuloareFeronerieImplicita; // hardware of new sashes
    int FCodUnicElement = 0;
    bool FExportatGeamOpti = false;                 // its glass went to the glass optimisation
    bool FPermiteImbTehnoHFL = false;               // the HFL corner joint is allowed
    quint8 FTipImbColtDorita = 255;                 // corner joint asked for; 255: the order's
    bool FBoltaCuplataCuProfileleAlaturate = false; // an arch is joined to the adjoining profiles
    TTipInversareTocIntExt FTipInversareTocIntExt = ttbDescExtInToc;
    bool FEgalizareToateOriz = false, FEgalizareToateVert = false; // keep all widths, all heights equal
};

// Owned by its order or its panel. Pointers that it returns refer into the model and are null when there is none, also
// for an index out of range. Pointers to bar records die when their opening is divided or emptied.
class TFereastraUsa final : public TCustomFereastraUsa, public TSprosuriDeAliniat {
public:
    // ==== Construction and registers ====

    explicit TFereastraUsa(TNVEngine* Eng); // empty, without ring and piece, for file readers and copying
    // Rectangular, from the four profiles of the outer frame.
    TFereastraUsa(const TDateFerUsa& Date, const TProfil& ProfilSt, const TProfil& ProfilSus, const TProfil& ProfilDr,
                  const TProfil& ProfilJos, TNVEngine* Eng);
    // Irregular, on an outline whose sides carry the outer frame's profiles.
    TFereastraUsa(const TDateFerUsa& Date, std::unique_ptr<TFormaNereg> FormaN, TNVEngine* Eng);
    ~TFereastraUsa() override;

    TDateFerUsa DateFerUsa() const; // what a window like this one is made with

    // The engine's.
    TVariabile_DefOchiuri* const FVarDefO;
    TVariabile_NV* const FVarNV;
    IFunctiiNV* const FFunctiiNV;
    TNVTrsStringsV2* const FRS;
    TDefinitiiRapoarte* const FDefRapoarte;

    // The registers list every ring and opening of the tree once, in the order of creation, and own nothing. Entry 0 is
    // the outer frame and its inner opening. Who changes them calls GolesteListeleSortate.
    std::vector<TOchi*> FOchiuri;
    std::vector<TRama*> FRame;
    int FNrUltimuluiOchi = 1, FNrUltimeiRame = 1; // last numbers handed out; none is used twice
    std::unique_ptr<TRama> FToc;                  // the outer frame, which owns the tree
    TFormaNereg* FFormaNereg = nullptr;           // the outer frame's shape; null for a rectangular window

    TPanou* FParintePanou = nullptr;                    // of which it is a member
    std::unique_ptr<TAccesorii> FAccesorii;             // never null; a member's accessories are in its panel's list
    std::unique_ptr<TProfileSupPeLaturi> FPrSup;        // additional profiles by side; never null
    std::unique_ptr<TProfileSup4Laturi> FProfileSupOLD; // the same as old files hold them; never null

    TTermopan FTermopanImplicit;           // glass unit of new and emptied openings
    QString FCodTipScurgere, FTipScurgere; // drainage
    QString FDenTipSG;                     // name of the bead-and-gasket type, see DenTipSG
    // Names of the stop gaskets: general, inside, outside, in the rebate.
    QString FDenTipGarnituriBataie, FDenTipGarnituriBataieInt, FDenTipGarnituriBataieExt, FDenTipGarnituriBataieFlt;
    TStringList FOptiuniSel;                                   // selected options
    QString FSertarFerUsa, FCaruciorV2FerUsa, FSertarV2FerUsa; // drawer and trolley in production
    TStringList FReportsMsg, FReportsMsg_Rezistenta;           // notes for reports; those of the strength check
    int FUltimulIDGrupaBandou = 0;                             // last id of a group of bars
    quint8 FTipImbColt = 255;                                  // corner joint as last computed; 255: not yet
    double FTransmitantaSuprafataUf_DinScript = 0;             // frame transmittance that a script set
    bool FCreataCaFiindCuDeschidereExterior = false;           // created as opening outwards
    bool FEsteNecesaraRecreareaFerestrei = false;              // must be rebuilt: the hardware wants more air gap
    bool InCursDeModificare = false;                           // a change is under way: the repairs wait
    bool TrebuieStearsa = false;                               // its owner is to remove it

    int FNrBucataSel = 0;                 // selected piece
    std::vector<int> FOchiuriSel;         // numbers of further selected openings
    std::vector<QRect> FNrUmpluturiRects; // boxes of the filling numbers drawn last

    // Returns the window's own values as stored, for file readers and copying: writing them marks nothing.
    TValoriFerUsa& StocatFerUsa() { return FStare; }
    const TValoriFerUsa& StocatFerUsa() const { return FStare; }

    int NrTotalOchiuri() const { return int(FOchiuri.size()); }
    int NrTotalRame() const { return int(FRame.size()); }
    TOchi* GetOchiuri(int Index) const;
    TRama* GetRame(int Index) const;
    TOchi* GetOchiDupaNr(int Nr) const; // by opening number
    TRama* GetRamaDupaNr(int Nr) const; // by ring number
    TRama* Toc() const { return GetRame(0); }
    TOchi* OchiRadacina() const { return GetOchiuri(0); } // the outer frame's inner opening
    void GolesteListeleSortate();                         // they are built again when next asked for

    TNVSquare* Squares(int Index) override;
    int SquaresCount() override { return NrTotalOchiuri(); }
    TNVSquare* SquaresWithGlass(int Index) override;
    int SquaresWithGlassCount() override;
    TNVFrame* Frames(int Index) override;
    int FramesCount() override { return NrTotalRame(); }
    TCustomPanou* ParinteCustomPanou() override;

    // The pieces in their panel, by index; 0 for an index out of range. Placing one counts as arranging by hand.
    void SetNrBucati(int v) override; // ignores a count below 1
    int NrBucatiTotal() override;
    double GetLeft(int Nr) const;
    double GetTop(int Nr) const;
    double GetRight(int Nr) const { return GetLeft(Nr) + FStare.FTotalWidth; }
    double GetBottom(int Nr) const { return GetTop(Nr) + FStare.FTotalHeight; }
    void SetLeft(int Nr, double v);
    void SetTop(int Nr, double v);
    TKSPointD GetLeftTop(int Nr) const; // corners; of an irregular window those of its outline
    TKSPointD GetRightTop(int Nr) const;
    TKSPointD GetLeftBottom(int Nr) const;
    TKSPointD GetRightBottom(int Nr) const;
    double LeftSel() const { return GetLeft(FNrBucataSel); } // of the selected piece
    double TopSel() const { return GetTop(FNrBucataSel); }
    double RightSel() const { return GetRight(FNrBucataSel); }
    double BottomSel() const { return GetBottom(FNrBucataSel); }
    void SetLeftSel(double v);
    void SetTopSel(double v);
    double GetLeft_Privitor(int Nr) const; // as the viewer sees it: mirrored in the panel from outside
    double LeftSel_Privitor() const { return GetLeft_Privitor(FNrBucataSel); }
    void AssignLeftTop(const TFereastraUsa& Sursa); // for the pieces that both have

    // ==== Properties and change flags ====

    TComandaCFU* ParinteComanda() const;
    TAccesorii* AccesoriiValide() const;               // the list that holds its accessories: its panel's, else its own
    TAccesoriu* GetPAccesorii(int Index) const;        // of its own list
    std::vector<TAccesoriu*> PAccesoriiLegate() const; // those of the valid list that belong to it

    void SetswReConsum(bool v) override; // any change also marks it modified
    bool swReConsumNecesarInConsum() override;
    void SetCodObj(const QString& v) override;
    bool CodObjEsteUnic() override;
    void SetAdausuri(const QString& v) override;
    void SetAdausuriMontaj(const QString& v) override;
    double ValVariabilaAdausuri(const QString& Den) override;
    QString TipEN() override;
    QString TipFereastra() override { return FStare.FTipFereastra; }
    void SetTipFereastra(const QString& v) override;
    // Asks the link rules for the window type, when the settings name a function for it.
    void ActualizeazaTipFereastra(TStringTreeNode* Nod, TStringTreeNode* NodWarn);
    QString TipMontaj() override;
    QString TipMontaj_Dibluri() override;
    void ConformeazaTipMontaj_Dibluri() override;
    quint8 TipImbColt(bool Recalculeaza = false, TStringTreeNode* Nod = nullptr,
                      TStringTreeNode* NodWarn = nullptr) override;
    int DesiredCornerCoupling() override { return FStare.FTipImbColtDorita; }
    QString DenTipSG() const; // FDenTipSG, else the frame's type

    const QString& TipSGTocImplicita() const { return FStare.FTipSGTocImplicita; }
    const QString& TipSGCcvImplicita() const { return FStare.FTipSGCcvImplicita; }
    const QString& GrupaFeronerieImplicita() const { return FStare.FGrupaFeronerieImplicita; }
    const QString& CuloareFeronerieImplicita() const { return FStare.FCuloareFeronerieImplicita; }
    int CodUnicElement() const { return FStare.FCodUnicElement; }
    bool ExportatGeamOpti() const { return FStare.FExportatGeamOpti; }
    bool PermiteImbTehnoHFL() const { return FStare.FPermiteImbTehnoHFL; }
    quint8 TipImbColtDorita() const { return FStare.FTipImbColtDorita; }
    bool BoltaCuplataCuProfileleAlaturate() const { return FStare.FBoltaCuplataCuProfileleAlaturate; }
    TTipInversareTocIntExt TipInversareTocIntExt() const { return FStare.FTipInversareTocIntExt; }
    bool EgalizareToateOriz() const { return FStare.FEgalizareToateOriz; }
    bool EgalizareToateVert() const { return FStare.FEgalizareToateVert; }

    void SetTipSGTocImplicita(const QString& v); // these two also reach the openings that exist
    void SetTipSGCcvImplicita(const QString& v);
    void SetGrupaFeronerieImplicita(const QString& v);
    void SetCuloareFeronerieImplicita(const QString& v);
    void SetCodUnicElement(int v);
    void SetExportatGeamOpti(bool v);
    void SetPermiteImbTehnoHFL(bool v);
    void SetTipImbColtDorita(quint8 v);
    void SetBoltaCuplataCuProfileleAlaturate(bool v);
    void SetTipInversareTocIntExt(TTipInversareTocIntExt v);
    void SetEgalizareToateOriz(bool v);
    void SetEgalizareToateVert(bool v);

    // ==== Composition: sashes, dividing, emptying ====

    // Put a sash into the selected opening, which is emptied first, and place its hardware set. When the set doesn't
    // fit the sash is taken out again. Both return FNrUltimeiRame even then: look at the opening's ring.
    int IntroduceRama(const TCerceveaNoua& Ccv, TProfil ProfilStC, TProfil ProfilSusC, TProfil ProfilDrC,
                      TProfil ProfilJosC);
    // FormaN has one side for each side of the opening. The hinge sides are one of the opening's shape, one of FormaN.
    int IntroduceRamaNereg(const TCerceveaNoua& Ccv, std::unique_ptr<TFormaNereg> FormaN, TLatura* LBalamaleOchi,
                           TLatura* LBalamaleCcv);
    static TDecalajeRama CalculeazaDecalajeRamaInOchi(TOchi* O, const TProfil& St, const TProfil& Dr,
                                                      const TProfil& Sus, const TProfil& Jos);

    // Divide an opening of a rectangular window into NrO children. A refused division leaves it empty.
    void ImparteOchiDupaNr(int Nr, TImpartire TipImpartire, int NrO, const std::vector<double>& DimImp,
                           const TProfilTeuri& ProfilTeuri);
    void ImparteOchiSelectat(TImpartire TipImpartire, int NrO, const std::vector<double>& DimImp,
                             const TProfilTeuri& ProfilTeuri);
    // The same for an irregular window. Grouped bars run across all leaves below the opening. The first bar's Dim may
    // be one of the two placeholders: as near to the start, to the end of the selected side as the profiles allow.
    static constexpr double DimLaInceput = -1000000, DimLaSfarsit = 1000000;
    void ImparteOchiNeregDupaNr(int Nr, TTipImpNereg TipImpartire, TDimImpartLat DimImpNereg,
                                bool ImpartireGrupata = false);
    void ImparteOchiNeregSelectat(TTipImpNereg TipImpartire, const TDimImpartLat& DimImpNereg,
                                  bool ImpartireGrupata = false);
    void ImparteOchiNeregGrupat(TOchi* OchiBaza, TTipImpNereg TipImpartire, const TDimImpartLat& DimImpNereg);
    void StergeBandouGrupatLaOchiNr(int NrO, TDimImpartLat DimImpNereg); // removes the groups of those bars
    void StergeBandouGrupatLaOchiSelectat(const TDimImpartLat& DimImpNereg);

    void GolesteOchiulDupaNr(int NrO); // removes its children or its sash
    void GolesteOchiulSelectat();      // and gives it a glass unit of those that it held
    // Take an opening or a ring with all below it out of the registers; the tree still owns them.
    void ScoateOchiDinListe(int Nr);
    void ScoateRamaDinListe(int Nr);
    int CautaNrUltimuluiOchi() const;            // the largest opening number in use
    void CalculeazaPuncteInterioareFormeNereg(); // inner points of every opening's shape
    // Places the hardware sets that wait and repairs the accessories of glass units. Throws EMesajUtilizator when a set
    // doesn't fit.
    void AjusteazaDupaCreareaCompleta();

    // ==== Sides of the outline ====

    void AdaugaAdausTocInLocDeBuzaToc();                  // shows frame lips as frame extensions; marks nothing
    void ConvertesteProfileSupVechi();                    // moves FProfileSupOLD to the sides; marks nothing
    void AplicaTProfilInToataFerestra(const TProfil& Pr); // onto every side and bar with its id
    // The steel of one side of the outer frame.
    void SeteazaCodOtelTocLatura(int NrLatura, const QString& Cod, const QString& Den, const QString& FunctieDXF,
                                 bool swIx);

    // Arch heights are read without sign and written with the sign of their direction.
    TLatura* LaturaSelectata() const; // of the outer frame's shape
    void AplicaBoltaPeLatura(TLatura* Latura, double Bolta);
    double BoltaLatura(int Index) const;
    void SetBoltaLatura(int Index, double v);
    double BoltaLaturaSelectata() const;
    void SetBoltaLaturaSelectata(double v);
    int DirBoltaLaturaSelectata() const;
    double XPunctLaturaSelectata() const; // its start point
    double YPunctLaturaSelectata() const;
    void SetXPunctLaturaSelectata(double v);
    void SetYPunctLaturaSelectata(double v);
    double UnghiLaturaSelectata() const;
    double RazaLaturaSelectata() const;
    double BoltaCompletaLaturaSelectataDinRaza(double Raza) const; // the signed height that gives it that radius

    // ==== Sizes, areas and prices ====

    double Width() override { return FStare.FWidth; }
    double Height() override { return FStare.FHeight; }
    void SetWidth(double v) override; // of a rectangular window; an irregular one ignores them
    void SetHeight(double v) override;
    double TotalWidth() override { return FStare.FTotalWidth; }
    double TotalHeight() override { return FStare.FTotalHeight; }
    // An irregular window is rebuilt by its owner, which retires this object: look it up again by its position.
    void SetTotalWidth(double v);
    void SetTotalHeight(double v);
    void SetTotalWidthAndHeight(double AWidth, double AHeight);
    double TotalWidthEdit() const; // as the user types them: without inward additional profiles
    double TotalHeightEdit() const;
    void SetTotalWidthEdit(double v);
    void SetTotalHeightEdit(double v);
    void RecalculeazaMargini(); // the four sizes of an irregular window, from its outline
    double Perimetru() const { return 2 * FStare.FHeight + 2 * FStare.FWidth; }

    // Room in a drawing.
    double CotaVedereIntExt(double LatimeMax, double Cota) const; // mirrors an X for the view from outside
    bool DesenVedereInterior(TTipViewSide Vedere = wsGlobalSettings) override;
    void CalculeazaSectiuni(); // builds the two section drawings
    void CalculeazaSectiuniDacaSuntVide();
    double DxfWidth() override;
    double DxfHeight() override;
    double TotalLeftPaintWidth(); // where the outer frame starts
    double TotalTopPaintHeight();
    double TotalWidthPlusDxf() { return TotalWidth() + DxfWidth(); }
    double TotalHeightPlusDxf() { return TotalHeight() + DxfHeight(); }
    double TotalWidthPlusCote(double Scara, double DPI); // pixels, with the dimension lines
    double TotalHeightPlusCote(double Scara, double DPI);
    int CoteWidthMM(TVCLCanvasEml* Suprafata) override;
    int CoteHeightMM(TVCLCanvasEml* Suprafata) override;
    // Width and height of a text in paper mm, in the font's size and style; 0 without a canvas.
    static TKSPointD DimensiuneTextMM(TVCLCanvasEml* Suprafata, const QString& Text, const TFont& Font);
    int CoteEditWidthMM() const; // paper mm for the boxes in which dimensions are typed
    int CoteEditHeightMM() const { return 9; }

    double SuprafataTamplarieMP() override;
    double SuprafataTamplarieMPTotal() override;
    double SuprafataTamplarieMPBrut() override;
    double SuprafataTamplarieMPBrutTotal() override;
    double SuprafataProfilVizibilMP() override;
    double SuprafataProfilVizibilMPTotal() override;
    double SuprafataGeamMP();
    double SuprafataGeamVizibilMP() override;
    double PerimetruGeamVizibilML() override;
    void CompleteazaSuprafataSiPerimetruGeam(std::vector<TSuprafataTermopan>& Lista, int NrBuc) override;
    // Areas of the fixed openings and of those with a sash; then the same, but 0 for another window type.
    double SuprafataOchiuriFixeMP();
    double SuprafataOchiuriCuCerceveaMP();
    double SuprafataOchiuriFixeFerMP();
    double SuprafataOchiuriFixeUsaMP();
    double SuprafataOchiuriFixeUsaBalconMP();
    double SuprafataOchiuriCuCerceveaFerMP();
    double SuprafataOchiuriCuCerceveaUsaMP();
    double SuprafataOchiuriCuCerceveaUsaBalconMP();
    // Clear passage of a door: with both leaves, through the active one.
    double LatimeGolTrecere() const;
    double LatimeGolTrecereActiv() const;
    double InaltimeGolTrecere() const;

    double Materiale_Pret_Elm_Total() override;
    double Materiale_GreutateKg_Elm_Total() override;
    double Materiale_Pret_Elm_Montaj_Total() override { return FMateriale_Pret_Elm_Montaj; }
    double Materiale_GreutateKg_Elm_Montaj_Total() override { return FMateriale_GreutateKg_Elm_Montaj; }
    TGreutateTermen GreutateInKgDinConsum(bool CuTermopan) override;
    TGreutateTermen GreutateInKgDinConsumPart(bool CuTermopan) override;
    TGreutateTermen GreutateInKgDinTabelConsumSursa(TKSClientDataSet& cdsSursa, bool CuTermopan);
    double PretFaraTVA() override;
    double PretCuTVA() override;
    double PretAccFaraTVA() override;
    double PretAccCuTVA() override;
    double PretTamplarie() override;
    double PretMontaj() override;

    // ==== Selection ====
    // Points are whole mm of the drawing, which begins with the sections and additional profiles and is mirrored from
    // outside. Selecting an opening, a bar or a side clears the other kinds. Numbers are -1 when there is none.

    int OchiSel() const { return FStare.FOchiSel; }
    void SetOchiSel(int Nr);
    TOchi* OchiSelectat() const;
    void SetOchiSelectat(TOchi* O); // stores its number and nothing else
    int GetOchiuriSel(int Index) const;
    const TBandouSelectat& BandouSelectat() const { return FStare.FBandouSelectat; }
    void SetBandouSelectat(const TBandouSelectat& v);
    int LaturaAdausTocSelectata() const { return FStare.FLaturaAdausTocSelectata; }
    void SetLaturaAdausTocSelectata(int Nr);

    void SelecteazaOchi(int Nr); // when it exists
    void SelecteazaRadacina();
    void SelecteazaOchiCuTermopanNr(int NrTermopan); // by filling number
    TOchi* SelecteazaOchiParinte();
    bool PoateSelectaOchiParinte() const;
    int SelecteazaToateOchiurileDinOchiul(TOchi* O); // its children; returns their count less one
    void OchiuriSel_SelectSauDeselect(int NrOchi);
    void SelecteazaLaturaAnterioara();
    void SelecteazaLaturaUrmatoare();
    void DeselecteazaOchi() { SetOchiSel(-1); }
    void DeselecteazaOchiuriPtEgalizare() { FOchiuriSel.clear(); }
    void DeselecteazaBandou() { FStare.FBandouSelectat.Reset(); }
    void DeselecteazaTotul() override;

    int NrOchiLaPunct(int CoordX, int CoordY);                   // the leaf
    int NrOchiInteriorCerceveaLaPunct(int CoordX, int CoordY);   // the inner opening of a sash
    int NrOchiCuCerceveaLaPunct(int CoordX, int CoordY);         // the opening that holds a sash
    int NrOchiCuTermopanLaPunct(int CoordX, int CoordY);         // the glazed opening
    int NrOchiInTocLaPunct(int CoordX, int CoordY);              // the opening that lies in the outer frame
    int NrOchiPeToculDeJosLaPunct(int CoordX, int CoordY);       // the undivided opening on the bottom frame
    int IntoarceLaturaAdausTocSelectata(int CoordX, int CoordY); // number of the nearest side

    bool Selecteaza(int CoordX, int CoordY, TSetTipSelectie TipSelectie);
    bool SelecteazaCercevea(int CoordX, int CoordY);
    bool SelecteazaOchiCuCercevea(int CoordX, int CoordY); // with its partner across a false mullion
    bool SelecteazaOchiCuTermopan(int CoordX, int CoordY);
    bool SelecteazaOchiInToc(int CoordX, int CoordY);
    bool SelecteazaToculCompletSauOchiNeimpartitPeToculDeJos(int CoordX, int CoordY);
    bool SelecteazaPunctApropiat(int CoordX, int CoordY, int DistCaptura); // the side that starts at the nearest corner

    // The selected bar.
    bool VerificaBandouApropiat(int CoordX, int CoordY, bool Selecteaza); // a bar lies under the point
    bool BandouSelectatValid() const;
    TImpartLat* ImpLatSelectat() const;
    TProfil ProfilBandouSelectat() const;
    TOchi* OchiParinteBandouSelectat() const;
    TOchi* OchiStBandouSelectat() const;
    TOchi* OchiDrBandouSelectat() const;
    bool SeteazaPozitieBandouSelectat(double X, double Y); // moves it in a rectangular window; false when refused
    double BoltaBandouSelectat() const;
    void SetBoltaBandouSelectat(double v);
    int DirBoltaBandouSelectat() const;
    double RazaBandouSelectat() const;
    double BoltaCompletaBandouSelectatDinRaza(double Raza) const;

    // ==== Equalising openings ====
    // A rectangular window changes in place. An irregular one is rebuilt, and the new window takes its place in the
    // order, which retires this object: go on with the window returned.

    // Add the neighbour under the point to FOchiuriSel, or take it out. Without swCoordDesen the point is the window's.
    bool SelecteazaOchiuriPtEgalizare(int CoordX, int CoordY, bool swCoordDesen);
    struct TOchiPtEgalizare {
        bool MaiMulte = false; // FOchiuriSel holds more than one
        int NrOchiSel = -1;
    };
    TOchiPtEgalizare SelecteazaOchiPtEgalizareFormaN(int CoordX, int CoordY, bool swCoordDesen);
    int NrOchiFrateLaPunct(int x, int y) const; // a sibling of the selected opening

    // The selected openings become equal between bar axes, or in their glass. Return the window to go on with.
    TFereastraUsa* EgalizeazaOchiurileSelectateDupaAx(TStringTreeNode* Nod);
    TFereastraUsa* EgalizeazaOchiurileSelectateDupaGeam(TStringTreeNode* Nod);
    // Return null when nothing changed.
    TFereastraUsa* EgalizeazaOchiurileSelectateLaFormaNereg(bool swEgalizareLaAx, TStringTreeNode* Nod);
    TFereastraUsa* EgalizeazaOchiurileSelectateLaFormaNeregInDoiPasi(bool swEgalizareLaAx, TStringTreeNode* Nod);
    // All openings beside bars of that direction; in the directions that its two switches ask for.
    TFereastraUsa* EgalizeazaToateOchiurile(TPozitieProfil PozBandou, TStringTreeNode* Nod);
    TFereastraUsa* EgalizeazaToateOchiurileDacaSaBifat(TStringTreeNode* Nod);
    // The last for a window that its order doesn't hold yet: returns the rebuilt window, null when this one stays.
    std::unique_ptr<TFereastraUsa> FereastraEgalizataDacaSaBifat(TStringTreeNode* Nod);

    // ==== Openings and rings ====

    TOchi* OchiDupaNrOchi(int Nr) const { return GetOchiDupaNr(Nr); }
    TCustomOchi* OchiCustomDupaNrOchi(int Nr) override;
    int IndexOchi(const TOchi* O) const; // in the register; -1 when absent
    int IndexRama(const TRama* R) const;
    std::vector<TCustomOchi*> ListaOchiuri() override;
    std::vector<TCustomRama*> ListaRame() override;
    std::vector<TCustomRama*> ListaCcv() override;
    std::vector<TRama*> Cercevele() const;                      // the sashes, in the order of the register
    std::vector<TOchi*> OchiuriPrinParcurgereRecursiva() const; // depth first, parents before children
    std::vector<TOchi*> OchiuriImpartite() const;               // those whose shape holds bars

    // In an irregular window sorted by rows from the top, then from the left. Valid until the registers change.
    const std::vector<TOchi*>& OchiuriCuGeamSort() const; // the glazed openings
    const std::vector<TRama*>& RameSort() const;
    std::vector<TRama*> CcvSort() const;
    std::vector<TOchi*> OchiuriCuCcvSort() const;

    TRama* CcvCeaMaiMare() const; // the largest sash, the largest active one
    TRama* CcvCeaMaiMareSiActiva() const;
    std::vector<TCustomOchi*> OchiuriAvandProfilCuIDSiCcv(int IDUnicProfil) override;
    // The glazed openings and those with a sash along a profile: from the top, else from the left.
    std::vector<TOchi*> OchiuriFixeSauCuCcvPeProfilSort(int IDUnicPr, bool DupaTop) const;
    TOchi* OchiCuGeamDimPeste0mmDupaIDProfil(int id) const; // the first glazed opening at that profile
    // Undivided openings where two profiles meet: the one on that side of the first profile; the first two.
    TOchi* OchiNeimpartitLaIntersectie(int IDPr1, int IDPr2, TPozitieProfilSDSJ PozFataDePr1) const;
    std::pair<TOchi*, TOchi*> OchiuriNeimpartiteLaIntersectieIDuri(int id1, int id2) const;
    // The opening that has the whole of that profile on that side; ppNu: on any.
    TOchi* OchiParinteCuProfilulOriginalDupaPozitieSiID(TPozitieProfilSDSJ PosProfil, int id) const;

    // Filling numbers count the glazed openings from 1; -1 for any other. Version 12 counted in the order of creation.
    int NrUmplutura(TOchi* O) const;
    int NrUmpluturaV12(TOchi* O) const;
    int NrUmpluturaConfConsum(TOchi* O) const;            // as the version that calculated its consumption counted
    QString NrUmpluturaStr(TOchi* O, bool InPanou) const; // in a panel "member.filling"
    int NrPrimeiUmpluturi(TOchi* O, TPozitieProfilSDSJ PozitiePreferata) const; // of the first filling inside it
    QString NrPrimeiUmpluturiStr(TOchi* O, bool InPanou, TPozitieProfilSDSJ PozitiePreferata) const;
    TOchi* OchiDupaNrUmplutura(int Nr) const;
    TOchi* OchiDupaNrUmpluturaV12(int Nr) const;
    TCustomOchi* OchiCustomDupaNrUmplutura(int Nr) override;

    // ==== Bars, by the id of their profile ====

    const std::vector<TBandouSort>& BandouriSort() const; // sorted like the openings; empty for a rectangular window
    TBandouSort BandouSort(int IDUnicPr) const;
    int NrBandouDupaSortare(const TOchi* OchiParinte, int IndexBandou) const; // from 1; -1 when absent
    int iBandouriSort_PrimulBandou() const; // index of the first mullion or transom, of the first false mullion
    int iBandouriSort_PrimulStulp() const;
    TLocBandou ImpartLatBandou(int ID) const;
    double LungimeAxBandouDupaID(int id) const;

    // The opening next to the bar that spans it; all openings that touch it.
    TOchi* OchiStBandou(int IDBandou) const;
    TOchi* OchiDrBandou(int IDBandou) const;
    TOchi* OchiSusBandou(int IDBandou) const;
    TOchi* OchiJosBandou(int IDBandou) const;
    std::vector<TOchi*> OchiuriStBandou(int IDBandou) const;
    std::vector<TOchi*> OchiuriDrBandou(int IDBandou) const;
    std::vector<TOchi*> OchiuriSusBandou(int IDBandou) const;
    std::vector<TOchi*> OchiuriJosBandou(int IDBandou) const;

    TLatura* LaturaRamaDupaIDProfil(int IDUnicPr) const;
    TLatura* LaturaBndDupaIDProfil(int IDUnicPr) const;                      // only once BandouriSort was asked for
    TLatura* LaturaDupaIDProfil(int IDUnicPr) const;                         // of a ring, else of a bar
    static TLatura* LaturaCorespunzatoareDinOchi(TRama* Ccv, TLatura* LCcv); // the opening's side under a sash side

    // The bars that end on a side, from its start. InclusivBndLaUnghi: also slanted and arched ones.
    std::vector<TPrindereBandouSimpla> PrinderiBandouPeLatura(TLatura* Latura, TSet<TProfileListaPrinderi> Profile,
                                                              bool InclusivBndLaUnghi) const;
    std::vector<double> GetMullionPositions(TCustomLatura* Latura, TSet<TProfileListaPrinderi> Profile,
                                            bool InclusivBndLaUnghi) override;
    bool ProfilDupaIDAreBandouPeEl(int IDUnicPr) const; // a bar ends on that profile

    // Where end 1 or 2 of a bar splits a straight side of the outline, as between frame and threshold: the side that
    // starts there.
    TLatura* BandouPeTocSiPragL(TOchi* O, int IndexBnd, int NrPunctBandou) const;
    bool BandouPeTocSiPrag(TOchi* O, int IndexBnd, int NrPunctBandou) const;
    static void MiscaIntersectieTocPragDupaBandouVert(const TImpartLat* ImpLat, TFormaNereg* FormaNRama,
                                                      double X_Bandou); // moves that point with its vertical bar

    // Groups: bars that run across several openings.
    int GenereazaIDGrupaBandou() { return ++FUltimulIDGrupaBandou; }
    void VerificaSiRefaceUltimulIDGrupaBandou(int id); // keeps the counter from falling below an id in use
    TImpartLat* ImpartLatGrupa(int IDGrupa) const;
    TOchi* OchiImpartLatGrupa(int IDGrupa) const; // the opening that holds the group's record
    void Seteaza_DimImpartLatGrupa_DreaptaImp(int IDGrupa, const TEcuatieDreapta& Dreapta); // moves the group's line

    // ==== Counts ====

    int NrGeamuri() const;      // leaves
    int NrMaxUmplutura() const; // glazed openings
    int NrTotalOchiFix() const; // the same, counted anew; of them with a glass unit, with a panel
    int NrTotalTermopane() const;
    int NrTotalPaneluri() const;
    int NrCercevele() const;
    int NrCerceveleActive() const;
    int NrCerceveleInactive() const { return NrCercevele() - NrCerceveleActive(); }
    // Mullions and transoms: all, horizontal, vertical. IndexRama: only in that ring; below 0 in all.
    int NrMontanti() const { return NrMontant(-1); }
    int NrMontant(int IndexRama) const;
    int NrMontantO(int IndexRama) const;
    int NrMontantV(int IndexRama) const;
    int NrMontantInCcv() const;
    int NrMontantVInCcv() const;
    int NrMontantDiagonal() const;
    int NrStulp() const;          // false mullions
    int NrBolte() const;          // arches
    int NrProfileCurbate() const; // arched profiles
    int NrProfileUnghi() const;   // profiles cut at an unusual angle

    // ==== Questions ====

    bool EsteTipUsa() const { return FTip == u"Usa"_s; }
    bool EsteTipUsaBalcon() const { return FTip == u"UsaBalcon"_s; }
    bool EsteUsaDeOriceTip() const { return EsteTipUsa() || EsteTipUsaBalcon(); }
    bool EsteFormaNereg() const { return FFormaNereg; }
    bool InPanou() const { return FParintePanou; }
    TCustomFormaNereg* FN() override;
    bool AreFormeNereg() override { return EsteFormaNereg(); }
    bool AreIntradevarFormeNereg(TModInsumareElemente Mod) override;
    bool AreUnghiuriSauBolte(TModInsumareElemente Mod); // it counts by Mod and has an angle or an arch
    bool AreBolte() const;
    bool AreSusJosStDrClare() override;
    bool ToateLaturileToculuiAuAcelasiProfil() override;
    bool AreCercevea() const { return FRame.size() > 1; }
    bool AreBandouri() const { return NrMontanti() > 0; }
    bool AreStulp() const;
    bool AreSprosuri() override;
    bool AreSprosuriTip(TTipSpros Tip) override;
    bool AreOchiFixIntInToc() const; // glass lies directly in the outer frame

    static bool EOchiCuGeam(const TOchi* O); // a leaf
    static bool EOchiImpartitSauCuCercevea(const TOchi* O);
    bool EOchiInCercevea(const TOchi* O) const;
    static bool EOchiCuFeronerie(const TOchi* O);

    bool AreDeschidere(TSetModDeschidere Moduri) const; // a sash opens so: by its mode, by its opening-type code
    bool AreFeronerie(TSetModDeschidere Moduri) const;
    bool AreDeschidereCulisanta_PtFonic() const; // a sliding sash
    bool AreDeschidereExtInToc() override;
    bool AreDeschidereIntInToc() const;
    bool AreFeronerieDeUsa() override;
    std::optional<TDetaliiCremon> AreFeronerieCuBroasca() override;
    // One of the articles, a code a line, lies on the side with that profile.
    bool ProfilDupaIDAreFeronerieCuArticol(int IDUnicPr, const QString& ListaCRLFArticole) const;
    bool EsteCuDeshidereExt(); // it opens outwards
    bool EsteUsaCuDeshidereExt() override;
    bool CreataCaFiindCuDeschidereExteriorSiNuAreCcv() const;
    std::optional<QChar> CautaProfilIntExt() const; // 'E' or 'I' of the first profile that fixes the direction
    bool ProfileInversateIntExt();                  // the frame's profiles are turned inside out
    bool TocInversatIntExt();                       // the same, reversed for a frame that may not be turned
    bool AreOptiuneSel(const QString& Optiune) override;
    bool HasOption(const QString& Optiune) override { return AreOptiuneSel(Optiune); }
    bool HasAdditionalProfilesWithWeldingOnFrame() override;

    bool AreAccesoriiIncluseInComanda() override;
    bool AreAccesoriiIncluseLaListare() override;
    bool AreAccCuLivrarePeFer(const QString& GrupeAcceptate) const; // delivered mounted; groups by commas, empty: any
    bool AreAccSauPrCuLivrarePeFer() const;                         // also additional and connecting profiles

    // The profile that stands for each kind: the record itself; a copy, empty when there is none.
    TProfil* PProfilToc() const;
    TProfil* PProfilPrag() const;
    TProfil* PProfilCcv() const;
    TProfil* PProfilBandou() const;
    TProfil* PProfilStulp() const;
    TProfil* PProfilDupaTipSimplu(TTipProfilSimplu Tip) const;
    TProfil* PProfilBazaDupaID(int IDPr) const; // of a ring's side or of a bar
    TProfil ProfilToc() const;
    TProfil ProfilPrag() const;
    TProfil ProfilCcv() const;
    TProfil ProfilBandou() const;
    TProfil ProfilStulp() const;
    QString PrimaCuloareFixaFeronerie() const; // fixed hardware colour of the first sash

    // ==== Glass units and glazing bars ====

    TTermopan Termopan() const; // the one that stands for the window
    QString DenTermopan() const { return Termopan().Denumire; }
    QString DenTermopanImplicit() const { return FTermopanImplicit.Denumire; }
    QString DecalajeGeamToc() const; // by how much the series' glass in the frame may be thicker; joined by commas
    // The unit for the outer frame that goes with the named one; empty: with the default. Throws EDoNotSendException
    // for an offset that is no number.
    TTermopan TermopanImplicitDecalatPtToc(const QString& DenTermopan = {}) const;
    int GrosimeMaxTermopanPeProfil(int IDUnicPrBaza) override;
    bool TermopanAcceptatDeSubSerie(const QString& DenTermopan) const;
    TTermopanComun ToateOchiurileAuTermopanulFerestrei() const;
    void SchimbaTermopan(const TTermopan& Nou, const QString& DenDeSchimbat) override;
    void SchimbaSimpluTermopan(const TTermopan& Nou); // only the default
    TSprosuriRefuzate GeamuriCuSprosuriIntRefuzate(const TTermopan& Nou, const QString& DenDeSchimbat) const;
    QString MesajGeamuriCuSprosuriIntRefuzate(const TSprosuriRefuzate& Refuzate);

    void AddSprosuriLaOchiSel(const QString& CodS, const QString& DenS, const QString& CodSExt, const QString& DenSExt,
                              TTipSpros TipS);
    int SchimbaTipSprosuri(const TTipSprosuriNou& Nou);        // returns how many openings refused
    bool SelecteazaSprosuriPtAliniere(int CoordX, int CoordY); // picks the first bar, then the second
    void AliniazaSprosuri();                                   // moves the first in line with the second
    void DeselecteazaSprosuri();

    // ==== Keeping it consistent after changes ====

    void RefaceDimensiuniAccesorii(); // sizes of its accessories
    void RefaceDimensiuniAcc(TAccesoriu& Acc, TObjComanda* ObjParinte);
    std::vector<int> RefaceCuloriAccesorii();       // returns the indexes of those that found no colour
    void RefaceAccAsociateCuTermopaneDacaTrebuie(); // the accessories that go with glass units
    void StergePrSupCaAccDacaAccNuMaiExista() override;
    void RefaceImbinariColtInTocLaProfileDiferite();    // corner joints of the openings in the outer frame
    TRezultatSeturi RefaceSeturiFeronerieDacaTrebuie(); // the sets marked for it; names the last that failed
    TRezultatSeturi IntroduceSeturiFeronerieLipsa();    // the missing ones; names the first that failed
    void AnuleazaSetFeroTrebuieRefacut();               // no set waits any longer
    void SetCuloareFeronerieImplicita_IntrodSetSef(const QString& Culoare); // and places all sets in it, or none
    QString CuloareFeronerieImplicitaSauExistenta() const;
    double SchimbaArticolFeronerie(const QString& CodV, const QString& CodN); // returns the quantity replaced
    void SchimbaCuloarePlacare(const TCuloare& Culoare) override;
    void Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat) override;
    // Replaces the codes on the sides with that id; changes no size and marks nothing.
    void SchimbaSuperficialCodProfilPesteTot(int ID_Pr, const QString& CodPr, const QString& CodOtel,
                                             const QString& FunctieDXF);
    void SeteazaScurgere(const QString& Cod, const QString& Denumire); // a drainage type of its series
    void Seteaza_TLatura_LBaza_si_LTocPeCareSta();                     // links every side to the sides under it
    void Seteaza_PozLaturaManer_LaToateCercevelele();                  // handle sides
    void SeteazaPentruScriereDocumenteNVTalvik();                      // listings of the order show only this window
    void AnuleazaSetarePentruScriereDocumenteNVTalvik();

    // ==== Lists and texts ====
    // A list holds each value once, in the order met, and compares exactly.

    TStringList CreazaLista_CodToc() const;
    TStringList CreazaLista_CodTocInDebitare() const; // of the sides that are cut as frame profiles
    TDenumiriToc CreazaLista_DenumireToc() const;
    TStringList CreazaLista_CodPrag() const;
    TStringList CreazaLista_DenumirePrag() const;
    TStringList CreazaLista_CodCercevea() const;
    TStringList CreazaLista_DenumireCercevea() const;
    TStringList CreazaLista_CodLacrimar() const;
    TStringList CreazaLista_DenumireLacrimar() const;
    TStringList CreazaLista_CodBandou() const;
    TStringList CreazaLista_DenumireBandou() const;
    TStringList CreazaLista_CodStulp() const;
    TStringList CreazaLista_DenumireStulp() const;
    TStringList CreazaLista_CodSpros() const;
    TStringList CreazaLista_DenumireSpros() const;
    TStringList CreazaLista_CuloareSpros() const;
    TStringList CreazaLista_ListaCodTermopan() const;
    TStringList CreazaLista_ListaDenTermopan() const;
    TStringList CreazaLista_CodBaghetaDinConsum() const;
    TStringList CreazaLista_DenBaghetaDinConsum() const;
    TStringList CreazaLista_CodPrSupBaghetaDinConsum() const;
    TStringList CreazaLista_DenPrSupBaghetaDinConsum() const;
    TStringList CreazaLista_CodGarnituraGeamDinConsum() const;
    TStringList CreazaLista_CodPrSup() const; // frame extensions
    TStringList CreazaLista_DenumireManer() const;
    TStringList CreazaLista_ArticoleFeronerieAfisatePeOferta() const;
    TListeCodDenCant CreazaLista_CodDenCant_BalamaleUsa() const; // door hinges
    TListeCodDen CreazaLista_CodDenOtelToc() const;
    TListeCodDen CreazaLista_CodDenOtelCercevea() const;
    TListeCodDen CreazaLista_CodDenOtelBandou() const;

    QString FrameCodeList() override;
    QString CodToc() override;
    QString DenumireToc() override;
    QString DenumireTocCuPozitii() override;
    QString CodCulAplIntToc() override;
    QString CodCulAplExtToc() override;
    QString CodCercevea() override;
    QString DenumireCercevea() override;
    QString CodLacrimar() override;
    QString DenumireLacrimar() override;
    QString CodBandou() override;
    QString DenumireBandou() override;
    QString CodStulp() override;
    QString DenumireStulp() override;
    QString CodPrag() override;
    QString DenumirePrag() override;
    QString CodSpros() override;
    QString DenumireSpros() override;
    QString CuloareSpros() override;
    QString DenumireManer() override;
    QString CoteManerDeJos() override;
    QString CoteManerFalt() override;
    QString ArticoleFeronerieAfisatePeOferta() override;
    QString CodBaghetaDinConsum() override;
    QString DenBaghetaDinConsum() override;
    QString CodPrSupBaghetaDinConsum() override;
    QString DenPrSupBaghetaDinConsum() override;
    QString CodGarnituraGeamDinConsum() override;
    QString ListaCodTermopanVirgula() override;
    QString ListaDenTermopan() override;
    TCodDen CodDenOtelToc() override;
    TCodDen CodDenOtelCercevea() override;
    TCodDen CodDenOtelBandou() override;

    QString OpeningList(int IDUnicProfil, int IndexTFeronerie) const; // that hardware text of the sashes at a profile
    QString OpeningTypeList(int IDUnicProfil) override { return OpeningList(IDUnicProfil, 0); }
    QString OpeningSetList(int IDUnicProfil) override { return OpeningList(IDUnicProfil, 3); }
    QString Fero_Desc(bool Traduse) const;         // opening types of the sashes
    QString ObservatiiCompleteDirect() const;      // its remarks behind the codes of the settings
    QString ObsOchiuri(int IDUnicProfil) const;    // remarks of the openings at a profile
    QString OptiuniSelComplet() const;             // its options and the order's
    QString OptionaleFerEfectiveFereastra() const; // optional hardware of all sashes

    QString DenumireInMesaje() const; // how messages name it
    void ReportsMsgAdd(const QString& s) { AdaugaMesaj(FReportsMsg, s); }
    void ReportsMsg_RezistentaAdd(const QString& s) { AdaugaMesaj(FReportsMsg_Rezistenta, s); }
    void Msg_Rezistenta_Clear() override;
    QString MsgErrComplet() const;
    QString MsgErrRezistentaComplet() const;
    QString ReportsMsgComplet() const; // with the notes of the openings' hardware sets

    // ==== Drawing; its sources are in drawing/ ====

    void Deseneaza(TVCLCanvasEml& Suprafata, const TParametriDesenFerUsa& p) override;
    void DeseneazaFormaNeregUmpl(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                 double GrosimeLinii, bool AAngles, int NrUmpluturaOchi) override;
    void DeseneazaFormaFalt(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                            double GrosimeLinii, int NrOchi) override;
    void DeseneazaSprosuriUmpl(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                               double GrosimeLinii, int NrUmpluturaOchi, bool swColor) override;
    bool DeseneazaFeroneria(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara) override;
    // Hardware from the sashes' own sets. Without a canvas only its positions are computed.
    void DeseneazaFeroneriaDinSet(TVCLCanvasEml* Suprafata, int TipDesen, double DPI, double DepX, double DepY,
                                  double Scara);
    void DeseneazaFeroneriaDinSetDoarPentruCalcul() { DeseneazaFeroneriaDinSet(nullptr, 1, 96, 0, 0, 0.01); }

    // For an editor. The window with the selected opening's glazing bars in front, and the boxes of the selected bar: from
    // the two edges, its two margins, from its two neighbours.
    void DeseneazaOchiCuSprosuri(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                 const std::array<TEditButtonRight*, 6>& Edituri);
    void DeseneazaSprosuriSelPtAliniere(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara);
    std::optional<QPoint> CoordonateInOchi(TOchi* O); // a point of the drawing, in mm, inside that irregular opening

    // Enter in a box of the drawing applies what was typed; a change that fails is undone.
    void EditWidthOchiKeyDown(TEditButtonRight& Sender, quint16 Key) { SchimbaOchiul(Sender, Key, true); }
    void EditHeightOchiKeyDown(TEditButtonRight& Sender, quint16 Key) { SchimbaOchiul(Sender, Key, false); }
    void EditTotalWidthKeyDown(TEditButtonRight& Sender, quint16 Key) { SchimbaTotalul(Sender, Key, true); }
    void EditTotalHeightKeyDown(TEditButtonRight& Sender, quint16 Key) { SchimbaTotalul(Sender, Key, false); }
    void EditBandouNeregKeyDown(TEditButtonRight& Sender, quint16 Key);

private:
    // The passes of Deseneaza. "Plansa" has its origin at the outer frame, "Foaie" at the corner of the whole drawing.
    TPlansa PlansaTocului(const TPlansa& Foaie);
    void DeseneazaNrUmpluturi(const TPlansa& Plansa);
    void DeseneazaNrLaturi(const TPlansa& Plansa);
    void DeseneazaPentruExportDXF(const TPlansa& Foaie);
    void DeseneazaCotaManerDupaPCotaManerDinDesen(const TPlansa& Plansa, const TParametriDesenFerUsa& p);
    void DeseneazaCoteFereastra(const TPlansa& Foaie, const TParametriDesenFerUsa& p);
    void DeseneazaCoteOchi(const TPlansa& Plansa, TListaEditCote& EditCote, TOchi& Ochi);
    void DeseneazaSelectia(const TPlansa& Plansa, const TParametriDesenFerUsa& p);
    void DeseneazaBandoulEditat(const TPlansa& Plansa, TListaEditCote* EditCote);
    void SchimbaOchiul(TEditButtonRight& Sender, quint16 Key, bool Latimea);
    void SchimbaTotalul(TEditButtonRight& Sender, quint16 Key, bool Latimea);

    void PreiaDatele(const TDateFerUsa& Date);
    void AsazaBucata(std::vector<double>& cote, int Nr, double v);
    TKSPointD Colt(int Nr, bool Stanga, bool Sus) const;

    void InregistreazaCercevea(TOchi* O, std::unique_ptr<TRama> Rama, const TCerceveaNoua& Ccv);
    void PuneSetulSauScoateCerceveaua(TOchi* O, const TCerceveaNoua& Ccv, int CotaManer);
    void InregistreazaCopiii(TOchi* O);
    void ScoateContinutulDinListe(TOchi* O);
    void ScoateDinListe(TOchi* O);
    void ScoateDinListe(TRama* R);
    void GolesteOchiul(TOchi* O);

    void RecalculeazaTotalurile();
    void RefaceDupaRedimensionare();
    void RefaceDupaMutareaPunctului();
    double LatimeSpreInterior() const; // of the additional profiles, when they lie inwards
    double InaltimeSpreInterior() const;

    TKSPointD PunctDinDesen(int CoordX, int CoordY); // in the window's own coordinates, whole mm
    bool OchiulContinePunctul(TOchi* O, int CoordX, int CoordY);
    template <class TTest>
    int NrUltimuluiOchiLaPunct(int CoordX, int CoordY, TTest Test);
    bool SelecteazaNumarul(int Nr);
    bool SelecteazaCuPerecheaDePeStulp(int Nr);
    TImpartLat* BandouSauGrupaSelectata() const;

    TValoriFerUsa FStare;
    mutable std::vector<TOchi*> FOchiuriCuGeamSort; // empty: to be built
    mutable std::vector<TBandouSort> FBandouriSort;
    mutable std::vector<TRama*> FRameSort;
};
