// Changes of a window's tree that keep its registers in step: inserting sashes, dividing and emptying openings.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FormaCercevea.h"
#include "design/model/window/Parcurgere.h"

namespace {

// Both insertion methods call this once the old content is gone and before the sash is registered,
// because registering chooses the handle side from the opening mode. For irregular shapes it also
// comes after the fit tests, so a refused sash does not pass on its mode or hardware.
void PreiaDeschiderea(TOchi& ochi, const TCerceveaNoua& ccv) {
    ochi.FModDeschidere = ccv.TipDeschidere;
    ochi.FGrupaFeronerie = ccv.GrupaFeronerie;
    ochi.FFeronerie = ccv.Feronerie;
}

// The set is placed later, from the rows of the sash that this one replaces.
void AmanaSetul(TOchi& ochi, const TCerceveaNoua& ccv) {
    // This flag makes RefaceSeturiFeronerieDacaTrebuie place the set on its next run.
    ochi.FRama->FSetFeroTrebuieRefacut = true;
    // The two copies below write through the opening's dataset pointers, so the datasets must
    // exist first, even when just one of the old sets was handed over.
    if (ccv.cdsSetFeroVechi || ccv.cdsSetFeroOrigVechi) ochi.Recreaza_FcdsSetFer();
    if (ccv.cdsSetFeroVechi) CopiazaDateCDS(*ochi.FcdsSetFer, *ccv.cdsSetFeroVechi);
    if (ccv.cdsSetFeroOrigVechi) CopiazaDateCDS(*ochi.FcdsSetFerOrig, *ccv.cdsSetFeroOrigVechi);
    ochi.SetAuFostSchimbariManualeInCdsSetFer(ccv.AuFostSchimbariManualeVechi);
    ochi.FCuloareFeronerieAleasa = ccv.CuloareFeronerieAleasaVechi;
    if (ccv.CerceveaVeche) ochi.FRama->PastreazaInaltimeaCeruta(*ccv.CerceveaVeche);
}

// Replaces a placeholder in the first bar's distance. Returns whether there was one.
bool RezolvaDistanta(TImpartLat& bandou, const TLatura& latura) {
    // With a frame profile of 70 and a bar of 80, the start placeholder becomes 70 + 80 = 150. On
    // a side 1000 long the end placeholder becomes 1000 - 80 - 70 = 850. A real distance is left
    // alone and gives false, so the caller knows that another try would be pointless.
    if (bandou.Dim == TFereastraUsa::DimLaInceput)
        bandou.Dim = latura.FLSt->FProfil.C_Total + bandou.Profil.C_Total;
    else if (bandou.Dim == TFereastraUsa::DimLaSfarsit)
        bandou.Dim = latura.Length() - bandou.Profil.C_Total - latura.FLDr->FProfil.C_Total;
    else
        return false;
    return true;
}

// Collects the openings that can still be divided, depth first. An opening with a sash is not a
// leaf itself: the walk goes on in the sash's inner opening. The result holds plain pointers,
// valid as long as the tree below the start is not emptied.
void AdunaFrunzele(TOchi* ochi, std::vector<TOchi*>& frunze) {
    if (ochi->FRama) return AdunaFrunzele(ochi->FRama->FOchi.get(), frunze);
    if (!ochi->EOchiImpartit()) frunze.push_back(ochi);
    for (const auto& copil : ochi->FOchiuri) AdunaFrunzele(copil.get(), frunze);
}

TTermopan PrimulTermopan(TOchi& ochi, TTipCautareTermopan unde, const TTermopan& altfel) {
    return ElementSau(ochi.ListaTermopaneDimPeste0mm(unde), 0, altfel);
}

} // namespace

// ---- Sashes ----

TDecalajeRama TFereastraUsa::CalculeazaDecalajeRamaInOchi(TOchi* O, const TProfil& St, const TProfil& Dr,
                                                          const TProfil& Sus, const TProfil& Jos) {
    // Distance from the opening's edge to the sash's edge on one side. With C_Int 20, C_Luft 12,
    // C_LuftSupCcvTotal 0 and C_Buza 8 it is 20 + 12 + 0 - 8 = 24. IntroduceRama moves the sash
    // inwards by it, so an opening 600 wide with 24 on both sides takes a sash of 552.
    const auto decalaj = [](const TProfil* alOchiului, const TProfil& alCercevelei) {
        return alOchiului->C_Int + alOchiului->C_Luft + alCercevelei.C_LuftSupCcvTotal() - alCercevelei.C_Buza;
    };
    return {decalaj(O->PProfilSt(), St), decalaj(O->PProfilDr(), Dr), decalaj(O->PProfilSus(), Sus),
            decalaj(O->PProfilJos(), Jos)};
}

