// Any order document opens as a sound order, is refused, or is reported as damaged. From nothing no input would get beyond
// the first checks, so an input is a list of changes to a good document; one that begins with "<" is a document itself.
#include "KSComponents/files/ArhivaZip.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestOrderFiles.h"
#include "tests/fuzz/Application.h"

#include <cstring>

// Takes choices and values from the input; after its end all are 0.
struct TIntrare {
    const uint8_t* Date;
    size_t Marime;

    template <class T>
    T Ia() {
        T valoare{};
        const size_t octeti = std::min(Marime, sizeof(T));
        std::memcpy(&valoare, Date, octeti);
        Date += octeti, Marime -= octeti;
        return valoare;
    }
    int Alege(int cate) { return Ia<quint16>() % cate; } // 0 to one less
    QString Text() {
        const size_t octeti = std::min(Marime, size_t(Alege(25)));
        Date += octeti, Marime -= octeti;
        return QString::fromUtf8(reinterpret_cast<const char*>(Date - octeti), qsizetype(octeti));
    }
};

static QString Valoare(TIntrare& intrare) {
    switch (intrare.Alege(4)) {
    case 0: return QString::number(intrare.Ia<qint8>());
    case 1: return QString::number(intrare.Ia<int>());
    case 2: return QString::number(intrare.Ia<double>());
    default: return intrare.Text();
    }
}

// Deletes a child of one element or changes one of its attributes.
static void Schimba(TNVXMLNode& radacina, TIntrare& intrare) {
    TNVXMLNode* nod = &radacina;
    for (int pasi = intrare.Alege(11); pasi > 0 && nod->HasChildNodes(); --pasi)
        nod = nod->GetNode(intrare.Alege(nod->NodesCount()));
    if (intrare.Alege(8) == 0 && nod->HasChildNodes()) {
        nod->DeleteNode(intrare.Alege(nod->NodesCount()));
    } else if (nod->AttributesCount() > 0) {
        const QString nume = nod->AttributeName(intrare.Alege(nod->AttributesCount()));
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
    TIntrare intrare{date, marime};
    for (int schimbari = 0; schimbari < 8 && intrare.Marime > 0; ++schimbari) Schimba(*document.GetRoot(), intrare);
    OpensSoundlyOrNotAtAll(FileOf(document), *motor);
    return 0;
}
