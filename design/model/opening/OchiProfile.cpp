// The sides of an opening and the profiles on them, asked in one way of a rectangular opening and of one on a shape.
#include "design/model/opening/Ochi.h"

#include "KSComponents/text/Indici.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/Orientare.h"

#include <algorithm>

namespace {

TProfil CopieSauGol(const TProfil* profil) { return profil ? *profil : TProfil(); }

bool AcelasiCodSiCategorie(const TProfil& a, const TProfil& b) {
    return a.Cod == b.Cod && a.CulBaza.CategorieCuloare == b.CulBaza.CategorieCuloare;
}

// Three sides in a row, clockwise, with one profile; if asked, also welded at their two corners.
bool LaturiLaFel(const TProfil& inainte, const TProfil& mijloc, const TProfil& dupa, bool sudate) {
    if (!AcelasiCodSiCategorie(mijloc, inainte) || !AcelasiCodSiCategorie(mijloc, dupa)) return false;
    return !sudate || !(inainte.PrindereMecDr || mijloc.PrindereMecSt || mijloc.PrindereMecDr || dupa.PrindereMecSt);
}

// Around the top, the left or the right side.
bool TreiLaturiLaFel(TOchi& ochi, bool sudate) {
    const TProfil &sus = *ochi.PProfilSus(), &jos = *ochi.PProfilJos(), &st = *ochi.PProfilSt(),
                  &dr = *ochi.PProfilDr();
    return LaturiLaFel(st, sus, dr, sudate) || LaturiLaFel(jos, st, sus, sudate) || LaturiLaFel(sus, dr, jos, sudate);
}

std::vector<TCodOtelDXF> Armaturi(TOchi& ochi, TPozitieProfilSDSJ pozitie) {
    TLatura* latura = ochi.LaturaPozitie(pozitie);
    if (!latura || !ochi.FFunctiiNV) return {};
    return ochi.FFunctiiNV->ArmaturiProfil(latura->FProfil, latura->Length(), &ochi, pozitie, latura, nullptr, -1);
}

} // namespace

// ---- Profiles ----

TProfil* TOchi::PProfilSt() { return FFormaNereg ? &FFormaNereg->LaturaSt()->FProfil : &FProfilSt; }
TProfil* TOchi::PProfilDr() { return FFormaNereg ? &FFormaNereg->LaturaDr()->FProfil : &FProfilDr; }
TProfil* TOchi::PProfilSus() { return FFormaNereg ? &FFormaNereg->LaturaSus()->FProfil : &FProfilSus; }
TProfil* TOchi::PProfilJos() { return FFormaNereg ? &FFormaNereg->LaturaJos()->FProfil : &FProfilJos; }
TProfil* TOchi::PProfilPrag() { return FFormaNereg ? &FFormaNereg->LaturaPrag()->FProfil : &FProfilJos; }

TProfil* TOchi::PProfilLatura(TPozitieProfilSDSJ Pos) {
    switch (Pos) {
    case ppSus: return PProfilSus();
    case ppJos: return PProfilJos();
    case ppSt: return PProfilSt();
    case ppDr: return PProfilDr();
    default: return nullptr;
    }
}

TProfil* TOchi::PProfilLaturaNr(int Nr) {
    if (!FFormaNereg) return PProfilLatura(PozitieLaturaDreptunghi(Nr));
    TLatura* latura = FFormaNereg->LaturaDupaNr(Nr);
    return latura ? &latura->FProfil : nullptr;
}

TPozitieProfilSDSJ PozitieLaturaDreptunghi(int Nr) {
    constexpr TPozitieProfilSDSJ pozitii[] = {ppSus, ppDr, ppJos, ppSt};
    return Nr >= 0 && Nr < 4 ? pozitii[Nr] : ppNu;
}

TProfil TOchi::ProfilLatura(TPozitieProfilSDSJ Pos) { return CopieSauGol(PProfilLatura(Pos)); }

TProfil TOchi::ProfilLaturaNr(int Nr) { return CopieSauGol(PProfilLaturaNr(Nr)); }

TProfil TOchi::ProfilDupaID(int AIDProfil) {
    const TCustomLatura* latura = LaturaDupaID(AIDProfil);
    return latura ? latura->Profile() : TProfil();
}

