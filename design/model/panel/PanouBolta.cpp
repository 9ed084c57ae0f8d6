// One top edge over several members of a panel: each is rebuilt with its share of a common arch or straight line, and
// the connecting profiles between them and the rest of the panel follow. Members below others keep their shape.
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/SchimbareDimensiuni.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"

namespace {

constexpr double BoltaMinima = 5; // mm; up to it the edge is straight
constexpr double TolerantaCapete = 0.00001;

// All in panel coordinates, where Y grows downwards.
struct TMuchieComuna {
    TKSPointD Stanga, Dreapta;
    TCerc Cerc; // radius 0 for a straight edge

    bool EsteBolta() const { return Cerc.Raza > 0; }

    // Returns the point of the edge above or below the given one.
    TKSPointD InDreptul(TKSPointD punct) const {
        if (EsteBolta()) {
            // The minus picks the upper half of the circle: with radius 1000 and centre (1000,
            // 1000), X 1600 lies 600 off, the root is 800 and Y is 200. The max keeps the root
            // defined for a point just outside the circle.
            const double deLaCentru = punct.X - Cerc.Centru.X;
            return {punct.X, Cerc.Centru.Y - std::sqrt(std::max(Cerc.Raza * Cerc.Raza - deLaCentru * deLaCentru, 0.0))};
        }
        const double y = EcuatieDreapta(Stanga, Dreapta).Y(punct.X);
        return {punct.X, std::isnan(y) ? punct.Y : y};
    }
};

// Members are replaced on the way, so a piece is always looked up by its position.
class TBoltaComuna {
public:
    // The layout is captured before any member is replaced. Members without an irregular outline
    // are left out, since the later steps read its top side.
    explicit TBoltaComuna(TPanou& panou) : FPanou(panou), FAsezare(&panou) {
        std::ranges::copy_if(panou.FFerUsiSel, std::back_inserter(FBucati), [&](const TFerUsaSelectata& bucata) {
            const TFereastraUsa* membru = panou.GetFereastraUsaDupaPozitie(bucata.Poz);
            return membru && membru->EsteFormaNereg();
        });
    }

    // Everything that depends on the old geometry (who lies above whom, the bottoms, the touching
    // profiles, the common edge) is read before the first member is rebuilt. Then the members are
    // replaced one by one, and a single failure puts all of them back.
    void Aplica(double bolta) {
        if (FBucati.size() < 2) return;
        FPanou.FVarNV->Mesaje->Clear();
        if (RefuzaBucatileMultiple()) return;
        // Compared with a copy, since erase_if shifts the list while it tests. In a stack of three
        // the lowest piece is dropped because of the middle one, although that is dropped too.
        std::erase_if(FBucati, [this, toate = FBucati](const TFerUsaSelectata& bucata) {
            return std::ranges::any_of(toate, [&](const TFerUsaSelectata& alta) { return EsteDeasupra(alta, bucata); });
        });
        std::vector<double> josInainte;
        // Paired with FBucati by index, so that list must keep its order from here on.
        for (const TFerUsaSelectata& bucata : FBucati) josInainte.push_back(Jos(bucata));
        CautaLegaturileDintreBucati();
        const std::optional<TMuchieComuna> muchie = MuchieComuna(bolta);
        if (!muchie) return;

        for (const TFerUsaSelectata& bucata : FBucati) {
            if (Reconstruieste(bucata, *muchie, bolta > 0 ? 1 : 0)) continue;
            // Those already replaced return as they were, and the messages stay for the caller.
            for (auto& [pozitie, membru] : FInlocuiti) Inlocuieste(pozitie, std::move(membru));
            return;
        }
        FPanou.FNVEng->UndoRedo()->UitaMembrii(FPanou.ParinteComanda(), FPanou.Pozitie());
        FPanou.SetswModificat(true);
        FPanou.SetswReConsum(true);
        // Each rebuilt piece still has its old top, so the pieces need not meet in one edge yet.
        // Arches are matched by their centres, level edges by their tops, sloped ones by their
        // bottoms.
        if (muchie->EsteBolta())
            AliniazaCentrele();
        else if (std::abs(muchie->Stanga.Y - muchie->Dreapta.Y) <= TolerantaMarime)
            AliniazaSus();
        else
            PastreazaJos(josInainte);
        // The first piece stands for all: if its bottom went from 1500 to 1580, the rest of the
        // panel goes down by 80.
        const double cuCat = Jos(FBucati[0]) - josInainte[0];
        CoboaraRestul(cuCat);
        // Runs last, because the profiles may end at corners that CoboaraRestul has just moved.
        // Bottom() is read before Intinde changes the top.
        for (TProfilLegatura* legatura : FPanou.FProfileLegSel) Intinde(*legatura, legatura->Bottom() + cuCat);
    }

private:
    using TColt = TKSPointD (TFereastraUsa::*)(int) const;

