// The optimiser's view of the stock: filters on its tables, the counts of a profile list, the rows that a list may use, and
// the marks for other workstations. Nothing here takes a bar.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/text/Conversii.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/optimisation/bars/PiesaDinRand.h"
#include "design/reports/tables/DateList.h"

namespace {

constexpr int OrdineFeronerie = 100; // rows of hardware among the cutting dimensions

// An empty value also finds Null.
QString Egal(const QString& coloana, const QString& parametru, const QString& valoare) {
    // In SQL a comparison with = does not find Null, hence the second test. The brackets keep that
    // OR together when the callers join the conditions with AND.
    return (valoare.isEmpty() ? u"(%1=:%2 OR %1 IS NULL)"_s : u"(%1=:%2)"_s).arg(coloana, parametru);
}

// Returns the rows of the view, in its order.
std::vector<TNrBuc> Randurile(TDataSet& stoc) {
    // The fields are looked up once, before the loop, and then show the values of whichever row
    // the view stands on.
    const auto camp = [&](const QString& nume) -> const TField& { return stoc.FieldByName(nume); };
    const TField &lung = camp(u"Lung"_s), &bucati = camp(u"NrBucati"_s), &bara = camp(u"Bara"_s),
                 &vechime = camp(u"VechimeRest"_s), &sertar = camp(u"SertarRest"_s),
                 &ciclu = camp(u"CodCicluProdSertarRest"_s), &fisier = camp(u"NrFisierCNCSertarRest"_s),
                 &idRest = camp(u"IDRest"_s), &id = camp(u"ID"_s);
    std::vector<TNrBuc> randuri;
    // Moves the view's own cursor and leaves it at the end. Any text in Bara marks a whole bar; an
    // empty one marks a remnant.
    for (stoc.First(); !stoc.Eof(); stoc.Next())
        randuri.push_back({.Lung = lung.AsInteger(),
                           .NrBuc = bucati.AsInteger(),
                           .Bara = !bara.AsString().isEmpty(),
                           .Vechime = vechime.AsInteger(),
                           .SertarRest = sertar.AsInteger(),
                           .CodCicluProdRest = ciclu.AsInteger(),
                           .NrFisierCNCRest = fisier.AsInteger(),
                           .IDRest = idRest.AsInteger(),
                           .ID_InStoc = id.AsLargeInt()});
    return randuri;
}

// Remnants, then whole bars, each by rising length. With a table of remnants, those of the stock's own table do not count.
std::vector<TNrBuc> RandurileStocului(TDataSet& stoc, TDataSet* resturi) {
    std::vector<TNrBuc> randuri = Randurile(stoc);
    // With a separate table, remnants come from it alone and whole bars from the stock alone: the
    // first step drops the stock's remnants, the second skips whole bars among the added rows.
    if (resturi) {
        std::erase_if(randuri, [](const TNrBuc& rand) { return !rand.Bara; });
        std::ranges::remove_copy_if(Randurile(*resturi), std::back_inserter(randuri), &TNrBuc::Bara);
    }
    // False sorts before true, which puts remnants first. A bar of 6000, a remnant of 1200 and a
    // bar of 4000 become 1200, 4000, 6000. The ID settles equal lengths, so the order does not
    // depend on how the database returned the rows. CalculeazaStocListaProfile relies on this
    // order.
    std::ranges::sort(randuri, {}, [](const TNrBuc& rand) { return std::tuple(rand.Bara, rand.Lung, rand.ID_InStoc); });
    return randuri;
}

// Counts from the initial stock and not from the last remainder, so it can be repeated: 10 bars
// with 3 in the result give 7, and 7 again on a second call.
void RefaceStocRamasBara(TBaraStoc& bare, const TListaProfile& lista) {
    bare.StocRamas = bare.StocInitial - lista.NrBareIn(bare.Lungime);
}

} // namespace

// ---- Filters ----

std::vector<TSqlTable*> TOptiProfile::TabeleleStocului() const {
    // Decides for the filters and the refresh whether the remnant table takes part. When both
    // kinds share a table, it is handled once.
    if (FStocResturiSeparat) return {&FDateLoc.utStocProfile, &FDateLoc.utStocProfileResturi};
    return {&FDateLoc.utStocProfile};
}

