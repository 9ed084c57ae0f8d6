// Lists of the parts of orders, and the way back from a cut piece to the order, window, ring, bar or accessory that it is
// cut for.
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"

#include <QSet>

namespace {

// Connects orders with the pieces cut for them, in both directions. Orders are flattened into
// lists of their windows, linking profiles, panels and accessories, or into an SQL filter. The way
// back narrows down step by step: a piece leads to its order, the order and a position number to
// the window, and the ID of the profile to the ring or bandou in it. A failed step gives a null
// pointer or an empty result. The pointers handed out lead into the orders or lists passed in, so
// they are valid only while those stay alive and unchanged.
constexpr int CoduriIntrOLista = 499; // of one "IN (...)"

// When several orders fit, the one that comes first in the list wins; without a match the result
// is null.
template <class TConditie>
TComandaCFU* PrimaComanda(const std::vector<TComandaCFU*>& comenzi, TConditie conditie) {
    const auto gasita = std::ranges::find_if(comenzi, conditie);
    return gasita == comenzi.end() ? nullptr : *gasita;
}

// Several orders can carry the code of the same offer. The lookups by offer code search only the
// first of them.
TComandaCFU* ComandaOfertei(int codUnicOferta, const std::vector<TComandaCFU*>& comenzi) {
    return PrimaComanda(comenzi,
                        [&](TComandaCFU* comanda) { return comanda->DateOferta().CodUnicOferta == codUnicOferta; });
}

template <class T>
void Continua(std::vector<T>& lista, const std::vector<T>& urmare) {
    lista.insert(lista.end(), urmare.begin(), urmare.end());
}

// Fills what the rectangular and the irregular case share. Bandou number index lies between the
// parts index and index + 1, so index must be below NumarBandouri().
TBandouIdentificat BandouIntre(TOchi& ochi, int index, TProfil& profil) {
    TBandouIdentificat bandou;
    bandou.OchiBnd = &ochi;
    bandou.IndexBandou = index;
    bandou.OchiStBnd = ochi.GetOchiuri(index);
    bandou.OchiDrBnd = ochi.GetOchiuri(index + 1);
    bandou.ProfilBandou = &profil;
    return bandou;
}

TBandouIdentificat BandouDreptunghiular(TOchi& ochi, int index) {
    TBandouIdentificat bandou = BandouIntre(ochi, index, *ochi.PProfilBandou(index));
    bandou.TipImpBandou = ochi.FImpartire;
    // A horizontal bandou is held by the right and the left profile, in this order; for other
    // values of FImpartire it is the top and the bottom one. BandouNeregulat keeps the same order.
    const bool orizontal = ochi.FImpartire == imORIZONTAL;
    bandou.PrTocPrindere1 = orizontal ? ochi.PProfilDr() : ochi.PProfilSus();
    bandou.PrTocPrindere2 = orizontal ? ochi.PProfilSt() : ochi.PProfilJos();
    return bandou;
}

TBandouIdentificat BandouNeregulat(TOchi& ochi, int index, TImpartLat& impartire) {
    TBandouIdentificat bandou = BandouIntre(ochi, index, impartire.Profil);
    bandou.ImpartLatNereg = &impartire;
    // A diagonal one has no left and right or upper and lower part: the parts stay in index order,
    // and TipImpBandou and both PrTocPrindere keep their initial values.
    if (!impartire.EsteDiagonal()) {
        const bool vertical = impartire.EsteVertical();
        bandou.TipImpBandou = vertical ? imVERTICAL : imORIZONTAL;
        // The parts of an irregular opening need not be stored from left to right or from top to
        // bottom. With Left() 900 for the first and 100 for the second, a vertical bandou swaps
        // them, so that OchiStBnd is the left one, or the upper one of a horizontal split.
        if (vertical ? bandou.OchiStBnd->Left() > bandou.OchiDrBnd->Left()
                     : bandou.OchiStBnd->Top() > bandou.OchiDrBnd->Top())
            std::swap(bandou.OchiStBnd, bandou.OchiDrBnd);
        bandou.PrTocPrindere1 = impartire.LatInt1 ? impartire.LatInt1->PProfil() : nullptr;
        bandou.PrTocPrindere2 = impartire.LatInt2 ? impartire.LatInt2->PProfil() : nullptr;
        // Brings the holding profiles into the order of the rectangular case, top before bottom
        // and right before left. A horizontal bandou from X1 = 0 to X2 = 800 starts at the left,
        // so its two profiles are swapped. Either of them may be null.
        if (vertical ? impartire.Y1 > impartire.Y2 : impartire.X1 < impartire.X2)
            std::swap(bandou.PrTocPrindere1, bandou.PrTocPrindere2);
    }
    // Must come after the swap of the parts: each side is searched in the shape of the part that
    // finally stands in OchiStBnd or OchiDrBnd.
    bandou.LaturaBandou = bandou.OchiStBnd->FFormaNereg->LaturaDupaIDProfil(impartire.Profil.IDUnicProfil);
    bandou.LaturaBandouBnd = bandou.OchiDrBnd->FFormaNereg->LaturaDupaIDProfil(impartire.Profil.IDUnicProfil);
    return bandou;
}

} // namespace

