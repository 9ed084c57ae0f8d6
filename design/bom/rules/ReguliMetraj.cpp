// Rules that add an article in metres of a length that comes from the current element, and then run the article's own
// link text with that length; and "UseTable", which runs any rule on another table of the catalogue.
#include "design/bom/rules/ProfileDerivate.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/ArticoleScript.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"

#include <QScopedValueRollback>

namespace {

// Adds profiles and spacers by length and then runs the links of the added article. For several
// rules the work is split: a length method (Simplu, InCuloare, InAlb, Compensare) checks the
// parameters, finds the article and returns a derived profile, whose list of lengths is empty when
// nothing applies; the rule then adds what it got. The free functions at the end offer the length
// part by itself. Searches leave the article and colour tables on the rows found and later steps
// read them there, so a search must come before its reads. Lengths are in millimetres until they
// are added as metres.
const QString CategoriaAlb = u"Alb"_s;

// A length of zero or less leaves the list empty, which callers take as "nothing to add". A
// deduction larger than the element therefore ends quietly.
TProfilDerivat CuLungime(TProfilDerivat profil, double lungime) {
    if (lungime > 0) profil.Lungimi = {lungime};
    return profil;
}

// A connecting profile lies against that side of one piece of a window.
bool Atinge(const TProfilLegatura& profil, TFereastraUsa& fereastra, int bucata, TPozitieProfilSDSJ latura) {
    const bool orizontal = latura == ppSus || latura == ppJos;
    if (profil.FPozitie != (orizontal ? ppORIZONTAL : ppVERTICAL)) return false;
    // Compares the window's edge with the edge of the profile that faces it: a profile above the
    // window has its bottom at the window's top. Gaps or overlaps of up to 1 mm still count as
    // touching.
    const double distanta = latura == ppSus   ? fereastra.GetTop(bucata) - profil.Bottom()
                            : latura == ppJos ? fereastra.GetBottom(bucata) - profil.Top()
                            : latura == ppSt  ? fereastra.GetLeft(bucata) - profil.Right()
                                              : fereastra.GetRight(bucata) - profil.Left();
    if (std::abs(distanta) > 1) return false;

    // Along the side. The window ends with its additional profiles or without them, by side and by test.
    const double start = orizontal ? fereastra.GetLeft(bucata) : fereastra.GetTop(bucata);
    const double sfarsitToc = start + (orizontal ? fereastra.Width() : fereastra.Height());
    const double sfarsit =
        latura == ppSus ? sfarsitToc : start + (orizontal ? fereastra.TotalWidth() : fereastra.TotalHeight());
    const double startProfil = orizontal ? profil.Left() : profil.Top();
    const double sfarsitProfil = orizontal ? profil.Right() : profil.Bottom();
    // Strict on both sides, so a profile that starts exactly where the window ends does not touch
    // it.
    const auto intre = [](double loc, double deLa, double panaLa) { return loc > deLa && loc < panaLa; };
    // Either one may start or end inside the other. The last test is needed for equal spans: with
    // both from 0 to 1000, no end lies strictly inside the other and the first four tests fail.
    return intre(startProfil, start, sfarsit) || intre(sfarsitProfil, start, sfarsit) ||
           intre(start, startProfil, sfarsitProfil) || intre(sfarsitToc, startProfil, sfarsitProfil) ||
           (start == startProfil && sfarsit == sfarsitProfil);
}

// How much of a window's side additional or connecting profiles cover, those with the codes left out.
double LungimeAcoperita(TFereastraUsa& fereastra, TPozitieProfilSDSJ latura, const QStringList& excluse) {
    if (latura == ppNu) return 0;
    const double lungime = latura == ppSus || latura == ppJos ? fereastra.Width() : fereastra.Height();
    // The first visible additional profile decides for the whole side: nothing if its code is left
    // out, the full length if not. Connecting profiles are then not looked at.
    const TProfileSupLatura* adaosuri = fereastra.FPrSup->ProfilSupDupaPozitie(latura);
    if (const TProfilSupLatura* adaos = adaosuri ? adaosuri->PrimulProfilSauAccVizibil() : nullptr)
        return excluse.contains(adaos->FProfil.Cod) ? 0 : lungime;
    if (!fereastra.FParintePanou) return 0;

    // Pieces share the side equally: in a window 2400 wide with 2 pieces, a connecting profile
    // above one of them covers 1200, and above both 2400.
    double acoperita = 0;
    for (int i = 0; i < fereastra.FParintePanou->NrProfileLegatura(); ++i) {
        const TProfilLegatura& profil = *fereastra.FParintePanou->GetProfileLegatura(i);
        for (int bucata = 0; bucata < fereastra.NrBucati(); ++bucata)
            if (!excluse.contains(profil.Profil().Cod) && Atinge(profil, fereastra, bucata, latura))
                acoperita += lungime / fereastra.NrBucati();
    }
    return acoperita;
}

// An object serves one call. A rule and the free function of the same name go through the same
// length method, so they agree on the length.
class TReguliMetraj : public TRegula {
public:
    using TRegula::TRegula;

