// Looking places and names of a program up.
#include "platform/script/ScriptProgram.h"

const ScriptSource& ScriptProgram::SourceAt(int place) const {
    const ScriptSource* found = &Sources.front();
    // Sources must stand in rising order of Base: the last that begins at or before the place
    // wins, the first when none does.
    for (const ScriptSource& source : Sources)
        if (source.Base <= place) found = &source;
    return *found;
}

const ScriptProgram::TName* ScriptProgram::Find(QStringView name) const {
    for (int unit : UnitsInOrder)
        if (const TName* found = Names[std::size_t(unit)].Find(name)) return found;
    return nullptr;
}
