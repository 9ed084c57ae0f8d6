// Rules that add one article in a quantity worked out from the element: pieces per element or per length, fixings and
// material along a perimeter, amounts per glass. Each then runs the article's own link text.
#include "design/bom/rules/Regula.h"

#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "design/model/panel/Panou.h"

namespace {

// Fixings on one side: at least one, and two where exactly one spacing fits.
int NrFixariPeLatura(int pas, int lungime) {
    // The division drops the remainder and the spacing must not be 0, which PasCuArticol ensures.
    // With a spacing of 700, a side of 600 gets 1, 900 gets 2, 1500 gets 2 and 2100 gets 3.
    const int intregi = lungime / pas;
    return intregi == 0 ? 1 : intregi == 1 ? 2 : intregi;
}

// The methods share one course: check the parameters, put the table on the article's row, build
// the article from that row, then add it and run its links. The private helpers return nothing
// after reporting a problem, and the rule then stops without adding.
class TReguliCantitati : public TRegula {
public:
    using TRegula::TRegula;

    // (code, spacing)
    void DibluPerLFer() {
        // Outside a window the rule does nothing and doesn't even check its parameters; the panel
        // and glass perimeter rules do the same.
        const auto pas = L.IFereastra ? PasCuArticol() : std::nullopt;
        if (!pas) return;
        const int peLatime = NrFixariPeLatura(*pas, RotunjesteLaIntreg(L.IFereastra->Width()));
        const int peInaltime = NrFixariPeLatura(*pas, RotunjesteLaIntreg(L.IFereastra->Height()));
        const TArticolConsum articol = Articol(Param[0]);
        // Both directions count twice for the opposite sides. A window of 1500 x 900 with a
        // spacing of 700 needs 2 * 2 + 2 * 2 = 8, and a loss of 5 makes that 8.4, which is not
        // rounded again.
        AdaugaBucati(articol, CuPierdere(articol, 2.0 * peLatime + 2.0 * peInaltime));
    }

    void DibluPerLPanou() {
        const auto pas = L.IPanou ? PasCuArticol() : std::nullopt;
        if (!pas) return;
        const TArticolConsum articol = Articol(Param[0]);
        // Here the perimeter is divided as a whole, not side by side, and both operands are
        // integers: 5000 with a spacing of 700 gives 7.
        AdaugaBucati(articol, CuPierdere(articol, RotunjesteLaIntreg(L.IPanou->PerimetruPtMontaj()) / *pas));
    }

    // (code, perimeter that one unit serves)
    void VolumPerPFer() {
        if (L.IFereastra) VolumPerPerimetru(L.IFereastra->Perimetru());
    }

    void VolumPerPPanou() {
        if (L.IPanou) VolumPerPerimetru(L.IPanou->PerimetruPtMontaj());
    }

    // (code, pieces per m2 of joinery)
    void BucPerMPFer() {
        // Works for a window or a panel, and unlike its neighbours reports when there is neither.
        TObjComanda* pozitie = L.FereastraSauPanou();
        if (!pozitie) return L.Eroare(RS.rsXFunctiaXSePoateFolosiLaFerestreSauPanouri, {L.IApelant, Nume});
        // The check also moves the table to the article, so it must run before Articol. No loss is
        // added: 2.4 m2 with 3 pieces and an ICant of 2 gives 14.4.
        if (const auto bucati = NumarCuArticol())
            AdaugaCuLegaturi(Articol(Param[0]), pozitie->SuprafataTamplarieMPTotal() * *bucati * L.ICant, L.INrBuc);
    }

    // (code, pieces); the article may also stand in the second table.
    void BucPerArt(bool cuPierdere) {
        const auto bucati = Numar(2);
        if (!bucati) return;
        const QString& cod = Param[0];
        // The first table wins when both hold the code. The search itself leaves the chosen table
        // on the article's row.
        TKSClientDataSet* tabel = Cauta(L.ITable, u"Cod_Mag"_s, {cod})    ? L.ITable
                                  : Cauta(L.ITable2, u"Cod_Mag"_s, {cod}) ? L.ITable2
                                                                          : nullptr;
        if (!tabel) return LipsesteArticolul(cod);
        // An article called from the hardware must also meet the conditions in its own link text;
        // if it doesn't, it is skipped without a message.
        if (L.FArticolChematDinFeronerie && L.IOchiBaza && !ConditiileArticoluluiTin(*tabel)) return;

        // The walk's price table belongs to the first table only. An article from the second goes
        // without one, and ArticolCuPret then turns to the article's own table if that has a price
        // column.
        TKSClientDataSet* preturi = tabel == L.ITable ? L.TabLeg.cdsPreturi : nullptr;
        // Brings a separate price table to the same code. When prices stand in the article table
        // itself, it is already on the right row.
        if (preturi != tabel) CautaCheia(preturi, {cod});
        const TArticolConsum articol = ArticolDin(*tabel, preturi, cod);
        AdaugaBucati(articol, cuPierdere ? CuPierdere(articol, *bucati) : *bucati);
    }

