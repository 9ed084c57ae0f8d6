// The additional profiles of a position as a whole: its lists, look-ups by id, and the joints and welds of its corners.
#include "design/model/accessories/ProfileSupPeLaturi.h"

#include "design/model/IntersectiiLaturi.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// One square-cut profile anywhere in the list is enough, because a corner's joint is set for all
// layers together. An empty list gives false and so never blocks a mitre.
bool AreProfilTaiatDrept(const TProfileSupLatura& lista) {
    return std::ranges::any_of(lista.ListaProfile(),
                               [](const TProfilSupLatura* profil) { return profil->FProfil.UnghiIntregStDr(); });
}

} // namespace

TProfileSupPeLaturi::TProfileSupPeLaturi(TObjComanda* AParinteObj)
    : TReferinteMotor(AParinteObj->FNVEng), FParinteObj(AParinteObj) {}

double TProfileSupPeLaturi::C_TotalExtStPrivitor() const {
    // The stored totals keep the sides of the shape; seen from the other face left and right swap,
    // so the right total is returned.
    return FVarDefO->swDesenVedereDinInterior ? FC_TotalExtSt : FC_TotalExtDr;
}

// ---- The lists ----

TFormaNereg* TProfileSupPeLaturi::FormaNereg() const {
    // The owner is probed as a window first, then as a panel. An owner of any other kind has no
    // shape here, and callers must handle the null.
    if (const auto* fereastra = dynamic_cast<TFereastraUsa*>(FParinteObj)) return fereastra->FFormaNereg;
    const auto* panou = dynamic_cast<TPanou*>(FParinteObj);
    return panou ? panou->FFormaNereg.get() : nullptr;
}

void TProfileSupPeLaturi::CreazaProfileSupLatura() {
    const TFormaNereg* forma = FormaNereg();
    if (!forma) return;
    // Only missing lists are created, so calling this again keeps the profiles already there.
    for (TLatura* latura : *forma)
        if (!latura->FProfileSupLatura)
            latura->FProfileSupLatura = std::make_unique<TProfileSupLatura>(latura, false, FParinteObj);
    // Linking needs a second pass: a side's next neighbour may get its list only later in the
    // first loop.
    for (const TLatura* latura : *forma) {
        latura->FProfileSupLatura->FPrSupSt = latura->FLSt->FProfileSupLatura.get();
        latura->FProfileSupLatura->FPrSupDr = latura->FLDr->FProfileSupLatura.get();
    }
}

void TProfileSupPeLaturi::CopiazaProfileSupLatura(const TFormaNereg& Source, bool swGenereazaIDUnicProfil) {
    if (!FormaNereg()) return;
    CreazaProfileSupLatura();
    // The source sides are walked in step with the own lists, pairing them by position from each
    // shape's first side. The step to the next side is taken even where a source side has no list,
    // otherwise later sides would receive the wrong profiles.
    const TLatura* sursa = Source.FLatura;
    int numar = 0;
    for (TProfileSupLatura* lista : Liste()) {
        if (const TProfileSupLatura* model = sursa->FProfileSupLatura.get()) {
            lista->Assign(*model, FParinteObj, numar, swGenereazaIDUnicProfil);
            // This has to be set before Recalculeaza, which reads the direction to decide between
            // inner and outer totals.
            lista->FSpreInterior = model->FSpreInterior;
        }
        sursa = sursa->FLDr;
        ++numar;
    }
    Recalculeaza();
}

std::vector<TProfileSupLatura*> TProfileSupPeLaturi::Liste() const {
    std::vector<TProfileSupLatura*> liste;
    if (const TFormaNereg* forma = FormaNereg())
        for (const TLatura* latura : *forma)
            if (latura->FProfileSupLatura) liste.push_back(latura->FProfileSupLatura.get());
    return liste;
}

std::vector<TProfileSupLatura*> TProfileSupPeLaturi::ListeLaColturi() const {
    std::vector<TProfileSupLatura*> liste = Liste();
    // If side 2 continues side 1 in a straight line and side 3 turns off, the lists of sides 1 and
    // 3 remain.
    std::erase_if(liste, [](const TProfileSupLatura* lista) { return lista->FLatura->FEsteColiniaraCuLaturaSt; });
    return liste;
}

TProfileSupLatura* TProfileSupPeLaturi::ProfilSupDupaPozitie(TPozitieProfilSDSJ Pos) const {
    TLatura* latura = FormaNereg() ? FormaNereg()->LaturaDupaPozitie(Pos) : nullptr;
    return latura ? latura->LStColiniarPrima()->FProfileSupLatura.get() : nullptr;
}

