// Passes an offer into production: each group of its elements (GrupeElemente.h) becomes a row of "Comenzi" with a code and
// a file of its own.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/GrupeElemente.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Check.h"
#include "platform/base/NVLog.h"

namespace {

const QString CheieOferta = u"IDUnicOferta"_s;
// The numbers are compared directly with the setting, so they must stay as they are; with a value
// other than these two nothing is exported.
enum TExportConsum { ecAlComenzii = 2, ecInsumat = 3 }; // values of the setting "ExAutoLaTrecereaInProd"

// The columns that an order takes from its offer's row: texts, with an empty one for NULL, and the others as they are.
const QString TexteCopiate[] = {u"CodIntern"_s,     u"CodIntern2"_s,  u"CreatDe"_s,         u"TrimisDe"_s,
                                u"InregistratDe"_s, u"Obs"_s,         u"Dealer"_s,          u"DZ_Cod"_s,
                                u"CP_Cod"_s,        u"FT_Cod"_s,      u"Div1_Cod"_s,        u"OrasLivrare"_s,
                                u"JudetLivrare"_s,  u"TaraLivrare"_s, u"CodPunctOfertare"_s};
const QString ValoriCopiate[] = {u"NrOferta"_s, u"CodUnicOferta"_s, u"DataLivrare"_s, u"DataMontaj"_s};

// One passage of one offer, made for a single call of Executa. The slow work, opening the file and
// calculating the consumption, is done before the transaction; inside it the orders are inserted
// and the offer is marked. FCFU starts as the whole offer and is then turned into each order in
// turn, while FRand goes on giving the values that the offer's row had at the start.
class TTrecere {
public:
    // The options are kept by reference and must outlive the object. The table name is joined into
    // SQL text, hence NumeSQL. The server's time is taken once, so that the orders and the offer
    // carry the same moment. FDateLoc has to stay declared before FAcum and FRand, which are
    // initialised from it.
    TTrecere(TNVEngine& engine, const QString& tabelOferte, const QString& idUnicOferta,
             const TOptiuniTrecereInProductie& optiuni)
        : FNVEng(engine), FFunctii(*engine.FunctiiNV()), FDateLoc(*engine.DateLoc()), FSetari(*engine.SetariNV()),
          FTabel(NumeSQL(tabelOferte)), FID(idUnicOferta), FOptiuni(optiuni), FAcum(FDateLoc.DataDePeServer()),
          FRand(&FDateLoc.ucDL), FCFU(&engine) {}

    TArrayOfTCodUnicSiElemente Executa(IGenericProgressBar* prog);

private:
    void Spune(const QString& mesaj) const;
    bool Deschide(IGenericProgressBar* prog);
    // Each call starts a new row that holds only the offer's ID: the key for an update, and for an
    // inserted order the link back to its offer.
    TRandSQL RandulOfertei() const { return TRandSQL(FDateLoc).ID(CheieOferta, FID); }
    bool EsteTrecuta() const { return FFunctii.OfertaEsteInLucruSauExecutata(FID); }
    TArrayOfTCodUnicSiElemente Refuza() const;
    void PuneCentrulDeProductie();
    TConsum Calculator() const;
    void CalculeazaConsum(bool cuOptimizare);
    void CalculeazaConsumLaTrecere();
    void ExportaConsumul();
    TArrayOfTCodUnicSiElemente InsereazaComenzileDinOferta();
    void InsereazaComanda(const TCodUnicSiElemente& comanda, const QByteArray& consum, const QByteArray& statistica);
    void MarcheazaOferta(const TArrayOfTCodUnicSiElemente& comenzi);

