// The languages whose own names are not plain ASCII.
#include "KSComponents/text/Limbi.h"

namespace {
// Pairs the ASCII and native spellings of language names in one table, which two mirror functions
// search from either side.
constexpr struct {
    QStringView ASCII, Nativ;
} Limbi[] = {
    {u"Espanol", u"Español"}, {u"Francais", u"Français"}, {u"Balgarski", u"Български"}, {u"Greek", u"Ελληνικά"},
    {u"Ruski", u"Русский"},   {u"Romana", u"Română"},     {u"Cestina", u"Čeština"},     {u"Portugues", u"Português"},
};
} // namespace

QString NumeLimbaNativ(const QString& ascii) {
    // The comparison is exact, letter case included: "Romana" gives "Română", while "romana" comes
    // back as it was.
    for (const auto& limba : Limbi)
        if (limba.ASCII == ascii) return limba.Nativ.toString();
    return ascii;
}

QString NumeLimbaASCII(const QString& nativ) {
    for (const auto& limba : Limbi)
        if (limba.Nativ == nativ) return limba.ASCII.toString();
    return nativ;
}
