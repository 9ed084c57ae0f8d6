// Lists of texts as objects: TStrings and TStringList of the scripts.
#pragma once

#include "platform/base/ScriptVisible.h"
#include "platform/base/StringList.h"

// A list that belongs to something else, such as the text of a query.
class ScriptStrings : public ScriptVisible {
public:
    virtual TStringList& Lines() = 0;
    virtual void Changed() {} // after a script has changed the lines
};

class ScriptStringList : public ScriptStrings {
public:
    TStringList& Lines() override { return FLines; }

private:
    TStringList FLines;
};
