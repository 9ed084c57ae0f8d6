// Reads a link text for the cutting list: which further profiles its lines derive from an element.
#include "design/bom/Legaturi.h"

#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/ContextPropriu.h"
#include "design/bom/rules/ArticoleScript.h"
#include "design/bom/rules/ProfileDerivate.h"
#include "design/bom/rules/ReguliOtel.h"
#include "design/engine/library/RandProfil.h"

#include <QScopedValueRollback>

namespace {

// Each rule in ReguliDebitare carries one of these, and PuneCuloarea acts on it. Only Ceruta stops
// on an empty base colour; for DupaArticol the article's colour category decides.
enum class TCuloarePiesa {
    Fara,
    Ceruta,      // the colours that the line gives, if it gives any
    DupaArticol, // the same, unless the article has no colour category
    RandCurent   // the row on which the colour table stands
};

// Deriva is a plain function pointer, so a rule must be a free function or a template instance
// with exactly this signature; a lambda that captures does not fit.
struct TRegulaDebitare {
    TProfilDerivat (*Deriva)(TLegaturi&, const QStringList&);
    TCuloarePiesa Culoare;
};

// The filter is a template argument because Deriva has no place for a third parameter: each
// instance fixes its filter and keeps the common signature.
template <TFiltruCercevele Filtru>
TProfilDerivat Lacrimari(TLegaturi& L, const QStringList& param) {
    return LungimiLacrimarCcv(L, param, Filtru);
}

template <int NrCoduri>
TProfilDerivat LacrimariN(TLegaturi& L, const QStringList& param) {
    return LungimiLacrimarCcvN(L, param, NrCoduri);
}

// Keys must be in upper case, since lookups convert the name first. An entry here also makes
// FunctieDimDebGen true for that name.
const QHash<QString, TRegulaDebitare> ReguliDebitare = {
    {u"MLPERML"_s, {LungimeMlPerml, TCuloarePiesa::Fara}},
    {u"MLPERMLCUL"_s, {LungimeMlPermlCul, TCuloarePiesa::Ceruta}},
    {u"MLPERMLALB"_s, {LungimeMlPermlAlb, TCuloarePiesa::RandCurent}},
    {u"MLPERMLPRCOMPENSARE"_s, {LungimePrCompensare, TCuloarePiesa::Fara}},
    {u"PROFILEXP"_s, {AnalizeazaProfilExp, TCuloarePiesa::DupaArticol}},
    {u"IFCCV_LMC"_s, {Lacrimari<TFiltruCercevele::Toate>, TCuloarePiesa::Ceruta}},
    {u"IFCCV_LMCACTIV"_s, {Lacrimari<TFiltruCercevele::Active>, TCuloarePiesa::Ceruta}},
    {u"IFCCV_LMCINACTIV"_s, {Lacrimari<TFiltruCercevele::Inactive>, TCuloarePiesa::Ceruta}},
    {u"IFCCV_LMC2"_s, {LacrimariN<2>, TCuloarePiesa::Fara}},
    {u"IFCCV_LMC4"_s, {LacrimariN<4>, TCuloarePiesa::Fara}},
    {u"IFCCVCFSIRAMA"_s, {LungimeCcvCFSiRama, TCuloarePiesa::Ceruta}},
};

void PuneCuloarea(TLegaturi& L, TProfilLung& piesa, const TProfilDerivat& derivat, TCuloarePiesa fel) {
    using enum TCuloarePiesa;
    TProfil& profil = piesa.Profil;
    TDataSet& rand = *L.ITable;
    // Cleared before the early returns, so that a piece without a colour ends with none instead of
    // leftovers.
    StergeCulorile(profil);
    if (fel == Fara || (fel == Ceruta && derivat.Culori.Baza.isEmpty())) return;
    if (fel == DupaArticol && CitesteCampText(rand, u"CategorieCuloare"_s).isEmpty()) return;

    piesa.swCuloarePlacare = derivat.CuloriPlacare;
    TDataSet* culori = derivat.CuloriPlacare ? L.TabLeg.cdsCuloriPlc : L.TabLeg.cdsCulori;
    if (!culori) return;
    // Cladding colours take this branch whatever the kind, except where a return above has already
    // ended the call. One colour is read from the row and then serves as the base colour too.
    if (fel == RandCurent || derivat.CuloriPlacare) {
        profil.CulPlcExt = L.FFunctiiNV->ExtrageCuloarePlcPrDinTabel(rand, *culori, L.INod, L.IApelant);
        profil.CulBaza.LoadTCuloare(profil.CulPlcExt);
    } else {
        L.FFunctiiNV->ExtrageCuloriPrDinTabel(rand, culori, L.TabLeg.cdsCuloriApl, derivat.Culori, profil, L.INod,
                                              L.IApelant);
        // The outer cladding colour comes from the context's profile, not from the line's colours,
        // and is set after the extraction so that it stands.
        profil.CulPlcExt = L.IProfil.CulPlcExt;
    }
    // Must follow the colour extraction: the user function behind it works on the profile's
    // colours and may change them. The true says that the article table already stands on the
    // right row.
    piesa.CodCuloare =
        L.FunctieCodCuloare(profil, L.IFereastra, rand, true, culori, &L.FTabConsDeb->cdsCuloriApl, L.INod, L.INodWarn);
    // Read from the colour row, so only pieces measured by length get it; those counted in pieces
    // keep the default.
    if (!derivat.swUMBucati) piesa.OptiPtConsum = TipAjustareConsumDinText(CitesteCampText(*culori, u"OptiPtConsum"_s));
}

// The kinds and the dimensions that its cut needs. The table of glass layers has the kind alone.
void CitesteProfilul(TProfil& profil, const TDataSet& rand, TPozitieProfilSDSJ pozitie) {
    if (!rand.FindField(u"C_Total"_s)) {
        profil.TipProfil = profil.TipProfilConsDeb = ValoareCampText(rand, u"Tip_Profil"_s);
        return;
    }
    CitesteTipulProfilului(profil, rand);
    CitesteCoteleSectiunii(profil, rand, pozitie);
    profil.C_Total = rand.FieldByName(u"C_Total"_s).AsFloat();
    profil.Armatura45gr = CitesteCampBool(rand, u"Armatura45gr"_s, false);
    profil.RazaCurburaMin = CitesteCampInt(rand, u"RazaCurburaMin"_s, 0);
}

// The piece of a line, but for its length. The article table stands on its row.
TProfilLung Piesa(TLegaturi& L, const TProfilDerivat& derivat, TCuloarePiesa culoare, const QString& linie) {
    const TDataSet& rand = *L.ITable;
    TProfilLung piesa;
    piesa.ExDebitare = CitesteCampBool(rand, u"ExDebitare"_s, false);
    piesa.NrBuc = TruncDupaRotunjire(derivat.NrBuc);
    piesa.U1 = derivat.U1;
    piesa.U2 = derivat.U2;
    piesa.UBeta1 = derivat.UBeta1;
    piesa.UBeta2 = derivat.UBeta2;
    piesa.EsteArticolLaBucata = derivat.swUMBucati;

    TProfil& profil = piesa.Profil;
    profil.Cod = derivat.Cod;
    profil.Varianta = CitesteCampText(rand, u"Varianta"_s);
    profil.Denumire = ValoareCampText(rand, u"Denumire"_s);
    // Series and brand are those of the element in the context, not of the article's row.
    profil.Serie = L.IProfil.Serie;
    profil.Marca = L.IProfil.Marca;
    profil.VariantaCodCuloare = CitesteCampInt(rand, u"VariantaCodCuloare"_s, 0);
    PuneCuloarea(L, piesa, derivat, culoare);

    // Tables spell the type column in two ways. Only those with Tip_Profil get section dimensions
    // and a DXF function; a table with neither column leaves the type unset.
    if (rand.FindField(u"Tip_Profil"_s)) {
        CitesteProfilul(profil, rand, L.IPozitie);
        piesa.FunctieDXF = FunctieDXF(L, linie, 0, derivat.Cod);
    } else if (rand.FindField(u"TipProfil"_s)) {
        profil.TipProfil = profil.TipProfilConsDeb = ValoareCampText(rand, u"TipProfil"_s);
        profil.C_Total = CitesteCampFloat(rand, u"C_Total"_s, 0);
    }
    PozitioneazaPiesa(L, piesa, MarcajPOS(linie));
    return piesa;
}

// The pieces of a rule's call, into the list of the text that is read.
void DerivaPiesele(TLegaturi& L, const TApelFunctie& apel) {
    const auto regula = ReguliDebitare.constFind(apel.Nume.toUpper());
    if (regula == ReguliDebitare.cend()) return;
    const TProfilDerivat derivat = regula->Deriva(L, apel.Param);
    // One call can give several lengths, and each becomes its own entry with the full piece count.
    // Lengths 1200, 0 and 800 with a count of 2 give two entries, 1200 and 800, each for 2 pieces.
    // The test stands before Piesa, so a rejected length costs no colour lookup and calls no user
    // function.
    for (const double lungime : derivat.Lungimi) {
        if (lungime <= 0 || derivat.NrBuc <= 0) continue;
        TProfilLung piesa = Piesa(L, derivat, regula->Culoare, L.ILinieFunctie);
        piesa.Lungime = lungime;
        L.FPieseDinScript.Profile.push_back(std::move(piesa));
    }
}

} // namespace

