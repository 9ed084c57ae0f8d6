// Writes the rows of cutting jobs.
#include "tests/design/support/TestCutting.h"

#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/reports/tables/DateList.h"

namespace {

// Adds one row made of the caller's defaults followed by the pairs of "more", which is how a
// caller replaces a default such as Unghi1. The list of defaults is taken by value because it is
// extended here. The table is opened on each call, since ClearCuttingJob leaves some of them
// closed.
void AddRow(TDataSet& table, TPerechi values, const TPerechi& more) {
    values.insert(values.end(), more.begin(), more.end());
    table.Open();
    AdaugaPerechi(table, values);
}

// Stock and settings share these pairs, so that both describe the same profile. The cutting rows
// name the code and colour fields differently and spell the same values out.
const TPerechi::value_type Code{u"Cod"_s, u"P"_s}, Colour{u"Culoare"_s, u"Alb"_s}, BaseColour{u"CulBaza"_s, u"Alb"_s};

} // namespace

// The count is held by a shared pointer, so copies of the clock advance together. The step is
// added before the value is returned: with a step of 5 the readings are 5, 10, 15.
TCeas SteppingClock(qint64 step) {
    return [now = std::make_shared<qint64>(), step] { return *now += step; };
}

// OrdineGenerare continues from the rows already present, so three calls on an empty table number
// their rows 1, 2 and 3. The length goes into both LungP and LungPTotal; a caller that replaces
// one through "more" keeps the other.
void AddCuttingRow(TNVEngine& engine, double length, int pieces, const TPerechi& more) {
    TDataSet& rows = engine.DateList()->cdsDimDebGen;
    AddRow(rows,
           {{u"CodP"_s, u"P"_s},
            {u"CuloareP"_s, u"Alb"_s},
            BaseColour,
            {u"DenP"_s, u"Toc"_s},
            {u"TipProfilSimplu"_s, 1},
            {u"OrdineGenerare"_s, rows.RecordCount() + 1},
            {u"LungP"_s, length},
            {u"LungPTotal"_s, length},
            {u"NrBucati"_s, pieces},
            {u"Unghi1"_s, 90},
            {u"Unghi2"_s, 90},
            {u"UnghiBeta1"_s, 90},
            {u"UnghiBeta2"_s, 90}},
           more);
}

void AddStock(TNVEngine& engine, int length, int pieces, bool bars, const TPerechi& more, int stock) {
    TDateLoc& local = *engine.DateLoc();
    // The stock table is switched only when another stock number is selected at the moment.
    if (local.NrTabel_StocProfile() != stock) local.SeteazaTabel_StocProfile(stock);
    AddRow(local.utStocProfile,
           {Code,
            Colour,
            BaseColour,
            {u"Denumire"_s, u"Din stoc"_s},
            {u"Lung"_s, length},
            {u"NrBucati"_s, pieces},
            {u"Bara"_s, bars ? u"X"_s : u""_s}},
           more);
}

// Writes to settings number 1, the number that UseMachine enters as NrSetariOpti.
void AddProfileSettings(TNVEngine& engine, const TPerechi& more) {
    TSqlQuery settings(&engine.DateLoc()->ucDL);
    engine.DateLoc()->SeteazaTabel_SetariOptiProfileInUQ(1, settings);
    AddRow(settings, {Code, Colour, BaseColour, {u"LungMinCapeti"_s, 300}}, more);
}

void UseMachine(TNVEngine& engine, const TPerechi& more) {
    // One assignment selects the machine and names its row, so the two agree as long as "more"
    // leaves DenumireDoc alone.
    const QString name = engine.VarNV()->sDenSetariCNC = u"Proba"_s;
    AddRow(engine.DateLoc()->utSetariCNCDeb,
           {{u"DenumireDoc"_s, name}, {u"NrStoc"_s, 1}, {u"NrSetariOpti"_s, 1}, {u"Deb_GrosimeDisc"_s, 0}}, more);
}

// The open tables are closed before their rows are deleted by SQL, so that the next AddRow opens
// them afresh. A helper that writes to a further table needs that table added here.
void ClearCuttingJob(TNVEngine& engine) {
    TDateLoc& local = *engine.DateLoc();
    local.utStocProfile.Close();
    local.utSetariCNCDeb.Close();
    // A table that was never created is passed over, as DELETE would fail on it.
    for (const QString& table : {u"StocProfile01"_s, u"StocProfile02"_s, u"SetariOptiProfile01"_s, u"SetariMasini"_s})
        if (local.TableExists(table, true)) local.ucDL.Execute(u"DELETE FROM "_s + table);
    engine.VarNV()->sDenSetariCNC.clear();
    TDateList& lists = *engine.DateList();
    for (TKSClientDataSet* table : {&lists.cdsDimDebGen, &lists.cdsProfileExOpti, &lists.cdsListaSuduri,
                                    &lists.cdsListaSuduriEx, &lists.cdsListaSuduri2, &lists.cdsListaSuduriEx2})
        table->EmptyDataSet();
}
