// Makes the error texts of datasets and databases.
#include "platform/data/DatabaseError.h"

// Fills each %s with the next value and goes on searching behind the inserted text, so a value
// that itself contains %s stays as it is; raising puts the dataset's name in front.
QString DatabaseText(const char* text, const QString& first, const QString& second) {
    QString result = QString::fromLatin1(text);
    qsizetype at = 0;
    for (const QString& value : {first, second}) {
        at = result.indexOf(u"%s"_s, at);
        if (at < 0) break;
        result.replace(at, 2, value);
        at += value.size();
    }
    return result;
}

void RaiseDatabaseError(const QString& dataSet, const char* text, const QString& first, const QString& second) {
    const QString what = DatabaseText(text, first, second);
    throw EDatabaseError(dataSet.isEmpty() ? what : dataSet + u": "_s + what);
}
