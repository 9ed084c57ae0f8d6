// Stores an order where it came from: its row of "Comenzi", its two rows of the offers list, or a file on disk.
#include "design/engine/offers/Salvare.h"

#include "KSComponents/files/ArhivaZip.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/BazaDateCDS.h"
#include "containers/FisierPartajat.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/ScrieConsumElement.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"
#include "platform/base/Cai.h"
#include "platform/base/Check.h"
#include "platform/base/NVLog.h"

#include <QBuffer>
#include <QDir>

namespace {

// Sets how many FisierVechiN and DataModificareN columns AtribuiriIstoric shifts, so the second
// offers table needs both sets, numbered 1 to 10. A higher value without new columns would make
// the history UPDATE fail.
constexpr int VersiuniPastrate = 10;
constexpr int LiniiDespreSprosuri = 10;
const QString LinieNoua = u"\r\n"_s;

// One attempt to save one order. Every refusal but that of missing tables is told to the user.
class TSalvare {
public:
    TSalvare(TComandaCFU& cfu, const TOptiuniSalvareComanda& optiuni, IGenericProgressBar* prog)
        : FCFU(cfu), FOptiuni(optiuni), FProg(prog), FNVEng(*cfu.FNVEng), FFunctii(*cfu.FFunctiiNV), FRS(*cfu.FRS) {}

    std::optional<TSalvarePregatita> Pregateste(bool chiarDacaEsteReadOnly);
    void AplicaReadOnly() { FFunctii.PuneOfertaPeReadOnlyDacaEsteCazul(FCFU, OfertaExistaInTalvik(FNVEng)); }

private:
    // Returns false so that a check can show its message and end in one statement.
    bool Refuza(const QString& mesaj) {
        FNVEng.ShowMessage(mesaj);
        return false;
    }
    bool UtilizatorulPoateSalva(bool chiarDacaEsteReadOnly);
    bool ModelulEstePermis();
    bool CodurilePermit();
    bool ConsumulPermite();
    bool SalveazaInComenzi();
    bool SalveazaInOferte();
    bool SalveazaInFisier();
    void PuneDateleEditate(TRandSQL& rand);
    void AdaugaConsumul();
    QString CaleAutomata() const { return ExtrageCaleFisier(FCFU.FisierComanda()) + FFunctii.NumeFisierSalvat(FCFU); }
    TDateLoc& DateLoc() const { return *FNVEng.DateLoc(); }

