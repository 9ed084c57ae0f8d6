// The older four-side layout of additional profiles: the window's total size, and what the corners take off each profile.
#include "design/model/accessories/ProfileSup4Laturi.h"

#include "KSComponents/text/Indici.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

namespace {

// The two corners of a list, with the lists that it meets there.
struct TColturi {
    // References into the owner, so writing to a joint through a const TColturi still changes the
    // window's corner.
    TImbProfileSup &ImbInceput, &ImbSfarsit;
    TProfileSup &Inainte, &Dupa;
};

// Start and end follow the clockwise run: the right list starts at the top-right corner, where the
// top list ends, and finishes where the bottom list starts. Anything but the three named positions
// is taken as the left side, so ppNu must be ruled out beforehand.
TColturi Colturi(const TProfileSup& lista) {
    TProfileSup4Laturi& toate = *lista.FParintePrSup;
    switch (lista.FPozitie) {
    case ppSus: return {toate.FImbSusSt, toate.FImbSusDr, toate.FSt, toate.FDr};
    case ppDr: return {toate.FImbSusDr, toate.FImbJosDr, toate.FSus, toate.FJos};
    case ppJos: return {toate.FImbJosDr, toate.FImbJosSt, toate.FDr, toate.FSt};
    default: return {toate.FImbJosSt, toate.FImbSusSt, toate.FJos, toate.FSus};
    }
}

// The edge of the window's rectangle along which a list runs.
struct TMuchie {
    TKSPointD Inceput, Sfarsit;
};

// Measured on the frame's own width and height, without the outward profiles, with Y growing
// downwards. Each edge runs in the clockwise direction of its list, so its Inceput belongs to the
// same corner as Colturi's ImbInceput.
TMuchie Muchia(const TProfileSup& lista) {
    const double latime = lista.FParinteFerUsa->Width(), inaltime = lista.FParinteFerUsa->Height();
    switch (lista.FPozitie) {
    case ppSus: return {{0, 0}, {latime, 0}};
    case ppDr: return {{latime, 0}, {latime, inaltime}};
    case ppJos: return {{latime, inaltime}, {0, inaltime}};
    default: return {{0, inaltime}, {0, 0}};
    }
}

// Both ends have to lie within TolerantaMarime of the edge's line. An arched side does not count
// even if its ends do, so an arch along the top gives null for that edge.
const TLatura* LaturaPeMuchie(const TFormaNereg& forma, const TMuchie& muchie) {
    const auto estePeMuchie = [&](TKSPointD p) {
        return DistantaPunctDreapta(p, muchie.Inceput, muchie.Sfarsit) <= TolerantaMarime;
    };
    for (const TLatura* latura : forma)
        if (latura->NuAreBolta() && estePeMuchie(latura->P1()) && estePeMuchie(latura->P2())) return latura;
    return nullptr;
}

// The lengths start from the total size, which already includes outward neighbours. At a mitred
// corner a 30 mm stack beside a 40 mm one reaches only 30 mm past the frame, so 40 - 30 = 10 comes
// off; if it must also stop at the neighbour, 40 + 40 - 30 = 50. With other joints the result is
// 40 or 0.
double ScurtareLaColt(TImbProfileSup imbinare, bool seOpresteInVecin, double vecin, double proprie) {
    const double scurtare = seOpresteInVecin ? vecin : 0;
    return imbinare == ips12Complet ? vecin + scurtare - proprie : scurtare;
}

// At the start of a list the neighbour is the first of the joint, at its end the second; hence
// ips1Complet stops the list at one end and ips2Complet at the other. A nonzero C_Bandou at that
// end stops the profile whatever the joint.
void ScurteazaLaColturi(TProfileSup& lista) {
    const TColturi colturi = Colturi(lista);
    const double proprie = lista.C_TotalIntSauExt();
    for (TProfilSup& profil : lista.FProfile) {
        profil.CotaImbSt =
            ScurtareLaColt(colturi.ImbInceput, colturi.ImbInceput == ips1Complet || profil.C_Bandou1 != 0,
                           colturi.Inainte.C_TotalIntSauExt(), proprie);
        profil.CotaImbDr =
            ScurtareLaColt(colturi.ImbSfarsit, colturi.ImbSfarsit == ips2Complet || profil.C_Bandou2 != 0,
                           colturi.Dupa.C_TotalIntSauExt(), proprie);
    }
}

// A side of an irregular window that is shorter than the edge carries profiles only along itself.
void ScurteazaLaLatura(TProfileSup& lista, const TLatura& latura) {
    // Runs after ScurteazaLaColturi and replaces its value at an end where the side falls short of
    // the edge; at an end that reaches the corner the earlier value stays.
    const TColturi colturi = Colturi(lista);
    const TMuchie muchie = Muchia(lista);
    const bool orizontala = muchie.Inceput.Y == muchie.Sfarsit.Y;
    const auto distanta = [&](TKSPointD a, TKSPointD b) { return std::abs(orizontala ? a.X - b.X : a.Y - b.Y); };
    // The neighbour's outward height is added because Lung subtracts from the total size. With a
    // 1000 mm frame, 40 mm of profiles on the left and a top side starting at 200, the total is
    // 1040 and 240 comes off, which leaves the side's 800.
    if (const double lipsa = distanta(latura.P1(), muchie.Inceput); lipsa > TolerantaMarime)
        lista.Set_CotaImbSt(lipsa + colturi.Inainte.C_TotalExt());
    if (const double lipsa = distanta(latura.P2(), muchie.Sfarsit); lipsa > TolerantaMarime)
        lista.Set_CotaImbDr(lipsa + colturi.Dupa.C_TotalExt());
}

double Scurtari(const TProfil& profil) { return profil.CotaImbSt + profil.CotaImbDr + profil.C_Bandou12(); }

} // namespace

