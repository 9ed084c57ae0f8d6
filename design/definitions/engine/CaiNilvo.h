// The folders of the design product: one record for each engine, by the data folder that it works on.
#pragma once

#include <QString>
#include <functional>

// Every folder ends with one "/".
struct TCaiNilvo {
    QString sAppExePath;       // of the program file
    QString sRootPath;         // root of the design product
    QString sTempPath;         // the user's temporary files
    QString sDateFolder;       // name of the data folder: "Date " + container name
    QString sDatePath;         // the data folder
    QString sDatePath_DBNames; // below the root: the text file whose first line is the database's name
    QString sDateImgPath;
    QString sDateLocalePath; // local database; made by who writes there
    QString sConsumuriPath;
    QString sRapunsEMail_Path;
    QString sFastReport_Path; // report templates

    QString sNumeContainerDate() const; // the data folder's name without "Date " in front
};

QString FolderProgram(); // of the program file. REQUIRES the application object.

// The root of the whole program: its own folder unless set. Set at program start, before the first engine.
const QString& CaleRadacinaNV();
void SetCaleRadacinaNV(const QString& cale);

// The folders for a data folder, below the given root or the program's. Makes the folder of e-mail answers when it is
// missing, after telling "progres"; a failure is logged.
TCaiNilvo DeterminaCaiNV(const QString& folderDate, const QString& radacina = {},
                         const std::function<void(const QString&)>& progres = {});
