// Finds the mullions of a window, and chooses those that the welding line welds together with their ring: what it can hold
// with its heads and within its range, by the plant's rules in the engine's welding settings.
#include "design/engine/library/FunctiiNV.h"

#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/ListeBandouri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

// ---- One bar ----

TImpartLat* TBandou::PeForma() const { return Ochi.FFormaNereg ? Ochi.FFormaNereg->DimPImpartLat(Index) : nullptr; }

// The profile is kept in two places: with the bar's own record when the opening has a shape,
// otherwise in the opening's list, where the bar's number is the position. The check stops an
// index past the end of that list.
TProfil& TBandou::Profil() const {
    if (TImpartLat* peForma = PeForma()) return peForma->Profil;
    NV_CHECK(Index < int(Ochi.FProfilTeuri.size()));
    return Ochi.FProfilTeuri[Index];
}

// Without a shape the division of the opening settles the direction of all its bars and the
// tolerance plays no part.
TPozitieProfil TBandou::Directie(double toleranta) const {
    const TImpartLat* peForma = PeForma();
    if (!peForma) return Ochi.FImpartire == imVERTICAL ? ppVERTICAL : ppORIZONTAL;
    return DirectieBandou(*peForma, toleranta);
}

TPozitieProfil DirectieBandou(const TImpartLat& bandou, double toleranta) {
    // The level test comes first, so a very short bar whose ends lie within the tolerance both
    // ways counts as horizontal: with tolerance 1, ends (0, 0) and (0.5, 0.5) give ppORIZONTAL.
    if (std::abs(bandou.Y1 - bandou.Y2) <= toleranta) return ppORIZONTAL;
    return std::abs(bandou.X1 - bandou.X2) <= toleranta ? ppVERTICAL : ppDIAGONAL;
}

// Without a shape the position is the far edge of child Index, the one just before the bar. With a
// shape only the first end is read, which stands for the whole bar when it is level or plumb.
double TBandou::Cota(TPozitieProfil directie) const {
    if (const TImpartLat* peForma = PeForma()) return directie == ppVERTICAL ? peForma->X1 : peForma->Y1;
    return directie == ppVERTICAL ? Ochi.GetOchiuri(Index)->Right() : Ochi.GetOchiuri(Index)->Bottom();
}

// Upright and level bars read the sides of the opening itself, even when it has a shape. Only the
// slanted case goes through the bar's record, hence the need for a shape there.
const TProfil& TBandou::ProfilLaCapat(int capat, TPozitieProfil directie) const {
    if (directie == ppVERTICAL) return capat == 1 ? *Ochi.PProfilSus() : *Ochi.PProfilJos();
    if (directie == ppORIZONTAL) return capat == 1 ? *Ochi.PProfilDr() : *Ochi.PProfilSt();
    return PeForma()->LatInt(TNumarLatInt(capat))->FProfil;
}

// Each element refers to the opening rather than copying it, so the opening must outlive the list.
std::vector<TBandou> BandourileOchiului(TOchi& ochi) {
    std::vector<TBandou> bandouri;
    for (int i = 0; i < ochi.NumarBandouri(); ++i) bandouri.push_back({ochi, i});
    return bandouri;
}

