// Builds the chosen sash: collects its four profiles, inserts it, and places the second leaf across a false mullion.
#include "design/editing/creation/CreareCercevea.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

namespace {

// A mode outside this set gets a single sash: PuneCerceveaua looks for a second leaf only for
// these.
const TSetModDeschidere ModuriCuPereche{mdOBS, mdOBD, mdOS,  mdOD,  mdCBD,   mdCBS,
                                        mdCD,  mdCS,  mdCRD, mdCRS, mdPVTVS, mdPVTVD};
// Tested against the second leaf's own mode, so one that gets mdOS or mdOD goes in as inactive
// whatever the main leaf is.
const TSetModDeschidere ModuriCuPerecheActiva{mdCBD, mdCBS, mdCRD, mdCRS};

// Returns the value of the line "CerceveaInversor=..." in a profile row's column "Diverse".
std::optional<QString> CerceveaInversor(const TDataSet& profil) {
    const TStringList diverse = ListaDinText(CitesteCampText(profil, u"Diverse"_s));
    const int linie = diverse.IndexOfName(u"CerceveaInversor"_s);
    // A missing line gives no value, while a line with nothing after the "=" still gives an empty
    // text, which counts as present for callers that only test the optional.
    if (linie < 0) return {};
    return diverse.ValueFromIndex(linie);
}

} // namespace

// The profiles are collected before the opening's optional hardware is set, so a profile set with
// an unavailable code is refused before either that hardware or the sash is changed.
bool TCreareCercevea::PuneCerceveaua(TKSClientDataSet* cdsSetFeroVechi, TKSClientDataSet* cdsSetFeroOrigVechi) {
    NV_CHECK(OchiS());
    FMesajEroare.clear();
    // An empty sash list is no obstacle when a set is named, because AdunaProfileleDinSet looks up
    // the codes itself and may lift the list's filter to do so.
    if (FcdsCercevea.IsEmpty() && FSetPrCcv.isEmpty()) return false;
    if (!DeschidereInteriorPermisa() && !DeschidereExteriorPermisa()) return false;

    TOchi& ochi = *OchiS();
    const bool activ = swActiv();
    if (!AdunaProfilele(activ)) return false;
    AdapteazaCuloareFeronerie();
    if (FOptionaleFer) ochi.SeteazaOptionaleFer_FaraReintroducere(UnesteCuCRLF(*FOptionaleFer));

    TRama* ccv = Introduce(activ, cdsSetFeroVechi, cdsSetFeroOrigVechi);
    if (!ccv) return false;
    if (FPlanCcv > 0) ccv->SetPlanCcv(FPlanCcv);
    // Runs after the main sash is in. A message left by this step is shown to the user but does
    // not undo that sash, and the result stays true.
    if (ModuriCuPereche.Contains(FModDeschidere)) {
        PuneCanatulPereche(ochi);
        if (!FMesajEroare.isEmpty()) FNVEng.ShowMessage(FMesajEroare);
    }
    FFereastraUsa->AjusteazaDupaCreareaCompleta();
    // PunePerechea moves the selection to the neighbouring opening, so the main sash's opening has
    // to be selected again here.
    FFereastraUsa->SelecteazaOchi(ccv->FOchi->FNrOchi);
    return true;
}

// ---- The profiles ----

bool TCreareCercevea::AdunaProfilele(bool activ) {
    // Without a set, three sides share the chosen row. The bottom is read separately even from
    // that same row, because it is extracted for position ppJos; an empty bottom list falls back
    // to the sash.
    if (FSetPrCcv.isEmpty()) {
        ProfilSt = ProfilDr = ProfilSus = CitesteProfil(FcdsCercevea, &FcdsOtel);
        ProfilJos = FswBandouJos && !FcdsBandouJos.IsEmpty() ? CitesteProfil(FcdsBandouJos, nullptr, ppJos)
                                                             : CitesteProfil(FcdsCercevea, &FcdsOtel, ppJos);
    } else if (!AdunaProfileleDinSet(activ)) {
        return false;
    }
    // Clears the drip profile of an earlier call. The new one takes its colour category from
    // ProfilSt, so the sides must be filled first.
    ProfilLacrimar.Reset();
    if (FswProfilLacrimar)
        FFunctiiNV.ExtrageProfilLacrimarDinTabel(ProfilLacrimar, FcdsLacrimar, FcdsCulori, FcdsCuloriApl,
                                                 *FFereastraUsa, FCuloare, ProfilSt.CulBaza.CategorieCuloare);
    return true;
}

