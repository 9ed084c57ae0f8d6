// Texts and password files over the protection of platform/settings, and the way out of the older form.
#include "KSComponents/files/DPAPI.h"

#include "KSComponents/text/TexteCifrate.h"
#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/settings/ProtectieDate.h"

#include <QFile>
#include <QSaveFile>

namespace {

// What a person may have typed: the alphabets, punctuation and currency signs. Characters further up are what passwords
// look like with the wrong key or with their bytes exchanged.
bool EsteParola(const QString& text) {
    return std::all_of(text.begin(), text.end(), [](QChar c) {
        return c.isPrint() && (c.unicode() < 0x0800 || (c.unicode() >= 0x2000 && c.unicode() < 0x20D0));
    });
}

// Empty when the bytes are not of the older form under this key.
QString DinFormaVeche(const QByteArray& bytes, const QString& cheie) {
    if (bytes.size() % 2) return {};
    const QString text = TextUTF16DinXOR(bytes, cheie);
    if (EsteParola(text)) return text;
    QString schimbat = text; // some programs wrote the low byte first
    for (QChar& c : schimbat) c = QChar(char16_t(c.unicode() >> 8 | c.unicode() << 8));
    return EsteParola(schimbat) ? schimbat : QString();
}

} // namespace

QByteArray TDPAPI::EncryptString(const QString& text) { return ProtejeazaDate(text.toUtf8()); }

QString TDPAPI::DecryptString(const QByteArray& bytes) { return QString::fromUtf8(DesprotejeazaDate(bytes)); }

void TDPAPI::EncryptStringToFile(const QString& text, const QString& fisier) {
    const QByteArray bytes = EncryptString(text);
    QSaveFile f(CalePeDisc(fisier));
    if (!f.open(QIODevice::WriteOnly) || f.write(bytes) != bytes.size() || !f.commit())
        throw Exception(fisier + u": "_s + f.errorString());
}

QString TDPAPI::DecryptStringFromFileCompat(const QString& fisier, const QString& cheieVeche) {
    QFile f(CalePeDisc(fisier));
    if (!f.exists()) return {};
    if (!f.open(QIODevice::ReadOnly)) throw Exception(fisier + u": "_s + f.errorString());
    const QByteArray bytes = f.readAll();
    f.close();

    QString eroare;
    try {
        return DecryptString(bytes);
    } catch (const Exception& e) {
        eroare = e.Message();
    }
    const QString text = AreMarcajProtectie(bytes) ? QString() : DinFormaVeche(bytes, cheieVeche);
    if (text.isEmpty()) {
        TNVLog::ScrieInLog(fisier + u": "_s + eroare);
        return {};
    }
    try {
        EncryptStringToFile(text, fisier);
    } catch (const Exception& e) { // the text is good all the same; the next reader tries again
        TNVLog::ScrieInLog(e.Message());
    }
    return text;
}