    TComandaCFU& FCFU;
    // Held by reference, so the options must outlive this object. The functions Pregateste hands
    // out capture the order and not this object, and so may run after it is gone.
    const TOptiuniSalvareComanda& FOptiuni;
    IGenericProgressBar* FProg;
    TNVEngine& FNVEng;
    TFunctiiNV& FFunctii;
    const TNVTrsStringsV2& FRS;
    // Filled in the order in which the statements must run, then moved out by Pregateste.
    std::vector<TInstructiuneSQL> FInstructiuni;
    // Set by CodurilePermit, but run through Inainte, because it has to be the first thing in the
    // storing transaction.
    std::function<void()> FVerificaCodurile;
};

// The checks run from the cheapest question, whether the user may write, to those that change or
// compute something, and stop at the first refusal. Codes are given before the consumption is
// calculated and before FCFU.Salveaza builds the file, so that both work on elements that already
// have their codes. An empty result means there is nothing to execute.
std::optional<TSalvarePregatita> TSalvare::Pregateste(bool chiarDacaEsteReadOnly) {
    if (!UtilizatorulPoateSalva(chiarDacaEsteReadOnly) || !ModelulEstePermis()) return {};
    if (!CodurilePermit() || !ConsumulPermite()) return {};

    const bool inComenzi = FCFU.DeschisDinListaDeComenzi();
    // An order opened from "Comenzi" goes back to its row there. Of the rest, those with
    // RetinutPeserver go to the offers tables and the others to disk. The disk file is written
    // right here, during preparation, which is why that branch leaves the list of instructions
    // empty.
    if (!(inComenzi ? SalveazaInComenzi() : FCFU.RetinutPeserver() ? SalveazaInOferte() : SalveazaInFisier()))
        return {};
    TSalvarePregatita salvare{std::move(FInstructiuni)};
    // The order is captured by reference and must still exist when this runs. The codes check may
    // be empty when no code is new, and calling an empty std::function would throw, hence the
    // test.
    salvare.Inainte = [&cfu = FCFU, verificaCodurile = std::move(FVerificaCodurile)] {
        if (verificaCodurile) verificaCodurile();
        cfu.SalvarePartialDateOfertaInTabel();
    };
    // Orders in "Comenzi" are left out because AdaugaConsumul already stores their consumption in
    // the row itself.
    if (!inComenzi) salvare.Dupa = [&cfu = FCFU] { cfu.FFunctiiNV->SalveazaInDateLocConsumElement(cfu); };
    return salvare;
}

bool TSalvare::UtilizatorulPoateSalva(bool chiarDacaEsteReadOnly) {
    if (FFunctii.OferteReadOnly(FCFU.FDateCreare.NumeUtilizator))
        return Refuza(FormateazaMesaj(FRS.rsXNuAreDreptulDeAModificaOferteleAltuia, {FCFU.FVarNV->sUserName}));
    // Clearing the flag or working it out again must come before IsReadOnly is asked below,
    // otherwise a stale flag would decide. Clearing it doesn't open orders from
    // DeschisDinListaDeComenziEx, which are refused either way.
    if (chiarDacaEsteReadOnly)
        FCFU.SetIsReadOnly(false);
    else
        AplicaReadOnly();
    if (FCFU.DeschisDinListaDeOferte() && !MarcajelePermitModificarea(FCFU)) return false;
    if (FCFU.IsReadOnly() || FCFU.DeschisDinListaDeComenziEx()) return Refuza(FRS.rsFisierReadOnly);
    return true;
}

// Both checks return a text that says where the problem is, or nothing when there is none. That
// text becomes the middle line of the message, between the reason and the sentence that the file
// can't be saved. The second check is skipped when the save is not interactive.
bool TSalvare::ModelulEstePermis() {
    const auto refuza = [this](const QString& motiv, const QString& unde) {
        return Refuza(motiv + LinieNoua + unde + LinieNoua + FRS.rsFisierulNuPoateFiSalvat);
    };
    if (const auto pozitie = FFunctii.AreCCVDescExtSiOchiFixInTocSiNuEstePermis(FCFU))
        return refuza(FRS.rsNuSuntPermiseDescExtSiOchiuriFixeInToc, *pozitie);
    if (!FOptiuni.swSalvareInteractiva) return true;
    if (const auto geamuri = FFunctii.AreSprosuriInterioareInterzise(FCFU, LiniiDespreSprosuri))
        return refuza(FRS.rsSprosuriInterioarePeGeamuriInterzise, *geamuri);
    return true;
}

bool TSalvare::CodurilePermit() {
    TCoduriLaSalvare coduri = GenereazaCoduriLaSalvare(FCFU);
    if (coduri.Refuz) return Refuza(*coduri.Refuz + LinieNoua + FRS.rsFisierulNuPoateFiSalvat);
    // Kept for later instead of being called: its protection against other users lasts until the
    // end of the transaction it runs in, and that transaction has not started yet.
    FVerificaCodurile = std::move(coduri.Verifica);
    return true;
}

// A blocked result ends the save with no further message from here. Blocking messages held by the
// order are looked at after the calculation and refuse the save even if the calculation itself
// went through.
bool TSalvare::ConsumulPermite() {
    const auto consum = TConsumHelper::CalculeazaConsumDacaEsteNecesarCuRezultat(
        FCFU, FOptiuni.swOptiPtNecesarObligatoriuConsum, FOptiuni.swAfiseazaMesajeConsum);
    if (consum.Rezultat == rccSalvareBlocata) return false;
    if (FCFU.AreMsgBlockSave())
        return Refuza(FRS.rsFisierulNuPoateFiSalvat + LinieNoua + LinieNoua + FCFU.MsgBlockSaveText());
    return true;
}

// Holds the columns that "Comenzi" and the offers table have in common, so a column added here
// must exist in both.
void TSalvare::PuneDateleEditate(TRandSQL& rand) {
    const TDateOferta& oferta = FCFU.DateOferta();
    rand.Acum(u"DataModificare"_s);
    rand.Text(u"CodIntern"_s, FCFU.CodInternComanda()).Text(u"CodIntern2"_s, FCFU.CodIntern2Comanda());
    rand.Text(u"Obs"_s, oferta.Obs);
    rand.DataOra(u"DataLivrare"_s, oferta.DataLivrare).DataOra(u"DataMontaj"_s, oferta.DataMontaj);
    rand.Text(u"CodClient"_s, FCFU.DateClient().CodClient).ID(u"IDUnicClient"_s, FCFU.IDUnicClient());
    rand.Text(u"Dealer"_s, oferta.Dealer, 30).Text(u"CodPunctOfertare"_s, oferta.CodPunctOfertare, 20);
    // Adds one line per save, with the server's time and the user. In the format, mm is the month
    // and nn the minutes.
    rand.Continua(u"Salvari"_s, FormatDateTime(u"yyyy-mm-dd hh:nn:ss"_s, DateLoc().DataDePeServer()) + u" "_s +
                                    FCFU.FVarNV->sUserName + LinieNoua);
}

bool TSalvare::SalveazaInComenzi() {
    if (!FFunctii.VerificaCodIntern(&FCFU)) return false;
    // The new name is set before FCFU.Salveaza runs, so the file is built from an order that
    // already carries it.
    FCFU.SetFisierComanda(CaleAutomata());

    const QString tabel = u"Comenzi"_s;
    TRandSQL rand(DateLoc());
    rand.Int(u"CodUnic"_s, FCFU.FCodUnic).Blob(u"Fisier"_s, FCFU.Salveaza({}, FProg));
    rand.Blob(u"VarStatistica"_s, FCFU.CreazaTabelVariabileStatisticaInStreamCriptat());
    PuneDateleEditate(rand);
    PuneSumarulComenzii(rand, FCFU);
    // The extra fields bring their own parameters into rand.FParams and their assignments into
    // sup, so this must come before Update puts the statement together.
    const TTexteCampuriSup sup =
        FFunctii.AdaugaCampuriSupCuParametriPtScriere(TTipScriereSQL::UPDATE, FCFU, rand.FParams, tabel);
    FInstructiuni.push_back(rand.Update(tabel, u"CodUnic"_s, sup));
    // back() is the instruction just added, so the message must be set before AdaugaConsumul adds
    // another.
    FInstructiuni.back().MesajFaraRand =
        FormateazaMesaj(FRS.rsFisierulCuCodUnicXNuExista, {QString::number(FCFU.FCodUnic)});

    AdaugaConsumul();
    FNVEng.UI_Globals.RefreshNecesar_Comenzi = true;
    return true;
}

// A consumption that was edited by hand stays, unless an optimisation has changed the losses since.
void TSalvare::AdaugaConsumul() {
    // Asks for the length alone, to avoid fetching the edited consumption just to learn whether
    // there is one.
    TSqlQuery lungime(&DateLoc().ucDL);
    lungime.Open(u"SELECT "_s + DateLoc().SQL_LENGTH(u"ConsumEditat"_s) + u" FROM Comenzi WHERE CodUnic=:CodUnic"_s,
                 {u"CodUnic"_s, FCFU.FCodUnic});
    // With a length of 0 both columns are written below. With 2048 and no change by an
    // optimisation the method returns and the row keeps Consum and ConsumEditat. With 2048 and
    // such a change the user is told that the edits are lost, and both are replaced.
    if (!lungime.IsEmpty() && lungime.Fields(0).AsLargeInt() > 0) {
        if (!FCFU.FswOptiAModificatPierdereaInConsum) return;
        FNVEng.ShowMessage(FRS.rsOptiModificarileLaConsumulActualSeVorPierde);
    }
    TRandSQL rand(DateLoc());
    // ConsumEditat is emptied together with the new Consum, so the next save doesn't take the old
    // edits for current ones.
    rand.Int(u"CodUnic"_s, FCFU.FCodUnic).Blob(u"Consum"_s, ConsumArhivat(FCFU)).Blob(u"ConsumEditat"_s, {});
    FInstructiuni.push_back(rand.Update(u"Comenzi"_s, u"CodUnic"_s));
}

// An offer is split over two tables of the same year: the first has the data that lists show, the
// second the file and its history. Both get their statements here.
bool TSalvare::SalveazaInOferte() {
    const QString cheie = u"IDUnicOferta"_s;
    const QString tabel = TDateLoc::NumeTabelOferte(FCFU.FDataTabelOferta);
    const QString tabel2 = TDateLoc::NumeTabelOferte2(FCFU.FDataTabelOferta);
    if (!FFunctii.VerificaCodIntern(&FCFU) || !DateLoc().TableExists(tabel) || !DateLoc().TableExists(tabel2))
        return false;

    std::optional<TInstructiuneSQL> istoric; // an older version takes the place of the current file
    // A positive FNrOfertaVeche means that an older version is open. Without a question to ask in
    // the options, the file is replaced and the history is not shifted.
    if (FCFU.FNrOfertaVeche > 0 && FOptiuni.IntreabaDacaSaSalvezeOfertaVeche) {
        if (!FOptiuni.IntreabaDacaSaSalvezeOfertaVeche()) return false;
        TRandSQL valori(DateLoc());
        valori.ID(cheie, FCFU.FIDUnicOferta).DataOra(u"DataModificare1"_s, FCFU.DateOferta().DataModificare);
        istoric = {u"UPDATE "_s + tabel2 + u" SET "_s + AtribuiriIstoric() + u" WHERE IDUnicOferta=:IDUnicOferta"_s,
                   valori.FParams};
    }
    const TSetariNV& setari = *FNVEng.SetariNV();
    // The report runs before the file and the summary are built, so that both take the order as
    // the report leaves it.
    if (setari.Rapoarte_cbxTabelOferte_TotalPret && !CalculeazaTotalulDinRaport(FCFU))
        return Refuza(FRS.rsPretulDinRaportulDeOfertaNuPoateFiCalculat);
    if (!setari.MediuDeLucru_SeLucreazaDoarCuFisiereDeOf) FCFU.SetFisierComanda(CaleAutomata());

    TRandSQL fisier(DateLoc());
    fisier.ID(cheie, FCFU.FIDUnicOferta).Blob(u"Fisier"_s, FCFU.Salveaza({}, FProg)).Text(u"CaleFisier"_s, u""_s);
    fisier.Blob(u"VarStatistica"_s, FCFU.CreazaTabelVariabileStatisticaInStreamCriptat());

    TRandSQL rand(DateLoc());
    rand.Text(u"CaleFisier"_s, u""_s);
    PuneDateleEditate(rand);
    PuneSumarulOfertei(rand, FCFU);
    const TTexteCampuriSup sup =
        FFunctii.AdaugaCampuriSupCuParametriPtScriere(TTipScriereSQL::UPDATE, FCFU, rand.FParams, tabel);
    FInstructiuni.push_back(rand.Update(tabel, cheie, sup));
    FInstructiuni.back().MesajFaraRand = FormateazaMesaj(FRS.rsFisierulXNuExista, {FCFU.FIDUnicOferta});
    // Must stay ahead of the file's own statement: it copies Fisier into FisierVechi1, and after
    // the overwrite it would archive the new file instead of the old one.
    if (istoric) FInstructiuni.push_back(*istoric);
    // An offer may have its row in the first table and none in the second; then the file is
    // inserted instead of updated.
    FInstructiuni.push_back(AreOferta(DateLoc(), tabel2, FCFU.FIDUnicOferta) ? fisier.Update(tabel2, cheie)
                                                                             : fisier.Insert(tabel2));
    FNVEng.UI_Globals.RefreshNecesar_Oferte = true;
    return true;
}

bool TSalvare::SalveazaInFisier() {
    const QString veche = FCFU.FisierComanda();
    // Both sides go through CalePeDisc before they are compared. If one file were taken for two,
    // the last step would delete what was just written.
    const auto acelasiFisier = [&](const QString& cale) { return CalePeDisc(cale) == CalePeDisc(veche); };
    const QString folder = ExtrageCaleFisier(veche);
    const bool areFolder = !folder.isEmpty() && QDir(CalePeDisc(folder)).exists();

    QString cale = veche;
    // The user is asked when the old folder is missing or the automatic name differs from the
    // current one. Without CereCaleSiNumeSalvare the order stays under its old path, whatever name
    // was proposed.
    if (const QString propusa = CaleAutomata();
        FOptiuni.CereCaleSiNumeSalvare && (!areFolder || !acelasiFisier(propusa))) {
        FCFU.SetFisierComanda(propusa); // what the user is offered
        cale = FOptiuni.CereCaleSiNumeSalvare();
        // The old path is put back so that an abandoned dialog leaves the order as it was.
        FCFU.SetFisierComanda(veche);
    }
    // A path without a folder, the empty one included, ends the save before anything is written.
    if (ExtrageCaleFisier(cale).isEmpty()) return false;

    FCFU.SetFisierComanda(cale);
    ScrieFisierPartajat(CalePeDisc(cale), FCFU.Salveaza({}, FProg));
    // The old file goes after the new one is written, so an exception while writing leaves it in
    // place. Without the old folder there is nothing to delete.
    if (areFolder && !acelasiFisier(cale)) StergeFisier(veche);
    return true;
}

} // namespace