    TNVEngine& FNVEng;
    TFunctiiNV& FFunctii;
    TDateLoc& FDateLoc;
    const TSetariNV& FSetari;
    const QString FTabel, FID;
    const TOptiuniTrecereInProductie& FOptiuni;
    const TDateTime FAcum;
    TSqlQuery FRand; // the offer's, as it was at the start
    TComandaCFU FCFU;
};

// An empty result means that nothing was passed. The user gets a message when the offer has
// already been passed or its file cannot be opened, but none when its row is missing.
TArrayOfTCodUnicSiElemente TTrecere::Executa(IGenericProgressBar* prog) {
    FRand.Open(u"SELECT * FROM "_s + FTabel + u" WHERE IDUnicOferta=:ID"_s,
               {u"ID"_s, FDateLoc.ValoareParamIDUnicOferta(FID)});
    if (FRand.IsEmpty()) return {};
    // A first look, without any lock, that spares the opening and the calculation for an offer
    // already passed.
    if (EsteTrecuta()) return Refuza();
    if (!Deschide(prog)) {
        Spune(FNVEng.RS()->rsFisierulNuPoateFiDeschis);
        return {};
    }
    if (prog) prog->HidePB();
    // The file must belong to the row it was read from. Both the ID and the code are compared, and
    // a difference stops the passage before anything has been written.
    if (FCFU.FIDUnicOferta != FID || FCFU.DateOferta().CodUnicOferta != ValoareCampInt(FRand, u"CodUnicOferta"_s))
        throw Exception(FNVEng.RS()->rsEroareInterna);

    // The codes are generated before the consumption is calculated, but saved only inside the
    // transaction; the result is kept until then.
    const bool auCoduriNoi = FFunctii.GenereazaCodUnicElement(FCFU, false);
    CalculeazaConsumLaTrecere();

    TArrayOfTCodUnicSiElemente comenzi;
    // All the writes belong together: a failure at the second of three orders must not leave the
    // first one behind, nor a marked offer without its orders.
    FDateLoc.ucDL.AllOrNothing([&] {
        // The offer is held first and asked about afterwards. In the other order, another user
        // could pass it between the question and the hold.
        TineOferta(FDateLoc, FTabel, FID);
        // This leaves only the lambda; the list stays empty, and the last line of the method turns
        // that into the refusal message.
        if (EsteTrecuta()) return; // by another user, a moment ago
        PuneCentrulDeProductie();
        if (auCoduriNoi) FFunctii.SalveazaInDateLocConsumElement(FCFU);
        comenzi = InsereazaComenzileDinOferta();
        MarcheazaOferta(comenzi);
    });
    return comenzi.empty() ? Refuza() : comenzi;
}

// A second order would have the same element codes.
TArrayOfTCodUnicSiElemente TTrecere::Refuza() const {
    const QString fisier = ValoareCampText(FRand, u"NumeFisier"_s);
    Spune(FormateazaMesaj(FNVEng.RS()->rsOfertaXEsteInLucruSauExecutata, {fisier.isEmpty() ? FID : fisier}));
    return {};
}

void TTrecere::PuneCentrulDeProductie() {
    if (FSetari.Liste_cbxCentruProdImplicit.isEmpty()) return;
    RandulOfertei()
        .Text(u"CP_Cod"_s, FSetari.Liste_cbxCentruProdImplicit)
        .Update(FTabel, CheieOferta)
        .Executa(FDateLoc.ucDL);
}

void TTrecere::Spune(const QString& mesaj) const {
    if (FOptiuni.ListaMesaje)
        *FOptiuni.ListaMesaje << mesaj;
    else
        FNVEng.ShowMessage(mesaj);
}

// Returns false for an empty or a damaged file, and Executa then shows one message for both. Other
// exceptions go on to the caller.
bool TTrecere::Deschide(IGenericProgressBar* prog) {
    const QByteArray continut = FisierulOfertei(FDateLoc, FTabel, FID);
    if (continut.isEmpty()) return false;
    TParametriDeschidere parametri{.TipVerificare = tvcCompletStrict, .TipListaDeschidere = tlOferte};
    // Only a name that ends in a digit carries a date from which the table's date can be taken.
    if (FTabel.back().isDigit()) parametri.DataTabelO = TDateLoc::DataTabelOferteDinNume(FTabel); // not "Oferte_Temp"
    try {
        return FCFU.Deschide(continut, parametri, prog).Ok;
    } catch (const EFisierComandaDeteriorat& e) {
        // The user is told only that the file cannot be opened, so the details are kept in the
        // log.
        TNVLog::ScrieInLog(FID + u": "_s + TextExceptie(&e));
        return false;
    }
}

// ---- Consumption ----

TConsum TTrecere::Calculator() const {
    // A new calculator for each run; the message lists it receives still belong to the engine's
    // variables.
    return TConsum(FNVEng.VarNV()->Mesaje.get(), FNVEng.VarNV()->MesajeWarn.get(), FOptiuni.AfiseazaMesajeTree,
                   &FNVEng);
}

void TTrecere::CalculeazaConsum(bool cuOptimizare) {
    TConsum calculator = Calculator();
    calculator.OptiPtNecesarObligatoriu = cuOptimizare;
    calculator.CalculatieConsum(FCFU, 1, true);
}

void TTrecere::CalculeazaConsumLaTrecere() {
    // The elements of files last saved before 12.0.59 are marked for a new calculation: 12.0.58
    // is, 12.0.59 is not, unless the setting asks for it. The marking must come before the
    // calculation.
    if (FCFU.FVer_NilvoLaUltimaSalvare.LowerThan(12, 0, 59) || FSetari.ConsumSiOferta_cbxReConsumInProd)
        FCFU.SeteazaSwReconsumLaToateElementele();
    CalculeazaConsum(FSetari.OptiPtNecesarObligatoriuLaTrecereInProd);
    try {
        ExportaConsumul();
    } catch (const std::exception& e) { // production does not wait for the export
        Spune(TextExceptie(&e));
    }
}

void TTrecere::ExportaConsumul() {
    const int ce = FSetari.ExportConsum_ExAutoLaTrecereaInProd;
    if (!FOptiuni.ExportaConsum || (ce != ecAlComenzii && ce != ecInsumat)) return;
    if (ce == ecInsumat)
        Calculator().CalculatieConsumInsumat(
            {&FCFU}, 1, true, FSetari.FormatExportConsum_cbxExportConsum_InsumeazaStrictDupaCod, mnfuToate);
    // For 3 this is the summed table, so the summed run above has to come first; for 2 it is the
    // order's own. No rows are copied.
    TDataSet& consum = ce == ecInsumat ? FNVEng.DateList()->cdsConsum : *FCFU.FConsum;
    FOptiuni.ExportaConsum(FCFU.DoarFisierComanda(), consum, FCFU, ce == ecInsumat, false);
}

// ---- The rows ----

TArrayOfTCodUnicSiElemente TTrecere::InsereazaComenzileDinOferta() {
    const QString tabel2 = TDateLoc::NumeTabelOferte2DinOferte(FTabel);
    // Remembered before the groups are made and put back for each order, so that a change made on
    // the way does not pass from one order to the next.
    const bool ascundeFerUsi = FCFU.FAscundeFerUsi;
    // Read once for all the orders; without a value they get empty bytes.
    const QByteArray statistica =
        FDateLoc.SalveazaInStreamCampDinOferte2(tabel2, FID, u"VarStatistica"_s).value_or(QByteArray());
    const QStringList grupe = CreazaGrupeElemente(FCFU, FSetari);
    // Archived while FCFU still holds the whole offer; the same bytes go into the row of each
    // order.
    const QByteArray consum = ConsumArhivat(FCFU);
    // The offer keeps the element codes that its orders carry; an external file would hide them.
    RandulOfertei()
        .Blob(u"Fisier"_s, FCFU.Salveaza())
        .Text(u"CaleFisier"_s, u""_s)
        .Update(tabel2, CheieOferta)
        .Executa(FDateLoc.ucDL);

    TArrayOfTCodUnicSiElemente comenzi;
    // From here on FCFU is no longer the offer, so whatever has to be saved of the offer must be
    // saved above.
    for (const QString& elemente : grupe) {
        comenzi.push_back({FFunctii.GenereazaCodUnicComanda(), elemente});
        // The code is set before the file name is asked for, because the name is made from FCFU
        // and may contain it.
        FCFU.FCodUnic = comenzi.back().CodUnic;
        FCFU.SetFisierComanda(FFunctii.NumeFisierSalvat(FCFU));
        FCFU.FTipListaLaDeschidere = tlComenzi;
        FCFU.FAscundeFerUsi = ascundeFerUsi;
        FCFU.SeteazaElementeleComenzii(elemente);
        // The needs optimised for the whole offer do not fit one group of its elements, so they
        // are calculated again after the elements are set.
        if (FSetari.FolosesteOptimizareaPtNecesar && FSetari.OptiPtNecesarObligatoriuLaTrecereInProd)
            CalculeazaConsum(true);
        InsereazaComanda(comenzi.back(), consum, statistica);
    }
    return comenzi;
}

// Expects FCFU to be set to this order already: its code, file name and elements go into the saved
// file and into the summary.
void TTrecere::InsereazaComanda(const TCodUnicSiElemente& comanda, const QByteArray& consum,
                                const QByteArray& statistica) {
    const QString tabel = u"Comenzi"_s;
    TRandSQL rand = RandulOfertei();
    rand.Int(u"CodUnic"_s, comanda.CodUnic).Text(u"Elemente"_s, comanda.Elemente);
    rand.Blob(u"Fisier"_s, FCFU.Salveaza()).Blob(u"Consum"_s, consum).Blob(u"VarStatistica"_s, statistica);
    rand.Text(u"TrecutInProdDe"_s, FNVEng.VarNV()->sUserName).DataOra(u"DataTrecutInProd"_s, FAcum);
    rand.Text(u"InLucru"_s, u""_s).Text(u"Salvari"_s, u""_s);
    PuneSumarulComenzii(rand, FCFU);

    for (const QString& coloana : TexteCopiate) rand.Text(coloana, ValoareCampText(FRand, coloana));
    for (const QString& coloana : ValoriCopiate) rand.Copie(coloana, FRand.FieldByName(coloana));
    rand.ID(u"IDUnicClient"_s, ValoareCampText(FRand, u"IDUnicClient"_s));
    // The delivery date is stored twice, so that the first one remains known when DataLivrare is
    // changed later.
    rand.Copie(u"DataLivrareInitiala"_s, FRand.FieldByName(u"DataLivrare"_s));

    // Both calls add their parameters to the row and return the matching pieces of SQL, so they
    // must run before the INSERT is put together.
    const TTexteCampuriSup copiate =
        FFunctii.CopiereCampuriSupDinTabelInTabel(ttcsOfCom, rand.FParams, FRand, FDateLoc.utCampuriSupOfCom);
    const TTexteCampuriSup derivate =
        FFunctii.AdaugaCampuriSupCuParametriPtScriere(TTipScriereSQL::INSERT, FCFU, rand.FParams, tabel);
    // Columns and values are joined in the same order, copied ones first; they match by position.
    rand.Insert(tabel, {copiate.Campuri + derivate.Campuri, copiate.Values + derivate.Values}).Executa(FDateLoc.ucDL);
}

void TTrecere::MarcheazaOferta(const TArrayOfTCodUnicSiElemente& comenzi) {
    TRandSQL rand = RandulOfertei();
    rand.Bifa(u"TrecutInProductie"_s, true).Text(u"TrecutInProdDe"_s, FNVEng.VarNV()->sUserName);
    rand.DataOra(u"DataTrecutInProd"_s, FAcum).Update(FTabel, CheieOferta).Executa(FDateLoc.ucDL);

    QStringList coduri;
    // Two orders with the codes 101 and 102 are recorded as "CodUnicComanda=101,102".
    for (const TCodUnicSiElemente& comanda : comenzi) coduri << QString::number(comanda.CodUnic);
    const auto text = [this](const QString& coloana) { return ValoareCampText(FRand, coloana); };
    FDateLoc.InregistrareActiunePeServer(u"Trecere în producție"_s, ValoareCampInt(FRand, u"CodUnicOferta"_s), 0, FID,
                                         text(u"CodIntern"_s), text(u"CodIntern2"_s), text(u"NumeFisier"_s),
                                         u"CodUnicComanda="_s + coduri.join(u','));
}

} // namespace

TArrayOfTCodUnicSiElemente TFunctiiNV::TreceOfertaInProductie(const QString& tabelOferte, const QString& idUnicOferta,
                                                              const TOptiuniTrecereInProductie& optiuni,
                                                              IGenericProgressBar* prog) {
    // TTrecere turns both pointers into references in its constructor, so they have to be checked
    // before it is made.
    NV_CHECK(FDateLoc && FNVEng->SetariNV());
    return TTrecere(*FNVEng, tabelOferte, idUnicOferta, optiuni).Executa(prog);
}
