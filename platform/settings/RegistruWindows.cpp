// The settings store on Windows: the registry in its 32-bit view, which all programs of the family use.
#include "platform/settings/Registru.h"

#ifdef Q_OS_WIN

#include "platform/base/Exception.h"

#include <QSettings>

// Keeps one QSettings object for the key that the constructor names, and every method works on it.
// Reads ask that object directly. A write or a delete changes it and then calls Scrie, which
// raises Exception when the change could not be stored.
struct TRegistru::TDepozit {
    QSettings Chei;

    // The status tells of the change only after sync, since QSettings may hold changes back until
    // then.
    void Scrie() {
        Chei.sync();
        if (Chei.status() != QSettings::NoError)
            throw Exception(u"%1: the settings cannot be written"_s.arg(Chei.fileName()));
    }
};

// One leading backslash is dropped: "\SOFTWARE\X" for the machine becomes
// "HKEY_LOCAL_MACHINE\SOFTWARE\X".
TRegistru::TRegistru(TRadacinaSetari radacina, const QString& cheie)
    : FDepozit(new TDepozit{QSettings((radacina == rdMasina ? u"HKEY_LOCAL_MACHINE\\"_s : u"HKEY_CURRENT_USER\\"_s) +
                                          (cheie.startsWith(u'\\') ? cheie.mid(1) : cheie),
                                      QSettings::Registry32Format)}) {}

TRegistru::~TRegistru() = default;

QString TRegistru::ReadString(const QString& nume, const QString& def) const {
    return FDepozit->Chei.value(nume, def).toString();
}

bool TRegistru::ValueExists(const QString& nume) const { return FDepozit->Chei.contains(nume); }

QStringList TRegistru::ReadSection() const { return FDepozit->Chei.childKeys(); }

void TRegistru::WriteString(const QString& nume, const QString& value) {
    FDepozit->Chei.setValue(nume, value);
    FDepozit->Scrie();
}

void TRegistru::DeleteKey(const QString& nume) {
    FDepozit->Chei.remove(nume);
    FDepozit->Scrie();
}

#endif