// ---- Shared steps ----

void TSalvarePregatita::Executa(TSqlConnection& con) const {
    // Called without a test, unlike Dupa, so whoever fills this structure must set Inainte. An
    // exception from any step leaves the later ones undone and goes on to the caller's
    // transaction.
    Inainte();
    for (const TInstructiuneSQL& instructiune : Instructiuni) instructiune.Executa(con);
    if (Dupa) Dupa();
}

bool ScrieComanda(TComandaCFU& cfu, const TOptiuniSalvareComanda& optiuni, IGenericProgressBar* prog) {
    NV_CHECK(cfu.FNVEng->DateLoc());
    // Comes before the preparation, so that the consumption and the file are made from the split
    // profiles.
    cfu.ImparteProfileTocDacaSuntMaiLungiDecatBara();
    // Prepared outside AllOrNothing, since it can show messages and wait for answers, and a
    // transaction opened here would hold its locks meanwhile.
    const auto salvare = cfu.FFunctiiNV->GenereazaSQLPentruSalvareComanda(cfu, false, optiuni, prog);
    if (!salvare) return false;

    TSqlConnection& con = cfu.FNVEng->DateLoc()->ucDL;
    // The line in the log of actions shares the order's transaction, so neither is stored without
    // the other.
    con.AllOrNothing([&] {
        salvare->Executa(con);
        InregistreazaActiunea(cfu.FRS->rsSalveazaOferta, cfu, cfu.DateOferta().CodUnicOferta, cfu.FCodUnic,
                              ObservatiePreturi(cfu));
    });
    // Reached when nothing has thrown. What was an older version is now the current file, and with
    // -1 the next save doesn't shift the history again.
    cfu.FNrOfertaVeche = -1;
    cfu.SetswModificat(false);
    return true;
}

