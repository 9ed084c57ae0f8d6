// What templates read beside the listing tables: the report variables, and the queries on the offer, its orders and clients.
// Yes is "X" and no the empty text; most numbers travel as texts in the user's format.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/FiltreConsum.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/runner/Listare.h"
#include "platform/report/frxReport.h"

namespace {

// NiciunRand is a condition that no row meets. It gives a query its columns without any data when
// there is nothing to look for.
const QString Gol = u""_s, Zero = u"0"_s, NiciunRand = u"1=0"_s;

QString Bifa(bool da) { return da ? u"X"_s : Gol; }
QString Numar(double valoare) { return FloatInText(valoare, FormatSettings()); }
// A date that was not set is stored as zero and would print as a real day, so it becomes an empty
// text.
QString Data(TDateTime data) { return data.IsZero() ? Gol : FormatDateTime(FormatSettings().ShortDateFormat, data); }
// Active is tested first, so a query that was not opened counts as having no row.
bool AreRand(const TDataSet& query) { return query.Active() && !query.IsEmpty(); }

struct TVariabilaComanda {
    QString Nume;
    // A plain function pointer, so the lambdas in the table cannot capture anything; all they need
    // must be reached through the order.
    QVariant (*Valoare)(TComandaCFU& comanda);
    QVariant FaraComanda{}; // with several orders or none; Null: the variable is absent
};
// The expression must call the order "comanda", the name of the lambda's parameter. The explicit
// QVariant return type lets texts, integers and doubles stand in the same table.
#define DIN_COMANDA(expresie) [](TComandaCFU& comanda) -> QVariant { return expresie; }

// One row per variable, read by SeteazaVariabileleComenzii. A row without a third value passes a
// null when no single order is selected; the others pass an empty text or a zero of the kind the
// template expects. ProcentAdausAcc repeats the markup only if it also applies to accessories:
// with a markup of 5 it is "5" or else "0".
const TVariabilaComanda VariabileleComenzii[] = {
    {u"BazaDateLaCreare"_s, DIN_COMANDA(comanda.FDateCreare.BazaDeDate)},
    {u"BazaDateActuala"_s, DIN_COMANDA(comanda.FFunctiiNV->NumeBazaDeDateActuala())},
    {u"VersiuneNVLaCreare"_s, DIN_COMANDA(comanda.FDateCreare.VersiuneNV)},
    {u"VersiuneNVLaCreareInteger"_s, DIN_COMANDA(comanda.FDateCreare.Version())},
    {u"VersiuneNVActuala"_s, [](TComandaCFU&) -> QVariant { return VersiuneProgramText(); }},
    {u"ZoneOfertareLaCreare"_s, DIN_COMANDA(comanda.FDateCreare.ZoneOf)},
    {u"VanzatorOferta_User"_s, DIN_COMANDA(comanda.FDateCreare.NumeUtilizator), Gol},
    {u"VanzatorOferta_Cod"_s, DIN_COMANDA(comanda.FVanzator_Cod), Gol},
    {u"VanzatorOferta_Nume"_s, DIN_COMANDA(comanda.FVanzator_Nume), Gol},
    {u"VanzatorOferta_Tel"_s, DIN_COMANDA(comanda.FVanzator_Tel), Gol},
    {u"VanzatorOferta_email"_s, DIN_COMANDA(comanda.FVanzator_email), Gol},
    {u"VanzatorOferta_Functie"_s, DIN_COMANDA(comanda.FVanzator_Functie), Gol},
    {u"DataLivrare"_s, DIN_COMANDA(Data(comanda.DateOferta().DataLivrare)), Gol},
    {u"DataMontaj"_s, DIN_COMANDA(Data(comanda.DateOferta().DataMontaj)), Gol},
    {u"DZ_Denumire"_s, DIN_COMANDA(comanda.DateOferta().DZ_Denumire), Gol},
    {u"DenumireValutaPrincipala"_s, DIN_COMANDA(comanda.ValutaBaza()), Gol},
    {u"ValoareValutaPrincipala"_s, DIN_COMANDA(comanda.ValoareValutaBaza()), 0.0},
    {u"DenSetAdaosuri"_s, DIN_COMANDA(comanda.FDenSetAdausuri), Gol},
    {u"ProcentAdaus"_s, DIN_COMANDA(Numar(comanda.AdausSuplimentar())), Zero},
    {u"ProcentAdausAcc"_s, DIN_COMANDA(comanda.AdausSuplimentarSiLaAcc() ? Numar(comanda.AdausSuplimentar()) : Zero),
     Zero},
    {u"ProcentRabat"_s, DIN_COMANDA(Numar(comanda.Discount())), Zero},
    {u"ProcentRabat2"_s, DIN_COMANDA(Numar(comanda.Discount2())), Zero},
    {u"ValoareTotala"_s, DIN_COMANDA(Numar(comanda.ValoareTotala())), Zero},
    {u"ValoareTotalaValuta"_s, DIN_COMANDA(comanda.ValoareTotalaValuta()), Gol},
    {u"CodUnicOferta"_s, DIN_COMANDA(QString::number(comanda.DateOferta().CodUnicOferta)), Zero},
    {u"CodUnicComanda"_s, DIN_COMANDA(QString::number(comanda.FCodUnic)), Zero},
    {u"CodInternComanda"_s, DIN_COMANDA(comanda.CodInternComanda()), Gol},
    {u"CodIntern2Comanda"_s, DIN_COMANDA(comanda.CodIntern2Comanda()), Gol},
    {u"CodIntern3Comanda"_s, DIN_COMANDA(comanda.CodIntern3Comanda()), Gol},
    {u"CoduriOptiuniSelectabileOferta"_s, DIN_COMANDA(comanda.FOptiuniSel.Text().trimmed())},
    {u"OfferArchCount"_s, DIN_COMANDA(comanda.NumarProfileCuBolta())},
    {u"DelivDist_destination_addresses"_s, DIN_COMANDA(comanda.DateOferta().DistLiv.destination_addresses)},
    {u"DelivDist_origin_addresses"_s, DIN_COMANDA(comanda.DateOferta().DistLiv.origin_addresses)},
    {u"DelivDist_distance_text"_s, DIN_COMANDA(comanda.DateOferta().DistLiv.distance_text)},
    {u"DelivDist_distance_Km"_s, DIN_COMANDA(comanda.DateOferta().DistLiv.Km)},
    {u"DelivDist_manual_value"_s, DIN_COMANDA(Bifa(comanda.DateOferta().DistLiv.IntrodusManual))},
};
#undef DIN_COMANDA

// The order whose clients a report shows: the selected one, else the first when all have the same client.
TComandaCFU* ComandaClientului(TComandaCFU* selectata, const TListare::TComenzi& comenzi) {
    // Also leaves early on an empty list, so front() below has an element. The result is then null
    // and the callers must allow for it.
    if (selectata || comenzi.empty()) return selectata;
    const auto acelasi = [&](const TComandaCFU* comanda) {
        return comanda->IDUnicClient() == comenzi.front()->IDUnicClient();
    };
    // Orders of clients A, A give the first order; A, B give null, as no single client could be
    // shown.
    return std::ranges::all_of(comenzi, acelasi) ? comenzi.front() : nullptr;
}

} // namespace

