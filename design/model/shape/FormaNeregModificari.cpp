// Changes of an irregular shape: moving, scaling and offsetting it, splitting and removing sides, mirrored and turned
// copies, and other profiles for its sides.
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

namespace {

// Half the chord is the height of a half circle: on a side 1000 long, a height of 600 becomes 500
// and one of 300 stays.
void LimiteazaLaSemicerc(TLatura& latura) { latura.FHBolta = std::min(latura.FHBolta, latura.Length() / 2); }

// Gives an arched side the height that the circle has over its present ends.
void PastreazaCercul(TLatura& latura, const TDreaptaSauCerc& cerc) {
    // The height follows from the ends as they are now, so both must be in their final place
    // before the call. The circle is the one taken before the ends moved.
    if (latura.AreBolta())
        latura.FHBolta = SageataPesteCapete(latura.P1(), latura.P2(), cerc.PCC, latura.FDirBolta, cerc.Raza);
}

// One side runs on in the line or on the circle of the other.
bool ContinuaLinia(const TLatura& latura, const TLatura& alta) {
    // A straight side and an arch can touch, but neither runs on in the other.
    if (latura.AreBolta() != alta.AreBolta()) return false;
    // Both ends have to lie on the other line. Neighbours share a corner, so a test of one end
    // would accept every adjoining side.
    if (latura.NuAreBolta())
        return PuncteColiniare(latura.P1(), alta.P1(), alta.P2()) && PuncteColiniare(latura.P2(), alta.P1(), alta.P2());
    return latura.PCentruCerc().SimilarTo(alta.PCentruCerc(), TolerantaCalcul) &&
           std::abs(latura.RazaCerc() - alta.RazaCerc()) <= TolerantaCalcul;
}

// The corner of two sides that were moved inwards. Where they run on into each other they need not cross: the corner
// then stays on the straight one, or between two arches.
TKSPointD ColtMutat(const TDreaptaSauCerc& inainte, const TDreaptaSauCerc& dupa) {
    // The ends already meet, so no crossing is sought. For two sides in one line it would not be
    // defined.
    if (inainte.P2.SimilarTo(dupa.P1, 1e-6)) return dupa.P1;
    const TKSPointD colt = PunctIntersectieDreaptaSauCerc(inainte, dupa, dupa.P1);
    if (colt.IsNotNaN()) return colt;
    // Two of a kind without a crossing: the corner goes halfway across the gap between their ends.
    if (inainte.EsteCerc() == dupa.EsteCerc()) return MijloculSegmentului(inainte.P2, dupa.P1);
    return inainte.EsteCerc() ? dupa.P1 : inainte.P2;
}

// Without profiles there is no depth, so the inner lines coincide with the outline. They hold
// copies of the corners and have to be set again whenever the corners move.
void PuneLiniilePeContur(TFormaNereg& forma) {
    for (TLatura* latura : forma)
        for (TTipCotaProfil tipCota : {cpTotal, cpGeam, cpInt, cpFalt, cpBuza}) latura->SetP1C(tipCota, latura->P1());
}

// Only these three codes pass over; the rest of the profile, such as its type and unique id, stays
// as it is. A null source changes nothing.
void PreiaCodurile(TProfil& profil, const TProfil* sursa) {
    if (!sursa) return;
    profil.Cod = sursa->Cod;
    profil.Varianta = sursa->Varianta;
    profil.CodOtel = sursa->CodOtel;
}

// Gives the second part of a split side an empty list of additional profiles, linked between its neighbours'.
void LeagaProfileSupNoi(TLatura& noua) {
    // The side before decides: where it carries no list, the new side gets none either. The new
    // side must already be linked into the ring.
    TProfileSupLatura* inainte = noua.FLSt->FProfileSupLatura.get();
    if (!inainte) return;
    noua.FProfileSupLatura = std::make_unique<TProfileSupLatura>(&noua, false, inainte->FParinteObj);
    TProfileSupLatura* lista = noua.FProfileSupLatura.get();
    lista->FPrSupSt = inainte;
    lista->FPrSupDr = noua.FLDr->FProfileSupLatura.get();
    inainte->FPrSupDr = lista;
    // The link back from the right is set last, and only if that neighbour has a list.
    if (lista->FPrSupDr) lista->FPrSupDr->FPrSupSt = lista;
}

// Additional profiles run on over the joint of a straight side. Those of an arch are bent piece by piece, like the arch.
void ImparteProfileSupPeBolta(const TLatura& latura, const TLatura& noua) {
    // REQUIRES that LeagaProfileSupNoi has run for the new side: its list is filled here without a
    // test for null.
    TProfileSupLatura* lista = latura.FProfileSupLatura.get();
    if (!lista) return;
    noua.FProfileSupLatura->FSpreInterior = lista->FSpreInterior;
    for (TProfilSupLatura* profil : lista->ListaProfile()) {
        if (!profil->EsteProfil()) continue;
        auto copie = std::make_unique<TProfilSupLatura>(*profil);
        copie->FNrLatura = noua.NrLatura();
        TProfilSupLatura& nou = *noua.FProfileSupLatura->Add(std::move(copie), true);
        // The old right end now belongs to the new piece, and the joint gets neither overhang nor
        // weld. Overhangs of 20 left and 30 right become 20 and 0 on the old piece, 0 and 30 on
        // the new one. The right value has to be read before the next line clears it.
        nou.FSuprDr = profil->FSuprDr;
        nou.FSuprSt = profil->FSuprDr = 0;
        nou.FSuduraSt = profil->FSuduraDr = false;
    }
}

} // namespace

