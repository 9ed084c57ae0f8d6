// The operations around a rebuild (RefacerePozitie.h): what comes before and after it, and its place in the order.
#include "design/editing/changes/SchimbareCuloare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/editing/changes/RefacerePozitie.h"
#include "design/editing/changes/Spune.h"
#include "design/editing/changes/UrmariProfil.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// Completes a rebuilt window that no order holds yet.
std::unique_ptr<TFereastraUsa> Desavarseste(std::unique_ptr<TFereastraUsa> fer, TOperatieSchimbCuloare operatie,
                                            TStringTreeNode* nod) {
    if (!fer) return nullptr;
    // The second rebuild is a profile change even after a colour change: the window has its new
    // colour by now, and opSchimbCul would give null for it. If it fails, the first result stays,
    // and its messages are dropped because no node is passed.
    if (fer->FEsteNecesaraRecreareaFerestrei) { // its hardware asked for more air gap
        if (auto aDouaOara = TRefacerePozitie(*fer->FNVEng, opSchimbProfil).RefaceFerUsa(*fer, nullptr))
            fer = std::move(aDouaOara);
    }
    if (operatie == opActualizCote) return fer;
    // Without an equalised window the rebuilt one is returned as it is. opActualizCote has left
    // before this step.
    if (auto egalizata = fer->FereastraEgalizataDacaSaBifat(nod)) return egalizata;
    return fer;
}

void EgalizeazaMembrii(TPanou& panou, TStringTreeNode* nod) {
    for (TFereastraUsa* membru : panou.ListaFerUsi())
        if (auto egalizat = membru->FereastraEgalizataDacaSaBifat(nod))
            panou.SetFereastraUsaDupaPozitie(membru->Pozitie(), std::move(egalizat));
}

// ---- All positions of an order ----

QString DeCeRamaneNeschimbata(const TObjComanda& obj, const QString& eticheta, TOperatieSchimbCuloare operatie,
                              const TCuloareSimplu& culoare) {
    const TNVTrsStringsV2& rs = *obj.FNVEng->RS();
    if (operatie == opSchimbProfil) return rs.rsProfilulNuAPututFiSchimbat;
    if (operatie == opActualizCote) return rs.rsNuSaPututFaceActualizarea;
    // Asked about the old position, which is still in the order after a failure. For a colour
    // change the reason is either that it has the colour already, which RefaceFerUsa doesn't
    // report, or a general refusal with the position's label.
    return FormateazaMesaj(obj.FCuloare == culoare ? rs.rsAreAceasiCuloare : rs.rsNuPoateFiSchimbataCuloareaLa,
                           {eticheta});
}

// Puts a rebuilt position in the place of this one. Returns false, and leaves it, when the rebuild had any message.
bool InlocuiestePozitia(TComandaCFU& comanda, TObjComanda& obj, TRefacerePozitie& refacere, bool egalizeaza,
                        TStringTreeNode* nod) {
    const auto faraMesaje = [nod] { return !nod || !nod->HasChildren(); };
    // Read before the exchange: once the order has taken the new position, obj may no longer
    // exist, and the new one is found by this number.
    const int pozitie = obj.Pozitie();
    if (auto* panou = dynamic_cast<TPanou*>(&obj)) {
        std::unique_ptr<TPanou> nou = refacere.RefacePanou(*panou, nod);
        // A rebuilt position with a message is thrown away, even if it is complete; for example, a
        // division that could not be carried over leaves the old panel in the order.
        if (!nou || !faraMesaje()) return false;
        comanda.SetPanouri(comanda.IndexPanouDupaPozitie(pozitie), std::move(nou));
        // Equalising comes after the check and works on the position in the order, so its messages
        // don't undo the exchange.
        if (egalizeaza) EgalizeazaMembrii(*comanda.PanouDupaPozitie(pozitie), nod);
    } else {
        std::unique_ptr<TFereastraUsa> noua = refacere.RefaceFerUsa(static_cast<TFereastraUsa&>(obj), nod);
        if (!noua || !faraMesaje()) return false;
        comanda.SetFerestreUsi(comanda.IndexFereastraDupaPozitie(pozitie), std::move(noua));
        if (egalizeaza) comanda.FereastraUsaDupaPozitie(pozitie)->EgalizeazaToateOchiurileDacaSaBifat(nod);
    }
    return true;
}

