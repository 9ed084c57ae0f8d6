// The smallest window, opening, ring, side and order that can exist: every question of the abstract classes has an empty
// answer, tests override what they are about.
#pragma once

#include "design/definitions/model/CustomClase.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/definitions/parts/Profil.h"
#include "design/definitions/parts/Termopan.h"
#include "platform/base/StringList.h"

// Gives an override that returns a value-initialised result: 0, false, a null pointer, an empty
// text or list. Functie carries the parameter list and a trailing const where the base has one;
// commas inside its parentheses do not split the macro's arguments, but a comma in the return type
// would. Because of override, a signature changed in the base class stops the build here instead
// of leaving a stray method.
#define GOL(Tip, Functie)                                                                                              \
    Tip Functie override { return {}; }
// The counterpart for methods without a result. The arguments are dropped, so a setter made this
// way has no effect on its getter: after SetWidth(500), Width() still gives 0.
#define NIMIC(Functie)                                                                                                 \
    void Functie override {}

// The few methods written out work on the record returned by Stocat(); the rest come from the two
// macros. Lists are empty and pointers null, so code under test that walks openings, frames or
// squares finds none, and sizes, weights and prices are 0. A test that needs one of these answers
// has to derive from this class and override it.
class TFereastraDeProba : public TCustomFereastraUsa {
public:
    // The engine is only passed on to the base class. It may be left out, and explicit keeps a
    // bare engine pointer from turning into a window by accident.
    explicit TFereastraDeProba(TNVEngine* eng = nullptr) : TCustomFereastraUsa(eng) {}

    // Only records the flag; no consumption is calculated here, so a test can read back whether a
    // recalculation was asked for.
    void SetswReConsum(bool v) override { Stocat().FswReConsum = v; }
    // Reads the stored text, so a change in Stocat() is visible at the next call.
    QString TipMontaj() override { return Stocat().FTipMontaj; }
    // Kept apart from TipMontaj(): it changes only when its own field is written, for instance by
    // ConformeazaTipMontaj_Dibluri().
    QString TipMontaj_Dibluri() override { return Stocat().FTipMontaj_Dibluri; }
    // The star makes the result recognisable: "X" becomes "X*". It is built from FTipMontaj every
    // time, so a second call adds no second star, but a later change of FTipMontaj has no effect
    // until this is called again. With an empty FTipMontaj the result is just "*".
    void ConformeazaTipMontaj_Dibluri() override { Stocat().FTipMontaj_Dibluri = Stocat().FTipMontaj + u'*'; }
    // True for this one value only; the door variant wsFromInside_DoorDIN gives false.
    bool DesenVedereInterior(TTipViewSide Vedere) override { return Vedere == wsFromInside; }

