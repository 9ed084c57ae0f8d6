// The handle height of a set being placed: which height counts, which espagnolette reaches it best, and the extension
// pieces that close the gap between that espagnolette and the ends of the sash.
#include "design/model/opening/PlasareSet.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Orientare.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Formate.h"

#include <algorithm>
#include <climits>

namespace {

// Opening codes whose espagnolette carries the handle on whatever side the catalogue puts it.
const QStringList DeschideriCuManer = {u"OBD"_s, u"OBS"_s, u"OD"_s,  u"OS"_s, u"CBD"_s,
                                       u"CBS"_s, u"CRD"_s, u"CRS"_s, u"CD"_s, u"CS"_s};

// An espagnolette row of the set, held against the handle height asked for.
struct TCremonCandidat {
    int MinY = 0, MaxY = 0;
    int Prelungire = 0;           // the extension that it needs at its worse end; 0 or less: none
    bool SePoatePrelungi = false; // the row allows as much
};
struct TCremonAles {
    int Distanta = INT_MAX, Prelungire = INT_MAX;
    int Inaltime = 0; // with which that row passes its own range
};

// An espagnolette with a fixed handle height: the nearest height wins, then the least extension or cut.
void ComparaCremonFix(TCremonAles& ales, const TCremonCandidat& c, int inaltimeFixa, int cota, int latura) {
    if (latura < c.MinY || (latura > c.MaxY && !c.SePoatePrelungi) || c.MaxY < cota) return;
    const int distanta = std::abs(cota - inaltimeFixa);
    const bool maiPotrivit =
        ales.Prelungire > 0 ? c.Prelungire < ales.Prelungire : c.Prelungire <= 0 && c.Prelungire > ales.Prelungire;
    if (distanta < ales.Distanta || (distanta == ales.Distanta && maiPotrivit))
        ales = {distanta, c.Prelungire, latura <= c.MaxY ? latura : c.MinY + 1};
}

// An espagnolette with the handle in its middle: its half must fit between the handle and the nearer end.
void ComparaCremonCentral(TCremonAles& ales, const TCremonCandidat& c, int faltMinim, int cota, int latura) {
    const int panaLaCapat = std::min(cota, latura - cota), simetric = 2 * panaLaCapat;
    if (simetric < faltMinim || (c.Prelungire > 0 && !c.SePoatePrelungi)) return;
    const int distanta = std::abs(panaLaCapat - c.MinY / 2);
    if (distanta >= ales.Distanta && c.Prelungire >= ales.Prelungire) return;
    const int inaltime = ValoareInInterval(latura, c.MinY, c.MaxY)  ? latura
                         : c.MinY <= simetric && simetric <= c.MaxY ? simetric
                                                                    : c.MinY;
    ales = {distanta, c.Prelungire, inaltime};
}

} // namespace

// Chooses the handle height: the one that is asked for now, else the one of the present set, if that had been asked
// for.
void TPlasareSet::StabilesteCotaManer() {
    FLungimeLaturaManer = FLaturiActiv.Maner == ppDr ? FFalt.FFH_Dr : FFalt.FFH_St;
    const TDetaliiCremon prezent = FOchi.FRama->DetaliiCremonDinSet();
    int cotaPrezenta = RoundSigur(prezent.InaltimeManerFalt);
    const bool aFostCeruta = prezent.InaltimeManerCeruta > 0;

    if (FCotaManerCeruta > 0) CautaCotaManer(FCotaManerCeruta);
    if (cotaPrezenta > 0) {
        const TInaltimeManerArticol articol = InaltimeManerArticol(FcdsArticole, prezent.Cod);
        if (articol.Fixa && FCotaManerCeruta <= 0) {
            if (aFostCeruta)
                CautaCotaManer(articol.Inaltime);
            else
                cotaPrezenta = 0;
        }
        if (FInaltimePtCremon == 0) CautaCotaManer(aFostCeruta ? cotaPrezenta : 0);
        if (FCotaManer == 0 && cotaPrezenta < LungimePentruManer() && FSetariNV &&
            FSetariNV->Read_PastrareCotaManer(FFerUsa.FSerieProfile)) {
            FCotaManer = cotaPrezenta;
            FInaltimePtCremon = FLungimeLaturaManer;
        }
    }
    FInaltimeManerCeruta = FCotaManer > 0 ? FCotaManer
                           : aFostCeruta  ? prezent.InaltimeManerCeruta
                                          : std::max(FCotaManerCeruta, 0);
}

