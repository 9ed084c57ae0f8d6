// The stack of additional profiles on one side: adding and deleting, neighbours and overlaps, lengths and angles.
#include "design/model/accessories/ProfileSupLatura.h"

#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/model/FiltreConsum.h"
#include "design/model/IntersectiiLaturi.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

namespace {

using TSuprapunere = int TProfilSupLatura::*; // FSuprSt or FSuprDr

// Indexes count from 1. The -1 for no match can go straight into GetProfile, which answers it with
// null.
template <class TConditie>
int PrimulIndex(const TProfileSupLatura& lista, TConditie conditie) {
    for (int i = 1; i <= lista.Count(); ++i)
        if (conditie(*lista.GetProfile(i))) return i;
    return -1;
}

bool EsteProfilSauAccVizibil(const TProfilSupLatura& profil) { return profil.Vizibil() && profil.EsteProfilSauAcc(); }

// A profile without a positive id gets a new one even when the setting asks to keep them.
bool PastreazaIDul(const TProfil& profil, const TObjComanda& parinte) {
    return parinte.FNVEng->VarDefO()->swPastreazaIDUnicProfilLaRecreare && profil.IDUnicProfil > 0;
}

// Null for an owner that is neither a window nor a panel, so callers must test the result.
TAccesorii* AccesoriiProprii(TObjComanda* parinte) {
    if (const auto* fereastra = dynamic_cast<TFereastraUsa*>(parinte)) return fereastra->FAccesorii.get();
    const auto* panou = dynamic_cast<TPanou*>(parinte);
    return panou ? panou->FAccesorii.get() : nullptr;
}

// A new id for the profile; the accessory that it stands for follows.
void Renumeroteaza(TProfil& profil, TObjComanda& parinte) {
    TAccesorii* accesorii = AccesoriiFereastraSauPanou(&parinte);
    // Looked up while the profile still has its old id, the only link to the accessory; once the
    // new ids are made the accessory could no longer be found.
    const int indexAcc = accesorii ? accesorii->IndexAccDupaIDUnicProfilAdausToc(profil.IDUnicProfil) : -1;
    GenereazaIDuriProfilSup(profil, parinte);
    if (indexAcc >= 0) accesorii->SeteazaIDUnicProfilAdausToc(indexAcc, profil.IDUnicProfil);
}

// Each profile of the list stops at the first profile of the other list that it would run through.
void Cedeaza(const TProfileSupLatura& lista, TSuprapunere aEi, const TProfileSupLatura& cealalta,
             TSuprapunere aCeleilalte) {
    // An overlap is how many of the other list's profiles, counted from the frame, this one runs
    // over. A conflict exists where profile i runs over j while j also runs over i.
    for (int i = 1; i <= lista.Count(); ++i) {
        int& suprapunere = lista.GetProfile(i)->*aEi;
        for (int j = 1; j <= cealalta.Count() && j <= suprapunere; ++j) {
            const int opusa = cealalta.GetProfile(j)->*aCeleilalte;
            if (i > opusa) continue;
            // With i = 1 and j = 1, an opposite overlap of 2 goes past this profile, so it ends
            // below j, at 0. An opposite overlap of exactly 1 means that both end level with each
            // other, and it keeps j.
            suprapunere = opusa > i ? j - 1 : j;
            break;
        }
    }
}

void LimiteazaSuprapunerea(const TProfileSupLatura& lista, TSuprapunere capat, int maxim) {
    for (TProfilSupLatura* profil : lista.ListaProfile()) profil->*capat = std::min(profil->*capat, maxim);
}

// The comparison is strict: overlaps 0, 1, 2 give true for index 3, while 2, 1 give false for
// index 2. The first profile, or an index outside the list, gives true as nothing contradicts it.
bool CeleDedesubtSeSuprapunMaiPutin(const TProfileSupLatura& lista, int index, TSuprapunere capat) {
    const TProfilSupLatura* profil = lista.GetProfile(index);
    for (int i = 1; profil && i < index; ++i)
        if (lista.GetProfile(i)->*capat >= profil->*capat) return false;
    return true;
}

// The first profile of a neighbour that reaches over that level and is not shortened by its whole height.
QString CodulProfiluluiCareAcopera(const TProfileSupLatura& vecin, int nivel, TSuprapunere capat,
                                   double TProfil::*scurtare) {
    const TProfilSupLatura* gasit = vecin.GetProfile(PrimulIndex(vecin, [&](const TProfilSupLatura& profil) {
        // Profiles without a code are passed over, since an empty code is also the answer for none
        // found.
        return !profil.FProfil.Cod.isEmpty() && profil.*capat >= nivel &&
               profil.FProfil.*scurtare < profil.FProfil.C_Total;
    }));
    return gasit ? gasit->FProfil.Cod : QString();
}

// Without height the inner and outer corners give no end face to measure, so the callers fall back
// to 90. Arched sides do the same unless the caller asks for them.
bool SeTaieLaUnghi(const TProfilSupLatura& profil, const TLatura& latura, bool swInclusivLaBolta) {
    return profil.Vizibil() && profil.FProfil.C_Total > 0 && (latura.NuAreBolta() || swInclusivLaBolta);
}

} // namespace

