// Filter texts over the profile table of a series: by kind, by what may be offered, by sub-series.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/localdb/settings/SetariNV.h"
#include "platform/base/TextRules.h"
#include "platform/data/Filter.h"

// Builds the WHERE-like conditions as plain text and leaves it to the caller to set them on a
// table; Filtreaza alone does that here. The RO_ methods turn lists of profile kinds into OR
// groups in brackets, so that they can stand beside an AND. The sub-series part reads lines of the
// form "code" or "code,variant": CodSiVarianta splits a line, CautaProfil looks it up and
// CoduriPrezente sorts the lines found into two groups, from which CreazaFiltruExSubSerie builds
// its text. These lookups move the row of the table passed in, so a caller that needs its place
// must keep it.
void Filtreaza(TDataSet& tabel, const QString& filtru) {
    tabel.SetFilter(filtru);
    tabel.SetFiltered(true);
}

// The column name goes in as it stands; the value alone passes through TextInFiltru to become a
// literal.
QString ConditieEgal(const QString& camp, const QString& valoare) { return camp + u'=' + TextInFiltru(valoare); }

// An empty list would leave "IN ()", so CreazaFiltruExSubSerie checks that it has codes before it
// calls this.
QString ConditieIN(const QString& camp, const QStringList& valori) {
    QStringList literale;
    for (const QString& valoare : valori) literale << TextInFiltru(valoare);
    return camp + u" IN ("_s + literale.join(u',') + u')';
}

// A profile with an empty colour category fits every category, so those rows pass beside the ones
// asked for.
QString ConditieCategorieCuloare(const QString& categorie) {
    return u'(' + ConditieEgal(u"CategorieCuloare"_s, categorie) + u" OR CategorieCuloare='')"_s;
}

// Rows without a value pass for both directions; a row marked 'E' or 'I' passes for its own
// direction alone.
QString ConditieIntExt(bool deschidereExterior) {
    return deschidereExterior ? u"(IntExt IS NULL OR IntExt='' OR IntExt='E')"_s
                              : u"(IntExt IS NULL OR IntExt='' OR IntExt='I')"_s;
}

// Splits at the first comma, and what follows stays whole: "A1, B,C" gives code "A1" and variant
// "B,C". AreVarianta records the comma itself, so "A1," asks for an empty variant while "A1" asks
// for no variant in particular.
TCodSiVarianta CodSiVarianta(const QString& linie) {
    return {TrimText(linie.section(u',', 0, 0)).toString(), TrimText(linie.section(u',', 1)).toString(),
            linie.contains(u',')};
}

// Without a variant the code alone decides, so any variant of it in the table counts as found. On
// success the table stays on that row.
bool CautaProfil(TDataSet& profile, const TCodSiVarianta& profil) {
    return profil.AreVarianta ? profile.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta})
                              : profile.Locate(u"Cod_Mag"_s, profil.Cod);
}

namespace {

// "((C='a') OR (C='b'))"
QString FiltruTipuri(const QString& camp, const QString& tipuri, const QString& separator = u" OR "_s) {
    QStringList conditii;
    // Words must be parted by exactly one space: a double space would give an empty word and with
    // it a condition that accepts an empty kind.
    for (const QString& tip : tipuri.split(u' ')) conditii << u'(' + ConditieEgal(camp, tip) + u')';
    // The outer brackets keep the alternatives together when a caller adds an AND.
    return u'(' + conditii.join(separator) + u')';
}

// Shared by RO_FiltruImbinare and RO_FiltruImbinareComplet, so a kind added here reaches both.
const QString TipuriImbinare = u"Imbinare Imbinare90 Imbinare135 ImbinareVar TipImbinare"_s;

// Returns the column that hides a profile from windows of that type; empty when there is none.
QString CampExVizualizare(const QString& tipFerUsa) {
    // The column for "Fereastra" has a shortened name and needs its own case; the two door kinds
    // are appended whole, as in "ExVizualizareUsaBalcon".
    if (tipFerUsa == u"Fereastra") return u"ExVizualizareFer"_s;
    return tipFerUsa == u"Usa" || tipFerUsa == u"UsaBalcon" ? u"ExVizualizare"_s + tipFerUsa : QString();
}

// The lines of a sub-series' list that the profile table holds.
struct TCoduriPrezente {
    QStringList Variante; // a condition for each line with a variant
    QStringList Coduri;   // of the lines without one
};

// Reduces the list to what the table holds, so that the filter names no absent profile. Lines that
// start with "//" are passed over.
TCoduriPrezente CoduriPrezente(TDataSet& profile, const QString& lista) {
    TCoduriPrezente prezente;
    for (const QString& linie : RanduriInListaStringuri(lista)) {
        const TCodSiVarianta profil = CodSiVarianta(linie);
        if (linie.startsWith(u"//") || !CautaProfil(profile, profil)) continue;
        // A variant condition contains an AND without brackets of its own. That is enough between
        // ORs, which bind more loosely, but whoever negates it must add brackets.
        if (profil.AreVarianta)
            prezente.Variante << ConditieEgal(u"Cod_Mag"_s, profil.Cod) + u"AND "_s +
                                     ConditieEgal(u"Varianta"_s, profil.Varianta);
        else
            prezente.Coduri << profil.Cod;
    }
    return prezente;
}

} // namespace