bool TCreareCercevea::AdunaProfileleDinSet(bool activ) {
    if (!FcdsSeturiPrCcv.Locate(u"Denumire"_s, FSetPrCcv)) {
        FMesajEroare = FormateazaMesaj(FNVEng.RS()->rsSetPrInexistent, {FSetPrCcv});
        return false;
    }
    // The code falls back in steps: for the left side of an inactive leaf CodStInactiv, then
    // CodSt, then the default code. An active leaf starts at CodSt. Comparing addresses tells
    // CitesteDinSet which side is the bottom.
    const auto citeste = [&](TProfil& profil, const QString& latura) {
        QString cod = activ ? QString() : CitesteCampText(FcdsSeturiPrCcv, u"Cod"_s + latura + u"Inactiv"_s);
        if (cod.isEmpty()) cod = ValoareCampText(FcdsSeturiPrCcv, u"Cod"_s + latura);
        if (cod.isEmpty()) cod = CodImplicit({});
        return CitesteDinSet(profil, cod, CitesteCampText(FcdsSeturiPrCcv, u"CodArmatura"_s + latura),
                             &profil == &ProfilJos);
    };

    const TControlsLock faraControale(FcdsCercevea);
    const bool cuAscunse = FNVEng.SetariNV()->Read_cbxSetImpl_IgnoraExVizaulizare(FFereastraUsa->FSerieProfile);
    if (cuAscunse) SeteazaFiltruProfil(false);
    // The result is kept rather than returned at once, so that the filter is put back after a
    // failure too. The chain stops at the first side that fails, and the message names that side's
    // code.
    const bool gasite = citeste(ProfilSt, u"St"_s) && citeste(ProfilDr, u"Dr"_s) && citeste(ProfilSus, u"Sus"_s) &&
                        citeste(ProfilJos, u"Jos"_s);
    if (cuAscunse) SeteazaFiltruProfil(true);
    return gasite;
}

// Reads the profile and the steel that a set names. The bottom side may be a rail instead of a sash profile.
bool TCreareCercevea::CitesteDinSet(TProfil& profil, const QString& cod, const QString& codOtel, bool jos) {
    const auto alege = [this](TDataSet& lista, const QString& codCerut) {
        return FFunctiiNV.SeteazaProfilulImplicit(FcdsProfile, lista, codCerut, {}, {});
    };
    const auto refuza = [this](const QString& indisponibil) {
        FMesajEroare = FormateazaMesaj(FNVEng.RS()->rsSetPrCodIndisponibil, {FSetPrCcv, indisponibil});
        return false;
    };

    TKSClientDataSet *lista = &FcdsCercevea, *otel = &FcdsOtel;
    // The search leaves the list on the row found, and CitesteProfil later reads that current row.
    // Only the bottom may go on to FcdsBandouJos, whose steels must then be rebuilt into a
    // separate list.
    if (!alege(FcdsCercevea, cod)) { // which also fills the list of its steels
        if (!jos || !alege(FcdsBandouJos, cod)) return refuza(cod);
        lista = &FcdsBandouJos;
        otel = &FcdsOtelAltePr;
        RefaceOtel(*otel, *lista);
    }
    // A steel named by the set must be found or the whole set is refused. With none named, a row
    // with an empty Cod_Mag is preferred; failing that the default steel is tried, and missing it
    // refuses nothing.
    if (!codOtel.isEmpty()) {
        if (!alege(*otel, codOtel)) return refuza(codOtel);
    } else if (!otel->Locate(u"Cod_Mag"_s, QString())) {
        alege(*otel, CodImplicit(u"_Otel"_s));
    }
    profil = CitesteProfil(*lista, otel, jos ? ppJos : ppNu);
    return true;
}

// Returns the record of a list's row with the current row of "otel"; without that list with the profile's first steel.
TProfil TCreareCercevea::CitesteProfil(const TDataSet& rand, TKSClientDataSet* otel, TPozitieProfilSDSJ pozitie) {
    if (!otel && !CitesteCampText(rand, u"Armaturi"_s).isEmpty()) {
        otel = &FcdsOtelAltePr;
        RefaceOtel(*otel, rand);
    }
    TProfil profil;
    FFunctiiNV.ExtrageProfilDinTabel(profil, pozitie, rand, {&FcdsCulori, &FcdsCuloriApl, &FcdsCuloriPlc, otel},
                                     {FCuloare, FFereastraUsa->CuloarePlc(), FFereastraUsa->CuloarePlcObs()},
                                     FFereastraUsa->FSerieProfile, nullptr, {});
    // Corner joints depend on neighbouring sides, so they are set later, in Introduce or
    // FormaCercevelei, when all four profiles are known.
    profil.ReseteazaImbColt();
    return profil;
}

// ---- The insertion ----

