// Any bytes are either an archive whose first entry can be packed and unpacked again, or an error.
#include "KSComponents/files/ArhivaZip.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    try {
        const auto intrare =
            DezarhiveazaPrimulFisierZip(QByteArray(reinterpret_cast<const char*>(date), qsizetype(marime)));
        if (!intrare) return 0;
        if (!intrare->Nume.isEmpty() && !EsteCaleSigura(intrare->Nume)) abort();
        if (DezarhiveazaInStream(ArhiveazaStreamZip(intrare->Continut)) != intrare->Continut) abort();
    } catch (const Exception& e) {
        if (e.Message().isEmpty()) abort();
    }
    return 0;
}
