// The lists from which a user chooses a profile: for a bar, for a sash and its drip profile, in place of another one. Each
// is the series' profile table under a filter, standing on the best default.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/TextRules.h"
#include "platform/data/Filter.h"

#include <QScopeGuard>

// Runs several moves of the cursor so that the outside sees one: controls are locked and the
// table's scroll handler is set aside, then called once at the end. When the moves throw, the
// handler is put back but not called.
void CaOSinguraMiscare(TDataSet& tabel, const std::function<void()>& miscari) {
    const TControlsLock controale(tabel);
    {
        // The inner block ends before the handler is called, so the guard has put it back by then,
        // also after an exception.
        const auto inapoi =
            qScopeGuard([&tabel, handler = std::exchange(tabel.AfterScroll, {})] { tabel.AfterScroll = handler; });
        miscari();
    }
    if (const auto handler = tabel.AfterScroll) handler(tabel);
}

namespace {

const QString Cod_Mag = u"Cod_Mag"_s, Tip_Profil = u"Tip_Profil"_s, SI = u" AND "_s;

// The brackets are needed because AND binds tighter than OR in the filters that these conditions
// join. The list must not be empty, or "()" would result.
QString Oricare(const QStringList& conditii) { return u'(' + conditii.join(u" OR "_s) + u')'; }

// The variant counts as given even when it is empty, so the search means this very row and not the
// code's default variant.
TCodSiVarianta ProfilulCurent(const TDataSet& lista) {
    return {ValoareCampText(lista, Cod_Mag), ValoareCampText(lista, u"Varianta"_s), true};
}

// Filters the list, and then narrows it to what the sub-series takes of it.
void FiltreazaCuSubSerie(const TFunctiiNV& functii, TDataSet& lista, const QString& filtru, const QString& acceptate,
                         const QString& excluse) {
    // The first filter has to be in place before the sub-series condition is made, since that is
    // worked out from the list itself. The second one appends to the text with a bare AND, so the
    // filter passed in must not have an OR outside brackets.
    Filtreaza(lista, filtru);
    if (acceptate.isEmpty() && excluse.isEmpty()) return;
    if (const QString subSerie = functii.CreazaFiltruExSubSerie(lista, acceptate, excluse); !subSerie.isEmpty())
        Filtreaza(lista, filtru + SI + subSerie);
}

// Without a variant the code's default one is meant.
bool CautaCuVariantaImplicita(TDataSet& profile, const TCodSiVarianta& profil) {
    // When no variant is marked as default, the plain search by code still gets its chance.
    return (!profil.AreVarianta && profile.Locate(u"Cod_Mag;VariantaImplicita"_s, {profil.Cod, true})) ||
           CautaProfil(profile, profil);
}

// Stands in the list on the first equivalent of a profile that the list itself lacks.
bool CautaSimilar(TDataSet& toate, const TCodSiVarianta& profil, TDataSet& lista) {
    // The profile may be hidden by the filter of the full table, so that is switched off, and it
    // stays off afterwards.
    toate.SetFiltered(false);
    if (!CautaCuVariantaImplicita(toate, profil)) return false;
    // The order of the lines is the order of preference: with equivalents A, B and C of which the
    // list has B and C, the cursor stops on B.
    return std::ranges::any_of(RanduriInListaStringuri(CitesteCampText(toate, u"CoduriSimilare"_s)),
                               [&](const QString& linie) { return CautaProfil(lista, CodSiVarianta(linie)); });
}

// Gives the profile kinds that may divide an opening, depending on whether it lies in the frame or
// in a sash.
QStringList TipuriDeImpartire(const TFiltruProfilImpartire& date, bool inToc) {
    if (!inToc) {
        // A surrounding profile of one of these kinds allows only a bar of the matching kind.
        const QStringList faraBagheta = {u"CerceveaFaraBg"_s, u"CerceveaExtFaraBg"_s, u"BandouFaraBg"_s};
        if (faraBagheta.contains(date.TipPrOchi)) return {u"BandouFaraBg"_s};
        return {u"Bandou"_s, u"BandouC"_s, u"SprosT"_s, u"SprosT_C"_s};
    }
    QStringList tipuri = {u"Bandou"_s, u"TipBandou"_s};
    // These two kinds drop out when the division is grouped with a sash in the frame.
    if (!date.swImpartireGrupataInTocCuCcv) tipuri << u"BandouT"_s << u"SprosT"_s;
    if (!date.swFaraStulp) tipuri << u"Stulp"_s << u"TipStulp"_s;
    return tipuri;
}

// The setting's name is put together from the window type: an outward "Fereastra" reads
// "CodCerceveaExtFer" and, when that is empty, "CodCerceveaFer".
QString CerceveaImplicita(const TDataSet& setariSerie, const QString& tipFerUsa, bool interior) {
    const QString sufix = tipFerUsa == u"Fereastra" ? u"Fer"_s : tipFerUsa;
    // Other window types have no default sash, so the choice then rests on the current profile
    // alone.
    if (tipFerUsa != u"Fereastra" && tipFerUsa != u"Usa" && tipFerUsa != u"UsaBalcon") return {};
    const QString exterioara = interior ? QString() : CitesteCampText(setariSerie, u"CodCerceveaExt"_s + sufix);
    return exterioara.isEmpty() ? ValoareCampText(setariSerie, u"CodCercevea"_s + sufix) : exterioara;
}

// The kinds that may take the profile's place; empty for any.
QString FiltruTipInlocuitor(const TFunctiiNV& f, const TValoriSetari& setari, const QString& tip, TRama* rama,
                            TOchi* ochi, bool strict) {
    const QString toc = f.RO_FiltruToc(Tip_Profil), prag = f.RO_FiltruPrag(Tip_Profil),
                  stulp = f.RO_FiltruStulp(Tip_Profil);
    // Without an opening the bar is treated as one in the frame.
    const QString bandou =
        !ochi || ochi->EOchiInToc() ? f.RO_FiltruBandouPtToc(Tip_Profil) : f.RO_FiltruBandouPtCcv(Tip_Profil);
    if (f.RO_ProfilBandou(tip) || f.RO_ProfilStulp(tip)) {
        // A loose choice lets a bar and a "Stulp" profile replace each other; a strict one keeps
        // to the profile's own kind.
        if (!strict) return Oricare({bandou, stulp});
        return f.RO_ProfilBandou(tip) ? bandou : stulp;
    }
    if (f.RO_ProfilToc(tip) || f.RO_ProfilPrag(tip)) {
        // Frame and threshold are interchangeable only when the setting allows it and the choice
        // is not strict.
        if (setari.SetariDiverse_cbxPermiteSchimbTocPrag && !strict) return Oricare({toc, prag});
        return Oricare({f.RO_ProfilToc(tip) ? toc : prag});
    }
    // Only a ring that lies in an opening is a sash; the frame's own ring has no parent opening.
    if (rama && rama->FParinteOchi) {
        QString cercevea = f.RO_FiltruCcv(Tip_Profil);
        // Unless the setting allows the exchange, a sash keeps its opening direction, and a strict
        // choice ignores that setting.
        if (strict || !setari.SetariDiverse_cbxPermiteSchimbCcvIntExt)
            cercevea =
                rama->DeschidereInterior() ? f.RO_FiltruCcvInterior(Tip_Profil) : f.RO_FiltruCcvExterior(Tip_Profil);
        return Oricare({cercevea, f.RO_FiltruCcvBandou(Tip_Profil)});
    }
    const QStringList alteBare = {u"SprosT"_s, u"SprosT_C"_s, u"TipBandou"_s};
    // An empty condition leaves every kind in the list, so the caller's other conditions alone
    // decide.
    if (!ochi || !alteBare.contains(tip)) return {};
    QStringList tipuri = {bandou, stulp};
    for (const QString& bara : alteBare) tipuri << u'(' + ConditieEgal(Tip_Profil, bara) + u')';
    return Oricare(tipuri);
}

// A ring keeps one total width all around; only its threshold may differ.
QString FiltruAceeasiCota(const TFunctiiNV& f, const TLatura& latura, bool inCcv) {
    const TLatura* referinta = &latura;
    // In the frame the size is taken from the next side to the right that has a frame profile. The
    // walk stops at the starting side when there is no other, so it always ends. A sash side is
    // its own reference.
    if (!inCcv) do
            referinta = referinta->FLDr;
        while (referinta != &latura && !f.RO_ProfilToc(referinta->FProfil.TipProfilConsDeb));
    // A threshold as reference says nothing about the ring's width, so there is no restriction.
    if (f.RO_ProfilPrag(referinta->FProfil.TipProfilConsDeb)) return {};
    const QString cota = u"C_Total="_s + NumarInFiltru(referinta->FProfil.C_Total);
    // A side that is not a threshold must match exactly: a reference of 70 admits only profiles of
    // 70.
    if (!f.RO_ProfilPrag(latura.FProfil.TipProfilConsDeb)) return cota;
    // A threshold side also admits thresholds of any width. Where TipProfilConsDeb is empty, the
    // kind in Tip_Profil decides instead.
    return cota + u" OR "_s + f.RO_FiltruPrag(u"TipProfilConsDeb"_s) +
           u" OR ((TipProfilConsDeb='' OR TipProfilConsDeb IS NULL) AND "_s + f.RO_FiltruPrag(Tip_Profil) + u')';
}

} // namespace

