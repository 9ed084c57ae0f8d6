// Answers the calls of a report's script that would wait for a person: dialogs, messages, questions, previews, printing.
#pragma once

#include "platform/script/ScriptCall.h"

using TJurnalScriptRaport = std::function<void(const QString&)>;

class TScriptRaportFaraUI {
public:
    explicit TScriptRaportFaraUI(TJurnalScriptRaport jurnal) : FJurnal(std::move(jurnal)) {} // may be empty

    void Aplica(Script& script) const; // REQUIRES this object to live as long as the script runs
    // Dialogs are confirmed, questions get their default, nothing is shown; the texts go to the journal.
    ScriptValue RaspundeApel(ScriptCall& apel) const;

private:
    void Scrie(const QString& text) const;

    const TJurnalScriptRaport FJurnal;
};
