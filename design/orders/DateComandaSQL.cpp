// The rows that an order has in the local database beside its file: those of its offer, of the firm order and of its
// clients. They are read over the file's values after opening, and partly written back at saving.
#include "KSComponents/data/FunctiiDataSet.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/orders/ClientDinTabel.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/NVLog.h"

namespace {

// Ten minutes written as a fraction of a day (600 of 86400 seconds, about 0.0069), because
// TDateTime counts in days and this value is added straight to one.
constexpr double IntervalMarcare = 600.0 / 86400; // days

TDateTime Data(const TDataSet& rand, const QString& camp) { return rand.FieldByName(camp).AsDateTime(); }

// Pairs each column with the member it fills, so PreiaOferta can copy them in one loop. A column's
// name need not match its member's: "AprobatTehnic" fills TextAprobataT. CP_Cod is absent because
// it comes from the source row, which may be a firm order's.
const std::pair<QString, QString TDateOferta::*> TexteOferta[] = {
    {u"Obs"_s, &TDateOferta::Obs},
    {u"StradaLivrare"_s, &TDateOferta::StradaLivrare},
    {u"CodPostalLivrare"_s, &TDateOferta::CodPostalLivrare},
    {u"OrasLivrare"_s, &TDateOferta::OrasLivrare},
    {u"JudetLivrare"_s, &TDateOferta::JudetLivrare},
    {u"TaraLivrare"_s, &TDateOferta::TaraLivrare},
    {u"CodPunctOfertare"_s, &TDateOferta::CodPunctOfertare},
    {u"ComandaFerma"_s, &TDateOferta::ComandaFerma},
    {u"DZ_Cod"_s, &TDateOferta::DZ_Cod},
    {u"FT_Cod"_s, &TDateOferta::FT_Cod},
    {u"Div1_Cod"_s, &TDateOferta::Div1_Cod},
    {u"Label_Cod"_s, &TDateOferta::Label_Cod},
    {u"Dealer"_s, &TDateOferta::Dealer},
    {u"AprobatTehnic"_s, &TDateOferta::TextAprobataT},
    {u"NrFisiereCNC"_s, &TDateOferta::NrFisiereCNC},
};

// DataLivrare and DataMontaj are only provisional here: PreiaComandaFerma replaces both when the
// order has a firm order's row.
const std::pair<QString, TDateTime TDateOferta::*> DateleOfertei[] = {
    {u"DataCreare"_s, &TDateOferta::DataCreare},
    {u"DataModificare"_s, &TDateOferta::DataModificare},
    {u"DataLivrare"_s, &TDateOferta::DataLivrare},
    {u"DataMontaj"_s, &TDateOferta::DataMontaj},
    {u"DataComandaFerma"_s, &TDateOferta::DataComandaFerma},
};

// The kinds of columns that an order remembers of its source row.
constexpr TFieldType TipuriRetinute[] = {ftString, ftWideString, ftMemo, ftWideMemo, ftInteger,  ftFloat,
                                         ftBCD,    ftDate,       ftTime, ftDateTime, ftTimeStamp};

// Reads an order's offer rows into copies, so that an error halfway changes nothing.
class TCitireOferta {
public:
    // Copies the order's present values, so whatever no row replaces goes back unchanged at the
    // end. It dereferences DateLoc(), so the caller must have checked that there is a local
    // database, as AreRandInOferte does.
    explicit TCitireOferta(TComandaCFU& comanda)
        : FComanda(comanda), FMotor(*comanda.FNVEng), FDateLoc(*FMotor.DateLoc()), FOferta(comanda.DateOferta()),
          FRandSursa(comanda.FDateTabelSursa), FCodCicluProd(comanda.FCodCicluProd) {}