// Tries in turn the current profile, an equivalent of it, the default and an equivalent of that,
// and stops on the first that the final list has. Returns false when none is there. Looking for
// equivalents switches off the filter of the full table.
bool TFunctiiNV::SeteazaProfilulImplicit(TDataSet& cdsProfile, TDataSet& cdsFinal, const QString& codImpl,
                                         const QString& codCurent, const QString& variantaCurenta) const {
    // With no code to look for, the list simply stands on its first row, and false tells that this
    // is no real match.
    if (codImpl.isEmpty() && codCurent.isEmpty()) {
        cdsFinal.First();
        return false;
    }
    // In the list itself the current code is sought by its default variant; the current variant is
    // used only to find the equivalents.
    if (!codCurent.isEmpty() && (CautaCuVariantaImplicita(cdsFinal, {codCurent, {}, false}) ||
                                 CautaSimilar(cdsProfile, {codCurent, variantaCurenta, true}, cdsFinal)))
        return true;
    TCodSiVarianta implicit = CodSiVarianta(codImpl);
    // A comma inside the code is kept as this entity in the settings and is turned back only after
    // code and variant have been separated.
    implicit.Cod.replace(u"&#44;"_s, u","_s);
    // A default written without a variant means the code's default variant.
    implicit.AreVarianta = !implicit.Varianta.isEmpty();
    return CautaCuVariantaImplicita(cdsFinal, implicit) || CautaSimilar(cdsProfile, implicit, cdsFinal);
}

