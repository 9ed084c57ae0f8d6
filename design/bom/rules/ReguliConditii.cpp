// The conditions of link texts: "+if…" lines, which end their text when they fail, and "If…" rules, which run the
// rule that stands among their own parameters. No condition changes or reports anything.
#include "design/bom/rules/Regula.h"

#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

#include <algorithm>

namespace {

// Empty parts are dropped, so "A;;B" gives A and B, and an empty text gives a list that contains
// nothing. Spaces are kept: "A; B" does not contain "B".
QStringList Lista(const QString& text) { return text.split(u';', Qt::SkipEmptyParts); }

bool EsteStulp(const TLegaturi& L, const TProfil& profil) {
    return L.FFunctiiNV->RO_ProfilStulp(profil.TipProfilConsDeb);
}

// ---- "+" conditions: each parameter is one alternative ----

const TProfil* ProfilulCercevelei(const TLegaturi& L) {
    // The top profile stands for the whole sash. These conditions look at IOchiBaza, while those
    // about false mullions look at IOchi. Null makes the "+if" form fail and the "+ifNot" form
    // hold.
    return L.IOchiBaza && L.IOchiBaza->FRama ? L.IOchiBaza->FRama->PProfilSus() : nullptr;
}

bool IfCcv(TLegaturi& L, const QStringList& param) {
    const TProfil* profil = ProfilulCercevelei(L);
    if (!profil) return false;
    // A parameter is either the exact profile code or one of these words in any case. Measures are
    // compared as text, not as numbers, so a parameter must spell the value just as it is
    // formatted here, with a point.
    const QStringList cuvinte = {L.IOchiBaza->DeschidereInterior() ? u"int"_s : u"ext"_s,
                                 u"C_Total="_s + FloatInTextCuSeparator(u'.', profil->C_Total),
                                 u"C_Latime="_s + FloatInTextCuSeparator(u'.', profil->C_Latime),
                                 u"C_GarnBuza="_s + FloatInTextCuSeparator(u'.', profil->C_GarnBuza)};
    return std::ranges::any_of(
        param, [&](const QString& text) { return text == profil->Cod || cuvinte.contains(text, Qt::CaseInsensitive); });
}

// In a shape every side counts; in a rectangle the false mullion on the right, else that on the left.
bool IfStulp(TLegaturi& L, const QStringList& param) {
    if (!L.IOchi) return false;
    if (L.IOchi->FFormaNereg) {
        for (const TLatura* latura : *L.IOchi->FFormaNereg)
            if (param.contains(latura->FProfil.Cod)) return true;
        return false;
    }
    // The first false mullion found gives the answer alone: if the one on the right has a code
    // that is not listed, the one on the left is not asked.
    for (const TProfil* profil : {L.IOchi->PProfilDr(), L.IOchi->PProfilSt()})
        if (EsteStulp(L, *profil)) return param.contains(profil->Cod);
    return false;
}

bool IfStulpCcv(TLegaturi& L, const QStringList& param) {
    // One list serves both tests, so it must name the sash as well as the false mullion: (R, S)
    // holds for a sash R with a false mullion S, and (S) does not.
    const TProfil* profil = ProfilulCercevelei(L);
    return profil && param.contains(profil->Cod) && IfStulp(L, param);
}

// The first parameter chooses sides, the others are codes or kinds.
bool IfToc(TLegaturi& L, const QStringList& param) {
    if (!L.IOchi || param.size() < 2) return false;
    const QStringList alternative = param.mid(1);
    for (TPozitieProfilSDSJ pozitie : {ppSt, ppDr, ppSus, ppJos}) {
        // "PARENT" stands for the side on which the current element lies. Several sides may be
        // chosen, and one fitting profile is enough. Codes must match exactly, kinds in any case.
        if (!NumesteLatura(param[0], pozitie) && !(SameName(param[0], u"PARENT"_s) && pozitie == L.IPozitie)) continue;
        const TProfil* profil = L.IOchi->PProfilLatura(pozitie);
        if (profil &&
            (alternative.contains(profil->Cod) || alternative.contains(profil->TipProfilConsDeb, Qt::CaseInsensitive)))
            return true;
    }
    return false;
}

bool IfSalesAreas(TLegaturi& L, const QStringList& param) { return L.FSetariNV->ZoneOfertareOK(param.value(0)); }

bool IfCreationSalesAreas(TLegaturi& L, const QStringList& param) {
    const TComandaCFU* comanda = L.ComandaCurenta();
    // Without a current order the condition holds, so "+ifNotCreationSalesAreas" and the "IfNot"
    // form built on this function fail there.
    return !comanda || TSetariNV::ZoneOfertareOKDupaBaza(comanda->FDateCreare.ZoneOf, param.value(0));
}

bool IfSerie(TLegaturi& L, const QStringList& param) {
    return L.IFereastra && param.contains(L.IFereastra->FSerieProfile);
}

bool IfSubSerie(TLegaturi& L, const QStringList& param) {
    return L.IFereastra && param.contains(L.IFereastra->FSubSerieProfile);
}

// The member function to ask is a template argument, so one body serves both single options and
// groups of options. Spaces around a code are ignored here.
template <bool (TOchi::*Are)(const QString&)>
bool IfOptional(TLegaturi& L, const QStringList& param) {
    return L.IOchiBaza &&
           std::ranges::any_of(param, [&](const QString& cod) { return (L.IOchiBaza->*Are)(cod.trimmed()); });
}

// Each is registered as "+if…" and, negated, as "+ifNot…".
const std::pair<QString, bool (*)(TLegaturi&, const QStringList&)> ConditiiPlus[] = {
    {u"CCV"_s, IfCcv},
    {u"Stulp"_s, IfStulp},
    {u"StulpCCV"_s, IfStulpCcv},
    {u"Toc"_s, IfToc},
    {u"SalesAreas"_s, IfSalesAreas},
    {u"CreationSalesAreas"_s, IfCreationSalesAreas},
    {u"Serie"_s, IfSerie},
    {u"SubSerie"_s, IfSubSerie},
    {u"OptFer"_s, IfOptional<&TOchi::AreOptionalFer>},
    {u"GrupaOptFer"_s, IfOptional<&TOchi::AreGrupaOptionalFer>},
};

// ---- Conditions before a rule ----
// "sens" is false for the "IfNot…" form. Where the context lacks what a test is about, both forms fail.

// A false mullion of the window, with one of the codes if any are given, ends on the current profile.
bool StulpPeProfil(const TLegaturi& L, const QStringList* coduri) {
    if (!L.IFereastra) return false;
    const int id = L.IProfil.IDUnicProfil;
    // Profiles are told apart by their unique id, because the same code may occur on many of them.
    const auto peProfil = [id](const TLatura* latura) { return latura && latura->FProfil.IDUnicProfil == id; };
    for (TOchi* ochi : L.IFereastra->FOchiuri) {
        for (int i = 0; i < ochi->NumarBandouri(); ++i) {
            const TProfil* bandou = ochi->PProfilBandou(i);
            if (!bandou || !EsteStulp(L, *bandou) || (coduri && !coduri->contains(bandou->Cod))) continue;
            // A bar in a shape has its two end sides here; without such an entry the bar is taken
            // to run between the top and bottom profiles of its opening.
            const TImpartLat* impartire = ochi->PImpartLatNereg(i);
            if (impartire ? peProfil(impartire->LatInt1) || peProfil(impartire->LatInt2)
                          : ochi->PProfilSus()->IDUnicProfil == id || ochi->PProfilJos()->IDUnicProfil == id)
                return true;
        }
    }
    return false;
}

bool AreStulp(const TLegaturi& L, const QStringList* coduri) {
    // Under hardware, or where the opening belongs to no sash, there is no surrounding opening to
    // ask, and the search goes over the whole window by the current profile. Otherwise the left
    // and right profiles around the sash decide.
    TOchi* parinte = L.FArticolChematDinFeronerie ? nullptr : OchiulCercevelei(L.IOchi);
    if (!parinte) return StulpPeProfil(L, coduri);
    const auto conteaza = [&](const TProfil* profil) {
        return EsteStulp(L, *profil) && (!coduri || coduri->contains(profil->Cod));
    };
    return conteaza(parinte->PProfilSt()) || conteaza(parinte->PProfilDr());
}

bool ConditieStulp(TLegaturi& L, const QStringList& param, bool sens) {
    return L.IOchi && param.size() >= 2 && AreStulp(L, nullptr) == sens;
}

bool ConditieCodStulp(TLegaturi& L, const QStringList& param, bool sens) {
    const QStringList coduri = Lista(param.value(0));
    // An empty first parameter means any false mullion, as in IfStulp. A text of separators alone
    // is not empty: it gives an empty list, which no code fits.
    return L.IOchi && param.size() >= 2 && AreStulp(L, param[0].isEmpty() ? nullptr : &coduri) == sens;
}

// The sash profile at the current side.
bool ConditieCcv(TLegaturi& L, const QStringList& param, bool sens) {
    if (!L.IOchi || param.size() < 3) return false;
    const QStringList coduri = Lista(param[0]);
    // The direction is applied to each sash and not to the final answer. Where several sashes meet
    // the side, with codes A and B, a list of A lets both IfCcv and IfNotCcv hold, because one
    // fitting sash is enough.
    const auto trece = [&](TOchi& ochi) { return coduri.contains(ochi.PrLat_Cod(L.IPozitie)) == sens; };
    // The order matters: a drip on a sash asks the current opening itself, then an opening with a
    // sash asks that sash. What remains is an opening without a sash, where the sashes of the
    // window that lie against the same profile are asked.
    if (L.FFunctiiNV->RO_ProfilLacrimar(L.IProfil.TipProfil) && OchiulCercevelei(L.IOchi)) return trece(*L.IOchi);
    if (L.IOchi->FRama) return trece(*L.IOchi->FRama->FOchi);

    const TProfil* profil = L.IOchi->PProfilLatura(L.IPozitie);
    const TFereastraUsa* fereastra = L.IOchi->FParinteFereastraUsa;
    return profil && fereastra && std::ranges::any_of(fereastra->FRame, [&](const TRama* rama) {
               return rama->FParinteOchi &&
                      rama->FParinteOchi->PrLat_IDUnicProfil(L.IPozitie) == profil->IDUnicProfil && trece(*rama->FOchi);
           });
}

// The profile on which the sash closes at the current side.
bool ConditieRama(TLegaturi& L, const QStringList& param, bool sens) {
    // Under hardware the current opening is asked directly; otherwise the opening that holds the
    // sash is, and without one both forms fail.
    TOchi* ochi = L.FArticolChematDinFeronerie ? L.IOchi : OchiulCercevelei(L.IOchi);
    return ochi && param.size() >= 3 && Lista(param[0]).contains(ochi->PrLat_Cod(L.IPozitie)) == sens;
}

// The profile below the sash, or below the opening. REQUIRES an opening.
const TProfil& ProfilulDeJos(const TLegaturi& L) {
    TOchi* parinte = OchiulCercevelei(L.IOchi);
    return *(parinte ? parinte : L.IOchi)->PProfilJos();
}

template <QString TProfil::*Tip>
bool ConditiePrag(TLegaturi& L, const QStringList& param, bool sens) {
    // The checks before the call keep ProfilulDeJos from running without an opening, so they must
    // stay in front. The template argument chooses which of the profile's two kinds is tested.
    return L.IOchi && param.size() >= 3 && L.FFunctiiNV->RO_ProfilPrag(ProfilulDeJos(L).*Tip) == sens;
}

// Items are "code", "code,variant" or "code&variant".
bool ConditieCodPrag(TLegaturi& L, const QStringList& param, bool sens) {
    if (!L.IOchi || param.size() < 2) return false;
    const TProfil& prag = ProfilulDeJos(L);
    // "P1" fits every variant of P1, while "P1,V2" and "P1&V2" fit variant V2 alone. The item is
    // taken by value because replace changes it.
    const bool numit = std::ranges::any_of(Lista(param[0]), [&](QString element) {
        const QStringList parti = element.replace(u'&', u',').split(u',');
        return parti[0].trimmed() == prag.Cod && (parti.size() == 1 || parti[1].trimmed() == prag.Varianta);
    });
    // A listed code counts only on a profile whose kind is a threshold, so IfNotCodPrag also holds
    // for a listed code of another kind.
    return (numit && L.FFunctiiNV->RO_ProfilPrag(prag.TipProfilConsDeb)) == sens;
}

bool ConditieSubSerie(TLegaturi& L, const QStringList& param, bool sens) {
    return L.IFereastra && param.size() >= 2 &&
           TextInListaDelimitata(L.IFereastra->FSubSerieProfile, param[0], u";"_s) == sens;
}

bool ConditieLivrarePeFer(TLegaturi& L, const QStringList&, bool sens) { return L.FswLivrarePeFer.toBool() == sens; }

bool ConditieCuMontaj(TLegaturi& L, const QStringList&, bool sens) { return L.swCuMontaj == sens; }

// A named applied or cladding colour of the profile asks for one of the base colours.
bool ConditieCulBazaSuplimentara(TLegaturi& L, const QStringList& param, bool sens) {
    // The entries hold pointers to members and no data of a call, so this static table serves
    // every L. The keyword is looked for inside the parameter: "INT EXT" asks both faces, and one
    // that fits is enough.
    static const struct {
        QString Cuvant;
        TCuloare TProfil::*Culoare;
        TCNCClientDataSet TBazaDateCDS::*Tabel;
    } fete[] = {
        {u"INT"_s, &TProfil::CulAplInt, &TBazaDateCDS::cdsCuloriApl},
        {u"EXT"_s, &TProfil::CulAplExt, &TBazaDateCDS::cdsCuloriApl},
        {u"RBBT"_s, &TProfil::CulAplFlt, &TBazaDateCDS::cdsCuloriApl},
        {u"PLATING"_s, &TProfil::CulPlcExt, &TBazaDateCDS::cdsCuloriPlc},
    };
    const QStringList baze = Lista(param.value(1));
    return sens == std::ranges::any_of(fete, [&](const auto& fata) {
               TDataSet& culori = L.FTabConsDeb->*fata.Tabel;
               return param.value(0).contains(fata.Cuvant, Qt::CaseInsensitive) &&
                      CautaCuloarea(&culori, (L.IProfil.*fata.Culoare).Culoare) &&
                      TextInTablou(CitesteCampText(culori, u"CulBazaCeruta"_s).trimmed(), baze, true, true);
           });
}

// "H", "V": the direction of the side, bar or connecting profile; "L", "R", "T", "B": its side.
bool ConditiePozitie(TLegaturi& L, const QStringList& param, bool sens) {
    // These starting values fit no letter, so an element without a direction or side makes the
    // positive form fail. A bar sets just its direction, hence "L", "R", "T" and "B" never fit it.
    // An unknown letter fits nothing either, which lets IfNotPosition hold.
    TPozitieProfil directie = ppDIAGONAL;
    TPozitieProfilSDSJ latura = ppNu;
    if (L.ILatura) {
        directie = L.ILatura->PozObligatorieProfilOV();
        latura = L.ILatura->PozObligatorieProfil();
    } else if (L.IImpartLat) {
        directie = L.IImpartLat->PozitieProfilOV();
    } else if (L.IPrLeg) {
        directie = L.IPrLeg->FPozitie;
        latura = L.IPrLeg->PozProfilSTDR();
    }
    static const QHash<QString, TPozitieProfil> directii = {{u"H"_s, ppORIZONTAL}, {u"V"_s, ppVERTICAL}};
    static const QHash<QString, TPozitieProfilSDSJ> laturi = {
        {u"L"_s, ppSt}, {u"R"_s, ppDr}, {u"T"_s, ppSus}, {u"B"_s, ppJos}};
    const QString litera = param.value(0).toUpper();
    return sens == (directii.contains(litera) ? directii[litera] == directie
                                              : laturi.contains(litera) && laturi[litera] == latura);
}

bool ConditieOptiune(TLegaturi& L, const QStringList& param, bool sens) {
    // Unlike the tests that need an opening, a missing window counts as an option that is not
    // chosen: IfOption fails and IfNotOption runs its rule.
    if (!L.IFereastra) return !sens;
    const QString optiune = param.value(0).toUpper();
    const TComandaCFU* comanda = L.IFereastra->ParinteComanda();
    return sens ==
           (L.IFereastra->FOptiuniSel.IndexOf(optiune) >= 0 || (comanda && comanda->FOptiuniSel.IndexOf(optiune) >= 0));
}

bool ConditieZoneOfertare(TLegaturi& L, const QStringList& param, bool sens) { return IfSalesAreas(L, param) == sens; }

bool ConditieZoneOfertareCreare(TLegaturi& L, const QStringList& param, bool sens) {
    return IfCreationSalesAreas(L, param) == sens;
}

bool AreOchi(const TLegaturi& L) { return L.IOchi; }

// Connecting profiles, and the additional profiles of a panel, lie in no opening.
bool AreProfil(const TLegaturi& L) { return L.IOchi || L.ILatura || L.IPrLeg; }

// Registered as "If…" and "IfNot…".
struct TConditie {
    QString Nume;
    bool (*Test)(TLegaturi&, const QStringList&, bool sens);
    int ParametriProprii; // the inner rule's name follows them
    // The condition is passed over when its line has fewer parameters than this, or when the element lacks what it needs.
    int MinimParametri;
    bool (*AreCeCere)(const TLegaturi&) = nullptr;
};
// The numbers are a condition's own parameters and the least for the whole line. In IfSubSerie(S,
// Rule) there is 1 of its own and the rule's name makes 2; IfStulp has none, so its 2 are the
// rule's name and one parameter for that rule.
const TConditie Conditii[] = {
    {u"SubSerie"_s, ConditieSubSerie, 1, 2},
    {u"Stulp"_s, ConditieStulp, 0, 2, AreOchi},
    {u"CodStulp"_s, ConditieCodStulp, 1, 2, AreOchi},
    {u"Prag"_s, ConditiePrag<&TProfil::TipProfilConsDeb>, 0, 3, AreOchi},
    {u"TipPrPrag"_s, ConditiePrag<&TProfil::TipProfil>, 0, 3, AreOchi},
    {u"CodPrag"_s, ConditieCodPrag, 1, 3, AreOchi},
    {u"Rama"_s, ConditieRama, 1, 3, AreOchi},
    {u"Ccv"_s, ConditieCcv, 1, 3, AreOchi},
    {u"DelivOnWnd"_s, ConditieLivrarePeFer, 0, 2},
    {u"WithInstallation"_s, ConditieCuMontaj, 0, 2},
    {u"AdditionalBaseColor"_s, ConditieCulBazaSuplimentara, 2, 3, AreProfil},
    {u"Position"_s, ConditiePozitie, 1, 2, AreProfil},
    {u"Option"_s, ConditieOptiune, 1, 2},
    {u"SalesAreas"_s, ConditieZoneOfertare, 1, 2},
    {u"CreationSalesAreas"_s, ConditieZoneOfertareCreare, 1, 2},
};

} // namespace