    // (code, pieces) in the colour of the current profile.
    void BucPerArtCul() {
        const auto bucati = Numar(2);
        const QString categorie = L.IProfil.CulBaza.CategorieCuloare;
        if (!bucati || !GasesteInCategorie(Param[0], categorie)) return;

        TBazaDateCDS& catalog = *L.FTabConsDeb;
        // A copy, because the colour code is replaced below for this article only and the
        // context's profile must keep its own. If the catalogue lacks the colour, the copy keeps
        // the code it came with.
        TProfil profil = L.IProfil;
        if (CautaCuloarea(&catalog.cdsCulori, profil.CulBaza.Culoare))
            profil.CulBaza.CodCuloare = Functii.VariantaCodCuloare(*L.ITable, catalog.cdsCulori, L.INod, L.IApelant);
        const QString codCuloare = L.FunctieCodCuloare(profil, L.IFereastra, *L.ITable, true, &catalog.cdsCulori,
                                                       &catalog.cdsCuloriApl, L.INod, L.INodWarn);
        // Only the base colour's price category is passed; those of the applied colours stay
        // empty.
        const TCategoriiPret categorii{profil.CulBaza.CategoriePret, {}, {}, {}};
        AdaugaInCuloare(Articol(Param[0], categorii, profil.CulAplDiferite()),
                        {profil.CuloareCompleta(), codCuloare, categorie}, *bucati);
    }

    // (code, colour code, pieces)
    void BucPerArtCulFix() {
        const auto bucati = Numar(3);
        if (!bucati) return;
        TKSClientDataSet* culori = L.TabLeg.cdsCulori;
        // The colour is found by its code, and its row then gives the category that selects the
        // article's row. The colour must therefore be found first.
        if (!Cauta(culori, u"CodCuloare"_s, {Param[1]}))
            return L.Eroare(u"%s: "_s + RS.rsNuExistaCodCuloareX, {ApelantCuRegula(), Param[1]});
        const QString categorie = ValoareCampText(*culori, u"CategorieCuloare"_s);
        if (!GasesteInCategorie(Param[0], categorie)) return;

        TArticolConsum articol = Articol(Param[0], {CitesteCampText(*culori, u"CategoriePretBaza"_s), {}, {}, {}});
        articol.TabelCulOrigine = culori;
        AdaugaInCuloare(articol, {ValoareCampText(*culori, u"Culoare"_s), Param[1], categorie}, *bucati);
    }

    // (code, length that one piece serves), in whole pieces.
    void BucPerml() {
        const auto lungime = Numar(2);
        if (!lungime || !Nenul(*lungime)) return;
        if (!Cauta(L.ITable, u"Cod_Mag"_s, {Param[0]}))
            return LipsesteArticolul(Param[0] + u" ("_s + (L.ITable ? L.ITable->FileOrTableName() : QString()) + u')');
        // Rounded up, so a started length takes a whole piece: 2500 with one piece per 600 gives
        // 5. BucPermlReal keeps 4.1667 for the same input.
        AdaugaBucati(Articol(Param[0]), double(RotunjesteInSus(L.ILungime / *lungime)));
    }

    void BucPermlReal() {
        const auto lungime = NumarCuArticol();
        if (lungime && Nenul(*lungime)) AdaugaCuLegaturi(Articol(Param[0]), L.ILungime / *lungime * L.ICant, L.INrBuc);
    }

    // (code, amount per metre of the glass perimeter)
    void PerPerimetruGeam(bool rotunjit) {
        const auto peMetru = L.IOchi ? NumarCuArticol() : std::nullopt;
        if (!peMetru) return;
        const TArticolConsum articol = Articol(Param[0]);
        // The sides are rounded one by one, then the sum, before mm become metres. A perimeter of
        // 4000 with 12 per metre and a loss of 5 gives 4 * 12 * 1.05 = 50.4.
        double cantitate = CuPierdere(articol, RotunjesteLaIntreg(PerimetruGeam(*L.IOchi, true)) / 1000.0 * *peMetru);
        // Rounds the amount of one element, before ICant multiplies it: 50.4 becomes 50, and an
        // ICant of 2 then gives 100, not 101.
        if (rotunjit) cantitate = RotunjesteLaIntreg(cantitate);
        Adauga(articol, cantitate * L.ICant, L.INrBuc);
        L.PrelucreazaLegaturiGeam(TextArticol(articol), L.ITable, L.IOchi, cantitate * L.ICant, L.INrBuc);
    }