// ---- Bars ----

void TFunctiiNV::Impartire_SeteazaFiltruProfil(const TFiltruProfilImpartire& date) {
    TDataSet& lista = *date.cdsPrBnd;
    // Read before filtering, which can move the cursor off the user's choice. In the initial
    // settings there is no choice to keep.
    const TCodSiVarianta curent = date.InSetariInitiale ? TCodSiVarianta() : ProfilulCurent(lista);
    const bool inToc = !date.OchiImp || date.OchiImp->EOchiInToc();
    const QString filtru = ConditieIN(Tip_Profil, TipuriDeImpartire(date, inToc)) + SI + u'(' +
                           FiltruProfileExVizualizare(date.FerUsa->FTip) + u')' + SI +
                           ConditieCategorieCuloare(date.CatCul) + SI +
                           ConditieIntExt(date.FerUsa->EsteCuDeshidereExt());

    // Filtering and searching move the cursor many times; whoever listens to the list learns only
    // of the final row.
    CaOSinguraMiscare(lista, [&] {
        FiltreazaCuSubSerie(*this, lista, filtru, date.CoduriProfileAcceptate, date.CoduriProfileExcluse);
        const bool stulp = date.TipPrImplicit == TTipPrImplicitImpartire::Stulp;
        // The default comes from CodStulp, CodBandou or CodBandouCcv, according to the kind asked
        // for and the place of the opening.
        const QString camp = stulp ? u"CodStulp"_s : inToc ? u"CodBandou"_s : u"CodBandouCcv"_s;
        const TDataSet& setari = *date.cdsSetariSeriiPr;
        SeteazaProfilulImplicit(*date.cdsPr, lista, ValoareCampText(setari, camp), curent.Cod, curent.Varianta);
        // The steel list is optional and has its own default, for instance in CodBandou_Otel. It
        // keeps no earlier choice of the user.
        if (date.cdsPrOtel && date.cdsPrOtel->Active())
            SeteazaProfilulImplicit(*date.cdsPr, *date.cdsPrOtel, CitesteCampText(setari, camp + u"_Otel"_s), {}, {});

        const QString tip = ValoareCampText(lista, Tip_Profil);
        // The row reached may be of a kind that does not suit. For a "Stulp" only that kind will
        // do, while for a bar both are accepted.
        if (RO_ProfilStulp(tip) || (!stulp && RO_ProfilBandou(tip))) return;
        const QStringList preferate =
            stulp ? QStringList{u"Stulp"_s} : QStringList{u"Bandou"_s, u"BandouT"_s, u"BandouC"_s, u"TipBandou"_s};
        // The first preferred kind that is present wins; when none is, the search for the default
        // has the last word.
        for (const QString& preferat : preferate)
            if (lista.Locate(Tip_Profil, preferat)) return;
    });
}