    // ---- Lengths ----

    // (code or "code;variant", deduction or "C_OTEL", optional sides)
    TProfilDerivat Simplu() const {
        // The side is tested before the article is searched, so a missing article is not reported
        // for sides that the call does not concern.
        if (!ParametriIntre(2, 3) || !PeLaturaCeruta(false)) return {};
        const auto [cod, varianta] = ImparteInDouaLaPunctSiVirgula(Param[0]);
        if (!CautaVarianta(L.ITable, cod, varianta)) {
            LipsesteArticolul(Param[0]);
            return {};
        }
        // A deduction with decimals is accepted here; InCuloare and InAlb ask for a whole number.
        return CuLungime({cod}, Lungime(EsteNumar));
    }

    // The same with a whole deduction and an optional suffix of the column "CodCuloare" as fourth parameter.
    TProfilDerivat InCuloare() const {
        if (Param.size() < 2 || Param.size() > 4) {
            L.Eroare(RS.rsXFunctiaXNecesitaXSauXParametrii, {L.IApelant, Nume, u"2"_s, u"3, 4"_s});
            return {};
        }
        // An empty third parameter means all sides here, which allows the fourth to be given
        // without choosing a side.
        if (!PeLaturaCeruta(true)) return {};

        const auto [cod, varianta] = ImparteInDouaLaPunctSiVirgula(Param[0]);
        const TCuloareBaza& baza = L.IProfil.CulBaza;
        // The article is searched in the category of the profile's base colour; failing that, the
        // similar colour below gets a chance.
        const bool gasit = CautaVarianta(L.ITable, cod, varianta, baza.CategorieCuloare);
        TProfilDerivat profil{.Cod = cod, .Culori = CuloareSimpluDinProfil(L.IProfil)};
        // Three cases. Article found and no base colour: the profile's colours stay as they are.
        // Article found and a base colour: that colour must exist. Article not found: both article
        // and colour come from the similar colour.
        if (!gasit || !baza.Culoare.isEmpty()) {
            if (gasit ? !GasesteCuloarea(baza.Culoare) : !GasesteInCuloareSimilara(cod)) return {};
            // Reads the colour row on which the search just above stopped.
            profil.Baza = CuloareaCurenta();
            profil.Culori.Baza = profil.Baza.Culoare;
        }
        return CuLungime(profil, Lungime(EsteIntreg));
    }

    // (code, whole deduction or "C_OTEL", optional sides)
    TProfilDerivat InAlb() const {
        if (!ParametriIntre(2, 3) || !PeLaturaCeruta(false) || !GasesteInCategorie(Param[0], CategoriaAlb)) return {};
        // The colour is looked up by category, not by name, so the row found supplies the name,
        // code and price category of white.
        if (!Cauta(L.TabLeg.cdsCulori, u"CategorieCuloare"_s, {CategoriaAlb})) {
            LipsesteCuloarea(ApelantCuRegula(), CategoriaAlb, L.IProfil.Serie);
            return {};
        }
        const TCuloareArticol alb = CuloareaCurenta();
        return CuLungime({.Cod = Param[0], .Culori = TCuloareSimplu(alb.Culoare), .Baza = alb}, Lungime(EsteIntreg));
    }

