// The settings store of the production programs: keys with named text values, for the machine or for the user. It is
// one INI file per key below the root's folder.
#pragma once

#include <QString>
#include <QStringList>
#include <memory>

enum TRadacinaSetari { rdMasina, rdUtilizator };

// The folder of a root, ending in "/": /etc/nvtalvik/ for the machine, nvtalvik/ in the user's
// configuration folder. The environment variables NVTALVIK_MACHINE_SETTINGS and NVTALVIK_USER_SETTINGS replace them.
QString FolderSetari(TRadacinaSetari radacina);

// Programs may use the same key at the same time: reading sees what others have written, writing keeps it.
class TRegistru {
public:
    TRegistru(TRadacinaSetari radacina, const QString& cheie); // "\SOFTWARE\Corvano\NVTalvik"; a missing key is empty
    ~TRegistru();

    QString ReadString(const QString& nume, const QString& def) const;
    int ReadInteger(const QString& nume, int def) const; // def when it is no integer
    bool ReadBool(const QString& nume, bool def) const;  // an integer other than 0
    bool ValueExists(const QString& nume) const;
    QStringList ReadSection() const; // the names of all values

    // Every change is stored at once; a refused one raises Exception.
    void WriteString(const QString& nume, const QString& value);
    void WriteInteger(const QString& nume, int value);
    void WriteBool(const QString& nume, bool value); // "1", "0"
    void DeleteKey(const QString& nume);

private:
    struct TDepozit;
    std::unique_ptr<TDepozit> FDepozit;
};
