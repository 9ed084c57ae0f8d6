// A window's mullions and transoms by the id of their profile: their records, the openings beside them, where they end,
// and their groups.
#include "KSComponents/text/Indici.h"
#include "KSComponents/text/Sortare.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"

namespace {

TLocInDesen LoculBandoului(const TBandouSort& bandou) {
    return {bandou.CentruBnd().Y, bandou.Top(), bandou.Left(), bandou.Top()};
}

// Returns the opening that lies along the whole bar and is the narrowest across it: those inside it are shorter, those
// around it are wider. Lengths are compared rounded at the power of ten "rotunjire".
TOchi* CelDeLangaBandou(const std::vector<TOchi*>& ochiuri, TPozitieProfil directiaBandoului, int rotunjire) {
    // Member pointers let one comparison serve both directions: along a horizontal bar the width
    // is the length and the height the depth, and for a vertical one the reverse.
    const auto lung = directiaBandoului == ppORIZONTAL ? &TOchi::FWidth : &TOchi::FHeight;
    const auto adanc = directiaBandoului == ppORIZONTAL ? &TOchi::FHeight : &TOchi::FWidth;
    TOchi* ales = nullptr;
    for (TOchi* ochi : ochiuri) {
        // A candidate must be at least as long as the chosen one after rounding, and also less
        // deep. At equal depth, within TolerantaMarime, the longer one wins. With rotunjire 1,
        // lengths of 1003 and 1001 both round to 1000, so the depth decides.
        const bool maiBun =
            !ales || (MaiMareSauEgalRotunjit(rotunjire, ochi->*lung, ales->*lung) &&
                      (ochi->*adanc < ales->*adanc ||
                       (std::abs(ochi->*adanc - ales->*adanc) <= TolerantaMarime && ochi->*lung > ales->*lung)));
        if (maiBun) ales = ochi;
    }
    // Stays null when there are no openings to choose from.
    return ales;
}

std::vector<TOchi*> OchiuriCuBandoulPe(const TFereastraUsa& fereastra, TPozitieProfilSDSJ latura, int idBandou) {
    // An id that belongs to no bar has length 0 and stops here, before openings are matched by
    // that number.
    if (fereastra.LungimeAxBandouDupaID(idBandou) <= 0) return {};
    return Toate(fereastra.FOchiuri, [&](TOchi* ochi) { return ochi->PrLat_IDUnicProfil(latura) == idBandou; });
}

bool SeSprijinaPe(const TLatura* latura, int idProfil) { return latura && latura->FProfil.IDUnicProfil == idProfil; }

std::optional<TPrindereBandouSimpla> Prinderea(TImpartLat& bandou, const TLatura& latura, bool inclusivLaUnghi) {
    // The first end has priority: a bar with both ends on this side is recorded by its first one.
    const bool capatul1 = SeSprijinaPe(bandou.LatInt1, latura.FProfil.IDUnicProfil);
    if (!capatul1 && !SeSprijinaPe(bandou.LatInt2, latura.FProfil.IDUnicProfil)) return {};

    TPrindereBandouSimpla prindere;
    prindere.P_Ref = latura.P1();
    prindere.P_Ax = capatul1 ? bandou.P1() : bandou.P2();
    // The position is the distance from the start of the side to the end of the bar's axis.
    prindere.C_Ax = DistantaPuncte(prindere.P_Ref, prindere.P_Ax);
    // The record points into the bar itself, so it is valid only as long as the bar stays where it
    // is.
    prindere.ProfilBnd = &bandou.Profil;
    prindere.ImpLat = &bandou;
    // A bar that ends exactly at the start of the side is left out.
    if (prindere.C_Ax <= 0) return {};
    if (inclusivLaUnghi) return prindere;
    const double unghi = capatul1 ? bandou.Unghi1Bandou() : bandou.Unghi2Bandou();
    // Unless bars at an angle were asked for, only a straight bar that meets the side squarely is
    // kept.
    if (!Unghi90sau270(unghi, 1) || bandou.AreBolta()) return {};
    return prindere;
}

TImpartLat* GrupaDin(const TOchi* ochi, int idGrupa) {
    // Groups are stored with the irregular outline, so an opening without one has none.
    if (!ochi->FFormaNereg) return nullptr;
    TDimImpartLat& grupe = ochi->FFormaNereg->FDimImpartLatGrupa;
    const auto grupa = std::ranges::find(grupe, idGrupa, &TImpartLat::IDGrupa);
    return grupa == grupe.end() ? nullptr : &*grupa;
}

} // namespace

// ---- The records ----

