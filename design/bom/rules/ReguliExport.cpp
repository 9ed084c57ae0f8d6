// Rules whose quantities are expressions and whose colours follow the element: "AccExp" for the components of an
// accessory, "ProfilExp" for profiles of the series. The lines of both also yield pieces for the cutting list.
#include "design/bom/rules/ProfileDerivate.h"

#include "KSComponents/text/Expresii.h"
#include "KSComponents/text/Numere.h"
#include "design/bom/ContextPropriu.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/model/accessories/Accesorii.h"
#include "platform/base/TextRules.h"

namespace {

// The keyword by which a parameter takes over the parent's value: colours in both rules, and in
// AccExp the angles too.
const QString Parinte = u"parent"_s;

// One line of AccExp, worked out.
struct TDetaliiAccesoriuAccExp {
    // Both pointers are borrowed from L. The row has to be read before anything moves the table
    // again.
    TKSClientDataSet* TabelGasit = nullptr; // on the article's row
    TKSClientDataSet* TabelCul = nullptr;   // of the base colour, when there is one
    QString Culoare, CodCuloare, CategorieCuloare;
    TTipAjustareConsum OptiPtConsum = tacNu;
    double Cant = 0, NrBuc = 1; // both above 0
    double U1 = 90, U2 = 90;
};

// (code, quantity, optional: pieces, position, colour keyword, angle 1, angle 2). The expressions know X and Y.
class TAccExp : public TRegula {
public:
    using TRegula::TRegula;

    // Ruleaza and ArticoleDeDebitatDinAccExp both start here, so consumption and cutting list rest
    // on the same values. The colour comes before the article because its category chooses the
    // article's row. Nothing comes back when a step fails or when the quantity or the number of
    // pieces is not above 0.
    std::optional<TDetaliiAccesoriuAccExp> Analizeaza() const {
        if (!ParametriIntre(2, 7)) return {};
        if (!L.IPAcc) {
            L.Eroare(RS.rsXFunctiaXSePoateFolosiDoarLaAcc, {L.IApelant, Nume});
            return {};
        }
        TDetaliiAccesoriuAccExp d;
        std::vector<const TDataSet*> culori;
        if (!Param.value(4).isEmpty() && !GasesteCulorile(d, culori)) return {};

        // The first table wins when both have the article in this category. Without a colour
        // keyword the category is empty, and the search is made with that.
        d.TabelGasit = CautaInCategorie(L.ITable, Param[0], d.CategorieCuloare)    ? L.ITable
                       : CautaInCategorie(L.ITable2, Param[0], d.CategorieCuloare) ? L.ITable2
                                                                                   : nullptr;
        if (!d.TabelGasit) {
            LipsesteInCategorie(Param[0], d.CategorieCuloare);
            return {};
        }
        // The colour code is joined from one part per colour table, in the order in which
        // GasesteCulorile collected them. The article's row must be found by then, as each part is
        // worked out from it too.
        for (const TDataSet* tabel : culori)
            d.CodCuloare += Functii.VariantaCodCuloare(*d.TabelGasit, *tabel, L.INod, L.IApelant);

        // A wrong expression gives 0 after its message, and the test at the end then drops the
        // line.
        d.Cant = Valoare(Param[1]);
        if (Param.size() > 2) d.NrBuc = Valoare(Param[2]);
        if (Param.size() > 5) d.U1 = SameName(Param[5], Parinte) ? L.IPAcc->U1 : TextPunctInFloat(Param[5]);
        if (Param.size() > 6) d.U2 = SameName(Param[6], Parinte) ? L.IPAcc->U2 : TextPunctInFloat(Param[6]);
        return d.Cant > 0 && d.NrBuc > 0 ? std::optional(d) : std::nullopt;
    }