    // clang-format off
    NIMIC(SetCodObj(const QString&)) NIMIC(SetAdausuri(const QString&)) NIMIC(SetAdausuriMontaj(const QString&))
    NIMIC(SetNrBucati(int)) NIMIC(Set_CuloarePlcObs(const QString&, const QString&)) NIMIC(DeselecteazaTotul())
    GOL(bool, CodObjEsteUnic()) GOL(double, ValVariabilaAdausuri(const QString&)) GOL(bool, swReConsumNecesarInConsum())
    GOL(double, Width()) GOL(double, Height()) NIMIC(SetWidth(double)) NIMIC(SetHeight(double))
    GOL(double, TotalWidth()) GOL(double, TotalHeight()) GOL(double, DxfWidth()) GOL(double, DxfHeight())
    GOL(int, CoteWidthMM(TVCLCanvasEml*)) GOL(int, CoteHeightMM(TVCLCanvasEml*)) GOL(TCustomFormaNereg*, FN())
    GOL(QString, CodToc()) GOL(QString, DenumireToc()) GOL(QString, DenumireTocCuPozitii())
    GOL(QString, CodCulAplIntToc()) GOL(QString, CodCulAplExtToc()) GOL(QString, CodCercevea())
    GOL(QString, DenumireCercevea()) GOL(QString, CodLacrimar()) GOL(QString, DenumireLacrimar())
    GOL(QString, CodBandou()) GOL(QString, DenumireBandou()) GOL(QString, CodStulp()) GOL(QString, DenumireStulp())
    GOL(QString, CodPrag()) GOL(QString, DenumirePrag()) GOL(QString, CodSpros()) GOL(QString, DenumireSpros())
    GOL(QString, CuloareSpros()) GOL(QString, DenumireManer()) GOL(QString, CoteManerDeJos())
    GOL(QString, CoteManerFalt()) GOL(QString, ArticoleFeronerieAfisatePeOferta()) GOL(QString, CodBaghetaDinConsum())
    GOL(QString, DenBaghetaDinConsum()) GOL(QString, CodPrSupBaghetaDinConsum())
    GOL(QString, DenPrSupBaghetaDinConsum()) GOL(QString, CodGarnituraGeamDinConsum())
    GOL(QString, ListaCodTermopanVirgula()) GOL(QString, ListaDenTermopan()) GOL(TCodDen, CodDenOtelToc())
    GOL(TCodDen, CodDenOtelCercevea()) GOL(TCodDen, CodDenOtelBandou())
    GOL(bool, AreFormeNereg()) GOL(bool, AreIntradevarFormeNereg(TModInsumareElemente)) GOL(bool, AreSusJosStDrClare())
    GOL(bool, ToateLaturileToculuiAuAcelasiProfil()) GOL(bool, AreSprosuri()) GOL(bool, AreSprosuriTip(TTipSpros))
    GOL(bool, AreAccesoriiIncluseInComanda()) GOL(bool, AreAccesoriiIncluseLaListare()) GOL(bool, AreFeronerieDeUsa())
    GOL(std::optional<TDetaliiCremon>, AreFeronerieCuBroasca()) GOL(bool, AreDeschidereExtInToc())
    GOL(bool, EsteUsaCuDeshidereExt()) GOL(std::vector<TCustomOchi*>, ListaOchiuri())
    GOL(std::vector<TCustomRama*>, ListaRame()) GOL(std::vector<TCustomRama*>, ListaCcv())
    GOL(double, SuprafataTamplarieMP()) GOL(double, SuprafataTamplarieMPTotal()) GOL(double, SuprafataTamplarieMPBrut())
    GOL(double, SuprafataTamplarieMPBrutTotal()) GOL(double, SuprafataProfilVizibilMP())
    GOL(double, SuprafataProfilVizibilMPTotal()) GOL(double, SuprafataGeamVizibilMP())
    GOL(double, PerimetruGeamVizibilML()) GOL(double, Materiale_Pret_Elm_Total())
    GOL(double, Materiale_GreutateKg_Elm_Total()) GOL(double, Materiale_Pret_Elm_Montaj_Total())
    GOL(double, Materiale_GreutateKg_Elm_Montaj_Total()) GOL(TGreutateTermen, GreutateInKgDinConsum(bool))
    GOL(TGreutateTermen, GreutateInKgDinConsumPart(bool)) GOL(double, PretFaraTVA()) GOL(double, PretCuTVA())
    GOL(double, PretAccFaraTVA()) GOL(double, PretAccCuTVA()) GOL(double, PretTamplarie()) GOL(double, PretMontaj())
    NIMIC(CompleteazaSuprafataSiPerimetruGeam(TListaSuprafeteTermopan&, int))
    NIMIC(SchimbaTermopan(const TTermopan&, const QString&)) NIMIC(SchimbaCuloarePlacare(const TCuloare&))
    NIMIC(StergePrSupCaAccDacaAccNuMaiExista())
   
    NIMIC(Msg_Rezistenta_Clear())

