// The sides of a window's outline: their additional profiles, their steel, their arches and corner points.
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/shape/Curbura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"

#include <QScopeGuard>

namespace {

// Puts the two change flags back at the end of a block.
auto PastreazaMarcajele(TValoriPozitie& valori) {
    // Both flags are copied here, when the guard is built, and written back when it is destroyed,
    // on an early return as well. The caller must keep the result in a named variable: a discarded
    // temporary would restore the flags at once, before the changes it has to cover.
    return qScopeGuard([&valori, modificat = valori.FswModificat, reConsum = valori.FswReConsum] {
        valori.FswModificat = modificat;
        valori.FswReConsum = reConsum;
    });
}

// The side must already have its FProfileSupLatura list; the callers test for it. The list takes
// over the new entry, and the returned pointer only lets the caller set further fields on it.
TProfilSupLatura* AdaugaPeLatura(TFereastraUsa& fereastra, const TLatura& latura, TTipProfilSupLatura tip,
                                 const TProfil& profil) {
    auto nou = std::make_unique<TProfilSupLatura>(*fereastra.FVarNV, &fereastra, latura.NrLatura(), tip, false);
    nou->FProfil = profil;
    return latura.FProfileSupLatura->Add(std::move(nou), false);
}

// Holds references into the old layout, so the old lists must stay filled until every row has been
// used.
struct TListaVeche { // one list of the four-sided layout, between its neighbours, clockwise
    TPozitieProfilSDSJ Pozitie;
    const TProfileSup &Profile, &Dinainte, &Dupa;
    TImbProfileSup ColtInceput, ColtSfarsit;
};

void MutaPeLatura(TFereastraUsa& fereastra, const TListaVeche& lista) {
    const TLatura& latura = *fereastra.FFormaNereg->LaturaDupaPozitie(lista.Pozitie);
    if (!latura.FProfileSupLatura) return;
    // The new entry takes the old one as a plain TProfil, so the visibility and delivery flags are
    // carried over separately.
    for (const TProfilSup& vechi : lista.Profile.FProfile) {
        TProfilSupLatura* nou = AdaugaPeLatura(fereastra, latura, TTipProfilSupLatura::Profil, vechi);
        nou->FVizibil = vechi.swVizibil;
        nou->FLivrarePeFer = vechi.LivrarePeFer;
        // A corner ends one list and begins the next. With ips1Complet the list that begins there
        // gets 0, with ips2Complet the one that ends there; otherwise the value is the number of
        // profiles on the neighbour. If the bottom list has 2 profiles and the lower left corner
        // is not ips1Complet, each left profile gets FSuprSt = 2.
        nou->FSuprSt = lista.ColtInceput == ips1Complet ? 0 : lista.Dinainte.Count();
        nou->FSuprDr = lista.ColtSfarsit == ips2Complet ? 0 : lista.Dupa.Count();
    }
}

// Old files placed a piece without the ends by which its additional profiles stood out.
void CorecteazaBucatile(std::vector<double>& cote, const TProfileSup& una, const TProfileSup& alta) {
    // Starting from 0 keeps only negative values, and the lowest one over both lists counts, not
    // their sum. With -20, -35 and 10 the result is -35, so a position of 1000 becomes 965; with
    // no negative value nothing moves.
    double iesire = 0;
    for (const TProfileSup* lista : {&una, &alta})
        for (const TProfilSup& profil : lista->FProfile) iesire = std::min(iesire, profil.C_Bandou1);
    for (double& cota : cote) cota += iesire;
}

// Callers must expect null: BoltaLatura then gives 0 and AplicaBoltaPeLatura does nothing.
TLatura* LaturaDupaIndex(const TFormaNereg* forma, int index) { return ElementSau(Laturile(forma), index); }

} // namespace

// ---- Additional profiles ----

void TFereastraUsa::AdaugaAdausTocInLocDeBuzaToc() {
    if (!FFormaNereg) return;
    // Must come before the first change and last until after Recalculeaza, so that this conversion
    // by itself does not mark the window as changed.
    const auto pastreaza = PastreazaMarcajele(Stocat());
    // Only a side whose list is still empty gets an entry, so profiles already placed there are
    // left alone.
    for (const TLatura* latura : *FFormaNereg)
        if (latura->FProfileSupLatura && latura->FProfileSupLatura->Count() == 0 && latura->FProfil.C_Buza > 0)
            AdaugaPeLatura(*this, *latura, TTipProfilSupLatura::BuzaToc, latura->ProfilBuzaFictivCaAdausToc());

    // Positions in these lists start at 1. The entry is looked up again in each pass, because the
    // second pass may delete it.
    const auto buza = [](const TLatura* latura) {
        TProfilSupLatura* primul = latura->FProfileSupLatura ? latura->FProfileSupLatura->GetProfile(1) : nullptr;
        return primul && primul->FEsteBuzaToc ? primul : nullptr;
    };
    // Takes out entries with no width, including any that were there before this call.
    for (const TLatura* latura : *FFormaNereg)
        if (buza(latura) && buza(latura)->FProfil.C_Total == 0) latura->FProfileSupLatura->Delete(1, true);
    for (const TLatura* latura : *FFormaNereg)
        if (TProfilSupLatura* profil = buza(latura)) profil->FSuprSt = profil->FSuprDr = 1;
    FPrSup->Recalculeaza();
}

