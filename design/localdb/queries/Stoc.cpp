// Binds the datasets of the stock and of the cutting optimisation to their numbered and monthly tables, and keeps their rows
// in the form that the other programs expect.
#include "KSComponents/data/FunctiiDataSet.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "design/localtables/TabeleLocale.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>

namespace {

// Points the data sets of TDateLoc at the table of a given number or month and adjusts rows just
// before they are posted. The setters work out a table name, close the data set, then rename it or
// give it new SQL, and some of them create a missing table on the way; the getters turn a name
// back into its number. For movements and optimisations the date and the name stay in members, so
// later reads of a stored blob go to whichever month was bound last.
int NumarulTabelului(const QString& tabel, QStringView numeDeBaza) {
    return TextInIntreg(tabel.mid(numeDeBaza.size())).value_or(1);
}

// Replaces null alone; a text that is already there, even an empty one, is not written again.
void NullDevineGol(TDataSet& ds, const QString& nume) {
    TField& camp = ds.FieldByName(nume);
    if (camp.IsNull()) camp.SetAsString(u""_s);
}

// Compares the two values as texts, so an edit that leaves the same text does not count as a
// change.
bool SaSchimbat(const TField& camp) { return camp.AsString() != camp.OldValue().toString(); }

} // namespace

// ---- Articles, bars and remnants -------------------------------------------------------------------------------------

void TDateLoc::utStocBeforePost(TDataSet& ds) { NullDevineGol(ds, u"CodCuloare"_s); }

// "Bara" ends up as a flag: a text such as "da" becomes "X", while a blank one becomes empty.
void TDateLoc::utStocProfileBeforePost(TDataSet& ds) {
    TField& bara = ds.FieldByName(u"Bara"_s);
    bara.SetAsString(TrimText(bara.AsString()).isEmpty() ? u""_s : u"X"_s);
    NullDevineGol(ds, u"Culoare"_s);
    NullDevineGol(ds, u"SufixCod"_s);
}

// Numbers below 1 count as 1, so 0 and -3 both bind table 1. The table is closed before it is
// renamed and is not opened again here.
void TDateLoc::LeagaTabelDeStoc(TSqlTable& tabel, int numar) {
    const QString nume = NumeTabelStocProfile(std::max(numar, 1));
    tabel.Close();
    tabel.SetTableName(nume);
    CreeazaDacaLipseste(TabelLocal::StocProfile(), nume, true);
    if (ucDL.Kind() != svPostgreSQL) return;
    // A table that two programs wanted to make at once may have a sequence of another name.
    TSqlQuery secventa(&ucDL);
    // PostgreSQL folds an unquoted table name to lower case but takes the column name literally,
    // so 'id' has to stay in lower case.
    secventa.Open(u"SELECT pg_get_serial_sequence(:Tabel, 'id')"_s, {u"Tabel"_s, nume.toLower()});
    const QString aTabelului = secventa.Fields(0).AsString();
    // The server answers null when the column owns no sequence. The name that PostgreSQL usually
    // gives is then taken, such as StocProfile3_id_seq for StocProfile3.
    tabel.SetKeySequence(aTabelului.isEmpty() ? nume + u"_id_seq"_s : aTabelului);
}

void TDateLoc::SeteazaTabel_StocProfile(int numar) { LeagaTabelDeStoc(utStocProfile, numar); }
void TDateLoc::SeteazaTabel_StocProfileResturi(int numar) { LeagaTabelDeStoc(utStocProfileResturi, numar); }
// Bars and remnants draw on one family of numbered tables, so both getters cut off the same base.
// "StocProfile7" leaves "7" after eleven letters and gives 7; a rest that is no number gives 1.
int TDateLoc::NrTabel_StocProfile() const { return NumarulTabelului(utStocProfile.TableName(), u"StocProfile"); }
int TDateLoc::NrTabel_StocProfileResturi() const {
    return NumarulTabelului(utStocProfileResturi.TableName(), u"StocProfile");
}

// ---- Movements -------------------------------------------------------------------------------------------------------

bool TDateLoc::SeteazaSQLQueryMiscari(TDateTime Data) {
    uqMiscari.Close();
    FDataTabelMiscari = Data;
    FsNumeTabelMiscari = NumeTabelMiscari(Data);
    // A false result still leaves the query closed and the date and name moved to the new month,
    // so the caller must test it before opening.
    if (!TableExists(FsNumeTabelMiscari)) return false;
    // The blob "Tabel" is not among these columns; SalveazaInStreamCampDinMiscari fetches it for
    // one row at a time.
    uqMiscari.SetSQLText(
        u"SELECT DataOperare, OperatDe, Tip, CodUnic, CodIntern, CreatDe, IDUnicClient, Nume, NrOferta, Elemente, "
        u"Obs, TrecutInProdDe, DataTrecutInProd, IDUnicOferta, NumeFisier, ID FROM "_s +
        FsNumeTabelMiscari);
    return true;
}

void TDateLoc::CreazaTabelMiscariDacaNuExista(TDateTime Data) {
    CreeazaDacaLipseste(TabelLocal::Miscari(), NumeTabelMiscari(Data), true);
}

