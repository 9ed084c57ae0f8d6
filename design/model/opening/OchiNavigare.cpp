// Finding one's way from an opening: its children and ancestors, the neighbours across bars, the other leaf of a pair,
// the sashes along its sides.
#include "design/model/opening/Ochi.h"

#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <algorithm>

namespace {

TOchi* Vecin(TOchi& ochi, TPozitieProfilSDSJ parte, TOchi* (TFereastraUsa::*dincoloDeBandou)(int) const) {
    if (!ochi.FParinteOchi) return nullptr;
    if (ochi.FFormaNereg) return (ochi.FParinteFereastraUsa->*dincoloDeBandou)(ochi.PrLat_IDUnicProfil(parte));
    return ochi.FParinteOchi->GetOchiuri(ochi.IndexInOchiParinte() + (parte == ppSt || parte == ppSus ? -1 : 1));
}

// Rings run clockwise: the right side from its top down, the left one from its bottom up.
TKSPointD Colt(const TFormaNereg& forma, bool dreapta, bool jos) {
    const TLatura* latura = dreapta ? forma.LaturaDr() : forma.LaturaSt();
    return dreapta == jos ? latura->P2() : latura->P1();
}

TOchi* VecinLaColt(const TOchi& ochi, bool dreapta, bool jos) {
    if (!ochi.FFormaNereg) return nullptr;
    const TKSPointD colt = Colt(*ochi.FFormaNereg, dreapta, jos);
    for (TOchi* altul : ochi.FParinteFereastraUsa->FOchiuri)
        if (altul->FFormaNereg && (altul->FRama || altul->EOchiCuGeam()) &&
            Colt(*altul->FFormaNereg, !dreapta, jos).SimilarTo(colt, TolerantaAsezare))
            return altul;
    return nullptr;
}

// Its own sash, else the first one among the descendants that share both sides with it.
TRama* RamaPeLaturi(TOchi& ochi, TPozitieProfilSDSJ latura1, TPozitieProfilSDSJ latura2) {
    if (ochi.FRama) return ochi.FRama.get();
    for (const auto& copil : ochi.FOchiuri) {
        const auto comuna = [&](TPozitieProfilSDSJ l) {
            return copil->PrLat_IDUnicProfil(l) == ochi.PrLat_IDUnicProfil(l);
        };
        if (!comuna(latura1) || !comuna(latura2)) continue;
        if (TRama* rama = RamaPeLaturi(*copil, latura1, latura2)) return rama;
    }
    return nullptr;
}

TKSPointD CentruGeam(TOchi& ochi) {
    return ochi.FFormaNereg ? ochi.FFormaNereg->CentruDeGreutateGeam() : ochi.CentruDeGreutate();
}

TKSPointD CentruLumina(TOchi& ochi) {
    return ochi.FFormaNC_Total ? ochi.FFormaNC_Total->CentruDeGreutate() : CentruGeam(ochi);
}

int ComparaDescrescator(double a, double b) { return std::abs(a - b) <= TolerantaAsezare ? 0 : a > b ? -1 : 1; }

} // namespace

// ---- Children and ancestors ----

TOchi* TOchi::GetOchiuri(int NrO) const { return NrO >= 0 && NrO < NrOchiuri() ? FOchiuri[NrO].get() : nullptr; }

int TOchi::IndexInOchiParinte() const {
    for (int i = 0; FParinteOchi && i < FParinteOchi->NrOchiuri(); ++i)
        if (FParinteOchi->GetOchiuri(i) == this) return i;
    return -1;
}

bool TOchi::IsChild(const TOchi* Ochi) const {
    return std::ranges::any_of(FOchiuri,
                               [&](const auto& copil) { return copil.get() == Ochi || copil->IsChild(Ochi); });
}

bool TOchi::EOchiInclusInOchiul(const TOchi* AOchiStramos) const {
    if (this == AOchiStramos) return true;
    const TOchi* parinte = FParinteOchi ? FParinteOchi : FParinteRama ? FParinteRama->FParinteOchi : nullptr;
    return parinte && parinte->EOchiInclusInOchiul(AOchiStramos);
}

// Among children that reach equally far, the left one or the upper one.
TOchi* TOchi::OchiChildPozitie(TPozitieProfilSDSJ APozitiePreferata) {
    const auto rang = [&](TOchi& ochi) -> std::pair<double, double> {
        switch (APozitiePreferata) {
        case ppSus: return {ochi.Top(), ochi.Left()};
        case ppJos: return {-ochi.Bottom(), ochi.Left()};
        case ppSt: return {ochi.Left(), ochi.Top()};
        case ppDr: return {-ochi.Right(), ochi.Top()};
        default: return {};
        }
    };
    TOchi* ales = GetOchiuri(0);
    for (const auto& copil : FOchiuri) {
        const auto nou = rang(*copil), vechi = rang(*ales);
        const double diferenta = nou.first - vechi.first;
        if (diferenta < -TolerantaCalcul || (diferenta <= TolerantaCalcul && nou.second < vechi.second))
            ales = copil.get();
    }
    return ales;
}

TOchi* TOchi::ParinteOchiCelMaiMareCuLaturaComunaDupaPoz(TPozitieProfilSDSJ APoz) {
    const int id = PrLat_IDUnicProfil(APoz);
    TOchi* ochi = this;
    while (id > 0 && ochi->FParinteOchi && ochi->FParinteOchi->FFormaNereg &&
           ochi->FParinteOchi->FFormaNereg->AreIDUnicProfil(id))
        ochi = ochi->FParinteOchi;
    return ochi;
}

