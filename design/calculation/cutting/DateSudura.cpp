// Collects the hinges, bars and glass labels of a ring for the weld list.
#include "design/calculation/cutting/DateSudura.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/RanduriFeronerie.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// The limit holds for each direction apart, because the vertical and the horizontal bars of a ring
// fill separate lists. AdaugaBandoul tests it as it meets the bars, so a third bar with weldable
// ends goes to the unwelded list.
constexpr size_t NrMaximBandouriSudate = 2;

// ---- Hinges ----

bool BalamalePe(TModDeschidere mod, TPozitieProfilSDSJ latura) {
    // Two opening modes count for each upright side, one for the top and one for the bottom. Any
    // other position has no hinges.
    switch (latura) {
    case ppSt: return mod == mdOBS || mod == mdOS;
    case ppDr: return mod == mdOBD || mod == mdOD;
    case ppSus: return mod == mdBSUS;
    case ppJos: return mod == mdBJOS;
    default: return false;
    }
}

const IFunctiiNV& Functii(const TOchi& ochi) { return *ochi.FParinteFereastraUsa->FFunctiiNV; }

// By the opening type of its hardware set.
bool AreBalamalePe(TOchi& ochi, TPozitieProfilSDSJ latura) {
    // The check for EOchiCuCcv comes first, so the hardware set's opening type is asked only of
    // openings that pass it.
    return ochi.EOchiCuCcv() && BalamalePe(Functii(ochi).ModDeschidere_RO(ochi.OpeningType()), latura);
}

// Returns the hinges in use of the opening's sash and of its other leaf.
std::vector<TRandFeronerie> Balamale(TOchi& ochi) {
    // Without configured codes no row could pass the filter below, so the hardware rows are not
    // read at all.
    const QStringList& coduri = ochi.FParinteFereastraUsa->FVarNV->SList_SuduraCodBalamale;
    if (coduri.isEmpty()) return {};
    std::vector<TRandFeronerie> randuri = RanduriFeronerie(ochi.cdsSetFerOchiActiv());
    // Rows of both leaves remain. A caller that wants one leaf must compare CanatInactiv itself,
    // as InfoBalamale does.
    std::erase_if(randuri,
                  [&](const TRandFeronerie& rand) { return rand.Cantitate <= 0 || !coduri.contains(rand.Cod); });
    return randuri;
}

// Returns the code of the first hinge on that side that is measured from the side "referinta"; empty for none.
QString CodBalama(TOchi& ochi, TPozitieProfilSDSJ latura, TPozitieProfilSDSJ referinta) {
    // The reference in a row has meaning only together with the side, so it is translated before
    // it is compared. With several matches the order of the rows decides.
    for (const TRandFeronerie& rand : Balamale(ochi))
        if (Functii(ochi).PozitieLaturaDupaCampulReferintaFero(rand.Referinta, latura, ochi) == referinta)
            return rand.Cod;
    return {};
}

// A hinge on the frame is measured from the start of its side, clockwise; one on a bar from the right or the top.
double CotaBalama(const TRandFeronerie& balama, TRama& rama, TPozitieProfilSDSJ latura, bool peBandou) {
    // Y grows downwards here. Each distance starts at the ring's edge and is lengthened by the
    // C_BuzaBaza of the profile there: with Right 1000, PunctX 900 and C_BuzaBaza 20 it is 120.
    const double dinDreapta = rama.Right() - balama.PunctX + rama.PProfilDr()->C_BuzaBaza;
    const double deSus = balama.PunctY - rama.Top() + rama.PProfilSus()->C_BuzaBaza;
    if (peBandou) return latura == ppSus || latura == ppJos ? dinDreapta : deSus;

    // Clockwise, the right side starts at the top, the bottom at the right, the left at the bottom
    // and the top at the left. For the left side, Bottom 1400, PunctY 1200, C_BuzaBaza 15 and
    // CotaImbSt 5 give 1400 - 1200 + 15 - 5 = 210. The last subtraction is for the frame only; a
    // bar has returned before it.
    double cota = latura == ppJos ? dinDreapta : deSus;
    if (latura == ppSus) cota = balama.PunctX - rama.Left() + rama.PProfilSt()->C_BuzaBaza;
    if (latura == ppSt) cota = rama.Bottom() - balama.PunctY + rama.PProfilJos()->C_BuzaBaza;
    return cota - rama.ProfilLatura(latura).CotaImbSt;
}

