// The creation of the chosen window: the checks, its outline with whole profile records, and its place in the order.
#include "design/editing/creation/CreareFerUsa.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/parts/CuloriVizibile.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/Clonare.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Curbura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"

#include <QScopedValueRollback>

namespace {

// The threshold passes when its code equals that of both jambs, or when its record carries corner
// joints. CitesteProfil clears those joints, so the test means something only after
// SeteazaImbinarileLaColturi has filled them in for the whole outline.
bool PragCompatibilCuTocul(const TFormaNereg& forma) {
    const TProfil& prag = forma.LaturaPrag()->FProfil;
    return (prag.Cod == forma.LaturaSt()->FProfil.Cod && prag.Cod == forma.LaturaDr()->FProfil.Cod) ||
           prag.AreImbinariColt();
}

} // namespace

// Works on a private copy of the chosen shape and touches the order only in Adauga, so every
// refusal returns with the order unchanged. A successful result can still carry the optional size
// warning that Verifica left in the message.
TCreareFerUsa::TCreata TCreareFerUsa::CreazaFereastraUsa() {
    NV_CHECK(FComanda && FormeNereg(FNrFormaAleasa));
    // The checks and the record reading move the lists' rows, and the flag marks these moves as
    // the editor's own. A refusal or an exception restores the old value; the commit at the end
    // leaves the flag set.
    QScopedValueRollback faraEvenimente(FAnuleaza_TocPragAfterScroll, true);
    TMesajCreareFerUsa mesaj = Verifica();
    if (mesaj.Tip != mcfuNu) return {nullptr, mesaj};

    std::unique_ptr<TFormaNereg> forma = FormaCuProfile();
    AlegeScurgereaSiGarniturile();
    const TKSPointD model = forma->DeterminaDimensiuni(cp0);
    NV_CHECK(model.X > 0 && model.Y > 0);
    // The deduction counts twice per axis, once for each of two opposite sides: width 1200 with a
    // deduction of 10 on a shape drawn 1000 wide gives the factor 1180 / 1000 = 1.18. Width and
    // height have separate factors, so the proportions may change. Verifica has already made sure
    // that both numerators are positive.
    if (!forma->Scaleaza((FDimX - 2 * FCotaScazuta) / model.X, (FDimY - 2 * FCotaScazuta) / model.Y)) {
        mesaj.Tip = mcfuBolta;
        mesaj.sMesaj =
            FormateazaMesaj(FNVEng.RS()->rsBoltaNuPermiteDimensiunileXX, {FloatInText(FDimX), FloatInText(FDimY)});
        return {nullptr, mesaj};
    }
    // Tested after scaling, because the final size decides how tight the arches become.
    if (const QString curbura = MesajCurburaImposibila(*forma); !curbura.isEmpty()) {
        mesaj.Tip = mcfuBolta;
        mesaj.sMesaj = curbura;
        return {nullptr, mesaj};
    }
    FFunctiiNV.SeteazaImbinarileLaColturi(FcdsImbColt, *forma, false, false);
    if (!PragCompatibilCuTocul(*forma)) {
        mesaj.Tip = mcfuTocPragIncomp;
        mesaj.sMesaj = FNVEng.RS()->rsTocPragIncomp;
        return {nullptr, mesaj};
    }

    // The shape now belongs to the new window and forma is null, so nothing below may use it.
    TFereastraUsa& fer = Adauga(std::move(forma));
    try {
        Completeaza(fer);
    } catch (...) {
        // The window is already in the order when completing it fails, so it is taken out again
        // before the exception goes on to the caller.
        FComanda->StergeFereastra(fer.Pozitie());
        throw;
    }
    faraEvenimente.commit(); // the editor's work is done
    return {&fer, mesaj};
}

