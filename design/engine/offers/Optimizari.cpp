// Stored bar optimisations as they touch the stock and the orders: adding to the stock, undoing an optimisation, and an
// order's share of the bars that were really cut.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/orders/ResturiInStoc.h"
#include "design/definitions/orders/ScripturiTabele.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/RandSQL.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "platform/base/Check.h"

#include <set>

namespace {

// ---- Taking an optimisation back ----

// The tables of the stock that an optimisation was cut from.
struct TStocOptimizare {
    TDateLoc& DateLoc;
    // Both names can be the same table: without a data set of its own for remnants, they are
    // looked for in the data set of the bars. That is why the statements below also test the
    // column Bara, 'X' for a whole bar and empty for a remnant.
    QString Bare, Resturi;
    // Number of the stock that holds the remnants; it is the number of the bar stock when the
    // caller gives none for them.
    int NrResturi;
};

// Returns the number of rows changed. The callers rely on it to tell whether the row that they
// wanted to change was still there.
int Executa(const TStocOptimizare& stoc, const QString& sql, const QVariantList& valori) {
    return stoc.DateLoc.ucDL.Execute(sql, valori);
}

// Takes the remnant away if it still lies in the stock, whoever has planned with it. Returns whether it did.
bool StergeRestulRezultat(const TStocOptimizare& stoc, TRestInStoc rest) {
    // A remnant of length 0 does not exist any more: its label is refused.
    if (rest.IDRest > 0) Executa(stoc, u"UPDATE ResturiOpti SET Lung=0 WHERE IDRest=:ID"_s, {u"ID"_s, rest.IDRest});
    TSqlConnection& con = stoc.DateLoc.ucDL;
    // The row's own ID is tried only when IDRest finds nothing, so a remnant found by its IDRest
    // isn't taken out a second time.
    return ScoateRestul(con, stoc.Resturi, {rest.IDRest}) || ScoateRestul(con, stoc.Resturi, {0, rest.ID});
}

// Throws when a later optimisation was cut from one of them.
void StergeResturileRezultate(const TStocOptimizare& stoc, const std::vector<TListaProfile>& listaProfile) {
    // Remnants that were no longer in the stock. That alone is no error: they count only if
    // OptimizareaCareAFolosit names an optimisation that used one. By then other remnants may
    // already be removed, so this has to run inside the AllOrNothing block of the caller.
    std::vector<TRestInStoc> plecate;
    const auto sterge = [&](TRestInStoc rest) {
        if (!StergeRestulRezultat(stoc, rest)) plecate.push_back(rest);
    };
    for (const TListaProfile& lista : listaProfile)
        for (const TOptimizat& bara : lista.Opti) {
            if (!bara.swCeARamasEsteRest) continue;
            sterge({bara.IDRestRezultat, bara.ID_InStocRestRezultat});
            // A remnant that is cut in two lies in the stock as two rows, each with its own
            // numbers, and both have to go.
            if (bara.swRestulSeTaieInDoua) sterge({bara.IDRest2Rezultat, bara.ID_InStocRest2Rezultat});
        }
    if (const auto folositIn = OptimizareaCareAFolosit(stoc.DateLoc.ucDL, stoc.NrResturi, std::move(plecate)))
        throw EMesajUtilizator(
            u"Un rest din această optimizare a fost folosit în optimizarea %1. Anulați-o întâi pe aceea."_s.arg(
                *folositIn));
}

// Fills the columns that bars and remnants have in common, for a single piece. Nothing is written
// until the caller adds Insert and Executa, so DaInapoiRestul can still append the columns that
// only a remnant has.
TRandSQL RandNou(const TStocOptimizare& stoc, const TListaProfile& lista, const TOptimizat& bara) {
    TRandSQL rand(stoc.DateLoc);
    rand.Text(u"SerieProfile"_s, lista.Serie).Text(u"Cod"_s, lista.Cod).Text(u"Culoare"_s, lista.CuloareCompleta());
    rand.Text(u"CulBaza"_s, lista.Culoare.Baza).Text(u"CulAplInt"_s, lista.Culoare.AplInt);
    rand.Text(u"CulAplExt"_s, lista.Culoare.AplExt).Text(u"CulAplFlt"_s, lista.Culoare.AplFlt);
    rand.Text(u"SufixCod"_s, lista.SufixCod).Text(u"Denumire"_s, lista.Denumire).Bifa(u"Bara"_s, bara.Bara);
    rand.Int(u"NrBucati"_s, 1).Int(u"Lung"_s, bara.Lung);
    return rand;
}

void DaInapoiBara(const TStocOptimizare& stoc, const TListaProfile& lista, const TOptimizat& bara) {
    TSqlQuery rand(&stoc.DateLoc.ucDL);
    // Of several equal rows the one with the lowest ID gets the bar. Columns that are NULL compare
    // as empty text. The values are put behind an empty string so that a null QString becomes an
    // empty one too; compared with NULL, no row would match.
    rand.Open(u"SELECT ID FROM %1 WHERE Bara='X' AND Cod=:Cod AND Lung=:Lung AND COALESCE(Culoare, '')=:Culoare AND "
              "COALESCE(SufixCod, '')=:Sufix ORDER BY ID"_s.arg(stoc.Bare),
              {u"Cod"_s, u""_s + lista.Cod, u"Lung"_s, bara.Lung, u"Culoare"_s, u""_s + lista.CuloareCompleta(),
               u"Sufix"_s, u""_s + lista.SufixCod});
    // A row with 4 pieces gets 5, one with NULL gets 1. If there is no such row, or it disappears
    // before the update and no row is changed, the bar gets a new row.
    if (rand.IsEmpty() || Executa(stoc, u"UPDATE %1 SET NrBucati=COALESCE(NrBucati, 0)+1 WHERE ID=:ID"_s.arg(stoc.Bare),
                                  {u"ID"_s, rand.Fields(0).Value()}) == 0)
        RandNou(stoc, lista, bara).Insert(stoc.Bare).Executa(stoc.DateLoc.ucDL);
}

// A remnant that is managed by hand stays in the stock with a mark until the optimisation's label is scanned; others leave
// it when the optimisation is stored ("aIesit").
void DaInapoiRestul(const TStocOptimizare& stoc, const TListaProfile& lista, const TOptimizat& rest, bool aIesit) {
    TSqlConnection& con = stoc.DateLoc.ucDL;
    // Returns true only if the number is set and a row was really changed, so the calls below can
    // be tried one after the other. The test of Bara keeps a whole bar from being changed when
    // bars and remnants share a table.
    const auto schimba = [&](const QString& ce, const QString& coloana, qint64 numar) {
        return numar > 0 &&
               Executa(stoc, u"UPDATE %1 SET %2 WHERE %3=:N AND COALESCE(Bara, '')=''"_s.arg(stoc.Resturi, ce, coloana),
                       {u"N"_s, numar}) > 0;
    };
    const QString elibereaza = u"RestFolosit='', FolositInCicluProd=NULL"_s, id = u"ID"_s;
    // A remnant that still lies in the stock under its IDRest only loses its mark, whatever
    // "aIesit" says. This has to come first, or the remnant would be inserted a second time below.
    if (schimba(elibereaza, u"IDRest"_s, rest.IDRestIntrat)) return;
    // It never left the stock, so at most the mark is cleared by the row's ID. If that row is gone
    // too, nothing is inserted.
    if (!aIesit) return void(schimba(elibereaza, id, rest.ID_InStoc));
    // Without an IDRest the row may stand for several equal pieces, so one piece is added to it. A
    // remnant with an IDRest is a single thing and gets its own row back below.
    if (rest.IDRestIntrat <= 0 && schimba(u"NrBucati=COALESCE(NrBucati, 0)+1"_s, id, rest.ID_InStoc)) return;

    TSqlQuery disparut(&con);
    // StergeRestulRezultat sets this length to 0 when the optimisation that produced the remnant
    // is undone. Inserting it again would bring back a piece whose bar has already been returned.
    disparut.Open(u"SELECT 1 FROM ResturiOpti WHERE IDRest=:ID AND Lung=0"_s, {u"ID"_s, rest.IDRestIntrat});
    if (!disparut.IsEmpty()) return; // it went with the optimisation that had left it
    TRandSQL rand = RandNou(stoc, lista, rest);
    // The remnant goes back to the drawer, with the cycle, file number and age, that it had when
    // it entered this optimisation.
    rand.Text(u"GrupaSertarRest"_s, lista.Setari.GrupaSertarRest).Int(u"SertarRest"_s, rest.SertarRestIntrat);
    rand.Int(u"CodCicluProdSertarRest"_s, rest.CodCicluProdRestIntrat);
    rand.Int(u"NrFisierCNCSertarRest"_s, rest.NrFisierCNCRestIntrat).Int(u"VechimeRest"_s, rest.VechimeRestIntrat);
    rand.Int(u"IDRest"_s, int(rest.IDRestIntrat));
    // Its old number is how the optimisation that left it finds it. SQL Server gives only new ones.
    if (rest.ID_InStoc > 0 && con.Kind() != svSQLServer) rand.Int(id, int(rest.ID_InStoc));
    rand.Insert(stoc.Resturi).Executa(con);
}

// Optimisations are numbered anew each month, and each machine numbers its cutting files by itself: another optimisation can
// have both numbers. Returns the condition that leaves out the orders that only such ones have cut; mostly it is empty.
QString FaraAlteOptimizari(TDateLoc& dateLoc, TDateTime azi, const QVariantList& numere) {
    QSet<int> dinAceasta, dinAltele; // unique codes of orders
    TSqlQuery uq(&dateLoc.ucDL);
    // Goes back month by month to January of last year: in March that makes 15 tables. These are
    // the two years whose production tables StergeDinProductie deletes from.
    for (TDateTime luna = azi; luna.Year() >= azi.Year() - 1; luna = luna.AddMonths(-1)) {
        const QString tabel = TDateLoc::NumeTabelOptimizari(luna);
        if (!dateLoc.TableExists(tabel, luna == azi)) continue;
        uq.Open(u"SELECT CoduriUniceOferta FROM %1 WHERE NrOpti=:NrOpti AND NrFisierCNC=:NrFisierCNC"_s.arg(tabel),
                numere);
        if (uq.IsEmpty()) continue;
        // The codes are stored between bars: "|12|15|" gives 12 and 15, and the empty parts at
        // both ends are skipped. The table that holds the optimisation being undone decides which
        // set they go to.
        for (const QString& cod : uq.Fields(0).AsString().split(u'|', Qt::SkipEmptyParts))
            (tabel == dateLoc.FsNumeTabelOptimizari ? dinAceasta : dinAltele) << cod.toInt();
    }
    QStringList coduri, oferte;
    // An order that both have cut is not left out. With 12 and 15 in this optimisation and 15 and
    // 20 in another one, only 20 keeps its rows.
    for (const int cod : dinAltele - dinAceasta) coduri << QString::number(cod);
    for (const TDateTime an : {azi, azi.AddMonths(-12)}) {
        const QString tabel = TDateLoc::NumeTabelOferte(an);
        // An empty list would give "IN ()", which is not valid SQL, so no query is made without
        // codes.
        if (coduri.isEmpty() || !dateLoc.TableExists(tabel)) continue;
        for (uq.Open(u"SELECT IDUnicOferta FROM %1 WHERE CodUnicOferta IN (%2)"_s.arg(tabel, coduri.join(u',')));
             !uq.Eof(); uq.Next())
            oferte << uq.Fields(0).AsString();
    }
    // The text starts with AND because it is put behind an existing WHERE condition. When no order
    // has to be left out it is empty and the numbers alone decide.
    return oferte.isEmpty() ? QString() : u" AND NOT "_s + FiltruIDUnicOfertaDinLista(oferte, 499);
}

void StergeDinProductie(TDateLoc& dateLoc, IDateNVTalvik* productie, int nrOpti, int nrFisierCNC) {
    if (!productie || !productie->BazaTalvikExista()) return;
    const QVariantList numere = {u"NrOpti"_s, nrOpti, u"NrFisierCNC"_s, nrFisierCNC};
    const TDateTime azi = dateLoc.DataDePeServer();
    const QString faraAltele = FaraAlteOptimizari(dateLoc, azi, numere);
    for (const int an : {azi.Year(), azi.Year() - 1}) {
        const QString tabel = productie->NumeTabelProfileAn(an);
        if (!productie->TableExists(tabel)) continue;
        // Rows without NrRama stay. The deletion runs on ucDL, the connection whose AllOrNothing
        // block is open at this point, and not through "productie", which only tells the names of
        // the tables and whether they exist.
        dateLoc.ucDL.Execute(u"DELETE FROM "_s + tabel +
                                 u" WHERE NrOpti=:NrOpti AND NrFisierCNC=:NrFisierCNC AND NOT NrRama IS NULL"_s +
                                 faraAltele,
                             numere);
    }
}

// ---- An order's share of the bars ----

constexpr int LuniDeOptimizari = 6;
using TArticol = std::pair<QString, QString>; // code, colour

TDateTime DataServerului(TSqlConnection& con) {
    // SQLite has no server with a clock of its own, so the clock of this machine is the right one.
    if (con.Kind() == svSQLite) return TDateTime::Now();
    TSqlQuery acum(&con);
    acum.Open(con.Kind() == svSQLServer ? u"SELECT GETDATE() AS D"_s : u"SELECT NOW() AS D"_s);
    return acum.Fields(0).AsDateTime();
}

QStringList TabeleleRecente(TDateTime azi, const TTableExists& exista) {
    QStringList tabele;
    // The current month comes first, then the five before it. Only for the current month is
    // "exista" asked with true as its second argument.
    for (int luni = 0; luni < LuniDeOptimizari; luni++)
        if (const QString tabel = TDateLoc::NumeTabelOptimizari(azi.AddMonths(-luni)); exista(tabel, luni == 0))
            tabele << tabel;
    return tabele;
}

// Returns the query for the optimisations in these tables that cut pieces of the offer.
QString OptimizarileOfertei(int codUnicOferta, const QStringList& tabele, const QString& coloane) {
    // The bars around the number make the match exact: "|12|" is not found in "|112|". TableN
    // tells apart optimisations of different months that have the same number. Without tables the
    // text is empty, so the caller has to stop before it opens such a query.
    QStringList selectii;
    for (const QString& tabel : tabele)
        selectii << u"SELECT "_s + coloane + u", '"_s + tabel + u"' AS TableN FROM "_s + tabel +
                        u" WHERE CoduriUniceOferta LIKE '%|"_s + QString::number(codUnicOferta) + u"|%'"_s;
    return selectii.join(u" UNION ALL "_s);
}

// Tells of an offer whether a second optimisation has taken the pieces that the others left out.
using TExclusePeBare = std::function<bool(int codUnicOferta)>;

// Returns the left-out pieces that were cut from bars of their own: neither a bar of the list keeps room for them nor has a
// later optimisation taken them.
std::vector<const TDeOptimizat*> TaiateSeparat(const TListaProfile& lista, const TExclusePeBare& exclusePeBare) {
    // The places kept on the bars, by order and cutting length. A multiset is needed because an
    // order can have several equal pieces, each with a place of its own.
    std::multiset<std::pair<int, double>> cuLoc;
    for (const TOptimizat& bara : lista.Opti)
        for (const TDeOptimizat& piesa : bara.Profile)
            if (piesa.ExDebInOpti) cuLoc.emplace(piesa.CodUnicOferta, piesa.LungTaiere);
    // The pointers lead into lista.ExOpti and are valid only as long as the list is neither
    // changed nor destroyed.
    std::vector<const TDeOptimizat*> separat;
    for (const TDeOptimizat& piesa : lista.ExOpti) {
        // Each place serves one piece. If an order has two left-out pieces of 1200 and one place
        // of 1200, the first uses up the place, and for the second exclusePeBare decides. The
        // lengths have to be exactly equal.
        if (const auto loc = cuLoc.find({piesa.CodUnicOferta, piesa.LungTaiere}); loc != cuLoc.end())
            cuLoc.erase(loc);
        else if (!exclusePeBare(piesa.CodUnicOferta))
            separat.push_back(&piesa);
    }
    return separat;
}

// Returns the metres of the list's bars that fall to the offer, by its share of the cut length.
std::optional<double> ParteaOfertei(const TListaProfile& lista, int codUnicOferta,
                                    const TExclusePeBare& exclusePeBare) {
    if (lista.Opti.empty()) return {};
    const std::vector<TDeOptimizat>& dePePrimaBara = lista.Opti.front().Profile;
    const std::vector<const TDeOptimizat*> separat = TaiateSeparat(lista, exclusePeBare);
    // No result is not the same as 0: the caller then adds no entry for the article, and
    // Repartizeaza leaves its rows as they are.
    if (dePePrimaBara.empty() && separat.empty()) return {};

    // The units differ on purpose. The cut lengths are only divided by each other, so their
    // millimetres cancel out and the share comes out in metres.
    double folosit = 0, taiat = 0; // m, mm
    std::map<int, double> peOferta;
    const auto numara = [&](const TDeOptimizat& piesa) {
        taiat += piesa.LungTaiere;
        peOferta[piesa.CodUnicOferta] += piesa.LungTaiere;
    };
    for (const TOptimizat& bara : lista.Opti) {
        folosit += bara.Lung / 1000.0;
        // A remnant that is kept is not consumed: a bar of 6000 with a remnant of 1500 counts 4.5
        // m. Lists with boolOptiPtConsum count the full bar.
        if (bara.swCeARamasEsteRest && !lista.boolOptiPtConsum()) folosit -= bara.LungRamas / 1000;
        std::ranges::for_each(bara.Profile, numara);
    }
    for (const TDeOptimizat* piesa : separat) {
        // Such a piece counts with its own length and no waste, since the list has no bar for it.
        // It has to enter both sums, or the shares would no longer add up to "folosit".
        folosit += piesa->LungTaiere / 1000;
        numara(*piesa);
    }
    if (taiat <= 0 || !peOferta.contains(codUnicOferta)) return {};

    // Rounded to centimetres. The check above makes sure that "taiat" is not 0 here.
    const auto parte = [&](double lungime) { return RoundTo(lungime / taiat * folosit, -2); };
    if (dePePrimaBara.empty() || dePePrimaBara.front().CodUnicOferta != codUnicOferta)
        return parte(peOferta[codUnicOferta]);
    // With 10 m used by three orders that cut equal lengths, each share is 3.33. The other two
    // together get 6.66, and the owner of the first piece gets 3.34, so the sum is again 10 m.
    double aleAltora = 0; // the owner of the first piece takes what rounding leaves
    for (const auto& [oferta, lungime] : peOferta)
        if (oferta != codUnicOferta) aleAltora += parte(lungime);
    return folosit - aleAltora;
}

std::map<TArticol, double> ConsumDinOptimizari(TDataSet& optimizari, int codUnicOferta,
                                               const TExclusePeBare& exclusePeBare, TCacheOptimizari& cache,
                                               QStringList* log) {
    std::map<TArticol, double> consum;
    for (optimizari.First(); !optimizari.Eof(); optimizari.Next()) {
        // The number alone would not do as a key, since numbering starts again each month; the
        // name of the table makes it unique.
        const QString cheie =
            ValoareCampText(optimizari, u"TableN"_s) + u"."_s + ValoareCampText(optimizari, u"NrOpti"_s);
        try {
            // The stored bytes are read only if the cache doesn't have the optimisation yet. The
            // loop below dereferences the entry without a check, so Add must either store it or
            // throw.
            if (!cache.GetOpti(cheie)) cache.Add(cheie, optimizari.FieldByName(u"Opti"_s).AsBytes());
        } catch (const Exception& e) {
            if (log) *log << u"Ajustare consum: "_s + e.Message();
            // An optimisation that can't be read is left out, and the others still count. The
            // message goes to the log only if the caller gave one.
            continue;
        }
        for (const TListaProfile& lista : *cache.GetOpti(cheie))
            if (const auto metri = ParteaOfertei(lista, codUnicOferta, exclusePeBare))
                consum[{lista.Cod, lista.CuloareCompleta()}] += *metri;
    }
    return consum;
}

// Scales the rows of each article so that they add up to its real consumption.
void Repartizeaza(TDataSet& randuri, const std::map<TArticol, double>& real) {
    // The rows are edited while the loop walks through them. If they were sorted by a field that
    // changes, posting could move a row and the loop would skip it or meet it twice.
    randuri.SetIndexFieldNames({});
    const TField &cod = randuri.FieldByName(u"CodSimplu"_s), &culoare = randuri.FieldByName(u"Culoare"_s);
    TField& cantitate = randuri.FieldByName(u"Cantitate"_s);
    // The totals must be complete before the first row is changed, which is why the rows are
    // walked through twice.
    std::map<TArticol, double> calculat;
    for (randuri.First(); !randuri.Eof(); randuri.Next())
        calculat[{cod.AsString(), culoare.AsString()}] += cantitate.AsFloat();

    for (randuri.First(); !randuri.Eof(); randuri.Next()) {
        const TArticol articol{cod.AsString(), culoare.AsString()};
        // Articles that no optimisation has cut keep their calculated quantities. A total of 0
        // can't be scaled and would mean a division by 0.
        if (!real.contains(articol) || calculat[articol] == 0) continue;
        randuri.Edit();
        // Rows of 4 and 6 with a real consumption of 12 become 4.8 and 7.2: the proportion between
        // the rows stays and their sum is the real one.
        cantitate.SetAsFloat(cantitate.AsFloat() * real.at(articol) / calculat[articol]);
        randuri.Post();
    }
}

} // namespace