    // (code, codes of profiles that do not count ...)
    TProfilDerivat Compensare() const {
        // A call without parameters is reported here and stopped by the next line. A missing
        // window, in contrast, is no error and gives no length.
        if (Param.isEmpty()) NrParametriGresit(u">=1"_s);
        if (Param.isEmpty() || !L.IFereastra || !Gaseste(Param[0])) return {};
        return CuLungime({Param[0]}, LungimeAcoperita(*L.IFereastra, L.IPozitie, Param.mid(1)));
    }

    // ---- Rules ----

    void MlPerml() {
        // The list holds one length or none, so the loop also serves as the test for "nothing to
        // add".
        const TProfilDerivat profil = Simplu();
        for (const double lungime : profil.Lungimi) AdaugaProfilCuLegaturi(Articol(profil.Cod), lungime, L.INrBuc);
    }

    void MlPermlPrCompensare() {
        const TProfilDerivat profil = Compensare();
        // Passes ICant where mlPerml passes INrBuc.
        for (const double lungime : profil.Lungimi) AdaugaProfilCuLegaturi(Articol(profil.Cod), lungime, L.ICant);
    }

    void MlPermlCul() {
        const TProfilDerivat derivat = InCuloare();
        if (derivat.Lungimi.empty()) return;

        // Starts from a copy of the current profile, so what is not set below, such as the applied
        // colours, carries over to the derived one. The current profile itself stays unchanged.
        TProfil profil = L.IProfil;
        profil.Cod = derivat.Cod;
        // These fields come from the article row that InCuloare left current.
        profil.TipProfil = CitesteCampText(*L.ITable, u"TipProfil"_s);
        profil.TipProfilConsDeb = CitesteCampText(*L.ITable, u"TipProfilConsDeb"_s);
        profil.CulBaza.CodCuloare = derivat.Baza.CodCuloare;
        profil.CulBaza.CategorieCuloare = derivat.Baza.CategorieCuloare;
        profil.CulBaza.CategoriePret = derivat.Baza.CategoriePret;
        const TOtelAles otel = Functii.CodOtelAlesSiFunctieDXF(*L.ITable, {});
        profil.CodOtel = otel.CodOtel;
        profil.FuncDXFOtel = otel.FunctieDXF;

        // Must follow the lines that set the colour codes and categories, since it is worked out
        // from the finished profile, as are the price categories below.
        const QString codCuloare = CodCuloare(profil);
        TArticolConsum articol = Articol(derivat.Cod, CategoriiPret(profil), profil.CulAplDiferite());
        articol.CodCuloare = codCuloare;
        articol.TabelCulAplOrigine = L.TabLeg.cdsCuloriApl;
        // The article borrows a local object, so it must be used up before this method returns.
        articol.AProfil = &profil;
        AdaugaProfilColorat(articol, derivat, profil, otel.CodOtel);
    }

    void MlPermlAlb() {
        const TProfilDerivat derivat = InAlb();
        if (derivat.Lungimi.empty()) return;
        // White has a price category for the base alone; the other three stay empty.
        TArticolConsum articol = Articol(derivat.Cod, {derivat.Baza.CategoriePret, {}, {}, {}});
        articol.CodCuloare = derivat.Baza.CodCuloare;
        articol.TabelPretOrigine = nullptr;
        // The links run with the current profile as it is; unlike mlPermlCul, no derived copy is
        // made.
        AdaugaProfilColorat(articol, derivat, L.IProfil, Functii.CodOtelAlesSiFunctieDXF(*L.ITable, {}).CodOtel);
    }

    // (code)
    void MlPermlGeam() {
        // Takes the full length, with no deduction.
        if (NrParametri(1) && Gaseste(Param[0])) AdaugaProfilCuLegaturi(Articol(Param[0]), L.ILungime, L.ICant);
    }

    // (code, deduction from the glass perimeter)
    void MlPerPer() {
        const auto scadere = NrParametri(2) ? Intreg(1) : std::nullopt;
        if (!scadere || !Gaseste(Param[0]) || !L.IOchi) return;
        const TArticolConsum articol = Articol(Param[0]);
        // The deduction comes off the perimeter once, before the loss is applied and before
        // multiplying by ICant. With a perimeter of 5000, a deduction of 200, ICant 2 and no loss,
        // the result is 9.6 m.
        const double metri = CuPierdere(articol, PerimetruGeam(*L.IOchi, false) - *scadere) / 1000 * L.ICant;
        Adauga(articol, metri, L.ICant);
        L.PrelucreazaLegaturiGeam(TextArticol(articol), L.ITable, L.IOchi, metri, L.INrBuc);
    }

