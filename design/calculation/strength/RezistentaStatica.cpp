// The load on each bar and on each connecting profile, the members that carry it, and the search for a steel.
#include "design/calculation/strength/RezistentaStatica.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/CereriLegaturi.h"
#include "design/calculation/strength/ProfileleSeriei.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"

namespace {

constexpr double SageataMaxima = 8; // cm: a bar may bend by 1/300 of its span, but by no more than this

const std::pair<QStringView, double> ModuleDeElasticitate[] = {
    {u"Otel", 210000}, {u"Aluminiu", 70000}, {u"Lemn", 10000}, {u"PVC", 2700}}; // N/mm²

// ---- The load on a bar ----

bool EsteVertical(TOchi& ochi, int bandou) {
    // An irregular opening can give each bar its own direction, which takes precedence over the
    // division of the whole opening.
    const TImpartLat* nereg = ochi.PImpartLatNereg(bandou);
    return nereg ? nereg->PozitieProfilOV() == ppVERTICAL : ochi.FImpartire == imVERTICAL;
}

// An opening's size and middle across a bar.
double MarimeaPeste(const TOchi& ochi, bool barVerticala) { return barVerticala ? ochi.FWidth : ochi.FHeight; }
double MijloculPeste(TOchi& ochi, bool barVerticala) {
    return (barVerticala ? ochi.Left() : ochi.Top()) + MarimeaPeste(ochi, barVerticala) / 2;
}

// Returns the size, across a bar, of the largest pane of the opening that lies against it. How often and in which order
// the opening was divided makes no difference. CealaltaParte: the middle of the opening behind the bar.
double MarimeaPanouluiVecin(TOchi& ochi, bool barVerticala, double cealaltaParte) {
    if (!ochi.EOchiImpartit()) return MarimeaPeste(ochi, barVerticala);
    const auto distanta = [&](const auto& copil) {
        return std::abs(MijloculPeste(*copil, barVerticala) - cealaltaParte);
    };
    // Only one child of an opening divided parallel to the bar touches it: the one whose middle is
    // nearest the opening beyond. With that middle at 1500 and children at 200 and 700, the
    // distances are 1300 and 800, so the second is followed.
    if (EsteVertical(ochi, 0) == barVerticala)
        return MarimeaPanouluiVecin(**std::ranges::min_element(ochi.FOchiuri, {}, distanta), barVerticala,
                                    cealaltaParte);
    // Divided the other way, all children end at the bar, so the widest pane among them decides.
    double maxim = 0;
    for (const auto& copil : ochi.FOchiuri)
        maxim = std::max(maxim, MarimeaPanouluiVecin(*copil, barVerticala, cealaltaParte));
    return maxim;
}

TIncarcareVant IncarcareaBandoului(TOchi& ochi, int index) {
    TOchi &primul = *ochi.GetOchiuri(index), &alDoilea = *ochi.GetOchiuri(index + 1);
    const bool vertical = EsteVertical(ochi, index);
    const double deschidere = primul.FFormaNereg ? primul.FFormaNereg->FLatura->Length()
                              : vertical         ? ochi.FHeight
                                                 : ochi.FWidth;
    // Each opening is given the middle of the other one, so that the search runs towards the bar.
    // The bar takes half of each pane: panes 800 and 600 wide beside a vertical bar 1200 high give
    // {1200, 400, 300}.
    return {deschidere, MarimeaPanouluiVecin(primul, vertical, MijloculPeste(alDoilea, vertical)) / 2,
            MarimeaPanouluiVecin(alDoilea, vertical, MijloculPeste(primul, vertical)) / 2};
}

// ---- The load on a connecting profile ----

// A frame stiffens the connecting profile beside it when it runs along at least this share of it: the ends hardly bend.
// Frames of windows that stand one above the other are interrupted where the profile bends most, and don't count.
constexpr double ParteInsotitaDeToc = 0.8;

// From one end to the other along a connecting profile, in the panel's coordinates.
struct TInterval {
    double d1 = 0, d2 = 0;