// The Bagheta ids are cleared and not renewed, so a copied record drops those of its source.
void GenereazaIDuriProfilSup(TProfil& Profil, TObjComanda& Parinte) {
    Profil.IDUnicProfil = Parinte.GenereazaIDUnicProfil(1);
    Profil.IDUnicProfilOtel = Parinte.GenereazaIDUnicProfil(10);
    Profil.IDUnicProfilFunctii = Parinte.GenereazaIDUnicProfil(50);
    Profil.IDUnicProfilBagheta = Profil.IDUnicProfilBaghetaSup = Profil.IDUnicProfilBaghetaSupExt = 0;
}

TProfileSupLatura::TProfileSupLatura(TLatura* ALaturaParinte, bool ASpreInterior, TObjComanda* AParinteObj)
    : FSpreInterior(ASpreInterior), FParinteObj(AParinteObj), FLatura(ALaturaParinte) {}

TProfileSupLatura::~TProfileSupLatura() = default;

// ---- Changes ----

TProfilSupLatura* TProfileSupLatura::Add(std::unique_ptr<TProfilSupLatura> AProfilSup, bool swGenereazaIDUnicProfil) {
    FParinteObj->SetModificatSiReConsum();
    // Must be read before the new profile is stored, or it would be the new profile itself. Null
    // for an empty list, as index 0 has no profile.
    const TProfilSupLatura* dedesubt = GetProfile(Count());
    TProfilSupLatura* profil = FProfile.emplace_back(std::move(AProfilSup)).get();
    if (FPrSupSt && FPrSupDr) {
        // The new profile runs as far over the corners as the one beneath it. The first runs over
        // the whole neighbour: beside stacks of 2 and 1 it gets 2 at the left and 1 at the right.
        // Until both neighbours are linked, the overlaps it came with stay.
        profil->FSuprSt = dedesubt ? dedesubt->FSuprSt : FPrSupSt->Count();
        profil->FSuprDr = dedesubt ? dedesubt->FSuprDr : FPrSupDr->Count();
    }
    if (swGenereazaIDUnicProfil && !PastreazaIDul(profil->FProfil, *FParinteObj))
        GenereazaIDuriProfilSup(profil->FProfil, *FParinteObj);
    // The list keeps ownership. The pointer stays good when the vector grows, because the vector
    // holds pointers and not the profiles themselves.
    return profil;
}

void TProfileSupLatura::Assign(const TProfileSupLatura& Source, TObjComanda* AParinteObj, int ANrLatura,
                               bool swGenereazaIDUnicProfil) {
    // Replaces the present profiles, unlike TProfileSup::Assign. The copies are gathered apart, so
    // the source may be this same list, and the old profiles live until all the copies are made.
    std::vector<std::unique_ptr<TProfilSupLatura>> copii;
    for (const auto& sursa : Source.FProfile) {
        auto copie = std::make_unique<TProfilSupLatura>(*AParinteObj->FNVEng->VarNV(), AParinteObj, ANrLatura,
                                                        TTipProfilSupLatura::Profil, false);
        copie->Assign(*sursa);
        copie->FParinteObj = AParinteObj; // the source's owner is usually about to end
        copie->FNrLatura = ANrLatura;
        // Renumeroteaza finds the accessory by the source's id in the new owner's accessories, so
        // these must be in place, still with the old ids, for the link to follow.
        if (swGenereazaIDUnicProfil && !PastreazaIDul(copie->FProfil, *AParinteObj))
            Renumeroteaza(copie->FProfil, *AParinteObj);
        copii.push_back(std::move(copie));
    }
    // Destroys the former profiles; pointers taken from GetProfile or ListaProfile before this end
    // here.
    FProfile = std::move(copii);
}