void RefacePozitiile(TComandaCFU& comanda, const TCuloareSimplu& culoare, TOperatieSchimbCuloare operatie,
                     TStringTreeNode* nod) {
    const TPastreazaPozitiile pastreaza(&comanda);
    const TNVTrsStringsV2& rs = *comanda.FRS;
    TRefacerePozitie refacere(*comanda.FNVEng, operatie, culoare);
    for (TObjComanda* obj : comanda.ListaFerUsiSiPanouri()) {
        const QString fel = dynamic_cast<TPanou*>(obj) ? rs.toPanou : rs.TraduceTipFerUsaDinRO(obj->FTip);
        const QString eticheta = fel + QString::number(obj->Pozitie());
        TStringTreeNode* nodPozitie = nod ? nod->AddChild(eticheta) : nullptr;
        // The reason goes below the messages of the rebuild itself. obj may be used here because a
        // false result leaves it in the order.
        if (!InlocuiestePozitia(comanda, *obj, refacere, operatie != opActualizCote, nodPozitie) && nodPozitie)
            nodPozitie->AddChild(DeCeRamaneNeschimbata(*obj, eticheta, operatie, culoare));
        // Nodes without children are removed, so the tree ends up naming just the positions that
        // have a message.
        TStringTreeNode::DeleteAndNilIfEmpty(nodPozitie);
    }
}

// Returns false when the order's series lacks the colour.
bool SchimbaCuloareaImplicita(TComandaCFU& comanda, const TCuloareSimplu& culoare, TStringTreeNode* nod) {
    TInlocuireProfile tabele(*comanda.FNVEng, opSchimbCul);
    tabele.FNod = nod;
    tabele.FCuloare = culoare;
    // The tables are opened before anything is changed, so a missing colour leaves the order as it
    // was.
    if (!tabele.DeschideTabeleSerie(comanda.FSerieProfile, comanda.FSubSerieProfile)) return false;
    // Compared while the order still has its old colour. If its hardware colour is the default for
    // that colour, it moves to the default for the new one; a colour chosen by hand stays.
    // SetCuloare must come last, or the old default could not be found.
    if (comanda.CuloareFeronerieImplicita() == tabele.CuloareFeronerieImplicita(comanda.Culoare(), true))
        comanda.SetCuloareFeronerieImplicita(tabele.CuloareFeronerieImplicita(culoare, true));
    comanda.SetCuloare(culoare);
    return true;
}

// ---- One profile on a whole window ----

// While it lives, the window's profile records may be changed as the model for a rebuild; then they are put back.
class TProfileImprumutate {
public:
    // Keeps the address of each record with a copy of its value. Profiles may be changed in
    // between, but sides and bars must not be added or removed, or the addresses would be stale
    // when the destructor writes to them.
    explicit TProfileImprumutate(const TFereastraUsa& fer) {
        for (const TOchi* ochi : fer.FOchiuri) {
            if (!ochi->FFormaNereg) continue;
            for (TLatura* latura : *ochi->FFormaNereg) FInainte.emplace_back(&latura->FProfil, latura->FProfil);
            for (TImpartLat& bandou : ochi->FFormaNereg->FDimImpartLat)
                FInainte.emplace_back(&bandou.Profil, bandou.Profil);
        }
    }
    // Also runs when the rebuild throws, so the window in the order gets its own profiles back.
    ~TProfileImprumutate() {
        for (auto& [loc, profil] : FInainte) *loc = std::move(profil);
    }
    TProfileImprumutate(const TProfileImprumutate&) = delete;
    TProfileImprumutate& operator=(const TProfileImprumutate&) = delete;

private:
    std::vector<std::pair<TProfil*, TProfil>> FInainte;
};

