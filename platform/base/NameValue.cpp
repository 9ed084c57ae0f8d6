// Names with values: found without regard to case, replaced in place.
#include "platform/base/NameValue.h"

#include <algorithm>

// Fills named values from another list of pairs and keeps a dictionary of texts by name. The
// dictionary has its pairs in a vector, which gives the order of iteration, and a hash from the
// lower-case key to the place in that vector. Adding, removing and clearing change both, so that a
// hash entry leads to the pair of its own key.
void PreiaValoriPerechi(const std::vector<TNVNameValuePair>& sursa, std::vector<TNVNameValuePair>& destinatie) {
    for (TNVNameValuePair& d : destinatie) {
        const auto gasit = std::find_if(sursa.begin(), sursa.end(), [&d](const TNVNameValuePair& s) {
            return s.Name.compare(d.Name, Qt::CaseInsensitive) == 0;
        });
        if (gasit != sursa.end()) {
            d.Value = gasit->Value;
        } else if (d.Value.isValid()) {
            const QVariant gol(d.Value.metaType());
            d.Value = QVariant(gol.metaType(), gol.constData()); // a value, not a null of that kind
        }
    }
}

bool TablouriVariantEgale(const QVariantList& a, const QVariantList& b) { return a == b; }

void TDictionaryStringStringCaseIns::AddValueCaseIns(const QString& key, const QString& value) {
    const QString cheie = key.toLower();
    if (const auto loc = FLoc.constFind(cheie); loc != FLoc.cend()) {
        FPerechi[*loc].second = value;
    } else {
        // Count() is read before the pair is appended, so it is the place that the pair gets.
        FLoc.insert(cheie, Count());
        FPerechi.emplace_back(cheie, value);
    }
}

QString TDictionaryStringStringCaseIns::Value(const QString& key) const {
    const auto loc = FLoc.constFind(key.toLower());
    return loc == FLoc.cend() ? QString() : FPerechi[*loc].second;
}

bool TDictionaryStringStringCaseIns::Contains(const QString& key) const { return FLoc.contains(key.toLower()); }

void TDictionaryStringStringCaseIns::Remove(const QString& key) {
    const auto gasit = FLoc.constFind(key.toLower());
    if (gasit == FLoc.cend()) return;
    const int loc = *gasit;
    FLoc.erase(gasit);
    FPerechi.erase(FPerechi.begin() + loc);
    // The later pairs moved down by one: after place 1 of 0, 1, 2 goes, the entry with 2 must say
    // 1.
    for (int& l : FLoc)
        if (l > loc) --l;
}

void TDictionaryStringStringCaseIns::Clear() {
    FPerechi.clear();
    FLoc.clear();
}