    // (code, pieces per m2 of glass)
    void BucPerMP() {
        const auto peMetruPatrat = NumarCuArticol();
        if (!peMetruPatrat) return;
        const TArticolConsum articol = Articol(Param[0]);
        // Each side is turned from mm into metres: 800 x 1200 with 10 pieces per m2 gives 9.6,
        // without rounding.
        const double bucati = L.IWidthGeam / 1000 * L.IHeightGeam / 1000 * *peMetruPatrat;
        // The loss goes only into the article's quantity. The piece count and the link text below
        // work with the number before loss.
        Adauga(articol, CuPierdere(articol, bucati) * L.ICant, bucati * L.INrBuc);
        L.PrelucreazaLegaturiGeam(TextArticol(articol), L.ITable, L.IOchi, bucati * L.ICant, bucati * L.INrBuc);
    }

private:
    // The last of exactly so many parameters.
    std::optional<double> Numar(int nrParametri) const {
        // The count is checked first, which makes the last index valid for Real.
        return NrParametri(nrParametri) ? Real(nrParametri - 1) : std::nullopt;
    }

    // The second of two parameters, with the table on the article that the first names.
    std::optional<double> NumarCuArticol() const {
        // The number is checked before the search, so a bad one leaves the article table where it
        // was.
        const auto numar = Numar(2);
        return numar && Gaseste(Param[0]) ? numar : std::nullopt;
    }

    // The same for a whole number to divide by.
    std::optional<int> PasCuArticol() const {
        const auto pas = NrParametri(2) ? Intreg(1) : std::nullopt;
        return pas && Nenul(*pas) && Gaseste(Param[0]) ? pas : std::nullopt;
    }

    // The message names the second parameter, so only a divisor that stands in that place may be
    // checked here.
    bool Nenul(double impartitor) const {
        if (impartitor == 0) ParametruNedefinit(1);
        return impartitor != 0;
    }

    bool ConditiileArticoluluiTin(TDataSet& tabel) const {
        const TPastreazaVedere randul(tabel); // a user's condition may search the catalogue
        return L.PrelucreazaLegaturiPlusIF(L.TextLegaturiRand(tabel), L.IOchiBaza, L.IOchi, L.IPozitie,
                                           L.IFuncScriptVal);
    }

    // The amount is itself a number of pieces, so it also serves as the piece count. Rules whose
    // amount is a measure pass INrBuc there instead.
    void AdaugaBucati(const TArticolConsum& articol, double peElement, const QString& apelant = {}) const {
        AdaugaCuLegaturi(articol, peElement * L.ICant, peElement * L.ICant, apelant);
    }

    void AdaugaInCuloare(TArticolConsum articol, const TCuloareArticol& culoare, double peElement) const {
        articol.Culoare = culoare.Culoare;
        articol.CodCuloare = culoare.CodCuloare;
        articol.Denumire += u", "_s + culoare.Culoare;
        // The category joins the code in the caller's name, so messages from the article's links
        // tell which of its colour rows was used.
        AdaugaBucati(articol, peElement, articol.Cod + u' ' + culoare.CategorieCuloare);
    }

    void VolumPerPerimetru(double perimetru) const {
        const auto peUnitate = PasCuArticol();
        if (!peUnitate) return;
        const TArticolConsum articol = Articol(Param[0]);
        // A real division, without rounding: a perimeter of 5000 where one unit serves 8000 takes
        // 0.625, before loss and ICant.
        AdaugaCuLegaturi(articol, CuPierdere(articol, perimetru / *peUnitate) * L.ICant, L.INrBuc);
    }
};

} // namespace

TReguli ReguliCantitati() {
    using T = TReguliCantitati;
    // Some methods stand here under two names, told apart by the flag: BucPerBuc adds the loss
    // where BucPerArt doesn't, and gPerPer rounds where KgPerPer keeps the fraction.
    return {
        Regula(u"DibluPerLFer"_s, &T::DibluPerLFer),        Regula(u"VolumPerPFer"_s, &T::VolumPerPFer),
        Regula(u"DibluPerLPanou"_s, &T::DibluPerLPanou),    Regula(u"VolumPerPPanou"_s, &T::VolumPerPPanou),
        Regula(u"BucPerMPFer"_s, &T::BucPerMPFer),          Regula(u"BucPerArt"_s, &T::BucPerArt, false),
        Regula(u"BucPerBuc"_s, &T::BucPerArt, true),        Regula(u"BucPerArtCul"_s, &T::BucPerArtCul),
        Regula(u"BucPerArtCulFix"_s, &T::BucPerArtCulFix),  Regula(u"BucPerml"_s, &T::BucPerml),
        Regula(u"BucPermlReal"_s, &T::BucPermlReal),        Regula(u"gPerPer"_s, &T::PerPerimetruGeam, true),
        Regula(u"KgPerPer"_s, &T::PerPerimetruGeam, false), Regula(u"BucPerMP"_s, &T::BucPerMP),
    };
}