    // Negative for intervals that don't meet: the common part of 0–1000 and 1200–2000 is {1200,
    // 1000}, with a length of -200. SeSuprapuneCu relies on this.
    double Lung() const { return d2 - d1; }
    TInterval Comun(const TInterval& alt) const { return {std::max(d1, alt.d1), std::min(d2, alt.d2)}; }
    // Windows that meet only at a corner have no stretch in common.
    bool SeSuprapuneCu(const TInterval& alt) const { return Comun(alt).Lung() > TolerantaAsezare; }
};

struct TFereastraPeLegatura {
    TFereastraUsa* Fer;
    TPozitieProfilSDSJ Latura; // its side that lies on the connecting profile
    // Already cut to the ends of the connecting profile, so its length can be compared directly
    // with the profile's.
    TInterval Interval;
};

// Returns the pieces of the panel's windows whose given side touches the connecting profile.
std::vector<TFereastraPeLegatura> FerestreCuLaturaPe(const TProfilLegatura& legatura, TPozitieProfilSDSJ latura) {
    const bool orizontala = latura == ppSus || latura == ppJos;
    const TInterval alLegaturii =
        orizontala ? TInterval{legatura.Left(), legatura.Right()} : TInterval{legatura.Top(), legatura.Bottom()};
    std::vector<TFereastraPeLegatura> gasite;
    // Each piece has its own place in the panel and is tested by itself, so one window can appear
    // several times in the result.
    for (TFereastraUsa* fer : legatura.ParintePanou()->ListaFerUsi())
        for (int bucata = 0; bucata < fer->NrBucati(); ++bucata) {
            const TInterval peX{fer->GetLeft(bucata), fer->GetRight(bucata)};
            const TInterval peY{fer->GetTop(bucata), fer->GetBottom(bucata)};
            // Compares the window's side with the edge of the connecting profile that faces it: a
            // window's bottom with the profile's top, its right side with the profile's left edge,
            // and so on.
            const double distanta = latura == ppJos   ? peY.d2 - legatura.Top()
                                    : latura == ppSus ? peY.d1 - legatura.Bottom()
                                    : latura == ppDr  ? peX.d2 - legatura.Left()
                                                      : peX.d1 - legatura.Right();
            const TInterval& alFerestrei = orizontala ? peX : peY;
            // Being level with the edge is not enough: a window further along the same line must
            // also share a stretch with the profile.
            if (std::abs(distanta) <= TolerantaAsezare && alLegaturii.SeSuprapuneCu(alFerestrei))
                gasite.push_back({fer, latura, alLegaturii.Comun(alFerestrei)});
        }
    return gasite;
}

// Returns half the width of what a window loads the connecting profile with.
double SemiLatimeIncarcare(TFereastraUsa& fer, TPozitieProfilSDSJ pozitie) {
    const TOchi& radacina = *fer.OchiRadacina();
    if (fer.FFormaNereg) {
        const TLatura& peLegatura = *fer.FFormaNereg->LaturaDupaPozitie(pozitie);
        double latime = 0;
        // For an irregular window the width is the distance of the farthest corner from the line
        // of the side on the connecting profile.
        for (const TLatura* latura : *radacina.FFormaNereg)
            latime = std::max(latime, DistantaPunctDreapta(latura->P1(), peLegatura.P1(), peLegatura.P2()));
        return latime / 2;
    }
    const TOchi* vecin = radacina.GetOchiuri(pozitie == ppSt || pozitie == ppSus ? 0 : radacina.HighOchiuri());
    if (pozitie == ppSt || pozitie == ppDr)
        return (vecin && radacina.FImpartire == imORIZONTAL ? vecin->FWidth : fer.Width()) / 2;
    return (vecin && radacina.FImpartire == imVERTICAL ? vecin->FHeight : fer.Height()) / 2;
}

} // namespace

TRezistentaStatica::TRezistentaStatica(TComandaCFU& Comanda, TProfileleSeriei& Profile, TStringTreeNode& NodWarn,
                                       bool SchimbaModelul)
    : FNVEng(Comanda.FNVEng), FComanda(Comanda), FProfile(Profile), FNodWarn(NodWarn),
      FWNecesar(PresiuneVantNecesara(Comanda)), FSchimbaModelul(SchimbaModelul) {}