const std::vector<TBandouSort>& TFereastraUsa::BandouriSort() const {
    // The list is built at the first call and then reused. It holds pointers to the bars, so it
    // has to be emptied whenever they are added, removed or moved in memory; the next call fills
    // it again.
    if (!FBandouriSort.empty()) return FBandouriSort;
    for (TOchi* ochi : FOchiuri) {
        if (!ochi->EOchiImpartit()) continue;
        // The index is the bar's place in its own opening, before the sort mixes the bars of all
        // openings. NrBandouDupaSortare uses it to find the bar again.
        int index = 0;
        for (TImpartLat& bandou : Bandourile(ochi)) FBandouriSort.push_back({ochi, index++, &bandou});
    }
    SorteazaTolerant(FBandouriSort, [](const TBandouSort& a, const TBandouSort& b) {
        return ComparaLocuri(LoculBandoului(a), LoculBandoului(b));
    });
    return FBandouriSort;
}

TBandouSort TFereastraUsa::BandouSort(int IDUnicPr) const {
    const auto areID = [&](const TBandouSort& bandou) { return bandou.IDUnicProfil() == IDUnicPr; };
    // An id that is not found yields the fallback of ElementSau instead of a bar of the window.
    return ElementSau(BandouriSort(), IndexulPrimului(BandouriSort(), areID));
}

int TFereastraUsa::NrBandouDupaSortare(const TOchi* OchiParinte, int IndexBandou) const {
    const int index = IndexulPrimului(BandouriSort(), [&](const TBandouSort& bandou) {
        return bandou.Ochi == OchiParinte && bandou.IndexBnd == IndexBandou;
    });
    // Numbers start from 1, so the bar at index 2 is number 3; -1 means that the bar is not in the
    // list.
    return index < 0 ? -1 : index + 1;
}

int TFereastraUsa::iBandouriSort_PrimulBandou() const {
    // Unlike NrBandouDupaSortare, this gives the index in the sorted list, starting from 0.
    return IndexulPrimului(BandouriSort(), [&](const TBandouSort& bandou) {
        return FFunctiiNV->RO_ProfilBandou(bandou.PImpLat->Profil.TipProfil);
    });
}

int TFereastraUsa::iBandouriSort_PrimulStulp() const {
    return IndexulPrimului(BandouriSort(), [&](const TBandouSort& bandou) {
        return FFunctiiNV->RO_ProfilStulp(bandou.PImpLat->Profil.TipProfil);
    });
}

TLocBandou TFereastraUsa::ImpartLatBandou(int ID) const {
    for (int i = 0; i < NrTotalOchiuri(); ++i) {
        const std::span bandouri = Bandourile(GetOchiuri(i));
        // The first bar with the id ends the search, and the result carries the indexes of both
        // the opening and the bar.
        for (size_t j = 0; j < bandouri.size(); ++j)
            if (bandouri[j].Profil.IDUnicProfil == ID) return {&bandouri[j], i, int(j)};
    }
    return {};
}

double TFereastraUsa::LungimeAxBandouDupaID(int id) const {
    // Only irregular windows have bar records to ask for a length. In a rectangular one the bar
    // crosses the whole opening it divides.
    if (FFormaNereg) {
        const TImpartLat* bandou = ImpartLatBandou(id).ImpLat;
        return bandou ? bandou->LungAx() : 0;
    }
    for (const TOchi* ochi : FOchiuri)
        if (ochi->FImpartire != imNU && std::ranges::count(ochi->FProfilTeuri, id, &TProfil::IDUnicProfil) > 0)
            return ochi->FImpartire == imORIZONTAL ? ochi->FWidth : ochi->FHeight;
    return 0;
}

// ---- The openings beside a bar ----

std::vector<TOchi*> TFereastraUsa::OchiuriStBandou(int IDBandou) const {
    // The sides are seen from the opening: one to the left of the bar has the bar on its right
    // side. The three functions below turn the side round in the same way.
    return OchiuriCuBandoulPe(*this, ppDr, IDBandou);
}
std::vector<TOchi*> TFereastraUsa::OchiuriDrBandou(int IDBandou) const {
    return OchiuriCuBandoulPe(*this, ppSt, IDBandou);
}
std::vector<TOchi*> TFereastraUsa::OchiuriSusBandou(int IDBandou) const {
    return OchiuriCuBandoulPe(*this, ppJos, IDBandou);
}
std::vector<TOchi*> TFereastraUsa::OchiuriJosBandou(int IDBandou) const {
    return OchiuriCuBandoulPe(*this, ppSus, IDBandou);
}

