// What user functions ask of the element at hand: answered from the model, kept until the context changes.
#include "design/definitions/model/FuncScriptVal.h"

#include "containers/BazaDateCDS.h"
#include "design/definitions/model/CustomClase.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/definitions/parts/CustomAccesorii.h"
#include "design/definitions/parts/TipuriProfil.h"

// Answers script questions about the current element from context pointers and stored values.
// Answers that cost a walk through the model are worked out on first read by Pastrat and kept in
// this struct, one optional per name, until a context setter calls UitaRaspunsurile. Plain stored
// values do not clear it, so a calculation that depends on one of them must stay outside the
// store. Callers set the context first, then let the script read; Reset starts again from nothing.
struct TFuncScriptVal::TRaspunsuri {
#define V(Tip, Nume) std::optional<Tip> Nume;
    NV_VALORI_SCRIPT_CALCULATE(V)
#undef V
};

// Pastrat dereferences the store without a null test, so it is allocated here and afterwards only
// its contents are replaced.
TFuncScriptVal::TFuncScriptVal() : FRaspunsuri(std::make_unique<TRaspunsuri>()) {}
// Defined here because unique_ptr needs the complete TRaspunsuri to delete it.
TFuncScriptVal::~TFuncScriptVal() = default;

// Writes the fields directly instead of through the setters, which would clear the kept answers
// each time and raise changed flags.
void TFuncScriptVal::Reset() {
#define V(Tip, Nume) F##Nume = Tip();
    NV_VALORI_SCRIPT(V)
    NV_VALORI_SCRIPT_MODIF(V)
#undef V
    FWeightGr = 0;
    FKgPerSqm = 0;
    // The assignments above leave flags as they were, so those raised by an earlier function are
    // lowered separately.
    Clear_Modif();

    ProcListaOtelCcv = ProcListaOtelToc = ProcListaOtelLaturaOchi = nullptr;
    ProcListaOtelLatura = nullptr;
    FCom = nullptr;
    FBazaDateCDS = nullptr;
    FFerUsa = nullptr;
    FPanou = nullptr;
    FOchi = nullptr;
    FLatura = nullptr;
    FAccesorii = nullptr;
    FPProfil = nullptr;
    FPrSupLat = nullptr;
    FPrLegatura = nullptr;
    FPozitie = ppNu;
    FIndexBnd = FIDUnicProfilBaza = -1;
    FLegT1.clear();
    // One clearing at the end covers all the context fields changed above.
    UitaRaspunsurile();
}

void TFuncScriptVal::Clear_Modif() {
#define V(Tip, Nume) F##Nume##_Modif = false;
    NV_VALORI_SCRIPT_MODIF(V)
#undef V
}

// Assigning a fresh struct empties every optional in one go, so a value added to the macro list
// needs no line here.
void TFuncScriptVal::UitaRaspunsurile() { *FRaspunsuri = TRaspunsuri(); }

void TFuncScriptVal::SetOchi(TCustomOchi* v) {
    Schimba(FOchi, v);
    // Goes past SetSquareRemark so that the flag stays untouched: only a later, different remark
    // counts as a change by the script.
    FSquareRemark = v ? v->FObsOchi : QString();
}

// ---- Objects ----

TNVWindowDoorPanel* TFuncScriptVal::WindowDoorPanel() {
    if (FFerUsa) return FFerUsa;
    return FPanou;
}

TNVWindowDoor* TFuncScriptVal::WindowDoor() { return FFerUsa; }
TNVPanel* TFuncScriptVal::Panel() { return FPanou; }
TNVSquare* TFuncScriptVal::Square() { return FOchi; }
TNVSide* TFuncScriptVal::Side() { return FLatura; }
// Starts from the current side, not from the opening, so without FLatura there is no frame side
// even when FOchi is set.
TNVSide* TFuncScriptVal::FrameSide() { return FLatura ? FLatura->LTocPeCareSta() : nullptr; }
TNVOrder* TFuncScriptVal::NVOrder() { return Comanda(); }