void TFunctiiNV::AddProfilInStocOpti(TDataSet& stoc, const TAddProfilInStocOpti_Params& params) {
    const TDateTime acum = DateLoc().DataDePeServer();
    stoc.Append();
    ScrieCampText(stoc, u"SerieProfile"_s, params.SerieProfile);
    ScrieCampText(stoc, u"Cod"_s, params.Cod);
    ScrieCampText(stoc, u"Culoare"_s, params.Culoare.CuloareCompleta());
    ScrieCampText(stoc, u"CulBaza"_s, params.Culoare.Baza);
    ScrieCampText(stoc, u"CulAplInt"_s, params.Culoare.AplInt);
    ScrieCampText(stoc, u"CulAplExt"_s, params.Culoare.AplExt);
    ScrieCampText(stoc, u"CulAplFlt"_s, params.Culoare.AplFlt);
    ScrieCampText(stoc, u"SufixCod"_s, params.SufixCod);
    ScrieCampText(stoc, u"Denumire"_s, params.Denumire);
    // DaInapoiBara looks for this 'X' when it gives a bar back, and remnants are recognised by its
    // absence.
    ScrieCampText(stoc, u"Bara"_s, params.Bara ? u"X"_s : u""_s);
    stoc.FieldByName(u"NrBucati"_s).SetAsInteger(params.NrBuc);
    stoc.FieldByName(u"Lung"_s).SetValue(params.Lung);
    stoc.FieldByName(u"DataCreare"_s).SetAsDateTime(acum);
    stoc.Post();
}