    void Ruleaza() {
        const auto d = Analizeaza();
        if (!d) return;
        TKSClientDataSet& tabel = *d->TabelGasit;
        TArticolConsum articol = ArticolCuPret(tabel, &tabel, Param[0], Functii.PretCuTaxeV(tabel, u"Pret"_s));
        articol.Culoare = d->Culoare;
        articol.CodCuloare = d->CodCuloare;
        articol.TabelCulOrigine = d->TabelCul;
        // With Cant 1.5, NrBuc 2 and both ICant and INrBuc 3, the loss is applied to the 1.5 of
        // one piece, and the result is multiplied by 2 and 3. The pieces are 6. The links get 1.5
        // * 2 * 3 = 9, without the loss.
        Adauga(articol, CuPierdere(articol, d->Cant) * d->NrBuc * L.ICant, d->NrBuc * L.INrBuc);
        L.PrelucreazaLegaturiArticol(L.TextLegaturiRand(tabel), articol.Cod, articol.Cod + u' ' + articol.Denumire,
                                     d->NrBuc * L.INrBuc, d->Cant * d->NrBuc * L.ICant);
    }

private:
    // 0, with a message, when it is no expression.
    double Valoare(const QString& expresie) const {
        const auto valoare = EvalueazaExpresieXY(expresie, L.IPAcc->X, L.IPAcc->Y);
        if (!valoare) L.Eroare(RS.rsExpresieEronataLaAccesorii, {ApelantCuRegula(), expresie});
        return valoare.value_or(0);
    }

    // Stands on the colours that the keyword takes from the accessory, and collects their tables.
    bool GasesteCulorile(TDetaliiAccesoriuAccExp& d, std::vector<const TDataSet*>& folosite) const {
        const TAccesoriu& acc = *L.IPAcc;
        // "parent" takes all the colours of the accessory; the other two keywords take one face,
        // which is then looked up in the base colour table. With any other word the colour is
        // empty.
        const bool toate = SameName(Param[4], Parinte);
        d.Culoare = toate                                ? acc.Culoare
                    : SameName(Param[4], u"ParentInt"_s) ? acc.CuloareInt
                    : SameName(Param[4], u"ParentExt"_s) ? acc.CuloareExt
                                                         : QString();
        const auto gaseste = [&](const QString& numeTabel, TDataSet* tabel, const QString& culoare,
                                 const QString& lipsa, bool daCategoria) {
            // An accessory without a table for this colour has nothing to look up, and that counts
            // as success.
            if (numeTabel.isEmpty()) return true;
            if (!CautaCuloarea(tabel, culoare)) {
                // An open table lacks the colour, while a closed or absent one is itself the
                // trouble, so the message names the colour in the first case and the table in the
                // second.
                const bool deschis = tabel && tabel->Active();
                L.Eroare(deschis ? u"%s: "_s + lipsa : u"%s: Table AccesoriiCulori%s.cds?"_s,
                         {ApelantCuRegula(), deschis ? culoare : numeTabel});
                return false;
            }
            // The category comes from the base colour, or from the interior one when the accessory
            // has no base colour table. The exterior colour does not set it.
            if (daCategoria) d.CategorieCuloare = CitesteCampText(*tabel, u"CategorieCuloare"_s);
            // The first table with a setting other than tacNu decides; later ones are not read for
            // it.
            if (d.OptiPtConsum == tacNu)
                d.OptiPtConsum = TipAjustareConsumDinText(CitesteCampText(*tabel, u"OptiPtConsum"_s));
            folosite.push_back(tabel);
            return true;
        };
        const TTabelePentruLegaturi& tabele = L.TabLeg;
        const bool areBaza = !acc.TabelCulori.isEmpty();
        if (areBaza) d.TabelCul = tabele.cdsCulori;
        if (!gaseste(acc.TabelCulori, tabele.cdsCulori, d.Culoare, RS.rsNuExistaCuloareaX, true)) return false;
        return !toate ||
               (gaseste(acc.TabelCuloriInt, tabele.cdsCuloriInt, acc.CuloareInt, RS.rsNuExistaCuloareaIntX, !areBaza) &&
                gaseste(acc.TabelCuloriExt, tabele.cdsCuloriExt, acc.CuloareExt, RS.rsNuExistaCuloareaExtX, false));
    }
};

// (code, optional: colour, metres, pieces, sides, angle 1, angle 2, sub-series, tilt 1, tilt 2). An empty parameter
// counts as left out.
class TProfilExp : public TRegula {
public:
    using TRegula::TRegula;