void PuneCodulPesteTot(TFereastraUsa& fer, const TProfil& profil) {
    if (profil.Cod.isEmpty() || !fer.EsteFormaNereg()) return;
    const TTipProfilSimplu fel = fer.FFunctiiNV->TipProfilSimpluConsDeb(profil);
    // Gives the profile where its kind is wanted and null elsewhere. For the kind Prag, daca(Toc)
    // is null and daca(Prag) is the profile, so the first argument below is empty and the second
    // one is filled.
    const auto daca = [&](TTipProfilSimplu cerut) { return fel == cerut ? &profil : nullptr; };
    using enum TTipProfilSimplu;
    if (fel == Toc || fel == Prag) fer.FFormaNereg->SchimbaCodVariantaProfile(daca(Toc), daca(Prag));
    if (fel == Ccv)
        for (const TRama* ccv : fer.Cercevele()) ccv->FN()->SchimbaCodVariantaProfile(profil);
    if (fel == Bandou || fel == Stulp)
        for (const TOchi* ochi : fer.OchiuriImpartite())
            ochi->FFormaNereg->SchimbaCodVariantaProfileImpartire(daca(Bandou), daca(Stulp));
}

std::unique_ptr<TFereastraUsa> RefacutaCuProfil(TFereastraUsa& fer, const TProfil* profil, TStringTreeNode* nod) {
    // The old window is the model that the rebuild reads, so the new code is first put into its
    // records. This object must live until the rebuild and Desavarseste are done; it then restores
    // the old window, which stays in the order if the result is null.
    const TProfileImprumutate model(fer);
    if (profil) PuneCodulPesteTot(fer, *profil);
    return Desavarseste(TRefacerePozitie(*fer.FNVEng, opSchimbProfil, {}, profil).RefaceFerUsa(fer, nod),
                        opSchimbProfil, nod);
}

TFereastraUsa* SchimbaProfilul(TFereastraUsa& fer, const std::optional<TProfil>& profil, TStringTreeNode* nod) {
    TComandaCFU* comanda = fer.ParinteComanda();
    NV_CHECK(comanda);
    const int pozitie = fer.Pozitie();
    QPoint selectat;
    // The middle of the selected opening: with Left 100 and FWidth 60 it is x = 130. The new
    // window has other opening objects, so the selection is found again by this point.
    if (TOchi* ochi = fer.OchiSelectat())
        selectat = {RoundSigur(ochi->Left() + ochi->FWidth / 2), RoundSigur(ochi->Top() + ochi->FHeight / 2)};

    std::unique_ptr<TFereastraUsa> refacuta = RefacutaCuProfil(fer, profil ? &*profil : nullptr, nod);
    if (!refacuta) return nullptr;
    comanda->SetFereastraUsaDupaPozitie(pozitie, std::move(refacuta));
    TFereastraUsa* noua = comanda->FereastraUsaDupaPozitie(pozitie);
    NV_CHECK(noua);

    const IFunctiiNV& functii = *noua->FFunctiiNV;
    // False without a given profile, so a plain rebuild skips both steps below.
    const bool alTocului =
        profil && (functii.RO_ProfilToc(profil->TipProfil) || functii.RO_ProfilPrag(profil->TipProfil));
    if (alTocului)
        for (const TLatura* latura : *noua->FFormaNereg) StergeProfileSupNepermise(*latura, nod);
    // Done for each bottom side of the frame after a change of frame, threshold or sash profile.
    // The ids are those of the new window, so this can't come before the rebuild.
    if (alTocului || (profil && functii.RO_ProfilCcv(profil->TipProfil)))
        for (const TLatura* latura : *noua->FFormaNereg)
            if (latura->PozitieProfil() == ppJos) PuneLacrimareleImplicite(*noua, latura->FProfil.IDUnicProfil);
    noua->Selecteaza(selectat.x(), selectat.y(), {tsOchiuri});
    return noua;
}

} // namespace