namespace {

// Diagonal is left out on purpose: Montanti drops such bars, and Lista would answer with the
// horizontal list for them.
constexpr TPozitieProfil Directii[] = {ppORIZONTAL, ppVERTICAL};

// The level and plumb mullions of the window's rectangular openings that "ales" takes.
TListeBandouri Montanti(const TFunctiiNV& functii, TFereastraUsa& fer,
                        const std::function<bool(TOchi&, TPozitieProfil)>& ales) {
    TListeBandouri liste;
    // Walking openings and then bars in index order gives the lists the order on which
    // ScoateCeleApropiate and LimiteazaLaCapete depend when they decide which mullion goes first.
    for (int indexOchi = 0; indexOchi < fer.NrTotalOchiuri(); ++indexOchi) {
        TOchi& ochi = *fer.GetOchiuri(indexOchi);
        if (!ochi.EOchiImpartit() || !ochi.FormaEsteDreptunghi()) continue;
        for (const TBandou& bandou : BandourileOchiului(ochi)) {
            // A diagonal must be refused before Lista is called, since everything that is not
            // vertical lands in the horizontal list. The ring's index is stored with the bar so
            // that later rules can group by ring.
            const TPozitieProfil directie = ochi.PozitieBandouOV90Grade(bandou.Index);
            if (directie != ppDIAGONAL && functii.RO_ProfilBandou(bandou.Profil().TipProfilConsDeb) &&
                ales(ochi, directie))
                liste.Lista(directie).push_back({indexOchi, bandou.Index, ochi.RamaInCareEste()->IndexRama()});
        }
    }
    return liste;
}

// The searches within one ring hand out 0 as the ring index, whichever ring was asked for, so
// their callers must not use it to find the ring again.
TListeBandouri FaraIndexRama(TListeBandouri liste) {
    for (TPozitieProfil directie : Directii)
        for (TBandouSelectat& bandou : liste.Lista(directie)) bandou.IndexRama = 0;
    return liste;
}

// A limit that is not set lets everything pass.
bool Sub(double valoare, const QVariant& limita) { return !limita.isNull() && valoare < limita.toDouble(); }
// Both comparisons are strict, so a value equal to the limit passes: with a limit of 300, Sub
// refuses 299 and Peste refuses 301, while 300 is accepted by both.
bool Peste(double valoare, const QVariant& limita) { return !limita.isNull() && valoare > limita.toDouble(); }

// Narrows the candidates of one window rule by rule; every rule sees what the earlier ones left.
class TAlegereSudura {
public:
    // The object keeps references to all three arguments, which must live as long as it does.
    TAlegereSudura(const TFunctiiNV& functii, const TVariabile_NV_Baza& setari, TFereastraUsa& fer)
        : FFunctii(functii), FSetari(setari), FFer(fer) {}

    TListeBandouri Alege();

private:
    using TRame = std::function<bool(int indexRama)>;
    static TRame Rama(int index) {
        return [index](int indexRama) { return indexRama == index; };
    }
    // Rebuilds the bar from its stored indices, which hold only while the window's openings and
    // their divisions stay unchanged.
    TBandou Bandou(const TBandouSelectat& b) const { return {*FFer.GetOchiuri(b.IndexOchi), b.IndexBandou}; }
    static int Numar(TListeBandouri& liste, TPozitieProfil directie, const TRame& rame);
    void Scoate(TPozitieProfil directie, const TRame& rame);
    void ScoateDaca(bool (TAlegereSudura::*respins)(const TBandou&, TPozitieProfil) const);

    bool FereastraExclusa() const;
    bool NuIncape(const TBandou& bandou, TPozitieProfil directie) const;
    bool NuSePotriveste(const TBandou& bandou, TPozitieProfil directie) const;
    bool StaPePragNesudat(const TBandou& bandou, int capat, TPozitieProfil directie) const;
    void ScoateCeleApropiate(TPozitieProfil directie);
    int PerechiDeCapete(TRama& rama) const;
    void LimiteazaLaCapete(int indexRama);
    void ToateSauNiciunaInRama(int indexRama);
    void ToateSauNiciuna(const TRame& rame, int montantiVerticali, int montanti);