// A hardware colour that nobody chose follows the side to which the sashes open.
void TCreareCercevea::AdapteazaCuloareFeronerie() {
    const TCuloareSimplu aTocului = CuloareSimpluDinProfil(*FFereastraUsa->OchiRadacina()->PProfilSus());
    const auto implicita = [&](bool spreInterior) {
        return FFunctiiNV.CuloareFeronerieImplicita(aTocului, FcdsCuloriApl, FcdsCulori, spreInterior);
    };
    // Only a colour equal to the inward default counts as not chosen; any other is kept. The
    // replacement is the inward default only if the sash opens inwards and the frame has no
    // outward opening.
    if (FFereastraUsa->CuloareFeronerieImplicita() == implicita(true))
        FFereastraUsa->SetCuloareFeronerieImplicita(
            implicita(!FFereastraUsa->AreDeschidereExtInToc() && swDeschidereInterior()));
}

// Returns the outline of the sash: the opening's inner one, with the collected profiles.
std::unique_ptr<TFormaNereg> TCreareCercevea::FormaCercevelei(TOchi& ochi) {
    // The emptying works on the selected opening, so "ochi" must be that one; it is expected to
    // leave an inner outline behind.
    if (!ochi.FFormaNC_Int) FFereastraUsa->GolesteOchiulSelectat();
    NV_CHECK(ochi.FFormaNC_Int);
    std::unique_ptr<TFormaNereg> forma = ochi.FFormaNC_Int->CopieForma(false);
    // The order matters: the top profile goes in first and the other sides overwrite it. The
    // bottom comes last, so a side that is also the left or right one ends with ProfilJos. Joints
    // follow once the profiles are final.
    forma->SchimbaProfile({ProfilSus});
    forma->LaturaSt()->FProfil = ProfilSt;
    forma->LaturaDr()->FProfil = ProfilDr;
    for (TLatura* latura : *forma)
        if (latura->PozitieInCatalog() == ppJos) latura->FProfil = ProfilJos;
    FFunctiiNV.SeteazaImbinarileLaColturi(FcdsImbColt, *forma, false, false);
    return forma;
}

// Inserts a sash into the selected opening. Returns it, or null when its hardware set does not fit.
TRama* TCreareCercevea::Introduce(bool activ, TKSClientDataSet* cdsSetFeroVechi,
                                  TKSClientDataSet* cdsSetFeroOrigVechi) {
    // Serves both leaves. It reads the mode, hardware choice, profiles and selected opening from
    // the editor, so PunePerechea must change these before calling it.
    const QString deschidere = FFunctiiNV.CodDeschidere_RO(FModDeschidere);
    TCerceveaNoua ccv;
    ccv.TipDeschidere = FModDeschidere;
    ccv.GrupaFeronerie = FFeronerie_Grupa;
    // The opening code is mirrored between left and right when outwards was chosen.
    ccv.Feronerie = {swDeschidereExterior() ? FFunctiiNV.DeschidereOpusaStDr_RO(deschidere) : deschidere, FFeronerie_FU,
                     FFeronerie_Marca, FFeronerie_Set};
    ccv.swDeschidereInt = swDeschidereInterior();
    ccv.swActiv = activ;
    ccv.cdsSetFeroVechi = cdsSetFeroVechi;
    ccv.cdsSetFeroOrigVechi = cdsSetFeroOrigVechi;

    TOchi& ochi = *OchiS();
    if (FFereastraUsa->EsteFormaNereg()) {
        std::unique_ptr<TFormaNereg> forma = FormaCercevelei(ochi);
        // The hinge side points into the outline, so it is found before ownership is handed over;
        // the move leaves the outline itself in place and the pointer valid.
        TLatura* balamale = FFunctiiNV.DeterminaLaturaBalamale(*forma, FModDeschidere);
        FFereastraUsa->IntroduceRamaNereg(ccv, std::move(forma), ochi.FFormaNereg->FLaturaSelectata, balamale);
    } else {
        FFunctiiNV.SeteazaImbinarileLaColturi(FcdsImbColt, ProfilSt, ProfilDr, ProfilSus, ProfilJos);
        // The sides go in as left, top, right, bottom here, but as left, right, top, bottom in the
        // joints call above.
        FFereastraUsa->IntroduceRama(ccv, ProfilSt, ProfilSus, ProfilDr, ProfilJos);
    }
    if (ochi.FRama && FswProfilLacrimar) ochi.FRama->SetProfilLacrimar(ProfilLacrimar);
    return ochi.FRama.get();
}

// ---- The second leaf ----