// The profiles come by value, so changes made to them here do not reach the caller. The result is
// the last sash number in use: with no opening selected, it is the number of an earlier sash and
// nothing was inserted.
int TFereastraUsa::IntroduceRama(const TCerceveaNoua& Ccv, TProfil ProfilStC, TProfil ProfilSusC, TProfil ProfilDrC,
                                 TProfil ProfilJosC) {
    MarcheazaSchimbat();
    TOchi* ochi = OchiSelectat();
    if (!ochi) return FNrUltimeiRame;

    // The former content has to leave the registers before a new sash takes its place in the
    // opening, since FRame and FOchiuri hold plain pointers to it.
    GolesteOchiulSelectat();
    FVarDefO->ModificaC_LuftSupCcv(*ochi, Ccv.TipDeschidere, true, ProfilStC, ProfilSusC, ProfilDrC, ProfilJosC);
    PreiaDeschiderea(*ochi, Ccv);
    // Mind the order: this call takes left, right, top, bottom, while the parameters of
    // IntroduceRama come as left, top, right, bottom.
    const TDecalajeRama decalaje = CalculeazaDecalajeRamaInOchi(ochi, ProfilStC, ProfilDrC, ProfilSusC, ProfilJosC);
    // Two numbers are used up, one for the sash and one for the opening inside it. Both are taken
    // before the hardware set is tried.
    auto rama = std::make_unique<TRama>(++FNrUltimeiRame, ++FNrUltimuluiOchi, ochi->Left() + decalaje.Left,
                                        ochi->Top() + decalaje.Top, ochi->FWidth - decalaje.Left - decalaje.Right,
                                        ochi->FHeight - decalaje.Top - decalaje.Bottom, ochi, this, ProfilStC,
                                        ProfilSusC, ProfilDrC, ProfilJosC);
    InregistreazaCercevea(ochi, std::move(rama), Ccv);
    PuneSetulSauScoateCerceveaua(ochi, Ccv, 0);
    return FNrUltimeiRame;
}

// Takes ownership of the shape. The fit is tested after the opening has been emptied, so a refusal
// shows a message and leaves the opening without its former content. As in IntroduceRama, the
// result is the last sash number, unchanged when nothing was inserted.
int TFereastraUsa::IntroduceRamaNereg(const TCerceveaNoua& Ccv, std::unique_ptr<TFormaNereg> FormaN,
                                      TLatura* LBalamaleOchi, TLatura* LBalamaleCcv) {
    MarcheazaSchimbat();
    TOchi* ochi = OchiSelectat();
    if (!ochi || !ochi->FFormaNereg || !FormaN) return FNrUltimeiRame;

    GolesteOchiulSelectat();
    // The fit is measured against the inner shape, which is therefore rebuilt for the emptied
    // opening. Without an inner shape there is nothing to fit into.
    ochi->Reface_FormaNC_Int();
    if (!ochi->FFormaNC_Int) return FNrUltimeiRame;

    PuneLuftulCercevelei(*ochi, Ccv.TipDeschidere, *FormaN);
    FormaN->FLaturaBalamaleCcv = LBalamaleCcv;
    // The check against the steps runs on the fitted shape, and just when the fitting succeeded.
    if (!PotrivesteFormaCercevelei(*FormaN, *ochi->FFormaNC_Int) || !IncapePesteTrepte(*FormaN, *ochi)) {
        FVarDefO->AfiseazaMesaj(DenumireInMesaje() + u": "_s + FRS->rsCcvNuPoateFiPusa + u'!');
        return FNrUltimeiRame;
    }
    PreiaDeschiderea(*ochi, Ccv);
    ochi->FFormaNereg->FLaturaBalamaleOchiCuCcv = LBalamaleOchi;

    // The shape moves into the sash here, so FormaN is empty from this line on.
    InregistreazaCercevea(
        ochi, std::make_unique<TRama>(++FNrUltimeiRame, ++FNrUltimuluiOchi, ochi, this, std::move(FormaN)), Ccv);
    // These steps work through the opening's FRama, so they must follow the registration.
    ochi->FRama->Seteaza_TLatura_LTocPeCareSta();
    ochi->CalculeazaPuncteInterioareForma();
    ochi->FRama->FOchi->Reface_FormaNCote();

    // With this switch on, the rows of the old set are merely kept and the sash stays without
    // further test. Otherwise the set is placed now, starting from the old handle height, and the
    // sash goes if that fails.
    if (FVarDefO->swIntroduceRamaFaraSetFero)
        AmanaSetul(*ochi, Ccv);
    else
        PuneSetulSauScoateCerceveaua(ochi, Ccv, Ccv.InaltimeManerDinSetVechi);
    return FNrUltimeiRame;
}

