// One-entry ZIP archives through libzip. The archives come from outside: nothing in them is believed before it is
// checked.
#include "KSComponents/ArhivaZip.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"

#include <memory>
#include <zip.h>

namespace {

// Packs one block of bytes into a ZIP archive held in memory, and unpacks the first entry of such
// an archive. Both ways open it through Deschide, which leaves the caller a share of the memory
// source; packing needs that share to read the finished bytes once the archive is closed. Errors
// of libzip and failed checks end in Greseala, which throws, and the smart pointers then release
// what is open.
constexpr zip_uint64_t MarimeMaxima = 1u << 30;
constexpr zip_uint64_t RaportMaxim = 1032; // deflate cannot pack tighter
constexpr zip_uint16_t DataFixa = 0x21;    // 1980-01-01, the first day that ZIP knows

struct TElibereaza {
    void operator()(zip_t* zip) const { zip_discard(zip); }
    void operator()(zip_file_t* fisier) const { zip_fclose(fisier); }
    void operator()(zip_source_t* sursa) const { zip_source_free(sursa); }
};
using TZip = std::unique_ptr<zip_t, TElibereaza>;
using TSursa = std::unique_ptr<zip_source_t, TElibereaza>;
using TFisier = std::unique_ptr<zip_file_t, TElibereaza>;

[[noreturn]] void Greseala(const QString& ce, zip_error_t* eroare = nullptr) {
    const QString detaliu = eroare ? QStringLiteral(": ") + QString::fromUtf8(zip_error_strerror(eroare)) : QString();
    throw Exception(QStringLiteral("ZIP archive: ") + ce + detaliu);
}

// The archive over these bytes; a new one when there are none. The source stays with the caller as well.
TZip Deschide(TSursa& sursa, const QByteArray& bytes, int mod) {
    zip_error_t eroare;
    zip_error_init(&eroare);
    // The 0 leaves the bytes with the caller and the source only points at them, so they must
    // outlive both the source and the archive.
    sursa.reset(zip_source_buffer_create(bytes.constData(), zip_uint64_t(bytes.size()), 0, &eroare));
    if (sursa) zip_source_keep(sursa.get());
    TZip zip(sursa ? zip_open_from_source(sursa.get(), mod, &eroare) : nullptr);
    if (!zip) {
        if (sursa) zip_source_free(sursa.get()); // the archive's share, which it did not take
        const QString text = QString::fromUtf8(zip_error_strerror(&eroare));
        zip_error_fini(&eroare);
        Greseala(QStringLiteral("it cannot be opened: ") + text);
    }
    zip_error_fini(&eroare);
    return zip;
}

} // namespace

QByteArray ArhiveazaStreamZip(const QByteArray& continut, const QString& intrare) {
    TSursa sursa;
    TZip zip = Deschide(sursa, {}, ZIP_TRUNCATE);
    zip_source_t* date = zip_source_buffer(zip.get(), continut.constData(), zip_uint64_t(continut.size()), 0);
    const zip_int64_t loc =
        date ? zip_file_add(zip.get(), intrare.toUtf8().constData(), date, ZIP_FL_ENC_UTF_8) : zip_int64_t(-1);
    // Only a successful add hands the source over to the archive; after a failure it must be freed
    // here.
    if (loc < 0) {
        zip_source_free(date);
        Greseala(intrare, zip_get_error(zip.get()));
    }
    // The fixed date keeps the clock out of the archive. 0x21 is 1 * 32 + 1: month 1 above the
    // five bits of day 1, with year 0 standing for 1980.
    if (zip_set_file_compression(zip.get(), zip_uint64_t(loc), ZIP_CM_DEFLATE, 0) != 0 ||
        zip_file_set_dostime(zip.get(), zip_uint64_t(loc), 0, DataFixa, 0) != 0 || zip_close(zip.get()) != 0)
        Greseala(intrare, zip_get_error(zip.get()));
    // zip_close has freed the archive, so the pointer must let go without discarding it again. A
    // failed close frees nothing, which is why the error could still be read above.
    zip.release(); // closed

    zip_stat_t stare;
    QByteArray arhiva;
    if (zip_source_open(sursa.get()) == 0 && zip_source_stat(sursa.get(), &stare) == 0) {
        arhiva.resize(qsizetype(stare.size));
        if (zip_source_read(sursa.get(), arhiva.data(), stare.size) == zip_int64_t(stare.size)) return arhiva;
    }
    Greseala(intrare, zip_source_error(sursa.get()));
}

std::optional<TIntrareZip> DezarhiveazaPrimulFisierZip(const QByteArray& arhiva) {
    if (arhiva.isEmpty()) return {};
    TSursa sursa;
    const TZip zip = Deschide(sursa, arhiva, ZIP_RDONLY);
    if (zip_get_num_entries(zip.get(), 0) == 0) return {};

    zip_stat_t stare;
    if (zip_stat_index(zip.get(), 0, 0, &stare) != 0)
        Greseala(QStringLiteral("the first entry"), zip_get_error(zip.get()));
    TIntrareZip intrare{QString::fromUtf8(stare.name), {}};
    const QString nume = QStringLiteral("the entry \"%1\"").arg(intrare.Nume.left(100));
    if (!intrare.Nume.isEmpty() && !EsteCaleSigura(intrare.Nume))
        Greseala(nume + QStringLiteral(" has a name that leads out of its folder"));
    if (stare.size > MarimeMaxima) Greseala(nume + QStringLiteral(" is larger than 1 GB"));
    // Checked before the memory is reserved. The division rounds down: with 10 packed bytes, 11351
    // / 1032 is 10 and passes, while 11352 / 1032 is 11 and is refused.
    if (stare.size / RaportMaxim > stare.comp_size) Greseala(nume + QStringLiteral(" tells a wrong size"));

    const TFisier fisier(zip_fopen_index(zip.get(), 0, 0));
    if (!fisier) Greseala(nume, zip_get_error(zip.get()));
    intrare.Continut.resize(qsizetype(stare.size));
    zip_uint64_t citit = 0;
    char inPlus; // reading up to the end makes the library check the sum
    for (;;) {
        // Once all bytes are in, one more is asked for. An entry of 5 bytes must give 5 and then
        // 0; an end before that, or a sixth byte, contradicts the size it told. An empty entry
        // starts out full.
        const bool plin = citit == stare.size;
        const zip_int64_t n =
            zip_fread(fisier.get(), plin ? &inPlus : intrare.Continut.data() + citit, plin ? 1 : stare.size - citit);
        if (n < 0) Greseala(nume, zip_file_get_error(fisier.get()));
        if (n == 0 && plin) return intrare;
        if (n == 0 || plin) Greseala(nume + QStringLiteral(" tells a wrong size"));
        citit += zip_uint64_t(n);
    }
}

// An archive without entries and an entry without content look the same here: both give empty
// bytes.
QByteArray DezarhiveazaInStream(const QByteArray& arhiva) {
    const auto intrare = DezarhiveazaPrimulFisierZip(arhiva);
    return intrare ? intrare->Continut : QByteArray();
}