// Appends the hinges that the opening's sash has on that side.
void InfoBalamale(TListeBalamale& liste, TOchi& ochi, TPozitieProfilSDSJ latura, const QString& separator,
                  bool peBandou) {
    if (!AreBalamalePe(ochi, latura)) return;
    const IFunctiiNV& functii = Functii(ochi);
    const TProfil* profil = ochi.PProfilLatura(latura);
    for (const TRandFeronerie& balama : Balamale(ochi)) {
        // The rows cover both leaves, so those of the other leaf are passed over here.
        if (balama.CanatInactiv != ochi.Inactiv()) continue;
        const TPozitieProfilSDSJ referinta =
            functii.PozitieLaturaDupaCampulReferintaFero(balama.Referinta, latura, ochi);
        const double cota = CotaBalama(balama, *ochi.RamaInCareEste(), latura, peBandou);
        // Each hinge adds one entry to all five lists, so that entries at the same place belong
        // together. A missing profile is written as -1 for that reason; leaving it out would shift
        // the ids after it.
        AdaugaCuSeparator(liste.PozLat, functii.PozitieProfilRO(latura), separator);
        AdaugaCuSeparator(liste.PozRef, functii.PozitieProfilRO(referinta), separator);
        AdaugaCuSeparator(liste.Cod, balama.Cod, separator);
        AdaugaCuSeparator(liste.Cota, FloatInText(RotunjesteLa(-2, cota)), separator);
        AdaugaCuSeparator(liste.IDUnicProfil, QString::number(profil ? profil->IDUnicProfil : -1), separator);
    }
}

// A corner without a code keeps its place among the codes.
void AdaugaColtul(TBalamaleLaColturi& colturi, const QString& colt, const QString& cod) {
    // The corner names decide on the comma for both texts, because the first code may be empty.
    // "StSus" without a code, then "StJos" with "B1", give "StSus,StJos" and ",B1".
    const QString separator = colturi.Balamale.isEmpty() ? QString() : u","_s;
    colturi.Balamale += separator + colt;
    colturi.Coduri += separator + cod;
}

bool AtingeRama(TOchi& ochi, TRama& rama, TPozitieProfilSDSJ latura) {
    // The outer opening of the ring has the ring's own profiles on its sides. An equal profile id
    // therefore means that this opening reaches the ring on that side and does not end at a bar.
    return ochi.PrLat_IDUnicProfil(latura) == rama.FOchi->PrLat_IDUnicProfil(latura);
}

// The machine numbers a side's corners clockwise: 1 the first, 2 the second, 3 both.
void AdaugaColturileTocului(TBalamaleToc& balamale, TOchi& ochi, TRama& toc, TPozitieProfilSDSJ latura) {
    // A corner hinge is one on this upright side that is measured from the top or from the bottom.
    const QString codSus = CodBalama(ochi, latura, ppSus), codJos = CodBalama(ochi, latura, ppJos);
    const bool sus = AtingeRama(ochi, toc, ppSus), jos = AtingeRama(ochi, toc, ppJos);
    if ((codSus.isEmpty() && codJos.isEmpty()) || (!sus && !jos)) return;
    // The left side runs upwards when read clockwise, so its bottom corner counts 1 and its top
    // corner 2; on the right side it is the reverse. An opening that reaches both corners gives 3.
    if (latura == ppSt)
        balamale.TipSt = jos + 2 * sus;
    else
        balamale.TipDr = sus + 2 * jos;
    const QString parte = Functii(ochi).PozitieProfilRO(latura);
    if (sus) AdaugaColtul(balamale.LaColturi, parte + u"Sus"_s, codSus);
    if (jos) AdaugaColtul(balamale.LaColturi, parte + u"Jos"_s, codJos);
}

// ---- Bars ----

// One face of a bar: the openings on it, and how the corner hinges of their sashes are found and named.
struct TFataBandou {
    // Pointers to members let the same functions serve both directions and both faces. Ochi yields
    // the one opening whose corners are examined, Ochiuri all openings whose hinges are listed.
    TOchi* (TFereastraUsa::*Ochi)(int) const;
    std::vector<TOchi*> (TFereastraUsa::*Ochiuri)(int) const;
    TPozitieProfilSDSJ Latura; // of those openings, along the bar
    struct TColt {
        // Yields the ring at that corner of the opening, or null. Its parent opening is the one
        // asked for the hinge.
        TRama* (TOchi::*Ccv)();
        TPozitieProfilSDSJ Referinta;
        const char16_t* Nume;
    } Colturi[2];
};
using TFeteBandou = std::array<TFataBandou, 2>;

// The openings left of the bar touch it with their right side, and the reverse. The order of the
// two faces matters, since BalamaleleBandoului reads them by index.
const TFeteBandou FeteVerticale{
    {{&TFereastraUsa::OchiStBandou,
      &TFereastraUsa::OchiuriStBandou,
      ppDr,
      {{&TOchi::RamaColtSusDr, ppSus, u"StSus"}, {&TOchi::RamaColtJosDr, ppJos, u"StJos"}}},
     {&TFereastraUsa::OchiDrBandou,
      &TFereastraUsa::OchiuriDrBandou,
      ppSt,
      {{&TOchi::RamaColtSusSt, ppSus, u"DrSus"}, {&TOchi::RamaColtJosSt, ppJos, u"DrJos"}}}}};
