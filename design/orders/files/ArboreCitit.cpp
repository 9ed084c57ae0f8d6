// Openings, rings and shapes as files hold them, checked and put together.
#include "design/orders/files/ArboreCitit.h"

#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/files/CitireComanda.h"

namespace {

// Far beyond any real window. The model walks its trees recursively and its rings once for every side.
constexpr int AdancimeMaxima = 100;
// Tested before an opening is created, so a damaged file cannot make the register grow beyond
// this.
constexpr int OchiuriMaxime = 2000;
constexpr int LaturiMaxime = 500;

// N parts are separated by N - 1 bars: three parts need two bars and, without a shape, also three
// sizes. Zero children are handled apart, because 0 - 1 would wrap round in size_t.
bool AreBandourileImpartirii(const TOchi& ochi) {
    const size_t copii = ochi.FOchiuri.size();
    if (ochi.FFormaNereg) return ochi.FFormaNereg->FDimImpartLat.size() == (copii == 0 ? 0 : copii - 1);
    if (copii == 0) return true;
    return ochi.FImpartire != imNU && ochi.FDimImpartire.size() == copii && ochi.FProfilTeuri.size() == copii - 1;
}

// A division given by side and angle becomes the straight line through the two points of each bar,
// and the flag records that it came from such a file. Other kinds of division stay as they are.
void ConvertesteImpartiriLaturaUnghi(TFormaNereg& forma) {
    if (forma.FTipImpNereg != tinLaturaUnghi) return;
    for (TImpartLat& bandou : forma.FDimImpartLat) bandou.DreaptaImp = EcuatieDreapta(bandou.P1(), bandou.P2());
    forma.FTipImpNereg = tinDreapta;
    forma.FImpartireInainteDeVer6 = true;
}

} // namespace

TArboreCitit::TArboreCitit(TFereastraUsa& fereastra) : FFereastra(fereastra) {}
TArboreCitit::~TArboreCitit() = default;

bool TArboreCitit::AdaugaOchi(int nr) {
    // For a repeated number the first opening is kept, and the caller decides what the repetition
    // means.
    if (FIndexOchi.contains(nr)) return false;
    if (int(FOchiuri.size()) == OchiuriMaxime) FisierDeteriorat(u"o fereastră are prea multe ochiuri"_s);
    FIndexOchi.insert(nr, int(FOchiuri.size()));
    std::unique_ptr<TOchi> ochi = TOchi::CreateEmpty(FFereastra.FNVEng);
    ochi->FNrOchi = nr;
    ochi->FParinteFereastraUsa = &FFereastra;
    // The plain pointer is taken before the move, and braces guarantee this order. It goes on
    // naming the opening after ownership has passed into the tree.
    FOchiuri.push_back({ochi.get(), std::move(ochi)});
    return true;
}

void TArboreCitit::AdaugaRama(int nr) {
    // Every ring needs an opening of its own, so there can never be more rings than openings read
    // so far.
    if (FIndexRama.contains(nr) || FRame.size() == FOchiuri.size()) FisierDeteriorat(u"rama %1 este în plus"_s.arg(nr));
    FIndexRama.insert(nr, int(FRame.size()));
    std::unique_ptr<TRama> rama = TRama::CreateEmpty(FFereastra.FNVEng);
    rama->FNrRama = nr;
    rama->FParinteFereastraUsa = &FFereastra;
    FRame.push_back({rama.get(), std::move(rama)});
}

std::unique_ptr<TRama> TArboreCitit::IaRama(int index, TOchi* parinte, int adancime) {
    TRamaCitita& citita = FRame[index];
    // Taking the ring out empties its place in the register. A second opening that refers to the
    // same ring then finds nothing and is refused.
    std::unique_ptr<TRama> rama = std::move(citita.Detinuta);
    if (!rama) FisierDeteriorat(u"rama %1 stă în două locuri"_s.arg(citita.Rama->FNrRama));
    rama->FParinteOchi = parinte;
    rama->FOchi = IaOchi(citita.NrOchi, adancime);
    rama->FOchi->FParinteRama = rama.get();
    return rama;
}

std::unique_ptr<TOchi> TArboreCitit::IaOchi(int nr, int adancime) {
    if (!FIndexOchi.contains(nr)) FisierDeteriorat(u"lipsește ochiul %1"_s.arg(nr));
    TOchiCitit& citit = FOchiuri[FIndexOchi.value(nr)];
    std::unique_ptr<TOchi> ochi = std::move(citit.Detinut);
    // An opening can be taken only once, which rules out both shared children and loops. The depth
    // limit keeps the recursion, here and later in the model, from exhausting the stack.
    if (!ochi || adancime > AdancimeMaxima) FisierDeteriorat(u"ochiul %1 nu are un loc al său"_s.arg(nr));

    for (int nrCopil : citit.NrCopii) {
        ochi->FOchiuri.push_back(IaOchi(nrCopil, adancime + 1));
        ochi->FOchiuri.back()->FParinteOchi = ochi.get();
    }
    // A number of -1 means no ring. A number that no ring in the register has also leaves the
    // opening without one.
    if (citit.NrCercevea != -1 && FIndexRama.contains(citit.NrCercevea))
        ochi->FRama = IaRama(FIndexRama.value(citit.NrCercevea), ochi.get(), adancime + 1);
    // Checked only now because the rule compares bars with the children just attached. An opening
    // holds either a ring or a division, not both.
    if (!AreBandourileImpartirii(*ochi) || (ochi->FRama && ochi->EOchiImpartit()))
        FisierDeteriorat(u"ochiul %1 este împărțit greșit"_s.arg(nr));
    return ochi;
}

