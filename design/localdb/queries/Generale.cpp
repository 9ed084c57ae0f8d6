// What the engine asks of the general tables: the log of actions, clients, users, logos, settings and named variables.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "design/localtables/TabeleLocale.h"

namespace {
// Ends before the WHERE, so that each user of it appends its own condition.
const QString SelectClienti =
    u"SELECT CreatDe, IDUnicClient, CodClient, Titlu, Nume1, Nume2, Nume3, Tel, Fax, Mobil, eMail, Strada, "
    u"CodPostal, Oras, Judet, Tara, CategorieClient, DataCreare, PersoanaJuridica, CIF, NrRegCom FROM Clienti"_s;
const QString UserName = u"UserName"_s;
} // namespace

// Writes one row into the log table. Longer texts are cut before they are bound, for instance an
// action to 50 characters and a file name to 200, so the end of a long value is not logged.
void TDateLoc::InregistrareActiunePeServer(const QString& Actiune, int CodUnicOferta, int CodUnicComanda,
                                           const QString& IDUnicOferta, const QString& CodIntern,
                                           const QString& CodIntern2, const QString& NumeFisier, const QString& Obs) {
    // Differences between moments count in days. Once the stored moment is more than a day old,
    // the table name is derived again from the server's date, not from the clock of this computer,
    // and the table is created if missing before the insert names it.
    if (TDateTime::Now() - FDataStabilireNumeTabelActiuni > 1) {
        FsNumeTabelActiuni = NumeTabelActiuni(DataDePeServer());
        CreeazaDacaLipseste(TabelLocal::Actiuni(), FsNumeTabelActiuni, true);
    }
    TSqlCommand insert(&ucDL);
    // The moment of the action is an SQL expression, so it stands in the text itself; as a
    // parameter it would be taken for a value.
    insert.SetSQLText(
        u"INSERT INTO %1 (Data, UserName, Actiune, CodUnicOferta, CodUnicComanda, IDUnicOferta, CodIntern, CodIntern2, "
        u"NumeFisier, Obs) VALUES(%2, :user, :actiune, :oferta, :comanda, :id, :cod, :cod2, :fisier, :obs)"_s.arg(
            FsNumeTabelActiuni, FSQL_NOW));
    // The list alternates names and values. The parameter :id is left out on purpose and set
    // below, through the helper that binds identifiers of this kind.
    insert.Params().AssignPairs({u"user"_s, FVarNV->sUserName.left(70), u"actiune"_s, Actiune.left(50), u"oferta"_s,
                                 CodUnicOferta, u"comanda"_s, CodUnicComanda, u"cod"_s, CodIntern.left(70), u"cod2"_s,
                                 CodIntern2.left(70), u"fisier"_s, NumeFisier.left(200), u"obs"_s, Obs.left(100)});
    SetParamIDUnicOferta(insert.Params().ParamByName(u"id"_s), IDUnicOferta.left(20));
    insert.Execute();
}

// ---- Clients and dealers ---------------------------------------------------------------------------------------------

void TDateLoc::PregatesteClient(TSqlQuery& sqlq, const QString& id) {
    // The text has to be set before the parameter is looked up, because the parameters belong to
    // the text.
    PregatesteInterogarea(sqlq, SelectClienti + u" WHERE (IDUnicClient=:pIDUnicClient)"_s);
    SetParamIDUnicOferta(sqlq.Params().ParamByName(u"pIDUnicClient"_s), id);
}

// The two queries share text and key but not state, so two clients can be held at the same time.
void TDateLoc::SeteazaSQLQueryClienti2(const QString& sIDUnicClient) { PregatesteClient(uqClienti2, sIDUnicClient); }
void TDateLoc::SeteazaSQLQueryClienti2_2(const QString& sIDUnicClient) {
    PregatesteClient(uqClienti2_2, sIDUnicClient);
}

// AParams alternates parameter names and values, all of them texts. With an empty condition the
// query selects all clients.
void TDateLoc::SeteazaSQLQueryClienti_WHERE(TSqlQuery& sqlq, const QString& sConditie, const QStringList& AParams) {
    PregatesteInterogarea(sqlq, SelectClienti + ClauzaWhere(sConditie), QVariantList(AParams.begin(), AParams.end()));
}