    TFereastraUsa& Membru(const TFerUsaSelectata& bucata) const {
        return *FPanou.GetFereastraUsaDupaPozitie(bucata.Poz);
    }
    double Jos(const TFerUsaSelectata& bucata) const { return Membru(bucata).GetBottom(bucata.NrBuc); }
    // Where the outline begins, inside the piece's frame extensions.
    TKSPointD Origine(const TFerUsaSelectata& bucata) const {
        const TFereastraUsa& membru = Membru(bucata);
        return {membru.GetLeft(bucata.NrBuc) + membru.FPrSup->FC_TotalExtSt,
                membru.GetTop(bucata.NrBuc) + membru.FPrSup->FC_TotalExtSus};
    }
    void Coboara(const TFerUsaSelectata& bucata, double cuCat) const {
        Membru(bucata).SetTop(bucata.NrBuc, Membru(bucata).GetTop(bucata.NrBuc) + cuCat);
    }
    // Above means ending no lower than the other begins and sharing some width with it. Spans of 0
    // to 800 and 700 to 1500 share 100; if the second began at 800 they would merely touch.
    bool EsteDeasupra(const TFerUsaSelectata& alta, const TFerUsaSelectata& bucata) const {
        const TFereastraUsa &a = Membru(alta), &b = Membru(bucata);
        return a.GetBottom(alta.NrBuc) <= b.GetTop(bucata.NrBuc) + TolerantaAsezare &&
               a.GetLeft(alta.NrBuc) < b.GetRight(bucata.NrBuc) - TolerantaAsezare &&
               b.GetLeft(bucata.NrBuc) < a.GetRight(alta.NrBuc) - TolerantaAsezare;
    }

    // All pieces of a member have one shape, but each would need its own share of the arch.
    bool RefuzaBucatileMultiple() const {
        for (const TFerUsaSelectata& bucata : FBucati) {
            TFereastraUsa& membru = Membru(bucata);
            if (membru.NrBucati() < 2) continue;
            const TNVTrsStringsV2& rs = *FPanou.FRS;
            FPanou.FVarNV->Mesaje->AddChild(membru.DenumireInMesaje())
                ->AddChild(FormateazaMesaj(rs.rsValoareNepermisaX,
                                           {QString::number(membru.NrBucati()) + u' ' + rs.rsBucPunct}));
            return true;
        }
        return false;
    }

    // The others stay where they are until all have their new shape.
    void Inlocuieste(int pozitie, std::unique_ptr<TFereastraUsa> membru) {
        // The common edge was worked out in the old layout, so the origin of the next piece has to
        // be read in that layout too.
        FPanou.SetFereastraUsaDupaPozitie(pozitie, std::move(membru));
        FAsezare.PuneIn(FPanou);
    }
    TLatura& LaturaSus(const TFerUsaSelectata& bucata) const { return *Membru(bucata).FFormaNereg->LaturaSus(); }

    // The last piece whose corner touches the point.
    TFerUsaSelectata BucataCuColtulIn(const TFerUsiSelectate& bucati, TColt colt, TKSPointD punct) const {
        // Without a match the default value returns, whose Poz below 1 means no neighbour to the
        // callers.
        TFerUsaSelectata gasita;
        for (const TFerUsaSelectata& bucata : bucati)
            if ((Membru(bucata).*colt)(bucata.NrBuc).SimilarTo(punct, TolerantaAsezare)) gasita = bucata;
        return gasita;
    }