double TRezistentaStatica::PresiuneVantNecesara(const TComandaCFU& Comanda) {
    switch (Comanda.InaltimeMontaj()) {
    case inm8_20m: return 0.96;
    case inm20_100m: return 1.132;
    // Every other mounting height gets the lowest pressure.
    default: return 0.6;
    }
}

// ---- What members carry ----

double TRezistentaStatica::PresiuneAdmisa(double Iy, double E, const TIncarcareVant& Incarcare) {
    // Keeps the division below away from zero. A member without inertia or with an unknown
    // material, such as a steel that was never chosen, simply adds nothing to the sum in
    // PresiuneAdmisaProfile.
    if (E <= 0 || Iy <= 0 || Incarcare.Deschidere <= 0 || Incarcare.SemiLatimeA <= 0 || Incarcare.SemiLatimeB <= 0)
        return 0;
    const double deschidere = Incarcare.Deschidere / 10; // cm, as all lengths below
    // A span of 240 cm may bend by 0.8 cm; the fixed limit takes over above 2400 cm.
    const double sageata = std::min(deschidere / 300, SageataMaxima);
    // A pane loads the bar within the 45° lines from its corners: a trapezium, or a triangle of half the span.
    const auto dinPanou = [&](double semiLatime) {
        // The 45° lines meet at half the span, so a wider pane adds no more load. At a span of 240
        // cm, a half width of 40 gives 40 * 23.9 = 956, while one of 200 is cut to 120 and gives
        // 120 * 16 = 1920.
        const double latime = std::min(semiLatime, deschidere / 2), alfa = latime / deschidere;
        return latime * (25 - 40 * std::pow(alfa, 2) + 16 * std::pow(alfa, 4));
    };
    const double incarcare = dinPanou(Incarcare.SemiLatimeA / 10) + dinPanou(Incarcare.SemiLatimeB / 10);
    // The beam formula for the sag at mid-span, solved for the pressure. The 1000 converts units:
    // 100 for E from N/mm² to N/cm², and 10 for the result from N/cm² to kN/m². With E = 210000,
    // Iy = 5, a span of 240 cm and 40 cm on both sides it gives about 0.254.
    return 1000 * 1920 * E * Iy * sageata / (std::pow(deschidere, 4) * incarcare);
}

// Members that bend together by the same sag share the load, so their pressures add up. The chosen
// steel is a parameter of its own, which lets Intareste try others without altering the section.
double TRezistentaStatica::PresiuneAdmisaProfile(const TSectiune& Sectiune, const TProprietatiProfil& OtelAles,
                                                 const TIncarcareVant& Incarcare) {
    double presiune = 0;
    for (const TProprietatiProfil& membru : Sectiune.Membri) presiune += PresiuneAdmisa(membru.Iy, membru.E, Incarcare);
    return presiune + PresiuneAdmisa(OtelAles.Iy, OtelAles.E, Incarcare);
}

TRezistentaStatica::TCapacitate TRezistentaStatica::Intareste(const TSectiune& Sectiune,
                                                              const std::vector<TIncarcareVant>& Incarcari) {
    const auto ceaMaiMica = [&](const TProprietatiProfil& otel) {
        // The weakest case counts. Without any loads the result stays at FaraLimita, so no steel
        // is tried and none is replaced.
        double minim = FaraLimita;
        for (const TIncarcareVant& incarcare : Incarcari)
            minim = std::min(minim, PresiuneAdmisaProfile(Sectiune, otel, incarcare));
        return minim;
    };
    TCapacitate capacitate{ceaMaiMica(Sectiune.OtelAles)};
    if (!FSchimbaModelul) return capacitate;
    for (const QString& linie : ListaDinText(Sectiune.sArmaturi)) {
        // The order of the list matters: the search ends at the first steel that suffices, not at
        // the strongest. With 0.96 required, 0.5 from the present steel and candidates giving 0.8,
        // 0.7, 1.1 and 1.4, it ends with 1.1 and never looks up the last.
        if (capacitate.WCalculat >= FWNecesar) break;
        // Everything after the first '>' is the DXF function; a line without one leaves it empty.
        const auto otel = ProprietatiOtel(linie.section(u'>', 0, 0), linie.section(u'>', 1));
        if (!otel) continue;
        const double presiune = ceaMaiMica(*otel);
        // If no steel suffices, the best one found is kept, and the present steel stays unless a
        // candidate is really better.
        if (presiune > capacitate.WCalculat) capacitate = {presiune, otel};
    }
    return capacitate;
}