TCustomComandaCFU* TFuncScriptVal::Comanda() {
    if (FCom) return FCom;
    // The casts give both pointers a common type for the list. A window without a parent order
    // does not end the search; the panel is tried next, then the accessory list.
    for (TObjComanda* pozitie : {static_cast<TObjComanda*>(FFerUsa), static_cast<TObjComanda*>(FPanou)})
        if (pozitie && pozitie->ParinteCustomComanda()) return pozitie->ParinteCustomComanda();
    return FAccesorii ? FAccesorii->CustomComanda() : nullptr;
}

TNVSquare* TFuncScriptVal::OchiCcv() {
    // An opening with a frame of its own is already the one wanted. Otherwise the search goes up
    // one step, from the frame around it to the square holding that frame, so a field inside a
    // sash finds the sash's opening.
    if (!FOchi || FOchi->Frame()) return FOchi;
    TCustomRama* rama = FOchi->CustomRamaInCareEste();
    return rama ? rama->ParentSquare() : nullptr;
}

TNVFrame* TFuncScriptVal::Ccv() {
    TNVSquare* ochi = OchiCcv();
    return ochi ? ochi->Frame() : nullptr;
}

// ---- Values worked out from the context ----

template <class T, class F>
const T& TFuncScriptVal::Pastrat(std::optional<T> TRaspunsuri::*raspuns, F calculeaza) {
    // The optional separates "not asked yet" from an answer of 0, false or empty, so those are
    // kept too and not worked out again.
    if (!((*FRaspunsuri).*raspuns)) {
        // Worked out into a local first, so the slot is filled only once the calculation has
        // finished; if it throws, the slot stays empty and the next read tries again.
        T valoare = calculeaza(); // it may ask for other values
        (*FRaspunsuri).*raspuns = std::move(valoare);
    }
    // The reference points into the store and dies with the next context change, so the readers
    // return a copy.
    return *((*FRaspunsuri).*raspuns);
}

// The value "expr" of the object "o"; without the object 0, false or empty.
#define VALOARE(Tip, Nume, obiect, expr)                                                                               \
    Tip TFuncScriptVal::Nume() {                                                                                       \
        return Pastrat(&TRaspunsuri::Nume, [this]() -> Tip {                                                           \
            auto* o = obiect;                                                                                          \
            return o ? Tip(expr) : Tip();                                                                              \
        });                                                                                                            \
    }

// The expressions may use FPozitie, FIndexBnd or FIDUnicProfilBaza because their setters clear the
// store. An expression using a stored value such as FPrLength would go stale.
VALOARE(QString, ActiveHandlesCodes, Ccv(), o->CoduriManereCcvActiva())
VALOARE(QString, ActiveHandlesNames, Ccv(), o->DenumiriManereCcvActiva())
VALOARE(bool, MullionTooCloseToTheHandle, Ccv(), o->FMullionTooCloseToTheHandle)
VALOARE(double, SashWeight, Ccv(), o->TotalWeight_ConsumElmPart())
VALOARE(QString, OpeningMark, OchiCcv(), o->OpeningMark())

VALOARE(bool, InSash, FOchi, !o->EOchiInToc())
VALOARE(bool, SquareHasArch, FOchi, o->FormaAreBolte())
VALOARE(bool, PrWithKeyCylinder, FOchi, o->AreButucPeLatura(FPozitie))
VALOARE(bool, PrWithHandle, FOchi, o->AreManerPeLatura(FPozitie))
VALOARE(bool, PrWithHinge, FOchi, o->AreBalamalePeLatura(FPozitie))
VALOARE(bool, PrWithDoorHinge, FOchi, o->AreBalamaleUsaPeLatura(FPozitie))
VALOARE(bool, End1OnArch, FOchi, FIndexBnd >= 0 && o->Capat1BandouPeBolta(FIndexBnd))
VALOARE(bool, End2OnArch, FOchi, FIndexBnd >= 0 && o->Capat2BandouPeBolta(FIndexBnd))

