// The three kinds of elements are handled alike; FFeluri holds what differs.
#include "production/mobileserver/DispLivBaza.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/DataSetInExcel.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/service/Service.h"
#include "platform/sql/SqlConnection.h"
#include "production/clientcore/TitluriColoane.h"
#include "production/mobileserver/OferteLivrare.h"
#include "production/mobileserver/Produse.h"

#include <QScopeGuard>

namespace GestMobSrv {
namespace {

// The first right unlocks delivered dispositions in EditareBlocata, VerificaMutarea and
// ConditieMutabile; the second lets DeschideTabele list the dispositions that other users created.
constexpr int DreptModificaLivrate = 0, DreptVedeToate = 27;
// Used three times: as the declared size of the field, as the length of the placeholder in
// Deschide's SELECT and as the cut in CalculeazaUltimaScanare. The three have to agree, or a
// computed text would not fit its column.
constexpr int LungimeUltimaScanare = 75;
const QString UltimaScanare = u"UltimaScanare"_s;
// Windows and accessories need both columns to find one row. ValoriCheie looks for ":name" in this
// text to decide which parameters to supply, so a new key column must be added to its list too.
const QString CheieElement = u"IDUnicOferta=:IDUnicOferta AND CodUnicElement=:CodUnicElement"_s;

} // namespace

// Wires the flow of the class: a scroll in uqOferte reopens the element queries, and posting an
// element passes through uqElementeBeforePost, which checks the move and writes the UPDATE.
// FFeluri refers to the queries and Checked flags of this same object, so a changed flag counts at
// once without rebuilding the array.
TDispLivBaza::TDispLivBaza(TDataModuleTalvikClient& dmTalvikC)
    : FdmTalvikC(dmTalvikC), FFeluri{{{uqFer,
                                       FerestreChecked,
                                       &TDataModuleTalvikClient::NumeTabelFerestre,
                                       u"RastelLivrare, IDUnicOferta, CodUnicElement"_s,
                                       CheieElement,
                                       {},
                                       u"Tamplarie"_s},
                                      {uqAcc, AccesoriiChecked, &TDataModuleTalvikClient::NumeTabelAccesorii,
                                       u"IDUnicOferta, CodUnicElement"_s, CheieElement, NemontatPeFereastra,
                                       u"Accesorii"_s},
                                      {uqTerm, TermopaneChecked, &TDataModuleTalvikClient::NumeTabelTermopane,
                                       u"IDUnicOferta, CodUnicElement, CodBare"_s, u"CodBare=:CodBare"_s,
                                       NemontatPeFereastra, u"Termopan"_s}}} {
    for (TSqlQuery* uq : {&uqDispLiv, &uqOferte, &uqFer, &uqAcc, &uqTerm, &FuqPosturi})
        uq->SetConnection(&dmTalvikC.NVConn().ucDL());
    uqDispLiv.SetKeyFields(u"Numar"_s);
    uqOferte.AfterScroll = [this](TDataSet&) { DeschideElementele(); };
    for (const TFelElement& fel : FFeluri) {
        fel.Uq.SetFieldType(UltimaScanare, ftWideString, LungimeUltimaScanare);
        // The handler keeps a reference to fel, which holds because FFeluri is a constant member
        // array and its entries never move while the queries exist.
        fel.Uq.BeforePost = [this, &fel](TDataSet&) { uqElementeBeforePost(fel); };
    }
}

TDispLivBaza::~TDispLivBaza() {
    try {
        // Edits still open when the object goes away are stored here. VerificaMutarea may refuse
        // one by throwing, and no exception may leave a destructor, so it ends in a report.
        ExecutaPost();
    } catch (const Exception& e) {
        ReportCrash(e);
    }
}

// ---- Dispositions ------------------------------------------------------------------------------------------------------

bool TDispLivBaza::AreDreptul(int drept) const {
    return ::AreDreptul(FdmTalvikC.NVConn().UserNameNV, drept, FdmTalvikC.NVConn().RightsNV);
}

void TDispLivBaza::DeschideTabele() {
    const TNVConnection& con = FdmTalvikC.NVConn();
    // The posts stay open for the object's lifetime because CalculeazaUltimaScanare looks up their
    // names for each scanned element.
    FuqPosturi.Open(u"SELECT * FROM "_s + con.TblNames().Posturi);
    // The limit goes into the SQL as eight bare digits, for instance 20240315 when today is 15
    // March 2025.
    QString conditie = u"CreatIn>"_s + FormatDateTime(u"yyyymmdd"_s, TDateTime::Now().AddMonths(-12));
    if (con.UserNameNV != UtilizatorLivrare && !AreDreptul(DreptVedeToate)) conditie += u" AND CreatDe=:UN"_s;
    uqDispLiv.Open(u"SELECT * FROM %1 WHERE %2 ORDER BY Numar DESC"_s.arg(con.TblNames().DispLivrare, conditie),
                   {u"UN"_s, con.UserNameNV});
}

int TDispLivBaza::NrDispLiv() const { return ValoareCampInt(uqDispLiv, u"Numar"_s); }

bool TDispLivBaza::EditareBlocata() const {
    // A user with the right gets the answer without a query. For the others a disposition that no
    // longer exists counts as not blocked.
    if (AreDreptul(DreptModificaLivrate)) return false;
    return EsteLivrata(NrDispLiv()).value_or(false);
}

// Read anew: handhelds may have delivered it since the list was read.
std::optional<bool> TDispLivBaza::EsteLivrata(int dispozitie) const {
    const TNVConnection& con = FdmTalvikC.NVConn();
    TSqlQuery uq(&con.ucDL());
    // Livrat counts as delivered as soon as it holds a value, whatever that value is. A missing
    // row gives nullopt, which VerificaMutarea reports differently from a delivered one.
    uq.Open(u"SELECT Livrat FROM %1 WHERE Numar=:N"_s.arg(con.TblNames().DispLivrare), {u"N"_s, dispozitie});
    return uq.IsEmpty() ? std::nullopt : std::optional(!uq.Fields(0).IsNull());
}

// ---- Orders ------------------------------------------------------------------------------------------------------------

void TDispLivBaza::SetPerioada(const QString& perioada) {
    FPerioada = perioada;
    RefreshComplet();
}

void TDispLivBaza::SetFaraDispLivrare(bool v) {
    FFaraDispLivrare = v;
    RefreshComplet();
}

void TDispLivBaza::SetDoarDispCurenta(bool v) {
    FDoarDispCurenta = v;
    RefreshComplet();
}

// The newest first; none for a text that is no period.
std::vector<TDateTime> TDispLivBaza::AniiPerioadei(const TPerioada& perioada) const {
    std::vector<TDateTime> ani;
    // A period from 2023 to 2025 gives 1 January of 2025, 2024 and 2023. The dates only stand for
    // their years, since the tables are chosen by year.
    if (!perioada.DataStart.IsZero())
        for (int an = perioada.AnEnd; an >= perioada.AnStart; --an) ani.push_back(TDateTime::FromDate(an, 1, 1));
    return ani;
}

// Rebuilds the list of orders from the period and the two switches. The elements are not opened
// here; that is left to the AfterScroll handler of uqOferte.
void TDispLivBaza::RefreshComplet() {
    // Comes first because the edits belong to queries that are closed in the next step.
    ExecutaPost();
    for (TSqlQuery* uq : {&uqFer, &uqAcc, &uqTerm, &uqOferte}) uq->Close();
    uqOferte.SetSQLText({});
    const TPerioada perioada = FdmTalvikC.Perioada(FPerioada);
    // Each year adds its own part to the SQL emptied above. The disposition number is 0 when the
    // list is not limited to the current one.
    for (const TDateTime an : AniiPerioadei(perioada))
        AdaugaSQLOferteLivrare(FdmTalvikC, uqOferte, an,
                               {.FaraDispLivrare = FFaraDispLivrare,
                                .NrDispLivrare = FDoarDispCurenta ? NrDispLiv() : 0,
                                .DataStart = perioada.DataStart,
                                .Tara = Tara,
                                .NumeFisier = NumeFisier});
    // When no year was added, the query stays closed. AreOferta then answers no, and the
    // operations on the selected order do nothing.
    if (!uqOferte.SQL().IsEmpty()) uqOferte.Open();
}

// The methods that name the yearly tables take a date, so the year in AnOferta becomes its 1
// January: 2024 gives 2024-01-01.
TDateTime TDispLivBaza::AnulOfertei() const {
    return TDateTime::FromDate(ValoareCampInt(uqOferte, u"AnOferta"_s), 1, 1);
}
QString TDispLivBaza::TabelulOfertei(const TFelElement& fel) const { return (FdmTalvikC.*fel.Tabel)(AnulOfertei()); }
// Returned by value, so callers can append more name and value pairs with << and change nothing
// shared.
QVariantList TDispLivBaza::CheiaOfertei() const { return {u"ID"_s, ValoareCampText(uqOferte, u"IDUnicOferta"_s)}; }

// ---- Elements ----------------------------------------------------------------------------------------------------------

void TDispLivBaza::ExecutaPost() {
    for (const TFelElement& fel : FFeluri) PostDacaEditare(fel.Uq);
}

void TDispLivBaza::DeschideElementele() {
    ExecutaPost();
    // All three are closed before any is opened, and they stay closed without a selected order, so
    // the elements of the previous order do not linger.
    for (const TFelElement& fel : FFeluri) fel.Uq.Close();
    if (AreOferta())
        for (const TFelElement& fel : FFeluri) Deschide(fel);
}

// Reads one kind of element for the selected order and fills in its last scan. The order of the
// columns matters: UltimaScanare comes after the kind's own columns, and behind it stand only the
// dates Post1Data, Post2Data and so on, which CalculeazaUltimaScanare finds by position.
void TDispLivBaza::Deschide(const TFelElement& fel) {
    // The dashes fill the column to its full length. CalculeazaUltimaScanare overwrites them,
    // except in rows without any scan, which keep them.
    QString coloane = u"Denumire, NrDispLivrare, Locatie, Pachet, %1, '%2' AS %3"_s.arg(
        fel.Coloane, QString(LungimeUltimaScanare, u'-'), UltimaScanare);
    for (int post = 1; post <= FdmTalvikC.NVConn().NrMaxPosturi(); ++post)
        coloane +=
            u", CASE WHEN Post%1='NO' THEN NULL ELSE Post%1Data END AS Post%1Data"_s.arg(post); // 'NO': cancelled
    QString conditii = u"IDUnicOferta=:ID"_s;
    // The same two switches narrow the orders in RefreshComplet, so the elements shown match the
    // reason why their order is listed.
    if (FFaraDispLivrare) AdaugaConditieSQL(conditii, FaraDispozitie);
    if (FDoarDispCurenta) AdaugaConditieSQL(conditii, u"NrDispLivrare=%1"_s.arg(NrDispLiv()));
    AdaugaConditieSQL(conditii, fel.Conditie);
    // In a fixed order: PostgreSQL would move a row to the end each time it is changed.
    const QString ordine = &fel.Uq == &uqTerm ? u"CodBare"_s : u"CodUnicElement"_s;
    // The query remembers its table because an edit may be posted after uqOferte has already
    // scrolled to another order, perhaps of another year. VerificaMutarea and uqElementeBeforePost
    // therefore read UpdatingTable and do not ask TabelulOfertei.
    fel.Uq.SetUpdatingTable(TabelulOfertei(fel));
    fel.Uq.Open(u"SELECT %1 FROM %2 WHERE %3 ORDER BY %4"_s.arg(coloane, TabelulOfertei(fel), conditii, ordine),
                CheiaOfertei());

    fel.Uq.FieldByName(UltimaScanare).SetReadOnly(false);
    // The computed texts are meant for the client's copy only, since UltimaScanare is no column of
    // the table. The guard below switches back even when the computation throws, so that later
    // edits by the user reach the server again.
    fel.Uq.SetLocalUpdates(true);
    const auto iarPeServer = qScopeGuard([&] { fel.Uq.SetLocalUpdates(false); });
    CalculeazaUltimaScanare(fel.Uq);
}

void TDispLivBaza::CalculeazaUltimaScanare(TSqlQuery& uq) {
    TField& text = uq.FieldByName(UltimaScanare);
    // With 14 fields and the text at index 8 there are 14 - 8 - 1 = 5 posts, whose dates have the
    // indexes 9 to 13. A column added behind the dates would be taken for another post.
    const int nrPosturi = uq.FieldCount() - text.Index() - 1; // their dates stand behind it
    const QString format = FormatSettings().ShortDateFormat + u' ' + FormatSettings().LongTimeFormat;
    for (uq.First(); !uq.Eof(); uq.Next()) {
        TDateTime ultima;
        int ultimulPost = 0;
        // Only a strictly later date replaces the one found, so on a tie the lower post wins:
        // 10:00, 12:00 and 12:00 at the posts 1, 2 and 3 give post 2.
        for (int post = 1; post <= nrPosturi; ++post)
            if (const TDateTime data = uq.Fields(text.Index() + post).AsDateTime(); data > ultima)
                std::tie(ultima, ultimulPost) = std::pair(data, post);
        // No post has a date, so the row keeps its dashes.
        if (ultimulPost == 0) continue;
        // A post number that is not among the posts leaves the date alone, without a name in
        // front.
        const QString post =
            FuqPosturi.Locate(u"Cod"_s, ultimulPost) ? ValoareCampText(FuqPosturi, u"Nume"_s) + u" - "_s : QString();
        uq.Edit();
        text.SetAsString((post + FormatDateTime(format, ultima)).left(LungimeUltimaScanare));
        uq.Post();
    }
    // The loop ends behind the last row, so the cursor goes back for whoever shows the elements.
    uq.First();
}

// Supplies just the parameters that the kind's key names: for a glass unit the pair CodBare, for a
// window IDUnicOferta and CodUnicElement. The values come from the given row and not from the
// selected order, which may have changed since.
QVariantList TDispLivBaza::ValoriCheie(const TFelElement& fel, const TDataSet& rand) {
    QVariantList valori;
    for (const QString& coloana : {u"IDUnicOferta"_s, u"CodUnicElement"_s, u"CodBare"_s})
        if (fel.Cheie.contains(u':' + coloana)) valori << coloana << rand.FieldByName(coloana).Value();
    return valori;
}

// Delivered products stay with their disposition. A user with the right takes them out, but only there.
QString TDispLivBaza::ConditieMutabile() const {
    const QString conditie = u"DataLivrare IS NULL OR "_s + FaraDispozitie;
    return AreDreptul(DreptModificaLivrate) ? conditie + u" OR NrDispLivrare=%1"_s.arg(NrDispLiv()) : conditie;
}

void TDispLivBaza::VerificaMutarea(const TFelElement& fel) {
    const TField& numar = fel.Uq.FieldByName(u"NrDispLivrare"_s);
    // Edits of other columns, such as Pachet, need no check and cost no query.
    if (numar.Value() == numar.OldValue()) return;
    const auto refuza = [this](const QString& mesaj, int dispozitie) {
        throw EMesajUtilizator(FdmTalvikC.Mesaj(mesaj).arg(dispozitie));
    };
    TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
    // Asks the server and not the row in memory, because the element may have been delivered since
    // it was read. The condition is negated, so a row comes back only when the element must stay,
    // and it brings the number for the message.
    uq.Open(u"SELECT NrDispLivrare FROM %1 WHERE %2 AND NOT (%3)"_s.arg(fel.Uq.UpdatingTable(), fel.Cheie,
                                                                        ConditieMutabile()),
            ValoriCheie(fel, fel.Uq));
    if (!uq.IsEmpty()) refuza(u"Produsul este livrat cu dispoziția %1."_s, uq.Fields(0).AsInteger());

    const int noua = numar.AsInteger();
    // 0 means that the element leaves its disposition, so there is no target to check or reopen.
    if (noua == 0) return;
    const std::optional<bool> livrata = EsteLivrata(noua);
    // refuza throws, so the next line reads livrata only when it has a value.
    if (!livrata) refuza(u"Dispoziția de livrare %1 nu există."_s, noua);
    if (*livrata && !AreDreptul(DreptModificaLivrate)) refuza(u"Dispoziția de livrare %1 este livrată."_s, noua);
    // Stands behind all the checks, so a refused move leaves the target disposition as it was.
    RedeschideLivrarea(noua);
}

// Prepares the statement that stores one edited element. It names only the changed columns, so
// what others wrote meanwhile into the rest of the row is not overwritten. A new Pachet on a glass
// unit gives "SET Pachet=:Pachet WHERE CodBare=:CodBare".
void TDispLivBaza::uqElementeBeforePost(const TFelElement& fel) {
    VerificaMutarea(fel);
    QStringList atribuiri;
    // UltimaScanare is skipped because it exists only in the result of the SELECT and the table
    // has no such column.
    for (int i = 0; i < fel.Uq.FieldCount(); ++i)
        if (const TField& camp = fel.Uq.Fields(i);
            camp.Value() != camp.OldValue() && !SameName(camp.FieldName(), UltimaScanare))
            atribuiri << camp.FieldName() + u"=:"_s + camp.FieldName();
    if (const TField& numar = fel.Uq.FieldByName(u"NrDispLivrare"_s); numar.Value() != numar.OldValue()) {
        // Must run while the stored row still has its DataLivrare, since DescarcaLivrate picks the
        // rows by it. The UPDATE below then clears the date.
        DescarcaLivrate(fel, {fel.Uq.UpdatingTable(), fel.Cheie, ValoriCheie(fel, fel.Uq)});
        atribuiri << u"DataLivrare=NULL"_s;
    }
    // When nothing but UltimaScanare differs, as after computing the last scans, there is no
    // column to set and the statement stays empty.
    fel.Uq.SetSQLUpdate(atribuiri.isEmpty() ? QString()
                                            : u"UPDATE %1 SET %2 WHERE %3"_s.arg(fel.Uq.UpdatingTable(),
                                                                                 atribuiri.join(u", "_s), fel.Cheie));
}

// ---- Including ---------------------------------------------------------------------------------------------------------

void TDispLivBaza::InclExclOfertaSelInLivrare(TInclExclToataOf inclExcl) {
    // Running edits are stored before the rows are changed in the tables, and a refused edit stops
    // the operation here.
    ExecutaPost();
    if (EditareBlocata() || !AreOferta()) return;
    SeteazaDispLivOfertaSel(inclExcl);
    // The tables were changed behind the open queries, so the elements are read again.
    DeschideElementele();
}

// Puts the selected order's checked kinds into the current disposition or takes them out, in one
// transaction with the order's summary text. It neither checks whether editing is blocked nor
// rereads the elements; both are left to the callers.
void TDispLivBaza::SeteazaDispLivOfertaSel(TInclExclToataOf inclExcl) {
    const QString numar = inclExcl == Include ? QString::number(NrDispLiv()) : u"NULL"_s;
    TranzactieLaRand(FdmTalvikC, [&] {
        // Starts at zero inside the block, so the count stays right even if the block is run more
        // than once.
        int mutate = 0;
        for (const TFelElement& fel : FFeluri) {
            if (!fel.Checked) continue;
            // Picks only rows that really change. Including into 12 takes elements without a
            // number (0<>12) and leaves those already on 12 with their delivery date; excluding
            // compares with 0 and so skips elements that have no disposition.
            const TRandElement deMutat{TabelulOfertei(fel),
                                       u"IDUnicOferta=:ID AND COALESCE(NrDispLivrare, 0)<>%1 AND (%2)"_s.arg(
                                           inclExcl == Include ? numar : u"0"_s, ConditieMutabile()),
                                       CheiaOfertei()};
            // Has to precede the write, which clears the DataLivrare that DescarcaLivrate searches
            // by and changes the number that the condition tests.
            DescarcaLivrate(fel, deMutat);
            mutate += Scrie(FdmTalvikC, deMutat, {u"NrDispLivrare=%1, DataLivrare=NULL"_s.arg(numar), {}});
        }
        // Including an order that is already complete in the disposition moves nothing and so does
        // not reopen a delivered one.
        if (inclExcl == Include && mutate > 0) RedeschideLivrarea(NrDispLiv());
        ActualizeazaDispLivOferta();
    });
}

// A disposition that gets more to load is no longer delivered.
void TDispLivBaza::RedeschideLivrarea(int dispozitie) {
    const TNVConnection& con = FdmTalvikC.NVConn();
    // The test on Livrat keeps a disposition that is already open from being written again.
    con.ucDL().Execute(
        u"UPDATE %1 SET Livrat=NULL WHERE Numar=:N AND Livrat IS NOT NULL"_s.arg(con.TblNames().DispLivrare),
        {u"N"_s, dispozitie});
}

// The design product shows an order's dispositions from this text.
void TDispLivBaza::ActualizeazaDispLivOferta() {
    TSqlConnection& con = FdmTalvikC.NVConn().ucDL();
    QStringList parti, numere;
    // All kinds are read, whether checked or not, because the text describes the whole order.
    // UNION drops duplicates: windows on 12 and accessories on 12 and 15 give each number once.
    for (const TFelElement& fel : FFeluri)
        parti << u"SELECT NrDispLivrare FROM %1 WHERE IDUnicOferta=:ID"_s.arg(TabelulOfertei(fel));
    TSqlQuery uq(&con);
    for (uq.Open(parti.join(u" UNION "_s), CheiaOfertei()); !uq.Eof(); uq.Next()) numere << uq.Fields(0).AsString();
    con.Execute(
        u"UPDATE %1 SET NrDispLivrare=:N WHERE IDUnicOferta=:ID"_s.arg(FdmTalvikC.NumeTabelOferte(AnulOfertei())),
        CheiaOfertei() << u"N"_s << u""_s + numere.join(u", "_s));
}

QString TDispLivBaza::IncludeComenziDupaCodIntern(const QStringList& listaCodIntern) {
    return IncludeComenzi(listaCodIntern, u"CodIntern"_s, FdmTalvikC.TS().rsNuExistaCodulInternX);
}

QString TDispLivBaza::IncludeComenziDupaCodUnicOferta(const QStringList& listaCodUnicOf) {
    return IncludeComenzi(listaCodUnicOf, u"CodUnicOferta"_s, FdmTalvikC.TS().rsNuExistaCodulUnicDeOfertaX);
}

// Includes the orders one by one, each in its own transaction, so an unknown code does not undo
// those before it. Locate moves the selection in uqOferte, which therefore stays on the last order
// found.
QString TDispLivBaza::IncludeComenzi(const QStringList& coduri, const QString& coloana, const QString& mesajNegasit) {
    if (EditareBlocata()) return {};
    QString mesaje;
    for (const QString& linie : coduri) {
        const QString cod = TrimText(linie).toString();
        if (cod.isEmpty()) continue;
        if (uqOferte.Active() && uqOferte.Locate(coloana, cod))
            SeteazaDispLivOfertaSel(Include);
        else
            mesaje += FormateazaMesaj(mesajNegasit, {cod}) + RandNou;
    }
    // The elements of the last order found were read before its change, so they are read once
    // more.
    DeschideElementele();
    return mesaje;
}

// ---- Delivered orders, boxes -------------------------------------------------------------------------------------------

void TDispLivBaza::MarcheazaOfertaSelCaFiindLivrata() {
    if (!AreOferta()) return;
    const TNVConnection& con = FdmTalvikC.NVConn();
    // Marks all kinds, whatever the check boxes say, and within one transaction, so the order does
    // not end up half delivered.
    TranzactieLaRand(FdmTalvikC, [&] {
        for (const TFelElement& fel : FFeluri)
            con.ucDL().Execute(
                u"UPDATE %1 SET DataLivrare=%2 WHERE IDUnicOferta=:ID"_s.arg(TabelulOfertei(fel), con.SQL_NOW()),
                CheiaOfertei());
    });
    // A delivered order drops out of the list, so the orders are read anew and not just the
    // elements.
    RefreshComplet();
}

// A delivered order is in no list, so it is looked for in the tables themselves.
void TDispLivBaza::MarcheazaOfertaCaNelivrata(const QString& codIntern) {
    TNVConnection& con = FdmTalvikC.NVConn();
    const QString cod = TrimText(codIntern).toString();
    int elemente = 0;
    TranzactieLaRand(FdmTalvikC, [&] {
        elemente = 0;
        TSqlQuery oferte(&con.ucDL());
        for (const TDateTime an : AniiPerioadei(FdmTalvikC.Perioada(FPerioada))) {
            const QString tabelOferte = FdmTalvikC.NumeTabelOferte(an);
            // Years of the period whose tables do not exist are passed over.
            if (!con.TableExists_DL(tabelOferte) || !con.TableExists_Talvik(FdmTalvikC.NumeTabelFerestre(an))) continue;
            // The second test keeps an empty input from matching all the orders that have no
            // internal code.
            oferte.Open(u"SELECT IDUnicOferta FROM %1 WHERE CodIntern=:C AND CodIntern<>''"_s.arg(tabelOferte),
                        {u"C"_s, cod});
            for (; !oferte.Eof(); oferte.Next())
                for (const TFelElement& fel : FFeluri) {
                    const TRandElement oferta{
                        (FdmTalvikC.*fel.Tabel)(an), u"IDUnicOferta=:ID"_s, {u"ID"_s, oferte.Fields(0).Value()}};
                    // Comes before the date is cleared, because only rows that still have one are
                    // unloaded.
                    DescarcaLivrate(fel, oferta);
                    elemente += Scrie(FdmTalvikC, oferta, {u"DataLivrare=NULL"_s, {}});
                }
        }
    });
    // What counts is the number of element rows written, so an order without elements is reported
    // like an unknown code.
    if (elemente == 0) throw EMesajUtilizator(FormateazaMesaj(FdmTalvikC.TS().rsNuExistaCodulInternX, {cod}));
    RefreshComplet();
}

// Delivered products that are to be delivered again leave their truck, or they would count as loaded at once. They leave
// their delivery package too, whose label is used again for other deliveries. What waits on a truck stays there.
void TDispLivBaza::DescarcaLivrate(const TFelElement& fel, const TRandElement& randuri) {
    const TNVConnection& con = FdmTalvikC.NVConn();
    TSqlQuery livrate(&con.ucDL());
    // Two kinds of location count as loaded: those that begin with DPK and the transport codes of
    // the dispositions. Empty transport codes are left out, or elements with an empty location
    // would match them.
    livrate.Open(u"SELECT * FROM %1 WHERE %2 AND DataLivrare IS NOT NULL AND (Locatie LIKE 'DPK%' OR Locatie IN "
                 "(SELECT CodTransport FROM %3 WHERE CodTransport<>''))"_s.arg(randuri.TableN, randuri.CondSQL,
                                                                               con.TblNames().DispLivrare),
                 randuri.Valori);
    for (; !livrate.Eof(); livrate.Next()) {
        TAtribuiri atribuiri = InLocatie(FdmTalvikC, {}, livrate);
        // A Pachet that is no delivery package stays as it is.
        if (EsteCodPachetLivrare(ValoareCampText(livrate, u"Pachet"_s))) atribuiri.Si(u"Pachet"_s, u""_s);
        // A handheld may have put it elsewhere since it was read.
        Scrie(FdmTalvikC,
              {randuri.TableN, fel.Cheie + u" AND Locatie=:kLocatie"_s,
               ValoriCheie(fel, livrate) << u"kLocatie"_s << ValoareCampText(livrate, u"Locatie"_s)},
              atribuiri);
    }
}

void TDispLivBaza::StergeCutiaCuDiverseAccLaOfertaSel(TNrCutieDiverseComp nrCutie) {
    using enum TNrCutieDiverseComp;
    // Checked before the selection, so a wrong value is reported even when no order is selected.
    if (nrCutie != Cutie1 && nrCutie != Cutie2)
        throw Exception(u"StergeCutiaCuDiverseAccLaOfertaSel - NrCutie invalid"_s);
    if (!AreOferta()) return;
    const QString tabel = FdmTalvikC.NumeTabelAccesorii(AnulOfertei());
    // The boxes are ordinary rows of the accessories table, told apart by CodUnicElement: 600000
    // for Cutie1 and 600001 for Cutie2.
    if (FdmTalvikC.NVConn().TableExists_Talvik(tabel, true))
        FdmTalvikC.NVConn().ucDL().Execute(u"DELETE FROM %1 WHERE IDUnicOferta=:ID AND CodUnicElement=:CU"_s.arg(tabel),
                                           CheiaOfertei() << u"CU"_s << (nrCutie == Cutie1 ? 600000 : 600001));
    DeschideElementele();
}

// ---- Export ------------------------------------------------------------------------------------------------------------

namespace {

// The fields bear the names that the export's queries use. IDUnicOferta and TableOf are missing
// here because they serve only to find an element's order.
void CreeazaTabelExport(TKSClientDataSet& cds) {
    cds.FieldDefs().Add(u"NrDispLivrare"_s, ftInteger);
    for (const auto& [camp, marime] : {std::pair(u"CodIntern"_s, 50),
                                       {u"NumeFisier"_s, 200},
                                       {u"Denumire"_s, 100},
                                       {u"Tip"_s, 20},
                                       {u"Locatie"_s, 20},
                                       {u"Pachet"_s, 20}})
        cds.FieldDefs().Add(camp, ftWideString, marime);
    cds.CreateDataSet();
}

// The orders that the elements belong to, each from the table that its element names.
void DeschideOferteleElementelor(TSqlQuery& oferte, TDataSet& elemente) {
    std::map<QString, QStringList> dinTabel;
    // The references follow the cursor, so in the loop they yield the values of the current row.
    const TField &tabel = elemente.FieldByName(u"TableOf"_s), &id = elemente.FieldByName(u"IDUnicOferta"_s);
    for (elemente.First(); !elemente.Eof(); elemente.Next()) dinTabel[tabel.AsString()] << id.AsString();
    QStringList parti;
    QVariantList parametri;
    for (auto& [nume, coduri] : dinTabel) {
        coduri.removeDuplicates();
        parti << u"SELECT IDUnicOferta, CodIntern, NumeFisier FROM %1 WHERE %2"_s.arg(
            nume, ConditieOferte(coduri, nume, parametri));
    }
    oferte.Open(parti.join(u" UNION ALL "_s), parametri);
}

} // namespace

QString TDispLivBaza::ExportXLSPerElement(QIODevice& iesire) {
    TNVConnection& con = FdmTalvikC.NVConn();
    QStringList parti;
    const TDateTime azi = FdmTalvikC.DataDePeServer();
    // Looks in the tables of this year and the last by the server's date: on 10 March 2025 those
    // of 2025 and 2024.
    for (const TDateTime an : {azi, azi.AddMonths(-12)})
        for (const TFelElement& fel : FFeluri)
            if (fel.Checked && con.TableExists_Talvik(FdmTalvikC.NumeTabelFerestre(an)))
                parti << u"SELECT IDUnicOferta, Denumire, Locatie, Pachet, '%1' AS Tip, '%2' AS TableOf FROM %3 WHERE "
                         "NrDispLivrare=:N"_s.arg(fel.Tip, FdmTalvikC.NumeTabelOferte(an), (FdmTalvikC.*fel.Tabel)(an));
    // Nothing has been written to iesire when the function returns an empty name, here or below.
    if (parti.isEmpty()) return {};
    TSqlQuery elemente(&con.ucDL()), oferte(&con.ucDL());
    // Keeps the elements of one order together and sorts them by name, across kinds and years.
    elemente.SetIndexFieldNames(u"IDUnicOferta;Denumire"_s);
    elemente.Open(parti.join(u" UNION ALL "_s), {u"N"_s, NrDispLiv()});
    if (elemente.IsEmpty()) return {};
    DeschideOferteleElementelor(oferte, elemente);

    TKSClientDataSet cds;
    CreeazaTabelExport(cds);
    for (elemente.First(); !elemente.Eof(); elemente.Next()) {
        TPerechi valori{{u"NrDispLivrare"_s, NrDispLiv()}};
        // When the order is not found, the element is still exported, with its disposition number
        // but without CodIntern and NumeFisier.
        if (oferte.Locate(u"IDUnicOferta"_s, elemente.Fields(0).Value()))
            for (const TField* camp : {&oferte.Fields(1), &oferte.Fields(2)})
                valori.push_back({camp->FieldName(), camp->Value()});
        AdaugaInregistrareaCurenta(cds, elemente, valori);
    }
    PuneTitluri(cds, FdmTalvikC.TrsEngV2());
    ScrieDataSetInExcel(cds, iesire, {}, true, false, {}, ValoareCampText(uqDispLiv, u"Observatii"_s));
    return u"DispLiv %1.xls"_s.arg(NrDispLiv());
}

} // namespace GestMobSrv
