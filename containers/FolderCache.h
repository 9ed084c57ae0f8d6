// The files of one data container, asked for by name: loose in its folder, or in the archive that lies there. Tables,
// scripts, pictures, report templates and predefined shapes are all read through it.
#pragma once

#include "containers/ArhivaNV.h"

#include <mutex>

class IGenericGestiuneContainere;
class TKSClientDataSet;
class TTabeleCitite;
struct TDataPacket;

// The archive that a container's folder names in "currentDBFile", else the first "*.nv17b" in it; empty when there is none.
QString NumeFisierBazaDateCurenta(const QString& folder);

// Paths are relative to the container, "Images\Maner.png", and found without regard to letter case. An empty path, and one
// that would lead out of the container, names no file; writing to it raises. What is absent raises Exception with a text
// that ends in "File not found!".
//
// Any thread may call it, one at a time; a table belongs to the thread that passes it. Programs may share a container:
// no reader meets half a file, and saving a table never drops what another program has saved meanwhile.
class TFolderCache {
public:
    TFolderCache(const QString& folder, IGenericGestiuneContainere* gest, const QString& rootPath,
                 const QString& container);
    ~TFolderCache();

    QString FFolder;       // ends in "\"
    QString FArhivaNVFile; // name of the open archive in FFolder; empty: the files of the folder count
    QString NumeContainer() const { return FContainer; }
    QString RootPath() const { return FRootPath; } // ends in "\"

    // Opens an archive of the folder if its format has that version; when not, none is open. An archive open before is
    // closed without saving. Does not compare the checksum.
    TDeschidereArhiva SetArhivaNVFile(const QString& fisier, quint8 versiune);
    bool ArhivaNV_Active() const;
    bool TestArhivaNV_CRC() const; // false without an archive and once a table of it did not load
    void CloseWithoutSave();
    void ArhivaNV_SaveMemoryArchive(); // writes a changed archive back to its file

    bool FileExists2(const QString& cale) const;
    bool FileExistsInSubPath(const QString& cale) const { return FileExists2(cale); }
    bool TableExists(const QString& nume) const;      // without ".cds"
    TDateTime GetFileDate(const QString& cale) const; // of the last change, in whole seconds; 0 when absent
    // Below a subfolder, as paths relative to it, sorted without regard to case. The extension with its dot or without.
    QStringList GetFilesWithExtensionRecursive(const QString& subFolder, const QString& extensie) const;

    QByteArray OpenFile(const QString& cale) const;
    void SaveFile(const QByteArray& continut, const QString& cale); // makes the subfolders it needs
    QStringList OpenStrings(const QString& cale) const;             // lines of a UTF-8 text
    void SaveStrings(const QStringList& linii, const QString& cale);
    void DeleteFile(const QString& cale); // an absent one is no error

    // Loads the file's rows into the table; order, filter and events stay. A table that is open on the same file and date
    // stays as it is, with its row and unsaved changes. Absent: closed, with the switch silently. One that does not load
    // is closed and raises.
    void OpenTable(TKSClientDataSet& tabel, const QString& cale, bool closeIfNotExists = false);
    // As OpenTable, but a file of that name in the root path wins over the container's.
    void OpenTableValuta(TKSClientDataSet& tabel, const QString& fisier = u"Valuta.cds"_s,
                         bool closeIfNotExists = false);
    bool ValutaExists(const QString& fisier = u"Valuta.cds"_s) const; // in either place
    // Also true for a table that is closed or did not come from here.
    bool FileChangedFromLastOpen(const TKSClientDataSet& tabel) const;
    // Merges the table's log and writes its rows back to the file that it came from; a closed one is left alone. Raises
    // EFisierSchimbat, and changes nothing, when that file is no longer the one that was opened.
    void SaveTable(TKSClientDataSet& tabel);
    // Under that path, which the table remembers. With "doarNou" EFisierSchimbat when there is such a file.
    void SaveTable(TKSClientDataSet& tabel, const QString& cale, bool doarNou = false);

private:
    bool InRadacina(const QString& cale) const;
    bool InArhiva(const QString& cale) const;
    QString PeDisc(const QString& cale) const;
    TDateTime Data(const QString& cale) const;
    [[noreturn]] void Lipseste(const QString& cale) const;
    QByteArray Citeste(const QString& cale) const;
    TDateTime Scrie(const QString& cale, const QByteArray& continut, std::optional<TDateTime> deschis);
    bool ValutaInRadacina(const QString& fisier) const;
    void Deschide(TKSClientDataSet& tabel, const QString& cale, bool closeIfNotExists);
    bool EsteDeschis(const TKSClientDataSet& tabel, const QString& cale, TDateTime data) const;
    TDataPacket CitesteTabel(const QString& cale, TDateTime& data);
    static void TineMinte(TKSClientDataSet& tabel, const QString& cale, TDateTime data, quint64 sursa);
    void Salveaza(TKSClientDataSet& tabel, const QString& cale, std::optional<TDateTime> deschis);

    IGenericGestiuneContainere* FGest;
    QString FRootPath, FContainer;
    mutable std::recursive_mutex FLacat;
    std::unique_ptr<IArhivaNV> FArhiva;
    bool FArhivaDefecta = false; // a table of it did not load
    quint64 FSursa;              // see TKSClientDataSet::FCache_Sursa
    std::unique_ptr<TTabeleCitite> FTabele;
};