    void CautaLegaturileDintreBucati() {
        TFerUsiSelectate toate; // a profile under the edge may end beside a lower window
        for (const auto& membru : FPanou.FFerestreUsi)
            for (int nr = 0; nr < membru->NrBucati(); ++nr) toate.push_back({membru->Pozitie(), nr});
        // The panel's list of selected profiles is reused for those to be stretched, so an earlier
        // selection is lost.
        FPanou.FProfileLegSel.clear();
        for (const auto& legatura : FPanou.FProfileLegatura) {
            // A neighbour on the left touches the profile with its right corners, one on the right
            // with its left corners. Upper neighbours are sought only under the edge.
            legatura->FFerUsaStSus = BucataCuColtulIn(FBucati, &TFereastraUsa::GetRightTop, legatura->LeftTop());
            legatura->FFerUsaStJos = BucataCuColtulIn(toate, &TFereastraUsa::GetRightBottom, legatura->LeftBottom());
            legatura->FFerUsaDrSus = BucataCuColtulIn(FBucati, &TFereastraUsa::GetLeftTop, legatura->RightTop());
            legatura->FFerUsaDrJos = BucataCuColtulIn(toate, &TFereastraUsa::GetLeftBottom, legatura->RightBottom());
            const bool areVecinSus = legatura->FFerUsaStSus.Poz >= 1 || legatura->FFerUsaDrSus.Poz >= 1;
            if (legatura->FPozitie == ppVERTICAL && areVecinSus) FPanou.FProfileLegSel.push_back(legatura.get());
        }
    }

    std::optional<TMuchieComuna> MuchieComuna(double bolta) const {
        TMuchieComuna muchie{{double(std::numeric_limits<int>::max()), 0}, {0, 0}, {}};
        for (const TFerUsaSelectata& bucata : FBucati) {
            // P1 is the left end of the top side and P2 the right one, both relative to the
            // outline, hence the added origin.
            const TKSPointD stanga = AdunaPuncte(LaturaSus(bucata).P1(), Origine(bucata));
            const TKSPointD dreapta = AdunaPuncte(LaturaSus(bucata).P2(), Origine(bucata));
            if (stanga.X < muchie.Stanga.X) muchie.Stanga = stanga;
            if (dreapta.X > muchie.Dreapta.X) muchie.Dreapta = dreapta;
        }
        if (muchie.Stanga.SimilarTo(muchie.Dreapta, TolerantaCapete)) return {};
        // A rise of 500 over ends 2000 apart gives a radius of (1000 * 1000 + 500 * 500) / (2 *
        // 500) = 1250, with the centre 750 below the ends.
        if (bolta > BoltaMinima)
            muchie.Cerc = {CentruArc(muchie.Stanga, muchie.Dreapta, 1, bolta),
                           RazaDinSageata(bolta, DistantaPuncte(muchie.Stanga, muchie.Dreapta))};
        return muchie;
    }

    // Returns false when rebuilding the member reports a problem, which stays in the message tree.
    bool Reconstruieste(const TFerUsaSelectata& bucata, const TMuchieComuna& muchie, int directie) {
        TFereastraUsa& membru = Membru(bucata);
        TLatura& sus = LaturaSus(bucata);
        const TKSPointD origine = Origine(bucata);
        // The ends of the common edge are taken as they stand; any other corner is moved
        // vertically onto the edge.
        const auto peMuchie = [&](TKSPointD propriu, TKSPointD capatComun) {
            const TKSPointD inPanou = AdunaPuncte(propriu, origine);
            return inPanou.SimilarTo(capatComun, TolerantaCapete) ? inPanou : muchie.InDreptul(inPanou);
        };
        const TKSPointD stanga = peMuchie(sus.P1(), muchie.Stanga), dreapta = peMuchie(sus.P2(), muchie.Dreapta);
        // The rise of the piece's own stretch of the arch. For radius 1250 and centre (1000,
        // 1250), a piece from (0, 500) to (1000, 0) has a chord of about 1118 and a rise of about
        // 132.
        const double bolta =
            muchie.EsteBolta() ? SageataDinRazaPuncte(stanga, dreapta, muchie.Cerc.Centru, 1, muchie.Cerc.Raza) : 0;

        TSchimbareDimensiuni& schimbare = *FPanou.FNVEng->SchimbDim();
        // FormaNeregNoua is given no side, so the one to change is marked as selected; the earlier
        // selection returns below whether or not the rebuild succeeds.
        TLatura* const selectata = membru.FFormaNereg->FLaturaSelectata;
        membru.FFormaNereg->SetLaturaSelectata(&sus);
        const auto contur = schimbare.FormaNeregNoua(membru.FFormaNereg, ScadePuncte(stanga, origine), bolta, directie,
                                                     ScadePuncte(dreapta, origine));
        TStringTreeNode* probleme = FPanou.FVarNV->Mesaje->AddChild(membru.DenumireInMesaje());
        auto nou = schimbare.SchimbaDimFerUsa(membru, contur.get(), false, 0, 0, probleme);
        // An empty node is removed and the pointer cleared, so a node that is still there means a
        // problem.
        TStringTreeNode::DeleteAndNilIfEmpty(probleme);
        membru.FFormaNereg->SetLaturaSelectata(selectata);
        if (probleme || !nou) return false;
        // The first snapshot of a position is the original, so a later one must not displace it.
        // It is taken before the replacement, after which membru must not be used.
        if (std::ranges::count(FInlocuiti, bucata.Poz, &TInlocuit::first) == 0)
            FInlocuiti.emplace_back(bucata.Poz, Instantaneu(membru));
        Inlocuieste(bucata.Poz, std::move(nou));
        return true;
    }