bool CalculeazaTotalulDinRaport(TComandaCFU& cfu) {
    TListare* listare = cfu.FNVEng->Listare();
    // No report runner counts as success, so such an engine can still save offers.
    if (!listare) return true;
    const TListare::TRaportGenerat raport = listare->GenereazaRaportOferta(cfu);
    if (!raport.Mesaj.isEmpty()) cfu.FNVEng->ShowMessage(raport.Mesaj);
    return raport.TotalPretCalculat;
}

QString AtribuiriIstoric() {
    QString text; // oldest first: MySQL assigns from left to right
    // Runs from 10 down to 2: FisierVechi10 takes FisierVechi9, and so on to FisierVechi2, which
    // takes FisierVechi1. The last assignment then fills slot 1 from Fisier, and what was in slot
    // 10 is dropped. In the opposite order each slot would receive the file just copied into the
    // one before it.
    for (int loc = VersiuniPastrate; loc > 1; loc--)
        text += u"FisierVechi%1=FisierVechi%2, DataModificare%1=DataModificare%2, "_s.arg(loc).arg(loc - 1);
    return text + u"FisierVechi1=Fisier, DataModificare1=:DataModificare1"_s;
}

QByteArray ConsumArhivat(TComandaCFU& cfu) {
    QBuffer tabel;
    tabel.open(QIODevice::WriteOnly);
    cfu.FConsumElement->SaveToStream(tabel);
    return ArhiveazaStreamZip(tabel.data());
}