// Horizontal bars use the same four corner names: the upper face takes those with "St", the lower
// those with "Dr", the left end "Sus" and the right end "Jos".
const TFeteBandou FeteOrizontale{
    {{&TFereastraUsa::OchiSusBandou,
      &TFereastraUsa::OchiuriSusBandou,
      ppJos,
      {{&TOchi::RamaColtJosSt, ppSt, u"StSus"}, {&TOchi::RamaColtJosDr, ppDr, u"StJos"}}},
     {&TFereastraUsa::OchiJosBandou,
      &TFereastraUsa::OchiuriJosBandou,
      ppSus,
      {{&TOchi::RamaColtSusSt, ppSt, u"DrSus"}, {&TOchi::RamaColtSusDr, ppDr, u"DrJos"}}}}};

// Goes through the two ends of each face in table order. Unlike on the frame, a corner without a
// hinge code is left out, so the list of codes has no gaps.
TBalamaleLaColturi ColturileBandoului(const TFereastraUsa& fer, int id, const TFeteBandou& fete) {
    TBalamaleLaColturi colturi;
    for (const TFataBandou& fata : fete) {
        TOchi* alaturat = (fer.*fata.Ochi)(id);
        for (const TFataBandou::TColt& colt : fata.Colturi) {
            const TRama* ccv = alaturat ? (alaturat->*colt.Ccv)() : nullptr;
            // The ring is tested for null before its parent opening is used. The side is judged
            // here by the opening's own FModDeschidere, not by its hardware set.
            if (!ccv || !BalamalePe(ccv->FParinteOchi->FModDeschidere, fata.Latura)) continue;
            const QString cod = CodBalama(*ccv->FParinteOchi, fata.Latura, colt.Referinta);
            if (!cod.isEmpty()) AdaugaColtul(colturi, QString::fromUtf16(colt.Nume), cod);
        }
    }
    return colturi;
}

// Those of the right or lower face come first.
TListeBalamale BalamaleleBandoului(const TFereastraUsa& fer, int id, const TFeteBandou& fete,
                                   const QString& separator) {
    TListeBalamale liste;
    for (const TFataBandou& fata : {fete[1], fete[0]})
        for (TOchi* ochi : (fer.*fata.Ochiuri)(id)) InfoBalamale(liste, *ochi, fata.Latura, separator, true);
    return liste;
}

// By the fastening kinds of its two ends.
bool SeSudeaza(const TProfil& bandou, const TVariabile_NV& masina) {
    // Except in the last case both ends must be of the same kind. Kind 3 also needs rule 5, and
    // with the machine's one-side setting a first end of kind 11 is enough whatever the second is.
    const auto ambele = [&](int tip) { return bandou.TipPrindere1 == tip && bandou.TipPrindere2 == tip; };
    return (ambele(3) && bandou.UltimaRegulaPrindereBandou == 5) || ambele(10) || ambele(11) ||
           (bandou.TipPrindere1 == 11 && masina.BndSiDoarPeOParte_SuduraX);
}

void AdaugaBandoul(TBandouriSudura& bandouri, TRama& rama, TOchi& ochi, int index, bool vertical) {
    const TFereastraUsa& fer = *rama.FParinteFereastraUsa;
    // The axis is used without a null test, so the caller must have checked that this index has
    // one.
    const TImpartLat& axa = *ochi.PImpartLatNereg(index);
    const int id = axa.Profil.IDUnicProfil;
    TBandouSudura bandou{axa.Profil.Cod, vertical ? axa.X1 - rama.Left() : axa.Y1 - rama.Top(),
                         ochi.LungAproxBandou(index), id};
    // Only in the window's frame does the place include the C_BuzaBaza of the starting profile: X1
    // 620, Left 20 and C_BuzaBaza 15 give 615, in other rings 600.
    if (&rama == fer.Toc()) bandou.Cota += (vertical ? rama.PProfilSt() : rama.PProfilSus())->C_BuzaBaza;

    // A bar counts as whole only if its opening reaches the ring at both ends of the bar. One that
    // ends at another bar is listed as unwelded.
    const bool intreg =
        AtingeRama(ochi, rama, vertical ? ppSus : ppSt) && AtingeRama(ochi, rama, vertical ? ppJos : ppDr);
    const bool sudat = intreg && SeSudeaza(axa.Profil, *fer.FVarNV) && bandouri.Sudate.size() < NrMaximBandouriSudate;
    const TFeteBandou& fete = vertical ? FeteVerticale : FeteOrizontale;
    // The hinges depend on the decision above: corners are collected for a welded bar only, and
    // its lists are joined by commas, those of the others by semicolons.
    if (!fer.FVarNV->SList_SuduraCodBalamale.isEmpty()) {
        if (sudat) bandou.LaColturi = ColturileBandoului(fer, id, fete);
        bandou.Toate = BalamaleleBandoului(fer, id, fete, sudat ? u","_s : u";"_s);
    }
    std::vector<TBandouSudura>& lista = sudat ? bandouri.Sudate : bandouri.Nesudate;
    // Inserting behind equal places keeps the list sorted and leaves bars at the same place in the
    // order in which they were met.
    lista.insert(std::ranges::upper_bound(lista, bandou.Cota, {}, &TBandouSudura::Cota), bandou);
}

