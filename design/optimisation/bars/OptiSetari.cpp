// The settings of each profile list: from the table of profile settings, which gets a row for every new profile, or, for the
// loss in the consumption, from the catalogue.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"

namespace {

using S = TSetariProfile;
// Ties a column name to the member that it fills. Reading and writing walk the same three arrays,
// so a setting added to one of them is both loaded and stored.
template <class T>
using TColoana = std::pair<QString, T S::*>;

const TColoana<bool> Comutatoare[] = {
    {u"NrMinimBare"_s, &S::NrMinimBare},
    {u"OptimizareDubla"_s, &S::OptimizareDubla},
    {u"OptimizareSimplaPeUltimaBaraDacaIntra"_s, &S::OptimizareSimplaPeUltimaBaraDacaIntra},
    {u"ComandaUtilaje"_s, &S::ComandaUtilaje},
    {u"swDenProfilDinStoc"_s, &S::swDenProfilDinStoc},
    {u"IgnoraMsgFolosit"_s, &S::IgnoraMsgFolosit},
};
const TColoana<int> Numere[] = {
    {u"Domeniu2"_s, &S::Domeniu2},
    {u"LungMinCapeti"_s, &S::LungMinCapeti},
    {u"NrBareOdata"_s, &S::NrBareOdata},
    {u"LimitaVechimeRest"_s, &S::LimitaVechimeRest},
};
const TColoana<QString> Texte[] = {
    {u"Grupare"_s, &S::Grupare},
    {u"CodBacSudura"_s, &S::CodBacSudura},
    {u"GrupaSertarRest"_s, &S::GrupaSertarRest},
};

// The loops copy the columns first and AliniazaDupaNrBareOdata comes last, so that it works on the
// values of the row and not on the defaults.
TSetariProfile SetariDinRand(const TDataSet& rand) {
    TSetariProfile setari;
    for (const auto& [coloana, membru] : Comutatoare) setari.*membru = ValoareCampBool(rand, coloana);
    for (const auto& [coloana, membru] : Numere) setari.*membru = ValoareCampInt(rand, coloana);
    for (const auto& [coloana, membru] : Texte) setari.*membru = ValoareCampText(rand, coloana);
    setari.AliniazaDupaNrBareOdata();
    return setari;
}

// REQUIRES a row that is being edited or appended; the caller posts it. Switches are stored as X
// or as empty text. Members outside the three arrays, such as SetariModificateManual, are not
// stored.
void ScrieSetarile(TDataSet& rand, const TSetariProfile& setari) {
    for (const auto& [coloana, membru] : Comutatoare) ScrieCampText(rand, coloana, setari.*membru ? u"X"_s : u""_s);
    for (const auto& [coloana, membru] : Numere) rand.FieldByName(coloana).SetAsInteger(setari.*membru);
    for (const auto& [coloana, membru] : Texte) ScrieCampText(rand, coloana, setari.*membru);
}

// The common start for new profiles and for the catalogue run. What is not set here keeps the
// default of TSetariProfile, and the callers then add what differs.
TSetariProfile SetariImplicite(bool nrMinimBare) {
    TSetariProfile setari;
    setari.NrMinimBare = nrMinimBare;
    setari.LungMinCapeti = 300;
    setari.LimitaVechimeRest = 100;
    return setari;
}

} // namespace

// Serves the machine itself and the variants of profile groups. Both pass through
// RetineFaraResturi, so FaraResturi() also knows the variants that a group brought in.
TSetariCNC TOptiProfile::SetarileMasinii(const TDataSet* rand, const QString& varianta) {
    const TSetariCNC setari =
        CitesteSetariCNCDinQuery(rand, varianta, FNVEng.SetariNV()->NVTalvikSiCNC_TipVedereIntExt);
    RetineFaraResturi(setari);
    return setari;
}

// Sorting has to wait until the loop is done, because the key, Grupare, is read by it.
void TOptiProfile::CitesteSetariOptiProfile() {
    for (TListaProfile& lista : ListaProfile) CitesteSetariProfil(lista);
    SorteazaListaProfileDupaGrupare();
}

// Stable, so lists of one group keep their order among themselves. It moves the lists, so an index
// taken earlier may then point to another one.
void TOptiProfile::SorteazaListaProfileDupaGrupare() {
    std::ranges::stable_sort(ListaProfile, {}, [](const TListaProfile& lista) { return lista.Setari.Grupare; });
}

void TOptiProfile::CitesteSetariProfil(TListaProfile& lista) {
    // Each list starts from its own copy of the machine's settings. The changes below, and those
    // of a group's variant, therefore leave FSetariCNC alone.
    lista.SetariCNC = FSetariCNC;
    // Leaves early: this kind neither reads nor adds rows in the table of profile settings, and
    // skips the adjustments below.
    if (swOptiPtConsumInAtrium()) return SetariProfilPtConsumInAtrium(lista);

    // The key is code and full colour, so lists that differ in SufixCod alone share one row.
    if (FuqSetariOptiPr.Locate(u"Cod;Culoare"_s, {lista.Cod, lista.CuloareCompleta()})) {
        lista.Setari = SetariDinRand(FuqSetariOptiPr);
        CitesteSetariCNCVariantaGrupa(lista);
    } else {
        CreeazaSetariProfil(lista);
    }
    // Has to stand before the next test, so that a list with its own steel pieces also escapes the
    // forced double optimisation.
    if (lista.swOtelBucatiProprii) lista.SetariCNC.Deb_LMT2_DouaDimDeTaiereDeodata = false;
    if (lista.SetariCNC.Deb_LMT2_DouaDimDeTaiereDeodata) {
        lista.Setari.OptimizareDubla = true;
        // A positive number of bars at once becomes 2, while 0 stays 0: 4 turns into 2. This
        // changes the list in memory; the stored row keeps its value.
        if (lista.Setari.NrBareOdata > 0) lista.Setari.NrBareOdata = 2;
    }
    lista.Setari.SetariModificateManual = false;
}