void TOchi::SorteazaListaInternaOchiuriDupaListaDinOchiul(TOchi* AOchiV) {
    if (!AOchiV || AOchiV->NrOchiuri() != NrOchiuri()) return;
    for (int i = 0; i < NrOchiuri(); ++i) {
        const TKSPointD centru = AOchiV->GetOchiuri(i)->CentruDeGreutate();
        const auto loc = FOchiuri.begin() + i;
        const auto apropiat = std::ranges::min_element(loc, FOchiuri.end(), {}, [&](const auto& copil) {
            return DistantaPuncte(copil->CentruDeGreutate(), centru);
        });
        std::rotate(loc, apropiat, apropiat + 1);
    }
}

TRama* TOchi::RamaInCareEste() const {
    return FParinteRama || !FParinteOchi ? FParinteRama : FParinteOchi->RamaInCareEste();
}

TComandaCFU* TOchi::ParinteComanda() const {
    return FParinteFereastraUsa ? FParinteFereastraUsa->ParinteComanda() : nullptr;
}

bool TOchi::EOchiInToc() { return RamaInCareEste() && !EOchiInCcv(); }

bool TOchi::EOchiInCcv() const {
    const TRama* rama = RamaInCareEste();
    return rama && rama->FParinteOchi;
}

bool TOchi::EOchiulTocului() const { return FParinteRama && !FParinteRama->FParinteOchi; }

bool TOchi::EOchiInTocCuDescExt() { return EOchiInToc() && FParinteFereastraUsa->AreDeschidereExtInToc(); }

bool TOchi::EOchiInTocCuDescInt() { return EOchiInToc() && !FParinteFereastraUsa->AreDeschidereExtInToc(); }

TCustomRama* TOchi::CustomRamaInCareEste() { return RamaInCareEste(); }
TNVFrame* TOchi::Frame() { return FRama.get(); }
TNVFrame* TOchi::ParentFrame() { return FParinteRama; }
TNVFrame* TOchi::BaseParentFrame() { return RamaInCareEste(); }
TNVWindowDoor* TOchi::ParentWindow() { return FParinteFereastraUsa; }

// ---- Neighbours ----

TOchi* TOchi::OchiStanga() { return Vecin(*this, ppSt, &TFereastraUsa::OchiStBandou); }
TOchi* TOchi::OchiDreapta() { return Vecin(*this, ppDr, &TFereastraUsa::OchiDrBandou); }
TOchi* TOchi::OchiSus() { return Vecin(*this, ppSus, &TFereastraUsa::OchiSusBandou); }
TOchi* TOchi::OchiJos() { return Vecin(*this, ppJos, &TFereastraUsa::OchiJosBandou); }

TOchi* TOchi::OchiStSus() { return VecinLaColt(*this, false, false); }
TOchi* TOchi::OchiStJos() { return VecinLaColt(*this, false, true); }
TOchi* TOchi::OchiDrSus() { return VecinLaColt(*this, true, false); }
TOchi* TOchi::OchiDrJos() { return VecinLaColt(*this, true, true); }

TOchi* TOchi::OchiLangaStulp() {
    if (EsteStulp(ppDr)) return OchiDreapta();
    return EsteStulp(ppSt) ? OchiStanga() : nullptr;
}

TOchi* TOchi::OchiActiv() { return FActiv ? nullptr : OchiLangaStulp(); }

TOchi* TOchi::OchiInactiv() { return FActiv ? OchiLangaStulp() : nullptr; }

TOchi* TOchi::OchiActivOricare() {
    if (TOchi* activ = OchiActiv()) return activ;
    FActiv = true;
    return this;
}

TOchi* TOchi::OchiInactivOricare() { return FActiv ? OchiInactiv() : this; }

// ---- Sashes ----

TRama* TOchi::RamaSus() { return RamaPeLaturi(*this, ppSus, ppSus); }
TRama* TOchi::RamaDr() { return RamaPeLaturi(*this, ppDr, ppDr); }
TRama* TOchi::RamaJos() { return RamaPeLaturi(*this, ppJos, ppJos); }
TRama* TOchi::RamaSt() { return RamaPeLaturi(*this, ppSt, ppSt); }
TRama* TOchi::RamaColtSusSt() { return RamaPeLaturi(*this, ppSus, ppSt); }
TRama* TOchi::RamaColtSusDr() { return RamaPeLaturi(*this, ppSus, ppDr); }
TRama* TOchi::RamaColtJosSt() { return RamaPeLaturi(*this, ppJos, ppSt); }
TRama* TOchi::RamaColtJosDr() { return RamaPeLaturi(*this, ppJos, ppDr); }

TRama* TOchi::RamaPeIDProfil(int AIDPr) {
    if (FRama) return FFormaNereg && FFormaNereg->AreIDUnicProfil(AIDPr) ? FRama.get() : nullptr;
    for (const auto& copil : FOchiuri)
        if (TRama* rama = copil->RamaPeIDProfil(AIDPr)) return rama;
    return nullptr;
}

// ---- Order by position ----

bool TOchi::CompletInDrFataDe(TOchi* AOchi) { return AOchi->Right() - 1 < Left(); }

bool TOchi::CompletInJosFataDe(TOchi* AOchi) { return AOchi->Bottom() - 1 < Top(); }

bool TOchi::DifCentruMaiMarePeX(TOchi* AOchi) {
    const TKSPointD dif = ScadePuncte(CentruGeam(*this), CentruGeam(*AOchi));
    return std::abs(dif.Y) < std::abs(dif.X);
}

int TOchi::MaiInDrFataDe(TOchi* AOchi) { return ComparaDescrescator(CentruLumina(*this).X, CentruLumina(*AOchi).X); }

int TOchi::MaiInJosFataDe(TOchi* AOchi) { return ComparaDescrescator(CentruLumina(*this).Y, CentruLumina(*AOchi).Y); }