// The first refusal wins, but a warning found before it stays in the same message: a width over
// the limit with a height of 0 gives mcfuY0 together with mocfuXMax. When both sizes are over
// their limits, the height warning replaces that of the width. Not a pure check: a chosen set
// writes its profiles into the chosen shape.
TMesajCreareFerUsa TCreareFerUsa::Verifica() {
    const TNVTrsStringsV2& rs = *FNVEng.RS();
    TMesajCreareFerUsa mesaj;
    const auto refuza = [&](TTipMesajCreareFerUsa tip, const QString& text = {}) {
        mesaj.Tip = tip;
        mesaj.sMesaj = text;
        return mesaj;
    };
    const auto avertizeazaPeste = [&](double dim, const QString& campLimita, TTipMesajOptionalCreareFerUsa tip) {
        // The limit comes from the current row of the frame list; zero or less means that there is
        // none.
        const double limita = CitesteCampFloat(FcdsToc, campLimita, 0);
        if (limita <= 0 || dim <= limita) return;
        mesaj.TipOptional = tip;
        mesaj.sMesajOptional = FormateazaMesaj(rs.rsValoareMaximaX, {FloatInText(limita)});
    };

    // Something must remain after both deductions: with 10 per side, a width of 20 is refused and
    // 21 passes. The max keeps the bound at 0 when the deduction is negative.
    if (FDimX <= std::max(0, 2 * FCotaScazuta)) return refuza(mcfuX0);
    avertizeazaPeste(FDimX, u"LatimeMax"_s, mocfuXMax);
    if (FDimY <= std::max(0, 2 * FCotaScazuta)) return refuza(mcfuY0);
    avertizeazaPeste(FDimY, u"InaltimeMax"_s, mocfuYMax);

    if (!FPanouSel && FComanda->swSeFolosesteCodifElemente()) {
        if (TrimText(FCodificare).isEmpty()) return refuza(mcfuCodObjVid, rs.rsCodObjNuEsteUnic);
        // A result above 0 counts as a code already taken, contrary to what the method's name
        // suggests.
        if (FComanda->CodObjEsteUnic(FCodificare) > 0) return refuza(mcfuCodObjNonUnic, rs.rsCodObjNuEsteUnic);
    }
    if (FcdsToc.IsEmpty() || (EsteUsa() && FcdsPrag.IsEmpty())) return refuza(mcfuDataSetEmpty);

    if (!FSetPrToc.isEmpty()) {
        // Has to happen before FormaCuProfile, which reads the codes from the sides of this shape.
        // An empty text means that the set was applied.
        const QString eroare = CautaSetPrToc() ? AplicaSetPrToc(*FormeNereg(FNrFormaAleasa))
                                               : FormateazaMesaj(rs.rsSetPrInexistent, {FSetPrToc});
        if (!eroare.isEmpty()) return refuza(mcfuSetPrToc, eroare);
    }
    return mesaj;
}

// Returns a copy of the chosen shape whose sides carry whole profile records.
std::unique_ptr<TFormaNereg> TCreareFerUsa::FormaCuProfile() {
    const TCuloriProfilCerute culori = CuloriCerute();
    const TFormaNereg& aleasa = *FormeNereg(FNrFormaAleasa);
    auto forma = CloneazaFormaNereg(FormeNereg(FNrFormaAleasa), nullptr, false, &FNVEng);

    std::vector<TProfil> profile;
    for (const TLatura* latura : aleasa) {
        // Only a door or balcony door reads its bottom side from the threshold list, always as
        // ppJos; a window takes all sides from the frame list.
        const bool prag = EsteUsa() && latura == aleasa.LaturaPrag();
        profile.push_back(
            CitesteProfil(latura->FProfil, prag ? Prag() : Toc(), prag ? ppJos : latura->PozitieInCatalog(), culori));
    }
    // The records are matched to the sides by order, one for each side as the loop met them.
    forma->SchimbaProfile(profile);
    return forma;
}

// Returns the chosen colour with the cladding: that of the panel or the order, else the first one offered.
TCuloriProfilCerute TCreareFerUsa::CuloriCerute() {
    TCuloriProfilCerute culori{FCuloare, {}, {}};
    // Without cladding both of its fields stay empty.
    if (FExcludePlacarea) return culori;
    culori.CuloarePlc = FPanouSel ? FPanouSel->CuloarePlc() : FComanda->CuloarePlc();
    culori.CuloarePlcObs = FPanouSel ? FPanouSel->CuloarePlcObs() : FComanda->CuloarePlcObs();
    if (culori.CuloarePlc.isEmpty() &&
        PozitioneazaPrimaCuloareVizibila(FcdsCuloriPlc, {}, FNVEng.SetariNV()->FiltruZoneOfertare()))
        culori.CuloarePlc = ValoareCampText(FcdsCuloriPlc, u"Culoare"_s);
    return culori;
}

// Returns the record for one side: of the codes that the side holds when sides differ, else of the lists' current rows.
TProfil TCreareFerUsa::CitesteProfil(const TProfil& alLaturii, const TLista& lista, TPozitieProfilSDSJ pozitie,
                                     const TCuloriProfilCerute& culori) {
    const TPastreazaVedere vedere(lista.Profile);
    const TDataSet* rand = &lista.Profile;
    if (FswProfileDif) {
        const QString cheie = u"Cod_Mag;Varianta"_s;
        const QVariantList valori{alLaturii.Cod, alLaturii.Varianta};
        // A profile that is not listed, such as a hidden one of a set: of the colour's category if it has such a row.
        FcdsCulori.Locate(u"Culoare"_s, FCuloare.Baza);
        // The category becomes the third key value, so the first search in the full table asks for
        // code, variant and category, and the second for code and variant alone.
        const QVariantList cuCategorie = valori + QVariantList{ValoareCampText(FcdsCulori, u"CategorieCuloare"_s)};
        if (!lista.Profile.Locate(cheie, valori) &&
            (FcdsProfile.Locate(cheie + u";CategorieCuloare"_s, cuCategorie) || FcdsProfile.Locate(cheie, valori)))
            rand = &FcdsProfile;
    }

    TProfil profil;
    FFunctiiNV.ExtrageProfilDinTabel(profil, pozitie, *rand, {&FcdsCulori, &FcdsCuloriApl, &FcdsCuloriPlc, &lista.Otel},
                                     culori, FSerie, nullptr, {});
    // Joints depend on the neighbouring sides, so they are worked out later, once the whole
    // outline has its profiles.
    profil.ReseteazaImbColt();
    if (FswProfileDif) {
        // The steel list has a single current row, which need not belong to this side, so the
        // side's own steel replaces what was read from it.
        profil.CodOtel = alLaturii.CodOtel;
        profil.DenOtel = alLaturii.DenOtel;
        profil.FuncDXFOtel = alLaturii.FuncDXFOtel;
        profil.swIx = alLaturii.swIx;
    }
    return profil;
}