// Unless AStergeOriceTip is set, an entry that is not a profile stays when it is the frame's
// FEsteBuzaToc or when an accessory of the owner still refers to its id. False means that nothing
// was changed.
bool TProfileSupLatura::Delete(int AIndex, bool AStergeOriceTip) {
    const TProfilSupLatura* profil = GetProfile(AIndex);
    if (!profil) return false;
    if (!AStergeOriceTip && !profil->EsteProfil()) {
        if (profil->FEsteBuzaToc) return false;
        const TAccesorii* accesorii = AccesoriiProprii(FParinteObj);
        if (accesorii && accesorii->IndexAccDupaIDUnicProfilAdausToc(profil->FProfil.IDUnicProfil) >= 0) return false;
    }
    FParinteObj->SetModificatSiReConsum();
    // Indexes start at 1 and the vector at 0, hence the - 1. The profil pointer must not be used
    // after this.
    FProfile.erase(FProfile.begin() + AIndex - 1);
    RefaceTotalurile();
    return true;
}

// Asks none of Delete's questions: entries that stand for accessories go as well.
void TProfileSupLatura::DeleteAll() {
    FParinteObj->SetModificatSiReConsum();
    FProfile.clear();
    // While swSeDeschideCFU is on, the owner's totals are not refreshed here and have to be
    // calculated later.
    if (!FParinteObj->FNVEng->VarDefO()->swSeDeschideCFU) RefaceTotalurile();
}

// The totals belong to the owner's whole set of sides, so the request goes there. The owner must
// be a window or a panel; any other kind throws, after the profiles have been removed.
void TProfileSupLatura::RefaceTotalurile() {
    if (const auto* fereastra = dynamic_cast<TFereastraUsa*>(FParinteObj))
        fereastra->FPrSup->CalculeazaC_TotalLaturi();
    else if (const auto* panou = dynamic_cast<TPanou*>(FParinteObj))
        panou->FPrSup->CalculeazaC_TotalLaturi();
    else
        throw Exception(u"TProfileSupLatura.Delete"_s);
}

void TProfileSupLatura::SeteazaCodUnicElement(int AIndex, int CodUnicElm) {
    TProfilSupLatura* profil = GetProfile(AIndex);
    if (!profil) return;
    FParinteObj->SetModificatSiReConsum();
    profil->FProfil.CodUnicElement = CodUnicElm;
}

// The value is stored as given, even above the neighbour's count; CorecteazaSuprapuneri later cuts
// it down.
void TProfileSupLatura::SeteazaTotatePrSupSt(int Value) {
    for (const auto& profil : FProfile) profil->FSuprSt = Value;
}

void TProfileSupLatura::SeteazaTotatePrSupDr(int Value) {
    for (const auto& profil : FProfile) profil->FSuprDr = Value;
}

void TProfileSupLatura::SeteazaTotateSuduraSt(bool Value) {
    for (const auto& profil : FProfile) profil->FSuduraSt = Value;
}

void TProfileSupLatura::SeteazaTotateSuduraDr(bool Value) {
    for (const auto& profil : FProfile) profil->FSuduraDr = Value;
}

void TProfileSupLatura::SchimbaCuloarePlacare(const TCuloare& Culoare) {
    for (const auto& profil : FProfile) profil->FProfil.SchimbaCuloarePlacare(Culoare);
}

