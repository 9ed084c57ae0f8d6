// An INI file held in memory: sections of "key=value" lines, names without regard to letter case. Comments, unknown
// lines and the order of everything survive a change. Other programs of the product family read and write these files.
#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <vector>

class TMemIniFile {
public:
    // Reads the file; a missing one is an empty one, an unreadable one raises Exception.
    explicit TMemIniFile(const QString& fileName);

    const QString& FileName() const { return FFisier; }

    QString ReadString(const QString& section, const QString& key, const QString& def) const;
    int ReadInteger(const QString& section, const QString& key, int def) const; // def when it is no integer
    bool ReadBool(const QString& section, const QString& key, bool def) const;  // an integer other than 0

    // Line breaks in a value survive. A key that would not be read back (empty, with "=", opening with ";" or "[") raises
    // Exception.
    void WriteString(const QString& section, const QString& key, const QString& value);
    void WriteInteger(const QString& section, const QString& key, int value);
    void WriteBool(const QString& section, const QString& key, bool value); // "1", "0"

    bool ValueExists(const QString& section, const QString& key) const;
    QStringList ReadSections() const;                      // names, in the file's order
    QStringList ReadSection(const QString& section) const; // its keys, in the file's order
    void DeleteKey(const QString& section, const QString& key);
    void EraseSection(const QString& section);

    // Writes the file when something changed: beside it first, then in its place. Raises Exception when that fails.
    void UpdateFile();

private:
    enum TCodare { cdANSI, cdUTF8, cdUTF16LE, cdUTF16BE };

    struct TLinie {
        QString Text;  // as it stands in the file
        QString Cheie; // empty for a comment or another line
        QString Valoare;
    };
    // A section named twice stands here twice: lines keep their place, look-ups go through both.
    struct TSectiune {
        QString Nume;
        std::vector<TLinie> Linii;  // the first is the header, except before the first section
        QHash<QString, int> Locuri; // key in lower case -> its first line
        void Indexeaza();
    };

    void Citeste(const QString& text);
    QByteArray Bytes(TCodare codare) const;
    const TLinie* Cauta(const QString& section, const QString& key) const;

    QString FFisier;
    TCodare FCodare = cdANSI;
    bool FModificat = false;
    std::vector<TSectiune> FSectiuni; // the first has no name: what stands before the first header
};
