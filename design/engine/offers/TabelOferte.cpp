// An offer's row in the yearly offers tables: finding it, registering it, its commercial marks, and the queries by which
// reports read it.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/Drepturi.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/schema/Perioade.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/NVLog.h"

namespace {

constexpr int AniComenziExecutate = 5; // in which an executed order still protects its offer
// The same three dashes are spelled out in the LIKE condition of MarcheazaComandaFerma. Change
// both together, or a withdrawn mark could no longer be replaced by users without the right to
// overwrite.
const QString SemnRetras = u"---"_s;   // begins a mark that was withdrawn
// Begins with AND because Marcheaza appends it to a finished UPDATE that already ends in a WHERE
// clause. NULL needs its own test, as a comparison with '' is not true for it.
const QString NetrecutaInProductie = u" AND (TrecutInProductie='' OR TrecutInProductie IS NULL)"_s;

// The column list goes into the statement as plain text, so callers must pass fixed names. The
// identifier goes in as a parameter, in the form that ValoareParamIDUnicOferta gives it. The query
// may come back empty, which callers have to test.
void DeschideRandul(TSqlQuery& rand, const TDateLoc& dateLoc, const QString& coloane, const QString& tabel,
                    const QString& idUnicOferta) {
    rand.Open(u"SELECT "_s + coloane + u" FROM "_s + NumeSQL(tabel) + u" WHERE IDUnicOferta=:pIDUnicOferta"_s,
              {u"pIDUnicOferta"_s, dateLoc.ValoareParamIDUnicOferta(idUnicOferta)});
}

// Writes a mark with the server's time, if the row also meets the condition. Returns whether it did.
bool Marcheaza(TDateLoc& dateLoc, const QString& tabel, const QString& idUnicOferta, const QString& marcaj,
               const QString& valoare, const QString& conditie = {}) {
    TRandSQL rand(dateLoc);
    // The column of the time is named after the mark: "ComandaFerma" is written together with
    // "DataComandaFerma". A new kind of mark therefore needs both columns.
    rand.ID(u"IDUnicOferta"_s, idUnicOferta).Text(marcaj, valoare).Acum(u"Data"_s + marcaj);
    TInstructiuneSQL instructiune = rand.Update(tabel, u"IDUnicOferta"_s);
    // The condition is part of the UPDATE itself. Reading first and writing afterwards would let
    // another user change the row in between.
    instructiune.Text += conditie;
    return instructiune.Executa(dateLoc.ucDL) > 0;
}

QString OfertaNegasita(const TNVTrsStringsV2& rs, const QString& tabel, const QString& oferta) {
    const int an = TDateLoc::DataTabelOferteDinNume(tabel).Year();
    return FormateazaMesaj(rs.rsOfertaXNegasitaInListaPeAnulX, {oferta, QString::number(an)});
}

// Writes the order's extra fields into the text and integer columns of those names; a value that does not fit is left out.
void ScrieCampurileSup(TDateLoc& dateLoc, const QString& tabel, const TComandaCFU& comanda) {
    if (comanda.DateOferta().CampSup.empty()) return;
    TSqlQuery rand(&dateLoc.ucDL);
    // Tells the query which row to update when the edit is posted.
    rand.SetKeyFields(u"IDUnicOferta"_s);
    DeschideRandul(rand, dateLoc, u"*"_s, tabel, comanda.FIDUnicOferta);
    // Leaves the table alone unless exactly one row was found, so neither a missing nor a
    // duplicated offer is edited.
    if (rand.RecordCount() != 1) return;

    const TSet<TFieldType> tipuri{ftString, ftWideString, ftMemo, ftWideMemo, ftInteger};
    rand.Edit();
    for (const auto& [nume, valoare] : comanda.DateOferta().CampSup) {
        TField* camp = rand.FindField(nume);
        // Fields with no column of that name, or with one of another type such as a date or a
        // blob, are passed over without a message.
        if (!camp || !tipuri.Contains(camp->DataType())) continue;
        // Caught for each field separately, so one value that can't be converted is logged and the
        // others still reach Post.
        try {
            camp->SetAsString(valoare);
        } catch (const Exception& e) {
            TNVLog::SalveazaInLog(nume + u": "_s + TextExceptie(&e));
        }
    }
    rand.Post();
}

// Opens the query on the order's row in the scratch table, where it is registered first when it has none.
void DeschideInOferteTemp(TSqlQuery& query, TComandaCFU& comanda) {
    const QString tabel = u"Oferte_Temp"_s;
    // Without a usable query nothing is opened, so callers can't count on an open query
    // afterwards.
    if (!comanda.FNVEng->DateLoc()->SeteazaSQLQueryOferteXCuID(query, comanda.FIDUnicOferta, {}, tabel)) return;
    query.Open();
    if (!query.IsEmpty()) return;
    comanda.FFunctiiNV->InregistreazaDoarInTabelOferte(false, tabel, {}, {}, 0, comanda);
    // The result was read before the row existed, so it has to be read again to show the one just
    // registered.
    query.Refresh();
}

// Opens the query on the order's row in its offers table; on SQLite an order without one gets a scratch row.
void DeschideInOferte(TDateLoc& dateLoc, TSqlQuery& query, TComandaCFU& comanda) {
    // The second call is made when the year's table could be set. If either fails the query stays
    // closed, which the SQLite case below treats like a query without rows.
    const bool deschis = dateLoc.SeteazaTabelOferte(comanda.FDataTabelOferta, false) &&
                         dateLoc.SeteazaSQLQueryOferteXCuID(query, comanda.FIDUnicOferta);
    if (deschis) query.Open();
    // On other databases an order without a row leaves the query empty or closed, and nothing is
    // registered for it.
    if ((!deschis || query.IsEmpty()) && dateLoc.ucDL.Kind() == svSQLite) DeschideInOferteTemp(query, comanda);
}

} // namespace