bool TLegaturi::FunctieDimDebGen(const QString& NumeF) const {
    // Built-in rules are matched in upper case, while the function library gets the name as
    // written.
    return ReguliDebitare.contains(NumeF.toUpper()) || FScriptFunc->EsteFunctieDebitare(NumeF);
}

TArrayOfTProfilLung TLegaturi::ProfileDinMLPerML(const TCerereProfileDerivate& Cerere) {
    const QString text = TextLegaturiRand(*Cerere.TableFunctii);
    if (text.isEmpty()) return {};
    const TContextPropriu context(*this, TContextPropriu::ValoriProprii);
    // Starts an empty list for this text and puts the caller's list back on every exit, so a
    // reading started within another does not mix their pieces.
    const QScopedValueRollback exterioare(FPieseDinScript, {});
    PuneProfilulCitit(Cerere.Element, Cerere.Fer, Cerere.LivrarePeFer);
    ILegT1 = Cerere.LegT1;
    IWidthGeam = Cerere.GlassWidth;
    IHeightGeam = Cerere.GlassHeight;
    INod = Cerere.Nod;
    INodWarn = Cerere.NodWarn;

    // Regula handles the built-in rules, Piese the pieces that user functions deliver; both append
    // to the same list.
    CitesteLegaturi(text, {.Tip = TTipApelFunctieScript::Debitare,
                           .Regula = [this](const TApelFunctie& apel) { DerivaPiesele(*this, apel); },
                           .Piese =
                               [this](const TPieseDinScript& piese) {
                                   std::ranges::copy(piese.Profile, std::back_inserter(FPieseDinScript.Profile));
                               }});
    // The result is moved out before the locals are destroyed, so the rollback restores the outer
    // list only afterwards. The explicit move is needed because a member is not moved implicitly.
    return std::move(FPieseDinScript.Profile);
}