std::vector<TProfil*> TOchi::ProfileLaturi() {
    if (!FFormaNereg) return {&FProfilSus, &FProfilDr, &FProfilJos, &FProfilSt};
    std::vector<TProfil*> profile;
    for (TLatura* latura : *FFormaNereg) profile.push_back(&latura->FProfil);
    return profile;
}

bool TOchi::EsteStulp(TPozitieProfilSDSJ Pos) {
    const TProfil* profil = PProfilLatura(Pos);
    return profil && FFunctiiNV->RO_ProfilStulp(profil->TipProfil);
}

QString TOchi::PrLat_Cod(TPozitieProfilSDSJ Pos) {
    const TProfil* profil = PProfilLatura(Pos);
    return profil ? profil->Cod : QString();
}

int TOchi::PrLat_IDUnicProfil(TPozitieProfilSDSJ Pos) {
    const TProfil* profil = PProfilLatura(Pos);
    return profil ? profil->IDUnicProfil : 0;
}

QString TOchi::PrLat_TipProfilConsDeb(TPozitieProfilSDSJ Pos) {
    const TProfil* profil = PProfilLatura(Pos);
    return profil ? profil->TipProfilConsDeb : QString();
}

std::vector<int> TOchi::PrLatColiniare_IDUnicProfil(TPozitieProfilSDSJ Pos) {
    const TLatura* prima = LaturaPozitie(Pos);
    if (!prima) return {};
    std::vector<int> iduri = {prima->FProfil.IDUnicProfil};
    for (const TLatura* l = prima; l->EsteColiniaraCuLaturaDr() && l->FLDr != prima; l = l->FLDr)
        iduri.push_back(l->FLDr->FProfil.IDUnicProfil);
    for (const TLatura* l = prima; l->FEsteColiniaraCuLaturaSt && l->FLSt != prima; l = l->FLSt)
        iduri.push_back(l->FLSt->FProfil.IDUnicProfil);
    return iduri;
}

std::vector<TCodOtelDXF> TOchi::CoduriOtelToc(TPozitieProfilSDSJ APozProfil) { return Armaturi(*this, APozProfil); }

std::vector<TCodOtelDXF> TOchi::CoduriOtelCcv(TPozitieProfilSDSJ APozProfil) {
    return FRama ? Armaturi(*FRama->FOchi, APozProfil) : std::vector<TCodOtelDXF>();
}

void TOchi::SeteazaStulpInValoriScriptFunctii(TFuncScriptVal& AValoriScriptFunctii) {
    QString cod;
    for (const TProfil* profil : {PProfilDr(), PProfilSt()}) // the left one wins
        if (FFunctiiNV->RO_ProfilStulp(profil->TipProfilConsDeb)) cod = profil->Cod;
    AValoriScriptFunctii.FHasFalseMullion = !cod.isEmpty();
    AValoriScriptFunctii.FFalseMullionCode = cod;
}

// ---- Sides ----

int TOchi::NumarLaturi() { return FFormaNereg ? FFormaNereg->NrLaturi() : 4; }

TLatura* TOchi::LaturaPozitie(TPozitieProfilSDSJ Pos) {
    return FFormaNereg ? FFormaNereg->LaturaDupaPozitie(Pos) : nullptr;
}

TCustomLatura* TOchi::Side(TPozitieProfilSDSJ Pos) { return LaturaPozitie(Pos); }

TCustomLatura* TOchi::LaturaDupaID(int AIDProfil) {
    return FFormaNereg ? FFormaNereg->LaturaDupaIDProfil(AIDProfil) : nullptr;
}

int TOchi::NumarLaturaCuIDUnicProfil(int aid) { return IndexIn(ProfileLaturi(), aid, &TProfil::IDUnicProfil); }

TPozitieProfilSDSJ TOchi::PozitieProfil(int AIDProfil) {
    if (FFormaNereg) {
        const TLatura* latura = FFormaNereg->LaturaDupaIDProfil(AIDProfil);
        return latura ? latura->PozitieProfil() : ppNu;
    }
    for (TPozitieProfilSDSJ pozitie : {ppSus, ppJos, ppSt, ppDr})
        if (PrLat_IDUnicProfil(pozitie) == AIDProfil) return pozitie;
    return ppNu;
}