// A table that already shows these rows stays as it is.
void TOptiProfile::DeschideStocProfil(TSqlTable& ATabel, const QString& ACod, const QString& ACuloare,
                                      const QString& ASufixCod, const QString& AConditieSup) {
    const QString Cod = u"Cod"_s, Culoare = u"Culoare"_s, SufixCod = u"SufixCod"_s;
    // An empty colour or suffix gives another filter text than a filled one, since Egal then adds
    // the test for Null. The text therefore changes with the shape of the condition, but not with
    // its values.
    const QString filtru = CombinaConditiiAND(u"(Cod=:Cod) and "_s + Egal(Culoare, Culoare, ACuloare) + u" and "_s +
                                                  Egal(SufixCod, SufixCod, ASufixCod),
                                              AConditieSup);
    const std::pair<QString, QString> parametri[] = {{Cod, ACod}, {Culoare, ACuloare}, {SufixCod, ASufixCod}};
    // The text names parameters and not their values, so both have to be compared. Two profiles
    // with filled colours and suffixes have the same text and differ in the values alone.
    if (ATabel.Active() && ATabel.FilterSQL() == filtru && std::ranges::all_of(parametri, [&](const auto& parametru) {
            return ATabel.Params().ParamByName(parametru.first).AsString() == parametru.second;
        }))
        return;
    // The order matters: close, set the filter, fill the parameters that its text names, and then
    // open, so that the rows are read with the new values.
    ATabel.Close();
    ATabel.SetFilterSQL(filtru);
    for (const auto& [nume, valoare] : parametri) ATabel.Params().ParamByName(nume).SetAsWideString(valoare);
    ATabel.Open();
}

void TOptiProfile::SeteazaFiltruStocProfileComplet() {
    for (TSqlTable* tabel : TabeleleStocului()) AplicaFiltruListaProfile(*tabel);
}

// Takes the filter as it stands in FFiltruListaProfile, so one of the two methods that build it
// has to run first. Until then it is 0=1, which matches no row.
void TOptiProfile::AplicaFiltruListaProfile(TSqlTable& ATabel) const {
    ATabel.Close();
    ATabel.SetFiltered(false);
    // The text goes in before the parameters, which are then found by the names in it.
    ATabel.SetFilterSQL(FFiltruListaProfile);
    PuneParametriiFiltrului(ATabel.Params());
}

// Names are positions counted from 1, so the first value fills :1. The stock tables and the update
// of the marks both use this, and so the filter text and the list of values have to change
// together.
void TOptiProfile::PuneParametriiFiltrului(TSqlParams& parametri) const {
    for (int i = 0; i < FFiltruListaProfileParam.size(); ++i)
        parametri.ParamByName(IntInText(i + 1)).SetAsWideString(FFiltruListaProfileParam[i]);
}

// Before the lists exist: every code of the cutting dimensions in every colour.
void TOptiProfile::FiltruProfileDinTabelDebitare() {
    // A wide filter, as it pairs any code with any colour found in the rows.
    // FiltruProfileDinListaProfile builds the exact one from the lists.
    TDataSet& piese = FDateList.cdsDimDebGen;
    const TField &ordine = piese.FieldByName(u"Ordine"_s), &cod = piese.FieldByName(u"CodP"_s),
                 &culoare = piese.FieldByName(u"CuloareP"_s);
    std::vector<const TField*> oteluri;
    for (int i = 0; i < NrSloturiOtel; ++i) oteluri.push_back(&piese.FieldByName(CampOtel(u"CodO"_s, i)));

    QStringList coduri, culori;
    for (piese.First(); !piese.Eof(); piese.Next()) {
        if (ordine.AsInteger() == OrdineFeronerie) continue;
        coduri << cod.AsString();
        culori << culoare.AsString();
        // Steel codes from the slots of the row join the profile codes. They add no colour of
        // their own.
        for (const TField* otel : oteluri)
            if (const QString codOtel = otel->AsString(); !codOtel.isEmpty()) coduri << codOtel;
    }
    // Duplicates go before anything is counted, because the counts below give the parameters their
    // numbers.
    coduri.removeDuplicates();
    culori.removeDuplicates();
    const int nrCoduri = int(coduri.size());
    // Codes first, then colours, in step with the numbers in the text. With 3 codes and 2 colours,
    // the codes take :1 to :3 and the colours start at :4.
    FFiltruListaProfileParam = coduri + culori;
    // Without codes the filter matches nothing, which also avoids an empty IN list. There are then
    // no colours either, as both come from the same rows, so no value is left without a parameter.
    FFiltruListaProfile =
        coduri.isEmpty()
            ? u"0=1"_s
            : CombinaConditiiAND(u"Cod IN (%1)"_s.arg(ListaParametriSQL(nrCoduri, 1)),
                                 u"Culoare IN (%1)"_s.arg(ListaParametriSQL(int(culori.size()), nrCoduri + 1)));
}