std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinMiscari(const QString& ID) {
    return CitesteBlob(u"Tabel"_s, FsNumeTabelMiscari, u"ID"_s, ID);
}

// ---- Settings of the optimisation ------------------------------------------------------------------------------------

QString TDateLoc::SeteazaTabel_SetariOptiProfileInUQ(int numar, TSqlQuery& sqlq) {
    const QString tabel = NumeTabelSetariOptiProfile(std::max(numar, 1));
    sqlq.Close();
    sqlq.SetSQLText(u"SELECT * FROM "_s + tabel);
    CreeazaDacaLipseste(TabelLocal::SetariOptiProfile(), tabel);
    return tabel;
}

void TDateLoc::SeteazaTabel_SetariOptiProfile(int numar) {
    // The query holds just SQL text, so the name is kept here for NrTabel_SetariOptiProfile to
    // read the number from.
    FsNumeTabelSetariOptiProfile = SeteazaTabel_SetariOptiProfileInUQ(numar, uqSetariOptiProfile);
}

int TDateLoc::NrTabel_SetariOptiProfile() const {
    return NumarulTabelului(FsNumeTabelSetariOptiProfile, u"SetariOptiProfile");
}

// The number of bars cut at once and the older switch for two of them follow whichever the user has changed.
void TDateLoc::uqSetariOptiProfileBeforePost(TDataSet& ds) const {
    TField& autor = ds.FieldByName(u"ModificatDe"_s);
    // Takes the read-only state before the next line clears it and puts it back on each way out,
    // the early return and an exception included.
    const auto reface = qScopeGuard([&autor, doarCitire = autor.ReadOnly()] { autor.SetReadOnly(doarCitire); });
    autor.SetReadOnly(false);
    autor.SetAsString(FVarNV->sUserName);
    // An inserted row keeps both fields as given, since the rule below needs earlier values to
    // compare with.
    if (ds.State() != dsEdit) return;

    TField &bare = ds.FieldByName(u"NrBareOdata"_s), &dubla = ds.FieldByName(u"OptimizareDubla"_s);
    // The count wins when both were changed. From 2 to 1 it clears the switch, to 3 it sets "X",
    // and 0 leaves the switch alone. When just the switch was changed, the count goes back to 0.
    if (SaSchimbat(bare)) {
        if (bare.AsInteger() > 0) dubla.SetAsString(bare.AsInteger() == 1 ? u""_s : u"X"_s);
    } else if (SaSchimbat(dubla)) {
        bare.SetAsInteger(0);
    }
}

// ---- Stored optimisations --------------------------------------------------------------------------------------------

bool TDateLoc::SeteazaSQLQueryOptimizari(const QString& sOrderBy, bool swCreazaDacaNuExista, TDateTime Data) {
    // An open edit is posted while the query still belongs to the month that the row was read
    // from.
    PostDacaEditare(uqOptimizari);
    uqOptimizari.Close();
    FDataTabelOptimizari = Data;
    FsNumeTabelOptimizari = NumeTabelOptimizari(Data);
    if (swCreazaDacaNuExista) CreeazaDacaLipseste(TabelLocal::Optimizari(), FsNumeTabelOptimizari);
    if (!TableExists(FsNumeTabelOptimizari)) return false;
    // sOrderBy must be a whole clause, its keywords included, or empty. Both texts go in with one
    // call of arg, so a "%1" inside the clause is not replaced again.
    uqOptimizari.SetSQLText(
        u"SELECT OptimizatDe, NrOpti, Data, CodCicluProd, NrFisierCNC, NrStoc, NrStocResturi, NumeComenzi, "
        u"ResturiSterse, OptiPrExOpti, DenSetariMasini, CoduriUniceOferta, CoduriUniceComanda, EroriNVTalvik, "
        u"EroriCNC FROM %1\r\n%2"_s.arg(FsNumeTabelOptimizari, sOrderBy));
    return true;
}

bool TDateLoc::SeteazaSQLQueryOptimizariCuNrOpti(int NrOpti) {
    // Stays in the month bound last. True says that its table exists, not that the number was
    // found.
    if (!TableExists(FsNumeTabelOptimizari)) return false;
    PregatesteInterogarea(uqOptimizari,
                          u"SELECT OptimizatDe, NrOpti, Data, CodCicluProd, NrFisierCNC, NumeComenzi, ResturiSterse, "
                          u"OptiPrExOpti, DenSetariMasini FROM %1 WHERE NrOpti=:numar"_s.arg(FsNumeTabelOptimizari),
                          {u"numar"_s, NrOpti});
    return true;
}

std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinOptimizari(int NrOpti, const QString& FieldN, TDataSet* ds) {
    const QString cheie = u"NrOpti"_s;
    const TField *blob = ds ? ds->FindField(FieldN) : nullptr, *numar = ds ? ds->FindField(cheie) : nullptr;
    if (!blob || !numar) return CitesteBlob(FieldN, FsNumeTabelOptimizari, cheie, NrOpti);
    // A row that is already current needs no search; otherwise Locate moves the caller's data set
    // and leaves it there. Null is tested apart because it could read as 0 and pass for number 0.
    if ((numar->IsNull() || numar->AsInteger() != NrOpti) && !ds->Locate(cheie, NrOpti)) return {};
    return blob->AsBytes();
}