    // Every failure returns an empty Lungimi, and Ruleaza adds nothing then. On success L.ITable
    // stands on the article's row, from which the unit is read here and the rest in
    // AdaugaLaConsum.
    TProfilDerivat Analizeaza() const {
        if (!ParametriIntre(1, 10) || !SeAplica()) return {};
        TProfilDerivat profil;
        const auto cod = CodDinCampCuloare(Param[0]);
        if (!cod) return {};
        profil.Cod = *cod;
        if (!GasesteInCuloareaCeruta(profil)) return {};

        // Each value is worked out only if the one before it succeeded, so a line gives at most
        // one message about its expressions, and the test of unghi2 covers all four. An angle left
        // out is -1.
        const auto metri = Valoare(2, 1);
        const auto bucati = metri ? Valoare(3, 1) : std::nullopt;
        const auto unghi1 = bucati ? Valoare(5, -1) : std::nullopt;
        const auto unghi2 = unghi1 ? Valoare(6, -1) : std::nullopt;
        if (!unghi2) return {};
        // Metres become millimetres: 1.25 gives a single length of 1250.
        profil.Lungimi = {*metri * 1000};
        profil.NrBuc = *bucati;
        profil.U1 = *unghi1;
        profil.U2 = *unghi2;
        profil.UBeta1 = Inclinare(8);
        profil.UBeta2 = Inclinare(9);
        profil.swUMBucati = UnitateLaBucata(ValoareCampText(*L.ITable, u"UM"_s), Qt::CaseSensitive);
        return profil;
    }

    void Ruleaza() {
        const TProfilDerivat p = Analizeaza();
        if (!p.Lungimi.empty()) AdaugaLaConsum(p);
    }

private:
    // ---- Reading the call ----

    // On this side and in this sub-series.
    bool SeAplica() const {
        if (const QString laturi = Param.value(4); !laturi.isEmpty()) {
            // An element without a position of its own, but with a side of a shape, is judged by
            // the position of that side if the text has a "/". An empty text applies to every
            // side.
            const bool dupaForma = L.IPozitie == ppNu && laturi.contains(u'/') && L.ILatura;
            if (!NumesteLatura(laturi, dupaForma ? L.ILatura->PozObligatorieProfil() : L.IPozitie)) return false;
        }
        const TObjComanda* pozitie = L.FereastraSauPanou();
        // Where there is neither a window nor a panel, the sub-series cannot rule the line out.
        return Param.value(7).isEmpty() || !pozitie || pozitie->FSubSerieProfile == Param[7];
    }

    // "ClrFld:Column" and its siblings take the code from the row of one of the profile's colours.
    std::optional<QString> CodDinCampCuloare(const QString& text) const {
        if (!text.contains(u':')) return text;
        const TProfil& profil = L.IProfil;
        const struct {
            QString Prefix;
            TDataSet* Tabel;
            const QString& Culoare;
        } surse[] = {
            {u"ClrFld:"_s, L.TabLeg.cdsCulori, profil.CulBaza.Culoare},
            {u"ExtPlatingClrFld:"_s, L.TabLeg.cdsCuloriPlc, profil.CulPlcExt.Culoare},
            {u"IntAppliedClrFld:"_s, L.TabLeg.cdsCuloriApl, profil.CulAplInt.Culoare},
            {u"ExtAppliedClrFld:"_s, L.TabLeg.cdsCuloriApl, profil.CulAplExt.Culoare},
            {u"RbbtAppliedClrFld:"_s, L.TabLeg.cdsCuloriApl, profil.CulAplFlt.Culoare},
        };
        // "ClrFld:Col" finds the row of the profile's base colour and returns what its column Col
        // holds. If that colour is not in the table, a message is given and the rule ends. A text
        // with a colon but none of these prefixes is taken as a plain code.
        for (const auto& [prefix, tabel, culoare] : surse) {
            if (!text.startsWith(prefix, Qt::CaseInsensitive)) continue;
            if (CautaCuloarea(tabel, culoare)) return CitesteCampText(*tabel, text.mid(prefix.size()).trimmed());
            LipsesteCuloarea(ApelantCuLinie(), culoare, profil.Serie);
            return {};
        }
        return text;
    }