// What the series does not know, or the order chose for another series, gives way to the series' settings.
void TCreareFerUsa::AlegeScurgereaSiGarniturile() {
    // Puts the settings table on the row of this series and sub-series; both fallbacks below read
    // from it.
    TComandaCFU::CautaSetariSerie(FcdsSetariSeriiProfile, FSerie, FSubSerie);
    // The code decides when there is one; the name is searched only without it.
    const bool cunoscuta = CodTipScurgere.isEmpty() ? FcdsScurgere.Locate(u"TipScurgere"_s, TipScurgere)
                                                    : FcdsScurgere.Locate(u"Cod"_s, CodTipScurgere);
    if (!cunoscuta) {
        TipScurgere = ValoareCampText(FcdsSetariSeriiProfile, u"TIPSCURGERE"_s);
        CodTipScurgere =
            FcdsScurgere.Locate(u"TipScurgere"_s, TipScurgere) ? ValoareCampText(FcdsScurgere, u"Cod"_s) : QString();
    }
    if (FSerie != FComanda->FSerieProfile || FSubSerie != FComanda->FSubSerieProfile) {
        TipSGToc = ValoareCampText(FcdsSetariSeriiProfile, u"TIPSGTOC"_s);
        TipSGCcv = ValoareCampText(FcdsSetariSeriiProfile, u"TIPSGCCV"_s);
    }
}

TFereastraUsa& TCreareFerUsa::Adauga(std::unique_ptr<TFormaNereg> forma) {
    TDateFerUsa date;
    // The size after the deductions, taken from the scaled shape and not from FDimX and FDimY. It
    // must be read before the shape is moved away below.
    date.dimX = forma->Width();
    date.dimY = forma->Height();
    date.SerieProfile = FSerie;
    date.SubSerieProfile = FSubSerie;
    date.Tip = FTipFerUsaStringRO;
    date.NrBucati = FNrBuc;
    date.TipSGToc = TipSGToc;
    date.TipSGCcv = TipSGCcv;
    date.CodTipScurgere = CodTipScurgere;
    date.TipScurgere = TipScurgere;
    date.GrupaFero = FGrupaFer;
    date.CuloareFero = sCuloareFeronerie;
    date.Termopan = FTermopan;

    // The order adds to whichever panel it has selected, so the selection is first moved to the
    // editor's panel, and it stays there.
    if (FPanouSel && FComanda->PanouSelectat() != FPanouSel) FComanda->SetPozPanouSel(FPanouSel->Pozitie());
    const int pozitie = FPanouSel ? FComanda->AdaugaFerUsaLaPanouSelectat(date, FExcludePlacarea, std::move(forma))
                                  : FComanda->AdaugaFerUsa(date, FExcludePlacarea, std::move(forma));
    TFereastraUsa* fer = FComanda->FereastraUsaDupaPozitie(pozitie);
    NV_CHECK(fer);
    return *fer;
}

// Sets what TDateFerUsa does not carry. In a panel the window takes the panel's location, and no
// position code or kind of installation is set.
void TCreareFerUsa::Completeaza(TFereastraUsa& fer) {
    if (FPanouSel) {
        fer.SetAmplasare(FPanouSel->Amplasare());
        FPanouSel->ExecutaAliniereFerestre(false);
    } else {
        fer.SetAmplasare(FDestinatie);
        fer.SetCodObj(FCodificare);
        fer.SetTipMontaj(FTipMontaj);
        if (FcdsMontaj.Locate(u"TipMontaj"_s, FTipMontaj))
            fer.SetTipMontaj_Dibluri(PrimulRand(ValoareCampText(FcdsMontaj, u"Dibluri"_s) + u'\n'));
    }
    // Looked up only for a window whose series differs from the order's; a different sub-series
    // alone does not count.
    if (fer.FSerieProfile != FComanda->FSerieProfile) {
        fer.SetAdausuri(FFunctiiNV.CautaAdaus(FComanda->FDenSetAdausuri, fer.FSerieProfile));
        fer.SetAdausuriMontaj(FFunctiiNV.CautaAdausMontaj(FComanda->FDenSetAdausuri, fer.FSerieProfile));
    }
    fer.SetPermiteImbTehnoHFL(FPermiteImbTehnoHFL);
    fer.SetTipInversareTocIntExt(FTipInversareTocIntExt);
    fer.FCreataCaFiindCuDeschidereExterior = FDeschidereExterior;
    FNVEng.CompleteazaTDateCreareObjCom(fer);
    BifeazaOptiunileImplicite(fer, *FNVEng.TabConsDeb());
    // Comes last, so that it works on a window with all the settings above in place.
    fer.AjusteazaDupaCreareaCompleta();
}
