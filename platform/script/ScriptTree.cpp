// Places in a text as line and column, and the names of a compilation.
#include "platform/script/ScriptTree.h"

// Splits a text into lines at CR, LF or CR LF to turn places into line and column for errors, and
// numbers the names of a compilation.
ScriptSource::ScriptSource(const QString& unit, const QString& text, int base)
    : Unit(unit), Text(text), Base(base), Lines{0} {
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == u'\r' && i + 1 < text.size() && text[i + 1] == u'\n')
            ++i;
        else if (text[i] != u'\n' && text[i] != u'\r')
            continue;
        Lines.push_back(int(i + 1));
    }
}

ScriptSource::TPlace ScriptSource::Place(int place) const {
    int offset = place - Base;
    auto line = std::upper_bound(Lines.begin(), Lines.end(), offset) - 1;
    return {int(line - Lines.begin()) + 1, offset - *line + 1};
}

void ScriptSource::Fail(int place, const QString& message) const {
    TPlace at = Place(place);
    throw EScript(message, Unit, at.Line, at.Column);
}

int ScriptTree::NameNumber(QStringView name) {
    if (int* known = FNames.Find(name)) return *known;
    // Counted before the name is added, so numbers start at 0.
    int number = int(FNames.Count());
    FNames.At(name.toString()) = number;
    return number;
}