    // The fixed false lets callers write "found || Esec(...)" or return it directly, so message
    // and failure cannot come apart.
    bool Esec(const QString& mesaj, const QStringList& valori) const {
        L.Eroare(mesaj, QStringList(ApelantCuLinie()) + valori);
        return false;
    }

    bool ExistaCodul(const QString& cod) const {
        return Cauta(L.ITable, u"Cod_Mag"_s, {cod}) || Esec(RS.rsXNuExistaArticolulCuCodulX, {cod});
    }

    // Stands on the article in the category of the colour on which the table stands.
    bool ExistaInCuloare(const QString& cod, const TDataSet& culori) const {
        // REQUIRES that the colour table already stands on the wanted colour; the callers look it
        // up just before.
        const QString categorie = CitesteCampText(culori, u"CategorieCuloare"_s);
        return CautaInCategorie(L.ITable, cod, categorie) ||
               Esec(RS.rsXNuExistaArticolulCuCodulXCatCulX, {cod, categorie});
    }

    // Resolves the colour parameter and stands on the article in that colour.
    bool GasesteInCuloareaCeruta(TProfilDerivat& profil) const {
        // The order of the cases counts. Without a base colour the code alone decides and Culori
        // stays empty. "plating" leaves before the applied colours are resolved, as it uses one
        // colour from its own table. A word that is no keyword is looked up as the name of a
        // colour.
        const TCuloareSimplu cerute = TCuloareSimplu::FromStr(Param.value(1));
        if (cerute.Baza.isEmpty()) return ExistaCodul(profil.Cod);
        profil.Culori = cerute;
        if (SameName(cerute.Baza, u"plating"_s)) return InCuloareaPlacarii(profil);
        RezolvaCuloriAplicate(L, profil.Culori);
        if (SameName(cerute.Baza, Parinte)) return InCuloareaProfilului(profil);

        TDataSet* culori = L.TabLeg.cdsCulori;
        const bool interior = SameName(cerute.Baza, u"ParentInt"_s);
        if (interior || SameName(cerute.Baza, u"ParentExt"_s)) {
            if (!GasesteFataCulorii(interior)) return false;
            profil.Culori.Baza = ValoareCampText(*culori, u"Culoare"_s);
            return CautaInCategorie(L.ITable, profil.Cod, ValoareCampText(*culori, u"CategorieCuloare"_s)) ||
                   Esec(RS.rsXNuExistaCodCuloareSimilarXlaCuloareaX,
                        {CitesteCampText(*culori, u"CodSimilar"_s), L.IProfil.CulBaza.Culoare});
        }
        if (CautaCuloarea(culori, cerute.Baza)) return ExistaInCuloare(profil.Cod, *culori);
        const TObjComanda* pozitie = L.FereastraSauPanou();
        return Esec(RS.rsXNuExistaCuloareaXLaSeriaX, {cerute.Baza, pozitie ? pozitie->FSerieProfile : QString()});
    }