TOchi* TFereastraUsa::OchiStBandou(int IDBandou) const {
    // Here lengths are compared to a tenth, as for the opening below; the right and upper ones are
    // compared to tens. With tens, an opening of 996 counts as long as one of 1000, while here it
    // is shorter.
    return CelDeLangaBandou(OchiuriStBandou(IDBandou), ppVERTICAL, -1);
}
TOchi* TFereastraUsa::OchiDrBandou(int IDBandou) const {
    return CelDeLangaBandou(OchiuriDrBandou(IDBandou), ppVERTICAL, 1);
}
TOchi* TFereastraUsa::OchiSusBandou(int IDBandou) const {
    return CelDeLangaBandou(OchiuriSusBandou(IDBandou), ppORIZONTAL, 1);
}
TOchi* TFereastraUsa::OchiJosBandou(int IDBandou) const {
    return CelDeLangaBandou(OchiuriJosBandou(IDBandou), ppORIZONTAL, -1);
}

// ---- Sides ----

TLatura* TFereastraUsa::LaturaRamaDupaIDProfil(int IDUnicPr) const {
    // Frames are searched in their sorted order and those without an outline are passed over.
    for (const TRama* rama : RameSort())
        if (TLatura* latura = rama->FN() ? rama->FN()->LaturaDupaIDProfil(IDUnicPr) : nullptr) return latura;
    return nullptr;
}

TLatura* TFereastraUsa::LaturaBndDupaIDProfil(int IDUnicPr) const {
    for (const TBandouSort& bandou : FBandouriSort)
        if (bandou.PImpLat->Profil.AreIDUnicProfilOricare(IDUnicPr)) return bandou.Latura1();
    return nullptr;
}

TLatura* TFereastraUsa::LaturaDupaIDProfil(int IDUnicPr) const {
    // When both a frame and a bar answer to the id, the side of the frame is returned.
    TLatura* aRamei = LaturaRamaDupaIDProfil(IDUnicPr);
    return aRamei ? aRamei : LaturaBndDupaIDProfil(IDUnicPr);
}

TLatura* TFereastraUsa::LaturaCorespunzatoareDinOchi(TRama* Ccv, TLatura* LCcv) {
    if (!Ccv || !Ccv->FParinteOchi || !LCcv) return nullptr;
    const TArrayOfTLatura laturi = Laturile(Ccv->FParinteOchi->FFormaNereg.get());
    // Nearness is the sum of the distances between the starts and between the ends, so a side 40
    // away at both ends scores 80. The ends are not swapped, so both outlines have to run in the
    // same direction. The nearest side is returned however far it is.
    const auto apropiata = std::ranges::min_element(laturi, {}, [&](const TLatura* latura) {
        return DistantaPuncte(latura->P1(), LCcv->P1()) + DistantaPuncte(latura->P2(), LCcv->P2());
    });
    return apropiata == laturi.end() ? nullptr : *apropiata;
}

// ---- Where bars end ----

std::vector<TPrindereBandouSimpla> TFereastraUsa::PrinderiBandouPeLatura(TLatura* Latura,
                                                                         TSet<TProfileListaPrinderi> Profile,
                                                                         bool InclusivBndLaUnghi) const {
    if (!Latura) return {};
    // The literal type name counts as a transom even if RO_ProfilBandou does not recognise it.
    const auto esteCerut = [&](const QString& tip) {
        return (Profile.Contains(plpBandou) && (FFunctiiNV->RO_ProfilBandou(tip) || tip == u"TipBandou"_s)) ||
               (Profile.Contains(plpStulp) && FFunctiiNV->RO_ProfilStulp(tip));
    };
    std::vector<TPrindereBandouSimpla> prinderi;
    for (const TOchi* ochi : FOchiuri) {
        if (!ochi->EOchiImpartit() || !ochi->FFormaNereg) continue;
        // Only openings that have this profile on their own outline can hold bars ending on it, so
        // the others are skipped before their bars are examined.
        if (!ochi->FFormaNereg->LaturaDupaIDProfil(Latura->FProfil.IDUnicProfil)) continue;
        for (TImpartLat& bandou : Bandourile(ochi))
            if (esteCerut(bandou.Profil.TipProfil))
                if (const auto prindere = Prinderea(bandou, *Latura, InclusivBndLaUnghi)) prinderi.push_back(*prindere);
    }
    // The farthest from the start of the side comes first: 300, 900 and 600 become 900, 600 and
    // 300.
    SorteazaTolerant(prinderi, [](const auto& a, const auto& b) { return a.C_Ax > b.C_Ax ? 1 : -1; });
    return prinderi;
}