    GOL(QString, FrameCodeList()) GOL(TNVSquare*, SquaresWithGlass(int)) GOL(int, SquaresWithGlassCount())
    NIMIC(Deseneaza(TVCLCanvasEml&, const TParametriDesenFerUsa&))
    NIMIC(DeseneazaFormaNeregUmpl(TVCLCanvasEml&, double, double, double, double, double, bool, int))
    NIMIC(DeseneazaFormaFalt(TVCLCanvasEml&, double, double, double, double, double, int))
    NIMIC(DeseneazaSprosuriUmpl(TVCLCanvasEml&, double, double, double, double, double, int, bool))
    GOL(bool, DeseneazaFeroneria(TVCLCanvasEml&, double, double, double, double))
    GOL(TCustomOchi*, OchiCustomDupaNrUmplutura(int)) GOL(TCustomOchi*, OchiCustomDupaNrOchi(int))
    GOL(std::vector<TCustomOchi*>, OchiuriAvandProfilCuIDSiCcv(int)) GOL(TCustomPanou*, ParinteCustomPanou())
    GOL(int, GrosimeMaxTermopanPeProfil(int)) GOL(quint8, TipImbColt(bool, TStringTreeNode*, TStringTreeNode*))
    GOL(int, DesiredCornerCoupling())
    GOL(std::vector<double>, GetMullionPositions(TCustomLatura*, TSet<TProfileListaPrinderi>, bool))
    GOL(QString, OpeningTypeList(int)) GOL(QString, OpeningSetList(int)) GOL(bool, AreOptiuneSel(const QString&))
    GOL(bool, HasOption(const QString&)) GOL(TNVFrame*, Frames(int)) GOL(int, FramesCount()) GOL(TNVSquare*, Squares(int))
    GOL(int, SquaresCount()) GOL(bool, HasAdditionalProfilesWithWeldingOnFrame())
    // clang-format on
};

// Tests set its two public fields directly. It knows the opening it belongs to but not one of its
// own: Square() stays null, as do its sizes at 0, so code can go from here up to the parent but
// not down.
class TRamaDeProba : public TCustomRama {
public:
    // Borrowed, not owned: the opening must outlive its use here, and nothing deletes it. Null
    // stands for a frame without a parent opening.
    TNVSquare* FParinteOchi = nullptr;
    // Handed out exactly as set. The matching names from DenumiriManereCcvActiva() stay empty even
    // when codes are given here.
    QString FManere;

    // Does not tell the opening about this frame; a test that needs the link both ways also sets
    // FRama in TOchiDeProba.
    TNVSquare* ParentSquare() override { return FParinteOchi; }
    QString CoduriManereCcvActiva() override { return FManere; }

    // clang-format off
    GOL(bool, HasArch()) GOL(bool, IsRectangle()) GOL(QString, DenumiriManereCcvActiva()) GOL(double, Width())
    GOL(double, Height()) GOL(double, TotalWeight_ConsumElmPart()) GOL(TProfil*, PProfilStulp())
    GOL(QString, LeftPrCode()) GOL(QString, RightPrCode()) GOL(QString, TopPrCode()) GOL(QString, BottomPrCode())
    GOL(TNVSquare*, Square())
    // clang-format on
};

// Holds two separate links, to the frame it carries and to the frame it sits in, which the test
// sets by hand. For a pair that agrees, ochi.FRama = &rama goes together with rama.FParinteOchi =
// &ochi; nothing here checks it. The neighbouring squares, sides and parent window are all null.
class TOchiDeProba : public TCustomOchi {
public:
    // Null means fixed, without a frame of its own. The pointer is borrowed and has to stay valid
    // for as long as Frame() may be asked.
    TCustomRama* FRama = nullptr; // its sash
    // Reaches callers only through CustomRamaInCareEste(). ParentFrame() and BaseParentFrame()
    // stay null even when this is set, so code that goes through those sees no parent.
    TCustomRama* FRamaInCareEste = nullptr;
    // Kept by value, so it is there even when a test does not set it. Of the profiles around the
    // opening, this is the only one that can be filled in.
    TProfil FProfilSt;
    // In grams, and independent of the other glass data: GlassWeightGramPerSqm(), GlassWidth() and
    // GlassHeight() stay 0 whatever is set here.
    int FGrame = 0; // of all glass