    // Returns whether the offers table has the order's row.
    bool Executa() {
        // The table's name depends on a date kept by the order, so the table itself may be absent.
        // In that case nothing is read and the order is left as it was.
        const QString tabel = TDateLoc::NumeTabelOferte(FComanda.FDataTabelOferta);
        if (!FDateLoc.TableExists(tabel)) return false;
        TSqlQuery rand(&FDateLoc.ucDL);
        // A table name cannot be a query parameter, so it is joined into the text, while the ID is
        // bound.
        rand.Open(u"SELECT * FROM "_s + tabel + u"\nWHERE IDUnicOferta=:pIDUnicOferta"_s,
                  {u"pIDUnicOferta"_s, FDateLoc.ValoareParamIDUnicOferta(FComanda.FIDUnicOferta)});
        // Kept now because the same query object is reopened below for the firm order, after which
        // IsEmpty would answer for that row instead.
        const bool gasita = !rand.IsEmpty();
        if (gasita) PreiaOferta(rand);
        // Runs even if the offer's row was not found, so firm order values can arrive although the
        // result is false. It must follow PreiaOferta, since its values override the offer's.
        if (const QString select = SelectComandaFerma(); !select.isEmpty()) {
            rand.Open(select + u"\nWHERE CodUnic=:pCodUnic"_s, {u"pCodUnic"_s, FComanda.FCodUnic});
            if (!rand.IsEmpty()) PreiaComandaFerma(rand);
        }
        // The order is first changed here, after all reading has succeeded; an exception above
        // skips these lines. The moves empty the copies, so an object serves for one Executa only.
        FComanda.Stocat().FDateOferta = std::move(FOferta);
        FComanda.FDateTabelSursa = std::move(FRandSursa);
        FComanda.FCodCicluProd = FCodCicluProd;
        return gasita;
    }

private:
    // An empty text means that there is no firm order row to read: the order was opened from
    // neither list of firm orders, or its table does not exist. The WHERE clause is added by
    // Executa.
    QString SelectComandaFerma() const {
        if (FComanda.DeschisDinListaDeComenzi())
            return u"SELECT "_s + FDateLoc.ListaCampuriComenziFaraBlob + u" FROM Comenzi "_s;
        if (!FComanda.DeschisDinListaDeComenziEx()) return {};
        const QString tabel = TDateLoc::NumeTabelComenziEx(FComanda.FDataTabelComenziEx);
        return FDateLoc.TableExists(tabel) ? u"SELECT * FROM "_s + tabel : QString();
    }

    // The texts come first, because the depot's name and the technical approval below are worked
    // out from DZ_Cod and TextAprobataT as just read.
    void PreiaOferta(const TDataSet& rand) {
        for (const auto& [camp, text] : TexteOferta) FOferta.*text = ValoareCampText(rand, camp);
        for (const auto& [camp, data] : DateleOfertei) FOferta.*data = Data(rand, camp);
        // When work is done only with offer files, the row's code is ignored and the value already
        // held stays.
        if (!FMotor.SetariNV()->MediuDeLucru_SeLucreazaDoarCuFisiereDeOf)
            FOferta.CodUnicOferta = ValoareCampInt(rand, u"CodUnicOferta"_s);
        FOferta.DZ_Denumire = DenumireDepozit(FOferta.DZ_Cod);
        FOferta.NrOfertaClient = ValoareCampInt(rand, u"NrOferta"_s);
        FOferta.EsteAprobataT = FComanda.FFunctiiNV->EsteAprobatTehnic(FOferta.TextAprobataT);
        // Only for an order opened from the offers list is this row also the source row. For a
        // firm order PreiaComandaFerma passes its own row instead.
        if (FComanda.DeschisDinListaDeOferte()) PreiaRandulSursa(rand);
    }

    // The firm order has its own remarks and dates, and these win over the offer's read just
    // before.
    void PreiaComandaFerma(const TDataSet& rand) {
        FOferta.Obs = ValoareCampText(rand, u"Obs"_s);
        FOferta.DataLivrare = Data(rand, u"DataLivrare"_s);
        FOferta.DataMontaj = Data(rand, u"DataMontaj"_s);
        // Zero or less counts as no cycle: a row with 0 leaves an order that had cycle 3 at 3.
        if (const int ciclu = ValoareCampInt(rand, u"CodCicluProd"_s); ciclu > 0) FCodCicluProd = ciclu;
        PreiaRandulSursa(rand);
    }

    // The row of the list from which the order was opened gives the production centre and the extra fields.
    void PreiaRandulSursa(const TDataSet& rand) {
        FOferta.CP_Cod = ValoareCampText(rand, u"CP_Cod"_s);
        // The copy starts with the fields the order already had; without clearing, each new
        // reading would append them again.
        FOferta.CampSup.clear();
        // This data set belongs to the local database object and is shared: the loop changes its
        // index and leaves it standing at the end.
        TDataSet& definitii = FDateLoc.utCampuriSupOfCom;
        definitii.Open();
        definitii.SetIndexFieldNames(u"Nume"_s);
        // The reference follows the current row, so it is fetched once and gives the next field's
        // name after each Next.
        const TField& nume = definitii.FieldByName(u"Nume"_s);
        for (definitii.First(); !definitii.Eof(); definitii.Next())
            FOferta.CampSup.push_back({nume.AsString(), CitesteCampText(rand, nume.AsString())});

        // Keeps the row's columns as text by name, whatever they are called. Types outside
        // TipuriRetinute, such as binary blobs, are skipped.
        for (int i = 0; i < rand.FieldCount(); ++i) {
            const TField& camp = rand.Fields(i);
            if (std::ranges::count(TipuriRetinute, camp.DataType()) > 0)
                FRandSursa.AddValueCaseIns(camp.FieldName(), camp.AsString());
        }
    }