// Each side stores only its start point, so moving every start moves the whole ring.
void TFormaNereg::Deplaseaza(double DepX, double DepY) {
    for (TLatura* latura : *this) latura->FX += DepX, latura->FY += DepY;
}

void TFormaNereg::Repozitioneaza() {
    const TLimite limite = DeterminaMargini(cp0);
    Deplaseaza(-limite.XMin, -limite.YMin);
}

bool TFormaNereg::Scaleaza(double ZoomX, double ZoomY) {
    if (std::max(std::abs(ZoomX - 1), std::abs(ZoomY - 1)) < 1e-9) { // arches keep their heights
        Repozitioneaza();
        return true;
    }
    // The wanted size is fixed before any corner moves; PotrivesteDimensiunile measures against
    // it.
    TKSPointD dimensiuni = DeterminaDimensiuni(cp0);
    dimensiuni.Zoom(ZoomX, ZoomY);
    // Arch heights are whole, but only straight sides can take up what that changes.
    const bool rotunda = std::ranges::all_of(Laturi(), &TLatura::AreBolta);
    std::vector<double> sageti;
    for (TLatura* latura : *this) {
        // The test for zero also keeps a straight side without length from dividing by zero.
        const double sageataPeCoarda = latura->FHBolta == 0 ? 0 : latura->FHBolta / latura->Length();
        // An arch rises at right angles to its chord, so a horizontal chord takes the vertical
        // zoom and a vertical one the horizontal zoom. A horizontal chord of 1000 with a height of
        // 200 and ZoomY 1.5 gives 0.2 * 1000 * 1.5 = 300.
        const double sageata =
            std::hypot(latura->LengthX() * sageataPeCoarda * ZoomY, latura->LengthY() * sageataPeCoarda * ZoomX);
        sageti.push_back(rotunda ? sageata : RoundSigur(sageata));
    }
    ScaleazaColturile(ZoomX, ZoomY, sageti);
    // When this fails the shape isn't restored: it stays scaled as far as it got and is still
    // moved to the origin.
    const bool potrivita = PotrivesteDimensiunile(dimensiuni, sageti);
    Repozitioneaza();
    return potrivita;
}

// Gives the arches these heights, up to a half circle.
void TFormaNereg::ScaleazaColturile(double ZoomX, double ZoomY, const std::vector<double>& Sageti) {
    // The zoom is about the origin, so the shape also shifts unless it lies there; Scaleaza moves
    // it back at the end.
    const auto scalat = [&](TKSPointD p) { return TKSPointD{p.X * ZoomX, p.Y * ZoomY}; };
    for (TLatura* latura : *this) {
        latura->SetP1(scalat(latura->P1()));
        latura->SetP1C(cpTotal, scalat(latura->P1C(cpTotal)));
    }
    // A second pass, because the limit needs the new length, and that depends on both ends. Sageti
    // holds one height per side, in ring order from FLatura.
    size_t numar = 0;
    for (TLatura* latura : *this) latura->FHBolta = std::min(Sageti[numar++], latura->Length() / 2);
}