// ---- Members from the catalogue ----

double TRezistentaStatica::ModulElasticitate(const QString& NumeInMesaj) {
    const QString material = CitesteCampText(FProfile.cdsP, u"Material"_s);
    // The text must match a name exactly. Any other material leaves a warning and a modulus of 0,
    // with which the member carries nothing.
    for (const auto& [nume, modul] : ModuleDeElasticitate)
        if (material == nume) return modul;
    FNodWarn.AddChild(FormateazaMesaj(FNVEng->RS()->rsProfilXNuEsteCompletatCorectMaterialul, {NumeInMesaj}));
    return 0;
}

std::optional<TRezistentaStatica::TProprietatiProfil> TRezistentaStatica::ProprietatiOtel(const QString& Cod,
                                                                                          const QString& FunctieDXF) {
    if (Cod.isEmpty()) return {};
    // The code may carry a mark that the steel lies turned. The mark is split off before the
    // search, and it decides which moment of inertia is read.
    const auto [cod, swIx] = FNVEng->FunctiiNV()->ExtrageCodOtelSiIx(Cod);
    if (!FProfile.GasesteOtel(cod)) return {};
    const TDataSet& rand = FProfile.cdsP;
    // The modulus, too, is read from the row just found, so nothing may move the table before this
    // is filled.
    return TProprietatiProfil{.Cod = cod,
                              .Denumire = CitesteCampText(rand, u"Denumire"_s),
                              .FunctieDXFOtel = FunctieDXF,
                              .E = ModulElasticitate(cod),
                              .Iy = CitesteCampFloat(rand, swIx ? u"Ix"_s : u"Iy"_s, 0),
                              .swIx = swIx};
}

std::optional<TRezistentaStatica::TSectiune>
TRezistentaStatica::ProprietatiProfil(const TProfil& Profil, TOchi* Ochi, TPozitieProfilSDSJ Pozitie, double Lung) {
    if (!FProfile.Gaseste(Profil)) return {};
    const TDataSet& rand = FProfile.cdsP;
    TSectiune sectiune;
    sectiune.sArmaturi = CitesteCampText(rand, u"Armaturi"_s);
    sectiune.Membri.push_back({.Cod = Profil.Cod,
                               .E = ModulElasticitate(Profil.Cod + u"  "_s + Profil.Varianta),
                               .Iy = CitesteCampFloat(rand, u"Iy"_s, 0)});
    // Has to be read before the steels are looked up: rand is the live table, and ProprietatiOtel
    // moves it to the steel's row. The same holds for the fields read above.
    const TOtelAles ales =
        Profil.CodOtel.isEmpty() ? TOtelAles() : FNVEng->FunctiiNV()->CodOtelAlesSiFunctieDXF(rand, Profil.CodOtel);

    TLatura* latura = Ochi ? Ochi->LaturaPozitie(Pozitie) : nullptr;
    // The rules are asked once, while the table still stands on the profile. The loop then runs
    // over the finished list, so moving the table inside it does no harm.
    for (const TCodOtelDXF& otel : FProfile.Oteluri(
             {.Element = {.Ochi = Ochi, .Pozitie = Pozitie, .Profil = &Profil, .Latura = latura, .Lungime = Lung}}))
        if (const auto membru = ProprietatiOtel(otel.Cod, otel.FunctieDXF)) sectiune.Membri.push_back(*membru);
    // The profile holds its steel without the mark for one that lies turned.
    const QString codAles = ales.CodOtel + (Profil.swIx && !ales.CodOtel.isEmpty() ? u",IX"_s : QString());
    // The mark is put back so that ProprietatiOtel reads the right moment of inertia. An empty
    // code gets none and finds nothing, which leaves OtelAles at zero stiffness.
    if (const auto membru = ProprietatiOtel(codAles, ales.FunctieDXF)) sectiune.OtelAles = *membru;
    return sectiune;
}

