// Names with values: the parameters and variables of scripts, the extra fields of offers, texts by name.
#pragma once

#include <QHash>
#include <QString>
#include <QVariant>
#include <utility>
#include <vector>

struct TNVNameValuePair {
    QString Name;
    QVariant Value;
};

struct TNVNameValuePairStr {
    QString Name;
    QString Value;
};

// Every destination pair first gets an empty value of its own kind (0, false, empty text), then the value of the first
// source pair of the same name, compared without case.
void PreiaValoriPerechi(const std::vector<TNVNameValuePair>& sursa, std::vector<TNVNameValuePair>& destinatie);

// Same length and equal values at equal places.
bool TablouriVariantEgale(const QVariantList& a, const QVariantList& b);

// Texts by name, without regard to case. Keys are kept in lower case: they become attribute names of order files.
// Iterates over pairs of key and value in the order of first adding.
class TDictionaryStringStringCaseIns {
public:
    void AddValueCaseIns(const QString& key, const QString& value); // adds or replaces
    QString Value(const QString& key) const;                        // empty when absent
    bool Contains(const QString& key) const;
    void Remove(const QString& key);
    void Clear();
    int Count() const { return int(FPerechi.size()); }

    using TPerechi = std::vector<std::pair<QString, QString>>;
    TPerechi::const_iterator begin() const { return FPerechi.begin(); }
    TPerechi::const_iterator end() const { return FPerechi.end(); }

private:
    TPerechi FPerechi;
    QHash<QString, int> FLoc; // key -> place in FPerechi
};