// ---- Lists and texts ----

QString TFunctiiNV::Accesoriu_ApartineDe(TFereastraUsa* ferUsa, int nrOchi1) const {
    // No window gives an empty text. A window without an opening of that number gives its own
    // text, with no filling number after it.
    if (!ferUsa) return {};
    const QString fereastra = ObiectCom(*ferUsa, false, false);
    TOchi* ochi = ferUsa->OchiDupaNrOchi(nrOchi1);
    return ochi ? fereastra + u"-"_s + FRS->rsIPOchi + QString::number(ferUsa->NrPrimeiUmpluturi(ochi, ppSus))
                : fereastra;
}

QString TFunctiiNV::FiltruCodUnicOfertaDinFer(const std::vector<TFereastraUsa*>& fer, int indexStart,
                                              int indexEnd) const {
    // A negative indexEnd means up to the last window, and both ends are cut to the list. An empty
    // range gives an empty filter, which the caller has to handle before putting it after WHERE.
    const int ultimul = indexEnd < 0 ? int(fer.size()) - 1 : std::min(indexEnd, int(fer.size()) - 1);
    QSet<int> vazute;
    QStringList coduri;
    for (int i = std::max(indexStart, 0); i <= ultimul; i++) {
        const int cod = fer[size_t(i)]->ParinteComanda()->DateOferta().CodUnicOferta;
        if (!vazute.contains(cod)) coduri << QString::number(cod);
        vazute.insert(cod);
    }
    // 1200 different codes give three lists, of 499, 499 and 202 codes. They are joined with OR
    // and without outer parentheses, so a caller that adds another condition with AND must put the
    // filter in parentheses.
    QStringList liste;
    for (qsizetype start = 0; start < coduri.size(); start += CoduriIntrOLista)
        liste << u"CodUnicOferta IN ("_s + coduri.mid(start, CoduriIntrOLista).join(u',') + u")"_s;
    return liste.join(u" OR "_s);
}

// Appends to the lists without clearing them, which lets the version for several orders collect
// all of them in one result. The orders go on owning the objects.
void TFunctiiNV::CreazaListaFerLegCompleta(TComandaCFU& comanda, TListeElemente& liste) const {
    if (comanda.FAccesorii->Count() > 0) liste.AccCom.push_back(comanda.FAccesorii.get());
    for (TObjComanda* pozitie : comanda.ListaObjComanda()) {
        if (auto* fer = dynamic_cast<TFereastraUsa*>(pozitie)) liste.FerUsi.push_back(fer);
        auto* panou = dynamic_cast<TPanou*>(pozitie);
        if (!panou) continue;
        // The windows of a panel go into the same list as the free-standing ones, so FerUsi holds
        // both kinds.
        Continua(liste.FerUsi, panou->ListaFerUsi());
        for (const auto& legatura : panou->FProfileLegatura) liste.Leg.push_back(legatura.get());
        Continua(liste.PrSupPanou, panou->FPrSup->ProfileSupLaturi());
        if (panou->FAccesorii->Count() > 0) liste.AccPanouri.push_back(panou->FAccesorii.get());
        liste.Panouri.push_back(panou);
    }
}

TListeElemente TFunctiiNV::CreazaListaFerLegCompletaComenzi(const std::vector<TComandaCFU*>& comenzi) const {
    TListeElemente liste;
    for (TComandaCFU* comanda : comenzi) CreazaListaFerLegCompleta(*comanda, liste);
    return liste;
}

// ---- From a piece to the model ----

TComandaCFU* TFunctiiNV::IdentificaComanda(const TDeOptimizat& profil, const std::vector<TComandaCFU*>& comenzi) const {
    const auto dupaCod = [&](TComandaCFU* comanda) {
        // A code of 0 means that the piece has none. Without this test it would match an order
        // whose own code is still 0.
        return profil.CodUnicComanda > 0 && comanda->FCodUnic == profil.CodUnicComanda;
    };
    if (TComandaCFU* comanda = PrimaComanda(comenzi, dupaCod)) return comanda;
    // Only when the code finds nothing does the ID of the offer decide, and then the first order
    // of that offer is taken.
    return PrimaComanda(comenzi, [&](TComandaCFU* comanda) { return comanda->FIDUnicOferta == profil.IDUnicOferta; });
}

