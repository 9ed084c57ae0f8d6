// Reading with patience, replacing under a lock file beside the target.
#include "containers/FisierPartajat.h"

#include "KSComponents/system/Sistem.h"
#include "platform/base/Exception.h"
#include "platform/base/LacatFisier.h"

#include <QFileInfo>
#include <QLockFile>
#include <QSaveFile>
#include <QThread>

// Five attempts have four pauses between them: 4 x 250 ms, one second in all.
static constexpr int Incercari = 5;
static constexpr int Pauza = 250;             // ms
static constexpr int AsteptareLacat = 10'000; // ms

TStareFisier StareFisier(const QString& disc) {
    const QFileInfo fisier(disc);
    // A folder of that name counts as absent too. The empty answer has size -1 and an invalid
    // date.
    if (!fisier.isFile()) return {};
    return {fisier.lastModified(), fisier.size()};
}

TFisierCitit CitesteFisierPartajat(const QString& disc) {
    for (int i = 1;; ++i) {
        QFile fisier(disc);
        const bool deschis = fisier.open(QIODevice::ReadOnly);
        if (deschis) {
            // Asks the open file and not the path, so a file that is put in its place meanwhile
            // cannot mix its date with this content.
            const auto data = [&fisier] { return fisier.fileTime(QFileDevice::FileModificationTime).toLocalTime(); };
            const QDateTime inainte = data();
            QByteArray continut = MemorieNescrisa(fisier.size());
            // A failed read answers -1, which becomes 0 here; otherwise the buffer shrinks to what
            // really arrived.
            continut.truncate(std::max<qint64>(fisier.read(continut.data(), continut.size()), 0));
            // Not every program replaces its files whole.
            const bool intreg = fisier.error() == QFileDevice::NoError && fisier.size() == continut.size();
            // Content counts only if size and date are the same before and after reading; a file
            // that grew or was rewritten in between is read anew.
            if (intreg && data() == inainte) return {continut, {inainte, continut.size()}};
        }
        // A file that is gone ends the waiting at once, since only a busy one is worth another
        // attempt.
        if (i == Incercari || !QFileInfo(disc).isFile())
            throw Exception(disc + u": "_s + (deschis ? u"another program is writing it"_s : fisier.errorString()));
        QThread::msleep(Pauza);
    }
}

TStareFisier ScrieFisierPartajat(const QString& disc, const QByteArray& continut,
                                 const std::function<void(const TStareFisier& veche)>& verifica) {
    // Held until the function returns, so checking, replacing and reading the new state are one
    // step for all writers that use the same lock file.
    QLockFile lacat(disc + u".lock"_s);
    if (!IncuieFisier(lacat, AsteptareLacat))
        throw Exception(disc + (lacat.error() == QLockFile::LockFailedError ? u": another program is writing it"_s
                                                                            : u": cannot be written"_s));
    const TStareFisier veche = StareFisier(disc);
    // Runs before anything is written: if it raises, the target stays as it was.
    if (verifica) verifica(veche);

    QSaveFile fisier(disc);
    const auto verificaPas = [&](bool reusit) {
        if (!reusit) throw Exception(disc + u": "_s + fisier.errorString());
    };
    verificaPas(fisier.open(QIODevice::WriteOnly));
    // The flush must come before the date is set below, as data written later would change the
    // date again.
    verificaPas(fisier.write(continut) == continut.size() && fisier.flush());
    // Changed files are told by their dates, also when two changes fall into one tick of the clock.
    if (veche.Exista() && fisier.fileTime(QFileDevice::FileModificationTime) <= veche.Data)
        fisier.setFileTime(veche.Data.addMSecs(1), QFileDevice::FileModificationTime);
    verificaPas(fisier.commit());
    // Asks the disk again because the file system may round the date, and later comparisons are
    // made with what it stores.
    return StareFisier(disc);
}