void TLegaturi::AdaugaProfileDinFunctieDebitareFaraExecutie(const QString& AFunctie, QStringList& AProfile) {
    // The name comes back in upper case, which the lookups below rely on. A syntax error or a call
    // without parameters adds nothing.
    const auto [nume, param] = EliminaConditiePrefix(ParseazaApelFunctie(AFunctie));
    if (nume.isEmpty() || param.isEmpty()) return;

    // Where the pairs of code and length begin; how many steels a call names.
    static const QHash<QString, int> primaPereche = {{u"OTEL2"_s, 0}, {u"OTEL3"_s, 1}, {u"OTELCCV2"_s, 2}};
    static const QHash<QString, int> nrOteluri = {{u"OTELCCVBUTUC"_s, 2}, {u"OTELCCVUSA"_s, 2}, {u"OTELCCV"_s, 4}};
    if (primaPereche.contains(nume)) {
        // A last code without its length is left out. OTEL3 with p, A, 100, B, 200 starts at 1 and
        // gives A and B; without the 200 it gives A alone.
        for (int i = primaPereche[nume]; i + 1 < param.size(); i += 2) AProfile += param[i];
    } else if (nrOteluri.contains(nume)) {
        // mid shortens itself when the call has fewer parameters. A parameter that is itself a
        // list of steels is parsed as a call of its own, hence the recursion.
        for (const QString& otel : param.mid(0, nrOteluri[nume])) {
            if (EsteListaDeOteluri(otel))
                AdaugaProfileDinFunctieDebitareFaraExecutie(otel, AProfile);
            else
                AProfile += otel;
        }
    } else if (nume.startsWith(u"IFCCV_LMC"_s) && ReguliDebitare.contains(nume)) {
        // These rules carry the code last but one: of x, A, 5 it is A. Testing the table too keeps
        // a user function with the same prefix out of this branch.
        if (param.size() >= 2) AProfile += param[param.size() - 2];
    } else {
        // Every other name, known or not, is taken to have its code first.
        AProfile += param[0];
    }
}
