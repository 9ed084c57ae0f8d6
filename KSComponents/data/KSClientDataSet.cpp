// What the system's tables need beyond a table in memory: where they came from, patient loading, trimming.
#include "KSComponents/data/KSClientDataSet.h"

#include "platform/data/SharedRows.h"

#include <QFile>
#include <QThread>

// Adds to the in-memory table a record of its source, file loading that waits for a busy file,
// index replacement and the trimming of texts before a row is stored.
TKSClientDataSet::TKSClientDataSet(const QString& name) { SetName(name); }

void TKSClientDataSet::ClearTableInfo() {
    FCache_SubPath.clear();
    FCache_FileName.clear();
    FCache_FileDate = {};
    FCache_Sursa = 0;
}

QString TKSClientDataSet::FileOrTableName() const {
    if (!FCache_FileName.isEmpty()) return FCache_FileName;
    if (FileName().isEmpty()) return Name();
    // Both kinds of slash count as separators. Without any, lastIndexOf gives -1 and the whole
    // name is kept.
    const QString path = QString(FileName()).replace(u'\\', u'/');
    return path.mid(path.lastIndexOf(u'/') + 1);
}

void TKSClientDataSet::LoadFromFileMsgPlus(const QString& path) {
    constexpr int attempts = 6;
    for (int attempt = 1;; ++attempt) {
        try {
            return LoadFromFile(path);
        } catch (const EDatabaseError& e) {
            // The sixth failure is final, so at most five pauses occur. The path is not repeated
            // when the message already starts with it.
            if (attempt == attempts || !QFile::exists(path)) {
                const QString text = e.Message();
                throw EDatabaseError(text.startsWith(path) ? text : path + u": "_s + text);
            }
        }
        QThread::sleep(1);
    }
}

void TKSClientDataSet::KS_AddIndex(const QString& name, const QString& fields, TSet<TIndexOption> options,
                                   const QString& descFields) {
    if (IndexDefs().IndexOf(name) >= 0) DeleteIndex(name);
    AddIndex(name, fields, options, descFields);
}

void TKSClientDataSet::BeforeStore() {
    // Called when a row is stored; the flag leaves the texts untouched.
    if (!FDisableStringTrim) TrimWrittenTexts();
}
