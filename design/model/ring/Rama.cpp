// The life of a frame ring, its geometry, which is that of its inner opening, and its place in the window.
#include "design/model/ring/Rama.h"

#include "KSComponents/text/Indici.h"
#include "design/engine/NVEngine.h"
#include "design/model/FiltreConsum.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Check.h"

#include <algorithm>

namespace {

// A sash in the outer frame lies above all rings made before it; one inside a sash shares that sash's plane.
int PlanulCerceveleiNoi(const TOchi& gazda, const TFereastraUsa& fereastra) {
    if (gazda.EOchiInCcv()) return gazda.RamaInCareEste()->FPlanCcv;
    // Empty slots are skipped: with the outer frame and one sash present, the new sash gets 1 + 2
    // = 3. The count is right only while the new ring is not yet in FRame.
    return 1 + int(std::ranges::count_if(fereastra.FRame, [](const TRama* rama) { return rama != nullptr; }));
}

} // namespace

// Leaves FOchi, the parent opening and the window null; whoever fills the ring must set them
// before asking for geometry or its place.
TRama::TRama(TNVEngine* NVEngine) : TReferinteMotor(NVEngine) {}

TRama::TRama(int NrRama, int NrOchi, double CoordX, double CoordY, double dimX, double dimY, TOchi* ParinteO,
             TFereastraUsa* ParinteF, TProfil ProfilSt, TProfil ProfilSus, TProfil ProfilDr, TProfil ProfilJos)
    : TReferinteMotor(ParinteF->FNVEng), FNrRama(NrRama), FParinteOchi(ParinteO), FParinteFereastraUsa(ParinteF) {
    // The parameters are copies, so the caller's profiles keep their ids. The new ids must be in
    // place before the opening receives the profiles.
    for (TProfil* profil : {&ProfilSt, &ProfilSus, &ProfilDr, &ProfilJos}) GenereazaIDuriProfil(*profil, *ParinteF);
    FProfilLacrimar.IDUnicProfil = ParinteF->GenereazaIDUnicProfil(1);
    // Here the parent opening alone tells a sash from the outer frame; the constructor from a
    // shape goes by the profile type instead.
    const QString& tipSG = ParinteO ? ParinteF->TipSGCcvImplicita() : ParinteF->TipSGTocImplicita();
    FOchi = std::make_unique<TOchi>(NrOchi, CoordX, CoordY, dimX, dimY, nullptr, this, ParinteF, ProfilSt, ProfilSus,
                                    ProfilDr, ProfilJos, tipSG, ParinteF->FTermopanImplicit);
}

TRama::TRama(int NrRama, int NrOchi, TOchi* ParinteO, TFereastraUsa* ParinteF, std::unique_ptr<TFormaNereg> FormaN)
    : TReferinteMotor(ParinteF->FNVEng), FNrRama(NrRama), FParinteOchi(ParinteO), FParinteFereastraUsa(ParinteF) {
    NV_CHECK(FormaN);
    // Worked out before the caller registers the ring, as the count requires. The outer frame
    // keeps plane 0.
    if (ParinteO) FPlanCcv = PlanulCerceveleiNoi(*ParinteO, *ParinteF);
    const bool pastreazaIDuri = FVarDefO->swPastreazaIDUnicProfilLaRecreare;
    FormaN->SetParinteFerUsa(ParinteF);
    for (TLatura* latura : *FormaN) GenereazaIDuriProfil(latura->FProfil, *ParinteF, pastreazaIDuri);
    // When a ring is recreated with its ids kept, the drip profile gets no new id here, so the
    // caller has to carry the old one over.
    if (!pastreazaIDuri) FProfilLacrimar.IDUnicProfil = ParinteF->GenereazaIDUnicProfil(1);

    // The shape's first side decides for the whole ring. It has to be read before FormaN is moved
    // into the opening.
    const bool dinToc = FormaN->FLatura->FProfil.TipProfil == u"Toc"_s;
    const QString& tipSG = dinToc ? ParinteF->TipSGTocImplicita() : ParinteF->TipSGCcvImplicita();
    // A series with glass offsets has thicker glass in the frame than a sash may take over.
    const TTermopan termopan = !ParinteO                               ? ParinteF->TermopanImplicitDecalatPtToc()
                               : ParinteF->DecalajeGeamToc().isEmpty() ? ParinteO->FTermopan
                                                                       : ParinteF->FTermopanImplicit;
    // The opening owns the shape from here on and FormaN is empty, so the lines below reach it
    // through FN().
    FOchi = std::make_unique<TOchi>(NrOchi, nullptr, this, ParinteF, tipSG, termopan, std::move(FormaN));
    FOchi->Reface_FormaNCote();
    FN()->SetLaturaSelectata(FN()->FLatura);
}