    // A depot that is not listed may have been added by another user since the list was read.
    QString DenumireDepozit(const QString& cod) const {
        // No depot chosen is not a missing depot, so it must not trigger the rereading below.
        if (cod.isEmpty()) return {};
        TListaCodDen& depozite = FMotor.StrLists()->ListaCodDen_DepozitZonal;
        // An empty name is taken as "not listed". The query is closed before the list is rebuilt,
        // so that rows fetched earlier are not used again. If the code is still unknown
        // afterwards, the name stays empty.
        if (depozite.IntoarceDenumire(cod).isEmpty()) {
            FDateLoc.uqDepozitZonal.Close();
            depozite.RefaceListaCodDen(FDateLoc.uqDepozitZonal);
        }
        return depozite.IntoarceDenumire(cod);
    }

    TComandaCFU& FComanda;
    TNVEngine& FMotor;
    TDateLoc& FDateLoc;
    // The reading methods write only to this and the two members below; Executa hands all three
    // over together.
    TDateOferta FOferta;
    TDictionaryStringStringCaseIns FRandSursa;
    int FCodCicluProd;
};

// Callers rely on the last test to dereference DateLoc() without checking it again. A zero table
// date means that no offers table can be named for the order.
bool AreRandInOferte(const TComandaCFU& comanda) {
    return !comanda.FDataTabelOferta.IsZero() && comanda.RetinutPeserver() && comanda.FNVEng->DateLoc();
}

} // namespace

// Starts from a new TDateClient, so a member that is not filled here gets its default and never a
// value of the previous client.
TDateClient ClientDinRand(const TDataSet& rand) {
    TDateClient client;
    for (const auto& [camp, text] : TexteClient) client.*text = ValoareCampText(rand, camp);
    client.DataCreare = Data(rand, u"DataCreare"_s);
    client.PersoanaJuridica = ValoareCampBool(rand, u"PersoanaJuridica"_s);
    return client;
}

bool TComandaCFU::CitesteDateOfertaDinTabel() {
    // While the order is being saved its own values count, so the table must not overwrite them.
    if (!AreRandInOferte(*this) || FEsteInSalvare) return false;
    bool gasita = false;
    try {
        gasita = TCitireOferta(*this).Executa();
    } catch (const Exception& e) {
        // A database error is logged and not passed on: opening continues with the values already
        // held, and the result stays false.
        TNVLog::ScrieInLog(u"CitesteDateOfertaDinTabel: "_s + e.Message());
    }
    // Done whether or not a row was found, so the order's creation date agrees with the offer data
    // in either case.
    FDateCreare.Data = DateOferta().DataCreare;
    return gasita;
}

// Obligatoriu skips the RetinutPeserver condition, but not the need for a local database.
void TComandaCFU::CitesteDateClientDinTabel(int Nr, bool Obligatoriu) {
    TDateLoc* dateLoc = FNVEng->DateLoc();
    if (!dateLoc || !(Obligatoriu || RetinutPeserver())) return;
    // Only 2 means the second client; any other number means the first. The reference lets the
    // code below replace either one in place.
    TDateClient& client = Nr == 2 ? Stocat().FDateClient2 : Stocat().FDateClient;
    try {
        TSqlQuery rand(&dateLoc->ucDL);
        // Searching by CIF is tried only where the settings make it unique per client, and only if
        // the order has one.
        if (!client.CIF.isEmpty() && FNVEng->SetariNV()->MediuDeLucru_cbxCIFClientUnic)
            rand.Open(u"SELECT * FROM Clienti WHERE CIF=:pCIF"_s, {u"pCIF"_s, client.CIF});
        // The query is inactive if the CIF search was not made and empty if it found nobody; both
        // lead to the search by ID.
        if (!rand.Active() || rand.IsEmpty())
            rand.Open(u"SELECT * FROM Clienti WHERE IDUnicClient=:pIDUnicClient"_s,
                      {u"pIDUnicClient"_s, dateLoc->ValoareParamIDUnicOferta(IDUnicClient(Nr))});
        // The whole client is replaced, but only by a row that was found; otherwise the order
        // keeps the data it had.
        if (!rand.IsEmpty()) client = ClientDinRand(rand);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(u"CitesteDateClientDinTabel: "_s + e.Message());
    }
}