void TOptiProfile::CreeazaSetariProfil(TListaProfile& lista) {
    lista.Setari = SetariImplicite(lista.boolOptiPtConsum());
    lista.Setari.Domeniu2 = 1000;
    lista.Setari.swDenProfilDinStoc = true;
    // The kind without messages stores the defaults unasked. The others need the handler, and
    // without one the exception comes before Append, so no unfinished row is left behind.
    if (FTipOpti != toNormalFaraMesaje) {
        if (!FNVEng.OnEditSetariProfilOpti) throw Exception(u"TNVEngine.OnEditSetariProfilOpti = nil"_s);
        // Runs before the row is appended, so the settings stored below are those that the handler
        // leaves in the list.
        FNVEng.OnEditSetariProfilOpti(lista.Setari, lista, FuqSetariOptiPr);
    }

    // Cod and Culoare have to hold the same values that CitesteSetariProfil looks for. Otherwise
    // the next run would not find the row and would take the profile for a new one.
    const std::pair<QString, QString> profil[] = {
        {u"Serie"_s, lista.Serie},
        {u"Cod"_s, lista.Cod},
        {u"Culoare"_s, lista.CuloareCompleta()},
        {u"CulBaza"_s, lista.Culoare.Baza},
        {u"CulAplInt"_s, lista.Culoare.AplInt},
        {u"CulAplExt"_s, lista.Culoare.AplExt},
        {u"CulAplFlt"_s, lista.Culoare.AplFlt},
        {u"Denumire"_s, lista.Denumire},
        {u"ModificatDe"_s, FNVEng.VarNV()->sUserName},
    };
    FuqSetariOptiPr.Append();
    for (const auto& [coloana, text] : profil) ScrieCampText(FuqSetariOptiPr, coloana, text);
    ScrieSetarile(FuqSetariOptiPr, lista.Setari);
    FuqSetariOptiPr.Post();
}

void TOptiProfile::SetariProfilPtConsumInAtrium(TListaProfile& lista) {
    // Opened for the first list that needs it and kept for the lists after it.
    if (!FTab)
        FTab = std::make_unique<TBazaDateCDS>(TTabeleBazaDate{tabSetariOptiPtConsum}, *FNVEng.VarNV()->FccDateCache);
    TDataSet& serie = FTab->cdsSetariOptiPtConsum;
    const bool gasita = serie.Active() && serie.Locate(u"Serie"_s, lista.SerieBD);
    // The losses at the ends and the double optimisation need both a series in the table and a
    // list that is not set to manual. The disc values below need the series alone.
    const bool automat = gasita && lista.OptiPtConsum != tacOptiPtConsum_Manual;

    TSetariCNC& masina = lista.SetariCNC;
    // For a series with disc 4 and a loss of 20 at the start, an automatic list gets 4 and 20, and
    // a manual one 4 and 0. A list whose series is not found gets 5 and 0.
    masina.Deb_GrosimeDisc = gasita ? serie.FieldByName(u"Deb_GrosimeDisc"_s).AsFloat() : 5;
    masina.Deb_GrosimeDiscDubla = !gasita || ValoareCampBool(serie, u"Deb_GrosimeDiscDubla"_s);
    masina.Deb_PierdereLaInceput = automat ? ValoareCampInt(serie, u"Deb_PierdereLaInceput"_s) : 0;
    masina.Deb_PierdereLaSfarsit = automat ? ValoareCampInt(serie, u"Deb_PierdereLaSfarsit"_s) : 0;
    masina.Deb_MMAjustareRestInStoc = 0;
    masina.Deb_IndreaptaRest = masina.Deb_IndreaptaSiPierderea = true;

    const bool bagheta =
        lista.TipProfilSimplu == TTipProfilSimplu::Bagheta || lista.TipProfilSimplu == TTipProfilSimplu::SupBagheta;
    // Replaces the whole of Setari, so the double optimisation has to be set after it.
    lista.Setari = SetariImplicite(true);
    // Where the series restricts double optimisation to Bagheta, SupBagheta passes as well. The
    // restriction is read with false as its default.
    lista.Setari.OptimizareDubla = lista.Setari.OptimizareSimplaPeUltimaBaraDacaIntra =
        automat && ValoareCampBool(serie, u"Deb_OptimizareDubla"_s) &&
        (bagheta || !CitesteCampBool(serie, u"Deb_OptimizareDublaDoarBagheta"_s, false));
}

// A group of profiles may have a variant of the machine settings. One that changes nothing is the machine itself.
void TOptiProfile::CitesteSetariCNCVariantaGrupa(TListaProfile& lista) {
    // Without a group or without a machine the list keeps the copy of the machine's settings that
    // it already has.
    if (lista.Setari.Grupare.isEmpty() || !FuqSetariCNC) return;
    TStringList variante;
    variante.SetText(ValoareCampText(*FuqSetariCNC, u"VariantaSetariCNCPerGrupa"_s));
    // The machine holds its variants as text, looked up by group: with a line A=V2, a list of
    // group A gets variant V2. A group without an entry stays with the machine.
    const QString varianta = variante.Values(lista.Setari.Grupare);
    if (varianta.isEmpty()) return;
    // A null query leaves the list's settings untouched.
    if (const auto rand = FDateLoc.CreazaUniQuerySetariMasiniCuVar(FNVEng.VarNV()->sDenSetariCNC, varianta, true))
        lista.SetariCNC = SetarileMasinii(rand.get(), varianta);
}