    // In the profile's base colour, else in the one that this names as similar.
    bool InCuloareaProfilului(TProfilDerivat& profil) const {
        TDataSet* culori = L.TabLeg.cdsCulori;
        const TCuloareBaza& baza = L.IProfil.CulBaza;
        // The result is kept because CodSimilar is read from this row further down, and that makes
        // sense only if the table stands on the base colour.
        const bool inTabel = CautaCuloarea(culori, baza.Culoare);
        profil.Culori.Baza = baza.Culoare;
        if (CautaInCategorie(L.ITable, profil.Cod, baza.CategorieCuloare)) return true;
        // Tells the two failures apart: an unknown code gets its own message here, while a known
        // one without this category goes on to the similar colour.
        if (!ExistaCodul(profil.Cod)) return false;
        if (!inTabel || !culori->FindField(u"CodSimilar"_s))
            return Esec(RS.rsXNuExistaArticolulCuCodulXCatCulX, {profil.Cod, baza.CategorieCuloare});

        const QString similar = ValoareCampText(*culori, u"CodSimilar"_s);
        // Moves the colour table to the similar colour, so the name and the category read after it
        // belong to that colour and no longer to the profile's.
        if (!Cauta(culori, u"CodCuloare"_s, {similar}))
            return Esec(RS.rsXNuExistaCodCuloareSimilarXlaCuloareaX, {similar, baza.Culoare});
        profil.Culori.Baza = ValoareCampText(*culori, u"Culoare"_s);
        return ExistaInCuloare(profil.Cod, *culori);
    }

    bool InCuloareaPlacarii(TProfilDerivat& profil) const {
        TDataSet* culori = L.TabLeg.cdsCuloriPlc;
        // PuneCulorile later chooses the plating table by this flag.
        profil.CuloriPlacare = true;
        profil.Culori.Baza = L.IProfil.CulPlcExt.Culoare;
        if (!CautaCuloarea(culori, profil.Culori.Baza))
            return Esec(RS.rsXNuExistaCuloarePlacareXLaSeriaX, {u'"' + profil.Culori.Baza + u'"', L.IProfil.Serie});
        // A plating colour without a category puts no condition on the article, so the code alone
        // is enough.
        if (CitesteCampText(*culori, u"CategorieCuloare"_s).isEmpty()) return ExistaCodul(profil.Cod);
        return ExistaInCuloare(profil.Cod, *culori);
    }

    // Nothing when the expression is wrong, with a message, or depends on a measure that the element lacks, without one.
    std::optional<double> Valoare(int index, double implicit) const {
        const QString expresie = Param.value(index);
        if (expresie.isEmpty()) return implicit;
        bool lipsesteMasura = false;
        const auto evalueaza = [&](double inLoculLipsei) {
            return EvalueazaExpresieCuFunctie(expresie, [&](const QString& nume, QString& eroare) {
                const auto valoare = ValoareVariabilaProfilExp(L, nume, eroare);
                lipsesteMasura |= !valoare;
                return valoare.value_or(inLoculLipsei);
            });
        };
        // A measure that is missing counts as far below 0, so that a text may ask for it by a comparison with 0. Only a text
        // that gives something else for another such value depends on it.
        const auto valoare = evalueaza(-1e100);
        if (!valoare) Esec(RS.rsExpresieEronataLaAccesorii, {expresie});
        // The second value is worked out only if a measure was missing. A text that gives 2 for
        // any negative measure yields 2 both times and stands. One that gives twice the measure
        // yields -2e100 and then -2e6, so it depends on the measure and gives nothing.
        return lipsesteMasura && evalueaza(-1e6) != valoare ? std::nullopt : valoare;
    }

    double Inclinare(int index) const {
        // -1 marks a text that is no number. Unlike a wrong expression it does not end the rule:
        // the message is given and -1 is passed on as the tilt.
        const double unghi = Param.value(index).isEmpty() ? 90 : TextPunctInFloatDef(Param[index], -1);
        if (unghi == -1)
            Esec(RS.rsXParametrulXDinXTrebuieSaFieNumarRealCuPunct, {IntInText(index + 1), L.INumeFunctie});
        return unghi;
    }

    // ---- Adding ----

