// The offer, its source row, the clients and the creation records in an order document.
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ClientDinTabel.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/files/XmlInregistrari.h"
#include "platform/base/NVLog.h"

namespace {

void CampuriDateCreare(auto& nod, auto& date) {
    CAMP(nod, date, Data);
    CAMP(nod, date, BazaDeDate);
    CAMP(nod, date, VersiuneNV);
    CAMP(nod, date, ZoneOf);
    CAMP(nod, date, NumeUtilizator);
}

void CampuriClient(auto& nod, auto& client) {
    CAMP(nod, client, Titlu);
    CAMP(nod, client, Nume1);
    CAMP(nod, client, Nume2);
    CAMP(nod, client, Nume3);
    CAMP(nod, client, Tel);
    CAMP(nod, client, Mobil);
    CAMP(nod, client, Fax);
    CAMP(nod, client, eMail);
    CAMP(nod, client, Strada);
    CAMP(nod, client, CodPostal);
    CAMP(nod, client, Oras);
    CAMP(nod, client, Judet);
    CAMP(nod, client, Tara);
    CAMP(nod, client, DataCreare);
    CAMP(nod, client, CodClient);
    CAMP(nod, client, PersoanaJuridica);
    CAMP(nod, client, CIF);
    CAMP(nod, client, NrRegCom);
    CAMP(nod, client, Categorie);
}

void CampuriOferta(auto& nod, auto& oferta) {
    CAMP(nod, oferta, Obs);
    CAMP(nod, oferta, DataCreare);
    CAMP(nod, oferta, DataModificare);
    CAMP(nod, oferta, DataLivrare);
    CAMP(nod, oferta, DataMontaj);
    CAMP(nod, oferta, StradaLivrare);
    CAMP(nod, oferta, CodPostalLivrare);
    CAMP(nod, oferta, OrasLivrare);
    CAMP(nod, oferta, JudetLivrare);
    CAMP(nod, oferta, TaraLivrare);
    // The attribute name is the expression as written, dot included: "DistLiv.Km" stands on the
    // offer's own element, and there is no child for DistLiv.
    CAMP(nod, oferta, DistLiv.Km);
    CAMP(nod, oferta, DistLiv.destination_addresses);
    CAMP(nod, oferta, DistLiv.origin_addresses);
    CAMP(nod, oferta, DistLiv.distance_text);
    CAMP(nod, oferta, DistLiv.distance_value);
    CAMP(nod, oferta, DistLiv.status);
    CAMP(nod, oferta, DistLiv.IntrodusManual);
    CAMP(nod, oferta, CodUnicOferta);
    CAMP(nod, oferta, CodUnicOfertaAnterior);
    CAMP(nod, oferta, CodPunctOfertare);
    CAMP(nod, oferta, ComandaFerma);
    CAMP(nod, oferta, DZ_Cod);
    CAMP(nod, oferta, CP_Cod);
    CAMP(nod, oferta, FT_Cod);
    CAMP(nod, oferta, TotalPret);
}

// Index 0 and "Denumire" give "CampSup0Denumire", the partner of "CampSup0Valoare".
QString NumeCampSup(int index, const QString& parte) { return u"CampSup"_s + QString::number(index) + parte; }

// Takes the offer as a copy, so what is blanked or replaced below reaches the file but not the
// order in memory.
void DateOfertaWrite(TDateOferta oferta, TScriereXml nod, const FileWriteContext& context) {
    if (context.swStergeDateClient) {
        for (QString* text : {&oferta.Obs, &oferta.StradaLivrare, &oferta.CodPostalLivrare, &oferta.OrasLivrare,
                              &oferta.JudetLivrare, &oferta.TaraLivrare})
            text->clear();
        oferta.DistLiv = {};
    }
    // In a saved copy the previous code names the offer from which it was made. CodUnicOferta
    // itself is written unchanged.
    if (context.swSeSalveazaCopie) oferta.CodUnicOfertaAnterior = oferta.CodUnicOferta;
    CampuriOferta(nod, oferta);
    CAMP(nod, oferta, NrOfertaClient); // never read back
    for (int i = 0; i < int(oferta.CampSup.size()); ++i) {
        nod.Camp(NumeCampSup(i, u"Denumire"_s), oferta.CampSup[i].Name);
        nod.Camp(NumeCampSup(i, u"Valoare"_s), oferta.CampSup[i].Value);
    }
}

void DateOfertaRead(TDateOferta& oferta, const TCitireXml& nod) {
    CampuriOferta(nod, oferta);
    // No attribute is read for this date, so whatever the order had before is cleared.
    oferta.DataComandaFerma = {};
    oferta.CampSup.clear();
    // The file holds no count of these fields. Reading ends at the first index whose name is
    // missing or empty, so the numbers have to run from 0 without a gap.
    for (int i = 0;; ++i) {
        const QString nume = nod.Text(NumeCampSup(i, u"Denumire"_s));
        if (nume.isEmpty()) break;
        oferta.CampSup.push_back({nume, nod.Text(NumeCampSup(i, u"Valoare"_s))});
    }
}

// A column whose name no attribute can have is left out: it must not keep the order from being saved.
void DateTabelSursaWrite(const TDictionaryStringStringCaseIns& rand, TScriereXml nod) {
    for (const auto& [coloana, valoare] : rand)
        if (EsteNumeXML(coloana)) nod.Camp(coloana, valoare);
}

// The attribute names are column names that are not known in advance, so they are walked by
// position. TCitireXml can only ask for a given name, hence the raw node.
void DateTabelSursaRead(TDictionaryStringStringCaseIns& rand, const TNVXMLNode& nod) {
    for (int i = 0; i < nod.AttributesCount(); ++i) rand.AddValueCaseIns(nod.AttributeName(i), nod.AttributeValue(i));
}

// The first client's element has no number. Each value other than 2 means the first client.
QString NumeElementClient(int nr) { return nr == 2 ? u"FDateClient2"_s : u"FDateClient"_s; }

// An empty result stands both for no matching row and for a failed query. The caller treats them
// alike and goes on with the client held in the order, so an Exception from the query is logged
// and does not stop the saving.
std::optional<TDateClient> ClientDinTabel(TDateLoc& dateLoc, const QString& idUnicClient) {
    try {
        dateLoc.SeteazaSQLQueryClienti2(idUnicClient);
        dateLoc.uqClienti2.Open();
        if (!dateLoc.uqClienti2.IsEmpty()) return ClientDinRand(dateLoc.uqClienti2);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(u"DateClientDinTabelWrite: "_s + e.Message());
    }
    return {};
}

// An order from the database is saved with its clients as the database has them now.
TDateClient ClientDeScris(const TComandaCFU& comanda, int nr, const FileWriteContext& context) {
    // Tested before the database is asked, so the stored client is not even looked up. Both
    // clients get the same substitute name, and their other fields stay as constructed.
    if (context.swStergeDateClient) {
        TDateClient anonim;
        anonim.Nume1 = NumeAnonim(comanda);
        return anonim;
    }
    if (TDateLoc* dateLoc = comanda.FNVEng->DateLoc(); dateLoc && comanda.RetinutPeserver())
        if (const auto client = ClientDinTabel(*dateLoc, comanda.IDUnicClient(nr))) return *client;
    return nr == 2 ? comanda.DateClient2() : comanda.DateClient();
}

void DateClientWrite(const TDateClient& client, TScriereXml nod) { CampuriClient(nod, client); }
void DateClientRead(TDateClient& client, const TCitireXml& nod) { CampuriClient(nod, client); }

} // namespace