// ---- Sashes and drip profiles ----

void TFunctiiNV::Ccv_SeteazaFiltruProfil(const TFiltruProfilCcv& date) {
    TDataSet& cercevele = *date.cdsCercevea;
    // As with the bars, the current sash must be read before the filter moves the cursor.
    const TCodSiVarianta curenta = date.InSetariInitiale ? TCodSiVarianta() : ProfilulCurent(cercevele);
    // The condition that is always true keeps the joined filter valid when visibility is not to be
    // checked.
    const QString vizibil = date.AplicaExVizualizare ? FiltruProfileExVizualizare(date.TipFerUsa) : u"(1=1)"_s;
    const auto deTipul = [&](const QStringList& tipuri) {
        return ConditieIN(Tip_Profil, tipuri) + SI + u'(' + vizibil + u')' + SI + ConditieCategorieCuloare(date.CatCul);
    };
    const QString tip = date.swCcvInt ? u"Cercevea"_s : u"CerceveaExt"_s;
    // Without a window the direction counts as not outward.
    const QString directie = ConditieIntExt(date.FerUsa && date.FerUsa->EsteCuDeshidereExt());

    // The list takes both the plain kind and its "FaraBg" form: for an outer sash "CerceveaExt"
    // and "CerceveaExtFaraBg".
    FiltreazaCuSubSerie(*this, cercevele, deTipul({tip, tip + u"FaraBg"_s}) + SI + directie,
                        date.CoduriProfileAcceptate, date.CoduriProfileExcluse);
    // The bottom bar follows the sub-series but not the opening direction, and the drip profile
    // below follows neither.
    if (date.cdsBandouJos)
        FiltreazaCuSubSerie(*this, *date.cdsBandouJos, deTipul({u"CerceveaBandou"_s}), date.CoduriProfileAcceptate,
                            date.CoduriProfileExcluse);
    if (date.cdsLacrimar) Filtreaza(*date.cdsLacrimar, deTipul({u"Lacrimar"_s}));
    SeteazaProfilulImplicit(*date.cdsPr, cercevele,
                            CerceveaImplicita(*date.cdsSetariSeriiPr, date.TipFerUsa, date.swCcvInt), curenta.Cod,
                            curenta.Varianta);
}