    // Gives the profile its colours; returns the base and the applied colour table that they come from.
    std::pair<TKSClientDataSet*, TKSClientDataSet*> PuneCulorile(TProfil& profil, const TProfilDerivat& derivat) const {
        const TTabelePentruLegaturi& tabele = L.TabLeg;
        // Cleared first, so an article without a colour category leaves with no colours and no
        // tables of origin.
        StergeCulorile(profil);
        if (CitesteCampText(*L.ITable, u"CategorieCuloare"_s).isEmpty()) return {};
        if (derivat.CuloriPlacare) {
            // The plating colour goes into the base colour of the new profile, and its table is
            // returned in the place of the base table.
            profil.CulBaza.LoadTCuloare(
                Functii.ExtrageCuloarePlcPrDinTabel(*L.ITable, *tabele.cdsCuloriPlc, L.INod, L.IApelant));
            return {tabele.cdsCuloriPlc, nullptr};
        }
        Functii.ExtrageCuloriPrDinTabel(*L.ITable, tabele.cdsCulori, tabele.cdsCuloriApl, derivat.Culori, profil,
                                        nullptr, L.IApelant);
        return {tabele.cdsCulori, tabele.cdsCuloriApl};
    }

    void AdaugaLaConsum(const TProfilDerivat& derivat) const {
        TKSClientDataSet& rand = *L.ITable;
        TProfil profil;
        profil.Cod = derivat.Cod;
        profil.Serie = L.IProfil.Serie;
        const auto [culori, culoriApl] = PuneCulorile(profil, derivat);
        // Worked out after PuneCulorile, because it needs the profile's new colours and the tables
        // that they come from.
        const QString codCuloare =
            L.FunctieCodCuloare(profil, L.IFereastra, rand, true, culori, culoriApl, L.INod, L.INodWarn);
        const TPretCuValuta pret =
            Functii.PretCuTaxeProfileCuPr(L.TabLeg.cdsPreturi, L.IFunctie, L.IApelant, L.INod, profil);
        profil.Varianta = CitesteCampText(rand, u"Varianta"_s);
        profil.TipProfil = CitesteCampText(rand, u"TipProfil"_s);
        profil.TipProfilConsDeb = CitesteCampText(rand, u"TipProfilConsDeb"_s);

        TArticolConsum articol = ArticolCuPret(rand, L.TabLeg.cdsPreturi, profil.Cod, pret);
        articol.Culoare = profil.CuloareCompleta();
        articol.CodCuloare = codCuloare;
        articol.Denumire = L.TraduceTextConsum(articol.Denumire);
        if (!articol.Culoare.isEmpty()) articol.Denumire += u", "_s + articol.Culoare;
        articol.TabelCulOrigine = culori;
        articol.TabelCulAplOrigine = culoriApl;
        // Points to the local profile, as element does below, so the profile must live until the
        // links are processed.
        articol.AProfil = &profil;

        // The paint, the steel code and the reinforcements are worked out while the table stands
        // on the article, since following links can move it.
        const TVopsire vopsire(rand);
        const QString codOtel = Functii.CodOtelAlesSiFunctieDXF(rand, {}).CodOtel;
        // A length of 2500 with 2 pieces and ICant = 3 gives 6 pieces and, before loss, 2.5 * 6 =
        // 15 by the metre. An article counted by the piece gets the length 1000, which the
        // division below turns into 1, so its quantity is 6.
        TProfilDeLegat element = ProfilCurent(derivat.swUMBucati ? 1000 : derivat.Lungimi[0], L.ICant * derivat.NrBuc);
        element.Profil = &profil;
        element.swAreArmaturiOptionale = AreArmaturi(rand);

        const double finala =
            Adauga(articol, CuPierdere(articol, element.Lungime / 1000) * element.NrBuc, element.NrBuc);
        const QString apelant = profil.Cod + u", "_s + profil.CulBaza.CategorieCuloare + u", "_s + profil.Varianta;
        L.PrelucreazaLegaturiProfile(TextArticol(articol, apelant), element);
        AdaugaVopsirea(vopsire, articol, finala, element.NrBuc, profil.CulBaza.Culoare);
        AdaugaOtelProfilDerivat(rand, element.swAreArmaturiOptionale, codOtel, profil.Cod);
    }
};

TAccesoriuDebitare PiesaDeAccesoriu(const TDetaliiAccesoriuAccExp& d, const TAccesoriu& acc, const QStringList& param) {
    const TDataSet& rand = *d.TabelGasit;
    TAccesoriuDebitare piesa;
    piesa.Cod = param[0];
    piesa.Den = ValoareCampText(rand, u"Denumire"_s);
    piesa.SerieProfile = CitesteCampText(rand, u"SerieProfile"_s);
    piesa.C_Total = CitesteCampFloat(rand, u"C_Total"_s, 0);
    piesa.Obs = acc.Obs;
    piesa.LivrarePeFer = acc.LivrarePeFer;
    // Metres become millimetres, 1.5 giving 1500. Length and pieces are for one accessory: neither
    // the loss nor ICant and INrBuc enter here, unlike in Ruleaza.
    piesa.Lung = d.Cant * 1000;
    piesa.NrBuc = TruncDupaRotunjire(d.NrBuc);
    piesa.Pozitie = param.value(3);
    piesa.U1 = d.U1;
    piesa.U2 = d.U2;
    piesa.Culoare = d.Culoare;
    piesa.CodCuloare = d.CodCuloare;
    piesa.CategorieCuloare = d.CategorieCuloare;
    piesa.OptiPtConsum = d.OptiPtConsum;
    piesa.TableOrig = d.TabelGasit;
    return piesa;
}

} // namespace

