// What a change of hardware, glass or handle height may alter on a sash: its texts and rows, the side of its handle, the
// air gap that its hardware asks for.
#include "design/model/opening/FeronerieSalvata.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// Converts the tuple of references into one of values, which copies every element. What is saved
// this way no longer follows the opening or the sash when those change.
template <class... T>
std::tuple<T...> Copie(const std::tuple<T&...>& valori) {
    return valori;
}

// The tuple refers to the fields themselves, so it serves both ways: Copie reads through it when
// saving, and Restaureaza assigns through it. A field added here is therefore saved and put back
// without further code.
auto ValorileOchiului(TOchi& o) {
    return std::tie(o.FFeronerie, o.FActiv, o.FOptionaleFer, o.FOptionaleFerEfective, o.FOptionaleFerEfectiveCalculat,
                    o.FAuFostSchimbariManualeInCdsSetFer, o.FCuloareFeronerieAleasa, o.FCuloareFixaFeronerie,
                    o.FFerAreManer, o.FDesenFeronerieV8, o.FMesajeIntroducereSetFeronerie,
                    o.FMsgBlockSave_IntroducereSetFeronerie, o.FMsgBlockReports_IntroducereSetFeronerie,
                    o.FMsgReports_IntroducereSetFeronerie);
}

auto ValorileCercevelei(TRama& r) {
    return std::tie(r.FPozLaturaManer, r.FRefLaturaManer, r.FAreFaltSubStulp, r.FSetFeroTrebuieRefacut,
                    r.FPCotaManerDinDesen);
}

// Points into a side of the sash's ring, so that ring and its sides must still exist when the two
// values are written back.
struct TLuft {
    TProfil* Profil;
    double CerutDeFero, AlUtilizatorului;
};

} // namespace

struct TFeronerieSalvata::TCanat {
    // REQUIRES an opening with a sash. The two row tables are copied, not taken, so the opening
    // keeps its own while the change is tried.
    explicit TCanat(TOchi& ochi)
        : Ochi(ochi), ValoriOchi(Copie(ValorileOchiului(ochi))), ValoriCercevea(Copie(ValorileCercevelei(*ochi.FRama))),
          Randuri(CopiazaTabelSetFeronerie(ochi.FcdsSetFer.get())),
          RanduriPlasate(CopiazaTabelSetFeronerie(ochi.FcdsSetFerOrig.get())) {
        if (ochi.FFormaNereg) LaturaManerOchi = ochi.FFormaNereg->FLaturaManerOchiCuCcv;
        if (!ochi.FRama->FN()) return;
        LaturaManerCcv = ochi.FRama->FN()->FLaturaManerCcv;
        for (TLatura* latura : *ochi.FRama->FN())
            Lufturi.push_back(
                {&latura->FProfil, latura->FProfil.C_LuftCcvMinCerutDeFero, latura->FProfil.C_LuftSupCcvUser});
    }

    // Moves the saved tables into the opening, which leaves none here for a second call.
    void Restaureaza() {
        TRama& cercevea = *Ochi.FRama;
        // Has to be read before the values are assigned below, because FAreFaltSubStulp is among
        // them.
        const bool aveaFaltSubStulp = cercevea.FAreFaltSubStulp;
        ValorileOchiului(Ochi) = ValoriOchi;
        ValorileCercevelei(cercevea) = ValoriCercevea;
        Ochi.FcdsSetFer = std::move(Randuri);
        Ochi.FcdsSetFerOrig = std::move(RanduriPlasate);
        if (Ochi.FFormaNereg) Ochi.FFormaNereg->FLaturaManerOchiCuCcv = LaturaManerOchi;
        if (cercevea.FN()) cercevea.FN()->FLaturaManerCcv = LaturaManerCcv;
        for (const TLuft& luft : Lufturi) {
            luft.Profil->C_LuftCcvMinCerutDeFero = luft.CerutDeFero;
            luft.Profil->C_LuftSupCcvUser = luft.AlUtilizatorului;
        }
        // The inner points are computed again only if the flag really changed back, and after the
        // air gaps have their old values.
        if (cercevea.FAreFaltSubStulp != aveaFaltSubStulp) cercevea.FOchi->CalculeazaPuncteInterioareForma();
    }

    TOchi& Ochi;
    decltype(Copie(ValorileOchiului(std::declval<TOchi&>()))) ValoriOchi;
    decltype(Copie(ValorileCercevelei(std::declval<TRama&>()))) ValoriCercevea;
    std::unique_ptr<TKSClientDataSet> Randuri, RanduriPlasate;
    TLatura *LaturaManerOchi = nullptr, *LaturaManerCcv = nullptr;
    std::vector<TLuft> Lufturi;
};

TFeronerieSalvata::TFeronerieSalvata(TFereastraUsa& Fereastra)
    : FFereastra(Fereastra), FModificata(Fereastra.Stocat().FswModificat), FReConsum(Fereastra.Stocat().FswReConsum),
      FEsteNecesaraRecrearea(Fereastra.FEsteNecesaraRecreareaFerestrei),
      FTermopanImplicit(Fereastra.FTermopanImplicit) {
    // Glass is kept for every opening, in the order of FOchiuri; hardware only for the openings
    // that hold a sash.
    for (TOchi* ochi : Fereastra.FOchiuri) FGeamuri.emplace_back(ValorileGeamului(*ochi));
    for (const TRama* cercevea : Fereastra.Cercevele())
        FCanate.push_back(std::make_unique<TCanat>(*cercevea->FParinteOchi));
}

TFeronerieSalvata::~TFeronerieSalvata() = default;

void TFeronerieSalvata::Restaureaza() {
    // Pairs by index alone, hence the rule that the window keeps the same openings in the same
    // order.
    for (size_t i = 0; i < FGeamuri.size(); ++i) ValorileGeamului(*FFereastra.FOchiuri[i]) = FGeamuri[i];
    FFereastra.FTermopanImplicit = FTermopanImplicit;
    for (const auto& canat : FCanate) canat->Restaureaza();
    // The window's marks come last, so whatever the steps above did to them is overwritten.
    FFereastra.Stocat().FswModificat = FModificata;
    FFereastra.Stocat().FswReConsum = FReConsum;
    FFereastra.FEsteNecesaraRecreareaFerestrei = FEsteNecesaraRecrearea;
}

void SchimbaTermopanul(const std::vector<TFereastraUsa*>& Ferestre, const TTermopan& Nou,
                       const QString& DenDeSchimbat) {
    std::vector<std::unique_ptr<TFeronerieSalvata>> schimbate;
    try {
        for (TFereastraUsa* fereastra : Ferestre) {
            auto salvata = std::make_unique<TFeronerieSalvata>(*fereastra);
            fereastra->SchimbaTermopan(Nou, DenDeSchimbat);
            // Added only after the change went through, so schimbate[i] always belongs to
            // Ferestre[i]. If the third window throws, the list holds the first two, and those are
            // taken back.
            schimbate.push_back(std::move(salvata));
        }
    } catch (...) {
        for (size_t i = 0; i < schimbate.size(); ++i) {
            schimbate[i]->Restaureaza();
            // Follows the restoring, so that it works from the old glass.
            Ferestre[i]->RefaceAccAsociateCuTermopaneDacaTrebuie();
        }
        throw;
    }
}
