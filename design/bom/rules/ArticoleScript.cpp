// Finds the article that a user function names in the catalogue, and adds it to the consumption or to the cut pieces.
#include "design/bom/rules/ArticoleScript.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/ReguliOtel.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/definitions/model/FuncScriptVal.h"

#include <QScopedValueRollback>

using enum TTipTabelScriptFunctii;

namespace {

// A script's article, with the tables standing on its rows.
struct TArticolGasit {
    // These point at the catalogue's shared tables, not at copies. Another search in them moves
    // the row, so whatever is needed from it must be read before that.
    TTabeleSursa Tabele;
    TProfil Profil{};
    QString CodCuloare{};
};

// Both callers pass the engine's current profile as the source, so the article found takes over
// the plating of the profile that the function runs for.
void PreiaPlacarea(TProfil& profil, const TProfil& sursa) {
    profil.CulPlcExt = sursa.CulPlcExt;
    profil.CuloarePlcObs = sursa.CuloarePlcObs;
}

// What cut pieces and steels take from the call as it stands.
TProfilLung PiesaCeruta(const TPiesaDinScript& cerere) {
    TProfilLung piesa;
    piesa.Lungime = cerere.Length;
    // Counts the cut pieces, while the consumption path uses NumberOfPieces from the same call.
    piesa.NrBuc = cerere.NumberOfCutedPieces;
    piesa.U1 = cerere.Angle1;
    piesa.U2 = cerere.Angle2;
    piesa.swCuloarePlacare = cerere.Articol.SourceTable == Placare;
    piesa.OptiPtConsum = TipAjustareConsumDinText(cerere.OptimizationNeeded);
    return piesa;
}

// Works in two steps: the search places the catalogue's tables on the article, its colour and its
// price, and the consumption is then built from those rows. The methods are const, yet they move
// shared tables and report through the engine.
class TArticoleScript : public TRegula {
public:
    explicit TArticoleScript(TLegaturi& legaturi) : TRegula(legaturi, legaturi.INumeFunctie, {}) {}

    // An empty result means that the call adds nothing. The searches report what they miss; an
    // unknown table number ends here without a message.
    std::optional<TArticolGasit> CautaArticolScript(const TArticolDinScript& cerut) const {
        const auto tabele = TabeleSursa(*L.FTabConsDeb, cerut.SourceTable);
        if (!tabele) return {};
        TArticolGasit gasit{*tabele};
        // A colour counts just for tables that have colours. A base colour given for glass or
        // hardware is ignored and the article is read without it.
        const bool colorat = tabele->Culori && !cerut.BaseColor.isEmpty();
        if (colorat ? !CitesteInCuloare(cerut, gasit) : !CitesteFaraCuloare(cerut, gasit)) return {};

        gasit.CodCuloare = L.FunctieCodCuloare(gasit.Profil, L.IFereastra, *tabele->Articole, true, tabele->Culori,
                                               &L.FTabConsDeb->cdsCuloriApl, L.INod, L.INodWarn);
        // Tables without colours keep the price in the article's own row, which the search has
        // already reached. Profiles and plating have a separate price table that must be placed
        // too.
        if (tabele->Culori && !GasestePretul(gasit, cerut.SourceTable == Placare)) return {};
        return gasit;
    }

