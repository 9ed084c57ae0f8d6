// Takes the copy of an order file, made here or in another installation, into the offers list: as a new offer, or over the
// offer that it is a copy of.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/IDUnic.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Texte.h"
#include "containers/FisierPartajat.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/Progres.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"

namespace {

// Also serves as a parameter name: the statement in PuneFisierulNou spells out ":IDUnicOferta" and
// must agree with it.
const QString CheieOferta = u"IDUnicOferta"_s;

// Thrown within AllOrNothing, because merely returning from there would keep what has been written
// so far. It is caught right outside and becomes a line of the report.
struct ESalvareRefuzata {}; // leaves a transaction without storing anything

// One copy on its way in, with the lines that tell the caller about it.
class TCopie {
public:
    // The report may be null, in which case Spune drops its lines. The engine is kept by reference
    // and has to outlive the copy.
    TCopie(TNVEngine& engine, QStringList* raport)
        : Comanda(&engine), FNVEng(engine), FFunctii(*engine.FunctiiNV()), FRS(*engine.RS()), FRaport(raport),
          FProgres(engine) {}

    TComandaCFU Comanda;

    bool Citeste(const QByteArray& continut, TDateTime dataTabel);
    void InregistreazaClientii();
    // Returns the file to store, with codes, name and consumption brought up to date. "prefix" begins an error's line.
    QByteArray FisierDeStocat(const QString& prefix);

