// Any bytes are a stored optimisation, of glass or of bars, that is written back and read again alike, or give that format's
// error.
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "platform/base/Check.h"

namespace {

// Tries each input four times: as stored glass and as stored bars, and for both also as changes to
// a small valid result. Glass is compared byte by byte after a second round, bars only by the
// number of lists.
void CaGeam(const QByteArray& octeti) {
    // Static, so each load starts from what the previous input left in the list.
    static TOptiGeamBaza baza;
    try {
        if (!baza.IncarcaListaOptimizari({octeti})) return;
    } catch (const EOptimizareDeteriorata&) {
        // A damaged result must not leave a half-read list behind.
        NV_CHECK(baza.ListaGeamuri.empty());
        return;
    }
    baza.CreazaTabelToateOptimizarile(true, true);
    // The first written form is the reference, not the input, which may say the same in other
    // bytes.
    const QByteArray scrisa = TOptiGeamBaza::WriteOptimizare(baza.ListaGeamuri.front());
    NV_CHECK(baza.IncarcaListaOptimizari({scrisa}) &&
             TOptiGeamBaza::WriteOptimizare(baza.ListaGeamuri.front()) == scrisa);
}

void CaBare(const QByteArray& octeti) {
    std::vector<TListaProfile> liste;
    try {
        liste = CitesteListaProfileDinStream(octeti);
    } catch (const Exception&) {
        return;
    }
    // Outside the try: an exception over bytes the writer made is a failure, not a refusal.
    NV_CHECK(CitesteListaProfileDinStream(ScrieListaProfileInStream(liste)).size() == liste.size());
}

// A result of one sheet with one piece, which inputs change in places.
QByteArray GeamBun() {
    Geamuri::TGeamOpti geam;
    Geamuri::TPasTaiere& pas = *(geam.Opti.emplace_back().PasTaiere = std::make_unique<Geamuri::TPasTaiere>());
    pas.Geam = std::make_unique<Geamuri::TDeOptimizat>();
    pas.Rest1 = std::make_unique<Geamuri::TPasTaiere>();
    pas.Rest2 = std::make_unique<Geamuri::TPasTaiere>();
    return TOptiGeamBaza::WriteOptimizare(geam);
}

QByteArray BareBune() {
    std::vector<TListaProfile> liste(1);
    liste[0].Opti.emplace_back().Profile.emplace_back().LungTotal = 1000.5;
    return ScrieListaProfileInStream(liste, false);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    static const QByteArray geam = GeamBun(), bare = BareBune();
    const auto schimbat = [&](QByteArray bun) {
        // Three bytes are one change: 1, 2, 65 put "A" at place 258, taken modulo the size. A rest
        // of one or two bytes is ignored.
        for (size_t i = 0; i + 2 < marime; i += 3) bun[(date[i] << 8 | date[i + 1]) % bun.size()] = char(date[i + 2]);
        return bun;
    };
    const QByteArray octeti(reinterpret_cast<const char*>(date), qsizetype(marime));
    CaGeam(octeti);
    CaGeam(schimbat(geam));
    CaBare(octeti);
    CaBare(schimbat(bare));
    return 0;
}
