// Any bytes either give a document that is written and read back without change, or a false with a reason.
#include "KSComponents/xml/NVXMLDocument.h"

#include <QBuffer>

namespace {

bool Citeste(TNVXMLDocument& document, const QByteArray& bytes) {
    QBuffer memorie;
    memorie.setData(bytes);
    memorie.open(QIODevice::ReadOnly);
    const bool citit = document.LoadFromStream(memorie);
    if (citit != document.ErrorText().isEmpty() || citit != (document.GetRoot() != nullptr)) abort();
    return citit;
}

QByteArray Scrie(const TNVXMLDocument& document, bool asezat) {
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    document.SaveToStream(memorie, asezat);
    return memorie.data();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    TNVXMLDocument document;
    if (!Citeste(document, QByteArray(reinterpret_cast<const char*>(date), qsizetype(marime)))) return 0;
    for (bool asezat : {false, true}) {
        // Texts lose the characters that XML forbids when they are written first.
        TNVXMLDocument curatat, dinNou;
        if (!Citeste(curatat, Scrie(document, asezat))) abort();
        const QByteArray scris = Scrie(curatat, asezat);
        if (!Citeste(dinNou, scris) || Scrie(dinNou, asezat) != scris) abort();
        if (!dinNou.LoadFromString(QString::fromUtf8(scris)) || Scrie(dinNou, asezat) != scris) abort();
    }
    return 0;
}