// Reads ComandaSel, which may be null: the variables then take the general settings or their
// defaults. A listing with glass optimisation calls it twice, so each step has to bear repetition.
void TListare::SeteazaParametriiRaportului() {
    const TSetariNV& setari = *FNVEng->SetariNV();
    TDefinitiiRapoarte& definitii = *FNVEng->DefRapoarte();
    // VAT comes from the selected order if there is one, otherwise from the settings. A production
    // cycle below 1 means none and is shown as "-". The price and the VAT use
    // FVarNV->AFormatSettings, not the FormatSettings() behind Numar.
    const TNVNameValuePair variabile[] = {
        {u"FastReportPath"_s, FVarNV->sFastReport_Path},
        {u"DenumireRaport"_s, DenumireRaportSelectat()},
        {u"DenumireRaportTradusa"_s, FNVEng->TrsEng()->TranslateReportName(DenumireRaportSelectat(), false)},
        {u"LimbaNilvo"_s, FNVEng->TrsEng()->LangASCIIName()},
        {u"ProcentConversieValuta"_s, setari.ConsumSiOferta_ProcentConversieValuta},
        {u"PretMinimMontajAccesorii"_s, FloatInText(setari.SetariAccesorii_PretMinimMontaj, FVarNV->AFormatSettings)},
        {u"ProcentTVA"_s,
         FloatInText(ComandaSel ? ComandaSel->TVA() : setari.ConsumSiOferta_TVA, FVarNV->AFormatSettings)},
        {u"TextInclus"_s, setari.ListareOferta_TextInclus},
        {u"LinieNoua"_s, u"\r\n"_s},
        {u"BucPunct"_s, FNVEng->RS()->rsBucPunct},
        {u"CodCicluProd"_s, SetariGenerale_CodCP < 1 ? u"-"_s : QString::number(SetariGenerale_CodCP)},
        {u"VedereDinInterior"_s, Bifa(FNVEng->VarDefO()->swDesenVedereDinInterior)},
        {u"SistemImperial"_s, Bifa(definitii.swDesenInSistemImperial)}};
    for (const auto& [nume, valoare] : variabile) Rapoarte_SetParam(nume, valoare);
    SeteazaVariabileleComenzii();
    GenereazaNumeComenziSiScrieInParamRapoarte();
    DeschideOfertaSiComenzile();
    DeschideClientii();

    definitii.ListareColor = setari.ListareOferta_ListareColor;
    // Clamped because the setting is a plain number while the type has three states: 5 becomes
    // cbGrayed and -1 becomes cbUnchecked.
    definitii.ListareFeronerie =
        TCheckBoxState(std::clamp<int>(setari.ListareOferta_ListareFeronerieDoc, cbUnchecked, cbGrayed));
    // A thickness of 0 stands for the switched-off setting, whatever value is stored beside it.
    definitii.GrosimeLinii = setari.ListareOferta_swGrosimeLinii ? setari.ListareOferta_GrosimeLinii : 0;
}