// Settles the corner at the start of this side: its FSuprSt against the FSuprDr of the left
// neighbour. Overlaps are only ever lowered. The right corner is settled by calling this on the
// right neighbour.
void TProfileSupLatura::CorecteazaSuprapuneri(bool AStangaEsteMaiImportanta) {
    const TProfileSupLatura* stanga = PrSupSt_CelMaiDinStColiniar();
    if (!stanga) return;
    const TSuprapunere laInceput = &TProfilSupLatura::FSuprSt, laSfarsit = &TProfilSupLatura::FSuprDr;
    // Both limits come before the yielding, which compares the numbers. An overlap of 5 over a
    // list of 2 would seem to go past its second profile and push it back, though it really ends
    // level with it.
    LimiteazaSuprapunerea(*this, laInceput, stanga->Count());
    LimiteazaSuprapunerea(*stanga, laSfarsit, Count());
    // The less important list yields first, and the other then yields only to what is left. With
    // two profiles on each side, all overlapping by 2, and the left more important, this list ends
    // with 0 and 1 while the left keeps 2 and 2.
    if (AStangaEsteMaiImportanta) Cedeaza(*this, laInceput, *stanga, laSfarsit);
    Cedeaza(*stanga, laSfarsit, *this, laInceput);
    if (!AStangaEsteMaiImportanta) Cedeaza(*this, laInceput, *stanga, laSfarsit);
}

// ---- Its profiles ----

TProfilSupLatura* TProfileSupLatura::GetProfile(int AIndex) const {
    return AIndex >= 1 && AIndex <= Count() ? FProfile[AIndex - 1].get() : nullptr;
}

// For indexes known to exist; where one may be missing, use GetProfile and test for null.
TProfilSupLatura& TProfileSupLatura::Profil(int AIndex) const {
    NV_CHECK(GetProfile(AIndex));
    return *GetProfile(AIndex);
}

// The pointers are borrowed: the list still owns the profiles, and a pointer ends with its
// profile.
TArrayOfTProfilSupLatura TProfileSupLatura::ListaProfile() const {
    TArrayOfTProfilSupLatura profile;
    for (const auto& profil : FProfile) profile.push_back(profil.get());
    return profile;
}

// Compares addresses, so an equal copy of a profile is not found.
int TProfileSupLatura::IndexProfil(const TProfilSupLatura* APrSupL) const {
    return PrimulIndex(*this, [&](const TProfilSupLatura& profil) { return &profil == APrSupL; });
}

// Several profiles may share a code; the one nearest the frame wins.
int TProfileSupLatura::IndexProfilDupaCod(const QString& ACod) const {
    return PrimulIndex(*this, [&](const TProfilSupLatura& profil) { return profil.FProfil.Cod == ACod; });
}

int TProfileSupLatura::IndexProfilDupaID(int AIDUnicPr) const {
    return PrimulIndex(*this, [&](const TProfilSupLatura& profil) { return profil.FProfil.IDUnicProfil == AIDUnicPr; });
}

int TProfileSupLatura::NrProfileVizibile() const {
    return int(
        std::ranges::count_if(FProfile, [](const auto& profil) { return profil->Vizibil() && profil->EsteProfil(); }));
}

int TProfileSupLatura::NrProfileSauAccVizibile() const {
    return int(std::ranges::count_if(FProfile, [](const auto& profil) { return EsteProfilSauAccVizibil(*profil); }));
}

int TProfileSupLatura::PrimulIndexProfil() const {
    return PrimulIndex(*this, [](const TProfilSupLatura& profil) { return profil.EsteProfil(); });
}

int TProfileSupLatura::PrimulIndexProfilSauAccVizibil() const { return PrimulIndex(*this, EsteProfilSauAccVizibil); }

int TProfileSupLatura::UltimulIndexProfilSauAccVizibil() const {
    for (int i = Count(); i >= 1; --i)
        if (EsteProfilSauAccVizibil(Profil(i))) return i;
    return -1;
}

// Includes the profile at AIndex itself and skips hidden ones: heights of 20, 30 hidden and 15
// give 35 for index 3. An index past the end gives the whole stack, 0 or less gives 0.
double TProfileSupLatura::C_TotalPart(int AIndex) const {
    double inaltime = 0;
    for (int i = 1; i <= std::min(AIndex, Count()); ++i)
        if (Profil(i).Vizibil()) inaltime += Profil(i).FProfil.C_Total;
    return inaltime;
}

