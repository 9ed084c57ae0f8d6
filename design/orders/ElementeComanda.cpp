// What a firm order includes of the offer from which it was made. The flags stand on positions and accessories; files and
// the database hold them as the element list, items joined by ",":
//
//     3             position 3, whole                     Accesorii       all of the order's own accessories
//     2001          that member of panel 2                AccGr=G         only accessories of group G; "---": none
//     2000          what is panel 2's own                 AccNo=0.1;3.0   exactly these: list (0: the order's) and index
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/GrupeAccesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

namespace {

// Both the writing and the reading of the list use these texts, and they are compared
// case-sensitively. Changing one would make lists already saved unreadable.
const QString ToateAccesoriile = u"Accesorii"_s, PrefixGrupa = u"AccGr="_s, PrefixNumere = u"AccNo="_s;

struct TReferintaAccesoriu {
    int Pozitie, Index; // position 0: the order's own list
};

// "0.1;3.0" gives {0, 1} and {3, 0}. An item without a dot, or with nothing before it, is dropped.
std::vector<TReferintaAccesoriu> ReferinteDinText(const QString& text) {
    std::vector<TReferintaAccesoriu> referinte;
    for (const QString& referinta : ImparteTextInLista(text, u';', true))
        if (const qsizetype punct = referinta.indexOf(u'.'); punct > 0)
            referinte.push_back({IntregDinText(referinta.left(punct)), IntregDinText(referinta.mid(punct + 1, 100))});
    return referinte;
}

// A position with its accessories; a panel also with its members and its own profiles.
void Include(TObjComanda& obj, bool inclus) {
    obj.SetInclusInComanda(inclus);
    // Members are handled by recursion, so each one's accessories are switched too. Whatever is
    // not a panel is cast to a window unchecked; a third kind of TObjComanda would need its own
    // branch.
    if (auto* panou = dynamic_cast<TPanou*>(&obj)) {
        panou->SetInclusInComandaPrLegAdausTocAcc(inclus);
        panou->FAccesorii->SetIncluseToateInComanda(inclus);
        for (const auto& membru : panou->FFerestreUsi) Include(*membru, inclus);
    } else {
        static_cast<TFereastraUsa&>(obj).FAccesorii->SetIncluseToateInComanda(inclus);
    }
}

// Small codes are positions, larger ones combine panel and member: with the factor 1000, 2001
// gives panel 2 by division and a remainder of 1, so a member. 2000 has remainder 0 and stands for
// the panel's own parts. Codes that match nothing are ignored.
void IncludeCodul(const TComandaCFU& comanda, int cod) {
    if (cod <= PozitieMaxima) {
        if (TObjComanda* obj = comanda.ObiectDupaPozitie(cod)) Include(*obj, true);
        return;
    }
    TPanou* panou = comanda.PanouDupaPozitie(cod / FactorMembruPanou);
    if (!panou) return;
    panou->SetInclusInComanda(true);
    if (cod % FactorMembruPanou == 0)
        panou->SetInclusInComandaPrLegAdausTocAcc(true);
    else if (TFereastraUsa* membru = panou->GetFereastraUsaDupaPozitie(cod))
        membru->SetInclusInComanda(true);
}

// ---- Elements by their code ----

// One of the two flags that every element has, as each kind of owner answers it.
struct TIndicator {
    // Holds pointers to member functions, so that one search through the order serves both
    // "included" and "excluded from listing". Each Indicator overload returns an empty optional if
    // the code is not in its part, which differs from a found element whose flag is false.
    bool (TObjComanda::*AlFerestrei)() const;
    bool (TPanou::*AlPartilorPanoului)() const;
    bool (TAccesorii::*AlAccesoriului)(int) const;
};

// These profiles have no flag of their own; the callers answer with the flag of the window or
// panel that carries them.
bool AreProfilSup(const TProfileSupPeLaturi& profile, int cod) {
    return std::ranges::any_of(profile.ProfileSupLaturi(),
                               [cod](const TProfilSupLatura* profil) { return profil->FProfil.CodUnicElement == cod; });
}

std::optional<bool> Indicator(const TAccesorii& lista, int cod, const TIndicator& indicator) {
    // The search is by code, but the flag is asked by index in the list.
    for (int i = 0; i < lista.Count(); ++i)
        if (lista.FAccesorii[i].CodUnicElement == cod) return (lista.*indicator.AlAccesoriului)(i);
    return {};
}

std::optional<bool> Indicator(const TFereastraUsa& fereastra, int cod, const TIndicator& indicator) {
    if (fereastra.CodUnicElement() == cod || AreProfilSup(*fereastra.FPrSup, cod))
        return (fereastra.*indicator.AlFerestrei)();
    return Indicator(*fereastra.FAccesorii, cod, indicator);
}

std::optional<bool> Indicator(const TPanou& panou, int cod, const TIndicator& indicator) {
    // Members come first, since each answers for its own elements. Linking profiles and profiles
    // along the sides share the panel's flag for its own parts, and accessories answer singly.
    for (const auto& membru : panou.FFerestreUsi)
        if (const auto gasit = Indicator(*membru, cod, indicator)) return gasit;
    const auto areCodul = [cod](const auto& legatura) { return legatura->Profil().CodUnicElement == cod; };
    if (std::ranges::any_of(panou.FProfileLegatura, areCodul) || AreProfilSup(*panou.FPrSup, cod))
        return (panou.*indicator.AlPartilorPanoului)();
    return Indicator(*panou.FAccesorii, cod, indicator);
}

// The first owner that knows the code decides, even if its answer is false. A code of zero or less
// belongs to no element, and one found nowhere counts as false.
bool Indicator(const TComandaCFU& comanda, int cod, const TIndicator& indicator) {
    if (cod <= 0) return false;
    for (const TFereastraUsa* fereastra : comanda.ListaDoarFerUsi())
        if (const auto gasit = Indicator(*fereastra, cod, indicator)) return *gasit;
    for (const TPanou* panou : comanda.ListaDoarPanouri())
        if (const auto gasit = Indicator(*panou, cod, indicator)) return *gasit;
    return Indicator(*comanda.FAccesorii, cod, indicator).value_or(false);
}

} // namespace