std::unique_ptr<TFereastraUsa> TSchimbareCuloare::SchimbaCuloareFerUsa(TFereastraUsa& fer,
                                                                       const TCuloareSimplu& culoareNoua,
                                                                       TOperatieSchimbCuloare operatie,
                                                                       TStringTreeNode* nod) {
    return Desavarseste(TRefacerePozitie(FNVEng, operatie, culoareNoua).RefaceFerUsa(fer, nod), operatie, nod);
}

std::unique_ptr<TPanou> TSchimbareCuloare::SchimbaCuloarePanou(TPanou& panou, const TCuloareSimplu& culoareNoua,
                                                               TOperatieSchimbCuloare operatie, TStringTreeNode* nod) {
    std::unique_ptr<TPanou> nou = TRefacerePozitie(FNVEng, operatie, culoareNoua).RefacePanou(panou, nod);
    if (nou && operatie != opActualizCote) EgalizeazaMembrii(*nou, nod);
    return nou;
}

std::unique_ptr<TObjComanda> TSchimbareCuloare::SchimbaCuloareObj(TObjComanda& obj, const TCuloareSimplu& culoareNoua,
                                                                  TOperatieSchimbCuloare operatie,
                                                                  TStringTreeNode* nod) {
    if (auto* fer = dynamic_cast<TFereastraUsa*>(&obj)) return SchimbaCuloareFerUsa(*fer, culoareNoua, operatie, nod);
    if (auto* panou = dynamic_cast<TPanou*>(&obj)) return SchimbaCuloarePanou(*panou, culoareNoua, operatie, nod);
    return nullptr;
}

std::unique_ptr<TFereastraUsa> TSchimbareCuloare::ActualizeazaCote(TFereastraUsa& fer, TStringTreeNode* nod) {
    // The colour is left empty because this operation doesn't read it.
    return SchimbaCuloareFerUsa(fer, {}, opActualizCote, nod);
}

void TSchimbareCuloare::ActualizeazaCoteComanda(TComandaCFU& comanda, TStringTreeNode* nod) {
    SchimbaCuloareComanda(comanda, {}, opActualizCote, nod, true);
}

// The colour is taken by value, because it may belong to a position that is exchanged while the
// loop in RefacePozitiile still needs it.
void TSchimbareCuloare::SchimbaCuloareComanda(TComandaCFU& comanda, TCuloareSimplu culoareNoua,
                                              TOperatieSchimbCuloare operatie, TStringTreeNode* nod,
                                              bool siLaToatePozDinComanda) {
    try {
        // With the order's own colour the defaults are left alone, but the positions are still
        // rebuilt if asked, since some may have another colour.
        const bool alta = operatie == opSchimbCul && culoareNoua != comanda.Culoare();
        if (alta && !SchimbaCuloareaImplicita(comanda, culoareNoua, nod)) return;
        if (siLaToatePozDinComanda) RefacePozitiile(comanda, culoareNoua, operatie, nod);
    } catch (const std::exception& e) {
        // Positions exchanged before the exception stay exchanged.
        Spune(FNVEng, nod, TextExceptie(&e));
    }
}

TFereastraUsa* TSchimbareCuloare::SchimbareProfilFerUsa(TFereastraUsa* ferUsa, TStringTreeNode* nod,
                                                        const TProfil* profilPeToataFer) {
    if (!ferUsa) return nullptr;
    TStringTreeNode* nodFer =
        nod ? nod->AddChild(FNVEng.FunctiiNV()->FormateazaDenumire(*ferUsa, false, false, true)) : nullptr;
    try {
        // A copy, since the profile may be one of the old window's own records.
        const auto profil = profilPeToataFer ? std::optional(*profilPeToataFer) : std::nullopt;
        TFereastraUsa* noua = SchimbaProfilul(*ferUsa, profil, nodFer);
        // After a failure the node stays even when empty, so that the window is named in the
        // report.
        if (noua) TStringTreeNode::DeleteAndNilIfEmpty(nodFer);
        return noua;
    } catch (const std::exception& e) {
        Spune(FNVEng, nodFer, TextExceptie(&e));
        return nullptr;
    }
}
