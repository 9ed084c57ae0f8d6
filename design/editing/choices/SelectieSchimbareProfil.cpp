// The choice of another profile for a side or a bar: finding it in the window, keeping the lists in line with the current
// candidate, and writing the choice.
#include "design/editing/choices/SelectieSchimbareProfil.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/editing/changes/UrmariProfil.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Curbura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"
#include "platform/base/Check.h"

#include <algorithm>

namespace {

// Carries one change of profile through its steps: find the profile's record in the window, offer
// candidate rows, and write the picked row back. The search keeps pointers into the window, so the
// window must stay unchanged until the choice is written. A move in the candidates refills the
// steels and the fastenings at once, while the joints are only marked stale and rebuilt on request
// or just before writing. Writing builds a new record aside and copies it into the window once the
// checks have passed. Side effects, such as drip profiles and splitting, follow after that.
const QString Cod_Mag = u"Cod_Mag"_s, TipPrindere = u"TipPrindere"_s, Cod = u"Cod"_s, Denumire = u"Denumire"_s;
constexpr int PrindereAleasaDeUtilizator = 99; // the fastening rule that leaves the choice to the user

enum class TRolProfil { Altul, Toc, Cercevea, Bandou };

// Thresholds count as frame profiles and false mullions as bars, so each can replace the other
// kind within its group. DeCeNuPeToataFereastra compares this role with the place being changed.
TRolProfil RolulTipului(const TFunctiiNV& functii, const QString& tip) {
    if (functii.RO_ProfilToc(tip) || functii.RO_ProfilPrag(tip)) return TRolProfil::Toc;
    if (functii.RO_ProfilCcv(tip)) return TRolProfil::Cercevea;
    return functii.RO_ProfilBandou(tip) || functii.RO_ProfilStulp(tip) ? TRolProfil::Bandou : TRolProfil::Altul;
}

// A common form for both partners of a joint: the candidate comes from a table row, its neighbours
// from the window's records.
struct TProfilLaColt {
    QString Cod, Categorie, Tip;
};

// Leaves in the list the joints of the corner from the first profile to the second, standing on the present or default one.
void OferaImbinarile(TDataSet& imbinari, const TProfilLaColt& primul, const TProfilLaColt& alDoilea,
                     const QString& id) {
    // A joint row may name one colour category or profile type, or hold ALL to fit any. For
    // category K1 the condition accepts K1 and ALL; the profile codes have no such wildcard and
    // must be equal.
    const auto sauOricare = [](const QString& camp, const QString& valoare) {
        return ConditieIN(camp, {valoare, u"ALL"_s});
    };
    const QStringList conditii = {
        ConditieEgal(u"CodProfil1"_s, primul.Cod),  ConditieEgal(u"CodProfil2"_s, alDoilea.Cod),
        sauOricare(u"CatCul1"_s, primul.Categorie), sauOricare(u"CatCul2"_s, alDoilea.Categorie),
        sauOricare(u"TipProfil1"_s, primul.Tip),    sauOricare(u"TipProfil2"_s, alDoilea.Tip)};
    Filtreaza(imbinari, conditii.join(u" AND "_s));
    // The joint that the profile has now wins; the row marked X in Implicit is sought only when
    // that id is not among the filtered rows.
    if (!imbinari.Locate(u"IDUnicImbinare"_s, id)) imbinari.Locate(u"Implicit"_s, u"X"_s);
}

// Fills the list with the fastenings for an end on that profile, standing on the present one.
void OferaPrinderile(TDataSet& lista, TDataSet& prinderi, const QString& codProfil, int tip, const QString& cod) {
    for (prinderi.First(); !prinderi.Eof(); prinderi.Next()) {
        const QString profile = CitesteCampText(prinderi, u"Profile"_s);
        // A fastening with an empty Profile column suits any neighbour. When the end of the bar
        // met no side, codProfil is empty too, and contains() is true for an empty text, so that
        // end is offered every fastening.
        if (profile.isEmpty() || profile.contains(codProfil)) AdaugaInregistrareaCurenta(lista, prinderi);
    }
    lista.First();
    lista.Locate(u"TipPrindere;Cod"_s, {tip, cod});
}

// Null unless the side is really marked as a threshold. DeCeNuPeToataFereastra tests for null
// first, which is why Finalizeaza may dereference the result.
TLatura* LaturaDePrag(const TFereastraUsa& ferUsa) {
    TLatura* prag = ferUsa.FFormaNereg->LaturaPrag();
    return prag->FswPrag ? prag : nullptr;
}

} // namespace