// Drops items that cannot be understood: "3,abc,AccGr=G" leaves "3" and "AccGr=G". Since -1 stands
// for "not a number", a literal -1 is dropped as well.
QStringList TComandaCFU::CreazaListaElemente(const QString& Elemente) {
    QStringList elemente = ImparteTextInLista(Elemente, u',', true).ToQStringList();
    elemente.removeIf([](const QString& element) {
        return TextInIntreg(element).value_or(-1) == -1 && element != ToateAccesoriile &&
               !element.startsWith(PrefixGrupa) && !element.startsWith(PrefixNumere);
    });
    return elemente;
}

// Returns the items for an order that includes one group of accessories.
QStringList TComandaCFU::ElementeleGrupeiDeAccesorii(bool Detaliat) const {
    QStringList referinte;
    bool toateIncluse = true;
    for (const TAccesorii* lista : ListeAccesorii())
        for (int i = 0; i < lista->Count(); ++i) {
            const TAccesoriu& acc = lista->FAccesorii[i];
            // Only the chosen group counts; accessories of other groups neither enter the list nor
            // affect toateIncluse.
            if (GrupaDeImpartit(*lista, i) != FGrupaAccInclusa) continue;
            toateIncluse &= acc.InclusInComanda;
            if (acc.InclusInComanda)
                referinte << u"%1.%2"_s.arg(lista->FParinteObj ? lista->FParinteObj->Pozitie() : 0).arg(i);
        }
    QStringList elemente{PrefixGrupa + FGrupaAccInclusa};
    // The group alone is enough while all its accessories are included. Otherwise the included
    // ones are listed, even if there are none: a bare "AccNo=" still tells
    // SeteazaElementeleComenzii not to include the whole group.
    if (Detaliat || !toateIncluse) elemente << PrefixNumere + referinte.join(u';');
    return elemente;
}