    void AdaugaLaConsum(const TConsumDinScript& cerere) const {
        const auto gasit = CautaArticolScript(cerere.Articol);
        if (!gasit) return;
        // Checked after the search, so labour that is missing from the catalogue reports that
        // first and does not reach this exception.
        if (cerere.Articol.SourceTable == Manopera || cerere.Articol.SourceTable == ManoperaMontaj)
            throw Exception(u"Pentru adaugarea de manopera folositi functia ExecFunc()"_s);

        const TArticolConsum articol = ArticolDeConsum(cerere, *gasit);
        const bool laBucata = UnitateLaBucata(articol.UM, Qt::CaseInsensitive);
        const double bucati = cerere.Quantity * L.ICant;
        // A length in millimetres turns the pieces into metres, unless the unit counts pieces.
        // Quantity 2 for 3 elements is 6 pieces; at 1500 mm that makes 9 metres, but it stays 6
        // for a unit by piece. The loss is applied on top.
        const double cantitate =
            CuPierdere(articol, cerere.Length > 0 && !laBucata ? bucati * cerere.Length / 1000 : bucati);
        // Without a length and with a unit that is not by piece, the quantity is no count of
        // pieces, so the number of elements is used: quantity 2 for 3 elements gives 6 units but 3
        // pieces.
        const double nrBuc = cerere.Length > 0 || laBucata ? bucati : L.ICant;
        // Built while the table still stands on the article's row, because the links handled below
        // may move it.
        const TVopsire vopsire(*articol.TabelOrigine);
        const TCuloareBaza& baza = gasit->Profil.CulBaza;

        const double finala = Adauga(articol, cantitate, nrBuc);
        {
            // The article's links must see the length of this article, not that of the element.
            // The old length returns at the end of the block, also when an exception leaves it.
            const QScopedValueRollback lungime(L.ILungime, cerere.Length);
            const QString& cod = cerere.Articol.Code;
            // The links get two keys: the code as the script wrote it, variant included, and the
            // same code followed by a space and the colour category.
            L.PrelucreazaLegaturiArticol(L.TextLegaturiRand(*articol.TabelOrigine), cod,
                                         cod + u' ' + baza.CategorieCuloare, nrBuc, bucati);
        }
        AdaugaVopsirea(vopsire, articol, finala, L.ICant, baza.Culoare, true);
    }

private:
    // Read from the value object, so that object must be filled for the current element before a
    // search starts.
    QString Seria() const { return L.IFuncScriptVal->FPrSeries; }

    bool CitesteFaraCuloare(const TArticolDinScript& cerut, TArticolGasit& gasit) const {
        // A script names a variant after a semicolon: "A100;2" is article A100, variant 2.
        const auto [cod, varianta] = ImparteInDouaLaPunctSiVirgula(cerut.Code);
        TDataSet& articole = *gasit.Tabele.Articole;
        if (!CautaVarianta(&articole, cod, varianta)) {
            LipsesteArticolul(cerut.Code);
            return false;
        }
        TProfil& profil = gasit.Profil;
        profil.CulBaza.Clear();
        // Profiles are read in full, with empty colour tables and no requested colours. The other
        // tables lack profile data, so just the few fields set further down are filled for them.
        if (gasit.Tabele.Culori) {
            Functii.ExtrageProfilDinTabel(profil, ppNu, articole, {}, {}, Seria(), L.INod, L.IApelant);
            return true;
        }
        profil.Cod = cod;
        profil.Varianta = varianta;
        profil.Denumire = ValoareCampText(articole, u"Denumire"_s);
        profil.C_Total = CitesteCampFloat(articole, u"C_Total"_s, 0);
        // Both type fields are set, because the colour code and the later steps receive this as a
        // profile even when the article is glass or hardware.
        profil.TipProfil = profil.TipProfilConsDeb = u"ProfilAuxiliar"_s;
        return true;
    }

    bool CitesteInCuloare(const TArticolDinScript& cerut, TArticolGasit& gasit) const {
        const bool placare = cerut.SourceTable == Placare;
        TDataSet &articole = *gasit.Tabele.Articole, *culori = gasit.Tabele.Culori;
        // The colour is searched before the article, because its row gives the category with which
        // the right variant is found.
        if (!CautaCuloarea(culori, cerut.BaseColor)) {
            L.Eroare(placare ? RS.rsXNuExistaCuloarePlacareXLaSeriaX : RS.rsXNuExistaCuloareaXLaSeriaX,
                     {ApelantCuRegula(), cerut.BaseColor, Seria()});
            return false;
        }
        const auto [cod, varianta] = ImparteInDouaLaPunctSiVirgula(cerut.Code);
        const QString categorie = ValoareCampText(*culori, u"CategorieCuloare"_s);
        if (!CautaVarianta(&articole, cod, varianta, categorie)) {
            LipsesteInCategorie(cerut.Code, categorie);
            return false;
        }

        TTabeleCulori tabele;
        TCuloriProfilCerute cerute;
        if (placare) {
            // Plating has a single colour with its own table. A normal profile takes a base colour
            // and three applied ones, the latter from a table of their own.
            tabele.CuloriPlc = culori;
            cerute.CuloarePlc = cerut.BaseColor;
        } else {
            tabele.Culori = culori;
            tabele.CuloriApl = &L.FTabConsDeb->cdsCuloriApl;
            cerute.Culoare =
                TCuloareSimplu(cerut.BaseColor, cerut.IntApplColor, cerut.ExtApplColor, cerut.RabbetApplColor);
        }
        TProfil& profil = gasit.Profil;
        Functii.ExtrageProfilDinTabel(profil, ppNu, articole, tabele, cerute, Seria(), L.INod, L.IApelant);
        if (placare) {
            StergeCulorile(profil);
            // The plating colour becomes the base colour, since AdaugaLaConsum reads the base for
            // the links' key and for the painting. Loading it last keeps it from being cleared
            // with the others.
            profil.CulBaza.LoadTCuloare(profil.CulPlcExt);
        }
        return true;
    }

