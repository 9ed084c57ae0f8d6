// One-entry ZIP archives.
#include "KSComponents/files/ArhivaZip.h"

#include "KSComponents/files/ZipMemorie.h"
#include "platform/base/Cai.h"
#include "platform/base/Exception.h"

QByteArray ArhiveazaStreamZip(const QByteArray& continut, const QString& intrare) {
    constexpr zip_uint16_t dataFixa = 0x21; // 1980-01-01, the first day that ZIP knows
    TZipMemorie zip;
    const int loc = zip.Adauga(intrare, continut);
    if (zip_file_set_dostime(zip.Zip(), zip_uint64_t(loc), 0, dataFixa, 0) != 0) zip.Greseala(intrare);
    return zip.Inchide();
}

std::optional<TIntrareZip> DezarhiveazaPrimulFisierZip(const QByteArray& arhiva) {
    if (arhiva.isEmpty()) return {};
    const TZipMemorie zip(arhiva);
    if (zip.Count() == 0) return {};
    const QString nume = QString::fromUtf8(zip.Stare(0).name);
    if (!nume.isEmpty() && !EsteCaleSigura(nume))
        throw Exception(u"ZIP archive: the entry \"%1\" has a name that leads out of its folder"_s.arg(nume.left(100)));
    return TIntrareZip{nume, zip.Citeste(0)};
}

QByteArray DezarhiveazaInStream(const QByteArray& arhiva) {
    const auto intrare = DezarhiveazaPrimulFisierZip(arhiva);
    return intrare ? intrare->Continut : QByteArray();
}
