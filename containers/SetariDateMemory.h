// Named values in memory, such as the variables of a report run; and variants as plain values.
#pragma once

#include <QHash>
#include <QVariant>

class TSetariDateMemory { // names are found without regard to letter case
public:
    void Clear() { FValori.clear(); }
    void SetValue(const QString& nume, const QVariant& v) { FValori.insert(nume.toUpper(), v); }
    QVariant GetValue(const QString& nume) const { return FValori.value(nume.toUpper()); } // Null when absent

private:
    QHash<QString, QVariant> FValori;
};

// Null gives the empty text, 0 and false. Texts are read as numbers with "."; EConvertError when they are none.
QString VariantInText(const QVariant& v);
int VariantInInt(const QVariant& v);
double VariantInExtended(const QVariant& v);
bool VariantInBool(const QVariant& v);