void TListare::SeteazaVariabileleComenzii() {
    // The functions in the table dereference the order, so they are called only when there is one;
    // otherwise the row's fixed value is used.
    for (const TVariabilaComanda& variabila : VariabileleComenzii)
        Rapoarte_SetParam(variabila.Nume, ComandaSel ? variabila.Valoare(*ComandaSel) : variabila.FaraComanda);
    if (ComandaSel) SeteazaValorileGlobale();
}

// The order's own values win over the catalogue's, its markup variables over both.
void TListare::SeteazaValorileGlobale() {
    const QString prefix = u"GVal_"_s;
    // Writes GVal_ plus the code, and the same name with _Obs for the remark. Both passes use the
    // same names, so a later one overwrites an earlier one. The catalogue passes an empty remark,
    // so that _Obs exists for its codes too.
    const auto dinTabel = [&](TDataSet& tabel, bool cuObservatii) {
        if (!tabel.Active()) return;
        for (tabel.First(); !tabel.Eof(); tabel.Next()) {
            const QString nume = prefix + ValoareCampText(tabel, u"Cod"_s);
            Rapoarte_SetParam(nume, tabel.FieldByName(u"Valoare"_s).AsFloat());
            Rapoarte_SetParam(nume + u"_Obs"_s, cuObservatii ? ValoareCampText(tabel, u"Observatii"_s) : Gol);
        }
    };
    // The order of the three steps sets the priority. If K is 1.2 in the catalogue, 1.5 in the
    // order and 2 among the markup variables, GVal_K ends as 2, while GVal_K_Obs keeps the remark
    // from the order.
    dinTabel(FNVEng->TabConsDeb()->cdsValoriGlobale, false);
    dinTabel(*ComandaSel->FValoriGlobale, true);
    for (const TVariabila& variabila : ComandaSel->FVariabileAdausuri)
        if (variabila.EsteVariabila) Rapoarte_SetParam(prefix + variabila.Den, variabila.Val);
}

void TListare::DeschideOfertaSiComenzile() {
    TDateLoc& date = *NVEng_DateLoc;
    FNVEng->FunctiiNV()->SeteazaSQLQueryOferteBCuID_Temp(ComandaSel);
    // Must follow the line above, which prepares uqOferteB for the selected order. A closed query
    // and an empty one both give "X".
    Rapoarte_SetParam(u"OfertaInexistenta"_s, Bifa(!AreRand(date.uqOferteB)));
    FCreareTab->CreazaTabelListaOferte(ListaComenziSel);

    QString conditie = FiltruCodUnicComenzi(ListaComenziSel);
    // With no orders to filter by, the query still has to open for the template, so it gets a
    // condition that yields no rows.
    if (conditie.isEmpty()) conditie = NiciunRand;
    date.SeteazaSQLQueryComenzi(date.uqComenziB, conditie);
    date.uqComenziB.Open();

    // Closed first, because its statement is about to change. Unless the order was opened from the
    // ComenziEx list, the query only gets a statement without rows and is not opened here.
    date.uqComenziEx2.Close();
    if (!ComandaSel || !ComandaSel->DeschisDinListaDeComenziEx())
        date.SeteazaSQLQueryComenziExX(date.uqComenziEx2, FNVEng->DataCurentaServerSauLocal(), NiciunRand);
    else if (date.SeteazaSQLQueryComenziExX(date.uqComenziEx2, ComandaSel->FDataTabelComenziEx, conditie, {}, 1, true))
        date.uqComenziEx2.Open();
    FNVEng->FunctiiNV()->SeteazaSQLQueryTabelSursaOferta(ComandaSel);
}