    void Spune(const QString& linie) const {
        if (FRaport) *FRaport << linie;
    }
    void SpuneAvertismentulCitirii() const {
        if (!FAvertisment.isEmpty()) Spune(Ora() + FAvertisment);
    }
    QString Ora() const;
    QString CuID(const QString& text) const { return text + u" (ID="_s + Comanda.FIDUnicOferta + u")"_s; }
    QString DespreFisier(const QString& mesaj) const { return FormateazaMesaj(mesaj, {Comanda.DoarFisierComanda()}); }
    IGenericProgressBar* Progres() const { return FProgres.get(); }

private:
    TNVEngine& FNVEng;
    TFunctiiNV& FFunctii;
    const TNVTrsStringsV2& FRS;
    QStringList* FRaport;
    TProgres FProgres;
    QString FAvertisment;
};

// The time is that of the call. A prefix built once, as for a new offer, therefore gives all lines
// that begin with it the same time.
QString TCopie::Ora() const {
    const TFormatSettings& formate = FNVEng.VarNV()->AFormatSettings;
    return FormatDateTime(formate.ShortDateFormat + u" "_s + formate.LongTimeFormat, TDateTime::Now()) + u": "_s;
}

// Only a damaged file is turned into false and a log entry; other exceptions pass on to the
// caller.
bool TCopie::Citeste(const QByteArray& continut, TDateTime dataTabel) {
    try {
        const TRezultatDeschidere rezultat = Comanda.Deschide(continut, {.DataTabelO = dataTabel}, Progres());
        // A file can be readable and still carry a message, so it is kept here and told only once
        // the copy has been stored.
        FAvertisment = rezultat.MesajEroare;
        return rezultat.Ok;
    } catch (const EFisierComandaDeteriorat& e) {
        TNVLog::ScrieInLog(TextExceptie(&e));
        return false;
    }
}

// Settles under which identifier each client is stored: a new one, that of a client already known
// by the same CIF, or the one that the copy brought. It changes the order itself, so it must run
// before FisierDeStocat, or the stored file would name other clients than the tables do.
void TCopie::InregistreazaClientii() {
    const TSetariNV& setari = *FNVEng.SetariNV();
    for (int nr = 1; nr <= (setari.SeFolosesteSiClient2 ? 2 : 1); nr++) {
        const TDateClient client = nr == 1 ? Comanda.DateClient() : Comanda.DateClient2();
        if (setari.InregClientNouIntotdeauna) {
            // This setting goes first: while it is on, no client is looked up by CIF, and the
            // registration below uses the identifier just set.
            Comanda.SetIDUnicClient(GenereazaIDUnic(), nr);
        } else if (setari.MediuDeLucru_cbxCIFClientUnic) {
            if (const auto existent = FFunctii.CIFClientExistentSQL(client.CIF)) {
                Spune(Ora() + FormateazaMesaj(FRS.rsExistaUnClientCuAcelasiCIF_X, {client.CIF}));
                // The table's data replace those of the copy, and since the client already has its
                // row, the registration is skipped.
                Comanda.SeteazaIDUnicClientSiCitesteDateClientDinTabel(*existent, nr);
                continue;
            }
        }
        FFunctii.InregistreazaClientInBazaDeDate(Comanda.IDUnicClient(nr), client, false);
    }
}

// The order of the steps matters. Numbering may start again from 1, which makes the consumption
// due, so the consumption is calculated after it; the file is written last, to hold the codes, the
// name and the consumption.
QByteArray TCopie::FisierDeStocat(const QString& prefix) {
    FFunctii.GenereazaCodUnicElement(Comanda, true);
    Comanda.SetFisierComanda(FFunctii.NumeFisierSalvat(Comanda));
    const auto consum = TConsumHelper::CalculeazaConsumDacaEsteNecesarCuRezultat(Comanda, false, false);
    // An error in the consumption is told but does not stop the copy; the file is stored all the
    // same.
    if (consum.Rezultat == rccEroare)
        Spune(prefix + DespreFisier(FRS.rsConsumulPtComandaDouaPuncte) + u" - "_s + consum.Mesaj);
    return Comanda.Salveaza({}, Progres());
}

// Returns why the copy cannot become a new offer, after its line; ricoOK when it can.
TResultInregCopieOf VerificaCopiaNoua(TCopie& copie, const QString& prefix) {
    // The checks run in this order and the first that fails decides, so the caller gets one reason
    // and one line. The identifier is checked first, as the search in the offers list at the end
    // relies on it.
    TComandaCFU& cfu = copie.Comanda;
    const TNVTrsStringsV2& rs = *cfu.FRS;
    const auto refuza = [&](TResultInregCopieOf motiv, const QString& linie) {
        copie.Spune(linie);
        return motiv;
    };
    if (!EsteIDUnicOfertaValid(cfu.FIDUnicOferta))
        return refuza(ricoIDUnicOfertaInvalid,
                      prefix + copie.CuID(copie.DespreFisier(rs.rsFisierulXNuEsteInregistratInNilvo)));
    // A missing creation date is what tells a file that is not a copy.
    if (cfu.DateOferta().DataCreare.IsZero())
        return refuza(ricoDataCreare0, prefix + copie.DespreFisier(rs.rsXNuEsteOCopie));
    if (!cfu.FFunctiiNV->VerificaCodIntern(&cfu))
        return refuza(ricoCodInternRespins, prefix + cfu.DoarFisierComanda() + u" - "_s + rs.rsCodInternNeacceptat);
    // An offer that is already listed is not replaced on this path; that is the work of
    // SuprapuneCopiePesteOfertaExistenta.
    if (!cfu.FFunctiiNV->OfertaEsteInListaDeOferte(cfu.FIDUnicOferta).isEmpty())
        return refuza(ricoExistaDeja, copie.Ora() + copie.CuID(rs.rsOfertaExistaDeja));
    return ricoOK;
}

// Returns why the copy may not replace its offer, after its line or message; rscoOK when it may.
TResultSuprapuneCopieOf VerificaSuprapunerea(TCopie& copie) {
    // Nearly the same checks as for a new offer, but the offer is expected to exist, so its
    // presence in the list is no reason to refuse, and the marks must allow a change.
    TComandaCFU& cfu = copie.Comanda;
    const TNVTrsStringsV2& rs = *cfu.FRS;
    const auto refuza = [&](TResultSuprapuneCopieOf motiv, const QString& linie) {
        copie.Spune(linie);
        return motiv;
    };
    if (!EsteIDUnicOfertaValid(cfu.FIDUnicOferta))
        return refuza(rscoIDUnicOfertaInvalid, copie.CuID(copie.DespreFisier(rs.rsFisierulXNuEsteInregistratInNilvo)));
    // The one refusal that adds no line to the report here.
    if (!MarcajelePermitModificarea(cfu)) return rscoNedefinit;
    if (cfu.DateOferta().DataCreare.IsZero()) return refuza(rscoDataCreare0, copie.DespreFisier(rs.rsXNuEsteOCopie));
    if (!cfu.FFunctiiNV->VerificaCodIntern(&cfu)) return refuza(rscoCodInternRespins, rs.rsCodInternNeacceptat);
    return rscoOK;
}

// Both texts stay empty for an installation that is not found.
struct TExpeditor { // the offer point that an installation belongs to
    QString Dealer, CodPunctOfertare;
};

TExpeditor CautaExpeditorul(TDateLoc& dateLoc, const QString& nrCheie) {
    // This query belongs to the database object and is shared: Locate moves its current row for
    // everybody who uses it. An unknown key does not stop the registration; the rows then get an
    // empty dealer and offer point.
    TSqlQuery& dealeri = dateLoc.uqDealer;
    dealeri.SetActive(true);
    if (!dealeri.Locate(u"NrCheie"_s, nrCheie)) return {};
    return {ValoareCampText(dealeri, u"Dealer"_s), ValoareCampText(dealeri, u"CodPunctOfertare"_s)};
}

// Takes the element list out of the copy. Returns it, applied to the order, when such copies also become orders.
QString PreiaElementele(TComandaCFU& cfu) {
    // The list is removed from the order even when it is not used, so the stored file never
    // carries it; that requires the call to come before FisierDeStocat. An empty result means that
    // no order is made, and the caller tests for just that.
    const QString variabila = u"ElementeComanda"_s;
    const QString elemente = cfu.ExtrageDinCdsDiverse_String(variabila);
    cfu.StergeDinCdsDiverse(variabila);
    if (!cfu.FVarNV->swInregistrareCopieInComenzi || elemente.isEmpty()) return {};
    cfu.SeteazaElementeleComenzii(elemente);
    return elemente;
}

// Gives the row without its code, its elements and its file, which the caller adds before
// inserting it.
TRandSQL RandulComenzii(TDateLoc& dateLoc, TComandaCFU& cfu, const TExpeditor& expeditor, bool dinExterior) {
    const TDateOferta& oferta = cfu.DateOferta();
    const QString creator = cfu.FDateCreare.NumeUtilizator;
    // A file without a creator is never taken for the user's own, even if the user name is empty
    // too.
    const bool aUtilizatorului = !creator.isEmpty() && creator == cfu.FVarNV->sUserName;
    TRandSQL rand(dateLoc);
    PuneSumarulComenzii(rand, cfu);
    rand.ID(CheieOferta, cfu.FIDUnicOferta).ID(u"IDUnicClient"_s, cfu.IDUnicClient());
    rand.Int(u"CodUnicOferta"_s, oferta.CodUnicOferta).Int(u"NrOferta"_s, oferta.NrOfertaClient);
    rand.Text(u"CodIntern"_s, cfu.CodInternComanda()).Text(u"CodIntern2"_s, cfu.CodIntern2Comanda());
    // Of a copy from outside, only one that the current user made keeps its creator as it is. With
    // creator "u1" and user "u1" the column gets "u1"; with user "u2" it gets what
    // CreatorDinExterior gives.
    rand.Text(u"CreatDe"_s, dinExterior && !aUtilizatorului ? CreatorDinExterior(cfu) : creator, 70);
    rand.Text(u"Obs"_s, oferta.Obs).Text(u"DZ_Cod"_s, oferta.DZ_Cod);
    rand.Text(u"CodPunctOfertare"_s, expeditor.CodPunctOfertare).Text(u"Dealer"_s, expeditor.Dealer);
    // The server's clock is used, so the dates of orders do not depend on the computer that
    // registers them.
    rand.DataOra(u"DataTrecutInProd"_s, dateLoc.DataDePeServer()).DataOra(u"DataCreareMin"_s, cfu.DataCreareMin());
    // Both delivery dates start out equal.
    rand.Data(u"DataLivrareInitiala"_s, oferta.DataLivrare).Data(u"DataLivrare"_s, oferta.DataLivrare);
    rand.Data(u"DataMontaj"_s, oferta.DataMontaj);
    for (const QString& coloana : {u"TrimisDe"_s, u"TrecutInProdDe"_s, u"InLucru"_s, u"Salvari"_s})
        rand.Text(coloana, u""_s);
    return rand;
}

// Makes the file the offer's current one; the one before goes into its history.
void PuneFisierulNou(TDateLoc& dateLoc, TDateTime an, const QString& idUnicOferta, const QByteArray& fisier) {
    // Reads the date of the file that is about to be replaced, so it must run before the offer's
    // row is saved again; ScrieComanda comes later in the same transaction.
    TSqlQuery oferta(&dateLoc.ucDL);
    oferta.Open(u"SELECT DataModificare FROM "_s + TDateLoc::NumeTabelOferte(an) + u" WHERE IDUnicOferta=:ID"_s,
                {u"ID"_s, dateLoc.ValoareParamIDUnicOferta(idUnicOferta)});
    TRandSQL valori(dateLoc);
    valori.ID(CheieOferta, idUnicOferta)
        .DataOra(u"DataModificare1"_s, oferta.Fields(0).AsDateTime())
        .Blob(u"Fisier"_s, fisier);
    // Written out instead of using TRandSQL::Update, because the history columns take their values
    // from other columns of the row. They stand before the new Fisier, which matters on servers
    // that evaluate a SET list from left to right. The path is emptied, as the content is now in
    // the row itself.
    const TInstructiuneSQL instructiune{u"UPDATE "_s + TDateLoc::NumeTabelOferte2(an) + u" SET "_s +
                                            AtribuiriIstoric() +
                                            u", Fisier=:Fisier, CaleFisier='' WHERE IDUnicOferta=:IDUnicOferta"_s,
                                        valori.FParams};
    instructiune.Executa(dateLoc.ucDL);
}

// Has the offer report compute the total of a registered offer. Returns false when it gives none.
bool CompleteazaTotalul(TFunctiiNV& functii, TDateTime an, const QString& idUnicOferta) {
    // Works on the stored offer, not on the copy in memory, so the registration must be finished
    // before. An offer that cannot be opened counts as done and not as one without a price.
    const auto oferta = functii.DeschideFisierDinListaOferte(an.Year(), idUnicOferta, false, tvcNu);
    if (!oferta) return true;
    if (!CalculeazaTotalulDinRaport(*oferta)) return false;
    functii.SalveazaInDateLocConsumElement(*oferta);
    return true;
}

} // namespace

