// The captions under which users see the fields of datasets, in the current language.
#pragma once

#include <QHash>
#include <QString>
#include <functional>
#include <optional>

class TDataSet;
class TNVTrsStringsV2;

// A text by its name in the language's tables; nothing without a translation.
using TCautaTraducere = std::function<std::optional<QString>(const QString& nume, const QString& textRO)>;

// Field names are found without regard to letter case.
class TNVTrsFieldNameV2 {
public:
    explicit TNVTrsFieldNameV2(const TNVTrsStringsV2& mesaje) : FMesaje(mesaje) {}

    void AddFieldName(const QString& camp, const QString& titlu); // wins over all others, in every language
    QString TranslateFieldName(const QString& camp) const;        // the name itself for an unknown field
    // The field whose caption was last asked for with this text, else the text.
    QString FieldNameFromCaption(const QString& titlu) const;
    void TranslateDataSetFields(TDataSet& ds) const; // sets the display labels of all fields

private:
    friend class TNVTrsStringsV2;

    const TNVTrsStringsV2& FMesaje;
    TCautaTraducere FCauta;                   // of the current language
    QHash<QString, QString> FTitluri;         // those added, by field name in lower case
    mutable QHash<QString, QString> FCampuri; // field names by the captions given out
};