    // Stands on the profile's price row; any row of its code serves a profile without colour, as it does for the rules.
    bool GasestePretul(const TArticolGasit& gasit, bool placare) const {
        const TProfil& profil = gasit.Profil;
        // Plating is priced by its own category alone; the other three parts of the key stay
        // empty.
        const TCategoriiPret cat =
            placare ? TCategoriiPret{profil.CulPlcExt.CategoriePret, {}, {}, {}} : CategoriiPret(profil);
        const bool faraCuloare = (placare ? profil.CulPlcExt.Culoare : profil.CuloareCompleta()).isEmpty();
        // The full key is tried first, so a row with the exact categories wins over the first row
        // of the code.
        if (CautaCheia(gasit.Tabele.Preturi, {profil.Cod, cat.Baza, cat.Int, cat.Ext, cat.Flt}) ||
            (faraCuloare && CautaCheia(gasit.Tabele.Preturi, {profil.Cod})))
            return true;
        L.Eroare(RS.rsXNuExistaPretulPentruXCategoriiPretXXXX,
                 {ApelantCuRegula(), profil.Cod, cat.Baza, cat.Int, cat.Ext, cat.Flt});
        return false;
    }

    TArticolConsum ArticolDeConsum(const TConsumDinScript& cerere, const TArticolGasit& gasit) const {
        // Reads the row on which the price table stands, so the search must have succeeded just
        // before.
        TPretCuValuta pret = Functii.PretCuTaxeV(*gasit.Tabele.Preturi, u"Pret"_s);
        // A price from the script replaces the amount and leaves the rest of the catalogue price
        // as it was. Zero means that the script gave none.
        if (cerere.Price != 0) pret.Pret = cerere.Price;
        TArticolConsum articol = ArticolCuPret(*gasit.Tabele.Articole, gasit.Tabele.Preturi, gasit.Profil.Cod, pret);
        articol.DubleazaArticol = !cerere.Description.isEmpty();
        if (articol.DubleazaArticol) articol.Denumire = cerere.Description;
        articol.Culoare = gasit.Profil.CuloareCompleta();
        // The translated colour is joined to the translated name, as in "Handle, white". When the
        // colour translates to nothing, the name stays as set above.
        if (const QString culoare = L.TraduceTextConsum(articol.Culoare); !culoare.isEmpty())
            articol.Denumire = L.TraduceTextConsum(articol.Denumire) + u", "_s + culoare;
        articol.CodCuloare = gasit.CodCuloare;
        articol.TabelCulOrigine = gasit.Tabele.Culori;
        articol.TabelCulAplOrigine = &L.FTabConsDeb->cdsCuloriApl;
        // Points into the caller's search result, so the article may not be used after that result
        // is gone.
        articol.AProfil = &gasit.Profil;
        return articol;
    }
};

} // namespace

std::optional<TTabeleSursa> TabeleSursa(TBazaDateCDS& Catalog, TTipTabelScriptFunctii Tip) {
    // For these tables the article and the price are the same table, and a null colour table tells
    // the search to skip colours and the price lookup.
    const auto cuPreturi = [](TKSClientDataSet& tabel) { return TTabeleSursa{&tabel, &tabel, nullptr}; };
    switch (Tip) {
    case Profile: return TTabeleSursa{&Catalog.cdsProfile, &Catalog.cdsProfilePreturi, &Catalog.cdsCulori};
    // Shares articles and prices with the profiles; the colour table alone differs.
    case Placare: return TTabeleSursa{&Catalog.cdsProfile, &Catalog.cdsProfilePreturi, &Catalog.cdsCuloriPlc};
    case Feronerie: return cuPreturi(Catalog.cdsArticoleFeronerie);
    case Geam: return cuPreturi(Catalog.cdsUmpluturi);
    case Manopera: return cuPreturi(Catalog.cdsManopera);
    case ManoperaMontaj: return cuPreturi(Catalog.cdsManoperaMontaj);
    case Accesorii: return cuPreturi(Catalog.cdsAccesorii);
    case CompAccesorii: return cuPreturi(Catalog.cdsAccesoriiComp);
    case Montaj: return cuPreturi(Catalog.cdsArticoleMontaj);
    }
    // Reached when the number matches none of the kinds above, which an enum converted from a
    // script's number can do.
    return {};
}

