// The folder layout of the design product.
#include "design/definitions/engine/CaiNilvo.h"

#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"

#include <QCoreApplication>
#include <QDir>

static const QString PrefixDate = u"Date "_s;

static QString CuDelimitator(const QString& folder) {
    return folder.isEmpty() || folder.endsWith(u'/') || folder.endsWith(u'\\') ? folder : folder + u'/';
}

QString FolderProgram() { return CuDelimitator(QCoreApplication::applicationDirPath()); }

static QString& RadacinaSetata() {
    static QString radacina;
    return radacina;
}

const QString& CaleRadacinaNV() {
    if (!RadacinaSetata().isEmpty()) return RadacinaSetata();
    static const QString folder = FolderProgram();
    return folder;
}

void SetCaleRadacinaNV(const QString& cale) { RadacinaSetata() = CuDelimitator(cale); }

QString TCaiNilvo::sNumeContainerDate() const {
    return sDateFolder.startsWith(PrefixDate) ? sDateFolder.mid(PrefixDate.size()) : sDateFolder;
}

TCaiNilvo DeterminaCaiNV(const QString& folderDate, const QString& radacina,
                         const std::function<void(const QString&)>& progres) {
    TCaiNilvo cai;
    cai.sAppExePath = FolderProgram();
    cai.sRootPath = radacina.isEmpty() ? CaleRadacinaNV() : CuDelimitator(radacina);
    cai.sTempPath = CuDelimitator(QDir::tempPath());
    cai.sDateFolder = folderDate;
    cai.sDatePath = cai.sRootPath + folderDate + u'/';
    cai.sDatePath_DBNames = folderDate + u"_DBNames.txt"_s;
    cai.sDateImgPath = cai.sDatePath + u"Images/"_s;
    cai.sDateLocalePath = cai.sRootPath + u"DateLocale/"_s;
    cai.sConsumuriPath = cai.sRootPath + u"Consumuri/"_s;
    cai.sRapunsEMail_Path = cai.sRootPath + u"RaspunsEMail/"_s;
    cai.sFastReport_Path = cai.sDatePath + u"FastReport/"_s;

    const QString raspunsuri = CalePeDisc(cai.sRapunsEMail_Path);
    if (!QDir(raspunsuri).exists()) {
        const QString text = u"Se creează folderul "_s + cai.sRapunsEMail_Path;
        if (progres) progres(text);
        if (!QDir().mkdir(raspunsuri)) TNVLog::ScrieInLog(text + u": nu s-a putut crea"_s);
    }
    return cai;
}