// An arch with a rounded height, or one that would exceed a half circle, leaves the shape smaller or larger than asked:
// the corners take up the difference. Returns false when they can't.
bool TFormaNereg::PotrivesteDimensiunile(TKSPointD Dimensiuni, const std::vector<double>& Sageti) {
    constexpr double Precizie = 1e-6;
    // Arches don't grow with the corners, so the fit goes in rounds. Corners 800 high under an
    // arch of 201, zoomed by 1.1, should give 1101.1; the corners reach 880 and the rounded arch
    // 221, so 0.1 is lacking and the corners are zoomed by 1 + 0.1 / 880.
    for (int incercare = 0; incercare < 100; ++incercare) {
        const TKSPointD lipsa = ScadePuncte(Dimensiuni, DeterminaDimensiuni(cp0));
        if (lipsa.SimilarTo({}, Precizie)) return true;
        // Only the corners, without the arches, since they alone are zoomed.
        TLimite colturi;
        for (const TLatura* latura : *this) colturi.Include(latura->P1());
        const auto zoom = [](double lipsa, double marime) {
            if (std::abs(lipsa) <= Precizie) return 1.0;
            // Corners within 1 mm of each other can't take up a difference; 0 reports that.
            return marime > 1 ? 1 + lipsa / marime : 0;
        };
        const double zoomX = zoom(lipsa.X, colturi.XMax - colturi.XMin);
        const double zoomY = zoom(lipsa.Y, colturi.YMax - colturi.YMin);
        // Zero or less means that the corners would have to collapse or turn over. Written this
        // way, the test also stops on NaN.
        if (!(zoomX > 0 && zoomY > 0)) return false;
        // The heights as asked, not as limited in the last round, so an arch that was cut to a
        // half circle can rise again when its side gets longer.
        ScaleazaColturile(zoomX, zoomY, Sageti);
    }
    return false;
}

void TFormaNereg::ScaleazaLaturileCuCota(double ACota, double ACotaSupSus) {
    if (std::abs(ACota) <= TolerantaMarime && std::abs(ACotaSupSus) <= TolerantaMarime) return;
    const TArrayOfTLatura laturi = Laturi();
    const TLatura& sus = *LaturaSus();
    std::vector<TDreaptaSauCerc> mutate;
    for (const TLatura* latura : laturi) {
        // Sides that continue the top one move as far as it does, so a top edge made of several
        // sides stays in one line. With 10 and 5 they move by 15, the others by 10.
        const double cota = ContinuaLinia(*latura, sus) ? ACota + ACotaSupSus : ACota;
        mutate.push_back(latura->LinieLaAdancimea(cota));
    }

    // A side without length has no direction in which to move: its ends go with its neighbours.
    const size_t numar = laturi.size();
    // Steps around the ring to the nearest side that has a length; a step of numar - 1 goes
    // backwards, from 0 to 3 among four sides. The counter ends the search when no side has one.
    const auto cuLungime = [&](size_t i, size_t pas) {
        for (size_t rest = numar; rest > 0 && laturi[i]->Length() < TolerantaRotunjire; --rest) i = (i + pas) % numar;
        return i;
    };
    std::vector<TKSPointD> colturi;
    // Corner i is where side i - 1 ends and side i starts.
    for (size_t i = 0; i < numar; ++i)
        colturi.push_back(ColtMutat(mutate[cuLungime((i + numar - 1) % numar, numar - 1)], mutate[cuLungime(i, 1)]));
    // Three passes in this order: an arch height needs both ends of its side, and an angle needs
    // the side before it as well.
    for (size_t i = 0; i < numar; ++i) laturi[i]->SetP1(colturi[i]);
    for (size_t i = 0; i < numar; ++i) PastreazaCercul(*laturi[i], mutate[i]);
    for (TLatura* latura : laturi) latura->FUnghi = latura->UnghiCuLatSt();
}

