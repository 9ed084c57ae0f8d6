// Posts, and the offers of a period with the number of their elements that are left at each final post.
#include "production/clientcore/NVTalvikWatchBaza.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/data/TexteSQL.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/orders/ScripturiTabele.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ImaginiFerestre.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QRegularExpression>

namespace {

// Reads the posts and the offers of a period, and shows beside each offer how many of its elements
// are unfinished at the final posts. Refresh_2 drives this: the period selects the year tables,
// one SELECT over them brings the offers with placeholder columns, and NumaraLaPosturileFinale
// then writes the counts into the rows read. A final column is named by the prefix of its kind and
// the post's number, and titles, colours, filters and counts take both back out of that name.
// Scrolling the offers loads their elements, so that handler is off while the list is rebuilt.
constexpr int MaximInLista = 499; // identifiers of one IN (...)

enum TDrept { VedeOferteleTuturor = 12, FiltreazaDupaProductie = 13 }; // of the design product's users

// Split at single spaces by ColoaneleOfertelor, so each piece but the last must end with a space,
// or two names run together. TotalPret ends the list without one, since a trailing space would
// give an empty name.
const char ColoaneOferta[] =
    "CreatDe InregistratDe TrimisDe CodUnicOferta IDUnicClient Nume NrOferta Obs DataCreare "
    "DataInregistrare DataModificare DataLivrare DataMontaj ComandaFerma DataComandaFerma AprobatTehnic "
    "DataAprobatTehnic TrecutInProdDe TrecutInProductie DataTrecutInProd StradaLivrare CodPostalLivrare OrasLivrare "
    "TaraLivrare TotalSuprafata TotalFerestreUsi TotalRame CodIntern CodIntern2 CodPunctOfertare Dealer DZ_Cod CP_Cod "
    "FT_Cod Div1_Cod Label_Cod SerieProfile Culoare CuloareAplInt CuloareAplExt CuloareAplFlt CuloarePlcExt "
    "AreFormeNereg AreFeronerieDeUsa GrupeAccesorii FurnizoriFeronerie GrupeFeronerie SeturiFeronerie TipuriMontaj "
    "TipuriFerestre OptiuniSelectabile DeschisDe NrFisiereCNC CoduriUniceComanda CoduriCicluProd NrDispLivrare "
    "TotalPret";

TDateTime PrimaZi(int an) { return TDateTime::FromDate(an, 1, 1); }

} // namespace

