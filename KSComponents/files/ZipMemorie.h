// ZIP archives in memory through libzip. The archives come from outside: nothing in them is believed before it is
// checked.
#pragma once

#include <QByteArray>
#include <QString>
#include <memory>
#include <zip.h>

struct TElibereazaZip {
    void operator()(zip_t* zip) const { zip_discard(zip); }
    void operator()(zip_file_t* fisier) const { zip_fclose(fisier); }
    void operator()(zip_source_t* sursa) const { zip_source_free(sursa); }
};

// All errors raise Exception.
class TZipMemorie {
public:
    // Over a copy of these bytes; none: a new archive.
    explicit TZipMemorie(const QByteArray& bytes = {});

    zip_t* Zip() const { return FZip.get(); }            // for libzip's own functions
    [[noreturn]] void Greseala(const QString& ce) const; // raises with libzip's last error

    int Count() const { return int(zip_get_num_entries(FZip.get(), 0)); }
    zip_stat_t Stare(int i) const;
    // The whole entry. Raises when it is above 1 GB or not what size and sum tell.
    QByteArray Citeste(int i) const;

    int Adauga(const QString& nume, const QByteArray& continut); // deflated; in the place of one with that name
    QByteArray Inchide();                                        // the archive with its changes; the object is used up

private:
    zip_uint64_t FMarime;
    std::unique_ptr<zip_source_t, TElibereazaZip> FSursa;
    std::unique_ptr<zip_t, TElibereazaZip> FZip;
};