// The engine is dereferenced in the initialiser list, so it must not be null. The tables created
// here are empty but open, as RefacePrinderile later empties and refills the two fastening lists.
TSelectieSchimbareProfil::TSelectieSchimbareProfil(TNVEngine* engine)
    : FNVEng(*engine), FFunctiiNV(*engine->FunctiiNV()) {
    FFunctiiNV.SelProfil_CreazaTabelOtel(FcdsOtel);
    for (TKSClientDataSet* prinderi : {&FcdsPrindere1Bnd, &FcdsPrindere2Bnd}) {
        prinderi->FieldDefs().Add(TipPrindere, ftInteger);
        prinderi->FieldDefs().Add(Cod, ftWideString, 20);
        prinderi->FieldDefs().Add(Denumire, ftWideString, 50);
        prinderi->CreateDataSet();
    }
    NV_CHECK(FNVEng.TabConsDeb());
    FNVEng.TabConsDeb()->RedeschideTabele(false, {tabSetariSeriiProfile});
    // The settings table belongs to the engine's catalogue and is not a private clone. It is
    // unfiltered here because SetCuloareSelectata passes it on when it filters the candidates.
    FNVEng.TabConsDeb()->cdsSetariSeriiProfile.SetFiltered(false);
}

void TSelectieSchimbareProfil::SeteazaTabele(TClientDataSet& profile, TClientDataSet& culori,
                                             TClientDataSet& imbinariColt, TClientDataSet& culoriPlc,
                                             TClientDataSet& culoriApl) {
    CloneazaTabel(FcdsProfile, profile);
    CloneazaTabel(FcdsCulori, culori);
    CloneazaTabel(FcdsCuloriPlc, culoriPlc);
    CloneazaTabel(FcdsCuloriApl, culoriApl);
    // Both lists are clones of the same joint table, each with a cursor of its own, since the
    // start and the end of the side need different filters and current rows.
    for (TKSClientDataSet* imbinari : {&FcdsImbColtSt, &FcdsImbColtDr}) {
        CloneazaTabel(*imbinari, imbinariColt);
        imbinari->SetIndexFieldNames(u"DenImbinare"_s);
    }
}

// ---- Where the profile is ----

void TSelectieSchimbareProfil::SeteazaAlteValori(const TProfil& profil, TFereastraUsa& ferUsa) {
    FProfilOrig = profil;
    FFerUsa = &ferUsa;
    // A negative id stands for a profile with no place in the window. FPProfil then stays null,
    // the lists can still be used, and Finalizeaza returns false.
    if (profil.IDUnicProfil < 0) return;
    for (TRama* rama : ferUsa.FRame) {
        for (TLatura* latura : Laturile(rama->FN())) {
            // Frame and sash sides are searched before bars, and the first match ends the search.
            // Only a side sets FRama, so a null FRama later means a bar.
            if (latura->FProfil.IDUnicProfil != profil.IDUnicProfil) continue;
            FRama = rama;
            FOchi = rama->FOchi.get();
            return AlegeLatura(*latura);
        }
    }
    CautaBandoul();
}

// Keeps addresses of the window's own records, for the side and for its two neighbours in the
// ring. Finalizeaza calls it again when a threshold has to go to another side than the one first
// chosen.
void TSelectieSchimbareProfil::AlegeLatura(TLatura& latura) {
    FLatura = &latura;
    FPozProfil = latura.PozitieProfil();
    FPProfil = &latura.FProfil;
    FPProfilSt = &latura.FLSt->FProfil;
    FPProfilDr = &latura.FLDr->FProfil;
}

