// Reading entries no further than their checked sizes, and writing archives without a file.
#include "KSComponents/files/ZipMemorie.h"

#include "KSComponents/system/Sistem.h"
#include "platform/base/Exception.h"

#include <cstdlib>
#include <cstring>
#include <libdeflate.h>

// Reads and writes ZIP archives held in memory, with libzip keeping the directory and libdeflate
// doing the packing. The constructor opens an archive over a source that holds a copy of the
// bytes, and Citeste checks an entry's stated sizes before it allocates, unpacks and compares the
// checksum. Adauga packs at once and hands the result to libzip through the callback DaIntrarea.
// Inchide lets libzip write everything back into the same source and reads the archive from there;
// it must be the last call, since it gives up FZip.
static constexpr zip_uint64_t MarimeMaxima = 1u << 30;
static constexpr zip_uint64_t RaportMaxim = 1032; // deflate cannot pack tighter

[[noreturn]] static void Ridica(const QString& ce, const QString& detaliu = {}) {
    throw Exception(u"ZIP archive: "_s + ce + (detaliu.isEmpty() ? QString() : u": "_s + detaliu));
}

// A copy that libzip owns: when it rewrites an archive whose first entries stay, libzip 1.7 frees even lent bytes.
static zip_source_t* SursaProprie(const QByteArray& bytes, zip_error_t& eroare) {
    // No bytes still need a source, because a new archive is written into it.
    if (bytes.isEmpty()) return zip_source_buffer_create(nullptr, 0, 0, &eroare);
    void* copie = std::malloc(std::size_t(bytes.size()));
    if (!copie) throw std::bad_alloc();
    std::memcpy(copie, bytes.constData(), std::size_t(bytes.size()));
    // The 1 makes libzip release the copy with free(), hence malloc above. If no source is made,
    // the copy is still ours to free.
    zip_source_t* sursa = zip_source_buffer_create(copie, zip_uint64_t(bytes.size()), 1, &eroare);
    if (!sursa) std::free(copie);
    return sursa;
}

TZipMemorie::TZipMemorie(const QByteArray& bytes) : FMarime(zip_uint64_t(bytes.size())) {
    const bool noua = bytes.isEmpty();
    zip_error_t eroare;
    zip_error_init(&eroare);
    FSursa.reset(SursaProprie(bytes, eroare));
    // A second share: the open archive takes one and gives it up when it closes, while FSursa
    // keeps the other, so that Inchide can still read the result.
    if (FSursa) zip_source_keep(FSursa.get());
    // An empty buffer is no valid archive, so ZIP_TRUNCATE tells libzip to start a new one.
    FZip.reset(FSursa ? zip_open_from_source(FSursa.get(), noua ? ZIP_TRUNCATE : 0, &eroare) : nullptr);
    // The text is copied before zip_error_fini, which may release the message.
    const QString text = QString::fromUtf8(zip_error_strerror(&eroare));
    zip_error_fini(&eroare);
    if (FZip) return;
    if (FSursa) zip_source_free(FSursa.get()); // the archive's share, which it did not take
    Ridica(u"it cannot be opened"_s, text);
}

void TZipMemorie::Greseala(const QString& ce) const {
    // Reads the error from the open archive, so it cannot be used once Inchide has released FZip.
    Ridica(ce, QString::fromUtf8(zip_error_strerror(zip_get_error(FZip.get()))));
}

zip_stat_t TZipMemorie::Stare(int i) const {
    zip_stat_t stare;
    // Indexes count from 0, the message from 1: index 0 is reported as "entry 1".
    if (zip_stat_index(FZip.get(), zip_uint64_t(i), 0, &stare) != 0) Greseala(u"entry %1"_s.arg(i + 1));
    return stare;
}