// The opening owns the sash and the sash owns its inner opening; FRame and FOchiuri only point to
// them. The opening must hold no other sash at this point, or the assignment would destroy one
// that is still registered.
void TFereastraUsa::InregistreazaCercevea(TOchi* O, std::unique_ptr<TRama> Rama, const TCerceveaNoua& Ccv) {
    O->FRama = std::move(Rama);
    FRame.push_back(O->FRama.get());
    FOchiuri.push_back(O->FRama->FOchi.get());
    GolesteListeleSortate();
    O->SeteazaSimplu_DeschidereInterior(Ccv.swDeschidereInt);
    O->FActiv = Ccv.swActiv;
    // Needs the opening mode, which the callers have already set through PreiaDeschiderea.
    O->FRama->Seteaza_PozLaturaManer_DupaModDeschidere();
}

// A sash is not kept without its hardware set. When placing it returns false or throws, the
// opening is emptied again and gets the default glass unit; an exception then continues to the
// caller.
void TFereastraUsa::PuneSetulSauScoateCerceveaua(TOchi* O, const TCerceveaNoua& Ccv, int CotaManer) {
    const auto scoate = [&] {
        // GolesteOchiulSelectat works on the selection, which may have changed while the set was
        // being placed.
        SelecteazaOchi(O->FNrOchi);
        GolesteOchiulSelectat();
        O->FTermopan = FTermopanImplicit;
    };
    bool pus = false;
    try {
        pus = O->FIntrodSetFero->IntroduceSetFeronerieCuReincercareCotaManer(
            CotaManer, {Ccv.cdsSetFeroVechi, Ccv.cdsSetFeroOrigVechi, Ccv.AuFostSchimbariManualeVechi,
                        Ccv.CuloareFeronerieAleasaVechi});
    } catch (...) {
        scoate();
        throw;
    }
    if (!pus) scoate();
}

// ---- Dividing ----

void TFereastraUsa::InregistreazaCopiii(TOchi* O) {
    // Children fresh from a division have no content of their own, so one level is enough. The
    // counter moves on by their number: with 7 as the last one used, three children take it to 10.
    for (const auto& copil : O->FOchiuri) FOchiuri.push_back(copil.get());
    FNrUltimuluiOchi += O->NrOchiuri();
    GolesteListeleSortate();
}

void TFereastraUsa::ImparteOchiDupaNr(int Nr, TImpartire TipImpartire, int NrO, const std::vector<double>& DimImp,
                                      const TProfilTeuri& ProfilTeuri) {
    TOchi* ochi = GetOchiDupaNr(Nr);
    if (!ochi) return;
    MarcheazaSchimbat();
    // The old content is taken out of the registers while it can still be walked. The division
    // then numbers its children from the first free number.
    ScoateContinutulDinListe(ochi);
    if (ochi->Imparte(TipImpartire, NrO, ProfilTeuri, FNrUltimuluiOchi + 1, DimImp)) InregistreazaCopiii(ochi);
}

void TFereastraUsa::ImparteOchiSelectat(TImpartire TipImpartire, int NrO, const std::vector<double>& DimImp,
                                        const TProfilTeuri& ProfilTeuri) {
    MarcheazaSchimbat();
    if (OchiSel() >= 0) ImparteOchiDupaNr(OchiSel(), TipImpartire, NrO, DimImp, ProfilTeuri);
}

void TFereastraUsa::ImparteOchiNeregDupaNr(int Nr, TTipImpNereg TipImpartire, TDimImpartLat DimImpNereg,
                                           bool ImpartireGrupata) {
    TOchi* ochi = GetOchiDupaNr(Nr);
    if (!ochi || !ochi->FFormaNereg) return;
    MarcheazaSchimbat();
    if (ImpartireGrupata) {
        StergeBandouGrupatLaOchiNr(Nr, DimImpNereg); // may empty an opening around this one
        // The earlier pointer may refer to a destroyed opening by now, so the opening is looked up
        // again by number. If it is gone, the null makes the grouped division return at once.
        ImparteOchiNeregGrupat(GetOchiDupaNr(Nr), TipImpartire, DimImpNereg);
    } else {
        GolesteOchiul(ochi);
        // The lambda holds the bars by reference. If the first try fails and the first bar has a
        // placeholder distance, RezolvaDistanta replaces it in place and the second try sees the
        // real value. With a real distance there is no second try.
        const auto imparte = [&] { return ochi->ImparteOchiNeregulat(TipImpartire, DimImpNereg, FNrUltimuluiOchi); };
        if (imparte() || (!DimImpNereg.empty() &&
                          RezolvaDistanta(DimImpNereg[0], *ochi->FFormaNereg->FLaturaSelectata) && imparte()))
            InregistreazaCopiii(ochi);
    }
    CalculeazaPuncteInterioareFormeNereg();
}

