// What a new offer needs: codes that are unique in the plant, its client, the name of its file and its empty rows.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/IDUnic.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Texte.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/RandSQL.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/ClientDinTabel.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"

namespace {

// Prepares new offers on the server and supplies codes, file names and client data.
// CreazaFisierNou runs in a fixed order: the server's time selects the table, the ID is checked,
// the code and the client's next number are fetched, the file name is built from them, and one
// transaction writes both rows and the log entry. Codes come from counter tables through TrageCod.
// The naming functions share one path for new offers and for existing orders, and client rows are
// read and written by the ID of the client.
constexpr int UltimulCodOferta = 9'999'999; // after it the counter starts again

// Returns the number that the server gives a new row of the counter table.
int TrageCod(TSqlConnection& con, const QString& tabel, const QString& coloana) {
    // The row is found again by an ID made just for it, not by the highest number. Two users who
    // draw at the same moment therefore cannot read each other's code.
    const QVariantList id{u"ID"_s, GenereazaIDUnic()};
    con.Execute(u"INSERT INTO "_s + tabel + u"(ID) VALUES(:ID)"_s, id);
    TSqlQuery rand(&con);
    rand.Open(u"SELECT "_s + coloana + u" FROM "_s + tabel + u" WHERE ID=:ID"_s, id);
    // Stops with an exception, because a 0 returned instead would look like a code.
    if (rand.IsEmpty()) throw Exception(u"Genereaza"_s + tabel + u": uq is empty"_s);
    return rand.Fields(0).AsInteger();
}

// An unknown client is no error here: the query is simply empty, and the callers test for that.
void DeschideClientul(TSqlQuery& client, const TDateLoc& dateLoc, const QString& idUnicClient) {
    client.Open(u"SELECT * FROM Clienti WHERE IDUnicClient=:ID"_s,
                {u"ID"_s, dateLoc.ValoareParamIDUnicOferta(idUnicClient)});
}

// Returns the client whose column holds exactly that text, also on a server that ignores letter case.
std::optional<QString> CautaClient(TSqlConnection& con, const QString& coloana, const QString& valoare) {
    TSqlQuery clienti(&con);
    // Both places marked %1 receive the column name. It becomes part of the statement and must be
    // a fixed name, while the value is bound.
    clienti.Open(u"SELECT IDUnicClient, %1 FROM Clienti WHERE %1=:Valoare"_s.arg(coloana), {u"Valoare"_s, valoare});
    // A server that ignores case also returns "AB12" for "ab12". Locate goes through the rows once
    // more and accepts only the exact text.
    if (!clienti.Locate(coloana, valoare)) return {};
    return ValoareCampText(clienti, u"IDUnicClient"_s);
}

int UrmatoareaOfertaAClientului(TDateLoc& dateLoc, const QString& tabel, const QString& idUnicClient) {
    TSqlQuery oferte(&dateLoc.ucDL);
    oferte.Open(u"SELECT NrOferta FROM "_s + tabel + u" WHERE IDUnicClient=:ID"_s,
                {u"ID"_s, dateLoc.ValoareParamIDUnicOferta(idUnicClient)});
    int ultima = 0;
    // Each existing offer counts as at least 1. Numbers 3, 0 and 7 give 8 as the next one, a
    // single offer with number 0 gives 2, and a client without offers gets 1. Only the given table
    // is searched, so offers in the tables of other dates do not count.
    for (; !oferte.Eof(); oferte.Next()) ultima = std::max({ultima, 1, oferte.Fields(0).AsInteger()});
    return ultima + 1;
}

// Builds the row without running it. CodUnicOferta is missing here; the caller must add it before
// Insert.
TRandSQL RandulOferteiNoi(const TDateLoc& dateLoc, const TVariabile_NV& variabile, const TDateFisierNou& date,
                          const TFisierNou& nou, TDateTime acum) {
    TRandSQL rand(dateLoc);
    rand.ID(u"IDUnicOferta"_s, nou.IDUnicOferta).Int(u"CreatIn"_s, ZiuaCrearii(nou.IDUnicOferta));
    rand.Int(u"NrOferta"_s, nou.NrOferta).Text(u"NumeFisier"_s, NumeFisierFaraExtensie(nou.Fisier), 200);
    rand.Text(u"CreatDe"_s, variabile.sUserName).Text(u"InregistratDe"_s, variabile.sUserName);
    rand.ID(u"IDUnicClient"_s, date.IDUnicClient).Text(u"CodClient"_s, date.CodClient).Text(u"CIF"_s, date.CIF);
    rand.Text(u"Nume"_s, date.Nume).Text(u"Nume2"_s, date.Nume2).Text(u"Nume3"_s, date.Nume3);
    // All four columns get the same moment, which the caller took from the server.
    for (const QString& coloana : {u"DataCreare"_s, u"DataInregistrare"_s, u"DataModificare"_s, u"DataCreareMin"_s})
        rand.DataOra(coloana, acum);
    // A new offer has one date for both, so delivery and mounting start out equal.
    rand.Data(u"DataLivrare"_s, date.DataLivrareMontaj).Data(u"DataMontaj"_s, date.DataLivrareMontaj);
    rand.Text(u"StradaLivrare"_s, date.StrLiv)
        .Text(u"CodPostalLivrare"_s, date.CodPLiv)
        .Text(u"OrasLivrare"_s, date.OrasLiv);
    rand.Text(u"JudetLivrare"_s, date.JudetLiv).Text(u"TaraLivrare"_s, date.TaraLiv).Text(u"Obs"_s, date.Obs);
    rand.Text(u"CodIntern"_s, date.CodIntern.trimmed()).Text(u"CodIntern2"_s, date.CodIntern2.trimmed());
    rand.Text(u"CodPunctOfertare"_s, date.sCodPunctOfertare).Text(u"Dealer"_s, date.sDealer);
    rand.Text(u"DZ_Cod"_s, date.DZ_Cod).Text(u"CP_Cod"_s, date.CP_Cod).Text(u"FT_Cod"_s, date.FT_Cod);
    // SQLite works without marks, so the column only gets an empty text there.
    if (dateLoc.ucDL.Kind() == svSQLite)
        rand.Text(u"DeschisDe"_s, u""_s);
    else // its creator holds it open; a mark without a date would keep nobody out
        rand.Text(u"DeschisDe"_s, variabile.sUserName).Acum(u"DataDeschisDe"_s);
    PuneColoaneleOferteiNoi(rand, variabile);
    return rand;
}

QString NumeDupaModel(QString model, const TDateNumeFisier& date) {
    // The closing bracket belongs to each placeholder, so [CodIntern] is not found inside
    // [CodIntern2], nor [CodUnic] inside [CodUnicOferta]. An offer that has no order code yet gets
    // nothing in place of [CodUnic].
    const std::pair<QString, QString> valori[] = {
        {u"[CreatDe]"_s, date.CreatDe},
        {u"[Nume1]"_s, date.Nume},
        {u"[Nume2]"_s, date.Nume2},
        {u"[Nume3]"_s, date.Nume3},
        {u"[CodIntern]"_s, date.CodIntern},
        {u"[CodIntern2]"_s, date.CodIntern2},
        {u"[CodIntern3]"_s, date.CodIntern3},
        {u"[Dealer]"_s, date.Dealer},
        {u"[NrOferta]"_s, QString::number(date.NrOferta)},
        {u"[CodUnicOferta]"_s, QString::number(date.CodUnicOferta)},
        {u"[CodUnic]"_s, date.CodUnic > 0 ? QString::number(date.CodUnic) : QString()},
        {u"[CategorieClient]"_s, date.CategorieClient}};
    // Placeholders are recognised in any letter case, and each occurrence is replaced. Text that
    // matches none of them stays in the name as it is.
    for (const auto& [loc, valoare] : valori) model.replace(loc, valoare, Qt::CaseInsensitive);
    return model;
}

QString NumeDupaFormat(int format, const QString& model, const TDateNumeFisier& date) {
    // Trimming removes the blanks that empty parts leave at the ends: an empty CodIntern with the
    // name "A" gives "A" and not " A". Other separators stay, so format 6 with an empty CodIntern2
    // and the names "A" and "B" gives "_A_B".
    const auto uneste = [](QChar semn, const QStringList& parti) { return parti.join(semn).trimmed(); };
    const QString nrOferta = QString::number(date.NrOferta);
    // Numbers without a case of their own, 3 among them, fall to the default form: name "A" with
    // offer 4 gives "A (4)". Only format 10 uses the model text.
    switch (format) {
    case 1: return uneste(u' ', {date.CodIntern, uneste(u' ', {date.Nume, date.Nume2})});
    case 2: return QStringList{date.Nume, date.CreatDe, nrOferta}.join(u'_');
    case 4: return uneste(u' ', {uneste(u' ', {date.Nume, date.Nume2}), date.CodIntern});
    case 5: return uneste(u'.', {date.Nume.trimmed(), date.CreatDe, date.CodIntern});
    case 6: return uneste(u'_', {date.CodIntern2.trimmed(), date.Nume, date.Nume2});
    case 7: return uneste(u'_', {QString::number(date.CodUnicOferta), date.CodIntern.trimmed(), date.Nume.trimmed()});
    case 8: return uneste(u' ', {date.CodIntern, uneste(u' ', {date.Nume, date.CodIntern2})});
    case 9: return uneste(u' ', {date.Nume, date.Dealer});
    case 10: return NumeDupaModel(model, date);
    default: return date.Nume + u" ("_s + nrOferta + u")"_s;
    }
}

} // namespace

