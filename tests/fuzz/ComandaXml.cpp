// Any order document opens as a sound order, is refused, or is reported as damaged. From nothing no input would get beyond
// the first checks, so an input is a list of changes to a good document; one that begins with "<" is a document itself.
#include "KSComponents/files/ArhivaZip.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestOrderFiles.h"

#include <QGuiApplication>
#include <fuzzer/FuzzedDataProvider.h>

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    static const auto* aplicatie = new QGuiApplication(*argc, *argv);
    return aplicatie ? 0 : 1;
}

static QString Valoare(FuzzedDataProvider& intrare) {
    switch (intrare.ConsumeIntegralInRange(0, 3)) {
    case 0: return QString::number(intrare.ConsumeIntegral<qint8>());
    case 1: return QString::number(intrare.ConsumeIntegral<int>());
    case 2: return QString::number(intrare.ConsumeFloatingPoint<double>());
    default: return QString::fromStdString(intrare.ConsumeRandomLengthString(24));
    }
}

// Deletes a child of one element or changes one of its attributes.
static void Schimba(TNVXMLNode& radacina, FuzzedDataProvider& intrare) {
    TNVXMLNode* nod = &radacina;
    for (int pasi = intrare.ConsumeIntegralInRange(0, 10); pasi > 0 && nod->HasChildNodes(); --pasi)
        nod = nod->GetNode(intrare.ConsumeIntegralInRange(0, nod->NodesCount() - 1));
    if (intrare.ConsumeIntegralInRange(0, 7) == 0 && nod->HasChildNodes()) {
        nod->DeleteNode(intrare.ConsumeIntegralInRange(0, nod->NodesCount() - 1));
    } else if (nod->AttributesCount() > 0) {
        const QString nume = nod->AttributeName(intrare.ConsumeIntegralInRange(0, nod->AttributesCount() - 1));
        nod->SetAttribute(nume, Valoare(intrare));
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    static const TTestEngine motor({.LocalDatabase = false});
    static const QByteArray bun = NewFullOrder(*motor)->Salveaza();
    if (marime > 0 && date[0] == '<') {
        const QByteArray text(reinterpret_cast<const char*>(date), qsizetype(marime));
        OpensSoundlyOrNotAtAll(ArhiveazaStreamZip(text, u"XML"_s), *motor);
        return 0;
    }
    const TNVXMLDocument document = DocumentOf(bun, *motor);
    FuzzedDataProvider intrare(date, marime);
    for (int schimbari = 0; schimbari < 8 && intrare.remaining_bytes() > 0; ++schimbari)
        Schimba(*document.GetRoot(), intrare);
    OpensSoundlyOrNotAtAll(FileOf(document), *motor);
    return 0;
}