void TFunctiiNV::StergeCompletOptimizarea(int nrOpti, int nrFisierCNC, const std::vector<TListaProfile>& listaProfile,
                                          TDataSet* uds, TDataSet* udsResturi, int nrStoc, int nrStocResturi,
                                          const std::function<void()>& inregActiune) {
    NV_CHECK(uds);
    TDateLoc& dateLoc = DateLoc();
    const int nrResturi = nrStocResturi > 0 ? nrStocResturi : nrStoc;
    // A data set that is an SQL table tells its own name. For other kinds the name follows from
    // the number of the stock, where anything below 1 counts as 1.
    const auto tabelul = [](const TDataSet* ds, int numar) {
        const auto* tabel = dynamic_cast<const TSqlTable*>(ds);
        return tabel ? tabel->TableName() : TDateLoc::NumeTabelStocProfile(std::max(numar, 1));
    };
    const TStocOptimizare stoc{dateLoc, tabelul(uds, nrStoc), tabelul(udsResturi ? udsResturi : uds, nrResturi),
                               nrResturi};
    const bool gestiuneManuala = Setari().Read_GestiuneManualaResturi(nrResturi);
    const QString tabel = NumeSQL(dateLoc.FsNumeTabelOptimizari), unde = tabel + u" WHERE NrOpti=:NrOpti"_s;
    // One list serves all the statements below, though some of them use only :NrOpti. FisierOpti
    // is needed for the details, which lie in one table for all months.
    const QVariantList optimizarea{u"NrOpti"_s, nrOpti, u"FisierOpti"_s, tabel};

    dateLoc.ucDL.AllOrNothing([&] {
        // Locks the row; a second user waits here and then finds it gone, with nothing left to give back.
        dateLoc.ucDL.Execute(u"UPDATE %1 SET ResturiSterse=ResturiSterse WHERE NrOpti=:NrOpti"_s.arg(tabel),
                             optimizarea);
        TSqlQuery rand(&dateLoc.ucDL);
        rand.Open(u"SELECT ResturiSterse FROM "_s + unde, optimizarea);
        if (rand.IsEmpty()) return;
        // Unless remnants are managed by hand, they left the stock when the optimisation was
        // stored. Otherwise ResturiSterse tells whether they have left since.
        const bool auIesit = !gestiuneManuala || ValoareCampBool(rand, u"ResturiSterse"_s);

        // This comes before anything is given back because it can refuse the whole operation by
        // throwing.
        StergeResturileRezultate(stoc, listaProfile);
        for (const TListaProfile& lista : listaProfile)
            for (const TOptimizat& bara : lista.Opti)
                bara.Bara ? DaInapoiBara(stoc, lista, bara) : DaInapoiRestul(stoc, lista, bara, auIesit);
        // Without profiles there is nothing to take back, and the production rows are not touched
        // either.
        if (!listaProfile.empty()) StergeDinProductie(dateLoc, FNVEng->DateNVTalvik(), nrOpti, nrFisierCNC);

        dateLoc.ucDL.Execute(u"DELETE FROM "_s + unde, optimizarea);
        dateLoc.ucDL.Execute(u"DELETE FROM Optimizari_Detalii WHERE FisierOpti=:FisierOpti AND NrOpti=:NrOpti"_s,
                             optimizarea);
        // Runs inside the block, after the deletions, so an exception from it ends the block as
        // well. It isn't called when the optimisation was already gone.
        if (inregActiune) inregActiune();
    });
    // Refreshed only after the block has ended, because the stock was changed by SQL behind the
    // data sets. This also happens when another user was faster, so that the user sees the current
    // stock.
    for (TDataSet* ds : {uds, udsResturi})
        if (ds && ds->Active()) ds->Refresh();
}

