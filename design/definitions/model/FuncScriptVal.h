// What a user's script function sees of the element that is being placed, consumed or cut, and where it leaves what it
// changes. Callers fill it before each function; scripts know it under the same names.
#pragma once

#include "design/definitions/parts/OtelDebitare.h"
#include "platform/base/ScriptVisible.h"

#include <QVariant>
#include <functional>
#include <memory>

class ScriptRegistry;
class TBazaDateCDS;
class TCustomAccesorii;
class TCustomComandaCFU;
class TCustomFereastraUsa;
class TCustomLatura;
class TCustomOchi;
class TCustomPanou;
class TNVFrame;
class TNVOrder;
class TNVPanel;
class TNVSide;
class TNVSquare;
class TNVWindowDoor;
class TNVWindowDoorPanel;
class TProfilLegatura;
class TProfilSupLatura;

// The stored values: V(type, name) gives the field FName, the reader Name() and the writer SetName(). Lengths are mm,
// angles degrees; kinds and sides are the numbers of TTipProfilSimplu and TPozitieProfilSDSJ.
// clang-format off
#define NV_VALORI_SCRIPT(V) \
    /* sides or rebates of the opening; rebates of its active and inactive sash */                                     \
    V(int, Left) V(int, Right) V(int, Up) V(int, Down)                                                                 \
    V(int, LeftActive) V(int, RightActive) V(int, UpActive) V(int, DownActive)                                         \
    V(int, LeftInactive) V(int, RightInactive) V(int, UpInactive) V(int, DownInactive)                                 \
    V(int, ActiveHandleHeight) V(int, ActiveRequiredHandleHeight) V(int, HandleSideLength) V(int, RabbeteLength)       \
    V(int, FrameType) V(int, PrType) V(int, BasePrType)                                                                \
    V(int, PrPosition) V(int, CallerPosition) V(int, HardwareReference)                                                \
    V(int, OfferWindowsQty) V(int, WindowQty) V(int, PanelQty)                                                         \
    V(double, SashPrHeight) V(double, SashPrWidth) V(double, FramePrHeight) V(double, FramePrWidth)                    \
    V(double, BasePrLength) V(double, BasePrWidth) V(double, BasePrHeight) V(double, BasePrTotalInternalHeight)        \
    V(double, PrLength) V(double, PrArchHeight) V(double, PrAngle1) V(double, PrAngle2)                                \
    V(double, SteelLength) V(double, GlassHeight) V(double, GlassWidth) V(double, CallerQty) V(double, CallerPcs)      \
    V(bool, OutsideOpening) V(bool, ProfilesInFrameAreTurned) V(bool, HasFalseMullion) V(bool, HasActiveOpening)       \
    V(bool, PrWeld1) V(bool, PrWeld2) V(bool, WithInstallation)                                                        \
    V(QString, SashCode) V(QString, FrameCode) V(QString, FrameCodeVariant) V(QString, DownFrameCode)                  \
    V(QString, ThresholdCode) V(QString, FalseMullionCode) V(QString, BasePrCode)                                      \
    V(QString, PrFallingOnEnd1Code) V(QString, PrFallingOnEnd2Code)                                                    \
    V(QString, OrderPrSeries) V(QString, OrderPrSubSeries) V(QString, PrSeries) V(QString, PrSubSeries)                \
    V(QString, PrBaseColor) V(QString, PrBaseColorCategory) V(QString, PrIntAplColor) V(QString, PrExtAplColor)        \
    V(QString, PrRabbetAplColor) V(QString, PrExtPlatingColor)                                                         \
    V(QString, WindowHardwareColor) V(QString, HardwareColor) V(QString, HardwareFixedColor) V(QString, ArticleColor)  \
    V(QString, ActiveEspagCode) V(QString, InactiveEspagCode) V(QString, OpeningType) V(QString, OpeningSet)           \
    V(QString, ActiveOpeningSet) V(QString, HardwareOptions) V(QString, DrainageCapsCode)                              \
    V(QString, WindowType) V(QString, CallerCode) V(QString, SalesAreas) V(QString, CreationSalesAreas)

// The same for those that callers take back: writing another value also sets the flag Name_Modif().
#define NV_VALORI_SCRIPT_MODIF(V) \
    V(QString, PrBaseColorCode) V(QString, PrIntAplColorCode) V(QString, PrExtAplColorCode)  \
    V(QString, PrRabbetAplColorCode)                                                         \
    V(int, SupplyTerm) /* days */                                                            \
    V(double, MinOrderQty)                                                                   \
    V(QString, OptimizationNeeded) /* see TipAjustareConsumDinText */                        \
    V(double, WindowUfValue)                                                                 \
    V(QString, SquareRemark)

