// Rules that add a running-metre article, mostly a gasket or a brush, only where the profile has a certain place: at
// the bottom, or on a sash side that closes on the outer frame. Elsewhere they do nothing and say nothing.
#include "design/bom/rules/ProfileDerivate.h"

#include "containers/BazaDateCDS.h"
#include "platform/base/TextRules.h"

namespace {

class TReguliLaturi : public TRegula {
public:
    using TRegula::TRegula;

    // (code, deduction), as are the next three.
    void Jos() {
        if (L.IPozitie == ppJos && NrParametri(2)) AdaugaSimplu();
    }

    // At the bottom of sliding sashes.
    void JosMobil() {
        static const QStringList culisante = {u"CD"_s, u"CS"_s, u"CRD"_s, u"CRS"_s};
        const TOchi* parinte = OchiulCercevelei(L.IOchi);
        if (L.IPozitie == ppJos && NrParametri(2) && parinte && culisante.contains(parinte->FFeronerie[0]))
            AdaugaSimplu();
    }

    void CcvIntSiRama() {
        if (OchiLaToc()) AdaugaInCuloareaProfilului(&L.FTabConsDeb->cdsCulori, &L.FTabConsDeb->cdsCuloriApl);
    }

    // Not at the bottom, and only on sashes that slide or open outwards.
    void CcvRama1() {
        const TOchi* ochi = OchiLaToc();
        if (ochi && L.IPozitie != ppJos &&
            (ochi->FModDeschidere == mdCD || ochi->FModDeschidere == mdCS || !ochi->DeschidereInterior()))
            AdaugaInCuloareaProfilului(L.TabLeg.cdsCulori, L.TabLeg.cdsCuloriApl);
    }

    // On fixed sashes: (code, deduction, optional sides as digits, optional colour)
    TProfilDerivat LungimeLaCerceveaFixa() const {
        const auto scadere = ParametriIntre(2, 4) ? Intreg(1) : std::nullopt;
        if (!scadere) return {};
        TProfilDerivat profil{.Cod = Param[0], .Culori = TCuloareSimplu::FromStr(Param.value(3))};
        const bool colorat = !profil.Culori.Baza.isEmpty();
        if (colorat) {
            const auto baza = CuloareaCeruta(profil.Culori.Baza);
            if (!baza) return {};
            profil.Baza = *baza;
            profil.Culori.Baza = baza->Culoare;
            RezolvaCuloriAplicate(L, profil.Culori);
        } else {
            profil.Culori.Clear();
        }

        static const QChar cifre[] = {{}, u'1', u'3', u'4', u'2'}; // by TPozitieProfilSDSJ: clockwise from the top
        const TOchi* ochi = OchiLaToc();
        if (!ochi || ochi->FModDeschidere != mdCF) return {};
        if (!Param.value(2).isEmpty() && !Param[2].contains(cifre[L.IPozitie])) return {};

        if (colorat ? !GasesteInCategorie(profil.Cod, profil.Baza.CategorieCuloare) : !Gaseste(profil.Cod)) return {};
        if (!profil.Baza.Culoare.isEmpty() && CautaCuloarea(L.TabLeg.cdsCulori, profil.Baza.Culoare))
            profil.Baza.CodCuloare = CuloareaCurenta().CodCuloare;
        if (L.ILungime > *scadere) profil.Lungimi = {L.ILungime - *scadere};
        return profil;
    }