void TFormaNereg::SetXPunctLaturaSelectata(double Value) { MutaPunctulSelectat({Value, FLaturaSelectata->FY}); }
void TFormaNereg::SetYPunctLaturaSelectata(double Value) { MutaPunctulSelectat({FLaturaSelectata->FX, Value}); }

void TFormaNereg::MutaPunctulSelectat(TKSPointD P) {
    FLaturaSelectata->SetP1(P);
    // The point is also the end of the side before, so these two are the ones whose length
    // changes.
    for (TLatura* latura : {FLaturaSelectata, FLaturaSelectata->FLSt})
        if (latura->AreBolta()) LimiteazaLaSemicerc(*latura);
    Repozitioneaza();
    // Comes last, because Repozitioneaza moves the outer points only.
    CalculeazaPuncteInterioare();
}

void TFormaNereg::ImparteInDoua(TLatura* L, double ALungLaturaL) {
    const TKSPointD taietura = L->PLaDistDeP1PeBolta(ALungLaturaL == 0 ? L->LengthProfile() / 2 : ALungLaturaL);
    double sageataNoua = 0;
    // Both pieces stay on the old circle, each with the height over its own chord. A half circle
    // of radius 500 cut in the middle gives two chords of 707.1 and heights of 146.4. This is
    // worked out before the insertion, while L still ends at its old corner.
    if (L->AreBolta()) {
        const double raza = L->RazaCerc();
        sageataNoua = SageataDinRaza(false, raza, DistantaPuncte(taietura, L->P2()));
        L->FHBolta = SageataDinRaza(false, raza, DistantaPuncte(L->P1(), taietura));
    }

    TLatura* noua = InsereazaLatura(L, taietura.X, taietura.Y, sageataNoua, L->FDirBolta, L->FswPrag);
    // Copied before the joint is set up, so the new side keeps the old right end and L its left
    // one. Only the two ends at the cut are reset and joined mechanically.
    noua->FProfil = L->FProfil;
    if (L->FParinteFereastraUsa) noua->FProfil.IDUnicProfil = L->FParinteFereastraUsa->GenereazaIDUnicProfil(1);
    L->FProfil.ReseteazaImbColtDr();
    L->FProfil.PrindereMecDr = true;
    noua->FProfil.ReseteazaImbColtSt();
    noua->FProfil.PrindereMecSt = true;
    LeagaProfileSupNoi(*noua);
    if (L->AreBolta()) ImparteProfileSupPeBolta(*L, *noua);
}

void TFormaNereg::ExcludeLatura(TLatura* L) {
    TLatura *anterioara = L->FLSt, *urmatoarea = L->FLDr;
    // With two sides left, both neighbours are the same side and no ring would remain.
    if (anterioara == urmatoarea) return;
    // Both lines are taken before the ring changes, as they give the corner and, for arches, the
    // circle to keep.
    const TDreaptaSauCerc inainte = anterioara->DreaptaSauCerc(), dupa = urmatoarea->DreaptaSauCerc();
    const TKSPointD colt = PunctIntersectieDreaptaSauCerc(inainte, dupa, L->P1());
    if (!colt.IsNotNaN()) return;

    ScoateLatura(L);
    // This start is also the new end of the side before, so both neighbours now reach the corner
    // and their arch heights can follow.
    urmatoarea->SetP1(colt);
    PastreazaCercul(*anterioara, inainte);
    PastreazaCercul(*urmatoarea, dupa);
}

std::unique_ptr<TFormaNereg> TFormaNereg::CopieForma(bool AOglindireStDr) const {
    std::unique_ptr<TFormaNereg> copie;
    const TLatura* colt = FLatura;
    // For corners A, B, C, D the mirrored copy visits A, D, C, B, which keeps it clockwise. Its
    // first side, from A to D, takes arch and threshold from the side D to A.
    do {
        // The mirrored ring runs backwards: each of its sides is the one that ended at its corner.
        const TLatura* model = AOglindireStDr ? colt->FLSt : colt;
        const double x = AOglindireStDr ? -colt->FX : colt->FX;
        if (copie)
            copie->AdaugaLatura(x, colt->FY, model->FHBolta, model->FDirBolta, model->FswPrag);
        else
            copie = std::make_unique<TFormaNereg>(x, colt->FY, model->FHBolta, model->FDirBolta, model->FswPrag,
                                                  nullptr, FNVEng);
        colt = AOglindireStDr ? colt->FLSt : colt->FLDr;
    } while (colt != FLatura);
    PuneLiniilePeContur(*copie);
    return copie;
}

