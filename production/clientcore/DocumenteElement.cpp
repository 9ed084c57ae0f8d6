// The documents and images that the design product stored with the found element.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "platform/base/TextRules.h"
#include "platform/sql/SqlColumn.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QBuffer>
#include <QSaveFile>

namespace {
// Finds the documents, borders, images and optimisation report of the element that was found, and
// returns them as streams or writes them to a file. A document index counts through three lists
// laid end to end; LocDocument turns it into a list and a place, from which both the blob field
// and its border are taken. Blobs of documents and images come from the rows already open in
// uqFerAccTerm and uqProfil, so those datasets must stand on the element first. The report alone
// is queried for, in the monthly tables that TabeleOptimizari lists.
constexpr int LuniCautate = 12; // this month and the eleven before it

// A stream of its own over the field's bytes.
std::unique_ptr<QIODevice> StreamDinCamp(const TField* camp) {
    if (!camp || camp->BlobSize() == 0) return nullptr;
    auto stream = std::make_unique<QBuffer>();
    // Has to come before open(): QBuffer ignores setData() on an open device.
    stream->setData(camp->AsBytes());
    stream->open(QIODevice::ReadOnly);
    return stream;
}

// The list and the place in it that an index over several lists means.
struct TLocDocument {
    int Fel = -1; // 0 windows, 1 accessories, 2 glass units
    int Loc = 0;
};
// Takes each list's length off the index until the rest falls inside a list. With lengths 2, 3 and
// 1, index 4 becomes 2 and gives {1, 2}; index 6 becomes 4, 1 and 0, runs out of lists and gives
// Fel -1, as a negative index does at once.
TLocDocument LocDocument(const TPost& post, int index) {
    const int numere[] = {post.SListDocFer.Count(), post.SListDocAcc.Count(), post.SListDocTerm.Count()};
    for (int fel = 0; fel < 3 && index >= 0; ++fel) {
        if (index < numere[fel]) return {fel, index};
        index -= numere[fel];
    }
    return {};
}
} // namespace

TField* TDataModuleTalvikClient::BlobFieldDocument(int indexDoc) const {
    const TLocDocument loc = LocDocument(Post, indexDoc);
    if (loc.Fel < 0 || !uqFerAccTerm->Active() || uqFerAccTerm->IsEmpty()) return nullptr;
    const TStringList* liste[] = {&Post.SListDocFer, &Post.SListDocAcc, &Post.SListDocTerm};
    static constexpr const char* sufixe[] = {"", "Acc", "Term"};
    // The list's entry is the middle of the column's name: "7" among the accessories means
    // "Doc7Acc". The field stays the dataset's own.
    TField* camp = uqFerAccTerm->FindField(u"Doc"_s + (*liste[loc.Fel])[loc.Loc] + QLatin1String(sufixe[loc.Fel]));
    return camp && camp->BlobSize() > 0 ? camp : nullptr;
}

std::unique_ptr<QIODevice> TDataModuleTalvikClient::CreateBlobStreamDocument(int indexDoc) const {
    return StreamDinCamp(BlobFieldDocument(indexDoc));
}

TNVBorder TDataModuleTalvikClient::GetDocBorder(int indexDoc) const {
    const TLocDocument loc = LocDocument(Post, indexDoc);
    if (loc.Fel < 0) return {};
    const std::vector<TNVBorder>* margini[] = {&Post.DocFerBorder, &Post.DocAccBorder, &Post.DocTermBorder};
    // The borders run parallel to the documents; a place beyond their end gets the default border.
    return loc.Loc < int(margini[loc.Fel]->size()) ? (*margini[loc.Fel])[std::size_t(loc.Loc)] : TNVBorder();
}

std::unique_ptr<QIODevice> TDataModuleTalvikClient::CreateBlobStreamImagine(int indexImg) const {
    // An index outside the profile's images falls through to the element's base image, whatever
    // its value. Inside them, an empty image gives null and not the base image.
    if (uqProfil->Active() && !uqProfil->IsEmpty() && indexImg >= 0 && indexImg < Post.SListImgPr.Count())
        return StreamDinCamp(uqProfil->FindField(u"Img"_s + Post.SListImgPr[indexImg]));
    if (!uqFerAccTerm->Active() || uqFerAccTerm->IsEmpty()) return nullptr;
    return StreamDinCamp(uqFerAccTerm->FindField(u"Img1Baza"_s));
}

// Returns the monthly tables of the optimisations whose files may still be cut, the newest first.
QStringList TDataModuleTalvikClient::TabeleOptimizari() const {
    QStringList tabele;
    const TDateTime acum = TDateTime::Now();
    for (int i = 0; i < LuniCautate; ++i)
        if (const QString tabel = NumeTabelOptimizari(acum.AddMonths(-i)); FNVConn->TableExists_DL(tabel))
            tabele << tabel;
    return tabele;
}

// Tables of older releases lack the column.
QString TDataModuleTalvikClient::ColoanaOferte(const QString& tabel) const {
    const QString coloana = u"CoduriUniceOferta"_s;
    const auto esteEa = [&](const TSqlColumn& c) { return SameName(c.Name, coloana); };
    // The literal '' keeps the SELECT at the same number of columns, so callers read the field by
    // its position for old and new tables alike.
    return std::ranges::any_of(FNVConn->ucDL().GetColumns(tabel), esteEa) ? coloana : u"''"_s;
}

bool TDataModuleTalvikClient::SalveazaRaportOpti(const QString& fisier) {
    if (!uqProfil->Active() || uqProfil->IsEmpty()) return false;
    const QString coloana = FConfigClient && FConfigClient->RaportOpti_RaportSecundar ? u"Opti2_PDF"_s : u"Opti_NDR"_s;
    // The bars on both sides keep order 12 from being found in "|112|120|".
    const QString oferta =
        u"|%1|"_s.arg(RandElement() ? CitesteCampText(*RandElement(), u"CodUnicOferta"_s) : QString());
    TSqlQuery uq(&FNVConn->ucDL());
    QByteArray raport;
    for (const QString& tabel : TabeleOptimizari()) {
        uq.Open(u"SELECT %1, %2 FROM %3 WHERE NrFisierCNC=:F AND NrOpti=:O"_s.arg(coloana, ColoanaOferte(tabel), tabel),
                {u"F"_s, uqProfil->FieldByName(u"NrFisierCNC"_s).Value(), u"O"_s,
                 uqProfil->FieldByName(u"NrOpti"_s).Value()});
        if (uq.IsEmpty() || uq.Fields(0).BlobSize() == 0) continue;
        // Several months' optimisations can have both numbers: the one with the scanned element's order is meant.
        const bool aOfertei = uq.Fields(1).AsString().contains(oferta);
        // The first report found, from the newest table, is kept in reserve; an older one replaces
        // it only if it lists the order.
        if (raport.isEmpty() || aOfertei) raport = uq.Fields(0).AsBytes();
        if (aOfertei) break;
    }
    if (raport.isEmpty()) return false;
    // QSaveFile writes beside the target and replaces it in commit(), so a failure before that
    // leaves an existing file as it was. A failed write also makes commit() return false.
    QSaveFile iesire(fisier);
    if (!iesire.open(QIODevice::WriteOnly)) throw Exception(fisier + u": "_s + iesire.errorString());
    iesire.write(DezarhiveazaInStream(raport));
    if (!iesire.commit()) throw Exception(fisier + u": "_s + iesire.errorString());
    return true;
}