    // (code, metres per m2 of glass)
    void MlPermp() {
        const auto metri = NrParametri(2) ? Real(1) : std::nullopt;
        if (!metri || !Gaseste(Param[0])) return;
        // The area in m2 times the metres per m2 is turned back into millimetres, as the other
        // lengths are passed. A pane of 1000 by 1500 mm at 2 m per m2 gives 3000.
        AdaugaProfilCuLegaturi(Articol(Param[0]), L.IWidthGeam / 1000 * L.IHeightGeam / 1000 * *metri * 1000, L.ICant);
    }

    // (deduction, then pairs of spacer thickness and code)
    void MlPermlDistTerm() {
        // A deduction and at least one pair.
        if (!MinimParametri(3)) return;
        const TDistantiere distantiere = Distantiere();
        const double lungime = L.ILungime - TextPunctInFloat(Param[0]);
        // Goes once per spacer layer, so a unit with two equal spacers adds the same article
        // twice. A code that is not found does not stop the others.
        for (const QString& cod : distantiere.Coduri) {
            if (lungime <= 0 || !Gaseste(cod)) continue;
            const TArticolConsum articol = Articol(cod);
            AdaugaMetri(articol, lungime, L.INrBuc);
            LegaturiDeSpros(articol, lungime, L.ICant, L.INrBuc);
        }
        // Reported once, after the spacers that do have a code were added, with the missing
        // thicknesses in one message.
        if (!distantiere.GrosimiLipsa.isEmpty())
            L.Eroare(RS.rsXNuEsteDefinitProfilulDistantierX, {L.IApelant, distantiere.GrosimiLipsa.join(u", "_s)});
    }

    // (pieces, then the same pairs)
    void BucPerBucDistTerm() {
        const double bucati = MinimParametri(3) ? TextPunctInFloat(Param[0]) : 0;
        if (bucati <= 0) return;
        // Thicknesses without a pair are passed over here; mlPermlDistTerm is the rule that
        // reports them.
        const TDistantiere distantiere = Distantiere();
        for (const QString& cod : distantiere.Coduri) {
            if (!Gaseste(cod)) continue;
            const TArticolConsum articol = Articol(cod);
            // The loss applies to the quantity alone; the piece count in the next line stays
            // without it.
            const double cantitate = CuPierdere(articol, bucati) * L.ICant;
            Adauga(articol, cantitate, bucati * L.INrBuc);
            LegaturiDeSpros(articol, L.ILungime, cantitate, bucati * L.INrBuc);
        }
    }

    // How many parameters stand before the inner rule's name, which is also the index of that
    // name. UseTable and its registration below must use the same number.
    static constexpr int InainteaRegulii = 1;
    // (number of a table, rule, its parameters ...)
    void UseTable() {
        const auto numar = MinimParametri(2) ? Intreg(0) : std::nullopt;
        // The low byte alone picks the table, so 259 acts like 3.
        const auto tabele = numar ? TabeleSursa(*L.FTabConsDeb, TTipTabelScriptFunctii(*numar & 0xFF)) : std::nullopt;
        if (!tabele) return;
        // The inner rule works on whatever these two pointers name. Both are put back when the
        // method is left, also by an exception, so the rules that follow see the former tables.
        const QScopedValueRollback articole(L.ITable, tabele->Articole), preturi(L.TabLeg.cdsPreturi, tabele->Preturi);
        const TApelFunctie interior = ApelInterior(Param, InainteaRegulii);
        L.ApeleazaFunctie(interior.Nume, interior.Param);
    }

private:
    struct TDistantiere {
        QStringList Coduri, GrosimiLipsa;
    };