// A position that is included gives one number. A panel that is not gives its included members
// and, multiplied by the factor, its own parts: "2001,2000" for panel 2.
QString TComandaCFU::ListaElementeComanda(bool Detaliat) const {
    QStringList elemente;
    for (const TObjComanda* obj : ListaObjComanda()) {
        if (obj->InclusInComanda()) {
            elemente << QString::number(obj->Pozitie());
        } else if (const auto* panou = dynamic_cast<const TPanou*>(obj)) {
            for (const auto& membru : panou->FFerestreUsi)
                if (membru->InclusInComanda()) elemente << QString::number(membru->Pozitie());
            if (panou->InclusInComandaPrLegAdausTocAcc())
                elemente << QString::number(panou->Pozitie() * FactorMembruPanou);
        }
    }
    // An order limited to a group describes its accessories by group, so "Accesorii" is not
    // written as well. An empty accessory list gets no item either.
    if (EsteInclusDoarOGrupaDeAcc())
        elemente << ElementeleGrupeiDeAccesorii(Detaliat);
    else if (FAccesorii->Count() > 0 && FAccesorii->IncluseToateInComanda())
        elemente << ToateAccesoriile;
    return elemente.join(u',');
}

// Builds the flags anew from the list. The accessory references are gathered first but applied
// last, because including a position switches all its accessories.
void TComandaCFU::SeteazaElementeleComenzii(const QString& Elemente) {
    const QStringList elemente = CreazaListaElemente(Elemente);
    std::vector<TReferintaAccesoriu> referinte;
    bool cuReferinte = false;
    for (const QString& element : elemente) {
        if (!element.startsWith(PrefixNumere)) continue;
        // Set even if the list after the prefix is empty, since its presence alone turns off the
        // choice by group at the end.
        cuReferinte = true;
        std::ranges::copy(ReferinteDinText(element.mid(PrefixNumere.size())), std::back_inserter(referinte));
    }

    // The text is kept as received, with any items that were filtered out, for
    // SeteazaElementeleDeLaUltimaSalvare.
    FElementeLaSalvare = Elemente;
    // Everything must be off first, because the loop below only switches on. This also clears the
    // group, so it has to come before the group is read.
    IncludeTotul(false);
    for (const QString& element : elemente) {
        if (element == ToateAccesoriile)
            FAccesorii->SetIncluseToateInComanda(true);
        else if (element.startsWith(PrefixGrupa))
            FGrupaAccInclusa = TrimText(element.mid(PrefixGrupa.size())).toString();
        else if (const std::optional<int> cod = TextInIntreg(element))
            IncludeCodul(*this, *cod);
    }
    for (const auto [pozitie, index] : referinte) {
        TAccesorii* lista = pozitie == 0 ? FAccesorii.get() : AccesoriiPozObj(pozitie);
        // A reference to an accessory that the list does not have is skipped.
        if (lista && lista->PAccesoriu(index)) lista->SetInclusInComandaV12(index, true);
    }
    // Without references the group decides for every accessory of the order, so this also switches
    // off those that a position switched on above.
    if (FGrupaAccInclusa.isEmpty() || cuReferinte) return;
    for (TAccesorii* lista : ListeAccesorii())
        for (int i = 0; i < lista->Count(); ++i)
            lista->SetInclusInComandaV12(i, GrupaDeImpartit(*lista, i) == FGrupaAccInclusa);
}

// Clears the group in both directions, so that no earlier restriction to a group outlives the
// change.
void TComandaCFU::IncludeTotul(bool Inclus) {
    FGrupaAccInclusa.clear();
    FAccesorii->SetIncluseToateInComanda(Inclus);
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) Include(*obj, Inclus);
}

void TComandaCFU::ReseteazaElementeleComenzii() { IncludeTotul(true); }