// Filters the drip profiles that suit both the sash and the profile under it, then stands on the
// sash's default. The flag tells whether the drip profile should be ticked. The result is false
// only when a default is required and the list has none of them.
bool TFunctiiNV::Ccv_SeteazaTabelLacrimarDupaCcv(TOchi& ochiToc, TDataSet& cdsProfile, const TDataSet* cdsCercevea,
                                                 TDataSet& cdsLacrimar, TDataSet& cdsCulori,
                                                 const QString& culoareBazaCcv, const QString& tipFerUsa,
                                                 bool& profilLacrimarChecked) const {
    const QString campAcceptate = u"CoduriLacrimareAcceptate"_s, campCategorie = u"CategorieCuloare"_s;
    const QString codSiCategorie = u"Cod_Mag;CategorieCuloare"_s;
    profilLacrimarChecked = false;
    const auto alCercevelei = [&](const QString& camp) {
        // Without a sash table all its settings read as empty, so there is no default and no list
        // of accepted codes from it.
        return cdsCercevea ? CitesteCampText(*cdsCercevea, camp) : QString();
    };
    const QStringList implicite = RanduriInListaStringuri(alCercevelei(u"CodLacrimar"_s));
    const QString categorieLacrimar = alCercevelei(u"CatCulLacrimar"_s),
                  praguri = alCercevelei(u"Lacrimar_CoduriPrag"_s);
    // Drip profiles without a colour category always suit, next to those of the sash's category.
    QStringList categorii = {alCercevelei(campCategorie), u""_s}, acceptate = {alCercevelei(campAcceptate)};

    const TProfil& jos = *ochiToc.PProfilJos();
    // The profile is sought by its variant first and by its colour category after that; its own
    // accepted codes then narrow the list further.
    if (CautaProfil(cdsProfile, {jos.Cod, jos.Varianta, true}) ||
        cdsProfile.Locate(codSiCategorie, {jos.Cod, jos.CulBaza.CategorieCuloare}))
        acceptate << CitesteCampText(cdsProfile, campAcceptate);
    if (!implicite.isEmpty()) categorii << categorieLacrimar;
    if (cdsCulori.Locate(u"Culoare"_s, culoareBazaCcv))
        if (const QString similar = CitesteCampText(cdsCulori, u"CodSimilar"_s);
            !similar.isEmpty() && cdsCulori.Locate(u"CodSimilar"_s, similar))
            categorii << ValoareCampText(cdsCulori, campCategorie);

    QStringList culori;
    for (const QString& categorie : categorii) culori << ConditieEgal(campCategorie, categorie);
    QString filtru = RO_FiltruLacrimar(Tip_Profil) + SI + Oricare(culori);
    AdaugaConditieAND(filtru, FiltruProfileExVizualizare(tipFerUsa));
    // Each list is a further restriction: when the sash accepts L1 and L2 and the bottom profile
    // L2 and L3, only L2 is left. An empty list restricts nothing.
    for (const QString& lista : acceptate)
        if (const QStringList coduri = RanduriInListaStringuri(lista); !coduri.isEmpty())
            AdaugaConditieAND(filtru, ConditieIN(Cod_Mag, coduri));
    Filtreaza(cdsLacrimar, filtru);

    // Without a list of thresholds the drip profile is required everywhere; otherwise only above a
    // bottom profile that the list names.
    const bool necesar = TrimText(praguri).isEmpty() || CodValoareInRanduri(jos.Cod, jos.Varianta, praguri);
    // The defaults are tried in their order, each in the drip profile's own category and then
    // without one.
    for (const QString& cod : implicite)
        if (cdsLacrimar.Locate(codSiCategorie, {cod, categorieLacrimar}) ||
            cdsLacrimar.Locate(codSiCategorie, {cod, u""_s})) {
            // A default that is found but not required still becomes the current row, only without
            // the tick.
            profilLacrimarChecked = necesar;
            return true;
        }
    return implicite.isEmpty() || !necesar;
}

