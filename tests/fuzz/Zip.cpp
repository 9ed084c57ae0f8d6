// Any bytes are either an archive whose first entry can be packed and unpacked again, or an error. Half of the inputs change
// bytes of a good archive: from nothing, none would ever become one.
#include "KSComponents/files/ArhivaZip.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    static const QByteArray bun = ArhiveazaStreamZip(QByteArray(300, 'x') + "nilvo");
    QByteArray arhiva(reinterpret_cast<const char*>(date), qsizetype(marime));
    if (marime % 2 == 0) { // place and value
        arhiva = bun;
        for (size_t i = 0; i + 1 < marime; i += 2) arhiva[date[i] % arhiva.size()] = char(date[i + 1]);
    }
    try {
        const auto intrare = DezarhiveazaPrimulFisierZip(arhiva);
        if (!intrare) return 0;
        if (!intrare->Nume.isEmpty() && !EsteCaleSigura(intrare->Nume)) abort();
        if (DezarhiveazaInStream(ArhiveazaStreamZip(intrare->Continut)) != intrare->Continut) abort();
    } catch (const Exception& e) {
        if (e.Message().isEmpty()) abort();
    }
    return 0;
}