// Read-only, worked out from the context when first read. A missing object gives 0, false or empty.
#define NV_VALORI_SCRIPT_CALCULATE(V) \
    V(QString, ActiveHandlesCodes) V(QString, ActiveHandlesNames) V(bool, MullionTooCloseToTheHandle)  \
    V(double, SashWeight) V(QString, OpeningMark) V(bool, InSash) V(bool, SquareHasArch)               \
    V(QString, LeftFrameCode) V(int, LeftFrameType)                                                    \
    V(bool, PrWithKeyCylinder) V(bool, PrWithHandle) V(bool, PrWithHinge) V(bool, PrWithDoorHinge)     \
    V(bool, PrWithMullionOnIt) V(bool, End1OnArch) V(bool, End2OnArch)                                 \
    V(double, PrLength_Int) V(double, PrArchRadius) V(double, BasePrTotalDim)                          \
    V(QVariant, PrAllMullionPositions) /* a list of double */                                          \
    V(QString, OpeningTypeList) V(QString, OpeningSetList) V(int, MaxGlassThickness)                   \
    V(QString, FrameCodeList) V(bool, HasAdditionalProfilesWithWeldingOnFrame)                         \
    V(double, WindowWeightKg) V(double, PanelWeightKg)                                                 \
    V(QString, InstallationType) V(QString, DowelInstallationType)                                     \
    V(int, OfferArchCount) V(QString, DelivCountry) V(int, DelivDistKm)
// clang-format on

// It refers to the model by plain pointers that are valid during one call.
class TFuncScriptVal : public ScriptVisible {
public:
    TFuncScriptVal();
    ~TFuncScriptVal() override;
    TFuncScriptVal(const TFuncScriptVal&) = delete;
    TFuncScriptVal& operator=(const TFuncScriptVal&) = delete;

    void Reset();       // everything empty, no index, no flag
    void Clear_Modif(); // the changed flags only

    // ---- Context: setting any of it forgets the worked-out values ----
    TBazaDateCDS* BazaDateCDS() const { return FBazaDateCDS; }
    void SetBazaDateCDS(TBazaDateCDS* v) { Schimba(FBazaDateCDS, v); } // the catalogue
    TCustomFereastraUsa* FerUsa() const { return FFerUsa; }
    void SetFerUsa(TCustomFereastraUsa* v) { Schimba(FFerUsa, v); }
    TCustomPanou* Panou() const { return FPanou; }
    void SetPanou(TCustomPanou* v) { Schimba(FPanou, v); }
    TCustomOchi* Ochi() const { return FOchi; }
    void SetOchi(TCustomOchi* v); // also takes over its remark as SquareRemark, unflagged
    TCustomLatura* Latura() const { return FLatura; }
    void SetLatura(TCustomLatura* v) { Schimba(FLatura, v); }
    TCustomAccesorii* Accesorii() const { return FAccesorii; }
    void SetAccesorii(TCustomAccesorii* v) { Schimba(FAccesorii, v); }
    const TProfil* PProfil() const { return FPProfil; }
    void SetPProfil(const TProfil* v) { Schimba(FPProfil, v); }
    TProfilSupLatura* PrSupLat() const { return FPrSupLat; }
    void SetPrSupLat(TProfilSupLatura* v) { Schimba(FPrSupLat, v); }
    TProfilLegatura* PrLegatura() const { return FPrLegatura; }
    void SetPrLegatura(TProfilLegatura* v) { Schimba(FPrLegatura, v); }
    TPozitieProfilSDSJ Pozitie() const { return FPozitie; }
    void SetPozitie(TPozitieProfilSDSJ v) { Schimba(FPozitie, v); } // side of the element
    int IndexBnd() const { return FIndexBnd; }
    void SetIndexBnd(int v) { Schimba(FIndexBnd, v); } // bar of the opening, -1 none
    int IDUnicProfilBaza() const { return FIDUnicProfilBaza; }
    void SetIDUnicProfilBaza(int v) { Schimba(FIDUnicProfilBaza, v); } // -1 none
    const TArrayOfLegT& LegT1() const { return FLegT1; }
    void SetLegT1(TArrayOfLegT v) { Schimba(FLegT1, std::move(v)); } // joints on the profile