void TFereastraUsa::ImparteOchiNeregSelectat(TTipImpNereg TipImpartire, const TDimImpartLat& DimImpNereg,
                                             bool ImpartireGrupata) {
    MarcheazaSchimbat();
    if (OchiSel() >= 0) ImparteOchiNeregDupaNr(OchiSel(), TipImpartire, DimImpNereg, ImpartireGrupata);
}

// The grouped bars are worked out once for the base opening, on a copy, and then offered to its
// leaves. The division type counts in that first step; the leaves themselves are divided with
// tinDreapta. Leaves that refuse the bars stay undivided.
void TFereastraUsa::ImparteOchiNeregGrupat(TOchi* OchiBaza, TTipImpNereg TipImpartire,
                                           const TDimImpartLat& DimImpNereg) {
    TDimImpartLat bandouri = DimImpNereg;
    if (!OchiBaza || !OchiBaza->CalculeazaImpartireNeregGrupata(TipImpartire, bandouri)) return;
    std::vector<TOchi*> frunze;
    // Gathered before the first division, so that new children are not divided again by the same
    // bars.
    AdunaFrunzele(OchiBaza, frunze);
    for (TOchi* frunza : frunze)
        if (frunza->ImparteOchiNeregulat(tinDreapta, bandouri, FNrUltimuluiOchi)) InregistreazaCopiii(frunza);
}

void TFereastraUsa::StergeBandouGrupatLaOchiNr(int NrO, TDimImpartLat DimImpNereg) {
    MarcheazaSchimbat();
    if (!FFormaNereg || !GetOchiDupaNr(NrO)) return;
    // Bars with an ID of 0 or less belong to no group. If they stayed in the list, the search
    // below would also empty openings whose bars are merely ungrouped.
    std::erase_if(DimImpNereg, [](const TImpartLat& bandou) { return bandou.IDGrupa <= 0; });

    // Emptying an opening changes FOchiuri, so the search starts afresh after it instead of
    // continuing an iteration. It ends when no registered opening has a bar of the group.
    for (const TImpartLat& sters : DimImpNereg) {
        const auto areGrupa = [&](const TOchi* ochi) {
            return std::ranges::count(Bandourile(ochi), sters.IDGrupa, &TImpartLat::IDGrupa) > 0;
        };
        while (TOchi* ochi = Primul(FOchiuri, areGrupa)) GolesteOchiul(ochi);
    }

    const TOchi* baza = GetOchiDupaNr(NrO); // gone when an opening around it had a bar of the group
    if (!baza || !baza->FFormaNereg) return;
    // The base shape keeps its own list of grouped bars, which emptying the openings around the
    // leaves need not touch, so the entries are removed here by ID.
    TDimImpartLat& grupe = baza->FFormaNereg->FDimImpartLatGrupa;
    for (const TImpartLat& sters : DimImpNereg)
        if (const auto grupa = std::ranges::find(grupe, sters.IDGrupa, &TImpartLat::IDGrupa); grupa != grupe.end())
            grupe.erase(grupa);
}

void TFereastraUsa::StergeBandouGrupatLaOchiSelectat(const TDimImpartLat& DimImpNereg) {
    MarcheazaSchimbat();
    if (OchiSel() >= 0) StergeBandouGrupatLaOchiNr(OchiSel(), DimImpNereg);
}

// ---- Emptying ----

void TFereastraUsa::ScoateContinutulDinListe(TOchi* O) {
    // Unregisters what is inside the opening, down to the innermost level, by calling
    // ScoateDinListe in turn. The opening itself stays registered and nothing is destroyed, so the
    // caller still has to empty it.
    for (const auto& copil : O->FOchiuri) ScoateDinListe(copil.get());
    if (O->FRama) ScoateDinListe(O->FRama.get());
}

