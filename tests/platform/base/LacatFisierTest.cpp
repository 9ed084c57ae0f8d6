// Locks beside shared files.
#include "platform/base/LacatFisier.h"

#include "platform/base/Literals.h"

#include <QDateTime>
#include <QFile>
#include <QLockFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

// Plants a lock file that names another computer, shifts its modification time and checks whether
// IncuieFisier takes it over. Only the lock an hour old gives way; 45 seconds before or after the
// present still holds. A lock in a folder that does not exist fails too, but with another error
// than LockFailedError.
TEST(LacatFisier, AnotherMachinesLockHoldsWhateverItsClockShows) {
    const QTemporaryDir folder;
    const QString cale = folder.filePath(u"Setari.cds.lock"_s);
    for (const auto& [secunde, parasit] : {std::pair(0, false), {-45, false}, {45, false}, {-3600, true}}) {
        QFile altuia(cale); // as QLockFile writes it there
        ASSERT_TRUE(altuia.open(QIODevice::WriteOnly));
        altuia.write("4242\nNVTalvik_Client\nalt-calculator\nid\nid\n");
        altuia.flush();
        // The time is set after the flush, because bytes written later would give the file a new
        // one.
        altuia.setFileTime(QDateTime::currentDateTime().addSecs(secunde), QFileDevice::FileModificationTime);
        altuia.close();
        QLockFile lacat(cale);
        EXPECT_EQ(IncuieFisier(lacat, 100), parasit) << secunde;
        EXPECT_TRUE(parasit || lacat.error() == QLockFile::LockFailedError);
    }

    QLockFile inNimic(folder.filePath(u"lipsa/a.lock"_s));
    EXPECT_FALSE(IncuieFisier(inNimic, 100));
    EXPECT_NE(inNimic.error(), QLockFile::LockFailedError);
}