    const TFunctiiNV& FFunctii;
    const TVariabile_NV_Baza& FSetari;
    TFereastraUsa& FFer;
    // FCandidati stays as it was before the rules and serves as the yardstick for
    // ToateSauNiciunaInRama; FAlesi is the list that shrinks.
    TListeBandouri FCandidati, FAlesi;
};

TListeBandouri TAlegereSudura::Alege() {
    FCandidati = FFunctii.CautaBandouriSudabile(FFer, FSetari.DoarBndToc_SuduraX);
    if (FSetari.DoarBndV_SuduraX) FCandidati.ListaBndOriz.clear();
    if (FereastraExclusa()) return {};
    FAlesi = FCandidati;

    // The rules that judge a bar alone by its size and place run before the spacing rule, so a
    // mullion already refused cannot push out a good neighbour.
    ScoateDaca(&TAlegereSudura::NuIncape);
    for (TPozitieProfil directie : Directii) ScoateCeleApropiate(directie);
    ScoateDaca(&TAlegereSudura::NuSePotriveste);
    for (int indexRama = 0; indexRama < FFer.NrTotalRame(); ++indexRama) {
        if (PerechiDeCapete(*FFer.GetRame(indexRama)) <= 0)
            return {}; // one such ring keeps the whole window off the line
        // The heads are shared out before the all-or-none rule, so that a mullion dropped for want
        // of heads can take the rest of its direction with it.
        LimiteazaLaCapete(indexRama);
        ToateSauNiciunaInRama(indexRama);
    }
    if (FSetari.ToateBndSauNu_SuduraX)
        ToateSauNiciuna([](int) { return true; }, FFer.NrMontantV(-1), FFer.NrMontanti());
    // Ring 0 and the rings above it are judged as two groups: a failure in one leaves the choice
    // in the other untouched.
    if (FSetari.ToateBndSauNuCcvImpreunaSiTocSeparat_SuduraX) {
        ToateSauNiciuna(Rama(0), FFer.NrMontantV(0), FFer.NrMontant(0));
        ToateSauNiciuna([](int indexRama) { return indexRama > 0; }, FFer.NrMontantVInCcv(), FFer.NrMontantInCcv());
    }
    return FAlesi;
}

int TAlegereSudura::Numar(TListeBandouri& liste, TPozitieProfil directie, const TRame& rame) {
    return int(std::ranges::count_if(liste.Lista(directie), rame, &TBandouSelectat::IndexRama));
}

// Only FAlesi is touched; the counts taken from FCandidati must not change while rules run.
void TAlegereSudura::Scoate(TPozitieProfil directie, const TRame& rame) {
    std::erase_if(FAlesi.Lista(directie), [&](const TBandouSelectat& b) { return rame(b.IndexRama); });
}

void TAlegereSudura::ScoateDaca(bool (TAlegereSudura::*respins)(const TBandou&, TPozitieProfil) const) {
    for (TPozitieProfil directie : Directii)
        std::erase_if(FAlesi.Lista(directie),
                      [&](const TBandouSelectat& b) { return (this->*respins)(Bandou(b), directie); });
}

bool TAlegereSudura::FereastraExclusa() const {
    return (FSetari.NuBndDinUsa_SuduraX && FFer.EsteTipUsa()) ||
           std::ranges::any_of(FSetari.DeschideriExSuduraBnd_SuduraX, [this](const QString& cod) {
               return FFer.AreDeschidere({FFunctii.ModDeschidere_RO(cod)});
           });
}

// By its own variant, the size of its ring and its distance from the ring's edges.
bool TAlegereSudura::NuIncape(const TBandou& bandou, TPozitieProfil directie) const {
    // The variant must end in "weld", in upper or lower case, when the setting asks for it.
    if (FSetari.DoarBndCuWeld_SuduraX && !bandou.Profil().Varianta.endsWith(u"weld", Qt::CaseInsensitive)) return true;
    TRama& rama = *bandou.Ochi.RamaInCareEste();
    const bool orizontal = directie == ppORIZONTAL;
    // A horizontal bar is measured by the ring's width and a vertical one by its height, as it
    // spans the ring in that direction.
    const double lungime = orizontal ? rama.Width() : rama.Height(), ax = bandou.Cota(directie);
    // The maximum for horizontal bars replaces the general one when it is set; vertical bars keep
    // to the general one.
    const QVariant& maxima = orizontal && !FSetari.DimRamaMaxOriz_SuduraX.isNull() ? FSetari.DimRamaMaxOriz_SuduraX
                                                                                   : FSetari.DimRamaMax_SuduraX;
    // The nearer of the two edges parallel to the bar counts. In a ring from X 0 to 1000, a
    // vertical bar at 850 is 150 from its edge, and a minimum of 200 refuses it.
    const double panaLaMargine = orizontal ? std::min(std::abs(ax - rama.Top()), std::abs(ax - rama.Bottom()))
                                           : std::min(std::abs(ax - rama.Left()), std::abs(ax - rama.Right()));
    return Sub(lungime, FSetari.DimRamaMin_SuduraX) || Peste(lungime, maxima) ||
           Peste(std::max(rama.Width(), rama.Height()), FSetari.DimRamaMaxLatInalt_SuduraX) ||
           Sub(panaLaMargine, FSetari.DimMinAxAxTocBnd_SuduraX);
}

// Of two neighbours that stand too close, the first goes.
void TAlegereSudura::ScoateCeleApropiate(TPozitieProfil directie) {
    std::vector<TBandouSelectat>& lista = FAlesi.Lista(directie);
    const auto preaAproape = [&](std::size_t a, std::size_t b) {
        return lista[a].IndexRama == lista[b].IndexRama &&
               Sub(std::abs(Bandou(lista[a]).Cota(directie) - Bandou(lista[b]).Cota(directie)),
                   FSetari.DimMinAxAxBndBnd_SuduraX);
    };
    // The index stays put after an erase, so the bar that moves up is tested against both its new
    // neighbours. With a minimum of 150, positions 500, 700, 600 lose 700 for being near 600, then
    // 600 for being near 500. In rising order 500, 600, 700 only the last remains. Only neighbours
    // in the list within one ring are compared.
    for (std::size_t i = 0; i < lista.size();) {
        if ((i > 0 && preaAproape(i - 1, i)) || (i + 1 < lista.size() && preaAproape(i, i + 1)))
            lista.erase(lista.begin() + std::ptrdiff_t(i));
        else
            ++i;
    }
}

// By the profiles that its ends meet.
bool TAlegereSudura::NuSePotriveste(const TBandou& bandou, TPozitieProfil directie) const {
    // Both ends must pass. An empty list of pairs switches off the check of profile codes but not
    // the one for thresholds.
    for (int capat : {1, 2}) {
        if (!FSetari.PerechiBndToc_SuduraX.isEmpty() &&
            !FSetari.PerechiBndToc_SuduraX_InLista(bandou.Profil().Cod, bandou.ProfilLaCapat(capat, directie).Cod))
            return true;
        if (StaPePragNesudat(bandou, capat, directie)) return true;
    }
    return false;
}

// A threshold carries a welded mullion only where the settings allow it and both its corners have an allowance.
bool TAlegereSudura::StaPePragNesudat(const TBandou& bandou, int capat, TPozitieProfil directie) const {
    // The two corners of a side are judged by its neighbours: the next side needs an allowance at
    // its left and the previous one at its right. A side that is no threshold is never refused
    // here.
    const auto nesudat = [this](const TProfil& latura, const TProfil& urmatoarea, const TProfil& precedenta) {
        return FFunctii.RO_ProfilPrag(latura.TipProfilConsDeb) &&
               !(FSetari.BndSiDoarPeOParte_SuduraX && urmatoarea.CotaImbSt > 0 && precedenta.CotaImbDr > 0);
    };
    if (const TImpartLat* peForma = bandou.PeForma()) {
        const TLatura& latura = *peForma->LatInt(TNumarLatInt(capat));
        return nesudat(latura.FProfil, latura.FLDr->FProfil, latura.FLSt->FProfil);
    }
    const std::vector<TProfil*> laturi = bandou.Ochi.ProfileLaturi(); // clockwise from the top
    // Sides are numbered 0 top, 1 right, 2 bottom, 3 left. End 2 of a horizontal bar gives 1 + 2 =
    // 3, the left; its neighbours are (3 + 1) % 4 = 0 and (3 + 3) % 4 = 2. Adding 3 instead of
    // subtracting 1 keeps the unsigned index from wrapping at 0.
    const std::size_t nr = (directie == ppVERTICAL ? 0 : 1) + (capat == 1 ? 0 : 2);
    return nesudat(*laturi[nr], *laturi[(nr + 1) % 4], *laturi[(nr + 3) % 4]);
}

// Four heads weld the ring's corners; each mullion takes two more. None for a ring outside the machine's range.
int TAlegereSudura::PerechiDeCapete(TRama& rama) const {
    const bool inAfara = rama.Width() < FSetari.Domeniu1X_Sudura || rama.Width() > FSetari.Domeniu2X_Sudura ||
                         rama.Height() < FSetari.Domeniu1Y_Sudura || rama.Height() > FSetari.Domeniu2Y_Sudura;
    // The range applies only once its upper X bound is above 0. The division drops a spare head: 8
    // heads give 2 pairs, 7 give 1, and 4 give 0, which makes Alege choose nothing.
    return FSetari.Domeniu2X_Sudura > 0 && inAfara ? 0 : (FSetari.NrCapete_SuduraX - 4) / 2;
}

// The machine welds one direction in a ring, the vertical one if it can.
void TAlegereSudura::LimiteazaLaCapete(int indexRama) {
    TRama& rama = *FFer.GetRame(indexRama);
    int perechi = PerechiDeCapete(rama);
    // A single vertical mullion still chosen is enough to send away all the horizontal ones of
    // this ring.
    const TPozitieProfil directie = Numar(FAlesi, ppVERTICAL, Rama(indexRama)) > 0 ? ppVERTICAL : ppORIZONTAL;
    if (directie == ppVERTICAL)
        Scoate(ppORIZONTAL, Rama(indexRama));
    else if (const TProfil* prag = rama.PProfilPrag();
             prag && FFunctii.RO_ProfilPrag(prag->TipProfil) && !prag->PrindereMecSt && !prag->PrindereMecDr)
        --perechi; // a welded threshold takes a pair
    std::vector<TBandouSelectat>& lista = FAlesi.Lista(directie);
    // The earliest in the list go first: of three mullions with two pairs, the last two stay.
    // Alege has already left when there were no pairs, so the number is at least 0 even after the
    // threshold's share, and the search finds a bar each time.
    while (Numar(FAlesi, directie, Rama(indexRama)) > perechi)
        lista.erase(std::ranges::find(lista, indexRama, &TBandouSelectat::IndexRama));
}

void TAlegereSudura::ToateSauNiciunaInRama(int indexRama) {
    const TRame rama = Rama(indexRama);
    for (TPozitieProfil directie : Directii) {
        const int alesi = Numar(FAlesi, directie, rama);
        const int toti = directie == ppVERTICAL ? FFer.NrMontantV(indexRama) : FFer.NrMontantO(indexRama);
        // The first setting compares with all mullions of the direction, the second only with the
        // weldable ones. If a ring has 3 vertical mullions, 2 of them candidates and both still
        // chosen, the first removes them (2 against 3) and the second keeps them (2 against 2).
        if ((FSetari.ToateBndAceeasiDirSauNu_SuduraX && alesi != toti) ||
            (FSetari.ToateBndSudAceeasiDirSauNu_SuduraX && alesi != Numar(FCandidati, directie, rama)))
            Scoate(directie, rama);
    }
}

// The counts are those that the rings have in all.
void TAlegereSudura::ToateSauNiciuna(const TRame& rame, int montantiVerticali, int montanti) {
    const int alesi = Numar(FAlesi, ppVERTICAL, rame) + Numar(FAlesi, ppORIZONTAL, rame);
    // With only vertical welding the horizontal mullions left the candidates at the start, so they
    // must not count against the total. Otherwise one vertical and one horizontal in a ring fail:
    // the heads rule keeps 1, the total is 2, and all go.
    if (alesi == (FSetari.DoarBndV_SuduraX ? montantiVerticali : montanti)) return;
    for (TPozitieProfil directie : Directii) Scoate(directie, rame);
}

} // namespace