void TRezistentaStatica::AdaugaLaturaRamei(TSectiune& Sectiune, TRama* Rama, TPozitieProfilSDSJ Pozitie) {
    if (!Rama) return;
    // Searches in the series selected at the moment, so the caller must first select that of the
    // ring's window.
    const auto latura = ProprietatiProfil(Rama->ProfilLatura(Pozitie), Rama->FOchi.get(), Pozitie,
                                          Rama->LungAproxProfilPozitie(Pozitie));
    if (!latura) return;
    Sectiune.Membri.insert(Sectiune.Membri.end(), latura->Membri.begin(), latura->Membri.end());
    // The ring's steel becomes a fixed member. Only the bar's own OtelAles is exchanged while
    // looking for a stronger steel.
    Sectiune.Membri.push_back(latura->OtelAles);
}

// ---- Bars ----

double TRezistentaStatica::LungimeBandou(TOchi& Ochi, int Index) const {
    TDataSet& debitare = *FComanda.FcdsDimDebGen;
    // The cutting list gives the exact length if it is open and holds this bar of this window;
    // otherwise the approximate length from the model is used.
    const bool debitat = debitare.Active() && debitare.Locate(u"PrimulCodUnicElement;IDUnicProfil"_s,
                                                              {Ochi.FParinteFereastraUsa->CodUnicElement(),
                                                               Ochi.PProfilBandou(Index)->IDUnicProfil});
    return debitat ? debitare.FieldByName(u"LungPInitial"_s).AsFloat() : Ochi.LungAproxBandou(Index);
}

void TRezistentaStatica::AdaugaCercevelelePeStulp(TSectiune& Sectiune, TOchi& Ochi, int Index) {
    TOchi *stanga = Ochi.GetOchiuri(Index), *dreapta = Ochi.GetOchiuri(Index + 1);
    // In an irregular opening the parts need not be numbered from left to right, so their centres
    // of gravity decide. A wrong order would add the outer sides of the sashes instead of those on
    // the bar.
    if (Ochi.FFormaNereg && stanga->FFormaNereg->CentruDeGreutate().X > dreapta->FFormaNereg->CentruDeGreutate().X)
        std::swap(stanga, dreapta);
    AdaugaLaturaRamei(Sectiune, stanga->FRama.get(), ppDr);
    AdaugaLaturaRamei(Sectiune, dreapta->FRama.get(), ppSt);
}

// A bar whose profile is not in the catalogue carries 0: it is reported as too weak rather than passed unchecked.
double TRezistentaStatica::VerificaBandou(TOchi& Ochi, int Index) {
    const TProfil profil = Ochi.ProfilBandou(Index);
    TCapacitate capacitate;
    if (auto sectiune = ProprietatiProfil(profil, nullptr, ppNu, LungimeBandou(Ochi, Index))) {
        // Sash sides stiffen only bars whose profile type counts as a post.
        if (FNVEng->FunctiiNV()->RO_ProfilStulp(profil.TipProfil)) AdaugaCercevelelePeStulp(*sectiune, Ochi, Index);
        capacitate = Intareste(*sectiune, {IncarcareaBandoului(Ochi, Index)});
    }
    if (!FSchimbaModelul) return capacitate.WCalculat;
    // Written only when a better steel was found, so a sufficient one stays as it is. The
    // pressures below are stored in either case.
    if (const auto& otel = capacitate.OtelMaiBun)
        Ochi.SeteazaCodOtelLaBandou(Index, otel->Cod, otel->Denumire, otel->FunctieDXFOtel, otel->swIx);
    Ochi.SeteazaPresiuneVantLaBandou(Index, FWNecesar, capacitate.WCalculat);
    return capacitate.WCalculat;
}

double TRezistentaStatica::VerificaBandouriFerUsa(TFereastraUsa& Fer) {
    // One selection serves all bars of the window and the sashes beside them.
    FProfile.PregatesteSerie(Fer.FSerieProfile);
    // A window without bars returns this, which leaves the minimum of a panel unchanged.
    double minim = FaraLimita;
    for (TOchi* ochi : Fer.FOchiuri)
        for (int index = 0; index < ochi->NumarBandouri() && ochi->PProfilBandou(index); ++index)
            minim = std::min(minim, VerificaBandou(*ochi, index));
    return minim;
}