// ---- One list ----

TProfileSup::TProfileSup(TProfileSup4Laturi* ParinteProfileSup, TPozitieProfilSDSJ Poz)
    : FParinteFerUsa(ParinteProfileSup->FParinteFerUsa), FParintePrSup(ParinteProfileSup), FPozitie(Poz) {}

// Semn is 1 for a profile that comes and -1 for one that goes. The window is marked even when its
// size stays the same, as with hidden or inward profiles. Top and bottom lists change the height,
// the other two the width.
void TProfileSup::AdaugaLaTotal(const TProfilSup& Pr, int Semn) {
    FParinteFerUsa->MarcheazaSchimbat();
    if (!Pr.swVizibil || FParintePrSup->FSpreInt) return;
    TValoriFerUsa& valori = FParinteFerUsa->StocatFerUsa();
    (EsteOrizontala() ? valori.FTotalHeight : valori.FTotalWidth) += Semn * Pr.C_Total;
}

TProfilSup TProfileSup::GetProfile(int Nr) const { return Nr >= 0 && Nr < Count() ? FProfile[Nr] : TProfilSup(); }

void TProfileSup::SetProfile(int Nr, const TProfilSup& Value) {
    if (Nr < 0 || Nr >= Count()) return;
    // The old record leaves the total while it can still be read; its height and visibility may
    // differ from the new one's.
    AdaugaLaTotal(FProfile[Nr], -1);
    AdaugaLaTotal(Value, 1);
    FProfile[Nr] = Value;
}

void TProfileSup::Add(const TProfilSup& Pr, bool swGenereazaIDUnicProfil) {
    // The ids are made on the stored copy, so the caller's record keeps its own. Growth of the
    // vector may move the records, so references into FProfile do not outlive an Add.
    TProfilSup& nou = FProfile.emplace_back(Pr);
    if (swGenereazaIDUnicProfil) GenereazaIDuriProfilSup(nou, *FParinteFerUsa);
    AdaugaLaTotal(nou, 1);
}