// ---- Where an offer stands ----

bool AreOferta(TDateLoc& dateLoc, const QString& tabel, const QString& idUnicOferta) {
    TSqlQuery rand(&dateLoc.ucDL);
    // Selects the key alone, so the answer doesn't pull in the offer's file.
    DeschideRandul(rand, dateLoc, u"IDUnicOferta"_s, tabel, idUnicOferta);
    return !rand.IsEmpty();
}

void TineOferta(TDateLoc& dateLoc, const QString& tabelOferte, const QString& idUnicOferta) {
    // Assigning the column to itself changes no data; the lock that the write takes is the
    // purpose. It has to run inside a transaction, as otherwise the lock ends with the statement.
    dateLoc.ucDL.Execute(u"UPDATE "_s + NumeSQL(tabelOferte) +
                             u" SET IDUnicOferta=IDUnicOferta WHERE IDUnicOferta=:ID"_s,
                         {u"ID"_s, dateLoc.ValoareParamIDUnicOferta(idUnicOferta)});
}

std::optional<TOfertaInTabel> TFunctiiNV::OfertaEsteInTabelul(const QString& idUnicOferta, const QString& numeTabel) {
    TSqlQuery rand(&DateLoc().ucDL);
    DeschideRandul(rand, DateLoc(), u"CodUnicOferta"_s, numeTabel, idUnicOferta);
    // An empty result means no row. That differs from a row whose CodUnicOferta is 0, which is the
    // code DeschideInOferteTemp registers with.
    if (rand.IsEmpty()) return {};
    return TOfertaInTabel{rand.Fields(0).AsInteger()};
}

// Looks through the years backwards from the server's date, not the local one, and returns the
// first with a row of the offer. If several years have one, the first that PerioadeInUrma gives
// wins. The result 0 means that none has it.
int TFunctiiNV::OfertaEsteInListaDeOferteInAnul(const QString& idUnicOferta) {
    const auto exista = [this](TDateTime an) { return DateLoc().TableExists(TDateLoc::NumeTabelOferte(an)); };
    for (const TDateTime an : PerioadeInUrma(DateLoc().DataDePeServer(), PeAni, 1, exista))
        if (AreOferta(DateLoc(), TDateLoc::NumeTabelOferte(an), idUnicOferta)) return an.Year();
    return 0;
}