// ---- Codes ----

int TFunctiiNV::GenereazaCodUnicOferta() {
    const QString tabel = u"CodUnicOferta"_s;
    const int cod = TrageCod(DateLoc().ucDL, tabel, u"CodUnicOferta"_s);
    // The code that reaches the limit is still handed out. The counter table is then made anew, so
    // only the following call gets a low number again.
    if (cod >= UltimulCodOferta) {
        DateLoc().DropTable(tabel);
        DateLoc().CreateTableCodUnicOferta(DateLoc().ucDL);
    }
    return cod;
}

// Orders and production cycles have counter tables of their own, independent of the offers. These
// two have no limit at which they start again.
int TFunctiiNV::GenereazaCodUnicComanda() { return TrageCod(DateLoc().ucDL, u"CodComandaUnic"_s, u"CodUnic"_s); }
int TFunctiiNV::GenereazaCodCicluProd() { return TrageCod(DateLoc().ucDL, u"CodCicluProd"_s, u"CodCicluProd"_s); }

bool TFunctiiNV::VerificaCodIntern(TComandaCFU* com, const QString& codIntern, const QString& codIntern2,
                                   const QString& dealer) {
    // The check is made by a stored procedure. Where these are not in use, each code is accepted.
    if (!DateLoc().SeFolosescProceduriStocate()) return true;
    TSqlProcedure& procedura = DateLoc().uspUSP_ValidareCodIntern;
    if (!procedura.Prepared()) DateLoc().InitializeazaProcUSP_ValidareCodIntern();

    // Only an order that is kept on the server is described by ID and table. Otherwise the
    // procedure gets empty texts and the order code 0. An offer passes 0 as its order code as
    // well.
    const bool peServer = com && com->RetinutPeserver();
    TSqlParams& p = procedura.Params();
    DateLoc().SetParamIDUnicOferta(p.ParamByName(u"IDUnicOferta"_s), peServer ? com->FIDUnicOferta : u""_s);
    AdaugaParamText(p, u"TabelOferte"_s, peServer ? TDateLoc::NumeTabelOferte(com->FDataTabelOferta) : u""_s);
    AdaugaParamInt(p, u"CodUnicComanda"_s, peServer && com->EsteComandaSauComandaEx() ? com->FCodUnic : 0);
    // If there is an order, its own values are checked and the three text arguments are ignored.
    // They serve for calls without an order.
    AdaugaParamText(p, u"CodIntern"_s, com ? com->CodInternComanda() : codIntern);
    AdaugaParamText(p, u"CodIntern2"_s, com ? com->CodIntern2Comanda() : codIntern2);
    AdaugaParamText(p, u"Dealer"_s, com ? com->DateOferta().Dealer : dealer);
    procedura.ExecProc();

    // The message is shown whether or not the code is accepted. Only Invalid decides the result,
    // so a message together with 0 works as a mere hint.
    if (const QString mesaj = p.ParamByName(u"MesajRaspuns"_s).AsString(); !mesaj.isEmpty()) FNVEng->ShowMessage(mesaj);
    return p.ParamByName(u"Invalid"_s).Value().toInt() == 0;
}