    // Stores into the inherited field and changes nothing else, so the order in which a test sets
    // this and the links does not matter.
    void SetDeschidereInterior(bool v) override { FDeschidereInterior = v; }
    // Converts to the more general TNVFrame*, which a caller gets as null when there is no frame.
    TNVFrame* Frame() override { return FRama; }
    TCustomRama* CustomRamaInCareEste() override { return FRamaInCareEste; }
    // Returns a copy, so changing the result leaves FProfilSt as it was. PProfilSt() gives null
    // rather than its address, so code that works through the pointer sees no profile.
    TProfil ProfilSt() override { return FProfilSt; }
    int AllGlassesWeightGram() override { return FGrame; }

    // clang-format off
    GOL(QString, OpeningType()) GOL(QString, OpeningMark()) GOL(QString, OpeningSet()) GOL(int, GlassThickness())
    GOL(int, GlassType()) GOL(QString, GlassName()) GOL(QString, DenTermopan()) GOL(int, GlassWeightGramPerSqm())
    GOL(QString, LeftPrCode()) GOL(QString, RightPrCode()) GOL(QString, TopPrCode()) GOL(QString, BottomPrCode())
    GOL(TProfil, ProfilDr()) GOL(TProfil, ProfilSus()) GOL(TProfil, ProfilJos()) GOL(TProfil, ProfilPrag())
    GOL(TProfil, ProfilLatura(TPozitieProfilSDSJ)) GOL(TProfil*, PProfilSt()) GOL(TProfil*, PProfilDr())
    GOL(TProfil*, PProfilSus()) GOL(TProfil*, PProfilJos()) GOL(TProfil*, PProfilPrag()) GOL(TProfil*, PProfilBandou(int))
    GOL(double, GlassWidth()) GOL(double, GlassHeight()) GOL(double, FaltWidth()) GOL(double, FaltHeight())
    GOL(double, InternalWidth()) GOL(double, InternalHeight()) GOL(double, Lumina_Width()) GOL(double, Lumina_Height())
    GOL(double, GlassWidthCote()) GOL(double, GlassHeightCote()) GOL(double, FaltWidthCote()) GOL(double, FaltHeightCote())
    GOL(bool, FormaEsteDreptunghi()) GOL(bool, FormaAreBolte()) GOL(bool, EOchiInToc()) GOL(bool, AreSprosuri())
    GOL(bool, AreSprosuriTip(TTipSpros)) GOL(bool, AreButucPeLatura(TPozitieProfilSDSJ))
    GOL(bool, AreManerPeLatura(TPozitieProfilSDSJ)) GOL(bool, AreBalamalePeLatura(TPozitieProfilSDSJ))
    GOL(bool, AreBalamaleUsaPeLatura(TPozitieProfilSDSJ)) GOL(double, CantitateArtFeroInSet(const QString&))
    GOL(double, CantitateTipArtFeroInSet(const QString&, TPozitieProfilSDSJ)) GOL(bool, AreBandouPeBandoul(int))
    GOL(bool, Capat1BandouPeBolta(int)) GOL(bool, Capat2BandouPeBolta(int)) GOL(int, NumberOfMullions())
    GOL(int, NumberOfFalseMullions()) GOL(QString, SashBarsIntColour()) GOL(QString, SashBarsIntColourCode())
    GOL(QString, SashBarsIntColourCategory()) GOL(QString, SashBarsExtColour()) GOL(QString, SashBarsExtColourCode())
    GOL(QString, SashBarsExtColourCategory()) GOL(TNVFrame*, ParentFrame()) GOL(TNVFrame*, BaseParentFrame())
    GOL(TNVSquare*, ParentSquare()) GOL(TNVSquare*, LeftTopSquare()) GOL(TNVSquare*, LeftBottomSquare())
    GOL(TNVSquare*, RightTopSquare()) GOL(TNVSquare*, RightBottomSquare()) GOL(TNVWindowDoor*, ParentWindow())
    GOL(TCustomLatura*, Side(TPozitieProfilSDSJ)) GOL(TCustomLatura*, LaturaDupaID(int))
    // clang-format on
};