TReguli ReguliConditii() {
    TReguli reguli;
    for (const bool sens : {true, false}) {
        for (const auto& [nume, test] : ConditiiPlus)
            reguli.push_back(
                {(sens ? u"+if"_s : u"+ifNot"_s) + nume,
                 [test = test, sens](TLegaturi& L, const QStringList& param) { return test(L, param) == sens; }});
        // The rules keep a reference to their entry, so Conditii must outlive them, as a constant
        // at namespace level does. A copy local to this function would not.
        for (const TConditie& c : Conditii)
            reguli.push_back({(sens ? u"If"_s : u"IfNot"_s) + c.Nume,
                              [&c, sens](TLegaturi& L, const QStringList& param) {
                                  if ((!c.AreCeCere || c.AreCeCere(L)) && param.size() >= c.MinimParametri &&
                                      c.Test(L, param, sens)) {
                                      const TApelFunctie interior = ApelInterior(param, c.ParametriProprii);
                                      L.ApeleazaFunctie(interior.Nume, interior.Param);
                                  }
                                  // True even when the condition fails: the inner rule is left
                                  // out, but the text goes on. The "+" conditions above return
                                  // their result instead, and so can end the text.
                                  return true;
                              },
                              c.ParametriProprii});
    }
    return reguli;
}

bool TLegaturi::FunctieIf(const QString& NumeF) {
    const TFunctie* regula = CautaRegula(NumeF);
    // The name in the table is tested, and with its case: "IfRama" is a condition, while "+ifToc"
    // and rules such as "ifRamaBucPerArt" are not.
    return regula && regula->ParametriProprii >= 0 && regula->Nume.startsWith(u"If"_s);
}

TApelFunctie TLegaturi::EliminaConditiePrefix(TApelFunctie Apel) {
    // Takes off nested conditions one by one without testing them: IfStulp(IfPosition, H, Rule, x)
    // becomes IfPosition(H, Rule, x) and then Rule(x). The name comes back in capitals, so callers
    // must compare it that way.
    for (const TFunctie* regula = CautaRegula(Apel.Nume); regula && regula->ParametriProprii >= 0;
         regula = CautaRegula(Apel.Nume))
        Apel = ApelInterior(Apel.Param, regula->ParametriProprii);
    Apel.Nume = Apel.Nume.toUpper();
    return Apel;
}