// ---- The offer ----

TFisierNou TFunctiiNV::CreazaFisierNou(const TDateFisierNou& date) {
    TDateLoc& dateLoc = DateLoc();
    // The server's time is used for the table, the generated ID and the dates in the row, so these
    // agree with each other even if the clock of the computer is wrong.
    const TDateTime acum = dateLoc.DataDePeServer();
    dateLoc.SeteazaTabelOferte(acum, true);
    const QString tabel = TDateLoc::NumeTabelOferte(acum);

    TFisierNou nou;
    nou.IDUnicOferta = date.IDUnicOferta.isEmpty() ? GenereazaIDUnic(acum) : date.IDUnicOferta;
    VerificaIDUnicOferta(nou.IDUnicOferta);
    // Only an ID given by the caller is searched among the existing offers, as a freshly generated
    // one is new.
    if (!date.IDUnicOferta.isEmpty() && !OfertaEsteInListaDeOferte(nou.IDUnicOferta).isEmpty())
        throw Exception(u"Oferta cu IDUnicOferta="_s + nou.IDUnicOferta + u" exista deja"_s);

    // When work is done only with offer files, no code is drawn and 0 is stored. Otherwise the
    // code is drawn before the transaction, so a failure further down leaves a gap in the numbers,
    // not a code used twice.
    const int codOferta = Setari().MediuDeLucru_SeLucreazaDoarCuFisiereDeOf ? 0 : GenereazaCodUnicOferta();
    nou.NrOferta = UrmatoareaOfertaAClientului(dateLoc, tabel, date.IDUnicClient);
    // The internal codes are trimmed here as they are for the row, so that name and columns agree.
    // CodUnic is not set, since an offer has no order code yet.
    const TDateNumeFisier nume{.CreatDe = FVarNV->sUserName,
                               .Nume = date.Nume,
                               .Nume2 = date.Nume2,
                               .Nume3 = date.Nume3,
                               .CodIntern = date.CodIntern.trimmed(),
                               .CodIntern2 = date.CodIntern2.trimmed(),
                               .CodIntern3 = date.CodIntern3.trimmed(),
                               .Dealer = date.sDealer,
                               .CategorieClient = date.sCategorieClient,
                               .NrOferta = nou.NrOferta,
                               .CodUnicOferta = codOferta};
    nou.Fisier = NumeFisierSalvat(nume);

    TRandSQL rand = RandulOferteiNoi(dateLoc, *FVarNV, date, nou, acum);
    rand.Int(u"CodUnicOferta"_s, codOferta);
    // Both rows and the log entry are written together or not at all. The row of the second table
    // holds only the ID and no file; InchideCFU recognises by this an offer that was closed before
    // it was ever saved, and it needs both rows to do so.
    dateLoc.ucDL.AllOrNothing([&] {
        TRandSQL(dateLoc)
            .ID(u"IDUnicOferta"_s, nou.IDUnicOferta)
            .Insert(TDateLoc::NumeTabelOferte2(acum))
            .Executa(dateLoc.ucDL);
        rand.Insert(tabel).Executa(dateLoc.ucDL);
        dateLoc.InregistrareActiunePeServer(FRS->rsCreareOferta, codOferta, 0, nou.IDUnicOferta, nume.CodIntern,
                                            nume.CodIntern2, NumeFisierFaraExtensie(nou.Fisier));
    });
    return nou;
}