void TSelectieSchimbareProfil::CautaBandoul() {
    const auto [bandou, indexOchi, index] = FFerUsa->ImpartLatBandou(FProfilOrig.IDUnicProfil);
    // Without a match FPProfil stays null, which Finalizeaza takes as nothing to write.
    if (!bandou) return;
    FOchi = FFerUsa->GetOchiuri(indexOchi);
    FPProfil = &bandou->Profil;
    FTipImpartLat = bandou->TipImpartLat();
    // An end may have no side to meet; its code then stays empty.
    if (bandou->LatInt1) FImpartLat1CodPr = bandou->LatInt1->FProfil.Cod;
    if (bandou->LatInt2) FImpartLat2CodPr = bandou->LatInt2->FProfil.Cod;

    // A bar that ends between the frame and the threshold is joined to both.
    TLatura* latura = FFerUsa->BandouPeTocSiPragL(FOchi, index, 1);
    if (!latura) latura = FFerUsa->BandouPeTocSiPragL(FOchi, index, 2);
    if (!latura) return;
    // With both neighbours set swCuImbColt becomes true, so such a bar gets corner joints, and
    // RefacePrinderile offers it no fastenings.
    FPProfilSt = &latura->FLSt->FProfil;
    FPProfilDr = &latura->FProfil;
}

// A ring that has a parent opening is a sash; the outer frame has none. For a bar this is false
// even when the bar lies inside a sash, as FRama is null.
bool TSelectieSchimbareProfil::InCercevea() const { return FRama && FRama->FParinteOchi; }

bool TSelectieSchimbareProfil::swImbColtInversat() const { return FOchi && FOchi->EOchiInTocCuDescExt(); }

bool TSelectieSchimbareProfil::cbxImparteInDoua_Visible() const {
    return RolulTipului(FFunctiiNV, FProfilOrig.TipProfil) == TRolProfil::Toc;
}

// ---- The lists ----

void TSelectieSchimbareProfil::Initializeaza(bool ASiCuloare) {
    NV_CHECK(FFerUsa && FcdsProfile.Active());
    const TProfil& profil = FProfilOrig;
    FFiltruProfil = FFunctiiNV.SchimbaProfil_FiltruProfil(profil, FLatura, FRama, FOchi, false);
    FC_Buza = profil.C_Buza;
    FC_LuftSupCcvUser = profil.C_LuftSupCcvUser;
    const bool faraCuloareProprie = FFunctiiNV.RO_ProfilStulp(profil.TipProfil) ||
                                    profil.CulBaza.CategorieCuloare.isEmpty() || profil.CulBaza.Culoare.isEmpty();
    FSelectieCulori_CuloareInitiala = faraCuloareProprie ? FFerUsa->FCuloare : CuloareSimpluDinProfil(profil);

    // The handler is detached while the list is filled and positioned, then attached and called
    // once by hand. Otherwise it could run on rows that are not the final candidate.
    FcdsProfilSel.AfterScroll = {};
    CloneazaLista(FcdsProfilSel, FcdsProfile, Cod_Mag);
    // The exact variant is preferred; if it is no longer in the list, a row with the same code
    // will do.
    if (!FcdsProfilSel.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta}))
        FcdsProfilSel.Locate(Cod_Mag, profil.Cod);
    FcdsProfilSel.AfterScroll = [this](TDataSet&) { cdsProfilSelAfterScroll(); };
    cdsProfilSelAfterScroll();
    // This has to follow the handler's call, which fills the table of steels for the current
    // candidate.
    FcdsOtel.Locate(Cod_Mag, profil.CodOtel);
    if (ASiCuloare) SetCuloareSelectata(FSelectieCulori_CuloareInitiala);
}

void TSelectieSchimbareProfil::SetCuloareSelectata(const TCuloareSimplu& culoare) {
    // The colour is stored before filtering, because both the filter and the handler for moves in
    // the candidates read it from the member.
    FCuloareSelectata = culoare;
    CaOSinguraMiscare(FcdsProfilSel, [this] {
        FFunctiiNV.SchimbaProfil_SeteazaFiltru(FcdsProfilSel, FcdsCulori, FNVEng.TabConsDeb()->cdsSetariSeriiProfile,
                                               FCuloareSelectata.Baza, FFiltruProfil, FFerUsa);
    });
}

void TSelectieSchimbareProfil::cdsProfilSelAfterScroll() {
    // The steel's code is noted before the table is refilled, so that the same steel can be found
    // again for the next candidate. If the table was empty there was no earlier choice to restore.
    const QString otel = CitesteCampText(FcdsOtel, Cod_Mag);
    const bool aveaOtel = !FcdsOtel.IsEmpty();
    FFunctiiNV.SelProfil_CompleteazaTabelOtel(FcdsOtel, FcdsProfile, FcdsProfilSel, FCuloareSelectata, FFerUsa->FTip);
    if (aveaOtel) FcdsOtel.Locate(Cod_Mag, otel);
    RefacePrinderile();
    // Joints depend on the candidate, so any move makes them stale. Rebuilding is left to
    // RefaceImbinariColt.
    FImbinariLaZi = false;
    if (cdsProfilSelAfterScroll_Ext) cdsProfilSelAfterScroll_Ext(FcdsProfilSel);
}