// Sides can be chained in one direction only: LDr() follows the field, while LSt() is always null.
// Length, arch and profile keep their empty answers, so what a test can vary is the neighbour and
// the angle.
class TLaturaDeProba : public TCustomLatura {
public:
    // Borrowed. Null ends the chain; pointing the last side at the first closes it into a contour,
    // as with a.FLDr = &b and b.FLDr = &a.
    TCustomLatura* FLDr = nullptr;
    // Set freely rather than calculated from neighbours, so a test can give any corner without
    // building the sides that would form it.
    double FUnghi = 0;

    // The method is const but the side it returns can be changed, as the base class declares it.
    TCustomLatura* LDr() const override { return FLDr; }
    double UnghiCuLatSt() const override { return FUnghi; }

    // clang-format off
    GOL(bool, AreBolta() const) GOL(bool, AreBandouPeEa() const) GOL(TCustomLatura*, LSt() const) GOL(TCustomLatura*, LBaza() const)
    GOL(TCustomLatura*, LTocPeCareSta() const) GOL(TProfil, Profile() const) GOL(TProfil*, PProfile()) GOL(TProfil*, PProfil())
    GOL(TTipProfilSimplu, ProfileType() const) GOL(TPozitieProfilSDSJ, PozProfilLaturaSDSJ(bool) const) GOL(double, Length() const)
    GOL(double, Length_Int() const) GOL(double, RazaCerc() const)
    // clang-format on
};

// Keeps the two mounting texts and ignores the other data it is given, such as client, offer and
// currency. It never reports an error or a reason to block saving or reports, and adding or
// deleting an accessory returns an empty result without storing anything.
class TComandaDeProba : public TCustomComandaCFU {
public:
    // Leaves FTipMontaj_Dibluri alone, so the two texts can be made to disagree. In
    // TFereastraDeProba it takes ConformeazaTipMontaj_Dibluri() to bring them together.
    void SetTipMontaj(const QString& v) override { Stocat().FTipMontaj = v; }
    void SetTipMontaj_Dibluri(const QString& v) override { Stocat().FTipMontaj_Dibluri = v; }

    // clang-format off
    NIMIC(SetswSeFolosesteCodifElemente(bool)) NIMIC(SetDateClient(const TDateClient&))
    NIMIC(SetDateClient2(const TDateClient&)) NIMIC(SetDateOferta(const TDateOferta&)) NIMIC(SetValutaBaza(const QString&))
    GOL(int, WindowsDoorsTotalQty()) GOL(QString, InternalCode()) GOL(QString, InternalCode2())
    GOL(int, NumarProfileCuBolta()) GOL(double, GlobalValuesValue(const QString&))
    GOL(TRezultatAccesoriu, AddAccessory(const QString&, double, double, const QString&))
    GOL(bool, AddOrModifyAccessory(const QString&, double, double, const QString&)) GOL(bool, DeleteAccessory(const QString&))
    GOL(bool, AreMsgErr()) GOL(QString, MsgErrText()) GOL(TStringList, MsgErrStrings()) GOL(bool, AreMsgBlockSave())
    GOL(QString, MsgBlockSaveText()) GOL(bool, AreMsgBlockReports()) GOL(QString, MsgBlockReportsText())
    // clang-format on
};

#undef GOL
#undef NIMIC
