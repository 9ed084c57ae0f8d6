// Collects the columns and parameters of a row and makes its INSERT or UPDATE, and puts what the lists of offers and
// orders show of an order into such a row.
#include "design/engine/offers/RandSQL.h"

#include "KSComponents/text/Conversii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"

const QString& NumeSQL(const QString& nume) {
    VerificaNumeSQL(nume);
    return nume;
}

int TInstructiuneSQL::Executa(TSqlConnection& con) const {
    TSqlCommand comanda(&con);
    comanda.SetSQLText(Text);
    comanda.Params().AssignValues(Params);
    const int randuri = comanda.Execute();
    if (randuri == 0 && !MesajFaraRand.isEmpty()) throw EMesajUtilizator(MesajFaraRand);
    return randuri;
}

TRandSQL& TRandSQL::Pune(const QString& coloana, const QString& expresie) {
    FColoane << NumeSQL(coloana);
    FValori << (expresie.isEmpty() ? u":"_s + coloana : expresie);
    return *this;
}

TRandSQL& TRandSQL::Text(const QString& coloana, const QString& valoare, int lungimeMax) {
    AdaugaParamText(FParams, coloana, lungimeMax < 0 ? valoare : valoare.left(lungimeMax));
    return Pune(coloana);
}

TRandSQL& TRandSQL::Int(const QString& coloana, int valoare) {
    AdaugaParamInt(FParams, coloana, valoare);
    return Pune(coloana);
}

TRandSQL& TRandSQL::Float(const QString& coloana, double valoare) {
    AdaugaParamFloat(FParams, coloana, valoare);
    return Pune(coloana);
}

TRandSQL& TRandSQL::Bifa(const QString& coloana, bool valoare) { return Text(coloana, valoare ? u"X"_s : u""_s); }

TRandSQL& TRandSQL::Data(const QString& coloana, TDateTime valoare) {
    AdaugaParamData(FParams, coloana, valoare);
    return Pune(coloana);
}

TRandSQL& TRandSQL::DataOra(const QString& coloana, TDateTime valoare) {
    AdaugaParamDataOra(FParams, coloana, valoare);
    return Pune(coloana);
}

TRandSQL& TRandSQL::Blob(const QString& coloana, const QByteArray& valoare) {
    AdaugaParamBlob(FParams, coloana, valoare);
    return Pune(coloana);
}

TRandSQL& TRandSQL::ID(const QString& coloana, const QString& valoare) {
    FDateLoc.SetParamIDUnicOferta(FParams.Add(coloana), valoare);
    return Pune(coloana);
}

TRandSQL& TRandSQL::Copie(const QString& coloana, const TField& camp) {
    AdaugaParamDinCamp(FParams, coloana, camp);
    return Pune(coloana);
}

TRandSQL& TRandSQL::Acum(const QString& coloana) { return Pune(coloana, FDateLoc.FSQL_NOW); }

TRandSQL& TRandSQL::Continua(const QString& coloana, const QString& adaos) {
    AdaugaParamMemo(FParams, coloana, adaos);
    return Pune(coloana,
                ConcatenareSQL(u"COALESCE("_s + coloana + u", '')"_s, u":"_s + coloana, FDateLoc.ucDL.ProviderName()));
}

TInstructiuneSQL TRandSQL::Insert(const QString& tabel, const TTexteCampuriSup& sup) const {
    return {u"INSERT INTO "_s + NumeSQL(tabel) + u"("_s + FColoane.join(u", "_s) + sup.Campuri + u") VALUES("_s +
                FValori.join(u", "_s) + sup.Values + u")"_s,
            FParams};
}

TInstructiuneSQL TRandSQL::Update(const QString& tabel, const QString& cheie, const TTexteCampuriSup& sup) const {
    QStringList atribuiri;
    for (qsizetype i = 0; i < FColoane.size(); i++)
        if (FColoane[i] != cheie) atribuiri << FColoane[i] + u"="_s + FValori[i];
    return {u"UPDATE "_s + NumeSQL(tabel) + u" SET "_s + atribuiri.join(u", "_s) + sup.Campuri + u" WHERE "_s + cheie +
                u"=:"_s + cheie,
            FParams};
}

// ---- What the lists show of an order ----