void TOptiProfile::FiltruProfileDinListaProfile() {
    // Has to be emptied first, since the number of a parameter is the size of this list.
    FFiltruListaProfileParam.clear();
    // Adds the value before it forms the text, so the new size is the number of the parameter just
    // added.
    const auto conditie = [&](const QString& coloana, const QString& valoare) {
        FFiltruListaProfileParam << valoare;
        return Egal(coloana, IntInText(FFiltruListaProfileParam.size()), valoare);
    };
    QStringList profile;
    for (const TListaProfile& lista : ListaProfile) {
        // Braces evaluate from left to right, so the numbers follow the order written here: the
        // first list takes 1 to 3, the second 4 to 6.
        const QStringList conditii{conditie(u"Cod"_s, lista.Cod), conditie(u"Culoare"_s, lista.CuloareCompleta()),
                                   conditie(u"SufixCod"_s, lista.SufixCod)};
        // The brackets keep the three conditions of a list together when the lists are joined with
        // OR.
        profile << u'(' + conditii.join(u" AND "_s) + u')';
    }
    FFiltruListaProfile = profile.isEmpty() ? u"0=1"_s : profile.join(u" OR "_s);
}

// An open table is refreshed and a closed one is opened, with whatever filter was last set on it.
void TOptiProfile::RefreshStocProfile() {
    for (TSqlTable* tabel : TabeleleStocului()) tabel->Active() ? tabel->Refresh() : tabel->Open();
}

// ---- Marks ----

void TOptiProfile::PregatesteSQLOptiTime(const QString& AValoare) {
    // AValoare goes into the text as an SQL expression, either the database's current time or
    // NULL, while the profiles go in as parameters. The update touches the main stock table and
    // the rows of the filter as it stands at the call. Setting and clearing the marks therefore
    // reach the same profiles as long as the filter does not change in between.
    FDateLoc.ucDLUpdateOpti_Connect();
    FSQLOptiTime.SetSQLText(
        u"UPDATE %1 SET OptiTime=%2 WHERE %3"_s.arg(FDateLoc.utStocProfile.TableName(), AValoare, FFiltruListaProfile));
    PuneParametriiFiltrului(FSQLOptiTime.Params());
}

void TOptiProfile::RefreshOptiTimeSiFolosireaOptimizarii() {
    if (FDateLoc.ucDL.Kind() == svSQLite) return;
    FFunctiiNV.UpdateVariabilaSeOptimizeazaXX(NrStoc());
    PregatesteSQLOptiTime(FDateLoc.FSQL_NOW);
    FSQLOptiTime.Execute();
}

void TOptiProfile::ResetOptiTimeSiFolosireaOptimizarii() {
    if (FDateLoc.ucDL.Kind() == svSQLite) return;
    FFunctiiNV.ReseteazaVariabilaSeOptimizeazaXX(NrStoc());
    PregatesteSQLOptiTime(u"NULL"_s);
    FSQLOptiTime.Execute();
}

// ---- Counts ----

// REQUIRES a new list, and the stock tables open on its profile.
void TOptiProfile::CalculeazaStocListaProfile(TListaProfile& AProfil) const {
    AProfil.IndiceOpti = -1;
    AProfil.LungBaraOK = -1;
    // The largest int stands for no result yet, so any real number of bars is lower.
    AProfil.vNrBareInMinim = std::numeric_limits<int>::max();
    for (const TNrBuc& rand :
         RandurileStocului(FDateLoc.utStocProfile, FStocResturiSeparat ? &FDateLoc.utStocProfileResturi : nullptr)) {
        // In the catalogue run a row counts as unlimited pieces, whatever number it holds.
        const int bucati = swOptiPtConsumInAtrium() ? BucatiNelimitate : rand.NrBuc;
        (rand.Bara ? AProfil.StocBare : AProfil.StocCapeti) += bucati;
        // Remnants enter StocCapeti alone. The longest bar and the list of lengths are for whole
        // bars.
        if (!rand.Bara) continue;
        AProfil.LungBaraMax = std::max(AProfil.LungBaraMax, rand.Lung);
        // Comparing with the last entry is enough because whole bars arrive by rising length, so
        // equal ones are neighbours. Rows of 6000 with 5 pieces, 6000 with 3 and 6500 with 2 give
        // two entries, with 8 and 2.
        if (AProfil.BareStoc.empty() || AProfil.BareStoc.back().Lungime != rand.Lung)
            AProfil.BareStoc.push_back({.Lungime = rand.Lung});
        TBaraStoc& bare = AProfil.BareStoc.back();
        // Adds to the initial stock and copies the sum into the remainder, as nothing has been
        // used yet.
        bare.StocRamas = bare.StocInitial += bucati;
    }
    AProfil.BareRamase = AProfil.StocBare;
}