// For callers that need the profile without adding it to the consumption.
TProfilDerivat AnalizeazaProfilExp(TLegaturi& L, const QStringList& Param) {
    return TProfilExp(L, u"ProfilExp"_s, Param).Analizeaza();
}

std::vector<TAccesoriuDebitare> TLegaturi::ArticoleDeDebitatDinAccExp(TKSClientDataSet& ATableOrig,
                                                                      const TAccesoriuDeLegat& Element,
                                                                      TStringTreeNode* Nod, TStringTreeNode* NodWarn) {
    TAccesoriu acc = *Element.PAcc; // a user's condition that adds or deletes accessories moves the list's own
    if (!Cauta(&ATableOrig, u"Denumire"_s, {acc.Denumire})) return {};
    // Both are taken from the accessory's row before its text is read, because the rules in that
    // text look up articles and may move this same table.
    const QString codPropriu = ValoareCampText(ATableOrig, u"Cod_Mag"_s), text = TextLegaturiRand(ATableOrig);

    const TContextPropriu context(*this, TContextPropriu::ValoriProprii);
    // From here the current values of this object describe the accessory, because TAccExp gets its
    // measures, colours and the names for its messages through them.
    PuneAccesoriul(Element, acc);
    swCuMontaj = acc.Montaj;
    IValoriDeCompletat = true;
    INod = Nod;
    INodWarn = NodWarn;
    IApelant = acc.Denumire;
    ICodApelant = codPropriu;

    std::vector<TAccesoriuDebitare> piese;
    const auto citeste = [&](const TApelFunctie& apel) {
        if (!SameName(apel.Nume, u"AccExp"_s)) return;
        const auto d = TAccExp(*this, apel.Nume, apel.Param).Analizeaza();
        // An article without DimDebitare is not cut and yields no piece, though a wrong line has
        // given its messages by then.
        if (!d || CitesteCampText(*d->TabelGasit, u"DimDebitare"_s).isEmpty()) return;
        // A line that names the accessory's own article in the same table would lead back to
        // itself, so it is reported and gives no piece.
        if (d->TabelGasit == &ATableOrig && apel.Param[0] == codPropriu)
            return Eroare(FRS->rsXApelRecursiv, {codPropriu + u", "_s + acc.Denumire});
        piese.push_back(PiesaDeAccesoriu(*d, acc, apel.Param));
        // The opening can be asked only from the list that holds the accessory, by its index
        // there; without a list NrOchi keeps its default.
        if (Element.Acc.Accesorii)
            piese.back().NrOchi = Element.Acc.Accesorii->OchiDeCareApartineStr(Element.Acc.Index);
    };
    CitesteLegaturi(text, {.Tip = TTipApelFunctieScript::Debitare, .Regula = citeste});
    return piese;
}

TReguli ReguliExport() {
    return {Regula(u"AccExp"_s, &TAccExp::Ruleaza), Regula(u"ProfilExp"_s, &TProfilExp::Ruleaza)};
}