// Runs before a dealer's row is written and puts "?" into an empty key, so that the row is not
// posted with an empty NrCheie.
void TDateLoc::uqDealerBeforePost(TDataSet& ds) {
    TField& cheie = ds.FieldByName(u"NrCheie"_s);
    if (cheie.AsString().isEmpty()) cheie.SetAsString(u"?"_s);
}

// ---- What all queries share ------------------------------------------------------------------------------------------

// Posts a running edit, closes the query and gives it its text and parameters.
void TDateLoc::PregatesteInterogarea(TSqlQuery& sqlq, const QString& sql, const QVariantList& parametri) {
    // The edit is posted before the query closes, since the row being edited belongs to the old
    // result.
    PostDacaEditare(sqlq);
    sqlq.Close();
    sqlq.SetSQLText(sql);
    // Assigned last, as the names must already exist in the new text. The query stays closed, and
    // callers may still set further parameters before they open it.
    sqlq.Params().AssignPairs(parametri);
}

// An empty condition yields no clause, because a bare WHERE would be a syntax error. Callers can
// thus append the result without a test of their own.
QString TDateLoc::ClauzaWhere(const QString& conditie) {
    return conditie.isEmpty() ? QString() : u"\r\nWHERE "_s + conditie;
}

// Returns the columns "A;B" of the row whose key column has that value.
std::optional<QByteArrayList> TDateLoc::CitesteBloburi(const QString& campuri, const QString& tabel,
                                                       const QString& cheie, const QVariant& valoare) {
    const QStringList coloane = NumeDeColoane(campuri);
    // Names of columns and tables cannot be bound as parameters and go into the text as they are,
    // so they are checked first. The value of the key is bound.
    for (const QString& nume : coloane + QStringList(tabel)) VerificaNumeSQL(nume);
    TSqlQuery rand(&ucDL);
    rand.SetSQLText(u"SELECT %1 FROM %2 WHERE %3=:cheie"_s.arg(coloane.join(u','), tabel, cheie));
    // Identifiers of offers need their own binding; other keys, such as numbers and user names,
    // are bound as they come.
    if (cheie == u"IDUnicOferta"_s)
        SetParamIDUnicOferta(rand.Params()[0], valoare.toString());
    else
        rand.Params()[0].SetValue(valoare);
    rand.Open();
    // No row gives no list at all, while a row gives one entry per requested column, in the
    // requested order. If several rows matched, just the first would be read.
    if (rand.IsEmpty()) return {};
    QByteArrayList bloburi;
    for (int i = 0; i < rand.FieldCount(); ++i) bloburi << rand.Fields(i).AsBytes();
    return bloburi;
}

// Asks for one column through the reader of several. A list that was returned has at least that
// column, so first() is valid.
std::optional<QByteArray> TDateLoc::CitesteBlob(const QString& camp, const QString& tabel, const QString& cheie,
                                                const QVariant& valoare) {
    const auto bloburi = CitesteBloburi(camp, tabel, cheie, valoare);
    if (!bloburi) return {};
    return bloburi->first();
}

// ASQL must itself be a counting statement: the number is taken from the first column of its first
// row. The parameters can come from another query, so a list and its count can share one filter;
// without them pass null.
qint64 TDateLoc::NumaraRanduriSQL(const QString& ASQL, const TSqlParams* AParamsDin) {
    TSqlQuery numar(&ucDL);
    numar.SetSQLText(ASQL);
    if (AParamsDin) numar.Params().AssignValues(*AParamsDin);
    numar.Open();
    return numar.Fields(0).AsLargeInt();
}

// ---- Users and logos -------------------------------------------------------------------------------------------------

std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinUsersList(const QString& FieldN, const QString& UserN) {
    // These three readers differ just in table and key: users and their settings are found by
    // name, logos by number. All return an empty optional when the row is missing.
    return CitesteBlob(FieldN, u"UsersList"_s, UserName, UserN);
}

std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinUserSettings(const QString& FieldN, const QString& UserN) {
    return CitesteBlob(FieldN, u"UserSettings"_s, UserName, UserN);
}