QString TFunctiiNV::RO_FiltruToc(const QString& denCamp) const { return u"(%1='Toc')"_s.arg(denCamp); }
QString TFunctiiNV::RO_FiltruPrag(const QString& denCamp) const {
    // arg() replaces every %1, so one argument fills all three places.
    return u"(%1='Prag' OR %1='PragAuto' OR %1='PragNul')"_s.arg(denCamp);
}
// These five kinds are exactly those of RO_FiltruCcvInterior and RO_FiltruCcvExterior together; a
// new kind has to go both here and in one of those.
QString TFunctiiNV::RO_FiltruCcv(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"Cercevea CerceveaExt CerceveaFaraBg CerceveaExtFaraBg CerceveaInversor"_s);
}
QString TFunctiiNV::RO_FiltruCcvInterior(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"Cercevea CerceveaFaraBg CerceveaInversor"_s);
}
QString TFunctiiNV::RO_FiltruCcvExterior(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"CerceveaExt CerceveaExtFaraBg"_s);
}
QString TFunctiiNV::RO_FiltruCcvBandou(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"CerceveaBandou"_s);
}
QString TFunctiiNV::RO_FiltruCcvInv(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"CerceveaInversor"_s);
}
// Adds "CerceveaBandou", which RO_FiltruCcv leaves out.
QString TFunctiiNV::RO_FiltruCcvGeneral(const QString& denCamp) const {
    return u'(' + RO_FiltruCcv(denCamp) + u" OR "_s + RO_FiltruCcvBandou(denCamp) + u')';
}
// The union of the two lists below: plain "Bandou" is in both, "BandouC" and "BandouFaraBg" in the
// one for Ccv, "BandouT" in the one for Toc.
QString TFunctiiNV::RO_FiltruBandou(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"Bandou BandouC BandouT BandouFaraBg"_s);
}
QString TFunctiiNV::RO_FiltruBandouPtCcv(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"Bandou BandouC BandouFaraBg"_s);
}
QString TFunctiiNV::RO_FiltruBandouPtToc(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"Bandou BandouT"_s);
}
QString TFunctiiNV::RO_FiltruStulp(const QString& denCamp) const { return FiltruTipuri(denCamp, u"Stulp TipStulp"_s); }
QString TFunctiiNV::RO_FiltruOtel(const QString& denCamp) const { return FiltruTipuri(denCamp, u"Otel"_s); }
QString TFunctiiNV::RO_FiltruImbinare(const QString& denCamp) const {
    return FiltruTipuri(denCamp, TipuriImbinare, u"OR "_s);
}
QString TFunctiiNV::RO_FiltruImbinareComplet(const QString& denCamp) const {
    // The added word needs its leading space, since FiltruTipuri splits at spaces.
    return FiltruTipuri(denCamp, TipuriImbinare + u" ElementImbinare"_s, u"OR "_s);
}
QString TFunctiiNV::RO_FiltruSipcaComplet(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"Bagheta PrSupBagheta"_s);
}
QString TFunctiiNV::RO_FiltruLacrimar(const QString& denCamp) const { return FiltruTipuri(denCamp, u"Lacrimar"_s); }
QString TFunctiiNV::RO_FiltruAdausToc(const QString& denCamp) const {
    return FiltruTipuri(denCamp, u"AdausToc TipAdausToc"_s);
}