QString TFunctiiNV::NumeFisierSalvat(const TDateNumeFisier& date) const {
    // The extension is added before the check, so NumeFisierValid sees the complete name.
    return NumeFisierValid(NumeDupaFormat(FVarNV->Tip_NumeFisierSalvat, FVarNV->Tip_NumeFisPersonalizat, date) +
                           u".cfu"_s);
}

// Collects the same data from an order that already exists. The name uses the user who created it,
// not the one who is working now, so another user saving it gets the same name.
QString TFunctiiNV::NumeFisierSalvat(TComandaCFU& comanda) const {
    const TDateClient& client = comanda.DateClient();
    const TDateOferta& oferta = comanda.DateOferta();
    return NumeFisierSalvat({.CreatDe = comanda.FDateCreare.NumeUtilizator,
                             .Nume = client.Nume1,
                             .Nume2 = client.Nume2,
                             .Nume3 = client.Nume3,
                             .CodIntern = comanda.CodInternComanda(),
                             .CodIntern2 = comanda.CodIntern2Comanda(),
                             .CodIntern3 = comanda.CodIntern3Comanda(),
                             .Dealer = oferta.Dealer,
                             .CategorieClient = client.Categorie,
                             .NrOferta = oferta.NrOfertaClient,
                             .CodUnicOferta = oferta.CodUnicOferta,
                             .CodUnic = comanda.FCodUnic});
}