TPozitieProfilSDSJ TOchi::PozitieObligatorieProfil(int AIDProfil) {
    if (!FFormaNereg) return PozitieProfil(AIDProfil);
    const TLatura* latura = FFormaNereg->LaturaDupaIDProfil(AIDProfil);
    return latura ? latura->PozObligatorieProfil() : ppNu;
}

void TOchi::SelecteazaLatura(double X, double Y) {
    if (FFormaNereg) FFormaNereg->SelecteazaLatura(X, Y);
}

void TOchi::SelecteazaLaturaAnterioara() {
    if (FFormaNereg) FFormaNereg->SelecteazaLaturaAnterioara();
}

void TOchi::SelecteazaLaturaUrmatoare() {
    if (FFormaNereg) FFormaNereg->SelecteazaLaturaUrmatoare();
}

double TOchi::LengthProfil(TPozitieProfilSDSJ Pozitie, TTipCotaProfil TipCota) {
    if (const TLatura* latura = LaturaPozitie(Pozitie)) return latura->LengthProfileC(TipCota);
    if (EsteOrizontala(Pozitie)) return WidthCota(TipCota);
    return Pozitie == ppSt || Pozitie == ppDr ? HeightCota(TipCota) : 0;
}

double TOchi::UnghiSusSt() { return FFormaNereg ? FFormaNereg->LaturaSus()->UnghiCuLatSt() : 90; }
double TOchi::UnghiSusDr() { return FFormaNereg ? FFormaNereg->LaturaSus()->UnghiCuLatDr() : 90; }
double TOchi::UnghiJosDr() { return FFormaNereg ? FFormaNereg->LaturaJos()->UnghiCuLatSt() : 90; }
double TOchi::UnghiJosSt() { return FFormaNereg ? FFormaNereg->LaturaJos()->UnghiCuLatDr() : 90; }

// ---- The form ----

bool TOchi::FormaAreBolte() { return FFormaNereg && FFormaNereg->AreBolte(); }
bool TOchi::FormaAreUnghiuri() { return FFormaNereg && FFormaNereg->AreUnghiuri(); }
bool TOchi::FormaEsteDreptunghi() { return !FFormaNereg || FFormaNereg->EsteDreptunghi(); }
bool TOchi::FormaEsteDreptunghiChiarSiColiniar() {
    return !FFormaNereg || FFormaNereg->EsteDreptunghiChiarSiColiniar();
}
bool TOchi::FormaGeamEsteCuBolta() { return FFormaNC_Geam && FFormaNC_Geam->EsteCuBolta(); }
bool TOchi::FormaGeamEsteDreptunghi() { return !FFormaNC_Geam || FFormaNC_Geam->EsteDreptunghi(); }

// ---- What the welding list asks ----

bool TOchi::ToateLaturileAuAcelasiProfil(bool AcceptaCcvInversor, bool FolosesteCodDinFunctii) {
    const auto cod = [&](const TProfil& p) {
        return FolosesteCodDinFunctii ? p.CodDinFunctiiDacaEsteExDebitare() : p.Cod;
    };
    const TProfil& sus = *PProfilSus();
    return std::ranges::all_of(ProfileLaturi(), [&](const TProfil* profil) {
        if (AcceptaCcvInversor && FFunctiiNV->RO_ProfilCcvInversor(profil->TipProfil)) return true;
        return cod(*profil) == cod(sus) && (profil->CulBaza.Culoare == sus.CulBaza.Culoare ||
                                            profil->CulBaza.CategorieCuloare == sus.CulBaza.CategorieCuloare);
    });
}

bool TOchi::TreiLaturiAuAcelasiProfil() { return TreiLaturiLaFel(*this, false); }

bool TOchi::EsteDreptunghi_TreiLaturiAuAcelasiProfilSiSeSudeaza() {
    return EsteDreptunghi() && TreiLaturiLaFel(*this, true);
}

bool TOchi::ToateColturileSePrindMecanic() {
    return std::ranges::all_of(ProfileLaturi(), [](const TProfil* p) { return p->PrindereMecSt && p->PrindereMecDr; });
}

bool TOchi::ToateColturileSeSudeaza() {
    return std::ranges::none_of(ProfileLaturi(), [](const TProfil* p) { return p->PrindereMecSt || p->PrindereMecDr; });
}