// std::make_unique cannot reach the private constructor, hence the plain new.
std::unique_ptr<TRama> TRama::CreateEmpty(TNVEngine* NVEngine) { return std::unique_ptr<TRama>(new TRama(NVEngine)); }

// Defined here, where TOchi is a complete type, because destroying the unique_ptr needs it.
TRama::~TRama() = default;

// ---- Geometry ----

TFormaNereg* TRama::FN() const { return FOchi ? FOchi->FFormaNereg.get() : nullptr; }

// These forward to the opening without a null check, unlike FN(), so a ring from CreateEmpty needs
// its FOchi first.
double TRama::Left() { return FOchi->Left(); }
double TRama::Top() { return FOchi->Top(); }
double TRama::Width() { return FOchi->FWidth; }
double TRama::Height() { return FOchi->FHeight; }
void TRama::SetWidth(double Value) { FOchi->SetWidth(Value); }
void TRama::SetHeight(double Value) { FOchi->SetHeight(Value); }
void TRama::ChangeLeft(double Dif) { FOchi->ChangeLeft(Dif); }
void TRama::ChangeTop(double Dif) { FOchi->ChangeTop(Dif); }

double TRama::UnghiSusSt() { return FOchi->UnghiSusSt(); }
double TRama::UnghiSusDr() { return FOchi->UnghiSusDr(); }
double TRama::UnghiJosSt() { return FOchi->UnghiJosSt(); }
double TRama::UnghiJosDr() { return FOchi->UnghiJosDr(); }
bool TRama::HasArch() { return FOchi->FormaAreBolte(); }
bool TRama::IsRectangle() { return FOchi->FormaEsteDreptunghi(); }
int TRama::NumarLaturi() { return FOchi->NumarLaturi(); }

void TRama::SetPlanCcv(int Value) {
    // The plane is the ring's own value, but the change is reported through its inner opening.
    FOchi->MarcheazaModificat();
    FPlanCcv = Value;
}

// ---- Its place in the window ----

TNVSquare* TRama::ParentSquare() { return FParinteOchi; }
TNVSquare* TRama::Square() { return FOchi.get(); }
TComandaCFU* TRama::ParinteComanda() const { return FParinteFereastraUsa->ParinteComanda(); }
// A sash takes its direction from the opening that holds it, not from its own inner one.
bool TRama::DeschidereInterior() const { return !FParinteOchi || FParinteOchi->DeschidereInterior(); }
int TRama::IndexRama() const { return IndexIn(FParinteFereastraUsa->FRame, this); }
// Sorting can give a ring another index than IndexRama() does, so the two must not be used for
// each other's list.
int TRama::NrRamaInListaRame() { return IndexIn(FParinteFereastraUsa->RameSort(), this); }

bool TRama::EsteInRama(const TRama* ARama) const {
    const TRama* exterioara = FParinteOchi ? FParinteOchi->RamaInCareEste() : nullptr;
    // Climbs outwards one ring at a time: for a sash inside a sash, the outer frame is found at
    // the second step. A ring does not enclose itself, and the outer frame, having no parent
    // opening, always answers false.
    return exterioara && (exterioara == ARama || exterioara->EsteInRama(ARama));
}

std::vector<TOchi*> TRama::ListaOchiuriCuTermopanDimPeste0mm(bool AIntraInCercevele) {
    std::vector<TOchi*> ochiuri;
    // The opening appends its finds to the list; the pointers do not own the openings and must not
    // outlive them.
    FOchi->AdaugaOchiuriCuTermopanDimPeste0mm(ochiuri, AIntraInCercevele);
    return ochiuri;
}

double TRama::TotalWeight_ConsumElmPart() {
    TDateList* liste = FNVEng->DateList();
    // The weight is summed from the consumption rows that match this ring's filter, independently
    // of FGramaj. Without date lists it is 0, which therefore does not prove that the ring weighs
    // nothing.
    return liste ? GreutateKgConsumFiltrat(liste->cdsConsumElmPart, FiltruRamaSubPozitie2(*this)).Kg : 0;
}