// ---- Clients ----

std::optional<QString> TFunctiiNV::CodClientExistentSQL(const QString& codClient) {
    return CautaClient(DateLoc().ucDL, u"CodClient"_s, codClient);
}

std::optional<QString> TFunctiiNV::CIFClientExistentSQL(const QString& cifClient) {
    // Clients may share an empty CIF as long as it is not compulsory, so it is reported as unused.
    // With the setting on, an empty CIF is searched like any other.
    if (cifClient.isEmpty() && !Setari().MediuDeLucru_cbxCIFClientOblig) return {};
    return CautaClient(DateLoc().ucDL, u"CIF"_s, cifClient);
}

void TFunctiiNV::CitesteDateClientDinTabel(const QString& idUnicClient, TDateClient& dc) {
    // A failed read is only written to the log. Then, and also when the client has no row, dc
    // keeps what it held, so the caller should fill it with usable values beforehand.
    try {
        TSqlQuery client(&DateLoc().ucDL);
        DeschideClientul(client, DateLoc(), idUnicClient);
        if (!client.IsEmpty()) dc = ClientDinRand(client);
    } catch (const std::exception& e) {
        TNVLog::ScrieInLog(u"CitesteDateClientDinTabel: "_s + TextExceptie(&e));
    }
}

bool TFunctiiNV::InregistreazaClientInBazaDeDate(const QString& idUnicClient, const TDateClient& date,
                                                 bool chiarDacaMaiExista) {
    TSqlQuery existent(&DateLoc().ucDL);
    DeschideClientul(existent, DateLoc(), idUnicClient);
    // Without chiarDacaMaiExista a stored client is left untouched, and this still counts as
    // success.
    if (!existent.IsEmpty() && !chiarDacaMaiExista) return true;

    const QString tabel = u"Clienti"_s, cheie = u"IDUnicClient"_s;
    TRandSQL rand(DateLoc());
    // The same values serve a new row and an update, so an update writes DataCreare too, from the
    // data passed in.
    rand.ID(cheie, idUnicClient)
        .DataOra(u"DataCreare"_s, date.DataCreare)
        .Bifa(u"PersoanaJuridica"_s, date.PersoanaJuridica);
    // TexteClient pairs each text column with a member of TDateClient, so a pair added there is
    // stored without a change here.
    for (const auto& [coloana, text] : TexteClient) rand.Text(coloana, date.*text);
    (existent.IsEmpty() ? rand.Insert(tabel) : rand.Update(tabel, cheie)).Executa(DateLoc().ucDL);
    // The function never returns false; a failure can reach the caller only as an exception.
    return true;
}