// ---- Connecting profiles ----

double TRezistentaStatica::VerificaProfilLegatura(TProfilLegatura& Legatura) {
    const QString serie = Legatura.Profil().Serie;
    FProfile.PregatesteSerie(serie);
    auto sectiune = ProprietatiProfil(Legatura.Profil(), nullptr, ppNu, Legatura.Lungime());
    // Neither case limits the position, since FaraLimita never lowers the minimum that the caller
    // keeps.
    if (!sectiune || Legatura.FPozitie == ppDIAGONAL) return FaraLimita;

    const bool orizontala = Legatura.FPozitie == ppORIZONTAL;
    // Windows above a horizontal profile touch it with their bottom side, those to the left of a
    // vertical one with their right side. The two lists thus hold the two sides of the profile.
    const auto primele = FerestreCuLaturaPe(Legatura, orizontala ? ppJos : ppDr);
    const auto celelalte = FerestreCuLaturaPe(Legatura, orizontala ? ppSus : ppSt);
    for (const auto* ferestre : {&primele, &celelalte})
        for (const TFereastraPeLegatura& vecina : *ferestre) {
            // Along a profile of 2000 mm, a frame must share at least 1600 mm to count as a
            // member. Shorter ones still load the profile below.
            if (vecina.Interval.Lung() < ParteInsotitaDeToc * Legatura.Lungime()) continue;
            // Neighbouring windows may be of other series, and their frame profiles are found only
            // while their own is selected.
            FProfile.PregatesteSerie(vecina.Fer->FSerieProfile);
            AdaugaLaturaRamei(*sectiune, vecina.Fer->Toc(), vecina.Latura);
        }
    // Intareste looks up the steels for this profile, so its series must be selected again first.
    FProfile.PregatesteSerie(serie);

    // Its ends hold it, however many windows stand along it. Each two that face each other across it are a load.
    std::vector<TIncarcareVant> incarcari;
    // Two windows of 1500 mm on one side and one of 3000 mm on the other make two loads, both with
    // the full length of the profile as span. With windows on one side only there is no pair, and
    // the result is FaraLimita.
    for (const TFereastraPeLegatura& prima : primele)
        for (const TFereastraPeLegatura& aDoua : celelalte)
            if (prima.Interval.SeSuprapuneCu(aDoua.Interval))
                incarcari.push_back({Legatura.Lungime(), SemiLatimeIncarcare(*prima.Fer, prima.Latura),
                                     SemiLatimeIncarcare(*aDoua.Fer, aDoua.Latura)});
    const TCapacitate capacitate = Intareste(*sectiune, incarcari);
    // Needs no test of FSchimbaModelul, because Intareste proposes a steel only when the model may
    // be changed.
    if (const auto& otel = capacitate.OtelMaiBun)
        Legatura.SeteazaCodOtel(otel->Cod, otel->Denumire, otel->FunctieDXFOtel, otel->swIx);
    return capacitate.WCalculat;
}

// ---- Positions ----

double TRezistentaStatica::VerificaRezistentaIyFerUsa(TFereastraUsa& Fer) {
    const double minim = VerificaBandouriFerUsa(Fer);
    // Marks that the check was made, not that it was passed: the caller has to compare the
    // returned pressure with the required one.
    if (FSchimbaModelul) Fer.SetswVerificatIy(true);
    return minim;
}

double TRezistentaStatica::VerificaRezistentaIyPanou(TPanou& Panou) {
    double minim = FaraLimita;
    for (TFereastraUsa* fer : Panou.ListaFerUsi()) minim = std::min(minim, VerificaBandouriFerUsa(*fer));
    // Each connecting profile selects its own series, so it doesn't matter which one the windows
    // left behind.
    for (const auto& legatura : Panou.FProfileLegatura) minim = std::min(minim, VerificaProfilLegatura(*legatura));
    if (FSchimbaModelul) Panou.SetswVerificatIy(true);
    return minim;
}