// A window is its own answer, whatever the index. In a panel each profile names one of the
// windows, counted from 0; a missing profile or a number out of range gives null.
TFereastraUsa* TProfileSupLatura::FereastraDeCareAparinte(int AIndexPr) const {
    const auto* panou = dynamic_cast<TPanou*>(FParinteObj);
    if (!panou) return dynamic_cast<TFereastraUsa*>(FParinteObj);
    const int index = GetProfile(AIndexPr) ? Profil(AIndexPr).FIndexFerPtLivrare : -1;
    return index >= 0 && index < panou->NrFerestreUsi() ? panou->FFerestreUsi[index].get() : nullptr;
}

// ---- Corners ----

TProfileSupLatura* TProfileSupLatura::CelMaiDinStColiniar() {
    TProfileSupLatura* lista = this;
    // Walks left while each side continues the line of the one before it. The steps are limited to
    // the number of sides, since the neighbours may form a ring; when no end is found, the list
    // itself is returned.
    for (int pasi = FLatura->FParinteFormaN->NrLaturi(); lista && pasi > 0; --pasi, lista = lista->FPrSupSt)
        if (!lista->FLatura->FEsteColiniaraCuLaturaSt) return lista;
    return this;
}

TProfileSupLatura* TProfileSupLatura::PrSupSt_CelMaiDinStColiniar() {
    return FPrSupSt ? FPrSupSt->CelMaiDinStColiniar() : nullptr;
}

// Mirror of the left search, so that a straight edge made of several sides meets its neighbour as
// one. If A, B and C lie in line and D follows, A, B and C all find D here, while D finds A as its
// left neighbour.
TProfileSupLatura* TProfileSupLatura::PrSupDr_SarindIntaiPesteColiniare() {
    TProfileSupLatura* lista = this;
    for (int pasi = FLatura->FParinteFormaN->NrLaturi(); lista && pasi > 0; --pasi, lista = lista->FPrSupDr)
        if (!lista->FLatura->EsteColiniaraCuLaturaDr()) return lista->FPrSupDr;
    return FPrSupDr;
}

TImbProfileSup TProfileSupLatura::GetImb1() {
    TProfileSupLatura* vecin = PrSupSt_CelMaiDinStColiniar();
    // The left list is passed first and the right one second, in GetImb2 too, so both sides of a
    // corner get the joint in the same terms. Without a neighbour it is ips1Complet.
    return vecin ? SuprapunereProfileSupLaColt(*vecin, *this) : ips1Complet;
}

TImbProfileSup TProfileSupLatura::GetImb2() {
    TProfileSupLatura* vecin = PrSupDr_SarindIntaiPesteColiniare();
    return vecin ? SuprapunereProfileSupLaColt(*this, *vecin) : ips1Complet;
}

QString TProfileSupLatura::CodPrStCarePicaPeAcesta(int AIndex) {
    const TProfileSupLatura* vecin = PrSupSt_CelMaiDinStColiniar();
    // Asked only of a profile that runs over nothing at this corner. A neighbour search may lead
    // back to the same list, which cannot butt against itself.
    if (!GetProfile(AIndex) || Profil(AIndex).FSuprSt != 0 || !vecin || vecin == this) return {};
    // The left neighbour meets this corner with its end, so its FSuprDr and C_Bandou2 count; for
    // the right neighbour it is the start, with FSuprSt and C_Bandou1.
    return CodulProfiluluiCareAcopera(*vecin, AIndex, &TProfilSupLatura::FSuprDr, &TProfil::C_Bandou2);
}

QString TProfileSupLatura::CodPrDrCarePicaPeAcesta(int AIndex) {
    const TProfileSupLatura* vecin = PrSupDr_SarindIntaiPesteColiniare();
    if (!GetProfile(AIndex) || Profil(AIndex).FSuprDr != 0 || !vecin || vecin == this) return {};
    return CodulProfiluluiCareAcopera(*vecin, AIndex, &TProfilSupLatura::FSuprSt, &TProfil::C_Bandou1);
}

bool TProfileSupLatura::ProfileleDedesuptAuSuprStMaiMicDecat(int AIndex) const {
    return CeleDedesubtSeSuprapunMaiPutin(*this, AIndex, &TProfilSupLatura::FSuprSt);
}

bool TProfileSupLatura::ProfileleDedesuptAuSuprDrMaiMicDecat(int AIndex) const {
    return CeleDedesubtSeSuprapunMaiPutin(*this, AIndex, &TProfilSupLatura::FSuprDr);
}