    // Steels of the sash, of the frame, of the opening's shape at a side; of the current side.
    std::function<TArrayOfTCodOtelDXF(TPozitieProfilSDSJ)> ProcListaOtelCcv, ProcListaOtelToc, ProcListaOtelLaturaOchi;
    std::function<TArrayOfTCodOtelDXF()> ProcListaOtelLatura;
    TCustomComandaCFU* FCom = nullptr; // the order, when the caller names one

    // ---- Values ----
#define V(Tip, Nume)                                                                                                   \
    Tip F##Nume{};                                                                                                     \
    const Tip& Nume() const { return F##Nume; }                                                                        \
    void Set##Nume(const Tip& v) { F##Nume = v; }
    NV_VALORI_SCRIPT(V)
#undef V
#define V(Tip, Nume)                                                                                                   \
    Tip F##Nume{};                                                                                                     \
    bool F##Nume##_Modif = false;                                                                                      \
    const Tip& Nume() const { return F##Nume; }                                                                        \
    void Set##Nume(const Tip& v) {                                                                                     \
        if (F##Nume != v) F##Nume = v, F##Nume##_Modif = true;                                                         \
    }                                                                                                                  \
    bool Nume##_Modif() const { return F##Nume##_Modif; }
    NV_VALORI_SCRIPT_MODIF(V)
#undef V
#define V(Tip, Nume) Tip Nume();
    NV_VALORI_SCRIPT_CALCULATE(V)
#undef V
    bool OutOpening() const { return FOutsideOpening; } // scripts know it under both names

    // Glass of the sash. While 0, the opening answers.
    int FWeightGr = 0;
    int WeightGr();
    void SetWeightGr(int v) { FWeightGr = v; }
    double FKgPerSqm = 0;
    double KgPerSqm();
    void SetKgPerSqm(double v) { FKgPerSqm = v; }

    // ---- Questions ----
    TNVWindowDoorPanel* WindowDoorPanel(); // the window, else the panel
    TNVWindowDoor* WindowDoor();
    TNVPanel* Panel();
    TNVSquare* Square();
    TNVSide* Side();
    TNVSide* FrameSide(); // on which that side stands
    TNVOrder* NVOrder();  // FCom, else the order of the window, of the panel, of the accessory list

    // Steel codes of the sash, of the frame; of the current side, or with a position of the opening's side there. Empty
    // for an index out of range.
    QString SashSteelCode(int Index);
    QString FrameSteelCode(int Index);
    QString SteelCode(int Index, int ProfilePos = 0);
    // A field of the opening's glass unit in the catalogue; Null when missing.
    QVariant GlassTableField(const QString& FieldName);
    // Quantities in the sash's hardware set: of an article, of a type of articles.
    double HardwareItemQty(const QString& ItemCode);
    double HardwareItemTypeQty(const QString& ItemType, bool OnlyOnTheCallerProfile = false);
    // Joints on the profile: how many, where, of which kind; 0 out of range.
    int PositionsLength() const { return int(FLegT1.size()); }
    double Positions(int i) const;
    int PositionsType(int i) const;

    static void Inregistreaza(ScriptRegistry& Registru); // makes the class known to scripts

private:
    struct TRaspunsuri; // the values worked out so far
    template <class T, class F>
    const T& Pastrat(std::optional<T> TRaspunsuri::*raspuns, F calculeaza);
    void UitaRaspunsurile();
    template <class T>
    void Schimba(T& camp, T v) {
        camp = std::move(v);
        UitaRaspunsurile();
    }
    TNVSquare* OchiCcv(); // the opening that holds the sash: the current one, or that of the sash in which it lies
    TNVFrame* Ccv();
    TCustomComandaCFU* Comanda();

    TBazaDateCDS* FBazaDateCDS = nullptr;
    TCustomFereastraUsa* FFerUsa = nullptr;
    TCustomPanou* FPanou = nullptr;
    TCustomOchi* FOchi = nullptr;
    TCustomLatura* FLatura = nullptr;
    TCustomAccesorii* FAccesorii = nullptr;
    const TProfil* FPProfil = nullptr;
    TProfilSupLatura* FPrSupLat = nullptr;
    TProfilLegatura* FPrLegatura = nullptr;
    TPozitieProfilSDSJ FPozitie = ppNu;
    int FIndexBnd = -1;
    int FIDUnicProfilBaza = -1;
    TArrayOfLegT FLegT1;
    std::unique_ptr<TRaspunsuri> FRaspunsuri;
};