// ---- Glass ----

QString TextTermopan(TOchi& ochi, int nrBucata) {
    TDataSet& tipuri = ochi.FNVEng->TabConsDeb()->cdsTipuriUmplutura;
    // A successful search leaves the table on the row from which the kind is then read. Glass that
    // is not found gets kind 0.
    const int tip = Cauta(&tipuri, u"Denumire"_s, {ochi.DenTermopan()}) ? CitesteCampInt(tipuri, u"Tip"_s, 0) : 0;
    const TDimensiuniOchi geam = ochi.DeterminaDimensiuniCotaGeam();
    return QStringList{QString::number(RotunjesteLaIntreg(geam.Width)),
                       QString::number(RotunjesteLaIntreg(geam.Height)),
                       QString::number(ochi.FGrosimeTermopanDinConsum),
                       ochi.CodBareUmplutura(nrBucata),
                       QString::number(tip),
                       QString::number(ochi.NrUmplutura())}
        .join(u';');
}

} // namespace

TBalamaleToc BalamalePeToc(TRama& Toc) {
    TBalamaleToc balamale;
    // A ring whose top profile has no positive id yields empty lists and zero corner types.
    if (Toc.PProfilSus()->IDUnicProfil <= 0) return balamale;
    for (TOchi* ochi : Toc.FParinteFereastraUsa->FOchiuri)
        for (const TPozitieProfilSDSJ latura : {ppSt, ppDr, ppSus, ppJos}) {
            // An opening may have hinges on a side that lies on a bar; those belong to
            // BandouriPentruSudura and are passed over here.
            if (!AreBalamalePe(*ochi, latura) || !AtingeRama(*ochi, Toc, latura)) continue;
            // Corners are kept for the upright sides only. Hinges at the top and bottom appear
            // just in the full list.
            if (latura == ppSt || latura == ppDr) AdaugaColturileTocului(balamale, *ochi, Toc, latura);
            InfoBalamale(balamale.Toate, *ochi, latura, u","_s, false);
        }
    return balamale;
}

TBandouriRama BandouriPentruSudura(TRama& Rama) {
    TBandouriRama bandouri;
    for (TOchi* ochi : Rama.FParinteFereastraUsa->FOchiuri) {
        // Only divided rectangular openings directly in this ring are taken, so bars within a sash
        // come with the call for the sash's ring.
        if (!ochi->EOchiImpartit() || ochi->RamaInCareEste() != &Rama || !ochi->EsteDreptunghi()) continue;
        for (int index = 0; index < ochi->NumarBandouri(); ++index) {
            const TImpartLat* axa = ochi->PImpartLatNereg(index);
            // This null test also covers AdaugaBandoul, which fetches the same axis again.
            if (!axa || Functii(*ochi).RO_ProfilStulp(axa->Profil.TipProfilConsDeb)) continue;
            // A bar that is neither strictly vertical nor strictly horizontal goes into no list.
            const TPozitieProfil directie = axa->PozitieStrictaProfilOV();
            if (directie == ppVERTICAL) AdaugaBandoul(bandouri.Verticale, Rama, *ochi, index, true);
            if (directie == ppORIZONTAL) AdaugaBandoul(bandouri.Orizontale, Rama, *ochi, index, false);
        }
    }
    return bandouri;
}

QString TermopanePentruSudura(TFereastraUsa& Fer, const TRama* Rama, int NrBucata) {
    QStringList etichete;
    // A null ring admits the openings of all rings; the glass must still have a size above zero.
    for (TOchi* ochi : Fer.FOchiuri)
        if ((!Rama || ochi->RamaInCareEste() == Rama) && ochi->EOchiCuGeamDimPeste0mm())
            etichete += TextTermopan(*ochi, NrBucata);
    return etichete.join(u"\r\n"_s);
}