// The ID is stored before reading, because the search by ID asks IDUnicClient(Nr) for it. Reading
// is forced with true, so RetinutPeserver does not matter here.
void TComandaCFU::SeteazaIDUnicClientSiCitesteDateClientDinTabel(const QString& IDUnicCl, int Nr) {
    (Nr == 2 ? FStocat.FIDUnicClient2 : FStocat.FIDUnicClient) = IDUnicCl;
    CitesteDateClientDinTabel(Nr, true);
}

// Writes back only the delivery address, the dealer and the offering point. Errors are not caught
// here, unlike in the reading methods, so they reach the caller.
void TComandaCFU::SalvarePartialDateOfertaInTabel() {
    if (!AreRandInOferte(*this)) return;
    TDateLoc& dateLoc = *FNVEng->DateLoc();
    const TDateOferta& oferta = DateOferta();
    // "Comenzi" has neither street nor postcode.
    const QString comune = u"OrasLivrare=:3, JudetLivrare=:4, TaraLivrare=:5, Dealer=:6, CodPunctOfertare=:7 "
                           "WHERE IDUnicOferta=:pIDUnicOferta"_s;
    // Names and values alternate. The shared parameters start at 3 because 1 and 2 are the street
    // and postcode, which only the offers table receives; both updates can then use the same text
    // and list.
    const QVariantList valoriComune{u"3"_s,
                                    oferta.OrasLivrare,
                                    u"4"_s,
                                    oferta.JudetLivrare,
                                    u"5"_s,
                                    oferta.TaraLivrare,
                                    u"6"_s,
                                    oferta.Dealer,
                                    u"7"_s,
                                    oferta.CodPunctOfertare,
                                    u"pIDUnicOferta"_s,
                                    dateLoc.ValoareParamIDUnicOferta(FIDUnicOferta)};
    const QString tabel = TDateLoc::NumeTabelOferte(FDataTabelOferta);
    const bool areTabel = dateLoc.TableExists(tabel);
    // Both updates succeed or neither stays, so the offer and its firm orders cannot end up with
    // different addresses after an error.
    dateLoc.ucDL.AllOrNothing([&] {
        if (areTabel)
            dateLoc.ucDL.Execute(u"UPDATE "_s + tabel + u" SET StradaLivrare=:1, CodPostalLivrare=:2, "_s + comune,
                                 QVariantList{u"1"_s, oferta.StradaLivrare, u"2"_s, oferta.CodPostalLivrare} +
                                     valoriComune);
        // The condition is the offer's ID, so this changes every firm order made from the offer,
        // and changes nothing if there is none.
        dateLoc.ucDL.Execute(u"UPDATE Comenzi SET "_s + comune, valoriComune);
    });
}

void TComandaCFU::MarcheazaDeschisInListaDeOferte() {
    if (IsReadOnly() || !FNVEng->ConectatLaServerSQL()) return;
    // Starts as true so that an order opened from neither list is not made read-only below.
    bool marcata = true;
    if (DeschisDinListaDeOferte())
        marcata =
            FFunctiiNV->MarcheazaDeschisInOferte(TDateLoc::NumeTabelOferte(FDataTabelOferta), FIDUnicOferta, false)
                .Deschis;
    else if (DeschisDinListaDeComenzi())
        marcata = FFunctiiNV->MarcheazaDeschisInComenzi(FCodUnic, false);
    // A mark that could not be set is treated as another user having the order open.
    if (!marcata) MarcheazaReadOnly(mroDeschisDeAltUtilizator);
}

// Meant for frequent calls: after a mark at 10:00, calls up to 10:10 return at once. Only this
// method stores the time, so a direct call of MarcheazaDeschisInListaDeOferte does not postpone
// the next mark. If marking throws, the time stays old and the next call tries again.
void TComandaCFU::MarcheazaDeschisInListaDeOferteNuMaiDesDe10minute() {
    if (TDateTime::Now() <= FDataMarcareOfertaDeschisa + IntervalMarcare) return;
    MarcheazaDeschisInListaDeOferte();
    FDataMarcareOfertaDeschisa = TDateTime::Now();
}
