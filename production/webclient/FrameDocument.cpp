// The server draws a document as wide as its panel; the page scrolls it.
#include "production/webclient/FrameDocument.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/TexteCifrate.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/webclient/MainModule.h"

#include <QStringEncoder>

namespace ClientSrv {

// Shows one document of the scanned element as a picture fitted to the panel's width, and hands
// documents to the print agent. A new element or a choice on the page sets the current index and
// draws from the top, while a new size only redraws. Printing takes its own index and leaves the
// shown document as it is.
TFrameDocument::TFrameDocument(TWebPage& pagina, TUniMainModule& sesiune) : TFrame(pagina, sesiune, u"document"_s) {
    On(u"alege"_s, [this](const QJsonObject& args) { SetIndexDocCurent(args[u"index"_s].toInt()); });
    On(u"size"_s, [this](const QJsonObject& args) {
        FMarime = TMarimeInPagina::Din(args);
        Refresh();
    });
}

void TFrameDocument::SetIndexDocCurent(int index) {
    FIndexDocCurent = index;
    Set(u"ales"_s, index);
    Tell(u"laInceput"_s);
    Refresh();
}

void TFrameDocument::Refresh() {
    const TField* document = FdmTalvikC.BlobFieldDocument(FIndexDocCurent);
    // The scroll bar's width comes off before the conversion to pixels. The height is passed as 0,
    // since the page scrolls through the length.
    const int latime = FMarime.Pixeli(FMarime.Latime - LatimeBaraDerulare);
    Set(u"imagine"_s, AdresaImagineStocata(document ? document->AsBytes() : QByteArray(), latime, 0,
                                           FdmTalvikC.GetDocBorder(FIndexDocCurent)));
}

void TFrameDocument::PrintDoc(int index) {
    const TField* document = FdmTalvikC.BlobFieldDocument(index);
    // Indexes count from 0, but messages and printers from 1: index 0 is document 1 and uses
    // printer 1.
    if (!document)
        throw EMesajUtilizator(FdmTalvikC.Mesaj(u"Elementul nu are documentul %s!"_s, {QString::number(index + 1)}));
    const TDataSet& element = *FdmTalvikC.uqFerAccTerm;
    // The printer's name travels as hex of its UTF-16 bytes, so quotes or backslashes in it cannot
    // break the JSON text.
    const QByteArray imprimanta = QStringEncoder(QStringEncoder::Utf16LE).encode(FSesiune.Imprimanta(index + 1));
    // The agent gets the fields in this order.
    Tell(u"tipareste"_s,
         uR"({"action":"print","docIndex":%1,"NrBucatiTotal":%2,"PrnName":"%3","doc":"%4","cdsTexteSup":"%5"})"_s.arg(
             QString::number(index),
             QString::number(element.Active() ? CitesteCampInt(element, u"NrBucatiTotal"_s, 1) : 1),
             BytesInHex(imprimanta), BytesInHex(document->AsBytes()),
             CDSInHex(FdmTalvikC.Post.cdsTexteSup.get(), false)));
}

} // namespace ClientSrv