double AdaugaArticolDinScript(TLegaturi& L, const TConsumDinScript& Cerere) {
    TArticoleScript(L).AdaugaLaConsum(Cerere);
    return 0;
}

double AdaugaArticolTaiatDinScript(TLegaturi& L, const TPiesaDinScript& Piesa) {
    const bool otel = L.ScriptFunc().EsteFunctieOtel(L.INumeFunctie);
    // A steel's length is computed from its code and the adjustment, whatever Length says. If none
    // can be computed, the search is skipped too and the call adds nothing.
    const auto lungime = otel ? LungimeOtel(L, Piesa.Articol.Code, Piesa.LengthAdjustment) : Piesa.Length;
    auto gasit = lungime ? TArticoleScript(L).CautaArticolScript(Piesa.Articol) : std::nullopt;
    if (!gasit || (otel && *lungime <= 0)) return 0; // without a length each piece would count as a metre
    // The article's own links see it as the current profile.
    PreiaPlacarea(gasit->Profil, L.IProfil);
    // The profile is moved out, so the result found here is not used afterwards; the call below
    // searches the article again. The original profile returns once that call ends, also after an
    // exception.
    const QScopedValueRollback profil(L.IProfil, std::move(gasit->Profil));
    return AdaugaArticolDinScript(L, {Piesa.Articol, *lungime, Piesa.NumberOfPieces});
}

double AdaugaProfilDebitareDinScript(TLegaturi& L, const TPiesaDinScript& Cerere) {
    const auto gasit = TArticoleScript(L).CautaArticolScript(Cerere.Articol);
    if (!gasit) return 0;
    TProfilLung piesa = PiesaCeruta(Cerere);
    piesa.Profil = gasit->Profil;
    PreiaPlacarea(piesa.Profil, L.IProfil);
    piesa.CodCuloare = gasit->CodCuloare;
    if (piesa.swCuloarePlacare) {
        TDataSet* culori = gasit->Tabele.Culori;
        // The colour is searched again to be sure that the table stands on its row. For plating,
        // that row decides the optimisation in place of the text from the call; without a matching
        // colour it is tacNu.
        const bool colorat = CautaCuloarea(culori, Cerere.Articol.BaseColor);
        piesa.OptiPtConsum = colorat ? TipAjustareConsumDinText(CitesteCampText(*culori, u"OptiPtConsum"_s)) : tacNu;
    }
    PozitioneazaPiesa(L, piesa, Cerere.Positioning);
    L.FPieseDinScript.Profile.push_back(std::move(piesa));
    return 0;
}

double AdaugaOtelDinScript(TLegaturi& L, const TPiesaDinScript& Cerere) {
    TProfilLung piesa = PiesaCeruta(Cerere);
    // The steel is not searched in the catalogue at this point. Just the code and the variant are
    // filled; the rest of the profile keeps its defaults.
    std::tie(piesa.Profil.Cod, piesa.Profil.Varianta) = ImparteInDouaLaPunctSiVirgula(Cerere.Articol.Code);
    L.FPieseDinScript.Profile.push_back(std::move(piesa));
    // Each steel adds one entry to both lists, and the same index joins them. Cut profiles go to
    // the first list alone, so the pairing holds for a run that collects nothing but steels.
    L.FPieseDinScript.AjustareLungimeOtel.push_back(Cerere.LengthAdjustment);
    return 0;
}

void PozitioneazaPiesa(const TLegaturi& L, TProfilLung& Piesa, const QString& Marcaj) {
    // Overwrites just the four placing fields with what the marker yields, so the rest of the
    // piece may be filled before or after this call.
    const TDateFunctiePOS loc = L.FFunctiiNV->ExtrageDateDinFunctiePOS(Marcaj, L.INod, L.IApelant);
    Piesa.CapatCotaDif = loc.CapatCota;
    Piesa.StartCotaDif = loc.StartCota;
    Piesa.C_Dif = loc.C_Dif;
    Piesa.CodPtPrelucrari = loc.CodPtPrelucrari;
}
