// Small tables for the tests of datasets.
#pragma once

#include "platform/data/ClientDataSet.h"

#include <QRegularExpression>
#include <initializer_list>

// "Cod:W30 Varianta:W5 Lung:F N:I": an open table without change log.
inline void Create(TClientDataSet& ds, const char* fields) {
    static const QHash<QString, TFieldType> types = {
        {"W", ftWideString}, {"A", ftString},  {"WM", ftWideMemo}, {"I", ftInteger}, {"L", ftLargeint},
        {"F", ftFloat},      {"B", ftBoolean}, {"DT", ftDateTime}, {"X", ftBlob},    {"ID", ftAutoInc}};
    for (const QString& field : QString::fromLatin1(fields).split(u' ')) {
        const QString type = field.section(u':', 1);
        const QString letters = QString(type).remove(QRegularExpression(u"[0-9]"_s));
        ds.FieldDefs().Add(field.section(u':', 0, 0), types.value(letters), type.mid(letters.size()).toInt());
    }
    ds.CreateDataSet();
    ds.SetLogChanges(false);
}

inline void Add(TDataSet& ds, std::initializer_list<QVariant> values) {
    ds.Append();
    int i = 0;
    for (const QVariant& value : values) ds.Fields(i++).SetValue(value);
    ds.Post();
}

// One field of all rows of the view, in order: "a,b,c".
inline QString Column(TDataSet& ds, const char* field) {
    QStringList texts;
    for (ds.First(); !ds.Eof(); ds.Next()) texts += ds.FieldByName(QString::fromLatin1(field)).AsString();
    return texts.join(u',');
}