// A client that the local database does not know yet is registered from the order.
void TListare::DeschideClientii() {
    TDateLoc& date = *NVEng_DateLoc;
    const TComandaCFU* comanda = ComandaClientului(ComandaSel, ListaComenzi);
    // The first pass serves the order's main client and the second the optional second one, which
    // counts only if its ID is filled in.
    for (const int nr : {1, 2}) {
        const bool areClient = comanda && (nr == 1 || !comanda->IDUnicClient(2).isEmpty());
        // Without a client the query runs with an ID meant to match nobody. It is then open but
        // empty, and the template can read it and test the variable set below.
        const QString id = areClient ? comanda->IDUnicClient(nr) : u"ID inexistent"_s;
        TSqlQuery& client = nr == 1 ? date.uqClienti2 : date.uqClienti2_2;
        nr == 1 ? date.SeteazaSQLQueryClienti2(id) : date.SeteazaSQLQueryClienti2_2(id);
        client.Open();
        // The order's own client data fill the gap, and the refresh makes the new row visible in
        // the query that is already open. The variable below is set after this, so it shows "X"
        // only if the client is still not found.
        if (areClient && client.IsEmpty()) {
            FNVEng->FunctiiNV()->InregistreazaClientInBazaDeDate(
                id, nr == 1 ? comanda->DateClient() : comanda->DateClient2(), false);
            client.Refresh();
        }
        Rapoarte_SetParam(nr == 1 ? u"ClientInexistent"_s : u"Client2Inexistent"_s, Bifa(client.IsEmpty()));
    }
}

// Names and codes come from the given list of profiles, or without one from the selected orders.
// SeteazaParametriiRaportului passes none, so a later call from there replaces what a list had
// set.
void TListare::GenereazaNumeComenziSiScrieInParamRapoarte(const std::vector<TListaProfile>* AListaProfile) {
    QStringList nume, coduri;
    if (AListaProfile) {
        const TComenziDinLista comenzi = NumeSiCoduriComenziDinListaProfile(*AListaProfile);
        nume = {comenzi.Nume};
        // The codes arrive separated by bars; empty parts are dropped before joining, so "12||15"
        // becomes "12, 15".
        coduri = comenzi.CoduriComanda.split(u'|', Qt::SkipEmptyParts);
    } else {
        for (const TComandaCFU* comanda : ListaComenziSel) {
            nume.append(comanda->DoarFisierComanda());
            coduri.append(QString::number(comanda->FCodUnic));
        }
    }
    const QString textNume = nume.join(u", "_s), textCoduri = coduri.join(u", "_s);
    Rapoarte_SetParam(u"NumeComenzi"_s, textNume);
    Rapoarte_SetParam(u"CoduriUniceComenzi"_s, textCoduri);
    // The copies kept in the fields are cut to 1000 characters; the report variables above hold
    // the full texts.
    FSetariGenerale_NumeComenzi = textNume.left(1000);
    FSetariGenerale_CoduriUniceComenzi = textCoduri.left(1000);
}

void TListare::SetCodBareOptimizare(const QString& text) { Rapoarte_SetParam(u"CodBareOptimizare"_s, text); }
void TListare::SetCodSetariMasini(const QString& text) { Rapoarte_SetParam(u"CodSetariMasini"_s, text); }
void TListare::SetDenSetariMasini(const QString& text) { Rapoarte_SetParam(u"DenSetariMasini"_s, text); }
void TListare::SetNrStocOpti(int numar) { Rapoarte_SetParam(u"NrStocOpti"_s, QString::number(numar)); }

void TListare::SetNrFisierCNC(int numar) {
    // The same number goes out under three names, so a template may read whichever it uses.
    for (const QString& nume : {u"NrFisCentruP"_s, u"CentruP_NrExportCNC"_s, u"NrExportCNC"_s})
        Rapoarte_SetParam(nume, QString::number(numar));
}

// Only the first call of each function in a line.
void TListare::ActualizeazaFunctiiTS() {
    // The lines are changed in place in the loaded report, so this must run after the template is
    // loaded and before its script is used; a reload brings the old calls back.
    for (QString& linie : FfrxReport1->ScriptText)
        for (const QString& apel :
             {u"NV_IndexFieldNames("_s, u"NV_TableFilter("_s, u"NV_TableLocate("_s, u"NV_SetMasterDetail("_s})
            if (const qsizetype loc = linie.indexOf(apel, 0, Qt::CaseInsensitive); loc >= 0)
                linie.replace(loc + apel.size() - 1, 1, u"TS(<NVEngine>, "_s);
}