// ---- What is offered ----

QString TFunctiiNV::FiltruProfileExVizualizare(const QString& tipFerUsaStringRO) const {
    const QString camp = CampExVizualizare(tipFerUsaStringRO);
    // A type without a column of its own is tested against the general ExVizualizare alone.
    const QString vizibil = camp.isEmpty() ? u"(ExVizualizare='')"_s : u"(ExVizualizare='' AND %1='')"_s.arg(camp);
    return CombinaConditiiAND(vizibil, Setari().FiltruZoneOfertare());
}

// Takes no window type and no offer zone into account, unlike FiltruProfileExVizualizare.
QString TFunctiiNV::FiltruProfileImbinare() const {
    return u'(' + RO_FiltruImbinare(u"Tip_Profil"_s) + u" AND ExVizualizare='')"_s;
}

// The same questions for the current row, with the answer reversed: true means hidden. One reason
// is enough, be it the general mark, the mark for the window type or a zone that the settings do
// not accept.
bool TFunctiiNV::ProfileExVizualizare(const TDataSet& cds, const QString& tipFerUsaStringRO) const {
    const QString camp = CampExVizualizare(tipFerUsaStringRO);
    return CitesteCampBool(cds, u"ExVizualizare"_s, false) || (!camp.isEmpty() && CitesteCampBool(cds, camp, false)) ||
           !Setari().ZoneOfertareOK(CitesteCampText(cds, u"ZoneOf"_s));
}

// ---- Sub-series ----

QString TFunctiiNV::CreazaFiltruExSubSerie(TDataSet& cdsPr, const QString& coduriAcceptate,
                                           const QString& coduriExcluse) const {
    // With "B2,V1" and "A1" accepted, "C3" excluded and all three in the table, the text lets
    // through variant V1 of B2 and all variants of A1, and then demands NOT Cod_Mag IN ('C3').
    if (cdsPr.IsEmpty()) return {};
    QStringList conditii;
    if (!TrimText(coduriAcceptate).isEmpty()) {
        auto [alternative, coduri] = CoduriPrezente(cdsPr, coduriAcceptate);
        if (!coduri.isEmpty()) alternative << ConditieIN(u"Cod_Mag"_s, coduri);
        // A blank list sets no limit, but a list with text of which the table holds nothing must
        // let nothing through. Without "(0=1)" it would look like a blank one and admit all
        // profiles.
        conditii << (alternative.isEmpty() ? u"(0=1)"_s : u'(' + alternative.join(u"OR "_s) + u')');
    }
    // value(0) gives an empty text when there is no accepted list either, which means no filter.
    if (TrimText(coduriExcluse).isEmpty()) return conditii.value(0);

    const TCoduriPrezente excluse = CoduriPrezente(cdsPr, coduriExcluse);
    // Each excluded variant becomes a separate NOT, joined by AND, so a row has to escape all of
    // them.
    for (const QString& varianta : excluse.Variante) conditii << u"NOT("_s + varianta + u')';
    if (!excluse.Coduri.isEmpty()) conditii << u"NOT "_s + ConditieIN(u"Cod_Mag"_s, excluse.Coduri);
    return conditii.isEmpty() ? QString() : u'(' + conditii.join(u" AND "_s) + u')';
}

// Compares texts only and needs no table. A line without a variant covers all variants of its
// code; an empty list accepts nothing.
bool TFunctiiNV::ProfilSubSerie(const QStringList& listaPr, const QString& cod, const QString& varianta) const {
    return std::ranges::any_of(listaPr, [&](const QString& linie) {
        const TCodSiVarianta profil = CodSiVarianta(linie);
        return profil.Cod == cod && (!profil.AreVarianta || profil.Varianta == varianta);
    });
}

bool TFunctiiNV::ProfilAcceptatDeSubSerie(const QString& coduriAcceptate, const QString& coduriExcluse,
                                          const QString& cod, const QString& varianta) const {
    return VerificaProfilInSubSerie(coduriAcceptate, coduriExcluse, cod, varianta);
}
