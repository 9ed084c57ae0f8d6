// Compares the elements of an offer by what the settings name, and puts equal ones into one list.
#include "design/engine/offers/GrupeElemente.h"

#include "design/localdb/settings/ValoriSetari.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/GrupeAccesorii.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

namespace {

// What decides whether two elements go into one order.
struct TCaracteristiciObj {
    // Every field is filled whatever the settings say; SePotriveste decides which ones count.
    // sTipFereastra holds the group of the window type, so different types of one group compare as
    // equal.
    QString sSerie, sSubSerie, sCodToc, sCodCcv, sTipFereastra;
    TCuloareSimplu Cul;
    bool bFN, bToatePr, bFeroUsa; // not a rectangle; one profile on all sides of the frame; door hardware
};

struct TElementDeGrupat {
    // The text that goes into the list of the order, already in its final form.
    QString Cod;
    TCaracteristiciObj Caracteristici;
    bool DoarSerieSiCuloare; // of a panel's own profiles nothing else counts
};

// A panel at position 3 gets the code 3 * FactorMembruPanou, while its members are listed by their
// own Pozitie() without the factor.
QString CodulPanoului(const TPanou& panou) { return QString::number(panou.Pozitie() * FactorMembruPanou); }

// Observations alone are enough here, whereas ElementeDeGrupat asks only for profiles and
// accessories.
bool PanoulAreCevaPropriu(const TPanou& panou) { return panou.ArePrLegAdausTocAcc() || !panou.Observatii().isEmpty(); }

// True when at least one criterion is on. The settings for sub-series, whole panels and panel
// profiles are left out, as they only refine a split and cause none alone. A new criterion has to
// be added here as well as in SePotriveste, or it has no effect by itself.
bool SeImparte(const TValoriSetari& setari) {
    return setari.MediuDeLucru_cbxImparteCom_Serie || setari.MediuDeLucru_cbxImparteCom_Culoare ||
           setari.MediuDeLucru_cbxImparteCom_FN || setari.MediuDeLucru_cbxImparteCom_AcelasiPr ||
           setari.MediuDeLucru_cbxImparteCom_FeroFerUsa || setari.MediuDeLucru_cbxImparteCom_CoduriToc ||
           setari.MediuDeLucru_cbxImparteCom_CoduriCcv || setari.MediuDeLucru_cbxImparteCom_TipFereastra ||
           setari.MediuDeLucru_cbxImparteCom_AccGr;
}

QString ToateElementele(TComandaCFU& oferta) {
    QStringList coduri;
    for (TObjComanda* pozitie : oferta.ListaObjComanda()) {
        const auto* panou = dynamic_cast<TPanou*>(pozitie);
        if (!panou) {
            coduri << QString::number(pozitie->Pozitie());
            continue;
        }
        // A panel never appears as a plain position: its own code comes first, if it has anything
        // of its own, then its members. A window at 1 and a panel at 2 with observations give "1",
        // then 2 * FactorMembruPanou, then the members.
        if (PanoulAreCevaPropriu(*panou)) coduri << CodulPanoului(*panou);
        for (const TFereastraUsa* membru : panou->ListaFerUsi()) coduri << QString::number(membru->Pozitie());
    }
    // The offer's accessories are listed only if there are some and the offer includes them all in
    // the order.
    if (oferta.FAccesorii->Count() > 0 && oferta.FAccesorii->IncluseToateInComanda()) coduri << ElementAccesorii;
    return coduri.join(u',');
}

// Returns the one list of what the panels have of their own; empty when none has profiles or accessories.
QString ElementelePanourilor(TComandaCFU& oferta) {
    // The total decides first, so an offer whose panels have only observations gets no list. Once
    // some panel has profiles or accessories, panels with observations alone are listed too.
    if (oferta.NrTotalPrLegAdausTocAcc(mnfuToate) == 0) return {};
    QStringList coduri;
    for (TObjComanda* pozitie : oferta.ListaObjComanda())
        if (const auto* panou = dynamic_cast<TPanou*>(pozitie); panou && PanoulAreCevaPropriu(*panou))
            coduri << CodulPanoului(*panou);
    return coduri.join(u',');
}

TCaracteristiciObj Caracteristici(TObjComanda& obj, const TValoriSetari& setari) {
    // The window type is replaced by its group from the settings before anything is compared.
    return {.sSerie = obj.FSerieProfile,
            .sSubSerie = obj.FSubSerieProfile,
            .sCodToc = obj.CodToc(),
            .sCodCcv = obj.CodCercevea(),
            .sTipFereastra = GrupaTipFereastra(obj.TipFereastra(),
                                               setari.MediuDeLucru_mmImparteCom_TipFereastra_Grupe.ToQStringList()),
            .Cul = obj.FCuloare,
            .bFN = obj.AreIntradevarFormeNereg(mnfuToate),
            .bToatePr = obj.ToateLaturileToculuiAuAcelasiProfil(),
            .bFeroUsa = obj.AreFeronerieDeUsa()};
}

std::vector<TElementDeGrupat> ElementeDeGrupat(TComandaCFU& oferta, const TValoriSetari& setari, bool cuPanouri) {
    // With whole panels, the members take the characteristics of their panel, so they all land in
    // the same group as the panel's own element. Without, each member is judged by itself.
    const bool panouriIntregi = setari.MediuDeLucru_cbxImparteCom_PastreazaPanourileIntregi;
    std::vector<TElementDeGrupat> elemente;
    for (TObjComanda* pozitie : oferta.ListaObjComanda()) {
        const TCaracteristiciObj alePozitiei = Caracteristici(*pozitie, setari);
        const auto* panou = dynamic_cast<TPanou*>(pozitie);
        if (!panou) {
            elemente.push_back({QString::number(pozitie->Pozitie()), alePozitiei, false});
            continue;
        }
        // Left out when the panels already have a list of their own, otherwise their profiles
        // would be ordered twice. Unless panels are kept whole, this element is compared by series
        // and colour alone.
        if (cuPanouri && panou->ArePrLegAdausTocAcc())
            elemente.push_back({CodulPanoului(*panou), alePozitiei, !panouriIntregi});
        for (TFereastraUsa* membru : panou->ListaFerUsi())
            elemente.push_back({QString::number(membru->Pozitie()),
                                panouriIntregi ? alePozitiei : Caracteristici(*membru, setari), false});
    }
    return elemente;
}

bool SePotriveste(const TElementDeGrupat& element, const TCaracteristiciObj& grup, const TValoriSetari& setari) {
    // A criterion that is switched off never makes a difference.
    const auto difera = [&](bool conteaza, auto TCaracteristiciObj::*camp) {
        return conteaza && element.Caracteristici.*camp != grup.*camp;
    };
    using C = TCaracteristiciObj;
    // The sub-series counts only together with the series, even if its own setting is on.
    const bool dupaSerie = setari.MediuDeLucru_cbxImparteCom_Serie;
    if (difera(dupaSerie, &C::sSerie) ||
        difera(dupaSerie && setari.MediuDeLucru_cbxImparteCom_SerieSiSubSerie, &C::sSubSerie) ||
        difera(setari.MediuDeLucru_cbxImparteCom_Culoare, &C::Cul))
        return false;
    // The flag is that of the element being tested, not of the one that started the group. A
    // window tested against a group started by a panel is therefore still compared in full.
    return element.DoarSerieSiCuloare || !(difera(setari.MediuDeLucru_cbxImparteCom_FN, &C::bFN) ||
                                           difera(setari.MediuDeLucru_cbxImparteCom_AcelasiPr, &C::bToatePr) ||
                                           difera(setari.MediuDeLucru_cbxImparteCom_FeroFerUsa, &C::bFeroUsa) ||
                                           difera(setari.MediuDeLucru_cbxImparteCom_CoduriToc, &C::sCodToc) ||
                                           difera(setari.MediuDeLucru_cbxImparteCom_CoduriCcv, &C::sCodCcv) ||
                                           difera(setari.MediuDeLucru_cbxImparteCom_TipFereastra, &C::sTipFereastra));
}

// Returns what keeps an order of positions from making the accessories that have orders of their own.
QString MarcajGrupeAcc(const TValoriSetari& setari) {
    // The comma is part of the result because the marker is appended to a finished list. It is
    // empty when accessories are not split into groups or when the setting keeps them with the
    // windows as well.
    return setari.MediuDeLucru_cbxImparteCom_AccGr && !setari.MediuDeLucru_cbxImparteCom_AccGrInclusivPeFer
               ? u","_s + FaraGrupeAcc
               : QString();
}

// Hidden positions are made for their accessories alone, all in one order. Returns nothing when none has an accessory that
// goes with it.
QStringList GrupaPozitiilorAscunse(TComandaCFU& oferta, const TValoriSetari& setari, bool cuPanouri) {
    // When accessory groups have orders of their own, an accessory counts here only if it belongs
    // to no such group.
    const auto areAccesorii = [&](TObjComanda* pozitie) {
        const TAccesorii& accesorii = *oferta.AccesoriiObj(pozitie);
        for (int i = 0; i < accesorii.Count(); ++i)
            if (!setari.MediuDeLucru_cbxImparteCom_AccGr || GrupaDeImpartit(accesorii, i).isEmpty()) return true;
        return false;
    };
    // The empty result matters to CreazaGrupeElemente, which then gives the offer's accessories a
    // list of their own.
    if (std::ranges::none_of(oferta.ListaObjComanda(), areAccesorii)) return {};
    QStringList coduri;
    // The characteristics are not compared here, only the codes are used, so the criteria cannot
    // split hidden positions.
    for (const TElementDeGrupat& element : ElementeDeGrupat(oferta, setari, cuPanouri)) coduri << element.Cod;
    return {coduri.join(u',') + MarcajGrupeAcc(setari)};
}

// The first element that is left starts a group and takes along all that are like it.
QStringList Grupeaza(std::vector<TElementDeGrupat> elemente, const TValoriSetari& setari) {
    QStringList grupe;
    // The first element always matches its own characteristics, so every round removes at least
    // one and the loop ends. Split by series, positions 1, 2, 3 of series A, B, A give "1,3" and
    // then "2".
    while (!elemente.empty()) {
        const TCaracteristiciObj grup = elemente.front().Caracteristici;
        QStringList coduri;
        std::vector<TElementDeGrupat> ramase;
        // What does not match keeps its order, so groups follow the order of their first elements
        // in the offer.
        for (TElementDeGrupat& element : elemente) {
            if (SePotriveste(element, grup, setari))
                coduri << element.Cod;
            else
                ramase.push_back(std::move(element));
        }
        grupe << coduri.join(u',') + MarcajGrupeAcc(setari);
        elemente = std::move(ramase);
    }
    return grupe;
}

} // namespace

