// The log files and their lines.
#include "platform/base/NVLog.h"

#include "platform/base/DateTime.h"
#include "platform/base/Formate.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace {

// Writes through the log and then checks the files it leaves in a temporary folder, read back by
// this helper as raw bytes. The static calls go to the log handed over by SetLogProgram and do
// nothing before it is set or after it is taken away with nullptr. FEnabled governs SalveazaInLog
// but not ScrieInLog. A log made directly is written to by several threads at once. The last test
// measures the memory in use, which each log line also shows.
QByteArray Continut(const QString& cale) {
    QFile fisier(cale);
    return fisier.open(QIODevice::ReadOnly) ? fisier.readAll() : QByteArray();
}

} // namespace

TEST(NVLog, LinesGoToTheFileOfTheDayWhileTheLogIsOn) {
    QTemporaryDir folder;
    TNVLog::ScrieInLog(u"nobody listens"_s); // no log yet: nothing happens
    TNVLog::SetLogProgram(std::make_unique<TNVLog>(folder.path() + u"/"_s, "Test"));
    TNVLog::SalveazaInLog(u"switched off"_s);
    // Written although FEnabled is still off. The line break inside the message must come out as a
    // single space, so that one message stays one line.
    TNVLog::ScrieInLog(u"ușă\r\nnouă"_s);
    TNVLog::FEnabled = true;
    TNVLog::SalveazaInLog(u"switched on"_s);
    TNVLog::FEnabled = false;
    TNVLog::SetLogProgram(nullptr);
    TNVLog::ScrieInLog(u"after the end"_s);

    const QStringList fisiere = QDir(folder.path()).entryList(QDir::Files);
    ASSERT_EQ(fisiere.size(), 1);
    EXPECT_TRUE(QRegularExpression(u"^Test\\d{4}-\\d\\d-\\d\\d\\.log$"_s).match(fisiere[0]).hasMatch())
        << fisiere[0].toStdString();
    // The file holds 8-bit text, so the ș with a comma comes back as the ş with a cedilla, which
    // the pattern below expects.
    const QString text = ANSIInText(Continut(folder.filePath(fisiere[0])));
    const QString inceput = u"\\d{4}\\.\\d\\d\\.\\d\\d \\d\\d\\.\\d\\d\\.\\d\\d  \\d+ KB  "_s;
    EXPECT_TRUE(QRegularExpression(u"^"_s + inceput + u"uşă nouă\r\n"_s + inceput + u"switched on\r\n$"_s)
                    .match(text)
                    .hasMatch())
        << text.toStdString();
}

TEST(NVLog, LinesOfSeveralThreadsStayWhole) {
    QTemporaryDir folder;
    TNVLog log(folder.path(), u"Luna"_s, true);
    std::vector<std::thread> fire;
    for (int f = 0; f < 4; ++f)
        fire.emplace_back([&log, f] {
            for (int i = 0; i < 50; ++i) log.Scrie(QString(200, QChar('a' + f)));
        });
    for (std::thread& fir : fire) fir.join();

    const QString nume = u"Luna"_s + FormatDateTime(u"yyyymm"_s, TDateTime::Now()) + u".log"_s;
    const QList<QByteArray> linii = Continut(folder.filePath(nume)).split('\n');
    // 200 messages from four threads of 50, and the empty piece behind the last line break.
    ASSERT_EQ(linii.size(), 201);
    for (int i = 0; i < 200; ++i) {
        // Trimming drops the carriage return, and the last 200 characters leave out the time and
        // memory in front. Two mixed messages would show different letters.
        const QByteArray mesaj = linii[i].trimmed().right(200);
        EXPECT_EQ(mesaj, QByteArray(200, mesaj[0]));
    }
}

TEST(NVLog, MemorieAlocataFollowsLargeBlocks) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer's own memory manager tells nothing";
#endif
    const qint64 inainte = MemorieAlocata();
    // Filling the block with ones touches all its memory, so that the system has really given it.
    std::vector<char> bloc(50'000'000, 1);
    EXPECT_GE(MemorieAlocata(), inainte + 49'000'000);
    EXPECT_EQ(bloc.back(), 1);
}