// libzip finds the entries, libdeflate unpacks them three times as fast.
QByteArray TZipMemorie::Citeste(int i) const {
    const zip_stat_t stare = Stare(i);
    const QString nume = u"the entry \"%1\""_s.arg(QString::fromUtf8(stare.name).left(100));
    const bool deflate = stare.comp_method == ZIP_CM_DEFLATE;
    // The packed bytes are read raw below, so only the two methods handled there can pass.
    if (stare.encryption_method != ZIP_EM_NONE || !(deflate || stare.comp_method == ZIP_CM_STORE))
        Ridica(nume + u" is packed in an unknown way"_s);
    if (stare.size > MarimeMaxima) Ridica(nume + u" is larger than 1 GB"_s);
    // The sizes come from the archive and decide how much memory is taken, so they are tested
    // first. Packed data cannot be larger than the archive. For deflate, 1048576 unpacked bytes
    // give 1048576 / 1032 = 1016, so an entry that tells 1015 packed bytes is refused. A stored
    // entry must have two equal sizes.
    if (stare.comp_size > FMarime ||
        (deflate ? stare.size / RaportMaxim > stare.comp_size : stare.size != stare.comp_size))
        Ridica(nume + u" tells a wrong size"_s);

    // ZIP_FL_COMPRESSED delivers the bytes as packed; libzip then does not verify the checksum,
    // which is why it is done at the end.
    const std::unique_ptr<zip_file_t, TElibereazaZip> fisier(
        zip_fopen_index(FZip.get(), zip_uint64_t(i), ZIP_FL_COMPRESSED));
    if (!fisier) Greseala(nume);
    QByteArray continut(qsizetype(stare.comp_size), Qt::Uninitialized);
    if (zip_fread(fisier.get(), continut.data(), stare.comp_size) != zip_int64_t(stare.comp_size))
        Ridica(nume, u"unexpected end"_s);
    if (deflate) {
        // continut becomes the output buffer, while the packed bytes move to impachetat.
        const QByteArray impachetat = std::exchange(continut, MemorieNescrisa(qsizetype(stare.size)));
        const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> despachetor(
            libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
        // With nullptr for the resulting length, libdeflate succeeds only when the output fills
        // the buffer exactly, so a wrong unpacked size also ends here.
        if (libdeflate_deflate_decompress(despachetor.get(), impachetat.constData(), std::size_t(impachetat.size()),
                                          continut.data(), std::size_t(continut.size()), nullptr) != LIBDEFLATE_SUCCESS)
            Ridica(nume, u"damaged"_s);
    }
    if (libdeflate_crc32(0, continut.constData(), std::size_t(continut.size())) != stare.crc)
        Ridica(nume, u"wrong checksum"_s);
    return continut;
}

namespace {
// An entry that is packed before libzip gets it: libdeflate takes a quarter of the time of libzip's own packing, which
// knows only the tightest level. libzip copies it as it is when the archive is closed.
struct TIntrareImpachetata {
    QByteArray Bytes;
    // How far libzip has read in Bytes; each opening sets it back to 0.
    qsizetype Citit = 0;
    zip_uint64_t Marime; // unpacked
    zip_uint32_t Crc;    // of the unpacked bytes
};
} // namespace

static TIntrareImpachetata Impacheteaza(const QByteArray& continut) {
    static constexpr int Nivel = 6;
    const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> impachetor(
        libdeflate_alloc_compressor(Nivel), libdeflate_free_compressor);
    if (!impachetor) throw std::bad_alloc();
    const auto marime = std::size_t(continut.size());
    // The bound holds for the worst input, so packing into this buffer cannot run out of room. The
    // slack is given back below, because entries stay in memory until the archive is closed.
    QByteArray bytes = MemorieNescrisa(qsizetype(libdeflate_deflate_compress_bound(impachetor.get(), marime)));
    bytes.truncate(qsizetype(libdeflate_deflate_compress(impachetor.get(), continut.constData(), marime, bytes.data(),
                                                         std::size_t(bytes.size()))));
    bytes.squeeze();
    return {bytes, 0, marime, libdeflate_crc32(0, continut.constData(), marime)};
}

// The source through which libzip reads such an entry. It owns the entry.
static zip_int64_t DaIntrarea(void* stare, void* date, zip_uint64_t lungime, zip_source_cmd_t comanda) {
    auto* intrare = static_cast<TIntrareImpachetata*>(stare);
    switch (comanda) {
    case ZIP_SOURCE_OPEN: intrare->Citit = 0; return 0;
    case ZIP_SOURCE_READ: {
        // At the end n is 0, which tells libzip that the data is over. With 10 bytes and requests
        // of 8 the answers are 8, 2 and 0.
        const auto n = std::min(qsizetype(lungime), intrare->Bytes.size() - intrare->Citit);
        std::memcpy(date, intrare->Bytes.constData() + intrare->Citit, std::size_t(n));
        intrare->Citit += n;
        return n;
    }
    case ZIP_SOURCE_STAT: {
        auto* descriere = static_cast<zip_stat_t*>(date);
        zip_stat_init(descriere);
        descriere->size = intrare->Marime;
        descriere->comp_size = zip_uint64_t(intrare->Bytes.size());
        descriere->comp_method = ZIP_CM_DEFLATE;
        descriere->crc = intrare->Crc;
        // libzip regards only the fields whose bits are set. Method, both sizes and checksum
        // together describe data that is already packed.
        descriere->valid |= ZIP_STAT_SIZE | ZIP_STAT_COMP_SIZE | ZIP_STAT_COMP_METHOD | ZIP_STAT_CRC;
        return sizeof(zip_stat_t);
    }
    case ZIP_SOURCE_CLOSE: return 0;
    case ZIP_SOURCE_ERROR: std::memset(date, 0, 2 * sizeof(int)); return 2 * sizeof(int); // reading memory never fails
    // The last share of the source is gone, and the entry with it.
    case ZIP_SOURCE_FREE: delete intrare; return 0;
    // Only reading forward is offered; seeking is not.
    case ZIP_SOURCE_SUPPORTS: return ZIP_SOURCE_SUPPORTS_READABLE;
    default: return -1;
    }
}

int TZipMemorie::Adauga(const QString& nume, const QByteArray& continut) {
    auto intrare = std::make_unique<TIntrareImpachetata>(Impacheteaza(continut));
    // Until the source exists, the unique_ptr owns the entry; afterwards the source deletes it
    // through ZIP_SOURCE_FREE.
    zip_source_t* date = zip_source_function(FZip.get(), DaIntrarea, intrare.get());
    if (!date) Greseala(nume);
    intrare.release(); // the source's
    const zip_int64_t loc =
        zip_file_add(FZip.get(), nume.toUtf8().constData(), date, ZIP_FL_ENC_UTF_8 | ZIP_FL_OVERWRITE);
    // zip_file_add takes the source only when it succeeds, so after a failure it is freed here.
    if (loc < 0) {
        zip_source_free(date);
        Greseala(nume);
    }
    // Asks for the method the source already reports, so that the packed bytes are copied and not
    // packed again.
    if (zip_set_file_compression(FZip.get(), zip_uint64_t(loc), ZIP_CM_DEFLATE, 0) != 0) Greseala(nume);
    return int(loc);
}

QByteArray TZipMemorie::Inchide() {
    // A failed zip_close leaves the archive open: Greseala can still read its error, and FZip
    // discards it later.
    if (zip_close(FZip.get()) != 0) Greseala(u"it cannot be written"_s);
    // zip_close has freed the archive, so FZip must let go of it without discarding it again.
    FZip.release(); // closed
    zip_stat_t stare;
    // FSursa now holds the written archive, and its new size has to be asked for.
    if (zip_source_open(FSursa.get()) == 0 && zip_source_stat(FSursa.get(), &stare) == 0) {
        QByteArray arhiva(qsizetype(stare.size), Qt::Uninitialized);
        if (zip_source_read(FSursa.get(), arhiva.data(), stare.size) == zip_int64_t(stare.size)) return arhiva;
    }
    Ridica(u"it cannot be written"_s, QString::fromUtf8(zip_error_strerror(zip_source_error(FSursa.get()))));
}