    // A missing third parameter or "ALL" means that the side does not matter. The flag decides
    // whether an empty text means the same.
    bool PeLaturaCeruta(bool golInseamnaToate) const {
        return Param.size() < 3 || SameName(Param[2], u"ALL"_s) || (golInseamnaToate && Param[2].isEmpty()) ||
               NumesteLatura(Param[2], L.IPozitie);
    }

    // By the second parameter; 0 when it means nothing.
    double Lungime(bool (*esteScadere)(const QString&)) const {
        // With a length of 1500 and "20" the result is 1480. "C_OTEL" takes the steel's length
        // without a deduction. Other texts are reported, and the 0 makes CuLungime return no
        // length.
        if (esteScadere(Param[1])) return L.ILungime - TextPunctInFloat(Param[1]);
        if (SameName(Param[1], u"C_OTEL"_s)) return L.ILungimeO;
        ParametruNedefinit(1);
        return 0;
    }

    // Stands on the colour that the profile's colour names as similar, and on the article in that colour's category.
    bool GasesteInCuloareSimilara(const QString& cod) const {
        TDataSet* culori = L.TabLeg.cdsCulori;
        const TCuloareBaza& baza = L.IProfil.CulBaza;
        // The column is tested first because a catalogue may lack it; the failure is then reported
        // as an article missing from the profile's own category.
        if (!culori || !culori->FindField(u"CodSimilar"_s) || !CautaCuloarea(culori, baza.Culoare)) {
            LipsesteInCategorie(cod, baza.CategorieCuloare);
            return false;
        }
        // Must be read before the next search, which moves the same table to another row.
        const QString similar = ValoareCampText(*culori, u"CodSimilar"_s);
        // The fourth parameter picks the column: "2" searches in "CodCuloare2", none in
        // "CodCuloare". Since the name comes from the call's text, the column's existence is
        // tested before the search.
        const QString coloana = u"CodCuloare"_s + Param.value(3).trimmed();
        if (!culori->FindField(coloana) || !Cauta(culori, coloana, {similar})) {
            L.Eroare(RS.rsXNuExistaCodCuloareSimilarXlaCuloareaX, {ApelantCuRegula(), similar, baza.Culoare});
            return false;
        }
        // The category is now that of the similar colour. InCuloare reads the rest of the colour
        // from this same row.
        return GasesteInCategorie(cod, ValoareCampText(*culori, u"CategorieCuloare"_s));
    }

    // Adds a profile in its colour, runs its links for "profil", then adds its painting and its steel.
    void AdaugaProfilColorat(TArticolConsum articol, const TProfilDerivat& derivat, const TProfil& profil,
                             const QString& codOtel) const {
        // The article is passed by value, so these changes stay in this method. The name and the
        // colour are translated separately and then joined.
        articol.Culoare = derivat.Culori.CuloareCompleta();
        articol.Denumire = L.TraduceTextConsum(articol.Denumire) + u", "_s + L.TraduceTextConsum(articol.Culoare);
        articol.TabelCulOrigine = L.TabLeg.cdsCulori;
        const TVopsire vopsire(*L.ITable);
        // Needs a length in the list; both callers return earlier when it is empty.
        TProfilDeLegat element = ProfilCurent(derivat.Lungimi[0], L.ICant);
        element.Profil = &profil;
        element.swAreArmaturiOptionale = AreArmaturi(*L.ITable);

        // The metres added here are also the base for the painting, so the two quantities cannot
        // drift apart.
        const double cantitate = AdaugaMetri(articol, element.Lungime, L.ICant);
        // The links are given the code together with the colour category, not the code alone.
        L.PrelucreazaLegaturiProfile(TextArticol(articol, articol.Cod + u' ' + derivat.Baza.CategorieCuloare), element);
        AdaugaVopsirea(vopsire, articol, cantitate, L.ICant, articol.Culoare);
        AdaugaOtelProfilDerivat(*L.ITable, element.swAreArmaturiOptionale, codOtel, articol.Cod);
    }