// Each text returned is the comma-separated content of one order. The list is never empty.
QStringList CreazaGrupeElemente(TComandaCFU& oferta, const TValoriSetari& setari) {
    if (!SeImparte(setari)) return {ToateElementele(oferta)};

    QStringList grupe;
    // Empty both when the setting is off and when the panels have nothing to list. In either case
    // the panels' elements are grouped with the windows below, so they are not lost.
    const QString alePanourilor =
        setari.MediuDeLucru_cbxImparteCom_ProfilePanou ? ElementelePanourilor(oferta) : QString();
    if (!alePanourilor.isEmpty()) grupe << alePanourilor + MarcajGrupeAcc(setari);
    const QStringList aleFerestrelor =
        oferta.FAscundeFerUsi ? GrupaPozitiilorAscunse(oferta, setari, alePanourilor.isEmpty())
                              : Grupeaza(ElementeDeGrupat(oferta, setari, alePanourilor.isEmpty()), setari);
    grupe << aleFerestrelor;

    // Each accessory group becomes an order of its own, recognised by its prefix. The offer's own
    // accessories are appended elsewhere only when this split is off, so ElementAccesorii never
    // meets the marker of MarcajGrupeAcc.
    if (setari.MediuDeLucru_cbxImparteCom_AccGr) {
        for (const QString& grupa : oferta.GrupeAccesoriiDeImpartit()) grupe << PrefixGrupaAcc + grupa;
    } else if (oferta.FAccesorii->Count() > 0) {
        // Without any window list the accessories stand alone, even if the panels have a list.
        // Otherwise they join the first list, which is the panels' one when it exists: "1,3" and
        // "2" become "1,3," + ElementAccesorii and "2".
        if (aleFerestrelor.isEmpty())
            grupe << ElementAccesorii;
        else
            grupe.first() += u","_s + ElementAccesorii;
    }
    // An offer with nothing to make still gives one empty text, so callers can rely on a first
    // element.
    if (grupe.isEmpty()) grupe << QString();
    return grupe;
}