void TSelectieSchimbareProfil::RefacePrinderile() {
    FswCuPrindereBnd = !swCuImbColt() && FFunctiiNV.RO_ProfilBandou(FProfilOrig.TipProfil) &&
                       CitesteCampInt(FcdsProfilSel, u"RegulaPrindereBandou"_s, 0) == PrindereAleasaDeUtilizator;
    // The lists may keep rows of an earlier candidate here; ScrieProfilul reads them only while
    // the flag is true.
    if (!FswCuPrindereBnd) return;
    FcdsPrindere1Bnd.EmptyDataSet();
    FcdsPrindere2Bnd.EmptyDataSet();
    const auto prinderi = CDSDinCampBlob(FcdsProfilSel.FieldByName(u"PrindereBandou"_s));
    if (!prinderi) return;
    prinderi->SetIndexFieldNames(u"TipPrindere;Cod"_s);
    OferaPrinderile(FcdsPrindere1Bnd, *prinderi, FImpartLat1CodPr, FProfilOrig.TipPrindere1, FProfilOrig.CodPrindere1);
    OferaPrinderile(FcdsPrindere2Bnd, *prinderi, FImpartLat2CodPr, FProfilOrig.TipPrindere2, FProfilOrig.CodPrindere2);
}

void TSelectieSchimbareProfil::RefaceImbinariColt() {
    if (!swCuImbColt() || !FcdsImbColtSt.Active()) return;
    const auto text = [this](const QString& camp) { return ValoareCampText(FcdsProfilSel, camp); };
    const auto vecin = [](const TProfil& profil) {
        return TProfilLaColt{profil.Cod, profil.CulBaza.CategorieCuloare, profil.TipProfil};
    };
    const TProfilLaColt candidat{text(Cod_Mag), text(u"CategorieCuloare"_s), text(u"Tip_Profil"_s)};
    const bool inversat = swImbColtInversat();
    const auto ofera = [&](TDataSet& imbinari, const TProfilLaColt& dinainte, const TProfilLaColt& deDupa,
                           const QString& id) {
        // Only the lookup is exchanged, not the caption. With neighbour A at the start and
        // candidate B, an inverted opening is searched as B, A, yet the caption still reads A ->
        // B.
        OferaImbinarile(imbinari, inversat ? deDupa : dinainte, inversat ? dinainte : deDupa, id);
        return u"  ("_s + dinainte.Cod + u" -> "_s + deDupa.Cod + u')';
    };

    const TNVTrsStringsV2& rs = *FNVEng.RS();
    const std::pair<QString, QString> capete[] = {// by the side's position
                                                  {},
                                                  {rs.rsStanga, rs.rsDreapta},
                                                  {rs.rsDreapta, rs.rsStanga},
                                                  {rs.rsJos, rs.rsSus},
                                                  {rs.rsSus, rs.rsJos}};
    const auto& [inceput, sfarsit] = capete[FPozProfil];
    // The ids come from the window's record, so the joints in use now are preselected if the
    // candidate allows them.
    FGroupBoxImbSt_Caption = inceput + ofera(FcdsImbColtSt, vecin(*FPProfilSt), candidat, FPProfil->IDUnicImbinareSt);
    FGroupBoxImbDr_Caption = sfarsit + ofera(FcdsImbColtDr, candidat, vecin(*FPProfilDr), FPProfil->IDUnicImbinareDr);
    FImbinariLaZi = true;
}

// ---- Writing the choice ----

// Its kind in cutting and consumption.
QString TSelectieSchimbareProfil::TipulCandidatului() const {
    // The kind used for cutting may be missing in the catalogue row; the general kind then takes
    // its place.
    const QString tip = CitesteCampText(FcdsProfilSel, u"TipProfilConsDeb"_s);
    return tip.isEmpty() ? ValoareCampText(FcdsProfilSel, u"TIP_PROFIL"_s) : tip;
}

