// The settings store where there is no registry: one INI file per key, its path in lower case, one section of values.
#include "platform/settings/Registru.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/LacatFisier.h"
#include "platform/settings/MemIniFile.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>

#include <QLockFile>
#include <sys/stat.h>

QString FolderSetari(TRadacinaSetari radacina) {
    const bool masina = radacina == rdMasina;
    QString folder = qEnvironmentVariable(masina ? "NVTALVIK_MACHINE_SETTINGS" : "NVTALVIK_USER_SETTINGS");
    if (folder.isEmpty())
        folder = masina ? u"/etc/nvtalvik"_s
                        : QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u"/nvtalvik"_s;
    return folder.endsWith(u'/') ? folder : folder + u'/';
}

int TRegistru::ReadInteger(const QString& nume, int def) const {
    return TextInIntreg(ReadString(nume, {})).value_or(def);
}

bool TRegistru::ReadBool(const QString& nume, bool def) const { return ReadInteger(nume, def) != 0; }

void TRegistru::WriteInteger(const QString& nume, int value) { WriteString(nume, QString::number(value)); }

void TRegistru::WriteBool(const QString& nume, bool value) { WriteString(nume, value ? u"1"_s : u"0"_s); }

namespace {

const QString Valori = u"Values"_s;
constexpr int RabdareLacat = 5000; // ms that a writer waits for another one

// What tells one state of a file from the next: each write makes a new file in the place of the old one.
struct TStare {
    ino_t Inod = 0;
    timespec Modificat{};
    off_t Marime = 0;

    static TStare A(const QString& fisier) {
        struct stat s {};
        if (::stat(QFile::encodeName(fisier).constData(), &s) != 0) return {};
        return {s.st_ino, s.st_mtim, s.st_size};
    }
    bool operator==(const TStare& b) const {
        return Inod == b.Inod && Modificat.tv_sec == b.Modificat.tv_sec && Modificat.tv_nsec == b.Modificat.tv_nsec &&
               Marime == b.Marime;
    }
};

// A new folder is as open to the group as the one in which it stands, so that all its members can write settings.
bool CreeazaFolder(const QString& folder) {
    if (QFileInfo::exists(folder)) return QFileInfo(folder).isDir();
    const QString parinte = QFileInfo(folder).path();
    if (!CreeazaFolder(parinte) || !(QDir().mkdir(folder) || QFileInfo(folder).isDir())) return false;
    const QByteArray nume = QFile::encodeName(folder);
    struct stat deasupra, nou;
    if (::stat(QFile::encodeName(parinte).constData(), &deasupra) == 0 && (deasupra.st_mode & S_IWGRP) &&
        ::stat(nume.constData(), &nou) == 0)
        ::chmod(nume.constData(), (nou.st_mode & 07777) | S_IRWXG);
    return true;
}

} // namespace

struct TRegistru::TDepozit {
    QString Fisier;
    TStare Stare;
    std::unique_ptr<TMemIniFile> Ini;

    TMemIniFile& Proaspat() {
        const TStare acum = TStare::A(Fisier);
        if (!Ini || !(acum == Stare)) {
            Ini = std::make_unique<TMemIniFile>(Fisier);
            Stare = acum;
        }
        return *Ini;
    }

    // Reads what others have written meanwhile, changes it and writes it, while no other writer can.
    void Schimba(const std::function<void(TMemIniFile&)>& schimbare) {
        const QFileInfo folder(QFileInfo(Fisier).path());
        const bool nou = !QFileInfo::exists(Fisier);
        if (!CreeazaFolder(folder.filePath()))
            throw Exception(u"%1: the folder cannot be made"_s.arg(folder.filePath()));
        QLockFile lacat(Fisier + u".lock"_s);
        if (!IncuieFisier(lacat, RabdareLacat)) throw Exception(u"%1: the settings cannot be written"_s.arg(Fisier));
        TMemIniFile& ini = Proaspat();
        schimbare(ini);
        try {
            ini.UpdateFile();
        } catch (...) {
            Ini.reset(); // it holds what was refused
            throw;
        }
        // Whoever may make files in the folder may also change this one.
        if (nou && folder.permission(QFileDevice::WriteGroup))
            QFile::setPermissions(Fisier,
                                  QFile::permissions(Fisier) | QFileDevice::ReadGroup | QFileDevice::WriteGroup);
        Stare = TStare::A(Fisier);
    }
};

TRegistru::TRegistru(TRadacinaSetari radacina, const QString& cheie) : FDepozit(std::make_unique<TDepozit>()) {
    QStringList parti;
    for (const QString& parte : cheie.toLower().split(u'\\', Qt::SkipEmptyParts)) parti.append(NumeFisierValid(parte));
    FDepozit->Fisier = FolderSetari(radacina) + parti.join(u'/') + u".ini"_s;
}

TRegistru::~TRegistru() = default;

QString TRegistru::ReadString(const QString& nume, const QString& def) const {
    return FDepozit->Proaspat().ReadString(Valori, nume, def);
}

bool TRegistru::ValueExists(const QString& nume) const { return FDepozit->Proaspat().ValueExists(Valori, nume); }

QStringList TRegistru::ReadSection() const { return FDepozit->Proaspat().ReadSection(Valori); }

void TRegistru::WriteString(const QString& nume, const QString& value) {
    FDepozit->Schimba([&](TMemIniFile& ini) { ini.WriteString(Valori, nume, value); });
}

void TRegistru::DeleteKey(const QString& nume) {
    FDepozit->Schimba([&](TMemIniFile& ini) { ini.DeleteKey(Valori, nume); });
}