QString TFunctiiNV::OfertaEsteInListaDeOferte(const QString& idUnicOferta) {
    const int an = OfertaEsteInListaDeOferteInAnul(idUnicOferta);
    // The first of January serves merely to name a day in the year found, since NumeTabelOferte
    // takes a date. Year 0 gives an empty string.
    return an ? TDateLoc::NumeTabelOferte(TDateTime::FromDate(an, 1, 1)) : QString();
}

// Looks in the order's own year alone, unlike OfertaEsteInListaDeOferte, which searches back
// through the years.
bool TFunctiiNV::OfertaExistaInListaOferteDupaDataTabelOferta(TComandaCFU& com) {
    const QString tabel = TDateLoc::NumeTabelOferte(com.FDataTabelOferta);
    // The table is tested first because a SELECT on a missing one would raise an error instead of
    // answering no.
    return DateLoc().TableExists(tabel) && AreOferta(DateLoc(), tabel, com.FIDUnicOferta);
}

QStringList TabeleleComenzilor(TDateLoc& dateLoc) {
    QStringList tabele{u"Comenzi"_s};
    const TDateTime azi = dateLoc.DataDePeServer();
    // Steps back 0, 12, 24, 36 and 48 months, which gives the current year's table and those of
    // the four years before it.
    for (int ani = 0; ani < AniComenziExecutate; ani++)
        tabele << TDateLoc::NumeTabelComenziEx(azi.AddMonths(-12 * ani));
    // Removes what the database doesn't have, so callers can query each name in the list without
    // testing it again.
    tabele.removeIf([&](const QString& tabel) { return !dateLoc.TableExists(tabel); });
    return tabele;
}

bool TFunctiiNV::OfertaEsteInLucruSauExecutata(const QString& idUnicOferta) {
    // Stops at the first table with a row. "Comenzi" stands first in the list, so an order still
    // in work is found without touching the yearly tables.
    return std::ranges::any_of(TabeleleComenzilor(DateLoc()),
                               [&](const QString& tabel) { return AreOferta(DateLoc(), tabel, idUnicOferta); });
}

// ---- Writing its row ----

void TFunctiiNV::InregistreazaDoarInTabelOferte(bool swInregistrareDinExterior, const QString& numeTabel,
                                                const QString& dealer, const QString& codPunctOfertare,
                                                int codUnicOferta, TComandaCFU& comanda) {
    const TDateOferta& oferta = comanda.DateOferta();
    // Without a user name there is nobody to record as the creator, so the offer is treated like
    // one from outside and CreatorDinExterior supplies the name.
    const bool dinExterior = swInregistrareDinExterior || FVarNV->sUserName.isEmpty();
    TRandSQL rand(DateLoc());
    PuneSumarulOfertei(rand, comanda);
    rand.Acum(u"DataInregistrare"_s).Text(u"InregistratDe"_s, FVarNV->sUserName);
    rand.Text(u"CreatDe"_s, dinExterior ? CreatorDinExterior(comanda) : comanda.FDateCreare.NumeUtilizator, 70);
    rand.Int(u"CodUnicOferta"_s, codUnicOferta).Int(u"NrOferta"_s, oferta.NrOfertaClient);
    rand.ID(u"IDUnicClient"_s, comanda.IDUnicClient()).Text(u"CodClient"_s, comanda.DateClient().CodClient);
    rand.Text(u"CodIntern"_s, comanda.CodInternComanda()).Text(u"CodIntern2"_s, comanda.CodIntern2Comanda());
    rand.Text(u"Obs"_s, oferta.Obs);
    rand.Data(u"DataCreare"_s, oferta.DataCreare).Data(u"DataModificare"_s, oferta.DataModificare);
    rand.Data(u"DataLivrare"_s, oferta.DataLivrare).Data(u"DataMontaj"_s, oferta.DataMontaj);
    rand.Text(u"StradaLivrare"_s, oferta.StradaLivrare).Text(u"CodPostalLivrare"_s, oferta.CodPostalLivrare);
    rand.Text(u"OrasLivrare"_s, oferta.OrasLivrare).Text(u"JudetLivrare"_s, oferta.JudetLivrare);
    rand.Text(u"TaraLivrare"_s, oferta.TaraLivrare);
    // The argument takes precedence and the order's own value fills in when it is empty. The
    // dealer below has no such fallback: it is written as passed, even when empty.
    rand.Text(u"CodPunctOfertare"_s, codPunctOfertare.isEmpty() ? oferta.CodPunctOfertare : codPunctOfertare);
    rand.Text(u"Dealer"_s, dealer).Text(u"ComandaFerma"_s, oferta.ComandaFerma).Text(u"DZ_Cod"_s, oferta.DZ_Cod);
    PuneColoaneleOferteiNoi(rand, *FVarNV);
    // Executed at once, while a save collects its statements first. Whether it can be undone
    // depends on the transaction the caller has open.
    rand.Insert(numeTabel).Executa(DateLoc().ucDL);
    // Has to follow the insert, because it edits the row that now exists.
    ScrieCampurileSup(DateLoc(), numeTabel, comanda);
}