// Builds the tree from the first ring read and checks it whole before the window receives any of
// it. A file that fails leaves the window without a half-built tree.
void TArboreCitit::Incheie() {
    if (FRame.empty()) FisierDeteriorat(u"o fereastră nu are toc"_s);
    std::unique_ptr<TRama> toc = IaRama(0, nullptr, 0);
    const bool areForma = toc->FN() != nullptr;
    // An opening still held by the register was not reached from the frame. The second test
    // demands that either all openings have a shape or none has.
    const auto nelaLocul = [&](const TOchiCitit& o) { return o.Detinut || bool(o.Ochi->FFormaNereg) != areForma; };
    if (toc->FOchi.get() != FOchiuri.front().Ochi || std::ranges::any_of(FOchiuri, nelaLocul) ||
        std::ranges::any_of(FRame, [](const TRamaCitita& r) { return bool(r.Detinuta); }))
        FisierDeteriorat(u"ochiurile și ramele unei ferestre nu se potrivesc"_s);
    const TValoriFerUsa& valori = FFereastra.StocatFerUsa();
    const int bucati = FFereastra.NrBucati();
    // Each piece has its own left and top place, so there may not be more pieces than the shorter
    // of the two lists.
    if (bucati < 0 || bucati > int(std::min(valori.FLeft.size(), valori.FTop.size())))
        FisierDeteriorat(u"o fereastră nu are locurile celor %1 bucăți"_s.arg(bucati));

    // The frame owns the whole tree, and the window's lists only point into it, in the order of
    // the file.
    FFereastra.FToc = std::move(toc);
    FFereastra.FFormaNereg = FFereastra.FToc->FN();
    for (const TOchiCitit& citit : FOchiuri) FFereastra.FOchiuri.push_back(citit.Ochi);
    for (const TRamaCitita& citita : FRame) FFereastra.FRame.push_back(citita.Rama);
    FFereastra.GolesteListeleSortate();
    if (!areForma) return;
    // All shapes are calculated before any bar is intersected with them.
    for (TOchi* ochi : FFereastra.FOchiuri) CalculeazaFormaCitita(*ochi->FFormaNereg);
    // By index: an opening whose bar misses its shape is emptied, and its contents leave the register.
    for (int i = 0; i < FFereastra.NrTotalOchiuri(); ++i) FFereastra.FOchiuri[i]->RecalculeazaIntersectiiBandouri();
}

// ---- Shapes ----

TFormaCitita::TFormaCitita(int nrLaturi, TOchi* ochi, TNVEngine* motor) : FOchi(ochi), FMotor(motor) {
    // Two sides are enough for a closed shape if one of them is arched.
    if (nrLaturi < 2 || nrLaturi > LaturiMaxime) FisierDeteriorat(u"o formă are %1 laturi"_s.arg(nrLaturi));
}

TFormaCitita::~TFormaCitita() = default;

TLatura& TFormaCitita::Adauga(TDateLatura date) {
    TLatura* latura = nullptr;
    // The first side comes into being with the shape itself, and later ones are appended to it.
    // The shape owns them all, while FLaturi only keeps their order for Latura.
    if (FForma) {
        latura = FForma->AdaugaLatura(date.FX, date.FY, date.FHBolta, date.FDirBolta, date.FswPrag);
    } else {
        FForma =
            std::make_unique<TFormaNereg>(date.FX, date.FY, date.FHBolta, date.FDirBolta, date.FswPrag, FOchi, FMotor);
        latura = FForma->FLatura;
    }
    if (FOchi) latura->SetParinteOchi(FOchi);
    latura->FProfil = std::move(date.FProfil);
    latura->FUnghi = date.FUnghi;
    FLaturi.push_back(latura);
    return *latura;
}

// Numbers past the end wrap round: with 4 sides, 4 is the first again and 5 the second. A negative
// number means no side. At least one side must have been added, or the remainder would divide by
// zero.
TLatura* TFormaCitita::Latura(int nr) const { return nr < 0 ? nullptr : FLaturi[size_t(nr) % FLaturi.size()]; }

// At least one side must have been added, since the shape does not exist before that. Ownership
// passes to the caller, so no sides can be added to this shape here afterwards.
std::unique_ptr<TFormaNereg> TFormaCitita::Incheie() {
    ConvertesteImpartiriLaturaUnghi(*FForma);
    return std::move(FForma);
}

void CalculeazaFormaCitita(TFormaNereg& forma) {
    forma.CalculeazaPuncteInterioare();
    // Without a hinge side only the inner points are needed. The two steps below come after them.
    if (!forma.FLaturaBalamaleCcv) return;
    forma.CalculeazaPuncteInterioareCcv_DeLaCotaInt(forma.FLatura);
    forma.CalculeazaPuncteOsciloBatant();
}