void TFereastraUsa::ConvertesteProfileSupVechi() {
    TProfileSup4Laturi& vechi = *FProfileSupOLD;
    // With no outline the old lists stay as they are. With all four empty there is nothing to
    // move, which also makes a second call harmless.
    if (!FFormaNereg || vechi.FSt.Count() + vechi.FDr.Count() + vechi.FSus.Count() + vechi.FJos.Count() == 0) return;
    const auto pastreaza = PastreazaMarcajele(Stocat());

    // Each row names the neighbours and corners as met going clockwise: the left side runs from
    // bottom to top, so the bottom list comes before it and the top list after it.
    const TListaVeche liste[] = {{ppSt, vechi.FSt, vechi.FJos, vechi.FSus, vechi.FImbJosSt, vechi.FImbSusSt},
                                 {ppDr, vechi.FDr, vechi.FSus, vechi.FJos, vechi.FImbSusDr, vechi.FImbJosDr},
                                 {ppSus, vechi.FSus, vechi.FSt, vechi.FDr, vechi.FImbSusSt, vechi.FImbSusDr},
                                 {ppJos, vechi.FJos, vechi.FDr, vechi.FSt, vechi.FImbJosDr, vechi.FImbJosSt}};
    for (const TListaVeche& lista : liste) MutaPeLatura(*this, lista);
    // Top and bottom profiles run horizontally, so their ends shift the left positions; those on
    // the left and right shift the top positions. Only a window placed in a panel needs this.
    if (FParintePanou) {
        CorecteazaBucatile(FStare.FLeft, vechi.FSus, vechi.FJos);
        CorecteazaBucatile(FStare.FTop, vechi.FSt, vechi.FDr);
    }
    // Cleared only now, because the steps above still read the neighbours' counts and C_Bandou1
    // from these lists.
    for (TProfileSup* lista : {&vechi.FSt, &vechi.FDr, &vechi.FSus, &vechi.FJos}) lista->Clear();
    FPrSup->Recalculeaza();
}

// ---- Profiles and steel ----

void TFereastraUsa::AplicaTProfilInToataFerestra(const TProfil& Pr) {
    if (!FFormaNereg) return;
    // The same profile is stored as separate copies on sides and bars, at every depth of the
    // division. Each copy with the same IDUnicProfil is replaced whole, so that they stay equal.
    for (const TOchi* ochi : OchiuriPrinParcurgereRecursiva()) {
        for (TLatura* latura : Laturile(ochi->FFormaNereg.get()))
            if (latura->FProfil.IDUnicProfil == Pr.IDUnicProfil) latura->FProfil = Pr;
        for (TImpartLat& bandou : Bandourile(ochi))
            if (bandou.Profil.IDUnicProfil == Pr.IDUnicProfil) bandou.Profil = Pr;
    }
}

void TFereastraUsa::SeteazaCodOtelTocLatura(int NrLatura, const QString& Cod, const QString& Den,
                                            const QString& FunctieDXF, bool swIx) {
    TOchi* radacina = OchiRadacina();
    TProfil* profil = radacina ? radacina->PProfilLaturaNr(NrLatura) : nullptr;
    if (!profil) return;
    profil->CodOtel = Cod;
    profil->DenOtel = Den;
    profil->swIx = swIx;
    // With an outline the DXF function already stored on the profile is kept.
    if (!FFormaNereg) profil->FuncDXFOtel = FunctieDXF;
    // Hands over a copy, so that the values do not depend on a pointer into the same root while
    // the subtree is written.
    radacina->SeteazaProfilLaturaInSubarbore(NrLatura, TProfil(*profil));
}

// ---- Arches ----

TLatura* TFereastraUsa::LaturaSelectata() const { return FFormaNereg ? FFormaNereg->FLaturaSelectata : nullptr; }