// Writes the one date without saving the order's file. Executed orders are left untouched; an
// order from "Comenzi" is found by its code, and any other in the offers table of its year by its
// identifier.
void TFunctiiNV::ActualizeazaPeServer_DataMontaj(TComandaCFU& com) {
    if (com.DeschisDinListaDeComenziEx()) return;
    TRandSQL rand(DateLoc());
    rand.DataOra(u"DataMontaj"_s, com.DateOferta().DataMontaj);
    const TInstructiuneSQL instructiune =
        com.DeschisDinListaDeComenzi()
            ? rand.Int(u"CodUnic"_s, com.FCodUnic).Update(u"Comenzi"_s, u"CodUnic"_s)
            : rand.ID(u"IDUnicOferta"_s, com.FIDUnicOferta)
                  .Update(TDateLoc::NumeTabelOferte(com.FDataTabelOferta), u"IDUnicOferta"_s);
    instructiune.Executa(DateLoc().ucDL);
}

// ---- Firm order, technical approval ----

bool TFunctiiNV::EsteCampMarcat(const QString& valoareCamp) const {
    return !valoareCamp.isEmpty() && !valoareCamp.startsWith(SemnRetras);
}

bool TFunctiiNV::EsteComandaFerma(const QString& comandaFerma) const { return EsteCampMarcat(comandaFerma); }
bool TFunctiiNV::EsteAprobatTehnic(const QString& aprobatTehnic) const { return EsteCampMarcat(aprobatTehnic); }

bool TFunctiiNV::EsteCampMarcatSQL(TComandaCFU& com, TTipCampMarcatOferte camp) {
    // The names must stand in the order of the TTipCampMarcatOferte values, which serve as the
    // index. A value beyond the list gives an empty name and ends in the exception below, not in a
    // wrong column.
    const QString coloana = QStringList{u"ComandaFerma"_s, u"AprobatTehnic"_s, u"TrecutInProductie"_s}.value(camp);
    if (coloana.isEmpty()) throw Exception(u"ATipCamp neimplementat"_s);
    const QString tabel = TDateLoc::NumeTabelOferte(com.FDataTabelOferta);
    if (DateLoc().TableExists(tabel)) {
        TSqlQuery rand(&DateLoc().ucDL);
        DeschideRandul(rand, DateLoc(), coloana, tabel, com.FIDUnicOferta);
        if (!rand.IsEmpty()) return EsteCampMarcat(rand.Fields(0).AsString());
    }
    // Reached when the table is missing or has no row of the offer. Throwing keeps "not found"
    // apart from "not marked", which is returned as false.
    throw EDoNotSendException(FormateazaMesaj(FRS->rsOfertaXNegasitaInListaPeAnulX,
                                              {com.DoarFisierComanda(), QString::number(com.FDataTabelOferta.Year())}));
}