VALOARE(double, PrArchRadius, FLatura, o->RazaCerc())
VALOARE(QString, OpeningTypeList, FFerUsa, o->OpeningTypeList(FIDUnicProfilBaza))
VALOARE(QString, OpeningSetList, FFerUsa, o->OpeningSetList(FIDUnicProfilBaza))
VALOARE(int, MaxGlassThickness, FFerUsa, o->GrosimeMaxTermopanPeProfil(FIDUnicProfilBaza))
VALOARE(double, WindowWeightKg, FFerUsa, o->GreutateInKgDinConsumPart(true).Kg)
VALOARE(double, PanelWeightKg, FPanou, o->GreutateInKgDinConsumPart(true).Kg)
VALOARE(QString, FrameCodeList, WindowDoorPanel(), o->FrameCodeList())

VALOARE(int, OfferArchCount, Comanda(), o->NumarProfileCuBolta())
VALOARE(QString, DelivCountry, Comanda(), o->DateOferta().TaraLivrare)
VALOARE(int, DelivDistKm, Comanda(), o->DateOferta().DistLiv.Km)

#undef VALOARE

// The frame's left profile beside a sash, also for what lies in the sash.
QString TFuncScriptVal::LeftFrameCode() {
    return Pastrat(&TRaspunsuri::LeftFrameCode, [this]() -> QString {
        // Outside a sash OchiCcv gives null, and the current opening's own left profile answers.
        TNVSquare* ochi = OchiCcv() ? OchiCcv() : FOchi;
        return ochi ? ochi->ProfilSt().Cod : QString();
    });
}

int TFuncScriptVal::LeftFrameType() {
    return Pastrat(&TRaspunsuri::LeftFrameType, [this]() -> int {
        TNVSquare* ochi = OchiCcv() ? OchiCcv() : FOchi;
        return ochi ? int(TipProfilSimpluDinText(ochi->ProfilSt().TipProfilConsDeb)) : 0;
    });
}

bool TFuncScriptVal::PrWithMullionOnIt() {
    return Pastrat(&TRaspunsuri::PrWithMullionOnIt, [this] {
        // A current side decides alone; the bar FIndexBnd is asked about only without one.
        if (FLatura) return FLatura->AreBandouPeEa();
        return FOchi && FIndexBnd >= 0 && FOchi->AreBandouPeBandoul(FIndexBnd);
    });
}

double TFuncScriptVal::PrLength_Int() {
    // SetPrLength does not clear the store, so this is read afresh: after 1000 and then 1200 are
    // written, the second read must give 1200.
    if (!FLatura) return FPrLength; // written at any time
    return Pastrat(&TRaspunsuri::PrLength_Int, [this] { return FLatura->Length_Int(); });
}

double TFuncScriptVal::BasePrTotalDim() {
    return Pastrat(&TRaspunsuri::BasePrTotalDim, [this] {
        // With a side set, its profile alone counts; if that is null the result is 0 and FPProfil
        // is not tried.
        const TProfil* profil = FLatura ? FLatura->PProfil() : FPProfil;
        return profil ? profil->C_Total + profil->C_BuzaBaza : 0;
    });
}

QVariant TFuncScriptVal::PrAllMullionPositions() {
    return Pastrat(&TRaspunsuri::PrAllMullionPositions, [this]() -> QVariant {
        QVariantList pozitii;
        // Needs both the window and the side; otherwise scripts get an empty list, not Null.
        if (FFerUsa && FLatura)
            for (double pozitie : FFerUsa->GetMullionPositions(FLatura, {plpBandou, plpStulp}, true))
                pozitii += pozitie;
        return pozitii;
    });
}

bool TFuncScriptVal::HasAdditionalProfilesWithWeldingOnFrame() {
    return Pastrat(&TRaspunsuri::HasAdditionalProfilesWithWeldingOnFrame, [this] {
        if (FFerUsa) return FFerUsa->HasAdditionalProfilesWithWeldingOnFrame();
        return FPanou && FPanou->HasAdditionalProfilesWithWeldingOnFrame();
    });
}

QString TFuncScriptVal::InstallationType() {
    return Pastrat(&TRaspunsuri::InstallationType, [this]() -> QString {
        // A window or panel answers for itself, even with an empty text. The order is asked only
        // when there is neither.
        if (TNVWindowDoorPanel* pozitie = WindowDoorPanel()) return pozitie->TipMontaj();
        return Comanda() ? Comanda()->TipMontaj() : QString();
    });
}