std::vector<double> TFereastraUsa::GetMullionPositions(TCustomLatura* Latura, TSet<TProfileListaPrinderi> Profile,
                                                       bool InclusivBndLaUnghi) {
    std::vector<double> pozitii;
    // A side that is not a TLatura becomes null in the cast and gives an empty list. The positions
    // keep the descending order of the records.
    for (const auto& prindere : PrinderiBandouPeLatura(dynamic_cast<TLatura*>(Latura), Profile, InclusivBndLaUnghi))
        pozitii.push_back(prindere.C_Ax);
    return pozitii;
}

bool TFereastraUsa::ProfilDupaIDAreBandouPeEl(int IDUnicPr) const {
    // One end resting on the profile is enough, and it makes no difference which.
    return std::ranges::any_of(BandouriSort(), [&](const TBandouSort& bandou) {
        return SeSprijinaPe(bandou.PImpLat->LatInt1, IDUnicPr) || SeSprijinaPe(bandou.PImpLat->LatInt2, IDUnicPr);
    });
}

TLatura* TFereastraUsa::BandouPeTocSiPragL(TOchi* O, int IndexBnd, int NrPunctBandou) const {
    if (!O || IndexBnd < 0 || IndexBnd >= int(Bandourile(O).size())) return nullptr;
    // Ends are numbered 1 and 2, while IndexBnd starts from 0.
    if (NrPunctBandou != 1 && NrPunctBandou != 2) return nullptr;
    const TImpartLat& bandou = Bandourile(O)[size_t(IndexBnd)];
    const TKSPointD capat = NrPunctBandou == 1 ? bandou.P1() : bandou.P2();
    // Looks on the window's outline for a side that starts at this end of the bar and continues
    // the previous side in a straight line, so the bar meets a joint and not a corner.
    return Primul(Laturile(FFormaNereg), [&](const TLatura* latura) {
        return latura->FEsteColiniaraCuLaturaSt && latura->P1().SimilarTo(capat, TolerantaAsezare);
    });
}

bool TFereastraUsa::BandouPeTocSiPrag(TOchi* O, int IndexBnd, int NrPunctBandou) const {
    return BandouPeTocSiPragL(O, IndexBnd, NrPunctBandou) != nullptr;
}

void TFereastraUsa::MiscaIntersectieTocPragDupaBandouVert(const TImpartLat* ImpLat, TFormaNereg* FormaNRama,
                                                          double X_Bandou) {
    if (!ImpLat || !ImpLat->EsteVertical()) return;
    // Y grows downwards, so the lower end is the one with the greater Y.
    const TKSPointD capatJos = ImpLat->Y1 > ImpLat->Y2 ? ImpLat->P1() : ImpLat->P2();
    const auto incepeAcolo = [&](const TLatura* latura) { return latura->P1().SimilarTo(capatJos, TolerantaAsezare); };
    // The side is found by the place where the bar ends now, so ImpLat must still hold the
    // position that matches the outline. Only X changes, and the height of the joint remains.
    if (TLatura* latura = Primul(Laturile(FormaNRama), incepeAcolo)) latura->FX = X_Bandou;
}

// ---- Groups ----

void TFereastraUsa::VerificaSiRefaceUltimulIDGrupaBandou(int id) {
    // The counter only rises: with 7 stored, an id of 5 leaves it at 7 and one of 9 makes it 9.
    FUltimulIDGrupaBandou = std::max(FUltimulIDGrupaBandou, id);
}

TOchi* TFereastraUsa::OchiImpartLatGrupa(int IDGrupa) const {
    // Returns the first opening that holds the group, even if several do.
    return Primul(FOchiuri, [&](const TOchi* ochi) { return GrupaDin(ochi, IDGrupa) != nullptr; });
}

TImpartLat* TFereastraUsa::ImpartLatGrupa(int IDGrupa) const {
    const TOchi* ochi = OchiImpartLatGrupa(IDGrupa);
    return ochi ? GrupaDin(ochi, IDGrupa) : nullptr;
}

void TFereastraUsa::Seteaza_DimImpartLatGrupa_DreaptaImp(int IDGrupa, const TEcuatieDreapta& Dreapta) {
    // The same group may appear in several openings, so the loop does not stop at the first.
    for (TOchi* ochi : FOchiuri)
        if (TImpartLat* grupa = GrupaDin(ochi, IDGrupa)) {
            // The line is stored before the recalculation, so that the opening is divided again
            // with the new one.
            grupa->DreaptaImp = Dreapta;
            ochi->RecalculeazaImpartireNeregGrupata();
        }
}