// ---- One profile in place of another ----

QString TFunctiiNV::SchimbaProfil_FiltruProfil(const TProfil& profil, TLatura* latura, TRama* rama, TOchi* ochi,
                                               bool tipProfilStrict) const {
    const QString tipuri = FiltruTipInlocuitor(*this, Setari(), profil.TipProfil, rama, ochi, tipProfilStrict);
    const bool inCcv = rama && rama->FParinteOchi;
    // The total width matters only for profiles of a ring, whether sash, frame or threshold; bars
    // may differ freely.
    const bool alRamei = inCcv || RO_ProfilToc(profil.TipProfil) || RO_ProfilPrag(profil.TipProfil);
    // With no side to compare, or with the setting that permits different widths, the kind alone
    // restricts the list.
    if (!latura || !alRamei || Setari().SetariDiverse_cbxPermiteSchimbTocCcv_C_TotalDiferita) return tipuri;
    return CombinaConditiiAND(tipuri, FiltruAceeasiCota(*this, *latura, inCcv));
}

void TFunctiiNV::SchimbaProfil_SeteazaFiltru(TDataSet& cdsProfilSel, TDataSet& cdsCulori,
                                             TDataSet& cdsSetariSeriiProfile, const QString& culBaza,
                                             const QString& filtruProfil, TFereastraUsa* ferUsa) const {
    // Remembered first, because the filter set below may take the cursor elsewhere.
    const TCodSiVarianta curent = ProfilulCurent(cdsProfilSel);
    // A base colour missing from the table gives an empty category.
    QString filtru = ConditieCategorieCuloare(
        cdsCulori.Locate(u"Culoare"_s, culBaza) ? ValoareCampText(cdsCulori, u"CategorieCuloare"_s) : QString());
    AdaugaConditieAND(filtru, filtruProfil);
    // Without a window only the profiles with no visibility mark are offered, and the opening
    // direction is not checked.
    AdaugaConditieAND(filtru, ferUsa ? FiltruProfileExVizualizare(ferUsa->FTip) : u"(ExVizualizare='')"_s);
    if (ferUsa) AdaugaConditieAND(filtru, ConditieIntExt(ferUsa->EsteCuDeshidereExt()));

    // The sub-series' row could be hidden by a filter. It is removed for good, not put back at the
    // end.
    cdsSetariSeriiProfile.SetFiltered(false);
    const bool cuSubSerie = ferUsa && cdsSetariSeriiProfile.Locate(u"SerieProfile;SubSerie"_s,
                                                                   {ferUsa->FSerieProfile, ferUsa->FSubSerieProfile});
    const auto lista = [&](const QString& camp) {
        // Without a row for the sub-series both lists are empty, and the series' profiles are not
        // narrowed further.
        return cuSubSerie ? ValoareCampText(cdsSetariSeriiProfile, camp) : QString();
    };
    FiltreazaCuSubSerie(*this, cdsProfilSel, filtru, lista(u"CoduriProfileAcceptate"_s),
                        lista(u"CoduriProfileExcluse"_s));
    // When the exact variant has been filtered out, another variant of the same code is the
    // nearest choice.
    if (!CautaProfil(cdsProfilSel, curent)) cdsProfilSel.Locate(Cod_Mag, curent.Cod);
}