// Returns an empty text when the candidate suits every place of its kind in the window.
QString TSelectieSchimbareProfil::DeCeNuPeToataFereastra() const {
    const TNVTrsStringsV2& rs = *FNVEng.RS();
    if (!FPProfil) return rs.rsSchimbPeToataFer_ElementNepermis;
    const QString tip = TipulCandidatului();
    const TRolProfil rol = RolulTipului(FFunctiiNV, tip);
    // The place is judged by where the profile stands and not by its own type: no ring means a
    // bar, a ring inside an opening a sash, any other ring the frame.
    const TRolProfil loc = !FRama ? TRolProfil::Bandou : InCercevea() ? TRolProfil::Cercevea : TRolProfil::Toc;
    if (rol == TRolProfil::Altul) return FormateazaMesaj(rs.rsSchimbPeToataFer_TipNepermisX, {tip});
    if (rol != loc)
        return FormateazaMesaj(rs.rsSchimbPeToataFer_TipXNuInlocuieteTipY, {tip, FProfilOrig.TipProfilConsDeb});
    if (FFunctiiNV.RO_ProfilPrag(tip) && !LaturaDePrag(*FFerUsa)) return rs.rsSchimbPeToataFer_FaraLaturaDePrag;

    const auto sePotriveste = [&](const TRama* ccv) {
        return ccv->DeschidereInterior() ? FFunctiiNV.RO_ProfilCcvInterior(tip) : FFunctiiNV.RO_ProfilCcvExterior(tip);
    };
    // A single sash that opens the other way is enough to refuse the candidate for the whole
    // window.
    if (rol == TRolProfil::Cercevea && !std::ranges::all_of(FFerUsa->Cercevele(), sePotriveste))
        return FormateazaMesaj(rs.rsSchimbPeToataFer_XNuCorespundeDeschiderii, {tip});
    // Tells whether an opening refuses this kind of bar: those directly in the frame refuse
    // BandouC and BandouFaraBg, the others BandouT. One refusing opening among the divided ones
    // blocks the change.
    const auto nuIlPrimeste = [&](TOchi* ochi) {
        return ochi->EOchiInToc() ? tip == u"BandouC" || tip == u"BandouFaraBg" : tip == u"BandouT";
    };
    if (std::ranges::any_of(FFerUsa->OchiuriImpartite(), nuIlPrimeste))
        return FormateazaMesaj(rs.rsSchimbPeToataFer_XNuEsteSiInTocSiInCcv, {tip});
    return {};
}

bool TSelectieSchimbareProfil::Finalizeaza() {
    FMesajEroare = FPeToataFereastra ? DeCeNuPeToataFereastra() : QString();
    if (!FMesajEroare.isEmpty() || !FPProfil || FcdsProfilSel.IsEmpty()) return false;
    // A threshold for the whole window goes to the threshold side, whichever side was picked.
    // FLatura is set here, because the check above lets a threshold through only when the place is
    // in the frame. The neighbours change with the side, so the joints must be looked up again.
    if (FPeToataFereastra && FFunctiiNV.RO_ProfilPrag(TipulCandidatului()) && !FLatura->FswPrag) {
        AlegeLatura(*LaturaDePrag(*FFerUsa));
        FImbinariLaZi = false;
    }
    // Lists that are up to date are left alone, since rebuilding them would lose the joint rows
    // picked by the user.
    if (!FImbinariLaZi) RefaceImbinariColt();

    // Copied before ScrieProfilul overwrites the record. A change of colour alone leaves code and
    // variant equal and has no further consequences.
    const TProfil vechi = *FPProfil;
    if (!ScrieProfilul()) return false;
    if (FLatura && (FPProfil->Cod != vechi.Cod || FPProfil->Varianta != vechi.Varianta)) AplicaUrmarile();

    // A lip that was the catalogue's, and was left alone, becomes that of the new profile.
    const bool buzaAleasa = FC_Buza != FProfilOrig.C_Buza || FProfilOrig.C_Buza != FProfilOrig.C_BuzaBaza;
    // Example: the old lip was 22 with a base of 22 and was not touched, so the new profile keeps
    // its own. Had it been 18 with a base of 22, it counts as chosen, and with a new base of 20
    // the result is min(20, 18) = 18. The lip thus never exceeds the new profile's base.
    if (C_Buza_Enabled() && buzaAleasa) FPProfil->C_Buza = std::min(FPProfil->C_BuzaBaza, FC_Buza);
    if (C_LuftSupCcvUser_Enabled()) FPProfil->C_LuftSupCcvUser = FC_LuftSupCcvUser;
    if (FImparteInDoua && FLatura) FLatura->FParinteFormaN->ImparteInDoua(FLatura, 0);
    return true;
}