namespace {

void PuneSumarul(TRandSQL& rand, TComandaCFU& cfu) {
    const TDateClient& client = cfu.DateClient();
    rand.Text(u"Nume"_s, client.Nume1).Text(u"Nume2"_s, client.Nume2).Text(u"Nume3"_s, client.Nume3);
    rand.Text(u"CIF"_s, client.CIF);

    rand.Float(u"TotalSuprafata"_s, cfu.SuprafataTotalaTamplarieMP());
    rand.Int(u"TotalFerestreUsi"_s, cfu.NrTotalFerestreUsi(mnfuInclusInComanda));
    rand.Int(u"TotalFerestre"_s, cfu.NrTotalFerestre(mnfuInclusInComanda));
    rand.Int(u"TotalUsi"_s, cfu.NrTotalUsi(mnfuInclusInComanda));
    rand.Int(u"TotalUsiBalcon"_s, cfu.NrTotalUsiBalcon(mnfuInclusInComanda));
    rand.Int(u"TotalTermopane"_s, cfu.NrTotalTermopane(mnfuInclusInComanda));
    rand.Int(u"TotalPaneluri"_s, cfu.NrTotalPaneluri(mnfuInclusInComanda));
    rand.Int(u"TotalRame"_s, cfu.NrTotalRame());
    rand.Int(u"Bolte"_s, cfu.NrBolte());
    rand.Bifa(u"AreFormeNereg"_s, cfu.AreIntradevarFormeNereg(mnfuInclusInComanda));
    rand.Bifa(u"AreFeronerieDeUsa"_s, cfu.AreFeronerieDeUsa());

    rand.Float(u"ProcentAdaus"_s, cfu.AdausSuplimentar());
    rand.Float(u"ProcentRabat"_s, cfu.Discount()).Float(u"ProcentRabat2"_s, cfu.Discount2());

    const TCuloareSimplu culoare = cfu.Culoare_PrimulObj();
    rand.Text(u"SerieProfile"_s, cfu.SerieProfile_PrimulObj())
        .Text(u"SubSerieProfile"_s, cfu.SubSerieProfile_PrimulObj());
    rand.Text(u"Culoare"_s, culoare.Baza).Text(u"CuloareAplInt"_s, culoare.AplInt);
    rand.Text(u"CuloareAplExt"_s, culoare.AplExt).Text(u"CuloareAplFlt"_s, culoare.AplFlt);
    rand.Text(u"CuloarePlcExt"_s, cfu.CuloarePlc_PrimulObj()).Text(u"CuloarePlcExtObs"_s, cfu.CuloarePlcObs());

    rand.Text(u"GrupeAccesorii"_s, cfu.GrupeAccesorii(), 500);
    rand.Text(u"FurnizoriFeronerie"_s, cfu.FurnizoriFeronerie(), 2000);
    rand.Text(u"GrupeFeronerie"_s, cfu.GrupeFeronerie(), 2000);
    rand.Text(u"SeturiFeronerie"_s, cfu.SeturiFeronerie(), 2000);
    rand.Text(u"MarciFeronerie"_s, cfu.MarciFeronerie(), 2000);
    rand.Text(u"TipuriMontaj"_s, cfu.TipuriMontaj(), 2000);
    rand.Text(u"TipuriFerestre"_s, cfu.TipuriFerestre(), 2000);
    rand.Text(u"OptiuniSelectabile"_s, cfu.FOptiuniSel.Text().trimmed(), 2000);
}

} // namespace

void PuneSumarulOfertei(TRandSQL& rand, TComandaCFU& cfu) {
    PuneSumarul(rand, cfu);
    rand.ID(u"IDUnicOferta"_s, cfu.FIDUnicOferta).Int(u"CreatIn"_s, ZiuaCrearii(cfu.FIDUnicOferta));
    rand.Text(u"NumeFisier"_s, cfu.DoarFisierComanda(), 200);
    rand.Float(u"TotalPret"_s, cfu.ValoareComanda(-2)).Text(u"TotalPretVal"_s, cfu.ValutaBaza(), 3);
    rand.DataOra(u"DataCreareMin"_s, cfu.DataCreareMin());
}

void PuneSumarulComenzii(TRandSQL& rand, TComandaCFU& cfu) {
    PuneSumarul(rand, cfu);
    rand.Text(u"NumeFisier"_s, cfu.FisierComanda(), 200);
    rand.Int(u"TotalGeneralFerUsi"_s, cfu.NrTotalFerestreUsi(mnfuToate));
    rand.Float(u"TotalGeneralPret"_s, cfu.ValoareComanda(-2)).Text(u"TotalGeneralPretVal"_s, cfu.ValutaBaza());
    rand.Text(u"CoduriToc"_s, cfu.CoduriToc(), 100).Text(u"CoduriCcv"_s, cfu.CoduriCcv(), 100);
    rand.Text(u"CoduriBndStulp"_s, cfu.CoduriBndStulp(), 100).Text(u"CoduriBagheta"_s, cfu.CoduriBagheta(), 100);
    rand.Text(u"CoduriPrSup"_s, cfu.CoduriPrSup(), 100);
}

int ZiuaCrearii(const QString& idUnicOferta) { return IntregDinText(idUnicOferta.left(8)); }

QString CreatorDinExterior(const TComandaCFU& cfu) {
    return cfu.FDateCreare.NrCheie.left(5) + u"-"_s + cfu.FDateCreare.NumeUtilizator;
}

void PuneColoaneleOferteiNoi(TRandSQL& rand, const TVariabile_NV& variabile) {
    rand.Text(u"Container"_s, variabile.Path.sNumeContainerDate());
    for (const QString& lista :
         {u"NrFisiereCNC"_s, u"CoduriUniceComanda"_s, u"CoduriCicluProd"_s, u"NrDispLivrare"_s, u"Salvari"_s})
        rand.Text(lista, u""_s);
}