    void AliniazaCentrele() {
        const auto centru = [&](const TFerUsaSelectata& bucata) {
            return LaturaSus(bucata).YCentruCerc() + Origine(bucata).Y;
        };
        // The lowest centre becomes the reference, so pieces only move down: with centres at 1250
        // and 1382 the first goes down by 132. Pieces without a rise stay where they are.
        TFerUsaSelectata reper;
        for (const TFerUsaSelectata& bucata : FBucati)
            if (LaturaSus(bucata).FHBolta > 0 && (reper.Poz < 1 || centru(bucata) > centru(reper))) reper = bucata;
        for (const TFerUsaSelectata& bucata : FBucati)
            if (LaturaSus(bucata).FHBolta > 0 && bucata != reper) Coboara(bucata, centru(reper) - centru(bucata));
    }

    void AliniazaSus() {
        const auto inceput = [&](const TFerUsaSelectata& bucata) { return Origine(bucata).Y; };
        // Aligned by where the outlines begin, since the frame extensions above them may differ.
        // The highest is fixed before anything moves.
        const double sus = inceput(std::ranges::min(FBucati, {}, inceput));
        for (const TFerUsaSelectata& bucata : FBucati) Coboara(bucata, sus - inceput(bucata));
    }

    // A rebuilt member keeps its top, so under a sloped edge it would leave the edge by as much as its height changed.
    void PastreazaJos(const std::vector<double>& josInainte) {
        for (size_t i = 0; i < FBucati.size(); ++i) Coboara(FBucati[i], josInainte[i] - Jos(FBucati[i]));
    }

    // The Y of that corner; NaN without such a neighbour, which fmin and fmax pass over.
    double YColt(const TFerUsaSelectata& vecin, TColt colt) const {
        return vecin.Poz < 1 ? std::nan("") : (Membru(vecin).*colt)(vecin.NrBuc).Y;
    }

    // josFaraVecin: where it ends when no corner of a piece is there.
    void Intinde(TProfilLegatura& legatura, double josFaraVecin) const {
        // The profiles handled here have at least one upper neighbour, so the top is a number.
        // With a top of 100 and neighbours ending at 1480 and 1500, the length is 1400.
        legatura.SetTop(std::fmin(YColt(legatura.FFerUsaStSus, &TFereastraUsa::GetRightTop),
                                  YColt(legatura.FFerUsaDrSus, &TFereastraUsa::GetLeftTop)));
        const double jos = std::fmax(YColt(legatura.FFerUsaStJos, &TFereastraUsa::GetRightBottom),
                                     YColt(legatura.FFerUsaDrJos, &TFereastraUsa::GetLeftBottom));
        legatura.Stocat().FLungime = (std::isnan(jos) ? josFaraVecin : jos) - legatura.Top();
    }

    void CoboaraRestul(double cuCat) {
        for (const auto& membru : FPanou.FFerestreUsi)
            for (int nr = 0; nr < membru->NrBucati(); ++nr)
                if (std::ranges::count(FBucati, TFerUsaSelectata{membru->Pozitie(), nr}) == 0)
                    membru->SetTop(nr, membru->GetTop(nr) + cuCat);
        for (const auto& legatura : FPanou.FProfileLegatura)
            if (std::ranges::count(FPanou.FProfileLegSel, legatura.get()) == 0)
                legatura->SetTop(legatura->Top() + cuCat);
    }

    using TInlocuit = std::pair<int, std::unique_ptr<TFereastraUsa>>; // position, the member as it was

    TPanou& FPanou;
    const TAsezarePanou FAsezare; // as it was
    TFerUsiSelectate FBucati;     // those under the edge
    std::vector<TInlocuit> FInlocuiti;
};

} // namespace

// The sign is dropped, so -300 acts as 300; 0 gives a straight edge.
void TPanou::SeteazaHBolta(double Value) { TBoltaComuna(*this).Aplica(std::abs(Value)); }