void TProfileSup::Assign(const TProfileSup& Pr, bool swGenereazaIDUnicProfil) {
    // The position comes first, since Add uses it to choose between width and height. The count is
    // read once, so a list assigned to itself doubles and then stops.
    FPozitie = Pr.FPozitie;
    for (int i = 0, numar = Pr.Count(); i < numar; ++i) Add(Pr.GetProfile(i), swGenereazaIDUnicProfil);
}

void TProfileSup::Delete(int Nr) {
    if (Nr < 0 || Nr >= Count()) return;
    // Has to come before the erase, which destroys the record whose height is being subtracted.
    AdaugaLaTotal(FProfile[Nr], -1);
    FProfile.erase(FProfile.begin() + Nr);
}

void TProfileSup::Clear() {
    // Marks the window even when the list is already empty and no Delete follows.
    FParinteFerUsa->MarcheazaSchimbat();
    while (Count() > 0) Delete(Count() - 1);
}

void TProfileSup::Set_CotaImbSt(double Value) {
    FParinteFerUsa->MarcheazaSchimbat();
    // Sets the drawing's value along with the real one, for hidden profiles too;
    // ScurteazaLaColturi writes just the real one.
    for (TProfilSup& profil : FProfile) profil.CotaImbSt = profil.CotaImbStDesen = Value;
}

void TProfileSup::Set_CotaImbDr(double Value) {
    FParinteFerUsa->MarcheazaSchimbat();
    for (TProfilSup& profil : FProfile) profil.CotaImbDr = profil.CotaImbDrDesen = Value;
}

void TProfileSup::SeteazaCodUnicElement(int Index, int CodUnicElm) {
    if (Index < 0 || Index >= Count()) return;
    FParinteFerUsa->MarcheazaSchimbat();
    FProfile[Index].CodUnicElement = CodUnicElm;
}

void TProfileSup::SchimbaCuloarePlacare(const TCuloare& Culoare) {
    for (TProfilSup& profil : FProfile) profil.SchimbaCuloarePlacare(Culoare);
}

double TProfileSup::C_TotalExt() const { return FParintePrSup->FSpreInt ? 0 : C_TotalIntSauExt(); }
double TProfileSup::C_TotalInt() const { return FParintePrSup->FSpreInt ? C_TotalIntSauExt() : 0; }

double TProfileSup::C_TotalIntSauExt() const {
    double inaltime = 0;
    for (const TProfilSup& profil : FProfile)
        if (profil.swVizibil) inaltime += profil.C_Total;
    return inaltime;
}

int TProfileSup::NrProfileVizibile() const { return int(std::ranges::count_if(FProfile, &TProfilSup::swVizibil)); }

int TProfileSup::PrimulNrProfilVizibil() const { return IndexulPrimului(FProfile, &TProfilSup::swVizibil); }

// ppNu is answered before Colturi is asked, because Colturi would treat it as the left side.
int TProfileSup::Unghi1() const { return FPozitie == ppNu ? 0 : Colturi(*this).ImbInceput == ips12Complet ? 45 : 90; }
int TProfileSup::Unghi2() const { return FPozitie == ppNu ? 0 : Colturi(*this).ImbSfarsit == ips12Complet ? 45 : 90; }

double TProfileSup::Lung(int Nr) const {
    NV_CHECK(Nr >= 0 && Nr < Count());
    // Each mitred end of an outward profile gains C_Buza. With a total width of 1080, no
    // shortening, both corners mitred and a C_Buza of 5, the length is 1080 + 2 * 5 = 1090.
    const int capeteCuBuza = FParintePrSup->FSpreInt ? 0 : (Unghi1() == 45) + (Unghi2() == 45);
    const double totala = EsteOrizontala() ? FParinteFerUsa->TotalWidth() : FParinteFerUsa->TotalHeight();
    return totala - Scurtari(FProfile[Nr]) + capeteCuBuza * FProfile[Nr].C_Buza;
}