TLocFerUsa TFunctiiNV::IdentificaFerUsa(const TDeOptimizat& profil, const std::vector<TComandaCFU*>& comenzi) const {
    TLocFerUsa loc;
    const TComandaCFU* comanda = IdentificaComanda(profil, comenzi);
    if (!comanda) return loc;
    // Integer division: with a factor of 1000, position 3002 leads to panel 3 and position 3 to 0.
    // The panel is searched independently of the window, so a piece of the panel's own profiles
    // can find it too.
    loc.Panou = comanda->PanouDupaPozitie(profil.PozFerUsa / FactorMembruPanou);
    loc.FerUsa = comanda->FereastraUsaDupaPozitie(profil.PozFerUsa);
    if (loc.FerUsa) loc.Rama = IdentificaRama(profil, *loc.FerUsa);
    return loc;
}

TFereastraUsa* TFunctiiNV::IdentificaFerUsa(int codUnicOf, int pozFerUsa,
                                            const std::vector<TComandaCFU*>& comenzi) const {
    const TComandaCFU* comanda = ComandaOfertei(codUnicOf, comenzi);
    return comanda ? comanda->FereastraUsaDupaPozitie(pozFerUsa) : nullptr;
}

TFereastraUsa* TFunctiiNV::IdentificaFerUsaCodUnicElm(int codUnicOf, int codUnicElm,
                                                      const std::vector<TComandaCFU*>& comenzi) const {
    const TComandaCFU* comanda = ComandaOfertei(codUnicOf, comenzi);
    return comanda ? comanda->FereastraUsaDupaCodUnicElm(codUnicElm) : nullptr;
}

TRama* TFunctiiNV::IdentificaRama(const TDeOptimizat& profil, TFereastraUsa& fer) const {
    const int id = profil.IDUnicProfilBazaOricare();
    const auto areID = [id](const TProfil* latura) { return latura->IDUnicProfil == id; };
    for (TRama* rama : fer.FRame) {
        // An irregular ring is asked through its shape, another through the sides of its opening.
        // The profile from PProfilLacrimar() is compared separately, so a piece cut for it leads
        // to the ring as well.
        const bool peLatura = rama->FN() ? rama->FN()->LaturaDupaIDProfil(id) != nullptr
                                         : std::ranges::any_of(rama->FOchi->ProfileLaturi(), areID);
        if (peLatura || areID(rama->PProfilLacrimar())) return rama;
    }
    return nullptr;
}

TLocAccesoriu TFunctiiNV::IdentificaAccesoriu(const TDeOptimizat& profil,
                                              const std::vector<TComandaCFU*>& comenzi) const {
    const TComandaCFU* comanda = IdentificaComanda(profil, comenzi);
    // Accessories are found by the element code of the piece, not by the ID of a profile as rings
    // are.
    return comanda ? comanda->AccesoriiDupaCodElm(profil.PrimulCodUnicElement) : TLocAccesoriu();
}

TBandouIdentificat TFunctiiNV::IdentificaBandouDupaID(int idUnicProfil, TFereastraUsa& fer) const {
    for (TOchi* ochi : fer.FOchiuri) {
        for (int index = 0; index < ochi->NumarBandouri(); index++) {
            // A null pointer here means a rectangular split, whose profile is compared by its one
            // ID. The profile of an irregular split is asked through AreIDUnicProfilOricare().
            if (TImpartLat* impartire = ochi->PImpartLatNereg(index)) {
                if (impartire->Profil.AreIDUnicProfilOricare(idUnicProfil))
                    return BandouNeregulat(*ochi, index, *impartire);
            } else if (ochi->ProfilBandou(index).IDUnicProfil == idUnicProfil) {
                return BandouDreptunghiular(*ochi, index);
            }
        }
    }
    return {};
}

TBandouIdentificat TFunctiiNV::IdentificaBandou(const TDeOptimizat& profil, TFereastraUsa& fer) const {
    return IdentificaBandouDupaID(profil.IDUnicProfilBazaOricare(), fer);
}

// The opposite way: from a side of the model to the piece cut for it. The profile ID alone is not
// enough, as the copies of a window share it and the lists may mix orders; so copy number,
// position, kind of profile and order must agree too. The pointer leads into listaOpti and is lost
// when its vectors change.
TDeOptimizat* TFunctiiNV::IdentificaProfilDO(TLatura& latura, int nrBucataFereastra,
                                             std::vector<TListaProfile>& listaOpti) const {
    const TComandaCFU* comanda = latura.ParinteComanda();
    if (!comanda || !latura.FParinteFereastraUsa) return nullptr;
    const int pozitie = latura.FParinteFereastraUsa->Pozitie();
    const TTipProfilSimplu fel = TipProfilSimpluConsDeb(latura.FProfil);
    for (TListaProfile& lista : listaOpti)
        for (TOptimizat& bara : lista.Opti)
            for (TDeOptimizat& piesa : bara.Profile)
                if (piesa.IDUnicProfilBazaOricare() == latura.FProfil.IDUnicProfil && piesa.PozFerUsa == pozitie &&
                    piesa.NrBucataFereastra == nrBucataFereastra && piesa.TipProfilSimplu == fel &&
                    comanda->IDUnicOfertaSauCodUnic(piesa.IDUnicOferta, piesa.CodUnicComanda))
                    return &piesa;
    return nullptr;
}
