// Writes the program log. The file is opened for each line: it may be moved away or deleted at any time.
#include "platform/base/NVLog.h"

#include "platform/base/Cai.h"
#include "platform/base/DateTime.h"
#include "platform/base/Formate.h"

#include <QFile>

#include <malloc.h>

qint64 MemorieAlocata() {
    const struct mallinfo2 m = mallinfo2();
    return qint64(m.uordblks) + qint64(m.hblkhd); // small blocks and those with pages of their own
}

QString LinieLog(const QString& text) {
    QString mesaj = text;
    mesaj.replace(u"\r\n"_s, u" "_s);
    mesaj.replace(u'\r', u' ').replace(u'\n', u' ');
    return FormatDateTime(u"yyyy.mm.dd hh.nn.ss"_s, TDateTime::Now()) + u"  "_s +
           QString::number(MemorieAlocata() / 1024) + u" KB  "_s + mesaj;
}

namespace {

struct TLogProgram {
    std::mutex Lacat;
    std::shared_ptr<TNVLog> Log;

    std::shared_ptr<TNVLog> Curent() {
        std::lock_guard lacat(Lacat);
        return Log;
    }
};

TLogProgram& LogProgram() {
    static auto& log = *new TLogProgram; // outlives every static object that may still log
    return log;
}

} // namespace

std::atomic<bool> TNVLog::FEnabled{false};

TNVLog::TNVLog(const QString& folder, const QString& nume, bool peLuna)
    : FPrefix(folder.endsWith(u'/') || folder.endsWith(u'\\') ? folder + nume : folder + u'/' + nume), FPeLuna(peLuna) {
}

void TNVLog::Scrie(const QString& text) {
    const QByteArray linie = TextInANSI(LinieLog(text) + u"\r\n"_s);
    const QString perioada = FormatDateTime(FPeLuna ? u"yyyymm"_s : u"yyyy-mm-dd"_s, TDateTime::Now());
    std::lock_guard lacat(FLacat);
    QFile fisier(CalePeDisc(FPrefix + perioada + u".log"_s));
    if (fisier.open(QIODevice::WriteOnly | QIODevice::Append)) fisier.write(linie);
}

void TNVLog::SetLogProgram(std::unique_ptr<TNVLog> log) {
    std::shared_ptr<TNVLog> vechi = std::move(log);
    std::lock_guard lacat(LogProgram().Lacat);
    LogProgram().Log.swap(vechi);
}

void TNVLog::SalveazaInLog(const QString& text) {
    if (FEnabled) ScrieInLog(text);
}

void TNVLog::ScrieInLog(const QString& text) {
    if (const auto log = LogProgram().Curent()) log->Scrie(text);
}
