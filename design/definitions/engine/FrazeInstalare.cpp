// Phrases set by the program win over those of the INI file, which is read at the first question.
#include "design/definitions/engine/FrazeInstalare.h"

#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/settings/MemIniFile.h"
#include "platform/settings/Registru.h"

#include <QHash>
#include <memory>
#include <mutex>

namespace {

struct TFraze {
    std::mutex Lacat;
    QHash<QString, QString> Setate;
    QString Fisier;
    std::unique_ptr<TMemIniFile> Ini; // null until it was read
};

TFraze& Fraze() {
    static TFraze fraze;
    return fraze;
}

} // namespace

QString FrazaInstalare(const QString& nume) {
    TFraze& fraze = Fraze();
    const std::lock_guard lacat(fraze.Lacat);
    QString fraza = fraze.Setate.value(nume);
    if (fraza.isEmpty()) {
        try {
            if (!fraze.Ini)
                fraze.Ini = std::make_unique<TMemIniFile>(
                    fraze.Fisier.isEmpty() ? FolderSetari(rdMasina) + u"Fraze.ini"_s : fraze.Fisier);
            fraza = fraze.Ini->ReadString(u"Fraze"_s, nume, {});
        } catch (const Exception& e) {
            TNVLog::ScrieInLog(e.Message());
        }
    }
    if (fraza.isEmpty()) throw Exception(u"Lipsește fraza de instalare "_s + nume);
    return fraza;
}

void SetFrazaInstalare(const QString& nume, const QString& fraza) {
    const std::lock_guard lacat(Fraze().Lacat);
    Fraze().Setate.insert(nume, fraza);
}

void SetFisierFrazeInstalare(const QString& fisier) {
    const std::lock_guard lacat(Fraze().Lacat);
    Fraze().Fisier = fisier;
    Fraze().Ini.reset();
}
