// Asks the year's table of elements for the label columns and writes them as XML.
#include "design/optimisation/bars/CautaCampSupElm.h"

#include "KSComponents/data/TexteSQL.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "design/localdb/DateLoc.h"

TCautaCampSupElm::TCautaCampSupElm(TDateLoc& dateLoc, const QString& ACampuri)
    : FDateLoc(dateLoc), FCampuri(ImparteTextInLista(ACampuri, u',', true).ToQStringList()) {
    // Column names cannot be bound as parameters and go into the SQL text as they are, so each is
    // checked before a query can be built.
    for (const QString& camp : FCampuri) VerificaNumeSQL(camp);
}

// Defined here because the header only declares TSqlQuery, and unique_ptr needs the whole type to
// delete it.
TCautaCampSupElm::~TCautaCampSupElm() = default;

QString TCautaCampSupElm::XML(const QString& AIDUnicOferta, int APrimulCodUnicElement, TDateTime ADataOferta) {
    if (FCampuri.isEmpty()) return {};
    // A reference to the map's entry, null on the offer's first call. It is filled only after Open
    // succeeds, so a failed query is tried again next time.
    std::unique_ptr<TSqlQuery>& elemente = FQuery[AIDUnicOferta];
    if (!elemente) {
        auto noi = std::make_unique<TSqlQuery>(&FDateLoc.ucDL);
        noi->SetSQLText(u"SELECT PrimulCodUnicElement, %1 FROM %2 WHERE IDUnicOferta=:pIDUnicOferta"_s.arg(
            FCampuri.join(u", "_s), TDateLoc::NumeTabelElemente(ADataOferta)));
        FDateLoc.SetParamIDUnicOferta(noi->Params().ParamByName(u"pIDUnicOferta"_s), AIDUnicOferta);
        noi->Open();
        elemente = std::move(noi);
    }
    if (!elemente->Locate(u"PrimulCodUnicElement"_s, APrimulCodUnicElement)) return {};

    TNVXMLDocument document;
    TNVXMLNode* nod = document.AddChild(u"CampSupElm"_s);
    for (int i = 0; i < FCampuri.size(); ++i) {
        nod->SetAttribute(QString::number(i) + u'N', FCampuri[i]);
        // Field 0 is the element's code, so column i stands in field i + 1.
        nod->SetAttribute(QString::number(i) + u'V', elemente->Fields(i + 1).AsString());
    }
    return document.SaveToString();
}
