// The yes-or-no questions that rules, costing and reports ask a window, and the profile that stands for each kind.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"

using std::ranges::any_of;

namespace {

// Whether an opening that holds a sash passes the test.
template <class TTest>
bool VreoCercevea(const TFereastraUsa& fereastra, TTest test) {
    // FRama is checked before the test runs, so the tests passed in here can use the sash of the
    // opening without checking it. A window without sashes gives false.
    return any_of(fereastra.FOchiuri, [&](TOchi* ochi) { return ochi->FRama && test(*ochi); });
}

// The last row with one of the codes whose side carries the profile decides.
bool AreArticolPeProfil(TOchi& ochi, int idProfil, const TStringList& coduri) {
    TKSClientDataSet* set = ochi.cdsSetFerOchiActiv();
    if (!set || !set->Active()) return false;
    const TField &cod = set->FieldByName(u"Cod"_s), &cantitate = set->FieldByName(u"Cantitate"_s);
    const TField &locMontaj = set->FieldByName(u"LocMontaj"_s), &laturaRand = set->FieldByName(u"Latura"_s);
    bool are = false;
    // Leaves the dataset at its end; the row that was current before is not restored.
    for (set->First(); !set->Eof(); set->Next()) {
        if (cantitate.AsFloat() <= 0 || coduri.IndexOf(cod.AsString()) < 0) continue;
        // Rows with "T" are looked up on the sides of the opening itself, the others on those of
        // its sash. The sash is not checked for null, so this may only be called for openings that
        // have one.
        const TFormaNereg* forma = locMontaj.AsString() == u"T"_s ? ochi.FFormaNereg.get() : ochi.FRama->FN();
        const TLatura* latura = forma ? forma->LaturaDupaIDProfil(idProfil) : nullptr;
        if (!latura) continue;
        const TPozitieProfilSDSJ pozitie =
            ochi.FFunctiiNV->PozitieLaturaDupaCampulLaturaFero(laturaRand.AsString(), ochi);
        // Assigned and not accumulated: if a first row fits the side and a later one with the same
        // profile does not, the answer is false. Rows skipped above leave the earlier answer as it
        // is.
        are = pozitie != ppNu && pozitie == latura->PozitieProfil();
    }
    return are;
}

bool PanoulLivreazaPeFereastra(const TPanou& panou, const TFereastraUsa* fereastra) {
    for (const TLatura* latura : Laturile(panou.FFormaNereg.get())) {
        const TProfileSupLatura* lista = latura->FProfileSupLatura.get();
        // The profiles are numbered from 1 up to and including Count(). A side without a list is
        // skipped. The panel may serve several windows, so each profile must also belong to this
        // one.
        for (int i = 1; lista && i <= lista->Count(); ++i)
            if (lista->GetProfile(i)->LivrarePeFer() && lista->FereastraDeCareAparinte(i) == fereastra) return true;
    }
    return any_of(panou.FProfileLegatura, [&](const auto& legatura) {
        return legatura->LivrarePeFer() && legatura->FereastraDeCareAparinte() == fereastra;
    });
}

// Walks through all bars without stopping, so the last match in the order of the openings wins.
// Null when no bar is of the kind asked for.
TProfil* UltimulBandou(const TFereastraUsa& fereastra, bool (TFunctiiNVBaza::*esteDeFel)(const QString&) const) {
    TProfil* ultimul = nullptr;
    for (TOchi* ochi : fereastra.FOchiuri)
        for (TProfil* profil : ProfileleBandourilor(ochi))
            if ((fereastra.FFunctiiNV->*esteDeFel)(profil->TipProfil)) ultimul = profil;
    return ultimul;
}

// Turns a missing profile into a default one, so the methods that return a profile by value need
// no null check. Their callers can't tell from a pointer whether the profile existed.
TProfil Copie(const TProfil* profil) { return profil ? *profil : TProfil(); }

} // namespace

// ---- Shape ----

TCustomFormaNereg* TFereastraUsa::FN() { return FFormaNereg; }

bool TFereastraUsa::AreIntradevarFormeNereg(TModInsumareElemente Mod) {
    // A rectangular window answers at once, without asking SeNumara. For the others, having an
    // irregular shape is not enough: some opening must really deviate from a rectangle.
    if (!FFormaNereg) return false;
    sw = SeNumara(Mod);
    return sw && any_of(FOchiuri, [](TOchi* ochi) { return !ochi->FormaEsteDreptunghi(); });
}