void TOptiProfile::RefaceNrBareRamaseInStoc() {
    for (int i = 0; i < std::ssize(ListaProfile); ++i) {
        TListaProfile& lista = ListaProfile[i];
        // The largest int means that the list has no result. Its counts then stay as they are, but
        // the event below is still raised for it.
        if (lista.vNrBareIn != std::numeric_limits<int>::max()) {
            lista.BareRamase = lista.StocBare - lista.vNrBareIn;
            for (TBaraStoc& bare : lista.BareStoc) RefaceStocRamasBara(bare, lista);
        }
        Anunta(FOnAfiseazaNrBareRamaseInStoc, i);
    }
}

// ---- What a list is cut from ----

// The scratch stock is read once, for the new list: other users renew its rows at any time.
std::vector<TNrBuc> TOptiProfile::CitesteStocul(const TListaProfile& lista) const {
    // Uses the lengths counted when the list was new and does not touch the tables. Equal lengths
    // were merged there, so there is one unlimited row for each length.
    if (swOptiPtConsumInAtrium()) {
        std::vector<TNrBuc> bare;
        for (const TBaraStoc& rand : lista.BareStoc)
            bare.push_back({.Lung = rand.Lungime, .NrBuc = BucatiNelimitate, .Bara = true});
        return bare;
    }
    // Three cases keep remnants out: a consumption run, settings without remnants, and a list with
    // its own steel pieces.
    const bool doarBare = swOptiPtConsum() || lista.SetariCNC.FaraResturi || lista.swOtelBucatiProprii;
    // With remnants allowed, the smallest loading length applies to whole bars too: at a limit of
    // 500, a row of 450 is left out and one of 500 stays. With whole bars alone, any positive
    // length passes. Rows marked as used are left out in both cases.
    const QString conditie = u"(Lung > 0) AND (%1) AND (RestFolosit IS NULL OR RestFolosit = '')"_s.arg(
        doarBare ? u"Bara='X'"_s : u"Lung >= "_s + IntInText(lista.SetariCNC.Deb_LungMinIncarcare));
    // Null when remnants are not wanted or lie in the stock's own table. In the second case
    // RandurileStocului keeps those that the main table returned.
    TSqlTable* resturi = FStocResturiSeparat && !doarBare ? &FDateLoc.utStocProfileResturi : nullptr;
    for (TSqlTable* tabel : {&FDateLoc.utStocProfile, resturi}) {
        if (!tabel) continue;
        // DeschideStocProfil would leave an open table with the same filter as it is, so closing
        // is what forces a fresh read.
        tabel->Close(); // others may have taken something since the last time
        DeschideStocProfil(*tabel, lista.Cod, lista.CuloareCompleta(), lista.SufixCod, conditie);
    }

    return RandurileStocului(FDateLoc.utStocProfile, resturi);
}

// One for each row of whole bars.
std::vector<int> TOptiProfile::LungimileBarelor(const TListaProfile& lista) const {
    std::vector<int> lungimi;
    if (swOptiPtConsumInAtrium()) {
        for (const TBaraStoc& rand : lista.BareStoc) lungimi.push_back(rand.Lungime);
        return lungimi;
    }
    // Unlike CitesteStocul this does not close the table first, so rows already open under the
    // same filter are used as they are. A consumption run also accepts lengths with no pieces
    // left; the others need at least one.
    DeschideStocProfil(FDateLoc.utStocProfile, lista.Cod, lista.CuloareCompleta(), lista.SufixCod,
                       swOptiPtConsum() ? u"Bara='X'"_s : u"Bara='X' AND NrBucati > 0"_s);
    // Lengths come out rising, and one that stands in two rows appears twice.
    for (const TNrBuc& rand : RandurileStocului(FDateLoc.utStocProfile, nullptr)) lungimi.push_back(rand.Lung);
    return lungimi;
}