// Returns false, and writes nothing, for a profile that is too wide for its arch, or for a threshold that has no joint
// with the profiles beside it.
bool TSelectieSchimbareProfil::ScrieProfilul() {
    TProfil nou = *FPProfil;
    FFunctiiNV.ExtrageProfilDinTabel(nou, FLatura ? FLatura->PozitieInCatalog() : ppNu, FcdsProfilSel,
                                     {&FcdsCulori, &FcdsCuloriApl, &FcdsCuloriPlc, &FcdsOtel},
                                     {FCuloareSelectata, FFerUsa->CuloarePlc(), FFerUsa->CuloarePlcObs()},
                                     FFerUsa->FSerieProfile, nullptr, {});
    nou.Obs = FPProfil->Obs;
    // The arch is checked for the new profile only if the present one passes. A side that is
    // already impossible can therefore still be changed.
    if (FLatura && MesajCurburaImposibila(*FLatura, *FPProfil).isEmpty())
        FMesajEroare = MesajCurburaImposibila(*FLatura, nou);
    if (!FMesajEroare.isEmpty()) return false;
    if (swCuImbColt()) {
        const auto imbina = [&](TProfil& dinainte, TProfil& deDupa) {
            const bool inversat = swImbColtInversat();
            FFunctiiNV.SeteazaImbinarileLaColturiP1P2(FcdsImbColtSt, inversat, dinainte, nou, true, true,
                                                      TProfile0123Coliniare::Nu);
            FFunctiiNV.SeteazaImbinarileLaColturiP1P2(FcdsImbColtDr, inversat, nou, deDupa, true, true,
                                                      TProfile0123Coliniare::Nu);
        };
        // The trial runs on copies of the neighbours, so a threshold without joints can be refused
        // before the window's records are reached. The second run repeats it on the real ones.
        TProfil dinainte = *FPProfilSt, deDupa = *FPProfilDr;
        imbina(dinainte, deDupa); // on copies first
        if (FFunctiiNV.RO_ProfilPrag(nou.TipProfil) && (nou.Cod != dinainte.Cod || nou.Cod != deDupa.Cod) &&
            !nou.AreImbinariColt())
            return false;
        imbina(*FPProfilSt, *FPProfilDr);
    } else {
        // Without two neighbours there is no corner, and joint data left in the copied record
        // would have no meaning.
        nou.ReseteazaImbColt();
    }
    if (FswCuPrindereBnd) {
        nou.TipPrindere1 = ValoareCampInt(FcdsPrindere1Bnd, TipPrindere);
        nou.CodPrindere1 = ValoareCampText(FcdsPrindere1Bnd, Cod);
        nou.TipPrindere2 = ValoareCampInt(FcdsPrindere2Bnd, TipPrindere);
        nou.CodPrindere2 = ValoareCampText(FcdsPrindere2Bnd, Cod);
    }
    *FPProfil = nou;
    return true;
}

// Drip profiles and additional profiles go with the code of the side.
void TSelectieSchimbareProfil::AplicaUrmarile() {
    // In a sash only the bottom side has a consequence, the drip profile. Additional profiles are
    // checked for frame sides alone.
    if (InCercevea()) {
        if (FPozProfil == ppJos) FRama->SchimbaLacrimarPeImplicit(false);
        return;
    }
    if (FPozProfil == ppJos) PuneLacrimareleImplicite(*FFerUsa, FPProfil->IDUnicProfil);
    StergeProfileSupNepermise(*FLatura, nullptr);
}

TProfil TSelectieSchimbareProfil::ProfilPeToataFereastra() const {
    // Taken from the window's record, so it holds the new profile only after Finalizeaza has
    // succeeded. Obs is cleared in the copy, and the record in the window keeps its own.
    TProfil profil = FPeToataFereastra && FPProfil ? *FPProfil : TProfil();
    profil.Obs.clear();
    return profil;
}