QString ObservatiePreturi(const TComandaCFU& cfu) {
    // Puts the calculated total beside the one kept in DateOferta, so that a difference between
    // them shows in the log.
    return u"TotalPret="_s + FormatFloat(u"0.00"_s, cfu.ValoareComanda(-2)) + u" "_s + cfu.ValutaBaza() +
           u", DateOferta.TotalPret="_s + FormatFloat(u"0.00"_s, cfu.DateOferta().TotalPret);
}

void InregistreazaActiunea(const QString& actiune, const TComandaCFU& cfu, int codUnicOferta, int codUnicComanda,
                           const QString& obs) {
    cfu.FNVEng->DateLoc()->InregistrareActiunePeServer(actiune, codUnicOferta, codUnicComanda, cfu.FIDUnicOferta,
                                                       cfu.CodInternComanda(), cfu.CodIntern2Comanda(),
                                                       cfu.DoarFisierComanda(), obs);
}

std::function<bool(const QString&)> OfertaExistaInTalvik(const TNVEngine& engine) {
    IDateNVTalvik* productie = engine.DateNVTalvik();
    // The empty function has to be tested before it is called. The other one keeps the engine's
    // pointer and must not outlive that object.
    if (!productie) return {};
    return [productie](const QString& idUnicOferta) { return productie->OfertaExista(idUnicOferta); };
}