// The rebate along the side that carries the handle.
int TPlasareSet::LungimePentruManer() const {
    return EsteOrizontala(FLaturiActiv.Maner) ? FFalt.PeLatura(FLaturiActiv.Maner) : FLungimeLaturaManer;
}

// Sets FCotaManer and FInaltimePtCremon; both become 0 when no espagnolette of the set reaches that height.
void TPlasareSet::CautaCotaManer(int Cota) {
    TCremonAles ales;
    const int latura = FLungimeLaturaManer, latime = FFalt.FFB_Jos;
    for (FcdsSet.First(); Cota > 0 && !FcdsSet.Eof(); FcdsSet.Next()) {
        if (!CautaArticol(FcdsArticole, ValoareCampText(FcdsSet, u"Cod_Mag"_s))) continue;
        const TPozitieProfilSDSJ pozitie = PozitiaLaturii(TextDinSetSauArticol(u"Latura"_s), false);
        if (!ArticolCuCotaManer(Cota, CitesteCampText(FcdsArticole, u"TipArticol"_s), false, pozitie) ||
            !ValoareInInterval(latime, ValoareCampInt(FcdsSet, u"MinX"_s), ValoareCampInt(FcdsSet, u"MaxX"_s)))
            continue;
        FValori.SetPozitie(pozitie);
        FValori.FLeft = FValori.FRight = latura;
        FValori.FUp = FValori.FDown = latime;
        FValori.FArticleColor = CitesteCampText(FcdsArticole, u"Culoare"_s);
        if (!ConditiileRanduluiTin(&FOchi, pozitie)) continue;

        const TNecesarPrelungiri necesar = LungimiSubSiPesteManer(pozitie, Cota, latura);
        TCremonCandidat candidat{ValoareCampInt(FcdsSet, u"MinY"_s), ValoareCampInt(FcdsSet, u"MaxY"_s),
                                 std::max(necesar.Sus.Min, necesar.Jos.Min)};
        candidat.SePoatePrelungi = !CitesteCampText(FcdsSet, u"PrelungiriCremon"_s).isEmpty() &&
                                   CitesteCampInt(FcdsSet, u"MaxPrelungire"_s, 0) >= candidat.Prelungire;
        if (const TInaltimeManerArticol articol = InaltimeManerArticol(FcdsArticole); articol.Fixa)
            ComparaCremonFix(ales, candidat, articol.Inaltime, Cota, latura);
        else
            ComparaCremonCentral(ales, candidat, CitesteCampInt(FcdsArticole, u"MinFalt"_s, candidat.MinY), Cota,
                                 latura);
    }
    FInaltimePtCremon = ales.Inaltime;
    FCotaManer = ales.Inaltime == 0 ? 0 : Cota;
}

// Whether an article of that type is chosen and extended by the handle height.
bool TPlasareSet::ArticolCuCotaManer(int Cota, const QString& TipArticol, bool SiMecanisme,
                                     TPozitieProfilSDSJ PosLatura) const {
    const bool poartaManerul = FFunctiiNV->TipArticol_RO_CremonSauBroasca(TipArticol) ||
                               (SiMecanisme && FFunctiiNV->TipArticol_RO_MecanismStulp(TipArticol));
    return poartaManerul && Cota > 0 &&
           (PosLatura == ppSt || PosLatura == ppDr || DeschideriCuManer.contains(FOchi.FFeronerie[0]));
}

// For the current row of the set and its article.
TPlasareSet::TNecesarPrelungiri TPlasareSet::LungimiSubSiPesteManer(TPozitieProfilSDSJ PosLatura, int Cota,
                                                                    int LungimeLatura) const {
    const auto limita = [&](const QString& campArticol, const QString& campSet) {
        const int dinArticol =
            PosLatura == ppSt || PosLatura == ppDr ? CitesteCampInt(FcdsArticole, campArticol, 0) : 0;
        return dinArticol != 0 ? dinArticol : ValoareCampInt(FcdsSet, campSet);
    };
    const int scurt = limita(u"MinFalt"_s, u"MinY"_s), lung = limita(u"MaxFalt"_s, u"MaxY"_s);
    if (lung <= 0) return {};
    if (InaltimeManerArticol(FcdsArticole).Fixa) return {{LungimeLatura - lung, LungimeLatura - scurt}, {}};
    // The half millimetre that an odd length leaves beside a handle in the middle needs no extension.
    const auto panaLa = [](int capat, int falt) { return 2 * capat - falt == 1 ? 0 : capat - falt / 2; };
    const int pesteManer = LungimeLatura - Cota;
    return {{panaLa(pesteManer, lung), panaLa(pesteManer, scurt)}, {panaLa(Cota, lung), panaLa(Cota, scurt)}};
}