TProfileSupLatura* TProfileSupPeLaturi::Sel() const {
    return FormaNereg() ? FormaNereg()->FLaturaSelectata->FProfileSupLatura.get() : nullptr;
}

bool TProfileSupPeLaturi::SpreInterior() const {
    // The first side answers for the whole shape, as the direction is the same on all sides.
    const TProfileSupLatura* prima = FormaNereg() ? FormaNereg()->FLatura->FProfileSupLatura.get() : nullptr;
    return prima && prima->FSpreInterior;
}

void TProfileSupPeLaturi::SetSpreInterior(bool Value) {
    // An unchanged value or a shape without lists returns before the owner is marked as modified.
    if (Value == SpreInterior() || Liste().empty()) return;
    FParinteObj->SetModificatSiReConsum();
    for (TProfileSupLatura* lista : Liste()) lista->FSpreInterior = Value;
    Recalculeaza();
}

// ---- The profiles ----

bool TProfileSupPeLaturi::AreProfile() const {
    // PrimulProfil is null for a list that holds only lips or accessories, so those do not count.
    return std::ranges::any_of(ListeLaColturi(), [](const TProfileSupLatura* lista) { return lista->PrimulProfil(); });
}

int TProfileSupPeLaturi::NrTotalProfile() const { return int(ProfileSupLaturi().size()); }

// The pointers are borrowed from the lists and dangle once a profile is deleted or its list is
// reassigned.
TArrayOfTProfilSupLatura TProfileSupPeLaturi::ProfileSupLaturi() const {
    TArrayOfTProfilSupLatura profile;
    for (const TProfileSupLatura* lista : Liste())
        for (int i = 1; i <= lista->Count(); ++i) profile.push_back(lista->GetProfile(i));
    return profile;
}

void TProfileSupPeLaturi::ReseteazaCodUnicElement() {
    for (TProfilSupLatura* profil : ProfileSupLaturi()) profil->FProfil.CodUnicElement = 0;
}

TProfileSupLatura* TProfileSupPeLaturi::ProfileSupLaturaDupaID(int AIDProfil) const {
    // Indexes start at 1 and a miss is -1, hence the test for more than 0.
    for (TProfileSupLatura* lista : Liste())
        if (lista->IndexProfilDupaID(AIDProfil) > 0) return lista;
    return nullptr;
}

int TProfileSupPeLaturi::IndexProfilDupaID(int AID) const {
    // The index counts within one side: the second profile of the third side gives 2, so it is
    // meaningful only together with ProfileSupLaturaDupaID.
    const TProfileSupLatura* lista = ProfileSupLaturaDupaID(AID);
    return lista ? lista->IndexProfilDupaID(AID) : -1;
}

TPozitieProfilSDSJ TProfileSupPeLaturi::PozitieProfilDupaID(int AID) const {
    const TProfileSupLatura* lista = ProfileSupLaturaDupaID(AID);
    return lista ? lista->FLatura->PozProfilLaturaSDSJ(false) : ppNu;
}

TProfilSupLatura* TProfileSupPeLaturi::ProfilSupLaturaDupaID(int AIDProfil) const {
    const TProfileSupLatura* lista = ProfileSupLaturaDupaID(AIDProfil);
    return lista ? lista->GetProfile(lista->IndexProfilDupaID(AIDProfil)) : nullptr;
}

TProfil* TProfileSupPeLaturi::PProfilDupaID(int AID) const {
    // The result points into the stored profile, so writing through it changes the position, while
    // ProfilDupaID hands out a copy.
    TProfilSupLatura* profil = ProfilSupLaturaDupaID(AID);
    return profil ? &profil->FProfil : nullptr;
}

TProfil TProfileSupPeLaturi::ProfilDupaID(int AID) const {
    const TProfil* profil = PProfilDupaID(AID);
    return profil ? *profil : TProfil();
}

// ---- Corner joints ----

TImbProfileSup TProfileSupPeLaturi::ImbIntre(TProfileSupLatura* A, TProfileSupLatura* B) {
    return A && B ? SuprapunereProfileSupLaColt(*A, *B) : ips1Complet;
}

TImbProfileSup TProfileSupPeLaturi::GetImb1(TProfileSupLatura* Pr) const { return Pr->GetImb1(); }
TImbProfileSup TProfileSupPeLaturi::GetImb2(TProfileSupLatura* Pr) const { return Pr->GetImb2(); }

