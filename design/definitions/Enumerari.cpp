// Members of enumerations by name.
#include "design/definitions/Enumerari.h"

namespace {

// Calls use(number, name) for each member until it answers true.
template <class F>
void PentruMembri(std::string_view membri, F use) {
    for (int i = 0; !membri.empty(); ++i) {
        const size_t virgula = membri.find(',');
        std::string_view nume = membri.substr(0, virgula);
        // The text after a comma starts with a blank, so "mdFIX, mdOBS" must lose it to give the
        // name mdOBS.
        nume.remove_prefix(std::min(nume.find_first_not_of(' '), nume.size()));
        // Without a further comma this was the last member, and the walk ends.
        if (use(i, QLatin1String(nume.data(), int(nume.size()))) || virgula == membri.npos) return;
        membri.remove_prefix(virgula + 1);
    }
}

} // namespace

QString NumeMembruDinLista(std::string_view membri, int ordinal) {
    QString nume;
    PentruMembri(membri, [&](int i, QLatin1String membru) {
        if (i == ordinal) nume = membru;
        // Answering true stops the walk; a number outside the list leaves the name empty.
        return i == ordinal;
    });
    return nume;
}

int OrdinalDinLista(std::string_view membri, QStringView nume) {
    // This stays -1 when no name matches, which MembruDinOrdinal turns into nothing.
    int ordinal = -1;
    PentruMembri(membri, [&](int i, QLatin1String membru) {
        if (nume.compare(membru, Qt::CaseInsensitive) != 0) return false;
        ordinal = i;
        return true;
    });
    return ordinal;
}