QString TFuncScriptVal::DowelInstallationType() {
    return Pastrat(&TRaspunsuri::DowelInstallationType, [this]() -> QString {
        if (TNVWindowDoorPanel* pozitie = WindowDoorPanel()) return pozitie->TipMontaj_Dibluri();
        return Comanda() ? Comanda()->TipMontaj_Dibluri() : QString();
    });
}

// A stored weight wins unless it is 0, so writing 0 hands the question back to the opening. Not
// kept, since SetWeightGr may come at any time.
int TFuncScriptVal::WeightGr() { return FWeightGr != 0 || !FOchi ? FWeightGr : FOchi->AllGlassesWeightGram(); }

double TFuncScriptVal::KgPerSqm() {
    // The opening answers in grams: 12500 becomes 12.5 kg, and dividing by 1000.0 keeps the
    // fraction.
    return FKgPerSqm != 0 || !FOchi ? FKgPerSqm : FOchi->GlassWeightGramPerSqm() / 1000.0;
}

// ---- Questions ----

static QString CodOtel(const TArrayOfTCodOtelDXF& oteluri, int index) {
    // The sign is tested before the cast, which would turn -1 into a huge index.
    return index >= 0 && size_t(index) < oteluri.size() ? oteluri[size_t(index)].Cod : QString();
}

QString TFuncScriptVal::SashSteelCode(int Index) {
    // The list is fetched anew on each call, for the side in FPozitie at that moment.
    return ProcListaOtelCcv ? CodOtel(ProcListaOtelCcv(FPozitie), Index) : QString();
}

QString TFuncScriptVal::FrameSteelCode(int Index) {
    return ProcListaOtelToc ? CodOtel(ProcListaOtelToc(FPozitie), Index) : QString();
}

QString TFuncScriptVal::SteelCode(int Index, int ProfilePos) {
    if (ProfilePos == 0) return ProcListaOtelLatura ? CodOtel(ProcListaOtelLatura(), Index) : QString();
    // Script numbers are checked against the enumeration; one that matches no member gives an
    // empty code.
    const auto pozitie = MembruDinOrdinal<TPozitieProfilSDSJ>(ProfilePos);
    return pozitie && ProcListaOtelLaturaOchi ? CodOtel(ProcListaOtelLaturaOchi(*pozitie), Index) : QString();
}

QVariant TFuncScriptVal::GlassTableField(const QString& FieldName) {
    if (!FBazaDateCDS || !FOchi || !FBazaDateCDS->cdsTipuriUmplutura.Active()) return {};
    TClientDataSet tabel; // a cursor of its own: the calculation that runs stands on a row of the table
    tabel.CloneCursor(FBazaDateCDS->cdsTipuriUmplutura, true);
    const TField* camp = tabel.FindField(FieldName);
    // The field is looked up first, so an unknown name gives Null without a search for the glass.
    return camp && tabel.Locate(u"Denumire"_s, FOchi->DenTermopan()) ? camp->Value() : QVariant();
}

double TFuncScriptVal::HardwareItemQty(const QString& ItemCode) {
    TNVSquare* ochi = OchiCcv();
    return ochi ? ochi->CantitateArtFeroInSet(ItemCode) : 0;
}

double TFuncScriptVal::HardwareItemTypeQty(const QString& ItemType, bool OnlyOnTheCallerProfile) {
    TNVSquare* ochi = OchiCcv();
    // Passing ppNu in place of the current side lifts the limit to one profile.
    return ochi ? ochi->CantitateTipArtFeroInSet(ItemType, OnlyOnTheCallerProfile ? FPozitie : ppNu) : 0;
}

// A joint at 0 looks the same as an index out of range, so loops must stop at PositionsLength.
double TFuncScriptVal::Positions(int i) const { return i >= 0 && i < PositionsLength() ? FLegT1[size_t(i)].Cota : 0; }
int TFuncScriptVal::PositionsType(int i) const { return i >= 0 && i < PositionsLength() ? FLegT1[size_t(i)].Tip : 0; }