TImbProfileSup TProfileSupPeLaturi::SetImb1(TProfileSupLatura* Pr, TImbProfileSup Value) {
    // At its start Pr is the later list of the pair, so it goes second. Value is overwritten with
    // the joint actually made, so a refused mitre clears the weld as well.
    Value = SeteazaImbIntre(Pr->PrSupSt_CelMaiDinStColiniar(), Pr, Value);
    if (Value != ips12Complet) SetSudura1(Pr, false);
    return Value;
}

TImbProfileSup TProfileSupPeLaturi::SetImb2(TProfileSupLatura* Pr, TImbProfileSup Value) {
    // At its end Pr is the earlier list, so ips1Complet here means that Pr itself runs through.
    Value = SeteazaImbIntre(Pr, Pr->PrSupDr_SarindIntaiPesteColiniare(), Value);
    if (Value != ips12Complet) SetSudura2(Pr, false);
    return Value;
}

void TProfileSupPeLaturi::SeteazaColtul(TProfileSupLatura* A, TProfileSupLatura* B, TImbProfileSup Value) {
    if (SeteazaImbIntre(A, B, Value) != ips12Complet) SeteazaSuduraIntre(A, B, false);
}

TImbProfileSup TProfileSupPeLaturi::SeteazaImbIntre(TProfileSupLatura* A, TProfileSupLatura* B, TImbProfileSup Value) {
    // Without a neighbour nothing is changed and the owner stays unmarked.
    if (!A || !B) return ips1Complet;
    FParinteObj->SetModificatSiReConsum();
    // The refusal comes before any overlap is written, so the corner falls back as a whole to A
    // running through.
    if (Value == ips12Complet && (AreProfilTaiatDrept(*A) || AreProfilTaiatDrept(*B))) Value = ips1Complet;
    if (Value == ips12Complet) {
        // In a mitre layer n reaches over n layers of the neighbour. With two profiles on both
        // sides the overlaps are 1 and 2 on each, and these equal pairs are what
        // CalculeazaColturile recognises as an oblique cut.
        for (int strat = 1; strat <= A->Count(); ++strat) A->GetProfile(strat)->FSuprDr = strat;
        for (int strat = 1; strat <= B->Count(); ++strat) B->GetProfile(strat)->FSuprSt = strat;
    } else {
        // The list that runs through covers all layers of the other, which gets 0. With one
        // profile in A and two in B, ips1Complet gives A's profile 2 and both of B's 0.
        A->SeteazaTotatePrSupDr(Value == ips1Complet ? B->Count() : 0);
        B->SeteazaTotatePrSupSt(Value == ips2Complet ? A->Count() : 0);
    }
    return Value;
}

// ---- Corner welds ----

bool TProfileSupPeLaturi::SuduraIntre(const TProfileSupLatura* A, const TProfileSupLatura* B) {
    // A's first profile speaks for the corner, since SeteazaSuduraIntre gives all profiles of a
    // list the same flag. The counts are tested first because GetProfile(1) has nothing to return
    // for an empty list.
    return A && B && A->Count() > 0 && B->Count() > 0 && A->GetProfile(1)->FSuduraDr;
}

void TProfileSupPeLaturi::SeteazaSuduraIntre(TProfileSupLatura* A, TProfileSupLatura* B, bool Value) {
    // The corner is where A ends and B starts, so the flag is kept on both. A missing list does
    // not stop the other from being set.
    if (A) A->SeteazaTotateSuduraDr(Value);
    if (B) B->SeteazaTotateSuduraSt(Value);
}

bool TProfileSupPeLaturi::GetSudura1(TProfileSupLatura* Pr) const {
    return SuduraIntre(Pr->PrSupSt_CelMaiDinStColiniar(), Pr);
}

bool TProfileSupPeLaturi::GetSudura2(TProfileSupLatura* Pr) const {
    return SuduraIntre(Pr, Pr->PrSupDr_SarindIntaiPesteColiniare());
}

void TProfileSupPeLaturi::SetSudura1(TProfileSupLatura* Pr, bool Value) { SeteazaSuduraIntre(Pr->FPrSupSt, Pr, Value); }
void TProfileSupPeLaturi::SetSudura2(TProfileSupLatura* Pr, bool Value) { SeteazaSuduraIntre(Pr, Pr->FPrSupDr, Value); }
