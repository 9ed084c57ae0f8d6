// What goes wrong in a script itself. Exceptions of host functions are not among these: they pass through scripts as
// they are.
#pragma once

#include "platform/base/Exception.h"

// A fault of the language, found while compiling or running, or a script's own RaiseException.
class EScript : public Exception {
public:
    EScript(const QString& message, const QString& unit, int line, int column);

    QString ClassName() const override;
    QString Unit() const { return FUnit; } // '' for the main text
    QString Position() const;              // "line:column", both from 1; '' when the error has no place
    int Line() const { return FLine; }
    int Column() const { return FColumn; }

private:
    QString FUnit;
    int FLine, FColumn;
};

// The script was ended by one of its limits or by Cancel. Scripts cannot catch it.
class EScriptStopped : public EScript {
public:
    using EScript::EScript;
    QString ClassName() const override;
};