// Reads and checks the copy, brings the order up to date in memory, and then writes its rows in
// one transaction. A refusal comes back in Rezultat, with the identifier already filled in, so
// that the caller can tell which offer it concerns.
TInregistrareCopie TFunctiiNV::InregistreazaCopieInBazaDeDate(const QByteArray& continut,
                                                              bool swInregistrareDinExterior,
                                                              const QString& nrCheiePrimire, QStringList* listaErori,
                                                              bool swIntoarceFisier) {
    TDateLoc& dateLoc = DateLoc();
    TInregistrareCopie raspuns;
    // The server's date chooses the table of offers and is returned, since the caller needs it to
    // find the offer again.
    const TDateTime an = raspuns.DataTabOf = dateLoc.DataDePeServer();
    dateLoc.SeteazaTabelOferte(an, true);

    TCopie copie(*FNVEng, listaErori);
    if (!copie.Citeste(continut, an)) return raspuns;
    TComandaCFU& cfu = copie.Comanda;
    const QString prefix = copie.Ora() + nrCheiePrimire + u" - "_s;
    raspuns.IDUnicOferta = cfu.FIDUnicOferta;
    raspuns.Rezultat = VerificaCopiaNoua(copie, prefix);
    if (raspuns.Rezultat != ricoOK) return raspuns;

    const bool codulAnterior =
        dateLoc.FSetariDateLoc->ReadValBool(u"InregistrareCFU"_s, u"PastreazaCodUnicOfertaAnterior"_s);
    // A new code is drawn only when the former one is not kept. It goes into the order before the
    // file is made, so that the file and the rows show the same code.
    const int codOferta = codulAnterior ? cfu.DateOferta().CodUnicOfertaAnterior : GenereazaCodUnicOferta();
    cfu.Stocat().FDateOferta.CodUnicOferta = codOferta;
    // The sender is found by the key stored in the file when it was created; nrCheiePrimire only
    // appears in the report.
    const TExpeditor expeditor = CautaExpeditorul(dateLoc, cfu.FDateCreare.NrCheie);
    // Taken before the clients are registered, which may replace the copy's data with those of a
    // known client. The caller thus gets the name that the copy came with.
    raspuns.NumeClient = cfu.DateClient().Nume1;
    copie.InregistreazaClientii();
    const QString elemente = PreiaElementele(cfu);
    // 0 stands for "no order", and no code is used up for it.
    const int codComanda = elemente.isEmpty() ? 0 : GenereazaCodUnicComanda();
    // Must follow all changes to the order above. The same bytes are stored for the offer and, if
    // there is one, for the order.
    const QByteArray fisier = copie.FisierDeStocat(prefix);

    // The offer's row, its document, the recorded action and the order's row are stored together
    // or not at all.
    dateLoc.ucDL.AllOrNothing([&] {
        InregistreazaDoarInTabelOferte(swInregistrareDinExterior, TDateLoc::NumeTabelOferte(an), expeditor.Dealer,
                                       expeditor.CodPunctOfertare, codOferta, cfu);
        TRandSQL document(dateLoc);
        document.ID(CheieOferta, cfu.FIDUnicOferta).Blob(u"Fisier"_s, fisier);
        const QString tabel2 = TDateLoc::NumeTabelOferte2(an); // other programs leave empty rows there when they read
        (AreOferta(dateLoc, tabel2, cfu.FIDUnicOferta) ? document.Update(tabel2, CheieOferta) : document.Insert(tabel2))
            .Executa(dateLoc.ucDL);
        InregistreazaActiunea(FRS->rsInregistrareOferta, cfu, codOferta, codComanda, ObservatiePreturi(cfu));
        // Leaves only this function, and normally, so what was written for the offer is kept.
        if (elemente.isEmpty()) return;
        TRandSQL comanda = RandulComenzii(dateLoc, cfu, expeditor, swInregistrareDinExterior);
        comanda.Int(u"CodUnic"_s, codComanda).Text(u"Elemente"_s, elemente).Blob(u"Fisier"_s, fisier);
        comanda.Insert(u"Comenzi"_s).Executa(dateLoc.ucDL);
    });
    if (swIntoarceFisier) raspuns.Fisier = fisier;

    // Done after the transaction, because the stored offer is opened for it, and only when the
    // table is to show totals and the copy brought none.
    if (Setari().Rapoarte_cbxTabelOferte_TotalPret && cfu.DateOferta().TotalPret == 0 &&
        !CompleteazaTotalul(*this, an, cfu.FIDUnicOferta)) {
        copie.Spune(FRS->rsPretulDinRaportulDeOfertaNuPoateFiCalculat);
        // Not a refusal: the offer is registered by now and merely lacks its total.
        raspuns.Rezultat = ricoTotalPret0;
    } else {
        copie.SpuneAvertismentulCitirii();
    }
    return raspuns;
}