double TProfileSup::LungInterior(int Nr) const {
    NV_CHECK(Nr >= 0 && Nr < Count());
    const TColturi colturi = Colturi(*this);
    // Starts from the frame's size, not the total. At mitred corners the inward neighbours take
    // their height off: 1000 mm with 40 mm inward at both ends leaves 920 before the profile's own
    // shortenings.
    double lungime = EsteOrizontala() ? FParinteFerUsa->Width() : FParinteFerUsa->Height();
    if (colturi.ImbInceput == ips12Complet) lungime -= colturi.Inainte.C_TotalInt();
    if (colturi.ImbSfarsit == ips12Complet) lungime -= colturi.Dupa.C_TotalInt();
    return lungime - Scurtari(FProfile[Nr]);
}

double TProfileSup::SuprafataMP(int Nr) const {
    // A mitred profile is a trapezium, so the mean of its two lengths times its height gives the
    // face. Lengths of 1000 and 920 with a height of 40 make 960 * 40 / 1e6 = 0.0384.
    const double lungimeMedie = (Lung(Nr) + LungInterior(Nr)) / 2;
    return lungimeMedie * FProfile[Nr].C_Total / 1e6;
}

double TProfileSup::SuprafataMPTotal() const {
    double suprafata = 0;
    for (int i = 0; i < Count() && !FParintePrSup->FSpreInt; ++i)
        if (FProfile[i].swVizibil) suprafata += SuprafataMP(i);
    return suprafata;
}

// ---- The four lists ----

TProfileSup4Laturi::TProfileSup4Laturi(TFereastraUsa* AParinteFerUsa)
    : FParinteFerUsa(AParinteFerUsa), FSus(this, ppSus), FDr(this, ppDr), FJos(this, ppJos), FSt(this, ppSt) {}

void TProfileSup4Laturi::Assign(const TProfileSup4Laturi& Source, bool swGenereazaIDUnicProfil) {
    FSpreInt = Source.FSpreInt; // first, so that inward profiles do not enlarge the window
    FSt.Assign(Source.FSt, swGenereazaIDUnicProfil);
    FDr.Assign(Source.FDr, swGenereazaIDUnicProfil);
    FSus.Assign(Source.FSus, swGenereazaIDUnicProfil);
    FJos.Assign(Source.FJos, swGenereazaIDUnicProfil);
    FImbSusSt = Source.FImbSusSt, FImbSusDr = Source.FImbSusDr;
    FImbJosSt = Source.FImbJosSt, FImbJosDr = Source.FImbJosDr;
}

TProfileSup* TProfileSup4Laturi::ProfilSupDupaPozitie(TPozitieProfilSDSJ Pos) {
    switch (Pos) {
    case ppSus: return &FSus;
    case ppJos: return &FJos;
    case ppSt: return &FSt;
    case ppDr: return &FDr;
    default: return nullptr;
    }
}

// Without a shape the numbers run clockwise from 0 at the top, so 2 is the bottom list. With a
// shape the number is first resolved to a side, which is then compared with the side at each
// position.
TProfileSup* TProfileSup4Laturi::ProfilSupDupaNrLatura(int Nr) {
    const TFormaNereg* forma = FParinteFerUsa->FFormaNereg;
    int numar = 0;
    for (TPozitieProfilSDSJ pozitie : {ppSus, ppDr, ppJos, ppSt})
        if (forma ? forma->LaturaDupaNr(Nr) == forma->LaturaDupaPozitie(pozitie) : Nr == numar++)
            return ProfilSupDupaPozitie(pozitie);
    return nullptr;
}

// FSt and FDr are named as seen from the inside; a drawing seen from the outside swaps them.
TProfileSup& TProfileSup4Laturi::StPrivitor() { return FParinteFerUsa->FVarDefO->swDesenVedereDinInterior ? FSt : FDr; }
TProfileSup& TProfileSup4Laturi::DrPrivitor() { return FParinteFerUsa->FVarDefO->swDesenVedereDinInterior ? FDr : FSt; }

