// Field captions: those given by the users of a container, the catalogue's, those of the language's tables.
#include "containers/NVTrsFieldNameV2.h"

#include "containers/NVTrsStringsV2.h"
#include "platform/data/DataSet.h"

// Finds a field's caption by trying the added ones, the messages named "rsNC_" and the field, then
// the language's tables. Each caption given out is noted in FCampuri, the only source for the way
// back.
void TNVTrsFieldNameV2::AddFieldName(const QString& camp, const QString& titlu) {
    FTitluri.insert(camp.toLower(), titlu);
}

QString TNVTrsFieldNameV2::TranslateFieldName(const QString& camp) const {
    QString titlu = FTitluri.value(camp.toLower());
    const QString nume = u"rsNC_"_s + camp;
    if (titlu.isEmpty()) titlu = FMesaje.Text(nume);
    // An empty translation counts as none, so the field name still takes its place.
    if (titlu.isEmpty() && FCauta) titlu = FCauta(nume, camp).value_or(QString());
    if (titlu.isEmpty()) titlu = camp;
    FCampuri.insert(titlu, camp);
    return titlu;
}

QString TNVTrsFieldNameV2::FieldNameFromCaption(const QString& titlu) const { return FCampuri.value(titlu, titlu); }

void TNVTrsFieldNameV2::TranslateDataSetFields(TDataSet& ds) const {
    for (int i = 0; i < ds.FieldCount(); ++i)
        ds.Fields(i).SetDisplayLabel(TranslateFieldName(ds.Fields(i).FieldName()));
}