bool TFereastraUsa::AreUnghiuriSauBolte(TModInsumareElemente Mod) {
    if (!FFormaNereg) return false;
    sw = SeNumara(Mod);
    return sw && any_of(FOchiuri, [](TOchi* ochi) { return ochi->FormaAreBolte() || ochi->FormaAreUnghiuri(); });
}

bool TFereastraUsa::AreBolte() const { return FFormaNereg && any_of(FOchiuri, &TOchi::FormaAreBolte); }
// A window without an irregular shape is a rectangle, so its four sides are clear by definition.
bool TFereastraUsa::AreSusJosStDrClare() { return !FFormaNereg || FFormaNereg->AreSusJosStDrClare(); }

bool TFereastraUsa::ToateLaturileToculuiAuAcelasiProfil() {
    return OchiRadacina() && OchiRadacina()->ToateLaturileAuAcelasiProfil(false, false);
}

// ---- Openings, sashes and bars ----

bool TFereastraUsa::AreStulp() const { return PProfilStulp() != nullptr; }

bool TFereastraUsa::AreSprosuri() {
    return any_of(FOchiuri, [](const TOchi* ochi) { return ochi->FSprosuri != nullptr; });
}

bool TFereastraUsa::AreSprosuriTip(TTipSpros Tip) {
    return any_of(FOchiuri, [&](TOchi* ochi) { return ochi->AreSprosuriTip(Tip); });
}

bool TFereastraUsa::AreOchiFixIntInToc() const {
    return any_of(FOchiuri, [](TOchi* ochi) { return ochi->EOchiInToc() && ochi->EOchiCuGeamDimPeste0mm(); });
}

bool TFereastraUsa::EOchiCuGeam(const TOchi* O) {
    // The division is kept in different places: irregular openings list their bars in
    // FDimImpartLat, rectangular ones say it in FImpartire. An opening with a sash doesn't count,
    // as its glass belongs to the opening inside the sash.
    return O && !O->FRama && (O->FFormaNereg ? O->FFormaNereg->FDimImpartLat.empty() : O->FImpartire == imNU);
}

bool TFereastraUsa::EOchiImpartitSauCuCercevea(const TOchi* O) { return O && (O->EOchiImpartit() || O->FRama); }
// Compares the ring around the opening with the frame, so an opening nested inside a divided sash
// counts as well.
bool TFereastraUsa::EOchiInCercevea(const TOchi* O) const { return O && O->RamaInCareEste() != Toc(); }
bool TFereastraUsa::EOchiCuFeronerie(const TOchi* O) { return O && O->FRama && !O->FFeronerie[0].isEmpty(); }

// ---- Hardware ----

bool TFereastraUsa::AreDeschidere(TSetModDeschidere Moduri) const {
    return VreoCercevea(*this, [&](const TOchi& ochi) { return Moduri.Contains(ochi.FModDeschidere); });
}

bool TFereastraUsa::AreFeronerie(TSetModDeschidere Moduri) const {
    // Goes by the opening type, translated into a mode by FFunctiiNV, whereas AreDeschidere reads
    // the mode stored in the opening.
    return VreoCercevea(*this,
                        [&](TOchi& ochi) { return Moduri.Contains(FFunctiiNV->ModDeschidere_RO(ochi.OpeningType())); });
}

bool TFereastraUsa::AreDeschidereCulisanta_PtFonic() const {
    return VreoCercevea(*this,
                        [](TOchi& ochi) { return ochi.OpeningType() == u"CS"_s || ochi.OpeningType() == u"CD"_s; });
}

bool TFereastraUsa::AreFeronerieDeUsa() {
    return VreoCercevea(*this, [](const TOchi& ochi) { return ochi.FFeronerie[1] == u"Usa"_s; });
}

// Returns the details of the first sash whose article is a lock, in the order of the openings. An
// empty result means that there is none.
std::optional<TDetaliiCremon> TFereastraUsa::AreFeronerieCuBroasca() {
    for (const TOchi* ochi : FOchiuri) {
        if (!ochi->FRama) continue;
        const TDetaliiCremon detalii = ochi->FRama->DetaliiCremonDinSet();
        if (FFunctiiNV->TipArticol_RO_Broasca(detalii.TipArt)) return detalii;
    }
    return {};
}