// These setters leave the shortenings as they are; RecalculeazaCoteProfileSup brings them up to
// date and may itself replace a mitre.
void TProfileSup4Laturi::SetImbSusSt(TImbProfileSup Value) { FParinteFerUsa->MarcheazaSchimbat(), FImbSusSt = Value; }
void TProfileSup4Laturi::SetImbSusDr(TImbProfileSup Value) { FParinteFerUsa->MarcheazaSchimbat(), FImbSusDr = Value; }
void TProfileSup4Laturi::SetImbJosSt(TImbProfileSup Value) { FParinteFerUsa->MarcheazaSchimbat(), FImbJosSt = Value; }
void TProfileSup4Laturi::SetImbJosDr(TImbProfileSup Value) { FParinteFerUsa->MarcheazaSchimbat(), FImbJosDr = Value; }

void TProfileSup4Laturi::SetSpreInt(bool Value) {
    if (Value == FSpreInt) return;
    FParinteFerUsa->MarcheazaSchimbat();
    FSpreInt = Value;
    // Needs the new direction in place, since C_TotalExt reads it: turned inwards, the profiles
    // give 0 and the total falls back to the frame's size.
    RecalculeazaTotalWidthTotalHeightFer();
}

// Builds the totals afresh from the frame's size, where AdaugaLaTotal only adjusts them. Both
// count the same visible, outward profiles and must go on agreeing.
void TProfileSup4Laturi::RecalculeazaTotalWidthTotalHeightFer() {
    TValoriFerUsa& valori = FParinteFerUsa->StocatFerUsa();
    valori.FTotalWidth = valori.FWidth + FSt.C_TotalExt() + FDr.C_TotalExt();
    valori.FTotalHeight = valori.FHeight + FSus.C_TotalExt() + FJos.C_TotalExt();
}

void TProfileSup4Laturi::RecalculeazaCoteProfileSup() {
    FParinteFerUsa->SetModificatSiReConsum();
    const auto liste = {&FSt, &FDr, &FSus, &FJos};
    for (const TProfileSup* lista : liste) {
        const TColturi colturi = Colturi(*lista);
        // A corner can be mitred only while each list that meets there has at most one visible
        // profile. Every corner is seen from both its lists, and the change must precede the
        // shortenings, which depend on the joint.
        for (TImbProfileSup* imbinare : {&colturi.ImbInceput, &colturi.ImbSfarsit})
            if (*imbinare == ips12Complet && lista->NrProfileVizibile() > 1) *imbinare = ips1Complet;
    }
    for (TProfileSup* lista : liste) ScurteazaLaColturi(*lista);

    const TFormaNereg* forma = FParinteFerUsa->FFormaNereg;
    if (!forma) return;
    for (TProfileSup* lista : liste) {
        // No straight side runs along this edge, so its profiles go and the neighbours have
        // nothing left to stop at. Under an arched top, the left list's end and the right list's
        // start become 0.
        if (LaturaPeMuchie(*forma, Muchia(*lista))) continue;
        lista->Clear();
        Colturi(*lista).Inainte.Set_CotaImbDr(0);
        Colturi(*lista).Dupa.Set_CotaImbSt(0);
    }
    // A separate pass, because emptying a list zeroes its neighbours' shortenings and would wipe
    // out a gap already set. A list that still has visible profiles here has a side on its edge,
    // so the pointer is not null.
    for (TProfileSup* lista : liste)
        if (lista->NrProfileVizibile() > 0) ScurteazaLaLatura(*lista, *LaturaPeMuchie(*forma, Muchia(*lista)));
}

void TProfileSup4Laturi::ReseteazaCodUnicElement() {
    for (TProfileSup* lista : {&FSt, &FDr, &FSus, &FJos})
        for (TProfilSup& profil : lista->FProfile) profil.CodUnicElement = 0;
}