void TFunctiiNV::AjusteazaConsumCuOptimizariFinale_ResturiIncluse(TDataSet& cdsConsDeAjustat, int codUnicOferta,
                                                                  QStringList* log, TCacheOptimizari* cacheOpti,
                                                                  TSqlConnection* conexiune,
                                                                  const TTableExists& tableExists) {
    const TTableExists inBazaLocala = [this](const QString& tabel, bool proaspat) {
        return DateLoc().TableExists(tabel, proaspat);
    };
    // With a connection of the caller's, the date comes from that server too, since the names of
    // the monthly tables depend on it. The caller should then also give a "tableExists" for that
    // database, or the local one is asked.
    const QStringList tabele = TabeleleRecente(conexiune ? DataServerului(*conexiune) : DateLoc().DataDePeServer(),
                                               tableExists ? tableExists : inBazaLocala);
    if (tabele.isEmpty()) return;
    TSqlConnection& con = conexiune ? *conexiune : DateLoc().ucDL;
    TSqlQuery optimizari(&con);
    optimizari.Open(OptimizarileOfertei(codUnicOferta, tabele, u"Opti, NrOpti"_s));
    // Answers by order, so that each order is queried once at most, however many left-out pieces
    // it has in the lists.
    std::map<int, bool> cunoscute;
    const TExclusePeBare exclusePeBare = [&](int oferta) {
        // A new entry starts as false and becomes true if one of the order's optimisations has a
        // value in OptiPrExOpti. A known order is answered without a query.
        const auto [loc, nou] = cunoscute.try_emplace(oferta);
        if (!nou) return loc->second;
        TSqlQuery ale(&con);
        for (ale.Open(OptimizarileOfertei(oferta, tabele, u"OptiPrExOpti"_s)); !ale.Eof(); ale.Next())
            loc->second |= !ale.Fields(0).AsString().isEmpty();
        return loc->second;
    };
    // Used only if the caller has no cache, and gone after this call. A caller that adjusts
    // several orders saves reading the same optimisations again by passing its own.
    TCacheOptimizari cachePropriu;
    Repartizeaza(cdsConsDeAjustat, ConsumDinOptimizari(optimizari, codUnicOferta, exclusePeBare,
                                                       cacheOpti ? *cacheOpti : cachePropriu, log));
}