void TComandaCFU::SeteazaElementeleDeLaUltimaSalvare() {
    FTipListaLaDeschidere = FTipListaLaDeschidereLaSalvare;
    // The saved text survives this call, because SeteazaElementeleComenzii stores its argument in
    // the same field again.
    SeteazaElementeleComenzii(FElementeLaSalvare);
}

// Covers the three places where the flag is kept: windows and panels, the panels' own parts, and
// accessories. They are the same three that TIndicator asks.
void TComandaCFU::SeteazaExclusLaListare(bool sw) {
    for (TObjComanda* obj : ListaToateFerUsiSiPanouri()) obj->SetExclusLaListare(sw);
    for (const auto& panou : FPanouri) panou->SetExclusLaListarePrLegAdausTocAcc(sw);
    for (TAccesorii* lista : ListeAccesorii()) lista->SetExcluseToateLaListare(sw);
}

// Outside firm orders nothing is left out, so every code counts as included. In a firm order an
// unknown code does not.
bool TComandaCFU::CodUnicElementInclusInComanda(int CodUnicElement) const {
    return !EsteComandaSauComandaEx() ||
           Indicator(*this, CodUnicElement,
                     {&TObjComanda::InclusInComanda, &TPanou::InclusInComandaPrLegAdausTocAcc,
                      &TAccesorii::GetInclusInComandaV12});
}

// Asked for offers too, without the shortcut above; an unknown code is not excluded.
bool TComandaCFU::CodUnicElementExclusLaListare(int CodUnicElement) const {
    return Indicator(
        *this, CodUnicElement,
        {&TObjComanda::ExclusLaListare, &TPanou::ExclusLaListarePrLegAdausTocAcc, &TAccesorii::GetExclusLaListare});
}

// A sub-position code is made of parts of a letter and three digits: "F002A001" is accessory 1 of member 2.
bool TComandaCFU::ConsumElm_InclusInComanda(int Pozitie, const QString& SubPozitie2) const {
    if (!EsteComandaSauComandaEx()) return true;
    // Each part takes four characters, so part 1 of "F002A001" starts at character 4: its letter
    // is "A" and its number 001, which is 1.
    const auto litera = [&](int parte) { return SubPozitie2.mid(parte * 4, 1); };
    const auto numar = [&](int parte) { return IntregDinText(SubPozitie2.mid(parte * 4 + 1, 3)); };
    // The order's own accessories have no object behind them, so they are answered before the
    // search by position, which would otherwise return false.
    if (Pozitie == PozitieAccesoriiComanda) return FAccesorii->GetInclusInComandaV12(numar(0));

    const TObjComanda* obj = ObiectDupaPozitie(Pozitie);
    if (!obj) return false;
    const auto* panou = dynamic_cast<const TPanou*>(obj);
    // In a window only the second part is looked at: an accessory answers for itself, and anything
    // else follows the window.
    if (!panou) return litera(1) == u"A" ? AccesoriiObj(obj)->GetInclusInComandaV12(numar(1)) : obj->InclusInComanda();
    if (litera(0) == u"A") return panou->FAccesorii->GetInclusInComandaV12(numar(0));
    if (litera(0) == u"L" || litera(0) == u"S") return panou->InclusInComandaPrLegAdausTocAcc();
    if (litera(0) == u"P") // its installation goes with what is its own; without any, with its first member
        return panou->ArePrLegAdausTocAcc() || panou->FFerestreUsi.empty()
                   ? panou->InclusInComandaPrLegAdausTocAcc()
                   : panou->FFerestreUsi.front()->InclusInComanda();
    // Any other letter, and also an empty sub-position, follows the panel's own flag.
    if (litera(0) != u"F") return panou->InclusInComanda();
    // The code is put together as in the element list: position 2 with "F002" looks for 2002. A
    // member that does not exist counts as not included.
    const TFereastraUsa* membru = panou->GetFereastraUsaDupaPozitie(Pozitie * FactorMembruPanou + numar(0));
    return membru && membru->InclusInComanda();
}