void TFereastraUsa::ScoateDinListe(TOchi* O) {
    ScoateContinutulDinListe(O);
    std::erase(FOchiuri, O);
    // The window and its panel, if it has one, are both told to forget the opening, so neither
    // refers to it after it is destroyed.
    UitaSprosurile(O);
    if (FParintePanou) FParintePanou->UitaSprosurile(O);
    GolesteListeleSortate();
}

void TFereastraUsa::ScoateDinListe(TRama* R) {
    ScoateDinListe(R->FOchi.get());
    std::erase(FRame, R);
}

void TFereastraUsa::ScoateOchiDinListe(int Nr) {
    MarcheazaSchimbat();
    if (TOchi* ochi = GetOchiDupaNr(Nr)) ScoateDinListe(ochi);
}

void TFereastraUsa::ScoateRamaDinListe(int Nr) {
    MarcheazaSchimbat();
    if (TRama* rama = GetRamaDupaNr(Nr)) ScoateDinListe(rama);
}

// Registers first, tree second: the walk needs the children and the sash alive, and the registers
// would otherwise keep pointers to destroyed objects.
void TFereastraUsa::GolesteOchiul(TOchi* O) {
    ScoateContinutulDinListe(O);
    if (O->FFormaNereg)
        O->GolesteOchiul();
    else
        O->Goleste();
    // Unregistering clears the sorted lists just when there was content to take out. This call
    // covers an opening that had neither children nor a sash.
    GolesteListeleSortate();
}

void TFereastraUsa::GolesteOchiulDupaNr(int NrO) {
    MarcheazaSchimbat();
    if (TOchi* ochi = GetOchiDupaNr(NrO)) GolesteOchiul(ochi);
}

// Replaces the content with one glass unit chosen from those found inside. An opening that is
// already plain glass is emptied with no choice of unit and no repair. Otherwise the closing
// repair may throw when a hardware set cannot be placed.
void TFereastraUsa::GolesteOchiulSelectat() {
    MarcheazaSchimbat();
    TOchi* ochi = OchiSelectat();
    if (!ochi) return;
    if (ochi->EOchiCuGeam()) return GolesteOchiul(ochi);

    // A series with offsets glazes its frame and its sashes with different units.
    const bool cuDecalaje = !DecalajeGeamToc().isEmpty();
    // Both facts and both units must be read before the emptying, which removes the sash and the
    // openings they come from.
    const bool inToc = ochi->EOchiInToc(), cerceveaInToc = inToc && ochi->FRama;
    const TTermopan alCercevelei = PrimulTermopan(*ochi, cuDecalaje ? tctInCcv : tctToate, FTermopanImplicit);
    // The fallback is an empty unit, not the default one, so the branches below can tell that the
    // frame had none. Without offsets both variables hold the same unit: if the first one found is
    // A, an opening in the frame gets A again.
    const TTermopan alTocului = cuDecalaje ? PrimulTermopan(*ochi, tctInToc, {}) : alCercevelei;
    GolesteOchiul(ochi);

    if (cerceveaInToc && cuDecalaje)
        ochi->SchimbaTermopan(alCercevelei, {});
    else if (!inToc)
        ochi->SchimbaSimpluTermopan(alCercevelei);
    else if (!alTocului.Cod.isEmpty() || !alTocului.Denumire.isEmpty()) // a unit made of layers needs no code
        ochi->SchimbaSimpluTermopan(alTocului);
    else
        ochi->SchimbaTermopan(FTermopanImplicit, {});
    AjusteazaDupaCreareaCompleta();
}

// ---- After a change ----

int TFereastraUsa::CautaNrUltimuluiOchi() const {
    // With no openings the result is 0, so the next number taken is 1.
    int ultimul = 0;
    for (const TOchi* ochi : FOchiuri) ultimul = std::max(ultimul, ochi->FNrOchi);
    return ultimul;
}

void TFereastraUsa::CalculeazaPuncteInterioareFormeNereg() {
    if (!FFormaNereg) return;
    for (TOchi* ochi : FOchiuri) ochi->CalculeazaPuncteInterioareForma();
}

void TFereastraUsa::AjusteazaDupaCreareaCompleta() {
    // The sets come before the accessories; a failure throws and leaves the accessories as they
    // are. While a modification is in progress both repairs return at once, so nothing is thrown.
    if (!RefaceSeturiFeronerieDacaTrebuie())
        throw EMesajUtilizator(DenumireInMesaje() + u": "_s + FRS->rsCcvNuPoateFiPusa);
    RefaceAccAsociateCuTermopaneDacaTrebuie();
}