// The opening's sides are matched with the ring's by unique profile id, so a bar that ends on
// another mullion fails. A diagonal gives false. The threshold matters for vertical bars only,
// whose lower end meets it.
bool TFunctiiNV::BandouPrinsPeAmbelePartiAleRamei(TPozitieProfil pozBnd, TOchi& ochiBnd, TRama& rama,
                                                  bool inclusivPrag) const {
    const auto peRama = [&](TPozitieProfilSDSJ latura) {
        return ochiBnd.PProfilLatura(latura)->IDUnicProfil == rama.PProfilLatura(latura)->IDUnicProfil;
    };
    if (pozBnd == ppORIZONTAL) return peRama(ppSt) && peRama(ppDr);
    return pozBnd == ppVERTICAL && peRama(ppSus) && peRama(ppJos) &&
           (inclusivPrag || !RO_ProfilPrag(rama.PProfilJos()->TipProfilConsDeb));
}

TListeBandouri TFunctiiNV::CautaBandouriOVInRama(TRama& rama) const {
    return FaraIndexRama(Montanti(*this, *rama.FParinteFereastraUsa,
                                  [&](TOchi& ochi, TPozitieProfil) { return ochi.RamaInCareEste() == &rama; }));
}

TListeBandouri TFunctiiNV::CautaBandouriInRamaDreptunghiulara(TRama& rama) const {
    return FaraIndexRama(Montanti(*this, *rama.FParinteFereastraUsa, [&](TOchi& ochi, TPozitieProfil directie) {
        return ochi.RamaInCareEste() == &rama && BandouPrinsPeAmbelePartiAleRamei(directie, ochi, rama, true);
    }));
}