void TFereastraUsa::AplicaBoltaPeLatura(TLatura* Latura, double Bolta) {
    if (!Latura || !FFormaNereg) return;
    if (FFunctiiNV->RO_ProfilPrag(Latura->FProfil.TipProfil))
        return FVarDefO->AfiseazaMesaj(FRS->rsPragulNuPoateFiCurbat);

    // The curvature check reads the arch from the side itself, so the new values are written first
    // and these old ones put back if it refuses.
    const auto inainte = std::pair(Latura->FHBolta, Latura->FDirBolta);
    Latura->FHBolta = std::abs(Bolta);
    // The sign becomes a direction: -30 is stored as 30 with direction -1, and 0 as 0 with
    // direction 0.
    Latura->FDirBolta = (Bolta > 0) - (Bolta < 0);
    if (const QString mesaj = MesajCurburaImposibila(*Latura, Latura->FProfil); !mesaj.isEmpty()) {
        std::tie(Latura->FHBolta, Latura->FDirBolta) = inainte;
        return FVarDefO->AfiseazaMesaj(mesaj);
    }

    // Built before the outline moves; Urmeaza is called on it last, once the new size is in place.
    const TAsezarePanou asezare(FParintePanou);
    MarcheazaSchimbat();
    // Unlike the check above, this message does not stop the change.
    FVarDefO->AfiseazaMesajCurburaMin(Latura, Latura->FProfil.RazaCurburaMin);
    FFormaNereg->Repozitioneaza();
    RecalculeazaMargini();

    // The root takes its size from FStare, so this has to follow Repozitioneaza and
    // RecalculeazaMargini. Its shape, bars and hardware are then rebuilt for that size.
    TOchi& radacina = *OchiRadacina();
    radacina.FWidth = FStare.FWidth;
    radacina.FHeight = FStare.FHeight;
    radacina.Reface_FormaNCote();
    radacina.ActualizeazaFormaSprosuri();
    radacina.ReintroduceSeturileFeronerie();
    FPrSup->Recalculeaza();
    asezare.Urmeaza(FParintePanou);
}

// Gives the size without the sign: after SetBoltaLatura(i, -30) is accepted, it returns 30.
double TFereastraUsa::BoltaLatura(int Index) const {
    const TLatura* latura = LaturaDupaIndex(FFormaNereg, Index);
    return latura ? latura->FHBolta : 0;
}

void TFereastraUsa::SetBoltaLatura(int Index, double v) { AplicaBoltaPeLatura(LaturaDupaIndex(FFormaNereg, Index), v); }
void TFereastraUsa::SetBoltaLaturaSelectata(double v) { AplicaBoltaPeLatura(LaturaSelectata(), v); }

// With no side selected these getters return 0, which cannot be told from a real 0.
double TFereastraUsa::BoltaLaturaSelectata() const { return LaturaSelectata() ? LaturaSelectata()->FHBolta : 0; }
int TFereastraUsa::DirBoltaLaturaSelectata() const { return LaturaSelectata() ? LaturaSelectata()->FDirBolta : 0; }
double TFereastraUsa::UnghiLaturaSelectata() const { return LaturaSelectata() ? LaturaSelectata()->FUnghi : 0; }
double TFereastraUsa::RazaLaturaSelectata() const { return LaturaSelectata() ? LaturaSelectata()->RazaCerc() : 0; }

// ---- Corner points ----

double TFereastraUsa::XPunctLaturaSelectata() const { return LaturaSelectata() ? LaturaSelectata()->FX : 0; }
double TFereastraUsa::YPunctLaturaSelectata() const { return LaturaSelectata() ? LaturaSelectata()->FY : 0; }

void TFereastraUsa::SetXPunctLaturaSelectata(double v) {
    // An unchanged value stops here, so it neither marks the window as changed nor starts the
    // rebuild.
    if (!FFormaNereg || v == XPunctLaturaSelectata()) return;
    FFormaNereg->SetXPunctLaturaSelectata(v);
    RefaceDupaMutareaPunctului();
}

void TFereastraUsa::SetYPunctLaturaSelectata(double v) {
    if (!FFormaNereg || v == YPunctLaturaSelectata()) return;
    FFormaNereg->SetYPunctLaturaSelectata(v);
    RefaceDupaMutareaPunctului();
}

// Expects the point to have been moved already, as both setters do; it only brings sizes and
// dependent parts in line with the outline.
void TFereastraUsa::RefaceDupaMutareaPunctului() {
    const TAsezarePanou asezare(FParintePanou);
    MarcheazaSchimbat();
    const TLimite margini = FFormaNereg->DeterminaMargini(cp0);
    // The window's size is measured from the origin, the root's between the extremes. For an
    // outline from X = 50 to X = 1200 the window gets 1200 and the root 1150.
    FStare.FWidth = margini.XMax;
    FStare.FHeight = margini.YMax;
    RecalculeazaTotalurile();

    TOchi& radacina = *OchiRadacina();
    radacina.FWidth = margini.XMax - margini.XMin;
    radacina.FHeight = margini.YMax - margini.YMin;
    radacina.ActualizeazaFormaSprosuri();
    radacina.ReintroduceSeturileFeronerie();
    FPrSup->Recalculeaza();
    radacina.Reface_FormaNCote();
    asezare.Urmeaza(FParintePanou);
}
