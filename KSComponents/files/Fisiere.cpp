// Copying, deleting and small texts. The functions on std::filesystem paths take names as the disk has them: on some
// systems a file may be called "..\..\x", which must not turn into a path again.
#include "KSComponents/files/Fisiere.h"

#include "platform/base/Cai.h"
#include "platform/base/DateTime.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/settings/MemIniFile.h"

#include <QFile>
#include <QRandomGenerator>
#include <QSaveFile>
#include <QThread>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

// Copies and deletes files and folders, writes small ANSI texts and opens INI files that may be
// busy. Stored paths are turned into disk paths once, where they enter; the deleting helpers below
// that pass on only fs::path values, so a name read from a folder is never translated again.
// Single files go through Sterge and folder contents through GolesteFolder, and both raise through
// NuSePoateSterge when something stays. Writing texts and opening INI files retry after pauses
// that block the calling thread.
fs::path CaleSistem(const QString& cale) { return QFile::encodeName(CalePeDisc(cale)).toStdString(); }

[[noreturn]] void NuSePoateSterge(const fs::path& cale, const std::error_code& eroare) {
    // Only the last part of the path is shown. The two-argument arg() fills both places in one
    // pass, so a name that itself holds %2 stays as it is.
    const QString nume = QFile::decodeName(cale.filename().c_str());
    throw Exception(u"File '%1' can not be deleted.\r\nError code %2"_s.arg(nume, QString::number(eroare.value())));
}

void StergeAtribute(const fs::path& cale) {
    std::error_code eroare;
    const fs::file_status stare = fs::symlink_status(cale, eroare);
    // Links and folders are left alone; permissions() would follow a link to its target. A missing
    // path is no regular file either, so nothing happens, and a failure is not reported.
    if (fs::is_regular_file(stare) && (stare.permissions() & fs::perms::owner_write) == fs::perms::none)
        fs::permissions(cale, fs::perms::owner_write, fs::perm_options::add, eroare);
}

void Sterge(const fs::path& cale) {
    std::error_code eroare;
    // fs::remove would also delete an empty folder, so folders are refused first.
    if (fs::is_directory(fs::symlink_status(cale, eroare)))
        NuSePoateSterge(cale, std::make_error_code(std::errc::is_a_directory));
    fs::remove(cale, eroare);
    // A missing file sets no error code and therefore counts as deleted.
    if (!eroare) return;
    StergeAtribute(cale);
    fs::remove(cale, eroare);
    if (eroare) NuSePoateSterge(cale, eroare);
}

void GolesteFolder(const fs::path& folder) {
    std::error_code eroare;
    std::vector<fs::directory_entry> intrari; // gathered first: deleting while reading may skip some
    for (fs::directory_iterator i(folder, eroare), sfarsit; !eroare && i != sfarsit; i.increment(eroare))
        intrari.push_back(*i);
    if (eroare == std::errc::no_such_file_or_directory) return;
    if (eroare) NuSePoateSterge(folder, eroare);
    for (const fs::directory_entry& intrare : intrari) {
        // symlink_status does not follow links, so a link to a folder is deleted like a file and
        // its target keeps its contents.
        if (!fs::is_directory(intrare.symlink_status(eroare))) {
            Sterge(intrare);
            continue;
        }
        GolesteFolder(intrare);
        // The recursion has emptied the subfolder, which fs::remove requires.
        fs::remove(intrare, eroare);
        if (eroare) NuSePoateSterge(intrare, eroare);
    }
}

} // namespace

bool CopiazaFisier(const QString& sursa, const QString& tinta) {
    QFile veche(CalePeDisc(sursa));
    if (!veche.open(QIODevice::ReadOnly)) return false;
    QSaveFile noua(CalePeDisc(tinta));
    if (!noua.open(QIODevice::WriteOnly)) return false;
    // Pieces of 1 MiB. read() gives an empty array at the end but also on an error, so error() is
    // asked after the loop. Each early return drops the unfinished copy, because QSaveFile
    // replaces the target only in commit().
    for (QByteArray bucata; !(bucata = veche.read(1 << 20)).isEmpty();)
        if (noua.write(bucata) != bucata.size()) return false;
    if (veche.error() != QFileDevice::NoError || !noua.flush()) return false;
    // Programs tell changed files by their times, so a copy keeps that of its source.
    noua.setFileTime(veche.fileTime(QFileDevice::FileModificationTime), QFileDevice::FileModificationTime);
    return noua.commit();
}

void StergeFisier(const QString& fisier) { Sterge(CaleSistem(fisier)); }

void StergeFolder(const QString& folder, bool siFolderul) {
    fs::path cale = CaleSistem(folder);
    if (!cale.has_filename()) cale = cale.parent_path(); // "a/" is "a"
    std::error_code eroare;
    // This needs the path without its slash: "a/" would be resolved through the link.
    if (siFolderul && fs::is_symlink(fs::symlink_status(cale, eroare))) return Sterge(cale);
    GolesteFolder(cale);
    // remove() answers false without an error when the folder is already gone, which is accepted.
    if (siFolderul && !fs::remove(cale, eroare) && eroare) NuSePoateSterge(cale, eroare);
}

void StergeAtributeFisier(const QString& fisier) { StergeAtribute(CaleSistem(fisier)); }

void ScrieTextInFisier(const QString& text, const QString& fisier, bool adauga, qint64 limita) {
    constexpr int Incercari = 4;
    constexpr int Pauza = 1000; // ms
    QFile f(CalePeDisc(fisier));
    // A missing file has size 0, so it is appended to and thereby created. A file exactly as large
    // as the limit still grows; one byte more and it is truncated.
    const bool continua = adauga && (limita <= 0 || f.size() <= limita);
    const QIODevice::OpenMode mod = QIODevice::WriteOnly | (continua ? QIODevice::Append : QIODevice::Truncate);
    for (int i = 1; !f.open(mod); ++i) {
        // The fourth failure raises before another pause, so a caller waits three pauses, 3
        // seconds, at most.
        if (i == Incercari) throw Exception(fisier + u": "_s + f.errorString());
        QThread::msleep(Pauza);
    }
    const QByteArray bytes = TextInANSI(text);
    // QFile buffers, so without flush() a full disk could go unnoticed until the destructor.
    if (f.write(bytes) != bytes.size() || !f.flush()) throw Exception(fisier + u": "_s + f.errorString());
}

void AdaugaLinieInFisierLog(const QString& text, const QString& fisier, bool cuLimita) {
    constexpr qint64 Limita = 10 << 20;
    const QString moment = FormatDateTime(u"yyyy-mm-dd hh:nn:ss.zzz"_s, TDateTime::Now());
    try {
        // A limit of 0 means none. The retries still apply, so a locked log holds its caller up
        // before the line is dropped.
        ScrieTextInFisier(moment + u' ' + text + u"\r\n"_s, fisier, true, cuLimita ? Limita : 0);
    } catch (const Exception&) { // a log that cannot be written must not stop what it tells about
    }
}

std::unique_ptr<TMemIniFile> DeschideIniCuReincercare(const QString& fisier) {
    constexpr int Reincercari = 10;
    // Eleven tries with a pause after each failure, so 3.3 to about 6.6 seconds pass before the
    // last try below, whose exception leaves the function.
    for (int i = 0; i <= Reincercari; ++i) {
        try {
            return std::make_unique<TMemIniFile>(fisier);
        } catch (const Exception&) { // most likely another program is writing it
            QThread::msleep(QRandomGenerator::global()->bounded(300, 600));
        }
    }
    return std::make_unique<TMemIniFile>(fisier);
}