// Returns an empty text when the offer is marked and otherwise the reason for the refusal, which
// the caller has to show. Existence, ownership and age are tested before the write, and the write
// itself tests the existing mark.
QString TFunctiiNV::MarcheazaComandaFerma(const QString& numeFisierOferte, const QString& idUnicOferta) {
    if (!DateLoc().TableExists(numeFisierOferte)) return OfertaNegasita(*FRS, numeFisierOferte, idUnicOferta);
    TSqlQuery oferta(&DateLoc().ucDL);
    DeschideRandul(oferta, DateLoc(), u"DataCreareMin, DataModificare, CreatDe, ComandaFerma"_s, numeFisierOferte,
                   idUnicOferta);
    if (oferta.IsEmpty()) return OfertaNegasita(*FRS, numeFisierOferte, idUnicOferta);
    // The creator may mark their own offer; anyone else needs the right for other people's offers.
    if (ValoareCampText(oferta, u"CreatDe"_s) != FVarNV->sUserName &&
        !IsCurrentUserRigthTrue(drComandaFermaLaOferteleAltora))
        return FormateazaMesaj(FRS->rsXNuAreDreptulDeAModificaOferteleAltuia, {FVarNV->sUserName});

    // Read again so that the limits below are the ones now stored, not those from when the program
    // loaded them.
    Setari().CitesteSetariDateLoc();
    if (!IsCurrentUserRigthTrue(drComandaFermaFaraLimitaDeVechime)) {
        const auto maiVecheDe = [&](const TField& data, int zile) {
            // Counts whole days, and a limit of 0 or less turns the test off. With a limit of 30,
            // an age of 30.9 days is cut to 30 and passes, while 31.0 is refused. A date in the
            // future counts by its distance too.
            return zile > 0 && std::floor(std::abs(FNVEng->DataCurentaServerSauLocal() - data.AsDateTime())) > zile;
        };
        const int deLaCreare = Setari().Drept_VechimeMaxFerUsaPtComandaFermaSiAprobatTenic;
        if (maiVecheDe(oferta.FieldByName(u"DataCreareMin"_s), deLaCreare))
            return FormateazaMesaj(FRS->rsNuAvetiDreptulDeComandaFermaSauAprobaTehnicXZile,
                                   {QString::number(deLaCreare)});
        const int deLaSalvare = Setari().Drept_ZileDeLaUltimaSalvarePtComandaFerma;
        if (const TField& salvata = oferta.FieldByName(u"DataModificare"_s);
            !salvata.IsNull() && maiVecheDe(salvata, deLaSalvare))
            return FormateazaMesaj(FRS->rsNuAvetiDreptulDeComandaFermaCuOfertaSalvataDeXZile,
                                   {QString::number(deLaSalvare)});
    }
    // Without the right to overwrite, the mark may be written where there is none or where it was
    // withdrawn. With the right the condition is empty and any mark is replaced.
    const QString nemarcata = IsCurrentUserRigthTrue(drRescrieComandaFerma)
                                  ? QString()
                                  : u" AND (ComandaFerma='' OR ComandaFerma IS NULL OR ComandaFerma LIKE '---%')"_s;
    if (Marcheaza(DateLoc(), numeFisierOferte, idUnicOferta, u"ComandaFerma"_s, FVarNV->sUserName, nemarcata) ||
        ValoareCampText(oferta, u"ComandaFerma"_s) == FVarNV->sUserName)
        return {};
    return FormateazaMesaj(FRS->rsXNuAreDreptulDeAModificaOferteleComandaFerma, {FVarNV->sUserName});
}