void TCreareCercevea::PuneCanatulPereche(TOchi& principal) {
    // Must be read while FModDeschidere is still the main leaf's, since PunePerechea overwrites
    // it.
    const bool ambeleDuble = CautaFeronerieImplicita() &&
                             !CitesteCampText(FcdsSetariFeronerieImplicita, u"AmbeleDescStulpDuble"_s).isEmpty();
    // With a false mullion on both sides, the left one decides.
    const bool spreStanga = EsteStulp(*principal.PProfilSt());
    if (!spreStanga && !EsteStulp(*principal.PProfilDr())) return;
    TOchi* vecin = spreStanga ? principal.OchiStanga() : principal.OchiDreapta();
    if (!vecin) return;

    // Beside a tilt-and-turn leaf the second one only turns, unless the series lets both tilt.
    const bool oscilobatant = FModDeschidere == (spreStanga ? mdOBD : mdOBS);
    const TModDeschidere oglindit = FFunctiiNV.DeschidereOpusa_StDr(FModDeschidere);
    // With mdOBD and the mullion at the left, the second leaf gets mdOS, or the mirrored mode if
    // both may tilt. With mdCBD it gets the mirrored mode in either case.
    const TModDeschidere mod = oscilobatant && !ambeleDuble ? (spreStanga ? mdOS : mdOD) : oglindit;
    // A neighbour that already has a sash is redone only beside a tilt-and-turn leaf and only if
    // it has the mirrored mode; any other sash is left as it is.
    const bool potrivit = !vecin->EOchiCuCcv() || (oscilobatant && vecin->FModDeschidere == oglindit);

    if (potrivit) PunePerechea(principal, *vecin, mod);
    // The main leaf's hardware set goes in after the partner's. This is skipped only when a left
    // neighbour was left alone.
    if (potrivit || !spreStanga) principal.FIntrodSetFero->IntroduceSetFeronerieCuReincercareCotaManer();
}

void TCreareCercevea::PunePerechea(TOchi& principal, TOchi& pereche, TModDeschidere mod) {
    const bool activ = !principal.cdsSetFer_AreArticoleInactive() && ModuriCuPerecheActiva.Contains(mod);
    // Introduce works on the selected opening, so the selection has to move before anything else
    // is prepared.
    FFereastraUsa->SelecteazaOchi(pereche.FNrOchi);
    FModDeschidere = mod;
    // With a set, the sides are read again from its codes for an inactive leaf; a failure leaves
    // the neighbour without a new sash and its reason in FMesajEroare. Without a set, the main
    // sash's profiles are reused.
    if (!FSetPrCcv.isEmpty() && !AdunaProfilele(false)) return;
    // Takes the default hardware set for the partner's mode, so it must follow the change of
    // FModDeschidere.
    GrupaFeronerieChange(FFeronerie_Grupa);
    PuneInversorul(pereche);
    SelecteazaLaturaBalamale();

    // Only an opening without a sash takes over the main leaf's optional hardware, reduced to the
    // values that suit its kind of leaf. This has to be in place before the insertion.
    if (!pereche.EOchiCuCcv()) {
        const TCatalogOptionaleFer catalog = IncarcaCatalogOptionaleFer(FcdsOptionaleFer);
        pereche.SeteazaOptionaleFer_FaraReintroducere(UnesteCuCRLF(
            FiltreazaValoriPentruTipCanat(catalog.Grupe, catalog.Valori, principal.FOptionaleFer.ToQStringList(),
                                          pereche.TipCanatOptionaleFer(activ))));
    }
    Introduce(activ, nullptr, nullptr);
}

// Where both the false mullion and the sash profile ask for it, the side at the mullion is the sash's inverter profile.
void TCreareCercevea::PuneInversorul(TOchi& pereche) {
    const std::optional<QString> inversor = CerceveaInversor(FcdsCercevea);
    if (!inversor) return;
    TKSClientDataSet profile; // a cursor that looking for steels does not move
    CloneazaLista(profile, FcdsProfile, {});
    // Only the presence of the line in the mullion's row matters here; the code that is used comes
    // from the sash's row.
    const auto cereInversor = [&](const TProfil& latura) {
        return EsteStulp(latura) && profile.Locate(u"Cod_Mag;Varianta"_s, {latura.Cod, latura.Varianta}) &&
               CerceveaInversor(profile);
    };
    const bool laStanga = cereInversor(*pereche.PProfilSt());
    if (!laStanga && !cereInversor(*pereche.PProfilDr())) return;

    // The value is a code with an optional variant: "A12, B" gives "A12" and "B", while "A12"
    // alone leaves the variant empty and the sash's colour category picks the row.
    const QString cod = inversor->section(u',', 0, 0).trimmed(), varianta = inversor->section(u',', 1).trimmed();
    const bool gasit = varianta.isEmpty() ? profile.Locate(u"Cod_Mag;CategorieCuloare"_s,
                                                           {cod, ValoareCampText(FcdsCercevea, u"CategorieCuloare"_s)})
                                          : profile.Locate(u"Cod_Mag;Varianta"_s, {cod, varianta});
    // Replaces just the side at the mullion, so it must come after the profiles are collected. If
    // no row is found, the collected profile stays.
    if (gasit) (laStanga ? ProfilSt : ProfilDr) = CitesteProfil(profile, nullptr);
}