std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinLogo(int NrUnic, const QString& FieldN) {
    return CitesteBlob(FieldN, u"Logo"_s, u"NrUnic"_s, NrUnic);
}

std::optional<TFiltreUtilizator> TDateLoc::SalveazaInStreamFiltreDinUsersList() {
    TSqlQuery filtre(&ucDL);
    // The fields are read by position below: three blobs, then three texts. A change in the order
    // of this SELECT must be made in the initializer too.
    filtre.Open(u"SELECT cdsFiltreOferte, cdsFiltreComenzi, cdsFiltreComenziEx, FiltruObligOferte, FiltruObligComenzi, "
                u"FiltruObligComenziEx FROM UsersList WHERE UserName=:user"_s,
                {u"user"_s, FVarNV->sUserName});
    if (filtre.IsEmpty()) return {};
    return TFiltreUtilizator{filtre.Fields(0).AsBytes(),  filtre.Fields(1).AsBytes(),  filtre.Fields(2).AsBytes(),
                             filtre.Fields(3).AsString(), filtre.Fields(4).AsString(), filtre.Fields(5).AsString()};
}

// Leaves uqUserSettings open on the row of the current user, and creates that row at the first
// use. The new row gets just the name; its other columns keep what the database gives them.
void TDateLoc::OpenUserSettings() {
    const QVariantList utilizator = {u"user"_s, FVarNV->sUserName};
    PregatesteInterogarea(uqUserSettings, u"SELECT * FROM UserSettings WHERE UserName=:user"_s, utilizator);
    uqUserSettings.Open();
    if (!uqUserSettings.IsEmpty()) return;
    ucDL.Execute(u"INSERT INTO UserSettings (UserName) VALUES(:user)"_s, utilizator);
    // The query was opened before the insert, so it must read again to see the new row.
    uqUserSettings.Refresh();
}

// ---- Settings and variables ------------------------------------------------------------------------------------------

QVariant TDateLoc::CitesteDirectDin_SetariDateLoc(const QString& ACategorie, const QString& ADenumire,
                                                  const QString& ACamp) {
    // The column is part of the text and must be checked; category and name are bound.
    VerificaNumeSQL(ACamp);
    TSqlQuery setare(&ucDL);
    setare.Open(u"SELECT %1 FROM SetariDateLoc WHERE Categorie=:categorie AND Denumire=:denumire"_s.arg(ACamp),
                {u"categorie"_s, ACategorie, u"denumire"_s, ADenumire});
    return setare.Fields(0).Value();
}

// Without loaded settings the answer is the same default that is passed to ReadValInt, so callers
// need not know whether they are loaded.
int TDateLoc::SetariDateLoc_Rapoarte_gbSortareComenziInListare() const {
    constexpr int DupaFisier = 1;
    return FSetariDateLoc ? FSetariDateLoc->ReadValInt(u"Rapoarte"_s, u"gbSortareComenziInListare"_s, DupaFisier)
                          : DupaFisier;
}

// The server decides: the update finds the row empty for one program only, and the unique index lets one insert it.
bool TDateLoc::OcupaVariabila(const QString& Cod, const QString& detinator) {
    // The statements below run on a connection of their own, not on ucDL, so it has to be
    // connected first.
    ucDLUpdateOpti_Connect();
    const QVariantList valori = {u"cod"_s, Cod, u"detinator"_s, detinator};
    // Take a code held by "A": the update finds no empty value, the insert meets the unique index,
    // and the result is false. With an empty value the update changes one row and wins; with no
    // row the insert wins. A holder that asks again for its own code also gets false.
    if (ucDLUpdateOpti.Execute(
            u"UPDATE Variabile SET Valoare=:detinator WHERE Cod=:cod AND (Valoare IS NULL OR Valoare='')"_s, valori) >
        0)
        return true;
    try {
        ucDLUpdateOpti.Execute(u"INSERT INTO Variabile (Valoare, Cod) VALUES(:detinator, :cod)"_s, valori);
        return true;
    } catch (const ESqlError& e) {
        // A key violation means that the row exists and is taken, which is an answer. Other
        // errors, such as a lost connection, are passed on, as they say nothing about the holder.
        if (e.Kind() != skKeyViolation) throw;
        return false;
    }
}
