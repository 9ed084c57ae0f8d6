// Any bytes are either a container's archive whose files can be read, changed, saved and read again, or an error. Half of
// the inputs are a valid archive with some bytes changed: from nothing, none would ever get beyond the first checks.
#include "containers/ArhivaNV.h"

#include "platform/base/Cai.h"

#include <QFile>
#include <unistd.h>

static const QString Fisier = u"/dev/shm/fuzz_Container.%1"_s.arg(getpid());

static void Scrie(const QByteArray& bytes) {
    QFile f(Fisier);
    if (!f.open(QIODevice::WriteOnly) || f.write(bytes) != bytes.size()) abort();
}

static QByteArray ArhivaBuna() {
    QFile::remove(Fisier);
    const auto arhiva = ArhivaNVNoua(Fisier, 17);
    arhiva->Scrie(u"Images\\Maner.png"_s, "picture");
    arhiva->Scrie(u"Manopera.cds"_s, QByteArray(300, 'x'));
    arhiva->Salveaza();
    QFile f(Fisier);
    if (!f.open(QIODevice::ReadOnly)) abort();
    return f.readAll();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    static const QByteArray buna = ArhivaBuna();
    QByteArray bytes(reinterpret_cast<const char*>(date), qsizetype(marime));
    if (marime % 2 == 0) { // place and value
        const QByteArray schimbari = std::exchange(bytes, buna);
        for (qsizetype i = 0; i + 3 < schimbari.size(); i += 4)
            bytes[(uchar(schimbari[i]) << 8 | uchar(schimbari[i + 1])) % bytes.size()] = schimbari[i + 2];
    }
    Scrie(bytes);
    try {
        const auto arhiva = CitesteArhivaNV(Fisier);
        const bool intreaga = arhiva->VerificaCRC();
        std::map<QString, QByteArray> continut;
        for (const QString& cale : arhiva->Fisiere()) {
            if (!EsteCaleSigura(cale)) abort();
            try {
                continut[cale] = arhiva->Citeste(cale).value();
            } catch (const Exception&) {
                if (intreaga) abort();
            }
        }
        arhiva->Scrie(u"Nou.txt"_s, "new");
        arhiva->Salveaza();
        const auto salvata = CitesteArhivaNV(Fisier);
        if (intreaga && !salvata->VerificaCRC()) abort();
        continut[u"Nou.txt"_s] = "new";
        for (const auto& [cale, bytes] : continut)
            if (salvata->Citeste(cale) != bytes) abort();
    } catch (const Exception& e) {
        if (e.Message().isEmpty()) abort();
    }
    return 0;
}