// ---- Geometry of one profile ----

double TProfileSupLatura::LungPr(int AIndex) const {
    // FP2 to FP3 is the outer edge, FP1 to FP4 the inner one. On an arch the chord between them is
    // turned into arc length with the radius of the matching circle.
    const TProfilSupLatura& profil = Profil(AIndex);
    const double coarda = DistantaPuncte(profil.FP2, profil.FP3);
    return FLatura->AreBolta() ? LungimeArcScurt(coarda, profil.FCercExt.Raza) : coarda;
}

double TProfileSupLatura::LungInteriorPr(int AIndex) const {
    const TProfilSupLatura& profil = Profil(AIndex);
    const double coarda = DistantaPuncte(profil.FP1, profil.FP4);
    return FLatura->AreBolta() ? LungimeArcScurt(coarda, profil.FCercInt.Raza) : coarda;
}

double TProfileSupLatura::HBolta(int AIndex) const {
    const TProfilSupLatura& profil = Profil(AIndex);
    return SageataDinRazaPuncte(profil.FP2, profil.FP3, profil.FCercExt.Centru, FLatura->FDirBolta,
                                profil.FCercExt.Raza);
}

double TProfileSupLatura::RazaCerc(int AIndex) const { return Profil(AIndex).FCercExt.Raza; }

double TProfileSupLatura::Unghi1Pr(int AIndex, bool swInclusivLaBolta) const {
    const TProfilSupLatura& profil = Profil(AIndex);
    if (!SeTaieLaUnghi(profil, *FLatura, swInclusivLaBolta)) return 90;
    // The angle lies between the end face, FP2 to FP1, and the direction of the outer edge. On an
    // arch that direction is the tangent at FP2, since the chord to FP3 would lean away from the
    // real edge.
    const TKSPointD deALungul =
        FLatura->AreBolta() ? PunctPeTangenta(profil.FP2, profil.FCercExt.Centru, FLatura->FDirBolta == 1) : profil.FP3;
    return UnghiDeTaiere(Unghi3Puncte(profil.FP2, profil.FP1, deALungul));
}

double TProfileSupLatura::Unghi2Pr(int AIndex, bool swInclusivLaBolta) const {
    const TProfilSupLatura& profil = Profil(AIndex);
    if (!SeTaieLaUnghi(profil, *FLatura, swInclusivLaBolta)) return 90;
    const TKSPointD deALungul =
        FLatura->AreBolta() ? PunctPeTangenta(profil.FP3, profil.FCercExt.Centru, FLatura->FDirBolta != 1) : profil.FP2;
    // The points are given in the opposite order to Unghi1Pr, and the tangent's direction is
    // reversed, because this end mirrors the start.
    return UnghiDeTaiere(Unghi3Puncte(profil.FP3, deALungul, profil.FP4));
}

double TProfileSupLatura::SuprafataMP(int AIndex) const {
    const TProfilSupLatura& profil = Profil(AIndex);
    const double intreColturi = SuprafataPoligonMP({profil.FP1, profil.FP2, profil.FP3, profil.FP4});
    if (FLatura->NuAreBolta()) return intreColturi;
    // The segment over the outer chord adds to it and that over the inner chord is taken off; the other way round where
    // the arch bends into the window.
    const double sageataInt =
        SageataDinRazaPuncte(profil.FP1, profil.FP4, profil.FCercInt.Centru, FLatura->FDirBolta, profil.FCercInt.Raza);
    const double segmente = SuprafataSegmentCerc(HBolta(AIndex), DistantaPuncte(profil.FP2, profil.FP3)) -
                            SuprafataSegmentCerc(sageataInt, DistantaPuncte(profil.FP1, profil.FP4));
    // The polygon is already in square metres and the segments in square millimetres, hence the
    // division. Segments of 50000 and 42000 with a direction of 1 add 0.008.
    return intreColturi + segmente * FLatura->FDirBolta / 1e6;
}

// Inward profiles count here, unlike in TProfileSup::SuprafataMPTotal.
double TProfileSupLatura::SuprafataMPTotal() const {
    double suprafata = 0;
    for (int i = 1; i <= Count(); ++i)
        if (Profil(i).Vizibil()) suprafata += SuprafataMP(i);
    return suprafata;
}