// Registers a file from disk as one from outside. There is no report, so the reason for a refusal
// is found only in the result.
TInregistrareCopie TFunctiiNV::InregistreazaCopieInBazaDeDate(const QString& fisier) {
    return InregistreazaCopieInBazaDeDate(CitesteFisierPartajat(CalePeDisc(fisier)).Continut, true, {}, nullptr, false);
}

// Replaces the file of an existing offer in two steps within one transaction: the copy's file is
// put in place, then the offer is opened from it and saved in the usual way. If the second step
// fails, the first is undone as well.
TSuprapunereCopie TFunctiiNV::SuprapuneCopiePesteOfertaExistenta(const QByteArray& continut,
                                                                 TDateTime dataTabelOfExistenta,
                                                                 QStringList* listaErori, bool swIntoarceFisier) {
    TDateLoc& dateLoc = DateLoc();
    dateLoc.SeteazaTabelOferte(dataTabelOfExistenta, false);
    TCopie copie(*FNVEng, listaErori);
    if (!copie.Citeste(continut, dataTabelOfExistenta)) return {};
    if (const TResultSuprapuneCopieOf motiv = VerificaSuprapunerea(copie); motiv != rscoOK) return {motiv, {}};

    const QString id = copie.Comanda.FIDUnicOferta;
    // An offer in production keeps its element codes, so the copy has to take them over. This is
    // settled before the transaction, and a refusal leaves the offer as it was.
    const TCoduriLaSalvare coduri = GenereazaCoduriLaSalvare(copie.Comanda, true);
    if (coduri.Refuz) {
        copie.Spune(copie.CuID(*coduri.Refuz));
        return {};
    }
    TOptiuniSalvareComanda optiuni;
    optiuni.swInclusivRapoarte = optiuni.swAfiseazaMesajeConsum = true;

    std::unique_ptr<TComandaCFU> oferta; // saving it once more brings the offer's row in line with the new file
    try {
        dateLoc.ucDL.AllOrNothing([&] {
            // Comes first, since it holds the offer until the transaction ends and compares the
            // codes in the other files with those seen above. Codes changed meanwhile raise
            // EMesajUtilizator, which is not caught here and reaches the caller. The function is
            // empty when there is nothing to compare.
            if (coduri.Verifica) coduri.Verifica();
            copie.InregistreazaClientii();
            PuneFisierulNou(dateLoc, dataTabelOfExistenta, id, copie.FisierDeStocat({}));
            // Sees the file that was put in place just above, as it runs in the same transaction.
            oferta = DeschideFisierDinListaOferte(dataTabelOfExistenta.Year(), id, false, tvcNu);
            if (!oferta || !ScrieComanda(*oferta, optiuni, copie.Progres())) throw ESalvareRefuzata();
            InregistreazaActiunea(FRS->rsInregistrareOferta, *oferta, 0, 0, {});
        });
    } catch (const ESalvareRefuzata&) {
        copie.Spune(copie.CuID(FRS->rsFisierulNuPoateFiSalvat));
        return {};
    }
    copie.SpuneAvertismentulCitirii();
    // The returned file comes from the offer as saved, not from the copy, so it includes what the
    // saving changed. The offer cannot be null here, as that case has thrown.
    return {rscoOK, swIntoarceFisier ? std::optional(oferta->Salveaza({}, copie.Progres())) : std::nullopt};
}

// Makes the duplicate by sending the offer's bytes through the same registration as a received
// copy. The changes below touch only the opened object; the stored original stays as it is.
std::optional<TOfertaDublata> TFunctiiNV::DubleazaOfertaDupaID(int an, const QString& idUnicOferta) {
    const auto oferta = DeschideFisierDinListaOferte(an, idUnicOferta, false, tvcNu);
    if (!oferta) return {};
    // Without a new identifier the registration would refuse the duplicate with ricoExistaDeja.
    oferta->FIDUnicOferta = GenereazaIDUnic();
    oferta->FDateCreare.NumeUtilizator = FVarNV->sUserName;
    oferta->Stocat().FDateOferta.ComandaFerma.clear(); // the customer has ordered the other one
    const TInregistrareCopie copie = InregistreazaCopieInBazaDeDate(oferta->Salveaza(), false, {}, nullptr, false);
    if (copie.Rezultat != ricoOK) return {};
    // The year is that of the registration, not "an": an offer of 2023 duplicated in 2025 is found
    // among those of 2025.
    return TOfertaDublata{copie.IDUnicOferta, copie.DataTabOf.Year()};
}