// ---- The library's routines ----

bool TFunctiiNV::SalveazaComanda(TComandaCFU& comanda, const TOptiuniSalvareComanda& optiuni,
                                 IGenericProgressBar* prog) {
    // Inside a caller's transaction the result is false even when the order was written, and
    // FEsteNouaSiNesalvata keeps its value, because the caller can still roll everything back.
    const bool inTranzactiaApelantului = DateLoc().ucDL.InTransaction();
    if (!ScrieComanda(comanda, optiuni, prog) || inTranzactiaApelantului) return false;
    comanda.FEsteNouaSiNesalvata = false;
    return true;
}

std::optional<TSalvarePregatita> TFunctiiNV::GenereazaSQLPentruSalvareComanda(TComandaCFU& cfu,
                                                                              bool chiarDacaEsteReadOnly,
                                                                              const TOptiuniSalvareComanda& optiuni,
                                                                              IGenericProgressBar* prog) {
    TSalvare salvare(cfu, optiuni, prog);
    std::optional<TSalvarePregatita> pregatita;
    // Marks the order for the duration of the preparation. It is cleared on success, on refusal
    // and on an exception, so it can't stay set.
    cfu.FEsteInSalvare = true;
    try {
        pregatita = salvare.Pregateste(chiarDacaEsteReadOnly);
    } catch (...) {
        cfu.FEsteInSalvare = false;
        // The read-only state is worked out again on this path too, since the preparation may have
        // cleared it. An error here is logged, so that the throw below still passes on the first
        // one.
        try {
            salvare.AplicaReadOnly();
        } catch (const std::exception& e) { // the first error is the one to tell
            TNVLog::ScrieInLog(u"PuneOfertaPeReadOnlyDacaEsteCazul: "_s + TextExceptie(&e));
        }
        throw;
    }
    cfu.FEsteInSalvare = false;
    salvare.AplicaReadOnly();
    return pregatita;
}

void TFunctiiNV::SalveazaInDateLocConsumElement(TComandaCFU& cfu) {
    const TDateTime an = cfu.FDataTabelOferta;
    // Does nothing on SQLite or where the year has no such table, so a save that ends here still
    // succeeds.
    if (DateLoc().ucDL.Kind() == svSQLite || !DateLoc().TableExists(TDateLoc::NumeTabelConsumElement(an))) return;
    // Reopened first because the writer below reads cdsManopera.
    Tab().RedeschideTabele(false, {tabManopera});
    TScrieConsumElementComanda(FNVEng, Tab().cdsManopera)
        .Scrie(cfu, TDateLoc::NumeTabelConsumElement(an), TDateLoc::NumeTabelElemente(an),
               TDateLoc::NumeTabelConsumElementComplet(an));
}