// ---- Extensions ----

// For the espagnolette just written, or the false-mullion mechanism: it reaches as far as the espagnolette beside it, which
// was written before.
void TPlasareSet::AdaugaPrelungirile(const TRandSet& Rand) {
    if (!ArticolCuCotaManer(FInaltimeManerGasita, Rand.TipArticol, true, Rand.PosLatura) ||
        CitesteCampText(FcdsSet, u"PrelungiriCremon"_s).isEmpty())
        return;
    const TNecesarPrelungiri necesar = LungimiSubSiPesteManer(Rand.PosLatura, FInaltimeManerGasita, Rand.FFH);
    const int ordine = ValoareCampInt(*FOchi.FcdsSetFer, u"OrdinePozitionare"_s);
    if (necesar.Sus.Min > 0) AdaugaPrelungiriCremon(Rand, true, necesar.Sus, ordine);
    if (necesar.Jos.Min > 0) AdaugaPrelungiriCremon(Rand, false, necesar.Jos, ordine);
}

// The pieces are positioned before their espagnolette, from the end of the sash towards it.
void TPlasareSet::AdaugaPrelungiriCremon(const TRandSet& Rand, bool Sus, TNecesarPrelungire Necesar,
                                         int OrdinePozitionare) {
    const std::vector<TPrelungire> alese = CombinatiePrelungiri(PrelungiriPosibile(Sus), Necesar.Min, Necesar.Max);
    double total = 0, totalMinim = 0;
    for (auto piesa = alese.rbegin(); piesa != alese.rend(); ++piesa) {
        AdaugaRandPrelungire(Rand, Sus, *piesa, --OrdinePozitionare);
        total += piesa->Lung;
        totalMinim += piesa->LungMinSauLung();
    }
    if (total >= Necesar.Min && totalMinim <= Necesar.Max) return;
    const auto numar = [this](double v) { return FormatFloat(u"0.#"_s, v, FOchi.FVarNV->AFormatSettings); };
    AdaugaMesaj(DenumireFereastra(false) + u": "_s +
                FormateazaMesaj(FRS->rsLungPrelXLaMecanismXInAfaraDomeniuluiX,
                                {numar(total), ValoareCampText(FcdsSet, u"Cod_Mag"_s),
                                 numar(Necesar.Min) + u"..."_s + numar(Necesar.Max)}));
}

// The pieces that the set's row offers, the longest first.
std::vector<TPrelungire> TPlasareSet::PrelungiriPosibile(bool Sus) {
    QStringList coduri;
    if (Sus) coduri = RanduriInListaStringuri(CitesteCampText(FcdsSet, u"PrelungiriSusCremon"_s));
    if (coduri.isEmpty()) coduri = RanduriInListaStringuri(CitesteCampText(FcdsSet, u"PrelungiriCremon"_s));

    std::vector<TPrelungire> piese;
    for (const QString& cod : coduri) {
        if (!CautaArticol(FcdsArticole, cod)) {
            AdaugaMesaj(FormateazaMesaj(FRS->rsArticolFeronerieInexistent, {cod}));
            continue;
        }
        const double lungime = CitesteCampFloat(FcdsArticole, u"Lungime"_s, 0);
        if (lungime <= 0) {
            AdaugaMesaj(FormateazaMesaj(FRS->rsArticolFeronerieFaraLungime, {cod}));
            continue;
        }
        const auto loc = std::ranges::find_if(piese, [&](const TPrelungire& p) { return p.Lung <= lungime; });
        piese.insert(loc, {cod, lungime, std::min(lungime, CitesteCampFloat(FcdsArticole, u"LungimeMin"_s, 0))});
    }
    return piese;
}

void TPlasareSet::AdaugaRandPrelungire(const TRandSet& Rand, bool Sus, const TPrelungire& Prelungire,
                                       int OrdinePozitionare) {
    CautaArticol(FcdsArticole, Prelungire.Cod);
    IncepeRandul(Rand, BlocatoriiArticolului(Rand, true, Sus));
    TDataSet& nou = *FOchi.FcdsSetFer;
    nou.FieldByName(u"Referinta"_s).SetAsString(Sus ? u"SusStLeg"_s : u"JosDrLeg"_s);
    nou.FieldByName(u"IntExt"_s).SetAsString(u""_s);
    nou.FieldByName(u"OrdinePozitionare"_s).SetAsInteger(OrdinePozitionare);
    if (Prelungire.LungFixa > 0) nou.FieldByName(u"LungimeStabilita"_s).SetAsInteger(Prelungire.LungFixa);
    IncheieRandul();
}