bool TFereastraUsa::ProfilDupaIDAreFeronerieCuArticol(int IDUnicPr, const QString& ListaCRLFArticole) const {
    // The text is split once, before the openings are walked, and the same list serves all of
    // them.
    const TStringList coduri = ListaDinText(ListaCRLFArticole);
    return VreoCercevea(*this, [&](TOchi& ochi) { return AreArticolPeProfil(ochi, IDUnicPr, coduri); });
}

QString TFereastraUsa::PrimaCuloareFixaFeronerie() const {
    // Ring 1 is read only after AreCercevea() has confirmed that there is a sash; otherwise the
    // result is an empty string.
    return AreCercevea() ? GetRame(1)->FParinteOchi->FCuloareFixaFeronerie : QString();
}

// ---- Opening outwards ----

bool TFereastraUsa::AreDeschidereExtInToc() {
    return VreoCercevea(*this, [](TOchi& ochi) { return ochi.DeschidereExterior() && ochi.EOchiInToc(); });
}

bool TFereastraUsa::AreDeschidereIntInToc() const {
    return VreoCercevea(*this, [](TOchi& ochi) { return ochi.DeschidereInterior() && ochi.EOchiInToc(); });
}

bool TFereastraUsa::CreataCaFiindCuDeschidereExteriorSiNuAreCcv() const {
    // A single ring means that there is only the frame, so no sash can show the direction and the
    // flag set at creation counts.
    return FCreataCaFiindCuDeschidereExterior && NrTotalRame() == 1;
}

std::optional<QChar> TFereastraUsa::CautaProfilIntExt() const {
    const auto fixeaza = [](const TProfil& profil) { return profil.IntExt == u'E' || profil.IntExt == u'I'; };
    for (const TRama* rama : FRame)
        for (const TLatura* latura : Laturile(rama->FN()))
            if (fixeaza(latura->FProfil)) return latura->FProfil.IntExt;
    for (const TOchi* ochi : FOchiuri)
        for (const TImpartLat& bandou : Bandourile(ochi))
            if (fixeaza(bandou.Profil)) return bandou.Profil.IntExt;
    return {};
}

bool TFereastraUsa::EsteCuDeshidereExt() {
    if (AreCercevea()) return AreDeschidereExtInToc();
    const std::optional<QChar> fixata = CautaProfilIntExt();
    return fixata ? *fixata == u'E' : FCreataCaFiindCuDeschidereExterior;
}

bool TFereastraUsa::EsteUsaCuDeshidereExt() {
    if (!EsteUsaDeOriceTip()) return false;
    const auto staPeToculDeJos = [&](TOchi& ochi) {
        return ochi.PProfilJos()->IDUnicProfil == Toc()->PProfilJos()->IDUnicProfil;
    };
    // The flag counts only while no sash stands on the bottom profile of the frame, which includes
    // a door without any sash. Once one does, the sashes themselves decide below.
    if (FCreataCaFiindCuDeschidereExterior && !VreoCercevea(*this, staPeToculDeJos)) return true;

    const std::vector<TRama*> cercevele = Cercevele();
    // Y grows downwards, so the lowest sash has the largest Bottom: of 1200 and 2100 the second is
    // taken. Without sashes the iterator is at the end and must not be dereferenced; the answer is
    // then false.
    const auto ceaMaiDeJos = std::ranges::max_element(cercevele, {}, &TRama::Bottom);
    return ceaMaiDeJos != cercevele.end() && (*ceaMaiDeJos)->FParinteOchi->DeschidereExterior();
}

bool TFereastraUsa::ProfileInversateIntExt() {
    if (!AreDeschidereExtInToc()) return false;
    // One outward sash beside fixed glass in the frame reverses the profiles only under
    // ttbDescExtInToc. Under the other settings, everything in the frame has to agree: no inward
    // sash and no fixed opening.
    return TipInversareTocIntExt() == ttbDescExtInToc || (!AreDeschidereIntInToc() && !AreOchiFixIntInToc());
}

bool TFereastraUsa::TocInversatIntExt() {
    // True when exactly one of the two holds. With InversareIntExtBlocata set the answer is the
    // opposite of ProfileInversateIntExt(); without it, or without a frame profile, it is the
    // same.
    return ProfileInversateIntExt() != (PProfilToc() && PProfilToc()->InversareIntExtBlocata);
}

// ---- Options, accessories and additional profiles ----

bool TFereastraUsa::AreOptiuneSel(const QString& Optiune) {
    // An option chosen for the whole order applies to its windows too. The window's own list is
    // asked first, and the order only if there is one.
    return FOptiuniSel.IndexOf(Optiune) >= 0 ||
           (ParinteComanda() && ParinteComanda()->FOptiuniSel.IndexOf(Optiune) >= 0);
}