QString TFunctiiNV::AnuleazaComandaFerma(const QString& numeFisierOferte, const QString& idUnicOferta) {
    if (!IsCurrentUserRigthTrue(drAnuleazaComandaFerma))
        return FormateazaMesaj(FRS->rsXNuAreDreptulDeAAnulaComandaFerma, {FVarNV->sUserName});
    if (!DateLoc().TableExists(numeFisierOferte)) return OfertaNegasita(*FRS, numeFisierOferte, idUnicOferta);
    // The mark is replaced by the withdrawn sign and the user's name, not emptied, so the row
    // still tells who withdrew it and when. An offer that has gone to production doesn't meet the
    // condition and keeps its mark.
    if (Marcheaza(DateLoc(), numeFisierOferte, idUnicOferta, u"ComandaFerma"_s, SemnRetras + u" "_s + FVarNV->sUserName,
                  NetrecutaInProductie))
        return {};
    // No row was changed, so the offer is read to tell the two causes apart: it is missing, or it
    // has already gone to production. The message names its file, or its identifier when no file
    // name is stored.
    TSqlQuery oferta(&DateLoc().ucDL);
    DeschideRandul(oferta, DateLoc(), u"NumeFisier"_s, numeFisierOferte, idUnicOferta);
    if (oferta.IsEmpty()) return OfertaNegasita(*FRS, numeFisierOferte, idUnicOferta);
    const QString fisier = oferta.Fields(0).AsString();
    return FormateazaMesaj(FRS->rsOfertaXEsteInLucruSauExecutata, {fisier.isEmpty() ? idUnicOferta : fisier});
}

void TFunctiiNV::AprobaTehnic(const QString& numeFisierOferte, const QString& idUnicOferta) {
    // Written without a condition, so it replaces an earlier approval or a withdrawn one and sets
    // its time anew.
    Marcheaza(DateLoc(), numeFisierOferte, idUnicOferta, u"AprobatTehnic"_s, FVarNV->sUserName);
}

void TFunctiiNV::RespingeTehnic(const QString& numeFisierOferte, const QString& idUnicOferta) {
    // Limited to offers not yet in production; for the others nothing changes and the caller gets
    // no result to tell.
    Marcheaza(DateLoc(), numeFisierOferte, idUnicOferta, u"AprobatTehnic"_s, SemnRetras + u" "_s + FVarNV->sUserName,
              NetrecutaInProductie);
}

// ---- The queries that reports read beside an order ----

void TFunctiiNV::SeteazaSQLQueryOferteBCuID_Temp(TComandaCFU* comanda) {
    TDateLoc& dateLoc = DateLoc();
    // With an order this is more than a read: on SQLite it can register the order in the scratch
    // table first.
    if (comanda)
        DeschideInOferte(dateLoc, dateLoc.uqOferteB, *comanda);
    else if (dateLoc.SeteazaTabelOferte(TDateTime::Now(), false) && dateLoc.SeteazaSQLQueryOferteBCuID(u"---"_s))
        dateLoc.uqOferteB.Open(); // the columns without a row
}

void TFunctiiNV::SeteazaSQLQueryTabelSursaOferta(TComandaCFU* comanda) {
    if (!comanda) return SeteazaSQLQueryOferteBCuID_Temp(nullptr);
    TDateLoc& dateLoc = DateLoc();
    TSqlQuery& sursa = dateLoc.uqTabelSursaOferta;
    // The code is an integer, so it can be put into the condition as text without quoting.
    const QString dupaCod = u"CodUnic="_s + QString::number(comanda->FCodUnic);
    // The first two cases return because their helpers open the query themselves. The other two
    // just prepare it and leave through break to the shared Open below. A new list type must
    // follow one of these two ways.
    switch (comanda->FTipListaLaDeschidere) {
    case tlNu: return DeschideInOferteTemp(sursa, *comanda);
    case tlOferte: return DeschideInOferte(dateLoc, sursa, *comanda);
    case tlComenzi: dateLoc.SeteazaSQLQueryComenzi(sursa, dupaCod); break;
    case tlComenziEx:
        dateLoc.SeteazaSQLQueryComenziExX(sursa, comanda->FDataTabelComenziEx, dupaCod, {}, 0, true);
        break;
    }
    sursa.Open();
}