// Unlike the searches built on Montanti, this one also takes openings with a shape and slanted
// bars, and it returns the true ring index. An id of -1 takes every mullion of the ring; any other
// keeps those with at least one end on that profile.
std::vector<TBandouSelectat> TFunctiiNV::CautaBandouriInRamaPeProfil(TRama& rama, int idUnicPr) const {
    const TFereastraUsa& fer = *rama.FParinteFereastraUsa;
    std::vector<TBandouSelectat> gasite;
    for (int indexOchi = 0; indexOchi < fer.NrTotalOchiuri(); ++indexOchi) {
        TOchi& ochi = *fer.GetOchiuri(indexOchi);
        if (ochi.RamaInCareEste() != &rama) continue;
        for (const TBandou& bandou : BandourileOchiului(ochi)) {
            const TPozitieProfil directie =
                bandou.PeForma() ? ppDIAGONAL : bandou.Directie(0); // a shape knows the sides met
            const auto peProfil = [&](int capat) {
                return bandou.ProfilLaCapat(capat, directie).IDUnicProfil == idUnicPr;
            };
            if (RO_ProfilBandou(bandou.Profil().TipProfilConsDeb) && (idUnicPr == -1 || peProfil(1) || peProfil(2)))
                gasite.push_back({indexOchi, bandou.Index, rama.IndexRama()});
        }
    }
    return gasite;
}

TListeBandouri TFunctiiNV::CautaBandouriSudabile(TFereastraUsa& fer, bool doarBndToc) const {
    return Montanti(*this, fer, [&](TOchi& ochi, TPozitieProfil directie) {
        TRama& rama = *ochi.RamaInCareEste();
        // The same setting that lets a vertical bar stand on a threshold here is read again by
        // StaPePragNesudat, which then looks at the corners.
        return !(doarBndToc && rama.IndexRama() > 0) &&
               BandouPrinsPeAmbelePartiAleRamei(directie, ochi, rama, FVarNV->BndSiDoarPeOParte_SuduraX);
    });
}

TListeBandouri TFunctiiNV::CautaBandouriSudabileConformSetariCNC(TFereastraUsa& fer) const {
    return TAlegereSudura(*this, *FVarNV, fer).Alege();
}