std::unique_ptr<TFormaNereg> TFormaNereg::FormaRotita(double Unghi, bool AOglindireStDr) const {
    auto copie = CopieForma(AOglindireStDr);
    // Turned about the origin. Lengths don't change, so the arch heights remain valid.
    for (TLatura* latura : *copie) latura->SetP1(RotestePunct({}, latura->P1(), InRadiani(Unghi)));
    copie->Repozitioneaza();
    // CopieForma did this for the corners before the turn; they have moved since.
    PuneLiniilePeContur(*copie);
    return copie;
}

// ---- Profiles and owners ----

void TFormaNereg::SchimbaProfile(const std::vector<TProfil>& ListaProfile) {
    // With an empty list, size() - 1 would wrap around and the index would run outside it.
    NV_CHECK(!ListaProfile.empty());
    size_t numar = 0;
    // Two profiles on four sides are dealt out as 0, 1, 1, 1. The whole profile is replaced, not
    // just its codes.
    for (TLatura* latura : *this) latura->FProfil = ListaProfile[std::min(numar++, ListaProfile.size() - 1)];
}

void TFormaNereg::SchimbaCodVariantaProfile(const TProfil* PProfilToc, const TProfil* PProfilPrag) {
    for (TLatura* latura : *this) {
        if (latura->FswPrag && PProfilPrag)
            PreiaCodurile(latura->FProfil, PProfilPrag);
        else if (!latura->FswPrag || FFunctiiNV->RO_ProfilToc(latura->FProfil.TipProfilConsDeb))
            PreiaCodurile(latura->FProfil, PProfilToc);
    }
}

void TFormaNereg::SchimbaCodVariantaProfile(const TProfil& PProfil) {
    // The kind is the pair of both answers, so sides that are neither match a profile that is
    // neither.
    const auto felul = [this](const TProfil& profil) {
        return std::pair(FFunctiiNV->RO_ProfilCcvBandou(profil.TipProfilConsDeb),
                         FFunctiiNV->RO_ProfilCcvInversor(profil.TipProfilConsDeb));
    };
    for (TLatura* latura : *this)
        if (felul(latura->FProfil) == felul(PProfil)) PreiaCodurile(latura->FProfil, &PProfil);
}

// The bars in FDimImpartLatGrupa are left as they are.
void TFormaNereg::SchimbaCodVariantaProfileImpartire(const TProfil* PProfilBnd, const TProfil* PProfilStulp) {
    for (TImpartLat& bandou : FDimImpartLat)
        PreiaCodurile(bandou.Profil,
                      FFunctiiNV->RO_ProfilStulp(bandou.Profil.TipProfilConsDeb) ? PProfilStulp : PProfilBnd);
}

void TFormaNereg::SchimbaCuloarePlacare(const TCuloare& Culoare) {
    for (TLatura* latura : *this) latura->FProfil.SchimbaCuloarePlacare(Culoare);
}

void TFormaNereg::Set_CuloarePlcObs(const QString& AObs, const QString& ACulDeVerificat) {
    for (TLatura* latura : *this) latura->FProfil.Set_CuloarePlcObs(AObs, ACulDeVerificat);
}

void TFormaNereg::SetParinteOchi(TOchi* AOchi) {
    for (TLatura* latura : *this) latura->SetParinteOchi(AOchi);
}

// ImparteInDoua asks this window for the profile id of a new side.
void TFormaNereg::SetParinteFerUsa(TFereastraUsa* AFereastraUsa) {
    for (TLatura* latura : *this) latura->FParinteFereastraUsa = AFereastraUsa;
}