// The data sources receive pointers to the queries, so the class must declare the queries before
// them: members are initialised in the order of declaration, not of this list.
TNVTalvikWathBaza::TNVTalvikWathBaza(TDataModuleTalvikClient& modul)
    : dm(modul), uqPosturi(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqCampuriSupOfCom(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqOferte(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqListaFer(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqAccesorii(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqTermopane(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqRame(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())),
      uqProfileUnice(std::make_unique<TSqlQuery>(&dm.NVConn().ucDL())), dsOferte(uqOferte.get()),
      dsListaFer(uqListaFer.get()), dsAccesorii(uqAccesorii.get()), dsTermopane(uqTermopane.get()),
      dsRame(uqRame.get()), dsProfileUnice(uqProfileUnice.get()),
      FFerestre(std::make_unique<TKSClientDataSet>(u"Ferestre"_s)),
      FFereastra(std::make_unique<TKSClientDataSet>(u"Fereastra"_s)), FImagini(std::make_unique<TImaginiFerestre>(dm)) {
    dsListaFerClona.SetDataSet(FFereastra.get());
    uqOferte->SetName(u"uqOferte"_s);
    uqListaFer->SetName(u"uqListaFer"_s);
    // The columns of the final posts exist in no table, so what NumaraLaPosturileFinale posts has
    // to stay in the rows held by the client.
    uqOferte->SetLocalUpdates(true);
    uqListaFer->SetLocalUpdates(true);
    uqOferte->AfterScroll = [this](TDataSet& oferte) {
        // Scrolling that ends on the offer already loaded costs no query. An empty list has no row
        // to compare and goes through to the loading.
        if (oferte.IsEmpty() || CitesteCampText(oferte, u"IDUnicOferta"_s) != FIDIncarcat) IncarcaElementele();
    };
    uqListaFer->AfterScroll = [this](TDataSet&) { uqListaFerAfterScroll(); };
    if (dm.NVConn().Connected()) DeschideTabeleleComune();
}

TNVTalvikWathBaza::~TNVTalvikWathBaza() {
    // Both handlers capture this object, so they are taken off before its members are destroyed
    // one after the other.
    uqOferte->AfterScroll = {};
    uqListaFer->AfterScroll = {};
}

// ---- Posts -----------------------------------------------------------------------------------------------------------

// The names of tables and the number of posts are known from the first connect on, which may come late.
void TNVTalvikWathBaza::DeschideTabeleleComune() {
    TNVConnection& con = dm.NVConn();
    // Only the missing queries are added, so calling this again is harmless. The name is given
    // after the insertion, so the first query is uqT0.
    while (NrUqTemp() < con.NrMaxPosturi()) {
        FuqTemp.push_back(std::make_unique<TSqlQuery>(&con.ucDL()));
        FuqTemp.back()->SetName(u"uqT%1"_s.arg(NrUqTemp() - 1));
    }
    if (!uqPosturi->Active()) {
        uqPosturi->Open(u"SELECT * FROM %1 ORDER BY Cod"_s.arg(con.TblNames().Posturi));
    }
    const QString campuri = u"CampuriSupOfCom"_s;
    // This table is optional. Without it the query stays closed, and ListaCampuriSupOfCom answers
    // with an empty list.
    if (!uqCampuriSupOfCom->Active() && con.TableExists_DL(campuri)) {
        uqCampuriSupOfCom->Open(u"SELECT * FROM "_s + campuri);
    }
}

void TNVTalvikWathBaza::RefaceListaPosturi() {
    // Refreshed before the opening below, so that a query opened for the first time is not read
    // twice.
    if (uqPosturi->Active()) uqPosturi->Refresh();
    DeschideTabeleleComune();
    FPosturi.clear();
    for (uqPosturi->First(); !uqPosturi->Eof(); uqPosturi->Next()) {
        const TDataSet& rand = *uqPosturi;
        TPostWatch post{.Cod = CitesteCampInt(rand, u"Cod"_s, 0),
                        .Culoare = CitesteCampInt(rand, u"Culoare"_s, clSilver), // none: black would hide the picture
                        .Denumire = CitesteCampText(rand, u"Nume"_s),
                        .CoduriManopere = CitesteCampText(rand, u"CoduriManopere"_s).trimmed(),
                        .MinuteManopera = CitesteCampFloat(rand, u"MinuteManopera"_s, 0),
                        .FiltruCitiri = CitesteCampText(rand, u"FiltruCitiri"_s).trimmed(),
                        .TipCitiri = TipCitiriDinNumar(CitesteCampInt(rand, u"TipCitiri"_s, 0))};
        // Zero must stay free: NrPostDinCampFinal returns it for a column that belongs to no post.
        if (post.Cod > 0) FPosturi.push_back(std::move(post));
    }
}

// Returns a position in the list, not a post number, or -1. It searches from the end, so of two
// rows with the same code the later one counts.
int TNVTalvikWathBaza::IndexPost(int nr) const {
    for (int i = Posturi_High(); i >= 0; --i)
        if (GetPost(i).Cod == nr) return i;
    return -1;
}

// An unknown number gives a default post instead of an error, so titles and colours can be asked
// for without a check.
TPostWatch TNVTalvikWathBaza::PostNr(int nr) const {
    const int i = IndexPost(nr);
    return i >= 0 ? GetPost(i) : TPostWatch();
}

// Leaves the temporary queries without rows, filter, order, key or SQL, so that the next use
// inherits nothing from the one before. They are closed first, so the other settings change on a
// query without rows.
void TNVTalvikWathBaza::Reset_uqTemp() {
    for (const auto& uq : FuqTemp) {
        uq->Close();
        uq->SetFiltered(false);
        uq->SetIndexFieldNames({});
        uq->SetKeyFields({});
        uq->SetSQLText({});
    }
}

// ---- Columns of final posts ------------------------------------------------------------------------------------------

const TNVTalvikWathBaza::TFelElement* TNVTalvikWathBaza::FelDinCampFinal(const QString& camp) {
    // The first prefix that fits wins, so a prefix that begins like another has to stand before
    // the shorter one. Only the beginning of the name is tested, not whether a number follows.
    for (const TFelElement& fel : Feluri)
        if (camp.startsWith(QLatin1String(fel.Prefix), Qt::CaseInsensitive)) return &fel;
    return nullptr;
}

int TNVTalvikWathBaza::NrPostDinCampFinal(const QString& camp) {
    const TFelElement* fel = FelDinCampFinal(camp);
    // Everything after the prefix is read as the number: a prefix followed by "12" gives 12.
    return fel ? IntregDinText(camp.mid(int(std::strlen(fel->Prefix)))) : 0;
}

// The result is empty for a column that is not a final one, such as TableYear, which
// FiltruGridPentruAn also passes here.
QString TNVTalvikWathBaza::NumeTabelDinCampFinal(const QString& camp, TDateTime data) const {
    const TFelElement* fel = FelDinCampFinal(camp);
    return fel ? dm.NumeTabelDinTip(fel->Tip, data) : QString();
}

TColor TNVTalvikWathBaza::CuloarePostDinCampFinal(const QString& camp) const {
    return PostNr(NrPostDinCampFinal(camp)).Culoare;
}

QString TNVTalvikWathBaza::TitluCampFinal(const QString& camp) const {
    const TFelElement* fel = FelDinCampFinal(camp);
    if (!fel) return {};
    const int nr = NrPostDinCampFinal(camp);
    // Some servers answer names in lower case.
    return u"%1 (%2%3)"_s.arg(PostNr(nr).Denumire, QLatin1String(fel->Prefix)).arg(nr);
}

void TNVTalvikWathBaza::SeteazaListaCampuriFinaleDinMemo(TStringList& lista, const TStringList& sursa) const {
    lista.SetText(sursa.Text());
    // Runs backwards because Delete moves the later lines up. Lines that are no number or lie
    // outside 1 to NrMaxPosturi go; repeated ones stay.
    for (int i = lista.Count() - 1; i >= 0; --i) {
        const int nr = TextInIntreg(lista[i].trimmed()).value_or(0);
        if (nr <= 0 || nr > dm.NVConn().NrMaxPosturi()) lista.Delete(i);
    }
}

QList<int> TNVTalvikWathBaza::PosturiFinale(const TFelElement& fel) const {
    TStringList valide;
    SeteazaListaCampuriFinaleDinMemo(valide, this->*fel.PosturiFinale);
    QList<int> posturi;
    // The list holds only lines that parse, so the optional may be read without a test. Repeated
    // posts are dropped because each becomes a column. With at most 20 posts the lines "3", "x",
    // "25", "3", "7" give 3 and 7.
    for (const QString& text : valide)
        if (const int nr = *TextInIntreg(text.trimmed()); !posturi.contains(nr)) posturi << nr;
    return posturi;
}

// The names serve as aliases in the SELECT and are looked up again after it, so
// NumaraLaPosturileFinale must form them in the same way, from the same lists.
QStringList TNVTalvikWathBaza::CampuriFinale() const {
    QStringList campuri;
    for (const TFelElement& fel : Feluri)
        for (int nr : PosturiFinale(fel)) campuri << QLatin1String(fel.Prefix) + QString::number(nr);
    return campuri;
}

QString TNVTalvikWathBaza::ListaCampuriSupOfCom(TTipListaComanda tip, const QStringList& tabele) const {
    const char* const vizibil = tip == tlOferte      ? "VizibilInOferte"
                                : tip == tlComenzi   ? "VizibilInComenzi"
                                : tip == tlComenziEx ? "VizibilInComenziEx"
                                                     : nullptr;
    TDataSet& campuri = *uqCampuriSupOfCom;
    if (!vizibil || !campuri.Active()) return {};
    QStringList nume;
    for (campuri.First(); !campuri.Eof(); campuri.Next()) {
        // Whatever text stands in the column makes the field visible; only an empty one hides it.
        if (CitesteCampText(campuri, QLatin1String(vizibil)).isEmpty()) continue;
        TStringList utilizatori;
        utilizatori.SetText(CitesteCampText(campuri, u"UtilizatoriVizualizare"_s));
        // No users listed means that everybody sees the field. Names are compared with their
        // letter case.
        if (!utilizatori.IsEmpty() && !utilizatori.ToQStringList().contains(dm.NVConn().UserNameTalvik)) continue;
        const QString camp = CitesteCampText(campuri, u"Nume"_s).trimmed();
        // These names go into the SQL text as they are, so anything that is not a plain column
        // name is left out and logged.
        if (EsteNumeDeColoana(camp))
            nume << camp;
        else
            TNVLog::ScrieInLog(u"CampuriSupOfCom: \"%1\" is no name of a field"_s.arg(camp));
    }
    for (const QString& tabel : nume.isEmpty() ? QStringList() : tabele) {
        TSqlQuery sonda(&dm.NVConn().ucDL());
        // The condition is never true, so the server returns the columns without rows. One column
        // list serves every year, so a field missing from a single year's table is removed for all
        // of them.
        sonda.Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(tabel));
        nume.removeIf([&sonda](const QString& camp) { return !sonda.FindField(camp); });
    }
    return nume.join(u", "_s);
}

// ---- Choices ---------------------------------------------------------------------------------------------------------

void TNVTalvikWathBaza::SetFiltruDBGridOferte(const QString& filtruCuParam, const QVariantList& param) {
    FFiltruDBGridOferte = filtruCuParam;
    FParametriFiltru = param;
}

void TNVTalvikWathBaza::SetDoarOferteleDinTalvik(bool v) {
    FDoarOferteleDinTalvik = v;
    // OferteDinTalvik tests this flag first, so left on it would go on restricting the list after
    // the wider choice is switched off.
    if (!v) DoarNefinalizateLaPostX = false;
}

// The text is kept as typed; OferteDinTalvik turns it into a number and ignores it outside 1 to
// NrMaxPosturi.
void TNVTalvikWathBaza::SetPostFerComNefin(const QString& nrPost) {
    FPostFerComNefin = nrPost;
    if (DoarNefinalizateLaPostX) FDoarOferteleDinTalvik = true;
}

// ---- The list of offers ----------------------------------------------------------------------------------------------

void TNVTalvikWathBaza::Refresh_2(bool ptUrmarireClient) {
    if (!dm.NVConn().Connected()) return;
    AlegeElementulCurent(ptUrmarireClient);
    const auto idCurent = [this] {
        return uqOferte->Active() ? CitesteCampText(*uqOferte, u"IDUnicOferta"_s) : QString();
    };
    // Read now because CitesteOfertele closes the query. The id finds the same offer again among
    // the new rows.
    const QString id = UrmarireCl.IDUnicOferta_Curent.isEmpty() ? idCurent() : UrmarireCl.IDUnicOferta_Curent;

    // The first error is kept and thrown only at the end, once the handler and the controls are
    // back. Otherwise one failed read would leave the list without its scroll handler and the
    // screens frozen.
    std::exception_ptr eroare;
    // Counting moves the cursor from offer to offer, and with the handler on each move could load
    // elements.
    const auto dupaScroll = std::exchange(uqOferte->AfterScroll, {});
    uqOferte->DisableControls();
    try {
        RefaceListaPosturi();
        CitesteOfertele();
        if (uqOferte->Active()) uqOferte->Locate(u"IDUnicOferta"_s, id);
    } catch (...) {
        eroare = std::current_exception();
    }
    // Screens are told when the elements fit the offer.
    uqOferte->AfterScroll = dupaScroll;
    // Also runs after a failed read, so that the elements match whatever rows are there now.
    try {
        IncarcaElementele();
    } catch (...) {
        if (!eroare) eroare = std::current_exception();
    }
    uqOferte->EnableControls();
    if (eroare) std::rethrow_exception(eroare);
}

void TNVTalvikWathBaza::AlegeElementulCurent(bool ptUrmarireClient) {
    // Cleared before the test, so that an earlier choice does not survive a refresh without an
    // open element. FAnulCurent keeps its old value then, but PerioadaListei uses it only together
    // with an id.
    UrmarireCl.IDUnicOferta_Curent.clear();
    UrmarireCl.CodUnicElement_Curent = 0;
    if (!ptUrmarireClient || !dm.ElementDeschis()) return;
    UrmarireCl.IDUnicOferta_Curent = ValoareCampText(*dm.uqFerAccTerm, u"IDUnicOferta"_s);
    UrmarireCl.CodUnicElement_Curent = ValoareCampInt(*dm.uqFerAccTerm, u"CodUnicElement"_s);
    FAnulCurent = TDataModuleTalvikClient::AnDinNumeTabel(dm.FGasitOferte);
}

// An order is older than its production, by a year at most.
TPerioada TNVTalvikWathBaza::PerioadaListei() const {
    if (UrmarireCl.DoarComandaCurenta && !UrmarireCl.IDUnicOferta_Curent.isEmpty())
        return dm.Perioada(QString::number(FAnulCurent));
    // Production on 15 March 2024 gives offers from 15 March 2023 on and the tables of 2023 and
    // 2024. A production cycle carries no date, so it takes the one-year period below.
    if (UrmarireCl.SeFiltreazaDupaDataProd() && !UrmarireCl.SeFiltreazaDupaCicluProd()) {
        TPerioada p;
        p.DataEnd = UrmarireCl.DataProductiePtFiltru;
        p.DataStart = p.DataEnd.AddMonths(-12);
        p.AnStart = p.DataStart.Year();
        p.AnEnd = p.DataEnd.Year();
        return p;
    }
    TPerioada p = dm.Perioada(UrmarireCl.SeFiltreazaDupaCicluProd() ? dm.TS().rsPerioada1An : PerioadaOf_TextTradus);
    if (p.DataStart.IsZero()) p.DataStart = PrimaZi(p.AnStart = p.AnEnd); // no period chosen: this year
    return p;
}

// Runs its query at once and returns a condition that lists the ids found, so parameters given
// here are used up and need not travel with the main SELECT. All the selects share them by name.
QString TNVTalvikWathBaza::IDuriDinProductie(const std::vector<int>& ani, std::initializer_list<TTipCitiri> tipuri,
                                             const QString& conditie, const QVariantList& perechi) const {
    QStringList selecturi;
    for (int an : ani)
        for (TTipCitiri tip : tipuri)
            if (const QString tabel = dm.NumeTabelDinTip(tip, PrimaZi(an)); dm.NVConn().TableExists_Talvik(tabel))
                selecturi << u"SELECT DISTINCT IDUnicOferta FROM "_s + tabel + conditie;
    // No table means no production, which must select no offer. An empty text would lift the
    // restriction.
    if (selecturi.isEmpty()) return u"(1=0)"_s;
    TSqlQuery uq(&dm.NVConn().ucDL());
    uq.Open(selecturi.join(u"\r\nUNION\r\n"_s), perechi);
    return FiltruIDUnicOfertaDinDataSet(uq, MaximInLista);
}

QString TNVTalvikWathBaza::OferteDinTalvik(int an) const {
    const int post = TextInIntreg(FPostFerComNefin.trimmed()).value_or(0);
    // An unfinished post takes precedence and looks at windows only. The range is checked because
    // the number becomes part of a column name.
    if (DoarNefinalizateLaPostX && post > 0 && post <= dm.NVConn().NrMaxPosturi())
        return IDuriDinProductie({an}, {TTipCitiri::Ferestre}, u" WHERE Post%1='NO'"_s.arg(post));
    if (!FDoarOferteleDinTalvik) return {};
    return IDuriDinProductie({an}, {TTipCitiri::Ferestre, TTipCitiri::Accesorii});
}

// Elements of the offer O that are not in production yet are left as well: adds them to a count over its rows.
QString TNVTalvikWathBaza::CuNetrecuteInProductie(const TFelElement& fel) {
    if (!fel.CampTotal) return {};
    // With a total of 10 in the offer and 7 rows in production this adds 3; with 12 rows it adds
    // nothing. NumaraLaPosturileFinale applies the same rule in its own code, so both have to
    // change together, or the filter and the column shown disagree.
    return u" + CASE WHEN O.%1>COUNT(*) THEN O.%1-COUNT(*) ELSE 0 END"_s.arg(QLatin1String(fel.CampTotal));
}

// The user can also filter by columns that only this list has.
QString TNVTalvikWathBaza::FiltruGridPentruAn(int an) const {
    // A WHERE clause cannot use the aliases of its SELECT, and the final columns hold only
    // placeholders at that moment. Each mention is therefore replaced by an expression that yields
    // the value the column will show.
    static const QRegularExpression coloana(u"\\bO\\.(Final[A-Z]+[0-9]+|TableYear)\\b"_s,
                                            QRegularExpression::CaseInsensitiveOption);
    QString filtru;
    qsizetype scris = 0;
    for (auto i = coloana.globalMatch(FFiltruDBGridOferte); i.hasNext();) {
        const QRegularExpressionMatch gasit = i.next();
        const QString camp = gasit.captured(1), tabel = NumeTabelDinCampFinal(camp, PrimaZi(an));
        // Copies the text between two matches unchanged; scris marks where the last match ended,
        // and the rest is added after the loop.
        filtru += FFiltruDBGridOferte.mid(scris, gasit.capturedStart() - scris);
        scris = gasit.capturedEnd();
        // For an offer without rows SUM is null, and so is the whole sum, so COALESCE returns the
        // same NENUMARAT that the column keeps. An unknown prefix gives an empty table name, which
        // has to fail TableExists_Talvik, since FelDinCampFinal is null then.
        if (camp.compare(u"TableYear"_s, Qt::CaseInsensitive) == 0)
            filtru += u"'%1'"_s.arg(an);
        else if (dm.NVConn().TableExists_Talvik(tabel))
            filtru += u"COALESCE((SELECT SUM(CASE WHEN F.Post%1='NO' THEN 1 ELSE 0 END)%2 FROM %3 F WHERE "
                      "F.IDUnicOferta=O.IDUnicOferta), %4)"_s.arg(NrPostDinCampFinal(camp))
                          .arg(CuNetrecuteInProductie(*FelDinCampFinal(camp)), tabel)
                          .arg(NENUMARAT);
        else
            filtru += QString::number(NENUMARAT);
    }
    return filtru + FFiltruDBGridOferte.mid(scris);
}

// Which offers. Texts that users type travel as parameters; the mandatory filter is the administrator's own SQL.
TNVTalvikWathBaza::TConditie TNVTalvikWathBaza::ConditiaOfertelor(const TPerioada& perioada,
                                                                  const std::vector<int>& ani) const {
    const TNVConnection& con = dm.NVConn();
    const bool dupaCiclu = UrmarireCl.SeFiltreazaDupaCicluProd(), dupaData = UrmarireCl.SeFiltreazaDupaDataProd();
    QString conditie;
    // Names and values alternate in this list. It starts with the parameters of the grid's filter,
    // which SelectulOfertelor adds to the SQL later.
    QVariantList perechi = FParametriFiltru;
    // A session without a user of the design product is not restricted by that product's rights.
    const auto areDreptul = [&](TDrept drept) {
        return con.UserNameNV.isEmpty() || UtilizatorulAreDreptul(con.UserNameNV, drept, con.RightsNV);
    };
    if (UrmarireCl.DoarComandaCurenta) {
        conditie = u"O.IDUnicOferta=:ID"_s;
        // Replaces the grid's parameters instead of adding to them, because SelectulOfertelor
        // leaves the grid's filter out for a single offer.
        perechi = {u"ID"_s, UrmarireCl.IDUnicOferta_Curent};
    } else if ((dupaCiclu || dupaData) && areDreptul(FiltreazaDupaProductie)) {
        // The time is cut off and the end is exclusive, so every hour counts: 5 May 14:30 selects
        // from 5 May 00:00 up to, but not including, 6 May 00:00. When a cycle is chosen too, the
        // cycle decides.
        const TDateTime zi = UrmarireCl.DataProductiePtFiltru.Date();
        conditie = dupaCiclu ? IDuriDinProductie(ani, {TTipCitiri::Ferestre}, u" WHERE CodCicluProd=:C"_s,
                                                 {u"C"_s, UrmarireCl.CicluProductiePtFiltru})
                             : IDuriDinProductie(ani, {TTipCitiri::Ferestre}, u" WHERE Data>=:Z1 AND Data<:Z2"_s,
                                                 {u"Z1"_s, zi, u"Z2"_s, zi + 1});
    } else {
        // CreatIn is compared with the date written as digits: 5 March 2024 becomes 20240305. When
        // DataAnComplet is set, no date is tested and the year tables alone bound the list.
        if (perioada.DataAnComplet.IsZero())
            conditie = u"O.CreatIn>="_s + FormatDateTime(u"yyyymmdd"_s, perioada.DataStart);
        if (!areDreptul(VedeOferteleTuturor)) {
            AdaugaConditieAND(conditie, u"O.CreatDe=:USR OR O.InregistratDe=:USR"_s);
            AdaugaConditieAND(conditie, con.FiltruObligOferte);
            perechi << u"USR"_s << con.UserNameNV;
        }
    }
    return {conditie, perechi};
}

// The columns of the final posts come empty: NumaraLaPosturileFinale fills them.
QStringList TNVTalvikWathBaza::ColoaneleOfertelor(const std::vector<int>& ani) const {
    QStringList coloane = {u"O.NumeFisier"_s}; // first, so that grids tell whose progress they show
    for (const QString& camp : CampuriFinale()) coloane << u"%1 AS %2"_s.arg(NENUMARAT).arg(camp);
    QStringList campuri = QString::fromLatin1(ColoaneOferta).split(' ') << u"IDUnicOferta"_s;
    QStringList tabele;
    for (int an : ani) tabele << TDataModuleTalvikClient::NumeTabelOferte(PrimaZi(an));
    // Split by the same separator that ListaCampuriSupOfCom joins with. A name already present is
    // skipped in any letter case, because a column named twice can make the wrapped SELECT of
    // several years fail.
    for (const QString& camp : ListaCampuriSupOfCom(tlOferte, tabele).split(u", "_s, Qt::SkipEmptyParts))
        if (!campuri.contains(camp, Qt::CaseInsensitive)) campuri << camp;
    for (const QString& camp : campuri) coloane << u"O."_s + camp;
    return coloane;
}

// The newest offers of each year, then of all.
QString TNVTalvikWathBaza::SelectulOfertelor(const std::vector<int>& ani, const QString& conditie) const {
    const QString coloane = ColoaneleOfertelor(ani).join(u", "_s);
    // TOP1 is empty on servers that limit rows with LIMIT at the end of the statement; the others
    // take TOP after SELECT.
    const bool sqlServer = !dm.NVConn().TOP1().isEmpty();
    const int maxim = std::max(Oferte_2_NrArticoleMax, 0);
    const QString limita = maxim > 0 && !sqlServer ? u" LIMIT %1"_s.arg(maxim) : QString();
    QStringList selecturi;
    for (int an : ani) {
        QString unde = conditie;
        // Both conditions are formed anew for each year, since they name that year's production
        // tables. The current offer is shown whatever the filters say.
        if (!UrmarireCl.DoarComandaCurenta) {
            AdaugaConditieAND(unde, FiltruGridPentruAn(an));
            AdaugaConditieAND(unde, OferteDinTalvik(an));
        }
        QString sql = u"SELECT "_s;
        if (sqlServer && maxim > 0) sql += u"TOP (%1) "_s.arg(maxim);
        sql += coloane +
               u", '%1' AS TableYear\r\nFROM %2 O"_s.arg(an).arg(TDataModuleTalvikClient::NumeTabelOferte(PrimaZi(an)));
        if (!unde.isEmpty()) sql += u"\r\nWHERE ("_s + unde + ')';
        // Within one year the order decides which rows survive the limit. Without a limit it is
        // left out, as SQL Server refuses ORDER BY in a derived table that has no TOP.
        if (maxim > 0) sql += u"\r\nORDER BY O.IDUnicOferta DESC"_s + limita;
        selecturi << sql;
    }
    if (selecturi.size() == 1)
        return maxim > 0 ? selecturi.first() : selecturi.first() + u"\r\nORDER BY O.IDUnicOferta DESC"_s;
    // Wrapping lets each part keep its own order and limit inside the UNION ALL. The aliases T0,
    // T1 and so on are there because servers demand a name for a derived table.
    for (int i = 0; i < selecturi.size(); ++i) selecturi[i] = u"SELECT * FROM (%1) T%2"_s.arg(selecturi[i]).arg(i);
    return selecturi.join(u"\r\nUNION ALL\r\n"_s) + u"\r\nORDER BY IDUnicOferta DESC"_s + limita;
}

void TNVTalvikWathBaza::CitesteOfertele() {
    const TPerioada perioada = PerioadaListei();
    std::vector<int> ani; // the newest first
    for (int an = perioada.AnEnd; an >= perioada.AnStart; --an)
        if (dm.NVConn().TableExists_DL(TDataModuleTalvikClient::NumeTabelOferte(PrimaZi(an)))) ani.push_back(an);
    if (ani.empty()) {
        // Without a filter by production this is a new year that has no offer yet: the rows stay.
        if (UrmarireCl.SeFiltreazaDupaCicluProd() || UrmarireCl.SeFiltreazaDupaDataProd()) uqOferte->Close();
        return;
    }
    // Condition and SQL are complete before the query is closed, so an error while forming them
    // leaves the old rows on the screen.
    const TConditie conditie = ConditiaOfertelor(perioada, ani);
    const QString sql = SelectulOfertelor(ani, conditie.SQL);

    // Kept aside, because the new rows may lack a column of the old order and the query is opened
    // without one.
    const QString ordine = uqOferte->IndexFieldNames();
    uqOferte->Close();
    uqOferte->SetFiltered(false);
    uqOferte->SetIndexFieldNames({});
    uqOferte->Open(sql, conditie.Parametri);
    // Constants in a SELECT may arrive as read-only fields, and the counts could not be written.
    // The counting also comes before the order is set, so that no row moves while its sort column
    // changes.
    for (const QString& camp : CampuriFinale()) uqOferte->FieldByName(camp).SetReadOnly(false);
    NumaraLaPosturileFinale(ani);
    // The order that the user has chosen, as long as its columns are there.
    const QStringList campuriOrdine = ordine.split(';', Qt::SkipEmptyParts);
    // One missing column drops the whole order. An empty order passes the test and sets an empty
    // one again.
    if (std::all_of(campuriOrdine.begin(), campuriOrdine.end(),
                    [this](const QString& camp) { return uqOferte->FindField(camp); }))
        uqOferte->SetIndexFieldNames(ordine);
}

// One statement for each kind and year counts at all posts: an offer without a row there has no such elements.
void TNVTalvikWathBaza::NumaraLaPosturileFinale(const std::vector<int>& ani) {
    // Ties each id to its row and groups the ids by year, so that the counts, which arrive in no
    // particular order, find their rows without a search.
    QHash<QString, TBookmark> randuri;
    std::map<int, QStringList> iduri;
    const int campID = uqOferte->FieldByName(u"IDUnicOferta"_s).Index();
    const int campAn = uqOferte->FieldByName(u"TableYear"_s).Index();
    for (TBookmark b : uqOferte->VisibleRows()) {
        const TRowView rand = uqOferte->Row(b);
        const QString id = rand.AsString(campID);
        randuri[id] = b;
        iduri[rand.AsString(campAn).toInt()] << id;
    }
    for (const TFelElement& fel : Feluri) {
        const QList<int> posturi = PosturiFinale(fel);
        if (posturi.isEmpty()) continue;
        std::vector<TField*> campuri;
        QString sume;
        for (int nr : posturi) {
            campuri.push_back(&uqOferte->FieldByName(QLatin1String(fel.Prefix) + QString::number(nr)));
            // The sums follow the order of campuri and are read by position: field 0 is the id, 1
            // the number of rows, and from 2 on one sum for each post.
            sume += u", SUM(CASE WHEN Post%1='NO' THEN 1 ELSE 0 END) AS N%1"_s.arg(nr);
        }
        for (int an : ani) {
            const QString tabel = dm.NumeTabelDinTip(fel.Tip, PrimaZi(an));
            // Offers of a year without a production table, like those without a row in it, keep
            // NENUMARAT.
            if (iduri[an].isEmpty() || !dm.NVConn().TableExists_Talvik(tabel)) continue;
            TSqlQuery uq(&dm.NVConn().ucDL());
            uq.SetSQLText(u"SELECT IDUnicOferta, COUNT(*)%1\r\nFROM %2\r\nWHERE %3\r\nGROUP BY IDUnicOferta"_s.arg(
                sume, tabel, FiltruIDUnicOfertaDinLista(iduri[an], MaximInLista)));
            for (uq.Open(); !uq.Eof(); uq.Next()) {
                const auto rand = randuri.constFind(uq.Fields(0).AsString());
                // A server that ignores letter case may return an id spelled differently from the
                // one in the list; such a row is passed over.
                if (rand == randuri.constEnd()) continue;
                uqOferte->GotoBookmark(*rand);
                // With a total of 12, 9 rows in production and 2 of them open at a post, 3 are not
                // in production yet and the post shows 5. A kind without a total column adds
                // nothing.
                const int total = fel.CampTotal ? ValoareCampInt(*uqOferte, QLatin1String(fel.CampTotal)) : 0;
                const int netrecute = std::max(total - uq.Fields(1).AsInteger(), 0); // in production
                uqOferte->Edit();
                for (std::size_t i = 0; i < campuri.size(); ++i)
                    campuri[i]->SetAsInteger(uq.Fields(int(i) + 2).AsInteger() + netrecute);
                uqOferte->Post();
            }
        }
    }
    // The cursor was left on the last offer counted. Refresh_2 moves it on to the offer that was
    // current before.
    uqOferte->First();
}