void DateCreareWrite(const TDateCreare& date, TScriereXml nod) { CampuriDateCreare(nod, date); }

void DateCreareRead(TDateCreare& date, const TCitireXml& nod) {
    // A missing element keeps the record as it is, where CampuriDateCreare would reset its fields.
    if (nod) CampuriDateCreare(nod, date);
}

QString NumeAnonim(const TComandaCFU& comanda) {
    // The codes "A12" and "7" give "A12 (7)".
    return comanda.CodInternComanda() + u" ("_s + comanda.CodIntern2Comanda() + u')';
}

void DateOfertaSiClientiWrite(TComandaCFU& comanda, TScriereXml& baza, const FileWriteContext& context) {
    // Changes the order itself and not only the document, which is why comanda is not const. It
    // has to precede the writing of the offer.
    comanda.Stocat().FDateOferta.DataModificare = TDateTime::Now();
    DateOfertaWrite(comanda.DateOferta(), baza.Copil(u"FDateOferta"_s), context);
    // The row of the source table is left out whole when client data is to be removed, since its
    // columns are not known here.
    if (!context.swStergeDateClient) DateTabelSursaWrite(comanda.FDateTabelSursa, baza.Copil(u"FDateTabelSursa"_s));
    for (int nr : {1, 2}) DateClientWrite(ClientDeScris(comanda, nr, context), baza.Copil(NumeElementClient(nr)));
}

void DateOfertaSiClientiRead(TComandaCFU& comanda, const TCitireXml& baza) {
    TValoriComanda& valori = comanda.Stocat();
    if (const TCitireXml oferta = baza.CopilOptional(u"FDateOferta"_s)) {
        DateOfertaRead(valori.FDateOferta, oferta);
        // The header attributes bring the other creation values but not the date, so it is taken
        // from the offer.
        comanda.FDateCreare.Data = valori.FDateOferta.DataCreare;
    }
    if (const TCitireXml rand = baza.CopilOptional(u"FDateTabelSursa"_s))
        DateTabelSursaRead(comanda.FDateTabelSursa, *rand.Nod());
    // Read without a test for the element: if it is missing, the client's texts become empty and
    // no former client stays behind.
    DateClientRead(valori.FDateClient, baza.CopilOptional(NumeElementClient(1)));
    DateClientRead(valori.FDateClient2, baza.CopilOptional(NumeElementClient(2)));
}