    // The codes that the call's pairs give for the spacers of the opening's glass unit.
    TDistantiere Distantiere() const {
        TDistantiere distantiere;
        for (const double grosime : GrosimiDistantiere()) {
            // Pairs start after the first parameter. For the call 20, 16, A, 12, B and a thickness
            // of 12, the index goes from 1 to 3 and the code is B. The first pair within 0.1 wins,
            // and a thickness at the end without a code is ignored.
            int pereche = 1;
            while (pereche + 1 < Param.size() && std::abs(TextPunctInFloat(Param[pereche]) - grosime) > 0.1)
                pereche += 2;
            if (pereche + 1 < Param.size())
                distantiere.Coduri += Param[pereche + 1].trimmed();
            else
                distantiere.GrosimiLipsa += FloatInText(grosime);
        }
        return distantiere;
    }

    std::vector<double> GrosimiDistantiere() const {
        TDataSet &tipuri = L.FTabConsDeb->cdsTipuriUmplutura, &straturi = L.FTabConsDeb->cdsUmpluturi;
        const TPastreazaVedere randulTipului(tipuri), randulStratului(straturi); // the calculation stands on them
        std::vector<double> grosimi;
        // Without an opening, or when its glass unit is not among the types, there are no spacers
        // and no error.
        if (!L.IOchi || !Cauta(&tipuri, u"Denumire"_s, {L.IOchi->DenTermopan()})) return grosimi;
        // The type's row names its layers in five numbered columns; empty ones are skipped, and of
        // the rest only layers marked as spacers give a thickness. Equal ones are kept, since they
        // are separate spacers.
        for (int strat = 1; strat <= 5; ++strat) {
            const QString cod = CitesteCampText(tipuri, u"CodUmplutura"_s + IntInText(strat));
            if (!cod.isEmpty() && CautaCheia(&straturi, {cod}) &&
                CitesteCampText(straturi, u"Tip_Profil"_s) == u"TipDist"_s)
                grosimi.push_back(CitesteCampFloat(straturi, u"Grosime"_s, 0));
        }
        return grosimi;
    }

    void LegaturiDeSpros(const TArticolConsum& articol, double lungime, double cant, double nrBuc) const {
        // ITable must still stand on the spacer's article, as both callers leave it after their
        // search.
        L.PrelucreazaLegaturiSprosuri(TextArticol(articol),
                                      {L.ITable, L.TabLeg.cdsCulori, L.IOchi, &L.IProfil, lungime, cant, nrBuc});
    }
};

} // namespace

// The name passed is the one that error messages show, so it must match the rule's registered
// name.
TProfilDerivat LungimeMlPerml(TLegaturi& L, const QStringList& Param) {
    return TReguliMetraj(L, u"mlPerml"_s, Param).Simplu();
}

TProfilDerivat LungimeMlPermlCul(TLegaturi& L, const QStringList& Param) {
    return TReguliMetraj(L, u"mlPermlCul"_s, Param).InCuloare();
}

TProfilDerivat LungimeMlPermlAlb(TLegaturi& L, const QStringList& Param) {
    return TReguliMetraj(L, u"mlPermlAlb"_s, Param).InAlb();
}

// Gives the covered length without adding the article, for the side at the current position.
TProfilDerivat LungimePrCompensare(TLegaturi& L, const QStringList& Param) {
    return TReguliMetraj(L, u"mlPermlPrCompensare"_s, Param).Compensare();
}

TReguli ReguliMetraj() {
    using T = TReguliMetraj;
    TFunctie useTable = Regula(u"UseTable"_s, &T::UseTable);
    // Marks the table number as UseTable's own parameter; what follows it is the name and
    // parameters of another call.
    useTable.ParametriProprii = T::InainteaRegulii;
    return {
        useTable,
        Regula(u"mlPerml"_s, &T::MlPerml),
        Regula(u"mlPermlCul"_s, &T::MlPermlCul),
        Regula(u"mlPermlAlb"_s, &T::MlPermlAlb),
        Regula(u"mlPermlPrCompensare"_s, &T::MlPermlPrCompensare),
        Regula(u"mlPermlGeam"_s, &T::MlPermlGeam),
        Regula(u"mlPerPer"_s, &T::MlPerPer),
        Regula(u"mlPermp"_s, &T::MlPermp),
        Regula(u"mlPermlDistTerm"_s, &T::MlPermlDistTerm),
        Regula(u"BucPerBucDistTerm"_s, &T::BucPerBucDistTerm),
    };
}