bool TFereastraUsa::HasAdditionalProfilesWithWeldingOnFrame() { return AreSuduraLaColturi(*FPrSup); }
bool TFereastraUsa::AreAccesoriiIncluseInComanda() { return AreAccesoriuInclusInComanda(*FAccesorii); }
bool TFereastraUsa::AreAccesoriiIncluseLaListare() { return AreAccesoriuListat(*FAccesorii); }

bool TFereastraUsa::AreAccCuLivrarePeFer(const QString& GrupeAcceptate) const {
    const QStringList grupe = GrupeAcceptate.split(u',');
    return any_of(FAccesorii->FAccesorii, [&](const TAccesoriu& accesoriu) {
        // Empty text accepts every group. It needs its own test because splitting an empty string
        // gives a list with one empty entry, which would match only accessories without a group.
        return accesoriu.LivrarePeFer && (GrupeAcceptate.isEmpty() || TextInTablou(accesoriu.Grupa, grupe));
    });
}

bool TFereastraUsa::AreAccSauPrCuLivrarePeFer() const {
    // Profiles with FEsteBuzaToc are left out for the window's own sides. The check of the panel
    // makes no such exception.
    const auto livrat = [](const TProfilSupLatura* profil) { return profil->LivrarePeFer() && !profil->FEsteBuzaToc; };
    return AreAccCuLivrarePeFer({}) || any_of(FPrSup->ProfileSupLaturi(), livrat) ||
           (FParintePanou && PanoulLivreazaPeFereastra(*FParintePanou, this));
}

// ---- Profiles ----

TProfil* TFereastraUsa::PProfilToc() const { return Toc() ? Toc()->PProfilSus() : nullptr; }
// Points into the window itself, as do the methods below, so the pointer is valid only as long as
// the window and its rings exist. The top side stands for the whole sash.
TProfil* TFereastraUsa::PProfilCcv() const { return AreCercevea() ? GetRame(1)->PProfilSus() : nullptr; }
TProfil* TFereastraUsa::PProfilBandou() const { return UltimulBandou(*this, &TFunctiiNVBaza::RO_ProfilT); }
TProfil* TFereastraUsa::PProfilStulp() const { return UltimulBandou(*this, &TFunctiiNVBaza::RO_ProfilStulp); }

TProfil* TFereastraUsa::PProfilPrag() const {
    TLatura* prag = FFormaNereg ? FFormaNereg->LaturaPrag() : nullptr;
    // The side that the shape reports must also pass the test on TipProfilConsDeb. A rectangular
    // window has no such side to ask and always gives null.
    return prag && FFunctiiNV->RO_ProfilPrag(prag->FProfil.TipProfilConsDeb) ? &prag->FProfil : nullptr;
}

TProfil* TFereastraUsa::PProfilDupaTipSimplu(TTipProfilSimplu Tip) const {
    switch (Tip) {
    case TTipProfilSimplu::Toc: return PProfilToc();
    case TTipProfilSimplu::Prag: return PProfilPrag();
    case TTipProfilSimplu::Ccv: return PProfilCcv();
    case TTipProfilSimplu::Bandou: return PProfilBandou();
    case TTipProfilSimplu::Stulp: return PProfilStulp();
    default: return nullptr;
    }
}

TProfil* TFereastraUsa::PProfilBazaDupaID(int IDPr) const {
    // The rings are searched first, then the bars, so the ID must be unique across both. A ring
    // without a shape is skipped. Null when neither has the ID.
    for (const TRama* rama : FRame)
        if (TLatura* latura = rama->FN() ? rama->FN()->LaturaDupaIDProfil(IDPr) : nullptr) return &latura->FProfil;
    TImpartLat* bandou = ImpartLatBandou(IDPr).ImpLat;
    return bandou ? &bandou->Profil : nullptr;
}

// These return copies: changing one does not alter the window, and it stays usable after the
// window has been replaced.
TProfil TFereastraUsa::ProfilToc() const { return Copie(PProfilToc()); }
TProfil TFereastraUsa::ProfilPrag() const { return Copie(PProfilPrag()); }
TProfil TFereastraUsa::ProfilCcv() const { return Copie(PProfilCcv()); }
TProfil TFereastraUsa::ProfilBandou() const { return Copie(PProfilBandou()); }
TProfil TFereastraUsa::ProfilStulp() const { return Copie(PProfilStulp()); }