    void CcvCFSiRama() {
        TProfilDerivat derivat = LungimeLaCerceveaFixa();
        if (derivat.Lungimi.empty()) return;
        if (derivat.Culori.AreCuloriAplicate()) {
            TProfil profil;
            Functii.ExtrageCuloriPrDinTabel(*L.ITable, L.TabLeg.cdsCulori, L.TabLeg.cdsCuloriApl, derivat.Culori,
                                            profil, L.INod, L.IApelant);
            derivat.Baza.CodCuloare = CodCuloare(profil);
            derivat.Culori = CuloareSimpluDinProfil(profil);
        }
        TArticolConsum articol = Articol(derivat.Cod, {derivat.Baza.CategoriePret, {}, {}, {}});
        articol.Culoare = derivat.Culori.CuloareCompleta();
        articol.CodCuloare = derivat.Baza.CodCuloare;
        articol.TabelCulOrigine = L.TabLeg.cdsCulori;
        AdaugaProfilCuLegaturi(articol, derivat.Lungimi[0], L.ICant);
    }

private:
    // The opening of the current sash, when its current side is the outer frame.
    TOchi* OchiLaToc() const {
        TOchi* ochi = OchiulCercevelei(L.IOchi);
        return ochi && L.IPozitie != ppNu && ochi->PrLat_TipProfilConsDeb(L.IPozitie) == u"Toc"_s ? ochi : nullptr;
    }

    void AdaugaSimplu() const {
        const auto scadere = Intreg(1);
        if (scadere && Gaseste(Param[0])) AdaugaProfilCuLegaturi(Articol(Param[0]), L.ILungime - *scadere, L.ICant);
    }

    void AdaugaInCuloareaProfilului(TDataSet* culori, TDataSet* culoriApl) const {
        const auto scadere = NrParametri(2) ? Intreg(1) : std::nullopt;
        const TCuloareBaza& baza = L.IProfil.CulBaza;
        if (!scadere || !GasesteInCategorie(Param[0], baza.CategorieCuloare)) return;

        TArticolConsum articol = Articol(Param[0], {baza.CategoriePret, {}, {}, {}});
        TProfil profil = L.IProfil;
        articol.CodCuloare =
            L.FunctieCodCuloare(profil, L.IFereastra, *L.ITable, true, culori, culoriApl, L.INod, L.INodWarn);
        articol.Culoare = L.IProfil.CuloareCompleta();
        if (!baza.Culoare.isEmpty()) articol.Denumire += u", "_s + baza.Culoare;
        AdaugaProfilCuLegaturi(articol, L.ILungime - *scadere, L.ICant, articol.Cod + u' ' + baza.CategorieCuloare);
    }

    // "parent": the profile's base colour; "ParentInt", "ParentExt": one face of it; else a colour's name.
    std::optional<TCuloareArticol> CuloareaCeruta(const QString& nume) const {
        const TCuloareBaza& baza = L.IProfil.CulBaza;
        if (nume == u"parent"_s)
            return TCuloareArticol{baza.Culoare, baza.CodCuloare, baza.CategorieCuloare, baza.CategoriePret};

        const bool interior = SameName(nume, u"ParentInt"_s);
        if (interior || SameName(nume, u"ParentExt"_s) ? !GasesteFataCulorii(interior) : !GasesteCuloarea(nume))
            return {};
        const TDataSet& rand = *L.TabLeg.cdsCulori;
        return TCuloareArticol{ValoareCampText(rand, u"Culoare"_s), ValoareCampText(rand, u"CodCuloare"_s),
                               ValoareCampText(rand, u"CategorieCuloare"_s),
                               CitesteCampText(rand, u"CategoriePretBaza"_s)};
    }
};

} // namespace

TProfilDerivat LungimeCcvCFSiRama(TLegaturi& L, const QStringList& Param) {
    return TReguliLaturi(L, u"ifCcvCFSiRama"_s, Param).LungimeLaCerceveaFixa();
}

TReguli ReguliLaturi() {
    using T = TReguliLaturi;
    return {
        Regula(u"ifJosmlPerml"_s, &T::Jos),
        Regula(u"ifJosmlPermlMobil"_s, &T::JosMobil),
        Regula(u"ifCcvIntSiRama"_s, &T::CcvIntSiRama),
        Regula(u"ifCcvCFSiRama"_s, &T::CcvCFSiRama),
        Regula(u"ifCcvRama1"_s, &T::CcvRama1),
    };
}
